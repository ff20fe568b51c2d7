import { chestTier, SEASON_ALLY_BANNERS, type SeasonCat, type SeasonTier } from '../../../src/game/online/season';
import type { Entry } from './boards';

/** What the places of a season are worth. */

export function tierOf(place: number, regionPlace: number): SeasonTier | null {
  if (place === 1) return '1';
  if (place <= 3) return 'top3';
  if (place <= 10) return 'top10';
  if (regionPlace <= 3) return 'reg';
  return place <= 100 ? 'top100' : null;
}

/** `lords`: how many took part. */
export function awardsOf(season: number, cat: SeasonCat, tier: SeasonTier, lords: number): string[] {
  const box = `box:s${season}_${cat}_${chestTier(tier, lords)}`;
  if (tier === 'top100') return [box];
  const looks = [`title:season${season}_${cat}_${tier}`, `cos:frame_s${season}`, box];
  return tier === 'reg' ? looks : [...looks, `cos:banner_s${season}`];
}

/** Alliances whose members win something. */
export const ALLY_PLACES = 10;

export function allyAwards(season: number, place: number, lords: number): string[] {
  const tier = tierOf(place, Number.POSITIVE_INFINITY) ?? 'top10';
  const ids = [`title:season${season}_ally_${tier}`, `box:s${season}_ally_${chestTier(tier, lords)}`];
  return place <= SEASON_ALLY_BANNERS ? [...ids, `cos:banner_s${season}`] : ids;
}

/** What the places of a table are worth, by account. */
export function tiersOf(table: readonly Entry[]): Map<number, SeasonTier> {
  const places = new Map<number, number>();
  const tiers = new Map<number, SeasonTier>();
  for (const [i, { id, reg }] of table.entries()) {
    places.set(reg, (places.get(reg) ?? 0) + 1);
    const regionPlace = reg < 0 ? Number.POSITIVE_INFINITY : (places.get(reg) ?? 0);
    const tier = tierOf(i + 1, regionPlace);
    if (tier) tiers.set(id, tier);
  }
  return tiers;
}

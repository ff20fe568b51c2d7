import { heroZoneOdds } from '../../core/formulas/cityrules';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { zoneHeroCount } from '../step/stepcache';
import { hasMech } from './mechstate';
import { riskNeed } from './zonechoice';
import { mayHunt, zoneFull } from './zonerules';

/** A mech's pilot has a ground of his own that is worth more to him than the given one. */
export function mechPrefersOther(city: City, hero: Hero, zone: number): boolean {
  if (!hasMech(city, hero)) return false;
  const zones = cityZones(city);
  const given = zones[zone];
  if (!given) return false;
  const need = riskNeed(hero);
  return zones.some((own, i) => {
    if (i === zone || own.shared || !city.zones[i]?.unlocked || !(own.wild || own.minL >= given.maxL)) return false;
    if (!mayHunt(city, hero, i) || zoneFull(city, i, zoneHeroCount(i))) return false;
    return heroZoneOdds(city, hero, i) >= need;
  });
}

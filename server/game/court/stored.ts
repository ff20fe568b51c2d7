import { clamp } from '../../../src/core/math';
import { COURT_MAX_LV, COURT_TOWER_ORDER } from '../../../src/core/tables/courtgrid';
import type { City } from '../../../src/core/types/city';
import type { CourtTeam } from '../../../src/core/types/court';
import type { CourtDefence, CourtFighter, CourtStrength, SiegeEngine } from '../../../src/core/types/siege';
import {
  courtTerrain,
  incomePerMinute,
  RAID_SHARE_MAX,
  raidTake,
  stoneOpenPart,
  teamEngines,
} from '../../../src/game/court/court';
import { attackerFighters, courtArmyPick, courtDefence, courtRef, courtTeam } from '../../../src/game/court/courtarmy';
import { bestCourtLayout } from '../../../src/game/court/courtgen';

/** What Stone Sieges need to know of a stored city. */

export interface StoredCourt {
  /** Null without a court. */
  readonly defence: CourtDefence | null;
  /** Gold in the stone that no seal protects, and what one siege can take of it. */
  readonly open: number;
  readonly most: number;
  /** Until then the stone is spared. */
  readonly spared: number;
  /** Gold a minute, and in the treasury. */
  readonly income: number;
  readonly treasury: number;
  readonly att: readonly CourtFighter[];
  readonly eng: readonly SiegeEngine[];
  readonly ref: CourtStrength;
  /** Those whom the city would choose. */
  readonly best: readonly CourtFighter[];
  /** The squad that its lord has chosen, unless the city chooses. */
  readonly tm?: CourtTeam;
}

const NONE: StoredCourt = {
  defence: null,
  open: 0,
  most: 0,
  spared: 0,
  income: 0,
  treasury: 0,
  att: [],
  eng: [],
  best: [],
  ref: { atk: 0, hp: 0 },
};

export function storedCourt({ realm }: City, now: number): StoredCourt {
  const court = realm?.kk;
  const defence = realm && courtDefence(realm, now);
  if (!court || !defence) return NONE;
  return {
    defence,
    open: stoneOpenPart(court),
    most: raidTake(realm, { st: RAID_SHARE_MAX }).st,
    spared: court.sc ?? 0,
    income: incomePerMinute(realm),
    treasury: Math.max(0, realm.treasury),
    att: attackerFighters(realm, courtTeam(realm, now)),
    eng: teamEngines(court, now),
    ref: courtRef(realm),
    best: attackerFighters(realm, courtArmyPick(realm, now)),
    ...(court.tm && { tm: court.tm }),
  };
}

export interface BanditCourt {
  readonly defence: CourtDefence | null;
  readonly income: number;
}

/** Bandits live as well as their neighbour: a court by his measure, held by men like his own. */
export function banditCourt(
  { realm }: City,
  { now, seed, strength }: { readonly now: number; readonly seed: number; readonly strength: number },
): BanditCourt {
  const court = realm?.kk;
  if (!court) return { defence: null, income: 0 };
  const lv = clamp(court.lv + (seed % 3) - 1, 1, COURT_MAX_LV);
  const terr = 1 + (seed % 1_000_000);
  const weaker = <T extends CourtStrength>(one: T): T => ({ ...one, atk: one.atk * strength, hp: one.hp * strength });
  const guards = attackerFighters(realm, courtTeam(realm, now))
    .slice(0, Math.min(8, 1 + lv))
    .map(weaker);
  const layout = bestCourtLayout(lv, courtTerrain(terr), COURT_TOWER_ORDER.slice(0, 1 + lv), guards.length, 1);
  return {
    defence: { terr, layout, ref: weaker(courtRef(realm)), guards, fill: 0.5 },
    income: incomePerMinute(realm),
  };
}

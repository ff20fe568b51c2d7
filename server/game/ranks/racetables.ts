import { DAY_MS, WEEK_MS } from '../../../src/core/spans';
import {
  RACE_CHAMP_REWARD,
  RACE_CHEST_POINTS,
  RACE_DAY_LEAST,
  RACE_DAY_PLACES,
  RACE_SLOT_REWARDS,
  type RaceSlot,
  raceDayReward,
  raceSlot,
  SLOTS_A_DAY,
} from '../../../src/game/online/race';
import type { Chat } from '../chat';
import type { Gifts } from '../gifts';
import { REALM_LORDS } from '../realmlords';
import type { Ties } from '../social/ties';
import type { World } from '../world';
import { type Boards, type Entry, regionOf } from './boards';

/** The tables of the Realm Race, and what their first places bring. */

export interface RaceDesk {
  readonly world: World;
  readonly boards: Boards;
  readonly gifts: Gifts;
  readonly ties: Ties;
  readonly say: Chat['say'];
}

export const SLOT_BOARD = 'race';
export const DAY_BOARD = 'raceday';
export const WEEK_BOARD = 'raceweek';
/** The first slot and day whose scores are kept. The week's feud counts days, too, and a server that rests ends it late. */
export const RACE_KEPT = {
  [SLOT_BOARD]: () => raceSlot(Date.now() - 2 * WEEK_MS).n,
  [DAY_BOARD]: () => raceSlot(Date.now() - 100 * DAY_MS).day,
} as const;
/** A save that was made before the end of a slot may arrive, and be read, so long after it: then the prizes are given. */
export const LATE_MS = 10_000;
export const WEEK_DAYS = 7;
/** The first day of the count was a Thursday; weeks begin on Mondays. */
export const MONDAY = 3;
/** What the Realm Lords of a region have at the end of a slot. */
const PACE = [150, 300, 450, 700] as const;

export const weekOf = (day: number): number => Math.floor((day + MONDAY) / WEEK_DAYS);

// Prizes

/** The first of each region that have so many points. */
function winners(table: readonly Entry[], places: number, least: number): { id: number; place: number }[] {
  const taken = new Map<number, number>();
  return table.flatMap(({ id, reg, score: pts }) => {
    const place = (taken.get(reg) ?? 0) + 1;
    if (reg < 0 || pts < least || place > places) return [];
    taken.set(reg, place);
    return [{ id, place }];
  });
}

/** Pays for the slots, days and weeks that are over. */
export function payEnds({ boards, gifts, say }: RaceDesk, slot: RaceSlot): void {
  for (const n of boards.close(SLOT_BOARD, slot.n)) {
    for (const { id, place } of winners(boards.table(SLOT_BOARD, n), RACE_SLOT_REWARDS.length, RACE_CHEST_POINTS[0]))
      gifts.award(id, { key: `raceslot:${n}`, reward: RACE_SLOT_REWARDS[place - 1] ?? {}, place });
  }
  for (const day of boards.close(DAY_BOARD, slot.day)) {
    for (const { id, place } of winners(boards.table(DAY_BOARD, day), RACE_DAY_PLACES, RACE_DAY_LEAST))
      gifts.award(id, { key: `raceday:${day}`, reward: raceDayReward(place), place });
  }
  for (const week of boards.close(WEEK_BOARD, weekOf(slot.day))) {
    const best = boards.table(WEEK_BOARD, week)[0];
    if (!best) continue;
    gifts.award(best.id, { key: `raceweek:${week}`, reward: RACE_CHAMP_REWARD });
    say(0, 'race.sys.champ', { name: best.name, n: best.score });
  }
}

// Tables

/** Those whom the server leads have ridden as far as the clock has. */
function ridersOf(region: number, slots: number): Entry[] {
  return PACE.map((pts, i) => {
    const lord = REALM_LORDS[(Math.max(0, region) * PACE.length + i) % REALM_LORDS.length];
    return { id: lord?.id ?? -1, name: lord?.name ?? '?', score: Math.round(pts * slots), reg: region };
  });
}

/** The lords of the world or of one's own region. */
export function lordsTable(desk: RaceDesk, account: number, sc: 'slot' | 'day', mine: boolean): Entry[] {
  const { world, boards } = desk;
  const now = Date.now();
  const slot = raceSlot(now);
  const part = (now - slot.start) / (slot.end - slot.start);
  const all = sc === 'slot' ? boards.table(SLOT_BOARD, slot.n) : boards.table(DAY_BOARD, slot.day);
  const region = mine ? regionOf(world.site(account)) : -1;
  if (mine && region < 0) return [];
  const regions = mine ? [region] : [...new Set(world.sites().map((site) => regionOf(site)))].slice(0, 1);
  const riders = regions.flatMap((one) => ridersOf(one, sc === 'slot' ? part : (slot.n % SLOTS_A_DAY) + part));
  const lords = mine ? all.filter(({ reg }) => reg === region) : all;
  // Of lords with as many points, the one who is paid first stands first.
  return [...lords, ...riders.filter(({ score: pts }) => pts > 0)].sort((a, b) => b.score - a.score);
}

import { effLevel } from '../../core/formulas/formulas';
import { rand, randPick } from '../../core/rand';
import { potionCap } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroAvailable } from '../heroes/roster';
import type { Odds } from '../online/odds';
import { couldGo, joinChance } from './dungeongate';
import { DUNGEON_TEAM_MIN, runSetup } from './dungeonrun';
import { RUN_TIME_MAX, runResult } from './dungeonsim';

/** How a team would fare behind a gate: some that might come together are sent through in thought. */

/** So many teams, of all the sizes that come together within the minute in which they wait. */
const TEAMS = 12;
const SIZES = 3;
/** Shares of them that win: from here on it can go either way, and from here on hardly anything can go wrong. */
const EVEN = 0.35;
const SURE = 0.8;

export interface RunForecast {
  readonly odds: Odds;
  /** Seconds that the winners need, or how long the others last. */
  readonly time: number;
  /** Those who lose mostly run out of time, and don't fall. */
  readonly late: boolean;
}

/** Numbers of heroes who come together. They look at the gate in turn, until there are enough. */
function volunteers(city: City, pool: readonly Hero[], size: number, chance: { rng: number }): Set<number> {
  const team = new Set<number>();
  while (team.size < Math.min(size, pool.length)) {
    const hero = randPick(chance, pool);
    if (!team.has(hero.id) && rand(chance) < joinChance(city, { heroes: [...team], prize: 0 }, hero)) team.add(hero.id);
  }
  return team;
}

const middle = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? RUN_TIME_MAX;

/** One team a step; nothing where no team could come together. */
export function* runForecast(city: City, d: number): Generator<void, RunForecast | null> {
  const could = couldGo(city, d);
  const free = could.filter(heroAvailable);
  const pool = free.length < DUNGEON_TEAM_MIN ? could : free;
  if (pool.length < DUNGEON_TEAM_MIN) return null;
  const chance = { rng: 1 + d };
  const { team, ...set } = runSetup(city, d, pool, 0);
  // Whoever comes from the square has bought his potions by then; now he may be out hunting.
  const potions = potionCap(effLevel(city, 'alchemist'));
  const members = team.map((member) => ({ ...member, pot: Math.max(member.pot, potions) }));
  const won: number[] = [];
  const lost: number[] = [];
  let late = 0;
  for (let i = 0; i < TEAMS; i++) {
    yield;
    const come = volunteers(city, pool, DUNGEON_TEAM_MIN + (i % SIZES), chance);
    const { ok, t, late: clock } = runResult({ ...set, seed: 1 + i, team: members.filter(({ id }) => come.has(id)) });
    (ok ? won : lost).push(t);
    if (clock) late++;
  }
  const share = won.length / TEAMS;
  const odds = share >= SURE ? 2 : share >= EVEN ? 1 : 0;
  return { odds, time: middle(odds > 0 ? won : lost), late: late > lost.length / 2 };
}

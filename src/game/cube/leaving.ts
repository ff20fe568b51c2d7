import type { City } from '../../core/types/city';
import type { CubeRun, CubeTeam } from '../../core/types/cube';
import { nextMerge } from './crew';
import { CUBE_MIN_TEAM } from './record';

/** Who goes home when the lord lowers the quota, and which towers fall for it. */

export interface CubeLeaving {
  readonly ids: readonly number[];
  /** Of teams that don't go on without them. */
  readonly towers: readonly CubeTeam[];
}

/** Heroes who leave together, and the places of their teams; -1 for whoever waits at the gate. */
interface Unit {
  readonly ids: number[];
  readonly from: number[];
}

/** A party as a whole, the newest first. */
function leavingUnits({ heroes }: City, { ord, t: teams }: CubeRun): Unit[] {
  const parties = new Map(heroes.map(({ id, party }) => [id, party]));
  const units = new Map<string, Unit>();
  for (const id of [...ord].reverse()) {
    const party = parties.get(id);
    const name = party === undefined ? `hero ${id}` : `party ${party}`;
    const unit = units.get(name) ?? { ids: [], from: [] };
    unit.ids.push(id);
    unit.from.push(teams.findIndex(({ h }) => h.includes(id)));
    units.set(name, unit);
  }
  return [...units.values()];
}

interface Left {
  /** How many heroes each team has. */
  readonly sizes: readonly number[];
  readonly towers: readonly CubeTeam[];
  /** Floors that are lost or in danger: a team needs three heroes, and each that is missing counts for its whole tower. */
  readonly harm: number;
}

/** A team that is left with one or two joins another one that has room, and leaves its tower. */
function leftWith(teams: readonly CubeTeam[], sizes: readonly number[]): Left {
  const crews = teams.map(({ id, fl }, i) => ({ id, fl, h: { length: sizes[i] ?? 0 } }));
  let stand = crews.filter(({ h }) => h.length > 0);
  for (let pair = nextMerge(stand); pair; pair = nextMerge(stand)) {
    const [small, host] = pair;
    host.h.length += small.h.length;
    small.h.length = 0;
    stand = stand.filter((crew) => crew !== small);
  }
  const harm = crews.reduce((sum, { fl, h }) => sum + fl * Math.max(0, CUBE_MIN_TEAM - h.length), 0);
  return { sizes, harm, towers: teams.filter(({ fl }, i) => fl > 0 && crews[i]?.h.length === 0) };
}

/** Until no more than `quota` are inside, first those whose team goes on without them. */
export function cubeLeaving(city: City, run: CubeRun, quota: number): CubeLeaving {
  const gone: number[] = [];
  if (run.ord.length <= quota) return { ids: gone, towers: [] };
  const units = leavingUnits(city, run);
  const sizes = run.t.map(({ h }) => h.length);
  let now = leftWith(run.t, sizes);
  while (units.length > 0 && run.ord.length - gone.length > quota) {
    // For the towers it is all the same which of a team's heroes goes.
    const tried = new Set<string>();
    let next = 0;
    let least: Left | undefined;
    for (const [i, { from }] of units.entries()) {
      const teams = from.join();
      if (tried.has(teams)) continue;
      tried.add(teams);
      const fewer = [...now.sizes];
      for (const place of from) if (place >= 0) fewer[place] = (fewer[place] ?? 0) - 1;
      const then = leftWith(run.t, fewer);
      if (least && then.harm >= least.harm) continue;
      next = i;
      least = then;
      if (then.harm <= now.harm) break;
    }
    gone.push(...(units.splice(next, 1)[0]?.ids ?? []));
    now = least ?? now;
  }
  return { ids: gone, towers: now.towers };
}

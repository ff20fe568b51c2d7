/*
 * Turns the stored record of the last event into full team objects from which its towers can be
 * shown. relicFor decides whether there is anything to show and keeps the result in
 * view.site.relic; relicTeams judges how complete the record is, and relicTeam fills one team,
 * bringing its numbers into range.
 */
import { clamp } from '../../core/math';
import type { CubeEventRecord, CubeTeam, CubeTeamSummary } from '../../core/types/cube';
import { CUBE_DEFENCES, CUBE_MAX_FLOORS } from '../../game/cube/record';
import { CUBE_SPIKE_CAP } from '../../game/cube/round';
import type { RelicTeams } from './types';
import type { CubeRealmView } from './view';

/** The towers of the last event stay until the next one, as its record tells of them. Old records know less. */

const SPIKE = CUBE_DEFENCES.indexOf('spike');
const MOST = 1_000_000;
const MOST_POINTS = 1e12;

/**
 * Anything but a finite number gives the fallback, while a number out of range is moved to the
 * nearest limit: -3 becomes 0, NaN becomes otherwise.
 */
const within = (value: unknown, most: number, otherwise: number): number =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, 0, most) : otherwise;
const whole = (value: unknown, most: number): number => Math.trunc(within(value, most, 0));

function defences({ df, dk }: CubeTeamSummary): Pick<CubeTeam, 'df' | 'dk'> {
  const levels = CUBE_DEFENCES.map((_, kind) => (Array.isArray(df) ? whole(df[kind], 3) : 0));
  // The limit for dk depends on the spike level just cleaned above, so the levels must be worked
  // out first.
  return { df: levels, dk: whole(dk, CUBE_SPIKE_CAP[levels[SPIKE] ?? 0] ?? 0) };
}

/**
 * Running lists start empty and counters at 0, since the summary has no such data. With known
 * false, details such as pr and dep are left at defaults even if present.
 */
function relicTeam(team: CubeTeamSummary, place: number, known: boolean): CubeTeam {
  const { id, fl, f, pr, b, dep, sh, pts, nm, pat, br } = team;
  return {
    h: [],
    kp: [],
    w: [],
    ke: [],
    xr: [],
    ph: [],
    rest: [],
    m: [],
    od: [],
    ob: [],
    kills: 0,
    bd: 0,
    id: known ? id : place + 1,
    fl: whole(known ? f : fl, CUBE_MAX_FLOORS),
    pr: known ? within(pr, 0.999, 0) : 0,
    base: known ? within(b, 1, 1) : 1,
    dep: known ? within(dep, MOST, 0) : 0,
    sh: whole(sh, 2),
    pts: within(pts, MOST_POINTS, 0),
    best: within(fl, CUBE_MAX_FLOORS, 0),
    ...(known ? defences(team) : { df: [0, 0, 0], dk: 0 }),
    ...(nm === undefined ? {} : { nm }),
    ...(pat === undefined ? {} : { pat }),
    ...(known && br !== undefined ? { br, bb: 1 } : {}),
  };
}

export function relicTeams({ e, teams }: CubeEventRecord): RelicTeams {
  // Missing or repeated ids make the set smaller than the list. One incomplete team is enough to
  // treat the whole record as old, so ids from the record and ids by place never mix.
  const ids = new Set(teams.map(({ id }) => id));
  const known =
    ids.size === teams.length && teams.every(({ id, f }) => Number.isInteger(id) && id > 0 && Number.isFinite(f));
  const t = teams.map((team, place) => relicTeam(team, place, known));
  if (known) t.sort((a, b) => a.id - b.id);
  return { event: e, count: teams.length, teams: t, known: known ? 2 : 1 };
}

/** The relics to be shown: none while the event runs, or before the first one has ended. */
export function relicFor(view: CubeRealmView, running: boolean): RelicTeams | null {
  const last = view.city.kup?.last[0];
  if (running || !last || last.teams.length === 0) return null;
  const { relic } = view.site;
  // Rebuilds when the event or its number of teams differs; otherwise callers get the same object
  // again.
  if (relic?.event !== last.e || relic.count !== last.teams.length) view.site.relic = relicTeams(last);
  return view.site.relic;
}

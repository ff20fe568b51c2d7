import { clamp } from '../../core/math';
import type { CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { CUBE_DEFENCES } from '../../game/cube/record';
import { CUBE_INSTALL_WOOD, CUBE_SPIKE_WOOD } from '../../game/cube/round';
import { countForTop } from './blueprint';
import { resSpot } from './heroaim';
import { CUBE_SIZE, round } from './kit';
import { PHASE_SECONDS } from './marks';
import { dk0, MOB_END } from './mobplan';
import { buildPlan, type Carrier, type PlanExtra } from './plan';
import type { CubeRealmView, HeroFigure, PhaseMoment, TowerView, Xz } from './types';

/** Keeps each tower's plan of the phase, and sends its carriers on their way. */

const CARRIER_SPEED = 2.6;
/** Refilled spikes are counted after the defences that are built. */
const REFILL = CUBE_DEFENCES.length;
/** A defence shows its new level when its last wood has arrived there. */
const DELIVERY = 1.2 / PHASE_SECONDS;
const NEVER = 2;

const tenths = (list: readonly number[] | undefined): string => (list ?? []).map((n) => round(10 * n)).join('.');

function keyOf(view: CubeRealmView, { team, ph }: TowerView, { c, night }: PhaseMoment): string {
  const { fl, pr = 0, m, rest, df, dk } = team;
  const start = [c?.i ?? -1, c?.seed ?? 0, night, fl, pr, tenths(m), rest, view.run?.wait.length, df, dk, view.mobGen];
  if (!ph) return start.join(':');
  const { f0, f1, p0, p1, lost, got, jobs, ab, to } = ph;
  return [...start, f0, f1, p0, p1, lost, tenths(got), tenths(ph.m), jobs, ph.df, ph.dk, ab, to].join(':');
}

// Carriers

/** A way that leads around the tower when it stands in between. */
function wayAround({ x, z, bd }: TowerView, from: Xz, to: Xz): Xz[] {
  const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
  const length = Math.hypot(dx, dz);
  const radius = ((bd.d.w + 2) / 2) * CUBE_SIZE + 0.7;
  const k = ((x - from[0]) * dx + (z - from[1]) * dz) / Math.max(1e-6, length * length);
  const [ox, oz] = [from[0] + dx * k - x, from[1] + dz * k - z];
  const gap = Math.hypot(ox, oz);
  if (k <= 0.03 || k >= 0.97 || gap >= radius) return [from, to];
  const [ux, uz] = gap < 0.05 ? [-dz / length, dx / length] : [ox / gap, oz / gap];
  return [from, [x + ux * (radius + 0.4), z + uz * (radius + 0.4)], to];
}

function sendCarrier(view: CubeRealmView, tv: TowerView, fig: HeroFigure, mat: 0 | 1, place: number): Carrier {
  const source = resSpot(view, fig, mat);
  const [px, , pz] = tv.pile[mat];
  const [dx, dz] = [source[0] - px, source[1] - pz];
  const far = Math.max(0.01, Math.hypot(dx, dz));
  const [ux, uz] = [dx / far, dz / far];
  const side = ((place % 3) - 1) * 0.45;
  const drop: Xz = [px + 1.2 * ux - uz * side, pz + 1.2 * uz + ux * side];
  const path = wayAround(tv, source, drop);
  let length = 0;
  for (const [i, point] of path.entries()) {
    const last = path[i - 1];
    if (last) length += Math.hypot(point[0] - last[0], point[1] - last[1]);
  }
  const walk = length / CARRIER_SPEED + 0.2;
  Object.assign(fig, { ci: place, rs: source, ps: drop, path, wd: walk } satisfies Partial<HeroFigure>);
  return { mat, walk };
}

const isOff = (view: CubeRealmView, { team }: TowerView, id: number): boolean =>
  team.rest.includes(id) || (view.run?.wait.includes(id) ?? false);

function sendCarriers(view: CubeRealmView, tv: TowerView, night: boolean): Carrier[] {
  const { ph, team } = tv;
  const carriers: Carrier[] = [];
  for (const fig of view.heroes) {
    if (fig.tv !== tv) continue;
    fig.ci = -1;
    if (night || !ph || isOff(view, tv, fig.id)) continue;
    const job = ph.jobs[(ph.h ?? team.h).indexOf(fig.id)];
    if (job === 0 || job === 1) carriers.push(sendCarrier(view, tv, fig, job, carriers.length));
  }
  return carriers;
}

// Defences

interface Work {
  readonly kind: number;
  readonly wood: number;
}

/** What the day builds: each new level, then fresh spikes. */
function defenceWork(team: CubeTeam, ph: CubeTeamResult): Work[] {
  const work: Work[] = [];
  for (const kind of CUBE_DEFENCES.keys()) {
    const level = clamp(team.df[kind] ?? 0, 0, 3);
    const goal = clamp(ph.df?.[kind] ?? level, 0, 3);
    for (let n = level + 1; n <= goal; n++) work.push({ kind, wood: CUBE_INSTALL_WOOD[kind]?.[n] ?? 0 });
  }
  const fresh = (ph.dk ?? 0) - dk0(team);
  if (fresh > 0) work.push({ kind: REFILL, wood: fresh });
  return work;
}

function timeDefences(tv: TowerView, work: readonly Work[]): void {
  tv.dTo = [];
  tv.dIn = CUBE_DEFENCES.map(() => NEVER);
  const { dOut = [], unitW = 1 } = tv.plan ?? {};
  let total = 0;
  for (const { kind, wood } of work) {
    total += wood;
    const end = Math.min(dOut.length, round(total / unitW));
    const took = end > tv.dTo.length;
    while (tv.dTo.length < end) tv.dTo.push(kind);
    if (kind === REFILL) continue;
    if (took) tv.dIn[kind] = (dOut[end - 1] ?? 0) + DELIVERY;
    else if (tv.dIn[kind] === NEVER) tv.dIn[kind] = 0.2;
  }
}

/** Wood and ore that the night's creatures leave when they die. */
function nightDrops({ mobs }: CubeRealmView, { k }: TowerView, { to = 0, toi = 0 }: CubeTeamResult): PlanExtra {
  const nw: [number, number][] = [];
  const no: [number, number][] = [];
  const own = mobs.filter((mob) => mob.k === k && mob.role !== MOB_END.heroes);
  const shot = own.filter(({ role }) => role === MOB_END.turret).length;
  for (const { role, t2 } of own) {
    const at = Math.min(0.995, (t2 + 1.2) / PHASE_SECONDS);
    if (role === MOB_END.spike) nw.push([at, CUBE_SPIKE_WOOD]);
    else (toi > 0 ? no : nw).push([at, to / shot]);
  }
  return { nw, no };
}

export function planFor(view: CubeRealmView, tv: TowerView, moment: PhaseMoment): void {
  const key = keyOf(view, tv, moment);
  if (key === tv.planKey) return;
  tv.planKey = key;
  const { team, ph, bd } = tv;
  const { night } = moment;
  const start = ph ? ph.f0 + (ph.p0 ?? 0) : team.fl + (team.pr || 0);
  const end = ph ? ph.f1 + (ph.p1 ?? 0) : start;
  const carriers = sendCarriers(view, tv, night);
  const work = ph && !night ? defenceWork(team, ph) : [];
  const wood = work.reduce((sum, item) => sum + item.wood, 0);
  tv.plan = buildPlan({
    ...{ d: bd.d, team, ph, night, carriers },
    ...{ c0: countForTop(bd.d, start), c1: countForTop(bd.d, end) },
    extra: ph && night ? nightDrops(view, tv, ph) : { w: wood },
  });
  timeDefences(tv, work);
  const { put } = tv.plan;
  const builder =
    night && ph?.lost === 0 && put.length > 0
      ? view.heroes.find((fig) => fig.tv === tv && !isOff(view, tv, fig.id) && !ph.fall.includes(fig.id))
      : undefined;
  tv.nb = builder?.j ?? -1;
}

import { blink, breath, gather, lob, pull, rain, spikes } from '../../art/combat/attacks';
import { FX_ELEMENT_COLORS } from '../../art/combat/tables';
import { isRigBody } from '../../art/figures/fighter';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { castBody, mouth, swingBody, top, turnTo } from './bossbody';
import { land } from './bossland';
import { bossMove } from './bossmotion';
import { BIG_MOVES, shot } from './camera';
import { dodge } from './dodge';
import { foes, other, stands } from './fighters';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { BossAct, BossBrain, ImpactPoint, ShowFighter } from './types';

/** A boss gathers the blows that the record gives it, picks a move that suits them, and lands them all at once. */

type Boss = ShowFighter & { bb: BossBrain };
export const isBoss = (fighter: ShowFighter): fighter is Boss => fighter.bb !== null;

const RED = 0xff3020;
const ORANGE = 0xff7030;
/** Everybody within this of a boss's skin is near it. */
const NEAR = 2.4;

const distance = (a: { x: number; z: number }, b: { x: number; z: number }): number => Math.hypot(b.x - a.x, b.z - a.z);

/** What a move is chosen by. */
interface Sight {
  readonly all: readonly ShowFighter[];
  readonly target: ShowFighter;
  readonly far: ShowFighter;
}

// Choice

const nextGap = (brain: BossBrain): BossAct => brain.kit.gap[brain.gap++ % brain.kit.gap.length] ?? 'leap';

function stepMove(brain: BossBrain, near: number): BossAct {
  const { kit } = brain;
  const cycle = brain.rage ? kit.rage : kit.plan;
  const step = cycle[brain.n++ % cycle.length] ?? 'strike';
  switch (step) {
    case 'gap':
      return nextGap(brain);
    case 'crowd':
      if (near >= 2) return kit.crowd;
      if (near === 1) return kit.crowd === 'nova' ? 'nova' : 'slam';
      return nextGap(brain);
    case 'slam':
      return near ? 'slam' : nextGap(brain);
    case 'spin':
      if (near >= 2) return 'spin';
      return near ? 'strike' : nextGap(brain);
    default:
      return step;
  }
}

function corrected(boss: Boss, move: BossAct, near: number, { target, far }: Sight): BossAct {
  const { bb, rad } = boss;
  const { kit, ns } = bb;
  if ((move === 'pull' || move === 'throw') && distance(boss, far) < rad + 2.5) {
    move = near ? (ns % 2 ? 'slam' : 'strike') : 'leap';
  }
  if (move === 'leap') move = kit.still ? 'blink' : kit.fly ? 'swoop' : 'leap';
  if (move === 'strike' && !near && distance(boss, target) > rad + 4.4) return nextGap(bb);
  return move;
}

function choose(show: BattleShow, boss: Boss): void {
  const { bb, rad, i, side, max } = boss;
  bb.pend = bb.wait;
  bb.wait = [];
  const all = foes(show, side);
  const [first] = all;
  if (!first) {
    landAll(bb);
    return;
  }
  const close = all.filter((foe) => distance(boss, foe) <= rad + NEAR);
  const far = all.reduce((a, b) => (distance(boss, b) > distance(boss, a) ? b : a), first);
  const struck = bb.pend.find(({ b }) => stands(b))?.b;
  const sight: Sight = { all, far, target: struck ?? close[0] ?? first };
  const enraged = !bb.rage && (show.hp[side][i] ?? 0) <= max / 2;
  const move = enraged ? 'roar' : corrected(boss, stepMove(bb, close.length), close.length, sight);
  if (move === 'roar' || BIG_MOVES.has(move)) say(show, anyHero(show, other(side)), 'bossBig', 0.5);
  begin(show, boss, move, sight);
}

// The moves begin

/** What each move needs to know to begin. */
interface Start extends Sight {
  readonly show: BattleShow;
  readonly boss: Boss;
  readonly bb: BossBrain;
  /** Radius, 1 in a rage, distance to the target, main colour of its element. */
  readonly r: number;
  readonly e: 0 | 1;
  readonly dist: number;
  readonly tone: number;
  /** Marks the ground until the move strikes. */
  mark(remove: () => void): void;
}

const ahead = ({ x, z, face }: ShowFighter, far: number): [x: number, z: number] => [
  x + far * Math.cos(face),
  z - far * Math.sin(face),
];

function aimAt(bb: BossBrain, x: number, z: number, r: number): void {
  bb.cx = x;
  bb.cz = z;
  bb.r = r;
}

function disc({ show, bb, mark }: Start, tone: number): void {
  mark(show.fx.warn(bb.cx, bb.cz, bb.r, bb.at, tone));
}

function gathers({ show, boss, bb }: Start, radius: number, seconds: number): void {
  if (show.bfx) gather(show.bfx, mouth(boss), boss.x, boss.z, radius, bb.el, seconds);
}

/** Something of a move that comes later, if the boss still stands then. */
function soon({ show, boss }: Start, seconds: number, action: () => void): void {
  show.after(seconds, () => {
    if (boss.fall === 0) action();
  });
}

function strike(start: Start): void {
  const { show, boss, bb, target } = start;
  bb.heavy = ++bb.ns % 3 === 0;
  aimAt(bb, target.x, target.z, 0);
  bb.at = swingBody(boss, target.x, target.z, bb.heavy, 0.36);
  bb.end = bb.at + 0.3;
  if (!bb.heavy) return;
  start.mark(show.fx.warn(target.x, target.z, 1.1 + target.rad, bb.at, ORANGE));
  gathers(start, 1, bb.at);
}

function slam(start: Start): void {
  const { boss, bb, r, e, dist, target } = start;
  const [x, z] = ahead(boss, Math.min(dist, r + 1.1));
  aimAt(bb, x, z, 2.4 + 0.5 * r + 0.6 * e);
  bb.at = swingBody(boss, target.x, target.z, true, 0.62);
  bb.end = bb.at + 0.5;
  disc(start, RED);
}

/** Where most foes stand together, not too near and not too far. */
function landing(boss: Boss, all: readonly ShowFighter[], far: ShowFighter): [x: number, z: number] {
  let [best, x, z] = [Number.NEGATIVE_INFINITY, far.x, far.z];
  for (const foe of all) {
    const d = distance(boss, foe);
    if (d <= 2.1) continue;
    const group = all.filter((one) => distance(foe, one) <= 3);
    const score = 10 * group.length + d;
    if (score <= best) continue;
    best = score;
    x = group.reduce((sum, one) => sum + one.x, 0) / group.length;
    z = group.reduce((sum, one) => sum + one.z, 0) / group.length;
  }
  const d = Math.hypot(x - boss.x, z - boss.z);
  const reach = clamp(d, 3.5, 13);
  return d < 0.01 ? ahead(boss, reach) : [boss.x + ((x - boss.x) / d) * reach, boss.z + ((z - boss.z) / d) * reach];
}

function leap(start: Start): void {
  const { boss, bb, r, e, all, far } = start;
  const [x, z] = landing(boss, all, far);
  turnTo(boss, x, z);
  aimAt(bb, x, z, 2.8 + 0.55 * r + 0.6 * e);
  bb.air = 0.6 + Math.min(0.4, 0.03 * Math.hypot(x - boss.x, z - boss.z));
  bb.at = 0.32 + bb.air;
  bb.end = bb.at + 0.5;
  disc(start, RED);
}

function spin(start: Start): void {
  const { boss, bb, r, target } = start;
  aimAt(bb, boss.x, boss.z, r + 2.1);
  bb.at = 0.425;
  bb.end = 1;
  bb.spin = bb.n % 2 ? 1 : -1;
  swingBody(boss, target.x, target.z, false, 0);
  disc(start, ORANGE);
}

/** Runs stay on the battlefield. */
const RUN = { most: 13, off: 11, speed: 15 } as const;

function charge(start: Start): void {
  const { show, boss, bb, r, far } = start;
  const { ax, az } = show;
  const dist = distance(boss, far);
  turnTo(boss, far.x, far.z);
  let run = dist > r + 3.5 ? dist - r - 0.9 : Math.min(RUN.most, dist + r + 3);
  let [x, z] = ahead(boss, run);
  if (Math.hypot(x - ax, z - az) > RUN.off) {
    const home = Math.hypot(ax - boss.x, az - boss.z);
    run = clamp(home + 2, 4, RUN.most);
    if (home > 0.5) turnTo(boss, ax, az);
    [x, z] = ahead(boss, run);
  }
  aimAt(bb, x, z, r + 1.5);
  bb.ang = boss.face;
  bb.len = run;
  bb.at = 0.45 + run / RUN.speed;
  bb.end = bb.at + 0.45;
  disc(start, ORANGE);
  if (show.bfx) start.mark(show.fx.warnLine(boss.x, boss.z, x, z, 1.2 * r, bb.at, ORANGE));
}

function roar(start: Start): void {
  const { show, boss, bb } = start;
  const { body } = boss;
  bb.rage = true;
  aimAt(bb, boss.x, boss.z, 7);
  const loudest = isRigBody(body) ? body.roar() : -1;
  bb.at = loudest < 0 ? 0.45 : clamp(loudest, 0.3, 0.9);
  bb.end = bb.at + 0.6;
  if (isRigBody(body)) body.rage();
  show.text([boss.x, boss.ly + top(boss) + 1, boss.z], `😡 ${t('view.arenashow.rage')}`, 'crit', 1.8);
  shot(show, boss, 0.62, bb.end + 0.5);
  gathers(start, 1.4, bb.at);
}

function breathe(start: Start): void {
  const { show, boss, bb, r, e, tone, target } = start;
  const [x, y, z] = mouth(boss);
  aimAt(bb, x, z, 0);
  Object.assign(bb, { ang: boss.face, half: 0.42, len: r + 7.5 + 1.5 * e, at: 1.03, end: 2.05 });
  castBody(boss, target.x, target.z);
  gathers(start, 1, 0.75);
  start.mark(show.fx.warnCone(x, z, bb.ang, bb.len, bb.half, bb.at, tone));
  show.sfx('roar', boss);
  soon(start, 0.75, () => {
    if (show.bfx) breath(show.bfx, [x, y, z], bb.ang, bb.len, bb.half, bb.el, 1);
    show.sfx(bb.el === 'fire' ? 'mechFlame' : 'breath', boss);
  });
}

function raining(start: Start): void {
  const { show, boss, bb, e, tone, all } = start;
  const struck = [...new Set(bb.pend.map(({ b }) => b))].filter(stands);
  const points: ImpactPoint[] = struck.map((b, k) => ({ x: b.x, z: b.z, t: 0.9 + 0.1 * k, b }));
  const cx = all.reduce((sum, { x }) => sum + x, 0) / all.length;
  const cz = all.reduce((sum, { z }) => sum + z, 0) / all.length;
  const more = e ? 6 : 3;
  let next = points.at(-1)?.t ?? 0.81;
  for (let k = 0; k < more; k++) {
    const a = (2 * Math.PI * k) / more + bb.n;
    const d = 2 + ((0.618 * k + 0.31 * bb.n) % 1) * 4.5;
    next += 0.09;
    points.push({ x: cx + d * Math.cos(a), z: cz + d * Math.sin(a), t: next });
  }
  aimAt(bb, cx, cz, 1.5 + 0.4 * e);
  Object.assign(bb, { pts: points, at: points[0]?.t ?? 0.9, end: next + 0.5 });
  for (const point of points) start.mark(show.fx.warn(point.x, point.z, bb.r, point.t, tone));
  castBody(boss, cx, cz);
  gathers(start, 1.2, 0.8);
  if (show.bfx) rain(show.bfx, points, bb.el, bb.r);
  show.sfx('summon', boss);
}

function nova(start: Start): void {
  const { show, boss, bb, r, e, tone, target } = start;
  aimAt(bb, boss.x, boss.z, r + 4 + 0.8 * e);
  bb.at = 0.75;
  bb.end = 1.3;
  castBody(boss, target.x, target.z);
  gathers(start, 0.7 * bb.r, bb.at);
  disc(start, tone);
  show.sfx('skill', boss);
}

function spiking(start: Start): void {
  const { show, boss, bb, r, dist, tone } = start;
  const [ax, az] = ahead(boss, r + 1);
  aimAt(bb, boss.x, boss.z, 0.9);
  bb.ang = boss.face;
  bb.len = Math.min(14, Math.max(r + 7, dist + 3));
  bb.at = swingBody(boss, ax, az, true, 0.5);
  const points: ImpactPoint[] = [];
  for (let d = r + 0.6, k = 0; d <= bb.len; d += 1.5, k++) {
    const [x, z] = ahead(boss, d);
    points.push({ x, z, t: bb.at + 0.07 * k });
  }
  bb.pts = points;
  bb.end = (points.at(-1)?.t ?? bb.at) + 0.55;
  const [x, z] = ahead(boss, bb.len);
  start.mark(show.fx.warnLine(boss.x, boss.z, x, z, 1.8, bb.at, tone));
  if (show.bfx) spikes(show.bfx, points, bb.el, 1.6 + 0.5 * r);
}

function blinking(start: Start): void {
  const { show, boss, bb, r, tone, target } = start;
  const behind = target.rad + 0.6 * r + 0.7;
  aimAt(bb, target.x, target.z, 0.5 * r + 1.8);
  bb.tx = target.x + behind * Math.cos(boss.face);
  bb.tz = target.z - behind * Math.sin(boss.face);
  bb.heavy = true;
  bb.at = 0.93;
  bb.end = bb.at + 0.4;
  disc(start, tone);
  if (show.bfx) blink(show.bfx, boss.x, boss.z, bb.tx, bb.tz, bb.el, 0.32, top(boss));
  show.sfx('warp', boss);
}

function swoop(start: Start): void {
  const { show, boss, bb, r, dist, tone, target } = start;
  const far = Math.min(16, dist + 5);
  aimAt(bb, target.x, target.z, 0.6 * r + 1.4);
  bb.ang = boss.face;
  bb.len = far;
  bb.air = far / 15;
  bb.at = 0.4 + (Math.max(0, dist - 0.5) / far) * bb.air;
  bb.end = 0.4 + bb.air + 0.4;
  [bb.tx, bb.tz] = ahead(boss, far);
  start.mark(show.fx.warnLine(boss.x, boss.z, bb.tx, bb.tz, 2 * r, bb.at, tone));
  show.sfx('whoosh', boss);
}

const PULLED_MOST = 4;

function pulling(start: Start): void {
  const { show, boss, bb, r, tone, target, far } = start;
  const [x, z] = ahead(boss, r + 1.3);
  aimAt(bb, x, z, 0.4 * r + 2);
  bb.at = 0.95;
  bb.end = 1.4;
  const victims = new Set(
    bb.pend.map(({ b }) => b).filter((b) => stands(b) && !b.fixed && distance(boss, b) > r + 1.6),
  );
  if (victims.size < PULLED_MOST && !far.fixed) victims.add(far);
  bb.pulled = [...victims];
  let reach = r + 4;
  for (const foe of bb.pulled) {
    foe.dg = null;
    foe.pl = { x0: foe.x, z0: foe.z, y: 0 };
    reach = Math.max(reach, distance(boss, foe));
  }
  castBody(boss, target.x, target.z);
  disc(start, tone);
  if (show.bfx) pull(show.bfx, boss.x, boss.z, reach, bb.el, bb.at);
  show.sfx(bb.el === 'soul' ? 'reap' : 'whoosh', boss);
}

function throwing(start: Start): void {
  const { show, boss, bb, r, e, tone, all, far } = start;
  const group = all.filter((foe) => distance(far, foe) <= 3);
  const x = group.reduce((sum, foe) => sum + foe.x, 0) / group.length;
  const z = group.reduce((sum, foe) => sum + foe.z, 0) / group.length;
  turnTo(boss, x, z);
  aimAt(bb, x, z, 2.6 + 0.25 * r + 0.5 * e);
  const off = swingBody(boss, x, z, true, 0.45);
  bb.air = 0.55 + 0.025 * Math.hypot(x - boss.x, z - boss.z);
  bb.at = off + bb.air;
  bb.end = bb.at + 0.45;
  disc(start, tone);
  soon(start, off, () => {
    const [mx, my, mz] = mouth(boss);
    if (show.bfx) lob(show.bfx, [mx, my + 0.6, mz], x, z, bb.el, bb.air, 0.8 + 0.25 * r);
    show.sfx('whoosh', boss);
  });
}

const MOVES: Readonly<Record<BossAct, (start: Start) => void>> = {
  strike,
  slam,
  leap,
  spin,
  charge,
  roar,
  breath: breathe,
  rain: raining,
  nova,
  spikes: spiking,
  blink: blinking,
  swoop,
  pull: pulling,
  throw: throwing,
};

function begin(show: BattleShow, boss: Boss, move: BossAct, sight: Sight): void {
  const { bb, x, z } = boss;
  const { target } = sight;
  Object.assign(bb, { k: move, u: 0, hit: false, up: false, x0: x, z0: z, heavy: false, puff: 0, air: 0 });
  Object.assign(bb, { crushed: [], pulled: [], pts: [], stop: null });
  turnTo(boss, target.x, target.z);
  const marks: (() => void)[] = [];
  MOVES[move]({
    ...{ ...sight, show, boss, bb, r: boss.rad, e: bb.rage ? 1 : 0 },
    dist: distance(boss, target),
    tone: FX_ELEMENT_COLORS[bb.el][1],
    mark: (remove) => marks.push(remove),
  });
  bb.stop = () => {
    for (const remove of marks) remove();
  };
  dodge(show, bb);
}

// Its frame

function landAll(bb: BossBrain): void {
  const blows = [...bb.pend, ...bb.wait];
  bb.pend = [];
  bb.wait = [];
  for (const { f } of blows) f();
}

function finish({ bb, g, body, face, by }: Boss): void {
  bb.k = null;
  for (const foe of bb.pulled) foe.pl = null;
  bb.pulled = [];
  g.position.y = 0.12;
  g.scale.setScalar(1);
  g.rotation.y = 0;
  body.rotation.y = face;
  if (isRigBody(body)) {
    if (body.stride !== undefined) body.stride = 0;
  } else if (!('strike' in body)) {
    body.rotation.z = 0;
    body.position.y = by;
  }
}

/** A boss that falls takes its marks back, and its last blows land at once. */
function cancel(boss: Boss): void {
  const { bb } = boss;
  bb.stop?.();
  bb.stop = null;
  landAll(bb);
  if (bb.k) finish(boss);
}

const occupied = ({ k, pend, wait }: BossBrain): boolean => k !== null || pend.length > 0 || wait.length > 0;

export function think(show: BattleShow, boss: Boss, dt: number): void {
  const { bb } = boss;
  if (boss.fall > 0) {
    if (occupied(bb)) cancel(boss);
    return;
  }
  if (!bb.k) {
    if (bb.wait.length) choose(show, boss);
    return;
  }
  bb.u += dt;
  if (!bb.hit && bb.wait.length) {
    bb.pend.push(...bb.wait);
    bb.wait = [];
  }
  bossMove(show, boss, bb, dt);
  if (!bb.hit && bb.u >= bb.at) land(show, boss, bb);
  // Its own blow may have ended the battle that it was shown in.
  if (bb.k && bb.hit && bb.u >= bb.end) finish(boss);
}

/** The show doesn't end while a boss has something to give. */
export const busyBoss = (show: BattleShow): boolean => show.f.some((side) => side.some(({ bb }) => bb && occupied(bb)));

import { tether } from '../../art/combat/attacks';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import { clamp } from '../../core/math';
import { mouth, swingBody, turnTo } from './bossbody';
import { stands, tint } from './fighters';
import { knockOne } from './hits';
import type { BattleShow } from './show';
import type { BossBrain, ShowFighter } from './types';

/** How a boss moves while one of its moves runs: it crouches, leaps, spins, runs, dives. */

/** What a frame of a move does to the body: height, stretch up and sideways, size, and how far it tilts. */
interface Shape {
  s: number;
  c: number;
  l: number;
  z: number;
  tilt: number;
}

interface Frame {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly bb: BossBrain;
  readonly dt: number;
  readonly shape: Shape;
  /** Bodies with clips act by themselves; others are tilted and squashed. */
  readonly animated: boolean;
}

const W = (v: number): number => v * v * (3 - 2 * v);
const GROUND = 0.12;
const wave = (v: number): number => Math.sin((Math.PI / 2) * clamp(v, 0, 1));

/** Lets something happen again and again while the move runs. */
function every({ bb, dt }: Frame, seconds: number, action: () => void): void {
  bb.puff -= dt;
  if (bb.puff > 0) return;
  bb.puff = seconds;
  action();
}

function once({ bb }: Frame, action: () => void): void {
  if (bb.up) return;
  bb.up = true;
  action();
}

/** Carries the boss to a point; walking bodies stride along. */
function carry({ boss }: Frame, x: number, z: number): void {
  const { body } = boss;
  if (isRigBody(body) && body.stride !== undefined) {
    body.stride = 1;
    body.moved = (body.moved ?? 0) + Math.hypot(x - boss.x, z - boss.z);
  }
  boss.x = x;
  boss.z = z;
}

const along = ({ x0, z0, cx, cz }: BossBrain, n: number): [number, number] => [x0 + (cx - x0) * n, z0 + (cz - z0) * n];

function swing({ bb, shape, animated }: Frame): void {
  if (animated) return;
  const wind = bb.k === 'throw' ? bb.at - bb.air : bb.at;
  const plain = bb.k === 'strike';
  if (bb.u < wind) {
    const e = W(clamp(bb.u / wind, 0, 1));
    shape.tilt = e * (plain ? 0.3 : 0.18);
    if (!plain) shape.s = 0.9 * e;
    return;
  }
  const t = Math.max(0, 1 - (bb.u - wind) / 0.3);
  shape.tilt = -0.4 * t;
  if (plain) return;
  shape.c = 1 - 0.2 * t;
  shape.l = 1 + 0.1 * t;
}

function swell(frame: Frame): void {
  const { show, boss, bb, shape, animated } = frame;
  const peak = bb.k === 'nova' ? bb.at : 0.75;
  if (bb.u < peak) {
    const e = W(bb.u / peak);
    Object.assign(shape, { c: 1 + 0.08 * e, s: 0.35 * e, tilt: animated ? 0 : 0.2 * e });
  } else {
    const t = Math.max(0, 1 - (bb.u - peak) / 0.35);
    Object.assign(shape, { c: 1 - 0.1 * t, l: 1 + 0.05 * t, s: 0.35 * t, tilt: animated ? 0 : -0.25 * t });
  }
  if (bb.k !== 'breath' || bb.u < 0.75 || bb.u > 1.75) return;
  boss.body.rotation.y = boss.face + Math.sin(2 * Math.PI * (bb.u - 0.75)) * 0.4 * bb.half;
  once(frame, () => show.shake(0.25));
  every(frame, 0.12, () => show.shake(0.12));
}

function leap(frame: Frame): void {
  const { show, boss, bb, shape } = frame;
  const { u, at, air } = bb;
  if (u < 0.32) {
    const e = wave(u / 0.32);
    Object.assign(shape, { c: 1 - 0.2 * e, l: 1 + 0.1 * e });
  } else if (u < at) {
    once(frame, () => {
      show.fx.dust(boss.x, boss.z, 1.6);
      show.fx.ring(boss.x, boss.z, 0xffffff, boss.rad + 1, 0.4);
      if (isRigBody(boss.body)) boss.body.roar();
      show.sfx('whoosh', boss);
    });
    const n = clamp((u - 0.32) / air, 0, 1);
    const far = Math.hypot(bb.cx - bb.x0, bb.cz - bb.z0);
    carry(frame, ...along(bb, W(n)));
    Object.assign(shape, { s: (1.6 + 0.5 * boss.rad + 0.15 * far) * 4 * n * (1 - n), c: 1.1 - 0.12 * n, l: 0.95 });
  } else {
    const q = Math.max(0, 1 - (u - at) / 0.5) ** 2;
    Object.assign(shape, { c: 1 - 0.25 * q, l: 1 + 0.12 * q });
  }
}

function spin(frame: Frame): void {
  const { show, boss, bb } = frame;
  const turn = bb.spin * 2 * Math.PI * W(Math.min(1, bb.u / 0.85));
  boss.g.rotation.y = turn;
  if (bb.u < 0.12 || bb.u > 0.75) return;
  every(frame, 0.09, () => {
    const a = boss.face + turn;
    const [tone] = tint(show, boss);
    show.fx.swing(boss.x, boss.z, a, boss.rad + 1.8, tone, Math.max(0.8, 0.7 * boss.hy));
    const d = boss.rad + 1;
    show.fx.dust(boss.x + d * Math.cos(a), boss.z - d * Math.sin(a), 0.5, undefined, 5);
  });
}

/** Whoever is in the way of a charge is thrown aside. */
function runOver({ show, boss, bb }: Frame): void {
  const [fx, fz] = [Math.cos(bb.ang), -Math.sin(bb.ang)];
  for (const foe of show.f[bb.side === 0 ? 1 : 0]) {
    if (!stands(foe) || foe.st || foe.dg || bb.crushed.includes(foe)) continue;
    const [dx, dz] = [foe.x - boss.x, foe.z - boss.z];
    if (Math.hypot(dx, dz) >= boss.rad + foe.rad + 0.35) continue;
    bb.crushed.push(foe);
    const side = dz * fx - dx * fz < 0 ? -1 : 1;
    knockOne(foe, -fz * side + 0.6 * fx, fx * side + 0.6 * fz, 1);
    show.fx.burst(foe.x, foe.z, 0xfff4d0, 6, 4, 0.1, 1);
    show.sfx('thud', foe);
  }
}

function charge(frame: Frame): void {
  const { show, boss, bb, shape, dt } = frame;
  if (bb.u < 0.45) {
    const e = wave(bb.u / 0.45);
    Object.assign(shape, { c: 1 - 0.12 * e, l: 1 + 0.06 * e });
    every(frame, 0.14, () => show.fx.dust(boss.x, boss.z, 0.8, undefined, 6));
  } else if (!bb.hit) {
    once(frame, () => show.sfx('roar', boss));
    carry(frame, ...along(bb, clamp((bb.u - 0.45) / Math.max(0.01, bb.at - 0.45), 0, 1)));
    shape.s = 0.12 * Math.abs(Math.sin(22 * bb.u));
    every(frame, 0.05, () => show.fx.dust(boss.x, boss.z, 0.7, undefined, 5));
    runOver(frame);
  } else if (isRigBody(boss.body) && boss.body.stride !== undefined) {
    boss.body.stride = Math.max(0, boss.body.stride - 5 * dt);
  }
}

function roar({ bb, shape }: Frame): void {
  const e = bb.u < bb.at ? W(bb.u / bb.at) : Math.max(0, 1 - (bb.u - bb.at) / 0.6);
  Object.assign(shape, { c: 1 + 0.06 * e, l: 1 + 0.04 * e, s: Math.abs(0.03 * e * Math.sin(60 * bb.u)) });
}

function blink(frame: Frame): void {
  const { show, boss, bb, shape } = frame;
  if (bb.u < 0.32) {
    const e = W(bb.u / 0.32);
    Object.assign(shape, { z: 1 - 0.96 * e, s: 0.6 * e });
    return;
  }
  once(frame, () => {
    boss.x = bb.tx;
    boss.z = bb.tz;
    const target = bb.pend.find(({ b }) => stands(b))?.b;
    if (target) {
      bb.cx = target.x;
      bb.cz = target.z;
    }
    turnTo(boss, bb.cx, bb.cz);
    const blow = swingBody(boss, bb.cx, bb.cz, true, 0.36);
    bb.at = Math.max(bb.u + 0.21, bb.u + blow);
    bb.end = bb.at + 0.4;
    show.sfx('whoosh', boss);
  });
  const e = W(clamp((bb.u - 0.32) / 0.16, 0, 1));
  Object.assign(shape, { z: 0.04 + 0.96 * e, s: 0.6 * (1 - e) });
}

function swoop(frame: Frame): void {
  const { show, boss, bb, shape } = frame;
  const high = 2.4 + 0.5 * boss.rad;
  if (bb.u < 0.4) {
    const e = W(bb.u / 0.4);
    Object.assign(shape, { s: high * e, c: 1 - 0.1 * Math.sin(Math.PI * e) });
    return;
  }
  const a = (bb.u - 0.4) / bb.air;
  if (a < 1) {
    carry(frame, bb.x0 + (bb.tx - bb.x0) * a, bb.z0 + (bb.tz - bb.z0) * a);
    const down = a > 0.6 ? 1 - W((a - 0.6) / 0.4) : 1;
    shape.s = high * (1 - 0.6 * Math.sin(Math.PI * a)) * down;
    every(frame, 0.06, () => show.fx.dust(boss.x, boss.z, 0.6, undefined, 4));
    return;
  }
  const t = Math.max(0, 1 - (bb.u - 0.4 - bb.air) / 0.4);
  Object.assign(shape, { c: 1 - 0.15 * t, l: 1 + 0.08 * t });
}

function pull(frame: Frame): void {
  const { show, boss, bb, shape } = frame;
  const r = clamp((bb.u - 0.2) / 0.6, 0, 1);
  shape.c = 1 + 0.05 * Math.sin(Math.PI * r);
  for (const foe of bb.pulled) {
    if (!foe.pl || !stands(foe)) continue;
    const { x0, z0 } = foe.pl;
    const d = Math.hypot(x0 - boss.x, z0 - boss.z) || 1;
    const stop = boss.rad + foe.rad + 0.6;
    const e = W(r);
    foe.x = x0 + (boss.x + ((x0 - boss.x) / d) * stop - x0) * e;
    foe.z = z0 + (boss.z + ((z0 - boss.z) / d) * stop - z0) * e;
    foe.pl.y = 0.6 * Math.sin(Math.PI * r);
    foe.face = Math.atan2(foe.z - boss.z, boss.x - foe.x);
  }
  const { bfx } = show;
  if (bfx && !bb.hit) {
    every(frame, 0.05, () => {
      for (const foe of bb.pulled) {
        if (stands(foe)) tether(bfx, mouth(boss), [foe.x, foe.ly + foe.hy, foe.z], bb.el);
      }
    });
  }
  if (bb.u >= bb.at - 0.42) once(frame, () => void swingBody(boss, bb.cx, bb.cz, true, 0));
}

const MOTIONS = {
  ...{ strike: swing, slam: swing, spikes: swing, throw: swing },
  ...{ nova: swell, rain: swell, breath: swell },
  ...{ leap, spin, charge, roar, blink, swoop, pull },
} as const;

/** One frame of the move under way. */
export function bossMove(show: BattleShow, boss: ShowFighter, bb: BossBrain, dt: number): void {
  if (!bb.k) return;
  const { g, body } = boss;
  const shape: Shape = { s: 0, c: 1, l: 1, z: 1, tilt: 0 };
  const animated = isFighter(body);
  MOTIONS[bb.k]({ show, boss, bb, dt, shape, animated });
  const { s, c, l, z, tilt } = shape;
  g.position.y = GROUND + s;
  g.scale.set(l * z, c * z, l * z);
  if (!animated) body.rotation.z = tilt;
}

import { impact, nova, slash, streak } from '../../art/combat/attacks';
import { rage } from '../../art/combat/gore';
import { top } from './bossbody';
import { danger } from './dodge';
import { foes, stands, tint } from './fighters';
import { knockAll, knockOne } from './hits';
import type { BattleShow } from './show';
import type { BossBrain, GatheredBlow, ShowFighter, Xyz } from './types';

/** The moment a boss's move strikes: the ground breaks, bystanders fly, and every gathered blow arrives. */

interface Impact {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly bb: BossBrain;
  /** Colours of the boss. */
  readonly c1: number;
  readonly c2: number;
  /** Foes who aren't on their way out of harm's way. */
  readonly near: readonly ShowFighter[];
}

// A blow that the move itself can't bring

function shardFrom({ show, c2 }: Impact, { b, f }: GatheredBlow, [x, y, z]: Xyz): void {
  const land = show.during(() => {
    f();
    show.fx.burst(b.x, b.z, c2, 10, 3, 0.16, b.hy);
    knockOne(b, b.x - x, b.z - z, 0);
  });
  show.fx.projectile(x, y, z, b.x, b.ly + b.hy, b.z, c2, 0.26, 20, 1.8, { len: 1.6, land });
}

const shard = (now: Impact, blow: GatheredBlow, x = now.boss.x, z = now.boss.z): void =>
  shardFrom(now, blow, [x, now.boss.ly + Math.max(1, now.boss.hy), z]);

// What strikes

function shock({ show, bb, c1 }: Impact, radius: number, strength = 1): void {
  show.fx.shock(bb.cx, bb.cz, radius, c1);
  if (show.bfx) impact(show.bfx, bb.cx, bb.cz, bb.r, bb.el, strength);
}

function crash(now: Impact): void {
  const { show, boss, bb, c1, near } = now;
  const { cx, cz, r, k } = bb;
  const flew = k === 'leap' || k === 'throw';
  if (k === 'leap') {
    boss.x = cx;
    boss.z = cz;
  }
  if (flew) show.fx.explosion(cx, cz, (k === 'leap' ? 0.55 : 0.6) * r, c1);
  shock(now, k === 'charge' ? 0.75 * r : r, flew ? 1.4 : 1);
  knockAll(near, cx, cz, r, k === 'leap' ? 1.5 : 1.2);
  show.shake(k === 'leap' ? 0.85 : k === 'charge' ? 0.45 : 0.6);
  show.sfx('slam', boss);
  if (k !== 'charge') show.sfx('explode', boss);
}

function whirl({ show, boss, bb, c1, near }: Impact): void {
  const { x, z } = boss;
  for (let i = 0; i < 6; i++) show.fx.swing(x, z, (i * Math.PI) / 3, bb.r, c1, Math.max(0.8, 0.7 * boss.hy));
  show.fx.ring(x, z, c1, 1.2 * bb.r, 0.6);
  show.fx.dust(x, z, 1.2);
  knockAll(near, x, z, bb.r, 1);
  show.shake(0.35);
  show.sfx('whoosh', boss);
}

function roars({ show, boss, bb, c1, near }: Impact): void {
  const { x, z, rad } = boss;
  show.fx.ring(x, z, 0xff3020, bb.r, 0.8);
  show.fx.ring(x, z, c1, 0.6 * bb.r, 0.8);
  show.fx.smoke(x, z, 2, 0x7a5a48);
  show.fx.dust(x, z, 1.6);
  if (show.bfx) rage(show.bfx, x, z, rad, bb.el, top(boss));
  knockAll(near, x, z, bb.r, 0);
  show.shake(0.45);
  show.sfx('roar', boss);
}

function bursts(now: Impact): void {
  const { show, boss, bb, near } = now;
  if (show.bfx) nova(show.bfx, boss.x, boss.z, bb.r, bb.el, top(boss) / 2);
  show.fx.shock(boss.x, boss.z, bb.r, now.c1);
  knockAll(near, boss.x, boss.z, bb.r, 1.2);
  show.shake(0.6);
  show.sfx('explode', boss);
  show.sfx('slam', boss);
}

function appears(now: Impact): void {
  const { show, boss, bb, near } = now;
  shock(now, bb.r);
  knockAll(near, bb.cx, bb.cz, bb.r, 1.2);
  show.shake(0.5);
  show.sfx('slam', boss);
}

function dives({ show, boss, bb, near }: Impact): void {
  const [fx, fz] = [Math.cos(bb.ang), -Math.sin(bb.ang)];
  if (show.bfx) streak(show.bfx, bb.x0, bb.z0, bb.tx, bb.tz, boss.hy, bb.el, 1.4 * boss.rad);
  for (const foe of near) {
    const way = danger(bb, foe);
    if (way) knockOne(foe, way[0] + 0.5 * fx, way[1] + 0.5 * fz, 1);
  }
  show.shake(0.4);
  show.sfx('whoosh', boss);
  show.sfx('thud', boss);
}

function drags(now: Impact): void {
  const { show, boss, bb, near } = now;
  shock(now, bb.r);
  const pulled = new Set(bb.pulled);
  for (const foe of pulled) {
    foe.pl = null;
    if (stands(foe)) knockOne(foe, foe.x - boss.x, foe.z - boss.z, 1.2);
  }
  knockAll(
    near.filter((foe) => !pulled.has(foe)),
    ...([bb.cx, bb.cz, bb.r, 1.2] as const),
  );
  show.shake(0.5);
  show.sfx('slam', boss);
}

function strike(now: Impact): void {
  const { show, boss, bb, near } = now;
  switch (bb.k) {
    case 'slam':
    case 'leap':
    case 'charge':
    case 'throw':
      crash(now);
      return;
    case 'spin':
      whirl(now);
      return;
    case 'roar':
      roars(now);
      return;
    case 'nova':
      bursts(now);
      return;
    case 'blink':
      appears(now);
      return;
    case 'swoop':
      dives(now);
      return;
    case 'pull':
      drags({ show, boss, bb, near, c1: now.c1, c2: now.c2 });
      return;
    case 'strike':
      if (bb.heavy) show.shake(0.22);
  }
}

// What the gathered blows look like

function deliverStrike(now: Impact, blow: GatheredBlow): void {
  const { show, boss, bb, c1 } = now;
  const { b, f } = blow;
  const [dx, dz] = [b.x - boss.x, b.z - boss.z];
  if (Math.hypot(dx, dz) > boss.rad + b.rad + 2.6) {
    shard(now, blow);
    return;
  }
  const angle = Math.atan2(-dz, dx);
  const size = 1.4 + 0.4 * boss.rad;
  const drawn = show.bfx && slash(show.bfx, [b.x, b.ly + b.hy, b.z], angle, size, bb.el, bb.heavy);
  if (!drawn) {
    show.fx.swing(b.x, b.z, angle, size, bb.heavy ? c1 : 0xffffff, b.ly + b.hy);
    if (bb.heavy) show.fx.flash(b.x, b.ly + b.hy, b.z, c1, 0.6);
  }
  if (bb.heavy) show.fx.dust(b.x, b.z, 0.9);
  f();
  knockOne(b, dx, dz, bb.heavy ? 1.2 : 0);
  show.sfx(bb.heavy ? 'slam' : 'melee', b);
}

/** Lands when something comes down or up at its own time. */
function atPoint({ show, bb }: Impact, { f }: GatheredBlow, t: number, then: () => void): void {
  show.after(Math.max(0, t - bb.u), () => {
    f();
    then();
  });
}

function deliverRain(now: Impact, blow: GatheredBlow): void {
  const { show, bb } = now;
  const { b } = blow;
  const point = bb.pts.find((one) => one.b === b);
  if (!point) {
    shard(now, blow);
    return;
  }
  atPoint(now, blow, point.t, () => {
    knockOne(b, b.x - point.x, b.z - point.z, 0);
    show.sfx(bb.el === 'storm' ? 'zap' : 'explode', b);
    show.shake(0.18);
  });
}

function deliverSpikes(now: Impact, blow: GatheredBlow): void {
  const { show, boss, bb } = now;
  const { b } = blow;
  let nearest = 0.9 + b.rad + 0.8;
  let at = -1;
  for (const { x, z, t } of bb.pts) {
    const d = Math.hypot(b.x - x, b.z - z);
    if (d > nearest) continue;
    nearest = d;
    at = t;
  }
  if (at < 0) {
    shard(now, blow);
    return;
  }
  atPoint(now, blow, at, () => {
    knockOne(b, b.x - boss.x, b.z - boss.z, 1);
    show.sfx('thud', b);
    show.shake(0.15);
  });
}

function deliverBreath(now: Impact, blow: GatheredBlow): void {
  const { show, bb, c1 } = now;
  const { b, f } = blow;
  if (!danger(bb, b)) {
    shardFrom(now, blow, [bb.cx, now.boss.ly + 0.7 * top(now.boss), bb.cz]);
    return;
  }
  f();
  knockOne(b, Math.cos(bb.ang), -Math.sin(bb.ang), 0);
  show.fx.burst(b.x, b.z, c1, 10, 3, 0.18, b.hy);
}

/** Whether the move reaches whom the blow is for. */
function reaches({ k, cx, cz, r, crushed, pulled }: BossBrain, b: ShowFighter): boolean {
  if (crushed.includes(b) || pulled.includes(b)) return true;
  return k !== 'roar' && Math.hypot(b.x - cx, b.z - cz) <= r + b.rad;
}

function deliver(now: Impact, blow: GatheredBlow): void {
  const { bb } = now;
  switch (bb.k) {
    case 'strike':
      deliverStrike(now, blow);
      return;
    case 'rain':
      deliverRain(now, blow);
      return;
    case 'spikes':
      deliverSpikes(now, blow);
      return;
    case 'breath':
      deliverBreath(now, blow);
      return;
    case 'swoop':
      if (danger(bb, blow.b)) blow.f();
      else shard(now, blow);
      return;
    default:
      if (reaches(bb, blow.b)) blow.f();
      else shard(now, blow, bb.cx, bb.cz);
  }
}

export function land(show: BattleShow, boss: ShowFighter, bb: BossBrain): void {
  bb.hit = true;
  bb.stop?.();
  bb.stop = null;
  const [c1, c2] = tint(show, boss);
  const near = foes(show, bb.side).filter(({ dg }) => !dg);
  const now: Impact = { show, boss, bb, c1, c2, near };
  strike(now);
  const blows = bb.pend;
  bb.pend = [];
  for (const blow of blows) deliver(now, blow);
}

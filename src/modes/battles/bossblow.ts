/*
 * Turns the strike of a boss's clip into effects, a shake and a sound. bossBlow takes the point
 * where the clip struck and the spot it was meant for, packs them with a colour and a scale into
 * one Blow, and picks the routine for the look the clip names. Nothing here moves a fighter or
 * deals damage: the routines only draw and sound through show, and cast and bolt leave a part of
 * that for later.
 */
import { beam, thunder } from '../../art/combat/beams';
import { crack, explosion, ring, swing } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import type { ClipImpact } from '../../art/figures/clipplayer';
import { WHITE } from '../../core/color';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** What the clips of a boss with bones do where they strike. */

interface Blow {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly heavy: boolean;
  readonly c: number;
  readonly k: number;
  /**
   * x, y, z is where the clip struck, tx and tz the target on the ground. The target brings no
   * height, so cast and breathe aim at 1.
   */
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly tx: number;
  readonly tz: number;
  /** Towards the target. */
  readonly a: number;
}

function slam({ show, boss, heavy, c, k, x, z, tx, tz }: Blow): void {
  const { fx } = show;
  // Halfway between the striking point and the target: struck at x 2 with the target at x 6, the
  // ground breaks at x 4.
  const [mx, mz] = [(x + tx) / 2, (z + tz) / 2];
  crack(fx, mx, mz, 1.2 * k);
  fx.dust(mx, mz, 1.1 * k);
  ring(fx, mx, mz, c, 2.2 * k, 0.7);
  fx.burst(mx, mz, c, 14 * k, 5, 0.2, 0.4);
  if (heavy) {
    explosion(fx, mx, mz, 1.4 * k, c);
    ring(fx, mx, mz, WHITE, 3.2 * k, 0.9);
  }
  show.shake(heavy ? 0.6 : 0.28);
  show.sfx('slam', boss);
}

function stomp({ show, boss, heavy, k, x, z }: Blow): void {
  crack(show.fx, x, z, 0.9 * k);
  show.fx.dust(x, z, 0.9 * k);
  ring(show.fx, x, z, 0xd8c8a8, 1.8 * k, 0.5);
  show.shake(heavy ? 0.4 : 0.2);
  show.sfx('thud', boss);
}

function sweep({ show, boss, heavy, c, k, y, a }: Blow, kind: string): void {
  const { x, z, radius } = boss;
  // Angles run against z, hence the minus: angle 0 points along +x, a quarter turn along -z.
  // bossBlow derives a the same way, so the two must change together.
  const at = (angle: number, d: number): [number, number] => [x + d * Math.cos(angle), z - d * Math.sin(angle)];
  const size = (kind === 'tail' ? 2.8 : 2.2) * k;
  const [sx, sz] = at(a, 0.6 * radius);
  for (const turn of [-0.5, 0, 0.5]) swing(show.fx, sx, sz, a + turn, size, turn ? c : WHITE, Math.max(0.8, 0.6 * y));
  if (kind !== 'arc') for (const turn of [-0.6, 0, 0.6]) show.fx.dust(...at(a + turn, radius + 1.2), 0.6, undefined, 8);
  show.shake(heavy ? 0.35 : 0.15);
  show.sfx('whoosh', boss);
}

function bite({ show, boss, c, k, tx, tz, a }: Blow, claw: boolean): void {
  const { fx } = show;
  // Steps back from the target towards the boss, so the stroke is drawn in front of the victim.
  const short = (d: number): [number, number] => [tx - d * Math.cos(a), tz + d * Math.sin(a)];
  swing(fx, ...short(1.2), a, 1.8 * k, c, 1.5);
  if (claw) swing(fx, ...short(1), a + 0.5, 1.6 * k, WHITE, 0.9);
  fx.burst(tx, tz, c, 12, 4, 0.18, 1.2);
  fx.burst(tx, tz, 0xff6050, 8, 3, 0.14, 1);
  show.shake(0.15);
  show.sfx(claw ? 'whoosh' : 'bite', boss);
}

function cast({ show, boss, heavy, c, k, x, y, z, tx, tz }: Blow): void {
  const { fx } = show;
  fx.burst(x, z, c, 10, 2, 0.16, y);
  // Handed to the projectile as its landing, so it waits for the shot. A light cast ends after the
  // burst and the ring.
  const land = show.during(() => {
    fx.burst(tx, tz, c, 16 * k, 4, 0.2, 0.8);
    ring(fx, tx, tz, c, 1.6 * k, 0.6);
    if (!heavy) return;
    explosion(fx, tx, tz, 1.3 * k, c);
    fx.sparkle(tx, tz, c, 16, 1.6);
    show.shake(0.4);
  });
  projectile(fx, [x, y, z], [tx, 1, tz], c, 0.3 * k, 26, 0, { len: 3, land });
  show.sfx('skill', boss);
}

function breathe({ show, boss, c, k, x, y, z, tx, tz }: Blow): void {
  const { fx } = show;
  beam(fx, [x, y, z], [tx, 1, tz]);
  // Nine puffs follow the beam, the last one right on the target at height 1. From a mouth at
  // height 4 the third hangs at 4 + (1 - 4) / 3 = 3.
  for (let i = 1; i <= 9; i++) {
    const n = i / 9;
    fx.burst(x + (tx - x) * n, z + (tz - z) * n, c, 5, 2.5, 0.25, y + (1 - y) * n);
  }
  ring(fx, tx, tz, c, 1.4 * k, 0.8);
  fx.dust(tx, tz, 1.2, c);
  show.shake(0.3);
  show.sfx('breath', boss);
}

function bolt({ show, boss, c, k, tx, tz }: Blow): void {
  const { fx } = show;
  thunder(fx, tx, tz);
  show.after(0.1, () => thunder(fx, tx, tz));
  explosion(fx, tx, tz, 1.2 * k, c);
  ring(fx, tx, tz, c, 2 * k, 0.9);
  fx.burst(tx, tz, WHITE, 20, 6, 0.16, 1);
  show.shake(0.55);
  show.sfx('zap', boss);
  show.sfx('explode', boss);
}

export function bossBlow(
  show: BattleShow,
  boss: ShowFighter,
  { fx: look, at, heavy }: ClipImpact,
  tx: number,
  tz: number,
): void {
  // The clip of a throw draws nothing here; crash in bossland draws the explosion at the aimed
  // point when the move lands.
  if (boss.brain?.move === 'throw') return;
  const { x, y, z } = at;
  const a = Math.atan2(boss.z - tz, tx - boss.x);
  const blow: Blow = { show, boss, heavy, c: look?.color ?? 0xffd070, k: look?.size ?? 1, x, y, z, tx, tz, a };
  switch (look?.k) {
    case 'slam':
      slam(blow);
      return;
    case 'stomp':
      stomp(blow);
      return;
    case 'sweep':
    case 'tail':
    case 'arc':
      sweep(blow, look.k);
      return;
    case 'bite':
    case 'claw':
      bite(blow, look.k === 'claw');
      return;
    case 'cast':
      cast(blow);
      return;
    case 'breath':
      breathe(blow);
      return;
    case 'bolt':
      bolt(blow);
      return;
    default:
      show.fx.burst(tx, tz, blow.c, 12, 4, 0.2, 1);
      show.sfx('melee', boss);
  }
}

/*
 * Draws a combo in which heroes shoot at one target: sight lines gather on it first, then each
 * pulse sends a volley. The start and the pulses both ask markAimPoint where to aim, so sights and
 * shots follow one rule. In a pulse, markShot launches the missile of each hero present and
 * answers its arrival time, and the impact, bursts and hit sounds are scheduled ahead from that
 * number. Nothing is stored between the calls.
 */
import type { Vector3 } from 'three';
import { UP } from '../effects/points';
import type { ShootOptions, Theme } from '../effects/types';
import {
  COMBO_COIN,
  type ComboHero,
  type ComboPulse,
  type ComboStart,
  comboGain,
  comboHeroes,
  GOLD_COLORS,
  MARK_COLORS,
  MARK_TIMES,
  markAimPoint,
} from './combo';
import type { EffectContext } from './recipes/types';
import { cachedTheme, pointAt, scaledCount } from './vocab';

/** Two marksmen take aim at one head; the last of their shots pays out. */

export const markStart: ComboStart = (ctx, run) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...MARK_COLORS);
  const gold = cachedTheme(ctx, ...GOLD_COLORS);
  const { lock } = MARK_TIMES;
  // Without a target the sights still meet, at the centre of the combo; markPulse, by contrast,
  // draws nothing then.
  const target = run.tgt ?? run.ctr;
  const aim = markAimPoint(run, target);
  const sights = lite ? 4 : 9;
  for (const { p } of comboHeroes(run)) {
    v.burst(th.glow, p, 1, { life: lock, sizeMul: 0.9 });
    for (let k = 0; k < sights; k++) {
      // Later sights are wider and come later: of nine, the first has width 0.05 at delay 0, the
      // last about 0.086 at 8/9 of the lock time. The last one therefore starts before the flash
      // that marks the lock.
      const width = 0.05 + (0.04 * k) / sights;
      const look = { duration: 0.02, length: 0.12, width, color: th.edge, intensity: 1.6 };
      v.trail(p, aim, { ...look, delay: (k / sights) * lock });
    }
  }
  v.burst(th.glow, aim, 1, { sizeMul: 2.2, delay: lock });
  v.burst(th.ring, aim, 1, { sizeMul: 2, delay: lock });
  const above = aim.clone().setY(aim.y + 0.8 * U);
  v.burst(gold.star, above, scaledCount(ctx, 3), { speed: [0.5, 1.5], delay: lock + 0.05 });
  const wave = { r0: 0.3, r1: 1.8, duration: 0.4, color: th.edge, alpha: 0.8, delay: lock };
  v.decal(P.DECAL.SHOCKWAVE, pointAt(ctx, target, 0), wave);
  P.impact(v, aim, null, th, { size: 0.5, delay: lock });
  v.sound('yayGerme', run.a?.p ?? run.ctr, 0, comboGain(ctx, 0.7));
  v.sound('sarj', run.ctr, 0.1, comboGain(ctx, 0.35));
  v.sound('buton', target, lock, comboGain(ctx, 0.8));
  v.sound('kritikVurus', target, lock, comboGain(ctx, 0.45));
  v.sound('altin', target, lock + 0.2, comboGain(ctx, 0.7));
  ctx.keep(run.c.vt ?? 12);
};

const SHOT_SOUNDS: Readonly<Record<string, string>> = {
  mage: 'buyuParilti',
  gambler: 'hancerFirlat',
  berserker: 'hancerFirlat',
};

/** One hero's shot; answers when it arrives. */
function markShot(ctx: EffectContext, th: Theme, { p, cls }: ComboHero, aim: Vector3, delay: number, last: boolean) {
  const { v, U } = ctx;
  const size = last ? 1.7 : 1;
  if (cls === 'mage') {
    // A trail is told how long to fly, not how fast, so the time comes from the distance: 10 * U
    // away takes 10 / 20 = 0.5. The same number gives the arrival, which the other classes get
    // from v.shoot.
    const duration = p.distanceTo(aim) / (20 * U);
    v.trail(p, aim, { delay, duration, arc: 0.4, length: 0.3, width: 0.32 * size, color: th.core, intensity: 1.5 });
    return delay + duration;
  }
  const trails = [{ width: 0.12 * size, length: 0.1, color: th.edge, intensity: 1.3 }];
  const all: ShootOptions = { delay, trails };
  if (cls === 'gambler') {
    const card = { speed: 30, arc: 0.3, scale: 0.9 * size, rollSpin: 16, emissive: 0.6, tint: th.core };
    return v.shoot('dagger', p, aim, { ...all, ...card });
  }
  if (cls === 'berserker') {
    const axe = { speed: 22, arc: 0.6, scale: 1.2 * size, pitchSpin: 18, emissive: 0.4, tint: th.edge };
    return v.shoot('dagger', p, aim, { ...all, ...axe });
  }
  const arrow = { speed: 34, arc: 0.2, scale: size, emissive: 0.5, tint: th.core };
  return v.shoot('arrow', p, aim, { ...all, ...arrow });
}

export const markPulse: ComboPulse = (ctx, run, pulse) => {
  const { v, P, U } = ctx;
  const { c, tgt } = run;
  if (!tgt) return;
  // Pulses count from 0, so of three the one numbered 2 pays out, in gold and with larger shots.
  const last = pulse === c.pulses - 1;
  const gold = cachedTheme(ctx, ...GOLD_COLORS);
  const th = last ? gold : cachedTheme(ctx, ...MARK_COLORS);
  const aim = markAimPoint(run, tgt);
  // Stays in force when neither hero is left, so the target is still hit and the last pulse still
  // pays out.
  let delay = 0.1;
  // The pair is walked by its fixed places, gaps included: the second hero shoots 0.07 later even
  // when alone.
  [run.a, run.b].forEach((hero, j) => {
    if (!hero) return;
    const arrives = markShot(ctx, th, hero, aim, 0.07 * j, last);
    // The first hero's arrival times the one shared impact; the second's counts when the first is
    // missing. With arrivals at 0.4 and 0.55 the impact comes at 0.4.
    if (j === 0 || !run.a) delay = arrives;
    v.sound(SHOT_SOUNDS[hero.cls] ?? 'okAtis', hero.p, 0.07 * j, comboGain(ctx, 0.6));
  });
  P.impact(v, aim, null, th, { size: last ? 1.5 : 0.75, delay });
  if (!last) {
    v.burst(th.spark, aim, scaledCount(ctx, 6), { speed: [2, 5], delay });
    v.sound('okIsabet', tgt, delay, comboGain(ctx, 0.6));
    return;
  }
  v.burst(gold.glow, aim, 1, { sizeMul: 3.4, delay });
  v.burst(COMBO_COIN, aim, scaledCount(ctx, 24), { dir: UP, spread: 0.9, speed: [3, 7], delay });
  const above = aim.clone().setY(aim.y + 0.6 * U);
  v.burst(gold.star, above, scaledCount(ctx, 5), { speed: [0.8, 2], sizeMul: 1.3, delay: delay + 0.05 });
  const wave = { r0: 0.4, r1: 3.2, duration: 0.55, color: gold.edge, alpha: 0.9, delay };
  v.decal(P.DECAL.SHOCKWAVE, pointAt(ctx, tgt, 0), wave);
  v.sound('kritikVurus', tgt, delay, comboGain(ctx, 1));
  v.sound('altinlar', tgt, delay + 0.08, comboGain(ctx, 0.9));
};

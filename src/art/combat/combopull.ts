/*
 * Draws a combo that pulls inward in repeated beats and bursts on the last one. The start leads
 * trails from the heroes to the eye, opens the vortex and sets skulls spiralling in; each pulse
 * then adds a shrinking ring, new spirals and a hit on some of the struck points. Both work out
 * the same centre and reach from the run they are given, so no state has to pass between them.
 */
import { WHITE } from '../../core/color';
import { TAU } from '../../core/math';
import { randomIn, UP } from '../effects/points';
import {
  COMBO_SKULL,
  COMBO_SPIRIT_DOT,
  type ComboPulse,
  type ComboStart,
  comboGain,
  comboHeroes,
  PULL_COLORS,
  skullSpiral,
} from './combo';
import { cachedTheme, pointAt, scaledCount } from './vocab';

/** Spirits circle a maelstrom and drag everybody in, until it bursts. */

export const pullStart: ComboStart = (ctx, { c, ctr, a, b }) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...PULL_COLORS);
  const reach = c.r / U;
  const ground = pointAt(ctx, ctr, 0);
  const eye = pointAt(ctx, ctr, 0.4);
  for (const { p } of comboHeroes({ a, b })) {
    v.burst(th.glow, p, 1, { sizeMul: 1.3 });
    const way = { duration: 0.45, arc: 1.2 };
    v.trail(p, eye, { ...way, length: 0.3, width: 0.45, color: th.edge, intensity: 1.3 });
    v.trail(p, eye, { ...way, length: 0.15, width: 0.15, color: WHITE, intensity: 1.2 });
  }
  const swirl = { r0: 0.3 * reach, r1: 0.9 * reach, duration: 1.3, color: th.edge, alpha: 0.7, spin: 3 };
  v.decal(P.DECAL.VORTEX, ground, swirl);
  const spirals = lite ? 3 : 6;
  for (let k = 0; k < spirals; k++) {
    // Each skull runs from the outer edge to near the eye and sinks from 1.2 to 0.4 on the way.
    const way = { r0: 0.95 * reach, r1: 0.3, h0: 1.2, h1: 0.4, dur: 0.9, spin: 0.7 };
    // The starting angles share out a full turn, 60 degrees apart for six skulls. The sixth sets
    // out at 0.15 + 0.25 = 0.4 and takes 0.9, so it arrives at 1.3, just as the vortex runs out.
    skullSpiral(ctx, ctr, { ...way, a0: (k / spirals) * TAU, delay: 0.15 + 0.05 * k });
  }
  const ring = { radius: 0.9 * reach, shell: true, flat: true, up: 1.2, speed: [0.3, 1], jitter: 0.6 } as const;
  v.burst(COMBO_SPIRIT_DOT, ground, scaledCount(ctx, 20), ring);
  v.sound('golgeBelirme', ctr, 0, comboGain(ctx, 0.75));
  v.sound('yaratikDogus', ctr, 0.25, comboGain(ctx, 0.45));
  v.sound('golgeGecis', ctr, 0.7, comboGain(ctx, 0.6));
  // Lasts until the final pulse plus 1.2 for its burst to fade. With first 1, every 0.5 and four
  // pulses that is 1 + 1.5 + 1.2 = 3.7.
  ctx.keep(c.first + c.every * (c.pulses - 1) + 1.2);
};

export const pullPulse: ComboPulse = (ctx, { c, ctr }, pulse, struck) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...PULL_COLORS);
  const reach = c.r / U;
  const ground = pointAt(ctx, ctr, 0);
  const last = pulse === c.pulses - 1;
  // The start radius is the larger one, so this shockwave closes in on the centre instead of
  // spreading.
  const inward = { r0: reach, r1: 0.25 * reach, duration: 0.55, color: th.edge, alpha: 0.6 };
  v.decal(P.DECAL.SHOCKWAVE, ground, inward);
  for (let k = 0; k < (lite ? 1 : 2); k++) {
    const way = { r0: 0.9 * reach, r1: 0.4, h0: 1, h1: 0.5, dur: 0.5, spin: 0.5, size: 0.8 };
    // A random angle keeps the spirals of successive pulses from following the same path.
    skullSpiral(ctx, ctr, { ...way, a0: randomIn(0, TAU), delay: 0.1 * k });
  }
  // However many were struck, at most six are drawn, or three in lite mode. Their hits follow 0.02
  // apart, the sixth at 0.1.
  struck.slice(0, lite ? 3 : 6).forEach((point, i) => {
    const delay = 0.02 * i;
    const thrown = { dir: UP, spread: 1, speed: [1.5, 3.5], delay } as const;
    v.burst(COMBO_SPIRIT_DOT, pointAt(ctx, point, 0.3), scaledCount(ctx, 5), thrown);
    P.impact(v, point, null, th, { size: last ? 0.9 : 0.6, delay });
  });
  if (last) {
    const heart = pointAt(ctx, ctr, 0.8);
    v.burst(th.glow, heart, 1, { sizeMul: 2.6 });
    v.burst(th.spark, heart, scaledCount(ctx, 22), { dir: UP, spread: 0.6, speed: [6, 12] });
    const skulls = { dir: UP, spread: 0.7, speed: [3, 6], life: 0.9, sizeMul: 1.5 } as const;
    v.burst(COMBO_SKULL, heart, scaledCount(ctx, 6), skulls);
    const wave = { r0: 0.3, r1: 0.8 * reach, duration: 0.5, color: th.edge, alpha: 0.9 };
    v.decal(P.DECAL.SHOCKWAVE, ground, wave);
    const spray = { radius: 1, dir: UP, spread: 0.9, speed: [3, 7] } as const;
    v.burst(COMBO_SPIRIT_DOT, ground, scaledCount(ctx, 24), spray);
    v.sound('patlama', ctr, 0, comboGain(ctx, 0.6));
    v.sound('golgeBelirme', ctr, 0.05, comboGain(ctx, 0.6));
  } else v.sound(pulse % 2 ? 'dumanPuf' : 'golgeGecis', ctr, 0, comboGain(ctx, 0.4));
};

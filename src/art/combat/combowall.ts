/*
 * Draws a round wall that rises from the ground, stands and sinks again, and the ward that pulses
 * inside it. The start schedules the whole life of the wall at once, as delays taken from
 * WALL_TIMES, so rising dust, shockwave, sounds and settling dust keep step without a later call.
 * The pulses add gold rings at the centre and hits on the struck points, and need nothing from the
 * start but the same run values.
 */
import { UP } from '../effects/points';
import {
  COMBO_WALL_DUST,
  COMBO_WALL_SHARD,
  type ComboPulse,
  type ComboStart,
  comboGain,
  comboHeroes,
  GOLD_COLORS,
  WALL_COLORS,
  WALL_TIMES,
  wallDelay,
} from './combo';
import { cachedTheme, pointAt, ringPoint, scaledCount } from './vocab';

/** Two heroes call a bastion out of the ground, and its ward beats back whoever stands inside. */

export const wallStart: ComboStart = (ctx, { c, ctr, a, b, ang }) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...WALL_COLORS);
  const { rise, spread, sink, end } = WALL_TIMES;
  const reach = c.r / U;
  const ground = pointAt(ctx, ctr, 0);
  for (const { p } of comboHeroes({ a, b })) {
    const foot = pointAt(ctx, p, 0);
    v.decal(P.DECAL.RUNE, foot, { r0: 1, r1: 1.2, duration: rise + 0.2, color: th.edge, alpha: 0.75, spin: 2 });
    // The inflow takes 0.5, the delay of the glow after it, so the hero lights up as the motes
    // reach him.
    v.converge(th.inflow, p, scaledCount(ctx, 12), { radius: 1.4, time: 0.5 });
    v.burst(th.glow, p, 1, { sizeMul: 1.4, delay: 0.5 });
    v.line(th.mote, foot, ground, scaledCount(ctx, 8), { radius: 0.2, t0: 0.3, t1: rise, sizeMul: 0.8 });
  }
  const seal = { r0: 0.92 * reach, r1: reach, duration: rise + 0.15, color: th.edge, alpha: 0.6, spin: 0.8 };
  v.decal(P.DECAL.RUNE, ground, seal);
  // Even where v.n answers less, the ring has at least eight places for dust, enough to read as a
  // circle.
  const stones = lite ? 8 : Math.max(8, v.n(16));
  for (let k = 0; k < stones; k++) {
    // The half step puts each place in the middle of its share of the circle: with eight, the
    // first is at 22.5 degrees and the next at 67.5.
    const angle = ((k + 0.5) / stones) * 2 * Math.PI;
    // The delay depends on the angle and on the facing of the combo, so the dust can run along the
    // wall. It must come from wallDelay, which holds that timing for the combo.
    const delay = wallDelay(angle, ang);
    const foot = ringPoint(ctx, ctr, angle, reach);
    const up = rise + delay;
    v.burst(COMBO_WALL_DUST, foot, scaledCount(ctx, 3), { flat: true, speed: [1, 2.5], radius: 0.3, delay: up });
    // Every second place throws shards, half as many bursts as there are places for dust.
    if (k % 2 === 0) {
      v.burst(COMBO_WALL_SHARD, foot, scaledCount(ctx, 4), { dir: UP, spread: 0.9, speed: [3, 6], delay: up });
    }
    // Sinking stretches the same delay by half: a place that rises 0.2 late settles at sink + 0.3
    // + 0.2. The order around the ring stays as it was.
    const down = sink + 1.5 * delay + 0.2;
    const settling = { flat: true, speed: [0.6, 1.8], radius: 0.4, up: 0.3, delay: down } as const;
    v.burst(COMBO_WALL_DUST, foot, scaledCount(ctx, 3), settling);
  }
  const wave = { r0: 0.5 * reach, r1: 1.15 * reach, duration: 0.55, color: th.edge, alpha: 0.8, delay: rise };
  v.decal(P.DECAL.SHOCKWAVE, ground, wave);
  if (!lite) P.dustRing(v, ground, { size: 1.4, delay: rise });
  v.sound('runAktif', ctr, 0, comboGain(ctx, 0.6));
  v.sound('sarj', ctr, 0.25, comboGain(ctx, 0.45));
  v.sound('vurusAgir', ctr, rise, comboGain(ctx, 0.9));
  v.sound('sokDalgasi', ctr, rise + 0.02, comboGain(ctx, 0.7));
  v.sound('inis', ctr, rise + 0.12, comboGain(ctx, 0.8));
  v.sound('metalCarpma', ctr, rise + spread, comboGain(ctx, 0.35));
  v.sound('savurmaAgir', ctr, sink, comboGain(ctx, 0.45));
  v.sound('inis', ctr, sink + 0.35, comboGain(ctx, 0.5));
  ctx.keep(end);
};

export const wallPulse: ComboPulse = (ctx, { c, ctr }, _pulse, struck) => {
  const { v, P, U, lite } = ctx;
  const gold = cachedTheme(ctx, ...GOLD_COLORS);
  const th = cachedTheme(ctx, ...WALL_COLORS);
  const reach = c.r / U;
  const ground = pointAt(ctx, ctr, 0);
  const wave = { r0: 0.4, r1: 0.95 * reach, duration: 0.7, color: gold.edge, alpha: 0.6 };
  v.decal(P.DECAL.SHOCKWAVE, ground, wave);
  // The negative spin turns this inner seal against the one the start laid along the wall.
  const seal = { r0: 0.35 * reach, r1: 0.42 * reach, duration: 0.9, color: gold.edge, alpha: 0.5, spin: -1.5 };
  v.decal(P.DECAL.RUNE, ground, seal);
  v.burst(gold.glow, pointAt(ctx, ctr, 0.6), 1, { sizeMul: 2.2 });
  const ring = { radius: 0.95 * reach, shell: true, flat: true, up: 1.6, speed: [0.1, 0.4], jitter: 0.25 } as const;
  v.burst(gold.mote, ground, scaledCount(ctx, 18), ring);
  struck.slice(0, lite ? 3 : 6).forEach((point, i) => {
    const delay = 0.03 * i;
    // Just the first victim passes a ground point to the impact; the others pass null, which keeps
    // a crowd from repeating that part.
    P.impact(v, point, i === 0 ? pointAt(ctx, point, 0) : null, th, { size: 0.9, delay });
    if (!c.stun) return;
    const above = point.clone().setY(point.y + 0.5 * U);
    v.burst(th.star, above, scaledCount(ctx, 2), { speed: [0.5, 1.5], delay: delay + 0.05 });
  });
  v.sound('sokDalgasi', ctr, 0, comboGain(ctx, 0.45));
  v.sound('buyuParilti', ctr, 0.05, comboGain(ctx, 0.4));
  // A pulse may strike nobody, and then there is no place for this sound.
  if (struck[0]) v.sound('vurusAgir', struck[0], 0, comboGain(ctx, 0.6));
};

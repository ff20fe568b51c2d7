/*
 * Draws a storm that drops a lightning tower at the centre, then the bolts that leap from it. The
 * start schedules everything around two moments of ZAP_DOME_TIMES: the strike leaves the sky at
 * fall and lands at impact, where the blast, debris, ground bolts and sounds are set off together.
 * Each pulse sends bolts from the tower's top to the struck points and fills up with bolts to the
 * rim. Both get the top from zapTowerHeight, so pulse bolts begin where the strike ended.
 */
import { TAU } from '../../core/math';
import { randomIn } from '../effects/points';
import {
  COMBO_CLOUD,
  type ComboPulse,
  type ComboStart,
  comboGain,
  comboHeroes,
  ZAP_COLORS,
  ZAP_DOME_TIMES,
  zapTowerHeight,
} from './combo';
import { cachedTheme, pointAt, ringPoint, scaledCount } from './vocab';

/** A storm gathers over two heroes and lets a spire of lightning fall between them. */

export const zapStart: ComboStart = (ctx, { c, ctr, a, b }) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...ZAP_COLORS);
  const { fall, impact, end } = ZAP_DOME_TIMES;
  const reach = c.r / U;
  // The cloud hangs at a fixed height of 16, whatever the radius of the combo; the tower's top
  // below depends on it.
  const sky = ctr.clone().setY(16);
  const top = ctr.clone().setY(zapTowerHeight(c.r));
  const heroes = comboHeroes({ a, b });
  for (const { p } of heroes) {
    v.converge(th.inflow, p, scaledCount(ctx, 10), { radius: 1.2, time: 0.35 });
    v.burst(th.glow, p, 1, { sizeMul: 1.3, delay: 0.3 });
  }
  const look = { color: th.edge, width: 0.16, amp: 0.6 };
  [0.18, 0.42, 0.66].forEach((delay, i) => {
    // Two heroes take turns, first, second, first; a lone one sends all three bolts. With none the
    // remainder is NaN, the lookup gives undefined and the check below skips the bolt.
    const hero = heroes[i % heroes.length];
    if (hero) v.bolt(hero.p, sky, { ...look, delay, duration: 0.2 });
  });
  v.burst(COMBO_CLOUD, sky, scaledCount(ctx, 9), { radius: 1.6, speed: [0.2, 0.6], flat: true, jitter: 0.3 });
  v.burst(th.glow, sky, 1, { sizeMul: 3, delay: 0.5 });
  v.decal(P.DECAL.AOE, ctr, { r1: reach, duration: impact + 0.1, color: th.edge, alpha: 0.55 });

  const ground = pointAt(ctx, ctr, 0);
  // The flight lasts exactly from fall to impact, so the strike reaches the top as the blast goes
  // off. Changing either time keeps the two together.
  const strike = { delay: fall, duration: impact - fall, length: 0.25, width: 0.9, color: th.edge, intensity: 1.6 };
  v.trail(sky, top, strike);
  P.impact(v, pointAt(ctx, ctr, 0.6), ground, th, { size: 1.6, delay: impact });
  const wave = { r0: 0.4, r1: 1.1 * reach, duration: 0.6, color: th.edge, alpha: 0.9, delay: impact };
  v.decal(P.DECAL.SHOCKWAVE, ground, wave);
  const sparks = { flat: true, speed: [6, 12], up: 1.5, delay: impact } as const;
  v.burst(th.spark, pointAt(ctx, ctr, 0.3), scaledCount(ctx, 26), sparks);
  const rubble = { dir: { x: 0, y: 1, z: 0 }, spread: 1, speed: [4, 8], delay: impact } as const;
  v.burst(P.DEBRIS, ground, scaledCount(ctx, 12), rubble);
  if (!lite) {
    // The burn mark begins at impact and lasts the rest of the show, hence end - impact.
    const burnt = { r0: 1.4, r1: 1.7, duration: end - impact, color: th.edge, alpha: 0.6, delay: impact };
    v.decal(P.DECAL.SCORCH, ground, burnt);
    P.dustRing(v, ground, { size: 1.6, delay: impact });
  }
  for (let k = 0; k < 4; k++) {
    // Each bolt has its own quarter turn, about 1.57, plus up to 1 at random. Neighbours thus stay
    // at least 0.57 apart, and the four cannot bunch on one side.
    const angle = (k / 4) * TAU + randomIn(0, 1);
    const foot = ringPoint(ctx, ctr, angle, reach * randomIn(0.5, 0.9));
    // The width must follow the spread of look, or the 0.16 in it would win.
    v.bolt(top, foot, { ...look, width: 0.14, delay: impact + 0.04, duration: 0.25 });
  }
  v.sound('sarj', ctr, 0, comboGain(ctx, 0.6));
  v.sound('simsek', ctr, 0.42, comboGain(ctx, 0.6));
  v.sound('atesTopu', ctr, fall - 0.1, comboGain(ctx, 0.45));
  v.sound('inis', ctr, impact, comboGain(ctx, 1));
  v.sound('metalCarpma', ctr, impact, comboGain(ctx, 0.6));
  v.sound('patlama', ctr, impact, comboGain(ctx, 0.5));
  v.sound('gokGurultusu', ctr, impact + 0.25, comboGain(ctx, 0.8));
  ctx.keep(end);
};

/** Lightning leaps from the spire to whom it strikes, or else to the rim. */
export const zapPulse: ComboPulse = (ctx, { c, ctr }, pulse, struck) => {
  const { v, P, U, lite } = ctx;
  const th = cachedTheme(ctx, ...ZAP_COLORS);
  const reach = c.r / U;
  const top = ctr.clone().setY(zapTowerHeight(c.r));
  const last = pulse === c.pulses - 1;
  const hit = struck.slice(0, lite ? 3 : 5);
  hit.forEach((point, i) => {
    const delay = 0.03 * i;
    v.bolt(top, point, { color: th.edge, width: 0.2, amp: 0.5, delay, duration: 0.2 });
    P.impact(v, point, null, th, { size: 0.7, delay: delay + 0.02 });
    // Stars for the stunned come with the first pulse alone; later pulses strike without them.
    if (pulse > 0 || !c.stun) return;
    const above = point.clone().setY(point.y + 0.5 * U);
    v.burst(th.star, above, scaledCount(ctx, 2), { speed: [0.5, 1.5], delay: delay + 0.05 });
  });
  // Fills up to three bolts, so the tower is never idle. With one victim, i runs over 1 and 2 and
  // the delays go on at 0.03 and 0.06; with three or more the loop does nothing.
  for (let i = hit.length; i < 3; i++) {
    const delay = 0.03 * i;
    const rim = ringPoint(ctx, ctr, randomIn(0, TAU), reach * randomIn(0.8, 0.95), randomIn(0.3, 1.6));
    v.bolt(top, rim, { color: th.edge, width: 0.12, amp: 0.5, delay, duration: 0.2 });
    v.burst(th.spark, rim, scaledCount(ctx, 5), { speed: [2, 5], delay });
  }
  v.burst(th.glow, top, 1, { sizeMul: last ? 2.2 : 1.2 });
  v.burst(th.spark, top, scaledCount(ctx, last ? 16 : 6), { speed: [3, 7] });
  if (last) {
    const wave = { r0: 0.5, r1: reach, duration: 0.5, color: th.edge, alpha: 0.8 };
    v.decal(P.DECAL.SHOCKWAVE, ctr, wave);
  }
  v.sound('simsek', top, 0, comboGain(ctx, last ? 0.9 : 0.55));
  if (hit[0]) v.sound('buyuIsabet', hit[0], 0.03, comboGain(ctx, 0.5));
  // Thunder rolls on the third pulse and on the last. When these are the same pulse it sounds
  // once.
  if (last || pulse === 2) v.sound('gokGurultusu', ctr, 0.15, comboGain(ctx, 0.6));
};

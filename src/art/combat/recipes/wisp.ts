/*
 * Turns the context of a cast into a schedule of trails, bursts, bolts, decals and sounds. Nothing
 * here runs again later: each recipe queues its pieces in one go, and motion comes from their
 * staggered delays. Those delays share one zero, so a trail, the sparks along it and the burst at
 * its end must be changed together. The number a recipe returns is the moment of its first hit or
 * arrival, while the recipes that outlast it also pass a longer time to keep. The beam works
 * through beamEnd, which turns an angle into a point between two foes.
 */
import { lerp } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import type { Point } from '../../effects/points';
import { linearStep } from '../relic';
import {
  cachedTheme,
  castOrigin,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  spiralBurst,
} from '../vocab';
import { arcPoint } from './paths';
import type { Recipe, RecipeContext, RecipeTable } from './types';

/** A beam that sweeps, little lights that seek, souls drawn in, and a night of lanterns. */

const { GLOW } = SHAPE;

const WI_SPARK_HEAD = particlePreset(GLOW, 0xffffff, 0x7ff0ff, {
  life: [0.1, 0.14],
  size: [0.42, 0.48],
  grow: 0.6,
  alpha: 0.95,
});
const WI_LANTERN = particlePreset(GLOW, 0xffe0a0, 0xff7a20, {
  life: [1.8, 2.4],
  size: [0.32, 0.42],
  grow: 0.1,
  alpha: 0.95,
  drag: 0.6,
  gravity: -0.9,
});

/** Where a foe stands as the caster sees him: radians from straight ahead, and metres away. */
interface Bearing {
  /**
   * Sorted by this from low to high before beamEnd sees it; zero is the direction of the cast.
   */
  readonly angle: number;
  readonly far: number;
  /**
   * A height in the world, not relative to the caster, so beamEnd uses it without adding from.y.
   */
  readonly y: number;
}

/** The end of the beam on its way from foe to foe. */
function beamEnd({ from, dir }: RecipeContext, stops: readonly Bearing[], angle: number): Point {
  // Finds the first stop at or beyond the angle and takes the one before it as partner; starting
  // at index 1 makes sure there is one. Past the last stop the final pair serves, and linearStep
  // holds the distance at its far end. With angles -0.3, 0 and 0.3, an angle of 0.1 falls between
  // the second and the third, a third of the way along.
  const ahead = stops.findIndex((stop, i) => i > 0 && stop.angle >= angle);
  const [a, b] = ahead < 0 ? stops.slice(-2) : stops.slice(ahead - 1, ahead + 1);
  // Fewer than two stops give no pair to blend, so the beam then ends at the caster's own
  // position.
  if (!a || !b) return from;
  const f = linearStep(angle, a.angle, b.angle);
  const way = Math.atan2(dir.x, dir.z) + angle;
  const far = lerp(a.far, b.far, f);
  return { x: from.x + Math.sin(way) * far, y: lerp(a.y, b.y, f), z: from.z + Math.cos(way) * far };
}

/** A beam across up to four foes, from one side to the other. */
const wi_beam: Recipe = (ctx) => {
  const { v, P, th, from, dir, lite } = ctx;
  const eye = castOrigin(ctx, 1.2, 0.4);
  const facing = Math.atan2(dir.x, dir.z);
  const foes = hitPoints(ctx)
    .slice(0, 4)
    .map((hit) => {
      const [x, z] = [hit.x - from.x, hit.z - from.z];
      // The plain difference of two angles can leave the range from -π to π. Taking atan2 of its
      // sine and cosine folds it back, so a foe just left of straight ahead isn't sorted as if he
      // were almost a full turn away.
      const turn = Math.atan2(x, z) - facing;
      return { hit, angle: Math.atan2(Math.sin(turn), Math.cos(turn)), far: Math.hypot(x, z), y: hit.y };
    })
    .sort((a, b) => a.angle - b.angle);
  const [first, last] = [foes[0], foes.at(-1)];
  if (!first || !last) return 0;
  // The margin of 0.3 on both sides lets the beam enter before the first foe and leave after the
  // last. It also keeps end - begin at 0.6 or more, so passes never divides by zero, even with a
  // single foe.
  const [begin, end] = [first.angle - 0.3, last.angle + 0.3];
  // Time at which the sweep crosses an angle: 0.08 at begin, 0.40 at end. A lone foe sits in the
  // middle and is crossed at 0.08 + 0.32 / 2 = 0.24. Rays, impacts and sounds all take their delay
  // from here, which keeps them in step.
  const passes = (angle: number): number => 0.08 + (0.32 * (angle - begin)) / (end - begin);

  // The two added stops copy the distance and height of the outermost foes, so the beam swings in
  // and out at their range.
  const stops = [{ ...first, angle: begin }, ...foes, { ...last, angle: end }];
  // Ten steps over 0.32 seconds start a ray every 0.032, close to its duration of 0.03, so the
  // sweep looks unbroken; the lite version has wider gaps.
  const steps = lite ? 5 : 10;
  for (let e = 0; e <= steps; e++) {
    const angle = lerp(begin, end, e / steps);
    const tip = beamEnd(ctx, stops, angle);
    const ray = { delay: passes(angle), duration: 0.03 };
    v.trail(eye, tip, { ...ray, length: 0.08, width: 0.6, color: th.edge, intensity: 0.9 });
    v.trail(eye, tip, { ...ray, length: 0.06, width: 0.16, intensity: 1.2 });
  }
  v.burst(th.glow, eye, 1, { sizeMul: 1.4, delay: 0.08 });
  v.burst(th.glow, eye, 1, { sizeMul: 1.2, delay: 0.24 });
  for (const { hit, angle } of foes) {
    const delay = passes(angle);
    if (!lite) v.bolt(eye, hit, { duration: 0.12, width: 0.2, amp: 0.25, color: th.core, delay });
    P.impact(v, hit, null, th, { size: 0.6, delay });
    v.sound('buyuIsabet', hit, delay, { gain: 0.5 });
  }
  v.sound('simsek', eye, 0.08, { gain: 0.35 });
  return passes(first.angle);
};

/** Three little lights fly out in curves, circle their foe once and pop. */
const wi_wisps: Recipe = (ctx) => {
  const { v, th, U, keep } = ctx;
  const hand = castOrigin(ctx, 1.25, 0.4);
  const heads = scaledCount(ctx, 6);
  // Gathers the earliest arrival and the latest pop over all lights: the first is returned, the
  // second goes to keep.
  let [first, over] = [Number.POSITIVE_INFINITY, 0];
  const points = hitPoints(ctx).slice(0, 3);
  points.forEach((hit, k) => {
    const side = k % 2 ? -1 : 1;
    // Each light runs leave, turn, arrive, pop, and starts 0.07 after the one before. The first
    // arrives at 0.42 and pops at 0.87, the third at 0.56 and 1.01.
    const leaves = 0.07 * k;
    const turns = leaves + 0.2;
    const arrives = turns + 0.22;
    const pops = arrives + 0.45;
    // Height in units of U. The ring point, the circle and the pop share it, so the light doesn't
    // jump between them.
    const h = hit.y / U + 0.45;
    // The offset changes sign and grows with k (0.9, -1.2, 1.5), which spreads the paths of lights
    // that may share a target.
    const corner = placeAt(ctx, arcPoint(hand, hit, 0, 0.5), 0, 0, side * (0.9 + 0.3 * k));
    corner.y = (hand.y + hit.y) / 2 + 0.6 * U;
    const ring = ringPoint(ctx, hit, 0, 0.5, h);
    const ribbon = { length: 0.16, width: 0.45, color: th.edge, intensity: 1.2 };
    v.trail(hand, corner, { ...ribbon, delay: leaves, duration: 0.2, arc: 0.5 });
    v.trail(corner, ring, { ...ribbon, delay: turns, duration: 0.22, arc: -0.3 });
    for (let e = 0; e < heads; e++) {
      // Stays below 1, so the first leg leaves its end point to the start of the second. The
      // delays use the same fraction of each trail's duration, which keeps the sparks at the tip
      // of the ribbon.
      const f = e / heads;
      v.burst(WI_SPARK_HEAD, arcPoint(hand, corner, 0.5 * U, f), 1, { delay: leaves + 0.2 * f });
      v.burst(WI_SPARK_HEAD, arcPoint(corner, ring, -0.3 * U, f), 1, { delay: turns + 0.22 * f });
    }
    // Radius 0.5 matches the ring point where the trail ended, and 0.45 seconds is just the time
    // between arrival and pop.
    const circle = { n: 1, r: 0.5, h, dur: 0.45, spin: 1.8, step: 0.05, sizeMul: 1.5 };
    spiralBurst(ctx, th.mote, hit, { ...circle, delay: arrives });

    const middle = pointAt(ctx, hit, h);
    v.burst(th.glow, middle, 1, { sizeMul: 1.8, delay: pops });
    v.burst(th.ring, middle, 1, { delay: pops });
    v.burst(th.star, middle, scaledCount(ctx, 3), { speed: [1, 2.5], delay: pops });
    v.burst(th.spark, middle, scaledCount(ctx, 6), { speed: [3, 6], up: 1, delay: pops });
    v.sound('buyuParilti', hit, arrives, { gain: 0.35 });
    v.sound('patlama', hit, pops, { gain: 0.3 });
    first = Math.min(first, arrives);
    over = Math.max(over, pops);
  });
  keep(over + 1);
  v.sound('buyuParilti', hand, 0, { gain: 0.6 });
  return first;
};

/**
 * Shared by every soul, the inflow and the flare, so that all of them meet at one moment.
 */
const SOULS_ARRIVE = 0.45;

/** Souls leave the foes and gather in the wisp. */
const wi_soul: Recipe = (ctx) => {
  const { v, th, R, from, hits, lite, keep } = ctx;
  const delay = SOULS_ARRIVE;
  const heart = castOrigin(ctx, 1.25, 0.3);
  const body = pointAt(ctx, from, 0.9);
  v.converge(th.inflow, body, scaledCount(ctx, 20), { radius: 0.9 * R, time: delay, jitter: 0.1 });
  hits.slice(0, 6).forEach((hit, i) => {
    v.burst(th.spark, hit, scaledCount(ctx, 3), { speed: [1, 3], delay: 0.02 * i });
    // Later souls leave later but fly faster, since the duration is what remains until the common
    // arrival: the first takes 0.40, the sixth 0.25. The limit of six keeps that remainder well
    // above zero.
    const leaves = 0.05 + 0.03 * i;
    const soul = { arc: 0.8, length: 0.2, width: 0.3, color: th.edge, intensity: 1.1 };
    v.trail(hit, heart, { ...soul, delay: leaves, duration: delay - leaves });
  });

  v.burst(th.glow, heart, 1, { sizeMul: 2, delay });
  v.burst(th.ring, body, 1, { sizeMul: 2.2, delay });
  v.decal(DECAL.RUNE, from, { r0: 1.1, r1: 1.3, duration: 1.4, color: th.edge, alpha: 0.75, spin: 1.2, delay });
  spiralBurst(ctx, th.mote, from, { n: lite ? 1 : 2, r: 0.8, h: 1, dur: 0.8, spin: 1, step: 0.06, delay });
  const rising = { radius: 0.7, flat: true, up: 1.2, speed: [0.2, 0.6], jitter: 0.3, delay: 0.5 } as const;
  v.burst(th.mote, from, scaledCount(ctx, 10), rising);

  // The rune starts at 0.45 and lasts 1.4, which makes 1.85.
  keep(1.85);
  v.sound('buyuParilti', from, 0, { gain: 0.6 });
  v.sound('runAktif', from, delay, { gain: 0.7 });
  return delay;
};

/** Lanterns rise, and golden lightning falls between them. */
const wi_fest: Recipe = (ctx) => {
  const { v, R, from, hits, voice, keep } = ctx;
  const lands = 0.35;
  const gold = cachedTheme(ctx, 0xfff4c0, 0xffa020);
  // Four points a quarter turn apart, used as targets only when nothing was hit, so the lightning
  // still falls.
  const corners = [0, 1, 2, 3].map((k) => ringPoint(ctx, from, (k * Math.PI) / 2 + 0.4, 0.6 * R, 0.6));
  const points = hits.length ? hits.slice(0, 8) : corners;

  const lanterns = { radius: 0.6 * R, flat: true, up: 1, speed: [0.1, 0.4], jitter: 0.35 } as const;
  v.burst(WI_LANTERN, pointAt(ctx, from, 0.6), scaledCount(ctx, 18), lanterns);
  v.decal(DECAL.RUNE, from, { r0: 0.5 * R, r1: 0.6 * R, duration: 1.6, color: gold.edge, alpha: 0.7, spin: 1 });
  const wave = { r0: 0.4, r1: R, duration: 0.6, color: gold.edge, alpha: 0.6, delay: lands };
  v.decal(DECAL.SHOCKWAVE, from, wave);
  points.forEach((hit, r) => {
    // One strike every 0.06 seconds; the eighth lands at 0.35 + 0.42 = 0.77.
    const delay = lands + 0.06 * r;
    v.bolt(pointAt(ctx, hit, 4.2), hit, { width: 0.4, amp: 0.5, color: 0xffd060, delay });
    v.burst(gold.glow, hit, 1, { sizeMul: 1.5, delay });
    v.burst(gold.spark, hit, scaledCount(ctx, 6), { speed: [3, 7], up: 2, delay });
    v.burst(gold.star, hit, 1, { speed: [0.3, 1], delay: delay + 0.03 });
    const foot = { r0: 0.2, r1: 1.2, duration: 0.35, color: gold.edge, alpha: 0.7, delay };
    v.decal(DECAL.SHOCKWAVE, pointAt(ctx, hit, 0), foot);
    // Only the first four strikes are heard, though up to eight are seen.
    if (r < 4) v.sound('simsek', hit, delay, { gain: 0.45 });
  });

  keep(2.6);
  v.sound('buyuParilti', from, 0, { gain: 0.6 });
  v.sound(`yasasin${voice}`, from, 0.05, { gain: 0.6 });
  v.sound('gokGurultusu', from, 0.4, { gain: 0.6 });
  return lands;
};

export const WISP_RECIPES: RecipeTable = { wi_beam, wi_wisps, wi_soul, wi_fest };

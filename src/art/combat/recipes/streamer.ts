/*
 * Schedules the particles, trails, ground decals and sounds of four skills. A recipe runs once per
 * cast: it reads places, colours and reach from the context, hands the pools in `v` their work
 * with delays in seconds, and returns the time at which the skill lands. No code here runs again
 * later in the cast, so sight and sound stay together only because they share the same delay
 * values. The particle presets are built once, when the module loads, and the table at the end
 * ties skill ids to the functions.
 */
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn } from '../../effects/points';
import {
  above,
  COIN_RAIN,
  cachedTheme,
  castOrigin,
  GOLD_THEME,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** Chat, a donation, a raid of viewers and a stream that goes viral. */

const { BUBBLE, DOT, GLOW, RING, SHARD } = SHAPE;

/** Each bubble of the chat has the next colour. */
const ST_PALETTE = [0xffb3e6, 0xb3e0ff, 0xd8b3ff, 0xfff0a0, 0xb3ffd0];
/**
 * The presets are built per colour at load, so a cast only picks a set by index. A bubble lives
 * just 0.05 to 0.06 seconds because `chat` emits a new one at each step of the flight; a longer
 * life would leave a row of bubbles hanging in the air.
 */
const CHAT = ST_PALETTE.map((color) => ({
  color,
  bubble: particlePreset(BUBBLE, color, color, { life: [0.05, 0.06], size: 0.5, alphaEnd: 1, rotate: false }),
  ring: particlePreset(RING, 0xffffff, color, { life: [0.25, 0.3], size: 0.35, grow: 3.5, rotate: false }),
  dots: particlePreset(DOT, color, color, {
    life: [0.35, 0.5],
    size: [0.06, 0.09],
    grow: 0.8,
    drag: 2,
    gravity: 5,
  }),
}));
const ST_BILL = particlePreset(SHARD, 0x8ae070, 0x4aa040, {
  life: [1, 1.3],
  size: [0.2, 0.28],
  alphaEnd: 0.2,
  drag: 3,
  gravity: 3,
  spin: [-6, 6],
  additive: 0,
});
const ST_RAID_RING = particlePreset(RING, 0xe0faff, 0x00a3ff, {
  life: [0.4, 0.45],
  size: 0.45,
  alpha: 0.7,
  rotate: false,
});
const ST_RAID_GLOW = particlePreset(GLOW, 0xe0faff, 0x00a3ff, {
  life: [0.35, 0.4],
  size: [0.5, 0.55],
  grow: 0.8,
  alpha: 0.8,
});
const ST_LIVE_FLASH = particlePreset(GLOW, 0xff6060, 0xff2020, { life: [0.12, 0.14], size: 0.4, grow: 0.5 });
const ST_HEART = particlePreset(GLOW, 0xffd0e8, 0xff5aa8, {
  life: [0.7, 1],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 1.4,
  gravity: -2,
});

/** Bubbles of chat fly at everybody. */
function chat(ctx: RecipeContext): number {
  const { v, th } = ctx;
  const mouth = castOrigin(ctx, 1.5, 0.2);
  v.burst(th.star, mouth, scaledCount(ctx, 3), { speed: [0.5, 1.5] });
  v.sound('buyuParilti', mouth, 0, { gain: 0.5 });
  // Starts above any possible first landing (at most 0.34), so the first point replaces it. The
  // loop must run at least once, or 9 seconds would be returned.
  let first = 9;
  for (const [i, point] of hitPoints(ctx).entries()) {
    const look = CHAT[i % CHAT.length];
    // Drawn once per target and shared by both trails and the bubbles, so that they follow one
    // path. With i = 2 and a duration of 0.3, the flight starts at 0.1 and lands at 0.4.
    const way = { delay: 0.05 * i, duration: randomIn(0.28, 0.34), arc: randomIn(0.8, 1.5) };
    const delay = way.delay + way.duration;
    // `mouth.y` is a world height, so it is divided by the hero unit to match the other lengths.
    const start = placeAt(ctx, mouth, mouth.y / ctx.U, 0, randomIn(-0.3, 0.3));
    v.trail(start, point, { ...way, length: 0.06, width: 0.45, color: look?.color, intensity: 1.2 });
    v.trail(start, point, { ...way, length: 0.14, width: 0.12 });
    if (look) {
      // Walks the path in tenths and delays each bubble to the moment when the flight gets there.
      // Adding 0.1 ten times gives slightly less than 1, so there are eleven steps and the last
      // bubble sits practically on the target.
      for (let u = 0; u < 1; u += 0.1) {
        const seen = { delay: way.delay + u * way.duration };
        v.burst(look.bubble, v.pathPoint(start, point, way.arc, u), 1, seen);
      }
      v.burst(look.ring, point, 1, { delay });
      v.burst(look.dots, point, scaledCount(ctx, 3), { delay, speed: [1.5, 3.5], up: 1 });
    }
    v.burst(th.glow, point, 1, { delay, sizeMul: 0.5 });
    v.sound('vurusHafif', point, delay, { gain: 0.4 });
    // The first target need not be hit first: it may land at 0.34 while the second lands at 0.05 +
    // 0.28 = 0.33.
    first = Math.min(first, delay);
  }
  return first;
}

/** Coins and bills rain into a shell of blue stars. */
function donation(ctx: RecipeContext): number {
  const { v, th, from, hits, R, keep } = ctx;
  // Shell, shock wave and return value share this time. Coins and bills are emitted at 0, so they
  // are already falling when the shell appears.
  const start = 0.15;
  const blue = cachedTheme(ctx, 0xe0f2ff, 0x4aa8ff);
  const coins = { flat: true, radius: 0.7 * R, speed: [0, 0.5], up: 1, jitter: 0.4 } as const;
  v.burst(COIN_RAIN, pointAt(ctx, from, 3.6), scaledCount(ctx, 24), coins);
  const bills = { flat: true, radius: 0.7 * R, speed: [0.3, 1], jitter: 0.5 } as const;
  v.burst(ST_BILL, pointAt(ctx, from, 3.2), scaledCount(ctx, 14), bills);
  const circle = { r0: 1.3, r1: 1.45, duration: 1.3, color: blue.edge, alpha: 0.7, spin: 1.2 };
  v.decal(DECAL.RUNE, from, { delay: start, ...circle });
  // Scatters stars over a dome of radius 1.45, the outer radius of the rune circle. Cosine gives
  // the distance from the axis and sine the height: a slope of 0.15 lies at 1.43 out and 0.22 up,
  // a slope of 1.35 at 0.32 out and 1.41 up.
  for (let i = scaledCount(ctx, 14); i > 0; i--) {
    const slope = randomIn(0.15, 1.35);
    const spot = ringPoint(ctx, from, randomIn(0, TAU), 1.45 * Math.cos(slope), 1.45 * Math.sin(slope));
    v.burst(blue.star, spot, 1, { delay: start + randomIn(0, 0.5), sizeMul: 0.5 });
  }
  v.burst(blue.glow, pointAt(ctx, from, 1), 1, { delay: start, sizeMul: 2 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: start, r0: 0.4, r1: R, duration: 0.5, color: th.edge, alpha: 0.8 });
  for (const [i, hit] of hits.entries()) {
    // Repeats after four steps (0.2, 0.24, 0.28, 0.32), so a large crowd does not draw the show
    // out.
    const delay = 0.2 + 0.04 * (i % 4);
    v.burst(th.spark, hit, scaledCount(ctx, 5), { delay, speed: [3, 6], up: 1 });
    v.burst(th.star, above(ctx, hit, 0.4), 1, { delay, speed: [0.3, 1] });
  }
  v.sound('altinlar', from, 0.05, { gain: 0.8 });
  v.sound('runAktif', from, start, { gain: 0.6 });
  // Outlasts the rune circle, which ends at 0.15 + 1.3 = 1.45.
  keep(1.55);
  return start;
}

/** Viewers pop up in an arc behind the streamer and charge. */
function raid(ctx: RecipeContext): number {
  const { v, P, th, from, dir, voice, lite } = ctx;
  const points = hitPoints(ctx);
  // The angle of the reversed facing direction, which is the middle of the arc.
  const behind = Math.atan2(-dir.z, -dir.x);
  // Equals the first runner's start plus run time, 0.22 + 0.26. Change it together with `run`, or
  // the shock sound and the returned time drift away from the first blow.
  const first = 0.48;
  v.decal(DECAL.SHOCKWAVE, from, { r0: 0.3, r1: 2, duration: 0.4, color: th.edge, alpha: 0.6 });
  for (const [i, point] of points.entries()) {
    // Centres the arc whatever the number of targets: one viewer stands straight behind, three
    // stand at -0.55, 0 and 0.55 radians.
    const stand = ringPoint(ctx, from, behind + (i - (points.length - 1) / 2) * 0.55, 1.5);
    const delay = 0.03 * i;
    const body = { duration: 0.05, length: 0.4, width: 0.5, color: th.edge, intensity: 1.1 };
    v.trail(stand, pointAt(ctx, stand, 1.3), { delay, ...body });
    for (const [ring, h] of [0.35, 0.75, 1.1].entries()) {
      v.burst(ST_RAID_RING, pointAt(ctx, stand, h), 1, { delay: delay + 0.03 * ring });
    }
    v.burst(ST_RAID_GLOW, pointAt(ctx, stand, 1.4), 1, { delay: delay + 0.06 });
    // A viewer appears at 0.03 * i but starts running at 0.22 + 0.04 * i, so the body is always
    // there before its charge.
    const run = { delay: 0.22 + 0.04 * i, duration: 0.26 };
    const hit = run.delay + run.duration;
    const chest = pointAt(ctx, stand, 0.8);
    v.trail(chest, point, { ...run, length: 0.16, width: 0.6, color: th.edge, intensity: 1.3 });
    v.trail(chest, point, { ...run, length: 0.12, width: 0.18, intensity: 1.2 });
    if (!lite) v.line(th.mote, chest, point, scaledCount(ctx, 4), { t0: run.delay, t1: hit, radius: 0.2 });
    P.impact(v, point, null, th, { delay: hit, size: 0.7 });
    v.burst(th.star, above(ctx, point, 0.5), scaledCount(ctx, 2), { delay: hit + 0.05, speed: [0.3, 1] });
    if (i < 3) v.sound('vurusOrta', point, hit, { gain: 0.4 });
  }
  v.sound(`yasasin${voice}`, from, 0, { gain: 0.7 });
  v.sound('golgeBelirme', from, 0.03, { gain: 0.5 });
  v.sound('sokDalgasi', points[0], first, { gain: 0.6 });
  return first;
}

/** The live light blinks, rings spread, and golden trophies drop. */
function viral(ctx: RecipeContext): number {
  const { v, th, from, hits, R, voice, keep } = ctx;
  const gold = cachedTheme(ctx, ...GOLD_THEME);
  for (const delay of [0, 0.22, 0.44]) v.burst(ST_LIVE_FLASH, pointAt(ctx, from, 2), 1, { delay });
  // The waves reach 0.6, 0.85 and 1.1 times R and get fainter, so the last one passes a little
  // beyond the skill's reach.
  for (let k = 0; k < 3; k++) {
    const wave = { r0: 0.3, r1: R * (0.6 + 0.25 * k), duration: 0.45, color: th.edge, alpha: 0.85 - 0.15 * k };
    v.decal(DECAL.SHOCKWAVE, from, { delay: 0.05 + 0.12 * k, ...wave });
  }
  v.burst(th.glow, pointAt(ctx, from, 1), 1, { sizeMul: 1.6 });
  const hearts = { delay: 0.1, flat: true, radius: 0.4 * R, up: 1.6, speed: [0.2, 0.6], jitter: 0.5 } as const;
  v.burst(ST_HEART, pointAt(ctx, from, 0.6), scaledCount(ctx, 24), hearts);
  // 1.57 is about a quarter turn. The random extra of up to 0.6 is smaller than that, so the four
  // places never swap or meet.
  const around = (_: unknown, j: number) =>
    ringPoint(ctx, from, 1.57 * j + randomIn(0, 0.6), R * randomIn(0.4, 0.7), 0.6);
  // With nobody struck, trophies drop at four places around the caster. This also makes sure that
  // the loop runs and gives `first` a real time.
  const winners = hits.length ? hits : Array.from({ length: 4 }, around);
  let first = 9;
  for (const [i, winner] of winners.entries()) {
    const low = pointAt(ctx, winner, 0.3);
    // The returned time is used as the moment of landing, so the bursts and the clang follow when
    // delay or duration is changed.
    const hit = v.shoot('bomb', placeAt(ctx, winner, 7, -0.5), low, {
      delay: 0.1 + 0.05 * i,
      duration: 0.35,
      scale: 1.4,
      pitchSpin: 6,
      stick: 0.1,
      tint: 0xffd040,
      tintMix: 0.6,
      emissive: 0.5,
      trails: [{ width: 0.25, length: 0.15, color: gold.edge, intensity: 1.2 }],
    });
    v.burst(gold.ring, low, 1, { delay: hit });
    v.burst(gold.spark, low, scaledCount(ctx, 6), { delay: hit, speed: [3, 6], up: 2 });
    v.burst(gold.star, pointAt(ctx, winner, 1), scaledCount(ctx, 2), { delay: hit + 0.03, speed: [0.4, 1.2] });
    if (i < 4) v.sound('metalCarpma', low, hit, { gain: 0.35 });
    first = Math.min(first, hit);
  }
  v.sound(`yasasin${voice}`, from, 0, { gain: 0.8 });
  v.sound('sokDalgasi', from, 0.05, { gain: 0.5 });
  // Has to come after the loop, because only then is the earliest landing known.
  v.sound('odul', from, first, { gain: 0.8 });
  keep(first + 1.4);
  return first;
}

export const STREAMER_RECIPES: RecipeTable = {
  st_chat: chat,
  st_dono: donation,
  st_raid: raid,
  st_viral: viral,
};

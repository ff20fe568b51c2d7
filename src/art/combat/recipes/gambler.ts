/*
 * Draws four moves built on games of chance and returns for each the time at which its blow lands.
 * A recipe rolls its luck first, then books all effects at once with delays worked out from that
 * result, so the picture and the sound agree. The projectile call hands back its arrival time,
 * which cards and dice pass on to the effects that follow. The wheel and the reels instead run on
 * fixed tables of times that end shortly before the blow. Helpers take over single stages: one
 * die, the red or black blast, and the reels.
 */
import type { Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE, type ShapeId } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import type { ParticlePreset, Theme } from '../../effects/types';
import {
  above,
  COIN_RAIN,
  cachedTheme,
  castOrigin,
  GOLD_THEME,
  headStars,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  screenSide,
  smokePreset,
  spiralBurst,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** Cards, dice, a wheel and a slot machine. What chance decides here is the picture, never the blow. */

const { DOT, GLOW, RING, SHARD, STAR } = SHAPE;

const GA_RED_DOT = particlePreset(DOT, 0xff4a5a, 0xd01830, {
  life: [0.3, 0.45],
  size: [0.07, 0.1],
  grow: 0.8,
  drag: 2,
  gravity: 6,
});
/**
 * Turned off from additive blending because near-black added to the scene would barely show. The
 * same holds for the dark pips, hub and smoke ring further down.
 */
const GA_BLACK_DOT = particlePreset(DOT, 0x1a1a22, 0x1a1a22, {
  life: [0.3, 0.45],
  size: [0.07, 0.1],
  grow: 0.8,
  drag: 2,
  gravity: 6,
  additive: 0,
});
const GA_PIP = particlePreset(DOT, 0x15151a, 0x15151a, {
  life: [0.55, 0.75],
  size: [0.1, 0.12],
  alphaEnd: 0.2,
  drag: 2,
  gravity: 4,
  additive: 0,
});
/**
 * So brief that the stamps laid along the ring fade right behind the leading one, which reads as a
 * moving ball.
 */
const GA_BALL = particlePreset(GLOW, 0xffffff, 0xfff0e0, { life: [0.09, 0.1], size: 0.22, grow: 0.6 });
const GA_FIRE = particlePreset(GLOW, 0xffe0a0, 0xd8282a, {
  life: [0.35, 0.6],
  size: [0.3, 0.5],
  grow: 1.2,
  drag: 2,
  gravity: -3,
});
const GA_SMOKE = smokePreset(0x3a3038, 0x1a1418, { alpha: 0.65 });

/** A fan of cards, red and black by turns. */
function cards(ctx: RecipeContext): number {
  const { v, th, lite } = ctx;
  const points = hitPoints(ctx);
  const count = lite ? 3 : 7;
  const hand = castOrigin(ctx, 1.15, 0.4);
  // A start value above any ordinary landing time. At least three cards fly, so it gives way to
  // the earliest of them, which is what the recipe returns.
  let first = 9;
  for (let i = 0; i < count; i++) {
    const red = i % 2 === 0;
    // Spreads the hand from -0.3 to 0.3. With seven cards, card 0 starts at -0.3, card 3 in the
    // middle and card 6 at 0.3. The division needs more than one card.
    const aside = (i / (count - 1) - 0.5) * 0.6;
    // The hand is a point in the world, while the height asked for here is counted in units of U,
    // hence the division.
    const start = placeAt(ctx, hand, hand.y / ctx.U, 0, aside);
    // Cards go round the hit points in turn: with three points, card 3 is back at the first. With
    // no points the index is NaN, the lookup finds nothing and the hand serves as the aim.
    const aim = above(ctx, points[i % points.length] ?? hand, randomIn(-0.15, 0.25));
    // This changes aim in place, so aim has to be a vector of its own and not the hit point
    // itself.
    aim.addScaledVector(ctx.right, randomIn(-0.2, 0.2) * ctx.U);
    const hit = v.shoot('card', start, aim, {
      delay: 0.035 * i,
      speed: 28,
      arc: randomIn(0.1, 0.5),
      scale: 1.1,
      rollSpin: 30,
      stick: 0.12,
      emissive: 0.2,
      trails: [
        { width: 0.18, length: 0.07, intensity: 1.2 },
        red
          ? { width: 0.1, length: 0.12, color: 0xff3040, intensity: 1.2 }
          : { width: 0.1, length: 0.12, color: 0x1a1a22, intensity: 0.8, additive: 0 },
      ],
    });
    const dots = { delay: hit, speed: [1.5, 3.5], up: 1 } as const;
    v.burst(red ? GA_RED_DOT : GA_BLACK_DOT, aim, scaledCount(ctx, 3), dots);
    v.burst(th.star, aim, 1, { delay: hit, speed: [0.3, 0.8], sizeMul: 0.5 });
    // One thud for each hit point, from the first card that reaches it; later cards on the same
    // point land silently.
    if (i < points.length) v.sound('hancerSaplanma', aim, hit, { gain: 0.45 });
    first = Math.min(first, hit);
  }
  v.sound('hancerFirlat', hand, 0, { gain: 0.6 });
  if (!lite) v.sound('hancerFirlat', hand, 0.1, { gain: 0.45 });
  return first;
}

/**
 * Math.random stays below 1, so the floor yields 0 to 5 and the die 1 to 6.
 */
const rollDie = (): number => 1 + Math.floor(6 * Math.random());

/** A die that bounces once and then shows its face in pips. */
function throwDie(ctx: RecipeContext, face: number, side: number, delay: number, blast: number): void {
  const { v, P, target, lite } = ctx;
  const look = { scale: 1.4, tint: 0xfff6e6, emissive: 0.15 };
  const bounce = placeAt(ctx, target, 0.44, -0.8, 0.3 * side);
  const rest = placeAt(ctx, target, 0.44, 0, 0.55 * side);
  const lob = { delay, duration: 0.26, arc: 1.4, pitchSpin: 16 * side, rollSpin: 6 };
  // The first leg ends short of the target, and its arrival time starts the second.
  const down = v.shoot('die', castOrigin(ctx, 1.2, 0.3), bounce, { ...look, ...lob });
  const hop = { delay: down, duration: 0.15, arc: 0.35, pitchSpin: 10 * side, rollSpin: 3 };
  // The stay is measured back from the blast, so both dice leave together although the second is
  // thrown 0.04 later. The first lands at 0.26, rests from 0.41 and stays 0.17; the second lands
  // at 0.30, rests from 0.45 and stays 0.13. Both are gone at 0.58. A longer throw must still
  // leave this value above zero.
  const still = v.shoot('die', bounce, rest, { ...look, ...hop, stick: blast - down - 0.09 });
  if (!lite) P.dustRing(v, pointAt(ctx, bounce, 0), { delay: down, size: 0.5 });
  // Pips wait for the blast, or for the die to lie still should that come later.
  const pips = { delay: Math.max(blast, still), speed: [1.5, 3], up: 2 } as const;
  // The count is the face itself and is not passed through scaledCount, since scaling would show a
  // wrong number.
  v.burst(GA_PIP, pointAt(ctx, rest, 0.7), face, pips);
  v.sound('vurusOrta', bounce, down, { gain: 0.5 });
}

/** The more they show the greater the blast; a pair turns it to gold. */
function dice(ctx: RecipeContext): number {
  const { v, P, th, from, target, hits, R } = ctx;
  const blast = 0.52;
  const faces = [rollDie(), rollDie()] as const;
  const sum = faces[0] + faces[1];
  // Runs from about 0.73 for a sum of 2 to 1.4 for 12, and drives both the impact and the reach of
  // the shock wave.
  const size = 0.6 + (sum / 12) * 0.8;
  // Needed for any roll: the stars are gold even without a pair. A pair adds the glow, the second
  // ring and the sound.
  const gold = cachedTheme(ctx, ...GOLD_THEME);
  for (const [i, face] of faces.entries()) throwDie(ctx, face, i ? 1 : -1, 0.04 * i, blast);
  const middle = pointAt(ctx, target, 0.5);
  P.impact(v, middle, target, th, { delay: blast, size });
  v.burst(th.spark, middle, scaledCount(ctx, 8 + sum), { delay: blast, speed: [4, 9], up: 2 });
  const wave = { r0: 0.3, r1: R * size, duration: 0.45, color: th.edge, alpha: 0.85 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: blast, ...wave });
  v.burst(gold.star, pointAt(ctx, target, 1.2), scaledCount(ctx, sum), { delay: 0.55, speed: [1, 3.5] });
  for (const hit of hits) v.burst(gold.star, above(ctx, hit, 0.5), 1, { delay: 0.57, speed: [0.3, 1] });
  // One roll in six on average. The golden ring starts 0.06 after the blast so that it follows the
  // first wave instead of covering it.
  if (faces[0] === faces[1]) {
    v.burst(gold.glow, middle, 1, { delay: blast, sizeMul: 2.2 });
    const ring = { r0: 0.3, r1: 1.5 * R, duration: 0.55, color: gold.edge, alpha: 0.9 };
    v.decal(DECAL.SHOCKWAVE, target, { delay: 0.58, ...ring });
    v.sound('kritikVurus', target, blast);
  }
  v.sound('savurma', from, 0, { gain: 0.6 });
  v.sound('patlama', target, blast, { gain: 0.35 + (sum / 12) * 0.4 });
  return blast;
}

/** Turns a second and seconds of each stretch of the ball's way. */
const BALL_RUN = [
  [2.4, 0.16],
  [1.6, 0.13],
  [1, 0.12],
  [0.45, 0.1],
] as const;
/**
 * The gaps grow from 0.06 to 0.11 as the ball slows, and the last click falls at 0.51, the sum of
 * the durations in BALL_RUN. Change the two lists together.
 */
const BALL_TICKS = [0, 0.06, 0.13, 0.21, 0.3, 0.4, 0.51];

/** A wheel opens under the target; red brings fire, black brings rock. */
function roulette(ctx: RecipeContext): number {
  const { v, P, th, target, hits, R, lite, keep } = ctx;
  const blast = 0.54;
  const r = 0.75 * R;
  v.decal(DECAL.RUNE, target, { r1: R, duration: 0.95, color: th.edge, alpha: 0.8, spin: 5 });
  const hub = { r1: 0.78 * R, duration: 0.95, color: 0x1c1418, alpha: 0.75, additive: 0, spin: -4 };
  v.decal(DECAL.RUNE, target, hub);
  // Both run on from stretch to stretch: where the ball is and when it gets there.
  let [angle, delay] = [randomIn(0, TAU), 0];
  for (const [turns, dur] of BALL_RUN) {
    const run = { n: 1, r, h: 0.2, dur, spin: -turns, step: lite ? 0.05 : 0.03 };
    spiralBurst(ctx, GA_BALL, target, { ...run, a0: angle, delay });
    // The ball runs against the positive sense, so the angle shrinks. The first stretch covers 2.4
    // * 0.16 = 0.384 of a turn, and the next must begin exactly there or the ball would jump.
    angle -= TAU * turns * dur;
    delay += dur;
  }
  // Angle and delay now hold the end of the run, so the enlarged ball flashes where it stopped, at
  // 0.51 and just before the blast.
  v.burst(GA_BALL, ringPoint(ctx, target, angle, r, 0.2), 1, { delay, sizeMul: 2 });
  for (const tick of BALL_TICKS) v.sound('buton', target, tick, { gain: 0.3 });
  // Drawn apart from the resting angle. It picks the theme, the kind of blast and the colour of
  // the ring; the returned time is the same for both.
  const red = Math.random() < 0.5;
  const look = red ? th : cachedTheme(ctx, 0xf0e8ff, 0x6a5a80);
  (red ? redBlast : blackBlast)(ctx, look, blast);
  const wave = { r0: 0.3, r1: R, duration: 0.4, color: red ? th.edge : 0xffffff, alpha: 0.6 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: 0.58, ...wave });
  // The remainder keeps the stagger within 0.09 however many are hit: the fifth strikes together
  // with the first.
  for (const [i, hit] of hits.entries()) P.impact(v, hit, null, look, { delay: blast + 0.03 * (i % 4), size: 0.6 });
  headStars(ctx, hits, 0.62, 0.5);
  // Covers the scorch mark of the red blast, which lasts 2 from the moment of the blow.
  keep(blast + 2);
  return blast;
}

/**
 * Sends flames up from a flat patch half as wide as R, with a flash and sparks from a point just
 * above the ground. Colours come from the theme passed in, and all starts at the given delay.
 */
function redBlast(ctx: RecipeContext, { glow, spark, edge }: Theme, delay: number): void {
  const { v, target, R } = ctx;
  const low = pointAt(ctx, target, 0.4);
  v.burst(glow, low, 1, { delay, sizeMul: 2.4 });
  const fire = { delay, flat: true, radius: 0.5 * R, up: 2.5, speed: [0.3, 1], jitter: 0.15 } as const;
  v.burst(GA_FIRE, pointAt(ctx, target, 0.2), scaledCount(ctx, 14), fire);
  v.burst(spark, low, scaledCount(ctx, 16), { delay, speed: [4, 9], up: 3 });
  v.decal(DECAL.SCORCH, target, { delay, r0: 0.6 * R, r1: 0.8 * R, duration: 2, color: edge, alpha: 0.8 });
  v.sound('atesPatlama', target, delay);
}

/**
 * Throws debris upward and pushes smoke outward close to the ground, under a dark ring. From the
 * theme it needs just the glow; the rumble follows the heavy blow by 0.02.
 */
function blackBlast(ctx: RecipeContext, { glow }: Theme, delay: number): void {
  const { v, P, target, R } = ctx;
  v.burst(glow, pointAt(ctx, target, 0.4), 1, { delay, sizeMul: 1.8 });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 12), { delay, dir: UP, spread: 1, speed: [3, 7] });
  const smoke = { delay, flat: true, radius: 0.4 * R, speed: [1.5, 3.5], up: 0.3 } as const;
  v.burst(GA_SMOKE, pointAt(ctx, target, 0.3), scaledCount(ctx, 8), smoke);
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.5, color: 0x2a2028, alpha: 0.8, additive: 0 };
  v.decal(DECAL.SHOCKWAVE, target, { delay, ...wave });
  P.dustRing(v, target, { delay, size: 1.3 });
  v.sound('vurusAgir', target, delay);
  v.sound('sokDalgasi', target, delay + 0.02, { gain: 0.6 });
}

// The slot machine

const SLOT_SYMBOLS: readonly (readonly [ShapeId, color: number, colorEnd: number])[] = [
  [STAR, 0xfff2a0, 0xffc020],
  [DOT, 0xff6a6a, 0xe02030],
  [RING, 0xffffff, 0x9ad8ff],
  [SHARD, 0x9aff9a, 0x30c040],
];
/**
 * The same symbols in two forms, built once: here fleeting ones for a running reel, below lasting
 * ones for a stopped reel. Rotation is off so that they stand upright like printed signs.
 */
const SLOT_BLUR = SLOT_SYMBOLS.map((symbol) =>
  particlePreset(...symbol, { life: [0.08, 0.09], size: 0.36, alphaEnd: 0.3, rotate: false }),
);
const SLOT_STOP = SLOT_SYMBOLS.map((symbol) =>
  particlePreset(...symbol, { life: [0.95, 1], size: 0.5, rotate: false }),
);
const SLOT_JACKPOT = particlePreset(STAR, 0xffffff, 0xff2030, {
  life: [0.95, 1],
  size: 0.62,
  grow: 1.1,
  rotate: false,
});
const SLOT_FRAME = particlePreset(GLOW, 0xfff0b0, 0xffb020, { life: [0.95, 1.05], size: 0.12, alpha: 0.9 });
/**
 * When the reels halt, from left to right. The last must come before the payout at 0.55 in
 * slotMachine, whose jackpot flash at 0.48 is tied to the third stop.
 */
const REEL_STOPS = [0.28, 0.38, 0.48];

/**
 * The index stays inside any list that has entries; the fallback covers an empty one.
 */
const anyOf = (symbols: readonly ParticlePreset[]): ParticlePreset =>
  symbols[Math.floor(symbols.length * Math.random())] ?? SLOT_JACKPOT;

/** Three reels above the gambler that stop one after the other. */
function spinReels(ctx: RecipeContext, middle: Vector3, jackpot: boolean): void {
  const { v, th } = ctx;
  const aside = screenSide(ctx);
  // Turns frame coordinates, x across the screen and y up, into a point in the world, so the
  // machine faces the viewer whichever way the gambler looks.
  const corner = (x: number, y: number): Vector3 => above(ctx, middle, y).addScaledVector(aside, x * ctx.U);
  // One pass draws a level bar and an upright post: -1 gives the lower bar and one post, 1 the
  // upper bar and the other. Two passes close the frame.
  for (const side of [-1, 1]) {
    const [h, bar, post] = [0.45 * side, scaledCount(ctx, 6), scaledCount(ctx, 3)];
    v.line(SLOT_FRAME, corner(-1, h), corner(1, h), bar, { t1: 0.08 });
    v.line(SLOT_FRAME, corner(side, 0.45), corner(side, -0.45), post, { t1: 0.08 });
  }
  for (const [reel, stop] of REEL_STOPS.entries()) {
    const x = 0.65 * (reel - 1);
    // Symbols fall through the window until the reel's own stop. The first reel gets six, from
    // 0.02 to 0.245, and the third gets eleven, so later reels visibly spin longer.
    for (let delay = 0.02; delay < stop; delay += 0.045) {
      v.burst(anyOf(SLOT_BLUR), corner(x, 0.25), 1, { delay, vel: { x: 0, y: -5, z: 0 } });
    }
    v.burst(jackpot ? SLOT_JACKPOT : anyOf(SLOT_STOP), corner(x, 0), 1, { delay: stop });
    v.burst(th.glow, corner(x, 0), 1, { delay: stop, sizeMul: 0.6 });
    v.sound('buton', middle, stop, { gain: 0.55 });
  }
  for (let i = 0; i < 8; i++) v.sound('buton', middle, 0.06 * i, { gain: 0.22 });
}

/** Coins rain down, and more of them when all reels show the same. */
function slotMachine(ctx: RecipeContext): number {
  const { v, th, from, hits, R, keep } = ctx;
  const pays = 0.55;
  const middle = pointAt(ctx, from, 3);
  // One pull in five. It is drawn before anything is shown, because the reels and the amount of
  // coins must tell the same story.
  const jackpot = Math.random() < 0.2;
  spinReels(ctx, middle, jackpot);
  // Coins start at the payout, and the effects on those hit follow from 0.65 on, leaving the rain
  // time to fall.
  const rain = { delay: pays, flat: true, radius: 0.85 * R, speed: [0, 0.6], up: 1.5, jitter: 0.35 } as const;
  v.burst(COIN_RAIN, pointAt(ctx, from, 4.2), scaledCount(ctx, jackpot ? 54 : 36), rain);
  v.decal(DECAL.SHOCKWAVE, from, { delay: pays, r0: 0.4, r1: R, duration: 0.55, color: th.edge, alpha: 0.9 });
  v.decal(DECAL.AOE, from, { delay: pays, r0: 0.95 * R, r1: R, duration: 0.6, color: th.edge, alpha: 0.3 });
  for (const [i, hit] of hits.entries()) {
    const delay = 0.65 + 0.04 * (i % 4);
    v.burst(th.star, above(ctx, hit, 0.4), 1, { delay, speed: [0.3, 1] });
    v.burst(th.spark, hit, scaledCount(ctx, 4), { delay, speed: [3, 6], up: 1 });
  }
  if (jackpot) {
    v.burst(th.glow, middle, 1, { delay: 0.48, sizeMul: 3 });
    v.burst(th.star, middle, scaledCount(ctx, 10), { delay: 0.51, speed: [2, 5] });
    v.decal(DECAL.SHOCKWAVE, from, { delay: 0.65, r0: 0.4, r1: 1.3 * R, duration: 0.65, alpha: 0.6 });
    v.sound('odul', middle, 0.48);
  }
  v.sound('altinlar', from, 0.7, { gain: jackpot ? 1 : 0.75 });
  keep(1.95);
  return pays;
}

/**
 * The keys here differ from the function names, so a function can be renamed freely as long as its
 * key stays.
 */
export const GAMBLER_RECIPES: RecipeTable = {
  ga_cards: cards,
  ga_dice: dice,
  ga_roul: roulette,
  ga_slot: slotMachine,
};

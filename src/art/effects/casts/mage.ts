/*
 * Builds three mage casts: ice spears, a falling rock that leaves burning ground, and lightning
 * that jumps along a chain of targets. Each cast turns the caster, works out its timings in
 * seconds from the start of the cast, and queues the whole show at once through delays, so nothing
 * is carried over between casts. The show is skipped when the path is out of view, but the hits
 * and the duration are worked out either way, so gameplay timing must not come to depend on the
 * drawing helpers. Visuals and hits agree because both use the same times and points.
 */
import { DECAL, SHAPE } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, dustRing, impact, theme } from '../vocab';
import {
  above,
  along,
  anyAngle,
  around,
  BURNING_ROCKS,
  burningTrails,
  chainTargets,
  chainVisible,
  facing,
  GLOWING_ROCK,
  mageWindUp,
  onDisc,
  shakeIfAsked,
  shout,
  sideOf,
  spikeRing,
  staffPoint,
  throwRocks,
  toVec,
} from './kit';

/** Ice, fire from the sky and lightning: the mages. */

const ICE = theme(0xe0fbff, 0x38b4ff);
const FIRE = theme(0xffe9a8, 0xff5a14);
const BOLT = theme(0xf0e8ff, 0x8468ff);

const FROST_PUFF: ParticlePreset = {
  shape: SHAPE.SNOW,
  life: [0.5, 0.9],
  size: [0.26, 0.42],
  grow: 0.6,
  drag: 2.4,
  gravity: 0.8,
  spin: [-2, 2],
  color: 0xffffff,
  colorEnd: 0x7accff,
};
const ICE_BITS: ParticlePreset = {
  shape: SHAPE.SHARD,
  life: [0.45, 0.8],
  size: [0.14, 0.28],
  grow: 0.6,
  drag: 0.8,
  gravity: 13,
  spin: [-12, 12],
  color: 0xe8fbff,
  colorEnd: 0x58b8ff,
  additive: 0.3,
};
const COLD_FOG: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.8, 1.4],
  size: [0.6, 1],
  grow: 2,
  drag: 2.4,
  gravity: -0.1,
  spin: [-0.6, 0.6],
  color: 0xf0faff,
  colorEnd: 0xa8d8f4,
  alpha: 0.5,
  additive: 0,
};
const BLAZE: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.45, 0.85],
  size: [0.6, 1],
  grow: 0.5,
  drag: 1.6,
  gravity: -2.6,
  color: 0xffc860,
  colorEnd: 0xe02c08,
};
/**
 * With `additive` at 0 these dark browns can cover what is behind them; blended additively they
 * would only brighten it. COLD_FOG does the same for its pale smoke.
 */
const SOOT: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [1, 1.7],
  size: [0.8, 1.3],
  grow: 2.2,
  drag: 1.6,
  gravity: -1.4,
  spin: [-0.8, 0.8],
  color: 0x6e5a50,
  colorEnd: 0x2e2824,
  alpha: 0.75,
  additive: 0,
};
const EMBERS: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.7, 1.3],
  size: [0.09, 0.16],
  grow: 0.4,
  drag: 0.7,
  gravity: 3,
  color: 0xffe09a,
  colorEnd: 0xff3a0a,
};
const JOLTS: ParticlePreset = {
  shape: SHAPE.SPARK,
  life: [0.18, 0.4],
  size: [0.06, 0.1],
  grow: 0.3,
  drag: 2.4,
  gravity: 5,
  stretch: 0.05,
  color: 0xffffff,
  colorEnd: 0x9a7aff,
};

// Three spears of ice

const ICE_TRAILS = [
  { width: 0.5, length: 0.1, color: ICE.edge, intensity: 1 },
  { width: 0.14, length: 0.08, color: 0xffffff, intensity: 1.3 },
];
/**
 * Shared by the crystal that forms and the one that flies, so the handover between the two shots
 * keeps the same tint.
 */
const ICE_TINT = { tint: 0x9fe0ff, tintMix: 0.9 } as const;

/**
 * One spear's plan, made in buzMizragi and read by the three helpers that form it, throw it and
 * let it strike. Both times count from the start of the cast.
 */
interface Spear {
  readonly start: Point;
  readonly aim: Point;
  /** When it flies off and when it strikes. */
  readonly leaves: number;
  readonly lands: number;
  /** The last one, 2, is the big one. */
  readonly nth: number;
}

/**
 * The spears leave at 0.42, 0.59 and 0.76 s, and the wind-up lasts 0.76 s, so its closing flare
 * meets the last and biggest one. Change one of these numbers and the others have to follow.
 */
function buzMizragi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, freeze = 1.5 } = options;
  const dir = facing(options);
  const chest = above(vfx, target, 0.8);
  const side = sideOf(dir);
  const seen = vfx.isVisibleSegment(from, target, 4);
  if (seen) {
    mageWindUp(vfx, from, staffPoint(vfx, from, dir), 0.76, ICE);
    vfx.sound('runAktif', from, 0, { gain: 0.4 });
    vfx.sound('buzOlusum', from, 0.03);
    shout(vfx, options, 'hah', from, 0.36, 0.7);
  }
  // The spears form around a point two units above the caster's feet and a little ahead: 0.8 to
  // either side, the middle one 0.45 higher. They aim only 0.22 apart, so they draw together on
  // the chest.
  const middle = along(vfx, from, dir, 0.25, 2);
  const hits = [0, 1, 2].map((j): EffectHit => {
    const start = along(vfx, middle, side, 0.8 * (j - 1), j === 1 ? 0.45 : 0);
    const aim = along(vfx, chest, side, 0.22 * (j - 1));
    const leaves = 0.42 + 0.17 * j;
    // The 30 has to match the `speed` in throwSpear, or the strike and its hit drift away from the
    // flight. At a distance of 12 effect units the first spear lands at 0.42 + 12 / 30 = 0.82 s.
    const time = leaves + start.distanceTo(aim) / (30 * vfx.unit);
    if (seen) {
      const spear = { start, aim, leaves, lands: time, nth: j };
      formSpear(vfx, spear, dir);
      throwSpear(vfx, from, spear);
      spearHit(vfx, target, spear, dir, freeze);
    }
    return { time, position: aim };
  });
  const [, , big] = hits;
  const time = big?.time ?? 0;
  if (seen) frozenGround(vfx, target, chest, time, freeze);
  // The stun is a hit of its own, added after the three strikes at the moment and place of the
  // last one. It has to come after `big` is taken from the list by its position.
  hits.push({ time, position: big?.position ?? chest, kind: 'stun', duration: freeze });
  return { duration: time + 0.5, hits };
}

/**
 * Each spear starts to gather 0.07 s after the one before, though they leave 0.17 s apart, so
 * later ones hang in the air for longer.
 */
function formSpear(vfx: VFXSystem, { start: at, leaves, nth }: Spear, dir: Point): void {
  const delay = 0.07 * nth;
  vfx.converge(ICE.inflow, at, vfx.n(6), { radius: 0.8, time: 0.2, delay });
  vfx.burst(FROST_PUFF, at, 1, { delay: delay + 0.16, sizeMul: 1.4 });
  vfx.burst(ICE.glow, at, 1, { delay: delay + 0.16, sizeMul: 0.6 });
  // The slide ends exactly when throwSpear takes over. For the last spear it starts at 0.14 + 0.14
  // = 0.28 s and lasts 0.76 - 0.28 = 0.48 s, which ends at 0.76 s.
  const slide = { delay: delay + 0.14, duration: leaves - delay - 0.14 };
  vfx.shoot('crystal', along(vfx, at, dir, -0.5), at, { ...slide, ...ICE_TINT, scale: 1.3, emissive: 0.35 });
}

function throwSpear(vfx: VFXSystem, from: Point, { start, aim, leaves: delay, lands, nth }: Spear): void {
  const big = nth === 2;
  const look = { scale: big ? 1.8 : 1.4, emissive: 0.45, rollSpin: 9, trails: ICE_TRAILS };
  vfx.burst(ICE.ring, start, 1, { delay, sizeMul: 0.8 });
  vfx.shoot('crystal', start, aim, { delay, speed: 30, ...ICE_TINT, ...look });
  // The puffs are spread from departure to landing, so the frost is laid along the path as the
  // spear passes.
  vfx.line(FROST_PUFF, start, aim, vfx.n(4), { t0: delay, t1: lands, radius: 0.15, sizeMul: 0.6 });
  vfx.sound('hancerFirlat', from, delay, { gain: 0.8 });
}

function spearHit(vfx: VFXSystem, target: Point, spear: Spear, dir: Point, freeze: number): void {
  const { aim, lands: delay, nth } = spear;
  const big = nth === 2;
  impact(vfx, aim, null, ICE, { size: big ? 1.1 : 0.75, dir, delay });
  vfx.burst(ICE_BITS, aim, vfx.n(big ? 14 : 7), { delay, speed: [3, 7], up: 2.5 });
  // The first two patches grow, 1 and then 1.35, and are short-lived. The last one is 2.3 wide in
  // radius and outlives the stun by 0.9 s: 2.4 s with the default freeze of 1.5.
  const frost = big
    ? { r1: 2.3, duration: freeze + 0.9, alpha: 0.95 }
    : { r1: 1 + 0.35 * nth, duration: 0.9, alpha: 0.7 };
  vfx.decal(DECAL.FROST, target, { ...frost, color: 0x9fdcff, additive: 0.55, delay });
  vfx.sound('buzKirilma', target, delay, { gain: big ? 1.1 : 0.7 });
}

function frozenGround(vfx: VFXSystem, target: Point, chest: Point, delay: number, freeze: number): void {
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 2.8, duration: 0.45, color: ICE.core, delay });
  vfx.burst(ICE.star, chest, vfx.n(2), { delay, speed: [0.5, 1.5], sizeMul: 1.4 });
  vfx.burst(FROST_PUFF, chest, vfx.n(8), { delay, speed: [1.5, 4], up: 1.5 });
  vfx.burst(COLD_FOG, target, vfx.n(8), { delay, flat: true, speed: [1, 3], radius: 0.4, up: 0.3 });
  vfx.sound('buyuIsabet', target, delay, { gain: 0.8 });
  // Spikes stay for the length of the freeze, give or take 0.2 s, so they go at about the time the
  // stun ends. spikeRing takes its radius in world units, hence the factor `unit`, while its
  // heights are in effect units.
  spikeRing(vfx, target, {
    count: 6,
    radius: 0.8 * vfx.unit,
    height: [0.7, 1.15],
    delay: delay + 0.03,
    stagger: 0.012,
    stick: [freeze - 0.2, freeze + 0.2],
    bulk: 0.7,
    lean: 0.35,
    look: { tint: 0xa8e4ff, tintMix: 0.85, emissive: 0.3 },
  });
}

// A burning rock from the sky

const ROCK_FALL = 0.5;

/**
 * The plan that the meteor helpers share. `radius` is in effect units, so code that needs world
 * units multiplies it by `unit`; the decals here are given it as it is.
 */
interface Meteor {
  readonly target: Point;
  readonly sky: Point;
  readonly crater: Point;
  readonly radius: number;
  /** Seconds until it strikes, and that the ground burns then. */
  readonly fall: number;
  readonly burn: number;
}

/**
 * With the defaults the rock strikes at 1.3 s, the ground hurts at 2.3, 3.3 and 4.3 s, and the
 * effect is over at 4.7 s. The shake is requested even when the rest is not drawn.
 */
function meteor(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, radius = 4, fall = 1.3, burn = 3 } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  if (vfx.isVisibleSegment(from, target, reach + 4)) {
    // The rock starts 15 units up, 6 back towards the caster's side and 3.5 to the right, so it
    // comes down at a slant over the caster's side and not straight from above.
    const sky = along(vfx, along(vfx, target, dir, -6, 15), sideOf(dir), 3.5);
    const crater = above(vfx, target, 0.25);
    const rock = { target, sky, crater, radius, fall, burn };
    meteorCall(vfx, options, staffPoint(vfx, from, dir), rock);
    meteorFall(vfx, rock);
    meteorHit(vfx, rock);
    throwRocks(vfx, crater, target, { ...BURNING_ROCKS, radius: reach, delay: fall });
    burningGround(vfx, rock);
  }
  shakeIfAsked(vfx, options, fall, 0.5, 0.4);
  // A copy of the target, so the crater stays put if the target walks on. All hits and the area
  // hold this same vector, so changing it through one of them would move the rest.
  const position = toVec(target);
  // The ticks split the burn into thirds, the last one falling at its very end. burningGround
  // repeats this formula for its sounds, so the two must change together.
  const ticks = [1, 2, 3].map(
    (j): EffectHit => ({ time: fall + (j * burn) / 3, position, radius: 0.75 * reach, tick: true }),
  );
  return {
    duration: fall + burn + 0.4,
    hits: [{ time: fall, position, radius: reach }, ...ticks],
    area: { center: position, radius: reach, start: fall, duration: burn },
  };
}

function meteorCall(
  vfx: VFXSystem,
  options: EffectNeeds<'from'>,
  staff: Point,
  { target, radius, fall }: Meteor,
): void {
  const { from } = options;
  mageWindUp(vfx, from, staff, 0.7, FIRE);
  vfx.burst(FIRE.spark, staff, vfx.n(10), { dir: UP, spread: 0.4, speed: [5, 10], jitter: 0.4 });
  vfx.burst(BLAZE, staff, vfx.n(4), { jitter: 0.5, sizeMul: 0.5, speed: [0.2, 0.6] });
  // The warning ring has the radius of the main hit and lasts 0.05 s past the strike, so there is
  // no gap before the explosion covers it.
  const ring = { r1: radius, duration: fall + 0.05, color: 0xff6a1a, alpha: 0.95, spin: -0.3 };
  vfx.decal(DECAL.AOE, target, ring);
  vfx.decal(DECAL.SOFT, target, { r0: 0.6, r1: 0.75 * radius, duration: fall, color: 0x140805, alpha: 0.6 });
  vfx.sound('atesTutusma', from, 0, { gain: 0.6 });
  shout(vfx, options, 'hiya', from, 0.2, 0.7);
}

function meteorFall(vfx: VFXSystem, { target, sky, crater, fall }: Meteor): void {
  // The rock is in the air for the last 0.5 s before the strike. A `fall` shorter than that starts
  // it at once and shortens the flight: 0.3 gives a delay of 0 and a duration of 0.3, so it still
  // lands on time.
  const delay = Math.max(0, fall - ROCK_FALL);
  const look = { ...GLOWING_ROCK, trails: burningTrails(1.7, 0.18) };
  vfx.shoot('rock', sky, crater, { delay, duration: fall - delay, scale: 2.7, pitchSpin: 7, rollSpin: 3, ...look });
  const way = { t0: delay, t1: fall };
  vfx.line(BLAZE, sky, crater, vfx.n(14), { ...way, radius: 0.5, speed: [0.5, 1.5] });
  vfx.line(SOOT, sky, crater, vfx.n(8), { ...way, radius: 0.4, sizeMul: 0.8 });
  vfx.line(EMBERS, sky, crater, vfx.n(16), { ...way, radius: 0.6, speed: [1, 3] });
  vfx.sound('meteorDusus', target, Math.max(0, fall - 0.95));
}

/**
 * Everything here is timed from the strike. The scorch and the cracks last 2.5 and 1.5 s longer
 * than the burn, so the marks remain after the flames.
 */
function meteorHit(vfx: VFXSystem, { target, crater, radius, fall: delay, burn }: Meteor): void {
  vfx.burst(FIRE.glow, crater, 1, { delay, sizeMul: 4.6 });
  vfx.burst(FIRE.star, crater, vfx.n(4), { delay, speed: [1, 3], sizeMul: 1.6 });
  vfx.burst(FIRE.spark, crater, vfx.n(40), { delay, speed: [6, 16], up: 3 });
  vfx.burst(BLAZE, crater, vfx.n(22), { delay, speed: [2, 7], up: 2, radius: 0.8 });
  vfx.burst(SOOT, crater, vfx.n(12), { delay: delay + 0.05, speed: [1, 3.5], up: 1.5, radius: 0.6 });
  vfx.burst(DEBRIS, target, vfx.n(16), { delay, dir: UP, spread: 1, speed: [5, 10] });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.5, r1: radius + 1.5, duration: 0.55, color: 0xff8a2a, delay });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 0.6 * radius, duration: 0.3, color: 0xfff0c0, delay });
  vfx.decal(DECAL.SCORCH, target, { r1: 0.8 * radius, duration: burn + 2.5, color: 0xff6a1a, delay });
  vfx.decal(DECAL.CRACK, target, { r1: 0.95 * radius, duration: burn + 1.5, color: 0xff7a1a, delay });
  dustRing(vfx, target, { size: 2, delay });
  vfx.sound('atesPatlama', target, delay);
  vfx.sound('yerSarsinti', target, delay, { gain: 0.8 });
}

function burningGround(vfx: VFXSystem, { target, radius, fall, burn }: Meteor): void {
  const reach = radius * vfx.unit;
  for (let left = vfx.n(26); left > 0; left--) {
    // Flames keep to the inner three quarters of the crater, the same share that the ticks use, so
    // the fire shows where it hurts.
    const at = onDisc(vfx, target, 0.75 * reach, 0.25);
    // Random starts across the whole burn keep the fire going without a timer; the last can begin
    // at `fall` + 0.15 + `burn`, just before the effect's duration runs out.
    const delay = fall + 0.15 + randomIn(0, burn);
    vfx.burst(BLAZE, at, 2, { delay, speed: [0.2, 0.8], up: 1.2, sizeMul: 0.7, jitter: 0.15 });
    vfx.burst(EMBERS, at, 2, { delay, dir: UP, spread: 0.6, speed: [1.5, 4] });
  }
  for (const j of [1, 2, 3]) vfx.sound('yanmaHasar', target, fall + (j * burn) / 3, { gain: 0.7 });
}

// Lightning that jumps from foe to foe

const FIRST_JUMP = 0.32;

/**
 * chainTargets gives at least one point, even for a `maxJumps` of 0, so there is always a first
 * strike. Each further target is hit 0.11 s after the one before: the third bolt comes at 0.54 s
 * and its hit at 0.56 s.
 */
function zincirSimsek(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, maxJumps = 6 } = options;
  const dir = facing(options);
  const staff = staffPoint(vfx, from, dir);
  const ground = chainTargets(options, maxJumps);
  const seen = chainVisible(vfx, [from, ...ground], 4);
  if (seen) callLightning(vfx, options, staff, along(vfx, staff, dir, -1.5, 13));
  // Where the next bolt starts: the staff at first, then the target just struck. The hits must
  // therefore be made in chain order.
  let last = staff;
  const hits = ground.map((foot, index): EffectHit => {
    const at = above(vfx, foot, 0.85);
    const delay = FIRST_JUMP + 0.11 * index;
    if (seen) {
      // Longer jumps are more jagged, up to a limit: a distance of 4 gives 0.14 + 0.18 = 0.32, and
      // from about 9.1 on it stays at 0.55.
      const amp = Math.min(0.55, 0.14 + 0.045 * last.distanceTo(at));
      twinBolt(vfx, last, at, { width: 0.8, intensity: 1.1, duration: 0.28, delay, amp });
      fork(vfx, foot, at, delay, ground.length === 1);
      jolt(vfx, foot, at, delay);
      vfx.sound('simsekCat', foot, delay, { gain: index ? 0.8 : 1 });
    }
    last = at;
    return { time: delay + 0.02, position: at, index };
  });
  shakeIfAsked(vfx, options, 0.23, 0.22, 0.25);
  return { duration: (hits.at(-1)?.time ?? 0) + 0.5, hits };
}

/** A coloured bolt with a white heart. */
function twinBolt(
  vfx: VFXSystem,
  from: Point,
  to: Point,
  bolt: Readonly<Record<'width' | 'intensity' | 'duration' | 'delay' | 'amp', number>>,
): void {
  vfx.bolt(from, to, { ...bolt, color: BOLT.edge });
  // Drawn over the same path and time, but thin and bright: a width of 0.8 becomes 0.224 and an
  // intensity of 1.1 becomes 1.705. It passes no colour and so takes the bolt's default.
  vfx.bolt(from, to, { ...bolt, width: 0.28 * bolt.width, intensity: 1.55 * bolt.intensity });
}

/**
 * The sky strikes the staff at 0.23 s, shortly before the first jump at FIRST_JUMP, when the
 * wind-up flares. The shake in zincirSimsek uses the same 0.23, so keep them equal.
 */
function callLightning(vfx: VFXSystem, options: EffectNeeds<'from'>, staff: Point, sky: Point): void {
  const { from } = options;
  const delay = 0.23;
  mageWindUp(vfx, from, staff, FIRST_JUMP, BOLT);
  twinBolt(vfx, sky, staff, { width: 0.9, intensity: 1, duration: 0.24, delay, amp: 0.55 });
  vfx.burst(BOLT.glow, staff, 1, { delay, sizeMul: 2.2 });
  vfx.burst(BOLT.star, staff, 1, { delay, sizeMul: 1.8 });
  vfx.burst(JOLTS, staff, vfx.n(10), { delay, speed: [4, 10] });
  vfx.decal(DECAL.SHOCKWAVE, from, { r0: 0.3, r1: 2.4, duration: 0.35, color: BOLT.edge, delay });
  vfx.sound('buyuParilti', from, 0, { gain: 0.4 });
  shout(vfx, options, 'hiya', from, 0.1, 0.7);
  vfx.sound('simsek', from, delay, { gain: 0.75 });
}

/** Where it strikes it runs on into the ground; a lone foe gets all of it. */
function fork(vfx: VFXSystem, foot: Point, at: Point, strikes: number, alone: boolean): void {
  // A lone target gets four branches reaching up to 3.6 units, a chained one two of up to 2.2.
  // They follow each other by 0.03 s, starting 0.02 s after the strike, which is when the hit
  // counts.
  for (let i = 0; i < (alone ? 4 : 2); i++) {
    const end = around(vfx, foot, anyAngle(), randomIn(1.2, alone ? 3.6 : 2.2) * vfx.unit, 0.05);
    const delay = strikes + 0.02 + 0.03 * i;
    twinBolt(vfx, at, end, { width: 0.4, intensity: 0.9, duration: 0.2, delay, amp: 0.3 });
    vfx.burst(JOLTS, end, vfx.n(3), { delay, dir: UP, spread: 1, speed: [2, 5] });
    vfx.decal(DECAL.SHOCKWAVE, end, { r0: 0.1, r1: 0.7, duration: 0.25, color: BOLT.core, alpha: 0.6, delay });
  }
}

function jolt(vfx: VFXSystem, foot: Point, at: Point, delay: number): void {
  vfx.burst(BOLT.glow, at, 1, { delay, sizeMul: 1.7 });
  vfx.burst(BOLT.star, at, 1, { delay, sizeMul: 1.2 });
  vfx.burst(JOLTS, at, vfx.n(12), { delay, speed: [5, 12] });
  // A second, weaker wave of sparks, scattered over the next 0.35 s, lets the shock linger on the
  // body after the main burst.
  vfx.burst(JOLTS, at, vfx.n(6), { delay: delay + 0.05, jitter: 0.35, speed: [2, 5], radius: 0.4 });
  vfx.decal(DECAL.SHOCKWAVE, foot, { r0: 0.2, r1: 1.9, duration: 0.3, color: BOLT.edge, delay });
  vfx.decal(DECAL.SCORCH, foot, { r1: 0.85, duration: 1.6, color: BOLT.edge, delay });
}

/**
 * The property names are the keys under which the effects are found, so renaming a function here
 * also renames its effect.
 */
export const MAGE: EffectTable = { buzMizragi, meteor, zincirSimsek };

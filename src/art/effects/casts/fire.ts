/*
 * Schedules three fire skills and works out when and where they hurt. A skill fills in its
 * defaults, derives its times in seconds from the cast, and hands its bursts, decals, trails and
 * sounds to the `VFXSystem` at once, each with its own delay. That drawing is skipped where the
 * camera cannot see it, but hits and duration are returned regardless, so the outcome does not
 * hang on the view. The volcano's bombs and the fireball share `fireBlast` and `emberPatches`.
 * Radii in the results are multiplied by `vfx.unit`, while decals get them unmultiplied; mixing up
 * the two changes sizes as soon as the unit is not 1.
 */
import type { Vector3 } from 'three';
import { clamp } from '../../../core/math';
import { DECAL } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable } from '../types';
import { DEBRIS, dustRing } from '../vocab';
import { above, anyAngle, around, BURNING_ROCKS, burningTrails, GLOWING_ROCK, onDisc, throwRocks, toVec } from './kit';
import { closingRings, shakeUnlessOff } from './nature';
import {
  ASH_CLOUD,
  ASH_FALL,
  BLAST_CORE,
  CINDERS,
  FIRE_THEME,
  FLAME_PUFF,
  LAVA_BLOB,
  LAVA_JET,
  LAVA_SPATTER,
  SMOKE_PUFF,
} from './naturelooks';

/** Volcanoes, falling fire and lava. */

const { glow, spark, star, ring } = FIRE_THEME;
const BRIGHT = 0xff5a14;
const WHITE_HOT = 0xffe9a8;
const HOT_RING = 0xff8a2a;
const SHADOW = 0x140805;
const WARNING = 0xff5a1a;

// What fire from above does to the ground

interface Blast {
  /**
   * Not yet multiplied by `unit`, unlike the radius in `Embers`.
   */
  readonly radius: number;
  /**
   * Seconds from the cast to the impact; the whole blast is timed from it.
   */
  readonly delay: number;
  /** Of a fireball's blast. */
  readonly scale: number;
  /** Seconds that the ground glows on. */
  readonly linger: number;
}

/**
 * Decals follow `radius`, the area that is hurt, while particles follow `scale`. A small blast can
 * therefore look lighter and still mark its true reach on the ground.
 */
function fireBlast(vfx: VFXSystem, ground: Point, { radius, delay, scale, linger }: Blast): void {
  const at = above(vfx, ground, 0.25);
  // Rounds before `vfx.n` gets the number: 34 sparks at a scale of 0.72 are 24.48, so 24.
  const some = (count: number): number => vfx.n(Math.round(count * scale));
  vfx.burst(glow, at, 1, { delay, sizeMul: 4.4 * scale });
  vfx.burst(BLAST_CORE, at, 1, { delay, sizeMul: 0.55 * scale });
  vfx.burst(star, at, vfx.n(3), { delay, speed: [1, 3], sizeMul: 1.6 * scale });
  vfx.burst(spark, at, some(34), { delay, speed: [6, 16], up: 3 });
  vfx.burst(SMOKE_PUFF, at, some(16), { delay, speed: [2, 7], up: 2, radius: 0.8 * scale });
  vfx.burst(SMOKE_PUFF, at, some(8), { delay, dir: UP, spread: 0.3, speed: [6, 13], sizeMul: 1.2 });
  vfx.burst(FLAME_PUFF, at, some(11), { delay: delay + 0.05, speed: [1, 3.5], up: 1.5, radius: 0.6 * scale });
  vfx.burst(DEBRIS, ground, some(14), { delay, dir: UP, spread: 1, speed: [5, 10] });
  // The outer wave runs 1.5 past the radius, so 4.5 for a radius of 3. The paler one below stops
  // at 0.6 of the radius and is gone sooner.
  vfx.decal(DECAL.SHOCKWAVE, ground, { r0: 0.5, r1: radius + 1.5, duration: 0.55, color: HOT_RING, delay });
  vfx.decal(DECAL.SHOCKWAVE, ground, { r0: 0.3, r1: 0.6 * radius, duration: 0.3, color: 0xfff0c0, delay });
  const flash = { r0: 0.9 * radius, r1: 1.5 * radius, duration: 0.3, color: 0xffa040, alpha: 0.7, additive: 1 };
  vfx.decal(DECAL.SOFT, ground, { ...flash, delay });
  // Outlasts the cracks by one second: with a `linger` of 2.5 the scorch stays 5 s and the cracks
  // 4 s.
  vfx.decal(DECAL.SCORCH, ground, { r1: 0.8 * radius, duration: linger + 2.5, color: 0xff6a1a, delay });
  vfx.decal(DECAL.CRACK, ground, { r1: 0.95 * radius, duration: linger + 1.5, color: 0xff7a1a, delay });
  dustRing(vfx, ground, { size: 2 * scale, delay });
}

interface Embers {
  readonly count: number;
  /** In world units. */
  readonly radius: number;
  /** The spots flare up one after the other within `span` seconds. */
  readonly start: number;
  readonly span: number;
}

/**
 * Needs `radius` already multiplied by `unit`, as both callers do. A count of zero draws nothing.
 */
function emberPatches(vfx: VFXSystem, centre: Point, { count, radius, start, span }: Embers): void {
  for (let j = 0; j < count; j++) {
    const spot = onDisc(vfx, centre, radius, 0.25);
    // Drawn anew for each spot, so the spots flare up in no fixed order between `start` and `start
    // + span`.
    const delay = start + randomIn(0, span);
    const smoke = { speed: [0.2, 0.8], up: 1.4, sizeMul: 0.95, jitter: 0.2, radius: 0.25 } as const;
    vfx.burst(SMOKE_PUFF, spot, 1, { ...smoke, delay });
    vfx.burst(CINDERS, spot, 2, { delay, dir: UP, spread: 0.6, speed: [1.5, 4] });
    // Every second spot burns, beginning with the first: of five spots, three get flames.
    if (j % 2 === 0) vfx.burst(FLAME_PUFF, spot, 2, { delay: delay + 0.1, speed: [0.2, 0.6], up: 0.8, sizeMul: 0.8 });
  }
}

// The volcano

const ERUPTS = 0.45;

interface Volcano {
  /**
   * The foot of the mountain on the ground; `vent` lies 0.6 above it.
   */
  readonly position: Point;
  readonly vent: Point;
  /** Of its column of lava. */
  readonly height: number;
  /**
   * As the caller gave it, without limits. Only `height` is clamped: a power of 2 gives a column
   * of 16.8, the same as 1.4, but doubles the size of the glow.
   */
  readonly power: number;
}

/**
 * The mountain, each landing and each flight are tested for visibility separately, because bombs
 * come down far from the vent. A player near a landing sees the blast even with the mountain out
 * of view.
 */
function volkanPatlamasi(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, power = 1, radius = 2.6 } = options;
  const { unit } = vfx;
  const vent = above(vfx, position, 0.6);
  const height = 12 * clamp(power, 0.6, 1.4);
  // Tested around the middle of the column with a wide margin: at power 1 the centre is 6 up and
  // the radius 24, both times `unit`.
  if (vfx.isVisible(above(vfx, position, height / 2), (height + 12) * unit)) {
    const volcano = { position, vent, height, power };
    rumble(vfx, volcano);
    erupt(vfx, volcano);
    [1, 0.9, 0.78, 0.6].forEach((strength, i) => {
      // Four pushes, each weaker than the last, start at 0.45, 1.11, 1.77 and 2.43 s.
      lavaColumn(vfx, volcano, strength, ERUPTS + 0.66 * i);
    });
    lavaAndAsh(vfx, volcano);
  }
  // These three stand outside the visibility test, so an eruption behind the camera is still felt.
  shakeUnlessOff(vfx, options, 0, 0.22, 0.45);
  shakeUnlessOff(vfx, options, ERUPTS, 0.9 * power, 1.5);
  shakeUnlessOff(vfx, options, 1.95, 0.4 * power, 1);
  // The first bomb leaves 0.12 s after the eruption.
  let launch = 0.57;
  const hits = bombTargets(vfx, options).map((land, k): EffectHit => {
    // Measured flat and in units, so a difference in height does not lengthen the flight.
    const far = Math.hypot(land.x - position.x, land.z - position.z) / unit;
    // Up to 18 units a bomb flies 1.6 s, and from 40 units on 2.6 s, with an even rise between: 29
    // units take 2.1 s.
    const flight = clamp(1.6 + (far - 18) / 22, 1.6, 2.6);
    // Drawn ahead of the visibility tests because the one for the flight needs the height of the
    // arc as its margin.
    const arc = randomIn(7, 10.5);
    const time = launch + flight;
    if (vfx.isVisible(land, (radius + 12) * unit)) {
      bombLands(vfx, land, radius, time, k);
      shakeUnlessOff(vfx, options, time, 0.35, 0.3);
    }
    if (vfx.isVisibleSegment(position, land, (arc + 3) * unit)) {
      bombFlies(vfx, vent, above(vfx, land, 0.2), { arc, delay: launch, duration: flight });
    }
    // Bombs start one after the other but need not land so. One sent 40 units lands at 3.17 s,
    // while the next, sent 18 units, may land at 2.31 s. The hits keep the order of launch, not of
    // time.
    launch += randomIn(0.14, 0.32);
    return { time, position: land, radius: radius * unit, kind: 'damage' };
  });
  // Of five bombs the last lands by 4.45 s, so 6.45 holds. A longer list can push the end further,
  // to 1.4 s after the latest landing.
  return { duration: Math.max(6.45, ...hits.map(({ time }) => time + 1.4)), hits };
}

/** Without places told, five of them in a fan before the mountain. */
function bombTargets(vfx: VFXSystem, { position, bombs, groundY = 0 }: EffectNeeds<'position'>): Vector3[] {
  // An empty list counts as none told. Told places keep their own height; `groundY` applies to the
  // default five.
  if (bombs?.length) return bombs.map(toVec);
  return [0, 1, 2, 3, 4].map((k) => {
    // Headings step by 0.5 rad from one side to the other around a quarter turn. The random part
    // stays under half a step, so neighbours never swap or meet: the first two offsets end at -0.8
    // and begin at -0.7.
    const heading = Math.PI / 2 - (0.5 * k - 1 + randomIn(-0.2, 0.2));
    return around(vfx, position, heading, randomIn(18, 40) * vfx.unit).setY(groundY);
  });
}

/**
 * Fills the wait before the eruption. Its jitter is tied to `ERUPTS`, so the two change together.
 */
function rumble(vfx: VFXSystem, { position, vent }: Volcano): void {
  const jitter = ERUPTS;
  vfx.decal(DECAL.SOFT, position, { r0: 1.5, r1: 5, duration: 5, color: 0xff7a18, alpha: 0.9, additive: 1 });
  vfx.burst(spark, vent, vfx.n(14), { dir: UP, spread: 0.5, speed: [4, 9], radius: 0.6, jitter });
  vfx.burst(SMOKE_PUFF, vent, vfx.n(6), { radius: 0.8, speed: [0.5, 1.5], up: 2, jitter });
  vfx.burst(FLAME_PUFF, vent, vfx.n(4), { radius: 0.8, speed: [0.5, 1.5], up: 2.5, jitter });
  vfx.sound('yerSarsinti', position, 0, { gain: 0.7 });
}

function erupt(vfx: VFXSystem, { position, vent, power }: Volcano): void {
  const delay = ERUPTS;
  vfx.burst(glow, vent, 1, { delay, sizeMul: 10 * power });
  vfx.burst(BLAST_CORE, above(vfx, vent, 1.5), 1, { delay, sizeMul: power });
  vfx.burst(star, vent, vfx.n(3), { delay, speed: [1, 4], sizeMul: 3.2 });
  vfx.burst(ring, vent, 1, { delay, sizeMul: 4.5 * power });
  vfx.burst(SMOKE_PUFF, vent, vfx.n(16), { delay, speed: [3, 9], up: 4, radius: 1, sizeMul: 2.6 * power });
  vfx.burst(spark, vent, vfx.n(34), { delay, dir: UP, spread: 1.05, speed: [10, 24], sizeMul: 1.5 });
  const flames = { dir: UP, spread: 1.3, speed: [4, 10], radius: 1, sizeMul: 1.5 } as const;
  // Written out as a number, 0.03 s after `ERUPTS`. A new value for `ERUPTS` does not move it, nor
  // the ash at 0.55 or the first bomb at 0.57.
  vfx.burst(FLAME_PUFF, vent, vfx.n(12), { ...flames, delay: 0.48 });
  const wave = { r0: 1, r1: 10 * power, duration: 0.7, color: 0xffa040, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, position, { ...wave, delay });
  vfx.sound('volkanKukreme', position, delay);
  vfx.sound('atesPatlama', position, delay, { gain: 0.9 });
}

/** One push of the column; the first is the strongest. */
function lavaColumn(vfx: VFXSystem, volcano: Volcano, strength: number, delay: number): void {
  const { unit } = vfx;
  const { position, vent, power } = volcano;
  const { x, y, z } = position;
  // Strength lowers the column and, through the speeds below, slows its jet: at 0.9 a height of 12
  // becomes 10.8, with speeds from 16.2 to 25.92.
  const height = volcano.height * strength;
  // Every call draws a new end, so the streams sway instead of lying on one line. Heights count
  // from the ground, not from the vent.
  const top = (sway: number, high: number): Point => ({
    x: x + randomIn(-sway, sway) * unit,
    y: y + high * unit,
    z: z + randomIn(-sway, sway) * unit,
  });
  const jet = { dir: UP, spread: 0.14, radius: 0.9, jitter: 0.65, sizeMul: 1.15 + 0.3 * power };
  vfx.burst(LAVA_JET, vent, vfx.n(Math.round(22 * strength)), { ...jet, speed: [1.5 * height, 2.4 * height], delay });
  const streak = { duration: 0.34, length: 0.12, width: 0.7 * power, color: WHITE_HOT, intensity: 1.3 };
  for (let j = 0; j < 4; j++) {
    vfx.trail(vent, top(1.4, height * randomIn(0.7, 1.05)), { ...streak, delay: delay + randomIn(0, 0.55) });
  }
  // Beats come 0.22 s apart and last 0.42 s, so they overlap. The third ends 0.86 s after the push
  // began, past the start of the next push at 0.66, which keeps the column unbroken.
  for (let j = 0; j < 3; j++) {
    const beat = delay + 0.22 * j;
    const end = top(0.6, height);
    const flow = { duration: 0.42, amp: 0.5, delay: beat };
    vfx.bolt(vent, end, { ...flow, width: 4 * power, color: BRIGHT, intensity: 1, additive: 0.65 });
    // Runs to the same `end` as the wide bolt, as its narrow, paler core.
    vfx.bolt(vent, end, { ...flow, width: 1.7 * power, color: 0xffc050, intensity: 0.8, additive: 0.7 });
    vfx.burst(glow, vent, 1, { delay: beat, sizeMul: 6 * power * strength, life: 0.3 });
  }
  // The first push goes without, since `erupt` throws its own sparks at that moment.
  if (strength < 1) vfx.burst(spark, vent, vfx.n(10), { delay, dir: UP, spread: 0.8, speed: [8, 18], sizeMul: 1.4 });
}

function lavaAndAsh(vfx: VFXSystem, { position, vent, height, power }: Volcano): void {
  // A thrown blob rises with the square of its speed, so the root makes the height grow in step
  // with power: at 1.44 the speeds grow by 1.2, from 9 to 10.8 and from 17 to 20.4.
  const s = Math.sqrt(power);
  const thrown = { dir: UP, radius: 0.6, jitter: 2.4, delay: ERUPTS };
  vfx.burst(LAVA_BLOB, vent, vfx.n(60), { ...thrown, spread: 0.55, speed: [9 * s, 17 * s], sizeMul: 2.1 });
  vfx.burst(LAVA_SPATTER, vent, vfx.n(28), { ...thrown, spread: 0.5, speed: [8 * s, 16 * s], sizeMul: 1.6 });
  // Gives the ash cloud a sideways drift; the falling flakes below do not get it.
  const wind = { x: 2.6, y: 0, z: 0.9 };
  const ash = { dir: UP, spread: 0.45, speed: [5, 12], radius: 1.6, jitter: 3.6, vel: wind } as const;
  vfx.burst(ASH_CLOUD, above(vfx, vent, 2), vfx.n(48), { ...ash, delay: 0.55, sizeMul: 1.15 + 0.15 * power });
  const flakes = { flat: true, radius: 9, speed: [0.5, 2.5], up: -1, jitter: 3.6, sizeMul: 2.2 } as const;
  vfx.burst(ASH_FALL, above(vfx, position, 0.75 * height), vfx.n(60), { ...flakes, delay: 1.15 });
}

/**
 * `delay` is the moment of impact, counted from the cast. `k` does no more than turn the warning
 * marks of neighbouring bombs in opposite ways.
 */
function bombLands(vfx: VFXSystem, land: Point, radius: number, delay: number, k: number): void {
  const spin = k % 2 ? 0.3 : -0.3;
  // Has no delay, so the mark lies there from the cast on, before the bomb is launched, and goes
  // 0.05 s after the impact.
  vfx.decal(DECAL.AOE, land, { r1: radius, duration: delay + 0.05, color: WARNING, alpha: 0.95, spin });
  vfx.decal(DECAL.SOFT, land, { r0: 0.4, r1: 0.8 * radius, duration: delay, color: SHADOW, alpha: 0.6 });
  const closing = { r0: 1.3 * radius, r1: 0.35 * radius, duration: 0.6, color: HOT_RING, alpha: 0.8 };
  // The ring shrinks from 1.3 to 0.35 of the radius and closes just at the impact: for one at 2.17
  // s it starts at 1.57.
  vfx.decal(DECAL.SHOCKWAVE, land, { ...closing, delay: Math.max(0, delay - 0.6) });
  fireBlast(vfx, land, { radius, delay, scale: 0.72, linger: 2.5 });
  // The embers take the radius in world units, so it is multiplied here but not for `fireBlast`
  // above.
  emberPatches(vfx, land, { count: vfx.n(5), radius: 0.6 * radius * vfx.unit, start: delay + 0.15, span: 1.6 });
  // Starts 0.95 s early so that the sound of falling leads up to the blast.
  vfx.sound('meteorDusus', land, Math.max(0, delay - 0.95), { gain: 0.6 });
  vfx.sound('atesPatlama', land, delay, { gain: 0.85 });
  vfx.sound('tasCarpma', land, delay, { gain: 0.8 });
}

/**
 * Its fields bear the names that `vfx.shoot` takes, so a flight can be spread straight into that
 * call.
 */
interface BombFlight {
  readonly arc: number;
  readonly delay: number;
  readonly duration: number;
}

function bombFlies(vfx: VFXSystem, vent: Point, land: Point, flight: BombFlight): void {
  const { arc, delay, duration } = flight;
  const look = { scale: randomIn(1.5, 2), pitchSpin: randomIn(5, 9), rollSpin: 3, trails: burningTrails(1.3, 0.22) };
  // `look` comes last, so its fields win over those of `GLOWING_ROCK` where both have one.
  vfx.shoot('rock', vent, land, { ...flight, ...GLOWING_ROCK, ...look });
  const puffs = vfx.n(9);
  for (let i = 1; i <= puffs; i++) {
    // Dividing by one more than the count keeps puffs off both ends: nine sit at 0.1 to 0.9 of the
    // way.
    const u = i / (puffs + 1);
    const at = vfx.pathPoint(vent, land, arc, u);
    // The moment the rock gets there, so the smoke appears behind it and not ahead. Halfway
    // through a flight of 1.6 s that began at 0.57, this is 1.37 s.
    const passes = delay + u * duration;
    vfx.burst(SMOKE_PUFF, at, 1, { delay: passes, speed: [0.2, 0.9], sizeMul: 1.1 });
    vfx.burst(FLAME_PUFF, at, 1, { delay: passes + 0.04, speed: [0.2, 0.7], sizeMul: 0.75 });
    vfx.burst(CINDERS, at, 1, { delay: passes, speed: [1, 3] });
  }
}

// One fireball

function atesTopu(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 3, warn = 1.4, burn = 2.5, angle = anyAngle() } = options;
  const reach = radius * vfx.unit;
  // A burn of 2.5 s hurts three times after the impact, one of 2.3 s twice.
  const ticks = burn >= 2.4 ? 3 : 2;
  // The fall takes 0.45 of the warning, within 0.25 to 0.6 s: a warning of 1.4 launches at 0.8. A
  // warning of 0.2 would launch before the cast, so it starts at 0 and falls in the 0.2 s there
  // are.
  const launch = Math.max(0, warn - clamp(0.45 * warn, 0.25, 0.6));
  if (vfx.isVisible(target, (radius + 7) * vfx.unit)) {
    const crater = above(vfx, target, 0.25);
    fireWarning(vfx, target, radius, warn);
    fireballFalls(vfx, around(vfx, target, angle, 7.5 * vfx.unit, 16), crater, launch, warn);
    fireBlast(vfx, target, { radius, delay: warn, scale: 1, linger: burn });
    throwRocks(vfx, crater, target, { ...BURNING_ROCKS, radius: reach, delay: warn });
    const ground = { r0: 0.8 * radius, r1: 0.62 * radius, duration: burn + 0.5, color: 0xff5a10, alpha: 0.75 };
    // Begins 0.2 s after the impact and shrinks while it burns, ending 0.7 s after the last tick.
    vfx.decal(DECAL.SOFT, target, { ...ground, additive: 1, delay: warn + 0.2 });
    emberPatches(vfx, target, { count: vfx.n(34), radius: 0.72 * reach, start: warn + 0.15, span: burn });
    vfx.sound('atesPatlama', target, warn);
    vfx.sound('yerSarsinti', target, warn, { gain: 0.8 });
    // Uses the same formula as the ticks in `hits` below; change both together or the sound parts
    // from the damage.
    for (let j = 1; j <= ticks; j++) vfx.sound('yanmaHasar', target, warn + (j * burn) / ticks, { gain: 0.7 });
  }
  shakeUnlessOff(vfx, options, warn, 0.5, 0.4);
  // The hits and the area hold this same vector, so writing to one of them moves them all.
  const position = toVec(target);
  const hits: EffectHit[] = [{ time: warn, position, radius: reach, kind: 'damage' }];
  for (let j = 1; j <= ticks; j++) {
    // Ticks reach 0.7 as far as the impact. By default they fall at about 2.23, 3.07 and 3.9 s,
    // the last exactly when the burning ends.
    hits.push({ time: warn + (j * burn) / ticks, position, radius: 0.7 * reach, kind: 'damage', tick: true });
  }
  const area = { center: position, radius: reach, start: warn, duration: burn };
  return { duration: warn + burn + 0.4, hits, area };
}

/**
 * Everything here is timed to be over at the impact, or 0.05 s after it for the mark on the
 * ground.
 */
function fireWarning(vfx: VFXSystem, target: Point, radius: number, warn: number): void {
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: WARNING, alpha: 0.95, spin: -0.3 });
  vfx.decal(DECAL.SOFT, target, { r0: 0.6, r1: 0.75 * radius, duration: warn, color: SHADOW, alpha: 0.6 });
  closingRings(vfx, target, radius, warn, { from: 1.35, color: 0xff7a2a, lastColor: 0xffd27a, alpha: 0.85 });
  const heat = { flat: true, radius: 0.8 * radius, up: 2.5, speed: [0, 0.6], jitter: 0.9 * warn } as const;
  vfx.burst(CINDERS, target, vfx.n(12), heat);
  vfx.sound('atesTutusma', target, 0, { gain: 0.5 });
  vfx.sound('meteorDusus', target, Math.max(0, warn - 0.95));
}

/**
 * The rock and its three lines of particles share `t0` and `t1`, which keeps smoke and flames
 * beside it on the way down.
 */
function fireballFalls(vfx: VFXSystem, sky: Point, crater: Point, t0: number, t1: number): void {
  const look = { scale: 2.5, pitchSpin: 7, rollSpin: 3, trails: burningTrails(2.4, 0.24) };
  vfx.shoot('rock', sky, crater, { delay: t0, duration: t1 - t0, ...GLOWING_ROCK, ...look });
  vfx.line(SMOKE_PUFF, sky, crater, vfx.n(14), { t0, t1, radius: 0.5, speed: [0.5, 1.5] });
  vfx.line(FLAME_PUFF, sky, crater, vfx.n(8), { t0, t1, radius: 0.4, sizeMul: 0.8 });
  vfx.line(CINDERS, sky, crater, vfx.n(16), { t0, t1, radius: 0.6, speed: [1, 3] });
}

// A fountain of lava

interface Fountain {
  /**
   * On the ground; `vent` lies 0.2 above it.
   */
  readonly position: Point;
  readonly vent: Point;
  /**
   * Not multiplied by `unit`; whoever needs world units does that for itself.
   */
  readonly radius: number;
  readonly height: number;
  /** It springs up after `warn` seconds and sinks at `end`. */
  readonly warn: number;
  readonly duration: number;
  /**
   * Always `warn + duration`, kept here so that the parts agree on it.
   */
  readonly end: number;
}

function lavPuskurmesi(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 2.6, warn = 1, duration = 2.5, height = 5 } = options;
  const { unit } = vfx;
  const end = warn + duration;
  // One hit for every half second, rounded, and never fewer than one: 2.5 s give five, while 0.2 s
  // round to none and are raised to one.
  const ticks = Math.max(1, Math.round(duration / 0.5));
  if (vfx.isVisible(above(vfx, position, height / 2), (radius + height + 3) * unit)) {
    const vent = above(vfx, position, 0.2);
    const fountain = { position, vent, radius, height, warn, duration, end };
    ventWarning(vfx, fountain);
    ventOpens(vfx, fountain);
    // A push every 0.28 s, but none in the last 0.1 s. By default nine start, from 1 to 3.24 s,
    // with the end at 3.5. A fountain of 0.1 s or less gets no push at all.
    for (let i = 0; warn + 0.28 * i < end - 0.1; i++) spout(vfx, fountain, warn + 0.28 * i, i);
    lavaSplashes(vfx, fountain);
    // Begins with the second hit, because `ventOpens` already sounds at the first.
    for (let j = 1; j < ticks; j++) vfx.sound('yanmaHasar', position, warn + 0.5 * j, { gain: 0.45 });
    vfx.burst(FLAME_PUFF, vent, vfx.n(6), { delay: end, speed: [0.3, 1], up: 1.6, radius: 0.5, jitter: 0.5 });
    vfx.burst(CINDERS, vent, vfx.n(8), { delay: end, dir: UP, spread: 0.6, speed: [1, 3], jitter: 0.8 });
    vfx.sound('sonme', position, end, { gain: 0.7 });
  }
  shakeUnlessOff(vfx, options, warn, 0.3, 0.35);
  const center = toVec(position);
  // The first hit falls when the fountain springs up and the last one before `end`, by default at
  // 3 s. Unlike the fireball, it has no single heavy blow, so all of them are ticks.
  const hits = Array.from({ length: ticks }, (_, j): EffectHit => {
    return { time: warn + 0.5 * j, position: center, radius: radius * unit, kind: 'damage', tick: true };
  });
  return { duration: end + 0.8, hits, area: { center, radius: radius * unit, start: warn, duration } };
}

function ventWarning(vfx: VFXSystem, { position, vent, radius, warn, end }: Fountain): void {
  vfx.decal(DECAL.AOE, position, { r1: radius, duration: warn + 0.05, color: 0xff6a1a, alpha: 0.85, spin: 0.3 });
  // The dark hole is there from the cast and stays 2.5 s after the end, longer than the returned
  // duration.
  vfx.decal(DECAL.SOFT, position, { r0: 0.5, r1: 1.1, duration: end + 2.5, color: 0x120805, alpha: 0.85 });
  const heat = { r0: 0.3, r1: 0.75 * radius, duration: warn + 0.15, color: 0xff5a10, alpha: 0.75, additive: 1 };
  vfx.decal(DECAL.SOFT, position, heat);
  vfx.burst(CINDERS, vent, vfx.n(14), { dir: UP, spread: 0.5, speed: [2, 5], radius: 0.5, jitter: warn });
  vfx.burst(FLAME_PUFF, vent, vfx.n(4), { speed: [0.2, 0.6], up: 1.4, jitter: warn, sizeMul: 0.5 });
  // Two small bubblings at about one and two thirds of the warning, so their rhythm stretches with
  // it.
  for (const delay of [0.34 * warn, 0.68 * warn]) {
    vfx.burst(glow, vent, 1, { delay, sizeMul: 1.5 });
    vfx.burst(LAVA_BLOB, vent, vfx.n(6), { delay, dir: UP, spread: 0.45, speed: [3, 6.5], life: 1 });
    vfx.burst(SMOKE_PUFF, vent, vfx.n(3), { delay, speed: [0.5, 1.5], up: 2, sizeMul: 0.7 });
    vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.15, r1: 1.3, duration: 0.3, color: HOT_RING, alpha: 0.7, delay });
    vfx.sound('zehirFokurtu', position, delay, { gain: 0.9, rate: 0.55 });
  }
  vfx.sound('atesTutusma', position, Math.max(0, warn - 0.3), { gain: 0.9 });
}

function ventOpens(vfx: VFXSystem, { position, vent, radius, warn: delay, duration }: Fountain): void {
  vfx.burst(glow, vent, 1, { delay, sizeMul: 3.4 });
  vfx.burst(star, vent, vfx.n(2), { delay, speed: [0.5, 2], sizeMul: 1.5 });
  vfx.burst(spark, vent, vfx.n(18), { delay, dir: UP, spread: 0.9, speed: [5, 12] });
  vfx.burst(FLAME_PUFF, vent, vfx.n(5), { delay: delay + 0.03, flat: true, speed: [1.5, 3.5], up: 0.8, sizeMul: 0.8 });
  vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.3, r1: radius + 0.8, duration: 0.45, color: HOT_RING, delay });
  const pool = { r0: 0.5 * radius, r1: 0.95 * radius, duration: duration + 0.6, color: 0xff5a10, alpha: 0.9 };
  vfx.decal(DECAL.SOFT, position, { ...pool, additive: 1, delay });
  // The bright core is about half as wide as the pool and fades 0.3 s after it.
  const core = { r0: 0.25 * radius, r1: 0.5 * radius, duration: duration + 0.9, color: 0xffb040, alpha: 1.3 };
  vfx.decal(DECAL.SOFT, position, { ...core, additive: 1, delay });
  vfx.decal(DECAL.SCORCH, position, { r1: 0.75 * radius, duration: duration + 3.5, color: 0xff6a1a, delay });
  vfx.sound('atesPatlama', position, delay, { gain: 0.7 });
}

/** One push of the fountain: every second one is lower, and the last half second sinks. */
function spout(vfx: VFXSystem, fountain: Fountain, delay: number, i: number): void {
  const { position, vent, end } = fountain;
  const odd = i % 2 === 1;
  // By default the eighth push is an odd one at 2.96 s and rises to 0.72 of the height, 3.6 of 5.
  // The ninth, at 3.24 s, has 0.26 s left, which gives 0.55 + 0.45 * 0.52 = 0.784, or 3.92.
  const strength = (odd ? 0.72 : 1) * (0.55 + 0.45 * Math.min(1, (end - delay) / 0.5));
  const height = fountain.height * strength;
  const top = above(vfx, position, height * randomIn(0.92, 1.08));
  top.x += randomIn(-0.35, 0.35) * vfx.unit;
  top.z += randomIn(-0.35, 0.35) * vfx.unit;
  const flow = { duration: 0.36, amp: 0.12, delay };
  vfx.bolt(vent, top, { ...flow, width: 1.7, color: BRIGHT, intensity: 1, additive: 0.65 });
  vfx.bolt(vent, top, { ...flow, width: 0.65, color: 0xffc050, intensity: 0.8, additive: 0.7 });
  vfx.trail(vent, top, { delay, duration: 0.26, length: 0.12, width: 1.3, color: 0xffd27a, intensity: 1.2 });
  const jitter = 0.28;
  // Flames hide where the column leaves the ground.
  const foot = { flat: true, speed: [0.3, 1], radius: 0.5, sizeMul: 1.3, life: 0.45 } as const;
  vfx.burst(FLAME_PUFF, vent, vfx.n(4), { ...foot, jitter, delay });
  const jet = { dir: UP, spread: 0.1, speed: [1.7 * height, 2.4 * height], sizeMul: 0.7 } as const;
  vfx.burst(LAVA_JET, vent, vfx.n(5), { ...jet, jitter, delay });
  const crown = { flat: true, speed: [1, 3.2], up: randomIn(0.5, 2), life: 1.1, sizeMul: 1.1 } as const;
  vfx.burst(LAVA_SPATTER, top, vfx.n(3), { ...crown, delay: delay + 0.2 });
  vfx.burst(glow, top, 1, { delay: delay + 0.18, sizeMul: 1.6 * strength, life: 0.3 });
  // Thrown up at that speed, a blob is back at the vent after twice the time to the top.
  const gravity = LAVA_BLOB.gravity ?? 11;
  // The speed that just reaches `height`, raised by 1.12 so that the fastest blobs fly about a
  // quarter higher than the column. For a height of 5 and a gravity of 11 it is 11.75, and the
  // flight lasts 2.14 s.
  const speed = 1.12 * Math.sqrt(2 * gravity * height);
  const life = (2 * speed) / gravity;
  const blobs = { dir: UP, spread: 0.2, speed: [0.75 * speed, speed], life: life + 0.1 } as const;
  vfx.burst(LAVA_BLOB, vent, vfx.n(9), { ...blobs, jitter, delay });
  const drops = { dir: UP, spread: 0.14, speed: [0.7 * speed, 0.95 * speed], life, sizeMul: 0.75 } as const;
  vfx.burst(LAVA_SPATTER, vent, vfx.n(2), { ...drops, jitter, delay });
  const flames = { speed: [0.3, 1], up: 1.2, radius: 0.4, sizeMul: 1.1 } as const;
  // Lowers the shared `top` for the flames, so this has to stay below the bolts, the trail and the
  // crown, which need the full height.
  top.y = position.y + 0.8 * height * vfx.unit;
  vfx.burst(FLAME_PUFF, top, vfx.n(odd ? 1 : 2), { ...flames, delay: delay + 0.15 });
  // Every third push, so about 0.84 s apart.
  if (i % 3 === 0) vfx.sound('atesTopu', position, delay, { gain: 0.55 });
}

function lavaSplashes(vfx: VFXSystem, { position, radius, warn, duration }: Fountain): void {
  const reach = radius * vfx.unit;
  for (let left = vfx.n(14); left > 0; left--) {
    // Keeps splashes between 0.25 and 0.95 of the radius, clear of the vent. The root favours the
    // outer part, where there is more ground to cover.
    const at = around(vfx, position, anyAngle(), reach * (0.25 + 0.7 * Math.sqrt(Math.random())));
    // The first lava needs time to come down, hence 0.7 s. The last splash can come 0.7 s after
    // the fountain's end, still inside the returned duration.
    const delay = warn + 0.7 + randomIn(0, duration);
    const hot = { r0: 0.3, r1: randomIn(0.5, 0.8), duration: 1.5, color: 0xff7a1a, alpha: 0.9, additive: 1 };
    vfx.decal(DECAL.SOFT, at, { ...hot, delay });
    // Lasts twice as long as the glow, so a dark spot remains where the lava has cooled.
    vfx.decal(DECAL.SOFT, at, { r0: 0.4, r1: 0.6, duration: 3, color: SHADOW, alpha: 0.7, delay });
    vfx.burst(spark, at, 2, { delay, dir: UP, spread: 0.8, speed: [1.5, 4] });
    vfx.burst(SMOKE_PUFF, at, 1, { delay, up: 1, sizeMul: 0.5 });
  }
}

/**
 * The function names serve as keys, and skills are cast by these keys, so renaming a function
 * renames its skill.
 */
export const FIRE: EffectTable = { volkanPatlamasi, atesTopu, lavPuskurmesi };

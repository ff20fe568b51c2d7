/*
 * Four bow casts: a quick series, a backward somersault with three shots, a rain of arrows on an
 * area, and one charged arrow that flies through its target. Each computes flight times from
 * distance and speed, draws only if the path is in view, and returns its hits and duration whether
 * drawn or not. Flight times are computed apart from the shots that show them, so a speed or
 * duration has to stay equal in both places. The somersault also moves the caster himself, seen or
 * not, and reports where he lands.
 */
import { Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, dustRing, impact, theme } from '../vocab';
import {
  above,
  along,
  facing,
  facingQuat,
  handPoint,
  LEAN_AXIS,
  onDisc,
  shakeIfAsked,
  shout,
  sideOf,
  toVec,
} from './kit';

/** Arrows in series, in flight, from the sky, and one that kills: the rangers. */

const SERIES = theme(0xfff3b0, 0xffb020);
const BREEZE = theme(0xd4f8ff, 0x12a8e0);
const RAIN = theme(0xffdca0, 0xff7a28);
const DEATH = theme(0xff5a7c, 0xc8082e);

const LEAVES: ParticlePreset = {
  shape: SHAPE.SHARD,
  life: [0.35, 0.6],
  size: [0.14, 0.24],
  grow: 0.4,
  drag: 2,
  gravity: 1.5,
  spin: [-9, 9],
  color: 0xd0f6ff,
  colorEnd: 0x2088b8,
  additive: 0.4,
};
const CLODS: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.35, 0.6],
  size: [0.25, 0.42],
  grow: 1.8,
  drag: 3,
  spin: [-1, 1],
  additive: 0,
  color: 0xe0cfae,
  colorEnd: 0xb09a78,
  alpha: 0.6,
};
const DREAD: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.5, 0.9],
  size: [0.4, 0.7],
  grow: 1.7,
  drag: 1.8,
  gravity: -1.2,
  spin: [-1.5, 1.5],
  color: 0x7a1028,
  colorEnd: 0x1c0208,
  alpha: 0.65,
  additive: 0,
};
const HELIX: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.4, 0.65],
  size: [0.22, 0.32],
  grow: 0.2,
  drag: 2.5,
  color: 0xff8aa0,
  colorEnd: 0xd00a30,
};
/**
 * life and size are single numbers where the other presets give ranges, so the one skull in
 * deathHit has the same size and life in each cast.
 */
const DOOM: ParticlePreset = {
  shape: SHAPE.SKULL,
  life: 1.2,
  size: 1.5,
  grow: 1.35,
  drag: 0.7,
  rotate: false,
  color: 0xff3a5a,
  colorEnd: 0xb00628,
  alpha: 1,
};

/** Many arrows, one after the other; the last one is heavy. */
function seriAtis(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  // Arrows leave every 0.085 seconds from 0.14 on, so the sixth goes at 0.565.
  const { from, target, count = 6, interval = 0.085 } = options;
  const dir = facing(options);
  const hand = handPoint(vfx, from, dir);
  const chest = above(vfx, target, 0.8);
  const side = sideOf(dir);
  const first = 0.14;
  const seen = vfx.isVisibleSegment(from, target, 4);
  if (seen) {
    const duration = first + count * interval + 0.4;
    vfx.decal(DECAL.RUNE, from, { r0: 1, r1: 1.15, duration, color: SERIES.core, alpha: 0.75, spin: 2 });
    vfx.converge(SERIES.inflow, hand, vfx.n(10), { radius: 1, time: first });
    vfx.sound('runAktif', from, 0, { gain: 0.5 });
  }
  const hits: EffectHit[] = [];
  for (let j = 0; j < count; j++) {
    const delay = first + j * interval;
    // Each arrow aims at its own point around the chest, and its flight time is measured to that
    // point, so hit, impact and arrow meet there.
    const aim = along(vfx, chest, side, randomIn(-0.35, 0.35), randomIn(-0.15, 0.2));
    const time = delay + hand.distanceTo(aim) / (32 * vfx.unit);
    hits.push({ time, position: aim });
    // The hit is already recorded above; only the drawing is skipped.
    if (!seen) continue;
    // The last arrow is larger, has a wider trail, and is the only one that passes the target to
    // impact.
    const heavy = j === count - 1;
    const trails = [{ width: heavy ? 0.3 : 0.2, length: 0.07, color: SERIES.core, intensity: 1.1 }];
    const flight = { speed: 32, arc: 0.12, scale: heavy ? 1.2 : 0.9, delay };
    vfx.burst(SERIES.glow, hand, 1, { delay, sizeMul: 0.55 });
    vfx.burst(SERIES.spark, hand, vfx.n(3), { delay, dir, spread: 0.4, speed: [5, 10] });
    vfx.shoot('arrow', hand, aim, { ...flight, emissive: 0.5, tint: SERIES.core, trails });
    impact(vfx, aim, heavy ? target : null, SERIES, { size: heavy ? 0.95 : 0.6, dir, delay: time });
    vfx.sound('okAtis', from, delay, { gain: 0.8 });
    vfx.sound(heavy ? 'buyuIsabet' : 'okIsabet', target, time);
  }
  // With a count of 0 there is no last hit, and the duration falls back to 0.14 + 0.3.
  return { duration: (hits.at(-1)?.time ?? first) + 0.3, hits };
}

/**
 * Length of the somersault in seconds. The shots leave at half of it, and the landing dust and
 * sound wait for all of it.
 */
const FLIP = 0.62;

interface Leap {
  readonly from: Vector3;
  readonly to: Vector3;
  /** Where he looks meanwhile. */
  readonly direction: Vector3;
  /**
   * Already scaled by vfx.unit, unlike the height that taklaAtis gives to pathPoint.
   */
  readonly height: number;
}

/** A somersault backward, around the middle of the body. */
function casterFlip(vfx: VFXSystem, { caster }: EffectNeeds<'from'>, leap: Leap): void {
  const { from, to, direction, height } = leap;
  // Without a caster object nothing turns, yet the shots and hits of taklaAtis go on as usual.
  if (!caster) return;
  const upright = facingQuat(direction);
  const turn = upright.clone();
  // Point 0.65 units above the caster's origin that the body turns around.
  const pivot = new Vector3(0, 0.65 * vfx.unit, 0);
  const arm = new Vector3();
  const fly = (p: number): void => {
    // Eases the turn in and out: at p = 0.25 he has turned 0.125 of a circle, or 45 degrees, and
    // at 0.5 exactly half. Both halves give 0.5 in the middle, so there is no jerk.
    const eased = p < 0.5 ? 2 * p * p : 1 - (2 - 2 * p) ** 2 / 2;
    turn.setFromAxisAngle(LEAN_AXIS, -2 * Math.PI * eased);
    // Starts from upright in every frame, so turns do not add up. It has to come before the
    // position, whose last step uses the new quaternion.
    caster.quaternion.copy(upright).multiply(turn);
    caster.position.lerpVectors(from, to, p);
    // A parabola that is 0 at both ends and reaches height at p = 0.5, the moment of the shots.
    caster.position.y += height * 4 * p * (1 - p);
    // Shifts the origin so that the pivot, not the feet, stays on the path. Upside down, this
    // lifts the origin by 1.3 units. The copy into arm keeps pivot itself unchanged.
    caster.position.add(pivot).sub(arm.copy(pivot).applyQuaternion(caster.quaternion));
  };
  // The closing step sets the exact facing and landing point, so no rounding from the last frame
  // remains.
  vfx.tween(FLIP, fly, 0, () => {
    caster.quaternion.copy(upright);
    caster.position.copy(to);
  });
}

/** A leap backward with three arrows from its highest point. */
function taklaAtis(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { target, distance = 3, voice } = options;
  const from = toVec(options.from);
  const dir = facing(options);
  const back = dir.clone().negate();
  const land = along(vfx, from, back, distance);
  const height = 1.7;
  // The same arc that casterFlip flies, raised by 0.65 to the middle of the body; leaves, slash
  // and muzzle sit on it.
  const onArc = (u: number): Vector3 => above(vfx, vfx.pathPoint(from, land, height, u), 0.65);
  const shot = FLIP / 2;
  const top = onArc(0.5);
  const muzzle = along(vfx, top, dir, 0.3);
  const chest = above(vfx, target, 0.75);
  const side = sideOf(dir);
  // Measured from the landing point, which lies farther from the target than the start, so the
  // segment takes in the leap as well.
  const seen = vfx.isVisibleSegment(land, target, 5);
  casterFlip(vfx, options, { from, to: land, direction: dir, height: height * vfx.unit });
  if (seen) {
    dustRing(vfx, from, { size: 0.9 });
    // Eleven puffs, each delayed to the moment when the body passes its point.
    for (let i = 0; i <= 10; i++) {
      vfx.burst(LEAVES, onArc(i / 10), vfx.n(2), { radius: 0.35, speed: [0.3, 1], delay: (FLIP * i) / 10 });
    }
    // Follows the turning body. delay and duration are plain numbers that do not change with FLIP;
    // the sweep ends at about 0.577, shortly before the landing at 0.62.
    vfx.slash(top, {
      axisX: back,
      axisY: UP,
      radius: 1.05,
      start: Math.PI / 2,
      arc: -5.4,
      width: 0.32,
      growth: 0,
      delay: 0.0496,
      duration: 0.527,
      color: BREEZE.core,
      intensity: 1.1,
    });
    vfx.burst(BREEZE.ring, muzzle, 1, { delay: shot, sizeMul: 1.3 });
    vfx.burst(BREEZE.glow, muzzle, 1, { delay: shot });
    vfx.burst(BREEZE.spark, muzzle, vfx.n(8), { delay: shot, dir, spread: 0.5, speed: [6, 12] });
    dustRing(vfx, land, { size: 0.75, delay: FLIP });
    vfx.sound(voice ? `hup${voice}` : 'inis', from, 0, { gain: 0.6 });
    vfx.sound('takla', from, 0.04);
    vfx.sound('okAtis', from, shot);
    vfx.sound('okUcus', from, 0.34);
    vfx.sound('inis', land, FLIP, { gain: 0.7 });
  }
  const trails = [
    { width: 0.32, length: 0.12, color: BREEZE.edge, intensity: 1 },
    { width: 0.1, length: 0.08, color: 0xffffff, intensity: 1.2 },
  ];
  // The arrows aim 1.1 units to the left, at the middle and to the right. All leave at 0.31; a
  // target 10 units from the muzzle is hit at about 0.6.
  const hits = [-1, 0, 1].map((j): EffectHit => {
    const aim = along(vfx, chest, side, 1.1 * j);
    const time = shot + muzzle.distanceTo(aim) / (34 * vfx.unit);
    if (seen) {
      const flight = { speed: 34, delay: shot, rollSpin: 14, emissive: 0.7, tint: BREEZE.core, trails };
      vfx.shoot('arrow', muzzle, aim, flight);
      impact(vfx, aim, target, BREEZE, { size: 0.75, delay: time });
      vfx.sound('okIsabet', target, time);
    }
    return { time, position: aim };
  });
  // Lasts at least until he has landed, even if the arrows arrive sooner. endPosition tells the
  // receiver of the result where the leap ended.
  return { duration: Math.max(FLIP, hits.at(-1)?.time ?? 0) + 0.3, hits, endPosition: land };
}

const RAIN_START = 0.6;
/**
 * Fall time of each arrow, used for the flight in rainArrow and for the hits in okYagmuru.
 */
const RAIN_FALL = 0.32;

/** Three arrows fly up, and many come down. */
function okYagmuru(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, radius = 4, count = 36, span = 1.4 } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  const seen = vfx.isVisibleSegment(from, target, reach + 3);
  if (seen) {
    shootAtSky(vfx, from, dir);
    const duration = RAIN_START + span + RAIN_FALL + 0.25;
    vfx.decal(DECAL.AOE, target, { r1: radius, duration, color: 0xffb547, alpha: 0.9, spin: 0.25 });
    vfx.sound('okUcus', from, 0.05);
    vfx.sound('runAktif', target, 0.1, { gain: 0.6 });
  }
  const side = sideOf(dir);
  const hits: EffectHit[] = [];
  for (let j = 0; j < count; j++) {
    // Spreads the arrows over span: with 36 in 1.4 seconds the step is about 0.039. The random
    // part can exceed one step, so neighbouring hits may come out slightly out of order.
    const delay = RAIN_START + (j / count) * span + randomIn(0, 0.05);
    // Stays 5 percent inside the reach, so arrows do not land on the edge of the ring that is
    // drawn: at most 3.8 units out for radius 4.
    const land = onDisc(vfx, target, 0.95 * reach);
    hits.push({ time: delay + RAIN_FALL, position: land });
    if (!seen) continue;
    rainArrow(vfx, land, dir, side, delay);
    // One whistle for every seventh arrow, six for a count of 36, starting just before the arrow
    // does.
    if (j % 7 === 0) vfx.sound('okUcus', land, delay - 0.05, { gain: 0.5 });
  }
  const area = { center: toVec(target), radius: reach };
  // The 1.6 is the longest time an arrow sticks in the ground, so the last ones are still covered.
  return { duration: RAIN_START + span + RAIN_FALL + 1.6, hits, area };
}

/**
 * Three arrows fan out to points 9 units up. The last leaves at 0.14 and arrives at 0.49, before
 * the rain begins at 0.6.
 */
function shootAtSky(vfx: VFXSystem, from: Point, dir: Vector3): void {
  const hand = handPoint(vfx, from, dir, 1.2);
  const side = sideOf(dir);
  const trails = [{ width: 0.28, length: 0.18, color: RAIN.edge, intensity: 1.3 }];
  for (let j = 0; j < 3; j++) {
    const delay = 0.07 * j;
    const sky = along(vfx, along(vfx, hand, dir, 1.5, 9), side, 0.6 * (j - 1));
    vfx.burst(RAIN.glow, hand, 1, { delay, sizeMul: 0.6 });
    vfx.burst(RAIN.spark, hand, vfx.n(4), { delay, dir: UP, spread: 0.5, speed: [5, 9] });
    vfx.shoot('arrow', hand, sky, { delay, duration: 0.35, emissive: 0.9, tint: RAIN.edge, trails });
    vfx.burst(RAIN.star, sky, 1, { delay: delay + 0.35, sizeMul: 2 });
    vfx.sound('okAtis', from, delay);
  }
}

const RAIN_TRAILS = [{ width: 0.16, length: 0.13, color: RAIN.core, intensity: 1.1 }];

function rainArrow(vfx: VFXSystem, land: Point, dir: Vector3, side: Vector3, delay: number): void {
  // Slightly below the ground, so the head is buried when the arrow sticks.
  const tip = above(vfx, land, -0.14);
  // Starts 3 units back and 11 up, so the arrows slant in the direction of the cast, with a little
  // random shift sideways.
  const sky = along(vfx, along(vfx, tip, dir, -3, 11), side, randomIn(-0.6, 0.6));
  const flight = { delay, duration: RAIN_FALL, stick: randomIn(1.2, 1.6) };
  vfx.shoot('arrow', sky, tip, { ...flight, emissive: 0.25, tint: RAIN.core, trails: RAIN_TRAILS });
  const hit = delay + RAIN_FALL;
  vfx.burst(CLODS, land, vfx.n(2), { delay: hit, flat: true, speed: [1, 2.5], up: 0.6 });
  vfx.burst(RAIN.spark, land, vfx.n(3), { delay: hit, dir: UP, spread: 1, speed: [2.5, 5] });
  vfx.decal(DECAL.SHOCKWAVE, land, { r0: 0.1, r1: 0.75, duration: 0.3, color: RAIN.core, alpha: 0.6, delay: hit });
  vfx.sound('okSaplanma', land, hit, { gain: 0.8 });
}

interface DeathArrow {
  readonly from: Point;
  readonly hand: Point;
  /** Where it stops, far behind its target. */
  readonly exit: Point;
  readonly dir: Point;
  readonly delay: number;
  readonly duration: number;
}

/** One arrow, long drawn, that goes right through. */
function olumAtisi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, pierce = 6, charge = 0.9 } = options;
  const dir = facing(options);
  const hand = handPoint(vfx, from, dir, 1.15);
  const chest = above(vfx, target, 0.85);
  const exit = along(vfx, chest, dir, pierce);
  const speed = 45 * vfx.unit;
  const flight = hand.distanceTo(exit) / speed;
  const time = charge + hand.distanceTo(chest) / speed;
  // Tests up to exit, because the trail and the spiral run on behind the target.
  if (vfx.isVisibleSegment(from, exit, 5)) {
    drawDeath(vfx, options, hand, charge);
    // looseDeath and deathSpiral get the same object, which keeps the strands on the arrow's path
    // and in time with it.
    const arrow = { from, hand, exit, dir, delay: charge, duration: flight };
    looseDeath(vfx, arrow);
    deathSpiral(vfx, arrow);
    deathHit(vfx, target, chest, time);
    vfx.burst(DEATH.glow, exit, 1, { delay: charge + flight, sizeMul: 0.8 });
  }
  shakeIfAsked(vfx, options, charge, 0.15, 0.2);
  shakeIfAsked(vfx, options, time, 0.45, 0.35);
  return { duration: Math.max(time + 1.5, charge + flight), hits: [{ time, position: chest }] };
}

function drawDeath(vfx: VFXSystem, options: EffectNeeds<'from'>, hand: Point, charge: number): void {
  const { from } = options;
  const circle = { r0: 1.5, r1: 1.75, duration: charge + 0.35, color: DEATH.core, alpha: 0.9, spin: 3 };
  vfx.decal(DECAL.RUNE, from, circle);
  vfx.decal(DECAL.SOFT, from, { r0: 2, r1: 2.2, duration: charge + 0.6, color: 0x16030a, alpha: 0.55 });
  // The jitter is what is left of the charge after the 0.4 of the inflow, never below 0 for a
  // short charge.
  vfx.converge(DEATH.inflow, hand, vfx.n(30), { radius: 2.6, time: 0.4, jitter: Math.max(0, charge - 0.4) });
  // Nine glows at equal steps through the charge, growing from 0.4 to 1.36, the last one at 0.8 of
  // a 0.9 charge.
  for (let j = 0; j < 9; j++) vfx.burst(DEATH.glow, hand, 1, { delay: (charge * j) / 9, sizeMul: 0.4 + 0.12 * j });
  const low = above(vfx, from, 0.2);
  vfx.burst(DREAD, low, vfx.n(8), { radius: 1, flat: true, up: 1.2, jitter: charge, sizeMul: 0.7 });
  vfx.sound('olumSarj', from);
  vfx.sound('yayGerme', from, Math.max(0, charge - 0.5));
  shout(vfx, options, 'hah', from, charge - 0.05, 0.8);
}

/**
 * The widest trail is dark and not additive, so the two bright ones stand out against it.
 */
const DEATH_TRAILS = [
  { width: 1, length: 0.22, color: 0x1a0008, intensity: 0.85, additive: 0 },
  { width: 0.55, length: 0.16, color: DEATH.core, intensity: 1.5 },
  { width: 0.14, length: 0.1, color: 0xffd6de, intensity: 1.5 },
];

function looseDeath(vfx: VFXSystem, { from, hand, exit, dir, delay, duration }: DeathArrow): void {
  vfx.burst(DEATH.glow, hand, 1, { delay, sizeMul: 2.4 });
  vfx.burst(DEATH.ring, hand, 1, { delay, sizeMul: 2 });
  vfx.burst(DEATH.star, hand, 2, { delay, sizeMul: 1.5 });
  vfx.burst(DEATH.spark, hand, vfx.n(16), { delay, dir, spread: 0.5, speed: [8, 16] });
  vfx.decal(DECAL.SHOCKWAVE, from, { r0: 0.3, r1: 3.5, duration: 0.45, color: DEATH.core, delay });
  dustRing(vfx, from, { size: 0.8, delay });
  const look = { scale: 2, emissive: 1.1, tint: DEATH.core, rollSpin: 10, trails: DEATH_TRAILS };
  vfx.shoot('arrow', hand, exit, { delay, duration, ...look });
  vfx.sound('okAtis', from, delay, { gain: 1.2 });
  vfx.sound('sokDalgasi', from, delay);
  vfx.sound('okUcus', from, delay + 0.02);
}

/** Two strands that wind around the way of the arrow and open. */
function deathSpiral(vfx: VFXSystem, { hand, exit, dir, delay, duration }: DeathArrow): void {
  const { particles, quality, time, unit } = vfx;
  const side = sideOf(dir);
  const way = Math.hypot(exit.x - hand.x, exit.y - hand.y, exit.z - hand.z);
  // About one step per 0.3 units at full quality: 15 units make 50 steps. The minimum of 4 keeps a
  // short way from falling to a single pair or a division by zero.
  const steps = Math.max(4, Math.ceil((way * quality) / (0.3 * unit)));
  const at = new Vector3();
  for (let step = 0; step <= steps; step++) {
    const q = step / steps;
    // particles.emit takes a time on the clock of vfx, not a delay as burst does, so vfx.time is
    // added here.
    const start = time + delay + q * duration;
    vfx.pathPoint(hand, exit, 0, q, at);
    for (const half of [0, Math.PI]) {
      // The angle grows with distance, 2.2 radians per unit or a full turn about every 2.9 units.
      // Lower quality thins the strands but does not change their winding. The two halves lie
      // opposite each other.
      const angle = ((q * way) / unit) * 2.2 + half;
      const [across, up] = [Math.cos(angle) * 0.35 * unit, Math.sin(angle) * 0.35 * unit];
      const [x, z] = [side.x * across, side.z * across];
      // The velocity is four times the offset from the path, so each strand moves straight outward
      // and the spiral opens.
      particles.emit(HELIX, at.x + x, at.y + up, at.z + z, 4 * x, 4 * up, 4 * z, start);
    }
    if (step % 3 === 0) particles.emit(DREAD, at.x, at.y, at.z, 0, 0.5 * unit, 0, start, -1, 0.6);
  }
}

/**
 * Everything counts from the moment the arrow reaches the chest. The scorch mark lasts 3.5
 * seconds, beyond the 1.5 that olumAtisi allows after the hit.
 */
function deathHit(vfx: VFXSystem, target: Point, chest: Vector3, delay: number): void {
  vfx.burst(DEATH.glow, chest, 1, { delay, sizeMul: 2.8 });
  vfx.burst(DEATH.spark, chest, vfx.n(30), { delay, speed: [5, 13], up: 2 });
  vfx.burst(DEATH.star, chest, vfx.n(4), { delay, speed: [1, 3], sizeMul: 1.3 });
  vfx.burst(DREAD, chest, vfx.n(12), { delay, speed: [2, 4.5], radius: 0.4 });
  vfx.burst(DEBRIS, target, vfx.n(10), { delay, dir: UP, spread: 1, speed: [4, 8] });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.4, r1: 5, duration: 0.55, color: DEATH.core, delay });
  vfx.decal(DECAL.SCORCH, target, { r0: 2.2, r1: 2.4, duration: 3.5, color: DEATH.core, delay });
  vfx.burst(DOOM, above(vfx, chest, 0.9), 1, { delay: delay + 0.05, up: 1.3 });
  vfx.sound('kritikVurus', target, delay);
  vfx.sound('olumCani', target, delay + 0.05);
}

export const VOLLEY: EffectTable = { seriAtis, taklaAtis, okYagmuru, olumAtisi };

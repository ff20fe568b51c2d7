/*
 * Lays out three melee attacks, each in a single call: particles, slashes, decals and sounds are
 * queued with delays counted from the start of the cast. Each attack first settles a facing and a
 * place to stand, and hands these to its helpers. The looks and sounds are queued only when the
 * stretch of ground is visible, while the caster's movement, the camera shake and the returned
 * hits are worked out regardless. Because the hit times and the delays of the looks are separate
 * numbers that agree, a change of timing has to be made in both places.
 */
import { Vector3 } from 'three';
import { ease } from '../../../core/math';
import { DECAL, SHAPE } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, DUST, dustRing, impact } from '../vocab';
import {
  above,
  along,
  anyAngle,
  around,
  blend,
  facing,
  facingQuat,
  heavyArc,
  LEAN_AXIS,
  shakeIfAsked,
  shout,
  sideOf,
  stepIn,
  swingTwist,
  tilted,
  toVec,
  WARRIOR_THEME,
} from './kit';

/** Heavy blades and a charge: the warriors. */

const { core: STEEL, edge: RED, glow, inflow, star } = WARRIOR_THEME;
/** Lies under the bright arcs, so that they stand out by day. */
const UNDERLAY = 0x3a0c06;

const SPARKS: ParticlePreset = {
  shape: SHAPE.SPARK,
  life: [0.3, 0.55],
  size: [0.07, 0.12],
  grow: 0.3,
  drag: 2.4,
  gravity: 9,
  stretch: 0.05,
  color: 0xffe6b0,
  colorEnd: 0xff4a12,
};
const FLARES: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.35, 0.65],
  size: [0.45, 0.75],
  grow: 0.5,
  drag: 1.8,
  gravity: -1.5,
  color: 0xffb050,
  colorEnd: 0xd82a08,
};

/** Whether he had to come nearer first. */
const stepped = (from: Point, stand: Vector3): boolean => stand.distanceToSquared(toVec(from)) > 0.01;

// Two sweeps and a blow that splits the ground

const SLAM = 0.98;

/**
 * The sweeps start at 0.12 and 0.42 and land 0.08 later, which gives the 0.2 and 0.5 used again
 * for the shakes and the first two hits. The third blow lands at SLAM, and the crack in the ground
 * runs on from there.
 */
function ucluYarma(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, length = 5 } = options;
  const { unit } = vfx;
  const dir = facing(options);
  // What follows is measured from this stand and not from `from`, because he may have stepped
  // nearer. With the default length of 5 the far end lies 6 ahead of it.
  const stand = stepIn(vfx, options, dir, 1.5 * unit, 0.16);
  const chest = above(vfx, target, 0.8);
  const end = along(vfx, stand, dir, 1 + length);
  if (vfx.isVisibleSegment(from, end, 3)) {
    if (stepped(from, stand)) {
      // The dust flies against the step. The clone is needed because negate changes its vector in
      // place, and dir is still used by the blows below.
      const away = { dir: dir.clone().negate(), spread: 0.8, speed: [1, 3], up: 0.4 } as const;
      vfx.burst(DUST, from, vfx.n(4), away);
      vfx.sound('atilma', from, 0, { gain: 0.5 });
    }
    const duel = { stand, weapon: along(vfx, stand, dir, 0.25, 0.95), target, chest, dir };
    sweep(vfx, duel, 0.12, 1);
    sweep(vfx, duel, 0.42, -1);
    slam(vfx, duel);
    splitGround(vfx, along(vfx, stand, dir, 1, 0.07), above(vfx, end, 0.07), sideOf(dir));
    shout(vfx, options, 'hah', stand, 0.1, 0.7);
    shout(vfx, options, 'hiya', stand, 0.68, 0.85);
  }
  // The three twists form a chain: each starts at the angle where the one before it ended (0.9 to
  // -0.7, -0.7 to 0.8, 0.8 to 0). A change to one end needs the same change in its neighbour, or
  // the body jumps. The last one brings him back to 0 at 1.0, just after the slam.
  swingTwist(vfx, options, dir, { from: 0.9, to: -0.7, delay: 0.1, duration: 0.22 });
  swingTwist(vfx, options, dir, { from: -0.7, to: 0.8, delay: 0.4, duration: 0.22 });
  swingTwist(vfx, options, dir, { from: 0.8, to: 0, delay: 0.84, duration: 0.16 });
  hop(vfx, options, stand);
  for (const delay of [0.2, 0.5]) shakeIfAsked(vfx, options, delay, 0.12, 0.12);
  shakeIfAsked(vfx, options, SLAM, 0.4, 0.3);
  // The last hit carries this strip as well as a circle. With length 5 the circle is centred 3.5
  // ahead with radius 2.5, so it spans 1 to 6, the stretch where the ground splits, while the
  // strip begins at his feet.
  const line = { from: stand, to: end, width: 1.4 * unit };
  return {
    duration: 1.28,
    hits: [
      { time: 0.2, position: chest },
      { time: 0.5, position: chest },
      { time: SLAM, position: chest, radius: 1.6 * unit },
      { time: 1.08, position: along(vfx, stand, dir, 1 + length / 2), radius: (length / 2) * unit, line },
    ],
    endPosition: stand,
  };
}

/** Where the two are, and the way from the caster to his foe. */
interface Duel {
  readonly stand: Point;
  /**
   * The sweeps and the slam all give their arcs this one point, so moving it shifts the three
   * blows together.
   */
  readonly weapon: Point;
  readonly target: Point;
  readonly chest: Point;
  /**
   * Shared by the three blows, so a helper that needs another direction must derive a new vector
   * and leave this one as it is.
   */
  readonly dir: Vector3;
}

/** One broad blow from the right (1) or from the left (-1). */
function sweep(vfx: VFXSystem, { stand, weapon, target, chest, dir }: Duel, start: number, hand: 1 | -1): void {
  const delay = start + 0.08;
  // The sparks fly the way the blade travels, so the sign is the reverse of hand. multiplyScalar
  // works in place, which relies on sideOf giving a fresh vector.
  const way = sideOf(dir).multiplyScalar(-hand);
  // A negative arc runs the other way round, so hand alone mirrors the blow: 3.1 for the right and
  // -3.1 for the left, each just under half a turn. The tilt below changes sign with it.
  const arc = { radius: 1.95, arc: 3.1 * hand, width: 0.62, duration: 0.26, growth: 0.2 };
  heavyArc(vfx, weapon, { normal: tilted(dir, 0.38 * hand), toward: dir, ...arc, delay: start });
  impact(vfx, chest, target, WARRIOR_THEME, { dir: way, delay });
  vfx.burst(SPARKS, chest, vfx.n(10), { delay, dir: blend(way, UP, 0.5), spread: 0.7, speed: [5, 11] });
  vfx.sound('savurmaAgir', stand, start - 0.02, { gain: 0.9 });
  vfx.sound('kilicVurus', target, delay, { gain: 0.9 });
  vfx.sound('vurusOrta', target, delay, { gain: 0.6 });
}

function slam(vfx: VFXSystem, { stand, weapon, target, chest, dir }: Duel): void {
  const delay = SLAM;
  // The wind-up: the inflow takes 0.22 from 0.64 and is over at 0.86, right before the blade
  // starts at 0.88.
  vfx.converge(inflow, above(vfx, weapon, 1.3), vfx.n(10), { radius: 1.2, time: 0.22, delay: 0.64 });
  // The angle runs from 2.5 down to 2.5 - 2.9 = -0.4. The arc starts 0.1 before SLAM and lasts
  // 0.3, so the blow lands a third of the way through it.
  const arc = { start: 2.5, arc: -2.9, radius: 2.5, width: 0.8, delay: 0.88, duration: 0.3, growth: 0.25 };
  heavyArc(vfx, weapon, { axisX: dir, axisY: blend(UP, sideOf(dir), 0.55), ...arc });
  vfx.burst(glow, chest, 1, { delay, sizeMul: 2.6 });
  vfx.burst(star, chest, vfx.n(2), { delay, sizeMul: 1.5, speed: [0.5, 1.5] });
  vfx.burst(SPARKS, chest, vfx.n(22), { delay, dir: UP, spread: 1.2, speed: [5, 13] });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 3.2, duration: 0.45, color: RED, delay });
  dustRing(vfx, target, { size: 1.6, delay });
  vfx.sound('savurmaAgir', stand, 0.84);
  vfx.sound('vurusAgir', target, delay);
  vfx.sound('tasCarpma', target, delay, { gain: 0.9 });
  vfx.sound('yerSarsinti', target, 1, { gain: 0.6 });
}

/**
 * Opens six cracks one after another within 0.16, each smaller and shorter-lived than the last.
 * For k = 3, q is 0.6, so the crack comes at 0.98 + 0.096 = 1.076 with radius 0.95 and stays for
 * 1.9.
 */
function splitGround(vfx: VFXSystem, start: Vector3, end: Vector3, side: Point): void {
  for (let k = 0; k <= 5; k++) {
    const q = k / 5;
    const delay = SLAM + 0.16 * q;
    // lerp writes into the vector it is called on, so start is cloned: the next passes and the
    // trails below still need it. The random shift to the side keeps the cracks off a
    // ruler-straight line.
    const at = along(vfx, start.clone().lerp(end, q), side, randomIn(-0.18, 0.18));
    vfx.decal(DECAL.CRACK, at, { r1: 1.25 - 0.5 * q, duration: 2.2 - 0.5 * q, color: 0xff6a1c, delay });
    vfx.burst(FLARES, at, vfx.n(3), { delay, dir: UP, spread: 0.5, speed: [1.5, 4], radius: 0.3 });
    vfx.burst(SPARKS, at, vfx.n(5), { delay, dir: UP, spread: 0.6, speed: [4, 9] });
    vfx.burst(DEBRIS, at, vfx.n(4), { delay, dir: UP, spread: 0.9, speed: [4, 8] });
    vfx.burst(DUST, at, vfx.n(2), { delay: delay + 0.05, flat: true, speed: [1, 2.5], up: 0.6 });
  }
  // Uses the same start and the same 0.16 as the cracks, so that the streak of light runs along
  // with them as they open.
  const run = { delay: SLAM, duration: 0.16 };
  vfx.trail(start, end, { ...run, length: 0.55, width: 0.75, color: 0xff5a14, intensity: 1.3 });
  vfx.trail(start, end, { ...run, length: 0.4, width: 0.22, color: 0xfff0c0, intensity: 1.6 });
}

/** Up with the blade and down with it. */
function hop(vfx: VFXSystem, { caster }: EffectNeeds<'from'>, stand: Point): void {
  // The caster is optional: without one the effect still plays and still returns its hits.
  if (!caster) return;
  const rise = (p: number): void => {
    // The sine peaks at p = 0.4 and is back to 0 at p = 0.8. The min holds it there, as a larger
    // angle would push him below the ground. Only y is written, which leaves x and z to whatever
    // moves him forward.
    caster.position.y = stand.y + Math.sin(Math.PI * Math.min(1, 1.25 * p)) * 0.7 * vfx.unit;
  };
  // The jump takes 0.3 from 0.68 and so ends at 0.98, which is SLAM. The closing callback sets the
  // height exactly, whatever the last step of the tween left.
  vfx.tween(0.3, rise, 0.68, () => {
    caster.position.y = stand.y;
  });
}

// The whirlwind

const FIRST_TICK = 0.24;
/**
 * Sets the gap between hits and also, through spinCaster, how many turns he makes.
 */
const TICK = 0.3;

/**
 * Expects at least one tick. With the default 5, the hits fall at 0.24, 0.54, 0.84, 1.14 and 1.44,
 * spin is 4 * 0.3 + 0.14 = 1.34, and the closing burst comes at 1.58. Helpers that take radius
 * work without vfx.unit, while reach has it multiplied in already.
 */
function celikGirdap(vfx: VFXSystem, options: EffectNeeds<'from'>): EffectResult {
  const { from, target = from, radius = 3, ticks = 5 } = options;
  const { unit } = vfx;
  const dir = facing(options);
  const reach = radius * unit;
  const spin = (ticks - 1) * TICK + 0.14;
  const last = FIRST_TICK + spin;
  // A cast without a target falls back to from, and that default has to be put back into the
  // options because stepIn reads them and not the local variable.
  const stand = stepIn(vfx, { ...options, target }, dir, 1.1 * unit, 0.2);
  if (vfx.isVisibleSegment(from, stand, reach + 2)) {
    if (stepped(from, stand)) vfx.sound('atilma', from, 0, { gain: 0.5 });
    shout(vfx, options, 'hiya', stand, 0.08, 0.8);
    whirlGround(vfx, stand, radius, spin, last);
    whirlBlades(vfx, stand, radius, spin);
    whirlDust(vfx, stand, reach, spin);
    for (let i = 0; i < ticks; i++) whirlTick(vfx, stand, radius, FIRST_TICK + TICK * i);
    whirlEnd(vfx, stand, radius, last);
  }
  spinCaster(vfx, options, dir, spin);
  shakeIfAsked(vfx, options, last, 0.3, 0.25);
  // The times repeat those of the whirlTick loop above, but stand outside the visibility check, so
  // the hits are there even when nothing is drawn.
  const hits = Array.from({ length: ticks }, (_, i): EffectHit => {
    const blow = { time: FIRST_TICK + TICK * i, position: stand };
    // The last hit is not marked as a tick and reaches a tenth farther than the others.
    return i < ticks - 1 ? { ...blow, radius: reach, tick: true } : { ...blow, radius: 1.1 * reach };
  });
  return {
    duration: last + 0.35,
    hits,
    area: { center: stand, radius: reach, start: FIRST_TICK, duration: spin },
    endPosition: stand,
  };
}

function whirlGround(vfx: VFXSystem, stand: Point, radius: number, spin: number, last: number): void {
  vfx.decal(DECAL.AOE, stand, { r1: radius, duration: last + 0.1, color: 0xff5a1c, alpha: 0.75, spin: 3 });
  // The vortex starts at 0.19 and lasts spin + 0.25, so it fades 0.2 after the closing burst, and
  // 0.1 after the ring on the ground.
  const swirl = { r0: 0.6 * radius, r1: 1.05 * radius, duration: spin + 0.25, color: 0xff7a2a, alpha: 0.7 };
  vfx.decal(DECAL.VORTEX, stand, { ...swirl, additive: 0.85, spin: 9, delay: 0.19 });
  vfx.converge(inflow, above(vfx, stand, 0.85), vfx.n(10), { radius: 1.5, time: 0.2, flat: true });
}

function whirlBlades(vfx: VFXSystem, stand: Point, radius: number, spin: number): void {
  // About one slash per 0.115 of spinning: 1.34 / 0.115 rounds to 12. The start angle moves on by
  // 2.1 with each, so that neighbours do not lie on top of each other.
  const pairs = Math.round(spin / 0.115);
  for (let i = 0; i < pairs; i++) {
    const normal = new Vector3(randomIn(-0.2, 0.2), 1, randomIn(-0.2, 0.2)).normalize();
    const middle = above(vfx, stand, 0.85 + randomIn(-0.25, 0.35));
    const far = radius * randomIn(0.82, 0.98);
    const arc = { normal, start: 2.1 * i, arc: 4.4, delay: 0.2 + (i * spin) / pairs };
    if (i % 2 === 0) {
      // Every second slash gets a dark one first, a little smaller and wider. Its additive is 0
      // because added light could only brighten what is behind it.
      const under = { radius: 0.97 * far, width: 0.95, duration: 0.26, color: UNDERLAY, additive: 0 };
      vfx.slash(middle, { ...arc, ...under });
    }
    const color = i % 3 ? RED : 0xfff0d8;
    vfx.slash(middle, { ...arc, radius: far, width: 0.6, duration: 0.24, color, intensity: 1.2 });
  }
}

function whirlDust(vfx: VFXSystem, stand: Point, reach: number, spin: number): void {
  const vel = new Vector3();
  for (let j = vfx.n(26); j > 0; j--) {
    const angle = anyAngle();
    const at = around(vfx, stand, angle, reach * randomIn(0.6, 1), randomIn(0.15, 1));
    const delay = FIRST_TICK + randomIn(0, spin);
    // This is at right angles to the direction from the middle, so the dust circles instead of
    // flying out. One vector serves all passes: set overwrites it each time, which undoes the
    // slowing by 0.45 that the dust applies in place.
    vel.set(7 * Math.sin(angle), 0, -7 * Math.cos(angle));
    if (j % 2) vfx.burst(DUST, at, 1, { delay, vel: vel.multiplyScalar(0.45), up: 0.5, sizeMul: 0.9 });
    else vfx.burst(SPARKS, at, 2, { delay, vel, speed: [0.5, 2], up: 1 });
  }
}

function whirlTick(vfx: VFXSystem, stand: Point, radius: number, delay: number): void {
  const wave = { r0: 0.8, r1: radius + 0.3, duration: 0.3, color: RED, alpha: 0.5 };
  vfx.decal(DECAL.SHOCKWAVE, stand, { ...wave, delay });
  vfx.sound('savurmaAgir', stand, delay - 0.06, { gain: 0.75 });
  vfx.sound('kilicVurus', stand, delay, { gain: 0.55 });
}

function whirlEnd(vfx: VFXSystem, stand: Point, radius: number, delay: number): void {
  const middle = above(vfx, stand, 0.85);
  // 6.2 is just short of a full circle (about 6.28). Both closing slashes share it and start 0.03
  // before the burst, the dark one first.
  const round = { arc: 6.2, start: 0, growth: 0.3, delay: delay - 0.03 };
  const under = { radius: 1.05 * radius, width: 1.2, duration: 0.32, color: UNDERLAY, additive: 0 };
  vfx.slash(middle, { ...round, ...under });
  const bright = { radius: 1.08 * radius, width: 0.8, duration: 0.3, color: 0xfff6e0, intensity: 1.6 };
  vfx.slash(middle, { ...round, ...bright });
  vfx.decal(DECAL.SHOCKWAVE, stand, { r0: 0.6, r1: radius + 1.4, duration: 0.45, color: 0xffd8a8, delay });
  vfx.burst(SPARKS, middle, vfx.n(26), { delay, flat: true, speed: [7, 14], radius: 0.5 * radius, up: 2 });
  vfx.burst(glow, middle, 1, { delay, sizeMul: 2.4 });
  dustRing(vfx, stand, { size: 2.1, delay });
  vfx.sound('vurusAgir', stand, delay);
  vfx.sound('sokDalgasi', stand, delay, { gain: 0.6 });
}

function spinCaster(vfx: VFXSystem, { caster }: EffectNeeds<'from'>, dir: Point, spin: number): void {
  if (!caster) return;
  // Rounded to whole turns so that he ends facing the way he began: 1.34 / 0.3 gives 4.
  const turns = Math.round(spin / TICK);
  const yaw = Math.atan2(dir.x, dir.z);
  const turn = (p: number): void => {
    // atan2(x, z) is the turn about the upright axis that brings +z onto dir. Subtracting from it
    // turns him clockwise as seen from above.
    caster.quaternion.setFromAxisAngle(UP, yaw - p * turns * 2 * Math.PI);
  };
  // The spin waits 0.2, the same time that stepIn was given to bring him to his place.
  vfx.tween(spin, turn, 0.2, () => caster.quaternion.copy(facingQuat(dir)));
}

// The charge

const CHARGE_START = 0.34;
const CHARGE_TIME = 0.26;
/**
 * Has to remain CHARGE_START + CHARGE_TIME (0.34 + 0.26), so that he arrives at the moment the
 * blow lands.
 */
const CHARGE_HIT = 0.6;

function savasHucumu(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { target } = options;
  const { unit } = vfx;
  const from = toVec(options.from);
  const dir = facing(options);
  // Height is left out, so a foe on a slope is judged by the distance over the ground alone. If he
  // is already this near, he strikes where he stands and the timing stays the same.
  const far = Math.hypot(target.x - from.x, target.z - from.z) > 1.3 * unit;
  // Stops 1.3 short of the foe and keeps the starting height: at a distance of 6, with a unit of
  // 1, he runs 4.7.
  const end = far ? along(vfx, target, dir, -1.3).setY(from.y) : from.clone();
  const chest = above(vfx, target, 0.85);
  if (vfx.isVisibleSegment(from, target, 5)) {
    chargeUp(vfx, options, end, dir);
    chargeRun(vfx, options, from, end, dir);
    chargeBlow(vfx, end, target, chest, dir);
  }
  moveCharger(vfx, options, from, end, dir);
  shakeIfAsked(vfx, options, CHARGE_HIT, 0.4, 0.3);
  return {
    duration: 1.02,
    hits: [
      { time: CHARGE_HIT, position: chest, radius: 1.5 * unit },
      { time: 0.7, position: along(vfx, end, dir, 3, 0.6), radius: 2 * unit },
    ],
    path: { from, to: end, width: 1.4 * unit, start: CHARGE_START, duration: CHARGE_TIME },
    endPosition: end,
  };
}

function chargeUp(vfx: VFXSystem, options: EffectNeeds<'from'>, end: Point, dir: Vector3): void {
  const { from } = options;
  const back = dir.clone().negate();
  vfx.converge(inflow, above(vfx, from, 0.9), vfx.n(12), { radius: 1.4, time: 0.26 });
  vfx.burst(DUST, from, vfx.n(6), { dir: back, spread: 0.7, speed: [2, 4.5], up: 0.5, jitter: 0.25 });
  // r0 is larger than r1, so this ring closes in on him, and it is gone at 0.34, when he sets off.
  vfx.decal(DECAL.SHOCKWAVE, from, { r0: 1.8, r1: 0.4, duration: 0.34, color: RED, alpha: 0.6 });
  // A faint streak along the ground shows the way from 0.1 to 0.3, before he runs it.
  const lane = { delay: 0.1, duration: 0.2, length: 0.3, width: 1.5, color: 0xff3d0a, intensity: 0.45 };
  vfx.trail(above(vfx, from, 0.06), above(vfx, end, 0.06), lane);
  vfx.sound('ayakSesi', from, 0.05, { gain: 0.8 });
  vfx.sound('ayakSesi', from, 0.2, { gain: 0.9 });
  vfx.sound('hucum', from, 0.22);
  shout(vfx, options, 'hiya', from, 0.24, 0.85);
}

function chargeRun(vfx: VFXSystem, { caster }: EffectNeeds<'from'>, from: Vector3, end: Vector3, dir: Vector3): void {
  const way = [above(vfx, from, 0.85), above(vfx, end, 0.85)] as const;
  const run = { delay: CHARGE_START, duration: CHARGE_TIME };
  // Three trails on one path and one clock, from wide and dark to narrow and pale. The dark one is
  // blended with additive 0 to set off the two above it.
  vfx.trail(...way, { ...run, length: 0.3, width: 1.9, color: UNDERLAY, intensity: 0.9, additive: 0 });
  vfx.trail(...way, { ...run, length: 0.24, width: 1.2, color: RED, intensity: 1.1 });
  vfx.trail(...way, { ...run, length: 0.16, width: 0.35, color: 0xfff0d8, intensity: 1.5 });
  const times = { t0: CHARGE_START, t1: CHARGE_HIT };
  vfx.line(DUST, from, end, vfx.n(10), { ...times, radius: 0.4, up: 0.8 });
  const low = [above(vfx, from, 0.15), above(vfx, end, 0.15)] as const;
  vfx.line(SPARKS, ...low, vfx.n(14), { ...times, radius: 0.3, speed: [1, 4], up: 2 });
  // The afterimages stand at a quarter, half and three quarters of the way. 0.065 is a quarter of
  // CHARGE_TIME, so they appear at 0.405, 0.47 and 0.535 and need adjusting if the run changes.
  for (const j of [1, 2, 3]) {
    const place = { position: from.clone().lerp(end, j / 4), quaternion: facingQuat(dir) };
    const look = { color: 0xff5a1c, opacity: 0.4, duration: 0.3, additive: true };
    vfx.ghost(caster, { ...place, ...look, delay: CHARGE_START + 0.065 * j });
  }
}

function chargeBlow(vfx: VFXSystem, end: Point, target: Point, chest: Point, dir: Vector3): void {
  const delay = CHARGE_HIT;
  // Runs upward in angle, from -0.7 to 2.2, where the slam runs downward, and the side lean below
  // has the opposite sign too. It starts 0.05 before the hit.
  const arc = { start: -0.7, arc: 2.9, radius: 2.2, width: 0.75, delay: 0.55, duration: 0.28, growth: 0.25 };
  heavyArc(vfx, along(vfx, end, dir, 0.2, 0.9), { axisX: dir, axisY: blend(UP, sideOf(dir), -0.55), ...arc });
  vfx.burst(glow, chest, 1, { delay, sizeMul: 2.8 });
  vfx.burst(star, chest, vfx.n(2), { delay, sizeMul: 1.6, speed: [0.5, 1.5] });
  vfx.burst(SPARKS, chest, vfx.n(24), { delay, dir: blend(dir, UP, 0.8), spread: 0.9, speed: [6, 14] });
  vfx.burst(DEBRIS, target, vfx.n(10), { delay, dir: blend(dir, UP, 1), spread: 0.7, speed: [5, 10] });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 3, duration: 0.4, color: RED, delay });
  vfx.decal(DECAL.CRACK, target, { r1: 1.5, duration: 1.8, color: 0xff6a1c, delay });
  // Three waves roll on past the foe, with radii 2, 3.15 and 4.3 at 0.63, 0.685 and 0.74. They go
  // with the second hit at 0.7, which lies 3 beyond the end of the run.
  for (let j = 0; j < 3; j++) {
    vfx.slash(above(vfx, end, 0.35), {
      toward: dir,
      radius: 2 + 1.15 * j,
      arc: 1.7 - 0.2 * j,
      width: 0.5 + 0.12 * j,
      growth: 0.3,
      delay: 0.63 + 0.055 * j,
      duration: 0.26,
      color: j ? RED : STEEL,
      intensity: 1.2 - 0.2 * j,
    });
  }
  const dust = { dir, spread: 0.7, flat: true, speed: [3, 7], up: 0.5, sizeMul: 1.2 } as const;
  vfx.burst(DUST, target, vfx.n(8), { ...dust, delay: 0.64 });
  vfx.sound('savurmaAgir', end, 0.52, { gain: 0.9 });
  vfx.sound('vurusAgir', target, delay);
  vfx.sound('tasCarpma', target, delay, { gain: 0.7 });
}

/** He leans into the run and straightens as he strikes. */
function moveCharger(vfx: VFXSystem, { caster }: EffectNeeds<'from'>, from: Vector3, end: Vector3, dir: Vector3): void {
  if (!caster) return;
  const run = (p: number): void => {
    // lerpVectors writes into the caster's position on each step, so from must be a separate
    // vector: a start that moved along with him would distort the run.
    caster.position.lerpVectors(from, end, ease(p));
  };
  vfx.tween(CHARGE_TIME, run, CHARGE_START, () => caster.position.copy(end));
  const upright = facingQuat(dir);
  // Cloned only to have a second quaternion to work in; bend overwrites its value each time.
  const lean = upright.clone();
  const bend = (p: number): void => {
    // The lean is greatest halfway, at 0.3, with 0.45 radians or about 26 degrees, and is gone at
    // the hit. Starting from a copy of upright keeps the leans from adding up, and multiplying on
    // the right applies the lean in his own frame.
    caster.quaternion.copy(upright).multiply(lean.setFromAxisAngle(LEAN_AXIS, Math.sin(Math.PI * p) * 0.45));
  };
  vfx.tween(CHARGE_HIT, bend, 0, () => caster.quaternion.copy(upright));
}

/**
 * The keys are the function names themselves, so renaming a function also renames its effect in
 * the table.
 */
export const WARRIOR: EffectTable = { ucluYarma, celikGirdap, savasHucumu };

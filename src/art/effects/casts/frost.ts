/*
 * Turns two frost casts, a ball that lands on a target and a breath that runs down a lane, into
 * scheduled visuals and a list of hits. Each cast fills in defaults, gives its helpers delays
 * counted from the call, and returns a duration and hits that do not depend on the camera, since
 * visibility checks skip visuals only. Radii, widths and speeds stay in effect units for decals
 * and bursts and are multiplied by vfx.unit for positions, lanes and hits. Both casts raise their
 * ice through iceSpikes. Breaths share one cached dragon geometry and two scratch vectors at
 * module level.
 */
import { type BufferGeometry, Mesh, MeshBasicMaterial, Shape, ShapeGeometry, Vector3 } from 'three';
import { DECAL } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectOptions, EffectResult, EffectTable } from '../types';
import { dustRing, impact } from '../vocab';
import { above, around, toVec } from './kit';
import {
  closingRings,
  groundPath,
  laneWarning,
  type PathLine,
  pathHits,
  shakeUnlessOff,
  sidePoint,
  stepAlong,
} from './nature';
import {
  BREATH_CLOUD,
  BREATH_GLOW,
  FROST_FLASH,
  FROST_GLINTS,
  FROST_GLOW,
  FROST_MIST,
  FROST_SPARKS,
  FROST_THEME,
  ICE_SHARDS,
  SNOWFLAKES,
} from './naturelooks';

/** The frost castle: its cannon and its dragon. */

const { glow, spark, star } = FROST_THEME;
const RIME = { color: 0x9fdcff, additive: 0.55 } as const;

interface Spikes {
  readonly count: number;
  /** In world units. */
  readonly radius: number;
  /**
   * Seconds from the call until the middle spike bursts out; the others follow 0.035 apart.
   */
  readonly start: number;
  /** Seconds until the last of them breaks. */
  readonly hold: number;
}

/** Spikes that burst out of the ground, the largest in the middle; that one breaks last. */
function iceSpikes(vfx: VFXSystem, centre: Point, { count, radius, start, hold }: Spikes): void {
  const { unit } = vfx;
  for (let j = 0; j < count; j++) {
    const angle = (2 * Math.PI * j) / count + randomIn(-0.35, 0.35);
    // Spike 0 gets distance 0 and stands in the middle; the others stay at 30 to 85 percent of the
    // radius.
    const foot = around(vfx, centre, angle, j ? radius * randomIn(0.3, 0.85) : 0, -0.9);
    const tip = above(vfx, foot, randomIn(1, 1.5));
    tip.x += randomIn(-0.25, 0.25) * unit;
    tip.z += randomIn(-0.25, 0.25) * unit;
    const delay = start + 0.035 * j;
    // Later spikes start later but are held for less, so spike j breaks at start + hold - 0.015 *
    // j. With hold 3 the middle one breaks at start + 3 and the seventh at start + 2.91. The clamp
    // keeps a short hold from going negative.
    const stick = Math.max(0, hold - 0.05 * j);
    const scale = j ? randomIn(1.6, 2.6) : randomIn(2.8, 3.4);
    const look = { scale, tint: 0xa8e6ff, tintMix: 0.9, emissive: 0.35 };
    vfx.shoot('crystal', foot, tip, { delay, duration: 0.14, stick, ...look });
    tip.y = centre.y + 0.2 * unit;
    const breaks = delay + stick;
    vfx.burst(ICE_SHARDS, tip, vfx.n(3), { delay, dir: UP, spread: 0.9, speed: [2, 5] });
    vfx.burst(ICE_SHARDS, tip, vfx.n(4), { delay: breaks, speed: [1.5, 4], up: 1.2, sizeMul: 1.2 });
    vfx.burst(SNOWFLAKES, tip, vfx.n(2), { delay: breaks, speed: [0.5, 2] });
  }
}

// The cannon

const BALL_TRAILS = [
  { width: 3, length: 0.22, color: 0xdff4ff, intensity: 0.7, additive: 0 },
  { width: 2.2, length: 0.18, color: 0x3f8cff, intensity: 1.5 },
  { width: 0.8, length: 0.12, color: 0xffffff, intensity: 1.6 },
];

interface IceBall {
  readonly target: Point;
  /** Just above the ground, where it bursts. */
  readonly heart: Point;
  readonly radius: number;
  /**
   * Seconds from the call until it lands, which is also its flight time.
   */
  readonly warn: number;
  /** Seconds that the ground stays frozen. */
  readonly linger: number;
}

function ayazGullesi(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 3, warn = 1.9, linger = 3 } = options;
  const { unit } = vfx;
  // Without a source the ball comes from 40 units up and 60 units toward -z.
  const muzzle = options.from ? toVec(options.from) : above(vfx, target, 40).setZ(target.z - 60 * unit);
  const far = Math.hypot(target.x - muzzle.x, target.z - muzzle.z) / unit;
  // Longer shots fly higher, up to a cap: the default muzzle is 60 units away and gives 6 + 16.8 =
  // 22.8, and from about 193 units on the arc stays at 60.
  const arc = Math.min(60, 6 + 0.28 * far);
  const heart = above(vfx, target, 0.25);
  if (vfx.isVisible(muzzle, 6 * unit)) {
    vfx.burst(glow, muzzle, 1, { sizeMul: 5 });
    vfx.burst(FROST_GLOW, muzzle, vfx.n(10), { speed: [2, 6], up: 2 });
    vfx.burst(FROST_MIST, muzzle, vfx.n(6), { speed: [1, 3], up: 1, sizeMul: 1.6 });
  }
  const ball = { scale: 2.6, pitchSpin: 5, rollSpin: 2, emissive: 0.6, tint: 0x9fd8ff, tintMix: 0.75 };
  vfx.shoot('bomb', muzzle, heart, { duration: warn, arc, ...ball, trails: BALL_TRAILS });
  vfx.sound('kuleTopu', muzzle, 0, { gain: 0.6 });
  if (vfx.isVisible(target, (radius + 8) * unit)) {
    const shot = { target, heart, radius, warn, linger };
    ballWarning(vfx, shot);
    // The sparkle covers the last fifth of the flight. It needs the same arc as the shot above, or
    // it would not begin where the ball is at that moment.
    const near = vfx.pathPoint(muzzle, heart, arc, 0.8);
    const last = { t0: 0.8 * warn, t1: warn };
    vfx.line(FROST_GLOW, near, heart, vfx.n(10), { ...last, radius: 0.4, speed: [0.5, 1.2] });
    vfx.line(SNOWFLAKES, near, heart, vfx.n(8), { ...last, radius: 0.6, speed: [0.5, 2] });
    ballBursts(vfx, shot);
    groundFreezes(vfx, shot);
  }
  shakeUnlessOff(vfx, options, warn, 0.55, 0.4);
  // One vector is shared by the hits and the area, so changing it through one of them changes them
  // all.
  const position = toVec(target);
  const reach = radius * unit;
  const hits: EffectHit[] = [{ time: warn, position, radius: reach, kind: 'damage' }];
  // About one tick per second, spread evenly so that the last falls when the frost ends. Linger 3
  // gives ticks at 1, 2 and 3 seconds after landing; 2.5 rounds to three ticks 0.83 apart; below
  // half a second one tick remains.
  const ticks = Math.max(1, Math.round(linger));
  for (let j = 1; j <= ticks; j++) {
    hits.push({ time: warn + (j * linger) / ticks, position, radius: 0.65 * reach, kind: 'damage', tick: true });
  }
  const area = { center: position, radius: reach, start: warn, duration: linger };
  return { duration: warn + linger + 0.6, hits, area };
}

function ballWarning(vfx: VFXSystem, { target, radius, warn }: IceBall): void {
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: 0x5fb4ff, alpha: 0.95, spin: 0.3 });
  const rime = { r0: 0.3 * radius, r1: 0.85 * radius, duration: warn + 0.2, alpha: 0.55 };
  vfx.decal(DECAL.FROST, target, { ...RIME, ...rime });
  vfx.decal(DECAL.SOFT, target, { r0: 0.6, r1: 0.75 * radius, duration: warn, color: 0x08121e, alpha: 0.55 });
  closingRings(vfx, target, radius, warn, { from: 1.35, color: 0x7fc4ff, lastColor: 0xffffff, alpha: 0.85 });
  const cold = { flat: true, radius: 0.8 * radius, up: 2, speed: [0, 0.5], jitter: 0.9 * warn } as const;
  vfx.burst(FROST_SPARKS, target, vfx.n(10), cold);
  // Begins 1.1 seconds before landing, or at once when the warning is shorter.
  vfx.sound('gulleIslik', target, Math.max(0, warn - 1.1), { gain: 0.8 });
}

function ballBursts(vfx: VFXSystem, { target, heart, radius, warn: delay }: IceBall): void {
  vfx.burst(glow, heart, 1, { delay, sizeMul: 4.6 });
  vfx.burst(FROST_FLASH, heart, 1, { delay, sizeMul: 0.6 });
  vfx.burst(star, heart, vfx.n(3), { delay, speed: [1, 3], sizeMul: 1.7 });
  vfx.burst(spark, heart, vfx.n(30), { delay, speed: [6, 15], up: 3 });
  const shards = { dir: UP, spread: 1, speed: [5, 12], radius: 0.3 * radius, sizeMul: 1.3 } as const;
  vfx.burst(ICE_SHARDS, heart, vfx.n(26), { ...shards, delay });
  vfx.burst(FROST_GLOW, heart, vfx.n(14), { delay, speed: [2, 6], up: 2, radius: 0.7 });
  const after = { delay: delay + 0.05, radius: 0.4 * radius };
  vfx.burst(FROST_MIST, heart, vfx.n(12), { ...after, flat: true, speed: [1.5, 4], up: 0.4 });
  vfx.burst(SNOWFLAKES, heart, vfx.n(14), { ...after, speed: [1.5, 5], up: 2 });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.5, r1: radius + 1.6, duration: 0.55, color: 0x6fb8ff, delay });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 0.6 * radius, duration: 0.3, delay });
  const flash = { r0: 0.9 * radius, r1: 1.5 * radius, duration: 0.35, color: 0x7fc4ff, alpha: 0.75, additive: 1 };
  vfx.decal(DECAL.SOFT, target, { ...flash, delay });
  dustRing(vfx, target, { size: 1.6, delay });
  impact(vfx, heart, null, FROST_THEME, { size: 1.4, delay });
  vfx.sound('buzPatlamasi', target, delay);
  vfx.sound('buzKirilma', target, delay + 0.05, { gain: 0.8 });
}

function groundFreezes(vfx: VFXSystem, { target, heart, radius, warn: delay, linger }: IceBall): void {
  const rime = { r0: 0.7 * radius, r1: 1.1 * radius, duration: linger + 2, alpha: 0.95 };
  vfx.decal(DECAL.FROST, target, { ...RIME, ...rime, delay });
  vfx.decal(DECAL.CRACK, target, { r1: 0.95 * radius, duration: linger + 1.2, color: 0xbfeaff, delay });
  iceSpikes(vfx, target, { count: vfx.n(7), radius: 0.85 * radius * vfx.unit, start: delay + 0.08, hold: linger });
  const light = { r0: 0.8 * radius, r1: 0.62 * radius, duration: linger + 0.4, color: 0x5fb4ff, alpha: 0.6 };
  vfx.decal(DECAL.SOFT, target, { ...light, additive: 1, delay: delay + 0.2 });
  // The glints are spaced by quarters of the linger: for 3 seconds they come 0.4, 1.15, 1.9 and
  // 2.65 after landing.
  for (let j = 0; j < 4; j++) {
    const glints = { flat: true, radius: 0.8 * radius, up: 0.6, speed: [0, 0.4] } as const;
    vfx.burst(FROST_GLINTS, heart, vfx.n(3), { ...glints, delay: delay + 0.4 + (j * linger) / 4 });
  }
  // Timed to the breaking spikes: with seven of them they go from 0.01 before this sound to 0.08
  // after it.
  vfx.sound('buzCatlama', target, delay + linger, { gain: 0.6, rate: 1.2 });
}

// The dragon

/** Half of its outline from the snout over a wing to the tail: across, and along the body. */
const OUTLINE: readonly (readonly [number, number])[] = [
  [0, 7.5],
  [0.6, 6.4],
  [0.9, 4.6],
  [1.5, 3.4],
  [4.5, 4.4],
  [8.5, 4.2],
  [12, 2.6],
  [10.6, 1.9],
  [11.2, 0.6],
  [9, 0.4],
  [9.4, -0.9],
  [6.6, -0.4],
  [5.8, -1.6],
  [2.1, -0.9],
  [1.3, -2.8],
  [0.8, -5.5],
  [0.45, -8.5],
  [0.3, -10.6],
  [0, -11.5],
];

/**
 * Kept for the life of the module and shared by all flights, so a flight that ends must not
 * dispose of it.
 */
let dragon: BufferGeometry | undefined;

/** Flat on the ground, its head toward +z; made once. */
function dragonShadowGeometry(): BufferGeometry {
  if (dragon) return dragon;
  const shape = new Shape();
  // Snout and tail lie on the middle line, so the mirrored half leaves them out, and it runs
  // backward to lead from the tail to the snout again.
  const other = OUTLINE.slice(1, -1).reverse();
  shape.moveTo(0, -(OUTLINE[0]?.[1] ?? 0));
  for (const [x, y] of OUTLINE.slice(1)) shape.lineTo(x, -y);
  for (const [x, y] of other) shape.lineTo(-x, -y);
  // The turn sends a shape's y to -z. That is why the outline was drawn with y negated: the snout
  // at 7.5 is drawn at -7.5 and lands at z = +7.5, with the face upward.
  dragon = new ShapeGeometry(shape).rotateX(-Math.PI / 2);
  return dragon;
}

interface Flight {
  readonly lane: PathLine;
  readonly start: Vector3;
  readonly end: Vector3;
  readonly width: number;
  readonly speed: number;
}

function flightLane({ from, to, points }: EffectOptions): PathLine {
  // Points win over from and to, even when the list is empty, and missing ends are dropped. A
  // single point counts as both first and last and gets a second corner below.
  const corners = (points ?? [from, to]).flatMap((point) => (point ? [toVec(point)] : []));
  const [first, last] = [corners[0], corners.at(-1)];
  // A lane that leads nowhere is still a centimetre long.
  if (first && last && groundPath(corners).L < 0.01) corners.push(last.clone().setZ(last.z + 0.01));
  return groundPath(corners);
}

function ayazNefesi(vfx: VFXSystem, options: EffectOptions): EffectResult {
  const { width = 7, warn = 1.8, speed = 16, shadow = true, shake } = options;
  const { unit } = vfx;
  const lane = flightLane(options);
  const [start, end] = [lane.at(0, new Vector3()), lane.at(lane.L, new Vector3())];
  const flight = { lane, start, end, width, speed };
  // When the breath reaches the end of the lane: 48 units at speed 16 with a warning of 1.8 give
  // 4.8 seconds.
  const over = warn + lane.L / (speed * unit);
  if (vfx.isVisibleSegment(start, end, (width + 4) * unit)) {
    if (shadow) flyOver(vfx, flight);
    breathWarning(vfx, flight, warn);
  }
  shakeUnlessOff(vfx, options, 0.2, 0.18, warn);
  const [at, way] = [new Vector3(), new Vector3()];
  // Steps are 1.2 units apart, and lane.at overwrites the same two vectors at each of them.
  // Visibility is tested per step, so a long lane draws only its stretches in view, while the
  // shake on every sixth step comes regardless.
  stepAlong(vfx, { delay: warn, length: lane.L, speed: speed * unit, step: 1.2 * unit }, (s, index) => {
    if (index % 6 === 5 && shake !== false) vfx.shake(0.3, 0.4);
    lane.at(s, at, way);
    if (vfx.isVisible(at, (width + 4) * unit)) breath(vfx, flight, at, way, index);
  });
  // Visibility of the end is tested on arrival, because the camera may have moved since the cast.
  vfx.after(over, () => {
    if (!vfx.isVisible(end, (width + 4) * unit)) return;
    vfx.burst(BREATH_CLOUD, above(vfx, end, 0.8), vfx.n(8), { speed: [1, 3], up: 1.2, radius: 0.35 * width });
    vfx.decal(DECAL.SHOCKWAVE, end, { r0: 1, r1: 0.8 * width, duration: 0.6, color: 0xbfe8ff, alpha: 0.8 });
  });
  return { duration: over + 1.8, hits: pathHits(lane, warn, speed * unit, 3 * unit, (width / 2) * unit) };
}

/** How far before and behind the lane the shadow is seen. */
const APPROACH = 18;

function flyOver(vfx: VFXSystem, { lane, start, speed }: Flight): void {
  const { unit } = vfx;
  const look = { color: 0x050a14, transparent: true, opacity: 0, depthWrite: false, depthTest: false };
  const mesh = new Mesh(dragonShadowGeometry(), new MeshBasicMaterial(look));
  mesh.renderOrder = 2;
  mesh.frustumCulled = false;
  mesh.raycast = () => {};
  vfx.root.add(mesh);
  const way = new Vector3();
  const whole = lane.L + 2 * APPROACH * unit;
  lane.at(0, mesh.position, way);
  // Taken once at the start of the lane; fly only sways around it. The atan2 order fits a geometry
  // whose head points to +z.
  const heading = Math.atan2(way.x, way.z);
  const fly = (p: number): void => {
    const s = p * whole - APPROACH * unit;
    lane.at(s, mesh.position, way);
    // The part of s that lies outside the lane, negative before it and positive after it. On a
    // lane of 32 units, s = -5 gives -5, s = 20 gives 0 and s = 40 gives 8; the shadow is moved
    // that far along the lane's direction.
    const beyond = s < 0 ? s : Math.max(0, s - lane.L);
    mesh.position.addScaledVector(way, beyond).y += 0.2 * unit;
    mesh.rotation.y = heading + 0.04 * Math.sin(9 * p);
    mesh.scale.setScalar(1.25 * unit * (1 + 0.03 * Math.sin(14 * p)));
    // Fades in over the first sixth of the flight and out over the last: at p = 0.1 the opacity is
    // 0.42 * 0.6 = 0.252.
    mesh.material.opacity = 0.42 * Math.min(1, 6 * p, 6 * (1 - p));
  };
  // The shadow outruns the breath by 1.7 times and starts with the cast. For 32 units at speed 16
  // it covers 68 units in 2.5 seconds.
  vfx.tween(whole / (1.7 * speed * unit), fly, 0, () => {
    mesh.removeFromParent();
    // The material belongs to this flight alone, the geometry does not.
    mesh.material.dispose();
  });
  vfx.sound('kanatCirpma', start, 0, { gain: 0.9 });
}

/** Frost creeps down the lane before the breath does. */
function breathWarning(vfx: VFXSystem, { lane, start, width, speed }: Flight, warn: number): void {
  const { unit } = vfx;
  const discs = { spacing: 0.62, color: 0x7fc8ff, alpha: 0.85, spin: 0.3 };
  laneWarning(vfx, lane, { width: width * unit, speed: speed * unit, warn, ...discs }, (at, share, until) => {
    const rime = { r0: 0.2 * width, r1: 0.45 * width, duration: until, color: 0xbfe8ff, alpha: 0.35 };
    // A higher share waits longer: with a warning of 1.8, share 0.5 starts at 0.54 seconds and
    // share 1 at 1.08.
    vfx.decal(DECAL.FROST, at, { ...rime, additive: 0.55, delay: 0.6 * share * warn });
  });
  vfx.sound('ejderNefesi', start, Math.max(0, warn - 0.6));
}

/**
 * Scratch vectors for breath: side overwrites spot and along overwrites drift, so a result holds
 * only until the next call of the same helper.
 */
const [spot, drift] = [new Vector3(), new Vector3()];

function breath(vfx: VFXSystem, { width, speed }: Flight, at: Point, way: Vector3, index: number): void {
  const { unit } = vfx;
  const side = (share: number, height: number): Vector3 =>
    sidePoint(spot, at, way, share * width * unit, height * unit);
  const along = (share: number, up: number): Vector3 =>
    drift
      .copy(way)
      .multiplyScalar(speed * share)
      .setY(up);
  for (let j = 0; j < 2; j++) {
    side(randomIn(-0.4, 0.4), randomIn(4, 7)).addScaledVector(way, -3 * unit);
    vfx.burst(BREATH_GLOW, spot, 1, { vel: along(0.4, -randomIn(6, 9)), sizeMul: randomIn(1, 1.5) });
  }
  // One puff in each third of the width, so the cloud has no wide gaps: the first lies between
  // -0.47 and -0.2 of the width, the middle one between -0.17 and 0.13.
  for (let j = 0; j < 3; j++) {
    const puff = { vel: along(randomIn(0.3, 0.55), randomIn(0.4, 1.8)), sizeMul: randomIn(0.9, 1.3) };
    vfx.burst(BREATH_CLOUD, side((j + randomIn(0.1, 0.9)) / 3 - 0.5, randomIn(0.3, 1.1)), 1, puff);
  }
  // Called for its effect on spot, which the next two bursts use.
  side(randomIn(-0.45, 0.45), 0.4);
  const sparks = { dir: UP, spread: 1, speed: [2, 6], radius: 0.3 * width } as const;
  vfx.burst(FROST_SPARKS, spot, vfx.n(4), { ...sparks, vel: along(0.8, 0) });
  vfx.burst(FROST_GLINTS, spot, vfx.n(1), { delay: 0.2, flat: true, radius: 0.4 * width, up: 0.5 });
  if (index % 2 === 0) {
    const strip = { r0: 0.35 * width, r1: 0.55 * width, duration: 4, color: 0xa8e0ff, alpha: 0.8 };
    vfx.decal(DECAL.FROST, at, { ...strip, additive: 0.55 });
  }
  if (index % 3 === 0) {
    const snow = { r0: 0.45 * width, r1: 0.6 * width, duration: 3.5, color: 0xeaf6ff, alpha: 0.45 };
    vfx.decal(DECAL.SOFT, at, snow);
  }
  // Spikes grow at steps 1, 4, 7 and so on, never at the steps that lay snow.
  if (index % 3 !== 1) return;
  side(randomIn(-0.35, 0.35), 0);
  iceSpikes(vfx, spot, { count: vfx.n(3), radius: 0.25 * width * unit, start: 0.05, hold: 1.6 });
  vfx.sound('buzKirilma', spot, 0.05, { gain: 0.5, rate: 1.1 });
}

/**
 * The function names serve as the table's keys, so renaming a function renames its effect.
 */
export const FROST: EffectTable = { ayazGullesi, ayazNefesi };

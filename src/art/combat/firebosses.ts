/*
 * Draws the fire attacks of a boss: flames at the mouth, rocks spat at the sky, rocks that fall,
 * their blasts, a breath over a cone of ground and a ring of burning rocks. An exported function
 * lays out its whole effect at once, with delays for the later parts, and keeps nothing for the
 * next call. Attacks of several parts therefore hold together only through the times and places
 * the caller hands in. Places stay in world measure, while the attack's radii and distances are
 * divided by U before they become sizes or speeds.
 */
import { Vector3 } from 'three';
import { DECAL, SHAPE } from '../effects/ids';
import { randomIn, UP } from '../effects/points';
import type { BurstOptions, TrailStyle } from '../effects/types';
import type { Point3 } from '../models/kit';
import type { StrikePoint } from './attacks';
import { elementTheme } from './elements';
import { spread } from './kit';
import type { BossStage, MonsterEffects } from './monster';
import { particlePreset, smokePreset } from './vocab';

/** What only bosses of fire can do. All of it needs the pools: without them it answers false and draws nothing. */

const { GLOW, SPARK } = SHAPE;

/**
 * Negative gravity lets these flames rise, while the embers below have a positive one and fall.
 * The drag of 1.6 also stands as a bare number in fireRing, where it sets the speed of the wave;
 * change both together.
 */
const PUFF = particlePreset(GLOW, 0xffe08a, 0xd8300c, {
  life: [0.35, 0.6],
  size: [0.45, 0.7],
  grow: 1.5,
  alpha: 0.9,
  drag: 1.6,
  gravity: -2,
});
const EMBER = particlePreset(SPARK, 0xfff0b0, 0xff5a14, {
  life: [0.5, 0.95],
  size: [0.05, 0.09],
  grow: 0.4,
  drag: 0.8,
  gravity: 6,
  stretch: 0.03,
});
const SMOKE = smokePreset(0xb0a296, 0x82766e, { life: [0.9, 1.4], size: [0.6, 0.95], alpha: 0.4, gravity: -1.2 });
const HOT = particlePreset(GLOW, 0xffffff, 0xffc860, { life: [0.14, 0.2], size: [0.7, 0.9], grow: 1.6 });
/** How fast the flames of a breath lose their speed, and how long they burn. */
const JET_DRAG = 1.8;
const JET_LIFE = 0.6;
/**
 * Both jet presets take JET_DRAG and live around JET_LIFE (0.5 to 0.62 s here, 0.52 to 0.7 s for
 * the edge), because fireBreath works out its launch speed from these two constants. A flame with
 * another drag would miss the end of the cone.
 */
const JET_CORE = particlePreset(GLOW, 0xfff4c0, 0xff8a1e, {
  life: [0.5, 0.62],
  size: [0.4, 0.6],
  grow: 3,
  drag: JET_DRAG,
  gravity: -0.5,
});
const JET_EDGE = particlePreset(GLOW, 0xffa83a, 0xb81e08, {
  life: [0.52, 0.7],
  size: [0.5, 0.8],
  grow: 3.6,
  alpha: 0.75,
  drag: JET_DRAG,
  gravity: -0.9,
});
/**
 * One burst is only a flicker; meteor sets many along the path, about 0.03 s apart, so that
 * neighbours overlap and look like one moving head.
 */
const HEAD = particlePreset(GLOW, 0xfff8dc, 0xff7a1a, { life: [0.07, 0.1], size: 1.1, grow: 0.5 });
const BLAST = particlePreset(GLOW, 0xffffff, 0xff9a30, { life: [0.18, 0.26], size: 2.4, grow: 1.5 });

/**
 * Gives two trails for one rock: a wide orange one and a pale core with 40% of its width and 60%
 * of its length. The meteor's 1.5 and 0.24 thus lead to a core of 0.6 and 0.144.
 */
const burning = (width: number, length: number): readonly TrailStyle[] => [
  { width, length, color: 0xff6a1a, intensity: 1.4 },
  { width: 0.4 * width, length: 0.6 * length, color: 0xffe8a0, intensity: 1.3 },
];
const SPAT_TRAILS = burning(0.7, 0.16);
const METEOR_TRAILS = burning(1.5, 0.24);
const DEBRIS_TRAILS = burning(0.26, 0.12);
const RING_TRAILS = burning(0.5, 0.18);

/** Glowing stone; brighter and paler it would look pink. */
const BURNING = { emissive: 0.15, tint: 0x8a3210, tintMix: 0.95 } as const;
/** The speed with which something that loses speed so fast comes `far` in `time`. */
const speedFor = (far: number, drag: number, time: number): number => far / ((1 - Math.exp(-drag * time)) / drag);

/** Flames at the mouth of a boss that roars. */
export function mouthFire({ stage, lite }: MonsterEffects, [x, y, z]: Point3, scale = 1): boolean {
  if (!stage) return false;
  const { v } = stage;
  const mouth = { x, y, z };
  v.burst(PUFF, mouth, v.n(3), { radius: 0.25, speed: [0.5, 1.6], up: 1.2, sizeMul: 0.9 * scale });
  v.burst(EMBER, mouth, v.n(4), { dir: UP, spread: 0.9, speed: [2, 5] });
  if (!lite) v.burst(SMOKE, mouth, 1, { speed: [0.2, 0.6], up: 1, sizeMul: 0.6 * scale });
  return true;
}

/** Dust under a boss that rears up. */
export function rearDust({ stage }: MonsterEffects, x: number, z: number, size: number): boolean {
  if (!stage) return false;
  const { v, P, U } = stage;
  const ground = { x, y: 0, z };
  // The dust stops growing with the boss: size 2 gives 1.7, and from 3.75 on it stays at 2.4. The
  // wave has no such cap and is a world length, hence its division by U.
  P.dustRing(v, ground, { size: Math.min(2.4, 0.9 + 0.4 * size) });
  const wave = { r0: 0.5, r1: (2.6 * size) / U, duration: 0.5, color: 0xd9ccb4, alpha: 0.55 };
  v.decal(DECAL.SHOCKWAVE, ground, wave);
  return true;
}

/** A burning rock leaves the mouth for the sky. */
export function spit({ stage, lite }: MonsterEffects, [x, y, z]: Point3, seconds: number): boolean {
  if (!stage) return false;
  const { v } = stage;
  const mouth = new Vector3(x, y, z);
  const sky = new Vector3(x + spread(4), y + 30, z + spread(4));
  const look = { pitchSpin: randomIn(6, 10), rollSpin: 3, ...BURNING };
  v.shoot('rock', mouth, sky, { ...look, duration: seconds, scale: randomIn(1.1, 1.35), trails: SPAT_TRAILS });
  // The flames cover the first 60% of the way during the first 60% of the flight, so they keep
  // pace with the rock. Changing only one of the two shares would let them run ahead or lag
  // behind.
  const way = mouth.clone().lerp(sky, 0.6);
  v.line(PUFF, mouth, way, v.n(6), { t0: 0, t1: 0.6 * seconds, radius: 0.35, sizeMul: 0.9 });
  v.burst(PUFF, mouth, v.n(6), { dir: UP, spread: 0.45, speed: [3, 8], radius: 0.3, sizeMul: 1.3 });
  v.burst(EMBER, mouth, v.n(8), { dir: UP, spread: 0.6, speed: [6, 12] });
  v.burst(HOT, mouth, 1, { sizeMul: 0.8 });
  if (!lite) v.burst(SMOKE, mouth, v.n(2), { speed: [0.5, 1.5], up: 1.4, sizeMul: 0.8 });
  return true;
}

// Meteors

/** Where meteors come from, so that they slant across the picture. */
function skySide({ camera }: MonsterEffects): Vector3 {
  // Only the direction over the ground counts. A camera that looks straight down leaves nothing of
  // it, and a zero vector stays zero when normalized, which would make the meteors fall upright;
  // hence the fallback to -z.
  const look = camera.getWorldDirection(new Vector3()).setY(0);
  if (look.lengthSq() < 1e-6) look.set(0, 0, -1);
  look.normalize();
  // (-look.z, 0, look.x) points to the viewer's right, so the rocks come from the right and from
  // beyond the target. For look (0, 0, -1) the sum is (0.85, 0, -0.5), about (0.86, 0, -0.51) once
  // normalized.
  return new Vector3(-0.85 * look.z + 0.5 * look.x, 0, 0.85 * look.x + 0.5 * look.z).normalize();
}

function meteor({ v }: BossStage, side: Vector3, { x, z, t }: StrikePoint, high: number, flight: number): void {
  // The shift sideways grows with the height, so the slant is the same for high and low starts,
  // about 39 degrees off the vertical.
  const start = new Vector3(x, high, z).addScaledVector(side, 0.8 * high);
  const end = new Vector3(x, 0.4, z);
  // `t` is the moment of impact, so the launch is counted back from it. With a flight of 0.8 s, a
  // strike at 1 s starts at 0.2 s. A strike at 0.5 s cannot start before 0, so its rock covers the
  // whole path in 0.5 s and still lands on time.
  const launch = Math.max(0, t - flight);
  const way = t - launch;
  const look = { pitchSpin: 7, rollSpin: 3, ...BURNING, trails: METEOR_TRAILS };
  v.shoot('rock', start, end, { ...look, delay: launch, duration: way, scale: randomIn(1.6, 1.95) });
  const heads = v.n(Math.max(4, Math.round(flight / 0.03)));
  const point = new Vector3();
  for (let i = 0; i < heads; i++) {
    // One vector serves all heads, which works only as long as burst reads the place during the
    // call. As i / heads stays below 1, the last head burns just short of the ground.
    v.burst(HEAD, point.lerpVectors(start, end, i / heads), 1, { delay: launch + (way * i) / heads, sizeMul: 1.8 });
  }
  const along = { t0: launch, t1: t };
  v.line(PUFF, start, end, v.n(12), { ...along, radius: 0.45, speed: [0.4, 1.4] });
  v.line(SMOKE, start, end, v.n(7), { ...along, radius: 0.35, sizeMul: 0.75 });
  v.line(EMBER, start, end, v.n(12), { ...along, radius: 0.55, speed: [1, 3] });
}

/** The rocks come back down, each at its time. */
export function meteors(boss: MonsterEffects, points: readonly StrikePoint[], flight: number): boolean {
  const { stage } = boss;
  if (!stage) return false;
  const side = skySide(boss);
  points.forEach((point, k) => {
    // Steps of 7 modulo 11 scatter the heights: 26, 33, 29, 36, 32 and so on, eleven different
    // ones before they repeat. The flight grows in proportion, so the rocks fall equally fast
    // unless a strike comes too early: with 0.9 s, a height of 36 takes 1.08 s.
    const high = 26 + ((7 * k) % 11);
    meteor(stage, side, point, high, (high / 30) * flight);
  });
  return true;
}

/**
 * Takes the radius in world measure, not divided by U, since it is added to world places. Stones
 * may land slightly outside, up to 1.1 times the radius.
 */
function burningRubble({ v }: BossStage, x: number, z: number, radius: number, delay: number): void {
  for (let i = 0; i < 4; i++) {
    const [angle, far] = [randomIn(0, 2 * Math.PI), radius * randomIn(0.5, 1.1)];
    const end = { x: x + Math.cos(angle) * far, y: 0.15, z: z + Math.sin(angle) * far };
    const way = { delay, duration: randomIn(0.45, 0.7), arc: randomIn(1.8, 3.2), stick: randomIn(0.8, 1.4) };
    const look = { scale: randomIn(0.35, 0.6), pitchSpin: randomIn(8, 16), ...BURNING };
    v.shoot('rock', { x, y: 0.7, z }, end, { ...way, ...look, trails: DEBRIS_TRAILS });
  }
  for (let i = v.n(4); i > 0; i--) {
    // A plain random factor, without a square root, crowds the small fires towards the middle;
    // none lies beyond 60% of the radius. They flare up between 0.15 and 1.55 s after the blast.
    const [angle, far] = [randomIn(0, 2 * Math.PI), 0.6 * radius * Math.random()];
    const place = { x: x + Math.cos(angle) * far, y: 0.3, z: z + Math.sin(angle) * far };
    const later = delay + 0.15 + 1.4 * Math.random();
    v.burst(PUFF, place, 2, { speed: [0.2, 0.8], up: 1.4, radius: 0.25, sizeMul: 0.95, delay: later });
    v.burst(EMBER, place, 2, { dir: UP, spread: 0.6, speed: [1.5, 4], delay: later });
  }
}

/**
 * Draws only the impact; the falling rock belongs to meteors, so `delay` has to equal the `t` of
 * that strike for the two to meet. Each part carries the delay, so the call can be made ahead of
 * the blow.
 */
export function meteorBlast({ stage, lite }: MonsterEffects, x: number, z: number, radius: number, delay: number) {
  if (!stage) return false;
  const { v, P, U } = stage;
  const th = elementTheme(stage, 'fire');
  const r = radius / U;
  const [heart, ground] = [
    { x, y: 0.7, z },
    { x, y: 0, z },
  ];
  v.burst(th.glow, heart, 1, { sizeMul: 1.3 * r, delay });
  v.burst(BLAST, heart, 1, { sizeMul: 0.6 * r, delay });
  v.burst(th.star, heart, v.n(2), { speed: [1, 3], sizeMul: 1.4, delay });
  v.burst(th.spark, heart, v.n(20), { speed: [6, 14], up: 3, delay });
  v.burst(PUFF, heart, v.n(12), { speed: [2, 6], up: 2, radius: 0.5 * r, sizeMul: 1.3, delay });
  v.burst(PUFF, heart, v.n(7), { dir: UP, spread: 0.3, speed: [6, 12], sizeMul: 1.4, delay });
  v.burst(SMOKE, heart, v.n(7), { speed: [1, 3], up: 1.5, radius: 0.4 * r, delay: delay + 0.05 });
  v.burst(P.DEBRIS, ground, v.n(10), { dir: UP, spread: 1, speed: [5, 10], delay });
  // With r = 3 the orange wave ends at 4.4, past the struck circle, and the pale one at 1.8.
  // Scorch and cracks stay inside it, at 2.55 and 2.85, and remain for seconds.
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: r + 1.4, duration: 0.5, color: 0xff8a2a, delay });
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.3, r1: 0.6 * r, duration: 0.3, color: 0xfff0c0, delay });
  const spot = { r0: 0.9 * r, r1: 1.5 * r, duration: 0.35, color: 0xffa040, alpha: 0.7, additive: 1, delay };
  v.decal(DECAL.SOFT, ground, spot);
  v.decal(DECAL.SCORCH, ground, { r1: 0.85 * r, duration: 4, color: 0xff6a1a, delay });
  v.decal(DECAL.CRACK, ground, { r1: 0.95 * r, duration: 3, color: 0xff7a1a, delay });
  P.dustRing(v, ground, { size: 1.6, delay });
  if (!lite) burningRubble(stage, x, z, radius, delay);
  return true;
}

// Breath

/** A cone of the ground, as the boss sees it. */
interface Cone {
  readonly x: number;
  readonly z: number;
  /**
   * In radians, with z turned round: 0 points to +x and a quarter turn to -z, because inCone
   * subtracts the sine.
   */
  readonly angle: number;
  readonly reach: number;
  /**
   * Half the opening angle in radians. burntGround takes its tangent, so it must stay below a
   * quarter turn.
   */
  readonly half: number;
}

/**
 * `share` runs from 0 at the tip to 1 at full reach. The width of the cone is not looked at here;
 * groundFire varies the angle itself to fill it.
 */
const inCone = ({ x, z, reach }: Cone, angle: number, share: number, y: number): Vector3 =>
  new Vector3(x + Math.cos(angle) * reach * share, y, z - Math.sin(angle) * reach * share);

function jet({ v }: BossStage, mouth: Vector3, dir: Vector3, speed: number, half: number, seconds: number): void {
  // A breath of 1.2 s gives 40 steps, and a very short one still gets 5. The last flames leave the
  // mouth one step before `seconds` is over and go on flying after it.
  const steps = Math.max(5, Math.round(seconds / 0.03));
  for (let i = 0; i < steps; i++) {
    const all: BurstOptions = { dir, delay: (i / steps) * seconds };
    v.burst(JET_CORE, mouth, v.n(2), { ...all, spread: 0.75 * half, speed: [0.65 * speed, speed] });
    v.burst(JET_EDGE, mouth, v.n(3), { ...all, spread: 0.75 * half, speed: [0.7 * speed, speed] });
    v.burst(HOT, mouth, v.n(2), { ...all, spread: 0.3 * half, speed: [0.8 * speed, 1.05 * speed] });
    if (i % 3 === 0) v.burst(EMBER, mouth, v.n(3), { ...all, spread: 0.6 * half, speed: [0.9 * speed, 1.3 * speed] });
  }
  v.burst(PUFF, mouth, v.n(6), { radius: 0.3, speed: [0.5, 2], up: 1.5, sizeMul: 1.4 });
}

/** The fire runs outward over the ground and burns on there. */
function groundFire({ v }: BossStage, cone: Cone, seconds: number, lite: boolean): void {
  const spots = v.n(lite ? 16 : 34);
  const inner = 0.18 ** 2;
  for (let i = 0; i < spots; i++) {
    // The square root spreads the spots evenly over the area; without it they would crowd near the
    // tip. Random values of 0, 0.5 and 1 give shares of 0.18, 0.72 and 1, so the first 18% of the
    // reach stays free.
    const share = Math.sqrt(inner + Math.random() * (1 - inner));
    const place = inCone(cone, cone.angle + spread(0.92 * cone.half), share, 0.3);
    // Farther places catch fire later, from about 0.05 s at the inner edge to 0.3 s at the far
    // end, plus a little chance. burntGround uses the same factor of 0.3, so the ground darkens
    // along with the front.
    const start = 0.3 * share + 0.08 * Math.random();
    const first = { speed: [0.3, 1.2], up: 1.2, radius: 0.4, sizeMul: randomIn(1.4, 1.9), delay: start } as const;
    v.burst(PUFF, place, 2, first);
    const later = start + 0.2 + 0.8 * Math.random() * seconds;
    const second = { speed: [0.2, 0.9], up: 1.6, radius: 0.5, sizeMul: randomIn(1.1, 1.5), delay: later } as const;
    v.burst(PUFF, place, lite ? 1 : 2, second);
    v.burst(EMBER, place, 2, { dir: UP, spread: 0.7, speed: [1.5, 4.5], delay: start + 0.15 });
    if (i % 3) continue;
    const smoke = start + 0.5 * seconds + 0.4 * Math.random();
    v.burst(SMOKE, place, 1, { speed: [0.3, 1], up: 1.2, sizeMul: randomIn(1.1, 1.6), delay: smoke });
  }
}

function burntGround({ v, U }: BossStage, cone: Cone, seconds: number): void {
  const { angle, reach, half } = cone;
  for (let j = 0; j < 5; j++) {
    const share = (j + 0.6) / 5.4;
    const place = inCone(cone, angle, share, 0);
    // Five circles stand in for the cone, each as wide as the cone at its place plus 5%, but at
    // least 1.6 in the world. With a reach of 10 and a half angle of 0.4 the last gets 3.78, while
    // the first would get 0.49 and is raised to 1.6.
    const r = Math.max(1.6, reach * share * Math.tan(half) * 1.05) / U;
    const delay = 0.3 * share;
    const glow = { r0: 0.7 * r, r1: r, duration: seconds + 0.45, color: 0xff7a20, alpha: 0.6, additive: 1, delay };
    v.decal(DECAL.SOFT, place, glow);
    const burnt = { r0: 0.75 * r, r1: 0.85 * r, duration: seconds + 3.5, color: 0x3a1408, alpha: 0.7 };
    v.decal(DECAL.SCORCH, place, { ...burnt, delay: delay + 0.1 });
    if (j % 2 === 0) continue;
    v.decal(DECAL.CRACK, place, { r1: 0.6 * r, duration: seconds + 2.2, color: 0xff7a1a, delay: delay + 0.05 });
  }
}

/** Fire from the mouth over a cone of the ground. */
export function fireBreath({ stage, lite }: MonsterEffects, from: Point3, cone: Cone, seconds: number): boolean {
  if (!stage) return false;
  const { angle, half } = cone;
  const mouth = new Vector3(...from);
  const way = inCone(cone, angle, 1, 0.8).sub(mouth);
  // The length has to be taken before the next line, where normalize changes `way` itself. With
  // the jet's drag and life the speed is about 2.73 times the distance, so 10 units need 27.3.
  const speed = speedFor(way.length() / stage.U, JET_DRAG, JET_LIFE);
  jet(stage, mouth, way.normalize(), speed, half, seconds);
  groundFire(stage, cone, seconds, lite);
  burntGround(stage, cone, seconds);
  return true;
}

/** Burning rocks fly from a point to a ring around another, where a wave of fire runs outward. */
export function fireRing(
  { stage, lite }: MonsterEffects,
  x: number,
  z: number,
  radius: number,
  [sx, sy, sz]: Point3,
): boolean {
  if (!stage) return false;
  const { v, P, U } = stage;
  const th = elementTheme(stage, 'fire');
  const r = radius / U;
  const rocks = lite ? 6 : 10;
  for (let i = 0; i < rocks; i++) {
    // The random turn of up to 0.3 is smaller than the gap between rocks (0.63 for ten, 1.05 for
    // six), so they keep their order around the ring.
    const angle = (i / rocks) * 2 * Math.PI + 0.3 * Math.random();
    const far = radius * randomIn(0.4, 0.95);
    const end = { x: x + Math.cos(angle) * far, y: 0.3, z: z + Math.sin(angle) * far };
    const way = { delay: 0.22 + 0.045 * i, duration: randomIn(0.45, 0.6), arc: randomIn(2, 3) };
    const look = { scale: randomIn(0.7, 0.9), pitchSpin: randomIn(6, 10), ...BURNING };
    // What shoot answers is the delay for this rock's flames, sparks and scorch, which ties them
    // to its own flight.
    const delay = v.shoot('rock', { x: sx, y: sy, z: sz }, end, { ...way, ...look, trails: RING_TRAILS });
    v.burst(th.glow, end, 1, { sizeMul: 1.6, delay });
    v.burst(PUFF, end, v.n(5), { speed: [1, 3], up: 1.5, radius: 0.3, sizeMul: 1.1, delay });
    v.burst(th.spark, end, v.n(6), { speed: [4, 9], up: 2, delay });
    v.decal(DECAL.SCORCH, { ...end, y: 0 }, { r1: 0.7, duration: 3, color: 0xff6a1a, delay });
  }
  // The 1.6 is the drag of PUFF; r = 4 gives a speed of about 9.9. The wave starts at once, while
  // the first rock needs at least 0.22 + 0.45 s, so the fire runs out before the rocks come down.
  const speed = speedFor(r, 1.6, 0.65);
  const flames = { flat: true, speed: [0.85 * speed, 1.05 * speed], up: 0.6, radius: 0.6, sizeMul: 1.6 } as const;
  v.burst(PUFF, { x, y: 0.5, z }, v.n(lite ? 22 : 40), flames);
  v.burst(EMBER, { x, y: 0.6, z }, v.n(16), { flat: true, speed: [0.8 * speed, 1.2 * speed], up: 2.5 });
  const ground = { x, y: 0, z };
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: 1.05 * r, duration: 0.55, color: 0xff8a2a, alpha: 0.95 });
  v.decal(DECAL.SOFT, ground, { r0: 0.6 * r, r1: r, duration: 0.6, color: 0xff7a20, alpha: 0.55, additive: 1 });
  const burnt = { r0: 0.55 * r, r1: 0.7 * r, duration: 4, color: 0x3a1408, alpha: 0.6, delay: 0.1 };
  v.decal(DECAL.SCORCH, ground, burnt);
  P.dustRing(v, ground, { size: 2 });
  return true;
}

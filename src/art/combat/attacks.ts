/*
 * Draws the attacks and movements of bosses, from winding up through breath and falling strikes to
 * blows at close range. The moves branch on the stage in MonsterEffects: with it they hand bursts,
 * trails and ground decals to its pools, mostly at once and with a delay for each; without it they
 * make plainer fx calls, spread over time by boss.later. Two leave the plain drawing to their
 * callers: impact returns silently, slash returns false. Positions stay in world units, while a
 * radius is divided by stage.U before it sizes a decal. Nothing is remembered between calls, so
 * the caller has to keep its own timing in step with the seconds it passes.
 */
import { Vector3 } from 'three';
import { WHITE } from '../../core/color';
import { DECAL } from '../effects/ids';
import { randomIn, UP } from '../effects/points';
import type { ParticlePreset } from '../effects/types';
import { type Point3, toVec3 } from '../models/kit';
import { thunder } from './beams';
import { crack, explosion, ring as ringFx, shock } from './blows';
import { elementPart, elementTheme } from './elements';
import { mark } from './gore';
import { spread } from './kit';
import type { BossStage, MonsterEffects } from './monster';
import { projectile } from './shots';
import { FX_ELEMENT_COLORS, type FxElement } from './tables';

/**
 * The moves of bosses: who makes it, in the colours of which element, and where. Radii and widths are in the world; an angle a looks along
 * (cos a, 0, -sin a). Without the pools the engine draws something plainer.
 */

/** A point of the ground, and the seconds until something strikes there. */
export interface StrikePoint {
  readonly x: number;
  readonly z: number;
  readonly t: number;
}

/** Somewhere on the ground. */
export interface Place {
  readonly x: number;
  readonly z: number;
}

/**
 * Only strikeDown asks this set: a falling strike of another element leaves no smoke, while breath
 * and blink smoke for every element.
 */
const SMOKY: ReadonlySet<FxElement> = new Set(['fire', 'earth', 'void']);

/**
 * Always of length 1 and level, so multiplying it by a reach gives a distance on the ground. A
 * quarter turn (π/2) gives (0, 0, -1). Each call makes a new vector, which the caller may change.
 */
const ahead = (angle: number): Vector3 => new Vector3(Math.cos(angle), 0, -Math.sin(angle));

// Winding up

interface Gathering extends Place {
  readonly mouth: Point3;
  readonly radius: number;
  readonly seconds: number;
}

/** Power flows into a mouth, and a rune opens under the boss. */
export function gather(
  { stage, fx }: MonsterEffects,
  element: FxElement,
  { mouth, x, z, radius, seconds }: Gathering,
): void {
  const [light, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    // The sparkle sits 0.6 below the mouth but never under 0.2, so a low mouth doesn't push it
    // into the ground.
    fx.sparkle(mouth[0], mouth[2], light, 12, 0.9, Math.max(0.2, mouth[1] - 0.6));
    ringFx(fx, x, z, main, radius, Math.max(0.3, seconds));
    return;
  }
  const { v, U } = stage;
  const th = elementTheme(stage, element);
  const point = toVec3(mouth);
  v.converge(th.inflow, point, v.n(18), { radius: 2.2, time: Math.max(0.15, 0.85 * seconds), jitter: 0.3 * seconds });
  // One glow for every 0.07 seconds, at least three, each larger than the last. One second gives
  // 14 glows: the first at 0 with half size, the last at 13/14 of a second with a factor of about
  // 1.99, so the light swells until the attack breaks loose.
  const glows = Math.max(3, Math.round(seconds / 0.07));
  for (let k = 0; k < glows; k++) {
    v.burst(th.glow, point, 1, { delay: (k / glows) * seconds, sizeMul: 0.5 + (1.6 * k) / glows });
  }
  // The seal is a narrow band, its inner edge at 0.8 of the outer, and outlasts the gathering by
  // 0.35 seconds, so it still lies there when the attack begins.
  const r1 = radius / U;
  const seal = { r0: 0.8 * r1, r1, duration: seconds + 0.35, color: main, alpha: 0.7, spin: 2.2 };
  v.decal(DECAL.RUNE, { x, y: 0, z }, seal);
}

// Breath

interface Breath {
  readonly mouth: Point3;
  readonly angle: number;
  readonly reach: number;
  /** Half the angle that it fills. */
  readonly half: number;
  readonly seconds: number;
}

function plainBreath(boss: MonsterEffects, color: number, { mouth, angle, reach, half, seconds }: Breath): void {
  const [mx, my, mz] = mouth;
  // A step every 0.12 seconds, at least two: 1.2 seconds give ten. Each step puts seven puffs
  // between the mouth and the full reach. Both the sideways angle and the drop grow with s, which
  // makes a cone that is narrow at the mouth and ends at height 0.6.
  const steps = Math.max(2, Math.round(seconds / 0.12));
  for (let i = 0; i < steps; i++) {
    boss.later((i / steps) * seconds, () => {
      for (let j = 1; j <= 7; j++) {
        const s = j / 7;
        const { x, z } = ahead(angle + spread(half) * s);
        boss.fx.burst(mx + x * reach * s, mz + z * reach * s, color, 4, 2.5, 0.28, my + (0.6 - my) * s);
      }
    });
  }
}

export function breath(boss: MonsterEffects, element: FxElement, jet: Breath): void {
  const { stage } = boss;
  if (!stage) {
    plainBreath(boss, FX_ELEMENT_COLORS[element][1], jet);
    return;
  }
  const { mouth, angle, reach, half, seconds } = jet;
  const { v, U } = stage;
  const point = toVec3(mouth);
  const way = ahead(angle);
  // Cloned because the level direction is needed again for the marks on the ground. The jet itself
  // leans down so that its axis is at height 0.6 at full reach: a mouth at height 3 with a reach
  // of 10 gives a drop of 2.4 over 10, then normalized, since the speed is set apart from it.
  const dir = way
    .clone()
    .multiplyScalar(reach)
    .setY(0.6 - point.y)
    .normalize();
  // The speed that covers the reach in 0.56 seconds. With a reach of 5.6 and U at 1 it is 10, so
  // the flow gets speeds from 7.5 to 10 and the streaks, sent with every third step, from 11 to
  // 14.
  const pace = reach / U / 0.56;
  const steps = Math.max(4, Math.round(seconds / 0.03));
  const [flow, streak] = [elementPart(element, 'breath'), elementPart(element, 'streak')];
  for (let i = 0; i < steps; i++) {
    const delay = (i / steps) * seconds;
    v.burst(flow, point, v.n(3), { dir, spread: 0.85 * half, speed: [0.75 * pace, pace], delay });
    if (i % 3 === 0)
      v.burst(streak, point, v.n(2), { dir, spread: 0.6 * half, speed: [1.1 * pace, 1.4 * pace], delay });
  }
  v.burst(elementTheme(stage, element).glow, point, 1, { sizeMul: 1.8 });
  // Four scorched places along the jet, at 0.225, 0.45, 0.675 and 0.9 of the reach. They widen and
  // come later with the distance, as the breath gets there. For a reach of 10 and a half angle of
  // 0.3 the last has a radius of about 2.66. The half angle has to stay below a right angle, or
  // the tangent is of no use.
  for (let j = 1; j <= 4; j++) {
    const s = j / 4;
    const [x, z] = [point.x + way.x * 0.9 * reach * s, point.z + way.z * 0.9 * reach * s];
    mark(stage, element, x, z, 0.8 + reach * Math.tan(half) * 0.6 * s, 0.35 * s, seconds + 1.6);
    const smoke = { radius: 0.6, up: 1, delay: 0.35 * s + 0.5 * seconds };
    v.burst(elementPart(element, 'smoke'), { x, y: 0.3, z }, v.n(3), smoke);
  }
}

// From the sky

/** Seconds that a falling strike is on its way. */
const FALL = 0.42;

function plainRain(boss: MonsterEffects, { x, z, t }: StrikePoint, element: FxElement, radius: number): void {
  const { fx } = boss;
  const [light, main] = FX_ELEMENT_COLORS[element];
  // Sets out FALL seconds early so as to land at t; a point with t below 0.42 launches at once,
  // and its explosion still comes at t. The projectile's speed is reckoned over the ground only: 2
  // and 1 aside make about 2.24, in 0.42 seconds about 5.3, whatever the height.
  boss.later(Math.max(0, t - FALL), () => {
    if (element === 'storm') thunder(fx, x, z);
    else projectile(fx, [x - 2, 14, z + 1], [x, 0.3, z], main, 0.45, Math.hypot(2, 1) / FALL, 0, { len: 3 });
  });
  boss.later(t, () => {
    explosion(fx, x, z, 0.7 * radius, main);
    ringFx(fx, x, z, light, radius, 0.5);
  });
}

function comet({ v, U }: BossStage, end: Vector3, t: number, element: FxElement, radius: number): void {
  const [, main] = FX_ELEMENT_COLORS[element];
  const start = end.clone().add({ x: -2.4, y: 14.7, z: 1.2 });
  const launch = Math.max(0, t - FALL);
  const size = radius / U;
  v.trail(start, end, { delay: launch, duration: FALL, length: 0.14, width: 0.32 * size, color: main, intensity: 1.4 });
  const heads = v.n(21);
  const point = new Vector3();
  // The heads follow the trail: piece k sits at k / heads of the way and is delayed by the same
  // share of FALL. Together they look like one burning body in flight. The last stops one share
  // short of the end, where strikeDown's own glow takes over.
  for (let k = 0; k < heads; k++) {
    point.lerpVectors(start, end, k / heads);
    v.burst(elementPart(element, 'head'), point, 1, { delay: launch + (FALL * k) / heads, sizeMul: 0.9 * size });
  }
  const flames = { radius: 0.2, t0: launch, t1: Math.max(launch, t), sizeMul: 0.6 };
  v.line(elementPart(element, 'flame'), start, end, v.n(6), flames);
}

/** A bolt that jags down in seven pieces. */
function zigzag({ v }: BossStage, from: Vector3, to: Vector3, delay: number, color: number): void {
  const last = from.clone();
  const next = new Vector3();
  // Each piece starts where the last one ended, so the bolt has no gaps. The six joints between
  // are thrown aside, but the seventh point stays exact, or the bolt would miss its target. All
  // pieces share one delay and therefore light up together, a white core within a wider coloured
  // band.
  for (let i = 1; i <= 7; i++) {
    next.lerpVectors(from, to, i / 7);
    if (i < 7) next.add({ x: spread(1.4), y: spread(0.7), z: spread(1.4) });
    v.trail(last, next, { delay, duration: 0.02, length: 0.2, width: 0.32, color, intensity: 1.9 });
    v.trail(last, next, { delay, duration: 0.02, length: 0.16, width: 0.12, color: WHITE, intensity: 1.7 });
    last.copy(next);
  }
}

function strikeDown(stage: BossStage, { x, z, t }: StrikePoint, element: FxElement, radius: number): void {
  const { v, U } = stage;
  const [light, main] = FX_ELEMENT_COLORS[element];
  const size = radius / U;
  const end = new Vector3(x, 0.3, z);
  if (element === 'storm') {
    for (const delay of [t, t + 0.09]) zigzag(stage, new Vector3(x + spread(1), 18, z + spread(1)), end, delay, light);
  } else if (element === 'holy' || element === 'star') {
    const sky = new Vector3(x, 22, z);
    // The beam falls late and fast: for t = 1 it starts at 0.58 + 0.252 = 0.832 and is down at
    // 0.932, just before the blow. When t is below FALL the start stays at 0.252.
    const fall = { delay: Math.max(0, t - FALL) + 0.252, duration: 0.1 };
    v.trail(sky, end, { ...fall, length: 0.6, width: 0.8 * size, color: main, intensity: 1.8 });
    v.trail(sky, end, { ...fall, length: 0.5, width: 0.3 * size, color: WHITE, intensity: 1.6 });
  } else comet(stage, end, t, element, radius);

  // From here on it is the same for whatever fell. Everything carries t as its delay, because the
  // pools are filled at the call and not at the moment of the blow; an effect added without it
  // would show before anything has landed.
  const th = elementTheme(stage, element);
  v.burst(th.glow, end, 1, { sizeMul: 1.2 + 0.8 * size, delay: t });
  v.burst(elementPart(element, 'bit'), end, v.n(12), { speed: [3, 7], up: 3, delay: t });
  v.burst(th.spark, end, v.n(8), { speed: [4, 8], up: 2, delay: t });
  const wave = { r0: 0.2, r1: 1.2 * size, duration: 0.4, color: main, alpha: 0.85, delay: t };
  v.decal(DECAL.SHOCKWAVE, { x, y: 0, z }, wave);
  mark(stage, element, x, z, 0.7 * radius, t);
  if (SMOKY.has(element)) v.burst(elementPart(element, 'smoke'), end, v.n(4), { radius: 0.4, up: 1, delay: t + 0.06 });
}

/** Something falls on each of the points. */
export function rain(boss: MonsterEffects, element: FxElement, points: readonly StrikePoint[], radius: number): void {
  // The points are independent, and each t counts from this call, so one list can hold a whole
  // volley in any order. An empty list draws nothing.
  for (const point of points) {
    if (boss.stage) strikeDown(boss.stage, point, element, radius);
    else plainRain(boss, point, element, radius);
  }
}

// Out of the ground

interface Burst extends Place {
  readonly radius: number;
  /** Of its heart. */
  readonly height?: number;
}

/**
 * An outburst around one place, with no warning of its own: it starts with the call, so a wind-up
 * has to be drawn before. The height lifts only the glow, the bits and the sparks; waves, motes
 * and the mark stay on the ground.
 */
export function nova({ stage, fx }: MonsterEffects, element: FxElement, { x, z, radius, height = 1.2 }: Burst): void {
  const [light, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    shock(fx, x, z, radius, main);
    ringFx(fx, x, z, light, 1.1 * radius, 0.6);
    fx.sparkle(x, z, light, 24, 0.6 * radius);
    return;
  }
  const { v, U } = stage;
  const th = elementTheme(stage, element);
  const r = radius / U;
  const [heart, ground] = [new Vector3(x, height, z), new Vector3(x, 0, z)];
  v.burst(th.glow, heart, 1, { sizeMul: 2.6 + 0.4 * r });
  // Three rings climb the column, at heights 0.4, 1.3 and 2.2, each 0.05 seconds after the one
  // below.
  for (let k = 0; k < 3; k++) {
    v.burst(th.ring, { x, y: 0.4 + 0.9 * k, z }, 1, { delay: 0.05 * k, sizeMul: 1.6 + 0.5 * r });
  }
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: 1.1 * r, duration: 0.5, color: main, alpha: 0.95 });
  // The lighter wave starts 0.08 seconds later and lasts 0.42, so both waves end together at 0.5.
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: 0.75 * r, duration: 0.42, color: light, alpha: 0.6, delay: 0.08 });
  // Speeds grow with the radius, so a wide nova throws its bits further in the same time: r = 2
  // gives 3.2 to 5.2.
  v.burst(elementPart(element, 'bit'), heart, v.n(26), { flat: true, speed: [1.6 * r, 2.6 * r], up: 1.2 });
  v.burst(th.spark, heart, v.n(22), { flat: true, speed: [2 * r, 3.2 * r], up: 0.6 });
  const motes = { radius: 0.8 * r, up: 1.4, speed: [0.3, 1], jitter: 0.6, delay: 0.1 } as const;
  v.burst(elementPart(element, 'mote'), ground, v.n(14), motes);
  mark(stage, element, x, z, 0.8 * radius, 0.05);
}

function spikeDress({ v, P, U }: BossStage, x: number, z: number, element: FxElement, height: number): void {
  const [light, main] = FX_ELEMENT_COLORS[element];
  const foot = new Vector3(x, 0.2, z);
  v.burst(elementPart(element, 'bit'), foot, v.n(10), { dir: UP, spread: 0.45, speed: [5, 10] });
  v.burst(P.theme(light, main).glow, { x, y: 0.8 * height, z }, 1, { sizeMul: 1.3 });
  // setY changes foot itself, so the dust in the next call is handed height 0 and no longer 0.2.
  // The order of these calls matters.
  v.decal(DECAL.SHOCKWAVE, foot.setY(0), { r0: 0.2, r1: 1.1 / U, duration: 0.35, color: main, alpha: 0.8 });
  v.burst(P.DUST, foot, v.n(4), { flat: true, speed: [1, 2.5], radius: 0.3 });
}

/**
 * Spikes break out at each point when its t has passed. The rising pieces and the crack belong to
 * both ways of drawing; only the dressing differs. Both the random sizes and boss.stage are read
 * when the spike comes, not at the call.
 */
export function spikes(boss: MonsterEffects, element: FxElement, points: readonly StrikePoint[], height: number): void {
  const { fx } = boss;
  const [, main] = FX_ELEMENT_COLORS[element];
  for (const { x, z, t } of points) {
    boss.later(t, () => {
      // One main spike with two lesser ones beside it. For a height of 3 the factors give 2.4 to
      // 3.45 for the first and 1.35 to 2.1 for the others, so no two groups look alike.
      boss.rise(x, z, element, height * randomIn(0.8, 1.15));
      for (let i = 0; i < 2; i++) {
        boss.rise(x + spread(0.7), z + spread(0.7), element, height * randomIn(0.45, 0.7));
      }
      crack(fx, x, z, 0.9);
      if (element === 'earth') fx.rocks(x, z, 0x8a7a66, 4, 0.6);
      if (boss.stage) spikeDress(boss.stage, x, z, element, height);
      else {
        fx.burst(x, z, main, 10, 4, 0.2, 0.6);
        fx.dust(x, z, 0.7);
      }
    });
  }
}

// Moving about

function plainBlink(boss: MonsterEffects, from: Vector3, to: Vector3, light: number, main: number, time: number) {
  const { fx } = boss;
  fx.sparkle(from.x, from.z, light, 18, 1.4, 0.4);
  boss.later(time, () => {
    fx.sparkle(to.x, to.z, light, 18, 1.4, 0.4);
    ringFx(fx, to.x, to.z, main, 3, 0.5);
  });
}

interface Blink {
  readonly from: Place;
  readonly to: Place;
  /** How tall the boss is. */
  readonly top: number;
  readonly time: number;
}

/** The boss vanishes here and stands there `time` seconds later. */
export function blink(boss: MonsterEffects, element: FxElement, { from: old, to: next, top, time }: Blink): void {
  const { stage } = boss;
  const [light, main] = FX_ELEMENT_COLORS[element];
  // Both ends lie at half the boss's height, so that the light gathers around the body and not at
  // its feet: a top of 4 gives 2.
  const [from, to] = [new Vector3(old.x, 0.5 * top, old.z), new Vector3(next.x, 0.5 * top, next.z)];
  if (!stage) {
    plainBlink(boss, from, to, light, main, time);
    return;
  }
  const { v } = stage;
  const th = elementTheme(stage, element);
  // Only the show is made here; moving the boss is left to the caller, who has to do it when
  // `time` is over. With a time of 1 the smoke comes at 0.6, the flash that hides the vanishing at
  // 0.8, the trail across at 0.85, and the arrival with its rings and wave at 1.
  const hole = { r0: 0.8, r1: 2.2, duration: time + 0.4, color: main, alpha: 0.85, spin: -7 };
  v.decal(DECAL.VORTEX, { x: old.x, y: 0, z: old.z }, hole);
  v.converge(th.inflow, from, v.n(16), { radius: 2.4, time: Math.max(0.12, 0.8 * time) });
  const smoke = { radius: 1, up: 1.5, delay: 0.6 * time };
  v.burst(elementPart(element, 'smoke'), { x: old.x, y: 0.4, z: old.z }, v.n(8), smoke);
  v.burst(th.glow, from, 1, { sizeMul: 3, delay: 0.8 * time });
  v.trail(from, to, { delay: 0.85 * time, duration: 0.08, length: 0.4, width: 1, color: main, intensity: 1.4 });
  v.burst(th.glow, to, 1, { sizeMul: 3.4, delay: time });
  for (let k = 0; k < 3; k++) {
    const ring = { delay: time + 0.04 * k, sizeMul: 2 - 0.3 * k };
    v.burst(th.ring, { x: next.x, y: 0.3 + 0.8 * k, z: next.z }, 1, ring);
  }
  v.burst(elementPart(element, 'bit'), to, v.n(20), { flat: true, speed: [5, 9], up: 1.5, delay: time });
  const wave = { r0: 0.3, r1: 2.4, duration: 0.45, color: main, alpha: 0.9, delay: time };
  v.decal(DECAL.SHOCKWAVE, { x: next.x, y: 0, z: next.z }, wave);
}

/** Everything around is drawn to the boss. */
export function pull(
  boss: MonsterEffects,
  element: FxElement,
  { x, z, radius, time }: Place & { readonly radius: number; readonly time: number },
): void {
  const { stage, fx } = boss;
  const [light, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    // A sparkle about every 0.25 seconds on a shrinking circle, which suggests the pull. A time of
    // 1 gives four, at the full radius, then 3/4, 1/2 and 1/4 of it.
    const steps = Math.max(2, Math.round(time / 0.25));
    for (let i = 0; i < steps; i++) {
      boss.later((i / steps) * time, () => fx.sparkle(x, z, light, 10, radius * (1 - i / steps), 0.3));
    }
    return;
  }
  const { v, P, U } = stage;
  const th = elementTheme(stage, element);
  const r = radius / U;
  const ground = { x, y: 0, z };
  // The two decals turn against each other and stay 0.3 seconds longer than the pull, as the last
  // waves are still on their way: with a time of 1 they set out at 0.9.
  v.decal(DECAL.VORTEX, ground, { r0: 0.9 * r, r1: r, duration: time + 0.3, color: main, alpha: 0.75, spin: -4 });
  v.decal(DECAL.RUNE, ground, { r0: 0.4 * r, r1: 0.5 * r, duration: time + 0.3, color: light, alpha: 0.6, spin: 3 });
  const waves = Math.max(3, Math.round(time / 0.1));
  for (let i = 0; i < waves; i++) {
    const delay = (i / waves) * time;
    v.converge(th.inflow, { x, y: 0.6, z }, v.n(6), { flat: true, radius: r, time: 0.5, delay });
    v.converge(P.DUST, { x, y: 0.2, z }, v.n(3), { flat: true, radius: 0.9 * r, time: 0.6, delay });
  }
}

/** A thread between the boss and whom he drags; called again and again. */
export function tether({ stage, fx }: MonsterEffects, element: FxElement, mouth: Point3, victim: Point3): void {
  const [light, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    fx.sparkle(victim[0], victim[2], light, 2, 0.3, victim[1]);
    return;
  }
  const { v } = stage;
  // From the victim to the mouth and not the other way round, so that the motes run towards the
  // boss. The trail is given only 0.1 seconds, which is why the thread lasts no longer than the
  // calls go on.
  const [from, to] = [toVec3(victim), toVec3(mouth)];
  v.trail(from, to, { duration: 0.1, length: 0.7, width: 0.22, color: main, intensity: 1.4 });
  v.line(elementPart(element, 'mote'), from, to, v.n(3), { t0: 0, t1: 0.12, radius: 0.08, sizeMul: 0.8 });
}

interface Lob {
  readonly from: Point3;
  readonly to: Place;
  readonly time: number;
  readonly size: number;
}

/** A boulder flies to a point of the ground. */
export function lob({ stage, fx }: MonsterEffects, element: FxElement, { from, to, time, size }: Lob): void {
  const { x, z } = to;
  const [light, main] = FX_ELEMENT_COLORS[element];
  if (!stage) {
    // The plain projectile wants a speed, not a time: 12 across the ground in 1.5 seconds gives 8.
    // The floor of 0.1 keeps a time of 0 from dividing by zero. The pools take the time itself as
    // the duration.
    const far = Math.hypot(x - from[0], z - from[2]);
    projectile(fx, from, [x, 0.4, z], main, 0.4 * size, far / Math.max(0.1, time), 2, { len: 2.5 });
    return;
  }
  const { v, P } = stage;
  const earth = element === 'earth';
  const [start, end] = [toVec3(from), new Vector3(x, 0.4, z)];
  const trails = [
    { width: 0.7 * size, length: 0.3, color: main, intensity: 1.3 },
    { width: 0.25 * size, length: 0.14, color: light, intensity: 1.2 },
  ];
  // Earth throws a dull brown rock without any light of its own, trailing dust; every other
  // element throws a glowing body in its main colour, trailing flames.
  const look = { scale: 1.3 * size, tint: earth ? 0x6a5a48 : main, emissive: earth ? 0 : 1, trails };
  v.shoot('bomb', start, end, { ...look, duration: time, arc: 2.2 });
  const loose: ParticlePreset = earth ? P.DUST : elementPart(element, 'flame');
  v.line(loose, start, end, v.n(10), { t0: 0, t1: time, radius: 0.25, sizeMul: 0.8 });
}

interface Swoop {
  readonly from: Place;
  readonly to: Place;
  readonly height: number;
  readonly width: number;
}

/** A flying boss sweeps low over the ground. */
export function streak({ stage, fx }: MonsterEffects, element: FxElement, swoop: Swoop): void {
  const { from: start, to: end, height, width } = swoop;
  if (!stage) {
    // Seven clouds over six gaps, so that the first lies exactly at the start and the last at the
    // end.
    for (let i = 0; i < 7; i++) {
      fx.dust(start.x + ((end.x - start.x) * i) / 6, start.z + ((end.z - start.z) * i) / 6, 0.6, 0x9a8a70, 6);
    }
    return;
  }
  const { v, P, U } = stage;
  const [, main] = FX_ELEMENT_COLORS[element];
  const wide = width / U;
  const [from, to] = [new Vector3(start.x, height, start.z), new Vector3(end.x, height, end.z)];
  v.trail(from, to, { duration: 0.18, length: 0.5, width: wide, color: main, intensity: 1.3 });
  v.trail(from, to, { duration: 0.18, length: 0.4, width: 0.35 * wide, color: WHITE, intensity: 1.1 });
  const wind = { t0: 0, t1: 0.18, radius: 0.3 * wide, speed: [1, 3] } as const;
  v.line(elementPart(element, 'streak'), from, to, v.n(10), wind);
  const dust = { t0: 0, t1: 0.2, radius: 0.4 * wide, up: 0.6, sizeMul: 1.3 };
  // This lowers from and to themselves to the ground. It has to stay the last use of them, or the
  // trails and the wind above would be drawn at the dust's height.
  v.line(P.DUST, from.setY(0.2), to.setY(0.2), v.n(16), dust);
}

// Blows

interface Impact extends Place {
  readonly radius: number;
  /** Of what it throws up. */
  readonly scale?: number;
}

/** A heavy blow on the ground. Without the pools its caller draws it. */
export function impact({ stage }: MonsterEffects, element: FxElement, { x, z, radius, scale = 1 }: Impact): void {
  // The caller can't tell from a result that nothing was drawn, as it can with slash; it has to
  // look at the stage itself.
  if (!stage) return;
  const { v, P, U } = stage;
  const [, main] = FX_ELEMENT_COLORS[element];
  const r = radius / U;
  const ground = { x, y: 0, z };
  P.impact(v, { x, y: 0.6, z }, ground, elementTheme(stage, element), { size: 0.9 + 0.35 * r * scale });
  // The scale raises the number and the upper speed of the debris but leaves the wave and the mark
  // alone: 1.5 asks for 15 pieces at speeds from 3 to 10.
  v.burst(P.DEBRIS, ground, v.n(Math.round(10 * scale)), { dir: UP, spread: 1.1, speed: [3, 7 + 2 * scale] });
  const bits = { flat: true, speed: [1.4 * r, 2.4 * r], up: 2.5 } as const;
  v.burst(elementPart(element, 'bit'), { x, y: 0.4, z }, v.n(Math.round(14 * scale)), bits);
  v.decal(DECAL.SHOCKWAVE, ground, { r0: 0.4, r1: 1.15 * r, duration: 0.5, color: main, alpha: 0.9 });
  // The ring of dust stops growing at 2.6, which it reaches when r times scale is 6.
  P.dustRing(v, ground, { size: Math.min(2.6, 0.8 + 0.3 * r * scale) });
  mark(stage, element, x, z, 0.6 * radius, 0);
}

/** A claw or a blade goes through somebody; false: its caller draws it. */
export function slash(
  { stage }: MonsterEffects,
  element: FxElement,
  [x, y, z]: Point3,
  { angle, size, heavy }: { readonly angle: number; readonly size: number; readonly heavy: boolean },
): boolean {
  if (!stage) return false;
  const { v, P, U } = stage;
  const [light] = FX_ELEMENT_COLORS[element];
  const dir = ahead(angle);
  const point = new Vector3(x, y, z);
  // The arc's centre lies on the attacker's side of the point that is hit, so that the curve
  // sweeps through the victim instead of circling around him. A size of 2 sets it 0.7 back.
  const centre = point.clone().addScaledVector(dir, -0.35 * size);
  // The normal decides the plane of the cut, and both kinds keep it at right angles to the blow. A
  // heavy one gets a level normal, for angle 0 about (0, 0, 1), and so chops through an upright
  // plane; a light one tilts the upward normal a little around the blow and sweeps nearly flat.
  const normal = heavy
    ? new Vector3(-dir.z, spread(0.25), dir.x).normalize()
    : new Vector3(0, 1, 0).applyAxisAngle(dir, spread(0.6));
  const look = heavy ? { arc: 2.2, width: 0.6, duration: 0.24 } : { arc: 2.5, width: 0.45, duration: 0.2 };
  const arc = { ...look, normal, toward: heavy ? UP : dir, radius: (0.6 * size) / U, color: light, intensity: 1.3 };
  v.slash(centre, arc);
  const ground = { x, y: 0, z };
  // The hit comes 0.06 seconds after the swing begins, while the blade is still on its way. Only a
  // heavy blow reaches the ground: a light one passes null for it and throws up no debris.
  const blow = { delay: 0.06, size: heavy ? 1.1 : 0.7, dir };
  P.impact(v, point, heavy ? ground : null, elementTheme(stage, element), blow);
  if (heavy) v.burst(P.DEBRIS, ground, v.n(6), { dir: UP, spread: 0.9, speed: [3, 6], delay: 0.06 });
  return true;
}

/*
 * Launches what flies in a fight, moves it on by each frame's time and sets off the blow where it
 * lands. Small shots live in one list and are drawn as instances, while balls of fire and missiles
 * take idle slots from fixed pools of meshes. With no idle slot the launch becomes a plain shot
 * that ends in the same kind of blow, and with the list full the landing runs at once, so `land`
 * is still called. All of this state hangs on the engine's `flying`, and stepShots has to be
 * called with the passed seconds to carry it on.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  Color,
  type InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  Quaternion,
  SphereGeometry,
  Vector3,
} from 'three';
import type { Rgb } from '../../core/color';
import { getFxScale, touch } from '../../settings/gfx';
import { missileGeometry } from '../models/buildings/missile';
import type { Point3 } from '../models/kit';
import { explosion, flash, ring } from './blows';
import type { EffectsEngine } from './engine';
import {
  commitInstances,
  cubicBezier,
  FX_BUDGET,
  fxCount,
  makeInstancedPool,
  quadGeometry,
  ROCKET_CAP,
  setInstanceAlong,
  streakMaterial,
  tintOf,
} from './kit';

/** What flies: arrows and stones, streaks of light, rockets, balls of fire, missiles. */

/** What a blow from above throws up. */
const EARTH = 0x9a8a70;

interface ShotOptions {
  readonly look?: 'rocket' | 'bolt';
  /** How much longer than wide it is drawn. */
  readonly len?: number;
  /** Bows out to one side by so much. */
  readonly side?: number;
  /** Called once, also when the shot could not be shown. */
  readonly land?: (() => void) | undefined;
}

/**
 * Here `t` counts seconds up to `dur`, whereas a Fireball or a Missile counts its `t` from 0 to 1.
 */
interface Projectile {
  readonly from: Vector3;
  readonly to: Vector3;
  t: number;
  readonly dur: number;
  /**
   * The width as drawn; `len` multiplies it into the length.
   */
  readonly s: number;
  readonly tint: Rgb;
  /**
   * Height added at mid-flight on top of the straight line between both ends.
   */
  readonly arc: number;
  readonly len: number;
  readonly k: 'plain' | 'bolt' | 'rocket';
  /**
   * The straight distance with height counted in, used to limit a streak's length early in its
   * flight.
   */
  readonly far: number;
  readonly side: number;
  /** Since the last puff of smoke. */
  tr: number;
  readonly land: (() => void) | undefined;
}

type Ball = Mesh<BufferGeometry, MeshBasicMaterial>;

/**
 * A bright core and a coloured halo around it, shown, moved and hidden together. The slot is idle
 * while `t` is 1 or more.
 */
interface Fireball {
  readonly m: Ball;
  readonly halo: Ball;
  t: number;
  dur: number;
  r: number;
  readonly from: Vector3;
  readonly to: Vector3;
  arc: number;
  tone: number;
  land: (() => void) | undefined;
}

interface Missile {
  readonly m: Mesh;
  readonly flame: Mesh;
  t: number;
  dur: number;
  /**
   * Seconds left before the launch. `t` stays 0 meanwhile, so a waiting slot already counts as
   * taken.
   */
  wait: number;
  /** Four control points of its way. */
  p: readonly number[];
  trail: number;
  r: number;
  land: (() => void) | undefined;
}

export interface Shots {
  readonly projs: InstancedMesh;
  pjData: Projectile[];
  /**
   * Null until readyStreaks makes both batches. This one also draws the flames behind rockets.
   */
  bolts: InstancedMesh | null;
  rockets: InstancedMesh | null;
  /** Rockets of the last frame and those that came since. */
  rkLive: number;
  readonly fballs: readonly Fireball[];
  /**
   * Empty until the first missile is asked for.
   */
  mis: readonly Missile[];
}

const rand = Math.random;
const spread = (range: number): number => (2 * rand() - 1) * range;
/**
 * Scratch vectors shared by the step functions. Each shot or missile overwrites them, so their
 * values hold only until the next one is worked out and must not be kept.
 */
const [at, way, tail] = [new Vector3(), new Vector3(), new Vector3()];
const color = new Color();
const turn = new Quaternion();
const UP = new Vector3(0, 1, 0);

const light = (tone: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({ color: tone, opacity, transparent: true, depthWrite: false, blending: AdditiveBlending });

export function makeShots(scene: Object3D, ball: BufferGeometry): Shots {
  const projs = makeInstancedPool(ball, new MeshBasicMaterial(), FX_BUDGET.projs, true);
  scene.add(projs);
  const round = new SphereGeometry(1, 14, 10);
  // The spheres share one geometry, but each has its own material, because a fireball recolours
  // its halo without touching the others. The empty raycast keeps them out of picking.
  const sphere = (tone: number, opacity: number): Ball => {
    const mesh = new Mesh(round, light(tone, opacity));
    mesh.visible = false;
    mesh.renderOrder = 4;
    mesh.raycast = () => {};
    scene.add(mesh);
    return mesh;
  };
  const fballs = Array.from({ length: touch ? 8 : 16 }, () => ({
    m: sphere(0xfff0c0, 1),
    halo: sphere(0xff7a1a, 0.55),
    t: 1,
    dur: 0.5,
    r: 0.3,
    from: new Vector3(),
    to: new Vector3(),
    arc: 0,
    tone: 0xff7a1a,
    land: undefined,
  }));
  return { projs, pjData: [], bolts: null, rockets: null, rkLive: 0, fballs, mis: [] };
}

/** The batches of streaks and rockets: whoever expects some makes them before the first frame, in which they would be late. */
export function readyStreaks({ scene, flying }: EffectsEngine): void {
  // Both batches are made together, so one check is enough and repeated calls cost nothing.
  if (flying.bolts) return;
  flying.bolts = makeInstancedPool(quadGeometry(), streakMaterial(), FX_BUDGET.projs, true);
  flying.bolts.renderOrder = 5;
  // The missile model points up its y axis; the turn lays it along x, and the shift puts its base
  // 0.45 behind the origin. The tail in stepProjectiles relies on the same 0.45.
  const body = missileGeometry()
    .rotateZ(-Math.PI / 2)
    .translate(-0.45, 0, 0);
  flying.rockets = makeInstancedPool(body, new MeshLambertMaterial({ vertexColors: true }), ROCKET_CAP);
  scene.add(flying.bolts, flying.rockets);
}

export function projectile(
  fx: EffectsEngine,
  from: Point3,
  to: Point3,
  tone: number,
  size = 0.12,
  speed = 26,
  arc = 0,
  options: ShotOptions = {},
): void {
  const { flying } = fx;
  const { look, side = 0, land } = options;
  // Over the budget, nothing is drawn and `land` runs before this function returns, so callers
  // must be ready for it that early.
  if (flying.pjData.length >= fxCount(FX_BUDGET.projs)) {
    land?.();
    return;
  }
  if (look) readyStreaks(fx);
  // Rockets launched between two frames are counted at once, so that together they can't exceed
  // the batch. The next frame sets the count anew from what it drew.
  const rocket = look === 'rocket' && flying.rkLive < ROCKET_CAP;
  if (rocket) flying.rkLive++;
  // A rocket that finds the batch full flies as a streak instead, at a fifth of its size and by
  // default six times as long as wide.
  const k = rocket ? 'rocket' : look ? 'bolt' : 'plain';
  const [a, b] = [new Vector3(...from), new Vector3(...to)];
  // Only the way over the ground sets the duration: 13 units at a speed of 26 take 0.5 seconds. A
  // shot straight down has 0 here, and the floor of 0.06 keeps `t / dur` from dividing by zero.
  const ground = Math.hypot(b.x - a.x, b.z - a.z);
  flying.pjData.push({
    from: a,
    to: b,
    t: 0,
    dur: Math.max(0.06, ground / speed),
    tint: tintOf(tone),
    arc,
    k,
    side,
    tr: 0,
    land,
    s: look === 'rocket' && !rocket ? 0.2 * size : size,
    len: options.len ?? (k === 'bolt' ? 6 : 1),
    far: a.distanceTo(b),
  });
}

export function fireball(
  fx: EffectsEngine,
  from: Point3,
  to: Point3,
  tone: number,
  r = 0.3,
  speed = 14,
  arc = 0.5,
  land?: () => void,
): void {
  const slot = fx.flying.fballs.find(({ t }) => t >= 1);
  if (!slot) {
    const end = () => {
      blast(fx, to[0], to[2], 3 * r, tone);
      land?.();
    };
    projectile(fx, from, to, tone, r, speed, arc, { land: end });
    return;
  }
  slot.from.set(...from);
  slot.to.set(...to);
  const far = slot.from.distanceTo(slot.to);
  // Short throws fly flatter: with the default arc of 0.5 and radius of 0.3, a distance of 4 gives
  // 0.5 * 0.5 * 1.3 = 0.325. From 8 units on, distance no longer raises the arc.
  Object.assign(slot, {
    t: 0,
    dur: Math.max(0.15, far / speed),
    r,
    arc: arc * Math.min(1, far / 8) * (1 + r),
    tone,
    land,
  });
  slot.halo.material.color.set(tone);
  slot.m.visible = slot.halo.visible = true;
  fx.burst(from[0], from[2], tone, 5, 2, 0.5 * r, from[1]);
}

export function blast(fx: EffectsEngine, x: number, z: number, r: number, tone = 0xff7a1a): void {
  explosion(fx, x, z, r, tone);
  ring(fx, x, z, tone, 1.3 * r, 0.5);
  flash(fx, x, 0.6 + 0.2 * r, z, 0xfff0c0, 0.8 * r);
  const [red, green, blue] = tintOf(tone);
  for (let n = fx.room(10 + 6 * r); n > 0; n--) {
    const angle = 2 * Math.PI * rand();
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const speed = r * (0.5 + 1.5 * rand());
    const k = rand();
    // `k` runs from the plain tone at 0 towards a hot yellow at 1: red goes up to 1, green four
    // fifths of the way to 0.85, and blue drops by half.
    const tint: Rgb = [red + (1 - red) * k, green + (0.85 - green) * 0.8 * k, blue * (1 - 0.5 * k)];
    // The growth with the radius stops at 2.2, reached at a radius of 4.
    const size = (0.15 + 0.2 * rand()) * Math.min(2.2, 0.6 + 0.4 * r);
    const v: Point3 = [speed * cos, 2 + 3 * rand() * Math.sqrt(r), speed * sin];
    fx.spawn([x + 0.3 * r * cos, 0.3, z + 0.3 * r * sin], v, 0.35 + 0.4 * rand(), size, tint, -1);
  }
  fx.dust(x, z, 0.6 * r, EARTH, Math.round(4 + r));
}

// Missiles

function misInit({ scene, flying }: EffectsEngine): void {
  // The pool is built on first use and kept. Its missiles share geometries and materials, so
  // changing a material would change them all.
  if (flying.mis.length > 0) return;
  const [body, ball] = [missileGeometry(), new SphereGeometry(1, 8, 6)];
  const metal = new MeshLambertMaterial({ vertexColors: true });
  const fire = light(0xffa040, 0.9);
  flying.mis = Array.from({ length: touch ? 12 : 24 }, () => {
    const m = new Mesh(body, metal);
    m.scale.setScalar(0.85);
    m.visible = false;
    m.raycast = () => {};
    const flame = new Mesh(ball, fire);
    flame.renderOrder = 4;
    flame.position.y = -0.12;
    flame.scale.set(0.07, 0.18, 0.07);
    // As a child of the body, the flame follows its position, turn and visibility without further
    // work.
    m.add(flame);
    scene.add(m);
    return { m, flame, t: 1, dur: 1, wait: 0, p: [], trail: 0, r: 2.5, land: undefined };
  });
}

function missileHit(fx: EffectsEngine, x: number, z: number, r: number): void {
  explosion(fx, x, z, 0.75 * r, 0xff8a30);
  flash(fx, x, 0.7, z, 0xfff0c0, 0.5 + 0.15 * r, 6);
  ring(fx, x, z, 0xffa850, r, 0.4);
  fx.dust(x, z, 0.45 * r, EARTH, 4);
}

/** Swings out to a side and comes down on its target. */
export function missile(
  fx: EffectsEngine,
  [x0, y0, z0]: Point3,
  dx: number,
  dz: number,
  x1: number,
  z1: number,
  delay = 0,
  side = 1,
  r = 2.5,
  land?: () => void,
): void {
  misInit(fx);
  const slot = fx.flying.mis.find(({ t }) => t >= 1);
  if (!slot) {
    const end = () => {
      missileHit(fx, x1, z1, r);
      land?.();
    };
    projectile(fx, [x0, y0, z0], [x1, 0.4, z1], 0xd0d6d4, 0.12, 30, 4, { len: 4, land: end });
    return;
  }
  const far = Math.hypot(x1 - x0, z1 - z0);
  // The ground direction square to the launch direction; the sign of `side` picks which way the
  // missile swings. Both scale with the length of `dx, dz`, so a unit vector gives the distances
  // below as written.
  const [px, pz] = [-dz * side, dx * side];
  // With the target right under the launcher there is no direction to divide out, so the launch
  // direction serves.
  const [gx, gz] = far > 0.01 ? [(x1 - x0) / far, (z1 - z0) / far] : [dx, dz];
  // Farther targets get wider curves: at 20 units this is 2.2, the rise about 4.2 and the swing
  // about 1.5, the last two varied at random so that salvos spread.
  const out = 1.4 + 0.04 * far;
  const rise = 3 + 0.06 * far + spread(0.6);
  const swing = 0.8 + 0.035 * far + spread(0.4);
  // biome-ignore format: one control point a line
  const p = [
    x0, y0, z0,
    x0 + dx * out + px * swing, y0 + rise, z0 + dz * out + pz * swing,
    x1 - gx * 0.14 * far + px * 0.04 * far, 1.8 + 0.13 * far + spread(0.5), z1 - gz * 0.14 * far + pz * 0.04 * far,
    x1, 0.35, z1,
  ];
  // Adds up the three straight legs between the control points. The curve is never longer than
  // that, hence the 0.85 below: legs of 40 units give 34 / 30, about 1.13 seconds, held between
  // 0.5 and 2.4.
  let long = 0;
  for (let i = 3; i < 12; i += 3) long += Math.hypot(...[0, 1, 2].map((k) => (p[i + k] ?? 0) - (p[i + k - 3] ?? 0)));
  const dur = Math.min(2.4, Math.max(0.5, (0.85 * long) / 30));
  Object.assign(slot, { t: 0, dur, wait: Math.max(0, delay), p, trail: 0, r, land });
}

// The frame

export function stepShots(fx: EffectsEngine, dt: number): void {
  // Projectiles go first, so a fireball or missile launched by their landing already takes its
  // first step in this frame.
  stepProjectiles(fx, dt);
  for (const ball of fx.flying.fballs) if (ball.t < 1) stepFireball(fx, ball, dt);
  for (const one of fx.flying.mis) if (one.t < 1) stepMissile(fx, one, dt);
}

function stepProjectiles(fx: EffectsEngine, dt: number): void {
  const { flying } = fx;
  const { projs, bolts, rockets } = flying;
  const drawn = { plain: 0, bolt: 0, rocket: 0 };
  const landed: Projectile[] = [];
  let kept = 0;
  // Shots still in flight are moved to the front of the same array. `kept` never passes the
  // reading position, so no unread shot is overwritten.
  for (const shot of flying.pjData) {
    shot.t += dt;
    if (shot.t >= shot.dur) {
      landed.push(shot);
      continue;
    }
    flying.pjData[kept++] = shot;
    follow(shot);
    const { s, len, tint, k } = shot;
    if (k === 'plain') {
      setInstanceAlong(projs, drawn.plain, at, way, s * len, s);
      projs.setColorAt(drawn.plain++, color.setRGB(...tint));
    } else if (k === 'bolt' && bolts) {
      // A streak is no longer than the way it has come, so it doesn't reach back behind its start.
      // With a size of 0.12 and a `len` of 6 it grows from 0.18 to 0.72.
      const long = Math.max(1.5 * s, Math.min(s * len, (shot.t / shot.dur) * shot.far));
      setInstanceAlong(bolts, drawn.bolt, at, way, long, s);
      bolts.setColorAt(drawn.bolt++, color.setRGB(...tint));
    } else if (bolts && rockets) {
      setInstanceAlong(rockets, drawn.rocket++, at, way, s, s);
      // Finds the rocket's rear end for the flame; rocketSmoke reads `tail` too, so it has to run
      // after this.
      tail
        .copy(way)
        .normalize()
        .multiplyScalar(-0.45 * s)
        .add(at);
      setInstanceAlong(bolts, drawn.bolt, tail, way, s * (0.8 + 0.6 * rand()), 0.2 * s);
      bolts.setColorAt(drawn.bolt++, color.setRGB(1, 0.42 + 0.2 * rand(), 0.1));
      rocketSmoke(fx, shot, dt);
    }
    if (fx.onScreen(at, s * len)) fx.shots++;
  }
  // The list and the rocket count are settled before any landing runs, because a callback may
  // launch new shots, which cutting the list afterwards would drop.
  flying.pjData.length = kept;
  commitInstances(projs, drawn.plain);
  if (bolts) commitInstances(bolts, drawn.bolt);
  if (rockets) commitInstances(rockets, drawn.rocket);
  flying.rkLive = drawn.rocket;
  for (const { k, to, land } of landed) {
    if (k === 'rocket') {
      flash(fx, to.x, to.y, to.z, 0xffe0a0, 0.55, 5);
      explosion(fx, to.x, to.z, 0.9, 0xff7a30);
    }
    land?.();
  }
}

/** Writes where a shot is and the way it goes. */
function follow({ from, to, t, dur, arc, side }: Projectile): void {
  const q = t / dur;
  at.lerpVectors(from, to, q);
  at.y += arc * Math.sin(Math.PI * q);
  way.copy(to).sub(from);
  // The slope of the arc added above, so the shot tilts along its path: up at the start, level at
  // the middle for equal heights, down at the end.
  way.y += arc * Math.PI * Math.cos(Math.PI * q);
  if (side === 0) return;
  // The fallback of 1 avoids dividing by zero when both ends lie above each other; the sideways
  // bow is then zero.
  const far = Math.hypot(to.x - from.x, to.z - from.z) || 1;
  const [nx, nz] = [-(to.z - from.z) / far, (to.x - from.x) / far];
  const [bow, bend] = [side * Math.sin(Math.PI * q), side * Math.PI * Math.cos(Math.PI * q)];
  at.x += nx * bow;
  at.z += nz * bow;
  way.x += nx * bend;
  way.z += nz * bend;
}

function rocketSmoke(fx: EffectsEngine, shot: Projectile, dt: number): void {
  shot.tr += dt;
  if (shot.tr < 0.04) return;
  shot.tr = 0;
  // The timer is already reset, so a puff lost to low effect settings or a full budget is skipped,
  // not made up later.
  if (rand() > getFxScale() || fx.roomLeft <= 0) return;
  const grey = 0.55 + 0.2 * rand();
  const v: Point3 = [spread(0.2), 0.35, spread(0.2)];
  fx.spawn(
    [tail.x, tail.y, tail.z],
    v,
    0.35 + 0.2 * rand(),
    shot.s * (0.25 + 0.15 * rand()),
    [grey, grey, 0.97 * grey],
    -0.4,
    true,
  );
}

function stepFireball(fx: EffectsEngine, ball: Fireball, dt: number): void {
  ball.t += dt / ball.dur;
  const { m, halo, t: p, r, from, to, tone } = ball;
  if (p >= 1) {
    m.visible = halo.visible = false;
    blast(fx, to.x, to.z, 0.6 + 2.6 * r, tone);
    const { land } = ball;
    // Cleared before the call, because the callback may launch a fireball into this now idle slot,
    // and clearing afterwards would wipe the new callback.
    ball.land = undefined;
    land?.();
    return;
  }
  m.position.lerpVectors(from, to, p);
  m.position.y += ball.arc * Math.sin(Math.PI * p);
  halo.position.copy(m.position);
  const flicker = 1 + 0.12 * Math.sin(90 * p + 7 * r);
  m.scale.setScalar(0.55 * r * flicker);
  halo.scale.setScalar(r * (1.05 + 0.15 * Math.sin(60 * p)) * flicker);
  if (fx.onScreen(m.position, r)) fx.shots++;
  const [red, green, blue] = tintOf(tone);
  // Up to two sparks and then one smoke puff a frame. The room left is read again on each pass,
  // since spawning may use it up.
  for (let i = 0; i < Math.min(3, fx.roomLeft); i++) {
    if (rand() > getFxScale()) continue;
    const smoky = i === 2;
    const k = rand();
    const grey = 0.18 + 0.1 * rand();
    const tint: Rgb = smoky
      ? [grey, grey, grey]
      : [red + (1 - red) * k, green + (0.9 - green) * k, blue * (1 - 0.6 * k)];
    const spot: Point3 = [
      m.position.x + spread(0.5 * r),
      m.position.y + spread(0.5 * r),
      m.position.z + spread(0.5 * r),
    ];
    const v: Point3 = [spread(0.3), smoky ? 0.8 : 0.4, spread(0.3)];
    fx.spawn(
      spot,
      v,
      smoky ? 0.6 : 0.28 + 0.2 * rand(),
      r * (smoky ? 0.7 : 0.55 + 0.35 * rand()),
      tint,
      smoky ? -0.8 : 0,
      smoky,
    );
  }
}

function stepMissile(fx: EffectsEngine, one: Missile, dt: number): void {
  // The frame that uses up the wait doesn't move the missile yet; flight begins with the next one.
  if (one.wait > 0) {
    one.wait -= dt;
    return;
  }
  one.t += dt / one.dur;
  const { m, flame, p, t, r } = one;
  const [x0 = 0, y0 = 0, z0 = 0] = p;
  if (t >= 1) {
    m.visible = false;
    missileHit(fx, p[9] ?? 0, p[11] ?? 0, r);
    const { land } = one;
    one.land = undefined;
    land?.();
    return;
  }
  // The mesh is still hidden on the first frame of flight, which makes this the one moment for the
  // launch burst.
  if (!m.visible) {
    m.visible = true;
    fx.burst(x0, z0, 0xd8d0c0, 4, 2, 0.12, y0);
  }
  // Slow off the launcher and faster towards the target: half the time covers 0.5 * 0.725 = 0.3625
  // of the curve's parameter, and 1 still gives 1.
  cubicBezier(p, t * (0.45 + 0.55 * t), m.position, way);
  // Normalizing changes `way` itself, and the trail below counts on its unit length.
  m.quaternion.copy(turn.setFromUnitVectors(UP, way.normalize()));
  flame.scale.y = 0.14 + 0.08 * rand();
  if (fx.onScreen(m.position, 0.5)) {
    fx.shots++;
    fx.seen = true;
  }
  one.trail += dt;
  if (one.trail < 0.035) return;
  one.trail = 0;
  const spot: Point3 = [m.position.x - 0.1 * way.x, m.position.y - 0.1 * way.y, m.position.z - 0.1 * way.z];
  if (fx.roomLeft > 0 && rand() < getFxScale()) {
    const grey = 0.5 + 0.2 * rand();
    const v: Point3 = [spread(0.25), 0.3, spread(0.25)];
    fx.spawn(spot, v, 0.45 + 0.25 * rand(), 0.16 + 0.08 * rand(), [grey, grey, 0.97 * grey], -0.4, true);
  }
  if (fx.roomLeft > 1 && rand() < 0.6 * getFxScale()) {
    const v: Point3 = [-2 * way.x, -2 * way.y, -2 * way.z];
    fx.spawn(spot, v, 0.12 + 0.08 * rand(), 0.1, [1, 0.62 + 0.25 * rand(), 0.2], 0);
  }
}

/*
 * Runs a small state machine for the pigeons: on the ground they idle, peck or walk, a fright
 * sends them through the air to another spot, and darkness or heavy rain sends them to a roof.
 * `update` first decides on take-offs and returns, then draws the bird for the state it is in. A
 * bird's index in the list is also its place in the ground swarm and, counted from `first`, in the
 * shared air swarm. While a bird shows in one swarm it must be hidden in the other.
 */
import { MeshLambertMaterial, type Scene } from 'three';
import type { Point3 } from '../../art/models/kit';
import { polarPoint } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { between } from '../buildings/kit';
import { Swarm } from './swarm';
import { pigeonGeometry } from './wings';

/** Pigeons on the castle's square: they peck, scatter before feet, and sit on the roofs at night and in the rain. */

export const PIGEONS = 12;
/**
 * Middles of the three gathering places, in degrees around the centre.
 */
const CLUSTERS = [176, 248, 48] as const;
/**
 * Squared for `dist2`, like `SCARE2`; `FOLK_NEAR` stays plain because `walkerNear` takes a radius.
 */
const HERO_NEAR2 = 1.9 ** 2;
const FOLK_NEAR = 1.7;
const SCARE2 = 2.4 ** 2;
const GROUND_SIZE = 1.3;
const AIR_SIZE = 0.62;
const DARK = 0.3;
const HEAVY_RAIN = 0.5;

interface Pigeon {
  /** On the ground, in the air, or out of sight on a roof. */
  st: 'ground' | 'air' | 'roof';
  x: number;
  z: number;
  yaw: number;
  job: 'idle' | 'peck' | 'walk';
  /**
   * Seconds left of the job on the ground, or of the rest on a roof; a flight counts with `u`
   * instead.
   */
  t: number;
  tx: number;
  tz: number;
  /**
   * Start, middle and end of the flight curve. `u` runs along it from 0 to 1 in `dur` seconds.
   */
  p0: Point3;
  p1: Point3;
  p2: Point3;
  dur: number;
  u: number;
  /** This flight ends on a roof. */
  roost: boolean;
  /**
   * Index into `CLUSTERS`, kept on the roof so that the bird returns to the same place.
   */
  cl: number;
  readonly ph: number;
}

/**
 * One random number gives both distance and angle: 5.6 to 7 m out and up to 13 degrees to either
 * side. For 0.5 that is about 6.52 m, right on the cluster's middle.
 */
function pigeonSpot(cluster: number, r: number): Point {
  return polarPoint(5.6 + ((r * 7.31) % 1) * 1.4, (CLUSTERS[cluster] ?? 0) + (r - 0.5) * 26);
}

/**
 * Quadratic Bézier curve, for one coordinate.
 */
const curve = (a: number, b: number, c: number, u: number): number =>
  (1 - u) * (1 - u) * a + 2 * (1 - u) * u * b + u * u * c;
/**
 * Half the curve's derivative, which is enough for a direction.
 */
const slope = (a: number, b: number, c: number, u: number): number => (1 - u) * (b - a) + u * (c - b);

/** The birds in the air are drawn by the flocks' swarm, from its place `first` on. */
export class Pigeons {
  readonly ground: Swarm;
  private readonly list: Pigeon[] = [];

  constructor(
    scene: Scene,
    random: () => number,
    private readonly birds: Swarm,
    private readonly first: number,
    private readonly walkerNear: (x: number, z: number, r: number) => boolean,
  ) {
    this.ground = new Swarm(scene, pigeonGeometry(), new MeshLambertMaterial({ vertexColors: true }), PIGEONS);
    this.ground.castShadow = true;
    // All birds can share this point, since a flight replaces its points and never writes into
    // them.
    const nowhere: Point3 = [0, 0, 0];
    for (let k = 0; k < PIGEONS; k++) {
      const cl = k % CLUSTERS.length;
      const [x, z] = pigeonSpot(cl, random());
      const yaw = 2 * Math.PI * random();
      const t = 2 * random();
      const flight = { p0: nowhere, p1: nowhere, p2: nowhere, dur: 1, u: 0, roost: false };
      this.list.push({ st: 'ground', x, z, yaw, job: 'idle', t, tx: x, tz: z, ...flight, cl, ph: 6.28 * random() });
    }
  }

  /** Answers whether any flies or walks. */
  update(city: City, dt: number, daylight: number, rain: number, near: boolean): boolean {
    const scared = daylight < DARK || rain > HEAVY_RAIN;
    let moved = false;
    this.list.forEach((pigeon, i) => {
      // The rest runs down only in good conditions, so the birds come back at different moments
      // and not all at once.
      if (pigeon.st === 'roof' && !scared) {
        pigeon.t -= dt;
        if (pigeon.t <= 0) this.comeBack(pigeon);
      }
      if (pigeon.st === 'ground') this.watch(city, pigeon, scared);
      // Asks for the state again, as `watch` may just have sent the bird up.
      if (pigeon.st === 'ground') this.birds.hide(this.first + i);
      else this.ground.hide(i);
      if (pigeon.st === 'air') this.fly(pigeon, i, dt);
      else if (pigeon.st === 'roof') this.birds.hide(this.first + i);
      else if (near) this.live(pigeon, i, dt);
      moved ||= pigeon.st === 'air' || (pigeon.st === 'ground' && pigeon.job === 'walk');
    });
    return moved;
  }

  /** Takes off before feet, and before bad weather. */
  private watch(city: City, pigeon: Pigeon, scared: boolean): void {
    const { x, z } = pigeon;
    if (scared) {
      // A random point close by as the source of the fright makes the flock scatter in all
      // directions.
      this.flush(pigeon, x + between(-0.5, 0.5), z + between(-0.5, 0.5), true);
      return;
    }
    const feet =
      this.walkerNear(x, z, FOLK_NEAR) || city.heroes.some((hero) => dist2(hero.x, hero.z, x, z) < HERO_NEAR2);
    if (!feet) return;
    // The feet's position isn't known here, so the bird flees towards +x; its neighbours flee from
    // where it stood. It is already in the air when the loop reaches it, and so isn't sent off
    // twice.
    this.flush(pigeon, x - 0.5, z, false);
    for (const other of this.list) {
      if (other.st === 'ground' && dist2(other.x, other.z, x, z) < SCARE2) this.flush(other, x, z, false);
    }
  }

  private flush(pigeon: Pigeon, fromX: number, fromZ: number, roost: boolean): void {
    const { x, z } = pigeon;
    if (!roost) pigeon.cl = Math.floor(Math.random() * CLUSTERS.length);
    const home = CLUSTERS[pigeon.cl] ?? 0;
    const [ex, ez] = roost
      ? polarPoint(between(13, 16), home + between(-15, 15))
      : pigeonSpot(pigeon.cl, Math.random());
    // If both points coincide there is no direction, and the 1 avoids dividing by zero.
    const away = Math.hypot(x - fromX, z - fromZ) || 1;
    // Moves the middle point 4 m away from the fright at any distance: 0.5 m off, the factor is 8
    // and the shift 4.
    const push = 4 / away;
    pigeon.p0 = [x, 0.12, z];
    // The curve doesn't reach this height: with 6 and a landing on the ground it passes about 3 m
    // halfway.
    pigeon.p1 = [(x + ex) / 2 + (x - fromX) * push, between(5, 8), (z + ez) / 2 + (z - fromZ) * push];
    pigeon.p2 = [ex, roost ? between(6.5, 8) : 0, ez];
    this.takeOff(pigeon, between(3.2, 5), roost);
  }

  private comeBack(pigeon: Pigeon): void {
    // Starts from a fresh place at roof height; the bird was hidden, so the change isn't seen.
    const [x, z] = polarPoint(14, (CLUSTERS[pigeon.cl] ?? 0) + between(-20, 20));
    const [ex, ez] = pigeonSpot(pigeon.cl, Math.random());
    pigeon.p0 = [x, 7, z];
    pigeon.p1 = [(x + ex) / 2, 6, (z + ez) / 2];
    pigeon.p2 = [ex, 0, ez];
    this.takeOff(pigeon, between(3, 4.5), false);
  }

  /**
   * Expects the three curve points to be set already.
   */
  private takeOff(pigeon: Pigeon, seconds: number, roost: boolean): void {
    Object.assign(pigeon, { st: 'air', u: 0, dur: seconds, roost });
    this.birds.flap(this.first + this.list.indexOf(pigeon), pigeon.ph, between(20, 24), 0.95, false);
  }

  private fly(pigeon: Pigeon, i: number, dt: number): void {
    pigeon.u += dt / pigeon.dur;
    const { p0, p1, p2, roost } = pigeon;
    // Capped so that the flight ends exactly on its last point.
    const u = Math.min(1, pigeon.u);
    const at = (k: 0 | 1 | 2): number => curve(p0[k], p1[k], p2[k], u);
    [pigeon.x, pigeon.z] = [at(0), at(2)];
    pigeon.yaw = Math.atan2(-slope(p0[2], p1[2], p2[2], u), slope(p0[0], p1[0], p2[0], u));
    // On the way to a roof it shrinks over the last quarter, so it vanishes without a pop: at `u`
    // 0.9 the size is 0.4 of the full one.
    const size = AIR_SIZE * (roost ? Math.min(1, 4 * (1 - u)) : 1);
    this.birds.put(this.first + i, pigeon.x, at(1) + 0.12, pigeon.z, pigeon.yaw, size);
    if (u < 1) return;
    this.birds.hide(this.first + i);
    if (roost) Object.assign(pigeon, { st: 'roof', t: between(2, 8) });
    else {
      Object.assign(pigeon, { st: 'ground', job: 'idle', t: between(0.6, 1.6) });
      // Seen from afar it stands as it has landed.
      this.ground.put(i, pigeon.x, 0.02, pigeon.z, pigeon.yaw, GROUND_SIZE);
    }
  }

  private choose(pigeon: Pigeon): void {
    const r = Math.random();
    // 45 percent peck, 35 percent walk, 20 percent idle.
    pigeon.job = r < 0.45 ? 'peck' : r < 0.8 ? 'walk' : 'idle';
    if (pigeon.job === 'peck') pigeon.t = between(0.8, 2.4);
    else pigeon.t = between(1, 3);
    if (pigeon.job === 'idle') pigeon.yaw += between(-0.8, 0.8);
    if (pigeon.job !== 'walk') return;
    const [x, z] = pigeonSpot(pigeon.cl, Math.random());
    // Walks at most 0.6 m towards the new spot: from 3 m away that is a fifth of the way.
    const k = Math.min(1, 0.6 / (Math.hypot(x - pigeon.x, z - pigeon.z) || 1));
    pigeon.tx = pigeon.x + (x - pigeon.x) * k;
    pigeon.tz = pigeon.z + (z - pigeon.z) * k;
  }

  private live(pigeon: Pigeon, i: number, dt: number): void {
    pigeon.t -= dt;
    if (pigeon.t <= 0) this.choose(pigeon);
    let pitch = 0;
    let hop = 0;
    if (pigeon.job === 'peck') pitch = 0.75 * Math.max(0, Math.sin(9 * pigeon.t + pigeon.ph));
    else if (pigeon.job === 'walk') {
      const dx = pigeon.tx - pigeon.x;
      const dz = pigeon.tz - pigeon.z;
      const far = Math.hypot(dx, dz);
      // Having arrived, it chooses again in the next frame.
      if (far < 0.02) pigeon.t = 0;
      else {
        const step = Math.min(1, (0.38 * dt) / far);
        pigeon.x += dx * step;
        pigeon.z += dz * step;
        pigeon.yaw = Math.atan2(-dz, dx);
      }
      const beat = Math.sin(14 * pigeon.t + pigeon.ph);
      hop = 0.025 * Math.abs(beat);
      pitch = 0.12 * beat;
    }
    this.ground.put(i, pigeon.x, 0.02 + hop, pigeon.z, pigeon.yaw, GROUND_SIZE, 0, -pitch);
  }
}

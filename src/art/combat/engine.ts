/*
 * Keeps the particles of a 3D view, moves them each frame and writes them into two instanced
 * pools, cubes and puffs. Emitters such as burst or dust first ask room how many may come, then
 * spawn that many. update steps the particles, then the shots, shapes, warnings and beams through
 * their own functions, and last the texts. Along the way it gathers in seen whether something was
 * visible this frame. The list stays in order of age, which room relies on to drop the oldest.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type Camera,
  Color,
  type Frustum,
  type InstancedMesh,
  MeshBasicMaterial,
  type Object3D,
  Sphere,
  SphereGeometry,
} from 'three';
import type { Rgb } from '../../core/color';
import { getFxScale } from '../../settings/gfx';
import type { Point3 } from '../models/kit';
import { type Beam, stepBeams } from './beams';
import { stepShapes } from './blows';
import {
  commitInstances,
  FX_BUDGET,
  fxCount,
  makeInstancedPool,
  puffMaterial,
  quadGeometry,
  setInstanceYawed,
  setPuff,
  tintOf,
} from './kit';
import { makeShots, type Shots, stepShots } from './shots';
import { makeShapes, type Shapes } from './slots';
import { FloatingTexts } from './texts';
import { stepWarnings } from './warnings';

/**
 * The effects of a 3D view. Sparks, dust and floating texts are its own; shots, blows, beams and marks on the ground are
 * functions that take it first.
 */

export interface Particle {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  /**
   * Age in seconds. Exactly 0 means not yet stepped, the moment at which soft is offered the
   * particle.
   */
  t: number;
  readonly life: number;
  /** Size at birth. */
  readonly s: number;
  readonly tint: Rgb;
  rot: number;
  /** Pulls down; below 0 the particle rises. */
  readonly grav: number;
  /** A soft puff that swells and fades; all others are small cubes. */
  readonly smoke: boolean;
}

/** A puff's radius at birth and at its end, by its size, and how dense it is until it fades. */
const PUFF = { from: 0.55, to: 1.3, dense: 0.75 } as const;
/** What smoke fades to as it thins out, and how far. */
const THIN = { tone: 0xc4beb6, share: 0.6 } as const;

const rand = Math.random;
/**
 * Scratch objects shared by all engines and overwritten for each particle; setColorAt copies the
 * values, so nothing may hold on to them.
 */
const color = new Color();
const thin = new Color(THIN.tone);
const sphere = new Sphere();

export class EffectsEngine {
  /**
   * Holds for the latest update, which clears it first and then sets it if something drawn was on
   * screen.
   */
  seen = false;
  shots = 0;
  enabledText = true;
  /** Offered every new particle; whoever answers true has taken it over. */
  soft: ((part: Particle) => boolean) | null = null;
  /** In a world of cubes smoke is made of them, too. */
  cubes = false;
  /**
   * Oldest first: spawn appends at the end, and stepping closes gaps without changing the order.
   */
  readonly pData: Particle[] = [];
  readonly beamData: Beam[] = [];
  readonly beams: InstancedMesh;
  readonly shapes: Shapes;
  readonly flying: Shots;
  private readonly parts: InstancedMesh;
  private readonly puffs: InstancedMesh;
  private readonly texts: FloatingTexts;
  private frustum: Frustum | undefined;

  constructor(
    readonly scene: Object3D,
    camera: Camera,
    layer: HTMLElement,
  ) {
    // Both pools have room for the full budget, since every living particle may be a cube, or
    // every one a puff.
    this.parts = makeInstancedPool(new BoxGeometry(1, 1, 1), new MeshBasicMaterial(), FX_BUDGET.parts, true);
    this.puffs = makeInstancedPool(quadGeometry(), puffMaterial(), FX_BUDGET.parts, true);
    // Puffs are drawn after objects with the default order of 0, so that they blend over what is
    // behind them.
    this.puffs.renderOrder = 2;
    this.puffs.userData.noAo = true;
    this.beams = makeInstancedPool(
      new BoxGeometry(1, 0.09, 0.09),
      new MeshBasicMaterial({ color: 0x9ff4ff, transparent: true, blending: AdditiveBlending, depthWrite: false }),
      FX_BUDGET.beams,
    );
    scene.add(this.parts, this.puffs, this.beams);
    this.shapes = makeShapes(scene);
    this.flying = makeShots(scene, new SphereGeometry(1, 8, 6));
    this.texts = new FloatingTexts(scene, camera, layer);
  }

  // Particles

  /** How many of `n` may come; the oldest make room for them. */
  room(n: number): number {
    const share = getFxScale();
    const cap = fxCount(FX_BUDGET.parts);
    // Below full scale the random part rounds fairly: 5 particles at 0.5 give 2 or 3, on average
    // 2.5, and a single one still comes half the time. At full scale a fraction is rounded up.
    const count = Math.min(cap, share >= 1 ? Math.ceil(n) : Math.floor(n * share + rand()));
    const over = this.pData.length + count - cap;
    // With a cap of 1400, 1390 alive and 50 to come, the oldest 40 go. As count never exceeds the
    // cap, there are always enough to drop.
    if (over > 0) this.pData.splice(0, over);
    return count;
  }

  /** Whether trails may still leave something. */
  get roomLeft(): number {
    return fxCount(FX_BUDGET.parts) - this.pData.length;
  }

  /**
   * Does not look at the budget itself. Callers ask room first and spawn no more than it answers,
   * or the pools could overflow.
   */
  spawn(at: Point3, v: Point3, life: number, s: number, tint: Rgb, grav: number, smoke = false): void {
    const [x, y, z] = at;
    const [vx, vy, vz] = v;
    this.pData.push({ x, y, z, vx, vy, vz, t: 0, life, s, tint, rot: 6 * rand(), grav, smoke });
  }

  burst(x: number, z: number, tone: number, count: number, speed = 4, size = 0.2, y = 0.5): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      // The sideways speed varies from 0.4 to 1.2 times the given one: 1.6 to 4.8 for the default
      // of 4.
      const h = speed * (0.4 + 0.8 * rand());
      const v: Point3 = [h * Math.cos(a), 2 + 4 * rand(), h * Math.sin(a)];
      this.spawn([x, y + 0.4 * rand(), z], v, 0.4 + 0.4 * rand(), size * (0.6 + 0.8 * rand()), tint, 18);
    }
  }

  sparkle(x: number, z: number, tone: number, count: number, radius = 0.8, y = 0.2): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      // An even choice of distance crowds the sparkles towards the middle; smoke takes a square
      // root to avoid that.
      const d = radius * rand();
      const at: Point3 = [x + d * Math.cos(a), y + 0.5 * rand(), z + d * Math.sin(a)];
      this.spawn(at, [0, 1.5 + 2 * rand(), 0], 0.7 + 0.6 * rand(), 0.12 + 0.1 * rand(), tint, 0);
    }
  }

  dust(x: number, z: number, r: number, tone = 0x9a8a70, count = 18): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const h = r * (2 + 2.5 * rand());
      // Size grows with the radius up to r = 3.5, where the factor reaches 2. The speed above
      // keeps growing, so a big ring spreads wider without giant puffs.
      const size = (0.22 + 0.25 * rand()) * Math.min(2, 0.6 + 0.4 * r);
      const at: Point3 = [x + 0.3 * r * cos, 0.15 + 0.3 * rand(), z + 0.3 * r * sin];
      this.spawn(at, [h * cos, 0.6 + 1.2 * rand(), h * sin], 0.6 + 0.5 * rand(), size, tint, 1.5, true);
    }
  }

  rocks(x: number, z: number, tone: number, count: number, r = 1): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const h = (1.5 + 3.5 * rand()) * Math.min(1.6, 0.6 + 0.4 * r);
      const size = (0.16 + 0.22 * rand()) * Math.min(1.8, 0.7 + 0.3 * r);
      const at: Point3 = [x + 0.3 * r * cos, 0.2, z + 0.3 * r * sin];
      // Thrown up at 5 to 10 against a pull of 22, a rock turns back after about 0.23 to 0.45
      // seconds.
      this.spawn(at, [h * cos, 5 + 5 * rand(), h * sin], 0.9 + 0.5 * rand(), size, shaded(tint, 0.75, 0.5), 22);
    }
  }

  smoke(x: number, z: number, r: number, tone = 0x8a7c66, count = 14): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      // The square root spreads the puffs evenly over the disc, since outer rings have more area.
      const d = r * Math.sqrt(rand());
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const size = (0.45 + 0.45 * rand()) * Math.min(1.8, 0.6 + 0.25 * r);
      const at: Point3 = [x + d * cos, 0.25 + 0.5 * rand(), z + d * sin];
      const v: Point3 = [(0.4 + 0.6 * rand()) * cos, 0.35 + 0.6 * rand(), (0.4 + 0.6 * rand()) * sin];
      this.spawn(at, v, 1.3 + rand(), size, shaded(tint, 0.85, 0.3), -0.25, true);
    }
  }

  /** What burns on the spot: its smoke stays together and rises as one column. */
  plume(x: number, y: number, z: number, r: number, tone: number, count = 2): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const aside = (): number => 0.3 * r * (rand() - 0.5);
      const size = (0.5 + 0.2 * rand()) * Math.min(1.6, 0.6 + 0.4 * r);
      // One fixed sideways drift for the whole plume leans it as a column; only the climb differs
      // from puff to puff.
      const v: Point3 = [0.22, 0.8 + 0.7 * rand(), -0.1];
      this.spawn([x + aside(), y + 0.5 * rand(), z + aside()], v, 2.4 + 0.8 * rand(), size, tint, -0.1, true);
    }
  }

  /** Spent cartridges. */
  shells(x: number, y: number, z: number, dx: number, dz: number, count = 1): void {
    const tint = tintOf(0xd8a848);
    for (let n = this.room(count); n > 0; n--) {
      const k = 2 + 1.6 * rand();
      const v: Point3 = [dx * k + 1.2 * (rand() - 0.5), 2.4 + 1.8 * rand(), dz * k + 1.2 * (rand() - 0.5)];
      this.spawn([x, y, z], v, 0.55 + 0.3 * rand(), 0.07, tint, 16);
    }
  }

  // Texts

  text(x: number, y: number, z: number, text: string, style: string, life = 0.8, rise = 1.6, tint?: string): void {
    if (this.enabledText) this.texts.add([x, y, z], text, style, life, rise, tint);
  }
  fadeText(style: string): void {
    this.texts.fade(style);
  }

  // The frame

  update(dt: number, width: number, height: number, frustum?: Frustum): void {
    // Stored before the steps, because onScreen reads it while they run.
    this.frustum = frustum;
    this.seen = false;
    this.shots = 0;
    // Particles go first. What the later steps spawn keeps age 0 until the next update, where it
    // is offered to soft and moved for the first time.
    this.stepParticles(dt);
    stepShots(this, dt);
    stepShapes(this, dt);
    stepWarnings(this, dt);
    stepBeams(this, dt);
    this.seen ||= this.shots > 0;
    // The call stands in the condition rather than behind ||=, which would skip it, and freeze the
    // texts, once seen is true.
    if (this.texts.update(dt, width, height)) this.seen = true;
  }

  onScreen({ x, y, z }: { x: number; y: number; z: number }, radius: number): boolean {
    // Without a frustum everything counts as visible.
    if (!this.frustum) return true;
    sphere.center.set(x, y, z);
    sphere.radius = radius;
    return this.frustum.intersectsSphere(sphere);
  }

  /**
   * Moves, draws and thins out the list in one pass. Survivors are written back to the front at
   * kept, which never passes the place being read, so no second array is needed and the order
   * holds.
   */
  private stepParticles(dt: number): void {
    const { pData, parts, puffs, soft, cubes } = this;
    let kept = 0;
    let clouds = 0;
    for (const part of pData) {
      // Asked before the age grows, so each particle is offered once as long as time moves on. One
      // that is taken over is not copied back and so leaves this list.
      if (soft && part.t === 0 && soft(part)) continue;
      part.t += dt;
      if (part.t >= part.life) continue;
      pData[kept] = part;
      part.vy -= part.grav * dt;
      part.x += part.vx * dt;
      part.y += part.vy * dt;
      part.z += part.vz * dt;
      // The ground lies at 0.05. A bounce gives back 0.3 of the fall and keeps 0.7 of the sideways
      // speed, so pieces soon come to rest.
      if (part.y < 0.05) {
        part.y = 0.05;
        part.vy *= -0.3;
        part.vx *= 0.7;
        part.vz *= 0.7;
      }
      part.rot += 8 * dt;
      const left = 1 - part.t / part.life;
      const puff = part.smoke && !cubes;
      // Left runs from 1 to 0: cubes shrink to nothing while puffs swell. At half its life a size
      // of 0.5 gives a cube of 0.25 but a puff of 0.5 * 0.925, about 0.46.
      const size = part.s * (puff ? PUFF.to + (PUFF.from - PUFF.to) * left : left);
      color.setRGB(part.tint[0], part.tint[1], part.tint[2]);
      if (puff) {
        color.lerp(thin, THIN.share * (1 - left));
        // Density holds at 0.75 for the first quarter of the life, then falls with what is left of
        // it.
        setPuff(puffs, clouds, part.x, part.y, part.z, size, Math.min(PUFF.dense, left));
        puffs.setColorAt(clouds++, color);
      } else {
        // Kept counts both kinds, so less the clouds it is the next free cube. After five
        // survivors with two puffs among them, the next cube takes place 3.
        setInstanceYawed(parts, kept - clouds, part.x, part.y, part.z, part.rot, size);
        parts.setColorAt(kept - clouds, color);
      }
      this.seen ||= this.onScreen(part, size);
      kept++;
    }
    // Cuts off the stale tail behind the survivors; the two counts below likewise limit each pool
    // to what was written this frame.
    pData.length = kept;
    commitInstances(parts, kept - clouds);
    commitInstances(puffs, clouds);
  }
}

/** No two pieces are of the same shade. */
function shaded([r, g, b]: Rgb, from: number, more: number): Rgb {
  // One factor for all three channels changes brightness but not hue. From 0.75 with 0.5 more it
  // lies between 0.75 and 1.25.
  const k = from + more * rand();
  return [r * k, g * k, b * k];
}

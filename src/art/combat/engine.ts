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
import { getFxScale } from '../../settings/gfx';
import { type Beam, beam, lightning, stepBeams, thunder } from './beams';
import { crackAt, crescent, explosion, flash, pour, ringAt, shock, slick, stepShapes, swing } from './blows';
import { commitInstances, FX_BUDGET, fxCount, makeInstancedPool, setInstanceYawed, type Tint, tintOf } from './kit';
import { blast, fireball, makeShots, missile, projectile, type ShotOptions, type Shots, stepShots } from './shots';
import { makeShapes, type Shapes } from './slots';
import { FloatingTexts } from './texts';
import { stepWarnings, warn, warnCone, warnLine } from './warnings';

/** The effects of a 3D view: sparks and dust, shots, marks on the ground, light and floating texts. */

export interface Particle {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  t: number;
  readonly life: number;
  /** Size at birth. */
  readonly s: number;
  readonly tint: Tint;
  rot: number;
  /** Pulls down; below 0 the particle rises. */
  readonly grav: number;
}

const rand = Math.random;
const color = new Color();
const sphere = new Sphere();

type Xyz = readonly [x: number, y: number, z: number];

export class EffectsEngine {
  seen = false;
  shots = 0;
  enabledText = true;
  /** Offered every new particle; whoever answers true has taken it over. */
  soft: ((part: Particle) => boolean) | null = null;
  readonly pData: Particle[] = [];
  readonly beamData: Beam[] = [];
  readonly beams: InstancedMesh;
  readonly shapes: Shapes;
  readonly flying: Shots;
  private readonly parts: InstancedMesh;
  private readonly texts: FloatingTexts;
  private frustum: Frustum | undefined;

  constructor(
    readonly scene: Object3D,
    camera: Camera,
    layer: HTMLElement,
  ) {
    this.parts = makeInstancedPool(new BoxGeometry(1, 1, 1), new MeshBasicMaterial(), FX_BUDGET.parts, true);
    this.beams = makeInstancedPool(
      new BoxGeometry(1, 0.09, 0.09),
      new MeshBasicMaterial({ color: 0x9ff4ff, transparent: true, blending: AdditiveBlending, depthWrite: false }),
      FX_BUDGET.beams,
    );
    scene.add(this.parts, this.beams);
    this.shapes = makeShapes(scene);
    this.flying = makeShots(scene, new SphereGeometry(1, 8, 6));
    this.texts = new FloatingTexts(scene, camera, layer);
  }

  // Particles

  /** How many of `n` may come; the oldest make room for them. */
  room(n: number): number {
    const share = getFxScale();
    const cap = fxCount(FX_BUDGET.parts);
    const count = Math.min(cap, share >= 1 ? Math.ceil(n) : Math.floor(n * share + rand()));
    const over = this.pData.length + count - cap;
    if (over > 0) this.pData.splice(0, over);
    return count;
  }

  /** Whether trails may still leave something. */
  get roomLeft(): number {
    return fxCount(FX_BUDGET.parts) - this.pData.length;
  }

  spawn([x, y, z]: Xyz, [vx, vy, vz]: Xyz, life: number, s: number, tint: Tint, grav: number): void {
    this.pData.push({ x, y, z, vx, vy, vz, t: 0, life, s, tint, rot: 6 * rand(), grav });
  }

  burst(x: number, z: number, tone: number, count: number, speed = 4, size = 0.2, y = 0.5): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const h = speed * (0.4 + 0.8 * rand());
      const v: Xyz = [h * Math.cos(a), 2 + 4 * rand(), h * Math.sin(a)];
      this.spawn([x, y + 0.4 * rand(), z], v, 0.4 + 0.4 * rand(), size * (0.6 + 0.8 * rand()), tint, 18);
    }
  }

  sparkle(x: number, z: number, tone: number, count: number, radius = 0.8, y = 0.2): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const d = radius * rand();
      const at: Xyz = [x + d * Math.cos(a), y + 0.5 * rand(), z + d * Math.sin(a)];
      this.spawn(at, [0, 1.5 + 2 * rand(), 0], 0.7 + 0.6 * rand(), 0.12 + 0.1 * rand(), tint, 0);
    }
  }

  dust(x: number, z: number, r: number, tone = 0x9a8a70, count = 18): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const h = r * (2 + 2.5 * rand());
      const size = (0.22 + 0.25 * rand()) * Math.min(2, 0.6 + 0.4 * r);
      const at: Xyz = [x + 0.3 * r * cos, 0.15 + 0.3 * rand(), z + 0.3 * r * sin];
      this.spawn(at, [h * cos, 0.6 + 1.2 * rand(), h * sin], 0.6 + 0.5 * rand(), size, tint, 1.5);
    }
  }

  rocks(x: number, z: number, tone: number, count: number, r = 1): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const h = (1.5 + 3.5 * rand()) * Math.min(1.6, 0.6 + 0.4 * r);
      const size = (0.16 + 0.22 * rand()) * Math.min(1.8, 0.7 + 0.3 * r);
      const at: Xyz = [x + 0.3 * r * cos, 0.2, z + 0.3 * r * sin];
      this.spawn(at, [h * cos, 5 + 5 * rand(), h * sin], 0.9 + 0.5 * rand(), size, shaded(tint, 0.75, 0.5), 22);
    }
  }

  smoke(x: number, z: number, r: number, tone = 0x8a7c66, count = 14): void {
    const tint = tintOf(tone);
    for (let n = this.room(count); n > 0; n--) {
      const a = 2 * Math.PI * rand();
      const d = r * Math.sqrt(rand());
      const [cos, sin] = [Math.cos(a), Math.sin(a)];
      const size = (0.45 + 0.45 * rand()) * Math.min(1.8, 0.6 + 0.25 * r);
      const at: Xyz = [x + d * cos, 0.25 + 0.5 * rand(), z + d * sin];
      const v: Xyz = [(0.4 + 0.6 * rand()) * cos, 0.35 + 0.6 * rand(), (0.4 + 0.6 * rand()) * sin];
      this.spawn(at, v, 1.3 + rand(), size, shaded(tint, 0.85, 0.3), -0.25);
    }
  }

  /** Spent cartridges. */
  shells(x: number, y: number, z: number, dx: number, dz: number, count = 1): void {
    const tint = tintOf(0xd8a848);
    for (let n = this.room(count); n > 0; n--) {
      const k = 2 + 1.6 * rand();
      const v: Xyz = [dx * k + 1.2 * (rand() - 0.5), 2.4 + 1.8 * rand(), dz * k + 1.2 * (rand() - 0.5)];
      this.spawn([x, y, z], v, 0.55 + 0.3 * rand(), 0.07, tint, 16);
    }
  }

  // Shapes on the ground and in the air

  explosion(x: number, z: number, r: number, tone = 0xffa040): void {
    explosion(this, x, z, r, tone);
  }
  ring(x: number, z: number, tone: number, r = 2, seconds = 0.8): void {
    ringAt(this, x, 0.12, z, tone, r, seconds);
  }
  ringAt(x: number, y: number, z: number, tone: number, r = 2, seconds = 0.8): void {
    ringAt(this, x, y, z, tone, r, seconds);
  }
  swing(x: number, z: number, yaw: number, size: number, tone = 0xffffff, y = 0.7): void {
    swing(this, x, z, yaw, size, tone, y);
  }
  crescent(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    tone: number,
    r: number,
    speed = 16,
    land?: () => void,
  ): void {
    crescent(this, [x0, y0, z0], [x1, y1, z1], tone, r, speed, land);
  }
  crack(x: number, z: number, r: number): void {
    crackAt(this, x, 0.05, z, r);
  }
  pour(x: number, y: number, z: number, x1: number, z1: number, wait = 0, r = 0.16, land?: () => void): void {
    pour(this, [x, y, z], x1, z1, wait, r, land);
  }
  slick(x: number, z: number, r: number): void {
    slick(this, x, z, r);
  }
  flash(x: number, y: number, z: number, tone: number, r = 0.4, sparks = 0): void {
    flash(this, x, y, z, tone, r, sparks);
  }
  warn(x: number, z: number, r: number, seconds: number, tone = 0xff3020): () => void {
    return warn(this, x, z, r, seconds, tone);
  }
  warnCone(
    x: number,
    z: number,
    yaw: number,
    reach: number,
    half: number,
    seconds: number,
    tone = 0xff3020,
  ): () => void {
    return warnCone(this, x, z, yaw, reach, half, seconds, tone);
  }
  warnLine(
    x0: number,
    z0: number,
    x1: number,
    z1: number,
    width: number,
    seconds: number,
    tone = 0xff3020,
  ): () => void {
    return warnLine(this, x0, z0, x1, z1, width, seconds, tone);
  }
  shock(x: number, z: number, r: number, tone = 0xffd090, dustTone = 0x9a8a70): void {
    shock(this, x, z, r, tone, dustTone);
  }
  beam(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number): void {
    beam(this, [x0, y0, z0], [x1, y1, z1]);
  }
  lightning(x0: number, z0: number, x1: number, z1: number, y = 0.9): void {
    lightning(this, x0, z0, x1, z1, y);
  }
  thunder(x: number, z: number, high = 26): void {
    thunder(this, x, z, high);
  }

  // Shots

  projectile(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    tone: number,
    size = 0.12,
    speed = 26,
    arc = 0,
    options: ShotOptions = {},
  ): void {
    projectile(this, [x0, y0, z0], [x1, y1, z1], tone, size, speed, arc, options);
  }
  fireball(
    x0: number,
    y0: number,
    z0: number,
    x1: number,
    y1: number,
    z1: number,
    tone: number,
    r = 0.3,
    speed = 14,
    arc = 0.5,
    land?: () => void,
  ): void {
    fireball(this, [x0, y0, z0], [x1, y1, z1], tone, r, speed, arc, land);
  }
  missile(
    x0: number,
    y0: number,
    z0: number,
    dx: number,
    dz: number,
    x1: number,
    z1: number,
    delay = 0,
    side = 1,
    r = 2.5,
    land?: () => void,
  ): void {
    missile(this, [x0, y0, z0], dx, dz, x1, z1, delay, side, r, land);
  }
  blast(x: number, z: number, r: number, tone = 0xff7a1a): void {
    blast(this, x, z, r, tone);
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
    this.frustum = frustum;
    this.seen = false;
    this.shots = 0;
    this.stepParticles(dt);
    stepShots(this, dt);
    stepShapes(this, dt);
    stepWarnings(this, dt);
    stepBeams(this, dt);
    this.seen ||= this.shots > 0;
    if (this.texts.update(dt, width, height)) this.seen = true;
  }

  onScreen({ x, y, z }: { x: number; y: number; z: number }, radius: number): boolean {
    if (!this.frustum) return true;
    sphere.center.set(x, y, z);
    sphere.radius = radius;
    return this.frustum.intersectsSphere(sphere);
  }

  private stepParticles(dt: number): void {
    const { pData, parts, soft } = this;
    let kept = 0;
    for (const part of pData) {
      if (soft && part.t === 0 && soft(part)) continue;
      part.t += dt;
      if (part.t >= part.life) continue;
      pData[kept] = part;
      part.vy -= part.grav * dt;
      part.x += part.vx * dt;
      part.y += part.vy * dt;
      part.z += part.vz * dt;
      if (part.y < 0.05) {
        part.y = 0.05;
        part.vy *= -0.3;
        part.vx *= 0.7;
        part.vz *= 0.7;
      }
      part.rot += 8 * dt;
      const size = part.s * (1 - part.t / part.life);
      setInstanceYawed(parts, kept, part.x, part.y, part.z, part.rot, size);
      parts.setColorAt(kept, color.setRGB(part.tint[0], part.tint[1], part.tint[2]));
      this.seen ||= this.onScreen(part, size);
      kept++;
    }
    pData.length = kept;
    commitInstances(parts, kept);
  }
}

/** No two pieces are of the same shade. */
function shaded([r, g, b]: Tint, from: number, more: number): Tint {
  const k = from + more * rand();
  return [r * k, g * k, b * k];
}

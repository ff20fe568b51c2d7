import {
  CanvasTexture,
  Color,
  CylinderGeometry,
  DoubleSide,
  type Frustum,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type Scene,
  Sphere,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
} from 'three';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';

/** An army on its way to the city: dust over the road, and the banners at its head. */

const ROAD = 100;
const FROM = CITY_RADII.wallR + 125;
const TO = CITY_RADII.wallR + 30;
const PUFFS = 26;
const LOW_PUFFS = 14;
const FLAGS = 5;
/** Half of the column's length. */
const SPREAD = 8;
const DUST = 0xcdb183;
const CLOTH = 0xc8352a;
const POLE = 0x3a2a1a;

const BLOTS = [
  [32, 34, 30, 0.75],
  [22, 28, 16, 0.4],
  [42, 26, 15, 0.35],
  [34, 44, 14, 0.3],
] as const;

function dustPuffTexture(): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 64;
  const pen = canvas.getContext('2d');
  if (pen) {
    for (const [x, y, r, a] of BLOTS) {
      const blot = pen.createRadialGradient(x, y, 0, x, y, r);
      blot.addColorStop(0, `rgba(255,255,255,${a})`);
      blot.addColorStop(0.6, `rgba(255,255,255,${0.45 * a})`);
      blot.addColorStop(1, 'rgba(255,255,255,0)');
      pen.fillStyle = blot;
      pen.fillRect(0, 0, 64, 64);
    }
  }
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

interface Puff {
  readonly s: Sprite;
  /** Place along and across the column. */
  u: number;
  v: number;
  age: number;
  life: number;
  size: number;
  rise: number;
}

interface Flag {
  readonly g: Group;
  readonly v: number;
  readonly u: number;
  readonly ph: number;
  readonly h: number;
}

function respawn(puff: Puff, share = 0): void {
  puff.u = SPREAD * (2 * Math.random() - 1);
  puff.v = 2 * Math.random() - 1;
  puff.life = 2.6 + 2.2 * Math.random();
  puff.age = share * puff.life;
  puff.size = 9 + 9 * Math.random();
  puff.rise = 4 + 6 * Math.random();
}

export class MarchingColumn {
  private readonly group = new Group();
  private readonly puffs: readonly Puff[];
  private readonly flags: readonly Flag[];
  private readonly flagMat = new MeshBasicMaterial({ color: CLOTH, transparent: true, opacity: 0, side: DoubleSide });
  private readonly poleMat = new MeshBasicMaterial({ color: POLE, transparent: true, opacity: 0 });
  private readonly sphere = new Sphere();
  private readonly dir = polarPoint(1, ROAD);
  private readonly tint = new Color();
  private want: number | null = null;
  private alpha = 0;
  private p = 0;
  private time = 0;
  private lit = -1;
  private shown = PUFFS;

  constructor(scene: Scene, low: boolean) {
    const material = new SpriteMaterial({ map: dustPuffTexture(), color: DUST, depthWrite: false, opacity: 0 });
    this.puffs = Array.from({ length: PUFFS }, () => {
      const s = new Sprite(material.clone());
      s.renderOrder = 2;
      const puff: Puff = { s, u: 0, v: 0, age: 0, life: 1, size: 1, rise: 0 };
      respawn(puff, Math.random());
      return puff;
    });
    const pole = new CylinderGeometry(0.09, 0.09, 5, 5).translate(0, 2.5, 0);
    const cloth = new PlaneGeometry(1.7, 1.05).translate(0.85, 4.35, 0);
    this.flags = Array.from({ length: FLAGS }, (_, k) => {
      const g = new Group().add(new Mesh(pole, this.poleMat), new Mesh(cloth, this.flagMat));
      const v = ((k + 0.5) / FLAGS) * 2 - 1 + 0.25 * (Math.random() - 0.5);
      const u = -SPREAD * (0.05 + 0.8 * Math.random());
      return { g, v, u, ph: 6 * Math.random(), h: 0.8 + 0.45 * Math.random() };
    });
    this.group.add(...this.puffs.map(({ s }) => s), ...this.flags.map(({ g }) => g));
    this.group.visible = false;
    scene.add(this.group);
    this.setLow(low);
  }

  setLow(on: boolean): void {
    this.shown = on ? LOW_PUFFS : PUFFS;
    this.puffs.forEach(({ s }, i) => {
      s.visible = i < this.shown;
    });
  }

  /** How far it has come, 0 to 1; null once nobody comes. */
  set(progress: number | null): void {
    this.want = progress === null ? null : clamp(progress, 0, 1);
    if (this.want !== null && this.alpha === 0) this.p = this.want;
  }

  live(frustum: Frustum): boolean {
    return this.group.visible && frustum.intersectsSphere(this.sphere);
  }

  update(dt: number, daylight = 1): void {
    const { want, dir } = this;
    this.alpha = clamp(this.alpha + (want === null ? -1.2 : 0.8) * dt, 0, 1);
    this.group.visible = want !== null || this.alpha > 0;
    if (!this.group.visible) return;
    this.time += dt;
    this.light(daylight);
    if (want !== null) this.p += (want - this.p) * Math.min(1, 2 * dt);
    const far = FROM + (TO - FROM) * this.p;
    const half = 10 + 6 * this.p;
    this.sphere.center.set(far * dir[0], 4, far * dir[1]);
    this.sphere.radius = half + 8;
    for (let i = 0; i < this.shown; i++) this.roll(this.puffs[i] as Puff, far, half, dt);
    this.march(far, half);
  }

  private light(daylight: number): void {
    const lit = Math.round((0.3 + 0.7 * clamp(daylight, 0, 1)) * 50) / 50;
    if (lit === this.lit) return;
    this.lit = lit;
    this.tint.set(DUST).multiplyScalar(lit);
    for (const { s } of this.puffs) s.material.color.copy(this.tint);
    this.flagMat.color.set(CLOTH).multiplyScalar(lit);
    this.poleMat.color.set(POLE).multiplyScalar(lit);
  }

  private roll(puff: Puff, far: number, half: number, dt: number): void {
    puff.age += dt;
    if (puff.age >= puff.life) respawn(puff);
    const n = puff.age / puff.life;
    const { s, u, v } = puff;
    const [along, across] = [far + u - 1.5 * n, half * v];
    const size = puff.size * (0.55 + 0.75 * n) * (0.85 + 0.5 * this.p);
    const [dx, dz] = this.dir;
    s.position.set(along * dx - across * dz, 0.32 * size + n * puff.rise, along * dz + across * dx);
    s.scale.set(size, 0.8 * size, 1);
    s.material.opacity = Math.sin(Math.PI * n) * this.alpha * (0.6 + 0.35 * this.p) * (1 - 0.35 * Math.abs(v));
  }

  /** Seen from afar the banners are larger, so that they can be told. */
  private march(far: number, half: number): void {
    const { p, time } = this;
    const [dx, dz] = this.dir;
    this.flagMat.opacity = this.poleMat.opacity = 0.95 * this.alpha * clamp(3 * (p - 0.12), 0, 1);
    const s = 1.3 + 0.9 * (1 - p);
    for (const { g, u, v, ph, h } of this.flags) {
      const [along, across] = [far + u, 0.7 * half * v];
      g.position.set(along * dx - across * dz, 0.25 * Math.abs(Math.sin(3.1 * time + ph)), along * dz + across * dx);
      g.rotation.set(0, Math.atan2(-dx, -dz) + 0.25 * Math.sin(1.7 * time + ph), 0.05 * Math.sin(2.3 * time + ph));
      g.scale.set(s, s * h, s);
    }
  }
}

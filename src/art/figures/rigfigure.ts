import { type BufferGeometry, Color, Group, type Material, type Mesh, MeshLambertMaterial } from 'three';
import { clamp, TAU } from '../../core/math';
import type { Clip, MotionRecord } from '../models/motion';
import { type ClipImpact, ClipPlayer } from './clipplayer';
import type { BlowInfo, RigFighter } from './fighter';
import { bossMesh, bossPose, stepPhase } from './motion';

/** A boss of a battle with bones and clips: it walks, winds up, strikes, roars and falls. */

/** Seconds of a clip in a real one. */
const RIG_CLIP_SPEED = 1.15;
const TWITCH_S = 0.22;
/** Blows that follow closer show no twitch of their own. */
const TWITCH_PAUSE_S = 0.5;
const RAGE = new Color(0xff2a10);

/** How a kind of figure carries itself. */
export interface RigManner {
  /** How quickly it turns to where it should look. */
  readonly turn: number;
  readonly breath: number;
  readonly twitch: number;
}
const BEAST: RigManner = { turn: 6, breath: 0.016, twitch: 0.06 };

const turnBetween = (from: number, to: number): number => {
  const turn = (to - from) % TAU;
  if (turn > Math.PI) return turn - TAU;
  return turn < -Math.PI ? turn + TAU : turn;
};

interface RigLook {
  readonly scale: number;
  /** How high it flies. */
  readonly lift: number;
  /** Its own, since it shows rage and pain. */
  readonly material: Material;
  readonly manner: RigManner;
}

export class RigBody extends Group implements RigFighter {
  readonly mesh: Mesh;
  readonly m: MotionRecord;
  readonly clip: ClipPlayer;
  /** Carries the body's own way of turning; the group's yaw stays what the battle gave it. */
  readonly turn = new Group();
  barY = 0;
  skillFx: readonly [number, number] = [0xffb060, 0xff8040];
  dead = false;
  onImpact: ((impact: ClipImpact, tx: number, tz: number) => void) | null = null;
  onRoar: (() => void) | null = null;
  stride?: number;
  moved?: number;
  protected t = 10 * Math.random();
  /** 0 to 1: how far it is enraged, and how fresh its last wound is. */
  protected rageK = 0;
  protected pain = 0;
  private yaw: number | null = null;
  private ph = 0;
  private hurtT = 1;
  private rageOn = false;
  private tx = 0;
  private tz = 0;

  constructor(
    geometry: BufferGeometry,
    private readonly look: RigLook,
  ) {
    super();
    this.mesh = bossMesh(geometry, look.material);
    this.m = geometry.userData.motion;
    this.clip = new ClipPlayer(this.mesh, this.m);
    this.clip.onImpact = (impact) => this.onImpact?.(impact, this.clip.tx, this.clip.tz);
    this.mesh.rotation.order = 'YXZ';
    this.mesh.castShadow = true;
    this.mesh.scale.setScalar(look.scale);
    this.turn.add(this.mesh);
    this.add(this.turn);
  }

  /** The attack under way, while it can still be dodged. */
  protected get swung(): Clip | null {
    const { clip } = this.clip;
    return !clip || clip.hold || clip === this.m.atk?.roar ? null : clip;
  }

  get blow(): BlowInfo | null {
    const { swung } = this;
    if (!swung) return null;
    const left = swung.hit * swung.dur - this.clip.u;
    return left > 0 ? { at: left / RIG_CLIP_SPEED, heavy: this.clip.heavy } : null;
  }

  get busy(): boolean {
    return this.blow !== null;
  }

  aim(x: number, z: number): void {
    this.tx = x;
    this.tz = z;
  }

  strike(heavy?: boolean): boolean {
    return !this.dead && !this.busy && this.clip.swing(this.tx, this.tz, heavy);
  }

  roar(): number {
    const roar = this.m.atk?.roar;
    if (this.dead || !roar) return -1;
    this.clip.play(roar);
    return (roar.hit * roar.dur) / RIG_CLIP_SPEED;
  }

  rage(): void {
    this.rageOn = true;
  }

  hurt(): void {
    if (!this.dead && this.hurtT > TWITCH_PAUSE_S) this.hurtT = 0;
  }

  play(_name: string): void {
    if (this.dead) return;
    this.dead = true;
    const die = this.m.atk?.die;
    if (die) this.clip.play(die);
  }

  advance(dt: number): void {
    const { mesh, clip, m, look } = this;
    const { scale, lift, manner } = look;
    this.t += dt;
    if (this.yaw === null) {
      this.yaw = this.rotation.y;
      if (this.roar() >= 0) this.onRoar?.();
    }
    this.yaw += turnBetween(this.yaw, this.rotation.y) * Math.min(1, manner.turn * dt);
    this.turn.rotation.y = this.yaw - this.rotation.y;
    clip.step(RIG_CLIP_SPEED * dt, dt);
    mesh.position.set(0, lift, 0);
    mesh.rotation.set(0, 0, 0);
    mesh.scale.setScalar(scale);
    const walk = this.dead ? 0 : (this.stride ?? 0);
    if (this.stride !== undefined) {
      this.ph = stepPhase(m, this.ph, this.moved ?? 0, scale, dt, walk);
      this.moved = 0;
    }
    const { still } = clip;
    const live = 1 - still;
    bossPose(mesh, m, this.ph, walk, this.t, scale, still);
    clip.apply(scale);
    mesh.scale.y *= 1 + manner.breath * Math.sin(1.7 * this.t) * live;
    this.hurtT += dt;
    this.pain = Math.max(0, 1 - this.hurtT / TWITCH_S);
    mesh.rotation.z += manner.twitch * this.pain * live;
    if (this.rageOn) this.rageK = Math.min(1, this.rageK + 1.5 * dt);
  }
}

/** One of the great monsters; it walks to its foes. */
export class RigFigure extends RigBody {
  private readonly mat: MeshLambertMaterial;

  constructor(geometry: BufferGeometry, scale: number, lift: number, color: number) {
    const material = new MeshLambertMaterial({ vertexColors: true });
    super(geometry, { scale, lift, material, manner: BEAST });
    this.mat = material;
    this.stride = 0;
    this.moved = 0;
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    const { min, max } = geometry.boundingBox ?? { min: { x: 0, z: 0 }, max: { x: 0, y: 0, z: 0 } };
    this.barY = max.y * scale + lift + 0.5;
    this.userData.rad = clamp(0.62 * scale * Math.max(-min.x, max.x, -min.z, max.z), 1.3, 3);
    const { heavy, light } = this.m.atk ?? {};
    const strong = heavy?.fx?.color ?? color;
    this.skillFx = [strong, light?.fx?.color ?? strong];
  }

  override play(name: string): void {
    super.play(name);
    this.stride = 0;
  }

  override advance(dt: number): void {
    super.advance(dt);
    const live = 1 - this.clip.still;
    const glow = 0.14 * this.pain + this.rageK * live * (0.06 + 0.04 * Math.sin(6 * this.t));
    this.mat.emissive.copy(RAGE).multiplyScalar(glow);
  }
}

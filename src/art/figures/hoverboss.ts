import { type BufferGeometry, type Camera, CircleGeometry, Group, Mesh, PointLight } from 'three';
import { RIGHT_ANGLE } from '../models/kit';
import type { Act, ActPlayer, ActStep, BossSkin } from './acts';
import { lightFromViewer, mistMesh, shadowDisc } from './hover';

/** A boss that hovers: a robe over mist, a torso with a head and two arms, and a light of its own. */

/** What moves in all of them; arms turn at the shoulder about `x` and `z`. */
export type HoverPose =
  'lift' | 'squash' | 'twist' | 'lean' | 'nod' | 'rx' | 'rz' | 'lx' | 'lz' | 'glow' | 'spin' | 'orb';

export interface HoverLook {
  readonly mist: { readonly color: number; readonly opacity: number; readonly size: number; readonly turn: number };
  readonly shadow: number;
  /** Height of the head above the waist, and how far the shoulders are from the middle. */
  readonly neck: number;
  readonly shoulder: number;
  /** How far it floats up and down, and how fast it does, turns and nods, in radians a second. */
  readonly float: number;
  readonly pace: { readonly float: number; readonly turn: number; readonly nod: number; readonly glow: number };
  /** Its colour while a hit shows. */
  readonly flash: number;
  readonly light: {
    readonly color: number;
    readonly power: number;
    readonly reach: number;
    readonly high: number;
    /** Its height before whoever looks at the boss. */
    readonly before: number;
    /** It flares while the boss glows more than that. */
    readonly flares: number;
  };
}

type HoverParts = Readonly<Record<'lower' | 'upper' | 'head' | 'armR' | 'armL', BufferGeometry>>;

const disc = new CircleGeometry(1, 24).rotateX(-RIGHT_ANGLE);

export abstract class HoverBoss<P extends string> extends Group {
  protected readonly torso = new Group();
  protected readonly float = new Group();
  protected readonly armR = new Group();
  protected readonly armL = new Group();
  private readonly head: Mesh;
  private readonly mist: ReturnType<typeof mistMesh>;
  private readonly lamp: PointLight | null;

  /** `light`: it lights what is near. */
  constructor(
    parts: HoverParts,
    private readonly look: HoverLook,
    protected readonly skin: BossSkin,
    protected readonly acts: ActPlayer<HoverPose | P>,
    light: boolean,
  ) {
    super();
    const { torso, float, armR, armL } = this;
    const { mist } = look;
    this.mist = mistMesh(mist.color, mist.opacity, mist.size);
    this.add(shadowDisc(disc, look.shadow), this.mist, float);
    this.put(parts.lower, float).onBeforeRender = (_renderer, _scene, camera) => this.tick(camera);
    torso.position.y = 2;
    torso.rotation.order = 'YXZ';
    float.add(torso);
    this.put(parts.upper, torso);
    this.head = this.put(parts.head, torso, look.neck);
    armR.position.set(0, 1.35, look.shoulder);
    armL.position.set(0, 1.35, -look.shoulder);
    torso.add(armR, armL);
    this.put(parts.armR, armR);
    this.put(parts.armL, armL);
    const { color, power, reach, high } = look.light;
    this.lamp = light ? new PointLight(color, power, reach, 1.6) : null;
    if (!this.lamp) return;
    this.lamp.position.set(2.4, high, 0);
    this.add(this.lamp);
  }

  protected put(part: BufferGeometry, parent: Group | Mesh, y = 0): Mesh {
    const mesh = new Mesh(part, this.skin.material);
    mesh.castShadow = true;
    mesh.position.y = y;
    parent.add(mesh);
    return mesh;
  }

  get dead(): boolean {
    return this.acts.dead;
  }

  get busy(): boolean {
    return this.acts.busy;
  }

  get blow(): { readonly at: number; readonly heavy: boolean } | null {
    return this.acts.blow;
  }

  play(act: Act): void {
    if (this.acts.play(act) && act === 'die') this.shed();
  }

  strike(heavy?: boolean): boolean {
    return this.acts.strike(heavy);
  }

  hurt(): void {
    this.acts.hurt();
  }

  /** It dies: what circles it begins to fall. */
  protected abstract shed(): void;
  /** Moves what no other has; the body has its pose. */
  protected abstract move(step: ActStep<HoverPose | P>): void;

  tick(camera?: Camera): void {
    const step = this.acts.step();
    if (!step) return;
    this.pose(step);
    this.move(step);
    this.shine(step, camera);
  }

  private pose({ pose, life, flash, time }: ActStep<HoverPose>): void {
    const { float, torso, head, armR, armL, skin, look } = this;
    const { pace } = look;
    const idle = (swing: number, speed: number, ahead = 0): number => life * swing * Math.sin(speed * time + ahead);
    pose.lift += idle(look.float, pace.float);
    pose.twist += idle(0.06, pace.turn);
    pose.nod += idle(0.04, pace.nod) + 0.2 * flash * life;
    pose.lean += 0.16 * flash * life;
    pose.lz += idle(0.05, pace.float, 0.8);
    pose.rz += idle(0.03, pace.float, 1.6);
    skin.flash.value.setHex(look.flash).multiplyScalar(0.3 * flash);
    skin.glow.value = Math.max(0, pose.glow * (0.85 + 0.15 * Math.sin(pace.glow * time)));
    float.position.y = pose.lift;
    float.scale.y = 1 - pose.squash;
    torso.rotation.set(0, pose.twist, pose.lean);
    head.rotation.z = pose.nod;
    armR.rotation.set(pose.rx, 0, pose.rz);
    armL.rotation.set(pose.lx, 0, pose.lz);
  }

  private shine({ pose, life, time, dt }: ActStep<HoverPose>, camera?: Camera): void {
    const { lamp, mist, look } = this;
    mist.material.opacity = look.mist.opacity * life * (0.85 + 0.15 * Math.sin(1.1 * time));
    mist.rotation.y += look.mist.turn * dt;
    if (!lamp) return;
    const { power, flares, before } = look.light;
    lamp.intensity = power * (0.25 + 0.75 * life) * (pose.glow > flares ? 1.4 : 1);
    if (camera) lightFromViewer(this, lamp, camera, before);
  }
}

import { type Bone, Matrix4, type Mesh, SkinnedMesh, Vector3 } from 'three';
import { ease } from '../../core/math';
import { BODY_CHANNELS, type Clip, type ClipFx, type MotionRecord, type Track } from '../models/motion';

/** Where a blow lands, and what it is. */
export interface ClipImpact {
  readonly fx: ClipFx | null;
  readonly at: Vector3;
  readonly heavy: boolean;
  readonly clip: Clip;
}

const FADE = 0.16;
/** An attack that comes unannounced starts so shortly before its blow. */
const LATE_START = 0.14;
/** A wind-up waits so long for its attack before it is given up. */
const PATIENCE = 0.4;
const HOLD_RISE = 0.6;

export function sampleTrack(track: Track | undefined, at: number): number {
  const first = track?.[0];
  if (!track || !first) return 0;
  if (at <= first[0]) return first[1];
  for (let i = 1; i < track.length; i++) {
    const [tb, vb] = track[i] ?? first;
    if (tb < at) continue;
    const [ta, va] = track[i - 1] ?? first;
    const s = (at - ta) / (tb - ta);
    return va + (vb - va) * ease(s);
  }
  return track.at(-1)?.[1] ?? 0;
}

const bind = new Matrix4();

/** Plays the attacks, the roar and the death of one boss, and says when a blow lands. */
export class ClipPlayer {
  clip: Clip | null = null;
  heavy = false;
  /** Seconds into the clip. */
  u = 0;
  /** Wound up, and held short of the blow until the game strikes. */
  wait = false;
  /** Strikes so far. */
  n = 0;
  /** Seconds for which a heavy blow freezes the figure. */
  stop = 0;
  tx = 0;
  tz = 0;
  onImpact: ((impact: ClipImpact) => void) | null = null;
  private hitDone = false;
  private idle = 0;
  private fade = 0;
  private readonly bones: readonly Bone[];
  private readonly cur: Float32Array;
  private readonly from: Float32Array;
  private readonly val: Float32Array;

  constructor(
    readonly mesh: Mesh,
    readonly m: MotionRecord,
  ) {
    this.bones = mesh instanceof SkinnedMesh ? mesh.skeleton.bones : [];
    const size = 3 * this.bones.length + BODY_CHANNELS.length + m.ch.length;
    this.cur = new Float32Array(size);
    this.from = new Float32Array(size);
    this.val = new Float32Array(size);
  }

  get busy(): boolean {
    return this.clip !== null || this.fade > 0;
  }

  /** How far a held pose has stilled the body, 0 to 1. */
  get still(): number {
    return this.clip?.hold ? Math.min(1, this.u / HOLD_RISE) : 0;
  }

  private next(heavy?: boolean): readonly [Clip, boolean] | null {
    const { atk } = this.m;
    if (!atk) return null;
    const strong = heavy ?? this.n % atk.every === atk.every - 1;
    return [strong ? atk.heavy : atk.light, strong];
  }

  reset(): void {
    this.clip = null;
    this.wait = false;
    this.fade = this.stop = this.n = 0;
    this.cur.fill(0);
  }

  start(clip: Clip, heavy: boolean, u: number, wait: boolean): void {
    this.from.set(this.cur);
    this.fade = this.cur.some((value) => value !== 0) ? 1 : 0;
    this.clip = clip;
    this.heavy = heavy;
    this.u = u;
    this.wait = wait;
    this.hitDone = false;
    this.idle = 0;
  }

  abort(): void {
    this.from.set(this.cur);
    this.fade = 1;
    this.clip = null;
    this.wait = false;
  }

  /** Winds up in time for the game's next attack, `cooldown` seconds from now. */
  prime(cooldown: number, hasTarget: boolean, dt: number, heavy?: boolean): void {
    const { clip } = this;
    const ready = hasTarget && cooldown > 0;
    if (clip && this.wait) {
      if (!ready) {
        this.idle += dt;
        if (this.idle > PATIENCE) this.abort();
        return;
      }
      const hit = clip.hit * clip.dur;
      this.idle = 0;
      this.u = Math.min(hit - 0.001, Math.max(this.u, hit - cooldown));
      return;
    }
    if (!ready || (clip && (!this.hitDone || clip.hold))) return;
    const next = this.next(heavy);
    if (!next) return;
    const hit = next[0].hit * next[0].dur;
    if (cooldown <= hit) this.start(...next, hit - cooldown, true);
  }

  /** The game strikes now. */
  fire(tx: number, tz: number, heavy?: boolean): void {
    const next = this.next(heavy);
    if (!next || this.clip?.hold) return;
    this.tx = tx;
    this.tz = tz;
    if (this.clip && this.wait) {
      this.u = this.clip.hit * this.clip.dur;
      this.wait = false;
      this.heavy = heavy ?? this.heavy;
      this.impact(this.clip);
    } else this.start(...next, Math.max(0, next[0].hit * next[0].dur - LATE_START), false);
    this.n++;
  }

  /** A whole attack from its beginning; false when the figure has none. */
  swing(tx: number, tz: number, heavy?: boolean): boolean {
    const next = this.next(heavy);
    if (!next || this.clip?.hold) return false;
    this.tx = tx;
    this.tz = tz;
    this.start(...next, 0, false);
    this.n++;
    return next[1];
  }

  /** A roar or a death: nothing is struck. */
  play(clip: Clip, u = 0): void {
    this.start(clip, false, u, false);
    this.hitDone = true;
  }

  private impact(clip: Clip): void {
    this.hitDone = true;
    if (!this.onImpact) return;
    const fx = clip.fx ?? null;
    const at = new Vector3();
    if (fx) this.point(fx.bone, fx.p, at);
    else this.mesh.getWorldPosition(at);
    this.onImpact({ fx, at, heavy: this.heavy, clip });
  }

  /** Where a point of the resting model is now, carried along by a bone. */
  point(bone: string, [x, y, z]: readonly [number, number, number], out: Vector3): Vector3 {
    const { mesh, m } = this;
    mesh.updateWorldMatrix(true, true);
    out.set(x, y, z).multiplyScalar(m.s);
    const index = this.bones.findIndex(({ name }) => name === bone);
    const carrier = this.bones[index];
    const rest = mesh instanceof SkinnedMesh ? mesh.skeleton.boneInverses[index] : undefined;
    if (!carrier || !rest) return out.applyMatrix4(mesh.matrixWorld);
    return out.applyMatrix4(bind.multiplyMatrices(carrier.matrixWorld, rest));
  }

  /** `dt` is the clip's time, `realDt` the time for which a blow freezes it. */
  step(dt: number, realDt = dt): void {
    if (this.stop > 0) {
      this.stop -= realDt;
      return;
    }
    this.fade = Math.max(0, this.fade - dt / FADE);
    const { clip } = this;
    if (!clip || this.wait) return;
    this.u += dt;
    if (clip.hold) this.u = Math.min(this.u, clip.dur);
    if (!this.hitDone && this.u >= clip.hit * clip.dur) this.impact(clip);
    if (!clip.hold && this.u >= clip.dur) this.clip = null;
  }

  private sample(): void {
    const { val, clip, bones, m } = this;
    val.fill(0);
    if (!clip) return;
    const at = Math.min(1, this.u / clip.dur);
    for (let i = 1; i < bones.length; i++) {
      const turns = clip.bones?.[bones[i]?.name ?? ''];
      if (!turns) continue;
      val[3 * i] = sampleTrack(turns.x, at);
      val[3 * i + 1] = sampleTrack(turns.y, at);
      val[3 * i + 2] = sampleTrack(turns.z, at);
    }
    let k = 3 * bones.length;
    for (const channel of BODY_CHANNELS) val[k++] = sampleTrack(clip.body?.[channel], at);
    for (const channel of m.ch) val[k++] = sampleTrack(clip.morph?.[channel], at);
  }

  /** Lays the clip over the body's pose of this frame. */
  apply(scale: number): void {
    this.sample();
    const { val, from, cur, bones, mesh, m } = this;
    if (this.fade > 0) {
      const e = this.fade * this.fade * (3 - 2 * this.fade);
      for (let i = 0; i < val.length; i++) val[i] = (val[i] ?? 0) * (1 - e) + (from[i] ?? 0) * e;
    }
    cur.set(val);
    for (let i = 1; i < bones.length; i++) {
      bones[i]?.rotation.set(val[3 * i] ?? 0, val[3 * i + 1] ?? 0, val[3 * i + 2] ?? 0);
    }
    const k = 3 * bones.length;
    const unit = m.s * scale;
    const { position, rotation } = mesh;
    const ahead = (val[k] ?? 0) * unit;
    position.x += Math.cos(rotation.y) * ahead;
    position.z -= Math.sin(rotation.y) * ahead;
    position.y += (val[k + 1] ?? 0) * unit;
    rotation.z += val[k + 2] ?? 0;
    rotation.x += val[k + 3] ?? 0;
    rotation.y += val[k + 4] ?? 0;
    const influences = mesh.morphTargetInfluences;
    if (influences) {
      for (let i = 0; i < m.ch.length; i++) {
        influences[i] = (influences[i] ?? 0) + (val[k + BODY_CHANNELS.length + i] ?? 0);
      }
    }
  }
}

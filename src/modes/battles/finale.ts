/*
 * Plays a dying fighter's last fall frame by frame, from the blow until the body lies still. The
 * constructor fixes the direction, resets the body's pose and sets off the opening effects; after
 * that step(dt) adds to age and works out the pose from it until done is set. A cut body stays in
 * its place while two clipped copies part from each other; a thrown or flung one travels through
 * slideTo and place, and a wall ends its slide for good. A separate function picks colours by the
 * kind of fighter.
 */
import { Group, type Object3D, Quaternion, Vector3 } from 'three';
import { crack, explosion, flash, ring, swing } from '../../art/combat/blows';
import type { EffectsEngine } from '../../art/combat/engine';
import { type CutawayMaterials, type FinisherKind, type Half, splitAngle } from '../../art/figures/cutaway';
import { LYING } from '../../art/figures/troops';
import type { CueName } from '../../art/sound/cues';
import { WHITE } from '../../core/color';
import type { ShowFighter } from './types';

/** The last fall of a battle: cut in two, thrown into the air, or flung along the ground. */

interface FinaleServices {
  readonly fx: EffectsEngine;
  /**
   * The start methods take sound and shake off this object and call them bare, so neither may rely
   * on this.
   */
  sound(cue: CueName): void;
  shake(amount: number): void;
  /** Colours of what sprays, and of what a cut lays open. */
  readonly gore: number;
  readonly inner: number;
  /** One more small cloud, if this frame has one left. */
  amb(): boolean;
  /** How far walls let a body slide. */
  keep(x0: number, z0: number, x1: number, z1: number): readonly [x: number, z: number];
}

interface FinaleLook {
  readonly weapon: string | undefined;
  /** Any number: tells which way to fall when nobody struck. */
  readonly side: number;
  readonly mats: CutawayMaterials | null;
  readonly fx: string;
}

interface HalfBody {
  readonly piv: Group;
  /** Axis about which it turns over, and the way it slides. */
  readonly axis: Vector3;
  readonly slide: Vector3;
  readonly up: boolean;
}

const DUST = 0x9a8a70;
const REST = 0.12;
const SPLIT = { from: 0.14, time: 0.62 } as const;
const LAUNCH = { time: 1.15, bounce: 0.28, far: 3.6, high: 4.2 } as const;
const FLING = { time: 0.32, far: 2.6, slide: 3.4 } as const;

const easeOut = (v: number): number => 1 - (1 - Math.min(1, v)) ** 2;
const flashOf = (fx: string): number =>
  fx === 'magic' || fx === 'bolt' ? 0xc080ff : fx === 'rocket' ? 0xff8a30 : 0xffe8b0;

/**
 * Shared scratch value; it is copied out at once, so several finales can run side by side.
 */
const spin = new Quaternion();

export class DeathFinale {
  age = 0;
  done = false;
  x: number;
  z: number;
  private readonly x0: number;
  private readonly z0: number;
  private readonly dx: number;
  private readonly dz: number;
  private readonly face: number;
  private hitWall = false;
  private landed = false;
  private puff = 0;
  private frame = 0;
  private halves: HalfBody[] = [];
  private readonly pivot: Vector3;
  readonly kind: FinisherKind;

  constructor(
    kind: FinisherKind,
    private readonly g: Object3D,
    private readonly body: Object3D,
    from: { readonly x: number; readonly z: number } | null,
    private readonly hitY: number,
    private readonly ctx: FinaleServices,
    private readonly look: FinaleLook,
  ) {
    // Without cutaway materials there are no halves to show, so a split becomes a launch.
    this.kind = kind === 'split' && !look.mats ? 'launch' : kind;
    const { x, z } = g.position;
    this.x = this.x0 = x;
    this.z = this.z0 = z;
    // Without a striker the angle comes from side: 0 gives 0.4 radians, 1 gives 2.5.
    const a = 2.1 * look.side + 0.4;
    const [dx, dz] = from ? [x - from.x, z - from.z] : [Math.cos(a), Math.sin(a)];
    const d = Math.hypot(dx, dz);
    // A striker on the very same spot gives no direction; dividing by zero would put NaN into the
    // positions, so the fall goes along +x.
    [this.dx, this.dz] = d > 1e-6 ? [dx / d, dz / d] : [1, 0];
    // Turns the body's own +x back towards the striker: with dx 1 and dz 0 this is half a turn.
    this.face = Math.atan2(this.dz, -this.dx);
    this.pivot = new Vector3(0, 0.8 * hitY, 0);
    body.position.y = 0;
    // Undoes any squash in height before the halves are copied from this pose; the absolute value
    // keeps a body mirrored in x upright.
    body.scale.y = Math.abs(body.scale.x);
    body.rotation.set(0, this.face, 0);
    if (this.kind === 'split') this.startSplit();
    else if (this.kind === 'launch') this.startLaunch();
    else this.startFling();
  }

  step(dt: number): void {
    if (this.done) return;
    this.age += dt;
    this.frame++;
    if (this.kind === 'split') this.stepSplit();
    else if (this.kind === 'launch') this.stepLaunch();
    else this.stepFling(dt);
  }

  // Cut in two

  private startSplit(): void {
    const { fx, gore, sound, shake } = this.ctx;
    const { x, z, hitY } = this;
    this.cut();
    swing(fx, x - 0.6 * this.dx, z - 0.6 * this.dz, Math.atan2(-this.dz, this.dx), 2.4, WHITE, hitY);
    flash(fx, x, hitY, z, WHITE, 0.9, 18);
    fx.burst(x, z, gore, 26, 5, 0.18, 0.8 * hitY);
    sound('reap');
    sound('kill');
    shake(0.25);
  }

  private cut(): void {
    const { look, dx, dz, pivot, g, body } = this;
    const { mats } = look;
    if (!mats) return;
    const a = (splitAngle(look.weapon) * Math.PI) / 180;
    const s = Math.abs(Math.round(look.side)) % 2 ? 1 : -1;
    // Leans from upright by the weapon's angle, sideways to the blow; at 0 degrees the cut is
    // level.
    const normal = new Vector3(-dz * Math.sin(a) * s, Math.cos(a), dx * Math.sin(a) * s).normalize();
    // The blow's share also keeps this from being zero: a level cut has no sideways part, and the
    // halves then part straight along the blow.
    const way = new Vector3(normal.x + 0.55 * dx, 0, normal.z + 0.55 * dz).normalize();
    // The order matters: movePlanes pairs each entry of halves with the plane of the same number.
    for (const half of [0, 1] as const) {
      const piv = new Group();
      const copy = mats.copy(body, half);
      copy.visible = true;
      // The upper half turns about the cut, the lower one about its feet.
      if (half === 0) {
        piv.position.copy(pivot);
        copy.position.sub(pivot);
      }
      piv.add(copy);
      g.add(piv);
      const slide = half === 0 ? way.clone() : way.clone().negate();
      // Up crossed with the slide gives a level axis; a positive turn about it tips the half over
      // the way it slides.
      this.halves.push({ piv, slide, up: half === 0, axis: new Vector3(0, 1, 0).cross(slide).normalize() });
    }
    this.normal = normal;
    body.visible = false;
    this.movePlanes();
  }
  /**
   * Field initialisers run before the constructor's body, so this doesn't overwrite what cut()
   * stores.
   */
  private normal = new Vector3(0, 1, 0);

  /** The cut travels with its half. */
  private movePlanes(): void {
    const { mats } = this.look;
    if (!mats) return;
    this.halves.forEach(({ piv, up }, i) => {
      const plane = mats.planes[i as Half];
      // negate() changes a vector in place, so the lower half works on a clone; otherwise the cut
      // would flip from frame to frame.
      const normal = up ? this.normal : this.normal.clone().negate();
      plane.setFromNormalAndCoplanarPoint(normal, up ? new Vector3() : this.pivot);
      // The plane is set up in the group's own space and then carried into the world; with an old
      // matrix the cut would lag behind its half.
      piv.updateWorldMatrix(true, false);
      plane.applyMatrix4(piv.matrixWorld);
    });
  }

  private stepSplit(): void {
    const { age, hitY, pivot, ctx } = this;
    // Nothing moves until 0.14 s, and the halves are down at 0.76 s. At 0.45 s open is 0.5 and e
    // 0.75, so the upper half has slid about 0.79 of its 1.05.
    const open = Math.max(0, (age - SPLIT.from) / SPLIT.time);
    const e = easeOut(open);
    for (const { piv, axis, slide, up } of this.halves) {
      const far = (up ? 1.05 : 0.3) * e;
      piv.quaternion.copy(spin.setFromAxisAngle(axis, (up ? LYING : 1.25) * e));
      piv.position.set(slide.x * far, up ? pivot.y + (0.32 - pivot.y) * e : 0, slide.z * far);
    }
    this.movePlanes();
    if (open > 0 && open < 1 && this.frame % 3 === 0 && ctx.amb()) {
      ctx.fx.burst(this.x, this.z, ctx.gore, 4, 1.5, 0.12, hitY * (0.9 - 0.5 * e));
    }
    if (open < 1) return;
    ctx.fx.dust(this.x, this.z, 0.9, 0x9a8a70, 14);
    ctx.fx.burst(this.x, this.z, ctx.gore, 12, 2.5, 0.14, 0.25);
    ctx.sound('thud');
    this.done = true;
  }

  // Thrown into the air

  private startLaunch(): void {
    const { fx, gore, sound, shake } = this.ctx;
    const { x, z, hitY, look } = this;
    if (look.fx === 'rocket') explosion(fx, x, z, 1.6);
    flash(fx, x, hitY, z, flashOf(look.fx), 0.8, 14);
    fx.burst(x, z, gore, 16, 4, 0.14, hitY);
    fx.dust(x, z, 0.9);
    sound('whoosh');
    sound('kill');
    shake(0.2);
  }

  private stepLaunch(): void {
    const { age, g, body, face, ctx } = this;
    const r = Math.min(1, age / LAUNCH.time);
    if (age < LAUNCH.time) {
      this.slideTo(LAUNCH.far * r);
      // A parabola with REST at both ends; halfway r * (1 - r) is 0.25, which gives the full 4.2
      // above REST.
      this.place(REST + 4 * LAUNCH.high * r * (1 - r));
      // One whole somersault plus the angle of lying, so it comes down in the pose that the bounce
      // goes on with.
      body.rotation.set(0.25 * Math.sin(9 * r), face + 1.2 * r, (2 * Math.PI + LYING) * easeOut(r));
      if (this.frame % 2 === 0 && ctx.amb()) ctx.fx.burst(this.x, this.z, 0xfff4d0, 2, 0.6, 0.12, g.position.y);
      return;
    }
    if (!this.landed) {
      this.land(1.1, 18);
      crack(ctx.fx, this.x, this.z, 0.7);
      ctx.shake(0.3);
    }
    const q = Math.min(1, (age - LAUNCH.time) / LAUNCH.bounce);
    body.rotation.set(0, face + 1.2, LYING);
    // Starts at REST, where the flight ended, is at about 0.4 halfway and sinks to -0.03, so there
    // is no jump at either end.
    this.place(q < 1 ? REST - 0.15 * q + 0.35 * Math.sin(Math.PI * q) : -0.03);
    this.done = q >= 1;
  }

  // Flung along the ground

  private startFling(): void {
    const { fx, gore, sound, shake } = this.ctx;
    const { x, z, hitY } = this;
    flash(fx, x, hitY, z, 0xfff0c0, 0.7, 12);
    fx.burst(x, z, gore, 18, 4, 0.16, hitY);
    ring(fx, x, z, WHITE, 1.6, 0.5);
    sound('slam');
    sound('kill');
    shake(0.35);
  }

  /**
   * A hop of 0.32 s covers 2.6, then one second of sliding adds 3.4. A body that met a wall during
   * the hop is done on the first frame after it.
   */
  private stepFling(dt: number): void {
    const { age, body, face, ctx } = this;
    if (age < FLING.time) {
      const r = age / FLING.time;
      this.slideTo(FLING.far * easeOut(r));
      this.place(REST + 0.85 * Math.sin(Math.PI * r));
      body.rotation.set(0, face, LYING * easeOut(r));
      return;
    }
    if (!this.landed) this.land(0.9, 16);
    const q = Math.min(1, age - FLING.time);
    const e = easeOut(q);
    if (!this.hitWall) this.slideTo(FLING.far + FLING.slide * e);
    body.rotation.set(0, face + 0.5 * e, LYING);
    this.place(0);
    // Counts down only while sliding and keeps clouds at least 0.06 s apart; when amb() refuses,
    // the next frame asks again.
    this.puff -= dt;
    if (!this.hitWall && q < 0.92 && this.puff <= 0 && ctx.amb()) {
      this.puff = 0.06;
      ctx.fx.dust(this.x - 0.5 * this.dx, this.z - 0.5 * this.dz, 0.35, DUST, 4);
    }
    if (q < 1 && !this.hitWall) return;
    this.place(-0.03);
    this.done = true;
  }

  // What they share

  private place(y: number): void {
    // Belongs after slideTo, which changes only x and z; the scene object follows here.
    this.g.position.set(this.x, y, this.z);
  }

  private land(dust: number, count: number): void {
    this.landed = true;
    this.ctx.fx.dust(this.x, this.z, dust, DUST, count);
    this.ctx.sound('thud');
  }

  /** So far from where it was struck, or to the wall. */
  private slideTo(far: number): void {
    if (this.hitWall) return;
    const { ctx, dx, dz } = this;
    // Measured from the starting point and not from the last frame, so the distance doesn't depend
    // on the frame rate.
    const [tx, tz] = [this.x0 + dx * far, this.z0 + dz * far];
    const [x, z] = ctx.keep(this.x, this.z, tx, tz);
    this.x = x;
    this.z = z;
    // Being up to 0.05 short still counts as arriving. More means a wall: x and z then stay put,
    // though a launched body still finishes its arc in height.
    if (Math.hypot(x - tx, z - tz) <= 0.05) return;
    this.hitWall = true;
    ctx.fx.dust(x, z, 1, 0xb0a080, 16);
    ctx.fx.rocks(x, z, 0xc8b89a, 10, 0.8);
    ctx.sound('thud');
    ctx.shake(0.3);
  }
}

/** What a fighter sprays, and how he looks inside. */
export function goreOf({
  mech,
  bodyKind,
  cls,
}: Pick<ShowFighter, 'mech' | 'bodyKind' | 'cls'>): readonly [number, number] {
  // The first match wins: a mech that is also a golem gets the mech's colours.
  if (mech) return [0xd8dee6, 0x4a5058];
  if (bodyKind === 'ghost') return [0xe0f0ff, 0x8a9ab8];
  if (cls === 'golem') return [0x9a9080, 0x4a4038];
  return [0xd02020, bodyKind === 'egg' ? 0xf0b820 : 0x6a0c0a];
}

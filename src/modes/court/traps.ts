/*
 * Shows what traps, burning ground, nets and the stone do, reading it from the siege state.
 * `LiveTraps` owns the meshes of lasting things: nets come in through `cover`, and `frame` then
 * keeps discs and nets in step with the state until they end. The exported functions beside it
 * play one-off effects for single events through the scene's `fx` and keep nothing of their own
 * between calls, though some write `pulseT` or the eye's `shake`.
 */
import { AdditiveBlending, CircleGeometry, Group, Mesh, MeshBasicMaterial, SphereGeometry } from 'three';
import { lightning } from '../../art/combat/beams';
import { explosion, flash, ring } from '../../art/combat/blows';
import { blast } from '../../art/combat/shots';
import { RIGHT_ANGLE } from '../../art/models/kit';
import type { CourtBuilding, CourtFire, CourtFx, CourtState } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { worldOf } from './engines/wallplan';
import { chestOf, few, jolt, placeOf, pointOf, topAt } from './fxkit';
import type { CourtScene } from './scene';

/** What the court itself does to its attackers: traps, burning ground, nets, the stone's pulse, and its fall. */

const { PI, sin, cos, min, max, random, sqrt } = Math;
/**
 * Time between two volleys of flames; touch devices get half as many.
 */
const FLAME_GAP = touch ? 0.12 : 0.06;

// Burning ground, lit bombs and nets, as long as they last

export class LiveTraps {
  readonly group = new Group();
  /**
   * Discs by the `b` of their fire; `burn` drops those whose fire has left the state.
   */
  private readonly fireV = new Map<number, Mesh>();
  /**
   * A circle is built upright, so it is turned flat. Its radius of 1 lets the scale of a mesh
   * stand for the fire's radius.
   */
  private readonly fireGeo = new CircleGeometry(1, 28).rotateX(-RIGHT_ANGLE);
  private readonly fireMat = new MeshBasicMaterial({
    color: 0xff5a10,
    transparent: true,
    opacity: 0.42,
    depthWrite: false,
    blending: AdditiveBlending,
  });
  /**
   * Time left until the next volley. One clock serves all fires, so they flare together.
   */
  private fireT = 0;
  private nets: { readonly u: number; readonly mesh: Mesh }[] = [];
  /**
   * The last angle stops at a quarter turn, which leaves the upper half of a sphere, open below.
   */
  private readonly netGeo = new SphereGeometry(0.55, 10, 5, 0, 2 * PI, 0, PI / 2);
  private readonly netMat = new MeshBasicMaterial({
    color: 0xe0d098,
    wireframe: true,
    transparent: true,
    opacity: 0.9,
  });

  /** Nets fall over units. */
  cover(units: readonly number[]): void {
    for (const u of units) {
      // A unit that is already netted keeps its mesh; a second one would lie exactly on the first.
      if (this.nets.some((net) => net.u === u)) continue;
      const mesh = new Mesh(this.netGeo, this.netMat);
      mesh.renderOrder = 5;
      this.group.add(mesh);
      // The mesh has no place yet; `hold` gives it one in the next `frame`.
      this.nets.push({ u, mesh });
    }
  }

  frame(scene: CourtScene, state: CourtState, dt: number): void {
    this.burn(scene, state, dt);
    // Armed bombs are found anew in the state on each frame, so no list of them has to be kept.
    for (const b of state.b) if (b.arm > 0 && !b.dead && b.k === 'bomb') tick(scene, b, dt);
    if (this.nets.length) this.hold(scene, state);
  }

  private burn({ fx, time, gy }: CourtScene, state: CourtState, dt: number): void {
    const { fires, t } = state;
    for (const [b, disc] of this.fireV) {
      // A Map may lose the entry being visited during the walk. Only the mesh goes, as geometry
      // and material serve the other discs.
      if (fires.some((fire) => fire.b === b)) continue;
      disc.removeFromParent();
      this.fireV.delete(b);
    }
    this.fireT -= dt;
    const flames = this.fireT <= 0 && fires.length > 0;
    // The gap is set, not added, so a long frame brings one volley and no burst to catch up.
    // Without fires the clock runs on below zero, and a new fire flames at once.
    if (flames) this.fireT = FLAME_GAP;
    for (const fire of fires) {
      const disc = this.fireV.get(fire.b) ?? this.light(fire);
      const ground = gy(state, fire.x, fire.z);
      disc.position.set(worldOf(fire.x), ground + 0.05, worldOf(fire.z));
      // Shrinks the disc towards its end: full size down to about 1.02 left, then with 0.6 left
      // 0.5 + 0.15 = 0.65, and 0.15 at the very end.
      const dying = min(1, max(0, fire.end - t) / 1.2 + 0.15);
      // The flicker runs between 0.88 and 1; `fire.b` shifts its phase, so neighbouring discs
      // don't throb in step.
      disc.scale.setScalar(fire.r * dying * (0.94 + 0.06 * sin(11 * time + fire.b)));
      if (!flames) continue;
      const a = 2 * PI * random();
      // The square root spreads the flames evenly over the area; a plain random distance would
      // crowd them in the middle.
      const away = 0.85 * fire.r * sqrt(random());
      const x = disc.position.x + away * cos(a);
      const z = disc.position.z + away * sin(a);
      fx.burst(x, z, random() < 0.5 ? 0xff7a1a : 0xffc040, 2, 1.8, 0.14, ground - 0.05);
      if (random() < 0.12) fx.plume(x, ground + 0.1, z, 0.6 * fire.r, 0x4a4440);
    }
  }

  private light({ b }: CourtFire): Mesh {
    const disc = new Mesh(this.fireGeo, this.fireMat);
    disc.renderOrder = 4;
    this.group.add(disc);
    // Filed at once, so the next frame finds this disc and doesn't make another. Its place and
    // size are set by `burn`.
    this.fireV.set(b, disc);
    return disc;
  }

  private hold({ units }: CourtScene, { u, t }: CourtState): void {
    // A net lasts while its unit is there, not out, still stunned and drawn. The filter takes the
    // mesh from the group in the same pass, so list and group can't drift apart.
    this.nets = this.nets.filter(({ u: i, mesh }) => {
      const unit = u[i];
      const view = units.get(i);
      if (!unit || unit.out || unit.stun <= t || !view) {
        mesh.removeFromParent();
        return false;
      }
      mesh.position.set(worldOf(view.rx), view.y, worldOf(view.rz));
      mesh.scale.setScalar(view.er ? 1.8 : max(0.7, 0.7 * view.top));
      return true;
    });
  }

  dispose(): void {
    // The meshes share these four, so freeing them once is enough however many discs and nets
    // there were.
    for (const one of [this.fireGeo, this.fireMat, this.netGeo, this.netMat]) one.dispose();
  }
}

function tick({ bv, fx, time }: CourtScene, b: CourtBuilding, dt: number): void {
  bv[b.id]?.mesh.scale.setScalar(1 + 0.12 * sin(30 * time));
  const { x, z } = placeOf(b);
  // The chance grows with the frame time, so about 25 sparks a second fly at common frame rates:
  // at 60 frames a second it is 0.42 a frame.
  if (random() < 25 * dt) fx.burst(x, z, 0xffd040, 1, 1.5, 0.06, 0.45);
}

// The moment a trap goes off

const BANG = { tar: 0.08, net: 0, lurk: 0.1, bomb: 0.35 } as const;

/**
 * Plays the look that belongs to the trap's kind. Kinds not named in a branch share the last one,
 * the only one that also passes the blast to `scene.units`.
 */
export function sprung(scene: CourtScene, state: CourtState, b: CourtBuilding): void {
  const { fx } = scene;
  const { x, z } = placeOf(b);
  const alarm = (): void => fx.text(x, 1.2, z, '!', 'crit', 0.9, 1.6);
  if (b.k === 'tar') {
    blast(fx, x, z, 1.8, 0xff5a10);
    fx.burst(x, z, 0xffa040, few(8, 16), 3.2, 0.16, 0.2);
    fx.smoke(x, z, 1.2, 0x2a2420, few(6, 10));
  } else if (b.k === 'net') {
    fx.burst(x, z, 0xe0d098, few(6, 12), 2.6, 0.07, 0.8);
    ring(fx, x, z, 0xe0d098, 1.5, 0.4);
  } else if (b.k === 'lurk') {
    fx.dust(x, z, 0.9, 0x8a7458, few(8, 14));
    fx.rocks(x, z, 0x7a5a36, few(4, 7), 0.6);
    alarm();
  } else if (b.k === 'bomb') {
    explosion(fx, x, z, 2.2, 0xffb050);
    fx.dust(x, z, 1.6, 0x7a6a50, few(10, 20));
    fx.rocks(x, z, 0x5a4a3a, few(5, 9), 1.2);
  } else {
    const barrel = b.k === 'barrel';
    blast(fx, x, z, 1.4, b.k === 'icetrap' ? 0x8fd8ff : 0xff7a1a);
    if (barrel) explosion(fx, x, z, 1.4, 0xff8a30);
    alarm();
    scene.units.blast(state, b.cx, b.cz, barrel ? 2 : 1.2);
  }
  // Kinds missing from `BANG` jolt by 0.2. Asking with `in` keeps the net's 0, which a fallback by
  // `||` would turn into 0.2.
  jolt(scene, b.k in BANG ? BANG[b.k as keyof typeof BANG] : 0.2);
}

export function fuseLit({ fx }: CourtScene, b: CourtBuilding): void {
  const { x, z } = placeOf(b);
  flash(fx, x, 0.45, z, 0xffb020, 0.35, 6);
}

// The stone

/** The City Stone strikes at those around it. */
export function pulsed(scene: CourtScene, state: CourtState, { b: id, r, us }: Extract<CourtFx, { k: 'pulse' }>): void {
  const b = state.b[id];
  if (!b) return;
  const { fx } = scene;
  const { ley } = scene.models.look;
  const { x, z } = placeOf(b);
  const top = topAt(scene, id);
  scene.pulseT = 0.6;
  // With `b.s` 4 and `r` 3 this ring gets 5 and the paler one 3.8, with a shorter time.
  ring(fx, x, z, ley, b.s / 2 + r, 0.7);
  ring(fx, x, z, 0xd8fbff, b.s / 2 + 0.6 * r, 0.45);
  flash(fx, x, 0.85 * top, z, ley, 0.9, 6);
  us.forEach((i, n) => {
    const unit = state.u[i];
    if (!unit) return;
    const at = pointOf(unit);
    flash(fx, at.x, chestOf(scene, state, unit), at.z, ley, 0.35);
    // Struck units all flash, but just the first few get a bolt, which bounds the number of bolts
    // in a crowd.
    if (n < few(2, 5)) lightning(fx, x, z, at.x, at.z, 0.6 * top);
  });
  jolt(scene, 0.08);
}

/** A structure falls; walls and gates fall by themselves. */
export function felled(scene: CourtScene, b: CourtBuilding): void {
  if (b.sec >= 0) return;
  const { fx } = scene;
  const { ley } = scene.models.look;
  const { x, z } = placeOf(b);
  if (b.k === 'hq') {
    flash(fx, x, 2, z, ley, 1.4, 8);
    ring(fx, x, z, ley, 5, 0.9);
    fx.sparkle(x, z, ley, few(14, 30), 1.6, 1.2);
  }
  fx.dust(x, z, 0.8 * b.s);
  fx.rocks(x, z, 0x8d8272, 4 + 2 * b.s, 0.5 * b.s);
  fx.plume(x, 0.3, z, 0.6 * b.s, 0x5e564e, 5);
  // With `b.s` 3 the jolt is 0.3; the `hq` gets 0.5 whatever its `b.s`.
  jolt(scene, b.k === 'hq' ? 0.5 : 0.15 + 0.05 * b.s);
}

/** Its gold springs out for the one who took it. */
export function burstTreasure(scene: CourtScene, state: CourtState, crystal: boolean): void {
  const b = state.b[state.stone];
  if (!b) return;
  const { fx } = scene;
  const { ley } = scene.models.look;
  const { x, z } = placeOf(b);
  blast(fx, x, z, 2.2, ley);
  fx.burst(x, z, 0xffd040, 40, 6, 0.16, 0.8);
  fx.burst(x, z, ley, few(12, 24), 5, 0.12, 1.2);
  fx.sparkle(x, z, 0xfff0a0, 30, 1.6, 0.6);
  ring(fx, x, z, ley, 3.5, 1.2);
  // A crystal comes on top of the gold: more sparkle and a ring that is wider and lasts longer
  // than the one above.
  if (crystal) {
    fx.sparkle(x, z, 0x9a7dff, 40, 1.2, 1.2);
    ring(fx, x, z, 0xb08cff, 4.5, 1.6);
  }
  // Replaces whatever shake is left, where the other effects go through `jolt`.
  scene.eye.shake = 0.35;
}

/*
 * Runs the spoils of a fight from the toss to their end. `drop`, `coins` and `bossChests` create
 * records, and `update` leads each through falling and lying, then a flight to its hero, or a fade
 * if the `hero` hook does not find one. Coins have no mesh of their own and are drawn as instances
 * of one `InstancedMesh`; other spoils own a mesh but share geometry and materials. Delayed drops
 * wait in `late`, timed by the clock that `update` advances.
 */
import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  type Frustum,
  InstancedMesh,
  Mesh,
  MeshLambertMaterial,
  Object3D,
  type Scene,
  Sphere,
  Vector3,
} from 'three';
import { boxPrim, coloredMesh, cylinderPrim, domePrim, joinParts, spherePrim } from '../../models/kit';
import type { LootDrops, LootHooks, LootOptions } from '../types';

/** Plain spoils until the full loot show stands: they are tossed, lie a moment and fly to who earned them. */

const MAX_COINS = 120;
const GRAVITY = 16;
const FLIGHT = 0.45;
const FADE = 0.4;
/**
 * Colours by tier, 0 to 5; the two material lists follow the same order.
 */
const TIERS = [0xffc83a, 0x4fe060, 0x3c9cff, 0xb45cff, 0xff9a1a, 0xff3c3c] as const;

const WOOD = 0x8a5a32;
const BAND = 0xd0a040;

const coin = (): BufferGeometry => new CylinderGeometry(0.15, 0.15, 0.05, 10);
const crate = (): BufferGeometry[] => [
  coloredMesh(boxPrim(0.7, 0.6, 0.7), WOOD, { y: 0.3 }),
  ...[0.06, 0.54].map((y) => coloredMesh(boxPrim(0.76, 0.1, 0.76), 0x5a3a20, { y })),
];
const pouch = (): BufferGeometry[] => [
  coloredMesh(spherePrim(0.28, 10, 8), 0x9a6a3a, { y: 0.25, sy: 0.9 }),
  coloredMesh(cylinderPrim(0.14, 0.08, 0.16, 8), 0x7a4f28, { y: 0.54 }),
  coloredMesh(cylinderPrim(0.1, 0.1, 0.05, 8), BAND, { y: 0.48 }),
];
const chest = (): BufferGeometry[] => [
  coloredMesh(boxPrim(0.7, 0.42, 1), WOOD, { y: 0.21 }),
  coloredMesh(cylinderPrim(0.35, 0.35, 1, 12), 0x7a4a28, { y: 0.42, rx: Math.PI / 2 }),
  ...[-0.42, 0, 0.42].map((z) => coloredMesh(cylinderPrim(0.37, 0.37, 0.1, 12), BAND, { y: 0.42, z, rx: Math.PI / 2 })),
  coloredMesh(boxPrim(0.08, 0.18, 0.18), 0xffe08a, { x: 0.37, y: 0.4 }),
];
const gem = (): BufferGeometry[] => [
  coloredMesh(domePrim(0.2), 0xffffff, { y: 0.2, sy: 1.4 }),
  coloredMesh(domePrim(0.2), 0xe0e0ff, { y: 0.2, rx: Math.PI }),
];
const SHAPES: Readonly<Record<string, () => BufferGeometry[]>> = { crate, pouch, chest };

interface Spoil {
  /**
   * Null for a coin, which `update` draws as an instance instead.
   */
  readonly mesh: Mesh | null;
  readonly at: Vector3;
  readonly speed: Vector3;
  readonly floor: number;
  readonly hero: number;
  readonly label: string | undefined;
  readonly color: number;
  rest: number;
  phase: 'fall' | 'lie' | 'fly' | 'fade';
  t: number;
  readonly from: Vector3;
  /**
   * Called once when the rest is over, then cleared; a boss chest gives out its contents this way.
   */
  spill: (() => void) | undefined;
}

const to = new Vector3();
const pose = new Object3D();
const sphere = new Sphere();

const tierMaterials = (glow: number): MeshLambertMaterial[] =>
  TIERS.map(
    (color) => new MeshLambertMaterial({ vertexColors: true, emissive: new Color(color).multiplyScalar(glow) }),
  );

class PlainLoot implements LootDrops {
  private readonly spoils: Spoil[] = [];
  /**
   * Joined geometries, built on first use and shared by all later spoils of that shape, so
   * removing one spoil must not dispose of them.
   */
  private readonly shapes = new Map<string, BufferGeometry>();
  private readonly trinkets = tierMaterials(0.32);
  private readonly boxes = tierMaterials(0.06);
  private readonly purse: InstancedMesh;
  private late: { at: number; run: () => void }[] = [];
  private time = 0;

  constructor(
    private readonly scene: Scene,
    private readonly hooks: LootHooks,
  ) {
    const material = new MeshLambertMaterial({ color: 0xffc83a, emissive: 0x6a4408 });
    this.purse = new InstancedMesh(coin(), material, MAX_COINS);
    this.purse.frustumCulled = false;
    this.purse.count = 0;
    scene.add(this.purse);
  }

  get count(): number {
    return this.spoils.length + this.late.length;
  }

  live(frustum: Frustum): boolean {
    sphere.radius = 1.5;
    return this.spoils.some(({ at }) => {
      sphere.center.copy(at);
      return frustum.intersectsSphere(sphere);
    });
  }

  /**
   * Only makes the record, with a random direction; the caller has to add it to `spoils`. With
   * `speed` 0 it has no sideways motion.
   */
  private toss(mesh: Mesh | null, x: number, y: number, z: number, floor: number, hero: number, speed: number): Spoil {
    const angle = 2 * Math.PI * Math.random();
    const flat = speed * (0.5 + 0.7 * Math.random());
    const spoil: Spoil = {
      mesh,
      at: new Vector3(x, y, z),
      speed: new Vector3(Math.cos(angle) * flat, 3.5 + 2 * Math.random(), Math.sin(angle) * flat),
      floor,
      hero,
      label: undefined,
      color: TIERS[0],
      rest: 0.7 + 0.6 * Math.random(),
      phase: 'fall',
      t: 0,
      from: new Vector3(),
      spill: undefined,
    };
    return spoil;
  }

  coins(x: number, z: number, floor: number, count: number, hero: number): void {
    // Coins beyond `MAX_COINS` are left out, since the instanced mesh has no more slots: with 110
    // out, a call for 20 adds 10.
    const room = MAX_COINS - this.spoils.filter(({ mesh }) => !mesh).length;
    for (let i = 0; i < Math.min(room, count); i++) {
      this.spoils.push(this.toss(null, x, floor + 0.8, z, floor, hero, 1.7));
    }
  }

  drop(kind: string, tier: number, x: number, z: number, floor: number, hero: number, options: LootOptions = {}): void {
    this.place(kind, tier, x, z, floor, hero, options, undefined);
  }

  private place(
    kind: string,
    tier: number,
    x: number,
    z: number,
    floor: number,
    hero: number,
    { label, sky, delay }: LootOptions,
    spill: (() => void) | undefined,
  ): void {
    if (delay) {
      this.late.push({
        at: this.time + delay,
        // Calls `place` again without the delay, so the second pass builds the spoil instead of
        // queueing it once more.
        run: () => this.place(kind, tier, x, z, floor, hero, { ...(label && { label }), ...(sky && { sky }) }, spill),
      });
      return;
    }
    const shape = kind in SHAPES ? kind : 'gem';
    let geometry = this.shapes.get(shape);
    if (!geometry) {
      geometry = joinParts((SHAPES[shape] ?? gem)());
      this.shapes.set(shape, geometry);
    }
    const mesh = new Mesh(geometry, (shape === 'gem' ? this.trinkets : this.boxes)[tier]);
    mesh.castShadow = true;
    mesh.rotation.y = 2 * Math.PI * Math.random();
    this.scene.add(mesh);
    const spoil = this.toss(mesh, x, floor + (sky ? 9 : 0.8), z, floor, hero, sky ? 0 : 1.2);
    if (sky) spoil.speed.y = -2;
    if (spill) spoil.rest = 0.7;
    this.spoils.push({ ...spoil, label, spill, color: TIERS[tier] ?? TIERS[0] });
  }

  bossChests(
    x: number,
    z: number,
    floor: number,
    grade: number,
    chests: number,
    items: number,
    coins: number,
    heroes: readonly number[],
    frontX: number,
    frontZ: number,
    distance: number,
  ): void {
    const heading = Math.atan2(frontZ, frontX);
    // Deals to the heroes in turn; with an empty list the index is 0 and the answer -1.
    const heir = (i: number): number => heroes[i % Math.max(1, heroes.length)] ?? -1;
    for (let i = 0; i < chests; i++) {
      // The main chest lands in front, the others beside it in turn.
      const angle = heading + (i % 2 ? 1 : -1) * Math.ceil(i / 2) * 0.75;
      // The steps are 0.75 rad to either side: chest 0 at 0, then +0.75, -0.75, +1.5 and so on.
      const cx = x + Math.cos(angle) * distance;
      const cz = z + Math.sin(angle) * distance;
      const open = (): void => {
        // Rounded up, so each chest holds the same number: 10 coins in 3 chests make 4 each.
        const share = Math.ceil(coins / chests);
        for (let n = 0; n < share; n++) this.coins(cx, cz, floor, 1, heir(n + i));
        // Steps by the number of chests to deal the items out: of 7 items in 3 chests, chest 0
        // gets 0, 3 and 6, chest 1 gets 1 and 4.
        for (let n = i; n < items; n += chests) this.drop('gem', Math.min(5, grade), cx, cz, floor, heir(n));
        this.hooks.fx.ring(cx, cz, TIERS[grade] ?? TIERS[0], 2.2, 0.6);
        this.hooks.fx.sparkle(cx, cz, TIERS[grade] ?? TIERS[0], 16, 0.8, floor + 0.4);
      };
      // The contents come out only when the chest has landed and rested. Chests after the first
      // are one tier lower, though not below 0, and appear 0.15 s apart.
      this.place('chest', i ? Math.max(0, grade - 1) : grade, cx, cz, floor, -1, { sky: true, delay: 0.15 * i }, open);
    }
  }

  update(dt: number): void {
    this.time += dt;
    for (const { at, run } of [...this.late]) if (at <= this.time) run();
    this.late = this.late.filter(({ at }) => at > this.time);
    let shown = 0;
    // Backwards, because spoils are removed on the way and an opening chest adds new ones at the
    // end, which wait for the next update.
    for (let i = this.spoils.length - 1; i >= 0; i--) {
      const spoil = this.spoils[i];
      if (!spoil) continue;
      const size = this.move(spoil, dt);
      if (size <= 0) {
        spoil.mesh?.removeFromParent();
        this.spoils.splice(i, 1);
        continue;
      }
      if (spoil.mesh) {
        spoil.mesh.position.copy(spoil.at);
        spoil.mesh.scale.setScalar(size);
        if (spoil.phase !== 'lie') spoil.mesh.rotation.y += 5 * dt;
        continue;
      }
      pose.position.copy(spoil.at).setY(spoil.at.y + 0.1);
      pose.rotation.set(spoil.phase === 'lie' ? 0.15 : 9 * spoil.t, 0, 0.3);
      pose.scale.setScalar(size);
      pose.updateMatrix();
      // Instances are packed from 0 in each update, and `count` hides the slots behind them.
      this.purse.setMatrixAt(shown++, pose.matrix);
    }
    this.purse.count = shown;
    if (shown) this.purse.instanceMatrix.needsUpdate = true;
  }

  /** Size at which it shows; 0 once it is gone. */
  private move(spoil: Spoil, dt: number): number {
    spoil.t += dt;
    const { at, speed, floor } = spoil;
    const enter = (phase: Spoil['phase']): void => {
      spoil.phase = phase;
      spoil.t = 0;
      spoil.from.copy(at);
    };
    if (spoil.phase === 'fall') {
      speed.y -= GRAVITY * dt;
      at.addScaledVector(speed, dt);
      if (at.y > floor) return 1;
      at.y = floor;
      // Bounces while it hits faster than 3, keeping 35% of the speed upwards: a hit at 8 goes up
      // at 2.8, comes down at about the same speed and then lies still.
      if (speed.y < -3) speed.set(0.4 * speed.x, -0.35 * speed.y, 0.4 * speed.z);
      else this.land(spoil, enter);
      return 1;
    }
    if (spoil.phase === 'lie') {
      if (spoil.t < spoil.rest) return 1;
      spoil.spill?.();
      spoil.spill = undefined;
      enter(this.hooks.hero(spoil.hero, to) ? 'fly' : 'fade');
      return 1;
    }
    if (spoil.phase === 'fade') return 1 - spoil.t / FADE;
    // Asked anew in each update, so the flight follows a hero who moves and turns into a fade when
    // the hook no longer finds one.
    if (!this.hooks.hero(spoil.hero, to)) {
      enter('fade');
      return 1;
    }
    const k = Math.min(1, spoil.t / FLIGHT);
    // Starts slowly through the square. The lift added below is 3.2k(1 - k), at most 0.8 halfway,
    // and does not pile up because `at` is set afresh here.
    at.lerpVectors(spoil.from, to, k * k);
    at.y += 1.6 * 4 * k * (1 - k) * 0.5;
    if (k >= 1) this.hooks.sfx('coin', at.x, at.z);
    return k >= 1 ? 0 : 1 - 0.5 * k;
  }

  private land(spoil: Spoil, enter: (phase: Spoil['phase']) => void): void {
    const { at, label, mesh, color } = spoil;
    enter('lie');
    if (!mesh) return;
    this.hooks.fx.dust(at.x, at.z, 0.5, undefined, 5);
    if (color !== TIERS[0]) this.hooks.fx.ring(at.x, at.z, color, 1, 0.6);
    if (label) this.hooks.fx.text(at.x, at.y + 1.2, at.z, label, 'gold');
  }
}

export const makeLoot = (scene: Scene, hooks: LootHooks): LootDrops => new PlainLoot(scene, hooks);

/*
 * Shows the chests of the level and the drops of a run. Chest views are made once, in the order of
 * the level's chests, and the same index finds their progress in run.chests. Drops come and go:
 * sync looks up their views by id, takes a fitting one from the pool or makes it, and retires
 * those whose drop is gone. Geometries and additive materials sit in two stores, shared by key
 * until dispose releases them.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  RingGeometry,
} from 'three';
import { lying } from '../../../art/combat/zones';
import { itemOf, POTION } from '../../../game/vale/items';
import { currentLevel } from '../../../game/vale/layout';
import { chestReady } from '../../../game/vale/loot';
import { LOOT_RULES, STEP } from '../../../game/vale/numbers';
import type { Drop, LevelChest, TitanState } from '../../../game/vale/types';
import { CHEST_LOOKS, type ChestLook, chestGeometry, dropIconGeometry, POTION_SLOT, slotColor } from './chests';
import { sharedSolidMaterial } from './util';

/** The chests of a level, and what lies on the ground until somebody takes it. */

const RANGE = 55;
/**
 * Progress in run.chests from which a chest counts as open; above 0 and below 1 it is still being
 * opened.
 */
const OPEN = 2;
const SEGMENTS = 48;
const LID_OPEN = 1.95;
/** Seconds that a piece flies before it lies. */
const FLIGHT = 0.5;

type Glow = Mesh<BufferGeometry, MeshBasicMaterial>;

interface ChestView {
  readonly chest: LevelChest;
  readonly g: Group;
  readonly body: Mesh;
  readonly lid: Group;
  readonly glow: Glow;
  readonly prog: Mesh;
  open: number;
  /** Light that breaks out as it opens. */
  shine: number;
}

interface DropView {
  /**
   * Not readonly, because a view from the pool takes on the id of its new drop.
   */
  id: number;
  readonly key: string;
  readonly rarity: number;
  readonly g: Group;
  readonly icon: Mesh;
  readonly beam: Mesh;
  readonly ring: Mesh;
  seen: number;
}

const light = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({
    color,
    opacity,
    transparent: true,
    blending: AdditiveBlending,
    side: DoubleSide,
    depthWrite: false,
    fog: false,
  });

/** Geometries and materials by name, all released together. */
class Store<T extends { dispose(): void }> {
  private readonly things = new Map<string, T>();
  /**
   * Calls make only for a new key; later callers get the first thing made, whatever their own make
   * would build.
   */
  get(key: string, make: () => T): T {
    const known = this.things.get(key);
    if (known) return known;
    const made = make();
    this.things.set(key, made);
    return made;
  }
  dispose(): void {
    for (const thing of this.things.values()) thing.dispose();
    this.things.clear();
  }
}

export class TitanLoot {
  readonly group = new Group();
  private readonly shapes = new Store<BufferGeometry>();
  private readonly lights = new Store<MeshBasicMaterial>();
  private readonly chests: readonly ChestView[];
  private readonly drops = new Map<number, DropView>();
  private readonly pool = new Map<string, DropView[]>();
  private stamp = 0;

  constructor() {
    const tiers = CHEST_LOOKS.map((_, tier) => {
      const [body, lid] = chestGeometry(tier);
      return [this.shapes.get(`body${tier}`, () => body), this.shapes.get(`lid${tier}`, () => lid)] as const;
    });
    this.chests = currentLevel().chests.map((chest, i) => {
      const [body, lid] = tiers[chest.tier] ?? [];
      return this.chest(chest, i, new Mesh(body, sharedSolidMaterial()), new Mesh(lid, sharedSolidMaterial()));
    });
  }

  private chest(chest: LevelChest, i: number, body: Mesh, vault: Mesh): ChestView {
    const { w, d, h, glow: colour } = CHEST_LOOKS[chest.tier] as ChestLook;
    body.castShadow = body.receiveShadow = vault.castShadow = true;
    const lid = new Group().add(vault);
    // The lid's group has its origin on the upper edge of the body, so turning the group swings
    // the lid about that edge as on a hinge.
    lid.position.set(-d / 2, h, 0);
    const turned = new Group().add(body, lid);
    turned.rotation.y = chest.face - Math.PI / 2;
    const disc = this.shapes.get('disc', () => lying(new CircleGeometry(1, 32)));
    const glow = new Mesh(
      disc,
      this.lights.get(`chest${i}`, () => light(colour, 0.35)),
    ) as Glow;
    glow.position.y = 0.04;
    glow.scale.setScalar(1.1 * w);
    glow.renderOrder = 2;
    const { r } = LOOT_RULES;
    // Each chest needs its own ring: the draw range that shows progress belongs to the geometry
    // and would otherwise show on all chests at once.
    const round = lying(new RingGeometry(0.62 * r, 0.62 * r + 0.18, SEGMENTS, 1, Math.PI / 2, 2 * Math.PI));
    const prog = new Mesh(
      this.shapes.get(`prog${i}`, () => round),
      this.lights.get('prog', () => light(0xffe8a0, 0.95)),
    );
    prog.position.y = 0.06;
    prog.renderOrder = 4;
    prog.visible = false;
    const g = new Group().add(turned, glow, prog);
    g.position.set(chest.x, 0, chest.z);
    this.group.add(g);
    return { chest, g, body, lid, glow, prog, open: 0, shine: 0 };
  }

  /**
   * Starts the flash at full; the following calls of sync let it fade.
   */
  opened(i: number): void {
    const view = this.chests[i];
    if (view) view.shine = 1;
  }

  /**
   * Poses all that lies within 55 of (cx, cz) on both axes, a square and not a circle. A chest out
   * of range is not posed, so its lid and flash wait until it is near again.
   */
  sync(run: TitanState, dt: number, time: number, alpha: number, cx: number, cz: number): void {
    this.chests.forEach((view, i) => {
      const { x, z, arena } = view.chest;
      const p = run.chests[i] ?? 0;
      const near = Math.abs(x - cx) <= RANGE && Math.abs(z - cz) <= RANGE;
      // The chest of an arena stays hidden until it is ready or already open.
      view.g.visible = near && (arena < 0 || p >= OPEN || chestReady(run, i));
      if (view.g.visible) poseChest(view, i, p, dt, time);
    });
    // Every drop still in the run gets the new stamp; a view left with an older one has lost its
    // drop and is retired below.
    this.stamp++;
    for (const drop of run.drops) {
      const view = this.drops.get(drop.id) ?? this.drop(drop);
      view.seen = this.stamp;
      view.g.visible = Math.abs(drop.x - cx) <= RANGE && Math.abs(drop.z - cz) <= RANGE;
      // The game moves drops in whole steps; alpha adds the part of a step that has passed since,
      // which keeps the flight smooth.
      if (view.g.visible) poseDrop(view, drop, drop.t + alpha * STEP, time);
    }
    for (const [id, view] of this.drops) {
      if (view.seen === this.stamp) continue;
      view.g.visible = false;
      // A Map allows deleting during its own loop. The view stays in the group unseen, ready for a
      // drop with the same key.
      this.drops.delete(id);
      const waiting = this.pool.get(view.key);
      if (waiting) waiting.push(view);
      else this.pool.set(view.key, [view]);
    }
  }

  private drop({ id, it }: Drop): DropView {
    const item = itemOf(it);
    const rarity = item?.r ?? 0;
    const slot = it === POTION ? POTION_SLOT : (item?.slot ?? 2);
    // Icon, beam and ring are fixed by rarity and slot, so a pooled view only fits a drop with the
    // same pair, such as '3:1'.
    const key = `${rarity}:${slot}`;
    const view = this.pool.get(key)?.pop() ?? this.makeDrop(key, rarity, slot);
    view.id = id;
    this.drops.set(id, view);
    return view;
  }

  private makeDrop(key: string, rarity: number, slot: number): DropView {
    const colour = slotColor(rarity, slot);
    const icon = new Mesh(
      this.shapes.get(key, () => dropIconGeometry(slot, colour)),
      sharedSolidMaterial(),
    );
    icon.castShadow = true;
    const beam = new Mesh(
      this.shapes.get('beam', () => new CylinderGeometry(0.16, 0.34, 1, 10, 1, true).translate(0, 0.5, 0)),
      this.lights.get(`beam${colour}`, () => light(colour, rarity >= 2 ? 0.5 : 0.35)),
    );
    beam.renderOrder = 5;
    const ring = new Mesh(
      this.shapes.get('ring', () => lying(new RingGeometry(0.42, 0.62, 28))),
      this.lights.get(`ring${colour}`, () => light(colour, 0.7)),
    );
    ring.position.y = 0.05;
    ring.renderOrder = 3;
    const g = new Group().add(icon, beam, ring);
    this.group.add(g);
    return { id: -1, key, rarity, g, icon, beam, ring, seen: 0 };
  }

  /**
   * Leaves the shared solid material alone, since the land of the level wears it too.
   */
  dispose(): void {
    this.shapes.dispose();
    this.lights.dispose();
    this.drops.clear();
    this.pool.clear();
    this.group.clear();
  }
}

function poseChest(view: ChestView, i: number, p: number, dt: number, time: number): void {
  const isOpen = p >= OPEN;
  const opening = p > 0 && p < 1;
  const lid = isOpen ? LID_OPEN : opening ? 0.12 + 0.2 * p : 0;
  // Moves the lid a part of the remaining way each frame; the limit of 1 keeps a long frame from
  // swinging it past its goal.
  view.open += (lid - view.open) * Math.min(1, dt * (isOpen ? 9 : 10));
  // It rattles the harder the nearer it is to springing open.
  view.lid.rotation.z = view.open + (opening ? 0.04 * p * Math.sin(40 * time) : 0);
  view.body.rotation.x = opening ? 0.03 * p * Math.sin(33 * time) : 0;
  view.prog.visible = opening;
  // A segment is two triangles, six indices: at p = 0.5 the ring shows 24 of 48 segments, 144
  // indices.
  if (opening) view.prog.geometry.setDrawRange(0, 6 * Math.floor(SEGMENTS * p));
  // The flash is gone after about 0.83 seconds.
  view.shine = Math.max(0, view.shine - 1.2 * dt);
  view.glow.material.opacity = isOpen
    ? 0.08 + 0.6 * view.shine
    : 0.22 + 0.12 * Math.sin(3 * time + i) + (opening ? 0.2 : 0);
}

function poseDrop({ g, icon, beam, ring, rarity, id }: DropView, drop: Drop, age: number, time: number): void {
  const f = Math.min(1, age / FLIGHT);
  g.position.set(drop.fx + (drop.x - drop.fx) * f, 0, drop.fz + (drop.z - drop.fz) * f);
  if (f < 1) {
    // The arc starts and ends at 0.5 and peaks at 2.7 halfway, after 0.25 seconds.
    icon.position.y = 0.5 + 2.2 * Math.sin(Math.PI * f);
    icon.rotation.set(6 * f, 4 * f, 0);
  } else {
    // The id shifts the phase, so that drops side by side do not bob in step.
    icon.position.y = 0.75 + 0.12 * Math.sin(3 * time + id);
    icon.rotation.set(0, 1.6 * time + id, 0.2);
  }
  // Beam and ring wait for the landing, then the beam grows for a quarter of a second: at age
  // 0.625 it is half grown, 2.1 high for rarity 3.
  const grown = f < 1 ? 0 : Math.min(1, (age - FLIGHT) * 4);
  beam.visible = ring.visible = grown > 0;
  if (grown === 0) return;
  beam.scale.set(1, grown * (rarity === 3 ? 4.2 : rarity === 2 ? 3.2 : 2.4), 1);
  ring.scale.setScalar(0.9 + 0.08 * Math.sin(4 * time + id));
}

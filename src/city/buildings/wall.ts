/*
 * Builds the city's wall once, then redraws it whenever its visible state changes. buildWall makes
 * instanced meshes for pieces, towers and galleries, the mural and the gates; syncWall boils the
 * city down to a WallShape and refills those meshes if its key is new. In the New Realm each
 * section has its own health, look and heap of rubble, while elsewhere one share of health colours
 * the whole ring. swingGates moves the gate leaves step by step, and pourOil sends oil down from
 * the nearest gate. All state lives in view.wall, apart from a few scratch objects shared within
 * the module.
 */
import { Color, Group, type InstancedMesh, type Material, Mesh, MeshLambertMaterial, Object3D } from 'three';
import { pour, ring } from '../../art/combat/blows';
import { settle } from '../../art/drawing/quietscene';
import {
  GATE_LEAF_WIDTH,
  gateBodyGeometry,
  gateLeafGeometry,
  gateRubbleGeometry,
  gateTopGeometry,
  machicolationLayout,
} from '../../art/models/buildings/gate';
import { wallMachGeometry, wallSegmentGeometry, wallTowerGeometry } from '../../art/models/buildings/wall';
import { brokenWallSegment, gatewayPiers, wallSegment } from '../../art/models/buildings/wallruin';
import { withDetail } from '../../art/models/detail';
import { meshCache } from '../../art/models/kit';
import { wallTint } from '../../core/formulas/cosmrules';
import {
  gateBroken,
  gatesShut,
  sectionHp,
  sectionMaxHp,
  sectorOpen,
  wallHp,
  wallLevel,
  wallMaxHp,
} from '../../core/formulas/wall';
import {
  CITY_RADII,
  GATE_ANGLES,
  isWallSlot,
  PLOT_SLOTS,
  polarPoint,
  SECTOR_ANGLES,
  WALL_SECTIONS,
} from '../../core/map/layout';
import { clamp, DEGREE } from '../../core/math';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';
import { instancedDeco } from '../ground/deco';
import { MURAL_SPAN, MURAL_SPOTS } from '../murals/spots';
import { MuralWall } from '../murals/wall';
import type { CityGate, MuralWallView, WallSegment } from '../types';
import { PIECE, PIECE_LENGTH, turnBetween, wallSegments } from './wallpieces';

/** The city's wall: how high it is, what it has suffered, and its gates. */

/** The city wall with its gates, towers and pictures. */
export class CityWall {
  wallSegs: WallSegment[] = [];
  wallTowerPts: { x: number; z: number; r: number }[] = [];
  /**
   * Indexed by a section's state: whole, cracked, broken. Outside the New Realm there is just the
   * first.
   */
  wallLooks: InstancedMesh[] = [];
  wallTowers: InstancedMesh | null = null;
  wallMach: InstancedMesh | null = null;
  /**
   * Indices into wallSegs of the pieces that may carry a gallery.
   */
  machAt: number[] = [];
  gates: CityGate[] = [];
  /**
   * By section; a heap is made at the first breach and kept for the next.
   */
  gapRubble: (Mesh | undefined)[] = [];
  addonG: Group | null = null;
  wallH = 1;
  /**
   * No real key is empty, so the first syncWall draws.
   */
  wallKey = '';
  addonKey = '';
  mural: MuralWallView | null = null;
  /** The gates are to be shut; a battle at one of them holds them open. */
  shut = false;
  /**
   * Wins over shut in swingGates.
   */
  gateShow = false;
}

export const WALL_SCALE = 2;
const WALL_DEPTH = 1;
const WALL_HEIGHTS = [0.8, 0.9, 1, 1.1, 1.2, 1.3] as const;
/** Bare stone, dressed stone, and paler with each level. */
const WALL_COLOURS = [0xe0dacf, 0xeae5db, 0xf2eee6, 0xf7f5ef, 0xfbfaf7, 0xffffff] as const;
const RUINED = new Color(0x6a5a4a);
/**
 * How far a wall without any health is mixed towards RUINED.
 */
const RUIN_SHADE = 0.55;
/**
 * Measured along the wall from the middle of a gate; buildWall turns it into degrees.
 */
const TOWER_OFF = 4.7;
/**
 * In radians, about 95 degrees: an open leaf stands a little past the right angle.
 */
const LEAF_TURN = 1.66;
/**
 * Shares of the full swing per second, so a gate takes 1.25 seconds to open or close.
 */
const GATE_SPEED = 0.8;
const { wallR } = CITY_RADII;

/**
 * Scratch objects, overwritten again and again: what they hold must be copied or used before the
 * next call that writes to them.
 */
const place = new Object3D();
const base = new Color();
const whole = new Color();
const tint = new Color();

// Building it

function buildGate(view: CityView, angle: number): CityGate {
  const g = new Group();
  const [cos, sin] = polarPoint(1, angle);
  g.position.set(cos * wallR, 0, sin * wallR);
  // Turns the gate's own z axis towards the city's centre, so smaller z lies outside the wall;
  // pourOil relies on it.
  g.rotation.y = Math.atan2(-cos, -sin);
  g.userData.pick = { kind: 'wall', id: 0 };
  const part = (key: string, build: () => Mesh['geometry'], material: Material = view.lambert): Mesh => {
    const mesh = new Mesh(meshCache(`gate ${key}`, build), material);
    mesh.castShadow = mesh.receiveShadow = true;
    return mesh;
  };
  const body = part('body', () => gateBodyGeometry(WALL_SCALE), view.slotMat);
  body.add(part('top', () => gateTopGeometry(WALL_SCALE), view.slotMat));
  const leaf = (side: -1 | 1): Group => {
    // The pivot sits at the hinge and the door is moved half its width back to the middle, so
    // turning the pivot swings the door on its edge.
    const pivot = new Group();
    pivot.position.x = side * GATE_LEAF_WIDTH;
    pivot.rotation.y = side * LEAF_TURN;
    const door = part('leaf', () => gateLeafGeometry(WALL_SCALE));
    door.position.x = (-side * GATE_LEAF_WIDTH) / 2;
    pivot.add(door);
    return pivot;
  };
  const leaves: [Group, Group] = [leaf(-1), leaf(1)];
  const rubble = part('rubble', gateRubbleGeometry);
  rubble.visible = false;
  g.add(body, ...leaves, rubble);
  view.scene.add(g);
  // An open value of 1 matches the turn the leaves were just given.
  return { g, leaves, rubble, open: 1 };
}

/** Every third piece carries a gallery, away from gates and from the towers of the defences. */
function galleryPieces({ wall: { wallSegs }, realm }: CityView): number[] {
  // Only the New Realm has wall slots to keep clear of.
  const defences = realm ? PLOT_SLOTS.flatMap(({ a }, i) => (isWallSlot(i) ? [a] : [])) : [];
  return wallSegs
    .map((_, i) => i)
    .filter((i) => {
      const segment = wallSegs[i];
      if (!segment || segment.gap) return false;
      const middle = (segment.a0 + segment.a1) / 2;
      return (
        GATE_ANGLES.every((a) => turnBetween(a, middle) >= 8) && defences.every((a) => turnBetween(a, middle) >= 4)
      );
    })
    .filter((_, n) => n % 3 === 1);
}

/**
 * Pauses after each part, so the caller can spread the work. Run it to the end before the first
 * syncWall: that stores its key, and parts built later would stay undrawn until the key changes.
 */
export function* buildWall(view: CityView): Generator<void> {
  const { wall } = view;
  const { realm, pickables } = view;
  wall.wallSegs = wallSegments(realm);
  wall.wallTowerPts = GATE_ANGLES.flatMap((gate) =>
    [-1, 1].map((side) => {
      const [x, z] = polarPoint(wallR, gate + (side * TOWER_OFF) / (wallR * DEGREE));
      return { x, z, r: 0 };
    }),
  );
  const clickable = (mesh: InstancedMesh): InstancedMesh => {
    mesh.userData.pick = { kind: 'wall', id: 0 };
    pickables.push(mesh);
    return mesh;
  };
  // The order must match the states 0, 1 and 2, as showWall picks a look by that number.
  const looks = realm ? [wallSegmentGeometry, wallSegment, brokenWallSegment] : [wallSegmentGeometry];
  wall.wallLooks = looks.map((build, i) => {
    // Each look is made with room for all pieces, so any number of sections can move into it; the
    // damaged ones start empty.
    const mesh = clickable(instancedDeco(view, build(PIECE_LENGTH, WALL_SCALE), wall.wallSegs));
    if (i > 0) {
      mesh.count = 0;
      mesh.visible = false;
    }
    return mesh;
  });
  yield;
  const white = { s: 1, c: 0xffffff };
  const towers = wall.wallTowerPts.map((spot) => ({ ...spot, ...white }));
  wall.wallTowers = clickable(instancedDeco(view, wallTowerGeometry(WALL_SCALE), towers));
  yield;
  wall.machAt = galleryPieces(view);
  const galleries = wall.machAt.flatMap((i) => wall.wallSegs[i] ?? []);
  wall.wallMach = clickable(instancedDeco(view, wallMachGeometry(PIECE_LENGTH, WALL_SCALE), galleries));
  yield;
  wall.mural = new MuralWall(realm ? 1 : 0);
  view.scene.add(wall.mural.mesh);
  pickables.push(wall.mural.mesh);
  yield;
  for (const angle of GATE_ANGLES) {
    const gate = buildGate(view, angle);
    wall.gates.push(gate);
    pickables.push(gate.g);
    yield;
  }
}

// Keeping it in step with the city

/** How a section stands: 0 whole, 1 cracked, 2 broken, 3 breached. */
export function sectionState(health: number, breached: boolean): 0 | 1 | 2 | 3 {
  // A breach counts before health. Without one, 0.66 is still whole, 0.65 and 0.33 are cracked,
  // and 0.32 is broken.
  if (breached) return 3;
  return health < 0.33 ? 2 : health < 0.66 ? 1 : 0;
}

/** Fills an instanced mesh anew from its start. */
class Filler {
  /**
   * The next free instance, and in the end the number to draw.
   */
  private n = 0;
  private readonly sections: number[] = [];

  constructor(private readonly mesh: InstancedMesh) {}

  put(x: number, z: number, turn: number, length: number, height: number, color: Color, section: number): void {
    place.position.set(x, 0, z);
    place.rotation.set(0, turn, 0);
    place.scale.set(length, height, WALL_DEPTH);
    place.updateMatrix();
    this.mesh.setMatrixAt(this.n, place.matrix);
    this.mesh.setColorAt(this.n, color);
    this.sections.push(section);
    this.n++;
  }

  /** In the New Realm a click on a piece asks for its section. */
  done(realm: boolean): void {
    const { mesh } = this;
    mesh.count = this.n;
    mesh.visible = this.n > 0;
    mesh.instanceMatrix.needsUpdate = true;
    // The colour buffer does not exist until a first colour is set, so a look without pieces may
    // have none.
    if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
    // Listed in the order of the instances, so the index of the one that was hit finds its
    // section.
    if (realm) mesh.userData.sec = this.sections;
    // Culling and picking use this sphere, so it must follow the new matrices and count.
    mesh.computeBoundingSphere();
  }
}

/**
 * What of the city shows in the wall. states and health run by section and are empty outside the
 * New Realm; shares lie between 0 and 1.
 */
interface WallShape {
  readonly level: number;
  readonly share: number;
  readonly broken: boolean;
  readonly color: number;
  readonly states: readonly number[];
  readonly health: readonly number[];
}

function readWall(city: City): WallShape {
  const realm = isRealm(city);
  const level = wallLevel(city);
  const full = wallMaxHp(level, realm);
  const sections = realm ? Array.from({ length: WALL_SECTIONS }, (_, n) => n) : [];
  const health = sections.map((n) => clamp(sectionHp(city, n) / sectionMaxHp(level), 0, 1));
  // A wall whose full health is 0 counts as undamaged, which also avoids a division by zero.
  return {
    level,
    share: full > 0 ? clamp(wallHp(city) / full, 0, 1) : 1,
    broken: gateBroken(city),
    color: wallTint(city.cosm),
    states: health.map((share, n) => sectionState(share, sectorOpen(city.wall, n))),
    health,
  };
}

function shapeKey({ level, share, broken, color, states, health }: WallShape): string {
  // Tenths keep small losses from redrawing the wall. The states must stand in the key as well:
  // 0.66 and 0.65 both round to 7, though the section cracks between them.
  const tenths = health.map((part) => Math.round(10 * part)).join(',');
  return [level, Math.round(10 * share), broken ? 1 : 0, color, states.join(''), tenths].join('|');
}

/** The wall's own colour, darker the more of it is lost. */
const worn = (share: number): Color => tint.copy(base).lerp(RUINED, (1 - share) * RUIN_SHADE);

/** A gallery here would hide a picture on the wall's outer face. */
function overPicture({ wall: { mural }, realm }: CityView, { a0, a1 }: WallSegment): boolean {
  // Each bit stands for one panel with a picture on the outside; without a mural none is set.
  const shown = mural?.outside ?? 0;
  return MURAL_SPOTS[realm ? 1 : 0].some(
    (a, panel) => (shown >> panel) & 1 && turnBetween(a, (a0 + a1) / 2) < (MURAL_SPAN + PIECE) / 2,
  );
}

function showWall(view: CityView, shape: WallShape): void {
  const { realm } = view;
  const { wallSegs, wallLooks, wallMach, wallTowers, wallTowerPts } = view.wall;
  const { level, share, broken, states, health } = shape;
  const h = WALL_HEIGHTS[level] ?? 1;
  view.wall.wallH = h;
  view.drawing.dirty = true;
  view.wall.mural?.build(wallSegs, level, h, states, health, share);

  // Must come before any call of worn, which starts from this colour.
  base.set(WALL_COLOURS[level] ?? 0xffffff).multiply(tint.set(shape.color));
  view.slotMat.color.copy(base);
  // Copied, because worn returns the shared tint, which the next section's colour overwrites.
  whole.copy(worn(share));
  const colorOf = (section: number): Color => (realm ? worn(health[section] ?? 1) : whole);

  const looks = wallLooks.map((mesh) => new Filler(mesh));
  for (const { x, z, r, sx, k, gap } of wallSegs) {
    const state = states[k] ?? 0;
    // Only the pieces marked as gap fall out of a breached section. Its others have state 3 too
    // and take the broken look through the min below.
    if (gap && state === 3) continue;
    looks[Math.min(state, 2)]?.put(x, z, r, sx, h, colorOf(k), k);
  }
  for (const look of looks) look.done(realm);
  if (wallMach) {
    const galleries = new Filler(wallMach);
    for (const i of view.wall.machAt) {
      const segment = wallSegs[i];
      // Broken and breached sections lose their galleries.
      if (!segment || (states[segment.k] ?? 0) >= 2 || overPicture(view, segment)) continue;
      const { x, z, r, sx, k } = segment;
      galleries.put(x, z, r, sx, h, colorOf(k), k);
    }
    galleries.done(realm);
  }
  if (wallTowers) {
    const towers = new Filler(wallTowers);
    for (const { x, z, r } of wallTowerPts) towers.put(x, z, r, WALL_DEPTH, h, whole, 0);
    towers.done(false);
  }
  states.forEach((state, n) => {
    setGapRubble(view, n, state === 3, colorOf(n));
  });
  for (const { g, leaves, rubble } of view.wall.gates) {
    g.scale.set(1, h, WALL_DEPTH);
    // Undoes the height scale of the gate around it, so the heap keeps its size: at 1.2 the
    // product is 1.2 / 1.2 = 1.
    rubble.scale.y = 1 / h;
    rubble.visible = broken;
    for (const leaf of leaves) leaf.visible = !broken;
    settle(g);
  }
}

/** The heap where a section was breached. */
function setGapRubble(view: CityView, section: number, on: boolean, color: Color): void {
  const { scene, pickables } = view;
  let heap = view.wall.gapRubble[section];
  if (!on) {
    // Having a parent means the heap is in both the scene and pickables; the two must change
    // together, or the splice would take out the wrong object.
    if (!heap?.parent) return;
    scene.remove(heap);
    pickables.splice(pickables.indexOf(heap), 1);
    return;
  }
  if (!heap) {
    // The arc of the two pieces that fall out.
    const width = 2 * wallR * PIECE * DEGREE;
    // One material per heap, since each takes the colour of its own section.
    const material = withDetail(new MeshLambertMaterial({ vertexColors: true }));
    heap = new Mesh(
      meshCache('wall breach', () => gatewayPiers(width, WALL_SCALE)),
      material,
    );
    const angle = SECTOR_ANGLES[section] ?? 0;
    const [x, z] = polarPoint(wallR, angle);
    heap.position.set(x, 0, z);
    heap.rotation.y = -(angle + 90) * DEGREE;
    heap.scale.z = WALL_DEPTH;
    heap.castShadow = heap.receiveShadow = true;
    // Shifted by one, as 0 stands for the wall as a whole.
    heap.userData.pick = { kind: 'wall', id: section + 1 };
    view.wall.gapRubble[section] = heap;
  }
  (heap.material as MeshLambertMaterial).color.copy(color);
  if (heap.parent) return;
  scene.add(heap);
  pickables.push(heap);
}

export function swingGates(view: CityView, city: City, dt: number): void {
  if (view.stepped) view.wall.shut = gatesShut(city);
  // 1 is open, 0 shut.
  const target = view.wall.shut && !view.wall.gateShow ? 0 : 1;
  for (const gate of view.wall.gates) {
    if (gate.open === target) continue;
    const step = GATE_SPEED * dt;
    // The clamp cuts the last step short, so open lands exactly on the target and the comparison
    // above can end the motion.
    gate.open += clamp(target - gate.open, -step, step);
    view.drawing.act.anim = true;
    gate.leaves[0].rotation.y = -LEAF_TURN * gate.open;
    gate.leaves[1].rotation.y = LEAF_TURN * gate.open;
    settle(gate.g);
  }
}

export function syncWall(view: CityView, city: City): void {
  const { wall } = view;
  const shape = readWall(city);
  // The mural's outer pictures belong to the key because they decide which galleries are shown.
  const key = `${shapeKey(shape)}|${wall.mural?.outside ?? 0}`;
  if (key === wall.wallKey) return;
  wall.wallKey = key;
  showWall(view, shape);
}

/** Boiling oil pours from the gate nearest to a point, out of one hole after the other. */
export function pourOil(view: CityView, x: number, z: number): void {
  const { fx } = view;
  const { gates } = view.wall;
  const away = ({ g }: CityGate): number => (g.position.x - x) ** 2 + (g.position.z - z) ** 2;
  // On a tie the earlier gate stays; without gates the result is null and just the splash is
  // shown.
  const gate = gates.reduce<CityGate | null>((best, one) => (best && away(best) <= away(one) ? best : one), null);
  const splash = (): void => {
    fx.burst(x, z, 0xffa030, 24, 4, 0.22, 0.3);
    ring(fx, x, z, 0xff8020, 6, 0.9);
  };
  if (!gate) {
    splash();
    return;
  }
  const { xs, y, s, z: depth } = machicolationLayout(WALL_SCALE);
  const order = xs.map((hole) => ({ hole, at: Math.random() })).sort((a, b) => a.at - b.at);
  // Borrows two vectors of the scratch object. Their numbers are handed to pour one by one, so the
  // next hole can overwrite them.
  const spout = place.position;
  const ground = place.scale;
  order.forEach(({ hole }, a) => {
    const o = (Math.random() - 0.5) * 0.6;
    gate.g.localToWorld(spout.set(hole + o, y - 0.1 * s, depth));
    // The oil lands 0.5 to 1 unit further out than its hole, in the gate's own measure.
    gate.g.localToWorld(ground.set(hole + 1.5 * o, 0, depth - 0.5 - 0.5 * Math.random()));
    // The random part stays below 0.12, so the holes start in the shuffled order. The first one
    // carries the splash.
    const delay = 0.12 * a + 0.08 * Math.random();
    const radius = 0.2 + 0.06 * Math.random();
    pour(fx, [spout.x, spout.y, spout.z], ground.x, ground.z, delay, radius, a === 0 ? splash : undefined);
  });
}

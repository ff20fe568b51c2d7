import { type BufferGeometry, Group, type Material, Mesh } from 'three';
import { joinParts, placeParts } from '../../../art/models/kit';
import { sineHash } from './chance';
import { gateDims, gateGeometry, gateLeafGeometry } from './gateshape';
import type { WallRank } from './rank';
import { rubbleGeometry } from './rubbleshape';
import { wallTowerGeometry } from './towershape';
import {
  type Cell,
  cellId,
  courtHeart,
  type TowerSpot,
  type WallSectionState,
  type WallState,
  wallKindAt,
  worldOf,
} from './wallplan';
import { wallGeometry } from './wallshape';

/** One section of a court's walls in the 3D scene: its body, its towers, the leaves of a gate, and its rubble. */

/** Height of the ground; all others are above it. */
export const GROUND_Y = 0.2;
const TOWER_HEIGHT = 2.75;
const TOWER_RADIUS = 0.6;
/** The leaves hang a little inside of the gate's front. */
const LEAF_Z = -0.335;

/** A tower, placed from its section's middle. */
export interface SectionTower {
  readonly x: number;
  readonly z: number;
  readonly ry: number;
  readonly open: boolean;
  readonly cell: number;
}

export interface SectionView {
  readonly s: number;
  readonly gate: boolean;
  readonly len: number;
  readonly cells: readonly Cell[];
  readonly root: Group;
  readonly body: Mesh;
  readonly towers: Mesh | null;
  readonly tw: readonly SectionTower[];
  readonly rubble: Mesh;
  /** Hinges, the left one first. */
  readonly leaves: readonly Group[];
  readonly ry: number;
  readonly x: number;
  readonly z: number;
  /** Where its number and its bar float. */
  readonly top: number;
  st: number;
  dead: boolean;
  /** Seconds since it gave way, -1 while it stands and once it lies. */
  fall: number;
  hp: number;
  /** Damage that no number has shown yet, and seconds until one may. */
  dmg: number;
  dmgT: number;
  /** Seconds of the flash, then how much it wobbles and its leaves shake, 0 to 1. */
  hit: number;
  wob: number;
  ram: number;
  /** Seconds until the next smoke. */
  puff: number;
}

/** Geometries that all sections of a kind, a length and a stage share. */
type WallGeometries = (key: string, build: () => BufferGeometry) => BufferGeometry;

/** What all sections of a court have in common. */
export interface WallStyle {
  readonly cached: WallGeometries;
  /** Colour of the banners. */
  readonly cloth: number;
  readonly rank: WallRank;
}

export interface SectionLook extends WallStyle {
  readonly mat: Material;
  readonly cast: boolean;
  readonly towerSet: (section: number, towers: readonly SectionTower[], st: number) => BufferGeometry;
}

export const bodyGeometry = (
  { cached, cloth, rank }: WallStyle,
  gate: boolean,
  len: number,
  st: number,
): BufferGeometry =>
  gate
    ? cached(`g${len}:${st}:${rank.id}`, () => gateGeometry(len, st, cloth, rank))
    : cached(`w${len}:${st}:${rank.id}`, () => wallGeometry(len, st, rank, cloth));

/** All towers of a section as one mesh. */
export function towerSetGeometry(
  { cached, cloth, rank }: WallStyle,
  towers: readonly SectionTower[],
  st: number,
): BufferGeometry {
  return joinParts(
    towers.flatMap(({ x, z, ry, open }) => {
      const one = cached(`tw${st}:${open ? 1 : 0}:${rank.id}`, () =>
        wallTowerGeometry(Math.min(st, 3), open, TOWER_HEIGHT, TOWER_RADIUS, cloth, rank),
      );
      return placeParts([one.clone()], { x, z, ry });
    }),
  );
}

/** Which way a section runs; a single cell follows its neighbours, or stands across the way to the heart. */
function runsAlongX(state: WallState, { x0, z0, x1, z1 }: WallSectionState, [hx, hz]: Cell): boolean {
  if (x1 > x0 || z1 > z0) return x1 > x0;
  if (wallKindAt(state, x0 - 1, z0) || wallKindAt(state, x0 + 1, z0)) return true;
  if (wallKindAt(state, x0, z0 - 1) || wallKindAt(state, x0, z0 + 1)) return false;
  return Math.abs(z0 + 0.5 - hz) >= Math.abs(x0 + 0.5 - hx);
}

/** How a leaf hangs: by stage, each the left one first. */
export const leafAngle = (i: number, st: number): number =>
  (st >= 3 ? [0, 0.9] : st === 2 ? [0.12, 0.45] : [0, 0])[i] ?? 0;
export const leafTilt = (i: number, st: number): number => (i === 1 && st >= 2 ? -0.12 : 0);

function addLeaves(body: Mesh, len: number, { mat, cached }: SectionLook): Group[] {
  const { width, height } = gateDims(len);
  return [-1, 1].map((side) => {
    const hinge = new Group();
    hinge.position.set((side * width) / 2, 0, LEAF_Z);
    const leaf = new Mesh(
      cached(`l${len}`, () => gateLeafGeometry(width, height)),
      mat,
    );
    leaf.scale.x = side;
    hinge.add(leaf);
    body.add(hinge);
    return hinge;
  });
}

export function buildSection(
  state: WallState,
  section: WallSectionState,
  plan: readonly TowerSpot[],
  look: SectionLook,
): SectionView {
  const { mat, cast, cached, rank } = look;
  const { id, gate, x0, z0, x1, z1 } = section;
  const cells = section.bs.flatMap((b): Cell[] => (state.b[b] ? [[state.b[b].x, state.b[b].z]] : []));
  const len = cells.length;
  const heart = courtHeart(state);
  const [x, z] = [worldOf((x0 + x1 + 1) / 2), worldOf((z0 + z1 + 1) / 2)];
  const ry = runsAlongX(state, section, heart)
    ? z < worldOf(heart[1])
      ? 0
      : Math.PI
    : x < worldOf(heart[0])
      ? Math.PI / 2
      : -Math.PI / 2;

  const root = new Group();
  root.position.set(x, GROUND_Y, z);
  root.scale.y = rank.high;
  const add = (geometry: BufferGeometry, turn: number, shadow: boolean): Mesh => {
    const mesh = new Mesh(geometry, mat);
    // A falling wall tips about its own length.
    mesh.rotation.order = 'YXZ';
    mesh.rotation.y = turn;
    mesh.castShadow = shadow;
    mesh.receiveShadow = cast;
    root.add(mesh);
    return mesh;
  };
  const body = add(bodyGeometry(look, gate, len, 0), ry, cast);
  const own = new Set(cells.map(cellId));
  const tw = plan
    .filter(({ cell }) => own.has(cell))
    .map(({ wx, wz, ry: turn, open, cell }) => ({ x: wx - x, z: wz - z, ry: turn, open, cell }));
  const towers = tw.length ? add(look.towerSet(id, tw, 0), 0, cast) : null;
  const heap = cached(`r${gate ? 'g' : ''}${len}:${rank.id}`, () => rubbleGeometry(len, gate, rank));
  const rubble = add(heap, ry, false);
  rubble.visible = false;
  return {
    s: id,
    gate,
    len,
    cells,
    root,
    body,
    towers,
    tw,
    rubble,
    ry,
    x,
    z,
    leaves: gate ? addLeaves(body, len, look) : [],
    top: rank.high * (gate ? 3.05 : tw.length ? 2.75 : 2.45),
    st: 0,
    dead: false,
    fall: -1,
    hp: section.hp,
    dmg: 0,
    dmgT: 0,
    hit: 0,
    wob: 0,
    ram: 0,
    puff: sineHash(id, 3),
  };
}

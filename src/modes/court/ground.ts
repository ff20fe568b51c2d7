import {
  type BufferGeometry,
  Color,
  DodecahedronGeometry,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  Quaternion,
  Vector3,
} from 'three';
import { DETAIL_MAT, withGroundDetail } from '../../art/models/detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, joinParts, RIGHT_ANGLE } from '../../art/models/kit';
import { tuftGeometry } from '../../art/models/scenery';
import { heightRange } from '../../art/models/vertexkit';
import { inCourt, inStrip, KK_N, T_BOG, T_FLAT, T_HILL, T_ROCK } from '../../core/tables/courtgrid';
import type { CourtBuilding, CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import { GATE_H, type WallWorks } from './engines/wallworks';

/** The court's land: its cells, what grows on them, the wood around it, and how high one stands where. */

/** By kind of terrain: flat, hill, bog, rock. */
const TERRAIN_HEIGHTS = [0.2, 0.55, 0.12, 0.2] as const;
const standOn = (terrain: number | undefined): number => TERRAIN_HEIGHTS[terrain ?? T_FLAT] ?? GROUND_Y;

const FOOT = -0.6;
/** The land around the court lies lower. */
const MEADOW_Y = -0.4;
const MEADOW = { size: 520, color: 0x5f8a42 } as const;
const SAND = 0xc8b27a;
const GRASS = 0x6f9a4a;
const TERRAIN_COLORS: Readonly<Record<number, number>> = { [T_HILL]: 0x8aa25a, [T_BOG]: 0x4e5a3a, [T_ROCK]: 0x7d7a70 };
const GOLDEN = 2.399;
const TREES = touch ? 90 : 140;
const TUFTS = touch ? { share: 0.3, around: 160 } : { share: 0.6, around: 400 };
const TUFT_HEIGHT = 0.32;
const RUBBLE_H = 0.14;
/** The bed of a moat: its water lies below the ground. */
const BED_Y = 0.03;
/** A siege tower's bridge lifts heroes from this far on. */
const RAMP = { from: 1.6, over: 1.1 } as const;

const matrix = new Matrix4();
const quaternion = new Quaternion();
const place = new Vector3();
const size = new Vector3();
const up = new Vector3(0, 1, 0);
const tint = new Color();

const earths = new Map<number, MeshLambertMaterial>();
/** Ground materials register for good, so each colour is made once; a court that closes only disposes it. */
function earth(color: number): MeshLambertMaterial {
  const known = earths.get(color) ?? withGroundDetail(new MeshLambertMaterial({ color }), null, 3);
  earths.set(color, known);
  return known;
}

const flat = (width: number): BufferGeometry => new PlaneGeometry(width, width).rotateX(-RIGHT_ANGLE);
const middle = (cell: number): number => worldOf(cell + 0.5);

/** Calls for every cell of the court. */
function eachCell(terr: Uint8Array, call: (x: number, z: number, kind: number, height: number) => void): void {
  for (let z = 0; z < KK_N; z++) {
    for (let x = 0; x < KK_N; x++) {
      const kind = terr[z * KK_N + x] ?? T_FLAT;
      call(x, z, kind, standOn(kind));
    }
  }
}

/** The same cell always draws the same numbers. */
function cellRandom(x: number, z: number): () => number {
  let state = Math.imul(x + 1, 73856093) ^ Math.imul(z + 1, 19349663);
  return () => {
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return state / 0x7fffffff;
  };
}

export class CourtGround {
  readonly group = new Group();
  private readonly cells: InstancedMesh;
  private readonly strip: InstancedMesh;
  private readonly tuftGeo = tuftGeometry(0x7fae4e);
  private tuft: InstancedMesh | null = null;

  constructor(
    terr: Uint8Array,
    structures: readonly CourtBuilding[],
    private readonly mat: Material,
    private readonly cast: boolean,
  ) {
    const meadow = new Mesh(flat(MEADOW.size), earth(MEADOW.color));
    meadow.position.y = MEADOW_Y;
    meadow.receiveShadow = true;
    this.strip = landingStrip(terr);
    this.strip.visible = false;
    this.cells = landCells(terr);
    this.group.add(this.cells, meadow, this.solid(wood()), this.strip);
    const stones = rocksAndPuddles(terr);
    if (stones) this.group.add(this.solid(stones));
    this.dress(terr, structures);
  }

  /** What the land owes to what is built on it. */
  dress(terr: Uint8Array, structures: readonly CourtBuilding[]): void {
    layCells(this.cells, terr, structures);
    this.tufts(terr, structures);
  }

  private solid(geometry: BufferGeometry): Mesh {
    const mesh = new Mesh(geometry, this.mat);
    mesh.castShadow = mesh.receiveShadow = this.cast;
    return mesh;
  }

  showStrip(on: boolean): void {
    this.strip.visible = on;
  }

  /** Grass grows where nothing is built; an unchanged cell keeps its own. */
  private tufts(terr: Uint8Array, structures: readonly CourtBuilding[]): void {
    if (this.tuft) {
      this.tuft.removeFromParent();
      this.tuft.dispose();
    }
    const spots = tuftSpots(terr, structures);
    const mesh = new InstancedMesh(this.tuftGeo, this.mat, spots.length);
    const [low, high] = heightRange(this.tuftGeo);
    const k = TUFT_HEIGHT / Math.max(0.05, high - low);
    spots.forEach(([x, y, z, r], i) => {
      const wide = k * (0.7 + 0.6 * r);
      quaternion.setFromAxisAngle(up, 6.28 * r);
      matrix.compose(place.set(x, y, z), quaternion, size.set(wide, wide * (0.8 + 0.5 * r), wide));
      mesh.setMatrixAt(i, matrix);
      mesh.setColorAt(i, tint.setHSL(0.24 + 0.06 * r, 0.45, 0.55 + 0.25 * r));
    });
    mesh.receiveShadow = this.cast;
    this.tuft = mesh;
    this.group.add(mesh);
  }
}

function layCells(mesh: InstancedMesh, terr: Uint8Array, structures: readonly CourtBuilding[]): void {
  const moat = new Set(structures.filter(({ k }) => k === 'moat').map(({ x, z }) => z * KK_N + x));
  eachCell(terr, (x, z, _kind, height) => {
    const cell = z * KK_N + x;
    const top = moat.has(cell) ? BED_Y : height;
    mesh.setMatrixAt(cell, matrix.makeScale(1, top - FOOT, 1).setPosition(middle(x), (top + FOOT) / 2, middle(z)));
  });
  mesh.instanceMatrix.needsUpdate = true;
}

function landCells(terr: Uint8Array): InstancedMesh {
  // Tops overlap a little and sides begin below them: else dark sides would flicker through the seams.
  const block = joinParts([
    coloredMesh(boxPrim(1, 0.97, 1), 0xffffff, { y: -0.015 }),
    coloredMesh(flat(1.01), 0xffffff, { y: 0.5 }),
  ]);
  const mesh = new InstancedMesh(block, earth(0xffffff), KK_N * KK_N);
  eachCell(terr, (x, z, kind) => {
    // A faint checker makes the cells readable.
    const shade = (x + z) % 2 ? 0.97 : 1.03;
    tint.setHex(TERRAIN_COLORS[kind] ?? (inStrip(x, z) ? SAND : GRASS)).multiplyScalar(shade);
    mesh.setColorAt(z * KK_N + x, tint);
  });
  mesh.receiveShadow = true;
  return mesh;
}

function rocksAndPuddles(terr: Uint8Array): BufferGeometry | null {
  const parts: BufferGeometry[] = [];
  eachCell(terr, (x, z, kind, height) => {
    if (kind === T_ROCK) {
      const e = 0.35 + ((7 * x + 13 * z) % 5) * 0.08;
      const at = { x: middle(x), y: height + 0.5 * e, z: middle(z), ry: x + z, sy: 1.6 * e, m: DETAIL_MAT.STONE };
      parts.push(coloredMesh(new DodecahedronGeometry(0.48), 0x8a867a, at));
    } else if (kind === T_BOG && (3 * x + z) % 3 === 0) {
      const at = { x: middle(x) + 0.1, y: height + 0.005, z: middle(z) - 0.1 };
      parts.push(coloredMesh(cylinderPrim(0.32, 0.32, 0.01, 10), 0x3a5a5a, at));
    }
  });
  return parts.length ? joinParts(parts) : null;
}

function wood(): BufferGeometry {
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < TREES; i++) {
    const away = 34 + ((37 * i) % 30);
    const at = { x: away * Math.cos(GOLDEN * i), z: away * Math.sin(GOLDEN * i) };
    const s = 0.8 + ((13 * i) % 7) * 0.12;
    parts.push(
      coloredMesh(cylinderPrim(0.12, 0.16, 0.8, 6), 0x6a4a30, { ...at, y: MEADOW_Y + 0.4 * s, s }),
      coloredMesh(conePrim(0.7, 1.8, 7), i % 3 ? 0x2f6a3a : 0x3c7a40, { ...at, y: MEADOW_Y + 1.6 * s, s }),
    );
  }
  return joinParts(parts);
}

function landingStrip(terr: Uint8Array): InstancedMesh {
  const spots: Vector3[] = [];
  eachCell(terr, (x, z, kind, height) => {
    if (inStrip(x, z) && kind !== T_ROCK) spots.push(new Vector3(middle(x), height + 0.02, middle(z)));
  });
  const look = { color: 0x7dff8a, transparent: true, opacity: 0.28, depthWrite: false } as const;
  const mesh = new InstancedMesh(flat(0.92), new MeshBasicMaterial(look), spots.length);
  spots.forEach((spot, i) => {
    mesh.setMatrixAt(i, matrix.makeTranslation(spot));
  });
  return mesh;
}

type Tuft = readonly [x: number, y: number, z: number, variant: number];

function tuftSpots(terr: Uint8Array, structures: readonly CourtBuilding[]): Tuft[] {
  const built = new Uint8Array(KK_N * KK_N);
  for (const { x, z, s } of structures) {
    for (let i = 0; i < s * s; i++) {
      const cx = x + (i % s);
      const cz = z + Math.floor(i / s);
      if (inCourt(cx, cz)) built[cz * KK_N + cx] = 1;
    }
  }
  const spots: Tuft[] = [];
  eachCell(terr, (x, z, kind, height) => {
    if (built[z * KK_N + x] || (kind !== T_FLAT && kind !== T_HILL)) return;
    const draw = cellRandom(x, z);
    const many = Math.floor(draw() * 2.2 * TUFTS.share * (inStrip(x, z) ? 0.35 : 1) + 0.3);
    for (let i = 0; i < many; i++) {
      spots.push([worldOf(x + 0.15 + 0.7 * draw()), height, worldOf(z + 0.15 + 0.7 * draw()), draw()]);
    }
  });
  for (let i = 0; i < TUFTS.around; i++) {
    const away = 29.5 + ((29 * i) % 70) / 10;
    spots.push([away * Math.cos(GOLDEN * i), MEADOW_Y, away * Math.sin(GOLDEN * i), ((37 * i) % 100) / 100]);
  }
  return spots;
}

type Standing = Pick<CourtUnit, 'top' | 'side' | 'spec'>;

/** How high a unit stands at a point of the grid; without one, how high the ground is there. */
export function groundHeight(state: CourtState, walls: WallWorks, x: number, z: number, unit?: Standing): number {
  const cx = Math.floor(x);
  const cz = Math.floor(z);
  if (!inCourt(cx, cz)) return GROUND_Y;
  const cell = cz * KK_N + cx;
  let height = standOn(state.terr[cell]);
  const over = state.b[state.occ[cell] ?? -1];
  const posted = (unit?.top ?? -1) >= 0;
  if (over && over.sec >= 0 && !over.dead) {
    if (over.k === 'gate') return posted ? GROUND_Y + GATE_H : height;
    const turret = posted ? walls.towerY(cell) : -1;
    return GROUND_Y + (turret >= 0 ? turret : walls.walkOf(over.sec));
  }
  if (state.rub[cell]) height += RUBBLE_H;
  if (unit?.side !== 0 || unit.spec.eng) return height;
  for (const { id, bridge } of state.sec) {
    if (bridge < 0) continue;
    const away = Math.hypot(x - (bridge % KK_N) - 0.5, z - Math.floor(bridge / KK_N) - 0.5);
    if (away >= RAMP.from) continue;
    height = Math.max(height, GROUND_Y + walls.walkOf(id) * Math.min(1, (RAMP.from - away) / RAMP.over));
  }
  return height;
}

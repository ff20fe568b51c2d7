import type { Mesh, MeshLambertMaterial } from 'three';
import { isleRadius, type SkyIsle } from '../../core/map/isles';
import { clamp } from '../../core/math';
import { KEEP_GATE_DIRS, KEEP_ZONES, type KeepZone } from '../../core/tables/keep';
import { keepTown } from '../skymap/townplan';
import { ringNormal, ringPoint } from '../skymap/townshape';
import type { KeepTown } from '../skymap/towntypes';
import { INNER_WALL, OUTER_WALL } from '../skymap/townwalls';

/**
 * The ground of a Sky Keep as its war sees it, without a picture: the middle of the isle is the origin, x and z are the
 * map's x and y, and y is the height. Every ring is a share of the way from there to the isle's rim, which isn't round.
 */

/** The terraces below the hall: their rims and heights. */
export const LOWER_TERRACE = { f: 0.205, z: 7 } as const;
export const UPPER_TERRACE = { f: 0.122, z: 14 } as const;
/** From the moat up to the lower terrace, one before each gate; half their width. */
export const TERRACE_STAIRS = { f0: 0.243, f1: 0.205, hw: 5.5 } as const;
/** The only way up to the hall. */
export const FRONT_STAIR = { a: Math.PI / 2, hw: 4 } as const;
/** Its water level, and half the width of its bridges. */
export const MOAT = { f0: 0.243, f1: 0.278, y: -0.6, bridge: 3.6 } as const;
export const DOOR_HEIGHT = 7.2;
/** The towers beside the inner gates are slimmer here than on the map. */
export const INNER_GATE_TOWER = 4.6;

const CLEARANCE = 0.25;

export interface KeepGate {
  readonly g: number;
  readonly inner: boolean;
  readonly a: number;
  /** The middle of its gatehouse, the way out, and the way along the wall. */
  readonly x: number;
  readonly z: number;
  readonly nx: number;
  readonly nz: number;
  readonly tx: number;
  readonly tz: number;
  /** Half of the passage's width, of the house's depth, and of its length along the wall. */
  readonly hw: number;
  readonly hd: number;
  readonly hl: number;
  /** Height of its roof. */
  readonly top: number;
  readonly wallH: number;
  readonly wallT: number;
}

export interface KeepDoor {
  readonly G: KeepGate;
  /** Health and how far it is raised, 0 to 1; it moves toward `want`. */
  hp: number;
  open: number;
  want: number;
  broken: boolean;
  /** What is seen of it, once it is built. */
  leaf?: Mesh;
  mat?: MeshLambertMaterial;
  rubble?: Mesh;
}

/** A tower or an obelisk, which stands in the way. */
interface Post {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly y0: number;
  readonly y1: number;
}
export interface KeepDisc {
  readonly x: number;
  readonly z: number;
  readonly r: number;
}

const POST_CELL = 16;
const postKey = (column: number, row: number): number => column * 4096 + row;

function gateOf(isle: SkyIsle, a: number, g: number, inner: boolean): KeepGate {
  const wall = inner ? INNER_WALL : OUTER_WALL;
  const { f, th, h, gate } = wall;
  const half = gate.w / 2 / (isleRadius(isle, a) * f);
  const [x0, y0] = ringPoint(isle, f, a - half);
  const [x1, y1] = ringPoint(isle, f, a + half);
  const [x, y] = ringPoint(isle, f, a);
  const [nx, nz] = ringNormal(isle, f, a);
  const chord = Math.hypot(x1 - x0, y1 - y0);
  return {
    g,
    inner,
    a,
    x: x - isle.x + 0.35 * th * nx,
    z: y - isle.y + 0.35 * th * nz,
    nx,
    nz,
    tx: (x1 - x0) / chord,
    tz: (y1 - y0) / chord,
    hw: chord / 2 - (inner ? INNER_GATE_TOWER : gate.r) - CLEARANCE,
    hd: 1.15 * th,
    hl: chord / 2,
    top: gate.house,
    wallH: h,
    wallT: th,
  };
}

export class KeepSpace {
  readonly P: KeepTown;
  readonly K: SkyIsle;
  /** Only the first keep has a second wall. */
  readonly U: boolean;
  readonly hallR: number;
  readonly gates: readonly KeepGate[];
  readonly inner: readonly KeepGate[];
  readonly doors: readonly KeepDoor[];
  /** Where squads stand; no house is built there. */
  clear: readonly KeepDisc[] = [];
  private readonly posts = new Map<number, Post[]>();

  constructor(readonly k: 0 | 1) {
    this.P = keepTown(k);
    this.K = this.P.K;
    this.U = k === 0;
    this.hallR = this.U ? 9.5 : 8.5;
    const ways = KEEP_GATE_DIRS[k] ?? [];
    this.gates = ways.map((a, g) => gateOf(this.K, a, g, false));
    this.inner = this.U ? ways.map((a, g) => gateOf(this.K, a, g, true)) : [];
    this.doors = [...this.gates, ...this.inner].map((G) => ({ G, hp: 1, open: 0, want: 0, broken: false }));
  }

  get zones(): readonly KeepZone[] {
    return KEEP_ZONES[this.k] ?? [];
  }

  // Places

  /** A point of the map. */
  w(x: number, y: number): [x: number, z: number] {
    return [x - this.K.x, y - this.K.y];
  }

  /** On which ring a point lies, how far the rim is there, and the direction. */
  frac(x: number, z: number): { f: number; s: number; a: number } {
    const a = Math.atan2(z, x);
    const s = isleRadius(this.K, a);
    return { f: Math.hypot(x, z) / s, s, a };
  }

  ring(f: number, a: number): [x: number, z: number] {
    const d = f * isleRadius(this.K, a);
    return [d * Math.cos(a), d * Math.sin(a)];
  }

  normal(f: number, a: number): [nx: number, nz: number] {
    return ringNormal(this.K, f, a);
  }

  /** How far outside of a gate's middle a point lies, and how far aside. */
  local(gate: KeepGate, x: number, z: number): [out: number, aside: number] {
    const [dx, dz] = [x - gate.x, z - gate.z];
    return [dx * gate.nx + dz * gate.nz, dx * gate.tx + dz * gate.tz];
  }

  /** Distance from the straight line that leaves the middle in a direction. */
  lane(x: number, z: number, a: number): number {
    const [c, s] = [Math.cos(a), Math.sin(a)];
    return x * c + z * s < 0 ? Number.POSITIVE_INFINITY : Math.abs(z * c - x * s);
  }

  near(x: number, z: number): boolean {
    for (const disc of this.clear) {
      if ((x - disc.x) ** 2 + (z - disc.z) ** 2 < disc.r ** 2) return true;
    }
    return false;
  }

  // Posts

  addPost(x: number, z: number, r: number, y0: number, y1: number): void {
    const key = postKey(Math.floor(x / POST_CELL), Math.floor(z / POST_CELL));
    const post = { x, z, r, y0, y1 };
    const cell = this.posts.get(key);
    if (cell) cell.push(post);
    else this.posts.set(key, [post]);
  }

  /** The tower or obelisk in the way of somebody that wide, at that height. */
  postAt(x: number, z: number, r: number, y: number): KeepDisc | undefined {
    const column = Math.floor(x / POST_CELL);
    const row = Math.floor(z / POST_CELL);
    for (let i = column - 1; i <= column + 1; i++) {
      for (let j = row - 1; j <= row + 1; j++) {
        for (const one of this.posts.get(postKey(i, j)) ?? []) {
          if (y < one.y0 - 1 || y >= one.y1) continue;
          if ((x - one.x) ** 2 + (z - one.z) ** 2 < (one.r + r) ** 2) return one;
        }
      }
    }
    return undefined;
  }

  post(x: number, z: number, r: number, y: number): boolean {
    return this.postAt(x, z, r, y) !== undefined;
  }

  // Gates

  door(gate: KeepGate): KeepDoor | undefined {
    return this.doors.find(({ G }) => G === gate);
  }

  gateHp(gate: KeepGate): number {
    return this.door(gate)?.hp ?? 1;
  }

  isOpen(gate: KeepGate): boolean {
    const door = this.door(gate);
    return door !== undefined && (door.broken || door.open > 0.8);
  }

  /** Sets a gate's health and whether it shall stand open; at once, or as fast as it rises. */
  setGate(gate: KeepGate, hp: number, want = 0, snap = false): void {
    const door = this.door(gate);
    if (!door) return;
    door.hp = clamp(hp, 0, 1);
    door.want = want;
    door.broken = door.hp <= 0;
    if (snap) door.open = want;
  }
}

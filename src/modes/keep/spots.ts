import { isleRadius } from '../../core/map/isles';
import { clamp } from '../../core/math';
import type { BoxKind, TownItem, TownTower } from '../skymap/towntypes';
import { INNER_WALL, OUTER_WALL } from '../skymap/townwalls';
import {
  FRONT_STAIR,
  INNER_GATE_TOWER,
  type KeepDisc,
  type KeepGate,
  type KeepSpace,
  LOWER_TERRACE,
  MOAT,
  TERRACE_STAIRS,
  UPPER_TERRACE,
} from './space';
import { blocked, groundY } from './walk';

/** Where the zones of a keep are, and where those who fight for them stand. */

/** A place and the way to look: its outward side is the front. */
export interface KeepSpot {
  readonly x: number;
  readonly z: number;
  readonly y: number;
  readonly nx: number;
  readonly nz: number;
}

export type KeepZoneMark =
  | { readonly kind: 'dot'; readonly x: number; readonly z: number; readonly y: number; readonly r: number }
  | { readonly kind: 'ring'; readonly f: number };

/** A place on a gatehouse's roof or on the wall beside it. */
export interface GateSlot {
  readonly x: number;
  readonly z: number;
  readonly y: number;
  readonly roof: boolean;
}

const outside = ({ x, z, nx, nz, hd }: KeepGate, away: number): [x: number, z: number] => [
  x + (hd + away) * nx,
  z + (hd + away) * nz,
];

export function front(gate: KeepGate): KeepSpot {
  const [x, z] = outside(gate, 1);
  return { x, z, y: 0, nx: gate.nx, nz: gate.nz };
}

/** The ring on which a ward is fought for: so far inside of its wall. */
function wardRing(space: KeepSpace, kind: 'out' | 'in', a: number): number {
  const r = isleRadius(space.K, a);
  if (kind === 'in') return Math.max(0.33, INNER_WALL.f - (INNER_WALL.th / 2 + 17) / r);
  return clamp(OUTER_WALL.f - (OUTER_WALL.th / 2 + 19) / r, 0.6, 0.85);
}

/** Where a zone's fighters stand when it is attacked through a gate. */
export function spot(space: KeepSpace, zone: number, entry: number): KeepSpot {
  const at = space.zones.find(({ id }) => id === zone);
  if (!at || at.kind === 'gate') return front(space.gates[at?.gate ?? 0] ?? (space.gates[0] as KeepGate));
  const hall = at.kind === 'hall';
  const a = hall ? FRONT_STAIR.a : (space.gates[entry]?.a ?? 0);
  const f = at.kind === 'hall' ? (LOWER_TERRACE.f + UPPER_TERRACE.f) / 2 : wardRing(space, at.kind, a);
  const [x, z] = space.ring(f, a);
  const [nx, nz] = space.normal(f, a);
  return { x, z, y: hall ? groundY(space, x, z, 0) : 0, nx, nz };
}

/** Where the outer court is fought for, behind each of the outer gates. */
export const courtSpots = (space: KeepSpace): KeepSpot[] =>
  space.zones.filter(({ kind }) => kind === 'out').flatMap(({ id }) => space.gates.map(({ g }) => spot(space, id, g)));

/** What squads need free of houses: the yards behind the outer gates and the wards' fighting places. */
export function clearSpots(space: KeepSpace): KeepDisc[] {
  const yards = space.gates.map(({ x, z, nx, nz }) => ({ x: x - 9 * nx, z: z - 9 * nz, r: 12 }));
  const wards = space.zones.flatMap(({ id, kind }) => {
    if (kind === 'gate' || kind === 'hall') return [];
    return space.gates.flatMap(({ g }) => {
      const { x, z, nx, nz } = spot(space, id, g);
      if (kind !== 'out') return { x, z, r: 14 };
      // In the outer court roofs before the camera would hide who defends it, and those beside it the picture's corners.
      const corners = [-22, 22].map((aside) => ({ x: x - 23 * nx - aside * nz, z: z - 23 * nz + aside * nx, r: 8 }));
      return [{ x: x - 5 * nx, z: z - 5 * nz, r: 21 }, ...corners];
    });
  });
  return [...yards, ...wards];
}

const LIGHT_BOXES: readonly BoxKind[] = ['house', 'stall', 'barn'];
const HOUSES: readonly BoxKind[] = [...LIGHT_BOXES, 'hall'];

/** Whether a piece of the town makes room for a squad. */
export function givesWay(space: KeepSpace, item: TownItem): boolean {
  if (item.t !== 'tower' && item.t !== 'box') return false;
  const light = item.t === 'tower' ? item.roof === 'obel' : LIGHT_BOXES.includes(item.kind);
  return light && space.near(...space.w(item.x, item.y));
}

/** Half the width of what is seen beyond the front stair. */
const STAIR_VIEW = 16;
/** Squads spread no farther from their fight. */
const SPREAD = 45;

/** Whether somebody can take a place near a fight: not in a wall, not in a house, and with both feet on the isle. */
export function roomAt(space: KeepSpace, fightX: number, fightZ: number) {
  const houses = space.P.items.flatMap((item) => {
    if (item.t !== 'box' || !HOUSES.includes(item.kind) || givesWay(space, item)) return [];
    const { w, d, ca, sa } = item;
    const [x, z] = space.w(item.x, item.y);
    return Math.hypot(x - fightX, z - fightZ) < SPREAD ? [{ x, z, w, d, ca, sa }] : [];
  });
  const inHouse = (x: number, z: number, r: number): boolean =>
    houses.some(({ x: hx, z: hz, w, d, ca, sa }) => {
      const [dx, dz] = [x - hx, z - hz];
      return Math.abs(dx * ca + dz * sa) < w / 2 + r && Math.abs(dz * ca - dx * sa) < d / 2 + r;
    });
  return (x: number, z: number, r: number): boolean => {
    const far = 1 + r / Math.hypot(x, z);
    if (groundY(space, x, z, 0) !== 0) return false;
    return !blocked(space, x, z, r, 0) && !blocked(space, x * far, z * far, 0, 0) && !inHouse(x, z, r);
  };
}

export function towerRadius({ U }: KeepSpace, { r, h }: TownTower): number {
  const { gate } = INNER_WALL;
  return U && r === gate.r && h === gate.h ? INNER_GATE_TOWER : r;
}

/** The lower towers at the front stair: they would stand between the hall's fight and whoever looks at it from above. */
export function besideStair(space: KeepSpace, { x, y }: Pick<TownTower, 'x' | 'y'>): boolean {
  const [px, pz] = space.w(x, y);
  const { f } = space.frac(px, pz);
  return f > UPPER_TERRACE.f && f < TERRACE_STAIRS.f0 && space.lane(px, pz, FRONT_STAIR.a) < STAIR_VIEW;
}

/** Sets up what nobody can walk through. */
export function addPosts(space: KeepSpace, items: readonly TownItem[] = space.P.items): void {
  for (const item of items) {
    if (item.t === 'slab') addPosts(space, item.kids);
    if (item.t !== 'tower' || givesWay(space, item)) continue;
    const r = item.roof === 'obel' ? 0.9 * item.r : towerRadius(space, item);
    space.addPost(...space.w(item.x, item.y), r, item.z, item.z + item.h);
  }
}

/** The zone that a point on the ground belongs to, or null. */
export function zoneAt(space: KeepSpace, x: number, z: number): number | null {
  const { f, s } = space.frac(x, z);
  if (f > 1.25) return null;
  let gate: KeepGate | undefined;
  let near = Number.POSITIVE_INFINITY;
  for (const one of space.gates) {
    const d = Math.hypot(x - one.x, z - one.z);
    if (d < near) [gate, near] = [one, d];
  }
  const beyond = (f - OUTER_WALL.f) * s > -OUTER_WALL.th / 2;
  if (gate && (near < gate.hl + 3 || (beyond && near < 45))) {
    return space.zones.find((zone) => zone.gate === gate.g)?.id ?? null;
  }
  if (beyond) return null;
  const kind = f < MOAT.f1 ? 'hall' : space.U && f < INNER_WALL.f ? 'in' : 'out';
  return space.zones.find((zone) => zone.kind === kind)?.id ?? null;
}

/** How a zone is marked on the ground. */
export function zoneMark(space: KeepSpace, zone: number): KeepZoneMark | null {
  const at = space.zones.find(({ id }) => id === zone);
  if (!at) return null;
  if (at.kind === 'hall') return { kind: 'ring', f: MOAT.f1 + 0.012 };
  if (at.kind === 'in') return { kind: 'ring', f: (MOAT.f1 + INNER_WALL.f) / 2 };
  if (at.kind === 'out') return { kind: 'ring', f: ((space.U ? INNER_WALL.f : MOAT.f1) + OUTER_WALL.f) / 2 };
  const gate = space.gates[at.gate ?? -1];
  if (!gate) return null;
  const [x, z] = outside(gate, 5);
  return { kind: 'dot', x, z, y: 0, r: 7 };
}

/** The way of those who come through the air to an outer gate. */
export function approach(space: KeepSpace, g: number): [x: number, z: number][] {
  const gate = space.gates[g];
  if (!gate) return [];
  const rim = 0.985 * isleRadius(space.K, gate.a);
  const pier = [46, 21, 0].map((away): [number, number] => [
    (rim + away) * Math.cos(gate.a),
    (rim + away) * Math.sin(gate.a),
  ]);
  return [...pier, outside(gate, 1.5)];
}

/** Before the hall's door, at the head of the front stair. */
export function stoneDoor(space: KeepSpace): KeepSpot {
  const [x, z] = space.w(space.P.stone.x, space.P.stone.y);
  return { x, z: z + space.hallR + 0.7, y: UPPER_TERRACE.z, nx: 0, nz: 1 };
}

/** Where the guards of a gate stand: rows on its roof, then two rows on the wall to both sides. */
export function gateSlots(space: KeepSpace, gate: KeepGate): GateSlot[] {
  const { a, x, z, nx, nz, tx, tz, hd, hw, hl, wallH, wallT } = gate;
  const slots: GateSlot[] = [];
  const side = hw - 0.7;
  for (let n = hd - 1; n > 0.8 - hd; n -= 1.25) {
    for (let t = -side; t <= side; t += 1.15) {
      slots.push({ x: x + n * nx + t * tx, z: z + n * nz + t * tz, y: gate.top, roof: true });
    }
  }
  const { f } = gate.inner ? INNER_WALL : OUTER_WALL;
  const r = f * isleRadius(space.K, a);
  const start = hl + (gate.inner ? INNER_GATE_TOWER : OUTER_WALL.gate.r) + 0.8;
  for (let i = 0; i < 40; i++) {
    for (const row of [0.16 * wallT, -0.2 * wallT]) {
      for (const way of [-1, 1]) {
        const angle = a + (way * (start + 1.2 * i)) / r;
        const [px, pz] = space.ring(f, angle);
        const [ox, oz] = space.normal(f, angle);
        const slot = { x: px + row * ox, z: pz + row * oz, y: wallH, roof: false };
        if (!space.post(slot.x, slot.z, 0.35, wallH)) slots.push(slot);
      }
    }
  }
  return slots;
}

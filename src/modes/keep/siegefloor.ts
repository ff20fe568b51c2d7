import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { KEEP_WORLD_THEMES } from '../../core/tables/keepcolors';
import { hash01, type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import { FIELD } from './siegeearth';
import { FRAME, type Yard } from './wreckage';

/** What an army has left of grass and paving on the near side of its fight. */

/** Blades that part from one foot; they are seen from the court's side. */
function tuft({ k, at }: Yard, solid: KeepMeshBuilder, aside: number, out: number, seed: number): void {
  const [near, far] = [at(0, -1), at(0, 0)];
  const toward: Point3 = [near[0] - far[0], 0.3, near[2] - far[2]];
  const size = 0.75 + 0.5 * seed;
  for (let i = 0; i < 7; i++) {
    const lean = (i - 3) / 3;
    const [u, v] = [aside + 0.2 * lean * size, out + 0.12 * hash01(3.7 * i + seed)];
    const high = size * (0.72 - 0.3 * Math.abs(lean) + 0.16 * hash01(5.9 * i + seed));
    const tone = toColour(KEEP_WORLD_THEMES[k].grass, 0.72 + 0.5 * hash01(2.3 * i + seed));
    solid.triN(at(u - 0.07, v), at(u + 0.07, v), at(u + 0.34 * lean * size, v + 0.3, high), toward, tone);
  }
}

const TUFTS = 44;
/** None grow so near to what lies in the picture's corners. */
const COVERED = 3.6;

/** Along the border of turf and trodden earth. */
function* tufts(yard: Yard, solid: KeepMeshBuilder): Generator<void> {
  for (let i = 0; i < TUFTS; i++) {
    if (i % 12 === 0) yield;
    const a = Math.PI * (0.04 + 0.92 * ((i + hash01(1.9 * i)) / TUFTS));
    const far = 1.02 + 0.34 * hash01(4.3 * i);
    const [aside, out] = [FIELD.wide * far * Math.cos(a), -FIELD.deep * far * Math.sin(a) - FIELD.in];
    const covered = FRAME.some(([u, v]) => Math.hypot(aside - u, out - v + 1) < COVERED);
    if (covered || !yard.free(aside, out, 0.3)) continue;
    // They stand in twos and threes.
    for (let n = 0; n < 1 + (i % 3); n++) tuft(yard, solid, aside + 0.55 * n, out - 0.3 * (n % 2), hash01(i + 7 * n));
  }
}

/** Where the keep's roads are paved, and how long a slab is. */
const PAVED = { from: -11, to: -27, aside: 24, slab: 1.15 } as const;
const UP: Point3 = [0, 1, 0];
/** A slab's corners, one after the other. */
const CORNERS = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
] as const;

/** The way of a road, as a step of one metre, and how wide one of its rows is. */
interface Row {
  readonly du: number;
  readonly dv: number;
  readonly wide: number;
}

function slab({ at }: Yard, solid: KeepMeshBuilder, stone: Rgb, row: Row, u: number, v: number, seed: number): void {
  const { du, dv, wide } = row;
  const corner = (p: number, q: number, y: number): Point3 => {
    const s = p * (0.4 + 0.07 * hash01(seed + p + 3 * q)) * PAVED.slab;
    const t = q * (0.4 + 0.07 * hash01(seed + 5 * p + q)) * wide;
    return at(u + du * s - dv * t, v + dv * s + du * t, y);
  };
  const [a, b, c, d] = CORNERS.map(([p, q]) => corner(p, q, 0.1)) as [Point3, Point3, Point3, Point3];
  const tone = scaleColour(stone, 0.7 + 0.28 * hash01(7 * seed));
  solid.quadN(a, b, c, d, UP, tone);
  const middle = corner(0, 0, 0);
  CORNERS.forEach(([p, q], n) => {
    const [e, f] = CORNERS[(n + 1) % 4] as (typeof CORNERS)[number];
    const [foot, head, next] = [corner(p, q, 0), corner(p, q, 0.1), corner(e, f, 0.1)];
    const away: Point3 = [head[0] + next[0] - 2 * middle[0], 0, head[2] + next[2] - 2 * middle[2]];
    solid.quadN(foot, head, next, corner(e, f, 0), away, scaleColour(tone, 0.5));
  });
}

/** Worn slabs with gaps, where the keep's roads come to the fight. */
function* slabs(yard: Yard, solid: KeepMeshBuilder): Generator<void> {
  const stone = toColour(KEEP_WORLD_THEMES[yard.k].road, 0.92);
  for (const { way, wide } of yard.roads) {
    yield;
    const rows = Math.max(2, Math.round(wide / PAVED.slab));
    for (let i = 1; i < way.length; i++) {
      const [[au, av], [bu, bv]] = [way[i - 1], way[i]] as [[number, number], [number, number]];
      const long = Math.hypot(bu - au, bv - av);
      const row: Row = { du: (bu - au) / long, dv: (bv - av) / long, wide: wide / rows };
      for (let along = PAVED.slab / 2; along < long; along += PAVED.slab) {
        for (let n = 0; n < rows; n++) {
          const across = (n + 0.5 - rows / 2) * row.wide;
          const step = along + (n % 2 ? PAVED.slab / 2 : 0);
          const [u, v] = [au + row.du * step - row.dv * across, av + row.dv * step + row.du * across];
          if (v > PAVED.from || v < PAVED.to || Math.abs(u) > PAVED.aside) continue;
          const seed = hash01(1.3 * u + 2.9 * v);
          // Trodden into the earth toward the fight.
          if (seed >= 0.12 + 0.09 * Math.max(0, v + 17)) slab(yard, solid, stone, row, u, v, seed);
        }
      }
    }
  }
}

export function* layFloor(yard: Yard, solid: KeepMeshBuilder): Generator<void> {
  yield* slabs(yard, solid);
  yield* tufts(yard, solid);
}

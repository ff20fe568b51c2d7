/*
 * Builds the meshes of a wall being stormed: a cracked stretch, a broken one, the rubble of a
 * breach and a row of leaning stakes. The exported builders collect small coloured shapes in a
 * list and join them into one geometry at the end. Both stretches start from wallBody and then add
 * cracks, patches and fallen stones, placed along the wall in shares of its length but outward
 * from it in plain units. Tilts and tints are seeded by list indices, so reordering a list changes
 * how its stones look.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, joinParts, type Parts, rodBetween, spherePrim } from '../kit';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { boxAt } from './kit/forms';
import { stoneScale, WALL_STONE, wallBody, wallTop } from './wall';

/** The ring wall under attack: cracked, half fallen, and a heap of stones where it was broken through. */

const { PLANK, SOIL, STONE } = DETAIL_MAT;
export const PROP_STONE = WALL_STONE;
const WALL_MOSS = 0x5f7440;
const CRACK = 0x4a443c;
const DEEP_CRACK = 0x3e3830;

/** A wall's faces, from its middle. */
const FACES = [-0.462, 0.462] as const;

/** Points are in shares of the wall's length and of its scale, for the face toward -z; the other one mirrors them. */
interface Crack {
  readonly width: number;
  readonly line: readonly (readonly [x: number, y: number])[];
}

interface Segment {
  readonly length: number;
  readonly scale: number;
  /** How much larger than usual its stones are. */
  readonly stone: number;
}

/**
 * The +z face takes x negated, which amounts to a half turn about the wall's middle, so a viewer
 * in front of either face sees the same pattern. A point at x 0.3 lands at -0.3 on the face at
 * 0.462.
 */
const mirrorOf = (face: number): 1 | -1 => (face < 0 ? 1 : -1);

/** A crack as a chain of thin dark slabs on a face. */
function crackParts({ length, scale, stone }: Segment, crack: Crack, face: number, color: number): Parts {
  const width = crack.width * stone;
  const points = crack.line.map(([x, y]) => [x * mirrorOf(face) * length, y * scale] as const);
  // Dropping the first point shifts the indices, so points[i] is the start of the slab that ends
  // at [x1, y1]. A line of n points gives n - 1 slabs.
  return points.slice(1).map(([x1, y1], i) => {
    const [x0, y0] = points[i] ?? [x1, y1];
    const rz = Math.atan2(y1 - y0, x1 - x0);
    const long = Math.hypot(x1 - x0, y1 - y0) + width * 0.6;
    // Slabs lose 12% of the width per step: the fourth has 0.64 of it. Past nine slabs the factor
    // would turn negative.
    return boxAt(long, width * (1 - 0.12 * i), 0.012, color, (x0 + x1) / 2, (y0 + y1) / 2, face, { rz });
  });
}

/**
 * A thin disc turned upright. Its radius of 0.5 makes w and h full diameters, and h goes in as sz
 * because the turn about x brings that axis to the vertical.
 */
const patch = (w: number, h: number, color: number, x: number, y: number, z: number): BufferGeometry =>
  coloredMesh(cylinderPrim(0.5, 0.5, 0.012, 9), color, { x, y, z, rx: Math.PI / 2, sx: w, sz: h });

/** Stones at the wall's foot: where along it (in shares), how far out, how big. */
const fallenStones = (spots: readonly (readonly [number, number, number])[], length: number, scale: number): Parts =>
  spots.map(([x, z, size], i) => {
    // The box is 0.9 * s high but centred at 0.4 * s, so a level stone sinks 0.05 * s into the
    // ground.
    const s = size * scale;
    const lie = { ry: 2 * i + x, rz: (hashPair(i, 4) - 0.5) * 0.5, m: STONE };
    return boxAt(1.4 * s, 0.9 * s, 1.1 * s, jitterColor(PROP_STONE, 3 * i + 1, 0.08), x * length, 0.4 * s, z, lie);
  });

// biome-ignore format: one crack a line
const CRACKS: readonly Crack[] = [
  { width: 0.04, line: [[-0.16, 1.79], [-0.08, 1.4], [-0.2, 1.02], [-0.1, 0.6], [-0.16, 0.3]] },
  { width: 0.035, line: [[-0.08, 1.4], [0.06, 1.18]] },
  { width: 0.04, line: [[0.3, 1.79], [0.36, 1.5], [0.26, 1.24]] },
];

export function wallSegment(length: number, scale = 1): BufferGeometry {
  const stone = stoneScale(scale);
  const segment: Segment = { length, scale, stone };
  const parts: Parts = [];
  wallBody(parts, length, scale, 1.8 * scale - 0.2 * stone);
  wallTop(parts, length, scale, true);
  for (const z of FACES) {
    const mirror = mirrorOf(z);
    parts.push(
      ...CRACKS.flatMap((crack) => crackParts(segment, crack, z, CRACK)),
      patch(0.22 * length, 0.42 * scale, shadeColor(PROP_STONE, 0.7), 0.12 * length * mirror, 0.55 * scale, z * 0.985),
      patch(0.3 * stone, 0.18 * stone, WALL_MOSS, -0.32 * length * mirror, 1.12 * scale, z),
    );
  }
  const stones = [
    [-0.3, -0.72, 0.2],
    [0.05, -0.85, 0.16],
    [0.28, -0.66, 0.22],
    [-0.1, 0.7, 0.14],
  ] as const;
  parts.push(...fallenStones(stones, length, (1 + stone) / 2));
  return joinParts(parts);
}

// biome-ignore format: one crack a line
const DEEP_CRACKS: readonly Crack[] = [
  { width: 0.06, line: [[0.02, 1.5], [-0.08, 1.1], [0.04, 0.72], [-0.06, 0.32], [0.02, 0.05]] },
  { width: 0.05, line: [[-0.08, 1.1], [-0.28, 0.9], [-0.36, 0.55]] },
  { width: 0.05, line: [[0.04, 0.72], [0.26, 0.6], [0.4, 0.72]] },
];

/** What still stands above the break, and one block that leans over it. */
function brokenTop({ length, scale, stone }: Segment, top: number): Parts {
  // Five columns share the length, each 0.02 wider than a fifth so that they overlap. With length
  // 5 their centres are -2, -1, 0, 1 and 2.
  const stumps = [0.52, 0.22, 0.4, 0.08, 0.3].map((share, i) => {
    const high = share * scale;
    const x = -length / 2 + ((i + 0.5) * length) / 5;
    const lean = { rz: (hashPair(i, 6) - 0.5) * 0.1, m: STONE };
    const color = jitterColor(PROP_STONE, 5 * i + 2, 0.06);
    // Odd columns are 0.78 deep and moved 0.04 toward +z: there they end level with the others at
    // 0.43, and at -z they stand 0.08 further back.
    const odd = i % 2;
    return boxAt(length / 5 + 0.02, high, odd ? 0.78 : 0.86, color, x, top + high / 2 - 0.02, odd * 0.04, lean);
  });
  const leaning = { rz: 0.35, ry: 0.2, m: STONE };
  // The leaning block stands over the first and tallest stump, also centred at -0.4 * length, so
  // this 0.52 must follow that stump's share.
  const y = top + 0.52 * scale + 0.14 * stone;
  const color = jitterColor(PROP_STONE, 8, 0.06);
  return [...stumps, boxAt(0.5 * stone, 0.4 * stone, 0.92, color, -0.4 * length, y, 0, leaning)];
}

/** Whole blocks of the wall that lie before and behind it. */
function fallenBlocks(length: number, size: number): Parts {
  const blocks = [
    [0.2, -1.05],
    [-0.25, -1.25],
    [0.34, 0.95],
  ] as const;
  return blocks.map(([x, z], i) => {
    const lie = { ry: 0.6 * i + 0.3, rz: 0.12 * (i - 1), m: STONE };
    const color = jitterColor(PROP_STONE, 11 * i, 0.07);
    return boxAt(0.5 * size, 0.45 * size, 0.9, color, x * length, 0.2 * size, z, lie);
  });
}

export function brokenWallSegment(length: number, scale = 1): BufferGeometry {
  const stone = stoneScale(scale);
  const segment: Segment = { length, scale, stone };
  const top = 1.2 * scale;
  const parts: Parts = [];
  wallBody(parts, length, scale, top);
  parts.push(...brokenTop(segment, top));
  for (const z of FACES) {
    const mirror = mirrorOf(z);
    parts.push(
      ...DEEP_CRACKS.flatMap((crack) => crackParts(segment, crack, z, DEEP_CRACK)),
      patch(0.3 * length, 0.55 * scale, shadeColor(PROP_STONE, 0.7), -0.18 * length * mirror, 0.85 * scale, z * 0.985),
      patch(0.3 * stone, 0.18 * stone, WALL_MOSS, 0.3 * length * mirror, 0.95 * scale, z),
      patch(0.26 * stone, 0.16 * stone, WALL_MOSS, -0.36 * length * mirror, 0.42 * scale, z),
    );
  }
  const stones = [
    [-0.4, -0.75, 0.26],
    [-0.05, -0.9, 0.3],
    [0.1, -1.55, 0.2],
    [0.4, -0.8, 0.24],
    [-0.15, -1.7, 0.16],
    [0.02, 0.72, 0.2],
    [-0.38, 0.8, 0.16],
  ] as const;
  const size = (1 + stone) / 2;
  parts.push(...fallenBlocks(length, size), ...fallenStones(stones, length, size));
  return joinParts(parts);
}

/** The rubble of a breach, between the two broken ends of the wall. */
export function gatewayPiers(width: number, scale = 1): BufferGeometry {
  const half = width / 2;
  const parts: Parts = [];
  // Mirrored by the sign of side. The tall block ends at half the width and the low one begins
  // where it stops, 0.7 further in, so the ruin steps down toward the middle. Adding side to the
  // seed gives the two ends different tints.
  for (const side of [-1, 1]) {
    const stone = (seed: number) => jitterColor(PROP_STONE, seed + side, 0.06);
    parts.push(
      boxAt(0.7, 1.05 * scale, 0.9, stone(3), side * (half - 0.35), 0.525 * scale, 0, { rz: side * 0.05, m: STONE }),
      boxAt(0.5, 0.5 * scale, 0.84, stone(7), side * (half - 0.95), 0.25 * scale, 0, { m: STONE }),
      boxAt(0.4, 0.3, 0.7, stone(13), side * (half - 0.4), 1.05 * scale + 0.12, 0.05, { rz: side * 0.3, m: STONE }),
    );
  }
  // The heap is a squashed sphere, 0.38 high and sunk by 0.02. The mound function repeats its
  // outline with 0.36 at the middle, so change the radii in both places. Beyond the outline mound
  // gives 0.
  parts.push(
    coloredMesh(cylinderPrim(1.05 * half, 1.15 * half, 0.04, 16), 0x9a8c74, { y: 0.02, sz: 0.55, m: SOIL }),
    coloredMesh(spherePrim(1, 14, 8), 0x8a8070, { y: -0.02, sx: 0.82 * half, sy: 0.38, sz: 1.5, m: STONE }),
  );
  /** Height of the heap at a point. */
  const mound = (x: number, z: number): number =>
    0.36 * Math.sqrt(Math.max(0, 1 - (x / (0.82 * half)) ** 2 - (z / 1.5) ** 2));
  for (let k = 0; k < 24; k++) {
    const size = 0.14 + 0.34 * hashPair(k, 3);
    const x = (hashPair(k, 1) - 0.5) * (width - 0.8);
    const z = -2.3 + 3.9 * hashPair(k, 2);
    const color = k % 3 ? jitterColor(PROP_STONE, k, 0.08) : 0x8e887c;
    const lie = { ry: 6 * hashPair(k, 5), rz: hashPair(k, 7) - 0.5, m: STONE };
    parts.push(boxAt(1.4 * size, 0.8 * size, 1.1 * size, color, x, mound(x, z) + 0.3 * size, z, lie));
  }
  // These positions do not follow the width. For a width of 4 the heap reaches 1.64 along x, so
  // the block at [1.4, 0.9] falls outside it and lies on the ground, centred at 0.16.
  const blocks = [
    [-1.2, -1.1],
    [0.6, -1.7],
    [1.4, 0.9],
    [-0.3, 0.55],
  ] as const;
  blocks.forEach(([x, z], i) => {
    const lie = { ry: 0.8 * i, rz: 0.2 - 0.1 * i, m: STONE };
    parts.push(boxAt(0.5, 0.45, 0.9, jitterColor(PROP_STONE, 17 * i, 0.07), x, mound(x, z) + 0.16, z, lie));
  });
  parts.push(
    boxAt(1.8, 0.14, 0.22, 0x4a3420, -0.5, 0.5, -0.4, { ry: 0.5, rz: 0.18, m: PLANK }),
    boxAt(1.3, 0.12, 0.2, 0x3a2818, 0.9, 0.42, 0.3, { ry: -0.7, rz: -0.15, m: PLANK }),
  );
  return joinParts(parts);
}

// Stakes before the wall

const STAKES = [
  [-0.24, 0.92, 0.7],
  [0.02, 1.05, 0.62],
  [0.26, 0.86, 0.76],
] as const;

/** Three stakes that lean toward the field. */
export function stakeBundle(metal = false): BufferGeometry {
  const tip = metal ? 0xaab2bc : 0xc8b08a;
  const parts = STAKES.flatMap(([x0, length, angle], k) => {
    // The angle is measured from the vertical, and the minus sign leans the stake toward -z. The
    // first, 0.92 long at 0.7, starts 0.05 under the ground and its shaft ends about 0.65 up and
    // 0.59 out.
    const [dx, dy, dz] = [0.12 * Math.sin(1.7 * k), Math.cos(angle), -Math.sin(angle)];
    const at = (along: number) => [x0 + dx * along, -0.05 + dy * along, 0.05 * k + dz * along] as const;
    return [
      rodBetween(at(0), at(length), 0.065, jitterColor(0x7a5a36, 3 * k, 0.08), 0.055),
      rodBetween(at(length - 0.01), at(length + 0.2), 0.056, tip, 0.004),
    ];
  });
  parts.push(rodBetween([-0.42, 0.26, -0.16], [0.42, 0.28, -0.2], 0.03, 0x4a3420));
  return joinParts(parts);
}

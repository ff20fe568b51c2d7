/*
 * Supplies the school's building blocks: stone halls, windows, star shields, two kinds of bell
 * housing, classroom wings and teaching things. The larger pieces are composed from the smaller,
 * as a wing is a hall with a gable roof, windows and a medallion, so a change to a shared piece
 * shows up all over the school. Parts are modelled looking along +x and then turned to the wall
 * they belong on. Nothing is stored between calls; variety in the books comes from a seed.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GLASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableRoof, roofFinial } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { cornerQuoins, ledgeBand, plinthStones } from './kit/walls';
import { pennantPole } from './props';
import {
  SCHOOL_BARGE,
  SCHOOL_BOARD,
  SCHOOL_DRESSED,
  SCHOOL_PAGE,
  SCHOOL_PALE,
  SCHOOL_SLATE,
  SCHOOL_WALL,
} from './schoolcolors';

/** Halls, bells and things to learn with. What has a front looks along +x. */

const { PLANK, SLATE, STONE } = DETAIL_MAT;
const BELL = 0xb8863a;

/** Books by colour of their backs. */
const SPINES = [0xa83a34, 0x2e5e94, 0x3c7a4a, 0xc8902c, 0x6a3a78] as const;

/**
 * Keeps one frame, sill and glass for all school windows, so callers choose only the size and the
 * place.
 */
export const schoolWindow = (w: number, h: number): BufferGeometry[] =>
  windowParts({ w, h, arch: true, frame: SCHOOL_DRESSED, glass: GLASS_COLOR, sill: SCHOOL_DRESSED });

/** Walls on a plinth with dressed corners; the length runs along x. */
export const hallBody = (x: number, z: number, length: number, depth: number, high: number): BufferGeometry[] => [
  boxAt(length, high, depth, SCHOOL_WALL, x, high / 2, z, stone),
  ...plinthStones(length, depth, 0.3, SCHOOL_PALE, { x, z, out: 0.06 }),
  ...cornerQuoins(length, depth, 0.3, high - 0.36, SCHOOL_DRESSED, { x, z }),
  ledgeBand(length, depth, high - 0.05, SCHOOL_DRESSED, { x, z, t: 0.1, out: 0.06 }),
];

/**
 * Shared roof settings for hall, porch and wings. Callers spread it last, so its keys would win
 * over the same keys set before it.
 */
export const slateGable = { kind: 'slate', barge: SCHOOL_BARGE, ridgeX: true, fillM: STONE } as const;

/** A round shield with a star, for gables and towers. */
export const starMedallion = (size: number): BufferGeometry[] => [
  drumAt(size, size, 0.04, 14, SCHOOL_DRESSED, 0.01, 0, 0, { rz: -RIGHT_ANGLE }),
  drumAt(0.84 * size, 0.84 * size, 0.05, 14, SCHOOL_SLATE, 0.015, 0, 0, { rz: -RIGHT_ANGLE }),
  ...[0, Math.PI / 4].map((rx) => boxAt(0.02, 0.74 * size, 0.74 * size, GOLD_COLOR, 0.045, 0, 0, { rx })),
];

// Bells

/** Open on all sides, on a roof's ridge. */
export function ridgeBelfry(s: number): BufferGeometry[] {
  // Modelled at full size with its foot at y 0 and then scaled, so `s` shrinks it toward the
  // ridge. A four-sided cone has its corners on the axes; the 45 degree turn lines its edges up
  // with the slab, which it overhangs slightly, 0.325 against 0.3.
  return placeParts(
    [
      boxAt(0.56, 0.3, 0.56, SCHOOL_WALL, 0, 0.15, 0, stone),
      boxAt(0.64, 0.06, 0.64, SCHOOL_DRESSED, 0, 0.32, 0),
      ...SIDES.flatMap((a) => SIDES.map((b) => boxAt(0.07, 0.46, 0.07, SCHOOL_DRESSED, 0.22 * a, 0.58, 0.22 * b))),
      drumAt(0.05, 0.13, 0.22, 8, BELL, 0, 0.6, 0),
      ballAt(0.03, IRON_COLOR, 0, 0.47, 0),
      boxAt(0.6, 0.06, 0.6, SCHOOL_DRESSED, 0, 0.83, 0),
      flatNormals(coneAt(0.46, 0.55, 4, SCHOOL_SLATE, 0, 1.13, 0, { ry: Math.PI / 4, m: SLATE })),
      ...roofFinial(0, 1.36, 0, GOLD_COLOR, 0.7),
    ],
    { s },
  );
}

/**
 * `h` is the height of the masonry alone. The open bell stage and the spire come on top and end
 * near h + 2.2, so a tower of 3.7 reaches about 5.9.
 */
export function bellTower(w: number, h: number): BufferGeometry[] {
  // Everything above the shaft is measured from `h`: posts up to h + 0.8, the slab from h + 0.78
  // to h + 0.92, and the spire from there. Changing one of these opens a gap unless the next moves
  // too. Three faces carry a medallion, two of them also a window.
  const parts = [
    boxAt(w, h, w, SCHOOL_WALL, 0, h / 2, 0, stone),
    ...plinthStones(w, w, 0.35, SCHOOL_PALE),
    ...cornerQuoins(w, w, 0.35, h - 0.35, SCHOOL_DRESSED),
    ...[0.45 * h, h - 0.85].map((y) => ledgeBand(w, w, y, SCHOOL_DRESSED, { t: 0.1, out: 0.06 })),
    ...(['f', 'b', 'l'] as const).flatMap((side) => mountOnFace(starMedallion(0.3), side, w / 2 + 0.01, 0, h - 0.42)),
    ...(['b', 'l'] as const).flatMap((side) => mountOnFace(schoolWindow(0.24, 0.5), side, w / 2, 0, 0.28 * h)),
    ...SIDES.flatMap((a) =>
      SIDES.map((b) => boxAt(0.18, 0.8, 0.18, SCHOOL_DRESSED, a * (w / 2 - 0.09), h + 0.4, b * (w / 2 - 0.09), stone)),
    ),
    boxAt(w - 0.04, 0.06, w - 0.04, SCHOOL_PALE, 0, h + 0.02, 0),
    drumAt(0.08, 0.2, 0.32, 8, BELL, 0, h + 0.5, 0),
    boxAt(0.7 * w, 0.05, 0.05, TIMBER_COLOR, 0, h + 0.7, 0),
    boxAt(w + 0.16, 0.14, w + 0.16, SCHOOL_DRESSED, 0, h + 0.85, 0, stone),
    flatNormals(coneAt(0.82 * w, 1.3, 4, SCHOOL_SLATE, 0, h + 1.57, 0, { ry: Math.PI / 4, m: SLATE })),
    ...roofFinial(0, h + 2.2, 0, GOLD_COLOR, 0.9),
  ];
  return parts;
}

// Wings

/** A classroom beside the hall; `side` is where its outer wall looks, toward +z or -z. */
export function classWing(
  x: number,
  z: number,
  length: number,
  depth: number,
  high: number,
  side: 1 | -1,
  flag: boolean,
) {
  // The end wall toward +x, which takes the tall window, the medallion and the flag. For a wing at
  // 0.05 with length 2.7 it is at 1.4.
  const front = x + length / 2;
  // Turns parts that look along +x to the outer wall: side 1 gives -90 degrees, which faces +z,
  // and side -1 faces -z.
  const out = -side * RIGHT_ANGLE;
  // A small turret with its own origin at the wall. Its body ends at x 0.15, exactly where its
  // window is set, so the two must move together.
  const bracket = [
    boxAt(0.1, 0.24, 0.1, SCHOOL_BARGE, 0.05, -0.1, 0, { rz: -0.5, m: PLANK }),
    boxAt(0.5, 0.4, 0.44, SCHOOL_WALL, -0.1, 0.24, 0, stone),
    ...placeParts(schoolWindow(0.2, 0.24), { x: 0.15, y: 0.2 }),
    flatNormals(coneAt(0.4, 0.34, 4, SCHOOL_SLATE, -0.1, 0.6, 0, { ry: Math.PI / 4, m: SLATE })),
  ];
  // The wall toward the hall gets no windows. The turret's origin lies 0.05 inside the outer wall,
  // so its body stands out by 0.1.
  return [
    ...hallBody(x, z, length, depth, high),
    ...gableRoof(depth, length, 0.8, high, SCHOOL_SLATE, { x, z, over: 0.16, fill: SCHOOL_WALL, ...slateGable }),
    ...placeParts(schoolWindow(0.5, 1.05), { x: front, y: 0.95, z }),
    ...placeParts(starMedallion(0.13), { x: front + 0.01, y: high + 0.3, z }),
    ...placeParts(bracket, { x: x + 0.2, y: high + 0.12, z: z + side * (depth / 2 - 0.05), ry: out }),
    ...[-0.65, 0.55].flatMap((dx) =>
      placeParts(schoolWindow(0.36, 0.62), { x: x + dx, y: 1, z: z + (side * depth) / 2, ry: out }),
    ),
    ...placeParts(schoolWindow(0.3, 0.5), { x: x - length / 2, y: 1, z, ry: Math.PI }),
    ...(flag ? pennantPole(front + 0.05, high + 0.75, z, SCHOOL_SLATE, 0.9, 0.38) : []),
  ];
}

// To learn with

/** Rings of gold around a blue globe. */
export function armillary(s: number): BufferGeometry[] {
  // Both the rings and the globe are centred at y 0.42, so each turn leaves them around the same
  // middle.
  const ring = (r: number, turn: { rx?: number; ry?: number; rz?: number }) =>
    coloredMesh(new TorusGeometry(r, 0.025, 5, 20), GOLD_COLOR, { y: 0.42, ...turn });
  return placeParts(
    [
      drumAt(0.03, 0.05, 0.14, 6, GOLD_COLOR, 0, 0.07, 0),
      ring(0.3, { rx: RIGHT_ANGLE }),
      ring(0.3, { rz: 0.4 }),
      ring(0.282, { ry: RIGHT_ANGLE, rz: -0.5 }),
      ballAt(0.1, 0x5a8ae8, 0, 0.42, 0),
      drumAt(0.012, 0.012, 0.75, 5, GOLD_COLOR, 0, 0.42, 0, { rz: 0.4 }),
    ],
    { s },
  );
}

/**
 * Height, sideways place and length of each line. The first three share an edge, since z plus half
 * the length is 0.38 for each; a new length needs a new z to keep it.
 */
const CHALK = [[1.18, 0.18, 0.4], [1.06, 0.14, 0.48], [0.94, 0.2, 0.36], [0.84, -0.12, 0.6]] as const; // biome-ignore format: four lines

export const blackboard = (): BufferGeometry[] => [
  ...SIDES.map((side) => boxAt(0.08, 1.45, 0.08, TIMBER_COLOR, 0, 0.725, 0.5 * side, { m: PLANK })),
  boxAt(0.06, 0.72, 1.08, TIMBER_COLOR, 0, 1, 0, { m: PLANK }),
  boxAt(0.07, 0.62, 0.96, SCHOOL_BOARD, 0, 1, 0),
  boxAt(0.12, 0.08, 1.24, SCHOOL_SLATE, 0, 1.42, 0),
  ...[0, Math.PI / 4].map((rx) => boxAt(0.03, 0.2, 0.2, GOLD_COLOR, 0.05, 1.08, -0.25, { rx })),
  ...CHALK.map(([y, z, long]) => boxAt(0.02, 0.025, long, 0xf4f4ee, 0.05, y, z)),
];

/** Books that lie on each other; the seed chooses them. */
export function bookStack(count: number, seed: number): BufferGeometry[] {
  // Height of the pile so far, carried from book to book. Array.from calls back in index order, so
  // each book rests on those before it.
  let y = 0;
  return Array.from({ length: count }, (_, k) => {
    const thick = 0.05 + 0.03 * hashPair(k, seed);
    const long = 0.24 + 0.08 * hashPair(seed, k);
    const ry = (hashPair(k, seed + 5) - 0.5) * 0.7;
    // Boxes are placed by their middle, so this must be read before `y` grows. Books 0.06 and 0.07
    // thick get middles at 0.03 and 0.095.
    const middle = y + thick / 2;
    y += thick;
    // The page block is shifted by 0.012 and so peeps out 0.007 on the +x side, while the cover
    // hides it at the back and at both ends. Cover and pages share one turn, which keeps the book
    // whole.
    return placeParts(
      [
        boxAt(0.19, thick, long, SPINES[(k + seed) % SPINES.length] ?? SPINES[0], 0, 0, 0),
        boxAt(0.18, 0.72 * thick, long - 0.02, SCHOOL_PAGE, 0.012, 0, 0),
      ],
      { y: middle, ry },
    );
  }).flat();
}

/** Where the master's book lies open. */
export const lectern = (): BufferGeometry[] => [
  boxAt(0.34, 0.06, 0.4, TIMBER_COLOR, 0, 0.03, 0, { m: PLANK }),
  boxAt(0.09, 0.8, 0.12, TIMBER_COLOR, 0, 0.43, 0, { m: PLANK }),
  boxAt(0.36, 0.04, 0.5, TIMBER_COLOR, 0, 0.88, 0, { rz: 0.35, m: PLANK }),
  ...SIDES.map((side) => boxAt(0.24, 0.025, 0.19, SCHOOL_PAGE, 0, 0.92, 0.1 * side, { rz: 0.35, rx: 0.12 * side })),
  boxAt(0.25, 0.02, 0.02, SPINES[0], 0, 0.91, 0, { rz: 0.35 }),
];

/** A globe on a stand. */
export const schoolGlobe = (x: number, z: number, r: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.1, 0.16, 0.08, 8, TIMBER_COLOR, 0, 0.04, 0, { m: PLANK }),
      drumAt(0.03, 0.035, 0.4, 6, TIMBER_COLOR, 0, 0.26, 0),
      coloredMesh(new TorusGeometry(1.12 * r, 0.02, 5, 18), GOLD_COLOR, { y: 0.44 + r, rz: 0.35 }),
      ballAt(r, 0x4a90cc, 0, 0.44 + r, 0),
      ballAt(0.6 * r, 0x6aa850, 0.5 * r, 0.5 + r, 0.2 * r),
      ballAt(0.5 * r, 0x6aa850, -0.4 * r, 0.36 + r, 0.5 * r),
    ],
    { x, z },
  );

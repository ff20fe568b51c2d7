/*
 * Builds the bank's ornament out of a few primitives: boxes, drums, balls, open tubes, and the
 * coin and ring that already face +x. Each builder returns new geometries around its own origin,
 * and the caller moves them into place with placeParts. Larger pieces are composed from smaller
 * ones, as the pediment is from a medallion and leaves, or a balustrade run from rails, posts and
 * urns. Flat layers are set at slightly different x so that the front ones stand proud of those
 * behind.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, type Placement, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  BANK_FOOT,
  BANK_GLASS,
  BANK_GOLD,
  BANK_STEEL,
  BANK_STEEL_DARK,
  BANK_STEP,
  BANK_TIMBER,
  BANK_TRIM,
  BANK_TRIM_DARK,
  BANK_TYMPANUM,
  BANK_WALL,
} from './bankcolors';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { archRing, flatNormals, halfDisc, prismPart } from './kit/solids';

/** The classical pieces of the bank. What has a front looks along +x. */

const { GLASS, MARBLE, PLANK, STONE } = DETAIL_MAT;

/** A cylinder without ends, for what stands between two plates. */
const tube = (top: number, bottom: number, high: number, color: number, y: number, sides = 10): BufferGeometry =>
  coloredMesh(cylinderPrim(top, bottom, high, sides, true), color, { y, m: MARBLE });

/** A disc that faces +x. */
const coin = (radius: number, thick: number, color: number, at: Placement = {}, sides = 18): BufferGeometry =>
  coloredMesh(cylinderPrim(radius, radius, thick, sides), color, { rz: -RIGHT_ANGLE, ...at });

/** A hoop that faces +x. */
const ring = (radius: number, thick: number, color: number, at: Placement = {}, sides = 18): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, thick, 5, sides).rotateY(RIGHT_ANGLE), color, at);

// Windows and walls; the origin is the middle of the opening

export function bankWindow(w: number, h: number): BufferGeometry[] {
  return [
    boxAt(0.04, h, w, BANK_GLASS, 0.01, 0, 0, { m: GLASS }),
    boxAt(0.03, h, 0.03, IRON_COLOR, 0.03, 0, 0),
    boxAt(0.03, 0.03, w, IRON_COLOR, 0.03, 0.12 * h, 0),
    ...SIDES.map((side) => boxAt(0.08, h + 0.06, 0.07, BANK_TRIM, 0.03, 0, side * (w / 2 + 0.035), { m: STONE })),
    boxAt(0.15, 0.07, w + 0.26, BANK_TRIM, 0.06, h / 2 + 0.07, 0, { m: STONE }),
    boxAt(0.12, 0.05, w + 0.16, BANK_TRIM_DARK, 0.05, -h / 2 - 0.03, 0, { m: STONE }),
  ];
}

export function bankArchedWindow(w: number, h: number): BufferGeometry[] {
  // Here h is only the straight part; the arch adds w / 2 above it. With w 0.36 and h 0.632 the
  // glass ends 0.316 + 0.18 = 0.496 above the origin, so callers must leave room for more than h /
  // 2.
  return [
    boxAt(0.04, h, w, BANK_GLASS, 0.01, 0, 0, { m: GLASS }),
    halfDisc(w / 2, 0.04, BANK_GLASS, { x: 0.01, y: h / 2, m: GLASS }, 6),
    ...SIDES.flatMap((side) => [
      boxAt(0.08, h, 0.08, BANK_TRIM, 0.03, 0, side * (w / 2 + 0.04), { m: STONE }),
      drumAt(0.013, 0.013, h, 4, IRON_COLOR, 0.04, 0, 0.22 * w * side),
    ]),
    archRing(w / 2 + 0.04, 0.05, BANK_TRIM, { x: 0.03, y: h / 2 }, 6),
    boxAt(0.1, 0.15, 0.1, BANK_TRIM, 0.05, h / 2 + w / 2 + 0.05, 0, { m: STONE }),
    boxAt(0.14, 0.06, w + 0.22, BANK_TRIM_DARK, 0.05, -h / 2 - 0.03, 0, { m: STONE }),
    boxAt(0.03, 0.03, w, IRON_COLOR, 0.035, h / 2, 0),
  ];
}

export const bankOculus = (radius: number): BufferGeometry[] => [
  coin(radius, 0.04, BANK_GLASS, { x: 0.01, m: GLASS }, 6),
  ring(radius, 0.035, BANK_TRIM, { x: 0.02 }, 6),
];

/**
 * Stands on its origin, unlike the windows, which are centred on theirs. The two 0.1 blocks use up
 * the 0.2 that the shaft lacks, so the whole is exactly `high`.
 */
export const bankPilaster = (high: number): BufferGeometry[] => [
  boxAt(0.06, high - 0.2, 0.18, BANK_TRIM, 0.03, high / 2, 0, { m: STONE }),
  ...[0.05, high - 0.05].map((y) => boxAt(0.1, 0.1, 0.24, BANK_TRIM_DARK, 0.05, y, 0, { m: STONE })),
];

// Columns and balustrades

export function bankColumn(high: number, r: number, ringed = false): BufferGeometry[] {
  // From the ground up: plinth, base, shaft, capital and top plate. The four pieces besides the
  // shaft are 0.1 high each, so `high` must exceed 0.4 for a shaft to remain. Widths scale with r
  // while these heights do not. The two side drums lie along x and form the scrolls of the
  // capital.
  const parts = [
    boxAt(2.7 * r, 0.1, 2.7 * r, BANK_STEP, 0, 0.05, 0, { m: STONE }),
    tube(1.15 * r, 1.3 * r, 0.1, BANK_TRIM_DARK, 0.15),
    flatNormals(tube(0.86 * r, r, high - 0.4, BANK_TRIM, high / 2)),
    tube(1.25 * r, 0.88 * r, 0.1, BANK_TRIM_DARK, high - 0.15),
    boxAt(2.7 * r, 0.1, 2.7 * r, BANK_WALL, 0, high - 0.05, 0, { m: MARBLE }),
    ...SIDES.map((side) =>
      drumAt(0.42 * r, 0.42 * r, 2.2 * r, 5, BANK_TRIM, 0, high - 0.13, 1.05 * r * side, { rz: RIGHT_ANGLE }),
    ),
  ];
  if (ringed) parts.push(coloredMesh(cylinderPrim(0.92 * r, 0.92 * r, 0.05, 10, true), GOLD_COLOR, { y: high - 0.25 }));
  return parts;
}

/** Along z. */
export function bankBalustrade(length: number, high = 0.32, spacing = 0.22): BufferGeometry[] {
  // The spacing is a target that gives way to a whole number of balusters, at least two. A length
  // of 1.95 at 0.22 gives 8.86, so nine, about 0.217 apart.
  const count = Math.max(2, Math.round(length / spacing));
  return [
    boxAt(0.16, 0.06, length, BANK_TRIM_DARK, 0, 0.03, 0, { m: STONE }),
    boxAt(0.18, 0.06, length + 0.02, BANK_TRIM, 0, high - 0.03, 0, { m: STONE }),
    ...Array.from({ length: count }, (_, k) => {
      // Puts each baluster in the middle of an equal cell, which leaves half a gap at both ends:
      // the first of nine on 1.95 stands at -0.867.
      const z = ((k + 0.5) / count - 0.5) * length;
      return boxAt(0.06, high - 0.12, 0.06, BANK_WALL, 0, high / 2, z, { ry: Math.PI / 4 });
    }),
  ];
}

export function urnFinial(gilded = false): BufferGeometry[] {
  const [body, tip] = gilded ? [GOLD_COLOR, BANK_GOLD] : [BANK_TRIM, GOLD_COLOR];
  return [
    drumAt(0.035, 0.055, 0.07, 5, body, 0, 0.035, 0),
    ballAt(0.085, body, 0, 0.13, 0, { sy: 1.2 }),
    drumAt(0.075, 0.05, 0.04, 6, body, 0, 0.23, 0),
    coneAt(0.04, 0.1, 5, tip, 0, 0.3, 0),
  ];
}

/**
 * The letters name edges of the rectangle: f is its high x, b its low x, l its low z and r its
 * high z.
 */
type RunSide = 'f' | 'b' | 'l' | 'r';

/** Balustrades along some sides of a flat roof, with a post at each corner that they reach. */
export function balustradeRun(
  [x0, x1, z0, z1]: readonly [x0: number, x1: number, z0: number, z1: number],
  y: number,
  sides: readonly RunSide[],
  urns: 'none' | 'plain' | 'gilded' = 'none',
): BufferGeometry[] {
  const middle = { x: (x0 + x1) / 2, z: (z0 + z1) / 2 };
  // Rails are shorter than the edge by 0.22, one post's width, because a post centred on each
  // corner takes half of that at either end. The l and r rails are turned, since bankBalustrade
  // runs along z.
  const edges: Readonly<Record<RunSide, { x: number; z: number; length: number; ry: number }>> = {
    f: { x: x1, z: middle.z, length: z1 - z0 - 0.22, ry: 0 },
    b: { x: x0, z: middle.z, length: z1 - z0 - 0.22, ry: 0 },
    l: { x: middle.x, z: z0, length: x1 - x0 - 0.22, ry: RIGHT_ANGLE },
    r: { x: middle.x, z: z1, length: x1 - x0 - 0.22, ry: RIGHT_ANGLE },
  };
  const parts = sides.flatMap((side) => {
    const { length, ...at } = edges[side];
    return placeParts(bankBalustrade(length), { ...at, y });
  });
  // Walks the corners rather than the sides, so a corner where two runs meet gets one post, not
  // two. Sides b, l and r give four posts, as l and r also reach the front corners.
  for (const [x, alongZ] of [
    [x0, 'b'],
    [x1, 'f'],
  ] as const) {
    // biome-ignore format: the corners
    for (const [z, alongX] of [[z0, 'l'], [z1, 'r']] as const) { // biome-ignore format: the corners
      if (!sides.includes(alongZ) && !sides.includes(alongX)) continue;
      parts.push(boxAt(0.22, 0.38, 0.22, BANK_TRIM, x, y + 0.19, z, { m: STONE }));
      if (urns !== 'none') parts.push(...placeParts(urnFinial(urns === 'gilded'), { x, y: y + 0.38, z }));
    }
  }
  return parts;
}

// Pediment and entablature

function crownMedallion(r: number): BufferGeometry[] {
  return [
    coin(r, 0.06, GOLD_COLOR),
    ring(0.9 * r, 0.08 * r, BANK_GOLD, { x: 0.03 }),
    coin(0.62 * r, 0.07, shadeColor(GOLD_COLOR, 0.88), { x: 0.005 }),
    boxAt(0.03, 0.2 * r, 0.66 * r, BANK_GOLD, 0.045, -0.14 * r, 0),
    ...[-1, 0, 1].map((k) => {
      // The middle point stands 0.04 r higher than its neighbours. The cones reach 0.02 r or more
      // into the zone of the band below, except the raised one, which just touches less deeply.
      const y = 0.1 * r + (k === 0 ? 0.04 * r : 0);
      return coneAt(0.11 * r, 0.32 * r, 4, BANK_GOLD, 0.045, y, 0.25 * r * k, { sx: 0.4 });
    }),
  ];
}

/** Leaves around the lower half of a medallion. */
function laurelLeaves(r: number): BufferGeometry[] {
  return SIDES.flatMap((side) =>
    [0, 1, 2, 3].map((k) => {
      // Measured from +z, so minus a right angle is the lowest point. The leaves climb from there
      // on both sides, the last one 1.5 radians up, just short of the medallion's mid-height.
      const angle = -RIGHT_ANGLE + side * (0.42 + 0.36 * k);
      const [y, z] = [1.2 * r * Math.sin(angle), 1.2 * r * Math.cos(angle)];
      // Turning by -angle points the narrow z axis away from the centre, so the long side of the
      // leaf follows the wreath.
      const leaf = { sx: 0.35, sz: 0.55, rx: -angle };
      return ballAt(0.17 * r, k % 2 ? GOLD_COLOR : BANK_GOLD, 0.02, y, z, leaf);
    }),
  );
}

/** A coin with a bar on both of its faces. */
export function signMedallion(r: number): BufferGeometry[] {
  return [
    coin(r, 0.09, GOLD_COLOR),
    ...SIDES.flatMap((side) => [
      ring(0.88 * r, 0.07 * r, BANK_GOLD, { x: 0.045 * side }),
      coin(0.5 * r, 0.02, shadeColor(GOLD_COLOR, 0.85), { x: 0.05 * side }, 12),
      boxAt(0.02, 0.5 * r, 0.12 * r, BANK_GOLD, 0.065 * side, 0, 0),
    ]),
  ];
}

/** The triangle over a front of that width, standing on `y`. */
export function coinPediment(x: number, width: number, y: number, rise: number, laurel: boolean): BufferGeometry[] {
  const half = width / 2;
  const inner = half - 0.18;
  // The sunken triangle keeps the slope of the roof but is smaller. Width 3 and rise 0.95 give
  // 1.32 / 1.5 * 0.95 - 0.05 = 0.786, and a medallion radius of about 0.283.
  const high = (inner / half) * rise - 0.05;
  const tilt = Math.atan2(rise, half);
  // Leaves sit at 1.2 times the radius they are given, so the factor 0.92 brings them to 1.1
  // medallion radii, close around the rim.
  const medallion = [...crownMedallion(0.36 * high), ...(laurel ? laurelLeaves(0.92 * 0.36 * high) : [])];
  return [
    prismPart([[-inner, 0], [inner, 0], [0, high]], 0.03, BANK_TYMPANUM, { x: x + 0.01, y: y + 0.06, ry: RIGHT_ANGLE }), // biome-ignore format: one triangle
    ...SIDES.map((side) =>
      boxAt(
        0.14,
        0.11,
        Math.hypot(half + 0.08, rise),
        BANK_TRIM,
        x + 0.05,
        y + rise / 2 + 0.02,
        side * (half / 2 - 0.02),
        {
          rx: side * tilt,
          m: STONE,
        },
      ),
    ),
    ...placeParts(medallion, { x: x + 0.03, y: y + 0.06 + 0.38 * high }),
  ];
}

/** The beams above a row of columns; its upper side is .52 above `y`. */
export function bankEntablature(
  x: number,
  w: number,
  d: number,
  y: number,
  rosettes: readonly number[],
): BufferGeometry[] {
  // Rounds down, so the teeth are never closer than 0.16: a depth of 3 gives 18 of them, about
  // 0.167 apart. They go on the front only.
  const dentils = Math.floor(d / 0.16);
  return [
    boxAt(w, 0.18, d, BANK_WALL, x, y + 0.09, 0, { m: STONE }),
    boxAt(w + 0.02, 0.03, d + 0.02, BANK_TRIM_DARK, x, y + 0.19, 0),
    boxAt(w - 0.04, 0.2, d - 0.04, BANK_TRIM, x, y + 0.3, 0, { m: STONE }),
    boxAt(w + 0.16, 0.12, d + 0.16, BANK_TRIM, x, y + 0.46, 0, { m: STONE }),
    ...Array.from({ length: dentils }, (_, k) => {
      const z = ((k + 0.5) / dentils - 0.5) * d;
      return boxAt(0.06, 0.06, 0.06, BANK_TRIM_DARK, x + w / 2, y + 0.37, z);
    }),
    ...rosettes.map((z) => rosette({ x: x + w / 2 - 0.01, y: y + 0.3, z })),
  ];
}

/** A gilded knob that faces +x. */
export const rosette = (at: Placement): BufferGeometry => coin(0.07, 0.03, GOLD_COLOR, at, 8);

// The vault, and figures

export function vaultDoor(r: number): BufferGeometry[] {
  // Each bar passes through the hub and is as long as the handwheel is wide, so three of them at
  // 60 degrees make six spokes.
  const spoke = (k: number) => boxAt(0.03, 0.68 * r, 0.035, BRASS_COLOR, 0.15, 0, 0, { rx: (k * Math.PI) / 3 });
  return [
    boxAt(0.05, 2 * r + 0.34, 2 * r + 0.34, BANK_TRIM, 0.025, 0, 0, { m: STONE }),
    coin(r + 0.05, 0.06, BANK_STEEL_DARK, { x: 0.05 }),
    coin(r, 0.1, BANK_STEEL, { x: 0.07 }, 16),
    ring(r, 0.045, BRASS_COLOR, { x: 0.1 }),
    ring(0.62 * r, 0.025, BANK_STEEL_DARK, { x: 0.12 }),
    ring(0.34 * r, 0.03, BRASS_COLOR, { x: 0.14 }, 12),
    ballAt(0.06, GOLD_COLOR, 0.15, 0, 0),
    ...[0, 1, 2].map(spoke),
    ...Array.from({ length: 8 }, (_, k) => {
      const angle = (k * Math.PI) / 4;
      return boxAt(0.04, 0.06, 0.06, BRASS_COLOR, 0.13, 0.8 * r * Math.sin(angle), 0.8 * r * Math.cos(angle));
    }),
    ...SIDES.map((side) => boxAt(0.08, 0.14, 0.22, BANK_STEEL_DARK, 0.1, 0.5 * r * side, -0.92 * r)),
    boxAt(0.08, 0.16, 0.16, BANK_TRIM, 0.05, r + 0.17, 0, { m: STONE }),
  ];
}

/** A robed figure that holds up a coin. */
export function coinStatue(color: number): BufferGeometry[] {
  // `color` tints the figure alone; plinth and coin keep their own. The arm at +z is raised to the
  // coin, the other hangs down.
  return [
    boxAt(0.28, 0.16, 0.28, BANK_TRIM_DARK, 0, 0.08, 0, { m: STONE }),
    boxAt(0.32, 0.04, 0.32, BANK_TRIM, 0, 0.18, 0, { m: STONE }),
    drumAt(0.075, 0.12, 0.4, 6, color, 0, 0.4, 0),
    ballAt(0.1, color, 0, 0.6, 0, { sx: 0.75, sy: 0.6, sz: 1.5 }),
    drumAt(0.03, 0.03, 0.08, 5, color, 0, 0.67, 0),
    ballAt(0.07, color, 0, 0.75, 0),
    drumAt(0.026, 0.026, 0.28, 5, color, 0, 0.47, -0.15),
    drumAt(0.026, 0.026, 0.3, 5, color, 0, 0.73, 0.15, { rx: 0.1 }),
    coin(0.1, 0.03, GOLD_COLOR, { y: 0.95, z: 0.18 }, 10),
  ];
}

export function bankSignPost(high: number, r: number, arm = 0.85): BufferGeometry[] {
  const x = arm - 0.2;
  const hang = high - 0.2 - r;
  return [
    boxAt(0.28, 0.14, 0.28, BANK_FOOT, 0, 0.07, 0, { m: STONE }),
    boxAt(0.12, high, 0.12, BANK_TIMBER, 0, high / 2, 0, { m: PLANK }),
    boxAt(arm + 0.1, 0.1, 0.1, BANK_TIMBER, (arm - 0.02) / 2, high - 0.06, 0, { m: PLANK }),
    boxAt(0.5, 0.06, 0.06, BANK_TIMBER, 0.18, high - 0.24, 0, { rz: Math.PI / 4, m: PLANK }),
    ballAt(0.08, GOLD_COLOR, 0, high + 0.04, 0),
    ...SIDES.map((side) => {
      // The chains hang 0.45 r off the middle, where the coin's rim is only about 0.88 r above its
      // centre. They therefore have to reach 0.12 r past the coin's top, and the added 0.04 sinks
      // their ends into beam and coin.
      const chain = 0.1 + r - 0.88 * r;
      return drumAt(0.01, 0.01, chain + 0.04, 4, IRON_COLOR, x + 0.45 * r * side, high - 0.11 - chain / 2, 0);
    }),
    ...placeParts(signMedallion(r), { x, y: hang, ry: RIGHT_ANGLE }),
  ];
}

/**
 * The pole ends at 0.5, inside the coin, whose lower rim is at 0.45. One ring serves both faces
 * because its tube is thicker than the coin.
 */
export const coinVane = (): BufferGeometry[] => [
  drumAt(0.015, 0.02, 0.5, 5, GOLD_COLOR, 0, 0.25, 0),
  boxAt(0.36, 0.02, 0.02, IRON_COLOR, 0, 0.32, 0),
  coneAt(0.04, 0.1, 4, IRON_COLOR, 0.2, 0.32, 0, { rz: -RIGHT_ANGLE }),
  coin(0.15, 0.03, GOLD_COLOR, { y: 0.6 }, 14),
  ring(0.14, 0.018, BANK_GOLD, { y: 0.6 }, 14),
];

/*
 * Builds the cottage's walls, windows, roofs, chimney and garden pieces as lists of coloured
 * geometries for the caller to place. Builders take sizes, colours or seeds and return new parts;
 * no state is kept between calls, and scatter comes from hashes of seed and index. Larger pieces
 * reuse smaller ones: the dormer turns a small gable roof and sets a bare pane under it. Wall
 * pieces lie in the y-z plane with their faces toward +x, so a caller has to rotate them for the
 * other walls.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  HEARTH_FLOWER_A,
  HEARTH_FLOWER_B,
  HEARTH_GLASS,
  HEARTH_LEAF,
  HEARTH_ROOF,
  HEARTH_SHUTTER,
  HEARTH_STONE,
  HEARTH_TIMBER,
  HEARTH_TRIM,
  HEARTH_UPPER,
} from './hearthcolors';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { prismPart, taperedBox } from './kit/solids';

/** Pieces of the family's cottage. What has a front looks along +x. */

const { BRICK, CLOTH, FIELD, GLASS, LOG, PLANK, PLASTER, SLATE, SOIL, STONE } = DETAIL_MAT;

// The house

type Span = readonly [from: number, to: number];

/** Posts at their places, rails along foot and head and wherever told, braces between two places. */
export function wallFraming(
  width: number,
  high: number,
  base: number,
  posts: readonly number[],
  braces: readonly Span[] = [],
  rails: readonly number[] = [],
): BufferGeometry[] {
  // Posts and braces are centred boxes, so both hang on the mid-height of the wall; base is the
  // wall's foot, not its centre.
  const middle = base + high / 2;
  // The foot and head rails are 0.1 thick and inset by 0.05, which puts their outer edges level
  // with the wall's foot and head. The order of the posts doesn't matter, but each z also seeds
  // that post's tint, so moving a post recolours it.
  return [
    ...posts.map((z) =>
      boxAt(0.06, high, 0.1, jitterColor(HEARTH_TIMBER, 13 * z, 0.06), 0.03, middle, z, { m: PLANK }),
    ),
    ...[base + 0.05, base + high - 0.05, ...rails].map((y) =>
      boxAt(0.07, 0.1, width + 0.1, HEARTH_TIMBER, 0.03, y, 0, { m: PLANK }),
    ),
    ...braces.map(([a, b]) => {
      // A brace runs from a at the foot to b at the head, so swapping the pair leans it the other
      // way. With high 1.3 and the pair [0, 0.5] it rises 1.2 while moving 0.5, giving a length of
      // 1.3 and a tilt of about 22.6 degrees.
      const tilt = Math.atan2(b - a, high - 0.1);
      return boxAt(
        0.05,
        Math.hypot(b - a, high - 0.1),
        0.08,
        shadeColor(HEARTH_TIMBER, 0.95),
        0.03,
        middle,
        (a + b) / 2,
        {
          rx: tilt,
          m: PLANK,
        },
      );
    }),
  ];
}

/**
 * Origin is the middle of the glass. Flowers and shutters are both on unless switched off, and the
 * flower box hangs below the sill, so a pane with flowers needs free wall beneath it.
 */
export function cottagePane(w: number, h: number, { flowers = true, shutters = true } = {}): BufferGeometry[] {
  const window = windowParts({
    w,
    h,
    frame: HEARTH_TRIM,
    glass: HEARTH_GLASS,
    sill: HEARTH_STONE,
    shutter: shutters ? HEARTH_SHUTTER : undefined,
  });
  if (!flowers) return window;
  const blossoms = [HEARTH_FLOWER_A, 0xffd040, HEARTH_FLOWER_B] as const;
  // The width picks the first blossom colour, so panes of equal width match without a seed. For w
  // = 0.5, 5 % 3 is 2, and the row runs HEARTH_FLOWER_B, HEARTH_FLOWER_A, yellow.
  const first = Math.round(10 * w) % 3;
  return [
    ...window,
    boxAt(0.16, 0.13, w + 0.1, 0x7a4a2a, 0.11, -h / 2 - 0.13, 0, { m: PLANK }),
    ballAt(0.09, HEARTH_LEAF, 0.12, -h / 2 - 0.05, 0, { sz: (w + 0.1) / 0.18 }),
    ...[-0.34, 0, 0.34].map((share, k) =>
      ballAt(0.05, blossoms[(first + k) % 3] ?? HEARTH_FLOWER_A, 0.19, -h / 2 - 0.02, share * w),
    ),
  ];
}

/** One flat heart. */
export function familyEmblem(size: number, color: number, thick: number, x = 0): BufferGeometry {
  // Sixteen samples of the heart curve, with the end left open because the first point isn't
  // repeated. Dividing by 17 makes size the distance from the origin down to the tip: at k = 8 the
  // sum is -13 - 5 + 2 - 1 = -17, so y is -size.
  const curve = Array.from({ length: 16 }, (_, k): [number, number] => {
    const t = (2 * Math.PI * k) / 16;
    const z = 16 * Math.sin(t) ** 3;
    const y = 13 * Math.cos(t) - 5 * Math.cos(2 * t) - 2 * Math.cos(3 * t) - Math.cos(4 * t);
    return [(z * size) / 17, (y * size) / 17];
  });
  // The outline is drawn flat in x and y, then turned a quarter so that the heart faces along x
  // and thick becomes its depth there.
  return prismPart(curve, thick, color, { x, ry: RIGHT_ANGLE });
}

/**
 * The ridge runs along z and w spans the slopes along x; base is the height of the eaves. Callers
 * who want the gable to face +x turn the result by a right angle, as roofDormer does.
 */
export const smallGableRoof = (
  w: number,
  d: number,
  rise: number,
  base: number,
  roof: number,
  gable: number,
): BufferGeometry[] => {
  // The extra 0.08 lets the slabs reach past ridge and eaves. For w = 0.5 and rise = 0.26 the bare
  // slope is about 0.36, so each slab is about 0.44 long at a pitch near 46 degrees.
  const slope = Math.hypot(w / 2, rise) + 0.08;
  const pitch = Math.atan2(rise, w / 2);
  return [
    prismPart([[-w / 2, 0], [w / 2, 0], [0, rise]], d, gable, { y: base, m: PLANK }), // biome-ignore format: one gable
    ...SIDES.map((side) =>
      boxAt(slope, 0.05, d + 0.14, roof, (side * w) / 4 + 0.02 * side, base + rise / 2 + 0.01, 0, {
        rz: -side * pitch,
        m: SLATE,
      }),
    ),
  ];
};

/**
 * Drum and ring are both turned so their axes lie along x. The bars sit at 0.04, in front of the
 * glass, and cross at the origin.
 */
export const roundGableWindow = (r: number): BufferGeometry[] => [
  drumAt(r, r, 0.04, 14, HEARTH_GLASS, 0.01, 0, 0, { rz: -RIGHT_ANGLE, m: GLASS }),
  coloredMesh(new TorusGeometry(r, 0.04, 5, 14).rotateY(RIGHT_ANGLE), HEARTH_TRIM, { x: 0.03 }),
  boxAt(0.03, 2 * r, 0.03, HEARTH_TRIM, 0.04, 0, 0),
  boxAt(0.03, 0.03, 2 * r, HEARTH_TRIM, 0.04, 0, 0),
];

/** Looks along +x before it is turned out of its slope; the origin lies on the slope. */
export const roofDormer = (size: number): BufferGeometry[] => [
  boxAt(size, 1.3 * size, 1.3 * size, HEARTH_UPPER, -0.1 * size, 0.35 * size, 0, { m: PLASTER }),
  ...placeParts(smallGableRoof(1.5 * size, 1.5 * size, 0.6 * size, 0, HEARTH_ROOF, HEARTH_UPPER), {
    x: -0.25 * size,
    y: size,
    ry: RIGHT_ANGLE,
  }),
  ...placeParts(cottagePane(0.72 * size, 0.72 * size, { flowers: false, shutters: false }), {
    x: 0.4 * size,
    y: 0.42 * size,
  }),
];

/**
 * Here top is the height of the masonry, with pot and smoke above it. The shaft starts at 1.6,
 * where the tapered shoulder ends, so top must exceed 1.6: for top = 3 it is 1.4 tall, centred at
 * 2.3.
 */
export function chimneyStack(top: number): BufferGeometry[] {
  const rock = 0xb8a48a;
  const pot = 0xc06a44;
  // Rows hold x, height above top, z, radius and colour. The puffs grow, pale and drift toward +x
  // as they climb.
  const smoke = [
    [0.1, 0.48, 0, 0.14, 0xdedad4], [0.2, 0.7, 0.08, 0.18, 0xe6e2dc],
    [0.38, 0.92, 0.12, 0.22, 0xeeebe6], [0.62, 1.1, 0.1, 0.26, 0xf4f2ee],
  ] as const; // biome-ignore format: four puffs
  return [
    boxAt(0.86, 1.2, 0.5, rock, 0, 0.6, 0, { m: FIELD }),
    taperedBox(0.86, 0.5, 0.56, 0.4, 0.4, rock, { y: 1.4, m: FIELD }),
    boxAt(0.56, top - 1.6, 0.4, jitterColor(rock, 3, 0.05), 0, (top + 1.6) / 2, 0, { m: FIELD }),
    boxAt(0.68, 0.08, 0.52, HEARTH_STONE, 0, top - 0.3, 0, { m: STONE }),
    boxAt(0.62, 0.14, 0.46, 0xb85a40, 0, top - 0.17, 0, { m: BRICK }),
    boxAt(0.68, 0.1, 0.52, HEARTH_STONE, 0, top - 0.035, 0, { m: STONE }),
    drumAt(0.1, 0.12, 0.28, 8, pot, 0.08, top + 0.14, 0),
    drumAt(0.12, 0.12, 0.05, 8, shadeColor(pot, 0.85), 0.08, top + 0.29, 0),
    ...smoke.map(([x, y, z, r, color]) => ballAt(r, color, x, top + y, z, { sy: 0.82 })),
  ];
}

// The garden

export function gardenPatch(x: number, z: number, w: number, d: number, colors: readonly number[], seed: number) {
  // The soil reaches 0.14 while its stone edging stops at 0.12, so the bed shows inside the border
  // instead of sharing a surface with it.
  const parts = [
    boxAt(w + 0.08, 0.1, d + 0.08, HEARTH_STONE, x, 0.07, z, { m: STONE }),
    boxAt(w, 0.14, d, 0x6a4a30, x, 0.07, z, { m: SOIL }),
  ];
  // One plant for each 0.06 of area, but at least three: a bed of 1 by 0.6 gets ten. An empty
  // colour list yields undefined on lookup, and the blooms fall back to white.
  for (let c = 0; c < Math.max(3, Math.round((w * d) / 0.06)); c++) {
    // Swapping the hash arguments and adding 3 keeps x and z from being drawn from the same pair,
    // which would line the plants up on a diagonal. The 0.1 taken off keeps stems clear of the
    // edge.
    const [px, pz] = [x + (hashPair(c, seed) - 0.5) * (w - 0.1), z + (hashPair(seed, c + 3) - 0.5) * (d - 0.1)];
    parts.push(
      ballAt(0.075, c % 2 ? HEARTH_LEAF : 0x5aa046, px, 0.2, pz),
      ballAt(0.05, colors[c % colors.length] ?? 0xffffff, px + 0.02, 0.28, pz),
    );
  }
  return parts;
}

export const gardenShrub = (x: number, z: number, s: number, seed: number): BufferGeometry[] =>
  placeParts(
    [
      ballAt(0.17, jitterColor(HEARTH_LEAF, seed, 0.1), 0, 0, 0),
      ballAt(0.11, jitterColor(HEARTH_LEAF, seed + 2, 0.14), 0.1, -0.03, 0.08),
      ...[0, 1, 2].map((k) => {
        // Steps of 2.1 radians are close to a third of a turn, so the three blossoms spread evenly
        // while the seed turns the whole set.
        const angle = 2.1 * k + seed;
        return ballAt(0.035, k % 2 ? 0xffffff : HEARTH_FLOWER_B, 0.12 * Math.cos(angle), 0.11, 0.12 * Math.sin(angle));
      }),
    ],
    { x, y: 0.2, z, s },
  );

/**
 * Eight colours against three garment shapes: the same garment in the same colour returns only
 * after 24 pieces.
 */
const LAUNDRY = [HEARTH_FLOWER_A, 0xffffff, 0xffb4d2, 0x7ab8f0, 0xffe070, 0xff5a8a, 0x9ad87a, 0xc8a0ff] as const;

/**
 * Expects x1 below x2. A count of zero still gives poles and line, since the loop that uses share
 * never runs.
 */
export function washingLine(x1: number, x2: number, z: number, count: number): BufferGeometry[] {
  // Leaves 0.1 free at each pole. From -1 to 1 with six pieces, share is 0.3, c is capped at 0.24,
  // and the centres run from -0.75 to 0.75.
  const share = (x2 - x1 - 0.2) / count;
  const c = Math.min(0.24, 0.85 * share);
  const parts = [x1, x2].flatMap((x) => [
    drumAt(0.04, 0.05, 1.45, 6, 0x8a6040, x, 0.725, z, { m: LOG }),
    boxAt(0.05, 0.05, 0.32, 0x8a6040, x, 1.4, z),
  ]);
  parts.push(boxAt(x2 - x1, 0.015, 0.015, 0xf4f4f4, (x1 + x2) / 2, 1.38, z));
  for (let k = 0; k < count; k++) {
    const x = x1 + 0.1 + (k + 0.5) * share;
    const color = LAUNDRY[k % LAUNDRY.length] ?? 0xffffff;
    const cloth = (w: number, h: number, dx: number, y: number) => boxAt(w, h, 0.03, color, x + dx, y, z, { m: CLOTH });
    if (k % 3 === 0) parts.push(cloth(0.7 * c, 0.26, 0, 1.25), cloth(1.3 * c, 0.08, 0, 1.33));
    else if (k % 3 === 1) {
      // The skirt is 0.22 tall around 1.13, so its top meets the lower edge of the bodice at 1.24;
      // move one and the other has to follow.
      const skirt = prismPart([[-0.5 * c, -0.11], [0.5 * c, -0.11], [0.26 * c, 0.11], [-0.26 * c, 0.11]], 0.03, color, { x, y: 1.13, z, m: CLOTH }); // biome-ignore format: one skirt
      parts.push(cloth(0.6 * c, 0.12, 0, 1.3), skirt);
    } else
      parts.push(
        cloth(c, 0.08, 0, 1.33),
        cloth(0.42 * c, 0.24, 0.26 * c, 1.18),
        cloth(0.42 * c, 0.24, -0.26 * c, 1.18),
      );
    parts.push(boxAt(0.025, 0.05, 0.04, 0xc8a060, x, 1.39, z));
  }
  return parts;
}

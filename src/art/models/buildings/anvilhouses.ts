/*
 * Builds the two forge houses from one ForgeHouse record of plain measures, with y = 0 as the
 * ground. forgeShed sets a roof on posts, while stoneSmithy stacks base, walls, eaves and a hipped
 * roof with a lantern. The stone layers meet at fixed offsets from H: the piers' caps reach H +
 * 0.08, the eave beams fill H + 0.02 to H + 0.26, and the roof starts there. A change to one
 * offset must be carried into the next layer, or a gap opens under the roof.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, log, plank, stone } from '../detail';
import { type Point3, placeParts, SIDES, tubeBetween } from '../kit';
import { ANVIL } from './anvilcolors';
import { anvilFinial } from './anvilparts';
import { GOLD_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { pyramidRoof, roofFinial } from './kit/roofs';
import { archRing, halfDisc, taperedBox } from './kit/solids';

/** What stands over the master smiths' hearth: a shed at first, then a smithy of stone. Both are open toward +x. */

const { FIELD, GLASS, SLATE, STONE, TILE } = DETAIL_MAT;
const field = { m: FIELD };

/**
 * Measures shared by both houses: x0 is the back and x1 the open front, D is the full extent along
 * z, centred on 0, and H is the height at which the walls end. x0 has to be less than x1.
 */
export interface ForgeHouse {
  readonly level: number;
  readonly x0: number;
  readonly x1: number;
  readonly D: number;
  readonly H: number;
}

export function forgeShed({ level, x0, x1, D, H }: ForgeHouse): BufferGeometry[] {
  const [middle, length] = [(x0 + x1) / 2, x1 - x0];
  // Used twice, for the roof and for the finial, which sits 0.05 above the peak: at 2.9 for level
  // 1 with H = 1.8.
  const rise = level === 1 ? 1.05 : 1.25;
  const edge = D / 2 - 0.12;
  // The longer shed of level 2 gets a third post in the middle of each side.
  const posts = level === 1 ? [x0 + 0.12, x1 - 0.12] : [x0 + 0.12, middle, x1 - 0.12];
  // Long and cross beams are centred at half their thickness under H, so both end exactly where
  // the roof begins. From level 2 a low wall with a stone cap closes the back.
  return [
    ...SIDES.flatMap((side) => [
      ...posts.flatMap((x) => [
        drumAt(0.1, 0.12, H, 7, jitterColor(ANVIL.timber, 7 * x + side, 0.08), x, H / 2, side * edge, log),
        boxAt(0.3, 0.16, 0.3, ANVIL.base, x, 0.08, side * edge, stone),
      ]),
      boxAt(length + 0.1, 0.16, 0.16, ANVIL.timber, middle, H - 0.08, side * edge, log),
      boxAt(0.07, 0.6, 0.07, ANVIL.timber, x1 - 0.32, H - 0.35, side * edge, { rz: -0.7, ...log }),
    ]),
    ...[x0 + 0.12, x1 - 0.12].map((x) => boxAt(0.15, 0.15, D + 0.1, ANVIL.timber, x, H - 0.075, 0, log)),
    ...(level >= 2
      ? [
          boxAt(0.28, 0.95, D - 0.2, ANVIL.field, x0 + 0.16, 0.475, 0, field),
          boxAt(0.36, 0.1, D - 0.12, ANVIL.dressed, x0 + 0.16, 1, 0, stone),
        ]
      : []),
    ...pyramidRoof(length, D, rise, H, ANVIL.slate, { rows: level === 1 ? 4 : 5, over: 0.28, m: SLATE, x: middle }),
    ...roofFinial(middle, H + rise + 0.05, 0, 0x3a3a40, 0.8),
  ];
}

export const stoneSmithy = (house: ForgeHouse): BufferGeometry[] => [
  boxAt(house.x1 - house.x0 + 0.2, 0.16, house.D + 0.2, ANVIL.base, (house.x0 + house.x1) / 2, 0.08, 0, stone),
  ...backWall(house),
  ...SIDES.flatMap((side) => sideWall(house, side)),
  ...frontPiers(house),
  ...eaves(house),
  ...hippedRoof(house),
];

function backWall({ x0, D, H }: ForgeHouse): BufferGeometry[] {
  // Drawn facing +x and turned half round when placed, so it looks out of the back. The layers
  // differ by thousandths on purpose: soot ends at 0.02, glow at 0.029, core at 0.038 and the bars
  // at 0.05, so each shows in front of the one before.
  const window = (): BufferGeometry[] => [
    boxAt(0.04, 0.83, 0.52, ANVIL.soot, 0, 1.325, 0),
    halfDisc(0.26, 0.04, ANVIL.soot, { y: 1.74 }),
    boxAt(0.05, 0.75, 0.42, ANVIL.glow, 0.004, 1.325, 0, { m: GLASS }),
    halfDisc(0.21, 0.05, ANVIL.flame, { x: 0.004, y: 1.7, m: GLASS }),
    boxAt(0.06, 0.3, 0.25, ANVIL.core, 0.008, 1.1375, 0, { m: GLASS }),
    ...[-0.12, 0, 0.12].map((z) => boxAt(0.04, 0.91, 0.035, ANVIL.soot, 0.03, 1.43, z)),
    archRing(0.29, 0.06, ANVIL.dressed, { y: 1.7, m: STONE }),
    boxAt(0.14, 0.08, 0.66, ANVIL.dressed, 0.03, 0.93, 0, stone),
  ];
  // The soot panel lies against the wall's inner face, which is at x0 + 0.3, and stands 0.02 out
  // from it toward the hearth.
  return [
    boxAt(0.3, H, D, ANVIL.field, x0 + 0.15, H / 2, 0, field),
    boxAt(0.02, H - 0.3, D - 0.7, ANVIL.sootPanel, x0 + 0.31, H / 2 + 0.1, 0),
    ...[-1.1, 1].flatMap((z) => placeParts(window(), { x: x0 - 0.01, z, ry: Math.PI })),
  ];
}

/** Light falls in through an arch. */
function sideWall({ x0, x1, D, H }: ForgeHouse, side: number): BufferGeometry[] {
  const z = side * (D / 2 - 0.15);
  // The opening begins and ends where the two full-height wall pieces below, 0.75 and 0.5 wide,
  // leave off; the numbers must be changed in pairs.
  const [from, to] = [x0 + 0.75, x1 - 0.5];
  const [wide, x] = [to - from, (from + to) / 2];
  const g = wide / 2;
  // Height at which the arch starts. Its crown is g higher, at H - 0.35, which leaves a lintel of
  // 0.35. For x0 = -2.2, x1 = 0.3 and H = 2.3, g is 0.625 and the arch starts at 1.325. It has to
  // stay above the sill wall of 0.4.
  const spring = H - 0.35 - g;
  // Takes y as the underside, unlike boxAt, so stacked pieces can be given by where they begin.
  const wall = (w: number, h: number, px: number, y: number) => boxAt(w, h, 0.3, ANVIL.field, px, y + h / 2, z, field);
  const steps = SIDES.flatMap((end) =>
    Array.from({ length: 6 }, (_, k) => {
      const up = ((k + 0.5) * g) / 6;
      // The corners between the round arch and the square opening are filled with six slabs a
      // side. The circle gives the width at the slab's middle: with g = 0.625 it is 0.022 for the
      // lowest and 0.395 for the highest, including the extra 0.02 that reaches past the curve.
      // The arch ring on the outer face covers the steps.
      const fill = g - Math.sqrt(g * g - up * up) + 0.02;
      // The underside works out to spring + k * g / 6, and the added 0.005 lets a slab overlap the
      // next so that no seam shows.
      return wall(fill, g / 6 + 0.005, x + end * (g - fill / 2), spring + up - g / 12);
    }),
  );
  const arch = [
    archRing(g + 0.06, 0.07, ANVIL.dressed, { m: STONE }, 9),
    boxAt(0.08, 0.18, 0.14, GOLD_COLOR, 0.02, g + 0.06, 0),
  ];
  return [
    wall(0.75, H, x0 + 0.375, 0),
    wall(0.5, H, x1 - 0.25, 0),
    wall(wide, 0.4, x, 0),
    boxAt(wide + 0.1, 0.08, 0.4, ANVIL.dressed, x, 0.44, z, stone),
    wall(wide, H - spring - g, x, spring + g),
    ...steps,
    ...placeParts(arch, { x, y: spring, z: z + 0.15 * side, ry: (-side * Math.PI) / 2 }),
    taperedBox(0.42, 0.55, 0.3, 0.16, 0.78 * H, ANVIL.base, {
      x: x0 + 0.35,
      y: 0.39 * H,
      z: side * (D / 2 + 0.12),
      m: STONE,
    }),
    boxAt(0.34, 0.1, 0.26, ANVIL.dressed, x0 + 0.35, 0.78 * H + 0.03, side * (D / 2 + 0.1), stone),
  ];
}

const frontPiers = ({ x1, D, H }: ForgeHouse): BufferGeometry[] =>
  SIDES.flatMap((side) => {
    // Centred 0.2 inside the corner, so blocks 0.52 wide stand out 0.06 beyond the walls' outline.
    const [x, z] = [x1 - 0.2, side * (D / 2 - 0.2)];
    return [
      ...[0, 1, 2, 3, 4].map((k) => {
        // Long and short sides swap from block to block, which gives the look of bonded corner
        // stones. For H = 2.3 the blocks are 0.44 tall at a spacing of 0.46, leaving dark joints
        // of 0.02.
        const [w, d] = k % 2 ? [0.46, 0.52] : [0.52, 0.46];
        const color = jitterColor(k % 2 ? ANVIL.dressed : ANVIL.field, 3 * k + side, 0.06);
        return boxAt(w, H / 5 - 0.02, d, color, x, ((k + 0.5) * H) / 5, z, stone);
      }),
      boxAt(0.6, 0.12, 0.6, ANVIL.dressed, x, H + 0.02, z, stone),
    ];
  });

function eaves({ x0, x1, D, H }: ForgeHouse): BufferGeometry[] {
  const [middle, length, half] = [(x0 + x1) / 2, x1 - x0, D / 2];
  // The centre plus half of the front beam's 0.24 gives H + 0.26, the base that hippedRoof starts
  // from.
  const [y, dark] = [H + 0.14, shadeColor(ANVIL.timber, 0.9)];
  // The side beams are 0.01 lower than the front and back ones, so their faces do not coincide
  // where they cross. The dark blocks are rafter ends: they begin inside the beams and reach 0.3
  // past the walls, six along the front and five on each side, none at the back.
  return [
    ...[x1 - 0.12, x0 + 0.12].map((x) => boxAt(0.22, 0.24, D + 0.2, ANVIL.timber, x, y, 0, plank)),
    ...SIDES.map((side) => boxAt(length, 0.23, 0.22, ANVIL.timber, middle, y, side * (half - 0.01), plank)),
    ...Array.from({ length: 6 }, (_, k) =>
      boxAt(0.4, 0.1, 0.1, dark, x1 + 0.1, y, -half + 0.25 + (k * (D - 0.5)) / 5, plank),
    ),
    ...SIDES.flatMap((side) =>
      Array.from({ length: 5 }, (_, k) =>
        boxAt(0.1, 0.1, 0.4, dark, x0 + 0.3 + (k * (length - 0.6)) / 4, y, side * (half + 0.1), plank),
      ),
    ),
  ];
}

/** Its top is cut off for a lantern in which the fire's light stands. */
function hippedRoof({ level, x0, x1, D, H }: ForgeHouse): BufferGeometry[] {
  const base = H + 0.26;
  const [w, d] = [x1 - x0 + 0.46, D + 0.56];
  // A full pyramid would be 1.9 high at level 3; cut at 64 percent it rises 1.216 and keeps 36
  // percent of its width. The 0.36 used below is that remainder and has to change with the 0.64.
  const rise = (1.9 + 0.12 * (level - 3)) * 0.64;
  // Share of the full width left after k of five courses, 1 at the eaves and 0.36 at the cut. The
  // cap at 5 is needed because the last course asks for k = 5.15.
  const share = (k: number) => 1 - (0.64 * Math.min(5, k)) / 5;
  const parts = Array.from({ length: 5 }, (_, k) => {
    // A course is 15 percent taller than its step and slips behind the next, whose foot is 0.06
    // wider, so the rows overlap like tiles. The last one's excess, about 0.04, ends below the lid
    // that closes the cut.
    const high = (1.15 * rise) / 5;
    return taperedBox(
      w * share(k) + 0.06,
      d * share(k) + 0.06,
      w * share(k + 1.15),
      d * share(k + 1.15),
      high,
      jitterColor(ANVIL.roof, 17 * k, 0.07),
      { y: base + (k * rise) / 5 + high / 2, m: TILE },
    );
  });
  // A roof corner at a given share of the width, moved slightly out and up so that the ridge tubes
  // lie on the tiles instead of inside them.
  const corner = (sx: number, sz: number, size: number, y: number): Point3 => [
    sx * ((size * w) / 2 + 0.02),
    y + 0.06,
    sz * ((size * d) / 2 + 0.02),
  ];
  return placeParts(
    [
      ...parts,
      ...SIDES.flatMap((sx) =>
        SIDES.map((sz) =>
          tubeBetween(corner(sx, sz, 1, base), corner(sx, sz, 0.36, base + rise), 0.06, 0.06, ANVIL.ridge, 5),
        ),
      ),
      ...SIDES.map((side) => boxAt(0.1, 0.1, d + 0.04, ANVIL.hood, (side * w) / 2, base + 0.02, 0, plank)),
      boxAt(0.36 * w + 0.08, 0.1, 0.36 * d + 0.08, ANVIL.ridge, 0, base + rise + 0.1, 0),
      ...roofLight(base + rise + 0.15, 0.86 * 0.36 * w, 0.86 * 0.36 * d),
    ],
    { x: (x0 + x1) / 2 + 0.05 },
  );
}

/**
 * Here b is the top of the lid, and w and d are 0.86 of the cut, which leaves a ledge around the
 * lantern. The glowing block reaches 0.45 of the width from the middle while posts and bars are
 * centred at 0.46, so they stand out in front of the light. The plate starts at b + 0.6, where the
 * posts end, and the small roof rises 0.6 from b + 0.66.
 */
const roofLight = (b: number, w: number, d: number): BufferGeometry[] => [
  boxAt(0.9 * w, 0.6, 0.9 * d, ANVIL.flame, 0, b + 0.3, 0, { m: GLASS }),
  ...SIDES.flatMap((x) =>
    SIDES.map((z) => boxAt(0.11, 0.6, 0.11, ANVIL.timber, 0.46 * w * x, b + 0.3, 0.46 * d * z, plank)),
  ),
  ...SIDES.flatMap((side) =>
    [-0.28, 0, 0.28].flatMap((at) => [
      boxAt(0.05, 0.54, 0.07, ANVIL.soot, side * 0.46 * w, b + 0.3, at * d),
      boxAt(0.07, 0.54, 0.05, ANVIL.soot, at * w, b + 0.3, side * 0.46 * d),
    ]),
  ),
  boxAt(w + 0.12, 0.08, d + 0.12, ANVIL.timber, 0, b + 0.64, 0, plank),
  ...pyramidRoof(w, d, 0.6, b + 0.66, ANVIL.roof, { rows: 3, over: 0.2 }),
  ...placeParts(anvilFinial(), { y: b + 1.46, s: 1.25 }),
];

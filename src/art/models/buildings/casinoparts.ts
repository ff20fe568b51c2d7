/*
 * Builds the wall, roof and entrance pieces of an ornate hall as lists of coloured geometries.
 * Most are made around their own origin for the caller to place, while plinth, balustrades and
 * lamp strings take their coordinates as arguments. Sizes follow from the arguments and no state
 * is kept between calls. Larger pieces reuse smaller ones through placeParts and ringSet, which
 * place a finished group as one. Colours come from casinocolors, and m picks the surface from
 * DETAIL_MAT.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, lerpPoint, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  HALL_BULB_A,
  HALL_BULB_B,
  HALL_DARK_MARBLE,
  HALL_GOLD,
  HALL_LEAD,
  HALL_LIT,
  HALL_MARBLE,
  HALL_PLASTER,
  HALL_PLINTH,
  HALL_SLATE,
} from './casinocolors';
import { spadeMedallion, suitSymbol } from './gaming';
import { jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roofFinial } from './kit/roofs';
import { archRing, flatNormals, halfDisc } from './kit/solids';
import { ringSet } from './towerdeck';

/** Pieces of the gambling hall's walls and roofs. What has a front looks along +x. */

const { GLASS, MARBLE, PLASTER, SLATE, STONE } = DETAIL_MAT;

/** A stone foot with a coping; in front it leaves a gap for the door. */
export function hallPlinth(w: number, d: number, high: number, x: number, z: number, gap: number): BufferGeometry[] {
  const [back, front] = [x - w / 2 - 0.07, x + w / 2 + 0.07];
  const [left, right] = [z - d / 2 - 0.07, z + d / 2 + 0.07];
  const block = (x0: number, x1: number, z0: number, z1: number, raised = 0) => {
    const [cx, cz] = [(x0 + x1) / 2, (z0 + z1) / 2];
    const color = jitterColor(HALL_PLINTH, 7 * x0 + z0, 0.05);
    return [
      boxAt(x1 - x0, high, z1 - z0, color, cx, high / 2, cz, { m: STONE }),
      boxAt(x1 - x0 + 0.04, 0.06, z1 - z0 + 0.04, HALL_DARK_MARBLE, cx, high + 0.03 + raised, cz, { m: MARBLE }),
    ];
  };
  // Without a gap one block does. Otherwise gap is the full width of the opening about z and must
  // stay below d + 0.14, or the two front blocks would have no width left.
  if (!gap) return block(back, front, left, right);
  // Only a front strip is split by the gap, from 0.3 behind the wall's face to 0.07 before it. The
  // copings are 0.04 larger than their blocks and so overlap; the front ones lie 0.003 higher
  // because two surfaces at equal height would flicker.
  const step = x + w / 2 - 0.3;
  return [
    ...block(back, step, left, right),
    ...block(step, front, left, z - gap / 2, 0.003),
    ...block(step, front, z + gap / 2, right, 0.003),
  ];
}

/** Stands on its sill. */
export function archedHallWindow(w: number, high: number): BufferGeometry[] {
  // Height at which the arch springs: the half disc of radius w / 2 on top brings the glass up to
  // high. For w = 0.4 and high = 1 the straight part is 0.8; high must exceed w / 2.
  const q = high - w / 2;
  // Surround, glass and lead bars step outward in x, so none is buried. The two slanted bars fan
  // out from near the middle of the arch's foot and end about 0.495 w from there, just inside the
  // glass edge at 0.5 w.
  return [
    boxAt(0.05, q, w + 0.16, HALL_MARBLE, 0.025, q / 2, 0, { m: MARBLE }),
    halfDisc(w / 2 + 0.08, 0.05, HALL_MARBLE, { x: 0.025, y: q, m: MARBLE }, 7),
    boxAt(0.03, q, w, HALL_LIT, 0.06, q / 2, 0, { m: GLASS }),
    halfDisc(w / 2, 0.03, HALL_LIT, { x: 0.06, y: q, m: GLASS }, 7),
    boxAt(0.02, high - 0.02, 0.03, HALL_LEAD, 0.08, (high - 0.02) / 2, 0),
    boxAt(0.02, 0.03, w, HALL_LEAD, 0.08, 0.55 * q, 0),
    boxAt(0.12, 0.06, w + 0.24, HALL_DARK_MARBLE, 0.05, -0.03, 0, { m: MARBLE }),
    boxAt(0.07, 0.16, 0.1, HALL_DARK_MARBLE, 0.05, high + 0.04, 0, { m: MARBLE }),
    ...SIDES.map((side) =>
      boxAt(0.02, 0.475 * w, 0.03, HALL_LEAD, 0.08, q + 0.21 * w, 0.15 * w * side, { rx: 0.75 * side }),
    ),
  ];
}

/** Along z, centred on the origin. */
function hallBalustrade(length: number, high: number): BufferGeometry[] {
  // About one baluster for each 0.17 of length, but at least two. Each stands in the middle of its
  // share: a run of 1.7 gets ten, from -0.765 to 0.765.
  const count = Math.max(2, Math.round(length / 0.17));
  return [
    boxAt(0.12, 0.05, length, HALL_MARBLE, 0, 0.025, 0, { m: MARBLE }),
    boxAt(0.14, 0.05, length + 0.02, HALL_MARBLE, 0, high - 0.025, 0, { m: MARBLE }),
    ...Array.from({ length: count }, (_, k) =>
      coloredMesh(cylinderPrim(0.024, 0.034, high - 0.1, 4, true), HALL_DARK_MARBLE, {
        y: high / 2,
        z: ((k + 0.5) / count - 0.5) * length,
      }),
    ),
    ...SIDES.map((end) =>
      boxAt(0.11, high + 0.05, 0.11, HALL_MARBLE, 0, (high + 0.05) / 2, (end * length) / 2, { m: MARBLE }),
    ),
  ];
}

/**
 * The lower bound comes first in both pairs, because the runs are x1 - x0 and z1 - z0 long.
 */
type Rectangle = readonly [x0: number, x1: number, z0: number, z1: number];

/** Along chosen sides of a rectangle; the front may leave an opening in its middle. */
export function balustradeAround(
  [x0, x1, z0, z1]: Rectangle,
  y: number,
  high: number,
  sides: string,
  opening = 0,
): BufferGeometry[] {
  const alongZ = (x: number, from: number, to: number) =>
    placeParts(hallBalustrade(to - from, high), { x, y, z: (from + to) / 2 });
  const alongX = (z: number) => placeParts(hallBalustrade(x1 - x0, high), { x: (x0 + x1) / 2, y, z, ry: RIGHT_ANGLE });
  // The letters in sides choose the runs, in any order: f at x1, b at x0, l at z0, r at z1. The
  // opening is half the free width, measured from z = 0, so 0.6 leaves 1.2 between two shorter
  // runs, each with its own end posts.
  return [
    ...(sides.includes('f')
      ? opening
        ? [...alongZ(x1, z0, -opening), ...alongZ(x1, opening, z1)]
        : alongZ(x1, z0, z1)
      : []),
    ...(sides.includes('b') ? alongZ(x0, z0, z1) : []),
    ...(sides.includes('l') ? alongX(z0) : []),
    ...(sides.includes('r') ? alongX(z1) : []),
  ];
}

/**
 * Stacks upward from y = 0, each height counting on those below. With r = 0.5 and drum = 0.6 the
 * roof starts at 0.84 and ends at 1.59; the finial is set at 1.55, slightly inside the tip, so
 * that no gap shows.
 */
export function hallCupola(r: number, drum: number): BufferGeometry[] {
  // The turn by pi / 8 points flat sides, not edges, along the axes. The windows stand at
  // multiples of pi / 4 and so fall in the middle of a side, whose distance from the centre is
  // about 0.924 r against their 0.94 r.
  const octagon = (top: number, bottom: number, high: number, color: number, y: number, m: number = MARBLE) =>
    flatNormals(drumAt(top, bottom, high, 8, color, 0, y, 0, { ry: Math.PI / 8, m }));
  return [
    octagon(r + 0.08, r + 0.13, 0.14, HALL_DARK_MARBLE, 0.07),
    octagon(r, r, drum, HALL_MARBLE, 0.14 + drum / 2),
    octagon(r + 0.07, r + 0.03, 0.08, HALL_DARK_MARBLE, 0.18 + drum),
    octagon(r + 0.075, r + 0.075, 0.025, HALL_GOLD, 0.23 + drum, 0),
    flatNormals(coneAt(r + 0.12, 1.5 * r, 8, HALL_SLATE, 0, 0.24 + drum + 0.75 * r, 0, { ry: Math.PI / 8, m: SLATE })),
    ...roofFinial(0, 0.2 + drum + 1.5 * r, 0, HALL_GOLD, 0.5),
    ...Array.from({ length: 8 }, (_, k) =>
      ringSet(
        [boxAt(0.03, 0.62 * drum, 0.5 * r, HALL_LIT, 0, 0, 0, { m: GLASS })],
        (k * Math.PI) / 4,
        0.94 * r,
        0.14 + drum / 2,
      ),
    ).flat(),
  ];
}

/** A board with a round pediment and the spade of the house; its front is at x = 0. */
export function crestPediment(wide: number, high: number, r: number, deep: number): BufferGeometry[] {
  // Length of the flat coping on each side of the round part. With wide = 3 and r = 0.8 it is 0.66
  // and runs from 0.84 to 1.5; at 0.02 or less it is left out, as it would be a sliver or have
  // negative length.
  const ends = wide / 2 - r - 0.04;
  const parts = [
    boxAt(deep, high, wide, HALL_PLASTER, -deep / 2, high / 2, 0, { m: PLASTER }),
    halfDisc(r, 0.24, HALL_PLASTER, { x: -0.12, y: high, m: PLASTER }, 14),
    archRing(r + 0.02, 0.06, HALL_MARBLE, { x: 0.01, y: high }, 14),
    archRing(r + 0.02, 0.05, HALL_DARK_MARBLE, { x: -0.23, y: high }, 14),
    boxAt(0.16, 0.06, wide + 0.06, HALL_MARBLE, -0.07, 0.02, 0, { m: MARBLE }),
    drumAt(0.42 * r, 0.42 * r, 0.04, 16, HALL_MARBLE, -0.25, high + 0.3 * r, 0, { rz: RIGHT_ANGLE }),
    ...placeParts(suitSymbol('heart', 1.3 * r), { x: -0.28, y: high + 0.3 * r, ry: Math.PI }),
    ...placeParts(spadeMedallion(0.66 * r), { y: high + 0.02 }),
  ];
  for (const side of SIDES) {
    parts.push(boxAt(0.06, high, 0.1, HALL_MARBLE, 0.01, high / 2, side * (wide / 2 - 0.05), { m: MARBLE }));
    if (ends > 0.02) {
      parts.push(boxAt(0.18, 0.08, ends, HALL_MARBLE, -0.05, high + 0.04, side * (wide / 2 - ends / 2), { m: MARBLE }));
    }
  }
  return parts;
}

/** Small lamps from one point to the other, in two colours by turns. */
export const bulbString = (from: Point3, to: Point3, count: number): BufferGeometry[] =>
  Array.from({ length: count }, (_, k) =>
    ballAt(0.032, k % 2 ? HALL_BULB_B : HALL_BULB_A, ...lerpPoint(from, to, k / (count - 1))),
  );

/** A lamp with many arms. */
export const marqueeBulbs = (r: number): BufferGeometry[] =>
  Array.from({ length: 11 }, (_, k) => {
    // Steps of a tenth of pi make a half circle: lamp 0 at z = r, lamp 5 at the top, lamp 10 at z
    // = -r.
    const angle = (k * Math.PI) / 10;
    return ballAt(0.035, k % 2 ? HALL_BULB_B : HALL_BULB_A, 0, r * Math.sin(angle), r * Math.cos(angle));
  });

/** A marble vase with golden fruit. */
export const hallOrnament = (): BufferGeometry[] => [
  boxAt(0.3, 0.1, 0.3, HALL_DARK_MARBLE, 0, 0.05, 0, { m: MARBLE }),
  boxAt(0.22, 0.3, 0.22, HALL_MARBLE, 0, 0.25, 0, { m: MARBLE }),
  drumAt(0.19, 0.09, 0.2, 10, HALL_MARBLE, 0, 0.5, 0, { m: MARBLE }),
  coloredMesh(new TorusGeometry(0.19, 0.025, 5, 14).rotateX(RIGHT_ANGLE), HALL_GOLD, { y: 0.6 }),
  ballAt(0.17, 0x3e7a3a, 0, 0.68, 0),
  ...[0, 1, 2, 3, 4].flatMap((k) =>
    ringSet([ballAt(0.045, HALL_GOLD, 0, 0, 0)], (2 * Math.PI * k) / 5, 0.14, 0.72 + 0.05 * (k % 2)),
  ),
];

/** A lantern on a marble post beside the steps. */
export const entrancePost = (): BufferGeometry[] => [
  boxAt(0.24, 0.12, 0.24, HALL_DARK_MARBLE, 0, 0.06, 0, { m: MARBLE }),
  drumAt(0.05, 0.07, 0.98, 8, HALL_MARBLE, 0, 0.6, 0, { m: MARBLE }),
  drumAt(0.1, 0.06, 0.05, 8, HALL_GOLD, 0, 1.1, 0),
  ballAt(0.11, HALL_BULB_A, 0, 1.22, 0),
  coneAt(0.05, 0.08, 6, HALL_GOLD, 0, 1.34, 0),
];

/** Two suits on a golden stand, above the eave. */
export const suitOrnament = (left: 'heart' | 'spade', right: 'diamond' | 'club', size: number): BufferGeometry[] => [
  boxAt(0.1, 0.06, 0.36, HALL_GOLD, 0, -0.12, 0),
  ...placeParts(suitSymbol(left, size), { x: 0.05, z: -0.1 }),
  ...placeParts(suitSymbol(right, size), { x: 0.05, z: 0.1 }),
];

/** Facing +x, its roof running back into the mansard. */
export const hallDormer = (): BufferGeometry[] => [
  boxAt(0.5, 0.5, 0.46, HALL_MARBLE, -0.18, 0.25, 0, { m: MARBLE }),
  boxAt(0.03, 0.3, 0.22, HALL_LIT, 0.08, 0.22, 0, { m: GLASS }),
  halfDisc(0.11, 0.03, HALL_LIT, { x: 0.08, y: 0.37, m: GLASS }),
  boxAt(0.02, 0.4, 0.025, HALL_LEAD, 0.1, 0.25, 0),
  halfDisc(0.29, 0.62, HALL_SLATE, { x: -0.2, y: 0.49, m: SLATE }),
  archRing(0.28, 0.03, HALL_GOLD, { x: 0.11, y: 0.49 }),
  ballAt(0.04, HALL_GOLD, 0.08, 0.82, 0),
];

/*
 * Assembles the bank's grand form as one flat list of coloured geometries, with y 0 as the ground
 * and the front looking along +x. bankPalace joins what the builders return; they share no
 * changing state and fit together because they take their heights from the same functions of the
 * level and several of their depths from the constants at the top. Rising levels enlarge the block
 * and dome and bring in ornament, wings and yard props. domeTop repeats the dome's sums for
 * outside use.
 */
import { type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  BANK_COBBLE,
  BANK_COPPER,
  BANK_COPPER_DARK,
  BANK_FOOT,
  BANK_GLASS,
  BANK_GOLD,
  BANK_PLINTH,
  BANK_ROOF,
  BANK_ROOF_DARK,
  BANK_STEP,
  BANK_TERRACE,
  BANK_TRIM,
  BANK_TRIM_DARK,
  BANK_VERDIGRIS,
  BANK_WALL,
} from './bankcolors';
import {
  balustradeRun,
  bankArchedWindow,
  bankBalustrade,
  bankColumn,
  bankEntablature,
  bankOculus,
  bankPilaster,
  coinPediment,
  coinStatue,
  coinVane,
  rosette,
  signMedallion,
  urnFinial,
  vaultDoor,
} from './bankparts';
import { goldCart, moneySack, sentryBox, treasureChest } from './bankprops';
import { GOLD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { mountOnFace, sideWallPlace } from './kit/place';
import { gableRoof, pyramidRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { cornerQuoins, pavedPad, signBoard, stepParts, wallLamp } from './kit/walls';
import { lampPost, lanternParts } from './props';
import { ringSet } from './towerdeck';

/** The bank from level 5: a temple of money, with wings from level 8. */

const { COBBLE, GLASS, MARBLE, SLATE, STONE } = DETAIL_MAT;

/** The main block's walls: back, front, and what stands between their ends. */
const BACK_X = -1.6;
const FACADE_X = 0.7;
const THIRD = (FACADE_X - BACK_X) / 3;
const BLOCK_X = (BACK_X + FACADE_X) / 2;
const DOME_X = -0.6;

const podiumHeight = (level: number): number => 0.42 + 0.03 * Math.min(5, level - 5);
/**
 * Wall height above the podium, 1.58 at level 5 and 1.78 from level 10. Columns and pilasters get
 * the same figure, so they end level with the wall.
 */
const blockHeight = (level: number): number => 1.58 + 0.04 * Math.min(5, level - 5);
/**
 * The 0.52 is the height of bankEntablature, which lies between wall and roof. Level 5 gives 0.42
 * + 1.58 + 0.52 = 2.52.
 */
const eaveHeight = (level: number): number => podiumHeight(level) + blockHeight(level) + 0.52;

/** Slabs laid on a flat roof. */
export const roofDeck = (x0: number, x1: number, z0: number, z1: number, y: number, tile = 0.6): BufferGeometry[] =>
  pavedPad(x1 - x0, z1 - z0, BANK_TERRACE, { x: (x0 + x1) / 2, y, z: (z0 + z1) / 2, tile, m: STONE });

function bankPodium(x0: number, x1: number, z0: number, z1: number, high: number, courses: number): BufferGeometry[] {
  const [x, z, w, d] = [(x0 + x1) / 2, (z0 + z1) / 2, x1 - x0, z1 - z0];
  // Takes off the 0.16 foot and the 0.08 cap before dividing, so the bands stay clear of both: a
  // height of 0.42 with two courses puts them at 0.22 and 0.28.
  const joint = (high - 0.24) / (courses + 1);
  return [
    boxAt(w, high - 0.02, d, BANK_PLINTH, x, high / 2 - 0.01, z, { m: STONE }),
    boxAt(w + 0.1, 0.16, d + 0.1, BANK_FOOT, x, 0.08, z, { m: STONE }),
    ...Array.from({ length: courses }, (_, k) =>
      boxAt(w + 0.02, 0.025, d + 0.02, BANK_FOOT, x, 0.16 + (k + 1) * joint, z),
    ),
    boxAt(w + 0.06, 0.08, d + 0.06, BANK_TRIM_DARK, x, high - 0.04, z, { m: STONE }),
  ];
}

export function bankPalace(level: number): BufferGeometry[] {
  return [
    ...stairs(podiumHeight(level)),
    ...mainBlock(level),
    ...facade(level),
    ...portico(level),
    ...pediment(level),
    ...flatRoof(level),
    ...annex(podiumHeight(level)),
    ...(level >= 8 ? SIDES.flatMap((side) => wing(level, side)) : []),
    ...palaceYard(level),
    ...domeTower(level, DOME_X, eaveHeight(level)),
  ];
}

function stairs(podium: number): BufferGeometry[] {
  // Three rises of podium / 3 bring the steps level with the podium, and three treads of 0.22
  // match the 0.66 length of the blocks beside them.
  return [
    ...bankPodium(-2.3, 1.8, -1.7, 1.7, podium, 2),
    ...placeParts(stepParts(3, 2.7, podium / 3, 0.22, BANK_STEP), { x: 1.8 }),
    ...SIDES.flatMap((side) => [
      boxAt(0.66, 0.7 * podium, 0.26, BANK_PLINTH, 2.13, 0.35 * podium, 1.48 * side, { m: STONE }),
      boxAt(0.7, 0.05, 0.3, BANK_TRIM_DARK, 2.13, 0.7 * podium + 0.025, 1.48 * side, { m: STONE }),
      boxAt(0.16, 0.3, 0.16, BANK_TRIM, 2.36, 0.7 * podium + 0.2, 1.48 * side, { m: STONE }),
      ...lanternParts(2.36, 0.7 * podium + 0.35, 1.48 * side, 0xffd070, 1.3),
    ]),
  ];
}

function mainBlock(level: number): BufferGeometry[] {
  const podium = podiumHeight(level);
  const high = blockHeight(level);
  const parts = [
    boxAt(2.3, high, 2.8, BANK_WALL, BLOCK_X, podium + high / 2, 0, { m: STONE }),
    boxAt(2.36, 0.3, 2.86, BANK_STEP, BLOCK_X, podium + 0.15, 0, { m: STONE }),
  ];
  for (const side of SIDES) {
    for (let k = 0; k < 4; k++) {
      // The end pilasters move in by 0.09, half their 0.18 shaft, so the shaft ends flush with the
      // wall's corner: the first stands at -1.51 instead of -1.6.
      const x = BACK_X + k * THIRD + (k === 0 ? 0.09 : k === 3 ? -0.09 : 0);
      parts.push(...placeParts(bankPilaster(high), sideWallPlace(side, x, 1.4 * side, podium)));
    }
    // From level 8 the wings stand against these walls and have windows of their own.
    if (level < 8) {
      for (let k = 0; k < 3; k++) {
        const at = sideWallPlace(side, BACK_X + (k + 0.5) * THIRD, 1.4 * side, podium + 0.48 * high);
        parts.push(...placeParts(bankArchedWindow(0.36, 0.4 * high), at));
      }
    }
    const behind = mountOnFace(bankArchedWindow(0.34, 0.4 * high), 'b', 1.15, 0.8 * side, podium + 0.48 * high);
    parts.push(...placeParts(behind, { x: BLOCK_X }));
  }
  return parts;
}

function facade(level: number): BufferGeometry[] {
  const podium = podiumHeight(level);
  // The door's frame reaches 0.67 down from its centre, so 0.72 sets its lower edge at podium +
  // 0.05, the upper face of the portico's paving.
  const parts = placeParts(vaultDoor(0.5), { x: FACADE_X, y: podium + 0.72 });
  for (const side of SIDES) {
    parts.push(...placeParts(wallLamp(), { x: FACADE_X, y: podium + 1.2, z: 0.75 * side }));
    if (level >= 7) {
      const at = { x: FACADE_X, y: podium + blockHeight(level) - 0.62, z: 1.05 * side };
      parts.push(...placeParts(signBoard(0.95, 0.34, BANK_ROOF, GOLD_COLOR), at));
    }
  }
  return parts;
}

/**
 * Positions along z. From level 7 six slimmer columns stand 0.52 apart instead of four about 0.83
 * apart. The order must stay ascending, since portico takes the last entry as the outermost
 * column.
 */
const columnRows = (level: number): readonly number[] =>
  level >= 7 ? [-1.3, -0.78, -0.26, 0.26, 0.78, 1.3] : [-1.25, -0.42, 0.42, 1.25];

function portico(level: number): BufferGeometry[] {
  const podium = podiumHeight(level);
  const high = blockHeight(level);
  const rows = columnRows(level);
  const outermost = rows.at(-1) ?? 0;
  const places = [...rows.map((z) => [1.5, z] as const), ...SIDES.map((side) => [1.15, side * outermost] as const)];
  const top = podium + high;
  // One entablature, 3.4 long around x 0.04, runs from -1.66 to 1.74 and so covers both block and
  // columns. Passing it the column rows puts a rosette above each front column.
  const parts = [
    boxAt(1, 0.06, 2.8, BANK_COBBLE, 1.1, podium + 0.02, 0, { m: COBBLE }),
    ...places.flatMap(([x, z]) =>
      placeParts(bankColumn(high, level >= 7 ? 0.13 : 0.14, level >= 10), { x, y: podium, z }),
    ),
    ...bankEntablature(0.04, 3.4, 3, top, level >= 8 ? rows : []),
  ];
  if (level >= 8) {
    for (const side of SIDES) {
      for (const k of [1, 2]) {
        // The rz of 0 cancels the turn that makes a rosette face +x, and rx lays its axis along z
        // instead. At 1.49 it is half sunk into the frieze, whose face is at 1.48.
        parts.push(rosette({ x: BACK_X + k * THIRD, y: top + 0.3, z: 1.49 * side, rz: 0, rx: RIGHT_ANGLE }));
      }
    }
  }
  return parts;
}

function pediment(level: number): BufferGeometry[] {
  const eave = eaveHeight(level);
  const rise = level >= 8 ? 1.05 : 0.95;
  // The roof is 1.19 deep around x 1.145 and so ends at 1.74, where coinPediment sets its
  // triangle. Both need the same width, eave and rise for their slopes to agree.
  const parts = [
    ...gableRoof(3, 1.19, rise, eave, BANK_ROOF, {
      x: 1.145,
      ridgeX: true,
      kind: 'slate',
      over: 0.1,
      ridge: BANK_ROOF_DARK,
      fill: BANK_TRIM_DARK,
      fillM: MARBLE,
    }),
    ...coinPediment(1.74, 3, eave, rise, true),
    boxAt(0.22, 0.12, 0.3, BANK_TRIM, 1.7, eave + rise + 0.06, 0, { m: STONE }),
    ...placeParts(signMedallion(0.32), { x: 1.7, y: eave + rise + 0.4, ry: -0.45 }),
  ];
  for (const side of SIDES) {
    const [x, z] = [1.76, 1.46 * side];
    parts.push(boxAt(0.18, 0.12, 0.18, BANK_TRIM, x, eave + 0.06, z, { m: STONE }));
    if (level >= 9) parts.push(...placeParts(urnFinial(true), { x, y: eave + 0.12, z }));
    else parts.push(coneAt(0.08, 0.22, 4, BANK_TRIM, x, eave + 0.23, z, { ry: Math.PI / 4 }));
  }
  return parts;
}

function flatRoof(level: number): BufferGeometry[] {
  const eave = eaveHeight(level);
  // Covers what the gable leaves open, back from x 0.5. No front balustrade is asked for, yet the
  // side runs still bring posts to the front corners. Statues stand here at level 9 alone; at
  // level 10 the wings carry them.
  return [
    boxAt(2.11, 0.03, 2.94, BANK_TERRACE, -0.555, eave + 0.015, 0, { m: STONE }),
    ...roofDeck(-1.61, 0.5, -1.47, 1.47, eave + 0.03),
    ...balustradeRun([-1.64, 0.53, -1.48, 1.48], eave, ['b', 'l', 'r'], level >= 10 ? 'gilded' : 'plain'),
    ...(level === 9
      ? SIDES.flatMap((side) => placeParts(coinStatue(BANK_TRIM), { x: 0.3, y: eave + 0.08, z: 1.22 * side }))
      : []),
  ];
}

function annex(podium: number): BufferGeometry[] {
  const x = -1.925;
  const barred = () => windowParts({ w: 0.26, h: 0.3, frame: 0x5a5a62, glass: BANK_GLASS, bars: true });
  return [
    boxAt(0.65, 1.25, 1.9, BANK_STEP, x, podium + 0.625, 0, { m: STONE }),
    ...cornerQuoins(0.65, 1.9, podium, 1.25, BANK_TRIM_DARK, { x }),
    boxAt(0.79, 0.12, 2.04, BANK_TRIM, x, podium + 1.31, 0, { m: STONE }),
    ...pyramidRoof(0.61, 1.86, 0.42, podium + 1.37, BANK_COPPER, { x, rows: 2, m: SLATE, over: 0.04 }),
    ...SIDES.flatMap((side) => placeParts(barred(), sideWallPlace(side, x, 0.95 * side, podium + 0.75))),
  ];
}

function wing(level: number, side: number): BufferGeometry[] {
  // Stays 0.06 below the main podium, so the two caps do not end at the same height where they
  // meet.
  const podium = podiumHeight(level) - 0.06;
  const high = level >= 10 ? 1.75 : 1.55;
  const [x, z] = [-0.55, 1.85 * side];
  const top = podium + high;
  // Both pairs run from low to high on either side, because bankPodium and balustradeRun subtract
  // the first bound from the second and would otherwise get negative lengths.
  const [near, far] = side > 0 ? [1.7, 2.38] : [-2.38, -1.7];
  const [from, to] = side > 0 ? [1.42, 2.32] : [-2.32, -1.42];
  // The wall starts at z 1.4, against the main block, so the balustrade leaves out that inner
  // side: 'l' for a positive side, 'r' for a negative one.
  return [
    ...bankPodium(-1.61, 0.55, near, far, podium, 1),
    boxAt(2, high, 0.9, BANK_WALL, x, podium + high / 2, z, { m: STONE }),
    boxAt(2.04, 0.26, 0.94, BANK_STEP, x, podium + 0.13, z, { m: STONE }),
    boxAt(2.16, 0.12, 1.02, BANK_TRIM, x, top + 0.06, z + 0.04 * side, { m: STONE }),
    boxAt(1.94, 0.03, 0.84, BANK_TERRACE, x, top + 0.135, z, { m: STONE }),
    ...roofDeck(-1.55, 0.45, z - 0.42, z + 0.42, top + 0.15, 0.5),
    ...placeParts(bankArchedWindow(0.34, 0.68), sideWallPlace(side, x, 2.3 * side, podium + 0.92)),
    ...[-1.46, 0.36].flatMap((px) => placeParts(bankPilaster(high), sideWallPlace(side, px, 2.3 * side, podium))),
    ...balustradeRun(
      [-1.57, 0.47, from, to],
      top + 0.12,
      ['f', 'b', side > 0 ? 'r' : 'l'],
      level >= 10 ? 'none' : 'plain',
    ),
    ...(level >= 10 ? placeParts(coinStatue(BANK_VERDIGRIS), { x, y: top + 0.2, z }) : []),
  ];
}

function palaceYard(level: number): BufferGeometry[] {
  return [
    ...SIDES.flatMap((side) => lampPost(2.3, 1.75 * side, 1.7)),
    ...placeParts(treasureChest(0.85), { x: 2.25, z: 2.2 }),
    ...placeParts(moneySack(0.65), { x: 1.95, z: 2.3 }),
    ...(level >= 6 ? placeParts(sentryBox(), { x: 2.15, z: -2.15 }) : []),
    ...(level >= 8 ? placeParts(goldCart(), { x: 1.08, z: 2.12, s: 0.8 }) : []),
  ];
}

// The dome

function domePlan(level: number) {
  // Counts levels above 5. At level 5 the drum has radius 0.6 and height 0.32 under a true half
  // sphere; at level 10 it has 0.775 and 0.82, and the dome is stretched by 1.2.
  const i = level - 5;
  const drum = 0.6 + 0.035 * i;
  return { drum, high: 0.32 + 0.1 * i, stretch: 1 + 0.04 * i, lantern: 0.9 + 0.04 * i, base: 2 * drum + 0.3 };
}

/** Where its lantern stands. */
export function domeTop(level: number): Point3 {
  // Must follow the sums for foot and dome in domeTower. Level 5 gives 2.52 + 0.46 + 0.32 + 0.63 =
  // 3.93.
  const { drum, high, stretch } = domePlan(level);
  return [DOME_X, eaveHeight(level) + 0.46 + high + stretch * (drum + 0.03), 0];
}

function domeTower(level: number, x: number, y: number): BufferGeometry[] {
  const { drum, high, stretch, lantern, base } = domePlan(level);
  // Half a side of the octagon, so that its flat faces rather than its edges look along the axes.
  const turn = Math.PI / 8;
  const dome = drum + 0.03;
  // Where the dome springs: base 0.22, slab 0.07, the drum itself, cornice 0.1 and copper ring
  // 0.07.
  const foot = 0.46 + high;
  const parts = [
    boxAt(base, 0.22, base, BANK_WALL, 0, 0.11, 0, { m: STONE }),
    boxAt(base + 0.1, 0.07, base + 0.1, BANK_TRIM, 0, 0.255, 0, { m: STONE }),
    flatNormals(drumAt(drum, drum, high, 8, BANK_WALL, 0, 0.29 + high / 2, 0, { ry: turn, m: STONE })),
    flatNormals(drumAt(drum + 0.1, drum + 0.03, 0.1, 8, BANK_TRIM, 0, 0.34 + high, 0, { ry: turn, m: STONE })),
    drumAt(drum + 0.02, drum + 0.06, 0.07, 16, BANK_COPPER_DARK, 0, 0.425 + high, 0),
    coloredMesh(new SphereGeometry(dome, 16, 6, 0, 2 * Math.PI, 0, RIGHT_ANGLE), BANK_COPPER, { y: foot, sy: stretch }),
  ];
  for (let k = 0; k < 8; k++) {
    const angle = turn + (k * Math.PI) / 4;
    parts.push(...ringSet([boxAt(0.09, high, 0.1, BANK_TRIM, 0, high / 2, 0)], angle, drum, 0.29));
    if (level < 7) continue;
    // Odd k picks the four diagonal faces. The middle of a face is only drum * cos(turn) from the
    // axis, about 0.924 of the radius; at the full radius the window would float in front of the
    // wall. Its size follows the drum's height, 0.125 at level 7, up to 0.15.
    if (k % 2) {
      const oculus = bankOculus(Math.min(0.15, 0.24 * high));
      parts.push(...ringSet(oculus, (k * Math.PI) / 4, drum * Math.cos(turn), 0.29 + high / 2));
    }
    // A quarter hoop from the dome's foot to its crown. It needs the same stretch as the half
    // sphere, or it would leave the surface.
    const rib = coloredMesh(
      new TorusGeometry(dome, 0.03, 4, 6, RIGHT_ANGLE),
      level >= 10 ? GOLD_COLOR : BANK_VERDIGRIS,
    );
    parts.push(...placeParts([rib], { y: foot, sy: stretch, ry: angle }));
  }
  if (level >= 10) parts.push(...domeFence(base));
  parts.push(...placeParts(domeLantern(level), { y: foot + stretch * dome - 0.02, s: lantern }));
  return placeParts(parts, { x, y });
}

function domeFence(base: number): BufferGeometry[] {
  const edge = base / 2 - 0.06;
  return [0, 1, 2, 3].flatMap((k) => {
    // Each quarter turn adds one rail and the post at one of its ends, so four turns close the
    // square without doubling a corner.
    const ry = k * RIGHT_ANGLE;
    const post = [boxAt(0.15, 0.3, 0.15, BANK_TRIM, edge, 0.44, edge, { m: STONE }), ballAt(0.055, GOLD_COLOR, edge, 0.63, edge)]; // biome-ignore format: one post
    return placeParts([...placeParts(bankBalustrade(base - 0.22, 0.26, 0.3), { x: edge, y: 0.29 }), ...post], { ry });
  });
}

function domeLantern(level: number): BufferGeometry[] {
  // The parts stack up from 0 to the cone's tip at 0.68; the vane starts at 0.66 so that its pole
  // is rooted in the cone.
  const grand = level >= 10;
  const cap = grand ? GOLD_COLOR : BANK_COPPER;
  return [
    drumAt(0.2, 0.24, 0.08, 10, BANK_TRIM, 0, 0.04, 0),
    ...[0, 1, 2, 3, 4, 5].flatMap((k) =>
      ringSet([boxAt(0.05, 0.28, 0.05, grand ? BANK_GOLD : BANK_TRIM, 0, 0.22, 0)], (k * Math.PI) / 3, 0.16, 0),
    ),
    drumAt(0.11, 0.11, 0.24, 8, BANK_GLASS, 0, 0.2, 0, { m: GLASS }),
    drumAt(0.24, 0.24, 0.04, 10, cap, 0, 0.38, 0),
    coneAt(0.22, 0.28, 8, cap, 0, 0.54, 0),
    ...placeParts(coinVane(), { y: 0.66 }),
  ];
}

import { type BufferGeometry, ConeGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  CHAPEL_BELL,
  CHAPEL_BELL_ACCENT,
  CHAPEL_DOOR,
  CHAPEL_FLOWERS,
  CHAPEL_GLASS_B,
  CHAPEL_LAMP,
  CHAPEL_LAWN,
  CHAPEL_PAVING,
  CHAPEL_PLASTER,
  CHAPEL_PLINTH,
  CHAPEL_PLINTH_CAP,
  CHAPEL_RIDGE,
  CHAPEL_TILE,
  CHAPEL_TRIM,
} from './chapelcolors';
import {
  buttress,
  chapelEmblem,
  chapelFountain,
  festoon,
  flowerBed,
  flowerShrub,
  forecourtOrnament,
  gardenHedge,
  hangingLantern,
  lancetWindow,
  pinnacle,
  porchColumn,
  roseArbour,
  roseWindow,
} from './chapelparts';
import { hashPair, IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { gableRoof, leanToRoof, pyramidRoof } from './kit/roofs';
import { archRing, prismPart } from './kit/solids';
import { cornerQuoins, pavedPad } from './kit/walls';
import { lampPost } from './props';

/** The wedding chapel in its garden; from level 3 a bell tower stands beside it. */

const { COBBLE, GRASS, PLASTER, STONE, TILE } = DETAIL_MAT;
const FRONT = 0.95;
const FLOOR = 0.1;
const HALF = 0.85;
const [ROSE, WHITE, HONEY] = CHAPEL_FLOWERS;

interface ChapelPlan {
  readonly level: number;
  readonly length: number;
  readonly walls: number;
  readonly rise: number;
  readonly back: number;
  readonly middle: number;
  readonly eaves: number;
  readonly sill: number;
  /** Height of the band around walls and facade. */
  readonly band: number;
}

function chapelPlan(level: number): ChapelPlan {
  const length = 2.3 + 0.08 * level;
  const walls = 1.95 + 0.1 * level;
  const band = FLOOR + 0.36 * walls;
  return {
    level,
    length,
    walls,
    band,
    rise: 1.1 + 0.04 * level,
    back: FRONT - length,
    middle: FRONT - length / 2,
    eaves: FLOOR + walls,
    sill: band + 0.06,
  };
}

export function chapelGeometry(level: number): BufferGeometry[] {
  const plan = chapelPlan(level);
  return [
    boxAt(4.9, 0.1, 4.9, CHAPEL_LAWN, 0, 0.05, 0, { m: GRASS }),
    ...pavedPad(1.05, 2.3, CHAPEL_PAVING, { x: 1.5, y: 0.06, tile: 0.42 }),
    ...pavedPad(0.45, 0.9, CHAPEL_PAVING, { x: 2.25, y: 0.06, tile: 0.42 }),
    ...nave(plan),
    ...apse(plan),
    ...facade(plan),
    ...bellcote(plan),
    ...garden(plan),
    ...(level >= 3 ? bellTower(plan) : []),
    ...(level >= 4 ? porch() : []),
    ...(level >= 5 ? cloister(plan) : []),
  ];
}

// The church

function nave({ level, length, walls, rise, back, middle, eaves, sill, band }: ChapelPlan): BufferGeometry[] {
  const parts = [
    boxAt(length, walls, 2 * HALF, CHAPEL_PLASTER, middle, FLOOR + walls / 2, 0, { m: PLASTER }),
    boxAt(length + 0.12, 0.34, 1.82, CHAPEL_PLINTH, middle, 0.27, 0, stone),
    boxAt(length + 0.16, 0.06, 1.86, CHAPEL_PLINTH_CAP, middle, 0.45, 0, stone),
    boxAt(length + 0.08, 0.08, 1.78, CHAPEL_TRIM, middle, band, 0, stone),
    boxAt(length + 0.14, 0.14, 1.84, CHAPEL_TRIM, middle, eaves - 0.05, 0, stone),
    ...gableRoof(2 * HALF, length - 0.28, rise, eaves, CHAPEL_TILE, {
      // Its front end lies inside the facade.
      x: middle - 0.14,
      ridgeX: true,
      over: 0.22,
      fill: CHAPEL_PLASTER,
      ridge: CHAPEL_RIDGE,
    }),
  ];
  const bay = length / 3;
  for (const side of SIDES) {
    // The tower takes the first bay's place.
    for (let k = side < 0 && level >= 3 ? 1 : 0; k < 3; k++) {
      const start = back + k * bay;
      parts.push(
        ...placeParts(lancetWindow(0.36, 1.05), sideWallPlace(side, start + bay / 2, HALF * side, sill + 0.575)),
        ...placeParts(buttress(0.92 * walls, false), sideWallPlace(side, start + (k ? 0 : 0.14), HALF * side, FLOOR)),
      );
    }
  }
  return parts;
}

/** A round end behind the altar. */
function apse({ level, walls, rise, back, sill }: ChapelPlan): BufferGeometry[] {
  const half = (top: number, bottom: number, high: number, color: number, y: number, m: number) =>
    coloredMesh(new CylinderGeometry(top, bottom, high, 12, 1, false, Math.PI, Math.PI), color, { x: back, y, m });
  const top = FLOOR + walls - 0.25;
  const roof = 0.75 * rise;
  const cone = new ConeGeometry(0.93, roof, 12, 1, false, Math.PI, Math.PI);
  const windows = level >= 2 ? [-0.75, 0, 0.75] : [];
  return [
    half(0.73, 0.73, walls - 0.25, CHAPEL_PLASTER, FLOOR + (walls - 0.25) / 2, PLASTER),
    half(0.79, 0.79, 0.34, CHAPEL_PLINTH, 0.27, STONE),
    half(0.8, 0.8, 0.12, CHAPEL_TRIM, top, STONE),
    coloredMesh(cone, CHAPEL_TILE, { x: back, y: top + 0.06 + roof / 2, m: TILE }),
    ballAt(0.07, CHAPEL_BELL, back - 0.02, top + 0.06 + roof, 0),
    ...windows.flatMap((angle) =>
      placeParts(lancetWindow(0.2, 0.6), {
        x: back - 0.72 * Math.cos(angle),
        y: sill + 0.4,
        z: 0.72 * Math.sin(angle),
        ry: Math.PI + angle,
      }),
    ),
  ];
}

const gableRise = ({ rise }: ChapelPlan): number => rise + 0.3;

function facade(plan: ChapelPlan): BufferGeometry[] {
  const { level, walls, eaves, sill, band } = plan;
  const rise = gableRise(plan);
  const slope = Math.hypot(1.1, rise);
  const pitch = Math.atan2(rise, 1.1);
  const x = 0.78;
  const door = { w: 0.72, h: 1.32, arch: true, double: true, color: CHAPEL_DOOR, frame: CHAPEL_TRIM };
  return [
    boxAt(0.34, walls, 2.2, CHAPEL_PLASTER, x, FLOOR + walls / 2, 0, { m: PLASTER }),
    boxAt(0.46, 0.34, 2.32, CHAPEL_PLINTH, x, 0.27, 0, stone),
    boxAt(0.5, 0.06, 2.36, CHAPEL_PLINTH_CAP, x, 0.45, 0, stone),
    prismPart([[-1.1, 0], [1.1, 0], [0, rise]], 0.34, CHAPEL_PLASTER, { x, y: eaves, ry: RIGHT_ANGLE, m: PLASTER }), // biome-ignore format: one gable
    boxAt(0.44, 0.1, 2.3, CHAPEL_TRIM, x, band, 0, stone),
    ...placeParts(roseWindow(0.36 + 0.015 * level), { x: FRONT, y: eaves + 0.36 * rise }),
    ...placeParts(doorParts(door), { x: FRONT, y: FLOOR }),
    ...placeParts(chapelEmblem(0.75), { x: 1.05, y: 1.68 }),
    ...SIDES.flatMap((side) => [
      boxAt(0.42, 0.12, slope + 0.06, CHAPEL_TRIM, x, eaves + rise / 2 + 0.05, 0.55 * side, {
        rx: pitch * side,
        m: STONE,
      }),
      boxAt(0.44, 0.18, 0.26, CHAPEL_TRIM, x, eaves + 0.05, 1.02 * side, stone),
      ...placeParts(buttress(walls + 0.1, level >= 4), { x: FRONT, y: FLOOR, z: 0.94 * side }),
      ...placeParts(lancetWindow(0.22, 0.85), { x: FRONT, y: sill + 0.5, z: 0.62 * side }),
      boxAt(0.2, 0.04, 0.04, IRON_COLOR, 1.05, 1.4, 0.5 * side),
      ...hangingLantern(1.13, 1.18, 0.5 * side, CHAPEL_LAMP),
    ]),
  ];
}

function bellcote(plan: ChapelPlan): BufferGeometry[] {
  const base = plan.eaves + gableRise(plan) - 0.25;
  const arc = Array.from({ length: 7 }, (_, k): [number, number] => {
    const angle = (k * Math.PI) / 6;
    return [0.21 * Math.cos(angle), 0.48 + 0.21 * Math.sin(angle)];
  });
  const outline = [[-0.36, 0], [0.36, 0], [0.36, 0.85], [0, 1.13], [-0.36, 0.85]] as const; // biome-ignore format: one gable
  const slope = Math.hypot(0.36, 0.28);
  const bell = shadeColor(CHAPEL_BELL, 0.75);
  const parts = [
    prismPart(outline, 0.255, CHAPEL_PLASTER, { ry: RIGHT_ANGLE, m: PLASTER }, [[[-0.21, 0.1], [0.21, 0.1], ...arc]]), // biome-ignore format: one opening
    boxAt(0.315, 0.06, 0.8, CHAPEL_TRIM, 0, 0.03, 0, stone),
    ...SIDES.map((side) =>
      boxAt(0.31, 0.06, slope + 0.08, CHAPEL_TRIM, 0, 1.02, 0.19 * side, {
        rx: Math.atan2(0.28, 0.36) * side,
        m: STONE,
      }),
    ),
    drumAt(0.07, 0.14, 0.2, 10, CHAPEL_BELL, 0, 0.42, 0),
    ballAt(0.035, bell, 0, 0.3, 0),
    boxAt(0.03, 0.08, 0.3, IRON_COLOR, 0, 0.56, 0),
    drumAt(0.02, 0.025, 0.2, 5, CHAPEL_BELL, 0, 1.22, 0),
    ...placeParts(chapelEmblem(1.35), { x: 0.02, y: 1.45 }),
  ];
  return placeParts(parts, { x: 0.78, y: base });
}

// The garden

function garden(plan: ChapelPlan): BufferGeometry[] {
  const { level, length, middle, eaves } = plan;
  const parts = [
    ...placeParts(roseArbour(0.52, 1.25), { x: 2.2, y: 0.06 }),
    ...SIDES.flatMap((side) => [
      ...lampPost(1.65, 1.25 * side, 1.45, CHAPEL_LAMP),
      ...flowerShrub(2.38, 0.78 * side, 1, side > 0 ? ROSE : WHITE, side > 0 ? 4 : 2),
    ]),
    ...flowerBed(1.5, -1.75, 0.8, 0.5, 1),
    ...(level < 5 ? flowerBed(middle - 0.1, 1.27, length - 0.9, 0.3, 2) : []),
  ];
  if (level < 2) return [...parts, ...flowerShrub(1.55, 1.7, 1.1, ROSE, 9)];
  parts.push(
    ...gardenHedge(2.3, 1.45, 0.24, 1.5),
    ...gardenHedge(2.3, -1.45, 0.24, 1.5),
    ...gardenHedge(1.62, 2.3, 1.2, 0.24),
    ...gardenHedge(1.62, -2.3, 1.2, 0.24),
    ...placeParts(chapelFountain(), { x: 1.72, y: 0.08, z: 1.8, s: 0.8 }),
    ...SIDES.flatMap((side) => festoon([2.2, 1.65, 0.5 * side], [1, eaves - 0.1, side], 3, 'lantern', 0.18)),
  );
  if (level >= 3) {
    parts.push(
      ...flowerBed(middle - 0.25, 2.05, 1.4, 0.42, 4),
      ...forecourtOrnament(1.55, 0.92),
      ...forecourtOrnament(1.55, -0.92),
    );
  }
  return parts;
}

// From level 3

function bellTower({ level, rise, back, eaves }: ChapelPlan): BufferGeometry[] {
  const grown = level - 3;
  const top = eaves + 0.55 * rise + 0.25 * grown;
  const belfry = top + 0.06;
  const crown = belfry + 0.86;
  const spire = 1.5 + 0.15 * grown;
  const tip = crown + 0.12 + spire;
  const bell = [
    drumAt(0.1, 0.2, 0.3, 10, CHAPEL_BELL, 0, belfry + 0.4, 0),
    coloredMesh(new TorusGeometry(0.2, 0.025, 5, 14).rotateX(RIGHT_ANGLE), CHAPEL_BELL_ACCENT, { y: belfry + 0.26 }),
  ];
  const corners = SIDES.flatMap((a) => SIDES.map((b) => [a, b] as const));
  const parts = [
    boxAt(0.82, top - FLOOR, 0.82, CHAPEL_PLASTER, 0, (top + FLOOR) / 2, 0, { m: PLASTER }),
    boxAt(0.94, 0.34, 0.94, CHAPEL_PLINTH, 0, 0.27, 0, stone),
    ...cornerQuoins(0.82, 0.82, 0.46, top - 0.46, CHAPEL_TRIM),
    ...placeParts(lancetWindow(0.18, 0.55), { x: 0.41, y: eaves - 0.3 }),
    ...placeParts(lancetWindow(0.18, 0.55), { y: eaves - 0.3, z: -0.41, ry: RIGHT_ANGLE }),
    boxAt(0.96, 0.12, 0.96, CHAPEL_TRIM, 0, top, 0, stone),
    ...corners.map(([a, b]) =>
      boxAt(0.17, 0.8, 0.17, CHAPEL_PLASTER, 0.325 * a, belfry + 0.4, 0.325 * b, { m: PLASTER }),
    ),
    ...[0, 1, 2, 3].flatMap((k) =>
      placeParts([archRing(0.24, 0.05, CHAPEL_TRIM, { x: 0.38, y: belfry + 0.38 }, 8)], { ry: k * RIGHT_ANGLE }),
    ),
    ...bell,
    boxAt(0.98, 0.12, 0.98, CHAPEL_TRIM, 0, crown, 0, stone),
    ...corners.flatMap(([a, b]) => placeParts(pinnacle(0.7), { x: 0.43 * a, y: crown + 0.06, z: 0.43 * b })),
    ...pyramidRoof(0.72, 0.72, spire, crown + 0.12, CHAPEL_TILE, { sides: 8, rows: 4, over: 0.06, ry: Math.PI / 8 }),
    ballAt(0.07, CHAPEL_BELL, 0, tip, 0),
    ...(level >= 5 ? placeParts(weatherVane(), { y: tip }) : placeParts(chapelEmblem(1), { y: tip + 0.2 })),
  ];
  return placeParts(parts, { x: back + 0.5, z: -1.27 });
}

const weatherVane = (): BufferGeometry[] => [
  drumAt(0.018, 0.018, 0.6, 5, CHAPEL_BELL, 0, 0.3, 0),
  boxAt(0.5, 0.025, 0.025, CHAPEL_BELL, 0, 0.48, 0),
  coneAt(0.05, 0.12, 5, CHAPEL_BELL, 0.3, 0.48, 0, { rz: -RIGHT_ANGLE }),
  ...placeParts(chapelEmblem(1.1), { x: -0.22, y: 0.48, ry: RIGHT_ANGLE }),
  ballAt(0.05, CHAPEL_BELL_ACCENT, 0, 0.64, 0),
];

// From level 4

const porch = (): BufferGeometry[] => [
  ...SIDES.flatMap((side) => placeParts(porchColumn(1.45, 0.06), { x: 1.37, y: FLOOR, z: 0.5 * side })),
  boxAt(0.62, 0.1, 1.15, CHAPEL_TRIM, 1.19, 1.6, 0, stone),
  ...gableRoof(1.15, 0.62, 0.42, 1.65, CHAPEL_TILE, {
    x: 1.19,
    ridgeX: true,
    over: 0.08,
    fill: CHAPEL_PLASTER,
    ridge: CHAPEL_RIDGE,
  }),
  ...placeParts(chapelEmblem(0.6), { x: 1.53, y: 1.82 }),
];

// Level 5

/** A covered walk along the wall, and petals on the way to the door. */
function cloister({ back, eaves }: ChapelPlan): BufferGeometry[] {
  const [from, to] = [back + 0.2, 0.5];
  const length = to - from;
  const middle = (from + to) / 2;
  const bay = length / 4;
  const parts = [
    boxAt(length + 0.2, 0.14, 0.24, CHAPEL_TRIM, middle, 1.42, 1.57, stone),
    boxAt(length + 0.1, 0.06, 0.82, CHAPEL_PAVING, middle, 0.12, 1.21, { m: COBBLE }),
    ...leanToRoof(0.94, length + 0.3, 0.38, 1.87, CHAPEL_TILE, { x: middle, z: HALF, ry: -RIGHT_ANGLE, kind: 'tile' }),
  ];
  for (let k = 0; k <= 4; k++)
    parts.push(...placeParts(porchColumn(1.25, 0.065), { x: from + k * bay, y: FLOOR, z: 1.57 }));
  for (let k = 0; k < 4; k++) {
    const x = from + (k + 0.5) * bay;
    const radius = bay / 2 - 0.05;
    const arch = archRing(radius, 0.05, CHAPEL_TRIM, {}, 8);
    parts.push(
      ...placeParts([arch], { x, y: 1.35 - 1.15 * radius, z: 1.57, ry: RIGHT_ANGLE }),
      ...hangingLantern(x, 0.9, 1.52, k % 2 ? CHAPEL_GLASS_B : CHAPEL_LAMP),
    );
  }
  for (const side of SIDES)
    parts.push(...festoon([1.65, 1.55, 1.25 * side], [2.2, 1.85, 0.52 * side], 4, 'pennant', 0.12));
  parts.push(...festoon([1, eaves + 0.1, -1.05], [1, eaves + 0.1, 1.05], 5, 'pennant', 0.22));
  for (let i = 0; i < 14; i++) {
    const [x, z] = [1.25 + 1.15 * hashPair(i, 2), (hashPair(i, 5) - 0.5) * 0.8];
    parts.push(boxAt(0.06, 0.012, 0.05, i % 3 ? ROSE : HONEY, x, 0.13, z, { ry: Math.PI * hashPair(i, 9) }));
  }
  return parts;
}

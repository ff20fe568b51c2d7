/*
 * Assembles a whole schoolhouse for a given level from parts built elsewhere, and returns one flat
 * list of geometries. The level first fixes the wall height, and roof, porch and observatory are
 * all stacked from that. Level 3 swaps the small front for a porch, a wing and a forecourt, level
 * 4 adds the bell tower and the second wing, and level 5 puts an observatory in place of the
 * pitched roof. The hall is always there, so windows and yard things have to give way to whatever
 * each level adds.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { archeryTarget } from './arms';
import { GOLD_COLOR, jitterColor, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { chimney, columnParts, pavedPad, stepParts } from './kit/walls';
import { bench, crate, lampPost, pottedPlant, sackHeap } from './props';
import {
  SCHOOL_DOOR,
  SCHOOL_DRESSED,
  SCHOOL_LAMP,
  SCHOOL_PAGE,
  SCHOOL_PALE,
  SCHOOL_SLATE,
  SCHOOL_WALL,
} from './schoolcolors';
import {
  armillary,
  bellTower,
  blackboard,
  bookStack,
  classWing,
  hallBody,
  lectern,
  ridgeBelfry,
  schoolGlobe,
  schoolWindow,
  slateGable,
  starMedallion,
} from './schoolparts';
import { shopSign } from './shopsign';
import { ringSet } from './towerdeck';

/** Where masters teach: a schoolhouse that grows wings, a bell tower and an observatory. */

const { SLATE, STONE, TILE } = DETAIL_MAT;
const HALL_X = -1;
/**
 * The hall's front wall: HALL_X plus half the hall's length of 2.4. It is written out, so it must
 * change along with either of them.
 */
const FRONT = 0.2;
const PATH = 0xc8bea4;

export function schoolGeometry(level: number): BufferGeometry[] {
  // Handed on to everything that rests on the hall, so roof, porch beam and observatory rise
  // together when level 3 adds 0.3.
  const walls = level >= 3 ? 2.5 : 2.2;
  return [
    ...hallBody(HALL_X, 0, 2.4, 2.6, walls),
    ...(level >= 5 ? observatory(walls) : hallRoof(level, walls)),
    ...openings(level),
    ...(level >= 3 ? [...porch(walls), ...wings(level), ...forecourt()] : smallFront()),
    ...(level >= 4 ? placeParts(bellTower(0.95, 3.7), { x: -1.45, z: -1.82 }) : []),
    ...yard(level),
  ];
}

/**
 * Called below level 5 only. The belfry goes at level 4, when the bell tower arrives, and the
 * chimney comes at level 2.
 */
function hallRoof(level: number, walls: number): BufferGeometry[] {
  return [
    ...gableRoof(2.6, 2.4, 1.25, walls, SCHOOL_SLATE, { x: HALL_X, over: 0.22, fill: SCHOOL_WALL, ...slateGable }),
    ...placeParts(starMedallion(0.22), { x: FRONT + 0.01, y: walls + 0.45 }),
    ...placeParts(starMedallion(0.18), { x: -2.21, y: walls + 0.42, ry: Math.PI }),
    ...(level < 4 ? placeParts(ridgeBelfry(1), { x: -0.15, y: walls + 0.95 }) : []),
    ...(level >= 2 ? chimney(-1.75, 0.75, walls + 0.25, 1.15, 0xa89c88) : []),
  ];
}

function openings(level: number): BufferGeometry[] {
  // From level 3 the door stands at y 0.3, the top of the porch floor, and needs no step of its
  // own; the front windows go up by 0.25 with it.
  const parts = [
    ...placeParts(
      doorParts({ w: 0.8, h: 1.5, arch: true, color: SCHOOL_DOOR, frame: SCHOOL_DRESSED, step: level < 3 }),
      {
        x: FRONT,
        y: level < 3 ? 0 : 0.3,
      },
    ),
    ...SIDES.flatMap((side) => [
      ...placeParts(schoolWindow(0.4, 0.7), { x: FRONT, y: level < 3 ? 1.2 : 1.45, z: 0.85 * side }),
      ...placeParts(schoolWindow(0.4, 0.7), { x: -2.2, y: 1.25, z: 0.65 * side, ry: Math.PI }),
    ]),
  ];
  for (const side of SIDES) {
    // The front one makes room for a wing.
    const winged = level >= (side > 0 ? 3 : 4);
    // The wing at +z begins at x -1.3 and would cover a window at -0.5, so a single one remains at
    // -1.75.
    for (const x of winged ? [-1.75] : [-1.6, -0.5]) {
      // On the -z side the bell tower, x -1.925 to -0.975, covers that last place too. The side
      // walls thus have four windows at first, three at level 3 and one from level 4.
      if (side < 0 && winged) continue;
      parts.push(...placeParts(schoolWindow(0.4, 0.7), { x, y: 1.25, z: 1.3 * side, ry: -side * RIGHT_ANGLE }));
    }
  }
  return parts;
}

const smallFront = (): BufferGeometry[] => [
  ...pavedPad(1.6, 0.8, PATH, { x: 1.1, tile: 0.4, m: STONE }),
  ...placeParts(shopSign(SCHOOL_SLATE, 'book'), { x: FRONT, y: 1.95, z: -0.5 }),
];

// From level 3

function porch(walls: number): BufferGeometry[] {
  // Middle of the porch. Its 0.95 floor runs from 0.15, slightly inside the hall's front wall, to
  // 1.1, where the steps begin.
  const x = 0.625;
  const star = [0, Math.PI / 4].map((rx) => boxAt(0.04, 0.12, 0.12, GOLD_COLOR, 1.14, walls + 0.42, 0, { rx }));
  // Heights hang together: with walls of 2.5 the columns stand from 0.3 to 2.2, the beam fills 2.2
  // to 2.5 and the small roof starts on it.
  return [
    boxAt(0.95, 0.3, 2.2, SCHOOL_PALE, x, 0.15, 0, stone),
    ...placeParts(stepParts(2, 2.2, 0.15, 0.22, PATH), { x: 1.1 }),
    ...[-0.92, -0.32, 0.32, 0.92].flatMap((z) =>
      placeParts(columnParts(walls - 0.6, 0.11, 0xf6f0e0, { cap: SCHOOL_DRESSED }), { x: 0.9, y: 0.3, z }),
    ),
    boxAt(0.9, 0.3, 2.15, SCHOOL_DRESSED, x, walls - 0.15, 0, stone),
    boxAt(0.06, 0.07, 2.17, GOLD_COLOR, 1.06, walls - 0.22, 0),
    ...gableRoof(2.2, 0.95, 0.6, walls, SCHOOL_SLATE, { x, over: 0.06, fill: SCHOOL_DRESSED, ...slateGable }),
    // An open book.
    boxAt(0.03, 0.34, 0.6, SCHOOL_SLATE, 1.11, walls + 0.2, 0),
    ...SIDES.map((side) => boxAt(0.04, 0.22, 0.26, SCHOOL_PAGE, 1.13, walls + 0.17, 0.13 * side, { rx: 0.2 * side })),
    boxAt(0.05, 0.05, 0.6, GOLD_COLOR, 1.13, walls + 0.05, 0),
    boxAt(0.05, 0.26, 0.03, GOLD_COLOR, 1.14, walls + 0.17, 0),
    ...star,
  ];
}

/**
 * Until level 4 brings the second wing, two plants fill its place. Pennants fly from both wings at
 * level 5.
 */
const wings = (level: number): BufferGeometry[] => [
  ...classWing(0.05, 1.83, 2.7, 1.1, 1.85, 1, level >= 5),
  ...(level >= 4
    ? classWing(0.05, -1.83, 2.7, 1.1, 1.85, -1, level >= 5)
    : [...pottedPlant(0.95, -1.55), ...pottedPlant(1.55, -1.55)]),
];

/**
 * The book stacks stand at y 0.3 because they lie on the porch floor, not on the paving.
 */
const forecourt = (): BufferGeometry[] => [
  ...pavedPad(1.2, 2.4, PATH, { x: 1.85, tile: 0.4, m: STONE }),
  ...[-0.05, 0.5].flatMap((z) => bench(1.85, z, 0.7, RIGHT_ANGLE, TIMBER_COLOR)),
  ...placeParts(bookStack(4, 2), { x: 0.45, y: 0.3, z: -1 }),
  ...placeParts(bookStack(3, 5), { x: 0.45, y: 0.3, z: 1 }),
];

// Level 5

/** A dome over a drum of lit windows, on a flat roof. */
function observatory(walls: number): BufferGeometry[] {
  // Upper face of the flat roof slab, which is 0.12 thick and centred at walls + 0.02. With walls
  // of 2.5 this is 2.58.
  const base = walls + 0.08;
  // Just under the dome's crown at base + 1.74, so the lantern sinks in a little and shows no gap.
  const top = base + 1.72;
  // Built around the origin so that rings and windows can turn about the axis; the finished dome
  // is moved to HALL_X below. Four half rings over the crown look like eight ribs.
  const dome = [
    drumAt(0.92, 0.96, 0.72, 16, SCHOOL_WALL, 0, base + 0.36, 0, stone),
    drumAt(1.02, 1.02, 0.1, 16, SCHOOL_DRESSED, 0, base + 0.75, 0, stone),
    coloredMesh(domePrim(0.94), SCHOOL_SLATE, { y: base + 0.8, m: TILE }),
    ...[0, 1, 2, 3].map((k) =>
      coloredMesh(new TorusGeometry(0.95, 0.035, 4, 14, Math.PI), GOLD_COLOR, { y: base + 0.8, ry: (k * Math.PI) / 4 }),
    ),
    drumAt(0.2, 0.24, 0.36, 8, SCHOOL_DRESSED, 0, top + 0.16, 0),
    coneAt(0.28, 0.26, 8, SCHOOL_SLATE, 0, top + 0.47, 0, { m: SLATE }),
    ...placeParts(armillary(1.1), { y: top + 0.58 }),
  ];
  for (let k = 0; k < 8; k++) {
    const window = [
      boxAt(0.06, 0.36, 0.16, SCHOOL_LAMP, 0, 0, 0, { m: DETAIL_MAT.GLASS }),
      boxAt(0.05, 0.08, 0.26, SCHOOL_DRESSED, 0.01, 0.22, 0),
    ];
    // The extra eighth of PI sets the windows midway between the ribs, which come down at
    // multiples of 45 degrees.
    dome.push(...ringSet(window, (k * Math.PI) / 4 + Math.PI / 8, 0.93, base + 0.38));
  }
  // Listed around the roof, so odd and even alternate and both telescopes end up diagonally
  // opposite. The x values are HALL_X plus and minus 0.95.
  const corners = [[-1.95, -1.05], [-0.05, -1.05], [-0.05, 1.05], [-1.95, 1.05]] as const; // biome-ignore format: four corners
  return [
    boxAt(2.5, 0.12, 2.7, SCHOOL_PALE, HALL_X, walls + 0.02, 0, stone),
    ...SIDES.flatMap((side) => [
      boxAt(2.56, 0.34, 0.12, SCHOOL_WALL, HALL_X, walls + 0.23, 1.32 * side, stone),
      boxAt(0.12, 0.34, 2.76, SCHOOL_WALL, HALL_X + 1.22 * side, walls + 0.23, 0, stone),
      ...SIDES.flatMap((end) => [
        boxAt(0.24, 0.48, 0.24, SCHOOL_DRESSED, HALL_X + 1.22 * end, walls + 0.3, 1.32 * side, stone),
        ballAt(0.1, GOLD_COLOR, HALL_X + 1.22 * end, walls + 0.62, 1.32 * side),
      ]),
    ]),
    ...placeParts(dome, { x: HALL_X }),
    ...corners.flatMap(([x, z], k) => roofInstrument(x, base, z, k)),
  ];
}

/** Small telescopes and globes by turns. */
function roofInstrument(x: number, y: number, z: number, k: number): BufferGeometry[] {
  if (k % 2) return placeParts(schoolGlobe(0, 0, 0.11), { x, y, z, s: 0.8 });
  // Points the telescope away from the hall's middle. A positive turn about y swings +x toward -z,
  // hence the minus: the corner at -1.95, -1.05 gives about 132 degrees, which faces outward.
  const turn = Math.atan2(-z, x - HALL_X);
  return placeParts(
    [
      drumAt(0.02, 0.05, 0.3, 6, TIMBER_COLOR, 0, 0.15, 0),
      drumAt(0.055, 0.04, 0.4, 8, GOLD_COLOR, 0.04, 0.36, 0, { rz: -1 }),
      drumAt(0.062, 0.062, 0.04, 8, SCHOOL_SLATE, 0.19, 0.46, 0, { rz: -1 }),
    ],
    { x, y, z, ry: turn },
  );
}

// The yard

function yard(level: number): BufferGeometry[] {
  // The porch and forecourt take the space before the door, so from level 3 the board, lectern,
  // target, lamp and globe all move to other places.
  const grown = level >= 3;
  const parts = [
    ...placeParts(blackboard(), grown ? { x: 2, z: -1.05, ry: -RIGHT_ANGLE } : { x: 1.95, z: -1 }),
    ...placeParts(lectern(), grown ? { x: 1.4, z: -0.8, ry: -RIGHT_ANGLE } : { x: 0.85, z: 0.75, ry: -0.4 }),
    ...(grown ? archeryTarget(2.25, 1.9, -0.5, 0.8) : archeryTarget(1.8, 1.55, -0.5, 0.85)),
  ];
  // Only the first level has the crate with books on it; they lie at 0.42, just over its size of
  // 0.4. At level 2 the globe takes nearly the same spot.
  if (level === 1) {
    return [
      ...parts,
      ...crate(0.55, -1.5, 0.4, { ry: 0.3, color: jitterColor(TIMBER_COLOR, 2, 0.1) }),
      ...placeParts(bookStack(3, 1), { x: 0.55, y: 0.42, z: -1.5 }),
    ];
  }
  return [
    ...parts,
    ...sackHeap(2.25, -1.95, 0.5),
    ...lampPost(2.35, grown ? 1.2 : 0.4, 1.6, SCHOOL_LAMP),
    ...(grown ? lampPost(2.35, -0.3, 1.6, SCHOOL_LAMP) : []),
    ...schoolGlobe(grown ? 1.75 : 0.55, grown ? 1.1 : -1.55, 0.2),
  ];
}

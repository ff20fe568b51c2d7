/*
 * Assembles the caravanserai for one building level as a flat list of geometries, already set
 * around the origin with the front towards +x. motelGeometry lays the ground, adds the back range
 * at -x and the side wings, then fills the middle. Level 3 is the switch: below it openYard fills
 * that space, from it on court and the gatehouse do. The functions share no state, but their
 * numbers are fitted to each other's edges and roof heights, so moving one mass means checking its
 * neighbours.
 */
import type { BufferGeometry } from 'three';
import { clay, DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { archRing } from './kit/solids';
import { pavedPad } from './kit/walls';
import {
  MOTEL_ACCENT,
  MOTEL_CAMEL,
  MOTEL_CLOTH_A,
  MOTEL_CLOTH_B,
  MOTEL_FOOT,
  MOTEL_LAMP,
  MOTEL_SHADOW,
  MOTEL_TILE,
  MOTEL_TRIM,
  MOTEL_WALL,
} from './motelcolors';
import {
  arcade,
  archedDoorway,
  type Corner,
  camel,
  camelTrough,
  caravanTent,
  carpetRack,
  cupola,
  goodsBundle,
  groundRug,
  hangingRug,
  latticeBalcony,
  palm,
  roofLight,
  roomBlock,
  roomFront,
  roomWindow,
  storageJar,
  windCatcher,
} from './motelparts';
import { gatehouse, portalTop } from './motelportal';
import { crate, lanternParts, pennantPole, sack } from './props';
import { ringSet } from './towerdeck';

/** A caravanserai: an open yard at first, from level 3 a closed court behind a tall portal. */

const { ADOBE, SOIL, STONE, TILE } = DETAIL_MAT;
const BLUE = 0x2a5aa8;
const RED_RUG = 0x9a2a3a;
const BLUE_RUG = 0x2a4a8a;
const JAR = 0xc87a48;

/**
 * Level 1 has the back range alone, level 2 gains the wing at -z, and level 3 the one at +z
 * together with court and gatehouse. The ground slab reaches from y 0 to 0.04, which is why yard
 * pieces are placed at y 0.04.
 */
export function motelGeometry(level: number): BufferGeometry[] {
  const closed = level >= 3;
  return [
    boxAt(4.9, 0.04, 4.9, 0xd2b07c, 0, 0.02, 0, { m: SOIL }),
    ...backRange(level),
    ...(level >= 2 ? wing(level, -1) : []),
    ...(closed ? [...wing(level, 1), ...court(level), ...gatehouse(level)] : openYard(level)),
    ...lanterns(level),
  ];
}

// Rooms

function backRange(level: number): BufferGeometry[] {
  const closed = level >= 3;
  // With the court closed, the two turrets at -z are dropped, because cornerTower fills that end
  // of the range, from -2.325 to -1.375 in x and z.
  const corners: Corner[] = closed ? [[1, 1], [-1, 1]] : [[1, 1], [1, -1], [-1, 1], [-1, -1]]; // biome-ignore format: the corners
  const [length, z] = level === 1 ? [4.2, 0] : level === 2 ? [3.75, 0.375] : [3, 0];
  // The arcade stops where the wings begin: at level 2, a length of 3.75 centred on 0.375 runs
  // from z -1.5 to 2.25, and with both wings it runs from -1.5 to 1.5. Roof pieces stand at 1.63,
  // the height 1.55 plus 0.08 of roof layers. The wind catcher goes after level 3, when
  // upperStorey takes its place.
  return [
    ...roomBlock([-2.35, -1.35, -2.35, 2.35], 1.55, corners, 1),
    ...placeParts(roomFront(4.3, 1.55, 0), { x: -2.35, ry: Math.PI }),
    ...SIDES.flatMap((side) =>
      placeParts(roomWindow(), { x: -1.85, y: 0.868, z: 2.35 * side, ry: -side * RIGHT_ANGLE }),
    ),
    ...placeParts(arcade(length, [MOTEL_CLOTH_A, MOTEL_ACCENT], 2), { x: -1.35, z }),
    ...(closed ? [-0.8, 0.1] : [-1.55, -0.55]).flatMap((at) => roofLight(-1.85, at, 1.63)),
    ...(level <= 3 ? windCatcher(-1.85, 1.35, 1.63) : []),
    ...placeParts(hangingRug(RED_RUG), { x: -1.28, y: 1.81, z: -1.05 }),
  ];
}

function wing(level: number, side: 1 | -1): BufferGeometry[] {
  const [from, to] = side > 0 ? [1.5, 2.35] : [-2.35, -1.5];
  // Parts look along +x, so this turn points the room front away from the yard, and its negative
  // points the arcade into it.
  const outward = -side * RIGHT_ANGLE;
  const awning = side > 0 ? MOTEL_CLOTH_B : MOTEL_TILE;
  // The block starts at x -1.4, 0.05 inside the back range, so the two join without a gap. Its one
  // turret marks the free outer corner.
  return [
    ...roomBlock([-1.4, 0.95, from, to], 1.3, [[1, side]], 3 + side), // biome-ignore format: one turret
    ...placeParts(roomFront(2, 1.3, side > 0 ? 0 : 1), { x: -0.2, z: 2.35 * side, ry: outward }),
    ...placeParts(roomWindow(), { x: 0.95, y: 0.728, z: 1.925 * side }),
    ...placeParts(arcade(1.63, [awning, MOTEL_ACCENT], 5 + side), { x: -0.015, z: 1.5 * side, ry: -outward }),
    ...(level === 2 ? [-0.2] : [-0.75, 0.35]).flatMap((x) => roofLight(x, 1.925 * side, 1.38, 0.24)),
    ...(level >= 3 && side < 0
      ? placeParts(hangingRug(BLUE_RUG, 0.4, 0.5), { x: 0.3, y: 1.56, z: -2.425, ry: RIGHT_ANGLE })
      : []),
  ];
}

// Levels 1 and 2

function openYard(level: number): BufferGeometry[] {
  // The loop index serves directly as an angle in radians, so the six stones sit at 0 to 5 and the
  // gap that closes the ring is 1.28 instead of 1.
  const fire = [
    ...[0, 1, 2, 3, 4, 5].flatMap((k) =>
      ringSet([boxAt(0.1, 0.09, 0.14, 0x7a7268, 0, 0.06, 0, { m: STONE })], k, 0.24, 0),
    ),
    coneAt(0.12, 0.26, 6, 0xff8a2a, 0, 0.18, 0),
    coneAt(0.07, 0.22, 5, 0xffd060, 0.02, 0.2, 0.03),
  ];
  // The third bundle is lifted by 0.28, the height of a bale, so it rests on the other two. court
  // stacks its bales the same way.
  return [
    ...placeParts(caravanTent(1.2, 1.25), { x: 0.55, y: 0.04, z: -0.75, ry: 0.15 }),
    ...placeParts(camel(), { x: 0.85, y: 0.04, z: 1.15, ry: -0.35 }),
    ...camelTrough(1.6, 0.75),
    ...goodsBundle(-0.85, 1.75, MOTEL_CLOTH_B, 0.2),
    ...goodsBundle(-0.45, 1.85, BLUE, -0.3),
    ...goodsBundle(-0.7, 1.8, MOTEL_CLOTH_A, 0.5, 0.28),
    ...storageJar(1.8, -1.55),
    ...storageJar(1.98, -1.3, 0.85),
    ...storageJar(1.65, -1.25, 0.75, JAR),
    ...crate(-0.65, -1.2, 0.4, { ry: 0.3 }),
    ...sack(-0.3, -1.3, { color: 0xc8a868 }),
    ...placeParts(fire, { x: 1.55, y: 0.02, z: 0.05 }),
    ...(level === 2 ? yardWalls() : []),
  ];
}

function yardWalls(): BufferGeometry[] {
  // One distance serves twice, as the x of the front wall and the z of the side wall. The -z side
  // gets no wall here, as level 2 has its wing there.
  const x = 2.27;
  const wall = (w: number, d: number, px: number, pz: number) => [
    boxAt(w, 0.6, d, MOTEL_WALL, px, 0.3, pz, clay),
    boxAt(w + 0.06, 0.06, d + 0.06, MOTEL_TRIM, px, 0.62, pz, clay),
  ];
  // The front stretches end at z ±0.62, leaving a gate 1.24 wide. The pillars are centred on those
  // ends and cover them, and the ring's radius of 0.62 makes the arch spring from pillar to
  // pillar.
  return [
    ...wall(3.7, 0.16, 0.5, x),
    ...wall(0.16, 1.68, x, -1.46),
    ...wall(0.16, 1.68, x, 1.46),
    ...SIDES.flatMap((side) => [
      boxAt(0.3, 1.5, 0.3, MOTEL_TRIM, x, 0.75, 0.62 * side, clay),
      ballAt(0.16, MOTEL_TILE, x, 1.56, 0.62 * side, { m: TILE }),
    ]),
    archRing(0.62, 0.08, MOTEL_TRIM, { x, y: 1.35, m: ADOBE }, 10),
    boxAt(0.04, 0.22, 0.6, MOTEL_TILE, 2.36, 1.96, 0),
    ...lanternParts(x, 1.45, 0, MOTEL_LAMP, 1.1),
  ];
}

// From level 3

function court(level: number): BufferGeometry[] {
  // The two small blocks fill the gaps between the gatehouse, whose sides end at z ±1, and the
  // wings, which begin at ±1.5. Without them the court would stand open at both front corners.
  return [
    ...roomBlock([0.8, 1.05, -1.5, -0.95], 1.05, [], 8),
    ...roomBlock([0.8, 1.05, 0.95, 1.5], 1.05, [], 10),
    ...pavedPad(2.2, 2.9, 0xd8c09a, { x: -0.2, y: 0.03, tile: 0.72, m: STONE }),
    ...fountain(),
    ...placeParts(camel(MOTEL_CAMEL, MOTEL_CLOTH_B, true), { x: 0.3, y: 0.06, z: -0.42, ry: 0.35 }),
    ...goodsBundle(-0.95, -0.95, MOTEL_CLOTH_B, 0.2),
    ...goodsBundle(-0.6, -1.05, BLUE, -0.2),
    ...goodsBundle(-0.82, -1, MOTEL_CLOTH_A, 0.6, 0.28),
    ...storageJar(0.55, 0.95),
    ...storageJar(0.75, 1.05, 0.8),
    ...groundRug(-0.05, 0.95, RED_RUG, 0.1),
    ...groundRug(0.5, 0.55, BLUE_RUG, -0.25),
    ...cornerTower(level),
    ...(level === 3
      ? [
          ...goodsBundle(1.55, -1.6, MOTEL_CLOTH_A, 0.3),
          ...goodsBundle(1.85, -1.95, MOTEL_CLOTH_B, -0.2),
          ...crate(1.4, -2.05, 0.38, { ry: 0.4 }),
        ]
      : [...upperStorey(), ...carpetRack(1.75, -1.75)]),
    // Guests before the portal.
    ...placeParts(camel(0xc49052, BLUE), { x: 1.55, y: 0.04, z: 1.6, ry: -0.5 }),
    ...camelTrough(2.25, 1.3),
    ...storageJar(2.2, 2.15, 1, JAR),
    ...storageJar(1.95, 2.25, 0.8, JAR),
    ...sack(1.25, 2.15, { color: 0xc8a868, s: 0.85 }),
    ...(level >= 5 ? roundTowers(level) : []),
  ];
}

/**
 * Both octagons are turned by half a side, so flat faces look along the axes. The water's top at
 * 0.31 lies just above the tiled rim at 0.295; any lower and the rim's solid drum would hide it.
 */
const fountain = (): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.42, 0.46, 0.26, 8, MOTEL_TRIM, 0, 0.13, 0, { ry: Math.PI / 8, m: STONE }),
      drumAt(0.44, 0.44, 0.05, 8, MOTEL_TILE, 0, 0.27, 0, { ry: Math.PI / 8, m: TILE }),
      drumAt(0.36, 0.36, 0.02, 12, 0x3a9ac0, 0, 0.3, 0),
      drumAt(0.06, 0.09, 0.42, 8, MOTEL_TRIM, 0, 0.4, 0, { m: STONE }),
      drumAt(0.18, 0.08, 0.08, 10, MOTEL_TILE, 0, 0.62, 0, { m: TILE }),
      ballAt(0.06, 0x9ae0f0, 0, 0.7, 0),
    ],
    { x: -0.45, z: 0.25 },
  );

function cornerTower(level: number): BufferGeometry[] {
  // Grows by 0.2 a level: 2.75, 2.95, 3.15. Cornice, slits and cupola hang on this value and move
  // along with it.
  const top = 2.75 + 0.2 * (level - 3);
  const at = -1.85;
  // Built anew for each of the two faces that look into the court, +x and +z. The shadow colour
  // makes archedDoorway leave out the door leaf.
  const slit = () => archedDoorway(0.3, 0.55, MOTEL_SHADOW, MOTEL_TILE);
  return [
    boxAt(0.95, top, 0.95, jitterColor(MOTEL_WALL, 11, 0.03), at, top / 2, at, clay),
    boxAt(1.05, 0.16, 1.05, MOTEL_FOOT, at, 0.08, at, { m: STONE }),
    boxAt(1, 0.1, 1, MOTEL_TILE, at, top - 0.18, at, { m: TILE }),
    boxAt(1.08, 0.08, 1.08, MOTEL_TRIM, at, top + 0.02, at, clay),
    ...placeParts(slit(), { x: -1.375, y: top - 0.95, z: at }),
    ...placeParts(slit(), { x: at, y: top - 0.95, z: -1.375, ry: -RIGHT_ANGLE }),
    ...cupola(at, at, top + 0.06, 0.42),
    ...(level < 5 ? pennantPole(-1.37, top + 0.06, -1.37, MOTEL_TILE, 1, 0.36) : []),
  ];
}

/**
 * Stands at 1.61, the top of the back range's cornice (1.55 + 0.06). The windows at 2.085 are
 * halfway up the 0.95 wall, and the wind catcher's 2.64 is 1.61 + 0.95 + 0.08 of roof layers. A
 * change to the back range's height has to be carried through all of these.
 */
const upperStorey = (): BufferGeometry[] => [
  ...roomBlock([-2.3, -1.4, 0.7, 2.3], 0.95, [[1, 1], [-1, 1]], 21, 1.61), // biome-ignore format: two turrets
  ...placeParts(roomWindow(0.24, 0.3), { x: -1.85, y: 2.085, z: 2.3, ry: -RIGHT_ANGLE }),
  ...placeParts(roomWindow(0.24, 0.3), { x: -2.3, y: 2.085, z: 1.5, ry: Math.PI }),
  ...placeParts(latticeBalcony(1, 0.82), { x: -1.4, y: 1.69, z: 1.5 }),
  ...windCatcher(-1.85, 1.85, 2.64, 0.8),
];

function roundTowers(level: number): BufferGeometry[] {
  // Foot of the flagpoles, just above the portal's coping, which ends 0.1 over portalTop.
  // cornerTower gives up its own pennant at level 5, when these two appear.
  const top = portalTop(level) + 0.12;
  return [
    ...SIDES.flatMap((side) => {
      // Each tower rises through the free end of a wing. Its slit starts at y 1.5, above the
      // wing's roof at 1.38, and the cupola's 2.51 is the top of the rim below it.
      const [x, z] = [0.62, 1.95 * side];
      return [
        drumAt(0.4, 0.45, 2.45, 10, jitterColor(MOTEL_TRIM, side, 0.03), x, 1.225, z, clay),
        drumAt(0.47, 0.5, 0.18, 10, MOTEL_FOOT, x, 0.09, z, { m: STONE }),
        drumAt(0.42, 0.42, 0.1, 10, MOTEL_TILE, x, 2.25, z, { m: TILE }),
        drumAt(0.46, 0.43, 0.08, 10, MOTEL_TRIM, x, 2.47, z),
        ...placeParts(archedDoorway(0.24, 0.5, MOTEL_SHADOW, MOTEL_TILE), { x: 1.02, y: 1.5, z }),
        ...cupola(x, z, 2.51, 0.38),
      ];
    }),
    ...palm(-1, 1.05, 0.85),
    ...pennantPole(2.22, top, -1.3 + 0.3, MOTEL_TILE, 1.1, 0.4),
    ...pennantPole(2.22, top, 1.3 - 0.3, MOTEL_CLOTH_A, 1.1, 0.4),
  ];
}

/** Under the arcades. */
function lanterns(level: number): BufferGeometry[] {
  // One list per level, as (x, z). Levels above 5 keep the fifth list, since level 7 gives index
  // 4, and the fallback does the same for an index outside the table. A moved arcade needs its
  // lanterns moved too.
  const places = [
    [[-0.92, 1], [-0.92, -0.4]],
    [[-0.92, 1], [-0.92, -0.4], [-0.92, 0.3]],
    [[-0.92, 1]],
    [[-0.92, 1], [-0.92, -1]],
    [[-0.92, 1], [-0.92, -1], [0.1, -1.08]],
  ] as const; // biome-ignore format: by level
  return (places[Math.min(5, level) - 1] ?? places[4]).flatMap(([x, z]) => lanternParts(x, 0.66, z, MOTEL_LAMP, 0.9));
}

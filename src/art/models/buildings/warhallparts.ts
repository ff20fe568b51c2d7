/*
 * Turns measurements and palette colours into lists of coloured geometries for the hall's wall
 * frame, its tower and the gear around it. The functions keep no state, and few depend on one
 * another: the tower flies a warFlag and the dummy carries a warShield. Compound pieces are
 * modelled around a local origin and then moved, turned or scaled as a group by placeParts. Colour
 * seeds are fixed numbers, so a piece keeps its shades from one build to the next.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES, spherePrim } from '../kit';
import { jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { pyramidRoof } from './kit/roofs';
import { flatNormals } from './kit/solids';
import { ringSet } from './towerdeck';
import { hoop } from './towerkit';
import {
  WAR_CLOTH,
  WAR_DARK_STONE,
  WAR_GLASS,
  WAR_IRON,
  WAR_PLANK,
  WAR_SHINGLE,
  WAR_STONE,
  WAR_TIMBER,
} from './warhallcolors';

/** Fires, beasts and drums of the war hall. What has a front looks along +x. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;
const BONE = 0xe8dcb8;

/** A round shield; the design is the sign on it. */
export function warShield(r: number, color: number, design: number): BufferGeometry[] {
  // The front faces step forward along x so that none share a plane: iron rim at 0.03, painted
  // board at 0.04, signs at 0.055. The design wraps round the five signs, so 7 gives the third; a
  // negative remainder finds none and leaves the shield plain.
  const pale = 0xf0e4c8;
  const signs = [
    [boxAt(0.02, 1.5 * r, 0.2 * r, pale, 0.045, 0, 0), boxAt(0.02, 0.2 * r, 1.5 * r, pale, 0.045, 0, 0)],
    [drumAt(0.5 * r, 0.5 * r, 0.02, 12, pale, 0.045, 0, 0, { rz: -RIGHT_ANGLE })],
    [boxAt(0.02, 1.6 * r, 0.24 * r, pale, 0.045, 0, 0, { rx: 0.7 })],
    [boxAt(0.02, 0.8 * r, 0.8 * r, pale, 0.045, 0, 0, { rx: Math.PI / 4 })],
    [boxAt(0.02, 0.2 * r, 1.5 * r, pale, 0.045, 0.3 * r, 0), boxAt(0.02, 0.2 * r, 1.5 * r, pale, 0.045, -0.3 * r, 0)],
  ]; // biome-ignore format: five signs
  return [
    drumAt(r, r, 0.04, 14, WAR_IRON, 0.01, 0, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.87 * r, 0.87 * r, 0.05, 14, color, 0.015, 0, 0, { rz: -RIGHT_ANGLE, m: PLANK }),
    ...(signs[design % signs.length] ?? []),
    ballAt(0.2 * r, WAR_IRON, 0.05, 0, 0, { sx: 0.6 }),
  ];
}

/** Timber framing of a long wall; below level 3 the end bays have braces. */
export function hallFrame(length: number, high: number, base: number, level: number): BufferGeometry[] {
  // Six bays need five inner posts. With a length of 6 a bay is 1 and the posts stand at -2, -1,
  // 0, 1 and 2.
  const bay = length / 6;
  const parts = [
    ...[1, 2, 3, 4, 5].map((k) =>
      boxAt(0.06, high, 0.1, jitterColor(WAR_TIMBER, 5 * k, 0.06), 0.03, base + high / 2, k * bay - length / 2, {
        m: PLANK,
      }),
    ),
    ...[base + 0.05, base + high - 0.06].map((y) =>
      boxAt(0.07, 0.11, length + 0.1, WAR_TIMBER, 0.03, y, 0, { m: PLANK }),
    ),
  ];
  if (level >= 3) return parts;
  // A brace follows the diagonal of an end bay, cut to 92 percent to stay inside the frame, and
  // both tops lean towards the middle of the wall. A bay of 1 and a height of 2 give a length of
  // about 2.06 and a tilt of 0.46.
  const long = 0.92 * Math.hypot(bay, high);
  return [
    ...parts,
    ...SIDES.map((side) =>
      boxAt(0.05, long, 0.08, shadeColor(WAR_TIMBER, 0.95), 0.03, base + high / 2, side * 2.5 * bay, {
        rx: -side * Math.atan2(bay, high),
        m: PLANK,
      }),
    ),
  ];
}

/**
 * Modelled from the ground up at full size and scaled at the end, so s changes height and width
 * together while the foot stays on y 0.
 */
export function warBrazier(s: number): BufferGeometry[] {
  const iron = 0x3a3a40;
  const parts = [
    drumAt(0.22, 0.28, 0.14, 8, WAR_STONE, 0, 0.07, 0, { m: STONE }),
    drumAt(0.06, 0.1, 0.6, 6, iron, 0, 0.42, 0),
    drumAt(0.34, 0.16, 0.24, 10, iron, 0, 0.82, 0),
    hoop(0.34, 0.035, WAR_IRON, 0.94, {}, 14),
    drumAt(0.29, 0.29, 0.04, 10, 0x8a2a10, 0, 0.935, 0),
    coneAt(0.1, 0.5, 6, 0xff6a18, 0, 1.18, 0),
  ];
  // A step of 1.26 is about a fifth of a turn. Counting from 1 leaves the slot at angle 0 empty,
  // so the four leaning flames stand unevenly around the tall one.
  for (let k = 0; k < 4; k++) {
    parts.push(...ringSet([coneAt(0.1, 0.3, 6, 0xff6a18, 0, 0, 0, { rz: -0.3 })], 1.26 * (k + 1), 0.15, 1.08));
  }
  for (let k = 0; k < 3; k++) parts.push(...ringSet([coneAt(0.06, 0.3, 5, 0xffe070, 0, 0, 0)], 2.1 * k, 0.07, 1.16));
  return placeParts(parts, { s });
}

/** Boards that cross on a gable and end in beasts' heads; the origin is the gable's tip. */
export function beastCrest(pitch: number, long: number, head: number): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    const beast = [
      boxAt(0.14, 0.2, 0.26, head, 0, 0.04, 0.03, { rx: -0.25 }),
      flatNormals(coneAt(0.08, 0.3, 4, head, 0, 0.06, 0.26, { rx: RIGHT_ANGLE - 0.25, sx: 0.8 })),
      boxAt(0.1, 0.05, 0.2, shadeColor(head, 0.75), 0, -0.05, 0.2, { rx: 0.3 }),
      coneAt(0.035, 0.22, 5, BONE, 0, 0.2, -0.08, { rx: -0.6 }),
      ...SIDES.map((x) => boxAt(0.03, 0.04, 0.04, 0xff3020, 0.07 * x, 0.1, 0.1)),
    ];
    const board = [boxAt(0.1, long, 0.16, WAR_TIMBER, 0, long / 2, 0, { m: PLANK })];
    // Measured from upright, because the board stands along y with its lower end at the origin. A
    // pitch of 0.6 gives a lean of 0.97, and a board 1 long then ends at y 0.56 and z 0.83, where
    // the head is put.
    const lean = RIGHT_ANGLE - pitch;
    // The head looks on along the ground, whatever the board's slope.
    const tip = { y: long * Math.cos(lean), z: long * Math.sin(lean) };
    const crest = [...placeParts(board, { rx: lean }), ...placeParts(beast, tip)];
    // One board is turned half round to run the other way. The two sit 0.04 apart in x so that
    // their faces do not coincide where they cross.
    return placeParts(crest, { x: 0.02 * side, ...(side < 0 && { ry: Math.PI }) });
  });
}

/** Four strips that ripple, and the clamp that holds them. */
export const warFlag = (y: number, high: number, strip: number): BufferGeometry[] =>
  [0, 1, 2, 3].map((k) =>
    boxAt(0.03, high, strip, jitterColor(WAR_CLOTH, 3 * k, 0.06), 0.04 * Math.sin(1.4 * k), y, 0.1 + strip * k, {
      m: CLOTH,
    }),
  );

/**
 * Heights are absolute and build on one another, so moving one course means moving those above it:
 * the shaft ends at 4.75, the deck fills 4.8 to 4.9 and the posts end at 5.675. The level only
 * lifts the dark slits, from 2.46 at level 1 to 2.58 at level 3.
 */
export function watchTower(level: number): BufferGeometry[] {
  const stone = { m: STONE };
  return [
    drumAt(0.58, 0.64, 0.4, 10, WAR_STONE, 0, 0.2, 0, stone),
    drumAt(0.5, 0.56, 4.75, 10, WAR_DARK_STONE, 0, 2.375, 0, stone),
    ...Array.from({ length: 8 }, (_, k) =>
      ringSet([boxAt(0.2, 0.22, 0.12, WAR_TIMBER, 0, 0, 0)], (k * Math.PI) / 4, 0.54, 4.7),
    ).flat(),
    drumAt(0.72, 0.72, 0.1, 12, WAR_PLANK, 0, 4.85, 0, { m: PLANK }),
    drumAt(0.68, 0.68, 0.3, 12, WAR_PLANK, 0, 5.07, 0, { m: PLANK }),
    ...Array.from({ length: 6 }, (_, k) =>
      ringSet([boxAt(0.08, 0.75, 0.08, WAR_TIMBER, 0, 0, 0)], (k * Math.PI) / 3 + 0.3, 0.6, 5.3),
    ).flat(),
    drumAt(0.3, 0.3, 0.3, 8, WAR_GLASS, 0, 5.35, 0, { m: DETAIL_MAT.GLASS }),
    ...pyramidRoof(1.3, 0, 1.2, 5.63, WAR_SHINGLE, { sides: 10, rows: 4, over: 0.12, m: SLATE }),
    drumAt(0.03, 0.04, 0.9, 5, 0x4a4a52, 0, 7.15, 0),
    ballAt(0.06, WAR_IRON, 0, 7.62, 0),
    ...warFlag(7.35, 0.42, 0.16),
    ...[-1.2, -2.3, 2.9].flatMap((angle) =>
      ringSet([boxAt(0.06, 0.4, 0.09, 0x2a1a12, 0, 0, 0)], angle, 0.52, 2.4 + 0.06 * level),
    ),
  ];
}

/**
 * The drum lies along x, with its skins ending at 0.25, just beyond the hoops at 0.235. The horn
 * beside it is three short drums; the second and third start at the radius where the one before
 * ended and lean less, which reads as a bend.
 */
export function warDrum(): BufferGeometry[] {
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.06, 0.55, 0.06, WAR_TIMBER, 0.22 * side, 0.26, 0, { rz: 0.25 * side }),
      drumAt(0.32, 0.32, 0.05, 14, WAR_IRON, 0.21 * side, 0.62, 0, { rz: RIGHT_ANGLE }),
      drumAt(0.28, 0.28, 0.02, 14, 0xe8dcc0, 0.24 * side, 0.62, 0, { rz: RIGHT_ANGLE }),
    ]),
    drumAt(0.3, 0.3, 0.42, 14, WAR_CLOTH, 0, 0.62, 0, { rz: RIGHT_ANGLE, m: CLOTH }),
    boxAt(0.06, 0.7, 0.06, WAR_TIMBER, 0, 0.35, 0.55),
    boxAt(0.3, 0.05, 0.06, WAR_TIMBER, 0, 0.7, 0.55),
    drumAt(0.06, 0.035, 0.32, 7, BONE, -0.12, 0.78, 0.55, { rz: -1.1 }),
    drumAt(0.09, 0.06, 0.3, 7, BONE, 0.12, 0.88, 0.55, { rz: -0.6 }),
    drumAt(0.13, 0.09, 0.22, 8, WAR_IRON, 0.23, 1.08, 0.55, { rz: -0.3 }),
  ];
}

/**
 * The shield is built around its own centre facing +x, then moved beside the post and turned by
 * 0.4 towards +z.
 */
export function armouredDummy(): BufferGeometry[] {
  const horns = 0xe8dcc0;
  return [
    boxAt(0.3, 0.06, 0.3, WAR_TIMBER, 0, 0.03, 0, { m: PLANK }),
    drumAt(0.035, 0.035, 1.3, 6, WAR_TIMBER, 0, 0.65, 0),
    boxAt(0.08, 0.06, 0.6, WAR_TIMBER, 0, 1.15, 0),
    drumAt(0.2, 0.16, 0.5, 10, 0xa8b0b8, 0, 0.92, 0, { sx: 0.7 }),
    boxAt(0.1, 0.12, 0.5, WAR_CLOTH, 0, 1.13, 0, { m: CLOTH }),
    ballAt(0.15, 0xb8c0c8, 0, 1.33, 0),
    ...SIDES.map((side) => coneAt(0.035, 0.2, 5, horns, 0, 1.42, 0.18 * side, { rx: 0.9 * side })),
    ...placeParts(warShield(0.22, WAR_CLOTH, 2), { x: 0.12, y: 0.5, z: 0.32, ry: -0.4 }),
  ];
}

/** A great axe, standing on its butt. */
export const greatAxe = (long: number): BufferGeometry[] => [
  drumAt(0.03, 0.035, long, 6, WAR_TIMBER, 0, 0, 0, { m: PLANK }),
  ...SIDES.map((side) =>
    flatNormals(drumAt(0.22, 0.1, 0.28, 3, 0xb8c0c8, 0, 0.4 * long, 0.14 * side, { rx: side * RIGHT_ANGLE, sx: 0.16 })),
  ),
  coneAt(0.04, 0.2, 4, 0xb8c0c8, 0, long / 2 + 0.08, 0),
];

/** Static smoke. */
export const smokePuff = (r: number, color: number, x: number, y: number, z: number): BufferGeometry =>
  coloredMesh(spherePrim(r, 6, 4), color, { x, y, z });

/** A ring of iron that stands along x. */
export const crestRing = (r: number): BufferGeometry => coloredMesh(new TorusGeometry(r, 0.06, 5, 18), WAR_IRON);

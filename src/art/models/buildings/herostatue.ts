/*
 * Assembles a standing figure with raised sword and shield from simple solids, facing +x with its
 * feet near y = 0. One flag picks a palette, and that palette is handed to the functions for
 * cloak, torso, helmet and arms, which return parts already in the statue's own coordinates.
 * Because they share that space without a skeleton, joints line up only through matching numbers,
 * so moving a shoulder or the head means adjusting its neighbours. Sword and shield are modelled
 * at their own origins and then placed in the hands.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals } from './kit/solids';
import {
  MONUMENT_ACCENT,
  MONUMENT_BRONZE,
  MONUMENT_CLOTH,
  MONUMENT_DARK,
  MONUMENT_GOLD,
  MONUMENT_LEAF,
  MONUMENT_LEAF_LIGHT,
  MONUMENT_LIGHT,
  MONUMENT_STATUE,
  MONUMENT_STATUE_LIGHT,
} from './monumentcolors';
import { ringSet } from './towerdeck';

/** A hero in a helmet who raises his sword, of bronze or of gold. */

const BRONZE = {
  body: MONUMENT_STATUE,
  dark: MONUMENT_DARK,
  light: MONUMENT_STATUE_LIGHT,
  trim: MONUMENT_GOLD,
  blade: MONUMENT_LIGHT,
  cloak: MONUMENT_DARK,
} as const;
/**
 * Must keep the same keys as BRONZE, since the part builders destructure either palette without
 * checking which one they were given.
 */
const GILDED = {
  body: MONUMENT_GOLD,
  dark: MONUMENT_BRONZE,
  light: 0xffe890,
  trim: 0xfff0b0,
  blade: 0xf4f6fa,
  cloak: MONUMENT_CLOTH,
} as const;
/**
 * The union lets one builder signature accept both palettes while each keeps its own literal
 * values.
 */
type StatueColors = typeof BRONZE | typeof GILDED;

/** Stands on its pommel. */
export const statueSword = (length: number, blade: number, hilt: number): BufferGeometry[] => [
  ballAt(0.035 * length, hilt, 0, 0, 0),
  drumAt(0.022 * length, 0.022 * length, 0.16 * length, 6, hilt, 0, 0.09 * length, 0),
  boxAt(0.05 * length, 0.04 * length, 0.26 * length, hilt, 0, 0.19 * length, 0),
  boxAt(0.02 * length, 0.66 * length, 0.075 * length, blade, 0, 0.53 * length, 0),
  flatNormals(coneAt(0.053 * length, 0.14 * length, 4, blade, 0, 0.93 * length, 0, { ry: Math.PI / 4, sx: 0.28 })),
];

/**
 * Faces +x, with the layers stepping forward: the back disc ends at 0.03, the inner disc at 0.05,
 * and the boss stands out furthest. Without these steps the faces would coincide and flicker.
 */
const statueShield = (size: number, dark: number, light: number, trim: number): BufferGeometry[] => {
  // A drum stands upright by default, so it is tipped a quarter turn about z to lay its axis along
  // x.
  const disc = (radius: number, thick: number, color: number, x: number) =>
    drumAt(radius, radius, thick, 16, color, x, 0, 0, { rz: -RIGHT_ANGLE });
  return [
    disc(size, 0.06, dark, 0),
    coloredMesh(new TorusGeometry(0.95 * size, 0.09 * size, 5, 16).rotateY(RIGHT_ANGLE), trim, { x: 0.02 }),
    disc(0.55 * size, 0.04, light, 0.03),
    ballAt(0.2 * size, trim, 0.05, 0, 0),
  ];
};

export function heroStatue(gilded: boolean): BufferGeometry[] {
  // The flag does more than recolour: it also narrows the cloak and adds the laurel crown.
  const c = gilded ? GILDED : BRONZE;
  return [
    drumAt(0.5, 0.55, 0.1, 18, c.dark, 0, 0.05, 0),
    ...SIDES.map((side) => ballAt(0.16, c.dark, 0.12, 0.15, 0.21 * side, { sx: 1.45, sy: 0.6 })),
    ...cloak(c, gilded),
    ...torso(c),
    ...helmet(c),
    ...arms(c),
    ...(gilded ? laurelCrown() : []),
  ];
}

function cloak({ cloak: color, dark }: StatueColors, gilded: boolean): BufferGeometry[] {
  // Foot radius and flattening along x. Gilded gives a half depth of about 0.16 at the foot (0.48
  // * 0.34), bronze about 0.24 (0.58 * 0.42). The hem reuses both values and is 0.01 to 0.02
  // wider, so it stays outside the cloth.
  const [foot, flat] = gilded ? [0.48, 0.34] : [0.58, 0.42];
  return [
    drumAt(0.3, foot, 1.06, 12, color, -0.34, 0.7, 0, { sx: flat }),
    drumAt(foot + 0.01, foot + 0.02, 0.06, 12, dark, -0.34, 0.18, 0, { sx: flat }),
  ];
}

function torso({ body, dark, light, trim }: StatueColors): BufferGeometry[] {
  // The belt's radius of 0.455 matches the body's width at height 0.6; changing the body's size or
  // stretch would sink the belt or leave it floating. The shoulder balls sit over the roots of
  // both arms.
  return [
    ballAt(0.47, body, 0, 0.74, 0, { sy: 1.18 }),
    ballAt(0.34, light, 0.21, 0.86, 0, { sx: 0.55 / 1.05, sy: 1.05 }),
    coloredMesh(new TorusGeometry(0.455, 0.045, 5, 18).rotateX(RIGHT_ANGLE), trim, { y: 0.6 }),
    boxAt(0.05, 0.13, 0.16, trim, 0.47, 0.6, 0),
    ...SIDES.flatMap((side) => [
      ballAt(0.18, light, 0.02, 1.14, 0.4 * side, { sy: 0.72 }),
      ballAt(0.03, trim, 0.14, 1.18, 0.46 * side),
      ballAt(0.03, trim, 0.16, 1.18, 0.34 * side),
    ]),
    drumAt(0.12, 0.16, 0.14, 8, dark, 0, 1.31, 0),
  ];
}

function helmet({ body, light, trim }: StatueColors): BufferGeometry[] {
  // Half a ring, open side down, standing in the x-y plane so the crest runs from brow to nape. On
  // placement it is stretched upward and thinned sideways.
  const plume = new TorusGeometry(0.25, 0.075, 5, 10, Math.PI);
  return [
    ballAt(0.31, body, 0, 1.63, 0, { sy: 1.08 }),
    coloredMesh(new TorusGeometry(0.3, 0.035, 5, 16).rotateX(RIGHT_ANGLE), light, { y: 1.52 }),
    boxAt(0.08, 0.06, 0.34, 0x1c2a26, 0.27, 1.6, 0),
    boxAt(0.05, 0.24, 0.05, trim, 0.31, 1.6, 0),
    ...SIDES.map((side) => boxAt(0.04, 0.22, 0.12, light, 0.26, 1.46, 0.16 * side, { ry: -0.5 * side })),
    boxAt(0.4, 0.06, 0.07, trim, 0, 1.92, 0),
    coloredMesh(plume, MONUMENT_CLOTH, { x: -0.03, y: 1.72, sy: 1.55, sz: 0.5 }),
    coneAt(0.09, 0.4, 6, MONUMENT_ACCENT, -0.42, 1.35, 0, { rx: Math.PI, rz: 0.25 }),
  ];
}

function arms({ body, dark, light, trim, blade }: StatueColors): BufferGeometry[] {
  // The elbow point is repeated as the end of the upper arm, the start of the forearm and the
  // centre of the ball that hides the seam, so all three must change together. The sword's pommel
  // is at 2.2 and its length is 1.5, which puts the tip at 3.7, the highest point of the statue.
  return [
    tubeBetween([0.02, 1.15, 0.42], [0.05, 1.68, 0.56], 0.11, 0.1, body, 8),
    tubeBetween([0.05, 1.68, 0.56], [0.06, 2.24, 0.22], 0.1, 0.085, body, 8),
    ballAt(0.1, body, 0.05, 1.68, 0.56),
    ballAt(0.12, light, 0.06, 2.27, 0.2),
    ...placeParts(statueSword(1.5, blade, trim), { x: 0.06, y: 2.2, z: 0.2, ry: Math.PI / 4 }),
    tubeBetween([0.02, 1.1, -0.42], [0.24, 0.88, -0.6], 0.11, 0.09, body, 8),
    ...placeParts(statueShield(0.5, dark, light, trim), { x: 0.3, y: 0.88, z: -0.68, ry: 0.45 }),
  ];
}

/**
 * Wraps the helmet near its centre height of 1.63. The ring's tube reaches out to 0.345, past the
 * helmet's radius of 0.31, so it stays visible.
 */
const laurelCrown = (): BufferGeometry[] => [
  coloredMesh(new TorusGeometry(0.3, 0.045, 5, 16).rotateX(RIGHT_ANGLE), MONUMENT_LEAF, { y: 1.62 }),
  ...[0, 1, 2, 3, 4, 5, 6, 7].flatMap((k) => {
    // A new leaf is made for each step and then set on the ring at 45 degree intervals: k = 2
    // lands at a quarter turn.
    const leaf = [ballAt(0.055, MONUMENT_LEAF_LIGHT, 0, 0, 0, { sx: 0.5, sz: 1.6 })];
    return ringSet(leaf, (k * Math.PI) / 4, 0.31, 1.65);
  }),
];

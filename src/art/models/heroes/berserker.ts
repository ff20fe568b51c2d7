/*
 * Builds the berserker from many small coloured meshes laid onto the shared egg body, and his axe
 * as a separate list of parts. The front is +x and the two sides are +z and -z, so paired pieces
 * are made once per side with mirrored signs. Most spots on the body are given as a pair, how far
 * up and how far around, which the egg helpers turn into points. berserkerBody puts everything
 * together, and its lash flag picks between two sets of face, hair and headgear. The pieces with
 * colour parameters fall back to the colours defined here.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { swayAlong } from '../vertexkit';
import { slyLid } from './body';
import {
  alongX,
  at,
  clothTone,
  cuffedHand,
  eggBox,
  eggEye,
  eggFoot,
  eggGrin,
  eggPoint,
  eggShell,
  eggSpot,
  finePath,
} from './egg';
import { type BodyBuild, EGG_BODY, EGG_HAND, extrudedProfile, openCylinderPrim } from './parts';
import { bodyRadiusAt, eggOutward, gridSurface, pathStrip, ringPoint } from './surfaces';

/** Bare skin, war paint, and a horned iron cap on a wild mane. */

export const SKIN = 0xe6b07a;
export const LEATHER = 0x5a3820;
const HAIR = 0x6a4428;
const HAIR_LIGHT = 0xb08a5a;
const BEARD = 0xd9662a;
const BEARD_DARK = 0xb44e1c;
const BRAID = 0xc8582a;
export const STEEL = 0xa4aab2;
export const BONE = 0xf2e6c4;
const HORN_TIP = 0x6a5440;
export const GOLD = 0xf0c040;
const PAINT = 0x2f63d8;
const IRON = 0x3a3f48;
export const OFF_HAND: Point3 = [0.34, 0.58, -0.48];

/** Where the cap ends, as an angle from the top. */
const CAP_RIM = 0.92;

export function berserkerTrim(color: number): number {
  return clothTone(color, [0.5, 0.85], [0.35, 0.55]);
}

/** A point on the cap. */
export function capPoint(polar: number, azimuth: number, offset = 0): Point3 {
  // The cap is an egg 1.2 times as high as it is wide. At its rim, polar 0.92, a point lies about
  // 0.477 out and 0.436 above the body's centre. An offset is stretched upwards in the same way.
  const reach = 0.6 + offset;
  return [
    reach * Math.sin(polar) * Math.cos(azimuth),
    EGG_BODY.y + reach * 1.2 * Math.cos(polar),
    reach * Math.sin(polar) * Math.sin(azimuth),
  ];
}

// Hair

/** A mane around the back and the sides, with a jagged fringe. */
export function berserkerHair(main: PartColor = HAIR, light: PartColor = HAIR_LIGHT): BufferGeometry[] {
  // The gap leaves 1.12 radians, about 64 degrees, free on either side of the front for the face.
  // The fifteen columns share the rest of the circle evenly.
  const [gap, columns] = [1.12, Array.from({ length: 15 }, (_, k) => k)];
  const azimuth = (k: number): number => gap + (k / 14) * (2 * Math.PI - 2 * gap);
  const wave = (k: number, size: number): number => (k % 2 ? size : -size);
  // Odd and even columns differ in height and depth, which makes the jagged edge. This row closes
  // the mane and also opens the fringe, so the two surfaces meet without a gap.
  const tips = columns.map((k) => ringPoint(k % 2 ? 0.73 : 0.78, azimuth(k), 0.085 + wave(k, 0.015)));
  const mass = [
    columns.map((k) => ringPoint(1.2, azimuth(k), 0)),
    columns.map((k) => ringPoint(1.05, azimuth(k), 0.07)),
    columns.map((k) => ringPoint(0.9, azimuth(k), 0.1 + wave(k, 0.015))),
    tips,
  ];
  const fringe = [tips, columns.map((k) => ringPoint(k % 2 ? 0.6 : 0.68, azimuth(k), 0.07 + wave(k, 0.012)))];
  const locks = SIDES.flatMap((side) => {
    const [x, y, z] = ringPoint(0.9, 1.2 * side, 0.03);
    return [
      coloredMesh(spherePrim(0.13, 8, 6), main, { x, y, z, sx: 0.9, sy: 1.6, sz: 0.8 }),
      coloredMesh(spherePrim(0.08, 7, 5), light, { x: x + 0.02, y: y - 0.19, z, sx: 0.9, sy: 1.4, sz: 0.9 }),
    ];
  });
  const parts = [gridSurface(mass, main, eggOutward), gridSurface(fringe, light, eggOutward), ...locks];
  return swayAlong(parts, [0, 1.07, 0], [0, 0.6, 0]);
}

export function berserkerBeard(
  main: PartColor = BEARD,
  dark: PartColor = BEARD_DARK,
  rings: PartColor = GOLD,
): BufferGeometry[] {
  const halves = SIDES.flatMap((side) => {
    // The ball is stretched along z first and tilted afterwards, so the outer end of each
    // moustache half droops. The sign of side mirrors the tilt.
    const lock = spherePrim(0.1, 8, 5)
      .scale(0.6, 0.65, 1.8)
      .rotateX(0.55 * side);
    // One point on the egg carries the whole braid. Its pieces hang below it by fixed drops of
    // 0.17, 0.29 and 0.37, so moving this point moves them together.
    const [x, y, z] = eggPoint(-0.5, 0.5 * side, 0.06);
    return [
      coloredMesh(lock, dark, eggSpot(0, 0.17 * side, 0.01)),
      coloredMesh(spherePrim(0.08, 7, 5), main, { x, y, z, sy: 1.5 }),
      coloredMesh(spherePrim(0.07, 7, 5), dark, { x: x + 0.01, y: y - 0.17, z: 0.97 * z, sy: 1.4 }),
      coloredMesh(openCylinderPrim(0.06, 0.06, 0.06, 8), rings, { x: x + 0.015, y: y - 0.29, z: 0.96 * z }),
      coloredMesh(conePrim(0.055, 0.12, 7), main, { x: x + 0.015, y: y - 0.37, z: 0.96 * z, rz: Math.PI }),
    ];
  });
  return [
    coloredMesh(spherePrim(1, 12, 8), main, { x: 0.33, y: 0.5, sx: 0.32, sy: 0.3, sz: 0.36 }),
    coloredMesh(conePrim(0.2, 0.34, 10).rotateZ(Math.PI), main, { x: 0.45, y: 0.25, sx: 0.65, rz: -0.25 }),
    ...halves,
  ];
}

export function berserkerBraids(color: PartColor = BRAID, rings: PartColor = GOLD): BufferGeometry[] {
  // Pairs of up and around, from the temple downwards. The balls shrink from 0.085 to 0.069, and
  // the middle one is darker so that the strands stand out from each other.
  const lobes: readonly (readonly [number, number])[] = [
    [0.24, 0.82],
    [-0.14, 0.7],
    [-0.5, 0.63],
  ];
  return SIDES.flatMap((side) => {
    const [x, y, z] = eggPoint(-0.72, 0.6 * side, 0.05);
    return [
      coloredMesh(spherePrim(0.12, 8, 5), color, { ...eggSpot(0.5, 0.85 * side, -0.03), sx: 0.5, sy: 1, sz: 1.3 }),
      ...lobes.map(([up, around], k) =>
        coloredMesh(
          spherePrim(0.085 - 0.008 * k, 7, 5),
          k === 1 ? hexScale(color, 0.85) : color,
          at(eggPoint(up, side * around, 0.05), { sy: 1.9, rx: 0.2 * side }),
        ),
      ),
      coloredMesh(openCylinderPrim(0.05, 0.05, 0.05, 8), rings, { x, y, z }),
      coloredMesh(conePrim(0.06, 0.13, 7), color, { x, y: y - 0.08, z, rz: Math.PI }),
    ];
  });
}

// Face

export function berserkerFace(
  lash: boolean,
  paint: PartColor = PAINT,
  brow: PartColor = lash ? hexScale(BRAID, 0.8) : BEARD_DARK,
): BufferGeometry[] {
  const [eye, up] = [0.12, 0.3];
  // Turns the eye's radius into the measure used for up and around. A brow at up + 1.3 * unit
  // therefore stays just above the eye when the eye's size changes.
  const unit = eye / EGG_BODY.r;
  const eyeBand: readonly (readonly [number, number])[] = [
    [0.3, -0.85],
    [0.3, -0.45],
    [0.31, 0],
    [0.3, 0.45],
    [0.3, 0.85],
  ];
  // Runs outwards and down across the cheek. The second stripe of each side is the same path, 0.1
  // lower.
  const stripe = (side: number, down: number): BufferGeometry => {
    const path: readonly (readonly [number, number])[] = [
      [down + 0.13, 0.46 * side],
      [down + 0.08, 0.55 * side],
      [down + 0.03, 0.64 * side],
    ];
    return pathStrip(finePath(path, 5), 0.024, 0.008, paint);
  };
  return [
    ...(lash ? [pathStrip(finePath(eyeBand, 17), 0.075, 0.01, paint)] : []),
    ...SIDES.flatMap((side) => {
      const around = 0.38 * side;
      const browSize: Point3 = lash ? [0.45 * eye, 0.28 * eye, 1.5 * eye] : [0.45 * eye, 0.45 * eye, 1.9 * eye];
      const lashSpot: Point3 = [up + 0.75 * unit, around + 0.75 * unit * side, 0.2 * eye];
      return [
        ...eggEye({ up, around, eye, iris: 0x1a1a1a, gaze: [-0.12, -0.12 * side] }),
        slyLid(EGG_BODY, up, around, eye, SKIN, 0.6, -0.3),
        eggBox(browSize, brow, [up + 1.3 * unit, around, 0.08 * eye], -0.5 * side),
        ...(lash
          ? [eggBox([0.02, 0.5 * eye, 0.03], 0x2a1a14, lashSpot, 0.85 * side)]
          : [stripe(side, 0), stripe(side, -0.1)]),
      ];
    }),
    coloredMesh(spherePrim(lash ? 0.065 : 0.085, 8, 6), hexScale(SKIN, 0.9), eggSpot(0.1, 0, 0.012)),
    ...eggGrin(-0.1, lash ? 0.11 : 0.13, 0x5a1e1e),
  ];
}

// Helmet

/** Runs from the back rim over the crown to the front, where it is broadest. */
function crownBand(color: PartColor): BufferGeometry {
  const line = (side: number): Point3[] =>
    Array.from({ length: 9 }, (_, k) => {
      // Runs from -0.92 at the back rim through 0 at the crown to 0.92 at the front rim. The size
      // of t is the polar angle and its sign picks back or front.
      const t = -CAP_RIM + 0.23 * k;
      const back = t < 0;
      // The sideways sign flips at the back because azimuth runs the other way there. With side 1,
      // both 0.13 and pi - 0.13 give a positive z, so the line stays on its own side of the band.
      return capPoint(Math.abs(t), (back ? Math.PI : 0) + side * (back ? -0.13 : 0.13), 0.008);
    });
  return gridSurface([line(1), line(-1)], color, eggOutward);
}

function ironCap(color: PartColor): BufferGeometry[] {
  // Radius and height repeat capPoint at the rim angle, with 0.72 being 0.6 * 1.2. A change to the
  // cap's size has to reach these numbers as well.
  const rim = new TorusGeometry(0.6 * Math.sin(CAP_RIM) + 0.01, 0.045, 5, 20).rotateX(RIGHT_ANGLE);
  return [
    eggShell(0.6, [18, 5], 0x7c828c, [0, CAP_RIM]),
    coloredMesh(rim, STEEL, { y: EGG_BODY.y + 0.72 * Math.cos(CAP_RIM), sy: 1.15 }),
    coloredMesh(boxPrim(0.05, 0.2, 0.075), STEEL, eggSpot(0.6, 0, 0.035)),
    crownBand(color),
  ];
}

function berserkerHorns(): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    // Three straight tubes make a bent horn. The balls at bend and neck are slightly thicker than
    // the tube ends, 0.104 over 0.1 and 0.075 over 0.07, and so fill the open wedges at the
    // joints. The root starts 0.04 inside the cap.
    const bend: Point3 = [-0.04, 1.36, 0.74 * side];
    const neck: Point3 = [0.04, 1.6, 0.92 * side];
    return [
      tubeBetween(capPoint(0.72, 1.62 * side, -0.04), bend, 0.125, 0.1, BONE, 12),
      tubeBetween(bend, neck, 0.1, 0.066, BONE, 12),
      tubeBetween(neck, [0.24, 1.82, 0.9 * side], 0.07, 0, HORN_TIP, 12),
      coloredMesh(spherePrim(0.104, 14, 10), BONE, at(bend)),
      coloredMesh(spherePrim(0.075, 14, 10), BONE, at(neck)),
      coloredMesh(
        openCylinderPrim(0.14, 0.14, 0.07, 10),
        GOLD,
        at(capPoint(0.72, 1.62 * side, 0.02), { rx: side * (RIGHT_ANGLE - 0.72) }),
      ),
    ];
  });
}

function helmetWings(): BufferGeometry[] {
  const feathers: readonly (readonly [angle: number, length: number])[] = [
    [0.5, 0.5],
    [0.9, 0.44],
    [1.28, 0.36],
  ];
  return SIDES.flatMap((side) => {
    // The unit ball becomes a flat feather whose half length is 0.5 * length, while its centre
    // lies only 0.45 * length from the root. Its inner end therefore passes the root a little and
    // disappears in the gold ball added below.
    const parts = feathers.map(([angle, length], k) =>
      coloredMesh(spherePrim(1, 7, 5), k % 2 ? 0xd8d4cc : 0xf6f2e8, {
        x: -Math.cos(angle) * length * 0.45,
        y: Math.sin(angle) * length * 0.45,
        sx: 0.07,
        sy: 0.5 * length,
        sz: 0.035,
        rz: RIGHT_ANGLE - angle,
      }),
    );
    parts.push(coloredMesh(spherePrim(0.07, 7, 5), GOLD));
    return placeParts(parts, at(capPoint(0.7, 1.6 * side, 0.01), { rx: 0.35 * side, s: 1.45 }));
  });
}

// Body

function hipCloth(color: number): BufferGeometry[] {
  const [x, , z] = ringPoint(0.33, -2, 0.03);
  // The two radii are taken from the body at the band's upper and lower edge, 0.38 and 0.28, so
  // the cloth follows its curve. Moving the band means changing these heights along with y.
  const band = openCylinderPrim(bodyRadiusAt(0.38, 0.014), bodyRadiusAt(0.28, 0.018), 0.1, 24);
  return [
    coloredMesh(band, color, { y: 0.33 }),
    coloredMesh(boxPrim(0.05, 0.2, 0.09), color, { x, y: 0.22, z, ry: 2, rx: 0.15 }),
    coloredMesh(boxPrim(0.05, 0.16, 0.08), hexScale(color, 0.8), {
      x: x + 0.05,
      y: 0.24,
      z: z - 0.03,
      ry: 2,
      rx: -0.2,
    }),
  ];
}

/**
 * Pairs of up and around: the strap starts high on the -z side, crosses the front near up -0.6 and
 * ends low on the +z side.
 */
const BALDRIC: readonly (readonly [number, number])[] = [
  [0.12, -1.25],
  [-0.12, -0.95],
  [-0.38, -0.55],
  [-0.6, -0.05],
  [-0.72, 0.45],
  [-0.78, 0.95],
];

export function berserkerBody(color: number, lash = false): BodyBuild {
  const cloth = berserkerTrim(color);
  // The skin begins at polar 0.78 while the cap reaches down to 0.92. The top of the head is left
  // out under the iron, and the overlap hides the skin's open edge.
  const p = [
    eggShell(0.58, [24, 12], SKIN, [0.78, Math.PI]),
    ...SIDES.map((side) => eggFoot(side, LEATHER)),
    ...cuffedHand(EGG_HAND, SKIN, LEATHER, [0.11, 0.08]),
    ...cuffedHand(OFF_HAND, SKIN, LEATHER, [0.11, 0.08]),
    ...hipCloth(cloth),
    pathStrip(finePath(BALDRIC, 20), 0.055, 0.026, LEATHER),
    coloredMesh(alongX(cylinderPrim(0.065, 0.065, 0.03, 10)), STEEL, eggSpot(-0.1, -0.88, 0.035)),
    ...berserkerHair(),
    ...berserkerFace(lash),
    ...(lash ? berserkerBraids() : berserkerBeard()),
    ...ironCap(cloth),
    ...(lash ? helmetWings() : berserkerHorns()),
  ];
  return { p, hands: { c: SKIN } };
}

// Weapon

type Outline = readonly (readonly [x: number, z: number])[];

/**
 * Both steel plates use these two corners, so blade and cutting edge join at the same points.
 */
const BLADE_TIPS: Outline = [
  [0.36, 0.42],
  [0.97, 0.45],
];
const CUTTING_EDGE: Outline = [
  [0.44, 0.5],
  [0.57, 0.555],
  [0.71, 0.57],
  [0.85, 0.54],
];
/** Where the ground edge meets the blade, .07 behind it. */
const GRIND: Outline = [
  [0.4934, 0.4548],
  [0.5999, 0.4917],
  [0.7076, 0.5],
  [0.815, 0.4794],
];

/**
 * The axe lies along +x with the middle of its grip at the origin. The shaft runs from -0.22 to
 * 0.96, and the head sits around x 0.69 with its edge towards +z.
 */
export function axeMesh(): BufferGeometry[] {
  const rod = (top: number, bottom: number, length: number, x: number, color: number): BufferGeometry =>
    coloredMesh(alongX(cylinderPrim(top, bottom, length, 8)), color, { x });
  // The outline is drawn flat, and the quarter turn about x brings its second coordinate onto z.
  const plate = (outline: Outline, color: number): BufferGeometry =>
    extrudedProfile(outline, 0.05, color, { rx: RIGHT_ANGLE });
  const [near, far] = BLADE_TIPS as readonly [readonly [number, number], readonly [number, number]];
  const back: Outline = [
    [0.92, 0.38],
    [0.86, 0.34],
    [0.81, 0.28],
    [0.84, 0.21],
    [0.8, 0.14],
    [0.81, 0.05],
  ];
  // The blade follows the grind line from near to far. The edge plate comes back along the same
  // points in reverse, which closes its outline without crossing and leaves no gap between the two
  // colours.
  return [
    rod(0.048, 0.055, 1.18, 0.37, 0x8a5a2b),
    rod(0.062, 0.062, 0.26, 0, 0x5a3020),
    rod(0.066, 0.066, 0.035, 0.14, IRON),
    rod(0.066, 0.066, 0.035, -0.13, IRON),
    coloredMesh(spherePrim(0.075, 8, 6), IRON, { x: -0.25 }),
    plate([[0.57, 0.05], [0.53, 0.16], [0.44, 0.28], near, ...GRIND, far, ...back], 0x9aa4b0),
    plate([near, ...CUTTING_EDGE, far, ...[...GRIND].reverse()], 0xeef2f6),
    coloredMesh(boxPrim(0.27, 0.085, 0.14), IRON, { x: 0.69 }),
    coloredMesh(cylinderPrim(0.05, 0.065, 0.12, 8).rotateX(RIGHT_ANGLE), IRON, { x: 0.69, z: -0.12 }),
    coloredMesh(alongX(conePrim(0.04, 0.08, 8)), IRON, { x: 0.99 }),
  ];
}

/*
 * Builds the hooded ranger and the crossbow as lists of coloured geometries, with forward along +x
 * and the weapon arm on the +z side. rangerBody derives the shades of hood and sleeve from the
 * hero's colour and collects the parts, which are placed in the coordinates of the whole figure.
 * Pointed hems, the fringe and the hood's peak come from moving single vertices of plain shapes,
 * so that code depends on the order in which those shapes store their rows. The crossbow is built
 * level along x and tilted as a whole at the end.
 */
import { type BufferGeometry, TorusGeometry, Vector3 } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  headPoint,
  hexLighten,
  hexScale,
  layBetween,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { heroFace } from './body';
import { braidBeads, curvePoints, curveTube, flipWinding, reshape } from './cloth';
import { beltedJerkin, tallBoots } from './jerkin';
import {
  arcTorus,
  type BodyBuild,
  boxBetween,
  HEAD_ANCHOR,
  LIMB_OFF_ARM,
  LIMB_WEAPON_ARM,
  OFF_HAND,
  openCylinderPrim,
  SHOULDER_Z,
  sphereZone,
  WEAPON_HAND,
} from './parts';

/** A hooded archer with a quiver on the back. */

export const LEATHER = 0x7a5230;
export const DARK_LEATHER = 0x4e321c;
export const LACE = 0xe8d8b0;
const SKIN = 0xe8b088;
export const HAIR = 0x7a4a26;

function arms(sleeve: number): BufferGeometry[] {
  const arm = (shoulder: Point3, hand: Point3): BufferGeometry[] => {
    const [x, y, z] = hand;
    return [
      tubeBetween(shoulder, hand, 0.1, 0.085, sleeve, 6),
      coloredMesh(spherePrim(0.1, 7, 5), LEATHER, { x, y, z }),
    ];
  };
  const [right, left]: [Point3, Point3] = [
    [0, 0.98, SHOULDER_Z],
    [0, 0.98, -SHOULDER_Z],
  ];
  // Cuff and bracer are laid along the same line as the arm, by shares of its length, so they
  // follow if a hand moves. Their radii must stay above the arm's, which narrows from 0.1 to
  // 0.085: at 0.78 it is about 0.088 under a cuff of 0.1.
  const cuff = tubeBetween(
    lerpPoint(right, WEAPON_HAND, 0.78),
    lerpPoint(right, WEAPON_HAND, 0.9),
    0.1,
    0.1,
    LEATHER,
    6,
  );
  const bracer = tubeBetween(
    lerpPoint(left, OFF_HAND, 0.5),
    lerpPoint(left, OFF_HAND, 0.86),
    0.104,
    0.098,
    DARK_LEATHER,
    6,
  );
  // Glove, cuff and bracer are tagged together with their arm, so that they count as the same
  // limb.
  return [
    ...tagLimb(LIMB_WEAPON_ARM, [...arm(right, WEAPON_HAND), cuff]),
    ...tagLimb(LIMB_OFF_ARM, [...arm(left, OFF_HAND), bracer]),
  ];
}

/** A shoulder cape with a pointed hem. */
function capelet(color: number): BufferGeometry {
  // Must be even: the first and the last column of a ring are the same place, and both have to be
  // a point of the hem, or the seam would tear open.
  const around = 16;
  const cape = reshape(openCylinderPrim(0.25, 0.5, 0.34, around), (vertex, i) => {
    // A ring has 17 vertices, as the seam is stored twice. Indices 0 to 16 are the top ring and
    // give a negative column; 17 and up are the hem, where odd columns are drawn in by 3% and even
    // ones dropped by 0.1.
    const column = i - around - 1;
    if (column < 0) return;
    if (column % 2) vertex.multiply(new Vector3(0.97, 1, 0.97));
    else vertex.y -= 0.1;
  });
  return coloredMesh(cape, color, { x: -0.02, y: 1.03 });
}

function lacing(): BufferGeometry[] {
  // The laces are pairs of thin bars turned by 0.6 and -0.6 at one height, which makes a cross.
  // They are centred 0.01 in front of the leather strip, so they stand out from it.
  return [
    coloredMesh(boxPrim(0.02, 0.26, 0.05), DARK_LEATHER, { x: 0.348, y: 0.68, rz: -0.04 }),
    ...[0.6, 0.72].flatMap((y) =>
      SIDES.map((side) => coloredMesh(boxPrim(0.016, 0.014, 0.13), LACE, { x: 0.358, y, rx: 0.6 * side })),
    ),
    coloredMesh(boxPrim(0.1, 0.13, 0.08), LEATHER, { x: 0.12, y: 0.42, z: 0.33, ry: -0.35 }),
    coloredMesh(boxPrim(0.045, 0.34, 0.07), DARK_LEATHER, { x: 0.352, y: 0.7, z: 0.03, rx: 0.75 }),
  ];
}

function quiver(color: number): BufferGeometry[] {
  const bottom: Point3 = [-0.37, 0.5, -0.2];
  const top: Point3 = [-0.46, 1.2, 0.3];
  // Shares are counted from the bottom to the mouth of the quiver, so the band from 0.97 to 1.03
  // straddles the mouth as a rim.
  const band = (from: number, to: number, radius: number): BufferGeometry =>
    tubeBetween(lerpPoint(bottom, top, from), lerpPoint(bottom, top, to), radius, radius, DARK_LEATHER, 8);
  const arrows: readonly (readonly [dx: number, dz: number, length: number, fletching: number])[] = [
    [0.02, -0.05, 0.36, color],
    [-0.02, 0.045, 0.42, 0xf4f0e0],
    [0.05, 0, 0.3, color],
  ];
  return [
    tubeBetween(bottom, top, 0.095, 0.11, 0x8a5a30, 8),
    band(0.97, 1.03, 0.125),
    band(0.2, 0.26, 0.11),
    ...arrows.flatMap(([dx, dz, length, fletching]) => {
      // The shaft starts 0.04 below the mouth, so its lower end is hidden in the quiver.
      const foot: Point3 = [top[0] + dx, top[1] - 0.04, top[2] + dz];
      // `length` is a share of the quiver's axis, not a distance: the axis is about 0.865 long, so
      // 0.36 gives a shaft of about 0.31. The arrows stay parallel to the quiver if it is moved.
      const end: Point3 = [
        foot[0] + length * (top[0] - bottom[0]),
        foot[1] + length * (top[1] - bottom[1]),
        foot[2] + length * (top[2] - bottom[2]),
      ];
      // The fletching covers the last 38% of the shaft, as two flat boxes that cross.
      const vane = lerpPoint(foot, end, 0.62);
      return [
        tubeBetween(foot, end, 0.014, 0.014, 0xc8a070, 3),
        boxBetween(vane, end, 0.075, 0.012, fletching),
        boxBetween(vane, end, 0.012, 0.075, fletching),
      ];
    }),
  ];
}

// Head

export const HOOD: Point3 = [-0.03, 1.47, 0];
export const HOOD_RADIUS = 0.475;
/** From the middle of the face to the edge of the hood. */
export const HOOD_OPENING = 1.05;
/**
 * Has to be a unit vector: hoodShell uses the dot product with it as a cosine.
 */
const PEAK = new Vector3(-0.72, 0.7, 0).normalize();

/** A ball that is drawn out to a peak at the back and flares over the shoulders. */
function hoodShell(radius: number, rows: number, depth: number): BufferGeometry {
  // The zone leaves out the cap around +y; the turn brings that hole to +x, in front of the face.
  const ball = sphereZone(radius, 16, rows, HOOD_OPENING, depth).rotateZ(-RIGHT_ANGLE);
  const direction = new Vector3();
  return reshape(ball, (vertex) => {
    direction.copy(vertex).normalize();
    // 0 for directions whose cosine to the peak is 0.4 or less, 1 right at the peak. At a cosine
    // of 0.7 it is 0.5 ** 2.2, about 0.22, which pulls the vertex out by about 0.09. The power
    // keeps the peak narrow.
    const pull = Math.max(0, (direction.dot(PEAK) - 0.4) / 0.6) ** 2.2;
    vertex.addScaledVector(PEAK, 0.42 * pull);
    vertex.z *= 1 - 0.6 * pull;
    // `direction` still holds the place before the pull. The flare starts at 1 on this border, so
    // there is no step in the cloth, and grows to 1.12 straight below.
    if (direction.y > -0.3) return;
    const flare = 1 + (0.12 * (-0.3 - direction.y)) / 0.7;
    vertex.x *= flare;
    vertex.z *= flare;
  });
}

function feather(): BufferGeometry[] {
  const [from, to]: [Point3, Point3] = [
    [-0.06, 1.64, 0.37],
    [-0.6, 1.98, 0.43],
  ];
  // A ball of radius 0.5 is 1 long, so scaling its y by the distance makes it reach exactly from
  // one end to the other.
  const vane = spherePrim(0.5, 8, 6).scale(0.17, distanceBetween(from, to), 0.035);
  return [
    coloredMesh(layBetween(vane, from, to), 0xf4ead0),
    tubeBetween(lerpPoint(from, to, 0.1), lerpPoint(from, to, 0.9), 0.013, 0.008, 0x8a5a36, 3),
  ];
}

function rangerHood(color: number, hood: number): BufferGeometry[] {
  // The circle at which the shell is cut open. The rim's x further down is a plain number, about
  // 0.005 behind that edge, and has to be adapted if the hood's centre, radius or opening changes.
  const rim = new TorusGeometry(HOOD_RADIUS * Math.sin(HOOD_OPENING), 0.036, 5, 18);
  // The first point lies along PEAK, 0.85 from the hood's centre: just inside the tip, which
  // reaches 0.475 + 0.42 = 0.895, so the tail grows out of the hood. The tube thins from 0.085 to
  // 0.035 in eight steps, and the ball at the last point has that same radius to close it.
  const tail: Point3[] = [
    [-0.6396, 2.0627, 0],
    [-0.74, 1.8, -0.05],
    [-0.57, 1.44, -0.14],
    [-0.46, 1.2, -0.2],
    [-0.4, 0.99, -0.22],
  ];
  const tailColor = hexScale(hood, 0.78);
  return [
    coloredMesh(hoodShell(HOOD_RADIUS, 9, Math.PI - HOOD_OPENING), hood, { x: HOOD[0], y: HOOD[1] }),
    // What one sees of its inside, around the face.
    coloredMesh(flipWinding(hoodShell(0.97 * HOOD_RADIUS, 6, Math.PI - HOOD_OPENING)), hexScale(hood, 0.3), {
      x: HOOD[0],
      y: HOOD[1],
    }),
    coloredMesh(rim, hexLighten(color, 0.18), { x: 0.2013, y: HOOD[1], ry: RIGHT_ANGLE, sy: 1.04 }),
    curveTube(tail, (step) => 0.085 - 0.00625 * step, tailColor, { steps: 8, sides: 5 }),
    coloredMesh(spherePrim(0.035, 5, 3), tailColor, { x: -0.4, y: 0.99, z: -0.22 }),
    ...feather(),
  ];
}

/** Hair over the forehead, in points. */
function fringe(): BufferGeometry {
  const [around, rows, radius] = [10, 3, 0.432];
  const cap = reshape(sphereZone(radius, around, rows, 0, 0.45), (vertex, i) => {
    // Three rows come before the lowest ring, so it starts at index 33. Just its even columns are
    // moved; `around` has to be even for the seam to stay closed.
    const column = i - rows * (around + 1);
    if (column < 0 || column % 2) return;
    // Slides the vertex down the same sphere from polar angle 0.45 to 0.6: x and z grow by about
    // 1.3, and the height is set to match. The points therefore stay on the curve of the head.
    const out = Math.sin(0.6) / Math.sin(0.45);
    vertex.set(vertex.x * out, radius * Math.cos(0.6), vertex.z * out);
  });
  return coloredMesh(cap, HAIR, { y: HEAD_ANCHOR.y, rz: -0.66 });
}

function rangerFace(lash: boolean): BufferGeometry[] {
  // heroFace is told to draw no mouth, so the arc at this point is the mouth.
  const smirk = headPoint(HEAD_ANCHOR, -0.32, 0.05, 0.004);
  return [
    ...heroFace(HEAD_ANCHOR, {
      eye: lash ? 0.112 : 0.1,
      up: 0.06,
      skin: SKIN,
      pupil: 0x2a4a1a,
      look: lash ? 'open' : 'wink',
      lash,
      brow: lash ? -0.15 : [0.25, -0.15],
      browLift: lash ? [0.05, 0.05] : [-0.4, 0.2],
      browC: 0x5a3418,
      noseR: 0.065,
      cheek: true,
      mouth: 'none',
    }),
    arcTorus(lash ? 0.085 : 0.1, 0.022, 0x5a1e1e, smirk, true, 0.55 * Math.PI, { pitch: 0.4 }),
  ];
}

function braid(color: number): BufferGeometry[] {
  // The tie and the tuft below it are placed by hand to continue from the last point, so they must
  // be moved with the path.
  const path: Point3[] = [
    [0.22, 1.2, -0.22],
    [0.29, 1.08, -0.27],
    [0.35, 0.98, -0.3],
    [0.38, 0.9, -0.31],
  ];
  const beads = { radius: 0.072, taper: 0.005, stretch: 1.7, lean: 0.5, rz: -0.5 };
  return [
    ...braidBeads(curvePoints(path, 4), [HAIR, hexScale(HAIR, 0.82)], beads),
    coloredMesh(cylinderPrim(0.045, 0.045, 0.04, 6), color, { x: 0.39, y: 0.85, z: -0.31 }),
    coloredMesh(conePrim(0.052, 0.11, 6), HAIR, { x: 0.395, y: 0.775, z: -0.31, rx: Math.PI }),
  ];
}

export function rangerBody(color: number, lash = false): BodyBuild {
  const hood = hexScale(color, 0.6);
  const sleeve = hexScale(color, 0.82);
  // Only the front of the head is built, turned from the top to face forward. Its 1.45 radians
  // reach further than the 1.05 that the hood leaves open.
  const face = sphereZone(HEAD_ANCHOR.r, 16, 8, 0, 1.45).rotateZ(-RIGHT_ANGLE);
  const p = [
    ...tallBoots(0x5e4a34, 0x5a3820, { color: LEATHER, top: 0.15, bottom: 0.125, y: 0.34 }),
    ...beltedJerkin({ jerkin: LEATHER, skirt: LEATHER, belt: DARK_LEATHER, buckle: 0xd8a840 }, lash),
    ...lacing(),
    ...arms(sleeve),
    capelet(hood),
    ...quiver(color),
    coloredMesh(face, SKIN, { y: HEAD_ANCHOR.y }),
    fringe(),
    ...rangerFace(lash),
    ...rangerHood(color, hood),
    ...(lash ? braid(color) : []),
  ];
  return { p, hands: { c: LEATHER, s: sleeve } };
}

// Crossbow

const WOOD = 0x9a5a2e;
const IRON = 0x4a5058;
const STEEL = 0xb8c4d0;
const STOCK_HEIGHT = 0.13;

/** Half of the bow, from the stock outward: how far back it bends, how far out, how thick. */
const LIMB: readonly (readonly [back: number, out: number, thick: number])[] = [
  [0, 0, 0.06],
  [0.015, 0.14, 0.055],
  [-0.02, 0.26, 0.045],
  [-0.055, 0.34, 0.04],
  [-0.04, 0.4, 0.035],
  [0, 0.43, 0.03],
];

function bow(): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    // `side` mirrors the limb in z. The first point is on the middle line for both halves, so they
    // meet at the stock.
    const at = (k: number): Point3 => {
      const [back, out] = LIMB[k] ?? [0, 0];
      return [0.47 + back, STOCK_HEIGHT, side * out];
    };
    return [
      ...LIMB.slice(1).map(([, , thick], k) =>
        boxBetween(at(k), at(k + 1), (thick + (LIMB[k]?.[2] ?? thick)) / 2, 0.06, STEEL),
      ),
      tubeBetween(at(LIMB.length - 1), [0.12, 0.16, 0], 0.013, 0.013, 0xf0e6c8, 3),
    ];
  });
}

export function crossbowMesh(): BufferGeometry[] {
  const box = (size: Point3, color: number, x: number, y: number, rz = 0): BufferGeometry =>
    coloredMesh(boxPrim(...size), color, { x, y, rz });
  // The bolt lies above the stock at height 0.19, and its tip is a cone turned from +y to +x. The
  // small iron block at x 0.12 is where both halves of the string end, so the bow is shown drawn.
  const parts = [
    box([0.62, 0.075, 0.08], WOOD, 0.18, STOCK_HEIGHT),
    box([0.2, 0.13, 0.085], WOOD, -0.18, 0.105, 0.12),
    box([0.065, 0.17, 0.07], 0x6a3a1c, 0.01, 0.045, -0.3),
    box([0.1, 0.02, 0.03], IRON, 0.08, 0.075, 0.2),
    box([0.025, 0.09, 0.095], IRON, 0.3, STOCK_HEIGHT),
    box([0.025, 0.09, 0.095], IRON, 0.42, STOCK_HEIGHT),
    box([0.09, 0.1, 0.12], IRON, 0.47, STOCK_HEIGHT),
    box([0.05, 0.05, 0.07], IRON, 0.12, 0.16),
    ...bow(),
    tubeBetween([0.1, 0.19, 0], [0.62, 0.19, 0], 0.017, 0.017, 0xd8b078, 4),
    coloredMesh(conePrim(0.04, 0.1, 4), STEEL, { x: 0.66, y: 0.19, rz: -RIGHT_ANGLE }),
    box([0.11, 0.075, 0.008], 0xe03030, 0.15, 0.19),
    box([0.11, 0.008, 0.075], 0xe03030, 0.15, 0.19),
  ];
  // Turns the whole weapon about its origin and lifts the front end.
  return placeParts(parts, { rz: 0.4 });
}

/*
 * Builds the body and the weapon of a hero with a jet pack and a launcher, as flat lists of
 * coloured geometries. rocketBody gathers clothes, harness, arms, pack, head and scarf, and its
 * `lash` flag chooses between two faces and two kinds of headgear. launcherMesh makes the weapon
 * apart from the body. The two meet through one frame: the launcher's ends give its length,
 * middle, yaw and pitch, launcherMesh places the weapon with them, and launcherPoint uses the same
 * numbers to find where the second hand has to grip. The body looks along +x, y is up, and the
 * weapon arm is on the +z side.
 */
import { type BufferGeometry, CircleGeometry, Euler, Quaternion, TorusGeometry, Vector3 } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  hexLighten,
  hexScale,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  surfacePointArray,
  tagLimb,
  tubeBetween,
} from '../kit';
import { heroFace } from './body';
import { braidBeads, curvePoints, headWrap } from './cloth';
import { beltedJerkin, tallBoots } from './jerkin';
import {
  type BodyBuild,
  boxBetween,
  HEAD_ANCHOR,
  LIMB_HANDS,
  LIMB_WEAPON_ARM,
  lathePart,
  openCylinderPrim,
  SHOULDER_Z,
  sphereZone,
  WEAPON_HAND,
} from './parts';

/** A pilot with two thrusters on the back, who needs both hands for the launcher. */

const SUIT = 0xb39a64;
const SUIT_DARK = 0x8a7448;
const LEATHER = 0x6e4628;
const DARK_BROWN = 0x4a2e1a;
const BRASS = 0xd8a640;
const DARK_METAL = 0x3c3c42;
const RED = 0xc8402c;
const CREAM = 0xf2e6c8;
const SKIN = 0xeab48a;
const CAP = 0xb03428;
const HAIR = 0x8a3e1e;

// The launcher's frame: from its rear to its muzzle, seen from the weapon hand

const REAR: Point3 = [-0.62, 0.17, 0.17];
/**
 * Like REAR, this is an offset from the weapon hand and not from the body's origin. From end to
 * end the launcher runs 1.14 forward, 0.05 down and 0.37 toward -z, so LENGTH is about 1.2. Moving
 * either end changes length, angles and the second grip together.
 */
const FRONT: Point3 = [0.52, 0.12, -0.2];
const LENGTH = Math.hypot(FRONT[0] - REAR[0], FRONT[1] - REAR[1], FRONT[2] - REAR[2]);
const MIDDLE: Point3 = [(REAR[0] + FRONT[0]) / 2, (REAR[1] + FRONT[1]) / 2, (REAR[2] + FRONT[2]) / 2];
/**
 * A positive turn about y swings +x toward -z, which is why the front's z is subtracted from the
 * rear's: atan2(0.37, 1.14) is about 0.314. PITCH comes out near -0.042, a muzzle slightly lower
 * than the rear.
 */
const YAW = Math.atan2(REAR[2] - FRONT[2], FRONT[0] - REAR[0]);
const PITCH = Math.asin((FRONT[1] - REAR[1]) / LENGTH);
/**
 * Measured from the launcher's middle toward the muzzle. Both the off hand in arms() and the front
 * handle in launcherMesh() sit at this distance, so the hand follows the handle when it changes.
 */
const GRIP_ALONG = 0.3;
/**
 * The muzzle profile starts at this radius too, and the rear handle's height is worked out from it
 * with plain numbers, so a new value has to be carried into both.
 */
const TUBE = 0.095;

/**
 * Turns a point from the launcher's own axes (along the tube, above it, beside it, from its
 * middle) into body coordinates. The Euler applies pitch first and then yaw, which sends the along
 * axis exactly from REAR to FRONT. The final placement in launcherMesh() must use the same angles
 * and middle, or the off hand would leave the handle.
 */
function launcherPoint(along: number, up: number, side: number): Point3 {
  const { x, y, z } = new Vector3(along, up, side).applyEuler(new Euler(0, YAW, PITCH));
  return [WEAPON_HAND[0] + MIDDLE[0] + x, WEAPON_HAND[1] + MIDDLE[1] + y, WEAPON_HAND[2] + MIDDLE[2] + z];
}

// Body

function arms(): BufferGeometry[] {
  const grip = launcherPoint(GRIP_ALONG, -0.155, 0);
  // The balls at elbow and hand fill the bend between the two tubes and cover the open end of the
  // sleeve. Only the shoulder is mirrored by `side`; elbow and hand are given outright because the
  // two arms hold different poses.
  const arm = (side: number, elbow: Point3, hand: Point3): BufferGeometry[] => [
    tubeBetween([0, 0.98, SHOULDER_Z * side], elbow, 0.1, 0.092, SUIT, 6),
    tubeBetween(elbow, hand, 0.092, 0.085, SUIT, 6),
    coloredMesh(spherePrim(0.09, 7, 5), SUIT, { x: elbow[0], y: elbow[1], z: elbow[2] }),
    coloredMesh(spherePrim(0.1, 7, 5), LEATHER, { x: hand[0], y: hand[1], z: hand[2] }),
  ];
  // This cuff has fixed coordinates that fit the present weapon hand and elbow, so it does not
  // follow when either moves. The cuff of the other arm is measured from the grip and does.
  const cuff = coloredMesh(openCylinderPrim(0.1, 0.1, 0.05, 7), LEATHER, {
    x: 0.18,
    y: 0.778,
    z: 0.448,
    rz: RIGHT_ANGLE,
  });
  const [x, y, z] = grip;
  const offCuff = tubeBetween([x - 0.12, y - 0.01, z - 0.17], [x - 0.08, y, z - 0.11], 0.1, 0.1, LEATHER, 6);
  return [
    ...tagLimb(LIMB_WEAPON_ARM, [...arm(1, [-0.04, 0.74, 0.43], WEAPON_HAND), cuff]),
    ...tagLimb(LIMB_HANDS, [...arm(-1, [0.3, 0.76, -0.22], grip), offCuff]),
  ];
}

/** Up the chest and over the shoulder to the jet pack. */
const STRAP: readonly (readonly [x: number, y: number])[] = [
  [0.3, 0.57],
  [0.33, 0.76],
  [0.318, 0.93],
  [0.17, 1.08],
  [0, 1.13],
  [-0.38, 0.98],
];

function harness(): BufferGeometry[] {
  const strap = (z: number): BufferGeometry[] => {
    const path = STRAP.map(([x, y]): Point3 => [x, y, z]);
    // Dropping the first point shifts the index by one, so path[i] is the point just before `to`.
    // Six points give five boxes, laid end to end.
    return path.slice(1).map((to, i) => boxBetween(path[i] ?? to, to, 0.03, 0.08, LEATHER));
  };
  return [
    ...strap(-0.18),
    ...strap(0.18),
    coloredMesh(boxPrim(0.03, 0.4, 0.07), SUIT_DARK, { x: 0.353, y: 0.72, z: -0.06 }),
    coloredMesh(boxPrim(0.11, 0.13, 0.09), LEATHER, { x: 0.08, y: 0.42, z: -0.34, ry: 0.35 }),
  ];
}

/**
 * A can that stands on `base` and is closed by a stretched half ball. The dome rises 0.13 * 1.75 =
 * 0.2275 above `top`, and the cone on it begins at 0.2575 - 0.045 = 0.2125, so it is sunk 0.015
 * into the dome and leaves no gap. The two plates at the foot cross inside the can at 45 degrees
 * either way; each is 0.42 wide, so four fins stick out 0.08 beyond the 0.13 radius.
 */
function thrusterCan(x: number, z: number, base: number, height: number): BufferGeometry[] {
  const radius = 0.13;
  const top = base + height;
  const tube = (above: number, below: number, length: number, y: number, color: number): BufferGeometry =>
    coloredMesh(openCylinderPrim(above, below, length, 10), color, { x, y, z });
  return [
    tube(radius, radius, height, base + height / 2, RED),
    coloredMesh(sphereZone(radius, 10, 4, 0, RIGHT_ANGLE), CREAM, { x, y: top, z, sy: 1.75 }),
    tube(0.14, 0.14, 0.06, top - 0.05, BRASS),
    coloredMesh(conePrim(0.04, 0.09, 6), BRASS, { x, y: top + 0.2575, z }),
    tube(0.1235, 0.091, 0.08, base - 0.04, DARK_METAL),
    ...SIDES.map((side) =>
      coloredMesh(boxPrim(0.42, 0.24, 0.025), DARK_METAL, { x, y: base + 0.08, z, ry: (side * Math.PI) / 4 }),
    ),
  ];
}

/**
 * The cans reach forward to x = -0.6 + 0.13 = -0.47, while the metal bars reach back to -0.49, so
 * the two overlap and the cans look mounted. At z of 0.17 either way they keep 0.08 between them;
 * a radius above 0.17 would make them run into each other.
 */
function jetPack(): BufferGeometry[] {
  return [
    coloredMesh(boxPrim(0.06, 0.62, 0.5), LEATHER, { x: -0.42, y: 0.86 }),
    ...[0.62, 1.12].flatMap((y) => [
      coloredMesh(boxPrim(0.08, 0.06, 0.56), DARK_METAL, { x: -0.45, y }),
      coloredMesh(boxPrim(0.03, 0.04, 0.1), BRASS, { x: -0.5, y }),
    ]),
    ...[-0.17, 0.17].flatMap((z) => [
      ...thrusterCan(-0.6, z, 0.62, 1),
      coloredMesh(openCylinderPrim(0.142, 0.142, 0.06, 10), DARK_METAL, { x: -0.6, y: 1.12, z }),
    ]),
  ];
}

function scarf(color: number): BufferGeometry[] {
  const knot: Point3 = [0.25, 1.05, 0.13];
  const ring = new TorusGeometry(0.25, 0.075, 5, 14);
  return [
    coloredMesh(ring, color, { y: 1.1, rx: RIGHT_ANGLE, sy: 1.05 }),
    coloredMesh(spherePrim(0.07, 7, 5), hexScale(color, 0.85), { x: knot[0], y: knot[1], z: knot[2] }),
    boxBetween(knot, [0.38, 0.88, 0.08], 0.1, 0.03, color),
    boxBetween(knot, [0.36, 0.9, 0.22], 0.09, 0.03, hexLighten(color, 0.12)),
  ];
}

// Head

function disc(radius: number, segments: number, color: number, at: Placement, back = false): BufferGeometry {
  // A circle's front starts out toward +z, and the quarter turn about y makes it look along +x, or
  // along -x with `back`. Use `back` for a disc that is seen from behind, such as the rear opening
  // of the launcher.
  return coloredMesh(new CircleGeometry(radius, segments).rotateY(back ? -RIGHT_ANGLE : RIGHT_ANGLE), color, at);
}

function helmetGoggles(elevation: number, offset: number, scale: number): BufferGeometry[] {
  const reach = HEAD_ANCHOR.r + offset;
  // The strap is the circle of latitude at this elevation: its radius shrinks with the cosine
  // while its height grows with the sine. The extra 0.012 keeps the band outside the headgear it
  // lies on.
  const strap = reach * Math.cos(elevation) + 0.012;
  // Each lens is built looking along +x and then set on the head as one piece. The rim reaches to
  // x = 0.035, so the glass at 0.025 lies 0.01 inside it, and the glint at 0.027 stays just in
  // front of the glass so that the two surfaces do not flicker.
  const lens = (side: number): BufferGeometry[] =>
    placeParts(
      [
        coloredMesh(openCylinderPrim(0.1 * scale, 0.11 * scale, 0.07, 12), BRASS, { rz: -RIGHT_ANGLE }),
        disc(0.085 * scale, 12, 0x9ad4e4, { x: 0.025 }),
        disc(0.035 * scale, 6, 0xf4fcff, { x: 0.027, y: 0.03 * scale, z: -0.025 * scale }),
      ],
      headPoint(HEAD_ANCHOR, elevation, 0.3 * side, offset + 0.03),
    );
  return [
    coloredMesh(openCylinderPrim(strap, strap, 0.06, 14), DARK_BROWN, {
      y: HEAD_ANCHOR.y + reach * Math.sin(elevation),
    }),
    ...SIDES.flatMap(lens),
    coloredMesh(boxPrim(0.04, 0.035, 0.1 * scale), BRASS, headPoint(HEAD_ANCHOR, elevation + 0.02, 0, offset + 0.02)),
  ];
}

function rocketHelmet(): BufferGeometry[] {
  const radius = 0.455;
  const edge = 1.12;
  // Radius and height come from the same angle as the shell's lower edge: 0.455 * sin(1.12) is
  // about 0.41 and 0.455 * cos(1.12) about 0.2 above the head's middle. The rim therefore stays on
  // the edge when `radius` or `edge` changes.
  const rim = new TorusGeometry(radius * Math.sin(edge), 0.04, 5, 16);
  // An arc of 0.72 pi that is later turned by 0.14 pi runs from 0.14 pi to 0.86 pi, evenly about
  // the crown from front to back. A change of the arc needs a new turn of half the remainder to
  // pi.
  const seam = new TorusGeometry(radius, 0.024, 4, 12, 0.72 * Math.PI);
  return [
    coloredMesh(sphereZone(radius, 14, 6, 0, edge), LEATHER, { y: HEAD_ANCHOR.y }),
    headWrap(0.45, 1.1, 0.78, RIGHT_ANGLE - 0.35, LEATHER),
    coloredMesh(rim, DARK_BROWN, { y: HEAD_ANCHOR.y + radius * Math.cos(edge), rx: RIGHT_ANGLE }),
    coloredMesh(seam, DARK_BROWN, { y: 1.46, rz: 0.14 * Math.PI }),
    ...SIDES.flatMap((side) => [
      coloredMesh(spherePrim(0.12, 8, 6), DARK_BROWN, {
        ...headPoint(HEAD_ANCHOR, -0.12, 1.42 * side, 0.03),
        sx: 0.4,
        sy: 1.15,
      }),
      coloredMesh(spherePrim(0.03, 5, 4), BRASS, headPoint(HEAD_ANCHOR, -0.12, 1.42 * side, 0.08)),
    ]),
    ...helmetGoggles(0.62, 0.05, 1),
  ];
}

function capBraid(): BufferGeometry[] {
  const path: Point3[] = [
    [-0.24, 1.3, -0.3],
    [-0.04, 1.14, -0.38],
    [0.18, 1.02, -0.4],
    [0.33, 0.88, -0.37],
  ];
  const beads = { radius: 0.075, taper: 0.004, stretch: 1.45, lean: 0.5, rz: -0.75 };
  return [
    ...braidBeads(curvePoints(path, 6), [HAIR, hexScale(HAIR, 0.8)], beads),
    coloredMesh(conePrim(0.055, 0.12, 6), HAIR, { x: 0.38, y: 0.8, z: -0.36, rz: Math.PI - 0.5 }),
  ];
}

/** A dotted flight cap over long hair. */
function flightCap(): BufferGeometry[] {
  const spots: readonly (readonly [number, number])[] = [
    [0.75, 0.4],
    [0.9, -0.7],
    [0.62, 1.5],
    [0.85, 2.5],
    [0.6, -2],
  ];
  const bun = surfacePointArray(HEAD_ANCHOR, 0.3, Math.PI - 0.5, 0.03);
  const [x, y, z] = bun;
  // The cap's shell is 0.015 smaller than the helmet's (0.44 against 0.455), and its goggles get
  // an offset smaller by the same 0.015, so they sit equally close in both cases.
  return [
    coloredMesh(sphereZone(0.44, 14, 6, 0, 1.18), CAP, { y: HEAD_ANCHOR.y }),
    ...spots.map(([up, around]) =>
      coloredMesh(spherePrim(0.04, 7, 4), CREAM, { ...headPoint(HEAD_ANCHOR, up, around, 0.018), sx: 0.25 }),
    ),
    headWrap(0.432, 1.13, 0.85, RIGHT_ANGLE - 0.5, HAIR),
    coloredMesh(spherePrim(0.07, 7, 5), hexScale(CAP, 0.85), { x, y, z }),
    boxBetween(bun, [x - 0.14, y - 0.2, z + 0.05], 0.1, 0.025, CAP),
    boxBetween(bun, [x - 0.08, y - 0.24, z + 0.12], 0.09, 0.025, hexScale(CAP, 0.9)),
    ...SIDES.map((side) => coloredMesh(spherePrim(0.1, 6, 4), SKIN, { x: -0.02, y: 1.43, z: 0.41 * side, sx: 0.55 })),
    ...capBraid(),
    ...helmetGoggles(0.66, 0.035, 0.85),
  ];
}

function rocketFace(lash: boolean): BufferGeometry[] {
  const soot = (radius: number, up: number, around: number, sz = 1): BufferGeometry =>
    coloredMesh(spherePrim(radius, 7, 5), 0x8a6a58, {
      ...headPoint(HEAD_ANCHOR, up, around, -0.012),
      sx: 0.3,
      sz,
    });
  return [
    ...heroFace(HEAD_ANCHOR, {
      eye: lash ? 0.11 : 0.1,
      up: 0.08,
      skin: SKIN,
      pupil: 0x3a2414,
      lash,
      brow: lash ? -0.12 : 0.28,
      browC: lash ? HAIR : 0x4a2a16,
      browW: lash ? 0.85 : 1.05,
      noseR: 0.065,
      noseUp: -0.05,
      cheek: true,
      mouth: lash ? 'smile' : 'grin',
      mouthUp: -0.3,
      mouthW: lash ? 0.09 : 0.11,
    }),
    soot(0.055, -0.3, -0.6, 1.5),
    soot(0.035, -0.24, -0.78),
  ];
}

/**
 * `color` reaches nothing but the scarf; suit, leather and headgear keep fixed colours. The skin
 * ball is left open within 0.85 radians of the top, which stays hidden because the helmet comes
 * down to 1.12 and the cap to 1.18. Other headgear has to reach past 0.85 as well.
 */
export function rocketBody(color: number, lash = false): BodyBuild {
  const p = [
    ...tallBoots(0x5a4632, 0x4a2e1c, { color: SUIT_DARK, top: 0.135, bottom: 0.128, y: 0.3 }),
    ...beltedJerkin({ jerkin: SUIT, skirt: SUIT_DARK, belt: DARK_BROWN, buckle: BRASS }, lash),
    ...harness(),
    ...arms(),
    ...jetPack(),
    coloredMesh(sphereZone(HEAD_ANCHOR.r, 14, 8, 0.85, Math.PI - 0.85), SKIN, { y: HEAD_ANCHOR.y }),
    ...rocketFace(lash),
    ...(lash ? flightCap() : rocketHelmet()),
    ...scarf(color),
  ];
  return { p, hands: { c: LEATHER, s: SUIT } };
}

// Launcher

/** Built along its own axis: the hand that holds it is at the origin of the finished weapon. */
export function launcherMesh(): BufferGeometry[] {
  const half = LENGTH / 2;
  const dark = 0x1a1a1e;
  const shell = 0x4a5248;
  // The turn by -90 degrees sends a cylinder's top to +x, so `radius` is the end toward the muzzle
  // and `back` the end toward the rear. The rear piece uses this to flare from 0.105 to 0.133.
  const ring = (radius: number, length: number, x: number, color: number, back = radius): BufferGeometry =>
    coloredMesh(openCylinderPrim(radius, back, length, 12), color, { x, rz: -RIGHT_ANGLE });
  // The profile's heights become distances along +x. It starts at half - 0.12, exactly where the
  // tube ends, since (LENGTH - 0.2) / 2 - 0.02 is the same number.
  const muzzle = lathePart(
    [
      [0.095, 0],
      [0.11875, 0.11],
      [0.171, 0.2],
    ],
    12,
    BRASS,
    { x: half - 0.12, rz: -RIGHT_ANGLE },
  );
  const turnBack = new Quaternion().setFromEuler(new Euler(0, YAW, PITCH)).invert();
  // The weapon hand seen in the launcher's own axes: the hand is at the origin of the finished
  // weapon, so undoing the move by MIDDLE and then the turn gives about (0.049, -0.143, 0.03).
  const hand = new Vector3(-MIDDLE[0], -MIDDLE[1], -MIDDLE[2]).applyQuaternion(turnBack);
  // Together with its centre at (hand.y - 0.135) / 2, this height puts the handle's top at -0.095,
  // the underside of the tube, and its bottom 0.04 below the hand, before the slight tilt. It
  // needs hand.y below -0.055, or the height would turn negative.
  const grip = boxPrim(0.07, -0.055 - hand.y, 0.06);
  return placeParts(
    [
      ring(TUBE, LENGTH - 0.2, -0.02, 0xd8602a),
      ring(0.107, 0.22, 0.22 - half, LEATHER),
      ring(0.105, 0.12, 0.04 - half, DARK_METAL, 0.133),
      disc(0.095, 10, dark, { x: 0.06 - half }, true),
      ring(0.107, 0.045, 0.36, DARK_METAL),
      ring(0.115, 0.07, -0.12, BRASS),
      muzzle,
      disc(0.09975, 12, dark, { x: half - 0.115 }),
      coloredMesh(spherePrim(0.085, 9, 6), shell, { x: half + 0.03, sx: 1.55 }),
      ring(0.084, 0.04, half - 0.02, RED),
      coloredMesh(conePrim(0.03, 0.07, 6), BRASS, { x: half + 0.17, rz: -RIGHT_ANGLE }),
      ...SIDES.map((side) =>
        coloredMesh(boxPrim(0.09, 0.02, 0.2), shell, { x: half - 0.08, rx: (side * Math.PI) / 4 }),
      ),
      coloredMesh(boxPrim(0.05, 0.1, 0.03), DARK_METAL, { x: 0.14, y: 0.145, z: -0.04 }),
      coloredMesh(cylinderPrim(0.04, 0.04, 0.03, 8), BRASS, { x: 0.14, y: 0.205, z: -0.04, rz: -RIGHT_ANGLE }),
      coloredMesh(boxPrim(0.06, 0.14, 0.06), DARK_BROWN, { x: GRIP_ALONG, y: -0.145 }),
      coloredMesh(grip, DARK_BROWN, { x: hand.x, y: (hand.y - 0.135) / 2, z: 0, rz: 0.15 }),
    ],
    { x: MIDDLE[0], y: MIDDLE[1], z: MIDDLE[2], ry: YAW, rz: PITCH },
  );
}

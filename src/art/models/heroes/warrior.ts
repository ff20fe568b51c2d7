/*
 * Assembles coloured geometry for a helmeted fighter with a shield, and separately for a sword.
 * The figure faces +x with y up, and paired parts are mirrored by a side factor. The body function
 * makes a single breastplate outline and gives it to both the steel and the cloth over it, so the
 * two follow the same waist. Arms, legs and shield are tagged as limbs before they join the common
 * list, while torso, head and helmet go in untagged. A `lash` flag passed down from there switches
 * waist, face, crest, wings and braid.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { ease } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayAlong } from '../vertexkit';
import { heroFace, moustache } from './body';
import { braidBeads } from './cloth';
import {
  type BodyBuild,
  colorTriangles,
  extrudedProfile,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  LIMB_WEAPON_ARM,
  latheBands,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
  type Profile,
  sphereZone,
  WEAPON_HAND,
} from './parts';
import { gridSurface } from './surfaces';

/** An armoured knight with a heater shield and a crested helmet. */

const STEEL = 0xc4ccd6;
const DARK_STEEL = 0x8a949f;
const LIGHT_STEEL = 0xe2e8ee;
const GOLD = 0xe8b830;
const LEATHER = 0x6a4428;
const GREAVE = 0x7a828e;
const SLEEVE = 0x9aa2ac;
const TROUSERS = 0x5a4a3c;
const SKIN = 0xffd6a8;
const HAIR = 0x8a4a22;

function legs(): BufferGeometry[] {
  // The thigh tube leans inward, from z = 0.17 at the bottom to 0.9 * 0.17 = 0.153 at the top,
  // where it goes up under the skirt.
  return SIDES.flatMap((side) => {
    const z = 0.17 * side;
    return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      tubeBetween([0.02, 0.2, z], [0, 0.46, 0.9 * z], 0.1, 0.11, TROUSERS, 6),
      coloredMesh(cylinderPrim(0.13, 0.12, 0.17, 7), GREAVE, { x: 0.02, y: 0.2, z }),
      coloredMesh(spherePrim(0.155, 8, 5), GREAVE, { x: 0.09, y: 0.09, z, sx: 1.55, sy: 0.68, sz: 1.05 }),
    ]);
  });
}

/**
 * `waist` sets one radius, the one at height 0.56, so the hips and chest keep their size. tabard()
 * picks points by position, so adding or removing one here changes where the cloth ends.
 */
function breastplate(waist: number): Profile {
  return [
    [0.3, 0.44],
    [waist, 0.56],
    [0.37, 0.72],
    [0.41, 0.88],
    [0.4, 1],
    [0.3, 1.09],
    [0.16, 1.14],
  ];
}

/** Hangs over the breastplate, in front and at the back. */
function tabard(color: number, plate: Profile): BufferGeometry[] {
  // Takes the four points from the waist at 0.56 to the chest at height 1 and lifts them 0.014 off
  // the steel. The cloth must keep the plate's `sx` of 0.92, or it would cut into the metal at the
  // front.
  const cloth: Profile = plate.slice(1, 5).map(([radius, height]) => [radius + 0.014, height]);
  const hem: Profile = [
    [0.348, 0.51],
    [0.35, 0.54],
  ];
  // The cloth sweeps 1 radian centred on front and back; the gold hem starts 0.02 earlier and
  // sweeps 1.04, so it overhangs both edges equally.
  return [RIGHT_ANGLE, 3 * RIGHT_ANGLE].flatMap((middle) => [
    lathePart(cloth, 4, color, { sx: 0.92 }, middle - 0.5, 1),
    lathePart(hem, 4, GOLD, { sx: 0.92 }, middle - 0.52, 1.04),
  ]);
}

function skirt(color: number): BufferGeometry[] {
  return [
    coloredMesh(openCylinderPrim(0.31, 0.39, 0.26, 12), hexScale(color, 0.72), { y: 0.39 }),
    ...SIDES.map((side) => {
      // Angle of the hip plate from the front. The negative `ry` faces it outward, and `rz` leans
      // its top inward to go with the flare of the skirt behind it.
      const a = 0.62 * side;
      const at = { x: 0.37 * Math.cos(a), y: 0.39, z: 0.37 * Math.sin(a), ry: -a, rz: 0.18 };
      return coloredMesh(boxPrim(0.05, 0.22, 0.24), DARK_STEEL, at);
    }),
    coloredMesh(openCylinderPrim(0.355, 0.355, 0.07, 12), LEATHER, { y: 0.51 }),
    coloredMesh(boxPrim(0.05, 0.11, 0.13), GOLD, { x: 0.35, y: 0.51 }),
    coloredMesh(boxPrim(0.03, 0.26, 0.2), color, { x: 0.39, y: 0.34, rz: 0.12 }),
    coloredMesh(boxPrim(0.034, 0.03, 0.2), GOLD, { x: 0.375, y: 0.22, rz: 0.12 }),
  ];
}

export const PAULDRON: Profile = [
  [0.2, -0.13],
  [0.27, -0.145],
  [0.282, -0.115],
  [0.262, -0.025],
  [0.245, 0.03],
  [0.16, 0.125],
  [0, 0.16],
];

function arms(color: number): BufferGeometry[] {
  // Six colours for the six spans between the seven points of PAULDRON, from the rim to the crown.
  // Adding a point there calls for another colour here.
  const bands = [DARK_STEEL, color, color, GOLD, LIGHT_STEEL, LIGHT_STEEL];
  const arm = (side: number, hand: Point3): BufferGeometry[] => {
    const shoulder: Point3 = [0, 0.98, 0.4 * side];
    // The elbow lies on the straight line from shoulder to hand, a little past the middle, so it
    // follows when a hand position changes.
    const elbow = lerpPoint(shoulder, hand, 0.55);
    const [x, y, z] = hand;
    return [
      tubeBetween(shoulder, elbow, 0.105, 0.095, SLEEVE, 6),
      tubeBetween(elbow, hand, 0.11, 0.1, STEEL, 6),
      coloredMesh(spherePrim(0.11, 7, 5), LEATHER, { x, y, z }),
    ];
  };
  // The shoulder plates stay outside tagLimb and so belong to the body, not to either arm.
  return [
    ...SIDES.map((side) => latheBands(PAULDRON, bands, 10, { y: 1.1, z: 0.43 * side, rx: 0.38 * side })),
    ...tagLimb(LIMB_WEAPON_ARM, arm(1, WEAPON_HAND)),
    ...tagLimb(LIMB_OFF_ARM, arm(-1, OFF_HAND)),
  ];
}

const HEATER = [
  [-0.25, 0.27],
  [0, 0.31],
  [0.25, 0.27],
  [0.24, 0.02],
  [0.18, -0.16],
  [0.08, -0.29],
  [0, -0.35],
  [-0.08, -0.29],
  [-0.18, -0.16],
  [-0.24, 0.02],
] as const;

const CHEVRON = [
  [-0.235, -0.12],
  [0, 0.07],
  [0.235, -0.12],
  [0.235, -0.02],
  [0, 0.17],
  [-0.235, -0.02],
] as const;

function warriorShield(color: number): BufferGeometry[] {
  // Slightly larger than the coloured face and set behind it, so gold shows around the edge. The
  // lower tip goes from -0.35 to about -0.381.
  const rim = HEATER.map(([x, y]) => [1.09 * x, 1.08 * y - 0.003] as const);
  const parts = [
    extrudedProfile(rim, 0.04, GOLD, { z: -0.012 }),
    extrudedProfile(HEATER, 0.05, color, { z: 0.004 }),
    extrudedProfile(CHEVRON, 0.02, LIGHT_STEEL, { z: 0.034 }),
    coloredMesh(spherePrim(0.06, 7, 5), GOLD, { y: 0.07, z: 0.03, sz: 0.55 }),
  ];
  // The parts are stacked along the shield's own +z and placed together. The turn of just under
  // half a circle points that face forward and outward on the off-hand side.
  return tagLimb(LIMB_OFF_ITEM, placeParts(parts, { x: 0.2, y: 0.74, z: -0.58, ry: Math.PI - 0.85 }));
}

// Head

/** Open under the helmet; what shows behind the ears is hair. */
function head(): BufferGeometry {
  // The zone begins 0.6 radians from the top pole, so there is no skin under the crown of the
  // helmet.
  const part = coloredMesh(sphereZone(HEAD_ANCHOR.r, 12, 7, 0.6, Math.PI - 0.6), SKIN, { y: HEAD_ANCHOR.y });
  const position = part.getAttribute('position');
  const hair = hexScale(HAIR, 0.9);
  return colorTriangles(part, (triangle) => {
    // Three vertices in a row make one triangle, which holds only while the geometry has no index.
    // Comparing the sum with -0.12 means an average x below -0.04, and since a triangle gets a
    // single colour the hairline is a hard edge.
    const i = 3 * triangle;
    return position.getX(i) + position.getX(i + 1) + position.getX(i + 2) < -0.12 ? hair : SKIN;
  });
}

function warriorFace(lash: boolean): BufferGeometry[] {
  // Without `lash` the mouth is wider and sits lower, and the moustache is added to the face.
  const face = heroFace(HEAD_ANCHOR, {
    up: 0.05,
    skin: SKIN,
    lash,
    brow: 0.5,
    browC: 0x5a3418,
    cheek: true,
    mouth: 'grin',
    mouthUp: lash ? -0.36 : -0.4,
    mouthW: lash ? 0.085 : 0.1,
  });
  return lash ? face : [...face, ...moustache(HEAD_ANCHOR, -0.2, 0x7a4a22, 1.1, 0.5)];
}

/** From one cheek around the back to the other, deeper and wider over the neck. */
function helmetRimBand(from: number, to: number, steps: number): BufferGeometry {
  // Includes both ends, so 12 steps give 13 columns. Both edges use the same angles, which pairs
  // their points for the grid.
  const angles = Array.from({ length: steps + 1 }, (_, i) => from + ((to - from) * i) / steps);
  const top = angles.map((a): Point3 => [0.448 * Math.cos(a), 1.585, 0.448 * Math.sin(a)]);
  const bottom = angles.map((a): Point3 => {
    // Folds the angle so that both sides count from 0 at the front to pi at the back, which keeps
    // the band symmetrical. The result is 0 up to 1.7 radians and 1 from 2.5 on; at a = pi the raw
    // value is about 1.8, so the clamp is needed.
    const t = Math.min(1, Math.max(0, (Math.PI - Math.abs(Math.PI - a) - 1.7) / 0.8));
    const back = ease(t);
    const radius = 0.47 + 0.07 * back;
    return [radius * Math.cos(a), 1.27 + 0.1 * back, radius * Math.sin(a)];
  });
  // The callback drops the height, leaving the horizontal direction from the axis to the point,
  // which is the outward side of the band.
  return gridSurface([top, bottom], STEEL, ([x, , z]) => [x, 0, z]);
}

export const DOME: Profile = [
  [0.462, 0.12],
  [0.472, 0.22],
  [0.42, 0.37],
  [0.25, 0.5],
  [0, 0.545],
];

const WING = [
  [0, -0.04],
  [0.26, -0.02],
  [0.38, 0.3],
  [0.12, 0.15],
  [0, 0.07],
] as const;

function crest(color: number, lash: boolean): BufferGeometry[] {
  // An arc of 0.86 pi that begins at +x. The later turn by 0.1 pi makes it run from 0.1 pi to 0.96
  // pi, from above the brow over the top to the back of the head.
  const arch = new TorusGeometry(0.43, 0.11, 5, 10, 0.86 * Math.PI);
  const plume = coloredMesh(arch, color, { x: -0.06, y: 1.57, rz: 0.1 * Math.PI, sy: lash ? 1.18 : 1.25, sz: 0.62 });
  const parts = [swayAlong(plume, [0, 1.9, 0], [0, 2.3, 0], 1.5)];
  if (lash) return parts;
  // The half turn about x points the cone downward, behind the helmet. It is added when `lash` is
  // off, as the braid takes that place otherwise.
  const at = { x: -0.53, y: 1.6, rx: Math.PI, rz: 0.15, sz: 0.5 };
  const tail = coloredMesh(conePrim(0.09, 0.4, 5), hexScale(color, 0.8), at);
  return [...parts, swayAlong(tail, [0, 1.78, 0], [0, 1.38, 0], 1.5)];
}

function warriorHelmet(color: number, lash: boolean): BufferGeometry[] {
  // Shared by the side strips and the ends of the rim band, so the strips cover the band's open
  // ends. The strips stand at x = 0.300 and z = 0.342 on either side.
  const cheek = 0.85;
  const [x, z] = [0.455 * Math.cos(cheek), 0.455 * Math.sin(cheek)];
  // Turning by about half a circle sends the outline's +x toward the back, and the 0.42 spreads
  // the two wings apart.
  const wing = (side: number): BufferGeometry =>
    extrudedProfile(WING, 0.035, LIGHT_STEEL, {
      x: -0.02,
      y: 1.62,
      z: 0.49 * side,
      ry: Math.PI + 0.42 * side,
      s: 1.1,
    });
  return [
    lathePart(DOME, 14, STEEL, { y: HEAD_ANCHOR.y }),
    coloredMesh(openCylinderPrim(0.49, 0.49, 0.08, 14), DARK_STEEL, { y: 1.6 }),
    coloredMesh(boxPrim(0.045, 0.2, 0.065), DARK_STEEL, { x: 0.475, y: 1.52, rz: 0.12 }),
    helmetRimBand(cheek, 2 * Math.PI - cheek, 12),
    ...SIDES.map((side) =>
      coloredMesh(boxPrim(0.03, 0.3, 0.05), DARK_STEEL, { x, y: 1.43, z: side * z, ry: -side * cheek, rz: 0.07 }),
    ),
    ...crest(color, lash),
    ...(lash ? SIDES.map(wing) : []),
  ];
}

function braid(): BufferGeometry[] {
  // Body coordinates, not offsets from HEAD_ANCHOR. The ring and the end cone continue the line
  // below the last bead, so they must move along with it.
  const beads: Point3[] = [
    [-0.55, 1.28, -0.02],
    [-0.59, 1.08, 0.02],
  ];
  return [
    ...braidBeads(beads, [HAIR, hexScale(HAIR, 0.85)], { radius: 0.088, taper: 0.008, stretch: 2.1, lean: 0.35 }),
    coloredMesh(openCylinderPrim(0.05, 0.05, 0.05, 6), GOLD, { x: -0.61, y: 0.93 }),
    coloredMesh(conePrim(0.065, 0.15, 6), HAIR, { x: -0.61, y: 0.85, rx: Math.PI }),
  ];
}

export function warriorBody(color: number, lash = false): BodyBuild {
  // The narrower waist is 0.88 * 0.33 = 0.2904.
  const plate = breastplate(lash ? 0.2904 : 0.33);
  const p = [
    ...legs(),
    ...skirt(color),
    lathePart(plate, 12, STEEL, { sx: 0.92 }),
    ...tabard(color, plate),
    coloredMesh(new OctahedronGeometry(0.075), GOLD, { x: 0.39, y: 0.82, sx: 0.4 }),
    coloredMesh(openCylinderPrim(0.2, 0.27, 0.08, 10), DARK_STEEL, { y: 1.1 }),
    ...arms(color),
    ...warriorShield(color),
    head(),
    ...warriorFace(lash),
    ...warriorHelmet(color, lash),
    ...(lash ? braid() : []),
  ];
  return { p, hands: { c: LEATHER, s: SLEEVE } };
}

// Sword

const BLADE = [
  [0.12, -0.075],
  [0.82, -0.062],
  [0.99, 0],
  [0.82, 0.062],
  [0.12, 0.075],
] as const;

export function swordMesh(): BufferGeometry[] {
  const rod = (radius: number, length: number, x: number, color: number, radiusBack = radius): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, radiusBack, length, 6), color, { x, rz: RIGHT_ANGLE });
  // The blade outline is flat in x and y, and the quarter turn about x lays its width along z. The
  // bar down the middle is 0.042 tall against a blade 0.034 thick, so it stands out as a ridge.
  // The leather grip spans -0.13 to 0.07 and so encloses the origin.
  const parts = [
    extrudedProfile(BLADE, 0.034, 0xe2e8f0, { rx: RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.6, 0.042, 0.03), 0x8e9aaa, { x: 0.45 }),
    coloredMesh(boxPrim(0.08, 0.05, 0.16), GOLD, { x: 0.15 }),
    coloredMesh(boxPrim(0.07, 0.07, 0.34), GOLD, { x: 0.09 }),
    ...SIDES.flatMap((side) => [
      coloredMesh(conePrim(0.045, 0.14, 5), GOLD, { x: 0.13, z: 0.2 * side, rz: -RIGHT_ANGLE, ry: -0.7 * side }),
      coloredMesh(spherePrim(0.035, 6, 4), 0xd02030, { x: 0.09, y: 0.04 * side }),
    ]),
    rod(0.036, 0.2, -0.03, LEATHER, 0.034),
    rod(0.042, 0.03, -0.12, GOLD),
    coloredMesh(spherePrim(0.058, 7, 5), GOLD, { x: -0.17 }),
  ];
  // Turns the finished sword about the origin, so the grip stays where it is while the point
  // swings up, forward and toward +z. Pieces added later must go into `parts` above to turn with
  // it.
  return placeParts(parts, { rz: 0.8, ry: -0.72 });
}

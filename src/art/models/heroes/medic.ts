/*
 * Builds a medic in two outfits and the syringe that goes with them. medicBody picks coat, fringe
 * and moustache or dress and bun by `lash`, then adds the belt, vial rack, arms, mantle,
 * stethoscope and cap that both share. Coat, shirt and dress all derive from MEDIC_COAT_PROFILE,
 * and layers on top of them are offset by small distances, so a change to the profile means
 * checking what lies over it. Legs, arms and skirts carry limb tags for heroMesh; the rest stays
 * with the body.
 */
import { type BufferGeometry, Shape, ShapeGeometry, TorusGeometry, Vector2 } from 'three';
import {
  type Anchor,
  boxPrim,
  coloredMesh,
  cylinderPrim,
  headPoint,
  hexScale,
  lerpPoint,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { FACE_ARC, heroFace, moustache } from './body';
import { flipWinding, headWrap } from './cloth';
import {
  arcTorus,
  type BodyBuild,
  boxBetween,
  HEAD_ANCHOR,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
  type Profile,
  retone,
  SHOULDER_Z,
  ultraGlow,
  WEAPON_HAND,
} from './parts';

/** An old doctor in an open coat, or a nurse in an apron, with vials on the back. */

const CREAM = 0xf3e8cf;
const TEAL = 0x3f8f9a;
export const RED = 0xd8322c;
export const WHITE = 0xfbf8f0;
/**
 * BROWN, LEATHER and BRASS are exact entries of SURF_PALETTE in heromesh.ts, which gives them
 * their leather and gold surfaces. A slightly different hex value would make them matte.
 */
const BROWN = 0x7a4a2a;
export const LEATHER = 0x52321c;
export const BRASS = 0xe2b448;
export const GLOVE = 0xa8e4d0;
const GREY_HAIR = 0xdedad4;
export const AUBURN = 0x7a4026;
export const TUBING = 0x353a44;
const GLASSES = 0x2a2a30;
const GLOW = 1.7;

/**
 * Brings the hero's colour into a range that reads well on cloth: saturation of at least 0.55 and
 * lightness from 0.4 to 0.56. A colour with 0.3 and 0.7 becomes 0.55 and 0.56.
 */
export function medicAccent(color: number): number {
  let grey = false;
  const accent = retone(color, (saturation, lightness) => {
    // Noted during the callback, because the raised saturation returned below would hide it. A
    // nearly grey colour has no clear hue to strengthen, so it ends up as a fixed red.
    grey = saturation < 0.2;
    return [Math.max(0.55, saturation), Math.min(0.56, Math.max(0.4, lightness))];
  });
  return grey ? 0xc0342c : accent;
}

/** A flat plus sign that faces up. */
export function crossPlanes(length: number, width: number, color: PartColor, at: Placement): BufferGeometry {
  const [l, w] = [length / 2, width / 2];
  // The twelve corners go once around the outline, with `l` and `w` as half sizes; their order
  // matters, as Shape joins them in sequence. A cross of 0.1 by 0.034 uses 0.05 and 0.017.
  const corners = [
    [w, w],
    [w, l],
    [-w, l],
    [-w, w],
    [-l, w],
    [-l, -w],
    [-w, -w],
    [-w, -l],
    [w, -l],
    [w, -w],
    [l, -w],
    [l, w],
  ].map(([x, y]) => new Vector2(x, y));
  // A shape is drawn facing +z; this turn makes it face up. Callers that want it on the front add
  // an `rz` of about -RIGHT_ANGLE, which sends up to +x.
  return coloredMesh(new ShapeGeometry(new Shape(corners)).rotateX(-RIGHT_ANGLE), color, at);
}

// Clothes

function legs(trousers: number): BufferGeometry[] {
  return SIDES.flatMap((side) => {
    const z = 0.17 * side;
    // The tags follow the sides used by the walk morph, with left at -z. Swapping them would make
    // the boots stride on the wrong beat against the off arm.
    return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      tubeBetween([0.02, 0.18, z], [0, 0.46, 0.9 * z], 0.095, 0.105, trousers, 7, true),
      coloredMesh(openCylinderPrim(0.118, 0.112, 0.15, 8), BROWN, { x: 0.02, y: 0.15, z }),
      coloredMesh(openCylinderPrim(0.13, 0.12, 0.05, 8), 0x9a6a40, { x: 0.02, y: 0.23, z }),
      coloredMesh(spherePrim(0.14, 8, 5), BROWN, { x: 0.09, y: 0.075, z, sx: 1.5, sy: 0.65 }),
    ]);
  });
}

/**
 * Pairs of radius and height from hip to neck, used as it is for the coat and the dress, and
 * slightly smaller for the shirt.
 */
export const MEDIC_COAT_PROFILE: Profile = [
  [0.345, 0.44],
  [0.372, 0.7],
  [0.358, 0.9],
  [0.29, 1.03],
  [0.18, 1.11],
];

/** Open in front over a shirt. */
function coat(): BufferGeometry[] {
  // The shirt lies 0.022 inside the coat. It spans 1.24 radians where the coat leaves 0.84 open,
  // so it reaches 0.2 under each edge and no gap shows.
  const shirt: Profile = MEDIC_COAT_PROFILE.map(([radius, height]) => [radius - 0.022, height]);
  // In three.js a cylinder's angle of RIGHT_ANGLE points to +x, so starting 0.5 past it and
  // stopping 1 radian short of a full turn leaves the opening centred in front.
  const skirt = openCylinderPrim(0.37, 0.47, 0.3, 12, RIGHT_ANGLE + 0.5, 2 * Math.PI - 1);
  // Cloned first, because scale changes a geometry in place and the skirt is still needed at full
  // size. The flipped winding makes the inner side visible through the opening.
  const lining = flipWinding(skirt.clone().scale(0.97, 1, 0.97));
  return [
    coloredMesh(openCylinderPrim(0.3, 0.27, 0.14, 8), TEAL, { y: 0.46 }),
    lathePart(MEDIC_COAT_PROFILE, 12, CREAM, {}, RIGHT_ANGLE + 0.42, 2 * Math.PI - 0.84),
    lathePart(shirt, 4, TEAL, {}, RIGHT_ANGLE - 0.62, 1.24),
    ...tagLimb(LIMB_ROBE, [coloredMesh(skirt, CREAM, { y: 0.36 }), coloredMesh(lining, 0xd6c4a0, { y: 0.36 })]),
  ];
}

function dress(): BufferGeometry[] {
  const bib: Profile = [
    [0.384, 0.545],
    [0.392, 0.62],
    [0.396, 0.76],
    [0.378, 0.9],
  ];
  // Bib and apron cover only the front and sit just outside the dress. The apron ends at 0.21 and
  // the dress at 0.19, which leaves a strip of hem. The red cross at x = 0.4 is about 0.008 in
  // front of the bib, enough to keep the two surfaces from flickering.
  return [
    lathePart(MEDIC_COAT_PROFILE, 14, TEAL),
    lathePart(bib, 6, CREAM, {}, RIGHT_ANGLE - 0.6, 1.2),
    crossPlanes(0.1, 0.034, RED, { x: 0.4, y: 0.79, rz: -RIGHT_ANGLE - 0.02 }),
    ...tagLimb(LIMB_ROBE, [
      coloredMesh(openCylinderPrim(0.36, 0.53, 0.32, 14), TEAL, { y: 0.35 }),
      coloredMesh(openCylinderPrim(0.372, 0.545, 0.3, 6, RIGHT_ANGLE - 0.75, 1.5), CREAM, { y: 0.36 }),
    ]),
  ];
}

function arms(sleeve: number, cuff: number): BufferGeometry[] {
  // The cuff covers 78 to 90 percent of the way to the hand and is a little wider than the sleeve,
  // so it shows as a band just above the glove.
  const arm = (side: number, hand: Point3): BufferGeometry[] => {
    const shoulder: Point3 = [0, 1, side * SHOULDER_Z];
    const [x, y, z] = hand;
    return [
      tubeBetween(shoulder, hand, 0.09, 0.084, sleeve, 7, true),
      tubeBetween(lerpPoint(shoulder, hand, 0.78), lerpPoint(shoulder, hand, 0.9), 0.096, 0.096, cuff, 7, true),
      coloredMesh(spherePrim(0.1, 7, 5), GLOVE, { x, y, z }),
    ];
  };
  return [...tagLimb(LIMB_WEAPON_ARM, arm(1, WEAPON_HAND)), ...tagLimb(LIMB_OFF_ARM, arm(-1, OFF_HAND))];
}

function belt(): BufferGeometry[] {
  // headPoint accepts any anchor, so a ball of the belt's size lets the pouches be placed by angle
  // around the hips.
  const anchor: Anchor = { y: 0.45, r: 0.41 };
  const pouch = (azimuth: number, color: number): BufferGeometry =>
    coloredMesh(boxPrim(0.07, 0.13, 0.12), color, headPoint(anchor, 0, azimuth));
  // The red pouch reaches 0.035 out from its centre and the white cross sits at 0.037, just in
  // front of it. The lid, pouch and cross share the azimuth 1 and must move together. The glowing
  // vial overrides `rz` with 0 to stand upright.
  return [
    coloredMesh(openCylinderPrim(0.385, 0.41, 0.075, 16), LEATHER, { y: 0.5 }),
    coloredMesh(boxPrim(0.04, 0.09, 0.11), BRASS, { x: 0.395, y: 0.5 }),
    ...[-0.95, -1.75, 1.75].map((azimuth) => pouch(azimuth, BROWN)),
    pouch(1, RED),
    coloredMesh(boxPrim(0.08, 0.045, 0.13), hexScale(RED, 0.78), headPoint(anchor, 0.12, 1, 0.008)),
    crossPlanes(0.07, 0.022, WHITE, { ...headPoint(anchor, -0.03, 1, 0.037), rz: -RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.03, 0.03, 0.11, 6), ultraGlow(0x5cf07a, GLOW), {
      ...headPoint(anchor, 0.05, -0.45, 0.02),
      rz: 0,
    }),
    ...SIDES.map((side) => boxBetween([0.37, 0.88, 0.2 * side], [0.338, 0.52, 0.2 * side], 0.06, 0.025, LEATHER)),
  ];
}

function medicVialRack(): BufferGeometry[] {
  const vials: readonly (readonly [z: number, height: number, color: number])[] = [
    [-0.13, 0.26, 0x5cf07a],
    [0, 0.22, 0xff5a4a],
    [0.13, 0.26, 0x4ae0c0],
  ];
  // The tray's top is at 0.56, and a vial's centre is half its height above that, so vials of
  // different heights stand on the same level. A vial of 0.26 ends at 0.82 and its cork starts at
  // 0.815, slightly inside it.
  return [
    coloredMesh(boxPrim(0.05, 0.4, 0.44), LEATHER, { x: -0.385, y: 0.72 }),
    coloredMesh(boxPrim(0.03, 0.04, 0.46), LEATHER, { x: -0.635, y: 0.69 }),
    coloredMesh(boxPrim(0.26, 0.04, 0.46), BROWN, { x: -0.52, y: 0.54 }),
    ...vials.flatMap(([z, height, color]) => [
      coloredMesh(cylinderPrim(0.046, 0.046, height, 7), ultraGlow(color, GLOW), {
        x: -0.585,
        y: 0.56 + height / 2,
        z,
      }),
      coloredMesh(cylinderPrim(0.026, 0.032, 0.06, 6), 0xb08a5a, { x: -0.585, y: 0.585 + height, z }),
    ]),
  ];
}

/** Over the shoulders, with a cross on the slope at the back. */
function mantle(accent: number): BufferGeometry[] {
  const cloth: Profile = [
    [0.52, 0.84],
    [0.5, 0.9],
    [0.39, 1.025],
    [0.22, 1.15],
  ];
  // A short inner band at the hem, 0.015 narrower and flipped, so that looking up under the edge
  // shows darker cloth and not a hole.
  const underside: Profile = [
    [0.505, 0.84],
    [0.485, 0.9],
  ];
  // The badge lies on the stretch of `cloth` between (0.5, 0.9) and (0.39, 1.025), whose
  // differences are 0.11 and 0.125. Swapping them gives the direction straight out of the slope,
  // about (0.75, 0.66). The 0.445 and 0.9625 in `onBack` are that stretch's midpoint, so these
  // numbers must follow any change of the profile.
  const length = Math.hypot(0.125, 0.11);
  const [nx, ny] = [0.125 / length, 0.11 / length];
  // Moves out from the cloth by `distance` and tilts the piece so that its upper side faces away
  // from the back. The disc at 0.012 has its face at 0.017, and the cross at 0.021 clears it.
  const onBack = (distance: number): Placement => ({
    x: -(0.445 + nx * distance),
    y: 0.9625 + ny * distance,
    rz: Math.atan2(nx, ny),
  });
  const disc = cylinderPrim(0.1, 0.1, 0.01, 12);
  return [
    lathePart(cloth, 16, accent, { sz: 1.12 }),
    flipWinding(lathePart(underside, 16, hexScale(accent, 0.7), { sz: 1.12 })),
    coloredMesh(disc, WHITE, onBack(0.012)),
    crossPlanes(0.155, 0.05, RED, onBack(0.021)),
    coloredMesh(spherePrim(0.045, 6, 4), BRASS, { x: 0.25, y: 1.12, sx: 0.6 }),
  ];
}

function stethoscope(): BufferGeometry[] {
  const loop = new TorusGeometry(0.25, 0.022, 4, 14);
  // Over the mantle, and down from its hem.
  const tubing: Point3[] = [
    [0.24, 1.15, 0.09],
    [0.395, 1.035, 0.13],
    [0.505, 0.905, 0.16],
    [0.525, 0.82, 0.17],
  ];
  // slice(1) drops the first point, so index `i` in `tubing` is the point before `to`; four points
  // give three joined tubes. The fallback to `to` is there for the type checker, as that index
  // exists.
  return [
    coloredMesh(loop, TUBING, { x: -0.01, y: 1.15, rx: RIGHT_ANGLE }),
    ...tubing.slice(1).map((to, i) => tubeBetween(tubing[i] ?? to, to, 0.018, 0.018, TUBING, 5)),
    coloredMesh(cylinderPrim(0.05, 0.05, 0.028, 9), 0xd2dae2, { x: 0.53, y: 0.8, z: 0.17, rz: RIGHT_ANGLE }),
  ];
}

// Head

function greyFringe(): BufferGeometry[] {
  return [
    headWrap(0.455, 0.62, 1.05, 1.3, GREY_HAIR),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.11, 7, 5), GREY_HAIR, { x: -0.04, y: 1.48, z: 0.4 * side, sx: 0.8 }),
    ),
  ];
}

function auburnBun(accent: number): BufferGeometry[] {
  const tie = new TorusGeometry(0.12, 0.03, 4, 10);
  return [
    headWrap(0.445, 0.6, 1.35, 1, AUBURN),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.085, 7, 5), AUBURN, { x: 0.2, y: 1.4, z: 0.37 * side, sy: 2, rx: -0.15 * side }),
    ),
    coloredMesh(spherePrim(0.19, 9, 7), AUBURN, { x: -0.5, y: 1.47 }),
    coloredMesh(tie, accent, { x: -0.4, y: 1.48, ry: RIGHT_ANGLE }),
  ];
}

export function medicFace(lash: boolean): BufferGeometry[] {
  // These two skin tones must match those of the head sphere in medicBody, which is coloured
  // separately.
  const skin = lash ? 0xfccfa4 : 0xffd6a8;
  const rim = (): BufferGeometry => new TorusGeometry(0.128, 0.018, 4, 14).rotateY(RIGHT_ANGLE);
  const smile = headPoint(HEAD_ANCHOR, lash ? -0.33 : -0.37, 0, 0.004);
  const mouth = lash ? 0xc8404c : 0x5a1e1e;
  // heroFace is told to draw no mouth, since the smile is made here by arcTorus with its own
  // height, width and colour for each look.
  return [
    ...heroFace(HEAD_ANCHOR, {
      eye: lash ? 0.105 : 0.098,
      skin,
      pupil: lash ? 0x3a4a22 : 0x1a2236,
      brow: -0.18,
      browC: lash ? AUBURN : GREY_HAIR,
      browW: lash ? 0.8 : 1.25,
      noseUp: -0.07,
      cheek: true,
      mouth: 'none',
    }),
    arcTorus(lash ? 0.085 : 0.095, 0.022, mouth, smile, true, 0.8 * Math.PI, FACE_ARC),
    ...SIDES.map((side) => coloredMesh(rim(), GLASSES, headPoint(HEAD_ANCHOR, 0.1, 0.34 * side, 0.045))),
    coloredMesh(boxPrim(0.022, 0.026, 0.07), GLASSES, headPoint(HEAD_ANCHOR, 0.13, 0, 0.05)),
    ...(lash ? [] : moustache(HEAD_ANCHOR, -0.21, GREY_HAIR)),
  ];
}

function medicCap(): BufferGeometry[] {
  const x = -0.03;
  // A point on the cap's rim at azimuth -0.62, pushed a little outwards: about (0.32, 1.67,
  // -0.22). The `ry` of 0.62 in `turn` faces the mirror in that same direction, so the two angles
  // belong together.
  const mirror = { x: x + 0.37 * Math.cos(-0.62) + 0.05, y: 1.67, z: 0.37 * Math.sin(-0.62) - 0.01 };
  const turn = { ry: 0.62, rz: 0.12 };
  const disc = cylinderPrim(0.1, 0.106, 0.026, 12).rotateZ(-RIGHT_ANGLE);
  // The cap's top is at 1.87 and the large cross at 1.876, so it lies just above. The side narrows
  // by 0.015 over a height of 0.21, a slope of about 0.07, and the front cross is tilted by that
  // much to lie parallel to it.
  return [
    coloredMesh(cylinderPrim(0.36, 0.375, 0.21, 14), WHITE, { x, y: 1.765 }),
    coloredMesh(openCylinderPrim(0.387, 0.391, 0.05, 14), RED, { x, y: 1.705 }),
    crossPlanes(0.44, 0.13, RED, { x, y: 1.876 }),
    crossPlanes(0.15, 0.05, RED, { x: 0.3495, y: 1.79, rz: 0.07 - RIGHT_ANGLE }),
    coloredMesh(disc, 0xc4d2de, { ...mirror, ...turn }),
    coloredMesh(spherePrim(0.028, 6, 4), TUBING, { ...mirror, x: mirror.x + 0.012, ...turn }),
  ];
}

export function medicBody(color: number, lash = false): BodyBuild {
  const accent = medicAccent(color);
  // The two looks swap sleeve and cuff colours, and the sleeve colour is also returned with the
  // hands below so that both agree.
  const [sleeve, cuff] = lash ? [TEAL, CREAM] : [CREAM, TEAL];
  const p = [
    ...legs(lash ? 0x2c6a72 : TEAL),
    ...(lash ? dress() : coat()),
    ...belt(),
    ...medicVialRack(),
    ...arms(sleeve, cuff),
    ...mantle(accent),
    ...stethoscope(),
    coloredMesh(spherePrim(HEAD_ANCHOR.r, 15, 11), lash ? 0xfccfa4 : 0xffd6a8, { y: HEAD_ANCHOR.y }),
    ...medicFace(lash),
    ...(lash ? auburnBun(accent) : greyFringe()),
    ...medicCap(),
  ];
  return { p, hands: { c: GLOVE, s: sleeve } };
}

// Syringe

export function syringeMesh(): BufferGeometry[] {
  const white = 0xf4f8fb;
  // Cylinders stand along y, so both helpers turn them to lie along x; `x` is the centre of the
  // piece, not its end.
  const rod = (radius: number, length: number, x: number, color: PartColor, sides = 10): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, radius, length, sides), color, { x, rz: RIGHT_ANGLE });
  const ring = (radius: number, length: number, x: number, color: number): BufferGeometry =>
    coloredMesh(openCylinderPrim(radius, radius, length, 10), color, { x, rz: RIGHT_ANGLE });
  // The pieces meet end to end along +x: the fluid spans 0.18 to 0.45, the nozzle 0.46 to 0.55 and
  // the needle 0.55 to 0.81. Nozzle and needle turn the other way from `rod`, which points their
  // thin ends forward. The marks have radius 0.101 against 0.098 for the fluid, so they stay
  // visible on it.
  const parts = [
    rod(0.1, 0.08, 0.12, 0xe4f4ff),
    ring(0.104, 0.03, 0.165, 0x3a3f48),
    rod(0.098, 0.27, 0.315, ultraGlow(0x6cff8a, 1.5)),
    ring(0.112, 0.03, 0.08, white),
    ring(0.112, 0.03, 0.45, white),
    ring(0.101, 0.012, 0.26, 0x2a6a4a),
    ring(0.101, 0.012, 0.36, 0x2a6a4a),
    coloredMesh(cylinderPrim(0.032, 0.1, 0.09, 10), 0xc8d4dc, { x: 0.505, rz: -RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.009, 0.013, 0.26, 5), 0xe8eef4, { x: 0.68, rz: -RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.035, 0.3, 0.08), hexScale(RED, 0.72), { x: 0.06 }),
    ...SIDES.map((side) => coloredMesh(boxPrim(0.05, 0.07, 0.09), RED, { x: 0.06, y: 0.17 * side })),
    rod(0.026, 0.22, -0.03, white, 6),
    coloredMesh(new TorusGeometry(0.065, 0.024, 5, 12), RED, { x: -0.2 }),
  ];
  // Tilts the finished syringe as one piece, needle up, so the parts above can be laid out on a
  // straight axis.
  return placeParts(parts, { rz: 0.32 });
}

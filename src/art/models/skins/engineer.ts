/*
 * Two engineer bodies are put together here, one with brass and steam, one with coils and
 * lightning. Both builders turn the hero's colour into a lively accent, start from a shared torso
 * with their own colour table, and add arm, back, face, hair and headgear parts to one flat list
 * that is returned with the hand colours. Off-arm pieces are placed by fractions of the line from
 * shoulder to hand, headgear by angles on the head or cap. The lash flag exchanges the moustache
 * for other hair and a bow. Limb tags mark which parts belong to an arm or the robe.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { TAU } from '../../../core/math';
import { heroTorso, moustache, type TorsoOptions } from '../heroes/body';
import { flipWinding } from '../heroes/cloth';
import { engineerFace, GINGER } from '../heroes/composed';
import {
  type BodyBuild,
  type BodyBuilder,
  boxBetween,
  extrudedProfile,
  HEAD_ANCHOR,
  hairBow,
  LIMB_OFF_ARM,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
  type Profile,
  retone,
  SHOULDER_Z,
  sphereZone,
  ultraGlow,
  WEAPON_HAND,
} from '../heroes/parts';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  hexScale,
  lerpPoint,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { moved } from '../points';
import { FLAT } from './kit';

/** The engineer with a boiler on the back and an arm of brass, and as an inventor under his own lightning. */

const FRONT = RIGHT_ANGLE;

/** The hero's colour, made lively; a grey one becomes red. */
function engineerAccent(color: number): number {
  // The callback sets this flag while retone runs, so it may be read only after that call.
  let grey = false;
  const accent = retone(color, (saturation, lightness) => {
    // A saturation below 0.2 carries hardly any hue, and raising it would bring out an accidental
    // tint; such colours get the fixed red instead. Others are pulled into range: saturation 0.3
    // with lightness 0.7 becomes 0.55 and 0.58.
    grey = saturation < 0.2;
    return [Math.max(0.55, saturation), Math.min(0.58, Math.max(0.38, lightness))];
  });
  return grey ? 0xc0342c : accent;
}

// Shapes of both

const ball = (r: number, color: PartColor, [x, y, z]: Point3, more: Placement = {}): BufferGeometry =>
  coloredMesh(r < 0.04 ? spherePrim(r, 4, 2) : spherePrim(r, 6, 4), color, { x, y, z, ...more });
/**
 * `more` is spread last in these small helpers, so it can add turns and scales, and would also
 * override the position if it held x, y or z.
 */
const box = (
  w: number,
  h: number,
  d: number,
  color: PartColor,
  [x, y, z]: Point3,
  more: Placement = {},
): BufferGeometry => coloredMesh(boxPrim(w, h, d), color, { x, y, z, ...more });
const ring = (
  r: number,
  tube: number,
  steps: number,
  color: PartColor,
  [x, y, z]: Point3,
  more: Placement = {},
): BufferGeometry => coloredMesh(new TorusGeometry(r, tube, 3, steps), color, { x, y, z, ...more });
const spark = (r: number, color: PartColor, [x, y, z]: Point3, more: Placement = {}): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(r), color, { x, y, z, ...more });
/** A disc or barrel that looks along +x, to be set by `headPoint`. */
const barrel = (r: number, length: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(cylinderPrim(r, r, length, 8).rotateZ(RIGHT_ANGLE), color, at);

/** A flat wheel that faces z, with square teeth. */
function gearDisc(radius: number, teeth: number, depth: number, color: number): BufferGeometry {
  // Four points make one tooth: two at the outer radius, then two at the inner one. `radius` is
  // therefore the base of the teeth, which add 0.03. Six teeth give 24 points, 15 degrees apart.
  const outline = Array.from({ length: 4 * teeth }, (_, k) => {
    const a = ((k + 0.5) / (4 * teeth)) * TAU;
    const r = k % 4 < 2 ? radius + 0.03 : radius;
    return [r * Math.cos(a), r * Math.sin(a)] as const;
  });
  return extrudedProfile(outline, depth, color);
}

/** Lightning that grows thinner with every step. */
const zigzagBolt = (points: readonly Point3[], radius: number, color: PartColor): Parts =>
  points.slice(1).map((to, i) => {
    // The index i belongs to the start point, since the slice drops the first one. Five points
    // give four pieces with factors 1, 0.9, 0.8 and 0.7. With two points the divisor would be 0,
    // hence the lower bound of 1; a single point yields no pieces.
    const thick = radius * (1 - (0.3 * i) / Math.max(1, points.length - 2));
    return tubeBetween(points[i] as Point3, to, thick, 0.9 * thick, color, 3);
  });

const pinkBow = (at: Point3): Parts => hairBow(at, Math.PI, 0xd23a78, 0xff5a9a);
const OFF_SHOULDER: Point3 = [0, 1, -SHOULDER_Z];
/**
 * Fraction 0 is the shoulder and 1 the hand. Cuffs, bands and joints of both skins use it, so they
 * follow the arm if either end is moved.
 */
const onOffArm = (f: number): Point3 => lerpPoint(OFF_SHOULDER, OFF_HAND, f);

// Steam

const BRASS = 0xd4a23a;
const DARK_BRASS = 0x9a7020;
const COPPER = 0xc0662a;
const LEATHER = 0x6a4428;
const PIPE = 0x3a3634;
const AMBER = 0xffb648;
const SMOKE = 0xd8d8d8;

const STEAM_TORSO: TorsoOptions = {
  shirt: 0x5a4634,
  belly: 0x7a5232,
  sleeve: 0xe2d4b4,
  pants: 0x4a3c30,
  boots: 0x2e241c,
  skin: 0xf0c090,
  glove: 0x5a3a22,
  belt: LEATHER,
  buckle: BRASS,
};
/**
 * An ellipsoid in the form headPoint takes, so goggles and valve can be set on the cap as on a
 * head. It has to match the dome below: radius 0.465 squashed by 0.9 gives about 0.42 in height.
 */
const CAP = { y: 1.57, r: 0.465, ry: 0.42 };

function steamCap(): Parts {
  // Six rivets stand 60 degrees apart at the radius of the cap's rim; the added 0.5 turns the row
  // so that none sits exactly in front.
  const rivets = Array.from({ length: 6 }, (_, k) => {
    const w = (k / 6) * TAU + 0.5;
    return ball(0.024, DARK_BRASS, [0.47 * Math.cos(w), 1.625, 0.47 * Math.sin(w)]);
  });
  // An arc of 0.8 pi turned by 0.1 pi runs from 18 to 162 degrees and is thus centred over the
  // crown.
  const arc = new TorusGeometry(0.475, 0.04, 3, 8, 0.8 * Math.PI).rotateZ(0.1 * Math.PI);
  // The frames are 0.07 long around their spot, so their front lies at 0.035. The lens, 0.01 thick
  // and centred at 0.037, sticks out a little and stays visible. The extra eyepiece further down
  // starts at that same 0.035.
  const goggles = [-0.3, 0.3].flatMap((a) => [
    barrel(0.1, 0.07, BRASS, headPoint(CAP, 0.2, a, 0)),
    barrel(0.075, 0.01, AMBER, headPoint(CAP, 0.2, a, 0.037)),
  ]);
  // The valve wheel keeps the turn that headPoint gave it and adds 0.9 to rz; the fallback to 0 is
  // needed because placement fields are optional.
  const wheel = headPoint(CAP, 0.52, -0.32, 0.05);
  return [
    coloredMesh(sphereZone(0.465, 10, 4, 0, RIGHT_ANGLE), BRASS, { y: CAP.y, sx: 1, sy: 0.9, sz: 1 }),
    ring(0.47, 0.035, 12, DARK_BRASS, [0, 1.58, 0], FLAT),
    coloredMesh(arc, COPPER, { y: CAP.y, sx: 1, sy: 0.9, sz: 1 }),
    ...rivets,
    ...SIDES.flatMap((s) => [
      coloredMesh(cylinderPrim(0.1, 0.1, 0.04, 8), BRASS, { x: -0.02, y: 1.47, z: 0.5 * s, ...FLAT }),
      ball(0.03, DARK_BRASS, [-0.02, 1.47, 0.525 * s]),
    ]),
    ...goggles,
    coloredMesh(boxPrim(0.03, 0.03, 0.09), DARK_BRASS, headPoint(CAP, 0.2, 0, 0)),
    barrel(0.066, 0.09, DARK_BRASS, headPoint(CAP, 0.2, 0.3, 0.08)),
    barrel(0.05, 0.01, AMBER, headPoint(CAP, 0.2, 0.3, 0.126)),
    barrel(0.055, 0.025, BRASS, { ...wheel, rz: (wheel.rz ?? 0) + 0.9 }),
    coloredMesh(boxPrim(0.02, 0.1, 0.02), DARK_BRASS, headPoint(CAP, 0.52, -0.32, 0.02)),
  ];
}

/**
 * The sign of s mirrors the pipe, which leans back and outward as it rises. Collar and smoke are
 * counted from its two end points; the upper puff is bigger and drifts further back than the lower
 * one.
 */
function smokeStack(s: number): Parts {
  const [b, c]: [Point3, Point3] = [
    [-0.6, 1.08, 0.08 * s],
    [-0.66, 1.72, 0.13 * s],
  ];
  return [
    tubeBetween(b, c, 0.045, 0.04, PIPE, 6),
    tubeBetween(lerpPoint(b, c, 0.45), lerpPoint(b, c, 0.52), 0.056, 0.054, BRASS, 6, true),
    coloredMesh(cylinderPrim(0.075, 0.05, 0.08, 6), PIPE, { x: c[0], y: c[1] + 0.03, z: c[2] }),
    ball(0.075, SMOKE, moved(c, -0.05, 0.16, 0.02 * s)),
    ball(0.1, SMOKE, moved(c, -0.15, 0.31, 0.05 * s)),
  ];
}

function steamBoiler(): Parts {
  // The bands have radius 0.178 against 0.17 for the boiler, so they lie just outside it, and both
  // heights fall within its wall, which runs from 0.6 to 1.04.
  const band = (y: number): BufferGeometry =>
    coloredMesh(openCylinderPrim(0.178, 0.178, 0.04, 8), BRASS, { x: -0.6, y });
  // Discs for the gauge on the +z side. Housing, dial and needle are layered outward, with fronts
  // at about 0.19, 0.193 and 0.201, so none is buried in the one before.
  const facing = (r: number, depth: number, color: number, z: number): BufferGeometry =>
    coloredMesh(cylinderPrim(r, r, depth, 8), color, { x: -0.6, y: 0.86, z, ...FLAT });
  // The dome's base at 1.04 is the cylinder's centre of 0.82 plus half its length of 0.44.
  // Changing the length means moving the dome too, or a gap opens.
  return [
    box(0.18, 0.5, 0.46, LEATHER, [-0.43, 0.82, 0]),
    coloredMesh(cylinderPrim(0.17, 0.17, 0.44, 8), COPPER, { x: -0.6, y: 0.82 }),
    coloredMesh(sphereZone(0.17, 8, 2, 0, RIGHT_ANGLE), COPPER, { x: -0.6, y: 1.04 }),
    band(0.66),
    band(0.98),
    ...SIDES.flatMap(smokeStack),
    facing(0.07, 0.03, BRASS, 0.175),
    facing(0.056, 0.004, 0xf4f0e0, 0.191),
    box(0.012, 0.05, 0.01, 0xe02020, [-0.588, 0.872, 0.196], { rz: -0.6 }),
    ring(0.065, 0.016, 8, 0xc8302a, [-0.6, 0.76, -0.19]),
    box(0.016, 0.12, 0.016, 0xc8302a, [-0.6, 0.76, -0.19]),
    ...SIDES.map((s) => boxBetween([0.275, 1.04, 0.19 * s], [0.348, 0.6, 0.19 * s], 0.025, 0.06, LEATHER)),
  ];
}

function steamArm(): Parts {
  // The elbow sits at 45 percent of the arm. Gears, hub and piston are counted from it, further
  // out in negative z so that they stand clear of the sleeve.
  const e = onOffArm(0.45);
  // The piston's thick and thin halves meet in this point; the thin one goes on to 78 percent of
  // the arm.
  const rod: Point3 = [e[0] + 0.02, e[1], e[2] - 0.08];
  const claws = (
    [
      [0.04, 0.02],
      [0, -0.03],
      [-0.045, 0.01],
    ] as const
  ).map(([dy, dz]) => {
    // A cone points up when made. The turn aims it along +x, out of the hand, and the later rz of
    // -0.25 lets the tip droop.
    const claw = conePrim(0.028, 0.13, 4).rotateZ(-RIGHT_ANGLE);
    const [x, y, z] = moved(OFF_HAND, 0.13, dy, dz);
    return coloredMesh(claw, DARK_BRASS, { x, y, z, rz: -0.25 });
  });
  // gearDisc returns geometry around the origin, so the gears are moved by hand. The small one is
  // turned before it is translated; in the other order it would swing around the origin and leave
  // the elbow.
  return tagLimb(LIMB_OFF_ARM, [
    coloredMesh(sphereZone(0.15, 7, 3, 0, RIGHT_ANGLE), BRASS, { y: 1.02, z: -0.33, rx: -0.55 }),
    gearDisc(0.085, 6, 0.04, BRASS).translate(e[0], e[1], e[2] - 0.11),
    ball(0.035, DARK_BRASS, moved(e, 0, 0, -0.13)),
    gearDisc(0.05, 5, 0.035, DARK_BRASS)
      .rotateZ(0.3)
      .translate(e[0] - 0.08, e[1] + 0.09, e[2] - 0.1),
    tubeBetween(onOffArm(0.52), onOffArm(0.92), 0.108, 0.1, BRASS, 6, true),
    tubeBetween(onOffArm(0.68), onOffArm(0.74), 0.113, 0.11, DARK_BRASS, 6, true),
    tubeBetween([-0.03, 0.98, -0.43], rod, 0.034, 0.03, DARK_BRASS, 5),
    tubeBetween(rod, moved(onOffArm(0.78), 0, 0, -0.1), 0.02, 0.02, PIPE, 4),
    ball(0.112, BRASS, OFF_HAND),
    ...claws,
  ]);
}

/**
 * Without lash this is just a moustache. With it, two locks hang beside the face, and a ponytail
 * with a bow sits behind the head, off the middle.
 */
function steamHair(lash: boolean): Parts {
  if (!lash) return moustache(HEAD_ANCHOR, -0.2, 0x7a4a24, 1.2, 0.55);
  const locks = SIDES.map((s) =>
    coloredMesh(spherePrim(0.09, 5, 3), GINGER, {
      ...headPoint(HEAD_ANCHOR, 0.28, 0.98 * s, -0.02),
      sx: 1,
      sy: 1.6,
      sz: 1,
    }),
  );
  return [...locks, ball(0.13, GINGER, [-0.46, 1.26, 0.1], { sx: 1, sy: 1.6, sz: 1 }), ...pinkBow([-0.47, 1.47, 0.1])];
}

function steamEngineer(color: number, lash = false): BodyBuild {
  const accent = engineerAccent(color);
  const shoulder: Point3 = [0, 1, SHOULDER_Z];
  // The rolled-up sleeve covers 50 to 60 percent of the weapon arm. The tuple type from `as const`
  // lets the two points be spread into the first two arguments of tubeBetween.
  const rolled = [lerpPoint(shoulder, WEAPON_HAND, 0.5), lerpPoint(shoulder, WEAPON_HAND, 0.6)] as const;
  // Scarf ends: three-sided cones turned upside down so the tips hang, spread to both sides of the
  // knot at z 0.04.
  const tails = SIDES.map((s) =>
    coloredMesh(conePrim(0.07, 0.2, 3).rotateX(Math.PI), accent, {
      x: 0.375,
      y: 0.91,
      z: 0.04 + 0.045 * s,
      rz: 0.2,
      rx: 0.15 * s,
    }),
  );
  // The soot spot is sunk by 0.015 and flattened to 0.3 along its outward axis, so a ball reads as
  // a smudge on the cheek.
  const soot = { ...headPoint(HEAD_ANCHOR, -0.18, 0.62, -0.015), sx: 0.3 };
  // The order of the list is free, since each entry is already placed and coloured, but the scarf
  // ring, its knot and the tails share one region and should be moved together.
  const p = [
    ...heroTorso(STEAM_TORSO),
    ...tagLimb(LIMB_WEAPON_ARM, [tubeBetween(...rolled, 0.112, 0.108, hexScale(0xe2d4b4, 0.86), 6, true)]),
    ...steamArm(),
    ring(0.3, 0.05, 10, accent, [0, 1.07, 0], FLAT),
    ball(0.06, hexScale(accent, 0.85), [0.33, 1.03, 0.04]),
    ...tails,
    ...SIDES.map((s) => box(0.1, 0.13, 0.1, LEATHER, [0.27, 0.42, 0.24 * s])),
    tubeBetween([0.28, 0.48, -0.24], [0.31, 0.68, -0.28], 0.022, 0.022, 0xe03030, 4),
    ...steamBoiler(),
    ...engineerFace(lash, 0xf0c090, 0x5a3418),
    coloredMesh(spherePrim(0.06, 5, 3), 0x6a5a50, soot),
    ...steamHair(lash),
    ...steamCap(),
  ];
  return { p, hands: { c: 0x5a3a22, s: 0xe2d4b4 } };
}

// Lightning

const COIL = 0xd0763a;
const DARK_COIL = 0x8a4a22;
const COAT = 0x26346a;
const STEEL = 0x34363c;
const PORCELAIN = 0xf0ece4;
const WHITE = 0xf2f2f6;
const PLUM = 0x3a2440;
/**
 * Strength is 1.9 unless a caller asks for another, as the goggle lenses do with 1.8.
 */
const cyan = (factor = 1.9): PartColor => ultraGlow(0x6adcff, factor);
const flash = (): PartColor => ultraGlow(0xd8f6ff, 2);

const TESLA_TORSO: TorsoOptions = {
  shirt: 0x2c3448,
  belly: 0xeef0f4,
  sleeve: COAT,
  pants: 0x262630,
  boots: 0x16161a,
  skin: 0xf6caa0,
  glove: 0x1e1e22,
  belt: 0x1a1a1e,
  buckle: COIL,
};

/**
 * Pairs of radius and height, from the waist to the neck. The first pair must fit the skirt, whose
 * upper radius is also 0.405 and whose upper edge lies at 0.21 + 0.15 = 0.36; otherwise the coat
 * splits at the waist.
 */
const COAT_PROFILE: Profile = [
  [0.405, 0.36],
  [0.405, 0.62],
  [0.385, 0.86],
  [0.345, 1.02],
  [0.26, 1.14],
];
/** Half of what the coat leaves open in front. */
const OPEN = 0.65;

function teslaCoat(accent: number): Parts {
  // The accent strips follow the coat's outline 0.006 further out, so they lie on the cloth and
  // not inside it.
  const edge: Profile = COAT_PROFILE.map(([radius, height]) => [radius + 0.006, height]);
  // The sweep starts at one side of the gap and leaves out twice OPEN, 1.3 radians or about 74
  // degrees, around the front. The coat above uses the same start and length, so both openings
  // line up.
  const skirt = openCylinderPrim(0.405, 0.5, 0.3, 10, FRONT + OPEN, TAU - 2 * OPEN);
  // Scaling changes a geometry in place, so the lining is made from a clone. It is slightly
  // narrower than the skirt, and the flipped winding turns its faces toward the legs.
  const lining = flipWinding(skirt.clone().scale(0.97, 1, 0.97));
  // The strips cover the angles from 0.65 to 0.74 on either side of the front, and 0.77 puts the
  // buttons right beside them.
  const buttons = SIDES.flatMap((s) =>
    [0.56, 0.74].map((y) => ball(0.026, COIL, [0.41 * Math.cos(0.77 * s), y, 0.41 * Math.sin(0.77 * s)])),
  );
  // Both strips are 0.09 wide and lie on the coat's side of the gap, which is why the second
  // starts that much earlier. Skirt and lining carry the robe tag; the upper coat stays untagged.
  return [
    lathePart(COAT_PROFILE, 10, COAT, {}, FRONT + OPEN, TAU - 2 * OPEN),
    lathePart(edge, 1, accent, {}, FRONT + OPEN, 0.09),
    lathePart(edge, 1, accent, {}, FRONT - OPEN - 0.09, 0.09),
    ...tagLimb(LIMB_ROBE, [coloredMesh(skirt, COAT, { y: 0.21 }), coloredMesh(lining, accent, { y: 0.21 })]),
    ...buttons,
  ];
}

/**
 * Four windings, each 0.075 high and 0.1 apart, let the steel core show between them. Odd ones are
 * darker. The sign of s picks the side.
 */
function coil(s: number): Parts {
  const [x, z] = [-0.6, 0.16 * s];
  return [
    coloredMesh(cylinderPrim(0.06, 0.06, 0.54, 6), STEEL, { x, y: 0.87, z }),
    ...[0.68, 0.78, 0.88, 0.98].map((y, k) =>
      coloredMesh(openCylinderPrim(0.09, 0.09, 0.075, 8), k % 2 ? DARK_COIL : COIL, { x, y, z }),
    ),
    ring(0.085, 0.035, 8, COIL, [x, 1.17, z], FLAT),
  ];
}

/**
 * The ends repeat the coils' x of -0.6 and z of 0.16 on either side, just above their top rings at
 * 1.17. If the coils move, these points have to move with them.
 */
const BETWEEN_COILS: readonly Point3[] = [
  [-0.6, 1.2, -0.16],
  [-0.56, 1.28, -0.08],
  [-0.62, 1.22, 0],
  [-0.57, 1.29, 0.07],
  [-0.6, 1.2, 0.16],
];
/**
 * Directions from the antenna's ball, whose lengths also set how far the bolts reach.
 */
const DISCHARGES: readonly Point3[] = [
  [0.1, 0.12, 0.2],
  [-0.12, 0.08, -0.22],
  [0.14, -0.05, -0.16],
  [-0.1, -0.06, 0.2],
];

function antenna(): Parts {
  const tip: Point3 = [-0.63, 2.33, 0];
  const o = moved(tip, 0, 0.04, 0);
  // A bolt runs from 0.35 to 1.6 times its direction, with the middle point pushed aside for the
  // kink. For the first direction the start is about 0.089 from the centre, just outside the ball
  // of 0.075, and the end offset is 0.16, 0.192 and 0.32.
  const bolts = DISCHARGES.flatMap(([x, y, z]) =>
    zigzagBolt(
      [
        moved(o, 0.35 * x, 0.35 * y, 0.35 * z),
        moved(o, 0.55 * x + 0.12 * z, 0.5 * y + 0.05, 0.5 * z - 0.2 * x),
        moved(o, 1.6 * x, 1.6 * y, 1.6 * z),
      ],
      0.013,
      cyan(),
    ),
  );
  // The mast leans back by 0.03 over its 1.43 of height, and the same slope gives x here: about
  // -0.614 at height 1.55. Without it the discs would sit off the rod.
  const insulators = [1.55, 1.9].map((y) =>
    coloredMesh(cylinderPrim(0.07, 0.07, 0.035, 6), PORCELAIN, { x: -0.6 - (0.03 * (y - 0.9)) / 1.43, y }),
  );
  return [
    tubeBetween([-0.6, 0.9, 0], tip, 0.034, 0.022, STEEL, 5),
    ...insulators,
    ball(0.075, COIL, o),
    ring(0.13, 0.016, 10, cyan(), o, { rx: RIGHT_ANGLE - 0.3 }),
    spark(0.06, flash(), moved(tip, 0, 0.13, 0), { sx: 1, sy: 1.6, sz: 1 }),
    ...bolts,
  ];
}

/**
 * The lower box forms a shelf behind the back on which the coils stand. The accent strip is 0.005
 * larger than the shelf in x and z, so its edge remains visible.
 */
const teslaPack = (accent: number): Parts => [
  box(0.16, 0.56, 0.5, STEEL, [-0.42, 0.84, 0]),
  box(0.3, 0.06, 0.52, STEEL, [-0.55, 0.56, 0]),
  box(0.305, 0.03, 0.525, accent, [-0.55, 0.6, 0]),
  ...SIDES.flatMap(coil),
  ...zigzagBolt(BETWEEN_COILS, 0.016, cyan()),
  ...antenna(),
];

/**
 * The copper sleeve tapers from 0.108 to 0.1, and the glowing bands are a little wider than it is
 * at their place, so they are not swallowed. The spark and the small bolt are counted from the
 * hand.
 */
function teslaArm(): Parts {
  const from = (dx: number, dy: number, dz: number): Point3 => moved(OFF_HAND, dx, dy, dz);
  return tagLimb(LIMB_OFF_ARM, [
    tubeBetween(onOffArm(0.55), onOffArm(0.9), 0.108, 0.1, COIL, 6, true),
    tubeBetween(onOffArm(0.6), onOffArm(0.65), 0.114, 0.113, cyan(), 6, true),
    tubeBetween(onOffArm(0.8), onOffArm(0.85), 0.11, 0.108, cyan(), 6, true),
    spark(0.05, flash(), from(0.12, 0.02, -0.02), { sx: 1.6 }),
    ...zigzagBolt([from(0.08, 0.05, 0), from(0.16, 0.11, -0.05), from(0.2, 0.06, -0.1)], 0.011, cyan()),
  ]);
}

/** Hair around the head that leaves the face free; `face` is half of that. */
const cap = (radius: number, down: number, face: number, color: number): BufferGeometry =>
  coloredMesh(sphereZone(radius, 8, 3, 0, down, Math.PI + face, TAU - 2 * face), color, { y: HEAD_ANCHOR.y });

/**
 * Angle up, angle to the side, and radius. The first four are mirrored pairs; the last, at pi,
 * sits at the back of the head.
 */
const TUFTS = [
  [0.15, 1.75, 0.13],
  [0.15, -1.75, 0.13],
  [0.5, 2.3, 0.14],
  [0.5, -2.3, 0.14],
  [0.35, Math.PI, 0.15],
] as const;
/**
 * Angle up and angle to the side. The uneven values behind keep the hair from looking regular.
 */
const SPIKES = [
  [0.95, 1.25],
  [0.95, -1.25],
  [1.1, Math.PI - 0.4],
  [0.75, Math.PI + 0.5],
] as const;

function teslaHair(accent: number, lash: boolean): Parts {
  if (!lash) {
    // The cone is first turned to point along +x, the direction that headPoint aims outward, so
    // the spikes stand away from the head.
    const spike = (up: number, side: number): BufferGeometry =>
      coloredMesh(conePrim(0.08, 0.22, 4).rotateZ(-RIGHT_ANGLE), WHITE, headPoint(HEAD_ANCHOR, up, side, 0.06));
    // The hair reaches 1.8 radians down from the crown, a little past the head's middle, and
    // leaves 0.9 to either side of the face bare. Tufts and spikes sit on top and break its smooth
    // outline.
    return [
      cap(0.47, 1.8, 0.9, WHITE),
      ...TUFTS.map(([up, side, r]) => coloredMesh(spherePrim(r, 5, 3), WHITE, headPoint(HEAD_ANCHOR, up, side, 0.03))),
      ...SPIKES.map(([up, side]) => spike(up, side)),
      ...moustache(HEAD_ANCHOR, -0.2, WHITE, 1.3, 0.6),
    ];
  }
  // With lash the plum cap comes down further and is joined by side locks, a bun held by an accent
  // ring, a spark and a bow. The moustache is left out.
  return [
    cap(0.465, 1.95, 1, PLUM),
    ...SIDES.map((s) => ball(0.085, PLUM, [0.2, 1.38, 0.37 * s], { sx: 1, sy: 2, sz: 1, rx: -0.15 * s })),
    ball(0.17, PLUM, [-0.26, 1.88, 0]),
    ring(0.12, 0.03, 6, accent, [-0.22, 1.8, 0], { rx: RIGHT_ANGLE, rz: 0.6 }),
    spark(0.05, flash(), [-0.2, 2.02, 0.08], { sx: 1, sy: 2.2, sz: 1, rz: -0.4 }),
    ...pinkBow([-0.4, 1.7, 0]),
  ];
}

function bowTie(accent: number): Parts {
  const wings = SIDES.map((s) => {
    // The sign of s turns the tip of either cone toward the knot, so the wide ends face outward
    // and form the wings.
    const wing = conePrim(0.075, 0.14, 4).rotateX(-s * RIGHT_ANGLE);
    return coloredMesh(wing, accent, { x: 0.3, y: 1.04, z: 0.08 * s, sx: 0.6 });
  });
  return [
    ball(0.055, hexScale(accent, 0.85), [0.3, 1.04, 0]),
    ...wings,
    ...SIDES.map((s) => box(0.02, 0.14, 0.05, accent, [0.35, 0.95, 0.03 * s], { rx: 0.2 * s, rz: -0.35 })),
  ];
}

function teslaEngineer(color: number, lash = false): BodyBuild {
  const accent = engineerAccent(color);
  // Frames are 0.08 long and centred at 0.04, which puts their back on the head and their front at
  // 0.08. The lens at 0.082 therefore shows in front.
  const goggles = [-0.3, 0.3].flatMap((a) => [
    barrel(0.105, 0.08, COIL, headPoint(HEAD_ANCHOR, 0.58, a, 0.04)),
    barrel(0.082, 0.01, cyan(1.8), headPoint(HEAD_ANCHOR, 0.58, a, 0.082)),
  ]);
  // The goggle strap is laid flat as a ring first and tilted afterwards by placeParts; as two
  // separate steps the tilt does not mix with the turn that flattens it. With lash the face gets
  // the plum of the hair in place of pale grey.
  const p = [
    ...heroTorso(TESLA_TORSO),
    ...teslaCoat(accent),
    ...bowTie(accent),
    ...teslaArm(),
    ...teslaPack(accent),
    ...engineerFace(lash, 0xf6caa0, lash ? PLUM : 0xd8d8de, { brow: -0.2, browLift: [-0.15, -0.15] }),
    ...placeParts([ring(0.435, 0.026, 12, 0x2a2224, [0, 0, 0], FLAT)], { y: 1.62, rz: 0.12 }),
    ...goggles,
    coloredMesh(boxPrim(0.03, 0.03, 0.08), DARK_COIL, headPoint(HEAD_ANCHOR, 0.58, 0, 0.04)),
    ...teslaHair(accent, lash),
  ];
  return { p, hands: { c: 0x1e1e22, s: COAT } };
}

/**
 * Both entries share the builder signature of colour and optional lash flag, so a caller can use
 * them without knowing which skin it holds.
 */
export const ENGINEER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'engineer.steam': steamEngineer,
  'engineer.tesla': teslaEngineer,
};

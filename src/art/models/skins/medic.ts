/*
 * Builds two alternative bodies for the medic as flat lists of coloured meshes: a field surgeon or
 * nurse, and a winged healer. Small makers wrap primitives in a colour and a placement, part
 * functions build a garment or feature from them, and the two body builders join the results.
 * Front is +x and up is +y, while a side factor of 1 or -1 picks a side along z. The lash flag
 * passes through the builders and switches hair, face and, in the field, the coat.
 */
import { type BufferGeometry, Matrix4, OctahedronGeometry, TorusGeometry, Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { heroFace, moustache } from '../heroes/body';
import { flipWinding } from '../heroes/cloth';
import {
  AUBURN,
  BRASS,
  crossPlanes,
  GLOVE,
  LEATHER,
  MEDIC_COAT_PROFILE,
  medicAccent,
  medicFace,
  RED,
  TUBING,
  WHITE,
} from '../heroes/medic';
import {
  type BodyBuild,
  type BodyBuilder,
  boxBetween,
  HEAD_ANCHOR,
  hairBow,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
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
  surfacePointArray,
  tagLimb,
  tubeBetween,
} from '../kit';
import { FLAT } from './kit';

/** The medic as a field surgeon with a red cross on every side, and as a healer with wings and a halo. */

const FRONT = RIGHT_ANGLE;

const legOf = (side: number): number => (side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG);
const skinOf = (lash: boolean): number => (lash ? 0xfccfa4 : 0xffd6a8);
const box = (w: number, h: number, d: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(boxPrim(w, h, d), color, at);
const ball = (r: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(r < 0.06 ? spherePrim(r, 4, 3) : spherePrim(r, 6, 4), color, at);
const drum = (top: number, bottom: number, height: number, segments: number, color: PartColor, y: number) =>
  coloredMesh(openCylinderPrim(top, bottom, height, segments), color, { y });
/** Looks along +x. */
const disc = (r: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(cylinderPrim(r, r, 0.006, 8).rotateZ(RIGHT_ANGLE), color, at);

/** Hair around the head that leaves `face` radians free on both sides of the front. */
const hairCap = (radius: number, rows: number, down: number, face: number, color: number): BufferGeometry =>
  coloredMesh(sphereZone(radius, 8, rows, 0, down, Math.PI + face, TAU - 2 * face), color, { y: HEAD_ANCHOR.y });
const sideLocks = (color: number, y: number, stretch: number): Parts =>
  SIDES.map((s) => ball(0.085, color, { x: 0.2, y, z: 0.37 * s, sx: 1, sy: stretch, sz: 1, rx: -0.15 * s }));
const nurseBow = (up: number, side: number, out: number): Parts =>
  hairBow(surfacePointArray(HEAD_ANCHOR, up, side, out), side, 0xd23a78, 0xff5a9a);

/** Both arms, each from its shoulder to its hand. */
const onArms = (make: (shoulder: Point3, hand: Point3) => Parts): Parts =>
  SIDES.flatMap((s) =>
    tagLimb(s > 0 ? LIMB_WEAPON_ARM : LIMB_OFF_ARM, make([0, 1, SHOULDER_Z * s], s > 0 ? WEAPON_HAND : OFF_HAND)),
  );
const placed = ([x, y, z]: Point3): Placement => ({ x, y, z });

// Field

const KHAKI = 0xc0aa78;
const DARK_KHAKI = 0x8e7a52;
const OLIVE = 0x5e6a3a;
const DARK_OLIVE = 0x46502c;
const HELMET = 0x6b6e3e;
const BOOTS = 0x4a2e1a;
const GREY = 0xdedad4;

/** A red cross that looks forward, or backward with a positive turn. */
const standingCross = (length: number, width: number, color: PartColor, at: Placement, turn = -RIGHT_ANGLE) =>
  crossPlanes(length, width, color, { ...at, rz: turn });

/** Faces a normal, one arm along `along`. */
function orientedCross(length: number, width: number, color: PartColor, at: Point3, normal: Vector3, along: Vector3) {
  // The part of the direction that runs along the normal is removed, so the two need not be
  // perpendicular. They must not be parallel, or nothing is left and the cross collapses.
  const up = normal.clone().normalize();
  const x = along.clone().addScaledVector(up, -along.dot(up)).normalize();
  // The cross faces +y as built, so the normal becomes the y column. Taking x cross y as the third
  // keeps the basis right-handed; a mirrored one would turn the faces inward.
  const basis = new Matrix4().makeBasis(x, up, x.clone().cross(up)).setPosition(...at);
  return crossPlanes(length, width, color, {}).applyMatrix4(basis);
}

/**
 * Built around an origin at the brim and moved onto the head by fieldSurgeon. The top patch ends
 * at 0.28 + 0.002 = 0.282, so the cross at 0.286 clears it and the two don't flicker.
 */
function fieldHelmet(): Parts {
  const dome = [
    [0.54, 0],
    [0.46, 0.025],
    [0.43, 0.05],
    [0.42, 0.12],
    [0.36, 0.2],
    [0.22, 0.262],
    [0, 0.278],
  ] as const;
  // The brim needs a second surface for the view from below, where the dome's faces point away;
  // its winding is flipped for that.
  const under = lathePart(
    [
      [0.54, -0.006],
      [0.43, 0.044],
    ],
    10,
    hexScale(HELMET, 0.7),
  );
  return [
    lathePart(dome, 10, HELMET),
    flipWinding(under),
    coloredMesh(cylinderPrim(0.15, 0.15, 0.004, 8), WHITE, { y: 0.28 }),
    crossPlanes(0.24, 0.075, RED, { y: 0.286 }),
    disc(0.075, WHITE, { x: 0.418, y: 0.135, rz: 0.4 }),
    standingCross(0.11, 0.035, RED, { x: 0.424, y: 0.137 }, -RIGHT_ANGLE + 0.4),
  ];
}

/**
 * The bag is 0.2 deep around x -0.47, so its rear face is at -0.57. The disc at -0.573 and the
 * cross at -0.578 each lie a little further out.
 */
function fieldPack(): Parts {
  const straps = SIDES.flatMap((s) => {
    const t = 0.22 * s;
    const path: Point3[] = [
      [-0.37, 0.95, t],
      [-0.05, 1.1, 1.1 * t],
      [0.27, 0.99, t],
      [0.335, 0.54, 0.92 * t],
    ];
    // Dropping the first point shifts the indices by one, so path[i] is the point before this one.
    // Four points give three boxes per strap.
    return path.slice(1).map((to, i) => boxBetween(path[i] as Point3, to, 0.025, 0.06, LEATHER));
  });
  return [
    box(0.2, 0.4, 0.42, KHAKI, { x: -0.47, y: 0.76 }),
    box(0.22, 0.1, 0.44, DARK_KHAKI, { x: -0.47, y: 0.93 }),
    disc(0.11, WHITE, { x: -0.573, y: 0.74 }),
    standingCross(0.16, 0.05, RED, { x: -0.578, y: 0.74 }, RIGHT_ANGLE),
    coloredMesh(cylinderPrim(0.075, 0.075, 0.5, 6), OLIVE, { x: -0.48, y: 1.05, ...FLAT }),
    ...SIDES.map((s) =>
      coloredMesh(openCylinderPrim(0.08, 0.08, 0.03, 6), LEATHER, { x: -0.48, y: 1.05, z: 0.15 * s, ...FLAT }),
    ),
    ...straps,
  ];
}

function fieldLegs(lash: boolean): Parts {
  return SIDES.flatMap((s) => {
    const z = 0.17 * s;
    return tagLimb(legOf(s), [
      tubeBetween([0.02, 0.18, z], [0, 0.46, 0.9 * z], 0.095, 0.105, lash ? DARK_OLIVE : DARK_KHAKI, 6, true),
      coloredMesh(openCylinderPrim(0.114, 0.11, 0.13, 6), OLIVE, { x: 0.02, y: 0.205, z }),
      coloredMesh(openCylinderPrim(0.118, 0.114, 0.09, 6), BOOTS, { x: 0.02, y: 0.11, z }),
      coloredMesh(spherePrim(0.14, 6, 3), BOOTS, { x: 0.09, y: 0.075, z, sx: 1.5, sy: 0.65, sz: 1 }),
    ]);
  });
}

/** Closed under an apron. */
function nurseCoat(): Parts {
  // The apron lies just outside the skirt, 0.372 to 0.545 against 0.36 to 0.53, and carries the
  // same robe tag so that it goes with the cloth beneath. Bib and apron start half their width
  // before FRONT, which centres them.
  const bib = [
    [0.384, 0.545],
    [0.392, 0.62],
    [0.396, 0.76],
    [0.378, 0.9],
  ] as const;
  const apron = openCylinderPrim(0.372, 0.545, 0.3, 5, FRONT - 0.75, 1.5);
  return [
    lathePart(MEDIC_COAT_PROFILE, 10, KHAKI),
    lathePart(bib, 5, WHITE, {}, FRONT - 0.6, 1.2),
    standingCross(0.12, 0.04, RED, { x: 0.4, y: 0.78 }, -RIGHT_ANGLE - 0.02),
    ...tagLimb(LIMB_ROBE, [drum(0.36, 0.53, 0.32, 11, KHAKI, 0.35), coloredMesh(apron, WHITE, { y: 0.36 })]),
  ];
}

/** Open over a shirt. */
function surgeonCoat(): Parts {
  // The shirt is the coat's profile pulled in by 0.022. The coat leaves 0.42 radians open on
  // either side of the front and the shirt reaches 0.62, so 0.2 is tucked under each edge.
  const shirt = MEDIC_COAT_PROFILE.map(([radius, height]) => [radius - 0.022, height] as const);
  const skirt = openCylinderPrim(0.37, 0.47, 0.3, 10, FRONT + 0.5, TAU - 1);
  // The inside of the skirt shows through the opening, so it gets its own inward-facing surface.
  // Scaling changes a geometry in place, hence the clone.
  const lining = flipWinding(skirt.clone().scale(0.97, 1, 0.97));
  return [
    drum(0.3, 0.27, 0.14, 8, DARK_OLIVE, 0.46),
    lathePart(MEDIC_COAT_PROFILE, 10, KHAKI, {}, FRONT + 0.42, TAU - 0.84),
    lathePart(shirt, 3, OLIVE, {}, FRONT - 0.62, 1.24),
    ...tagLimb(LIMB_ROBE, [coloredMesh(skirt, KHAKI, { y: 0.36 }), coloredMesh(lining, DARK_KHAKI, { y: 0.36 })]),
    ...SIDES.map((s) => box(0.02, 0.12, 0.13, DARK_KHAKI, headPoint({ y: 0.62, r: 0.37 }, 0, 0.85 * s, 0.004))),
    box(0.02, 0.1, 0.1, DARK_KHAKI, headPoint({ y: 0.86, r: 0.365 }, 0.05, -0.72, 0.006)),
  ];
}

function fieldBelt(): Parts {
  // A sphere at the hip lets headPoint place things around the belt by two angles and a distance
  // outward.
  const hip = { y: 0.45, r: 0.41 };
  const rolls = [-0.62, -1.02, 0.62].flatMap((a) => [
    coloredMesh(cylinderPrim(0.05, 0.05, 0.13, 6).rotateX(RIGHT_ANGLE), WHITE, headPoint(hip, -0.03, a, 0.03)),
    box(0.016, 0.115, 0.026, LEATHER, headPoint(hip, -0.03, a, 0.082)),
  ]);
  // Half of the red pouch's 0.07 thickness plus 0.002, which puts the cross just off its face. Its
  // rz is added to the quarter turn below because standingCross replaces the rz it gets.
  const badge = headPoint(hip, -0.03, 1.05, 0.037);
  return [
    drum(0.382, 0.382, 0.075, 10, LEATHER, 0.5),
    box(0.04, 0.09, 0.11, BRASS, { x: 0.385, y: 0.5 }),
    ...SIDES.map((s) => box(0.07, 0.13, 0.12, DARK_KHAKI, headPoint(hip, 0, 1.75 * s))),
    box(0.07, 0.13, 0.12, RED, headPoint(hip, 0, 1.05)),
    box(0.08, 0.045, 0.13, hexScale(RED, 0.78), headPoint(hip, 0.12, 1.05, 0.008)),
    standingCross(0.07, 0.022, WHITE, badge, (badge.rz ?? 0) - RIGHT_ANGLE),
    ...rolls,
    coloredMesh(cylinderPrim(0.03, 0.03, 0.11, 4), ultraGlow(0x5cf07a, 1.7), headPoint(hip, 0.05, -0.3, 0.02)),
  ];
}

function fieldArms(): Parts {
  const sleeves = onArms((shoulder, hand) => [
    ball(0.1, KHAKI, placed(shoulder)),
    tubeBetween(shoulder, hand, 0.09, 0.084, KHAKI, 6, true),
    tubeBetween(lerpPoint(shoulder, hand, 0.74), lerpPoint(shoulder, hand, 0.9), 0.097, 0.095, DARK_KHAKI, 6, true),
    ball(0.1, GLOVE, placed(hand)),
  ]);
  // Repeats the shoulder that onArms uses for the off arm. The two have to agree, or the armband
  // leaves the sleeve.
  const shoulder: Point3 = [0, 1, -SHOULDER_Z];
  const along = new Vector3(...OFF_HAND).sub(new Vector3(...shoulder));
  // Points sideways, then loses its part along the arm to become perpendicular to the sleeve. The
  // squared length is divided out because the arm vector isn't a unit vector.
  const out = new Vector3(0, 0, -1);
  out.addScaledVector(along, -out.dot(along) / along.lengthSq()).normalize();
  // The middle of the band, where its radius is 0.1, so 0.104 leaves the cross 0.004 clear.
  const on = new Vector3(...lerpPoint(shoulder, OFF_HAND, 0.27)).addScaledVector(out, 0.104);
  const band = [lerpPoint(shoulder, OFF_HAND, 0.18), lerpPoint(shoulder, OFF_HAND, 0.36)] as const;
  return [
    ...sleeves,
    ...SIDES.map((s) => box(0.17, 0.025, 0.07, DARK_KHAKI, { x: -0.01, y: 1.095, z: 0.27 * s, rx: -0.35 * s })),
    ...tagLimb(LIMB_OFF_ARM, [
      tubeBetween(...band, 0.101, 0.099, WHITE, 6, true),
      orientedCross(0.085, 0.028, RED, [on.x, on.y, on.z], out, along),
    ]),
  ];
}

function scarf(accent: number): Parts {
  // Cones point up, so half a turn is baked in to hang the tails tip down; the placement then
  // swings the tips forward.
  const tails = SIDES.map((s) =>
    coloredMesh(conePrim(0.065, 0.16, 3).rotateX(Math.PI), accent, {
      x: 0.33,
      y: 0.91,
      z: 0.04 * s,
      rz: 0.3,
      rx: 0.15 * s,
    }),
  );
  return [
    coloredMesh(new TorusGeometry(0.27, 0.045, 3, 10), accent, { y: 1.04, ...FLAT }),
    ball(0.05, hexScale(accent, 0.85), { x: 0.29, y: 1 }),
    ...tails,
  ];
}

const stethoscope = (): Parts => [
  tubeBetween([0.22, 1.01, 0.15], [0.4, 0.92, 0.16], 0.018, 0.018, TUBING, 4, true),
  tubeBetween([0.4, 0.92, 0.16], [0.43, 0.8, 0.17], 0.018, 0.018, TUBING, 4, true),
  coloredMesh(cylinderPrim(0.05, 0.05, 0.028, 7).rotateZ(RIGHT_ANGLE), 0xd2dae2, { x: 0.44, y: 0.77, z: 0.17 }),
  tubeBetween([0.22, 1.01, -0.15], [0.36, 0.93, -0.19], 0.018, 0.016, TUBING, 4),
];

function fieldHair(accent: number, lash: boolean): Parts {
  if (!lash) {
    const fringe = sphereZone(0.455, 8, 2, 0.62, 1.05, Math.PI + 1.3, TAU - 2.6);
    return [
      coloredMesh(fringe, GREY, { y: HEAD_ANCHOR.y, sx: 1, sy: 1.02, sz: 1 }),
      ...SIDES.map((s) => coloredMesh(spherePrim(0.11, 5, 3), GREY, { x: -0.04, y: 1.48, z: 0.4 * s, sx: 0.8 })),
    ];
  }
  // The torus has its hole along z; the quarter turn around y points it along x, so it circles the
  // bun where it meets the head.
  return [
    hairCap(0.44, 4, 1.95, 1.15, AUBURN),
    ...sideLocks(AUBURN, 1.4, 2),
    ball(0.16, AUBURN, { x: -0.47, y: 1.3 }),
    coloredMesh(new TorusGeometry(0.1, 0.028, 3, 6), accent, { x: -0.38, y: 1.31, ry: RIGHT_ANGLE }),
    ...nurseBow(-0.05, 0.8 * Math.PI, 0.1),
  ];
}

const bareHead = (lash: boolean): BufferGeometry =>
  coloredMesh(spherePrim(HEAD_ANCHOR.r, 10, 7), skinOf(lash), { y: HEAD_ANCHOR.y });

/**
 * The accent is worked out once so that scarf and hair ring match. The hand colours repeat the
 * glove and sleeve colours of fieldArms and have to change with them.
 */
function fieldSurgeon(color: number, lash = false): BodyBuild {
  const accent = medicAccent(color);
  const p = [
    ...fieldLegs(lash),
    ...(lash ? nurseCoat() : surgeonCoat()),
    ...fieldBelt(),
    ...fieldPack(),
    ...fieldArms(),
    ...scarf(accent),
    ...stethoscope(),
    bareHead(lash),
    ...medicFace(lash),
    ...fieldHair(accent, lash),
    ...placeParts(fieldHelmet(), { x: -0.03, y: 1.6, rz: 0.12 }),
  ];
  return { p, hands: { c: GLOVE, s: KHAKI } };
}

// Angel

const ROBE = 0xfdfbf6;
const GOLD = 0xf2c440;
const DARK_GOLD = 0xc8962a;
const HAIR = 0xf0c868;
const halo = (): PartColor => ultraGlow(0xffe07a, 1.9);

/** Built at its root, pointing up and to its side. */
function angelWing(s: number): Parts {
  const edge = (f: number): Point3 => [0, 0.1 + 0.68 * f, s * (0.05 + 0.6 * f)];
  // A unit sphere squashed into a blade along y, with size giving half its length, width and
  // thickness. The angle turns +y into the direction (dy, dz), whose length doesn't matter here.
  const feather = ([x, y, z]: Point3, dy: number, dz: number, size: Point3, color: number): BufferGeometry =>
    coloredMesh(spherePrim(1, 6, 3), color, { x, y, z, sx: size[2], sy: size[0], sz: size[1], rx: Math.atan2(dz, dy) });
  // Down and outward, about (-0.93, 0.37) on the positive side. Unit length matters, since the
  // pair also shifts the feathers.
  const [dy, dz] = [-1 / Math.hypot(1, 0.4), (0.4 * s) / Math.hypot(1, 0.4)];
  // Each centre is 0.85 of the half length from the rim, so the blade's upper end overlaps it: at
  // f = 1 that is 0.289 of 0.34. Each next feather steps 0.01 back, which keeps the blades off one
  // plane.
  const flight = [0.3, 0.55, 0.8, 1].map((f, j) => {
    const [x, y, z] = edge(f);
    const length = 0.2 + 0.14 * f;
    const tip = [0xf0ece2, 0xe2dccc, 0xf0ece2, 0xf6e2a0][j] ?? WHITE;
    return feather([x - 0.01 * j, y + 0.85 * length * dy, z + 0.85 * length * dz], dy, dz, [length, 0.085, 0.035], tip);
  });
  const coverts = [0.25, 0.6].map((f) => {
    const [x, y, z] = edge(f);
    return feather([x + 0.012, y - 0.1, z + 0.02 * s], -0.6, 0.5 * s, [0.17, 0.1, 0.042], 0xffffff);
  });
  return [feather(edge(0.5), 0.68, 0.6 * s, [0.48, 0.13, 0.05], 0xffffff), ...coverts, ...flight];
}

function angelRobe(accent: number): Parts {
  const strip = openCylinderPrim(0.358, 0.528, 0.6, 2, FRONT - 0.13, 0.26);
  const tassels = [-0.05, -0.12].flatMap((z) => [
    tubeBetween([0.4, 0.53, -0.08], [0.45, 0.28, z], 0.016, 0.014, GOLD, 4),
    coloredMesh(conePrim(0.035, 0.08, 4), DARK_GOLD, { x: 0.452, y: 0.25, z }),
  ]);
  const yoke = [
    [0.326, 0.985],
    [0.25, 1.09],
  ] as const;
  // Each band is split at y 0.72: the lower box is tagged as robe, the upper stays with the body.
  // Both end at the same joint, so no gap shows at rest.
  const stole = SIDES.flatMap((s) => [
    boxBetween([0.2, 1.06, 0.15 * s], [0.37, 0.72, 0.14 * s], 0.02, 0.09, accent),
    ...tagLimb(LIMB_ROBE, [
      boxBetween([0.37, 0.72, 0.14 * s], [0.475, 0.2, 0.13 * s], 0.02, 0.09, accent),
      box(0.03, 0.05, 0.1, GOLD, { x: 0.48, y: 0.16, z: 0.13 * s }),
    ]),
  ]);
  return [
    ...SIDES.flatMap((s) =>
      tagLimb(legOf(s), [
        coloredMesh(spherePrim(0.14, 6, 3), 0xd8a850, { x: 0.3, y: 0.08, z: 0.17 * s, sx: 1.5, sy: 0.7, sz: 1 }),
      ]),
    ),
    ...tagLimb(LIMB_ROBE, [
      drum(0.35, 0.52, 0.6, 12, ROBE, 0.36),
      drum(0.523, 0.528, 0.05, 12, GOLD, 0.085),
      coloredMesh(strip, GOLD, { y: 0.362 }),
      ...tassels,
    ]),
    lathePart(MEDIC_COAT_PROFILE, 10, ROBE),
    lathePart(yoke, 10, GOLD),
    coloredMesh(new TorusGeometry(0.37, 0.03, 3, 10), GOLD, { y: 0.55, ...FLAT }),
    ball(0.045, DARK_GOLD, { x: 0.39, y: 0.54, z: -0.08 }),
    ...stole,
    standingCross(0.16, 0.05, ultraGlow(0xffe07a, 1.6), { x: 0.38, y: 0.84 }, -RIGHT_ANGLE + 0.05),
  ];
}

/**
 * The two sleeve tubes overlap between 0.48 and 0.52 of the arm, which hides the joint. The second
 * flares to 0.17, so the gold hem at 0.176 stays outside it.
 */
const angelArms = (skin: number): Parts =>
  onArms((shoulder, hand) => {
    const on = (f: number): Point3 => lerpPoint(shoulder, hand, f);
    return [
      ball(0.1, ROBE, placed(shoulder)),
      tubeBetween(shoulder, on(0.52), 0.09, 0.1, ROBE, 6, true),
      tubeBetween(on(0.48), on(0.9), 0.1, 0.17, 0xeee8dc, 7),
      tubeBetween(on(0.86), on(0.91), 0.176, 0.178, GOLD, 7, true),
      ball(0.1, skin, placed(hand)),
    ];
  });

/**
 * Angles up and around the head in radians, with a side of 0 at the front. Off the centre line the
 * curls come in mirrored pairs.
 */
const CURLS = [
  [0.98, 0],
  [0.95, 0.5],
  [0.95, -0.5],
  [0.72, 1.15],
  [0.72, -1.15],
  [0.38, 1.72],
  [0.38, -1.72],
  [0.62, Math.PI - 0.6],
  [0.62, Math.PI + 0.6],
  [1.2, Math.PI],
] as const;

function angelHair(lash: boolean): Parts {
  if (!lash) {
    const curls = CURLS.map(([up, side]) => {
      const light = up > 0.9 || Math.abs(side) < 1;
      const at = headPoint(HEAD_ANCHOR, up, side, 0.015);
      return coloredMesh(spherePrim(0.11, 5, 3), light ? HAIR : hexScale(HAIR, 0.92), at);
    });
    return [hairCap(0.45, 3, 1.65, 1.2, HAIR), ...curls];
  }
  return [
    hairCap(0.445, 4, 2, 1.15, HAIR),
    tubeBetween([-0.3, 1.4, 0], [-0.44, 0.8, 0], 0.3, 0.2, hexScale(HAIR, 0.94), 8),
    ...sideLocks(HAIR, 1.36, 2.3),
    ...nurseBow(0.08, 0.82 * Math.PI, 0.13),
  ];
}

function angelFace(lash: boolean): Parts {
  const face = heroFace(HEAD_ANCHOR, {
    eye: lash ? 0.105 : 0.098,
    pupil: lash ? 0x3a4a22 : 0x1a2236,
    lash,
    skin: skinOf(lash),
    brow: 0.18,
    browC: lash ? 0xb8862a : 0xd8a848,
    noseUp: -0.07,
    cheek: true,
    mouthUp: lash ? -0.33 : -0.37,
    mouthW: lash ? 0.085 : 0.095,
  });
  return lash ? face : [...face, ...moustache(HEAD_ANCHOR, -0.21, 0xe8c068)];
}

function haloParts(): Parts {
  // The ring's tilt of 0.25 lifts its front, by 0.4 * sin(0.25) or about 0.1 at the sparkles'
  // radius, and the cosine term follows that slope. The odd and even offsets stagger them: the
  // first, at angle 0.4, ends at y 2.132.
  const sparkles = [0, 1, 2, 3].map((k) => {
    const w = (k / 4) * TAU + 0.4;
    const y = 2.06 + 0.1 * Math.cos(w) + (k % 2 ? 0.08 : -0.02);
    const at = { x: -0.06 + 0.4 * Math.cos(w), y, z: 0.4 * Math.sin(w), sx: 1, sy: 1.8, sz: 1 };
    return coloredMesh(new OctahedronGeometry(0.032), halo(), at);
  });
  const ring = new TorusGeometry(0.28, 0.035, 3, 16).rotateX(RIGHT_ANGLE);
  return [coloredMesh(ring, halo(), { x: -0.06, y: 2.06, rz: 0.25 }), ...sparkles];
}

/**
 * Wings are built at their root and set behind the shoulders here. The turn around y takes the
 * sign of the side, so that both sweep back.
 */
function angelHealer(color: number, lash = false): BodyBuild {
  const skin = skinOf(lash);
  const p = [
    ...angelRobe(medicAccent(color)),
    ...angelArms(skin),
    ...SIDES.flatMap((s) =>
      placeParts(angelWing(s), { x: -0.34, y: 1, z: 0.12 * s, rz: 0.25, ry: -0.35 * s, s: 1.15 }),
    ),
    bareHead(lash),
    ...angelFace(lash),
    ...angelHair(lash),
    ...haloParts(),
  ];
  return { p, hands: { c: skin, s: ROBE } };
}

export const MEDIC_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'medic.field': fieldSurgeon,
  'medic.angel': angelHealer,
};

/*
 * Builds two berserker bodies, one under a wolf's head and one under a dragon's skull, as lists of
 * coloured geometries with x to the front and z to the sides. Both start from the same base of
 * skin, hands, belt and strap, which takes what differs as a few colours, and then add boots,
 * face, hair and a shell over the crown. That shell, its rim and the beasts' features rely on
 * shared heights, so a change to one of these moves both costumes. Paired parts are made by
 * passing in the sign of z.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import {
  berserkerBeard,
  berserkerBraids,
  berserkerFace,
  berserkerHair,
  berserkerTrim,
  capPoint,
  LEATHER,
  OFF_HAND,
  SKIN,
  STEEL,
} from '../heroes/berserker';
import { alongX, at, cuffedHand, eggShell, eggSpot, finePath } from '../heroes/egg';
import { type BodyBuild, type BodyBuilder, EGG_HAND, LIMB_FEET, openCylinderPrim, ultraGlow } from '../heroes/parts';
import { bodyRadiusAt, flatPolygon, heightRamp, pathStrip, ringPoint } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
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
import { shadeByHeight } from '../vertexkit';
import { FLAT, orientedBlade } from './kit';

/** The berserker under the head of a wolf, and under the skull of a dragon. */

const IRON = 0x7c828c;
const FANG = 0xfaf6ea;
/** Hood and helm end on the shoulders, at this polar angle of the body; there it has this height and radius. */
const RIM = 0.92;
/**
 * Written out, not computed from RIM: whoever moves RIM has to work out this and SHOULDER_R again,
 * or the rim ring leaves the shell's edge and the shading starts at the wrong height.
 */
const SHOULDER_Y = 1.2162;
const SHOULDER_R = 0.4774;
/** They grow lighter from the shoulders up to the crown. */
const CROWN_Y = 1.52;
/** Muzzle, brows and eyes of both beasts lie over the forehead; the fangs hang from the muzzle. */
const MUZZLE: Point3 = [0.6, 1.25, 0];
const FANG_Y = 1.17;
const EYE_Y = 1.37;
/** A foot's distance from the middle. */
const FOOT_Z = 0.25;

/**
 * The belt is 0.1 tall around this height, from 0.28 to 0.38. Its two radii are read from the body
 * at those written-out ends, so all three numbers change together.
 */
const BELT_Y = 0.33;

/**
 * What differs between the beasts in the shared base. The gem is a PartColor so that it can glow;
 * cuff and buckle are plain hex colours.
 */
interface Gear {
  readonly cuff: number;
  readonly buckle: number;
  readonly gem: PartColor;
}

/** Across the chest, from a shoulder down to the belt: how far up on the body, and how far around it. */
const STRAP = [
  [0.12, -1.25],
  [-0.12, -0.95],
  [-0.38, -0.55],
  [-0.6, -0.05],
  [-0.72, 0.45],
  [-0.78, 0.95],
] as const;

/** Where the strap's buckle sits. */
const buckleSpot = (off: number): Placement => eggSpot(-0.1, -0.88, off);

/** A unit ball pressed into shape. */
const lump = (color: PartColor, place: Point3, [sx, sy, sz]: Point3, turn: Placement = {}): BufferGeometry =>
  coloredMesh(spherePrim(1, 7, 4), color, at(place, { sx, sy, sz, ...turn }));
/**
 * Turned tip down and set so that 0.15 of its length stays above FANG_Y and 0.85 hangs below: a
 * length of 0.12 reaches from 1.188 to 1.068.
 */
const fang = (length: number, x: number, z: number): BufferGeometry =>
  coloredMesh(conePrim(0.022, length, 3).rotateX(Math.PI), FANG, { x, y: FANG_Y - 0.35 * length, z });

function berserkerBase(color: number, { cuff, buckle, gem }: Gear): Parts {
  const trim = berserkerTrim(color);
  // The belt's knot, with its two ends.
  const [x, , z] = ringPoint(BELT_Y, -2, 0.03);
  // The skin starts at polar angle 0.78 because the shell covers the crown down to 0.92; the
  // overlap of 0.14 closes the seam. The knot hangs at azimuth -2 and is turned by ry = 2, since a
  // positive turn about y moves +x toward -z. Strap, buckle and gem are stacked by clearance,
  // 0.02, 0.035 and 0.055, so each shows above the one beneath.
  return [
    eggShell(0.58, [12, 6], SKIN, [0.78, Math.PI]),
    ...cuffedHand(EGG_HAND, SKIN, cuff),
    ...cuffedHand(OFF_HAND, SKIN, cuff),
    coloredMesh(openCylinderPrim(bodyRadiusAt(0.38, 0.018), bodyRadiusAt(0.28, 0.018), 0.1, 14), trim, { y: BELT_Y }),
    coloredMesh(boxPrim(0.05, 0.2, 0.09), trim, { x, y: 0.22, z, ry: 2, rz: 0.15 }),
    coloredMesh(boxPrim(0.05, 0.16, 0.08), hexScale(trim, 0.8), { x: x + 0.05, y: 0.24, z: z - 0.03, ry: 2, rz: -0.2 }),
    pathStrip(finePath(STRAP, 16), 0.055, 0.02, LEATHER),
    coloredMesh(alongX(cylinderPrim(0.065, 0.065, 0.03, 8)), buckle, buckleSpot(0.035)),
    coloredMesh(spherePrim(0.03, 4, 2), gem, { ...buckleSpot(0.055), sx: 0.6 }),
  ];
}

const boot = (side: number, color: number): BufferGeometry =>
  coloredMesh(spherePrim(0.17, 6, 3), color, { x: 0.1, y: 0.08, z: FOOT_Z * side, sx: 1.45, sy: 0.6, sz: 1 });
/** Covers the crown down to the shoulders; `low` and `high` shade its two ends. */
const helmShell = (color: number, segments: readonly [number, number], low: number, high: number): BufferGeometry =>
  heightRamp(eggShell(0.6, segments, color, [0, RIM]), SHOULDER_Y, CROWN_Y, low, high);
const rimRing = (radius: number, tube: number, color: number): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 3, 12).scale(1, 1, 1.15), color, { y: SHOULDER_Y, ...FLAT });

// Wolf

/** War paint, which also glows in the wolf's eyes. */
const PAINT = 0x7fd8ff;
const FROST = 0xe4ecf4;
const FUR = 0x8a929c;
const BROW = 0x9ca2aa;
const NOSE = 0x1a1416;
const INNER_EAR = 0x5a3e46;
const PELT = 0x646c78;
/** In beard and braids. */
const RING = 0xb8c4d0;

const furFinish = (part: BufferGeometry): BufferGeometry => shadeByHeight(part, 0.2, -10);

/**
 * The nose sits at the muzzle's front end, 0.6 + 0.22 = 0.82. The eyes' centres lie just under the
 * surface of the brow, so a small shift of either can bury them.
 */
function wolfHead(): Parts {
  const paint = ultraGlow(PAINT, 1.5);
  return [
    lump(FUR, MUZZLE, [0.22, 0.1, 0.14]),
    lump(BROW, [0.45, 1.32, 0], [0.18, 0.09, 0.15]),
    coloredMesh(spherePrim(0.05, 5, 3), NOSE, { x: 0.82, y: 1.28, sx: 0.8 }),
    ...SIDES.flatMap((side) => [
      fang(0.08, 0.74, 0.05 * side),
      fang(0.06, 0.64, 0.1 * side),
      coloredMesh(spherePrim(0.035, 4, 2), paint, { x: 0.47, y: EYE_Y, z: 0.12 * side, sx: 0.5, sy: 0.6, sz: 1 }),
    ]),
  ];
}

/**
 * Modelled around its foot, facing +x. A four-sided cone has its edges on the axes; the eighth of
 * a turn brings a flat side to the front. The inner ear at x = 0.045 lies just before that side,
 * which is about 0.039 out at y = 0.
 */
function wolfEar(side: number): Parts {
  const inner: Point3[] = [
    [0.045, 0, -0.05],
    [0.045, 0, 0.05],
    [0.02, 0.19, 0],
  ];
  const parts = [
    coloredMesh(conePrim(0.1, 0.26, 4).rotateY(RIGHT_ANGLE / 2), FUR, { y: 0.11, sx: 0.6 }),
    flatPolygon(inner, INNER_EAR),
    coloredMesh(conePrim(0.03, 0.06, 4), FROST, { y: 0.25 }),
  ];
  return placeParts(parts, at(capPoint(0.48, 0.95 * side, -0.02), { rx: 0.3 * side, rz: 0.1 }));
}

function northernWolf(color: number, lash = false): BodyBuild {
  // Three painted strokes side by side, as of a claw.
  const claws = [0, 1, 2].map((k) => {
    // Steps the stroke up the body, since the first number of a path point is how far up it lies:
    // the three start at -0.18, -0.08 and 0.02.
    const aside = 0.1 * k;
    const stroke = [
      [-0.18 + aside, 1.05],
      [-0.3 + aside, 1.2],
      [-0.42 + aside, 1.33],
    ] as const;
    return pathStrip(stroke, 0.018, 0.012, PAINT);
  });
  const boots = SIDES.flatMap((side) => [
    boot(side, 0x4a4440),
    coloredMesh(spherePrim(0.12, 6, 2), FROST, { x: 0.02, y: 0.14, z: FOOT_Z * side, sx: 1, sy: 0.45, sz: 1 }),
  ]);
  // Covers one radian to each side of straight behind. It starts at 0.87, above the hood's end at
  // RIM, and is larger than the hood, 0.625 against 0.6, so it lies over the hood's edge.
  const pelt = eggShell(0.625, [7, 2], PELT, [0.87, 1.47], [Math.PI - 1, Math.PI + 1]);
  const parts = [
    ...berserkerBase(color, { cuff: FUR, buckle: STEEL, gem: ultraGlow(PAINT, 1.5) }),
    ...tagLimb(LIMB_FEET, boots),
    ...berserkerHair(0x7e848e, FROST),
    ...claws,
    ...berserkerFace(lash, PAINT, lash ? 0xa08a68 : 0x9a8a70),
    ...(lash ? berserkerBraids(0xeadcb8, RING) : berserkerBeard(0xd6c8a8, 0xb0a084, RING)),
    furFinish(helmShell(FUR, [12, 4], 0.85, 1.18)),
    furFinish(pelt),
    rimRing(SHOULDER_R + 0.015, 0.05, FROST),
    ...wolfHead(),
    ...SIDES.flatMap(wolfEar),
    // The tail, with its white tip.
    coloredMesh(spherePrim(0.1, 6, 4), PELT, { x: -0.63, y: 0.66, sx: 1, sy: 2.2, sz: 1, rz: -0.25 }),
    coloredMesh(spherePrim(0.07, 5, 3), FROST, { x: -0.69, y: 0.42, sx: 1, sy: 1.6, sz: 1, rz: -0.25 }),
  ];
  return { p: parts, hands: { c: SKIN } };
}

// Dragon

const BONE = 0xeadfc4;
const PALE_BONE = 0xf6eedc;
const NOSTRIL = 0x2a1410;
const EYE_SOCKET = 0x1a0a0a;
const EMBER = 0xff4a1a;
const RIB = 0xc8b890;
const HORN_TIP = 0x4a3a2c;
const SCALE = 0xb02430;
const SCALE_DARK = 0x741620;
const METAL = 0xc89038;

/** Scales that overlap around the body. */
function scaleRing(
  y: number,
  count: number,
  phase: number,
  colors: readonly [even: number, odd: number],
  [w, h]: readonly [number, number],
): Parts {
  return Array.from({ length: count }, (_, k) => {
    // `phase` shifts the ring by a part of a scale: with 13 scales, 0.5 is half of 0.483 radians,
    // so the scales of one row sit over the gaps of the next.
    const angle = ((k + phase) / count) * 2 * Math.PI;
    const [x, , z] = ringPoint(y, angle, 0.015);
    const out: Point3 = [Math.cos(angle), 0.25, Math.sin(angle)];
    // Runs outward as it goes down, 0.3 for every 1, so the lower edge stands off the body. `out`
    // is lifted by 0.25 to stay nearly at a right angle to it: the dot product is 0.3 - 0.25 =
    // 0.05.
    const down: Point3 = [0.3 * out[0], -1, 0.3 * out[2]];
    return orientedBlade([x, y, z], out, down, 1.7 * h, 1.5 * w, 0.035, colors[k % 2 ? 1 : 0]);
  });
}

/** Broad plates down the front. */
const dragonChest = (dark: number, light: number): Parts =>
  [-0.04, -0.22, -0.4].map((up, k) =>
    coloredMesh(spherePrim(0.2 - 0.025 * k, 8, 5), k % 2 ? dark : light, {
      ...eggSpot(up, 0, -0.03),
      sx: 0.35,
      sy: 0.5,
      sz: 1.25,
    }),
  );

const SHOULDER_SPIKES = [
  { x: 0.08, z: 0.5, length: 0.22, r: 0.045 },
  { x: -0.06, z: 0.58, length: 0.28, r: 0.055 },
  { x: -0.2, z: 0.54, length: 0.2, r: 0.045 },
] as const;

/** Two plates, one over the other, with spikes on top. */
function dragonShoulder(side: number): Parts {
  const spikes = SHOULDER_SPIKES.map(({ x, z, length, r }) =>
    coloredMesh(conePrim(r, length, 4), BONE, { x, y: 1.13 + 0.4 * length, z: z * side, rx: 0.55 * side, rz: 0.15 }),
  );
  return [
    coloredMesh(
      spherePrim(0.2, 7, 3),
      SCALE,
      at([-0.04, 1.07, 0.53 * side], { sx: 0.95, sy: 0.5, sz: 0.85, rx: 0.4 * side }),
    ),
    coloredMesh(
      spherePrim(0.17, 7, 2),
      SCALE_DARK,
      at([-0.04, 0.99, 0.62 * side], { sx: 0.9, sy: 0.6, sz: 0.7, rx: 0.6 * side }),
    ),
    ...spikes,
  ];
}

const TEETH = [
  { x: 0.8, z: 0.05, length: 0.07 },
  { x: 0.71, z: 0.1, length: 0.12 },
  { x: 0.6, z: 0.13, length: 0.065 },
] as const;
/** Down the back of the skull, by their polar angle. */
const SKULL_SPINES = [
  { polar: 0.3, length: 0.17 },
  { polar: 0.7, length: 0.14 },
] as const;

/**
 * The glowing eye has to reach farther out than its socket: the socket's front is at 0.47 + 0.0325
 * = 0.5025, the eye's at 0.5 + 0.0192 = 0.5192. Set much farther back, it would vanish in the dark
 * ball.
 */
function skull(): Parts {
  const glow = ultraGlow(EMBER, 1.8);
  return [
    lump(BONE, MUZZLE, [0.27, 0.1, 0.16]),
    lump(PALE_BONE, [0.52, 1.33, 0], [0.22, 0.06, 0.08]),
    ...SIDES.flatMap((side) => [
      coloredMesh(spherePrim(0.028, 4, 2), NOSTRIL, { x: 0.84, y: 1.29, z: 0.05 * side, sx: 0.6 }),
      ...TEETH.map(({ x, z, length }) => fang(length, x, z * side)),
      coloredMesh(spherePrim(0.065, 5, 2), EYE_SOCKET, { x: 0.47, y: EYE_Y, z: 0.15 * side, sx: 0.5 }),
      coloredMesh(spherePrim(0.032, 4, 2), glow, { x: 0.5, y: EYE_Y, z: 0.15 * side, sx: 0.6 }),
    ]),
    ...SKULL_SPINES.map(({ polar, length }) => {
      const [x, y, z] = capPoint(polar, Math.PI, -0.01);
      return coloredMesh(conePrim(0.045, length, 4), RIB, { x, y: y + 0.35 * length, z, rz: 0.3 + 0.9 * polar });
    }),
  ];
}

/** Bent back and up; hers are slimmer and sweep less far. */
function dragonHorn(side: number, lash: boolean): Parts {
  // Scales only the added term of each point: the tip ends at 1.98 + 0.158 = 2.138 instead of 2.2,
  // while the root stays where it is on the skull.
  const sweep = lash ? 0.72 : 1;
  const root = capPoint(0.62, 1.5 * side, -0.03);
  const points: Point3[] = [
    root,
    [-0.12, 1.45 + 0.02 * sweep, (0.58 + 0.08 * sweep) * side],
    [-0.4, 1.58 + 0.06 * sweep, (0.7 + 0.1 * sweep) * side],
    [-0.6, 1.78 + 0.12 * sweep, (0.66 + 0.06 * sweep) * side],
    [-0.62, 1.98 + 0.22 * sweep, 0.5 * side],
  ];
  const radii = [0.13, 0.11, 0.085, 0.055, 0].map((r) => r * (lash ? 0.75 : 1));
  // One colour per segment: segment i runs from point i to point i + 1, so points and radii need
  // one entry more than this list. The last radius is 0, which makes the tip pointed.
  const colors = [BONE, 0xd0c0a0, 0x8a7458, HORN_TIP];
  return [
    ...colors.map((color, i) =>
      tubeBetween(points[i] as Point3, points[i + 1] as Point3, radii[i] ?? 0, radii[i + 1] ?? 0, color, 5),
    ),
    ...[1, 2].map((i) => coloredMesh(spherePrim(radii[i] ?? 0, 5, 2), colors[i] ?? BONE, at(points[i] as Point3))),
    coloredMesh(openCylinderPrim(0.14, 0.14, 0.06, 8), IRON, at(root, { rx: (RIGHT_ANGLE - 0.62) * side })),
  ];
}

/** Skin between three ribs, behind each horn. */
function frill(side: number): Parts {
  // Ribs and skin share these corners, so moving one moves both. The dragon body adds the frill
  // only when `lash` is set.
  const root: Point3 = [-0.1, 1.38, 0.6 * side];
  const high: Point3 = [-0.3, 1.9, 0.78 * side];
  const middle: Point3 = [-0.5, 1.72, 0.86 * side];
  const low: Point3 = [-0.62, 1.44, 0.8 * side];
  // Between the ribs its edge hangs inward.
  const skin: Point3[] = [root, high, [-0.38, 1.7, 0.8 * side], middle, [-0.52, 1.5, 0.82 * side], low];
  const ribs = [high, middle, low].map((end) => tubeBetween(root, end, 0.022, 0.012, RIB, 3));
  return [...ribs, flatPolygon(skin, SCALE)];
}

function dragonbone(color: number, lash = false): BodyBuild {
  const boots = SIDES.flatMap((side) => [
    boot(side, 0x3a1418),
    coloredMesh(alongX(conePrim(0.03, 0.11, 4)), BONE, { x: 0.37, y: 0.06, z: FOOT_Z * side }),
  ]);
  // The metal band from 0.39 to 0.43 sits right above the belt, which ends at 0.38. The rows of
  // scales swap their colours from one to the next, and the middle row is shifted by half a scale.
  const parts = [
    ...berserkerBase(color, { cuff: SCALE_DARK, buckle: METAL, gem: ultraGlow(0xff2a2a, 1.4) }),
    ...tagLimb(LIMB_FEET, boots),
    coloredMesh(openCylinderPrim(bodyRadiusAt(0.43, 0.022), bodyRadiusAt(0.39, 0.022), 0.04, 12), METAL, { y: 0.41 }),
    ...scaleRing(0.48, 13, 0, [SCALE, SCALE_DARK], [0.085, 0.075]),
    ...scaleRing(0.585, 13, 0.5, [SCALE_DARK, SCALE], [0.085, 0.075]),
    ...scaleRing(0.69, 12, 0, [SCALE, SCALE_DARK], [0.08, 0.07]),
    ...dragonChest(0x4a1016, 0x9a1e26),
    ...SIDES.flatMap(dragonShoulder),
    ...berserkerFace(lash, 0xc81c28, 0x2a1a16),
    ...(lash ? berserkerBraids(0xa8341c, BONE) : berserkerBeard(0x3a2a26, 0x24181a, BONE)),
    helmShell(BONE, [14, 5], 0.82, 1.05),
    rimRing(SHOULDER_R + 0.012, 0.042, RIB),
    ...skull(),
    ...SIDES.flatMap((side) => [...dragonHorn(side, lash), ...(lash ? frill(side) : [])]),
  ];
  return { p: parts, hands: { c: SKIN } };
}

export const BERSERKER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'berserker.wolf': northernWolf,
  'berserker.dragon': dragonbone,
};

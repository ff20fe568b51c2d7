/*
 * Builds an egg-shaped hero with antlers, feathers and a drum, together with a bird-headed staff.
 * Clothing is laid on an imaginary shell slightly wider than the egg: shellPoint turns angles into
 * places on it, and shellPolarAt and shellRadiusAt go from a height back to an angle or a radius.
 * shamanDress makes what lies below the face from a ShamanCloth record, so that a different record
 * gives a different outfit on the same figure. shamanBody fills that record from one toned colour
 * and adds face, cap, antlers and, for the `lash` look, two bead braids.
 */
import {
  type BufferGeometry,
  CircleGeometry,
  Euler,
  Matrix4,
  RingGeometry,
  Shape,
  ShapeGeometry,
  Vector2,
  Vector3,
} from 'three';
import { clamp } from '../../../core/math';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexScale,
  lerpPoint,
  type PartColor,
  type Point3,
  placeParts,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { swayHanging, swayStanding } from '../vertexkit';
import { LINE, slyLid } from './body';
import {
  alongX,
  at,
  clothTone,
  cuffedHand,
  eggBlush,
  eggBox,
  eggEye,
  eggFoot,
  eggShell,
  eggSpot,
  facingX,
} from './egg';
import {
  arcTorus,
  type BodyBuild,
  EGG_BODY,
  glowColor,
  type HandColors,
  LIMB_HANDS,
  lathePart,
  openCylinderPrim,
} from './parts';
import { beadRing, gridSurface, sideways } from './surfaces';

/** Feathers, antlers and bones, and a drum held up to the sky. */

const SKIN = 0xe2ae7c;
const LEATHER = 0x5a361e;
const BONE = 0xf0e4c8;
const OLD_BONE = 0xc0a882;
const RED = 0xc8402a;
const ORANGE = 0xe8a632;
const GOLD = 0xc8903a;
const FEATHER = 0xf6f2e8;
const FEATHER_TIP = 0x3a2416;
const ANTLER = 0xeedcb4;
const BRAID = 0x2e1e12;

const WEAPON_HAND: Point3 = [0.36, 0.6, 0.54];
/**
 * The hand and the drum are both placed from this point, but the sleeve and cuff in drumArm() use
 * their own fixed coordinates and have to be moved along with it.
 */
const DRUM_HAND: Point3 = [0.26, 0.8, -0.74];

interface DrumColors {
  readonly frame: PartColor;
  readonly face: PartColor;
  readonly back: PartColor;
  readonly star: PartColor;
  readonly centre: PartColor;
  readonly ring: PartColor;
  readonly bells: PartColor;
}

/** What the shaman wears; a skin brings its own. */
export interface ShamanCloth {
  readonly hide: number;
  readonly belt: number;
  readonly buckle: PartColor;
  readonly ribbons: readonly PartColor[];
  readonly boots: number;
  /** Hair on the neck. */
  readonly nape: number;
  readonly tunic: number;
  readonly hem: PartColor;
  readonly sleeve: number;
  readonly cuff: number;
  readonly collar: readonly [bead: number, gap: number] | null;
  readonly drum: DrumColors;
  /** Stiff hide does not swing. */
  readonly stiff?: boolean;
}

export function shamanTrim(color: number): number {
  return clothTone(color, [0.4, 0.75], [0.36, 0.5]);
}

// The shell that clothes lie on, a little wider than the egg

const SHELL = { r: 0.6, ry: 0.726 };

/**
 * `polar` is counted from the top and `azimuth` from +x, the front, toward +z. The factor 1.21 is
 * SHELL.ry / SHELL.r (0.726 / 0.6); if one of them changes, this factor must too, or
 * shellPolarAt() no longer undoes this function. Because it also multiplies the offset, a layer
 * stands off a little more at top and bottom than at the sides.
 */
export function shellPoint(polar: number, azimuth: number, offset = 0): Point3 {
  const reach = SHELL.r + offset;
  return [
    reach * Math.sin(polar) * Math.cos(azimuth),
    EGG_BODY.y + reach * 1.21 * Math.cos(polar),
    reach * Math.sin(polar) * Math.sin(azimuth),
  ];
}

/** The angle from the top at which the shell has a height. */
function shellPolarAt(height: number): number {
  // The clamp keeps heights beyond the shell from giving NaN: above it the angle is 0, below it
  // pi, and the radius at both is practically zero. It inverts shellPoint() for an offset of zero.
  return Math.acos(clamp((height - EGG_BODY.y) / SHELL.ry, -1, 1));
}

/**
 * Takes the shell's radius at both heights and joins them with a straight wall. The shell bulges
 * between the two, so a tall band would cut into it; `offset` has to make up for that.
 */
function shellBand(low: number, high: number, offset: number, color: PartColor, segments = 16): BufferGeometry {
  const radius = (height: number): number => (SHELL.r + offset) * Math.sin(shellPolarAt(height));
  const band = openCylinderPrim(radius(high), radius(low), high - low, segments);
  return coloredMesh(band, color, { y: (low + high) / 2 });
}

// Feathers, antlers, braids

function featherParts(length = 1, vane: PartColor = FEATHER, tip: PartColor = FEATHER_TIP): BufferGeometry[] {
  // The root is near the origin and the feather grows along +y, so a placement turns it about its
  // root. At length 1 the vane spans 0.01 to 0.43 and the tip 0.375 to 0.485, overlapping so that
  // they read as one feather.
  return [
    coloredMesh(spherePrim(0.07, 7, 5), vane, { y: 0.22 * length, sx: 0.14, sy: 3 * length, sz: 0.8 }),
    coloredMesh(spherePrim(0.05, 7, 4), tip, { y: 0.43 * length, sx: 0.16, sy: 1.1 * length, sz: 0.85 }),
  ];
}

/**
 * An end radius of 0 makes a branch run out to a point. Where branches meet at an angle, a ball of
 * the same radius as the stem fills the notch. `side` mirrors z only, so both antlers have the
 * same shape.
 */
function shamanAntlers(side: number, lash: boolean): BufferGeometry[] {
  const branch = (a: Point3, b: Point3, from: number, to: number, color = ANTLER): BufferGeometry =>
    tubeBetween(a, b, from, to, color, 7, true);
  const joint = (point: Point3, radius: number): BufferGeometry =>
    coloredMesh(spherePrim(radius, 7, 5), ANTLER, at(point));
  if (lash) {
    const fork: Point3 = [-0.06, 1.73, 0.48 * side];
    return [
      branch([-0.02, 1.55, 0.36 * side], fork, 0.04, 0.032),
      branch(fork, [-0.02, 1.91, 0.55 * side], 0.032, 0),
      joint(fork, 0.032),
      branch(fork, [0.1, 1.83, 0.48 * side], 0.022, 0),
    ];
  }
  const root: Point3 = [-0.04, 1.45, 0.42 * side];
  const low: Point3 = [-0.08, 1.73, 0.64 * side];
  const high: Point3 = [-0.05, 1.99, 0.8 * side];
  return [
    branch(root, low, 0.065, 0.05, 0xb89a6a),
    branch(low, high, 0.05, 0.038),
    branch(high, [-0.14, 2.23, 0.84 * side], 0.038, 0),
    joint(low, 0.05),
    joint(high, 0.038),
    branch(lerpPoint(root, low, 0.45), [0.2, 1.71, 0.56 * side], 0.034, 0),
    branch(low, [0.14, 1.97, 0.66 * side], 0.034, 0),
    branch(high, [-0.02, 2.17, 1.02 * side], 0.03, 0),
    branch(high, [-0.32, 2.13, 0.74 * side], 0.028, 0),
  ];
}

/** Height, distance from the middle, and azimuth along a braid. */
const BRAID_PATH: readonly Point3[] = [
  [1.14, 0.55, 1.12],
  [0.98, 0.6, 1.08],
  [0.82, 0.63, 1.03],
  [0.7, 0.69, 0.98],
  [0.6, 0.76, 0.95],
  [0.5, 0.76, 0.93],
];

/** Ends in a tie, and in what `tip` makes for its end. */
export function beadBraid(
  side: number,
  [odd, even]: readonly [number, number],
  tie: PartColor,
  tip: (end: Point3) => BufferGeometry[],
): BufferGeometry[] {
  const spot = (f: number): Point3 => {
    // Maps 0 to 1 onto the five stretches between the six points of BRAID_PATH. At 0.5 this is
    // 2.5, halfway from height 0.82 to 0.7, so 0.76. The cap at 4.999 matters for f = 1: with a
    // full 5 the next point would lie past the end of the table.
    const u = Math.min(4.999, 5 * f);
    const i = Math.floor(u);
    // Radius and angle are blended and not x and z, so the braid bends round the body and does not
    // cut through it in straight lines.
    const [height, radius, angle] = lerpPoint(BRAID_PATH[i] as Point3, BRAID_PATH[i + 1] as Point3, u - i);
    return [radius * Math.cos(angle), height, side * radius * Math.sin(angle)];
  };
  // Nine beads shrink from 0.064 to 0.048. Colour and tilt change with each bead, and the tilt is
  // mirrored by `side`, so the two braids are mirror images.
  const beads = Array.from({ length: 9 }, (_, j) =>
    coloredMesh(
      spherePrim(0.064 - 0.002 * j, 7, 4),
      j % 2 ? odd : even,
      at(spot(j / 8), { sy: 1.45, rx: (j % 2 ? 0.5 : -0.5) * side }),
    ),
  );
  const end = spot(1);
  const [x, y, z] = end;
  // `tip` receives the centre of the last bead, not the underside of the tie, which is 0.075
  // lower. Whatever it returns has to allow for that distance itself, as hangingFeather does with
  // 0.09.
  return [...beads, coloredMesh(cylinderPrim(0.045, 0.045, 0.05, 8), tie, { x, y: y - 0.075, z }), ...tip(end)];
}

/** At the end of a braid. */
export const hangingFeather = ([x, y, z]: Point3, vane?: PartColor, tip?: PartColor): BufferGeometry[] =>
  placeParts(featherParts(0.5, vane, tip), { x: x + 0.02, y: y - 0.09, z, rz: Math.PI - 0.25, rx: 0.3 * Math.sign(z) });

/** Three that stand fanned out at the back of the head. */
export function crownFeathers(spread: number, middle: number, vane?: PartColor, tip?: PartColor): BufferGeometry[] {
  // Each entry is a sideways lean and a length. The three share one root at the back of the head,
  // and the list comes back flat, with vane and tip as separate geometries.
  const fan = [
    [-spread, 0.9],
    [0, middle],
    [spread, 0.9],
  ] as const;
  return fan.flatMap(([rx, length]) => placeParts(featherParts(length, vane, tip), { x: -0.4, y: 1.45, rx, rz: 0.55 }));
}

// Face

function cheekMarks(side: number, lash: boolean): BufferGeometry[] {
  if (lash) {
    // The square raises the outer two dots to 0.10 while the middle one stays at 0.07, so the
    // three form a shallow curve.
    return [-1, 0, 1].map((t) =>
      coloredMesh(spherePrim(0.02, 6, 4), RED, { ...eggSpot(0.07 + 0.03 * t * t, side * (0.66 + 0.09 * t)), sx: 0.4 }),
    );
  }
  return [0.07, -0.02].map((up, k) => {
    const spot = eggSpot(up, side * (0.62 + 0.02 * k), 0.003);
    return arcTorus(0.075 + 0.012 * k, 0.013, RED, spot, true, 0.55 * Math.PI);
  });
}

/**
 * `iris` and `marks` let a caller change the eyes and the paint on the cheeks while the rest of
 * the face stays. `marks` is called once per side and has to mirror itself by the sign it gets.
 */
export function shamanFace(
  lash: boolean,
  iris: PartColor = 0x3a2614,
  marks: (side: number) => BufferGeometry[] = (side) => cheekMarks(side, lash),
): BufferGeometry[] {
  const [eye, up] = [0.115, 0.25];
  // The eye's radius as an angle on the egg. Brow, lashes and blush are set in multiples of it and
  // therefore move with the eye when `eye` changes.
  const unit = eye / EGG_BODY.r;
  return [
    ...SIDES.flatMap((side) => {
      const around = 0.35 * side;
      const brow: Point3 = lash ? [0.4 * eye, 0.2 * eye, 1.2 * eye] : [0.4 * eye, 0.42 * eye, 1.6 * eye];
      const lashes = [0, 0.5].map((k) => {
        const spot: Point3 = [up + (0.15 - 0.2 * k) * unit, around + side * unit * (0.85 + 0.15 * k), 0.006];
        return eggBox([0.016, 0.42 * eye, 0.024], LINE, spot, side * (1.1 + 0.5 * k));
      });
      const blush = eggBlush(up - 1.6 * unit, side * (0.35 + 1.4 * unit), 0.7 * eye);
      return [
        // The highlights sit toward the middle of the face.
        ...eggEye({ up, around, eye, iris, gaze: [-0.22, -0.05 * side], glint: [-0.22, -0.2 * side] }),
        slyLid(EGG_BODY, up, around, eye, hexScale(SKIN, 0.92), -0.12, lash ? 0 : 0.12),
        eggBox(brow, lash ? 0x4a2e1a : 0x3a2618, [up + 1.2 * unit, around, 0.05 * eye], side * (lash ? 0.15 : 0.3)),
        ...(lash ? [...lashes, blush] : []),
        ...marks(side),
      ];
    }),
    coloredMesh(spherePrim(lash ? 0.055 : 0.065, 7, 5), hexScale(SKIN, 0.88), eggSpot(0.09, 0, 0.012)),
    arcTorus(0.08, 0.02, 0x6a2418, eggSpot(-0.03, 0, 0.004), true, 0.8 * Math.PI),
  ];
}

// Clothes

/** Cloth strips that hang from the belt, each swept toward its own side. */
function hangingStrips(colors: readonly PartColor[]): BufferGeometry[] {
  const azimuths = [0.62, -0.55, 0.95, -0.9, Math.PI - 0.45, Math.PI + 0.5];
  // The strips begin at height 0.36, inside the belt's span of 0.32 to 0.39, so their upper ends
  // coincide with it. From 0.24 downward they leave the shell.
  const [top, end] = [shellPolarAt(0.36), shellPolarAt(0.24)];
  return azimuths.map((azimuth, k) => {
    const edge = (side: number): Point3[] => {
      const line = [top, (top + end) / 2, end].map((polar, n) => {
        // Turns a fixed half width of 0.07 into an angle at this height. The egg narrows toward
        // the bottom, and a constant angle would make the strip taper with it.
        const half = 0.07 / (SHELL.r * Math.sin(polar));
        return shellPoint(polar, azimuth + 0.04 * n * Math.sign(azimuth) + side * half, 0.022 + 0.004 * n);
      });
      const [x, , z] = line[2] as Point3;
      // The free end: it drops straight to height 0.16 and moves out by 2 percent, where the shell
      // itself would already curve inward under the body.
      return [...line, [1.02 * x, 0.16, 1.02 * z]];
    };
    // Colours are reused in turn when there are fewer than six. An empty list gives no valid
    // index, and the strips then fall back to FEATHER.
    return gridSurface([edge(-1), edge(1)], colors[k % colors.length] ?? FEATHER, sideways);
  });
}

/** Longer at the back, with a zigzag hem. */
function tunic(cloth: number, edge: PartColor): BufferGeometry[] {
  const hems = Array.from({ length: 17 }, (_, k) => {
    // Column 16 wraps to azimuth 0, so the last column repeats the first and the cloth closes.
    // Both are even and get the same hem; an odd number of steps would leave a jag at the front.
    const azimuth = ((k % 16) / 16) * 2 * Math.PI;
    // A larger polar angle means lower on the body. The hem is at 2.12 in front and 2.32 behind,
    // and odd columns add 0.1 for the zigzag.
    return { azimuth, hem: 2.12 + 0.1 * (1 - Math.cos(azimuth)) + (k % 2 ? 0.1 : 0) };
  });
  const row = (polar: (hem: number) => number, offset: number): Point3[] =>
    hems.map(({ azimuth, hem }) => shellPoint(polar(hem), azimuth, offset));
  const cover = [row(() => 1.82, 0.02), row((hem) => (1.82 + hem) / 2, 0.03), row((hem) => hem, 0.04)];
  // The border runs from 0.05 above the hem to just past it. Its offset of 0.043 against the
  // cloth's 0.04 keeps it on top.
  const trim = [row((hem) => hem - 0.05, 0.043), row((hem) => hem + 0.004, 0.043)];
  return [gridSurface(cover, cloth, sideways), gridSurface(trim, edge, sideways)];
}

function cap(cloth: number): BufferGeometry[] {
  const side = lathePart(
    [
      [0.452, 1.22],
      [0.474, 1.36],
      [0.458, 1.52],
      [0.39, 1.63],
    ],
    18,
    0x4e3020,
  );
  // Starts at the point where the side ends, radius 0.39 at height 1.63, so the two colours meet
  // without a gap. The orange ring at 1.635 lies over that join.
  const top = lathePart(
    [
      [0.39, 1.63],
      [0.22, 1.71],
      [0, 1.735],
    ],
    18,
    RED,
  );
  const emblem = [
    coloredMesh(alongX(cylinderPrim(0.095, 0.095, 0.03, 14)), GOLD),
    coloredMesh(facingX(new CircleGeometry(0.07, 14)), glowColor(0xdff2ff), { x: 0.016 }),
  ];
  return [
    side,
    top,
    coloredMesh(openCylinderPrim(0.385, 0.397, 0.035, 18), ORANGE, { y: 1.635 }),
    coloredMesh(spherePrim(0.05, 7, 5), ORANGE, { y: 1.745, sy: 0.7 }),
    coloredMesh(openCylinderPrim(0.477, 0.478, 0.09, 18), cloth, { y: 1.37 }),
    beadRing(0.47, 0.085, 1.25, 6, BONE, OLD_BONE, { sides: 5, steps: 24, squash: 0.85 }),
    ...placeParts(emblem, { x: 0.475, y: 1.44, rz: 0.12 }),
    ...crownFeathers(0.45, 1.05).flatMap((feather) => swayStanding(feather, 1.3)),
  ];
}

// Drum

/** Which way the drum's skin looks: forward, up, and away from the body. */
const DRUM_AXIS = new Vector3(0.32, 0.62, -0.72).normalize();

function starShape(long: number, short: number): BufferGeometry {
  // Sixteen corners that alternate between the long and the short radius make a star of eight
  // points.
  const outline = Array.from({ length: 16 }, (_, k) => {
    const radius = k % 2 ? short : long;
    const angle = (2 * Math.PI * k) / 16;
    return new Vector2(radius * Math.cos(angle), radius * Math.sin(angle));
  });
  return facingX(new ShapeGeometry(new Shape(outline)));
}

function drum({ frame, face, back, star, centre, ring, bells }: DrumColors): BufferGeometry[] {
  const disc = (radius: number): BufferGeometry => facingX(new CircleGeometry(radius, 18));
  // The drum is built looking along +x and turned later. The layers on its face have slightly
  // different depths, from 0.032 for the skin to 0.038 for the centre, so that none flickers
  // through another. The frame reaches 0.0375, which leaves the skin a little sunk. The bells hang
  // 0.35 radians to either side of the lowest point.
  const parts = [
    coloredMesh(alongX(openCylinderPrim(0.32, 0.32, 0.075, 18)), frame),
    coloredMesh(disc(0.316), face, { x: 0.032 }),
    coloredMesh(disc(0.316), back, { x: -0.032, ry: Math.PI }),
    coloredMesh(starShape(0.19, 0.1), star, { x: 0.035 }),
    coloredMesh(disc(0.085), centre, { x: 0.038 }),
    coloredMesh(facingX(new RingGeometry(0.265, 0.295, 18)), ring, { x: 0.034 }),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(0.035, 6, 4), bells, { y: -0.35 * Math.cos(0.35), z: 0.35 * side * Math.sin(0.35) }),
    ),
  ];
  // Straight up, less the part that runs along the drum's axis, gives the upright direction within
  // the face, so the bells end up at the bottom. DRUM_AXIS.y is that part because the axis has
  // length 1. An axis pointing straight up would leave nothing to normalize.
  const up = new Vector3(0, 1, 0).addScaledVector(DRUM_AXIS, -DRUM_AXIS.y).normalize();
  // The basis sends the drum's own x to DRUM_AXIS, y to `up` and z to their cross product. The
  // order of that product matters: reversed, it would mirror the drum instead of turning it.
  const turn = new Euler().setFromRotationMatrix(new Matrix4().makeBasis(DRUM_AXIS, up, DRUM_AXIS.clone().cross(up)));
  const [x, y, z] = DRUM_HAND;
  return placeParts(parts, {
    // Just clear of the hand behind it.
    x: x + 0.095 * DRUM_AXIS.x,
    y: y + 0.095 * DRUM_AXIS.y,
    z: z + 0.095 * DRUM_AXIS.z,
    rx: turn.x,
    ry: turn.y,
    rz: turn.z,
  });
}

/**
 * The colours are renamed on the way in because the plain name `drum` would hide the function
 * called below.
 */
function drumArm({ sleeve, cuff, drum: colors }: ShamanCloth): BufferGeometry[] {
  const wrist: Point3 = [0.23, 0.775, -0.66];
  return tagLimb(LIMB_HANDS, [
    tubeBetween([0.08, 0.56, -0.5], wrist, 0.09, 0.08, sleeve, 8, true),
    coloredMesh(spherePrim(0.12, 8, 5), SKIN, at(DRUM_HAND)),
    tubeBetween(wrist, [0.242, 0.783, -0.7], 0.1, 0.1, cuff, 8, true),
    ...drum(colors),
  ]);
}

/**
 * Here the offset is added in full to the radius, while shellBand() scales it with the curve. It
 * suits things that must clear the body by a set distance, such as the buckle and the collar.
 */
export const shellRadiusAt = (height: number, offset = 0): number => SHELL.r * Math.sin(shellPolarAt(height)) + offset;

/** All but face and headgear. */
export function shamanDress(cloth: ShamanCloth): BufferGeometry[] {
  const { hide, belt, buckle, ribbons, boots, nape, hem, cuff, collar, stiff } = cloth;
  const strips = hangingStrips(ribbons);
  const skirt = tunic(cloth.tunic, hem);
  // The results of swayHanging are dropped, so this relies on it marking the geometries it is
  // given. The same strips and skirt are then put in the list below.
  if (!stiff) {
    for (const strip of strips) swayHanging(strip, 0.8);
    swayHanging(skirt, 0.5);
  }
  const beads = { sides: 5, steps: 24, squash: 0.75 };
  // The skin ends at 1.85 and the hide starts at 2, both as angles from the top; the tunic begins
  // at 1.82 and hangs to at least 2.12, so it hides the gap between them. Above 0.8 the skin is
  // open, and headgear has to cover that.
  return [
    eggShell(0.58, [16, 6], SKIN, [0.8, 1.85]),
    eggShell(0.61, [10, 5], nape, [0.75, 1.85], [Math.PI - 1.25, Math.PI + 1.25], 1.18),
    eggShell(0.6, [18, 5], hide, [2, Math.PI], undefined, 1.21),
    shellBand(0.32, 0.39, 0.018, belt, 18),
    coloredMesh(alongX(cylinderPrim(0.06, 0.06, 0.03, 10)), buckle, { x: shellRadiusAt(0.355, 0.03), y: 0.355 }),
    ...strips,
    ...SIDES.map((side) => eggFoot(side, boots)),
    ...skirt,
    ...(collar ? [beadRing(shellRadiusAt(0.58, 0.03), 0.07, 0.58, 6, ...collar, beads)] : []),
    ...cuffedHand(WEAPON_HAND, SKIN, cuff, [0.115, 0.08]),
    ...drumArm(cloth),
  ];
}

const plainCloth = (cloth: number): ShamanCloth => ({
  hide: 0x8a5632,
  belt: LEATHER,
  buckle: GOLD,
  ribbons: [RED, ORANGE, hexLighten(cloth, 0.25), FEATHER],
  boots: LEATHER,
  nape: 0x3e2816,
  tunic: cloth,
  hem: ORANGE,
  sleeve: cloth,
  cuff: BONE,
  collar: [BONE, OLD_BONE],
  drum: { frame: 0x7a4a26, face: 0xecd8aa, back: 0xd8c090, star: ORANGE, centre: RED, ring: cloth, bells: GOLD },
});

export const SHAMAN_HANDS: HandColors = { c: SKIN };

export function shamanBody(color: number, lash = false): BodyBuild {
  const cloth = shamanTrim(color);
  // The ties differ on purpose of the pattern: red on the +z side and the cloth's colour on the
  // other. The braids are only added with `lash`.
  const braid = (side: number): BufferGeometry[] =>
    beadBraid(side, [BRAID, hexScale(BRAID, 1.45)], side > 0 ? RED : cloth, (end) => hangingFeather(end));
  const p = [
    ...shamanDress(plainCloth(cloth)),
    ...shamanFace(lash),
    ...cap(cloth),
    ...SIDES.flatMap((side) => shamanAntlers(side, lash)),
    ...(lash ? SIDES.flatMap(braid) : []),
  ];
  return { p, hands: SHAMAN_HANDS };
}

// Weapon

export function totemMesh(): BufferGeometry[] {
  const beak = 0xf0c030;
  // For each side this yields a cord, a feather and also a black eye at the bird's head. The half
  // turn makes the feather hang from its root: at length 0.65 it reaches from 0.57 down to about
  // 0.25.
  const strings = SIDES.flatMap((side) => [
    tubeBetween([0, 0.66, 0.07 * side], [0, 0.56, 0.084 * side], 0.006, 0.006, FEATHER_TIP, 4, true),
    ...placeParts(featherParts(0.65), { y: 0.57, z: 0.084 * side, rz: Math.PI, rx: -0.15 * side }),
    coloredMesh(spherePrim(0.02, 5, 4), 0x1a1a1a, { x: 0.075, y: 1.07, z: 0.055 * side }),
  ]);
  const parts = [
    tubeBetween([0, -0.6, 0], [0, 0.66, 0], 0.03, 0.034, 0x6a4424, 8),
    coloredMesh(openCylinderPrim(0.04, 0.04, 0.18, 8), 0x4a2e1a),
    coloredMesh(conePrim(0.034, 0.08, 8).rotateZ(Math.PI), GOLD, { y: -0.63 }),
    coloredMesh(cylinderPrim(0.075, 0.062, 0.3, 10), 0xa8743e, { y: 0.8 }),
    coloredMesh(openCylinderPrim(0.079, 0.077, 0.045, 10), RED, { y: 0.72 }),
    coloredMesh(openCylinderPrim(0.08, 0.079, 0.045, 10), 0x2a9ab0, { y: 0.86 }),
    coloredMesh(cylinderPrim(0.06, 0.075, 0.06, 10), 0x7a5028, { y: 0.97 }),
    coloredMesh(spherePrim(0.095, 10, 7), FEATHER, { x: 0.01, y: 1.05, sx: 1.15 }),
    coloredMesh(alongX(conePrim(0.045, 0.14, 7)), beak, { x: 0.15, y: 1.035 }),
    coloredMesh(conePrim(0.026, 0.06, 6).rotateZ(-2.5), beak, { x: 0.21, y: 1.01 }),
    ...strings,
  ];
  // The staff is tilted about the origin, the middle of its wrapped grip, and then moved as a
  // whole. After that the grip is 0.1 in front of the weapon's origin and 0.12 to its side, so the
  // origin no longer lies on the pole.
  return placeParts(placeParts(parts, { rx: 0.32, rz: 0.12 }), { x: 0.1, z: 0.12 });
}

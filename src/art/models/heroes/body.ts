/*
 * Builds the geometry of two basic figures, a human and an egg, and of a face that can be set on
 * either. No state is kept: options go in as colours, angles and lengths, and flat arrays of
 * coloured parts come out for callers to spread into one list. Face parts hang on an anchor
 * through headPoint, so lengths along the surface are divided by the anchor's radius to become
 * angles. The front of a figure is +x and its right side +z. Limbs and the robe are wrapped in
 * tagLimb, while torso, head and face stay untagged.
 */
import { type BufferGeometry, CapsuleGeometry, TorusGeometry } from 'three';
import {
  type Anchor,
  boxPrim,
  coloredMesh,
  cylinderPrim,
  headPoint,
  hexLighten,
  hexScale,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { blinkMark } from '../vertexkit';
import {
  type ArcDetail,
  arcTorus,
  EGG_BODY,
  EGG_HAND,
  type HandColors,
  HEAD_ANCHOR,
  LIMB_FEET,
  LIMB_HANDS,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  OFF_HAND,
  SHOULDER_Z,
  sphereZone,
  WEAPON_HAND,
} from './parts';
import { gridSurface } from './surfaces';

/** The plain human, the plain egg, and the face that goes on any of them. */

const SKIN = 0xffd6a8;
export const LINE = 0x2a1a14;
const MOUTH = 0x5a1e1e;

/** Fine enough for the mouths and closed eyes that a portrait shows large. */
export const FACE_ARC: ArcDetail = { steps: 10, sides: 4 };

// Pieces of a face

/** White, pupil, and a highlight that sits up and to the left in both eyes. */
export function eyeParts(
  anchor: Anchor,
  elevation: number,
  azimuth: number,
  eye: number,
  pupil = 0x1a1a1a,
): BufferGeometry[] {
  // The eye's radius as an angle on the head: an eye of 0.1 on a radius of 0.4 gives 0.25, so the
  // pupil sits 0.02 radians below the white's centre. White, pupil and highlight reach 0.4, about
  // 0.55 and 0.75 eye radii out of the head, so each shows in front of the one before.
  const unit = eye / anchor.r;
  return [
    coloredMesh(spherePrim(eye, 9, 7), 0xffffff, { ...headPoint(anchor, elevation, azimuth, -0.35 * eye), sx: 0.75 }),
    coloredMesh(spherePrim(0.55 * eye, 7, 5), pupil, {
      ...headPoint(anchor, elevation - 0.08 * unit, azimuth, 0.3 * eye),
      sx: 0.45,
    }),
    coloredMesh(
      spherePrim(0.2 * eye, 4, 3),
      0xffffff,
      headPoint(anchor, elevation + 0.12 * unit, azimuth - 0.12 * unit, 0.55 * eye),
    ),
  ];
}

/** The upper lid; `extra` draws it farther down than half the eye. */
export function slyLid(
  anchor: Anchor,
  elevation: number,
  azimuth: number,
  eye: number,
  color: number,
  tilt: number,
  extra: number,
): BufferGeometry {
  // The zone starts at the top pole and is a tenth wider than the white, with which it shares its
  // centre, so it closes over the eye without cutting into it. The sign of the azimuth mirrors the
  // tilt for the two sides.
  const lid = sphereZone(1.1 * eye, 9, 4, 0, RIGHT_ANGLE + extra).rotateX(-Math.sign(azimuth) * tilt);
  return coloredMesh(lid, color, { ...headPoint(anchor, elevation, azimuth, -0.35 * eye), sx: 0.8 });
}

/** A positive tilt raises the outer end. */
function browPart(
  anchor: Anchor,
  elevation: number,
  azimuth: number,
  eye: number,
  color: number,
  tilt: number,
  width: number,
): BufferGeometry {
  const brow = boxPrim(0.4 * eye, 0.34 * eye * width, 1.7 * eye * width).rotateX(-Math.sign(azimuth) * tilt);
  return coloredMesh(brow, color, headPoint(anchor, elevation, azimuth, 0.05 * eye));
}

/**
 * A positive tilt drops the outer ends here, the reverse of the brows; bardHair passes -0.5 to
 * turn them up.
 */
export function moustache(
  anchor: Anchor,
  elevation: number,
  color: number,
  size = 1,
  tilt = 0.45,
): [BufferGeometry, BufferGeometry] {
  const half = (side: number): BufferGeometry => {
    const lock = spherePrim(0.1 * size, 7, 5)
      .scale(0.5, 0.55, 1.5)
      .rotateX(side * tilt);
    // The sideways shift is a length, hence the division. At size 1 a lock reaches about 0.15 to
    // each side of a centre that is 0.075 off the middle, so the two halves overlap there.
    return coloredMesh(lock, color, headPoint(anchor, elevation, (side * 0.075 * size) / anchor.r));
  };
  return [half(-1), half(1)];
}

/** A cogwheel that lies flat. */
export function gearRing(radius: number, teeth: number, color: number): BufferGeometry[] {
  const parts = [
    coloredMesh(cylinderPrim(radius, radius, 0.05, 2 * teeth), color),
    coloredMesh(cylinderPrim(0.35 * radius, 0.35 * radius, 0.07, 8), hexScale(color, 0.6)),
  ];
  for (let i = 0; i < teeth; i++) {
    const a = (2 * Math.PI * i) / teeth;
    // A tooth is 0.05 deep and centred 0.02 outside the rim, which leaves 0.005 of it sunk in the
    // disc. Turning it by -a points its own x axis outwards: with 8 teeth, tooth 2 has an angle of
    // a quarter turn and lands on +z.
    const out = radius + 0.02;
    parts.push(coloredMesh(boxPrim(0.05, 0.05, 0.05), color, { x: Math.cos(a) * out, z: Math.sin(a) * out, ry: -a }));
  }
  return parts;
}

// The face

/** Lengths are for a head of the anchor's size, angles are radians on it. */
export interface FaceOptions {
  /** Radius of an eye. */
  readonly eye?: number;
  /**
   * Elevation of the eyes, and below it their angle to each side of the front. Brows and cheeks
   * are placed from these two, so they move along.
   */
  readonly up?: number;
  readonly side?: number;
  readonly pupil?: number;
  /** A wink closes the left eye. */
  readonly look?: 'open' | 'wink' | 'sly';
  /**
   * Colours the sly lid and, darkened, a nose that has no colour of its own. The head itself gets
   * its colour from the torso options, so both must be given the same skin.
   */
  readonly skin?: number;
  readonly lash?: boolean;
  /** Tilt of both brows, or of the left and the right one; without it there are none. */
  readonly brow?: number | readonly [number, number];
  /** Raises them, in eye radii. */
  readonly browLift?: readonly [number, number];
  readonly browC?: number;
  readonly browW?: number;
  /** Its colour; null leaves it out. */
  readonly nose?: number | null;
  readonly noseR?: number;
  readonly noseUp?: number;
  readonly cheek?: boolean;
  readonly freckles?: boolean;
  readonly mouthUp?: number;
  /**
   * Radius of the smile's arc or of the grin's half sphere, so a mouth is about twice as wide.
   */
  readonly mouthW?: number;
  readonly mouth?: 'smile' | 'grin' | 'none';
  /**
   * This and the gold tooth take effect only in a grin.
   */
  readonly gap?: boolean;
  readonly goldTooth?: boolean;
}

/**
 * A winked left eye becomes a single arc without lid or lashes. It still gets its brow, because
 * that step comes after the choice between open and closed.
 */
function faceEye(anchor: Anchor, right: boolean, options: FaceOptions): BufferGeometry[] {
  const { eye = 0.1, up = 0.1, side = 0.34, look = 'open', skin = SKIN, lash, brow, browLift = [0, 0] } = options;
  const unit = eye / anchor.r;
  const sign = right ? 1 : -1;
  const azimuth = sign * side;
  const parts: BufferGeometry[] = [];
  if (look === 'wink' && !right) {
    const closed = headPoint(anchor, up - 0.2 * unit, azimuth, 0.004);
    parts.push(arcTorus(0.75 * eye, 0.18 * eye, LINE, closed, false, Math.PI, FACE_ARC));
  } else {
    // Just the eyeball goes through blinkMark; lid and lashes are added outside it. An undefined
    // pupil falls back to the default in eyeParts.
    parts.push(...blinkMark(eyeParts(anchor, up, azimuth, eye, options.pupil)));
    if (look === 'sly') parts.push(slyLid(anchor, up, azimuth, eye, skin, 0.2, 0.05));
    for (const k of lash ? [0.55, 0.95] : []) {
      // The second lash stands farther out and lower than the first and leans more, 0.97 radians
      // against 0.73.
      const strip = boxPrim(0.014, 0.42 * eye, 0.022).rotateX(sign * (0.4 + 0.6 * k));
      const at = headPoint(anchor, up + unit * (1.1 - 0.35 * k), azimuth + sign * unit * 0.85 * k, 0.2 * eye);
      parts.push(coloredMesh(strip, LINE, at));
    }
  }
  if (brow !== undefined) {
    // Pairs are stored with the left side first.
    const pick = (pair: readonly [number, number]): number => pair[right ? 1 : 0];
    const tilt = typeof brow === 'number' ? brow : pick(brow);
    // With an eye of 0.1 on a radius of 0.4, `up` at 0.1 and no lift, this is 0.1 + 0.25 * 1.55,
    // about 0.49.
    const elevation = up + unit * (1.55 + pick(browLift));
    parts.push(browPart(anchor, elevation, azimuth, eye, options.browC ?? 0x4a2e1a, tilt, options.browW ?? 1));
  }
  return parts;
}

function cheeks(anchor: Anchor, { eye = 0.1, up = 0.1, side = 0.34, cheek, freckles }: FaceOptions): BufferGeometry[] {
  // Measured in eye radii from the eye's centre, so that larger eyes push the cheeks away and do
  // not run into them.
  const elevation = up - (1.7 * eye) / anchor.r;
  const azimuth = side + (1.5 * eye) / anchor.r;
  const blush = SIDES.map((sign) =>
    coloredMesh(spherePrim(0.7 * eye, 6, 4), 0xff9a9a, {
      ...headPoint(anchor, elevation, sign * azimuth, -0.012),
      sx: 0.3,
    }),
  );
  const spots = SIDES.flatMap((sign) =>
    [
      [0.05, -0.08],
      [-0.03, 0],
      [0.04, 0.08],
    ].map(([du = 0, dv = 0]) =>
      coloredMesh(spherePrim(0.014, 4, 3), 0x9a5a36, headPoint(anchor, elevation + du, sign * (azimuth + dv))),
    ),
  );
  return [...(cheek ? blush : []), ...(freckles ? spots : [])];
}

function faceMouth(anchor: Anchor, options: FaceOptions): BufferGeometry[] {
  const { mouth = 'smile', mouthUp = -0.32, mouthW: w = 0.1 } = options;
  // Takes lengths and turns them into angles; mouthUp is an angle already and is added as it is.
  const spot = (up: number, out: number, around = 0) =>
    headPoint(anchor, mouthUp + up / anchor.r, around / anchor.r, out);
  if (mouth === 'smile') return [arcTorus(w, 0.022, MOUTH, spot(0, 0.004), true, 0.8 * Math.PI, FACE_ARC)];
  if (mouth !== 'grin') return [];
  // How far out the teeth sit. At a width of 0.1 this is 0.024, and a box 0.024 deep then ends at
  // 0.036, in front of the mouth's own face at 0.028.
  const teeth = 0.32 * w - 0.008;
  const parts = [
    coloredMesh(sphereZone(w, 10, 4, RIGHT_ANGLE, RIGHT_ANGLE), MOUTH, { ...spot(0, -0.004), sx: 0.32 }),
    coloredMesh(boxPrim(0.024, 0.32 * w, 1.6 * w), 0xfffaf0, spot(-0.17 * w, teeth)),
  ];
  // The gap is no hole but a strip in the mouth's colour that ends 0.003 in front of the teeth.
  // The gold tooth stands out by the same amount.
  if (options.gap) parts.push(coloredMesh(boxPrim(0.026, 0.3 * w, 0.02), MOUTH, spot(-0.17 * w, teeth + 0.002)));
  if (options.goldTooth) {
    const tooth = boxPrim(0.026, 0.3 * w, 0.3 * w);
    parts.push(coloredMesh(tooth, 0xffcc33, spot(-0.17 * w, teeth + 0.002, 0.45 * w)));
  }
  const tongue = { ...spot(-0.62 * w, 0.12 * w), sx: 0.4, sz: 1.3 };
  return [...parts, coloredMesh(spherePrim(0.45 * w, 6, 5), 0xff6f80, tongue)];
}

export function heroFace(anchor: Anchor, options: FaceOptions = {}): BufferGeometry[] {
  // The default replaces an undefined nose, while null passes through and means no nose.
  const { skin = SKIN, nose = hexScale(skin, 0.9), noseR = 0.07, noseUp = -0.06 } = options;
  const noses = nose === null ? [] : [coloredMesh(spherePrim(noseR, 7, 5), nose, headPoint(anchor, noseUp, 0, 0.012))];
  return [
    ...faceEye(anchor, false, options),
    ...faceEye(anchor, true, options),
    ...noses,
    ...cheeks(anchor, options),
    ...faceMouth(anchor, options),
  ];
}

// Bodies

export interface TorsoOptions {
  readonly shirt: number;
  readonly skin?: number;
  readonly boots?: number;
  readonly pants?: number;
  /** A robe takes the place of the legs. */
  readonly robe?: number | null;
  /** Null leaves it out; otherwise a lighter shirt. */
  readonly belly?: number | null;
  /**
   * Null leaves out the belt and its buckle together.
   */
  readonly belt?: number | null;
  readonly buckle?: number;
  readonly sleeve?: number;
  readonly glove?: number;
}

/**
 * heroTorso colours its arms from this result, and callers also put it in their build, so both
 * calls need the same options or the hands no longer match the arms.
 */
export function torsoHands({ shirt, skin = SKIN, sleeve = shirt, glove = skin }: TorsoOptions): HandColors {
  return { c: glove, s: sleeve };
}

function leg(side: number, { boots = 0x5a3a22, pants = 0x5a4632, robe = null }: TorsoOptions): BufferGeometry[] {
  const z = side * 0.17;
  const boot = coloredMesh(spherePrim(0.15, 7, 5), boots, {
    // Under a robe only the toes look out.
    x: robe === null ? 0.08 : 0.4,
    y: 0.09,
    z,
    sx: 1.5,
    sy: 0.7,
  });
  const bare = [
    tubeBetween([0.02, 0.12, z], [0, 0.44, 0.9 * z], 0.1, 0.11, pants),
    coloredMesh(cylinderPrim(0.12, 0.12, 0.08, 8), boots, { x: 0.02, y: 0.19, z }),
  ];
  // A robe drops the leg tube and the cuff, but the boot keeps its leg tag.
  return tagLimb(side < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, robe === null ? [...bare, boot] : [boot]);
}

/**
 * Has to agree with the capsule in heroTorso: its straight part of 0.28, centred at 0.74, runs
 * from 0.60 to 0.88, and below 0.60 the body rounds off.
 */
const TORSO = { y: 0.74, r: 0.36, roundBelow: 0.6 };

/** The shirt front: swells out of the torso, and tucks its rim in so that the edge stays clean. */
function bellyPart(color: number): BufferGeometry {
  const steps = 20;
  const rings = [0, 0.45, 0.8, 1, 1.05].map((t) =>
    Array.from({ length: steps + 1 }, (_, i): Point3 => {
      // The modulo gives the last point exactly the numbers of the first, so the ring closes
      // without a crack.
      const a = (2 * Math.PI * (i % steps)) / steps;
      const azimuth = 0.78 * t * Math.cos(a);
      const y = 0.68 + 0.17 * t * Math.sin(a);
      // The torso's radius at this height. At y 0.51 it is the root of 0.36² - 0.09², about 0.349.
      // The patch ends near 0.86, below the upper cap, so the top needs no such term.
      const torso = Math.sqrt(TORSO.r ** 2 - Math.max(0, TORSO.roundBelow - y) ** 2);
      // The middle stands 0.032 in front of the shirt, the ring at t = 1 still 0.006, and the last
      // ring lies 0.025 inside it.
      const radius = torso + (t > 1 ? -0.025 : 0.006 + 0.026 * (1 - t * t));
      return [radius * Math.cos(azimuth), y, radius * Math.sin(azimuth)];
    }),
  );
  return gridSurface(rings, color, ([x, , z]) => [x, 0, z]);
}

/** The whole human without a face. */
export function heroTorso(options: TorsoOptions): BufferGeometry[] {
  const { shirt, skin = SKIN, robe = null, belly = hexLighten(shirt, 0.35), belt = 0x5a3a20 } = options;
  const hands = torsoHands(options);
  const parts = [...leg(-1, options), ...leg(1, options)];
  if (robe !== null)
    parts.push(...tagLimb(LIMB_ROBE, [coloredMesh(cylinderPrim(0.34, 0.5, 0.62, 16), robe, { y: 0.36 })]));
  parts.push(coloredMesh(new CapsuleGeometry(TORSO.r, 0.28, 4, 16), shirt, { y: TORSO.y }));
  if (belly !== null) parts.push(bellyPart(belly));
  // The ring is scaled before it is laid flat, so sx works towards the front and sy towards the
  // sides. Its front edge reaches 1.12 * 0.395, about 0.44, which is where the buckle sits.
  if (belt !== null) {
    parts.push(
      // A robe is wider at the sides than trousers.
      coloredMesh(new TorusGeometry(0.35, 0.045, 4, 14), belt, {
        y: 0.5,
        rx: RIGHT_ANGLE,
        sx: 1.12,
        sy: robe === null ? 1 : 1.09,
      }),
      coloredMesh(boxPrim(0.05, 0.11, 0.13), options.buckle ?? 0xe0b030, { x: 0.44, y: 0.5 }),
    );
  }
  // `side` places the shoulder alone; the hand's position brings its own z.
  const arm = (side: number, [x, y, z]: Point3): BufferGeometry[] => [
    tubeBetween([0, 1, side * SHOULDER_Z], [x, y, z], 0.1, 0.085, hands.s ?? shirt),
    coloredMesh(spherePrim(0.105, 7, 5), hands.c, { x, y, z }),
  ];
  return [
    ...parts,
    ...tagLimb(LIMB_WEAPON_ARM, arm(1, WEAPON_HAND)),
    ...tagLimb(LIMB_OFF_ARM, arm(-1, OFF_HAND)),
    coloredMesh(spherePrim(HEAD_ANCHOR.r, 15, 11), skin, { y: HEAD_ANCHOR.y }),
    ...SIDES.map((side) => coloredMesh(spherePrim(0.1, 5, 4), skin, { x: -0.02, y: 1.43, z: 0.41 * side, sx: 0.55 })),
  ];
}

interface EggOptions {
  readonly feet?: number;
  /** Null leaves the hands out. */
  readonly hands?: number | null;
}

export const EGG_OFF_HAND = [0.15, 0.62, -0.6] as const;

/**
 * Undefined hands take the body's colour. Null gives a body without hands, so that a caller such
 * as bardDress can tag its own in their place.
 */
export function eggBody(color: number, options: EggOptions = {}): BufferGeometry[] {
  const { feet = hexScale(color, 0.62), hands = color } = options;
  const parts = [coloredMesh(spherePrim(EGG_BODY.r, 16, 12), color, { y: EGG_BODY.y, sy: 1.2 })];
  for (const z of [-0.25, 0.25]) {
    const foot = coloredMesh(spherePrim(0.17, 7, 5), feet, { x: 0.1, y: 0.08, z, sx: 1.45, sy: 0.6 });
    parts.push(...tagLimb(LIMB_FEET, [foot]));
  }
  if (hands === null) return parts;
  const hand = ([x, y, z]: Point3) => coloredMesh(spherePrim(0.12, 7, 5), hands, { x, y, z });
  return [...parts, ...tagLimb(LIMB_HANDS, [hand(EGG_HAND), hand(EGG_OFF_HAND)])];
}

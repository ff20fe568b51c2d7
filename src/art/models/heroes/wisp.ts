/*
 * Makes the parts of a flame-like figure with a lantern and, apart from that, a ball of lightning
 * held as a weapon. wispBody turns the class colour into a set of flame shades for body, tail,
 * hair and face, while arms and lantern start from the plain colour. The lash flag picks other
 * hair, another lantern and other eyes on the way. Body, tail and hair are rings joined into
 * surfaces and coloured by position; the rest is mostly placed primitives.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry, Vector3 } from 'three';
import { clamp01, smoothstep } from '../../../core/math';
import { quality } from '../../../settings/gfx';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  headPoint,
  hexScale,
  layBetween,
  lerpPoint,
  linearColor,
  type PartColor,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';

import { smoothCurve } from './cloth';
import { colorSpread, ghostEyes, joinRings, multiplyColor, ringAcross, ringSurface } from './ghost';
import { arcTorus, type BodyBuild, GHOST_BODY, glowColor, LIMB_HANDS, type Profile, retone, ultraGlow } from './parts';

/** A spirit of flame that carries a lantern on a pole. */

const INK = 0x0c2a3c;
const BRONZE = 0x7a5e3a;
const POST = 0x4a3a2c;

/** The spirit's own colours; they follow the class colour. */
interface Flame {
  readonly base: Point3;
  readonly light: Point3;
  readonly deep: Point3;
  /** The bright heart. */
  readonly core: Point3;
}

/**
 * The blends work on linear colours: a channel of 0.5 moves 42% of its way to 1 and gives 0.71 in
 * light. The core is the exception to following the class colour: it is the same for every one.
 */
function flameColors(color: number): Flame {
  const base = linearColor(color);
  return {
    base,
    light: lerpPoint(base, [1, 1, 1], 0.42),
    deep: multiplyColor(base, 0x3a6688),
    core: linearColor(ultraGlow(0xe8ffff, 1.45)),
  };
}

// Body

const TEARDROP: Profile = [
  [0, 1.63],
  ...[14, 28, 52, 74, 92, 110, 127].map((degrees) => {
    // Degrees are counted from the top of the ellipse, so 14 is a small ring near the crown and 92
    // lies just below the widest place. The rings after 127 are set by hand, and radius 0 at both
    // ends closes the surface.
    const a = (degrees * Math.PI) / 180;
    return [GHOST_BODY.r * Math.sin(a), GHOST_BODY.y + GHOST_BODY.ry * Math.cos(a)] as const;
  }),
  [0.36, 0.6],
  [0.25, 0.48],
  [0.15, 0.38],
  [0.075, 0.3],
  [0, 0.25],
];

function teardrop({ base, light, deep }: Flame): BufferGeometry {
  // Above y 1.2 the colour goes up to 80% towards light, below 0.98 up to 75% towards deep,
  // reached at 0.38; in between it is plain base. Both blends start from 0, so no seam shows.
  return ringSurface(
    TEARDROP,
    20,
    (k, azimuth) => {
      const [r = 0, y = 0] = TEARDROP[k] ?? [];
      // Only what lies below y 1 leans back, by the square of the depth: -0.074 at y 0.6 and -0.26
      // at 0.25. At 0.36 it is about -0.19, close to x -0.2, where the tail begins at that height.
      const lean = -0.26 * Math.min(1.1, Math.max(0, (1 - y) / 0.75)) ** 2;
      return [r * Math.cos(azimuth) + lean, y, r * Math.sin(azimuth)];
    },
    (_k, _azimuth, y) =>
      y > 1.2
        ? lerpPoint(base, light, 0.8 * smoothstep(1.2, 1.6, y))
        : lerpPoint(base, deep, 0.75 * smoothstep(0, 0.6, 0.98 - y)),
  );
}

interface TongueShape {
  readonly radius: number;
  /**
   * At least 2, because the share of the length is divided by rings - 1.
   */
  readonly rings: number;
  readonly sides: number;
  /** Presses it from above. */
  readonly ellipse?: number;
  /** How much it swells in the middle. */
  readonly bulge?: number;
}

/** A tongue that narrows to a point; its colour goes by the share of its length and by how much it looks down. */
function flameTongue(
  points: readonly Point3[],
  { radius, rings, sides, ellipse = 0.85, bulge = 0.25 }: TongueShape,
  color: (along: number, shade: number) => PartColor,
): BufferGeometry {
  const curve = smoothCurve(points);
  return joinRings(
    Array.from({ length: rings }, (_, i) => {
      const u = i / (rings - 1);
      const { x, y, z } = curve.getPointAt(u);
      // Starts at the full radius and ends at 0, which closes the tip. Halfway, a radius of 0.3
      // with the default bulge gives 0.3 × 0.59 × 1.25, about 0.22.
      const thick = u === 1 ? 0 : radius * (1 - u) ** 0.75 * (1 + bulge * Math.sin(Math.PI * u));
      // Shade is how far a vertex lies under the curve, measured in the ring's thickness: half of
      // it below gives 0.7, level or above gives 0. The tip has no thickness to divide by and
      // takes 0.
      return ringAcross([x, y, z], curve.getTangentAt(u), thick, sides, ellipse).map((at) => ({
        at,
        color: color(u, thick === 0 ? 0 : clamp01((-1.4 * (at[1] - y)) / thick)),
      }));
    }),
  );
}

function tail({ base, light, deep }: Flame, lash: boolean): BufferGeometry {
  const path: Point3[] = [
    [-0.2, 0.36, 0],
    [-0.28, 0.22, 0.02],
    [-0.42, 0.13, 0.05],
    [-0.6, 0.14, 0.06],
    [-0.73, 0.25, 0.04],
    [-0.72, 0.4, 0],
    [-0.62, 0.45, -0.03],
    [-0.55, 0.38, -0.04],
  ];
  const tip = linearColor(ultraGlow(lerpPoint(light, linearColor(0xe8ffff), 0.5), 1.3));
  // Both ramps meet in base at 0.45, so the colour has no jump; shade isn't used here. With lash
  // the tail is drawn in by 8% along x.
  return flameTongue(
    path.map(([x, y, z]): Point3 => [lash ? 0.92 * x : x, y, z]),
    { radius: 0.11, rings: 13, sides: 8, ellipse: 1, bulge: 0.1 },
    (u) => (u < 0.45 ? lerpPoint(deep, base, u / 0.45) : lerpPoint(base, tip, (u - 0.45) / 0.55)),
  );
}

// Hair

interface Tongue {
  readonly path: readonly Point3[];
  readonly radius: number;
  readonly rings: number;
  readonly sides: number;
  /** Strength of the glowing band near the root. */
  readonly glow: number;
}

const TONGUES: readonly Tongue[] = [
  {
    path: [
      [0.04, 1.42, -0.02],
      [0.03, 1.72, -0.03],
      [-0.07, 1.93, -0.07],
      [-0.25, 2.05, -0.12],
      [-0.43, 2.02, -0.16],
      [-0.52, 1.9, -0.17],
    ],
    radius: 0.3,
    rings: 11,
    sides: 9,
    glow: 0.8,
  },
  {
    path: [
      [-0.02, 1.4, -0.2],
      [-0.06, 1.66, -0.3],
      [-0.19, 1.81, -0.4],
      [-0.35, 1.83, -0.46],
      [-0.44, 1.74, -0.47],
    ],
    radius: 0.2,
    rings: 9,
    sides: 8,
    glow: 0.5,
  },
  {
    path: [
      [0.14, 1.42, 0.12],
      [0.14, 1.66, 0.13],
      [0.06, 1.83, 0.09],
      [-0.07, 1.89, 0.03],
      [-0.16, 1.83, -0.01],
    ],
    radius: 0.17,
    rings: 9,
    sides: 8,
    glow: 1,
  },
];

const SHORT_TONGUE: Tongue = {
  path: [
    [0.06, 1.44, -0.04],
    [0.06, 1.66, -0.06],
    [-0.04, 1.8, -0.1],
    [-0.18, 1.84, -0.15],
    [-0.27, 1.77, -0.17],
  ],
  radius: 0.2,
  rings: 9,
  sides: 8,
  glow: 0.9,
};

const SIDE_LOCK: readonly Point3[] = [
  [0.24, 1.33, 0.36],
  [0.08, 1.25, 0.44],
  [-0.12, 1.1, 0.47],
  [-0.3, 0.92, 0.42],
  [-0.4, 0.76, 0.34],
  [-0.38, 0.64, 0.27],
  [-0.3, 0.6, 0.23],
];

function hair({ base, deep, core }: Flame, lash: boolean): BufferGeometry[] {
  const dark: Point3 = [0.85 * deep[0], 0.85 * deep[1], 0.85 * deep[2]];
  // path and glow are taken out, and what is left of the Tongue serves as the TongueShape; ellipse
  // and bulge therefore keep their defaults.
  const tongue = ({ path, glow, ...shape }: Tongue): BufferGeometry =>
    flameTongue(path, shape, (u, shade) => {
      // A bell curve around 18% of the length: full glow there, about 36% of it at 0.3 and next to
      // none by 0.45.
      const lit = lerpPoint(lerpPoint(base, deep, 0.3), core, glow * Math.exp(-((u - 0.18) ** 2) / 0.014));
      const tipped = u > 0.55 ? lerpPoint(lit, dark, (0.85 * (u - 0.55)) / 0.45) : lit;
      return lerpPoint(tipped, dark, 0.5 * shade);
    });
  if (!lash) return TONGUES.map(tongue);
  const lock = flameTongue(SIDE_LOCK, { radius: 0.115, rings: 11, sides: 8, ellipse: 0.8, bulge: 0.2 }, (u, shade) => {
    const lit = lerpPoint(lerpPoint(base, deep, 0.35), core, 0.2 * Math.exp((-u * u) / 0.004));
    return lerpPoint(lerpPoint(lit, deep, 0.7 * smoothstep(0.25, 1, u)), dark, 0.55 * shade);
  });
  return [tongue(SHORT_TONGUE), lock];
}

// Lantern

function roundLantern(accent: number, dark: number, glass: PartColor, light: PartColor): BufferGeometry[] {
  const bars = [0, 1, 2, 3, 4, 5].map((k) => {
    const a = (k * Math.PI) / 3;
    return coloredMesh(boxPrim(0.022, 0.18, 0.022), BRONZE, { x: 0.1 * Math.cos(a), y: -0.325, z: 0.1 * Math.sin(a) });
  });
  // The light band has a radius of 0.103 against 0.1 for the glass; with equal radii the two
  // surfaces would flicker through each other.
  return [
    coloredMesh(spherePrim(0.06, 8, 6), accent, { y: -0.15, sy: 0.95 }),
    coloredMesh(conePrim(0.03, 0.07, 6), accent, { y: -0.08 }),
    coloredMesh(cylinderPrim(0.015, 0.015, 0.06, 5), dark, { y: -0.21 }),
    coloredMesh(new TorusGeometry(0.105, 0.016, 4, 10), dark, { y: -0.235, rx: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.1, 0.1, 0.17, 8), glass, { y: -0.325 }),
    coloredMesh(cylinderPrim(0.103, 0.103, 0.09, 8), light, { y: -0.325 }),
    ...bars,
    coloredMesh(cylinderPrim(0.11, 0.08, 0.04, 8), dark, { y: -0.43 }),
    coloredMesh(spherePrim(0.022, 5, 4), BRONZE, { y: -0.465 }),
    coloredMesh(conePrim(0.035, 0.09, 5), accent, { y: -0.52, rx: Math.PI }),
  ];
}

function squareLantern(accent: number, dark: number, glass: PartColor, light: PartColor): BufferGeometry[] {
  // A ring of four segments is a square with its corners on the axes; the turn by half a right
  // angle below lines its sides up with the box, about 0.106 from the middle against the glass's
  // 0.095.
  const rim = new TorusGeometry(0.15, 0.018, 4, 4).rotateX(RIGHT_ANGLE);
  return [
    coloredMesh(conePrim(0.085, 0.1, 4), accent, { y: -0.135, ry: RIGHT_ANGLE / 2 }),
    coloredMesh(cylinderPrim(0.02, 0.02, 0.04, 5), dark, { y: -0.2 }),
    coloredMesh(rim, dark, { y: -0.205, ry: RIGHT_ANGLE / 2 }),
    coloredMesh(boxPrim(0.19, 0.2, 0.19), glass, { y: -0.315 }),
    coloredMesh(boxPrim(0.1, 0.12, 0.196), light, { y: -0.32 }),
    coloredMesh(boxPrim(0.196, 0.12, 0.1), light, { y: -0.32 }),
    ...SIDES.flatMap((x) =>
      SIDES.map((z) => coloredMesh(boxPrim(0.032, 0.22, 0.032), POST, { x: 0.096 * x, y: -0.315, z: 0.096 * z })),
    ),
    coloredMesh(boxPrim(0.2, 0.018, 0.2), POST, { y: -0.315 }),
    coloredMesh(boxPrim(0.23, 0.035, 0.23), accent, { y: -0.43 }),
    coloredMesh(cylinderPrim(0.05, 0.08, 0.04, 6), dark, { y: -0.465 }),
    coloredMesh(spherePrim(0.024, 5, 4), BRONZE, { y: -0.5 }),
    coloredMesh(conePrim(0.04, 0.1, 5), accent, { y: -0.56, rx: Math.PI }),
  ];
}

/** Hangs down from the origin; its light shines on every quality level. */
function wispLantern(accent: number, lash: boolean): BufferGeometry[] {
  const { ultra } = quality();
  const [glass, light] = [glowColor(0xffe08a, ultra ? 2.2 : 1.3), glowColor(0xfff4c8, ultra ? 2.5 : 1.4)];
  const lantern = lash ? roundLantern : squareLantern;
  return [
    coloredMesh(new TorusGeometry(0.035, 0.011, 4, 8), BRONZE, { y: -0.03 }),
    coloredMesh(spherePrim(0.03, 6, 4), BRONZE, { y: -0.07 }),
    ...lantern(accent, hexScale(accent, 0.7), glass, light),
  ];
}

function lanternAccent(color: number): number {
  // A near-grey has hardly a hue to keep, and raising its saturation to 0.65 would bring out a
  // chance tint, so it gets a fixed blue-green.
  if (colorSpread(color) < 0.15) return 0x2a8aa8;
  // Lightness is cut by a fifth, then held between 0.3 and 0.45: 0.5 gives 0.4, 0.7 gives 0.45 and
  // 0.2 gives 0.3.
  return retone(color, (saturation, lightness) => [
    Math.max(0.65, saturation),
    Math.min(0.45, Math.max(0.3, 0.8 * lightness)),
  ]);
}

function arms(color: number, lash: boolean): BufferGeometry[] {
  const arm = (side: number, hand: Point3, palm: number, flat: number): BufferGeometry[] => [
    tubeBetween([0.04, 0.92, 0.36 * side], hand, 0.13, 0.075, color, 9),
    coloredMesh(spherePrim(palm, 8, 6), color, { x: hand[0], y: hand[1], z: hand[2], sy: flat }),
  ];
  const poleEnd: Point3 = [0.68, 1.1, -0.46];
  const bend: Point3 = [0.76, 1.13, -0.46];
  // Arms, pole and lantern share one limb tag. The pole's line runs through the second hand: at x
  // 0.4 it is at y 0.9. The lantern scales about its own top, so it stays on the hook at either
  // size.
  return tagLimb(LIMB_HANDS, [
    ...arm(1, [0.27, 0.705, 0.47], 0.1, 0.55),
    ...arm(-1, [0.4, 0.9, -0.48], 0.09, 1),
    tubeBetween([0.32, 0.84, -0.475], poleEnd, 0.022, 0.018, 0x5a3a22, 5),
    tubeBetween(poleEnd, bend, 0.016, 0.016, BRONZE, 5),
    tubeBetween(bend, [0.79, 1.05, -0.46], 0.016, 0.016, BRONZE, 5),
    ...placeParts(wispLantern(lanternAccent(color), lash), { x: 0.79, y: 1.04, z: -0.46, s: lash ? 0.8 : 1 }),
  ]);
}

// Face

function face({ light }: Flame, lash: boolean): BufferGeometry[] {
  const blush = lerpPoint(light, linearColor(0xffa0b4), 0.9);
  const lashTick = (side: number, i: number): BufferGeometry =>
    coloredMesh(boxPrim(0.022, 0.075, 0.022), INK, {
      ...headPoint(GHOST_BODY, 0.29 - 0.06 * i, side * (0.37 + 0.06 * i), 0.02),
      rx: side * (0.6 + 0.4 * i),
    });
  return [
    ...ghostEyes({ up: 0.13, radius: lash ? 0.11 : 0.1, height: lash ? 1.25 : 1.45, color: INK }),
    ...(lash ? SIDES.flatMap((side) => [lashTick(side, 0), lashTick(side, 1)]) : []),
    ...SIDES.map((side) =>
      coloredMesh(spherePrim(lash ? 0.085 : 0.07, 8, 5), blush, {
        ...headPoint(GHOST_BODY, -0.1, 0.56 * side, -0.012),
        sx: 0.18,
      }),
    ),
    arcTorus(0.06, 0.016, INK, headPoint(GHOST_BODY, -0.14, 0, -0.005), true),
  ];
}

export function wispBody(color: number, lash = false): BodyBuild {
  const flame = flameColors(color);
  const p = [teardrop(flame), tail(flame, lash), ...hair(flame, lash), ...arms(color, lash), ...face(flame, lash)];
  return { p, hands: { c: color, s: color } };
}

// Lightning

const BOLTS: readonly Point3[] = [
  [0.3, 1, 0.2],
  [0.6, 0.3, -0.9],
  [-0.5, 0.5, 0.8],
];

function bolt(from: Point3, direction: Point3): BufferGeometry[] {
  const along = new Vector3(...direction).normalize();
  // Level and square to the bolt, 0.035 long. A direction straight up or down would give a zero
  // cross product and leave the bolt without its zigzag.
  const aside = new Vector3()
    .crossVectors(along, new Vector3(0, 1, 0))
    .normalize()
    .multiplyScalar(0.035);
  // Distance along the bolt, then the swing in units of aside: the third point is 0.18 out and
  // 0.028 to the other side. The start at 0.07 lies inside the ball's radius of 0.085, so no gap
  // shows.
  const path = [
    [0.07, 0],
    [0.13, 1],
    [0.18, -0.8],
    [0.25, 0.4],
  ].map(
    ([t = 0, n = 0]): Point3 => [
      from[0] + along.x * t + aside.x * n,
      from[1] + along.y * t + aside.y * n,
      from[2] + along.z * t + aside.z * n,
    ],
  );
  return path.slice(1).map((end, i) => {
    // The slice shifted the index by one, so path[i] is the point before end.
    const start = path[i] ?? end;
    const width = 0.02 - 0.004 * i;
    // A little longer than the stretch, so that the corners close.
    const rod = boxPrim(width, distanceBetween(start, end) + 0.6 * width, width);
    return coloredMesh(layBetween(rod, start, end), ultraGlow(0xfff6a8, 1.8));
  });
}

export function lightningOrb(): BufferGeometry[] {
  const orb: Point3 = [0.03, 0.07, 0];
  const white = ultraGlow(0xffffff, 1.8);
  const sparks: Point3[] = [
    [0.12, 0.2, 0.1],
    [-0.08, 0.17, -0.12],
    [0.16, 0.02, -0.1],
  ];
  // The small white ball is moved about 0.054 from the centre and reaches 0.104, past the outer
  // radius of 0.085, so it breaks through as a bright spot.
  return [
    coloredMesh(spherePrim(0.085, 10, 7), ultraGlow(0xa8f6ff, 1.7), { x: orb[0], y: orb[1], z: orb[2] }),
    coloredMesh(spherePrim(0.05, 7, 5), ultraGlow(0xffffff, 2), { x: orb[0] + 0.05, y: orb[1] + 0.02, z: orb[2] }),
    ...BOLTS.flatMap((direction) => bolt(orb, direction)),
    ...sparks.map(([x, y, z]) => coloredMesh(new OctahedronGeometry(0.022), white, { x, y, z })),
  ];
}

/*
 * Shapes the two arms of the magma giant, the puffs of smoke and the burst of lava from the
 * ground, all as lists of coloured parts. The stone arm and fist lie at positive x, the molten
 * pair at negative x, in the same body coordinates as the trunk. The arm and fist builders take
 * their stones from a Quarry handed in by the caller, which counts on with each stone or crack, so
 * swapping entries or calls changes grain and zigzags further on. Smoke and eruption need no
 * quarry and come out alike for the same input.
 */
import type { Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { boxGeo, cylGeo, facetGeo } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import { noisePainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, mirrored, radial } from '../../../../art/models/shapes/parts';
import { ball, block, egg, ember } from './kit';
import {
  BAND,
  CHAR,
  CRUST,
  drip,
  glowBall,
  horn,
  MAGMA,
  MOLTEN,
  type Quarry,
  ROCK,
  SLAB,
  VEIN,
  WHITE_HEAT,
} from './magmastone';

/** A fist of stone, a fist of lava, and what both leave in the air. */

const SMOKE = 0x8a8088;
const SMOKE_SHADE = 0x4c444c;

/**
 * The cracks are placed by hand on the faces of the lumps and don't follow them. The molten one on
 * top sits at y 2.98, which is the upper lump's centre 2.42 plus its size 0.56. Move or resize a
 * lump and its cracks have to be moved too, or they sink in or float.
 */
export const stoneArm = ({ lump, vein }: Quarry): PartList => [
  lump([1.16, 2.42, 0], [0.52, 0.56, 0.54]),
  lump([1.36, 1.92, 0.04], [0.27, 0.46, 0.28]),
  horn([1.2, 2.76, 0.12], [1.46, 3.24, 0.2], 0.12),
  horn([1.42, 2.66, -0.1], [1.84, 3, -0.2], 0.1),
  horn([1, 2.8, -0.16], [1.06, 3.12, -0.34], 0.085),
  vein([1.24, 2.5, 0.5], [0.2, 0, 1], [0.4, 1, 0], 0.42),
  vein([1.42, 2.3, 0.44], [0.4, 0, 0.9], [1, -0.4, 0], 0.26, 0.035, VEIN),
  vein([1.6, 1.9, 0.12], [1, 0, 0.3], [0, 1, 0.2], 0.3, 0.04, VEIN),
  vein([1.24, 2.98, 0.02], [0.15, 1, 0], [1, 0, 0.5], 0.5, 0.055, MOLTEN),
  vein([1.5, 2.6, -0.42], [0.5, 0.3, -1], [0.3, 1, 0], 0.4, 0.045),
];

/**
 * Fits the forearm column in stoneFist, which stands at the same x 1.44 and z 0.08 with radius
 * 0.19. At 0.225 the band stands 0.035 proud of it, and both have six sides. Only the height is
 * free, and it should stay within the column's 0.7 to 1.5.
 */
const ring = (y: number): PartList => ({ geo: cylGeo(0.225, 0.225, 0.08, 6), color: BAND, pos: [1.44, y, 0.08] });

/**
 * The big block is the core that the plates, studs and cracks are laid on. It spans y 0.17 to
 * 0.75, the top plate reaches 0.87, and the molten crack above it lies at 0.875 so that it shows.
 * The block has its own fixed noise seed 7, so it doesn't move the quarry's count.
 */
export const stoneFist = ({ slab, column, vein }: Quarry): PartList => [
  glowBall([1.4, 1.56, 0.06], 0.19),
  column(1.44, 0.08, 0.7, 1.5, 0.19),
  ring(1.3),
  ring(0.92),
  vein([1.61, 1.1, 0.08], [1, 0, 0], [0, 1, 0], 0.24, 0.035, VEIN),
  block([0.64, 0.58, 0.9], [1.44, 0.46, 0.2], [0, 0, 0], CRUST, { paint: noisePainter(0.2, 7) }),
  slab([0.74, 0.68, 0.16], [1.44, 0.46, 0.7], [0, 0, 0], ROCK),
  slab([0.7, 0.64, 0.14], [1.44, 0.46, -0.28], [0, 0, 0], ROCK),
  slab([0.5, 0.14, 0.5], [1.44, 0.8, 0.2], [0, 0.4, 0]),
  mirrored((s) =>
    [0.62, 0.3].map((y) => ({ geo: facetGeo(0.09), color: SLAB, pos: [1.44 + 0.2 * s, y, 0.79], rot: [0, 0, 0.78] })),
  ),
  horn([1.44, 0.5, -0.32], [1.44, 0.4, -0.78], 0.16),
  mirrored((s) => {
    // Half the block's width is 0.32, so 0.325 puts the side cracks 0.005 outside its faces, at x
    // 1.765 and 1.115. Flush with the face they would fight with it for the same pixels.
    const side = 1.44 + 0.325 * s;
    return [
      vein([side, 0.56, 0.3], [s, 0, 0], [0.2, 0.5, 1], 0.4, 0.05),
      vein([side, 0.4, 0.02], [s, 0, 0], [0, -0.6, 1], 0.32, 0.045, VEIN),
      vein([side, 0.3, 0.42], [s, 0, 0], [0, 0.2, 1], 0.2, 0.04, MOLTEN),
    ];
  }),
  vein([1.38, 0.875, 0.2], [0, 1, 0], [0.3, 0, 1], 0.34, 0.05, MOLTEN),
  drip([1.64, 0.18, 0.44], 0.12, 0.05),
  drip([1.26, 0.18, 0], 0.1, 0.045),
];

/**
 * Matches stoneArm on the other side but is no mirror image: the lumps are a little smaller, 0.48
 * against 0.52 in x, and one horn stands where the stone arm has three. Here too the cracks have
 * to be moved along with the lumps.
 */
export const moltenArm = ({ lump, vein }: Quarry): PartList => [
  lump([-1.14, 2.4, 0], [0.48, 0.52, 0.5]),
  lump([-1.34, 1.92, 0.04], [0.26, 0.46, 0.27]),
  vein([-1.2, 2.5, 0.46], [-0.2, 0, 1], [-0.5, 1, 0], 0.44),
  vein([-1.38, 2.26, 0.4], [-0.4, 0, 0.9], [1, 0.6, 0], 0.26, 0.04, VEIN),
  vein([-1.56, 2, 0.1], [-1, 0, 0.3], [0, 1, -0.2], 0.4, 0.045),
  vein([-1.2, 2.92, 0.02], [-0.1, 1, 0.1], [1, 0, 0.6], 0.5, 0.055, MOLTEN),
  vein([-1.46, 2.56, -0.4], [-0.5, 0.3, -1], [-0.3, 1, 0], 0.4, 0.045),
  horn([-1.3, 2.7, -0.1], [-1.56, 2.98, -0.24], 0.08),
];

/**
 * Not points, in spite of the type: each row holds an x offset, a z offset and a length, as
 * moltenFist unpacks them. Streams start at y 0.28, so a length above 0.28 would run below y 0.
 */
const STREAMS: readonly Point3[] = [
  [-0.16, 0.1, 0.22],
  [0.12, 0.2, 0.16],
  [0.02, -0.12, 0.2],
  [-0.26, -0.08, 0.13],
];

/**
 * A lava forearm widens from 0.19 to 0.25 into a glowing ball, and loose plates of crust are set
 * around both with gaps where the glow shows through.
 */
export const moltenFist = ({ slab }: Quarry): PartList => [
  glowBall([-1.38, 1.56, 0.06], 0.2),
  cylSpan([-1.38, 1.5, 0.06], [-1.42, 0.86, 0.14], 0.19, MOLTEN, { r1: 0.25, seg: 8, to: MAGMA, glow: 0.85 }),
  slab([0.2, 0.44, 0.26], [-1.62, 1.2, 0.1], [0, 0, 0.1], ROCK),
  slab([0.2, 0.4, 0.24], [-1.18, 1.16, 0.12], [0, 0, -0.08]),
  slab([0.3, 0.36, 0.14], [-1.4, 1.22, 0.33], [0.06, 0.1, 0], ROCK),
  slab([0.3, 0.4, 0.14], [-1.4, 1.2, -0.14], [-0.06, 0, 0]),
  ember([-1.42, 0.62, 0.18], 0.42, MOLTEN, { scale: [1.05, 0.95, 1.08], to: MAGMA, glow: 0.9 }, 2),
  [-0.27, -0.09, 0.09, 0.27].map((dx, k) => {
    const out = Math.abs(dx);
    // Bends the row of knuckle plates around the ball: the further out a plate is, the higher and
    // further back it sits. The outer ones, 0.27 from the middle, land at y 0.592 and z 0.526, the
    // inner ones, 0.09 out, at about 0.571 and 0.562.
    const at: Point3 = [-1.42 + dx, 0.56 + 0.12 * out, 0.58 - 0.2 * out];
    return slab([0.16, 0.24, 0.2], at, [0.15, -0.9 * dx, 0], k % 2 ? CHAR : CRUST);
  }),
  slab([0.56, 0.12, 0.44], [-1.42, 1, 0.16], [0, 0.3, 0], CRUST),
  slab([0.16, 0.3, 0.3], [-1.82, 0.66, 0.1], [0, 0, 0.12], CRUST),
  slab([0.14, 0.26, 0.24], [-1.02, 0.6, 0.06], [0, 0.2, -0.12], CHAR),
  STREAMS.map(([dx, dz, length]) => {
    // The first row of STREAMS starts at x -1.58, y 0.28, z 0.28 and, being 0.22 long, ends at y
    // 0.06.
    const from: Point3 = [-1.42 + dx, 0.28, 0.18 + dz];
    return coneSpan(from, addScaled(from, [0, -length, 0]), 0.065, WHITE_HEAT, { to: VEIN, glow: 1 });
  }),
];

/**
 * The factor k scales the three balls and the sideways offsets of the two smaller ones. Heights,
 * depths and the spark stay as they are, so with k at 2 the main puff grows from 0.19 to 0.38
 * while its centre stays 0.16 above the starting point.
 */
export const magmaSmoke = (from: Point3, k: number): PartList => {
  const at = (x: number, y: number, z: number): Point3 => addScaled(from, [x, y, z]);
  return [
    ball(at(0, 0.16, 0), 0.19 * k, SMOKE, { scale: [1, 0.85, 1], to: SMOKE_SHADE, wind: 0.8 }, 1),
    ball(at(0.14 * k, 0.3, -0.05), 0.13 * k, SMOKE, { rot: [0.5, 0, 0], to: SMOKE_SHADE, wind: 1.1 }),
    ball(at(-0.12 * k, 0.06, 0.06), 0.1 * k, SMOKE_SHADE, { rot: [0, 0.5, 0], wind: 0.6 }),
    ember(at(0.05, 0.02, 0.1), 0.03, MOLTEN, { wind: 1.6 }),
  ];
};

/**
 * Here z is counted from the centre of the eruption, which adds 2 to it: the first drop ends up at
 * z 2.3.
 */
const THROWN: readonly (readonly [x: number, y: number, z: number, r: number])[] = [
  [0.5, 1.7, 0.3, 0.1],
  [-0.6, 1.4, -0.2, 0.12],
  [0.2, 2.5, -0.4, 0.08],
  [-0.3, 2.1, 0.5, 0.09],
  [0.8, 1.1, -0.5, 0.07],
];

/** Breaks out of the ground ahead of it. */
export const eruption = (): PartList => [
  coneSpan([0, 0, 2], [0.1, 2.3, 2.1], 0.36, WHITE_HEAT, { to: MAGMA, seg: 6, glow: 1 }),
  radial(
    6,
    (sin, cos, k) => {
      // Reach alternates between 0.95 and 1.25 while the tip height cycles through 1, 1.32 and
      // 1.64. Two and three first line up again after six, so no two of the six jets are alike.
      const out = 0.95 + 0.3 * (k % 2);
      const tip: Point3 = [out * sin, 1 + 0.32 * (k % 3), 2 + out * cos];
      // Each jet leaves from a ring of radius 0.62 around z 2, and a slab of broken ground lies
      // further out at 1.2. The slab's tilt is built from the same sine and cosine, which turns
      // its upper face outward on every side; the seed 30 + k gives each its own grain.
      return [
        coneSpan([0.62 * sin, 0, 2 + 0.62 * cos], tip, 0.21, MOLTEN, { to: MAGMA, glow: 1 }),
        {
          geo: boxGeo(0.5, 0.1, 0.4),
          color: ROCK,
          pos: [1.2 * sin, 0.22, 2 + 1.2 * cos],
          rot: [0.75 * cos, 0, -0.75 * sin],
          paint: noisePainter(0.15, 30 + k),
        },
      ];
    },
    0.4,
  ),
  egg([0, 0.08, 2], [0.8, 0.125, 0.8], MOLTEN, { to: MAGMA, glow: 0.95 }),
  THROWN.map(([x, y, z, r]) => ember([x, y, 2 + z], r, MOLTEN)),
];

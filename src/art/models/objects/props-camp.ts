/*
 * Builds small props from simple solids: fire, chest, barrel, signpost, tent and banner. The
 * exported builders return nested part lists, which the object registry merges into one geometry
 * per variant. Positions are local, with y = 0 as the ground and y pointing up. Random numbers
 * come from the generator passed in, in the order the code runs, so adding or moving a draw
 * changes whatever is drawn after it.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, boxGeo, coneGeo, cylGeo, extrudeGeo, type Point2 } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter, rockPainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, radial, shapePart, times } from '../shapes/parts';
import { NATURE_ROCK_DARK, NATURE_ROCK_LIGHT } from './nature-kit';
import { PROPS_STONE_DARK } from './props-ruins';
import { PROPS_IRON, PROPS_WOOD, PROPS_WOOD_DARK } from './props-wood';

/** Fire, tents and what travellers leave beside them. */

/** x, z, radius, height and the colour at the foot. */
const FLAMES = [
  [0, 0, 0.26, 0.85, 0xff8a2a],
  [0.1, 0.06, 0.16, 0.6, 0xffb23a],
  [-0.09, -0.05, 0.15, 0.55, 0xff6a1a],
  [0, 0.02, 0.1, 0.5, 0xffe27a],
] as const;

export function campfire(rng: Rng): PartList {
  // The height of a stone's centre follows its radius, so large and small stones sink into the
  // ground by the same share. The radius is drawn before the boulder takes its own random numbers.
  const ring = radial(8, (sin, cos) => {
    const r = rng.range(0.14, 0.2);
    const stone = boulderGeometry(rng, { sx: r, sy: 0.8 * r, sz: r, rough: 0.28, detail: 0 });
    const paint = rockPainter(0x4a4d4b, 0x9a9f98);
    return shapePart(stone, NATURE_ROCK_LIGHT, [sin * 0.62, 0.35 * r, cos * 0.62], [0, 0, 0], { paint });
  });
  const logs = times(4, (k) => {
    // A quarter turn between logs, from a start of 0.4. The upper end goes 0.12 past the centre to
    // the far side, so the logs cross over the embers: for k = 0 the foot is near (0.46, 0.19) and
    // the top near (-0.11, -0.05).
    const angle = (k / 4) * Math.PI * 2 + 0.4;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const top: Point3 = [-cos * 0.12, 0.34, -sin * 0.12];
    return cylSpan([cos * 0.5, 0.06, sin * 0.5], top, 0.07, 0x3a2a20, { seg: 5, to: 0x1c1512 });
  });
  // Cones are centred on their own middle, so half the height is added to put each foot at 0.16.
  // The tallest, 0.85, has its centre at 0.585 and its tip at 1.01.
  const flames = FLAMES.map(([x, z, r, height, foot]) =>
    shapePart(coneGeo(r, height, 5), 0xfff0a8, [x, 0.16 + height / 2, z], [0, 0, 0], {
      to: foot,
      glow: 1,
      wind: [0.2, 2.2],
    }),
  );
  return [
    ring,
    logs,
    shapePart(cylGeo(0.42, 0.46, 0.05, 8), 0x2a2420, [0, 0.03, 0]),
    shapePart(ballGeo(0.2, 0), 0xff7a2a, [0, 0.18, 0], [0, 0, 0], { glow: 1 }),
    flames,
  ];
}

export function woodenChest(rng: Rng): PartList {
  // Bands are 0.12 high, so centres at 0.06 and 0.76 make them end flush with the foot at 0 and
  // the lid at 0.82. They stand 0.03 out from the wood.
  const band = (w: number, d: number, x: number, y: number, z: number): PartList =>
    shapePart(boxGeo(w, 0.12, d), PROPS_WOOD_DARK, [x, y, z]);
  // The diagonal braces must fit a face of 0.82: a bar of 1.025 by 0.1 at about 45 degrees covers
  // (1.025 + 0.1) * 0.707, or 0.795. They reach out to 0.435, just under the bands at 0.44, so the
  // bands lie on top.
  return [
    shapePart(boxGeo(0.82, 0.82, 0.82), 0xb08a55, [0, 0.41, 0], [0, 0, 0], {
      to: 0x8f6a40,
      paint: noisePainter(0.1, rng.range(0, 9)),
    }),
    [0.06, 0.76].map((y) => [
      mirrored((side) => band(0.86, 0.06, 0, y, 0.41 * side)),
      mirrored((side) => band(0.06, 0.86, 0.41 * side, y, 0)),
    ]),
    radial(4, (sin, cos, _, angle) =>
      shapePart(boxGeo(0.1, 1.025, 0.03), PROPS_WOOD_DARK, [sin * 0.42, 0.41, cos * 0.42], [0, angle, 0.78]),
    ),
  ];
}

/**
 * Height, and the radius of the wood at that height. At 0.1 the lower half has widened from 0.33
 * to 0.33 + 0.07 * 0.1 / 0.48, about 0.345. Change these together with the staves.
 */
const HOOPS = [
  [0.1, 0.345],
  [0.48, 0.4],
  [0.86, 0.345],
] as const;

export function woodenBarrel(rng: Rng): PartList {
  // Staves and hoops turn together, or the corners of the wood stick out of the iron.
  const turn: Point3 = [0, rng.range(0, 3), 0];
  // Two tapered halves meet at y = 0.48 with the same radius of 0.4, which makes the belly. The
  // lid ends at 0.966, a little over the rim at 0.96, so the two faces don't coincide.
  return [
    shapePart(cylGeo(0.4, 0.33, 0.48, 10), 0xa87a48, [0, 0.24, 0], turn, { to: 0x8a6238, paint: noisePainter(0.1, 3) }),
    shapePart(cylGeo(0.33, 0.4, 0.48, 10), 0xa87a48, [0, 0.72, 0], turn, { paint: noisePainter(0.1, 5) }),
    shapePart(cylGeo(0.3, 0.3, 0.02, 10), 0x7a5632, [0, 0.956, 0], turn),
    HOOPS.map(([y, r]) => shapePart(cylGeo(r + 0.012, r + 0.012, 0.06, 10), PROPS_IRON, [0, y, 0], turn)),
  ];
}

/**
 * Points toward +x; the signpost's second board gets half a turn to point the other way.
 */
const ARROW: readonly Point2[] = [
  [-0.5, -0.13],
  [0.32, -0.13],
  [0.56, 0],
  [0.32, 0.13],
  [-0.5, 0.13],
];

export function signpost(rng: Rng): PartList {
  return [
    boxSpan([0, 0, 0], [rng.range(-0.04, 0.04), 2, 0], 0.12, PROPS_WOOD, {
      to: PROPS_WOOD_DARK,
      paint: noisePainter(0.1, 1),
    }),
    shapePart(extrudeGeo(ARROW, 0.05), 0xc09a62, [0.1, 1.72, 0.09], [0, rng.range(-0.3, 0.3), 0.05], {
      paint: noisePainter(0.1, 2),
    }),
    shapePart(extrudeGeo(ARROW, 0.05), 0xb08a55, [-0.08, 1.38, 0.09], [0, Math.PI + rng.range(-0.3, 0.3), -0.06], {
      paint: noisePainter(0.1, 4),
    }),
    shapePart(coneGeo(0.1, 0.12, 4), PROPS_WOOD_DARK, [0, 2.05, 0], [0, 0.78, 0]),
    shapePart(
      boulderGeometry(rng, { sx: 0.2, sy: 0.16, sz: 0.2, rough: 0.3, detail: 0 }),
      NATURE_ROCK_LIGHT,
      [0.14, 0.05, 0.1],
      [0, 0, 0],
      { paint: rockPainter(NATURE_ROCK_DARK, NATURE_ROCK_LIGHT) },
    ),
  ];
}

const CANVAS = 0xe0d2ae;
const CANVAS_SHADE = 0xb09a72;

/** A ridge tent whose door looks along +x. */
export function campTent(rng: Rng): PartList {
  const stripe = rng.pick([0xc0392b, 0x2f7ab8, 0x3d8a4a]);
  // The outline is drawn in x and y, and the right angle about y turns its width along z, across
  // the tent.
  const gable = (outline: readonly Point2[], color: number, x: number): PartList =>
    shapePart(extrudeGeo(outline, 0.03), color, [x, 0, 0], [0, RIGHT_ANGLE, 0]);
  const top: Point2 = [0, 1.7];
  return [
    mirrored((side) => {
      // The angle follows from the gable: atan(1.7 / 1.25) is about 0.937, and the slope is 2.11
      // long, hence the 2.12 panel. Centred at half height and half width, it runs from the ground
      // at z = 1.25 to the ridge at 1.7. The stripe is 0.005 thicker so that it shows on both
      // faces.
      const tilt: Point3 = [0.935 * side, 0, 0];
      const at: Point3 = [0, 0.85, 0.625 * side];
      return [
        shapePart(boxGeo(2.6, 0.04, 2.12), CANVAS, at, tilt, { to: CANVAS_SHADE }),
        shapePart(boxGeo(0.5, 0.045, 2.14), stripe, at, tilt),
      ];
    }),
    gable([[-1.25, 0], [1.25, 0], top], CANVAS_SHADE, -1.28),
    gable([[-1.25, 0], [-0.3, 0], top], CANVAS, 1.28),
    gable([[0.3, 0], [1.25, 0], top], CANVAS, 1.28),
    shapePart(boxGeo(2.2, 0.03, 1.9), 0x4a3a2c, [0, 0.02, 0]),
    mirrored((end) => cylSpan([1.4 * end, 0, 0], [1.4 * end, 1.9, 0], 0.04, PROPS_WOOD_DARK, { seg: 5 })),
    cylSpan([-1.5, 1.74, 0], [1.5, 1.74, 0], 0.035, PROPS_WOOD_DARK, { seg: 5 }),
    mirrored((side) =>
      mirrored((end) => [
        cylSpan([1.4 * end, 1.8, 0], [2.2 * end, 0, 0.5 * side], 0.012, 0x8a7a5a, { seg: 3 }),
        shapePart(boxGeo(0.06, 0.2, 0.06), PROPS_WOOD_DARK, [2.2 * end, 0.08, 0.5 * side]),
      ]),
    ),
  ];
}

const CAMP_BANNER_COLORS = [
  [0xd8402c, 0x8f241c],
  [0x2f7ab8, 0x1d4f80],
  [0x3d9a4a, 0x256a34],
  [0x8a4fd0, 0x5a2f96],
] as const;

/**
 * Hangs down from y = 0, with the notch in the middle of the lower edge.
 */
const SWALLOWTAIL: readonly Point2[] = [
  [0, 0],
  [0.9, 0],
  [0.9, -1.35],
  [0.45, -1.1],
  [0, -1.35],
];

export function campBanner(_: Rng, variant: number): PartList {
  // Variant 5 gives 5 % 4 = 1, the second pair. A negative variant has a negative remainder and no
  // entry, so it falls back to the first pair.
  const [top, bottom] = CAMP_BANNER_COLORS[variant % 4] ?? CAMP_BANNER_COLORS[0];
  // The cloth starts at 3.27, the underside of the bar at 3.3 with radius 0.03. The disc sits 0.45
  // lower, a third of the cloth's 1.35, and its wind of 0.3 is a third of 0.9; change them
  // together.
  return [
    shapePart(cylGeo(0.2, 0.26, 0.2, 6), PROPS_STONE_DARK, [0, 0.1, 0]),
    cylSpan([0, 0.1, 0], [0, 3.5, 0], 0.05, PROPS_WOOD_DARK, { seg: 5 }),
    shapePart(ballGeo(0.09, 0), 0xffd65a, [0, 3.56, 0], [0, 0, 0], { glow: 0.3 }),
    cylSpan([-0.06, 3.3, 0], [1.02, 3.3, 0], 0.03, PROPS_WOOD_DARK, { seg: 4 }),
    shapePart(extrudeGeo(SWALLOWTAIL, 0.02), top, [0.06, 3.27, 0], [0, 0, 0], { to: bottom, wind: [0.9, 0] }),
    shapePart(cylGeo(0.2, 0.2, 0.03, 10), 0xffd65a, [0.51, 2.82, 0], [RIGHT_ANGLE, 0, 0], { wind: 0.3, glow: 0.2 }),
  ];
}

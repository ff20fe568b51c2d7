/*
 * Builds the things that stand in and on a research yard as lists of coloured three.js geometries,
 * from cables and gauges up to a spark coil, a boiler, a dome and a mast. Larger pieces are
 * modelled around their own origin, and a group that needs a position or a turn gets it from one
 * placeParts call at the end. Nothing is kept between calls, so builders can run in whatever order
 * the caller likes. Only the coil and the dome look at the level. Sizes are mostly fixed numbers
 * that fit their neighbours, so moving one part usually means moving those that touch it.
 */
import { type BufferGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, domePrim, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BRASS_COLOR, IRON_COLOR, shadeColor, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { hangingPoint, markGlow } from './kit/place';
import { prismPart } from './kit/solids';
import { crate } from './props';
import { LAB } from './researchcolors';
import { ringSet } from './towerdeck';
import { hoop, ringPoint, wheelRim } from './towerkit';

/** What scholars build around their hall. What has a front looks along +x. */

const { COBBLE, PLANK } = DETAIL_MAT;

/**
 * Gives both ends the same radius, so the tube never tapers; thin wires and struts pass 4 sides to
 * save triangles.
 */
export const pipeBetween = (a: Point3, b: Point3, radius: number, color: number, sides = 6): BufferGeometry =>
  tubeBetween(a, b, radius, radius, color, sides);

/**
 * Cuts the curve into seven straight pipes. Piece k ends at (k + 1) / 7, exactly where piece k + 1
 * begins, so no gap opens, and the last one ends at 7 / 7 = 1.
 */
export function hangingCable(a: Point3, b: Point3, sag: number, color: number = LAB.mark): BufferGeometry[] {
  const count = 7;
  return Array.from({ length: count }, (_, k) =>
    pipeBetween(hangingPoint(a, b, sag, k / count), hangingPoint(a, b, sag, (k + 1) / count), 0.014, color, 4),
  );
}

/**
 * The dial is modelled at the origin and then turned as one. The depths keep the layers apart:
 * brass ends at x 0.025, the glowing face at 0.032, and the needle is centred at 0.035, so it
 * stays visible in front of the face.
 */
const gauge = (x: number, y: number, z: number, turn = 0): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.09, 0.09, 0.05, 12, BRASS_COLOR, 0, 0, 0, { rz: -RIGHT_ANGLE }),
      markGlow(drumAt(0.07, 0.07, 0.06, 12, 0xf4f0e0, 0.002, 0, 0, { rz: -RIGHT_ANGLE })),
      boxAt(0.005, 0.06, 0.012, 0xb02a20, 0.035, 0.015, 0, { rx: 0.6 }),
    ],
    { x, y, z, ry: turn },
  );

// The spark coil

/** Its foot is at the origin; the column stands from `foot` up to the glowing top. */
export function sparkCoil(level: number, foot: number, top: number): BufferGeometry[] {
  // The toroid sits 0.28 below `top`, and the thin 0.28 rod above it ends exactly at the centre of
  // the glowing ball.
  const head = top - 0.28;
  const toroid = (y: number, s: number) =>
    coloredMesh(new TorusGeometry(0.3 * s, 0.09 * s, 8, 20).rotateX(RIGHT_ANGLE), LAB.coil, { y });
  // Counts how many hoops fit at a spacing of 0.13, starting 0.1 above `foot`. With foot 0.5 and
  // top 2, head is 1.72 and 1.12 / 0.13 gives 8 hoops, the last at 1.51, below the toroid. A
  // column too short for one gives zero or less, which Array.from turns into no hoops.
  const windings = Math.floor((head - foot - 0.1) / 0.13);
  // Base and insulators stand at fixed heights and end at y 0.62 whatever `foot` is; only the
  // column, windings and head follow the arguments.
  return [
    drumAt(0.44, 0.5, 0.32, 12, LAB.trim, 0, 0.16, 0, stone),
    ...[0, 1, 2].map((k) => drumAt(0.2 - 0.02 * k, 0.25 - 0.02 * k, 0.1, 12, LAB.insulator, 0, 0.37 + 0.1 * k, 0)),
    drumAt(0.11, 0.13, head - foot, 12, 0x7a3a20, 0, (foot + head) / 2, 0),
    ...Array.from({ length: windings }, (_, k) =>
      hoop(0.13, 0.035, k % 2 ? 0x8a4a24 : LAB.copper, foot + 0.1 + 0.13 * k, {}, 14),
    ),
    hoop(0.19, 0.045, LAB.coil, foot, {}, 16),
    toroid(head, 1),
    drumAt(0.1, 0.2, 0.08, 12, LAB.coil, 0, head + 0.04, 0),
    drumAt(0.035, 0.045, 0.28, 7, LAB.coil, 0, head + 0.14, 0),
    ...(level >= 4 ? [toroid((foot + head) / 2 + 0.05, 0.75)] : []),
    markGlow(ballAt(level >= 5 ? 0.2 : 0.17, LAB.spark, 0, top, 0)),
  ];
}

export function coilFence(): BufferGeometry[] {
  const radius = 0.62;
  // Corners of the warning triangle, measured from the middle of its base. Set at y 0.3 it reaches
  // 0.57, and the two dark boxes, a long one over a short one, must stay inside it.
  const sign = [[-0.16, 0], [0.16, 0], [0, 0.27]] as const; // biome-ignore format: a triangle
  return [
    ...Array.from({ length: 8 }, (_, k) => {
      // The half step puts posts at 22.5, 67.5 degrees and so on, so none stands on an axis and
      // the sign on the +x side hangs between two of them.
      const [x, , z] = ringPoint(((k + 0.5) * Math.PI) / 4, radius, 0);
      return [drumAt(0.022, 0.026, 0.6, 6, LAB.iron, x, 0.3, z), ballAt(0.04, BRASS_COLOR, x, 0.62, z)];
    }).flat(),
    ...[0.3, 0.56].map((y) => hoop(radius, 0.016, LAB.iron, y, {}, 24)),
    prismPart(sign, 0.025, LAB.warning, { x: radius + 0.02, y: 0.3, ry: RIGHT_ANGLE }),
    boxAt(0.03, 0.1, 0.03, LAB.mark, radius + 0.022, 0.43, 0),
    boxAt(0.03, 0.03, 0.03, LAB.mark, radius + 0.022, 0.35, 0),
  ];
}

// Steam and clockwork

/** Lies along x; its axis is at the origin, the ground 0.5 below. */
export function steamBoiler(): BufferGeometry[] {
  // 0.425 is half of the 0.85 barrel, so a longer barrel needs its caps moved too. The turn by
  // -side tips the dome's top outward at either end.
  const cap = (side: number) =>
    coloredMesh(domePrim(0.27), 0x7a2e22, { x: 0.425 * side, rz: -side * RIGHT_ANGLE, sy: 0.4 });
  // Three full-width bars, 60 degrees apart, make six spokes. The wheel is modelled in the xy
  // plane with its hub along z, so it needs no turn, and z 0.36 keeps the 0.14 hub clear of the
  // 0.28 bands.
  const wheel = [
    wheelRim(0.28, 0.04, LAB.iron),
    ...[0, 1, 2].map((k) => boxAt(0.5, 0.045, 0.03, LAB.iron, 0, 0, 0, { rz: (k * Math.PI) / 3 })),
    drumAt(0.05, 0.05, 0.14, 8, BRASS_COLOR, 0, 0, 0, { rx: RIGHT_ANGLE }),
  ];
  // The stone feet reach from y -0.5 to -0.16. They run up into the barrel, whose underside is at
  // -0.27, so the round belly leaves no gap above them.
  return [
    drumAt(0.27, 0.27, 0.85, 14, 0x8a3426, 0, 0, 0, { rz: RIGHT_ANGLE }),
    ...SIDES.map(cap),
    ...SIDES.map((side) => boxAt(0.16, 0.34, 0.5, LAB.plinth, 0.26 * side, -0.33, 0, stone)),
    ...[-0.38, -0.1, 0.16, 0.38].map((x) => drumAt(0.28, 0.28, 0.04, 14, BRASS_COLOR, x, 0, 0, { rz: RIGHT_ANGLE })),
    ...gauge(0.54, 0.02, 0),
    ...placeParts(wheel, { x: 0.05, z: 0.36 }),
    drumAt(0.05, 0.05, 0.12, 8, BRASS_COLOR, 0.2, 0.3, 0),
    ...gauge(0.2, 0.42, 0),
  ];
}

export function clockworkAutomaton(): BufferGeometry[] {
  const body = 0xc8a040;
  const dark = shadeColor(body, 0.7);
  // Parts overlap slightly from the feet up to the lamp at 0.81, so a taller torso means raising
  // everything over it. The forearm's tilt has to match its ends: half its length, 0.09, turned by
  // 0.45 puts the lower end near x 0.08, y 0.27, where the hand is, and the upper end at the
  // shoulder.
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.17, 0.05, 0.1, dark, 0.03, 0.025, 0.08 * side),
      drumAt(0.03, 0.035, 0.2, 7, IRON_COLOR, 0, 0.14, 0.08 * side),
      ballAt(0.05, dark, 0, 0.44, 0.17 * side),
      drumAt(0.026, 0.026, 0.18, 6, IRON_COLOR, 0.04, 0.35, 0.19 * side, { rz: 0.45 }),
      ballAt(0.036, body, 0.08, 0.27, 0.19 * side),
      markGlow(ballAt(0.026, 0xffb040, 0.105, 0.61, 0.045 * side)),
    ]),
    drumAt(0.15, 0.12, 0.26, 10, body, 0, 0.36, 0),
    coloredMesh(domePrim(0.15), body, { y: 0.49, sy: 0.35 }),
    boxAt(0.04, 0.13, 0.13, 0x2a6aa0, 0.13, 0.38, 0),
    drumAt(0.035, 0.035, 0.01, 8, BRASS_COLOR, 0.155, 0.38, 0, { rz: RIGHT_ANGLE }),
    boxAt(0.18, 0.15, 0.19, body, 0.015, 0.61, 0),
    boxAt(0.02, 0.025, 0.1, dark, 0.11, 0.56, 0),
    drumAt(0.008, 0.008, 0.12, 4, IRON_COLOR, 0, 0.74, 0),
    markGlow(ballAt(0.028, 0xff4030, 0, 0.81, 0)),
  ];
}

// What stands high

/** Nine gores of ten; a telescope looks out toward +x where the tenth is missing. */
export function observatoryDome(radius: number, level: number): BufferGeometry[] {
  const gore = Math.PI / 5;
  // A three.js sphere has its +x side at angle PI, so gore k is centred k * 36 degrees on from
  // there. Gore 0 would span 18 degrees either side of +x; leaving it out makes the opening,
  // through which the dark inner dome shows.
  const shell = (k: number) => new SphereGeometry(radius, 3, 7, Math.PI + (k - 0.5) * gore, gore, 0, RIGHT_ANGLE);
  // A quarter ring from the rim to the crown. Ten of them, turned by (k + 0.5) gores, cover the
  // seams, and two of these frame the opening.
  const rib = () => new TorusGeometry(radius + 0.005, 0.018, 4, 9, RIGHT_ANGLE);
  const parts = [
    coloredMesh(domePrim(radius - 0.05), 0x1a222c),
    hoop(radius + 0.01, 0.035, BRASS_COLOR, 0.01),
    ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map((k) =>
      coloredMesh(shell(k), k % 2 ? LAB.slateA : LAB.slateB, { m: DETAIL_MAT.SLATE }),
    ),
    ...Array.from({ length: 10 }, (_, k) => coloredMesh(rib(), BRASS_COLOR, { ry: (k + 0.5) * gore })),
    ...placeParts(
      [
        drumAt(0.09, 0.07, 0.62, 10, BRASS_COLOR, 0, 0.31, 0),
        drumAt(0.07, 0.06, 0.38, 10, shadeColor(BRASS_COLOR, 0.7), 0, -0.15, 0),
        drumAt(0.1, 0.1, 0.04, 10, LAB.metal, 0, 0.62, 0),
        drumAt(0.075, 0.075, 0.01, 10, LAB.glass, 0, 0.645, 0),
      ],
      { x: 0.3, y: 0.32, rz: -0.75 },
    ),
    drumAt(0.03, 0.05, 0.12, 7, BRASS_COLOR, 0, radius + 0.05, 0),
  ];
  // Below level 5 a plain ball ends the roof. From 5 on, the spindle's tip at radius + 0.525 is
  // sunk into the glowing ball, whose underside is at radius + 0.46.
  if (level < 5) return [...parts, ballAt(0.06, BRASS_COLOR, 0, radius + 0.14, 0)];
  return [
    ...parts,
    drumAt(0.02, 0.03, 0.45, 6, LAB.iron, 0, radius + 0.3, 0),
    hoop(0.2, 0.018, BRASS_COLOR, radius + 0.62, { rz: 0.35 }, 18),
    markGlow(ballAt(0.16, 0xb8f0ff, 0, radius + 0.62, 0)),
  ];
}

export function latticeMast(high: number): BufferGeometry[] {
  // Half the mast's width at height y: 0.2 at the ground, narrowing evenly to 0.07 at the top.
  // `high` is the divisor and must not be zero.
  const out = (y: number) => 0.2 - (0.13 * y) / high;
  // The corners go round the square, so k and k + 1 always share a face, and the modulo lets side
  // 3 close back to corner 0.
  const corner = (k: number, y: number): Point3 => {
    const [x, z] = [[1, 1], [1, -1], [-1, -1], [-1, 1]][k % 4] as [number, number]; // biome-ignore format: the corners
    return [x * out(y), y, z * out(y)];
  };
  const parts = [boxAt(0.56, 0.16, 0.56, LAB.plinth, 0, 0.08, 0, stone)];
  for (let k = 0; k < 4; k++) {
    parts.push(pipeBetween(corner(k, 0.1), corner(k, high - 0.06), 0.02, LAB.iron, 4));
    for (let row = 0; row < 5; row++) {
      // Row 0 starts at 0.1, inside the plinth, like the legs. With high 3, row 1 runs from 0.6 to
      // 1.2.
      const [low, up] = [(row * high) / 5 + (row ? 0 : 0.1), ((row + 1) * high) / 5];
      if (row) parts.push(pipeBetween(corner(k, low), corner(k + 1, low), 0.012, LAB.iron, 4));
      // Odd k picks two opposite faces, those toward -z and +z. The top fifth stays without
      // diagonals, which leaves eight.
      if (k % 2 && row < 4) parts.push(pipeBetween(corner(k, low), corner(k + 1, up), 0.01, LAB.iron, 4));
    }
  }
  return [
    ...parts,
    boxAt(0.2, 0.05, 0.2, LAB.metal, 0, high - 0.05, 0),
    markGlow(ballAt(0.045, 0xff3020, 0.13, high - 0.14, 0)),
  ];
}

// On the ground

export const yardJar = (x: number, z: number, radius: number, color: number, turn: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.8 * radius, 0.6 * radius, 0.7 * radius, 10, color, 0, 0.35 * radius, 0),
      drumAt(0.5 * radius, 0.8 * radius, 0.6 * radius, 10, color, 0, radius, 0),
      drumAt(0.55 * radius, 0.5 * radius, 0.2 * radius, 10, shadeColor(color, 1.2), 0, 1.4 * radius, 0),
      drumAt(0.82 * radius, 0.82 * radius, 0.1 * radius, 10, LAB.trim, 0, 0.7 * radius, 0),
      ...SIDES.map((side) =>
        boxAt(
          0.08 * radius,
          0.5 * radius,
          0.16 * radius,
          shadeColor(color, 0.8),
          0,
          1.1 * radius,
          0.78 * radius * side,
        ),
      ),
    ],
    { x, z, ry: turn },
  );

/** A drawing and some lines that nobody else can read. */
export function chalkBoard(): BufferGeometry[] {
  // The strokes are centred at x 0.032 and start at 0.026, just in front of the board's face at
  // 0.025; flush with it they would flicker. Note the order: y and z first, then height and width.
  const chalk = (y: number, z: number, h: number, w: number, turn = 0) =>
    boxAt(0.012, h, w, 0xe8f0ea, 0.032, y, z, { rx: turn });
  // The four written lines share the edge z -0.06 because each centre is shifted by half its own
  // width, so lengths can change without spoiling the margin.
  return [
    boxAt(0.05, 0.62, 0.9, LAB.board, 0, 0.78, 0),
    ...SIDES.flatMap((side) => [
      boxAt(0.07, 0.05, 0.98, WOOD_COLOR, 0, 0.78 + 0.33 * side, 0, { m: PLANK }),
      boxAt(0.07, 0.7, 0.05, WOOD_COLOR, 0, 0.78, 0.47 * side, { m: PLANK }),
      boxAt(0.05, 0.5, 0.05, WOOD_COLOR, 0.05, 0.23, 0.36 * side, { rz: 0.14, m: PLANK }),
      boxAt(0.05, 0.9, 0.05, WOOD_COLOR, -0.14, 0.42, 0.36 * side, { rz: -0.25, m: PLANK }),
    ]),
    ...SIDES.flatMap((side) => [
      chalk(0.86, 0.22 + 0.11 * side, 0.2, 0.014),
      chalk(0.86 + 0.1 * side, 0.22, 0.014, 0.22),
      chalk(0.66, 0.22 + 0.05 * side, 0.14, 0.014, 0.3 * side),
    ]),
    chalk(0.73, 0.22, 0.014, 0.26),
    ...[0.3, 0.22, 0.28, 0.16].map((w, k) => chalk(0.97 - 0.11 * k, -0.06 - w / 2, 0.018, w)),
  ];
}

/**
 * The top surface is at y 0.53, and what lies on the table is set from there: the metal box, 0.13
 * high, is centred at 0.595. The gear's teeth are first ringed around the origin and then moved to
 * the gear; without that they would circle the middle of the table.
 */
export const workTable = (): BufferGeometry[] => [
  boxAt(0.95, 0.06, 0.48, WOOD_COLOR, 0, 0.5, 0, { m: PLANK }),
  ...SIDES.flatMap((x) =>
    SIDES.map((z) => boxAt(0.06, 0.48, 0.06, shadeColor(WOOD_COLOR, 0.75), 0.41 * x, 0.24, 0.18 * z, { m: PLANK })),
  ),
  // A gear, a device under glass, a flask over its burner.
  drumAt(0.12, 0.12, 0.05, 12, BRASS_COLOR, -0.34, 0.56, 0.08),
  ...Array.from({ length: 8 }, (_, k) =>
    ringSet([boxAt(0.05, 0.05, 0.04, BRASS_COLOR, 0, 0, 0)], (k * Math.PI) / 4, 0.13, 0.56),
  ).flatMap((tooth) => placeParts(tooth, { x: -0.34, z: 0.08 })),
  boxAt(0.2, 0.13, 0.16, LAB.metal, -0.06, 0.595, -0.06),
  drumAt(0.03, 0.03, 0.1, 7, LAB.copper, -0.06, 0.7, -0.06),
  ballAt(0.09, 0x6ad0a0, 0.2, 0.66, 0.05),
  drumAt(0.025, 0.035, 0.12, 7, LAB.glass, 0.2, 0.78, 0.05),
  drumAt(0.06, 0.08, 0.05, 8, LAB.iron, 0.2, 0.55, 0.05),
  ...crate(0.38, -0.08, 0.16, { y: 0.53, ry: 0.4 }),
];

/**
 * The blossoms are 2.1 radians apart, about a third of a turn, and each is 0.02 lower than the one
 * before.
 */
export function pottedFlower(x: number, z: number, leaf: number, blossom: number): BufferGeometry[] {
  return placeParts(
    [
      drumAt(0.09, 0.065, 0.14, 8, 0xb0603a, 0, 0.07, 0),
      ballAt(0.1, leaf, 0, 0.2, 0, { sy: 0.8 }),
      ...[0, 1, 2].map((k) => ballAt(0.035, blossom, ...ringPoint(2.1 * k, 0.06, 0.29 - 0.02 * k))),
    ],
    { x, z },
  );
}

/**
 * Starts at `from` and runs toward +x. The kerbs lie outside `width`: a walk 0.8 wide has them
 * centred 0.44 from its middle and takes up 0.96 in all.
 */
export const cobbledWalk = (from: number, length: number, width: number, z: number): BufferGeometry[] => [
  boxAt(length, 0.04, width, 0x6e6658, from + length / 2, 0.08, z, { m: COBBLE }),
  ...SIDES.map((side) =>
    boxAt(length, 0.08, 0.08, LAB.plinth, from + length / 2, 0.09, z + side * (width / 2 + 0.04), stone),
  ),
];

/**
 * Leaves a slit under the cap: the cone is 1.6 radii high but centred 0.9 above `top`, so its base
 * hangs 0.1 radii over the mouth.
 */
export const coneCap = (x: number, z: number, top: number, radius: number): BufferGeometry[] => [
  coneAt(1.9 * radius, 1.6 * radius, 8, LAB.metal, x, top + 0.9 * radius, z),
];

/*
 * Builds the windows, gears, pipes and yard fittings of the mech factory as lists of small
 * coloured three.js geometries. Small builders such as `pipeRun`, `bandedPost` and `forgeBlock`
 * feed the larger ones, which add boxes, drums and balls of their own. Most fittings are modelled
 * round their own origin and then moved into the yard by one `placeParts` call, so the numbers
 * inside are local ones. The gantry crane is the exception: it works straight in yard coordinates.
 * No state is kept between calls; a builder depends on its arguments and the shared constants.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, plank, stone } from '../detail';
import { distanceBetween, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { mechScale } from '../mech/rig';
import { BRASS_COLOR, IRON_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { markGlow } from './kit/place';
import { archRing, halfDisc } from './kit/solids';
import { WORKS } from './mechworkscolors';
import { hangingCable, pipeBetween } from './researchparts';

/** Machines and fittings of the factory where mechs are built. What has a front looks along +x. */

const { LOG, PLANK, STONE } = DETAIL_MAT;

/** Of the machine that stands in the yard. */
export const MECH_STATUE_SCALE = mechScale(1);

/** A pipe through points, with a ball at each bend and a collar at both ends. */
export function pipeRun(points: readonly Point3[], radius: number, color: number, flanges = true): BufferGeometry[] {
  // Two points give a plain tube, and a ball comes in only from the third point on. An empty list
  // or a single point gives no parts.
  const parts: BufferGeometry[] = [];
  points.forEach((to, k) => {
    const from = points[k - 1];
    if (!from) return;
    // Points that coincide give a tube no direction, so steps of 1e-4 or less are skipped.
    if (distanceBetween(from, to) > 1e-4) parts.push(pipeBetween(from, to, radius, color, 7));
    if (k < points.length - 1) parts.push(ballAt(1.25 * radius, color, ...to));
  });
  const collar = (at: Point3, toward: Point3): BufferGeometry => {
    // A collar is 0.8 radii long, but no longer than the stretch it sits on. With radius 0.05 and
    // a stretch of 2.66 the share is 0.04 / 2.66, about 0.015. The floor of 1e-4 keeps the
    // division finite when both points coincide.
    const share = Math.min(1, (0.8 * radius) / Math.max(1e-4, distanceBetween(at, toward)));
    const end: Point3 = [
      at[0] + (toward[0] - at[0]) * share,
      at[1] + (toward[1] - at[1]) * share,
      at[2] + (toward[2] - at[2]) * share,
    ];
    return tubeBetween(at, end, 1.6 * radius, 1.6 * radius, WORKS.dark, 8);
  };
  const [first, second] = points;
  // The end collar is measured backwards from the last point, so it lies on the pipe and doesn't
  // lengthen it.
  const [last, before] = [points[points.length - 1], points[points.length - 2]];
  if (flanges && first && second && last && before) parts.push(collar(first, second), collar(last, before));
  return parts;
}

/** Upright, its axle along x. */
export function gearWheel(
  radius: number,
  teeth: number,
  thick: number,
  color: number,
  hub: number = BRASS_COLOR,
): BufferGeometry[] {
  // A drum stands along y; the quarter turn about z lays its axle along x.
  const disc = (r: number, t: number, sides: number, tint: number) =>
    drumAt(r, r, t, sides, tint, 0, 0, 0, { rz: RIGHT_ANGLE });
  // The layers grow thicker toward the axle so that none is hidden: rim, dark disc (+0.012),
  // spokes (+0.035), hub (+0.05). Three bars across the full wheel, 60 degrees apart, make six
  // spokes.
  return [
    disc(radius, thick, 18, color),
    disc(0.76 * radius, thick + 0.012, 14, WORKS.dark),
    disc(0.24 * radius, thick + 0.05, 10, hub),
    ...[0, 1, 2].map((k) =>
      boxAt(thick + 0.035, 1.5 * radius, 0.13 * radius, color, 0, 0, 0, { rx: (k * Math.PI) / 3 }),
    ),
    ...Array.from({ length: teeth }, (_, k) => {
      const a = (2 * Math.PI * k) / teeth;
      // Teeth are centred at 1.08 radii and 0.22 radii tall, so they reach from 0.97 to 1.19 and
      // their roots sink into the rim. Turning by the same angle `a` keeps them pointing outward.
      const at = [0, 1.08 * radius * Math.cos(a), 1.08 * radius * Math.sin(a)] as const;
      // The width is half of the pitch `2 * PI * radius / teeth`, which leaves gaps about as wide
      // as the teeth.
      return boxAt(thick, 0.22 * radius, (Math.PI * radius) / teeth, color, ...at, { rx: a });
    }),
  ];
}

/** Iron bars before dark glass, with light in its lower half; the origin is its sill. */
export function archedWindow(w: number, h: number): BufferGeometry[] {
  // The arch is a half circle of radius w / 2, so `h` must be greater than w / 2 for a straight
  // part to remain.
  const straight = h - w / 2;
  // The upright bars stop 0.12 w below the crown. At their place, w / 6 from the middle, the arch
  // rises 0.47 w above the straight part and the bars only 0.38 w, so they stay inside it.
  return [
    boxAt(0.04, straight, w, 0x2a3038, 0, straight / 2, 0),
    halfDisc(w / 2, 0.04, 0x2a3038, { y: straight }),
    markGlow(boxAt(0.05, 0.48 * straight, 0.86 * w, WORKS.glass, 0.003, 0.26 * straight, 0)),
    ...SIDES.map((side) => boxAt(0.05, h - 0.12 * w, 0.035, IRON_COLOR, 0.02, (h - 0.12 * w) / 2, (side * w) / 6)),
    ...[0.55 * straight, straight].map((y) => boxAt(0.05, 0.035, w, IRON_COLOR, 0.02, y, 0)),
    archRing(w / 2 + 0.04, 0.07, WORKS.trim, { y: straight, m: STONE }),
    ...SIDES.map((side) => boxAt(0.1, straight, 0.1, WORKS.trim, 0.02, straight / 2, side * (w / 2 + 0.05), stone)),
    boxAt(0.16, 0.08, w + 0.24, WORKS.trim, 0.04, -0.04, 0, stone),
  ];
}

// The yard

export const yardRail = (x0: number, z0: number, x1: number, z1: number, size = 0.12): BufferGeometry => {
  const long = Math.hypot(x1 - x0, z1 - z0);
  // A positive turn about y swings +x toward -z, hence the minus sign. A rail from (0, 0) to (0,
  // 2) is 2 long and turns by -90 degrees, which lays it along +z.
  return boxAt(long, 0.1, size, WORKS.plinth, (x0 + x1) / 2, 0.12, (z0 + z1) / 2, {
    ry: -Math.atan2(z1 - z0, x1 - x0),
    ...stone,
  });
};

/**
 * The height is cut into `bands` equal slots, and a dark ring fills the middle half of its slot. A
 * post 3 high with 5 bands has rings of 0.3 centred at 0.3, 0.9, 1.5, 2.1 and 2.7. The rings are
 * 8% wider than the post, or they would vanish in it.
 */
export const bandedPost = (x: number, z: number, high: number, radius: number, bands: number): BufferGeometry[] => [
  drumAt(radius, radius, high, 10, WORKS.warning[0], x, high / 2, z),
  ...Array.from({ length: bands }, (_, k) =>
    drumAt(1.08 * radius, 1.08 * radius, (0.5 * high) / bands, 10, WORKS.warning[1], x, ((k + 0.5) * high) / bands, z),
  ),
  drumAt(0.6 * radius, 1.1 * radius, 0.1, 10, WORKS.dark, x, high + 0.04, z),
];

/** An anvil on a block. */
export const forgeBlock = (x: number, z: number, s: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.16, 0.18, 0.26, 8, 0x6a4a2e, 0, 0.13, 0, { m: LOG }),
      boxAt(0.14, 0.12, 0.2, WORKS.dark, 0, 0.31, 0),
      boxAt(0.2, 0.09, 0.34, WORKS.mid, 0, 0.41, 0),
      coneAt(0.06, 0.18, 7, WORKS.mid, 0, 0.41, 0.25, { rx: RIGHT_ANGLE }),
    ],
    { x, y: 0.05, z, s },
  );

export function workbench(x: number, z: number): BufferGeometry[] {
  // The two anvils stand outside the bench's `placeParts` because `forgeBlock` places itself;
  // inside, they would be shifted twice.
  return [
    ...placeParts(
      [
        boxAt(0.1, 0.32, 1.5, WOOD_COLOR, -0.5, 0.62, 0, plank),
        boxAt(1, 0.06, 1.5, WOOD_COLOR, 0, 0.5, 0, plank),
        ...SIDES.flatMap((side) => [
          boxAt(1, 0.26, 0.08, WOOD_COLOR, 0, 0.6, 0.72 * side, plank),
          ...SIDES.map((end) => boxAt(0.09, 0.5, 0.09, 0x5a3a22, 0.42 * end, 0.25, 0.66 * side, plank)),
        ]),
        boxAt(0.4, 0.03, 0.05, IRON_COLOR, 0.1, 0.55, 0.3, { ry: 0.6 }),
        boxAt(0.12, 0.08, 0.08, IRON_COLOR, 0.26, 0.57, 0.18, { ry: 0.6 }),
      ],
      { x, y: 0.05, z },
    ),
    ...forgeBlock(x + 0.9, z - 0.4, 0.95),
    ...forgeBlock(x + 0.8, z + 0.45, 0.75),
  ];
}

/** A mast with a lamp that looks along +x before it is turned. */
export const yardLight = (x: number, z: number, high: number, turn: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.16, 0.2, 0.14, 8, WORKS.plinth, 0, 0.1, 0, stone),
      drumAt(0.04, 0.06, high, 7, WORKS.steel, 0, high / 2, 0),
      boxAt(0.16, 0.24, 0.36, WORKS.dark, 0.08, high, 0, { rz: -0.4 }),
      markGlow(boxAt(0.02, 0.18, 0.3, WORKS.lamp, 0.165, high - 0.035, 0, { rz: -0.4 })),
    ],
    { x, z, ry: turn },
  );

/**
 * The shell runs from y 0.45 to 1.85, and the flattened balls sit exactly at those heights to
 * close its ends. The legs go up to 0.6, past the lower dome, so no gap shows where they meet the
 * tank.
 */
export const steamTank = (x: number, z: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.48, 0.48, 1.4, 14, 0xd8d0c0, 0, 1.15, 0),
      ...[1.85, 0.45].map((y) => ballAt(0.48, 0xd8d0c0, 0, y, 0, { sy: 0.42 })),
      ...[0.75, 1.5].map((y) => drumAt(0.495, 0.495, 0.07, 14, BRASS_COLOR, 0, y, 0)),
      ...SIDES.flatMap((a) => SIDES.map((b) => drumAt(0.05, 0.05, 0.6, 6, WORKS.dark, 0.32 * a, 0.3, 0.32 * b))),
      drumAt(0.07, 0.07, 0.3, 7, WORKS.pipe, 0, 2.08, 0),
    ],
    { x, z },
  );

export function waterTower(x: number, z: number): BufferGeometry[] {
  // Gives the centre line of a leg at height y; `a` and `b` are the signs of its corner. The legs
  // lean inward from 0.62 at the ground to 0.38 under the deck at 3. The braces ask for the same
  // points at 1.4, where it is 0.508, so they meet the legs even if the slope changes.
  const foot = (a: number, b: number, y: number): Point3 => {
    const out = 0.62 - 0.08 * y;
    return [a * out, y, b * out];
  };
  const wood = { m: PLANK };
  return placeParts(
    [
      ...SIDES.flatMap((a) => SIDES.flatMap((b) => pipeRun([foot(a, b, 0), foot(a, b, 3)], 0.055, WORKS.steel, false))),
      ...SIDES.flatMap((a) => [
        pipeBetween(foot(a, -1, 1.4), foot(a, 1, 1.4), 0.03, WORKS.steel),
        pipeBetween(foot(-1, a, 1.4), foot(1, a, 1.4), 0.03, WORKS.steel),
      ]),
      boxAt(1.3, 0.08, 1.3, WOOD_COLOR, 0, 3, 0, wood),
      drumAt(0.55, 0.55, 0.95, 14, WOOD_COLOR, 0, 3.52, 0, wood),
      ...[3.2, 3.52, 3.84].map((y) => drumAt(0.562, 0.562, 0.05, 14, IRON_COLOR, 0, y, 0)),
      coneAt(0.68, 0.5, 14, WORKS.slate, 0, 4.25, 0, { m: DETAIL_MAT.SLATE }),
      ballAt(0.06, BRASS_COLOR, 0, 4.53, 0),
      ...pipeRun([[0.2, 2.96, 0], [0.2, 0.3, 0], [0.75, 0.3, 0]], 0.05, WORKS.pipe), // biome-ignore format: one pipe
    ],
    { x, z },
  );
}

// What is being built

/** A machine on its legs, half put together, in a scaffold with a small crane. */
export function assemblyRig(x: number, z: number): BufferGeometry[] {
  const { steel, mid, dark, gear } = WORKS;
  // Holds what is mirrored across z: the leg, the shoulder and a short piece of arm. `side` also
  // flips the arm's tilt.
  const leg = (side: number): BufferGeometry[] => [
    boxAt(0.6, 0.14, 0.46, mid, 0.08, 0.07, 0.46 * side),
    boxAt(0.26, 0.56, 0.26, steel, 0, 0.46, 0.46 * side),
    drumAt(0.15, 0.15, 0.32, 10, gear, 0, 0.8, 0.46 * side, { rx: RIGHT_ANGLE }),
    boxAt(0.3, 0.56, 0.28, steel, 0, 1.12, 0.46 * side),
    drumAt(0.2, 0.2, 0.3, 10, dark, 0, 1.46, 0.46 * side, { rx: RIGHT_ANGLE }),
    ballAt(0.2, mid, 0, 2.5, 0.66 * side),
    drumAt(0.09, 0.09, 0.4, 8, steel, 0, 2.28, 0.74 * side, { rx: 0.2 * side }),
  ];
  // The chest is left as an open frame so that the glowing ball at y 2.2 can be seen from outside.
  const cage = SIDES.flatMap((a) => [
    ...SIDES.map((b) => boxAt(0.08, 0.9, 0.08, mid, 0.5 * a, 2.2, 0.44 * b)),
    boxAt(0.08, 0.08, 0.96, mid, 0.5 * a, 2.62, 0),
    boxAt(1.08, 0.08, 0.08, mid, 0, 2.62, 0.44 * a),
    boxAt(1.08, 0.08, 0.08, mid, 0, 1.78, 0.44 * a),
  ]);
  const machine = [
    ...SIDES.flatMap(leg),
    boxAt(0.6, 0.42, 0.9, dark, 0, 1.56, 0),
    ...cage,
    markGlow(ballAt(0.2, 0x7ad8ff, 0, 2.2, 0)),
    drumAt(0.06, 0.06, 0.86, 6, gear, 0, 2.2, 0),
    boxAt(0.36, 0.3, 0.4, steel, 0.06, 2.84, 0),
    markGlow(boxAt(0.04, 0.07, 0.3, 0x7ad8ff, 0.25, 2.86, 0)),
  ];
  const wood = (w: number, h: number, d: number, px: number, y: number, pz: number, turn = {}) =>
    boxAt(w, h, d, WOOD_COLOR, px, y, pz, { ...plank, ...turn });
  // The scaffold stands behind the machine, on the -x side. The ladder's rungs follow `-2.02 + 0.3
  // * y` because its beams lean by 0.3 radians, whose tangent is about 0.31; change both together.
  const scaffold = [
    ...SIDES.flatMap((b) => [wood(0.09, 2.6, 0.09, -1.35, 1.3, 0.8 * b), wood(0.09, 2.6, 0.09, -0.8, 1.3, 0.8 * b)]),
    wood(0.75, 0.07, 1.8, -1.08, 1.9, 0),
    wood(0.05, 0.06, 1.7, -1.37, 2.4, 0),
    ...SIDES.map((b) => wood(0.05, 2, 0.06, -1.75 + 0.02 * b, 0.95, 0.2 * b, { rz: -0.3 })),
    ...[0.3, 0.7, 1.1, 1.5].map((y) => wood(0.04, 0.04, 0.4, -2.02 + 0.3 * y, y, 0)),
  ];
  // The jib passes right over the post at (1.15, -1.25). Its short end carries the dark
  // counterweight, turned by about 45 degrees to line up with it, and its long end hangs the hook
  // above the machine's head.
  const crane = [
    ...bandedPost(1.15, -1.25, 3, 0.09, 5),
    pipeBetween([1.5, 3, -1.6], [0, 3.2, -0.1], 0.05, steel),
    boxAt(0.3, 0.26, 0.3, dark, 1.48, 2.94, -1.58, { ry: 0.78 }),
    ...hangingCable([1.15, 3.4, -1.25], [0.1, 3.2, -0.2], 0.04, dark),
    pipeBetween([1.15, 3, -1.25], [1.15, 3.42, -1.25], 0.035, steel),
    pipeBetween([0.05, 3.18, -0.15], [0.05, 3.02, -0.15], 0.012, dark, 4),
  ];
  // The quarter turn about z lays the gear flat on the table, since its axle lies along x as
  // built.
  const table = [
    wood(0.6, 0.06, 0.9, 1, 0.5, 1.25),
    ...SIDES.flatMap((a) => SIDES.map((b) => wood(0.06, 0.48, 0.06, 1 + 0.24 * a, 0.24, 1.25 + 0.38 * b))),
    drumAt(0.16, 0.16, 0.3, 10, mid, 0.95, 0.66, 1.1, { rz: RIGHT_ANGLE }),
    ...placeParts(gearWheel(0.13, 8, 0.05, gear), { x: 1.05, y: 0.56, z: 1.5, rz: RIGHT_ANGLE }),
  ];
  // Everything above is in the machine's own units. One scale for the whole group keeps scaffold,
  // crane and table fitted to the machine; `x` and `z` are not scaled by hand.
  return placeParts([...machine, ...scaffold, ...crane, ...table], { x, y: 0.15, z, s: MECH_STATUE_SCALE });
}

/** Over the yard, from level 3; the beams lie at `top`. */
export function gantryCrane(top: number, socket: Point3, statue: Point3): BufferGeometry[] {
  const steel = WORKS.steel;
  // The cross beams and rails are centred on -1, the middle of these two, so moving a post means
  // changing those numbers too.
  const xs = [-2.35, 0.35] as const;
  const zs = [1.2, 4.7] as const;
  const posts = xs.flatMap((x) =>
    zs.flatMap((z) => [
      boxAt(0.2, top, 0.2, steel, x, top / 2, z),
      boxAt(0.42, 0.16, 0.42, WORKS.plinth, x, 0.14, z, stone),
      ...[0.25, 0.5, 0.75].map((share) => boxAt(0.25, 0.08, 0.25, WORKS.mid, x, share * top, z)),
    ]),
  );
  // The diagonal braces have two points and no collars, so `pipeRun` gives one tube for each.
  const frame = xs.flatMap((x) => [
    boxAt(0.22, 0.24, 3.9, steel, x, top, 2.95),
    ...pipeRun([[x, top - 1, 1.28], [x, top - 0.12, 2.1]], 0.045, WORKS.mid, false), // biome-ignore format: one brace
    ...pipeRun([[x, top - 1, 4.62], [x, top - 0.12, 3.8]], 0.045, WORKS.mid, false), // biome-ignore format: one brace
  ]);
  // The trolley takes its x from `statue` and its z from `socket`; the other coordinates aren't
  // read. To rest on the rails, `statue[0]` must lie between -2.35 and 0.35. The ladder gets as
  // many rungs as fit under the beam: a `top` of 3 gives floor(2.7 / 0.32) = 8, the highest at
  // 2.64.
  return [
    ...posts,
    ...frame,
    ...zs.map((z) => boxAt(2.9, 0.2, 0.2, steel, -1, top, z)),
    ...SIDES.map((side) => boxAt(2.7, 0.07, 0.07, WORKS.rail, -1, top + 0.03, socket[2] + 0.16 * side)),
    boxAt(0.5, 0.22, 0.5, WORKS.warning[0], statue[0], top + 0.12, socket[2]),
    drumAt(0.12, 0.12, 0.42, 9, WORKS.dark, statue[0], top - 0.1, socket[2], { rx: RIGHT_ANGLE }),
    boxAt(0.5, 0.05, 3.5, WOOD_COLOR, 0.72, top - 0.02, 2.95, plank),
    boxAt(0.04, 0.04, 3.5, steel, 0.94, top + 0.42, 2.95),
    ...[1.3, 2.4, 3.5, 4.6].map((z) => boxAt(0.04, 0.44, 0.04, steel, 0.94, top + 0.2, z)),
    ...Array.from({ length: Math.floor((top - 0.3) / 0.32) }, (_, k) =>
      boxAt(0.04, 0.03, 0.3, IRON_COLOR, -2.49, 0.4 + 0.32 * k, 4.7),
    ),
  ];
}

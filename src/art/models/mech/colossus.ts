/*
 * Assembles a giant out of simple shapes and merges them into two geometries per mark, one for the
 * body and one for the lights. Trunk and head come first, then a leg and an arm for either side
 * are pushed into the same list. The builders work at unscaled size, with the front along positive
 * x and the soles at y 0; scaling happens once, after the merge. Finished pairs are kept in a map
 * and handed out again for the same mark.
 */
import type { BufferGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { joinParts, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { MECH, MECH_KIND_COLORS } from './colors';

/** Five war machines in one: a giant with the sword of one of them and the guns of another. */

type Livery = readonly [main: number, trim: number];

/**
 * Keyed by the sign of z, the same values that SIDES yields in the assembly loop.
 */
const LEGS = { [-1]: MECH_KIND_COLORS.flamer, 1: MECH_KIND_COLORS.medic } as const;
const CHEST = MECH_KIND_COLORS.brawler;
/**
 * Must agree with the weapon choice in colossusGeometry: side -1 carries the sword in the
 * brawler's colours, side 1 the guns in the gunner's.
 */
const ARMS = { [-1]: MECH_KIND_COLORS.brawler, 1: MECH_KIND_COLORS.gunner } as const;
const CORE = 0x7fe8ff;
const VISOR = 0xffd060;
const SIGNAL = 0xff5a3a;

/**
 * Mark 1 gives 0.83 and mark 5 gives 1.03.
 */
const colossusScale = (mark: number): number => 0.78 + 0.05 * mark;

/**
 * Stacks the studs upwards from y: a start of 2.62 with a gap of 0.22 and a count of 4 ends at
 * 3.28.
 */
const rivets = (x: number, y: number, z: number, count: number, gap: number): Parts =>
  Array.from({ length: count }, (_, k) => ballAt(0.06, MECH.stud, x, y + gap * k, z));

function colossusLeg(parts: Parts, z: number, [main, trim]: Livery): void {
  // Shifts the thigh rivets away from the body's middle on either leg.
  const plate = Math.sign(z) * 0.12;
  parts.push(
    boxAt(1.5, 0.42, 0.95, trim, 0.15, 0.25, z),
    boxAt(0.6, 0.3, 0.9, main, 1, 0.22, z, { rz: -0.35 }),
    boxAt(1.6, 0.1, 1.05, MECH.iron, 0.15, 0.05, z),
    drumAt(0.34, 0.34, 0.9, 12, MECH.plate, 0, 0.55, z, { rx: RIGHT_ANGLE }),
    drumAt(0.42, 0.55, 1.5, 8, main, 0, 1.3, z),
    boxAt(0.16, 1.2, 0.62, trim, 0.5, 1.35, z, { rz: 0.06 }),
    tubeBetween([-0.5, 0.6, z], [-0.52, 1.4, z], 0.13, 0.13, MECH.iron, 8),
    tubeBetween([-0.52, 1.3, z], [-0.5, 2.1, z], 0.08, 0.08, MECH.piston, 8),
    ballAt(0.48, MECH.plate, 0, 2.15, z, { sx: 1, sy: 0.85, sz: 1 }),
    boxAt(0.14, 0.4, 0.5, trim, 0.48, 2.18, z),
    boxAt(0.95, 1.3, 1, main, 0, 2.9, z),
    boxAt(0.12, 1, 0.7, trim, 0.52, 2.95, z),
    ...rivets(0.59, 2.62, z + plate, 4, 0.22),
  );
}

function sword(z: number): Parts {
  const parts = [
    boxAt(0.5, 0.5, 0.34, MECH.iron, 0.55, 2.75, z),
    boxAt(0.2, 0.9, 0.36, MECH.brass, 0.85, 2.72, z),
    boxAt(2.6, 0.5, 0.09, MECH.blade, 2.2, 2.5, z, { rz: -0.18 }),
    boxAt(2.5, 0.1, 0.13, MECH.fuller, 2.22, 2.62, z, { rz: -0.18 }),
  ];
  // The cone is shaped at the origin and moved last, because these calls change the vertices in
  // order: flattening after the move would also shrink its z offset, and turning would swing it
  // round the origin. The extra 0.18 matches the slope of the blade.
  const tip = coneAt(0.26, 0.55, 4, MECH.blade, 0, 0, 0)
    .scale(1, 1, 0.18)
    .rotateZ(-RIGHT_ANGLE - 0.18);
  // The blade's far end lies near x 3.48, y 2.27. With its centre here and half its length of 0.55
  // reaching back, the tip's base lands at about the same point.
  return [...parts, tip.translate(3.72, 2.22, z)];
}

/**
 * The feed hose runs up and back to 0.8 of the arm's z, so it leans towards the trunk on either
 * side.
 */
const guns = (z: number): Parts => [
  boxAt(1, 0.95, 1, MECH.iron, 0.6, 2.75, z),
  ...[-0.28, 0, 0.28].map((k) => drumAt(0.13, 0.13, 1.1, 10, MECH.frame, 1.1, 2.75, z + k, { rz: RIGHT_ANGLE })),
  tubeBetween([0.2, 3.2, z], [-0.5, 4.4, 0.8 * z], 0.12, 0.12, MECH.hazard, 8),
];

function colossusArm(parts: Parts, z: number, [main, trim]: Livery, armed: boolean): void {
  // Gives the shoulder plates their outward offset and makes the tilted one drop at its outer edge
  // on both arms.
  const out = Math.sign(z);
  parts.push(
    ballAt(0.75, main, 0, 5.55, z, { sx: 1, sy: 0.8, sz: 1.1 }),
    boxAt(1.35, 0.22, 1.25, trim, 0, 6.08, z + 0.1 * out, { rx: 0.35 * out }),
    boxAt(1.4, 0.3, 0.12, trim, 0, 5.84, z + 0.72 * out),
    tubeBetween([0, 5.3, z], [0, 4.2, z], 0.36, 0.32, MECH.frame, 10),
    ballAt(0.4, MECH.plate, 0, 4.1, z),
    boxAt(0.85, 1.35, 0.85, main, 0.2, 3.45, z, { rz: 0.25 }),
    boxAt(0.12, 1, 0.6, trim, 0.64, 3.52, z, { rz: 0.25 }),
    ...(armed ? sword(z) : guns(z)),
  );
}

function trunk(): Parts {
  const [main, trim] = CHEST;
  const bolts = [0, 1, 2, 3].map((k) => {
    // The half step puts the bolts at 45, 135, 225 and 315 degrees. Their circle of 0.66 lies just
    // outside the iron disc of radius 0.62.
    const a = RIGHT_ANGLE * (k + 0.5);
    return ballAt(0.08, MECH.stud, 1.26, 5.25 + 0.66 * Math.sin(a), 0.66 * Math.cos(a));
  });
  const stacks = SIDES.flatMap((s) => [
    drumAt(0.2, 0.24, 1.6, 10, MECH.frame, -1.05, 6.4, 0.55 * s),
    drumAt(0.28, 0.28, 0.14, 10, MECH.iron, -1.05, 7.2, 0.55 * s),
  ]);
  return [
    boxAt(1.5, 0.75, 2.3, MECH.plate, 0, 3.75, 0),
    boxAt(0.14, 0.6, 1.1, trim, 0.78, 3.75, 0),
    ...[-0.7, 0, 0.7].map((z) => boxAt(0.1, 0.34, 0.42, main, 0.86, 3.66, z)),
    boxAt(1.8, 0.6, 1.9, trim, 0, 4.35, 0),
    boxAt(2, 1.6, 2.6, main, 0, 5.3, 0),
    boxAt(0.16, 1.3, 2.1, trim, 1.02, 5.35, 0, { rz: 0.18 }),
    drumAt(0.62, 0.62, 0.2, 20, MECH.iron, 1.17, 5.25, 0, { rz: RIGHT_ANGLE }),
    ...bolts,
    ...SIDES.flatMap((s) => rivets(1.06, 4.75, 1.18 * s, 5, 0.26)),
    drumAt(0.6, 0.6, 1.9, 16, MECH.tank, -1.2, 5.2, 0, { rx: RIGHT_ANGLE }),
    ...stacks,
  ];
}

function head(): Parts {
  const [main, trim] = CHEST;
  // The antenna's end; the signal ball in lights repeats this x and z slightly higher, so move
  // both together.
  const top: Point3 = [-0.4, 7.82, 0.4];
  return [
    boxAt(0.7, 0.4, 0.7, MECH.frame, 0, 6.2, 0),
    boxAt(1, 0.85, 1, main, 0.05, 6.7, 0),
    boxAt(0.12, 0.6, 0.86, trim, 0.56, 6.6, 0, { rz: 0.2 }),
    boxAt(0.3, 0.16, 0.4, trim, 0.35, 7.16, 0),
    ...SIDES.map((s) => boxAt(0.1, 0.8, 0.12, MECH.brass, 0.4, 7.4, 0.24 * s, { rx: 0.55 * s })),
    tubeBetween([-0.4, 7.05, 0.4], top, 0.03, 0.02, MECH.strut, 5),
  ];
}

/**
 * Positions are tied to the body parts they sit on. The core spans x 1.22 to 1.32 and so stands
 * 0.05 proud of the iron disc, whose face is at 1.27.
 */
const lights = (): Parts => [
  drumAt(0.44, 0.44, 0.1, 20, CORE, 1.27, 5.25, 0, { rz: RIGHT_ANGLE }),
  ...SIDES.map((s) => boxAt(1.4, 0.1, 0.06, CORE, 0, 5.95, 1.32 * s)),
  boxAt(1.86, 0.08, 1.96, CORE, 0, 4.1, 0),
  boxAt(0.06, 0.1, 0.72, VISOR, 0.62, 6.82, 0),
  ballAt(0.07, SIGNAL, -0.4, 7.86, 0.4),
];

/**
 * Entries stay for the life of the module. Callers asking for the same mark share the same
 * geometries, so transforming one in place alters it for the others.
 */
const built = new Map<number, readonly [body: BufferGeometry, glow: BufferGeometry]>();

/** The body, and what shines on it, for a mark of the machines that have merged. */
export function colossusGeometry(mark: number): readonly [body: BufferGeometry, glow: BufferGeometry] {
  const known = built.get(mark);
  if (known) return known;
  const parts = [...trunk(), ...head()];
  for (const side of SIDES) {
    colossusLeg(parts, 0.78 * side, LEGS[side]);
    colossusArm(parts, 1.85 * side, ARMS[side], side < 0);
  }
  const s = colossusScale(mark);
  const both = [joinParts(parts), joinParts(lights())] as const;
  for (const geometry of both) {
    // Scaling about the origin keeps the soles at y 0. The bounding sphere is computed afterwards
    // so that it fits the final size.
    geometry.scale(s, s, s);
    geometry.computeBoundingSphere();
  }
  built.set(mark, both);
  return both;
}

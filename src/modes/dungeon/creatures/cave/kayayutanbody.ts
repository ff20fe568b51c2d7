/*
 * Builds the mesh parts of a worm-like creature and returns them grouped by bone. A table of
 * centreline points and radii shapes the trunk: each stretch between two neighbouring points
 * becomes flesh, an armour band, two rims and sometimes crystals, while head, lips and tooth rings
 * are laid out around a mouth axis along z. One armour source is created at the entry function and
 * handed through the builders, so the order of the calls decides the pattern of each plate.
 * Coordinates belong to the whole model, not to a bone, so a part must go into the group whose
 * joint it should follow.
 */
import { cylinderPrim, lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, crossVec, subVec, unitVec } from '../../../../art/models/points';
import { boulderGeometry, boxGeo, cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain, mirrored, standAlong, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { eulerPart, orientedLeaf, perpUnit, surfaceStrip } from '../kit';
import { ringPart } from '../summit/kit';
import { pathSlice, type Ring, sweptTube } from '../tubes';
import { crystalSpan, cutBall, cutCrystalSpan, DOWN, facingPainter, orb, wetStonePainter } from './kit';

/** The rockgulper's body: armoured segments, a mouth full of grinding rings, and the burrow that it rears out of. */

export const STONE_DARK = 0x4c3f4a;
const STONE_LIGHT = 0xb39c92;
const FLESH = 0xb8586a;
const PALE = 0xf0b49c;
const THROAT = 0x6a1c38;
const GULLET = 0xff7a3a;
const GULLET_CORE = 0xffe08a;
const TOOTH = 0xfff4dc;
const RUBBLE = 0x9a8c88;
const IRON = 0x5a5e6a;
const STEEL = 0xc2cad4;
const WOOD = 0xaa7842;
const WOOD_BASE = 0x684426;
const GLASS = 0xffdc7a;

/**
 * Family is the index into this list, so swapping the entries swaps the colours of the crystals
 * that are chosen by number.
 */
const CRYSTALS = [
  { tip: 0x7ff2ff, base: 0x2a7ac0 },
  { tip: 0xe0a2ff, base: 0x6a3ab0 },
] as const;

type Family = 0 | 1;

/** From the tip of the tail through the burrow up to the head. */
const SPINE: readonly Ring[] = [
  [-0.5, 0.34, -4.85, 0.28],
  [0.2, 0.5, -4.35, 0.46],
  [0.85, 0.62, -3.7, 0.62],
  [1.37, 0.72, -2.91, 0.76],
  [1.73, 0.78, -1.99, 0.85],
  [1.45, 0.8, -1.2, 0.92],
  [0.9, 0.5, -0.42, 0.93],
  [0.35, 1.45, -0.28, 0.92],
  [0, 2.6, -0.1, 0.9],
  [0, 3.65, 0.08, 0.86],
  [0, 4.5, 0.5, 0.82],
  [0, 5, 1.05, 0.79],
];

/**
 * Valid indices are 0 to 11. The cast hides an undefined ring from the compiler, and destructuring
 * it would throw. The radius is left out here; girth reads it.
 */
export function spinePoint(i: number): Point3 {
  const [x, y, z] = SPINE[i] as Ring;
  return [x, y, z];
}

const girth = (i: number): number => (SPINE[i] as Ring)[3];

/**
 * Equals the y of the last spine ring. The head's shell starts at z 1.1 with radius 0.79, just in
 * front of that ring at z 1.05 with the same radius, so moving one means moving the other.
 */
const HEAD_Y = 5;
const HEAD_END = 2.35;

/** Around the axis of the mouth; 0 is above it. */
const around = (angle: number, out: number, z: number): Point3 => [
  out * Math.sin(angle),
  HEAD_Y + out * Math.cos(angle),
  z,
];

export const mouthAxis = (z: number): Point3 => [0, HEAD_Y, z];

export const LIPS = [1, 2, 3, 4, 5, 6] as const;

/**
 * Lips are numbered from 1 and stand 60 degrees apart, starting above the mouth. Lip 1 has out [0,
 * 1, 0] and hinge [-1, 0, 0]; lip 4 is opposite it, below. The hinge is at right angles to out in
 * the plane of the rim, and a positive right-handed turn about it swings the tip outward, which
 * opens the mouth.
 */
export function lip(number: number): { root: Point3; tip: Point3; out: Point3; hinge: Point3 } {
  const angle = (Math.PI * (number - 1)) / 3;
  const [x, y] = [Math.sin(angle), Math.cos(angle)];
  return {
    root: around(angle, 0.88, HEAD_END - 0.04),
    tip: around(angle, 0.35, 2.8),
    out: [x, y, 0],
    hinge: [-y, x, 0],
  };
}

type Armour = () => VertexPainter;

/**
 * The seed lives in the closure and moves on by 1.3 at each call, so the plates get 1.3, 2.6 and
 * so on. A new call placed before others shifts the pattern of the plates that follow it.
 */
function armourMaker(): Armour {
  let seed = 0;
  return () => {
    seed += 1.3;
    return wetStonePainter(STONE_DARK, STONE_LIGHT, { seed, streak: 0.25, wet: 0xfff6e0, wetAmount: 0.2 });
  };
}

const crystal = (from: Point3, to: Point3, radius: number, family: Family): ShapePart =>
  crystalSpan(from, to, radius, CRYSTALS[family].tip, { to: CRYSTALS[family].base, glow: 0.85 });

/**
 * at runs from 0 to 1 along the segment and aside weighs the sideways direction against the back.
 * The last entry is how far the tip leans towards the tail, as a share of the length; where it is
 * absent, segment takes 0.25.
 */
type Growth = readonly [at: number, aside: number, length: number, radius: number, family: Family, back?: number];

/**
 * Neighbouring segments swap their main colour because the family follows the parity of i. Length
 * grows with amount, but the thickness of the biggest crystal grows with its square root: at 1.2
 * it is 0.9 long and about 0.153 thick.
 */
function growths(i: number, amount: number): Growth[] {
  const own = (i % 2) as Family;
  const other = ((i + 1) % 2) as Family;
  const large: Growth[] = [
    [0.5, 0, 0.75 * amount, 0.14 * Math.sqrt(amount), own],
    [0.38, 0.9, 0.42 * amount, 0.09, other],
    [0.62, -0.9, 0.48 * amount, 0.1, own],
  ];
  // The two small crystals need more than 0.7, so a segment with exactly 0.7 keeps the three large
  // ones.
  if (amount <= 0.7) return large;
  return [...large, [0.7, 0.35, 0.3 * amount, 0.07, 1, 0.5], [0.3, -0.4, 0.26 * amount, 0.06, 0, 0.5]];
}

/** Its crystals grow upward on the ground, and out of its back where it stands. */
function segment(armour: Armour, i: number, lying: boolean, amount: number): PartList {
  // Reads ring i + 1 as well, so i may be at most 10.
  const [from, to] = [spinePoint(i), spinePoint(i + 1)];
  const along = unitVec(subVec(to, from));
  const length = Math.hypot(...subVec(to, from));
  const radius = (girth(i) + girth(i + 1)) / 2;
  // The reference direction differs because a lying segment has its back towards the sky, while a
  // standing one has it towards negative z, away from the side the mouth faces.
  const back = perpUnit(lying ? [0, 1, 0] : [0, 0.25, -1], along);
  // The armour covers 0.64 of the length around 0.52, so it ends at 0.2 and 0.84, where the two
  // rims sit. The flesh stays bare beyond them, which leaves room for the joints.
  const side = crossVec(along, back);
  return [
    {
      geo: sweptTube(pathSlice(SPINE, i, i + 1, 2), 10, { up: [0, 0, 1] }),
      color: FLESH,
      paint: facingPainter(PALE, DOWN, { seed: 3 * i, lo: 0.3, hi: 0.9 }),
    },
    {
      geo: cylinderPrim(1.13 * radius, 1.1 * radius, 0.64 * length, 12, true),
      color: STONE_LIGHT,
      pos: lerpPoint(from, to, 0.52),
      quat: standAlong(along),
      paint: armour(),
    },
    ringPart(lerpPoint(from, to, 0.84), along, 1.12 * radius, 0.06, STONE_DARK, { seg: 12 }),
    ringPart(lerpPoint(from, to, 0.2), along, 1.08 * radius, 0.05, STONE_LIGHT, { seg: 12 }),
    amount > 0 &&
      growths(i, amount).map(([at, aside, size, thick, family, lean = 0.25]) => {
        const out = unitVec(addScaled(back, side, aside));
        // The foot starts at 1.05 of the radius, inside the armour at 1.1 to 1.13, so no gap shows
        // under the crystal.
        const root = addScaled(lerpPoint(from, to, at), out, 1.05 * radius);
        // along points to the head, so the negative factor leans the tip towards the tail: a size
        // of 0.75 with a lean of 0.25 moves it back by about 0.19.
        return crystal(root, addScaled(addScaled(root, out, size), along, -lean * size), thick, family);
      }),
  ];
}

function burrow(): PartList {
  // The fixed seed gives the same boulders at each build. The generator is shared by the nine
  // stones, so adding one in the middle reshapes those after it.
  const rng = makeRng(7311);
  return [
    times(9, (k) => {
      const angle = (Math.PI * 2 * k) / 9 + 0.3;
      const out = 1.25 + 0.18 * (k % 3);
      const size = 0.22 + 0.08 * (k % 4);
      // The ring is centred on x 0.75, z -0.35, near the spine points where the body comes out of
      // the ground. The centre lies at 0.4 of the height scale, so the lower part of a stone is
      // sunk into the floor.
      const pos: Point3 = [0.75 + out * Math.sin(angle), 0.4 * size, -0.35 + out * Math.cos(angle)];
      const geo = boulderGeometry(rng, { rough: 0.3, sx: 1.3 * size, sy: size, sz: size });
      return eulerPart(geo, RUBBLE, pos, 0, angle, 0.3, { paint: wetStonePainter(0x3a3430, RUBBLE, { seed: k }) });
    }),
    [0.2, 1.4, 2.6, 3.8, 5].map((angle, j) => {
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      const pos: Point3 = [0.75 + 1.55 * sin, 0.015, -0.35 + 1.55 * cos];
      const { tip } = CRYSTALS[(j % 2) as Family];
      return surfaceStrip(pos, [0, 1, 0], [sin, 0, cos], j % 2 ? 0.6 : 0.9, 0.07, tip, { glow: 0.7 });
    }),
    crystal([1.9, 0, -0.9], [2.1, 0.45, -0.95], 0.08, 0),
    crystal([-0.4, 0, 0.4], [-0.6, 0.32, 0.5], 0.06, 1),
    orb(PALE, [0.95, 0.5, -0.42], [1.05, 0.5775, 1.05]),
  ];
}

/**
 * Belongs to the second upright group, so it moves with that segment.
 */
const pickaxe = (): PartList => [
  limbChain(
    [
      [0.62, 2.1, 0.62],
      [0.82, 2.24, 0.78],
      [0.96, 2.2, 0.86],
    ],
    0.05,
    0.035,
    IRON,
    { seg: 4 },
  ),
  coneSpan([0.96, 2.2, 0.86], [1.12, 2.06, 0.9], 0.035, STEEL, { seg: 4 }),
  cylSpan([0.84, 2.24, 0.78], [1.5, 2.72, 1.18], 0.04, WOOD, { to: WOOD_BASE, seg: 5 }),
  surfaceStrip([0.6, 2.05, 0.66], [0.6, 0.1, 0.8], [0.3, 1, 0], 0.4, 0.04, PALE),
];

const scar = (): PartList => [
  surfaceStrip([-0.5, 3.24, 0.85], [-0.5, 0, 0.86], [0, 1, 0], 0.62, 0.09, PALE, { h: 0.06 }),
  crystal([-0.5, 3.15, 0.88], [-0.95, 3.5, 1.4], 0.11, 1),
  crystal([-0.52, 3.35, 0.86], [-0.72, 3.62, 1.16], 0.07, 0),
];

/** Half around its neck, with a lantern at the end. */
function chain(): PartList {
  // Hung from a point on the neck's centreline, so it follows a change of the spine; the loose
  // links and the lantern below have fixed coordinates and would have to be moved by hand.
  const [x, y, z] = lerpPoint(spinePoint(9), spinePoint(10), 0.3);
  return [
    times(10, (j) => {
      // Angles run from -1.6 to 1.64, a little over half a turn, with 0 at the front. The last
      // link ends near [1.02, 3.96, 0.14], where the hanging links take over. Odd and even links
      // face across each other, as in a real chain.
      const angle = 0.36 * j - 1.6;
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      const pos: Point3 = [x + 1.02 * sin, y - 0.05 + 0.012 * j, z + cos];
      return ringPart(pos, j % 2 ? [cos, 0, -sin] : [0, 1, 0], 0.1, 0.03, IRON, { seg: 6 });
    }),
    times(3, (j) => {
      const pos: Point3 = [0.98 + 0.02 * j, 3.88 - 0.15 * j, 0.18 + 0.03 * j];
      return ringPart(pos, j % 2 ? [0, 0, 1] : [1, 0, 0], 0.09, 0.028, IRON, { seg: 6 });
    }),
    eulerPart(cylGeo(0.1, 0.12, 0.24, 6), 0xb88a3a, [1.04, 3.36, 0.24], 0, 0, 0.1, { to: 0x5e4220 }),
    eulerPart(cylGeo(0.08, 0.08, 0.18, 6), GLASS, [1.04, 3.36, 0.24], 0, 0, 0.1, { glow: 0.7 }),
  ];
}

/**
 * dx and dy together have a length of about 1, which puts each foot close to 0.82 from the mouth
 * axis, on the shell. dz shifts it along the head from z 1.5.
 */
const CROWN: readonly (readonly [dx: number, dy: number, dz: number, length: number, radius: number, Family])[] = [
  [0, 1, -0.2, 0.62, 0.13, 0],
  [0.7, 0.7, 0.05, 0.45, 0.09, 1],
  [-0.7, 0.7, 0, 0.48, 0.1, 0],
  [0.35, 0.94, 0.35, 0.36, 0.08, 1],
  [-0.4, 0.92, 0.4, 0.34, 0.07, 1],
];

function head(armour: Armour): PartList {
  const shell: Ring[] = [
    [0, HEAD_Y, 1.1, 0.79],
    [0, HEAD_Y, 1.55, 0.84],
    [0, HEAD_Y, 1.9, 0.9],
    [0, HEAD_Y, HEAD_END, 0.92],
  ];
  // The throat stays narrower than the shell, 0.82 against 0.92 at the rim, which gives the mouth
  // its wall. It begins at z 1.35 because the cut ball behind it ends at 1.1 + 0.3 * 0.79, about
  // 1.34; a higher cut would push flesh into the gullet.
  const throat: Ring[] = [
    [0, HEAD_Y, 1.35, 0.5],
    [0, HEAD_Y, 1.8, 0.7],
    [0, HEAD_Y, HEAD_END, 0.82],
  ];
  return [
    // Its front is cut off behind the gullet.
    eulerPart(cutBall(-1, 0.3), FLESH, mouthAxis(1.1), RIGHT_ANGLE, 0, 0, { scale: 0.79 }),
    { geo: sweptTube(shell, 12, { up: [0, 1, 0] }), color: STONE_LIGHT, paint: armour() },
    ringPart(mouthAxis(1.5), [0, 0, 1], 0.88, 0.07, STONE_DARK, { seg: 12 }),
    ringPart(mouthAxis(2.1), [0, 0, 1], 0.9, 0.08, STONE_DARK, { seg: 12 }),
    { geo: sweptTube(throat, 10, { up: [0, 1, 0], capA: true }), color: THROAT },
    orb(GULLET, mouthAxis(1.42), [0.32, 0.32, 0.16], 1, { glow: 1 }),
    orb(GULLET_CORE, mouthAxis(1.52), 0.16, 1, { glow: 1 }),
    times(8, (k) => {
      const angle = (Math.PI * 2 * k) / 8;
      return coneSpan(around(angle, 0.4, 1.62), around(angle, 0.12, 1.78), 0.06, TOOTH, { to: 0xd8b8a0, seg: 4 });
    }),
    CROWN.map(([dx, dy, dz, length, radius, family]) => {
      // The first crystal stands at [0, 5.82, 1.3] and ends near [0, 6.44, 1.02]: the -0.45 makes
      // the whole crown sweep backward.
      const root: Point3 = [0.82 * dx, HEAD_Y + 0.82 * dy, 1.5 + dz];
      return crystal(root, addScaled(root, [0.7 * dx, dy, -0.45], length), radius, family);
    }),
    mirrored((s) =>
      times(3, (j) => orb(CRYSTALS[0].tip, [0.86 * s, HEAD_Y + 0.2 - 0.2 * j, 1.7 + 0.08 * j], 0.05, 0, { glow: 1 })),
    ),
  ];
}

interface ToothRing {
  readonly z: number;
  readonly radius: number;
  readonly count: number;
  readonly length: number;
  readonly width: number;
  /**
   * An angle in radians added to each tooth, so the two rings do not line up.
   */
  readonly turn: number;
  /**
   * Index of the tooth that is snapped off. When absent it equals no index, and the ring is whole.
   */
  readonly broken?: number;
}

/** The outer ring and the inner one. */
export const TOOTH_RINGS: readonly [ToothRing, ToothRing] = [
  { z: 1.98, radius: 0.72, count: 14, length: 0.36, width: 0.075, turn: 0, broken: 3 },
  { z: 1.8, radius: 0.56, count: 11, length: 0.3, width: 0.065, turn: 0.2 },
];

/**
 * Teeth point inward and forward. An outer one goes from radius 0.72 at z 1.98 to radius 0.36 at
 * about z 2.18; an inner one ends at z 1.965, still behind the outer roots, so the rings can turn
 * separately without their teeth meeting.
 */
const toothRing = ({ z, radius, count, length, width, turn, broken }: ToothRing): PartList => [
  ringPart(mouthAxis(z), [0, 0, 1], radius + 0.04, 0.05, PALE, { seg: 12 }),
  times(count, (c) => {
    const angle = (Math.PI * 2 * c) / count + turn;
    const root = around(angle, radius, z);
    const tip = around(angle, radius - length, z + 0.55 * length);
    if (c === broken) return cutCrystalSpan(root, lerpPoint(root, tip, 0.45), width, TOOTH, { seg: 4 });
    return coneSpan(root, tip, width, TOOTH, { to: 0xe0c8a8, seg: 4 });
  }),
];

function lipParts(armour: Armour, number: number): PartList {
  const { root, tip, out } = lip(number);
  const [x, y] = out;
  const spike = lerpPoint(root, tip, 0.25);
  // Sits near the tip and is aimed halfway to the mouth axis, so the small teeth close in over the
  // opening.
  const tooth = lerpPoint(root, tip, 0.8);
  const gem = lerpPoint(root, tip, 0.35);
  return [
    // Its narrow end lies behind the rim, so that it stays joined to the head when it opens.
    orientedLeaf(lerpPoint(root, tip, -0.3), tip, 0.74, STONE_LIGHT, [x, y, 0.3], { d: 0.08, paint: armour() }),
    coneSpan(spike, addScaled(spike, [x, y, -0.2], 0.28), 0.06, STONE_DARK, { seg: 4 }),
    coneSpan(tooth, lerpPoint(tooth, mouthAxis(2.52), 0.5), 0.04, TOOTH, { seg: 3 }),
    number === 2 && crystal(gem, addScaled(gem, [x, y, 0.1], 0.32), 0.06, 0),
  ];
}

/** Someone tried to pin it down. */
const shackles = (): PartList => [
  limbChain(
    [
      [2.55, 0.05, -2.85],
      [2.25, 0.95, -2.7],
      [1.5, 1.48, -2.45],
      [0.8, 1.05, -2.2],
      [0.55, 0.2, -2.05],
    ],
    0.06,
    0.06,
    IRON,
    { seg: 4 },
  ),
  eulerPart(boxGeo(0.9, 0.12, 0.22), WOOD, [2.6, 0.12, -2.4], 0, 0.6, 0.15, { to: WOOD_BASE }),
];

/**
 * Segment 0 is built here with amount 0, which skips its crystals. The cone carries on in the
 * direction from ring 1 to ring 0, so the tail ends along its own line.
 */
function tailTip(armour: Armour): PartList {
  const end = spinePoint(0);
  const away = unitVec(subVec(end, spinePoint(1)));
  return [
    segment(armour, 0, true, 0),
    coneSpan(end, addScaled(end, away, 0.55), 0.26, STONE_LIGHT, { seg: 8, paint: armour() }),
  ];
}

export function rockgulperParts(): PartList {
  const armour = armourMaker();
  // The ball at ring i has that ring's radius and fills the gap that opens between two segments
  // when they bend.
  const upright = (i: number, amount: number, joint: number, paint?: VertexPainter): PartList => [
    segment(armour, i, false, amount),
    orb(FLESH, spinePoint(i), joint, 1, { paint }),
  ];
  // Group names must match the names of the bones they are bound to; those of the rings, lips and
  // tail are put together from numbers that start at 1.
  return [
    boneGroup('kok', burrow()),
    boneGroup('g1', upright(6, 1.15, 0.93, facingPainter(PALE, DOWN, { seed: 2 }))),
    boneGroup('g2', [upright(7, 1.2, 0.92), pickaxe()]),
    boneGroup('g3', [upright(8, 1, 0.9), scar()]),
    boneGroup('g4', [upright(9, 0.9, 0.86), chain()]),
    boneGroup('g5', upright(10, 0.75, 0.82)),
    boneGroup('kafa', head(armour)),
    TOOTH_RINGS.map((ring, i) => boneGroup(`dis${i + 1}`, toothRing(ring))),
    LIPS.map((number) => boneGroup(`dudak${number}`, lipParts(armour, number))),
    [0.95, 0.85, 0.7, 0.55, 0.4].map((amount, k) => {
      // Counts from the burrow towards the tail: k1 holds segment 5 and k5 segment 1, which also
      // carries the tail tip with segment 0. The crystals shrink the same way.
      const i = 5 - k;
      return boneGroup(`k${k + 1}`, [
        segment(armour, i, true, amount),
        orb(FLESH, spinePoint(i), 0.99 * girth(i)),
        k === 2 && shackles(),
        k === 4 && tailTip(armour),
      ]);
    }),
  ];
}

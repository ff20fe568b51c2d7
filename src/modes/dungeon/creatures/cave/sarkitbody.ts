/*
 * Builds the stone giant's body as groups of parts, one group for each bone that carries some of
 * it. A single quarry hands out rocks and dripstone spikes, and it holds the random generator and
 * a running paint seed that the body builders share. What a stone looks like therefore depends on
 * how many were drawn before it, and the order of calls is part of the design. Coordinates are
 * those of the whole standing body, not relative to a bone, and the exported joint functions keep
 * skeleton and stone lined up.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, subVec } from '../../../../art/models/points';
import { boulderGeometry, boxGeo, cylGeo, domeGeo, facetGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { eulerPart, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { ringPart } from '../summit/kit';
import { crystalSpan, cutCrystalSpan, orb, wetStonePainter } from './kit';

/** The stalactite giant's body: rocks, what dripped onto them, and what miners lost on them. */

export const STONE_DARK = 0x4a4660;
const STONE_LIGHT = 0xa8a2bc;
const MOSS = 0x4f9a6a;
const CAP = 0x7fffd0;
const CRYSTAL = 0x8ff0ff;
/**
 * The _BASE colours are mostly the second colour of a blend, passed as "to" beside their brighter
 * partner.
 */
const CRYSTAL_BASE = 0x2f78b8;
const PURPLE = 0xd2a6ff;
const PURPLE_BASE = 0x5a3aa0;
export const CORE = 0xffb04a;
const CORE_BASE = 0xd8581e;
const CORE_CENTRE = 0xfff0b0;
const EYE = 0xffd25a;
const SOCKET = 0x1c1828;
const IRON = 0x5c6270;
const STEEL = 0xc4ccd8;
const WOOD = 0xb07c46;
const WOOD_BASE = 0x6c4526;
const BINDING = 0x3c2c24;
const HELMET = 0xf0b83c;
const HELMET_BASE = 0x8a6a28;
const LAMP = 0xfff2b0;

/**
 * Side 1 is the left one, at positive x, and -1 mirrors it: the elbow is at x 1.3 or -1.3.
 * Shoulder and elbow are also the origins of the arm bones, so moving them here moves the bending
 * points along with the stone. The fist has no bone and just places parts.
 */
export function armJoints(s: 1 | -1): Record<'shoulder' | 'elbow' | 'fist', Point3> {
  return { shoulder: [1.02 * s, 2.84, 0], elbow: [1.3 * s, 2.04, 0.08], fist: [1.42 * s, 1.12, 0.24] };
}

/**
 * The bones of thigh and shin start at these points, and the leg's stones are laid out from them
 * as well.
 */
export function legJoints(s: 1 | -1): Record<'hip' | 'knee', Point3> {
  return { hip: [0.46 * s, 1.4, 0], knee: [0.56 * s, 0.78, 0.08] };
}

/**
 * The tools that the body builders share. Calling one changes the state behind it, so an added or
 * removed call alters the stones that come after.
 */
interface Quarry {
  /** The next stretch of wet stone. */
  readonly stone: (streak?: number) => VertexPainter;
  /**
   * Takes one boulder from the random sequence and one paint seed. Without a turn it stands
   * straight, and detail is 1 unless given.
   */
  readonly rock: (centre: Point3, radii: Point3, turn?: Point3, detail?: number) => ShapePart;
  /**
   * Takes a paint seed but no random shape, so adding a spike repaints later stones and leaves
   * their form alone.
   */
  readonly spike: (from: Point3, to: Point3, radius: number, ring?: boolean) => PartList;
}

/**
 * Starts from a fixed number, so each build goes through the same sequence and the giant comes out
 * the same.
 */
function quarry(): Quarry {
  const rng = makeRng(5021);
  let seed = 0;
  const stone = (streak?: number): VertexPainter => {
    // Steps the seed before use: the first painter gets 1.7, the second 3.4. The number is copied
    // into the options, so later steps don't reach painters already made.
    seed += 1.7;
    // With no streak given, the key is left out altogether, not passed as undefined.
    return wetStonePainter(STONE_DARK, STONE_LIGHT, streak === undefined ? { seed } : { seed, streak });
  };
  return {
    stone,
    // The shape is drawn before the paint, since the fields are evaluated from top to bottom.
    rock: (centre, [sx, sy, sz], turn = [0, 0, 0], detail = 1) => ({
      geo: boulderGeometry(rng, { rough: 0.22, flatTop: 1, detail, sx, sy, sz }),
      color: STONE_LIGHT,
      pos: centre,
      rot: turn,
      paint: stone(),
    }),
    // The collar sits 0.3 of the way to the tip and scales with the spike: a radius of 0.16 gives
    // a ring of about 0.125. Without a ring the list holds false in its place, which a PartList
    // allows.
    spike: (from, to, radius, ring = false) => [
      coneSpan(from, to, radius, STONE_LIGHT, { seg: 6, paint: stone(0.6) }),
      ring &&
        ringPart(lerpPoint(from, to, 0.3), subVec(to, from), 0.78 * radius, 0.18 * radius, STONE_DARK, { seg: 7 }),
    ],
  };
}

const crystal = (from: Point3, to: Point3, radius: number): ShapePart =>
  crystalSpan(from, to, radius, CRYSTAL, { to: CRYSTAL_BASE, glow: 0.85 });

const purple = (from: Point3, to: Point3, radius: number): ShapePart =>
  crystalSpan(from, to, radius, PURPLE, { to: PURPLE_BASE, glow: 0.85 });

/**
 * The stem is an offset from the foot, not an end point. Lean tilts the cap and leaves the stem as
 * it is.
 */
function mushroom(foot: Point3, stem: Point3, thick: number, cap: number, lean: number): PartList {
  const top = addScaled(foot, stem);
  return [
    cylSpan(foot, top, thick, STONE_LIGHT, { seg: 4 }),
    eulerPart(domeGeo(cap, 6, 2), CAP, top, lean, 0, 0, { glow: 0.85 }),
  ];
}

const hips = ({ rock, spike }: Quarry): PartList => [
  rock([0, 1.48, -0.04], [0.66, 0.42, 0.48]),
  rock([0.32, 1.3, 0.12], [0.3, 0.28, 0.3]),
  rock([-0.34, 1.32, 0.1], [0.3, 0.28, 0.3]),
  orb(MOSS, [-0.3, 1.66, -0.36], [0.3, 0.1, 0.18]),
  (
    [
      [-0.38, 1.72, -0.42],
      [-0.22, 1.7, -0.46],
      [-0.46, 1.66, -0.32],
    ] as const
  ).map((foot, j) => mushroom(foot, [0, 0.08 + 0.02 * j, -0.02], 0.012, 0.045 - 0.008 * j, 0)),
  [-0.3, -0.1, 0.12, 0.34].map((x, j) => {
    // Drips away from the middle start further back, to follow the round of the hips: x = -0.3
    // gives 0.06, so z is 0.24 and not 0.3. The odd ones hang lower, to 0.8.
    const out = 0.2 * Math.abs(x);
    return spike([x, 1.2, 0.3 - out], [1.05 * x, j % 2 ? 0.8 : 0.92, 0.34 - out], 0.06);
  }),
];

/**
 * Ring, crystal and bright centre lie one before the other, at z 0.66, 0.7 and 0.84. Equal depths
 * would bury the centre in the crystal.
 */
const heart = ({ stone }: Quarry): PartList => [
  ringPart([0, 2.6, 0.66], [0, 0, 1], 0.3, 0.1, STONE_DARK, { seg: 9, paint: stone() }),
  eulerPart(facetGeo(0.28), CORE, [0, 2.6, 0.7], 0, 0, 0.78, { to: CORE_BASE, scale: [0.9, 1.25, 0.7], glow: 1 }),
  eulerPart(facetGeo(0.13), CORE_CENTRE, [0, 2.6, 0.84], 0, 0.4, 0, { glow: 1 }),
  (
    [
      [0.42, 2.92, 0.62],
      [-0.48, 2.86, 0.58],
      [0.5, 2.3, 0.6],
      [-0.34, 2.18, 0.6],
      [0.05, 2.06, 0.64],
    ] as const
  ).map((end) => {
    // A vein runs from the heart's centre toward its end point, flat in x and y because the strip
    // faces forward. For the first end that is [0.42, 0.32, 0], 0.53 long, and the strip gets 0.8
    // of it, 0.42.
    const along: Point3 = [end[0], end[1] - 2.6, 0];
    const look = { h: 0.04, glow: 0.9 };
    const length = 0.8 * Math.hypot(...along);
    return surfaceStrip(lerpPoint([0, 2.6, 0.72], end, 0.55), [0, 0, 1], along, length, 0.035, CORE, look);
  }),
];

/**
 * Both shoulders have the same layout, but each spike takes a new paint seed, so left and right
 * don't match in colour. Three spikes stand up and two hang down.
 */
const shoulder = (s: 1 | -1, { spike }: Quarry): PartList => [
  spike([0.96 * s, 3.2, 0.06], [1.06 * s, 3.68, 0.1], 0.16, true),
  spike([1.2 * s, 3.12, -0.12], [1.5 * s, 3.5, -0.2], 0.12),
  spike([0.7 * s, 3.18, -0.2], [0.66 * s, 3.5, -0.36], 0.1),
  spike([1.32 * s, 2.74, -0.1], [1.42 * s, 2.22, -0.14], 0.1),
  spike([1.12 * s, 2.6, -0.3], [1.16 * s, 2, -0.34], 0.09),
  crystal([1.1 * s, 3.1, 0.25], [1.32 * s, 3.36, 0.42], 0.07),
];

/**
 * In the first table the fourth number is a size: the tip lies 0.7 of it higher and 0.6 of it
 * further back. The row [0, 3.2, -0.5, 0.44] ends at y 3.51, z -0.76.
 */
const back = ({ spike }: Quarry): PartList => [
  (
    [
      [0, 3.2, -0.5, 0.44],
      [0.3, 3.05, -0.66, 0.34],
      [-0.32, 3.02, -0.64, 0.36],
      [0.05, 2.7, -0.8, 0.3],
      [-0.1, 2.35, -0.66, 0.26],
    ] as const
  ).map(([x, y, z, h]) => spike([x, y, z], [1.3 * x, y + 0.7 * h, z - 0.6 * h], 0.11)),
  crystal([0.2, 3.1, -0.55], [0.36, 3.5, -0.8], 0.09),
  purple([-0.18, 2.9, -0.7], [-0.4, 3.18, -1], 0.07),
  [-0.5, -0.2, 0.15, 0.45].map((x, j) => {
    // Drawn back toward the sides like the drips under the hips, here to follow the waist.
    const out = 0.3 * Math.abs(x);
    return spike([x, 2.02, 0.35 - out], [x, j % 2 ? 1.5 : 1.62, 0.38 - out], 0.07);
  }),
  orb(MOSS, [0.35, 3.05, -0.55], [0.36, 0.12, 0.26], 1, { rot: [0.3, 0, 0] }),
  (
    [
      [0.45, 3.12, -0.62],
      [0.3, 3.15, -0.66],
      [0.52, 3.05, -0.52],
    ] as const
  ).map((foot, j) => mushroom(foot, [0, 0.1, -0.04], 0.014, 0.06 - 0.012 * j, 0.3)),
];

/** Stuck in its left shoulder. */
function pickaxe(): PartList {
  // The handle and its three bindings share this line, so the bindings stay on the wood when it
  // moves. Its lower end meets the iron head near the middle point of the chain below.
  const grip: readonly [Point3, Point3] = [
    [0.8, 3.12, 0.36],
    [1.12, 3.72, 0.78],
  ];
  return [
    limbChain(
      [
        [0.62, 3, 0.28],
        [0.78, 3.12, 0.36],
        [0.94, 3.16, 0.38],
      ],
      0.045,
      0.035,
      IRON,
      { seg: 4 },
    ),
    coneSpan([0.94, 3.16, 0.38], [1.12, 3.1, 0.36], 0.035, STEEL, { seg: 4 }),
    cylSpan(...grip, 0.035, WOOD, { to: WOOD_BASE, seg: 5 }),
    [0.55, 0.65, 0.75].map((f) =>
      ringPart(lerpPoint(...grip, f), [0.32, 0.6, 0.42], 0.042, 0.012, BINDING, { seg: 6 }),
    ),
    surfaceStrip([0.68, 3.05, 0.34], [0.3, 0.5, 0.8], [1, 0.4, 0], 0.3, 0.03, SOCKET),
  ];
}

/**
 * Dome and brim have the same place and tilt and must be moved together. The lamp and its mount
 * have positions of their own and have to follow by hand.
 */
const helmet = (): PartList => [
  eulerPart(domeGeo(0.2, 8, 3), HELMET, [-1, 3.34, 0.07], 0.25, 0, 0.15, { to: HELMET_BASE }),
  eulerPart(cylGeo(0.26, 0.26, 0.025, 10), HELMET_BASE, [-1, 3.34, 0.07], 0.25, 0, 0.15),
  eulerPart(cylGeo(0.05, 0.06, 0.06, 6), IRON, [-0.98, 3.46, 0.26], 1.3, 0, 0.1),
  orb(LAMP, [-0.98, 3.47, 0.3], 0.04, 0, { glow: 0.6 }),
];

/**
 * The stones are drawn from top to bottom here. A rock put in early shifts the random sequence for
 * the rest of the torso and for head, jaw, arms and legs, so a new one disturbs least at the end.
 */
const torso = (stones: Quarry): PartList => [
  stones.rock([0, 1.88, 0], [0.58, 0.38, 0.44]),
  stones.rock([0, 2.55, 0.02], [0.98, 0.74, 0.68], [0, 0.2, 0], 2),
  stones.rock([0, 2.9, -0.35], [0.8, 0.5, 0.45]),
  mirrored((s) => [
    stones.rock([0.42 * s, 2.55, 0.48], [0.42, 0.48, 0.28], [0, 0.3 * s, 0.1 * s]),
    stones.rock([0.98 * s, 2.9, 0], [0.5, 0.44, 0.5], [0, 0.5 * s, 0]),
  ]),
  heart(stones),
  mirrored((s) => shoulder(s, stones)),
  back(stones),
  pickaxe(),
  helmet(),
];

/**
 * The sideways turns of the brows change sign with the side, which mirrors them. The eyes are
 * uneven on purpose of the sizes given: 0.04 on the left, 0.05 on the right.
 */
const head = ({ rock, spike, stone }: Quarry): PartList => [
  rock([0, 3.28, 0.42], [0.38, 0.32, 0.34]),
  mirrored((s) => [
    eulerPart(boxGeo(0.3, 0.1, 0.16), STONE_LIGHT, [0.15 * s, 3.42, 0.7], 0.15, -0.2 * s, -0.32 * s, {
      paint: stone(),
    }),
    orb(SOCKET, [0.14 * s, 3.3, 0.72], 0.075),
    orb(EYE, [0.14 * s, 3.3, 0.77], s === 1 ? 0.04 : 0.05, 1, { glow: 1 }),
  ]),
  surfaceStrip([0.16, 3.38, 0.74], [0, 0.2, 1], [0.4, 1, 0], 0.22, 0.025, CORE, { h: 0.03, glow: 0.9 }),
  crystalSpan([0.2, 3.42, 0.7], [0.36, 3.66, 0.82], 0.05, CORE, { to: CORE_BASE, seg: 4, glow: 0.9 }),
  rock([0, 3.2, 0.74], [0.09, 0.12, 0.1]),
  spike([0.05, 3.5, 0.3], [0.1, 3.82, 0.18], 0.09),
  spike([-0.15, 3.48, 0.36], [-0.26, 3.7, 0.3], 0.07),
];

const jaw = ({ rock, spike }: Quarry): PartList => [
  rock([0, 3.04, 0.6], [0.28, 0.13, 0.22]),
  { geo: boxGeo(0.3, 0.04, 0.06), color: CORE_BASE, pos: [0, 3.13, 0.78], glow: 0.4 },
  [-0.18, -0.06, 0.06, 0.18].map((x, j) => {
    // Works out how far down a beard drip reaches. Even ones go 0.1 lower than odd ones, and those
    // near the middle lower than those outside: x = 0.06 ends at 2.456, x = 0.18 at 2.628.
    const low = 2.58 - (j % 2 ? 0.06 : 0.16) + 0.6 * Math.abs(x);
    return spike([x, 2.98, j % 2 ? 0.7 : 0.66], [1.1 * x, low, 0.7], 0.06);
  }),
];

/**
 * Offsets are not mirrored, because the right arm alone wears it and outward is negative x there.
 * Each chain link hangs 0.12 below the last and faces the other way by turns, so they look hooked
 * together. The broken link at the end continues from the fourth.
 */
function shackle(fist: Point3): PartList {
  const at = (x: number, y: number, z: number): Point3 => addScaled(fist, [x, y, z]);
  return [
    ringPart(at(0, 0.34, 0), [0, 1, 0], 0.3, 0.05, IRON, { seg: 10 }),
    times(4, (j) =>
      ringPart(at(-0.3 - 0.03 * j, 0.26 - 0.12 * j, 0.06), j % 2 ? [1, 0, 0] : [0, 0, 1], 0.06, 0.018, IRON, {
        seg: 6,
      }),
    ),
    cutCrystalSpan(at(-0.36, -0.18, 0.06), at(-0.38, -0.26, 0.08), 0.03, IRON),
  ];
}

/**
 * Stone above the elbow goes with the upper arm bone, and elbow, forearm and fist with the lower
 * one, so bending opens no gap at the joint rock. Offsets from the fist are mirrored in x by the
 * helper.
 */
function arm(s: 1 | -1, { rock, spike }: Quarry): PartList {
  const { shoulder: top, elbow, fist } = armJoints(s);
  const at = (x: number, y: number, z: number): Point3 => addScaled(fist, [x * s, y, z]);
  return [
    boneGroup(`kol${sideName(s)}`, [
      rock(lerpPoint(top, elbow, 0.35), [0.3, 0.42, 0.3], [0, 0, 0.3 * s]),
      rock(lerpPoint(top, elbow, 0.8), [0.24, 0.3, 0.24]),
      spike([1.42 * s, 2.6, -0.1], [1.62 * s, 2.4, -0.3], 0.07),
    ]),
    boneGroup(`onKol${sideName(s)}`, [
      rock(elbow, [0.24, 0.24, 0.24]),
      rock(lerpPoint(elbow, fist, 0.45), [0.27, 0.42, 0.27], [0, 0, 0.1 * s]),
      rock(at(0, -0.06, 0.04), [0.42, 0.38, 0.42], [0, 0, 0], 2),
      crystal(at(0.12, 0.12, 0.28), at(0.18, 0.32, 0.56), 0.08),
      purple(at(-0.12, 0.06, 0.32), at(-0.18, 0.12, 0.6), 0.07),
      crystal(at(0.3, 0.06, 0), at(0.6, 0.2, -0.06), 0.08),
      crystal(at(0.06, -0.3, 0.2), at(0.08, -0.5, 0.36), 0.06),
      spike([elbow[0] + 0.16 * s, 1.7, -0.12], [elbow[0] + 0.32 * s, 1.84, -0.4], 0.08),
      s === -1 && shackle(fist),
    ]),
  ];
}

/**
 * Rings around the shin, narrower with height as the shin is. Its radii run from 0.4 down to 0.2,
 * and a change there needs new values here.
 */
const GROWTH: readonly (readonly [height: number, radius: number])[] = [
  [0.22, 0.37],
  [0.42, 0.3],
  [0.6, 0.23],
];

/**
 * The knee rock belongs to the thigh, and all below it to the shin bone, foot and toes included,
 * as there is no ankle bone.
 */
function leg(s: 1 | -1, { rock, spike, stone }: Quarry): PartList {
  const { hip, knee } = legJoints(s);
  const x = knee[0] + 0.02 * s;
  return [
    boneGroup(`bacak${sideName(s)}`, [
      rock(lerpPoint(hip, knee, 0.4), [0.36, 0.44, 0.38], [0, 0.4 * s, 0]),
      rock(knee, [0.26, 0.22, 0.26]),
    ]),
    boneGroup(`baldir${sideName(s)}`, [
      eulerPart(cylGeo(0.2, 0.4, 0.7, 8), STONE_LIGHT, [x, 0.4, 0.1], 0, 0.3 * s, 0, { paint: stone(0.7) }),
      GROWTH.map(([y, radius]) => ringPart([x, y, 0.1], [0, 1, 0], radius, 0.04, STONE_DARK, { seg: 9 })),
      rock([x, 0.12, 0.16], [0.46, 0.14, 0.5]),
      [-0.6, 0, 0.6].map((a) => {
        // Spreads three toes like a fan. The middle one has sin 0 and cos 1 and reaches from z
        // 0.54 to 0.78, while the outer two point aside and end a little shorter.
        const [sin, cos] = [Math.sin(a), Math.cos(a)];
        return spike([x + 0.3 * sin, 0.12, 0.42 + 0.12 * cos], [x + 0.46 * sin, 0.04, 0.62 + 0.16 * cos], 0.08);
      }),
      s === 1
        ? crystal([knee[0] + 0.2, 0.5, -0.05], [knee[0] + 0.5, 0.7, -0.22], 0.07)
        : purple([knee[0] - 0.18, 0.3, 0.3], [knee[0] - 0.42, 0.42, 0.44], 0.06),
    ]),
  ];
}

/** No two of its stones are alike: they are drawn in this order. */
export function stalactiteGiantParts(): PartList {
  // One quarry serves the whole body. With one for each part the sequence would start over, and
  // the same boulders and streaks would turn up again.
  const stones = quarry();
  return [
    boneGroup('kalca', hips(stones)),
    boneGroup('govde', torso(stones)),
    boneGroup('kafa', head(stones)),
    boneGroup('cene', jaw(stones)),
    mirrored((s) => arm(s, stones)),
    mirrored((s) => leg(s, stones)),
  ];
}

/*
 * Builds the list of shapes that make up the golem, one group for each bone that carries geometry.
 * Positions are given in the rest pose of the whole model, not relative to a bone, with the left
 * side at positive x. golemParts creates one quarry and passes it to the builders in a fixed
 * order. The quarry holds a random generator and a seed counter that all of them advance, so the
 * order of calls decides how each stone looks. Crystals, runes, nest and creeper take nothing from
 * it and can change without touching the stones.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { ballGeo, boulderGeometry, boxGeo, cylGeo, noisyRock, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { gradientPainter, noisePainter, rockPainter } from '../../../../art/models/shapes/paint';
import { cylSpan, limbChain, mirrored, type SpanOptions, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { barkPainter, orientedLeaf } from '../kit';
import { sideName } from '../motion';
import { flower, glowMushroom, grassTuft, type MushroomShape, type Stalk } from './growth';

/** The moss golem's body: boulders, planks and log rings held together by glowing crystals. */

export const STONE = 0xb6b8a4;
const STONE_DARK = 0x687062;
const WOOD = 0x9a7044;
/**
 * Also the creature's edge colour, so joints, runes and eyes match it.
 */
export const CRYSTAL = 0x4fd8f0;
const MOSS = 0x86b84a;
const MOSS_DARK = 0x3f6e30;
const BIRCH = 0xe9e4d6;
const LEAF_FOOT = 0x2f6238;
const SPRIG_FOOT = 0x3f7a3a;

const FLOWER_STALK: Stalk = { height: 0.16, radius: 0.012 };
/**
 * Sizes for a mushroom of size 1; glowMushroom scales height, radius and cap.
 */
const MUSHROOM: MushroomShape = { height: 0.14, radius: 0.025, cap: 0.09, glow: 0.6 };

/**
 * Defaults are filled in by stone, except for flatTop, which has none.
 */
interface StoneOptions {
  readonly moss?: number;
  readonly rough?: number;
  readonly detail?: number;
  readonly flatTop?: number;
}

/** Its stones differ, but always in the same way: they are drawn in the order in which they are laid. */
function quarry() {
  // The fixed seed gives every new quarry the same sequence, so every golem gets the same body.
  const rng = makeRng(77);
  // Counts apart from rng: stone, plank and clump each take one number for their paint, the first
  // being 1.
  let seed = 0;
  const nextSeed = (): number => ++seed;
  return {
    // Advances both the counter and rng, so one more stone changes the paint and the form of those
    // laid after it.
    stone(pos: Point3, [sx, sy, sz]: Point3, options: StoneOptions = {}): ShapePart {
      const { moss = 0.25, rough = 0.3, detail = 1, flatTop } = options;
      // The flatTop key is left out altogether when it was not given, instead of being passed on
      // as undefined.
      const shape = { sx, sy, sz, rough, detail, ...(flatTop === undefined ? {} : { flatTop }) };
      const paint = rockPainter(STONE_DARK, STONE, { moss, seed: nextSeed() * 3.7 });
      return { geo: boulderGeometry(rng, shape), color: STONE, pos, paint };
    },
    // Takes a paint seed but nothing from rng: an added plank recolours later pieces and leaves
    // their forms alone.
    plank([w, h, d]: Point3, pos: Point3, rot: Point3, moss = 0.5): ShapePart {
      const paint = noisePainter(0.12, nextSeed(), { moss, mossTop: 9 });
      return { geo: boxGeo(w, h, d), color: WOOD, pos, rot, paint };
    },
    clump(pos: Point3, radius: number, squash = 0.42): ShapePart {
      const paint = gradientPainter(MOSS_DARK, MOSS, nextSeed());
      return { geo: noisyRock(radius, rng, { jitter: 0.2, squash }), color: MOSS, pos, paint };
    },
    // The last argument is no position, though it is typed as Point3: it holds the low colour, the
    // high colour and the paint seed. The seed counter therefore stays where it is, but rng moves
    // on.
    foliage(pos: Point3, radius: number, color: number, [low, high, paintSeed]: Point3): ShapePart {
      const paint = gradientPainter(low, high, paintSeed);
      return { geo: noisyRock(radius, rng, { jitter: 0.25 }), color, pos, paint, wind: 0.55 };
    },
    // Lends out the shared rng, so a tuft also shifts the forms of the stones that come after it.
    grass: (pos: Point3, size = 1): PartList => grassTuft(rng, pos, size),
  };
}

type Quarry = ReturnType<typeof quarry>;

/**
 * Mostly set at a joint, with the same position as the bone: the one at [1.38, 1.5, 0.06] is the
 * pivot of onKolSol.
 */
const crystal = (pos: Point3, radius: number): ShapePart => {
  return { geo: ballGeo(radius, 1), color: CRYSTAL, pos, glow: 0.95 };
};

/**
 * The tip hangs slightly further out than the root. From [1.6, 2.3, 0.2] with a drop of 0.62 it
 * ends at [1.632, 1.68, 0.24]. The direction [x, 0, 1] turns the strand towards the side it hangs
 * on.
 */
function hangingMoss([x, y, z]: Point3, drop: number, width: number, color = 0x6aa84a): ShapePart {
  const look: SpanOptions = { to: LEAF_FOOT, wind: [0, 0.6] };
  return orientedLeaf([x, y, z], [1.02 * x, y - drop, z + 0.04], width, color, [x, 0, 1], look);
}

/**
 * Runs once for each side with the same quarry, so the two shins mirror each other in layout but
 * not in the form of their stones.
 */
const shin = ({ stone, plank, grass }: Quarry, s: 1 | -1): PartList => [
  crystal([0.48 * s, 0.6, 0.04], 0.15),
  stone([0.52 * s, 0.3, 0.06], [0.36, 0.42, 0.45], { moss: 0.3, flatTop: 0.5 }),
  plank([0.2, 0.14, 0.26], [0.4 * s, 0.08, 0.5], [0, 0.15 * s, 0], 0.2),
  plank([0.22, 0.15, 0.28], [0.64 * s, 0.08, 0.48], [0, -0.2 * s, 0], 0.2),
  grass([0.82 * s, 0.02, 0.2], 0.8),
];

/**
 * The leaves fan out to 1.25 times their x, with tips in turn at 0.5 and 0.62: the last runs from
 * x 0.26 to 0.325 and ends at 0.62.
 */
const hips = ({ stone }: Quarry): PartList => [
  stone([0, 1.08, 0], [0.58, 0.42, 0.44], { moss: 0.2 }),
  [-0.26, -0.09, 0.09, 0.26].map((x, i) =>
    orientedLeaf([x, 1.02, 0.4], [1.25 * x, 0.5 + 0.12 * (i % 2), 0.5], 0.22, 0x79b850, [0, 0.3, 1], {
      to: LEAF_FOOT,
      wind: [0, 0.5],
    }),
  ),
];

function rune(): PartList {
  // The chest plank is centred at z 0.64 and is 0.14 deep, so its face lies at about 0.71. The
  // rune must stay in front of that or the wood would cover it.
  const z = 0.725;
  const look = { color: CRYSTAL, glow: 1 };
  return [
    { geo: torusArcGeo(0.15, 0.024, Math.PI * 2, 10), pos: [0, 2.02, z], ...look },
    { geo: boxGeo(0.035, 0.46, 0.03), pos: [0, 1.98, z], ...look },
    mirrored((s) => [
      { geo: boxGeo(0.03, 0.2, 0.03), pos: [0.1 * s, 1.83, z], rot: [0, 0, 0.7 * s], ...look },
      { geo: ballGeo(0.03, 0), pos: [0.19 * s, 2.2, z], ...look },
    ]),
  ];
}

/**
 * The four small stones stand around the crystal with gaps between them, so its glow shows
 * through. They link hips and chest and move with the chest bone.
 */
const torso = ({ stone, plank, clump }: Quarry): PartList => [
  crystal([0, 1.44, 0.02], 0.34),
  { geo: ballGeo(0.2, 0), color: 0xdffaff, pos: [0, 1.44, 0.02], rot: [0.5, 0.4, 0], glow: 1 },
  stone([0.42, 1.44, 0.22], [0.2, 0.34, 0.2], { moss: 0.1 }),
  stone([-0.42, 1.46, 0.2], [0.19, 0.32, 0.21], { moss: 0.1 }),
  stone([0.34, 1.46, -0.3], [0.22, 0.34, 0.2], { moss: 0.1 }),
  stone([-0.32, 1.44, -0.3], [0.2, 0.3, 0.22], { moss: 0.1 }),
  stone([0, 2.04, 0], [1, 0.82, 0.68], { detail: 2, rough: 0.26, moss: 0.45 }),
  plank([0.6, 0.66, 0.14], [0, 2, 0.64], [-0.1, 0, 0], 0.25),
  plank([0.7, 0.1, 0.2], [0, 2.36, 0.62], [-0.1, 0, 0]),
  rune(),
  hangingMoss([-0.2, 1.7, 0.7], 0.34, 0.14),
  hangingMoss([0.05, 1.68, 0.71], 0.42, 0.16, 0x86bc4e),
  hangingMoss([0.24, 1.7, 0.7], 0.3, 0.13),
  plank([0.36, 0.86, 0.18], [0, 2.56, -0.5], [-0.5, 0, 0.08], 0.7),
  plank([0.28, 0.62, 0.16], [-0.42, 2.4, -0.5], [-0.6, 0.2, 0.3], 0.7),
  plank([0.3, 0.66, 0.16], [0.44, 2.38, -0.48], [-0.55, -0.2, -0.28], 0.7),
  clump([0, 2.56, -0.14], 0.5, 0.3),
];

/**
 * The eyes at height 2.625 look out of the slit between the brow plank at 2.74 and the jaw plank
 * at 2.47. Moving either plank can close it.
 */
function head({ stone, plank, clump }: Quarry): PartList {
  const sprout: Point3 = [0.04, 2.92, 0.26];
  const look: SpanOptions = { to: 0x4f8f3a, wind: [0, 0.7] };
  return [
    stone([0, 2.64, 0.36], [0.34, 0.36, 0.34], { moss: 0.35 }),
    plank([0.62, 0.13, 0.32], [0, 2.74, 0.54], [0.28, 0, 0], 0.6),
    plank([0.46, 0.15, 0.28], [0, 2.47, 0.5], [-0.1, 0, 0], 0.1),
    mirrored((s) => ({
      geo: boxGeo(0.14, 0.065, 0.06),
      color: CRYSTAL,
      pos: [0.135 * s, 2.625, 0.675],
      rot: [0, 0, 0.28 * s],
      glow: 1,
    })),
    clump([0, 2.86, 0.28], 0.3, 0.4),
    orientedLeaf(sprout, [0.2, 3.22, 0.3], 0.13, 0xa9d65c, [0, 0, 1], look),
    orientedLeaf(sprout, [-0.1, 3.16, 0.2], 0.11, 0x93c94e, [0, 0, 1], look),
  ];
}

function birch({ foliage }: Quarry): PartList {
  // Shared by the trunk and both branches so that they meet. The trunk narrows from 0.05 to 0.04
  // here, and the upper branch starts at that same 0.04.
  const fork: Point3 = [1.36, 3.2, -0.16];
  // Bark seeds are given by hand, so they leave the quarry's counter alone; only the foliage draws
  // from rng.
  const bark = (seed: number) => barkPainter(0xf0ebdd, 0x3a342c, { seed });
  const sway = { wind: [0, 0.3] } as const;
  return [
    cylSpan([1.3, 2.76, -0.12], fork, 0.05, BIRCH, { r1: 0.04, paint: bark(2), ...sway }),
    cylSpan(fork, [1.42, 3.56, -0.14], 0.04, BIRCH, { r1: 0.025, seg: 5, paint: bark(5), ...sway }),
    cylSpan(fork, [1.14, 3.42, -0.06], 0.028, BIRCH, { r1: 0.018, ...sway }),
    foliage([1.44, 3.66, -0.14], 0.34, 0xbfe070, [0x5c9a3a, 0xcbe678, 4]),
    foliage([1.1, 3.5, -0.04], 0.25, 0xbfe070, [0x5c9a3a, 0xcbe678, 8]),
    foliage([1.62, 3.42, -0.3], 0.2, 0xe6e07a, [0x8aa83a, 0xf0e486, 9]),
  ];
}

/**
 * Takes the whole quarry because birch needs it too. Everything growing on the shoulder belongs to
 * this arm's group and swings with it.
 */
function leftArm(q: Quarry): PartList {
  const rosette: Point3 = [1.42, 2.72, 0.22];
  return [
    q.stone([1.16, 2.38, 0], [0.52, 0.56, 0.54], { moss: 0.75 }),
    q.stone([1.36, 1.86, 0.04], [0.27, 0.48, 0.28], { moss: 0.2 }),
    q.clump([1.14, 2.72, 0], 0.46, 0.34),
    birch(q),
    glowMushroom([0.92, 2.78, 0.26], 1, MUSHROOM),
    glowMushroom([1.02, 2.8, 0.36], 0.7, MUSHROOM),
    glowMushroom([0.84, 2.74, 0.12], 0.6, MUSHROOM),
    times(6, (i) => {
      // Six steps of 1.05 make 6.3, about one full turn. Leaf 0 points to [1.8, 2.86, 0.22], and
      // the next tip is 0.08 higher.
      const angle = 1.05 * i;
      const to: Point3 = [1.42 + 0.38 * Math.cos(angle), 2.86 + 0.08 * (i % 2), 0.22 + 0.38 * Math.sin(angle)];
      return orientedLeaf(rosette, to, 0.13, 0x8ecb5a, [0, 1, 0], { to: SPRIG_FOOT, wind: [0, 0.5] });
    }),
    hangingMoss([1.6, 2.3, 0.2], 0.62, 0.16),
    hangingMoss([1.66, 2.34, -0.1], 0.8, 0.15, 0x86bc4e),
    hangingMoss([1.5, 2.2, 0.42], 0.46, 0.14),
  ];
}

/**
 * The rings are 0.25 high and set 0.275 apart, which leaves gaps of 0.025. A dark disc 0.03 thick
 * fills each gap: ring 0 ends at 1.115, where the disc centred at 1.1 begins.
 */
const logForearm = ({ stone, plank }: Quarry): PartList => [
  crystal([1.38, 1.5, 0.06], 0.17),
  times(3, (i) => [
    {
      geo: cylGeo(0.3, 0.31, 0.25, 10),
      color: WOOD,
      pos: [1.4, 1.24 - 0.275 * i, 0.1] as const,
      rot: [0, 0.3 * i, 0] as const,
      paint: noisePainter(0.1, 20 + i, { moss: 0.35, mossTop: 9 }),
    },
    { geo: cylGeo(0.265, 0.265, 0.03, 10), color: STONE_DARK, pos: [1.4, 1.1 - 0.275 * i, 0.1] as const },
  ]),
  plank([0.74, 0.13, 0.74], [1.4, 0.56, 0.1], [0, 0.2, 0], 0.3),
  plank([0.6, 0.08, 0.6], [1.4, 1.4, 0.1], [0, 0.5, 0], 0.4),
  stone([1.4, 0.34, 0.14], [0.4, 0.42, 0.42], { moss: 0.1 }),
];

function nest(): PartList {
  // Centre of the nest for ring, floor and twigs. The eggs have their own coordinates and must be
  // moved along with it.
  const [x, z] = [-1.1, -0.06];
  const eggs: readonly Point3[] = [
    [-1.14, 2.89, -0.04],
    [-1.05, 2.89, -0.02],
    [-1.1, 2.89, -0.12],
  ];
  return [
    {
      geo: torusArcGeo(0.17, 0.065, Math.PI * 2, 9),
      color: 0x7a5a36,
      to: 0x4e3822,
      pos: [x, 2.86, z],
      rot: [RIGHT_ANGLE, 0, 0],
    },
    { geo: cylGeo(0.15, 0.1, 0.05, 8), color: 0x5c4228, pos: [x, 2.83, z] },
    times(7, (i) => {
      // Seven steps of 0.9 go once around the rim. The outer end is 1.1 radians ahead of the inner
      // one, so the twigs lie slantwise around the nest instead of pointing straight out.
      const [a, b] = [0.9 * i, 0.9 * i + 1.1];
      const from: Point3 = [x + 0.14 * Math.cos(a), 2.86, z + 0.14 * Math.sin(a)];
      const to: Point3 = [x + 0.27 * Math.cos(b), 2.9 + 0.03 * (i % 3), z + 0.27 * Math.sin(b)];
      return cylSpan(from, to, 0.012, 0x9a7646, { seg: 4 });
    }),
    eggs.map((pos) => ({
      geo: ballGeo(0.052, 1),
      color: 0xd4ecf2,
      pos,
      rot: [0.3, 0, 0.2] as const,
      scale: [1, 1.3, 1] as const,
    })),
  ];
}

/**
 * Repeats the two stones of the left arm at negative x, but they come later in the quarry's
 * sequence and so get other forms.
 */
const rightArm = ({ stone, clump, grass }: Quarry): PartList => [
  stone([-1.16, 2.38, 0], [0.5, 0.54, 0.52], { moss: 0.75 }),
  stone([-1.36, 1.86, 0.04], [0.27, 0.48, 0.28], { moss: 0.2 }),
  clump([-1.14, 2.7, 0.02], 0.44, 0.32),
  nest(),
  grass([-1.34, 2.74, 0.2]),
  grass([-0.94, 2.76, 0.26], 0.8),
  grass([-1.4, 2.7, -0.2], 0.9),
  flower([-1.26, 2.76, 0.32], 0xffffff, 0.085, FLOWER_STALK),
  flower([-1, 2.78, 0.36], 0xffe27a, 0.07, FLOWER_STALK),
  flower([-1.44, 2.7, 0.06], 0xff9ac4, 0.075, FLOWER_STALK),
  flower([-0.86, 2.74, 0.16], 0xffffff, 0.065, FLOWER_STALK),
  hangingMoss([-1.6, 2.3, 0.2], 0.7, 0.16),
  hangingMoss([-1.66, 2.34, -0.12], 0.5, 0.14, 0x86bc4e),
];

function creeper(): PartList {
  // Thirteen points wind down the forearm: the angle reaches 11.4, about 1.8 turns, while the
  // height falls from 1.46 to 0.62. The radii 0.36 and 0.37 keep the stem just outside the stone
  // of 0.33 by 0.34.
  const points = times(13, (i): Point3 => {
    const angle = 0.95 * i;
    return [-1.4 + 0.36 * Math.cos(angle), 1.46 - 0.07 * i, 0.1 + 0.37 * Math.sin(angle)];
  });
  return [
    limbChain(points, 0.035, 0.022, 0x4a7f34, { seg: 5 }),
    points
      .filter((_, i) => i % 2 === 1)
      .map(([x, y, z], j) => {
        // Points away from the axis at x -1.4, z 0.1 by 0.6 of the offset, about 0.22. These two
        // numbers must match the ones in the spiral above.
        const to: Point3 = [x + 0.6 * (x + 1.4), y + 0.1, z + 0.6 * (z - 0.1)];
        // The odd points give six leaves; those with j 0 and 3 get the second colour.
        const color = j % 3 ? 0x8ecb5a : 0xd8632c;
        return orientedLeaf([x, y, z], to, 0.12, color, [0, 1, 0], { to: SPRIG_FOOT, wind: [0, 0.5] });
      }),
  ];
}

const stoneForearm = ({ stone, plank }: Quarry): PartList => [
  crystal([-1.38, 1.5, 0.06], 0.17),
  stone([-1.4, 1.08, 0.1], [0.33, 0.6, 0.34], { moss: 0.3 }),
  stone([-1.42, 0.46, 0.16], [0.47, 0.52, 0.5], { moss: 0.1 }),
  [-0.27, -0.09, 0.09, 0.27].map((x) => {
    // The outer fingers sit higher and further back, which rounds the fist: at 0.27 from the
    // middle z is about 0.568, at 0.09 about 0.589.
    const out = Math.abs(x);
    return plank([0.16, 0.16, 0.2], [-1.42 + x, 0.36 + 0.1 * out, 0.6 - 0.12 * out], [0, -0.8 * x, 0], 0);
  }),
  creeper(),
];

/**
 * Group names must match the bones of the creature. New stones, clumps or grass disturb the
 * existing ones least when they are added at the end, since each draw shifts all later ones.
 */
export function golemParts(): PartList {
  const q = quarry();
  return [
    mirrored((s) => boneGroup(`bacak${sideName(s)}`, q.stone([0.46 * s, 0.84, 0], [0.27, 0.42, 0.29], { moss: 0.15 }))),
    mirrored((s) => boneGroup(`bacak${sideName(s)}Alt`, shin(q, s))),
    boneGroup('kalca', hips(q)),
    boneGroup('govde', torso(q)),
    boneGroup('kafa', head(q)),
    boneGroup('kolSol', leftArm(q)),
    boneGroup('onKolSol', logForearm(q)),
    boneGroup('kolSag', rightArm(q)),
    boneGroup('onKolSag', stoneForearm(q)),
  ];
}

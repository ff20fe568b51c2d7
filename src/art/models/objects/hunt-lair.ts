/*
 * Builds a wolf den and three kinds of bone remains. The den is put together from a mound with a
 * dark mouth, roots, plants on top and bones in front, which share one set of coordinates, so
 * moving the mouth means moving the roots, the eyes and the stones as well. The bone scatters use
 * the same rib, longBone and animalSkull pieces, laid near the ground round the origin.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, boxGeo, cylGeo, noisyRock, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter, rockPainter } from '../shapes/paint';
import { coneSpan, cylSpan, limbChain, mirrored, placeGroup, shapePart, times } from '../shapes/parts';
import {
  animalSkull,
  HUNT_BARK,
  HUNT_BARK_DARK,
  HUNT_BONE,
  HUNT_BONE_DARK,
  HUNT_SHADOW,
  HUNT_STONE,
  HUNT_STONE_DARK,
  longBone,
} from './hunt-kit';

/** Where beasts live, and what they leave of their prey. */

function rib(radius: number, tube: number, arc: number, along: number, pos: Point3, rot: Point3): ShapePart {
  return shapePart(torusArcGeo(radius, tube, arc, along), HUNT_BONE, pos, rot, { to: HUNT_BONE_DARK });
}

/** Its mouth looks along +z. */
export function wolfDen(rng: Rng): PartList {
  return [denMound(rng), denRoots(), denTop(rng), denRemains()];
}

function denMound(rng: Rng): PartList {
  // Each boulder draws its shape first, then its turn, then the seed of its paint. Adding or
  // moving one changes all that come after it.
  const boulder = (sx: number, sy: number, sz: number, at: Point3, moss = 0.6): ShapePart =>
    shapePart(boulderGeometry(rng, { sx, sy, sz, rough: 0.3 }), HUNT_STONE, at, [0, rng.range(0, 6), 0], {
      paint: rockPainter(HUNT_STONE_DARK, HUNT_STONE, { moss, seed: rng.range(0, 40) }),
    });
  // A dark disc and a dark box below it form the arched mouth, which is painted on rather than
  // hollow. The long slab lies over it across the two tall boulders at the sides.
  return [
    shapePart(
      boulderGeometry(rng, { sx: 2.5, sy: 2.2, sz: 2.2, rough: 0.26, detail: 2, flatTop: 0.5 }),
      0x8a765a,
      [0, 0.3, -0.9],
      [0, 0, 0],
      { paint: rockPainter(0x4a3e30, 0x8a765a, { moss: 1.15, seed: 4 }) },
    ),
    shapePart(cylGeo(1, 1, 0.12, 12), HUNT_SHADOW, [0, 0.62, 1.2], [RIGHT_ANGLE, 0, 0]),
    shapePart(boxGeo(1.6, 0.9, 0.12), HUNT_SHADOW, [0, 0.3, 1.2]),
    boulder(0.8, 1.25, 0.8, [-1.5, 0.55, 1.15]),
    boulder(0.75, 1.1, 0.85, [1.5, 0.5, 1.2]),
    boulder(0.45, 0.5, 0.5, [-2.1, 0.2, 1.9], 0.3),
    boulder(0.36, 0.4, 0.4, [2.2, 0.16, 2], 0.3),
    shapePart(boxGeo(2.7, 0.46, 1), HUNT_STONE, [0.05, 1.72, 1.2], [0.06, 0.05, -0.05], {
      to: HUNT_STONE_DARK,
      paint: noisePainter(0.16, 3, { moss: 1.4, mossTop: 9 }),
    }),
    boulder(0.5, 0.36, 0.5, [-0.7, 2, 1], 0.9),
    mirrored((side) => [denEye(0.05, [0.15 * side - 0.2, 0.62, 1.27]), denEye(0.04, [0.12 * side + 0.45, 0.42, 1.27])]),
  ];
}

/**
 * The dark mouth ends at z 1.26, so eyes need a centre near 1.27 to show. In denMound the mirrored
 * call makes two pairs: the larger at x -0.35 and -0.05, the smaller at 0.33 and 0.57.
 */
const denEye = (r: number, at: Point3): ShapePart =>
  shapePart(ballGeo(r, 0), 0xffb82a, at, [0, 0, 0], { scale: [1.2, 0.6, 0.5], glow: 1 });

function denRoots(): PartList {
  // Points run from the thick end to the thin one. The first two roots start on the mound and end
  // below the ground. The two short ones pass in front of the slab and stop in the air, over the
  // mouth.
  const root = (points: Point3[], r0: number, r1: number): PartList =>
    limbChain(points, r0, r1, HUNT_BARK, { seg: 6, to: HUNT_BARK_DARK });
  return [
    root(
      [
        [-0.8, 2.25, 0.3],
        [-1.3, 1.9, 1.3],
        [-2, 0.9, 1.9],
        [-2.5, -0.05, 2.5],
      ],
      0.14,
      0.05,
    ),
    root(
      [
        [1, 2.2, 0.2],
        [1.6, 1.8, 1.25],
        [2.15, 0.8, 1.7],
        [2.8, -0.05, 2.2],
      ],
      0.13,
      0.05,
    ),
    root(
      [
        [0.5, 2.1, 0.9],
        [0.7, 1.75, 1.75],
        [0.55, 1.2, 1.85],
      ],
      0.06,
      0.02,
    ),
    root(
      [
        [-0.2, 2.1, 0.9],
        [-0.35, 1.7, 1.78],
        [-0.3, 1.38, 1.84],
      ],
      0.045,
      0.015,
    ),
  ];
}

const SAPLING = 0x7a6a5a;

function denTop(rng: Rng): PartList {
  // The seed just varies the paint. The shape comes from rng.
  const bush = (r: number, at: Point3, seed: number): ShapePart =>
    shapePart(noisyRock(r, rng, { jitter: 0.28, squash: 0.6 }), 0x6a9a44, at, [0, 0, 0], {
      wind: [0.1, 0.4],
      paint: gradientPainter(0x24502e, 0x6a9a44, seed),
    });
  // The side branch starts at the trunk's middle point, 0.2, 3.1, -0.5. Change both together.
  return [
    bush(0.7, [0.9, 2.3, -0.5], 2),
    bush(0.55, [-1.1, 2.1, -1], 5),
    limbChain(
      [
        [0, 2.2, -0.4],
        [0.2, 3.1, -0.5],
        [0.7, 3.8, -0.3],
      ],
      0.1,
      0.03,
      SAPLING,
      {
        seg: 5,
        point: true,
        to: 0x52463c,
      },
    ),
    coneSpan([0.2, 3.1, -0.5], [-0.4, 3.6, -0.7], 0.04, SAPLING, { seg: 4 }),
  ];
}

/**
 * Takes no rng, so these bones lie the same way in front of each den.
 */
function denRemains(): PartList {
  return [
    placeGroup(animalSkull(1.1, 'horns'), [0.3, 0.7, 0.2], [1.15, 0.16, 2.6]),
    longBone([-0.9, 0.05, 2.4], [-0.3, 0.06, 2.75]),
    longBone([0.2, 0.05, 2.9], [0.75, 0.05, 3.1], 0.03),
    longBone([-1.3, 0.05, 2.9], [-1, 0.05, 3.3], 0.028),
    times(4, (i) =>
      rib(0.26 - 0.02 * i, 0.022, Math.PI, 7, [-0.2 + 0.16 * i, 0, 3.4 + 0.05 * i], [0, RIGHT_ANGLE + 0.3, 0]),
    ),
  ];
}

export function boneScatter(rng: Rng, variant: number): PartList {
  // Picks the builder by index. Unlike glacierWall it has no fallback: a variant outside 0 to 2
  // gives undefined.
  return [ribcage, antleredSkull, scatteredBones][variant]?.(rng);
}

function ribcage(rng: Rng): PartList {
  return [
    times(6, (n) =>
      rib(
        0.36 - 0.035 * Math.abs(n - 2.2),
        0.026,
        0.95 * Math.PI,
        8,
        [-0.55 + 0.22 * n, 0, 0],
        [rng.range(-0.08, 0.08), RIGHT_ANGLE + rng.range(-0.12, 0.12), 0],
      ),
    ),
    cylSpan([-0.7, 0.36, 0], [0.75, 0.3, 0], 0.05, HUNT_BONE, { seg: 6, to: HUNT_BONE_DARK }),
    placeGroup(animalSkull(1.2, 'horns'), [0.25, RIGHT_ANGLE + 0.3, 0.3], [1.15, 0.17, 0.2]),
    longBone([-1, 0.05, 0.5], [-0.45, 0.05, 0.8]),
    longBone([-1.1, 0.05, -0.4], [-1.5, 0.05, 0.05], 0.03),
  ];
}

function antleredSkull(rng: Rng): PartList {
  return [
    placeGroup(animalSkull(1.5, 'antlers'), [-0.25, rng.range(-0.5, 0.5), 0.1], [0, 0.2, 0]),
    longBone([-0.6, 0.05, 0.5], [0.5, 0.05, 0.75]),
    longBone([0.55, 0.05, 0.35], [-0.35, 0.05, 0.9], 0.03),
    longBone([-0.75, 0.05, -0.3], [-0.5, 0.05, 0.25], 0.028),
    shapePart(ballGeo(0.09, 0), HUNT_BONE, [0.7, 0.06, -0.3]),
  ];
}

function scatteredBones(rng: Rng): PartList {
  return [
    times(6, () => {
      // Angle and distance place one end of the bone, and heading and length the other, so a bone
      // may point anywhere and reach at most 1.5 from the middle.
      const angle = rng.range(0, 6.28);
      const out = rng.range(0.1, 0.9);
      const length = rng.range(0.3, 0.6);
      const heading = rng.range(0, 6.28);
      const [x, z] = [Math.cos(angle) * out, Math.sin(angle) * out];
      // Both ends keep y at 0.045, above the largest radius of 0.036, so the bone lies flat and
      // doesn't sink in.
      const end: Point3 = [x + Math.cos(heading) * length, 0.045, z + Math.sin(heading) * length];
      return longBone([x, 0.045, z], end, rng.range(0.024, 0.036));
    }),
    placeGroup(animalSkull(0.8), [0.2, rng.range(0, 6), 0.5], [0.2, 0.1, -0.1]),
    times(3, (i) => rib(0.2, 0.02, Math.PI, 7, [-0.5 + 0.14 * i, 0, -0.5], [0, RIGHT_ANGLE + 0.5, 0.2])),
  ];
}

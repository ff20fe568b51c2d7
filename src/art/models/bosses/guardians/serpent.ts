/*
 * Builds the serpent as a single geometry around one list of spine points that runs from tail to
 * head. Three tube pieces follow that spine and share one thickness curve, and fins are set from
 * the same points; the bones sit on the points where the pieces begin. Tail and snow are pushed
 * without a bone, while body, neck and skull form a chain in which each is the parent of the next.
 * A single generator runs through fins, snow and head, so the order of calls shapes the result.
 */
import type { BufferGeometry } from 'three';
import { WHITE } from '../../../../core/color';
import { clamp, smoothstep, TAU } from '../../../../core/math';
import { seededRandom } from '../../../../core/rand';
import { ballAt } from '../../buildings/kit/forms';
import { hexMix, hexScale, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../../kit';
import { addScaled, unitVec } from '../../points';
import { eyeParts, hornPart, spikeCone, torusArc } from '../bosskit';
import { RigBuilder } from '../rig';
import { ballPart, ellipsoidPart, gemPart } from '../solids';
import { type TubePaint, tubeThrough } from '../tubes';
import { SERPENT_CLIPS } from './clips';

/** The frost serpent: a dragon that rises in coils out of the snow and holds an orb of frost before its snout. */

const PALE = 0xe8f2ff;
const BLUE = 0x8ab8e0;
const HORN = 0xd8c8a0;
const FIN = 0x9ad0f0;
const FIN_TIP = 0xbfe0ff;
const EYE = 0x7ff0ff;
const GEM = 0x9ae8ff;
const FROST = 0xeaf8ff;
/** Points of the coil, after which the neck follows. */
const COIL = 17;

/** The line through the middle of the body, from the tail to the head. */
const SPINE: readonly Point3[] = [
  ...Array.from({ length: COIL }, (_, k): Point3 => {
    // t goes from 0 at the tail to 1 at the last coil point. Over that span the body makes 1.7
    // turns, rises by about 3 and tightens from a radius of 1.05 to about 0.47.
    const t = k / (COIL - 1);
    const a = 3.4 * Math.PI * t + 0.6;
    const r = 1.05 * (1 - 0.55 * t);
    return [r * Math.cos(a) - 0.2 * t, 0.35 + 3 * t + 0.08 * Math.sin(9 * t), r * Math.sin(a)];
  }),
  [0.55, 3.75, 0.05],
  [1.05, 3.85, 0],
];
/**
 * Index of the final point: 17 coil points and 2 for the neck make it 18. Dividing an index by it
 * gives the share of the body's length, counted in points.
 */
const LAST = SPINE.length - 1;

/**
 * Thickness by that share: 0.06 at the tail's tip, 0.36 from 0.12 to 0.6, then thinning to 0.28 at
 * 0.95.
 */
const girth = (u: number): number => 0.06 + 0.3 * smoothstep(0, 0.12, u) - 0.08 * smoothstep(0.6, 0.95, u);

/** From one point of the spine to another, as one tube. */
function stretch(from: number, to: number): BufferGeometry {
  // Turns a position within this piece into one along the whole body: for points 6 to 12, u = 0.5
  // gives 9 / 18 = 0.5. Thickness and scale bands thus run on across the seams.
  const whole = (u: number): number => (from + u * (to - from)) / LAST;
  const scales: TubePaint = (u, a) => {
    const color = hexMix(BLUE, PALE, clamp(0.5 + 0.7 * Math.cos(a), 0, 1));
    // Dark bands appear just on the bluer side, where the cosine is below -0.2; the paler side
    // stays plain.
    return Math.cos(a) < -0.2 && Math.sin(90 * whole(u)) > 0.6 ? hexScale(color, 0.82) : color;
  };
  // slice leaves out its end, hence to + 1. Seven rings for each step of the spine keep the mesh
  // equally fine in short and long pieces.
  return tubeThrough(SPINE.slice(from, to + 1), (u) => girth(whole(u)), scales, 7 * (to - from), 12);
}

/** A fin on the back of each point, and two small ones beside every other. */
function fins(from: number, to: number, random: () => number): Parts {
  return Array.from({ length: to - from }, (_, i): Parts => {
    const k = from + i;
    const at = SPINE[k] as Point3;
    // The direction towards the next point, so to may be at most LAST: for the final point the
    // fallback would subtract the point from itself and leave no direction.
    const on = unitVec(addScaled(SPINE[k + 1] ?? at, at, -1));
    // Slightly less than the body's thickness, so fins are rooted under the skin.
    const r = 0.9 * girth(k / LAST);
    // Mostly upwards, leaning away from the centre of the coil and a little towards the head.
    const up: Point3 = unitVec([0.35 * at[0] + 0.5 * on[0], 1, 0.35 * at[2] + 0.5 * on[2]]);
    // Level and at right angles to the spine's direction: swapping x and z and negating one makes
    // their product cancel out.
    const out: Point3 = unitVec([-on[2], 0, on[0]]);
    const back = spikeCone(addScaled(at, up, r), up, 0.1, 0.35 + 0.15 * random(), FIN, 4, FIN_TIP);
    // The random draw has already been made above, so each point uses exactly one, with or without
    // side fins.
    if (k % 2 === 0) return [back];
    return [
      back,
      ...SIDES.map((s) => spikeCone(addScaled(at, out, s * r), addScaled(up, out, 2 * s), 0.06, 0.2, FIN, 4, FIN_TIP)),
    ];
  }).flat();
}

function jaws(): Parts {
  const teeth = SIDES.flatMap((s) =>
    [0, 1, 2, 3].flatMap((k) => {
      // Moving forward, the rows close in from 0.17 to 0.11, as the snout narrows. Lower teeth sit
      // 0.03 further back and slightly inside, so the two rows do not collide.
      const [x, z] = [1.42 + 0.11 * k, s * (0.17 - 0.02 * k)];
      return [
        spikeCone([x, 3.79, z], [0, -1, 0], 0.022, 0.1, WHITE, 4),
        spikeCone([x - 0.03, 3.6, 0.9 * z], [0, 1, 0], 0.018, 0.07, WHITE, 4),
      ];
    }),
  );
  return [
    ellipsoidPart([1.5, 3.87, 0], [0.38, 0.13, 0.2], PALE),
    ellipsoidPart([1.42, 3.6, 0], [0.34, 0.07, 0.16], BLUE, { rz: -0.2 }),
    ...SIDES.map((s) => ballAt(0.035, hexScale(BLUE, 0.5), 1.83, 3.93, 0.08 * s)),
    ...teeth,
  ];
}

function head(random: () => number): Parts {
  const mane = Array.from({ length: 11 }, (_, k) => {
    // The eleven spikes span five sevenths of a half turn to each side of the top, k = 5, which
    // leaves the throat bare.
    const a = (Math.PI * (k - 5)) / 7;
    const way: Point3 = [-1, 0.5 + 0.6 * Math.cos(a), Math.sin(a)];
    const at: Point3 = [0.86, 3.88 + 0.22 * Math.cos(a), 0.26 * Math.sin(a)];
    return spikeCone(at, way, 0.055, 0.4 + 0.2 * random(), PALE, 4, FIN);
  });
  const sides = SIDES.flatMap((s) => [
    ...eyeParts([1.24, 3.98, 0.19 * s], 0.075, EYE, s),
    hornPart([0.92, 4.07, 0.16 * s], [-0.8, 0.75, 0.3 * s], 0.72, 0.07, HORN, WHITE),
    hornPart([0.98, 4, 0.24 * s], [-0.9, 0.2, 0.6 * s], 0.34, 0.045, HORN, WHITE),
    tubeThrough(
      [
        [1.76, 3.85, 0.13 * s],
        [2, 3.95, 0.45 * s],
        [1.8, 3.72, 0.8 * s],
        [1.35, 3.55, 1.05 * s],
      ],
      (u) => 0.024 * (1.1 - u),
      () => FIN_TIP,
      14,
      5,
    ),
  ]);
  return [
    ellipsoidPart([1.12, 3.9, 0], [0.32, 0.24, 0.26], PALE),
    gemPart(0.075, GEM, [1.38, 4.06, 0]),
    ...jaws(),
    ...sides,
    ...mane,
  ];
}

const orb = (): Parts => [
  ballPart(0.2, FROST, [2, 3.3, 0], 14, 10),
  torusArc(0.29, 0.02, GEM, { x: 2, y: 3.3, rx: RIGHT_ANGLE - 0.4 }),
  tubeBetween([2, 3.02, 0], [2, 3.58, 0], 0.006, 0.012, GEM, 4),
];

function snow(random: () => number): Parts {
  return Array.from({ length: 30 }, () => {
    // Even the lowest flakes of the heap are partly sunk: the centre is at 0.3 of the size and the
    // half height is 0.5, so a fifth of the size lies below y = 0.
    const [a, r, size] = [TAU * random(), 0.4 + 1.3 * random(), 0.14 + 0.2 * random()];
    return ellipsoidPart(
      [r * Math.cos(a), 0.3 * size, r * Math.sin(a)],
      [size, 0.5 * size, size],
      hexMix(WHITE, PALE, random()),
    );
  });
}

export function guardianSerpent(): BufferGeometry {
  const random = seededRandom(61);
  const parts: Parts = [];
  const rig = new RigBuilder(parts);
  const add = (more: Parts) => (): void => void parts.push(...more);
  // Points 6 and 11 are where the second and third tube pieces begin, so each piece bends at its
  // own start. Changing the cuts below means changing these indices.
  const body = rig.bone('govde', SPINE[6] as Point3, undefined, 0.45);
  const neck = rig.bone('boyun', SPINE[11] as Point3, body, 0.4);
  const skull = rig.bone('bas', [0.95, 3.85, 0], neck, 0.15);
  // Fins start at point 3, where the tail has reached its full thickness.
  add([stretch(0, 7), ...fins(3, 7, random), ...snow(random)])();
  // This tube begins at 6 although the last one ended at 7; the shared step keeps the skin closed
  // when the joint bends. Fin ranges leave out their end and do not overlap, so no point gets two
  // sets.
  rig.on(body, add([stretch(6, 12), ...fins(7, 12, random)]));
  rig.on(neck, add([stretch(11, LAST), ...fins(12, LAST, random)]));
  // The orb hangs on the skull's bone and therefore stays in front of the snout however the neck
  // moves.
  rig.on(skull, add([...head(random), ...orb()]));
  return rig.merge({ kind: 'hover', lean: 0, bob: 0.06, atk: SERPENT_CLIPS });
}

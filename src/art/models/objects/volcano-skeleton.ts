/*
 * Builds a huge skeleton half sunk in the slope, together with the stones around it. A table of
 * points gives the spine, and the vertebrae take their direction from neighbouring entries; the
 * ribs hang from the same back curve. The head is modelled about its own origin and then turned
 * and moved to the end of the neck. The random source shapes the stones alone, so the bones come
 * out the same for any seed.
 */
import { Color } from 'three';
import { smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { moved } from '../points';
import { ballGeo, boulderGeometry, boxGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { coneSpan, cylSpan, mirrored, placeGroup, shapePart, times } from '../shapes/parts';
import {
  SKELETON_RIBS,
  twistTubePart,
  VOLCANO_BONE,
  VOLCANO_BONE_SHADE,
  VOLCANO_EMBER,
  VOLCANO_SOOT,
  VOLCANO_STONE,
} from './volcano-kit';

/** The bones of a huge beast that died on the slope: tail at -x, skull at +x. */

/** Soiled near the ground. */
function bonePainter(): VertexPainter {
  const soil = new Color(0x6a6264);
  return (color, _, c) => {
    color.multiplyScalar(0.88 + 0.22 * valueNoise3(1.7 * c.x + 3, 1.7 * c.y, 1.7 * c.z));
    // The edges are given high to low, so soil grows downwards: none at y 1, a blend of 0.35 at
    // 0.5 and 0.7 at the ground.
    color.lerp(soil, smoothstep(1, 0, c.y) * 0.7);
  };
}

const paint = bonePainter();
const bone = { to: VOLCANO_BONE_SHADE, paint } as const;

/**
 * Gives the ten middle vertebrae and the ribs one curve, so that the ribs stay attached when it
 * changes.
 */
const backHeight = (x: number): number => 2.95 + 0.1 * Math.sin(0.9 * x + 0.4);

/** x and y of the vertebrae, from the tail's tip to the skull. */
const SPINE: readonly (readonly [x: number, y: number])[] = [
  [-4.3, -0.1],
  [-4.08, 0.55],
  [-3.84, 1.25],
  [-3.55, 1.95],
  [-3.15, 2.55],
  [-2.72, 2.9],
  ...times(10, (k) => [-2.3 + 0.47 * k, backHeight(-2.3 + 0.47 * k)] as const),
  [2.36, 2.82],
  [2.7, 2.5],
  [2.95, 2.05],
  [3.12, 1.55],
  [3.22, 1.12],
];

function vertebra(i: number): PartList {
  // Clamping to the ends of SPINE lets the first and last vertebra take their direction from a
  // single neighbour. 20 is the last index, so a change in the number of entries must be carried
  // over here and to the limits 6 and 15 below.
  const at = (k: number): readonly [x: number, y: number] => SPINE[Math.min(20, Math.max(0, k))] ?? [0, 0];
  const [x, y] = at(i);
  const [x0, y0] = at(i - 1);
  const [x1, y1] = at(i + 1);
  const length = Math.hypot(x1 - x0, y1 - y0);
  const [tx, ty] = [(x1 - x0) / length, (y1 - y0) / length];
  const size = i < 6 ? 0.5 + 0.09 * i : i > 15 ? 0.85 : 1;
  const z = 0.04 * Math.sin(1.3 * i);
  // Points 0.55 away from the spine and 0.2 back towards the tail. On a level stretch (tx 1, ty 0)
  // a full-size spike ends 0.2 behind and 0.55 above the middle.
  const spike: Point3 = [x - size * (0.55 * ty + 0.2 * tx), y + size * (0.55 * tx - 0.2 * ty), z];
  return [
    cylSpan([x - 0.16 * tx, y - 0.16 * ty, z], [x + 0.16 * tx, y + 0.16 * ty, z], 0.21 * size, VOLCANO_BONE, bone),
    coneSpan([x, y, z], spike, 0.09 * size, VOLCANO_BONE, { ...bone, seg: 4 }),
    i > 5 &&
      i < 16 &&
      mirrored((side) =>
        coneSpan([x, y - 0.05, z + 0.12 * side], [x - 0.08, y - 0.02, z + 0.42 * side], 0.07, VOLCANO_BONE_SHADE, {
          seg: 3,
        }),
      ),
  ];
}

/** A whole rib has six points and reaches the ground; a shorter one is broken off. */
function rib(x: number, size: number, side: number, count = 6): PartList {
  const top = backHeight(x) - 0.08;
  const whole: Point3[] = [
    [x, top, 0.12 * side],
    [x + 0.02, top - 0.12 * size, 0.95 * size * side],
    [x + 0.08, top - 0.75 * size, 1.62 * size * side],
    [x + 0.14, top - 1.6 * size, 1.92 * size * side],
    [x + 0.16, 0.75, 1.9 * size * side],
    [x + 0.12, -0.25, 1.72 * size * side],
  ];
  const points = whole.slice(0, count);
  // A broken rib ends in view and needs its cap and splinter; a whole one runs down to y -0.25,
  // where the ground hides the open end.
  const broken = count < 6;
  const end = points[count - 1] as Point3;
  const before = points[count - 2] as Point3;
  // Carries the last segment on by 0.3 of its length, so the splinter follows the rib's own
  // direction; this takes at least 2 points.
  const onward = (axis: 0 | 1 | 2): number => (end[axis] - before[axis]) * 0.3;
  return [
    twistTubePart(points, (u) => [0.15 - 0.05 * u, 0.11 - 0.03 * u], VOLCANO_BONE, {
      to: broken ? VOLCANO_BONE_SHADE : 0x7a7270,
      cap1: broken,
      paint,
    }),
    broken &&
      coneSpan(end, moved(end, onward(0), onward(1), onward(2) - 0.05 * side), 0.07, VOLCANO_BONE_SHADE, { seg: 3 }),
  ];
}

function looseBones(): PartList {
  // The two knobs below sit on the ends of this shaft. The first repeats the start point by hand,
  // so move both together.
  const long: [Point3, Point3] = [
    [-3.3, 0.16, 2.55],
    [-1.5, 0.2, 2.9],
  ];
  return [
    twistTubePart(
      [
        [0.3, 0.1, -2.7],
        [0.8, 0.2, -3],
        [1.4, 0.16, -3.05],
        [1.9, 0.05, -2.85],
      ],
      (u) => 0.11 - 0.04 * u,
      VOLCANO_BONE,
      { ...bone, cap0: true },
    ),
    cylSpan(...long, 0.13, VOLCANO_BONE, { r1: 0.11, to: VOLCANO_BONE_SHADE }),
    shapePart(ballGeo(0.24, 0), VOLCANO_BONE, [-3.3, 0.17, 2.55], [0, 0, 0], { scale: [1, 0.8, 1.2], paint }),
    shapePart(ballGeo(0.22, 0), VOLCANO_BONE, long[1], [0, 0.5, 0], { scale: [1, 0.8, 1.2] }),
  ];
}

/** Looks along +z about its own origin. */
function beastHead(): PartList {
  const horn = { to: 0x4f4238 } as const;
  // The horns thin to nothing and need no cap, while the jaw bars still measure 0.075 at the front
  // and get one.
  return [
    shapePart(ballGeo(0.62, 1), VOLCANO_BONE, [0, 0.12, -0.35], [0, 0, 0], {
      scale: [1, 0.78, 1.15],
      to: VOLCANO_BONE_SHADE,
    }),
    cylSpan([0, 0.02, 0.05], [0, -0.2, 1.75], 0.46, VOLCANO_BONE, { r1: 0.2, to: VOLCANO_BONE_SHADE }),
    shapePart(boxGeo(0.36, 0.1, 1.2), 0xf4ecd8, [0, 0.32, 0.75], [0.14, 0, 0]),
    coneSpan([0, 0.02, 1.25], [0, 0.6, 1.5], 0.12, 0x9a8a72, horn),
    mirrored((side) => [
      shapePart(boxGeo(0.5, 0.15, 0.36), 0xf4ecd8, [0.36 * side, 0.4, 0.14], [0.25, 0.35 * side, -0.22 * side]),
      shapePart(ballGeo(0.17, 0), VOLCANO_SOOT, [0.41 * side, 0.18, 0.22], [0, 0, 0], { scale: [0.7, 1, 1.25] }),
      shapePart(ballGeo(0.065, 0), VOLCANO_EMBER, [0.455 * side, 0.17, 0.27], [0, 0, 0], { glow: 1 }),
      shapePart(ballGeo(0.07, 0), VOLCANO_SOOT, [0.1 * side, -0.03, 1.7], [0, 0, 0], { scale: [0.8, 0.6, 1.2] }),
      twistTubePart(
        [
          [0.42 * side, 0.42, -0.5],
          [0.9 * side, 0.8, -0.95],
          [1.3 * side, 1.35, -0.9],
          [1.42 * side, 1.95, -0.45],
          [1.3 * side, 2.4, 0.15],
        ],
        (u) => 0.19 * (1 - u),
        0x9a8a72,
        horn,
      ),
      coneSpan([0.55 * side, 0, -0.4], [1.1 * side, -0.08, -0.95], 0.12, VOLCANO_BONE_SHADE, { seg: 4 }),
      twistTubePart(
        [
          [0.5 * side, 0, -0.55],
          [0.45 * side, -0.44, -0.3],
          [0.3 * side, -0.6, 0.7],
          [0.08 * side, -0.62, 1.55],
        ],
        (u) => 0.11 - 0.035 * u,
        VOLCANO_BONE,
        { seg: 4, to: VOLCANO_BONE_SHADE, cap1: true },
      ),
    ]),
    mirrored((side) => times(5, (t) => teeth(side, t))),
  ];
}

/** An upper tooth, and a lower one but for the foremost. */
function teeth(side: number, t: number): PartList {
  const z = 0.5 + 0.27 * t;
  // Share of the way along the snout in beastHead, which runs from z 0.05 to 1.75. The next two
  // lines repeat that cylinder's radii and axis heights, so they must change with it.
  const f = (z - 0.05) / 1.7;
  const snout = 0.46 - 0.26 * f;
  // Puts the root on the snout's surface, as 0.78 sideways and 0.62 down make about one radius.
  // For t 0 the radius is 0.39 and y is -0.28.
  const y = 0.02 - 0.22 * f - 0.62 * snout;
  const upper: Point3 = [0.86 * snout * side, y - 0.3 + 0.03 * t, z + 0.04];
  // Lower teeth step forward to z 1.36; a fifth would stand at 1.63, past the jaw's end at 1.55.
  const jaw = 0.55 + 0.27 * t;
  return [
    coneSpan([0.78 * snout * side, y, z], upper, 0.065, 0xfff8e8, { seg: 3 }),
    t < 4 &&
      coneSpan(
        [(0.33 - 0.055 * t) * side, -0.58, jaw],
        [(0.35 - 0.055 * t) * side, -0.36, jaw - 0.03],
        0.05,
        0xfff8e8,
        { seg: 3 },
      ),
  ];
}

export function giantSkeleton(rng: Rng): PartList {
  const rock = (x: number, z: number, sx: number, sz: number, sy = 0.3, detail = 0): ShapePart =>
    shapePart(
      boulderGeometry(rng, { sx, sy, sz, rough: 0.22, detail, flatTop: 0.4 }),
      VOLCANO_STONE,
      [x, 0.02, z],
      [0, rng.range(0, 6), 0],
      { paint: rockPainter(0x3a3436, 0x7a7173, { seed: x }) },
    );
  // The head's turn of 1.15 radians about y swings its gaze from +z mostly to +x. The stones
  // beside the ribs, at x + 0.12 and 1.75 times the size, cover the spots where whole ribs enter
  // the ground, at x + 0.12 and 1.72, so keep these numbers in step with `rib`.
  return [
    SPINE.map((_, i) => vertebra(i)),
    SKELETON_RIBS.map(([x, size], j) => [rib(x, size, 1), rib(x, size, -1, j === 2 ? 4 : 6)]),
    looseBones(),
    placeGroup(beastHead(), [0.06, 1.15, 0.05], [3.45, 0.66, 0.1]),
    rock(-4.2, 0.1, 1, 0.8, 0.5, 1),
    rock(4, 0.55, 1.3, 0.9, 0.36, 1),
    SKELETON_RIBS.map(([x, size]) => mirrored((side) => rock(x + 0.12, 1.75 * size * side, 0.5, 0.42))),
    times(3, (j) =>
      twistTubePart(
        [
          [4.2 + 0.3 * j, -0.1, 2.3 - 0.12 * j],
          [4.25 + 0.3 * j, 0.45, 2.45 - 0.1 * j],
          [4.1 + 0.3 * j, 0.75, 2.85 - 0.08 * j],
          [3.95 + 0.3 * j, 0.6, 3.2 - 0.06 * j],
        ],
        (u) => 0.09 * (1 - 0.95 * u) + 0.005,
        VOLCANO_BONE,
        { ...bone, seg: 4 },
      ),
    ),
  ];
}

/*
 * Builds an altar of three stepped octagons crowned with leaning crystals, inside a circle of six
 * stones of ice. The exported function gathers nested lists of parts, placed around the origin
 * with the ground at y = 0. Steps and crystals are fixed, while stones and snow mounds receive the
 * random source, so the order of those calls matters for a seed. The heights of the glowing marks
 * and of the crystals' feet are plain numbers that depend on the step table and must move with it.
 */
import { type BufferGeometry, Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, cylGeo, facetGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { placeGroup, radial } from '../shapes/parts';
import { ICE_BLUE, ICE_GLOW, ICE_PALE, SNOW, snowCapPart, snowMoundPart } from './glacier-kit';
import { icePainter, spikeSpan } from './loft';

/** An altar of crystals in a ring of standing stones. */

function stepPainter(seed: number): VertexPainter {
  const [dark, stone, snow] = [new Color(0x4a5666), new Color(0x7d8a9c), new Color(SNOW)];
  return (color, n, { x, y, z }) => {
    const i = valueNoise3(1.6 * x + seed, 2.1 * y, 1.6 * z);
    color.lerpColors(dark, stone, clamp(0.8 * smoothstep(-0.2, 0.9, n.y) + 0.5 * (i - 0.5), 0, 1));
    if (n.y > 0.6 && i > 0.56) color.lerp(snow, 0.85);
  };
}

/**
 * From the ground up; the tops come to 0.36, 0.72 and 1.12, which the fixed rune heights 0.375,
 * 0.735 and 1.132 just clear.
 */
const STEPS: readonly (readonly [radius: number, height: number])[] = [
  [2.75, 0.36],
  [2.05, 0.36],
  [1.4, 0.4],
];

const rune = (geo: BufferGeometry, pos: Point3, rot: Point3): ShapePart => ({
  geo,
  color: ICE_GLOW,
  pos,
  rot,
  glow: 1,
});

function altarSteps(): PartList {
  const octagon: Point3 = [0, Math.PI / 8, 0];
  let y = 0;
  const steps = STEPS.map(([radius, height], a): PartList => {
    // The foot is taken before y grows, so the steps have to be mapped in order. The cylinders are
    // 0.1 taller than their steps and reach that far below the foot, which hides the joint.
    const foot = y;
    y += height;
    // Distance from the axis to the middle of a flat side, at the mean radius of the taper: 2.72 *
    // cos(22.5°) + 0.012 is about 2.525 for the lowest step.
    const face = (radius - 0.03) * Math.cos(Math.PI / 8) + 0.012;
    return [
      {
        geo: cylGeo(radius - 0.06, radius, height + 0.1, 8),
        color: 0x7d8a9c,
        pos: [0, foot + height / 2 - 0.05, 0],
        rot: octagon,
        paint: stepPainter(5 * a),
      },
      rune(cylGeo(radius - 0.012, radius + 0.004, 0.07, 8), [0, foot + 0.55 * height, 0], octagon),
      radial(
        8,
        (sin, cos, i, angle) => {
          const pos: Point3 = [face * sin, foot + 0.22 * height, face * cos];
          return rune(boxGeo(0.05, 0.13, 0.02), pos, [0, angle, i % 2 ? 0.5 : -0.5]);
        },
        Math.PI / 8 + 0.39 * a,
      ),
    ];
  });
  return [
    steps,
    rune(torusArcGeo(2.38, 0.035, Math.PI * 2, 16), [0, 0.375, 0], [RIGHT_ANGLE, 0, 0]),
    rune(torusArcGeo(1.72, 0.03, Math.PI * 2, 14), [0, 0.735, 0], [RIGHT_ANGLE, 0, 0]),
    radial(8, (sin, cos, _, angle) =>
      rune(boxGeo(0.05, 0.02, 0.42), [2.1935 * sin, 0.372, 2.1935 * cos], [0, angle, 0]),
    ),
    radial(6, (sin, cos, _, angle) => rune(boxGeo(0.045, 0.02, 0.3), [sin, 1.132, cos], [0, angle + 0.5, 0]), 0.3),
  ];
}

/**
 * Feet at y = 1 sit 0.12 inside the top step, and the tips lean outward.
 */
const ALTAR_CRYSTALS: readonly (readonly [from: Point3, to: Point3, radius: number])[] = [
  [[0.5, 1, 0.25], [1.3, 2.95, 0.6], 0.32],
  [[-0.5, 1, 0.2], [-1.2, 2.6, 0.55], 0.3],
  [[-0.3, 1, -0.5], [-0.75, 3.2, -1.2], 0.3],
  [[0.45, 1, -0.4], [1.1, 2.35, -1], 0.26],
  [[0, 1, 0.6], [0.1, 2, 1.25], 0.24],
];

function altarCrystals(): PartList {
  const crystal = (from: Point3, to: Point3, radius: number, spin: number, glow: number): ShapePart => {
    const paint = icePainter({ seed: 3 * spin, deep: 0x2f86dc, mid: 0x6cc4f6, hi: 0xd4f6ff, freq: 1.2 });
    return spikeSpan(from, to, radius, 0xc8f4ff, { n: 6, tip: 0.26, base: 0.74, spin, to: 0x2f86dc, glow, paint });
  };
  return [
    crystal([0, 1, 0], [0.1, 5.5, -0.05], 0.66, 0.2, 0.55),
    ALTAR_CRYSTALS.map(([from, to, radius], i) => crystal(from, to, radius, i + 1, 0.42)),
    [0, 1, 2, 3, 4, 5].map((e): ShapePart => {
      // Six steps of about 60 degrees; the shards cycle through the heights 3, 3.75 and 4.5 and
      // alternate between the distances 1.05 and 1.4.
      const angle = 1.05 * e + 0.4;
      const out = 1.05 + 0.35 * (e % 2);
      return {
        geo: facetGeo(0.12),
        color: 0xe8fbff,
        pos: [out * Math.cos(angle), 3 + 0.75 * (e % 3), out * Math.sin(angle)],
        rot: [0.3, angle, 0.2],
        scale: [0.7, 1.7, 0.7],
        glow: 1,
        wind: 0.7,
      };
    }),
  ];
}

/** One of six around the altar; the one behind it has broken. */
function standingStone(rng: Rng, n: number): PartList {
  const broken = n === 4;
  // n = 4 gives 240 + 30 = 270 degrees, straight behind the altar on the negative z axis.
  const angle = (Math.PI * 2 * n) / 6 + Math.PI / 6;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [x, z] = [3.85 * cos, 3.85 * sin];
  const height = broken ? 1.5 : 2.9 + 0.3 * (n % 3);
  // Leans the stone 0.16 towards the altar; the rune band at 0.42 of the height shifts by 0.06 to
  // follow it.
  const top: Point3 = [x - 0.16 * cos, height, z - 0.16 * sin];
  const look = { n: 6, to: ICE_BLUE, glow: 0.08 };
  // Modelled upright at the origin, then tipped by 1.45 rad, nearly flat, and moved out to 1.12
  // times the stump's distance.
  const fallen = (): ShapePart[] =>
    placeGroup(
      spikeSpan([0, 0, 0], [0, 1.7, 0], 0.42, ICE_PALE, {
        ...look,
        tip: 0.3,
        base: 0.9,
        paint: icePainter({ seed: 3, snow: 0.6 }),
      }),
      [1.45, angle + 0.5, 0],
      [1.12 * x, 0.36, 1.12 * z],
    );
  // A failed condition leaves false in the list, which PartList accepts. Snow caps end up on
  // stones 0 and 2, since 4 is the broken one.
  return [
    spikeSpan([x, -0.1, z], top, 0.46, ICE_PALE, {
      ...look,
      tip: broken ? 0.1 : 0.2,
      base: 1.16,
      skew: broken ? 0.6 : 0.2,
      spin: n,
      paint: icePainter({ seed: 6 * n, snow: 0.9, snowAt: 0.6, ground: 1 }),
    }),
    rune(cylGeo(0.455, 0.475, 0.08, 6), [x - 0.06 * cos, 0.42 * height, z - 0.06 * sin], [0, n - angle, 0]),
    !broken && n % 2 === 0 && snowCapPart(rng, 0.42, 0.42, 0.2, [top[0], height - 0.5, top[2]], 0, 6, 0.08),
    snowMoundPart(rng, 0.8, 0.6, 0.26, [1.04 * x, 0, 1.04 * z], -angle, 7),
    broken && fallen(),
  ];
}

export function crystalAltar(rng: Rng): PartList {
  return [
    altarSteps(),
    altarCrystals(),
    [0, 1, 2, 3, 4, 5].map((n) => standingStone(rng, n)),
    [0.6, 2.2, 3.7, 5.2].map((a) =>
      snowMoundPart(rng, 1.1, 0.5, 0.3, [2.85 * Math.cos(a), 0, 2.85 * Math.sin(a)], RIGHT_ANGLE - a, 7),
    ),
  ];
}

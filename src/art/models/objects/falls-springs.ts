/*
 * Builds geyser vents and giant clams, two variants of each, as nested lists of coloured parts. A
 * vent is three overlapping terraces with a glowing pool on top, dressed by one of two
 * surroundings whose puddles and runoff are laid at the terraces' heights. A clam is a pair of
 * ribbed valves around soft flesh and a pearl; the valves are computed point by point, as an outer
 * and an inner skin that share one placement. The random source is used up in call order, so
 * reordering parts changes the shapes that follow.
 */
import { type BufferGeometry, Color } from 'three';
import { clamp } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  coneGeo,
  cylGeo,
  facetGeo,
  noisyRock,
  petalFan,
  type Triangle,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { gradientPainter, noisePainter } from '../shapes/paint';
import { coneSpan, radial } from '../shapes/parts';
import {
  FALLS_FOAM,
  FALLS_TEAL,
  grassTuft,
  mossBoulder,
  mossCushion,
  ribbonGeometry,
  terraceGeometry,
  yawPitchQuat,
} from './falls-kit';

/** What bubbles or opens between the rocks: hot springs and giant clams. */

const SINTER = 0xf0ead2;
const SINTER_PALE = 0xfaf6e6;
const SINTER_ROCK = { dark: 0xa89a80, light: 0xf6f0dc } as const;

/** Rusty flanks, and a green wash near the vent. */
function sinterPainter(seed: number): VertexPainter {
  // These four are made once per painter and just read afterwards. The returned function runs per
  // vertex and changes the color it is given, so it needs no new objects.
  const pale = new Color(SINTER);
  const amber = new Color(0xdba24e);
  const rust = new Color(0xb86a3a);
  const wash = new Color(0x8fded0);
  return (color, n, { x, y, z }) => {
    // Height is scaled by 4 against 2.2 sideways, which squeezes the noise vertically and gives
    // the stains a banded look.
    const c = valueNoise3(2.2 * x + seed, 4 * y, 2.2 * z);
    color.copy(pale);
    if (n.y < 0.6) {
      // Steep faces: at c = 0 the mix is half amber with no rust, and at c = 1 it is 0.95 amber,
      // then 0.85 rust over that. Rust starts once c passes about 0.47.
      color.lerp(amber, clamp(0.5 + 0.45 * c, 0, 1)).lerp(rust, clamp(1.6 * c - 0.75, 0, 1));
    } else {
      // Flat tops stay paler, since amber begins above c = 0.4 and reaches 0.54 at c = 1.
      color.lerp(amber, 0.6 * clamp(1.5 * c - 0.6, 0, 1));
      // The green is strongest at the origin, 0.45, and fades to nothing at a distance of 0.6.
      color.lerp(wash, 0.5 * clamp(0.9 - 1.5 * Math.hypot(x, z), 0, 1));
    }
  };
}

/**
 * The turn depends on x so that neighbouring hexagons don't line up. Callers pass a y 0.008 above
 * a terrace top, which leaves most of the thin disc showing.
 */
const puddle = (x: number, y: number, z: number, radius: number): ShapePart => ({
  geo: cylGeo(radius, radius, 0.02, 6),
  color: FALLS_TEAL,
  pos: [x, y, z],
  rot: [0, 5 * x, 0],
  glow: 0.6,
});

/**
 * Points come in level pairs, one pair for each step: 0.326, 0.216, 0.116 and 0.014 lie just above
 * the terraces at 0.31, 0.2 and 0.1 and the ground at 0. The drop happens between pairs, so the
 * water runs flat and then spills.
 */
const RUNOFF: readonly Point3[] = [
  [0.05, 0.326, 0.3],
  [0.08, 0.326, 0.56],
  [0.12, 0.216, 0.68],
  [0.16, 0.216, 0.8],
  [0.2, 0.116, 0.93],
  [0.26, 0.116, 1.06],
  [0.3, 0.014, 1.2],
  [0.36, 0.014, 1.36],
];

function besideVent(rng: Rng): PartList {
  // Boulders alternate between sizes 0.26 and 0.36, and moss grows on the third alone.
  return [
    puddle(0.62, 0.208, 0.2, 0.12),
    puddle(-0.5, 0.208, -0.42, 0.1),
    puddle(-0.75, 0.108, 0.55, 0.14),
    puddle(0.4, 0.108, -0.85, 0.12),
    radial(
      4,
      (sin, cos, k) =>
        mossBoulder(rng, 0.26 + 0.1 * (k % 2), [1.2 * cos, 0.1, 1.2 * sin], {
          h: 0.7,
          paint: { ...SINTER_ROCK, moss: k === 2 ? 0.5 : 0 },
        }),
      0.9,
    ),
  ];
}

function besideWideVent(rng: Rng): PartList {
  // The middle number is a height, not a y position. A cone is centred at h / 2 + 0.05, so its
  // base stays at 0.05, sunk below the terrace top at 0.1, whatever its height.
  const cones: readonly Point3[] = [
    [-1.05, 0.6, 0.45],
    [-0.75, 0.42, -0.75],
    [1.75, 0.5, -0.55],
  ];
  // The beads ring the side pool at 0.36 from its centre, just outside its radius of 0.3, so pool
  // and beads must be moved together.
  return [
    puddle(1.25, 0.108, 0.05, 0.3),
    radial(
      5,
      (sin, cos, k) => ({
        geo: ballGeo(0.1, 0),
        color: k % 2 ? SINTER_PALE : 0xe6c890,
        pos: [1.25 + 0.36 * cos, 0.13, 0.05 + 0.36 * sin],
        rot: [k, k, 0],
        scale: [1, 0.6, 1],
      }),
      2.2,
      4.2,
    ),
    puddle(-0.6, 0.208, 0.3, 0.11),
    { geo: ribbonGeometry(RUNOFF, 0.18, 0.08), color: FALLS_TEAL, glow: 0.6 },
    cones.map(
      ([x, h, z]): ShapePart => ({
        geo: coneGeo(0.15, h, 5),
        color: SINTER_PALE,
        to: 0xdba24e,
        pos: [x, h / 2 + 0.05, z],
        rot: [0, x, 0],
      }),
    ),
    mossBoulder(rng, 0.3, [-0.3, 0.1, -1.1], { h: 0.7, paint: { ...SINTER_ROCK, moss: 0 } }),
  ];
}

export function geyserVent(rng: Rng, variant: number): PartList {
  const paint = sinterPainter(3 + 9 * variant);
  // The wide form stretches the two lower terraces and slides them along x by 0.35 and 0.21. The
  // top one stays put, which keeps the pool and its beads centred on the origin.
  const [stretch, shift] = variant ? [1.35, 0.35] : [1, 0];
  // Each terrace starts 0.02 below the top of the one under it, so no crack opens between them.
  return [
    { geo: terraceGeometry(rng, 1.2, -0.06, 0.1, 10, 0.88, 0.2, stretch), color: SINTER, pos: [shift, 0, 0], paint },
    {
      geo: terraceGeometry(rng, 0.92, 0.08, 0.2, 9, 0.86, 0.2, stretch),
      color: SINTER,
      pos: [0.6 * shift, 0, 0.02],
      paint,
    },
    { geo: terraceGeometry(rng, 0.66, 0.18, 0.31, 8, 0.84, 0.16), color: SINTER, paint },
    { geo: cylGeo(0.4, 0.4, 0.03, 8), color: FALLS_TEAL, pos: [0, 0.312, 0], rot: [0, 0.3, 0], glow: 0.8 },
    { geo: cylGeo(0.2, 0.2, 0.03, 6), color: 0xd8fbff, pos: [0, 0.322, 0], glow: 1 },
    radial(
      7,
      (sin, cos, k) => ({
        geo: ballGeo(0.11 + 0.025 * (k % 3), 0),
        color: k % 2 ? SINTER_PALE : 0xe6c890,
        pos: [0.47 * cos, 0.34, 0.47 * sin],
        rot: [k, 2 * k, 0],
        scale: [1, 0.6, 1],
      }),
      0.2,
    ),
    { geo: facetGeo(0.045), color: FALLS_FOAM, pos: [0.1, 0.34, -0.08], glow: 0.8 },
    { geo: facetGeo(0.045), color: FALLS_FOAM, pos: [-0.12, 0.34, 0.1], glow: 0.8 },
    { geo: facetGeo(0.045), color: FALLS_FOAM, pos: [0.02, 0.36, 0.16], glow: 0.8 },
    variant ? besideWideVent(rng) : besideVent(rng),
  ];
}

interface ValveOptions {
  /**
   * Share of the radius added to odd spokes at the rim: 0.1 pushes them out by a tenth.
   */
  readonly scallop?: number;
  /**
   * How far odd spokes are pushed toward the bulging side, growing from hinge to rim.
   */
  readonly rib?: number;
  /**
   * Raises odd spokes and lowers even ones, at the rim only.
   */
  readonly wave?: number;
}

/** A ribbed fan about +z, hinged at the origin; a negative depth arches upward. */
function shellValveGeometry(
  radius: number,
  depth: number,
  spokes: number,
  halfArc: number,
  { scallop = 0.1, rib = 0.06, wave = 0 }: ValveOptions,
): Record<'outer' | 'inner', BufferGeometry> {
  // Distances of the three rings from the hinge, as parts of the radius; the last one is the rim.
  const shares = [0.3, 0.68, 1] as const;
  const layer = (inner: 0 | 1): BufferGeometry => {
    // Zero for the outer skin; for the inner one it takes the sign of depth, so the shift of 0.05
    // goes into the hollow whether the valve sags or arches.
    const lift = inner * Math.sign(depth);
    const at = (k: number, l: 0 | 1 | 2): Point3 => {
      const angle = -halfArc + (2 * halfArc * k) / spokes;
      const a = shares[l];
      const odd = k % 2 === 1;
      const rim = l === 2;
      const out = radius * a * (odd && rim ? 1 + scallop : 1) * (1 - 0.05 * inner);
      // The sine makes the bulge deep in the middle and flat at the rim. With depth 0.38, the
      // first ring drops by about 0.33. The max with 0 matters because a negative base raised to
      // 0.7 would be NaN.
      let y = -depth * Math.max(0, Math.sin(Math.PI * a)) ** 0.7 + 0.05 * lift;
      if (odd) y -= Math.sign(depth) * rib * a;
      if (rim) y += odd ? wave : -wave;
      return [Math.sin(angle) * out, y, Math.cos(angle) * out];
    };
    const triangles: Triangle[] = [];
    for (let k = 0; k < spokes; k++) {
      // Closes the fan at the hinge with one triangle per spoke; the two bands beyond it take two
      // triangles each, so ten spokes give 50 per skin.
      triangles.push([[0, 0.04 * lift, 0], at(k + 1, 0), at(k, 0)]);
      for (const l of [0, 1] as const) {
        const next = (l + 1) as 1 | 2;
        triangles.push([at(k, l), at(k + 1, l), at(k + 1, next)], [at(k, l), at(k + 1, next), at(k, next)]);
      }
    }
    return trianglesGeometry(triangles);
  };
  return { outer: layer(0), inner: layer(1) };
}

function shellValve(
  variant: number,
  radius: number,
  depth: number,
  halfArc: number,
  opts: ValveOptions,
  place: Pick<ShapePart, 'pos' | 'quat'>,
): ShapePart[] {
  // An even number of spokes makes both outer edges even ones, so the valve is symmetrical.
  const { outer, inner } = shellValveGeometry(radius, depth, 10, halfArc, opts);
  return [
    { geo: outer, color: 0xf2dfcc, to: 0xb48c88, paint: noisePainter(0.1, 4 + variant), ...place },
    { geo: inner, color: 0xfdf2f8, to: 0xc9a6e4, ...place },
  ];
}

const pearl = (y: number, z: number): ShapePart => ({
  geo: ballGeo(0.22, 1),
  color: 0xd4ecff,
  to: 0xa8c8f0,
  pos: [0, y, z],
  glow: 0.6,
});

function lyingClam(rng: Rng): PartList {
  const ribs = { scallop: 0.1, rib: 0.07 };
  // Both valves turn about this point. Pitches of 0.12 and 1.05 hold them 0.93 radians apart, and
  // the upper one's negative depth makes it arch away from the lower.
  const hinge: Point3 = [0, 0.44, -0.55];
  const seaGrass = { color: 0x6fd0a0, to: 0x2a8368 };
  return [
    shellValve(0, 1.15, 0.38, 1.3, ribs, { pos: hinge, quat: yawPitchQuat(0, 0.12) }),
    shellValve(0, 1.15, -0.34, 1.3, ribs, { pos: hinge, quat: yawPitchQuat(0, 1.05) }),
    { geo: cylGeo(0.19, 0.19, 1, 6), color: 0xb48c88, pos: [0, 0.46, -0.6], rot: [0, 0, RIGHT_ANGLE] },
    {
      geo: noisyRock(0.6, rng, { squash: 0.3, jitter: 0.25 }),
      color: 0x8a5ae0,
      pos: [0, 0.3, 0.02],
      glow: 0.25,
      paint: gradientPainter(0x6a3fc0, FALLS_TEAL, 3),
    },
    pearl(0.6, 0.02),
    mossCushion(rng, [-0.55, 0.5, -0.62], 0.3, { detail: 0 }),
    mossCushion(rng, [0.7, 0.12, -0.5], 0.26, { detail: 0 }),
    { geo: petalFan(0.17, 5, 0.1, 0.5), color: 0xff8a3a, pos: [1, 0.03, 0.55], rot: [0, 0.4, 0] },
    grassTuft(rng, [-1.05, 0, 0.1], 5, 0.5, seaGrass),
    grassTuft(rng, [0.95, 0, -0.35], 4, 0.4, seaGrass),
  ];
}

function standingClam(rng: Rng): PartList {
  const ribs = { scallop: 0.2, rib: 0.1, wave: 0.07 };
  const corals: readonly (readonly [x: number, z: number])[] = [
    [-0.95, -0.3],
    [0.2, 0.75],
    [1, 0.2],
  ];
  // The same valve is used twice, the second turned by half a circle, so the bulges face opposite
  // ways without a negative depth. The flesh is narrowed to 0.62 in z to fit between them.
  return [
    shellValve(1, 1.25, 0.32, 1.15, ribs, { pos: [0, 0.12, 0], quat: yawPitchQuat(0, 1.2) }),
    shellValve(1, 1.25, 0.32, 1.15, ribs, { pos: [0, 0.12, 0], quat: yawPitchQuat(Math.PI, 1.2) }),
    {
      geo: noisyRock(0.6, rng, { squash: 0.5, jitter: 0.3 }),
      color: FALLS_TEAL,
      pos: [0, 0.92, 0],
      scale: [1.5, 1, 0.62],
      glow: 0.3,
      paint: gradientPainter(0x7a4fe0, 0x3fe0d0, 5),
    },
    pearl(1.2, 0),
    mossBoulder(rng, 0.42, [-0.75, 0.15, 0.45], { moss: 0.7 }),
    mossBoulder(rng, 0.36, [0.8, 0.12, -0.4], { moss: 0.5 }),
    mossBoulder(rng, 0.3, [0.55, 0.1, 0.6], { moss: 0.3 }),
    corals.map(([x, z]) => [
      coneSpan([x, 0, z], [x + 0.08, 0.42, z + 0.05], 0.07, 0xff7a5a, { seg: 4 }),
      coneSpan([x + 0.1, 0, z - 0.05], [x + 0.26, 0.3, z - 0.1], 0.055, 0xff9a6a, { seg: 4 }),
    ]),
    mossCushion(rng, [-0.3, 0.2, -0.6], 0.28, { detail: 0 }),
  ];
}

export function giantClam(rng: Rng, variant: number): PartList {
  return variant === 0 ? lyingClam(rng) : standingClam(rng);
}

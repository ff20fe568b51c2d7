import { Color } from 'three';
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, crossVec, subVec, unitVec } from '../../../../art/models/points';
import type { ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { type Rng, valueNoise3 } from '../../../../art/models/shapes/noise';
import { smoothstep } from '../../../../core/math';
import { type Ellipsoid, perpUnit, surfaceFrame } from '../kit';
import { type BladeOptions, bladeSpan, FROST_WHITE, ICE_BRIGHT, type ShardOptions, shardSpan } from '../summit/kit';

/** What the creatures of the glacier wear: coats of ridged blades, crystals and rime. */

interface SurfaceBladeOptions extends BladeOptions {
  /** How far it stands off the body. */
  readonly out?: number;
}

/** A blade of fur that is rooted in a body and laid toward a direction. */
export function surfaceBlade(
  { centre, radii }: Ellipsoid,
  azimuth: number,
  elevation: number,
  length: number,
  width: number,
  direction: Point3,
  tip: number,
  base: number,
  { out = 0.18, ...opts }: SurfaceBladeOptions = {},
): ShapePart {
  const { pos, n } = surfaceFrame(centre, radii, azimuth, elevation, -0.04);
  const lie = unitVec(addScaled(perpUnit(direction, n), n, out));
  return bladeSpan(pos, addScaled(pos, lie, length), width, tip, n, { to: base, ...opts });
}

/** A crystal that stands on a body. */
export function surfaceCrystal(
  { centre, radii }: Ellipsoid,
  azimuth: number,
  elevation: number,
  length: number,
  radius: number,
  lean: Point3,
  sunk = 0.04,
): ShapePart {
  const { pos, n } = surfaceFrame(centre, radii, azimuth, elevation, -sunk);
  return shardSpan(pos, addScaled(addScaled(pos, n, length), lean), radius, ICE_BRIGHT, { glow: 0.7 });
}

/** An icicle: four sides, widest near its root. */
export function hangingIce(from: Point3, to: Point3, radius: number, opts: ShardOptions = {}): ShapePart {
  return shardSpan(from, to, radius, ICE_BRIGHT, { seg: 4, belt: 0.12, glow: 0.6, ...opts });
}

/** How the long fur of one creature lies. */
export interface Pelt {
  readonly rng: Rng;
  /** Height of a blade's ridge, as a share of its width. */
  readonly ridge: number;
  /** The longest blade of a row, as a share of the row's length. */
  readonly longest: number;
  readonly rings: {
    /** Where the first ring sits, as a share of the way to the second. */
    readonly first: number;
    /** How deep the roots lie, as a share of the limb's radius. */
    readonly root: number;
    readonly along: number;
    readonly out: number;
    readonly width: number;
    readonly colors: (ring: number, last: boolean) => readonly [tip: number, base: number];
  };
}

/** Around a body at one height, from one azimuth to another. */
export type FurRow = readonly [
  elevation: number,
  count: number,
  from: number,
  to: number,
  length: number,
  width: number,
  tip: number,
  base: number,
];

export function furRows(
  { rng, ridge, longest }: Pelt,
  body: Ellipsoid,
  direction: Point3 | ((azimuth: number) => Point3),
  rows: readonly FurRow[],
): ShapePart[] {
  return rows.flatMap(([elevation, count, from, to, length, width, tip, base]) =>
    Array.from({ length: count }, (_, i) => {
      const azimuth = from + ((to - from) * (i + 0.5)) / count + rng.range(-0.05, 0.05);
      const high = elevation + rng.range(-0.04, 0.04);
      const lie = typeof direction === 'function' ? direction(azimuth) : direction;
      const long = length * rng.range(0.88, longest);
      return surfaceBlade(body, azimuth, high, long, width, lie, tip, base, { d: ridge * width });
    }),
  );
}

/** The same rows on the other side of the body. */
export function otherSide(rows: readonly FurRow[]): FurRow[] {
  return rows.map(([elevation, count, from, to, ...look]) => [elevation, count, -to, -from, ...look]);
}

interface RingFur {
  readonly rings: number;
  readonly count: number;
  readonly length: number;
  readonly width: number;
  /** The share of the limb that the rings cover. */
  readonly span?: number;
  /** Longer blades toward the limb's end. */
  readonly grow?: number;
}

/** Rings of blades around a limb, each pointing down it and a little outward. */
export function furRings(
  { rng, ridge, rings: lie }: Pelt,
  from: Point3,
  to: Point3,
  r0: number,
  r1: number,
  { rings, count, length, width, span = 0.9, grow = 0 }: RingFur,
): ShapePart[] {
  const along = unitVec(subVec(to, from));
  const across = unitVec(crossVec(along, [0, 0, 1]));
  const ahead = crossVec(along, across);
  const blades: ShapePart[] = [];
  for (let ring = 0; ring < rings; ring++) {
    const share = ((ring + lie.first) / rings) * span;
    const centre = lerpPoint(from, to, share);
    const radius = (r0 + (r1 - r0) * share) * lie.root;
    const [tip, base] = lie.colors(ring, ring === rings - 1);
    for (let n = 0; n < count; n++) {
      const angle = (Math.PI * 2 * (n + 0.5 * (ring % 2))) / count + rng.range(-0.12, 0.12);
      const out = addScaled(addScaled([0, 0, 0], across, Math.cos(angle)), ahead, Math.sin(angle));
      const root = addScaled(centre, out, radius);
      const long = length * rng.range(0.85, 1.2) * (1 + share * grow);
      const end = addScaled(addScaled(root, along, lie.along * long), out, lie.out * long);
      const wide = lie.width * width;
      blades.push(bladeSpan(root, end, wide, tip, out, { to: base, d: ridge * wide }));
    }
  }
  return blades;
}

const rime = new Color(FROST_WHITE);

/** Snow, fur or hide: mottled, in its own shade where it looks down, under rime where it looks up. */
export function coatPainter(shade: number, seed: number, frost = 1, frequency = 2.6): VertexPainter {
  const dark = new Color(shade);
  return (color, n, c) => {
    const w = valueNoise3(c.x * frequency + seed, c.y * frequency, c.z * frequency - seed);
    const up = n.y + (w - 0.5) * 0.6;
    color.lerp(dark, 0.7 * (1 - smoothstep(-0.8, 0.3, up))).multiplyScalar(0.9 + 0.2 * w);
    if (frost > 0) color.lerp(rime, 0.6 * frost * smoothstep(0.5, 0.95, up));
  };
}

/*
 * Supplies the colours and part makers that give the giant its common surface. A call to the main
 * function creates one random generator and one counter, and the makers it returns close over
 * both. Painters take their seed from the counter, while tufts and rocks draw their irregularities
 * from the generator. The result therefore depends on the order in which the makers are called,
 * and the same order gives the same giant again.
 */
import type { BufferGeometry } from 'three';
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, crossVec, subVec, unitVec } from '../../../../art/models/points';
import { noisyRock, type RockOptions } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { cylSpan, times } from '../../../../art/models/shapes/parts';
import { type CoatRing, type Ellipsoid, perpUnit, surfaceFrame } from '../kit';
import { bladeSpan, type FrostPaint, frostArmourPainter, frostGradientPainter } from './kit';

/** What the frost giant is covered with: blue skin, fur and rimed iron. */

export const LEATHER = 0x3d2c23;
export const DARK_LEATHER = 0x231914;
export const IRON = 0x535a68;
export const DARK_IRON = 0x272b33;
export const STEEL = 0x8a8f98;
export const WOOD = 0x4a3626;
export const SHADOW = 0x140d12;
export const TOOTH = 0xd8d2c0;
export const RED = 0x7a1f2a;

export const SKIN = 0x4c5c80;
const SKIN_TOP = 0x6f82a6;
export const SKIN_SHADE = 0x29344f;
const FUR = 0x6e625a;

/**
 * Leaves only the seed open, so the fur ball under the mantle and the tufts on it match in colour.
 */
export const furPainter = (seed: number): VertexPainter => frostGradientPainter(FUR, 0x241d1a, seed, { frost: 0.45 });

interface FurRings {
  readonly radius: number;
  readonly rows: number;
  readonly count: number;
  readonly length: number;
  readonly width: number;
}

/**
 * The fourth argument is the way the blade's flat side faces; callers pass the direction that
 * points out of the body.
 */
const tuft = (from: Point3, to: Point3, width: number, up: Point3, seed: number): ShapePart =>
  bladeSpan(from, to, width, FUR, up, { paint: furPainter(seed) });

/** Makers that share one chance and one count, so that no two pieces look the same. */
export function giantPelt() {
  // The fixed seed makes each new pelt repeat the same sequence of numbers.
  const rng = makeRng(6151);
  let count = 0;

  // The counter goes up before use and is shared with the iron: a first blue gets seed 1.7, and an
  // iron piece right after it gets 2.9 * 2 = 5.8.
  const blue = (frost = 0.2): VertexPainter => frostGradientPainter(SKIN_TOP, SKIN_SHADE, 1.7 * ++count, { frost });

  // An omitted frost arrives as undefined, and the painter's default of 0.2 then applies.
  function skin(geo: BufferGeometry, pos: Point3, scale?: Point3, rot?: Point3, frost?: number): ShapePart {
    return { geo, color: SKIN, pos, scale, rot, paint: blue(frost) };
  }

  function limb(from: Point3, to: Point3, r0: number, r1: number, seg = 8): ShapePart {
    return cylSpan(from, to, r0, SKIN, { r1, seg, paint: blue() });
  }

  const rime = (options?: FrostPaint): VertexPainter => frostArmourPainter(2.9 * ++count, options);

  function plate(geo: BufferGeometry, pos: Point3, scale?: Point3, rot?: Point3): ShapePart {
    return { geo, color: IRON, pos, scale, rot, paint: rime() };
  }

  /** Tufts that lie down a body. */
  function furBand({ centre, radii }: Ellipsoid, band: CoatRing): ShapePart[] {
    const { elevation, count: n, from, to, length, width } = band;
    return times(n, (f) => {
      // One tuft per equal slice, in its middle, then moved by up to 0.05. With 12 tufts from 1.4
      // to TAU - 1.4 a slice is 0.29 wide and the first tuft stands near 1.55.
      const azimuth = from + ((to - from) * (f + 0.5)) / n + rng.range(-0.05, 0.05);
      const at = surfaceFrame(centre, radii, azimuth, elevation + rng.range(-0.04, 0.04), -0.06);
      const long = length * rng.range(0.85, 1.2);
      // The downward direction is first made square to the surface normal, so the tuft follows the
      // body's curve instead of hanging through it.
      const down = addScaled(at.pos, perpUnit([0, -1, -0.1], at.n), 0.95 * long);
      // Raising the tip by a fifth of the length keeps it clear of the surface.
      return tuft(at.pos, addScaled(down, at.n, 0.2 * long), width, at.n, 0.7 * f);
    });
  }

  /** Tufts around a limb; every second row stands between those above. */
  function furRings(from: Point3, to: Point3, { radius, rows, count: n, length, width }: FurRings): PartList {
    const along = unitVec(subVec(to, from));
    // The limb must not run along z, or this product is zero and has no direction. The legs, which
    // run downward, meet that.
    const u = unitVec(crossVec(along, [0, 0, 1]));
    // Already of length 1, because both factors are unit vectors at right angles.
    const v = crossVec(along, u);
    return times(rows, (k) => {
      // Rows start a little below the upper end: three rows lie at 0.07, 0.4 and 0.73 of the way.
      const centre = lerpPoint(from, to, (k + 0.2) / rows);
      return times(n, (j) => {
        // With 9 tufts the step is 40 degrees, and odd rows are shifted by 20.
        const angle = (Math.PI * 2 * (j + 0.5 * (k % 2))) / n;
        const out = addScaled(addScaled([0, 0, 0], u, Math.cos(angle)), v, Math.sin(angle));
        const base = addScaled(centre, out, radius);
        const long = length * rng.range(0.85, 1.15);
        // The tip runs mostly along the limb and spreads outward by 0.3 of the length, like a
        // flared cuff.
        return tuft(base, addScaled(addScaled(base, along, 0.92 * long), out, 0.3 * long), width, out, k + j);
      });
    });
  }

  // Rocks use the same generator as the fur, so an extra rock changes the tufts made after it.
  const rock = (radius: number, options: RockOptions): BufferGeometry => noisyRock(radius, rng, options);

  return { blue, skin, limb, rime, plate, furBand, furRings, rock };
}

/**
 * Derived from the function, so a maker added to its result is available to the part builders
 * without a second declaration.
 */
export type GiantPelt = ReturnType<typeof giantPelt>;

/*
 * Supplies the colours and building blocks for the magma giant. A call to magmaQuarry hands out
 * five builders that share one seeded random source and one counter, so the same calls in the same
 * order give the same giant each time, and a new quarry starts over. Horns, drips and glow balls
 * stand outside it and can be added without changing any other stone.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, crossVec, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, boulderGeometry, boxGeo, cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { noisePainter, rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, times } from '../../../../art/models/shapes/parts';
import { perpUnit, surfaceStrip } from '../kit';
import { ember } from './kit';

/** The stone and the lava that the magma giant is piled up from. */

export const ROCK = 0x84747c;
const ROCK_SHADE = 0x3a3038;
export const SLAB = 0x685a64;
export const BAND = 0x453640;
export const CRUST = 0x50424a;
const HORN = 0xa08c88;
/** The darkest plates. */
export const CHAR = 0x322a38;
/**
 * The four lava colours climb from deep orange to almost white, so hotter spots take a later one.
 * This one is the default for cracks and glow balls.
 */
export const MAGMA = 0xff5210;
export const VEIN = 0xff8420;
export const MOLTEN = 0xffb238;
export const WHITE_HEAT = 0xfff2b4;

interface LumpOptions {
  readonly rough?: number;
  readonly detail?: number;
  readonly flatTop?: number;
}

/**
 * Low and high are the heights of the two ends, not a centre and a size; column works those out.
 */
type Turned = readonly [x: number, z: number, low: number, high: number, r: number, rot?: Point3];

export const horn = (from: Point3, to: Point3, radius: number): ShapePart =>
  coneSpan(from, to, radius, HORN, { to: BAND, seg: 4 });

/**
 * A cone pointing down with a bright drop at its tip. The drop's radius is 0.55 of the cone's,
 * 0.033 by default, so the whole reaches that much below the given length. A length of 0 would
 * leave the cone no direction.
 */
export function drip(from: Point3, length: number, radius = 0.06): PartList {
  const end = addScaled(from, [0, -length, 0]);
  return [coneSpan(from, end, radius, 0x7a3a1e, { to: CRUST }), ember(end, 0.55 * radius, MOLTEN)];
}

/** Every stone has its own grain, and neighbouring cracks zigzag opposite ways: both count on. */
export function magmaQuarry() {
  const rng = makeRng(203);
  // Raised once by each builder call, also by a vent with its four parts. Lumps alone draw on the
  // random source as well, so an extra slab shifts the grain and zigzags after it but leaves the
  // lumps' shapes alone, while an extra lump changes those too.
  let count = 0;

  function lump(pos: Point3, [sx, sy, sz]: Point3, { rough = 0.3, detail = 1, flatTop }: LumpOptions = {}): ShapePart {
    // The key for the flat top is left out altogether when none is asked for, rather than passed
    // as undefined.
    const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail, ...(flatTop === undefined ? {} : { flatTop }) });
    return { geo, color: ROCK, pos, paint: rockPainter(ROCK_SHADE, ROCK, { seed: 3.7 * ++count }) };
  }

  function slab(size: Point3, pos: Point3, rot: Point3 = [0, 0, 0], color = SLAB): ShapePart {
    return { geo: boxGeo(...size), color, pos, rot, paint: noisePainter(0.15, ++count) };
  }

  /** A hexagonal column of basalt. */
  function column(...[x, z, low, high, r, rot = [0, 0, 0]]: Turned): ShapePart {
    const geo = cylGeo(0.9 * r, r, high - low, 6);
    // Parts are placed by their middle: from 0.7 to 1.5 gives a height of 0.8 centred at y 1.1.
    // High has to be above low.
    const pos: Point3 = [x, (low + high) / 2, z];
    return { geo, color: SLAB, to: ROCK_SHADE, pos, rot, paint: noisePainter(0.12, ++count) };
  }

  /** A glowing crack that zigzags over a surface. */
  function vein(
    centre: Point3,
    normal: Point3,
    direction: Point3,
    length: number,
    width = 0.045,
    color = MAGMA,
  ): ShapePart[] {
    const up = unitVec(normal);
    // Callers give rough directions that often aren't square to the normal, such as [0.4, 0, 0.9]
    // with [1, -0.4, 0]. The cross product below has unit length only if this one is a unit vector
    // at right angles to the normal.
    const along = perpUnit(direction, up);
    const aside = crossVec(up, along);
    const pieces = length > 0.3 ? 3 : 2;
    // Odd counts start to one side and even counts to the other.
    const first = ++count % 2 ? 1 : -1;
    const corners = times(pieces + 1, (k) => {
      // Corners alternate sides, and the two ends stay close to the centre line. A crack of length
      // 0.4 has three pieces, with corners 0.02, -0.052, 0.052 and -0.02 aside, or the reverse
      // when first is -1.
      const out = (k % 2 ? 1 : -1) * first * length * (k === 0 || k === pieces ? 0.05 : 0.13);
      return addScaled(addScaled(centre, along, (k / pieces - 0.5) * length), aside, out);
    });
    return times(pieces, (k) => {
      const [a, b] = [corners[k], corners[k + 1]] as [Point3, Point3];
      const way = subVec(b, a);
      const wide = width * (k === 1 ? 1.15 : 0.85);
      // Each strip is a tenth longer than the distance between its corners, so neighbours overlap
      // and the bends show no gaps.
      return surfaceStrip(lerpPoint(a, b, 0.5), up, way, 1.1 * Math.hypot(...way), wide, color, {
        glow: 0.95,
        h: 0.03,
      });
    });
  }

  /** A chimney full of lava. */
  function vent(a: Point3, b: Point3, r: number): PartList {
    const at = (k: number): Point3 => lerpPoint(a, b, k);
    // A tapering shell, a rim over its top 14 percent, a band around the middle and the lava. The
    // lava starts just under the tip and runs to 1.03 of the length, past the end of the shell,
    // which is what makes it visible; this relies on lerpPoint going beyond 1.
    return [
      cylSpan(a, b, 1.2 * r, CRUST, { r1: r, seg: 7, paint: noisePainter(0.16, ++count) }),
      cylSpan(at(0.86), b, 1.2 * r, SLAB, { seg: 7 }),
      cylSpan(at(0.4), at(0.5), 1.24 * r, BAND, { r1: 1.2 * r, seg: 7 }),
      cylSpan(addScaled(b, [0, -0.01, 0]), at(1.03), 0.86 * r, MOLTEN, { seg: 7, glow: 1 }),
    ];
  }

  return { lump, slab, column, vein, vent };
}

export type Quarry = ReturnType<typeof magmaQuarry>;

export const glowBall = (pos: Point3, radius: number, color = MAGMA, glow = 0.9): ShapePart => ({
  geo: ballGeo(radius, 1),
  color,
  pos,
  glow,
});

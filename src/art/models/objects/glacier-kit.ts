/*
 * Turns sizes and a random generator into rough ice and snow shapes, and wraps them as parts with
 * a colour, a placement and a painter. The shapes come from a few elliptical rings, starting just
 * below zero so that the base is buried, which are lofted into one surface. Where a part builder
 * draws its painter's seed, it does so after the shape and from the same generator, so an extra
 * draw shifts what is built later.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../kit';
import { ballGeo, extrudeGeo, type Triangle } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { cylSpan, mirrored } from '../shapes/parts';
import {
  ellipseRing,
  type IcePaint,
  icePainter,
  loftGeo,
  pushFacingTri,
  ringJitter,
  snowPainter,
  tubePart,
} from './loft';

/** Colours, snow, ice and bones that everything on the glacier shares. */

export const SNOW = 0xf6faff;
export const SNOW_SHADE = 0xc4d8ea;
export const ICE_DEEP = 0x1f558f;
export const ICE_BLUE = 0x4f9fd8;
export const ICE = 0x8fd0f0;
export const ICE_PALE = 0xcdf0ff;
export const ICE_GLOW = 0x8fe4ff;
export const ROCK_DARK = 0x3c4654;
export const ROCK_GREY = 0x8b98a8;
export const PINE_DARK = 0x1f4a3c;
export const PINE = 0x3f7c64;
export const PINE_BARK = 0x5a483a;
export const PINE_BARK_DARK = 0x2e2622;
export const WOOD = 0x8f6d4a;
export const WOOD_DARK = 0x54402e;
export const HIDE = 0x9a7250;
export const HIDE_DARK = 0x5c4130;
export const RED_CLOTH = 0xa23028;
export const RED_CLOTH_DARK = 0x641c1c;
export const BONE = 0xd9cba6;
export const BONE_SHADE = 0x8f7d5e;
export const ROPE = 0xb9a276;
export const IRON = 0x3a4250;
export const LAMP_AMBER = 0xffb060;
/** Eye holes. */
export const SOCKET = 0x0b1420;

/** A lump with a slanted facet on top, open underneath. */
export function iceLumpGeo(rng: Rng, rx: number, height: number, rz: number, sides = 5): BufferGeometry {
  const factors = ringJitter(rng, sides, 0.16);
  const phase = rng.range(0, 6.28);
  const ox = rng.range(-0.18, 0.18) * rx;
  const oz = rng.range(-0.18, 0.18) * rz;
  const tilt = rng.range(0.12, 0.3) * height;
  const toward = rng.range(0, 6.28);
  // Tilts the top ring: a corner lying toward the drawn direction rises by tilt, one opposite
  // sinks by as much. The ring's own centre is taken off first, as the angle is measured from
  // there. With tilt at most 0.3 of the height, no corner falls below 0.7 of it, clear of the
  // middle ring at 0.5.
  const top = ellipseRing(height, 0.68 * rx, 0.68 * rz, factors, ox, oz, phase).map(
    ([x, y, z]): Point3 => [x, y + Math.cos(Math.atan2(z - oz, x - ox) - toward) * tilt, z],
  );
  // Multiplying by the lower ring's factors keeps the same corners standing out; the fresh jitter
  // just roughens them. The cast relies on both arrays having one entry per side.
  const middle = ringJitter(rng, sides, 0.08).map((factor, k) => factor * (factors[k] as number));
  return loftGeo(
    [
      ellipseRing(-0.05, rx, rz, factors, 0, 0, phase),
      ellipseRing(height * 0.5, 1.07 * rx, 1.07 * rz, middle, 0.4 * ox, 0.4 * oz, phase),
      top,
    ],
    { b: true },
  );
}

function snowMoundGeo(rng: Rng, rx: number, rz: number, height: number, sides = 7): BufferGeometry {
  const factors = ringJitter(rng, sides, 0.16);
  const ox = rng.range(-0.2, 0.2) * rx;
  const oz = rng.range(-0.2, 0.2) * rz;
  const upper = ellipseRing(0.62 * height, 0.6 * rx, 0.6 * rz, factors, 0.6 * ox, 0.6 * oz);
  // Given a point instead of true, the loft closes in a peak. The upper ring has already moved 0.6
  // of the way toward it sideways.
  return loftGeo([ellipseRing(-0.04, rx, rz, factors), upper], { b: [ox, height, oz] });
}

/** A mound whose rim is tucked under the surface it lies on. */
export function snowCapGeo(rng: Rng, rx: number, rz: number, height: number, sides = 8, sink = 0.12): BufferGeometry {
  const factors = ringJitter(rng, sides, 0.13);
  const ox = rng.range(-0.15, 0.15) * rx;
  const oz = rng.range(-0.15, 0.15) * rz;
  // The lowest ring is drawn in to 0.82 of the rim's size and lies sink below it, which hides the
  // gap over a curved surface. Strongly curved ones need a larger sink, such as the 0.2 on the
  // arch.
  return loftGeo(
    [
      ellipseRing(-sink, 0.82 * rx, 0.82 * rz, factors),
      ellipseRing(0, rx, rz, factors),
      ellipseRing(0.62 * height, 0.68 * rx, 0.68 * rz, factors, 0.5 * ox, 0.5 * oz),
    ],
    { b: [ox, height, oz] },
  );
}

/** Snow takes the place of moss. */
export function snowRockPainter(seed: number, amount = 1.5, low = ROCK_DARK, high = ROCK_GREY): VertexPainter {
  return rockPainter(low, high, { moss: amount, mossDark: SNOW_SHADE, mossLight: SNOW, seed });
}

export function snowMoundPart(
  rng: Rng,
  rx: number,
  rz: number,
  height: number,
  pos: Point3,
  yaw = 0,
  sides = 7,
): ShapePart {
  const geo = snowMoundGeo(rng, rx, rz, height, sides);
  return { geo, color: SNOW, pos, rot: [0, yaw, 0], paint: snowPainter(rng.range(0, 40)) };
}

/** The little snow that a tuft of grass stands in. */
export function snowTuft(rng: Rng, paint: VertexPainter): ShapePart {
  return { geo: snowMoundGeo(rng, 0.2, 0.17, 0.07, 5), color: SNOW, paint };
}

export function snowCapPart(
  rng: Rng,
  rx: number,
  rz: number,
  height: number,
  pos: Point3,
  yaw = 0,
  sides = 8,
  sink = 0.12,
): ShapePart {
  const geo = snowCapGeo(rng, rx, rz, height, sides, sink);
  return { geo, color: SNOW, pos, rot: [0, yaw, 0], paint: snowPainter(rng.range(0, 40)) };
}

interface LumpOptions extends Pick<IcePaint, 'snow' | 'ground' | 'deep' | 'mid' | 'hi'> {
  /** Sides. */
  readonly n?: number;
  readonly rot?: Point3;
  readonly glow?: number;
}

export function iceLumpPart(
  rng: Rng,
  rx: number,
  height: number,
  rz: number,
  pos: Point3,
  opts: LumpOptions = {},
): ShapePart {
  // Colours left out stay undefined here, which leaves the choice to icePainter.
  const { n = 5, rot, glow, snow = 0.95, ground = 0.5, deep, mid, hi } = opts;
  const geo = iceLumpGeo(rng, rx, height, rz, n);
  const paint = icePainter({ seed: rng.range(0, 40), snow, ground, deep, mid, hi });
  return { geo, color: ICE, pos, rot, glow, paint };
}

interface PennantOptions {
  /**
   * A colour for the free end, not a length.
   */
  readonly tip?: number;
  readonly yaw?: number;
  readonly wind?: number;
}

/** Held at its position, free at the far end. */
export function pennantPart(
  pos: Point3,
  length: number,
  width: number,
  roll: number,
  color = RED_CLOTH,
  { tip = RED_CLOTH_DARK, yaw = 0, wind = 0.8 }: PennantOptions = {},
): ShapePart {
  const cloth = extrudeGeo(
    [
      [-width / 2, 0],
      [width / 2, 0],
      [0.42 * width, 0.8 * length],
      [0.1 * width, 0.86 * length],
      [-0.3 * width, length],
    ],
    0.014,
  );
  // The cloth runs from the held edge at y 0 up to y = length, so the tip colour goes in as the
  // upper one and the main colour as the lower. A roll of a quarter turn swings it from +y to -x.
  return { geo: cloth, color: tip, to: color, pos, rot: [0, yaw, roll], wind: [0, wind] };
}

/**
 * The knobs are 1.7 times as thick as the shaft. At the default radius that makes 0.068, so a bone
 * laid at y 0.06 just touches the ground.
 */
export function bonePart(a: Point3, b: Point3, radius = 0.04, color = BONE, to = BONE_SHADE): ShapePart[] {
  return [
    cylSpan(a, b, radius, color, { seg: 5, to }),
    { geo: ballGeo(1.7 * radius, 0), color, pos: a },
    { geo: ballGeo(1.7 * radius, 0), color, pos: b },
  ];
}

/**
 * Centred on the origin and facing +z. The factor s multiplies lengths and positions alike, so the
 * pieces keep together at any size, while side flips x for the second eye and horn.
 */
export function hornedSkull(s = 1): PartList {
  return [
    { geo: ballGeo(0.15 * s, 1), color: BONE, to: BONE_SHADE, scale: [1, 0.85, 1.1] },
    cylSpan([0, -0.02 * s, 0.08 * s], [0, -0.07 * s, 0.36 * s], 0.085 * s, BONE, { seg: 6, r1: 0.05 * s }),
    mirrored((side) => {
      const horn: Point3[] = [
        [0.1 * s * side, 0.08 * s, -0.02 * s],
        [0.3 * s * side, 0.2 * s, -0.06 * s],
        [0.38 * s * side, 0.42 * s, 0.02 * s],
      ];
      return [
        { geo: ballGeo(0.045 * s, 0), color: SOCKET, pos: [0.075 * s * side, 0.02 * s, 0.11 * s] },
        tubePart(horn, [0.04 * s, 0.012 * s], BONE_SHADE, { n: 4, point: true }),
      ];
    }),
  ];
}

/** Two triangles that look away from a point, or along a direction. */
export function pushFacingQuad(
  triangles: Triangle[],
  [a, b, c, d]: readonly [Point3, Point3, Point3, Point3],
  reference: Point3,
  isDirection = false,
): void {
  // The quad is cut along a to c, so the corners have to be given in order around its edge;
  // swapped ones would make the triangles overlap.
  pushFacingTri(triangles, a, b, c, reference, isDirection);
  pushFacingTri(triangles, a, c, d, reference, isDirection);
}

/*
 * Turns a few measurements into parts and vertex painters for the cave creatures. The shape
 * helpers return plain part records, with the caller's options spread over the defaults. The
 * painters set up their colours once and return a function that is run with a colour, a normal and
 * a position, drawing its variation from seeded noise, so equal inputs give equal surfaces. The
 * stone painter replaces the colour it is given, whereas the skin painter tints it.
 */
import { type BufferGeometry, Color } from 'three';
import { distanceBetween, type Point3 } from '../../../../art/models/kit';
import { subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, type Triangle, trianglesGeometry } from '../../../../art/models/shapes/geo';
import type { ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { valueNoise3 } from '../../../../art/models/shapes/noise';
import { standAlong } from '../../../../art/models/shapes/parts';
import { clamp, smoothstep } from '../../../../core/math';
import { type ShardOptions, shardSpan } from '../summit/kit';

/** Crystals, wet stone and pale bellies: what the creatures of the deep cave share. */

/** A ball, or one that is stretched along its axes. */
export function orb(
  color: number,
  pos: Point3,
  size: number | Point3,
  detail = 1,
  extra: Partial<ShapePart> = {},
): ShapePart {
  // extra comes last, so it can add rotation, glow or paint and can also override the colour,
  // place or scale set here.
  return { geo: ballGeo(1, detail), color, pos, scale: size, ...extra };
}

/** A ball cut level, so that a mouth has room before it. */
export function cutBall(low: number, high: number): BufferGeometry {
  const geo = ballGeo(1, 2);
  const points = geo.getAttribute('position');
  // Vertices beyond the limits are moved onto the plane, not removed: with high at 0.3, a point at
  // y 0.8 drops to 0.3 and keeps its x and z. On this unit ball a low of -1 leaves the bottom
  // round.
  for (let i = 0; i < points.count; i++) points.setY(i, clamp(points.getY(i), low, high));
  return geo;
}

/** A pointed crystal; `to` is the colour of its foot. */
export function crystalSpan(
  from: Point3,
  to: Point3,
  radius: number,
  color: number,
  opts: ShardOptions = {},
): ShapePart {
  // to is set after the spread, so a to that is passed as undefined also falls back to the
  // crystal's own colour.
  return shardSpan(from, to, radius, color, { glow: 0, ...opts, to: opts.to ?? color });
}

/** A crystal that broke off: its top is one slanted facet. */
export function cutCrystalSpan(
  from: Point3,
  to: Point3,
  radius: number,
  color: number,
  opts: Omit<ShardOptions, 'belt'> = {},
): ShapePart {
  const length = distanceBetween(from, to);
  const sides = opts.seg ?? 5;
  // Middle of the slanted top. The upper corners lie at 0.75 plus 0.25 * cos of the length, which
  // averages to 0.75, so this point is in their plane and the facet stays flat.
  const centre: Point3 = [0, 0.75 * length, 0];
  // With four sides the upper corners stand at 1, 0.75, 0.5 and 0.75 of the length, so the break
  // slopes down from k = 0.
  const corner = (k: number): [low: Point3, high: Point3] => {
    const [cos, sin] = [Math.cos((Math.PI * 2 * k) / sides), Math.sin((Math.PI * 2 * k) / sides)];
    return [
      [radius * cos, 0.25 * length, radius * sin],
      [0.9 * radius * cos, length * (0.75 + 0.25 * cos), 0.9 * radius * sin],
    ];
  };
  // Four triangles a side: foot, two for the wall, and top. The order of their corners makes them
  // face outward, so it must be kept. The last side asks for corner(sides), which falls on corner
  // 0 and closes the shape.
  const triangles = Array.from({ length: sides }, (_, k): Triangle[] => {
    const [low, high] = corner(k);
    const [nextLow, nextHigh] = corner(k + 1);
    return [
      [[0, 0, 0], low, nextLow],
      [low, high, nextLow],
      [nextLow, high, nextHigh],
      [centre, nextHigh, high],
    ];
  });
  return { geo: trianglesGeometry(triangles.flat()), color, pos: from, quat: standAlong(subVec(to, from)), ...opts };
}

interface WetStonePaint {
  readonly wet?: number;
  readonly seed?: number;
  readonly streak?: number;
  readonly wetAmount?: number;
}

/** Stone with streaks where water runs down, and a sheen on what looks up. */
export function wetStonePainter(low: number, high: number, options: WetStonePaint = {}): VertexPainter {
  const { wet = 0xe8f2f0, seed = 0, streak = 0.35, wetAmount = 0.3 } = options;
  const [dark, light, sheen] = [new Color(low), new Color(high), new Color(wet)];
  return (color, n, p) => {
    const l = valueNoise3(2.6 * p.x + seed, 2.6 * p.y, 2.6 * p.z - seed);
    // The noise varies slowly in y and quickly in x and z, which draws it out into vertical
    // streaks.
    const u = valueNoise3(7 * p.x + seed, 0.9 * p.y, 7 * p.z);
    // The normal's height sets the base shade, 0.2 facing down and 0.95 facing up, and noise
    // shifts it; the clamp keeps the mix between the two colours.
    color.lerpColors(dark, light, clamp(0.75 * smoothstep(-0.7, 0.8, n.y) + 0.2 + 0.4 * (l - 0.5), 0, 1));
    color.multiplyScalar(1 - streak * (u - 0.5));
    const puddle = smoothstep(0.66, 0.74, valueNoise3(4.1 * p.x - seed, 4.1 * p.y, 4.1 * p.z + 2));
    // Faces that are vertical or look down get 0, so water lies on upward faces alone.
    const w = puddle * smoothstep(0, 0.6, n.y);
    if (w > 0) color.lerp(sheen, w * wetAmount);
  };
}

export interface FacingPaint {
  /** Spots on what looks away. */
  readonly dark?: number;
  /**
   * Shifts the noise, so that parts with the same settings differ.
   */
  readonly seed?: number;
  readonly freq?: number;
  /**
   * lo and hi bound the agreement between normal and direction over which the pale colour fades
   * in; 1 means looking straight along it.
   */
  readonly lo?: number;
  readonly hi?: number;
  /**
   * Noise level at which a spot begins; raising it leaves fewer spots.
   */
  readonly spotAt?: number;
  readonly darkAmount?: number;
}

/** Skin that is pale where it looks along a direction. */
export function facingPainter(light: number, direction: Point3, options: FacingPaint = {}): VertexPainter {
  const { dark, seed = 0, freq = 3.5, lo = 0.1, hi = 0.6, spotAt = 0.6, darkAmount = 0.7 } = options;
  const pale = new Color(light);
  const spot = dark === undefined ? null : new Color(dark);
  const [dx, dy, dz] = unitVec(direction);
  return (color, n, p) => {
    const l = valueNoise3(freq * p.x + seed, freq * p.y, freq * p.z - seed);
    color.multiplyScalar(0.88 + 0.24 * l);
    // With the default limits a normal along the direction gives 1, fully pale, and one at right
    // angles gives 0. The small noise term frays the border between them.
    const u = smoothstep(lo, hi, n.x * dx + n.y * dy + n.z * dz + 0.2 * (l - 0.5));
    if (spot) {
      const f = 0.7 * freq;
      const mottled = smoothstep(spotAt, spotAt + 0.06, valueNoise3(f * p.x - seed, f * p.y + 5, f * p.z));
      // Spots fade out as u rises and are laid down before the pale colour, so they do not darken
      // the belly.
      color.lerp(spot, mottled * (1 - u) * darkAmount);
    }
    if (u > 0) color.lerp(pale, u);
  };
}

export const DOWN: Point3 = [0, -1, 0];

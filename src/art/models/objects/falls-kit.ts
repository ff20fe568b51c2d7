/*
 * Holds the palette and the small builders that the hut, the mill and the plants draw on. Some
 * functions turn lists of triangles into bare geometry; others wrap such geometry in parts with
 * colour, position, paint and wind. Leaf shapes start at the origin and grow along +z, so callers
 * aim them with a rotation such as the one from yawPitchQuat(). Randomness comes from the
 * generator passed in, and adding or reordering a draw changes everything built after it with the
 * same generator.
 */
import { type BufferGeometry, Color, type Quaternion } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import {
  type BoulderOptions,
  bladeGeometry,
  boulderGeometry,
  facetGeo,
  noisyRock,
  petalFan,
  type Triangle,
  trianglesGeometry,
} from '../shapes/geo';
import type { ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { tiltQuat } from '../shapes/parts';

/** Colours, leaves, vines and wet stone that everything about the great waterfall shares. */

export const FALLS_ROCK_DARK = 0x566b6b;
export const FALLS_ROCK_LIGHT = 0xb4c4bc;
export const FALLS_MOSS_DARK = 0x2f8a48;
export const FALLS_MOSS_LIGHT = 0x8fd860;
export const FALLS_LEAF_DARK = 0x2a8348;
export const FALLS_VINE = 0x49ab58;
export const FALLS_LEAF = 0x93dc6c;
export const FALLS_BARK = 0x6e5540;
export const FALLS_BARK_DARK = 0x43352b;
export const FALLS_POST = 0xb39d7c;
export const FALLS_POST_DARK = 0x77664f;
export const FALLS_ROPE = 0xd9c79a;
export const FALLS_THATCH = 0xd6bb6c;
export const FALLS_THATCH_DARK = 0x8f7440;
export const FALLS_STONE = 0xa3b0aa;
export const FALLS_STONE_DARK = 0x66756f;
export const FALLS_WATER_GLOW = 0x6fe6ff;
export const FALLS_TEAL = 0x3fd8d0;
export const FALLS_FOAM = 0xf2fbff;
export const FALLS_WINDOW = 0xffd27a;
export const FALLS_IRON = 0x3a3f47;
/** Hollows, spouts and open mouths. */
export const FALLS_SHADOW = 0x0d1512;

/**
 * The order matters because callers pick by index, for example 1 for orange. flowerColor() wraps
 * with a fixed 4, so the list length and that number must change together, and the index must be a
 * whole number from 0 up.
 */
const FLOWER_COLORS = [0xff4fa8, 0xff9a2a, 0xa46bff, 0xfff4fb] as const;

/** Pink, orange, violet, white. */
export const flowerColor = (i: number): number => FLOWER_COLORS[i % 4] as number;

/** Raises the tip of a sheet that grows along +z, then turns it about the vertical. */
export function yawPitchQuat(yaw: number, pitch = 0, roll = 0): Quaternion {
  // A positive turn about x carries +z down towards -y, so the pitch is negated to make positive
  // values lift the tip.
  return tiltQuat(-pitch, yaw, roll);
}

/** A flat strip along points; an end without width is a tip. */
export function ribbonGeometry(
  points: readonly Point3[],
  startWidth: number,
  endWidth: number,
  side: Point3 = [1, 0, 0],
): BufferGeometry {
  // At least two points are needed: with one, the loop below never runs and the strip has no
  // triangles.
  const last = points.length - 1;
  const edge = (i: number, way: 1 | -1): Point3 => {
    // The width runs evenly from start to end, and the sign of "way" picks the edge. With widths
    // 0.16 and 0 over three segments, point 1 is about 0.107 wide, so each edge sits 0.053 from
    // the line.
    const half = (way * (startWidth + ((endWidth - startWidth) * i) / last)) / 2;
    return moved(points[i] as Point3, side[0] * half, side[1] * half, side[2] * half);
  };
  const triangles: Triangle[] = [];
  for (let i = 0; i < last; i++) {
    const [left, right] = [edge(i, -1), edge(i, 1)];
    // With an end width of exactly 0 both edges meet in the last point, so a second triangle there
    // would have no area; one is enough.
    if (endWidth === 0 && i === last - 1) triangles.push([left, right, points[last] as Point3]);
    else triangles.push([left, right, edge(i + 1, 1)], [left, edge(i + 1, 1), edge(i + 1, -1)]);
  }
  return trianglesGeometry(triangles);
}

/**
 * Angles are in radians. The blade width is a share of the tuft size, and the bend a share of the
 * blade's own height.
 */
interface TuftOptions {
  readonly from?: number;
  readonly sweep?: number;
  readonly w?: number;
  readonly bend?: number;
  readonly color?: number;
  readonly to?: number;
  readonly wind?: number;
}

export function grassTuft(rng: Rng, pos: Point3, count = 5, size = 0.4, opts: TuftOptions = {}): ShapePart[] {
  const { from = 0, sweep = Math.PI * 2, w = 0.3, bend = 0.75 } = opts;
  const { color = FALLS_LEAF, to = FALLS_LEAF_DARK, wind = 0.7 } = opts;
  return Array.from({ length: count }, (_, k) => {
    // Dividing by count rather than count - 1 keeps the last blade of a full turn off the first.
    // Five blades stand about 1.26 apart, each shifted by up to 0.3.
    const yaw = from + (sweep * k) / count + rng.range(-0.3, 0.3);
    const height = size * rng.range(0.7, 1.15);
    // A wind pair runs from the lower end to the upper one, so the foot stays put while the tip
    // sways.
    return { geo: bladeGeometry(height, w * size, height * bend), color, to, pos, rot: [0, yaw, 0], wind: [0, wind] };
  });
}

interface FlowerOptions {
  readonly n?: number;
  readonly lift?: number;
  readonly rot?: Point3;
  readonly glow?: number;
  readonly wind?: number;
  readonly center?: number;
}

export function smallFlower(pos: Point3, radius: number, color: number, opts: FlowerOptions = {}): ShapePart[] {
  // The default turn comes from x, so flowers in different places face different ways without
  // using up a random draw.
  const { n = 5, lift = 0.45, rot = [0, 7 * pos[0], 0], glow = 0.12, wind = 0, center = 0xffe27a } = opts;
  return [
    { geo: petalFan(radius, n, lift, 0.7), color, pos, rot, glow, wind },
    { geo: facetGeo(radius * 0.3), color: center, pos: moved(pos, 0, radius * 0.2, 0), glow: 0.2, wind },
  ];
}

interface CushionOptions {
  readonly squash?: number;
  readonly detail?: number;
  readonly scale?: Point3;
  readonly lo?: number;
  readonly hi?: number;
}

/**
 * The painter's last argument is derived from x and z, so cushions in different places get
 * different values: x -2 and z 0.75 give -5.25.
 */
export function mossCushion(rng: Rng, pos: Point3, radius: number, opts: CushionOptions = {}): ShapePart {
  const { squash = 0.4, detail = 1, scale, lo = FALLS_MOSS_DARK, hi = FALLS_MOSS_LIGHT } = opts;
  return {
    geo: noisyRock(radius, rng, { squash, jitter: 0.2, detail }),
    color: FALLS_MOSS_LIGHT,
    pos,
    scale,
    paint: gradientPainter(lo, hi, 3 * pos[0] + pos[2]),
  };
}

interface WetRockPaint {
  readonly dark?: number;
  readonly light?: number;
  readonly mossDark?: number;
  readonly mossLight?: number;
  readonly moss?: number;
  /** Above this height moss covers steep faces too. */
  readonly cap?: number;
  /** How much that height falls along x and z. */
  readonly capTilt?: readonly [x: number, z: number];
  /** Height up to which the rock is wet and dark. */
  readonly wetTo?: number;
}

/**
 * Returns a painter that sets the colour it is handed from a normal n and a point c. Rock shade
 * comes first, then wetness, then moss, so moss covers wet rock. The Color objects are made once
 * per painter and reused; "green" is scratch space overwritten whenever moss is mixed.
 */
export function fallsRockPainter(seed = 0, options: WetRockPaint = {}): VertexPainter {
  // The huge default cap keeps the height rule out of play for rocks of ordinary size, and leaving
  // wetTo out, or passing 0, skips the wet band.
  const { moss = 0.7, cap = 1e9, capTilt = [0, 0], wetTo } = options;
  const dark = new Color(options.dark ?? FALLS_ROCK_DARK);
  const light = new Color(options.light ?? FALLS_ROCK_LIGHT);
  const mossDark = new Color(options.mossDark ?? FALLS_MOSS_DARK);
  const mossLight = new Color(options.mossLight ?? FALLS_MOSS_LIGHT);
  const wet = new Color(0x40524f);
  const green = new Color();
  return (color, n, c) => {
    // Two noise fields at different scales: p varies quickly and mottles the shades, while q
    // varies slowly and decides where patches of moss lie.
    const p = valueNoise3(2.6 * c.x + seed, 2.6 * c.y, 2.6 * c.z);
    const q = valueNoise3(1.2 * c.x + seed, 1.2 * c.y + 9, 1.2 * c.z);
    // Faces that look up come out lighter. With p at 0.5, a level top gets 0.87 of the way to the
    // light colour and a face with n.y below -0.5 gets 0.12.
    color.lerpColors(dark, light, clamp(0.75 * smoothstep(-0.5, 0.9, n.y) + 0.5 * (p - 0.5) + 0.12, 0, 1));
    // The darkening is strongest, at 60 percent, up to a fifth of wetTo and fades out at wetTo.
    // For wetTo 2 that means full below 0.4 and gone at 2.
    if (wetTo) color.lerp(wet, 0.6 * (1 - smoothstep(0.2 * wetTo, wetTo, c.y)));
    // More moss lowers the noise threshold: at 0.7 patches begin where q passes 0.27 and are full
    // at 0.43. Faces with n.y of 0.15 or less get none from this rule.
    let covered = smoothstep(0.15, 0.6, n.y) * smoothstep(0.62 - 0.5 * moss, 0.78 - 0.5 * moss, q);
    // Subtracting a share of q makes the edge of the cap ragged rather than level. Taking the
    // larger value below means the cap can add moss but never remove a patch.
    if (c.y + capTilt[0] * c.x + capTilt[1] * c.z > cap - 0.4 * q)
      covered = Math.max(covered, smoothstep(-0.25, 0.4, n.y));
    if (covered > 0) color.lerp(green.lerpColors(mossDark, mossLight, clamp(0.7 * p + 0.45 * n.y, 0, 1)), covered);
  };
}

interface MossBoulderOptions extends Pick<BoulderOptions, 'rough' | 'detail'> {
  /** Height and depth as shares of its size. */
  readonly h?: number;
  readonly d?: number;
  readonly moss?: number;
  readonly paint?: WetRockPaint;
}

export function mossBoulder(rng: Rng, size: number, pos: Point3, opts: MossBoulderOptions = {}): ShapePart {
  const { h = 0.75, d = 1, rough = 0.28, detail = 0, moss = 0.6, paint } = opts;
  // The shape draws from the generator before yaw and seed do, so a change in how many numbers it
  // uses also changes the boulder's turn and paint.
  const geo = boulderGeometry(rng, { sx: size, sy: size * h, sz: size * d, rough, detail });
  const yaw = rng.range(0, 6);
  const seed = rng.range(0, 50);
  // Spreading paint last lets its own moss value override the one from opts. A paint object that
  // holds moss as undefined also overrides it, and the painter then falls back to its default of
  // 0.7.
  return { geo, color: FALLS_ROCK_LIGHT, pos, rot: [0, yaw, 0], paint: fallsRockPainter(seed, { moss, ...paint }) };
}

/** The side of a cone between two level rings. */
export function frustumBand(
  from: Point3,
  to: Point3,
  fromRadius: number,
  toRadius: number,
  sides = 5,
  phase = 0,
): BufferGeometry {
  // Corner number "sides" is a full turn from corner 0, so the last panel closes the ring.
  const corner = (centre: Point3, radius: number, k: number): Point3 => {
    const angle = phase + (Math.PI * 2 * k) / sides;
    return moved(centre, Math.cos(angle) * radius, 0, Math.sin(angle) * radius);
  };
  return trianglesGeometry(
    Array.from({ length: sides }, (_, k): Triangle[] => {
      // Each panel is two triangles sharing the diagonal from a to b. Their vertex order faces
      // outward when "to" lies above "from"; swapping the rings turns the band inside out. The
      // ends stay open.
      const [a, b] = [corner(from, fromRadius, k), corner(to, toRadius, k + 1)];
      return [
        [a, b, corner(from, fromRadius, k + 1)],
        [a, corner(to, toRadius, k), b],
      ];
    }).flat(),
  );
}

interface FrondOptions {
  readonly arch?: number;
  readonly droop?: number;
  /** Leaflets shorten toward the tip. */
  readonly taper?: boolean;
  readonly fold?: number;
}

/** A feathered leaf that rises, arches and droops along +z. */
export function frondGeometry(length: number, width: number, n = 6, opts: FrondOptions = {}): BufferGeometry {
  const { arch = 0.22, droop = 0.55, taper, fold = 0.35 } = opts;
  const spine = (k: number): Point3 => {
    const f = k / n;
    // Sine lifts the middle, and the squared term pulls the tip down. With the defaults the tip
    // ends about 0.23 of the length below the base, so a frond of length 2 drops 0.46 there.
    const rise = arch * Math.sin(0.75 * Math.PI * f) - 0.7 * droop * f * f;
    return [0, length * rise, length * (f - 0.12 * f * f)];
  };
  const triangles: Triangle[] = [];
  for (let k = 0; k < n; k++) {
    const [start, end] = [spine(k), spine(k + 1)];
    const mid = (k + 0.5) / n;
    // Leaflets start fairly short, are longest about 40 percent along and shrink again towards the
    // tip; taper shortens the far ones by up to 0.4 more.
    const span = 0.5 * width * Math.sin(Math.PI * Math.min(1, 0.8 * mid + 0.18)) * (taper ? 1 - 0.4 * mid : 1);
    const rib = 0.24 * span;
    // A factor of 1.3 aims past the segment's end, which sweeps the leaflet tips forward.
    const [, y, z] = lerpPoint(start, end, 1.3);
    const tip = (side: number): Point3 => [side * span, y - span * fold, z];
    const at = (point: Point3, side: number): Point3 => moved(point, side * rib, 0, 0);
    // The left leaflet lists its points in the opposite order to the right one, so that both faces
    // look up.
    triangles.push([at(start, 1), at(end, 1), tip(1)], [at(start, -1), tip(-1), at(end, -1)]);
    // The last piece of rib narrows to a single point; the others are full quads.
    if (k === n - 1) triangles.push([at(start, -1), end, at(start, 1)]);
    else triangles.push([at(start, -1), at(end, 1), at(start, 1)], [at(start, -1), at(end, -1), at(end, 1)]);
  }
  return trianglesGeometry(triangles);
}

export interface LeafOptions {
  readonly n?: number;
  readonly fold?: number;
  readonly droop?: number;
  /** How far the lobes of a heart reach back. */
  readonly heart?: number;
  readonly wave?: number;
}

/** A broad leaf along +z, folded at its midrib. */
export function leafBladeGeometry(length: number, width: number, opts: LeafOptions = {}): BufferGeometry {
  const { n = 4, fold = 0.22, droop = 0.3, heart = 0, wave = 0 } = opts;
  // Droop grows with the square of the distance. For length 2 and droop 0.3 the midrib is 0.15
  // down halfway and 0.6 down at the tip.
  const midrib = (k: number): Point3 => [0, -droop * length * (k / n) ** 2, (length * k) / n];
  const edge = (k: number, side: number): Point3 => {
    const f = k / n;
    // Any heart value other than 0 starts the leaf at about 0.97 of its half width; a plain leaf
    // starts at about half. Both close to nothing at the tip.
    const bulge = heart
      ? Math.sin(Math.PI * Math.min(1, 0.42 + 0.58 * f))
      : Math.sin(Math.PI * Math.min(1, 0.12 + 0.88 * f)) ** 0.7;
    const half = (width / 2) * bulge;
    // Fold raises the edges in step with their distance from the midrib. At k = 0 alone the edge
    // also moves back behind the base: heart 0.24 on a leaf 1.3 long reaches back 0.31, which
    // forms the lobes.
    return moved(midrib(k), side * half, half * fold + wave * Math.sin(2.4 * k), k ? 0 : -heart * length);
  };
  const triangles: Triangle[] = [];
  for (let k = 0; k < n; k++) {
    const [from, to] = [midrib(k), midrib(k + 1)];
    const [right, left] = [edge(k, 1), edge(k, -1)];
    // Both edges meet at the tip, so the last step needs one triangle on each side instead of two.
    if (k === n - 1) {
      triangles.push([from, to, right], [from, left, to]);
    } else {
      const [nextRight, nextLeft] = [edge(k + 1, 1), edge(k + 1, -1)];
      triangles.push([from, nextRight, right], [from, to, nextRight], [from, left, nextLeft], [from, nextLeft, to]);
    }
  }
  return trianglesGeometry(triangles);
}

/** A leaf blade with a pale midrib. */
export function ribbedLeaf(
  length: number,
  width: number,
  leaf: LeafOptions,
  look: Pick<ShapePart, 'color' | 'to' | 'pos' | 'quat' | 'wind'>,
): ShapePart[] {
  // This default has to equal the one in leafBladeGeometry(), or the pale rib would part from its
  // blade when droop is left out.
  const { droop = 0.3 } = leaf;
  // Follows the blade's own curve, raised by 0.025. The blade may have a different number of
  // segments, so the two sets of straight pieces do not coincide and the gap helps keep the rib
  // visible.
  const midrib = [0, 1, 2, 3].map((k): Point3 => [0, 0.025 - droop * length * (k / 3) ** 2, (length * k) / 3]);
  // Keys written after the spread win, so the rib takes its own colour, and "to: undefined" drops
  // the blade's second colour.
  return [
    { geo: leafBladeGeometry(length, width, leaf), ...look },
    { geo: ribbonGeometry(midrib, width * 0.09, 0), ...look, color: 0xd4f69c, to: undefined },
  ];
}

interface VineOptions {
  readonly out?: number;
  /** Away from what it hangs on. */
  readonly dir?: readonly [x: number, z: number];
  readonly w?: number;
  readonly color?: number;
  readonly to?: number;
  readonly wind?: number;
  readonly leaves?: number;
}

/** Hangs from its start and sways at its free end. */
export function hangingVine(rng: Rng, start: Point3, length: number, opts: VineOptions = {}): ShapePart[] {
  const { out = 0.25, dir = [0, 1], w = 0.16, color = FALLS_VINE, to = FALLS_LEAF, wind = 0.6, leaves = 2 } = opts;
  // Not normalised, so the direction should have length 1 for "out" to be a true distance.
  const [dx, dz] = dir;
  const curl = rng.range(-0.18, 0.18);
  const at = (s: number, gap = 0): Point3 => {
    const away = out * s + gap;
    // The sideways drift grows with the square of s, so the vine curls mostly near its free end;
    // the small sine wave takes its phase from the start's x.
    const aside = curl * s * s + 0.04 * Math.sin(5 * s + start[0]);
    return moved(start, dx * away + dz * aside, -length * s, dz * away - dx * aside);
  };
  const strand = ribbonGeometry([at(0), at(0.34), at(0.7), at(1)], w, 0, [dz, 0, -dx]);
  // Here the free end is the lower one, so the strong wind value comes first and the held end
  // barely moves.
  const parts: ShapePart[] = [{ geo: strand, color, to, wind: [wind, 0.05] }];
  for (let k = 0; k < leaves; k++) {
    // Leaves keep clear of both ends: two of them sit at 0.25 and about 0.67 of the length. Their
    // wind is scaled by the same s so that they move roughly with the strand.
    const s = (k + 0.6) / (leaves + 0.4);
    parts.push({
      geo: bladeGeometry(0.3, 0.2, 0.16),
      color: FALLS_LEAF,
      to: FALLS_LEAF_DARK,
      pos: at(s, 0.02),
      quat: tiltQuat(2.4, Math.atan2(dx, dz), rng.range(-0.9, 0.9)),
      wind: wind * s,
    });
  }
  return parts;
}

/** A low disc with a flat top and a ragged outline. */
export function terraceGeometry(
  rng: Rng,
  radius: number,
  foot: number,
  top: number,
  sides = 9,
  lip = 0.86,
  wobble = 0.2,
  stretch = 1,
): BufferGeometry {
  const c = rng.range(0, 60);
  const at = (k: number, share: number, y: number): Point3 => {
    const angle = (Math.PI * 2 * k) / sides;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // The noise is read around a circle, so the last corner matches the first and the outline
    // closes. It does not depend on share, so the lip follows the foot's bulges.
    const bulge = valueNoise3(1.5 * cos + c, 3 * foot + 2.2, 1.5 * sin - c);
    // With a wobble of 0.2, a noise value of 0 gives 0.9 of the radius and 1 gives 1.1.
    const out = radius * share * (1 - wobble / 2 + wobble * bulge);
    return [cos * out * stretch, y, sin * out];
  };
  return trianglesGeometry(
    Array.from({ length: sides }, (_, k): Triangle[] => {
      // Each side adds a wedge of the flat top and two triangles of sloping flank; there is no
      // underside.
      const [inner, nextInner] = [at(k, lip, top), at(k + 1, lip, top)];
      const [outer, nextOuter] = [at(k, 1, foot), at(k + 1, 1, foot)];
      return [
        [[0, top, 0], nextInner, inner],
        [outer, nextInner, nextOuter],
        [outer, inner, nextInner],
      ];
    }).flat(),
  );
}

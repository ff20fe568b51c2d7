/*
 * Holds the palette and sizes of a volcanic landscape and builds its rocks, columns, shards, tubes
 * and chains. Most shapes start as rings of points that are joined into triangles and then turned
 * into a geometry; cracked rock goes the other way first, taking a boulder apart so that its faces
 * can shrink or vanish. Painters are closures that prepare their colours once and then overwrite
 * the colour they are handed from the normal and position. Where a generator is passed in, the
 * order of its draws is part of the result, so reordering them gives different shapes for the same
 * seed.
 */
import { type BufferGeometry, Color, Vector3 } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import { type BoulderOptions, boulderGeometry, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { boxSpan, shapePart, times } from '../shapes/parts';
import { pushFacingTri, ringCentroid } from './loft';

/** Colours of the volcano, and the basalt, glass and lava that its slopes are made of. */

export const VOLCANO_BASALT_DARK = 0x2b2729;
export const VOLCANO_BASALT_MID = 0x4a4446;
export const VOLCANO_BASALT = 0x6e6567;
export const VOLCANO_BASALT_LIGHT = 0x948a8c;
export const VOLCANO_STONE = 0x5c5557;
export const VOLCANO_OBSIDIAN = 0x14111b;
const VOLCANO_SHEEN_VIOLET = 0x5a3fa6;
const VOLCANO_SHEEN_BLUE = 0x2f5fb8;
const VOLCANO_OBSIDIAN_TOP = 0xb9a8ff;
export const VOLCANO_LAVA = 0xff5a14;
export const VOLCANO_LAVA_HOT = 0xffd27a;
const VOLCANO_LAVA_COOL = 0xc23a0c;
export const VOLCANO_EMBER = 0xff7a2a;
export const VOLCANO_SULPHUR = 0xf0d23a;
export const VOLCANO_SULPHUR_LIGHT = 0xfff28a;
export const VOLCANO_SULPHUR_DARK = 0xb08a1e;
export const VOLCANO_RUST = 0x8a4a2c;
export const VOLCANO_CHAR = 0x1f1a1b;
export const VOLCANO_CHARRED_WOOD = 0x6a6062;
export const VOLCANO_IRON = 0x34343c;
export const VOLCANO_IRON_LIGHT = 0x5c5c68;
export const VOLCANO_BONE = 0xe8dfc8;
export const VOLCANO_BONE_SHADE = 0xa39780;
export const VOLCANO_SOOT = 0x0b0808;

/** Top of the fumaroles, where lava spurts out. */
export const FUMAROLE_MOUTH_Y = 0.9;
/** Where the ribs of the giant skeleton stand: x and size. */
export const SKELETON_RIBS = [
  [-2.2, 0.82],
  [-0.8, 1],
  [0.6, 1],
  [2, 0.9],
] as const;
/**
 * Length, width and the rise of the deck at its middle.
 */
export const BASALT_BRIDGE_DECK = { L: 8, W: 2.6, H: 0.5 } as const;

/** Directions that glass glints toward. */
export const SHEEN_DIR_A = new Vector3(0.6, 0.45, 0.66).normalize();
const SHEEN_DIR_B = new Vector3(-0.72, 0.3, 0.62).normalize();

/** The point at an angle from +z toward +x. */
export const aroundY = (angle: number, out: number, y = 0): Point3 => [Math.sin(angle) * out, y, Math.cos(angle) * out];

// Triangles

export function pushQuad(triangles: Triangle[], a: Point3, b: Point3, c: Point3, d: Point3): void {
  // Splits along the a-c diagonal. The corners must go round the outline in order; both triangles
  // then keep that winding and face the same way.
  triangles.push([a, b, c], [a, c, d]);
}

/** Takes a geometry apart. */
export function geometryTriangles(geometry: BufferGeometry): Triangle[] {
  // Handles both layouts: with an index, corners are looked up through it; without one, each three
  // positions in a row form a face.
  const { index } = geometry;
  const points = geometry.getAttribute('position');
  const corner = (i: number): Point3 => {
    const k = index ? index.getX(i) : i;
    return [points.getX(k), points.getY(k), points.getZ(k)];
  };
  // The corner count comes from the index when there is one, since shared vertices make the
  // position count too small. A cube with 36 index entries gives 12 triangles.
  const triangles = times(
    (index ?? points).count / 3,
    (i): Triangle => [corner(3 * i), corner(3 * i + 1), corner(3 * i + 2)],
  );
  // The corners have been copied into plain arrays by now. The geometry is used up by this call,
  // so pass one that nothing else needs.
  geometry.dispose();
  return triangles;
}

/**
 * A factor of 1 leaves the point in place, 0 moves it onto the centre, and 0.5 puts it halfway.
 */
const toward = (centre: Point3, point: Point3, factor: number): Point3 => [
  centre[0] + (point[0] - centre[0]) * factor,
  centre[1] + (point[1] - centre[1]) * factor,
  centre[2] + (point[2] - centre[2]) * factor,
];

/**
 * One centre serves the whole list. Given a single triangle and its own centroid, it shrinks that
 * face on the spot; given a full rock and the origin, it shrinks the rock as a whole.
 */
export function scaleTriangles(triangles: readonly Triangle[], factor: number, centre: Point3 = [0, 0, 0]): Triangle[] {
  return triangles.map(([a, b, c]) => [
    toward(centre, a, factor),
    toward(centre, b, factor),
    toward(centre, c, factor),
  ]);
}

/** Turns every face away from a point, or up. */
export function orientTriangles(triangles: readonly Triangle[], centre?: Point3): Triangle[] {
  const turned: Triangle[] = [];
  // Without a centre, the point passed on is the up direction, and the last argument says which of
  // the two it is.
  for (const [a, b, c] of triangles) pushFacingTri(turned, a, b, c, centre ?? [0, 1, 0], !centre);
  return turned;
}

interface CrackOptions {
  /**
   * Frequency of the noise: higher values bring the seams closer together.
   */
  readonly f?: number;
  /** How far the faces beside a crack shrink. */
  readonly gap?: number;
  /** Cracks stronger than this are holes. */
  readonly cut?: number;
  /**
   * Shifts the noise along x and z, which gives another pattern of seams on the same faces.
   */
  readonly seed?: number;
  /** Half widths between which a crack fades out. */
  readonly w0?: number;
  readonly w1?: number;
  /** Opens more of it, by where a face is. */
  readonly extra?: (x: number, y: number, z: number) => number;
}

/** Opens seams in a crust along the lines where noise is in its middle. */
export function crackTriangles(triangles: readonly Triangle[], options: CrackOptions): Triangle[] {
  // Defaults here also cover options passed explicitly as undefined, which callers that just hand
  // on their own optional values depend on.
  const { f = 1.5, gap = 0.3, cut = 0.6, seed = 0, w0 = 0.02, w1 = 0.13, extra } = options;
  return triangles.flatMap((triangle) => {
    // The decision is made once per face, at its centroid. Faces are never split, so a seam is
    // only as fine as the triangles it runs through.
    const centre = ringCentroid(triangle);
    const [x, y, z] = centre;
    // Distance of the noise from its middle value. The places where it is near zero form thin
    // winding lines, which become the seams.
    const line = Math.abs(valueNoise3(x * f + seed, y * f, z * f - seed) - 0.5);
    // Strength is 1 up to w0 and 0 from w1 on. With the defaults, a distance of 0.05 gives about
    // 0.82. Taking the larger value means `extra` can open more of the crust but can't close a
    // seam.
    const crack = Math.max(1 - smoothstep(w0, w1, line), extra?.(x, y, z) ?? 0);
    // With the defaults, strength 0.82 is over the cut and leaves a hole, while 0.18 shrinks the
    // face to about 0.95 of its size. Shrinking toward the face's own centroid is what pulls it
    // away from its neighbours.
    return crack >= cut ? [] : scaleTriangles([triangle], 1 - gap * crack, centre);
  });
}

// Shapes

/** One radius, or one along the frame's `up` and one across; it may depend on how far along a ring stands. */
type TwistRadius = number | readonly [along: number, across: number];

interface TwistOptions {
  /**
   * Direction that corner 0 points to before any twist. It should have unit length, because it is
   * compared with the path through a dot product.
   */
  readonly up?: Point3;
  /** Turn from one ring to the next. */
  readonly twist?: number;
  /** Factor on the radius of each corner. */
  readonly jit?: (ring: number, corner: number) => number;
  /**
   * Whether the first ring is closed with a face; `cap1` does the same for the last. Both ends are
   * open by default.
   */
  readonly cap0?: boolean;
  readonly cap1?: boolean;
}

/** A tube whose rings may twist and shrink to points. */
export function twistTubeGeometry(
  points: readonly Point3[],
  radius: TwistRadius | ((along: number) => TwistRadius),
  sides = 5,
  { up = [0, 0, 1], twist = 0, jit, cap0, cap1 }: TwistOptions = {},
): BufferGeometry {
  // At least two points are needed: `last` divides the ring index below when the radius is a
  // function.
  const last = points.length - 1;
  const path = points.map((point) => new Vector3(...point));
  // Clamping lets the end rings ask for a neighbour that doesn't exist. They then take their
  // direction from the one segment they touch, while inner rings use the points on both sides.
  const at = (i: number): Vector3 => path[clamp(i, 0, last)] as Vector3;
  const u = new Vector3(...up);
  const along = new Vector3().subVectors(at(1), at(0)).normalize();
  // An `up` within about 26 degrees of the path leaves too little to build a frame from. A tube
  // running along z with the default `up` would have a zero cross product, so x takes over.
  if (Math.abs(u.dot(along)) > 0.9) u.set(1, 0, 0);
  const across = new Vector3();
  const rings = path.map((middle, i): Point3[] => {
    along.subVectors(at(i + 1), at(i - 1)).normalize();
    // The vector is carried over from the previous ring and only loses its part along the new
    // direction. This keeps the frame turning smoothly through bends, and it means the rings must
    // be computed in order.
    u.addScaledVector(along, -u.dot(along)).normalize();
    across.crossVectors(along, u);
    const r = typeof radius === 'function' ? radius(i / last) : radius;
    const [r1, r2] = typeof r === 'number' ? [r, r] : r;
    // A radius near zero yields a ring of one point, which is later joined as a tip instead of a
    // band of flat faces. Only the first radius is tested.
    if (r1 < 1e-5) return [middle.toArray()];
    return times(sides, (k): Point3 => {
      // The twist adds up ring by ring: at 0.26 per ring, the eleventh ring has turned 2.6
      // radians.
      const angle = (k / sides) * Math.PI * 2 + twist * i;
      const factor = jit?.(i, k) ?? 1;
      // The clone matters, because addScaledVector changes its vector in place and the middle is
      // needed for each corner. One jitter factor scales both radii, so a corner moves straight in
      // or out.
      const corner = middle.clone().addScaledVector(u, Math.cos(angle) * r1 * factor);
      return corner.addScaledVector(across, Math.sin(angle) * r2 * factor).toArray();
    });
  });
  return trianglesGeometry(ringFaces(rings, cap0, cap1));
}

/**
 * Joins each ring to the next. Rings must have equal corner counts or be a single point, and their
 * corners must run counterclockwise as seen from the far end, or the faces turn inward.
 */
function ringFaces(rings: readonly Point3[][], cap0 = false, cap1 = false): Triangle[] {
  const triangles: Triangle[] = [];
  // The modulo closes the ring after its last corner, and it makes a one-point ring return its
  // point for whatever k is asked.
  const corner = (ring: readonly Point3[], k: number): Point3 => ring[k % ring.length] as Point3;
  // The slice drops the first ring, so index i refers to the ring just before `next`.
  rings.slice(1).forEach((next, i) => {
    const ring = rings[i] as Point3[];
    if (ring.length === 1 && next.length === 1) return;
    for (let k = 0; k < Math.max(ring.length, next.length); k++) {
      // A tip takes one triangle per side, ordered to face outward like the quads. A quad here
      // would have one side of zero length.
      if (next.length === 1) triangles.push([corner(ring, k), corner(ring, k + 1), corner(next, 0)]);
      else if (ring.length === 1) triangles.push([corner(ring, 0), corner(next, k + 1), corner(next, k)]);
      else pushQuad(triangles, corner(ring, k), corner(ring, k + 1), corner(next, k + 1), corner(next, k));
    }
  });
  // The fan starts at corner 0, so six corners give four triangles. It suits convex, roughly flat
  // rings.
  const fan = (ring: readonly Point3[], k: number): Triangle => [corner(ring, 0), corner(ring, k), corner(ring, k + 1)];
  const first = rings[0] ?? [];
  const end = rings[rings.length - 1] ?? [];
  for (let k = 1; k < first.length - 1 && cap0; k++) {
    const [a, b, c] = fan(first, k);
    // Swapped corners turn the first cap backward along the path, away from the body; the last cap
    // keeps the ring's own order and faces forward.
    triangles.push([a, c, b]);
  }
  // A one-point ring ends this loop before it starts, so asking for a cap on a tip does no harm.
  for (let k = 1; k < end.length - 1 && cap1; k++) triangles.push(fan(end, k));
  return triangles;
}

interface TwistPart extends TwistOptions, Pick<ShapePart, 'to' | 'glow' | 'wind' | 'paint'> {
  /**
   * Number of sides, under another name than in the geometry function.
   */
  readonly seg?: number;
}

export function twistTubePart(
  points: readonly Point3[],
  radius: TwistRadius | ((along: number) => TwistRadius),
  color: number,
  options: TwistPart = {},
): ShapePart {
  const { seg = 5, to, glow, wind, paint } = options;
  return { geo: twistTubeGeometry(points, radius, seg, options), color, to, glow, wind, paint };
}

interface ColumnOptions {
  readonly n?: number;
  /**
   * Width at the top as a share of the foot; above 1, the column widens upward.
   */
  readonly taper?: number;
  readonly spin?: number;
  /**
   * Height of the foot. It is separate from `height`, which is measured from 0, so lowering it
   * makes the column longer.
   */
  readonly y0?: number;
  /** Slopes of its top. */
  readonly sx?: number;
  readonly sz?: number;
}

/** A prism with a slanting top, open underneath. */
export function columnGeometry(radius: number, height: number, options: ColumnOptions = {}): BufferGeometry {
  // By default the foot lies 0.15 below the origin, which puts the open underside out of sight
  // when the column stands on ground at 0.
  const { n = 6, taper = 0.95, spin = 0, y0 = -0.15, sx = 0, sz = 0 } = options;
  const foot = times(n, (k) => aroundY(spin + (k / n) * Math.PI * 2, radius, y0));
  const top = times(n, (k): Point3 => {
    const [x, , z] = aroundY(spin + (k / n) * Math.PI * 2, radius * taper);
    // Tilts the top as one flat plane: with sx = 0.25, a corner at x = 0.2 stands 0.05 above
    // `height` and the one opposite 0.05 below.
    return [x, height + x * sx + z * sz, z];
  });
  return trianglesGeometry(ringFaces([foot, top], false, true));
}

export interface ShardOptions {
  readonly n?: number;
  /** Where the tip stands. */
  readonly lean?: readonly [x: number, z: number];
  /** Share of the height where it is widest. */
  readonly shoulder?: number;
  /** Width at the foot, as a share of the widest. */
  readonly foot?: number;
}

/**
 * Two rings and a tip, with no cap at the foot. Keep `shoulder` below about 0.87: its random
 * factor reaches 1.15, and the widest ring would otherwise rise past the tip.
 */
export function shardGeometry(radius: number, height: number, rng: Rng, options: ShardOptions = {}): BufferGeometry {
  const { n = 5, lean: [lx, lz] = [0, 0], shoulder = 0.6, foot = 0.75 } = options;
  const start = rng.range(0, Math.PI * 2);
  const corners = times(n, (k) => {
    // The jitter stays under half a step, so corners can't change places. With five corners 72
    // degrees apart, neighbours keep at least about 40 degrees between them.
    const angle = start + ((k + rng.range(-0.22, 0.22)) / n) * Math.PI * 2;
    const out = radius * rng.range(0.78, 1.15);
    const y = height * shoulder * rng.range(0.8, 1.15);
    // Each corner yields a foot point and a shoulder point at the same angle. The shoulder shifts
    // by its share of the lean, so at half the height it moves half as far as the tip and the
    // shard tilts as a whole.
    return [aroundY(angle, out * foot, -0.1), moved(aroundY(angle, out, y), (lx * y) / height, 0, (lz * y) / height)];
  });
  const tip: Point3 = [lx + rng.range(-0.3, 0.3) * radius, height, lz + rng.range(-0.3, 0.3) * radius];
  const ring = (i: 0 | 1): Point3[] => corners.map((corner) => corner[i] as Point3);
  return trianglesGeometry(ringFaces([ring(0), ring(1), [tip]]));
}

// Paint

interface BasaltPaint {
  readonly dark?: number;
  readonly light?: number;
  readonly top?: number;
  readonly warm?: number;
  readonly tone?: number;
  /** How much lighter its top is. */
  readonly cap?: number;
  /** Height below which heat colours it. */
  readonly warmY?: number;
}

/**
 * The steps build on each other: noise picks the base shade, upward faces are lightened, low parts
 * are warmed, and the tone scales the outcome.
 */
export function basaltPainter(seed = 0, options: BasaltPaint = {}): VertexPainter {
  const { tone = 1, cap = 0.85, warmY = 0 } = options;
  const dark = new Color(options.dark ?? VOLCANO_BASALT_DARK);
  const light = new Color(options.light ?? VOLCANO_BASALT);
  const top = new Color(options.top ?? VOLCANO_BASALT_LIGHT);
  const warm = new Color(options.warm ?? 0x8a4028);
  return (color, n, c) => {
    // The lower frequency in y stretches the patches to more than twice their width, giving
    // upright streaks.
    const v = valueNoise3(c.x * 2.1 + seed, c.y * 0.9 + seed * 0.3, c.z * 2.1 - seed);
    // With noise at 0.5, a vertical face lands 0.32 of the way from dark to light and a face
    // pointing straight up 0.57. The clamp holds strong noise within the two colours.
    color.lerpColors(dark, light, clamp(0.32 + (v - 0.5) * 1.1 + n.y * 0.25, 0, 1));
    // Faces with n.y under 0.4 get none of the top colour, and those over 0.9 get the full `cap`
    // share.
    color.lerp(top, smoothstep(0.4, 0.9, n.y) * cap);
    // Zero turns the warmth off. Otherwise the blend is half at the ground and fades out at
    // `warmY`; for 0.4, a point at y = 0.2 gets a quarter.
    if (warmY) color.lerp(warm, smoothstep(warmY, 0, c.y) * 0.5);
    color.multiplyScalar(tone);
  };
}

export function lavaPainter(seed = 0, { cool = VOLCANO_LAVA_COOL, f = 1.7 } = {}): VertexPainter {
  const lava = new Color(VOLCANO_LAVA);
  const hot = new Color(VOLCANO_LAVA_HOT);
  const crust = new Color(cool);
  return (color, _, c) => {
    const v = valueNoise3(c.x * f + seed, c.y * f, c.z * f - seed);
    // Noise of 0.5 is plain lava. Above it the colour heads for the hot tone, 0.66 of the way at
    // 0.8; below it, for the crust, 0.6 of the way at 0.2.
    if (v > 0.5) color.lerpColors(lava, hot, Math.min(1, (v - 0.5) * 2.2));
    else color.lerpColors(lava, crust, Math.min(1, (0.5 - v) * 2));
  };
}

interface SheenPaint {
  readonly dark?: number;
  readonly top?: number;
  readonly topK?: number;
  /** The higher, the tighter its gloss. */
  readonly pow?: number;
}

export function obsidianSheenPainter(seed = 0, options: SheenPaint = {}): VertexPainter {
  const { topK = 0.75, pow = 2 } = options;
  const dark = new Color(options.dark ?? VOLCANO_OBSIDIAN);
  const top = new Color(options.top ?? VOLCANO_OBSIDIAN_TOP);
  const violet = new Color(VOLCANO_SHEEN_VIOLET);
  const blue = new Color(VOLCANO_SHEEN_BLUE);
  return (color, n, c) => {
    const v = valueNoise3(c.x * 2.7 + seed, c.y * 2.7, c.z * 2.7 - seed);
    // Negative cosines are cut to 0 before the power. Otherwise an even exponent would make faces
    // that point away glint too. A cosine of 0.8 gives 0.64 at power 2 but only 0.13 at power 9.
    const glossA = Math.max(0, n.dot(SHEEN_DIR_A)) ** pow;
    const glossB = Math.max(0, n.dot(SHEEN_DIR_B)) ** pow;
    // The caps are needed because gloss and noise together can pass 1, and lerpColors would then
    // overshoot violet. Blue is blended second and covers violet where both are strong.
    color.lerpColors(dark, violet, Math.min(1, glossA * 1.05 + v * 0.18)).lerp(blue, Math.min(1, glossB * 0.95));
    // Upward faces pale steadily, up to `topK` when level. The rest get scattered flecks from a
    // finer noise, each with a fixed 32% blend.
    if (n.y > 0.5) color.lerp(top, Math.min(1, (n.y - 0.5) * 2) * topK);
    else if (valueNoise3(c.x * 9 + seed, c.y * 9, c.z * 9 + 4) > 0.68) color.lerp(top, 0.32);
  };
}

/** Darker glass with tight glints. */
export const shardPainter = (seed: number): VertexPainter =>
  obsidianSheenPainter(seed, { pow: 9, dark: 0x1e1936, topK: 0.45 });

// Rocks

export interface BasaltColumnOptions extends ColumnOptions {
  readonly y?: number;
  readonly rot?: Point3;
  readonly paint?: BasaltPaint;
}

/** What the options leave out is drawn. */
export function basaltColumn(
  x: number,
  z: number,
  radius: number,
  height: number,
  rng: Rng,
  options: BasaltColumnOptions = {},
): ShapePart {
  // A value given in the options skips its random draw, so setting one changes the numbers that
  // later draws receive. An undefined `y0` falls back to the column's own default.
  const column = columnGeometry(radius, height, {
    spin: options.spin ?? rng.range(0, 1.05),
    sx: options.sx ?? rng.range(-0.25, 0.25),
    sz: options.sz ?? rng.range(-0.25, 0.25),
    taper: options.taper ?? rng.range(0.9, 0.98),
    y0: options.y0,
  });
  // The seed and tone are drawn even when `paint` replaces the tone, since the spread comes after.
  // Options in `paint` therefore leave the sequence of draws as it was.
  const paint = basaltPainter(rng.range(0, 60), { tone: rng.range(0.82, 1.14), ...options.paint });
  return shapePart(column, VOLCANO_BASALT, [x, options.y ?? 0, z], options.rot, { paint });
}

interface BasaltBoulderOptions extends Pick<BoulderOptions, 'rough' | 'detail' | 'flatTop'> {
  readonly dark?: number;
  readonly light?: number;
}

export function basaltBoulder(
  rng: Rng,
  sx: number,
  sy: number,
  sz: number,
  at: Point3,
  options: BasaltBoulderOptions = {},
): ShapePart {
  const { dark = VOLCANO_BASALT_DARK, light = VOLCANO_BASALT_LIGHT, rough = 0.3, detail = 0, flatTop } = options;
  const boulder = boulderGeometry(rng, { sx, sy, sz, rough, detail, flatTop });
  // The shape takes its draws first, then the turn about y, then the paint seed.
  return shapePart(boulder, VOLCANO_BASALT, at, [0, rng.range(0, 6), 0], {
    paint: rockPainter(dark, light, { seed: rng.range(0, 40) }),
  });
}

interface LavaRockOptions extends BoulderOptions, Pick<CrackOptions, 'gap' | 'w1' | 'cut' | 'extra'> {
  /** How close its seams run. */
  readonly vein?: number;
  /**
   * Height below which the crust is tinted by heat; it has no effect on the lava inside.
   */
  readonly warmY?: number;
}

/** A crust of basalt over the same rock in lava, a little smaller, which shows through the seams. */
export function crackedLavaRock(rng: Rng, options: LavaRockOptions, at: Point3, rot: Point3 = [0, 0, 0]): ShapePart[] {
  // The size defaults here serve only to scale the noise; the boulder gets the options as they
  // were passed.
  const { vein = 1.6, gap = 0.3, w1, cut = 0.68, extra, warmY, sx = 1, sz = 1 } = options;
  // Crust and core come from this one list of faces, so the lava keeps the bumps of the rock
  // around it.
  const rock = geometryTriangles(boulderGeometry(rng, options));
  const seed = rng.range(0, 60);
  const wide = Math.max(sx, sz);
  // Dividing by the wider side keeps the number of seams about the same at any size: a rock 0.55
  // wide uses a frequency of about 2.9, and one 1.1 wide half that.
  const crust = crackTriangles(rock, { f: vein / wide, gap, seed, w1, cut, extra });
  // Both layers need the same place and rotation to stay nested. The core is scaled toward the
  // local origin, so a point 0.5 out ends at 0.465, just behind the crust.
  return [
    shapePart(trianglesGeometry(crust), VOLCANO_BASALT, at, rot, { paint: basaltPainter(seed, { warmY }) }),
    shapePart(trianglesGeometry(scaleTriangles(rock, 0.93)), VOLCANO_LAVA, at, rot, {
      glow: 1,
      paint: lavaPainter(seed, { f: 2.2 / wide }),
    }),
  ];
}

/** Links that stand edge-on to each other in turn; it hangs `sag` lower in the middle. */
export function saggingChain(from: Point3, to: Point3, sag: number, links: number, color = VOLCANO_IRON): ShapePart[] {
  // The term 4r(1 - r) is 0 at both ends and 1 in the middle. With a sag of 0.17, a point a
  // quarter of the way along hangs about 0.13 below the straight line.
  const at = (r: number): Point3 => moved(lerpPoint(from, to, r), 0, -sag * 4 * r * (1 - r), 0);
  return times(links, (k) => {
    // Each link fills 84% of its slot, leaving a small gap before the next one and at both ends of
    // the chain.
    const [start, end] = [at((k + 0.08) / links), at((k + 0.92) / links)];
    // Width and depth swap between odd and even links. `color` reaches only the odd ones; the even
    // ones stay light iron.
    return k % 2
      ? boxSpan(start, end, 0.075, color, { d: 0.03 })
      : boxSpan(start, end, 0.03, VOLCANO_IRON_LIGHT, { d: 0.075 });
  });
}

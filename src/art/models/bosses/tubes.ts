/*
 * Turns curves, grids of points and outlines into coloured geometry. Tubes go from points to
 * frames by `splineFrames`, then to rings of triangles by `tubeOnFrames`; wings and feathers
 * become grids of points for `sheetGrid`. Both routes collect shared points in a `Skin`, which
 * works out soft normals before it unshares them. Outlines are turned by three's lathe instead.
 * Several helpers change the vectors they are given, so callers clone whatever they want to keep.
 */
import { BufferAttribute, BufferGeometry, CatmullRomCurve3, Color, LatheGeometry, Vector2, Vector3 } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { coloredMesh, hexMix, lerpPoint, loosened, type Point3, toVec3, tubeBetween } from '../kit';
import { recolorVertices, UP } from './bosskit';

/** Soft shapes of the great bosses: limbs and necks along a curve, cloth, and the skin of wings. */

/** A place on a curve: point, tangent, and the two directions across it. */
export interface Frame {
  readonly p: Vector3;
  readonly t: Vector3;
  readonly n: Vector3;
  readonly b: Vector3;
}

/** Colour at a share of a tube's length and an angle around it. */
export type TubePaint = (u: number, angle: number) => number;

/**
 * Removes from `v` its share along `t`, leaving the part at right angles. It changes `v` itself
 * and returns it, and `t` must have length 1 for the result to be square to it.
 */
const across = (v: Vector3, t: Vector3): Vector3 => v.addScaledVector(t, -v.dot(t));

/**
 * Draws the normal 30 percent of the way toward a wished direction, in place. As it runs once a
 * frame, more segments bring the normal round over a shorter stretch of the curve. `toward` is
 * used up as scratch space.
 */
function pull(n: Vector3, t: Vector3, toward: Vector3): void {
  across(toward, t);
  // What is left after `across` has a length of 0.2 or less: the wish runs nearly along the curve
  // and gives no reliable sideways direction, so the normal stays as it was.
  if (toward.lengthSq() <= 0.04) return;
  across(n.lerp(toward.normalize(), 0.3), t).normalize();
}

/** Frames along a smooth curve; they don't twist. */
export function splineFrames(
  points: readonly Point3[],
  segments: number,
  up: Point3 = [0, 1, 0],
  upAt?: (u: number) => Vector3,
): Frame[] {
  // The centripetal form keeps unevenly spaced points from causing loops or cusps. `getPointAt`
  // and `getTangentAt` go by arc length, so the frames are evenly spaced however the points are.
  const curve = new CatmullRomCurve3(points.map(toVec3), false, 'centripetal');
  const frames: Frame[] = [];
  let before = curve.getTangentAt(0);
  const n = across(toVec3(up), before);
  // `up` runs along the curve here and leaves nothing to normalise. With the default `up` that
  // means a vertical start: a tangent of (0, 1, 0) gives the normal (1, 0, 0).
  if (n.lengthSq() < 1e-6) n.set(before.y, -before.x, 0);
  n.normalize();
  const axis = new Vector3();
  for (let k = 0; k <= segments; k++) {
    const u = k / segments;
    const t = curve.getTangentAt(u);
    axis.crossVectors(before, t);
    // Turns the normal by the same rotation that takes the last tangent to this one, which is what
    // keeps the frames from twisting. On a straight stretch the cross product vanishes and gives
    // no axis, so the normal is carried over unchanged.
    if (axis.lengthSq() > 1e-12) n.applyAxisAngle(axis.normalize(), before.angleTo(t));
    // Rounding errors add up over many turns, so the normal is made square to the tangent and of
    // length 1 again on each step.
    across(n, t).normalize();
    if (upAt) pull(n, t, upAt(u).clone());
    // `n` goes on changing through the loop, so each frame needs its own copy; without it they
    // would all end up sharing the last normal.
    frames.push({ p: curve.getPointAt(u), t, n: n.clone(), b: new Vector3().crossVectors(t, n).normalize() });
    before = t;
  }
  return frames;
}

export function frameRadial({ n, b }: Frame, angle: number): Vector3 {
  return n.clone().multiplyScalar(Math.cos(angle)).addScaledVector(b, Math.sin(angle));
}

/**
 * Angle 0 lies on the normal and a quarter turn on the binormal. `squash` scales just the binormal
 * part, so 0.5 gives an ellipse half as wide that way.
 */
export function framePoint({ p, n, b }: Frame, angle: number, radius: number, squash = 1): Vector3 {
  return p
    .clone()
    .addScaledVector(n, Math.cos(angle) * radius)
    .addScaledVector(b, Math.sin(angle) * radius * squash);
}

/** A skin of triangles over shared points, lit softly, as a part. */
class Skin {
  /**
   * Flat list of x, y, z, three numbers to a point. `colors` grows in step with it, and `index`
   * holds point numbers, not offsets into this list.
   */
  private readonly at: number[] = [];
  private readonly colors: number[] = [];
  private readonly index: number[] = [];
  private readonly tint = new Color();

  /** The number of the new point. */
  add(x: number, y: number, z: number, color: number): number {
    this.at.push(x, y, z);
    this.tint.setHex(color);
    this.colors.push(this.tint.r, this.tint.g, this.tint.b);
    return this.at.length / 3 - 1;
  }

  tri(a: number, b: number, c: number): void {
    this.index.push(a, b, c);
  }

  part(): BufferGeometry {
    const skin = new BufferGeometry();
    skin.setAttribute('position', new BufferAttribute(new Float32Array(this.at), 3));
    skin.setAttribute('color', new BufferAttribute(new Float32Array(this.colors), 3));
    skin.setIndex(this.index);
    skin.computeVertexNormals();
    // Normals have to be computed first, while triangles still share points, or the soft shading
    // would be lost. The zero-filled `mat` has one value per index entry, matching one point per
    // triangle corner after loosening.
    const part = loosened(skin);
    part.setAttribute('mat', new BufferAttribute(new Float32Array(this.index.length), 1));
    return part;
  }
}

/** A closed tube; `squash` presses it flat across its binormal. */
export function tubeOnFrames(
  frames: readonly Frame[],
  radius: (u: number) => number,
  color: TubePaint,
  ring = 12,
  squash = 1,
): BufferGeometry {
  // Needs at least two frames, since shares of the length are divided by `last`. Each ring adds
  // its points in one unbroken run, and the index sums below rely on that.
  const skin = new Skin();
  const last = frames.length - 1;
  const addRing = (k: number): number => {
    const frame = frames[k] as Frame;
    const u = k / last;
    const r = radius(u);
    let first = 0;
    for (let j = 0; j < ring; j++) {
      const angle = (TAU * j) / ring;
      const { x, y, z } = framePoint(frame, angle, r, squash);
      const i = skin.add(x, y, z, color(u, angle));
      if (j === 0) first = i;
    }
    return first;
  };
  for (let k = 0; k <= last; k++) {
    const low = addRing(k);
    if (k === last) break;
    for (let j = 0; j < ring; j++) {
      const a = low + j;
      // The remainder joins the last point back to the first, so with 12 points number 11 meets
      // number 0. Points `a + ring` and `b + ring` belong to the next ring, which is added on the
      // following pass.
      const b = low + ((j + 1) % ring);
      skin.tri(a, b, a + ring);
      skin.tri(b, b + ring, a + ring);
    }
  }
  for (const k of [0, last]) {
    // The caps get rings of their own in place of the wall's. With shared points the normals would
    // blend around the rim and the flat end would look rounded.
    const first = addRing(k);
    const { x, y, z } = (frames[k] as Frame).p;
    const middle = skin.add(x, y, z, color(k / last, 0));
    for (let j = 0; j < ring; j++) {
      const next = first + ((j + 1) % ring);
      // The two ends face opposite ways, so the winding is reversed at the start to keep both caps
      // facing outward.
      if (k === 0) skin.tri(middle, next, first + j);
      else skin.tri(middle, first + j, next);
    }
  }
  return skin.part();
}

export function tubeThrough(
  points: readonly Point3[],
  radius: (u: number) => number,
  color: TubePaint,
  segments = 24,
  ring = 8,
  up?: Point3,
): BufferGeometry {
  return tubeOnFrames(splineFrames(points, segments, up), radius, color, ring);
}

/** Thighs and arms: a tube through three points that swells toward its middle. */
export function limbTube(
  points: readonly [Point3, Point3, Point3],
  start: number,
  end: number,
  bulge: number,
  color: TubePaint,
): BufferGeometry {
  // The sine adds nothing at the ends and all of `bulge` halfway: from 0.2 to 0.1 with a bulge of
  // 0.05 the middle is 0.15 + 0.05 = 0.2.
  return tubeThrough(points, (u) => start + (end - start) * u + bulge * Math.sin(Math.PI * u), color, 10, 10);
}

/** Cloth between rows of points, seen from both sides. */
export function sheetGrid(
  rows: readonly (readonly Point3[])[],
  color: (row: number, column: number) => number,
): BufferGeometry {
  const skin = new Skin();
  // Taken from the first row, so the other rows must be equally long. Rows and columns must each
  // number at least two, because the colour shares divide by one less than the count.
  const columns = rows[0]?.length ?? 0;
  // Each side gets its own copy of the points with the triangles wound the other way. If the sides
  // shared points, their opposite normals would cancel out.
  for (const back of [false, true]) {
    let first = 0;
    rows.forEach((row, i) => {
      row.forEach(([x, y, z], j) => {
        const added = skin.add(x, y, z, color(i / (rows.length - 1), j / (columns - 1)));
        if (i + j === 0) first = added;
      });
    });
    for (let i = 0; i < rows.length - 1; i++) {
      for (let j = 0; j < columns - 1; j++) {
        const a = first + i * columns + j;
        const c = a + columns;
        if (back) {
          skin.tri(a, a + 1, c);
          skin.tri(a + 1, c + 1, c);
        } else {
          skin.tri(a, c, a + 1);
          skin.tri(a + 1, c, c + 1);
        }
      }
    }
  }
  return skin.part();
}

interface WingSkin {
  /** Colours at the root and at the edge. */
  readonly inner: number;
  readonly outer: number;
  readonly vein?: number;
  /** How far the edge curves in between two tips. */
  readonly sag?: number;
  readonly columns?: number;
  readonly rows?: number;
  readonly bone?: number;
  readonly boneColor?: number;
}

/** Skin stretched from a root to a row of tips, with a rod to each when `bone` gives its thickness. */
export function membrane(root: Point3, tips: readonly Point3[], look: WingSkin): BufferGeometry[] {
  const { inner, outer, vein, sag = 0.2, columns = 6, rows: nv = 6, bone, boneColor = inner } = look;
  const color = (u: number, v: number): number => {
    const skin = hexMix(inner, outer, u);
    return vein !== undefined && Math.abs(v - 0.5) < 0.09 && u > 0.15 ? hexMix(skin, vein, 0.6) : skin;
  };
  // Each panel spans two neighbouring tips, so four tips give three panels. `slice(1)` shifts the
  // numbering, which is why `tips[k]` is the tip before `tip`.
  const panels = tips.slice(1).map((tip, k) => {
    const rows = Array.from({ length: columns }, (_, r) => {
      // The first row stops just short of the root, at 0.008 of the way with six columns. At 0 its
      // points would all coincide and leave triangles without area.
      const t = (r || 0.04) / (columns - 1);
      return Array.from({ length: nv }, (_, c) => {
        const a = c / (nv - 1);
        const edge = lerpPoint(tips[k] as Point3, tip, a);
        // The edge is drawn toward the root by `sag` in the middle and by nothing at the tips, so
        // neighbouring panels still meet along the straight line from root to tip.
        return lerpPoint(root, lerpPoint(edge, root, sag * Math.sin(Math.PI * a)), t);
      });
    });
    return sheetGrid(rows, color);
  });
  if (!bone) return panels;
  return [...panels, ...tips.map((tip) => tubeBetween(root, tip, bone, 0.3 * bone, boneColor, 6))];
}

// Turned shapes

export type ProfilePoint = readonly [radius: number, height: number];

/** The same outline in steps of equal length. */
export function resampleProfile(points: readonly ProfilePoint[], n: number): ProfilePoint[] {
  // Running length of the outline up to each point. For (0,0), (3,4), (3,9) it is 0, 5, 10; with n
  // = 4 the second result lies at 2.5, halfway along the first piece, at (1.5, 2).
  const ends = [0];
  for (let i = 1; i < points.length; i++) {
    const [x, y] = points[i] as ProfilePoint;
    const [px, py] = points[i - 1] as ProfilePoint;
    ends.push((ends[i - 1] as number) + Math.hypot(x - px, y - py));
  }
  const total = ends.at(-1) as number;
  return Array.from({ length: n + 1 }, (_, i) => {
    const at = (i / n) * total;
    let k = 1;
    while (k < points.length - 1 && (ends[k] as number) < at) k++;
    const start = ends[k - 1] as number;
    // The floor avoids dividing by zero when two neighbouring points coincide.
    const f = (at - start) / Math.max(1e-6, (ends[k] as number) - start);
    const [x, y] = points[k - 1] as ProfilePoint;
    const [nx, ny] = points[k] as ProfilePoint;
    return [x + (nx - x) * f, y + (ny - y) * f];
  });
}

interface LatheLook {
  /** Radians that stay open at the front. */
  readonly open?: number;
  /** Factor of the radius at an angle from the front and a height, for folds. */
  readonly fold?: (angle: number, y: number) => number;
}

/** Turns an outline about the vertical axis; colours go by place and by the angle from the front. */
export function lathePart(
  profile: readonly ProfilePoint[],
  segments: number,
  color: (x: number, y: number, z: number, angle: number) => number,
  { open = 0, fold }: LatheLook = {},
): BufferGeometry {
  const outline = profile.map(([x, y]) => new Vector2(x, y));
  // The lathe measures its angle from +z toward +x, so a quarter turn is the front at +x. An
  // opening is centred there; a closed shape starts at the back, which puts the seam out of view
  // from the front.
  const start = open ? Math.PI / 2 + open / 2 : -Math.PI / 2;
  const turned = new LatheGeometry(outline, segments, start, TAU - open);
  if (fold) {
    const at = turned.getAttribute('position');
    for (let i = 0; i < at.count; i++) {
      const x = at.getX(i);
      const z = at.getZ(i);
      // Scaling x and z alike moves a point in or out without changing its height. The normals
      // from the lathe no longer fit after that and are computed again.
      const k = fold(Math.atan2(z, x), at.getY(i));
      at.setXYZ(i, x * k, at.getY(i), z * k);
    }
    turned.computeVertexNormals();
  }
  return recolorVertices(coloredMesh(turned, 0), (x, y, z) => color(x, y, z, Math.atan2(z, x)));
}

// Feathers and coils

/** Along a feather, across it, and away from its face. */
export function featherFrame(direction: Point3, side: Point3): { D: Vector3; S: Vector3; N: Vector3 } {
  // `side` needs only to lean away from `direction`, as its share along the feather is removed. If
  // the two were parallel, no sideways direction would be left.
  const D = toVec3(direction).normalize();
  const S = across(toVec3(side), D).normalize();
  return { D, S, N: new Vector3().crossVectors(D, S) };
}

export function featherPoint(
  root: Point3,
  direction: Point3,
  side: Point3,
  length: number,
  curl: number,
  f: number,
): Point3 {
  // The bend grows with the square of `f`: for length 2 and curl 0.1 the point leaves the straight
  // line by 0.05 halfway and by 0.2 at the end.
  const { D, N } = featherFrame(direction, side);
  const { x, y, z } = toVec3(root)
    .addScaledVector(D, length * f)
    .addScaledVector(N, curl * length * f * f);
  return [x, y, z];
}

export interface Feather {
  readonly length: number;
  readonly width: number;
  readonly base: number;
  readonly tip: number;
  readonly curl?: number;
  readonly rows?: number;
}

export function featherPart(root: Point3, direction: Point3, side: Point3, look: Feather): BufferGeometry {
  const { length, width, base, tip, curl = 0, rows = 6 } = look;
  const { S, N } = featherFrame(direction, side);
  const grid = Array.from({ length: rows }, (_, k): Point3[] => {
    const f = k / (rows - 1);
    // The sine starts at about 0.48 of `width`, is fullest a little before the middle and would
    // still be 0.31 at the end, so the last row is set to 0 to close in a point.
    const w = k === rows - 1 ? 0 : width * Math.sin(Math.PI * (0.16 + 0.74 * f));
    const [x, y, z] = featherPoint(root, direction, side, length, curl, f);
    // Both edges sit behind the middle line by a fifth of the width, which gives the feather a
    // ridge. Three columns put the middle at exactly 0.5, the value the colour test below relies
    // on.
    const edge = (s: number): Point3 => [
      x + s * w * S.x - 0.2 * w * N.x,
      y + s * w * S.y - 0.2 * w * N.y,
      z + s * w * S.z - 0.2 * w * N.z,
    ];
    return [edge(-1), [x, y, z], edge(1)];
  });
  return sheetGrid(grid, (u, v) => {
    const color = hexMix(base, tip, smoothstep(0.15, 1, u));
    return v === 0.5 ? hexMix(color, 0xffffff, 0.22) : color;
  });
}

/** A flat spiral across an axis. */
export function coilPart(
  [x, y, z]: Point3,
  axis: Point3,
  radius: number,
  turns: number,
  color: number,
  thickness = 0.012,
): BufferGeometry {
  const o = toVec3(axis).normalize();
  // Any direction that isn't along the axis will do as a start, so a nearly vertical axis switches
  // from up to x. `UP` is cloned because `across` would otherwise change the shared constant.
  const c = across(Math.abs(o.y) > 0.9 ? new Vector3(1, 0, 0) : UP.clone(), o).normalize();
  const l = new Vector3().crossVectors(o, c);
  // Ten points to a turn, rounded up: 2.5 turns give 25 steps, and the tube gets 50 segments. The
  // radius opens from 0.12 of `radius` to all of it, so the centre isn't pinched to a point.
  const steps = Math.ceil(10 * turns);
  const points = Array.from({ length: steps + 1 }, (_, k): Point3 => {
    const f = k / steps;
    const r = radius * (0.12 + 0.88 * f);
    const cos = r * Math.cos(TAU * turns * f);
    const sin = r * Math.sin(TAU * turns * f);
    return [x + c.x * cos + l.x * sin, y + c.y * cos + l.y * sin, z + c.z * cos + l.z * sin];
  });
  return tubeThrough(
    points,
    () => thickness,
    () => color,
    2 * steps,
    4,
  );
}

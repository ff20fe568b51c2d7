/*
 * Makes ice shapes from bare triangles and paints them vertex by vertex. Every shape lists its
 * corners, gets flat normals and a colour attribute through one shared helper, and has its
 * provisional white replaced, by height for crystals and spires and by reach for the frost on the
 * ground. The order of corners matters twice: it decides which side of a triangle is the outside,
 * and the frost's colours are matched to corners by index. The ridge points are no geometry; they
 * retrace the formula of the spire.
 */
import { BufferAttribute, BufferGeometry, Color } from 'three';
import { coloredMesh, type Placement, type Point3, placeParts } from '../kit';
import { hashPair, mixColor } from './kit/color';
import { flatNormals } from './kit/solids';

/** Things of ice: faceted, and coloured from one height to another. */

type Gradient = readonly [low: number, middle: number, high: number];

export const ICE: Gradient = [0x4f86b8, 0x8cc4e4, 0xe4f6ff];
const CRYSTAL: Gradient = [0x2c8ce0, 0x6cd0ff, 0xeafcff];
const SKIRT_TIP = 0xf2fbff;

/** Colours a part by the height of its vertices. */
export function rangeGradient(part: BufferGeometry, from: number, to: number, gradient: Gradient): BufferGeometry {
  // The part needs a colour attribute already, as coloredMesh provides; it is overwritten in place
  // and the same part is returned. From 0 to 2, a vertex at 0.5 has t = 0.25 and lies halfway
  // between low and middle, one at 1.5 halfway between middle and high. Heights outside the range
  // take the end colours. The limits must differ, since 0 / 0 gives NaN, which passes through the
  // clamp.
  const [low, middle, high] = gradient.map((hex) => new Color(hex)) as [Color, Color, Color];
  const points = part.getAttribute('position');
  const colors = part.getAttribute('color');
  const color = new Color();
  for (let i = 0; i < points.count; i++) {
    const t = Math.min(1, Math.max(0, (points.getY(i) - from) / (to - from)));
    if (t < 0.5) color.lerpColors(low, middle, 2 * t);
    else color.lerpColors(middle, high, 2 * t - 1);
    colors.setXYZ(i, color.r, color.g, color.b);
  }
  return part;
}

/**
 * Stretches the gradient over the part's own extent at the time of the call, so the height at
 * which it stands does not matter, but the part must not be flat.
 */
export function heightGradient(part: BufferGeometry, gradient: Gradient = CRYSTAL): BufferGeometry {
  part.computeBoundingBox();
  const { min, max } = part.boundingBox as NonNullable<typeof part.boundingBox>;
  return rangeGradient(part, min.y, max.y, gradient);
}

/** Triangles given corner by corner, counter-clockwise from outside. */
function faceted(corners: readonly Point3[], at: Placement = {}): BufferGeometry {
  // Three corners make one triangle and none are shared, so every facet can have its own normal
  // and hard edges.
  const raw = new BufferGeometry();
  raw.setAttribute('position', new BufferAttribute(new Float32Array(corners.flat()), 3));
  return coloredMesh(flatNormals(raw), 0xffffff, at);
}

/** A cut crystal with a tip at either end, standing on the lower one. */
export function iceCrystal(x: number, y: number, z: number, height: number, radius: number, turn = 0, sides = 6) {
  const ring = (share: number, up: number) =>
    Array.from({ length: sides }, (_, j): Point3 => {
      const angle = (2 * Math.PI * j) / sides + turn;
      return [share * radius * Math.cos(angle), up * height, share * radius * Math.sin(angle)];
    });
  // The widest ring is at 0.32 of the height and a slightly narrower one at 0.6, which makes the
  // upper point longer than the lower.
  const [low, high] = [ring(1, 0.32), ring(0.86, 0.6)];
  const corners: Point3[] = [];
  // Each side gives four triangles: one to the lower tip, two for the band between the rings and
  // one to the upper tip. The modulo joins the last side to the first.
  for (let j = 0; j < sides; j++) {
    const k = (j + 1) % sides;
    const [a, b, c, d] = [low[j], low[k], high[j], high[k]] as [Point3, Point3, Point3, Point3];
    corners.push([0, 0, 0], a, b, a, c, b, b, c, d, c, [0, height, 0], d);
  }
  return heightGradient(faceted(corners, { x, y, z }));
}

interface SpireShape {
  /** Radians that its ridges turn from foot to tip. */
  readonly twist: number;
  readonly lobes?: number;
  /**
   * Radians by which the spire leans from upright, toward `direction`, an angle from +x to +z.
   */
  readonly tilt?: number;
  readonly direction?: number;
  readonly rings?: number;
}

/** Swells a little above the foot, then runs out into a tip. */
const spireProfile = (share: number): number => Math.max(0.03, (1 - share) ** 0.8 * (1 + 0.25 * Math.sin(3 * share)));

/** A twisted icicle whose cross-section is a star. */
export function starSpire(
  at: Point3,
  height: number,
  radius: number,
  { twist, lobes = 5, tilt = 0, direction = 0, rings = 8 }: SpireShape,
): BufferGeometry {
  // Outer and inner corners alternate, the inner ones at half the reach. An even count also closes
  // the star: corner number 2 * lobes is a full turn on and an outer one again, like corner 0.
  const count = 2 * lobes;
  const corner = (i: number, j: number): Point3 => {
    const share = i / rings;
    const angle = (Math.PI * j) / lobes + twist * share;
    const out = radius * spireProfile(share) * (j % 2 ? 0.5 : 1);
    return [out * Math.cos(angle), share * height, out * Math.sin(angle)];
  };
  const corners: Point3[] = [];
  for (let i = 0; i < rings; i++) {
    for (let j = 0; j < count; j++) {
      const [a, b, c, d] = [corner(i, j), corner(i, j + 1), corner(i + 1, j), corner(i + 1, j + 1)];
      corners.push(a, c, b, b, c, d);
    }
  }
  // Coloured while still upright, so that the gradient follows the spire's axis and not the tilted
  // height. placeParts changes the geometry in place, which is why its result is not used. The
  // lean must come before the turn; the other way round, every spire would lean toward +x.
  const spire = [rangeGradient(faceted(corners), 0, height, ICE)];
  placeParts(spire, { rz: -tilt });
  placeParts(spire, { ry: -direction, x: at[0], y: at[1], z: at[2] });
  return spire[0] as BufferGeometry;
}

/** Points along one ridge of a spire of five lobes, up to a share of its height. */
export function spireRidge(
  base: number,
  height: number,
  radius: number,
  twist: number,
  lobe: number,
  { offset, share, segments }: { offset: number; share: number; segments: number },
): Point3[] {
  // Uses the angle and profile of starSpire's outer corners, so both must change together. The
  // points assume an upright spire around x = z = 0. The offset holds them clear of the ice and
  // shrinks with height; a share of 0.8 in 4 segments gives points at 0, 0.2, 0.4, 0.6 and 0.8.
  return Array.from({ length: segments + 1 }, (_, i): Point3 => {
    const up = (share * i) / segments;
    const angle = (2 * Math.PI * lobe) / 5 + twist * up;
    const out = radius * spireProfile(up) + offset * (1 - up);
    return [out * Math.cos(angle), base + up * height, out * Math.sin(angle)];
  });
}

/** Frost on the ground: a ring with ragged points, paler where they reach out. */
export function frostSkirt(inner: number, outer: number, points: number, seed: number, y: number, color: number) {
  const count = 3 * points;
  const edge = Array.from({ length: count }, (_, j) => {
    // With hash values from 0 to 1 the sway stays within a fifth of the spacing, so neighbours
    // cannot change places and fold the triangles over.
    const sway = (hashPair(seed, j + 40) - 0.5) * 0.8 * (Math.PI / count);
    const angle = (2 * Math.PI * j) / count + 0.2 + sway;
    // Every third place is a long point, the two between stay short; this is what makes the edge
    // ragged.
    const reach = j % 3 ? 0.1 + 0.22 * hashPair(j, seed) : 0.55 + 0.45 * hashPair(seed, j);
    const at = (radius: number, up: number): Point3 => [radius * Math.cos(angle), up, radius * Math.sin(angle)];
    return {
      reach: Math.min(1, reach),
      near: at(inner * (0.9 + 0.08 * hashPair(j, seed + 9)), y + 0.004 * hashPair(j, 3)),
      far: at(inner + (outer - inner) * reach, y),
    };
  });
  const corners: Point3[] = [];
  const shades: number[] = [];
  for (const [j, a] of edge.entries()) {
    const b = edge[(j + 1) % count] as typeof a;
    const [tipA, tipB] = [a, b].map(({ reach }) => mixColor(color, SKIRT_TIP, 0.15 + 0.5 * reach)) as [number, number];
    // Each step adds three triangles, an inner one to the centre and two for the rim, with b
    // before a so that they face up. The nine shades must stay in the same order as the nine
    // corners: only the far corners get a tip colour, paler the further they reach.
    corners.push([0, y, 0], b.near, a.near, a.near, b.near, a.far, b.near, b.far, a.far);
    shades.push(color, color, color, color, color, tipA, color, tipB, tipA);
  }
  const skirt = faceted(corners);
  const colors = skirt.getAttribute('color');
  const shade = new Color();
  for (const [i, hex] of shades.entries()) {
    shade.setHex(hex);
    colors.setXYZ(i, shade.r, shade.g, shade.b);
  }
  return skirt;
}

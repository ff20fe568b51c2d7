/*
 * Builds the vertex-coloured geometry of trees, rocks, tufts, a grave and a mountain. Most
 * builders shape simple parts, place them, paint their vertices by position and normal, and join
 * them into one geometry; the pine writes its needles triangle by triangle, and the mountain is a
 * single reshaped cone. Variation comes from hashes of positions and not from a random generator,
 * so equal arguments give equal vertices. Shaping has to come before painting, because the
 * painters read the finished heights and normals.
 */
import {
  type BufferGeometry,
  Color,
  ConeGeometry,
  Euler,
  IcosahedronGeometry,
  OctahedronGeometry,
  Vector3,
} from 'three';
import { clamp01 } from '../../core/math';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  joinParts,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  spherePrim,
} from './kit';
import {
  BARK_COLOR,
  barkPainter,
  blendNormals,
  hash3,
  hashAt,
  jitterRadius,
  openTube,
  paintVertices,
  placeGeometry,
  TriSoup,
  warmTint,
} from './vertexkit';

/** Trees, rocks and tufts. Whoever needs one builds it once a colour and instances it. */

type Limb = readonly [a: Point3, b: Point3, radiusA: number, radiusB: number, segments?: number];

/**
 * Each trunk piece starts a little below the end of the one before, at the same radius: the first
 * ends at 0.32 and the second begins at 0.28. Without the overlap a gap could show where the trunk
 * bends. The last limb is a side branch that starts inside the trunk.
 */
const ROUND_TREE_WOOD: readonly Limb[] = [
  [[0, 0, 0], [0.02, 0.32, 0], 0.32, 0.17],
  [[0.02, 0.28, 0], [0.08, 1.15, 0.03], 0.17, 0.13],
  [[0.08, 1.1, 0.03], [0.02, 1.75, -0.02], 0.13, 0.09],
  [[0.07, 1.2, 0.03], [0.62, 1.68, 0.3], 0.065, 0.03, 4],
];

interface Blob {
  readonly at: Point3;
  readonly r: number;
  /**
   * Scales the height only; below 1 the ball is flattened.
   */
  readonly sy: number;
  /**
   * Multiplies the whole brightness, so 1 leaves it unchanged.
   */
  readonly light: number;
  /**
   * Added to the height's share of the warm tint with a weight of 0.6.
   */
  readonly warmth: number;
}

const FOLIAGE: readonly Blob[] = [
  { at: [0, 2.05, 0], r: 0.92, sy: 0.86, light: 1, warmth: 0.4 },
  { at: [0.62, 1.78, 0.36], r: 0.6, sy: 0.88, light: 1.1, warmth: 1 },
  { at: [-0.55, 1.82, 0.42], r: 0.58, sy: 0.9, light: 1, warmth: 0.3 },
  { at: [-0.18, 1.72, -0.64], r: 0.6, sy: 0.86, light: 0.9, warmth: 0 },
  { at: [0.16, 2.62, -0.08], r: 0.52, sy: 0.9, light: 1.08, warmth: 0.8 },
];

/**
 * One centre for all the balls, handed to `blendNormals` beside each ball's own.
 */
const CROWN_CENTRE: Point3 = [0, 2, 0];

export function roundTreeGeometry(foliage = 0x4a9a3a): BufferGeometry {
  const green = new Color(foliage);
  const bark = barkPainter(BARK_COLOR, 0, 1.8);
  const wood = ROUND_TREE_WOOD.map((limb) => paintVertices(openTube(...limb), bark));
  const leaves = FOLIAGE.map(({ at, r, sy, light, warmth }, i) => {
    // The ball is roughened while it is still centred on the origin, before it is squashed and
    // moved into the crown.
    const ball = jitterRadius(new IcosahedronGeometry(r), 0.16);
    const blob = placeGeometry(ball, { x: at[0], y: at[1], z: at[2], sy, ry: 1.3 * i });
    return paintVertices(blendNormals(blob, at, CROWN_CENTRE), (v, n, _centre, out) => {
      // Runs from 0 at y = 1.15 to 1 at y = 3.05, measured over the whole crown, so the balls
      // share one gradient from dark below to bright on top.
      const s = clamp01((v.y - 1.15) / 1.9);
      // Half way up (s = 0.5), with n.y = 0.5 and a hash of 0.5, this gives 0.4 + 0.41 + 0.08 =
      // 0.89 before the ball's own light.
      const brightness = (0.4 + 0.82 * s + 0.16 * n.y + (hashAt(v) - 0.5) * 0.16) * light;
      warmTint(out, green, brightness, 0.9 * s + 0.6 * warmth);
    });
  });
  return joinParts([...wood, ...leaves]);
}

/**
 * Must be at least 2, since `pineTier` divides by one less than this.
 */
const TIERS = 5;

/**
 * A corner of a needle triangle: its place, its normal and its colour as red, green and blue.
 */
interface NeedlePoint {
  readonly at: Point3;
  readonly n: Point3;
  readonly c: Point3;
}

/**
 * The zero vector would give NaN; the callers here pass a positive y.
 */
function unit(x: number, y: number, z: number): Point3 {
  const length = Math.hypot(x, y, z);
  return [x / length, y / length, z / length];
}

/** A star of needles around the trunk: tips and notches outside, a soft ring half way up. */
function pineTier(soup: TriSoup, green: Color, k: number): void {
  // Goes from 0 at the lowest tier to 1 at the top one. For k = 2 it is 0.5: radius 0.78, base 1.9
  // and height 1.02, so the tip at 2.92 reaches into the next tier, whose base is at 2.46.
  const n = k / (TIERS - 1);
  const radius = 1.18 - 0.8 * n;
  const base = 0.78 + 0.56 * k;
  const height = 1.12 - 0.2 * n;
  const turn = 0.55 * k;
  const light = 0.8 + 0.36 * n;
  const top = k === TIERS - 1;
  // Scratch colour that each `tint` call overwrites; the numbers are copied out, so points do not
  // share it.
  const tone = new Color();
  const tint = (brightness: number, warmth: number): Point3 => {
    warmTint(tone, green, brightness, warmth);
    return [tone.r, tone.g, tone.b];
  };
  const tri = (a: NeedlePoint, b: NeedlePoint, c: NeedlePoint) => {
    soup.tri(a.at, a.n, a.c, b.at, b.n, b.c, c.at, c.n, c.c);
  };
  // Below the top tier the apex is hidden inside the tier above and is painted darker.
  const apex: NeedlePoint = { at: [0, base + height, 0], n: [0, 1, 0], c: tint(top ? 1.2 : 0.66 * light, n) };
  const inner = (j: number): NeedlePoint => {
    // The remainder makes point 6 the same as point 0, so the ring closes without a seam.
    const a = turn + (Math.PI * 2 * (j % 6)) / 6;
    const [x, z] = [Math.cos(a), Math.sin(a)];
    return {
      at: [0.52 * radius * x, base + 0.44 * height, 0.52 * radius * z],
      n: unit(x, 1.7, z),
      c: tint(light * (0.92 + 0.1 * hash3(x, base, z)), n),
    };
  };
  const outer = (j: number): NeedlePoint => {
    const a = turn + (Math.PI * 2 * (j % 12)) / 12;
    const [x, z] = [Math.cos(a), Math.sin(a)];
    // Odd points are notches, pulled in and slightly raised; even ones are tips, which reach
    // further out and hang below the base.
    if (j % 2 === 1) {
      const notch = 0.83 * radius;
      return { at: [notch * x, base + 0.08, notch * z], n: unit(x, 1.4, z), c: tint(0.7 * light, 0) };
    }
    // Depends on the direction and the tier alone, so two neighbouring needles that ask for the
    // same tip get the same place and colour. With q = 0.5 the tip lies at exactly `radius`, 0.09
    // below the base.
    const q = hash3(3.1 * x, base, 2.7 * z);
    const tip = radius * (0.94 + 0.12 * q);
    return {
      at: [tip * x, base - 0.06 - 0.06 * q, tip * z],
      n: unit(x, 1.05, z),
      c: tint(light * (1.24 + 0.1 * q), 0.7 + 0.4 * n),
    };
  };
  if (top) {
    // The top tier is a plain fan of 12 triangles, with no soft ring and no underside.
    for (let j = 0; j < 12; j++) tri(apex, outer(j), outer(j + 1));
    return;
  }
  const under = (at: Point3): NeedlePoint => ({ at, n: [0, -1, 0], c: tint(0.45 * light, 0) });
  // Each sixth of a turn takes five triangles: one underneath, one from the apex to the ring, and
  // three that fill the band between ring and rim. Four such tiers and the top make 4 × 30 + 12 =
  // 132.
  for (let j = 0; j < 6; j++) {
    const [in0, in1] = [inner(j), inner(j + 1)];
    const [tip0, notch, tip1] = [outer(2 * j), outer(2 * j + 1), outer(2 * j + 2)];
    tri(under([0, base + 0.02, 0]), under(tip0.at), under(tip1.at));
    tri(apex, in0, in1);
    tri(in0, tip0, notch);
    tri(in0, notch, in1);
    tri(in1, notch, tip1);
  }
}

/**
 * The trunk stops at 1.2, inside the lowest tier, which spans about 0.78 to 1.9. All tiers go into
 * one soup, so only two parts are joined.
 */
export function pineGeometry(foliage = 0x2f6a3a): BufferGeometry {
  const green = new Color(foliage);
  const trunk = paintVertices(openTube([0, 0, 0], [0, 1.2, 0], 0.2, 0.11), barkPainter(BARK_COLOR, 0, 1.2));
  const needles = new TriSoup();
  for (let k = 0; k < TIERS; k++) pineTier(needles, green, k);
  return joinParts([trunk, needles.geo()]);
}

/**
 * The first four limbs are the trunk, bottom to top. Branches begin inside it, and two twigs begin
 * on other branches: the sixth limb on the fifth, the last on the seventh. Moving a branch means
 * moving its twig too.
 */
const DEAD_TREE_WOOD: readonly Limb[] = [
  [[0, 0, 0], [0.03, 0.3, 0], 0.3, 0.16],
  [[0.03, 0.27, 0], [0.1, 0.9, 0.04], 0.16, 0.12],
  [[0.1, 0.86, 0.04], [-0.05, 1.5, 0.08], 0.12, 0.085],
  [[-0.05, 1.46, 0.08], [0.06, 2.2, -0.04], 0.085, 0.03],
  [[0.1, 0.95, 0.04], [0.68, 1.55, 0.12], 0.065, 0.02, 4],
  [[0.42, 1.27, 0.08], [0.6, 1.85, -0.16], 0.035, 0.012, 4],
  [[-0.02, 1.3, 0.07], [-0.6, 1.85, 0.3], 0.055, 0.016, 4],
  [[-0.05, 1.6, 0.07], [-0.18, 2.05, -0.5], 0.045, 0.014, 4],
  [[0.04, 1.85, -0.02], [0.42, 2.32, 0.22], 0.04, 0.012, 4],
  [[-0.38, 1.63, 0.21], [-0.58, 1.72, 0.62], 0.025, 0.01, 4],
];

export function deadTreeGeometry(): BufferGeometry {
  const heart = new Color(0x3a2a24);
  const weathered = new Color(0x6a5e56);
  const wood = DEAD_TREE_WOOD.map((limb) =>
    paintVertices(openTube(...limb), (v, _normal, _centre, out) => {
      // Wood far from the axis or high up looks more weathered. At the foot, 0.3 out, it is 0.33 -
      // 0.14 = 0.19; at a branch tip near (0.68, 1.55, 0.12) the sum passes 1 and is clamped.
      const worn = clamp01(1.1 * Math.hypot(v.x, v.z) + 0.35 * (v.y - 0.4));
      out.lerpColors(heart, weathered, worn).multiplyScalar(0.9 + (hashAt(v) - 0.5) * 0.25);
    }),
  );
  return joinParts(wood);
}

function hueOf(color: Color): { h: number; s: number; l: number } {
  return color.getHSL({ h: 0, s: 0, l: 0 });
}

/**
 * Each lump's centre is lower than its scaled radius, so the stones sit partly in the ground.
 */
const LUMPS: readonly (readonly [radius: number, at: Placement])[] = [
  [1, { y: 0.26, sx: 1, sy: 0.6, sz: 0.85, ry: 0.3 }],
  [0.55, { x: 0.78, y: 0.14, z: 0.42, sy: 0.72, ry: 1.1 }],
  [0.38, { x: -0.62, y: 0.08, z: -0.55, sy: 0.8, ry: 2.3 }],
];

/** Grey rock carries moss on top. */
export function rockClusterGeometry(rock: number): BufferGeometry {
  const stone = new Color(rock);
  const moss = new Color(0x5e7a30);
  const patch = new Color();
  const { s, l } = hueOf(stone);
  // Strongly coloured, very dark and very pale rock stays bare.
  const mossy = s < 0.22 && l > 0.12 && l < 0.62;
  const lumps = LUMPS.map(([radius, at], i) => {
    const lump = placeGeometry(jitterRadius(new IcosahedronGeometry(radius), 0.34), at);
    // Roughening and squashing change the slopes, and the moss below depends on n.y.
    lump.computeVertexNormals();
    return paintVertices(lump, (_v, n, m, out) => {
      // Hashed by the triangle's centre, so its three corners get the same light; each further
      // lump is 4% darker.
      const light = (0.78 + 0.3 * clamp01(m.y / 0.8) + (hashAt(m) - 0.5) * 0.2) * (1 - 0.04 * i);
      out.copy(stone).multiplyScalar(light);
      if (!mossy || n.y <= 0.5) return;
      patch.copy(moss).multiplyScalar(0.9 + 0.3 * hash3(m.z, m.x, m.y));
      // Moss starts from nothing at n.y = 0.5, so there is no hard edge, and reaches its full 0.7
      // near 0.95. At 0.8 the share is 0.7 × 0.66 = 0.46.
      out.lerp(patch, 0.7 * clamp01(2.2 * (n.y - 0.5)));
    });
  });
  return joinParts(lumps);
}

/** Grass or reed; green tufts flower. */
export function tuftGeometry(color: number): BufferGeometry {
  const blade = new Color(color);
  const warm = new Color(Math.min(1, blade.r * 1.22), blade.g, blade.b * 0.75);
  const { h, s } = hueOf(blade);
  const green = s > 0.25 && h > 0.17 && h < 0.45;
  const parts: BufferGeometry[] = [];
  for (let k = 0; k < 7; k++) {
    // 2.4 radians is close to the golden angle, which spreads the blades without lining them up.
    const angle = 2.4 * k + 0.3;
    // The remainder takes each value from 0 to 6 once (0, 2, 4, 6, 1, 3, 5), so the seven blades
    // all differ in height, from 0.36 to 0.57.
    const height = 0.36 + 0.035 * ((37 * k) % 7);
    const lean = 0.14 + 0.12 * (k % 3);
    const x = 0.06 * Math.cos(angle);
    const z = 0.06 * Math.sin(angle);
    const cone = new ConeGeometry(0.065, height, 3, 1, true);
    const tone = k % 2 === 1 ? warm : blade;
    parts.push(
      paintVertices(placeGeometry(cone, { x, y: height / 2, z, ry: -angle, rz: -lean }), (v, _n, _centre, out) => {
        out.copy(tone).multiplyScalar(0.7 + 0.6 * clamp01(v.y / 0.5));
      }),
    );
    if (green && (k === 2 || k === 5)) {
      // A blade turns about its middle, so its tip is half its height away, turned by the same
      // angles as in the placement above. If the two differ, the flower floats off its blade. For
      // k = 2, height 0.5 and lean 0.38 put the flower at y = 0.25 + 0.232 + 0.02 = 0.502.
      const tip = new Vector3(0, height / 2, 0).applyEuler(new Euler(0, -angle, -lean));
      parts.push(flower(k === 2 ? 0xf4f0e2 : 0xf2c84a, x + tip.x, height / 2 + tip.y + 0.02, z + tip.z));
    }
  }
  return joinParts(parts);
}

function flower(color: number, x: number, y: number, z: number): BufferGeometry {
  const petals = new Color(color);
  return paintVertices(placeGeometry(new OctahedronGeometry(0.06), { x, y, z, sy: 0.7 }), (v, _n, _centre, out) => {
    out.copy(petals);
    // Darkens the underside, while the upper point keeps the full colour.
    if (v.y <= y) out.multiplyScalar(0.8);
  });
}

/** Flowers that somebody laid before a gravestone. */
const WREATH: readonly (readonly [x: number, z: number, color: number])[] = [
  [-0.2, 0.26, 0xf6e7f0],
  [-0.1, 0.32, 0xe0506a],
  [0.02, 0.34, 0xffd84a],
  [0.13, 0.31, 0xf6e7f0],
];

/**
 * The headstone is a box with a cylinder of the same width lying across its top edge, which rounds
 * it off at 1.1. The bars of the cross are 0.22 deep against the stone's 0.2, so they stand out by
 * 0.01 on both faces instead of flickering in the same plane.
 */
export function graveGeometry(): BufferGeometry {
  return joinParts([
    coloredMesh(spherePrim(0.5, 10, 6), 0x6a5238, { z: 0.55, sx: 0.7, sy: 0.3, sz: 1.1 }),
    coloredMesh(boxPrim(0.8, 0.14, 0.36), 0x6e6e78, { y: 0.07 }),
    coloredMesh(spherePrim(0.17, 7, 4), 0x6a9a3a, { x: -0.15, y: 1.03, rz: 0.5, sy: 0.35, sz: 0.75 }),
    ...WREATH.map(([x, z, color]) => coloredMesh(spherePrim(0.07, 6, 4), color, { x, y: 0.2, z })),
    coloredMesh(spherePrim(0.16, 7, 4), 0x4a7a30, { x: -0.04, y: 0.14, z: 0.28, sx: 1.5, sy: 0.4 }),
    coloredMesh(boxPrim(0.6, 0.8, 0.2), 0x8a8a95, { y: 0.4 }),
    coloredMesh(cylinderPrim(0.3, 0.3, 0.2, 10), 0x8a8a95, { y: 0.8, rx: RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.08, 0.35, 0.22), 0x55555f, { y: 0.55 }),
    coloredMesh(boxPrim(0.25, 0.08, 0.22), 0x55555f, { y: 0.62 }),
  ]);
}

/**
 * The reshaping below only pulls vertices inward, so a peak stays within this distance of its
 * axis.
 */
const PEAK_RADIUS = 1.3;

/** A mountain 2.5 to 3.4 high, by `k` from 0 to 1, with snow or pale rock on top. */
export function peakGeometry(k: number, rock = 0x6e6a62, cap = 0xeef0f2): BufferGeometry {
  const height = 2.5 + 0.9 * k;
  const peak = placeGeometry(new ConeGeometry(PEAK_RADIUS, height, 9, 5, true), { y: height / 2, ry: 2.1 * k });
  const position = peak.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const rise = y / height;
    // The summit is left alone, so the peak keeps its full height.
    if (rise > 0.99) continue;
    // Used for hashing only; the shift by `k` gives each mountain its own pattern.
    const v = new Vector3(x, y + 5 * k, z);
    // Ridges and gullies run down from the summit, steeper above, broad at the foot.
    const ridge = 0.62 + 0.38 * hash3(Math.round(Math.atan2(z, x) * 10), k, 1);
    // Never above 1. The last factor draws the sides in, by 22% half way up, which makes the
    // slopes hollow.
    const bulge = Math.min(1, ridge + 0.22 * (hashAt(v) - 0.5)) * (1 - 0.22 * Math.sin(Math.PI * rise));
    // The foot ring keeps its height so the mountain stays on the ground; higher vertices move by
    // up to 6% of the height either way. Vertices that share a place share a hash and move
    // together, so no cracks open.
    const drop = rise > 0.01 ? 0.12 * height * (hash3(v.z, v.x, v.y) - 0.5) : 0;
    position.setXYZ(i, x * bulge, y + drop, z * bulge);
  }
  peak.computeVertexNormals();
  const stone = new Color(rock);
  const snow = new Color(cap);
  const painted = paintVertices(peak, (_v, n, m, out) => {
    // Snow begins around 0.6 of the height and lower on flatter faces. For height 2.95, a hash of
    // 0.5 and n.y = 0.4 the line is 1.77 - 0.1 = 1.67.
    const line = height * (0.6 + 0.14 * (hashAt(m) - 0.5)) - 0.25 * n.y;
    out
      .copy(m.y > line ? snow : stone)
      .multiplyScalar(m.y > line ? 1 : 0.74 + 0.32 * clamp01(m.y / height) + 0.12 * hashAt(m));
  });
  // Taken last, so that it encloses the moved vertices.
  painted.computeBoundingSphere();
  return painted;
}

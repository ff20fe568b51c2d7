/*
 * Builds one piece of a snowy ridge as a list of mesh parts. A RidgeShape turns a column and a row
 * number into a point, and the rock, back, end walls, cornice and apron sample that one shape, so
 * their edges meet without stitching. Wherever the outline wavers, the waver is scaled by taper,
 * which reaches zero at both ends; this lets different variants stand side by side. The boulders
 * draw their sizes from rng in list order.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { gaussBump, latticeGeo, pushFacingTri, snowPainter } from './loft';
import { iceCrystal, SUMMIT_COLORS, snowBoulder, sweepPart } from './summit-kit';

/** A mountain ridge, laid piece by piece. Its ends always match. */

const { deepIce, iceBlue, paleIce, snow, snowShade, stone, stoneDark } = SUMMIT_COLORS;

const RIDGE_HALF_LENGTH = 6.06;
const COLUMNS = 20;
/** Heights of the rows of the face, as shares of the crest's. */
const RIDGE_ROWS = [0, 0.12, 0.26, 0.4, 0.55, 0.7, 0.84, 1] as const;
/** How far each row stands forward. */
const RIDGE_LEDGES = [0.7, 0.1, 0.55, 0, 0.5, 0, 0.35, 0] as const;
const TOP_ROW = RIDGE_ROWS.length - 1;

interface RidgeProfile {
  readonly h: (x: number) => number;
  readonly gully: { readonly x: number; readonly w: number };
  /** Where ice crystals stand at its foot. */
  readonly crystals: number;
}

/**
 * h is added to a base crest of 15 after taper has faded it, so a negative value lowers the crest
 * and the ends stay at 15 in each profile.
 */
const RIDGE_PROFILES: readonly RidgeProfile[] = [
  { h: (x) => 3 * gaussBump(x, -1.8, 1.6) - gaussBump(x, 2.8, 1.2), gully: { x: 1.6, w: 0.55 }, crystals: 3.2 },
  {
    h: (x) => 2.4 * gaussBump(x, -3, 1.1) + 3 * gaussBump(x, 2, 1.3) - 1.3 * gaussBump(x, -0.4, 0.9),
    gully: { x: -0.4, w: 0.7 },
    crystals: -2.2,
  },
  {
    h: (x) => -2 + 1.3 * gaussBump(x, 0.6, 0.9) + 0.6 * Math.sin(1.9 * x),
    gully: { x: -2.6, w: 0.5 },
    crystals: 0.8,
  },
];

/**
 * The larger edge comes first, so the result falls outward: 1 within 4.2 of the middle, 0 at 6.06.
 */
const taper = (x: number): number => smoothstep(RIDGE_HALF_LENGTH, 4.2, Math.abs(x));
const columnX = (e: number): number => -RIDGE_HALF_LENGTH + (2 * RIDGE_HALF_LENGTH * e) / COLUMNS;
/**
 * Inverse of columnX, rounded to the nearest column. A gully at x 1.6 gives 12.64 and so column
 * 13, which stands at about 1.82.
 */
const columnAt = (x: number): number => Math.round(((x + RIDGE_HALF_LENGTH) / (2 * RIDGE_HALF_LENGTH)) * COLUMNS);

class RidgeShape {
  readonly profile: RidgeProfile;
  readonly seed: number;

  /**
   * The cast does not check variant, which has to be 0, 1 or 2. The seed becomes 13, 32 or 51.
   */
  constructor(variant: number) {
    this.profile = RIDGE_PROFILES[variant] as RidgeProfile;
    this.seed = 13 + 19 * variant;
  }

  /**
   * The last argument acts as a channel: it shifts the noise on two axes, so that the offsets of
   * one point do not move in step.
   */
  jitter(x: number, y: number, z: number): number {
    return valueNoise3(0.45 * x + this.seed + z, 0.33 * y, 3.1 * z) - 0.5;
  }

  /**
   * The foot is row 0 and the crest row 7. As r grows, the rock leans back from z 2.5 to -2.9, and
   * the ledges break that slope into steps. At an end free is 0, which leaves y 15 and z -2.9 for
   * the crest whatever the variant.
   */
  face(e: number, t: number): Point3 {
    const along = columnX(e);
    const r = RIDGE_ROWS[t] as number;
    const free = taper(along);
    const { gully, h } = this.profile;
    const x = e > 0 && e < COLUMNS ? along + 0.5 * free * this.jitter(along, t, 5) : along;
    const crest = 15 + free * h(along);
    const y = t === 0 ? -0.25 : crest * r + (t < TOP_ROW ? 0.9 * free * this.jitter(along, 9 * r, 2) : 0);
    const ledge = (RIDGE_LEDGES[t] as number) * (0.6 + 0.4 * free);
    // The smoothstep spares the foot, so the gully opens gradually and is fully deep from 0.3 of
    // the height upward.
    const carved = gaussBump(along, gully.x, gully.w) * free * 1.6 * smoothstep(0, 0.3, r);
    return [x, y, 2.5 - 5.4 * r ** 0.85 + ledge + 1.4 * free * this.jitter(along, y, 1) - carved];
  }

  /**
   * Row 0 returns the face's crest point itself, which closes the seam between front and back.
   */
  back(e: number, t: number): Point3 {
    const crest = this.face(e, TOP_ROW);
    if (t === 0) return crest;
    const [x, y] = crest;
    if (t === 2) return [x, -0.25, -11];
    const free = taper(columnX(e));
    return [x, 0.55 * y + free * this.jitter(x, 3, 7), -6.5 + 1.5 * free * this.jitter(x, 1, 8)];
  }
}

/** Strata, snow that reaches steeper faces higher up, and blue ice in the gully. */
function facePainter({ seed, profile: { gully } }: RidgeShape): VertexPainter {
  const dark = new Color(stoneDark);
  const light = new Color(0x58647a);
  const deep = new Color(deepIce);
  const blue = new Color(iceBlue);
  const [shade, white, cover] = [new Color(snowShade), new Color(snow), new Color()];
  return (color, n, c) => {
    const s = valueNoise3(0.6 * c.x + seed, 0.5 * c.y, 0.6 * c.z);
    color.lerpColors(dark, light, clamp(0.35 + (s - 0.5) * 1.1 + 0.15 * n.y, 0, 1));
    color.multiplyScalar(0.82 + 0.25 * (0.5 + 0.5 * Math.sin(1.1 * c.y + 5 * s)));
    // Snow starts to lie at a flatness of 0.5 near the ground but already at 0.3 at height 15,
    // before the noise shifts it.
    const lies = smoothstep(0.5 - (0.2 * c.y) / 15, 0.75, n.y + (s - 0.5) * 0.35);
    color.lerp(cover.lerpColors(shade, white, s), lies);
    // Outside the gully the rock and snow colour stands. Inside, the next line overwrites it with
    // ice, so this test draws a hard edge.
    if (gaussBump(c.x, gully.x, 0.8 * gully.w) * taper(c.x) * smoothstep(1, 3, c.y) <= 0.35) return;
    color.lerpColors(deep, blue, clamp(1.4 * s, 0, 1)).lerp(white, 0.5 * lies);
  };
}

/**
 * Fans triangles from a middle point round the outline. The crest comes from the face alone, since
 * adding row 0 of the back would repeat it, and the modulo joins the last point to the first.
 */
function endWall(ridge: RidgeShape, e: number): ShapePart {
  const loop = [...RIDGE_ROWS.map((_, t) => ridge.face(e, t)), ridge.back(e, 1), ridge.back(e, 2)];
  const middle: Point3 = [ridge.face(e, 0)[0], 5, -4];
  const triangles: Triangle[] = [];
  loop.forEach((point, k) => {
    pushFacingTri(triangles, middle, point, loop[(k + 1) % loop.length] as Point3, [e ? 1 : -1, 0, 0], true);
  });
  return { geo: trianglesGeometry(triangles), color: stoneDark };
}

function cornice(ridge: RidgeShape): ShapePart {
  const row = (e: number, t: number): Point3 => {
    const [x, y, z] = ridge.face(e, TOP_ROW);
    const m = taper(x) * (0.5 + 0.8 * ridge.jitter(x, 2, 4));
    if (t === 0) return [x, y - 0.4, z - 1.6];
    if (t === 1) return [x, y + 0.45 + 0.3 * m, z - 0.4];
    return t === 2 ? [x, y + 0.25, z + 0.35 + 0.3 * m] : [x, y - 0.35, z + 0.2];
  };
  // The snow wraps over the crest, so no single direction suits its rows; a point inside it, just
  // below and behind the crest, is given for each column instead.
  const away = (e: number): Point3 => {
    const [a, b] = [ridge.face(e, TOP_ROW), ridge.face(e + 1, TOP_ROW)];
    return [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2 - 0.3, (a[2] + b[2]) / 2 - 0.3];
  };
  return { geo: latticeGeo(COLUMNS, 3, row, away), color: snow, paint: snowPainter(ridge.seed + 1) };
}

function apron(ridge: RidgeShape): ShapePart {
  const row = (e: number, t: number): Point3 => {
    const [x, , z] = ridge.face(e, 0);
    const m = 0.5 + 0.9 * taper(x) * ridge.jitter(x, 1, 5);
    return t ? [x, -0.05, z + 1 + 0.8 * m] : [x, 0.5 + 0.6 * m, z - 0.2];
  };
  return { geo: latticeGeo(COLUMNS, 1, row, [0, 0.6, 1]), color: snow, paint: snowPainter(ridge.seed + 3) };
}

/** [x, row] of the boulders on its ledges. */
const LEDGE_BOULDERS = [
  [-3.6, 2],
  [0.4, 4],
  [3.4, 1],
  [-1.6, 5],
] as const;

export function snowRidge(rng: Rng, variant: number): PartList {
  const ridge = new RidgeShape(variant);
  const { gully, crystals } = ridge.profile;
  const frozen = [1, 2, 3, 4, 5, 6].map((t): Point3 => {
    const [, y, z] = ridge.face(columnAt(gully.x), t);
    return [gully.x, y, z + 0.25];
  });
  return [
    {
      geo: latticeGeo(COLUMNS, TOP_ROW, (e, t) => ridge.face(e, t), [0, 0.2, 1]),
      color: stone,
      paint: facePainter(ridge),
    },
    {
      geo: latticeGeo(COLUMNS, 2, (e, t) => ridge.back(e, t), [0, 0.4, -1]),
      color: snow,
      paint: snowPainter(ridge.seed),
    },
    endWall(ridge, 0),
    endWall(ridge, COLUMNS),
    cornice(ridge),
    apron(ridge),
    sweepPart(frozen, (along) => 0.35 - 0.15 * along, paleIce, { n: 4, to: iceBlue, glow: 0.35 }),
    LEDGE_BOULDERS.map(([x, row]) => {
      // Keeps boulders off the ice. With the gully at -2.6, those at -3.6 and -1.6 are both 1 away
      // and drop out. Leaving before the draw means a dropped boulder uses no random numbers.
      if (Math.abs(x - gully.x) < 1.2) return null;
      const [fx, fy, fz] = ridge.face(columnAt(x), row);
      const a = rng.range(0.9, 1.5);
      return snowBoulder(rng, 1.2 * a, 0.8 * a, a, [fx, fy, fz + 0.1], { snow: 1.8 });
    }),
    [0, 1, 2, 3].map((j) => {
      const size = rng.range(0.7, 1.6);
      const at: Point3 = [-4.6 + 3.1 * j + rng.range(-0.5, 0.5), 0.2 * size, rng.range(3.2, 4)];
      return snowBoulder(rng, size, 0.75 * size, size, at, { snow: 1.5 });
    }),
    [0, 1, 2].map((j) => {
      // The tips spread wider than the feet, from -0.9 to 0.9 against -0.5 to 0.5, so the cluster
      // fans out as it grows from 1.4 to 2.6 high.
      const foot: Point3 = [crystals + 0.5 * j - 0.5, 0, 3.6 + 0.4 * (j % 2)];
      const tip: Point3 = [crystals + 0.9 * j - 0.9, 1.4 + 0.6 * j, 4.2 + 0.6 * (j % 2)];
      return iceCrystal(foot, tip, 0.3, { glow: 0.3, paint: { seed: j } });
    }),
  ];
}

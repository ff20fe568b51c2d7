/*
 * Builds one stretch of a glacier front as a list of coloured parts, in three profiles. An IceWall
 * turns a profile into a grid of columns along x and eight height rows, and the faces, cornice,
 * icicles, glow strips and snow apron read their points from it, so their edges stay together when
 * a profile changes. Whatever sets one profile apart is multiplied by taper, which is 0 at both
 * ends, so different variants can stand side by side without a step. The parts share one rng, so
 * their order also decides which random numbers each one gets.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import {
  ICE,
  ICE_BLUE,
  ICE_DEEP,
  ICE_PALE,
  iceLumpPart,
  pushFacingQuad,
  SNOW,
  SNOW_SHADE,
  snowMoundPart,
} from './glacier-kit';
import { gaussBump, iciclePart, latticeGeo, pushFacingTri, snowPainter, tubePart } from './loft';

/** The glacier's edge in pieces of 6, split by crevasses. */

const HALF_LENGTH = 3.06;
/** Shares of the height where the front steps back or forward. */
const BANDS = [0, 0.1, 0.24, 0.4, 0.56, 0.72, 0.87, 1] as const;
/**
 * One offset in z for each row of BANDS. Rows 2 and 4 stand out further than the rows below them,
 * 0.42 over 0.2 and 0.3 over 0.1, and ledgeIcicles hangs its ice there.
 */
const BAND_DEPTH = [0.55, 0.2, 0.42, 0.1, 0.3, 0, 0.16, -0.1] as const;
/**
 * One colour for each gap between two rows, so seven for the eight entries of BANDS. The lists
 * must change together.
 */
const STRATA = [0x2f71b4, 0x4f9fd8, 0x74bce8, 0x4a96d2, 0x8fd0f0, 0x66b2e2, 0xaee0f6] as const;

interface Crevasse {
  readonly x: number;
  /** Half its width. */
  readonly w: number;
  /**
   * How far the middle column is pushed back in z. The two side columns stay on the face, which
   * gives the cut a V shape.
   */
  readonly d: number;
  /** First and last row. */
  readonly j0: number;
  /**
   * With 7 the cut splits the crest too. With 6 it closes below it, and inCut for band 6 is then
   * false, so the snow on top is painted and hung with icicles as if no cut were there.
   */
  readonly j1: number;
}

interface WallProfile {
  readonly crest: (x: number) => number;
  /**
   * The share is the height from 0 at the foot to 1 at the crest, so a profile can swell at one
   * level only.
   */
  readonly bulge: (x: number, share: number) => number;
  readonly cuts: readonly Crevasse[];
  /** Ice lumps at the foot: x, z, width, height. */
  readonly lumps: readonly (readonly [x: number, z: number, rx: number, height: number])[];
}

/**
 * Crest and bulge are added to the base shape in world units and fade out towards the ends.
 */
const PROFILES: readonly [WallProfile, WallProfile, WallProfile] = [
  {
    crest: (x) => 0.45 + 0.5 * Math.sin(0.9 * x + 0.5),
    bulge: (x) => 0.14 * Math.sin(1.9 * x + 1),
    cuts: [
      { x: -1, w: 0.34, d: 1.5, j0: 0, j1: 7 },
      { x: 1.55, w: 0.26, d: 0.9, j0: 3, j1: 7 },
    ],
    lumps: [
      [-2.1, 1.95, 0.42, 0.5],
      [0.3, 2.15, 0.6, 0.75],
      [1.2, 2, 0.3, 0.34],
      [2.2, 1.9, 0.36, 0.4],
    ],
  },
  {
    crest: (x) => 1.5 * gaussBump(x, -1.3, 0.9) - 0.5 * gaussBump(x, 0.6, 0.7) + 0.75 * gaussBump(x, 1.9, 0.6),
    // The last term grows with the share, so the wall leans out most at the top of its high peak
    // near x = -1.3.
    bulge: (x, share) => 0.34 * Math.abs(Math.sin(1.5 * x + 0.4)) - 0.12 + 0.28 * share * gaussBump(x, -1.3, 0.9),
    cuts: [
      { x: -0.15, w: 0.36, d: 1.7, j0: 0, j1: 7 },
      { x: 1.3, w: 0.28, d: 1.2, j0: 2, j1: 7 },
    ],
    lumps: [
      [-1.6, 2.1, 0.55, 0.6],
      [-0.7, 1.95, 0.3, 0.36],
      [2, 2.05, 0.5, 0.66],
    ],
  },
  {
    crest: (x) => -0.75 + 0.25 * Math.sin(1.3 * x),
    bulge: (x, share) => 0.6 * gaussBump(x, -0.3, 1.2) * gaussBump(share, 0.62, 0.3),
    cuts: [{ x: -1.8, w: 0.3, d: 1.2, j0: 0, j1: 6 }],
    lumps: [
      [-0.9, 2.2, 0.5, 0.55],
      [0.1, 2.45, 0.34, 0.36],
      [2.3, 1.95, 0.4, 0.5],
    ],
  },
];

/** 1 over the middle, 0 at the ends, where the next piece goes on. */
const taper = (x: number): number => smoothstep(HALF_LENGTH, 2.3, Math.abs(x));

/**
 * Sideways shift of a cut at row j, at most half of w. It depends on the cut and not on the
 * column, so its three columns move together and the cut keeps its width.
 */
const zigzag = ({ x, w }: Crevasse, j: number): number => Math.sin(2.3 * j + 5 * x) * 0.5 * w;

interface Column {
  readonly x: number;
  /** The crevasse it belongs to. */
  readonly cut?: Crevasse;
  readonly centre?: boolean;
}

/**
 * Spaces columns 0.51 apart, then puts three of its own at each cut. For the cut at -1 with w
 * 0.34, the columns at -1.53, -1.02 and -0.51 lie nearer than 0.61 and give way to -1.34, -1 and
 * -0.66.
 */
function wallColumns(cuts: readonly Crevasse[]): Column[] {
  const columns: Column[] = [];
  for (let i = 0; i <= 12; i++) {
    const x = -HALF_LENGTH + 0.51 * i;
    // Both ends stay whatever the cuts are, since the next piece joins there. The margin of 0.27
    // is wider than the largest zigzag shift, 0.18 for w 0.36, so a shifted cut can't cross its
    // neighbour column.
    if (i === 0 || i === 12 || cuts.every((cut) => Math.abs(x - cut.x) >= cut.w + 0.27)) columns.push({ x });
  }
  for (const cut of cuts)
    columns.push({ x: cut.x - cut.w, cut }, { x: cut.x, cut, centre: true }, { x: cut.x + cut.w, cut });
  // Each cell joins two columns that follow each other in the list, so they must run from left to
  // right.
  return columns.sort((a, b) => a.x - b.x);
}

/** The points that all faces of one piece are drawn over. */
class IceWall {
  readonly columns: readonly Column[];
  /** Cells along the wall. */
  readonly cells: number;

  constructor(
    readonly profile: WallProfile,
    readonly seed: number,
  ) {
    this.columns = wallColumns(profile.cuts);
    this.cells = this.columns.length - 1;
  }

  column(i: number): Column {
    return this.columns[i] as Column;
  }

  crest(x: number): number {
    // At the ends the profile's share is gone and 7.8 is left for all variants.
    return 8.3 + taper(x) * this.profile.crest(x) - 0.5 * (1 - taper(x));
  }

  rough(x: number, y: number, s: number): number {
    // Each user passes its own s, which moves it to another part of the noise, so front, back,
    // ridge, cornice and apron don't repeat the same bumps. Callers scale the result by taper to
    // keep the ends equal.
    return valueNoise3(0.8 * x + this.seed + s, 0.6 * y, 3.1 * s) - 0.5;
  }

  front({ x: plain, cut, centre }: Column, j: number): Point3 {
    const x = plain + (cut ? zigzag(cut, j) : 0);
    const share = BANDS[j] as number;
    // The foot goes below the ground so that no gap shows under it.
    const y = j === 0 ? -0.15 : this.crest(x) * share;
    let recess = 0;
    if (cut && centre && j >= cut.j0 && j <= cut.j1) {
      // A cut that begins above the ground opens gently, with 0.15 of its depth in its first row.
      // For d 0.9 and j0 3 the recess is 0.135 at row 3, 0.9 at rows 4 to 6 and 0.63 at the crest.
      const opening = j === cut.j0 && cut.j0 > 0 ? 0.15 : 1;
      recess = cut.d * (j === 7 ? 0.7 : opening);
    }
    const c = taper(x);
    const swell = c * (this.profile.bulge(x, share) + 0.36 * this.rough(x, y, 1));
    return [x, y, 1.25 + (BAND_DEPTH[j] as number) + swell - 0.45 * (1 - c) - recess];
  }

  /**
   * Takes a share instead of a row, as the back needs fewer rows than the front. It ignores the
   * cuts, and its top lies 0.3 below the crest, so the roof falls away behind.
   */
  back({ x }: Column, share: number): Point3 {
    const c = taper(x);
    const y = share === 0 ? -0.15 : (this.crest(x) - 0.3) * share;
    return [x, y, -1.85 + 0.35 * share + 0.4 * c * this.rough(x, 5 * share, 7) + 0.3 * (1 - c)];
  }

  /**
   * Middle line of the roof, halfway in z between the top edges of front and back and a little
   * above both. It takes x from the front so that it follows the zigzag.
   */
  ridge(column: Column): Point3 {
    const [x, , z] = this.front(column, 7);
    const y = this.crest(x) + 0.16 + 0.3 * taper(x) * this.rough(x, 2, 4);
    return [x, y, (z + this.back(column, 1)[2]) / 2];
  }

  inCut(x: number, j: number): boolean {
    return this.profile.cuts.some((cut) => {
      // A band lies between rows j and j + 1, so its middle is the mean of both shifts. That is
      // also why j1 itself is left out: no band of the cut starts there.
      const middle = cut.x + (zigzag(cut, j) + zigzag(cut, j + 1)) / 2;
      return cut.j0 <= j && j < cut.j1 && Math.abs(x - middle) < 0.86 * cut.w;
    });
  }
}

const pale = new Color(ICE_PALE);
const deep = new Color(ICE_DEEP);
const blue = new Color(ICE_BLUE);
const ice = new Color(ICE);
const snow = new Color(SNOW);
const snowShade = new Color(SNOW_SHADE);
const cutBlue = new Color(0x2c6fb6);
const cutDeep = new Color(0x123a72);
const strata = STRATA.map((hex) => new Color(hex));

function frontPainter(wall: IceWall): VertexPainter {
  return (color, n, { x, y, z }) => {
    let band = 0;
    // Keeps the last band whose lower edge is below the point. At half the crest height, 0.4 is
    // passed and 0.56 is not, so band 3 is used. Points below the ground stay in band 0.
    for (let o = 1; o <= 6; o++) if ((BANDS[o] as number) < y / wall.crest(x)) band = o;
    const s = valueNoise3(0.9 * x + wall.seed, 1.4 * y, 2.7);
    color.copy(strata[band] as Color).lerp(pale, clamp(1.3 * (s - 0.55), 0, 1));
    color.lerp(deep, clamp(0.9 * (0.42 - s), 0, 1) + 0.4 * (1 - taper(x)));
    // Snow settles just where the face looks upwards, more the flatter it is.
    if (n.y > 0.2) color.lerp(snow, 0.75 * smoothstep(0.2, 0.65, n.y));
    // Must come last, as it replaces the colour made so far. The blue is lightest from z 1.3
    // outwards and darkest from 0 inwards.
    if (wall.inCut(x, band)) color.lerpColors(cutBlue, cutDeep, clamp((1.3 - z) / 1.3, 0, 1));
  };
}

function topPainter(wall: IceWall): VertexPainter {
  return (color, _, { x, z }) => {
    const a = valueNoise3(1.1 * x + wall.seed, 5.5, 1.1 * z);
    color.lerpColors(snowShade, snow, clamp(1.5 * a - 0.1, 0, 1));
    // The limit on z keeps the blue of a cut to the front part of the roof, as the cuts don't
    // reach the back.
    if (z > -0.4 && wall.inCut(x, 6)) color.lerpColors(cutBlue, pale, 0.25);
    color.lerp(snowShade, 0.6 * (1 - taper(x)));
  };
}

function backPainter(wall: IceWall): VertexPainter {
  return (color, _, { x, y }) => {
    const i = valueNoise3(0.9 * x + wall.seed, 1.2 * y, 9.1);
    color.lerpColors(blue, ice, clamp(y / 8, 0, 1)).lerp(deep, clamp(0.9 * (0.45 - i), 0, 1));
  };
}

/**
 * Closes one end with a strip from front to back and a triangle that fills the space up to the
 * ridge.
 */
function wallEnd(wall: IceWall, column: Column, facing: 1 | -1): ShapePart[] {
  const side = latticeGeo(1, 7, (i, j) => (i ? wall.back(column, BANDS[j] as number) : wall.front(column, j)), [
    facing,
    0,
    0,
  ]);
  const gable: Triangle[] = [];
  pushFacingTri(gable, wall.front(column, 7), wall.ridge(column), wall.back(column, 1), [facing, 0, 0], true);
  return [
    { geo: side, color: ICE_DEEP },
    { geo: trianglesGeometry(gable), color: ICE_DEEP },
  ];
}

function wallFaces(wall: IceWall): PartList {
  const { cells } = wall;
  // Rows run from front edge to ridge to back edge and use the same points as the other two faces,
  // so no seam opens.
  const top = latticeGeo(
    cells,
    2,
    (i, j) => {
      const column = wall.column(i);
      if (j === 1) return wall.ridge(column);
      return j ? wall.back(column, 1) : wall.front(column, 7);
    },
    [0, 1, 0],
  );
  return [
    {
      geo: latticeGeo(cells, 7, (i, j) => wall.front(wall.column(i), j), [0, 0, 1]),
      color: ICE,
      paint: frontPainter(wall),
    },
    { geo: top, color: SNOW, paint: topPainter(wall) },
    {
      geo: latticeGeo(cells, 2, (i, j) => wall.back(wall.column(i), j / 2), [0, 0, -1]),
      color: ICE_BLUE,
      paint: backPainter(wall),
    },
    wallEnd(wall, wall.column(0), -1),
    wallEnd(wall, wall.column(cells), 1),
  ];
}

/** Five points across the snow that hangs over the crest. */
function corniceSection(wall: IceWall, column: Column): readonly [Point3, Point3, Point3, Point3, Point3] {
  const [x, y, z] = wall.front(column, 7);
  // Decides how thick the snow is and how far it hangs out. It is 0 at the ends, where every piece
  // then has the same section.
  const t = taper(x) * (0.6 + 1.1 * wall.rough(x, 3, 3));
  return [
    [x, y - 0.06, z - 0.75],
    [x, y + 0.2 + 0.22 * t, z - 0.2],
    [x, y + 0.12 + 0.16 * t, z + 0.12 + 0.3 * t],
    [x, y - 0.16 - 0.08 * t, z + 0.1 + 0.26 * t],
    [x, y - 0.24, z - 0.04],
  ];
}

function cornice(rng: Rng, wall: IceWall): PartList {
  const sections = wall.columns.map((column) => corniceSection(wall, column));
  // A point inside the snow of cell i, midway between its two crest points. The cornice curls
  // round, so a single direction could not tell its outside from its inside.
  const under = (i: number): Point3 => {
    const [x, y, z] = lerpPoint(wall.front(wall.column(i), 7), wall.front(wall.column(i + 1), 7), 0.5);
    return [x, y + 0.02, z + 0.05];
  };
  const parts: ShapePart[] = [
    {
      geo: latticeGeo(wall.cells, 4, (i, j) => (sections[i] as (typeof sections)[0])[j] as Point3, under),
      color: SNOW,
      paint: snowPainter(wall.seed),
    },
  ];
  for (let i = 0; i < wall.cells; i++) {
    const [from, to] = [sections[i], sections[i + 1]] as [(typeof sections)[0], (typeof sections)[0]];
    for (const share of [0.25, 0.75]) {
      const [x, y, z] = lerpPoint(from[3], to[3], share);
      // The random test stands last, so it draws a number only for places that passed the other
      // two. Another order would change all later draws.
      if (taper(x) < 0.6 || wall.inCut(x, 6) || rng() < 0.22) continue;
      const length = rng.range(0.35, 1.25);
      // The root starts slightly above the lower lip and behind it, so it sits in the snow.
      parts.push(iciclePart(x, y + 0.04, z - 0.05, length, rng.range(0.06, 0.1)));
    }
  }
  return parts;
}

function ledgeIcicles(rng: Rng, wall: IceWall): ShapePart[] {
  const parts: ShapePart[] = [];
  for (const row of [2, 4]) {
    for (const column of wall.columns.slice(1, -1)) {
      const [x, y, z] = wall.front(column, row);
      if (column.cut || taper(x) < 0.9 || rng() < 0.45) continue;
      const aside = rng.range(-0.1, 0.1);
      const length = rng.range(0.3, 0.8);
      parts.push(iciclePart(x + aside, y - 0.02, z - 0.07, length, rng.range(0.05, 0.08)));
    }
  }
  return parts;
}

function crevasseGlow(wall: IceWall): ShapePart[] {
  return wall.columns.flatMap((column) => {
    const { cut, centre } = column;
    if (!cut || !centre) return [];
    const triangles: Triangle[] = [];
    // The strip stands 0.16 in front of the crease, or the ice would cover it.
    const at = (j: number, side: number): Point3 => {
      const [x, y, z] = wall.front(column, j);
      return [x + 0.07 * side, y, z + 0.16];
    };
    // Starts at row 1 at the earliest, which keeps the light off the buried foot.
    for (let j = Math.max(1, cut.j0); j < cut.j1; j++) {
      pushFacingQuad(triangles, [at(j, -1), at(j, 1), at(j + 1, 1), at(j + 1, -1)], [0, 0, 1], true);
    }
    return [{ geo: trianglesGeometry(triangles), color: 0xb8f0ff, to: 0x4fb4f0, glow: 0.7 }];
  });
}

function snowApron(wall: IceWall): ShapePart {
  // Follows the foot of the wall, and so runs into cuts that reach the ground. The inner edge is
  // tucked 0.1 into the ice and the outer one dips under the ground. At the ends q is 0.5, which
  // gives 0.45 high and 0.95 out for each variant.
  const at = (i: number, j: number): Point3 => {
    const [x, , z] = wall.front(wall.column(i), 0);
    const q = 0.5 + 0.8 * taper(x) * wall.rough(x, 1, 5);
    return j ? [x, -0.04, z + 0.65 + 0.6 * q] : [x, 0.25 + 0.4 * q, z - 0.1];
  };
  return { geo: latticeGeo(wall.cells, 1, at, [0, 0.6, 1]), color: SNOW, paint: snowPainter(wall.seed + 3) };
}

/** Strands that hang free take turns with strands that reach the ground. */
function frozenCascade(rng: Rng, wall: IceWall): PartList {
  // All strands take their depth from the crest at the first column right of 1.15, or from the
  // last column if there is none.
  const beside = wall.columns.find(({ x }) => x > 1.15) ?? wall.column(wall.cells);
  const z = wall.front(beside, 7)[2];
  const strands = [0, 1, 2, 3].map((r) => {
    const x = 1.15 + 0.42 * (r - 1.5) + rng.range(-0.06, 0.06);
    const top = wall.crest(x) + 0.1;
    const free = r % 2 === 1;
    const end = free ? rng.range(2.2, 3.6) : -0.1;
    const path: Point3[] = [
      [x, top, z + 0.15],
      [x + 0.05, 0.7 * top, z + 0.52],
      [x - 0.04, 0.35 * top + 0.5 * end, z + 0.74],
      [x, end, z + (free ? 0.7 : 1)],
    ];
    // Thickest at t = 0.4 with 0.27. At the lower end a standing strand still has 0.21, a free one
    // just 0.05.
    const radius = (t: number): number => 0.27 - 0.1 * Math.abs(t - 0.4) - (free ? 0.16 * t : 0);
    return tubePart(path, radius, 0xe8f8ff, { n: 5, smooth: 6, point: free, to: ICE, glow: 0.06 });
  });
  return [strands, snowMoundPart(rng, 1.3, 0.7, 0.55, [1.15, 0, z + 1], 0, 8)];
}

export function glacierWall(rng: Rng, variant: number): PartList {
  // An unknown variant takes the first profile but still gets a noise seed of its own.
  const profile = PROFILES[variant] ?? PROFILES[0];
  const wall = new IceWall(profile, 11 + 17 * variant);
  return [
    wallFaces(wall),
    cornice(rng, wall),
    ledgeIcicles(rng, wall),
    crevasseGlow(wall),
    snowApron(wall),
    profile.lumps.map(([x, z, rx, height]) => {
      const rot: Point3 = [rng.range(-0.15, 0.15), 0, rng.range(-0.15, 0.15)];
      return iceLumpPart(rng, rx, height, 0.85 * rx, [x, 0, z], { rot });
    }),
    variant === 2 && frozenCascade(rng, wall),
  ];
}

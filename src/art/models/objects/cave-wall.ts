/*
 * Builds one piece of cave wall, in one of three variants, as a closed shell with stones, crystals
 * and glowing growths on it. A WallShape turns column and row numbers into points on the face, the
 * back and the ridge, and the builders ask it for positions instead of keeping their own. Its
 * noise depends only on position and variant, so a point asked for twice comes out the same and
 * the sheets meet without gaps. The generator is used for the decoration, not for the shell. All
 * variation of the shell fades out toward both ends, which lets any two pieces stand side by side.
 */
import { Color, type Vector3 } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { facetGeo, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { cylSpan, shapePart } from '../shapes/parts';
import {
  CAVE_COLORS,
  CRYSTAL_PALETTES,
  type CrystalPalette,
  caveRockPainter,
  caveRockPart,
  crystalCorePart,
  crystalPart,
  floorPatchGeo,
  glowMushroom,
  stalactitePart,
  stalagmitePart,
} from './cave-kit';
import { gaussBump, latticeGeo, pushFacingTri } from './loft';

/** The wall of a cave, laid piece by piece along its outline. All pieces end in the same cross-section. */

const { dripLight, dripMid, shadow, stoneDark, stoneLight, stoneMid, stoneTop } = CAVE_COLORS;
const { camgobegi, kehribar, mor } = CRYSTAL_PALETTES;

const CAVE_WALL_HALF_LENGTH = 3.06;
const CAVE_WALL_HEIGHT = 9.4;
const COLUMNS = 14;
/** Heights of the rows of the face, as shares of the wall's. */
const CAVE_WALL_ROWS = [0, 0.1, 0.24, 0.4, 0.56, 0.7, 0.8, 0.88, 0.95, 1] as const;
/** How far each row stands forward: a foot, a hollow and an overhanging lip. */
const CAVE_WALL_DEPTHS = [1.4, 1.15, 0.88, 0.76, 0.86, 1.12, 1.55, 2.25, 2.85, 3.1] as const;
/**
 * Index of the last row. Heights and depths are read with the same index, so both lists must stay
 * equally long.
 */
const TOP_ROW = CAVE_WALL_ROWS.length - 1;
const BACK = -2;

/**
 * The meaning of a and b depends on the list: width and height for boulders, height and radius for
 * stalagmites.
 */
type Spot = readonly [x: number, z: number, a: number, b: number];

interface CaveWallProfile {
  /**
   * Added to the wall's height, in units of length.
   */
  readonly h: (x: number) => number;
  /**
   * Shift of the face below the lip, where f is the share of the height; positive is forward.
   */
  readonly z: (x: number, f: number) => number;
  /**
   * Shift of the overhanging lip, which takes over from z near the top.
   */
  readonly lip: (x: number) => number;
  /** How much flowstone runs down the face. */
  readonly flow: number;
  /** Chance that a place for a small stalactite stays empty. */
  readonly bare: number;
  readonly worms: number;
  /** Width and height. */
  readonly boulders: readonly Spot[];
  /** Height and radius. */
  readonly stalagmites: readonly Spot[];
}

const CAVE_WALL_PROFILES: readonly CaveWallProfile[] = [
  {
    h: (x) => 0.55 * Math.sin(0.95 * x + 0.4),
    // The absolute sine gives rounded buttresses with sharp creases between them. The last two
    // factors leave the foot in place and let the relief fade toward the top.
    z: (x, f) => 0.3 * Math.abs(Math.sin(2.3 * x + 0.6)) * (1 - f) * smoothstep(0.05, 0.3, f),
    lip: (x) => 0.35 * Math.sin(1.3 * x + 1.2),
    flow: 1,
    bare: 0.5,
    worms: 4,
    boulders: [
      [-2, 2.1, 0.5, 0.45],
      [0.6, 2.25, 0.36, 0.3],
      [2.1, 1.95, 0.42, 0.4],
    ],
    stalagmites: [
      [-0.9, 1.7, 1.1, 0.26],
      [-0.6, 1.95, 0.6, 0.17],
    ],
  },
  {
    h: (x) => 0.7 * gaussBump(x, -1.2, 0.9) - 0.3 * gaussBump(x, 1, 0.8),
    z: (x, f) => 0.2 * Math.sin(1.7 * x + 4 * f),
    lip: (x) => 0.5 * gaussBump(x, 0.2, 1.4),
    flow: 0.45,
    bare: 0.15,
    worms: 7,
    boulders: [
      [-1.3, 2, 0.42, 0.42],
      [1.5, 2.2, 0.55, 0.5],
    ],
    stalagmites: [
      [0.2, 1.4, 1.4, 0.3],
      [0.55, 1.75, 0.7, 0.18],
      [-2.4, 1.85, 0.55, 0.16],
    ],
  },
  {
    // Stays between -0.7 and -0.1, so this variant is lower than the base height along its whole
    // middle.
    h: (x) => -0.4 + 0.3 * Math.sin(1.6 * x),
    // A niche in the lower middle.
    z: (x, f) => -1.15 * gaussBump(x, 0.15, 0.95) * gaussBump(f, 0.22, 0.17) + 0.15 * Math.sin(2.9 * x),
    lip: (x) => -0.3 * gaussBump(x, 0.15, 1.2),
    flow: 0.7,
    bare: 0.5,
    worms: 3,
    boulders: [
      [-2.2, 2, 0.45, 0.4],
      [1.9, 2.15, 0.4, 0.36],
      [2.5, 2.65, 0.22, 0.2],
    ],
    stalagmites: [
      [-1.6, 1.9, 0.9, 0.22],
      [1.3, 1.7, 1.25, 0.26],
    ],
  },
];

const middle = (a: Point3, b: Point3): Point3 => lerpPoint(a, b, 0.5);
const columnX = (i: number): number => -CAVE_WALL_HALF_LENGTH + (2 * CAVE_WALL_HALF_LENGTH * i) / COLUMNS;
/**
 * The nearest column to x, the reverse of columnX: -2.1 gives 2.2 and so column 2. There is no
 * clamping, so x has to lie on the piece.
 */
const columnAt = (x: number): number =>
  Math.round(((x + CAVE_WALL_HALF_LENGTH) / (2 * CAVE_WALL_HALF_LENGTH)) * COLUMNS);
/** 1 over the middle, 0 where the next piece begins. */
const edge = (x: number): number => smoothstep(CAVE_WALL_HALF_LENGTH, 2.3, Math.abs(x));

/**
 * The shape of one piece, from which shell and decoration take their points. At the first and last
 * column edge is 0, so there face, back and ridge depend on the shared constants alone and are
 * equal for all variants. A new term must be multiplied by edge too, or gaps open between
 * neighbours.
 */
class WallShape {
  readonly profile: CaveWallProfile;
  readonly seed: number;

  constructor(readonly variant: number) {
    // The variant has to be 0, 1 or 2; the cast only quiets the type checker and checks nothing at
    // run time.
    this.profile = CAVE_WALL_PROFILES[variant] as CaveWallProfile;
    this.seed = 13 + 19 * variant;
  }

  height(x: number): number {
    return CAVE_WALL_HEIGHT + edge(x) * this.profile.h(x);
  }

  /**
   * Noise moved to lie around zero. Each use passes its own k, so that the bumps of face, lip,
   * back and ridge do not follow one another.
   */
  jitter(x: number, y: number, k: number): number {
    return valueNoise3(0.85 * x + this.seed + k, 0.55 * y, 3.1 * k) - 0.5;
  }

  face(i: number, r: number): Point3 {
    const x = columnX(i);
    const f = CAVE_WALL_ROWS[r] as number;
    // The foot goes below the ground so that no slit shows under the wall.
    const y = r ? this.height(x) * f : -0.15;
    // Rows up to 0.7 follow the profile's z alone and rows from 0.95 its lip. The row at 0.8 is a
    // mix with about 0.28 of the lip.
    const lip = smoothstep(0.72, 0.95, f);
    const below = this.profile.z(x, f) + 0.42 * this.jitter(x, y, 1);
    // The noise is taken at a fixed height of 3, so the rows of the lip move forward and back
    // together.
    const above = this.profile.lip(x) + 0.5 * this.jitter(x, 3, 5);
    return [x, y, (CAVE_WALL_DEPTHS[r] as number) + edge(x) * (below * (1 - lip) + above * lip)];
  }

  /**
   * Here f runs from 0 at the foot to 1 at the top, which lies 0.25 lower than the top of the
   * face.
   */
  back(i: number, f: number): Point3 {
    const x = columnX(i);
    const y = f ? (this.height(x) - 0.25) * f : -0.15;
    return [x, y, BACK + 0.3 * f + 0.4 * edge(x) * this.jitter(x, 5 * f, 7)];
  }

  /**
   * The highest line of the piece, between the front lip and the back, so the top slopes away to
   * both sides.
   */
  ridge(i: number): Point3 {
    const [x] = this.face(i, TOP_ROW);
    return [x, this.height(x) + 0.3 + 0.5 * edge(x) * this.jitter(x, 2, 4), 0.5];
  }
}

function facePainter(wall: WallShape): VertexPainter {
  const { seed, profile } = wall;
  const dark = new Color(stoneDark);
  const mid = new Color(stoneMid);
  const light = new Color(stoneLight);
  const top = new Color(stoneTop);
  const streak = new Color(dripLight);
  const thinStreak = new Color(dripMid);
  const dim = new Color(shadow);
  const damp = new Color(0x1c2a30);
  return (color, n, c) => {
    // Share of the local height, so the bands of colour follow the wall where it is higher or
    // lower. Each step below paints over the earlier ones, so their order matters.
    const up = c.y / wall.height(c.x);
    const s = valueNoise3(1.1 * c.x + seed, 0.9 * c.y, 2.7);
    color.lerpColors(dark, mid, clamp(0.5 + 1.4 * (s - 0.5), 0, 1));
    // Noise ten times finer across than upward gives long vertical runs.
    const runs = smoothstep(0.52, 0.7, valueNoise3(1.6 * c.x + seed, 0.16 * c.y, 1.3));
    // The runs fade out between 0.62 and 0.8 of the height, below the lip, and the profile's flow
    // scales them.
    color.lerp(runs > 0.5 ? streak : thinStreak, runs * profile.flow * (1 - smoothstep(0.62, 0.8, up)));
    color.lerp(top, 0.8 * smoothstep(0.25, 0.75, n.y));
    color.lerp(light, 0.6 * clamp(2.2 * (s - 0.62), 0, 1));
    if (n.y < -0.2) color.lerp(dim, 0.85 * smoothstep(-0.2, -0.7, n.y));
    if (up > 0.93 && n.y > -0.4) color.lerp(top, 0.55);
    // Comes last so that it darkens all tones near the ground: half damp at y = 0, none from 0.9
    // up.
    color.lerp(damp, 0.5 * smoothstep(0.9, 0, c.y));
  };
}

/** From one stone colour to another by noise at the face's place. */
function noiseTone(low: number, high: number, share: (c: Vector3) => number): VertexPainter {
  const [from, to] = [new Color(low), new Color(high)];
  return (color, _, c) => color.lerpColors(from, to, clamp(share(c), 0, 1));
}

/**
 * Closes one end of the shell with a flat sheet from face to back. It reuses the shell's own end
 * points, and side says which way it looks.
 */
function endWall(wall: WallShape, column: number, side: number): ShapePart[] {
  const toward: Point3 = [side, 0, 0];
  const sheet = latticeGeo(
    1,
    TOP_ROW,
    (k, r) => (k ? wall.back(column, CAVE_WALL_ROWS[r] as number) : wall.face(column, r)),
    toward,
  );
  // The sheet stops at the top row, so a triangle is needed to fill the space under the ridge.
  const gable: Triangle[] = [];
  pushFacingTri(gable, wall.face(column, TOP_ROW), wall.ridge(column), wall.back(column, 1), toward, true);
  return [shapePart(sheet, shadow), shapePart(trianglesGeometry(gable), shadow)];
}

function hull(wall: WallShape): PartList {
  const { seed } = wall;
  // A point behind the cell, from which latticeGeo takes the facing. From row 6 up the rock
  // overhangs and looks partly downward, so the point is raised by 1.2 to stay on the inner side.
  const away = (i: number, r: number): Point3 => {
    const [x, y] = middle(wall.face(i, r), wall.face(i + 1, r + 1));
    return [x, r >= 6 ? y + 1.2 : y, -1];
  };
  // Runs from the lip over the ridge to the back, through the very points where the other two
  // sheets end.
  const crest = (i: number, k: number): Point3 =>
    k === 0 ? wall.face(i, TOP_ROW) : k === 1 ? wall.ridge(i) : wall.back(i, 1);
  const stony = noiseTone(stoneDark, stoneLight, (c) => 1.3 * valueNoise3(1.3 * c.x + seed, 5.5, 1.3 * c.z) - 0.25);
  const rim = new Color(stoneTop);
  const crestPaint: VertexPainter = (color, n, c) => {
    stony(color, n, c);
    // The lip lies near z = 3.1 and the ridge at 0.5, so only the front part gets the light rim.
    if (c.z > 2.2) color.lerp(rim, 0.5);
  };
  const backPaint = noiseTone(shadow, stoneMid, (c) => 0.9 * valueNoise3(0.9 * c.x + seed, 1.2 * c.y, 9.1));
  return [
    { geo: latticeGeo(COLUMNS, TOP_ROW, (i, r) => wall.face(i, r), away), color: stoneMid, paint: facePainter(wall) },
    { geo: latticeGeo(COLUMNS, 2, crest, [0, 1, 0]), color: stoneMid, paint: crestPaint },
    { geo: latticeGeo(COLUMNS, 2, (i, k) => wall.back(i, k / 2), [0, 0, -1]), color: stoneDark, paint: backPaint },
    endWall(wall, 0, -1),
    endWall(wall, COLUMNS, 1),
  ];
}

function hangingStones(rng: Rng, wall: WallShape): ShapePart[] {
  const parts: ShapePart[] = [];
  for (let i = 0; i < COLUMNS; i++) {
    const [x, y, z] = middle(wall.face(i, 8), wall.face(i + 1, 8));
    // Skips the cells nearest the ends, where a stone could stick into the next piece. The end
    // test comes first, so those cells use up no random value.
    if (edge(x) < 0.5 || rng() < 0.3) continue;
    const at: Point3 = [x + rng.range(-0.1, 0.1), y + 0.05, z - 0.25];
    parts.push(stalactitePart(rng, at, rng.range(0.6, 1.7), rng.range(0.12, 0.2)));
  }
  // A second, sparser set of smaller stones, one row lower and further back under the overhang.
  for (let i = 1; i < COLUMNS - 1; i += 2) {
    const [x, y, z] = middle(wall.face(i, 7), wall.face(i + 1, 7));
    if (edge(x) < 0.7 || rng() < wall.profile.bare) continue;
    parts.push(stalactitePart(rng, [x, y + 0.05, z - 0.15], rng.range(0.4, 0.9), 0.11));
  }
  return parts;
}

/** Still at its top, swaying at its end. */
function glowWormThread(rng: Rng, top: Point3, length: number): PartList {
  const color = 0xbff6ff;
  const end: Point3 = [top[0] + rng.range(-0.05, 0.05), top[1] - length, top[2] + rng.range(-0.05, 0.05)];
  // The thread's sway grows from 0 to 0.45, so at 0.6 of its length about 0.27 is due; the bead's
  // 0.3 keeps it close to the thread.
  const bead = { glow: 1, wind: 0.3 };
  return [
    cylSpan(top, end, 0.012, color, { seg: 3, to: 0x5fa8c8, glow: 0.7, wind: [0, 0.45] }),
    shapePart(facetGeo(0.055), 0xf0ffff, end, undefined, { scale: [1, 1.5, 1], glow: 1, wind: 0.45 }),
    length > 1.2 && shapePart(facetGeo(0.035), 0xd8fbff, lerpPoint(top, end, 0.6), undefined, bead),
  ];
}

function glowWorms(rng: Rng, wall: WallShape): PartList[] {
  const { worms } = wall.profile;
  return Array.from({ length: worms }, (_, k) => {
    // Each thread gets its own slot and keeps to the middle of it, so threads never bunch up. With
    // four, a slot is 1.05 wide and the first x lies between -1.89 and -1.26.
    const x = -2.1 + (4.2 * (k + rng.range(0.2, 0.8))) / worms;
    const [, y, z] = wall.face(columnAt(x), 8);
    return glowWormThread(rng, [x, y - 0.05, z - 0.55], rng.range(1.2, 3.2));
  });
}

/** Three crystals that grow out of the face, with a bright heart. */
function wallCrystals(rng: Rng, wall: WallShape, i: number, r: number, s: number, palette: CrystalPalette): PartList {
  const [x, y, z] = middle(wall.face(i, r), wall.face(i + 1, r));
  const crystals = [-1, 0, 1].map((j) => {
    const a = 0.55 * j + rng.range(-0.2, 0.2);
    // The foot is set 0.15 into the rock to hide the crystal's lower end.
    const foot: Point3 = [x + 0.15 * s * j, y + rng.range(-0.1, 0.1), z - 0.15];
    const tip: Point3 = [x + 0.7 * s * Math.sin(a), y + s * rng.range(0.3, 0.6), z + 0.75 * s];
    return crystalPart(foot, tip, 0.13 * s * (j ? 1 : 1.3), palette, { n: 5, glow: 0.5 });
  });
  return [crystals, crystalCorePart([x, y, z - 0.1], [x + 0.05, y + 0.35 * s, z + 0.5 * s], 0.08 * s, palette)];
}

const SEEP_PATH = [
  [1, 1],
  [3, 2],
  [5, 3],
  [7, 3],
  [9, 4],
  [11, 5],
  [13, 5],
] as const;

/** A glowing vein that seeps out of the rock. */
function seep(wall: WallShape): ShapePart {
  // Lifted 0.06 off the face, since the ribbon runs straight between points two columns apart and
  // the rock may bulge there.
  const path = SEEP_PATH.map(([i, r]): Point3 => {
    const [x, y, z] = wall.face(i, r);
    return [x, y, z + 0.06];
  });
  const triangles: Triangle[] = [];
  const beside = ([x, y, z]: Point3, dy: number): Point3 => [x, y + dy, z];
  for (let i = 0; i + 1 < path.length; i++) {
    const [p, q] = [path[i], path[i + 1]] as [Point3, Point3];
    // Two triangles make one stretch of the ribbon, 0.18 high. Both get the same facing, whatever
    // the slope of the path.
    pushFacingTri(triangles, beside(p, -0.09), beside(p, 0.09), beside(q, 0.09), [0, 0, 1], true);
    pushFacingTri(triangles, beside(p, -0.09), beside(q, 0.09), beside(q, -0.09), [0, 0, 1], true);
  }
  return { geo: trianglesGeometry(triangles), color: 0xe0fcff, to: 0x5fd8f0, glow: 1 };
}

/** What grows in the niche. */
function nicheMushrooms(rng: Rng, wall: WallShape): PartList {
  // Column 7 is the middle of the piece, so the group follows the niche's depth and stands in
  // front of the rock.
  const z = wall.face(7, 1)[2];
  return [
    glowMushroom(rng, -0.3, z + 0.3, 0.55, 0.22),
    glowMushroom(rng, 0.25, z + 0.45, 0.4, 0.17),
    glowMushroom(rng, 0.6, z + 0.2, 0.7, 0.26),
    glowMushroom(rng, -0.75, z + 0.5, 0.3, 0.13),
    shapePart(floorPatchGeo(rng, 1.1, 0.55, 8, 0.3, 0.02), 0x4fd8a0, [0.1, 0, z + 0.45], undefined, { glow: 0.45 }),
  ];
}

/**
 * The branches fit the profiles: the mushrooms need the niche of variant 2.
 */
function wallGlow(rng: Rng, wall: WallShape): PartList {
  const group = (i: number, r: number, s: number, palette: CrystalPalette): PartList =>
    wallCrystals(rng, wall, i, r, s, palette);
  if (wall.variant === 0) return [group(3, 2, 1.1, camgobegi), group(10, 4, 0.9, mor)];
  if (wall.variant === 1)
    return [seep(wall), group(4, 2, 1, camgobegi), group(9, 4, 1.15, camgobegi), group(12, 5, 0.7, mor)];
  return [nicheMushrooms(rng, wall), group(12, 3, 0.8, kehribar)];
}

/** Scree that the wall stands in. */
function apron(wall: WallShape): ShapePart {
  // The inner edge lies 0.12 behind the wall's foot and the outer one just below ground, so
  // neither shows a gap. At the ends w is 0.5 in all variants, which puts the inner edge at 0.42 +
  // 0.175 = 0.595 and lets the scree run on into the next piece.
  const row = (i: number, k: number): Point3 => {
    const [x, , z] = wall.face(i, 0);
    const w = 0.5 + 0.8 * edge(x) * wall.jitter(x, 1, 5);
    return k ? [x, -0.04, z + 0.7 + 0.5 * w] : [x, 0.42 + 0.35 * w, z - 0.12];
  };
  const paint = caveRockPainter(wall.seed + 3, { cap: 0.15, light: stoneMid, moss: 0.35, mossTop: 2 });
  return { geo: latticeGeo(COLUMNS, 1, row, [0, 0.6, 1]), color: stoneMid, paint };
}

/**
 * One WallShape serves all builders. The list is evaluated in order and several entries draw from
 * the same generator, so moving or adding one changes the look of those after it.
 */
export function caveWall(rng: Rng, variant: number): PartList {
  const wall = new WallShape(variant);
  const { boulders, stalagmites } = wall.profile;
  return [
    hull(wall),
    hangingStones(rng, wall),
    glowWorms(rng, wall),
    wallGlow(rng, wall),
    apron(wall),
    boulders.map(([x, z, sx, sy]) =>
      caveRockPart(rng, sx, sy, 0.85 * sx, [x, 0.3 * sy, z], { paint: { cap: 0.9, flow: 0.5 } }),
    ),
    stalagmites.map(([x, z, height, radius]) => stalagmitePart(rng, x, z, height, radius)),
  ];
}

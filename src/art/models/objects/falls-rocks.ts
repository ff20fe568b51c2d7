/*
 * Builds mossy boulder piles, tall rock towers and stepping stones as lists of shape parts. A
 * tower starts as a stack of rings whose sudden narrowing forms ledges; the column hands back its
 * top and a way to find points on those ledges, and the plants are placed through these, so they
 * follow the random shape of the rock. Boulders and stepping stones use fixed plant positions
 * instead, matched by hand to their sizes. One generator is passed through every builder, so
 * adding, removing or reordering random draws alters whatever is built later.
 */
import type { BufferGeometry } from 'three';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import { boulderGeometry, flatDisc, noisyRock, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { cylSpan, limbChain } from '../shapes/parts';
import {
  FALLS_BARK,
  FALLS_BARK_DARK,
  FALLS_FOAM,
  FALLS_LEAF,
  FALLS_LEAF_DARK,
  FALLS_MOSS_LIGHT,
  FALLS_ROCK_LIGHT,
  fallsRockPainter,
  flowerColor,
  frondGeometry,
  grassTuft,
  hangingVine,
  mossBoulder,
  smallFlower,
  yawPitchQuat,
} from './falls-kit';

/** Boulders, rock towers and stepping stones. */

interface PileStone {
  readonly at: Point3;
  readonly size: Point3;
  readonly rough?: number;
  readonly detail?: number;
  readonly flatTop?: number;
}

const BOULDER_PILES: readonly (readonly PileStone[])[] = [
  [
    { at: [0, 0.72, 0], size: [1.08, 1, 0.98], detail: 3 },
    { at: [0.95, 0.24, 0.55], size: [0.48, 0.42, 0.44], detail: 1 },
  ],
  [
    { at: [-0.35, 0.6, -0.05], size: [0.9, 0.82, 0.86] },
    { at: [0.6, 0.85, 0.15], size: [0.62, 1.15, 0.6], rough: 0.24, flatTop: 0.6 },
    { at: [0.1, 0.18, 0.9], size: [0.36, 0.3, 0.34], detail: 1 },
  ],
  [
    { at: [0, 0.4, 0], size: [1.25, 0.62, 1], flatTop: 0.25 },
    { at: [-0.4, 0.92, -0.2], size: [0.55, 0.5, 0.5], detail: 1 },
    { at: [1.1, 0.14, 0.75], size: [0.3, 0.26, 0.3], detail: 1 },
    { at: [-1.15, 0.1, 0.7], size: [0.24, 0.2, 0.24], detail: 1 },
  ],
];

/** Its moss reaches further down on the far side. */
function pileStone(rng: Rng, { at, size, rough = 0.2, detail = 2, flatTop = 0.85 }: PileStone): ShapePart {
  // The draws run in a fixed order: shape, yaw, paint seed, then the two tilts.
  const [sx, sy, sz] = size;
  const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail, flatTop, freq: 1.1 });
  const yaw = rng.range(0, 6);
  const seed = rng.range(0, 50);
  const tiltX = rng.range(-0.6, 0.6);
  const tiltZ = rng.range(-0.7, -0.25);
  // The cap height includes the stone's own y, so it is measured in the object's space: a stone at
  // 0.72 with a size of 1 gets its cap at 1.62.
  const paint = fallsRockPainter(seed, { moss: 0.3, wetTo: 0.5, cap: at[1] + 0.9 * sy, capTilt: [tiltX, tiltZ] });
  return { geo, color: FALLS_ROCK_LIGHT, pos: at, rot: [0, yaw, 0], paint };
}

/**
 * Variants 0, 1 and 2 each have a pile, and any number but 0 and 1 takes the last planting. The
 * plant coordinates belong to the sizes in BOULDER_PILES, so resizing a stone means moving its
 * plants as well.
 */
export function fallsBoulder(rng: Rng, variant: number): PartList {
  const stones = BOULDER_PILES[variant]?.map((stone) => pileStone(rng, stone));
  if (variant === 0)
    return [
      stones,
      grassTuft(rng, [-0.35, 1.52, 0.2], 6, 0.5, { w: 0.34 }),
      smallFlower([0.3, 1.66, -0.15], 0.12, flowerColor(0)),
      smallFlower([0.5, 1.58, 0.2], 0.1, flowerColor(3)),
      grassTuft(rng, [-0.95, 0, 0.6], 5, 0.45),
    ];
  if (variant === 1)
    return [
      stones,
      grassTuft(rng, [0.6, 1.85, 0.15], 6, 0.46, { w: 0.34 }),
      hangingVine(rng, [0.62, 1.7, 0.72], 0.8, { out: 0.12, w: 0.18 }),
      hangingVine(rng, [1.12, 1.55, 0.3], 0.7, { out: 0.1, w: 0.16 }),
      smallFlower([-0.5, 1.33, 0.1], 0.12, flowerColor(1)),
    ];
  return [
    stones,
    grassTuft(rng, [0.5, 0.74, 0.25], 7, 0.5, { w: 0.3, color: 0xb4ec7c }),
    smallFlower([0.15, 0.82, 0.55], 0.11, flowerColor(2)),
    smallFlower([-0.2, 1.4, -0.15], 0.1, flowerColor(0)),
  ];
}

interface ColumnOptions {
  readonly n?: number;
  /** How far the top stands off the foot. */
  readonly lean?: readonly [x: number, z: number];
  /** Shares of the height where a ledge runs around it. */
  readonly steps?: readonly number[];
}

interface RockColumn {
  readonly geo: BufferGeometry;
  readonly top: Point3;
  readonly topR: number;
  /** On a ledge: 0 at the wall behind it, 1 at its rim. */
  readonly ledge: (step: number, angle: number, fraction?: number) => Point3;
}

/**
 * The steps must rise and stay between 0.06 and 0.985, the shares used by the fixed rings around
 * them; otherwise the rings would fold back over each other. Giving a lean skips its two random
 * draws and so shifts the ones that follow.
 */
function rockColumnGeometry(rng: Rng, height: number, radius: number, opts: ColumnOptions = {}): RockColumn {
  const { n = 8, steps = [0.34, 0.62, 0.84] } = opts;
  const c = rng.range(0, 90);
  const lean = opts.lean ?? [rng.range(-0.5, 0.5), rng.range(-0.4, 0.4)];
  // Each ring is a share of the height and a multiple of the radius. The first lies below the
  // ground and is widened to 1.28, so the foot spreads and no gap shows beneath it.
  const rings: [share: number, size: number][] = [
    [-0.05, 1.28],
    [0.06, 1],
  ];
  const bulges: number[] = [];
  let under = 0.06;
  let size = 1;
  for (const step of steps) {
    // A narrower waist halfway up from the last ledge makes the rock swell again towards the next
    // rim.
    rings.push([(under + step) / 2, size * rng.range(0.84, 0.98)]);
    // Taken before the push, so it is the index of the rim ring, and the ring after it is the wall
    // behind the ledge. With three steps the rims are rings 3, 6 and 9.
    bulges.push(rings.length);
    rings.push([step, size * rng.range(1, 1.14)]);
    size *= rng.range(0.68, 0.8);
    // Only 0.004 of the height above the rim but 20 to 32% narrower, so the surface between the
    // two is almost level: the ledge. On a column 8.6 high it rises by about 0.03.
    rings.push([step + 0.004, size]);
    under = step;
  }
  rings.push([(under + 1) / 2, 1.05 * size], [0.985, 0.72 * size]);
  const points = rings.map(([share, wide]) =>
    Array.from({ length: n }, (_, j): Point3 => {
      const angle = (Math.PI * 2 * j) / n;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const y = share * height;
      // The noise is sampled on a circle, so the outline closes on itself without a seam, and c
      // moves that circle to give each column its own shape.
      const out = radius * wide * (1 + 0.55 * (valueNoise3(1.3 * cos + c, 0.45 * y, 1.3 * sin - c) - 0.5));
      // The lean grows with the square of the height, so the column bends rather than tilts:
      // halfway up it has moved only a quarter of the way, and the foot hardly at all.
      return [lean[0] * share * share + cos * out, y, lean[1] * share * share + sin * out];
    }),
  );
  // The modulo lets callers ask for j + 1 on the last facet and get the first point again.
  const at = (ring: number, j: number): Point3 => (points[ring] as Point3[])[j % n] as Point3;
  const last = rings.length - 1;
  const top: Point3 = [lean[0] * 0.985 ** 2, height, lean[1] * 0.985 ** 2];
  const triangles: Triangle[] = [];
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < last; i++) {
      const [p, q, r, s] = [at(i, j), at(i, j + 1), at(i + 1, j + 1), at(i + 1, j)];
      // Alternating the diagonal like a chessboard keeps the facets from forming one continuous
      // spiral. Both branches wind their triangles the same way round, which has to stay so for
      // the faces to point to the same side.
      if ((i + j) % 2) triangles.push([p, r, q], [p, s, r]);
      else triangles.push([p, s, q], [q, s, r]);
    }
    triangles.push([top, at(last, j + 1), at(last, j)]);
  }
  const around = (ring: number, angle: number): Point3 => {
    // Brings any angle, negative ones included, into one turn: -π/2 gives -0.25, then 0.75, which
    // is point 6 of 8.
    const turn = (((angle / (Math.PI * 2)) % 1) + 1) % 1;
    const j = Math.floor(turn * n);
    // Interpolates along the straight edge between two ring points, so the result lies on the
    // faceted rock and not on an ideal circle.
    return lerpPoint(at(ring, j), at(ring, j + 1), turn * n - j);
  };
  const ledge = (step: number, angle: number, fraction = 0.6): Point3 => {
    // The step counts ledges from 0 at the bottom and must be less than the number of steps the
    // column was built with.
    const bulge = bulges[step] as number;
    const rim = around(bulge, angle);
    const [x, , z] = lerpPoint(around(bulge + 1, angle), rim, fraction);
    // Takes the rim's height for every fraction, so whatever stands on one ledge at one angle has
    // the same base height. Fractions above 1 reach out past the rim.
    return [x, rim[1], z];
  };
  return { geo: trianglesGeometry(triangles), top, topR: radius * 0.72 * size, ledge };
}

/** A column where it stands: the part, and its places in the object's own space. */
function standingColumn(
  rng: Rng,
  x: number,
  z: number,
  height: number,
  radius: number,
  opts: ColumnOptions,
): Omit<RockColumn, 'geo'> & { readonly part: ShapePart } {
  const { geo, top, topR, ledge } = rockColumnGeometry(rng, height, radius, opts);
  // The cap is given in the column's own height, which matches the object's space because columns
  // stand at y = 0.
  const paint = fallsRockPainter(rng.range(0, 50), { moss: 0.95, wetTo: 1.8, cap: 0.96 * height });
  return {
    part: { geo, color: FALLS_ROCK_LIGHT, pos: [x, 0, z], paint },
    top: moved(top, x, 0, z),
    topR,
    // An omitted fraction is passed on as undefined, so the default of 0.6 in rockColumnGeometry
    // still applies.
    ledge: (step, angle, fraction) => moved(ledge(step, angle, fraction), x, 0, z),
  };
}

function crownBush(rng: Rng, pos: Point3, radius: number, seed: number): ShapePart {
  const geo = noisyRock(radius, rng, { jitter: 0.24, squash: 0.45 });
  const paint = gradientPainter(0x1f6f40, 0x8fdc68, seed);
  return { geo, color: FALLS_LEAF, pos, rot: [0, rng.range(0, 6), 0], wind: 0.45, paint };
}

/**
 * The angle is in radians, with 0 towards +x and π/2 towards +z, as in the column's rings.
 */
type ShelfPlace = readonly [step: number, angle: number, flower?: number];

function shelfDress(rng: Rng, column: Pick<RockColumn, 'ledge'>, places: readonly ShelfPlace[]): PartList[] {
  return places.map(([step, angle, flower]) => {
    const shelf = column.ledge(step, angle, 0.75);
    const dir = [Math.cos(angle), Math.sin(angle)] as const;
    // Sunk by 0.03 so the tuft's base does not float where the ledge is uneven.
    const tuft = grassTuft(rng, moved(shelf, 0, -0.03, 0), 5, 0.6, { w: 0.34 });
    // At 1.02 the vine starts just outside the rim and can hang clear of the rock, in the outward
    // direction dir.
    const rim = moved(column.ledge(step, angle, 1.02), 0, -0.02, 0);
    const vine = hangingVine(rng, rim, rng.range(0.9, 1.6), { dir, out: 0.18, w: 0.2, leaves: 1 });
    // Compared with undefined because 0 is a valid flower colour. Flowers draw nothing from rng,
    // so adding one leaves the other plants unchanged.
    if (flower === undefined) return [tuft, vine];
    return [tuft, vine, smallFlower(moved(shelf, 0.1 * dir[0], 0.2, 0.1 * dir[1]), 0.14, flowerColor(flower))];
  });
}

/**
 * Hangs five vines around the top edge. The callers' step of about 1.26 is a fifth of a turn,
 * which spreads them evenly. The drop lowers them from the peak to the last ring: on the tower 8.6
 * high that ring lies 0.015 * 8.6 = 0.129 down, and the drop is 0.12.
 */
function rimVines(
  rng: Rng,
  { top, topR }: Pick<RockColumn, 'top' | 'topR'>,
  { start, step, drop, longest, w }: Record<'start' | 'step' | 'drop' | 'longest' | 'w', number>,
): PartList[] {
  return [0, 1, 2, 3, 4].map((k) => {
    const dir = [Math.cos(start + step * k), Math.sin(start + step * k)] as const;
    const rim = moved(top, 0.95 * topR * dir[0], -drop, 0.95 * topR * dir[1]);
    return hangingVine(rng, rim, rng.range(longest / 2, longest), { dir, out: 0.15, w });
  });
}

function crownedTower(rng: Rng): PartList {
  const column = standingColumn(rng, 0, 0, 8.6, 1.3, { lean: [0.45, -0.3] });
  const { top } = column;
  const fork = moved(top, 0.25, 0.8, 0.1);
  const bend = moved(top, 0.85, 1.35, 0.3);
  const tip = moved(top, 1.45, 1.6, 0.35);
  // The trunk starts 0.3 below the top so that its foot is buried in the rock. The branch points
  // are offsets from the column's top, so the tree follows changes in height and lean.
  const trunk = [moved(top, 0, -0.3, 0), fork, bend, tip];
  const twig = moved(top, -0.5, 1.35, -0.3);
  return [
    column.part,
    limbChain(trunk, 0.17, 0.06, FALLS_BARK, { to: FALLS_BARK_DARK, seg: 5 }),
    cylSpan(fork, twig, 0.07, FALLS_BARK_DARK, { seg: 4, r1: 0.03 }),
    crownBush(rng, moved(tip, 0.1, 0.25, 0), 1, 1),
    crownBush(rng, moved(top, -0.55, 1.6, -0.35), 0.8, 4),
    crownBush(rng, moved(bend, -0.1, 0.75, 0.4), 0.7, 7),
    rimVines(rng, column, { start: 0.4, step: 1.26, drop: 0.12, longest: 2, w: 0.22 }),
    shelfDress(rng, column, [
      [2, 1.2, 0],
      [2, 3.9],
      [1, 0.3, 1],
      [1, 2.3],
      [1, 4.6],
      [0, 1.6, 2],
      [0, 3.4],
      [0, 5.5],
    ]),
    {
      geo: noisyRock(0.55, rng, { jitter: 0.25, squash: 0.7 }),
      color: FALLS_LEAF,
      pos: moved(column.ledge(1, 5.6, 0.6), 0, 0.3, 0),
      wind: 0.4,
      paint: gradientPainter(FALLS_LEAF_DARK, FALLS_LEAF, 3),
    },
    mossBoulder(rng, 0.6, [1.25, 0.3, 1], { paint: { wetTo: 0.8 } }),
    mossBoulder(rng, 0.38, [-1.4, 0.16, 0.7], { paint: { wetTo: 0.6 } }),
  ];
}

function twinTowers(rng: Rng): PartList {
  const tall = standingColumn(rng, -0.5, -0.15, 6.9, 1.05, { steps: [0.4, 0.7, 0.88], lean: [-0.3, 0.2] });
  // Only two steps here, so the places given to shelfDress for this column may use ledges 0 and 1
  // but not 2.
  const short = standingColumn(rng, 0.9, 0.4, 4.4, 0.78, { steps: [0.45, 0.8], lean: [0.35, 0.25] });
  return [
    tall.part,
    short.part,
    crownBush(rng, moved(tall.top, 0, 0.25, 0), 0.95, 2),
    crownBush(rng, moved(tall.top, 0.5, 0.75, -0.2), 0.6, 5),
    [0, 1, 2, 3, 4, 5].map((k): ShapePart => {
      // Six fronds, 1.05 radians apart, make one full turn; every second one gets a different
      // pitch and colour.
      const odd = k % 2 === 1;
      return {
        geo: frondGeometry(rng.range(1.2, 1.5), 0.6, 4),
        color: odd ? FALLS_LEAF : 0x6cc866,
        to: FALLS_LEAF_DARK,
        pos: moved(short.top, 0, 0.25, 0),
        quat: yawPitchQuat(1.05 * k + 0.3, odd ? 0.75 : 0.3),
        wind: 0.5,
      };
    }),
    rimVines(rng, tall, { start: 0.9, step: 1.3, drop: 0.1, longest: 2.4, w: 0.24 }),
    shelfDress(rng, tall, [
      [2, 1, 1],
      [2, 4.2],
      [1, 2.2, 0],
      [1, 4],
      [0, 2.9],
      [0, 4.6, 3],
    ]),
    shelfDress(rng, short, [
      [1, 0.3],
      [1, 5.4, 2],
      [0, 5.9, 0],
    ]),
    mossBoulder(rng, 0.5, [-1.5, 0.24, 0.9], { paint: { wetTo: 0.8 } }),
    mossBoulder(rng, 0.34, [1.6, 0.14, -0.5], { paint: { wetTo: 0.6 } }),
  ];
}

/**
 * Any variant other than 0 gives the twin towers.
 */
export function rockTower(rng: Rng, variant: number): PartList {
  return variant === 0 ? crownedTower(rng) : twinTowers(rng);
}

/** A flat stone, and the foam where the water, at y = 0, meets it. */
function steppingStoneGeometry(
  rng: Rng,
  radius: number,
  top: number,
  depth: number,
  n = 8,
): Record<'stone' | 'foam', BufferGeometry> {
  const c = rng.range(0, 60);
  // The noise depends on the angle alone, not on share or y, so every ring is the same outline at
  // another scale. That is what lets the foam follow the stone's edge.
  const at = (j: number, share: number, y: number): Point3 => {
    const angle = (Math.PI * 2 * j) / n;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const out = radius * share * (0.82 + 0.4 * valueNoise3(1.4 * cos + c, 3.3, 1.4 * sin - c));
    return [cos * out, y, sin * out];
  };
  // The stone widens from the top plate down to its foot below the water. The second ring has to
  // stay above the foam at y = 0.012, so top should not go under about 0.082.
  const rings: readonly (readonly [share: number, y: number])[] = [
    [0.8, top],
    [1, top - 0.07],
    [1.06, -0.12],
    [1.22, -depth],
  ];
  const stone: Triangle[] = [];
  const foam: Triangle[] = [];
  for (let j = 0; j < n; j++) {
    stone.push([[0, top + 0.015, 0], at(j + 1, 0.8, top), at(j, 0.8, top)]);
    for (let i = 0; i < 3; i++) {
      const [upper, lower] = [rings[i], rings[i + 1]] as [(typeof rings)[0], (typeof rings)[0]];
      stone.push(
        [at(j, ...lower), at(j + 1, ...upper), at(j + 1, ...lower)],
        [at(j, ...lower), at(j, ...upper), at(j + 1, ...upper)],
      );
    }
    // The outer edge zigzags between 1.1 and 1.23. The count n must be even, so that point n gets
    // the same share as point 0 and the foam closes.
    const outer = (k: number): Point3 => at(k, k % 2 ? 1.23 : 1.1, 0.012);
    // The foam starts at share 1, slightly inside the stone at that height: with top = 0.15 the
    // stone is about 1.02 wide there, so no gap shows between them.
    const [inner, next] = [at(j, 1, 0.012), at(j + 1, 1, 0.012)];
    foam.push([inner, outer(j + 1), outer(j)], [inner, next, outer(j + 1)]);
  }
  return { stone: trianglesGeometry(stone), foam: trianglesGeometry(foam) };
}

/**
 * Stone and foam share one position, because both outlines are built around the same centre.
 */
function steppingStone(rng: Rng, x: number, z: number, radius: number, top: number, moss: number): ShapePart[] {
  const { stone, foam } = steppingStoneGeometry(rng, radius, top, 0.95);
  const paint = fallsRockPainter(rng.range(0, 50), { moss, wetTo: 0.1, light: 0xc6d2c8 });
  return [
    { geo: stone, color: FALLS_ROCK_LIGHT, pos: [x, 0, z], paint },
    { geo: foam, color: FALLS_FOAM, pos: [x, 0, z], glow: 0.12 },
  ];
}

export function steppingStones(rng: Rng, variant: number): PartList {
  // The moss disc sits 0.007 above the stone's raised centre (0.15 + 0.015 = 0.165 against 0.172),
  // which keeps the two surfaces from flickering; variant 1 keeps the same distance. Raising a
  // stone means raising its disc.
  if (variant === 0)
    return [
      steppingStone(rng, 0, 0, 0.78, 0.15, 0.3),
      { geo: flatDisc(0.3, 6, 0, rng), color: FALLS_MOSS_LIGHT, pos: [-0.2, 0.172, 0.12] },
    ];
  if (variant === 1)
    return [
      steppingStone(rng, -0.45, 0.1, 0.52, 0.13, 0.2),
      steppingStone(rng, 0.52, -0.18, 0.42, 0.1, 0.45),
      { geo: flatDisc(0.2, 6, 0, rng), color: FALLS_MOSS_LIGHT, pos: [-0.5, 0.152, 0] },
    ];
  return [
    steppingStone(rng, 0.1, 0.05, 0.7, 0.1, 0.2),
    {
      geo: boulderGeometry(rng, { sx: 0.5, sy: 0.55, sz: 0.46, rough: 0.24 }),
      color: FALLS_ROCK_LIGHT,
      pos: [-0.05, 0.3, -0.05],
      paint: fallsRockPainter(7, { moss: 0.3, wetTo: 0.12, cap: 0.72, capTilt: [0.3, -0.4] }),
    },
    grassTuft(rng, [0, 0.66, 0], 5, 0.36, { w: 0.34 }),
    smallFlower([0.2, 0.62, 0.22], 0.09, flowerColor(0)),
  ];
}

/*
 * Builds one merged shape for a straight piece of wall that runs along x, with 0 in its middle and
 * its outer face towards -z. The length, stage and rank are first gathered into one record, from
 * which the builders below take what they need. Foot, stone courses and faces are there at each
 * stage; the top is whole before stage 2 and broken from then on, cracks begin at stage 1, and
 * from stage 3 a breach splits the wall into two spans. Details vary by hashes of their index and
 * sometimes the length, so equal arguments give an equal wall.
 */
import { mixColor } from '../../../art/models/buildings/kit/color';
import { boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { joinParts, SIDES } from '../../../art/models/kit';
import { touch } from '../../../settings/gfx';
import { sineHash as H, tintJitter } from './chance';
import {
  BLACK,
  block,
  COBBLE,
  crackSegment,
  EARTH,
  fallen,
  GOLD,
  MOSS,
  merlon,
  mound,
  type Part,
  profilePrism,
  RUBBLE,
  SOIL,
  stainPatch,
  stoneTint,
  TRIM,
  times,
  WOOD,
  WOOD_DARK,
} from './masonry';
import { inStone, type WallRank } from './rank';

/** A run of wall, one to five cells long. */

const BERM = [
  [0.5, -0.05],
  [0.98, -0.05],
  [0.5, 0.2],
] as const;
/** Outward it slopes, so that ladders find no hold. */
const FOOTING = [
  [-0.7, -0.05],
  [0.55, -0.05],
  [0.55, 0.18],
  [0.45, 0.3],
  [-0.45, 0.68],
  [-0.7, 0.12],
] as const;

/**
 * A stretch along x, measured from the middle of the wall.
 */
type Span = readonly [from: number, to: number];

/** What all of a wall's pieces need to know: its length, its stage, and the breach in its middle. */
interface Wall {
  /**
   * The `id` of the rank, not the rank itself.
   */
  readonly rank: number;
  readonly cloth: number;
  /**
   * Length in cells. It has to be a whole number, as it also counts trunks, pillars and merlons.
   */
  readonly L: number;
  readonly s: number;
  readonly half: number;
  /**
   * Width of the breach, 0 as long as the wall holds.
   */
  readonly gap: number;
  /**
   * What still stands: one span, or one on each side of the breach. Foot and courses are cut to
   * these, while single details ask `inGap`.
   */
  readonly spans: readonly Span[];
}
/**
 * The test for `gap > 0` matters: in a whole wall of odd length the middle cell has x = 0, which
 * the margin of 0.05 alone would count as lying in a breach.
 */
const inGap = ({ gap }: Wall, x: number): boolean => gap > 0 && Math.abs(x) < gap / 2 + 0.05;

function base({ spans }: Wall): Part[] {
  // Both slopes of soil come from one profile whose z is mirrored. The footing is not mirrored,
  // since its long slope belongs to the outer side.
  return spans.flatMap(([from, to]) => {
    const [w, m] = [to - from, (from + to) / 2];
    return [
      ...SIDES.map((side) =>
        profilePrism(
          BERM.map(([z, y]) => [side * z, y] as const),
          w,
          SOIL,
          DETAIL_MAT.SOIL,
          m,
        ),
      ),
      profilePrism(FOOTING, w, mixColor(EARTH, MOSS, 0.22), DETAIL_MAT.FIELD, m),
      block(w, 0.05, 0.07, TRIM, [m, 0.66, -0.47]),
    ];
  });
}

function courses({ L, s, half, spans }: Wall): Part[] {
  // A whole wall ends at 1.56, the top of the third course. A broken one ends between 1.16 and
  // 1.46, which is above the second course's 1.14, so just the third gets ragged.
  const topOf = (n: number): number => (s < 2 ? 1.56 : 1.16 + 0.3 * H(n, L + 3));
  const parts: Part[] = [];
  for (let c = 0; c < 3; c++) {
    const y0 = 0.3 + 0.42 * c;
    // Odd courses are shifted by half a block, so they need one more block on the left. With L = 3
    // block -1 reaches from -2 to -1 and is cut to -1.5 to -1. In even courses it falls outside
    // the wall and is dropped.
    for (let n = -1; n <= L; n++) {
      const top = Math.min(y0 + 0.42, topOf(3 * n + c));
      // Slabs of 0.03 or less are left out, which opens a full notch here and there.
      if (top <= y0 + 0.03) continue;
      const tone = stoneTint(7 * c + 3 * n + 1, 0.055);
      const color = c === 0 ? mixColor(tone, MOSS, 0.16) : tone;
      const start = n - half + (c % 2 ? 0.5 : 0);
      for (const [from, to] of spans) {
        // Cuts the block to the span. With L = 3 and a breach of 0.95, a block from -1 to 0 keeps
        // -1 to -0.475 on the left and nothing on the right.
        const [x0, x1] = [Math.max(from, start), Math.min(to, start + 1)];
        if (x1 - x0 > 0.02) parts.push(block(x1 - x0, top - y0, 0.9, color, [(x0 + x1) / 2, (y0 + top) / 2, 0]));
      }
    }
  }
  return parts;
}

/** Loopholes on both faces, and weather stains. */
function faces(wall: Wall): Part[] {
  return times(wall.L, (i) => {
    const x = i + 0.5 - wall.half;
    if (inGap(wall, x)) return [];
    const holes = [
      boxAt(0.07, 0.07, 0.012, BLACK, x + 0.18, 1, -0.456),
      boxAt(0.07, 0.07, 0.012, BLACK, x - 0.2, 1, 0.456),
    ];
    // Touch devices do without the stains, which saves one block for each cell.
    if (touch) return holes;
    const width = 0.24 + 0.2 * H(i, 5);
    const tone = tintJitter(H(i, 9) > 0.5 ? TRIM : EARTH, i + 40, 0.05);
    // The shift shrinks as the stain widens, so its edges stay within 0.45 of the cell's middle
    // and never cross into the next cell.
    const at = [x + (H(i, 6) - 0.5) * (0.9 - width), 0.5 + 0.55 * H(i, 8), -0.456] as const;
    return [...holes, block(width, 0.15, 0.012, tone, at)];
  }).flat();
}

/** Sharpened trunks, with a walk of planks behind them. */
function palisade({ L, s, half }: Wall): Part[] {
  // Five trunks to a cell. At stage 1 the trunks 3, 9, 15 and so on are missing. The tip is placed
  // by the same `h` as its trunk, so it sits on top at any height.
  const trunks = times(5 * L, (k) => {
    if (s === 1 && k % 6 === 3) return [];
    const [x, h] = [0.1 + 0.2 * k - half, 0.95 + 0.16 * H(k, 17)];
    return [
      drumAt(0.08, 0.1, h, 6, tintJitter(WOOD, k, 0.14), x, 1.15 + h / 2, -0.49, { m: DETAIL_MAT.LOG }),
      coneAt(0.08, 0.2, 6, 0xd0ae7c, x, 1.25 + h, -0.49),
    ];
  });
  return [
    ...trunks.flat(),
    ...[1.3, 1.86].map((y) => boxAt(L, 0.08, 0.06, WOOD_DARK, 0, y, -0.6, { m: DETAIL_MAT.PLANK })),
    boxAt(L, 0.05, 0.86, WOOD, 0, 1.575, 0.02, { m: DETAIL_MAT.PLANK }),
    boxAt(L, 0.05, 0.05, WOOD_DARK, 0, 1.9, 0.41),
    ...times(L + 1, (k) => boxAt(0.06, 0.34, 0.06, WOOD_DARK, 0.97 * (k - half), 1.75, 0.41)),
  ];
}

/** What stands on the merlons: pointed caps, then gilded ones. */
function cap(rank: number, k: number, x: number): Part[] {
  // An eighth of a turn brings the edges of the four-sided cone in line with the wall.
  const ry = Math.PI / 4;
  if (rank === 2) return [coneAt(0.2, 0.17, 4, 0x4c5668, x, 2.28, -0.48, { ry })];
  if (rank < 3) return [];
  const tip = coneAt(0.2, 0.13, 4, GOLD, x, 2.26, -0.48, { ry });
  return k % 4 === 1 ? [tip, mound(0.08, 6, 5, GOLD, [x, 2.39, -0.48])] : [tip];
}

/** Colours on the outer face, between pillars. */
function hangings({ rank, L, half, cloth }: Wall): Part[] {
  if (rank < 2) return [];
  const long = rank === 3 ? 1.05 : 0.8;
  // Pillars stand near the borders of the cells, drawn in by 0.94 so that on long walls the last
  // ones do not stick out: with L = 5 at 2.35 instead of 2.5.
  return [
    ...times(L + 1, (k) => block(0.24, 1.02, 0.2, stoneTint(k + 33, 0.05), [0.94 * (k - half), 0.72, -0.5])),
    ...times(L >> 1, (k) => {
      // The middle of each second cell, hence between two pillars. L = 5 gives -1 and 1, and a
      // wall of one cell gets no cloth.
      const x = 2 * k + 1.5 - half;
      return [
        boxAt(0.5, long, 0.02, cloth, x, 1.86 - long / 2, -0.63, { m: DETAIL_MAT.CLOTH }),
        boxAt(0.58, 0.05, 0.05, GOLD, x, 1.87, -0.63),
        ...(rank === 3 ? [boxAt(0.5, 0.06, 0.026, GOLD, x, 1.89 - long, -0.63)] : []),
        boxAt(0.17, 0.17, 0.03, GOLD, x, 1.9 - long / 2, -0.635, { rz: Math.PI / 4 }),
      ];
    }).flat(),
  ];
}

function battlements(wall: Wall): Part[] {
  const { rank, L, s, half } = wall;
  // Wood replaces the whole stone top, so the hangings and caps below never see rank 0.
  if (rank === 0) return palisade(wall);
  const tops = times(2 * L, (k) => {
    const x = 0.25 + 0.5 * k - half;
    // At stage 1 the merlons 1, 4, 7 and so on are knocked down to a tilted stump, which must not
    // carry a cap.
    if (s === 1 && k % 3 === 1)
      return [block(0.24, 0.1, 0.18, stoneTint(k + 4, 0.08), [x + 0.04, 1.99, -0.48], { rz: 0.3 })];
    const parts = [...merlon(x, 2.06, -0.48, [0.27, 0.24, 0.2], stoneTint(7 * k + 3, 0.05)), ...cap(rank, k, x)];
    return k % 2 || touch ? parts : [...parts, boxAt(0.045, 0.15, 0.012, BLACK, x, 2.06, -0.586)];
  });
  return [
    ...hangings(wall),
    block(L, 0.07, 0.08, TRIM, [0, 1.2, -0.48]),
    ...times(2 * L, (k) =>
      block(0.12, 0.17, 0.15, tintJitter(TRIM, k + 11, 0.04), [0.25 + 0.5 * k - half, 1.46, -0.52]),
    ),
    boxAt(L, 0.025, 0.13, BLACK, 0, 1.54, -0.525),
    block(L, 0.34, 0.2, stoneTint(22, 0.04), [0, 1.73, -0.48]),
    rank === 3 ? boxAt(L, 0.05, 0.26, GOLD, 0, 1.92, -0.48) : block(L, 0.04, 0.24, TRIM, [0, 1.92, -0.48]),
    ...tops.flat(),
    boxAt(L, 0.04, 0.76, COBBLE, 0, 1.58, 0, { m: DETAIL_MAT.COBBLE }),
    block(L, 0.16, 0.1, stoneTint(23, 0.04), [0, 1.68, 0.41]),
    block(L, 0.03, 0.13, TRIM, [0, 1.775, 0.41]),
  ];
}

/** Loose blocks along a broken top, and what has fallen to its foot. */
function brokenTop(wall: Wall): Part[] {
  const { L, half } = wall;
  const loose = times(L, (i) => {
    const x = i + 0.5 - half;
    if (inGap(wall, x)) return [];
    const parts = [
      block(0.2, 0.12, 0.16, stoneTint(i + 60, 0.1), [x - 0.2 + 0.4 * H(i, 26), 1.25, 0.15], { ry: 2 * H(i, 27) }),
    ];
    if (H(i, 21) > 0.45) {
      const [w, h] = [0.26 + 0.2 * H(i, 22), 0.18 + 0.12 * H(i, 23)];
      const at = [x + (H(i, 24) - 0.5) * 0.3, 1.28, -0.36] as const;
      parts.push(block(w, h, 0.2, stoneTint(i + 50, 0.08), at, { rz: (H(i, 25) - 0.5) * 0.4 }));
    }
    if (i % 2 === 0) parts.push(...stainPatch(x + (H(i, 28) - 0.5) * 0.3, 1, -0.457, i));
    return parts;
  });
  // Rubble lies 0.72 to 1.17 from the middle line, clear of the faces at 0.45. Two of three pieces
  // fall outward, to -z.
  const scattered = times(Math.round(touch ? 2 * L : 4 * L), (j) => {
    const q = 0.1 + 0.15 * H(j, 31);
    const away = (0.72 + 0.45 * H(j, 33)) * (j % 3 ? -1 : 1);
    const turns = { ry: 3 * H(j, 34), rz: (H(j, 35) - 0.5) * 0.6 };
    return fallen(q, stoneTint(j + 70, 0.12), [(H(j, 32) - 0.5) * (L - 0.2), 0.4 * q, away], turns);
  });
  return [...loose.flat(), ...scattered];
}

function cracks(wall: Wall): Part[] {
  const { L, s, half } = wall;
  // L = 5 gives three cracks, and four from stage 2 on.
  const count = Math.max(1, Math.round(L / 2)) + (s >= 2 ? 1 : 0);
  return times(count, (k) => {
    let x = ((k + 0.5) * L) / count - half + (H(k, L) - 0.5) * 0.4;
    // Cracks start just under the lowest possible edge of a broken top, 1.16, so that none is
    // drawn on air.
    let y = s >= 2 ? 1.15 : 1.45;
    if (inGap(wall, x)) return [];
    return times(3, (j) => {
      const [x1, y1] = [x + (H(k, j + 3) - 0.5) * 0.35, y - 0.26 - 0.2 * H(k, j + 7)];
      const strokes = SIDES.map((side) => crackSegment(x, y, x1, y1, 0.03, 0.454 * side));
      // The next stroke starts where this one ended, which makes one line of three. Both faces are
      // drawn before the step, so they show the same crack.
      [x, y] = [x1, y1];
      return strokes;
    }).flat();
  }).flat();
}

/** What lies where the wall has given way. */
function breach({ L, gap }: Wall): Part[] {
  const { SOIL: m } = DETAIL_MAT;
  // The heaps scale with the breach and are wider than it: 0.6 * 0.95 = 0.57 to each side against
  // 0.475, so they cover the foot of the broken ends.
  return [
    mound(1, 10, 5, RUBBLE, [0, 0, 0], [0.6 * gap, 0.4, 0.62], m),
    ...SIDES.flatMap((e) => [
      mound(1, 10, 5, tintJitter(RUBBLE, e + 4), [0, 0, 0.7 * e], [0.75 * gap, 0.26, 0.42], m),
      ...SIDES.flatMap((side) => stainPatch(e * (gap / 2 + 0.14), 0.8, 0.457 * side, e + 5)),
    ]),
    ...times(touch ? 4 : 8, (j) => {
      const q = 0.12 + 0.16 * H(j, L);
      const at = [(H(j, 2) - 0.5) * 1.4 * gap, 0.2 + 0.3 * q, (H(j, 3) - 0.5) * 1.4] as const;
      return fallen(q, stoneTint(j + 9, 0.12), at, { ry: 3 * H(j, 4), rz: (H(j, 5) - 0.5) * 0.6 });
    }),
  ];
}

export function wallGeometry(L: number, s: number, rank: WallRank, cloth: number): Part {
  const half = L / 2;
  // Short walls lose half their length, longer ones 0.95. L = 1 leaves two stumps of 0.25 each, L
  // = 5 two of 2.025.
  const gap = s >= 3 ? Math.min(0.95, 0.5 * L) : 0;
  const spans: readonly Span[] = gap
    ? [
        [-half, -gap / 2],
        [gap / 2, half],
      ]
    : [[-half, half]];
  const wall: Wall = { rank: rank.id, cloth, L, s, half, gap, spans };
  const parts = [
    ...base(wall),
    ...courses(wall),
    ...faces(wall),
    ...(s < 2 ? battlements(wall) : brokenTop(wall)),
    ...(s >= 1 ? cracks(wall) : []),
    ...(gap ? breach(wall) : []),
  ];
  return inStone(joinParts(parts), rank);
}

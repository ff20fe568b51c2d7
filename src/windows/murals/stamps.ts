/*
 * Holds the stamps and lays them down cell by cell. Each picture is written as rows of letters and
 * turned once, on loading, into a flat list of paint numbers. drawStamp walks that list, mirrors
 * and enlarges it, and reports each painted cell to a callback without asking whether it lies on
 * the wall. blitStamp is the callback's user that writes into a face, and it does the clipping.
 */
import { MURAL_COLUMNS, MURAL_ROWS } from '../../core/mural';

/** Small pictures that a painter presses onto the wall. */

/** The letters that the pictures are written with, and the paints that they stand for. */
const STAMP_COLORS: Readonly<Record<string, number>> = {
  k: 1,
  d: 2,
  g: 3,
  L: 4,
  w: 5,
  m: 6,
  r: 7,
  R: 8,
  b: 10,
  t: 11,
  o: 12,
  G: 14,
  y: 15,
  E: 16,
  e: 17,
  l: 18,
  n: 23,
  u: 24,
  U: 25,
  p: 28,
  s: 31,
};

/**
 * The list holds w * h paints, so the cell at column c of row r is px[r * w + c].
 */
export interface Stamp {
  readonly id: string;
  readonly icon: string;
  readonly w: number;
  readonly h: number;
  /** Paints row by row; 0 leaves the wall as it is. */
  readonly px: readonly number[];
}

function stamp(id: string, icon: string, picture: string): Stamp {
  // Splitting at white space drops the indentation, and would drop a blank line too. A bare cell
  // must therefore be written as a dot, and a bare row as at least one dot.
  const rows = picture.trim().split(/\s+/);
  const w = Math.max(...rows.map((row) => row.length));
  // Short rows are filled up on the right, so that each row takes exactly w places. A letter that
  // isn't in the table becomes 0 without complaint, as the dot does. Case counts: L is paint 4, l
  // is paint 18.
  const px = rows.flatMap((row) => [...row.padEnd(w, '.')].map((letter) => STAMP_COLORS[letter] ?? 0));
  return { id, icon, w, h: rows.length, px };
}

/**
 * The editor keeps the chosen stamp as an index into this list, starting with 0, so the order
 * decides which picture a number means.
 */
export const STAMPS: readonly Stamp[] = [
  stamp(
    'sword',
    '🗡️',
    `...L...
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     ..wLL..
     G.wLL.G
     GGGGGGG
     ...b...
     ...b...
     ...b...
     ..GGG..`,
  ),
  stamp(
    'shield',
    '🛡️',
    `GGGGGGGGGGGG
     GuuuuyyuuuuG
     GuuuuyyuuuuG
     GuuuuyyuuuuG
     GuyyyyyyyyuG
     GuyyyyyyyyuG
     GuuuuyyuuuuG
     GuuuuyyuuuuG
     GuuuuyyuuuuG
     .GuuuyyuuuG.
     .GuuuyyuuuG.
     ..GuuuuuuG..
     ...GGuuGG...
     .....GG.....`,
  ),
  stamp(
    'crown',
    '👑',
    `y.....y.....y
     GG...GGG...GG
     GGG.GGGGG.GGG
     GGGGGGGGGGGGG
     GGRGGGuGGGRGG
     GGGGGGGGGGGGG
     yyyyyyyyyyyyy`,
  ),
  stamp(
    'castle',
    '🏰',
    `..r.........r..
     .rrr.......rrr.
     rrrrr.....rrrrr
     .LLg.......LLg.
     .LkgL.L.L.LLkg.
     .LLgLLLLLLLLLg.
     .LLgLLLLLLLLLg.
     .LLgLLdddLLLLg.
     .LLgLdkkkdLLLg.
     .LkgLdkkkdLLkg.
     .LLgLdkkkdLLLg.
     .LLgLdkkkdLLLg.
     .LLgLdkkkdLLLg.
     ddddddkkkdddddd`,
  ),
  stamp(
    'tree',
    '🌳',
    `...eeeee...
     ..eeleeeE..
     .eelleeeEE.
     eelleeeeeEE
     eeleeeeeEEE
     eeeeleeeEEE
     .eeeeeeEEE.
     ..EEEEEEE..
     ....bbb....
     ....bbb....
     ....bbb....
     ...bbbbb...`,
  ),
  stamp(
    'sun',
    '☀️',
    `......o......
     .o....o....o.
     ..o.......o..
     ....yyyyy....
     ...yyyyyyy...
     ...yyyyyyy...
     oo.yyyyyyy.oo
     ...yyyyyyy...
     ...yyyyyyy...
     ....yyyyy....
     ..o.......o..
     .o....o....o.
     ......o......`,
  ),
  stamp(
    'moon',
    '🌙',
    `..yyy...
     .yyy....
     yyy.....
     yyy.....
     yyyy....
     yyyyy..y
     .yyyyyyy
     ..yyyyy.
     ...yyy..`,
  ),
  stamp(
    'flag',
    '🚩',
    `G
     brrrrrrrrrrr
     brrrryyrrrr
     brrryyyyrr
     brrryyyyr
     brrryyyyrr
     brrrryyrrrr
     brrrrrrrrrrr
     b
     b
     b
     b
     b
     b`,
  ),
  stamp(
    'heart',
    '❤️',
    `.RRR.RRR.
     RRwRRRRRR
     RwRRRRRRR
     RRRRRRRRR
     .RRRRRRR.
     ..RRRRR..
     ...RRR...
     ....R....`,
  ),
  stamp(
    'star',
    '⭐',
    `.....y.....
     .....y.....
     ....yyy....
     ....yyy....
     yyyyyyyyyyy
     .yyyyyyyyy.
     ..yyyyyyy..
     ..yyyyyyy..
     ..yyy.yyy..
     .yyy...yyy.
     .y.......y.`,
  ),
  stamp(
    'egg',
    '🥚',
    `....kkk....
     ...ktttk...
     ..ktttttk..
     ..ktttttk..
     .kRtRtRtRk.
     .ktRtRtRtk.
     ktttttttttk
     ksssssssssk
     kususususuk
     ksssssssssk
     ktttttttttk
     .ktttttttk.
     ..ktttttk..
     ...kkkkk...`,
  ),
  stamp(
    'flower',
    '🌸',
    `..RR.RR..
     .RRRRRRR.
     RRRyyyRRR
     RRRyyyRRR
     .RRRRRRR.
     ..RR.RR..
     ....e....
     .ee.e.ee.
     ..eeeee..
     ....e....`,
  ),
];

/** Calls `plot` for each cell of the stamp that has a paint. */
export function drawStamp(
  { w, h, px }: Stamp,
  x: number,
  y: number,
  flip: boolean,
  scale: number,
  plot: (x: number, y: number, paint: number) => void,
): void {
  for (let i = 0; i < w * h; i++) {
    const column = i % w;
    // i - column is where the row begins. In a stamp 7 wide, i = 9 is column 2 of the row that
    // begins at 7; flipped, it takes its paint from 7 + 4 = 11 but is still laid at column 2.
    const paint = px[i - column + (flip ? w - 1 - column : column)] ?? 0;
    // Skipped rather than plotted as 0, which would wipe out what is painted beneath.
    if (!paint) continue;
    const [left, top] = [x + column * scale, y + Math.floor(i / w) * scale];
    // One cell becomes a square of scale by scale. At scale 2, j runs from 0 to 3 and gives the
    // offsets 0,0 then 1,0 then 0,1 then 1,1.
    for (let j = 0; j < scale * scale; j++) plot(left + (j % scale), top + Math.floor(j / scale), paint);
  }
}

/** Presses the stamp onto a face; what hangs over the edge is lost. */
export function blitStamp(cells: Uint8Array, stamp: Stamp, x: number, y: number, flip = false, scale = 1): void {
  // The cells are changed in place, so a caller that wants to undo this needs a copy from before.
  drawStamp(stamp, x, y, flip, scale, (cx, cy, paint) => {
    // The columns need their own check: a cell just past the right edge would otherwise land at
    // the start of the next row.
    if (cx >= 0 && cy >= 0 && cx < MURAL_COLUMNS && cy < MURAL_ROWS) cells[cy * MURAL_COLUMNS + cx] = paint;
  });
}

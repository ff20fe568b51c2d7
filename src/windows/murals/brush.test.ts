/*
 * Paints on bare faces with the brush, stamps and letters and compares a corner of each with a
 * picture made of letters. The expected rows can therefore be read as the face itself. Text is
 * also checked on its own, for which characters survive and how much room they take.
 */
import { expect, test } from 'vitest';
import { emptyFace, isEmptyFace, MURAL_COLUMNS } from '../../core/mural';
import { type Brush, drawLine, drawRect, floodFill, penDot } from './brush';
import { drawText, lettersIn, normalizeMuralText, textWidth } from './font';
import { blitStamp, type Stamp } from './stamps';

/** The top left of a face as letters: a dot is bare, paint 1 is "a". */
function corner(cells: Uint8Array, columns: number, rows: number, left = 0): string[] {
  // Shifting by left reads another part of the same rows; MURAL_COLUMNS - 3 gives the last three
  // columns.
  return Array.from({ length: rows }, (_, y) =>
    Array.from({ length: columns }, (_, x) => ' abcdefgh'[cells[y * MURAL_COLUMNS + left + x] ?? 0])
      .join('')
      .replaceAll(' ', '.'),
  );
}

const pen: Brush = { paint: 1, size: 1, mirror: false };
const wide = { ...pen, size: 3 };

/**
 * A dot of size 2 has floor(1 / 2) = 0 cells before its own, so from column 1 it covers 1 and 2.
 * Size 3 has one before, which falls off the face in the corner.
 */
const STROKES: readonly [string, (cells: Uint8Array) => void, readonly string[]][] = [
  ['a dot of two cells', (cells) => penDot(cells, { x: 1, y: 0 }, { ...pen, size: 2 }), ['.aa..', '.aa..', '.....']],
  ['a thick dot in the corner', (cells) => penDot(cells, { x: 0, y: 0 }, wide), ['aa...', 'aa...', '.....']],
  ['a slanted line', (cells) => drawLine(cells, { x: 4, y: 2 }, { x: 0, y: 0 }, pen), ['a....', '.aa..', '...aa']],
  [
    'a frame drawn from its lower right',
    (cells) => drawRect(cells, { x: 3, y: 2 }, { x: 0, y: 0 }, pen, false),
    ['aaaa.', 'a..a.', 'aaaa.'],
  ],
  ['a filled one', (cells) => drawRect(cells, { x: 1, y: 1 }, { x: 3, y: 2 }, pen, true), ['.....', '.aaa.', '.aaa.']],
  [
    'a fill that stops at corners',
    (cells) => {
      drawLine(cells, { x: 3, y: 0 }, { x: 0, y: 3 }, pen);
      // The diagonal's cells touch only at their corners, yet the fill must not slip through.
      floodFill(cells, { x: 0, y: 0 }, 2);
      // Starts beside the face, so no "c" may appear.
      floodFill(cells, { x: -1, y: 0 }, 3);
    },
    ['bbba.', 'bba..', 'ba...'],
  ],
];

test.each(STROKES)('%s', (_what, draw, expected) => {
  const cells = emptyFace();
  draw(cells);
  expect(corner(cells, 5, 3)).toEqual(expected);
});

test('the mirror paints the other half the other way round', () => {
  const cells = emptyFace();
  drawLine(cells, { x: 0, y: 0 }, { x: 2, y: 2 }, { ...pen, mirror: true });
  expect(corner(cells, 3, 3, MURAL_COLUMNS - 3)).toEqual(['..a', '.a.', 'a..']);
});

const CORNER: Stamp = { id: '', icon: '', w: 2, h: 2, px: [1, 2, 0, 3] };

// Doubled, the stamp is "aabb" twice above "..cc" twice. At -1, -1 it loses its first row and
// column, which leaves "abb", ".cc", ".cc".
test.each([
  ['as it is', 1, 0, false, 1, ['.ab..', '..c..', '.....', '.....']],
  ['mirrored and doubled', 0, 0, true, 2, ['bbaa.', 'bbaa.', 'cc...', 'cc...']],
  ['over the edge', -1, -1, false, 2, ['abb..', '.cc..', '.cc..', '.....']],
] as const)('a stamp %s', (_what, x, y, flip, scale, expected) => {
  const cells = emptyFace();
  blitStamp(cells, CORNER, x, y, flip, scale);
  expect(corner(cells, 5, 4)).toEqual(expected);
  // One column past the right edge. Without clipping, these cells would turn up at the left of the
  // next row.
  blitStamp(cells.fill(0), CORNER, MURAL_COLUMNS, 3, flip, scale);
  expect(isEmptyFace(cells)).toBe(true);
});

// The language decides the capital of a dotted i. Characters that can't be painted vanish, but the
// spaces around them stay.
test.each([
  ['hello, friend!', 'en', 'HELLO, FRIEND!'],
  ['iyi ışık', 'tr', 'İYİ IŞIK'],
  ['iyi ışık', 'en', 'IYI IŞIK'],
  ['é 🏰 a~b', 'en', '  AB'],
] as const)('"%s" in %s can be painted as "%s"', (typed, lang, painted) => {
  expect(normalizeMuralText(typed, lang)).toBe(painted);
});

test('letters stand beside each other, in any size', () => {
  const cells = emptyFace();
  drawText('Iİ', 0, 0, 1, (x, y) => {
    cells[y * MURAL_COLUMNS + x] = 1;
  });
  expect(corner(cells, 11, 7)).toEqual([
    '.aaa....a..',
    '..a........',
    '..a....aaa.',
    '..a.....a..',
    '..a.....a..',
    '..a.....a..',
    '.aaa...aaa.',
  ]);
  // A letter takes 5 cells and a gap of 1, with no gap after the last: 13 * 6 - 1 = 77, and
  // doubled (2 * 6 - 1) * 2 = 22.
  expect([textWidth(''), textWidth('HELLO, YOU!!!'), textWidth('AB', 2)]).toEqual([0, 77, 22]);
  expect([lettersIn(MURAL_COLUMNS, 1), lettersIn(MURAL_COLUMNS, 2)]).toEqual([21, 10]);
});

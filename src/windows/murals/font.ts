import type { Lang } from '../../core/language';

/** The letters that painters use on the city wall: capitals of 5 x 7 cells, some with a row below the line. */

const LETTER_WIDTH = 5;
const ADVANCE = LETTER_WIDTH + 1;
/** What a line of text takes, the row below it included. */
export const LINE_HEIGHT = 8;

/** Rows from the top in hexadecimal, the leftmost cell in the highest of five bits. */
const ROWS: Readonly<Record<string, string>> = {
  A: '0E 11 11 1F 11 11 11',
  B: '1E 11 11 1E 11 11 1E',
  C: '0E 11 10 10 10 11 0E',
  D: '1E 11 11 11 11 11 1E',
  E: '1F 10 10 1E 10 10 1F',
  F: '1F 10 10 1E 10 10 10',
  G: '0F 10 10 17 11 11 0E',
  H: '11 11 11 1F 11 11 11',
  I: '0E 04 04 04 04 04 0E',
  J: '07 02 02 02 02 12 0C',
  K: '11 12 14 18 14 12 11',
  L: '10 10 10 10 10 10 1F',
  M: '11 1B 15 15 11 11 11',
  N: '11 11 19 15 13 11 11',
  O: '0E 11 11 11 11 11 0E',
  P: '1E 11 11 1E 10 10 10',
  Q: '0E 11 11 11 15 12 0D',
  R: '1E 11 11 1E 14 12 11',
  S: '0F 10 10 0E 01 01 1E',
  T: '1F 04 04 04 04 04 04',
  U: '11 11 11 11 11 11 0E',
  V: '11 11 11 11 11 0A 04',
  W: '11 11 11 15 15 15 0A',
  X: '11 11 0A 04 0A 11 11',
  Y: '11 11 11 0A 04 04 04',
  Z: '1F 01 02 04 08 10 1F',
  Ç: '0E 11 10 10 10 11 0E 06',
  Ğ: '0E 00 0F 10 17 11 0E',
  İ: '04 00 0E 04 04 04 0E',
  Ö: '0A 00 0E 11 11 11 0E',
  Ş: '0F 10 10 0E 01 01 1E 06',
  Ü: '0A 00 11 11 11 11 0E',
  0: '0E 11 13 15 19 11 0E',
  1: '04 0C 04 04 04 04 0E',
  2: '0E 11 01 02 04 08 1F',
  3: '1F 02 04 02 01 11 0E',
  4: '02 06 0A 12 1F 02 02',
  5: '1F 10 1E 01 01 11 0E',
  6: '06 08 10 1E 11 11 0E',
  7: '1F 01 02 04 08 08 08',
  8: '0E 11 11 0E 11 11 0E',
  9: '0E 11 11 0F 01 02 0C',
  ' ': '',
  '.': '00 00 00 00 00 0C 0C',
  ',': '00 00 00 00 00 04 04 08',
  '!': '04 04 04 04 04 00 04',
  '?': '0E 11 01 02 04 00 04',
  '-': '00 00 00 0E 00 00 00',
  '+': '00 04 04 1F 04 04 00',
  ':': '00 0C 0C 00 0C 0C 00',
  "'": '04 04 08 00 00 00 00',
  '"': '0A 0A 0A 00 00 00 00',
  '(': '02 04 08 08 08 04 02',
  ')': '08 04 02 02 02 04 08',
  '/': '00 01 02 04 08 10 00',
  '&': '0C 12 14 08 15 12 0D',
  '#': '0A 0A 1F 0A 1F 0A 0A',
  '=': '00 00 1F 00 1F 00 00',
  '*': '00 04 15 0E 15 04 00',
  '<': '02 04 08 10 08 04 02',
  '>': '08 04 02 01 02 04 08',
  _: '00 00 00 00 00 00 1F',
  '♥': '00 0A 1F 1F 0E 04 00',
  '★': '04 04 1F 0E 0A 11 00',
};

const PIXEL_FONT: ReadonlyMap<string, readonly number[]> = new Map(
  Object.entries(ROWS).map(([letter, rows]) => [letter, rows ? rows.split(' ').map((row) => Number(`0x${row}`)) : []]),
);

/** What of a text can be painted, in capitals: "i" has a dot on its Turkish one. */
export const normalizeMuralText = (text: string, lang: Lang): string =>
  [...text.toLocaleUpperCase(lang)].filter((letter) => PIXEL_FONT.has(letter)).join('');

/** How many cells a text spans, without the gap after its last letter. */
export const textWidth = (text: string, scale = 1): number => (text ? (text.length * ADVANCE - 1) * scale : 0);

/** Letters of this size that fit beside each other. */
export const lettersIn = (columns: number, scale: number): number => Math.floor((columns + 1) / (ADVANCE * scale));

/** Calls `plot` for each cell that the text covers; its top left is at `x`, `y`. */
export function drawText(
  text: string,
  x: number,
  y: number,
  scale: number,
  plot: (x: number, y: number) => void,
): void {
  for (const letter of text) {
    PIXEL_FONT.get(letter)?.forEach((bits, row) => {
      for (let column = 0; column < LETTER_WIDTH; column++) {
        if (!((bits >> (LETTER_WIDTH - 1 - column)) & 1)) continue;
        for (let i = 0; i < scale * scale; i++) {
          plot(x + column * scale + (i % scale), y + row * scale + Math.floor(i / scale));
        }
      }
    });
    x += ADVANCE * scale;
  }
}

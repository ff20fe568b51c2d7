/*
 * Measures each of a sheet's sixteen cells, four to a row, by its solid pixels: first top, height
 * and head, then the colour of the skin, then the hand. The rows are front, left, right and
 * behind, and much of the code chooses its way by that number. Walk sheets then have stray hands
 * pulled back to the usual place of their row. Attack sheets instead look for the hand in what
 * differs from the row's first cell, so they need the skin found on the walk sheet beforehand.
 */
import { groupsOf, largestBlob } from './blobs';
import { OPAQUE, type SheetImage } from './pixels';

/** Finds head and weapon hand of a drawn figure, so that a helmet and a weapon can be put on it. */

/** In pixels of the cell. */
export interface Anatomy {
  /**
   * Rows count from the top of the cell. `figH` is the distance from the first filled row to the
   * last, so rows 10 to 90 give 80.
   */
  readonly top: number;
  readonly figH: number;
  readonly headX: number;
  readonly headW: number;
  /**
   * Not readonly, as `sheetAnatomy` corrects it once the whole row is known.
   */
  hand: readonly [x: number, y: number];
}

type Skin = readonly [r: number, g: number, b: number];

type Spot = readonly [x: number, y: number];
type Body = Omit<Anatomy, 'hand'>;

/**
 * Distance between two colours in RGB: 30 off in two channels is about 42 and still skin, 30 off
 * in all three is about 52 and not.
 */
const LIKE_SKIN = 48;
const PLAIN: Skin = [200, 200, 200];
/** How far a hand may stray from the others of its row while the figure walks, in shares of its height. */
const STRAY = 0.12;

const solid = ({ d }: SheetImage, i: number): boolean => (d[4 * i + 3] ?? 0) >= OPAQUE;
const spotOf = (i: number, { w }: SheetImage): Spot => [i % w, Math.floor(i / w)];

/**
 * Gives [0, 0] for no pixels, so callers check for that first or pass at least one.
 */
function centre(pixels: readonly number[], cell: SheetImage): Spot {
  let [x, y] = [0, 0];
  for (const i of pixels) {
    const spot = spotOf(i, cell);
    x += spot[0] / pixels.length;
    y += spot[1] / pixels.length;
  }
  return [x, y];
}

/**
 * Places of the solid pixels from row `from` up to but without row `to`. Both must be whole
 * numbers, as they are multiplied into places.
 */
function solidIn(cell: SheetImage, from: number, to: number): number[] {
  const pixels: number[] = [];
  for (let i = Math.max(0, from) * cell.w; i < Math.min(cell.h, to) * cell.w; i++) if (solid(cell, i)) pixels.push(i);
  return pixels;
}

function bodyOf(cell: SheetImage): Body {
  const { w, h } = cell;
  // A row counts from two solid pixels on, so that a single speck isn't taken for the crown. In an
  // empty cell top and height become 0 and the head lies in the middle.
  const filled = Array.from({ length: h }, (_, y) => solidIn(cell, y, y + 1).length >= 2);
  const top = Math.max(0, filled.indexOf(true));
  const figH = Math.max(0, filled.lastIndexOf(true)) - top;
  const crown = solidIn(cell, top, Math.ceil(top + 0.1 * figH));
  const headX = crown.length ? centre(crown, cell)[0] : w / 2;
  const line = Math.round(top + 0.25 * figH) * w;
  let [left, right] = [Math.round(headX), Math.round(headX)];
  // Both ends stop one pixel outside the head: solid from 10 to 19 they stop at 9 and 20, which
  // makes a width of 10.
  while (left >= 0 && solid(cell, line + left)) left--;
  while (right < w && solid(cell, line + right)) right++;
  return { top, figH, headX, headW: Math.max(0, right - left - 1) };
}

/** Both hands of a figure seen from the front or from behind: its outermost parts at the height of its hips. */
function outerHands(cell: SheetImage, { top, figH }: Body): readonly [left: number[], right: number[]] {
  const band = solidIn(cell, Math.round(top + 0.38 * figH), Math.round(top + 0.8 * figH));
  const xs = band.map((i) => i % cell.w);
  const leftmost = xs.reduce((a, b) => Math.min(a, b), cell.w);
  const rightmost = xs.reduce((a, b) => Math.max(a, b), 0);
  // At a height of 100 all within 9 pixels of the outermost one belongs to the hand. On a narrow
  // figure both hands may share pixels.
  const reach = 0.09 * figH;
  return [band.filter((i) => (i % cell.w) - leftmost <= reach), band.filter((i) => rightmost - (i % cell.w) <= reach)];
}

function skinColor(cells: readonly SheetImage[], bodies: readonly Body[]): Skin {
  const colors: [number[], number[], number[]] = [[], [], []];
  // Only the views from the front and from behind, where `outerHands` finds a hand on either side.
  for (const row of [0, 3]) {
    for (let i = 4 * row; i < 4 * row + 4; i++) {
      const [cell, body] = [cells[i], bodies[i]];
      if (!cell || !body) continue;
      for (const pixel of outerHands(cell, body).flat()) {
        for (const [k, list] of colors.entries()) list.push(cell.d[4 * pixel + k] ?? 0);
      }
    }
  }
  // The median of each channel by itself, so that sleeves or outlines among the pixels hardly
  // matter while they are the lesser part.
  const [r, g, b] = colors.map((list) => list.sort((a, z) => a - z)[list.length >> 1] ?? 200);
  return [r ?? PLAIN[0], g ?? PLAIN[1], b ?? PLAIN[2]];
}

const isSkin = (cell: SheetImage, i: number, [r, g, b]: Skin): boolean => {
  const [cr = 0, cg = 0, cb = 0] = cell.d.subarray(4 * i, 4 * i + 3);
  return solid(cell, i) && Math.hypot(cr - r, cg - g, cb - b) < LIKE_SKIN;
};

function sideHand(cell: SheetImage, { top, figH, headX, headW }: Body, skin: Skin, row: number): Spot {
  const marks = new Uint8Array(cell.w * cell.h);
  for (const i of solidIn(cell, Math.round(top + 0.45 * figH), Math.round(top + 0.78 * figH))) {
    if (isSkin(cell, i, skin)) marks[i] = 1;
  }
  const hand = largestBlob(groupsOf(marks, cell.w));
  // Without any skin in the band, a place a little ahead of the head's middle: to the right in row
  // 2, to the left in row 1.
  return hand.length ? centre(hand, cell) : [headX + (row === 2 ? 0.3 : -0.3) * headW, top + 0.6 * figH];
}

function restingHand(cell: SheetImage, body: Body, skin: Skin, row: number): Spot {
  if (row === 1 || row === 2) return sideHand(cell, body, skin, row);
  // Left in the picture from the front and right from behind: both are the figure's own right
  // hand.
  const hand = outerHands(cell, body)[row === 0 ? 0 : 1];
  return hand.length ? centre(hand, cell) : [cell.w / 2, body.top + 0.59 * body.figH];
}

/** True where a test holds within two pixels of a place. */
function near({ w, h }: SheetImage, i: number, test: (pixel: number) => boolean): boolean {
  const [x, y] = [i % w, Math.floor(i / w)];
  for (let row = Math.max(0, y - 2); row <= Math.min(h - 1, y + 2); row++) {
    for (let column = Math.max(0, x - 2); column <= Math.min(w - 1, x + 2); column++) {
      if (test(row * w + column)) return true;
    }
  }
  return false;
}

/** Where the hand is in the middle of a strike: at the far end of what wasn't there before it. */
function strikingHand(cell: SheetImage, first: SheetImage, body: Body, skin: Skin, row: number): Spot | null {
  const { top, figH, headX, headW } = body;
  const side = row === 0 ? -1 : row === 3 ? 1 : 0;
  const shoulder: Spot = [headX + 0.35 * side * headW, top + 0.42 * figH];
  // An oval over the face, whose skin would else pass for a hand when the head moves. Side views
  // do without it.
  const inFace = (x: number, y: number): boolean =>
    side !== 0 && ((x - headX) / (0.5 * headW)) ** 2 + ((y - top - 0.2 * figH) / (0.22 * figH)) ** 2 <= 1;
  const marks = new Uint8Array(cell.w * cell.h);
  const upper = solidIn(cell, 0, Math.floor(top + 0.84 * figH) + 1);
  for (const i of upper) {
    const [x, y] = spotOf(i, cell);
    // Leaves out the side of the other hand. With `side` 0 nothing is left out.
    if (side * (x - headX) < -0.15 * headW) continue;
    // Two pixels of tolerance keep a slight sway of the body from counting as new.
    const fresh = !near(first, i, (pixel) => solid(first, pixel));
    const moved = isSkin(cell, i, skin) && !inFace(x, y) && !near(first, i, (pixel) => isSkin(first, pixel, skin));
    if (fresh || moved) marks[i] = 1;
  }
  const { w } = cell;
  // Keeps only marks with marks on all four sides, which takes away thin seams along the outline.
  const inner = marks.map((mark, i) => (mark && marks[i - 1] && marks[i + 1] && marks[i - w] && marks[i + w] ? 1 : 0));
  const least = Math.max(4, (0.03 * figH) ** 2);
  // Starting from this distance instead of 0 rules out anything close to the shoulder.
  let [best, far] = [null as Spot | null, STRAY * figH];
  for (const group of groupsOf(inner, w)) {
    if (group.length < least) continue;
    for (const i of group) {
      const [x, y] = spotOf(i, cell);
      const away = Math.hypot(x - shoulder[0], y - shoulder[1]);
      if (away < far) continue;
      far = away;
      best = [x, y];
    }
  }
  if (!best) return null;
  const [bx, by] = best;
  // The farthest pixel lies on the rim, so the hand is the centre of what is solid around it.
  const around = solidIn(cell, 0, cell.h).filter((i) => {
    const [x, y] = spotOf(i, cell);
    return Math.hypot(x - bx, y - by) <= 0.06 * figH;
  });
  return centre(around, cell);
}

/**
 * For the four steps of a row, the upper of the two middle values: 10, 12, 13 and 40 give 13.
 */
const upperMedian = (values: number[]): number => values.sort((a, b) => a - b)[2] ?? 0;

/**
 * `cells` are the sixteen figures of a sheet. An attack sheet takes the colour of the skin from the walk sheet, and its
 * first column for how tall the figure is: a weapon may be raised above the head.
 */
export function sheetAnatomy(
  cells: readonly SheetImage[],
  attack?: { readonly skin: Skin },
): { readonly skin: Skin; readonly cells: Anatomy[] } {
  const own = cells.map(bodyOf);
  // `i & ~3` is the first cell of the same row: 6 becomes 4.
  const bodies = attack ? own.map((body, i) => own[i & ~3] ?? body) : own;
  const skin = attack?.skin ?? skinColor(cells, bodies);
  const figures = cells.map((cell, i): Anatomy => {
    const body = bodies[i] ?? bodyOf(cell);
    return { ...body, hand: restingHand(cell, body, skin, i >> 2) };
  });
  for (let row = 0; row < 4; row++) {
    const steps = figures.slice(4 * row, 4 * row + 4);
    const [first] = steps;
    if (!first) continue;
    if (!attack) {
      const usual: Spot = [
        upperMedian(steps.map(({ hand }) => hand[0])),
        upperMedian(steps.map(({ hand }) => hand[1])),
      ];
      for (const step of steps) {
        const away = Math.hypot(step.hand[0] - usual[0], step.hand[1] - usual[1]);
        if (away > STRAY * step.figH) step.hand = usual;
      }
      continue;
    }
    steps.forEach((step, k) => {
      const [cell, before] = [cells[4 * row + k], cells[4 * row]];
      // The first column is what the others are compared with and keeps its resting hand, as does
      // a step where no strike is found.
      if (k === 0 || !cell || !before) return;
      step.hand = strikingHand(cell, before, step, skin, row) ?? step.hand;
    });
  }
  return { skin, cells: figures };
}

import type { LabelState } from '../types';

/** Where heroes' names stand on the screen, so that a crowd stays readable: nothing is written over another. */

type Spot = Pick<LabelState, 'wpx' | 'wpy'>;

const CELL = { w: 56, h: 24 } as const;
/** One column of cells to the right. */
const COLUMN = 1000;
/** How near to a name, from middle to middle, another name may come, one of two lines, and the number of a house. */
const APART: Readonly<Record<'name' | 'lines' | 'number', { w: number; h: number }>> = {
  name: { w: 84, h: 22 },
  lines: { w: 92, h: 34 },
  number: { w: 50, h: 18 },
};

const cells = new Map<number, Spot>();
const cellOf = ({ wpx, wpy }: Spot): number => Math.floor(wpx / CELL.w) * COLUMN + Math.floor(wpy / CELL.h);

/** Whether a hero's name lies over something that stands there. */
export function underName(spot: Spot, kind: keyof typeof APART = 'number'): boolean {
  const { w, h } = APART[kind];
  const cell = cellOf(spot);
  const rows = Math.ceil(h / CELL.h);
  for (let column = -2 * COLUMN; column <= 2 * COLUMN; column += COLUMN) {
    for (let row = -rows; row <= rows; row++) {
      const name = cells.get(cell + column + row);
      if (name && Math.abs(name.wpx - spot.wpx) < w && Math.abs(name.wpy - spot.wpy) < h) return true;
    }
  }
  return false;
}

/** Whether there is room for a name, which then has it; the chosen hero's always does. */
export function takeRoom(spot: Spot, always: boolean, kind: 'name' | 'lines' = 'name'): boolean {
  const cell = cellOf(spot);
  const taken = cells.has(cell) || cells.has(cell - COLUMN) || cells.has(cell + COLUMN) || underName(spot, kind);
  if (taken && !always) return false;
  cells.set(cell, spot);
  return true;
}

export const clearNames = (): void => cells.clear();

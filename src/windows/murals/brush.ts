import { MURAL_COLUMNS, MURAL_ROWS } from '../../core/mural';

/** Strokes over the cells of a face. Whatever lies outside the face is left out. */

export interface Brush {
  readonly paint: number;
  /** Cells across. */
  readonly size: number;
  /** Paints the other half of the face as well, the other way round. */
  readonly mirror: boolean;
}

export interface Cell {
  readonly x: number;
  readonly y: number;
}

export const inFace = ({ x, y }: Cell): boolean => x >= 0 && y >= 0 && x < MURAL_COLUMNS && y < MURAL_ROWS;
export const cellAt = ({ x, y }: Cell): number => y * MURAL_COLUMNS + x;
export const mirrored = ({ x, y }: Cell): Cell => ({ x: MURAL_COLUMNS - 1 - x, y });

export function setCell(cells: Uint8Array, cell: Cell, paint: number): void {
  if (inFace(cell)) cells[cellAt(cell)] = paint;
}

export function penDot(cells: Uint8Array, { x, y }: Cell, { paint, size, mirror }: Brush): void {
  const before = Math.floor((size - 1) / 2);
  for (let i = 0; i < size * size; i++) {
    const cell = { x: x - before + (i % size), y: y - before + Math.floor(i / size) };
    setCell(cells, cell, paint);
    if (mirror) setCell(cells, mirrored(cell), paint);
  }
}

export function drawLine(cells: Uint8Array, from: Cell, to: Cell, brush: Brush): void {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const steps = Math.max(Math.abs(dx), Math.abs(dy), 1);
  for (let i = 0; i <= steps; i++) {
    penDot(cells, { x: Math.round(from.x + (dx * i) / steps), y: Math.round(from.y + (dy * i) / steps) }, brush);
  }
}

/** The corners may come in any order. */
export function drawRect(cells: Uint8Array, from: Cell, to: Cell, brush: Brush, filled: boolean): void {
  const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)];
  const [top, bottom] = [Math.min(from.y, to.y), Math.max(from.y, to.y)];
  for (let y = top; y <= bottom; y++) {
    if (filled || y === top || y === bottom) drawLine(cells, { x: left, y }, { x: right, y }, brush);
    else for (const x of [left, right]) penDot(cells, { x, y }, brush);
  }
}

/** Paints the cell and all of its paint that touch it, side by side. */
export function floodFill(cells: Uint8Array, from: Cell, paint: number): void {
  const old = inFace(from) ? cells[cellAt(from)] : paint;
  if (old === paint) return;
  const open = [from];
  for (let cell = open.pop(); cell; cell = open.pop()) {
    if (!inFace(cell) || cells[cellAt(cell)] !== old) continue;
    cells[cellAt(cell)] = paint;
    const { x, y } = cell;
    open.push({ x: x - 1, y }, { x: x + 1, y }, { x, y: y - 1 }, { x, y: y + 1 });
  }
}

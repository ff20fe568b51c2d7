import type { Point } from '../../core/types/hero';

/** Marks where river, ley line and roads run, so that nothing is set down there. */

export const MASK_RIVER = 1;
export const MASK_LEY = 2;
export const MASK_ROAD = 4;

const MASK_HALF = 544;
const MASK_CELL = 2;
const MASK_SIZE = (2 * MASK_HALF) / MASK_CELL;

const cellOf = (metres: number): number => Math.floor((metres + MASK_HALF) / MASK_CELL);
const inGrid = (place: number): boolean => place >= 0 && place < MASK_SIZE;

export class CellMask {
  private readonly cells = new Uint8Array(MASK_SIZE * MASK_SIZE);

  /** The bits of the cell under a point; none outside the grid. */
  bits(x: number, z: number): number {
    const [column, row] = [cellOf(x), cellOf(z)];
    return inGrid(column) && inGrid(row) ? (this.cells[row * MASK_SIZE + column] ?? 0) : 0;
  }

  /** Marks everything within a radius of a line. */
  stamp(line: readonly Point[], radius: number, bit: number): void {
    for (let i = 1; i < line.length; i++) {
      const [from, to] = [line[i - 1], line[i]];
      if (!from || !to) continue;
      const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
      const steps = Math.max(1, Math.ceil(Math.hypot(dx, dz)));
      for (let k = 0; k <= steps; k++) this.disc(from[0] + (dx * k) / steps, from[1] + (dz * k) / steps, radius, bit);
    }
  }

  private disc(x: number, z: number, radius: number, bit: number): void {
    const [column, row] = [cellOf(x), cellOf(z)];
    const reach = Math.ceil(radius / MASK_CELL);
    const most = (radius / MASK_CELL + 0.5) ** 2;
    for (let dz = -reach; dz <= reach; dz++) {
      for (let dx = -reach; dx <= reach; dx++) {
        if (dx * dx + dz * dz > most || !inGrid(column + dx) || !inGrid(row + dz)) continue;
        const cell = (row + dz) * MASK_SIZE + column + dx;
        this.cells[cell] = (this.cells[cell] ?? 0) | bit;
      }
    }
  }
}

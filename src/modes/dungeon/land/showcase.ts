/*
 * Builds a map definition that shows each variant of each type in a table of objects. Types become
 * cells with a width, cells are sorted and filled into rows, and the rows are stacked along z
 * around the middle of the map. The sort matters beyond looks: it keeps variants of a type side by
 * side, which the labelling relies on.
 */
import type { ObjectTable, ObjectType } from '../../../art/models/objects/type';
import type { MapDefinition, MapPoint, ObjectPlacement } from './def';

/** Lays out a whole catalogue of scenery on a map, so that it can be looked at in its scene. */

interface Cell {
  readonly id: string;
  readonly variant: number;
  readonly label: string;
  readonly width: number;
}

interface Row {
  readonly cells: Cell[];
  width: number;
  depth: number;
}

/**
 * A type's own `show` wins, even over the minimum. Otherwise a radius of 1 with a blob of 0.5
 * gives 1 * 2 + 1.8 = 3.8, and anything below 0.3 ends at 2.4.
 */
const cellWidth = ({ show, radius, blob }: ObjectType): number =>
  show ?? Math.max(2.4, Math.max(radius, blob) * 2 + 1.8);

/**
 * Variants of a type are equally wide, so the ties by id and then variant keep them together and
 * in order.
 */
const byWidth = (a: Cell, b: Cell): number =>
  b.width - a.width || (a.id < b.id ? -1 : a.id > b.id ? 1 : a.variant - b.variant);

function rowsOf(cells: readonly Cell[], most: number): Row[] {
  const rows: Row[] = [];
  for (const cell of cells) {
    let row = rows[rows.length - 1];
    // With 64 at most, cells of 30, 30 and 10 break before the third, as 70 is too much. A cell
    // wider than the limit still gets a row of its own.
    if (!row || row.width + cell.width > most) {
      row = { cells: [], width: 0, depth: 0 };
      rows.push(row);
    }
    row.cells.push(cell);
    row.width += cell.width;
    row.depth = Math.max(row.depth, Math.min(cell.width, 30) + 1.5);
  }
  return rows;
}

interface ShowcaseOptions {
  readonly width?: number;
  /** Replaces parts of the map. */
  readonly def?: MapDefinition;
}

/** Every type and variant in rows, the widest first. */
export function vitrinOf(
  table: ObjectTable,
  name = 'Vitrin',
  { width = 64, def }: ShowcaseOptions = {},
): MapDefinition {
  const cells = Object.entries(table).flatMap(([id, type]) =>
    Array.from({ length: type.variants }, (_, variant): Cell => {
      return { id, variant, label: type.name ?? id, width: cellWidth(type) };
    }),
  );
  const rows = rowsOf(cells.sort(byWidth), width);
  const depth = rows.reduce((sum, row) => sum + row.depth, 0);
  const objects: ObjectPlacement[] = [];
  const labels: { text: string; at: MapPoint }[] = [];
  let edge = -depth / 2;
  for (const row of rows) {
    const z = edge + row.depth / 2;
    let x = -row.width / 2;
    let before = '';
    for (const { id, variant, label, width: cell } of row.cells) {
      objects.push({ type: id, at: [x + cell / 2, z], variant, rot: 0, scale: 1 });
      // One label for a run of variants. `before` starts empty in each row, so a type that
      // continues in the next row is named again there.
      if (id !== before) labels.push({ text: `${label} (${id})`, at: [x + 0.3, z + row.depth / 2 - 0.3] });
      before = id;
      x += cell;
    }
    edge += row.depth;
  }
  const size = [Math.max(40, width + 8), Math.max(40, depth + 14)] as const;
  // Spread last, so a field given in `def` replaces the whole field made here; lists are not
  // merged.
  return { name, size, seed: 5, objects, labels, spawns: [[0, depth / 2 + 3]], ...def };
}

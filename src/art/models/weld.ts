/*
 * Turns each corner into a row of rounded whole numbers, finds equal rows through a hash table,
 * and writes a new geometry with the first corner of each kind plus an index that keeps the corner
 * order. Every attribute takes part, so corners at one spot with different normals or colours stay
 * apart.
 */
import { BufferAttribute, BufferGeometry } from 'three';

/** Vertices count as one when all their values agree to this fraction. */
const GRID = 1e4;

/** Joins equal vertices into an indexed geometry; a whole figure takes a few milliseconds. */
export function weld(loose: BufferGeometry): BufferGeometry {
  const names = Object.keys(loose.attributes);
  const sources = names.map((name) => loose.getAttribute(name));
  const order = loose.index?.array;
  const count = order?.length ?? sources[0]?.count ?? 0;
  const width = sources.reduce((sum, { itemSize }) => sum + itemSize, 0);

  // One row of `width` numbers per corner, with the attributes side by side from `column` on.
  // 0.50001 and 0.50002 both become 5000 and match. Values must stay within about 214,000 of zero
  // to fit 32 bits.
  const keys = new Int32Array(count * width);
  let column = 0;
  for (const { array, itemSize } of sources) {
    for (let i = 0; i < count; i++) {
      const from = (order?.[i] ?? i) * itemSize;
      for (let k = 0; k < itemSize; k++) keys[i * width + column + k] = Math.round((array[from + k] as number) * GRID);
    }
    column += itemSize;
  }

  const same = (a: number, b: number): boolean => {
    for (let k = 0; k < width; k++) if (keys[a * width + k] !== keys[b * width + k]) return false;
    return true;
  };
  // An open hash table of the vertices kept so far, at most half full.
  const slots = new Int32Array(2 ** Math.ceil(Math.log2(count * 2 + 2))).fill(-1);
  const kept: number[] = [];
  const index = new Uint32Array(count);
  for (let i = 0; i < count; i++) {
    let hash = 0;
    for (let k = 0; k < width; k++)
      hash = Math.imul(hash ^ (keys[i * width + k] as number), 0x9e3779b1) ^ (hash >>> 15);
    let slot = (hash ^ (hash >>> 13)) & (slots.length - 1);
    while (slots[slot] !== -1 && !same(kept[slots[slot] as number] as number, i))
      slot = (slot + 1) & (slots.length - 1);
    // A slot holds a place in `kept`, and `kept` holds the corner's number; push returns the new
    // length, hence the -1.
    if (slots[slot] === -1) slots[slot] = kept.push(i) - 1;
    index[i] = slots[slot] as number;
  }

  const welded = new BufferGeometry();
  sources.forEach(({ array, itemSize }, s) => {
    const values = new Float32Array(kept.length * itemSize);
    kept.forEach((vertex, i) => {
      // Copies the unrounded values of the first corner; rounding serves only the comparison.
      const from = (order?.[vertex] ?? vertex) * itemSize;
      for (let k = 0; k < itemSize; k++) values[i * itemSize + k] = array[from + k] as number;
    });
    welded.setAttribute(names[s] as string, new BufferAttribute(values, itemSize));
  });
  return welded.setIndex(new BufferAttribute(kept.length < 65_536 ? new Uint16Array(index) : index, 1));
}

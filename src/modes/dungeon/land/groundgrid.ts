/*
 * Turns a sampled surface into a BufferGeometry with few triangles where the land is flat and
 * bare. A first pass marks squares as plain or fine; a second one lays triangles, and plain
 * squares take up the corners of fine neighbours. The corners in use are then renumbered and given
 * position, normal and distances. The work is done in generators that yield now and then, so that
 * a caller can spread it out.
 */
import { BufferAttribute, BufferGeometry, Sphere, Vector3 } from 'three';
import type { Surface } from './surface';

/** The ground as triangles: fine where it bends or where something is painted by its distance, elsewhere in squares. */

/** Cells of the surface along the side of a square; even, so that one corner is its middle. */
const SIDE = 4;
/** Paths, shores and beds show no farther than this from their edge. */
const BARE = 2;

/** Whether a square is level, with a cell around it for the light on its rim, and bare. */
function isPlain({ columns, rows, height, path, still, channel }: Surface, column: number, row: number): boolean {
  // A square cut off by the rim stays fine: with 10 columns the one at 8 would need column 12.
  if (column + SIDE >= columns || row + SIDE >= rows) return false;
  const level = height[row * columns + column];
  const last = Math.min(columns - 1, column + SIDE + 1);
  for (let r = Math.max(0, row - 1); r <= Math.min(rows - 1, row + SIDE + 1); r++) {
    for (let i = r * columns + Math.max(0, column - 1); i <= r * columns + last; i++) {
      if (height[i] !== level) return false;
      // Only distances stored at the corners matter. Plazas and zones are worked out per pixel and
      // look the same on large triangles.
      if (Math.min(path[i] as number, still[i] as number, channel[i] as number) < BARE) return false;
    }
  }
  return true;
}

/** Corners around a plain square. Sides that it shares with fine ground have as many as that, so that no gap opens. */
function rim(at: number, columns: number, fine: { front: boolean; right: boolean; back: boolean; left: boolean }) {
  const corners: number[] = [];
  const side = (from: number, step: number, isFine: boolean): void => {
    // Each side leaves out its last corner, with which the next side begins. The walk runs front,
    // right, back, left, which is counter-clockwise from above, so the triangles face up.
    for (let k = 0; k < SIDE; k += isFine ? 1 : SIDE) corners.push(from + k * step);
  };
  const front = at + SIDE * columns;
  side(front, 1, fine.front);
  side(front + SIDE, -columns, fine.right);
  side(at + SIDE, -1, fine.back);
  side(at, columns, fine.left);
  return corners;
}

/** Triangles as corners of the surface. */
function* trianglesOf(surface: Surface): Generator<void, number[]> {
  const { columns, rows } = surface;
  const wide = Math.ceil((columns - 1) / SIDE);
  const deep = Math.ceil((rows - 1) / SIDE);
  // Has to be complete before triangles are laid, because a square also asks its neighbours in
  // front and to the right.
  const plain = new Uint8Array(wide * deep);
  for (let z = 0; z < deep; z++) {
    for (let x = 0; x < wide; x++) plain[z * wide + x] = isPlain(surface, x * SIDE, z * SIDE) ? 1 : 0;
    yield;
  }
  // Beyond the land nothing is fine, so the outer rim gets no extra corners.
  const isFine = (x: number, z: number): boolean =>
    x >= 0 && x < wide && z >= 0 && z < deep && plain[z * wide + x] === 0;
  const found: number[] = [];
  for (let z = 0; z < deep; z++) {
    for (let x = 0; x < wide; x++) {
      const at = z * SIDE * columns + x * SIDE;
      if (isFine(x, z)) {
        // The last square may be narrower: 11 columns have 10 cells, which leaves 2 for the third
        // square.
        const across = Math.min(SIDE, columns - 1 - x * SIDE);
        for (let r = 0; r < Math.min(SIDE, rows - 1 - z * SIDE); r++) {
          for (let i = at + r * columns, end = i + across; i < end; i++) {
            found.push(i, i + columns, i + 1, i + 1, i + columns, i + columns + 1);
          }
        }
        continue;
      }
      const fine = { front: isFine(x, z + 1), right: isFine(x + 1, z), back: isFine(x, z - 1), left: isFine(x - 1, z) };
      const corners = rim(at, columns, fine);
      if (corners.length === 4) {
        const [a, b, c, d] = corners as [number, number, number, number];
        found.push(a, b, c, a, c, d);
        continue;
      }
      // A fan around the middle corner, two rows and two columns in. With one fine side the rim
      // has 4 + 3 = 7 corners and gives 7 triangles.
      const middle = at + (SIDE / 2) * (columns + 1);
      corners.forEach((corner, k) => {
        found.push(middle, corner, corners[(k + 1) % corners.length] as number);
      });
    }
    yield;
  }
  return found;
}

/**
 * Takes the normal from the heights of neighbouring samples, not from the triangles, so light
 * shows no seam between large and fine ones. At the rim the missing neighbour is replaced by the
 * corner itself and the span shrinks from 2 cells to 1. Needs at least two columns and two rows,
 * or it divides by zero.
 */
function slopeAt({ columns, rows, dx, dz, height }: Surface, i: number, up: Vector3): Vector3 {
  const column = i % columns;
  const left = column ? i - 1 : i;
  const right = column < columns - 1 ? i + 1 : i;
  const back = i >= columns ? i - columns : i;
  const front = i < columns * (rows - 1) ? i + columns : i;
  const slopeX = ((height[right] as number) - (height[left] as number)) / ((right - left) * dx);
  const slopeZ = ((height[front] as number) - (height[back] as number)) / (((front - back) / columns) * dz);
  return up.set(-slopeX, 1, -slopeZ).normalize();
}

export function* groundGeometry(surface: Surface): Generator<void, BufferGeometry> {
  const { columns, rows, x0, z0, dx, dz, height, path, still, channel } = surface;
  const index = yield* trianglesOf(surface);
  // Vertex number of each surface corner, -1 while unused; corners skipped inside plain squares
  // never become vertices.
  const places = new Int32Array(columns * rows).fill(-1);
  const used: number[] = [];
  for (let k = 0; k < index.length; k++) {
    const i = index[k] as number;
    // `push` returns the new length, so the first corner met gets 0.
    if (places[i] === -1) places[i] = used.push(i) - 1;
    index[k] = places[i] as number;
    if (k % 20_000 === 0) yield;
  }
  const position = new Float32Array(used.length * 3);
  const normal = new Float32Array(used.length * 3);
  const distance = new Float32Array(used.length * 3);
  const up = new Vector3();
  for (let k = 0, to = 0; k < used.length; k++, to += 3) {
    const i = used[k] as number;
    position[to] = x0 + (i % columns) * dx;
    position[to + 1] = height[i] as number;
    position[to + 2] = z0 + Math.floor(i / columns) * dz;
    slopeAt(surface, i, up).toArray(normal, to);
    // The shader reads these three as `vDist.x`, `.y` and `.z`; keep the order.
    distance[to] = path[i] as number;
    distance[to + 1] = still[i] as number;
    distance[to + 2] = channel[i] as number;
    if (k % 5000 === 0) yield;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('normal', new BufferAttribute(normal, 3));
  geometry.setAttribute('aDist', new BufferAttribute(distance, 3));
  geometry.setIndex(new BufferAttribute(new Uint32Array(index), 1));
  // Reaches from the origin past the corner at `x0`, `z0`, so it covers the land as long as that
  // is centred on the origin.
  geometry.boundingSphere = new Sphere(new Vector3(), Math.hypot(x0, z0) + 20);
  return geometry;
}

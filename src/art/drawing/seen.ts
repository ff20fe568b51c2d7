/**
 * What of a shape can be seen from far away. Most triangles of a building can't: they lie inside it, against a wall, or
 * are thinner than a pixel. The shape is painted small from all around, and what wins no pixel is left out.
 */

/** How a shape is looked at. */
export interface Looks {
  /** Size of a pixel, in units of the city. */
  readonly cell: number;
  /** Heights of the eye above the ground, in radians; below it for negative ones. */
  readonly pitches: readonly number[];
}

/** Directions around the shape at each height. */
const AROUND = 8;
const NOBODY = -1;

const at = (list: ArrayLike<number>, place: number): number => list[place] as number;

/** The corners as a far eye sees them: right, up and towards it, in pixels from the lower left. */
function looked(
  points: Float32Array,
  cell: number,
  turn: number,
  pitch: number,
): { at: Float32Array; w: number; h: number } {
  const [cosTurn, sinTurn, cosPitch, sinPitch] = [Math.cos(turn), Math.sin(turn), Math.cos(pitch), Math.sin(pitch)];
  const seen = new Float32Array(points.length);
  let [left, low] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  let [right, high] = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 0; i < points.length; i += 3) {
    const [x, y, z] = [at(points, i), at(points, i + 1), at(points, i + 2)];
    const ahead = x * sinTurn + z * cosTurn;
    const u = (x * cosTurn - z * sinTurn) / cell;
    const v = (y * cosPitch - ahead * sinPitch) / cell;
    seen[i] = u;
    seen[i + 1] = v;
    seen[i + 2] = ahead * cosPitch + y * sinPitch;
    left = Math.min(left, u);
    right = Math.max(right, u);
    low = Math.min(low, v);
    high = Math.max(high, v);
  }
  for (let i = 0; i < seen.length; i += 3) {
    seen[i] = at(seen, i) - left;
    seen[i + 1] = at(seen, i + 1) - low;
  }
  return { at: seen, w: Math.ceil(right - left) + 1, h: Math.ceil(high - low) + 1 };
}

/** Paints the triangles that face the eye and answers who is in front in every pixel. */
function paint({ at: seen, w, h }: ReturnType<typeof looked>): Int32Array {
  const front = new Int32Array(w * h).fill(NOBODY);
  const depth = new Float32Array(w * h).fill(Number.NEGATIVE_INFINITY);
  for (let i = 0; i < seen.length; i += 9) {
    const [ax, ay, az] = [at(seen, i), at(seen, i + 1), at(seen, i + 2)];
    const [bx, by, bz] = [at(seen, i + 3), at(seen, i + 4), at(seen, i + 5)];
    const [cx, cy, cz] = [at(seen, i + 6), at(seen, i + 7), at(seen, i + 8)];
    const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    if (area <= 0) continue;
    const [right, high] = [Math.min(w - 0.5, Math.max(ax, bx, cx)), Math.min(h - 0.5, Math.max(ay, by, cy))];
    const [left, low] = [Math.ceil(Math.min(ax, bx, cx) - 0.5), Math.ceil(Math.min(ay, by, cy) - 0.5)];
    for (let y = low + 0.5; y <= high; y++) {
      for (let x = left + 0.5; x <= right; x++) {
        const a = (bx - x) * (cy - y) - (by - y) * (cx - x);
        const b = (cx - x) * (ay - y) - (cy - y) * (ax - x);
        const c = area - a - b;
        if (a < 0 || b < 0 || c < 0) continue;
        const near = (a * az + b * bz + c * cz) / area;
        const pixel = (y - 0.5) * w + x - 0.5;
        if (near <= at(depth, pixel)) continue;
        depth[pixel] = near;
        front[pixel] = i / 9;
      }
    }
  }
  return front;
}

/** The numbers of the triangles that somebody sees, in their order; `points` are the corners of loose triangles. */
export function seenTriangles(points: Float32Array, { cell, pitches }: Looks): Uint32Array<ArrayBuffer> {
  const wins = new Uint8Array(points.length / 9);
  pitches.forEach((pitch, row) => {
    // Each height looks between the directions of the one before.
    for (let side = 0; side < AROUND; side++) {
      const turn = ((side + row / pitches.length) / AROUND) * 2 * Math.PI;
      for (const triangle of paint(looked(points, cell, turn, pitch))) if (triangle !== NOBODY) wins[triangle] = 1;
    }
  });
  const seen = new Uint32Array(wins.reduce((sum, win) => sum + win, 0));
  let place = 0;
  wins.forEach((win, triangle) => {
    if (win) seen[place++] = triangle;
  });
  return seen;
}

/**
 * What each look sees. One that follows another from the same heights, with larger pixels, is shown no more than that has
 * seen, and what is too small for it stays as it was.
 */
export function seenForms(points: Float32Array, looks: readonly Looks[]): Uint32Array<ArrayBuffer>[] {
  let before: Looks | undefined;
  let left = points;
  let numbers: Uint32Array<ArrayBuffer> = new Uint32Array();
  return looks.map((look) => {
    if (look.pitches !== before?.pitches) {
      left = points;
      numbers = Uint32Array.from({ length: points.length / 9 }, (_, triangle) => triangle);
    }
    before = look;
    const seen = seenTriangles(left, look);
    if (!seen.length) return numbers;
    const rest = new Float32Array(9 * seen.length);
    seen.forEach((triangle, place) => {
      rest.set(left.subarray(9 * triangle, 9 * triangle + 9), 9 * place);
    });
    const known = numbers;
    left = rest;
    numbers = seen.map((triangle) => at(known, triangle));
    return numbers;
  });
}

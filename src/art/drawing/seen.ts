/**
 * What of a shape can be seen from far away. Most triangles of a building can't: they lie inside it, against a wall, or
 * are thinner than a pixel. The shape is painted small from all around, and what wins no pixel is left out.
 */

/** Sizes of the pixels that a shape is looked at in, in units of the city. */
export interface Looks {
  readonly eye: readonly number[];
  /** Light ends where it leaves a shape, so a shadow needs what is seen from below. */
  readonly light: readonly number[];
}

/** Heights of the eye above the ground, in radians. */
const PITCHES = [0.45, 0.8, 1.15] as const;
/** Directions around the shape at each height. */
const AROUND = 8;
const NOBODY = -1;

const at = (list: ArrayLike<number>, place: number): number => list[place] as number;

type Spot = readonly [x: number, y: number, z: number];

/** The middle of the space that a shape takes, and half its size. */
function spaceOf(points: Float32Array): readonly [middle: Spot, half: Spot] {
  const least = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const most = least.map((value) => -value);
  for (let i = 0; i < points.length; i++) {
    const value = at(points, i);
    if (value < at(least, i % 3)) least[i % 3] = value;
    if (value > at(most, i % 3)) most[i % 3] = value;
  }
  const spot = (side: 1 | -1): Spot => {
    const [x, y, z] = least.map((low, k) => (at(most, k) + side * low) / 2);
    return [x ?? 0, y ?? 0, z ?? 0];
  };
  return [spot(1), spot(-1)];
}

/** How somebody far away sees a shape: `r` leads to the right and `u` up, both in pixels from the lower left, `t` to him. */
function viewOf([[mx, my, mz], [hx, hy, hz]]: readonly [Spot, Spot], cell: number, turn: number, pitch: number) {
  const [cosTurn, sinTurn, cosPitch, sinPitch] = [Math.cos(turn), Math.sin(turn), Math.cos(pitch), Math.sin(pitch)];
  const [rx, rz] = [cosTurn / cell, -sinTurn / cell];
  const [ux, uy, uz] = [(-sinTurn * sinPitch) / cell, cosPitch / cell, (-cosTurn * sinPitch) / cell];
  const halfW = Math.abs(rx) * hx + Math.abs(rz) * hz;
  const halfH = Math.abs(ux) * hx + Math.abs(uy) * hy + Math.abs(uz) * hz;
  return {
    rx,
    rz,
    left: halfW - rx * mx - rz * mz,
    w: Math.ceil(2 * halfW) + 1,
    ux,
    uy,
    uz,
    low: halfH - ux * mx - uy * my - uz * mz,
    h: Math.ceil(2 * halfH) + 1,
    tx: sinTurn * cosPitch,
    ty: sinPitch,
    tz: cosTurn * cosPitch,
  };
}

/** Who is in front in each pixel: first for the eye, then for the light that comes from the opposite side. */
class Painting {
  private w = 0;
  private h = 0;
  private front = new Int32Array();
  private depth = new Float32Array();

  private clear(w: number, h: number): void {
    const size = 2 * w * h;
    if (this.front.length < size) {
      this.front = new Int32Array(size);
      this.depth = new Float32Array(size);
    }
    this.front.fill(NOBODY, 0, size);
    this.depth.fill(Number.NEGATIVE_INFINITY, 0, size);
    this.w = w;
    this.h = h;
  }

  paint(points: Float32Array, view: ReturnType<typeof viewOf>, lit: boolean): void {
    const { rx, rz, left, w, ux, uy, uz, low, h, tx, ty, tz } = view;
    this.clear(w, h);
    const { front, depth } = this;
    for (let i = 0; i < points.length; i += 9) {
      const x0 = at(points, i);
      const y0 = at(points, i + 1);
      const z0 = at(points, i + 2);
      const x1 = at(points, i + 3);
      const y1 = at(points, i + 4);
      const z1 = at(points, i + 5);
      const x2 = at(points, i + 6);
      const y2 = at(points, i + 7);
      const z2 = at(points, i + 8);
      const ax = rx * x0 + rz * z0 + left;
      const bx = rx * x1 + rz * z1 + left;
      const cx = rx * x2 + rz * z2 + left;
      const x = Math.ceil(Math.min(ax, bx, cx) - 0.5) + 0.5;
      const right = Math.max(ax, bx, cx);
      // Most are too thin to cover the middle of any pixel.
      if (x > right) continue;
      const ay = ux * x0 + uy * y0 + uz * z0 + low;
      const by = ux * x1 + uy * y1 + uz * z1 + low;
      const cy = ux * x2 + uy * y2 + uz * z2 + low;
      const y = Math.ceil(Math.min(ay, by, cy) - 0.5) + 0.5;
      const top = Math.max(ay, by, cy);
      if (y > top) continue;
      const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
      if (area === 0 || (area < 0 && !lit)) continue;
      const side = Math.sign(area);
      const az = side * (tx * x0 + ty * y0 + tz * z0);
      const bz = side * (tx * x1 + ty * y1 + tz * z1);
      const cz = side * (tx * x2 + ty * y2 + tz * z2);
      // How much of the first two corners is in a pixel, and how that changes from one to the next.
      const aStep = (by - cy) / area;
      const bStep = (cy - ay) / area;
      const step = aStep * (az - cz) + bStep * (bz - cz);
      const first = (area > 0 ? 0 : w * h) + x - 0.5;
      for (let row = y; row <= top; row++) {
        let a = ((bx - x) * (cy - row) - (by - row) * (cx - x)) / area;
        let b = ((cx - x) * (ay - row) - (cy - row) * (ax - x)) / area;
        let near = cz + a * (az - cz) + b * (bz - cz);
        const start = first + (row - 0.5) * w;
        const end = start + right - x;
        for (let pixel = start; pixel <= end; pixel++) {
          if (a >= 0 && b >= 0 && a + b <= 1 && near > at(depth, pixel)) {
            depth[pixel] = near;
            front[pixel] = i / 9;
          }
          a += aStep;
          b += bStep;
          near += step;
        }
      }
    }
  }

  /** Notes who would be in front if the pixels were so many times as large. */
  note(wins: Uint8Array, size: number, lit: boolean): void {
    const { w, h, front } = this;
    for (let y = size / 2; y < h; y += size) {
      const row = ((lit ? h : 0) + Math.floor(y)) * w;
      for (let x = size / 2; x < w; x += size) {
        const triangle = at(front, row + Math.floor(x));
        if (triangle !== NOBODY) wins[triangle] = 1;
      }
    }
  }
}

/**
 * The numbers of the triangles that the eye sees in each size of pixels, and then those that the light leaves by. `points` are
 * the corners of loose triangles; sizes grow.
 */
export function seenForms(points: Float32Array, { eye, light }: Looks): Uint32Array<ArrayBuffer>[] {
  const cells = [...eye, ...light];
  const finest = Math.min(...cells);
  const wins = cells.map(() => new Uint8Array(points.length / 9));
  const space = spaceOf(points);
  const painting = new Painting();
  PITCHES.forEach((pitch, row) => {
    // Each height looks between the directions of the one before.
    for (let side = 0; side < AROUND; side++) {
      const turn = ((side + row / PITCHES.length) / AROUND) * 2 * Math.PI;
      painting.paint(points, viewOf(space, finest, turn, pitch), light.length > 0);
      wins.forEach((won, i) => {
        painting.note(won, at(cells, i) / finest, i >= eye.length);
      });
    }
  });
  const forms: Uint32Array<ArrayBuffer>[] = [];
  wins.forEach((won, i) => {
    const seen = new Uint32Array(won.reduce((sum, win) => sum + win, 0));
    let place = 0;
    won.forEach((win, triangle) => {
      if (win) seen[place++] = triangle;
    });
    // What is too small for these pixels stays as it was in finer ones.
    const finer = i === eye.length ? undefined : forms[i - 1];
    forms.push(seen.length ? seen : (finer ?? seen));
  });
  return forms;
}

import { type Random, seededRandom } from '../../core/rand';

/** Paints the grey patterns of brick, thatch, soil and the rest, one layer each, the same on every run. */

export const SIZE = 256;
const LAYER_BYTES = SIZE * SIZE * 4;
const WRAP = SIZE - 1;
export const NEUTRAL = 128;

type Range = readonly [low: number, high: number];

/** One layer in the making. Whatever leaves it on one side comes back on the other. */
class DetailCanvas {
  /** Brightness, 128 is neutral. */
  readonly lum = new Float32Array(SIZE * SIZE).fill(NEUTRAL);
  /** How much of the joint's own grey shows through, 0 to 1. */
  readonly grout = new Float32Array(SIZE * SIZE);

  private at(x: number, y: number): number {
    return (Math.round(y) & WRAP) * SIZE + (Math.round(x) & WRAP);
  }

  set(x: number, y: number, lum: number, grout?: number): void {
    const i = this.at(x, y);
    this.lum[i] = lum;
    if (grout !== undefined) this.grout[i] = grout;
  }

  add(x: number, y: number, value: number): void {
    const i = this.at(x, y);
    this.lum[i] = (this.lum[i] as number) + value;
  }

  blob(x: number, y: number, radius: number, value: number): void {
    for (let dy = -radius; dy <= radius; dy++) {
      for (let dx = -radius; dx <= radius; dx++) {
        const w = 1 - Math.sqrt(dx * dx + dy * dy) / radius;
        if (w > 0) this.add(x + dx, y + dy, value * w * w);
      }
    }
  }

  line(x0: number, y0: number, x1: number, y1: number, value: number): void {
    const steps = Math.ceil(Math.hypot(x1 - x0, y1 - y0)) + 1;
    for (let i = 0; i < steps; i++) {
      this.add(x0 + ((x1 - x0) * i) / steps, y0 + ((y1 - y0) * i) / steps, value);
    }
  }

  /** Adds to a whole row. */
  stripe(y: number, value: number): void {
    for (let x = 0; x < SIZE; x++) this.add(x, y, value);
  }

  noise(rng: Random, amount: number): void {
    for (let i = 0; i < this.lum.length; i++) this.lum[i] = (this.lum[i] as number) + (rng() - 0.5) * amount;
  }

  transpose(): void {
    for (const field of [this.lum, this.grout]) {
      for (let y = 0; y < SIZE; y++) {
        for (let x = 0; x < y; x++) {
          const [i, j] = [y * SIZE + x, x * SIZE + y];
          const kept = field[i] as number;
          field[i] = field[j] as number;
          field[j] = kept;
        }
      }
    }
  }
}

/** Soft spots anywhere, `radius` to `radius + spread` wide. */
function blobs(
  canvas: DetailCanvas,
  rng: Random,
  count: number,
  radius: number,
  spread: number,
  value: (rng: Random) => number,
): void {
  for (let i = 0; i < count; i++) {
    const x = SIZE * rng();
    const y = SIZE * rng();
    const r = radius + Math.floor(spread * rng());
    canvas.blob(x, y, r, value(rng));
  }
}

/** Wandering hairlines; `step` gives the next move. */
function cracks(
  canvas: DetailCanvas,
  rng: Random,
  count: number,
  steps: number,
  value: number,
  step: (rng: Random) => [number, number],
): void {
  for (let i = 0; i < count; i++) {
    let x = SIZE * rng();
    let y = SIZE * rng();
    for (let k = 0; k < steps; k++) {
      const [dx, dy] = step(rng);
      canvas.line(x, y, x + dx, y + dy, value);
      x += dx;
      y += dy;
    }
  }
}

interface Joint {
  readonly width: number;
  readonly lum: number;
  readonly grout: number;
}

/** Round stones with joints between them. */
function voronoiStones(
  canvas: DetailCanvas,
  rng: Random,
  count: number,
  lum: Range,
  joint: Joint,
  verticalStretch = 1,
): void {
  const xs = new Float64Array(count);
  const ys = new Float64Array(count);
  const tones = new Float64Array(count);
  for (let i = 0; i < count; i++) {
    xs[i] = SIZE * rng();
    ys[i] = SIZE * rng();
    tones[i] = lum[0] + rng() * (lum[1] - lum[0]);
  }
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) {
      let nearest = Number.POSITIVE_INFINITY;
      let second = Number.POSITIVE_INFINITY;
      let stone = 0;
      for (let i = 0; i < count; i++) {
        let dx = Math.abs(x - (xs[i] as number));
        let dy = Math.abs(y - (ys[i] as number));
        if (dx > SIZE / 2) dx = SIZE - dx;
        if (dy > SIZE / 2) dy = SIZE - dy;
        dy *= verticalStretch;
        const d = dx * dx + dy * dy;
        if (d < nearest) {
          second = nearest;
          nearest = d;
          stone = i;
        } else if (d < second) second = d;
      }
      const inside = (Math.sqrt(second) - Math.sqrt(nearest)) / 2 - joint.width;
      if (inside < 0) canvas.set(x, y, joint.lum, joint.grout);
      else canvas.set(x, y, (tones[stone] as number) - 4 * Math.max(0, 6 - inside));
    }
  }
}

/** Courses of blocks, every other one shifted by half a block. */
function blockRows(
  canvas: DetailCanvas,
  rng: Random,
  height: number,
  widths: readonly number[],
  lum: Range,
  joint: Joint,
  bevel = 0,
): void {
  for (let row = 0; row < SIZE / height; row++) {
    const y0 = row * height;
    let x0 = row % 2 === 1 ? (widths[0] ?? 0) / 2 : 0;
    const course: number[] = [];
    for (let filled = 0; filled < SIZE; ) {
      const width = Math.min(widths[Math.floor(rng() * widths.length)] ?? SIZE, SIZE - filled);
      course.push(width);
      filled += width;
    }
    for (const width of course) {
      const tone = lum[0] + rng() * (lum[1] - lum[0]);
      for (let t = 0; t < height; t++) {
        for (let a = 0; a < width; a++) {
          if (a < joint.width || t < joint.width) {
            canvas.set(x0 + a, y0 + t, joint.lum, joint.grout);
            continue;
          }
          let shade = 0;
          if (bevel > 0) {
            if (t < joint.width + bevel || a < joint.width + bevel) shade += 10;
            if (t >= height - bevel || a >= width - bevel) shade -= 14;
          }
          canvas.set(x0 + a, y0 + t, tone + shade, 0);
        }
      }
      x0 += width;
    }
  }
}

/** Eight boards side by side with grain, a butt joint each and here and there a knot. */
function planks(canvas: DetailCanvas, rng: Random): void {
  for (let x0 = 0; x0 < SIZE; x0 += 32) {
    const tone = 108 + 40 * rng();
    for (let y = 0; y < SIZE; y++) {
      for (let a = 0; a < 32; a++) canvas.set(x0 + a, y, a < 2 ? 58 : tone, a < 2 ? 0.2 : 0);
    }
    for (let k = 0; k < 7; k++) {
      const x = x0 + 3 + 26 * rng();
      const phase = 6 * rng();
      const sway = 0.6 + 1.2 * rng();
      const value = 30 * (rng() - 0.5);
      for (let y = 0; y < SIZE; y++) {
        canvas.add(x + sway * Math.sin(((y + 40 * phase) / SIZE) * 4 * Math.PI), y, value);
      }
    }
    const joint = Math.floor(SIZE * rng());
    for (let a = 2; a < 32; a++) {
      canvas.set(x0 + a, joint, 62, 0.2);
      canvas.set(x0 + a, joint + 1, 80);
    }
    if (rng() < 0.7) {
      const x = x0 + 8 + 16 * rng();
      const y = SIZE * rng();
      canvas.blob(x, y, 4, -40);
      canvas.blob(x, y, 2, -20);
    }
  }
  canvas.noise(rng, 10);
}

/** Rounded roof tiles, each darker toward the one that overlaps it. */
function roofTiles(canvas: DetailCanvas, rng: Random): void {
  for (let row = 0; row < 8; row++) {
    for (let column = 0; column < 8; column++) {
      const x0 = column * 32 + (row % 2) * 16;
      const tone = 120 + 34 * rng();
      for (let t = 0; t < 32; t++) {
        for (let a = 0; a < 32; a++) {
          const s = (a + 0.5) / 32 - 0.5;
          const edge = 5 * (1 - Math.sqrt(Math.max(0, 1 - 4 * s * s)));
          const side = Math.min(a, 31 - a) < 3 ? 24 : 0;
          if (t < edge) canvas.set(x0 + a, row * 32 + t, 64, 0.25);
          else canvas.set(x0 + a, row * 32 + t, tone - (30 * t) / 32 - side, 0);
        }
      }
    }
  }
}

const around =
  (range: number) =>
  (rng: Random): number =>
    range * (rng() - 0.5);

interface Layer {
  readonly seed: number;
  readonly paint: (canvas: DetailCanvas, rng: Random) => void;
}

/** The first fifteen follow the material ids; cobbled roads and paved ground come after them. */
const LAYERS: readonly Layer[] = [
  { seed: 11, paint: paintGrass },
  { seed: 23, paint: paintSoil },
  {
    seed: 37,
    paint(canvas, rng) {
      voronoiStones(canvas, rng, 64, [112, 160], { width: 2.2, lum: 62, grout: 0.35 });
      canvas.noise(rng, 16);
    },
  },
  {
    seed: 41,
    paint(canvas, rng) {
      blobs(canvas, rng, 60, 10, 26, around(22));
      canvas.noise(rng, 12);
      cracks(canvas, rng, 5, 10, -18, (r) => [8 * (r() - 0.5), 7 * r()]);
      blobs(canvas, rng, 4, 5, 4, () => -24);
    },
  },
  {
    seed: 53,
    paint(canvas, rng) {
      blockRows(canvas, rng, 32, [64], [100, 148], { width: 4, lum: 168, grout: 1 }, 2);
      canvas.noise(rng, 22);
    },
  },
  {
    seed: 61,
    paint(canvas, rng) {
      blockRows(canvas, rng, 64, [64, 96, 128], [108, 152], { width: 3, lum: 150, grout: 0.75 }, 3);
      blobs(canvas, rng, 50, 6, 10, around(16));
      canvas.noise(rng, 18);
    },
  },
  {
    seed: 71,
    paint(canvas, rng) {
      voronoiStones(canvas, rng, 26, [100, 158], { width: 2.6, lum: 78, grout: 0.5 }, 1.4);
      canvas.noise(rng, 20);
    },
  },
  { seed: 83, paint: planks },
  {
    seed: 89,
    paint(canvas, rng) {
      planks(canvas, rng);
      canvas.transpose();
    },
  },
  {
    seed: 97,
    paint(canvas, rng) {
      roofTiles(canvas, rng);
      canvas.noise(rng, 14);
    },
  },
  {
    seed: 101,
    paint(canvas, rng) {
      blockRows(canvas, rng, 32, [32, 32, 64], [92, 158], { width: 2, lum: 60, grout: 0.2 });
      for (let y = 0; y < SIZE; y += 32) {
        canvas.stripe(y + 2, -26);
        canvas.stripe(y + 3, -14);
      }
      canvas.noise(rng, 16);
    },
  },
  { seed: 109, paint: paintThatch },
  { seed: 113, paint: paintMarble },
  {
    seed: 127,
    paint(canvas, rng) {
      for (let y = 0; y < SIZE; y++) {
        for (let x = 0; x < SIZE; x++) {
          const thread = ((x >> 1) + (y >> 1)) % 2 === 1 ? 7 : -7;
          const fold = 12 * Math.sin((8 * Math.PI * x) / SIZE) + 5 * Math.sin((18 * Math.PI * x) / SIZE + 1);
          canvas.set(x, y, NEUTRAL + thread + fold);
        }
      }
      canvas.noise(rng, 8);
    },
  },
  {
    seed: 131,
    paint(canvas, rng) {
      blockRows(canvas, rng, 64, [128, 96, 64], [116, 146], { width: 5, lum: 142, grout: 0.4 });
      for (let i = 0; i < 1400; i++) {
        const x = SIZE * rng();
        const y = SIZE * rng();
        const angle = Math.PI * rng();
        canvas.line(x, y, x + 3 * Math.cos(angle), y + 3 * Math.sin(angle), 20);
      }
      blobs(canvas, rng, 50, 8, 14, around(22));
      canvas.noise(rng, 14);
    },
  },
  {
    seed: 137,
    paint(canvas, rng) {
      voronoiStones(canvas, rng, 46, [104, 170], { width: 2.6, lum: 46, grout: 0.4 }, 1.15);
      for (let i = 0; i < canvas.lum.length; i++) {
        if (canvas.grout[i] === 0) canvas.lum[i] = (canvas.lum[i] as number) - 6;
      }
      blobs(canvas, rng, 40, 8, 16, around(18));
      canvas.noise(rng, 12);
    },
  },
  {
    seed: 149,
    paint(canvas, rng) {
      blobs(canvas, rng, 46, 10, 24, around(26));
      blobs(canvas, rng, 160, 2, 3, (r) => -10 - 12 * r());
      canvas.noise(rng, 16);
      cracks(canvas, rng, 7, 8, -20, (r) => [9 * (r() - 0.5), 9 * (r() - 0.5)]);
    },
  },
];

function paintGrass(canvas: DetailCanvas, rng: Random): void {
  blobs(canvas, rng, 40, 14, 20, around(50));
  for (let i = 0; i < 5200; i++) {
    const x = SIZE * rng();
    const y = SIZE * rng();
    const angle = 2 * Math.PI * rng();
    const length = 2 + 5 * rng();
    canvas.line(x, y, x + length * Math.cos(angle), y + length * Math.sin(angle), 64 * (rng() - 0.45));
  }
  canvas.noise(rng, 14);
}

function paintSoil(canvas: DetailCanvas, rng: Random): void {
  blobs(canvas, rng, 30, 16, 24, around(56));
  blobs(canvas, rng, 260, 3, 5, around(40));
  canvas.noise(rng, 30);
  for (let i = 0; i < 140; i++) {
    const x = SIZE * rng();
    const y = SIZE * rng();
    const pebble = 1 + Math.floor(4 * rng());
    canvas.blob(x + 1, y + 1, pebble + 1, -26);
    canvas.blob(x, y, pebble, 34);
  }
  cracks(canvas, rng, 6, 14, -22, (r) => [10 * (r() - 0.5), 10 * (r() - 0.5)]);
}

function paintThatch(canvas: DetailCanvas, rng: Random): void {
  for (let i = 0; i < 9000; i++) {
    const x = SIZE * rng();
    const y = SIZE * rng();
    const length = 4 + 9 * rng();
    const lean = 2 * (rng() - 0.5);
    canvas.line(x, y, x + lean, y - length, 60 * (rng() - 0.5));
  }
  for (let y = 0; y < SIZE; y += 32) {
    for (let k = 0; k < 4; k++) canvas.stripe(y + k, -30 + 7 * k);
  }
}

function paintMarble(canvas: DetailCanvas, rng: Random): void {
  canvas.lum.fill(136);
  blobs(canvas, rng, 30, 12, 20, around(14));
  for (let i = 0; i < 9; i++) {
    let x = SIZE * rng();
    let y = SIZE * rng();
    let angle = 2 * Math.PI * rng();
    for (let k = 0; k < 90; k++) {
      angle += 0.6 * (rng() - 0.5);
      const [toX, toY] = [x + 3 * Math.cos(angle), y + 3 * Math.sin(angle)];
      canvas.line(x, y, toX, toY, -16 - 10 * rng());
      [x, y] = [toX, toY];
    }
  }
  canvas.noise(rng, 6);
}

/** Writes one layer as pixels; every layer is neutral on average, so that it never darkens a colour. */
export function paintDetailLayer(layer: number, pixels: Uint8Array, offset: number): void {
  const recipe = LAYERS[layer];
  if (!recipe) return;
  const canvas = new DetailCanvas();
  recipe.paint(canvas, seededRandom(recipe.seed));
  const { lum, grout } = canvas;
  let sum = 0;
  for (let i = 0; i < lum.length; i++) sum += lum[i] as number;
  const shift = NEUTRAL - sum / lum.length;
  for (let i = 0, k = offset; i < lum.length; i++, k += 4) {
    pixels[k] = Math.max(0, Math.min(255, (lum[i] as number) + shift));
    pixels[k + 1] = Math.max(0, Math.min(255, 255 * (grout[i] as number)));
    pixels[k + 2] = 0;
    pixels[k + 3] = 255;
  }
}

/** All layers behind each other. */
export function* paintDetail(): Generator<void, Uint8Array<ArrayBuffer>> {
  const pixels = new Uint8Array(LAYER_BYTES * LAYERS.length);
  for (let layer = 0; layer < LAYERS.length; layer++) {
    yield;
    paintDetailLayer(layer, pixels, layer * LAYER_BYTES);
  }
  return pixels;
}

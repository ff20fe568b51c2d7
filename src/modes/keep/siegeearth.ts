import { canvasPen, glowBlot, type Pen } from '../../art/drawing/paint';
import { clamp, TAU } from '../../core/math';
import { hash01 } from './meshbuilder';

/** What an army's feet and wheels leave of the lawn behind a broken gate: bare earth that frays into the grass. */

/** Metres along the wall and away from it, and pixels for each. */
export const EARTH = { wide: 68, deep: 46, scale: 20 } as const;
/** What is soft needs fewer. */
const SOFT = 7;
/** The gate lies at the upper edge; the fight's middle is so far below it. */
export const EARTH_MIDDLE = 21;
/** Where an army treads, from the middle to the edge; the middle lies so far in toward the court from the fight's. */
export const FIELD = { wide: 25, deep: 13, in: 1.5 } as const;

const SOIL = ['152,126,94', '145,119,88', '159,133,100', '138,113,82'] as const;
const DAMP = '72,50,36';
const DRY = '190,158,118';
const LIGHT = 'rgb(214 176 128 / 0.3)';
const STONES = ['rgb(196 178 158)', 'rgb(168 150 136)', 'rgb(136 120 112)'] as const;
const GRASS = '104,140,66';
const BLADES = ['rgb(44 66 22 / 0.5)', 'rgb(176 196 84 / 0.5)', 'rgb(84 116 40 / 0.6)'] as const;
/** Each so many-th thing lies in the lane toward the gate. */
const LANE = 5;
/** So much is painted at a stretch. */
const STROKES = 60;

function disc(g: Pen, x: number, y: number, rx: number, ry = rx, turn = 0): void {
  g.beginPath();
  g.ellipse(x, y, rx, ry, turn, 0, TAU);
  g.fill();
}

/** Rows of pixels that are cut at a stretch, and the side of the noise that frays the cut. */
const ROWS = 24;
const FRAY = 128;

/** Coarse and fine noise around 0, to be laid as tiles. */
function fray(): Float32Array {
  const noise = new Float32Array(FRAY * FRAY);
  for (const [cell, much] of [
    [16, 0.34],
    [4, 0.3],
  ] as const) {
    const n = FRAY / cell;
    const knots = Float32Array.from({ length: n * n }, (_, i) => hash01(0.37 * i + cell) - 0.5);
    const knot = (x: number, y: number): number => knots[(y % n) * n + (x % n)] as number;
    for (let i = 0; i < noise.length; i++) {
      const [u, v] = [(i % FRAY) / cell, Math.floor(i / FRAY) / cell];
      const [x, y] = [Math.floor(u), Math.floor(v)];
      const [p, q] = [u - x, v - y];
      const upper = knot(x, y) * (1 - p) + knot(x + 1, y) * p;
      const lower = knot(x, y + 1) * (1 - p) + knot(x + 1, y + 1) * p;
      noise[i] = (noise[i] as number) + much * (upper * (1 - q) + lower * q);
    }
  }
  return noise;
}

/** Soft soil gets a broken edge, and lies in the shade of the turf beside it. */
function* cutTurf(g: Pen, width: number, height: number): Generator<void> {
  const noise = fray();
  for (let top = 0; top < height; top += ROWS) {
    yield;
    const part = g.getImageData(0, top, width, Math.min(ROWS, height - top));
    const { data } = part;
    for (let i = 3, n = 0; i < data.length; i += 4, n++) {
      const soft = data[i] as number;
      if (soft === 0) continue;
      const y = top + Math.floor(n / width);
      const inside = soft / 255 - 0.5 + (noise[(y % FRAY) * FRAY + ((n % width) % FRAY)] as number);
      data[i] = 255 * clamp(7 * inside, 0, 1);
      // The turf is higher than what was trodden.
      const shade = 0.62 + 1.5 * inside;
      if (shade >= 1 || inside <= 0) continue;
      for (let c = i - 3; c < i; c++) data[c] = (data[c] as number) * shade;
    }
    g.putImageData(part, 0, top);
  }
}

/** Wheels came through the gate and went apart. */
const TRACKS = [
  [-1.2, -9, -17],
  [1, 5, 20],
  [0.2, -2, -3],
] as const;

function tracks(g: Pen): void {
  for (const [from, by, to] of TRACKS) {
    for (const side of [-0.8, 0.8]) {
      for (const [style, width, off] of [
        [LIGHT, 0.62, 0.12],
        ['rgb(58 38 28 / 0.42)', 0.36, 0],
      ] as const) {
        g.strokeStyle = style;
        g.lineWidth = width;
        g.beginPath();
        g.moveTo(from + side + off, -EARTH_MIDDLE);
        g.bezierCurveTo(from + side + off, -8, by + side + off, -2, to + side + off, 16);
        g.stroke();
      }
    }
  }
}

/** The pen of a canvas with so many pixels for a metre: the fight's middle is the origin, and the gate lies above it. */
function earthPen(scale: number): Pen {
  const { wide, deep } = EARTH;
  const g = canvasPen(wide * scale, deep * scale);
  g.setTransform(scale, 0, 0, scale, (wide * scale) / 2, EARTH_MIDDLE * scale);
  return g;
}

/** Draws things all over the field; `far` is 1 at its edge. */
function* spread(
  n: number,
  seed: number,
  draw: (x: number, y: number, far: number, i: number) => void,
): Generator<void> {
  for (let i = 0; i < n; i++) {
    if (i % STROKES === 0) yield;
    const [a, far] = [TAU * hash01(1.7 * i + seed), Math.sqrt(hash01(2.9 * i + seed))];
    // Toward the gate it is a lane.
    if (i % LANE === 0) draw(6.5 * far * Math.cos(a), -13 + 8 * far * Math.sin(a), far, i);
    else draw(FIELD.wide * far * Math.cos(a), FIELD.deep * far * Math.sin(a) + FIELD.in, far, i);
  }
}

function* paintSoil(soil: Pen): Generator<void> {
  yield* spread(420, 3, (x, y, far, i) => {
    glowBlot(soil, x, y, 2.2 + 3.4 * hash01(5.1 * i) * (1.3 - far), SOIL[i % SOIL.length] as string, 0.85);
  });
  // Worn places in the grass around it.
  yield* spread(130, 47, (x, y, far, i) => {
    if (far > 0.5) glowBlot(soil, 1.3 * x, 1.4 * y, 0.8 + 1.8 * hash01(6.1 * i), SOIL[i % SOIL.length] as string, 0.8);
  });
  // What is left of the lawn.
  soil.globalCompositeOperation = 'destination-out';
  yield* spread(150, 31, (x, y, far, i) => {
    if (far > 0.66 && i % LANE) glowBlot(soil, x, y, 0.5 + 1.3 * hash01(4.3 * i), SOIL[0], 0.9);
  });
  soil.globalCompositeOperation = 'source-atop';
  yield* spread(240, 11, (x, y, _, i) => {
    glowBlot(soil, x, y, 1.2 + 2.8 * hash01(3.7 * i), i % 2 ? DAMP : DRY, 0.2);
  });
  // Damp at the rim, and dry where the sun lies.
  const sun = soil.createRadialGradient(0, 1, 5, 0, 1, 27);
  sun.addColorStop(0, 'rgb(255 226 170 / 0.2)');
  sun.addColorStop(0.45, 'rgb(160 120 90 / 0)');
  sun.addColorStop(1, 'rgb(44 34 40 / 0.34)');
  soil.fillStyle = sun;
  soil.fillRect(-EARTH.wide / 2, -EARTH_MIDDLE, EARTH.wide, EARTH.deep);
}

function* stepsAndStones(g: Pen): Generator<void> {
  // A sole and its heel.
  yield* spread(420, 23, (x, y, _, i) => {
    const turn = 3 * hash01(7.3 * i);
    g.fillStyle = 'rgb(58 38 28 / 0.3)';
    disc(g, x, y, 0.21, 0.11, turn);
    disc(g, x - 0.32 * Math.cos(turn), y - 0.32 * Math.sin(turn), 0.1, 0.09);
  });
  yield* spread(520, 61, (x, y, _, i) => {
    const r = 0.05 + 0.11 * hash01(3.9 * i) ** 2;
    g.fillStyle = 'rgb(48 32 28 / 0.55)';
    disc(g, x + 0.5 * r, y + 0.5 * r, 1.2 * r, 0.9 * r);
    g.fillStyle = STONES[i % STONES.length] as string;
    disc(g, x, y, 1.2 * r, 0.8 * r, hash01(i));
  });
}

/** Blades of the lawn around it, most of them near the camera. */
function* blades(g: Pen): Generator<void> {
  g.lineWidth = 0.07;
  for (let i = 0; i < 1500; i++) {
    if (i % STROKES === 0) yield;
    const [x, y] = [(hash01(1.3 * i + 7) - 0.5) * (EARTH.wide - 2), 6 + 18 * hash01(2.3 * i + 5)];
    g.strokeStyle = BLADES[i % BLADES.length] as string;
    g.beginPath();
    for (const lean of [-0.16, 0.02, 0.18]) {
      g.moveTo(x + 0.5 * lean, y);
      g.lineTo(x + lean, y - 0.3 - 0.2 * hash01(i + lean));
    }
    g.stroke();
  }
}

export function* paintEarth(): Generator<void, HTMLCanvasElement> {
  const { wide, deep, scale } = EARTH;
  const g = earthPen(scale);
  const soil = earthPen(SOFT);
  yield* paintSoil(soil);
  g.drawImage(soil.canvas, -wide / 2, -EARTH_MIDDLE, wide, deep);
  yield* cutTurf(g, wide * scale, deep * scale);
  g.globalCompositeOperation = 'source-atop';
  tracks(g);
  yield* stepsAndStones(g);
  g.globalCompositeOperation = 'destination-over';
  yield* blades(g);
  // No road shows through where the lawn is left.
  yield* spread(150, 31, (x, y, far, i) => {
    if (far > 0.66 && far < 0.92 && i % LANE) glowBlot(g, x, y, 1 + 2.2 * hash01(4.3 * i), GRASS, 1);
  });
  return g.canvas;
}

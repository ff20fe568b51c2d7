import type { CanvasTexture } from 'three';
import { canvasPen, glowBlot, groundTexture, type Pen } from '../../art/drawing/paint';
import { TAU } from '../../core/math';
import { hash01 } from './meshbuilder';

/** What an army's feet and wheels leave of the lawn behind a broken gate: bare earth that frays into the grass. */

/** Metres along the wall and away from it, and pixels for each. */
export const EARTH = { wide: 68, deep: 46, scale: 15 } as const;
/** The gate lies at the upper edge; the fight's middle is so far below it. */
export const EARTH_MIDDLE = 21;

const SOIL = ['152,126,94', '145,119,88', '159,133,100', '138,113,82'] as const;
const DAMP = '72,50,36';
const DRY = '190,158,118';
const LIGHT = 'rgb(214 176 128 / 0.3)';
const GRASS = '96,122,54';
/** So much is painted at a stretch. */
const STROKES = 60;

function disc(g: Pen, x: number, y: number, rx: number, ry = rx, turn = 0): void {
  g.beginPath();
  g.ellipse(x, y, rx, ry, turn, 0, TAU);
  g.fill();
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
        g.moveTo(from + side + off, -21);
        g.bezierCurveTo(from + side + off, -8, by + side + off, -2, to + side + off, 16);
        g.stroke();
      }
    }
  }
}

/** Painted in metres, with the fight's middle as the origin and the gate above it. */
export function* paintEarth(): Generator<void, CanvasTexture> {
  const { wide, deep, scale } = EARTH;
  const g = canvasPen(wide * scale, deep * scale);
  g.setTransform(scale, 0, 0, scale, (wide * scale) / 2, EARTH_MIDDLE * scale);
  const spread = function* (n: number, seed: number, draw: (x: number, y: number, far: number, i: number) => void) {
    for (let i = 0; i < n; i++) {
      if (i % STROKES === 0) yield;
      const [a, far] = [TAU * hash01(1.7 * i + seed), Math.sqrt(hash01(2.9 * i + seed))];
      // Toward the gate it is a lane.
      const lane = i % 5 === 0;
      if (lane) draw(6.5 * far * Math.cos(a), -13 + 8 * far * Math.sin(a), far, i);
      else draw(25 * far * Math.cos(a), 13 * far * Math.sin(a) + 1.5, far, i);
    }
  };
  yield* spread(420, 3, (x, y, far, i) => {
    glowBlot(g, x, y, 2.2 + 3.4 * hash01(5.1 * i) * (1.3 - far), SOIL[i % SOIL.length] as string, 0.85);
  });
  // Worn places in the grass around it.
  yield* spread(130, 47, (x, y, far, i) => {
    if (far > 0.5) glowBlot(g, 1.3 * x, 1.4 * y, 0.8 + 1.8 * hash01(6.1 * i), SOIL[i % SOIL.length] as string, 0.4);
  });
  g.globalCompositeOperation = 'source-atop';
  yield* spread(240, 11, (x, y, _, i) => {
    glowBlot(g, x, y, 1.2 + 2.8 * hash01(3.7 * i), i % 2 ? DAMP : DRY, 0.2);
  });
  // Damp at the rim, and dry where the sun lies.
  const sun = g.createRadialGradient(0, 1, 5, 0, 1, 27);
  sun.addColorStop(0, 'rgb(255 226 170 / 0.2)');
  sun.addColorStop(0.45, 'rgb(160 120 90 / 0)');
  sun.addColorStop(1, 'rgb(44 34 40 / 0.5)');
  g.fillStyle = sun;
  g.fillRect(-wide / 2, -EARTH_MIDDLE, wide, deep);
  tracks(g);
  // Steps.
  yield* spread(420, 23, (x, y, _, i) => {
    g.fillStyle = 'rgb(66 44 32 / 0.18)';
    disc(g, x, y, 0.26, 0.14, 3 * hash01(7.3 * i));
  });
  // What is left of the lawn.
  yield* spread(260, 31, (x, y, far, i) => {
    if (far < 0.62) return;
    glowBlot(g, x, y, 0.6 + 1.4 * hash01(4.3 * i), GRASS, 0.6);
  });
  return groundTexture(g.canvas);
}

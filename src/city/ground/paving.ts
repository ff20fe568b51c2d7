/*
 * Paints pavement on a canvas, either as rings around a centre or as a bordered square plot.
 * Lengths are in ground units and are scaled by the pen's `k` just before drawing. Stones are
 * drawn smaller than their place, so what was painted beneath shows as joints. The caller's
 * `random` is drawn from stone by stone, so adding or moving a draw changes what is painted after
 * it.
 */
import { glowBlot, rgbaText } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';
import { type GroundPen, jitterColor } from './roads';

/** Paved squares and rings, stone by stone. */

const JOINT = 0.07;

/** Part of a ring, pulled in by half a joint on all sides, in the pen's fill colour. */
export function fillSector(
  { g, px, k }: GroundPen,
  cx: number,
  cz: number,
  r0: number,
  r1: number,
  a0: number,
  a1: number,
  gap: number,
): void {
  const d = gap / 2;
  // The joint as an angle at the middle radius: a gap of 0.07 between radii 2 and 3 gives 0.035 /
  // 2.5 = 0.014. The floor of 0.5 keeps it small near the centre.
  const m = d / Math.max(0.5, (r0 + r1) / 2);
  g.beginPath();
  g.arc(px(cx), px(cz), (r1 - d) * k, a0 + m, a1 - m);
  g.arc(px(cx), px(cz), Math.max(0, r0 + d) * k, a1 - m, a0 + m, true);
  g.closePath();
  g.fill();
}

/** Courses of stones around a centre, from `r0` out to `r1`. */
export function paveRings(
  pen: GroundPen,
  random: () => number,
  cx: number,
  cz: number,
  r0: number,
  r1: number,
  a0: number,
  a1: number,
  step: number,
  stone: number,
  base: Rgb,
  jitter: number,
): void {
  const full = a1 - a0 >= TAU - 0.001;
  // The last course is cut to fit: from 2 to 4 in steps of 0.8, it runs from 3.6 to 4. A remainder
  // of 0.05 or less is left out.
  for (let p = r0; p < r1 - 0.05; p += step) {
    const q = Math.min(r1, p + step);
    const arc = (a1 - a0) * ((p + q) / 2);
    const count = Math.max(full ? 3 : 1, Math.round(arc / (stone * (0.8 + 0.4 * random()))));
    const start = a0 + (full ? random() * TAU : 0);
    const size = (a1 - a0) / count;
    for (let j = 0; j < count; j++) {
      // The first stone stays put, so a partial ring begins exactly at `a0`.
      const shift = j > 0 ? (random() - 0.5) * size * 0.3 : 0;
      pen.g.fillStyle = rgbaText(jitterColor(base, random, jitter));
      fillSector(pen, cx, cz, p, q, start + j * size + shift, start + (j + 1) * size, JOINT);
    }
  }
}

const BORDER = 0.55;
const ROW = 0.78;
const BED = 'rgb(118,104,88)';
const BORDER_STONE: Rgb = [146, 130, 108];
const FIELD_STONE: Rgb = [186, 166, 136];

/** A plot's square, around the pen's own origin: the caller moves and turns it there. */
export function pavedPlot(pen: GroundPen, random: () => number, half: number): void {
  const { g, k } = pen;
  const stone = (x: number, z: number, width: number, depth: number, color: Rgb, jitter: number): void => {
    g.fillStyle = rgbaText(jitterColor(color, random, jitter));
    g.fillRect((x + JOINT / 2) * k, (z + JOINT / 2) * k, (width - JOINT) * k, (depth - JOINT) * k);
  };
  g.fillStyle = BED;
  g.fillRect(-half * k, -half * k, 2 * half * k, 2 * half * k);

  const far = half - BORDER;
  // Each strip runs the full side, so later ones paint over the corners of earlier ones.
  for (const [across, at] of [
    [true, -half],
    [false, far],
    [true, far],
    [false, -half],
  ] as const) {
    for (let p = -half; half - p > 0.05; ) {
      const length = Math.min(half - p, 0.9 + 0.6 * random());
      if (across) stone(p, at, length, BORDER, BORDER_STONE, 16);
      else stone(at, p, BORDER, length, BORDER_STONE, 16);
      p += length;
    }
  }

  for (let z = -far; z < far - 0.05; z += ROW) {
    const depth = Math.min(ROW, far - z);
    // About half the rows start 0.4 early and are clipped at the border, which staggers their
    // joints. Pieces no wider than a joint are skipped, as nothing would be left of them.
    for (let x = random() < 0.5 ? -far : -far - 0.4; x < far - 0.05; ) {
      const end = Math.min(far, x + 0.7 + 0.7 * random());
      const from = Math.max(-far, x);
      if (end - from > JOINT) stone(from, z, end - from, depth, FIELD_STONE, 22);
      x = end;
    }
  }

  for (let i = 0; i < 5; i++) {
    const x = (2 * random() - 1) * half;
    const z = (2 * random() - 1) * half;
    const radius = 0.6 + random();
    glowBlot(g, x * k, z * k, radius * k, random() < 0.5 ? '70,60,45' : '230,220,200', 0.16);
  }
}

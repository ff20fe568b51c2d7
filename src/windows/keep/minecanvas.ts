/*
 * Builds the HTML of a mine's canvas and animates all such canvases on the page. The state travels
 * in data attributes: mineCanvas writes them and readMine parses them again for each frame, so
 * markup that is replaced needs no link to the loop. One loop serves all canvases and stops by
 * itself once none of them has a width; keepMinesMove must then be called to start it again.
 * Nothing about the picture is kept between frames, since positions come from a hash and movement
 * from the clock.
 */
import type { Pen } from '../../art/drawing/paint';
import { clamp, TAU } from '../../core/math';
import type { KeepMine } from '../../net/records/keep';

/** A moving picture of a keep's mine: its galleries, who digs there, and the ore on the heap. */

/** Heights of the surface and of one gallery, in pixels. */
const SURFACE = 66;
const GALLERY = 38;
const FOOT = 10;
/**
 * The ground line on which headframe and heap stand. The grass takes the 6 pixels below it, down
 * to 64, where the soil begins.
 */
const GROUND = 58;
const ORE = '#b277ff';

export function mineCanvas({ keep, open, gal, mine, total }: KeepMine): string {
  const own = gal.map((_, i) => mine.filter(({ g }) => g === i).length);
  // Leaves room for one gallery even if there is none: three galleries give 66 + 114 + 10 = 190
  // pixels, none gives 114.
  const height = SURFACE + Math.max(1, gal.length) * GALLERY + FOOT;
  const places = gal.map(([used, slots]) => `${used}/${slots}`).join(',');
  return `<canvas class="kp-minecv" data-mine="${keep}" data-open="${open ? 1 : 0}" data-gal="${places}" data-my="${own.join(',')}" data-ore="${Math.floor(total)}" style="height:${height}px"></canvas>`;
}

interface Gallery {
  readonly used: number;
  readonly slots: number;
  /** Diggers of the lord himself. */
  readonly own: number;
}

interface Mine {
  readonly seed: number;
  readonly open: boolean;
  readonly ore: number;
  readonly galleries: readonly Gallery[];
  readonly working: boolean;
}

function readMine({ dataset }: HTMLCanvasElement): Mine {
  const own = (dataset['my'] ?? '').split(',').map(Number);
  // An empty attribute splits into one empty text, which is filtered out; otherwise a mine without
  // galleries would show one with 0 of 0 places.
  const galleries = (dataset['gal'] ?? '')
    .split(',')
    .filter(Boolean)
    .map((pair, i) => {
      const [used = 0, slots = 0] = pair.split('/').map(Number);
      return { used, slots, own: own[i] ?? 0 };
    });
  const open = dataset['open'] === '1';
  return {
    seed: Number(dataset['mine']) || 0,
    open,
    ore: Number(dataset['ore']) || 0,
    galleries,
    working: open && galleries.some(({ used }) => used > 0),
  };
}

/** The same for the same two numbers, so that stars and crystals stay where they are; 0 to 1. */
function hash(a: number, b: number): number {
  // The order of the two numbers matters, so hash(i, seed) and hash(seed, i) can serve as separate
  // x and y. Math.imul keeps the products within 32 bits.
  let h = Math.imul(a + 17, 0x9e3779b1) ^ Math.imul(b + 101, 0x85ebca6b);
  h = Math.imul(h ^ (h >>> 15), 0x2c1b3c6d);
  h = Math.imul(h ^ (h >>> 12), 0x297a2d39);
  // The unsigned shift removes the sign, so the result starts at 0 and stays below 1.
  return ((h ^ (h >>> 15)) >>> 0) / 2 ** 32;
}

const count = (n: number): number[] => Array.from({ length: n }, (_, i) => i);

function box(ctx: Pen, color: string, x: number, y: number, w: number, h: number): void {
  ctx.fillStyle = color;
  ctx.fillRect(x, y, w, h);
}
function disc(ctx: Pen, color: string, x: number, y: number, r: number): void {
  ctx.fillStyle = color;
  ctx.beginPath();
  ctx.arc(x, y, r, 0, TAU);
  ctx.fill();
}
function stroke(ctx: Pen, color: string, width: number, ...points: readonly (readonly [number, number])[]): void {
  ctx.strokeStyle = color;
  ctx.lineWidth = width;
  ctx.beginPath();
  // On an empty path the first lineTo only sets the starting point, so no moveTo is needed.
  for (const [x, y] of points) ctx.lineTo(x, y);
  ctx.stroke();
}
/**
 * Opacity goes back to 1, not to what it was before, so calls must not be nested.
 */
function faded(ctx: Pen, alpha: number, draw: () => void): void {
  ctx.globalAlpha = clamp(alpha, 0, 1);
  draw();
  ctx.globalAlpha = 1;
}
function shade(ctx: Pen, from: number, to: number, top: string, bottom: string): CanvasGradient {
  const gradient = ctx.createLinearGradient(0, from, 0, to);
  gradient.addColorStop(0, top);
  gradient.addColorStop(1, bottom);
  return gradient;
}

// Above the ground

function drawSurface(ctx: Pen, { seed }: Mine, w: number, h: number, t: number): void {
  ctx.fillStyle = shade(ctx, 0, SURFACE, '#101a3c', '#3a4a7c');
  ctx.fillRect(0, 0, w, SURFACE);
  for (const i of count(14)) {
    const [x, y] = [hash(i, seed) * w, hash(seed, i) * 0.6 * SURFACE];
    faded(ctx, 0.35 * (0.4 + 0.6 * Math.abs(Math.sin(1.3 * t + 2.1 * i))), () => box(ctx, '#fff', x, y, 1.5, 1.5));
  }
  const x = 0.78 * w;
  const stone = '#1d2442';
  box(ctx, stone, x - 26, 32, 52, 18);
  for (const [dx, high] of [
    [-26, 30],
    [16, 34],
    [-6, 24],
  ] as const) {
    box(ctx, stone, x + dx, 46 - high, 10, high);
  }
  box(ctx, '#25305a', x - 26, 46, 52, 12);
  faded(ctx, 0.6 + 0.4 * Math.sin(2 * t), () => disc(ctx, seed === 1 ? '#aae8ff' : '#ffd66e', x + 2, 16, 3));
  ctx.fillStyle = shade(ctx, SURFACE, h, '#4a3626', '#20160f');
  // Starts at 64, over the last two pixels of the sky, so that the soil meets the grass without a
  // gap.
  ctx.fillRect(0, 64, w, h - 64);
  box(ctx, '#3f6b3a', 0, GROUND, w, 6);
  for (const i of count(70)) {
    // The fixed second numbers give each speck unrelated values for place, opacity and size. The
    // seed is not among them, so the soil looks alike in every mine of the same size.
    const [px, py] = [hash(i, 7) * w, SURFACE + hash(i, 11) * (h - SURFACE)];
    faded(ctx, 0.12 + 0.15 * hash(i, 3), () => box(ctx, '#0e0906', px, py, 3 + 6 * hash(i, 5), 2 + 3 * hash(i, 9)));
  }
}

function drawShaft(ctx: Pen, { galleries, working, open, ore }: Mine, x: number, t: number): void {
  // With three galleries this is 66 + 114 - 8 = 172, one pixel above the floor of the lowest.
  const foot = SURFACE + Math.max(1, galleries.length) * GALLERY - 8;
  box(ctx, '#120c08', x - 9, GROUND, 18, foot - SURFACE + 6);
  const wood = '#8a6237';
  stroke(ctx, wood, 3, [x - 16, GROUND], [x - 4, 20]);
  stroke(ctx, wood, 3, [x + 16, GROUND], [x + 4, 20]);
  stroke(ctx, wood, 2, [x - 11, 44], [x + 11, 44]);
  ctx.strokeStyle = '#c9a264';
  ctx.lineWidth = 2;
  ctx.beginPath();
  ctx.arc(x, 18, 8, 0, TAU);
  ctx.stroke();
  for (const i of count(4)) {
    const a = (working ? 3 * t : 0) + (i * Math.PI) / 2;
    stroke(ctx, '#c9a264', 1, [x, 18], [x + 8 * Math.cos(a), 18 + 8 * Math.sin(a)]);
  }
  // The cosine eases the cage at both ends of its way. With three galleries its top moves between
  // 66 and 158, and its 10 pixels stay inside the shaft, which ends at 170. An idle cage hangs at
  // 68.
  const cage = working ? SURFACE + (foot - SURFACE - 14) * (0.5 - 0.5 * Math.cos(0.9 * t)) : 68;
  stroke(ctx, '#d8cbb0', 1, [x, 26], [x, cage]);
  box(ctx, '#a9793f', x - 6, cage, 12, 10);
  if (working) box(ctx, ORE, x - 4, cage + 2, 8, 3);
  drawHeap(ctx, x, ore, t);
  if (!open) for (const i of count(5)) box(ctx, i % 2 ? '#f3e9d8' : '#c8402e', x - 16 + 6.4 * i, 52, 6.4, 5);
}

function drawHeap(ctx: Pen, x: number, ore: number, t: number): void {
  // Grows with the logarithm, so that small and large stocks both fit: 0 ore gives 6, 99 gives 16,
  // and from 9999 on it stays at 26.
  const h = Math.min(26, 6 + 5 * Math.log10(1 + ore));
  ctx.fillStyle = '#5b4a6e';
  ctx.beginPath();
  ctx.moveTo(x + 18, GROUND);
  ctx.quadraticCurveTo(x + 18 + h, GROUND - 0.8 * h, x + 18 + 2 * h, GROUND);
  ctx.fill();
  for (const i of count(4)) {
    const [px, py] = [x + 22 + 0.4 * i * h, 56 - 0.3 * h * hash(i, 2)];
    faded(ctx, 0.5 + 0.5 * Math.sin(2 * t + i), () => box(ctx, ORE, px, py, 2, 2));
  }
}

// Below

function drawDigger(ctx: Pen, x: number, floor: number, own: boolean, open: boolean, swing: number): void {
  if (open) {
    faded(ctx, 0.16, () => {
      ctx.fillStyle = '#ffe9a8';
      ctx.beginPath();
      ctx.moveTo(x + 2, floor - 12);
      ctx.lineTo(x + 20, floor - 18);
      ctx.lineTo(x + 20, floor - 2);
      ctx.fill();
    });
  }
  box(ctx, '#6d5136', x - 3, floor - 9, 6, 9);
  disc(ctx, '#e0b48a', x, floor - 11, 2.6);
  box(ctx, own ? '#ffcf5a' : '#a7adb8', x - 3, floor - 15, 6, 3);
  disc(ctx, open ? '#fff6cf' : '#77705e', x + 2.6, floor - 13, 1.2);
  // A swing from -1 to 1 turns the pick from -1.3 to 0.1 radians. Negative angles point up, as y
  // grows downwards.
  const a = -0.6 + 0.7 * swing;
  const [hx, hy] = [x + 3 + 8 * Math.cos(a), floor - 7 + 8 * Math.sin(a)];
  stroke(ctx, '#b98d55', 1.5, [x + 2, floor - 6], [hx, hy]);
  stroke(ctx, '#d6dbe4', 1.5, [hx - 3 * Math.sin(a), hy - 3], [hx + 3 * Math.sin(a), hy + 3]);
}

function drawGallery(ctx: Pen, mine: Mine, a: number, x: number, w: number, t: number): void {
  const { used, slots, own } = mine.galleries[a] ?? { used: 0, slots: 0, own: 0 };
  const { open, seed } = mine;
  const top = SURFACE + a * GALLERY + 8;
  const start = x + 9;
  const width = w - 10 - start;
  // Below this width the margins of 40 and 50 pixels taken off further down would leave next to
  // nothing to place things in.
  if (width < 60) return;
  // Each gallery is 12 points darker than the one above: the third has 0.76 of the first one's
  // colour.
  const light = 1 - 0.12 * a;
  ctx.fillStyle = `rgb(${Math.round(46 * light)},${Math.round(34 * light)},${Math.round(27 * light)})`;
  ctx.beginPath();
  ctx.roundRect(start, top, width, 26, [0, 13, 13, 0]);
  ctx.fill();
  for (const i of count(7)) {
    const [cx, cy] = [start + 20 + hash(i, a + seed) * (width - 40), hash(a, i) < 0.5 ? top - 3 : top + 27];
    faded(ctx, 0.45 + 0.55 * Math.abs(Math.sin(1.6 * t + i + a)), () => {
      ctx.fillStyle = ORE;
      ctx.beginPath();
      for (const [dx, dy] of [
        [-3, 0],
        [0, -4],
        [3, 0],
        [0, 4],
      ] as const) {
        ctx.lineTo(cx + dx, cy + dy);
      }
      ctx.fill();
    });
  }
  for (let px = start + 24; px < start + width - 8; px += 38) box(ctx, '#6b4a2b', px, top, 2.5, 26);
  const floor = top + 23;
  stroke(ctx, '#8d8778', 1, [start, floor], [start + width - 8, floor]);
  // Spacing follows the places, not the diggers, so those at work keep their spots when another
  // joins. A width of 317 with 5 places gives steps of 53.4 pixels; the floor of 1 avoids dividing
  // by zero.
  const step = (width - 50) / Math.max(1, slots);
  for (const k of count(used)) {
    const swing = open ? Math.sin(6 * t + 1.7 * k + a) : 0;
    // The lord's own diggers take the first places and are told apart by their helmets.
    drawDigger(ctx, start + 44 + k * step + 0.3 * step, floor, k < own, open, swing);
  }
  if (open && used > 0) {
    const cart = start + 6 + (0.5 - 0.5 * Math.cos(0.5 * t + 1.3 * a)) * (width - 40);
    box(ctx, '#5d6470', cart, floor - 8, 15, 6);
    box(ctx, ORE, cart + 2, floor - 10, 11, 2);
    for (const dx of [3, 12]) disc(ctx, '#2a2d33', cart + dx, floor - 1, 2);
  }
  ctx.fillStyle = 'rgb(255 246 220 / 0.8)';
  ctx.font = '700 10px Nunito, sans-serif';
  ctx.fillText(String(a + 1), start + 4, top + 11);
}

/** One frame; `seconds` is any clock that runs evenly. */
function drawKeepMine(canvas: HTMLCanvasElement, seconds: number): void {
  const { clientWidth: w, clientHeight: h } = canvas;
  const ctx = w && h ? canvas.getContext('2d') : null;
  if (!ctx) return;
  // Sharp screens get more pixels, but at most twice as many each way, which bounds the work per
  // frame.
  const ratio = Math.min(2, devicePixelRatio || 1);
  const [px, py] = [Math.round(w * ratio), Math.round(h * ratio)];
  // Setting a canvas size wipes it and resets its drawing state even if the value is the same,
  // hence only on a change.
  if (canvas.width !== px || canvas.height !== py) {
    canvas.width = px;
    canvas.height = py;
  }
  // Lets everything after this count in CSS pixels. It replaces the old transform, so scales do
  // not add up over frames.
  ctx.setTransform(ratio, 0, 0, ratio, 0, 0);
  const mine = readMine(canvas);
  const shaft = Math.min(70, 0.16 * w);
  // Must come first: sky and soil cover the whole canvas with opaque colour, which also erases the
  // previous frame.
  drawSurface(ctx, mine, w, h, seconds);
  drawShaft(ctx, mine, shaft, seconds);
  for (const a of mine.galleries.keys()) drawGallery(ctx, mine, a, shaft, w, seconds);
}

/**
 * True while a frame is pending, which keeps repeated calls of keepMinesMove from starting a
 * second loop.
 */
let running = false;

function frame(now: number): void {
  const all = document.querySelectorAll<HTMLCanvasElement>('canvas.kp-minecv');
  let seen = false;
  for (const canvas of all) {
    // A canvas that is not laid out has no width; it is skipped and does not keep the loop alive.
    if (canvas.clientWidth === 0) continue;
    seen = true;
    drawKeepMine(canvas, now / 1000);
  }
  running = seen;
  if (seen) requestAnimationFrame(frame);
}

/** The mines on the page move from the next frame on, until they are out of sight. */
export function keepMinesMove(): void {
  if (running) return;
  running = true;
  requestAnimationFrame(frame);
}

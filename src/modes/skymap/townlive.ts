import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';
import { CRYSTAL_COLORS, KEEP_WORLD_THEMES, type KeepTheme, WOOD_COLOR } from '../../core/tables/keepcolors';
import type { MapView } from '../worldmap/base';
import { addShape, fillDisc, ringPath, shade, strokePath } from './townbrush';
import { keepTown } from './townplan';
import { boxesMeet } from './townshape';
import type { DrawnBox, KeepTown, TownDock, TownPoint } from './towntypes';

/** What moves in the keep towns, drawn over them in every frame. It keeps no state: one moment is one picture. */

interface TownMoment {
  /** Seconds. */
  readonly time: number;
  readonly war: boolean;
  /** The keep that the player chose. */
  readonly sel: number | null;
  /** Banner colour of a keep's owner. */
  readonly owner: (keep: 0 | 1) => string | null;
}

type Ctx = CanvasRenderingContext2D;
const BRAZIER: Rgb = [255, 150, 50];
const FIRE: Rgb = [255, 130, 40];
const IRON: Rgb = [70, 60, 56];

function glow(g: Ctx, x: number, y: number, r: number, tint: Rgb, strength: number): void {
  const light = g.createRadialGradient(x, y, 0, x, y, r);
  light.addColorStop(0, shade(tint, 1, Math.min(1, strength)));
  light.addColorStop(1, shade(tint, 1, 0));
  g.fillStyle = light;
  g.fillRect(x - r, y - r, 2 * r, 2 * r);
}

function drawPennant(g: Ctx, x: number, y: number, time: number, colour: string, px: number): void {
  const top = y - Math.max(4, 6 * px);
  const length = Math.max(5.5, 9 * px);
  const height = 0.42 * length;
  g.beginPath();
  g.moveTo(x, y);
  g.lineTo(x, top);
  strokePath(g, 'rgba(40, 30, 20, 0.95)', Math.max(0.25, px));
  const wave = (t: number): number => Math.sin(5 * time - 4 * t + 0.3 * x) * 0.35 * height * t;
  const flag = [x, top];
  for (let i = 1; i <= 5; i++) flag.push(x + (i / 5) * length, top + (height * i) / 10 + wave(i / 5));
  for (let i = 4; i >= 0; i--) flag.push(x + (i / 5) * length, top + height - (height * i) / 10 + wave(i / 5));
  g.beginPath();
  addShape(g, flag);
  g.fillStyle = colour;
  g.fill();
  strokePath(g, 'rgba(20, 14, 8, 0.6)', Math.max(0.15, 0.8 * px));
}

/** How high the hull floats, and the envelope above it. */
const HULL = 4;
const ENVELOPE = 8.5;

function drawHull(g: Ctx, px: number): void {
  g.beginPath();
  g.moveTo(7, 0);
  g.quadraticCurveTo(1.4, 2.73, -5.95, 1.68);
  g.lineTo(-5.95, -1.68);
  g.quadraticCurveTo(1.4, -2.73, 7, 0);
  g.fillStyle = shade(WOOD_COLOR, 1.05);
  g.fill();
  strokePath(g, 'rgba(30, 20, 12, 0.85)', Math.max(0.2, px));
  g.beginPath();
  g.moveTo(4.9, 0);
  g.lineTo(-4.9, 0);
  strokePath(g, shade(WOOD_COLOR, 1.4, 0.8), 0.35);
}

function drawEnvelope(g: Ctx, { env }: KeepTheme, colour: string, px: number): void {
  const light = g.createLinearGradient(0, -3.255, 0, 3.255);
  light.addColorStop(0, shade(env, 1.08));
  light.addColorStop(1, shade(env, 0.62));
  g.beginPath();
  g.ellipse(0, 0, 8.75, 3.255, 0, 0, TAU);
  g.fillStyle = light;
  g.fill();
  strokePath(g, 'rgba(40, 30, 20, 0.7)', Math.max(0.2, px));
  g.beginPath();
  g.ellipse(-5.25, 0, 2.24, 2.415, 0, 0, TAU);
  addShape(g, [-7.7, 0, -10.85, -2.94, -10.15, 0, -10.85, 2.94]);
  g.fillStyle = colour;
  g.fill();
  g.beginPath();
  for (const t of [-0.45, 0, 0.45]) {
    g.moveTo(-7.7, 4.2 * t);
    g.quadraticCurveTo(0, 5.46 * t, 8.05, 2.52 * t);
  }
  strokePath(g, shade(env, 0.7, 0.7), Math.max(0.15, 0.8 * px));
}

/** An airship beside its pier, the bow away from the isle. */
function drawShip(g: Ctx, dock: TownDock, n: number, time: number, theme: KeepTheme, colour: string, px: number): void {
  const { nx, ny, tx, ty } = dock;
  const side = n % 2 ? 9.5 : -9.5;
  const height = HULL + 0.8 * Math.sin(0.9 * time + 1.7 * n);
  const x = dock.x - 6 * nx + side * tx;
  const y = dock.y - 6 * ny + side * ty - height;
  const inShip = (up: number, draw: () => void): void => {
    g.save();
    g.translate(x, y - up);
    g.rotate(Math.atan2(ny, nx));
    draw();
    g.restore();
  };
  inShip(0, () => drawHull(g, px));
  g.beginPath();
  for (const end of [-1, 1]) {
    g.moveTo(x + 3.5 * end * nx, y + 3.5 * end * ny);
    g.lineTo(x + 4.2 * end * nx, y + 4.2 * end * ny - ENVELOPE + 1.5);
  }
  strokePath(g, 'rgba(60, 44, 30, 0.8)', Math.max(0.12, 0.7 * px));
  inShip(ENVELOPE, () => drawEnvelope(g, theme, colour, px));
}

function drawSmoke(g: Ctx, x: number, y: number, r: number, t: number): void {
  g.globalCompositeOperation = 'lighter';
  glow(g, x, y, 2 * r, FIRE, 0.45 + 0.35 * (0.6 + 0.4 * Math.sin(9 * t) * Math.sin(5.3 * t)));
  g.globalCompositeOperation = 'source-over';
  for (let k = 0; k < 7; k++) {
    const age = (0.3 * t + k / 7) % 1;
    const drift = 0.5 * r * Math.sin(0.7 * t + 2.1 * k) + 1.8 * r * age;
    const colour = `rgba(38, 34, 34, ${0.7 * (1 - age) ** 0.7})`;
    fillDisc(g, x + drift, y - 0.5 * r - 6 * r * age, r * (0.5 + 1.6 * age), colour);
  }
}

// The keep's stone

/** An eight-sided crystal that spins around its upright axis. */
function drawStone(
  g: Ctx,
  x: number,
  y: number,
  size: number,
  time: number,
  { glow: tint }: KeepTheme,
  px: number,
): void {
  const pale = tint.map((v) => (v + 255) / 2) as [number, number, number];
  const [top, bottom] = [y - size, y + 0.85 * size];
  const corners = [0, 1, 2, 3].map((k) => {
    const a = 0.9 * time + (k * Math.PI) / 2;
    const [c, s] = [Math.cos(a), Math.sin(a)];
    return { x: x + 0.58 * size * c, y: y + 0.32 * 0.58 * size * s, depth: s, light: c };
  });
  type Corner = (typeof corners)[number];
  const sides = corners.map((a, k) => [a, corners[(k + 1) % 4] as Corner] as const);
  sides.sort(([a, b], [c, d]) => a.depth + b.depth - c.depth - d.depth);
  for (const [a, b] of sides) {
    const light = 0.8 - 0.17 * (a.light + b.light);
    for (const [tip, k] of [
      [top, 1.1],
      [bottom, 0.84],
    ] as const) {
      g.beginPath();
      addShape(g, [x, tip, a.x, a.y, b.x, b.y]);
      g.fillStyle = shade(pale, light * k);
      g.fill();
    }
  }
  const [left, right] = [...corners].sort((a, b) => a.x - b.x).filter((_, i) => i % 3 === 0) as [Corner, Corner];
  g.beginPath();
  addShape(g, [x, top, right.x, right.y, x, bottom, left.x, left.y]);
  for (const corner of corners) {
    if (corner.depth <= 0) continue;
    g.moveTo(x, top);
    g.lineTo(corner.x, corner.y);
    g.lineTo(x, bottom);
  }
  strokePath(g, 'rgba(255, 252, 230, 0.85)', Math.max(0.2, 1.2 * px));
}

/** The stone over the hall, its beam of light and the shards around it. */
function drawKeepStone(g: Ctx, { k, stone, hallTop }: KeepTown, time: number, pulse: number, px: number): void {
  const theme = KEEP_WORLD_THEMES[k];
  const { x } = stone;
  const foot = stone.y - hallTop;
  const ring = k ? 6 : 7;
  const size = Math.max(6.5, 9 * px);
  const y = stone.y - stone.z - 1.3 * Math.sin(1.3 * time);
  const beam = Math.max(5, 7 * px);
  g.globalCompositeOperation = 'lighter';
  g.beginPath();
  g.arc(x, foot, ring, 0, TAU);
  strokePath(g, shade(theme.glow, 1, 0.3 + 0.35 * pulse), Math.max(0.8, 2 * px));
  for (const [width, strength] of [
    [2.8 * beam, 0.07],
    [beam, 0.22],
  ] as const) {
    const light = g.createLinearGradient(0, y, 0, y - 170);
    light.addColorStop(0, shade(theme.glow, 1, strength * (1 + 0.6 * pulse)));
    light.addColorStop(1, shade(theme.glow, 1, 0));
    g.fillStyle = light;
    g.fillRect(x - width / 2, y - 170, width, 170);
  }
  g.beginPath();
  addShape(g, [x - 0.3 * size, y, x + 0.3 * size, y, x + 0.6 * ring, foot, x - 0.6 * ring, foot]);
  g.fillStyle = shade(theme.glow, 1, 0.12 + 0.08 * pulse);
  g.fill();
  glow(g, x, y, 3.2 * size, theme.glow, 0.45 + 0.25 * pulse);
  g.globalCompositeOperation = 'source-over';
  const drawShards = (front: boolean): void => {
    for (let n = 0; n < 3; n++) {
      const a = 0.8 * time + (TAU * n) / 3;
      if (Math.sin(a) > 0 !== front) continue;
      const [sx, sy] = [x + 1.9 * size * Math.cos(a), y + 0.6 * size * Math.sin(a) + 0.2 * size];
      const l = 0.22 * size;
      g.beginPath();
      addShape(g, [sx, sy - 1.4 * l, sx + 0.7 * l, sy, sx, sy + 1.1 * l, sx - 0.7 * l, sy]);
      g.fillStyle = shade(theme.glow, front ? 1.05 : 0.7);
      g.fill();
    }
  };
  drawShards(false);
  drawStone(g, x, y, size, time, theme, px);
  drawShards(true);
}

// Everything of one town

type InSight = (at: TownPoint, margin?: number) => boolean;

function drawLights(g: Ctx, town: KeepTown, inSight: InSight, time: number, pulse: number, px: number): void {
  g.globalCompositeOperation = 'lighter';
  if (town.k === 1) {
    g.strokeStyle = `rgba(120, 230, 255, ${0.14 + 0.14 * pulse})`;
    g.lineWidth = Math.max(5, 9 * px);
    g.stroke(ringPath(town.K, 0.262));
  }
  town.pylons.forEach((at, n) => {
    if (!inSight(at)) return;
    const tint = CRYSTAL_COLORS[n % 2] ?? BRAZIER;
    glow(g, at.x, at.y - at.z, Math.max(5, 9 * px), tint, 0.35 + 0.25 * Math.sin(2.1 * time + n));
  });
  const fires = px < 1 / 0.7 ? town.braziers.filter((at) => inSight(at)) : [];
  for (const { x, y, z } of fires) {
    const flicker = 0.65 + 0.35 * Math.sin(11 * time + x) * Math.sin(7.3 * time + y);
    glow(g, x, y - z, Math.max(3.2, 6 * px), BRAZIER, 0.55 * flicker);
  }
  g.globalCompositeOperation = 'source-over';
  if (px >= 1 / 1.4) return;
  for (const { x, y, z } of fires) {
    g.beginPath();
    g.ellipse(x, y - z - 0.9, 0.55, 1.1 + 0.25 * Math.sin(13 * time + 3 * x), 0, 0, TAU);
    g.fillStyle = 'rgba(255, 196, 80, 0.95)';
    g.fill();
    g.fillStyle = shade(IRON);
    g.fillRect(x - 0.6, y - z, 1.2, z);
  }
}

function drawTownLife(g: Ctx, town: KeepTown, inSight: InSight, moment: TownMoment, px: number): void {
  const { time, war, sel, owner } = moment;
  const { k, K } = town;
  const theme = KEEP_WORLD_THEMES[k];
  const pulse = 0.5 + 0.5 * Math.sin(1.7 * time + k);
  const colour = owner(k) ?? theme.ban;
  if (sel === k) {
    for (const [width, tint] of [
      [9 * px, `rgba(255, 215, 110, ${0.14 + 0.12 * pulse})`],
      [2.5 * px, `rgba(255, 226, 150, ${0.6 + 0.3 * pulse})`],
    ] as const) {
      g.strokeStyle = tint;
      g.lineWidth = width;
      g.stroke(ringPath(K, 1));
    }
  }
  drawLights(g, town, inSight, time, pulse, px);
  if (px < 2) for (const at of town.banners) if (inSight(at)) drawPennant(g, at.x, at.y - at.z, time, colour, px);
  town.docks.forEach((dock, n) => {
    if (inSight(dock, 40)) drawShip(g, dock, n, time, theme, colour, px);
  });
  if (war) {
    for (const at of town.gates) {
      if (inSight(at, 40)) drawSmoke(g, at.x, at.y - at.z, Math.max(5, 7 * px), time + at.x);
    }
  }
  if (inSight(town.stone, 200)) drawKeepStone(g, town, time, pulse, px);
}

export function drawLive(ctx: Ctx, { cx, cy, scale, w, h, dpr }: MapView, moment: TownMoment): void {
  const px = 1 / scale;
  const [hx, hy] = [(w / 2) * px, (h / 2) * px];
  // Tall things reach into the view from far below it.
  const box: DrawnBox = [cx - hx - 40, cy - hy - 40, cx + hx + 40, cy + hy + 200];
  const inSight: InSight = ({ x, y, z }, margin = 20) =>
    x >= box[0] - margin && x <= box[2] + margin && y - z >= box[1] - margin && y - z <= box[3] + margin;
  ctx.save();
  const s = dpr * scale;
  ctx.setTransform(s, 0, 0, s, dpr * (w / 2 - cx * scale), dpr * (h / 2 - cy * scale));
  for (const k of [0, 1] as const) {
    const town = keepTown(k);
    if (boxesMeet(town.bb, box)) drawTownLife(ctx, town, inSight, moment, px);
  }
  ctx.restore();
}

/*
 * Repaints the moving parts of both towns from the given time alone, with sine waves in place of
 * stored animation. drawLive sets the canvas to map units, skips towns outside the view and passes
 * a pen and a sight test down to drawTownLife, which layers lights, pennants, ships, smoke and the
 * keep's stone. Sizes are often the larger of a map length and a number of pixels, so small things
 * stay visible when zoomed out. Glows need the 'lighter' mode, and whoever switches it on must
 * switch it back before solid shapes are drawn.
 */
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
  /**
   * While true, the gates in sight burn and smoke in both towns.
   */
  readonly war: boolean;
  /** The keep that the player chose. */
  readonly sel: number | null;
  /** Banner colour of a keep's owner. */
  readonly owner: (keep: 0 | 1) => string | null;
}

type Ctx = CanvasRenderingContext2D;
/** What a moment is drawn with: a pixel in map units keeps lines thin, and small things visible from afar. */
interface LivePen {
  readonly ctx: Ctx;
  readonly px: number;
  /** Seconds. */
  readonly time: number;
}
const BRAZIER: Rgb = [255, 150, 50];
const FIRE: Rgb = [255, 130, 40];
const IRON: Rgb = [70, 60, 56];

/**
 * The light fades to the same tint at zero alpha, so it has vanished before the edge of the
 * square. The blend mode is left to the caller, and strength is capped at 1.
 */
function glow(ctx: Ctx, x: number, y: number, r: number, tint: Rgb, strength: number): void {
  const light = ctx.createRadialGradient(x, y, 0, x, y, r);
  light.addColorStop(0, shade(tint, 1, Math.min(1, strength)));
  light.addColorStop(1, shade(tint, 1, 0));
  ctx.fillStyle = light;
  ctx.fillRect(x - r, y - r, 2 * r, 2 * r);
}

function drawPennant({ ctx, px, time }: LivePen, x: number, y: number, colour: string): void {
  const top = y - Math.max(4, 6 * px);
  const length = Math.max(5.5, 9 * px);
  const height = 0.42 * length;
  ctx.beginPath();
  ctx.moveTo(x, y);
  ctx.lineTo(x, top);
  strokePath(ctx, 'rgba(40, 30, 20, 0.95)', Math.max(0.25, px));
  // The swing grows with t, so the cloth is still at the pole and moves most at the tip, by up to
  // 0.35 of its height. The share of x puts pennants in different places out of step.
  const wave = (t: number): number => Math.sin(5 * time - 4 * t + 0.3 * x) * 0.35 * height * t;
  const flag = [x, top];
  // The upper edge runs out to the tip at half height, then the lower edge runs back to the pole.
  // Both use the same wave, so the flag bends without changing its thickness. With top at 0 and
  // height 4, the tip is at 2 and the lower edge returns at 2.4, 2.8 and so on to 4, each plus its
  // wave.
  for (let i = 1; i <= 5; i++) flag.push(x + (i / 5) * length, top + (height * i) / 10 + wave(i / 5));
  for (let i = 4; i >= 0; i--) flag.push(x + (i / 5) * length, top + height - (height * i) / 10 + wave(i / 5));
  ctx.beginPath();
  addShape(ctx, flag);
  ctx.fillStyle = colour;
  ctx.fill();
  strokePath(ctx, 'rgba(20, 14, 8, 0.6)', Math.max(0.15, 0.8 * px));
}

/** How high the hull floats, and the envelope above it. */
const HULL = 4;
const ENVELOPE = 8.5;

/**
 * Drawn around the origin with the bow at 7 on the x axis and a flat stern at -5.95; drawShip
 * moves and turns it into place.
 */
function drawHull({ ctx, px }: LivePen): void {
  ctx.beginPath();
  ctx.moveTo(7, 0);
  ctx.quadraticCurveTo(1.4, 2.73, -5.95, 1.68);
  ctx.lineTo(-5.95, -1.68);
  ctx.quadraticCurveTo(1.4, -2.73, 7, 0);
  ctx.fillStyle = shade(WOOD_COLOR, 1.05);
  ctx.fill();
  strokePath(ctx, 'rgba(30, 20, 12, 0.85)', Math.max(0.2, px));
  ctx.beginPath();
  ctx.moveTo(4.9, 0);
  ctx.lineTo(-4.9, 0);
  strokePath(ctx, shade(WOOD_COLOR, 1.4, 0.8), 0.35);
}

/**
 * Uses the same frame as the hull. The rear band and the fins share one path, so both take the
 * owner's colour in one fill, and the seams go over them.
 */
function drawEnvelope({ ctx, px }: LivePen, { env }: KeepTheme, colour: string): void {
  const light = ctx.createLinearGradient(0, -3.255, 0, 3.255);
  light.addColorStop(0, shade(env, 1.08));
  light.addColorStop(1, shade(env, 0.62));
  ctx.beginPath();
  ctx.ellipse(0, 0, 8.75, 3.255, 0, 0, TAU);
  ctx.fillStyle = light;
  ctx.fill();
  strokePath(ctx, 'rgba(40, 30, 20, 0.7)', Math.max(0.2, px));
  ctx.beginPath();
  ctx.ellipse(-5.25, 0, 2.24, 2.415, 0, 0, TAU);
  addShape(ctx, [-7.7, 0, -10.85, -2.94, -10.15, 0, -10.85, 2.94]);
  ctx.fillStyle = colour;
  ctx.fill();
  ctx.beginPath();
  for (const t of [-0.45, 0, 0.45]) {
    ctx.moveTo(-7.7, 4.2 * t);
    ctx.quadraticCurveTo(0, 5.46 * t, 8.05, 2.52 * t);
  }
  strokePath(ctx, shade(env, 0.7, 0.7), Math.max(0.15, 0.8 * px));
}

/** An airship beside its pier, the bow away from the isle. */
function drawShip(pen: LivePen, dock: TownDock, n: number, theme: KeepTheme, colour: string): void {
  const { ctx, px, time } = pen;
  const { nx, ny, tx, ty } = dock;
  // Odd and even docks have their ships on opposite sides of the pier.
  const side = n % 2 ? 9.5 : -9.5;
  // The height swings by 0.8 around HULL, and 1.7 * n keeps the ships from bobbing together.
  const height = HULL + 0.8 * Math.sin(0.9 * time + 1.7 * n);
  const x = dock.x - 6 * nx + side * tx;
  const y = dock.y - 6 * ny + side * ty - height;
  // The lift is part of the move, which comes before the turn, so it stays upright on the screen
  // whatever way the ship points. Save and restore keep the turn from leaking into the ropes.
  const inShip = (up: number, draw: () => void): void => {
    ctx.save();
    ctx.translate(x, y - up);
    ctx.rotate(Math.atan2(ny, nx));
    draw();
    ctx.restore();
  };
  inShip(0, () => drawHull(pen));
  ctx.beginPath();
  for (const end of [-1, 1]) {
    ctx.moveTo(x + 3.5 * end * nx, y + 3.5 * end * ny);
    // The ropes are drawn without the ship's turn, so they use nx and ny themselves. They end 7
    // above the hull's middle line, 1.5 short of the envelope's middle, and the envelope drawn
    // afterwards covers their upper ends.
    ctx.lineTo(x + 4.2 * end * nx, y + 4.2 * end * ny - ENVELOPE + 1.5);
  }
  strokePath(ctx, 'rgba(60, 44, 30, 0.8)', Math.max(0.12, 0.7 * px));
  inShip(ENVELOPE, () => drawEnvelope(pen, theme, colour));
}

/** Fire and smoke over a gate; `t` is its own time, so that no two gates burn alike. */
function drawSmoke(ctx: Ctx, x: number, y: number, r: number, t: number): void {
  ctx.globalCompositeOperation = 'lighter';
  // The two sines multiply to an uneven flicker, which keeps the strength between 0.52 and 0.8.
  glow(ctx, x, y, 2 * r, FIRE, 0.45 + 0.35 * (0.6 + 0.4 * Math.sin(9 * t) * Math.sin(5.3 * t)));
  ctx.globalCompositeOperation = 'source-over';
  for (let k = 0; k < 7; k++) {
    // The seven puffs are spaced evenly through one cycle of 1 / 0.3, about 3.3 seconds. A puff
    // starts again when its age passes 1, and as its alpha has reached 0 by then, the jump back to
    // the fire isn't seen.
    const age = (0.3 * t + k / 7) % 1;
    const drift = 0.5 * r * Math.sin(0.7 * t + 2.1 * k) + 1.8 * r * age;
    const colour = `rgba(38, 34, 34, ${0.7 * (1 - age) ** 0.7})`;
    fillDisc(ctx, x + drift, y - 0.5 * r - 6 * r * age, r * (0.5 + 1.6 * age), colour);
  }
}

// The keep's stone

/** An eight-sided crystal that spins around its upright axis. */
function drawStone({ ctx, px, time }: LivePen, x: number, y: number, size: number, theme: KeepTheme): void {
  const pale = theme.glow.map((v) => (v + 255) / 2) as [number, number, number];
  const [top, bottom] = [y - size, y + 0.85 * size];
  const corners = [0, 1, 2, 3].map((k) => {
    const angle = 0.9 * time + (k * Math.PI) / 2;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // Four corners a quarter turn apart, on a circle flattened to 0.32 of its width. A positive
    // sine is lower on the screen and thus nearer, so it serves as depth; the cosine tells left
    // from right for the light.
    return { x: x + 0.58 * size * cos, y: y + 0.32 * 0.58 * size * sin, depth: sin, light: cos };
  });
  type Corner = (typeof corners)[number];
  const sides = corners.map((a, k) => [a, corners[(k + 1) % 4] as Corner] as const);
  // Far sides first, so that the near ones cover them.
  sides.sort(([a, b], [c, d]) => a.depth + b.depth - c.depth - d.depth);
  for (const [a, b] of sides) {
    // Sides facing left have negative cosines and come out brighter: the sum of two neighbours
    // lies within about 1.41 of zero, which gives 0.56 to 1.04.
    const light = 0.8 - 0.17 * (a.light + b.light);
    for (const [tip, k] of [
      [top, 1.1],
      [bottom, 0.84],
    ] as const) {
      ctx.beginPath();
      addShape(ctx, [x, tip, a.x, a.y, b.x, b.y]);
      ctx.fillStyle = shade(pale, light * k);
      ctx.fill();
    }
  }
  // Sorted by x, the places 0 and 3 of the four corners are the leftmost and the rightmost, which
  // together with both tips form the outline.
  const [left, right] = [...corners].sort((a, b) => a.x - b.x).filter((_, i) => i % 3 === 0) as [Corner, Corner];
  ctx.beginPath();
  addShape(ctx, [x, top, right.x, right.y, x, bottom, left.x, left.y]);
  for (const corner of corners) {
    // Edges to the far corners would be hidden by the body, so only near ones are lined.
    if (corner.depth <= 0) continue;
    ctx.moveTo(x, top);
    ctx.lineTo(corner.x, corner.y);
    ctx.lineTo(x, bottom);
  }
  strokePath(ctx, 'rgba(255, 252, 230, 0.85)', Math.max(0.2, 1.2 * px));
}

/** The stone over the hall, its beam of light and the shards around it. */
function drawKeepStone(pen: LivePen, { k, stone, hallTop }: KeepTown, pulse: number): void {
  const { ctx, px, time } = pen;
  const theme = KEEP_WORLD_THEMES[k];
  const { x } = stone;
  // The stone's ground point raised to the roof of the hall, where the ring lies and the light
  // cone ends.
  const foot = stone.y - hallTop;
  const ring = k ? 6 : 7;
  const size = Math.max(6.5, 9 * px);
  const y = stone.y - stone.z - 1.3 * Math.sin(1.3 * time);
  const beam = Math.max(5, 7 * px);
  ctx.globalCompositeOperation = 'lighter';
  ctx.beginPath();
  ctx.arc(x, foot, ring, 0, TAU);
  strokePath(ctx, shade(theme.glow, 1, 0.3 + 0.35 * pulse), Math.max(0.8, 2 * px));
  // A wide faint beam under a narrow strong one gives a bright core with soft sides; both fade out
  // 170 units up.
  for (const [width, strength] of [
    [2.8 * beam, 0.07],
    [beam, 0.22],
  ] as const) {
    const light = ctx.createLinearGradient(0, y, 0, y - 170);
    light.addColorStop(0, shade(theme.glow, 1, strength * (1 + 0.6 * pulse)));
    light.addColorStop(1, shade(theme.glow, 1, 0));
    ctx.fillStyle = light;
    ctx.fillRect(x - width / 2, y - 170, width, 170);
  }
  ctx.beginPath();
  addShape(ctx, [x - 0.3 * size, y, x + 0.3 * size, y, x + 0.6 * ring, foot, x - 0.6 * ring, foot]);
  ctx.fillStyle = shade(theme.glow, 1, 0.12 + 0.08 * pulse);
  ctx.fill();
  glow(ctx, x, y, 3.2 * size, theme.glow, 0.45 + 0.25 * pulse);
  // Back to normal painting, or the stone and shards would only add light to what is behind them.
  ctx.globalCompositeOperation = 'source-over';
  const drawShards = (front: boolean): void => {
    for (let n = 0; n < 3; n++) {
      const angle = 0.8 * time + (TAU * n) / 3;
      // The comparison with 0 is made first, then matched against front, so each shard is drawn in
      // exactly one of the two passes: behind the stone or before it.
      if (Math.sin(angle) > 0 !== front) continue;
      const [sx, sy] = [x + 1.9 * size * Math.cos(angle), y + 0.6 * size * Math.sin(angle) + 0.2 * size];
      const shard = 0.22 * size;
      ctx.beginPath();
      addShape(ctx, [sx, sy - 1.4 * shard, sx + 0.7 * shard, sy, sx, sy + 1.1 * shard, sx - 0.7 * shard, sy]);
      ctx.fillStyle = shade(theme.glow, front ? 1.05 : 0.7);
      ctx.fill();
    }
  };
  drawShards(false);
  drawStone(pen, x, y, size, theme);
  drawShards(true);
}

// Everything of one town

/** Seen from farther away, where a pixel is wider than this, the light of fire baskets, the baskets themselves and pennants aren't drawn. */
const BRAZIER_PX = 1 / 0.7;
/**
 * As px is 1 / scale, flames need a scale above 1.4 and their light one above 0.7. At scale 1 the
 * light shows without its basket.
 */
const FLAME_PX = 1 / 1.4;
const PENNANT_PX = 2;

type InSight = (at: TownPoint, margin?: number) => boolean;

function drawLights({ ctx, px, time }: LivePen, town: KeepTown, inSight: InSight, pulse: number): void {
  ctx.globalCompositeOperation = 'lighter';
  if (town.k === 1) {
    ctx.strokeStyle = `rgba(120, 230, 255, ${0.14 + 0.14 * pulse})`;
    ctx.lineWidth = Math.max(5, 9 * px);
    ctx.stroke(ringPath(town.K, 0.262));
  }
  town.pylons.forEach((at, n) => {
    if (!inSight(at)) return;
    const tint = CRYSTAL_COLORS[n % 2] ?? BRAZIER;
    glow(ctx, at.x, at.y - at.z, Math.max(5, 9 * px), tint, 0.35 + 0.25 * Math.sin(2.1 * time + n));
  });
  // An empty list serves both loops below, so from afar neither light nor flame is tried.
  const fires = px < BRAZIER_PX ? town.braziers.filter((at) => inSight(at)) : [];
  for (const { x, y, z } of fires) {
    const flicker = 0.65 + 0.35 * Math.sin(11 * time + x) * Math.sin(7.3 * time + y);
    glow(ctx, x, y - z, Math.max(3.2, 6 * px), BRAZIER, 0.55 * flicker);
  }
  ctx.globalCompositeOperation = 'source-over';
  // The blend mode is already restored here, so this early return leaves nothing behind for the
  // pennants and ships.
  if (px >= FLAME_PX) return;
  for (const { x, y, z } of fires) {
    ctx.beginPath();
    ctx.ellipse(x, y - z - 0.9, 0.55, 1.1 + 0.25 * Math.sin(13 * time + 3 * x), 0, 0, TAU);
    ctx.fillStyle = 'rgba(255, 196, 80, 0.95)';
    ctx.fill();
    ctx.fillStyle = shade(IRON);
    ctx.fillRect(x - 0.6, y - z, 1.2, z);
  }
}

function drawTownLife(pen: LivePen, town: KeepTown, inSight: InSight, { war, sel, owner }: TownMoment): void {
  const { ctx, px, time } = pen;
  const { k, K } = town;
  const theme = KEEP_WORLD_THEMES[k];
  const pulse = 0.5 + 0.5 * Math.sin(1.7 * time + k);
  // A keep without an owner colour flies the banner colour of its theme.
  const colour = owner(k) ?? theme.ban;
  if (sel === k) {
    // Both widths are in pixels, so the ring is equally thick at every zoom: a broad faint halo
    // first, then a sharp line on it.
    for (const [width, tint] of [
      [9 * px, `rgba(255, 215, 110, ${0.14 + 0.12 * pulse})`],
      [2.5 * px, `rgba(255, 226, 150, ${0.6 + 0.3 * pulse})`],
    ] as const) {
      ctx.strokeStyle = tint;
      ctx.lineWidth = width;
      ctx.stroke(ringPath(K, 1));
    }
  }
  drawLights(pen, town, inSight, pulse);
  if (px < PENNANT_PX) for (const at of town.banners) if (inSight(at)) drawPennant(pen, at.x, at.y - at.z, colour);
  town.docks.forEach((dock, n) => {
    if (inSight(dock, 40)) drawShip(pen, dock, n, theme, colour);
  });
  if (war) {
    for (const at of town.gates) {
      if (inSight(at, 40)) drawSmoke(ctx, at.x, at.y - at.z, Math.max(5, 7 * px), time + at.x);
    }
  }
  // The stone comes last, over all else in its town. Its margin of 200 exceeds the beam's 170, so
  // the beam doesn't vanish while the stone itself is out of view.
  if (inSight(town.stone, 200)) drawKeepStone(pen, town, pulse);
}

export function drawLive(ctx: Ctx, { cx, cy, scale, w, h, dpr }: MapView, moment: TownMoment): void {
  const px = 1 / scale;
  const pen: LivePen = { ctx, px, time: moment.time };
  const [hx, hy] = [(w / 2) * px, (h / 2) * px];
  // Tall things reach into the view from far below it.
  const box: DrawnBox = [cx - hx - 40, cy - hy - 40, cx + hx + 40, cy + hy + 200];
  // Tests the place on the screen, y - z, not the one on the ground.
  const inSight: InSight = ({ x, y, z }, margin = 20) =>
    x >= box[0] - margin && x <= box[2] + margin && y - z >= box[1] - margin && y - z <= box[3] + margin;
  ctx.save();
  const zoom = dpr * scale;
  // Maps the view's centre to the middle of the canvas, in device pixels. With scale 2, dpr 2, w
  // 800 and cx 100, zoom is 4 and the offset 400, so x 100 lands at 800, half of 1600. It replaces
  // any earlier transform, which restore brings back.
  ctx.setTransform(zoom, 0, 0, zoom, dpr * (w / 2 - cx * scale), dpr * (h / 2 - cy * scale));
  for (const k of [0, 1] as const) {
    const town = keepTown(k);
    if (boxesMeet(town.bb, box)) drawTownLife(pen, town, inSight, moment);
  }
  ctx.restore();
}

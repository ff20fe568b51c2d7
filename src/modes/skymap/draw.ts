import type { Rgb } from '../../core/color';
import { BIOME_GROUND, BIOME_ROCK, drawnSky, type SkyFall, type SkyIsle } from '../../core/map/isles';
import { clamp } from '../../core/math';

import { disc } from '../mapkit/symbols';
import { BASE_CELL } from './base';
import { LabelRoom } from './labelroom';
import { drawBoss, drawCandidate, drawCities, drawCityNames, drawLords, takeMarks } from './marks';
import { drawIsleNames, drawKeepFlags, drawKeepNames, ownerColour } from './names';
import { drawLive } from './townlive';
import type { SkyMapWindow } from './window';

/** One picture of the Sky Isles, from the clouds up. */

type Ctx = CanvasRenderingContext2D;

const EMPTY_SKY = '#6f9fd2';
const BRIGHT_SKY = '#d6e2f4';
/** Pixels of the screen to a map unit from which on the picture of everything is too coarse. */
const SHARP_FROM = 1.2 / BASE_CELL;

export function drawSkyMap(map: SkyMapWindow, t: number): void {
  const { ctx, dpr, w, h, base } = map;
  ctx.setTransform(dpr, 0, 0, dpr, 0, 0);
  ctx.fillStyle = map.painted ? BRIGHT_SKY : EMPTY_SKY;
  ctx.fillRect(0, 0, w, h);
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'high';
  if (!map.painted) drawSketch(map);
  if (base) {
    base.far.draw(ctx, map);
    base.base.draw(ctx, map);
  }
  if (map.painted && map.scale * dpr > SHARP_FROM) map.tiles.draw(ctx, map);
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  for (const fall of drawnSky().falls) drawFall(map, fall, t);
  drawRivers(map);
  drawLeyLinks(map, t);
  // The first words on a new canvas take a while: they come with the next picture.
  if (!map.begun) {
    map.begun = map.dirty = true;
    return;
  }
  const room = new LabelRoom();
  takeMarks(map, room);
  if (map.art) {
    map.art.drawStatic(ctx, map, performance.now());
    drawLive(ctx, map, {
      time: t,
      war: map.keeps?.state === 'war',
      sel: map.sel?.k === 'keep' ? map.sel.i : null,
      owner: (keep) => ownerColour(map, keep),
    });
    drawKeepFlags(map, room, t);
  }
  drawKeepNames(map, room);
  drawLords(map, room);
  drawCities(map, room);
  drawBoss(map, room, t);
  drawIsleNames(map, room);
  drawCityNames(map, room);
  drawCandidate(map);
}

const css = ([r, g, b]: Rgb): string => `rgb(${r}, ${g}, ${b})`;

/** The isles before anybody has painted them: bare land on bare rock. */
function drawSketch(map: SkyMapWindow): void {
  const { ctx, scale } = map;
  const fill = ({ x, y, prof }: SkyIsle, down: number, narrow: number, colour: Rgb): void => {
    ctx.beginPath();
    prof.forEach((r, i) => {
      const a = (2 * Math.PI * i) / prof.length;
      ctx.lineTo(...map.toScreen(x + narrow * r * Math.cos(a), y + down + narrow * r * Math.sin(a)));
    });
    ctx.fillStyle = css(colour);
    ctx.fill();
  };
  if (scale <= 0) return;
  for (const isle of drawnSky().isles) {
    const { mid, deep } = BIOME_ROCK[isle.biome];
    fill(isle, 0.9 * isle.r, 0.5, deep);
    fill(isle, 0.4 * isle.r, 0.8, mid);
    fill(isle, 0, 1, BIOME_GROUND[isle.biome].lo);
  }
}

// Water and magic

function mist(ctx: Ctx, x: number, y: number, r: number): void {
  const puff = ctx.createRadialGradient(x, y, 0, x, y, r);
  puff.addColorStop(0, 'rgba(245, 250, 255, 0.75)');
  puff.addColorStop(1, 'rgba(245, 250, 255, 0)');
  ctx.fillStyle = puff;
  disc(ctx, x, y, r);
  ctx.fill();
}

/** Water leaves an isle: toward the viewer it hangs down its rock, elsewhere only mist is seen. */
function drawFall(map: SkyMapWindow, { fx, fy, isle, south }: SkyFall, t: number): void {
  const { ctx, scale, w, h } = map;
  const [x, y] = map.toScreen(fx, fy);
  const wide = clamp(5.5 * scale, 3, 12);
  const { hang, r } = drawnSky().isles[isle] as SkyIsle;
  const long = south ? hang * r * 0.5 * scale : 0;
  if (x < -20 || x > w + 20 || y > h + 10 || y + long < -10) return;
  if (!south) {
    mist(ctx, x, y, 1.4 * wide);
    return;
  }
  const water = ctx.createLinearGradient(0, y, 0, y + long);
  water.addColorStop(0, 'rgba(200, 232, 255, 0.95)');
  water.addColorStop(0.7, 'rgba(220, 240, 255, 0.7)');
  water.addColorStop(1, 'rgba(240, 248, 255, 0)');
  ctx.fillStyle = water;
  ctx.beginPath();
  ctx.moveTo(x - wide / 2, y);
  ctx.lineTo(x + wide / 2, y);
  ctx.lineTo(x + 0.9 * wide, y + long);
  ctx.lineTo(x - 0.9 * wide, y + long);
  ctx.fill();
  ctx.strokeStyle = 'rgba(255, 255, 255, 0.55)';
  ctx.lineWidth = Math.max(0.8, 0.18 * wide);
  ctx.setLineDash([0.08 * long, 0.1 * long]);
  ctx.lineDashOffset = -((t * long * 0.35) % (0.18 * long));
  for (const side of [-0.25, 0.2]) {
    ctx.beginPath();
    ctx.moveTo(x + side * wide, y);
    ctx.lineTo(x + 1.8 * side * wide, y + 0.85 * long);
    ctx.stroke();
  }
  ctx.setLineDash([]);
  mist(ctx, x, y + 0.92 * long, 2.6 * wide);
}

function drawRivers(map: SkyMapWindow): void {
  const { ctx, scale } = map;
  ctx.beginPath();
  for (const { pts } of drawnSky().falls) {
    for (let i = 0; i < pts.length; i += 2) {
      const [x, y] = map.toScreen(pts[i] as number, pts[i + 1] as number);
      if (i === 0) ctx.moveTo(x, y);
      else ctx.lineTo(x, y);
    }
  }
  ctx.strokeStyle = 'rgba(52, 96, 150, 0.85)';
  ctx.lineWidth = clamp(3.4 * scale, 1.4, 6);
  ctx.stroke();
  ctx.strokeStyle = 'rgba(120, 186, 236, 0.95)';
  ctx.lineWidth = clamp(2 * scale, 0.8, 3.6);
  ctx.stroke();
}

function drawCrystal(ctx: Ctx, x: number, y: number, s: number, pulse: number): void {
  const glow = ctx.createRadialGradient(x, y, 0, x, y, 2.6 * s);
  glow.addColorStop(0, `rgba(200, 170, 255, ${0.5 + 0.3 * pulse})`);
  glow.addColorStop(1, 'rgba(200, 170, 255, 0)');
  ctx.fillStyle = glow;
  disc(ctx, x, y, 2.6 * s);
  ctx.fill();
  ctx.beginPath();
  ctx.moveTo(x, y - 1.4 * s);
  ctx.lineTo(x + 0.7 * s, y);
  ctx.lineTo(x, y + 0.9 * s);
  ctx.lineTo(x - 0.7 * s, y);
  ctx.closePath();
  ctx.fillStyle = '#c9b2ff';
  ctx.fill();
  ctx.lineWidth = 1;
  ctx.strokeStyle = 'rgba(60, 30, 110, 0.9)';
  ctx.stroke();
}

/** Magic flows from isle to isle. */
function drawLeyLinks(map: SkyMapWindow, t: number): void {
  const { ctx, scale } = map;
  const pulse = 0.5 + 0.5 * Math.sin(2.2 * t);
  ctx.beginPath();
  for (const { ax, ay, bx, by } of drawnSky().leyLinks) {
    ctx.moveTo(...map.toScreen(ax, ay));
    ctx.lineTo(...map.toScreen(bx, by));
  }
  ctx.lineWidth = clamp(7 * scale, 4, 12);
  ctx.strokeStyle = `rgba(178, 140, 255, ${0.16 + 0.1 * pulse})`;
  ctx.stroke();
  ctx.setLineDash([7, 6]);
  ctx.lineDashOffset = -14 * t;
  ctx.lineWidth = clamp(1.6 * scale, 1, 2.6);
  ctx.strokeStyle = 'rgba(232, 214, 255, 0.9)';
  ctx.stroke();
  ctx.setLineDash([]);
  const s = clamp(5 * scale, 3.5, 8);
  for (const { ax, ay, bx, by } of drawnSky().leyLinks) {
    drawCrystal(ctx, ...map.toScreen(ax, ay), s, pulse);
    drawCrystal(ctx, ...map.toScreen(bx, by), s, pulse);
  }
}

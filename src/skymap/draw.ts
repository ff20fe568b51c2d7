/*
 * Paints one frame of the sky map, from back to front: sky, painted sheets, water, ley links,
 * keeps, names, flags and marks. The helpers turn map units into screen pixels with `map.toScreen`
 * and hold most sizes between limits, so that lines and letters stay readable at every zoom. They
 * share one canvas context, so whoever sets a dash or a letter spacing must put it back before the
 * next one draws. Nothing is remembered here between frames.
 */
import { NUM_LOCALE } from '../core/i18n';
import {
  isleName,
  KEEP_ISLES,
  LEY_LINKS,
  LORD_MAP_SPOTS,
  SKY_FALLS,
  SKY_ISLES,
  SKY_SITE_TRAITS,
  type SkyFall,
  type SkyIsle,
  skyTraitName,
} from '../core/map/isles';
import { clamp } from '../core/math';
import type { KeepIndex } from '../net/records/keep';
import { allyBannerColor } from '../panels/labels';
import { disc } from '../worldmap/symbols';
import { BASE_CELL } from './base';
import { FAR_AREA, type MapArea, PAINT_AREA } from './layout';
import { drawBoss, drawCandidate, drawCities, drawLords, flagHeight, keepFlag } from './marks';
import { markRadius } from './spots';
import { KeepTownArt } from './townart';
import { drawLive } from './townlive';
import type { SkyMapWindow } from './window';

/** One picture of the Sky Isles, from the clouds up. */

type Ctx = CanvasRenderingContext2D;

/**
 * Stands in for the whole picture until the painted sheets exist; from then on the brighter colour
 * lies beneath them.
 */
const EMPTY_SKY = '#6f9fd2';
const BRIGHT_SKY = '#d6e2f4';
/** Pixels of the screen to a map unit from which on the picture of everything is too coarse. */
const SHARP_FROM = 1.2 / BASE_CELL;
const KEEPS = [0, 1] as const;

export function drawSkyMap(map: SkyMapWindow, t: number): void {
  const { ctx, dpr, scale, w, h, base } = map;
  // Replaces the transform instead of adding to it, so nothing builds up from frame to frame. From
  // here on one unit is a CSS pixel.
  ctx.setTransform(dpr, 0, 0, dpr, 0, 0);
  ctx.fillStyle = base ? BRIGHT_SKY : EMPTY_SKY;
  ctx.fillRect(0, 0, w, h);
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'high';
  if (base) {
    drawSheet(map, base.far, FAR_AREA);
    drawSheet(map, base.base, PAINT_AREA);
    // Finer tiles go over the sheets once they would look blurred. With a `dpr` of 2 that begins
    // above a scale of 0.6 / BASE_CELL.
    if (scale * dpr > SHARP_FROM) map.tiles.draw(ctx, map);
  }
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  for (const fall of SKY_FALLS) drawFall(map, fall, t);
  drawRivers(map);
  drawLeyLinks(map, t);
  map.art.drawStatic(ctx, map, performance.now());
  drawLive(ctx, map, {
    time: t,
    war: map.keeps?.state === 'war',
    sel: map.sel?.k === 'keep' ? map.sel.i : null,
    owner: (keep) => ownerColour(map, keep),
  });
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  for (const isle of SKY_ISLES) if (isle.keep === undefined) drawIsleName(map, isle);
  // Two loops instead of one, so that both names lie beneath both flags.
  for (const keep of KEEPS) drawKeepName(map, keep);
  for (const keep of KEEPS) drawKeepFlag(map, keep, t);
  drawLords(map);
  drawCities(map);
  drawBoss(map, t);
  drawCandidate(map);
}

/**
 * Stretches the whole sheet over the map area it stands for, whatever its own size in pixels.
 */
function drawSheet(map: SkyMapWindow, sheet: HTMLCanvasElement, { x0, y0, x1, y1 }: MapArea): void {
  const [x, y] = map.toScreen(x0, y0);
  map.ctx.drawImage(sheet, x, y, (x1 - x0) * map.scale, (y1 - y0) * map.scale);
}

// Water and magic

function mist(ctx: Ctx, x: number, y: number, r: number): void {
  const puff = ctx.createRadialGradient(x, y, 0, x, y, r);
  puff.addColorStop(0, 'rgba(245, 250, 255, 0.75)');
  // The same colour at zero alpha, so that the rim of the disc doesn't show.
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
  const { hang, r } = SKY_ISLES[isle] as SkyIsle;
  // With `hang` 0.8, `r` 100 and a scale of 1, the water falls 40 pixels.
  const long = south ? hang * r * 0.5 * scale : 0;
  // The length counts at the upper edge, because a fall that begins above the screen can still
  // hang into it.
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
  // The foot is 1.8 times as wide as the lip, and the streaks below spread by the same factor.
  ctx.lineTo(x + 0.9 * wide, y + long);
  ctx.lineTo(x - 0.9 * wide, y + long);
  ctx.fill();
  ctx.strokeStyle = 'rgba(255, 255, 255, 0.55)';
  ctx.lineWidth = Math.max(0.8, 0.18 * wide);
  ctx.setLineDash([0.08 * long, 0.1 * long]);
  // One dash and its gap take 0.08 + 0.1 = 0.18 of the length, so the remainder starts over
  // without a visible jump. The minus sign lets the streaks run downward.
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
  // All rivers form one path that is stroked twice, first wide and dark as banks, then narrower
  // and light as water. `pts` holds x and y in turn, and the `moveTo` at each start keeps a river
  // apart from the one before.
  ctx.beginPath();
  for (const { pts } of SKY_FALLS) {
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

/**
 * A `pulse` from 0 to 1 takes the middle of the glow from alpha 0.5 to 0.8; the stone itself stays
 * as it is.
 */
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
  // Shifts the sine from -1..1 to 0..1, the range that the alphas here and in `drawCrystal` count
  // on.
  const pulse = 0.5 + 0.5 * Math.sin(2.2 * t);
  ctx.beginPath();
  for (const { ax, ay, bx, by } of LEY_LINKS) {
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
  // A second pass, so that the crystals cover the ends of all lines.
  for (const { ax, ay, bx, by } of LEY_LINKS) {
    drawCrystal(ctx, ...map.toScreen(ax, ay), s, pulse);
    drawCrystal(ctx, ...map.toScreen(bx, by), s, pulse);
  }
}

// Names and flags

const nameSize = (scale: number): number => clamp(8 + 12 * scale, 11, 22);
const upper = (text: string): string => text.toLocaleUpperCase(NUM_LOCALE);

/**
 * The outline goes first; drawn last, its inner half would eat into the letters.
 */
function outlined(ctx: Ctx, text: string, x: number, y: number): void {
  ctx.strokeText(text, x, y);
  ctx.fillText(text, x, y);
}

function drawIsleName(map: SkyMapWindow, isle: SkyIsle): void {
  const { ctx, scale, fit, w, h } = map;
  const r = nameSize(scale);
  const [x, under] = map.toScreen(isle.x, isle.y + 0.42 * isle.r);
  if (x < -200 || x > w + 200 || under < -50 || under > h + 50) return;
  const name = upper(isleName(isle.id));
  const spacing = Math.round(0.25 * r);
  ctx.font = `700 ${Math.round(r)}px Georgia, 'Times New Roman', serif`;
  ctx.letterSpacing = `${spacing}px`;
  // Font and letter spacing must be set by now, for both change the measured width.
  const half = ctx.measureText(name).width / 2;
  // A name too wide for its isle is left out: with an `r` of 50 at scale 1, half of it may take up
  // to 85 pixels.
  if (half <= 1.7 * isle.r * scale) {
    const y = belowSeat(map, isle, x, under, half);
    ctx.lineWidth = 3;
    ctx.strokeStyle = 'rgba(250, 244, 225, 0.6)';
    ctx.fillStyle = 'rgba(40, 30, 20, 0.85)';
    outlined(ctx, name, x, y);
    ctx.letterSpacing = '0px';
    if (scale > 1.7 * fit) {
      ctx.font = `italic 600 ${Math.round(0.62 * r)}px Georgia, serif`;
      ctx.strokeStyle = 'rgba(250, 244, 225, 0.55)';
      ctx.fillStyle = 'rgba(40, 30, 20, 0.8)';
      outlined(ctx, `${SKY_SITE_TRAITS[isle.biome]?.icon ?? ''} ${skyTraitName(isle.biome)}`, x, y + 0.95 * r);
    }
  }
  // Needed for a name that was left out, since its spacing is still set.
  ctx.letterSpacing = '0px';
}

/** A name gives way to the castle of the lord who rules the isle, and to the own city with its name. */
function belowSeat(map: SkyMapWindow, isle: SkyIsle, x: number, y: number, half: number): number {
  const r = nameSize(map.scale);
  const mark = markRadius(map.scale);
  const under = (place: Readonly<{ x: number; y: number }> | undefined, room: number): number => {
    if (!place) return y;
    const [sx, sy] = map.toScreen(place.x, place.y);
    // One direction is enough. With `half` 60, `r` 20 and a mark of 10, a place 90 pixels aside or
    // 44 above or below leaves the name alone; a nearer one sends it below the mark.
    const apart = Math.abs(sx - x) >= half + 30 || Math.abs(sy - y) >= mark + r + 14;
    return apart ? y : sy + mark + room + 0.85 * r;
  };
  const seat = LORD_MAP_SPOTS.find((spot) => spot.isle === isle.id);
  // On an isle with a lord's seat the own city isn't looked at. Elsewhere distance alone decides
  // whether the city is in the way, and 14 pixels are left for its name.
  return seat ? under(seat, 0) : under(map.opts.mine, 14);
}

/**
 * Null while no records are there or nobody owns the keep; then no flag is drawn, and the keep's
 * name stays at its usual place.
 */
function ownerColour({ keeps }: SkyMapWindow, keep: KeepIndex): string | null {
  const owner = keeps?.keeps.find(({ id }) => id === keep)?.owner;
  return owner ? allyBannerColor(owner.banner, owner.id) : null;
}

/**
 * Whoever calls this must set the letter spacing back to 0 before other text is drawn.
 */
function keepFont(ctx: Ctx, size: number): void {
  ctx.font = `700 ${Math.round(size)}px Georgia, 'Times New Roman', serif`;
  ctx.letterSpacing = `${Math.round(0.2 * size)}px`;
}

/** Seen from afar the two keeps are near each other, and their names smaller. */
function keepNameSize({ ctx, scale }: SkyMapWindow): number {
  const size = 1.15 * nameSize(scale);
  keepFont(ctx, size);
  const [left, right] = [KeepTownArt.nameAt(0), KeepTownArt.nameAt(1)];
  const room = Math.abs(right.x - left.x) * scale;
  const half = KEEP_ISLES.reduce((sum, { id }) => sum + ctx.measureText(upper(isleName(id))).width / 2, 0);
  // Names are centred, so half of each reaches into the gap between them. With 200 pixels of room
  // and halves of 230 together, the factor is 184 / 230 = 0.8. Both keeps get the same size, and
  // neither grows beyond the usual one.
  return size * Math.min(1, (0.92 * room) / half);
}

function drawKeepName(map: SkyMapWindow, keep: KeepIndex): void {
  const { ctx, scale } = map;
  const size = keepNameSize(map);
  const at = KeepTownArt.nameAt(keep);
  let [x, y] = map.toScreen(at.x, at.y);
  if (ownerColour(map, keep)) {
    const flag = KeepTownArt.flagAt(keep);
    // Since y grows downward, the smaller value is the higher place: the name rises above the
    // flag's top unless it already stands higher.
    y = Math.min(y, map.toScreen(flag.x, flag.y)[1] - flagHeight(scale) - 4 - 0.6 * size);
  }
  // Measuring has left the unreduced font in the context, so the final size has to be set again.
  keepFont(ctx, size);
  ctx.lineWidth = size < 11 ? 3 : 4;
  ctx.strokeStyle = 'rgba(40, 26, 10, 0.75)';
  ctx.fillStyle = '#ffe2a0';
  outlined(ctx, upper(isleName((KEEP_ISLES[keep] as SkyIsle).id)), x, y);
  ctx.letterSpacing = '0px';
}

function drawKeepFlag(map: SkyMapWindow, keep: KeepIndex, t: number): void {
  const { w, h, keeps } = map;
  const colour = ownerColour(map, keep);
  if (!colour) return;
  const at = KeepTownArt.flagAt(keep);
  const [x, y] = map.toScreen(at.x, at.y);
  if (x < -w || x > 2 * w || y < -h || y > 2 * h) return;
  const tag = keeps?.keeps.find(({ id }) => id === keep)?.owner?.tag ?? '';
  keepFlag(map, x, y, tag, colour, t);
}

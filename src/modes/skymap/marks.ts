import { mapBoss } from '../../core/map/land';
import { LORD_ROOM, lordSeats, skySiteCheck } from '../../core/map/skysites';
import { clamp } from '../../core/math';
import { SKY_BOSS_TIER } from '../../core/tables/mapboss';
import { RIVAL_LORDS } from '../../game/defence/lords';
import { disc, glyph } from '../mapkit/symbols';
import type { LabelRoom } from './labelroom';
import { BOSS_SPOT, bossRadius, markRadius } from './spots';
import type { SkyCity, SkyMapWindow } from './window';

/** What stands on the isles: lords, cities, the boss, flags, and the site that a founder looks at. */

const RIM = 'rgba(30, 20, 10, 0.9)';

/** A name beneath or above its marker; left out where there is no room, unless it must be seen. */
function label(
  { ctx }: SkyMapWindow,
  room: LabelRoom,
  text: string,
  [x, y]: readonly [number, number],
  away: number,
  colour: string,
  { bold = false, must = false } = {},
): void {
  ctx.font = `800 ${bold ? 13 : 12}px Nunito, system-ui, sans-serif`;
  const places = [[x, y + away] as const, [x, y - away] as const];
  const place = room.find(places, ctx.measureText(text).width / 2 + 2, 7, must);
  if (!place) return;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.lineWidth = 3;
  ctx.strokeStyle = 'rgba(20, 14, 8, 0.85)';
  ctx.fillStyle = colour;
  ctx.strokeText(text, ...place);
  ctx.fillText(text, ...place);
}

/** The markers come first: no name covers one. */
export function takeMarks(map: SkyMapWindow, room: LabelRoom): void {
  const { scale, opts, others, boss } = map;
  const r = markRadius(scale);
  for (const { x, y } of others) room.take(map.toScreen(x, y), 0.85 * r);
  for (const { x, y } of lordSeats()) room.take(map.toScreen(x, y), r);
  if (opts.mine) room.take(map.toScreen(opts.mine.x, opts.mine.y), r);
  if (!boss) return;
  // With his health above him
  const [x, y] = map.toScreen(BOSS_SPOT.x, BOSS_SPOT.y);
  room.take([x, y - 6], 1.2 * bossRadius(scale), bossRadius(scale) + 6);
}

function marker(ctx: CanvasRenderingContext2D, x: number, y: number, r: number, colour: string, on: boolean): void {
  disc(ctx, x, y, r);
  ctx.fillStyle = colour;
  ctx.fill();
  ctx.lineWidth = on ? 3 : 2;
  ctx.strokeStyle = on ? '#fff' : RIM;
  ctx.stroke();
  glyph(ctx, '🏰', x, y, 1.2 * r);
}

/** A dashed ring that shows on every ground. */
function ring(ctx: CanvasRenderingContext2D, x: number, y: number, r: number, line: string, ground: string): void {
  disc(ctx, x, y, r);
  ctx.fillStyle = ground;
  ctx.fill();
  ctx.lineWidth = 4;
  ctx.strokeStyle = 'rgba(255, 248, 232, 0.6)';
  ctx.stroke();
  ctx.setLineDash([5, 5]);
  ctx.lineWidth = 2;
  ctx.strokeStyle = line;
  ctx.stroke();
  ctx.setLineDash([]);
}

export function drawLords(map: SkyMapWindow, room: LabelRoom): void {
  const { ctx, scale, opts, sel } = map;
  const r = markRadius(scale);
  lordSeats().forEach((seat, lord) => {
    const { color, name } = RIVAL_LORDS[lord] ?? RIVAL_LORDS[0];
    const [x, y] = map.toScreen(seat.x, seat.y);
    if (opts.place) ring(ctx, x, y, LORD_ROOM * scale, 'rgba(150, 30, 20, 0.8)', 'rgba(200, 60, 40, 0.14)');
    const on = sel?.k === 'lord' && sel.i === lord;
    marker(ctx, x, y, r, color, on);
    label(map, room, name, [x, y], -r - 9, '#fff1d6', { bold: on, must: on });
  });
}

export function drawCities(map: SkyMapWindow, room: LabelRoom): void {
  const { ctx, scale, w, h, opts, others, sel } = map;
  const r = markRadius(scale);
  const chosen = sel?.k === 'city' ? sel.c : null;
  for (const city of others) {
    const [x, y] = map.toScreen(city.x, city.y);
    if (x < -40 || y < -40 || x > w + 40 || y > h + 40) continue;
    marker(ctx, x, y, 0.85 * r, 'rgba(214, 92, 72, 0.92)', chosen === city);
  }
  const { mine } = opts;
  if (mine) {
    const at = map.toScreen(mine.x, mine.y);
    marker(ctx, ...at, r, 'rgba(255, 209, 102, 0.95)', chosen === mine);
    if (mine.name) label(map, room, mine.name, at, r + 9, '#ffd166', { bold: true, must: true });
  }
  if (chosen && chosen !== mine) cityName(map, room, chosen, true);
}

function cityName(map: SkyMapWindow, room: LabelRoom, { x, y, name, tag }: SkyCity, on: boolean): void {
  const text = tag ? `[${tag}] ${name}` : name;
  const away = 0.85 * markRadius(map.scale) + 9;
  label(map, room, text, map.toScreen(x, y), away, '#f4ead8', { bold: on, must: on });
}

/** Of the other lords' cities, once the isles have their names. */
export function drawCityNames(map: SkyMapWindow, room: LabelRoom): void {
  const { scale, fit, w, h, others, sel } = map;
  if (scale <= 2.2 * fit) return;
  for (const city of others) {
    const [x, y] = map.toScreen(city.x, city.y);
    if (x < -40 || y < -40 || x > w + 40 || y > h + 40 || (sel?.k === 'city' && sel.c === city)) continue;
    cityName(map, room, city, false);
  }
}

export function drawBoss(map: SkyMapWindow, room: LabelRoom, t: number): void {
  const { ctx, scale, w, h, boss, sel } = map;
  const [x, y] = map.toScreen(BOSS_SPOT.x, BOSS_SPOT.y);
  if (!boss || x < -60 || y < -60 || x > w + 60 || y > h + 60) return;
  const { icon, name } = mapBoss(SKY_BOSS_TIER);
  const r = bossRadius(scale);
  const pulse = 0.5 + 0.5 * Math.sin(2.5 * t);
  const on = sel?.k === 'boss';
  const slain = boss.respawn !== undefined;
  ctx.globalAlpha = slain ? 0.45 : 1;
  disc(ctx, x, y, r + 4 + 5 * pulse);
  ctx.fillStyle = `rgba(90, 255, 140, ${0.16 + 0.14 * pulse})`;
  ctx.fill();
  disc(ctx, x, y, r);
  ctx.fillStyle = 'rgba(14, 16, 12, 0.95)';
  ctx.fill();
  ctx.lineWidth = on ? 3 : 2;
  ctx.strokeStyle = on ? '#fff' : 'rgba(120, 255, 160, 0.95)';
  ctx.stroke();
  glyph(ctx, icon, x, y, 1.2 * r);
  if (!slain) {
    const long = 2.4 * r;
    ctx.fillStyle = 'rgba(0, 0, 0, 0.65)';
    ctx.fillRect(x - long / 2 - 1, y - r - 11, long + 2, 6);
    ctx.fillStyle = '#e8424a';
    ctx.fillRect(x - long / 2, y - r - 10, long * clamp(boss.hp / Math.max(1, boss.max), 0, 1), 4);
  }
  label(map, room, name, [x, y], r + 10, '#9dffb8', { bold: on, must: true });
  ctx.globalAlpha = 1;
}

export function drawCandidate(map: SkyMapWindow): void {
  const { ctx, scale, opts, cand, others } = map;
  if (!opts.place || !cand) return;
  const fine = !skySiteCheck(cand.x, cand.y, others);
  const [x, y] = map.toScreen(cand.x, cand.y);
  const [line, ground] = fine
    ? ['rgba(40, 150, 60, 0.95)', 'rgba(126, 224, 129, 0.18)']
    : ['rgba(200, 40, 40, 0.95)', 'rgba(255, 107, 107, 0.18)'];
  // Wider than the castle in it
  ring(ctx, x, y, Math.max(16, 18 * scale), line, ground);
  ctx.globalAlpha = fine ? 1 : 0.55;
  glyph(ctx, '🏰', x, y, clamp(14 + 8 * scale, 18, 32));
  ctx.globalAlpha = 1;
}

// Flags of the keeps

export const flagHeight = (scale: number): number => clamp(44 * scale, 26, 70);

/** A banner with two tails on its pole, in the wind. */
export function keepFlag(
  { ctx, scale }: SkyMapWindow,
  x: number,
  y: number,
  tag: string,
  colour: string,
  t: number,
): void {
  const high = flagHeight(scale);
  const top = y - high;
  ctx.lineWidth = Math.max(1.5, 0.06 * high);
  ctx.strokeStyle = 'rgba(40, 30, 20, 0.95)';
  ctx.beginPath();
  ctx.moveTo(x, y);
  ctx.lineTo(x, top);
  ctx.stroke();

  const [long, cloth] = [0.95 * high, 0.48 * high];
  const wave = (f: number): number => Math.sin(4 * t - 5 * f) * cloth * 0.12 * f;
  ctx.beginPath();
  ctx.moveTo(x, top);
  for (let i = 1; i <= 8; i++) ctx.lineTo(x + (long * i) / 8, top + wave(i / 8));
  ctx.lineTo(x + 0.78 * long, top + cloth / 2 + wave(0.78));
  for (let i = 8; i >= 0; i--) ctx.lineTo(x + (long * i) / 8, top + cloth + wave(i / 8));
  ctx.closePath();
  ctx.fillStyle = colour;
  ctx.fill();
  ctx.lineWidth = 1.5;
  ctx.strokeStyle = 'rgba(30, 20, 10, 0.85)';
  ctx.stroke();

  disc(ctx, x, top, Math.max(2, 0.06 * high));
  ctx.fillStyle = '#ffd77a';
  ctx.fill();
  if (cloth < 10) return;
  ctx.font = `700 ${Math.round(0.55 * cloth)}px Nunito, system-ui, sans-serif`;
  ctx.lineWidth = 3;
  ctx.strokeStyle = 'rgba(0, 0, 0, 0.7)';
  ctx.fillStyle = '#fff';
  const [tx, ty] = [x + 0.42 * long, top + cloth / 2 + wave(0.42)];
  ctx.strokeText(tag, tx, ty);
  ctx.fillText(tag, tx, ty);
}

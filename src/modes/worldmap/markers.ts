/*
 * Paints hills, bosses, scouts, caravans and names onto the map's canvas, with positions turned
 * into screen pixels by map.toScreen. drawBosses and drawCaravans paint their badges at once but
 * hand their names back as labels, so that drawLabels can weigh them against other names in a
 * single pass. Hill names are written directly and take no part in that contest. The canvas state
 * is shared by all of them, so dashes and transparency are put back after use.
 */
import type { Pen } from '../../art/drawing/paint';
import { mapBoss } from '../../core/map/land';
import { clamp } from '../../core/math';
import { HILLS } from '../../game/online/pvp';
import { hillName } from '../../windows/kit/labels';
import { disc, glyph } from '../mapkit/symbols';
import { bossBadges, bossRadius, caravanLabel, caravanRadius, caravanSpot, hillRadius } from './places';
import type { WorldMapWindow } from './window';

/** Things on the map that move or have a name. */

const NAME_FONT = 'Nunito, system-ui, sans-serif';
const DARK = 'rgba(20, 14, 8, 0.85)';
const RIM = 'rgba(30, 20, 10, 0.9)';
/** The own, the selected and the watched city's names are always shown. */
const ALWAYS = 800_000;

/**
 * Positions are the middle of the text in screen pixels. A higher rank is placed first and so gets
 * the room; from ALWAYS on, a label is drawn even if it covers another.
 */
export interface MapLabel {
  readonly x: number;
  readonly y: number;
  /** Another height for it, where the first is taken. */
  readonly else?: number;
  readonly text: string;
  readonly big: boolean;
  readonly color: string;
  readonly rank: number;
}

type Box = readonly [left: number, top: number, right: number, bottom: number];

function name(ctx: Pen, text: string, x: number, y: number, font: string, colour: string): void {
  ctx.font = `${font} ${NAME_FONT}`;
  // The outline goes first: half of its 3 pixels falls inside the letters, and the fill then
  // covers that half.
  ctx.lineWidth = 3;
  ctx.strokeStyle = DARK;
  ctx.fillStyle = colour;
  ctx.strokeText(text, x, y);
  ctx.fillText(text, x, y);
}

export function dashed(
  ctx: Pen,
  from: readonly [number, number],
  to: readonly [number, number],
  dash: readonly [number, number],
  width: number,
  colour: string,
): void {
  ctx.setLineDash([...dash]);
  ctx.lineWidth = width;
  ctx.strokeStyle = colour;
  ctx.beginPath();
  ctx.moveTo(...from);
  ctx.lineTo(...to);
  ctx.stroke();
  // Without this, the outlines drawn next on the same canvas would be dashed too.
  ctx.setLineDash([]);
}

/** Names of cities and bosses, the important ones first, none over another. */
export function drawLabels(map: WorldMapWindow, labels: readonly MapLabel[]): void {
  const { ctx, labelW } = map;
  const cells = new Map<number, Box[]>();
  // Placed boxes are filed under every 64 pixel square they touch, so a new one is compared only
  // with those nearby. A box from 60 to 130 across and 100 to 116 down touches columns 0 to 2 in
  // row 1: keys 1, 4097 and 8193. Two squares sharing a key would cost only extra comparisons, as
  // isFree tests the boxes themselves.
  const cellsOf = ([l, t, r, b]: Box): number[] => {
    const touched: number[] = [];
    for (let col = Math.floor(l / 64); col <= Math.floor(r / 64); col++) {
      for (let row = Math.floor(t / 64); row <= Math.floor(b / 64); row++) touched.push(col * 4096 + row);
    }
    return touched;
  };
  // Boxes that merely touch at an edge count as free.
  const isFree = (box: Box): boolean =>
    !cellsOf(box).some((cell) =>
      cells.get(cell)?.some(([l, t, r, b]) => l < box[2] && r > box[0] && t < box[3] && b > box[1]),
    );
  // Sorts a copy, since the caller's list must keep its order. Equal ranks stay in the order
  // given.
  for (const { x, y, else: other = y, text, big, color: col, rank: pri } of [...labels].sort(
    (a, b) => b.rank - a.rank,
  )) {
    const font = `800 ${big ? 13 : 12}px`;
    // The size is part of the key because the same text is wider at 13 pixels than at 12. The
    // widths outlive this call in map.labelW, which is emptied when it grows past 4000 entries.
    const key = `${big ? 1 : 0}${text}`;
    let width = labelW.get(key);
    if (width === undefined) {
      ctx.font = `${font} ${NAME_FONT}`;
      width = ctx.measureText(text).width;
      if (labelW.size > 4000) labelW.clear();
      labelW.set(key, width);
    }
    const half = width / 2 + 2;
    // Tries the first height, then the other one. A label with no room at either is dropped,
    // unless its rank is at least ALWAYS: then it goes to its first height and still takes up room
    // against those after it.
    const at = [y, other].find((height) => isFree([x - half, height - 8, x + half, height + 8]));
    if (at === undefined && pri < ALWAYS) continue;
    const height = at ?? y;
    const box: Box = [x - half, height - 8, x + half, height + 8];
    for (const cell of cellsOf(box)) cells.set(cell, [...(cells.get(cell) ?? []), box]);
    name(ctx, text, x, height, font, col);
  }
}

export function drawHills(map: WorldMapWindow, now: number): void {
  const { ctx, w, h, scale, fit, data, selHill, opts } = map;
  const mine = opts.ally?.id() ?? 0;
  for (const { id, x: hx, y: hy, tier } of HILLS) {
    const [x, y] = map.toScreen(hx, hy);
    // The margin of 60 pixels keeps a badge that is only partly outside the view.
    if (x < -60 || y < -60 || x > w + 60 || y > h + 60) continue;
    // A hill without an entry in the data is drawn as free and quiet.
    const { ally, fight } = data?.hills?.find((hill) => hill.id === id) ?? {};
    const own = ally !== undefined && ally.id === mine;
    // The tap test uses the same radius plus 8 pixels, so what is seen and what can be hit change
    // together.
    const d = hillRadius(scale, tier);
    const selected = selHill === id;
    ctx.beginPath();
    ctx.ellipse(x, y + 0.25 * d, 1.25 * d, 0.8 * d, 0, 0, 2 * Math.PI);
    ctx.fillStyle = 'rgba(122, 92, 52, 0.92)';
    ctx.fill();
    ctx.lineWidth = selected ? 3 : 2.2;
    const held = own ? 'rgba(96, 200, 176, 0.98)' : 'rgba(230, 90, 70, 0.98)';
    ctx.strokeStyle = selected ? '#fff' : ally ? held : 'rgba(200, 190, 170, 0.95)';
    ctx.stroke();
    glyph(ctx, tier === 2 ? '👑' : '🚩', x, y, (tier === 2 ? 1.3 : 1.1) * d);
    if (fight) {
      // Swings between 0.6 and 1; the id shifts the beat so that hills don't blink in step.
      ctx.globalAlpha = 0.6 + 0.4 * (0.5 + 0.5 * Math.sin(now / 300 + id));
      glyph(ctx, '⚔️', x + 1.1 * d, y - 0.8 * d, 0.9 * d);
      ctx.globalAlpha = 1;
    }
    // Free hills show their names only when zoomed in or selected; held ones show them at any
    // zoom.
    if (scale <= fit * 1.6 && !selected && !ally) continue;
    const colour = own ? '#9ff0dc' : ally ? '#ffb0a0' : '#e8dcc0';
    name(ctx, hillName(id) + (ally ? ` [${ally.tag}]` : ''), x, y + d + 9, `800 ${selected ? 13 : 11}px`, colour);
  }
}

/** Draws all bosses and answers their names, which take what room the cities' leave. */
export function drawBosses(map: WorldMapWindow, now: number): MapLabel[] {
  const labels: MapLabel[] = [];
  const { ctx, w, h, scale, fit, selBoss } = map;
  for (const { boss, ...at } of bossBadges(map, now)) {
    const { tier, state, tx, ty, ally, hp, max } = boss;
    const { icon, name: called } = mapBoss(tier);
    const [x, y] = map.toScreen(at.x, at.y);
    // Drawn before the test for the view, because the line can cross the screen while the boss
    // itself is outside it.
    if (state === 'march' && tx !== undefined && ty !== undefined) {
      dashed(ctx, [x, y], map.toScreen(tx, ty), [4, 5], 2.5, 'rgba(255, 70, 90, 0.85)');
    }
    if (x < -60 || y < -60 || x > w + 60 || y > h + 60) continue;
    const u = bossRadius(scale, tier);
    const pulse = 0.5 + 0.5 * Math.sin(now / 400 + tier);
    const selected = selBoss === tier;
    // The halo swings between 3 and 6 pixels beyond the badge, in time with its opacity.
    disc(ctx, x, y, u + 3 + 3 * pulse);
    ctx.fillStyle = `rgba(${ally ? '60, 220, 160' : '190, 60, 255'}, ${0.18 + 0.12 * pulse})`;
    ctx.fill();
    disc(ctx, x, y, u);
    ctx.fillStyle = state === 'idle' ? 'rgba(70, 24, 96, 0.95)' : 'rgba(128, 20, 40, 0.95)';
    ctx.fill();
    ctx.lineWidth = selected ? 3 : 2;
    ctx.strokeStyle = selected ? '#fff' : ally ? 'rgba(130, 255, 200, 0.95)' : 'rgba(220, 150, 255, 0.95)';
    ctx.stroke();
    glyph(ctx, icon, x, y, 1.2 * u);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.65)';
    ctx.fillRect(x - 1.2 * u - 1, y - u - 10, 2.4 * u + 2, 6);
    ctx.fillStyle = '#e8424a';
    // With u = 10 the full bar is 24 pixels wide, so 300 of 1200 health fills 6. A maximum of 0
    // can't cause a division by zero, and odd values stay within the frame.
    ctx.fillRect(x - 1.2 * u, y - u - 9, 2.4 * u * clamp(hp / Math.max(1, max), 0, 1), 4);
    if (scale <= fit * 1.6 && !selected) continue;
    const rank = selected ? ALWAYS : -1;
    // The name goes below the badge, or else above the health bar: its box then ends at y - u -
    // 12, two pixels clear of the bar.
    labels.push({ x, y: y + u + 10, else: y - u - 20, text: called, big: selected, color: '#e6b8ff', rank });
  }
  return labels;
}

/** The player's own scouts on their way. */
export function drawScouts(map: WorldMapWindow, now: number): void {
  const { ctx, mine } = map;
  // Without an own city there is no point to draw the ways from.
  if (!mine) return;
  const home = map.toScreen(mine.x, mine.y);
  for (const { to, depart = 0, arrive = 0 } of map.info()?.scouts ?? []) {
    const city = to ? map.cityOf(to) : null;
    if (!city) continue;
    const target = map.toScreen(city.x, city.y);
    // Share of the way covered: leaving at 1000 and arriving at 5000, a scout is a quarter of the
    // way at 2000. If both times are missing, it stands at its target.
    const p = clamp((now - depart) / Math.max(1, arrive - depart), 0, 1);
    dashed(ctx, home, target, [2, 5], 1.5, 'rgba(180, 220, 255, 0.7)');
    const [x, y] = [home[0] + (target[0] - home[0]) * p, home[1] + (target[1] - home[1]) * p];
    disc(ctx, x, y, 6);
    ctx.fillStyle = 'rgba(190, 225, 255, 0.95)';
    ctx.fill();
    ctx.lineWidth = 1;
    ctx.strokeStyle = RIM;
    ctx.stroke();
    glyph(ctx, '🔭', x, y, 9);
  }
}

/** Draws them all and answers their names, which give way to those of the cities. */
export function drawCaravans(map: WorldMapWindow, now: number): MapLabel[] {
  const labels: MapLabel[] = [];
  const { ctx, data, scale, fit, selCar, opts } = map;
  const mine = opts.ally?.id() ?? 0;
  const r = caravanRadius(scale);
  for (const caravan of data?.caravans ?? []) {
    const { id, from, to, fa, ta, tx, ty, safe, robbed } = caravan;
    const [x, y] = caravanSpot(caravan, now, (mx, my) => map.toScreen(mx, my), scale);
    const own = from === data?.me || to === data?.me;
    // Without the test for 0, a player outside any alliance would match caravans whose alliance is
    // 0 as well.
    const friendly = own || (mine !== 0 && (fa === mine || ta === mine));
    const colour = friendly ? '126, 214, 196' : '232, 196, 120';
    const selected = selCar === id;
    // Starts at the caravan's present spot, so only the way still ahead is shown.
    dashed(ctx, [x, y], map.toScreen(tx, ty), [3, 5], 2, `rgba(${colour}, 0.7)`);
    if (safe) {
      disc(ctx, x, y, r + 3.5);
      ctx.lineWidth = 2;
      ctx.strokeStyle = 'rgba(124, 196, 255, 0.9)';
      ctx.stroke();
    }
    disc(ctx, x, y, r);
    ctx.fillStyle = `rgba(${colour}, 0.95)`;
    ctx.fill();
    ctx.lineWidth = selected ? 3 : 1.5;
    ctx.strokeStyle = selected ? '#fff' : RIM;
    ctx.stroke();
    glyph(ctx, '🐫', x, y, 1.25 * r);
    if (robbed) glyph(ctx, '💸', x + 0.9 * r, y - 0.8 * r, 10);
    if (caravan.esc > 0) glyph(ctx, `🛡️${caravan.esc}`, x - r - 8, y - 0.8 * r, 10);
    // Names need a closer zoom here than those of bosses, 2.2 times the fitted scale instead of
    // 1.6.
    if (scale <= fit * 2.2 && !selected) continue;
    const color = friendly ? '#9ff0dc' : '#f4e2b8';
    const rank = selected ? ALWAYS : -1;
    labels.push({ x, y: y + r + 9, else: y - r - 10, text: caravanLabel(caravan), big: selected, color, rank });
  }
  return labels;
}

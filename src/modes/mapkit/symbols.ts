/*
 * Draws resources, improvements and raid pennants over the map, each at the centre of its hex or a
 * little off it. Resources and improvements are painted once into a square canvas, kept by a key,
 * and then copied at the size the zoom asks for; pennants are drawn afresh each time. Resources
 * work out the hexes in view themselves, while the other two take a list and a projection from the
 * caller. The drawing functions leave their colours and line widths set on the context.
 */
import type { Pen } from '../../art/drawing/paint';
import { hexResource, IMPROVEMENT_BY_ID, RESOURCE_BY_ID } from '../../core/map/hexres';
import { HEX_W, hexCenter } from '../../core/map/terrain';
import { TAU } from '../../core/math';
import type { MapView } from '../worldmap/base';
import { hexPx } from '../worldmap/hexes';
import type { ClaimedHex } from '../worldmap/territory';

/** Small pictures on the map. Those that look alike are painted once and kept. */

/** Where a map point lies on screen. */
export type Project = (x: number, y: number) => readonly [sx: number, sy: number];

const GLYPH_FONT = 'system-ui, sans-serif';

/**
 * Nothing here removes an entry, so the number of different keys must stay small. That is why
 * sizes go through `bucket` first.
 */
const kept = new Map<string, HTMLCanvasElement>();

/** A picture by its name; painted when it is first asked for. */
export function keepIcon(key: string, size: number, paint: (ctx: Pen) => void): HTMLCanvasElement {
  // On a hit neither `size` nor `paint` is looked at: whatever changes the picture must be part of
  // the key.
  const known = kept.get(key);
  if (known) return known;
  const icon = document.createElement('canvas');
  icon.width = size;
  icon.height = size;
  const ctx = icon.getContext('2d');
  if (ctx) paint(ctx);
  kept.set(key, icon);
  return icon;
}

/**
 * Only lays the path; the caller fills or strokes it.
 */
export function disc(ctx: Pen, x: number, y: number, radius: number): void {
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, TAU);
}

export function glyph(ctx: Pen, text: string, x: number, y: number, px: number): void {
  ctx.font = `${Math.round(px)}px ${GLYPH_FONT}`;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  // A colour of the layer below must not shine through the picture.
  ctx.fillStyle = '#fff';
  ctx.fillText(text, x, y);
}

/** The least of some sizes that is large enough, so that zooming paints no new pictures all the time. */
const bucket = (sizes: readonly number[], wanted: number): number =>
  sizes.find((size) => wanted <= size) ?? (sizes.at(-1) as number);

// What the land yields

function resourceIcon(id: string, wanted: number): HTMLCanvasElement {
  // A wanted size of 22 gives n = 28 and a canvas of 56 pixels, so the copy on the map is scaled
  // down and stays sharp on dense screens. The middle of the canvas is at n.
  const n = bucket([14, 20, 28, 40], wanted);
  return keepIcon(`res ${id} ${n}`, 2 * n, (ctx) => {
    disc(ctx, n, n, 0.92 * n);
    ctx.fillStyle = 'rgba(250, 244, 226, 0.82)';
    ctx.fill();
    ctx.lineWidth = 0.1 * n;
    ctx.strokeStyle = 'rgba(60, 44, 24, 0.7)';
    ctx.stroke();
    glyph(ctx, RESOURCE_BY_ID[id]?.icon ?? '', n, 1.08 * n, 1.15 * n);
  });
}

export function drawResources(ctx: Pen, { cx, cy, scale, w, h }: MapView, factor: number, alpha = 1): void {
  const hex = hexPx(scale);
  const size = Math.max(9, Math.min(factor >= 0.5 ? 36 : 24, hex * factor));
  const [left, right] = [cx - w / (2 * scale), cx + w / (2 * scale)];
  const [top, bottom] = [cy - h / (2 * scale), cy + h / (2 * scale)];
  ctx.globalAlpha = alpha;
  for (let r = Math.floor(top / 12) - 1; r <= Math.ceil(bottom / 12) + 1; r++) {
    // Columns shift by half a hex with each row: at r = 10 they begin five lower than at r = 0.
    // One more on every side keeps pictures that are cut by the edge.
    const last = Math.ceil(right / HEX_W - r / 2) + 1;
    for (let q = Math.floor(left / HEX_W - r / 2) - 1; q <= last; q++) {
      const id = hexResource(q, r);
      if (!id) continue;
      const { x, y } = hexCenter(q, r);
      const sx = (x - cx) * scale + w / 2;
      const sy = (y - cy) * scale + h / 2 + 0.12 * hex;
      ctx.drawImage(resourceIcon(id, size), sx - size / 2, sy - size / 2, size, size);
    }
  }
  ctx.globalAlpha = 1;
}

// What lords built on it

function improvementBadge(id: string, level: number, wanted: number): HTMLCanvasElement {
  const n = bucket([16, 24, 32, 44], wanted);
  return keepIcon(`tes ${id} ${level} ${n}`, 2 * n, (ctx) => {
    ctx.beginPath();
    ctx.roundRect(0.12 * n, 0.12 * n, 1.76 * n, 1.76 * n, 0.38 * n);
    ctx.fillStyle = 'rgba(58, 40, 24, 0.9)';
    ctx.fill();
    ctx.lineWidth = 0.1 * n;
    ctx.strokeStyle = 'rgba(255, 214, 140, 0.95)';
    ctx.stroke();
    glyph(ctx, IMPROVEMENT_BY_ID[id]?.icon ?? '', n, 0.9 * n, 1.05 * n);
    // Set anew, since `glyph` has left the fill white.
    ctx.fillStyle = '#ffd166';
    for (let k = 0; k < level; k++) {
      // The row of dots is centred on n: for level 3 they lie at 0.64 n, n and 1.36 n.
      disc(ctx, n + (k - (level - 1) / 2) * 0.36 * n, 1.6 * n, 0.12 * n);
      ctx.fill();
    }
  });
}

export interface ImprovementMark {
  readonly q: number;
  readonly r: number;
  readonly id: string;
  readonly lv: number;
  /** It yields: the hex is its city's alone. */
  readonly on: boolean;
  readonly city: number;
}

export function drawImprovements(ctx: Pen, marks: readonly ImprovementMark[], scale: number, project: Project): void {
  const size = Math.max(14, Math.min(44, 0.5 * hexPx(scale)));
  for (const { q, r, id, lv, on } of marks) {
    const { x, y } = hexCenter(q, r);
    const [sx, sy] = project(x, y);
    // Set for each mark, or a faded one would fade those after it.
    ctx.globalAlpha = on ? 1 : 0.5;
    ctx.drawImage(improvementBadge(id, lv, size), sx - size / 2, sy - size / 2, size, size);
  }
  ctx.globalAlpha = 1;
}

/** A pennant on every hex that was won by a raid. */
export function drawClaimFlags(
  ctx: Pen,
  claimed: readonly ClaimedHex[],
  { scale, w, h }: MapView,
  project: Project,
): void {
  const hex = hexPx(scale);
  // A hex of 40 pixels gives 13.6; the limits keep a pennant visible from afar and small when
  // near.
  const s = Math.max(9, Math.min(22, 0.34 * hex));
  ctx.lineWidth = Math.max(1, 0.1 * s);
  for (const { q, r, color: col } of claimed) {
    const centre = hexCenter(q, r);
    const [sx, sy] = project(centre.x, centre.y);
    const [x, y] = [sx - 0.26 * hex, sy - 0.2 * hex];
    // The disc reaches 0.94 s to the right of the pole, further than anything else here, so a
    // margin of s drops no pennant that would still show.
    if (x < -s || y < -s || x > w + s || y > h + s) continue;
    disc(ctx, x + 0.3 * s, y, 0.64 * s);
    ctx.fillStyle = 'rgba(30, 20, 10, 0.62)';
    ctx.fill();
    ctx.beginPath();
    ctx.moveTo(x, y + 0.46 * s);
    ctx.lineTo(x, y - 0.46 * s);
    ctx.strokeStyle = '#f0dca0';
    ctx.stroke();
    ctx.beginPath();
    ctx.moveTo(x, y - 0.46 * s);
    ctx.lineTo(x + 0.78 * s, y - 0.22 * s);
    ctx.lineTo(x, y + 0.02 * s);
    ctx.closePath();
    // `color` holds only what stands between the brackets of rgb().
    ctx.fillStyle = `rgb(${col})`;
    ctx.fill();
    ctx.strokeStyle = '#e8b33a';
    ctx.stroke();
  }
}

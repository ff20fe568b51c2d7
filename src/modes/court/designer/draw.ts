/*
 * Paints a court as a flat plan on a 2D canvas, with drawCourt laying ground, items, wall
 * sections, tower ranges, a ghost and guard posts over one another in that order. Positions come
 * in cells and are multiplied by `px` just before drawing, so one layout serves at any zoom. The
 * ground is painted once for a terrain array and then merely scaled; that picture is the one piece
 * of state kept between calls. Colours, line widths and text alignment stay set on the pen, so a
 * step sets what it needs, while opacity and dashes return to their defaults. The loupe copies
 * finished pixels and has to come last.
 */
import { canvasPen, type Pen, parseRgb } from '../../../art/drawing/paint';
import { wallSections } from '../../../core/formulas/courtlayout';
import { inStrip } from '../../../core/formulas/courtterrain';
import {
  COURT_EDGE,
  COURT_SIDE,
  COURT_TOWER_STATS,
  HILL_RANGE,
  isTower,
  isTrap,
  sizeOf,
  T_BOG,
  T_HILL,
  T_ROCK,
} from '../../../core/tables/courtgrid';
import type { CourtLayout, CourtPost } from '../../../core/types/court';
import type { CourtKind } from '../../../game/court/siege/types';

import type { CourtGhost } from './host';
import { ITEM_COLORS, ITEM_ICONS } from './icons';

/** The flat plan of a court. A cell is `px` wide, and the first one begins at the pen's origin. */

const SANS = 'system-ui, sans-serif';
const CHOSEN = '#ffd36a';

/**
 * Leaves textAlign and textBaseline to the caller, so what `x` and `y` mean depends on what was
 * set before the call.
 */
export function write(pen: Pen, text: string, x: number, y: number, size: number, color: string, bold = true): void {
  pen.font = `${bold ? 'bold ' : ''}${size}px ${SANS}`;
  pen.fillStyle = color;
  pen.fillText(text, x, y);
}

/**
 * Lays the path without painting it, so the caller can fill it, stroke it or clip to it. The
 * radius is held at zero or above because arc throws on a negative one.
 */
export function disc(pen: Pen, x: number, y: number, r: number): void {
  pen.beginPath();
  pen.arc(x, y, Math.max(0, r), 0, 2 * Math.PI);
}

/**
 * Strokes with the caller's colour and width. The dash is cleared afterwards, or the next outline
 * would be dashed too.
 */
export function ring(pen: Pen, x: number, y: number, r: number, dash: readonly number[] = []): void {
  pen.setLineDash([...dash]);
  disc(pen, x, y, r);
  pen.stroke();
  pen.setLineDash([]);
}

// Ground

/** Pixels of a cell in the picture of the ground, which is then drawn at every size. */
const GROUND_PX = 20;

/**
 * Rock, hill and bog win over the strip, and the strip over the plain chequer. The chequer goes by
 * the parity of x + z, so cells that share a side differ: (3, 4) is odd and (4, 4) is even.
 */
function groundColor(terrain: number | undefined, x: number, z: number): string {
  if (terrain === T_ROCK) return '#5b5752';
  if (terrain === T_HILL) return '#61713c';
  if (terrain === T_BOG) return '#35493f';
  if (inStrip(x, z)) return '#3d4631';
  return (x + z) % 2 ? '#36442a' : '#33402a';
}

/** A point for each cell: thousands of squares would take as long as a frame may. */
function cellColors(terrain: Uint8Array): HTMLCanvasElement {
  const pen = canvasPen(COURT_SIDE);
  const image = pen.createImageData(COURT_SIDE, COURT_SIDE);
  for (let cell = 0; cell < terrain.length; cell++) {
    // Cells lie row by row, so the remainder gives x and the quotient gives z.
    const color = groundColor(terrain[cell], cell % COURT_SIDE, Math.floor(cell / COURT_SIDE));
    // Four bytes to a pixel, with 255 as full opacity: cell 3 begins at byte 12.
    image.data.set([...parseRgb(color), 255], 4 * cell);
  }
  pen.putImageData(image, 0, 0);
  return pen.canvas;
}

function paintGround(terrain: Uint8Array): HTMLCanvasElement {
  const pen = canvasPen(COURT_SIDE * GROUND_PX);
  // Without this the enlarged points would blur into each other instead of staying square cells.
  pen.imageSmoothingEnabled = false;
  pen.drawImage(cellColors(terrain), 0, 0, COURT_SIDE * GROUND_PX, COURT_SIDE * GROUND_PX);
  pen.fillStyle = '#76706a';
  for (const [cell, kind] of terrain.entries()) {
    if (kind !== T_ROCK) continue;
    const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
    // A paler block marks rock. With 20 pixels to a cell it begins 4 from the left and 5 from the
    // top, and is 10 wide and 8 high.
    pen.fillRect((x + 0.2) * GROUND_PX, (z + 0.25) * GROUND_PX, 0.5 * GROUND_PX, 0.4 * GROUND_PX);
  }
  return pen.canvas;
}

/**
 * Holds one picture, for the terrain drawn last. It is matched by the identity of the array, not
 * its contents, so a changed ground must arrive as a new array to be painted again.
 */
let ground: { readonly terrain: Uint8Array; readonly picture: HTMLCanvasElement } | null = null;

export function drawCourtGround(pen: Pen, terrain: Uint8Array, px: number): void {
  if (ground?.terrain !== terrain) ground = { terrain, picture: paintGround(terrain) };
  // Set at every call, since the pen here is the caller's and not the one that painted the
  // picture.
  pen.imageSmoothingEnabled = false;
  pen.drawImage(ground.picture, 0, 0, COURT_SIDE * px, COURT_SIDE * px);
  pen.lineWidth = 1;
  pen.setLineDash([4, 4]);
  pen.strokeStyle = 'rgb(255 220 120 / 0.35)';
  // The dashed frame lies COURT_EDGE cells inside the border on all four sides, hence twice the
  // edge is taken off its length.
  pen.strokeRect(
    COURT_EDGE * px,
    COURT_EDGE * px,
    (COURT_SIDE - 2 * COURT_EDGE) * px,
    (COURT_SIDE - 2 * COURT_EDGE) * px,
  );
  // Back to solid lines before the second square, which encloses cells 16 to 39 on both axes.
  pen.setLineDash([]);
  pen.strokeStyle = 'rgb(255 255 255 / 0.12)';
  pen.strokeRect(16 * px, 16 * px, 24 * px, 24 * px);
}

// Things

function insetOf(kind: CourtKind, px: number): number {
  // Half a pixel lets neighbouring pieces of wall, gate or moat read as one line. A trap shrinks
  // with the zoom instead: at 20 pixels to a cell it loses 4.4 on each side, and a one-cell trap
  // is 11.2 wide.
  if (kind === 'wall' || kind === 'gate' || kind === 'moat') return 0.5;
  return isTrap(kind) ? 0.22 * px : 2;
}

/**
 * `x` and `z` name the corner cell with the lowest coordinates, not the middle. A level of 0
 * writes no number, which the ghost uses.
 */
export function drawCourtItem(
  pen: Pen,
  kind: CourtKind,
  x: number,
  z: number,
  level: number,
  px: number,
  chosen = false,
): void {
  const size = sizeOf(kind);
  const inset = insetOf(kind, px);
  const [left, top, side] = [x * px + inset, z * px + inset, size * px - 2 * inset];
  pen.fillStyle = ITEM_COLORS[kind];
  pen.fillRect(left, top, side, side);
  if (kind === 'wall') {
    pen.fillStyle = 'rgb(0 0 0 / 0.25)';
    // Darkens the lower 38 hundredths of the cell over its full width, ignoring the inset, so the
    // shade runs on from one wall to the next.
    pen.fillRect(x * px, (z + 0.62) * px, px, 0.38 * px);
  }
  if (size > 1) {
    pen.lineWidth = 1;
    pen.strokeStyle = 'rgb(0 0 0 / 0.45)';
    pen.strokeRect(left, top, side, side);
  }
  const icon = ITEM_ICONS[kind];
  if (icon) {
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    // An icon grows with its building but never falls below 8 pixels: size 3 at 20 pixels to a
    // cell gives 33, a single cell gives 14.
    const height = Math.max(8, size > 1 ? 0.55 * size * px : 0.7 * px);
    write(pen, icon, (x + size / 2) * px, (z + size / 2) * px + 1, height, '#fff', false);
  }
  if (level > 0 && size > 1) {
    pen.textAlign = 'right';
    pen.textBaseline = 'bottom';
    const [right, bottom, height] = [(x + size) * px - 2, (z + size) * px - 1, Math.max(8, 0.5 * px)];
    // The dark copy goes first and the light one a pixel up and left of it, so the number has a
    // shadow and can be read on any item colour.
    write(pen, String(level), right, bottom, height, '#000');
    write(pen, String(level), right - 1, bottom - 1, height, '#ffe9a0');
  }
  if (chosen) {
    pen.lineWidth = 2.5;
    pen.strokeStyle = CHOSEN;
    // The frame follows the full footprint, without the inset, and comes last so that nothing of
    // the item covers it.
    pen.strokeRect(x * px, z * px, size * px, size * px);
  }
}

function drawTowerRange(
  pen: Pen,
  kind: string,
  x: number,
  z: number,
  terrain: Uint8Array,
  px: number,
  opacity: number,
): void {
  // Other kinds end here, so callers may pass whatever item they have.
  if (!isTower(kind)) return;
  const { r, min } = COURT_TOWER_STATS[kind];
  const [cx, cz] = [x + sizeOf(kind) / 2, z + sizeOf(kind) / 2];
  // The cell under the middle decides for the whole tower: one of size 2 at x = 10 has its middle
  // at 11, so column 11 counts.
  const hill = terrain[Math.floor(cz) * COURT_SIDE + Math.floor(cx)] === T_HILL;
  disc(pen, cx * px, cz * px, r * (hill ? HILL_RANGE : 1) * px);
  // Fill and outline share the path laid above. The fill is far fainter: an opacity of 0.55 gives
  // it 0.066.
  pen.globalAlpha = 0.12 * opacity;
  pen.fillStyle = '#ffc878';
  pen.fill();
  pen.globalAlpha = opacity;
  pen.lineWidth = 1.5;
  pen.strokeStyle = hill ? '#fff078' : '#ffc878';
  pen.stroke();
  // A dashed inner circle appears where the tower has a minimum range; zero draws none.
  if (min) ring(pen, cx * px, cz * px, min * px, [3, 3]);
  // Goes to full opacity rather than to the earlier value, so a caller that wants its own must set
  // it again.
  pen.globalAlpha = 1;
}

/** Walls fall by sections: each has its frame. */
function drawWallSections(pen: Pen, { items }: CourtLayout, px: number): void {
  pen.lineWidth = 1.5;
  for (const [i, { bs, gate }] of wallSections(items).entries()) {
    // `bs` holds indexes into the items; an index without an item is passed over.
    const cells = bs.flatMap((b) => items[b] ?? []);
    const [xs, zs] = [cells.map(({ x }) => x), cells.map(({ z }) => z)];
    const [x0, z0] = [Math.min(...xs), Math.min(...zs)];
    // The last cell counts in full, hence the 1: cells 5 to 8 give a width of 4.
    const [w, h] = [Math.max(...xs) + 1 - x0, Math.max(...zs) + 1 - z0];
    // A section with a gate has its own colour; the others alternate by index so that two in
    // succession can be told apart.
    pen.strokeStyle = gate ? 'rgb(255 214 90 / 0.9)' : i % 2 ? 'rgb(150 215 255 / 0.75)' : 'rgb(255 240 190 / 0.75)';
    pen.strokeRect(x0 * px + 1.5, z0 * px + 1.5, w * px - 3, h * px - 3);
  }
}

// The whole

interface CourtMarks {
  /**
   * Index into the items of the layout. When left out it becomes -1, which matches none.
   */
  readonly sel?: number;
  /** The ranges of all towers. */
  readonly rings?: boolean;
  readonly ghost?: CourtGhost | null;
  /** The item that is being moved. */
  readonly hide?: number;
  /** What stands on the posts, by guard, and the chosen guard. */
  readonly names?: readonly string[];
  readonly gsel?: number;
  readonly secs?: boolean;
}

function drawGhost(pen: Pen, { k, x, z, ok }: CourtGhost, terrain: Uint8Array, px: number): void {
  // Set before the item, which never touches opacity itself, and taken back before the frame so
  // that its verdict shows at full strength.
  pen.globalAlpha = 0.6;
  drawCourtItem(pen, k, x, z, 0, px);
  pen.globalAlpha = 1;
  pen.lineWidth = 2;
  pen.strokeStyle = ok ? '#7ed36a' : '#ff5a4a';
  const side = sizeOf(k) * px - 2;
  pen.strokeRect(x * px + 1, z * px + 1, side, side);
  drawTowerRange(pen, k, x, z, terrain, px, 0.45);
}

/** The middle of a post; nothing when its building is gone. */
export function postCentre({ items }: CourtLayout, { hide, b, x, z }: CourtPost): readonly [number, number] | null {
  // With 1 or 3 the post takes the middle of the building at index `b`; otherwise its own cell
  // counts and `b` is not read.
  if (hide !== 1 && hide !== 3) return [x + 0.5, z + 0.5];
  const item = b === undefined ? undefined : items[b];
  return item ? [item.x + sizeOf(item.k) / 2, item.z + sizeOf(item.k) / 2] : null;
}

function drawPost(pen: Pen, layout: CourtLayout, post: CourtPost, px: number, marks: CourtMarks): void {
  const centre = postCentre(layout, post);
  if (!centre) return;
  const [x, y] = [centre[0] * px, centre[1] * px];
  disc(pen, x, y, 0.38 * px);
  // `u` numbers the guard, and serves both for the choice here and for the name below.
  pen.fillStyle = post.u === marks.gsel ? CHOSEN : '#d070ff';
  pen.fill();
  pen.lineWidth = 1.5;
  pen.strokeStyle = '#1b0f22';
  pen.stroke();
  pen.lineWidth = 2;
  pen.strokeStyle = '#fff';
  // The value 3 gets a square, 1 and 2 a dashed ring, and 0 the bare disc.
  if (post.hide === 3) pen.strokeRect(x - px / 2 + 1, y - px / 2 + 1, px - 2, px - 2);
  if (post.hide === 1 || post.hide === 2) ring(pen, x, y, 0.55 * px, [3, 2]);
  const name = marks.names?.[post.u];
  if (!name) return;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  write(pen, name, x, y + 0.5, Math.max(8, 0.45 * px), '#111');
}

export function drawCourt(pen: Pen, layout: CourtLayout, terrain: Uint8Array, px: number, marks: CourtMarks): void {
  const { sel = -1, hide = -1, rings, ghost, secs } = marks;
  drawCourtGround(pen, terrain, px);
  for (const [i, { k, x, z, lv = 0 }] of layout.items.entries()) {
    // The hidden item is skipped inside the loop, not filtered out beforehand, because sel, hide
    // and the posts all count by position in the full list.
    if (i !== hide) drawCourtItem(pen, k as CourtKind, x, z, lv, px, i === sel);
  }
  if (secs) drawWallSections(pen, layout, px);
  for (const [i, { k, x, z }] of layout.items.entries()) {
    // Ranges get a pass of their own after the items, so no building covers them. The chosen tower
    // shows its range even without `rings`, and stronger.
    if (i !== hide && (rings || i === sel)) drawTowerRange(pen, k, x, z, terrain, px, i === sel ? 0.55 : 0.18);
  }
  if (ghost) drawGhost(pen, ghost, terrain, px);
  for (const post of layout.posts) drawPost(pen, layout, post, px, marks);
}

/** What scouts see of a rival's court: no traps, and only those guards who stand in the open. */
export const seenFromOutside = ({ lv, items, posts }: CourtLayout): CourtLayout => ({
  lv,
  items: items.filter(({ k }) => !isTrap(k)),
  posts: posts.filter(({ hide }) => hide === 0),
});

/** What lies under a finger, twice as large, in a corner that the finger leaves free; in pixels of the canvas. */
export function drawLoupe(pen: Pen, x: number, y: number): void {
  const side = pen.canvas.width;
  const r = 0.17 * side;
  // Stays at the right edge, and moves to the bottom when the finger is in the upper right
  // quarter. On a canvas 400 wide r is 68, so the centre is at 328 across and at 72 or 328 down.
  const [cx, cy] = [side - r - 4, x > side / 2 && y < side / 2 ? side - r - 4 : r + 4];
  pen.save();
  // The coordinates are canvas pixels, so whatever scale the pen carries must not apply.
  pen.resetTransform();
  disc(pen, cx, cy, r);
  pen.clip();
  pen.fillStyle = '#2a2219';
  // This backing shows where the enlarged square reaches past the edge of the canvas.
  pen.fillRect(cx - r, cy - r, 2 * r, 2 * r);
  // A square of side r around the finger is stretched to 2r, which doubles it.
  pen.drawImage(pen.canvas, x - r / 2, y - r / 2, r, r, cx - r, cy - r, 2 * r, 2 * r);
  pen.restore();
  // The restore above lifted the clip, which would have cut off the outer half of the ring, but it
  // also brought the old transform back, so that is reset again.
  pen.save();
  pen.resetTransform();
  pen.lineWidth = 4;
  pen.strokeStyle = CHOSEN;
  ring(pen, cx, cy, r);
  pen.restore();
}

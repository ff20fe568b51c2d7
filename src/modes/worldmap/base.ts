import { clamp } from '../../core/math';
import { imgCacheForget, imgCachePut } from '../../net/imgcache';
import { picture } from '../mapkit/canvas';
import { PAINT_WORKERS, paintInSlices, paintPool } from '../mapkit/paintpool';
import { Strips } from '../mapkit/strips';
import { type PaintJob, TerrainPainter } from './painter';

/** The ground of the world map: one picture of everything, and sharper tiles where the player looks closely. */

/** What the window shows: the map point in its middle, and its size in CSS pixels. */
export interface MapView {
  readonly cx: number;
  readonly cy: number;
  /** CSS pixels to a map unit. */
  readonly scale: number;
  readonly w: number;
  readonly h: number;
  readonly dpr: number;
}

/** The map with some sea around it. */
const PAINT = { x: -120, y: -130, w: 3240, h: 1260 } as const;
const BASE_CELL = 1.5;
const PREVIEW_CELL = 9;
const STRIP_W = 144;
/** Counts up whenever the land or its painter changes: an older picture in the browser's store is painted anew. */
const KEY = 'world-2';
const OPEN_SEA = '#18345a';

/** Pixels to a map unit, from coarse to fine. */
const TILE_LEVELS = [1.25, 2.5, 5, 10] as const;
const TILE_PX = 512;
const TILE_CACHE_MIN = 24;

const requestPaint = paintPool<PaintJob>(
  () => new Worker(new URL('./worldpaint.worker.ts', import.meta.url), { type: 'module' }),
  (job, done) => paintInSlices(new TerrainPainter(job), done),
);

// Who wants to know that there is more to see

const watchers = new Set<() => void>();
let progress = 0;

/** 0 to 1. */
export const baseProgress = (): number => progress;

export function watchBase(changed: () => void): () => void {
  watchers.add(changed);
  buildBaseImage();
  return () => watchers.delete(changed);
}

function notifyBase(): void {
  for (const changed of watchers) changed();
}

function advance(to: number): void {
  progress = to;
  notifyBase();
}

// The picture of everything

const sheetOf = (cell: number): PaintJob => ({
  x0: PAINT.x,
  y0: PAINT.y,
  cell,
  w: Math.round(PAINT.w / cell),
  h: Math.round(PAINT.h / cell),
});

const strips = new Strips(sheetOf(BASE_CELL), STRIP_W, KEY);
/** Seen until they are painted. */
let preview: HTMLCanvasElement | null = null;
let whole = false;
let building = false;
let lookedAt = PAINT.x + PAINT.w / 2;

/** Paints it once for as long as the page lives. */
async function buildBaseImage(): Promise<void> {
  if (building) return;
  building = true;
  if (await strips.load()) {
    whole = true;
    advance(1);
    return;
  }
  const small = sheetOf(PREVIEW_CELL);
  preview = picture(await requestPaint(small, true), small.w, small.h);
  advance(0.04);

  const left = [...strips.all];
  async function sharpen(): Promise<void> {
    while (left.length) {
      const from = ({ job }: (typeof left)[number]): number => Math.abs(job.x0 + (job.w / 2) * job.cell - lookedAt);
      const next = left.reduce((best, strip) => (from(strip) < from(best) ? strip : best));
      left.splice(left.indexOf(next), 1);
      strips.put(next, await requestPaint(next.job));
      advance(Math.min(0.99, 0.04 + 0.96 * (1 - left.length / strips.all.length)));
    }
  }
  await Promise.all(Array.from({ length: PAINT_WORKERS }, sharpen));
  whole = true;
  preview = null;
  advance(1);
  for (const [key, file] of Object.entries((await strips.files()) ?? {})) imgCachePut(key, file);
  imgCacheForget((key) => key.startsWith('world-') && !key.startsWith(`${KEY}-`));
}

// Tiles

interface Tile {
  /** Nothing while it is being painted. */
  image: HTMLCanvasElement | null;
  /** When a frame last showed it. */
  used: number;
}
const tiles = new Map<string, Tile>();
let painting = 0;

async function paintTile(level: number, col: number, row: number, bound: number): Promise<void> {
  const density = TILE_LEVELS[level] as number;
  const tile: Tile = { image: null, used: performance.now() };
  tiles.set(`${level}:${col}:${row}`, tile);
  painting++;
  const size = TILE_PX / density;
  const cell = 1 / density;
  // A border of one pixel, so that stretched tiles join.
  const px = await requestPaint(
    {
      w: TILE_PX + 2,
      h: TILE_PX + 2,
      x0: PAINT.x + col * size - cell,
      y0: PAINT.y + row * size - cell,
      cell,
    },
    true,
  );
  painting--;
  tile.image = picture(px, TILE_PX + 2, TILE_PX + 2);
  forgetTiles(bound);
  notifyBase();
}

function forgetTiles(bound: number): void {
  const done = [...tiles].filter(([, { image }]) => image).sort(([, a], [, b]) => a.used - b.used);
  for (const [key] of done.slice(0, Math.max(0, tiles.size - bound))) tiles.delete(key);
}

/** First and last tile between two map coordinates. */
function range(from: number, to: number, start: number, length: number, size: number): [number, number] {
  const last = Math.ceil(length / size) - 1;
  const at = (v: number): number => clamp(Math.floor((v - start) / size), 0, last);
  return [at(from), at(to)];
}

function drawTiles(ctx: CanvasRenderingContext2D, view: MapView, best: number): void {
  const { cx, cy, scale, w, h } = view;
  let visible = 0;
  let wanted: { col: number; row: number; far: number } | null = null;
  for (let level = 0; level <= best; level++) {
    const size = TILE_PX / (TILE_LEVELS[level] as number);
    const [left, right] = range(cx - w / (2 * scale), cx + w / (2 * scale), PAINT.x, PAINT.w, size);
    const [top, bottom] = range(cy - h / (2 * scale), cy + h / (2 * scale), PAINT.y, PAINT.h, size);
    for (let row = top; row <= bottom; row++) {
      for (let col = left; col <= right; col++) {
        if (level === best) visible++;
        const x = PAINT.x + col * size;
        const y = PAINT.y + row * size;
        const tile = tiles.get(`${level}:${col}:${row}`);
        if (tile?.image) {
          tile.used = performance.now();
          const side = size * scale;
          const [sx, sy] = [(x - cx) * scale + w / 2, (y - cy) * scale + h / 2];
          ctx.drawImage(tile.image, 1, 1, TILE_PX, TILE_PX, sx, sy, side, side);
        } else if (!tile && level === best) {
          const far = Math.hypot(x + size / 2 - cx, y + size / 2 - cy);
          if (!wanted || far < wanted.far) wanted = { col, row, far };
        }
      }
    }
  }
  if (!wanted || painting >= PAINT_WORKERS) return;
  paintTile(best, wanted.col, wanted.row, Math.max(TILE_CACHE_MIN, 2 * visible));
  if (painting < PAINT_WORKERS) setTimeout(notifyBase);
}

/** False while there is nothing but open sea to see. */
export function drawMapBase(ctx: CanvasRenderingContext2D, view: MapView): boolean {
  const { cx, cy, scale, w, h, dpr } = view;
  lookedAt = cx;
  ctx.fillStyle = OPEN_SEA;
  ctx.fillRect(0, 0, w, h);
  if (!preview && !whole) return false;
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'high';
  const [x, y] = [(PAINT.x - cx) * scale + w / 2, (PAINT.y - cy) * scale + h / 2];
  if (preview) ctx.drawImage(preview, x, y, PAINT.w * scale, PAINT.h * scale);
  strips.draw(ctx, view);
  const sharp = scale * dpr;
  if (sharp <= 1.3 / BASE_CELL) return true;
  const fits = TILE_LEVELS.findIndex((density) => density >= 0.75 * sharp);
  drawTiles(ctx, view, fits < 0 ? TILE_LEVELS.length - 1 : fits);
  return true;
}

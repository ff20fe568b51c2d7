import { SKY_MAP } from '../../core/map/isles';
import { clamp } from '../../core/math';
import { picture } from '../mapkit/canvas';
import { PAINT_WORKERS } from '../mapkit/paintpool';
import type { MapView } from '../worldmap/base';
import { PAINT_AREA } from './areas';
import { paintSky } from './paintsky';

/** Sharper pieces of the sky, painted where the player looks closely. */

const TILE_PX = 512;
/** Pixels of the tiles across the map. */
const DENSITY = 4608;
const SPAN = (TILE_PX * SKY_MAP) / DENSITY;
const CELL = SPAN / TILE_PX;
const COLUMNS = Math.floor((PAINT_AREA.x1 - PAINT_AREA.x0) / SPAN);
const ROWS = Math.floor((PAINT_AREA.y1 - PAINT_AREA.y0) / SPAN);
const MOST = 24;

interface Tile {
  /** Nothing while it is being painted. */
  image: HTMLCanvasElement | null;
  /** When a frame last showed it. */
  used: number;
}

export class SkyTiles {
  readonly #tiles = new Map<number, Tile>();
  #painting = 0;

  /** `changed`: there is more to see. */
  constructor(readonly changed: () => void) {}

  get count(): { readonly tiles: number; readonly jobs: number } {
    return { tiles: this.#tiles.size, jobs: this.#painting };
  }

  draw(ctx: CanvasRenderingContext2D, { cx, cy, scale, w, h }: MapView): void {
    const now = performance.now();
    const index = (v: number, count: number): number => clamp(Math.floor(v / SPAN), 0, count - 1);
    const [left, right] = [cx - w / 2 / scale - PAINT_AREA.x0, cx + w / 2 / scale - PAINT_AREA.x0];
    const [top, bottom] = [cy - h / 2 / scale - PAINT_AREA.y0, cy + h / 2 / scale - PAINT_AREA.y0];
    let inView = 0;
    let wanted = -1;
    let nearest = Number.POSITIVE_INFINITY;
    for (let row = index(top, ROWS); row <= index(bottom, ROWS); row++) {
      for (let col = index(left, COLUMNS); col <= index(right, COLUMNS); col++) {
        const id = row * COLUMNS + col;
        const [x, y] = [PAINT_AREA.x0 + col * SPAN, PAINT_AREA.y0 + row * SPAN];
        const tile = this.#tiles.get(id);
        if (!tile) {
          const far = Math.hypot(x + SPAN / 2 - cx, y + SPAN / 2 - cy);
          if (far < nearest) [wanted, nearest] = [id, far];
          continue;
        }
        inView++;
        tile.used = now;
        if (!tile.image) continue;
        const [sx, sy] = [(x - cx) * scale + w / 2, (y - cy) * scale + h / 2];
        ctx.drawImage(tile.image, 1, 1, TILE_PX, TILE_PX, sx, sy, SPAN * scale, SPAN * scale);
      }
    }
    // One more than can be kept would push out a tile in view, which would be painted again, for ever.
    if (wanted < 0 || inView >= MOST || this.#painting >= PAINT_WORKERS) return;
    this.#paint(wanted, now);
    if (this.#painting < PAINT_WORKERS) this.changed();
  }

  async #paint(id: number, now: number): Promise<void> {
    const tile: Tile = { image: null, used: now };
    this.#tiles.set(id, tile);
    this.#painting++;
    // A border of one pixel, so that stretched tiles join.
    const size = TILE_PX + 2;
    const x0 = PAINT_AREA.x0 + (id % COLUMNS) * SPAN - CELL;
    const y0 = PAINT_AREA.y0 + Math.floor(id / COLUMNS) * SPAN - CELL;
    const px = await paintSky({ w: size, h: size, x0, y0, cell: CELL }, true);
    this.#painting--;
    tile.image = picture(px, size, size);
    this.#forget();
    this.changed();
  }

  #forget(): void {
    const done = [...this.#tiles].filter(([, { image }]) => image).sort(([, a], [, b]) => a.used - b.used);
    for (const [id] of done.slice(0, Math.max(0, this.#tiles.size - MOST))) this.#tiles.delete(id);
  }
}

import { hexHash } from '../../core/map/hexres';
import { type Claim, LAND_LEAD, type SpoilPair, spoilPairs, territoryMap } from '../../core/map/land';
import { HEX_DIRS, HEX_W, hexAt, hexCenter, hexClass, hexKey } from '../../core/map/terrain';
import type { WorldCity } from '../../net/records/world';
import type { MapView } from './base';
import { HEX_RADIUS, hexPath, hexPx, SIDE_ENDS } from './hexes';
import { ALLY_COLOUR } from './lens';

/** Whose land is whose, as a wash of colour with borders over the map. Colours are texts of three channels. */

/** The cached picture reaches so far beyond the view on every side. Room for a larger one would hold up the page. */
const MARGIN = 100;
/** While the player zooms, an older picture is stretched for so long. */
const ZOOMING_MS = 150;
/** Borders stand inside the land of their owner. */
const BORDER_INSET = 0.9;
const SECOND_INSET = 0.74;

export interface ClaimedHex {
  readonly q: number;
  readonly r: number;
  readonly color: string;
}

const hexOfKey = (key: number): [q: number, r: number] => [Math.floor(key / 2048) - 1024, (key % 2048) - 1024];

/** Three lines across a hex that nobody holds for sure. */
function addHatch(path: Path2D, x: number, y: number): void {
  const [ux, uy] = [Math.cos(Math.PI / 3), Math.sin(Math.PI / 3)];
  const radius = (HEX_W / 2) * 0.86;
  for (const offset of [-3.6, 0, 3.6]) {
    const half = Math.sqrt(radius * radius - offset * offset);
    const [mx, my] = [x - uy * offset, y + ux * offset];
    path.moveTo(mx - ux * half, my - uy * half);
    path.lineTo(mx + ux * half, my + uy * half);
  }
}

export class TerritoryLayer {
  map: ReadonlyMap<number, Claim> = new Map();
  claims: readonly SpoilPair[] = [];
  /** Hexes that somebody holds because he has beaten their owner. */
  claimed: ClaimedHex[] = [];
  #fills = new Map<string, Path2D>();
  #edges = new Map<string, Path2D>();
  #hatch = new Path2D();
  #hatched = 0;
  #key = '';
  #version = 0;
  #cache: HTMLCanvasElement | null = null;
  #cacheKey = '';
  #drawn = { cx: 0, cy: 0, scale: 1 };
  /** The scale of the last frame, and when a frame had another one than the frame before. */
  #scale = 1;
  #zoomAt = 0;

  /** `about` stands for whatever else the colours depend on. Does nothing when all is as before. */
  build(cities: readonly WorldCity[], colourOf: (id: number) => string, about: string, now: number): void {
    const rows = cities.map(({ id, x, y, hall, ally, sp, bare }) => ({
      id,
      ...hexAt(x, y),
      hall,
      ...(ally && { ally }),
      ...(sp && { sp }),
      ...(bare && { bare }),
    }));
    const claims = spoilPairs(rows, now);
    const places = cities.map(({ id, x, y, hall, ally, bare }) => [id, x, y, bare ? 0 : hall, ally || ''].join(':'));
    const key = `${about}|${places.join()}|${claims.map((pair) => pair.join()).join(';')}`;
    if (key === this.#key) return;
    this.#key = key;
    this.#version++;
    this.claims = claims;
    this.map = territoryMap(rows, LAND_LEAD, claims);
    this.#trace(colourOf);
  }

  #trace(colourOf: (id: number) => string): void {
    this.#fills.clear();
    this.#edges.clear();
    this.#hatch = new Path2D();
    this.#hatched = 0;
    this.claimed = [];
    const colours = new Map<number, string>();
    for (const [key, { own, con, lost }] of this.map) {
      const [q, r] = hexOfKey(key);
      const { x, y } = hexCenter(q, r);
      if (con) {
        addHatch(this.#hatch, x, y);
        this.#hatched++;
        continue;
      }
      const col = colours.get(own) ?? colourOf(own);
      colours.set(own, col);
      if (lost) this.claimed.push({ q, r, color: col });
      hexPath(pathOf(this.#fills, col), x, y, 1);
      const border = pathOf(this.#edges, col);
      this.#traceBorder(border, q, r, own, BORDER_INSET);
      if (col === ALLY_COLOUR) this.#traceBorder(border, q, r, own, SECOND_INSET);
    }
  }

  #traceBorder(path: Path2D, q: number, r: number, own: number, inset: number): void {
    const { x, y } = hexCenter(q, r);
    const radius = HEX_RADIUS * inset;
    HEX_DIRS.forEach(([dq, dr], side) => {
      const beyond = this.map.get(hexKey(q + dq, r + dr));
      if (beyond && !beyond.con && beyond.own === own) return;
      const [[ax, ay], [bx, by]] = SIDE_ENDS[side] as (typeof SIDE_ENDS)[number];
      path.moveTo(x + radius * ax, y + radius * ay);
      path.lineTo(x + radius * bx, y + radius * by);
    });
  }

  /** True when an older picture was stretched: a sharp one should follow soon. */
  draw(ctx: CanvasRenderingContext2D, view: MapView, faint: boolean, highlight: string): boolean {
    if (!this.map.size) return false;
    const { cx, cy, scale, w, h, dpr } = view;
    const density = Math.min(dpr, 2);
    const [width, height] = [w + 2 * MARGIN, h + 2 * MARGIN];
    const key = [this.#version, faint, highlight, width, height, density].join();
    const drawn = this.#drawn;
    const zoom = scale / drawn.scale;
    const still = Math.abs(zoom - 1) <= 1e-9;
    const near = Math.abs(cx - drawn.cx) * scale <= MARGIN && Math.abs(cy - drawn.cy) * scale <= MARGIN;
    const now = performance.now();
    const zooming = zoom > 0.8 && zoom < 1.25 && now - this.#zoomAt < ZOOMING_MS;
    const current = key === this.#cacheKey && near;
    const stretched = current && !still && zooming;
    if (!(current && still) && !stretched) {
      this.#render(view, width, height, density, faint, highlight);
      this.#cacheKey = key;
    }
    if (scale !== this.#scale) this.#zoomAt = now;
    this.#scale = scale;
    if (!this.#cache) return false;
    const s = scale / this.#drawn.scale;
    const x = w / 2 - (s * width) / 2 + (this.#drawn.cx - cx) * scale;
    const y = h / 2 - (s * height) / 2 + (this.#drawn.cy - cy) * scale;
    ctx.drawImage(this.#cache, x, y, s * width, s * height);
    return stretched;
  }

  /** Gets the room for its first picture, which takes as long as a frame, before one needs it. */
  *prepare({ w, h, dpr }: MapView): Generator<void> {
    yield;
    const density = Math.min(dpr, 2);
    if (!this.#cache) this.#pen((w + 2 * MARGIN) * density, (h + 2 * MARGIN) * density);
  }

  /** An empty picture of that size. */
  #pen(width: number, height: number): CanvasRenderingContext2D | null {
    const cache = (this.#cache ??= document.createElement('canvas'));
    const [w, h] = [Math.round(width), Math.round(height)];
    if (cache.width !== w) cache.width = w;
    if (cache.height !== h) cache.height = h;
    const ctx = cache.getContext('2d');
    ctx?.setTransform(1, 0, 0, 1, 0, 0);
    ctx?.clearRect(0, 0, w, h);
    return ctx;
  }

  #render(view: MapView, width: number, height: number, density: number, faint: boolean, highlight: string): void {
    const { cx, cy, scale } = view;
    const ctx = this.#pen(width * density, height * density);
    if (!ctx) return;
    this.#drawn = { cx, cy, scale };
    const unit = density * scale;
    ctx.setTransform(unit, 0, 0, unit, density * (width / 2 - cx * scale), density * (height / 2 - cy * scale));

    const hex = hexPx(scale);
    const wash = faint ? 0.07 : hex < 8 ? 0.34 : hex < 20 ? 0.24 : 0.17;
    for (const [col, path] of this.#fills) {
      ctx.fillStyle = `rgba(${col}, ${wash + (col === highlight && !faint ? 0.12 : 0)})`;
      ctx.fill(path);
    }
    const line = Math.min(2.6, Math.max(0.7, 0.11 * hex)) / scale;
    ctx.lineJoin = hex >= 30 ? 'round' : 'miter';
    ctx.lineCap = hex >= 30 ? 'round' : 'butt';
    if (!faint && hex >= 12) {
      ctx.strokeStyle = 'rgba(20, 14, 8, 0.4)';
      for (const [col, path] of this.#edges) {
        ctx.lineWidth = line * (col === highlight ? 2.6 : 1.9);
        ctx.stroke(path);
      }
    }
    for (const [col, path] of this.#edges) {
      ctx.strokeStyle = `rgba(${col}, ${faint ? 0.35 : 0.92})`;
      ctx.lineWidth = line * (col === highlight ? 1.6 : 1);
      ctx.stroke(path);
    }
    if (!this.#hatched || hex < 6) return;
    ctx.strokeStyle = 'rgba(255, 236, 214, 0.5)';
    ctx.lineWidth = Math.max(0.6, Math.min(1.6, 0.06 * hex)) / scale;
    ctx.stroke(this.#hatch);
  }

  /** Up to `n` hexes beside a city's own on which its suburbs stand. */
  spill(id: number, q: number, r: number, n: number, taken: ReadonlySet<number>): (readonly [q: number, r: number])[] {
    if (n <= 0) return [];
    return HEX_DIRS.map(([dq, dr]) => [q + dq, r + dr] as const)
      .filter(([hq, hr]) => {
        const key = hexKey(hq, hr);
        const claim = this.map.get(key);
        return claim && !claim.con && claim.own === id && hexClass(hq, hr) !== 'water' && !taken.has(key);
      })
      .sort(([aq, ar], [bq, br]) => hexHash(aq, ar, 7) - hexHash(bq, br, 7))
      .slice(0, n);
  }
}

function pathOf(paths: Map<string, Path2D>, col: string): Path2D {
  const path = paths.get(col) ?? new Path2D();
  paths.set(col, path);
  return path;
}

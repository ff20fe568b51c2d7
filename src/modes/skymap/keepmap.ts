import { drawnSky, isleRadius, type SkyIsle } from '../../core/map/isles';
import { TAU } from '../../core/math';
import { KEEP_GATE_DIRS, KEEP_ZONES, type KeepZone } from '../../core/tables/keep';
import { imgCacheGet, imgCachePut } from '../../net/imgcache';
import type { KeepMapLayout } from '../../windows/keep/map';
import { canvas, decoded, encoded, picture } from '../mapkit/canvas';
import { paintSky } from './paintsky';
import { KeepTownArt } from './townart';
import { drawLive } from './townlive';
import { planTowns } from './townplan';
import { ringPoint } from './townshape';

/** The close-up of a keep in its panel: a picture of isle and town, and where zones, squads and routes lie on it. */

type Spot = KeepMapLayout['at'][number];

const tenth = (v: number): number => Math.round(10 * v) / 10;
const pair = ([x, y]: readonly [number, number]): string => `${tenth(x)},${tenth(y)}`;
const closedPath = (points: readonly (readonly [number, number])[]): string => `M${points.map(pair).join('L')}Z`;
/** The hall, and the inner wall of the great keep. */
const HALL = 0.278;
const INNER = 0.5;

function ringOutline(isle: SkyIsle, f: number, n = 72): string {
  return closedPath(Array.from({ length: n }, (_, i) => ringPoint(isle, f, (i / n) * TAU)));
}

/** A piece of the wall around a gate. */
function gateArea(isle: SkyIsle, a: number): string {
  const arc = (f: number, side: number): [number, number][] =>
    Array.from({ length: 9 }, (_, i) => ringPoint(isle, f, a + side * (0.17 * (i / 4 - 1))));
  return closedPath([...arc(1.03, 1), ...arc(0.76, -1)]);
}

/** A zone's badge in map units, and its area. */
function zoneOnMap(isle: SkyIsle, k: 0 | 1, { kind, gate = 0 }: KeepZone): { badge: [number, number]; area: string } {
  if (kind === 'gate') {
    const a = KEEP_GATE_DIRS[k]?.[gate] ?? 0;
    const [x, y] = ringPoint(isle, 0.88, a);
    return { badge: [x, y - 14], area: gateArea(isle, a) };
  }
  if (kind === 'out') {
    // Between two gates, and clear of the hall's own badge.
    return {
      badge: ringPoint(isle, 0.69, -0.75 * Math.PI),
      area: ringOutline(isle, 0.88) + ringOutline(isle, k ? HALL : INNER),
    };
  }
  if (kind === 'in') {
    return { badge: ringPoint(isle, 0.42, 0.1 * Math.PI), area: ringOutline(isle, INNER) + ringOutline(isle, HALL) };
  }
  return { badge: [isle.x, isle.y - 22], area: ringOutline(isle, HALL, 48) };
}

function buildLayout(k: 0 | 1): KeepMapLayout {
  const isle = drawnSky().keeps[k] as SkyIsle;
  const gates = KEEP_GATE_DIRS[k] ?? [];
  const reach = Math.max(...Array.from({ length: 72 }, (_, i) => isleRadius(isle, (i / 72) * TAU)));
  const [x0, y0] = [isle.x - 1.2 * reach, isle.y - 1.14 * reach - 30];
  const [w, h] = [2.4 * reach, 2.14 * reach + 94];
  const spot = (x: number, y: number): Spot => ({ x: tenth(((x - x0) / w) * 100), y: tenth(((y - y0) / h) * 100) });

  const zones = (KEEP_ZONES[k] ?? []).map((zone) => zoneOnMap(isle, k, zone));
  const at = zones.map(({ badge }) => spot(...badge));
  const [px, edge] = ringPoint(isle, 1, (k ? 0.74 : 0.8) * Math.PI);
  const py = edge + 10;
  const passage = `M${pair([px - 15, py])}a15,15 0 1 0 30,0a15,15 0 1 0 -30,0Z`;
  return {
    k,
    box: [tenth(x0), tenth(y0), tenth(w), tenth(h)],
    at: [...at, spot(px, py)],
    front: at.slice(0, gates.length).map(({ x, y }) => ({ x, y: tenth(y + 8.5) })),
    camp: gates.map((a) => {
      const [x, y] = ringPoint(isle, 1.13, a + 0.2);
      return spot(x, y + 10);
    }),
    area: [...zones.map(({ area }) => area), passage],
    route: gates.map((a) => {
      const way = Array.from({ length: 28 }, (_, i) => ringPoint(isle, 1.14 - 0.04 * i, a));
      return [...way, [isle.x, isle.y - 6] as const].map(pair).join(' ');
    }),
    shore: ringOutline(isle, 1, 96),
    ig: k ? [] : gates.map((a) => ringPoint(isle, INNER, a).map(tenth) as [number, number]),
  };
}

const layouts: [KeepMapLayout?, KeepMapLayout?] = [];
export function keepMapLayout(k: 0 | 1): KeepMapLayout {
  layouts[k] ??= buildLayout(k);
  return layouts[k];
}

// The picture

const KEEP_MAP_VERSION = 1;
/** Widths of the painted isle, which the browser keeps, and of the finished picture. */
const KEEP_MAP_PX = 760;
const KEEP_IMAGE_PX = 1080;
const PLAIN_SKY = '#9fb7d8';

type Painted = HTMLCanvasElement | ImageBitmap;

async function paintKeepIsle(k: 0 | 1): Promise<Painted> {
  const [x0, y0, w, h] = keepMapLayout(k).box;
  const key = `kmap-2-3-${KEEP_MAP_VERSION}-${k}-${KEEP_MAP_PX}`;
  const stored = await decoded(await imgCacheGet(key));
  if (stored) return stored;
  const size = { w: KEEP_MAP_PX, h: Math.round((KEEP_MAP_PX * h) / w) };
  const px = await paintSky({ ...size, x0, y0, cell: w / KEEP_MAP_PX }, true);
  const painted = picture(px, size.w, size.h);
  encoded(painted).then((image) => image && imgCachePut(key, image));
  return painted;
}

const isles: [Promise<Painted | null>?, Promise<Painted | null>?] = [];
function keepMapPainted(k: 0 | 1): Promise<Painted | null> {
  isles[k] ??= paintKeepIsle(k).catch(() => null);
  return isles[k];
}

/** Thousands of strokes make a town: the finished picture is kept for the next visit, too. */
export async function keepCloseUp(k: 0 | 1, colour: string | null): Promise<Blob | null> {
  const key = `kmap-2-3-${KEEP_MAP_VERSION}-${k}-${KEEP_IMAGE_PX}-${colour ?? ''}`;
  const stored = await imgCacheGet(key);
  if (stored) return stored;
  const isle = await keepMapPainted(k);
  const finished = await drawCloseUp(k, colour, isle);
  if (isle && finished) imgCachePut(key, finished);
  return finished;
}

async function drawCloseUp(k: 0 | 1, colour: string | null, isle: Painted | null): Promise<Blob | null> {
  const [x0, y0, w, h] = keepMapLayout(k).box;
  const image = canvas(KEEP_IMAGE_PX, Math.round((KEEP_IMAGE_PX * h) / w));
  const ctx = image.getContext('2d');
  if (!ctx) return null;
  ctx.imageSmoothingQuality = 'high';
  ctx.fillStyle = PLAIN_SKY;
  if (isle) ctx.drawImage(isle, 0, 0, image.width, image.height);
  else ctx.fillRect(0, 0, image.width, image.height);
  const view = { cx: x0 + w / 2, cy: y0 + h / 2, scale: KEEP_IMAGE_PX / w, w: image.width, h: image.height, dpr: 1 };
  await planTowns();
  const art = new KeepTownArt();
  await art.prepare(view);
  art.drawStatic(ctx, view, performance.now());
  art.dispose();
  drawLive(ctx, view, { time: 1.3, war: false, sel: null, owner: (keep) => (keep === k ? colour : null) });
  const blob = await encoded(image, 0.9);
  image.width = 0;
  image.height = 0;
  return blob;
}

interface KeepImages {
  /** The one finished picture, and the owner's colour in it. */
  shown: { readonly colour: string | null; readonly url: string } | null;
  readonly building: Set<string | null>;
  /** The colour asked for last. */
  wanted: string | null;
}
const noImages = (): KeepImages => ({ shown: null, building: new Set(), wanted: null });
const images: readonly [KeepImages, KeepImages] = [noImages(), noImages()];

async function buildImage(k: 0 | 1, colour: string | null, ready: () => void): Promise<void> {
  const keep = images[k];
  keep.building.add(colour);
  const image = await keepCloseUp(k, colour).catch(() => null);
  keep.building.delete(colour);
  // The keep may have fallen to others meanwhile.
  if (!image || keep.wanted !== colour) return;
  if (keep.shown) URL.revokeObjectURL(keep.shown.url);
  keep.shown = { colour, url: URL.createObjectURL(image) };
  ready();
}

/**
 * The address of a keep's picture with its owner's colour. Until that is painted it answers the picture from before, or
 * nothing; `ready` tells when to ask again.
 */
export function keepImageUrl(k: 0 | 1, colour: string | null, ready: () => void): string | null {
  const keep = images[k];
  keep.wanted = colour;
  if (keep.shown?.colour !== colour && !keep.building.has(colour)) buildImage(k, colour, ready);
  return keep.shown?.url ?? null;
}

import { imgCacheGet, imgCacheRenew } from '../../net/imgcache';
import { isTouchDevice } from '../../settings/gfx';
import { canvas, decoded, encoded } from '../mapkit/canvas';
import { PAINT_WORKERS } from '../mapkit/paintpool';
import { FAR_AREA, type MapArea, PAINT_AREA } from './areas';
import type { SkyPaintJob } from './painter';
import { paintSky } from './paintsky';

/** The whole sky in two pictures: the isles with the near clouds, and behind them the far ones. */

export interface SkyBase<Image = HTMLCanvasElement | ImageBitmap> {
  /** Covers `PAINT_AREA`, and fades out toward its border. */
  readonly base: Image;
  /** Covers `FAR_AREA`. */
  readonly far: Image;
}
type Painted = SkyBase<HTMLCanvasElement>;

interface Sheet {
  readonly area: MapArea;
  /** Map units to a pixel. */
  readonly cell: number;
  readonly w: number;
  readonly h: number;
}
function sheetOf(area: MapArea, cell: number): Sheet {
  return { area, cell, w: Math.round((area.x1 - area.x0) / cell), h: Math.round((area.y1 - area.y0) / cell) };
}
/** Map units to a pixel of the isles' picture. */
export const BASE_CELL = Math.max(PAINT_AREA.x1 - PAINT_AREA.x0, PAINT_AREA.y1 - PAINT_AREA.y0) / 2048;
const BASE = sheetOf(PAINT_AREA, BASE_CELL);
const FAR = sheetOf(FAR_AREA, (FAR_AREA.x1 - FAR_AREA.x0) / 1024);
const BASE_KEY = `sky-2-3-${BASE.w}`;
const FAR_KEY = `${BASE_KEY}-far`;
const FAR_BANDS = 2;

interface Band {
  readonly job: SkyPaintJob;
  /** Where its picture belongs: from its row `skip` on, `rows` rows to row `top`. */
  readonly top: number;
  readonly skip: number;
  readonly rows: number;
}

/** Each band has a row more on both sides, so that light and outlines go on across the seams. */
function baseBands(count: number): Band[] {
  const { area, cell, w, h } = BASE;
  const each = Math.ceil(h / count);
  return Array.from({ length: count }, (_, i) => {
    const top = i * each;
    const rows = Math.min(each, h - top);
    const skip = top > 0 ? 1 : 0;
    const below = top + rows < h ? 1 : 0;
    const y0 = area.y0 + (top - skip) * cell;
    return { top, rows, skip, job: { w, h: rows + skip + below, x0: area.x0, y0, cell, edge: true } };
  });
}

function farBands(): Band[] {
  const { area, cell, w, h } = FAR;
  const each = Math.ceil(h / FAR_BANDS);
  return Array.from({ length: FAR_BANDS }, (_, i) => {
    const top = i * each;
    const rows = Math.min(each, h - top);
    return { top, rows, skip: 0, job: { w, h: rows, x0: area.x0, y0: area.y0 + top * cell, cell, far: true } };
  });
}

/** The browser's store has the pictures. */
let stored = false;

async function storedBase(): Promise<SkyBase | null> {
  const blobs = await Promise.all([imgCacheGet(BASE_KEY), imgCacheGet(FAR_KEY)]);
  if (!blobs[0] || !blobs[1]) return null;
  const [base, far] = await Promise.all(blobs.map(decoded));
  return base && far ? { base, far } : null;
}

async function saveSkyBase({ base, far }: Painted): Promise<void> {
  const [nearImage, farImage] = await Promise.all([encoded(base), encoded(far)]);
  if (!nearImage || !farImage) return;
  await imgCacheRenew({ [BASE_KEY]: nearImage, [FAR_KEY]: farImage });
  stored = (await imgCacheGet(FAR_KEY)) !== null;
}

/** Held in plain memory: storing it would else stop the page while the graphics card hands it back. */
function emptySheet({ w, h }: Sheet): HTMLCanvasElement {
  const sheet = canvas(w, h);
  sheet.getContext('2d', { willReadFrequently: true });
  return sheet;
}

/** Told after each band: how much is painted, and the pictures so far. */
type Progress = (share: number, sky: SkyBase) => void;

async function buildSkyBase(progress: Progress): Promise<SkyBase> {
  const known = await storedBase();
  stored = known !== null;
  if (known) return known;
  const sky = { base: emptySheet(BASE), far: emptySheet(FAR) };
  const near = baseBands(Math.max(4, 2 * PAINT_WORKERS));
  const bands = [...near, ...farBands()];
  let finished = 0;
  async function paintBand({ job, top, skip, rows }: Band): Promise<void> {
    const px = await paintSky(job);
    const sheet = job.far ? sky.far : sky.base;
    sheet.getContext('2d')?.putImageData(new ImageData(px, job.w, job.h), 0, top - skip, 0, skip, job.w, rows);
    progress(++finished / bands.length, sky);
  }
  await Promise.all(bands.map(paintBand));
  saveSkyBase(sky);
  return sky;
}

let built: Promise<SkyBase> | null = null;
/** Who asked last: a map that was closed and opened again goes on where it was. */
let asker: Progress;

/** A phone doesn't hold 20 MB for a map that is closed: they come back from the browser's store. */
export function forgetSkyBase(): void {
  if (stored && isTouchDevice()) built = null;
}

/** Comes at once after the first time; else from the browser's store, or painted, which tells its progress up to 1. */
export function skyBaseImage(progress: Progress): Promise<SkyBase> {
  asker = progress;
  built ??= buildSkyBase((share, sky) => asker(share, sky));
  return built;
}

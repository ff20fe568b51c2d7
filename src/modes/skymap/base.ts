import { imgCacheGet, imgCacheRenew } from '../../net/imgcache';
import { isTouchDevice } from '../../settings/gfx';
import { Strips } from '../mapkit/strips';
import type { PaintJob } from '../worldmap/painter';
import { FAR_AREA, type MapArea, PAINT_AREA } from './areas';
import { paintSky } from './paintsky';

/** The whole sky in two pictures: the isles with the near clouds, and behind them the far ones. */

export interface SkyBase {
  /** Covers `PAINT_AREA`, and fades out toward its border. */
  readonly base: Strips;
  /** Covers `FAR_AREA`. */
  readonly far: Strips;
}

const sheetOf = ({ x0, y0, x1, y1 }: MapArea, cell: number): PaintJob => ({
  x0,
  y0,
  cell,
  w: Math.round((x1 - x0) / cell),
  h: Math.round((y1 - y0) / cell),
});
/** Map units to a pixel of the isles' picture. */
export const BASE_CELL = Math.max(PAINT_AREA.x1 - PAINT_AREA.x0, PAINT_AREA.y1 - PAINT_AREA.y0) / 2048;
const FAR_CELL = (FAR_AREA.x1 - FAR_AREA.x0) / 1024;
/** Pixels. */
const STRIP_W = { base: 160, far: 256 } as const;
const KEY = 'sky-3';

/** The browser's store has the pictures. */
let stored = false;

async function saveSkyBase({ base, far }: SkyBase): Promise<void> {
  const [near, behind] = [await base.files(), await far.files()];
  if (!near || !behind) return;
  await imgCacheRenew({ ...near, ...behind });
  stored = (await imgCacheGet(far.all.at(-1)?.key ?? '')) !== null;
  // The map was closed while it was being painted.
  if (asker === nobody) forgetSkyBase();
}

/** Told after each strip: how much is painted, and the pictures so far. */
type Progress = (share: number, sky: SkyBase) => void;

async function buildSkyBase(progress: Progress): Promise<SkyBase> {
  const base = new Strips(sheetOf(PAINT_AREA, BASE_CELL), STRIP_W.base, KEY);
  const far = new Strips(sheetOf(FAR_AREA, FAR_CELL), STRIP_W.far, `${KEY}-far`);
  const sky = { base, far };
  const known = await Promise.all([base.load(), far.load()]);
  stored = known.every(Boolean);
  if (stored) return sky;
  const count = base.all.length + far.all.length;
  let finished = 0;
  const paint = (strips: Strips, look: { readonly edge?: true; readonly far?: true }): Promise<void>[] =>
    strips.all.map(async (strip) => {
      strips.put(strip, await paintSky({ ...strip.job, ...look }));
      progress(++finished / count, sky);
    });
  await Promise.all([...paint(base, { edge: true }), ...paint(far, { far: true })]);
  saveSkyBase(sky);
  return sky;
}

const nobody: Progress = () => {};
let built: Promise<SkyBase> | null = null;
/** Who asked last: a map that was closed and opened again goes on where it was. */
let asker = nobody;

/** A phone doesn't hold 20 MB for a map that is closed: they come back from the browser's store. */
export function forgetSkyBase(): void {
  if (stored && isTouchDevice()) built = null;
  // It would hold on to the closed map, and with it to the pictures.
  asker = nobody;
}

/** Comes at once after the first time; else from the browser's store, or painted, which tells its progress up to 1. */
export function skyBaseImage(progress: Progress): Promise<SkyBase> {
  asker = progress;
  built ??= buildSkyBase((share, sky) => asker(share, sky));
  return built;
}

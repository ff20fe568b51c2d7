import type { Texture } from 'three';
import { imgCacheForget, imgCacheGet, imgCachePut } from '../../net/imgcache';
import { inSlices } from '../../settings/slices';
import { loadGrown } from '../grown';
import { landAt, landPen, paintLand, type Site } from './land';

/** The ground's pictures take a phone seconds to paint, so the browser keeps those of the player's own cities. */

/** The land, the great isle in the sky, or the ground inside the wall: by the look of its roads, and with or without the outer district. */
type Part = 'land' | 'isle' | 'stone' | 'stoneWide' | 'light' | 'lightWide';

const PARTS: readonly Part[] = ['land', 'isle', 'stone', 'stoneWide', 'light', 'lightWide'];
const PREFIX = 'land-';
/** Another build may paint them differently. While the game is being worked on, nothing is kept. */
const EDITION = /-([\w-]+)\.js/.exec(import.meta.url)?.[1] ?? '';
const QUALITY = 0.92;

const placeOf = (world: number, site: Site): string =>
  `${PREFIX}${EDITION}-${world}${site ? `-${site.x},${site.y}` : ''}`;
const stored = (place: string, part: Part): string => `${place}/${part}`;

const packed = (picture: HTMLCanvasElement): Promise<Blob | null> =>
  new Promise((done) => picture.toBlob(done, 'image/webp', QUALITY));

async function keep(place: string, part: Part, picture: HTMLCanvasElement): Promise<void> {
  const image = await packed(picture);
  if (image) await imgCachePut(stored(place, part), image);
}

/** What is known of a city's ground before it is built. */
export class GroundPictures {
  /** What each canvas shows that had to be painted. */
  private readonly painted = new Map<HTMLCanvasElement, Part>();

  constructor(
    private readonly place = '',
    private readonly known: ReadonlyMap<Part, ImageBitmap> = new Map(),
  ) {}

  /** Gives a texture the kept picture. Without one it gets its canvas and answers false: that has to be painted now. */
  show(part: Part, texture: Texture, canvas: HTMLCanvasElement): boolean {
    const known = this.known.get(part);
    if (known) this.painted.delete(canvas);
    else this.painted.set(canvas, part);
    texture.image = known ?? canvas;
    texture.flipY = !known;
    texture.needsUpdate = true;
    return known !== undefined;
  }

  /** Keeps what had to be painted. */
  async keep(): Promise<void> {
    if (!EDITION || !this.place) return;
    for (const [picture, part] of this.painted) await keep(this.place, part, picture);
    this.painted.clear();
    await imgCacheForget((key) => key.startsWith(PREFIX) && !key.startsWith(PREFIX + EDITION));
  }
}

/** Read as the graphics card wants it, so that it only has to be copied there. */
const AS_TEXTURE = { imageOrientation: 'flipY', premultiplyAlpha: 'none', colorSpaceConversion: 'none' } as const;

export async function recallGround(world: number, site: Site): Promise<GroundPictures> {
  const place = placeOf(world, site);
  const known = new Map<Part, ImageBitmap>();
  const recall = async (part: Part): Promise<void> => {
    const image = EDITION && (await imgCacheGet(stored(place, part)));
    const picture = image && (await createImageBitmap(image, AS_TEXTURE).catch(() => null));
    if (picture) known.set(part, picture);
  };
  await Promise.all(PARTS.map(recall));
  return new GroundPictures(place, known);
}

let ahead: { readonly place: string; readonly stop: AbortController } | null = null;

/** Paints the land of a city that its lord may be about to enter, beside whatever he does; only the last one asked for. */
export async function paintAhead(world: number, site: Site): Promise<void> {
  const place = placeOf(world, site);
  if (!EDITION || ahead?.place === place) return;
  ahead?.stop.abort();
  const stop = new AbortController();
  ahead = { place, stop };
  if (await imgCacheGet(stored(place, 'land'))) return;
  const pen = landPen();
  await loadGrown();
  try {
    await inSlices(paintLand(landAt(world, site), pen), stop.signal);
    await keep(place, 'land', pen.canvas);
  } catch {
    // He looks at another place now.
  }
}

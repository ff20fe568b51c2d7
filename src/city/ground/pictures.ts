import type { Texture } from 'three';
import { imgCacheForget, imgCacheGet, imgCachePut } from '../../net/imgcache';
import { EDITION } from '../../settings/edition';
import { inSlices } from '../../settings/slices';
import { loadGrown } from '../grown';
import { takeHome } from './homeground';
import { landAt, type Site } from './land';
import { landPen, paintLand } from './landpaint';
import { AS_FILE, AS_TEXTURE, type Part, type Pictures, receive } from './pictureforms';

/** The ground's pictures take a phone seconds to paint, so the browser keeps those of the player's own cities. */

const PARTS: readonly Part[] = ['land', 'isle', 'stone', 'stoneWide', 'light', 'lightWide'];
const PREFIX = 'land-';

const placeOf = (world: number, site: Site): string =>
  `${PREFIX}${EDITION}-${world}${site ? `-${site.x},${site.y}` : ''}`;
const stored = (place: string, part: Part): string => `${place}/${part}`;

const packed = (picture: HTMLCanvasElement): Promise<Blob | null> =>
  new Promise((done) => picture.toBlob(done, AS_FILE.type, AS_FILE.quality));

async function keep(place: string, part: Part, picture: HTMLCanvasElement): Promise<void> {
  const image = await packed(picture);
  if (image) await imgCachePut(stored(place, part), image);
}

/** What is known of a city's ground before it is painted. */
export class GroundPictures {
  /** What each canvas shows that had to be painted. */
  private readonly painted = new Map<HTMLCanvasElement, Part>();
  private known: Pictures<ImageBitmap> = new Map();
  /** Settles once everything is known. */
  readonly ready: Promise<void>;

  constructor(
    private readonly place = '',
    known: Promise<Pictures<ImageBitmap>> = Promise.resolve(new Map()),
  ) {
    this.ready = known.then((pictures) => {
      this.known = pictures;
    });
  }

  /** Gives a texture the known picture. Without one it gets its canvas and answers false: that has to be painted now. */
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

async function recall(place: string): Promise<Map<Part, ImageBitmap>> {
  const known = new Map<Part, ImageBitmap>();
  const recallPart = async (part: Part): Promise<void> => {
    const image = EDITION && (await imgCacheGet(stored(place, part)));
    const picture = image && (await createImageBitmap(image, AS_TEXTURE).catch(() => null));
    if (picture) known.set(part, picture);
  };
  await Promise.all(PARTS.map(recallPart));
  return known;
}

/** What was kept of a home city, and what has to be painted of it, beside the page. */
async function homePictures(place: string, district: boolean): Promise<Pictures<ImageBitmap>> {
  const kept = await recall(place);
  if (kept.has('land')) return kept;
  const { seen, packed } = takeHome(district);
  void packed.then((files) => {
    for (const [part, file] of files) if (EDITION) void imgCachePut(stored(place, part), file);
  });
  const painted = [...(await seen)].map(async ([part, picture]) => [part, await receive(picture)] as const);
  return new Map([...(await Promise.all(painted)), ...kept]);
}

/** For a lord's own city. `district`: its outer one is open. */
export function recallGround(world: number, site: Site, district: boolean): GroundPictures {
  const place = placeOf(world, site);
  return new GroundPictures(place, world === 0 ? homePictures(place, district) : recall(place));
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

import { WORLDS } from '../../core/tables/zones';
import { ownThread } from '../../settings/sidethread';
import { atOnce } from '../../settings/slices';
import { CityPainter } from './citypainter';
import type { HomeGround } from './homeground';
import { landPen, paintLand } from './landpaint';
import { AS_FILE, type CityPart, giftOf, type Part, send } from './pictureforms';

/** Paints the ground of a home city beside the page, first to be seen and then to be kept. Its name is the wanted part. */

const thread = ownThread<never, HomeGround>();

/** Beside the page every canvas is of this kind. */
type Painted = readonly [Part, OffscreenCanvas];

function paint(part: CityPart): Painted[] {
  const [wd] = WORLDS;
  const land = landPen();
  atOnce(paintLand({ wd, zones: wd.zones, isle: null, realm: false }, land));
  const city = new CityPainter(wd.city, false);
  atOnce(city.paint(part.startsWith('light') ? 'light' : 'stone', part.endsWith('Wide')));
  return [['land', land.canvas], [part, city.ground.g.canvas]] as unknown as Painted[]; // biome-ignore format: a pair a picture
}

async function deliver(): Promise<void> {
  const painted = paint(self.name as CityPart);
  const inForm = async <T>(form: (canvas: OffscreenCanvas) => Promise<T>): Promise<Map<Part, T>> =>
    new Map(await Promise.all(painted.map(async ([part, canvas]) => [part, await form(canvas)] as const)));
  const seen = await inForm(send);
  thread.postMessage(seen, [...seen.values()].map(giftOf));
  thread.postMessage(await inForm((canvas) => canvas.convertToBlob(AS_FILE)));
}

// Without any pictures the page paints them itself.
deliver()
  .catch(() => thread.postMessage(new Map()))
  .finally(() => self.close());

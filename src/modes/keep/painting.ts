import type { CanvasTexture } from 'three';
import { groundTexture } from '../../art/drawing/paint';
import { receive, type Sent } from '../../city/ground/pictureforms';
import { SideThread } from '../../settings/sidethread';
import { inSlices } from '../../settings/slices';
import { type KeepPicture, paintPicture } from './pictures';

/** The large pictures of a keep's ground. Room for them alone would hold up the page: they are painted beside it. */

const painter = new SideThread<KeepPicture, Sent | null>(
  () => new Worker(new URL('./paint.worker.ts', import.meta.url), { type: 'module' }),
);

export async function keepPainting(
  wanted: KeepPicture,
  signal: AbortSignal,
): Promise<CanvasTexture<HTMLCanvasElement | ImageBitmap>> {
  const picture = await receive((await painter.ask(wanted)) ?? (await inSlices(paintPicture(wanted), signal)));
  signal.throwIfAborted();
  return groundTexture(picture);
}

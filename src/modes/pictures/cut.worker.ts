/*
 * Answers each message with one cut sheet: the picture is fetched, drawn into a canvas of limited
 * size, read back as pixels and run through the cutter.
 */
import { ownThread } from '../../settings/sidethread';
import { type CutSheet, cutSheet, type SheetSpec, unopened } from './cutter';
import { fitInto, SHEET_SIDE, type SheetImage } from './pixels';

/** Opens and cuts sheets beside the page: a sheet in, its cells out. */

interface Job {
  readonly spec: SheetSpec;
  readonly px: number;
}
const thread = ownThread<Job, CutSheet>();

async function openSheet(url: string): Promise<SheetImage> {
  const picture = await createImageBitmap(await (await fetch(url)).blob());
  const [w, h] = fitInto(SHEET_SIDE, picture.width, picture.height);
  const pen = new OffscreenCanvas(w, h).getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('This browser gives no canvas to draw on.');
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, w, h);
  picture.close();
  return { w, h, d: pen.getImageData(0, 0, w, h).data };
}

async function work({ spec, px }: Job): Promise<CutSheet> {
  // A failed download or an undecodable picture ends as a report with the note 'open', so the page
  // still gets its answer.
  const image = await openSheet(spec.url).catch(() => null);
  if (!image) return unopened(spec.id);
  const steps = cutSheet(spec, image, px);
  let step = steps.next();
  // The pauses of `cutSheet` aren't needed here, so it runs straight through.
  while (!step.done) step = steps.next();
  return step.value;
}

thread.onmessage = async ({ data }) => {
  const cut = await work(data);
  // The pixels are handed over without a copy; afterwards `cut.strip` can't be read here.
  thread.postMessage(cut, cut.strip ? [cut.strip.d.buffer] : []);
};

import { arraysOf } from '../../../art/models/plainshape';
import { AS_TEXTURE } from '../../../city/ground/pictureforms';
import { ownThread } from '../../../settings/sidethread';
import { atOnce } from '../../../settings/slices';
import { type GrownLand, growLand, type LandJob } from './land';

/** Grows land beside the page. */

const thread = ownThread<LandJob, GrownLand | null>();

async function grow(job: LandJob): Promise<void> {
  const land = atOnce(growLand(job));
  const { still, floating, gates } = land;
  const flat = (picture: ImageBitmapSource): Promise<ImageBitmap> => createImageBitmap(picture, AS_TEXTURE);
  const { ground } = land;
  const [map, glow, mask] = await Promise.all([flat(ground.map), flat(ground.glow), flat(ground.mask)]);
  const shapes = [...still.map(([, shape]) => shape), ...gates.map(({ portcullis }) => portcullis), floating];
  const cargo = shapes.flatMap((shape) => (shape ? arraysOf(shape) : [])).map(({ buffer }) => buffer as ArrayBuffer);
  thread.postMessage({ ...land, ground: { map, glow, mask } }, [...cargo, map, glow, mask]);
}

// Without an answer the page grows it itself.
thread.onmessage = ({ data }) => void grow(data).catch(() => thread.postMessage(null));

/*
 * Answers a job with the land grown in one go: the generator runs to its end here, the pictures
 * are brought into a form that can be sent, and the reply hands over its buffers instead of
 * copying them. A failure is answered with null.
 */
import { arraysOf } from '../../../art/models/plainshape';
import { giftOf, type Sent, send } from '../../../city/ground/pictureforms';
import { ownThread } from '../../../settings/sidethread';
import { atOnce } from '../../../settings/slices';
import { type GrownLand, growLand, type LandJob } from './land';

/** Grows land beside the page. */

const thread = ownThread<LandJob, GrownLand<Sent> | null>();

async function grow(job: LandJob): Promise<void> {
  const land = atOnce(growLand(job));
  const { still, floating, gates } = land;
  const { ground } = land;
  const pictures = await Promise.all([send(ground.map), send(ground.glow), send(ground.mask)]);
  const [map, glow, mask] = pictures;
  const shapes = [...still.map(([, shape]) => shape), ...gates.map(({ portcullis }) => portcullis), floating];
  // A buffer may stand in the transfer list only once, or postMessage throws; so no two shapes may
  // share one.
  const cargo = shapes.flatMap((shape) => (shape ? arraysOf(shape) : [])).map(({ buffer }) => buffer as ArrayBuffer);
  thread.postMessage({ ...land, ground: { map, glow, mask } }, [...cargo, ...pictures.map(giftOf)]);
}

// Without an answer the page grows it itself.
thread.onmessage = ({ data }) => void grow(data).catch(() => thread.postMessage(null));

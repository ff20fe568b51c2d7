import { ownThread } from '../../settings/sidethread';
import { atOnce } from '../../settings/slices';
import { paintDetail } from './detailpaint';

/** Paints the patterns of all materials beside the page. */

const thread = ownThread<null, Uint8Array<ArrayBuffer>>();

thread.onmessage = () => {
  const pixels = atOnce(paintDetail());
  thread.postMessage(pixels, [pixels.buffer]);
};

import { giftOf, type Sent, send } from '../../city/ground/pictureforms';
import { ownThread } from '../../settings/sidethread';
import { atOnce } from '../../settings/slices';
import { type KeepPicture, paintPicture } from './pictures';

/** Paints a keep's ground beside the page. */

const thread = ownThread<KeepPicture, Sent | null>();

async function paint(wanted: KeepPicture): Promise<void> {
  const picture = await send(atOnce(paintPicture(wanted)));
  thread.postMessage(picture, [giftOf(picture)]);
}

// Without an answer the page paints it itself.
thread.onmessage = ({ data }) => void paint(data).catch(() => thread.postMessage(null));

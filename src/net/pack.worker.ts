import { ownThread } from '../settings/sidethread';
import { type Parcel, packed } from './pack';

/** Packs saves beside the page: two grown cities would hold it up. */

const thread = ownThread<Parcel, ArrayBuffer | null>();

thread.onmessage = async ({ data }) => {
  const save = await packed(data).catch(() => null);
  thread.postMessage(save, save ? [save] : []);
};

import { ownThread } from '../settings/sidethread';
import { packed } from './pack';

/** Packs saves beside the page: two grown cities would hold it up. */

const thread = ownThread<string, ArrayBuffer | null>();

thread.onmessage = async ({ data }) => {
  const save = await packed(data).catch(() => null);
  thread.postMessage(save, save ? [save] : []);
};

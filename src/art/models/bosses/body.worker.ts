import { cargoOf, pack } from './parcel';
import { monsterGeometry } from './registry';

/** Builds great bodies beside the page. */

export interface BodyJob {
  readonly type: string;
  readonly model: string;
  readonly color: number;
}

interface Thread {
  onmessage: ((event: MessageEvent<BodyJob>) => void) | null;
  postMessage(message: unknown, transfer: Transferable[]): void;
}
const thread = self as unknown as Thread;

thread.onmessage = ({ data: { type, model, color } }) => {
  const parcel = pack(monsterGeometry(type, model, color));
  thread.postMessage(parcel, cargoOf(parcel));
};

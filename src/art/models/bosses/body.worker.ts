import { arraysOf, plainShape } from '../plainshape';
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
  const body = plainShape(monsterGeometry(type, model, color));
  // Nobody needs them here any more.
  const cargo = arraysOf(body).map(({ buffer }) => buffer as ArrayBuffer);
  thread.postMessage(body, cargo);
};

import { ownThread } from '../../../settings/sidethread';
import { arraysOf, type PlainShape, plainShape } from '../plainshape';
import { monsterGeometry } from './registry';

/** Builds great bodies beside the page. */

export interface BodyJob {
  readonly type: string;
  readonly model: string;
  readonly color: number;
}

const thread = ownThread<BodyJob, PlainShape>();

thread.onmessage = ({ data: { type, model, color } }) => {
  const body = plainShape(monsterGeometry(type, model, color));
  // Nobody needs them here any more.
  const cargo = arraysOf(body).map(({ buffer }) => buffer as ArrayBuffer);
  thread.postMessage(body, cargo);
};

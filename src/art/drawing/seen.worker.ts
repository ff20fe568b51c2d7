import { ownThread } from '../../settings/sidethread';
import { type Looks, seenForms } from './seen';

/** Looks at shapes beside the page: the corners of one in, what each look sees of it out. */

export interface SeenJob {
  readonly points: Float32Array<ArrayBuffer>;
  readonly looks: Looks;
}

const thread = ownThread<SeenJob, Uint32Array[]>();

/** Many shapes differ in their colours only. */
const known = new Map<string, Uint32Array[]>();

function nameOf({ points, looks }: SeenJob): string {
  let sum = 0;
  for (const bits of new Uint32Array(points.buffer)) sum = Math.imul(sum ^ bits, 0x9e3779b1) ^ (sum >>> 15);
  return `${points.length} ${sum} ${looks.eye}`;
}

thread.onmessage = ({ data }) => {
  const name = nameOf(data);
  const seen = known.get(name) ?? seenForms(data.points, data.looks);
  known.set(name, seen);
  thread.postMessage(seen);
};

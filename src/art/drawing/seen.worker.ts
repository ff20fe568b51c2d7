import { type Looks, seenForms } from './seen';

/** Looks at shapes beside the page: the corners of one in, what each look sees of it out. */

export interface SeenJob {
  readonly points: Float32Array;
  readonly looks: readonly Looks[];
}

interface Thread {
  onmessage: ((event: MessageEvent<SeenJob>) => void) | null;
  postMessage(message: unknown, transfer?: Transferable[]): void;
}
const thread = self as unknown as Thread;

thread.onmessage = ({ data: { points, looks } }) => {
  const seen = seenForms(points, looks);
  thread.postMessage(
    seen,
    [...new Set(seen)].map(({ buffer }) => buffer),
  );
};

import { type Looks, seenTriangles } from './seen';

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
  const seen = looks.map((look) => seenTriangles(points, look));
  thread.postMessage(
    seen,
    seen.map(({ buffer }) => buffer),
  );
};

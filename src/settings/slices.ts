/** Milliseconds after which a slice of work starts nothing new. */
const SLICE = 3;

/**
 * Runs work step by step and lets the page draw and answer in between. A message comes back sooner than a timer,
 * which browsers hold for 4 ms and longer in the background.
 */
export async function inSlices<T>(work: Generator<void, T>, signal?: AbortSignal): Promise<T> {
  const { port1, port2 } = new MessageChannel();
  const turn = (): Promise<void> =>
    new Promise((resolve) => {
      port1.onmessage = () => resolve();
      port2.postMessage(null);
    });
  try {
    for (;;) {
      await turn();
      signal?.throwIfAborted();
      const end = performance.now() + SLICE;
      do {
        const step = work.next();
        if (!step.done) continue;
        // Whoever has waited for it begins with a slice of his own.
        if (performance.now() >= end) await turn();
        signal?.throwIfAborted();
        return step.value;
      } while (performance.now() < end);
    }
  } finally {
    // What was left in the middle puts in order what it had begun.
    work.return(undefined as T);
    port1.close();
  }
}

/** Runs the same work without a pause. */
export function atOnce<T>(work: Generator<void, T>): T {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

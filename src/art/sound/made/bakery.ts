import type { Samples } from './dsp';

/** Makes sounds beside the page, on a thread that ends when nothing is left to make. */

interface BakeJob {
  readonly id: string;
  readonly seed: number;
}
interface Baked extends BakeJob {
  readonly samples: Samples;
}

/** An idle thread is kept this long: who has just got one sound often asks for the next. */
const REST_MS = 2000;

interface Order extends BakeJob {
  done(samples: Samples | null): void;
}

export class Bakery {
  private queue: Order[] = [];
  private current: Order | null = null;
  private worker: Worker | null = null;
  private resting: ReturnType<typeof setTimeout> | undefined;
  private broken = typeof Worker === 'undefined';

  constructor(private readonly start: () => Worker) {}

  /** The samples, or nothing where there can be no second thread; an urgent one is made next. */
  bake(id: string, seed: number, urgent = false): Promise<Samples | null> {
    return new Promise((done) => {
      const order = { id, seed, done };
      if (urgent) this.queue.unshift(order);
      else this.queue.push(order);
      this.next();
    });
  }

  /** Somebody waits for this one now. */
  hurry(id: string): void {
    const at = this.queue.findIndex((order) => order.id === id);
    if (at > 0) this.queue.unshift(...this.queue.splice(at, 1));
  }

  private next(): void {
    if (this.current) return;
    if (this.broken) {
      for (const order of this.queue.splice(0)) order.done(null);
      return;
    }
    const order = this.queue.shift();
    clearTimeout(this.resting);
    if (!order) {
      this.resting = setTimeout(() => this.dismiss(), REST_MS);
      return;
    }
    this.current = order;
    try {
      this.worker ??= this.hire();
      this.worker.postMessage({ id: order.id, seed: order.seed });
    } catch {
      this.fail();
    }
  }

  private hire(): Worker {
    const worker = this.start();
    worker.onmessage = ({ data }: MessageEvent<Baked>) => this.deliver(data.samples);
    worker.onerror = () => this.fail();
    return worker;
  }

  private dismiss(): void {
    this.worker?.terminate();
    this.worker = null;
  }

  private deliver(samples: Samples | null): void {
    const order = this.current;
    this.current = null;
    order?.done(samples);
    this.next();
  }

  private fail(): void {
    this.broken = true;
    this.dismiss();
    this.deliver(null);
  }
}

interface Thread {
  onmessage: ((event: MessageEvent<BakeJob>) => void) | null;
  postMessage(message: Baked, transfer: Transferable[]): void;
}

/** What the second thread does: a name and a seed in, samples out. */
export function serveBakes(render: (job: BakeJob) => Samples): void {
  const thread = self as unknown as Thread;
  thread.onmessage = ({ data }) => {
    const samples = render(data);
    thread.postMessage({ ...data, samples }, [samples.buffer]);
  };
}

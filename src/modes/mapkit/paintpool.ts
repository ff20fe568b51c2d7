import { PATIENCE_MS } from '../../settings/patience';
import { ownThread } from '../../settings/sidethread';

/** Workers that paint the maps. Where there can be none, the page paints by itself, a little at a time. */

export type Pixels = Uint8ClampedArray<ArrayBuffer>;
type Done = (px: Pixels) => void;

interface Waiting<J> {
  readonly job: J;
  readonly done: Done;
}
interface Busy<J> extends Waiting<J> {
  readonly worker: Worker;
}
type Answer = { readonly ready: true } | { readonly ready?: undefined; readonly id: number; readonly px: Pixels };

export const PAINT_WORKERS = Math.max(1, Math.min(4, (navigator.hardwareConcurrency || 2) - 1));

/** Idle workers are kept this long: who moves a map soon needs the next picture. */
const REST_MS = 5000;

/** Puts a job at the end of the queue, or at its head when it is urgent; always comes with its pixels. */
type Submit<J> = (job: J, urgent?: boolean) => Promise<Pixels>;

export function paintPool<J extends object>(start: () => Worker, byHand: (job: J, done: Done) => void): Submit<J> {
  const queue: Waiting<J>[] = [];
  const idle: Worker[] = [];
  const busy = new Map<number, Busy<J>>();
  /** All that were started, each with the timer that gives up waiting for it. */
  const staff = new Map<Worker, ReturnType<typeof setTimeout>>();
  let broken = false;
  /** One of them has come: the others may take their time. */
  let manned = false;
  let lastId = 0;
  let resting: ReturnType<typeof setTimeout> | undefined;

  /** Nobody has work: those go, too, who have yet to come. */
  function dismiss(): void {
    for (const [worker, silence] of staff) {
      clearTimeout(silence);
      worker.terminate();
    }
    staff.clear();
    idle.length = 0;
    manned = false;
  }

  function startWorker(): void {
    let worker: Worker;
    try {
      worker = start();
    } catch {
      broken = true;
      pump();
      return;
    }
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      if (data.ready) {
        clearTimeout(staff.get(worker));
        manned = true;
        broken = false;
      } else {
        const { id, px } = data;
        const entry = busy.get(id);
        busy.delete(id);
        entry?.done(px);
      }
      idle.push(worker);
      pump();
    };
    const fail = (): void => {
      broken = true;
      for (const [id, entry] of busy) {
        if (entry.worker !== worker) continue;
        busy.delete(id);
        byHand(entry.job, entry.done);
      }
      pump();
    };
    // Should it come after all, it paints what is asked for then.
    staff.set(
      worker,
      setTimeout(() => manned || fail(), PATIENCE_MS),
    );
    worker.onerror = fail;
    // An answer that can't be read is as good as none.
    worker.onmessageerror = fail;
  }

  function pump(): void {
    clearTimeout(resting);
    while (queue.length) {
      if (broken) {
        const { job, done } = queue.shift() as Waiting<J>;
        byHand(job, done);
        continue;
      }
      const worker = idle.pop();
      if (!worker) {
        while (!broken && staff.size < PAINT_WORKERS && staff.size - busy.size < queue.length) startWorker();
        return;
      }
      const entry = queue.shift() as Waiting<J>;
      const id = ++lastId;
      busy.set(id, { ...entry, worker });
      worker.postMessage({ ...entry.job, id });
    }
    // While the page paints by itself, it still waits for them.
    if (!busy.size && !broken) resting = setTimeout(dismiss, REST_MS);
  }

  return (job, urgent = false) =>
    new Promise((done) => {
      if (urgent) queue.unshift({ job, done });
      else queue.push({ job, done });
      pump();
    });
}

interface Painter {
  readonly px: Pixels;
  readonly done: boolean;
  step(budget: number): void;
}

/** What stands in the worker: a job in, its pixels out. */
export function servePaint<J extends object>(begin: (job: J) => Painter): void {
  const thread = ownThread<J & { readonly id: number }, Answer>();
  thread.onmessage = ({ data }) => {
    const painter = begin(data);
    while (!painter.done) painter.step(Number.POSITIVE_INFINITY);
    thread.postMessage({ id: data.id, px: painter.px }, [painter.px.buffer]);
  };
  thread.postMessage({ ready: true });
}

/** Pictures that the page paints by itself. */
const byPage: { readonly painter: Painter; readonly done: Done }[] = [];

/** One slice at a time, whatever waits, so that frames come in between. */
function paintSlice(): void {
  const entry = byPage.shift();
  if (!entry) return;
  const { painter, done } = entry;
  try {
    painter.step(12);
  } catch (error) {
    // Whoever waits for the picture gets what there is of it.
    console.error(error);
    done(painter.px);
    if (byPage.length) setTimeout(paintSlice);
    return;
  }
  if (painter.done) done(painter.px);
  else byPage.push(entry);
  if (byPage.length) setTimeout(paintSlice);
}

/** Paints on the page without holding up its frames. */
export function paintInSlices(painter: Painter, done: Done): void {
  if (byPage.push({ painter, done }) === 1) setTimeout(paintSlice);
}

import { can } from './browser';
import { PATIENCE_MS } from './patience';

/** Threads beside the page: what hires them, and what they see of themselves. */

/** An idle thread is usually kept this long: who has just got one answer often asks for the next. */
const REST_MS = 2000;

interface Order<Job, Answer> {
  readonly job: Job;
  /** What the worker gets for good instead of a copy. */
  readonly gifts: Transferable[];
  done(answer: Answer | null): void;
}

/** Does one job after the other, and ends when nothing is left to do. */
export class SideThread<Job, Answer> {
  private readonly queue: Order<Job, Answer>[] = [];
  /** What the worker has before it, in its order. */
  private readonly posted: Order<Job, Answer>[] = [];
  private worker: Worker | null = null;
  private resting: ReturnType<typeof setTimeout> | undefined;
  private silence: ReturnType<typeof setTimeout> | undefined;
  /** It has been silent for too long: until it speaks, everybody does without it. */
  private late = false;
  /** There can be no second thread. */
  broken = !can.workAside();

  constructor(
    private readonly start: () => Worker,
    /** Jobs that it gets at a time: with several it doesn't run out of work while the page is busy with a frame. */
    private readonly ahead = 1,
    /** How long somebody waits for an answer; nothing where nobody does. */
    private readonly patience: number | null = PATIENCE_MS,
    private readonly rest = REST_MS,
  ) {}

  /** The answer, or nothing where there is no second thread or it is too late; an urgent job is done next. */
  ask(job: Job, urgent = false, gifts: Transferable[] = []): Promise<Answer | null> {
    return new Promise((done) => {
      const order = { job, gifts, done };
      if (urgent) this.queue.unshift(order);
      else this.queue.push(order);
      this.next();
    });
  }

  /** Somebody waits for this one now. */
  hurry(isMeant: (job: Job) => boolean): void {
    const at = this.queue.findIndex(({ job }) => isMeant(job));
    if (at > 0) this.queue.unshift(...this.queue.splice(at, 1));
  }

  private next(): void {
    if (this.broken) {
      for (const order of [...this.posted.splice(0), ...this.queue.splice(0)]) order.done(null);
      return;
    }
    if (this.late) {
      // An answer that still comes to what it has before it is nobody's.
      for (const { done } of [...this.posted, ...this.queue.splice(0)]) done(null);
      return;
    }
    clearTimeout(this.resting);
    while (this.queue.length && this.posted.length < this.ahead) this.post();
    if (!this.posted.length) this.resting = setTimeout(() => this.dismiss(), this.rest);
  }

  private post(): void {
    const order = this.queue.shift();
    if (!order) return;
    if (this.posted.push(order) === 1) this.listen();
    try {
      this.worker ??= this.hire();
      this.worker.postMessage(order.job, order.gifts);
    } catch {
      this.fail();
    }
  }

  private hire(): Worker {
    const worker = this.start();
    worker.onmessage = ({ data }: MessageEvent<Answer>) => this.deliver(data);
    worker.onerror = worker.onmessageerror = () => this.fail();
    return worker;
  }

  private dismiss(): void {
    this.worker?.terminate();
    this.worker = null;
  }

  /** From now on it should say something. */
  private listen(): void {
    clearTimeout(this.silence);
    if (this.patience === null || !this.posted.length) return;
    this.silence = setTimeout(() => {
      this.late = true;
      this.next();
    }, this.patience);
  }

  private deliver(answer: Answer): void {
    this.late = false;
    this.posted.shift()?.done(answer);
    this.listen();
    this.next();
  }

  private fail(): void {
    this.broken = true;
    clearTimeout(this.silence);
    this.dismiss();
    this.next();
  }
}

interface OwnThread<Job, Answer> {
  onmessage: ((event: MessageEvent<Job>) => void) | null;
  postMessage(answer: Answer, transfer?: Transferable[]): void;
}

/** The thread that a worker's module runs on. */
export const ownThread = <Job, Answer>(): OwnThread<Job, Answer> => self as unknown as OwnThread<Job, Answer>;

import { IslePainter, type SkyPaintJob } from './painter';

/** Paints the sky beside the page: a job in, its pixels out. */

interface Thread {
  onmessage: ((event: MessageEvent<SkyPaintJob & { id: number }>) => void) | null;
  postMessage(message: unknown, transfer?: Transferable[]): void;
}
const thread = self as unknown as Thread;

thread.onmessage = ({ data: { id, ...job } }) => {
  const painter = new IslePainter(job);
  while (!painter.done) painter.step(Number.POSITIVE_INFINITY);
  thread.postMessage({ id, px: painter.px }, [painter.px.buffer]);
};
thread.postMessage({ ready: true });

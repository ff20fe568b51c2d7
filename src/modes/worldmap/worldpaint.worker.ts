import { type PaintJob, TerrainPainter } from './painter';

/** Paints the world beside the page: a job in, its pixels out. */

interface Thread {
  onmessage: ((event: MessageEvent<PaintJob & { id: number }>) => void) | null;
  postMessage(message: unknown, transfer?: Transferable[]): void;
}
const thread = self as unknown as Thread;

thread.onmessage = ({ data: { id, ...job } }) => {
  const painter = new TerrainPainter(job);
  while (!painter.done) painter.step(Number.POSITIVE_INFINITY);
  thread.postMessage({ id, px: painter.px }, [painter.px.buffer]);
};
thread.postMessage({ ready: true });

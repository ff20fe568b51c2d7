import type { BufferGeometry } from 'three';
import { type PlainShape, shapeFrom } from '../plainshape';
import type { BodyJob } from './body.worker';
import { measureBody, monsterGeometry } from './registry';

/** A great body takes several frames to build: whoever expects one has it built beside the page. */

interface Order {
  readonly job: BodyJob;
  readonly take: (body: BufferGeometry) => void;
}

/** In the order in which they are built. */
const orders: Order[] = [];
let worker: Worker | null = null;
let broken = typeof Worker === 'undefined';

const buildHere = ({ job: { type, model, color }, take }: Order): void => take(monsterGeometry(type, model, color));

function dismiss(): void {
  worker?.terminate();
  worker = null;
}

function fail(): void {
  broken = true;
  dismiss();
  for (const order of orders.splice(0)) buildHere(order);
}

function finish({ data }: MessageEvent<PlainShape>): void {
  const order = orders.shift();
  if (!orders.length) dismiss();
  if (order) order.take(measureBody(order.job.type, shapeFrom(data)));
}

function hire(): Worker {
  const hired = new Worker(new URL('./body.worker.ts', import.meta.url), { type: 'module' });
  hired.onmessage = finish;
  hired.onerror = hired.onmessageerror = fail;
  return hired;
}

/** What `monsterGeometry` builds at once, a moment later. */
export function raiseBody(type: string, model: string, color: number): Promise<BufferGeometry> {
  return new Promise((take) => {
    const order: Order = { job: { type, model, color }, take };
    if (broken) {
      buildHere(order);
      return;
    }
    orders.push(order);
    worker ??= hire();
    worker.postMessage(order.job);
  });
}

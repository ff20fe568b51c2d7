import crypto from 'node:crypto';
import { EventEmitter } from 'node:events';
import { syncBuiltinESMExports } from 'node:module';
import workers from 'node:worker_threads';
import { gunzipSync, gzipSync } from 'node:zlib';
import { rand } from '../../src/core/rand';

/** Page, server and rules in one thread, and chance by a seed: what happens there happens again. */

/** The server's side of the rules; `asks` is the thread that it takes them for. */
const port = Object.assign(new EventEmitter(), {
  asks: new EventEmitter(),
  postMessage(answer: unknown): void {
    port.asks.emit('message', answer);
  },
});

let rules: Promise<unknown> | undefined;

class NoThread extends EventEmitter {
  constructor() {
    super();
    void rules?.then(() => this.emit('message', {}));
  }
  postMessage(job: unknown): void {
    queueMicrotask(() => {
      port.asks = this;
      port.emit('message', job);
    });
  }
  async terminate(): Promise<void> {
    this.emit('exit');
  }
}

/** Packs or unpacks at once what others do in a thread. */
const atOnce = (work: (all: Uint8Array) => Uint8Array): unknown =>
  class extends TransformStream<Uint8Array, Uint8Array> {
    constructor() {
      const parts: Uint8Array[] = [];
      super({
        transform: (part) => void parts.push(part),
        flush: (out) => out.enqueue(new Uint8Array(work(Buffer.concat(parts)))),
      });
    }
  };

/** Gives the function that ends it. */
export async function useOneThread(seed: number): Promise<() => void> {
  const { Worker, parentPort, workerData } = workers;
  const { randomInt } = crypto;
  const { random } = Math;
  const { CompressionStream, DecompressionStream } = globalThis;
  const dice = { rng: seed };
  Math.random = () => rand(dice);
  Object.assign(crypto, { randomInt: (most: number) => Math.floor(rand(dice) * most) });
  Object.assign(workers, { Worker: NoThread, parentPort: port, workerData: { lang: 'en' } });
  Object.assign(globalThis, { CompressionStream: atOnce(gzipSync), DecompressionStream: atOnce(gunzipSync) });
  syncBuiltinESMExports();
  rules ??= import('../../server/game/rules/thread');
  await rules;
  return () => {
    Math.random = random;
    Object.assign(crypto, { randomInt });
    Object.assign(workers, { Worker, parentPort, workerData });
    Object.assign(globalThis, { CompressionStream, DecompressionStream });
    syncBuiltinESMExports();
  };
}

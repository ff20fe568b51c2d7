import { execFileSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { startOwnServer } from '../ownserver';
import { grownCity } from './growncity';
import { settleLords, tokenOf } from './lordstore';
import type { Row } from './row';

/** How long saves take while many lords with grown cities play at once, and how much memory the server needs then. */

const LORDS = Number(process.env.LORDS || 300);
const SECONDS = Number(process.env.SECONDS || 60);
const HEROES = 40;
/** A busy lord gives an order every few seconds, and each is followed by a save. */
const SAVE_EVERY_MS = 3000;
/** They come one after the other in the first part of the time, which doesn't count. */
const ARRIVING = 0.4;
const MEDIAN_GOAL_MS = 1000;

/** Plays until the time is over; `stored` gets how long each save took, also of those that a later one replaced. */
async function play(url: string, id: number, city: Buffer, until: number, stored: number[]): Promise<void> {
  const arriving = SECONDS * 1000 * ARRIVING;
  const count = until - SECONDS * 1000 + arriving;
  await new Promise((done) => setTimeout(done, (arriving * 0.8 * id) / LORDS));
  const ws = new WebSocket(`${url.replace('http', 'ws')}/ws?v=1`, ['vd', `vd.${tokenOf(id)}`]);
  const waiting = new Map<number, number>();
  ws.on('error', (error) => console.error(`Lord ${id}:`, error.message));
  ws.on('message', (message, binary) => {
    if (binary) return;
    const { t, no } = JSON.parse(String(message)) as { t: string; no: number };
    if (t !== 'saved') return;
    for (const [sent, time] of waiting) {
      if (sent > no) continue;
      if (time > count) stored.push(Date.now() - time);
      waiting.delete(sent);
    }
  });
  await new Promise((done) => ws.once('open', done));
  const entered = new Promise((done) => ws.once('message', done));
  ws.send(JSON.stringify({ t: 'hello', live: false }));
  await entered;
  for (let no = 1; Date.now() < until && ws.readyState === ws.OPEN; no++) {
    await new Promise((done) => setTimeout(done, SAVE_EVERY_MS * (0.75 + 0.5 * Math.random())));
    ws.send(JSON.stringify({ t: 'cmd', k: no, w: 0, c: 'tax', a: [0.1] }));
    const head = `{"t":"save","no":${no},"k":${no},"at":${Date.now()},"res":[],"state":`;
    waiting.set(no, Date.now());
    // Packed parts may follow each other, so the city is packed only once.
    ws.send(Buffer.concat([gzipSync(head), city, gzipSync('}')]));
  }
  for (const time of waiting.values()) if (time > count) stored.push(Date.now() - time);
  ws.terminate();
}

export async function bench(): Promise<readonly Row[]> {
  const city = { ...grownCity(HEROES, 3), sync: { ev: 0, ep: 1 } };
  const state = JSON.stringify(city);
  const { folder, own } = settleLords(state, LORDS);
  const server = await startOwnServer({ VANDRITH_DATA: own });
  const stored: number[] = [];
  let memory = 0;
  /** Seconds of processor time so far, and when saves began to count. */
  let [work, workBefore] = [0, 0];
  const watch = setInterval(() => {
    const line = execFileSync('ps', ['-o', 'rss=,cputimes=', '-p', String(server.pid)], { encoding: 'utf8' });
    const [size = 0, seconds = 0] = line.trim().split(/\s+/).map(Number);
    memory = Math.max(memory, size / 1024);
    work = seconds;
    if (!stored.length) workBefore = seconds;
  }, 1000);
  try {
    const packed = gzipSync(state);
    const until = Date.now() + SECONDS * 1000;
    await Promise.all(Array.from({ length: LORDS }, (_, i) => play(server.url, i + 1, packed, until, stored)));
  } finally {
    clearInterval(watch);
    await server.stop();
    rmSync(folder, { recursive: true, force: true });
  }
  stored.sort((a, b) => a - b);
  const at = (share: number): number => stored[Math.floor(stored.length * share)] ?? Number.POSITIVE_INFINITY;
  const what = `${LORDS} busy lords`;
  return [
    { name: `${what}: save stored, median`, value: at(0.5), unit: 'ms', goal: MEDIAN_GOAL_MS },
    { name: `${what}: save stored, 99 of 100`, value: at(0.99), unit: 'ms' },
    // Says how many a machine bears, also when others use it at the same time.
    { name: `${what}: processor time for each save`, value: (1000 * (work - workBefore)) / stored.length, unit: 'ms' },
    { name: `${what}: memory of the server`, value: memory, unit: 'MB' },
  ];
}

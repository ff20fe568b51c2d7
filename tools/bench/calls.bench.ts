import { execFileSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { startOwnServer } from '../ownserver';
import { grownCity } from './growncity';
import { bringTogether, settleLords, tokenOf } from './lordstore';
import type { Row } from './row';

/** How long lords wait for answers while many of them play together on a server that has one core. */

const LORDS = Number(process.env.LORDS || 200);
const SECONDS = Number(process.env.SECONDS || 60);
const HEROES = 20;
/** They come one after the other in the first part of the time, which doesn't count. */
const ARRIVING = 0.6;
const CALL_EVERY_MS = 4000;
const SAVE_EVERY_MS = 30_000;
const GOAL = { half: 20, most: 200 } as const;
/** What open windows ask for; the map asks most often. */
const CALLS = [
  ...['fetchWorld', 'fetchWorld', 'fetchWorld', 'fetchWarReports', 'fetchRivals'],
  ...['friendsList', 'allyList', 'chatHistory', 'gemInfo', 'xferInfo'],
] as const;

async function play(url: string, id: number, city: Buffer, until: number, waits: number[]): Promise<void> {
  const arriving = SECONDS * 1000 * ARRIVING;
  const count = until - SECONDS * 1000 + arriving;
  const pause = (ms: number): Promise<unknown> => new Promise((done) => setTimeout(done, ms));
  await pause((arriving * 0.8 * id) / LORDS);
  const ws = new WebSocket(`${url.replace('http', 'ws')}/ws?v=1`, ['vd', `vd.${tokenOf(id)}`]);
  ws.on('error', (error) => console.error(`Lord ${id}:`, error.message));
  await new Promise((done) => ws.once('open', done));
  const entered = new Promise((done) => ws.once('message', done));
  ws.send(JSON.stringify({ t: 'hello', live: false }));
  await entered;
  const headers = { authorization: `Bearer ${tokenOf(id)}` };
  let saved = Date.now() - SAVE_EVERY_MS * Math.random();
  for (let no = 1; Date.now() < until && ws.readyState === ws.OPEN; ) {
    await pause(CALL_EVERY_MS * (0.75 + 0.5 * Math.random()));
    const name = CALLS[Math.floor(Math.random() * CALLS.length)];
    const start = performance.now();
    const answer = await fetch(`${url}/api/op/${name}`, { method: 'POST', headers, body: '{}' });
    await answer.arrayBuffer();
    if (Date.now() > count) waits.push(performance.now() - start);
    if (Date.now() - saved < SAVE_EVERY_MS) continue;
    saved = Date.now();
    const head = `{"t":"save","no":${no},"k":0,"at":${saved},"res":[],"state":`;
    // Packed parts may follow each other, so the city is packed only once.
    ws.send(Buffer.concat([gzipSync(head), city, gzipSync('}')]));
    no++;
  }
  ws.terminate();
}

export async function bench(): Promise<readonly Row[]> {
  const state = JSON.stringify({ ...grownCity(HEROES, 2), sync: { ev: 0, ep: 1 } });
  const { folder, own } = settleLords(state, LORDS, (db) => bringTogether(db, LORDS));
  const server = await startOwnServer({ VANDRITH_DATA: own });
  const waits: number[] = [];
  const worked = (): number =>
    Number(execFileSync('ps', ['-o', 'cputimes=', '-p', String(server.pid)], { encoding: 'utf8' }));
  /** Seconds of processor time and of the clock while answers count. */
  let [work, time] = [0, 0];
  try {
    execFileSync('taskset', ['-a', '-p', '-c', process.env.CORE ?? '0', String(server.pid)]);
    const packed = gzipSync(state);
    const until = Date.now() + SECONDS * 1000;
    setTimeout(
      () => {
        [work, time] = [worked(), Date.now() / 1000];
      },
      SECONDS * 1000 * ARRIVING,
    );
    await Promise.all(Array.from({ length: LORDS }, (_, i) => play(server.url, i + 1, packed, until, waits)));
    [work, time] = [worked() - work, Date.now() / 1000 - time];
  } finally {
    await server.stop();
    rmSync(folder, { recursive: true, force: true });
  }
  waits.sort((a, b) => a - b);
  const at = (share: number): number => waits[Math.floor(waits.length * share)] ?? Number.POSITIVE_INFINITY;
  const what = `${LORDS} lords on one core`;
  return [
    { name: `${what}: a call answered, median`, value: at(0.5), unit: 'ms', goal: GOAL.half },
    { name: `${what}: a call answered, 99 of 100`, value: at(0.99), unit: 'ms', goal: GOAL.most },
    // Says how far they are from the core's limit, also when others use the machine at the same time.
    { name: `${what}: the part of it that they need`, value: (100 * work) / time, unit: '%' },
  ];
}

import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as rest } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { MINUTE_MS } from '../../src/core/spans';
import { newCity } from '../../src/core/state/newcity';
import { raceSlot } from '../../src/game/online/race';
import { type OwnServer, startOwnServer } from '../ownserver';
import { grownCity } from './growncity';
import { settleLords, tokenOf } from './lordstore';
import type { Row } from './row';
import { BUSY, liveYear } from './yearstore';

/**
 * How long lords wait for a server whose store holds a year of 300 busy ones: as it starts, at play and when a slot ends.
 * It also plays that store: whatever fails in it is written below.
 */

const PLAYING = Number(process.env.LORDS || 60);
/** The rankings count every half minute. */
const SECONDS = { start: 10, arriving: 15, play: 70, end: 15 } as const;
/** So long before the end of a slot the server starts. */
const BEFORE_MS = 10 * MINUTE_MS;
const ASK_EVERY_MS = 2000;
const SAVE_EVERY_MS = 20_000;
const PATIENCE_MS = 30_000;
/** What open windows ask for; the map asks most often. */
const CALLS = [
  ...['fetchWorld', 'fetchWorld', 'friendsList', 'chatHistory', 'gemInfo'],
  ...['fetchWarReports', 'allyList', 'xferInfo'],
] as const;
const QUESTIONS = [{ t: 'neigh' }, { t: 'rank', cat: 'fame', reg: -1 }, { t: 'race', sc: 'day', reg: -1 }] as const;
const SLOWEST = 6;
const GOAL = { start: 10_000, wait: 1000, answer: 250 } as const;

/** Moves the server's clock: at first to the time of the store, and at a signal to the end of the slot. */
const clockOf = (skew: number, end: number): string => {
  const code = `const now = Date.now; let skew = ${skew}; Date.now = () => now() + skew;
    process.on('SIGUSR2', () => { skew = ${end - 2000} - now(); });`;
  return `--import=data:text/javascript,${encodeURIComponent(code)}`;
};

/** What the server's own thread has worked so far, in ms: a wait that others on this machine cause doesn't count. */
const worked = (pid: number): number =>
  Number(readFileSync(`/proc/${pid}/task/${pid}/schedstat`, 'utf8').split(' ')[0]) / 1e6;

interface Answer {
  readonly name: string;
  readonly ms: number;
}

interface Visit {
  readonly server: OwnServer;
  readonly id: number;
  readonly city: Buffer;
  readonly skew: number;
  readonly over: AbortSignal;
  readonly answers: Answer[];
}

/** A server that stands still for long loses its lines: they have waited all the same. */
const answerOf = (url: string, request?: RequestInit): Promise<unknown> =>
  fetch(url, request)
    .then((answer) => answer.arrayBuffer())
    .catch(() => {});

/** Enters his city; `ask` sends a question over the socket and waits for its answer. */
async function enter(url: string, id: number) {
  const ws = new WebSocket(`${url.replace('http', 'ws')}/ws?v=1`, ['vd', `vd.${tokenOf(id)}`]);
  const waiting = new Map<string, () => void>();
  ws.on('error', (error) => console.error(`Lord ${id}:`, error.message));
  ws.on('message', (message, binary) =>
    waiting.get(binary ? 'city' : (JSON.parse(String(message)) as { t: string }).t)?.(),
  );
  await new Promise((done) => ws.once('open', done));
  const ask = (question: { readonly t: string }, answer = question.t): Promise<void> =>
    new Promise((done) => {
      waiting.set(answer, done);
      ws.send(JSON.stringify(question));
    });
  await ask({ t: 'hello' }, 'city');
  return { ws, ask };
}

async function play({ server: { url, pid }, id, city, skew, over, answers }: Visit): Promise<void> {
  const { ws, ask } = await enter(url, id);
  const headers = { authorization: `Bearer ${tokenOf(id)}` };
  let saved = Date.now() - SAVE_EVERY_MS * Math.random();
  const windows = [
    ...CALLS.map((name) => ({
      name,
      open: () => answerOf(`${url}/api/op/${name}`, { method: 'POST', headers, body: '{}' }),
    })),
    ...QUESTIONS.map((question) => ({ name: question.t, open: () => ask(question) })),
  ];
  for (let no = 1, turn = id; ws.readyState === ws.OPEN; turn++) {
    await rest(ASK_EVERY_MS * (0.75 + 0.5 * Math.random()));
    const window = windows[turn % windows.length];
    if (!window || over.aborted) break;
    const start = worked(pid);
    await Promise.race([window.open(), rest(PATIENCE_MS)]);
    if (over.aborted) break;
    answers.push({ name: window.name, ms: worked(pid) - start });
    if (Date.now() - saved < SAVE_EVERY_MS) continue;
    saved = Date.now();
    const head = `{"t":"save","no":${no++},"k":0,"at":${saved + skew},"res":[],"state":`;
    ws.send(Buffer.concat([gzipSync(head), city, gzipSync('}')]));
  }
  ws.terminate();
}

/** The longest that anybody waits, whatever he asks for, in so many seconds. */
async function longestWait({ url, pid }: OwnServer, seconds: number): Promise<number> {
  let longest = 0;
  for (const until = performance.now() + seconds * 1000; performance.now() < until; await rest(20)) {
    const start = worked(pid);
    await answerOf(`${url}/api/flags`);
    longest = Math.max(longest, worked(pid) - start);
  }
  return longest;
}

function slowest(answers: readonly Answer[]): Row[] {
  return [...new Set(answers.map(({ name }) => name))]
    .map((name) => {
      const sorted = answers.flatMap((answer) => (answer.name === name ? answer.ms : [])).sort((a, b) => a - b);
      const value = sorted[Math.floor(sorted.length * 0.9)] ?? 0;
      return { name: `  ${name}, 9 of 10 answers`, value, unit: 'ms', goal: GOAL.answer };
    })
    .sort((a, b) => b.value - a.value)
    .slice(0, SLOWEST);
}

export async function* bench(): AsyncIterable<Row> {
  const state = JSON.stringify({ ...grownCity(20, 2), sync: { ev: 2000, ep: 1 } });
  const { folder, own } = settleLords(state, BUSY);
  const page = join(folder, 'page');
  mkdirSync(page);
  writeFileSync(join(page, 'index.html'), '');
  const { end } = raceSlot(Date.now() + BEFORE_MS);
  const skew = end - BEFORE_MS - Date.now();
  const serve = (data: string) =>
    startOwnServer({
      NODE_ENV: 'production',
      VANDRITH_PAGE: page,
      VANDRITH_DATA: data,
      NODE_OPTIONS: clockOf(skew, end),
    });
  try {
    // The first server makes the tables, and the first lord's card serves for all.
    const first = await serve(own);
    const { ws } = await enter(first.url, 1);
    ws.terminate();
    await first.stop();
    const began = performance.now();
    const small = gzipSync(JSON.stringify({ ...newCity(1), sync: { ev: 2000, ep: 1 } }));
    const year = liveYear(own, end - BEFORE_MS, small);
    yield { name: 'a year of 300 lords is written', value: (performance.now() - began) / 1000, unit: 's' };

    const server = await serve(year);
    try {
      yield { name: 'the server starts', value: worked(server.pid), unit: 'ms', goal: GOAL.start };
      const wait = { unit: 'ms', goal: GOAL.wait };
      yield { name: 'longest wait after its start', value: await longestWait(server, SECONDS.start), ...wait };

      const answers: Answer[] = [];
      const over = new AbortController();
      const city = gzipSync(state);
      for (let id = 1; id <= PLAYING; id++) void play({ server, id, city, skew, over: over.signal, answers });
      await rest(SECONDS.arriving * 1000);
      answers.length = 0;
      yield { name: 'longest wait at play', value: await longestWait(server, SECONDS.play), ...wait };
      yield* slowest(answers);
      process.kill(server.pid, 'SIGUSR2');
      yield { name: 'longest wait as a slot ends', value: await longestWait(server, SECONDS.end), ...wait };
      over.abort();
    } finally {
      await server.stop();
    }
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

import crypto from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Duplex, duplexPair } from 'node:stream';
import { gunzipSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { type Database, openDatabase } from '../../server/database';
import { type Game, startGame } from '../../server/game/start';
import { answerGame, doors } from '../../server/http';
import type { City } from '../../src/core/types/city';

/** The page has one; this Node has none. */
export function useSockets(): void {
  globalThis.WebSocket = WebSocket as unknown as typeof globalThis.WebSocket;
}

/** A password keeps a core busy for a tenth of a second, on purpose. Tests let in hundreds of lords, and guess as often. */
const STRETCH = 1024;
const { scrypt } = crypto;
crypto.scrypt = ((password, salt, length, cost, done) =>
  scrypt(password, salt, length, { ...cost, N: STRETCH }, done)) as typeof scrypt;
syncBuiltinESMExports();

/** The server looks every second, two or ten at what is due; tests needn't wait for that. */
const TICKS_MS: readonly (number | undefined)[] = [1000, 2000, 10_000];
const QUICK_MS = 100;

/** Starts a server whose clocks tick much more often. */
function startQuick(db: Database, awayMs?: number): Promise<Game> {
  const { setInterval } = globalThis;
  const quick = (work: () => void, ms?: number): NodeJS.Timeout =>
    setInterval(work, TICKS_MS.includes(ms) ? QUICK_MS : ms);
  globalThis.setInterval = quick as typeof setInterval;
  try {
    return startGame(db, awayMs);
  } finally {
    globalThis.setInterval = setInterval;
  }
}

/** A store that doesn't wait for the disk: no machine loses its power here. */
function openStore(folder: string): Database {
  const db = openDatabase(folder);
  db.exec('PRAGMA synchronous = OFF');
  return db;
}

/** Both ends of each line are in this process: after so many turns every page knows that its own is gone. */
async function hangUp(): Promise<void> {
  for (let turn = 0; turn < 50; turn++) await new Promise(setImmediate);
}

const CONNECTS_MS = 60_000;

/** The game's server without the page, on a free port and with an empty store. */
export class RealGame {
  play!: Game;
  db!: Database;
  url = '';
  #folders = [mkdtempSync(join(tmpdir(), 'vandrith-'))];
  #sockets = new Set<Duplex>();
  #killed = false;
  readonly #awayMs: number | undefined;
  #http = createServer(async (req, res) => {
    if (this.#killed) req.destroy();
    else if (!(await answerGame(req, res))) res.writeHead(404).end();
  });

  /** `awayMs`: how long lords without a connection are waited for; shorter where none of them comes back. */
  constructor(awayMs?: number) {
    this.#awayMs = awayMs;
  }

  async open(): Promise<void> {
    this.db = openStore(this.#folders[0] ?? '');
    this.play = await startQuick(this.db, this.#awayMs);
    // On a busy machine a call may come just as a shorter patience ends.
    this.#http.keepAliveTimeout = 120_000;
    this.#http.on('upgrade', (req, socket, head) => {
      if (this.#killed) return socket.destroy();
      this.#sockets.add(socket);
      socket.once('close', () => this.#sockets.delete(socket));
      return doors.onSocket(req, socket, head);
    });
    await new Promise<void>((done) => this.#http.listen(0, '127.0.0.1', done));
    this.url = `http://127.0.0.1:${(this.#http.address() as AddressInfo).port}`;
  }

  /** A call as the page sends it. A lord whose clock was moved is just connecting anew: that is waited for. */
  async ask(name: string, args: object, token = ''): Promise<Record<string, unknown>> {
    const headers = { authorization: `Bearer ${token}` };
    const patience = performance.now() + CONNECTS_MS;
    for (;;) {
      const request = { method: 'POST', headers, body: JSON.stringify(args) };
      const response = await fetch(`${this.url}/api/op/${name}`, request);
      const answer = (await response.json()) as Record<string, unknown>;
      if (answer['err'] !== 'offline' || performance.now() > patience) return answer;
      // Each call counts, and who asks too often is told to wait: only the next one after he is there is worth it.
      const id = doors.accountOf(token)?.id ?? 0;
      do await new Promise((later) => setTimeout(later, 50));
      while (!this.play.present(id) && performance.now() < patience);
    }
  }

  /** What the server would start with if it were killed now. */
  stored(id: number): City {
    const { state } = this.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
    return JSON.parse(gunzipSync(state).toString()) as City;
  }

  /** Lets the next thing happen to every party on the road. */
  hurry(): void {
    this.db.exec('UPDATE rallies SET due = 0; UPDATE trips SET due = 0 WHERE due < 9000000000000000');
  }

  /** A connection that needs no port and no time; gives the page's end. */
  join(): Duplex {
    const [page, game] = duplexPair();
    const { push } = game;
    // The server ends connections by which nothing comes.
    const read = Object.assign(game, { bytesRead: 0 });
    game.push = (data: Buffer | null) => {
      read.bytesRead += data?.length ?? 0;
      return push.call(game, data);
    };
    game.on('close', () => page.destroy());
    page.on('close', () => game.destroy());
    this.#http.emit('connection', game);
    return page;
  }

  /** Forgets all that is not in the store. `off`: how long it stays down. */
  async restart(off?: Promise<unknown>): Promise<void> {
    await this.play.close();
    await hangUp();
    await off;
    this.play = await startQuick(this.db, this.#awayMs);
  }

  /** A lord without a connection has been away for so long that his city answers by itself. */
  longGone(account: number): void {
    this.play.towns.get(account).left = 0;
  }

  /** As when the process is killed at this moment: nobody hears another word, and only what the store holds is left. */
  async kill(off?: Promise<unknown>): Promise<void> {
    this.#killed = true;
    for (const socket of this.#sockets) socket.destroy();
    this.#http.closeAllConnections();
    const folder = mkdtempSync(join(tmpdir(), 'vandrith-'));
    this.#folders.push(folder);
    this.db.prepare('VACUUM INTO ?').run(join(folder, 'vandrith.db'));
    // What the dead one still does reaches nobody.
    await this.play.close();
    await hangUp();
    this.db.close();
    this.db = openStore(folder);
    await off;
    this.play = await startQuick(this.db, this.#awayMs);
    this.#killed = false;
  }

  async close(): Promise<void> {
    await this.play.close();
    this.db.close();
    this.#http.closeAllConnections();
    this.#http.close();
    for (const folder of this.#folders) rmSync(folder, { recursive: true, force: true });
  }
}

import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type RawData, WebSocket, WebSocketServer } from 'ws';

type Way = 'up' | 'down';

/** What becomes of a message: `cut` loses it with the connection, `last` lets it through and then cuts, a number delays it. */
export type Fate = 'pass' | 'twice' | 'cut' | 'last' | number;

/** Up, a binary frame is a save; down, it is a snapshot or an owner's save. */
type Judge = (way: Way, kind: string) => Fate;

const kindOf = (data: RawData, binary: boolean): string =>
  binary ? 'frame' : String((JSON.parse(data.toString()) as { t: string }).t);
const wait = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

/** Stands between clients and the game's socket and is as unkind to them as the judge wishes. */
export class FlakyWire {
  judge: Judge = () => 'pass';
  /** While it is down, nobody gets through. */
  down = false;
  readonly seen: string[] = [];
  #http = createServer();
  #sockets = new WebSocketServer({ server: this.#http, handleProtocols: () => 'vd' });

  async open(target: string): Promise<string> {
    this.#sockets.on('connection', (client, req) => {
      if (this.down) return client.terminate();
      const offered = (req.headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim());
      const server = new WebSocket(target.replace('http', 'ws') + req.url, offered.filter(Boolean));
      const opened = new Promise((done) => server.once('open', done));
      this.#join('up', client, server, opened);
      this.#join('down', server, client, Promise.resolve());
    });
    await new Promise<void>((done) => this.#http.listen(0, '127.0.0.1', done));
    return `http://127.0.0.1:${(this.#http.address() as AddressInfo).port}`;
  }

  #join(way: Way, from: WebSocket, to: WebSocket, ready: Promise<unknown>): void {
    let turn = ready;
    from.on('error', () => {});
    from.on('message', (data, binary) => {
      const arrived = Date.now();
      turn = turn.then(async () => {
        const kind = kindOf(data, binary);
        const fate = this.judge(way, kind);
        this.seen.push(`${way} ${kind}`);
        if (typeof fate === 'number') await wait(arrived + fate - Date.now());
        if (fate !== 'cut' && to.readyState === to.OPEN) {
          for (let i = 0; i < (fate === 'twice' ? 2 : 1); i++) to.send(data, { binary });
        }
        if (fate === 'cut' || fate === 'last') this.cut();
      });
    });
    from.on('close', () => {
      turn = turn.then(() => to.close());
    });
  }

  /** Breaks every connection without a word. */
  cut(): void {
    for (const client of this.#sockets.clients) client.terminate();
  }

  close(): void {
    this.cut();
    this.#http.close();
  }
}

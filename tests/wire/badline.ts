import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { pipeline } from 'node:stream';

/** A line between a page and its server as phones have it: a tunnel, answers that are lost, connections that are reset. */
export class BadLine {
  /** What becomes of the first answer to each call: `held` keeps it until the line is cut. Later tries get through. */
  first: 'passes' | 'lost' | 'reset' | 'held' = 'passes';
  /** How often each call has reached the server, by its name and number. */
  readonly tries = new Map<string, number>();
  #light: Promise<void> = Promise.resolve();
  #target = '';
  #http = createServer((req, res) => void this.#pass(req, res));

  async open(target: string): Promise<string> {
    this.#target = target;
    this.#http.on('upgrade', (req: IncomingMessage, page) => {
      const game = connect(Number(new URL(target).port), '127.0.0.1');
      const lines = req.rawHeaders.map((word, i) => (i % 2 ? `${word}\r\n` : `${word}: `));
      game.write(`GET ${req.url} HTTP/1.1\r\n${lines.join('')}\r\n`);
      pipeline(page, game, page, () => {});
    });
    await new Promise<void>((done) => this.#http.listen(0, '127.0.0.1', done));
    return `http://127.0.0.1:${(this.#http.address() as AddressInfo).port}`;
  }

  /** No call passes for so long. Whatever set out meanwhile arrives afterwards, also what its page has given up. */
  tunnel(ms: number): void {
    this.#light = new Promise((done) => setTimeout(done, ms));
  }

  cut(): void {
    this.#http.closeAllConnections();
  }

  async #pass(req: IncomingMessage, res: ServerResponse): Promise<void> {
    const body = Buffer.concat(await req.toArray());
    await this.#light;
    const { url = '', method = '', headers, socket } = req;
    const [call = ''] = url.split('&');
    const tries = this.tries.get(call) ?? 0;
    this.tries.set(call, tries + 1);
    const fate = tries ? 'passes' : this.first;
    try {
      const { authorization = '' } = headers;
      const answer = await fetch(this.#target + url, { method, body, headers: { authorization } });
      const text = await answer.text();
      if (fate === 'passes') res.writeHead(answer.status).end(text);
      else if (fate === 'lost') socket.destroy();
      else if (fate === 'reset') socket.resetAndDestroy();
    } catch {
      socket.destroy();
    }
  }

  close(): void {
    this.cut();
    this.#http.close();
  }
}

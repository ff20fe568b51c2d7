import type { Duplex } from 'node:stream';
import { WebSocket } from 'ws';
import { as, type Sleeper, who } from './handclock';

/** Pages by the clock of `./handclock`, with what their device has and browsers do: a memory, a line, and sockets. */

/** The line of a device, which all its pages share. */
export interface Line {
  up: boolean;
  /** How long everything takes on its way, in milliseconds. */
  late: number;
  /** It breaks after so many more messages, with whatever is on its way then. */
  holds: number;
  readonly sockets: Set<PageSocket>;
}

export interface Tab extends Sleeper {
  readonly line: Line;
}

/** How a page reaches the server; set by whoever has one. */
export const way: { join(): Duplex } = {
  join: () => {
    throw new Error('no server');
  },
};

export class PageSocket {
  static readonly OPEN = 1;
  readyState = 0;
  onopen = (): void => {};
  onmessage = (_: { data: unknown }): void => {};
  onclose = (): void => {};
  readonly tab = who() as Tab;
  #ws: WebSocket | undefined;
  #heard = 0;
  #said = 0;

  constructor(url: string, protocols: string[]) {
    const { line } = this.tab;
    line.sockets.add(this);
    setTimeout(() => (line.up ? as(undefined, () => this.#open(url, protocols)) : this.#end()), line.late);
  }

  #open(url: string, protocols: string[]): void {
    const ws = new WebSocket(url, protocols, { createConnection: way.join as never, perMessageDeflate: false });
    this.#ws = ws;
    ws.on('error', () => {});
    ws.on('open', () => this.#hear(() => this.#begin()));
    ws.on('message', (data: Buffer, binary) =>
      this.#hear(() => this.onmessage({ data: binary ? new Blob([new Uint8Array(data)]) : String(data) })),
    );
    ws.on('close', () => this.#hear(() => this.#end()));
  }

  #begin(): void {
    this.readyState = 1;
    this.onopen();
  }

  #end(): void {
    if (!this.tab.line.sockets.delete(this) && this.readyState === 3) return;
    this.readyState = 3;
    this.onclose();
  }

  /** False once the line has broken, or breaks now. */
  #passes(): boolean {
    const { line } = this.tab;
    if (!line.sockets.has(this)) return false;
    if (line.holds-- > 0) return true;
    cut(line);
    return false;
  }

  /** What the server says reaches the page in its order, once that is awake. */
  #hear(work: () => void): void {
    this.#heard = Math.max(this.#heard, Date.now() + this.tab.line.late);
    as(this.tab, () => setTimeout(() => this.#passes() && work(), this.#heard - Date.now()));
  }

  #say(work: (ws: WebSocket) => void): void {
    this.#said = Math.max(this.#said, Date.now() + this.tab.line.late);
    as(undefined, () => setTimeout(() => this.#ws && this.#passes() && work(this.#ws), this.#said - Date.now()));
  }

  send(data: string | ArrayBuffer): void {
    this.#say((ws) => ws.send(data));
  }

  close(): void {
    if (this.readyState > 1) return;
    this.readyState = 2;
    this.#say((ws) => ws.close());
    if (!this.#ws) this.#end();
  }

  /** Nobody answers the server while the page is frozen. */
  rest(on: boolean): void {
    if (this.#ws?.readyState !== WebSocket.OPEN) return;
    if (on) this.#ws.pause();
    else this.#ws.resume();
  }

  /** Neither end hears of it by the line itself. `told`: the page's device notices. */
  break(told: boolean): void {
    this.tab.line.sockets.delete(this);
    this.rest(true);
    if (!told) return;
    this.readyState = 3;
    as(this.tab, () => setTimeout(() => this.onclose()));
  }
}

/** The line is gone; the server finds out by itself. */
export function cut(line: Line, told = true): void {
  line.up = false;
  line.holds = Number.POSITIVE_INFINITY;
  for (const socket of line.sockets) socket.break(told);
}

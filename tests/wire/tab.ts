import type { Duplex } from 'node:stream';
import { WebSocket } from 'ws';
import { memoryStorage } from '../../src/settings/memorystorage';
import { as, type Sleeper, who } from './handclock';

/** Pages by the clock of `./handclock`, and what each finds in its browser: a document, its device's memory, and sockets. */

/** The line of a device, which all its pages share. */
export interface Line {
  /** How long everything takes on its way, in milliseconds. */
  late: number;
  /** After so many more messages it breaks, with whatever is on its way then. */
  holds: number;
  /** Until then nothing gets through, and all of it arrives afterwards. */
  stuck: number;
  /** Until then it is gone. */
  back: number;
  readonly sockets: Set<PageSocket>;
}

/** Also the document that its page sees. */
export class Tab extends EventTarget implements Sleeper {
  frozen = false;
  behind = 0;

  constructor(
    readonly line: Line,
    readonly storage: Storage,
    public hidden: boolean,
  ) {
    super();
  }

  get visibilityState(): DocumentVisibilityState {
    return this.hidden ? 'hidden' : 'visible';
  }

  tell(event: string): void {
    as(this, () => this.dispatchEvent(new Event(event)));
  }

  hide(hidden: boolean): void {
    if (hidden === this.hidden) return;
    this.hidden = hidden;
    this.tell('visibilitychange');
  }
}

const here = (): Tab | undefined => who() as Tab | undefined;

/** How a page reaches the server; set by whoever has one. */
export const way: { join(): Duplex } = {
  join: () => {
    throw new Error('no server');
  },
};

class PageSocket {
  static readonly OPEN = 1;
  readyState = 0;
  onopen = (): void => {};
  onmessage = (_: { data: unknown }): void => {};
  onclose = (): void => {};
  readonly #tab = here() as Tab;
  #ws: WebSocket | undefined;
  readonly #inbox: (() => void)[] = [];
  #heard = 0;
  #said = 0;

  constructor(url: string, protocols: string[]) {
    const { line } = this.#tab;
    line.sockets.add(this);
    setTimeout(
      () => (Date.now() < line.back ? this.#end() : as(undefined, () => this.#open(url, protocols))),
      line.late,
    );
  }

  #open(url: string, protocols: string[]): void {
    const createConnection = way.join as never;
    const ws = new WebSocket(url, protocols, { createConnection, perMessageDeflate: false, autoPong: false });
    this.#ws = ws;
    ws.on('error', () => {});
    // Nobody answers while the page is frozen.
    ws.on('ping', () => this.#tab.frozen || ws.pong());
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
    if (!this.#tab.line.sockets.delete(this) && this.readyState === 3) return;
    this.readyState = 3;
    this.onclose();
  }

  /** False once the line has broken, or breaks now. */
  #passes(): boolean {
    const { line } = this.#tab;
    if (!line.sockets.has(this)) return false;
    if (line.holds-- > 0) return true;
    cut(line);
    return false;
  }

  /** What the server says reaches the page in its order, once that is awake. */
  #hear(work: () => void): void {
    this.#heard = Math.max(this.#heard, this.#tab.line.stuck, Date.now() + this.#tab.line.late);
    this.#inbox.push(work);
    as(this.#tab, () => setTimeout(() => this.#passes() && this.#inbox.shift()?.(), this.#heard - Date.now()));
  }

  #say(work: (ws: WebSocket) => void): void {
    this.#said = Math.max(this.#said, this.#tab.line.stuck, Date.now() + this.#tab.line.late);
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

  /** The server doesn't hear of it. `told`: the page does. */
  break(told: boolean): void {
    this.#tab.line.sockets.delete(this);
    this.#ws?.pause();
    if (!told) return;
    this.readyState = 3;
    as(this.#tab, () => setTimeout(() => this.onclose()));
  }
}

/** Whatever is on its way is lost, and the line is gone for so long. `told`: the device notices at once. */
export function cut(line: Line, ms = 0, told = true): void {
  line.back = Math.max(line.back, Date.now() + ms);
  line.holds = Number.POSITIVE_INFINITY;
  for (const socket of line.sockets) socket.break(told);
}

/** Gives the function that ends it. */
export function useTabs(): () => void {
  const nobody = memoryStorage();
  const found: PropertyDescriptorMap = {
    document: { get: here },
    localStorage: { get: () => here()?.storage ?? nobody },
    addEventListener: { get: () => here()?.addEventListener.bind(here()) },
    WebSocket: { value: PageSocket },
  };
  const before = Object.keys(found).map((name) => [name, Object.getOwnPropertyDescriptor(globalThis, name)] as const);
  for (const one of Object.values(found)) one.configurable = true;
  Object.defineProperties(globalThis, found);
  return () => {
    for (const [name, own] of before) {
      Reflect.deleteProperty(globalThis, name);
      if (own) Object.defineProperty(globalThis, name, own);
    }
  };
}

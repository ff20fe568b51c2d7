import { MINUTE_MS } from '../core/spans';
import { newCity } from '../core/state/newcity';
import type { City } from '../core/types/city';
import type { OfflineReport } from '../core/types/report';
import type { GivenArgs, OrderOutcome, PlayerOrderName } from '../game/orders/commands';
import type { ServerOrder } from '../game/orders/serverorders';
import { setEffects } from '../game/step/events';
import { gameTick, type TickNews } from '../game/step/tick';
import { lastInputAt } from '../settings/pacer';
import { correctClock, ping, pong } from './clock';
import { banRecord, credentials } from './credentials';
import { forgetCity, type Handover, isOvertaken, keepCity, keptCity } from './handover';
import { comeBack, dropped, hear, listen, startBeat, stopBeat, watchClocks } from './line';
import { type News, NewsFeed, type NewsKind } from './news';
import { addOrders, repeatOrders } from './orders';
import type { SavedCity } from './pack';
import { acknowledge, flush, type Results, save, soon } from './save';
import { pageClock } from './serverclock';
import { carryOn, exec, first, fulfil, missedPlay, relayed, resync, takeSave } from './sync';
import { catching, catchingLong, inStep, leap, type MissedLine, type Night, pinCity, tellNight, update } from './ticks';
import { players } from './unanswered';
import { type Command, decodeFrame, type ServerMessage, type SessionSnapshot, socketAddress } from './wire';

/** The session between page and server. Whose city counts, and what is done again: `docs/pageandserver.md`. */

export type SessionStatus =
  'ok' | 'lost' | 'unkept' | 'unsaved' | 'elsewhere' | 'auth' | 'nowatch' | 'banned' | 'update';

const ENDED: readonly SessionStatus[] = ['elsewhere', 'auth', 'nowatch', 'banned', 'update'];
const FAREWELLS: readonly string[] = ['elsewhere', 'nowatch', 'banned', 'update'] satisfies SessionStatus[];
/** After these the device forgets its sign-in. */
const SIGNED_OUT: readonly string[] = ['auth', 'deleted', 'banned'];

const nothing = (): void => {};

/** Nobody looks at the page, or so it says. */
const isHidden = (): boolean => typeof document !== 'undefined' && document.hidden;

/** Its lord comes to the page, or touches it: some devices only tell one of these. */
const nextLook = (): Promise<unknown> =>
  new Promise((done) => {
    for (const sign of ['visibilitychange', 'pointerdown', 'keydown'])
      document.addEventListener(sign, done, { once: true });
    // Browsers also wake a page out of sight now and then.
    document.addEventListener('resume', (event) => isHidden() || done(event));
    addEventListener('focus', done, { once: true });
  });

/** An "elsewhere" that comes so soon after its lord looks at the page again was said while the system had stopped it. */
const JUST_MS = 2000;
const ELSEWHERE = { t: 'bye', why: 'elsewhere' } as const;
/** The city has come, and this page can't go on with it. */
const FAULT = 'fault';

/**
 * The client's end of the game: it holds the city, keeps it in step with the server and is the only way between the two.
 * Opened on somebody else's city it watches: it applies what comes and writes nothing.
 */
export class GameSession {
  readonly token: string;
  /** The city being watched, null for the player's own. */
  readonly watch: number | null;

  /** Set by the first snapshot, never replaced afterwards: whatever comes is written into it. */
  root!: City;
  started = false;
  offRep: OfflineReport | null = null;

  // Connection
  /** The page begins out of sight. */
  unseen = false;
  ws: WebSocket | null = null;
  /** The server takes this client as the one that writes its city. */
  live = false;
  /** From the server's welcome to its first news: orders that come in between were given while the lord was away. */
  arriving = false;
  /** A snapshot of the own city has been taken. */
  has = false;
  status: SessionStatus = 'ok';
  closed = false;
  /** The line has broken, and the server hasn't said since how its city stands. */
  gap = false;
  /** Who waits for the city. */
  #waiting: { taken(snap: SessionSnapshot): void; failed(reason: Error): void } | null = null;
  #chain: Promise<void> = Promise.resolve();
  /** The ping behind the city for which another page waits; 0 for none. */
  #farewell = 0;

  // The lord's orders, and the server's
  /** The number of the lord's last order. */
  k = 0;
  /** On a visit: what the city's lord has ordered lately. */
  recent: Command[] = [];
  /** The city's answers to the server's orders, until a save with them is stored. */
  res: Results = new Map();
  /** Names this page's numbering, for orders that outlive it. */
  page = `${Date.now().toString(36)}${Math.random().toString(36).slice(2)}`;
  /** The lord's orders that no stored save contains yet. */
  orders: readonly Command[] = [];
  /** The last order that the city had from any other page when this one gave its newest: if that changes, he has played elsewhere. */
  others = '';

  // Time
  at = 0;
  steps = 0;
  /** The city is so far behind that its lord counts as away until it has caught up. */
  gone = false;
  /** For so long its lord has played since the server last had the city, in milliseconds. */
  alone = 0;
  /** The device has no room for the city, so no other tab can have found it there and brought it to the server. */
  noRoom = false;
  catchFrom = 0;
  lagSince = 0;
  held: TickNews[] = [];
  /** An absence of which the lord hasn't heard yet. */
  night: Night | null = null;
  pin: 0 | 1 | null = null;
  /** The last time that a thread began, or will begin, to try how the city lives without its lord; undefined once nothing comes. */
  trial: ReturnType<typeof setTimeout> | undefined;
  /** From when on each city may be tried again, by the page's clock. */
  turns: readonly number[] = [];

  // Saves
  due = Number.POSITIVE_INFINITY;
  /** All levels together by which the server judges what he may do; unknown until the city lives. */
  levels = Number.POSITIVE_INFINITY;
  /** When the last saves went. */
  ups: readonly number[] = [];
  saving = false;
  /** What is played can be lost with the page: there has been no line for a while, or the device has no room for the city. */
  unkept = false;
  saveNo = 0;
  saved = 0;
  sentRes = new Map<number, number[]>();
  /** The last order in each save that is on its way. */
  sentOrders = new Map<number, number>();
  /** The save that this connection has carried and the server hasn't stored yet; 0 for none. */
  awaited = 0;
  /** The last save that this connection has carried, and whether the server has this very city now. */
  last: (SavedCity & { known: boolean }) | null = null;
  /** The last save that a watcher has got of the city's owner. */
  seen: City | null = null;
  /** Rises with every snapshot: a save from before one must not reach the server after it. */
  era = 0;

  // Clock, reconnecting and sleep
  /** By how much the server is ahead of the page's clock. */
  offset = 0;
  /** By how much the device's clock was ahead of the page's when they last parted. */
  apart = Date.now() - pageClock();
  samples = 0;
  bestRtt = Number.POSITIVE_INFINITY;
  pings = new Map<number, number>();
  pingId = 0;
  pinged = 0;
  beat: ReturnType<typeof setInterval> | undefined;
  beats = 0;
  /** Something has come through the present connection. */
  heard = false;
  /** How long the page has listened since, in milliseconds. */
  silence = 0;
  retry = 0;
  hiddenAt = 0;
  /** When anything last ran here while its lord had the page before him. */
  ranAt = performance.now();
  bgTimer: ReturnType<typeof setTimeout> | undefined;
  asleep = false;
  /** When he last looked at it again after a moment elsewhere. */
  shownAt = Number.NEGATIVE_INFINITY;
  /** When the page last came back after its sleep, and the last order that it had been given by then. */
  wokenAt = Number.NEGATIVE_INFINITY;
  wokenK = 0;
  /** From when its city is, as long as a page that came back waits for the server's word; otherwise 0. */
  asOf = 0;
  unlisten: () => void = nothing;

  /** What the server tells about the online modes. */
  readonly news = new NewsFeed();

  // The shell listens here
  /** The server has been asked for the city, which takes a while to come. */
  onGreeted: () => void = nothing;
  onStatus: (status: SessionStatus) => void = nothing;
  /** Orders that were carried out before anybody listened. */
  readonly early: Parameters<GameSession['onSys']>[] = [];
  /**
   * The city has carried out an order of the server. `waited`: it was given while the lord was away. `gold`: what it has brought each
   * city's treasury just now, or taken; what the server has carried out itself is in its report already.
   */
  onSys: (order: ServerOrder, result: unknown, waited: boolean, gold?: readonly number[]) => void = (...order) =>
    void this.early.push(order);
  onResync: () => void = nothing;
  /** Why the server's city has refused orders that were given without a connection. */
  refused: readonly string[] = [];
  /** The server's city counts: so much time of play it doesn't know, in milliseconds … */
  undone = 0;
  /** … and so many orders, which weren't given again. */
  dropped = 0;
  onLoss: (reasons: readonly string[]) => void = nothing;
  onOffline: (report: OfflineReport) => void = nothing;
  /** What the logs say of a time that this page hasn't lived through; a report may tell of it. */
  onMissed: (lines: readonly MissedLine[]) => void = nothing;
  onReconnect: () => void = nothing;

  constructor(token: string, watch: number | null) {
    this.token = token;
    this.watch = watch;
  }

  /** It never reconnects, saves or takes orders again. */
  get halted(): boolean {
    return this.closed || ENDED.includes(this.status);
  }

  /** He reads that there is no line. */
  get isLost(): boolean {
    return this.status === 'lost' || this.status === 'unkept';
  }

  get watching(): boolean {
    return this.watch !== null;
  }

  get online(): boolean {
    return this.ws?.readyState === WebSocket.OPEN;
  }

  /** Opens the connection and waits for the city. */
  begin(): Promise<SessionSnapshot> {
    return new Promise((taken, failed) => {
      this.#waiting = { taken, failed };
      this.open();
    });
  }

  open(): void {
    const { url, protocols } = socketAddress(this.token, this.watch);
    const ws = new WebSocket(url, protocols);
    let opened = false;
    ws.binaryType = 'blob';
    this.ws = ws;
    this.#farewell = 0;
    startBeat(this);
    ws.onopen = () => {
      opened = true;
      if (ws === this.ws) {
        if (!this.watching) this.#greet();
        // The city takes a while; this is answered at once, and says that the line holds.
        ping(this);
      }
      this.onGreeted();
    };
    ws.onmessage = ({ data }) => {
      if (ws !== this.ws) return;
      hear(this);
      this.#receive(ws, data);
    };
    // The close that follows tells all there is to know.
    ws.onerror = nothing;
    ws.onclose = () => this.#lose(ws, opened);
  }

  close(): void {
    this.closed = true;
    if (players.get(this.token) === this) players.delete(this.token);
    this.unlisten();
    clearTimeout(this.bgTimer);
    stopBeat(this);
    this.ws?.close();
  }

  /** Another tab has gone on with the city, and what is played here would come to nothing: it ends. */
  endsLeft(): boolean {
    const left = this.has && !this.#waiting && isOvertaken(this);
    if (left) this.#dismissed(ELSEWHERE);
    return left;
  }

  /**
   * Where its lord is, for the server. `gone`: nobody looks at the page. `back`: he has come back to it, or touched it, within the last
   * minute, and it has no word of the server since. Nothing: it only seeks its line again.
   */
  #whereabouts(): { readonly lord?: 'gone' | 'back'; readonly ago?: number } {
    if (this.hiddenAt || (this.#waiting && this.unseen)) return { lord: 'gone' };
    const ago = performance.now() - Math.max(this.wokenAt, this.shownAt, lastInputAt());
    return this.asOf && ago < MINUTE_MS ? { lord: 'back', ago } : {};
  }

  #greet(): void {
    if (this.endsLeft()) return;
    const sync = this.has ? this.root.sync : undefined;
    this.send(
      sync
        ? {
            t: 'hello',
            pg: this.page,
            live: true,
            ep: sync.ep,
            ev: sync.ev,
            res: [...this.res],
            ...(this.#waiting && { kept: this.at }),
            ...this.#whereabouts(),
          }
        : { t: 'hello', pg: this.page, live: false, ...this.#whereabouts() },
    );
  }

  /** Dropped without a connection: what counts reaches the server with the next save. */
  send(message: Readonly<Record<string, unknown>>): void {
    if (this.online) this.ws?.send(JSON.stringify(message));
  }

  /** Nothing comes any more. The browser would take minutes to notice, and nobody need wait for its word. */
  giveUp(): void {
    const { ws } = this;
    if (!ws) return;
    this.#lose(ws, this.online, 0);
    ws.close();
  }

  #lose(ws: WebSocket, opened: boolean, wait?: number): void {
    if (ws !== this.ws) return;
    this.ws = null;
    this.live = false;
    // The other page may not have the city: this one seeks its line again.
    if (this.#farewell) this.asleep = false;
    this.#farewell = 0;
    stopBeat(this);
    if (this.#waiting) {
      this.#waiting.failed(new Error(opened ? 'closed' : 'net'));
      this.#waiting = null;
    } else if (!this.halted) dropped(this, wait);
  }

  // Incoming frames, one after the other: a binary one holds back the rest until it is read.

  #receive(ws: WebSocket, frame: string | Blob): void {
    this.#chain = this.#chain
      .then(() => this.#take(ws, frame))
      .catch((error) => {
        console.error('A message of the server could not be taken:', error);
        // Whoever waits for his city would wait for ever.
        this.#waiting?.failed(new Error(FAULT));
        this.#waiting = null;
      });
  }

  async #take(ws: WebSocket, frame: string | Blob): Promise<void> {
    if (ws !== this.ws) return;
    if (typeof frame === 'string') {
      this.#hear(JSON.parse(frame) as ServerMessage);
      return;
    }
    const record = await decodeFrame(frame);
    if (ws !== this.ws) return;
    if ('t' in record) takeSave(this, record);
    else if (this.#waiting) {
      first(this, record);
      listen(this);
      this.#waiting.taken(record);
      this.#waiting = null;
      if (!this.watching) repeatOrders(this);
      // The device may have slept while the city was on its way.
      this.gap = false;
    } else {
      resync(this, record);
      if (!this.watching) repeatOrders(this);
      this.#reconnected();
    }
  }

  #hear(message: ServerMessage): void {
    if (message.t === 'live') this.#golive(message);
    else if (message.t === 'ev') fulfil(this, message.e);
    else if (message.t === 'saved') {
      acknowledge(this, message.no, message.known);
      if (this.status === 'unsaved' || this.status === 'unkept') this.setStatus('ok');
    } else if (message.t === 'unsaved') this.setStatus('unsaved');
    else if (message.t === 'cmd') relayed(this, message);
    else if (message.t === 'pong') {
      pong(this, message);
      if (this.#farewell && message.id >= this.#farewell) this.#leave();
    } else if (message.t === 'bye' && message.why === 'elsewhere' && this.live) this.#giveWay();
    else if (message.t === 'bye') this.#dismissed(message);
    else {
      this.arriving = false;
      this.news.take(message);
    }
  }

  #golive({ now = this.serverNow(), ep }: Extract<ServerMessage, { t: 'live' }>): void {
    this.live = this.arriving = true;
    if (ep && this.root.sync) this.root.sync.ep = ep;
    correctClock(this, now);
    // A time away is counted up first: what the server has ordered in it follows this message.
    if (!leap(this)) tellNight(this);
    this.awaited = this.asOf = 0;
    this.last = null;
    this.retry = 0;
    // Should the page close before the next save, the server knows what was ordered without it.
    for (const { k, c, w, a } of this.orders) this.send({ t: 'cmd', k, c, w, a });
    // He has been asked to keep the page open: that holds until the server has stored what he has played.
    if (this.status !== 'unkept') this.setStatus('ok');
    // Out of sight there are no frames that would save it.
    if (this.gap && this.hiddenAt) save(this, true);
    else if (this.gap) soon(this, 0);
    this.bestRtt = Number.POSITIVE_INFINITY;
    ping(this);
    this.#reconnected();
    if (!this.#waiting) return;
    // A phone may end the page while the city is being built.
    save(this, true);
    listen(this);
    const { root: state, at, k, offRep } = this;
    this.#waiting.taken({ state, now: this.serverNow(), at, k, ...(offRep && { off: offRep }) });
    this.#waiting = null;
  }

  #reconnected(): void {
    // The server takes a page that plays for one in sight. It is told after the save: from then on another page may end this one.
    if (this.hiddenAt) this.send({ t: 'hidden', is: true });
    if (!this.gap) return;
    this.gap = false;
    this.onReconnect();
  }

  /**
   * The other page goes on with this very city, which also knows what news he has read. Only once the server has that does this one say
   * that it has ended, since he may close it then. If he comes back to it before, it plays on.
   */
  #giveWay(): void {
    if (this.#farewell) return;
    const no = save(this, true);
    const just = performance.now() - this.shownAt < JUST_MS;
    if (just) this.#dismissed(ELSEWHERE);
    // Its line has ended: it seeks a new one.
    if (just || !no) return;
    this.asleep = true;
    // Answered once all that was sent before it has arrived.
    ping(this);
    this.#farewell = this.pingId;
  }

  #leave(): void {
    this.#farewell = this.alone = 0;
    if (this.status === 'unkept') this.setStatus('ok');
    if (keptCity()) keepCity(this);
    this.#dismissed(ELSEWHERE);
  }

  /** The server ends the session; the close that follows finds it halted. */
  #dismissed({ why, until, msg }: Extract<ServerMessage, { t: 'bye' }>): void {
    if (why === 'banned') {
      banRecord.until = Number(until) || 0;
      banRecord.why = msg ?? '';
    }
    if (why === 'elsewhere') {
      this.ws?.close();
      // Nobody looks at it: it rests until he comes back to it, and then plays on.
      this.asleep = this.hiddenAt > 0;
      if (this.asleep && this.isLost) this.setStatus('ok');
      if (this.asleep) return;
      // It was said while the system had stopped the page, and he plays on here; unless he has come to the other one since.
      const { shownAt } = this;
      if (performance.now() - shownAt < JUST_MS) {
        comeBack(this);
        this.wokenAt = shownAt;
        return;
      }
    }
    this.setStatus(FAREWELLS.includes(why) ? (why as SessionStatus) : 'auth');
    if (SIGNED_OUT.includes(why)) credentials.clear();
    this.#waiting?.failed(new Error(why === 'deleted' ? 'auth' : why));
    this.#waiting = null;
  }

  setStatus(next: SessionStatus): void {
    if (next === 'ok') this.unkept = false;
    const status = next === 'lost' && this.unkept ? 'unkept' : next;
    if (status === this.status) return;
    this.status = status;
    this.onStatus(status);
  }

  // What the shell calls

  serverNow(): number {
    return pageClock() + this.offset;
  }

  /** Carries out an order of the lord: a text is the reason of a refusal. */
  exec<N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>): OrderOutcome<N> {
    return exec(this, w, name, ...args);
  }

  /** Hears news of one kind, beside all others who do; gives the function that ends it. */
  listen<K extends NewsKind>(kind: K, hear: (news: News<K>) => void): () => void {
    return this.news.listen(kind, hear);
  }

  /** Runs the time owed; once a frame. `gently`: the frame has more important things to do. */
  update(gently = false): TickNews[] {
    watchClocks(this);
    return update(this, gently);
  }

  /** How far a catch-up has come, 0 to 1; -1 while the city is in step. */
  get catching(): number {
    return catching(this);
  }

  get catchingLong(): boolean {
    return catchingLong(this);
  }

  get inStep(): boolean {
    return inStep(this);
  }

  pinCity(city: 0 | 1): void {
    pinCity(this, city);
  }

  save(force = false): number {
    return save(this, force);
  }

  /** Waits until the city is stored, but not for long. */
  flush(limit?: number): Promise<void> {
    return flush(this, limit);
  }

  #ask(message: Readonly<Record<string, unknown>>): boolean {
    if (this.watching || !this.online) return false;
    this.send(message);
    return true;
  }

  /**
   * `w` the world, `a` the alliance, `p` one lord, whose id is `to`. The line comes back with its `ref`; sent again with
   * the same one, it is said once.
   */
  chat(ch: 'w' | 'a' | 'p', text: string, to?: number, ref?: string): boolean {
    return this.#ask({ t: 'chat', ch, text, to, ref });
  }

  rank(cat: string, reg: number, s?: number): boolean {
    return this.#ask({ t: 'rank', cat, reg, s });
  }

  raceAsk(sc: unknown, reg: unknown): boolean {
    // The server counts his points by his last save, and he may have made some since.
    if (this.orders.length) soon(this, 0);
    return this.#ask({ t: 'race', sc, reg });
  }

  neighAsk(): boolean {
    return this.#ask({ t: 'neigh' });
  }
}

/**
 * Fails with an error whose message is the reason: `net`, `closed`, or what the server said. `left`: the device has kept a city,
 * and the server says whether it counts. `unseen`: nobody looks at the page yet.
 */
export async function connect(
  token: string,
  watch: number | null = null,
  greeted: () => void = nothing,
  left: Handover | null = null,
  unseen = isHidden(),
): Promise<{ net: GameSession; snap: SessionSnapshot }> {
  const net = new GameSession(token, watch);
  net.onGreeted = greeted;
  net.unseen = unseen;
  /** This page can't go on with the city that the device has kept: as long as that is there, no start would succeed. */
  const withoutIt = async (): ReturnType<typeof connect> => {
    net.close();
    forgetCity();
    const next = await connect(token, watch, greeted);
    next.net.undone = missedPlay(left?.alone);
    return next;
  };
  try {
    if (left) {
      carryOn(net, left);
      addOrders(net);
    }
  } catch {
    return withoutIt();
  }
  try {
    return { net, snap: await net.begin() };
  } catch (error) {
    const { message } = error as Error;
    if (left && message === FAULT) return withoutIt();
    net.close();
    if (!unseen || message !== 'elsewhere') throw error;
    // He plays at another page: this one begins once he comes to it.
    if (isHidden()) await nextLook();
    // Another tab may have left its city on the device meanwhile.
    return connect(token, watch, greeted, watch === null ? keptCity() : null, false);
  }
}

/** Goes on with what the page before has left, and doesn't wait for the server. */
export function resume(left: Handover): { net: GameSession; snap: SessionSnapshot } {
  const net = new GameSession(credentials.token, null);
  carryOn(net, left);
  listen(net);
  net.open();
  const { root: state, at, k } = net;
  return { net, snap: { state, now: net.serverNow(), at, k } };
}

/** So many ticks see most of what happens in a city's first moments. */
const PRACTICE = 20;

/** Lets the city of nobody live for a second: what a page has done before it does several times faster. */
export function* practise(): Generator<void> {
  const city = newCity(1);
  for (let tick = 0; tick < PRACTICE; tick++) {
    setEffects(false);
    gameTick(city, tick, true);
    setEffects(true);
    yield;
  }
}

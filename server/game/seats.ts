import { CALL_MS } from '../../src/core/spans';
import { answerTo, type Hello, isNewest, readHello } from './hello';
import { dismiss, type Link, type Message, send, sendFrame } from './links';
import type { Orders } from './orders';
import { nextEp, type Town, wakeJob } from './towns';
import { admit, look, type TownDesk } from './watching';

/** Who plays a city: one device at a time. Who gives way to whom, and whose city counts: `docs/pageandserver.md`. */

/**
 * How long a page has to send its city and leave. Longer if it has only just connected: it may have an hour of play to send. Once a
 * message has begun to come in, that may be its city on a slow line: then gaps may last for `late`, and all of it for `most`.
 */
const FAREWELL_MS = { usual: 1000, late: 5000, most: 60_000 } as const;
const JUST_COME_MS = 15_000;

export interface SeatDesk extends TownDesk {
  readonly orders: Orders;
  /** Every connection. */
  readonly present: ReadonlySet<Link>;
  /** Tells a lord who has come how all his affairs stand. */
  greet(link: Link): void;
}

/** From here on this connection is the one that plays the city. */
function seat({ towns, orders, greet }: SeatDesk, town: Town, link: Link, ev: number): void {
  town.writer = link;
  link.seated = Date.now();
  // That page only has a new line, or is the next one of its tab: he is still there.
  if (town.player === link.page) link.came = Math.max(link.came, town.came);
  town.came = link.came;
  town.player = link.page;
  town.lang = link.lang;
  town.open = true;
  for (const e of towns.pending(town, ev)) orders.send(town, e);
  greet(link);
}

/** A save of this page is stored: it has played, unlike one that is thrown away while the city loads. */
export function notePlay(town: Town, { page, seated }: Link): void {
  if (town.seats.at(-1)?.page === page) return;
  const now = Date.now();
  town.seats = [...town.seats.filter(({ at }) => at > now - CALL_MS), { page, at: seated }];
}

/** Ends the play on another device, which sends its city once more and leaves by itself. */
async function dislodge({ writer }: Town): Promise<void> {
  if (!writer) return;
  const left = new Promise((done) => writer.ws.once('close', done));
  send(writer, { t: 'bye', why: 'elsewhere' });
  const since = Date.now();
  let late: NodeJS.Timeout | undefined;
  const watch = (patience: number): void => {
    const { bytesRead } = writer.socket;
    const look = (): void => {
      if (writer.socket.bytesRead === bytesRead || Date.now() - since > FAREWELL_MS.most) writer.ws.terminate();
      else watch(FAREWELL_MS.usual);
    };
    late = setTimeout(look, bytesRead > writer.taken ? FAREWELL_MS.late : patience);
  };
  watch(FAREWELL_MS[since - writer.seated < JUST_COME_MS ? 'late' : 'usual']);
  await left;
  clearTimeout(late);
}

/** Whether anybody is left at its other end: a dead line ends here. */
function isThere({ ws }: Link): Promise<boolean> {
  const late = setTimeout(() => ws.terminate(), FAREWELL_MS.late);
  return new Promise<boolean>((tell) => {
    ws.once('pong', () => tell(true));
    ws.once('close', () => tell(false));
    ws.ping();
  }).finally(() => clearTimeout(late));
}

/** Gives a connection the stored city to play, whatever its page has. `whole`: that contains the one of its device. */
export async function enter(desk: SeatDesk, town: Town, link: Link, whole = false): Promise<void> {
  const { towns, orders, rules, present } = desk;
  // He has gone again while others had their turn.
  if (!present.has(link)) return;
  const row = towns.stored(town.id);
  const fresh = !row || row.fresh === 1;
  const signs = { ...(fresh && { fresh }), ...(whole && { whole }) };
  const frame = { k: 0, ...signs, done: towns.unheard(town) };
  town.lang = link.lang;
  // What the server had ordered before his last order is done before that again: he may have spent what it brought.
  const known = town.commands.at(-1)?.ev ?? 0;
  const events = towns.pending(town, 0).filter(({ n }) => n <= known);
  const woken = await rules.ask(link.lang, { ...wakeJob(town, row, nextEp(town), frame), events });
  // Nobody came to take it: the time away stays to be credited.
  if (!present.has(link)) return;
  if (town.writer && town.writer !== link) dismiss(town.writer, 'elsewhere');
  towns.enter(town, woken, fresh);
  orders.tellStored(town);
  town.relay = Math.max(Date.now(), town.relay + 1);
  town.last = 0;
  sendFrame(link, woken.frame);
  seat(desk, town, link, woken.ev);
  for (const watcher of town.watchers) look(desk, town, watcher);
}

/** Lets a page go on with the city that it has. */
function goOn(desk: SeatDesk, town: Town, link: Link, ev: number): void {
  // That is its own old line.
  town.writer?.ws.terminate();
  send(link, { t: 'live', now: Date.now(), ep: town.ep });
  seat(desk, town, link, ev);
}

/** Waits for the page that must leave first, or for a sign of life. */
async function makeWay(town: Town, hello: Hello): Promise<void> {
  const answer = answerTo(town, hello);
  if (answer === 'test' && town.writer) hello.twin = await isThere(town.writer);
  if (answer !== 'replace') return;
  await dislodge(town);
  // That page may come back meanwhile by a new line, though he hasn't: it gives way once more.
  if (hello.lord === 'unsure') hello.lord = 'here';
}

/** A lord comes to play. */
export async function welcome(desk: SeatDesk, link: Link, message: Message): Promise<void> {
  if (link.greeted) return;
  link.greeted = true;
  const town = desk.towns.get(link.account.id);
  const hello = readHello(message);
  link.page = hello.page;
  if (hello.lord === 'here') link.came = hello.at;
  for (let again = true; again; ) {
    // Not in the city's turn: the last save of the page that leaves needs that.
    await makeWay(town, hello);
    again = false;
    await admit(town, link, async () => {
      // A connection that has ended meanwhile would hold the city for ever: its end isn't heard a second time.
      if (!desk.present.has(link)) return;
      const answer = answerTo(town, hello);
      if (answer === 'bring') desk.towns.bring(town);
      if (answer === 'live' || answer === 'bring') goOn(desk, town, link, hello.ev);
      else if (answer === 'stored') await enter(desk, town, link, isNewest(town, hello));
      else if (answer === 'elsewhere') dismiss(link, answer);
      else again = true;
    });
  }
}

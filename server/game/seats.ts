import { CALL_MS } from '../../src/core/spans';
import { dismiss, type Link, type Message, send, sendFrame } from './links';
import type { Orders } from './orders';
import { aloneFor, nextEp, type Town, wakeJob } from './towns';
import { admit, look, type TownDesk } from './watching';

/** Who plays a city: one device at a time. Who gives way to whom, and whose city counts: `docs/pageandserver.md`. */

/**
 * How long a page has to send its city and leave. Longer if it has only just connected: it may have an hour of play to send. And as long
 * as something comes in, since that may be its city on a slow line, with gaps up to `late`; but never longer than `most`.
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
    late = setTimeout(() => {
      if (writer.socket.bytesRead === bytesRead || Date.now() - since > FAREWELL_MS.most) writer.ws.terminate();
      else watch(FAREWELL_MS.late);
    }, patience);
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

/**
 * Whether the stored city is still the one that a page got with the `ep` `own`. Another page may play on with a copy that its device had
 * kept, but it hasn't saved that yet.
 */
const isNewest = ({ ep, brought }: Town, own: unknown): boolean =>
  typeof own === 'number' && own >= (brought || ep) && own <= ep;

/** Lets a page go on with the city that it has. Only the first page may: others may have the same city. */
function take(desk: SeatDesk, town: Town, link: Link, ev: number): void {
  desk.towns.bring(town);
  send(link, { t: 'live', now: Date.now(), ep: town.ep });
  seat(desk, town, link, ev);
}

/** A connection of a page that holds the city already. `lord`: he is `back` at it, or `gone` from it; otherwise it has found its line by itself. */
async function comeBack(desk: SeatDesk, town: Town, link: Link, hello: Message): Promise<void> {
  const { ep, ev, lord } = hello;
  // A connection that has ended meanwhile would hold the city for ever: its end isn't heard a second time.
  if (!desk.present.has(link)) return;
  const before = town.writer;
  const known = typeof ev === 'number' && ev >= 0 ? ev : 0;
  // A city that has had orders which this server never gave has come from another store.
  if (ep !== town.ep || known > town.ev) {
    // Its line may have died while the server's city was on its way to it.
    if (before?.page === link.page && !(await isThere(before))) return comeBack(desk, town, link, hello);
    // Whoever looks at a page plays there; one that finds its line again by itself takes the city only from a page out of sight.
    const yields = lord === 'back' || (lord !== 'gone' && !town.open);
    if (before && yields) void replace(desk, town, link, () => comeBack(desk, town, link, hello));
    else if (before) dismiss(link, 'elsewhere');
    // Another page has gone on with this very city, and ended before it could save.
    else if (isNewest(town, ep) && known <= town.ev) take(desk, town, link, known);
    // It has nothing to bring, and would only be in the way of the one he plays at.
    else if (lord === 'gone' && (town.player ? town.player !== link.page : town.open)) dismiss(link, 'elsewhere');
    else await enter(desk, town, link);
    return;
  }
  if (before && before !== link) before.ws.terminate();
  send(link, { t: 'live', now: Date.now() });
  seat(desk, town, link, known);
}

/**
 * A page begins with the city that its device has kept while there was no line. It counts if nobody has had it since, and only
 * once: the page that has left it there may still be open.
 */
async function goOn(desk: SeatDesk, town: Town, link: Link, { ep, ev, kept }: Message): Promise<void> {
  if (!desk.present.has(link)) return;
  const newest = isNewest(town, ep) && typeof ev === 'number' && ev <= town.ev;
  // The page before had saved it, and only the answer was lost.
  if (!newest || Number(kept) <= town.at) return enter(desk, town, link, newest);
  if (town.writer && town.writer !== link) dismiss(town.writer, 'elsewhere');
  take(desk, town, link, Math.max(0, ev));
}

/** Whoever plays the city sends it once more before another page has it. */
async function replace(
  desk: SeatDesk,
  town: Town,
  link: Link,
  work: () => Promise<void>,
  lord?: unknown,
): Promise<void> {
  // A page that begins out of sight takes the city from none that he looks at.
  if (lord === 'gone' && town.writer && town.open) return dismiss(link, 'elsewhere');
  await dislodge(town);
  return admit(town, link, async () => {
    // Meanwhile another page may have found its line again and brought an hour of play: it gives way in the same manner.
    if (town.writer && desk.present.has(link)) void replace(desk, town, link, work, lord);
    else await work();
  });
}

/** A lord comes to play. */
export async function welcome(desk: SeatDesk, link: Link, message: Message): Promise<void> {
  if (link.greeted) return;
  link.greeted = true;
  const town = desk.towns.get(link.account.id);
  link.page = typeof message.pg === 'string' ? message.pg.slice(0, 40) : '';
  const kept = typeof message.kept === 'number';
  const holds = message.live === true && !kept;
  // He may be playing on without a line, and a page that begins out of sight would take his city from him.
  if (!holds && !kept && message.lord === 'gone' && aloneFor(town) > 0) return dismiss(link, 'elsewhere');
  const work = (): Promise<void> =>
    holds ? comeBack(desk, town, link, message) : kept ? goOn(desk, town, link, message) : enter(desk, town, link);
  return holds ? admit(town, link, work) : replace(desk, town, link, work, message.lord);
}

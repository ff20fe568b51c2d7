import { setTimeout as wait } from 'node:timers/promises';
import { MINUTE_MS } from '../../src/core/spans';
import { cleanCopy } from '../../src/game/saves/clean';
import { BOUNDS, measure, type Size, UNSAVED } from '../bounds';
import { type Link, type Message, send, sendFrame } from './links';
import type { ReadJob, ReadSave } from './rules/jobs';
import { enter, notePlay, type SeatDesk } from './seats';
import type { Town } from './towns';
import { inTurn } from './watching';

/** What comes from the page that plays a city: its lord's orders, and saves. */

/** More commands than this between two saves are a broken client's. */
const COMMANDS_MAX = 1000;
const COMMAND = /^[A-Za-z]\w{0,39}$/;
/** Orders that change nothing but what is hidden from guests. */
const UNSEEN: readonly unknown[] = ['kkSet', 'kkPlan', 'pvpTeam', 'pvpTac'];
/** A city that takes long to read rests for a multiple of that, so that it can't take the threads from the others. */
const HEAVY = { from: 250, rest: 4, most: 10_000 } as const;
/** Nor can one whose saves are no good, by sending many of them. */
const REFUSED_MS = 1000;
/** A city that is further ahead than this has lived by a clock that was set, and not by the server's. */
const AHEAD_MS = MINUTE_MS;

interface IntakeDesk extends SeatDesk {
  /** The newest save of each connection, until it is read. */
  readonly unread: WeakMap<Link, Uint8Array>;
  readonly closing: AbortSignal;
}

/** They are kept until a save contains them, and go along with each question to the city. */
function hasRoom({ commands }: Town, { bytes, lists }: Size): boolean {
  const all = (of: (size: Size) => number): number => commands.reduce((sum, { size }) => sum + of(size), 0);
  return all((size) => size.bytes) + bytes <= UNSAVED.bytes && all((size) => size.lists) + lists <= UNSAVED.lists;
}

export function takeCommand(
  { towns }: Pick<IntakeDesk, 'towns'>,
  town: Town,
  link: Link,
  { k, w, c, a }: Message,
): void {
  const sound = Number.isSafeInteger(k) && (w === 0 || w === 1) && typeof c === 'string' && COMMAND.test(c);
  if (town.writer !== link || !sound || !Array.isArray(a) || town.commands.length >= COMMANDS_MAX) return;
  const own = k as number;
  // A page that comes back tells its last orders once more.
  if (own <= (town.commands.at(-1)?.k ?? 0)) return;
  const size = measure(Buffer.from(JSON.stringify(a)), BOUNDS.order);
  if (!size || !hasRoom(town, size)) return;
  const order = { w, c, a: cleanCopy(a) as unknown[] };
  towns.obey(town, { k: own, ...order, time: Date.now(), pg: link.page, ev: town.ev, size });
  town.last = Math.max(town.last, own);
  if (UNSEEN.includes(c)) return;
  for (const watcher of town.watchers) send(watcher, { t: 'cmd', k: town.relay + own, ...order });
}

/** A server that stops cuts it short. */
const rest = (closing: AbortSignal, ms: number): Promise<void> =>
  wait(ms, undefined, { ref: false, signal: closing }).catch(() => {});

function forward(town: Town, { forward: whole, added }: ReadSave): void {
  for (const watcher of town.watchers) {
    const isNext = watcher.adds && watcher.shown === town.shown;
    const frame = (isNext && added) || whole;
    if (frame) sendFrame(watcher, frame);
    watcher.shown = whole;
  }
  town.shown = whole;
}

/** Stores the newest save of a connection; those that it has overtaken are never read. */
async function keep(desk: IntakeDesk, town: Town, link: Link): Promise<void> {
  const { towns, rules, orders, unread, closing } = desk;
  let start = 0;
  const save = await rules.askLater(link.lang, (): ReadJob | null => {
    const bytes = unread.get(link);
    unread.delete(link);
    start = Date.now();
    return bytes
      ? {
          job: 'read',
          save: bytes,
          last: link.last,
          relay: town.watchers.size ? town.relay : null,
          shown: town.shown,
          sold: towns.sold(town.id),
        }
      : null;
  });
  const took = Date.now() - start;
  // A city that has been given to somebody else meanwhile, or an older save that was overtaken.
  if (!save || save.ep !== town.ep || save.no < town.no) return;
  if (save.ev > town.ev) throw new Error(`a save with the server's order ${save.ev}, and ${town.ev} was the last`);
  if (save.at > Date.now() + AHEAD_MS) {
    if (town.writer === link) await enter(desk, town, link);
    return rest(closing, REFUSED_MS);
  }
  if (save.no > town.no) towns.keep(town, save);
  notePlay(town, link);
  link.last = save.same ? { no: save.no, state: save.state } : null;
  for (const [n] of link.sent) if (n <= save.ev) link.sent.delete(n);
  orders.tellStored(town);
  send(link, { t: 'saved', no: save.no, known: save.same });
  forward(town, save);
  if (took > HEAVY.from) await rest(closing, Math.min(HEAVY.most, took * HEAVY.rest));
}

export function takeSave(desk: IntakeDesk, link: Link, save: Uint8Array): void {
  const waits = desk.unread.has(link);
  desk.unread.set(link, save);
  const town = desk.towns.get(link.account.id);
  if (waits) return;
  void inTurn(town, () =>
    keep(desk, town, link).catch(async (error) => {
      desk.orders.unsaved(town, link, error);
      await rest(desk.closing, REFUSED_MS);
      throw error;
    }),
  );
}

import { setTimeout as wait } from 'node:timers/promises';
import { dayKey } from '../../../src/core/calendar';
import { GOOD_BY_ID } from '../../../src/core/tables/goods';
import { amounts } from '../../../src/game/orders/args';
import { FRIEND_GOLD_CAP, FRIEND_GOLD_TAKEN, type SentItems } from '../../../src/game/town/newage';
import { GOODS_A_DAY, PRESENTS_A_DAY } from '../../../src/net/records/friends';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account } from '../../http';
import { statements } from '../../statements';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { Caravans } from './caravans';
import type { Ties } from './ties';

/** Gold and finds that one lord gives another out of his own city. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS presents (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    sender INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* May be gone before it arrives: then it comes back. */
    receiver INTEGER NOT NULL,
    day TEXT NOT NULL,
    /* 1 from the New Realm, by caravan. */
    w INTEGER NOT NULL,
    gold INTEGER NOT NULL,
    goods TEXT NOT NULL,
    /* Number of the order that takes it out of the city; 0 once that is done. */
    n INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS presents_sent ON presents (sender, day);
  CREATE INDEX IF NOT EXISTS presents_taken ON presents (receiver, day);
`;
const KINDS_MAX = 20;
/** So long a present waits for the one before. Then its lord's page asks again, unless he has thought better of it. */
const TURN_MS = 3000;

interface Present {
  readonly id: number;
  readonly sender: number;
  readonly receiver: number;
  readonly w: 0 | 1;
  readonly gold: number;
  readonly goods: string;
  readonly n: number;
}

interface Wish {
  readonly w?: unknown;
  readonly gold?: unknown;
  readonly goods?: unknown;
}

export interface Presents {
  /** Takes a present out of the sender's city, after the one before, and sends it on; a code when it may not. */
  send(sender: Account, receiver: number, wish: Wish): Promise<DoneOr<'friends'>>;
  /** Milliseconds that a caravan needs from one lord to another; nothing without a road. */
  roadMs(sender: number, receiver: number): number;
  /** Gold sent today, at home and in the New Realm. */
  sentToday(account: number): readonly [number, number];
}

/** At most what was asked for, whatever the city says. */
function within(asked: SentItems, { gold, goods }: SentItems): SentItems {
  const kept = Object.entries(asked.goods).map(([id, n]) => [id, Math.min(n, Math.floor(goods[id] ?? 0))] as const);
  return {
    gold: Math.min(asked.gold, Math.floor(gold)),
    goods: Object.fromEntries(kept.filter(([, n]) => n > 0)),
  };
}

const isEmpty = ({ gold, goods }: SentItems): boolean => gold <= 0 && Object.keys(goods).length === 0;

interface PresentStore {
  /** Its number; nothing is known of the order to the city yet. */
  add(sender: number, receiver: number, day: string, w: 0 | 1, gold: number, goods: string): number;
  number(n: number, id: number): void;
  /** What the city has really given; false when that was settled before. */
  keep(gold: number, goods: string, id: number): boolean;
  isOpen(sender: number): boolean;
  open(): Present[];
  /** How many one lord has sent another on a day, not by caravan. */
  between(sender: number, receiver: number, day: string): number;
  /** Of a day, by who gave and by who got it. */
  readonly ofDay: Record<'sender' | 'receiver', (account: number, day: string) => Sent[]>;
}

type Sent = Pick<Present, 'w' | 'gold' | 'goods'>;

interface PresentDesk {
  readonly play: Play;
  readonly gifts: Gifts;
  readonly caravans: Caravans;
  readonly ties: Ties;
  readonly presents: PresentStore;
  /** By sender the present that is leaving his city. */
  readonly leaving: Map<number, Promise<void>>;
}

function openStore(db: Database): PresentStore {
  db.exec(SCHEMA);
  const { change, insert, any, all, number } = statements(db);
  return {
    add: insert('INSERT INTO presents (sender, receiver, day, w, gold, goods, n) VALUES (?, ?, ?, ?, ?, ?, -1)'),
    number: change('UPDATE presents SET n = ? WHERE id = ?'),
    keep: change('UPDATE presents SET n = 0, gold = ?, goods = ? WHERE id = ? AND n <> 0'),
    isOpen: any('SELECT 1 FROM presents WHERE sender = ? AND n <> 0'),
    open: all<Present>('SELECT * FROM presents WHERE n <> 0'),
    between: number(
      `SELECT count(*) FROM presents
       WHERE sender = ? AND receiver = ? AND day = ? AND w = 0 AND (gold > 0 OR goods <> '{}')`,
    ),
    ofDay: {
      sender: all<Sent>('SELECT w, gold, goods FROM presents WHERE sender = ? AND day = ?'),
      receiver: all<Sent>('SELECT w, gold, goods FROM presents WHERE receiver = ? AND day = ?'),
    },
  };
}

const nameOf = ({ play }: PresentDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';

/** What a lord has given or got today. */
function soFar({ presents }: PresentDesk, role: 'sender' | 'receiver', account: number) {
  const gold: [number, number] = [0, 0];
  const goods = new Map<string, number>();
  for (const row of presents.ofDay[role](account, dayKey(Date.now()))) {
    gold[row.w] += row.gold;
    for (const [id, n] of Object.entries(JSON.parse(row.goods) as Record<string, number>))
      goods.set(id, (goods.get(id) ?? 0) + n);
  }
  return { gold, goods };
}

function refusal(
  desk: PresentDesk,
  sender: number,
  receiver: number,
  w: 0 | 1,
  { gold, goods }: SentItems,
): DoneOr<'friends'> {
  const { play, presents, caravans } = desk;
  // His page asks again.
  if (!play.present(sender) || presents.isOpen(sender)) return 'offline';
  if (w === 1 && !play.towns.card(sender)?.realm) return 'norealm';
  if (!play.towns.card(receiver)) return 'nouser';
  if (w === 1 && !play.towns.card(receiver)?.realm) return 'theirrealm';
  if (w === 0 && presents.between(sender, receiver, dayKey(Date.now())) >= PRESENTS_A_DAY) return 'pair';
  if (isEmpty({ gold, goods })) return 'empty';
  const [mine, theirs] = [soFar(desk, 'sender', sender), soFar(desk, 'receiver', receiver)];
  if (mine.gold[w] + gold > FRIEND_GOLD_CAP[w]) return 'sendcap';
  if (theirs.gold[w] + gold > FRIEND_GOLD_TAKEN[w]) return 'theirgift';
  const over = Object.entries(goods).some(
    ([id, n]) => Math.max(mine.goods.get(id) ?? 0, theirs.goods.get(id) ?? 0) + n > GOODS_A_DAY,
  );
  if (over) return 'goodscap';
  return w === 1 ? caravans.refusal(sender, receiver) : '';
}

/** What the city has really given goes on; it is in one place at every moment. */
async function carry(desk: PresentDesk, { id, sender, receiver, w, gold, goods, n }: Present): Promise<void> {
  const { play, gifts, caravans, ties, presents } = desk;
  const answer = await play.sureOf(sender, '_fsend', n);
  const asked = { gold, goods: JSON.parse(goods) as Record<string, number> };
  const sent = typeof answer === 'object' && answer ? within(asked, answer) : { gold: 0, goods: {} };
  play.together(() => {
    if (!presents.keep(sent.gold, JSON.stringify(sent.goods), id) || isEmpty(sent)) return;
    if (w === 1 && caravans.depart(id, sender, receiver, sent)) return;
    const there = play.accounts.byId(receiver) !== undefined && !ties.blocks(receiver, sender);
    const load = { coin: sent.gold, goods: sent.goods };
    if (there) gifts.give(receiver, `present:${id}`, load, { from: nameOf(desk, sender) });
    else gifts.give(sender, `returned:${id}`, load, { w });
  });
}

function carrySoon(desk: PresentDesk, present: Present): void {
  const { play, leaving } = desk;
  const { id, sender } = present;
  const way = play.insist(`The present ${id}`, () => carry(desk, present));
  leaving.set(sender, way);
  void way.then(() => leaving.get(sender) === way && leaving.delete(sender));
}

function send(desk: PresentDesk, sender: number, receiver: number, wish: Wish): DoneOr<'friends'> {
  const { play, caravans, presents } = desk;
  const w = wish.w === 1 ? 1 : 0;
  const gold = Number.isSafeInteger(wish.gold) ? Math.max(0, wish.gold as number) : 0;
  const goods = amounts(wish.goods, GOOD_BY_ID, KINDS_MAX);
  const err = refusal(desk, sender, receiver, w, { gold, goods });
  if (err) return err;
  const line = JSON.stringify(goods);
  const present = play.together((): Present => {
    const id = presents.add(sender, receiver, dayKey(Date.now()), w, gold, line);
    const name = nameOf(desk, receiver);
    const road = w === 1 ? caravans.roadMs(sender, receiver) : undefined;
    const n = play.order(sender, w, '_fsend', { id, gold, goods, to: name, name, road });
    presents.number(n, id);
    return { id, sender, receiver, w, gold, goods: line, n };
  });
  carrySoon(desk, present);
  return '';
}

export function openPresents(db: Database, needs: Omit<PresentDesk, 'presents' | 'leaving'>): Presents {
  const desk: PresentDesk = { ...needs, presents: openStore(db), leaving: new Map() };
  // What was under way when the server stopped.
  for (const present of desk.presents.open()) carrySoon(desk, present);
  return {
    roadMs: desk.caravans.roadMs,
    sentToday: (account) => soFar(desk, 'sender', account).gold,
    async send({ id }, receiver, wish) {
      await Promise.race([desk.leaving.get(id), wait(TURN_MS, undefined, { ref: false })]);
      return send(desk, id, receiver, wish);
    },
  };
}

import { championOf, FACE_SLOTS, faceText } from '../../src/core/face';
import type { Lang } from '../../src/core/language';
import { WEEK_MS } from '../../src/core/spans';
import type { ServerOrder } from '../../src/game/orders/serverorders';
import type { Database } from '../database';
import { statements } from '../statements';
import { attempt } from './faults';
import type { Link } from './links';

import type { CityCard, LooseCommand, ReadSave, SoldHero, WakeJob, Woken } from './rules/jobs';

/** Every lord's city as the server holds it: the last save on disk, and who is connected to it. */

/** One city. Its record here lives as long as the server. */
export interface Town {
  readonly id: number;
  /** Up to when the stored city has been simulated. */
  at: number;
  /** Rises whenever the server gives the city to another client: saves of the one before no longer count. */
  ep: number;
  /** Number of the last server event. */
  ev: number;
  /** Number of the last save of this `ep`. */
  no: number;
  /** The connection that plays the city. */
  writer: Link | null;
  readonly watchers: Set<Link>;
  /** Commands that no save contains yet. */
  commands: LooseCommand[];
  /** Added to the player's command numbers, which start anew with each page, so that they rise for the watchers. */
  relay: number;
  /** What the calendar said last, by command. */
  readonly told: Map<string, string>;
  /** Whatever changes the stored city waits for its turn. */
  turn: Promise<void>;
  /** The language that its lord played in last: his log is written in it. */
  lang: Lang;
  /** When the last connection that played it ended, at the latest when the server started: its lord may come back. */
  left: number;
  /** Those who wait for its answer to a server event, by number. */
  readonly waiting: Map<number, readonly Waiter[]>;
}

interface Waiter {
  /** Only a stored answer counts for him. */
  readonly sure: boolean;
  /** By the server's own clock. */
  readonly since: number;
  tell(answer: unknown): void;
}

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS cities (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    state BLOB NOT NULL,
    at INTEGER NOT NULL,
    ep INTEGER NOT NULL,
    ev INTEGER NOT NULL,
    fresh INTEGER NOT NULL,
    off TEXT,
    lang TEXT NOT NULL DEFAULT 'en',
    /* What others may know of it, as JSON. */
    card TEXT
  );
  CREATE TABLE IF NOT EXISTS events (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    w INTEGER NOT NULL,
    c TEXT NOT NULL,
    a TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* The city's answer, once a stored save contains the event. */
    r TEXT,
    PRIMARY KEY (account, n)
  );
  /* Heroes who have left for another lord, and the order that sent them away. */
  CREATE TABLE IF NOT EXISTS sold_heroes (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    w INTEGER NOT NULL,
    hid INTEGER NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, w, hid)
  ) WITHOUT ROWID;
`;
/** Answered events are kept for whoever still asks for their result. */
const ANSWERED_LIFE_MS = WEEK_MS;

interface CityRow {
  readonly state: Uint8Array;
  readonly at: number;
  readonly ep: number;
  readonly ev: number;
  readonly fresh: number;
  readonly off: string | null;
  readonly lang: Lang;
}

interface CardRow {
  readonly id: number;
  readonly name: string;
  readonly card: string;
}

/** What cards lack that were written before these fields were. */
const LATER_FIELDS = {
  ...{
    sky: null,
    mech: 0,
    court: 0,
    wonders: 0,
    moon: { n: -1, kills: 0 },
    cube: null,
    sales: [],
    rich: false,
    lands: null,
    champ: [],
  },
  deeds: {
    ...{ kills: 0, bosses: 0, missions: 0, lairs: 0, earned: 0, bazaar: 0 },
    ...{ built: 0, levels: 0, runes: 0, gear: 0 },
  },
  daily: { day: '', streak: 0, login: false, chest: false, week: '' },
} as const;

/** A lord's city as the others see it. */
export interface Neighbour extends CityCard {
  readonly id: number;
  readonly name: string;
}

/** What other lords see of him; whoever has no city of his own gets a face by his number. */
export function faceOf(card: Neighbour | null, id: number): string {
  if (!card) return strangerFace(id);
  const { hall, looks, champ = [] } = card;
  const [cls = '', skin, sex] = champ;
  return faceText({ hall, looks: FACE_SLOTS.map((slot) => looks[slot] ?? ''), champion: championOf(cls, skin, sex) });
}

const STRANGER_KEEPS = ['classic', 'azure', 'verdant', 'amethyst', 'sandstone', 'rose'] as const;
const STRANGER_CLASSES = ['warrior', 'ranger', 'mage', 'rogue', 'priest', 'tank', 'berserker', 'bard'] as const;

/** The same each time. */
function strangerFace(id: number): string {
  let n = Math.imul(id ^ 0x5bd1e995, 0x9e3779b1);
  n = Math.imul(n ^ (n >>> 15), 0x85ebca6b) >>> 1;
  const one = (list: readonly string[], shift: number): string => list[(n >>> shift) % list.length] ?? '';
  return faceText({
    hall: 3 + ((n >>> 3) % 6),
    looks: [`keep.${one(STRANGER_KEEPS, 7)}`, '', '', ''],
    champion: championOf(one(STRANGER_CLASSES, 11), '', n & 1 ? 'f' : 'm'),
  });
}

/** What a lord has made of his city between two saves of one sitting. */
export interface Played {
  readonly before: Neighbour;
  readonly now: Neighbour;
  readonly seconds: number;
}

export interface Towns {
  get(id: number): Town;
  /** Null when the lord has never entered it. */
  stored(id: number): CityRow | null;
  /** Stores a city that the server has woken for a client. */
  enter(town: Town, woken: Woken, fresh: boolean): void;
  /** Stores a city that has answered while nobody played it. */
  settle(town: Town, woken: Woken): void;
  /** Stores a save with the answers to server events that it carries. */
  keep(town: Town, save: ReadSave): void;
  order(town: Town, w: 0 | 1, c: string, a: readonly unknown[]): ServerOrder;
  /** What a city has answered to an event, as JSON: null before it has, nothing for an event that isn't known. */
  answerTo(town: Town, n: number): string | null | undefined;
  /** Events that no stored save contains, in the order of their numbers. */
  pending(town: Town, after: number): ServerOrder[];
  /** Every city that has been entered. */
  cards(): Neighbour[];
  card(id: number): Neighbour | null;
  /** Called whenever a save of a lord who plays is stored, in the same transaction. */
  readonly onKept: ((played: Played) => void)[];
  /** From the order `n` on a city has no such hero any more. */
  giveAway(account: number, w: 0 | 1, hero: number, n: number): void;
  sold(account: number): SoldHero[];
  all(): Iterable<Town>;
  forget(id: number): void;
}

/** A store from before these columns gets them. */
function addColumns(db: Database): void {
  const known = statements(db).any("SELECT 1 FROM pragma_table_info('cities') WHERE name = ?");
  for (const [name, kind] of [
    ['lang', "TEXT NOT NULL DEFAULT 'en'"],
    ['card', 'TEXT'],
  ])
    if (!known(name)) db.exec(`ALTER TABLE cities ADD COLUMN ${name} ${kind}`);
}

/** What the rules need to wake the stored city. */
export const wakeJob = (town: Town, row: CityRow | null, ep: number, frame: WakeJob['frame']): WakeJob => ({
  job: 'wake',
  state: row?.state ?? null,
  at: row?.at ?? 0,
  ep,
  off: row?.off ?? null,
  commands: town.commands,
  events: [],
  frame,
});

interface Cards {
  one(id: number): Neighbour | null;
  all(): Neighbour[];
  forget(id: number): void;
}

/** The whole world is compared again and again: each card is read only once, and all of them when first asked for. */
function openCards(db: Database): Cards {
  const select = `SELECT id, name, card FROM cities JOIN accounts ON id = account WHERE card IS NOT NULL`;
  const { one, all } = statements(db);
  const row = one<CardRow>(`${select} AND id = ?`);
  const rows = all<CardRow>(select);
  const known = new Map<number, { readonly text: string; readonly card: Neighbour }>();
  let complete = false;
  function read({ id, name, card: text }: CardRow): Neighbour {
    const before = known.get(id);
    if (before?.text === text) return before.card;
    const card = { ...LATER_FIELDS, ...(JSON.parse(text) as CityCard), id, name };
    known.set(id, { text, card });
    return card;
  }
  return {
    one(id) {
      const found = row(id);
      return found ? read(found) : null;
    },
    all() {
      if (!complete) for (const one of rows()) read(one);
      complete = true;
      return [...known.values()].map(({ card }) => card);
    },
    forget: (id) => void known.delete(id),
  };
}

/** `together` is one transaction of the store whose orders go out after it. */
export function openTowns(db: Database, together: (work: () => void) => void): Towns {
  db.exec(SCHEMA);
  addColumns(db);
  const { change, one, all, number } = statements(db);
  change('DELETE FROM events WHERE r IS NOT NULL AND time < ?')(Date.now() - ANSWERED_LIFE_MS);
  const select = one<CityRow>('SELECT state, at, ep, ev, fresh, off, lang FROM cities WHERE account = ?');
  const lastEvent = number('SELECT max(n) FROM events WHERE account = ?');
  const towns = new Map<number, Town>();
  const start = Date.now();
  const stored = (id: number): CityRow | null => select(id) ?? null;

  function newTown(id: number): Town {
    const row = stored(id);
    return {
      id,
      at: row?.at ?? 0,
      ep: row?.ep ?? 0,
      ev: Math.max(row?.ev ?? 0, lastEvent(id)),
      no: 0,
      writer: null,
      watchers: new Set(),
      commands: [],
      relay: Date.now(),
      told: new Map(),
      turn: Promise.resolve(),
      lang: row?.lang ?? 'en',
      left: start,
      waiting: new Map(),
    };
  }

  const put = change(
    `INSERT INTO cities (account, state, at, ep, ev, fresh, off, lang, card) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (account) DO UPDATE SET state = excluded.state, at = excluded.at, ep = excluded.ep, ev = excluded.ev,
       fresh = excluded.fresh, off = excluded.off, lang = excluded.lang, card = excluded.card`,
  );
  const update = change(
    'UPDATE cities SET state = ?, at = ?, ev = ?, fresh = 0, off = NULL, card = ? WHERE account = ?',
  );
  const answer = change('UPDATE events SET r = ? WHERE account = ? AND n = ? AND r IS NULL');
  const answerRest = change("UPDATE events SET r = 'null' WHERE account = ? AND n <= ? AND r IS NULL");
  const addEvent = change('INSERT INTO events (account, n, w, c, a, time) VALUES (?, ?, ?, ?, ?, ?)');
  const answerOf = one<{ r: string | null }>('SELECT r FROM events WHERE account = ? AND n = ?');
  const unanswered = all<Omit<ServerOrder, 'a'> & { a: string }>(
    'SELECT n, w, c, a FROM events WHERE account = ? AND n > ? AND r IS NULL ORDER BY n',
  );
  const sold = all<{ w: number; hid: number; n: number }>('SELECT w, hid, n FROM sold_heroes WHERE account = ?');

  const cards = openCards(db);
  const onKept: ((played: Played) => void)[] = [];

  function enter(town: Town, woken: Woken, fresh: boolean): void {
    const ev = Math.max(town.ev, woken.ev);
    const shown = JSON.stringify(woken.card);
    put(town.id, Buffer.from(woken.state), woken.at, town.ep + 1, ev, fresh ? 1 : 0, woken.off, town.lang, shown);
    Object.assign(town, { at: woken.at, ep: town.ep + 1, ev, no: 0, commands: [] });
    cards.one(town.id);
  }

  return {
    get(id) {
      const town = towns.get(id) ?? newTown(id);
      towns.set(id, town);
      return town;
    },
    stored,
    enter,
    settle: (town, woken) =>
      db.transaction(() => {
        enter(town, woken, false);
        for (const [n, r] of woken.res) answer(JSON.stringify(r), town.id, n);
      })(),
    keep: (town, save) => {
      const at = Math.min(Date.now(), Math.max(town.at, save.at));
      const ev = Math.max(town.ev, save.ev);
      const before = cards.one(town.id);
      const seconds = (at - town.at) / 1000;
      together(() => {
        update(Buffer.from(save.state), at, ev, JSON.stringify(save.card), town.id);
        for (const [n, r] of save.res) if (n <= save.ev) answer(JSON.stringify(r), town.id, n);
        answerRest(town.id, save.ev);
        const now = cards.one(town.id);
        if (before && now) for (const hear of onKept) attempt('A save', () => hear({ before, now, seconds }));
      });
      const commands = town.commands.filter(({ k }) => k > save.k);
      // Those who heard of the save may have given orders since.
      Object.assign(town, { at, ev: Math.max(town.ev, ev), no: save.no, commands });
    },
    order(town, w, c, a) {
      const n = town.ev + 1;
      addEvent(town.id, n, w, c, JSON.stringify(a), Date.now());
      town.ev = n;
      return { n, w, c, a };
    },
    answerTo: (town, n) => answerOf(town.id, n)?.r,
    pending: (town, after) =>
      unanswered(town.id, after).map((order) => ({ ...order, a: JSON.parse(order.a) as unknown[] })),
    cards: cards.all,
    card: cards.one,
    onKept,
    giveAway: change('INSERT OR REPLACE INTO sold_heroes (account, w, hid, n) VALUES (?, ?, ?, ?)'),
    sold: (id) => sold(id).map(({ w, hid, n }) => [w, hid, n]),
    all: () => towns.values(),
    forget(id) {
      towns.delete(id);
      cards.forget(id);
    },
  };
}

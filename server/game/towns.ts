import { championOf, FACE_SLOTS, faceText } from '../../src/core/face';
import type { Lang } from '../../src/core/language';
import { AWAY_MS, DAY_MS, HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import type { ServerOrder } from '../../src/game/orders/serverorders';
import type { Database } from '../database';
import { statements } from '../statements';
import { type CityRow, type CityStore, type DoneOrder, openCityStore } from './citystore';
import { attempt } from './faults';
import type { Link } from './links';
import type { Orders } from './orders';
import type { CityCard, LooseCommand, ReadSave, SoldHero, WakeJob, Woken } from './rules/jobs';

/**
 * Every lord's city as the server holds it: the last save on disk, and who is connected to it. What `ep`, `ev` and the others are for:
 * `docs/pageandserver.md`.
 */

/** One city. Its record here lives as long as the server. */
export interface Town {
  readonly id: number;
  /** Up to when the stored city has been simulated. */
  at: number;
  /** Rises whenever the server gives the city to another client: saves of the one before no longer count. */
  ep: number;
  /** Number of the server's last order to it. */
  ev: number;
  /** Number of the last save of this `ep`. */
  no: number;
  /** The `ep` of the stored city while pages go on with it from their device and no save has come; otherwise 0. */
  brought: number;
  /** Its lord has it before him, or had when his line broke: he may play on without one, and bring the city along. */
  open: boolean;
  /** The connection that plays the city. */
  writer: Link | null;
  /** The page that has played it last, empty since the server started. */
  player: string;
  /** When its lord came to that page, as in `Link`. */
  came: number;
  /** The pages that have played it, and since when, as long as orders of others may still come. */
  seats: readonly { readonly page: string; readonly at: number }[];
  readonly watchers: Set<Link>;
  /** The last save that they got, whole. */
  shown: Uint8Array | null;
  /** Its lord's orders that no save contains yet. The store has them, too. */
  commands: LooseCommand[];
  /** Added to the numbers of these orders, which start anew with each page, so that they rise for the watchers. */
  relay: number;
  /** The last of those numbers, whether a save contains that order by now or not. */
  last: number;
  /** Whatever changes the stored city waits for its turn. */
  turn: Promise<void>;
  /** When the server started. */
  readonly start: number;
  /** The language that its lord played in last: his log is written in it. */
  lang: Lang;
  /** When the last connection that played it ended, at the latest when the server started: its lord may come back. */
  left: number;
  /** Those who wait for its answer to an order of the server, by number. */
  readonly waiting: Map<number, readonly Waiter[]>;
}

interface Waiter {
  /** Only a stored answer counts for him. */
  readonly sure: boolean;
  /** By the server's own clock. */
  readonly since: number;
  tell(answer: unknown): void;
}

interface CardRow {
  readonly id: number;
  readonly name: string;
  readonly card: string;
}

/** For so long an order isn't given again that a city has refused, or has carried out though its last save doesn't show it yet. */
const AGAIN_MS = { refused: HOUR_MS, done: MINUTE_MS } as const;

/** What cards lack that were written before these fields were. */
const LATER_FIELDS = {
  sky: null,
  squad: 0,
  party: [],
  host: 1,
  home: 0,
  mech: 0,
  court: 0,
  wonders: 0,
  moon: { n: -1, kills: 0 },
  cube: null,
  sales: [],
  rich: false,
  lands: null,
  champ: [],
  known: {},
  // Ages weren't noted then: he hasn't just begun a new one.
  age: Number.POSITIVE_INFINITY,
  deeds: {
    kills: 0,
    bosses: 0,
    missions: 0,
    lairs: 0,
    earned: 0,
    bazaar: 0,
    built: 0,
    levels: 0,
    runes: 0,
    gear: 0,
  },
  daily: { day: '', streak: 0, login: false, chest: false, week: '' },
} as const;

/** A lord's city as the others see it. */
export interface Neighbour extends CityCard {
  readonly id: number;
  readonly name: string;
}

/** How many of these lords have a city in the New Realm. */
export const realmsOf = ({ card }: Pick<Towns, 'card'>, lords: readonly number[]): number =>
  lords.filter((id) => card(id)?.realm).length;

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

/** What a minute of his cities earns: what he has earned in both is counted in such minutes. */
export const minuteOf = ({ income, lands }: Neighbour): number => Math.max(1, income + (lands?.income ?? 0));

/** What a lord has made of his city between two saves of one sitting. */
export interface Played {
  readonly before: Neighbour;
  readonly now: Neighbour;
  readonly seconds: number;
  /** When the save was made. */
  readonly at: number;
}

/** Of a longer time the page has only made a sum: a night in the background is no play. */
export const hasPlayed = ({ seconds }: Played): boolean => seconds * 1000 <= AWAY_MS;

/**
 * What a lord can have done himself in a minute; more comes from a city that was tampered with. Missions: the teams of both
 * boards may come home at once.
 */
export const PER_MINUTE = { boss: 2, mission: 8, tax: 1.5 } as const;

/** For so long after his line has broken a lord may be playing on without one. Orders that can wait don't wake his city then. */
const ALONE_MS = 3 * HOUR_MS;

/** For how long he may still be playing on without a line: 0 for whoever is there, or has looked away before. */
export const aloneFor = ({ open, writer, left }: Town): number =>
  open && !writer ? Math.max(0, Math.min(ALONE_MS, left + ALONE_MS - Date.now())) : 0;

export interface Towns {
  get(id: number): Town;
  /** Null when the lord has never entered it. */
  stored(id: number): CityRow | null;
  /** Stores a city that the server has woken for a client. */
  enter(town: Town, woken: Woken, fresh: boolean): void;
  /** Stores a city that has answered while nobody played it. */
  settle(town: Town, woken: Woken): void;
  /** Its lord goes on with the city that his device has kept. Whoever else still has that one is too late. */
  bring(town: Town): void;
  /** Stores a save with the answers to the server's orders that it carries. */
  keep(town: Town, save: ReadSave): void;
  /** Takes note of what the lord has ordered: whatever becomes of his page and of the server, his city does it. */
  obey(town: Town, command: LooseCommand): void;
  order(town: Town, w: 0 | 1, c: string, a: readonly unknown[]): ServerOrder;
  /** Orders of that name that it hasn't carried out are void. */
  takeBack(town: Town, w: 0 | 1, c: string): void;
  /** What a city has answered to an order of the server, as JSON: null before it has, nothing for an unknown number. */
  answerTo(town: Town, n: number): string | null | undefined;
  /** The server's orders that no stored save contains, in the order of their numbers. */
  pending(town: Town, after: number): ServerOrder[];
  /** The city has answered this very order so lately that it would do so again. */
  answered(town: Town, c: string, a: readonly unknown[]): boolean;
  /** The server's orders that it has carried out while nobody played it, for its lord to hear of. */
  unheard(town: Town): DoneOrder[];
  /** Every city that has been entered. */
  cards(): Neighbour[];
  card(id: number): Neighbour | null;
  /** Called whenever a save of a lord who plays is stored, in the same transaction. */
  readonly onKept: ((played: Played) => void)[];
  /**
   * Called in the transaction that stores the first city of a New Age, and once for each whose card is from before ages were
   * noted: what that says of its lord was reckoned otherwise. Its age is greater than any.
   */
  readonly onAge: ((before: Neighbour, now: Neighbour) => void)[];
  /** From the order `n` on a city has no such hero any more. */
  giveAway(account: number, w: 0 | 1, hero: number, n: number): void;
  sold(account: number): SoldHero[];
  all(): Iterable<Town>;
  forget(id: number): void;
}

/**
 * The `ep` with which the city is given away next. The first one after a start of the server lies above all that came before it: if the
 * host has put back a backup, a page that has slept since then would otherwise pass for the one that has the stored city.
 */
export const nextEp = ({ ep, start }: Pick<Town, 'ep' | 'start'>): number => Math.max(ep + 1, start);

/** What the rules need to wake the stored city. */
export function wakeJob(town: Town, row: CityRow | null, ep: number, frame: WakeJob['frame']): WakeJob {
  const now = Date.now();
  return {
    job: 'wake',
    state: row?.state ?? null,
    // The server's own clock may have been set back since.
    at: Math.min(row?.at ?? 0, now),
    now,
    ep,
    off: row?.off ?? null,
    commands: town.commands,
    events: [],
    frame,
  };
}

interface Cards {
  one(id: number): Neighbour | null;
  all(): Neighbour[];
  /** It is being written: the store has the right one, whether the transaction holds or not. */
  written(id: number): void;
  forget(id: number): void;
}

/** The whole world is compared again and again: each card is read once after it was written, and all when first asked for. */
function openCards(db: Database): Cards {
  const select = `SELECT id, name, card FROM cities JOIN accounts ON id = account WHERE card IS NOT NULL`;
  const ask = statements(db);
  const row = ask.one<CardRow>(`${select} AND id = ?`);
  const rows = ask.all<CardRow>(select);
  const known = new Map<number, { readonly text: string; readonly card: Neighbour }>();
  const doubtful = new Set<number>();
  let complete = false;
  function read({ id, name, card: text }: CardRow): Neighbour {
    const before = known.get(id);
    if (before?.text === text) return before.card;
    const card = { ...LATER_FIELDS, ...(JSON.parse(text) as CityCard), id, name };
    known.set(id, { text, card });
    return card;
  }
  function one(id: number): Neighbour | null {
    const before = known.get(id);
    if (before && !doubtful.has(id)) return before.card;
    const found = row(id);
    if (!db.inTransaction) doubtful.delete(id);
    if (found) return read(found);
    // His first city was never stored after all.
    known.delete(id);
    return null;
  }
  return {
    one,
    all() {
      if (!complete) for (const each of rows()) read(each);
      complete = true;
      for (const id of doubtful) one(id);
      return [...known.values()].map(({ card }) => card);
    },
    written: (id) => void doubtful.add(id),
    forget: (id) => void known.delete(id),
  };
}

/** One transaction of the store whose orders go out after it, and a part of it that may fail by itself. */
type TownOrders = Pick<Orders, 'together' | 'apart'>;

interface Registry extends TownOrders {
  readonly store: CityStore;
  readonly cards: Cards;
  readonly towns: Map<number, Town>;
  /** When the server started. */
  readonly start: number;
  readonly onKept: Towns['onKept'];
  readonly onAge: Towns['onAge'];
}

function townOf({ store, towns, start }: Registry, id: number): Town {
  const known = towns.get(id);
  if (known) return known;
  const row = store.city(id);
  const town: Town = {
    id,
    at: row?.at ?? 0,
    // Whoever founds a city under the name of an earlier lord isn't taken for him.
    ep: row?.ep ?? Date.now(),
    ev: Math.max(row?.ev ?? 0, store.lastEvent(id)),
    no: 0,
    brought: row?.brought ?? 0,
    // It has no report of an absence: a page has saved it last, and may still have it.
    open: row?.off === null && start - row.at < DAY_MS,
    writer: null,
    player: '',
    came: 0,
    seats: [],
    watchers: new Set(),
    shown: null,
    commands: row ? store.loose(id, row.ep) : [],
    relay: Date.now(),
    last: 0,
    turn: Promise.resolve(),
    start,
    lang: row?.lang ?? 'en',
    left: start,
    waiting: new Map(),
  };
  towns.set(id, town);
  return town;
}

function hearOfAge({ cards, onAge, apart }: Registry, id: number, before: Neighbour | null): void {
  const now = cards.one(id);
  if (!before || !now || now.age === before.age) return;
  for (const hear of onAge) apart(`The age of ${id}`, () => hear(before, now));
}

function enter(registry: Registry, town: Town, woken: Woken, fresh: boolean): void {
  const { store, cards, together } = registry;
  const { state, at, off, res } = woken;
  const before = cards.one(town.id);
  const [ep, ev] = [nextEp(town), Math.max(town.ev, woken.ev)];
  const row = { state: Buffer.from(state), at, ep, ev, fresh: fresh ? 1 : 0, off, lang: town.lang };
  cards.written(town.id);
  together(() => {
    store.put({ ...row, account: town.id, card: JSON.stringify(woken.card) });
    store.dropLoose(town.id, Number.MAX_SAFE_INTEGER);
    for (const [n, answer] of res) store.answer(town.id, n, answer);
    hearOfAge(registry, town.id, before);
  });
  Object.assign(town, { at, ep, ev, no: 0, brought: 0, open: false, commands: [] });
}

function keep(registry: Registry, town: Town, save: ReadSave): void {
  const { store, cards, onKept, together, apart } = registry;
  const { id } = town;
  const at = Math.min(Date.now(), Math.max(town.at, save.at));
  const ev = Math.max(town.ev, save.ev);
  const before = cards.one(id);
  const seconds = (at - town.at) / 1000;
  cards.written(id);
  together(() => {
    store.keep({
      account: id,
      state: Buffer.from(save.state),
      at,
      ev,
      heard: save.ev,
      card: JSON.stringify(save.card),
    });
    store.dropLoose(id, save.k);
    for (const [n, answer] of save.res) if (n <= save.ev) store.answer(id, n, answer);
    store.answerRest(id, save.ev);
    const now = cards.one(id);
    if (before && now) for (const hear of onKept) apart(`A save of ${id}`, () => hear({ before, now, seconds, at }));
    hearOfAge(registry, id, before);
  });
  const commands = town.commands.filter(({ k }) => k > save.k);
  // Those who heard of the save may have given orders since.
  Object.assign(town, { at, ev: Math.max(town.ev, ev), no: save.no, brought: 0, commands });
}

export function openTowns(db: Database, orders: TownOrders): Towns {
  const store = openCityStore(db);
  const cards = openCards(db);
  const registry: Registry = { store, cards, towns: new Map(), start: Date.now(), onKept: [], onAge: [], ...orders };
  const { towns, onKept, onAge } = registry;
  return {
    get: (id) => townOf(registry, id),
    stored: store.city,
    enter: (...woken) => enter(registry, ...woken),
    settle: (town, woken) => enter(registry, town, woken, false),
    bring(town) {
      const brought = town.brought || town.ep;
      const ep = nextEp(town);
      store.bring(town.id, ep, brought);
      Object.assign(town, { ep, no: 0, brought, commands: [] });
    },
    keep: (town, save) => keep(registry, town, save),
    obey(town, command) {
      town.commands.push(command);
      // On a full disk his page still has it.
      attempt(`An order of ${town.id}`, () => store.addLoose(town.id, town.ep, command));
    },
    order(town, w, c, a) {
      const order = { n: town.ev + 1, w, c, a };
      store.addEvent(town.id, order);
      town.ev = order.n;
      return order;
    },
    takeBack: ({ id }, w, c) => store.takeBack(id, w, c),
    answerTo: ({ id }, n) => store.answerTo(id, n),
    pending: ({ id }, after) => store.pending(id, after),
    answered({ id }, c, a) {
      const now = Date.now();
      return store.answered(id, c, JSON.stringify(a), now - AGAIN_MS.refused, now - AGAIN_MS.done);
    },
    unheard: ({ id }) => store.unheard(id),
    cards: cards.all,
    card: cards.one,
    onKept,
    onAge,
    giveAway: store.giveAway,
    sold: store.sold,
    all: () => towns.values(),
    forget(id) {
      towns.delete(id);
      cards.forget(id);
    },
  };
}

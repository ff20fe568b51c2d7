import { steadyIn } from '../../src/core/formulas/income';
import { CITY_RADII } from '../../src/core/map/layout';
import { buildingLevel, citiesOf, hallLevel, isRealm } from '../../src/core/state/city';
import type { City, IncomeRecord } from '../../src/core/types/city';
import { setEffects, viewEvents } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { follow } from './follower';
import { keepCalendar, TICKS_A_MINUTE } from './life';
import { give, order } from './lord';

/** One long sitting of a lord who follows the golden button, and what his treasury saw of it. */

/** They look at a city so often, in ticks. */
const LOOK_TICKS = 400;
const CALENDAR_TICKS = 20 * TICKS_A_MINUTE;

/** What became of a city since its lord sat down. */
export interface Account {
  readonly city: City;
  /** Minute in which something was reached first. */
  readonly reached: Map<string, number>;
  readonly start: number;
  book: IncomeRecord;
  spent: number;
  /** Of it, wages, upkeep and what the Steward buys. */
  dues: number;
  /** What taxes and trade brought, without prizes and gifts. Great purchases count for what they had brought a minute before. */
  earned: number;
  readonly great: number;
  /** Of `dues`, for buildings and wages. */
  upkeep: number;
  /** All that stands in the books. */
  booked: number;
  /** Gold that the thieves took at the wall, and what others took in the streets. */
  thieves: number;
  looted: number;
  /** Minutes in which there was something to press. */
  readonly busy: Set<number>;
}

const bookedIn = ({ tax, shop, service }: IncomeRecord): number => tax + shop + service;

const openAccount = (city: City): Account => ({
  city,
  reached: new Map(),
  start: city.treasury,
  book: city.income,
  spent: -city.income.spent,
  dues: 0,
  earned: -steadyIn(city.income),
  great: city.great ?? 0,
  upkeep: -city.income.upkeep,
  booked: -bookedIn(city.income),
  thieves: 0,
  looted: 0,
  busy: new Set(),
});

/** A minute's book is closed once the next one is open. */
function readBook(account: Account, last = false): void {
  const { book, city } = account;
  if (book === city.income && !last) return;
  account.spent += book.spent;
  account.earned += steadyIn(book) + (last ? 0 : account.great);
  account.upkeep += book.upkeep;
  account.booked += bookedIn(book);
  account.dues += book.upkeep + (book.dues ?? 0);
  account.book = city.income;
}

/** All that came in, whoever took or got it afterwards. */
export const cameIn = ({ city, start, spent, thieves, looted }: Account): number =>
  city.treasury - start + spent + thieves + looted;
/** What a lord would have had to spend, if nobody had robbed him. */
export const gained = (account: Account): number => cameIn(account) - account.dues;

/** The same without prizes, which come once. Upkeep takes its part of whatever comes in: of a prize, too. */
export const usuallyGained = ({ earned, dues, upkeep, booked }: Account): number =>
  earned - (dues - upkeep) - (upkeep * earned) / Math.max(1, booked);

function hearThieves(accounts: readonly Account[]): void {
  for (const event of viewEvents) {
    if (event.t !== 'coin' || event.kind !== 'steal') continue;
    const account = accounts.find(({ city }) => isRealm(city) === (event.realm ?? false));
    if (!account) continue;
    if (Math.hypot(event.x, event.z) > CITY_RADII.wallR) account.thieves += event.amount;
    else account.looted += event.amount;
  }
  viewEvents.length = 0;
}

const KINDS = ['tavern', 'academy', 'guild'] as const;

function noteReached({ city, reached }: Account, minute: number): void {
  const note = (what: string): unknown => reached.has(what) || reached.set(what, minute);
  for (const kind of KINDS) if (buildingLevel(city, kind) > 0) note(kind);
  for (let level = 2; level <= hallLevel(city); level++) note(`castle ${level}`);
}

/** A lord with two cities looks at the new one most of the time. */
const watched = (root: City, look: number): City => (root.realm && look % 5 > 0 ? root.realm : root);

/**
 * Gives an account of each city, the home's first. `press` says whether the lord found something to press; `from` is the
 * minute since the founding.
 */
export function sit(root: City, minutes: number, { press = follow, from = 0 } = {}): Account[] {
  setEffects(true);
  const accounts = citiesOf(root).map(openAccount);
  for (let i = 0; i < minutes * TICKS_A_MINUTE; i++) {
    if (i % CALENDAR_TICKS === 0) keepCalendar(root, from + i / TICKS_A_MINUTE);
    if (i % LOOK_TICKS === 0) {
      const city = watched(root, i / LOOK_TICKS);
      give(root, root, order('setActive', isRealm(city) ? 1 : 0), () => {});
      const account = accounts.find((one) => one.city === city);
      if (press(root, city, () => {})) account?.busy.add(Math.floor(i / TICKS_A_MINUTE));
    }
    gameTick(root, i);
    hearThieves(accounts);
    for (const account of accounts) {
      readBook(account);
      if (i % LOOK_TICKS === 0) noteReached(account, i / TICKS_A_MINUTE);
    }
  }
  for (const account of accounts) readBook(account, true);
  return accounts;
}

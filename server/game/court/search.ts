import { randomInt } from 'node:crypto';
import { MINUTE_MS } from '../../../src/core/spans';
import type { CourtDefence } from '../../../src/core/types/siege';
import { scoutedLayout, siegeLoot } from '../../../src/game/court/court';
import type { CourtFind } from '../../../src/net/records/court';
import type { DoneOr, RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { allowed } from '../attempts';
import { answerOrNull } from '../faults';
import type { Play } from '../play';
import { agreed } from '../price';
import { REALM_LORDS } from '../realmlords';
import type { Ties } from '../social/ties';
import type { Neighbour } from '../towns';
import type { War } from '../war/war';
import type { DeclaredSieges } from './declared';
import type { CourtLords } from './lords';
import type { Sieges } from './sieges';
import type { StoredCourt } from './stored';

/** Whom a lord finds when he looks for a court to besiege: a rival, bandits, or the one on whom he takes revenge. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_finds (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL UNIQUE REFERENCES accounts ON DELETE CASCADE,
    /* 0 for bandits, whose court stands beside it as JSON. */
    foe INTEGER NOT NULL,
    name TEXT NOT NULL,
    defence TEXT,
    most INTEGER NOT NULL,
    /* The siege that is to be avenged. */
    rev INTEGER NOT NULL,
    until INTEGER NOT NULL,
    /* What the lord was told. */
    told TEXT NOT NULL
  );
`;
const FIND_MS = 5 * MINUTE_MS;
/** Whoever presses in the last second still has to load the battle. */
const SET_OUT_MS = MINUTE_MS;
/** How far apart rivals may be. */
const RATING_GAP = 250;
const STRENGTH_GAP = 2;
const NEAREST = 5;
/** Every so many searches find bandits even where rivals are to be had. */
const BANDITS_EACH = 4;
const BANDIT_STRENGTH = 0.9;
/** Minutes of income in a bandit's stone, and what can be taken of it; after so many a day their stones are empty. */
const BANDIT = { open: 30, most: 15, daily: 5 } as const;
/** Each trial is two sieges' work for the thread that judges all of them: who only searches on and on goes without. */
const TRIALS = { most: 10, within: MINUTE_MS } as const;

interface Find {
  readonly id: number;
  readonly foe: number;
  readonly name: string;
  readonly defence: string | null;
  readonly most: number;
  readonly rev: number;
  readonly until: number;
  readonly told: string;
}

interface Finds {
  /** Its number; a lord has one at a time. */
  note(account: number, find: Omit<Find, 'id' | 'told'>): number;
  /** Keeps what the lord was told of it. */
  tell(id: number, told: string): void;
  /** Whoever comes back to the window finds his rival still there. */
  of(account: number): Find | undefined;
  /** The same for one who sets out. */
  forSiege(account: number): Find | undefined;
  /** The one whom he can't besiege any more. */
  lapsed(account: number): Find | undefined;
  /** That one can't be besieged after all. */
  lapse(account: number): void;
  /** He wants him no more. */
  forget(account: number): void;
}

export function openFinds(db: Database): Finds {
  db.exec(SCHEMA);
  const { change, insert, one } = statements(db);
  const note = insert(
    `INSERT OR REPLACE INTO court_finds (account, foe, name, defence, most, rev, until, told)
     VALUES (@account, @foe, @name, @defence, @most, @rev, @until, '')`,
  );
  const found = one<Find>('SELECT * FROM court_finds WHERE account = ? AND until > ?');
  const lapsed = one<Find>('SELECT * FROM court_finds WHERE account = ? AND until <= ?');
  return {
    note: (account, find) => note({ ...find, account }),
    tell: change('UPDATE court_finds SET told = ?2 WHERE id = ?1'),
    of: (account) => found(account, Date.now()),
    forSiege: (account) => found(account, Date.now() - SET_OUT_MS),
    lapsed: (account) => lapsed(account, Date.now()),
    lapse: change('UPDATE court_finds SET until = 0 WHERE account = ?'),
    forget: change('DELETE FROM court_finds WHERE account = ?'),
  };
}

export interface CourtDesk {
  readonly play: Play;
  readonly war: Pick<War, 'shielded' | 'tellLord' | 'unshield'>;
  readonly ties: Ties;
  readonly lords: CourtLords;
  readonly sieges: Sieges;
  readonly declared: Pick<DeclaredSieges, 'awaits'>;
  readonly finds: Finds;
  nameOf(account: number): string;
}

/** What his next search costs in minutes of income, and whom the last ones found. */
export function nextSearch(
  { lords, finds }: CourtDesk,
  account: number,
  now: number,
): ReturnType<CourtLords['search']> {
  const search = lords.search(account, now);
  const lapsed = finds.lapsed(account);
  if (!lapsed || lapsed.rev) return search;
  // He has paid for that one, and may find him again, unless he was turned away there.
  const found = lapsed.until > 0 ? search.found.filter((id) => id !== lapsed.foe) : search.found;
  return { ...search, minutes: 0, found };
}

export const storedCourt = ({ play }: CourtDesk, account: number): Promise<StoredCourt | null> =>
  play.look(account, { about: 'court', now: Date.now() });

/** Why a lord can't be besieged by another now, or nothing. */
export function spared(
  { war, ties, sieges, declared }: CourtDesk,
  account: number,
  foe: number,
  court: StoredCourt | null,
  rev: number,
): DoneOr<'court'> {
  // Also one who has joined his alliance since he was found, or owes him a revenge.
  if (ties.ally(account) && ties.ally(account) === ties.ally(foe)) return 'mate';
  if (!court?.defence) return 'nokk';
  if (war.shielded(foe) || (!rev && court.spared > Date.now())) return 'shield';
  if (sieges.besieged(foe)) return 'locked';
  return declared.awaits(foe) ? 'declared' : '';
}

interface Rival {
  readonly foe: number;
  readonly name: string;
  readonly defence: CourtDefence;
  readonly open: number;
  readonly most: number;
  readonly rev: number;
}

/** Nobody pays for a search that has found an empty stone. */
const isBare = ({ most }: Rival): boolean => most < 1;

const scouted = ({ layout, terr }: CourtDefence): CourtFind['def'] => ({ layout: scoutedLayout(layout), terr });

const strengthOf = ({ dps, body }: Neighbour): number => Math.max(1, dps * body);

/** Somebody as good as he, whom he hasn't met lately. */
async function findRival(desk: CourtDesk, account: number, known: readonly number[]): Promise<Rival | null> {
  const { play, lords, ties, war, sieges } = desk;
  const own = play.towns.card(account);
  if (!own) return null;
  const rating = lords.rating(account);
  const ally = ties.ally(account);
  const gap = (id: number): number => Math.abs(lords.rating(id) - rating);
  const fits = (card: Neighbour): boolean => {
    const { id } = card;
    const times = strengthOf(card) / strengthOf(own);
    if (id === account || !card.court || known.includes(id) || (ally && ties.ally(id) === ally)) return false;
    if (times > STRENGTH_GAP || times < 1 / STRENGTH_GAP || gap(id) > RATING_GAP) return false;
    return !war.shielded(id) && !sieges.besieged(id) && !sieges.metToday(account, id);
  };
  const near = play.towns
    .cards()
    .filter(fits)
    .sort((a, b) => gap(a.id) - gap(b.id) || a.id - b.id)
    .slice(0, NEAREST);
  while (near.length > 0) {
    const [{ id: foe = 0 } = {}] = near.splice(randomInt(near.length), 1);
    const court = await answerOrNull(`The court of ${foe}`, storedCourt(desk, foe));
    if (!court?.defence || spared(desk, account, foe, court, 0)) continue;
    return { foe, name: desk.nameOf(foe), defence: court.defence, open: court.open, most: court.most, rev: 0 };
  }
  return null;
}

async function findBandits({ play, sieges }: CourtDesk, account: number): Promise<Rival | null> {
  const seed = randomInt(2 ** 31);
  const question = { about: 'bandits', now: Date.now(), seed, strength: BANDIT_STRENGTH } as const;
  const court = await play.look(account, question);
  if (!court?.defence) return null;
  const name = REALM_LORDS[seed % REALM_LORDS.length]?.name ?? '?';
  const { defence } = court;
  const income = sieges.banditsToday(account, Date.now()) < BANDIT.daily ? court.income : 0;
  return { foe: 0, name, defence, open: BANDIT.open * income, most: BANDIT.most * income, rev: 0 };
}

export async function find(
  desk: CourtDesk,
  account: number,
  avenged: unknown,
): Promise<CourtFind | { err: RefusalIn<'court'> }> {
  const { sieges, finds, nameOf } = desk;
  const own = await storedCourt(desk, account);
  if (!own?.defence) return { err: 'none' };
  if (sieges.attacking(account)) return { err: 'busy' };
  if (own.att.length === 0) return { err: 'team' };
  const now = Date.now();
  const { minutes, n, found: known } = nextSearch(desk, account, now);
  // As long as the last find stands, the next one costs what was told with it.
  const last = finds.of(account);
  const due = last ? (JSON.parse(last.told) as CourtFind).next : Math.round(minutes * own.income);
  const price = avenged === undefined ? agreed(due) : 0;
  if (typeof price === 'string') return { err: price };
  let rival: Rival | null = null;
  if (avenged !== undefined) {
    const foe = Number.isSafeInteger(avenged) ? Number(avenged) : 0;
    const rev = sieges.revengeOn(account, foe);
    if (!rev) return { err: 'rev' };
    const court = await storedCourt(desk, foe);
    const err = spared(desk, account, foe, court, rev);
    if (err || !court?.defence) return { err: err || 'nokk' };
    rival = { foe, name: nameOf(foe), defence: court.defence, open: court.open, most: court.most, rev };
  } else {
    if (price > own.treasury) return { err: 'gold' };
    const forBandits = n % BANDITS_EACH === BANDITS_EACH - 1 && sieges.banditsToday(account, now) < BANDIT.daily;
    rival = (forBandits ? null : await findRival(desk, account, known)) ?? (await findBandits(desk, account));
  }
  if (!rival) return { err: 'none' };
  const { foe, defence } = rival;
  const trial = allowed(`siege trials ${account}`, TRIALS)
    ? await answerOrNull(`A siege of ${foe}`, sieges.foretell(foe, defence, own))
    : null;
  return offer(desk, account, rival, own, { price: isBare(rival) ? 0 : price, due, trial });
}

/** Shows him whom the search has found, and takes its price. One that costs nothing makes the next, which was `due`, no dearer. */
function offer(
  desk: CourtDesk,
  account: number,
  rival: Rival,
  own: StoredCourt,
  { price, due, trial }: { readonly price: number; readonly due: number; readonly trial: CourtFind['trial'] | null },
): CourtFind {
  const { play, lords, finds } = desk;
  const { foe, name, defence, open, most, rev } = rival;
  const now = Date.now();
  return play.together(() => {
    if (price > 0) play.order(account, 1, '_kkPay', { gold: price });
    // Bandits who have nothing left make the next search no dearer.
    if (!rev && (foe || !isBare(rival))) lords.searched(account, foe, now);
    const bandits = foe ? null : JSON.stringify(defence);
    const until = now + FIND_MS;
    const id = finds.note(account, { foe, name, defence: bandits, most: Math.floor(most), rev, until });
    const told: CourtFind = {
      id,
      until,
      foe: {
        name,
        lv: defence.layout.lv,
        r: lords.rating(foe || account),
        bot: !foe,
        rev: rev > 0,
        est: { open: Math.floor(open), st: siegeLoot(Math.floor(most)) },
      },
      ...(trial && { trial }),
      next: rev || isBare(rival) ? due : Math.round(lords.search(account, now).minutes * own.income),
      def: scouted(defence),
    };
    finds.tell(id, JSON.stringify(told));
    return told;
  });
}

import { randomInt } from 'node:crypto';
import { isTrap } from '../../../src/core/tables/courtgrid';
import type { CourtDefence, CourtSetup } from '../../../src/core/types/siege';
import { topRewardGems } from '../../../src/game/online/gems';
import type { CourtFind } from '../../../src/net/records/court';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import type { Chat } from '../chat';
import { attempt, every } from '../faults';
import type { Gems } from '../gems';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import { REALM_LORDS } from '../realmlords';
import type { Ties } from '../social/ties';
import type { Neighbour } from '../towns';
import type { War } from '../war/war';
import { openBonds } from './bonds';
import { openDeclared } from './declared';
import { openCourtLords } from './lords';
import { openSieges } from './sieges';
import type { StoredCourt } from './stored';

/** Stone Sieges: finding a rival, setting out, and what the lords are told of it. */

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
const CALLS = { most: 20, within: 10_000 } as const;
const TICK_MS = 10_000;
const FIND_MS = 5 * 60_000;
/** Seconds for which the besieged can't touch his stone: planning, the battle, and a little. */
const LOCKED_S = 360;
const FLAG_MINUTES = 5;
/** How far apart rivals may be. */
const RATING_GAP = 250;
const STRENGTH_GAP = 2;
const NEAREST = 5;
/** Every so many searches find bandits even where rivals are to be had. */
const BANDITS_EACH = 4;
const BANDIT_STRENGTH = 0.9;
/** Minutes of income in a bandit's stone, and what can be taken of it; after so many a day their stones are empty. */
const BANDIT = { open: 30, most: 15, daily: 5 } as const;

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

interface Rival {
  readonly foe: number;
  readonly name: string;
  readonly defence: CourtDefence;
  readonly open: number;
  readonly most: number;
  readonly rev: number;
}

interface Court {
  readonly operations: Operations<'courtInfo' | 'courtOp' | 'courtReplay'>;
  close(): Promise<void>;
}

interface Neighbours {
  readonly war: Pick<War, 'shielded'>;
  readonly gifts: Gifts;
  readonly gems: Pick<Gems, 'earn'>;
  readonly ties: Ties;
  readonly say: Chat['say'];
}

/** As scouts see it: no traps, and nobody who hides. */
function scouted({ layout, terr }: CourtDefence): CourtFind['def'] {
  const items = layout.items.filter(({ k }) => !isTrap(k));
  const posts = layout.posts.filter(({ hide }) => hide === 0);
  return { layout: { lv: layout.lv, items, posts }, terr };
}

export function openCourt(db: Database, play: Play, { war, gifts, gems, ties, say }: Neighbours): Court {
  db.exec(SCHEMA);
  const found = db.prepare('SELECT * FROM court_finds WHERE account = ?');
  const note = db.prepare(
    `INSERT OR REPLACE INTO court_finds (account, foe, name, defence, most, rev, until, told)
     VALUES (?, ?, ?, ?, ?, ?, ?, '')`,
  );
  const noteTold = db.prepare('UPDATE court_finds SET told = ? WHERE id = ?');
  const forget = db.prepare('DELETE FROM court_finds WHERE account = ?');
  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  const hasCourt = (account: number): boolean => (play.towns.card(account)?.court ?? 0) > 0;
  const lords = openCourtLords(db);
  const bonds = openBonds(db, { ties, nameOf, hasCourt });
  const sieges = openSieges(db, { play, gifts, lords, bonds });
  /** Lords whose cities are being asked: two of their calls at once would pay twice. */
  const busy = new Set<number>();

  const stored = (account: number): Promise<StoredCourt | null> =>
    play.look(account, { about: 'court', now: Date.now() });

  /** Why a lord can't be besieged now, or nothing. */
  function spared(foe: number, court: StoredCourt | null, rev: number): string {
    if (!court?.defence) return 'nokk';
    if (war.shielded(foe) || (!rev && court.spared > Date.now())) return 'shield';
    return sieges.besieged(foe) || court.declared ? 'locked' : '';
  }

  const strengthOf = ({ dps, body }: Neighbour): number => Math.max(1, dps * body);

  /** Somebody as good as he, whom he hasn't met lately. */
  async function findRival(account: number, known: readonly number[]): Promise<Rival | null> {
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
      const court = await stored(foe);
      if (!court?.defence || spared(foe, court, 0)) continue;
      return { foe, name: nameOf(foe), defence: court.defence, open: court.open, most: court.most, rev: 0 };
    }
    return null;
  }

  async function findBandits(account: number): Promise<Rival | null> {
    const seed = randomInt(2 ** 31);
    const question = { about: 'bandits', now: Date.now(), seed, strength: BANDIT_STRENGTH } as const;
    const court = await play.look(account, question);
    if (!court?.defence) return null;
    const name = REALM_LORDS[seed % REALM_LORDS.length]?.name ?? '?';
    const { defence } = court;
    const income = sieges.banditsToday(account, Date.now()) < BANDIT.daily ? court.income : 0;
    return { foe: 0, name, defence, open: BANDIT.open * income, most: BANDIT.most * income, rev: 0 };
  }

  async function find(account: number, avenged: unknown): Promise<CourtFind | { err: string }> {
    const own = await stored(account);
    if (!own?.defence) return { err: 'none' };
    if (sieges.attacking(account)) return { err: 'busy' };
    if (own.att.length === 0) return { err: 'team' };
    const now = Date.now();
    const { minutes, n, found: known } = lords.search(account, now);
    const price = avenged === undefined ? Math.round(minutes * own.income) : 0;
    let rival: Rival | null = null;
    if (avenged !== undefined) {
      const foe = Number.isSafeInteger(avenged) ? Number(avenged) : 0;
      const rev = sieges.revengeOn(account, foe);
      if (!rev) return { err: 'rev' };
      const court = await stored(foe);
      const err = spared(foe, court, rev);
      if (err || !court?.defence) return { err: err || 'nokk' };
      rival = { foe, name: nameOf(foe), defence: court.defence, open: court.open, most: court.most, rev };
    } else {
      if (price > own.treasury) return { err: 'gold' };
      const forBandits = n % BANDITS_EACH === BANDITS_EACH - 1;
      rival = (forBandits ? null : await findRival(account, known)) ?? (await findBandits(account));
    }
    if (!rival) return { err: 'none' };
    return offer(account, rival, own, price);
  }

  /** Shows him whom the search has found, and takes its price. */
  function offer(account: number, rival: Rival, own: StoredCourt, price: number): CourtFind {
    const { foe, name, defence, open, most, rev } = rival;
    const now = Date.now();
    return play.together(() => {
      if (price > 0) play.order(account, 1, '_kkPay', { gold: price });
      if (!rev) lords.searched(account, foe, now);
      const bandits = foe ? null : JSON.stringify(defence);
      const { lastInsertRowid } = note.run(account, foe, name, bandits, Math.floor(most), rev, now + FIND_MS);
      const told: CourtFind = {
        id: Number(lastInsertRowid),
        foe: {
          ...{ name, lv: defence.layout.lv, r: lords.rating(foe || account), bot: !foe, rev: rev > 0 },
          est: { open: Math.floor(open), st: Math.floor(most) },
        },
        next: Math.round(lords.search(account, now).minutes * own.income),
        def: scouted(defence),
      };
      noteTold.run(JSON.stringify(told), told.id);
      return told;
    });
  }

  async function go(account: number, id: unknown): Promise<{ su: CourtSetup; flagCost: number } | { err: string }> {
    const target = found.get(account) as Find | undefined;
    if (!target || target.id !== id || target.until < Date.now()) return { err: 'bad' };
    if (sieges.attacking(account)) return { err: 'busy' };
    const own = await stored(account);
    if (!own || own.att.length === 0) return { err: 'team' };
    const { foe, name, rev } = target;
    const court = foe ? await stored(foe) : null;
    const err = foe ? spared(foe, court, rev) : '';
    if (err) return { err };
    const defence = foe ? court?.defence : (JSON.parse(target.defence ?? 'null') as CourtDefence | null);
    if (!defence) return { err: 'nokk' };
    const { att, eng, ref, income } = own;
    const su: CourtSetup = {
      ...{ ...defence, att, eng, attRef: ref, seed: randomInt(2 ** 32), bond: foe ? bonds.on(foe).length : 0 },
      ...{ grp: att.map(() => 0), pri: att.map(() => 'tower' as const) },
    };
    const flagCost = Math.round(FLAG_MINUTES * income);
    const pot = court ?? { open: (JSON.parse(target.told) as CourtFind).foe.est.open, most: target.most };
    // Between two answers of a city somebody else may have been quicker.
    if (foe && sieges.besieged(foe)) return { err: 'locked' };
    play.together(() => {
      sieges.begin(target.id, account, { foe, name, pot, flagCost }, su, rev);
      lords.marched(
        account,
        att.map((hero) => hero.id),
      );
      if (foe) play.order(foe, 1, '_kkLock', { seconds: LOCKED_S });
      forget.run(account);
    });
    return { su, flagCost };
  }

  /** One question of a lord after the other. */
  async function alone<T>(account: number, work: () => Promise<T>): Promise<T | { err: string }> {
    if (busy.has(account)) return { err: 'busy' };
    busy.add(account);
    try {
      return await work();
    } finally {
      busy.delete(account);
    }
  }

  /** Whoever comes back to the window finds his rival still there. */
  function stillFound(account: number): Find | undefined {
    const last = found.get(account) as Find | undefined;
    return last && last.until > Date.now() ? last : undefined;
  }

  type CourtCall = (who: Account, args: Args<'courtOp'>) => ReturnType<Operation<'courtOp'>>;

  const bondAnswer = (account: number, err: string) => (err ? { err } : { bond: bonds.of(account) });
  const calls: Readonly<Record<string, CourtCall>> = {
    find: ({ id }, { next, foe }) => {
      const last = next === undefined && foe === undefined ? stillFound(id) : undefined;
      return last ? (JSON.parse(last.told) as CourtFind) : alone(id, () => find(id, foe));
    },
    cancel: ({ id }) => {
      forget.run(id);
      return {};
    },
    go: ({ id }, args) => alone(id, () => go(id, args.id)),
    end: ({ id }, { id: siege, evs, grp, pri }) => sieges.end(id, siege, evs, grp, pri),
    bond: ({ id }, { to }) => bondAnswer(id, bonds.bind(id, Number(to))),
    unbond: ({ id }, { to }) => bondAnswer(id, bonds.cut(id, Number(to))),
  };

  const courtOp: Operation<'courtOp'> = (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`court ${who.id}`, CALLS)) return { err: 'busy' };
    const name = String(args.op);
    const call = Object.hasOwn(calls, name) ? calls[name] : undefined;
    return call ? call(who, args) : { err: 'bad' };
  };
  const courtInfo: Operation<'courtInfo'> = (who) => {
    if (!who) return { err: 'auth' };
    const { id } = who;
    const now = Date.now();
    const search = stillFound(id) ? 0 : lords.search(id, now).minutes;
    return { on: true, ...lords.standing(id, ties.tag, now), search, runs: sieges.runs(id), bond: bonds.of(id) };
  };
  const courtReplay: Operation<'courtReplay'> = (who, { id }) => (who ? sieges.replay(who.id, id) : { err: 'auth' });

  function payPrizes(): void {
    play.together(() => {
      for (const { account, per, lg, rank, team } of lords.turnPeriod(Date.now())) {
        play.order(account, 1, '_kkPrize', { period: per, league: lg, rank, heroes: [...team] });
        if (rank) gems.earn(account, 'kk', topRewardGems(rank), `kk:${per}`);
      }
    });
  }
  const declared = openDeclared(db, play, { war, ties, sieges, say });
  const clock = every(TICK_MS, 'Stone Sieges', () => {
    attempt('Sieges without an end', () => sieges.lapse(Date.now()));
    attempt('The prizes of the sieges', payPrizes);
    attempt('Declared sieges', () => declared.tick(Date.now()));
  });

  return {
    operations: { courtInfo, courtOp, courtReplay },
    close() {
      clearInterval(clock);
      return sieges.close();
    },
  };
}

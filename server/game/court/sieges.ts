import { randomInt } from 'node:crypto';
import { dayKey, dayTime } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { KK_HZ } from '../../../src/core/tables/courtgrid';
import { firstName } from '../../../src/core/tables/names';
import type { CourtEvent, CourtSetup } from '../../../src/core/types/siege';
import { ENGINE_REPAIR_MS } from '../../../src/game/court/court';
import { COURT_SIM } from '../../../src/game/court/siege/replay';
import type { CourtOutcome } from '../../../src/game/court/siege/types';
import type { CourtReplay, CourtResult, CourtRun } from '../../../src/net/records/court';
import type { Database } from '../../database';
import type { Gifts } from '../gifts';
import { Judge } from '../judge';
import type { Play } from '../play';
import type { Bonds } from './bonds';
import type { CourtLords } from './lords';
import { readEvents, readPlan } from './record';

/**
 * Sieges from the moment a lord sets out. He fights on his own device and sends what he ordered; here it is fought again,
 * and only that counts.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_sieges (
    /* Number of the find that led to it; below 0 for a declared one. */
    id INTEGER PRIMARY KEY,
    /* 0 for bandits, and for a lord who has left the game. */
    att INTEGER NOT NULL,
    def INTEGER NOT NULL,
    attName TEXT NOT NULL,
    defName TEXT NOT NULL,
    start INTEGER NOT NULL,
    /* Version of the simulation. */
    sim INTEGER NOT NULL,
    /* What it began with, and what was ordered in it, as JSON. */
    su TEXT NOT NULL,
    evs TEXT NOT NULL DEFAULT '[]',
    /* Gold that lay open in the stone, what the siege can bring of it at most, and the price of a bounty flag. */
    open INTEGER NOT NULL,
    most INTEGER NOT NULL,
    flagCost INTEGER NOT NULL,
    /* A declared siege; one that the beaten lord has answered. */
    declared INTEGER NOT NULL DEFAULT 0,
    avenged INTEGER NOT NULL DEFAULT 0,
    stars INTEGER NOT NULL DEFAULT 0,
    gold INTEGER NOT NULL DEFAULT 0,
    attD INTEGER NOT NULL DEFAULT 0,
    defD INTEGER NOT NULL DEFAULT 0,
    /* How a declared siege will end, as JSON, and when. */
    verdict TEXT,
    over INTEGER NOT NULL DEFAULT 0,
    /* What the attacker was answered, as JSON; null while he fights. */
    answer TEXT
  );
  CREATE INDEX IF NOT EXISTS open_sieges ON court_sieges (start) WHERE answer IS NULL;
  CREATE INDEX IF NOT EXISTS sieges_by ON court_sieges (att);
  CREATE INDEX IF NOT EXISTS sieges_of ON court_sieges (def);
`;
/** For planning, the battle, and a connection that comes and goes. */
const END_MS = 15 * MINUTE_MS;
const HURT_MS = 30 * MINUTE_MS;
const KEPT_MS = 14 * DAY_MS;
const REVENGE_MS = 48 * HOUR_MS;
const SHOWN = 20;
/** Clocks and networks are granted this much. */
const GRACE_S = 2;
/** Ratings: what a battle with lords and with bandits can change, and what each star is worth. */
const STAKE = { lord: 32, bandit: 16 } as const;
const WORTH = [0, 0.6, 0.8, 1] as const;
/** One conquest in so many brings a ley crystal. */
const LEY_ODDS = 10;

export interface SiegeRecord {
  readonly su: CourtSetup;
  readonly evs: readonly CourtEvent[];
}
export interface SiegeVerdict extends CourtOutcome {
  readonly flags: number;
  /** Heroes who went in. */
  readonly landed: readonly number[];
}

interface Row {
  readonly id: number;
  readonly att: number;
  readonly def: number;
  readonly attName: string;
  readonly defName: string;
  readonly start: number;
  readonly sim: number;
  readonly su: string;
  readonly evs: string;
  readonly open: number;
  readonly most: number;
  readonly flagCost: number;
  readonly declared: number;
  readonly avenged: number;
  readonly stars: number;
  readonly gold: number;
  readonly attD: number;
  readonly defD: number;
  readonly verdict: string | null;
  readonly answer: string | null;
}

interface Target {
  /** 0 for bandits. */
  readonly foe: number;
  readonly name: string;
  readonly pot: Pot;
  readonly flagCost: number;
}

/** Gold that lies open in a stone, and what one siege can take of it. */
interface Pot {
  readonly open: number;
  readonly most: number;
}
/** What the attackers see over the battle is what they get. */
const lootOf = ({ open, most }: Pot, drained: number): number => Math.min(most, Math.floor(open * drained));

type Refused<T> = T | { readonly err: string };

export interface Sieges {
  /** A lord sets out; `rev` is the siege that he avenges. */
  begin(id: number, account: number, target: Target, su: CourtSetup, rev: number): void;
  /** The siege in which he is, and the one that he endures. */
  attacking(account: number): boolean;
  besieged(account: number): boolean;
  /** He has besieged that lord today. */
  metToday(account: number, foe: number): boolean;
  /** How many bandits he has besieged today. */
  banditsToday(account: number, now: number): number;
  /** The siege for which he may still take revenge on a lord, 0 for none. */
  revengeOn(account: number, foe: number): number;
  end(account: number, id: unknown, evs: unknown, grp: unknown, pri: unknown): Promise<Refused<CourtResult>>;
  replay(account: number, id: unknown): Refused<CourtReplay>;
  runs(account: number): CourtRun[];
  /** Bandits besiege a lord, who can watch it; it hits his stone once it is over. */
  endure(account: number, foe: string, record: SiegeRecord, pot: Pot): Promise<void>;
  /** When bandits besieged him last, 0 for never. */
  endured(account: number): number;
  /** Sieges that nobody has brought to an end are lost. */
  lapse(now: number): void;
  close(): Promise<void>;
}

interface Desk {
  readonly play: Play;
  readonly gifts: Gifts;
  readonly lords: CourtLords;
  readonly bonds: Bonds;
}

/** Stores of an earlier version know only what a siege can bring. */
function addOpen(db: Database): void {
  if (db.prepare("SELECT 1 FROM pragma_table_info('court_sieges') WHERE name = 'open'").get()) return;
  db.exec('ALTER TABLE court_sieges ADD COLUMN open INTEGER NOT NULL DEFAULT 0');
  db.exec('UPDATE court_sieges SET open = 2 * most');
}

export function openSieges(db: Database, { play, gifts, lords, bonds }: Desk): Sieges {
  db.exec(SCHEMA);
  addOpen(db);
  const add = db.prepare(
    `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, open, most, flagCost)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  const find = db.prepare('SELECT * FROM court_sieges WHERE id = ?');
  const open = {
    att: db.prepare('SELECT 1 FROM court_sieges WHERE att = ? AND answer IS NULL'),
    def: db.prepare('SELECT 1 FROM court_sieges WHERE def = ? AND answer IS NULL'),
  };
  const met = db.prepare('SELECT max(start) AS start FROM court_sieges WHERE att = ? AND def = ?');
  const wrong = db.prepare(
    `SELECT id FROM court_sieges WHERE att = ? AND def = ? AND start > ? AND (stars > 0 OR gold > 0) AND avenged = 0
     AND declared = 0 ORDER BY id DESC LIMIT 1`,
  );
  const bandits = db.prepare('SELECT count(*) AS n FROM court_sieges WHERE att = ? AND def = 0 AND start >= ?');
  const avenge = db.prepare('UPDATE court_sieges SET avenged = 1 WHERE id = ?');
  const close = db.prepare(
    'UPDATE court_sieges SET su = ?, evs = ?, stars = ?, gold = ?, attD = ?, defD = ?, answer = ? WHERE id = ?',
  );
  const late = db.prepare('SELECT * FROM court_sieges WHERE answer IS NULL AND declared = 0 AND start < ?');
  const nextDeclared = db.prepare('SELECT min(0, coalesce(min(id), 0)) - 1 AS id FROM court_sieges');
  const declare = db.prepare(
    `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, evs, open, most, flagCost, declared, verdict, over)
     VALUES (?, 0, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0, 1, ?, ?)`,
  );
  const over = db.prepare('SELECT * FROM court_sieges WHERE answer IS NULL AND declared = 1 AND over <= ?');
  const lastDeclared = db.prepare('SELECT max(start) AS start FROM court_sieges WHERE def = ? AND declared = 1');
  const drop = db.prepare('DELETE FROM court_sieges WHERE id = ?');
  const forget = db.prepare('DELETE FROM court_sieges WHERE answer IS NOT NULL AND start < ?');
  const last = db.prepare(
    `SELECT * FROM court_sieges WHERE (att = ?1 OR def = ?1) AND answer IS NOT NULL ORDER BY start DESC LIMIT ${SHOWN}`,
  );
  const judge = new Judge<SiegeRecord, SiegeVerdict>(new URL('./courtthread.ts', import.meta.url));
  const judging = new Map<number, Promise<Refused<CourtResult>>>();
  const exists = (account: number): boolean => account > 0 && play.accounts.byId(account) !== undefined;

  const canAvenge = ({ att, start, stars, gold, avenged, declared }: Row, now: number): boolean =>
    exists(att) && !avenged && !declared && (stars > 0 || gold > 0) && start > now - REVENGE_MS;

  function changeOf({ att, def }: Row, stars: number): number {
    const own = lords.rating(att);
    const expected = 1 / (1 + 10 ** (((def ? lords.rating(def) : own) - own) / 400));
    return Math.round((def ? STAKE.lord : STAKE.bandit) * ((WORTH[stars] ?? 0) - expected));
  }

  /** What the defenders' cities hear of it. */
  function tellDefender(row: Row, verdict: SiegeVerdict, su: CourtSetup, gold: number, now: number): void {
    const { id, def, attName, defName } = row;
    const { stars, pct, guardsDown } = verdict;
    const hurt = guardsDown.flatMap((u) => su.guards[u]?.id ?? []);
    const until = now + HURT_MS;
    const hit = { foe: attName, stars, share: pct, loss: { st: gold }, hurt, until, now, battle: id };
    play.order(def, 1, '_kkHit', hit);
    if (stars > 0) return;
    for (const lord of bonds.on(def)) play.order(lord, 1, '_kkBond', { defender: defName, foe: attName });
  }

  function settle(row: Row, { su, evs }: SiegeRecord, verdict: SiegeVerdict): CourtResult {
    const { id, att, def, defName, flagCost } = row;
    const { stars, pct, hq, t, fallen, mech, back, landed, flags, engDown, guardsDown, share } = verdict;
    const now = Date.now();
    const gold = lootOf(row, share.st);
    const change = changeOf(row, stars);
    const idOf = (u: number): number => su.att[u]?.id ?? 0;
    const nameOf = (u: number): string => firstName(su.att[u]?.name ?? '?');
    const ley = stars === 3 && randomInt(LEY_ODDS) === 0 ? 1 : 0;
    return play.together(() => {
      const chest = hq && gifts.give(att, `kk:${dayKey(now)}`, { chest: 1 }, { w: 1 });
      const answer: CourtResult = {
        ...{ stars, pct, hq, t, guards: guardsDown.length, rating: change, eng: engDown },
        ...{ fallen: fallen.map(nameOf), back: back.map(nameOf) },
        loot: { gold, ...(chest && { chest: 1 }), ...(ley && { crystal: ley }) },
      };
      lords.score(att, 'att', change, stars > 0);
      play.order(att, 1, '_kkWin', {
        win: {
          ...{ foe: defName, stars, gold, ley, hurt: fallen.map(idOf), until: now + HURT_MS, crew: landed.map(idOf) },
          mech: mech.map(({ u, f }) => ({ id: idOf(u), f })),
          ...{ cost: flags * flagCost, eng: engDown, fix: now + ENGINE_REPAIR_MS },
        },
      });
      if (exists(def)) {
        lords.score(def, 'def', -change, stars === 0);
        tellDefender(row, verdict, su, gold, now);
      }
      const stored = [JSON.stringify(su), JSON.stringify(evs)];
      close.run(...stored, stars, gold, change, def ? -change : 0, JSON.stringify(answer), id);
      return answer;
    });
  }

  function settleDeclared(row: Row): void {
    const { id, def, su, evs } = row;
    const verdict = JSON.parse(row.verdict ?? '{}') as SiegeVerdict;
    const { stars, share } = verdict;
    const gold = lootOf(row, share.st);
    const change = -Math.round(STAKE.bandit * ((WORTH[stars] ?? 0) - 0.5));
    play.together(() => {
      if (exists(def)) {
        lords.score(def, 'def', change, stars === 0);
        tellDefender(row, verdict, JSON.parse(su) as CourtSetup, gold, Date.now());
      }
      close.run(su, evs, stars, gold, 0, change, '{}', id);
    });
  }

  /** Whoever runs away loses, and all his heroes come home hurt. */
  function lose(row: Row): void {
    const su = JSON.parse(row.su) as CourtSetup;
    const all = su.att.map((_, u) => u);
    settle(
      row,
      { su, evs: [] },
      {
        ...{ end: 'quit', t: 0, stars: 0, pct: 0, hq: false, fallen: all, landed: all, mech: [], back: [], flags: 0 },
        ...{ guardsDown: [], share: { st: 0, core: false }, bad: 0, breach: -1, secs: [0, 0], engDown: [] },
      },
    );
  }

  async function judged(row: Row, sent: unknown, grp: unknown, pri: unknown): Promise<Refused<CourtResult>> {
    const setup = JSON.parse(row.su) as CourtSetup;
    const plan = readPlan(grp, pri, setup.att.length);
    if (!plan) return { err: 'plan' };
    const evs = readEvents(sent);
    if (!evs) return { err: 'evs' };
    if ((evs.at(-1)?.t ?? 0) / KK_HZ > (Date.now() - row.start) / 1000 + GRACE_S) return { err: 'fast' };
    const record = { su: { ...setup, ...plan }, evs };
    const verdict = await judge.ask(record);
    return settle(row, record, verdict);
  }

  const rowOf = (id: unknown): Row | undefined =>
    Number.isSafeInteger(id) ? (find.get(id) as Row | undefined) : undefined;

  return {
    begin(id, account, { foe, name, pot, flagCost }, su, rev) {
      if (rev) avenge.run(rev);
      const names = [play.accounts.byId(account)?.name ?? '?', name];
      const gold = [Math.floor(pot.open), Math.floor(pot.most), Math.round(flagCost)];
      add.run(id, account, foe, ...names, Date.now(), COURT_SIM, JSON.stringify(su), ...gold);
    },
    attacking: (account) => open.att.get(account) !== undefined,
    besieged: (account) => open.def.get(account) !== undefined,
    metToday(account, foe) {
      const { start } = met.get(account, foe) as { start: number | null };
      return start !== null && dayKey(start) === dayKey(Date.now());
    },
    banditsToday: (account, now) => (bandits.get(account, dayTime(dayKey(now), 0)) as { n: number }).n,
    revengeOn: (account, foe) =>
      (wrong.get(foe, account, Date.now() - REVENGE_MS) as { id: number } | undefined)?.id ?? 0,

    async end(account, id, evs, grp, pri) {
      const row = rowOf(id);
      if (!row || row.att !== account) return { err: 'bad' };
      if (row.answer) return JSON.parse(row.answer) as CourtResult;
      if (Date.now() - row.start > END_MS) return { err: 'bad' };
      const asked = judging.get(row.id) ?? judged(row, evs, grp, pri).finally(() => judging.delete(row.id));
      judging.set(row.id, asked);
      return asked;
    },

    replay(account, id) {
      const row = rowOf(id);
      // A declared siege can be watched while it runs.
      if (!(row?.answer || row?.verdict) || (row.att !== account && row.def !== account)) return { err: 'gone' };
      if (row.sim !== COURT_SIM) return { err: 'old' };
      const { verdict } = row;
      const gold = row.answer || !verdict ? row.gold : lootOf(row, (JSON.parse(verdict) as SiegeVerdict).share.st);
      return { su: JSON.parse(row.su) as CourtSetup, evs: JSON.parse(row.evs) as CourtEvent[], gold };
    },

    runs(account) {
      const now = Date.now();
      return (last.all(account) as Row[]).map((row) => {
        const { id, att, def, attName, defName, declared, stars, gold, attD, defD, start } = row;
        const atk = att === account;
        return {
          ...{ id, atk, attName, defName, att, bot: !(atk ? def : att), sg: declared === 1, stars, gold },
          ...{ rev: !atk && canAvenge(row, now), d: atk ? attD : defD, at: start },
        };
      });
    },

    async endure(account, foe, record, { open: gold, most }) {
      const verdict = await judge.ask(record);
      const now = Date.now();
      const { id } = nextDeclared.get() as { id: number };
      const fought = [JSON.stringify(record.su), JSON.stringify(record.evs)];
      const told = [...fought, Math.floor(gold), Math.floor(most), JSON.stringify(verdict)];
      play.together(() => {
        const name = play.accounts.byId(account)?.name ?? '?';
        declare.run(id, account, foe, name, now, COURT_SIM, ...told, now + Math.ceil(verdict.t * 1000));
        play.order(account, 1, '_kkSg', { battle: id, foe });
      });
    },
    endured: (account) => (lastDeclared.get(account) as { start: number | null }).start ?? 0,

    lapse(now) {
      for (const row of over.all(now) as Row[]) settleDeclared(row);
      for (const row of late.all(now - END_MS) as Row[]) {
        if (judging.has(row.id)) continue;
        if (exists(row.att)) lose(row);
        else drop.run(row.id);
      }
      forget.run(now - KEPT_MS);
    },
    close: () => judge.stop(),
  };
}

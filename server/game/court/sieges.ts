import { randomInt } from 'node:crypto';
import { dayKey, dayTime } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { SIEGE_HZ } from '../../../src/core/tables/courtgrid';
import { firstName } from '../../../src/core/tables/names';
import type { CourtDefence, CourtEvent, CourtSetup } from '../../../src/core/types/siege';
import {
  courtTerrain,
  ENGINE_REPAIR_MS,
  SIEGE_HURT_MS,
  STONE_COOLDOWN,
  siegeLoot,
} from '../../../src/game/court/court';
import { autoPlan } from '../../../src/game/court/courtgen';
import { COURT_SIM } from '../../../src/game/court/siege/replay';
import type { CourtOutcome } from '../../../src/game/court/siege/types';
import type { OpAnswer } from '../../../src/net/calls';
import type { CourtFind, CourtOps, CourtReplay, CourtResult, CourtRun } from '../../../src/net/records/court';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Dues } from '../dues';
import { attempt, complain, Stopped } from '../faults';
import type { Gifts } from '../gifts';
import { Judge } from '../judge';
import { asOf, moment } from '../moment';
import type { Play } from '../play';
import { Spared } from '../spared';
import type { Bonds } from './bonds';
import type { CourtLords } from './lords';
import { readEvents, readPlan } from './record';
import { NOTHING_HELD, openSiegeStore, type SiegeStore, type StoredSiege } from './siegestore';
import type { StoredCourt } from './stored';

/**
 * Sieges from the moment a lord sets out. He fights on his own device and sends what he ordered; here it is fought again,
 * and only that counts.
 */

/** For planning, the battle, and a connection that comes and goes. */
const END_MS = 9.5 * MINUTE_MS;
/** After a stop of the server his page may still tell how it went: friends come one after the other. */
const TOLD_MS = HOUR_MS;
/** So long the besieged can't touch his stone: until the siege has been judged at the latest. Should that fail, it is locked anew. */
const LOCK_MS = 10 * MINUTE_MS;
export const LOCKED_S = LOCK_MS / 1000;
const KEPT_MS = 14 * DAY_MS;
const REVENGE_MS = 48 * HOUR_MS;
/** Clocks and networks are granted this much. */
const GRACE_S = 2;
/** Ratings: what a battle with lords and with bandits can change, and what each star is worth. */
const STAKE = { lord: 32, bandit: 16 } as const;
const WORTH = [0, 0.6, 0.8, 1] as const;
/** What a city owes after a siege, among all that cities are asked for. */
const SIEGED = 'siege';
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

interface Target {
  /** 0 for bandits. */
  readonly foe: number;
  readonly name: string;
  readonly pot: Pot;
  readonly flagCost: number;
}

/** What a lord hears who sets out. */
export type SetOut = OpAnswer<CourtOps['go']>;

/** Gold that lies open in a stone, and what one siege can take of it. */
interface Pot {
  readonly open: number;
  readonly most: number;
}
/** What the attackers see over the battle is what they get. */
const lootOf = ({ open, most }: Pot, drained: number): number => Math.min(most, Math.floor(open * drained));

type Refused<T> = T | { readonly err: RefusalIn<'court'> };

/** So many sieges tell how one would go: both won, one of them, or none. */
const TRIALS = 2;

type Squad = Pick<StoredCourt, 'att' | 'eng' | 'ref' | 'tm'>;

export interface Sieges {
  /** What a squad sets out with for the court of a lord, or of bandits: then `foe` is 0. */
  setup(foe: number, defence: CourtDefence, squad: Squad): CourtSetup;
  /** How that would go by the AI's plan. */
  foretell(foe: number, defence: CourtDefence, squad: Squad): Promise<NonNullable<CourtFind['trial']>>;
  /** A lord sets out; `rev` is the siege that he avenges. */
  begin(id: number, account: number, target: Target, su: CourtSetup, rev: number): void;
  /** What he set out with, as long as he is in that siege: the first answer may never have reached him. */
  begun(account: number, id: unknown): SetOut | null;
  /** He is in a siege; one that a stop has met and nobody has told keeps him from no other. */
  attacking(account: number): boolean;
  /** He endures one, or his stone hasn't lost yet what the last one took. */
  besieged(account: number): boolean;
  /** Somebody besieges him, or took gold from his stone so lately that it is spared. */
  spared(account: number): boolean;
  /** He has besieged that lord today. */
  metToday(account: number, foe: number): boolean;
  /** How many bandits he has besieged today. */
  banditsToday(account: number, now: number): number;
  /** The siege for which he may still take revenge on a lord, 0 for none. */
  revengeOn(account: number, foe: number): number;
  end(account: number, id: unknown, evs: unknown, grp: unknown, pri: unknown): Promise<Refused<CourtResult>>;
  /** What he has ordered so far counts, should he never bring it to its end. */
  hold(...order: Parameters<Sieges['end']>): Refused<Record<never, never>>;
  replay(account: number, id: unknown): Refused<CourtReplay>;
  runs(account: number): CourtRun[];
  /** Bandits besiege a lord, who can watch it; it hits his stone once it is over. `begun` runs in the transaction that begins it. */
  endure(account: number, foe: string, record: SiegeRecord, pot: Pot, begun: () => void): Promise<void>;
  /** When bandits besieged him last, 0 for never. */
  endured(account: number): number;
  /** Sieges that nobody has brought to an end are lost. */
  lapse(now: number): void;
  close(): Promise<void>;
}

interface Desk {
  readonly play: Play;
  readonly gifts: Gifts;
  readonly dues: Pick<Dues, 'ask' | 'open'>;
  readonly lords: CourtLords;
  readonly bonds: Bonds;
}

interface SiegeDesk extends Desk {
  readonly stored: SiegeStore;
  readonly judge: Judge<SiegeRecord, SiegeVerdict>;
  /** Sieges that are being fought again. */
  readonly judging: Map<number, Promise<Refused<CourtResult>>>;
  /** When the stone of each siege was locked last. */
  readonly locked: Map<number, number>;
  readonly spared: Spared;
}

const exists = ({ play }: SiegeDesk, account: number): boolean =>
  account > 0 && play.accounts.byId(account) !== undefined;

/** Once a day between the same two, and never for a revenge: two friends would live on it. */
function wrongOf({ stored }: SiegeDesk, account: number, foe: number): number {
  const now = Date.now();
  return stored.wrong(foe, account, now - REVENGE_MS, dayTime(dayKey(now), 0));
}

function changeOf({ lords }: SiegeDesk, { att, def }: StoredSiege, stars: number): number {
  const own = lords.rating(att);
  const expected = 1 / (1 + 10 ** (((def ? lords.rating(def) : own) - own) / 400));
  return Math.round((def ? STAKE.lord : STAKE.bandit) * ((WORTH[stars] ?? 0) - expected));
}

/** What the defenders' cities hear of it. The besieged one carries it out at once: nobody finds its stone full again. */
function tellDefender(
  { play, dues, bonds }: SiegeDesk,
  row: StoredSiege,
  verdict: SiegeVerdict,
  su: CourtSetup,
  gold: number,
  now: number,
): void {
  const { id, def, attName, defName } = row;
  const { stars, pct, guardsDown } = verdict;
  const hurt = guardsDown.flatMap((u) => su.guards[u]?.id ?? []);
  const until = now + SIEGE_HURT_MS;
  const args = { foe: attName, stars, share: pct, loss: { st: gold }, hurt, until, now, battle: id };
  void dues.ask(def, SIEGED, { battle: id }, { w: 1, name: '_kkHit', args });
  if (stars > 0) return;
  for (const account of bonds.on(def)) play.order(account, 1, '_kkBond', { defender: defName, foe: attName });
}

function settle(desk: SiegeDesk, row: StoredSiege, { su, evs }: SiegeRecord, verdict: SiegeVerdict): CourtResult {
  const { play, gifts, lords, stored } = desk;
  const { id, att, def, defName, flagCost } = row;
  const { stars, pct, hq, t, fallen, mech, back, landed, flags, engDown, guardsDown, share } = verdict;
  const now = moment();
  const gold = lootOf(row, share.st);
  const change = changeOf(desk, row, stars);
  const idOf = (u: number): number => su.att[u]?.id ?? 0;
  const nameOf = (u: number): string => firstName(su.att[u]?.name ?? '?');
  const ley = stars === 3 && randomInt(LEY_ODDS) === 0 ? 1 : 0;
  return play.together(() => {
    const chest = hq && gifts.give(att, `kk:${dayKey(now)}`, { chest: 1 }, { w: 1 });
    const answer: CourtResult = {
      stars,
      pct,
      hq,
      t,
      guards: guardsDown.length,
      rating: change,
      eng: engDown,
      fallen: fallen.map(nameOf),
      back: back.map(nameOf),
      loot: { gold: siegeLoot(gold, landed.length), ...(chest && { chest: 1 }), ...(ley && { crystal: ley }) },
    };
    lords.score(att, 'att', change, stars > 0);
    play.order(att, 1, '_kkWin', {
      win: {
        foe: defName,
        stars,
        gold,
        ley,
        crew: landed.map(idOf),
        hurt: fallen.map(idOf),
        until: now + SIEGE_HURT_MS,
        mech: mech.map(({ u, f }) => ({ id: idOf(u), f })),
        cost: flags * flagCost,
        eng: engDown,
        fix: now + ENGINE_REPAIR_MS,
        battle: id,
        rating: change,
      },
    });
    if (exists(desk, def)) {
      lords.score(def, 'def', -change, stars === 0);
      tellDefender(desk, row, verdict, su, gold, now);
    }
    const kept = { su: JSON.stringify(su), evs: JSON.stringify(evs), answer: JSON.stringify(answer) };
    stored.close(id, { ...kept, stars, gold, attD: change, defD: def ? -change : 0 });
    return answer;
  });
}

function settleDeclared(desk: SiegeDesk, row: StoredSiege): void {
  const { play, lords, stored } = desk;
  const { id, def, su, evs } = row;
  const verdict = JSON.parse(row.verdict ?? '{}') as SiegeVerdict;
  const { stars, share } = verdict;
  const gold = lootOf(row, share.st);
  const change = -Math.round(STAKE.bandit * ((WORTH[stars] ?? 0) - 0.5));
  play.together(() => {
    if (exists(desk, def)) {
      lords.score(def, 'def', change, stars === 0);
      tellDefender(desk, row, verdict, JSON.parse(su) as CourtSetup, gold, moment());
    }
    stored.close(id, { su, evs, stars, gold, attD: 0, defD: change, answer: '{}' });
  });
}

/** Whoever runs away without a word loses, and all his heroes come home hurt. */
function lose(desk: SiegeDesk, row: StoredSiege): void {
  const su = JSON.parse(row.su) as CourtSetup;
  const all = su.att.map((_, u) => u);
  settle(
    desk,
    row,
    { su, evs: [] },
    {
      end: 'quit',
      t: 0,
      stars: 0,
      pct: 0,
      hq: false,
      fallen: all,
      landed: all,
      mech: [],
      back: [],
      flags: 0,
      guardsDown: [],
      share: { st: 0, core: false },
      bad: 0,
      breach: -1,
      secs: [0, 0],
      engDown: [],
    },
  );
}

/** What a page has sent of a siege, as it can be fought again. */
function recordOf(row: StoredSiege, sent: unknown, grp: unknown, pri: unknown): Refused<SiegeRecord> {
  const setup = JSON.parse(row.su) as CourtSetup;
  // Whoever never saw his siege has planned nothing.
  const plan = grp === undefined ? setup : readPlan(grp, pri, setup.att.length);
  if (!plan) return { err: 'plan' };
  const evs = readEvents(sent);
  if (!evs) return { err: 'evs' };
  if ((evs.at(-1)?.t ?? 0) / SIEGE_HZ > (Date.now() - row.start) / 1000 + GRACE_S) return { err: 'fast' };
  return { su: { ...setup, ...plan }, evs };
}

/** Fights it again, once. */
function judged(desk: SiegeDesk, row: StoredSiege, record: SiegeRecord): Promise<Refused<CourtResult>> {
  const { judge, judging } = desk;
  const asked =
    judging.get(row.id) ??
    judge
      .ask(record)
      .then((verdict) => settle(desk, row, record, verdict))
      .finally(() => judging.delete(row.id));
  judging.set(row.id, asked);
  return asked;
}

const setupFor = (
  { bonds }: SiegeDesk,
  ...[foe, defence, { att, eng, ref }]: Parameters<Sieges['setup']>
): CourtSetup => ({
  ...defence,
  att,
  eng,
  attRef: ref,
  seed: randomInt(2 ** 32),
  bond: foe ? bonds.on(foe).length : 0,
  grp: att.map(() => 0),
  pri: att.map(() => 'tower' as const),
});

async function foretell(desk: SiegeDesk, ...about: Parameters<Sieges['setup']>): ReturnType<Sieges['foretell']> {
  let [won, fall, drained] = [0, 0, 0];
  for (let trial = 0; trial < TRIALS; trial++) {
    const su = setupFor(desk, ...about);
    const { evs, ...plan } = autoPlan(su, courtTerrain(su.terr), 'flat');
    const { stars, fallen, share } = await desk.judge.ask({ su: { ...su, ...plan }, evs });
    won += Number(stars > 0);
    fall += fallen.length / TRIALS;
    drained += share.st / TRIALS;
  }
  const odds = won === TRIALS ? 2 : won > 0 ? 1 : 0;
  const [, , { att, tm }] = about;
  return { odds, fall: Math.round(fall), drained, squad: att.map(({ id }) => id), ...(tm && { tm }) };
}

function begin(
  { play, stored }: SiegeDesk,
  ...[id, account, { foe, name, pot, flagCost }, su, rev]: Parameters<Sieges['begin']>
): void {
  const gold = { open: Math.floor(pot.open), most: Math.floor(pot.most), flagCost: Math.round(flagCost) };
  const sides = { att: account, def: foe, attName: play.accounts.byId(account)?.name ?? '?', defName: name };
  stored.add({ id, ...sides, start: Date.now(), sim: COURT_SIM, su: JSON.stringify(su), ...gold });
  if (!rev) return;
  stored.avenge(rev);
  stored.avenge(id);
}

function begun({ stored }: SiegeDesk, account: number, id: unknown): ReturnType<Sieges['begun']> {
  const row = stored.find(id);
  if (row?.att !== account || row.answer) return null;
  return {
    su: JSON.parse(row.su) as CourtSetup,
    flagCost: row.flagCost,
    est: { open: row.open, st: siegeLoot(row.most) },
  };
}

/**
 * Until when its besieger may tell how it ended after a stop of the server, 0 if none has met it. He has one hour in all, not one after
 * each stop.
 */
const toldUntil = ({ spared }: SiegeDesk, { id, over }: StoredSiege, now?: number): number =>
  over || spared.until(id, now);

/** The answer of a siege that is over stays the same, however often it is asked for. */
async function end(
  desk: SiegeDesk,
  ...[account, id, evs, grp, pri]: Parameters<Sieges['end']>
): Promise<Refused<CourtResult>> {
  const row = desk.stored.find(id);
  if (!row || row.att !== account) return { err: 'bad' };
  if (row.answer) return JSON.parse(row.answer) as CourtResult;
  const due = row.start + END_MS;
  if (Date.now() > due && !toldUntil(desk, row)) return { err: 'bad' };
  const record = recordOf(row, evs, grp, pri);
  return 'err' in record ? record : asOf(due, () => judged(desk, row, record));
}

function hold(
  { stored }: SiegeDesk,
  ...[account, id, ...sent]: Parameters<Sieges['hold']>
): ReturnType<Sieges['hold']> {
  const row = stored.find(id);
  if (!row || row.att !== account || row.answer) return { err: 'bad' };
  const record = recordOf(row, ...sent);
  if ('err' in record) return record;
  stored.hold(row.id, JSON.stringify(record.su), JSON.stringify(record.evs));
  return {};
}

/** What came to the besieger himself of the gold that the stone has lost. */
const wonBy = ({ answer, gold }: StoredSiege): number =>
  (JSON.parse(answer ?? '{}') as Partial<CourtResult>).loot?.gold ?? gold;

function replay({ stored }: SiegeDesk, account: number, id: unknown): Refused<CourtReplay> {
  const row = stored.find(id);
  // A declared siege can be watched while it runs.
  if (!(row?.answer || row?.verdict) || (row.att !== account && row.def !== account)) return { err: 'gone' };
  if (row.sim !== COURT_SIM) return { err: 'old' };
  const { verdict } = row;
  const ours = row.def === account;
  const lost = row.answer || !verdict ? row.gold : lootOf(row, (JSON.parse(verdict) as SiegeVerdict).share.st);
  const gold = ours ? lost : wonBy(row);
  return { su: JSON.parse(row.su) as CourtSetup, evs: JSON.parse(row.evs) as CourtEvent[], gold, ours };
}

function runsOf(desk: SiegeDesk, account: number): CourtRun[] {
  return desk.stored.last(account).map((row) => {
    const { id, att, def, attName, defName, declared, stars, gold, attD, defD, start } = row;
    const atk = att === account;
    const rev = !atk && exists(desk, att) && wrongOf(desk, account, att) === id;
    return {
      id,
      atk,
      attName,
      defName,
      att,
      bot: !(atk ? def : att),
      sg: declared === 1,
      stars,
      gold: atk ? wonBy(row) : gold,
      rev,
      d: atk ? attD : defD,
      at: start,
    };
  });
}

async function endure(
  { play, stored, judge }: SiegeDesk,
  ...[account, foe, record, { open: gold, most }, begun]: Parameters<Sieges['endure']>
): Promise<void> {
  const verdict = await judge.ask(record);
  const now = Date.now();
  const fought = {
    su: JSON.stringify(record.su),
    evs: JSON.stringify(record.evs),
    verdict: JSON.stringify(verdict),
  };
  const pot = { open: Math.floor(gold), most: Math.floor(most) };
  const over = now + Math.ceil(verdict.t * 1000);
  play.together(() => {
    begun();
    const names = { attName: foe, defName: play.accounts.byId(account)?.name ?? '?' };
    const id = stored.declare({ def: account, ...names, start: now, sim: COURT_SIM, ...fought, ...pot, over });
    play.order(account, 1, '_kkSg', { battle: id, foe });
  });
}

/** Nobody takes the gold out of his stone while somebody may still win it. A city unlocks it when it hears of the end. */
function lockStones({ play, stored, locked, spared }: SiegeDesk, now: number): void {
  const open = stored.late(now - LOCK_MS).filter(({ def }) => def > 0);
  for (const id of locked.keys()) if (!open.some((row) => row.id === id)) locked.delete(id);
  for (const { id, att, def, attName: foe } of open) {
    if (now - (locked.get(id) ?? 0) < LOCK_MS) continue;
    // After a stop of the server it is locked once: its besieger may not come for a day. Once he is back he may still win it.
    if (locked.has(id) && spared.until(id, now) && !play.present(att)) continue;
    attempt(`The stone of ${def}`, () => {
      if (play.accounts.byId(def)) play.order(def, 1, '_kkLock', { seconds: LOCKED_S, foe });
      locked.set(id, now);
    });
  }
}

/** Of a siege whose attacker has left the game nothing remains, not even the lock on the stone. */
function dropSiege(desk: SiegeDesk, { id, def }: StoredSiege): void {
  const { play, stored } = desk;
  play.together(() => {
    stored.drop(id);
    if (exists(desk, def) && !stored.besieged(def)) play.order(def, 1, '_kkLock', { seconds: 0, foe: '' });
  });
}

/** His page went, and he never came back: what he had ordered until then decides. */
async function judgeHeld(desk: SiegeDesk, row: StoredSiege): Promise<void> {
  const su = JSON.parse(row.su) as CourtSetup;
  try {
    await judged(desk, row, { su, evs: JSON.parse(row.evs) as CourtEvent[] });
  } catch (error) {
    complain(`The siege ${row.id}`, error);
    // Nobody's stone stays locked for it.
    if (!(error instanceof Stopped)) attempt(`The siege ${row.id}`, () => lose(desk, row));
  }
}

function lapse(desk: SiegeDesk, now: number): void {
  const { stored, judging, spared } = desk;
  spared.look(now);
  for (const row of stored.over(now))
    attempt(`The siege ${row.id}`, () => asOf(row.over, () => settleDeclared(desk, row)));
  for (const row of stored.late(now - END_MS)) {
    const until = toldUntil(desk, row, now);
    if (until && !row.over) stored.spare(until, row.id);
    const lives = exists(desk, row.att);
    if (judging.has(row.id) || (lives && until > now)) continue;
    const end = (): void => {
      // Whom a stop kept from saying a word hasn't run away.
      if (!lives || (until && row.evs === NOTHING_HELD)) dropSiege(desk, row);
      else if (row.evs === NOTHING_HELD) lose(desk, row);
      else void judgeHeld(desk, row);
    };
    attempt(`The siege ${row.id}`, () => asOf(row.start + END_MS, end));
  }
  lockStones(desk, now);
  stored.forget(now - KEPT_MS);
}

export function openSieges(db: Database, room: Desk): Sieges {
  const stored = openSiegeStore(db);
  const judge = new Judge<SiegeRecord, SiegeVerdict>(new URL('./courtthread.ts', import.meta.url));
  const spared = new Spared(stored.running, TOLD_MS);
  const desk: SiegeDesk = { ...room, stored, judge, judging: new Map(), locked: new Map(), spared };
  return {
    setup: (...about) => setupFor(desk, ...about),
    foretell: (...about) => foretell(desk, ...about),
    begin: (...siege) => begin(desk, ...siege),
    begun: (account, id) => begun(desk, account, id),
    attacking: (account) => stored.attacking(account, Date.now() - END_MS),
    besieged: (account) => stored.besieged(account) || room.dues.open(account, SIEGED).length > 0,
    spared: (account) => stored.robbed(account, Date.now() - END_MS - STONE_COOLDOWN),
    metToday: (account, foe) => dayKey(stored.met(account, foe)) === dayKey(Date.now()),
    banditsToday: (account, now) => stored.bandits(account, dayTime(dayKey(now), 0)),
    revengeOn: (account, foe) => wrongOf(desk, account, foe),
    end: (...told) => end(desk, ...told),
    hold: (...order) => hold(desk, ...order),
    replay: (account, id) => replay(desk, account, id),
    runs: (account) => runsOf(desk, account),
    endure: (...siege) => endure(desk, ...siege),
    endured: (account) => stored.lastDeclared(account),
    lapse: (now) => lapse(desk, now),
    close: () => judge.stop(),
  };
}

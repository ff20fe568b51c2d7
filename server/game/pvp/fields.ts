import { randomInt } from 'node:crypto';
import { FIELD_BATTLE_TIME, hillDayWindow, weeklyWindow } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { DRUM_BONUS } from '../../../src/core/tables/goods';
import type { FieldBattleInput, FieldBattleResult, FieldSide } from '../../../src/core/types/battle';
import { fieldPower, resolveField } from '../../../src/game/battles/resolve';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import {
  DECLARE_COST,
  DECLARE_MIN_PREP_MS,
  FIELD_OWN,
  FIELD_SIDE,
  HILLS,
  hillGuard,
  isPvpTactic,
  PVP_TACTICS,
  PVP_TITLE_BITS,
  PVP_TITLES,
  type PvpTactic,
  type PvpTitle,
} from '../../../src/game/online/pvp';
import type { PvpResult } from '../../../src/game/orders/args';
import type { FieldEntry, FieldRecord } from '../../../src/net/records/pvp';
import type { Account, Args, Operation, Operations } from '../../http';
import type { Member } from '../ally/members';
import { allowed, CALLS } from '../attempts';
import { complain } from '../faults';
import { bestOf, type Levy, type Moment, type Share, storyOf, type Troop, troopOf } from './army';
import { inRealm, type PvpDesk } from './desk';
import type { Hills } from './hills';
import { shadowsOf } from './shadows';

/** Battles between alliances: every Saturday, and whenever one declares war on another or on a hill. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    hill INTEGER NOT NULL,
    /* The alliances; 0 for none. */
    a INTEGER NOT NULL,
    b INTEGER NOT NULL,
    at INTEGER NOT NULL,
    state TEXT NOT NULL,
    tacA TEXT NOT NULL DEFAULT 'charge',
    tacB TEXT NOT NULL DEFAULT 'charge',
    time INTEGER NOT NULL,
    by TEXT,
    /* Who pays for the declaration, and the number of that order. */
    payer INTEGER NOT NULL DEFAULT 0,
    n INTEGER NOT NULL DEFAULT 0,
    /* Once it has begun: the battle, who sent whom, what is told of it and how much of that was. */
    input TEXT,
    own TEXT,
    story TEXT,
    told INTEGER NOT NULL DEFAULT 0,
    /* 1 when the first side wins, 2 when the second does, and when everybody learns of it. */
    won INTEGER NOT NULL DEFAULT 0,
    end INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS battle_heroes (
    battle INTEGER NOT NULL REFERENCES battles ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    heroes TEXT NOT NULL,
    PRIMARY KEY (battle, account)
  ) WITHOUT ROWID;
`;
const SIGN_UP_ENDS_MS = 600_000;
const DECLARATIONS = { most: 5, within: 60_000 } as const;
const DECLARE_REST_MS = DAY_MS;
const PREP_MAX_MS = DAY_MS;
/** War for Hill Day is declared between a day and half a day before it. */
const HILL_DAY_CALL = { from: DAY_MS, to: 12 * HOUR_MS } as const;
const SHOWN_MS = 3 * DAY_MS;
const KEPT_MS = 30 * DAY_MS;
const HEROES_LEAST = 3;
const RULES = { v: 4, maxT: 150 } as const;
/** Server time for each second of the battle. */
const PACE_MS = 2000;
/** Troops led by the server, as shares of the power that they meet. */
const ARMY_SHARE = 0.95;
const GUARD_SHARE = { plain: 0.9, throne: 1.05, hillDay: 0.5 } as const;
const WON = { mins: 60, fame: 20, honor: 40 } as const;
const LOST = { mins: 20, fame: 5, honor: 10 } as const;
const WOUND_MS = HOUR_MS;
const titleBit = (id: PvpTitle): number => PVP_TITLE_BITS[PVP_TITLES.findIndex((title) => title.id === id)] ?? 0;

interface Battle {
  readonly id: number;
  readonly kind: FieldEntry['kind'];
  readonly hill: number;
  readonly a: number;
  readonly b: number;
  readonly at: number;
  readonly state: 'pay' | 'open' | 'live' | 'done' | 'void';
  readonly tacA: PvpTactic;
  readonly tacB: PvpTactic;
  readonly time: number;
  readonly by: string | null;
  readonly payer: number;
  readonly n: number;
  readonly input: string | null;
  readonly own: string | null;
  readonly story: string | null;
  readonly told: number;
  readonly won: number;
  readonly end: number;
}

interface Signed {
  readonly account: number;
  readonly ally: number;
  readonly heroes: string;
}

interface Fields {
  readonly operations: Operations<'pvpFieldSign' | 'pvpFieldTactic' | 'pvpDeclare' | 'loadFieldFight'>;
  list(account: number): FieldEntry[];
  weekly(now: number): number;
  declareAt(ally: number): number;
  /** The battle for a hill that is to come, or being fought. */
  pending(hill: number): number | undefined;
  tick(now: number): void;
}

const weekly = (now: number): number => {
  const minutes = FIELD_BATTLE_TIME.hour * 60;
  return weeklyWindow(now, FIELD_BATTLE_TIME.day, minutes, minutes).from;
};

export function openFields(desk: PvpDesk, hills: Hills): Fields {
  const { db, play, gems, race, feuds, members, lords, wounds, say, changed, push } = desk;
  db.exec(SCHEMA);
  db.prepare("DELETE FROM battles WHERE state IN ('done', 'void') AND at < ?").run(Date.now() - KEPT_MS);
  const one = db.prepare('SELECT * FROM battles WHERE id = ?');
  const open = db.prepare(
    'INSERT INTO battles (kind, hill, a, b, at, state, time, by, payer) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)',
  );
  const ofWeek = db.prepare("SELECT * FROM battles WHERE kind = 'week' AND a = ? AND at = ? AND state = 'open'");
  const ofAlly = db.prepare(
    "SELECT * FROM battles WHERE (a = ? OR b = ?) AND state IN ('open', 'live', 'done') AND at > ? ORDER BY at DESC",
  );
  const inState = db.prepare('SELECT * FROM battles WHERE state = ? ORDER BY at, id');
  const lastCall = db.prepare(
    "SELECT max(time) AS time FROM battles WHERE a = ? AND kind <> 'week' AND state <> 'void'",
  );
  const setState = db.prepare('UPDATE battles SET state = ? WHERE id = ?');
  const setNumber = db.prepare('UPDATE battles SET n = ? WHERE id = ?');
  const setTactic = {
    a: db.prepare('UPDATE battles SET tacA = ? WHERE id = ?'),
    b: db.prepare('UPDATE battles SET tacB = ? WHERE id = ?'),
  };
  const setTold = db.prepare('UPDATE battles SET told = ? WHERE id = ?');
  const begin = db.prepare(
    "UPDATE battles SET state = 'live', b = ?, input = ?, own = ?, story = ?, won = ?, end = ? WHERE id = ?",
  );
  const drop = db.prepare('DELETE FROM battles WHERE id = ?');
  const signed = db.prepare('SELECT account, ally, heroes FROM battle_heroes WHERE battle = ?');
  const sign = db.prepare('INSERT OR REPLACE INTO battle_heroes (battle, account, ally, heroes) VALUES (?, ?, ?, ?)');
  /** Whoever has signed up with both alliances fights for the first. */
  const unite = db.prepare('UPDATE OR IGNORE battle_heroes SET battle = ? WHERE battle = ?');
  const withdraw = db.prepare('DELETE FROM battle_heroes WHERE battle = ? AND account = ?');
  /** Battles whose heroes are being gathered. */
  const busy = new Set<number>();

  const battleOf = (id: unknown): Battle | undefined =>
    Number.isSafeInteger(id) ? (one.get(id) as Battle | undefined) : undefined;
  const tellAllies = (...allies: number[]): void =>
    changed(...allies.flatMap((ally) => members.list(ally)).map(({ id }) => id));
  const sideOf = ({ a, b }: Battle, ally: number): 'a' | 'b' | null => (a === ally ? 'a' : b === ally ? 'b' : null);
  const named = (ally: number): { tag: string; name: string } => {
    const { tag = '', name = '?' } = members.alliance(ally) ?? {};
    return { tag, name };
  };

  // Sign-ups

  /** This week's battle of an alliance begins to exist with its first order. */
  function weekOf(ally: number): Battle {
    const now = Date.now();
    const at = weekly(now);
    const known = ofWeek.get(ally, at) as Battle | undefined;
    if (known) return known;
    const { lastInsertRowid } = open.run('week', -1, ally, 0, at, 'open', now, null, 0);
    return one.get(lastInsertRowid) as Battle;
  }

  function openBattle(id: unknown, ally: number): Battle | null {
    if (id === 0) {
      const at = weekly(Date.now());
      return at - SIGN_UP_ENDS_MS > Date.now() ? weekOf(ally) : null;
    }
    const battle = battleOf(id);
    const runs = battle && battle.state === 'open' && battle.at - SIGN_UP_ENDS_MS > Date.now();
    return runs && sideOf(battle, ally) ? battle : null;
  }

  const sentTo = (battle: number, ally: number): Signed[] =>
    (signed.all(battle) as Signed[]).filter((row) => row.ally === ally);
  const heroesOf = ({ heroes }: Signed): number[] => JSON.parse(heroes) as number[];

  async function signUp(who: Account, { id, heroes }: Args<'pvpFieldSign'>): Promise<string> {
    const member = members.of(who.id);
    if (!member) return 'noally';
    if (!inRealm(desk, who.id)) return 'realm';
    const battle = openBattle(id, member.ally);
    if (!battle) return 'closed';
    if (!Array.isArray(heroes) || !heroes.every((hero) => Number.isSafeInteger(hero))) return 'bad';
    const ids = [...new Set(heroes as number[])];
    if (ids.length > FIELD_OWN) return 'many';
    const others = sentTo(battle.id, member.ally).filter(({ account }) => account !== who.id);
    const taken = others.reduce((sum, row) => sum + heroesOf(row).length, 0);
    if (taken + ids.length > FIELD_SIDE) return 'full';
    const found = await play.look(who.id, { about: 'fighters', ids, at: null, most: FIELD_OWN });
    if ((found?.f.length ?? 0) < ids.length) return 'bad';
    if (!openBattle(battle.id, member.ally)) return 'closed';
    if (ids.length) sign.run(battle.id, who.id, member.ally, JSON.stringify(ids));
    else withdraw.run(battle.id, who.id);
    tellAllies(member.ally);
    return '';
  }

  const isStaff = ({ role }: Member): boolean => role !== 'member';

  function chooseTactic(who: Account, { id, tac }: Args<'pvpFieldTactic'>): string {
    const member = members.of(who.id);
    if (!member) return 'noally';
    if (!isStaff(member)) return 'role';
    const battle = openBattle(id, member.ally);
    if (!battle) return 'closed';
    if (!isPvpTactic(tac)) return 'bad';
    setTactic[sideOf(battle, member.ally) ?? 'a'].run(tac, battle.id);
    tellAllies(member.ally);
    return '';
  }

  // Declarations

  const declareAt = (ally: number): number =>
    ((lastCall.get(ally) as { time: number | null }).time ?? -DECLARE_REST_MS) + DECLARE_REST_MS;
  const ahead = (): Battle[] => [...(inState.all('pay') as Battle[]), ...(inState.all('open') as Battle[])];

  function startOf(hours: unknown, hd: unknown, now: number): number | string {
    const day = hillDayWindow(now).from;
    if (hd === true) {
      const wait = day - now;
      return wait >= HILL_DAY_CALL.to && wait <= HILL_DAY_CALL.from ? day : 'hd';
    }
    const wait = Number(hours) * HOUR_MS;
    return wait >= DECLARE_MIN_PREP_MS && wait <= PREP_MAX_MS ? now + wait : 'bad';
  }

  function targetRefusal(own: number, to: number, hill: number, hd: boolean, now: number): string {
    const between = ({ a, b }: Battle): boolean => (a === own && b === to) || (a === to && b === own);
    if (hill >= 0) {
      const { ally, safe } = hills.get(hill);
      if (!HILLS.some(({ id }) => id === hill) || ally === own) return 'target';
      if (ahead().some((battle) => battle.hill === hill)) return 'pending';
      return safe > now && !hd ? 'safe' : '';
    }
    if (to === own || !members.list(to).some(({ id }) => inRealm(desk, id))) return 'target';
    return ahead().some((battle) => battle.kind === 'war' && between(battle)) ? 'pending' : '';
  }

  function announce({ a, b, hill, at, by }: Battle): void {
    const [own, foe] = [named(a), named(b)];
    if (hill >= 0) say(a, 'pvp.sys.hillDeclared', { by: by ?? '', hl: hill, at });
    else say(a, 'pvp.sys.declared', { by: by ?? '', tag: foe.tag, foe: foe.name, at });
    if (!b) return;
    const words = { tag: own.tag, foe: own.name, at };
    if (hill >= 0) say(b, 'pvp.sys.hillAttacked', { ...words, hl: hill });
    else say(b, 'pvp.sys.declaredOn', words);
  }

  /** The war stands once a stored city has paid for it. */
  async function takePay({ id, payer, n }: Battle): Promise<void> {
    const answer = await play.sureOf(payer, '_pvpPay', n);
    const battle = battleOf(id);
    if (battle?.state !== 'pay') return;
    play.together(() => {
      if (typeof answer === 'number') {
        setState.run('open', id);
        announce(battle);
      } else drop.run(id);
    });
    tellAllies(battle.a, battle.b);
  }
  const takePaySoon = (battle: Battle): void =>
    void takePay(battle).catch((error) => complain(`The war ${battle.id}`, error));

  function declare(who: Account, args: Args<'pvpDeclare'>): string {
    const member = members.of(who.id);
    if (!member) return 'noally';
    if (!isStaff(member)) return 'role';
    if (!play.present(who.id)) return 'offline';
    const now = Date.now();
    if (declareAt(member.ally) > now) return 'cd';
    const hill = Number.isSafeInteger(args.hill) ? Math.max(-1, Number(args.hill)) : -1;
    const to = hill < 0 && Number.isSafeInteger(args.to) ? Number(args.to) : 0;
    const err = targetRefusal(member.ally, to, hill, args.hd === true, now);
    if (err) return err;
    const at = startOf(args.hours, args.hd, now);
    if (typeof at === 'string') return at;
    const against = hill >= 0 ? hills.get(hill).ally : to;
    const battle = play.together(() => {
      const row = [hill >= 0 ? 'hill' : 'war', hill, member.ally, against, at, 'pay', now, who.name, who.id];
      const { lastInsertRowid } = open.run(...row);
      const n = play.order(who.id, 0, '_pvpPay', { minutes: DECLARE_COST.mins, least: DECLARE_COST.min });
      setNumber.run(n, lastInsertRowid);
      return one.get(lastInsertRowid) as Battle;
    });
    takePaySoon(battle);
    return '';
  }

  // The beginning

  /** Heroes who can come; a drum makes those of its owner strike harder, and is worn out. */
  async function levyOf(account: number, ids: readonly number[] | null, at: number, most: number): Promise<Levy> {
    const sent = await play.look(account, { about: 'fighters', ids, at, most });
    const drum = lords.get(account).drum ? 1 + DRUM_BONUS : 1;
    const f = (sent?.f ?? []).map((fighter) => ({ ...fighter, atk: fighter.atk * drum }));
    return { account, name: play.accounts.byId(account)?.name ?? '?', f };
  }

  async function gather({ id, at }: Battle, ally: number): Promise<Troop> {
    const levies: Levy[] = [];
    for (const row of sentTo(id, ally)) {
      if (members.of(row.account)?.ally === ally) levies.push(await levyOf(row.account, heroesOf(row), at, FIELD_OWN));
    }
    return troopOf(levies);
  }

  /** Nobody keeps a hill, or his peace, by silence. */
  async function callUp({ at }: Battle, ally: number): Promise<Troop> {
    const levies: Levy[] = [];
    for (const { id } of members.list(ally)) {
      if (inRealm(desk, id) && levies.length * HEROES_LEAST < FIELD_SIDE)
        levies.push(await levyOf(id, null, at, HEROES_LEAST));
    }
    return troopOf(levies);
  }

  async function guardsOf(battle: Battle): Promise<Troop> {
    const best = await Promise.all(
      sentTo(battle.id, battle.a).map(({ account }) => levyOf(account, null, battle.at, FIELD_OWN)),
    );
    const pattern = best.flatMap(({ f }) => f);
    const tier = HILLS.find(({ id }) => id === battle.hill)?.tier ?? 1;
    const day = hillDayWindow(battle.at);
    const share = tier === 2 ? GUARD_SHARE.throne : GUARD_SHARE.plain;
    const power = fieldPower(pattern) * share * (battle.at >= day.from ? GUARD_SHARE.hillDay : 1);
    return { f: shadowsOf(pattern, hillGuard(tier).n, power), own: new Map() };
  }

  const lordsArmy = ({ f }: Troop): Troop => ({
    f: shadowsOf(f, f.length, fieldPower(f) * ARMY_SHARE),
    own: new Map(),
  });

  const anyTactic = (): PvpTactic => PVP_TACTICS[randomInt(PVP_TACTICS.length)] ?? 'charge';

  /** Works the battle out; nobody is told of its end before it has been fought. */
  function join(battle: Battle, a: Troop, b: Troop, foe: number, tacB: PvpTactic): void {
    const sideFor = (ally: number, troop: Troop, tac: PvpTactic): FieldSide => ({
      ...{ f: troop.f, tac },
      ...(ally ? named(ally) : { name: battle.kind === 'hill' ? '#g' : '#ai' }),
    });
    const input: FieldBattleInput = {
      ...{ ...RULES, seed: randomInt(2 ** 32) },
      a: sideFor(battle.a, a, battle.tacA),
      b: sideFor(foe, b, tacB),
    };
    const result = resolveField(input);
    const own = Object.fromEntries(
      [a, b].flatMap((troop, s) => [...troop.own].map(([account, share]) => [account, { s, ...share }])),
    );
    const story = storyOf(input, result, [a, b], battle);
    const end = Math.max(Date.now(), battle.at + Math.ceil(result.end * PACE_MS));
    play.together(() => {
      const rest = [JSON.stringify(input), JSON.stringify(own), JSON.stringify(story), result.won ? 1 : 2, end];
      begin.run(foe, ...rest, battle.id);
      for (const account of [...a.own.keys(), ...b.own.keys()]) lords.change(account, { drum: 0 });
    });
    for (const { id } of [...members.list(battle.a), ...members.list(foe)]) push(id, { k: 'field', id: battle.id });
  }

  function callOff(battle: Battle): void {
    play.together(() => {
      setState.run('void', battle.id);
      say(battle.a, 'pvp.sys.void', { n: HEROES_LEAST });
      if (battle.b) say(battle.b, 'pvp.sys.void', { n: HEROES_LEAST });
    });
    tellAllies(battle.a, battle.b);
  }

  async function startWar(battle: Battle): Promise<void> {
    const a = await gather(battle, battle.a);
    if (a.f.length < HEROES_LEAST) return callOff(battle);
    // A hill may have changed hands since, and an alliance may have ended.
    const foe = battle.kind === 'hill' ? hills.get(battle.hill).ally : battle.b;
    if (foe === battle.a || (battle.kind === 'war' && !members.alliance(foe))) return callOff(battle);
    if (!foe) return join(battle, a, await guardsOf(battle), 0, anyTactic());
    const sent = await gather(battle, foe);
    join(battle, a, sent.f.length < HEROES_LEAST ? await callUp(battle, foe) : sent, foe, battle.tacB);
  }

  interface Host {
    readonly battle: Battle;
    readonly troop: Troop;
    readonly power: number;
  }

  function meet({ battle, troop }: Host, other: Host | undefined): void {
    if (other) {
      const [own, foe] = [named(battle.a), named(other.battle.a)];
      say(battle.a, 'pvp.sys.paired', { tag: foe.tag, foe: foe.name });
      say(other.battle.a, 'pvp.sys.paired', { tag: own.tag, foe: own.name });
      join(battle, troop, other.troop, other.battle.a, other.battle.tacA);
      unite.run(battle.id, other.battle.id);
      drop.run(other.battle.id);
    } else {
      say(battle.a, 'pvp.sys.pairedAi');
      join(battle, troop, lordsArmy(troop), 0, anyTactic());
    }
  }

  /** Pairs the alliances that are there: who has a feud first, then neighbours in power. */
  async function startWeek(battles: readonly Battle[]): Promise<void> {
    const hosts: Host[] = [];
    for (const battle of battles) {
      const troop = await gather(battle, battle.a);
      if (troop.f.length < HEROES_LEAST) callOff(battle);
      else hosts.push({ battle, troop, power: fieldPower(troop.f) });
    }
    hosts.sort((one, other) => other.power - one.power);
    const rest: Host[] = [];
    while (hosts.length) {
      const host = hosts.shift() as Host;
      const foe = feuds.rival(host.battle.a);
      const at = hosts.findIndex(({ battle }) => battle.a === foe);
      if (at < 0) rest.push(host);
      else meet(host, hosts.splice(at, 1)[0]);
    }
    for (let i = 0; i < rest.length; i += 2) meet(rest[i] as Host, rest[i + 1]);
  }

  function guarded(battles: readonly Battle[], work: () => Promise<void>): void {
    for (const { id } of battles) busy.add(id);
    work()
      .catch((error) => complain('A field battle', error))
      .finally(() => {
        for (const { id } of battles) busy.delete(id);
      });
  }

  // The end

  const hurtOf = ({ a, b }: FieldBattleInput, { hp }: FieldBattleResult, s: 0 | 1, i: readonly number[]): number[] =>
    i.flatMap((at) => ((hp[s][at] ?? 0) <= 0 ? ((s ? b : a).f[at]?.heroId ?? []) : []));

  function payLord(
    battle: Battle,
    input: FieldBattleInput,
    result: FieldBattleResult,
    account: number,
    share: Share & { s: 0 | 1 },
  ): void {
    const { s, i } = share;
    const won = result.won === (s === 0);
    const { mins, fame, honor } = won ? WON : LOST;
    const own = s ? input.b : input.a;
    const foe = s ? input.a : input.b;
    const best = won ? bestOf(result.kills[s]) : -1;
    const ids = i.flatMap((at) => own.f[at]?.heroId ?? []);
    const hero = own.f[best]?.heroId;
    const ttl: [number, number][] = [
      ...(hero !== undefined && i.includes(best) ? [[hero, titleBit('hero')] as [number, number]] : []),
      ...(battle.kind === 'hill' && won && s === 0 ? ids.map((id): [number, number] => [id, titleBit('conq')]) : []),
    ];
    const hurt = hurtOf(input, result, s, i);
    const until = hurt.length ? Date.now() + WOUND_MS : 0;
    const name = foe.tag ? `[${foe.tag}] ${foe.name ?? ''}` : (foe.name ?? '');
    const outcome: PvpResult = {
      ...{ k: battle.kind === 'hill' ? 'hill' : 'field', won, foe: name, hurt, until, mins, fame, ttl },
      ...{ win: won ? ids : [], ...(battle.kind === 'hill' && { hl: battle.hill }) },
    };
    play.order(account, 1, '_pvpRes', { result: outcome });
    lords.honour(account, 'field', honor);
    if (until) wounds.add(account, until);
    race.score(account, 'field');
    if (won) gems.earn(account, 'field', GEM_SOURCES.field, `field:${battle.id}`);
  }

  function tellEnd(
    battle: Battle,
    { a, b }: FieldBattleInput,
    { won, kills }: FieldBattleResult,
    own: FieldRecord['own'],
  ): void {
    const winner = won ? 0 : 1;
    const best = bestOf(kills[winner]);
    const hero = (winner ? b : a).f[best];
    const owner = Object.values(own).find(({ s, i }) => s === winner && i.includes(best))?.n ?? '';
    for (const [s, ally] of [battle.a, battle.b].entries()) {
      if (!ally) continue;
      const foe = (s ? a : b).name ?? '';
      say(ally, s === winner ? 'pvp.sys.won' : 'pvp.sys.lost', { foe, hl: battle.hill });
      if (hero) say(ally, 'pvp.sys.mvp', { name: hero.name, owner, n: kills[winner][best] ?? 0 });
    }
  }

  function settleHill({ hill, a, b, at }: Battle, won: boolean): void {
    if (won) {
      const day = hillDayWindow(at);
      hills.take(hill, a, at < day.from);
      say(a, 'pvp.sys.hillTaken', { hl: hill });
      if (b) say(b, 'pvp.sys.hillLost', { hl: hill });
      say(0, 'pvp.sys.world.hill', { hl: hill, tag: named(a).tag, ally: named(a).name });
    } else if (b) say(b, 'pvp.sys.hillHeld', { hl: hill });
  }

  function finish(battle: Battle): void {
    const input = JSON.parse(battle.input ?? 'null') as FieldBattleInput;
    const own = JSON.parse(battle.own ?? '{}') as FieldRecord['own'];
    const result = resolveField(input);
    play.together(() => {
      setState.run('done', battle.id);
      for (const [id, share] of Object.entries(own)) {
        const account = Number(id);
        if (play.accounts.byId(account)) payLord(battle, input, result, account, share);
      }
      tellEnd(battle, input, result, own);
      const [ally, foe] = result.won ? [battle.a, battle.b] : [battle.b, battle.a];
      const fighters = (result.won ? input.a : input.b).f.length;
      if (ally) feuds.fieldWon({ id: battle.id, ally, foe, fighters, weekly: battle.kind === 'week' });
      if (battle.kind === 'hill') settleHill(battle, result.won);
    });
    if (battle.kind === 'hill') changed(...play.lords().map(({ account }) => account.id));
    else tellAllies(battle.a, battle.b);
  }

  /** Lines that are due by now. */
  function tellStory(battle: Battle, now: number): void {
    const story = JSON.parse(battle.story ?? '[]') as Moment[];
    let { told } = battle;
    for (; told < story.length; told++) {
      const { t, side, key, args } = story[told] as Moment;
      if (battle.at + t * PACE_MS > now) break;
      const ally = side ? battle.b : battle.a;
      if (ally) say(ally, key, args);
    }
    if (told > battle.told) setTold.run(told, battle.id);
  }

  function tick(now: number): void {
    const due = (inState.all('open') as Battle[]).filter(({ id, at }) => at <= now && !busy.has(id));
    const weeks = due.filter(({ kind }) => kind === 'week');
    if (weeks.length) guarded(weeks, () => startWeek(weeks));
    for (const battle of due) if (battle.kind !== 'week') guarded([battle], () => startWar(battle));
    for (const battle of inState.all('live') as Battle[]) {
      tellStory(battle, now);
      if (battle.end <= now) finish(battle);
    }
  }

  // What lords see

  function entryOf(battle: Battle, ally: number, account: number): FieldEntry {
    const { id, kind, hill, a, b, at, tacA, tacB, won, end, by } = battle;
    const mine = sideOf(battle, ally) ?? 'a';
    const rows = sentTo(id, ally);
    const own = rows.find((row) => row.account === account);
    const state = battle.state === 'live' || battle.state === 'done' ? battle.state : 'open';
    return {
      ...{ id, kind, hill, a: { id: a, ...named(a) }, mine, at, state, tac: mine === 'a' ? tacA : tacB },
      ...(b && { b: { id: b, ...named(b) } }),
      ...{ signed: rows.reduce((sum, row) => sum + heroesOf(row).length, 0), my: own ? heroesOf(own) : [] },
      ...(state === 'done' && { won: won === 1 ? 1 : 2, end }),
      ...(by && { by }),
    };
  }

  const loadFieldFight: Operation<'loadFieldFight'> = (who, { id }) => {
    if (!who) return { err: 'auth' };
    const battle = battleOf(id);
    if (!battle?.input) return { err: 'bad' };
    const { input, own, state, at, kind, hill } = battle;
    const record = { state, at, ms: PACE_MS, kind, hill };
    return {
      ...record,
      input: JSON.parse(input) as FieldBattleInput,
      own: JSON.parse(own ?? '{}') as FieldRecord['own'],
    };
  };

  const guardedCall =
    <N extends 'pvpFieldSign' | 'pvpFieldTactic' | 'pvpDeclare'>(
      act: (who: Account, args: Args<N>) => string | Promise<string>,
      limit: typeof CALLS | typeof DECLARATIONS = CALLS,
    ): Operation<N> =>
    async (who, args) => {
      if (!who) return { err: 'auth' } as Awaited<ReturnType<Operation<N>>>;
      const err = allowed(`fields ${limit.within} ${who.id}`, limit) ? await act(who, args) : 'busy';
      return (err ? { err } : {}) as Awaited<ReturnType<Operation<N>>>;
    };

  for (const battle of inState.all('pay') as Battle[]) takePaySoon(battle);
  return {
    operations: {
      pvpFieldSign: guardedCall<'pvpFieldSign'>(signUp),
      pvpFieldTactic: guardedCall<'pvpFieldTactic'>(chooseTactic),
      pvpDeclare: guardedCall<'pvpDeclare'>(declare, DECLARATIONS),
      loadFieldFight,
    },
    list(account) {
      const ally = members.of(account)?.ally;
      if (!ally) return [];
      return (ofAlly.all(ally, ally, Date.now() - SHOWN_MS) as Battle[]).map((row) => entryOf(row, ally, account));
    },
    weekly,
    declareAt,
    pending: (hill) => [...ahead(), ...(inState.all('live') as Battle[])].find((battle) => battle.hill === hill)?.id,
    tick,
  };
}

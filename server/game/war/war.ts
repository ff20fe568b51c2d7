import { randomInt } from 'node:crypto';
import { raidHourWindow } from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { mulberry32 } from '../../../src/core/rand';
import type { Fighter } from '../../../src/core/types/battle';
import type { WarMarch, WarState } from '../../../src/net/records/war';
import type { OrderArgs, OrderOutcome } from '../../../src/rules/commands';
import { twoTeamBattle } from '../../../src/rules/field/twoteam';
import type { RaidBattle } from '../../../src/rules/raiddefence';
import {
  DEAD_LOCK_MS,
  isRaidTarget,
  moveSlots,
  movesArg,
  RAID_HOUR_MUL,
  type ShieldKind,
} from '../../../src/rules/war';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { attempt, complain, every } from '../faults';
import type { Roads } from '../gems';
import { type Link, send } from '../links';
import type { Play } from '../play';
import type { Site, World } from '../world';
import { battleAnswer, partyAnswer } from './answers';
import { openFallen, openHurt } from './fallen';
import { defenceMoves, isAttackTactic, isDefenceTactic, openLords } from './lords';
import type { OwnBosses, Perks } from './ownbosses';
import { openReports } from './reports';
import { openRivals } from './rivals';
import { roadMs } from './road';
import { openScouts } from './scouts';
import { type Loot, openTrips, type StoredTrip, type Trip } from './trips';
import { type BossFight, openBosses } from './worldbosses';

/** Raids between lords, scouts, and the fights with the bosses of the map. */

const HOUR_MS = 3_600_000;
const TICK_MS = 1000;
/** Parties against others that a lord may have on the road. */
const RAIDS_MAX = 2;
const PARTY_MAX = 12;
/** The war bell rings so long before a raid arrives. */
const BELL_MS = 600_000;
/** A looted city is left in peace. */
const LOOTED_MS = 8 * HOUR_MS;
/** Raids that one lord may win against another in a week. */
const PAIR_MAX = 3;
const WEEK_MS = 7 * 24 * HOUR_MS;

/** A city that says nothing for so long is fought as it is stored; one whose lord is away takes a quarter of a minute. */
const SILENCE_MS = 25_000;

const NO_LOOT: Loot = { gold: 0, goods: {}, mats: {} };

type WarCall =
  | 'sendRaid'
  | 'sendBossAttack'
  | 'requestShield'
  | 'setTactic'
  | 'setDefTactic'
  | 'setDefMoves'
  | 'sendScout'
  | 'fetchRivals'
  | 'fetchRaidEstimate'
  | 'fetchWarReports'
  | 'fetchWarReport';

export interface War {
  readonly operations: Operations<WarCall>;
  /** Tells a lord how his war stands. */
  tell(link: Link): void;
  /** A lord's own party, for whoever wants to hurry it. */
  readonly roads: Roads;
  /** Called when a boss of the map has fallen, in the transaction that pays for it: who took part, the best first. */
  readonly onBossFall: ((tier: number, at: number, places: readonly number[]) => void)[];
  /** Adds parties of other kinds to what a lord sees on the road. */
  readonly marches: ((account: number) => WarMarch[])[];
  shielded(account: number): boolean;
  /** Until then a lord's fallen heroes can't be raised. */
  lock(account: number, until: number): void;
  /** Until then his heroes nurse the wounds that they brought home. */
  hurt(account: number, until: number): void;
  tellLord(...accounts: number[]): void;
  /** Writes a report for a lord and tells him. */
  report(account: number, brief: object, more: object): number;
  close(): void;
}

/** What lords get from their alliances. */
export interface Allied {
  perks(account: number): Perks;
  /** Bosses that only the members of one alliance see. */
  bosses(): readonly OwnBosses[];
  /** Two lords of one alliance don't raid each other. */
  together(account: number, other: number): boolean;
}

export function openWar(db: Database, play: Play, world: World, allied: Allied): War {
  const lords = openLords(db);
  const trips = openTrips(db);
  /** Trips whose cities are being asked. */
  const busy = new Set<number>();

  const reports = openReports(
    db,
    (account) => {
      const { att, def, moves } = lords.get(account);
      return { sd: 0, wall: [], tac: { att, def }, mv: { slots: slotsOf(account), def: moves } };
    },
    (account) => tellLord(account),
  );
  const hallOf = (account: number): number => play.towns.card(account)?.hall ?? 0;
  const slotsOf = (account: number): number => moveSlots(hallOf(account));
  const shielded = (account: number, now = Date.now()): boolean => lords.get(account).shield > now;
  const present = (account: number): boolean => play.lords().some((link) => link.account.id === account);
  const onBossFall: War['onBossFall'] = [];
  const marches: War['marches'] = [];
  const bosses = openBosses(
    db,
    play,
    () => world.sites().filter(({ id }) => !shielded(id)),
    (tier, boss, to) => strikeCity(tier, boss, to).catch((error) => complain(`The boss ${tier}`, error)),
    (...fall) => {
      for (const hear of onBossFall) hear(...fall);
    },
  );
  const fallenAbroad = openFallen(db, play);
  const hurtAbroad = openHurt(db, play);

  const scouts = openScouts({ db, play, world, lords, reports, tellLord });
  const rivals = openRivals({ play, world, lords });

  // What each lord is told

  function marchOf({ id, account, to, boss, foe, n, state, x, y, ...trip }: StoredTrip): WarMarch {
    const { part, depart, arrive, back, ret, won, atac, dtac, engines } = trip;
    return {
      id,
      kind: boss === undefined ? 'raid' : 'boss',
      state,
      from: account,
      fromName: play.accounts.byId(account)?.name ?? '?',
      to,
      toName: foe,
      n,
      depart,
      arrive,
      part,
      ...(boss !== undefined && { boss, bx: x, by: y }),
      ...(back && { back }),
      ...(ret && { ret }),
      ...(won !== undefined && { won }),
      ...(atac && { atac }),
      ...(dtac && { dtac }),
      ...(engines.length && { eng: engines }),
    };
  }

  function stateFor(account: number): WarState {
    const now = Date.now();
    const { shield, kind, shieldCd, slept, att, def, moves } = lords.get(account);
    const mine = trips
      .all()
      .filter((trip) => trip.account === account || (trip.to === account && trip.state === 'out'));
    const { on, to } = raidHourWindow(now);
    const slots = slotsOf(account);
    const coming = bosses.coming(account);
    return {
      me: world.site(account) ? account : 0,
      now,
      marches: [...mine.map(marchOf), ...marches.flatMap((more) => more(account))],
      scouts: scouts.of(account),
      ...(coming && { bossIn: coming }),
      hour: { on, to },
      tac: { att, def },
      shield,
      ...(kind === 'sleep' && { sleep: true }),
      ...(kind === 'newbie' && { newbie: true }),
      shieldCd,
      ...(!slept && hallOf(account) <= 5 && { sleepFree: true }),
      unread: reports.unread(account),
      ...(slots > 0 && { mv: { slots, att: [], def: moves } }),
    };
  }

  const tell = (link: Link): void => send(link, { t: 'war', w: stateFor(link.account.id) });
  function tellLord(...accounts: number[]): void {
    for (const link of play.lords()) if (accounts.includes(link.account.id)) tell(link);
  }

  // Setting out

  interface Party {
    readonly ids: number[];
    readonly w: 0 | 1;
    readonly home: Site;
  }

  /** The party of a call, or why it can't leave. */
  function partyOf(who: Account | null, { ids, w }: Args<'sendRaid' | 'sendBossAttack'>): Party | string {
    if (!who) return 'auth';
    const home = world.site(who.id);
    if (!home) return 'unplaced';
    if (!present(who.id)) return 'offline';
    const heroes = Array.isArray(ids) ? ids.filter((id): id is number => Number.isSafeInteger(id)) : [];
    if (!heroes.length) return 'empty';
    if (heroes.length > PARTY_MAX || (w !== 0 && w !== 1)) return 'bad';
    const out = trips.all().filter((trip) => trip.account === who.id && trip.state === 'out');
    return out.length >= RAIDS_MAX ? 'max' : { ids: heroes, w, home };
  }

  async function depart(
    who: Account,
    { ids, w, home }: Party,
    target: Pick<Trip, 'to' | 'boss' | 'foe' | 'part' | 'x' | 'y' | 'moves'>,
  ): Promise<Record<never, never> | { err: string }> {
    const now = Date.now();
    const hostile = target.boss === undefined;
    const own = ownBoss(target.boss);
    const distance = Math.hypot(target.x - home.x, target.y - home.y);
    const road = own?.road(distance) ?? roadMs(home, target, hostile);
    const arrive = now + Math.round(road / (1 + allied.perks(who.id).march));
    const engines = w === 1 && hostile ? (play.towns.card(who.id)?.engines ?? []) : [];
    const { att } = lords.get(who.id);
    // The number comes first: the city ties its heroes to it.
    const trip = trips.add(who.id, {
      ...{ ...target, w, party: [], engines, depart: now, arrive, state: 'out', n: ids.length },
      ...(hostile && { atac: att }),
    });
    const order = { trip: trip.id, heroes: ids, part: target.part || ('boss' as const), foe: target.foe };
    const remember = (sent: number): void => trips.keep({ ...trip, ids, sent }, arrive);
    const left = await alone(trip, async () =>
      gather({ ...trip, ids }, play.ask(who.id, w, '_march', order, remember)),
    );
    if (!left) return { err: 'busy' };
    // Whoever attacks others needs no protection.
    if (hostile) lords.change(who.id, { shield: 0 });
    tellLord(who.id, target.to);
    return {};
  }

  /** While a city is asked for a trip, the clock leaves it alone. */
  async function alone<T>(trip: StoredTrip, work: () => Promise<T>): Promise<T> {
    busy.add(trip.id);
    try {
      return await work();
    } finally {
      busy.delete(trip.id);
    }
  }

  /** Takes the party that a city sends; without one the trip is over. */
  async function gather(trip: StoredTrip, answer: Promise<OrderOutcome<'_march'>>): Promise<boolean> {
    const { account, w, ids = [], arrive } = trip;
    const told = await answer;
    const stored = await play.look(account, { about: 'party', w, ids });
    const party = stored ? partyAnswer(told, ids, stored) : [];
    if (party.length) trips.keep({ ...trip, party, n: party.length }, arrive);
    else {
      // Whoever has left all the same comes home.
      if (Array.isArray(told))
        play.order(account, w, '_raidBack', { trip: trip.id, loot: NO_LOOT, fame: 0, foe: trip.foe, boss: true });
      trips.end(trip);
    }
    return party.length > 0;
  }

  function wonAgainst(account: number, foe: number): number {
    const since = Date.now() - WEEK_MS;
    const rows = db
      .prepare(
        "SELECT count(*) AS n FROM war_reports WHERE account = ? AND time > ? AND brief ->> 'foeId' = ? AND brief ->> 'side' = 'att' AND brief ->> 'won' = 1",
      )
      .get(account, since, foe) as { n: number };
    return rows.n;
  }

  const ownBoss = (tier: number | undefined): OwnBosses | undefined =>
    tier === undefined ? undefined : allied.bosses().find((some) => some.has(tier));
  const meetBoss = (tier: number, account: number, now: number): BossFight | null =>
    ownBoss(tier)?.meet(tier, account, now) ?? bosses.meet(tier, now);

  const sendRaid: Operation<'sendRaid'> = (who, args) => {
    const party = partyOf(who, args);
    const { to, part, moves } = args;
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    if (typeof part !== 'string' || !isRaidTarget(part)) return { err: 'bad' };
    const site = Number.isSafeInteger(to) ? world.site(to as number) : null;
    if (!site || site.id === who.id) return { err: 'target' };
    if (allied.together(who.id, site.id)) return { err: 'ally' };
    const { shield, kind } = lords.get(site.id);
    if (shield > Date.now()) return { err: kind === 'sleep' ? 'sleep' : 'shield' };
    if (wonAgainst(who.id, site.id) >= PAIR_MAX) return { err: 'pair' };
    const foe = play.accounts.byId(site.id)?.name ?? '?';
    const played = movesArg(moves, 'att').slice(0, slotsOf(who.id));
    return depart(who, party, { to: site.id, foe, part, x: site.x, y: site.y, moves: played });
  };

  const sendBossAttack: Operation<'sendBossAttack'> = (who, args) => {
    const party = partyOf(who, args);
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const tier = Number(args['tier']);
    const boss = Number.isSafeInteger(tier) ? meetBoss(tier, who.id, Date.now()) : null;
    if (!boss) return { err: 'boss' };
    return depart(who, party, { to: 0, boss: tier, foe: boss.fighter.name, part: '', x: boss.x, y: boss.y, moves: [] });
  };

  // On the spot

  /** Sends a party home; its road back is as long as that out. */
  function turn(trip: StoredTrip, fallen: readonly number[], won: boolean, loot: Loot, fame: number): void {
    const now = Date.now();
    const n = trip.n - fallen.length;
    const back = now + (trip.road ?? trip.arrive - trip.depart);
    const home: StoredTrip = { ...trip, state: 'back', ret: now, back, n, won, loot, fame };
    if (n > 0) trips.keep(home, back);
    else trips.end(trip);
    tellLord(trip.account, trip.to);
  }

  const fallenIds = (party: readonly Fighter[], places: readonly number[]): number[] =>
    places.flatMap((i) => party[i]?.heroId ?? []);

  /** The battle that a city answers with. One that is silent, or answers nonsense, fights as it is stored. */
  async function battleIn(
    to: number,
    order: OrderArgs<'_raidHit'>,
    answer: Promise<OrderOutcome<'_raidHit'>>,
  ): Promise<RaidBattle | null> {
    const stock = await play.look(to, { about: 'stock' });
    if (!stock) return null;
    const silence = new Promise<null>((done) => setTimeout(done, SILENCE_MS, null).unref());
    const attackers = order.attackers.length;
    const battle = battleAnswer(await Promise.race([answer, silence]), attackers, stock);
    return battle ?? battleAnswer(await play.rehearse(to, '_raidHit', order), attackers, stock);
  }

  async function raid(trip: StoredTrip): Promise<void> {
    const { id, account, w, to, foe, party, moves, engines } = trip;
    const part = trip.part || 'treasury';
    const now = Date.now();
    const me = play.accounts.byId(account)?.name ?? '?';
    const { shield, kind, def, moves: defMoves } = lords.get(to);
    const brief = { side: 'att', foe, foeId: to, part };
    // A battle that was under way when the server stopped is not fought twice.
    if (trip.hit === undefined && (shield > now || !world.site(to))) {
      const sleep = kind === 'sleep';
      const report = reports.add(
        account,
        { ...brief, won: false, bounced: true, sleep },
        { attName: me, defName: foe },
      );
      const home = { trip: id, fallen: [], lock: 0, won: false, foe, gold: 0, moves: [] };
      play.order(account, w, '_raidRep', { ...home, bounced: true, sleep, report });
      return turn(trip, [], false, NO_LOOT, 0);
    }
    const hour = raidHourWindow(now).on ? RAID_HOUR_MUL : 1;
    const order = {
      ...{ foe: me, part, attackers: party, seed: randomInt(2 ** 31), kind: 'raid', engines },
      ...{ helpers: [], bonus: allied.perks(to).defence, bossShare: 0, capMinutes: 0 },
      ...{ tactic: trip.atac ?? 'storm', route: trip.dtac ?? def, hour, attMoves: moves, defMoves },
    };
    const remember = (hit: number): void => trips.keep({ ...trip, hit }, now);
    const answer =
      trip.hit === undefined ? play.ask(to, 0, '_raidHit', order, remember) : play.answerTo(to, '_raidHit', trip.hit);
    const battle = await battleIn(to, order, answer);
    // A city that can't be asked is not there.
    if (!battle) return turn(trip, [], false, NO_LOOT, 0);
    const { won, deadAtt, deadDef, loot, fame } = battle;
    const counts = { won, gold: loot.gold, deadAtt: deadAtt.length, deadDef: deadDef.length };
    const names = { attName: me, defName: foe, attDead: deadAtt.map((i) => party[i]?.name ?? ''), defDead: deadDef };
    const report = reports.add(account, { ...brief, ...counts }, { ...battle, ...names });
    reports.add(to, { side: 'def', foe: me, foeId: account, part, ...counts }, { ...battle, ...names });
    const fallen = fallenIds(party, deadAtt);
    const played = battle.timeline.flatMap(({ mv, side }) => (mv && side === 0 ? mv : []));
    const lock = Date.now() + DEAD_LOCK_MS;
    if (fallen.length) fallenAbroad.add(account, lock);
    play.order(account, w, '_raidRep', {
      ...{ trip: id, fallen, lock, won, foe },
      ...{ bounced: false, sleep: false, report, gold: loot.gold, moves: played },
    });
    if (won) lords.protect(to, now + LOOTED_MS, 'raided');
    turn(trip, fallen, won, won ? loot : NO_LOOT, fame);
  }

  function fightBoss(trip: StoredTrip): void {
    const { id, account, w, boss = 0, foe, party } = trip;
    const now = Date.now();
    const met = meetBoss(boss, account, now);
    const me = play.accounts.byId(account)?.name ?? '?';
    if (!met) {
      reports.add(account, { side: 'att', foe, boss, won: false, bounced: true }, { attName: me, defName: foe });
      play.order(account, w, '_wbRep', { trip: id, fallen: [], damage: 0, outcome: 2, boss: foe, until: 0 });
      turn(trip, [], false, NO_LOOT, 0);
      return;
    }
    const { timeline, hp } = twoTeamBattle(mulberry32(randomInt(2 ** 31)), [...party], [met.fighter], 90);
    const own = ownBoss(boss);
    const wounds = met.fighter.hp - Math.max(0, hp[1][0] ?? 0);
    const damage = Math.round(Math.min(met.fighter.hp, wounds * (1 + allied.perks(account).boss)));
    const dead = hp[0].flatMap((left, i) => (left <= 0 && i < party.length ? i : []));
    const killed = (own ?? bosses).hit(boss, account, damage, now);
    const { hitMins } = mapBoss(boss);
    // A full hour's blows of such a party are worth the whole sum.
    const share = Math.min(1, damage / Math.max(1, (play.towns.card(account)?.dps ?? 0) * 90));
    const loot = { ...NO_LOOT, gold: Math.round(hitMins * (play.towns.card(account)?.income ?? 0) * share) };
    const brief = { side: 'att', foe, boss, won: killed, gold: loot.gold, deadAtt: dead.length };
    reports.add(account, brief, {
      ...{ attName: me, defName: foe, att: party, def: [met.fighter], timeline, loot, dealt: damage },
      attDead: dead.map((i) => party[i]?.name ?? ''),
    });
    const fallen = fallenIds(party, dead);
    const until = own?.hurt(now) ?? 0;
    if (until && fallen.length) hurtAbroad.add(account, until);
    play.order(account, w, '_wbRep', { trip: id, fallen, damage, outcome: killed ? 1 : 0, boss: foe, until });
    turn(trip, fallen, killed, loot, 0);
  }

  /** A boss of the map has reached a city. */
  async function strikeCity(tier: number, boss: Fighter, to: number): Promise<void> {
    const { name, loot } = mapBoss(tier);
    if (shielded(to)) return;
    const order = {
      ...{ foe: name, part: 'treasury' as const, attackers: [boss], seed: randomInt(2 ** 31), kind: `wb${tier}` },
      ...{ helpers: [], bonus: allied.perks(to).defence, bossShare: loot, capMinutes: 0 },
    };
    const battle = await battleIn(to, order, play.ask(to, 0, '_raidHit', order));
    if (!battle) return;
    const { won, deadDef } = battle;
    const me = play.accounts.byId(to)?.name ?? '?';
    const brief = { side: 'def', foe: name, boss: tier, won, gold: battle.loot.gold, deadDef: deadDef.length };
    reports.add(to, brief, { ...battle, attName: name, defName: me, defDead: deadDef });
    tellLord(to);
  }

  function comeHome(trip: StoredTrip): void {
    const { id, account, w, loot = NO_LOOT, fame = 0, foe, boss } = trip;
    const gold = Math.round(loot.gold * (1 + allied.perks(account).loot));
    play.order(account, w, '_raidBack', { trip: id, loot: { ...loot, gold }, fame, foe, boss: boss !== undefined });
    trips.end(trip);
    tellLord(account);
  }

  /** One trip at a time: while a city is asked, the clock doesn't ask it again. */
  async function advance(trip: StoredTrip): Promise<void> {
    if (busy.has(trip.id)) return;
    await alone(trip, async () => {
      // The server stopped before it knew who had left.
      if (!trip.party.length && trip.sent !== undefined)
        await gather(trip, play.answerTo(trip.account, '_march', trip.sent));
      else if (!trip.party.length) trips.end(trip);
      else if (trip.state === 'back') comeHome(trip);
      else if (trip.boss !== undefined) fightBoss(trip);
      else await raid(trip);
    });
  }

  function ringBells(now: number): void {
    for (const trip of trips.all()) {
      if (trip.rung || trip.state !== 'out' || trip.boss !== undefined || trip.arrive - now > BELL_MS) continue;
      trips.keep({ ...trip, rung: true }, trip.arrive);
      if (!present(trip.to)) {
        play.ask(trip.to, 0, '_bell', {}).catch((error) => complain(`City ${trip.to}`, error));
      }
    }
  }

  // What a lord decides and asks

  const requestShield: Operation<'requestShield'> = async (who, { kind }) => {
    if (!who) return { err: 'auth' };
    const now = Date.now();
    const err = lords.refuse(who.id, kind, now);
    if (err) return { err };
    if ((await play.ask(who.id, 0, '_shield', { kind: kind as ShieldKind })) !== null) return { err: 'bad' };
    lords.bought(who.id, kind as ShieldKind, now);
    tellLord(who.id);
    return {};
  };

  const setDefTactic: Operation<'setDefTactic'> = (who, { side, tac }) => {
    if (!who) return { err: 'auth' };
    if (side === 'att' && isAttackTactic(tac)) lords.change(who.id, { att: tac });
    else if (side === 'def' && isDefenceTactic(tac)) lords.change(who.id, { def: tac });
    else return { err: 'bad' };
    tellLord(who.id);
    return {};
  };

  const setDefMoves: Operation<'setDefMoves'> = (who, { def }) => {
    if (!who) return { err: 'auth' };
    const moves = def === 'auto' ? null : defenceMoves(def);
    if (def !== 'auto' && !moves) return { err: 'bad' };
    lords.change(who.id, { moves: moves?.slice(0, slotsOf(who.id)) ?? null });
    tellLord(who.id);
    return {};
  };

  const setTactic: Operation<'setTactic'> = (who, { key, side, tac }) => {
    if (!who) return { err: 'auth' };
    const trip = trips.all().find((one) => `m${one.id}` === key && one.state === 'out' && one.boss === undefined);
    if (trip?.account === who.id && side === 'att' && isAttackTactic(tac))
      trips.keep({ ...trip, atac: tac }, trip.arrive);
    else if (trip?.to === who.id && side === 'def' && isDefenceTactic(tac))
      trips.keep({ ...trip, dtac: tac }, trip.arrive);
    else return { err: 'bad' };
    tellLord(who.id);
    return {};
  };

  const roads: Roads = (account, key) => {
    const trip = trips.all().find((one) => `m${one.id}` === key && one.account === account);
    if (!trip?.party.length || busy.has(trip.id)) return null;
    const { state, arrive, depart, back = 0, boss, to } = trip;
    const hasten = (end: number): void => {
      const sooner = state === 'out' ? { arrive: end, road: trip.road ?? arrive - depart } : { back: end };
      trips.keep({ ...trip, ...sooner }, end);
      tellLord(account, to);
    };
    return { end: state === 'out' ? arrive : back, hostile: state === 'out' && boss === undefined, hasten };
  };

  // The clock, and what the map shows

  function tick(): void {
    const now = Date.now();
    for (const trip of trips.due(now)) advance(trip).catch((error) => complain(`Trip ${trip.id}`, error));
    attempt('The bells', () => ringBells(now));
    attempt('The scouts', () => scouts.tick(now));
    attempt('The bosses', () => bosses.tick(now));
    attempt('The fallen', () => fallenAbroad.tick(now));
    attempt('The hurt', () => hurtAbroad.tick(now));
    const here = new Set(play.lords().map(({ account }) => account.id));
    for (const { id } of world.sites()) {
      if (lords.watch(id, here.has(id), hallOf(id), now)) tellLord(id);
    }
  }
  const clock = every(TICK_MS, 'The war', tick);

  world.marks.push(({ id }) => {
    const { shield, kind } = lords.get(id);
    return shield > Date.now() ? { shield, sleep: kind === 'sleep' } : {};
  });
  world.layers.push(({ id }, now) => ({
    bosses: [...bosses.live(id, now), ...allied.bosses().flatMap((some) => some.live(id, now))],
    bossDead: bosses.fallen(id, now),
  }));

  const operations = {
    ...{ sendRaid, sendBossAttack, requestShield, setTactic, setDefTactic, setDefMoves },
    ...rivals,
    ...reports.operations,
    sendScout: scouts.sendScout,
  };
  const report: War['report'] = (account, brief, more) => {
    const id = reports.add(account, brief, more);
    tellLord(account);
    return id;
  };
  const lock: War['lock'] = (account, until) => fallenAbroad.add(account, until);
  return {
    operations,
    tell,
    roads,
    onBossFall,
    marches,
    shielded,
    lock,
    hurt: (account, until) => hurtAbroad.add(account, until),
    tellLord,
    report,
    close: () => clearInterval(clock),
  };
}

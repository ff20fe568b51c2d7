import { randomInt } from 'node:crypto';
import { raidHourWindow } from '../../../src/core/calendar';
import { WEEK_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import type { RaidBattle } from '../../../src/game/defence/raiddefence';
import { isRaidTarget, movesArg, RAID_HOUR_MUL, type RaidPart } from '../../../src/game/online/war';
import type { OrderArgs, OrderOutcome } from '../../../src/game/orders/commands';
import type { Operation } from '../../http';
import type { Site } from '../world';
import { type Aid, fightersOf } from './aid';
import { battleAnswer } from './answers';
import { allies, type WarDesk } from './desk';
import type { Fallen } from './fallen';
import { fallenIds, lockUntil, type Parties } from './parties';
import { type Loot, NEVER, NO_LOOT, type StoredTrip } from './trips';

/** Raids on cities: by one lord, by many together, and by those who are no lords at all. */

/** Raids that one lord may win against another in a week. */
const PAIR_MAX = 3;
/** A city that says nothing for so long is fought as it is stored; one whose lord is away takes a quarter of a minute. */
const SILENCE_MS = 25_000;

export interface Raids {
  readonly sendRaid: Operation<'sendRaid'>;
  /** The city that a lord may attack now, or why he can't. */
  target(account: number, to: unknown): Site | string;
  /** Fights for all squads together; the first is that of the lord who leads them. `over` runs with what comes of it. */
  fight(squads: readonly StoredTrip[], over?: () => void): Promise<void>;
  /** Somebody comes for a city who is no lord: gives the battle, or nothing when there was none. */
  strike(to: number, attack: Strike): Promise<RaidBattle | null>;
}

interface Strike {
  readonly foe: string;
  readonly part: RaidPart;
  readonly attackers: readonly Fighter[];
  readonly kind: string;
  /** Above 0 the part of the usual loot that it takes. */
  readonly bossShare?: number;
  readonly capMinutes?: number;
  readonly route?: OrderArgs<'_raidHit'>['route'];
  /** What the report tells besides. */
  readonly brief: object;
}

const sum = (list: readonly number[]): number => list.reduce((all, n) => all + n, 0);

/** Damage of each squad in a common fight. */
export function dealtBy(squads: readonly StoredTrip[], dmg: readonly number[]): number[] {
  let from = 0;
  return squads.map(({ party }) => {
    const own = dmg.slice(from, from + party.length);
    from += party.length;
    return sum(own);
  });
}

/** Which places in the common list are a squad's. */
export function placesOf(squads: readonly StoredTrip[], squad: StoredTrip): number[] {
  const from = sum(squads.slice(0, squads.indexOf(squad)).map(({ party }) => party.length));
  return squad.party.map((_, i) => from + i);
}

/** Shares a whole number by weight; what is left over goes to the first. */
function shares(n: number, weights: readonly number[]): number[] {
  const all = sum(weights) || 1;
  const parts = weights.map((weight) => Math.floor((n * weight) / all));
  return parts.map((part, i) => (i === 0 ? part + n - sum(parts) : part));
}

/** The loot of a rally by the damage that each squad has dealt. */
function lootOf({ gold, goods, mats }: Loot, dealt: readonly number[]): Loot[] {
  const coins = shares(gold, dealt);
  const things = (all: Readonly<Record<string, number>>, i: number): Record<string, number> =>
    Object.fromEntries(
      Object.entries(all)
        .map(([id, n]) => [id, shares(n, dealt)[i] ?? 0] as const)
        .filter(([, n]) => n > 0),
    );
  return dealt.map((_, i) => ({ gold: coins[i] ?? 0, goods: things(goods, i), mats: things(mats, i) }));
}

export function openRaids(
  desk: WarDesk,
  { parties, aid, fallen }: { parties: Parties; aid: Aid; fallen: Fallen },
): Raids {
  const { db, play, world, lords, trips, reports, revenge, allied, race, nameOf, told } = desk;
  const beaten = db.prepare(
    `SELECT count(*) AS n FROM war_reports
     WHERE account = ? AND time > ? AND brief ->> 'foeId' = ? AND brief ->> 'side' = 'att' AND brief ->> 'won' = 1`,
  );

  /** Who came together, as they joined. */
  const lordsOf = (squads: readonly StoredTrip[]): { u: number; n: string }[] =>
    squads.map(({ account }) => ({ u: account, n: nameOf(account) }));

  const target: Raids['target'] = (account, to) => {
    const site = Number.isSafeInteger(to) ? world.site(Number(to)) : null;
    if (!site || site.id === account) return 'target';
    if (allies(desk, account, site.id)) return 'ally';
    const now = Date.now();
    const { shield, kind } = lords.get(site.id);
    if (shield > now) return kind === 'sleep' ? 'sleep' : 'shield';
    return (beaten.get(account, now - WEEK_MS, site.id) as { n: number }).n >= PAIR_MAX ? 'pair' : site;
  };

  const sendRaid: Raids['sendRaid'] = async (who, args) => {
    const party = parties.partyOf(who, args, 'attack');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const { part } = args;
    if (typeof part !== 'string' || !isRaidTarget(part)) return { err: 'bad' };
    const site = target(who.id, args.to);
    if (typeof site === 'string') return { err: site };
    const moves = movesArg(args.moves, 'att').slice(0, desk.slots(who.id));
    const arrive = Date.now() + parties.road(who.id, party.home, site, true);
    const plan = { to: site.id, foe: nameOf(site.id), part, x: site.x, y: site.y, arrive, moves };
    const sent = await parties.send(who.id, party, plan);
    // Whoever attacks others needs no protection.
    if (!('err' in sent)) lords.change(who.id, { shield: 0, raidMoves: moves });
    told(who.id, site.id);
    return sent;
  };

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

  /** Those who stood by the city and fell. */
  function mourn(guests: readonly StoredTrip[], { helpDead }: RaidBattle, host: string, attacker: string): void {
    aid.fell(guests, helpDead, (trip, ids) => {
      play.order(trip.account, trip.w, '_helpRep', { trip: trip.id, fallen: ids, foe: host, attacker });
      // Its lord may have called it home while the battle raged.
      const now = trips.find(trip.id);
      if (!now) return;
      const party = now.party.filter(({ heroId }) => heroId === undefined || !ids.includes(heroId));
      if (party.length) trips.keep({ ...now, party, n: party.length }, now.back ?? NEVER);
      else trips.end(now);
      told(trip.account);
    });
  }

  /** The goal is shielded or gone: everybody turns. */
  function bounce(squads: readonly StoredTrip[], over: () => void): void {
    play.together(() => {
      over();
      for (const squad of squads) {
        const { id, account, w, to, foe, part } = squad;
        const sleep = lords.get(to).kind === 'sleep';
        const brief = { side: 'att', foe, foeId: to, part, won: false, bounced: true, sleep };
        const report = reports.add(account, brief, { attName: nameOf(account), defName: foe });
        const news = { trip: id, fallen: [], lock: 0, won: false, foe, gold: 0, moves: [] };
        play.order(account, w, '_raidRep', { ...news, bounced: true, sleep, report });
        parties.turn(squad);
      }
    });
  }

  function settle(
    squads: readonly StoredTrip[],
    guests: readonly StoredTrip[],
    battle: RaidBattle,
    over: () => void,
  ): void {
    const [lead] = squads;
    if (!lead) return;
    const { account, to, foe, part } = lead;
    const me = nameOf(account);
    const now = Date.now();
    const { won, deadAtt, deadDef, loot, timeline } = battle;
    const dealt = dealtBy(squads, battle.dmg);
    const spoils = won ? lootOf(loot, dealt) : [];
    const moves = timeline.flatMap(({ mv, side }) => (mv && side === 0 ? mv : []));
    const rally = squads.length > 1 || lead.rally !== undefined ? { rally: squads.length } : {};
    const who = squads.map((squad, i) => ({ name: nameOf(squad.account), dmg: dealt[i] ?? 0 }));
    const attackers = fightersOf(squads);
    const names = {
      attName: me,
      defName: foe,
      attDead: deadAtt.map((i) => attackers[i]?.name ?? ''),
      defDead: deadDef,
      ...(squads.length > 1 && { ral: lordsOf(squads) }),
    };
    const counts = { part, won, ...rally, deadDef: deadDef.length };

    play.together(() => {
      over();
      const verdict = won ? revenge.won(account, to, battle.fame, now) : null;
      if (!won) revenge.lost(account, to);
      for (const [i, squad] of squads.entries()) {
        const places = placesOf(squads, squad);
        const dead = fallenIds(
          squad.party,
          deadAtt.filter((place) => places.includes(place)).map((place) => place - (places[0] ?? 0)),
        );
        const own = spoils[i] ?? NO_LOOT;
        const perk = i === 0 && verdict?.perk ? { perk: verdict.perk } : {};
        const fame = i === 0 && verdict ? verdict.fame : battle.fame;
        const brief = { side: 'att', foe, foeId: to, ...counts, gold: own.gold, deadAtt: dead.length, ...perk };
        const shared = 'rally' in rally ? { own: places, who } : {};
        const report = reports.add(squad.account, brief, { ...battle, ...names, loot: own, fame, ...shared });
        const lock = lockUntil(now);
        if (dead.length) fallen.add(squad.account, lock);
        play.order(squad.account, squad.w, '_raidRep', {
          ...{ trip: squad.id, fallen: dead, lock, won, foe, bounced: false, sleep: false },
          ...{ report, gold: own.gold, moves: i === 0 ? moves : [] },
        });
        parties.turn(squad, { fallen: dead, won, loot: own, fame: won ? fame : 0 });
        if (won) race.score(squad.account, 'raid', battle.mul);
        if (squad.rally !== undefined) race.score(squad.account, 'rally');
      }
      if (verdict && verdict.perk & 1) race.score(account, 'revenge');
      const brief = { side: 'def', foe: me, foeId: account, ...counts, gold: loot.gold, deadAtt: deadAtt.length };
      reports.add(to, { ...brief, ...(verdict && { rv: verdict.right }) }, { ...battle, ...names });
      mourn(guests, battle, foe, me);
      if (verdict) lords.protect(to, verdict.shield, 'raided');
      if (lead.rally !== undefined && allied.of(account)) {
        const line = won ? 'ally.sys.rallyWon' : 'ally.sys.rallyLost';
        allied.say(allied.of(account), line, { def: foe, ...(won && { gold: loot.gold }) });
      }
    });
    told(to);
  }

  return {
    sendRaid,
    target,
    async fight(squads, over = () => {}) {
      const [lead] = squads;
      if (!lead) return;
      const { to, account, engines, moves } = lead;
      const now = Date.now();
      const { shield, def, moves: defMoves } = lords.get(to);
      // A battle that was under way when the server stopped is not fought twice.
      if (lead.hit === undefined && (shield > now || !world.site(to))) return bounce(squads, over);
      const guests = lead.stood?.flatMap((id) => trips.find(id) ?? []) ?? aid.guests(to);
      const helpers = fightersOf(guests);
      const order = {
        ...{ foe: nameOf(account), part: lead.part || ('treasury' as const), attackers: fightersOf(squads) },
        ...{ seed: randomInt(2 ** 31), kind: 'raid', helpers, bonus: allied.perks(to).defence },
        ...{ bossShare: 0, capMinutes: 0, engines, attMoves: moves, defMoves },
        ...{ tactic: lead.atac ?? ('storm' as const), route: lead.dtac ?? def },
        hour: raidHourWindow(now).on ? RAID_HOUR_MUL : 1,
        ...(squads.length > 1 && { rally: lordsOf(squads) }),
      };
      const hit =
        lead.hit ??
        play.together(() => {
          const n = play.order(to, 0, '_raidHit', order);
          trips.keep({ ...lead, hit: n, stood: guests.map(({ id }) => id) }, now);
          return n;
        });
      const answer = play.answerTo(to, '_raidHit', hit);
      const battle = await battleIn(to, order, answer);
      if (battle) return settle(squads, guests, battle, over);
      // A city that can't be asked is not there.
      play.together(() => {
        over();
        for (const squad of squads) parties.turn(squad);
      });
    },
    async strike(to, { foe, part, attackers, kind, bossShare = 0, capMinutes = 0, route, brief }) {
      const guests = aid.guests(to);
      const helpers = fightersOf(guests);
      const order = {
        ...{ foe, part, attackers, seed: randomInt(2 ** 31), kind, helpers, bonus: allied.perks(to).defence },
        ...{ bossShare, capMinutes, route: route ?? lords.get(to).def, defMoves: lords.get(to).moves },
      };
      const battle = await battleIn(to, order, play.ask(to, 0, '_raidHit', order));
      if (!battle) return null;
      const { won, deadDef, loot, deadAtt } = battle;
      const counts = { side: 'def', foe, won, gold: loot.gold, deadAtt: deadAtt.length, deadDef: deadDef.length };
      play.together(() => {
        reports.add(to, { ...counts, ...brief }, { ...battle, attName: foe, defName: nameOf(to), defDead: deadDef });
        mourn(guests, battle, nameOf(to), foe);
      });
      told(to);
      return battle;
    },
  };
}

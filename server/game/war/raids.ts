import { randomInt } from 'node:crypto';
import { raidHourWindow } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import type { RaidBattle } from '../../../src/game/defence/raiddefence';
import {
  HOPELESS_RAIDS,
  isRaidTarget,
  movesArg,
  PAIR_DAYS,
  RAID_HOUR_MUL,
  raidKey,
} from '../../../src/game/online/war';
import type { OrderArgs } from '../../../src/game/orders/commands';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Operation } from '../../http';
import { statements } from '../../statements';
import { moment } from '../moment';
import type { Site } from '../sitestore';
import { ablePart, fightersOf, sendersOf } from './aid';
import { battleAnswer } from './answers';
import { ringBell } from './bell';
import { allies } from './desk';
import type { Answers } from './questions';
import { bounce, lordsOf, type RaidDesk, settle, turnBack } from './raidend';
import { orderedAt, type StoredTrip } from './trips';

/** Raids of lords on each other's cities: by one, or by many together. */

/** Raids that one lord may win against another in a week. */
const PAIR_MAX = 3;
/** A city that says nothing for so long is fought as it is stored; one whose lord is away takes a quarter of a minute. */
const SILENCE_MS = 25_000;

export interface Raids {
  readonly sendRaid: Operation<'sendRaid'>;
  /** The city that a lord may attack now, or why he can't. */
  target(account: number, to: unknown): Site | RefusalIn<'war'>;
  /** Why a city is spared from him: he has won there often enough this week, or lost without a chance today. */
  spared(account: number, to: number): 'pair' | 'hopeless' | '';
  /** Fights for all squads together; the first is that of the lord who leads them. `over` runs with what comes of it. */
  fight(squads: readonly StoredTrip[], over?: () => void): Promise<void>;
}

/** The battle that a city answers the order `hit` with. One that is silent, or answers nonsense, fights as it is stored. */
export async function battleIn(
  { play }: RaidDesk,
  to: number,
  order: OrderArgs<'_raidHit'>,
  hit: number,
): Promise<RaidBattle | null> {
  const answer = play.answerTo(to, '_raidHit', hit);
  const stock = await play.look(to, { about: 'stock', before: hit });
  if (!stock) return null;
  const silence = new Promise<null>((done) => setTimeout(done, SILENCE_MS, null).unref());
  const attackers = order.attackers.length;
  const battle = battleAnswer(await Promise.race([answer, silence]), attackers, stock);
  return battle ?? battleAnswer(await play.rehearse(to, '_raidHit', order), attackers, stock);
}

async function fight(
  desk: RaidDesk,
  all: readonly StoredTrip[],
  over: () => void,
  found: Promise<Answers['stock'] | null>,
): Promise<void> {
  const { play, world, lords, trips, allied, aid, revenge, nameOf, told } = desk;
  const [lead] = all;
  if (!lead) return;
  const { to, account, engines, moves } = lead;
  const stock = await found;
  const now = moment();
  const { kind, def } = lords.get(to);
  const end = (what: () => void): void =>
    play.together(() => {
      over();
      what();
    });
  // A battle that was under way when the server stopped is not fought twice.
  if (lead.hit === undefined) {
    // Whoever has joined his alliance on the way goes home.
    const shield = lords.shielded(to, now) ? kind : null;
    const turned = allies(desk, account, to) ? 'ally' : !world.site(to) ? 'gone' : shield;
    if (turned) return end(() => bounce(desk, all, turned));
  }
  // Nor does anybody else strike an ally, whom he may have joined since the rally set out.
  const friends = lead.hit === undefined ? all.filter(({ account: lord }) => allies(desk, lord, to)) : [];
  if (friends.length) play.together(() => turnBack(desk, friends, 'ally', all.length));
  const squads = all.filter((squad) => !friends.includes(squad));
  const stood = lead.stood?.flatMap((id) => trips.find(id) ?? []).map((trip) => ablePart(trip, now));
  const guests = stood ?? aid.guests(to);
  const land = world.spoils(account, to);
  const order = {
    foe: nameOf(account),
    part: lead.part || ('treasury' as const),
    attackers: fightersOf(squads),
    seed: randomInt(2 ** 31),
    kind: 'raid',
    helpers: fightersOf(guests),
    bonus: allied.perks(to).defence,
    bossShare: 0,
    capMinutes: 0,
    engines,
    attMoves: moves,
    defMoves: lords.movesAgainst(to, raidKey(lead)),
    tactic: lead.atac ?? ('storm' as const),
    route: lead.dtac ?? def,
    hour: raidHourWindow(now).on ? RAID_HOUR_MUL : 1,
    ...(squads.length > 1 && { rally: lordsOf(desk, squads) }),
    peace: revenge.peace(account, to, orderedAt(lead)),
    ...(land > 0 && { land }),
    ...(guests.length > 0 && { stood: sendersOf(desk, guests) }),
    ...(stock && { had: stock.gold }),
  };
  // Where no server ran, nobody has called his heroes home before it.
  if (lead.hit === undefined && !lead.rung) ringBell(desk, to);
  const hit =
    lead.hit ??
    play.together(() => {
      const n = play.order(to, 0, '_raidHit', order);
      // After a stop of the server it is taken up before raids that came later.
      trips.keep({ ...lead, hit: n, stood: guests.map(({ id }) => id) }, Math.min(now, lead.arrive));
      return n;
    });
  const battle = await battleIn(desk, to, order, hit);
  // A city that can't be asked is not there.
  if (!battle) return end(() => bounce(desk, squads, 'gone'));
  end(() => settle(desk, squads, guests, battle, hit, land));
  told(to);
}

export function openRaids(desk: RaidDesk): Raids {
  const { db, world, lords, battles, parties, revenge, nameOf, slots, told } = desk;
  const { number } = statements(db);
  const raided = (how: string) =>
    number(
      `SELECT count(*) FROM war_reports
       WHERE account = ? AND time > ? AND brief ->> 'foeId' = ? AND brief ->> 'side' = 'att' AND brief ->> '${how}' = 1`,
    );
  const [won, lost] = [raided('won'), raided('hopeless')];

  const spared: Raids['spared'] = (account, to) => {
    const now = Date.now();
    // Whoever is offered his revenge may take it: one raid, won or lost, uses it up.
    if (revenge.rights(account, now).some(({ foe }) => foe === to)) return '';
    if (won(account, now - PAIR_DAYS * DAY_MS, to) >= PAIR_MAX) return 'pair';
    return lost(account, now - DAY_MS, to) >= HOPELESS_RAIDS ? 'hopeless' : '';
  };

  const target: Raids['target'] = (account, to) => {
    const site = Number.isSafeInteger(to) ? world.site(Number(to)) : null;
    if (!site || site.id === account) return 'target';
    if (allies(desk, account, site.id)) return 'ally';
    const now = Date.now();
    const { shield, kind } = lords.get(site.id);
    if (shield > now) return kind === 'sleep' ? 'sleep' : 'shield';
    return spared(account, site.id) || site;
  };

  return {
    target,
    spared,
    async sendRaid(who, args, _from, ordered = Date.now()) {
      const party = parties.partyOf(who, args, 'attack');
      if (!who) return { err: 'auth' };
      if (typeof party === 'string') return { err: party };
      const { part } = args;
      if (typeof part !== 'string' || !isRaidTarget(part)) return { err: 'bad' };
      const site = target(who.id, args.to);
      if (typeof site === 'string') return { err: site };
      const moves = movesArg(args.moves, 'att').slice(0, slots(who.id));
      const arrive = Date.now() + parties.road(who.id, party.home, site, true);
      const plan = { to: site.id, foe: nameOf(site.id), part, x: site.x, y: site.y, arrive, ordered, moves };
      const sent = await parties.send(who.id, party, plan);
      if (!sent.err) lords.change(who.id, { raidMoves: moves });
      told(who.id, site.id);
      return sent;
    },
    fight(squads, over = () => {}) {
      const [{ to, hit } = { to: 0 }] = squads;
      // They take of what lies there as they come, so that is asked now: the city may carry out the raid a night later, or after others.
      const found = hit === undefined ? desk.play.look(to, { about: 'stock' }) : Promise.resolve(null);
      found.catch(() => {});
      return battles(to, () => fight(desk, squads, over, found));
    },
  };
}

import { isHopeless, type RaidBattle } from '../../../src/game/defence/raiddefence';
import { LOOTED_MS, lordsLoot, PERK, raidKey, type TurnedBy } from '../../../src/game/online/war';
import type { RallyRow } from '../../../src/game/orders/war';
import { moment } from '../moment';
import { type Aid, fightersOf, sendersOf } from './aid';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';
import { fallenIds, lockUntil, type Parties } from './parties';
import { dealtBy, lootOf, ownPart, placesOf, withHearth } from './shares';
import { NEVER, NO_LOOT, orderedAt, type StoredTrip } from './trips';

/** What comes of a raid: reports, loot, the fallen, and the way home. All of it runs inside the caller's transaction. */

export interface RaidDesk extends WarDesk {
  readonly parties: Parties;
  readonly aid: Aid;
  readonly fallen: Fallen;
}

/** Who came together, as they joined, each under his own banner. */
export const lordsOf = (
  { nameOf, banner }: Pick<WarDesk, 'nameOf' | 'banner'>,
  squads: readonly StoredTrip[],
): RallyRow[] =>
  squads.map(({ account: u }) => {
    const bn = banner(u);
    return { u, n: nameOf(u), ...(bn > 0 && { bn }) };
  });

/** What the lords who stood by a city are told of its battle. */
interface HelpTelling {
  readonly foe: string;
  readonly attacker: string;
  readonly boss?: number | undefined;
  readonly more: object;
}

/** Each lord who stood by the city hears how it went, and who of his fell. */
export function tellHelpers(
  { play, trips, aid, reports, told }: RaidDesk,
  guests: readonly StoredTrip[],
  { won, helpDead, deadAtt, deadDef }: RaidBattle,
  { foe, attacker, boss, more }: HelpTelling,
): void {
  const parties: { trip: StoredTrip; ids: number[] }[] = [];
  aid.fell(guests, helpDead, (trip, ids) => parties.push({ trip, ids }));
  // Of several parties of a lord those speak who have lost somebody.
  parties.sort((one, other) => other.ids.length - one.ids.length);
  // Without a part of the city it counts as nobody's raid or defence.
  const brief = {
    side: 'help',
    foe: attacker,
    ally: foe,
    won,
    deadAtt: deadAtt.length,
    deadDef: deadDef.length,
    ...(boss !== undefined && { boss }),
  };
  const heard = new Map<number, number>();
  for (const { trip, ids } of parties) {
    const { account } = trip;
    if (!ids.length && heard.has(account)) continue;
    const report = heard.get(account) ?? reports.add(account, brief, more);
    heard.set(account, report);
    play.order(account, trip.w, '_helpRep', { trip: trip.id, fallen: ids, foe, attacker, report, won });
    told(account);
    if (!ids.length) continue;
    // Its lord may have called it home while the battle raged.
    const now = trips.find(trip.id);
    if (!now) continue;
    const party = now.party.filter(({ heroId }) => heroId === undefined || !ids.includes(heroId));
    if (party.length) trips.keep({ ...now, party, n: party.length }, now.back ?? NEVER);
    else trips.end(now);
  }
}

/** They have been called to his aid. */
export function tellHisAlliance({ allied, nameOf }: WarDesk, to: number, att: string, won: boolean): void {
  const ally = allied.of(to);
  if (ally) allied.say(ally, won ? 'ally.sys.fell' : 'ally.sys.held', { att, def: nameOf(to) });
}

/** A raid that a shield has turned back, as its goal's lord reads of it. */
interface ShutOut {
  readonly foe: string;
  readonly foeId?: number;
  /** The boss that came, where it was no lord. */
  readonly boss?: number;
  readonly part?: string | undefined;
  readonly raid: string;
  readonly sleep: boolean;
  /** How many lords came together. */
  readonly rally?: number;
}

export function reportShutOut({ reports, nameOf, told }: WarDesk, to: number, raid: ShutOut): void {
  const brief = { side: 'def', ...raid, won: false, bounced: true };
  reports.add(to, brief, { attName: raid.foe, defName: nameOf(to) });
  told(to);
}

/** Who reads in its chat how a rally has ended; 0 for a raid of one lord. */
export const calledFor = (
  { allied }: Pick<WarDesk, 'allied'>,
  { rally, account, ally = allied.of(account) }: StoredTrip,
): number => (rally === undefined ? 0 : ally);

/** They go home without a battle, and their lords read why; `lords`: how many came together. Moves that were never played are never paid for. */
export function turnBack(desk: RaidDesk, squads: readonly StoredTrip[], turned: TurnedBy, lords: number): void {
  const { play, reports, parties, nameOf } = desk;
  const sleep = turned === 'sleep';
  for (const squad of squads) {
    const { id, account, w, to, foe, part, moves } = squad;
    const rally = squad.rally === undefined ? {} : { rally: lords };
    const unplayed = moves.length;
    const brief = { side: 'att', foe, foeId: to, part, won: false, bounced: true, sleep, turned, ...rally };
    const report = reports.add(account, brief, { attName: nameOf(account), defName: foe, unplayed });
    const news = { trip: id, fallen: [], lock: 0, won: false, foe, gold: 0, moves: [] };
    play.order(account, w, '_raidRep', { ...news, bounced: true, sleep, report, turned, unplayed, ...rally });
    parties.turn(squad);
  }
}

/** The goal is shielded, a friend by now, or gone: everybody turns. */
export function bounce(desk: RaidDesk, squads: readonly StoredTrip[], turned: TurnedBy): void {
  const { play, allied, nameOf } = desk;
  const [lead] = squads;
  if (!lead) return;
  // Whose shield has held hears of it.
  if (turned !== 'ally' && turned !== 'gone' && play.accounts.byId(lead.to)) {
    const { account, to, part, rally } = lead;
    const raid = { foe: nameOf(account), foeId: account, part, raid: raidKey(lead), sleep: turned === 'sleep' };
    reportShutOut(desk, to, { ...raid, ...(rally !== undefined && { rally: squads.length }) });
  }
  turnBack(desk, squads, turned, squads.length);
  const ally = calledFor(desk, lead);
  if (ally) allied.say(ally, 'ally.sys.rallyTurned', { def: lead.foe });
}

/** What every report of a battle tells. What his moves have cost the city's lord is his alone. */
function tellingOf(
  desk: RaidDesk,
  squads: readonly StoredTrip[],
  lead: StoredTrip,
  guests: readonly StoredTrip[],
  { fee: _, ...battle }: RaidBattle,
) {
  const { won, deadAtt, deadDef } = battle;
  const stood = sendersOf(desk, guests);
  const attackers = fightersOf(squads);
  const rally = squads.length > 1 || lead.rally !== undefined;
  return {
    counts: {
      part: lead.part,
      won,
      deadDef: deadDef.length,
      ...(rally && { rally: squads.length }),
      ...(isHopeless(battle) && { hopeless: true }),
    },
    more: {
      ...battle,
      attName: desk.nameOf(lead.account),
      defName: lead.foe,
      attDead: deadAtt.map((i) => attackers[i]?.name ?? ''),
      defDead: deadDef,
      ...(squads.length > 1 && { ral: lordsOf(desk, squads) }),
      ...(stood.length > 0 && { stood }),
    },
  };
}

/** Each squad hears how it went and carries its part home; gives the gold that comes to all their lords. */
function sendHome(
  desk: RaidDesk,
  squads: readonly StoredTrip[],
  battle: RaidBattle,
  { counts, more }: ReturnType<typeof tellingOf>,
  leads: { readonly fame: number; readonly perk: number; readonly land: object },
): number {
  const { play, reports, parties, fallen, race, nameOf } = desk;
  const { won, deadAtt, timeline, why } = battle;
  const dealt = dealtBy(squads, battle.dmg);
  const spoils = (won ? lootOf(battle.loot, dealt) : []).map((part, i) => ({
    ...part,
    gold: withHearth(desk, squads[i]?.account ?? 0, part.gold),
  }));
  const moves = timeline.flatMap(({ mv, side }) => (mv && side === 0 ? mv : []));
  const deadOf = (squad: StoredTrip): number[] => {
    const places = placesOf(squads, squad);
    const dead = deadAtt.filter((place) => places.includes(place));
    return fallenIds(
      squad.party,
      dead.map((place) => place - (places[0] ?? 0)),
    );
  };
  const who = squads.map((squad, i) => {
    const fell = deadOf(squad).length;
    return {
      name: nameOf(squad.account),
      dmg: dealt[i] ?? 0,
      gold: spoils[i]?.gold ?? 0,
      ...(won && fell > 0 && { fell }),
      ...(won && fell === squad.party.length && { noneLeft: true as const }),
    };
  });
  const lock = lockUntil(moment());
  for (const [i, squad] of squads.entries()) {
    const { id, account, w, to, foe, rally } = squad;
    if (!play.accounts.byId(account)) continue;
    const dead = deadOf(squad);
    const loot = spoils[i] ?? NO_LOOT;
    const fame = i === 0 ? leads.fame : battle.fame;
    const unplayed = i === 0 ? squad.moves.filter((move) => !moves.includes(move)).length : 0;
    const perk = i === 0 && leads.perk ? { perk: leads.perk } : {};
    const noneLeft = dead.length === squad.party.length;
    const brief = {
      side: 'att',
      foe,
      foeId: to,
      ...counts,
      gold: loot.gold,
      deadAtt: dead.length,
      ...perk,
      ...(won && noneLeft && { noneLeft }),
    };
    const shared = 'rally' in counts ? { ...ownPart(squads, squad, deadAtt), who } : {};
    const land = i === 0 ? leads.land : {};
    const report = reports.add(account, brief, {
      ...more,
      loot,
      fame,
      ...shared,
      ...land,
      ...(unplayed && { unplayed }),
    });
    if (dead.length) fallen.add(account, lock);
    const mates = who.flatMap(({ dmg: _, ...mate }, j) => (j === i ? [] : mate));
    const order = play.order(account, w, '_raidRep', {
      trip: id,
      fallen: dead,
      lock,
      won,
      foe,
      bounced: false,
      sleep: false,
      report,
      gold: loot.gold,
      loot,
      moves: i === 0 ? moves : [],
      ...(rally !== undefined && { rally: squads.length }),
      ...(mates.length > 0 && { mates }),
      ...(unplayed && { unplayed }),
      ...(why && { tac: why.tac }),
      ...(won && battle.mul < 1 && { mul: battle.mul }),
      ...land,
      ...(!noneLeft && { home: moment() + parties.wayHome(squad) }),
      ...(more.stood && { stood: more.stood }),
    });
    if (i === 0 && moves.length) reports.ordered(report, order);
    parties.turn(squad, { fallen: dead, won, loot, fame: won ? fame : 0 });
    if (won) race.score(account, 'raid', battle.mul);
    if (rally !== undefined) race.score(account, 'rally');
  }
  return who.reduce((all, { gold, noneLeft }) => all + lordsLoot(gold, !noneLeft), 0);
}

/**
 * The battle has been fought; the first squad is that of the lord who leads, `hit` the order that told the city, and `spoils` how many
 * border hexes a victory brings him.
 */
export function settle(
  desk: RaidDesk,
  squads: readonly StoredTrip[],
  guests: readonly StoredTrip[],
  battle: RaidBattle,
  hit: number,
  spoils = 0,
): void {
  const { play, reports, revenge, lords, race, allied, nameOf, onRaidWon } = desk;
  const [lead] = squads;
  if (!lead) return;
  const { account, to, foe } = lead;
  const { won, loot, deadAtt, fee } = battle;
  const attacker = nameOf(account);
  // Nobody settles anything with a lord who has left the game while his heroes fought.
  const known = won && play.accounts.byId(account);
  const verdict = known ? revenge.won(account, to, battle.fame, moment(), orderedAt(lead)) : null;
  if (!won) revenge.lost(account, to);
  const telling = tellingOf(desk, squads, lead, guests, battle);
  const land = verdict && spoils > 0 ? { land: spoils } : {};
  const gold = sendHome(desk, squads, battle, telling, {
    fame: verdict?.fame ?? battle.fame,
    perk: verdict?.perk ?? 0,
    land,
  });
  if (verdict && verdict.perk & PERK.revenge) race.score(account, 'revenge');
  const brief = {
    ...telling.counts,
    hit,
    foe: attacker,
    foeId: account,
    gold: loot.gold,
    deadAtt: deadAtt.length,
    fee,
  };
  reports.add(to, { side: 'def', ...brief, ...(verdict && { rv: verdict.right }) }, { ...telling.more, ...land });
  tellHelpers(desk, guests, battle, { foe, attacker, more: telling.more });
  if (won) for (const hear of onRaidWon) hear(account, to, battle.mul);
  if (won) lords.protect(to, verdict?.shield ?? moment() + LOOTED_MS, 'raided');
  tellHisAlliance(desk, to, attacker, won);
  const ally = calledFor(desk, lead);
  if (ally) {
    // In a storehouse there is none.
    const line = gold > 0 ? 'ally.sys.rallyWon' : won ? 'ally.sys.rallyNoGold' : 'ally.sys.rallyLost';
    allied.say(ally, line, { def: foe, ...(gold > 0 && { gold }) });
  }
}

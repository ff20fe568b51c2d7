/*
 * Settles what happens when a squad reaches the caravan it set out for. An escort joins it, turns
 * back or comes home, while robbers either fight or find that there is nothing to rob. Both of
 * these outcomes write the robbers' report and order first and then store whoever is left with the
 * time of their return. The last step passes the loot on in an order and deletes the squad.
 * Between these steps the state lives in the squad store.
 */
import { randomInt } from 'node:crypto';
import { mulberry32 } from '../../../src/core/rand';
import type { Fighter } from '../../../src/core/types/battle';
import { FIGHT_S, twoTeamBattle } from '../../../src/game/battles/twoteam';
import { DEAD_LOCK_MS } from '../../../src/game/online/war';
import type { CaravanLoad } from '../../../src/net/records/reports';
import { moment } from '../moment';
import type { Caravan } from './caravanstore';
import { isAllied, NO_LOOT, nameOf, type Squad, type SquadDesk, type StoredSquad, TRIP_FROM } from './squadbook';

/** Squads meet the caravan that they went for, rob it or ride along, and come home. */

function turn(
  desk: SquadDesk,
  squad: StoredSquad,
  fallen: readonly number[],
  more: Pick<Squad, 'won' | 'loot'> = {},
): void {
  const { war, squads } = desk;
  const party = squad.party.filter(({ heroId }) => heroId === undefined || !fallen.includes(heroId));
  // The way home takes as long as the way out: depart 0 and arrive 700 give moment() + 700.
  const back = moment() + (squad.arrive - squad.depart);
  // The later keys win, so an old state, party or back can't survive the spread. With nobody left
  // there is no way home, and the squad goes.
  if (party.length) squads.keep({ ...squad, ...more, state: 'back', party, back }, back);
  else squads.remove(squad.id);
  war.tellLord(squad.account);
}

/**
 * hp runs parallel to party, and a missing value counts as 0, so as fallen. Fighters without a
 * heroId are left out.
 */
const fallenOf = (party: readonly Fighter[], hp: readonly number[]): number[] =>
  party.flatMap(({ heroId }, i) => ((hp[i] ?? 0) <= 0 && heroId !== undefined ? [heroId] : []));

/** There is nobody to rob any more. */
function miss(desk: SquadDesk, squad: StoredSquad, caravan: Caravan | null): void {
  const { play, war } = desk;
  const { id, account, foe } = squad;
  const allied = caravan !== null && isAllied(desk, account, caravan);
  // The first reason that fits is told: a caravan both robbed and shielded counts as 'robbed'.
  // 'shield' needs no test, as meet has already ruled out a caravan that can be robbed.
  const why = !caravan ? 'gone' : caravan.robbed ? 'robbed' : allied ? 'ally' : 'shield';
  const to = caravan ? nameOf(desk, caravan.receiver) : '';
  const cv: CaravanLoad = { from: foe, to, esc: [], gold: 0, goods: {}, why };
  const names = { attName: nameOf(desk, account), defName: foe, cv };
  const report = war.report(account, { side: 'att', foe, car: 1, won: false, bounced: true }, names);
  const trip = { trip: TRIP_FROM + id, fallen: [], lock: 0, won: false, foe, gold: 0, moves: [] };
  play.order(account, 1, '_raidRep', { ...trip, bounced: true, sleep: false, report, car: why });
  turn(desk, squad, [], { won: false });
}

function fight(desk: SquadDesk, squad: StoredSquad, caravan: Caravan): void {
  const { play, war, caravans, squads } = desk;
  const { id, account, party, foe } = squad;
  const escorts = squads.guardsOf(caravan.id).filter(({ state }) => state === 'station');
  // The caravan's own men stand first, then the parties in the order of escorts. The slices of
  // hp[1] further down rely on this.
  const guards = [...caravans.guards(caravan), ...escorts.flatMap((one) => one.party)];
  const { timeline, hp } = twoTeamBattle(mulberry32(randomInt(2 ** 31)), [...party], guards, FIGHT_S);
  // One guard left standing means that the robbers have lost. With no guards at all, every gives
  // true and they win.
  const won = guards.every((_, i) => (hp[1][i] ?? 0) <= 0);
  const took = won ? caravans.rob(caravan.id) : null;
  const loot = { ...NO_LOOT, ...took };
  const fallen = fallenOf(party, hp[0]);
  const me = nameOf(desk, account);
  const dead = (side: readonly Fighter[], left: readonly number[]): string[] =>
    side.flatMap(({ name }, i) => ((left[i] ?? 0) <= 0 ? [name] : []));
  const [attDead, defDead] = [dead(party, hp[0]), dead(guards, hp[1])];
  const brief = { car: 1, won, gold: loot.gold, deadAtt: attDead.length, deadDef: defDead.length };
  // caravan was read before rob changed the stored row, so gold and goods are the full load here,
  // and took is the part that went.
  const cv: CaravanLoad = {
    from: foe,
    to: nameOf(desk, caravan.receiver),
    gold: caravan.gold,
    goods: caravan.goods,
    esc: [...new Set(escorts.map((one) => nameOf(desk, one.account)))],
    ...(took && { took }),
  };
  const battle = { attName: me, defName: foe, att: party, def: guards, timeline, loot, attDead, defDead, cv };
  const report = war.report(account, { ...brief, side: 'att', foe }, battle);
  const reports = new Map<number, number>();
  const suffered = { ...battle, foeId: account };
  const owners = [caravan.sender, caravan.receiver];
  // The Set gives one report to a lord who is owner and escort at once, or who has two squads
  // here.
  for (const other of new Set([...owners, ...escorts.map((one) => one.account)])) {
    // Whoever only rode along has lost no gold.
    const row = { ...brief, side: 'def', foe: me, ...(!owners.includes(other) && { gold: 0 }) };
    if (play.accounts.byId(other)) reports.set(other, war.report(other, row, suffered));
  }
  for (const [other, direction, name] of [
    [caravan.sender, 'from', cv.to],
    [caravan.receiver, 'to', foe],
  ] as const) {
    const own = reports.get(other);
    const w = play.towns.card(other)?.realm ? 1 : 0;
    const end = { escorts: cv.esc.join(', '), fell: defDead.length, at: caravan.arrive };
    if (own) play.order(other, w, '_carHit', { direction, name, foe: me, by: account, won, loot, report: own, ...end });
  }
  const lock = moment() + DEAD_LOCK_MS;
  if (fallen.length) war.lock(account, lock);
  play.order(account, 1, '_raidRep', {
    trip: TRIP_FROM + id,
    fallen,
    lock,
    won,
    foe,
    bounced: false,
    sleep: false,
    report,
    gold: loot.gold,
    loot,
    moves: [],
    car: won ? 'robbery' : 'repelled',
  });
  turn(desk, squad, fallen, { won, loot });

  // Index of the first escort's man in guards. With 3 own men and parties of 2 and 1, from is 6 -
  // 3 = 3, and the slices are 3 to 5 and 5 to 6, ends excluded.
  let from = guards.length - escorts.reduce((n, one) => n + one.party.length, 0);
  for (const one of escorts) {
    const lost = fallenOf(one.party, hp[1].slice(from, from + one.party.length));
    // This has to come before the continue, or the next escort would be judged by the hit points
    // of this one's men.
    from += one.party.length;
    play.order(one.account, 1, '_helpRep', {
      trip: TRIP_FROM + one.id,
      fallen: lost,
      foe,
      attacker: me,
      report: reports.get(one.account) ?? 0,
      car: won ? 'lost' : 'held',
    });
    if (!lost.length) continue;
    const left = one.party.filter(({ heroId }) => heroId === undefined || !lost.includes(heroId));
    // Survivors keep their 'station' state and ride on until the caravan arrives, even if it has
    // been robbed.
    if (left.length) squads.keep({ ...one, party: left }, caravan.arrive);
    else squads.remove(one.id);
    war.tellLord(one.account);
  }
}

/** What happens where a squad meets its caravan. */
export function meet(desk: SquadDesk, squad: StoredSquad): void {
  const { war, caravans, squads } = desk;
  const caravan = caravans.find(squad.caravan);
  if (squad.mode === 'escort') {
    const toGate = caravan?.receiver === squad.account && { toGate: true as const };
    // The state is checked because the caravan may still be found at the second meeting; without
    // that, an escort would be stationed again instead of going home. toGate is stored here so
    // that the way home can be chosen later without the caravan.
    if (caravan && squad.state === 'out') squads.keep({ ...squad, state: 'station', ...toGate }, caravan.arrive);
    else if (squad.toGate) comeHome(desk, squad);
    else turn(desk, squad, []);
    war.tellLord(squad.account);
    return;
  }
  const open = caravan && !caravan.robbed && !isAllied(desk, squad.account, caravan);
  if (open && !war.shielded(caravan.sender) && !war.shielded(caravan.receiver)) fight(desk, squad, caravan);
  else miss(desk, squad, caravan);
}

export function comeHome(desk: SquadDesk, { id, account, loot = NO_LOOT, foe }: StoredSquad): void {
  const { play, war, squads } = desk;
  play.order(account, 1, '_raidBack', { trip: TRIP_FROM + id, loot, fame: 0, foe, boss: false, car: true });
  squads.remove(id);
  war.tellLord(account);
}

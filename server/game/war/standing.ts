import { raidHourWindow } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import { fieldPower } from '../../../src/game/battles/resolve';
import { bossSign } from '../../../src/game/online/foes';
import { SLEEP_HALL } from '../../../src/game/online/war';
import type { WarMarch, WarState } from '../../../src/net/records/war';
import { aidRoad, heroesWith } from './aid';
import { amongAllies, shutAt, shutBefore, type WarDesk } from './desk';
import type { WarRooms } from './rooms';
import { orderedAt, type StoredTrip } from './trips';

/** How a lord's war stands, as he is told. */

/** How long a lord trusts what his scout has seen. */
const SCOUTED_MS = 60 * MINUTE_MS;

/** By city, which tactic a lord knows of, and since when. */
export const scoutedBy = ({ reports }: Pick<WarDesk, 'reports'>, account: number, now: number) =>
  reports.scouted(account, now - SCOUTED_MS);

/** Nobody learns before the battle what the other side has in mind. */
export function marchOf({ nameOf }: Pick<WarDesk, 'nameOf'>, trip: StoredTrip, me: number): WarMarch {
  const { id, account, to, boss, nest, help, rally, via, foe, n, state, x, y } = trip;
  const { part, depart, arrive, back, ret, won, loot, atac, dtac, engines, turned } = trip;
  const afar = boss !== undefined || nest !== undefined;
  return {
    id,
    kind: rally !== undefined ? 'rally' : help ? 'help' : boss === undefined ? 'raid' : 'boss',
    state,
    from: account,
    fromName: nameOf(account),
    to,
    toName: foe,
    n,
    depart,
    arrive,
    ...(part && { part }),
    ...(boss !== undefined && { boss }),
    ...(nest !== undefined && { nest }),
    ...((afar || turned) && { bx: x, by: y }),
    ...(rally !== undefined && { rally }),
    ...(via !== undefined && { via }),
    ...(back && { back }),
    ...(ret && { ret }),
    ...(won !== undefined && { won }),
    ...(account === me && loot?.gold && { gold: loot.gold }),
    ...(account === me && atac && { atac }),
    ...(me > 0 && to === me && account !== me && { pw: Math.round(fieldPower(trip.party)) }),
    ...(to === me && dtac && { dtac }),
    ...(account === me && engines.length && { eng: engines }),
  };
}

/** It has set out: his city may still refuse to send it, and then it never was a danger to anybody. */
const isReal = ({ party }: StoredTrip): boolean => party.length > 0;

/** A raid on its way that will strike, unless a shield stands before it: whoever has become an ally turns back. */
const isHostile = (war: Pick<WarDesk, 'allied'>, trip: StoredTrip): boolean =>
  Boolean(trip.part) && trip.state === 'out' && isReal(trip) && !amongAllies(war, trip);

/** What it would mean to that city if it won, beside its loot: as the battle will settle it with whoever leads them. */
function fallTo({ world, revenge }: WarRooms, trip: StoredTrip): Pick<WarMarch, 'land' | 'peace'> {
  const { account, via: leader = account, to } = trip;
  const land = world.spoils(leader, to);
  return { ...(land > 0 && { land }), peace: revenge.peace(leader, to, orderedAt(trip)) };
}

export function marchesOf(war: WarRooms, account: number, now: number): WarMarch[] {
  const { trips, threats, marches, parties } = war;
  const scouted = scoutedBy(war, account, now);
  const own = trips
    .all()
    // Squads that still gather against somebody are no news for him.
    .filter((trip) => {
      const { to, state, help } = trip;
      const helps = help && (state === 'out' || state === 'station') && isReal(trip);
      return trip.account === account || (to === account && (helps || isHostile(war, trip)));
    })
    .map((trip) => {
      const own = trip.account === account;
      const sc = own && trip.part ? scouted.get(trip.to) : undefined;
      const shield = own && shutBefore(war, trip);
      const home = own && trip.state === 'out' && !trip.help && trip.arrive + parties.wayHome(trip);
      const fall = !own && !trip.help && fallTo(war, trip);
      return {
        ...marchOf(war, trip, account),
        ...(sc && { sc }),
        ...(shield && { shield }),
        ...(home && { home }),
        ...fall,
      };
    });
  return [...own, ...threats.marches(account), ...marches.flatMap((more) => more(account))];
}

/** Who comes for a lord, as his allies see it. */
type Raider = Pick<WarMarch, 'id' | 'rally' | 'to' | 'toName' | 'fromName' | 'n' | 'arrive'>;

type BossesOut = ReturnType<WarRooms['bosses']['marching']>;

/** The numbers of parties are above 0. */
function bossesBefore({ nameOf }: WarRooms, out: BossesOut, to: number): Raider[] {
  const bosses = out.get(to) ?? [];
  return bosses.map(({ tier, arrive }) => ({
    id: -1 - tier,
    to,
    toName: nameOf(to),
    fromName: bossSign(tier),
    n: 1,
    arrive,
  }));
}

/** Who is on the way to strike other members of the alliance; before a shield nobody needs help, nor against one of them. */
function raidsOnAllies(war: WarRooms, account: number, out: BossesOut): NonNullable<WarState['allyIn']> {
  const { allied, trips, threats, world, parties } = war;
  const home = world.site(account);
  const wayTo = (id: number): number | undefined => {
    const site = world.site(id);
    return home && site ? aidRoad(parties, account, home, site) : undefined;
  };
  const mates = allied.members(allied.of(account)).filter((id) => id !== account);
  if (!mates.length) return [];
  const lordly: Raider[] = trips
    .all()
    .filter((trip) => mates.includes(trip.to) && isHostile(war, trip))
    .map((trip) => marchOf(war, trip, 0));
  return [...lordly, ...mates.flatMap((mate) => [...threats.marches(mate), ...bossesBefore(war, out, mate)])]
    .filter(({ to, arrive }) => !shutAt(war, to, arrive))
    .map(({ id, rally, to, toName, fromName, n, arrive }) => {
      const way = wayTo(to);
      return {
        id,
        to,
        toName,
        fromName,
        n,
        arrive,
        ...(way !== undefined && { way }),
        ...(rally !== undefined && { rally }),
      };
    });
}

/** How long it takes the nearest member of his alliance to be there. */
function nearestAid({ world, allied, parties }: WarRooms, account: number): number | undefined {
  const home = world.site(account);
  const ways = allied.members(allied.of(account)).flatMap((id) => {
    const site = id === account ? null : world.site(id);
    return site && home ? aidRoad(parties, id, site, home) : [];
  });
  return ways.length ? Math.min(...ways) : undefined;
}

const isRaided = (marches: readonly WarMarch[], account: number): boolean =>
  marches.some(({ to, kind, state }) => to === account && kind !== 'help' && state === 'out');

export function warStateOf(war: WarRooms, account: number): WarState {
  const { world, lords, bosses, allied, reports, rallies, scouts, threats, trips, revenge, play } = war;
  const now = Date.now();
  const { shield, kind, shieldCd, slept, att, def, moves, once, raidMoves = [] } = lords.get(account);
  const { on, to } = raidHourWindow(now);
  const out = bosses.marching(now);
  const [coming, ...behind] = out.get(account) ?? [];
  const ally = allied.of(account);
  const spy = reports.spy(account);
  const turned = reports.turned(account);
  const bonus = allied.perks(account).defence;
  const slots = war.slots(account);
  const caravans = war.caravans.flatMap((more) => more(account));
  const robbers = war.robbers.flatMap((more) => more(account));
  const marches = marchesOf(war, account, now);
  const aid = ally && (coming || isRaided(marches, account)) ? nearestAid(war, account) : undefined;
  return {
    me: world.site(account) ? account : 0,
    now,
    marches,
    ...(aid !== undefined && { aid }),
    ...(ally && { rallies: rallies.of(ally, account), allyIn: raidsOnAllies(war, account, out) }),
    scouts: scouts.of(account),
    ...(coming && { bossIn: coming }),
    ...(behind.length && { bossesIn: behind }),
    ...(caravans.length && { caravans }),
    ...(robbers.length && { robbers }),
    hour: { on, to },
    threats: threats.of(account, now),
    help: heroesWith(trips, account),
    ...(bonus && { bonus }),
    tac: { att, def },
    shield,
    ...(kind === 'sleep' && { sleep: true }),
    ...(kind === 'newbie' && shield > now && { newbie: true }),
    shieldCd,
    ...(!slept && (play.towns.card(account)?.hall ?? 0) <= SLEEP_HALL && { sleepFree: true }),
    unread: reports.unread(account),
    lastReport: reports.last(account),
    ...(spy && { spy }),
    ...(turned.length && { turned }),
    ...(slots && { mv: { slots, att: raidMoves, def: moves, ...(once && { once }) } }),
    rev: revenge.rights(account, now),
  };
}

import type { Fighter } from '../../../src/core/types/battle';
import { fieldPower } from '../../../src/game/battles/resolve';
import { ESCORTS_MAX, PARTY_MAX, SQUADS_MAX } from '../../../src/game/online/war';
import type { WarMarch, WarState } from '../../../src/net/records/war';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Operation } from '../../http';
import { complain } from '../faults';
import { asOf } from '../moment';
import type { Play } from '../play';
import type { Site } from '../sitestore';
import { partyAnswer } from '../war/answers';
import { includesHero } from '../war/parties';
import type { World } from '../world';
import { comeHome, meet } from './ambush';
import type { Caravan } from './caravanstore';
import {
  isAllied,
  NO_LOOT,
  nameOf,
  openSquadBook,
  type Squad,
  type SquadDesk,
  type StoredSquad,
  TRIP_FROM,
} from './squadbook';

/** Parties that lie in wait for a caravan, or ride along to guard it. They come from the New Realm. */

interface Squads {
  readonly sendCaravanSquad: Operation<'sendCaravanSquad'>;
  /** Heroes beside a caravan and their power, and those on their way to it. */
  escorts(caravan: number): { readonly here: number; readonly power: number; readonly coming: number };
}

function marchOf(desk: SquadDesk, { id, account, mode, state, foe, party, ...road }: StoredSquad): WarMarch {
  const { caravan: car, depart, arrive, back, won, x, y } = road;
  return {
    id: TRIP_FROM + id,
    kind: mode === 'attack' ? 'car' : 'esc',
    state,
    from: account,
    to: 0,
    fromName: nameOf(desk, account),
    toName: foe,
    n: party.length,
    depart,
    arrive,
    bx: x,
    by: y,
    car,
    ...(back && { back, ret: back - (arrive - depart) }),
    ...(won !== undefined && { won }),
  };
}

// Setting out

function refusal(
  desk: SquadDesk,
  me: number,
  mode: Squad['mode'],
  caravan: Caravan,
  heroes: number,
): DoneOr<'caravan'> {
  const { war, squads } = desk;
  const { id, sender, receiver, robbed } = caravan;
  const own = me === sender || me === receiver;
  const allied = isAllied(desk, me, caravan);
  const mine = squads.ofLord(me).filter(({ state }) => state !== 'back');
  if (mode === 'attack') {
    if (own) return 'carOwn';
    if (allied) return 'carAlly';
    if (war.shielded(sender) || war.shielded(receiver)) return 'carShield';
  } else if (!own && !allied) return 'carSide';
  // Nobody can rob it again: it needs no escort either.
  if (robbed) return 'carRobbed';
  if (mine.some((squad) => squad.caravan === id)) return 'carJoined';
  const same = mine.filter((squad) => squad.mode === mode).length;
  if (mode === 'attack') return same >= SQUADS_MAX ? 'max' : '';
  if (same >= SQUADS_MAX) return 'carEscMax';
  // Of those who are there only the living; the others are still on their way.
  const riding = squads.guardsOf(id).reduce((n, { ids, party }) => n + (party.length || ids.length), 0);
  return riding + heroes > ESCORTS_MAX ? 'carFull' : '';
}

/** Whose load it is, and their allies. */
function sideOf({ caravans, ties }: SquadDesk, id: number): number[] {
  const { sender = 0, receiver = 0 } = caravans.find(id) ?? {};
  const allies = [sender, receiver].flatMap((lord) => ties.members(ties.ally(lord)).map((mate) => mate.id));
  return [...new Set([sender, receiver, ...allies])].filter(Boolean);
}

/** Escorts are told to the quarter minute by when they have to leave. */
const LEAVE_MS = 15_000;

/** Until when an escort of this lord can leave and still be there before the robbers; 0 when none can. */
function escortUntil(
  room: SquadDesk & { readonly world: World },
  account: number,
  { id }: Caravan,
  before: number,
): number {
  const { world, war, caravans, play } = room;
  const home = world.site(account);
  if (!home || !play.towns.card(account)?.realm) return 0;
  const inTime = (turn: number): boolean => {
    const met = caravans.meeting(id, turn * LEAVE_MS, (to) => war.road(account, home, to, false));
    return met !== null && met.at <= before;
  };
  // Whoever leaves later is never there sooner.
  let [can, cannot] = [Math.ceil(Date.now() / LEAVE_MS), Math.ceil(before / LEAVE_MS)];
  if (!inTime(can)) return 0;
  while (cannot - can > 1) {
    const turn = Math.floor((can + cannot) / 2);
    if (inTime(turn)) can = turn;
    else cannot = turn;
  }
  return can * LEAVE_MS;
}

type Robbers = NonNullable<WarState['robbers']>;

/** Whose heroes are after a lord's caravan, and after that of an ally whom he can still help. */
function robbersFor(room: SquadRoom, account: number): Robbers {
  const { caravans, squads, war } = room;
  return squads.robbers().flatMap(({ id, caravan: car, account: by, arrive, party }): Robbers => {
    const caravan = caravans.find(car);
    if (!caravan) return [];
    const { sender, receiver, robbed } = caravan;
    // Of his own shield a lord's page tells him.
    const isShut = [sender, receiver].some((lord) => lord !== account && war.shielded(lord, arrive));
    // He will turn round, as when others were there before him or he has become an ally.
    if (isShut || robbed || isAllied(room, by, caravan)) return [];
    const escort = (lord: number): number =>
      refusal(room, lord, 'escort', caravan, 1) ? 0 : escortUntil(room, lord, caravan, arrive);
    const until = escort(account);
    const beside = squads.guardsOf(car).filter((one) => one.state === 'station' || one.arrive <= arrive);
    const guards = fieldPower([...caravans.guards(caravan), ...beside.flatMap((one) => one.party)]);
    const sides = { n: party.length, pw: fieldPower(party), guards };
    const told = { id, car, byName: nameOf(room, by), arrive, ...sides, ...(until && { escort: until }) };
    if (account !== sender && account !== receiver) return until ? [{ ...told, of: nameOf(room, sender) }] : [];
    // Those of the other lord may be his enemies.
    const allies = room.ties.members(room.ties.ally(account)).map((mate) => mate.id);
    const mates = until ? [] : allies.filter((mate) => mate !== sender && mate !== receiver && escort(mate));
    const load = { gold: caravan.gold, goods: caravan.goods };
    return [{ ...told, load, ...(mates.length && { mates: mates.map((mate) => nameOf(room, mate)) }) }];
  });
}

/** Takes the party that the city sends; without one there is no squad. */
async function gather(desk: SquadDesk, squad: StoredSquad): Promise<boolean> {
  const { play, war, squads } = desk;
  const { id, account, caravan, mode, ids, sent, foe, arrive, depart, ordered = depart } = squad;
  const told = await play.answerTo(account, '_march', sent);
  const stored = await play.look(account, { about: 'party', w: 1, ids });
  const party = stored ? partyAnswer(told, ids, stored) : [];
  play.together(() => {
    if (party.length) {
      squads.keep({ ...squad, party }, arrive);
      if (mode === 'attack') war.unshield(account, ordered);
    } else {
      const home = { trip: TRIP_FROM + id, loot: NO_LOOT, fame: 0, foe, boss: false, car: true };
      if (Array.isArray(told)) play.order(account, 1, '_raidBack', home);
      squads.remove(id);
    }
  });
  // An escort changes how it will end for both lords; their allies only hear of robbers.
  const { sender, receiver } = desk.caravans.find(caravan) ?? { sender: account, receiver: account };
  war.tellLord(...new Set([account, ...(mode === 'attack' ? sideOf(desk, caravan) : [sender, receiver])]));
  return party.length > 0;
}

type Answer = Awaited<ReturnType<Squads['sendCaravanSquad']>>;

interface SquadRoom extends SquadDesk {
  readonly world: World;
  /** While its city is asked, the clock leaves a squad alone. */
  readonly busy: Set<number>;
}

async function alone<T>({ busy }: SquadRoom, { id }: StoredSquad, work: () => Promise<T>): Promise<T> {
  busy.add(id);
  try {
    return await work();
  } finally {
    busy.delete(id);
  }
}

const sendCaravanSquad =
  (room: SquadRoom): Squads['sendCaravanSquad'] =>
  async (who, { ids, w, mode, caravan: id }, _from, ordered = Date.now()) => {
    const { play, world, caravans, squads } = room;
    if (!who) return { err: 'auth' };
    const home = world.site(who.id);
    if (!home) return { err: 'unplaced' };
    if (!play.present(who.id)) return { err: 'offline' };
    const heroes = Array.isArray(ids) ? ids.filter((one): one is number => Number.isSafeInteger(one)) : [];
    if (!heroes.length) return { err: 'empty' };
    if (heroes.length > PARTY_MAX || w !== 1 || (mode !== 'attack' && mode !== 'escort')) return { err: 'bad' };
    const caravan = Number.isSafeInteger(id) ? caravans.find(id as number) : null;
    if (!caravan) return { err: 'car' };
    const err = refusal(room, who.id, mode, caravan, heroes.length);
    if (err) return { err };
    if (squads.ofLord(who.id).some(({ party }) => includesHero(party, heroes))) return { err: 'busy' };
    return setOut(room, who.id, home, caravan, { mode, ids: heroes, ordered });
  };

/** Rides to the point where it will meet the caravan. */
async function setOut(
  room: SquadRoom,
  account: number,
  home: Site,
  caravan: Caravan,
  errand: Pick<Squad, 'mode' | 'ids' | 'ordered'>,
): Promise<Answer> {
  const { play, war, caravans, squads } = room;
  const { mode, ids: heroes } = errand;
  const now = Date.now();
  const meeting = caravans.meeting(caravan.id, now, (to) => war.road(account, home, to, mode === 'attack'));
  if (!meeting) return { err: 'carLate' };
  const foe = nameOf(room, caravan.sender);
  const squad = play.together((): StoredSquad => {
    const place = { x: meeting.x, y: meeting.y, depart: now, arrive: meeting.at };
    const plan: Squad = { ...errand, state: 'out', party: [], sent: 0, foe, ...place };
    const added = squads.add(account, caravan.id, plan);
    const car = mode === 'attack' ? ('rob' as const) : ('escort' as const);
    const order = { trip: TRIP_FROM + added.id, heroes, part: 'boss' as const, foe, car };
    const stored = { ...added, sent: play.order(account, 1, '_march', order) };
    squads.keep(stored, meeting.at);
    return stored;
  });
  return (await alone(room, squad, () => gather(room, squad))) ? {} : { err: 'busy' };
}

async function advance(room: SquadRoom, squad: StoredSquad): Promise<void> {
  // The server stopped before it knew who had left.
  if (!squad.party.length) await gather(room, squad);
  else room.play.together(() => (squad.state === 'back' ? comeHome(room, squad) : meet(room, squad)));
}

export function openSquads(db: Database, play: Play, needs: Omit<SquadRoom, 'play' | 'squads' | 'busy'>): Squads {
  const squads = openSquadBook(db);
  const room: SquadRoom = { ...needs, play, squads, busy: new Set() };
  needs.war.marches.push((account) =>
    squads
      .ofLord(account)
      .filter(({ party }) => party.length > 0)
      .map((squad) => marchOf(room, squad)),
  );
  needs.war.robbers.push((account) => robbersFor(room, account));
  // An escort that was there before the robbers fights them, also where all of it is made up for at once.
  needs.caravans.onRoad.push((now) => {
    for (const squad of squads.due(now).sort((one, other) => one.due - other.due)) {
      if (room.busy.has(squad.id)) continue;
      asOf(squad.due, () => alone(room, squad, () => advance(room, squad))).catch((error) =>
        complain(`The squad ${squad.id}`, error),
      );
    }
  });
  return {
    sendCaravanSquad: sendCaravanSquad(room),
    escorts(caravan) {
      const those = (state: Squad['state']): Fighter[] =>
        squads.guardsOf(caravan).flatMap((one) => (one.state === state ? one.party : []));
      const here = those('station');
      return { here: here.length, power: fieldPower(here), coming: those('out').length };
    },
  };
}

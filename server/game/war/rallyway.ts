import { NEST_LORDS } from '../../../src/game/online/season';
import { attempt, complain } from '../faults';
import { moment } from '../moment';
import type { Site } from '../sitestore';
import type { BossFights } from './bossfights';
import { allies, shutAt, shutBefore, type WarDesk } from './desk';
import { tellLeft } from './leaving';
import type { Nests } from './nests';
import type { Parties } from './parties';
import type { Raids } from './raids';
import type { RallyStore, StoredRally } from './rallystore';
import { NEVER, orderedAt, type StoredTrip } from './trips';

/** A rally's way: it sets out from the city where it has gathered, arrives, or is called off. */

export interface RallyDesk extends WarDesk {
  readonly parties: Parties;
  readonly raids: Raids;
  readonly fights: BossFights;
  readonly nests: Nests;
  readonly rallies: RallyStore;
  /** Those that are being fought. */
  readonly fighting: Set<number>;
}

export const squadsOf = ({ trips }: RallyDesk, id: number): StoredTrip[] =>
  trips.all().filter((trip) => trip.rally === id && trip.state !== 'back');

/** Tells all who see it, and the lord whom it goes to. */
export const tellOf = ({ allied, told }: RallyDesk, { ally, state, to }: StoredRally): void =>
  told(...allied.members(ally), ...(state === 'out' ? [to] : []));

/** Whom it concerns that a rally is off: he may read it only after his heroes have come home. */
const namesIn = ({ nameOf }: RallyDesk, squads: readonly StoredTrip[]): string =>
  squads.map(({ account }) => nameOf(account)).join();

/**
 * Everybody goes home from where he is. `why`: its leader wants it no more, nobody has joined him, its goal has left the map, or its lord
 * is one of them.
 */
export function callOff(desk: RallyDesk, rally: StoredRally, why: 'off' | 'alone' | 'gone' | 'ally' = 'off'): void {
  const { play, rallies, parties, allied, nameOf } = desk;
  play.together(() => {
    rallies.remove(rally.id);
    const squads = squadsOf(desk, rally.id).filter(({ party }) => party.length);
    for (const squad of squads) parties.recall(squad);
    const who = namesIn(desk, squads);
    const { ally, account, foe: def, boss, nest, star = 1 } = rally;
    if (why === 'off') allied.say(ally, 'ally.sys.rallyOff', { by: nameOf(account), def, who });
    else if (why === 'alone') allied.say(ally, 'ally.sys.rallyAlone', { def, who });
    else if (why === 'ally') allied.say(ally, 'ally.sys.rallyAlly', { def, who });
    else if (boss !== undefined) allied.say(ally, 'wb.sys.rallyOff', { wb: boss, who });
    else if (nest !== undefined) allied.say(ally, 'nest.sys.rallyOff', { nest: star, who });
    else allied.say(ally, 'ally.sys.rallyGone', { def, who });
  });
  tellOf(desk, rally);
}

/** Others have felled it, its time is over, or its lord has left the map. */
function isGoalGone({ world, fights, nests }: RallyDesk, { account, to, boss, nest }: StoredRally): boolean {
  if (boss !== undefined) return !fights.meet(boss, account);
  return nest === undefined ? !world.site(to) : !nests.find(nest);
}

/** The lord whom it was to strike has joined the alliance of whoever leads it. */
export const isOnAlly = (desk: RallyDesk, { account, to }: StoredRally): boolean => allies(desk, account, to);

/** How long a rally is on its way from the city where it has gathered. */
export function strikeMs({ parties, fights }: RallyDesk, rally: StoredRally, host: Site): number {
  const { account, boss } = rally;
  const met = boss === undefined ? null : fights.meet(boss, account);
  return boss !== undefined && met ? fights.road(boss, account, host, met) : parties.road(account, host, rally, true);
}

/** Until when the city that a rally goes to is shielded; 0 when nothing will keep it out once it is there. */
export function shieldBefore(desk: RallyDesk, rally: StoredRally): number {
  const { part, to, account, end, arrive: at } = rally;
  const host = desk.world.site(account);
  // Most cities have none, and the way is only reckoned for one that has.
  if (!part || !host || !shutAt(desk, to, 0)) return 0;
  return shutAt(desk, to, at ?? end + strikeMs(desk, rally, host));
}

/** By raid or rally that would come for nothing: how its lords are told. */
export type Shut = ReadonlyMap<string, () => void>;

/** Tells lords at once when a shield shuts out their raid or rally, and when it no longer does; `known` is what they have heard. */
export function watchShields(desk: RallyDesk, known: Shut): Shut {
  const { rallies, trips, told } = desk;
  const shut = new Map<string, () => void>();
  for (const rally of rallies.all()) if (shieldBefore(desk, rally)) shut.set(`r${rally.id}`, () => tellOf(desk, rally));
  for (const trip of trips.all())
    if (trip.rally === undefined && shutBefore(desk, trip)) shut.set(`m${trip.id}`, () => told(trip.account));
  for (const [key, tell] of [...shut, ...known]) if (shut.has(key) !== known.has(key)) tell();
  return shut;
}

function setOut(desk: RallyDesk, rally: StoredRally): void {
  const { play, world, rallies, nests, trips, lords } = desk;
  const { id, account, part, nest, end } = rally;
  const host = world.site(account);
  const there = squadsOf(desk, id).filter(({ party }) => party.length);
  if (!host || !there.some((squad) => squad.account === account)) {
    callOff(desk, rally);
    return;
  }
  const came = new Set(there.map((squad) => squad.account)).size;
  // He has called others because he can't win alone: his heroes would all fall.
  if (part && came < 2) {
    callOff(desk, rally, 'alone');
    return;
  }
  if (nest !== undefined && came < NEST_LORDS) {
    play.together(() => {
      rallies.remove(id);
      nests.few(there, rally.star ?? 1);
    });
    tellOf(desk, rally);
    return;
  }
  const depart = Math.min(end, Date.now());
  const at = depart + strikeMs(desk, rally, host);
  const out: StoredRally = { ...rally, state: 'out', arrive: at, due: at };
  const gone: StoredRally = shieldBefore(desk, out) ? { ...out, vain: true } : out;
  play.together(() => {
    rallies.keep(gone);
    for (const squad of there) {
      trips.keep({ ...squad, state: 'out', depart, arrive: at, ordered: orderedAt(squad) }, NEVER);
      // Whoever attacks others needs no protection; what has protected him only since he joined stays.
      if (part && !gone.vain) lords.expose(squad.account, orderedAt(squad));
    }
  });
  tellOf(desk, gone);
}

async function arrive(desk: RallyDesk, rally: StoredRally): Promise<void> {
  const { rallies, fights, nests, raids, lords } = desk;
  const { id, account, boss, nest, vain, to } = rally;
  const squads = squadsOf(desk, id).filter(({ party }) => party.length);
  const lead = squads.find((squad) => squad.account === account);
  const over = (): void => rallies.remove(id);
  if (!lead) return callOff(desk, rally);
  const force = [lead, ...squads.filter((squad) => squad !== lead)];
  if (nest !== undefined) nests.fight(force, rally.star ?? 1, over);
  else if (boss !== undefined) fights.fight(force, over);
  else {
    // The shield that was to turn them back has fallen before its time.
    if (vain && !lords.shielded(to, moment())) for (const squad of force) lords.expose(squad.account, orderedAt(squad));
    await raids.fight(force, over);
  }
  tellOf(desk, rally);
}

/** What was due has come: it sets out, or it arrives. */
export function proceed(desk: RallyDesk, rally: StoredRally): void {
  const { fighting } = desk;
  if (rally.state === 'gather') setOut(desk, rally);
  else {
    fighting.add(rally.id);
    arrive(desk, rally)
      .catch((error) => complain(`The rally ${rally.id}`, error))
      .finally(() => fighting.delete(rally.id));
  }
}

/** A squad goes home, and those who relied on it hear of it. */
export function withdraw(desk: RallyDesk, trip: StoredTrip, rally: StoredRally): void {
  const { play, parties, nameOf } = desk;
  const { id, account, ally } = rally;
  play.together(() => {
    parties.recall(trip);
    tellLeft(desk, trip, 'ally.sys.rallyLeave', { by: nameOf(account), id }, ally);
  });
  tellOf(desk, rally);
}

/** Sends home whoever came too late, was left alone by a lord who is gone, or is no member any more. */
export function gatherStrays(desk: RallyDesk): void {
  const { play, rallies, allied, trips, parties } = desk;
  const known = new Map(rallies.all().map((rally) => [rally.id, rally]));
  for (const rally of known.values()) {
    if (rally.state !== 'gather') continue;
    attempt(`The rally ${rally.id}`, () => {
      if (allied.of(rally.account) !== rally.ally) callOff(desk, rally);
      else if (isGoalGone(desk, rally)) callOff(desk, rally, 'gone');
      else if (isOnAlly(desk, rally)) callOff(desk, rally, 'ally');
    });
  }
  /** By rally: those whose leader has left the game, and the rally with him. */
  const orphans = new Map<number, StoredTrip[]>();
  for (const trip of trips.all()) {
    if (trip.rally === undefined || trip.state === 'back' || parties.busy(trip)) continue;
    const rally = known.get(trip.rally);
    if (!rally && !play.accounts.byId(trip.via ?? 0))
      orphans.set(trip.rally, [...(orphans.get(trip.rally) ?? []), trip]);
    if (!rally || (rally.state === 'out' && trip.state === 'gather'))
      attempt(`Trip ${trip.id}`, () => parties.recall(trip));
    else if (rally.state === 'gather' && allied.of(trip.account) !== rally.ally)
      attempt(`Trip ${trip.id}`, () => withdraw(desk, trip, rally));
  }
  for (const squads of orphans.values()) {
    const [first] = squads;
    const ally = first && allied.of(first.account);
    if (ally) allied.say(ally, 'ally.sys.rallyLeft', { def: first.foe, who: namesIn(desk, squads) });
  }
}

import { NEST_LORDS } from '../../../src/game/online/season';
import { attempt, complain } from '../faults';
import type { Site } from '../sitestore';
import type { BossFights } from './bossfights';
import type { WarDesk } from './desk';
import type { Nests } from './nests';
import type { Parties } from './parties';
import type { Raids } from './raids';
import type { RallyStore, StoredRally } from './rallystore';
import { NEVER, type StoredTrip } from './trips';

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

/** Everybody goes home from where he is. `gone`: the city that it was to strike. */
export function callOff(desk: RallyDesk, rally: StoredRally, gone = false): void {
  const { play, rallies, parties, allied, nameOf } = desk;
  play.together(() => {
    rallies.remove(rally.id);
    for (const squad of squadsOf(desk, rally.id)) if (squad.party.length) parties.recall(squad);
    const { ally, account, foe: def } = rally;
    if (gone) allied.say(ally, 'ally.sys.rallyGone', { def });
    else allied.say(ally, 'ally.sys.rallyOff', { by: nameOf(account), def });
  });
  tellOf(desk, rally);
}

/** How long a rally is on its way from the city where it has gathered. */
export function strikeMs({ parties, fights }: RallyDesk, rally: StoredRally, host: Site): number {
  const { account, boss } = rally;
  const met = boss === undefined ? null : fights.meet(boss, account);
  return boss !== undefined && met ? fights.road(boss, account, host, met) : parties.road(account, host, rally, true);
}

/** Until when the city that a rally goes to is shielded; 0 when nothing will keep it out once it is there. */
export function shieldBefore(desk: RallyDesk, rally: StoredRally): number {
  const { world, lords } = desk;
  const { part, to, account, end, arrive: at } = rally;
  const { shield } = part && world.site(to) ? lords.get(to) : { shield: 0 };
  const host = world.site(account);
  // Most cities have none, and the way is only reckoned for one that has.
  if (shield <= Date.now() || !host) return 0;
  return shield > (at ?? end + strikeMs(desk, rally, host)) ? shield : 0;
}

/** Tells its lords at once when a rally would come for nothing; `known` are those of which they have heard it. */
export function watchShields(desk: RallyDesk, known: ReadonlySet<number>): ReadonlySet<number> {
  const shut = desk.rallies.all().filter((rally) => shieldBefore(desk, rally) > 0);
  for (const rally of shut) if (!known.has(rally.id)) tellOf(desk, rally);
  return new Set(shut.map(({ id }) => id));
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
  if (nest !== undefined && new Set(there.map((squad) => squad.account)).size < NEST_LORDS) {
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
      trips.keep({ ...squad, state: 'out', depart, arrive: at }, NEVER);
      // Whoever attacks others needs no protection.
      if (part && !gone.vain) lords.change(squad.account, { shield: 0 });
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
  if (nest !== undefined) nests.fight(force, over);
  else if (boss !== undefined) fights.fight(force, over);
  else {
    // The shield that was to turn them back has fallen before its time.
    if (vain && !lords.shielded(to, Date.now())) for (const squad of force) lords.change(squad.account, { shield: 0 });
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

/** Sends home whoever came too late, was left alone by a lord who is gone, or is no member any more. */
export function gatherStrays(desk: RallyDesk): void {
  const { play, rallies, allied, trips, parties, world } = desk;
  const known = new Map(rallies.all().map((rally) => [rally.id, rally]));
  for (const rally of known.values()) {
    const gone = rally.part !== '' && !world.site(rally.to);
    if (rally.state === 'gather' && (gone || allied.of(rally.account) !== rally.ally))
      attempt(`The rally ${rally.id}`, () => callOff(desk, rally, gone));
  }
  /** By rally: one of those whose leader has left the game, and the rally with him. */
  const orphans = new Map<number, StoredTrip>();
  for (const trip of trips.all()) {
    if (trip.rally === undefined || trip.state === 'back' || parties.busy(trip)) continue;
    const rally = known.get(trip.rally);
    if (!rally && !play.accounts.byId(trip.via ?? 0)) orphans.set(trip.rally, trip);
    const astray = !rally || (rally.state === 'out' && trip.state === 'gather');
    if (astray || (rally.state === 'gather' && allied.of(trip.account) !== rally.ally))
      attempt(`Trip ${trip.id}`, () => parties.recall(trip));
  }
  for (const { account, foe } of orphans.values()) {
    const ally = allied.of(account);
    if (ally) allied.say(ally, 'ally.sys.rallyLeft', { def: foe });
  }
}

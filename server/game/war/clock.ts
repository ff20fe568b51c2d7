import { MINUTE_MS } from '../../../src/core/spans';
import { attempt, complain } from '../faults';
import { asOf, missed } from '../moment';
import { bellRings, ringBell } from './bell';
import { amongAllies, shutAt, shutBefore } from './desk';
import type { WarRooms } from './rooms';
import { NEVER, type StoredTrip } from './trips';

/** What happens in the wars without any lord's doing. */

/** While a city is asked for a trip, the clock leaves it alone. */
function advance(war: WarRooms, trip: StoredTrip): Promise<void> {
  const { parties, aid, fights, raids } = war;
  const { state, help, boss, rally, arrive, back = arrive } = trip;
  const work = async (): Promise<void> => {
    if (state === 'back') parties.comeHome(trip);
    // Those go when the others do.
    else if (rally !== undefined || state !== 'out') return;
    else if (help) aid.arrive(trip);
    else if (boss !== undefined) fights.fight([trip]);
    else await raids.fight([trip]);
  };
  return asOf(state === 'back' ? back : arrive, () => parties.alone(trip, work));
}

/** Allies are called when a raid has set out, the heroes of an absent lord shortly before it strikes. */
function warn(war: WarRooms, trip: StoredTrip, now: number): void {
  const { trips, parties, allied, nameOf, told } = war;
  const { rung = false, called = rung, state, part, arrive, rally, via, account, to } = trip;
  // Nobody can be there in time for one that is made up for.
  if ((called && rung) || state !== 'out' || !part || parties.busy(trip) || missed(arrive)) return;
  const rings = !rung && bellRings(war, to, { arrive, now });
  // Whoever joins an alliance while they are on the road can still be helped.
  const ally = called ? 0 : allied.of(to);
  if (!ally && !rings) return;
  // Should the shield fall before they are there, or one of the two leave the alliance, it still happens.
  if (shutBefore(war, trip) || amongAllies(war, trip)) return;
  const noted = { called: called || ally > 0, rung: rung || rings };
  trips.keep({ ...trip, ...noted }, rally === undefined ? arrive : NEVER);
  // The squads of a rally are one raid.
  if (rally !== undefined && via !== account) return;
  if (ally) {
    const min = Math.max(1, Math.round((arrive - now) / MINUTE_MS));
    allied.say(ally, 'ally.sys.incoming', { att: nameOf(account), def: nameOf(to), min, to });
    told(...allied.members(ally));
  }
  if (rings) ringBell(war, to);
}

function warnAll(war: WarRooms, now: number): void {
  for (const trip of war.trips.all()) attempt(`The warning of trip ${trip.id}`, () => warn(war, trip, now));
}

/**
 * Until when a lord who has come back keeps his Sleep Shield. Nobody has warned him of those on the road who would have been turned back by
 * it: it stays up until the last of them has come.
 */
function calmFrom(war: WarRooms, city: number, now: number): number {
  const { trips, threats, bosses } = war;
  const raids = trips.all().filter(({ to, state, part }) => to === city && state === 'out' && part);
  const coming = [...raids, ...threats.marches(city), ...(bosses.marching(now).get(city) ?? [])];
  const vain = coming.filter(({ arrive }) => shutAt(war, city, arrive));
  return Math.max(now, ...vain.map(({ arrive }) => arrive + MINUTE_MS));
}

/** Notes who is there, also without a place on the map. Small cities are safe while their lords sleep. */
function watchOver(war: WarRooms, now: number): void {
  const { play, world, lords, told } = war;
  const here = play.playing();
  for (const id of new Set([...here, ...world.sites().map((site) => site.id)])) {
    attempt(`The sleep of city ${id}`, () => {
      const hall = play.towns.card(id)?.hall ?? 0;
      if (lords.watch(id, here.has(id), hall, now, () => calmFrom(war, id, now))) told(id);
    });
  }
}

export function tickWar(war: WarRooms): void {
  const now = Date.now();
  const { trips, parties } = war;
  for (const trip of trips.due(now))
    if (!parties.busy(trip)) advance(war, trip).catch((error) => complain(`Trip ${trip.id}`, error));
  attempt('The reinforcements', war.aid.tick);
  attempt('The rallies', () => war.rallies.tick(now));
  attempt('The Realm Lords', () => war.threats.tick(now));
  attempt('The warnings', () => warnAll(war, now));
  attempt('The scouts', () => war.scouts.tick(now));
  attempt('The bosses', () => war.bosses.tick(now));
  attempt('The nests', () => war.nests.tick(now));
  attempt('The Black Raid Night', () => war.nights.tick(now));
  attempt('The banners', () => war.revenge.tick(now));
  attempt('The fallen', () => war.fallen.tick(now));
  attempt('The hurt', () => war.hurt.tick(now));
  attempt('The sleepers', () => watchOver(war, now));
}

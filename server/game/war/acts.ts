import type { ShieldKind } from '../../../src/game/online/war';
import type { Operation, Operations } from '../../http';
import type { Road } from '../gems/gems';
import { amongAllies, shutBefore } from './desk';
import { tellLeft } from './leaving';
import { defenceMoves, isAttackTactic, isDefenceTactic } from './lords';
import type { WarRooms } from './rooms';

/** What a lord decides for his wars. */

type WarActs = Operations<'requestShield' | 'setTactic' | 'setDefTactic' | 'setDefMoves' | 'recallMarch'>;

/** `m` and a party, or `r` and a rally. */
function readKey(key: unknown): { readonly kind?: string | undefined; readonly id: number } {
  const [, kind, id] = /^([mr])(\d{1,15})$/.exec(String(key)) ?? [];
  return { kind, id: Number(id) };
}

function requestShield({ lords, dues, told }: WarRooms): Operation<'requestShield'> {
  dues.onAnswer('shield', (account, { kind }, answer) => () => {
    if (answer === null) lords.bought(account, kind as ShieldKind, Date.now());
    told(account);
  });
  return async (who, { kind }) => {
    if (!who) return { err: 'auth' };
    const err = lords.refuse(who.id, kind, Date.now());
    // The next one has to wait for the end of the one that his city is paying for.
    if (err || dues.open(who.id, 'shield').length) return { err: err ?? 'cd' };
    const args = { kind: kind as ShieldKind };
    const answer = await dues.ask(who.id, 'shield', args, { w: 0, name: '_shield', args });
    return answer === null ? {} : { err: 'told' };
  };
}

const setDefTactic =
  ({ lords, told }: WarRooms): Operation<'setDefTactic'> =>
  (who, { side, tac }) => {
    if (!who) return { err: 'auth' };
    if (side === 'att' && isAttackTactic(tac)) lords.change(who.id, { att: tac });
    else if (side === 'def' && isDefenceTactic(tac)) lords.change(who.id, { def: tac });
    else return { err: 'bad' };
    told(who.id);
    return {};
  };

const setDefMoves =
  ({ lords, slots, told }: WarRooms): Operation<'setDefMoves'> =>
  (who, { def, raid }) => {
    if (!who) return { err: 'auth' };
    const chosen = def === 'auto' ? null : defenceMoves(def);
    if ((def !== 'auto' && !chosen) || (raid !== undefined && !readKey(raid).kind)) return { err: 'bad' };
    lords.setMoves(who.id, chosen?.slice(0, slots(who.id)) ?? null, raid === undefined ? raid : String(raid));
    told(who.id);
    return {};
  };

/** For a party or a rally that is on its way. */
const setTactic =
  ({ trips, parties, rallies, threats, told }: WarRooms): Operation<'setTactic'> =>
  (who, { key, side, tac }) => {
    if (!who) return { err: 'auth' };
    const attack = side === 'att' && isAttackTactic(tac) ? { atac: tac } : null;
    const defence = side === 'def' && isDefenceTactic(tac) ? { dtac: tac } : null;
    const tactic = attack ?? defence;
    const { kind, id } = readKey(key);
    if (!tactic) return { err: 'bad' };
    const trip = kind === 'm' ? trips.find(id) : undefined;
    const mine = trip?.state === 'out' && trip.part && (attack ? trip.account : trip.to) === who.id;
    if (kind === 'r' && rallies.setTactic(id, who.id, tactic)) told(who.id);
    else if (defence && threats.setTactic(id, who.id, defence.dtac)) told(who.id);
    else if (trip && mine && trip.rally === undefined && !parties.busy(trip)) {
      trips.keep({ ...trip, ...tactic }, trip.arrive);
      told(who.id);
    } else return { err: 'bad' };
    return {};
  };

/**
 * Those who stand by somebody, are on their way to him or wait for a rally can be called back, and whoever marches on a city
 * that has a shield by now.
 */
const recallMarch =
  (war: WarRooms): Operation<'recallMarch'> =>
  (who, { march }) => {
    if (!who) return { err: 'auth' };
    const { play, trips, parties, rallies } = war;
    const trip = Number.isSafeInteger(march) ? trips.find(Number(march)) : undefined;
    if (!trip || trip.state === 'back' || parties.busy(trip)) return { err: 'bad' };
    const own = trip.account === who.id;
    if (trip.help && (own || trip.to === who.id)) {
      play.together(() => {
        parties.recall(trip);
        if (own) tellLeft(war, trip, 'ally.sys.helpLeave', { def: trip.foe });
      });
      return {};
    }
    const stops = own && (trip.state === 'gather' || shutBefore(war, trip) > 0);
    if (stops && rallies.recall(trip)) return {};
    // It has set out while he pressed.
    return { err: own && trip.rally !== undefined ? 'rally' : 'bad' };
  };

export const warActs = (war: WarRooms): WarActs => ({
  requestShield: requestShield(war),
  setTactic: setTactic(war),
  setDefTactic: setDefTactic(war),
  setDefMoves: setDefMoves(war),
  recallMarch: recallMarch(war),
});

/** A lord's own party or rally on its way, and how to bring its end forward. */
export function roadOf(war: WarRooms, account: number, key: string): Road | null {
  const { trips, parties, rallies, told } = war;
  const { kind, id } = readKey(key);
  if (kind === 'r') return rallies.road(id, account);
  const trip = trips.find(id);
  if (trip?.account !== account || parties.busy(trip)) return null;
  const { state, arrive, depart, back = 0, part, to, rally } = trip;
  if (state !== 'back' && (state !== 'out' || rally !== undefined)) return null;
  // They would only turn back the sooner.
  if (shutBefore(war, trip) || (state === 'out' && part && amongAllies(war, trip))) return null;
  const hasten = (end: number): void => {
    const sooner = state === 'out' ? { arrive: end, road: trip.road ?? arrive - depart } : { back: end };
    trips.keep({ ...trip, ...sooner }, end);
    told(account, to);
  };
  return { end: state === 'out' ? arrive : back, hostile: state === 'out' && part !== '', hasten };
}

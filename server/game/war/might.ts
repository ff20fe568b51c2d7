import { mulberry32 } from '../../../src/core/rand';
import type { Fighter } from '../../../src/core/types/battle';
import { FIGHT_S, twoTeamBattle } from '../../../src/game/battles/twoteam';
import type { Neighbour } from '../towns';

/** What lords can do to a boss that they share: its health is made for fights as they really go. */

/** So many level out luck. */
const FIGHTS = 3;
const ENDLESS = 1e15;
const BEST = 10;

/** How hard, how often and how many at once a boss strikes. */
type Bite = Pick<Fighter, 'atk' | 'cd' | 'cleave'>;

/** The best party of a lord. A card from before that was noted knows ten heroes together. */
const partyOf = ({ party, dps, body }: Neighbour): readonly Fighter[] =>
  party.length
    ? party
    : Array.from({ length: BEST }, () => ({ name: '', cls: 'warrior', level: 1, hp: body, atk: dps / BEST, cd: 1 }));

/** Damage that the best parties of some lords deal together, before all have fallen or the time is up. */
export function tollOf(lords: readonly Neighbour[], bite: Bite): number {
  const party = lords.flatMap(partyOf);
  const foe = { ...bite, name: '', cls: 'warrior', level: 1, hp: ENDLESS, mon: 'wb' };
  let dealt = 0;
  for (let seed = 1; seed <= FIGHTS; seed++) {
    const { hp } = twoTeamBattle(mulberry32(seed), party, [foe], FIGHT_S);
    dealt += ENDLESS - (hp[1][0] ?? 0);
  }
  return dealt / FIGHTS;
}

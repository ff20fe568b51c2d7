import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { healWounds } from '../online/pvp';
import { unlockFallen } from '../online/war';
import { serverTime } from './clock';

/** What is over ends by itself, whatever its lord does meanwhile. */

/** He fell on his way to the gate, and his party or the other diggers left without him. */
const stayedHome = ({ raid, dig, state, goal }: Hero): boolean =>
  (dig ? goal.k !== 'dig' : raid !== undefined && goal.k !== 'raid') && state !== 'away' && state !== 'dead';

export function endWhatIsOver(city: City): void {
  const now = serverTime(city);
  if (now !== undefined) {
    healWounds(city, now);
    unlockFallen(city, now);
  }
  for (const hero of city.heroes) if (stayedHome(hero)) hero.raid = hero.help = hero.dig = undefined;
}

import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { healWounds } from '../online/pvp';
import { unlockFallen } from '../online/war';
import { serverTime } from './clock';

/** What is over ends by itself, whatever its lord does meanwhile. */

/** He fell on his way to the gate, and his party left without him. */
const stayedHome = ({ raid, state, goal }: Hero): boolean =>
  raid !== undefined && state !== 'away' && state !== 'dead' && goal.k !== 'raid';

export function endWhatIsOver(city: City): void {
  const now = serverTime(city);
  if (now !== undefined) {
    healWounds(city, now);
    unlockFallen(city, now);
  }
  for (const hero of city.heroes) if (stayedHome(hero)) hero.raid = hero.help = undefined;
}

import { isRealm } from '../../core/state/city';
import { RNIGHT_WAVES } from '../../core/tables/raidnight';
import type { City } from '../../core/types/city';
import { lichEligible } from '../defence/lich';
import { musterOn } from '../defence/muster';
import { staysHome } from './roster';

/** Who is needed at home just now: whoever sends heroes out or lets them go asks here. */

export type Call = 'age' | 'wall' | 'altar' | 'night';

/** Whoever sets out later isn't back in time, in seconds. */
const ERRAND_S = 240;

const CALLS: Readonly<Record<Call, (city: City) => boolean>> = {
  age: staysHome,
  wall: (city) => musterOn(city),
  altar: (city) => !isRealm(city) && (city.worldBoss.active || (lichEligible(city) && city.worldBoss.timer < ERRAND_S)),
  night: ({ rnight, time }) =>
    rnight !== undefined && rnight.f === 0 && rnight.w < RNIGHT_WAVES && time - rnight.t < ERRAND_S,
};

/** What calls the city's heroes, now or so soon that nobody would be back from an errand. */
export function wantedBy(city: City): Call | undefined {
  for (const call in CALLS) if (CALLS[call as Call](city)) return call as Call;
  return undefined;
}

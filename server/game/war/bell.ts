import { BELL_MS } from '../../../src/game/online/war';
import { complain } from '../faults';
import { shutAt, type WarDesk } from './desk';

/** The bell of a city calls its heroes home while their lord is away, whoever comes: lords, Realm Lords or a boss. */

/** It is time for it, and no shield will keep them out. */
export const bellRings = (
  desk: Pick<WarDesk, 'lords' | 'world'>,
  city: number,
  { arrive, now }: { readonly arrive: number; readonly now: number },
): boolean => arrive - now <= BELL_MS && !shutAt(desk, city, arrive);

/** Once for each of them; whoever is there calls his heroes himself. */
export function ringBell({ play }: Pick<WarDesk, 'play'>, city: number): void {
  if (play.present(city)) return;
  play.ask(city, 0, '_bell', {}).catch((error) => complain(`City ${city}`, error));
}

import type { City } from '../../src/core/types/city';
import { grownCity } from '../bench/growncity';

/** For pictures of the New Realm: a grown city at a place of the Sky Isles, `site=x,y` in the address. */
export function city(): City {
  const [x = 0, y = 0] = (new URLSearchParams(location.search).get('site') || '168,525').split(',').map(Number);
  return grownCity(20, 0.1, { x, y });
}

/** So much land takes its time to draw. */
export const frames = 10;

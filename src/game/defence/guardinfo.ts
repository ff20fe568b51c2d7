import type { City } from '../../core/types/city';

/** The hired guard company. */

export const guardsActive = (city: City): boolean => (city.guard?.end ?? 0) > city.time;

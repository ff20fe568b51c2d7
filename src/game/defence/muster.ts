import type { City } from '../../core/types/city';

/** Whether the lord has called his heroes to the gate. */

/** The heroes are called to the wall and stay in the city until the muster ends. */
export const musterOn = (city: City): boolean => (city.muster ?? 0) > city.time;

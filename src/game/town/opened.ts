import { hallLevel, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';

/** What a castle must have grown for. */

export const BOARD_HALL = 2;
export const BAZAAR_HALL = 3;
/** Before that the Vale's test has nothing to give. */
export const VALE_HALL = 5;

export const missionsOpen = (city: City): boolean => isRealm(city) || hallLevel(city) >= BOARD_HALL;
export const bazaarOpen = (city: City): boolean => hallLevel(city) >= BAZAAR_HALL;

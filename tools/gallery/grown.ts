import type { City } from '../../src/core/types/city';
import { grownCity } from '../bench/growncity';

/** For pictures of the city: one that has stood for long, with forty heroes. */
export const city = (): City => grownCity(40, 2);

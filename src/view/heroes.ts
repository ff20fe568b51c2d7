import type { City } from '../core/types/city';
import type { CityView } from './city';

/** The heroes in the streets and in the field. */

export function syncHeroes(_view: CityView, _city: City, _dt: number): void {}

import type { City } from '../core/types/city';
import type { CityView } from './city';

/** Showers over the city. */
export function updateRain(view: CityView, _city: City, _dt: number): void {
  view.rain = view.rainForce ?? 0;
}

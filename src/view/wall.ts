import type { City } from '../core/types/city';
import type { CityView } from './city';

/** The city's wall and what was built onto it. */

export function syncWall(_view: CityView, _city: City, _dt: number): void {}

export function syncAddons(_view: CityView, _city: City): void {}

/** Boiling oil pours from the gate nearest to a point. */
export function pourOil(view: CityView, x: number, z: number): void {
  view.fx.burst(x, z, 0xffa030, 24, 4, 0.22, 0.3);
  view.fx.ring(x, z, 0xff8020, 6, 0.9);
}

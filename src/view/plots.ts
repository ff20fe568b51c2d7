import type { City } from '../core/types/city';
import type { CityView } from './city';

/** The buildings on their plots. */

export function syncMine(_view: CityView, _city: City): void {}

export function syncPlots(_view: CityView, _city: City, _dt: number): void {}

export function updateBldLive(_view: CityView, _city: City, _dt: number): void {}

export interface TowerShot {
  x: number;
  y: number;
  z: number;
  /** Kind of tower, and which of a missile tower's tubes. */
  k: string;
  j?: number | undefined;
}

/** Where a wall tower's shot leaves its barrel. */
export function defMuzzle(_view: CityView, _city: City, { x, y, z }: TowerShot): [number, number, number] {
  return [x, y, z];
}

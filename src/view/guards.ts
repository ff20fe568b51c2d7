import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { CityView } from './city';

/** The guard company on the wall, and the traveller on his mech. */

export function syncGuards(_view: CityView, _city: City, _dt: number): void {}

export function syncGuest(_view: CityView, _city: City, _dt: number): void {}

export function guestEvent(_view: CityView, _event: ViewEvent, _seen: boolean): void {}

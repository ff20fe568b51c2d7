import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { CityView } from './city';

/** Everything that hunts and is hunted. */

export function syncMonsters(_view: CityView, _city: City, _dt: number, _events: readonly ViewEvent[]): void {}

import type { CityView } from './city';

/** Heroes who cross the warp portal. */

export function warpEvent(_view: CityView, _hero: number, _leaving: boolean): void {}

export function updateGate(_view: CityView, _dt: number): void {}

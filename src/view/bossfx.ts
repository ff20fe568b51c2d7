/*
 * Gives the event reactions something to call for a boss's cast and blast; the bodies are empty,
 * so a call changes nothing.
 */
import type { ViewEvent } from '../core/types/events';
import type { CityView } from './city';
import type { MonsterFigure } from './types';

/** What a boss's blows look like. */

export function procStrike(
  _view: CityView,
  _figure: MonsterFigure,
  _x: number,
  _z: number,
  _heavy: boolean | undefined,
): void {}

export function wbCastFx(_view: CityView, _event: ViewEvent, _seen: boolean): void {}

export function wbBlastFx(_view: CityView, _event: ViewEvent, _seen: boolean): void {}

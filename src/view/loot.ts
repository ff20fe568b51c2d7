/*
 * Answers each kill with zero drops started and does nothing for an item; neither function reads
 * its arguments or touches the view.
 */
import type { ViewEvent } from '../core/types/events';
import type { CityView } from './city';

/** What the fallen leave behind. */

/** Drops started: 0 or 1. */
export function lootKill(_view: CityView, _events: readonly ViewEvent[], _index: number, _kill: ViewEvent): number {
  return 0;
}

export function lootItem(
  _view: CityView,
  _events: readonly ViewEvent[],
  _index: number,
  _hero: number,
  _x: number,
  _z: number,
  _kind: string,
  _amount: number,
  _label: string | undefined,
  _boss: boolean,
): void {}

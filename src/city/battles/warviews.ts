import type { CityView } from '../city';
import { makeFighter } from '../heroes/fighter';
import type { LairScene } from '../types';

/** Battle grounds of their own: they load with the first fight that takes place on one. */

/** More grounds than that are not kept; the one that is shown stays. */
const KEPT = 3;

let room: typeof import('../../modes/battles/warview') | null = null;

export async function loadWarViews(): Promise<void> {
  room ??= await import('../../modes/battles/warview').catch(() => null);
}

/** Null while they can't be loaded. */
export function makeWarView(view: CityView, tier: number, place: string): LairScene | null {
  if (!room) return null;
  const { lairs, lair: shown } = view.shows;
  for (const [key, lair] of lairs) {
    if (lairs.size < KEPT) break;
    if (lair === shown) continue;
    lair.dispose();
    lairs.delete(key);
  }
  return new room.WarView(
    tier,
    view.camera,
    view.fxLayer,
    (id, kind, extra) => makeFighter(view, id, kind, extra),
    (amount) => view.rock(amount),
    place,
  );
}

import { isTouchDevice } from '../../settings/gfx';
import type { CityView } from '../city';
import { makeFighter } from '../heroes/fighter';
import { formRanks } from '../heroes/heroranks';
import type { LairScene } from '../types';

/** Battle grounds of their own: they load with the first fight that takes place on one. */

/** More grounds than that are not kept; the one that is shown stays. Each holds some 70 MB, which a phone has no room for. */
const keptGrounds = (): number => (isTouchDevice() ? 1 : 3);

let room: typeof import('../../modes/battles/warview') | null = null;

export async function loadWarViews(): Promise<void> {
  room ??= await import('../../modes/battles/warview').catch(() => null);
}

/** Null while they can't be loaded. */
export function* raiseWarView(view: CityView, tier: number, place: string): Generator<void, LairScene | null> {
  const { lairs } = view.shows;
  const key = `${tier}:${place}`;
  if (!room || lairs.has(key)) return lairs.get(key) ?? null;
  const ground = yield* room.raiseGround(tier, place);
  // Whoever asked for the same one meanwhile was faster.
  const known = lairs.get(key);
  if (known) return known;
  for (const [old, lair] of lairs) {
    if (lairs.size < keptGrounds()) break;
    if (lair === view.shows.lair) continue;
    lair.dispose();
    lairs.delete(old);
  }
  const made = new room.WarView(
    tier,
    ground,
    view.camera,
    view.fxLayer,
    (id, kind, extra) => makeFighter(view, id, kind, extra),
    (amount) => view.cam.rock(amount),
    place,
    (scene) => formRanks(view, scene, view.lambert),
  );
  lairs.set(key, made);
  yield* made.warm();
  return made;
}

import { FIELD_TIER } from '../../../city/battles/warground';
import { BATTLEFIELD } from './battlefield';
import { WYRM_CRATER } from './crater';
import { REALM_OF_DEATH } from './graves';
import { keepArenaTheme } from './keeparena';
import { isKeepGround, keepZoneTheme } from './keepzones';
import type { BackdropTheme } from './kit';
import { GLUTTON_MIRE } from './mire';
import { COLOSSUS_QUARRY } from './quarry';
import { WORLD_RIFT } from './rift';
import { VIOLET_SANCTUM } from './sanctum';
import { siegeBackdrop } from './siege';
import { STADIUM } from './stadium';

/** By the ground that a fight asks for: six lairs, the field, both keeps, and a siege by day and by night. */
export const BACKDROP_THEMES: readonly BackdropTheme[] = [
  GLUTTON_MIRE,
  COLOSSUS_QUARRY,
  WYRM_CRATER,
  WORLD_RIFT,
  REALM_OF_DEATH,
  VIOLET_SANCTUM,
  BATTLEFIELD,
  keepArenaTheme(0),
  keepArenaTheme(1),
  siegeBackdrop(false),
  siegeBackdrop(true),
];

/** The keep that is fought in, or null elsewhere. */
export const keepOfTier = (tier: number): 0 | 1 | null => (tier === 7 ? 0 : tier === 8 ? 1 : null);

/** Fights in a keep take place in one of its zones, where they name one, and the field has an arena. */
export function backdropOf(tier: number, place = ''): BackdropTheme {
  const keep = keepOfTier(tier);
  if (keep !== null && isKeepGround(place)) return keepZoneTheme(keep, place);
  if (tier === FIELD_TIER && place === 'arena') return STADIUM;
  return BACKDROP_THEMES[tier] ?? GLUTTON_MIRE;
}

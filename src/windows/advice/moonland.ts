import { t } from '../../core/i18n';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { moonKeepsOut } from '../../game/heroes/zonerules';
import { explore, type Step } from './steps';

/** A new land under the Crimson Moon: only those whom their lord picks go there, and it shines for weeks. */

/** Whoever has its price so many times needn't wait. */
const PURSE = 3;
export const moonWaits = (city: City, z: number): boolean =>
  moonKeepsOut(city, z) && city.treasury < PURSE * (cityZones(city)[z]?.unlockCost ?? 0);

/** As `explore`; under the moon it says who will go. */
export function openLand(city: City, z: number, why = ''): Step {
  const step = explore(city, z, why);
  if (!moonKeepsOut(city, z)) return step;
  return { ...step, adds: [t('rira.now.youPick'), step.adds].filter(Boolean).join(' · ') };
}

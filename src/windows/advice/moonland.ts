import { t } from '../../core/i18n';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { moonKeepsOut } from '../../game/heroes/zonerules';
import { spares } from './purse';
import { explore, type Step } from './steps';

/** A new land under the Crimson Moon: only those whom their lord picks go there, and it shines for weeks. */

/** Whoever has as much left needn't wait. */
export function moonWaits(city: City, z: number): boolean {
  const { unlockCost: cost = 0 } = cityZones(city)[z] ?? {};
  return moonKeepsOut(city, z) && !spares(city, { cost }, cost);
}

/** As `explore`; under the moon it says who will go. */
export function openLand(city: City, z: number): Step {
  const step = explore(city, z);
  if (!moonKeepsOut(city, z)) return step;
  return { ...step, adds: [t('rira.now.youPick'), step.adds].filter(Boolean).join(' · ') };
}

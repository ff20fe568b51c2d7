import { altered, rootOf } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { awayCap, innLevel } from '../../game/step/away';
import { upgradeBlock } from '../../game/town/build';
import { aNight } from './purse';
import { raised } from './remedies';
import { raise, type Step } from './steps';

/** What a lord does before he leaves his cities for the night. */

/** The next level of the Inn, which counts more hours of an absence, once a single night brings its price. */
export function longerNights(city: City): Step | null {
  const root = rootOf(city);
  const plot = city.plots.findIndex(({ type }) => type === 'inn');
  const lv = 1 + (city.plots[plot]?.level ?? 0);
  // Of both cities the higher one counts.
  if (plot < 0 || lv <= innLevel(root) || upgradeBlock(city, plot)) return null;
  const gain = aNight(altered(city, raised(city, plot))) - aNight(city);
  const step = raise(city, plot, t('ui.offline.innNext', { lv, cap: durationText(1000 * awayCap(root, lv)) }));
  return gain >= step.cost ? step : null;
}

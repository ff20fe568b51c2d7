import { altered, rootOf } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { NIGHT_S } from '../../game/heroes/scouts';
import { awayCap, innLevel, offlineBudget } from '../../game/step/away';
import { serverTime } from '../../game/step/clock';
import { upgradeBlock } from '../../game/town/build';
import { aNight } from './purse';
import { isGrown, raised } from './remedies';
import { raise, type Step } from './steps';

/** What a lord does before he leaves his cities for the night. */

/** Hours of his own clock between which he is about to. */
const EVENING = 20;
const LATE = 3;

function isEvening(city: City): boolean {
  const now = serverTime(city);
  const hour = now === undefined ? LATE : new Date(now).getHours();
  return hour >= EVENING || hour < LATE;
}

/**
 * The next level of the Inn, which counts more hours of an absence: once a single one brings its price, and before he goes, as long as
 * the one that he has doesn't keep his cities going until he is back.
 */
export function longerNights(city: City): Step | null {
  const root = rootOf(city);
  const plot = city.plots.findIndex(({ type }) => type === 'inn');
  const lv = 1 + (city.plots[plot]?.level ?? 0);
  // Of both cities the higher one counts.
  if (plot < 0 || lv <= innLevel(root) || upgradeBlock(city, plot)) return null;
  const hours = t('ui.offline.innNext', { lv, cap: durationText(1000 * awayCap(root, lv)) });
  if (isEvening(root) && offlineBudget(root, 0).cap < NIGHT_S)
    return raise(city, plot, `${t('rira.now.beforeGo')} ${hours}`);
  const pays = (cost: number): boolean => aNight(altered(city, raised(city, plot))) - aNight(city) >= cost;
  const step = isGrown(city) ? raise(city, plot, hours) : null;
  return step && pays(step.cost) ? step : null;
}

import { rootOf } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { NIGHT_S } from '../../game/heroes/scouts';
import { awayCap, innLevel, offlineBudget } from '../../game/step/away';
import { serverTime } from '../../game/step/clock';
import { upgradeBlock } from '../../game/town/build';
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

/** A greater inn, as long as the one that he has doesn't keep his cities going until he is back. */
export function beforeNight(city: City): Step | null {
  const root = rootOf(city);
  const lv = innLevel(root) + 1;
  const plot = city.plots.findIndex(({ type, level }) => type === 'inn' && level + 1 === lv);
  if (!isEvening(root) || offlineBudget(root, 0).cap >= NIGHT_S || plot < 0 || upgradeBlock(city, plot)) return null;
  const hours = t('ui.offline.innNext', { lv, cap: durationText(1000 * awayCap(root, lv)) });
  return raise(city, plot, `${t('rira.now.beforeGo')} ${hours}`);
}

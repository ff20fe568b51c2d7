/*
 * Builds the markup of the question and changes nothing itself: one button closes the dialog, the
 * other carries the hero's id to the retire action.
 */
import { esc } from '../../core/esc';
import { LEGENDS_TOLD, legendLevelBonus } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { classTitle } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { RETIRE_GIFT } from '../../game/town/lord';

/** Asks before a veteran leaves the city for good. */
export function retireHtml(city: City, hero: Hero): string {
  const about = { name: esc(hero.name), lv: hero.level, title: classTitle(hero.cls, hero.rank) };
  // Nobody new moves to the New Realm.
  const teaches = !isRealm(city) && legendLevelBonus(city) < LEGENDS_TOLD;
  // Two or three lines: the mentor's line drops out in the New Realm, and once the legend bonus
  // has reached LEGENDS_TOLD. They go into the markup unescaped, so a player's own text would need
  // esc first.
  const gains = [
    t('ui.retire.donate', { n: fmtNum(Math.round(hero.gold * RETIRE_GIFT)) }),
    ...(teaches ? [t('ui.retire.mentor')] : []),
    t('ui.retire.leaves'),
  ];
  return `<h2>${t('ui.retire.title')}</h2><p>${t('ui.retire.intro', about)}</p><div class="story">${gains.map((line) => `<p>${line}</p>`).join('')}</div><div class="acts"><button class="btn gold" data-act="closeModal">${t('ui.retire.cancel')}</button><button class="btn" data-act="retire" data-v="${hero.id}" data-sure>${t('ui.retire.confirm')}</button></div>`;
}

import { fmtNum, t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { moveCost } from '../../game/town/build';

/** Asks before two buildings change places: the one in the way may cost far more than the one that was picked. */
export function swapHtml(city: City, from: number, to: number): string {
  const rows = [from, to].map((plot) => {
    const type = city.plots[plot]?.type ?? '';
    const name = `${BUILDINGS[type]?.icon ?? ''} ${buildingName(type, isRealm(city))}`;
    return `<p>${name} <b class="goldc">💰${fmtNum(moveCost(city, plot))}</b></p>`;
  });
  const cost = fmtNum(moveCost(city, from) + moveCost(city, to));
  return `<h2>${t('ui.swap.title')}</h2><p>${t('ui.swap.intro')}</p><div class="story">${rows.join('')}</div><div class="acts"><button class="btn" data-act="closeModal">${t('ui.move.cancel')}</button><button class="btn gold" data-act="swap" data-v="${from}:${to}" data-sure>${t('ui.swap.confirm', { cost })}</button></div>`;
}

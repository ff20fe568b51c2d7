import { t } from '../core/i18n';
import { cityZones } from '../core/zones';
import type { GameUi } from './gameui';

/** The places of the shown city, as short cuts for the camera. */
export function renderNav(ui: GameUi): void {
  const list = ui.nav.firstElementChild;
  if (!list || !ui.nav.classList.contains('show')) return;
  const place = (act: string, v: string, icon: string, name: string): string =>
    `<button class="btn sm" data-act="${act}" data-v="${v}"><i>${icon}</i><span>${name}</span></button>`;
  const zones = cityZones(ui.s).map((zone, i) => place('focusZone', String(i), zone.icon, zone.name));
  ui.set(list, place('focusCity', '', '🏰', t('ui.nav.city')) + zones.join(''));
}

export function closeNav(ui: GameUi): void {
  ui.nav.classList.remove('show');
  ui.dirty = true;
}

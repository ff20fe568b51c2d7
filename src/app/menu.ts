import { t } from '../core/i18n';
import type { GameUi } from './gameui';

/** The settings window. */
export function renderMenu(ui: GameUi, _keepScroll = true): void {
  ui.set(
    ui.menu,
    `<div class="mwin panel"><h2>${t('hud.settings')}</h2><button class="wx" data-act="menu" title="${t('ui.common.close')}">✕</button></div>`,
  );
}

export function toggleMenu(ui: GameUi, on = !ui.menu.classList.contains('show')): void {
  ui.menu.classList.toggle('show', on);
  ui.dirty = true;
  if (on) renderMenu(ui, false);
}

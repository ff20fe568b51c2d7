import { setMusicVolume, setVolume } from '../../art/sound/volume';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { withKey } from '../../settings/keys';
import { bindFeedback, feedbackHtml, renewFeedback } from '../../windows/feedback';
import { cxInfoButton, showOpenTab } from '../../windows/kit/kit';
import { protoForced, protoListHtml, protoOn } from '../../windows/proto';
import type { GameUi } from '../gameui';
import { changePrefs } from '../notify/prefs';
import { controlRows } from './controls';
import { generalRows } from './general';
import { powerRows } from './power';
import { bindVolume, sheet } from './rows';

/** The settings window: graphics, sound, controls, and the player's account. */

export class SettingsMenu {
  setTab: 'main' | 'power' | 'ctrl' | 'fb' | 'proto' = 'main';
  /** A slider is under the finger, and the menu has changed since. */
  menuDrag = false;
  menuStale = false;
}

function accountHtml(ui: GameUi): string {
  const place = t(isRealm(ui.s) ? 'ui.set.realm' : 'ui.set.old');
  const way = ui.watching
    ? `<button class="btn sm gold" data-act="goHome">${t('world.card.home')}</button>`
    : `<button class="btn sm" data-act="world">🧭 ${t('world.btn')}</button>`;
  return `<div class="macc"><i>👤</i><div><b>${t('ui.set.account', { name: esc(ui.account) })}</b><small>${t('ui.set.mp')} · ${place}</small></div>${way}<button class="btn sm blue" data-act="logout">${t('net.logout')}</button></div>`;
}

function tabsHtml(ui: GameUi): string {
  const tabs = ['main', 'power', 'ctrl', 'fb'].map((id) => [id, t(`ui.set.tab.${id}`)]);
  if (protoForced) tabs.push(['proto', t('proto.tab')]);
  const button = ([id, label]: string[]): string =>
    `<button class="${id === ui.settings.setTab ? 'on' : ''}" data-act="sTab" data-v="${id}">${label}</button>`;
  return `<div class="mtabs">${tabs.map(button).join('')}</div>`;
}

function bodyHtml(ui: GameUi): string {
  switch (ui.settings.setTab) {
    case 'proto':
      return protoListHtml();
    case 'fb':
      return feedbackHtml();
    case 'power':
      return powerRows();
    case 'ctrl':
      return controlRows(ui);
    default:
      return generalRows(ui);
  }
}

function bindQuietHours(ui: GameUi): void {
  const [from, to] = ui.menu.querySelectorAll<HTMLSelectElement>('select[data-q]');
  if (!from || !to) return;
  const store = (): void => {
    changePrefs({ qs: Number(from.value), qe: Number(to.value) });
    ui.track('setting', { k: 'ntfQuiet', v: `${from.value}-${to.value}` });
  };
  from.addEventListener('change', store);
  to.addEventListener('change', store);
}

/** What is drawn anew loses the focus; the answer gives it back to the same row, whose pressed button may be off now. */
function holdFocus(menu: HTMLElement): () => void {
  const { activeElement } = document;
  const held = activeElement instanceof HTMLElement && menu.contains(activeElement) ? activeElement : null;
  const { act = '', v = '' } = held?.dataset ?? {};
  const row = act && `[data-act="${act}"]:enabled`;
  return () => {
    if (!held) return;
    const again = held.id
      ? document.getElementById(held.id)
      : row && menu.querySelector<HTMLElement>(`${row}[data-v="${v}"]`);
    (again || (row && menu.querySelector<HTMLElement>(row)) || null)?.focus({ preventScroll: true });
  };
}

export function renderMenu(ui: GameUi, keepScroll = true): void {
  const { menu } = ui;
  const giveFocus = holdFocus(menu);
  const { setTab } = ui.settings;
  const place = keepScroll ? (menu.querySelector('.mwin')?.scrollTop ?? 0) : 0;
  const caret = menu.querySelector<HTMLTextAreaElement>('.mbody textarea:focus')?.selectionStart;
  const cards = protoOn('settings');
  const cls = cards ? ` cxset${ui.cxOn ? ' cxon' : ''}` : '';
  const close = `<button class="wx" data-act="menu" title="${withKey(t('ui.common.close'), 'close')}">✕</button>`;
  menu.innerHTML = `<div class="mwin panel${cls}"><h2>${t('hud.settings')}${cards ? cxInfoButton(ui.cxOn) : ''}</h2>${close}${sheet(() => accountHtml(ui))}${tabsHtml(ui)}<div class="mbody">${sheet(() => bodyHtml(ui))}</div></div>`;
  const list = menu.querySelector('.mwin');
  if (list) list.scrollTop = place;
  showOpenTab(menu.querySelector('.mtabs'));
  if (setTab === 'fb') {
    const redraw = (): void => {
      if (menu.classList.contains('show') && ui.settings.setTab === 'fb') renderMenu(ui);
    };
    if (!keepScroll) renewFeedback();
    bindFeedback(menu, redraw, caret === undefined ? null : { at: caret });
  }
  giveFocus();
  bindVolume(ui, 'vol', setVolume);
  bindVolume(ui, 'mvol', setMusicVolume);
  bindQuietHours(ui);
}

export function toggleMenu(ui: GameUi, to?: boolean): void {
  const on = to ?? !ui.menu.classList.contains('show');
  ui.menu.classList.toggle('show', on);
  ui.dirty = true;
  // Who is led back to it goes on where he was.
  if (on) renderMenu(ui, to === true);
}

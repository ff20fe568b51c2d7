import { t } from '../../core/i18n';
import { can } from '../../settings/browser';
import { isTouchDevice } from '../../settings/gfx';
import { CITY_KEYS } from '../../settings/keys';
import { choicesOf, chosen, isOn } from '../../settings/switches';
import type { GameUi } from '../gameui';
import { evPrefs } from '../hud/eventcard';
import { group, settingsRow, sheet, switchRow } from './rows';

/** What the mouse and the keys do; a finger has neither. */
function keyRows(): string {
  if (isTouchDevice()) return '';
  const keys = [...CITY_KEYS.map(({ key, name }) => [key, t(name)] as const), ['+ −', t('ui.keys.zoom')]];
  const list = keys.map(([key, does]) => `<span><kbd>${key}</kbd> ${does}</span>`);
  return group(
    t('ui.keys.title'),
    `<div class="skeys">${list.join('')}</div><p class="snote">${t('ui.layout.keysMp')}</p>`,
    'wide',
  );
}

/** Not every phone lets a page hold its screen. */
function orientationRow(): string {
  const ways = choicesOf('orient').filter((way) => way !== 'land' || can.holdScreen());
  const now = chosen('orient');
  return settingsRow({
    label: t('ui.set.orient'),
    act: 'orient',
    options: ways.map((v) => ({ v, label: t(`hud.orient.${v}`), title: t(`hud.orient.${v}.title`) })),
    // An older page offered it everywhere.
    now: ways.includes(now) ? now : 'auto',
    wide: true,
  });
}

/** Names over the city, talk of the heroes, gestures and the screen. */
export function controlRows(ui: GameUi): string {
  return sheet(
    () => switchRow('heroLabels', 'ui.set.heroLabels', isOn('heroLabels'), { title: t('ui.set.heroLabelsTitle') }),
    () =>
      settingsRow({
        label: t('soz.set.chat'),
        act: 'chatLvl',
        options: choicesOf('chat').map((v) => ({ v, label: t(`soz.set.${v}`) })),
        now: chosen('chat'),
        title: t('soz.set.chatTitle'),
      }),
    () => switchRow('rude', 'soz.set.rude', isOn('rude'), { title: t('soz.set.rudeTitle') }),
    () => switchRow('labels', 'ui.set.labels', isOn('labels'), { title: t('ui.set.labelsTitle') }),
    () =>
      can.feelTouch() &&
      settingsRow({
        label: t('ui.set.twist'),
        act: 'twist',
        options: choicesOf('twist').map((v) => ({ v, label: t(`ui.set.twist.${v}`) })),
        now: chosen('twist'),
        title: t('ui.set.twistTitle'),
      }),
    () => isTouchDevice() && orientationRow(),
    keyRows,
    () => !ui.watching && evPrefs(ui),
  );
}

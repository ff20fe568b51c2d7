import { getMusicVolume, getVolume, isMusicOn, isMuted } from '../../art/sound/volume';
import { LANGUAGES, t, UI_LANG } from '../../core/i18n';
import { AUTO_HELP_MINUTES } from '../../game/online/alliance';
import { can } from '../../settings/browser';
import { defaultUiScale, getUiScale, isTouchDevice, UI_SCALES } from '../../settings/gfx';
import { nativeBuild } from '../../settings/power';
import { isOn } from '../../settings/switches';
import type { GameUi } from '../gameui';
import { usageOn } from '../news/telemetry';
import { PRIVACY_URL, TERMS_URL } from '../start/buildsettings';
import { steam } from '../start/steam';
import { notificationRows } from './notifications';
import { group, type MenuButton, menuButton, settingsRow, sheet, switchRow, volumeRow } from './rows';

/** The first tab: sound, language, privacy and the buttons that lead on. */

function volumes(): string {
  const music = volumeRow({
    id: 'mvol',
    act: 'music',
    label: t('ui.set.music'),
    on: isMusicOn(),
    value: getMusicVolume(),
  });
  const sounds = volumeRow({ id: 'vol', act: 'mute', label: t('ui.set.sfx'), on: !isMuted(), value: getVolume() });
  return `<div class="mvols">${music}${sounds}</div>`;
}

function scaleRow(): string {
  const percent = (scale: number): number => Math.round(scale * 100);
  const device = t('ui.set.uiScaleNote', { n: percent(defaultUiScale()) });
  return settingsRow({
    label: t('ui.set.uiScale'),
    act: 'uiScale',
    options: UI_SCALES.map((v) => ({ v, label: t('ui.set.uiScaleV', { n: percent(v) }) })),
    now: getUiScale(),
    title: t('ui.set.uiScaleTitle'),
    note: nativeBuild ? `${device} ${t('ui.set.uiScaleNative')}` : device,
    wide: true,
  });
}

/** Touch screens have sizes of the game's own, and browsers on a desk one for each page. */
function sizeRow(): string {
  if (isTouchDevice()) return scaleRow();
  return steam ? '' : group(t('ui.set.uiScale'), `<p class="snote">${t('ui.set.uiScaleKeys')}</p>`);
}

function rows(ui: GameUi): string {
  return sheet(
    () =>
      settingsRow({
        label: t('ui.set.lang'),
        act: 'lang',
        options: LANGUAGES.map(({ id, label }) => ({ v: id, label })),
        now: UI_LANG,
        title: t('common.languageTitle'),
      }),
    sizeRow,
    () => switchRow('print', 'ui.set.print', isOn('print'), { title: t('ui.set.printTitle') }),
    () => switchRow('sksfx', 'ui.set.sksfx', isOn('sksfx'), { title: t('ui.set.sksfxTitle') }),
    () =>
      ui.windows.assist?.can() &&
      switchRow('assistAuto', 'ui.set.assist', isOn('assist'), {
        title: t('ui.set.assistTitle'),
        note: t('ui.set.assistNote', { min: AUTO_HELP_MINUTES }),
      }),
  );
}

function privacy(ui: GameUi): string {
  const page = (url: string, icon: string, key: string): string =>
    url && `<a href="${url}" target="_blank" rel="noopener">${icon} ${t(key)}</a>`;
  const usage = switchRow('tele', 'ui.set.tele', usageOn(), {
    title: t('ui.set.teleTitle'),
    note: t('ui.set.teleNote'),
  });
  const data = menuButton({
    act: 'myData',
    label: `📄 ${t('ui.acc.data')}`,
    color: '',
    title: t('ui.acc.dataTitle'),
  });
  const links = page(PRIVACY_URL, '📜', 'ui.set.privacyPolicy') + page(TERMS_URL, '⚖️', 'ui.set.terms');
  return `<h3>🔒 ${t('ui.acc.privacy')}</h3>${usage}${links && `<p class="mlinks">${links}</p>`}${ui.watching ? '' : data}`;
}

function buttons(ui: GameUi): MenuButton[] {
  const own = !ui.watching;
  const full = document.fullscreenElement ? 'hud.fullscreenOff' : 'hud.fullscreen';
  const list: (MenuButton | false)[] = [
    { act: 'help', label: t('ui.menu.help') },
    { act: 'intro', label: t('intro.replay') },
    { act: 'tutRestart', label: t('tut.set.restart') },
    { act: 'stats', label: t('ui.menu.stats') },
    { act: 'fbOpen', label: `💬 ${t('fb.btn')}`, title: t('fb.btnTitle') },
    own && {
      act: 'cosm',
      label: ui.home.cosm.new?.length ? `${t('cos.btn')} · ${t('cos.new')}` : t('cos.btn'),
      title: t('cos.btnTitle'),
    },
    own && { act: 'ranks', label: `🏆 ${t('season.btn')}`, title: t('season.btnTitle') },
    !nativeBuild && can.fillScreen() && { act: 'fullscreen', label: t(full), icon: '🖥️' },
    steam !== undefined && { act: 'mainMenu', label: `🏠 ${t('net.mainMenu')}`, color: '' },
    steam !== undefined && { act: 'quit', label: `🚪 ${t('net.quit')}`, color: '' },
    own && { act: 'passAsk', label: `🔑 ${t('ui.acc.pass')}` },
    own && { act: 'delAsk', label: `🗑️ ${t('ui.acc.del')}`, color: 'red' },
  ];
  return list.filter((one) => one !== false);
}

export const generalRows = (ui: GameUi): string =>
  sheet(
    volumes,
    () => rows(ui),
    () => notificationRows(ui),
    () => privacy(ui),
    () =>
      `<div class="mline"></div><div class="mbtns">${sheet(...buttons(ui).map((one) => () => menuButton(one)))}</div>`,
  );

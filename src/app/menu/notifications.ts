import { HILL_LEAD, HUNT_LEAD, hhmm, hillDayWindow } from '../../core/calendar';
import { t } from '../../core/i18n';
import { hoursText } from '../../core/timefmt';
import { LICH_HOURS } from '../../game/defence/lich';
import type { GameUi } from '../gameui';
import { canNotify, canPush, permission } from '../notify/plugin';
import { LOCAL_CATEGORIES, type NotifyPrefs, notifyPrefs, PUSH_CATEGORIES } from '../notify/prefs';
import { isRegistered } from '../notify/push';
import { group, note, switchRow } from './rows';

/** When and about what the phone may call the player back. Browsers have no such notes: there the block is left out. */

const PUSHES_A_DAY = 5;

function hours(which: 's' | 'e', chosen: number): string {
  const options = Array.from({ length: 24 }, (_, hour) => {
    return `<option value="${hour}"${hour === chosen ? ' selected' : ''}>${hhmm(hour * 60)}</option>`;
  });
  return `<select data-q="${which}" title="${t('notify.set.quietTitle')}">${options.join('')}</select>`;
}

const category = (act: string, id: string, on: boolean, { on: able }: NotifyPrefs): string =>
  `<button class="${on ? 'on' : ''}" data-act="${act}" data-v="${id}"${able ? '' : ' disabled'}>${t(`notify.cat.${id}`)}</button>`;

function asking(prefs: NotifyPrefs): string {
  if (!prefs.on || permission() === 'granted') return '';
  const allow = `<button class="btn sm gold" data-act="ntfPerm">${t('notify.set.allow')}</button>`;
  const denied = permission() === 'denied' ? `<p class="snote wide">${t('notify.set.denied')}</p>` : '';
  return group(t('notify.set.noPerm'), allow) + denied;
}

function categories(prefs: NotifyPrefs): string {
  const about = {
    at: hhmm(60 * LICH_HOURS.from),
    min: HUNT_LEAD / 60_000,
    ...hoursText({ from: hillDayWindow(Date.now()).from - HILL_LEAD }),
  };
  const local = LOCAL_CATEGORIES.map((id) => category('ntfCat', id, !prefs.off.includes(id), prefs));
  const weekly = `<button class="${prefs.ev ? 'on' : ''}" data-act="ntfEv" title="${t('notify.cat.eventTitle', about)}"${prefs.on ? '' : ' disabled'}>${t('notify.cat.event')}</button>`;
  const list = `<div class="seg">${local.join('')}${weekly}</div>${note(t('notify.cat.eventNote', about))}`;
  return group(t('notify.set.cats'), list, 'wide');
}

function pushes(prefs: NotifyPrefs): string {
  const list = PUSH_CATEGORIES.map((id) => category('ntfPush', id, !prefs.poff.includes(id), prefs));
  const content = `<div class="seg">${list.join('')}</div>${note(t('notify.set.pushNote', { n: PUSHES_A_DAY }))}`;
  return group(t('notify.set.push'), content, 'wide', t('notify.set.pushTitle', { n: PUSHES_A_DAY }));
}

export function notificationRows(ui: GameUi): string {
  if (!canNotify()) return '';
  const prefs = notifyPrefs();
  const quiet = `<span class="ntfq">${hours('s', prefs.qs)}–${hours('e', prefs.qe)}</span>${note(t('notify.set.quietNote'))}`;
  return [
    `<h3>🔔 ${t('notify.set.title')}</h3>`,
    switchRow('ntfOn', 'notify.set.main', prefs.on),
    group(t('notify.set.quiet'), quiet),
    asking(prefs),
    categories(prefs),
    canPush() && isRegistered() && !ui.watching ? pushes(prefs) : '',
  ].join('');
}

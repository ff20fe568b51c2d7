import { esc } from '../../core/esc';
import { shownTitle, TITLE_BY_ID } from '../../core/formulas/collection';
import { fmtNum, t } from '../../core/i18n';
import { RNIGHT_WAVES } from '../../core/tables/raidnight';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { withKey } from '../../settings/keys';
import { badgeHtml, iconImg } from '../../windows/kit/kit';
import type { GameUi } from '../gameui';

/** The pieces that both layouts of the HUD are made of. */

interface HudButton {
  badge?: number | string;
  /** `on` while its panel is open, `alarm`, `bless`. */
  cls?: string;
  v?: string;
  title?: string;
  /** The badge means "now". */
  red?: boolean;
}

export function hudBtn(act: string, icon: string, label: string, o: HudButton = {}): string {
  const value = o.v ? ` data-v="${o.v}"` : '';
  return `<button class="hb${o.cls ? ` ${o.cls}` : ''}" data-act="${act}"${value} title="${esc(withKey(o.title ?? label, act, o.v))}"><i>${icon}</i>${label && `<em>${label}</em>`}${badgeHtml(o.badge, o.red)}</button>`;
}

export const hudBigBtn = (act: string, icon: string, label: string, o: HudButton = {}): string =>
  hudBtn(act, icon, label, { ...o, cls: `big ${o.cls ?? ''}`.trim() });

interface HudChip {
  cls?: string;
  v?: string;
}

export function hudChip(act: string, title: string, body: string, o: HudChip = {}): string {
  const value = o.v ? ` data-v="${o.v}"` : '';
  return `<button class="hchip${o.cls ? ` ${o.cls}` : ''}" data-act="${act}"${value} title="${esc(title)}">${body}</button>`;
}

export const giftIcon = (): string => iconImg('gift');

/** More than two digits don't fit on a badge. */
const chatBadge = (n: number): number | string => (n > 99 ? '99+' : n);

/** Gems. It stands there before the server has told how many: what came later would push its neighbours under a finger. */
export function gemChip(ui: GameUi): string {
  const gems = ui.windows.gems?.n();
  return hudChip('gemShop', t('gem.ui.chipTitle'), typeof gems === 'number' ? `💎 ${fmtNum(gems)}` : '💎');
}

/** The title that the Realm Lord has lent to one of the two cities, with the time left. */
export function titleChip(home: City): string {
  for (const { throne, time } of home.realm ? [home.realm, home] : [home]) {
    if (!throne || throne.end <= time) continue;
    return hudChip('pvp', t(`pvp.th.${throne.id}`), `👑 ${fmtClock(throne.end - time)}`);
  }
  return '';
}

/** The wave of the Black Raid Night that is under way. */
export function rnChip(ui: GameUi): string {
  const wave = ui.windows.social?.rnight()?.on?.wave;
  if (!wave) return '';
  const label = t('rnight.chip', { k: wave, n: RNIGHT_WAVES });
  return hudChip('evAlly', t('rnight.chipTitle'), `🌑 ${label}`, { cls: 'alert' });
}

export const allyButton = ({ windows }: GameUi): string =>
  hudBtn('ally', '🤝', t('ally.btn'), { badge: windows.social?.allyDot() ?? 0 });

export const chatButton = ({ windows }: GameUi): string =>
  hudBtn('chat', '💬', t('ally.chat.btn'), { badge: chatBadge(windows.chat?.chatDot() ?? 0) });

export function warButton(ui: GameUi): string {
  const shield = (ui.war?.shield ?? 0) > ui.serverNow();
  return hudBtn('reports', shield ? '🛡️' : '📜', t('hud.x.reports'), { badge: ui.war?.unread ?? 0, red: true });
}

/** Leads from the home city to the New Realm and back. It stands beside the lord's name, where nothing comes and goes. */
export function realmSwitch(ui: GameUi): string {
  if (!ui.home.realm) return '';
  // Without the arrow it would read as the name of the city on screen.
  const [icon, name] = ui.w ? ['🏰', t('hud.realmOld')] : ['🌍', t('hud.realmNew')];
  return hudChip('city', t('ui.top.switchCityTitle'), `→ ${icon}<em>${name}</em>`, {
    cls: 'realm',
    v: ui.w ? '0' : '1',
  });
}

export function lordButton(ui: GameUi, hall: number, fame: number): string {
  const name = esc(ui.watching ?? (ui.account || t('hud.lord')));
  const title = ui.watching ? undefined : TITLE_BY_ID[shownTitle(ui.home) ?? ''];
  const honour = title ? ` · ${t(`col.title.${title.id}`)}` : '';
  return `<button class="lord" data-act="stats" title="${esc(t('hud.hallTitle'))}"><span class="lv">${hall}</span><span><b>${name}</b><small>⭐ ${fmtNum(fame)}${honour}</small></span></button>`;
}

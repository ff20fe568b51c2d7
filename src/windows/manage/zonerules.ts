/*
 * Turns the hunting zones of a city into HTML, in a classic layout and in a card layout. Each zone
 * is first condensed into one view, and both layouts draw from it, so counts, limits and tags
 * agree between them. Nothing here changes the city: a button only carries an action name and a
 * value that tells the tab and, for a zone's rule, the zone's position. That position is the key
 * throughout, into the list of zones as well as into the city's own state and rules.
 */
import { nextZone } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { moonUp } from '../../core/tables/moon';
import { cityZones, sharedKind, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { moonKeepsOut, zoneHeroCount, zoneRuleCap, zoneRuleMode } from '../../game/heroes/zonerules';
import { cxDesc, cxIconButton, cxTabs, splitEmoji, textButton } from '../kit/kit';

/** Where heroes may hunt: a mode, a limit and a list of picked heroes for each zone. */

interface ZoneView {
  /**
   * Position in cityZones, which also indexes city.zones and city.zr.
   */
  i: number;
  zone: Zone;
  open: boolean;
  tags: string;
  level: string;
  hunters: string;
  /**
   * Also true with more heroes than the limit allows; without a limit it stays false.
   */
  full: boolean;
  mode: 0 | 1 | 2;
  modeText: string;
  /**
   * 0 stands for no limit.
   */
  cap: number;
  picked: number;
}

/**
 * The order is fixed: moon, shared, front. One zone can carry all three, and a front with a sky
 * gets the sky tag in place of the front one.
 */
function tagsOf(city: City, i: number, { front }: Zone): string {
  const tag = (key: string, cls = ''): string => `<span class="chip zr-tag ${cls}">${t(key)}</span>`;
  const shared = sharedKind(city, i);
  return [
    city.zones[i]?.moon && tag('zr.tagMoon', 'moon'),
    shared && (shared === 'pvp' ? tag('zr.tagPvp', 'pvp') : tag('zr.tagCoop')),
    front && tag(front.sky ? 'zr.tagSky' : 'zr.tagFront'),
  ]
    .filter(Boolean)
    .join('');
}

/**
 * The limit decides both the text and the warning: 4 heroes with a cap of 3 are shown with the cap
 * and count as full, while a cap of 0 shows the bare number.
 */
function viewOf(city: City, zone: Zone, i: number): ZoneView {
  const n = zoneHeroCount(city, i);
  const cap = zoneRuleCap(city, i);
  const mode = zoneRuleMode(city, i);
  const rule = city.zr?.[i];
  const byMoon = moonKeepsOut(city, i);
  // A rule may name heroes who are no longer in the city. With picks 3, 5 and 9 and only 3 and 9
  // present, the view counts 2.
  const alive = new Set(city.heroes.map(({ id }) => id));
  return {
    i,
    zone,
    open: city.zones[i]?.unlocked === true || zone.shared !== undefined,
    tags: tagsOf(city, i, zone),
    level: zone.wild ? t('zr.lvWild') : t('zr.lv', { a: zone.minL, b: zone.maxL }),
    hunters: cap > 0 ? t('zr.huntersCap', { n, cap }) : t('zr.hunters', { n }),
    full: cap > 0 && n >= cap,
    mode,
    modeText: t(`zr.mode${mode}`) + (byMoon ? ' 🌕' : ''),
    cap,
    picked: (rule?.ids ?? []).filter((id) => alive.has(id)).length,
  };
}

const worldTabs = (tab: number): string =>
  cxTabs('act', 'zrW', tab, [
    [0, t('zr.w0')],
    [1, t('zr.w1')],
  ]);

/** The Crimson Moon only matters once there is land for it to shine on, or such land comes next. */
function moonSwitch(city: City, tab: number, card: boolean): string {
  const zones = cityZones(city);
  const next = nextZone(city);
  // Land counts when it has a front or, lacking one, is wild, and when it is unlocked or the next
  // in line. Without such land there is no switch at all.
  if (!zones.some(({ front, wild }, i) => (front ?? wild) && (i === next || city.zones[i]?.unlocked))) return '';
  // The stored flag says the opposite of the switch: a city without moonFree has it on.
  const on = !city.moonFree;
  const now = moonUp(city)
    ? `<small class="${on ? 'goldc' : 'muted'}">${t(on ? 'zr.moonNow' : 'zr.moonNowOff')}</small>`
    : '';
  const label = t(on ? 'zr.on' : 'zr.off');
  const button = card
    ? cxIconButton('zrMoon', tab, on ? '🌕' : '⚪', label, t('zr.moon'), { on, cls: 'sm' })
    : `<button class="btn sm${on ? ' gold' : ''}" data-act="zrMoon" data-v="${tab}">${label}</button>`;
  return `<div class="acts cxzm${on ? ' on' : ''}"><span>${t('zr.moon')}${now && `<br>${now}`}</span>${button}</div>`;
}

/** Whoever presses a place sees it, as long as its city is the one on screen. */
const leadTo = ({ i }: ZoneView, here: boolean): string =>
  here ? ` role="button" tabindex="0" data-act="focusZone" data-v="${i}"` : '';

function classicCard(view: ZoneView, tab: number, here: boolean): string {
  const { i, zone, open, tags, level, hunters, full, mode, modeText, cap, picked } = view;
  const head = `<div><b>${zone.icon} ${zone.name}</b> <small>${level}</small> ${tags}</div>`;
  // Wraps every form of the card, so a locked place can be pressed to be seen too.
  const card = (cls: string, body: string): string =>
    `<div class="zr-card ${cls}"${leadTo(view, here)}>${head}${body}</div>`;
  if (!open) return card('off', `<small class="muted">${t('zr.locked')}</small>`);
  const count = `<span class="zr-n${full ? ' full bad' : ''}" title="${t('zr.huntersTitle')}">${hunters}</span>`;
  // The first zone shows its count but gets no buttons, so its mode and limit can't be changed
  // from this card.
  if (i === 0) return card('m0', `${count} <small class="muted">${t('zr.start')}</small>`);
  const button = (act: string, v: string, label: string, title = '', cls = ''): string =>
    textButton('act', act, v, label, { cls: `sm ${cls}`, title });
  // The mode button also sends the mode it shows: tab 0, zone 3 and mode 1 give "0:3:1". The other
  // two send only "0:3".
  const buttons = [
    button('zrMode', `${tab}:${i}:${mode}`, modeText, t('zr.modeTitle'), `zr-m${mode}`),
    button('zrCap', `${tab}:${i}`, cap > 0 ? t('zr.capN', { n: cap }) : t('zr.cap0'), t('zr.capTitle')),
    mode === 1 ? button('zrPick', `${tab}:${i}`, t('zr.pick', { n: picked }), '', picked > 0 ? '' : 'gold') : '',
  ];
  return card(`m${mode}`, `${count}${empty(view)}<div class="acts">${buttons.join('')}</div>`);
}

/**
 * Goes through the same cases as the classic card, in the same order: locked, first zone, then
 * zones with rules. A change to one belongs in the other as well.
 */
function cardLine(view: ZoneView, tab: number, here: boolean): string {
  const { i, zone, open, tags, level, hunters, full, mode, modeText, cap, picked } = view;
  const about = (more: string): string => `<div><b>${zone.name}</b> <small>${level}</small>${tags}<br>${more}</div>`;
  const line = (cls: string, body: string, buttons = ''): string =>
    `<div class="cxzr ${cls}"${leadTo(view, here)}><i>${zone.icon}</i>${body}${buttons}</div>`;
  if (!open) return line('off', about(`<small class="muted">${t('zr.locked')}</small>`));
  const count = `<b class="${full ? 'bad' : ''}" title="${t('zr.huntersTitle')}">${hunters}</b>`;
  if (i === 0) return line('m0', about(`${count} <small class="muted">${t('zr.start')}</small>`));
  // Icon and words go to separate places on these buttons. Where a text yields no icon, the
  // fallbacks below fill the gap.
  const [modeIcon, modeName] = splitEmoji(modeText);
  const [capIcon, capName] = splitEmoji(cap > 0 ? t('zr.capN', { n: cap }) : t('zr.cap0'));
  const o = { cls: 'sm' };
  // Here the pick button is lit once somebody is picked; the classic one is gold while nobody is.
  const buttons =
    (mode === 1 ? cxIconButton('zrPick', `${tab}:${i}`, '👤', String(picked), '', { ...o, on: picked > 0 }) : '') +
    cxIconButton('zrMode', `${tab}:${i}:${mode}`, modeIcon || '•', modeName, t('zr.modeTitle'), o) +
    cxIconButton('zrCap', `${tab}:${i}`, capIcon || '👥', cap > 0 ? String(cap) : capName, t('zr.capTitle'), o);
  return line(`m${mode}`, about(count + empty(view)), `<span class="acts">${buttons}</span>`);
}

/** Nobody has been picked yet: the zone is as good as closed. */
const empty = ({ mode, picked }: ZoneView): string =>
  mode === 1 && picked === 0 ? ` <small class="bad">⚠️ ${t('zr.pickNone')}</small>` : '';

/**
 * The index comes from the whole list. Filtering or sorting before this step would tie the rules
 * to the wrong zones.
 */
const views = (city: City): ZoneView[] => cityZones(city).map((zone, i) => viewOf(city, zone, i));

/**
 * The tab is sent with the rule buttons even when there is no realm and the tabs themselves are
 * left out.
 */
export function zoneRulesHtml(city: City, tab: 0 | 1, hasRealm: boolean, here: boolean): string {
  const cards = views(city).map((view) => classicCard(view, tab, here));
  return `${hasRealm ? worldTabs(tab) : ''}<p class="muted">${t('zr.hint')}</p>${moonSwitch(city, tab, false)}<div class="cxzg">${cards.join('')}</div>`;
}

export function zoneRulesK(city: City, tab: 0 | 1, hasRealm: boolean, here: boolean): string {
  const lines = views(city).map((view) => cardLine(view, tab, here));
  return `${hasRealm ? worldTabs(tab) : ''}${cxDesc(t('zr.hint'))}${moonSwitch(city, tab, true)}<div class="cxzg">${lines.join('')}</div>`;
}

import { housingCap } from '../../core/formulas/cityrules';
import { lordFame } from '../../core/formulas/formulas';
import { steadyIncome } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { WALLS } from '../../core/tables/zones';
import { fmtClock, fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { courtOpen } from '../../game/court/court';
import { FIRST_DEFENDERS } from '../../game/defence/raids';
import { FIRST_SIEGE, SIEGE_HEROES } from '../../game/defence/sieges';
import { dailyReadyCount } from '../../game/goals/daily';
import { harms } from '../../game/news/situations';
import { REALM_HALL } from '../../game/town/lord';
import { missionsOpen } from '../../game/town/opened';
import { WEEKEND_BLESS } from '../../game/town/purse';
import { eventsHot } from '../../windows/dialogs/events';
import { moodIcon, moodTip } from '../../windows/kit/kit';
import { newMatch } from '../../windows/manage/arena';
import { netIncomeText } from '../../windows/manage/income';
import { protoOn } from '../../windows/proto';

import type { GameUi } from '../gameui';
import { fitTopRow } from './cover';
import {
  allyButton,
  chatButton,
  gemChip,
  giftIcon,
  hudBigBtn,
  hudBtn,
  hudChip,
  lordButton,
  realmSwitch,
  rnChip,
  titleChip,
  warButton,
} from './hudparts';
import { revealed } from './reveal';

/** The HUD: small things at the edges of the screen, in the classic layout and in the one with a single top bar. */

/** What both layouts show, worked out once for each look. */
interface HudState {
  own: boolean;
  mood: number;
  missions: number;
  daily: number;
  arena: { shown: boolean; badge: string };
  stone: { shown: boolean; badge: number };
}

export const shows = (element: Element): boolean => element.classList.contains('show');
/** What the purse tells of: from this much, and from this many minutes of income; and for how long. */
const PURSE_LEAST = 20;
const PURSE_MINUTES = 1.2;
const PURSE_MS = 3000;

const onWhen = (on: boolean): string => (on ? 'on' : '');

function meanMood({ heroes }: City): number {
  let sum = 0;
  for (const hero of heroes) sum += hero.happiness;
  return heroes.length ? Math.round(sum / heroes.length) : 0;
}

function readState(ui: GameUi): HudState {
  const { s } = ui;
  const own = !ui.watching;
  // Its window opens from both cities.
  const { realm } = ui.home;
  const stone = own && realm !== undefined && courtOpen(realm);
  return {
    own,
    mood: meanMood(s),
    missions: own && missionsOpen(s) ? s.missions.list.filter((mission) => !mission.out).length : 0,
    daily: own ? dailyReadyCount(ui.home) : 0,
    arena: { shown: !isRealm(s) && revealed(ui, 'arena'), badge: newMatch(ui) ? '!' : '' },
    stone: { shown: stone, badge: stone ? (ui.windows.kk?.dot() ?? 0) : 0 },
  };
}

/** The chip that counts down to the next raid, or the raiders that are here. */
function raidChip(ui: GameUi): string {
  const { s } = ui;
  const siege = isRealm(s) ? s.siege : undefined;
  if (isRealm(s) ? siege?.active : s.raid.active) {
    let foes = 0;
    for (const monster of s.monsters) if (monster.zone === WALLS && monster.hp > 0) foes++;
    return hudChip('wall', t(isRealm(s) ? 'hud.siege' : 'hud.raid'), `⚔️ ${foes}`, { cls: 'alert' });
  }
  if (isRealm(s)) {
    return s.heroes.length >= SIEGE_HEROES
      ? hudChip('wall', t('hud.siege'), `⚔️ ${fmtClock(siege?.timer ?? FIRST_SIEGE)}`)
      : '';
  }
  const known = s.heroes.length >= FIRST_DEFENDERS && revealed(ui, 'raid');
  return known ? hudChip('wall', t('hud.raid'), `⚔️ ${fmtClock(s.raid.timer)}`) : '';
}

// Pieces of both layouts

function heroesChip({ s }: GameUi): string {
  const body = `👥 <span>${s.heroes.length}<small>/${housingCap(s)}</small></span>`;
  return hudChip('tab', t('ui.top.heroesTitle'), body, { v: 'heroes' });
}

const moodChip = (city: City, mood: number): string =>
  hudChip('mtab', moodTip(city), `${moodIcon(mood)} ${mood}`, { v: 'main' });

function adviceChip(ui: GameUi, extra = ''): string {
  if (ui.watching || !revealed(ui, 'adv')) return '';
  const badge = ui.clocks.advN ? `<b class="dot">${ui.clocks.advN}</b>` : '';
  return hudChip('advice', t('hud.advisor'), `💡${badge}`, { cls: `adv ${extra} ${onWhen(shows(ui.advice))}`.trim() });
}

function notesChip(ui: GameUi, extra = ''): string {
  if (ui.watching || !revealed(ui, 'ntf')) return '';
  /** A red number counts only dangers. */
  const hot = ui.notes.filter(harms).length;
  const n = hot || ui.notes.length;
  const tone = hot ? 'alert' : n ? '' : 'idle';
  const cls = ['ntf', extra, tone, onWhen(shows(ui.alerts))].filter(Boolean).join(' ');
  return hudChip('alerts', t('hud.alerts'), `🔔${n ? ` ${n}` : ''}`, { cls });
}

/** What a thief is still on his way to lies in the treasury for all to see. */
const goldSeen = ({ s, tale }: GameUi): number => s.treasury + tale.due;

/** For some seconds the purse says what came or went at once, in place of the income. */
function purseNews(ui: GameUi): string {
  const { purse, s } = ui;
  const now = performance.now();
  const gold = goldSeen(ui);
  // What falls due each minute is part of the income: without its name it would be taken for a thief's.
  const due = s.minuteTimer > purse.payday ? Math.round(s.incomeHist.at(-1)?.upkeep ?? 0) : 0;
  const step = gold - purse.held + due;
  const worth = Math.max(PURSE_LEAST, PURSE_MINUTES * steadyIncome(s));
  const told = now - purse.at < PURSE_MS;
  if (purse.city !== s) purse.sum = purse.due = 0;
  else if (Math.abs(step) >= worth) {
    purse.sum = told && Math.sign(purse.sum) === Math.sign(step) ? purse.sum + step : step;
    purse.due = 0;
    purse.at = now;
  } else if (due >= PURSE_LEAST && !(told && purse.sum)) {
    purse.sum = 0;
    purse.due = due;
    purse.at = now;
  }
  purse.city = s;
  purse.held = gold;
  purse.payday = s.minuteTimer;
  if (now - purse.at >= PURSE_MS) return '';
  if (purse.due) return `<small class="due">${t('ui.top.upkeep', { n: fmtNum(purse.due) })}</small>`;
  if (!purse.sum) return '';
  const sum = Math.round(purse.sum);
  return `<small class="${sum > 0 ? 'came' : 'went'}">${sum > 0 ? '+' : '−'}${fmtNum(Math.abs(sum))}</small>`;
}

function money(ui: GameUi): string {
  const income = netIncomeText(ui.s);
  const rate =
    purseNews(ui) || `<small${income.startsWith('−') ? ' class="loss"' : ''}>${income}${t('ui.top.perMin')}</small>`;
  const gold = `<div class="hgold" title="${t('ui.top.treasury')}">💰 ${fmtNum(goldSeen(ui))} ${rate}</div>`;
  return `<div class="hmoney">${ui.watching ? '' : gemChip(ui)}${gold}</div>`;
}

function dailyButton(ui: GameUi, badge: number): string {
  const blessed = Boolean(ui.s.bless);
  const bonus = ` · 🌾 ${t('daily.ui.blessTitle', { n: Math.round(WEEKEND_BLESS * 100) })}`;
  const title = t('daily.ui.button') + (blessed ? bonus : '');
  return hudBtn('daily', giftIcon(), t('daily.ui.button'), { badge, cls: blessed ? 'bless' : '', title });
}

function eventsButton(ui: GameUi): string {
  if (ui.watching || !revealed(ui, 'ev')) return '';
  const { n, alarm } = eventsHot(ui, ui.home);
  return hudBtn('events', '🎪', t('hud.events'), {
    badge: n,
    cls: alarm ? 'alarm' : onWhen(ui.windows.events.win.isOpen),
  });
}

function worldButton(ui: GameUi): string {
  const badge = ui.watching ? 0 : (ui.windows.friends?.dot() ?? 0);
  return hudBigBtn('world', '🧭', t('hud.world'), { badge, red: true, title: t('world.btn') });
}

const missionsButton = (badge: number): string => hudBtn('tab', '📋', t('hud.missions'), { badge, v: 'missions' });
const heroesButton = (): string => hudBtn('tab', '🧙', t('hud.heroes'), { v: 'heroes' });
const manageButton = (): string => hudBigBtn('tab', '🏛️', t('hud.manage'), { v: 'manage', title: t('ui.tab.manage') });
const mapButton = (ui: GameUi): string =>
  hudBtn('navMenu', '🗺️', t('hud.x.nav'), { cls: onWhen(shows(ui.nav)), title: t('hud.map') });

function pvpButton(ui: GameUi): string {
  return !ui.watching && revealed(ui, 'pvp')
    ? hudBtn('pvp', '⚔️', t('pvp.btn'), { badge: ui.windows.pvp?.dot() ?? 0, red: true })
    : '';
}

/** The city is out of sight, or he has gone to see a fight. */
export const isOut = ({ view, fightMark }: GameUi): boolean => view.leftCity === true || fightMark.cam.stays;

const homeButton = (ui: GameUi): string =>
  isOut(ui) ? hudBtn('focusCity', '🏰', t('ui.nav.city'), { title: t('ui.nav.home') }) : '';

const row = (...buttons: string[]): string => {
  const all = buttons.join('');
  return all && `<div class="hrow">${all}</div>`;
};

// Classic layout

function renderClassic(ui: GameUi, lord: string, state: HudState): void {
  const { own } = state;
  const bag = own ? hudBtn('bag', '🎒', t('bag.btn'), { cls: onWhen(ui.windows.bag?.win.isOpen === true) }) : '';
  ui.set(ui.more, '');
  ui.set(ui.hud.tl, lord + realmSwitch(ui));
  ui.set(ui.hud.lc, missionsButton(state.missions) + heroesButton() + bag + eventsButton(ui));
  const honours = own ? titleChip(ui.home) + rnChip(ui) : '';
  ui.set(
    ui.hud.tc,
    heroesChip(ui) + moodChip(ui.s, state.mood) + raidChip(ui) + honours + adviceChip(ui) + notesChip(ui),
  );
  const column =
    homeButton(ui) +
    mapButton(ui) +
    hudBtn('maps', '🏔️', t('hud.x.maps'), { title: t('hud.maps') }) +
    hudBtn('menu', '⚙️', t('hud.settings'), { cls: onWhen(shows(ui.menu)) });
  ui.set(ui.hud.tr, `${money(ui)}<div class="hcol">${column}</div>`);
  const arena = state.arena.shown
    ? hudBtn('tab', '🏟️', t('hud.x.arena'), { badge: state.arena.badge, v: 'arena', title: t('ui.tab.arena') })
    : '';
  const stone = state.stone.shown ? hudBtn('kk', '🪨', t('kk.btn'), { badge: state.stone.badge }) : '';
  const ally = own ? allyButton(ui) : '';
  ui.set(ui.hud.bl, worldButton(ui) + row(own ? dailyButton(ui, state.daily) : '', ally, pvpButton(ui), stone, arena));
  ui.set(ui.hud.br, (own ? row(warButton(ui)) : '') + manageButton());
  const chat = own ? chatButton(ui) : '';
  ui.set(ui.hud.chat, chat);
}

// Layout with one top bar

/** The button of the war reports shows up when there is something to read or somebody is coming. */
function warCalls({ war }: GameUi): boolean {
  if (!war) return false;
  return (war.unread ?? 0) > 0 || war.marches.some((m) => m.to === war.me && m.state === 'out' && m.kind !== 'help');
}

function renderHudX(ui: GameUi, lord: string, state: HudState): void {
  const { own, arena, stone } = state;
  const honours = own ? rnChip(ui) + titleChip(ui.home) : '';
  ui.set(
    ui.hud.tl,
    `<div class="hxl">${lord}${realmSwitch(ui)}</div><div class="hxm">${heroesChip(ui)}${moodChip(ui.s, state.mood)}${raidChip(ui)}${honours}</div><div class="hxr">${adviceChip(ui, 'hxic')}${notesChip(ui, 'hxic')}${money(ui)}</div>`,
  );
  for (const element of [ui.hud.lc, ui.hud.tc, ui.hud.tr, ui.hud.chat]) ui.set(element, '');
  fitTopRow(ui);

  const chat = own ? chatButton(ui) : '';
  const gift = own && state.daily > 0 ? row(dailyButton(ui, state.daily)) : '';
  ui.set(ui.hud.bl, gift + row(worldButton(ui), own ? allyButton(ui) : '', pvpButton(ui), chat));

  const more = stone.badge + (arena.shown && arena.badge ? 1 : 0);
  const first = row(
    homeButton(ui),
    own && warCalls(ui) ? warButton(ui) : '',
    shows(ui.nav) || ui.coachOn === 'map' ? mapButton(ui) : '',
    hudBtn('hxMore', '☰', '', { badge: more, cls: onWhen(shows(ui.more)), title: t('hud.x.moreTitle') }),
  );
  ui.set(ui.hud.br, first + row(eventsButton(ui), missionsButton(state.missions), heroesButton(), manageButton()));
  if (shows(ui.more)) ui.set(ui.more, moreList(ui, state));
}

const lockedBattles = (): string =>
  `${t('pvp.btn')} <small class="muted">${t('rira.now.from', { lv: REALM_HALL })}</small>`;

function moreList(ui: GameUi, { own, arena, stone, daily }: HudState): string {
  const entry = (act: string, icon: string, label: string, badge: number | string = 0, v = '', title = ''): string =>
    `<button class="hxt" data-act="${act}"${v && ` data-v="${v}"`}${title && ` title="${title}"`}><i>${icon}</i><span>${label}</span>${badge ? `<b class="dot">${badge}</b>` : ''}</button>`;
  const shield = (ui.war?.shield ?? 0) - ui.serverNow();
  const reports =
    shield > 0
      ? entry(
          'reports',
          '🛡️',
          t('hud.x.reports'),
          ui.war?.unread,
          '',
          `${t('war.btn')} · ${t('war.btn.shield', { time: fmtLeft(shield) })}`,
        )
      : entry('reports', '📜', t('hud.x.reports'), ui.war?.unread);
  return [
    own && entry('bag', '🎒', t('hud.x.bag')),
    stone.shown && entry('kk', '🪨', t('hud.x.kk'), stone.badge),
    arena.shown && entry('tab', '🏟️', t('hud.x.arena'), arena.badge, 'arena'),
    entry('navMenu', '🗺️', t('hud.x.nav'), 0, '', t('hud.map')),
    entry('maps', '🏔️', t('hud.x.maps')),
    own && typeof ui.windows.gems?.n() === 'number' && entry('gemShop', '💎', t('hud.x.shop')),
    entry('stats', '📊', t('hud.x.stats')),
    own && entry('ranks', '🏆', t('season.btn')),
    own && ui.windows.friends && entry('friends', '👥', t('fr.btn'), ui.windows.friends.dot(), '', t('fr.desc')),
    own && ui.windows.xfer && entry('xfer', '🏷️', t('xf.ui.title'), ui.windows.xfer.dot(), '', t('xf.ui.desc')),
    own && entry('daily', giftIcon(), t('hud.x.daily'), daily),
    own && reports,
    entry('menu', '⚙️', t('hud.settings')),
    // What has to wait stands last, and says how long.
    own && ui.windows.pvp && !revealed(ui, 'pvp') && entry('pvp', '🔒', lockedBattles()),
  ]
    .filter(Boolean)
    .join('');
}

/** The layout with one top bar is in force. */
export const hxOn = (): boolean => protoOn('hud');

export function renderHud(ui: GameUi): void {
  const hx = hxOn();
  if (ui.root.classList.contains('hx') !== hx) {
    ui.root.classList.toggle('hx', hx);
    ui.more.classList.remove('show');
    ui.cache.delete(ui.quest);
  }
  const lord = lordButton(ui, hallLevel(ui.s), lordFame(ui.home));
  const state = readState(ui);
  if (hx) renderHudX(ui, lord, state);
  else renderClassic(ui, lord, state);
  ui.set(ui.keysEl, t('ui.layout.keysMp'));
}

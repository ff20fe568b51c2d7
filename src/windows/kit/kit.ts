import { esc } from '../../core/esc';
import { fmtNum, fmtPct, type TextParams, t, tList } from '../../core/i18n';
import { clamp, percent, rounded } from '../../core/math';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIALS } from '../../core/tables/materials';
import { firstName as firstOf } from '../../core/tables/names';
import { TIER_COLORS, TIER_NAMES } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { partyName } from '../../game/heroes/partyinfo';
import { MOOD_SALE, moodBill } from '../../game/town/economy';
import { withKey } from '../../settings/keys';

/**
 * The pieces that every panel is made of. Icons, titles and texts are markup: what a player wrote is escaped by the
 * caller. Tooltips are plain text and escaped here.
 */

type Value = string | number;

/** A `data-` attribute; windows with a router of their own name theirs by `at`. */
export const data = (at: string, value: Value | undefined): string =>
  value === undefined || value === '' ? '' : ` data-${at}="${esc(value)}"`;
const hint = (title: string | undefined): string => (title ? ` title="${esc(plainText(title))}"` : '');
export const classes = (...names: (string | false | undefined)[]): string => names.filter(Boolean).join(' ');
/** A button that can't be pressed now; a text says why, in the place of its tip. */
export type Grey = boolean | string;
export const tipped = (title: string | undefined, dis?: Grey): string =>
  hint(typeof dis === 'string' && dis !== '' ? dis : title) + (dis ? ' disabled' : '');
/** Its words are a question: the press that agrees counts once they could be read. */
export const asks = (sure: boolean | undefined): string => (sure ? ' data-sure' : '');
export const leadsBack = (back: boolean | undefined): string => (back ? ' data-back' : '');

/** A markup text without its tags, for tooltips and for measuring. */
export const plainText = (markup: string): string => markup.replace(/<[^>]*>/g, '');

// Texts

let decimalMark = '';

/** At most two decimals, no trailing zeros. */
export function fmtDecimal(x: number): string {
  decimalMark ||= t('ui.fmt.decimal').length === 1 ? t('ui.fmt.decimal') : '.';
  return String(Math.round(x * 100) / 100 || 0).replace('.', decimalMark);
}

/** A sum that nobody knows exactly; where it may be far more, both ends of it. */
export function roughly(least: number, most = least): string {
  const [few = '', many] = [least, most].map((sum) => fmtNum(rounded(sum)));
  return few === many ? few : `${few}–${many}`;
}

/** "Lv 4", or "Lv 4–7" for a range. */
export function levelLabel(level: Value, to?: Value) {
  return t('ui.common.lv', { n: to === undefined || to === level ? level : `${level}–${to}` });
}

/** The name of the highest step that an achievement has reached. */
export function achTierLabel(level: number): string {
  const names = tList('game.ach.tiers');
  if (level <= 0) return '';
  if (level <= names.length) return names[level - 1] ?? '';
  return t('game.ach.repeat', { tier: names.at(-1) ?? '', n: level - names.length + 1 });
}

export function moodIcon(happiness: number): string {
  if (happiness >= 75) return '😄';
  if (happiness >= 50) return '🙂';
  return happiness >= 30 ? '😐' : '😟';
}

/** What the mood of the heroes does, what makes it better, and what the city does to it now. */
export function moodTip(city: City): string {
  const { even, swing, share } = MOOD_SALE;
  const about = t('ui.top.happyTitle', { n: even, hi: even + swing, lo: even - swing, p: percent(share) });
  const bill = Object.entries(moodBill(city)).flatMap(([what, points]) => {
    const n = Math.round(points);
    return n ? `${t(`ui.top.mood.${what}`)} ${n > 0 ? '+' : '−'}${Math.abs(n)}` : [];
  });
  return bill.length ? `${about} ${t('ui.top.moodNow', { list: bill.join(', ') })}` : about;
}

const REWARD_ICONS: Readonly<Record<string, string>> = {
  gold: '💰',
  skip1: '⏩',
  skip6: '⏭️',
  wchest: '🧰',
  relic: '🏺',
  gift: '🎁',
};

export function iconImg(name: string): string {
  return (Object.hasOwn(REWARD_ICONS, name) && REWARD_ICONS[name]) || GOOD_BY_ID[name]?.icon || '';
}

export function matsText(mats: Readonly<Record<string, number>>, separator = ' '): string {
  return MATERIALS.filter((m) => (mats[m.id] ?? 0) > 0)
    .map((m) => `${m.icon}${mats[m.id]}`)
    .join(separator);
}

export function tierIcon(tier: number): string {
  const i = clamp(Math.trunc(tier) || 0, 0, TIER_COLORS.length - 1);
  return `<i style="color:${TIER_COLORS[i]}"${hint(TIER_NAMES[i])}>◆</i>`;
}

const EMOJI = String.raw`(?:\p{RI}\p{RI}|\p{ExtPict}\uFE0F?\p{EMod}?(?:\u200D\p{ExtPict}\uFE0F?\p{EMod}?)*)`;
const LEADING_EMOJI = new RegExp(String.raw`^(${EMOJI})\s*`, 'u');

/** The leading emoji of a label, and the rest of it. */
export function splitEmoji(label: string): [icon: string, text: string] {
  const found = LEADING_EMOJI.exec(label);
  return found?.[1] ? [found[1], label.slice(found[0].length)] : ['', label];
}

// Heroes and their homes

/** Icons after a hero's name: married, born here, pilot of a mech. */
export function nameBadges(hero: Pick<Hero, 'wed' | 'kin' | 'mech'>): string {
  return `${hero.wed === undefined ? '' : '💍'}${hero.kin === undefined ? '' : '🌱'}${hero.mech ? '🤖' : ''}`;
}

/** A small tag with the name of the hero's party. */
export function nameTags(city: Pick<City, 'parties'>, hero: Pick<Hero, 'party'>): string {
  const party = hero.party === undefined ? undefined : city.parties?.find((p) => p.id === hero.party);
  return party ? `<small class="ptag">${esc(partyName(party))}</small>` : '';
}

export const firstName = ({ name }: Pick<Hero, 'name'>): string => firstOf(name);

export function homeName(city: Pick<City, 'homes' | 'heroes'>, plot: number) {
  const id = city.homes?.[plot]?.o;
  const owner = id === undefined ? undefined : city.heroes.find((hero) => hero.id === id);
  return owner ? t('ui.home.title', { owner: esc(firstName(owner)) }) : t('ui.home.titleEmpty');
}

// Classic layout

export const muted = (markup: string): string => `<p class="muted">${markup}</p>`;
export const errHtml = (text: string): string => `<div class="bad serr">${esc(text)}</div>`;

export type Tone = '' | 'good' | 'bad' | 'warn' | 'goldc' | 'muted';

/** A figure: icon, label, value. */
export function statChip(icon: string, label: string, value: Value, tone: Tone = ''): string {
  const cls = classes('sst', tone);
  const shown = typeof value === 'number' ? fmtNum(value) : value;
  return `<span class="${cls}"${hint(label)}>${icon} <em>${label}</em> <b>${shown}</b></span>`;
}

export function statChips(...chips: string[]): string {
  return `<div class="ssts">${chips.filter(Boolean).join('')}</div>`;
}

type TileColor = 'blue' | 'gold' | 'brown' | 'green' | 'red' | 'grey' | 'bld';

interface TileOptions {
  /** Armed or active. */
  on?: boolean;
  /** Dimmed, yet pressable: the press tells why. */
  off?: boolean;
  dis?: Grey;
  tag?: string;
  /** Percent. */
  bar?: number;
  title?: string;
  dot?: Value;
  /** It waits for its second press. */
  sure?: boolean;
}

/** A big button of the selection bar. */
export function selTile(
  act: string,
  value: Value | undefined,
  icon: string,
  label: string,
  color: TileColor,
  o: TileOptions = {},
): string {
  const cls = classes('act', color, o.on && 'on', o.off && 'off');
  const tag = o.tag ? `<span class="tag">${o.tag}</span>` : '';
  const bar = o.bar === undefined ? '' : barHtml(o.bar, 'prog');
  const grey = o.off ? ' aria-disabled="true"' : '';
  return `<button class="${cls}"${data('act', act)}${data('v', value)}${asks(o.sure)}${grey}${tipped(o.title ?? label, o.dis)}><i>${icon}</i><em>${label}</em>${tag}${bar}${badgeHtml(o.dot)}</button>`;
}

/** What stands on a tab: its sign apart, so that it can go above the word where room is scarce. */
export function tabLabel(text: string): string {
  const [icon, word] = splitEmoji(text);
  return `<i>${icon}</i><span>${word}</span>`;
}

/** The one progress bar; the share in percent. */
export function barHtml(percent: number, cls = ''): string {
  return `<div class="${classes('bar', cls)}"><i style="width:${clamp(Math.round(percent) || 0, 0, 100)}%"></i></div>`;
}

/** The round badge on a button: nothing for 0, an empty text or no value. */
export function badgeHtml(count: Value | undefined, red = false): string {
  return count ? `<b class="${red ? 'dot red' : 'dot'}">${count}</b>` : '';
}

// Card layout

/** One flag for all windows: explanations are shown. */
export const cxDescState = { on: false };

interface CardOptions {
  on?: boolean;
  dis?: Grey;
  cls?: string;
  /** Names the attribute that holds the action, `act` unless given. */
  at?: string;
  title?: string;
  sub?: string;
  tag?: Value;
  /** Percent. */
  bar?: number;
}

/** A card is chosen, started or bought. */
export function cxCard(
  action: string,
  value: Value | undefined,
  icon: string,
  title: string,
  text: string,
  o: CardOptions = {},
): string {
  const sub = o.sub ? `<small>${o.sub}</small>` : '';
  const body = text ? `<span>${text}</span>` : '';
  const tag = o.tag === undefined || o.tag === '' ? '' : `<u>${o.tag}</u>`;
  const bar = o.bar === undefined ? '' : barHtml(o.bar, 'prog');
  return `<button class="${classes('cxc', o.on && 'on', o.cls)}"${data(o.at ?? 'act', action)}${data('v', value)}${tipped(o.title, o.dis)}><i>${icon}</i><b>${title}${sub}</b>${body}${tag}${bar}</button>`;
}

export type IconButtonOptions = Pick<CardOptions, 'on' | 'dis' | 'cls' | 'at' | 'tag'> &
  Pick<ButtonOptions, 'sure' | 'cost'>;

export function cxIconButton(
  action: string,
  value: Value | undefined,
  icon: string,
  caption: string,
  title = '',
  o: IconButtonOptions = {},
): string {
  const tag = o.tag === undefined || o.tag === '' ? '' : `<b>${o.tag}</b>`;
  return `<button class="${classes('hkt', o.on && 'on', o.cls)}"${data(o.at ?? 'act', action)}${data('v', value)}${data('cost', o.cost)}${asks(o.sure)}${tipped(title, o.dis)}><i>${icon}</i><em>${caption}</em>${tag}</button>`;
}

export function cxHead(title: string, right = ''): string {
  return `<div class="cxh"><b>${title}</b>${right}</div>`;
}

/** A row is compared with its neighbours. */
export function cxLine(icon: string, name: string, note = '', right = '', cls = '', attrs = ''): string {
  const small = note ? `<small>${note}</small>` : '';
  return `<div class="${classes('cxln', cls)}"${attrs && ` ${attrs}`}><i>${icon}</i><b>${name}</b>${small}<span>${right}</span></div>`;
}

export const MEDALS = ['🥇', '🥈', '🥉'] as const;

/** A row of a ranking; places count from 0. */
export const cxLines = (lines: readonly string[]): string => `<div class="cxlns one">${lines.join('')}</div>`;

export function cxRankLine(
  place: number,
  name: string,
  note: string,
  score: string,
  own = false,
  attrs = '',
  show = (sign: string): string => sign,
): string {
  return cxLine(show(MEDALS[place] ?? `#${place + 1}`), name, note, score, own ? 'on' : '', attrs);
}

/** The first three on their steps, the others below. */
export const cxPodium = (lines: readonly string[]): string =>
  lines.length < 3
    ? cxLines(lines)
    : `<div class="podium">${lines.slice(0, 3).join('')}</div>${cxLines(lines.slice(3))}`;

export function cxChip(icon: string, value: Value = '', title = '', cls = ''): string {
  const bold = value === '' ? '' : ` <b>${value}</b>`;
  return `<span class="${classes('cxdc', cls)}"${hint(title)}>${icon}${bold}</span>`;
}

/** An explanation, folded away until the player asks for it. */
export const cxDesc = (markup: string): string => (markup ? `<div class="cxd">${markup}</div>` : '');

export function cxInfoButton(on: boolean, title = t('ui.sel.descShow'), at = 'act'): string {
  return `<button class="${classes('cxi', on && 'on')}" data-${at}="cxDesc"${hint(title)}>i</button>`;
}

/** Gives markup of the classic layout the folded explanations of the card layout. */
export function cxRestyle(markup: string): string {
  return markup.replace(/\b(?:wnote muted|howbox)\b/g, 'cxd');
}

export type TabRow = readonly [id: Value, label: string, badge?: Value];

export function cxTabs(at: string, action: string, current: Value, rows: readonly TabRow[]): string {
  const buttons = rows.map(([id, label, badge]) => {
    const [icon, text] = splitEmoji(label);
    const on = String(id) === String(current) ? ' class="on"' : '';
    return `<button${on} data-${at}="${esc(action)}" data-v="${esc(id)}"><i>${icon || '•'}</i>${text}${badgeHtml(badge)}</button>`;
  });
  return `<div class="cxtabs">${buttons.join('')}</div>`;
}

/** On a phone some tabs lie beyond the edge: the open one comes into sight, and nothing moves but its row or column. */
export function showOpenTab(row: Element | null): void {
  const tab = row?.querySelector('.on');
  if (!row || !tab) return;
  const [whole, open] = [row.getBoundingClientRect(), tab.getBoundingClientRect()];
  row.scrollLeft += open.left + open.width / 2 - whole.left - whole.width / 2;
  row.scrollTop += Math.min(0, open.top - whole.top) + Math.max(0, open.bottom - whole.bottom);
}

interface WinTopOptions {
  /** Without `false` the head has the button that unfolds explanations. */
  info?: boolean;
  /** The action of the ✕. */
  close?: string;
  tabs?: string;
}

/** The head of a window; it stays in place while the window scrolls. */
export function cxWinTop(title: string, chips: string, at: string, o: WinTopOptions = {}): string {
  const info = o.info === false ? '' : cxInfoButton(cxDescState.on, undefined, at);
  const close = `<button class="mclose" data-${at}="${esc(o.close ?? 'close')}"${hint(withKey(t('ui.common.close'), 'close'))}>✕</button>`;
  return `<header><div class="cxmh"><b>${title}</b><span class="cxdcs">${chips}</span>${info}${close}</div>${o.tabs ?? ''}</header>`;
}

/** Gives a window the classes of the card layout, or takes them away. */
export function cxApplyLayout(win: Element, box: Element, on: boolean): void {
  win.classList.toggle('cxwin', on);
  box.classList.toggle('cxw', on);
  box.classList.toggle('cxon', on && cxDescState.on);
}

export interface StatOptions {
  /** Makes the tile a button. */
  act?: string;
  v?: Value;
  at?: string;
  /** Extra class of the value, mostly a tone. */
  cls?: string;
  alert?: boolean;
  done?: boolean;
  title?: string;
  sub?: string;
  /** Percent. */
  bar?: number;
}

/** A tile with one labelled figure. */
export function cxStat(icon: string, label: string, value: Value, o: StatOptions = {}): string {
  const tag = o.act ? 'button' : 'div';
  const action = o.act ? `${data(o.at ?? 'act', o.act)}${data('v', o.v)}` : '';
  const cls = classes(o.cls, plainText(String(value)).length >= 7 && 'cxlong');
  const sub = o.sub ? `<small>${o.sub}</small>` : '';
  const bar = o.bar === undefined ? '' : barHtml(o.bar);
  return `<${tag} class="${classes('cxs', o.alert && 'alert', o.done && 'done')}"${action}${hint(o.title ?? label)}><b${cls && ` class="${cls}"`}><i>${icon}</i>${value}</b><em>${label}</em>${sub}${bar}</${tag}>`;
}

/** How a window's own button looks, beside what it does. */
export interface ButtonOptions {
  readonly cls?: string | undefined;
  readonly title?: string | undefined;
  readonly dis?: Grey | undefined;
  /** It waits for its second press. */
  readonly sure?: boolean | undefined;
  /** The price that stands on it or beside it: the server takes no higher one. */
  readonly cost?: number | undefined;
  /** It leads one step back inside its window: Back and Escape press it. */
  readonly back?: boolean | undefined;
  /** Other attributes, each after a space. */
  readonly attrs?: string | undefined;
}

/** A button with words on it; `at` is the attribute that its window listens to. */
export function textButton(at: string, action: string, value: Value, label: string, o: ButtonOptions = {}): string {
  return `<button class="${classes('btn', o.cls)}"${data(at, action)}${data('v', value)}${data('cost', o.cost)}${asks(o.sure)}${leadsBack(o.back)}${tipped(o.title, o.dis)}${o.attrs ?? ''}>${label}</button>`;
}

/** What a press changes, in small letters below the button's own. */
export const changeNote = (text: string): string => (text ? `<small class="change">${text}</small>` : '');

/** What a button asks that wants a second press: it stays as wide as it was, so that nothing moves under the finger. */
export const sureLabel = (question: string, label: string): string =>
  `<span class="sure"><span>${label}</span>${question}</span>`;

/** A window with buttons that want a second press. */
export interface Asking {
  /** The server is carrying something out. */
  readonly busy: boolean;
  /** Action and value of the button that waits for its second press. */
  readonly armed: string;
}

/** A small button that may wait for its second press: then it is red and asks. */
export function askingButton(
  { busy, armed }: Asking,
  at: string,
  action: string,
  value: Value,
  label: string,
  o: ButtonOptions = {},
  question = t('ally.sure'),
): string {
  const sure = armed === `${action}:${value}`;
  const look = { ...o, sure, cls: classes('sm', sure ? 'red' : o.cls), dis: o.dis || busy };
  return textButton(at, action, value, sure ? sureLabel(question, label) : label, look);
}

/** Several columns where there is room. */
export const cxColumns = (lines: readonly string[]): string => `<div class="cxlns">${lines.join('')}</div>`;
export const good = (text: string): string => `<span class="good">${text}</span>`;
export const shareText = (share: number): string => fmtPct(percent(share));
/** The attribute of an element with a text of the game. */
export const tip = (key: string, params?: TextParams): string => `title="${esc(t(key, params))}"`;
/** How something works, told in the game's own window. */
export const howBox = (text: string): string => `<div class="howbox">${text}</div>`;

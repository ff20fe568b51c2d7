/*
 * Renders the weekly side of an alliance: hunt, coin shop, hearth and funds. `huntTabHtml`
 * switches between the hunt and the shop, while `hearthHtml` and `fundHtml` stand on their own for
 * other views. Gifts to a fund go through `incomeGifts`, which turns minutes of income into priced
 * buttons and takes limits, prices and wording from its caller. The functions return strings and
 * change no state; disabled buttons carry their reason as text.
 */
import { bossFigure } from '../../art/pictures/lord';
import {
  ALLY_BOSS_AKCE,
  ALLY_SHOP,
  dayKey,
  dayTime,
  HEARTH_BONUS,
  HEARTH_ICONS,
  HEARTH_KINDS,
  HUNT_AKCE,
  HUNT_BOSS_FROM,
  HUNT_SLOT_MS,
  HUNT_SPEEDUP_TIER,
  HUNT_TIER_MINUTES,
  HUNT_TIER_POINTS,
  HUNT_TOP_MINUTES,
  HUNT_TRIP,
  HUNTS_A_DAY,
  HUNTS_APART,
  huntTier,
  weekStartKey,
} from '../../core/calendar';
import { esc } from '../../core/esc';
import { fmtNum, inWords, t } from '../../core/i18n';
import { MINUTE_MS, MINUTE_S, WEEK_MS } from '../../core/spans';
import { CITIES_LEAST } from '../../core/tables/keep';
import { dayTimeText, durationText, fmtWhen, hoursText } from '../../core/timefmt';
import { ALLY_CHEST_COINS, ALLY_MAX_LEVEL, HEARTH_NEED, HUNT_MEMBERS } from '../../game/online/alliance';
import {
  BANNER_TIER_BONUS,
  BANNER_TIER_MINUTES,
  BANNER_WEEK_CAP,
  CHEST_MINUTES,
  chestPayer,
  chestPrice,
  WAR_CHEST_TIER_BONUS,
  WAR_CHEST_TIER_MINUTES,
  WAR_CHEST_WEEK_CAP,
} from '../../game/online/assist';
import { HURT_SPAN } from '../../game/online/war';
import { REALM_HALL } from '../../game/town/lord';
import type { AllianceDamage, AllianceFund, AllianceRecord, BoarHunt } from '../../net/records/alliance';
import { barHtml, cxLines, cxRankLine, good, muted } from '../kit/kit';
import { oldCityPays } from '../kit/labels';
import { type AllianceView, btn, head, isStaff, line, note, percent, tileBtn } from './view';

/** The hunt, the coins, the hearth and the funds of an alliance. */

const bad = (text: string): string => `<span class="bad">${text}</span>`;

/** Who has done most damage. */
export const damageRows = (v: AllianceView, list: readonly AllianceDamage[], unit: string): string =>
  cxLines(
    list.map(({ id, name, dmg, n }, place) =>
      cxRankLine(place, esc(name), n === undefined ? '' : t(unit, { n }), fmtNum(dmg), id === v.me),
    ),
  );

// The Boar Hunt

function openHuntHtml(v: AllianceView, { tier, total, need, end, mine, myN, rows, players }: OpenHunt): string {
  // The count of reached tiers is also the index of the next threshold, since `need` begins at 0.
  // With `need` of [100, 300] and one tier reached, the next is 300, and a total of 150 fills the
  // bar to 50 percent. Past the last tier `next` is undefined and the bar is full.
  const reached = huntTier(total, need);
  const next = need[reached];
  const now = t('hunt.tierNow', { k: reached, max: need.length, total: fmtNum(total) });
  const more = next === undefined ? '' : ` · ${t('hunt.tierNext', { n: fmtNum(next) })}`;
  const own = mine > 0 ? t('hunt.mine', { dmg: fmtNum(mine), n: myN }) : t('hunt.mineNone');
  return [
    head(`🐗 ${t('hunt.open')}`, btn(v, 'boss', tier, `⚔️ ${t('hunt.send')}`, { cls: 'gold' })),
    `<div class="wboss">${bossFigure(tier)}<div><p><b>${t('hunt.left', { time: durationText(end - v.now) })}</b></p><p>${now}${more}</p>${barHtml(next === undefined ? 100 : percent(total, next))}</div></div>`,
    `<p>${own}</p>`,
    rows.length ? head(t('hunt.rank', { n: players })) + damageRows(v, rows, 'hunt.squads') : '',
  ].join('');
}
type OpenHunt = NonNullable<BoarHunt['open']>;

const HALF_HOUR = 30;
const DAY_MINUTES = 1440;

/** Times are stored in the game's day; the list begins at the player's own midnight. */
function timeSelect({ now }: AllianceView, name: string, slot: number | undefined, optional: boolean): string {
  // Gives 1440 / 30 = 48 times. The sort compares the labels in the player's own time and not the
  // stored minutes, which remain the values of the options.
  const times = Array.from({ length: DAY_MINUTES / HALF_HOUR }, (_, i) => i * HALF_HOUR)
    .map((time) => [time, dayTimeText(time, now)] as const)
    .sort(([, a], [, b]) => a.localeCompare(b));
  // A missing slot is compared as the empty string, so it selects the dash where there is one;
  // where there is none, no option is marked and the browser shows the first.
  const option = (value: number | '', label: string): string =>
    `<option value="${value}"${(slot ?? '') === value ? ' selected' : ''}>${label}</option>`;
  const options = [...(optional ? [option('', '—')] : []), ...times.map(([time, label]) => option(time, label))];
  return `<select id="${name}" name="${name}">${options.join('')}</select>`;
}

function huntTimesHtml(v: AllianceView, { role, n }: AllianceRecord, { open, slots, set, next }: BoarHunt): string {
  const times = t('hunt.timesNow', { times: slots.map((time) => dayTimeText(time, v.now)).join(', ') });
  const soon = next > 0 ? t('hunt.next', { at: fmtWhen(next), time: durationText(next - v.now) }) : t('hunt.noNext');
  // Only leader and officers get the form. The first time must be set, the second may be left at
  // the dash.
  const choice = isStaff(role)
    ? `<div class="fradd">${timeSelect(v, 'hs0', slots[0], false)}${timeSelect(v, 'hs1', slots[1], true)}${btn(v, 'huntSave', '', t('hunt.save'))}</div>${note(v, t('hunt.setHint', { n: inWords(HUNTS_A_DAY), min: HUNTS_APART }))}`
    : '';
  const usual = `<p>${times}${set ? '' : ` · ${t('hunt.default')}`}</p>`;
  // While a hunt is open its own section already shows the boss, so the usual times stand here
  // without the picture and without the next date.
  return [
    head(`🕘 ${t('hunt.times')}`),
    open ? usual : `<div class="wboss">${bossFigure(HUNT_BOSS_FROM)}<div>${usual}<p>${soon}</p></div></div>`,
    n < HUNT_MEMBERS ? `<p>${bad(t('hunt.few', { n: HUNT_MEMBERS }))}</p>` : '',
    choice,
  ].join('');
}

function lastHuntHtml(v: AllianceView, last: NonNullable<BoarHunt['last']>): string {
  // `rank` may be missing even for someone who has done damage, and a dash takes its place.
  const { at, tier, total, players, mine, rank, top } = last;
  return [
    head(`📜 ${t('hunt.lastTitle')}`, `<small>${fmtWhen(at)}</small>`),
    `<p>${t('hunt.lastLine', { k: tier, total: fmtNum(total), n: players })}</p>`,
    mine > 0 ? `<p>${t('hunt.lastMine', { dmg: fmtNum(mine), rank: rank ?? '—' })}</p>` : '',
    top.length ? head(t('hunt.top')) + damageRows(v, top, 'hunt.squads') : '',
  ].join('');
}

function huntHtml(v: AllianceView, ally: AllianceRecord): string {
  const { hunt } = ally;
  const { open, last } = hunt;
  const { base, per, top } = HUNT_AKCE;
  const prizes = t('hunt.rewards', {
    g1: HUNT_TIER_MINUTES[1],
    g5: HUNT_TIER_MINUTES[5],
    h1: HUNT_SPEEDUP_TIER,
    top: HUNT_TOP_MINUTES[0],
    xp: HUNT_TIER_POINTS,
    a0: base,
    a1: per,
    a2: top,
    best: inWords(HUNT_TOP_MINUTES.length),
  });
  // The last hunt gives way to an open one; the times and the explanation stay in either case.
  return [
    open ? openHuntHtml(v, open) : '',
    huntTimesHtml(v, ally, hunt),
    !open && last ? lastHuntHtml(v, last) : '',
    head(`❔ ${t('hunt.howTitle')}`),
    `<p class="howbox">${t('hunt.how', { min: HUNT_SLOT_MS / MINUTE_MS, a: HUNT_TRIP.least / MINUTE_S, b: HUNT_TRIP.most / MINUTE_S, ...HURT_SPAN })} ${prizes}</p>`,
  ].join('');
}

// Alliance Coins

function shopHtml(v: AllianceView, { akce }: AllianceRecord): string {
  const list = ALLY_SHOP.map(({ id, icon, cost, lim, per }) => {
    // Never below zero: a limit of 3 with 4 used leaves 0. An item missing from `used` hasn't been
    // bought yet.
    const n = Math.max(0, lim - (akce.used[id] ?? 0));
    // The limit is checked before the price, so a sold-out item names the limit even if the coins
    // are short as well. With neither obstacle the value is false and the button works.
    const dis = (n <= 0 && t('hunt.err.limit')) || (akce.n < cost && t('hunt.err.akce'));
    const buy = btn(v, 'akBuy', id, `🪙 ${cost}`, { cls: 'gold', dis });
    const period = t(`akce.per.${per}`, { n, max: lim });
    return line(icon, t(`akce.item.${id}`), `${t(`akce.desc.${id}`)} · ${period}`, buy);
  });
  const earn = t('akce.earn', { a0: HUNT_AKCE.base, boss: ALLY_BOSS_AKCE.base, chest: ALLY_CHEST_COINS });
  return head(`🏪 ${t('akce.shop')}`, `<b>🪙 ${fmtNum(akce.n)}</b>`) + note(v, earn) + cxLines(list);
}

const HUNT_VIEWS = [
  ['hunt', '🐗', 'hunt.title'],
  ['shop', '🏪', 'akce.shop'],
] as const;

export function huntTabHtml(v: AllianceView, ally: AllianceRecord): string {
  const views = HUNT_VIEWS.map(
    ([id, icon, label]) =>
      `<button class="${v.huntView === id ? 'on' : ''}" data-y="huntView" data-v="${id}">${icon} ${t(label)}</button>`,
  );
  // Any view other than `shop` falls back to the hunt.
  const body = v.huntView === 'shop' ? shopHtml(v, ally) : huntHtml(v, ally);
  return `<div class="seg">${views.join('')}</div>${body}`;
}

// The hearth

const hearthText = (kind: string): string => {
  // Narrows a free string to a known kind, so that the tables below can be indexed; an unknown one
  // gives an empty text and not an error.
  const known = HEARTH_KINDS.find((id) => id === kind);
  if (!known) return '';
  // Rounding removes floating point remains: 0.07 * 100 is 7.000000000000001.
  return `${HEARTH_ICONS[known]} ${t(`hearth.kind.${known}`, { n: Math.round(HEARTH_BONUS[known] * 100) })}`;
};

/** It is full, and only he can light it. */
export const hearthWaits = ({ hearth: { pts, need, kind }, role }: AllianceRecord): boolean =>
  !kind && pts >= need && role === 'leader';

export function hearthHtml(v: AllianceView, ally: AllianceRecord): string {
  const { hearth, role } = ally;
  const { pts, need, kind, by } = hearth;
  // A function, so the buttons are built only when the leader really has to choose.
  const buttons = (): string =>
    HEARTH_KINDS.map((id) => btn(v, 'hearth', id, hearthText(id), { cls: 'gold' })).join('');
  // The order matters: a lit hearth wins over its points, then comes one still filling, and only a
  // full unlit one asks whether the reader is the leader.
  const state = kind
    ? good(t('hearth.lit', { kind: hearthText(kind), by: esc(by || '?') }))
    : pts < need
      ? t('hearth.fill')
      : role === 'leader'
        ? t('hearth.pick')
        : t('hearth.wait');
  const choice = hearthWaits(ally) ? `<div class="acts">${buttons()}</div>` : '';
  // The start of the current week plus seven days, which is when this week ends.
  const ends = dayTime(weekStartKey(dayKey(v.now)), 0) + WEEK_MS;
  // Points beyond the need aren't shown: 1300 of 1000 reads as 1000/1000.
  return [
    head(`🔥 ${t('hearth.title')}`, `<b>${fmtNum(Math.min(pts, need))}/${fmtNum(need)}</b>`),
    barHtml(percent(pts, need)),
    `<p>${state}</p>${choice}`,
    note(v, t('hearth.desc', { n: HEARTH_NEED, ...hoursText({ from: ends }) })),
  ].join('');
}

// Funds of the week

interface FundKind {
  readonly action: 'chest' | 'banner';
  readonly icon: string;
  readonly minutes: readonly number[];
  readonly bonus: number;
  readonly cap: number;
}
/**
 * `as const` keeps the two keys and actions literal, so `fundHtml` accepts only these kinds;
 * `satisfies` checks the shape without widening it. The keys are also prefixes of the translation
 * keys.
 */
const FUNDS = {
  wch: {
    action: 'chest',
    icon: '🧰',
    minutes: WAR_CHEST_TIER_MINUTES,
    bonus: WAR_CHEST_TIER_BONUS,
    cap: WAR_CHEST_WEEK_CAP,
  },
  bn: { action: 'banner', icon: '🚩', minutes: BANNER_TIER_MINUTES, bonus: BANNER_TIER_BONUS, cap: BANNER_WEEK_CAP },
} as const satisfies Readonly<Record<string, FundKind>>;

interface Gifts {
  readonly action: string;
  readonly minutes: readonly number[];
  /**
   * Besides the offered amounts it is asked for 60 minutes, to tell what an hour is worth, so it
   * must be able to price that too.
   */
  readonly price: (minutes: number) => number;
  /** Minutes that may still be given, and what can be paid with. */
  readonly free: number;
  readonly purse: number;
  /** Whose income an hour is counted in, for a lord of two cities. */
  readonly whose: 'old' | 'rich';
  /** The classic layout says it in a line. */
  readonly line: (minutes: number, cost: number) => string;
}

/** Why so much can't be given any more: what is left, if there is anything. */
export const limitText = (limit: 'daily' | 'weekly', free: number) =>
  free > 0 ? t(`ally.left.${limit}`, { n: free }) : t(`ally.err.${limit}`);

/** Buttons that give the alliance some minutes of a city's income, and what an hour of it is. */
export function incomeGifts(v: AllianceView, { action, minutes, price, free, purse, whose, line }: Gifts): string {
  const buttons = minutes.map((n) => {
    const cost = price(n);
    // Only `donate` is limited by the day; other actions get the weekly wording.
    const limit = action === 'donate' ? 'daily' : 'weekly';
    // What may still be given is checked before the gold. With 45 minutes free, a button for 60
    // says that 45 are left; with none free it says that the limit is reached.
    const dis = (free < n && limitText(limit, free)) || (purse < cost && t('ally.err.gold'));
    if (!v.cards) return btn(v, action, n, line(n, cost), { dis, cost });
    // Below an hour the span is told in minutes: 30 stays 30 minutes, while 120 becomes 2 hours.
    const span = n < 60 ? t('proto.al.mins', { m: n }) : t('proto.sp.hours', { h: n / 60 });
    return tileBtn(v, action, n, '💰', span, { dis, cost, tag: fmtNum(cost) });
  });
  const payer = whose === 'rich' ? t(`ally.payer.${chestPayer(v.home)}`) : oldCityPays(v.home);
  // The worth of an hour is told only to a lord with a second city, for whom it isn't obvious
  // which income counts and who pays.
  const hour = v.home.realm ? muted(`${t(`ally.hour.${whose}`, { n: fmtNum(price(60)) })} ${payer}`) : '';
  return `${hour}<div class="acts">${buttons.join('')}</div>`;
}

export function fundHtml(v: AllianceView, fund: AllianceFund, kind: keyof typeof FUNDS): string {
  const known: FundKind = FUNDS[kind];
  const { icon, minutes, bonus, cap } = known;
  const { tier, n, mins, mine, open, few } = fund;
  const pct = (share: number): number => Math.round(share * 100);
  const most = minutes.length;
  // Thresholds are minutes per head times `n`. With tiers at 60 and 120, `n` of 5 and tier 1
  // reached, the stretch runs from 300 to 600, and 450 minutes given fill the bar by half. At tier
  // 0 the index is -1, which finds nothing and counts as 0.
  const least = (minutes[tier - 1] ?? 0) * n;
  const per = minutes[tier];
  const next = (per ?? 0) * n;
  // Held at zero because `repeat` throws on a negative count, as a tier above the table's length
  // would give.
  const dots = '●'.repeat(tier) + '○'.repeat(Math.max(0, most - tier));
  const reached = tier ? good(t(`${kind}.tier`, { n: tier, max: most, pct: pct(tier * bonus) })) : t(`${kind}.tier0`);
  const goal =
    per === undefined ? t(`${kind}.full`) : t(`${kind}.next`, { need: fmtNum(Math.max(0, next - mins)), per, n });
  // The amounts on offer are the same for both funds and aren't the tier minutes; only the action
  // and the weekly cap differ.
  const gifts: Gifts = {
    action: known.action,
    minutes: CHEST_MINUTES,
    free: cap - mine,
    whose: 'rich',
    price: (n) => chestPrice(v.home, n),
    line: (min, n) => t('wch.btn', { h: min / 60, n }),
    purse: Math.max(v.home.treasury, v.home.realm?.treasury ?? 0),
  };
  // Without a `few` count the text names the alliance level; with one it tells how many cities are
  // needed and how many there are.
  const closed =
    few === undefined ? t(`${kind}.closed`, { lv: ALLY_MAX_LEVEL }) : t('wch.few', { n: CITIES_LEAST, c: few });
  const giving = open
    ? `<p>${goal}</p><p>${t('wch.mine', { n: fmtNum(mine), max: fmtNum(cap) })}</p>${incomeGifts(v, gifts)}`
    : `<p>${closed}</p>`;
  // It helps nobody yet, and its sums would be about nothing.
  if (n === 0) return head(`${icon} ${t(`${kind}.title`)}`) + muted(t('wch.none', { hall: REALM_HALL }));
  // The bar starts anew with a tier: it measures only the way from the reached threshold to the
  // next one, and stays full once there is none.
  return [
    head(`${icon} ${t(`${kind}.title`)}`, `<b>${dots}</b>`),
    `<p>${reached}</p>${barHtml(per === undefined ? 100 : percent(mins - least, next - least))}`,
    giving,
    note(v, t(`${kind}.desc`, { pct: pct(bonus), max: pct(most * bonus) })),
  ].join('');
}

import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { listed, spoken } from '../../core/said';
import { HOUR_MS } from '../../core/spans';
import { durationText, untilText } from '../../core/timefmt';
import { SIEGE_DUE } from '../../game/court/court';
import { SHIELD_KINDS, SHIELD_PAUSE_MS, type ShieldKind, shieldPrice } from '../../game/online/war';
import { call } from '../../net/api';
import type { WarState } from '../../net/records/war';
import { changeNote, classes, sureLabel, textButton } from '../../windows/kit/kit';
import { cityMark, warErrText } from '../../windows/kit/labels';
import { attackersOf, incomingMarches, partyName } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { button, isListed, joined } from './dangerline';
import type { Dangers } from './dangers';

/** The shield of his city: what it costs, for how long it stands, whom it shuts out, and its button, which asks first. */

/** The cheapest shield outlasts what is on its way. */
export const SHIELD: ShieldKind = 's2';
/** For so long it asks whether a press was meant: he weighs what it costs against what it saves. */
const ASK_MS = 15_000;

/** Clocks differ a little: whoever was nearer than that has arrived. */
export const ARRIVED_MS = 5000;

/**
 * Lords on their way to him who will find a shield up that stands until then, and whoever has declared a siege; `cars`: also those who
 * are after his caravans.
 */
export function shutOut({ home, war, watching }: GameUi, shield: number, now: number, cars: boolean): string[] {
  // On a visit that home is the other lord's.
  const { an, anBy } = (watching === null && home.realm?.kk) || {};
  const siege = an !== undefined && anBy ? [{ who: anBy, at: now + 1000 * Math.max(0, an - SIEGE_DUE) }] : [];
  const robbers = war?.robbers?.flatMap(({ of, byName: who, arrive: at }) => (of ? [] : { who, at }));
  const all = [...(war ? attackersOf(war) : []), ...siege, ...((cars && robbers) || [])];
  return [...new Set(all.flatMap(({ who, at }) => (at > now + ARRIVED_MS && at <= shield ? who : [])))];
}

/** Who strikes next of those whom no shield turns away; whoever strikes just now doesn't count. */
export const nextAttacker = (war: WarState, now: number): { readonly who: string; readonly at: number } | undefined =>
  attackersOf(war)
    .filter(({ at }) => at > Math.max(now + ARRIVED_MS, war.shield ?? 0))
    .sort((a, b) => a.at - b.at)[0];

/** When a shield of this kind would end that he buys now. */
export const shieldEnd = ({ war }: GameUi, kind: ShieldKind, now: number): number =>
  Math.max(now, war?.shield ?? 0) + SHIELD_KINDS[kind].ms;

/**
 * What a shield does, read before it is paid: for how long, whom it turns away, and when he can have the next one. `dear`: it costs
 * more than it saves.
 */
function shieldTerms(ui: GameUi, now: number, dear: boolean): string {
  const { war } = ui;
  const end = shieldEnd(ui, SHIELD, now);
  const shut = shutOut(ui, end, now, true);
  const n = shut.length;
  const raiders = shutOut(ui, end, now, false).length;
  const kinds = [
    raiders > 0 && t('war.shield.many', { n: raiders }),
    n > raiders && t('war.shield.robbers', { n: n - raiders }),
  ];
  // What raids may take is weighed together; of others whom it turns away besides it isn't known here.
  const lords = war ? incomingMarches(war).map(({ foe, lords }) => partyName(foe, lords)) : [];
  const weighed = n < 2 || shut.every((who) => lords.includes(who));
  const foe = n > 2 ? kinds.filter(Boolean).join(' + ') : esc(spoken(listed(shut, ' + ')));
  const { ms } = SHIELD_KINDS[SHIELD];
  return joined([
    dear && weighed && t('war.shield.dear'),
    t('war.shield.time', { h: ms / HOUR_MS }),
    n > 0 && t('war.shield.turns', { n, foe }),
    t('war.shield.next', { h: (ms + SHIELD_PAUSE_MS) / HOUR_MS }),
  ]);
}

/** Leads to the shields that last longer, on the card of his own city; it stands beside the question, in place of the call. */
export function longerButton(): string {
  const [, ...longer] = Object.values(SHIELD_KINDS);
  return button('shields', `${longer.map(({ ms }) => t('war.shield.time', { h: ms / HOUR_MS })).join(', ')} …`);
}

/** Until when Raid Hour keeps him from a shield; the server may not have said yet that it is over. */
const hourEnd = ({ war }: GameUi, now: number): number => (war?.hour?.on && war.hour.to > now ? war.hour.to : 0);

/** The shield's button waits for a second press. */
export const asks = ({ askedAt }: Dangers): boolean => performance.now() - askedAt < ASK_MS;
const priceNow = ({ home, dangers }: GameUi): number => (asks(dangers) ? dangers.asked : shieldPrice(home, SHIELD));

/**
 * Where no shield can be had, or where it costs more than it saves, its button says so, and doesn't shine. `k`: on the line of this
 * danger.
 */
export function shieldButton(ui: GameUi, now: number, stake: number, k = ''): string {
  const { home, war, dangers } = ui;
  const hour = hourEnd(ui, now);
  if (hour) {
    const end = changeNote(t('war.shield.hourEnd', { time: untilText(hour, now) }));
    return textButton('act', 'shieldUp', k, t('war.shield.hour') + end, { cls: 'sm', dis: t('war.req.hour') });
  }
  const price = priceNow(ui);
  const waits = (war?.shieldCd ?? 0) - now;
  const off = waits > 0 || home.treasury < price;
  const sure = !off && asks(dangers);
  const text = t('war.shield.up', { n: fmtNum(price) });
  const change =
    waits > 0 ? t('war.map.cd', { time: durationText(waits) }) : off ? '' : shieldTerms(ui, now, price > stake);
  const label = (sure ? sureLabel(`${t('ally.sure')} 💰${fmtNum(price)}`, text) : text) + changeNote(change);
  const cls = classes('sm', sure ? 'red' : !off && price <= stake && 'gold');
  return textButton('act', 'shieldUp', k, label, { cls, sure, cost: price });
}

/** A shield keeps everybody away, and calls a declared siege off. The first press only asks, as on the map. */
export async function raiseShield(ui: GameUi, k: string): Promise<void> {
  const { dangers, flags, home, war } = ui;
  const n = priceNow(ui);
  if (home.treasury < n) {
    ui.toast(cityMark(ui.s, 0) + t('war.err.gold', { n }), 'err');
    return;
  }
  const now = performance.now();
  const had = Math.max(hourEnd(ui, ui.serverNow()), war?.shieldCd ?? 0) <= ui.serverNow();
  const answers = had && asks(dangers);
  dangers.askedAt = had && !answers ? now : Number.NEGATIVE_INFINITY;
  dangers.asked = n;
  // The line that he has pressed stays unfolded for his answer.
  if (k) dangers.picked = { k, open: !answers, listed: isListed(dangers), at: now };
  flags.lookedAt = Number.NEGATIVE_INFINITY;
  if (had && !answers) return;
  const { err } = await call('requestShield', { kind: SHIELD });
  if (err) ui.toast(warErrText(err), 'err');
}

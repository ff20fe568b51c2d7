import { esc } from '../../core/esc';
import { gateBroken, wallRepairCost, wallRepairError } from '../../core/formulas/wall';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { oilBlock, oilCost } from '../../game/defence/walltowers';
import type { GameUi } from '../gameui';
import { BILL_MS, BILL_S, billKey, huntersOut, isDefending, type RaidBill, wallShare } from './raidtale';
import type { Situation } from './voice';

/** What the flag says of a raid while it runs, the one thing that helps now, and the bill. */

/** Seconds for which the called hunters stay. */
export const CALL_S = 60;
const WALL_SOUND = 0.7;
const WALL_WEAK = 0.35;
const SPENT_HELPS = 0.95;
const NAMED = 3;
/** Shares of the treasury that a thief takes at most, up to that level of the castle and above it. */
const THIEF_SHARE = { low: 0.1, high: 0.25, lowHall: 4 } as const;

const button = (act: string, label: string, v = '', title = '', gold = false): string =>
  `<button class="btn sm${gold ? ' gold' : ''}" data-act="${act}"${v && ` data-v="${v}"`}${title && ` title="${esc(title)}"`}>${label}</button>`;

const banner = (cls: string, text: string, buttons = ''): string =>
  `<div class="banner ${cls}"><span>${text}</span>${buttons}</div>`;

export const watchButton = (): string => button('focusCity', t('ui.banner.lookCity'), 'raid');

const mendButton = (city: City, gold = false): string =>
  button('wallFix', t('ui.raid.fix', { cost: fmtNum(wallRepairCost(city)) }), '', t('wall.btn.fixTitle'), gold);

/** Of all that the lord can do, what helps most just now; nothing when his heroes have it in hand. */
function deedButton({ s, watching }: GameUi): string {
  if (watching !== null || !s.raid.active) return '';
  if (oilBlock(s) === null) {
    return button('oil', t('ui.raid.oil', { cost: fmtNum(oilCost(isRealm(s))) }), '', '', true);
  }
  const mend = wallRepairError(s) ? 1 : wallShare(s);
  const out = huntersOut(s);
  const called = (s.muster ?? 0) > s.time;
  // Hands are worth more than stones, until the stones give way.
  if (out > 0 && !called && mend > WALL_WEAK) {
    return button('muster', t('ui.raid.call', { n: out }), String(CALL_S), t('ui.raid.callTitle'), true);
  }
  return mend < WALL_SOUND ? mendButton(s, true) : '';
}

/** The raid that runs, or whose thief still does. */
function runningNote(ui: GameUi): Situation | null {
  const { s, tale } = ui;
  const { raid } = s;
  if (!raid.active && !tale.thief) return null;
  const side = tale.watched ? deedButton(ui) : watchButton();
  // A fallen gate is told between the others, however long he looks on.
  const stays = tale.watched && !gateBroken(s) ? { hang: Number.POSITIVE_INFINITY } : {};
  const note = (k: string, text: string): Situation => ({ k, hot: true, html: banner('raid', text, side), ...stays });
  if (tale.thief === 'comes') return note('raidComes', t('ui.raid.comes'));
  if (tale.thief === 'goes') {
    const news = { name: esc(tale.name), n: fmtNum(tale.gold), k: tale.thieves };
    return note('raidGoes', t(tale.thieves > 1 ? 'ui.raid.goMany' : 'ui.raid.goes', news));
  }
  const raiders = s.monsters.filter(({ zone }) => zone === -1).length;
  if (tale.watched && tale.counts) {
    const heroes = s.heroes.filter(isDefending).length;
    return note('raid', t('ui.raid.score', { n: raiders, heroes }));
  }
  const gone = raid.stolen - tale.due;
  const stolen = gone > 0 ? t('ui.banner.stolen', { n: fmtNum(gone) }) : '';
  return note('raid', t('ui.banner.raid', { n: raiders }) + stolen);
}

/** What would have helped, by what hurt most. */
function tip(city: City, bill: RaidBill): string {
  const { looted, thief, held, wall, fallen, out, called } = bill;
  if (looted > 0) return t('ui.banner.raidHint');
  if (fallen.length > 0 && out > 0 && !called) return t('ui.raid.tip.call', { n: out });
  if (wall < WALL_SOUND) return t('ui.raid.tip.wall');
  if (thief === 0) return '';
  const { low, high, lowHall } = THIEF_SHARE;
  const share = hallLevel(city) <= lowHall ? low : high;
  // He takes that share or some minutes of income, whichever is less: only one of the two can be helped.
  return thief >= SPENT_HELPS * share * held
    ? t('ui.raid.tip.spend', { pct: fmtPct(100 * share) })
    : t('ui.raid.tip.carry');
}

/** Three of them by their first names, and how many more. */
function namesOf(fallen: readonly string[]): string {
  const named = fallen.slice(0, NAMED).map((name) => esc(name.split(' ')[0] ?? name));
  return named.join(', ') + (fallen.length > NAMED ? ` +${fallen.length - NAMED}` : '');
}

function billNote(city: City, bill: RaidBill): Situation {
  const { raiders, thief, looted, safe, fallen, wall } = bill;
  const won = looted <= 0;
  const lost = thief + looted;
  const title = !won
    ? t('ui.banner.raidLost', { n: fmtNum(lost) })
    : thief > 0
      ? t('ui.banner.raidSkim', { n: fmtNum(thief) })
      : t('ui.raid.clean');
  const rows = [
    won ? t('ui.raid.bill.beaten', { n: raiders - (thief > 0 ? 1 : 0), of: raiders }) : '',
    safe > 0 ? t('ui.raid.bill.safe', { n: fmtNum(safe) }) : '',
    wall < 0.995 ? t('ui.raid.bill.wall', { pct: fmtPct(Math.round(100 * wall)) }) : '',
    fallen.length > 0 ? t('ui.raid.bill.fallen', { names: namesOf(fallen) }) : '',
  ];
  const list = rows
    .filter(Boolean)
    .map((row) => `<b>${row}</b>`)
    .join('');
  const hint = tip(city, bill);
  const mend = wallShare(city) < WALL_SOUND && !wallRepairError(city) ? mendButton(city) : '';
  const cls = won ? (thief > 0 ? 'raid won bill' : 'joy bill') : 'raid bill';
  const html = banner(cls, `${title}<span class="rows">${list}</span>${hint && `<small>${hint}</small>`}`, mend);
  return { k: billKey(bill), end: true, hang: BILL_MS, html };
}

export function raidNote(ui: GameUi): Situation | null {
  const running = runningNote(ui);
  if (running) return running;
  const { s, tale } = ui;
  if (tale.bill && tale.bill.wave === s.raid.wave && s.time - tale.bill.at < BILL_S) return billNote(s, tale.bill);
  const { last } = s.raid;
  // The bill is being written.
  if (!last || tale.running || s.time - last.t >= BILL_S) return null;
  // Nobody has seen it: what the record knows.
  const text = t(last.won ? 'ui.banner.raidSkim' : 'ui.banner.raidLost', { n: fmtNum(last.g) });
  const hint = last.won ? '' : `<small>${t('ui.banner.raidHint')}</small>`;
  return { k: billKey(s.raid), end: true, html: banner(last.won ? 'raid won' : 'raid', text + hint) };
}

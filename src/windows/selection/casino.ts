import { esc } from '../../core/esc';
import { fmtArg, fmtNum, fmtPct, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { casinoTables, GRAND_PRIZE_CHANCE } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import {
  casinoPotCap,
  casinoStake,
  casinoWinChance,
  FEE_SHARE,
  JACKPOT_STAKES,
  POT_STAKES,
} from '../../game/town/casino';
import { barHtml, statChip } from '../kit/kit';
import type { Ui } from '../ui';
import { button, muted, pair, sinceText, wide } from './parts';

/** The Gambling Hall: what the heroes stake, what they may win, and what the lord adds. */

const PRIZE_ODDS = Math.round(1 / GRAND_PRIZE_CHANCE);
/** Gifts to the Grand Prize, in jackpots. */
const GIFTS = [1, 5, 20] as const;

const gold = (amount: number): string => `<b class="goldc">${fmtNum(amount)}</b>`;
const players = ({ heroes }: City): number => heroes.filter(({ goal }) => goal?.k === 'gamble').length;

function stepper(act: string, label: string, value: number, automatic: boolean, title: string, least = 1): string {
  const step = (v: number, sign: string, hint: string): string =>
    button(act, v, sign, { cls: 'sm', title: t(hint), dis: v < 0 && value <= least });
  const auto = button(act, 'auto', t('kumar.ui.auto'), {
    cls: automatic ? 'sm on' : 'sm',
    title: t('kumar.ui.autoTitle', { pct: percent(FEE_SHARE), n: JACKPOT_STAKES }),
  });
  const buttons = step(-1, '▼', 'kumar.ui.down') + step(1, '▲', 'kumar.ui.up') + auto;
  // Young heroes play for 1.2 or 2.5 gold: rounded, a step would change nothing.
  return `${pair(t(label), `<b class="goldc">${fmtArg(value)}</b>`, { title })}<div class="acts keep">${buttons}</div>`;
}

function controls({ s, watching }: Ui): string {
  if (watching !== null) return '';
  const { f, j, af } = s.cas ?? {};
  const jackpot = casinoPotCap(s);
  const feeTitle = t('kumar.ui.feeTitle', { auto: af ?? casinoStake(s) });
  const title = t('kumar.ui.fundTitle', { n: PRIZE_ODDS });
  const gifts = GIFTS.map((times) => {
    const amount = Math.round(times * jackpot);
    return button('casFund', amount, t('kumar.ui.fund', { n: fmtNum(amount) }), {
      cls: 'sm gold',
      title,
      dis: s.treasury < amount,
    });
  });
  return [
    stepper('casFee', 'kumar.ui.fee', casinoStake(s), f === undefined, feeTitle),
    stepper(
      'casJack',
      'kumar.ui.jack',
      jackpot,
      j === undefined,
      t('kumar.ui.jackTitle', { n: JACKPOT_STAKES, least: POT_STAKES }),
      POT_STAKES * casinoStake(s),
    ),
    wide(`<b title="${t('kumar.ui.bigTitle', { n: PRIZE_ODDS })}">👑 ${t('kumar.ui.big')}</b>`),
    `<div class="acts keep">${gifts.join('')}</div>`,
  ].join('');
}

function lastWinner({ cas, time }: City): string {
  const last = cas?.last;
  if (!last) return '—';
  return `${last.b ? '👑' : '🏆'} ${esc(last.n)} <b class="goldc">+${fmtNum(last.a)}</b> ${muted(sinceText('kumar.ui', time - last.t))}`;
}

function statsRows(city: City): string {
  const {
    pot = 0,
    big = 0,
    n = 0,
    in: taken = 0,
    house = 0,
    paid = 0,
    wins = 0,
    bigWins = 0,
    topUp = 0,
  } = city.cas ?? {};
  const jackpot = casinoPotCap(city);
  const share = Math.min(100, Math.round((100 * pot) / jackpot));
  const plays = { n: fmtNum(n), in: fmtNum(taken), house: fmtNum(house), paid: fmtNum(paid) };
  const short = topUp > 0 ? ` ${muted(t('kumar.ui.topUp', { gold: fmtNum(topUp) }))}` : '';
  return [
    pair(t('kumar.ui.pot'), `${gold(pot)} / ${fmtNum(jackpot)} ${muted(fmtPct(share))}`),
    barHtml(share, 'prog'),
    pair(t('kumar.ui.bigPot'), `👑 ${gold(big)} ${muted(`1/${PRIZE_ODDS}`)}`),
    pair(t('kumar.ui.plays'), t('kumar.ui.playsVal', plays)),
    pair(t('kumar.ui.wins'), `🏆 ${wins} · 👑 ${bigWins}${short}`),
    pair(t('kumar.ui.last'), lastWinner(city)),
  ].join('');
}

export function casinoRows(ui: Ui, level: number): { c: string; r: string } {
  const { s } = ui;
  const { pot = 0, big = 0, f } = s.cas ?? {};
  const fee = fmtArg(casinoStake(s)) + (f === undefined ? ` ${muted(t('kumar.ui.auto'))}` : '');
  const figures = [
    statChip('🎟️', t('kumar.ui.fee'), fee, 'goldc'),
    statChip('🏆', t('kumar.ui.jack'), fmtArg(casinoPotCap(s)), 'goldc'),
    statChip('🎯', t('kumar.ui.odds'), `1/${Math.round(1 / casinoWinChance(level))}`),
    statChip('💰', t('kumar.ui.pot'), fmtNum(pot), 'goldc'),
    statChip('👑', t('kumar.ui.bigPot'), fmtNum(big), big > 0 ? 'goldc' : ''),
    statChip('🪑', t('kumar.ui.seats'), `${players(s)} / ${casinoTables(level)}`),
  ];
  const hint = wide(t('kumar.ui.hint', { n: PRIZE_ODDS }), 'muted sdx');
  return { c: figures.join(''), r: statsRows(s) + controls(ui) + hint };
}

/** The hall's place in the management window. */
export function casinoSection(ui: Ui) {
  const { s } = ui;
  const level = buildingLevel(s, 'casino');
  if (level <= 0) return undefined;
  return {
    id: 'casino',
    tab: `🎲 ${t('kumar.bld.name')}`,
    sub: t('kumar.ui.oddsShort', { odds: `1/${Math.round(1 / casinoWinChance(level))}` }),
    go: button('focusPlot', plotOfKind(s, 'casino'), t('kumar.ui.goto'), { cls: 'sm' }),
    body: `<div class="kv">${statsRows(s)}${controls(ui)}</div>`,
  };
}

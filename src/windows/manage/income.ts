import { incomeRates, UPKEEP_INCOME_CAP } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { playedText } from '../../core/timefmt';
import type { City, IncomeRecord } from '../../core/types/city';
import { cityUpkeep } from '../../game/town/economy';
import { cxDesc, cxHead, cxStat, type Tone } from '../kit/kit';
import type { Ui } from '../ui';

/** The books of the last minute and of all time, and the chart of the last quarter of an hour. */

/** The last closed minute; before there is one, the running minute. */
const lastMinute = ({ income, incomeHist }: City): IncomeRecord => incomeHist.at(-1) ?? income;

/** What the city earns a minute, with its sign: the one number for every place that tells of it. */
const signed = (gold: number): string => `${gold < 0 ? '−' : '+'}${fmtNum(Math.abs(gold))}`;
const loss = (gold: number): string => (gold >= 0.5 ? signed(-gold) : '0');

export const netIncomeText = (city: City): string => signed(Math.round(incomeRates(city).net));

// Chart

const SLOTS = 15;
const SLOT_WIDTH = 14;
const BAR_WIDTH = 12;
const HEIGHT = 54;
const SOURCES = ['tax', 'shop', 'service'] as const;

function barParts(minute: IncomeRecord, slot: number, peak: number): string {
  const x = (slot * SLOT_WIDTH + 1).toFixed(1);
  let y = HEIGHT;
  let parts = '';
  for (const source of SOURCES) {
    const height = (minute[source] / peak) * (HEIGHT - 2);
    if (height <= 0.3) continue;
    y -= height;
    parts += `<rect class="${source}" x="${x}" y="${y.toFixed(1)}" width="${BAR_WIDTH}" height="${height.toFixed(1)}" rx="1"/>`;
  }
  return parts;
}

/** The newest minute stands at the right; a short history leaves the left side empty. */
export function incomeChart({ s }: Ui, card = false): string {
  const minutes = s.incomeHist.slice(-SLOTS);
  if (minutes.length < 2) return '';
  const peak = Math.max(1, ...minutes.map(({ tax, shop, service }) => tax + shop + service));
  const first = SLOTS - minutes.length;
  const bars = minutes.map((minute, i) => barParts(minute, first + i, peak)).join('');
  const caption = t('ui.chart.caption', { n: minutes.length, max: fmtNum(peak) });
  const drawing = `<svg viewBox="0 0 ${SLOTS * SLOT_WIDTH} ${HEIGHT}" preserveAspectRatio="none">${bars}</svg>`;
  const legend = SOURCES.map((source) => `<span class="${source}">${t(`ui.chart.${source}`)}</span>`).join('');
  if (!card) return `<div class="inchart">${drawing}<div>${legend}<em>${caption}</em></div></div>`;
  return `<button class="inchart" data-act="mtab" data-v="last" title="${caption}">${drawing}<div>${legend}</div></button>`;
}

// Report

export interface Figure {
  icon: string;
  /** Label in the list; the tile may have a shorter one. */
  label: string;
  tile?: string;
  value: string;
  tone?: Tone;
}

/** What goes by itself each minute, by the same names wherever a lord reads of it. */
export const costFigures = (upkeep: number, dues: number): Figure[] => [
  ...(dues >= 0.5 ? [{ icon: '🧾', label: 'ui.manage.bought', value: loss(dues), tone: 'bad' as const }] : []),
  { icon: '🔧', label: 'ui.manage.upkeepWages', tile: 'proto.m.wages', value: loss(upkeep), tone: 'bad' },
];

/** What the lord has spent himself. */
const ownSpending = ({ spent, upkeep = 0, dues = 0 }: IncomeRecord): number => spent - upkeep - dues;

function minuteFigures(city: City): Figure[] {
  const minute = lastMinute(city);
  const { tax, shop, service, upkeep = 0, dues = 0 } = minute;
  return [
    { icon: '🏦', label: 'ui.manage.tax', value: fmtNum(tax), tone: 'goldc' },
    { icon: '🏪', label: 'ui.manage.shopSales', tile: 'ui.chart.shop', value: fmtNum(shop), tone: 'goldc' },
    { icon: '🍺', label: 'ui.manage.services', tile: 'ui.chart.service', value: fmtNum(service), tone: 'goldc' },
    { icon: '💸', label: 'ui.manage.spent', value: loss(ownSpending(minute)), tone: 'bad' },
    ...costFigures(upkeep, dues),
  ];
}

function totalFigures({ totals, time }: City): Figure[] {
  const played = playedText(time);
  return [
    { icon: '🏦', label: 'ui.manage.totalTax', value: fmtNum(totals.tax) },
    {
      icon: '💰',
      label: 'ui.manage.totalSales',
      tile: 'proto.m.sales',
      value: fmtNum(totals.shop + totals.service),
    },
    { icon: '⚔️', label: 'ui.manage.kills', value: fmtNum(totals.kills) },
    { icon: '👑', label: 'ui.manage.bosses', value: fmtNum(totals.bosses) },
    { icon: '💀', label: 'ui.manage.deaths', value: fmtNum(totals.deaths), tone: totals.deaths > 0 ? 'bad' : '' },
    {
      icon: '🚶',
      label: 'ui.manage.arrivedLeft',
      tile: 'proto.m.inout',
      value: `${fmtNum(totals.arrived)} / ${fmtNum(totals.left)}`,
    },
    { icon: '⏱️', label: 'ui.manage.playTime', value: played },
  ];
}

function upkeepHint(city: City) {
  // As it was paid at the end of the minute that stands above it.
  const { build, wages, k } = cityUpkeep({
    ...city,
    income: lastMinute(city),
    incomeHist: city.incomeHist.slice(0, -1),
  });
  const capped = t('ui.manage.upkeepCap', { n: Math.round(UPKEEP_INCOME_CAP * 100) });
  const cap = k < 1 ? ` <span class="muted">${capped}</span>` : '';
  return t('ui.manage.upkeepHint', { build: fmtNum(build), wages: fmtNum(wages), cap });
}

const list = (figures: readonly Figure[]): string =>
  `<div class="kv">${figures.map(({ label, value, tone = '' }) => `<span>${t(label)}</span><span class="${tone}">${value}</span>`).join('')}</div>`;

export const figureTile = ({ icon, label, tile, value, tone }: Figure): string =>
  cxStat(icon, t(tile ?? label), value, { title: t(label), ...(tone ? { cls: tone } : {}) });

const tiles = (figures: readonly Figure[]): string => `<div class="cxg">${figures.map(figureTile).join('')}</div>`;

/** The number that the purse shows, over the minutes that it comes from. */
const usualMinute = (city: City): string =>
  `<p><small>${t('ui.manage.counted')}</small> <b>${netIncomeText(city)}</b></p>`;

/** He looks for what he has just paid, and that minute isn't over yet. */
function justSpent({ income, incomeHist }: City): string {
  const gold = incomeHist.length > 0 ? ownSpending(income) : 0;
  return gold >= 0.5 ? `<p><small>${t('ui.manage.justSpent')}</small> <b class="bad">${loss(gold)}</b></p>` : '';
}

/** What the figures of the last minute come to. */
function minuteSum(city: City): string {
  const { tax, shop, service, spent } = lastMinute(city);
  return `<b>${signed(Math.round(tax + shop + service - spent))}</b>`;
}

export function lastMinuteHtml(ui: Ui): string {
  const { s } = ui;
  return `<h3>${t('ui.manage.lastMinute')} ${minuteSum(s)}</h3>${list(minuteFigures(s))}${justSpent(s)}<p class="hint muted">${upkeepHint(s)}</p>${usualMinute(s)}${incomeChart(ui)}<h3>${t('ui.manage.allTime')}</h3>${list(totalFigures(s))}`;
}

export function lastMinuteK(ui: Ui): string {
  const { s } = ui;
  const left = `${cxHead(t('ui.manage.lastMinute'), minuteSum(s))}${tiles(minuteFigures(s))}${justSpent(s)}${cxDesc(upkeepHint(s))}${usualMinute(s)}${incomeChart(ui)}`;
  return `<div class="cx2"><div>${left}</div><div>${cxHead(t('ui.manage.allTime'))}${tiles(totalFigures(s))}</div></div>`;
}

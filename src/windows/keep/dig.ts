/*
 * Draws the digging part of the keep tab: the notice with its wages, then one card for each mine
 * in the overview. digPanelHtml puts it together and returns an empty string when there are no
 * mines. The notice is worked out here from the lord's own realm, while ore, galleries and limits
 * come from the mine's record. Its buttons lead to kdig, kdigoff, kdlim and ktok, which do the
 * actual work.
 */
import { esc } from '../../core/esc';
import { fmtNum, NUM_LOCALE, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { HOUR_MS } from '../../core/spans';
import { keepName, SQUAD_HEROES } from '../../core/tables/keep';
import type { City } from '../../core/types/city';
import {
  DIG_LEVEL,
  DIG_SHIFT_MS,
  DIG_WAGE_MAX,
  DIG_WAGE_MIN,
  DIG_WAGE_PRESETS,
  digAcceptChance,
  digFairWage,
  weighsNotice,
} from '../../game/keep/dig';
import type { KeepMine, KeepOverview } from '../../net/records/keep';
import { cxHead, firstName } from '../kit/kit';
import { fmtToken } from '../token/format';
import { earnGateHtml } from '../token/wallet';
import { mineCanvas } from './minecanvas';
import type { KeepWarPanel } from './panel';
import { bar, button, buttons, left } from './pieces';

/** The mines below the keeps: the notice that calls diggers, and what they have dug. */

const SHIFT_HOURS = DIG_SHIFT_MS / HOUR_MS;
/**
 * Offered wages are rounded to this step of gold.
 */
const WAGE_STEP = 10;

/** Called home by whoever takes the notice down, with wages that were paid ahead. */
export const diggersOut = (realm: City | null): number => realm?.heroes.filter(({ dig }) => dig).length ?? 0;

/** Before he pays for ore he reads what is missing until it brings him something. */
function earningHtml(war: KeepWarPanel): string {
  // No gate, or one that is ok, needs no words. The case "terms" has a text of its own; the other
  // reasons are explained by earnGateHtml.
  const gate = war.doors.earning();
  if (!gate || gate.ok) return '';
  const terms = `<div class="wnote bad">🔒 ${t('tok.err.terms')} ${t('tok.gate.why')}</div>`;
  return (gate.why === 'terms' ? terms : earnGateHtml({ gate })) + buttons(button(war, 'ktok', 0, t('ui.msub.tok')));
}

function noticeHtml(war: KeepWarPanel, realm: City): string {
  const able = realm.heroes.filter((hero) => weighsNotice(realm, hero));
  // The fair wage is measured by the highest level among those who would weigh the notice.
  // DIG_LEVEL as the floor also gives Math.max a number when nobody does.
  const fair = digFairWage(realm, Math.max(DIG_LEVEL, ...able.map(({ level }) => level)));
  /** Percent of them who would go for that wage. */
  const willing = (wage: number): number => {
    // The mean of the single chances: three heroes with 1, 0.5 and 0 make 50 percent. With nobody
    // able it returns 0, since dividing by zero would give NaN.
    const all = able.reduce((sum, hero) => sum + digAcceptChance(realm, hero, wage), 0);
    return able.length ? Math.round((100 * all) / able.length) : 0;
  };
  // Undefined means that no notice hangs, so it is compared as such and not by truthiness.
  const posted = realm.digN;
  const state =
    posted === undefined
      ? `<p class="muted">📜 ${t('dig.ui.offN')}</p>`
      : `<p>📜 ${t('dig.ui.on', { gold: fmtNum(posted), h: SHIFT_HOURS })}</p>`;
  const wages = DIG_WAGE_PRESETS.map((times) => {
    // With a fair wage of 137 and a factor of 1.5 the product 205.5 becomes 210. The limits come
    // after the rounding, so the result can't slip past them.
    const wage = clamp(WAGE_STEP * Math.round((fair * times) / WAGE_STEP), DIG_WAGE_MIN, DIG_WAGE_MAX);
    const p = willing(wage);
    const share = able.length ? ` <small>${t('dig.ui.will', { p })}</small>` : '';
    return button(war, 'kdig', wage, `💰${fmtNum(wage)}${share}`, {
      cls: wage === posted ? 'gold' : '',
      title: t('dig.ui.preset', { x: times.toLocaleString(NUM_LOCALE), p, lv: DIG_LEVEL }),
    });
  });
  const down = posted === undefined ? '' : button(war, 'kdigoff', 0, t('dig.ui.down'), { cls: 'red' });
  const digging = diggersOut(realm);
  // The warning shows while the armed button is this one, named by action and value. If the value
  // 0 of the button above changes, this text must change with it.
  const lost =
    war.pvp.armed === 'kdigoff:0' ? `<div class="wnote bad">${t('dig.ui.downSure', { n: digging })}</div>` : '';
  const how = t('dig.ui.how', { lv: DIG_LEVEL, n: able.length, h: SHIFT_HOURS });
  return `${state}${buttons(...wages, down)}${lost}<div class="wnote muted">${how} ${t('dig.ui.away')} ${t('dig.ui.stay')}</div>`;
}

function membersHtml(war: KeepWarPanel, { keep, rows }: KeepMine): string {
  if (!rows?.length) return '';
  const lines = rows.map(({ name, n, ore, u, max }) => {
    // Each press sends the whole new limit and not a step, in the form "keep:user:limit" that
    // kdlim splits.
    const turn = (to: number, label: string, dis: boolean): string =>
      button(war, 'kdlim', `${keep}:${u}:${to}`, label, { dis });
    // With a limit of 2 the buttons carry 1 and 3. They are disabled at 0 and at SQUAD_HEROES,
    // which keeps the limit offered within that range.
    const limit = `${turn(max - 1, '−', max <= 0)} ${max} ${turn(max + 1, '+', max >= SQUAD_HEROES)}`;
    return `<tr><td>${esc(name)}</td><td>${n}</td><td>${fmtNum(ore)}</td><td>${limit}</td></tr>`;
  });
  return `<table class="kp-rank"><tr><th></th><th>⛏️</th><th>🪨</th><th>${t('dig.ui.lim')}</th></tr>${lines.join('')}</table>`;
}

function mineHtml(war: KeepWarPanel, record: KeepMine): string {
  const { keep, open, gal, mine, max, ore, total, est, mul, hold } = record;
  const state = open ? `<b class="good">${t('dig.ui.open')}</b>` : `<b class="bad">${t('dig.ui.closed')}</b>`;
  // Each gallery is a pair of used and available places; they are numbered from 1 for the reader.
  const galleries = gal.map(
    ([used, slots], i) =>
      `<div class="kp-row"><span>⛏️ ${t('dig.ui.gal', { n: i + 1 })} <small>${used}/${slots}</small></span>${bar(used, slots)}</div>`,
  );
  const out = mine.map(
    (digger) => `<small class="muted">${esc(firstName(digger))} · ${left(digger.until, war.now())}</small>`,
  );
  const own = out.length
    ? `<p>${t('dig.ui.mine', { n: out.length, max })} ${out.join(' · ')}</p>`
    : `<p class="muted">${t('dig.ui.none', { max })}</p>`;
  const gain = `<p>🪨 ${t('dig.ui.ore', { ore: fmtNum(ore), total: fmtNum(total) })} · 🌠 <b>${fmtToken(est)}</b> <small class="muted">${t('dig.ui.est')}</small></p>`;
  // Shown when the factor lowers the yield: a mul of 0.85 is written as 85 percent.
  const less = mul < 1 ? `<div class="wnote bad">${t('dig.ui.mono', { n: hold, p: Math.round(100 * mul) })}</div>` : '';
  return `<div class="kp-keep mine">${cxHead(`🏰 ${keepName(keep)}`, state)}${mineCanvas(record)}${galleries.join('')}${own}${gain}${less}${membersHtml(war, record)}</div>`;
}

export function digPanelHtml(war: KeepWarPanel, { dig }: KeepOverview): string {
  if (dig.length === 0) return '';
  const { realm } = war;
  // Without a realm no wage can be worked out, so a note takes the notice's place, but the mines
  // below are still drawn.
  const notice = realm ? noticeHtml(war, realm) : `<div class="wnote bad">${t('dig.ui.noRealm')}</div>`;
  const about = `<div class="wnote muted">${t('dig.ui.desc')}</div>`;
  return `${cxHead(`⛏️ ${t('dig.ui.title')}`)}${about}${earningHtml(war)}${notice}${dig.map((record) => mineHtml(war, record)).join('')}`;
}

import { esc } from '../../core/esc';
import { capital, fmtNum, t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import { type Plan, toCastle } from '../advice/goalplan';
import type { Advice } from '../advice/needs';
import { priced, raise, reason, type Step } from '../advice/steps';
import { textButton, tipped } from '../kit/kit';
import type { Ui } from '../ui';

const row = (icon: string, text: string, buttons = ''): string =>
  `<div class="edict adv"><i>${icon}</i><div>${text}</div>${buttons && `<span>${buttons}</span>`}</div>`;

/** An alliance asks him to join. */
export function callRow(ui: Ui): string {
  const call = ui.windows.social?.callNow();
  if (!call) return '';
  const id = esc(call.id);
  const late = call.wait > 0 && t('ally.cdNote', { time: durationText(call.wait) });
  const join = `<button class="btn sm gold" data-act="allyCallJoin" data-v="${id}"${tipped('', late)}>${t('news.call.join')}</button>`;
  const no = `<button class="btn sm" data-act="allyCallNo" data-v="${id}" title="${t('ally.decline')}">✖</button>`;
  return row('🤝', t('news.call.row', { tag: esc(call.tag), name: esc(call.name) }), join + no);
}

const button = (act: string, v: string | undefined, label: string): string =>
  textButton('act', act, v ?? '', label, { cls: 'sm' });

/** What the advisor says, with the way there and the gold that is missing. */
export function adviceRow({ s }: Ui, { icon, text, act, v, btn, cost = 0 }: Advice): string {
  const lack = Math.ceil(cost - s.treasury);
  const note = lack > 0 ? `<small class="ufk-lack">${t('rira.adv.lack', { n: fmtNum(lack) })}</small>` : '';
  return row(icon, text + note, act && button(act, v, btn ?? t('ui.common.go')));
}

/** Where a page has nothing to show yet, its one button leads to what comes first; whoever visits a city can't press it. */
const firstStep = ({ watching }: Ui, { way, ...step }: Step): string =>
  watching === null
    ? `<div class="acts"><button class="btn gold" data-act="${way.act}" data-v="${way.v}">${priced({ way, ...step })}</button></div>`
    : '';

/** The same for a whole plan, which may also just have to wait. */
export function planHtml(ui: Ui, plan: Plan): string {
  if (!plan) return '';
  if (!('step' in plan)) return `<p>${capital(plan.wait.line)}</p>`;
  const why = ui.watching === null ? reason(plan.step) : plan.step.why;
  return (why && `<p>${why}</p>`) + firstStep(ui, plan.step);
}

/** A page that opens with a greater castle: what it will be for, and the way there. */
export function closedPage(ui: Ui, title: string, about: readonly string[] = []): string {
  const { s } = ui;
  const way = planHtml(ui, s.plots[0]?.build ? toCastle(s) : { step: raise(s, 0) });
  return `<div class="slip"><h3>${title}</h3>${about.map((line) => `<p>${line}</p>`).join('')}${way}</div>`;
}

import { playCue } from '../../audio/mixer';
import { esc } from '../../core/esc';
import { GOODS } from '../../core/goods';
import { fmtNum, t } from '../../core/i18n';
import { RELIC_BY_ID } from '../../core/relics';
import { cxChip } from '../kit';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

/** Claims every daily reward that is ready. */
export function claimAll(ui: Ui): void {
  notYet(ui, t('daily.ui.button'));
}

export function spinShow(ui: Ui, _paid = false): void {
  notYet(ui, t('daily.ui.button'));
}

/** Runs a claim and shows what it brought. */
export function granted(ui: Ui, command: string, ...args: (string | number)[]): void {
  ui.order(command, ...args);
}

/** What a purchase with gems has brought. */
export function gemResult(ui: Ui, _kind: string, result: unknown): void {
  ui.dirty = true;
  if (typeof result === 'string') ui.toast(result, 'err');
  else playCue('coin');
}

/** A gift of the server or of a friend, with what lies in it. */
export function rewardChipsHtml(gift: Readonly<Record<string, unknown>>): string {
  const text = (key: string): string => (typeof gift[key] === 'string' ? esc(gift[key]) : '');
  const n = (key: string): number => Number(gift[key]) || 0;
  const message = text('msg').replaceAll('\n', '<br>');
  const from = text('from') ? t('fr.gift.from', { name: text('from') }) : t('daily.gift.from');
  const chips: string[] = [];
  if (n('gold')) chips.push(cxChip('💰', `<span class="goldc">${fmtNum(n('gold'))}</span>`));
  if (n('h1')) chips.push(cxChip('⏩', t('daily.r.skip', { h: 1, n: n('h1') })));
  if (n('h6')) chips.push(cxChip('⏩', t('daily.r.skip', { h: 6, n: n('h6') })));
  if (n('chest')) chips.push(cxChip('⚔️', t('daily.r.chest', { n: n('chest') })));
  if (n('shard')) chips.push(cxChip('🧩', t('daily.r.shard', { n: n('shard') })));
  for (const id of Array.isArray(gift['relics']) ? gift['relics'] : []) {
    const relic = RELIC_BY_ID[String(id)];
    if (relic) chips.push(cxChip(relic.icon, esc(relic.name)));
  }
  const goods = (gift['goods'] ?? {}) as Readonly<Record<string, unknown>>;
  for (const { id, icon, name } of GOODS) {
    const count = Number(goods[id]) || 0;
    if (count) chips.push(cxChip(icon, esc(name) + (count > 1 ? ` ×${count}` : '')));
  }
  const ok = `<div class="acts"><button class="btn gold" data-act="closeModal">${t('daily.gift.ok')}</button></div>`;
  return `<h2>${t('daily.gift.title')}</h2>${message && `<p>${message}</p>`}<p class="muted">${from}</p><div class="cxdcs">${chips.join('')}</div>${ok}`;
}

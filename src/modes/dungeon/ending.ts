import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { hideBanner } from './hud';
import { lootRows, lostRows } from './loot';
import type { DungeonView } from './types';

/** What comes after a run: what it has brought, where that is now, and the ways on from here. */

const ASK_EVERY = 0.5;
/** Later than this after the chest's fall nothing rises from it. */
const SHOW_UNTIL = 8;

function show(view: DungeonView, title: string, lines: readonly string[], where: string): void {
  const { cfg, hud, host } = view;
  const { loot } = hud;
  if (!loot) return;
  const next = cfg.next?.();
  const on = next
    ? `<button class="btn" data-next>${esc(t('tz.v.next', { icon: next.icon, gate: next.gate }))}</button>`
    : '';
  const home = `<button class="btn gold" data-leave>${esc(t('tz.v.home'))}</button>`;
  const rows = lines.map((line) => `<div>${esc(line)}</div>`).join('');
  loot.innerHTML = `<b>${esc(title)}</b>${rows}${where && `<small>${esc(where)}</small>`}<div class="acts">${on}${home}</div>`;
  loot.hidden = false;
  if (view.width > view.height) view.aside = loot.offsetWidth / view.width / 2;
  loot.querySelector('[data-next]')?.addEventListener('click', () => {
    host.leave();
    next?.go();
  });
  hideBanner(view);
}

/** The city may not have written the run down yet: it is asked until it has. */
export function tellEnd(view: DungeonView, dt: number): void {
  const { chest, cfg, run, ended, told, time } = view;
  if (told || !ended || (run.ok && !chest?.open)) return;
  view.askIn -= dt;
  if (view.askIn > 0) return;
  view.askIn = ASK_EVERY;
  const record = cfg.loot?.();
  if (!record) return;
  view.told = true;
  if (!record.ok) {
    show(view, t('tz.v.lose'), lostRows(record), '');
    return;
  }
  const rows = lootRows(record);
  const { mat, art, good, key, nk } = record;
  const found = mat || art || good || key || nk;
  const lines = rows.map(({ text }) => text);
  show(view, t('tz.v.chest'), lines, found ? t('tz.v.where') : '');
  if (!chest || chest.t >= SHOW_UNTIL) return;
  for (const [i, { short }] of rows.entries()) {
    if (short) view.lootQ.push({ at: time + 0.15 + 0.4 * i, text: short, style: i === 0 ? 'gold' : 'lvl' });
  }
}

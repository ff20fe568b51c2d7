import { buildingName } from '../../core/buildings';
import { isRealm } from '../../core/city';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { levelLabel } from '../kit';
import type { Ui } from '../ui';

/** Plots and heroes are shown as a bar, all else as a panel. */
export function compactSel(ui: Ui): boolean {
  const kind = ui.view.selected?.kind;
  return kind === 'plot' || kind === 'hero';
}

function title(ui: Ui): string {
  const sel = ui.view.selected;
  if (sel?.kind === 'hero') return esc(ui.s.heroes.find((hero) => hero.id === sel.id)?.name);
  const plot = sel?.kind === 'plot' ? ui.s.plots[sel.id] : undefined;
  return plot?.type ? `${buildingName(plot.type, isRealm(ui.s))} <em>(${levelLabel(plot.level)})</em>` : '';
}

/** The selected thing: a bar at the bottom, or a panel at the side. */
export function renderSide(ui: Ui, _full = true): void {
  const sel = ui.view.selected;
  if (!sel) return;
  const compact = compactSel(ui);
  const bar = compact ? `show ${sel.kind}` : '';
  if (ui.selbar.className !== bar) ui.selbar.className = bar;
  ui.root.classList.toggle('selon', compact);
  ui.root.classList.toggle('hsel', compact && sel.kind === 'hero');
  const close = `<button data-act="deselect" title="${t('ui.sel.close')}">✕</button>`;
  if (compact) ui.set(ui.selbar, `<div class="ttl">${title(ui)}${close}</div>`);
}

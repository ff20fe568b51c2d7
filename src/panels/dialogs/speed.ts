import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export function speedModal(ui: Ui, _plot: number): void {
  notYet(ui, t('ui.sel.speedUp'));
}

export function tickSpeed(_ui: Ui): void {}

export function showBag(ui: Ui, refresh = false): void {
  if (!refresh) notYet(ui, t('bag.btn'));
}

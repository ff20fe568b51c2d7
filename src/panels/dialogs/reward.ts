import { t } from '../../core/i18n';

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

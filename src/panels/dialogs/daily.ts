import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export function showDaily(ui: Ui, refresh = false): void {
  if (!refresh) notYet(ui, t('daily.ui.button'));
}

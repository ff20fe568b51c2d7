import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export function showInn(ui: Ui): void {
  notYet(ui, t('inn.see'));
}

import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export const openLords = (ui: Ui): void => notYet(ui, t('ui.lords.button'));

import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export const openSkyMap = (ui: Ui): void => notYet(ui, t('world.btn'));
export const openRealmMap = (ui: Ui): void => notYet(ui, t('world.btn'));

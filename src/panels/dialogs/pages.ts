import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export const showGuide = (ui: Ui, _page = 0): void => notYet(ui, t('ui.menu.help'));
export const showRules = (ui: Ui): void => notYet(ui, t('ui.menu.help'));
export const showStats = (ui: Ui): void => notYet(ui, t('hud.x.stats'));
export const showCollection = (ui: Ui): void => notYet(ui, t('col.btn'));
export const showCosmetics = (ui: Ui): void => notYet(ui, t('cos.btn'));
export const showWardrobe = (ui: Ui): void => notYet(ui, t('cos.btn'));

import { t } from '../../core/i18n';
import type { ArenaMatch } from '../../core/types/city';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

export function openReplay(ui: Ui, _match: ArenaMatch): void {
  notYet(ui, t('ui.tab.arena'));
}

export function tickReplay(_ui: Ui, _dt: number): void {}

import { t } from '../../core/i18n';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

/** Opens the choice of a team for a mission. */
export function missionModal(ui: Ui, _mission: number): void {
  notYet(ui, t('mission.ui.tab'));
}

/** The crew that the board itself would send, as hero ids. */
export function bestTeam(_ui: Ui, _mission: number): number[] {
  return [];
}

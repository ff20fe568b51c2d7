import { t } from '../core/i18n';
import { notYet } from '../panels/notyet';
import type { GameUi } from './gameui';

/** The window with the road ahead; the source says which button opened it. */
export function showRira(ui: GameUi, _source: string): void {
  notYet(ui, t('rira.btn'));
}

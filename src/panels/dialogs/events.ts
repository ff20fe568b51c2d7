import { t } from '../../core/i18n';
import type { City } from '../../core/types/city';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

/** How many events are on, and whether they call for the player. */
export function eventsHot(_ui: Ui, home: City): { n: number; alarm: boolean } {
  return { n: home.worldBoss.active ? 1 : 0, alarm: home.worldBoss.active };
}

export function showEvents(ui: Ui, refresh = false): void {
  if (!refresh) notYet(ui, t('hud.events'));
}

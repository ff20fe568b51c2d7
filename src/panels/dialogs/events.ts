import { hallLevel } from '../../core/city';
import { NUM_LOCALE, t } from '../../core/i18n';
import type { City } from '../../core/types/city';
import { turtleScheduled } from '../../sim/turtle';
import { notYet } from '../notyet';
import type { Ui } from '../ui';

/** The world boss only comes to a city that could stand up to it. */
export const worldBossDue = (city: City): boolean => hallLevel(city) >= 2 && city.heroes.length >= 5;

/** The player's own time of day at which an event is due; empty while it is up or can't come. */
export function eventClock(home: City, event: 'wb' | 'turtle'): string {
  const { worldBoss, turtle } = home;
  const due = event === 'wb' ? worldBossDue(home) && !worldBoss.active : turtleScheduled(home);
  const left = event === 'wb' ? worldBoss.timer : (turtle?.timer ?? 0);
  if (!due || left <= 0) return '';
  return new Date(Date.now() + left * 1000).toLocaleTimeString(NUM_LOCALE, { hour: '2-digit', minute: '2-digit' });
}

/** How many events are on, and whether they call for the player. */
export function eventsHot(_ui: Ui, home: City): { n: number; alarm: boolean } {
  return { n: home.worldBoss.active ? 1 : 0, alarm: home.worldBoss.active };
}

export function showEvents(ui: Ui, refresh = false): void {
  if (!refresh) notYet(ui, t('hud.events'));
}

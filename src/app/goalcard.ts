import type { GameUi } from './gameui';

/** The next goal of the city, closed to one line or opened with its hints. */
export function renderQuest(ui: GameUi): void {
  ui.quest.style.display = 'none';
}

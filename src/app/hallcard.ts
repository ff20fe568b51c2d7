import type { GameUi } from './gameui';

/** Shows the card of a raised castle once the way is clear, and takes it away again. */
export function tickHallCard(ui: GameUi, _dt: number): void {
  ui.hallCardLv = 0;
}

export function hideHallCard(ui: GameUi): void {
  ui.hallCardLeft = 0;
  ui.hallCard.classList.remove('show');
}

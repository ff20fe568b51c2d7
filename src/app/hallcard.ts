import { BUILDINGS, buildingName } from '../core/buildings';
import { hallLevel } from '../core/city';
import { t } from '../core/i18n';
import { hallCardHtml } from '../panels/horizon';
import type { GameUi } from './gameui';

/** Seconds that the card stands, and that it waits for a quiet moment. */
const HALL_CARD_SHOW = 12;
const HALL_CARD_WAIT = 60;

/** The castle has grown: its card is due. False when nobody would see it. */
export function hallUp(ui: GameUi, level: number): boolean {
  if (ui.watching !== null || ui.home.realm || ui.s !== ui.home) return false;
  ui.hallCardLv = level;
  ui.hallCardWait = 0;
  return true;
}

function showCard(ui: GameUi): void {
  ui.set(ui.hallCard, hallCardHtml(ui.home, ui.hallCardLv));
  ui.hallCard.classList.add('show');
  ui.hallCardLeft = HALL_CARD_SHOW;
  ui.track('tease', { k: 'hallup', a: ui.hallCardLv });
  ui.hallCardLv = 0;
}

const wayIsClear = (ui: GameUi): boolean =>
  !ui.tutorTalk && !ui.leftOpen && !ui.side.classList.contains('show') && !ui.overlayBusy() && !ui.queueBusy();

/** Shows the card of a raised castle once the way is clear, and takes it away again. */
export function tickHallCard(ui: GameUi, dt: number): void {
  if (ui.hallCardLeft > 0) {
    ui.hallCardLeft -= dt;
    if (ui.hallCardLeft <= 0) hideHallCard(ui);
  }
  if (!ui.hallCardLv) return;
  if (ui.home.realm || ui.s !== ui.home || hallLevel(ui.home) !== ui.hallCardLv) {
    ui.hallCardLv = 0;
    return;
  }
  ui.hallCardWait += dt;
  if (ui.hallCardWait > HALL_CARD_WAIT) {
    const castle = { icon: BUILDINGS['townhall']?.icon ?? '', name: buildingName('townhall'), level: ui.hallCardLv };
    ui.toast(t('view.main.builtUpgraded', castle), 'ok');
    ui.hallCardLv = 0;
  } else if (wayIsClear(ui)) showCard(ui);
}

export function hideHallCard(ui: GameUi): void {
  ui.hallCardLeft = 0;
  ui.hallCard.classList.remove('show');
}

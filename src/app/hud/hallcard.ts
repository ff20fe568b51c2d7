import { foreseeCastle } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS } from '../../core/tables/buildings';
import { lastInputAt } from '../../settings/pacer';
import { hallCardHtml } from '../../windows/advice/horizon';
import type { GameUi } from '../gameui';
import { ARM_MS } from './autodialogs';
import { shows } from './hud';
import { reportWaits, sceneOf, tellsOutcome } from './scene';

/** Seconds that the card stands. */
const HALL_CARD_SHOW = 12;
/** Seconds of quiet before it comes: a press that was on its way is not for the card. */
const HALL_CARD_CALM = 1;
/** Busy hands are let be, but not for longer than this. */
const HALL_CARD_PATIENCE = 6;
/** Behind a window or beside an open panel it is told after so long; the card itself comes when the city is in sight again. */
const HALL_CARD_TELL = 1.5;

export class CastleCard {
  /** Level whose card waits, and for how long; 0 for none. */
  hallCardLv = 0;
  hallCardWait = 0;
  hallCardCalm = 0;
  hallCardLeft = 0;
  /** Told by a slip. */
  told = false;
  /** Level whose picture has been ordered. */
  foreseen = 0;
}

/** While the castle is at work, the picture of its card is drawn. */
export function foreseeHallCard({ castleCard, home, watching }: GameUi): void {
  const level = home.plots[0]?.build?.to ?? 0;
  if (level === castleCard.foreseen || watching !== null || isRealm(home)) return;
  castleCard.foreseen = level;
  if (level > 0) foreseeCastle(home, level);
}

/** The castle has grown: its card is due. False when nobody would see it. */
export function hallUp(ui: GameUi, level: number): boolean {
  if (ui.watching !== null || ui.home.realm || ui.s !== ui.home) return false;
  ui.castleCard.hallCardLv = level;
  ui.castleCard.hallCardWait = ui.castleCard.hallCardCalm = 0;
  ui.castleCard.told = false;
  // The work may have been too short to be noticed.
  foreseeCastle(ui.home, level);
  return true;
}

function showCard(ui: GameUi): void {
  const { castleCard } = ui;
  // The castle was chosen, as a rule, to see how far it is.
  if (ui.hasSel) ui.select(null);
  ui.set(ui.hallCard, hallCardHtml(ui.home, castleCard.hallCardLv));
  ui.hallCard.classList.add('show');
  askPictures(ui.hallCard);
  playCue('level');
  castleCard.hallCardLeft = HALL_CARD_SHOW;
  ui.track('tease', { k: 'hallup', a: castleCard.hallCardLv });
  castleCard.hallCardLv = 0;
}

/** Only an alarm or a window come before it, and for a moment the player's own hands; whoever else speaks makes room. */
function wayIsClear(ui: GameUi): boolean {
  const { alarm, covered, hands } = sceneOf(ui);
  // It takes the place of an open panel, so it waits until that is closed.
  const busy = shows(ui.side) || (hands && ui.castleCard.hallCardWait < HALL_CARD_PATIENCE);
  return !alarm && !covered && !busy && !tellsOutcome(ui) && !reportWaits(ui);
}

/** Shows the card of a raised castle once the way is clear, and takes it away again. */
export function tickHallCard(ui: GameUi, dt: number): void {
  const { castleCard } = ui;
  if (castleCard.hallCardLeft > 0) {
    castleCard.hallCardLeft -= dt;
    const { alarm, covered } = sceneOf(ui);
    const unread = castleCard.hallCardLeft > HALL_CARD_SHOW / 2;
    // Whoever turns to something else has read it.
    if (castleCard.hallCardLeft <= 0 || ui.hasSel || covered || alarm) hideHallCard(ui);
    // It comes back in peace, and once he has closed what he had just opened.
    if ((alarm || covered) && unread) hallUp(ui, hallLevel(ui.home));
  }
  if (!castleCard.hallCardLv) return;
  if (ui.home.realm || ui.s !== ui.home || hallLevel(ui.home) !== castleCard.hallCardLv) {
    castleCard.hallCardLv = 0;
    return;
  }
  castleCard.hallCardWait += dt;
  const late = !castleCard.told && castleCard.hallCardWait > HALL_CARD_TELL;
  if (late && (shows(ui.side) || sceneOf(ui).covered)) {
    castleCard.told = true;
    ui.toast(`${BUILDINGS['townhall']?.icon ?? ''} ${t('rira.hall.title', { lv: castleCard.hallCardLv })}`, 'ok');
  }
  castleCard.hallCardCalm = wayIsClear(ui) ? castleCard.hallCardCalm + dt : 0;
  // However long it has waited, it doesn't come under a finger.
  const pressed = performance.now() - lastInputAt() < ARM_MS;
  if (castleCard.hallCardCalm > HALL_CARD_CALM && !pressed) showCard(ui);
}

export function hideHallCard(ui: GameUi): void {
  ui.castleCard.hallCardLeft = 0;
  ui.hallCard.classList.remove('show');
  // It may have gone just as he reached for it: nothing opens in its place for a while.
  ui.calm.playedAt = performance.now();
}

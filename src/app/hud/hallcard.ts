import { foreseeCastle } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { hallCardHtml } from '../../windows/advice/horizon';
import type { GameUi } from '../gameui';
import { sceneOf } from './scene';
import { mayOpen } from './voice';

/** Seconds that the card stands, and that it waits for a quiet moment. */
const HALL_CARD_SHOW = 12;
const HALL_CARD_WAIT = 60;
/** Seconds of quiet before it comes: a raid that has just ended has the first word. */
const HALL_CARD_CALM = 2;

export class CastleCard {
  /** Level whose card waits, and for how long; 0 for none. */
  hallCardLv = 0;
  hallCardWait = 0;
  hallCardCalm = 0;
  hallCardLeft = 0;
  /** Level whose picture has been ordered. */
  foreseen = 0;
}

/** While the castle is at work, the picture of its card is drawn. */
export function foreseeHallCard({ castleCard, home, watching }: GameUi): void {
  const level = home.plots[0]?.build?.to ?? 0;
  if (level === castleCard.foreseen || watching !== null || isRealm(home)) return;
  castleCard.foreseen = level;
  if (level > 0) foreseeCastle(level);
}

/** The castle has grown: its card is due. False when nobody would see it. */
export function hallUp(ui: GameUi, level: number): boolean {
  if (ui.watching !== null || ui.home.realm || ui.s !== ui.home) return false;
  ui.castleCard.hallCardLv = level;
  ui.castleCard.hallCardWait = ui.castleCard.hallCardCalm = 0;
  // The work may have been too short to be noticed.
  foreseeCastle(level);
  return true;
}

function showCard(ui: GameUi): void {
  const { castleCard } = ui;
  ui.set(ui.hallCard, hallCardHtml(ui.home, castleCard.hallCardLv));
  ui.hallCard.classList.add('show');
  askPictures(ui.hallCard);
  castleCard.hallCardLeft = HALL_CARD_SHOW;
  ui.track('tease', { k: 'hallup', a: castleCard.hallCardLv });
  castleCard.hallCardLv = 0;
}

function wayIsClear(ui: GameUi): boolean {
  const busy = ui.tutorTalk || ui.hasSel || ui.queued.length > 0 || ui.voice.flag !== null;
  const scene = sceneOf(ui);
  return !busy && !scene.slip && mayOpen(scene);
}

/** Shows the card of a raised castle once the way is clear, and takes it away again. */
export function tickHallCard(ui: GameUi, dt: number): void {
  const { castleCard } = ui;
  if (castleCard.hallCardLeft > 0) {
    castleCard.hallCardLeft -= dt;
    // Whoever turns to something else has read it.
    if (castleCard.hallCardLeft <= 0 || ui.hasSel) hideHallCard(ui);
    else if (sceneOf(ui).alarm) {
      // It comes back in peace.
      hideHallCard(ui);
      hallUp(ui, hallLevel(ui.home));
    }
  }
  if (!castleCard.hallCardLv) return;
  if (ui.home.realm || ui.s !== ui.home || hallLevel(ui.home) !== castleCard.hallCardLv) {
    castleCard.hallCardLv = 0;
    return;
  }
  castleCard.hallCardWait += dt;
  if (castleCard.hallCardWait > HALL_CARD_WAIT) {
    const castle = {
      icon: BUILDINGS['townhall']?.icon ?? '',
      name: buildingName('townhall'),
      level: castleCard.hallCardLv,
    };
    ui.news(t('view.main.builtUpgraded', castle), 'ok');
    castleCard.hallCardLv = 0;
    return;
  }
  castleCard.hallCardCalm = wayIsClear(ui) ? castleCard.hallCardCalm + dt : 0;
  if (castleCard.hallCardCalm > HALL_CARD_CALM) showCard(ui);
}

export function hideHallCard(ui: GameUi): void {
  ui.castleCard.hallCardLeft = 0;
  ui.hallCard.classList.remove('show');
}

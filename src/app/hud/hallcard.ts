import { foreseeCastle } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { playCue } from '../../art/sound/mixer';
import { rootOf } from '../../core/formulas/formulas';
import { said, words } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import { cityAge } from '../../core/tables/ages';
import { BUILDINGS, TOP_HALL } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import type { News } from '../../core/types/news';
import { READ_MS } from '../../game/news/turns';
import { hallCardHtml } from '../../windows/advice/horizon';
import type { GameUi } from '../gameui';
import { BEHOLD_MS, sceneOf, unfolded } from './scene';

/** Seconds that the card stands. */
const HALL_CARD_SHOW = 12;
/** He was only reaching for something when it came: that press says nothing of the card. */
const NOTICED_MS = 1000;

export class CastleCard {
  /** Seconds for which the card still stands, and what it tells. */
  hallCardLeft = 0;
  told = '';
  /** Level whose picture has been ordered. */
  foreseen = 0;
}

/** Whose castle has a card: his first one's at each level, and once he has a second city its last level, after which none grows. */
const cityOfCard = ({ home }: GameUi): City => home.realm ?? home;
const hasCard = (city: City, level: number): boolean => !isRealm(city) || level === TOP_HALL;

/** While the castle is at work, the picture of its card is drawn. */
export function foreseeHallCard(ui: GameUi): void {
  const { castleCard, watching } = ui;
  const city = cityOfCard(ui);
  const level = city.plots[0]?.build?.to ?? 0;
  if (level === castleCard.foreseen || watching !== null) return;
  castleCard.foreseen = level;
  if (level > 0 && hasCard(city, level)) foreseeCastle(city, level);
}

/** Each age has its own castles. */
function castleName(city: City, level: number): string {
  const age = cityAge(rootOf(city));
  const name = `castle ${level}${isRealm(city) ? ' of the New Realm' : ''}`;
  return age > 1 ? `${name} of ${age}` : name;
}

/** The castle has grown: its card is due. False when nobody would see it. */
export function hallUp(ui: GameUi, level: number): boolean {
  const city = cityOfCard(ui);
  if (ui.watching !== null || ui.s !== city || !hasCard(city, level)) return false;
  const text = words`${BUILDINGS['townhall']?.icon ?? ''} ${said('rira.hall.title', { lv: level })}`;
  const w = isRealm(city) ? 1 : 0;
  ui.tell({ k: castleName(city, level), rank: 'moment', window: 'castle', of: 'castle', w, text });
  // First the castle itself.
  ui.calm.beholdsTo = Math.max(ui.calm.beholdsTo, performance.now() + BEHOLD_MS);
  // The work may have been too short to be noticed.
  foreseeCastle(city, level);
  return true;
}

export function showHallCard(ui: GameUi, { k }: News): void {
  const city = cityOfCard(ui);
  const level = hallLevel(city);
  // While it waited, a New Age has begun, or his city in the New Realm.
  if (k !== castleName(city, level)) {
    ui.heard(k);
    return;
  }
  // The castle was chosen, as a rule, to see how far it is.
  if (ui.hasSel) ui.select(null);
  ui.set(ui.hallCard, hallCardHtml(city, level));
  ui.hallCard.classList.add('show');
  askPictures(ui.hallCard);
  playCue('level');
  ui.turns.lying.add(k);
  Object.assign(ui.castleCard, { hallCardLeft: HALL_CARD_SHOW, told: k });
  ui.track('tease', { k: 'hallup', a: level });
}

/**
 * Takes the card away again. Whoever chooses something beside it has seen it; it comes back where an alarm or a list has taken its
 * place before it was read.
 */
export function tickHallCard(ui: GameUi, dt: number): void {
  const { castleCard } = ui;
  castleCard.hallCardLeft -= dt;
  const { alarm, place, listed } = sceneOf(ui);
  const left = alarm || listed || place !== 'city' || unfolded(ui) || ui.hasSel;
  const enough = ui.hasSel ? NOTICED_MS : READ_MS;
  const { cut } = ui.turns;
  const seen = 1000 * (HALL_CARD_SHOW - castleCard.hallCardLeft) + (cut.get(castleCard.told) ?? 0);
  if (castleCard.hallCardLeft <= 0 || (left && seen >= enough)) hideHallCard(ui);
  else if (left) {
    cut.set(castleCard.told, seen);
    putAway(ui);
  }
}

function putAway(ui: GameUi): void {
  ui.turns.lying.delete(ui.castleCard.told);
  ui.castleCard.hallCardLeft = 0;
  ui.hallCard.classList.remove('show');
  // It may have gone just as he reached for it: nothing opens in its place for a while.
  ui.calm.playedAt = performance.now();
}

export function hideHallCard(ui: GameUi): void {
  ui.heard(ui.castleCard.told);
  putAway(ui);
}

import { closeModal, openModal } from '../../panels/dialogs/frame';
import { tourCardsHtml } from '../../panels/horizon';
import { tzTourHtml } from '../../panels/side/dungeon';
import type { ActionTable } from '../action';
import { goIn } from '../closeddoors';
import type { GameUi } from '../gameui';

/** All places that can be looked at. The dungeons lie around the New Realm's city, whichever city is on screen. */
function showTours(ui: GameUi): void {
  const own = ui.watching === null;
  const tours = tourCardsHtml({ keep: own && ui.keepTour !== undefined, city: own && ui.cityTour !== undefined });
  openModal(ui, tzTourHtml(ui.home.realm ?? ui.home, tours));
}

/** Views that take over the screen, and the windows that lead to them. */
export const tourActions: ActionTable = {
  maps: showTours,
  riraTours: showTours,
  riraPvp: (ui) => {
    closeModal(ui);
    ui.act('pvp');
  },
  riraSky: (ui) => ui.act('skyMap'),
  keepTour: (ui) => ui.keepTour?.(),
  cityTour: (ui) => ui.cityTour?.(),
  kupTour: (ui) => goIn(ui, ui.kup?.watch, 'kup.name', (watch) => watch(true)),
  kupWatch: (ui) => goIn(ui, ui.kup?.watch, 'kup.name', (watch) => watch()),
  tzTour: (ui, value) => goIn(ui, ui.tzTour, 'tz.title', (tour) => tour(Number(value))),
  tzWatch: (ui) => goIn(ui, ui.tzWatch, 'tz.title', (watch) => watch(-1)),
  tzReplay: (ui, value) => goIn(ui, ui.tzWatch, 'tz.title', (watch) => watch(Number(value))),
  deepView: (ui) => ui.view.toggleDeep?.(),

  mural: (ui) => ui.mural?.open(),
  murLike: (ui) => ui.mural?.like?.(),
  murRep: (ui, value) => ui.mural?.report?.(value),
  murTop: (ui) => ui.mural?.top?.(),
  murWatch: (ui, value) => ui.mural?.watch?.(value),

  tutGo: (ui) => ui.onWelcome?.('full'),
  tutShort: (ui) => ui.onWelcome?.('short'),
};

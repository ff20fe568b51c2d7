import { closeModal, openModal } from '../../panels/dialogs/frame';
import { tzTourHtml } from '../../panels/side/dungeon';
import type { ActionTable } from '../action';
import { goIn } from '../closeddoors';
import type { GameUi } from '../gameui';

/** The dungeons lie around the New Realm's city, whichever city is on screen. */
const showDungeons = (ui: GameUi): void => openModal(ui, tzTourHtml(ui.home.realm ?? ui.home));

/** Views that take over the screen, and the windows that lead to them. */
export const tourActions: ActionTable = {
  maps: showDungeons,
  riraTours: showDungeons,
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

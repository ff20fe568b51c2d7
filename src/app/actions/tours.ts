import { t } from '../../core/i18n';
import { closeModal } from '../../panels/dialogs/frame';
import { notYet } from '../../panels/notyet';
import type { ActionTable } from '../action';
import { goIn } from '../closeddoors';

/** Views that take over the screen, and the windows that lead to them. */
export const tourActions: ActionTable = {
  maps: (ui) => notYet(ui, t('hud.x.maps')),
  riraTours: (ui) => notYet(ui, t('hud.x.maps')),
  riraPvp: (ui) => {
    closeModal(ui);
    ui.act('pvp');
  },
  riraSky: (ui) => ui.act('skyMap'),
  keepTour: (ui) => ui.keepTour?.(),
  cityTour: (ui) => ui.cityTour?.(),
  kupTour: (ui) => goIn(ui, ui.kup, 'kup.name', (kup) => kup.watch(true)),
  kupWatch: (ui) => goIn(ui, ui.kup, 'kup.name', (kup) => kup.watch()),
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

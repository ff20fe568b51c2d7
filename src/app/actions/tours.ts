import { t } from '../../core/i18n';
import { closeModal } from '../../panels/dialogs/frame';
import { notYet } from '../../panels/notyet';
import type { ActionTable } from '../action';

/** Views that take over the screen, and the windows that lead to them. */
export const tourActions: ActionTable = {
  maps: (ui) => notYet(ui, t('hud.x.maps')),
  riraTours: (ui) => notYet(ui, t('hud.x.maps')),
  riraPvp: (ui) => {
    closeModal(ui);
    ui.pvp?.open();
  },
  riraSky: (ui) => ui.act('skyMap'),
  keepTour: (ui) => ui.keepTour?.(),
  cityTour: (ui) => ui.cityTour?.(),
  kupTour: (ui) => ui.kup?.watch(true),
  kupWatch: (ui) => ui.kup?.watch(),
  tzTour: (ui, value) => ui.tzTour?.(Number(value)),
  tzWatch: (ui) => ui.tzWatch?.(-1),
  tzReplay: (ui, value) => ui.tzWatch?.(Number(value)),
  deepView: (ui) => ui.view.toggleDeep?.(),

  mural: (ui) => ui.mural?.open(),
  murLike: (ui) => ui.mural?.like?.(),
  murRep: (ui, value) => ui.mural?.report?.(value),
  murTop: (ui) => ui.mural?.top?.(),
  murWatch: (ui, value) => ui.mural?.watch?.(value),

  tutGo: (ui) => ui.onWelcome?.('full'),
  tutShort: (ui) => ui.onWelcome?.('short'),
};

import { keepWarWindow } from '../../core/tables/keep';
import { getLowGfx } from '../../settings/gfx';
import { horizonHtml } from '../../windows/advice/horizon';
import { openModal } from '../../windows/dialogs/frame';
import type { GameUi } from '../gameui';
import { closeNav } from './nav';

/** The window with the road ahead; the source says which button opened it. */
export function showRira(ui: GameUi, source: string): void {
  closeNav(ui);
  const own = ui.watching === null;
  const now = ui.serverNow();
  const war = keepWarWindow(now);
  const html = horizonHtml(ui.home, {
    sky: ui.mp,
    tours: own,
    cityTour: own && ui.windows.tours.cityTour !== undefined,
    keepTour: own && ui.windows.tours.keepTour !== undefined,
    pvp: own && ui.windows.pvp !== undefined,
    warLive: now >= war.from && now < war.to && !getLowGfx(),
  });
  openModal(ui, html);
  const again = (): void => showRira(ui, source);
  ui.pxSet('rira', again, 'ufkbox', again);
  ui.track('tease', { k: 'rira', a: source });
}

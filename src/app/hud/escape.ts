import { closeModal, dismissModal } from '../../windows/dialogs/frame';
import { stepInside } from '../../windows/press';
import { closeWindows } from '../../windows/window';
import type { GameUi } from '../gameui';
import { toggleMenu } from '../menu/menu';
import { hideHallCard } from './hallcard';
import { shows } from './hud';
import { giveWay } from './speak';

/** The dialog asks for an answer, or the last word has been said above it. */
export const isLocked = ({ halted, modal }: GameUi): boolean => halted || modal.dataset.lock !== undefined;

/** Whatever lies over the city goes; false when a locked dialog stays. */
export function clearCity(ui: GameUi): boolean {
  if (ui.modalOpen && isLocked(ui)) return false;
  closeWindows();
  if (ui.modalOpen) closeModal(ui);
  if (shows(ui.menu)) toggleMenu(ui, false);
  if (ui.leftOpen) ui.closeLeft();
  return true;
}

/** Closes what lies on top of the city, one thing for each press of Escape or Back. */
export function escapeTop(ui: GameUi): boolean {
  // A dialog that is only just opening by itself isn't what the press was for: it comes back.
  const early = ui.modalOpen && ui.modal.inert;
  if (!giveWay(ui)) return true;
  return closeTop(ui) || early;
}

function closeTop(ui: GameUi): boolean {
  if (ui.modalOpen) {
    if (!isLocked(ui) && !stepInside(ui.modalBox)) dismissModal(ui);
    return true;
  }
  if (shows(ui.menu)) {
    toggleMenu(ui, false);
    return true;
  }
  if (shows(ui.hallCard)) {
    hideHallCard(ui);
    return true;
  }
  if (ui.moveFrom >= 0) {
    ui.moveFrom = -1;
    ui.cache = new WeakMap();
    ui.dirty = true;
    return true;
  }
  if (ui.leftOpen) {
    if (!stepInside(ui.left)) ui.leaveLeft();
    return true;
  }
  if (ui.windows.side.sideFull && ui.compactSel()) {
    ui.windows.side.sideFull = false;
    ui.cache.delete(ui.selbar);
    ui.dirty = true;
    return true;
  }
  const open = [ui.more, ui.advice, ui.alerts, ui.menu, ui.nav].find(shows);
  if (!open) return false;
  open.classList.remove('show');
  ui.cache.delete(ui.hud.tr);
  ui.dirty = true;
  return true;
}

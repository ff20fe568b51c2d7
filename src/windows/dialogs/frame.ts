import { askPictures } from '../../art/pictures/pictures';
import { t } from '../../core/i18n';
import { withKey } from '../../settings/keys';
import { morphHtml } from '../kit/morph';
import { mayDropTyped } from '../press';
import { dialogPlace, entered, leftBehind } from '../stepback';
import type { Ui } from '../ui';
import { nameByTitle } from '../window';

/** The one dialog layer: whatever opens takes the place of what was there. */

const mclose = (): string =>
  `<button class="mclose" data-act="closeModal" title="${withKey(t('ui.common.close'), 'close')}">✕</button>`;

/** The dialog on screen ends: what it keeps for itself is its own to put away. */
function forgetDialog(ui: Ui): void {
  const before = ui.pxModal;
  ui.dirty = true;
  ui.pxModal = null;
  ui.modal.inert = false;
  before?.closed?.();
}

/** Shows markup as the only dialog; a locked one is closed by its own buttons alone. */
export function openModal(ui: Ui, html: string, locked = false): void {
  forgetDialog(ui);
  ui.nav.classList.remove('show');
  ui.menu.classList.remove('show');
  // It would lie over the dialog's left half.
  ui.windows.chat?.toggleChat(false);
  ui.onWelcomeEnd?.(true);
  // The classes of the last dialog go with it.
  ui.modalBox.className = ui.cxOn ? 'box panel cxon' : 'box panel';
  ui.modalBox.innerHTML = (locked ? '' : mclose()) + html;
  nameByTitle(ui.modalBox);
  askPictures(ui.modalBox);
  ui.modal.classList.add('show');
  entered(dialogPlace(ui));
  // Only now: what isn't on screen has no place to scroll to, and the browser gives it back the one of the dialog before.
  ui.modalBox.scrollTop = 0;
  if (locked) ui.modal.dataset.lock = '1';
  else delete ui.modal.dataset.lock;
}

/**
 * Merges new markup into the open dialog, so that it keeps its place and what is typed. Nothing happens while a finger
 * is down in it, unless the press itself asked for it. Gives the markup that the dialog shows now, for the caller to hand
 * in next time.
 */
export function refreshModal(ui: Ui, html: string, shown: string, asked = false): string {
  const pressed = !asked && ui.downTarget !== null && ui.modalBox.contains(ui.downTarget);
  if (html === shown || pressed) return shown;
  morphHtml(ui.modalBox, mclose() + html);
  askPictures(ui.modalBox);
  return html;
}

/** By its cross, "Continue", Escape or a press beside it. */
export function dismissModal(ui: Ui): void {
  if (mayDropTyped(ui.modalBox)) declineModal(ui);
}

/** What it still has to offer is declined. */
export function declineModal(ui: Ui): void {
  const place = dialogPlace(ui);
  ui.pxModal?.dismissed?.();
  closeModal(ui);
  leftBehind(place);
}

export function closeModal(ui: Ui): void {
  const shown = ui.modalOpen;
  forgetDialog(ui);
  ui.autoModal = null;
  ui.modal.classList.remove('show');
  delete ui.modal.dataset.lock;
  ui.onWelcomeEnd?.(false);
  if (shown) ui.onModalClose?.();
}

/**
 * The game can't go on as it is: this stands above every room, map and window, and nothing takes its place. The answer
 * withdraws it.
 */
export function showLastWord(ui: Ui, html: string): () => void {
  const word = document.createElement('dialog');
  word.className = 'lastword show';
  word.innerHTML = `<div class="box panel">${html}</div>`;
  // Escape closes it, and so does a phone's Back.
  word.addEventListener('close', () => word.showModal());
  ui.root.append(word);
  word.showModal();
  ui.halted = true;
  return () => {
    word.remove();
    ui.halted = ui.root.querySelector('.lastword') !== null;
  };
}

import { t } from '../core/i18n';
import { closeModal, openModal } from '../windows/dialogs/frame';
import type { Shell } from './context';

/** The device may take the graphics away at any time. Mostly it gives them back by itself; if not, the lord is told. */

/** Seconds of looking at a dead picture. */
const PATIENCE = 4;

export function watchPicture(shell: Shell, reload: () => void): void {
  const { ui, view } = shell;
  let dark = 0;
  let clock: ReturnType<typeof setInterval> | undefined;
  let again: Element | null = null;

  function tell(): void {
    const words = `<h2>${t('shell.lost.title')}</h2><p>${t('shell.lost.text')}</p>`;
    openModal(ui, `${words}<div class="acts"><button class="btn gold">${t('shell.lost.again')}</button></div>`, true);
    again = ui.modalBox.querySelector('.btn');
    again?.addEventListener('click', reload);
  }

  view.canvas.addEventListener('webglcontextlost', () => {
    dark = 0;
    clearInterval(clock);
    clock = setInterval(() => {
      // Nothing comes back to a page that nobody sees.
      if (document.hidden || ++dark < PATIENCE) return;
      clearInterval(clock);
      tell();
    }, 1000);
  });
  view.canvas.addEventListener('webglcontextrestored', () => {
    clearInterval(clock);
    // Another dialog may have taken its place.
    if (again?.isConnected) closeModal(ui);
    again = null;
  });
}

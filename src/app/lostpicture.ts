import { t } from '../core/i18n';
import { showLastWord } from '../windows/dialogs/frame';
import type { Shell } from './context';

/** The device may take the graphics away at any time. Mostly it gives them back by itself; if not, the lord is told. */

/** Seconds of looking at a dead picture. */
const PATIENCE = 4;

export function watchPicture({ ui, view }: Shell, reload: () => void): void {
  let dark = 0;
  let clock: ReturnType<typeof setInterval> | undefined;
  let withdraw: (() => void) | undefined;

  function tell(): void {
    const words = `<h2>${t('shell.lost.title')}</h2><p>${t('shell.lost.text')}</p>`;
    const again = `<div class="acts"><button class="btn gold">${t('shell.lost.again')}</button></div>`;
    withdraw = showLastWord(ui, words + again);
    ui.root.querySelector('.lastword .btn')?.addEventListener('click', reload);
  }

  function wait(): void {
    dark = 0;
    clearInterval(clock);
    clock = setInterval(() => {
      // Nothing comes back to a page that nobody sees, and the end of a session has a way on of its own.
      if (document.hidden || ui.halted || ++dark < PATIENCE) return;
      clearInterval(clock);
      tell();
    }, 1000);
  }

  view.canvas.addEventListener('webglcontextlost', wait);
  view.canvas.addEventListener('webglcontextrestored', () => {
    clearInterval(clock);
    withdraw?.();
    withdraw = undefined;
  });
  // It may have gone while the city was still loading.
  if (view.renderer.getContext().isContextLost()) wait();
}

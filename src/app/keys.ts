import { initAudio } from '../audio/start';
import { t } from '../core/i18n';
import { closeTopWindow } from '../panels/window';
import { leaveLair } from '../view/fights';
import type { Shell } from './context';

/** Keys of the keyboard, and the Back button of phones: each press closes what lies on top. */

const EXIT_WINDOW_MS = 2000;

interface BackPlugin {
  addListener(event: 'back', listener: () => void): unknown;
  exitApp(): void;
}
const backPlugin = (globalThis as { appShell?: { plugins?: { Back?: BackPlugin } } }).appShell?.plugins?.Back;

/** Closes one thing; false when nothing was open. */
export function goBack(shell: Shell): boolean {
  const { ui, view } = shell;
  if (ui.skyMap) {
    ui.skyMap.close();
    return true;
  }
  if (shell.backOnlineWindows() || closeTopWindow()) return true;
  if (view.inLair) {
    leaveLair(view, true);
    return true;
  }
  if (ui.escape()) return true;
  if (!ui.hasSel) return false;
  ui.select(null);
  return true;
}

function listenToBack(shell: Shell): void {
  const plugin = backPlugin;
  if (!plugin) return;
  let unhandled = 0;
  plugin.addListener('back', () => {
    // Another view or the film knows itself how to be left.
    if (shell.heldFrame || document.getElementById('intro')) {
      const key = { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true };
      document.dispatchEvent(new KeyboardEvent('keydown', key));
      return;
    }
    const now = performance.now();
    if (goBack(shell)) unhandled = 0;
    else if (unhandled && now - unhandled < EXIT_WINDOW_MS) {
      unhandled = 0;
      plugin.exitApp();
    } else {
      unhandled = now;
      shell.ui.toast(t('ui.back.exit'));
    }
  });
}

const isTyping = (target: EventTarget | null): boolean =>
  target instanceof Element && target.matches('input, textarea, select');

export function listenToKeys(shell: Shell): void {
  const { ui } = shell;
  addEventListener('keydown', ({ key, target }) => {
    if (shell.heldFrame || isTyping(target)) return;
    if (key === 'm' || key === 'M') ui.toggleMap();
    if (key === 'Escape' && !ui.escape()) ui.select(null);
  });
  listenToBack(shell);
  for (const touch of ['pointerdown', 'keydown'] as const) {
    addEventListener(touch, initAudio, { once: true, capture: true });
  }
}

import { initAudio } from '../../art/sound/start';
import { closeGateBattle, leaveLair } from '../../city/battles/fights';
import { t } from '../../core/i18n';
import { insideWalls } from '../../game/land/obstacles';
import { CITY_KEYS, type CityKey } from '../../settings/keys';
import { fromNowhere } from '../../windows/stepback';
import { closeTopWindow, openPanels, openWindows } from '../../windows/window';
import type { Shell } from '../context';
import { clearCity } from './escape';
import { isOut } from './hud';
import { listenInWindows } from './windowkeys';

/** Keys of the keyboard, and the Back button of phones: each press goes one step back in what lies on top. */

const EXIT_WINDOW_MS = 2000;

interface BackPlugin {
  addListener(event: 'back', listener: () => void): unknown;
  exitApp(): void;
}
const backPlugin = (globalThis as { appShell?: { plugins?: { Back?: BackPlugin } } }).appShell?.plugins?.Back;

/** Closes one thing; false when nothing was open. */
function goBack(shell: Shell): boolean {
  const { ui, view } = shell;
  if (closeTopWindow()) return true;
  if (view.inLair) {
    leaveLair(view, true);
    return true;
  }
  if (ui.escape() || closeGateBattle(view)) return true;
  if (!ui.hasSel) return false;
  ui.select(null);
  return true;
}

/** From outside the walls, and from a fight that he watches, the way back leads through the city. */
function goHome({ ui, view }: Shell): boolean {
  const { x, z } = view.cam.target;
  if (!isOut(ui) && !ui.tale.watched && insideWalls(x, z)) return false;
  ui.act('focusCity');
  return true;
}

/** Back was pressed; false when there was nothing to go back from. */
function stepBack(shell: Shell): boolean {
  if (!shell.stage.room && !document.getElementById('intro')) return goBack(shell) || goHome(shell);
  // Another view or the film knows itself how to be left.
  const key = { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true };
  document.dispatchEvent(new KeyboardEvent('keydown', key));
  return true;
}

/** The Back button of a packaged app: the second press in a row with nothing open leaves the game. */
function listenToDevice(shell: Shell, plugin: BackPlugin): void {
  let unhandled = 0;
  plugin.addListener('back', () => {
    const now = performance.now();
    if (stepBack(shell)) unhandled = 0;
    else if (unhandled && now - unhandled < EXIT_WINDOW_MS) {
      unhandled = 0;
      plugin.exitApp();
    } else {
      unhandled = now;
      shell.ui.toast(t('ui.back.exit'));
    }
  });
}

const guarded = (): boolean => (history.state as { readonly guard?: true } | null)?.guard === true;

/**
 * A browser's Back leaves the page: an entry in front of it takes the press. It is made as a finger is lifted or something is
 * clicked, since browsers pass over entries that a page makes by itself, and again after each press that found something to close.
 */
function listenToBrowser(shell: Shell): void {
  const guard = (): void => {
    // What the tab keeps there goes along.
    if (!guarded() && !shell.leaving) history.pushState({ ...history.state, guard: true }, '');
  };
  for (const kind of ['click', 'pointerup'] as const) addEventListener(kind, guard, { capture: true });
  addEventListener('popstate', () => {
    if (guarded()) return;
    // The next one leaves, unless he goes on playing.
    if (stepBack(shell)) guard();
    else shell.ui.toast(t('ui.back.exit'));
  });
}

/** Opens a page over the city, or closes it again; what has taken the HUD away leaves no button for it either. */
function turnPage({ ui, view, placingProbe }: Shell, { act, v = '' }: CityKey): void {
  if (placingProbe() || view.inLair || view.inputLocked || document.getElementById('intro')) return;
  const map = document.getElementById('world') !== null;
  // Another window may hold something unfinished.
  if (ui.modalOpen || openWindows().length > (map ? 1 : 0)) return;
  const open = act === 'tab' ? ui.leftOpen && ui.tab === v : map;
  if (!clearCity(ui) || open) return;
  fromNowhere();
  // What he has looked at last may be far from what the key is named for.
  if (v === 'manage') ui.windows.manage.mtab = 'main';
  ui.act(act, v);
}

const isTyping = (target: EventTarget | null): boolean =>
  target instanceof Element && target.matches('input, textarea, select');

/** Who types in a window leaves that, and nothing that lies beside it; over the city the key is none of the game's. */
function leaveByKey(shell: Shell, target: EventTarget | null): void {
  if (!isTyping(target)) goBack(shell);
  else
    openPanels()
      .find(({ el }) => el.contains(target as Element))
      ?.back();
}

/** A line or a name that can be pressed is pressed by the keyboard as a button is. */
function pressByKey(event: KeyboardEvent): void {
  const { key, target } = event;
  if (!(target instanceof HTMLElement) || !target.matches('[role=button]') || (key !== 'Enter' && key !== ' ')) return;
  if (!event.defaultPrevented) target.click();
  event.preventDefault();
}

export function listenToKeys(shell: Shell): void {
  const { ui } = shell;
  addEventListener('keydown', ({ key, target, repeat, ctrlKey, metaKey, altKey }) => {
    const { room } = shell.stage;
    if (room && !room.within) return;
    // One that is held down takes one step.
    if (key === 'Escape' && !repeat) leaveByKey(shell, target);
    if (room || isTyping(target)) return;
    // A lord without a city has nowhere to go back to.
    if (key === 'Home' && !shell.placingProbe()) ui.act('focusCity');
    if (key === 'm' || key === 'M') ui.toggleMap();
    const page = CITY_KEYS.find((one) => one.page && one.key === key.toUpperCase());
    if (page && !ctrlKey && !metaKey && !altKey) turnPage(shell, page);
  });
  listenInWindows(ui, () => shell.stage.room !== null);
  addEventListener('keydown', pressByKey, { capture: true });
  if (backPlugin) listenToDevice(shell, backPlugin);
  else listenToBrowser(shell);
  for (const touch of ['pointerdown', 'keydown'] as const) {
    addEventListener(touch, initAudio, { once: true, capture: true });
  }
}

import { t } from '../../core/i18n';
import type { GameSession } from '../../net/session';

/** Covers the city while it lives through the time that its lord was away. */

/** The veil itself waits a moment before it shows: a shorter catch-up is never seen. */
const QUICK_HIDE_MS = 300;
const FADE_MS = 250;

let veil: HTMLElement | null = null;
let fill: HTMLElement | null = null;
let shown = false;
let shownAt = 0;
let fading: ReturnType<typeof setTimeout> | undefined;

function buildVeil(): HTMLElement {
  const element = document.createElement('div');
  element.id = 'catchveil';
  element.className = 'off';
  element.innerHTML = '<div class="cv-box"><div class="cv-t"></div><div class="cv-bar"><i></i></div></div>';
  fill = element.querySelector('.cv-bar i');
  document.body.append(element);
  return element;
}

export function hideVeil(): void {
  if (!veil || !shown) return;
  shown = false;
  if (performance.now() - shownAt < QUICK_HIDE_MS) {
    veil.className = 'off';
    return;
  }
  veil.className = 'out';
  fading = setTimeout(() => {
    if (veil && !shown) veil.className = 'off';
  }, FADE_MS);
}

/** Shows how far the city's catch-up has come. True while it has to wait for it, seen or not. */
export function catchVeil({ catching, catchingLong }: Pick<GameSession, 'catching' | 'catchingLong'>): boolean {
  if (catching < 0 || !catchingLong) {
    hideVeil();
    return catching >= 0;
  }
  veil ??= buildVeil();
  if (!shown) {
    clearTimeout(fading);
    const text = veil.querySelector('.cv-t');
    if (text) text.textContent = t('hud.catch');
    veil.className = '';
    shown = true;
    shownAt = performance.now();
  }
  if (fill) fill.style.width = `${Math.round(catching * 100)}%`;
  return true;
}

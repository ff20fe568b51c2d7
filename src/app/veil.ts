import { t } from '../core/i18n';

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

function hide(): void {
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

/** Shows how far the catch-up has come, 0 to 1; a negative progress takes the veil away. True while it is up. */
export function catchVeil(progress: number): boolean {
  if (progress < 0) {
    hide();
    return false;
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
  if (fill) fill.style.width = `${Math.round(progress * 100)}%`;
  return true;
}

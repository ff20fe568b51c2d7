import { readSetting, writeSetting } from '../settings/store';

/** Ways out of the running city. Each starts the page again, and the next start screen acts on what was left here. */

const MODE = 'vd_start';
const WATCH = 'vd_watch';

type StartMode = 'mp' | 'menu';

export const startMode = (): StartMode => (readSetting(MODE) === 'mp' ? 'mp' : 'menu');
export const setStartMode = (mode: StartMode): void => writeSetting(MODE, mode);

export interface WatchTarget {
  readonly id: number;
  /** The city to look at: 0 at home, 1 in the New Realm; without one it is where its lord is. */
  readonly w?: 0 | 1;
}

/** Kept for the visit only: who comes back tomorrow comes back to his own city. */
export function watchTarget(): WatchTarget | null {
  try {
    const { id, w } = JSON.parse(sessionStorage.getItem(WATCH) ?? '{}') as Record<string, unknown>;
    if (!Number.isInteger(id)) return null;
    return { id: id as number, ...((w === 0 || w === 1) && { w }) };
  } catch {
    return null;
  }
}

function forgetWatch(): void {
  try {
    sessionStorage.removeItem(WATCH);
  } catch {
    // Nothing was kept.
  }
}

export function watchCity(id: number, w?: 0 | 1): void {
  try {
    sessionStorage.setItem(WATCH, JSON.stringify({ id, w }));
  } catch {
    // Without a storage the page comes back to the own city.
  }
  location.reload();
}

/** The splash wears the portal's light while the address names it: that is seen before any script runs. */
const PORTAL = '#boot';

/** Starts the page again in the light that the old one ended in. */
export function reloadInPortal(): void {
  history.replaceState(null, '', PORTAL);
  location.reload();
}

/** Whether the player comes through the portal; whoever loads the page again later doesn't. */
export function comesThroughPortal(): boolean {
  if (location.hash !== PORTAL) return false;
  document.querySelector(PORTAL)?.classList.add('portal');
  history.replaceState(null, '', location.pathname + location.search);
  return true;
}

export function returnHome(): void {
  forgetWatch();
  location.reload();
}

export function toMainMenu(): void {
  forgetWatch();
  setStartMode('menu');
  location.reload();
}

import type { City } from '../core/types/city';
import { readSetting, readStored, writeSetting, writeStored } from '../settings/store';

/** Ways out of the running city. Each starts the page again, and the next start screen acts on what was left here. */

const MODE = 'vd_start';
const WATCH = 'vd_watch';
const CROSSING = 'vd_crossing';
const ONWARD = 'vd_onward';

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
    const { id, w } = JSON.parse(readStored('sessionStorage', WATCH) ?? '{}') as Record<string, unknown>;
    if (!Number.isInteger(id)) return null;
    return { id: id as number, ...((w === 0 || w === 1) && { w }) };
  } catch {
    return null;
  }
}

const forgetWatch = (): void => writeStored('sessionStorage', WATCH, null);

export function watchCity(id: number, w?: 0 | 1): void {
  writeStored('sessionStorage', WATCH, JSON.stringify({ id, w }));
  location.reload();
}

/** The splash wears the portal's light while the address names it: that is seen before any script runs. */
const PORTAL = '#boot';

/** What decides on a city's land: it can be built before anything else is known of the city. */
export interface CityPlace extends Pick<City, 'world' | 'sky'> {
  /** The outer district is open. */
  readonly district?: boolean;
}

/** What the new page needn't find out again. */
export interface Crossing extends CityPlace {
  /** Of the home city. */
  readonly site?: { readonly x: number; readonly y: number; readonly traits: readonly string[] };
  /** The event, or the gate of a dungeon, that he crosses for. */
  readonly event?: string;
}

/** Starts the page again in the light that the old one ended in. */
export function reloadInPortal(crossing: Crossing): void {
  writeStored('sessionStorage', CROSSING, JSON.stringify(crossing));
  history.replaceState(history.state, '', PORTAL);
  location.reload();
}

/** Where the portal leads, for whoever comes through it; whoever loads the page again later doesn't. */
export function comesThroughPortal(): Crossing | null {
  if (location.hash !== PORTAL) return null;
  history.replaceState(history.state, '', location.pathname + location.search);
  try {
    const crossing = JSON.parse(readStored('sessionStorage', CROSSING) ?? 'null') as Crossing | null;
    if (crossing) document.querySelector(PORTAL)?.classList.add('portal');
    return crossing;
  } catch {
    return null;
  }
}

export function returnHome(onward?: string): void {
  forgetWatch();
  writeStored('sessionStorage', ONWARD, onward ?? null);
  location.reload();
}

/** What a lord has come home from a visit for. He does it once, and not again when he loads the page anew. */
export function takeOnward(): string | null {
  const onward = readStored('sessionStorage', ONWARD);
  writeStored('sessionStorage', ONWARD, null);
  return onward;
}

export function toMainMenu(): void {
  forgetWatch();
  setStartMode('menu');
  location.reload();
}

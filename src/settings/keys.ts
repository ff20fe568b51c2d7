import { isTouchDevice } from './gfx';

/** What keys of the keyboard do over the city: one table for whoever listens, for the hints of buttons and for the settings. */

export interface CityKey {
  readonly key: string;
  /** Text of what it does. */
  readonly name: string;
  /** The button that does the same. */
  readonly act: string;
  readonly v?: string;
  /** It opens a page, and closes it again. */
  readonly page?: true;
}

export const CITY_KEYS: readonly CityKey[] = [
  // Pages lie side by side, clear of the keys that move the camera.
  { key: 'G', name: 'hud.manage', act: 'tab', v: 'manage', page: true },
  { key: 'H', name: 'hud.heroes', act: 'tab', v: 'heroes', page: true },
  { key: 'J', name: 'hud.missions', act: 'tab', v: 'missions', page: true },
  { key: 'K', name: 'hud.world', act: 'world', page: true },
  { key: 'M', name: 'hud.x.nav', act: 'navMenu' },
  { key: 'Home', name: 'ui.nav.city', act: 'focusCity' },
  { key: 'Enter', name: 'ui.keys.enter', act: 'chat' },
  { key: 'Esc', name: 'ui.common.close', act: 'close' },
];

/** The hint of a button, with the key that does the same where there are keys. */
export function withKey(hint: string, act: string, v = ''): string {
  const key = CITY_KEYS.find((one) => one.act === act && (one.v ?? '') === v)?.key;
  // Some texts name theirs.
  return key && !isTouchDevice() && !hint.endsWith(`(${key})`) ? `${hint} (${key})` : hint;
}

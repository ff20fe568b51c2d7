/** Keys of the keyboard that open a page, and close it again. */

export interface PageKey {
  readonly key: string;
  /** Text of the button that opens the same page. */
  readonly name: string;
  readonly act: string;
  readonly v: string;
}

/** They lie side by side, clear of those that move the camera. */
export const PAGE_KEYS: readonly PageKey[] = [
  { key: 'g', name: 'hud.manage', act: 'tab', v: 'manage' },
  { key: 'h', name: 'hud.heroes', act: 'tab', v: 'heroes' },
  { key: 'j', name: 'hud.missions', act: 'tab', v: 'missions' },
  { key: 'k', name: 'hud.world', act: 'world', v: '' },
];

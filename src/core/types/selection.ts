/** What can be chosen in the city. */

export type SelectionKind =
  'plot' | 'hero' | 'monster' | 'zone' | 'wall' | 'bazaar' | 'kup' | 'tz' | 'steward' | 'board';

export interface Selection {
  readonly kind: SelectionKind;
  readonly id: number;
  /** A tunnel mouth of the Depths, picked in place of its plot. */
  readonly mouth?: number;
  /** Where it stood when the camera was sent there. */
  readonly at?: readonly [x: number, z: number];
}

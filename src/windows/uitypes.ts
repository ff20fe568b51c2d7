import type { Selection } from '../core/types/selection';
import type { Actions } from './action';

/** What the interface object hands around: selections, dialogs, and the doors to windows of other areas. */

/** What the interface asks of the 3D view. */
export interface UiView {
  selected: Selection | null;
  /** The hero that the camera follows. */
  follow: number | null;
  /** Another view owns the screen. */
  readonly inputLocked: boolean;
  /** It looks at the Depths. */
  readonly inDeepCam?: boolean;
  /** Nothing of the city is in the picture. */
  readonly leftCity?: boolean;
  /** A battle that the player watches has the screen. */
  readonly inBattle?: boolean;
  /** The news that the end of the battle before him will tell. */
  readonly battleNews?: string;
  focus(x: number, z: number, distance?: number, yaw?: number): void;
  /** When the player has last moved the city himself, and when it last made room for a panel. */
  readonly cam?: {
    readonly camUser: number;
    readonly cleared: { readonly since: number } | null;
    /** The middle of his picture, and how far it is from there. */
    readonly target: { readonly x: number; readonly z: number };
    readonly dist: number;
  };
  /** To the traveler's mech, and on with it. */
  lookAtGuest?(): void;
  /** Steps nearer, or farther away. */
  zoomBy?(steps: number): void;
  /** Moves the camera into the Depths below the city, or out of them. */
  toggleDeep?(): void;
  invalidate(ms?: number): void;
}

export type LeftTab = 'manage' | 'heroes' | 'missions' | 'arena' | 'log';
export type HeroSort = 'level' | 'power' | 'gold' | 'happy';
export type CoachMark = '' | 'plot' | 'bopt' | 'adv' | 'manage' | 'map' | 'goal' | 'bounty';
export type ToastKind = '' | 'ok' | 'err';

export interface ToastAction {
  label: string;
  run(): void;
}

/** A dialog and how it opens again. */
export interface AutoDialog {
  readonly k: string;
  re(): void;
  /** Shows it again to whoever comes back to it. */
  open?(): void;
  /** It was closed, or another one took its place. */
  closed?(): void;
  /** The player puts it away himself; `closed` comes after it. */
  dismissed?(): void;
}

/**
 * A window, a dialog or a panel as the interface knows it: it owns what it shows and what has been picked in it, and says
 * what its buttons do.
 */
export interface UiWindow {
  open?(...how: never[]): void;
  readonly actions?: Actions;
  /** Each frame, open or not; `dt` in seconds. */
  update?(dt: number): void;
}

/** A tab of the management window that keeps something for itself. */
export interface LeftView extends UiWindow {
  /** Draws itself into `leftBody`, each second and after every press. */
  render(): void;
}

export interface NotifySettings {
  can: boolean;
  granted: boolean;
  on: boolean;
  off: string[];
  /** Events that the player wants to be reminded of. */
  reminders: readonly string[];
}

/** The next attack on its way to the city. */
export interface SiegeView {
  id: string;
  key: string;
  march: string | number;
  foe: string;
  part: string;
  n: number;
  arrive: number;
  left: number;
  p: number;
  dtac?: string;
}

/** What the map of the world shows first. */
export interface MapFocus {
  readonly city?: number;
  /** Of his own city: the shields that he can buy. */
  readonly shields?: true;
  readonly boss?: number;
  readonly nest?: number;
  readonly caravan?: number;
  readonly mode?: 'raid' | 'join' | 'help';
  readonly rally?: number;
  readonly rivals?: boolean;
  /** The improvement for which a good place is wanted. */
  readonly land?: string;
}

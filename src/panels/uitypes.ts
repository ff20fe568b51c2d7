import type { MuralLikes } from '../core/mural';

/** What the interface object hands around: selections, dialogs, and the doors to windows of other areas. */

export type SelectionKind = 'plot' | 'hero' | 'monster' | 'zone' | 'wall' | 'bazaar' | 'kup' | 'tz';

export interface Selection {
  readonly kind: SelectionKind;
  readonly id: number;
  /** A tunnel mouth of the Depths, picked in place of its plot. */
  readonly mouth?: number;
  /** Where it stood when the camera was sent there. */
  readonly at?: readonly [x: number, z: number];
}

/** What the interface asks of the 3D view. */
export interface UiView {
  selected: Selection | null;
  /** The hero that the camera follows. */
  follow: number | null;
  /** Another view owns the screen. */
  readonly inputLocked: boolean;
  /** It looks at the Depths. */
  readonly inDeepCam?: boolean;
  focus(x: number, z: number, distance?: number): void;
  /** Moves the camera into the Depths below the city, or out of them. */
  toggleDeep?(): void;
  invalidate(ms?: number): void;
}

export type LeftTab = 'manage' | 'heroes' | 'missions' | 'arena' | 'log';
export type HeroSort = 'level' | 'power' | 'gold' | 'happy';
export type CoachMark = '' | 'plot' | 'bopt' | 'adv' | 'manage' | 'map';
export type ToastKind = '' | 'ok' | 'err';

export interface ToastAction {
  label: string;
  run(): void;
}

/** A dialog and how it opens again. */
export interface AutoDialog {
  k: string;
  re(): void;
}

export interface NotifySettings {
  can: boolean;
  granted: boolean;
  on: boolean;
  off: string[];
  /** Events that the player wants to be reminded of. */
  reminders: readonly string[];
}

/** A window that shows on its button how many things wait in it. */
export interface Door {
  open(...args: never[]): void;
  dot(): number;
}

export interface GemDoor {
  /** Gems owned; nothing until the server has told. */
  n(): number | null | undefined;
  open(): void;
  ask(kind: string, ...details: unknown[]): void;
  /** Uses of a kind left today: 99 without a limit, 0 without news from the server. */
  left(kind: string): number;
  bag(): Readonly<Record<string, number>>;
}

export interface TokenDoor {
  info(): unknown;
  readonly web: boolean;
  readonly site: string;
  /** Buttons of the wallet; false for one it doesn't know. */
  act?(name: string, value: string, element?: Element): boolean;
}

export interface SocialDoor {
  allyDot(): number;
  allyTag(): string;
  chatDot(): number;
  openAlly(tab?: string): void;
  toggleChat(on?: boolean): void;
  help(city: string): void;
  join(rally: string): void;
  inAlly(): boolean;
  /** Accepts or declines an alliance that calls. */
  joinCall?(alliance: string): void;
  noCall?(alliance: string): void;
  rnight(): { on?: { wave: number } | null; ok?: boolean; next?: number } | null | undefined;
}

export interface AssistDoor {
  can(): boolean;
  ask(world: number, plot: number, end?: number): void;
  of(world: number, plot: number): { n: number } | null | undefined;
}

export interface MuralDoor {
  open(): void;
  /** Follows the player's settings for the pictures on the walls. */
  show(): void;
  /** What others think of the walls on screen. */
  likes(): MuralLikes | null;
  like?(): void;
  report?(face?: string): void;
  top?(): void;
  watch?(city: string): void;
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
  readonly boss?: number;
  readonly nest?: number;
  readonly mode?: 'raid' | 'join' | 'help';
  readonly rally?: number;
  readonly rivals?: boolean;
}

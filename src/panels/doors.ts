import { t } from '../core/i18n';
import type { MuralLikes } from '../core/mural';
import type { KeepOverview } from '../net/records/keep';
import type { EventEntry } from './dialogs/evententry';
import { notYet } from './notyet';
import type { Ui } from './ui';
import type { MapFocus, UiWindow } from './uitypes';

/**
 * Windows that other panels lead to, or whose news they show. A place stays empty until the window is built, and while
 * another city is watched if it belongs to the lord alone.
 */
export interface Doors {
  assist: AssistDoor;
  /** The Vale. */
  ax: { open(): void };
  chat: ChatDoor;
  friends: FriendsDoor;
  gems: GemDoor;
  /** The Stone Court. */
  kk: CourtDoor;
  moon: { open(): void };
  mural: MuralDoor;
  pvp: PvpDoor;
  race: RaceDoor;
  ranks: { open(tab?: 'neigh', over?: boolean): void };
  /** Battles and scouts, as the server tells of them. */
  reports: { open(): void };
  sky: SkyDoor;
  social: SocialDoor;
  tok: TokenDoor;
  /** The map of the world. */
  world: WorldDoor;
  /** The market for heroes. */
  xfer: Door;
}

/** What a door is called while nothing stands behind it. */
const NAMES = {
  assist: 'ally.btn',
  ax: 'ax.title',
  chat: 'ally.chat.btn',
  friends: 'fr.btn',
  gems: 'hud.x.shop',
  kk: 'hud.x.kk',
  moon: 'evz.rank.title',
  mural: 'mural.btn',
  pvp: 'pvp.btn',
  race: 'race.title',
  ranks: 'season.title',
  reports: 'hud.x.reports',
  sky: 'sky.btn',
  social: 'ally.btn',
  tok: 'ui.msub.tok',
  world: 'hud.world',
  xfer: 'xf.ui.btn',
} as const satisfies Record<keyof Doors, string>;

/** The same for a view or a service that has no window of its own. */
export function goIn<D>(ui: Ui, door: D | null | undefined, name: string, step: (door: D) => void): void {
  if (door) step(door);
  else notYet(ui, t(name));
}

type Openable = { [K in keyof Doors]: Doors[K] extends { open(): void } ? K : never }[keyof Doors];

/** Goes through a door and does something there; where no window is built yet, only its name comes back. */
export function enter<K extends keyof Doors>(ui: Ui, name: K, step: (door: Doors[K]) => void): void {
  const door = ui.windows[name] as Doors[K] | undefined;
  if (door) step(door);
  else notYet(ui, t(NAMES[name]));
}

export const openDoor = (ui: Ui, name: Openable): void => enter(ui, name, (door) => door.open());

/** What a window that stands behind a door also is. */
export type Behind<K extends keyof Doors> = Doors[K] & UiWindow;

/** A window that shows on its button how many things wait in it. */
export interface Door {
  open(...args: never[]): void;
  dot(): number;
}

export interface CourtDoor extends Door {
  /** Where an attack or a replay comes back to. */
  openAttack(): void;
  /** Besieges the own court once more. */
  fullTrial(): void;
}

export interface PvpDoor extends Door {
  open(tab?: string, live?: boolean): void;
  /** Shows a battle between alliances. */
  watch(battle: number): void;
}

export interface FriendsDoor extends Door {
  /** Puts a caravan together for a member of the alliance. */
  caravan(id: number, name: string): void;
}

export interface RaceDoor {
  open(): void;
  /** Its place among the events; nothing before the server has told. */
  entry(): EventEntry | undefined;
}

export interface GemDoor {
  /** Gems owned; nothing until the server has told. */
  n(): number | null | undefined;
  open(): void;
  ask(kind: string, ...details: unknown[]): void;
  /** Uses of a kind left today: 99 without a limit, 0 without news from the server. */
  left(kind: string): number;
  bag(): Readonly<Record<string, number>>;
  /** Brings one of the player's parties home sooner, or to its goal, by a writ. */
  hurry?(march: string): void;
}

export interface TokenDoor {
  info(): unknown;
  readonly web: boolean;
  readonly site: string;
  /** Buttons of the wallet; false for one it doesn't know. */
  act?(name: string, value: string, element?: Element): boolean;
  /** Its section of the management window. */
  html?(): string;
}

export interface ChatDoor {
  chatDot(): number;
  toggleChat(on?: boolean): void;
  /** Private lines with one lord. */
  openDm?(id: number, name: string): void;
}

/** The alliance. */
export interface SocialDoor {
  allyDot(): number;
  allyTag(): string;
  openAlly(tab?: string): void;
  /** The card that everybody can read of an alliance. */
  openProfile(id: number): void;
  help(city: string): void;
  join(rally: string): void;
  inAlly(): boolean;
  /** An alliance that calls for the player, until he answers. */
  callNow?(): { id: string; tag: string; name: string } | null;
  /** Accepts or declines an alliance that calls. */
  joinCall?(alliance: string): void;
  noCall?(alliance: string): void;
  rnight(): { on?: { wave: number } | null; ok?: boolean; next?: number } | null | undefined;
}

export interface AssistDoor {
  can(): boolean;
  ask(world: 0 | 1, plot: number): void;
  of(world: 0 | 1, plot: number): { n: number } | null | undefined;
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

/** The map of the Sky Isles. */
export interface SkyDoor {
  open(): void;
  /** Asks how the war for the Sky Keeps stands. */
  keeps?(): Promise<KeepOverview | null>;
}

export interface WorldDoor {
  open(focus?: MapFocus): void;
  /** To the place where a party for a rally is put together. */
  join(rally: number): void;
}

import { t } from '../core/i18n';
import type { MuralLikes } from '../core/mural';
import type { GemItem } from '../game/online/gems';
import type { BoarHunt } from '../net/records/alliance';
import type { FieldEntry } from '../net/records/pvp';
import type { TokenState } from '../net/records/token';
import type { EventEntry } from './dialogs/evententry';
import type { Ui } from './ui';
import type { MapFocus, UiWindow } from './uitypes';

/** Windows that other panels lead to, or whose news they show. */
export interface Doors {
  /** The map of the Sky Isles. */
  sky: { open(): void };
  /** The map of the world. */
  world: WorldDoor;
}

/**
 * The same for windows that come after the first picture of the city. Those that belong to the lord alone stay away while he
 * watches another one.
 */
export interface OwnDoors {
  /** The Vale. */
  ax: { open(): void };
  moon: { open(): void };
  mural: MuralDoor;
  ranks: { open(tab?: 'neigh', over?: boolean): void };
  /** Battles and scouts, as the server tells of them. */
  reports: { open(): void };
  assist: AssistDoor;
  chat: ChatDoor;
  friends: FriendsDoor;
  gems: GemDoor;
  /** The Stone Court. */
  kk: CourtDoor;
  pvp: PvpDoor;
  race: RaceDoor;
  social: SocialDoor;
  tok: TokenDoor;
  /** The market for heroes. */
  xfer: Door;
}

/**
 * Goes through a door and does something there, as soon as it is there; whoever watches another city is told why he can't go
 * through one that belongs to its lord.
 */
export function enter<K extends keyof OwnDoors>(ui: Ui, name: K, step: (door: OwnDoors[K]) => void): void {
  const go = (): boolean => {
    const door = ui.windows[name] as OwnDoors[K] | undefined;
    if (door) step(door);
    return door !== undefined;
  };
  if (go()) return;
  void ui.complete.then(() => {
    if (!go()) ui.toast(t('world.watch.readonly'), 'err');
  });
}

type Openable = { [K in keyof OwnDoors]: OwnDoors[K] extends { open(): void } ? K : never }[keyof OwnDoors];

export const openDoor = (ui: Ui, name: Openable): void => enter(ui, name, (door) => door.open());

/** What a window that stands behind a door also is. */
export type Behind<K extends keyof OwnDoors> = OwnDoors[K] & UiWindow;

/** A window that shows on its button how many things wait in it. */
interface Door {
  open(...args: never[]): void;
  dot(): number;
}

interface CourtDoor extends Door {
  /** Where an attack or a replay comes back to. */
  openAttack(): void;
  /** Where a besieged lord mends what was broken. */
  openLayout(): void;
  /** Besieges the own court once more. */
  fullTrial(): void;
  /** Shows a siege as it was. */
  replay(battle: number, title: string): void;
}

interface PvpDoor extends Door {
  /** What he has open there; empty while it is closed. */
  readonly tab: string;
  /** `field:7` leads to the choice of heroes for that battle, `hills:3` to that hill. */
  open(tab?: string, live?: boolean): void;
  /** Shows the war for one of the Sky Keeps. */
  keep(keep: 0 | 1): void;
  /** Shows a battle between alliances. */
  watch(battle: number): void;
  /** Those of his alliance that are being fought, then those to come. */
  fields(): FieldEntry[];
  /** What one of them that is to come is to him, in a few words. */
  about(battle: FieldEntry): string;
  /** The name of the news that the end of the arena fight before him will tell. */
  readonly news: string;
  /** Shows a fight of the arena, or one for a Sky Keep. */
  film(kind: 'arena' | 'keep', fight: number): void;
}

interface FriendsDoor extends Door {
  /** Puts a caravan together for a member of the alliance. */
  caravan(id: number, name: string): void;
}

interface RaceDoor {
  open(): void;
  /** Its place among the events; nothing before the server has told. */
  entry(): EventEntry | undefined;
}

interface GemDoor {
  /** Gems owned; nothing until the server has told. */
  n(): number | null | undefined;
  open(): void;
  /** `arg` is the plot, quest, skin or look; `price` what a build costs to finish, as the player has seen it. */
  ask(item: GemItem, arg?: number, price?: number): void;
  /** Uses of a kind left today: 99 without a limit, 0 without news from the server. */
  left(kind: string): number;
  bag(): Readonly<Record<string, number>>;
  /** Brings one of the player's parties home sooner, or to its goal, by a writ. */
  hurry(march: string): void;
  /** The city has put to use what was bought. */
  used(): void;
}

interface TokenDoor {
  info(): TokenState | null;
  /** Its section of the management window. */
  html(): string;
}

interface ChatDoor {
  chatDot(): number;
  toggleChat(on?: boolean): void;
  /** Private lines with one lord; one may be ready for him. */
  openDm(id: number, name: string, line?: string): void;
  /** Lines that all of his alliance read. */
  openAllies(line?: string): void;
}

/** The alliance. */
interface SocialDoor {
  allyDot(): number;
  allyTag(): string;
  /** Others are in it, too. */
  hasAllies(): boolean;
  openAlly(tab?: string): void;
  /** The card that everybody can read of an alliance. */
  openProfile(id: number): void;
  help(city: string): void;
  join(rally: string): void;
  inAlly(): boolean;
  /** How many of its members have a city in the New Realm. */
  realms(): number;
  /** An alliance that calls for the player, until he answers; `wait`: how long he can't join any yet. */
  callNow(): { id: string; tag: string; name: string; wait: number } | null;
  /** Accepts or declines an alliance that calls. */
  joinCall(alliance: string): void;
  noCall(alliance: string): void;
  /** The Boar Hunt of his alliance: the one that runs, and the next. */
  hunt(): BoarHunt | undefined;
  rnight(): { on?: { wave: number } | null; ok?: boolean; next?: number } | null | undefined;
}

interface AssistDoor {
  can(): boolean;
  ask(world: 0 | 1, plot: number): void;
  /** The answer is still on its way. */
  asking(world: 0 | 1, plot: number): boolean;
  of(world: 0 | 1, plot: number): { n: number } | null | undefined;
}

interface MuralDoor {
  /** Follows the player's settings for the pictures on the walls. */
  show(): void;
  /** What others think of the walls on screen. */
  likes(): MuralLikes | null;
}

export interface WorldDoor {
  open(focus?: MapFocus): void;
  /** To the place where a party for a rally is put together. */
  join(rally: number): void;
}

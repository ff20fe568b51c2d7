import type { CityView } from '../city/city';
import type { BattleRecord } from '../core/types/battlerecord';
import type { City } from '../core/types/city';
import type { News } from '../core/types/news';
import type { RaidBattle } from '../game/defence/raiddefence';
import type { RallyRow } from '../game/orders/war';
import type { CourtViews } from '../modes/court/designer/host';
import type { GameSession } from '../net/session';
import type { FightRecord } from '../windows/battles/show';
import type { ToastAction } from '../windows/uitypes';
import type { GameUi } from './gameui';
import type { Stage } from './stage';

/** Where fights are watched: told in a dialog, on the board of a field battle, or in 3D. */
export interface FightDoor {
  /** What he had open comes back only after the fight that he has asked for, or when that can't be had. */
  awaited<T>(coming: Promise<T>): Promise<T>;
  /** A battle takes the screen, or is on its way there. */
  readonly films: boolean;
  /** Tells a fight blow by blow. The window it was opened from comes back after it, by `back` if it has a way of its own. */
  tell(fight: BattleRecord, back?: () => void): void;
  /** Brings this back once the open dialog, and what it led to, is closed; nothing leaves him where he goes. */
  returnTo(back: (() => void) | null): void;
  /** Plays a battle between lords, seen from that side unless the player fought on the other. */
  board(fight: FightRecord, side: 0 | 1, back?: () => void, brought?: () => string): void;
  /** Offers a fight that may still have to be loaded. */
  watchAction(load: () => Promise<BattleRecord | null | undefined>): ToastAction;
  /** Plays a fight in the city unless something lies over it; settles once it has begun. Its end tells the `news`. */
  showLiveFight(fight: BattleRecord, title: string, news: News): Promise<void>;
  /** A raid on the own city, from the result of the server's event. */
  defence(result: RaidBattle, foe: string, part: string, rally?: readonly RallyRow[]): BattleRecord;
  /**
   * One of the player's own raids; nothing when its report can't be had. `fee` is what his moves have cost, if he knows it before the
   * server.
   */
  report(id: number, fee?: number): Promise<BattleRecord | null>;
}

/**
 * What the parts of the shell share while the city runs. It is made once a page and never torn down: whoever leaves the
 * city starts the page again.
 */
export interface Shell {
  readonly session: GameSession;
  /** The city being watched; null while the player plays his own. */
  readonly watchId: number | null;
  /** The account's name. */
  readonly name: string;
  /** The home city with all that hangs from it: one record for the whole visit. */
  readonly root: City;
  /** The city on screen: the home city or that of the New Realm. */
  readonly shownCity: City;
  /** The city was founded by this visit. */
  readonly fresh: boolean;
  readonly view: CityView;
  readonly ui: GameUi;

  /** Where rooms are shown in place of the city. */
  readonly stage: Stage;
  /** The page is about to go: nothing may be ordered any more. */
  leaving: boolean;
  /** Speaks to the player once a frame; true while he has something to say. Nobody advises a watcher. */
  advise: (() => boolean) | null;
  /** The city has its place on the world map; true until its lord is asked to choose one. */
  placed: boolean;
  /** The world map asks for a place. */
  placingProbe: () => boolean;
  fights: FightDoor | null;
  /** The court in 3D: what is built of it. */
  readonly courtViews: CourtViews;
  /** Opens the replay of a siege of the Stone Court; `unasked` when it starts by itself. */
  courtReplay: ((id: number, title: string, unasked?: boolean) => void) | null;
}

/** Something but the castle stands in the city. */
export const builtSomething = ({ root }: Shell): boolean =>
  root.plots.some(({ type }, plot) => plot > 0 && type !== null);

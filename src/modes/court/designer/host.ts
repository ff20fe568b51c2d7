import type { City } from '../../../core/types/city';
import type { CourtSetup } from '../../../core/types/siege';
import type { CourtFx, CourtKind, CourtState } from '../../../game/court/siege/types';
import type { GivenArgs, OrderOutcome, PlayerOrderName } from '../../../game/orders/commands';
import type { Answered } from '../../../net/calls';
import type { CourtBond, CourtFind, CourtInfo } from '../../../net/records/court';

/** What the court designer needs from the shell, and what the 3D views of the court are to it. */

export interface DesignerHost {
  /** The home city; the court stands in its New Realm. */
  readonly root: City;
  /** Orders something in the New Realm's city: a text is the refusal. */
  exec<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): OrderOutcome<N>;
  /** Server ms. */
  now(): number;
  /** Until then nobody can attack the player's city. */
  shield(): number;
  /** Tells something after the window has closed. */
  toast(text: string): void;
  /** Each is absent until it is built. */
  readonly views: CourtViews;
  readonly net: CourtNet;
}

interface CourtNet {
  info(): Promise<CourtInfo | null>;
  find(wish: { readonly next?: 1; readonly foe?: number }): Promise<Answered<CourtFind>>;
  cancel(): Promise<unknown>;
  bond(how: 'bond' | 'unbond', to: number): Promise<Answered<{ readonly bond: CourtBond }>>;
  /** Asks whether gems are to be spent for a look. */
  buyLook(look: number): void;
}

/** They take over the screen; whoever ends one opens the designer again. */
export interface CourtViews {
  /** A whole siege of the own court. Afterwards `kk.fullTrial()` for another one, or `kk.open()`. */
  trial?: (setup: CourtSetup) => void;
  /** Besieges a rival; afterwards `kk.openAttack()`. */
  attack?: (rival: CourtFind) => void;
  /** Shows a battle; afterwards `kk.openAttack()`. */
  replay?: (id: number, title: string) => void;
  /**
   * The court in 3D, inside the designer's window, until the signal ends it; `closed` runs however it ends, `broken` after a
   * fault. Nothing as long as something else has the screen.
   */
  edit3d?: (state: CourtState, signal: AbortSignal, closed: (broken: boolean) => void) => Promise<CourtEditor | null>;
}

export interface GridSpot {
  /** Cell, and the point within the court. */
  readonly x: number;
  readonly z: number;
  readonly fx: number;
  readonly fz: number;
}

export interface EditorArea {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** The designer drives it; it only shows. */
export interface CourtEditor {
  /** True once the court can be looked at, false when it was left before. */
  readonly ready: Promise<boolean>;
  /** What lies under a point of the page; with `pick` a structure there answers with its origin and its centre. */
  cell(clientX: number, clientY: number, pick: boolean): GridSpot | null;
  rotate(dx: number, dy: number): void;
  pan(dx: number, dy: number): void;
  /** Above 1 moves away. */
  zoomBy(factor: number): void;
  yawBy(angle: number): void;
  home(): void;
  /** Flies around the court, without end. */
  survey(): void;
  /** Where on the page it is seen. */
  area(area: EditorArea): void;
  /** Another court, or the same one changed; `fights` while a battle in it is followed. */
  setState(state: CourtState, fights?: boolean): void;
  /** What the last steps of that battle have shown. */
  effects(fx: readonly CourtFx[]): void;
  overlay(marks: EditOverlay): void;
  leave(): void;
}

/** A thing that is about to be built or moved. */
export interface CourtGhost {
  readonly k: CourtKind;
  readonly x: number;
  readonly z: number;
  readonly ok: boolean;
}

export interface EditOverlay {
  readonly ghost: CourtGhost | null;
  /** Items by their place in the layout, -1 for none: the chosen one, and the one that is being moved. */
  readonly sel: number;
  readonly hide: number;
  /** The ranges of all towers. */
  readonly rings: boolean;
  /** Guard posts: their middle, the building they are in or -1, the guard's number, and whether he is chosen. */
  readonly posts: readonly {
    readonly x: number;
    readonly z: number;
    readonly b: number;
    readonly n: string;
    readonly on: boolean;
  }[];
}

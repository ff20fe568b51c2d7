import type { City } from '../../core/types/city';
import type { Selection } from '../../core/types/selection';
import type { CoachMark } from '../../windows/uitypes';

/** The words that table, engine, probes and bubble of the tutorial share. */

/** What a bubble points at. */
export type StepAnchor =
  | { readonly k: 'none' }
  /** The first of several selectors whose element can be seen. */
  | { readonly k: 'dom'; readonly sel: string | readonly string[] }
  /** A given plot, or an empty one where a kind of building can stand. */
  | { readonly k: 'plot'; readonly id?: number; readonly for?: string }
  | { readonly k: 'hero'; readonly id?: number }
  | { readonly k: 'bld'; readonly type: string }
  | { readonly k: 'mon'; readonly id: number }
  | { readonly k: 'zone'; readonly i: number }
  /** The raid on the city, or the gate where it will come. */
  | { readonly k: 'raid' };

/** `off`: the player can bring it into view; `hid`: something lies over it. */
export type TargetState = 'on' | 'off' | 'hid';

/** In CSS pixels of the window. */
export interface TargetRect {
  x: number;
  y: number;
  w: number;
  h: number;
  state: TargetState;
}

type Gesture = 'tap' | 'drag' | 'pinch' | 'wheel';

export interface StepView {
  /** A new phase is a new bubble. */
  readonly phase: string;
  readonly text: string;
  readonly params?: Readonly<Record<string, string | number>>;
  readonly anchor: StepAnchor;
  readonly gesture?: Gesture;
  /** The player ends the step by a button. */
  readonly ok?: boolean;
  readonly dim?: boolean;
  /** About the world map: its panels are avoided, not the city's. */
  readonly world?: boolean;
  /** The control to highlight. */
  readonly mark?: CoachMark;
  /** Whoever has come this far has learnt it: it ends with what he does next, and never begins anew. */
  readonly learnt?: boolean;
  /** He is to look on: no word of praise lies over that. */
  readonly looksOn?: boolean;
}

/** What a step may know of the game. */
export interface TutorialContext {
  s: City;
  mp: boolean;
  touch: boolean;
  hx: boolean;
  sel: Selection | null;
  /** An empty building plot is selected. */
  emptySel: boolean;
  /** No window hides the city, nobody chooses what to build, and no card of the castle is due: a tip may begin. */
  calm: boolean;
  /** He looks at a boss whom his heroes fight. */
  watches?: boolean;
  /** The first raid is about to come, or fought; and he is there. */
  firstRaid?: boolean;
  atRaid?: boolean;
  /** A raid has ended before his eyes not long ago, and he has read what it has cost: he can be told what that was. */
  fought: boolean;
  /** Open tab of the management window, or empty. */
  left: string;
  /** That window shows where taxes are set. */
  taxes: boolean;
  nav: boolean;
  more: boolean;
  advice: boolean;
  /** The advisor can be called. */
  adv: boolean;
  cam: { x: number; z: number; dist: number; yaw: number };
  placing: boolean;
  /** The world map offers to found the city on the picked site. */
  placeCand: boolean;
  placed: boolean;
  /** What the goal card asks for now, by its key; absent while the card doesn't lead. */
  doing?: string;
}

export interface StepContext extends TutorialContext {
  /** It was on screen, and gone before it was read. */
  begun: boolean;
  /** How far the player has moved the camera since the step began. */
  since: { readonly pan: number; readonly zoom: number; readonly rot: number };
  acts: ReadonlySet<string>;
  /** Phase of the bubble that he has just read; empty before that. */
  was: string;
  seen: (id: string) => boolean;
}

export interface TutorialStep {
  readonly id: string;
  /** Teaches a first move: whoever has done what a later lesson teaches doesn't need it any more. */
  readonly first?: true;
  /** `core`: the numbered course; `tip`: a hint for a later, quiet moment; `now`: one that can't wait for it. */
  readonly kind: 'core' | 'tip' | 'now';
  /** What can't wait takes the word from a hint, but for one about the same: he is being led there already. */
  readonly about?: 'boss';
  when(ctx: StepContext): boolean;
  done(ctx: StepContext): boolean;
  view(ctx: StepContext): StepView | undefined;
}

export interface ShownStep {
  readonly step: TutorialStep;
  readonly view: StepView;
  /** Place among the steps of the course, 0 for a tip. */
  readonly n: number;
  readonly of: number;
}

/** What the engine remembers between visits. */
export interface SeenSteps {
  seen(id: string): boolean;
  mark(id: string): void;
}

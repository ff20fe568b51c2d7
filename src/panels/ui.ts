import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { OfflineReport } from '../core/types/report';
import { morphHtml } from '../net/morph';
import type { WarState } from '../net/records/war';
import type { GivenArgs, GiveOrder, OrderOutcome, PlayerOrderName } from '../rules/commands';
import type { CubeMark } from './cube/away';
import type { Replay } from './fightrecord';
import { cxDescState } from './kit';
import type * as Handles from './uitypes';
import type { AutoDialog, Selection, UiView } from './uitypes';

/**
 * The interface object as panels know it: what is on screen, what the player has picked, and the doors to the windows
 * and the server. A panel is a function that takes it first; its own fields stand here, in its section.
 * `GameUi` in the shell adds the life cycle.
 */
export abstract class Ui {
  /** Written by `layout`, once. */
  side!: HTMLElement;
  selbar!: HTMLElement;
  left!: HTMLElement;
  leftSub!: HTMLElement;
  leftBody!: HTMLElement;
  modal!: HTMLElement;
  modalBox!: HTMLElement;
  menu!: HTMLElement;
  nav!: HTMLElement;
  advice!: HTMLElement;
  alerts!: HTMLElement;
  more!: HTMLElement;
  quest!: HTMLElement;
  banners!: HTMLElement;
  sgSlot!: HTMLElement;
  evSlot!: HTMLElement;
  feed!: HTMLElement;
  hallCard!: HTMLElement;
  toasts!: HTMLElement;
  mapSlot!: HTMLElement;
  pxEl!: HTMLElement;
  keysEl!: HTMLElement;

  /** The home city; the shown one may be that of the New Realm. */
  home: City;
  /** The markup last written into an element; without an entry the next `set` writes anew. */
  readonly cache = new Map<Element, string>();
  /** Everything is drawn anew at the next update. */
  dirty = true;
  /** Where the last press began. */
  downTarget: Element | null = null;
  /** The finger is still down. */
  pressed = false;

  // Who plays
  mp = true;
  /** Name of the lord whose city is watched. */
  watching: string | null = null;
  account = '';
  speed = 1;

  // Dialogs
  /** The session has ended: its dialog stays. */
  halted = false;
  pxModal: AutoDialog | null = null;
  autoModal: AutoDialog | null = null;
  /** Dialogs that open by themselves, one after the other. */
  autoQ: AutoDialog[] = [];
  queued: (() => void)[] = [];

  // Management window
  leftOpen = false;
  tab: Handles.LeftTab = 'manage';
  mtab = 'main';
  mbld = '';
  manageStatic = false;
  wBoardOn = false;
  wBoard: unknown = null;
  /** Item of the wallet that waits for its second press. */
  tokArm = '';
  zrCity = 0;
  zrTab = 0;
  /** Heroes ticked for a zone of one of the two cities, while their list is open. */
  zrSel: { w: number; zone: number; ids: number[] } | null = null;

  // Heroes tab
  heroPick = -1;
  sortKey: Handles.HeroSort = 'level';
  heroOrder: number[] = [];
  heroResort = true;
  heroQ = '';
  heroesHtml = '';
  heroesSel = '';
  heroRowsAt = 0;
  heroDetAt = 0;
  heroDetId = -1;

  // Selection panel and bar
  sideFull = false;
  sideDesc = false;
  /** Plots whose next press tears down, gives up or moves; -1 for none. */
  demolishArm = -1;
  cancelArm = -1;
  moveFrom = -1;
  /** What the advisor wants built, and where. */
  advRec: { plot: number; type: string } | null = null;
  laterOpen = false;
  kupOn = false;
  kupHide = false;
  kupFrom: CubeMark | undefined = undefined;
  /** The tallest towers of all cities, as the server told. */
  kupTop: unknown = null;

  // Missions
  misSel: { id: number; sel: number[] } | null = null;
  /** Heroes picked for a new party, its leader first, and the classes that the list shows. */
  ptSel: { ids: number[]; cls: string[] } = { ids: [], cls: [] };

  // While away, and the note that the city works on
  offRep: OfflineReport | null = null;
  offOn = false;
  offAsk: OfflineReport | null = null;
  offPromise: OfflineReport | null = null;
  backSent: OfflineReport | null = null;
  promiseT = -1;

  // Daily rewards
  dailyOpen = false;
  dailyTab = '';
  dailyT = 0;
  dailyHtml = '';
  calPick = -1;
  wheelRot = 0;
  spinning = false;

  // Speed-up and bag
  speedFor = -1;
  speedFree = false;
  bagOn = false;
  bagT = 0;
  bagHtml = '';
  bagPick: '' | 'tome' | 'chest' | 'march' = '';

  // Events
  eventsOpen = false;
  evT = 0;
  evHtml = '';
  evSel = '';

  // Collection and appearance
  colTab = '';
  colWorld = 0;
  colBeast = '';
  cosTab = '';
  /** Material whose sources are shown. */
  mechMat = '';

  // Guide
  guidePage = -1;
  /** The lord is new and wants to be led. */
  guideFirst = false;

  // Replay of a fight
  replay: Replay | null = null;

  // Goal card, notes and cards
  coachOn: Handles.CoachMark = '';
  tutorTalk = false;

  /** What the server says of marches, raids and reports. */
  war: WarState | null = null;
  siege: Handles.SiegeView | null = null;
  /** A note about the connection, the first of the banners. */
  netNote = '';

  // Windows and services that the shell wires up; absent where they don't belong, as while watching
  kk?: Handles.Door;
  pvp?: Handles.Door & { open(tab?: string, flag?: boolean): void };
  race?: { open(): void; card(card: unknown): unknown };
  friends?: Handles.Door;
  xfer?: Handles.Door;
  gems?: Handles.GemDoor;
  tok?: Handles.TokenDoor;
  social?: Handles.SocialDoor;
  assist?: Handles.AssistDoor;
  mural?: Handles.MuralDoor;
  ax?: { open(): void };
  kup?: { watch?(demo?: boolean): void; top?(): Promise<unknown> };
  keepTour?: () => void;
  cityTour?: () => void;
  resimTour?: () => void;
  tzWatch?: (run: number) => void;
  tzTour?: (dungeon: number) => void;
  keepLive?: (keep: number, info?: unknown) => void;
  skyMap: { close(): void } | null = null;
  skyOthers?: () => Promise<unknown>;
  skyBoss?: () => Promise<unknown>;
  skyKeeps?: () => Promise<unknown>;
  notifySettings?: () => Handles.NotifySettings;

  // What buttons set off outside the interface
  onCity?: (city: 0 | 1) => void;
  onWorld?: (focus?: Handles.MapFocus) => void;
  onHome?: () => void;
  onSave?: () => void;
  /** Settles once the server has everything. */
  onFlush?: () => Promise<unknown>;
  /** A setting that the view or the sound follows has changed. */
  onSettings?: () => void;
  onAge?: () => string | null | undefined;
  onMainMenu?: () => void;
  onRanks?: () => void;
  onWonderRank?: () => Promise<unknown>;
  onMoonRank?: () => void;
  onTutRestart?: () => void;
  onIntro?: () => void;
  onLogout?: () => void;
  onMyData?: () => Promise<string | null>;
  onPass?: (old: string, fresh: string) => Promise<string | null>;
  onDeleteAccount?: (typed: string) => Promise<string | null>;
  onReports?: () => void;
  onWarPlan?: () => void;
  onReport?: (id: string) => void;
  onScoutRaid?: (city: string) => void;
  onRivals?: () => void;
  onNeigh?: () => void;
  onWatchFight?: () => void;
  onTactic?: (march: string, side: string, tactic: string) => void;
  onTacticDef?: (side: string, tactic: string) => void;
  /** A panel has risen over the city. */
  onPanelUp?: () => void;
  onLookGate?: () => void;
  onMovesDef?: (moves?: string[]) => void;
  onRevenge?: (city: string) => void;
  onKeepTab?: () => void;
  onLike?: () => void;
  onHurry?: (march: unknown) => void;
  onModalClose?: () => void;
  /** A dialog took the place of the tutorial's welcome card, or it was closed. */
  onWelcomeEnd?: (replaced: boolean) => void;

  /** Runs a command on the home city (0) or that of the New Realm (1); nothing is success, a text the refusal. */
  exec: GiveOrder = () => null;
  /** Milliseconds of the server's clock. */
  serverNow: () => number = () => Date.now();
  /** An alliance that calls for the player, until he answers. */
  callNow: () => { id: string; tag: string; name: string } | null = () => null;
  /** Reports a usage event. */
  track: (name: string, fields?: Readonly<Record<string, unknown>>) => void = () => {};

  constructor(
    readonly root: HTMLElement,
    /** The city on screen: shared with session and view, never copied. */
    readonly s: City,
    readonly view: UiView,
  ) {
    this.home = s;
  }

  abstract toast(text: string, kind?: Handles.ToastKind, action?: Handles.ToastAction): void;
  abstract act(name: string, value?: string, element?: Element): void;
  abstract select(selection: Selection | null, focus?: boolean): void;
  abstract noteEvents(events: readonly ViewEvent[]): void;

  /** 0 while the home city is shown, 1 for the city of the New Realm. */
  get w(): 0 | 1 {
    return this.s.world === 1 ? 1 : 0;
  }

  /** Explanations of the card layout are shown. */
  get cxOn(): boolean {
    return cxDescState.on;
  }
  set cxOn(on: boolean) {
    cxDescState.on = on;
  }

  get modalOpen(): boolean {
    return this.modal.classList.contains('show');
  }

  get hasSel(): boolean {
    return this.view.selected !== null;
  }

  /**
   * Writes markup into an element, if it differs from the last one. What lies under the finger isn't refreshed: a button
   * that changed between press and release would never hear of its click, or take another one's.
   */
  set(element: Element, markup: string): void {
    const shown = this.cache.get(element);
    if (shown === markup || (shown !== undefined && this.pressed && element.contains(this.downTarget))) return;
    this.cache.set(element, markup);
    morphHtml(element, markup);
  }

  /** Runs a command on the shown city. */
  cmd<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): OrderOutcome<N> {
    const result = this.exec(this.w, name, ...args);
    this.dirty = true;
    return result;
  }

  /** Runs a command and shows why it was refused; true when it went through. */
  order<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): boolean {
    const refusal = this.cmd(name, ...args);
    if (typeof refusal !== 'string') return true;
    this.toast(refusal, 'err');
    return false;
  }

  /** Runs it once nothing lies over the city. */
  later(step: () => void): void {
    this.queued.push(step);
  }

  markDirty(): void {
    this.dirty = true;
  }

  /** Forgets which page of the guide is open. */
  guideEnd(): void {
    this.guidePage = -1;
  }

  /** Keeps how to redraw the open screen, for the moment the player switches its layout. */
  pxSet(key: string, redraw: () => void, boxClass = ''): void {
    if (boxClass) this.modalBox.classList.add(boxClass);
    this.pxModal = { k: key, re: redraw };
  }
}

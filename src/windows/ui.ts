import type { BattleRecord } from '../core/types/battlerecord';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { Gain, Told } from '../core/types/news';
import type { Selection } from '../core/types/selection';
import { newDesk, noteHeard, putDown } from '../game/news/desk';
import { spokenNews } from '../game/news/spokennews';
import type { GivenArgs, GiveOrder, OrderOutcome, PlayerOrderName } from '../game/orders/commands';
import type { WarState } from '../net/records/war';
import type { Button } from './action';
import { type Agenda, agendaOf } from './advice/agenda';
import { cxDescState } from './kit/kit';
import { morphHtml } from './kit/morph';
import { outcomeText } from './outcomes';
import { unpaid } from './press';
import { dialogPlace, entered } from './stepback';
import type * as Handles from './uitypes';
import type { AutoDialog, UiView, UiWindow } from './uitypes';
import { addWindows, type Windows } from './windows';

/**
 * The interface object as panels know it: what all of them share. A panel is a function that takes it first; what a window
 * keeps for itself stands in the window, under `windows`. `GameUi` in the shell adds the life cycle.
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

  /** All windows by their names; `windows.ts` fills it. */
  readonly windows = {} as Windows;
  tellComplete = (): void => {};
  /** Settles once the windows stand that come after the first picture. */
  readonly complete = new Promise<void>((settle) => {
    this.tellComplete = settle;
  });
  /** What the buttons of the windows do. */
  readonly actions = new Map<string, Button>();
  /** Windows that follow the time. */
  readonly clocked: UiWindow[] = [];

  /** The home city; the shown one may be that of the New Realm. */
  home: City;
  /** The markup last written into an element; without an entry the next `set` writes anew. */
  cache = new WeakMap<Element, string>();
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
  /** The session has ended, or the picture is lost: only the last word on it can still be answered. */
  halted = false;
  pxModal: AutoDialog | null = null;
  /** The one that has opened by itself. */
  autoModal: AutoDialog | null = null;
  /** What the lord has yet to be told. */
  desk = newDesk();
  /** What he has asked for, until nothing lies over the city. */
  queued: (() => void)[] = [];

  // Management window
  leftOpen = false;
  tab: Handles.LeftTab = 'manage';

  /** Plot whose building moves to the one that is picked next; -1 for none. */
  moveFrom = -1;

  // Goal card, notes and cards
  coachOn: Handles.CoachMark = '';
  tutorTalk = false;

  /** What the server says of marches, raids and reports. */
  war: WarState | null = null;
  siege: Handles.SiegeView | null = null;
  /** A note about the connection, the first of the banners. */
  netNote = '';

  notifySettings?: () => Handles.NotifySettings;

  // What buttons set off outside the interface
  /** `event`: it is there that he wants to go. */
  onCity?: (city: 0 | 1, event?: string) => void;
  /** `onward`: the button that he presses there at once, as on a card of news. */
  onHome?: (onward?: string) => void;
  onSave?: () => void;
  /** Settles once the server has everything. */
  onFlush?: () => Promise<unknown>;
  /** A setting that the view or the sound follows has changed. */
  onSettings?: () => void;
  onAge?: () => string | null | undefined;
  onMainMenu?: () => void;
  onWonderRank?: () => Promise<unknown>;
  onTutRestart?: () => void;
  onIntro?: () => void;
  /** Shows a fight in 3D. */
  onWatchFight?: (record: BattleRecord) => void;
  /** A panel has risen over the city, or given way to it. */
  onPanelUp?: () => void;
  onLookGate?: () => void;
  onKeepTab?: () => void;
  onLike?: () => void;
  onModalClose?: () => void;
  /** A map and other windows lie over a dialog: they make room for the next one, and come back after it. */
  onAside?: () => void;
  /** A dialog took the place of the tutorial's welcome card, or it was closed. */
  onWelcomeEnd?: (replaced: boolean) => void;

  /** Gives an order to the home city (0) or that of the New Realm (1); nothing is success, a text the refusal. */
  exec: GiveOrder = () => null;
  /** Milliseconds of the server's clock. */
  serverNow: () => number = () => Date.now();
  /** Reports a usage event. */
  track: (name: string, fields?: Readonly<Record<string, unknown>>) => void = () => {};

  constructor(
    readonly root: HTMLElement,
    /** The city on screen: shared with session and view, never copied. */
    readonly s: City,
    readonly view: UiView,
  ) {
    this.home = s;
    addWindows(this);
  }

  /** `gains` are what the text speaks of: they are seen one by one. */
  abstract toast(text: string, kind?: Handles.ToastKind, action?: Handles.ToastAction, gains?: readonly Gain[]): void;
  /** Puts news on the lord's desk: when and how he is told isn't for the teller to say. False when he knows it already. */
  tell(news: Told): boolean {
    return putDown(this.desk, spokenNews(news), this.serverNow());
  }

  /** He has it before his eyes, or has seen it for himself. */
  heard(k: string): void {
    noteHeard(this.desk, k, this.serverNow());
  }

  /** A calm that lasts: nothing would be interrupted, nor what he has just ordered. */
  abstract atPeace(): boolean;
  abstract act(name: string, value?: string, element?: Element): void;
  abstract select(selection: Selection | null, focus?: boolean): void;
  abstract noteEvents(events: readonly ViewEvent[]): void;

  /** What there is to do in the shown city. */
  agenda(): Agenda {
    return agendaOf(this.s);
  }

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

  /** Gives the shown city an order. */
  cmd<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): OrderOutcome<N> {
    const result = this.exec(this.w, name, ...args);
    this.markDirty();
    return result;
  }

  /** Gives the shown city an order and tells its lord what came of it; true when it went through. */
  order<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): boolean {
    return this.#orderIn(this.s, this.w, name, ...args);
  }

  /** The same for what only the home city has, whichever city is shown. */
  orderHome<N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>): boolean {
    return this.#orderIn(this.home, 0, name, ...args);
  }

  #orderIn<N extends PlayerOrderName>(city: City, w: 0 | 1, name: N, ...args: GivenArgs<N>): boolean {
    // A building that waits for its new site stays when something else is ordered.
    this.moveFrom = -1;
    const before = city.treasury;
    const refusal = this.exec(w, name, ...args);
    this.markDirty();
    if (typeof refusal === 'string') {
      if (refusal) unpaid();
      this.toast(refusal, 'err');
      return false;
    }
    const news = outcomeText(name, { city, args: args[0] ?? {}, gold: city.treasury - before });
    if (news) this.toast(news, 'ok');
    return true;
  }

  /** Runs it once nothing lies over the city. */
  later(step: () => void): void {
    this.queued.push(step);
  }

  /** What is on screen is drawn anew in the next frame. */
  markDirty(): void {
    this.dirty = true;
  }

  /**
   * Keeps how to redraw the open screen, for the moment the player switches its layout; `open` shows it again to whoever comes back
   * to it.
   */
  pxSet(key: string, redraw: () => void, boxClass = '', open?: () => void): void {
    if (boxClass) this.modalBox.classList.add(boxClass);
    this.pxModal = { k: key, re: redraw, ...(open && { open }) };
    entered(dialogPlace(this));
  }
}

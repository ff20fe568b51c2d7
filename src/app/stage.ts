import type { GameHost, Room, RoomHost, Soundscape } from '../art/drawing/room';
import { updateAmbience } from '../art/sound/ambience';
import { playCue, setListener } from '../art/sound/mixer';
import { setMusicMood } from '../art/sound/music';
import { heroPalette } from '../core/formulas/cosmrules';
import { loadLaterTexts, t } from '../core/i18n';
import { setQuiet } from '../settings/pacer';
import { inTime, ROOM_MS } from '../settings/patience';
import { closeModal, dismissModal, openModal } from '../windows/dialogs/frame';
import { stepInside } from '../windows/press';
import { entered, fromNowhere, leftBehind, type Place, placeIn, showAgain } from '../windows/stepback';
import { openWindows } from '../windows/window';
import type { Shell } from './context';
import { contain } from './errors';
import { isLocked } from './hud/escape';
import { leaveCity } from './leave';
import { noteScreen, takeScreen } from './lentscreen';

/**
 * The one stage for all rooms. It loads a room, gives it screen, frames, size and keys, and gives the city its screen back,
 * whatever happens. A door says what to load and which room to make of it.
 */

/** How a door wants a room to be opened. */
export interface Wish {
  /** The server has begun it already: it opens wherever the player has gone meanwhile. */
  readonly begun?: true;
  /** Nobody has asked for it: it comes where nothing else does, and gives way to whatever the player wants. */
  readonly unasked?: boolean;
  /** Milliseconds after which it is given up. */
  readonly patience?: number;
  /** Key of the text that tells of a fault. */
  readonly trouble?: string;
  /** It can't be shown: leads the player back to where he asked for it. */
  otherwise?(): void;
  /** Ends when the player no longer wants it: he is free at once, whatever still loads. */
  readonly signal?: AbortSignal;
}

/** The way to a room whose files still load. */
interface Way {
  readonly wish: Wish;
  /** What lay over the city as the player set out. */
  readonly before: readonly unknown[];
  /** When he did. */
  readonly at: number;
  /** Whoever waits at its end needn't any longer. */
  end(): void;
}

interface Visit {
  readonly off: AbortController;
  readonly trouble: string;
  readonly giveBack: () => void;
  room: Room | null;
}

const TROUBLE = 'shell.noView';
/** A room whose files hang on a dead connection is given up after so long; the server's own gets more time. */
const PATIENCE_MS = { own: ROOM_MS, begun: 120_000 } as const;
/** After so long whoever asks for another one gets that instead. */
const SLOW_MS = 1500;
const NIGHT = 0.2;

function hearPlace(dt: number, { amb, day, mood, x, z, dist, yaw }: Soundscape): void {
  setListener(x, z, dist, yaw);
  updateAmbience(dt, day, 0, { key: amb, w: amb ? 1 : 0 });
  setMusicMood(mood, day < NIGHT, true);
}

function attempt(step: () => void): void {
  try {
    step();
  } catch (error) {
    contain(error);
  }
}

export class Stage {
  /** Whichever room it is: one that he has left is gone. */
  private readonly place: Place;
  /** What the game offers to whatever is loaded on demand. */
  readonly game: GameHost;
  private visit: Visit | null = null;
  private way: Way | null = null;
  /** Windows asked for so far: only the last of them opens, and once, however often its button was pressed. */
  private asked = 0;
  /** Views in a row that could not be had. */
  private missed = 0;
  /** The room has said in this frame what it sounds like. */
  private heard = false;

  constructor(private readonly shell: Pick<Shell, 'view' | 'ui' | 'root' | 'shownCity'>) {
    const { view, ui, root, shownCity } = shell;
    const isOpen = (): boolean => this.visit !== null;
    this.place = {
      name: 'room',
      get isOpen() {
        return isOpen();
      },
    };
    this.game = {
      renderer: view.renderer,
      root: () => root,
      mp: true,
      sfx: playCue,
      audio: {
        frame: (dt, place) => {
          this.heard = true;
          hearPlace(dt, place);
        },
      },
      openModal(html) {
        openModal(ui, html);
        return ui.modalBox;
      },
      closeModal: () => closeModal(ui),
      modalOpen: () => ui.modalOpen,
      toast: (text) => ui.toast(text),
      track: (event, fields) => ui.track(event, fields),
      pal: () => heroPalette(shownCity.cosm).pal,
      quiet: setQuiet,
    };
  }

  /** The room that has the screen. */
  get room(): Room | null {
    return this.visit?.room ?? null;
  }

  /** Nobody is in a room, or on his way to one, and the city listens to its lord. */
  get free(): boolean {
    return !this.visit && !this.way && !this.shell.view.inputLocked;
  }

  /** What the server has begun waits for nothing else; a second press on the same button opens no second room. */
  private opensTo({ begun, unasked }: Wish): boolean {
    const { visit, way, shell } = this;
    if (visit || way?.wish.begun) return false;
    if (begun) return true;
    if (shell.view.inputLocked) return false;
    return !way || (!unasked && (way.wish.unasked || performance.now() - way.at >= SLOW_MS));
  }

  // Opening

  /** Opens a room, unless there is one, or somebody waits for another. */
  async open<T extends object, R extends Room>(
    load: () => Promise<T | null>,
    make: (loaded: T, host: RoomHost) => R | null,
    wish: Wish = {},
  ): Promise<R | null> {
    const loaded = await this.load(load, wish);
    if (!loaded) return null;
    let made: R | null = null;
    this.show((host) => {
      made = make(loaded, host);
      return made;
    }, wish.trouble);
    // A room that fails after it was made leads the player back itself.
    if (!made) wish.otherwise?.();
    return made;
  }

  /** Loads what leads to a room. Nothing when it can't be had, and when the player has gone elsewhere meanwhile. */
  async load<T extends object>(load: () => Promise<T | null>, wish: Wish = {}): Promise<T | null> {
    const { patience = PATIENCE_MS[wish.begun ? 'begun' : 'own'], trouble = TROUBLE, otherwise, signal } = wish;
    if (!this.opensTo(wish)) {
      if (this.way?.wish.begun && !wish.unasked) this.shell.ui.toast(t('shell.onWay'));
      otherwise?.();
      return null;
    }
    let end = (): void => {};
    const ended = new Promise<null>((done) => {
      end = () => done(null);
    });
    const way: Way = { wish, before: this.around(), at: performance.now(), end };
    this.setOut(way);
    if (wish.unasked) fromNowhere();
    entered(this.place);
    signal?.addEventListener('abort', () => this.way === way && this.setOut(null));
    let loaded: T | null = null;
    try {
      loaded = await inTime(Promise.race([loadLaterTexts().then(load), ended]), patience);
    } catch (error) {
      if (this.way === way) this.tell(error, trouble);
    }
    if (this.way !== way) return null;
    this.setOut(null);
    if (this.hasStrayed(way)) return null;
    if (!loaded) otherwise?.();
    return loaded;
  }

  /**
   * Loads a window that opens over the city, whatever else is on its way; not over a room that has opened meanwhile. Tells
   * whether it is open.
   */
  async fetch<T>(coming: Promise<T>, open: (loaded: T) => void, trouble = TROUBLE): Promise<boolean> {
    const { visit } = this;
    const turn = ++this.asked;
    try {
      const window = inTime(coming, ROOM_MS);
      // What he has pressed opens, and not a reward in its place.
      this.shell.ui.hold(window);
      const loaded = await window;
      if (this.asked !== turn || (this.visit && this.visit !== visit)) return false;
      open(loaded);
      this.missed = 0;
      return true;
    } catch (error) {
      if (this.asked === turn) this.tell(error, trouble);
      return false;
    }
  }

  /** No dialog opens by itself while a room is on its way. */
  private setOut(way: Way | null): void {
    this.way?.end();
    this.way = way;
    document.body.classList.toggle('to-room', way !== null);
  }

  /** The player has gone elsewhere since; what the server has begun comes all the same. */
  private hasStrayed({ wish, before }: Way): boolean {
    return !wish.begun && this.around().some((thing) => !before.includes(thing));
  }

  /** All that lies over the city, or has taken its place. */
  private around(): unknown[] {
    const { ui, view } = this.shell;
    const dialog = ui.modalOpen && ui.modalBox.firstElementChild;
    const places = [this.visit, dialog, ui.leftOpen && ui.left, view.inLair, view.inputLocked && view];
    return [...openWindows(), ...places].filter(Boolean);
  }

  /** Puts a room on the stage, in place of the one before; nothing when there is none to show, or it failed at once. */
  show<R extends Room>(make: (host: RoomHost) => R | null, trouble = TROUBLE): R | null {
    this.end(false);
    const { shell } = this;
    const visit: Visit = { off: new AbortController(), trouble, giveBack: noteScreen(shell), room: null };
    const { signal } = visit.off;
    const host: RoomHost = {
      ...this.game,
      signal,
      leave: () => !signal.aborted && this.goBack(),
      fail: (error) => !signal.aborted && this.fail(error),
    };
    this.visit = visit;
    try {
      const room = make(host);
      visit.room = room;
      // A dialog that opens there by itself leads back to the room.
      showAgain(this.place);
      if (room) this.enter(room, host);
      else this.visit = null;
      return room;
    } catch (error) {
      this.fail(error);
      return null;
    }
  }

  private enter(room: Room, { signal, leave, fail }: RoomHost): void {
    const { el, within = false } = room;
    this.missed = 0;
    takeScreen(this.shell, within);
    document.body.append(el);
    placeIn(el, () => this.place);
    el.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
    const press = ({ target }: Event): void => {
      if (target instanceof Element && target.closest('[data-leave]')) leave();
    };
    el.addEventListener('click', press, { signal });
    addEventListener('resize', () => room.resize?.(), { signal });
    if (!within) addEventListener('keydown', (event) => this.key(event), { signal, capture: true });
    room.resize?.();
    room.start?.()?.catch(fail);
  }

  // While it is open

  /** Draws the room in place of the city. */
  frame(dt: number): void {
    this.heard = false;
    try {
      this.shell.view.heldDraw(() => this.room?.frame(dt));
    } catch (error) {
      this.fail(error);
    }
    // The music of what the player has left doesn't go on.
    if (!this.heard) setMusicMood(null, false);
  }

  /** Escape, as which Back arrives too, goes one step back: out of a dialog, inside the room, then out of it. */
  private key(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const { ui } = this.shell;
    // A key that is held down takes one step.
    if (event.repeat) return;
    if (!ui.modalOpen) {
      if (!this.room?.back?.()) this.goBack();
    } else if (!isLocked(ui) && !stepInside(ui.modalBox)) dismissModal(ui);
  }

  // The end of it

  /** Another view needs the screen. */
  leave(): void {
    this.end(false);
  }

  /** He leaves it himself; some rooms know better where that leads. */
  private goBack(): void {
    // A view inside a window ends with it, too: that has a way back of its own.
    const within = this.room?.within === true;
    this.end(false);
    if (!within && this.free && !this.around().length) leftBehind(this.place);
  }

  private fail(error: unknown): void {
    const trouble = this.visit?.trouble ?? TROUBLE;
    this.end(true);
    this.tell(error, trouble);
  }

  private tell(error: unknown, trouble: string): void {
    contain(error);
    // Some browsers never ask again for a file that has failed once: only a new page does.
    const anew = { label: t('net.errReload'), run: () => void leaveCity(this.shell.ui, () => location.reload()) };
    this.shell.ui.toast(t(trouble), 'err', ...(++this.missed > 1 && navigator.onLine ? [anew] : []));
  }

  private end(broken: boolean): void {
    const { visit } = this;
    if (!visit) return;
    const { off, giveBack, room } = visit;
    this.visit = null;
    off.abort();
    attempt(giveBack);
    room?.el.remove();
    attempt(() => room?.close());
    attempt(() => room?.left?.(broken));
  }
}

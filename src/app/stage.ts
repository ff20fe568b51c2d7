import type { GameHost, Room, RoomHost, Soundscape } from '../art/drawing/room';
import { updateAmbience } from '../art/sound/ambience';
import { playCue, setListener } from '../art/sound/mixer';
import { setMusicMood } from '../art/sound/music';
import { heroPalette } from '../core/formulas/cosmrules';
import { loadLaterTexts, t } from '../core/i18n';
import { setQuiet } from '../settings/pacer';
import { inTime, ROOM_MS } from '../settings/patience';
import { closeModal, openModal } from '../windows/dialogs/frame';
import { openWindows } from '../windows/window';
import type { Shell } from './context';
import { contain } from './errors';
import { noteScreen, takeScreen } from './lentscreen';

/**
 * The one stage for all rooms. It loads a room, gives it screen, frames, size and keys, and gives the city its screen back,
 * whatever happens. A door says what to load and which room to make of it.
 */

/** How a door wants a room to be opened. */
export interface Wish {
  /** The server has begun it already: it opens wherever the player has gone meanwhile. */
  readonly begun?: true;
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
  readonly begun: boolean;
  /** What lay over the city as the player set out. */
  readonly before: readonly unknown[];
  /** When he did. */
  readonly at: number;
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
  /** What the game offers to whatever is loaded on demand. */
  readonly game: GameHost;
  private visit: Visit | null = null;
  private way: Way | null = null;

  constructor(private readonly shell: Pick<Shell, 'view' | 'ui' | 'root' | 'shownCity'>) {
    const { view, ui, root, shownCity } = shell;
    this.game = {
      renderer: view.renderer,
      root: () => root,
      mp: true,
      sfx: playCue,
      audio: { frame: hearPlace },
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

  /** Nobody is in a room, or still waits for one. */
  get free(): boolean {
    const { way } = this;
    const waits = way !== null && (way.begun || performance.now() - way.at < SLOW_MS);
    return !this.visit && !waits;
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
    const {
      begun = false,
      patience = PATIENCE_MS[begun ? 'begun' : 'own'],
      trouble = TROUBLE,
      otherwise,
      signal,
    } = wish;
    if (!this.free || (this.shell.view.inputLocked && !begun)) {
      if (this.way?.begun) this.shell.ui.toast(t('shell.onWay'));
      otherwise?.();
      return null;
    }
    const way: Way = { begun, before: this.around(), at: performance.now() };
    const isOn = (): boolean => this.way === way && !signal?.aborted;
    this.setOut(way);
    signal?.addEventListener('abort', () => this.way === way && this.setOut(null));
    let loaded: T | null = null;
    try {
      loaded = await inTime(loadLaterTexts().then(load), patience);
    } catch (error) {
      if (isOn()) this.tell(error, trouble);
    }
    if (!isOn()) return null;
    this.setOut(null);
    if (this.hasStrayed(way)) return null;
    if (!loaded) otherwise?.();
    return loaded;
  }

  /** Loads a window that opens over the city, whatever else is on its way; not over a room that has opened meanwhile. */
  async fetch<T>(coming: Promise<T>, trouble = TROUBLE): Promise<T | null> {
    const { visit } = this;
    try {
      const loaded = await inTime(coming, ROOM_MS);
      return this.visit === visit ? loaded : null;
    } catch (error) {
      this.tell(error, trouble);
      return null;
    }
  }

  /** No dialog opens by itself while a room is on its way. */
  private setOut(way: Way | null): void {
    this.way = way;
    document.body.classList.toggle('to-room', way !== null);
  }

  /** The player has gone elsewhere since; what the server has begun comes all the same. */
  private hasStrayed({ begun, before }: Way): boolean {
    return !begun && this.around().some((thing) => !before.includes(thing));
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
      leave: () => !signal.aborted && this.end(false),
      fail: (error) => !signal.aborted && this.fail(error),
    };
    this.visit = visit;
    try {
      const room = make(host);
      visit.room = room;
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
    takeScreen(this.shell, within);
    document.body.append(el);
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
    try {
      this.shell.view.heldDraw(() => this.room?.frame(dt));
    } catch (error) {
      this.fail(error);
    }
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
      if (!this.room?.back?.()) this.leave();
    } else if (!ui.halted) closeModal(ui);
  }

  // The end of it

  leave(): void {
    this.end(false);
  }

  private fail(error: unknown): void {
    const trouble = this.visit?.trouble ?? TROUBLE;
    this.end(true);
    this.tell(error, trouble);
  }

  private tell(error: unknown, trouble: string): void {
    contain(error);
    this.shell.ui.toast(t(trouble), 'err');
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

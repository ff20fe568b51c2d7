import type { GameHost, Room, RoomHost, Soundscape } from '../art/drawing/room';
import { updateAmbience } from '../art/sound/ambience';
import { playCue, setListener } from '../art/sound/mixer';
import { setMusicMood } from '../art/sound/music';
import { heroPalette } from '../core/formulas/cosmrules';
import { loadLaterTexts, t } from '../core/i18n';
import { setQuiet } from '../settings/pacer';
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
  /** Key of the text that tells of a fault. */
  readonly trouble?: string;
  /** It can't be shown: leads the player back to where he asked for it. */
  otherwise?(): void;
}

interface Visit {
  readonly off: AbortController;
  readonly trouble: string;
  readonly giveBack: () => void;
  room: Room | null;
}

const TROUBLE = 'shell.noView';
/** A room whose files hang on a dead connection is given up after so long; the server's own gets more time. */
const PATIENCE_MS = { own: 45_000, begun: 120_000 } as const;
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

async function inTime<T>(load: () => Promise<T>, ms: number): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, fail) => {
    timer = setTimeout(() => fail(new Error('A room took too long to load.')), ms);
  });
  try {
    return await Promise.race([load(), late]);
  } finally {
    clearTimeout(timer);
  }
}

export class Stage {
  /** What the game offers to whatever is loaded on demand. */
  readonly game: GameHost;
  private visit: Visit | null = null;
  private loading = false;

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

  /** Nobody is in a room, or on his way to one. */
  get free(): boolean {
    return !this.visit && !this.loading;
  }

  // Opening

  /** Opens a room, unless there is one, or another one is being loaded. */
  async open<T extends object>(
    load: () => Promise<T | null>,
    make: (loaded: T, host: RoomHost) => Room | null,
    wish: Wish = {},
  ): Promise<void> {
    const loaded = await this.load(load, wish);
    if (!loaded) return;
    let made: Room | null = null;
    this.show((host) => {
      made = make(loaded, host);
      return made;
    }, wish.trouble);
    // A room that fails after it was made leads the player back itself.
    if (!made) wish.otherwise?.();
  }

  /** Loads what leads to a room. Nothing when it can't be had, and when the player has gone elsewhere meanwhile. */
  async load<T extends object>(load: () => Promise<T | null>, wish: Wish = {}): Promise<T | null> {
    const { begun = false, trouble = TROUBLE, otherwise } = wish;
    if (!this.free || (this.shell.view.inputLocked && !begun)) {
      otherwise?.();
      return null;
    }
    const before = this.around();
    let loaded: T | null = null;
    this.expect(true);
    try {
      loaded = await inTime(() => loadLaterTexts().then(load), begun ? PATIENCE_MS.begun : PATIENCE_MS.own);
    } catch (error) {
      this.tell(error, trouble);
    } finally {
      this.expect(false);
    }
    if (!begun && this.around().some((thing) => !before.includes(thing))) return null;
    if (!loaded) otherwise?.();
    return loaded;
  }

  /** No dialog opens by itself while a room is on its way. */
  private expect(on: boolean): void {
    this.loading = on;
    document.body.classList.toggle('to-room', on);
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

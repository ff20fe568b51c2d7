import '../../styles/mural.css';
import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import {
  decodeFace,
  encodeFace,
  faceKey,
  isEmptyFace,
  isMuralFrame,
  MURAL_PANELS,
  type MuralFrame,
  openPanels,
  type SavedFace,
} from '../../core/mural';
import type { MuralUnlocks } from '../../game/online/muralunlocks';
import { readDraft, writeDraft } from '../../net/drafts';
import { facesToMap, type MuralStore } from '../../net/murals';
import { morphHtml } from '../kit/morph';
import { onPress, PRICE_READ_MS } from '../press';
import { muralAction } from './actions';
import type { Cell } from './brush';
import { Easel } from './easel';
import { type MuralFace, pictureOf, remember, takeUp, takeUpAgain } from './face';
import { optionsHtml, paletteHtml, toolsHtml, topHtml } from './html';
import { ghostOf, handOf, type MuralTool, paintable, type Stroke } from './tools';

/** The desk at which a lord paints his city wall. It stands below the wall, which shows every stroke at once. */

export interface MuralHost {
  readonly wall: {
    /** Hangs a picture; the one that is being painted is marked by `guide`. */
    setFace(key: number, cells: Uint8Array, frame: MuralFrame, guide: boolean): void;
    /** Hangs what others see on a face. */
    setSaved(key: number): void;
    look(panel: number, face: 0 | 1): void;
    /** Moves the view up, from behind the desk. */
    shift(pixels: number): void;
    /** The camera goes back to where it was. */
    leave(): void;
  };
  readonly store: Pick<MuralStore, 'save' | 'local'>;
  /** 0 at home, 1 in the New Realm. */
  realm(): 0 | 1;
  wallLv(): number;
  unlocks(): MuralUnlocks;
  saved(): ReadonlyMap<number, SavedFace>;
  onSaved(faces: Map<number, SavedFace>): void;
  onOpen(): void;
  onClose(): void;
}

const OFFLINE = 'mural.err.net';

/** An unsaved face, as the device keeps it. */
interface Sketch extends Pick<SavedFace, 'd' | 'fr'> {
  readonly k: number;
  readonly was: number;
}

interface Message {
  readonly text: string;
  readonly kind: 'ok' | 'err' | '';
}

const sketchOf = ([k, { px, fr, was }]: readonly [number, MuralFace]): Sketch => ({ k, d: encodeFace(px), fr, was });

export class MuralEditor {
  panel = 0;
  face: 0 | 1 = 0;
  /** The faces taken up since the desk was opened. */
  readonly faces = new Map<number, MuralFace>();
  /** Drafts that were begun before another picture was saved in their place; he is offered them. */
  readonly older = new Map<number, Sketch>();
  tool: MuralTool = 'pen';
  color = 1;
  size = 1;
  mirror = false;
  grid = true;
  text = '';
  textBig = false;
  stamp = 0;
  flip = false;
  stampBig = false;
  stroke: Stroke | null = null;
  hover: Cell | null = null;
  /** What waits for its second press. */
  armed: 'clear' | 'close' | null = null;
  #armedAt = 0;
  busy = false;
  message: Message | null = null;
  easel: Easel | null = null;
  #el: HTMLElement | null = null;
  #frame = 0;
  #screen = '';
  readonly #sizes = new ResizeObserver(() => this.#fit());

  constructor(readonly host: MuralHost) {}

  get isOpen(): boolean {
    return this.#el !== null;
  }

  get #key(): number {
    return faceKey(this.panel, this.face);
  }

  get current(): MuralFace {
    const face = this.faces.get(this.#key) ?? takeUp(this.host.saved().get(this.#key));
    this.faces.set(this.#key, face);
    return face;
  }

  get dirty(): boolean {
    return [...this.faces.values()].some(({ dirty }) => dirty);
  }

  // Open and closed

  open(panel = this.panel): void {
    playCue('click');
    const last = openPanels(this.host.wallLv()) - 1;
    if (!this.#el) {
      this.#build();
      this.host.onOpen();
      const left = this.#takeUpDraft(last);
      if (left !== undefined) {
        panel = left >> 1;
        this.face = left & 1 ? 1 : 0;
      }
    }
    this.select(panel > last && panel === this.panel ? 0 : clamp(panel, 0, last), this.face);
    // The first touch may come before the browser has told the sizes.
    this.#fit();
  }

  #build(): void {
    const el = document.createElement('div');
    el.id = 'murwin';
    el.className = 'panel show';
    el.innerHTML =
      '<p class="mur-msg" role="status"></p><div class="mur-top"></div><div class="mur-tools"></div><div class="mur-opt"></div><div class="mur-pal"></div>';
    this.easel = new Easel(handOf(this), () => this.redraw());
    el.append(this.easel.canvas);
    onPress(el, 'm', (action, value, button) => {
      if (button.ariaDisabled) this.tell(button.title, 'err');
      else this.act(action, value);
    });
    for (const type of ['input', 'compositionend']) el.addEventListener(type, (event) => this.#input(event));
    document.addEventListener('keydown', this.#keys);
    document.body.classList.add('mur-on');
    document.body.append(el);
    this.#sizes.observe(el);
    this.#sizes.observe(this.easel.canvas);
    this.#el = el;
  }

  get #draft(): string {
    return `mural${this.host.realm()}`;
  }

  /** What isn't saved outlives the page; what was painted last comes last. */
  #writeDraft(): void {
    const unsaved = [...this.faces].filter(([, { dirty }]) => dirty);
    unsaved.sort(([a], [b]) => Number(a === this.#key) - Number(b === this.#key));
    const left = [...this.older.values()].filter(({ k }) => !this.faces.get(k)?.dirty);
    const draft = [...left, ...unsaved.map(sketchOf)];
    writeDraft(this.#draft, draft.length ? draft : null);
  }

  /** If another picture has been saved since the sketch was begun, that one is shown, and the sketch is offered. */
  #setAside(sketch: Sketch): boolean {
    const saved = this.host.saved().get(sketch.k);
    if (sketch.was === pictureOf(saved)) return false;
    // The sketch itself may be what was saved, though the server's answer was lost.
    if (saved?.d !== sketch.d || saved.fr !== sketch.fr) this.older.set(sketch.k, sketch);
    return true;
  }

  /** Puts the offered draft onto the easel, as one step that can be undone. */
  takeOlder(): void {
    const { current } = this;
    const sketch = this.older.get(this.#key);
    const px = sketch && decodeFace(sketch.d);
    if (!sketch || !px) return;
    const before = current.px;
    Object.assign(current, { px, fr: sketch.fr });
    remember(current, before);
    this.older.delete(this.#key);
    this.changed();
  }

  /** What an earlier page has left unsaved; answers the face that was painted last. */
  #takeUpDraft(lastPanel: number): number | undefined {
    const saved = this.host.saved();
    let last: number | undefined;
    const draft = readDraft(this.#draft);
    const bases = new Map((Array.isArray(draft) ? draft : []).map((one) => [Number(one?.k), Number(one?.was)]));
    for (const [key, face] of facesToMap(draft)) {
      const old = saved.get(key);
      if (key >> 1 > lastPanel) continue;
      const was = bases.get(key) ?? Number.NaN;
      if (this.#setAside({ k: key, d: face.d, fr: face.fr, was })) continue;
      this.faces.set(key, takeUpAgain(face, old));
      this.#hang(key);
      last = key;
    }
    return last;
  }

  /** Closes by the lord's own will: whatever isn't saved is lost. */
  leave(): void {
    this.faces.clear();
    this.#writeDraft();
    this.close();
  }

  /** What isn't saved waits for the next time. */
  close(): void {
    if (!this.#el) return;
    this.#el.remove();
    this.#el = this.easel = null;
    this.#sizes.disconnect();
    document.removeEventListener('keydown', this.#keys);
    document.body.classList.remove('mur-on');
    this.faces.clear();
    this.older.clear();
    this.stroke = this.hover = this.armed = this.message = null;
    this.repaintAll();
    this.host.wall.shift(0);
    this.host.wall.leave();
    this.host.onClose();
  }

  // On the wall

  #hang(key: number): void {
    const guide = this.isOpen && key === this.#key;
    const face = guide ? this.current : this.faces.get(key);
    if (face) this.host.wall.setFace(key, face.px, face.fr, guide);
    else this.host.wall.setSaved(key);
  }

  /** After the saved faces have changed. */
  repaintAll(): void {
    // The server has answered: what waited for it has gone out.
    if (this.message?.text === t(OFFLINE)) this.message = null;
    // The server's answer may come after the desk was opened; only what was painted here over the same picture stays as it is.
    for (const [key, face] of this.faces) {
      const painted = face.dirty || face.undo.length || face.redo.length;
      if (painted && face.was === pictureOf(this.host.saved().get(key))) continue;
      if (face.dirty) this.#setAside(sketchOf([key, face]));
      this.faces.delete(key);
      if (key === this.#key) this.stroke = null;
    }
    this.render();
    this.redraw();
    for (let key = 0; key < faceKey(MURAL_PANELS, 0); key++) this.#hang(key);
  }

  select(panel: number, face: 0 | 1): void {
    const left = this.#key;
    this.panel = panel;
    this.face = face;
    this.armed = null;
    this.stroke = this.hover = null;
    if (left !== this.#key) this.#hang(left);
    this.host.wall.look(panel, face);
    this.render();
    this.redraw();
  }

  #fit(): void {
    this.host.wall.shift((this.#el?.offsetHeight ?? 0) / 2);
    const screen = `${innerWidth}x${innerHeight}`;
    // A phone was turned: the wall has another place to fill.
    if (this.#screen && this.#screen !== screen) this.host.wall.look(this.panel, this.face);
    this.#screen = screen;
    if (this.easel?.fit()) this.#draw();
  }

  #draw(): void {
    if (!this.isOpen) return;
    const ghost = ghostOf(this);
    this.easel?.draw(this.current, { grid: this.grid, mirror: this.mirror, ...(ghost && { ghost }) });
    this.#hang(this.#key);
  }

  /** Draws the easel and the wall, once a frame. */
  redraw(): void {
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      this.#draw();
    });
  }

  // The desk

  render(): void {
    const el = this.#el;
    if (!el) return;
    const part = (name: string, html: string): void => {
      const element = el.querySelector(`.mur-${name}`);
      if (element) morphHtml(element, html);
    };
    part('top', topHtml(this));
    part('tools', toolsHtml(this));
    part('opt', optionsHtml(this));
    part('pal', paletteHtml(this));
    const line = el.querySelector('.mur-msg');
    const { text, kind } = this.#status();
    if (!line) return;
    line.textContent = text;
    line.className = `mur-msg ${kind}`;
  }

  #status(): Message {
    if (this.message) return this.message;
    const hide = this.host.saved().get(this.#key)?.hide;
    if (hide && !this.current.dirty) return { text: t(hide === 2 ? 'mural.removed' : 'mural.hidden'), kind: 'err' };
    if (this.older.has(this.#key) && !this.current.dirty) return { text: t('draft.older'), kind: '' };
    if (this.dirty) return { text: `● ${t('mural.dirty')}`, kind: '' };
    return { text: t('mural.open', { n: openPanels(this.host.wallLv()), max: MURAL_PANELS }), kind: '' };
  }

  tell(text: string, kind: Message['kind'] = ''): void {
    this.message = { text, kind };
    this.render();
  }

  /** The face on the easel isn't what it was. */
  changed(): void {
    this.current.dirty = true;
    this.#writeDraft();
    this.armed = this.message = null;
    this.render();
    this.redraw();
  }

  /** True on the second press in a row. */
  sure(what: 'clear' | 'close', warning: string): boolean {
    if (this.armed === what) return true;
    this.armed = what;
    this.#armedAt = performance.now();
    this.tell(t(warning), 'err');
    return false;
  }

  /** Escape, or a phone's Back: it answers a question as a button does, once that could be read. */
  back(): void {
    if (this.armed !== 'close' || performance.now() - this.#armedAt >= PRICE_READ_MS) this.act('close');
  }

  act(action: string, value = ''): void {
    if (this.armed && action !== this.armed) this.armed = this.message = null;
    muralAction(this, action, value);
    this.render();
    this.redraw();
  }

  #input(event: Event): void {
    const { target } = event;
    if (target instanceof HTMLSelectElement) {
      if (!isMuralFrame(target.value) || target.value === this.current.fr) return;
      this.current.fr = target.value;
      this.changed();
    }
    if (!(target instanceof HTMLInputElement)) return;
    this.text = paintable(target.value);
    this.render();
    this.redraw();
    // A letter that is still being put together must be left alone.
    if ((event instanceof InputEvent && event.isComposing) || target.value === this.text) return;
    // He goes on where he was typing, not at the end.
    const caret = paintable(target.value.slice(0, target.selectionStart ?? undefined)).length;
    target.value = this.text;
    target.setSelectionRange(caret, caret);
  }

  readonly #keys = (event: KeyboardEvent): void => {
    const letter = event.ctrlKey || event.metaKey ? event.key.toLowerCase() : '';
    const again = letter === 'y' || (letter === 'z' && event.shiftKey);
    if (letter === 'z' || again) {
      event.preventDefault();
      this.act(again ? 'redo' : 'undo');
    } else if (event.key === 'Escape') {
      // A key that is held down is no second press.
      if (!event.repeat) this.back();
    } else if (!this.#el?.contains(event.target as Node)) return;
    event.stopPropagation();
  };

  // Saving

  async save(): Promise<void> {
    if (this.busy || !this.dirty) return;
    this.busy = true;
    this.tell(t('mural.saving'));
    const { store } = this.host;
    const world = this.host.realm();
    let refused: string | null = null;
    let offline = false;
    let saved = 0;
    for (const [key, face] of [...this.faces]) {
      if (!face.dirty) continue;
      const { fr } = face;
      const d = encodeFace(face.px);
      const error = await store.save(world, key >> 1, key & 1, d, fr, isEmptyFace(face.px));
      if (error && error !== OFFLINE) {
        refused = error;
        continue;
      }
      offline ||= error === OFFLINE;
      saved++;
      face.was = pictureOf(store.local(world).get(key));
      // The painter may have gone on meanwhile.
      if (face.fr === fr && encodeFace(face.px) === d) face.dirty = false;
    }
    this.busy = false;
    if (this.isOpen) this.#writeDraft();
    this.host.onSaved(store.local(world));
    if (!this.isOpen) return;
    this.armed = null;
    const error = refused ?? (offline ? OFFLINE : null);
    playCue(refused ? 'error' : 'build');
    if (error) this.tell(t(error), 'err');
    else this.tell(saved > 1 ? t('mural.savedN', { n: saved }) : t('mural.saved'), 'ok');
  }
}

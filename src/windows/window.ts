import { askPictures } from '../art/pictures/pictures';
import { cxApplyLayout, cxDescState, showOpenTab } from './kit/kit';
import { morphHtml } from './kit/morph';
import { mayDropTyped, onPress, stepInside } from './press';
import { type ProtoPanel, windowStack } from './proto';
import { entered, leftBehind, type Place, placeIn, showAgain } from './stepback';

/** What a window of the online modes shows and does. */
interface WindowContent {
  /** Of its element. */
  readonly id: string;
  /** Its place in the stack of windows. */
  readonly z: number;
  /** The screen that the layout switch knows it as; null for one with a single layout. */
  readonly key: ProtoPanel | null;
  /** Its buttons carry their action in the attribute `data-` and this, and its value in `data-v`. */
  readonly at: string;
  /** The card layout, rather than the classic one. */
  cards(): boolean;
  html(cards: boolean): string;
  act(action: string, value: string, button: HTMLElement): void;
  /** Each second while it is open. */
  tick(): void;
  /** However it was closed. */
  closed?(): void;
}

const TICK_MS = 1000;

/** Something that lies over the city, and over the windows that were opened before it. */
export interface Overlay extends Place {
  close(): void;
  /** What Back does in it, where that is more than closing it. */
  back?(): void;
}

/** What has been opened, the latest last. */
const opened: Overlay[] = [];

export function putOnTop(overlay: Overlay): void {
  const at = opened.indexOf(overlay);
  if (at >= 0) opened.splice(at, 1);
  opened.push(overlay);
}

export const openWindows = (): Overlay[] => opened.filter((overlay) => overlay.isOpen);

/** Goes one step back in the window on top; false when none is open. */
export function closeTopWindow(): boolean {
  while (opened.length > 0 && !opened.at(-1)?.isOpen) opened.pop();
  const top = opened.at(-1);
  if (top?.back) top.back();
  else top?.close();
  return top !== undefined;
}

/** Another view takes the screen. */
export function closeWindows(): void {
  for (const overlay of opened.splice(0)) if (overlay.isOpen) overlay.close();
}

/** Closes them too; the answer brings back the one that was on top, if there was any. */
export function setWindowsAside(): (() => void) | undefined {
  const top = openWindows().at(-1);
  closeWindows();
  return top && (() => showAgain(top));
}

/** Whoever has the page read to him hears which window has opened. */
export function nameByTitle(box: HTMLElement): void {
  box.ariaLabel = box.querySelector('h2')?.textContent ?? null;
}

/** A window with a backdrop above the interface. It is built once, then shown and hidden. */
export class PanelWindow {
  readonly el = document.createElement('div');
  readonly box = document.createElement('div');
  #shown = '';
  #timer: ReturnType<typeof setInterval> | undefined;
  /** The finger went down on the backdrop, not inside the window. */
  #backdrop = false;
  /** A finger is on the window: its buttons stay what they are until it leaves. */
  #pressed = false;

  constructor(readonly content: WindowContent) {
    const { id, z, key } = content;
    this.el.id = id;
    this.el.tabIndex = -1;
    // By this the rest of the page knows that a window lies over the city.
    this.el.dataset.window = key ?? id;
    this.box.className = 'box panel';
    this.box.role = 'dialog';
    this.el.append(this.box);
    document.body.append(this.el);
    placeIn(this.el, () => this);
    this.el.addEventListener('pointerdown', ({ target }) => {
      this.#backdrop = target === this.el;
      this.#pressed = true;
    });
    for (const end of ['pointerup', 'pointercancel']) {
      addEventListener(end, () => {
        this.#pressed = false;
      });
    }
    this.el.addEventListener('click', ({ target }) => {
      if (target === this.el && this.#backdrop) this.#dismiss();
    });
    onPress(this.el, content.at, (...press) => this.#act(...press));
    windowStack.add({ z, key: () => (this.isOpen ? content.key : null), re: () => this.render(true) });
  }

  get name(): string {
    return this.content.id;
  }

  get isOpen(): boolean {
    return this.el.classList.contains('show');
  }

  open(): void {
    entered(this);
    putOnTop(this);
    this.el.classList.add('show');
    this.el.focus({ preventScroll: true });
    document.addEventListener('keydown', this.#key);
    clearInterval(this.#timer);
    this.#timer = setInterval(() => {
      this.content.tick();
      this.render();
    }, TICK_MS);
    this.render();
    this.box.scrollTop = 0;
    this.#showTab();
  }

  close(): void {
    this.el.classList.remove('show');
    document.removeEventListener('keydown', this.#key);
    clearInterval(this.#timer);
    this.content.closed?.();
  }

  back(): void {
    if (!stepInside(this.el)) this.leave();
  }

  /** He closes it himself. */
  leave(): void {
    this.close();
    leftBehind(this);
  }

  /** By its cross or a press beside it. */
  #dismiss(): void {
    if (mayDropTyped(this.el)) this.leave();
  }

  /** What stands on the open tab. */
  #tab = (): string | undefined => this.box.querySelector<HTMLElement>(':scope > header .cxtabs .on')?.dataset['v'];
  #showTab(): void {
    for (const strip of this.box.querySelectorAll('.cxtabs')) showOpenTab(strip);
  }

  /** Far down on a long page he would see nothing unfold: there he is led to the first explanation. */
  #showDesc(): void {
    const { top, bottom } = this.box.getBoundingClientRect();
    // The head lies over what is scrolled away.
    const edge = this.box.querySelector(':scope > header')?.getBoundingClientRect().bottom ?? top;
    const texts = [...this.box.querySelectorAll('.cxd')];
    const seen = texts.some((text) => {
      const { y, height } = text.getBoundingClientRect();
      return height > 0 && y + height > edge && y < bottom;
    });
    if (!seen) texts[0]?.scrollIntoView({ block: 'center' });
  }

  /** Draws what has changed; `anew` also what looks the same. */
  render(anew = false): void {
    if (!this.isOpen) return;
    const cards = this.content.cards();
    cxApplyLayout(this.el, this.box, cards);
    const html = this.content.html(cards);
    if (!anew && (html === this.#shown || this.#pressed)) return;
    this.#shown = html;
    const { scrollTop } = this.box;
    const tab = this.#tab();
    const held = this.#choice();
    morphHtml(this.box, html);
    nameByTitle(this.box);
    askPictures(this.box);
    // Another tab is read from its beginning.
    const same = tab === this.#tab();
    this.box.scrollTop = same ? scrollTop : 0;
    if (!same) this.#showTab();
    // What he chooses from stays under his finger when the lines above it change by themselves.
    const choice = this.#choice();
    if (same && held && choice && choice.of === held.of) this.box.scrollTop += choice.top - held.top;
  }

  /** What he is choosing for, and where on the screen that stands. */
  #choice(): { readonly of: string | undefined; readonly top: number } | undefined {
    const list = this.box.querySelector<HTMLElement>('[data-of]');
    return list ? { of: list.dataset['of'], top: list.getBoundingClientRect().top } : undefined;
  }

  #act(action: string, value: string, button: HTMLElement): void {
    if (action === 'close') this.#dismiss();
    else if (action === 'cxDesc') {
      cxDescState.on = !cxDescState.on;
      this.render(true);
      if (cxDescState.on) this.#showDesc();
    } else this.content.act(action, value, button);
    this.#showTab();
  }

  /** Heard before the game's own keys, which stay silent meanwhile, but for the one that leads back. */
  readonly #key = (event: KeyboardEvent): void => {
    const above = [...windowStack].some((other) => other.z > this.content.z && other.key());
    if (!above && event.key !== 'Escape') event.stopPropagation();
  };
}

/** Those of the open windows that lie over the city, without maps and the chat. */
export const openPanels = (): PanelWindow[] =>
  opened.filter((overlay) => overlay instanceof PanelWindow).filter(({ isOpen }) => isOpen);

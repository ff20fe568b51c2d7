import '../../styles/worldmap.css';
import { askPictures } from '../../art/pictures/pictures';
import { t } from '../../core/i18n';
import { appliedScale } from '../../settings/uiscale';
import { classes, cxDescState, cxInfoButton, cxRestyle, data, textButton } from '../../windows/kit/kit';
import { morphHtml } from '../../windows/kit/morph';
import type { PlanColour } from '../../windows/kit/plancard';
import { onPress, PRICE_READ_MS, refuse, stepInside } from '../../windows/press';
import { type ProtoPanel, type StackWindow, windowStack } from '../../windows/proto';
import { leftBehind, type Place, placeIn } from '../../windows/stepback';
import { bindGestures, type Point } from './gestures';

/** What every map that fills the screen is made of. */

const ZOOM_STEP = 1.5;

/** A button of a map's frame; its text is markup, its title a key. */
export const mapButton = (action: string, text: string, title = '', value = '', cls = ''): string =>
  textButton('w', action, value, text, { cls: classes('sm', cls), title: title && t(title) });

/** What the player is asked before something that can't be taken back. */
interface MapQuestion {
  /** The button that asked for it: the one that agrees goes by the same name. */
  readonly act: string;
  readonly text: string;
  readonly yes: string;
  /** The price that it names. */
  readonly cost?: number;
  /** Of the button that agrees: the one that asked for it has the same. */
  readonly colour?: PlanColour;
  /** It is for good: the map takes no tap until it is answered. */
  readonly firm?: true;
  run(): void;
}

const questionHtml = ({ act, text, yes, cost, colour = 'gold' }: MapQuestion): string =>
  `<div class="wask">${text}</div><div class="acts"><button class="btn" data-w="no" data-back>${t('war.map.cancel')}</button><button class="btn ${colour}" data-w="${act}"${data('cost', cost)} data-sure>${yes}</button></div>`;

/**
 * A map that fills the screen: a canvas to drag and zoom, with a card beside it. It lives from its making to `close`; its
 * kind calls `start` once its own fields stand.
 */
export abstract class MapWindow {
  readonly el = document.createElement('div');
  readonly canvas: HTMLCanvasElement;
  readonly ctx: CanvasRenderingContext2D;
  readonly card: HTMLElement;
  closed = false;
  /** Whoever has opened it lets go of it: it holds a picture as large as the screen. */
  onClose = (): void => {};
  /** What he comes back to who was here. */
  place: Place | null = null;

  // View: the map point in the middle, and pixels to a map unit
  w = 0;
  h = 0;
  dpr = 1;
  cx = 0;
  cy = 0;
  scale = 1;
  dirty = true;

  // Card
  cardHtml = '';
  cardDown = false;
  question: MapQuestion | null = null;

  /** How far the card was scrolled when the question took its place. */
  #scrolled = 0;
  #raf = 0;
  #drawnAt = 0;
  /** Since then its first picture is on screen; endless until it is. */
  #seenAt = Number.POSITIVE_INFINITY;
  readonly #entry: StackWindow;

  constructor(screen: ProtoPanel, html: string) {
    this.el.id = 'world';
    this.el.innerHTML = html;
    this.canvas = this.el.querySelector('canvas') as HTMLCanvasElement;
    this.ctx = this.canvas.getContext('2d') as CanvasRenderingContext2D;
    this.card = this.el.querySelector('.wcard') as HTMLElement;
    this.#entry = { z: 40, key: () => (this.closed || this.placing ? null : screen), re: () => this.redraw() };
  }

  /** The lord is choosing a site. */
  abstract get placing(): boolean;
  /** He may leave the map. */
  abstract get canLeave(): boolean;
  /** Milliseconds between two pictures while nobody moves the map. */
  abstract readonly idleMs: number;
  /** Something on the map moves by itself. */
  abstract moving(): boolean;
  abstract draw(): void;
  /** The window has a new size. */
  abstract fitView(): void;
  abstract clampView(): void;
  abstract zoomAt(at: Point, scale: number): void;
  /** On the screen: of what the card leaves free. */
  abstract get middle(): Point;
  abstract tap(at: Point): void;
  abstract press(action: string, value: string): void;
  /** Shows the card of what is selected now. */
  abstract render(): void;

  protected start(): void {
    document.body.append(this.el);
    placeIn(this.el, () => this.place ?? undefined);
    this.card.addEventListener('pointerdown', () => {
      this.cardDown = true;
    });
    onPress(this.el, 'w', (action, value) => this.#press(action, value));
    bindGestures(this);
    addEventListener('pointerup', this.#release);
    // A touch that scrolls the card ends without a release.
    addEventListener('pointercancel', this.#release);
    addEventListener('resize', this.resize);
    windowStack.add(this.#entry);
    // The card takes its room from the map, so it comes first.
    this.render();
    this.resize();
    // The pen's first touch makes room for a picture as large as the screen: a step of its own, before the first frame.
    setTimeout(() => {
      if (this.closed) return;
      this.ctx.resetTransform();
      this.#raf = requestAnimationFrame(this.#loop);
    });
  }

  get open(): boolean {
    return !this.closed;
  }

  toScreen(x: number, y: number): [sx: number, sy: number] {
    return [(x - this.cx) * this.scale + this.w / 2, (y - this.cy) * this.scale + this.h / 2];
  }
  toMap(sx: number, sy: number): [x: number, y: number] {
    return [(sx - this.w / 2) / this.scale + this.cx, (sy - this.h / 2) / this.scale + this.cy];
  }

  /** Draws card and map anew, also where they look the same. */
  redraw(): void {
    this.cardHtml = '';
    this.render();
    this.dirty = true;
  }

  /** The question takes the card's place; any other press takes it back, and so does a tap, unless it is for good. */
  ask(question: MapQuestion): void {
    this.question = question;
    this.#scrolled = this.card.scrollTop;
    this.redraw();
  }

  #answered(): MapQuestion | null {
    const { question } = this;
    this.question = null;
    if (question) {
      this.redraw();
      this.card.scrollTop = this.#scrolled;
    }
    return question;
  }

  /** Whoever taps twice on what opens the map means no place on it by the second one. */
  isAwake(now: number): boolean {
    return now - this.#seenAt >= PRICE_READ_MS;
  }

  touch(at: Point): void {
    if (this.question?.firm) {
      refuse(this.card);
      return;
    }
    this.#answered();
    this.tap(at);
  }

  #press(action: string, value: string): void {
    this.cardDown = false;
    const question = action === 'in' || action === 'out' ? null : this.#answered();
    if (question?.act === action) question.run();
    else if (action === 'close') this.leave();
    else if (action === 'in' || action === 'out') {
      this.zoomAt(this.middle, this.scale * (action === 'in' ? ZOOM_STEP : 1 / ZOOM_STEP));
    } else if (action === 'cxDesc') {
      cxDescState.on = !cxDescState.on;
      this.redraw();
      // Explanations may unfold above what he reads; where a form is open he wants those of the form.
      const part = this.card.querySelector('.wform') ?? this.card;
      if (cxDescState.on) part.querySelector('.cxd')?.scrollIntoView({ block: 'nearest' });
    } else this.press(action, value);
  }

  #loop = (): void => {
    this.#raf = requestAnimationFrame(this.#loop);
    const now = performance.now();
    // What one frame draws is seen as the next one begins.
    if (this.#drawnAt > 0) this.#seenAt = Math.min(this.#seenAt, now);
    if (!this.dirty && now - this.#drawnAt > this.idleMs) this.dirty = this.moving();
    if (!this.dirty) return;
    this.#drawnAt = now;
    this.dirty = false;
    this.draw();
  };

  readonly resize = (): void => {
    const { clientWidth, clientHeight } = this.el;
    this.w = clientWidth;
    this.h = clientHeight;
    this.dpr = Math.min(2, devicePixelRatio || 1) * appliedScale();
    this.canvas.width = Math.round(this.w * this.dpr);
    this.canvas.height = Math.round(this.h * this.dpr);
    this.fitView();
    this.dirty = true;
  };

  // The card catches up once the finger is off it.
  readonly #release = (): void => {
    setTimeout(() => {
      this.cardDown = false;
    });
  };

  back(): void {
    if (!stepInside(this.el) && !this.putAway() && this.canLeave) this.leave();
  }

  /** Closes the card of what he has picked; false when there is none. */
  protected putAway(): boolean {
    return false;
  }

  /** He closes it himself. */
  leave(): void {
    this.close();
    if (this.place) leftBehind(this.place);
  }

  close(): void {
    if (this.closed) return;
    this.closed = true;
    cancelAnimationFrame(this.#raf);
    removeEventListener('pointerup', this.#release);
    removeEventListener('pointercancel', this.#release);
    removeEventListener('resize', this.resize);
    windowStack.delete(this.#entry);
    this.el.remove();
    this.onClose();
  }
}

/** Writes the card, with folded explanations in the card layout. */
export function setCard(
  map: Pick<MapWindow, 'card' | 'cardDown' | 'cardHtml' | 'question'>,
  html: string,
  cards: boolean,
): void {
  const { card, question } = map;
  let markup = question ? questionHtml(question) : cards ? cxRestyle(html) : html;
  if (cards && markup.includes('cxd')) markup = cxInfoButton(cxDescState.on, t('ui.sel.descShow'), 'w') + markup;
  // The card never changes under a finger.
  if (markup === map.cardHtml || map.cardDown) return;
  card.classList.toggle('cxwc', cards);
  card.classList.toggle('cxon', cards && cxDescState.on);
  map.cardHtml = markup;
  morphHtml(card, markup);
  askPictures(card);
}

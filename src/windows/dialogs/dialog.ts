import { dialogPlace, entered } from '../stepback';
import type { Ui } from '../ui';
import type { AutoDialog } from '../uitypes';
import { closeModal, openModal, refreshModal } from './frame';

/** What a dialog shows, and what its closing ends. */
interface DialogContent {
  /** The screen that the layout switch knows it as. */
  readonly key: string;
  html(): string;
  /** Classes of its box, beside those of every dialog. */
  box?(): string;
  /** It follows the clock: drawn anew each second while this holds. */
  live?(): boolean;
  /** It was closed, or another dialog took its place. */
  closed?(): void;
}

const REDRAW_S = 1;

/** A dialog over the city. There is room for one: whatever opens takes the place of what was there. */
export class Dialog implements AutoDialog {
  readonly k: string;
  #shown = '';
  #wait = 0;

  constructor(
    readonly ui: Ui,
    readonly content: DialogContent,
  ) {
    this.k = content.key;
  }

  get isOpen(): boolean {
    return this.ui.modalOpen && this.ui.pxModal === this;
  }

  open(): void {
    openModal(this.ui, '');
    this.ui.pxModal = this;
    entered(dialogPlace(this.ui));
    this.#shown = '';
    this.#draw(true);
    // What it was about may be over when he comes back to it.
    if (!this.#shown) closeModal(this.ui);
  }

  /** The player has changed what it shows: drawn anew at once, where he was reading. */
  re(): void {
    if (this.isOpen) this.#draw(true);
  }

  /** Time has changed what it shows; a finger on it is not disturbed. */
  follow(): void {
    if (this.isOpen) this.#draw(false);
  }

  closed(): void {
    this.content.closed?.();
  }

  /** Each frame. */
  update(dt: number): void {
    if (!this.isOpen || !this.content.live?.()) return;
    this.#wait += dt;
    if (this.#wait > REDRAW_S) this.#draw(false);
  }

  #draw(asked: boolean): void {
    const { ui, content } = this;
    this.#wait = 0;
    this.#shown = refreshModal(ui, content.html(), this.#shown, asked);
    ui.modalBox.className = ['box panel', ui.cxOn && 'cxon', content.box?.()].filter(Boolean).join(' ');
  }
}

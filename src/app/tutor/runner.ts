import type { IntroStore } from '../../windows/advice/intro';
import type { CoachMark } from '../../windows/uitypes';
import { TutorialCore, type TutorialEvent } from './core';
import type { TutorialHost } from './host';
import { TutorialOverlay } from './overlay';
import { TUTORIAL_STEPS } from './steps';
import type { ShownStep, StepAnchor, StepView, TargetRect, TutorialStep } from './types';

/** Leads the player through the steps, once a frame. */

/** Seconds for which a step waits for its target to come out from under a panel. */
const UNSEEN_LIMIT = 4;

export class TutorialRunner {
  readonly overlay: TutorialOverlay;
  private readonly core: TutorialCore;
  /** The control that is highlighted. */
  private marked: CoachMark = '';
  /** The target is covered: the tutorial's time stands still. */
  private frozen = false;
  private prev: ShownStep | null = null;
  private unseen = 0;
  private readonly told = new Set<string>();
  /** The target looked up for this frame. */
  private anchor: StepAnchor | null = null;
  private rect: TargetRect | null = null;

  constructor(
    private readonly host: TutorialHost,
    private readonly store: IntroStore,
  ) {
    const tell = (event: TutorialEvent, { id }: TutorialStep, view?: StepView): void => {
      if (event === 'show') {
        if (view) host.begin(view);
        return;
      }
      host.track(`t.${id}.${event === 'done' ? 'ok' : 'skip'}`);
      if (event === 'done' && !view?.looksOn) this.overlay.cheer();
    };
    this.core = new TutorialCore(TUTORIAL_STEPS, store, tell, (step, view) => host.interrupts(step, view));
    this.overlay = new TutorialOverlay({
      ok: () => {
        if (this.prev) host.putAway(this.prev.view.anchor);
        this.core.ok();
      },
      skip: () => this.core.skip(),
      focus: (anchor) => host.focus(anchor),
      quit: () => this.quit(),
    });
    // Before the interface sees the click: its answer may take the button away.
    document.addEventListener('click', (event) => this.noteClick(event.target), true);
  }

  update(dt: number): void {
    if (this.store.mode() !== 'full') {
      this.mark('');
      if (this.overlay.visible) this.render(null);
      return;
    }
    if (this.host.busy() || this.host.farOff) {
      this.core.update(dt, null);
      this.mark('');
      this.render(null);
      return;
    }
    const shown = this.core.update(this.frozen ? 0 : dt, this.host.ctx());
    this.mark(shown?.view.mark ?? '');
    const seen = shown !== null && this.canBeSeen(shown);
    this.watchTarget(shown, seen, dt);
    if (shown && seen && !this.told.has(shown.step.id)) {
      this.told.add(shown.step.id);
      this.host.track(`t.${shown.step.id}`);
    }
    this.render(seen ? shown : null);
  }

  /** From the settings: all from the beginning. */
  restart(): void {
    this.store.clear();
    this.begin();
    this.host.track('t.restart');
  }

  /** The player wants to be led. */
  begin(): void {
    this.store.setMode('full');
    this.store.mark('welcome');
    this.forget();
    // The last hint beside the goals may have left its ring.
    this.marked = '';
    this.host.mark('');
    this.unseen = 0;
    this.told.clear();
  }

  quit(): void {
    this.store.setMode('short');
    this.host.track('t.quit');
    this.forget();
    this.render(null);
    this.mark('');
  }

  note(act: string, value = ''): void {
    if (this.store.mode() === 'full') this.core.note(act, value);
  }

  private forget(): void {
    this.core.reset();
    this.frozen = false;
    this.prev = null;
  }

  private mark(name: CoachMark): void {
    if (name === this.marked) return;
    this.marked = name;
    this.host.mark(name);
  }

  private canBeSeen({ view }: ShownStep): boolean {
    if (view.anchor.k === 'none') return true;
    this.anchor = view.anchor;
    this.rect = this.host.rect(view.anchor);
    return this.rect !== null && this.rect.state !== 'hid';
  }

  /** A step whose target stays covered makes room for another one. */
  private watchTarget(shown: ShownStep | null, seen: boolean, dt: number): void {
    // What can't wait keeps its turn: the map whose button it speaks of may still be on its way.
    const covered = shown !== null && !seen && shown.step.kind !== 'now';
    this.frozen = covered && shown !== this.prev;
    this.prev = shown;
    this.unseen = covered ? this.unseen + dt : 0;
    if (this.unseen < UNSEEN_LIMIT) return;
    this.unseen = 0;
    this.core.defer();
    this.frozen = false;
    this.prev = null;
  }

  private render(shown: ShownStep | null): void {
    this.overlay.render(shown, (anchor) => (anchor === this.anchor ? this.rect : this.host.rect(anchor)));
  }

  private noteClick(target: EventTarget | null): void {
    if (!(target instanceof Element) || target.closest('#tutor')) return;
    const onMap = target.closest('#world [data-w]');
    const button = onMap ?? target.closest('[data-act]');
    if (!(button instanceof HTMLElement) || button.matches(':disabled')) return;
    const { w = '', act = '', v = '' } = button.dataset;
    if (onMap) this.note('w', w);
    else this.note(act, v);
  }
}

import { t } from '../../core/i18n';
import { angleDiff } from '../../core/math';
import type { City } from '../../core/types/city';
import { READ_MS } from '../../game/news/turns';
import type { SeenSteps, ShownStep, StepContext, StepView, TutorialContext, TutorialStep } from './types';

/** The step engine: chooses the step of the moment, measures what the player does, and ends it. */

const SCAN_EVERY = 0.25;
const PAUSE_AFTER_STEP = 0.8;
/** What only tells something has been read after so many seconds, a long text later; who then goes on needs it no more. */
const READ = READ_MS / 1000;
const SIGNS_A_SECOND = 20;
/** A step whose moment has passed keeps its bubble this long. */
const GRACE = 0.5;
const HOLD = 5;
const TIP_REST = 8;
const TIP_START = 3;

export type TutorialEvent = 'show' | 'done' | 'skip';

const NOTHING_DONE = { pan: 0, zoom: 0, rot: 0 };
const NO_ACTS: ReadonlySet<string> = new Set();

const waits = ({ kind }: TutorialStep, { raid }: City): boolean => kind !== 'now' && raid.active;

export class TutorialCore {
  private readonly cores: readonly TutorialStep[];
  private cur: TutorialStep | null = null;
  private last: ShownStep | null = null;
  private cam0 = { x: 0, z: 0, dist: 0, yaw: 0 };
  private since = { ...NOTHING_DONE };
  private readonly acts = new Set<string>();
  /** Seconds for which the bubble has said the same. */
  private said = 0;
  /** Seconds for which the current step hasn't wanted to be shown. */
  private bad = 0;
  private gap = 0;
  private sinceEnd = Number.POSITIVE_INFINITY;
  private alive = 0;
  private scan = 0;
  private readonly shown = new Set<string>();
  private readonly warned = new Set<string>();
  /** Steps that had nothing to show; not tried again before the next visit. */
  private readonly broken = new Set<string>();
  private readonly held = new Map<string, number>();
  private readonly numbers = new Map<string, number>();

  constructor(
    private readonly steps: readonly TutorialStep[],
    private readonly store: SeenSteps,
    private readonly on: (event: TutorialEvent, step: TutorialStep, view?: StepView) => void,
    /** The player is busy with something else: what he does may have a lesson of its own. */
    private readonly interrupts: (step: TutorialStep, view: StepView) => boolean = () => false,
  ) {
    this.cores = steps.filter(({ kind }) => kind === 'core');
  }

  /** Ready for whatever waits until the first lessons are over. */
  get coreDone(): boolean {
    return this.cores.every(({ id }) => this.store.seen(id));
  }

  /** What is to be shown now; without a context the time stands still. */
  update(dt: number, ctx: TutorialContext | null): ShownStep | null {
    if (!ctx) return null;
    const passed = Math.max(0, dt);
    this.passTime(passed);
    this.giveWay(ctx);
    const step = this.cur ?? this.enterNext(passed, ctx);
    if (!step) return null;
    this.measure(ctx);
    const now = this.stepContext(ctx);
    if (this.ask(step, 'done', now)) {
      this.end('done');
      return null;
    }
    const view = this.ask(step, 'view', now);
    if (this.disturbs(step, view)) {
      this.drop();
      return null;
    }
    return this.show(step, view, passed, now);
  }

  /** The button of a step that only tells. */
  ok(): void {
    if (this.last?.view.ok) this.end('done');
  }

  skip(): void {
    if (this.cur) this.end('skip');
  }

  /** Puts the step off for a while: its target can't be seen. */
  defer(): void {
    if (!this.cur) return;
    this.held.set(this.cur.id, HOLD);
    this.drop();
  }

  /** The player has pressed something. */
  note(act: string, value: string): void {
    if (!this.cur) return;
    this.acts.add(act).add(`${act}:${value}`);
    const { ok, dim } = this.last?.view ?? {};
    if (ok && !dim && this.read) this.skip();
  }

  private get read(): boolean {
    const { said, last } = this;
    return last !== null && said >= READ && said >= t(last.view.text, last.view.params).length / SIGNS_A_SECOND;
  }

  reset(): void {
    this.drop();
    this.gap = this.alive = 0;
    this.since = { ...NOTHING_DONE };
    this.sinceEnd = Number.POSITIVE_INFINITY;
    for (const memory of [this.acts, this.shown, this.broken, this.held, this.numbers]) memory.clear();
  }

  private passTime(dt: number): void {
    this.alive += dt;
    this.sinceEnd += dt;
    for (const [id, left] of this.held) {
      if (left <= dt) this.held.delete(id);
      else this.held.set(id, left - dt);
    }
  }

  /** Lessons wait for the end of an alarm; only what explains the alarm is said in it. All that can wait gives way to what can't. */
  private giveWay(ctx: TutorialContext): void {
    const { cur } = this;
    if (cur && (waits(cur, ctx.s) || (cur.kind !== 'now' && this.isPressed(ctx)))) this.drop();
  }

  private isPressed(ctx: TutorialContext): boolean {
    const now = { ...this.stepContext(ctx), begun: false };
    const about = this.cur?.about;
    return this.steps.some(
      (step) =>
        step.kind === 'now' &&
        !(about && step.about === about) &&
        !now.seen(step.id) &&
        !this.broken.has(step.id) &&
        this.ask(step, 'when', now) === true,
    );
  }

  private dueScan(dt: number): boolean {
    this.scan += dt;
    if (this.scan < SCAN_EVERY) return false;
    this.scan = 0;
    return true;
  }

  /** The current step stays; without one, the next begins. */
  private enterNext(dt: number, ctx: TutorialContext): TutorialStep | null {
    if (this.gap > 0) {
      this.gap -= dt;
      return null;
    }
    const step = this.dueScan(dt) ? this.sweep(ctx, !ctx.advice) : null;
    if (!step) return null;
    this.cur = step;
    this.last = null;
    this.bad = 0;
    this.cam0 = { ...ctx.cam };
    this.since = { ...NOTHING_DONE };
    this.acts.clear();
    return step;
  }

  /** Ticks off what has been done without asking, and picks the first step in the list that wants to be shown. */
  private sweep(ctx: TutorialContext, choose: boolean): TutorialStep | null {
    const seen = (id: string): boolean => this.store.seen(id);
    const fresh: StepContext = { ...ctx, begun: false, since: NOTHING_DONE, acts: NO_ACTS, was: '', seen };
    const tips = this.sinceEnd >= TIP_REST && this.alive >= TIP_START && ctx.calm;
    for (const step of this.steps) {
      const { id, kind } = step;
      if (step === this.cur || seen(id)) continue;
      fresh.begun = this.shown.has(id);
      if (this.ask(step, 'done', fresh)) this.store.mark(id);
      else if (!choose || this.broken.has(id) || this.held.has(id) || (kind === 'tip' && !tips) || waits(step, ctx.s))
        continue;
      else if (this.ask(step, 'when', fresh) && !this.disturbs(step, this.ask(step, 'view', fresh))) return step;
    }
    return null;
  }

  private disturbs(step: TutorialStep, view: StepView | undefined): boolean {
    return view !== undefined && this.interrupts(step, view);
  }

  private measure({ cam }: TutorialContext): void {
    const { cam0, since } = this;
    since.pan = Math.max(since.pan, Math.hypot(cam.x - cam0.x, cam.z - cam0.z));
    since.zoom = Math.max(since.zoom, Math.abs(cam.dist - cam0.dist));
    since.rot = Math.max(since.rot, Math.abs(angleDiff(cam.yaw, cam0.yaw)));
  }

  private stepContext(ctx: TutorialContext): StepContext {
    const { cur, since, acts, last, shown, store } = this;
    const was = this.read ? (last?.view.phase ?? '') : '';
    return { ...ctx, begun: shown.has(cur?.id ?? ''), since, acts, was, seen: (id) => store.seen(id) };
  }

  private show(step: TutorialStep, view: StepView | undefined, dt: number, ctx: StepContext): ShownStep | null {
    if (this.dueScan(dt)) this.sweep(ctx, false);
    const silent = ({ anchor, ok }: StepView): boolean => anchor.k === 'none' && !ok && ctx.left !== '';
    if (!this.ask(step, 'when', ctx)) {
      this.bad += dt;
      if (this.bad > GRACE || !this.last) this.drop();
      return this.last && !silent(this.last.view) ? this.last : null;
    }
    this.bad = 0;
    if (!view) {
      this.broken.add(step.id);
      this.drop();
      return null;
    }
    const n = this.cores.includes(step) ? this.numberOf(step) : 0;
    if (this.last?.view.phase !== view.phase) this.said = 0;
    this.last = { step, view, n, of: n && this.cores.length };
    if (silent(view)) return null;
    if (view.learnt) this.store.mark(step.id);
    this.said += dt;
    if (!this.shown.has(step.id)) {
      this.shown.add(step.id);
      this.on('show', step, view);
    }
    return this.last;
  }

  /** Whoever goes his own way meets them in another order: they are counted as they come, and each keeps its number. */
  private numberOf({ id }: TutorialStep): number {
    const had = this.cores.filter((one) => this.store.seen(one.id)).length;
    const n = this.numbers.get(id) ?? Math.max(had, ...this.numbers.values()) + 1;
    this.numbers.set(id, n);
    return n;
  }

  private end(how: 'done' | 'skip'): void {
    const { cur, last } = this;
    if (!cur) return;
    this.store.mark(cur.id);
    const place = how === 'done' ? this.cores.indexOf(cur) : -1;
    for (const { id, first } of this.cores.slice(0, Math.max(0, place))) {
      if (first && !this.store.seen(id)) this.store.mark(id);
    }
    this.drop();
    // A lord who has just founded his city waits for the first word.
    this.gap = cur.kind === 'now' ? 0 : PAUSE_AFTER_STEP;
    this.sinceEnd = 0;
    this.on(how, cur, last?.view);
  }

  private drop(): void {
    this.cur = this.last = null;
    this.bad = this.scan = 0;
  }

  /** A step that fails counts as one without an answer; the game goes on. */
  private ask<K extends 'when' | 'done' | 'view'>(
    step: TutorialStep,
    what: K,
    ctx: StepContext,
  ): ReturnType<TutorialStep[K]> | undefined {
    try {
      return step[what](ctx) as ReturnType<TutorialStep[K]>;
    } catch (error) {
      const key = `${step.id}.${what}`;
      if (!this.warned.has(key)) console.warn(`[tutor] ${key}`, error);
      this.warned.add(key);
      return undefined;
    }
  }
}

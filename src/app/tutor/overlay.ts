import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { type Action, costly } from '../../windows/action';
import { onPress } from '../../windows/press';
import { BOARDS } from '../hud/onscreen';
import { onLowScreen } from '../hud/places';
import { type BubbleDom, buildBubble } from './bubble';
import {
  type Box,
  cover,
  dock,
  EDGE,
  hostPanel,
  type Panel,
  pickSide,
  placeBeside,
  type Room,
  type Spot,
  TAIL,
  type Target,
} from './placing';
import type { ShownStep, StepAnchor, StepView, TargetRect } from './types';

/** The advisor's bubble over the city: beside what it speaks of, with a ring around it and a hand that shows how. */

const CHEER_MS = 1100;
/** A step that waits cuts the cheer short after this long. */
const CHEER_LEAST_MS = 600;
const MEASURE_EVERY = 500;
/** Whoever was led to a place sees it first: the words come back when he hasn't done by then what they ask for. */
const LED_MS = 8000;
const GLIDE_MS = 260;
const RING_LEAST = 44;
const HAND_H = 40;

/** What the bubble shouldn't hide, and what it would rather not. */
const CITY_PANELS =
  '#side.show, #selbar.show, #nav.show, #advice.show, #alerts.show, #hxmore.show, #left.show .win, #chat.show';
/** On a low screen the goal's card folds to its first line as soon as the bubble is there, but for the lesson about itself. */
const GOAL = '#quest';
const GOAL_FOLDED = '#quest > .qn, [data-coach=goal] #quest';
const CITY_CONTROLS = '#ui .hb, #ui .hchip, #ui .lord, #ui .hgold, #ufkhall';
/** Buttons that stand together: a bubble about one of them keeps off the others. */
const CITY_GROUPS = '#hudbl, #hudbr';
/** Alarms, their results and the goal's golden button are never covered as long as there is another place. */
const CITY_NEWS = '#banners > * > *';
const FREE_WEIGHT = 20;
const WORLD_PANELS = '#world .panel';
const WORLD_CONTROLS = '#world button';
const CONTROL_WEIGHT = 0.35;

interface OverlayCalls {
  ok(): void;
  skip(): void;
  focus(anchor: StepAnchor): void;
  quit(): void;
}

type RectOf = (anchor: StepAnchor) => TargetRect | null;

function panelsOf(selector: string, weight: number): Panel[] {
  const found: Panel[] = [];
  for (const element of document.querySelectorAll(selector)) {
    const { x, y, width: w, height: h } = element.getBoundingClientRect();
    if (w >= 1 && h >= 1) found.push({ x, y, w, h, weight });
  }
  return found;
}

function boxOf(selector: string): Box | null {
  const box = document.querySelector(selector)?.getBoundingClientRect();
  return box && box.height >= 1 ? { x: box.x, y: box.y, w: box.width, h: box.height } : null;
}

/** Moves an element to whole pixels, and only when it has moved. */
function moveTo(element: HTMLElement, x: number, y: number, turn = ''): void {
  const place = `translate3d(${Math.round(x)}px, ${Math.round(y)}px, 0)${turn}`;
  if (element.dataset.at === place) return;
  element.dataset.at = place;
  element.style.transform = place;
}

export class TutorialOverlay {
  private dom: BubbleDom | null = null;
  private shown = false;
  private confirm = false;
  private anchor: StepAnchor = { k: 'none' };

  /** What is written in the bubble and on its buttons. */
  private bubbleKey = '';
  private textKey = '';
  private buttonKey = '';
  private lookKey = '';

  private room: Room | null = null;
  /** Height of what the bubble may use, and the window's width. */
  private screen = '';
  private measuredAt = Number.NEGATIVE_INFINITY;
  private spot: Spot | null = null;
  private host: Box | null = null;
  private docked: { x: number; y: number; hides: number } | null = null;
  private flip = false;
  /** The pointer is on the bubble. */
  private pointed = false;

  /** When he has asked to be shown the place. */
  private ledAt = Number.NEGATIVE_INFINITY;
  private cheerAt = Number.NEGATIVE_INFINITY;
  private cheering = false;
  private glideUntil = 0;

  constructor(private readonly calls: OverlayCalls) {}

  get visible(): boolean {
    return this.shown && (this.room !== null || this.cheering);
  }

  /** Where the bubble stands, in its own words; empty while it is hidden. */
  get place(): string {
    return this.visible ? (this.dom?.bubble.dataset.at ?? '') : '';
  }

  /** All but its target lies in the dark. */
  get dims(): boolean {
    return this.visible && this.dom?.root.classList.contains('tut-dim') === true;
  }

  render(step: ShownStep | null, rectOf: RectOf): void {
    const now = performance.now();
    if (this.cheering) {
      const age = now - this.cheerAt;
      if (age < CHEER_MS && (!step || age < CHEER_LEAST_MS)) return;
      this.endCheer();
    }
    const found = step && step.view.anchor.k !== 'none' ? rectOf(step.view.anchor) : null;
    // What comes into the picture by itself doesn't take the bubble from under the pointer.
    const target = found?.state === 'on' && this.pointed && this.docked ? { ...found, state: 'off' as const } : found;
    if (!step || (step.view.anchor.k !== 'none' && (!target || target.state === 'hid'))) {
      if (!step) this.confirm = false;
      this.hide();
      return;
    }
    const dom = (this.dom ??= this.build());
    const appeared = !this.shown;
    if (appeared) {
      this.shown = true;
      dom.root.classList.remove('tut-off');
      this.spot = this.docked = null;
    }
    const on = target?.state === 'on';
    const changed = this.write(dom, step, target, appeared);
    this.look(dom, step.view, on, on && now - this.ledAt < LED_MS);
    if (changed.buttons) this.docked = null;
    const screen = `${innerWidth}x${innerHeight}`;
    const stale = changed.layout || screen !== this.screen || now - this.measuredAt >= MEASURE_EVERY;
    if (stale) this.measure(dom, step.view.world === true, now);
    this.screen = screen;
    if (!this.room) return;
    // What has grown under the bubble is free at once, not at the end of a glide.
    const hides = changed.buttons && this.hides(dom);
    if (hides) this.spot = null;
    if (changed.buttons && !appeared && !hides) this.glide(dom, now);
    else if (appeared || hides || now >= this.glideUntil) dom.root.classList.remove('tut-move');
    if (on && target) this.standBeside(dom, step.view, target, { fresh: changed.buttons, stale, now });
    else this.standBelow(dom, stale);
    this.showGesture(dom, step.view, on);
  }

  /** A short word of praise in place of the bubble. */
  cheer(): void {
    const { dom, room } = this;
    if (!dom || !this.shown || !room) return;
    const before = dom.bubble.getBoundingClientRect();
    this.cheering = true;
    this.cheerAt = performance.now();
    dom.root.classList.remove('tut-move');
    dom.root.classList.add('tut-cheer');
    const { offsetWidth, offsetHeight } = dom.bubble;
    const x = before.x + (before.width - offsetWidth) / 2;
    moveTo(dom.bubble, x, before.y + (before.height - offsetHeight) / 2);
    this.room = null;
  }

  endCheer(): void {
    this.cheering = false;
    this.dom?.root.classList.remove('tut-cheer');
    this.room = null;
    this.measuredAt = Number.NEGATIVE_INFINITY;
  }

  hide(): void {
    if (!this.shown) return;
    this.shown = this.pointed = false;
    this.dom?.root.classList.add('tut-off');
  }

  // Contents

  private write(
    dom: BubbleDom,
    { step, view, n, of }: ShownStep,
    target: TargetRect | null,
    appeared: boolean,
  ): { layout: boolean; buttons: boolean } {
    if (!this.bubbleKey.startsWith(`${step.id}|`)) this.confirm = false;
    const { confirm } = this;
    this.anchor = view.anchor;
    const bubbleKey = `${step.id}|${view.phase}`;
    if (bubbleKey !== this.bubbleKey) this.ledAt = Number.NEGATIVE_INFINITY;
    const textKey = confirm ? 'tut.quit.ask' : `${view.text}|${JSON.stringify(view.params ?? '')}|${n}/${of}`;
    const buttonKey = `${confirm}|${target?.state === 'off'}|${view.ok === true}`;
    const buttons = appeared || bubbleKey !== this.bubbleKey || buttonKey !== this.buttonKey;
    const layout = buttons || textKey !== this.textKey;
    if (layout) {
      dom.text.innerHTML = confirm ? t('tut.quit.ask') : t(view.text, view.params);
      dom.page.textContent = of > 0 ? t('tut.step', { n, of }) : '';
      dom.ok.hidden = !view.ok;
      dom.show.hidden = target?.state !== 'off';
      dom.acts.hidden = confirm;
      dom.close.hidden = confirm;
      dom.confirm.hidden = !confirm;
    }
    this.bubbleKey = bubbleKey;
    this.textKey = textKey;
    this.buttonKey = buttonKey;
    return { layout, buttons };
  }

  private look(
    { root, ring, hand, finger }: BubbleDom,
    { world, dim, gesture }: StepView,
    on: boolean,
    led: boolean,
  ): void {
    const key = `${world}|${dim}|${on}|${gesture}|${led}`;
    if (key === this.lookKey) return;
    this.lookKey = key;
    root.classList.toggle('tut-world', world === true);
    root.classList.toggle('tut-dim', dim === true && on);
    root.classList.toggle('tut-led', led);
    root.classList.toggle('tut-touch', touch);
    ring.hidden = !on;
    hand.hidden = gesture === undefined || (gesture === 'tap' && !on);
    hand.className = gesture ? `tut-hand tut-g-${gesture}` : 'tut-hand';
    finger.textContent = gesture === 'tap' || gesture === 'drag' ? '👆' : '';
    this.flip = false;
  }

  // Place

  private measure({ root, bubble }: BubbleDom, world: boolean, now: number): void {
    this.measuredAt = now;
    const { offsetWidth: w, offsetHeight: h } = bubble;
    if (!w || !h) {
      this.room = null;
      return;
    }
    const inset = getComputedStyle(root);
    const px = (value: string): number => Number.parseFloat(value) || 0;
    const x0 = EDGE + px(inset.paddingLeft);
    const boards = world ? [] : panelsOf(BOARDS, 1);
    const y0 = EDGE + Math.max(px(inset.paddingTop), ...boards.map((board) => board.y + board.h));
    this.room = {
      wide: innerWidth >= innerHeight,
      bubble: { w, h },
      x0,
      y0,
      x1: Math.max(x0, innerWidth - EDGE - px(inset.paddingRight) - w),
      y1: Math.max(y0, innerHeight - EDGE - px(inset.paddingBottom) - h),
      panels: [
        ...panelsOf(world ? WORLD_PANELS : CITY_PANELS, 1),
        ...panelsOf(world ? WORLD_CONTROLS : CITY_CONTROLS, CONTROL_WEIGHT),
        ...(world
          ? []
          : [
              ...panelsOf(`${CITY_NEWS}, ${onLowScreen() ? GOAL_FOLDED : GOAL}`, FREE_WEIGHT),
              ...panelsOf(CITY_GROUPS, 0),
            ]),
      ],
      selbar: world ? null : boxOf('#selbar.show'),
    };
  }

  private standBeside(
    dom: BubbleDom,
    { gesture }: StepView,
    rect: TargetRect,
    { fresh, stale, now }: { fresh: boolean; stale: boolean; now: number },
  ): void {
    const { room } = this;
    if (!room) return;
    this.docked = null;
    const cx = rect.x + rect.w / 2;
    const cy = rect.y + rect.h / 2;
    const w = Math.max(RING_LEAST, Math.round(rect.w) + 12);
    const h = Math.max(RING_LEAST, Math.round(rect.h) + 12);
    const ring = { x: cx - w / 2, y: cy - h / 2, w, h };
    dom.ring.style.width = `${w}px`;
    dom.ring.style.height = `${h}px`;
    moveTo(dom.ring, ring.x, ring.y);

    const keep = gesture === 'tap' ? this.pointAt(dom, ring) : ring;
    if (fresh || stale || !this.spot) this.host = hostPanel(room, cx, cy);
    const target: Target = { keep, cx, cy, host: this.host };
    const old = this.spot;
    if (fresh || !old) this.spot = pickSide(room, target);
    else if (stale) this.spot = pickSide(room, target, old);
    else if (placeBeside(room, target, old).over > 0) this.spot = pickSide(room, target);
    const spot = this.spot ?? pickSide(room, target);
    if (old && old.side !== spot.side && now >= this.glideUntil) this.glide(dom, now);

    const { x, y, over, past } = placeBeside(room, target, spot);
    // From beyond a panel the tail would point at that panel's other buttons.
    if (over > 0 || past) delete dom.bubble.dataset.s;
    else {
      dom.bubble.dataset.s = spot.side;
      const along = (at: number, size: number): number => clamp(at, TAIL, size - TAIL);
      const across = spot.side === 'r' || spot.side === 'l';
      const arrowX = across ? (spot.side === 'r' ? 1 : room.bubble.w - 1) : along(cx - x, room.bubble.w);
      const arrowY = across ? along(cy - y, room.bubble.h) : spot.side === 'b' ? 1 : room.bubble.h - 1;
      moveTo(dom.arrow, arrowX, arrowY, ' rotate(45deg)');
    }
    moveTo(dom.bubble, x, y);
  }

  /** The hand taps from below, or from above where there is no room; gives what the bubble must leave free. */
  private pointAt({ hand, finger }: BubbleDom, ring: Box): Box {
    const flip = ring.y + ring.h + HAND_H > innerHeight - 2;
    if (flip !== this.flip) {
      this.flip = flip;
      hand.classList.toggle('tut-flip', flip);
      finger.textContent = flip ? '👇' : '👆';
    }
    moveTo(hand, ring.x + ring.w / 2, flip ? ring.y + 4 : ring.y + ring.h - 4);
    return { ...ring, y: flip ? ring.y - HAND_H : ring.y, h: ring.h + HAND_H };
  }

  private standBelow({ bubble }: BubbleDom, stale: boolean): void {
    const { room } = this;
    if (!room) return;
    const hides = ({ x, y }: { x: number; y: number }): number =>
      x > room.x1 || y > room.y1 ? Number.POSITIVE_INFINITY : cover(room, x, y);
    // Where it has appeared it stays, as long as nothing more comes to lie under it.
    if (!this.docked || (stale && hides(this.docked) > this.docked.hides)) {
      const place = dock(room, innerWidth);
      this.docked = { ...place, hides: hides(place) };
    }
    this.spot = null;
    delete bubble.dataset.s;
    moveTo(bubble, this.docked.x, this.docked.y);
  }

  private showGesture({ hand }: BubbleDom, { gesture }: StepView, on: boolean): void {
    if (!this.room || !gesture || gesture === 'tap') return;
    const floor = on || !this.docked ? innerHeight : this.docked.y;
    moveTo(hand, innerWidth / 2, Math.max(this.room.y0 + 48, Math.min(0.44 * innerHeight, floor - 58)));
  }

  private hides({ bubble }: BubbleDom): boolean {
    const { x, y } = bubble.getBoundingClientRect();
    return this.room !== null && cover(this.room, x, y) > 0;
  }

  private glide({ root }: BubbleDom, now: number): void {
    root.classList.add('tut-move');
    this.glideUntil = now + GLIDE_MS;
  }

  // Buttons

  private build(): BubbleDom {
    const dom = buildBubble();
    dom.bubble.addEventListener('pointerdown', (event) => event.stopPropagation());
    dom.bubble.addEventListener('click', (event) => event.stopPropagation());
    dom.bubble.addEventListener('pointerenter', () => {
      this.pointed = true;
    });
    dom.bubble.addEventListener('pointerleave', () => {
      this.pointed = false;
    });
    const press = (name: string, value: string, button: HTMLElement): void => {
      if (!this.cheering) this.acts[name]?.(value, button);
    };
    onPress(dom.bubble, 'tut', press);
    const remeasure = (): void => {
      this.screen = '';
    };
    addEventListener('resize', remeasure);
    addEventListener('orientationchange', remeasure);
    return dom;
  }

  /** The costly ones end a lesson, or all of them. */
  private readonly acts: Readonly<Record<string, Action>> = {
    ok: costly(() => this.calls.ok()),
    skip: costly(() => this.calls.skip()),
    show: () => {
      if (this.anchor.k !== 'dom') this.ledAt = performance.now();
      this.pointed = false;
      this.calls.focus(this.anchor);
    },
    x: () => {
      this.confirm = true;
    },
    no: () => {
      this.confirm = false;
    },
    yes: costly(() => {
      this.confirm = false;
      this.calls.quit();
    }),
  };
}

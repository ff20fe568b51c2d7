/*
 * Collects pointer, wheel and key events as they come and hands them over as one input whenever
 * read is called. Lasting things, such as held keys, pointers that are down and the stick, are
 * looked at afresh in each read; single presses wait in wish until the next read empties it. The
 * chosen foe outlives both. Zoom skips this path and goes straight to the view. Handlers work on
 * the run and view last given to see or read, and dispose ends all listening for good.
 */
import type { CueName } from '../../../art/sound/cues';
import { clamp } from '../../../core/math';
import { clearInput, neutralInput } from '../../../game/vale/input';
import { SKILL_RULES } from '../../../game/vale/numbers';
import { heroAt, isTargetable, unitById } from '../../../game/vale/state';
import type { TitanState, TitanStepInput } from '../../../game/vale/types';
import type { TitanView } from '../view/scene';
import { deedOf, HELD, isForeign, type KeyDeed, nextHero, nextTarget } from './keys';
import { Stick, WALK_SIDE } from './stick';

/** Turns thumbs, mouse and keys into what the lord does in one step of the run. Nothing else reaches the run. */

/** What controls and signs need of the picture. */
export type HudView = Pick<TitanView, 'yaw' | 'pickFoe' | 'zoom' | 'ground' | 'screen' | 'leaveRoom'>;

interface InputHooks {
  readonly joy: HTMLElement;
  readonly knob: HTMLElement;
  /** Pause, help or bag lie over the run. */
  menu(): boolean;
  /**
   * The pause and bag keys are handled before menu() is asked, so both hooks can be called while a
   * menu is already open.
   */
  onPause(): void;
  onBag(): void;
  /** He has called on somebody who has fallen. */
  onFallen(): void;
  sfx(cue: CueName): void;
  /** A dialog of the game lies over everything. */
  modal(): boolean;
}

/**
 * x0, y0 and t0 keep where and when it went down; x and y follow it. The kind k may change on the
 * way: to 'pinch' when a second finger comes, to 'dead' when nothing more shall come of it.
 */
interface Pointer {
  /** The control it went down on, or what the touch turned into. */
  k: string;
  readonly el: Element | null;
  readonly x0: number;
  readonly y0: number;
  x: number;
  y: number;
  readonly mouse: boolean;
  readonly t0: number;
}

const PRESSED = 'axh-pr';
/** A skill button dragged farther than this aims. */
const DRAG = { least: 22, perMetre: 6, from: 2 } as const;
/**
 * The second finger must come within ms of the first, which must have moved less than still
 * pixels. least is the smallest distance counted between two fingers.
 */
const PINCH = { ms: 350, still: 14, least: 20 } as const;
/**
 * A wheel that reports 3 lines counts as 99 pixels and zooms by exp(99 × 0.0012), about 1.13. The
 * cap of 200 keeps one event within a factor of about 1.27 either way.
 */
const WHEEL = { rate: 0.0012, most: 200, line: 33 } as const;
/**
 * Walking directions are held to steps of 1/64.
 */
const QUANTUM = 64;

/**
 * Reads one character, so slots above 9 would not work: 'sk2' gives 2.
 */
const slotOf = (k: string): number => Number(k.at(-1));
const moved = ({ x, y, x0, y0 }: Pointer): number => Math.hypot(x - x0, y - y0);
/**
 * The lower bound keeps the ratio in stretch finite when two fingers meet.
 */
const between = (a: Pointer, b: Pointer): number => Math.max(PINCH.least, Math.hypot(a.x - b.x, a.y - b.y));

export class TitanInput {
  /** The foe that the lord has chosen. */
  tgt = -1;
  /** Where a skill that is being dragged would go. */
  readonly aim = { on: false, x: 0, z: 0 };
  /**
   * True while the latest pointer was a mouse. A touch clears it, so that an old cursor position
   * no longer aims.
   */
  mouse = false;
  private readonly pointers = new Map<number, Pointer>();
  /**
   * Codes of the keys that are down. A keyup removes its code even while a menu is open, so no key
   * sticks behind one.
   */
  private readonly held = new Set<string>();
  private readonly stick: Stick;
  private readonly out = neutralInput();
  private readonly way = { x: 0, y: 0 };
  /**
   * One signal stands behind every listener, also those on window and document, which would
   * outlive the root.
   */
  private readonly off = new AbortController();
  /** Asked for since the last step; the next one takes it. */
  private wish = { atk: false, sk: -1, dodge: false, ctl: -1, cmd: -1, pot: false, aim: false, x: 0, z: 0 };
  private mouseAt = { in: false, onControl: false, x: 0, y: 0 };
  /**
   * Distance between the two fingers at the last zoom, the base for the next one.
   */
  private pinch = PINCH.least as number;
  private run: TitanState | null = null;
  private view: HudView | null = null;

  constructor(
    private readonly root: HTMLElement,
    private readonly hooks: InputHooks,
  ) {
    this.stick = new Stick(hooks.joy, hooks.knob);
    const { signal } = this.off;
    root.addEventListener('pointerdown', (event) => this.down(event), { signal });
    root.addEventListener('pointermove', (event) => this.move(event), { signal });
    root.addEventListener('pointerup', (event) => this.up(event, true), { signal });
    root.addEventListener('pointercancel', (event) => this.up(event, false), { signal });
    // Somebody else has the finger now, and hears of its end in our place.
    root.addEventListener('lostpointercapture', (event) => event.target === root && this.up(event, false), { signal });
    root.addEventListener('pointerleave', ({ pointerType }) => this.leave(pointerType), { signal });
    // Not passive, because the handler has to call preventDefault to stop the page from scrolling.
    root.addEventListener('wheel', (event) => this.wheel(event), { signal, passive: false });
    // Listens in the capture phase on the window, so it gets a key before the elements of the page
    // do.
    addEventListener('keydown', (event) => this.key(event), { signal, capture: true });
    addEventListener('keyup', ({ code }) => this.held.delete(code), { signal, capture: true });
    // A key let go while another window has the focus sends no keyup here, and the lord would walk
    // on.
    addEventListener('blur', () => this.release(), { signal });
    document.addEventListener('visibilitychange', () => document.hidden && this.release(), { signal });
  }

  see(run: TitanState, view: HudView): void {
    this.run = run;
    this.view = view;
  }

  /** Lets go of everything. */
  release(): void {
    // Wishes are not withdrawn: a press made just before the release still counts in the next
    // read.
    this.forget();
    this.held.clear();
    this.mouseAt.in = false;
  }

  private forget(): void {
    // The marks must go before the map is cleared, as only the pointers know their elements.
    for (const { el } of this.pointers.values()) el?.classList.remove(PRESSED);
    this.pointers.clear();
    this.stick.release();
    this.aim.on = false;
  }

  dispose(): void {
    this.release();
    this.off.abort();
  }

  // One step

  read(run: TitanState, view: HudView): TitanStepInput {
    this.see(run, view);
    const out = clearInput(this.out);
    // Runs even under a menu, so a foe that can't be targeted any more is dropped at once.
    if (this.tgt >= 0 && !isTargetable(unitById(run, this.tgt))) this.tgt = -1;
    // Under a menu the input stays as clearInput left it, but the wishes are still emptied below.
    // A press made before the menu opened can't go off after it closes.
    if (!this.hooks.menu()) {
      this.walk(out, view.yaw());
      const { wish } = this;
      out.atk = wish.atk || this.held.has('KeyJ') || this.holds('atk') || this.holds('matk');
      out.tgt = this.tgt;
      out.sk = wish.sk;
      out.dodge = wish.dodge;
      out.ctl = wish.ctl;
      out.cmd = wish.cmd;
      out.pot = wish.pot;
      this.point(out, view);
    }
    // x and z may keep old values, since point reads them only while aim is true. None is -1 and
    // not 0, because 0 is a real slot.
    Object.assign(this.wish, { atk: false, sk: -1, dodge: false, ctl: -1, cmd: -1, pot: false, aim: false });
    return out;
  }

  private holds(kind: string): boolean {
    for (const { k } of this.pointers.values()) if (k === kind) return true;
    return false;
  }

  private walk(out: TitanStepInput, yaw: number): void {
    const { way, held } = this;
    // A grabbed stick beats the keys completely; the two are never added.
    if (this.stick.pointer >= 0) this.stick.read(way);
    else {
      const pressed = (a: string, b: string): number => (held.has(a) || held.has(b) ? 1 : 0);
      // Opposite keys cancel out. W and D together give (1, -1) with length 1.41, which is cut to
      // about 0.71 each, so a diagonal is no faster.
      way.x = pressed('KeyD', 'ArrowRight') - pressed('KeyA', 'ArrowLeft');
      way.y = pressed('KeyS', 'ArrowDown') - pressed('KeyW', 'ArrowUp');
      const length = Math.hypot(way.x, way.y);
      if (length > 1) {
        way.x /= length;
        way.y /= length;
      }
    }
    if (way.x === 0 && way.y === 0) return;
    // Turns the direction on the screen by the yaw of the picture. At yaw 0 it passes unchanged,
    // and W gives mz = -1.
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    let mx = Math.round((cos * way.x + sin * way.y) * QUANTUM) / QUANTUM;
    let mz = Math.round((cos * way.y - sin * way.x) * QUANTUM) / QUANTUM;
    const length = Math.hypot(mx, mz);
    // Rounding can push the length over 1. Walking right at a yaw of 15° gives 62/64 and -17/64,
    // length about 1.004; scaled and cut toward zero it becomes 61/64 and -16/64. Rounding again
    // here could exceed 1 once more.
    if (length > 1) {
      mx = Math.trunc((mx / length) * QUANTUM) / QUANTUM;
      mz = Math.trunc((mz / length) * QUANTUM) / QUANTUM;
    }
    out.mx = mx;
    out.mz = mz;
  }

  /** A dragged skill goes where it was dragged; a mouse aims all the time. */
  private point(out: TitanStepInput, view: HudView): void {
    const { wish, mouseAt } = this;
    const at = wish.aim
      ? wish
      : this.mouse && mouseAt.in && !mouseAt.onControl
        ? view.ground(mouseAt.x, mouseAt.y)
        : null;
    if (!at) return;
    out.aim = true;
    out.ax = at.x;
    out.az = at.z;
  }

  // Thumbs and mouse

  private down(event: PointerEvent): void {
    const { pointerId, pointerType, clientX: x, clientY: y, button, target } = event;
    this.mouse = pointerType === 'mouse';
    // The first finger on the glass: of all others the page has missed that they were lifted.
    if (pointerType === 'touch' && event.isPrimary) this.forget();
    const el = target instanceof Element ? target.closest('[data-k]') : null;
    const control = (el as HTMLElement | null)?.dataset.k ?? '';
    // Leaves before preventDefault and the capture, so that menus get their events undisturbed.
    if (this.hooks.menu() || control === 'menu') return;
    event.preventDefault();
    // Other mouse buttons do nothing in the run, yet their default is already prevented.
    if (this.mouse && button !== 0) return;
    if (this.mouse) this.mouseAt = { in: true, onControl: control !== '', x, y };
    const pointer: Pointer = { k: control, el, x0: x, y0: y, x, y, mouse: this.mouse, t0: performance.now() };
    if (control) {
      if (!this.press(pointer)) return;
    } else if (!this.pair(pointer)) {
      // A tap or click that meets nobody puts a negative number in tgt and so gives up the chosen
      // foe.
      const foe = this.run && this.view ? this.view.pickFoe(this.run, x, y) : -1;
      const steers = this.stick.pointer >= 0;
      // While one thumb walks, the other hand may point at somebody on its side; anywhere else it takes the stick over.
      const walks = !this.mouse && x < WALK_SIDE * innerWidth && !(steers && foe >= 0);
      pointer.k = walks ? 'joy' : this.mouse ? 'matk' : 'tap';
      if (walks) this.stick.grab(pointerId, x, y);
      else this.tgt = foe;
    }
    // A short tap may begin and end between two pictures.
    if (pointer.k === 'atk' || pointer.k === 'matk') this.wish.atk = true;
    // Stored only after pair has searched the map, or the finger could be paired with itself.
    this.pointers.set(pointerId, pointer);
    try {
      this.root.setPointerCapture(pointerId);
    } catch {
      // The finger has already gone.
    }
  }

  /** A second finger that comes quickly makes a pair that zooms. */
  private pair(second: Pointer): boolean {
    if (second.mouse) return false;
    for (const first of this.pointers.values()) {
      const free = first.k === 'joy' || first.k === 'tap';
      if (!free || second.t0 - first.t0 >= PINCH.ms || moved(first) >= PINCH.still) continue;
      // Without this the lord would go on walking while the fingers zoom.
      if (first.k === 'joy') this.stick.release();
      first.k = second.k = 'pinch';
      this.pinch = between(first, second);
      return true;
    }
    return false;
  }

  /** A control goes down; false when that was all. */
  private press(pointer: Pointer): boolean {
    const { k, el } = pointer;
    const { hooks, wish } = this;
    if (k === 'pause' || k === 'bag') {
      hooks.sfx('click');
      if (k === 'pause') hooks.onPause();
      else hooks.onBag();
      return false;
    }
    // The pointer is kept but no change of hero is wished for.
    if (k.startsWith('por') && this.run && heroAt(this.run, slotOf(k))?.hero.down) {
      hooks.sfx('error');
      hooks.onFallen();
      return true;
    }
    if (k.startsWith('por') || k.startsWith('cmd')) {
      hooks.sfx('click');
      if (k.startsWith('por')) wish.ctl = slotOf(k);
      else wish.cmd = slotOf(k);
      return true;
    }
    // A skill goes off when its button is let go, so the kind 'dead' is what keeps a cooling one
    // from being cast in up.
    if (k.startsWith('sk') && this.cools(slotOf(k))) {
      hooks.sfx('error');
      pointer.k = 'dead';
      return true;
    }
    // Dodge and potion count at the press, unlike the skills, which wait for a possible drag.
    if (k === 'dodge') wish.dodge = true;
    if (k === 'pot') wish.pot = true;
    el?.classList.add(PRESSED);
    return true;
  }

  private cools(slot: number): boolean {
    const hero = this.run && heroAt(this.run, this.run.ctl);
    // Without a run or a hero in the led slot nothing cools, and the press passes.
    return (hero?.hero.skT[slot] ?? 0) > 0;
  }

  private move({ pointerId, pointerType, clientX: x, clientY: y, buttons, target }: PointerEvent): void {
    if (pointerType === 'mouse') {
      this.mouse = true;
      Object.assign(this.mouseAt, { in: true, x, y });
      // Only asked with no button down: during a drag the root has captured the mouse, and target
      // no longer tells what lies under it.
      if (buttons === 0) this.mouseAt.onControl = target instanceof Element && target.closest('[data-k]') !== null;
    }
    const pointer = this.pointers.get(pointerId);
    if (!pointer) return;
    pointer.x = x;
    pointer.y = y;
    // A skill pressed with the mouse is not dragged; point aims it at the cursor.
    if (pointer.k === 'joy') this.steer(pointerId, x, y);
    else if (pointer.k === 'pinch') this.stretch(pointer);
    else if (pointer.k.startsWith('sk') && !pointer.mouse) this.drag(pointer);
  }

  /** A thumb that lost the stick to another has it back once that one is lifted. */
  private steer(pointerId: number, x: number, y: number): void {
    if (this.stick.pointer < 0) this.stick.grab(pointerId, x, y);
    else if (this.stick.pointer === pointerId) this.stick.move(x, y);
  }

  private stretch(pointer: Pointer): void {
    for (const other of this.pointers.values()) {
      if (other === pointer || other.k !== 'pinch') continue;
      const now = between(pointer, other);
      // Fingers going from 100 to 200 pixels apart give 0.5. The base moves along each time, so
      // each call passes on only the change since the last.
      this.view?.zoom(this.pinch / now);
      this.pinch = now;
    }
  }

  private drag(pointer: Pointer): void {
    const { aim, run, view } = this;
    const length = moved(pointer);
    const led = run?.units[run.ctl];
    // Going back under 22 pixels ends the aiming, and letting go then casts without a spot. The
    // threshold also keeps length from being 0 in the division below.
    aim.on = length >= DRAG.least && led !== undefined;
    if (!aim.on || !led) return;
    // 22 pixels reach 2 metres and 82 reach 2 + 60 / 6 = 12, unless SKILL_RULES.r is less.
    const far = Math.min(SKILL_RULES.r, DRAG.from + (length - DRAG.least) / DRAG.perMetre);
    const [sx, sy] = [(pointer.x - pointer.x0) / length, (pointer.y - pointer.y0) / length];
    const yaw = view?.yaw() ?? 0;
    // The same turn by yaw as in walk, so dragging up the screen and walking up the screen agree.
    aim.x = led.x + (Math.cos(yaw) * sx + Math.sin(yaw) * sy) * far;
    aim.z = led.z + (Math.cos(yaw) * sy - Math.sin(yaw) * sx) * far;
  }

  private up({ pointerId }: PointerEvent, released: boolean): void {
    const pointer = this.pointers.get(pointerId);
    if (!pointer) return;
    // Taken out first, so that the lostpointercapture which follows a normal lift finds nothing to
    // end a second time.
    this.pointers.delete(pointerId);
    pointer.el?.classList.remove(PRESSED);
    const { k } = pointer;
    if (this.stick.pointer === pointerId) this.stick.release();
    // The finger that stays neither walks nor aims.
    if (k === 'pinch') for (const other of this.pointers.values()) if (other.k === 'pinch') other.k = 'dead';
    if (!k.startsWith('sk')) return;
    // A cancelled or lost pointer casts nothing. The spot is copied into the wish, because aim may
    // serve another drag before the next read.
    if (released) {
      const { on, x, z } = this.aim;
      Object.assign(this.wish, { sk: slotOf(k), aim: on, x, z });
      this.hooks.sfx('click');
    }
    this.aim.on = false;
  }

  private leave(pointerType: string): void {
    if (pointerType === 'mouse') this.mouseAt.in = false;
  }

  private wheel(event: WheelEvent): void {
    // Leaves without preventDefault, so that an open menu or dialog can still scroll.
    if (this.hooks.menu() || this.hooks.modal()) return;
    event.preventDefault();
    const delta = event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? WHEEL.line : 1);
    this.view?.zoom(Math.exp(clamp(delta, -WHEEL.most, WHEEL.most) * WHEEL.rate));
  }

  // Keys

  private key(event: KeyboardEvent): void {
    if (isForeign(event)) return;
    const { code, repeat } = event;
    const { hooks } = this;
    if (hooks.modal()) return;
    // Once past the dialog check every key is swallowed, also those without a deed, so neither the
    // browser nor other listeners act on them.
    event.preventDefault();
    event.stopImmediatePropagation();
    const deed = deedOf(code);
    if (deed?.do === 'pause' || deed?.do === 'bag') {
      if (repeat) return;
      if (deed.do === 'pause') hooks.onPause();
      else hooks.onBag();
      return;
    }
    if (hooks.menu()) return;
    // Noted as a wish besides being held, so that a tap shorter than the time between two reads
    // still strikes.
    if (code === 'KeyJ') this.wish.atk = true;
    if (HELD.has(code)) this.held.add(code);
    else if (deed && !repeat) this.obey(deed);
  }

  /**
   * Each wish has room for one value, so of two skills pressed before the same read the later one
   * wins. Target and zoom take effect at once and do not wait for it.
   */
  private obey(deed: KeyDeed): void {
    const { wish, run, hooks } = this;
    switch (deed.do) {
      case 'skill':
        if (this.cools(deed.n)) hooks.sfx('error');
        else wish.sk = deed.n;
        break;
      case 'order':
        wish.cmd = deed.n;
        break;
      case 'hero':
        if (run) wish.ctl = nextHero(run, deed.n);
        break;
      case 'target':
        if (run) this.tgt = nextTarget(run, this.tgt);
        break;
      case 'zoom':
        this.view?.zoom(deed.by);
        break;
      case 'dodge':
        wish.dodge = true;
        break;
      case 'potion':
        wish.pot = true;
    }
  }
}

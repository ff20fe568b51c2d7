import { pressCounts } from '../../windows/press';
import { act, GRAVE } from './acts';
import type { CourtBattle } from './battle';
import { tap } from './taps';

/** Fingers, mouse and keys of a siege. Everything ends with the battle. */

/** Pixels until a press becomes a drag. */
const DRAG_FROM = 8;
const WHEEL = 1.1;
const KEY_ZOOM = 1.15;
/** These have presses of their own, and cards are dragged sideways. */
const OWN_PRESS = 'button, .kkvcards, .kkvbox, .kkvres';

interface Held {
  x: number;
  y: number;
  readonly x0: number;
  readonly y0: number;
  readonly pans: boolean;
}

class Fingers {
  private readonly held = new Map<number, Held>();
  private dragged = false;
  /** Since two fingers have been down; it lasts until all are up. */
  private gesture = false;

  constructor(private readonly battle: CourtBattle) {}

  down({ pointerId, clientX: x, clientY: y, button, shiftKey }: PointerEvent): void {
    if (this.held.size === 0) this.dragged = this.gesture = false;
    this.held.set(pointerId, { x, y, x0: x, y0: y, pans: button > 0 || shiftKey });
    if (this.held.size > 1) this.gesture = true;
  }

  /** How far apart two fingers are, and what lies between them. */
  private span(): readonly [apart: number, x: number, y: number] {
    const [a, b] = [...this.held.values()];
    return a && b ? [Math.max(1, Math.hypot(a.x - b.x, a.y - b.y)), (a.x + b.x) / 2, (a.y + b.y) / 2] : [1, 0, 0];
  }

  move({ pointerId, clientX, clientY }: PointerEvent): void {
    const one = this.held.get(pointerId);
    const eye = this.battle.scene?.eye;
    if (!one || !eye) return;
    const before = this.span();
    const [dx, dy] = [clientX - one.x, clientY - one.y];
    if (this.held.size === 1 && !this.dragged && Math.hypot(clientX - one.x0, clientY - one.y0) <= DRAG_FROM) return;
    one.x = clientX;
    one.y = clientY;
    this.dragged = true;
    if (this.held.size === 2) {
      const after = this.span();
      eye.zoomBy(before[0] / after[0]);
      eye.pan(after[1] - before[1], after[2] - before[2]);
    } else if (this.held.size > 2 || this.gesture) return;
    else if (one.pans) eye.pan(dx, dy);
    else eye.rotate(dx, dy);
  }

  up({ pointerId, clientX, clientY }: PointerEvent): void {
    const one = this.held.get(pointerId);
    this.held.delete(pointerId);
    if (one && !one.pans && !this.dragged && !this.gesture) tap(this.battle, clientX, clientY);
  }

  drop({ pointerId }: PointerEvent): void {
    this.held.delete(pointerId);
  }
}

type Eye = NonNullable<CourtBattle['scene']>['eye'];

const KEYS: Readonly<Record<string, (eye: Eye) => void>> = {
  w: (eye) => eye.pan(0, 44),
  s: (eye) => eye.pan(0, -44),
  a: (eye) => eye.pan(44, 0),
  d: (eye) => eye.pan(-44, 0),
  q: (eye) => eye.rotate(-70, 0),
  e: (eye) => eye.rotate(70, 0),
  r: (eye) => eye.rotate(0, -40),
  f: (eye) => eye.rotate(0, 40),
  '+': (eye) => eye.zoomBy(1 / KEY_ZOOM),
  '-': (eye) => eye.zoomBy(KEY_ZOOM),
  home: (eye) => eye.home(),
};
const SAME_KEYS: Readonly<Record<string, string>> = {
  arrowup: 'w',
  arrowdown: 's',
  arrowleft: 'a',
  arrowright: 'd',
  '=': '+',
};

function press(battle: CourtBattle, event: KeyboardEvent): void {
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  const key = event.key.toLowerCase();
  const move = KEYS[SAME_KEYS[key] ?? key];
  const { scene } = battle;
  if (!move || !scene) return;
  move(scene.eye);
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function listen(battle: CourtBattle): void {
  const { el, host, scene } = battle;
  const { signal } = host;
  const fingers = new Fingers(battle);
  const safely = (step: () => void): void => {
    try {
      step();
    } catch (error) {
      host.fail(error);
    }
  };
  const own = ({ target }: Event): Element | null => (target instanceof Element ? target.closest(OWN_PRESS) : null);
  el.addEventListener(
    'pointerdown',
    (event) => {
      if (own(event)) return;
      el.setPointerCapture(event.pointerId);
      fingers.down(event);
    },
    { signal },
  );
  el.addEventListener('pointermove', (event) => fingers.move(event), { signal });
  el.addEventListener('pointerup', (event) => safely(() => fingers.up(event)), { signal });
  el.addEventListener('pointercancel', (event) => fingers.drop(event), { signal });
  el.addEventListener(
    'click',
    ({ target }) => {
      const button = target instanceof Element ? target.closest('[data-a]') : null;
      const action = button?.getAttribute('data-a');
      if (!button || !action || !pressCounts(button, GRAVE.has(action))) return;
      if (action === 'home' || action === 'again') {
        battle.again = action === 'again';
        host.leave();
      } else safely(() => act(battle, action));
    },
    { signal },
  );
  const wheel = (event: WheelEvent): void => {
    event.preventDefault();
    if (own(event)) el.querySelector('.kkvcards')?.scrollBy(event.deltaY, 0);
    else scene?.eye.zoomBy(event.deltaY > 0 ? WHEEL : 1 / WHEEL);
  };
  el.addEventListener('wheel', wheel, { signal, passive: false });
  addEventListener('keydown', (event) => press(battle, event), { signal, capture: true });
  document.addEventListener(
    'visibilitychange',
    () => {
      battle.acc = 0;
    },
    { signal },
  );
}

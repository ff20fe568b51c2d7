/*
 * Ties pointer, wheel and key events on a siege to its camera and its actions. Hand decides
 * whether a pointer taps, turns, shifts or zooms, press does the same for keys, and listen
 * registers them all under the host's signal, so aborting it removes them together. Presses on
 * buttons go by their action name to act, apart from the two that leave the battle.
 */
import { Fingers } from '../../art/drawing/fingers';
import { onPress } from '../../windows/press';
import { act } from './acts';
import type { CourtBattle } from './battle';
import { tap } from './taps';

/** Fingers, mouse and keys of a siege. Everything ends with the battle. */

/** Pixels until a press becomes a drag. */
const SLIP = 8;
/**
 * Factor of zoom for one wheel event; its inverse undoes it.
 */
const WHEEL = 1.1;
const KEY_ZOOM = 1.15;
/** These have presses of their own, and cards are dragged sideways. */
const OWN_PRESS = 'button, .kkvcards, .kkvbox, .kkvres';

class Hand {
  private readonly fingers = new Fingers();
  /** By another button than the first, or with Shift. */
  private pans = false;

  constructor(private readonly battle: CourtBattle) {}

  down(event: PointerEvent): void {
    this.fingers.down(event);
    // Set afresh with each press, so it describes the latest one.
    this.pans = event.button > 0 || event.shiftKey;
  }

  move(event: PointerEvent): void {
    const drag = this.fingers.move(event);
    const eye = this.battle.scene?.eye;
    if (!drag || !eye) return;
    const { dx, dy, far, pinch } = drag;
    // A pinch acts at once; a single finger must first get beyond SLIP, or every tap would turn
    // the view a little.
    if (pinch) eye.zoomBy(1 / pinch.zoom);
    else if (far <= SLIP) return;
    if (pinch || this.pans) eye.pan(dx, dy);
    else eye.rotate(dx, dy);
  }

  up(event: PointerEvent): void {
    // The finger is let go first, whatever follows: with the tests swapped, a panning pointer
    // would never be released.
    if (this.fingers.up(event) <= SLIP && !this.pans) tap(this.battle, event.clientX, event.clientY);
  }

  drop(event: PointerEvent): void {
    // A cancelled pointer is released but never becomes a tap.
    this.fingers.up(event);
  }
}

type Eye = NonNullable<CourtBattle['scene']>['eye'];

/**
 * Names are in lower case, because press lowers the key before looking it up.
 */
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
  // Leaves the shortcuts of browser and system alone.
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  const key = event.key.toLowerCase();
  const move = KEYS[SAME_KEYS[key] ?? key];
  const { scene } = battle;
  if (!move || !scene) return;
  move(scene.eye);
  event.preventDefault();
  // Only keys used here get this far; others go on to their usual listeners.
  event.stopImmediatePropagation();
}

export function listen(battle: CourtBattle): void {
  const { el, host, scene } = battle;
  const { signal } = host;
  const hand = new Hand(battle);
  // Errors in a tap or an action reach the host instead of ending unseen in an event listener.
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
      // Moves and the release then arrive here even when the pointer leaves the element.
      el.setPointerCapture(event.pointerId);
      hand.down(event);
    },
    { signal },
  );
  el.addEventListener('pointermove', (event) => hand.move(event), { signal });
  el.addEventListener('pointerup', (event) => safely(() => hand.up(event)), { signal });
  el.addEventListener('pointercancel', (event) => hand.drop(event), { signal });
  const pressed = (action: string): void => {
    if (action === 'home' || action === 'again') {
      // Set before leaving, so the choice is in place when the host acts on it.
      battle.again = action === 'again';
      host.leave();
    } else safely(() => act(battle, action));
  };
  onPress(el, 'a', pressed, { signal });
  const wheel = (event: WheelEvent): void => {
    // A long result is read to its end.
    if (event.target instanceof Element && event.target.closest('.kkvres')) return;
    event.preventDefault();
    // Over cards and boxes the wheel moves the row of cards sideways; elsewhere it zooms.
    if (own(event)) el.querySelector('.kkvcards')?.scrollBy(event.deltaY, 0);
    else scene?.eye.zoomBy(event.deltaY > 0 ? WHEEL : 1 / WHEEL);
  };
  // Not passive, since preventDefault would have no effect otherwise.
  el.addEventListener('wheel', wheel, { signal, passive: false });
  // In the capture phase, so it comes before listeners further down the page.
  addEventListener('keydown', (event) => press(battle, event), { signal, capture: true });
  document.addEventListener(
    'visibilitychange',
    () => {
      battle.acc = 0;
    },
    { signal },
  );
}

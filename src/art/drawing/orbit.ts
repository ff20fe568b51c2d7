import type { Vector3 } from 'three';
import { clamp } from '../../core/math';
import { Fingers } from './fingers';

/** The camera of a room that is watched from above: it circles a point of the ground, as fingers, mouse and keys say. */

/** A press that stays this near and this short is a tap. */
const SLIP = 8;
const TAP_MS = 450;
const TURN = 0.006;
const TILT = 0.004;
const WHEEL = 0.1;
const KEY_PAN = 520;
const KEY_TURN = 1.6;
const KEYS = new Set([...'wasdqe', 'arrowup', 'arrowdown', 'arrowleft', 'arrowright']);

export interface Orbit {
  readonly el: HTMLElement;
  readonly focus: Vector3;
  yaw: number;
  pitch: number;
  dist: number;
  /** Where the camera flies by itself, until somebody takes it. */
  goal: object | null;
  /** Keys that are held down. */
  readonly keys: Set<string>;
  readonly reach: {
    readonly near: number;
    readonly far: number;
    readonly flat: number;
    readonly steep: number;
    /** Metres of ground that a pixel moves, seen from a metre; 0 where the camera follows somebody. */
    readonly pan: number;
  };
}

/** What the room itself does with hands. */
interface OrbitRoom {
  /** These have touches of their own, and these a wheel. */
  readonly ownTouch: string;
  readonly ownWheel?: string;
  /** A row that the wheel moves sideways. */
  readonly row?: HTMLElement;
  tap?(clientX: number, clientY: number): void;
  /** Somebody moves the camera. */
  readonly taken?: () => void;
  /** Whether the room has a use of its own for the key. */
  press?(key: string): boolean;
}

export function zoom(view: Orbit, factor: number): void {
  view.dist = clamp(view.dist * factor, view.reach.near, view.reach.far);
}

/** Moves the ground with the finger. */
function pan({ focus, yaw, dist, reach }: Orbit, dx: number, dy: number): void {
  const [across, along] = [1.35 * dx * reach.pan * dist, 0.95 * dy * reach.pan * dist];
  const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
  focus.x += -cos * across + sin * along;
  focus.z += -sin * across - cos * along;
}

export function moveByKeys(view: Orbit, dt: number): void {
  const { keys } = view;
  if (keys.size === 0) return;
  const held = (one: string, other = one): number => Number(keys.has(one) || keys.has(other));
  const dx = held('d', 'arrowright') - held('a', 'arrowleft');
  const dy = held('s', 'arrowdown') - held('w', 'arrowup');
  if (dx || dy) {
    view.goal = null;
    pan(view, dx * KEY_PAN * dt, dy * KEY_PAN * dt);
  }
  view.yaw += (held('q') - held('e')) * KEY_TURN * dt;
}

const within = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

class Hand {
  private readonly fingers = new Fingers();
  private since = 0;
  private turns = false;

  constructor(
    private readonly view: Orbit,
    private readonly room: OrbitRoom,
  ) {}

  press(event: PointerEvent): void {
    if (within(event.target, this.room.ownTouch)) return;
    this.fingers.down(event);
    this.since = event.timeStamp;
    this.turns = event.button === 2 || event.shiftKey;
    // A hand on the picture stops its flight, also when it only rests there.
    this.view.goal = null;
    // The drag goes on when it crosses a tag, or leaves the window.
    this.view.el.setPointerCapture(event.pointerId);
  }

  move(event: PointerEvent): void {
    const { view } = this;
    const drag = this.fingers.move(event);
    if (!drag || drag.far <= SLIP) return;
    const { dx, dy, pinch } = drag;
    view.goal = null;
    this.room.taken?.();
    if (pinch) {
      zoom(view, 1 / pinch.zoom);
      if (view.reach.pan > 0) view.yaw -= pinch.turn;
    } else if (this.turns || view.reach.pan === 0) {
      view.yaw -= TURN * dx;
      view.pitch = clamp(view.pitch + TILT * dy, view.reach.flat, view.reach.steep);
    } else pan(view, -dx, -dy);
  }

  lift(event: PointerEvent): void {
    const still = this.fingers.up(event) <= SLIP && event.timeStamp - this.since <= TAP_MS;
    if (still && !this.turns && event.type === 'pointerup') this.room.tap?.(event.clientX, event.clientY);
  }
}

function listenWheel(view: Orbit, { ownWheel, row, taken }: OrbitRoom, signal: AbortSignal): void {
  const wheel = (event: WheelEvent): void => {
    if (ownWheel && within(event.target, ownWheel)) return;
    event.preventDefault();
    if (row && event.target instanceof Node && row.contains(event.target)) row.scrollLeft += event.deltaY;
    else {
      taken?.();
      zoom(view, 1 + WHEEL * Math.sign(event.deltaY));
    }
  };
  view.el.addEventListener('wheel', wheel, { signal, passive: false });
}

function listenKeys({ keys, reach }: Orbit, room: OrbitRoom, signal: AbortSignal): void {
  const use = (key: string): boolean => {
    if (room.press?.(key)) return true;
    if (reach.pan === 0 || !KEYS.has(key)) return false;
    room.taken?.();
    keys.add(key);
    return true;
  };
  const press = (event: KeyboardEvent): void => {
    const key = event.key.toLowerCase();
    const typed = event.ctrlKey || event.metaKey || event.altKey || within(event.target, 'input, textarea, select');
    if (typed || !use(key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', press, { signal, capture: true });
  addEventListener('keyup', ({ key }) => keys.delete(key.toLowerCase()), { signal, capture: true });
  addEventListener('blur', () => keys.clear(), { signal });
}

/** Gives the camera into the player's hands until the signal. */
export function steerOrbit(view: Orbit, room: OrbitRoom, signal: AbortSignal): void {
  const { el } = view;
  const hand = new Hand(view, room);
  el.addEventListener('pointerdown', (event) => hand.press(event), { signal });
  el.addEventListener('pointermove', (event) => hand.move(event), { signal });
  el.addEventListener('pointerup', (event) => hand.lift(event), { signal });
  el.addEventListener('pointercancel', (event) => hand.lift(event), { signal });
  listenWheel(view, room, signal);
  listenKeys(view, room, signal);
}

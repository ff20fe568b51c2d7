import { heroAt, isActive, isTargetable } from '../../../game/vale/state';
import type { TitanState } from '../../../game/vale/types';

/** What each key of the keyboard does in the Vale, and which hero or foe comes next. */

/** Keys that work for as long as they are down. */
export const HELD: ReadonlySet<string> = new Set([
  ...['KeyW', 'KeyA', 'KeyS', 'KeyD', 'KeyJ'],
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'],
]);

export type KeyDeed =
  | { readonly do: 'pause' | 'bag' | 'dodge' | 'potion' | 'target' }
  | { readonly do: 'skill' | 'order'; readonly n: number }
  | { readonly do: 'hero'; readonly n: 1 | -1 }
  | { readonly do: 'zoom'; readonly by: number };

const ZOOM_STEP = 1.12;
const zoomIn: KeyDeed = { do: 'zoom', by: 1 / ZOOM_STEP };
const zoomOut: KeyDeed = { do: 'zoom', by: ZOOM_STEP };

const DEEDS: Readonly<Record<string, KeyDeed>> = {
  KeyP: { do: 'pause' },
  KeyI: { do: 'bag' },
  KeyB: { do: 'bag' },
  Space: { do: 'dodge' },
  ShiftLeft: { do: 'dodge' },
  ShiftRight: { do: 'dodge' },
  KeyQ: { do: 'hero', n: -1 },
  KeyE: { do: 'hero', n: 1 },
  Tab: { do: 'target' },
  KeyH: { do: 'potion' },
  KeyR: { do: 'potion' },
  Equal: zoomIn,
  NumpadAdd: zoomIn,
  Minus: zoomOut,
  NumpadSubtract: zoomOut,
  KeyZ: { do: 'order', n: 0 },
  KeyX: { do: 'order', n: 1 },
  KeyC: { do: 'order', n: 2 },
};

export function deedOf(code: string): KeyDeed | undefined {
  const digit = /^(?:Digit|Numpad)([1-4])$/.exec(code)?.[1];
  if (digit) return { do: 'skill', n: Number(digit) - 1 };
  return Object.hasOwn(DEEDS, code) ? DEEDS[code] : undefined;
}

/** Left for the browser and for whoever types. */
export function isForeign({ ctrlKey, metaKey, altKey, code, target }: KeyboardEvent): boolean {
  const typing = target instanceof Element && target.matches('input, textarea, select');
  return ctrlKey || metaKey || altKey || /^F\d/.test(code) || typing;
}

/** The next hero on his feet, or -1. */
export function nextHero(run: TitanState, step: 1 | -1): number {
  let slot = run.ctl;
  for (let i = 0; i < 4; i++) {
    slot = (slot + step + 4) % 4;
    if (isActive(heroAt(run, slot))) return slot === run.ctl ? -1 : slot;
  }
  return -1;
}

const REACH = 30;

/** The foe after this one, from near to far; -1 when none is near. */
export function nextTarget(run: TitanState, target: number): number {
  const led = run.units[run.ctl];
  if (!led) return -1;
  const away = (unit: { x: number; z: number }) => (unit.x - led.x) ** 2 + (unit.z - led.z) ** 2;
  const near = run.units
    .filter((unit) => unit.side === 1 && isTargetable(unit) && away(unit) <= REACH * REACH)
    .sort((a, b) => away(a) - away(b));
  const now = near.findIndex(({ id }) => id === target);
  return near[(now + 1) % near.length]?.id ?? -1;
}

import { Color } from 'three';
import { vi } from 'vitest';
import type { Room } from '../art/drawing/room';
import type { Shell } from './context';
import { Stage } from './stage';

/** A page with a city on it, for tests of the stage and its doors. */

/** What is on the page, and the classes of its body. */
export const page = new Set<unknown>();
export const body = new Set<string>();
let keys = new EventTarget();

export const press = (key: string): void => void keys.dispatchEvent(Object.assign(new Event('keydown'), { key }));

/** The lord looks at something else, or comes back. */
export function hidePage(hidden: boolean): void {
  Object.assign(document, { hidden });
  keys.dispatchEvent(new Event('visibilitychange'));
}

/** A room that tells what happens to it. */
export function roomCalled(name: string, more: Partial<Room> = {}) {
  const el = { name, addEventListener() {}, remove: () => page.delete(name) } as unknown as HTMLElement;
  return { el, frame: vi.fn(), close: vi.fn(), left: vi.fn(), ...more };
}

export function emptyPage(): void {
  page.clear();
  body.clear();
  keys = new EventTarget();
  const toggle = (name: string, on: boolean) => (on ? body.add(name) : body.delete(name));
  const classList = { add: (name: string) => body.add(name), remove: (name: string) => body.delete(name), toggle };
  const append = ({ name }: { name: string }) => page.add(name);
  const addEventListener = keys.addEventListener.bind(keys);
  vi.stubGlobal('document', { body: { classList, append }, hidden: false, addEventListener });
  vi.stubGlobal('addEventListener', addEventListener);
}

export function game() {
  const renderer = {
    toneMapping: 4,
    toneMappingExposure: 1.2,
    outputColorSpace: 'srgb',
    autoClear: true,
    shadowMap: { enabled: true, type: 2, autoUpdate: false, needsUpdate: false },
    clear: new Color(0x102030),
    getClearColor: (into: Color) => into.copy(renderer.clear),
    getClearAlpha: () => 1,
    setClearColor: (color: Color) => renderer.clear.copy(color),
    setRenderTarget: vi.fn(),
  };
  const heldDraw = (draw: () => void): void => draw();
  const view = { renderer, inputLocked: false, inLair: false, holdPost: vi.fn(), invalidate: vi.fn(), heldDraw };
  const modal = { classList: { remove() {} }, dataset: {} };
  const windows = { cube: {}, tours: {} };
  const ui = {
    redraw: vi.fn(),
    toast: vi.fn(),
    windows,
    modal,
    actions: new Map(),
    track() {},
    hold() {},
    closeLeft() {},
  };
  const session = { serverNow: () => 0, listen() {}, news: { last: {} } };
  const city = { root: {}, shownCity: {}, watchId: null, name: 'ada', courtViews: {} };
  const parts = { ...city, view, ui, session } as unknown as Shell;
  const stage = new Stage(parts);
  return { stage, view, renderer, ui, shell: { ...parts, stage } };
}

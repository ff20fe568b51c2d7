/*
 * Runs the real window on a page made of bare event targets, and counts how often its clock
 * rewrites the panel while a pointer is down and after it is released.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CourtDesigner } from './designer';
import type { DesignerHost } from './host';

/**
 * Hoisted, because the mocks below are moved above the imports and need it by then.
 */
const drawn = vi.hoisted((): string[] => []);
vi.mock('../../../windows/kit/morph', () => ({ morphHtml: (_: unknown, html: string) => drawn.push(html) }));
// A text taken from the clock, so that render doesn't stop at unchanged html.
vi.mock('./panel', () => ({ panelHtml: () => [`${performance.now()}`, ''] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A part of the page that hears presses. */
class Part extends EventTarget {
  readonly parts = new Map<string, Part>();
  readonly names = new Set<string>();
  readonly dataset = {};
  readonly classList = {
    add: (name: string) => this.names.add(name),
    contains: (name: string) => this.names.has(name),
    toggle() {},
  };
  querySelector(name: string): Part {
    // The same name gives the same part, so the test's event reaches the window's listener.
    const part = this.parts.get(name) ?? new Part();
    this.parts.set(name, part);
    return part;
  }
  querySelectorAll = () => [];
  getContext = () => null;
  append() {}
  focus() {}
}

test('the clock changes no button under a finger', () => {
  vi.useFakeTimers();
  const page = new EventTarget();
  const document = Object.assign(new EventTarget(), { createElement: () => new Part(), body: new Part() });
  vi.stubGlobal('document', document);
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('getComputedStyle', () => ({}));
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
    },
  );
  const host = { root: {}, views: {}, now: () => 0, net: { info: async () => null } } as unknown as DesignerHost;
  const designer = new CourtDesigner(host);
  designer.open();
  const ticks = (): number => {
    // Emptied in place, as the mock holds this very array.
    drawn.length = 0;
    vi.advanceTimersByTime(3000);
    return drawn.length;
  };
  const free = ticks();
  designer.el.querySelector('.kkside')?.dispatchEvent(new Event('pointerdown'));
  const held = ticks();
  // Released on the page, not on the panel: that ends the hold too.
  page.dispatchEvent(new Event('pointerup'));
  expect([free > 0, held, ticks()]).toEqual([true, 0, free]);
});

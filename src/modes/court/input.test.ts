/*
 * Drives listen with made-up pointer events and counts how often it reports a tap. The element and
 * the page are plain event targets, so no browser is needed.
 */
import { expect, test, vi } from 'vitest';
import type { CourtBattle } from './battle';
import { listen } from './input';
import { tap } from './taps';

// Replaced by a counter, so no scene is needed to tell what was hit.
vi.mock('./taps', () => ({ tap: vi.fn() }));
vi.stubGlobal('Element', class {});
vi.stubGlobal('document', { addEventListener() {} });

test('in a siege a finger counts after another was lost, and is no tap once the other hand has pressed something', () => {
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page));
  const el = Object.assign(new EventTarget(), { setPointerCapture() {} });
  listen({ el, host: {} } as unknown as CourtBattle);
  const finger = (type: string, pointerId: number, isPrimary = true): void => {
    const event = Object.assign(new Event(type), { pointerId, isPrimary, clientX: 9, clientY: 9, button: 0 });
    el.dispatchEvent(event);
  };
  // Finger 1 is never lifted; finger 2 must count all the same.
  finger('pointerdown', 1);
  finger('pointerdown', 2);
  finger('pointerup', 2);
  expect(tap).toHaveBeenCalledTimes(1);

  finger('pointerdown', 3);
  // Sent to the page alone, so the element's own listener does not see it.
  page.dispatchEvent(new Event('pointerdown'));
  finger('pointerup', 3);
  expect(tap).toHaveBeenCalledTimes(1);
});

import { expect, test, vi } from 'vitest';
import { flush, save } from './save';
import type { GameSession } from './session';

vi.stubGlobal('WebSocket', { OPEN: 1 });

const sessionOn = (send: () => void): GameSession =>
  ({
    ...{ watching: false, live: true, online: true, ws: { readyState: 1, send }, root: {}, k: 0, at: 0 },
    ...{ saving: false, lastUp: Number.NEGATIVE_INFINITY, awaited: 0, saveNo: 0, due: 0, era: 0 },
    ...{ res: new Map(), sentRes: new Map(), sentOrders: new Map(), pings: new Map() },
  }) as unknown as GameSession;

test('on a slow line no save goes before the last one has arrived', async () => {
  const session = sessionOn(vi.fn());
  expect(save(session)).toBe(1);
  await vi.waitFor(() => expect(session.saving).toBe(false));
  session.lastUp -= 60_000;
  session.pings.set(1, 0);
  expect(save(session)).toBe(0);
  // The server has it, and never says whether it was any good.
  session.pings.clear();
  expect(save(session)).toBe(2);
  await vi.waitFor(() => expect(session.saving).toBe(false));
});

test('a save that is still being packed when a later one goes stays here', async () => {
  const send = vi.fn();
  const session = sessionOn(send);
  save(session);
  // The page is about to be hidden.
  save(session, true);
  await vi.waitFor(() => expect(session.saving).toBe(false));
  expect(send.mock.calls.map(([text]) => JSON.parse(text).no)).toEqual([2]);
});

test('whoever has been shut out with a save on its way waits for nothing', async () => {
  const session = Object.assign(sessionOn(vi.fn()), { halted: true, awaited: 1, lastUp: performance.now() });
  const pause = vi.spyOn(globalThis, 'setTimeout');
  await flush(session);
  expect(pause).not.toHaveBeenCalled();
  pause.mockRestore();
});

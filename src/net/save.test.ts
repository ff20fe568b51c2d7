import { expect, test, vi } from 'vitest';
import { save } from './save';
import type { GameSession } from './session';

test('a save that is still being packed when a later one goes stays here', async () => {
  vi.stubGlobal('WebSocket', { OPEN: 1 });
  const send = vi.fn();
  const session = {
    ...{ watching: false, live: true, online: true, ws: { readyState: 1, send }, root: {}, k: 0, at: 0 },
    ...{ saving: false, lastUp: Number.NEGATIVE_INFINITY, awaited: 0, saveNo: 0, due: 0, era: 0 },
    ...{ res: new Map(), sentRes: new Map(), sentOrders: new Map() },
  } as unknown as GameSession;
  save(session);
  // The page is about to be hidden.
  save(session, true);
  await vi.waitFor(() => expect(session.saving).toBe(false));
  expect(send.mock.calls.map(([text]) => JSON.parse(text).no)).toEqual([2]);
  vi.unstubAllGlobals();
});

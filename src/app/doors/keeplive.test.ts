import { expect, test, vi } from 'vitest';
import type { KeepOverview } from '../../net/records/keep';
import { emptyPage, game, roomCalled } from '../teststage';
import { keepLiveDoor } from './keeplive';

const openKeepLiveNet = vi.hoisted(() => vi.fn());
vi.mock('../../modes/keep/open', () => ({ openKeepLiveNet }));
vi.mock('../../modes/skymap/townplan', () => ({ planTowns: async () => {} }));

test.each([
  ['as it is now, however long ago a map has read it', { now: 900 }, { now: 900 }],
  ['as the map knows it, where the server is out of reach', { err: 'net' }, { now: 1 }],
])('a Sky Keep opens %s', async (_, answer, info) => {
  emptyPage();
  vi.stubGlobal('fetch', async () => Response.json(answer));
  openKeepLiveNet.mockReset().mockImplementation(() => roomCalled('keep', { start: async () => {} }));
  const { shell } = game();
  keepLiveDoor(shell, () => undefined).live(1, { now: 1 } as KeepOverview, undefined, () => {});
  await vi.waitFor(() => expect(openKeepLiveNet).toHaveBeenCalledOnce());
  expect(openKeepLiveNet.mock.lastCall?.[0]).toMatchObject({ k: 1, info });
});

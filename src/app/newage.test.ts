import { afterEach, expect, test, vi } from 'vitest';
import { newCity } from '../core/state/newcity';
import type { Shell } from './context';
import { beginNewAge } from './newage';

vi.mock('../city/portrait', () => ({ portrait: () => '' }));
vi.mock('../net/flags', () => ({ ageFlag: () => true }));
afterEach(() => vi.unstubAllGlobals());

test.each([
  ['begins once the server has the old one', false],
  ['stays away when its lord calls it off while that is stored', true],
])('a New Age that was waited for %s', async (_what, off) => {
  vi.stubGlobal('fetch', async () => new Response('{"age":true}'));
  vi.stubGlobal('location', { reload: () => {} });
  const root = newCity(5);
  root.realm = newCity(6, 1);
  Object.assign(root.realm.plots[5] ?? {}, { type: 'spacetech', level: 3 });
  root.dusk = 1;
  let stored: (() => void) | undefined;
  const flush = () => new Promise<void>((done) => (stored = done));
  const exec = vi.fn();
  const ui = { toast: vi.fn(), desk: { list: [], losses: [] }, serverNow: () => 0 };
  const shell = { session: { flush, exec }, root, watchId: null, ui } as unknown as Shell;
  expect(beginNewAge(shell)).toBeNull();
  await vi.waitFor(() => expect(stored).toBeDefined());
  if (off) root.dusk = undefined;
  stored?.();
  await new Promise((later) => setTimeout(later));
  expect(exec.mock.calls.map(([, name]) => name)).toEqual(off ? [] : ['newAge']);
});

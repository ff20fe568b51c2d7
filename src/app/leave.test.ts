import { afterEach, expect, test, vi } from 'vitest';
import { t } from '../core/i18n';
import { leaveCity } from './leave';

afterEach(() => vi.unstubAllGlobals());

test.each<[string, () => Promise<Response>, boolean]>([
  ['with a line', async () => new Response('{"age":true}'), true],
  ['in a tunnel', () => Promise.reject(new Error('no line')), false],
  ['behind the page of a train’s network', async () => new Response('<html>Welcome aboard</html>'), false],
])('%s a lord who wants to leave the city goes, or stays with a word', async (_where, answer, goes) => {
  vi.stubGlobal('fetch', answer);
  const [toast, go] = [vi.fn(), vi.fn()];
  await leaveCity({ toast }, go);
  expect([go.mock.calls.length, toast.mock.calls]).toEqual(goes ? [1, []] : [0, [[t('net.noWay'), 'err']]]);
});

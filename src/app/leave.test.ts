import { afterEach, expect, test, vi } from 'vitest';
import { t } from '../core/i18n';
import { leaveCity, startOnReturn } from './leave';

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

test('a page that was stopped before its lord’s eyes starts again once he comes back to it, and not while he looks elsewhere', async () => {
  const page = Object.assign(new EventTarget(), { hidden: false });
  const reload = vi.fn();
  let answer = (_: Response): void => {};
  const fetch = vi.fn(() => new Promise<Response>((done) => (answer = done)));
  vi.stubGlobal('document', page);
  vi.stubGlobal('location', { reload });
  vi.stubGlobal('fetch', fetch);
  const look = (hidden: boolean): void => {
    page.hidden = hidden;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  const started = startOnReturn();
  look(true);
  look(false);
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledOnce());
  // The line has only just been found, and he is gone again.
  look(true);
  answer(new Response('{}'));
  await new Promise((done) => setTimeout(done, 10));
  expect([fetch.mock.calls.length, reload.mock.calls.length]).toEqual([1, 0]);
  look(false);
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledTimes(2));
  answer(new Response('{}'));
  await started;
  expect(reload).toHaveBeenCalledOnce();
});

test('in a phone’s app shell it starts again when that tells that he is back', async () => {
  const page = Object.assign(new EventTarget(), { hidden: false });
  const reload = vi.fn();
  vi.stubGlobal('document', page);
  vi.stubGlobal('location', { reload });
  vi.stubGlobal('fetch', async () => new Response('{}'));
  const started = startOnReturn();
  page.dispatchEvent(new Event('resume'));
  await started;
  expect(reload).toHaveBeenCalledOnce();
});

import { afterAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import type { Shell } from '../context';
import { onStatus } from './status';

const fetch = vi.fn(async () => new Response(''));
vi.stubGlobal('fetch', fetch);
vi.stubGlobal('document', { querySelector: () => ({ content: 'old' }) });
afterAll(() => vi.unstubAllGlobals());

test('a server that is back is asked whether it has a newer page', () => {
  fetch.mockClear();
  const shell = { ui: {} } as unknown as Shell;
  onStatus(shell, 'lost');
  expect(fetch).not.toHaveBeenCalled();
  onStatus(shell, 'ok');
  expect(fetch).toHaveBeenCalledOnce();
});

test('a lord reads that the server saves nothing, and hears when it does again', () => {
  const ui = { netNote: '', toast: vi.fn() };
  const shell = { ui } as unknown as Shell;
  onStatus(shell, 'unsaved');
  expect(ui.netNote).toBe(t('net.unsaved'));
  onStatus(shell, 'ok');
  onStatus(shell, 'lost');
  onStatus(shell, 'ok');
  expect([ui.netNote, ui.toast.mock.calls]).toEqual(['', [[t('ui.toast.saved'), 'ok']]]);
});

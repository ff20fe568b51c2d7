import { afterAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { newCity } from '../../core/state/newcity';
import type { Told } from '../../core/types/news';
import type { WarState } from '../../net/records/war';
import type { Shell } from '../context';
import { Dangers } from '../hud/dangers';
import { onStatus, onWar } from './status';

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

test('whom his shield has turned back he hears as it happens, with what that saved him, or with all else after an absence', () => {
  const told: Told[] = [];
  const dangers = new Dangers();
  const ui = {
    dangers,
    home: newCity(7),
    view: { battleNews: '' },
    tell: (news: Told) => told.push(news),
    serverNow: () => 0,
  };
  const war: WarState = { me: 1, now: 0, marches: [], turned: [{ id: 4, foe: 'Kara', raid: 'm3', lords: 2 }] };
  onWar({ ui } as unknown as Shell, war, null);
  dangers.spared.set('inm3', 5000);
  onWar({ ui } as unknown as Shell, war, { ...war, turned: [] });
  expect(told.map(({ k, rank, text }) => [k, rank, spoken(text)])).toEqual([
    ['turned 4', 'end', expect.stringMatching(/Kara \+1 turned back at your shield\.$/)],
    ['turned 4', 'word', expect.stringMatching(/saved you up to 5,000 gold/)],
  ]);
  // It would give away how the battle ends that he watches: then it waits until he is in his city again.
  ui.view.battleNews = 'hit 1';
  onWar({ ui } as unknown as Shell, war, { ...war, turned: [] });
  expect(told.map(({ w }) => w)).toEqual([undefined, undefined, 0]);
});

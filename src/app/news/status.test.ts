import { afterAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import type { WarState } from '../../net/records/war';
import { musterBanner } from '../../windows/war/banners';
import type { Shell } from '../context';
import { onStatus, onWar } from './status';

const fetch = vi.fn(async () => new Response(''));
vi.stubGlobal('fetch', fetch);
vi.stubGlobal('document', { querySelector: () => ({ content: 'old' }) });
afterAll(() => vi.unstubAllGlobals());

test('whoever was plundered hears once that he is safe and may take revenge', () => {
  const told: string[] = [];
  const act = vi.fn();
  const news = (text: string, _kind: string, go: { run(): void }): void => {
    told.push(text);
    go.run();
  };
  const shell = { ui: { act, news } } as unknown as Shell;
  const calm = { me: 1, now: 0, marches: [] } as unknown as WarState;
  const looted = { ...calm, shield: 8 * HOUR_MS, rev: [{ foe: 7, until: 24 * HOUR_MS }] };
  // A right from before this visit is no news.
  onWar(shell, looted, null);
  onWar(shell, calm, looted);
  onWar(shell, looted, calm);
  onWar(shell, looted, looted);
  expect(told).toEqual([expect.stringMatching(/shield.*\s8\sh/)]);
  expect(act.mock.calls).toEqual([['scoutRaid', '7']]);
});

test.each([
  ['a shield before a rally that still gathers, with a way home', 'gather', [/Kara.*shielded.*8/, 'Recall']],
  ['one before a rally on its way, when nobody can turn it', 'out', [/Kara.*shielded.*8/, undefined]],
])('a lord hears once of %s', (_what, state, [says, label]) => {
  const alarm = vi.fn();
  const shell = { ui: { alarm } } as unknown as Shell;
  const party = { id: 4, kind: 'rally', state, from: 1, to: 7, rally: 3 };
  const rally = { id: 3, state, by: 2, to: 7, toName: 'Kara', mine: true };
  const open = { me: 1, now: 0, marches: [party], rallies: [rally] } as unknown as WarState;
  const shut = { ...open, rallies: [{ ...rally, shield: 8 * HOUR_MS }] } as unknown as WarState;
  onWar(shell, open, null);
  onWar(shell, shut, open);
  onWar(shell, shut, shut);
  expect(alarm).toHaveBeenCalledOnce();
  expect(alarm.mock.calls[0]).toEqual([
    expect.stringMatching(says as RegExp),
    label && expect.objectContaining({ label }),
  ]);
  // Its flag comes down, but the list of notes still has the way home.
  expect(musterBanner(shut, 0).some(({ html }) => html.includes('data-act="rallyRecall" data-v="4"'))).toBe(!!label);
});

test('whose caravan somebody is after hears of it once, also when he comes in the middle of it', () => {
  const [alarm, act] = [vi.fn(), vi.fn()];
  const shell = { ui: { alarm, act } } as unknown as Shell;
  const robbers = [{ id: 5, car: 7, byName: 'Kara', arrive: 60_000 }];
  const war = { me: 1, now: 0, marches: [], robbers } as unknown as WarState;
  onWar(shell, war, null);
  onWar(shell, war, war);
  expect(alarm).toHaveBeenCalledOnce();
  expect(alarm.mock.calls[0]?.[0]).toMatch(/Kara is after your caravan/);
  alarm.mock.calls[0]?.[1].run();
  expect(act).toHaveBeenCalledWith('caravan', '7');
});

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

test.each([
  ['is still on its way', 60_000, 1],
  ['has come meanwhile', 0, 0],
])('whoever comes back to an open window hears of a march that %s', (_name, left, told) => {
  const looks: (() => void)[] = [];
  const page = { hidden: true, addEventListener: (_: string, look: () => void) => looks.push(look) };
  vi.stubGlobal('document', page);
  const ui = { overlaid: true, onScreen: {}, toast: vi.fn(), serverNow: () => 100_000 - left };
  const march = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', n: 3 };
  const war = { me: 1, now: 0, marches: [{ ...march, depart: 0, arrive: 100_000 }] } as unknown as WarState;
  onWar({ ui } as unknown as Shell, war, null);
  expect(ui.toast).not.toHaveBeenCalled();
  for (const look of looks) look();
  expect(ui.toast).toHaveBeenCalledTimes(told);
});

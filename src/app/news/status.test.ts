import { afterAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { clockText, fmtWhen } from '../../core/timefmt';
import type { Told } from '../../core/types/news';
import { newDesk, noteHeard } from '../../game/news/desk';
import { isRead, Turns } from '../../game/news/turns';
import { bossSign } from '../../game/online/foes';
import { bossKey } from '../../game/online/war';
import type { WarMarch, WarState } from '../../net/records/war';
import type { SessionStatus } from '../../net/session';
import { helpFlag } from '../../windows/war/banners';
import type { Shell } from '../context';
import { Dangers } from '../hud/dangers';
import { lossWords, onStatus, onWar } from './status';

const fetch = vi.fn(async () => new Response(''));
vi.stubGlobal('fetch', fetch);
vi.stubGlobal('document', { querySelector: () => ({ content: 'old' }) });
afterAll(() => vi.unstubAllGlobals());

test('a server that is back is asked whether it has a newer page', () => {
  fetch.mockClear();
  const shell = { ui: {}, session: { asOf: 0 } } as unknown as Shell;
  onStatus(shell, 'lost');
  expect(fetch).not.toHaveBeenCalled();
  onStatus(shell, 'ok');
  expect(fetch).toHaveBeenCalledOnce();
});

test('a lord reads that the server saves nothing, and hears when it does again', () => {
  const ui = { netNote: '', toast: vi.fn() };
  const shell = { ui, session: { asOf: 0 } } as unknown as Shell;
  onStatus(shell, 'unsaved');
  expect(ui.netNote).toBe(t('net.unsaved'));
  onStatus(shell, 'ok');
  onStatus(shell, 'lost');
  onStatus(shell, 'ok');
  expect([ui.netNote, ui.toast.mock.calls]).toEqual(['', [[t('ui.toast.saved'), 'ok']]]);
});

test('whoever comes back to a page without a line soon reads from when his city is, and later in fewer words', () => {
  vi.useFakeTimers();
  const read = (status: SessionStatus, asOf: number, seconds: number): string => {
    const ui = { netNote: '' };
    const session = { asOf, status, wokenAt: performance.now() };
    onStatus({ ui, session } as unknown as Shell, status);
    vi.advanceTimersByTime(seconds * 1000);
    return ui.netNote;
  };
  const now = Date.now();
  const [hour, day] = [now - HOUR_MS, now - DAY_MS];
  expect([read('lost', 0, 5), read('lost', now - MINUTE_MS, 5)]).toEqual([t('net.lost'), t('net.lost')]);
  // The server may only need a moment.
  expect([read('unkept', 0, 5), read('lost', hour, 1)]).toEqual([t('net.unkept'), t('net.lost')]);
  expect(read('unkept', hour, 5)).toBe(t('net.asOf', { time: clockText(hour) }));
  expect(read('lost', day, 20)).toBe(t('net.asOf.short', { time: fmtWhen(day) }));
  // He may have played at his other device for these minutes; what he plays here is lost with the page.
  const short = now - 4 * MINUTE_MS;
  expect(read('unkept', short, 20)).toBe(t('net.asOf.unkept', { time: clockText(short) }));
  vi.useRealTimers();
});

test.each([
  [0, 0, ''],
  [12 * MINUTE_MS + 5000, 0, 'in the 12 min without a connection is lost.'],
  [0, 1, 'is lost: 1 order.'],
  [65 * MINUTE_MS, 60, 'is lost: 1 h 5 min, 60 orders.'],
])('after %i ms and %i orders he reads what is gone', (undone, dropped, end) => {
  const text = lossWords({ undone, dropped });
  const sentence = text ? spoken(text).replaceAll('\u00a0', ' ') : '';
  expect(sentence.slice(-end.length || sentence.length)).toBe(end);
});

/** A lord at home, and what he is told. */
function listener() {
  const told: Told[] = [];
  const ui = {
    desk: newDesk(),
    turns: new Turns(),
    dangers: new Dangers(),
    home: newCity(7),
    view: { battleNews: '' },
    watching: null,
    tell: (one: Told) => told.push(one),
    serverNow: () => 0,
  };
  return { told, ui };
}

test('whom his shield has turned back he hears as it happens, with what that saved him, or with all else after an absence', () => {
  const { told, ui } = listener();
  const war: WarState = { me: 1, now: 0, marches: [], turned: [{ id: 4, foe: 'Kara', raid: 'm3', lords: 2 }] };
  onWar({ ui } as unknown as Shell, war, null);
  ui.dangers.spared.set('inm3', 5000);
  onWar({ ui } as unknown as Shell, war, { ...war, turned: [] });
  expect(told.map(({ k, rank, text }) => [k, rank, spoken(text)])).toEqual([
    ['turned 4', 'end', expect.stringMatching(/Kara \+1 turned back at your shield\.$/)],
    ['turned 4', 'word', expect.stringMatching(/saved you up to 5,000 gold/)],
  ]);
  // It would give away how the battle ends that he watches: then it waits until he is in his city again.
  ui.view.battleNews = 'hit 1';
  onWar({ ui } as unknown as Shell, war, { ...war, turned: [] });
  expect(told.map(({ w }) => w)).toEqual([undefined, undefined, 0]);
  // A boss goes by its name in his language.
  const boss = [{ id: 5, foe: bossSign(3), raid: bossKey(3), lords: 1 }];
  onWar({ ui } as unknown as Shell, { ...war, turned: boss }, war);
  expect(spoken(told.at(-1)?.text ?? '')).toContain('World Eater turned back at your shield');
});

test.each([
  ['whoever has called it', { by: 1 }, /Your rally is on its way to Kemal: 36 heroes, there at/],
  ['whoever has joined it', { by: 2 }, /Ivo’s rally is on its way to Kemal: 36 heroes, 12 of them yours/],
  ['nobody whose heroes stay at home', { by: 2, id: 4 }, undefined],
  ['nobody as long as it gathers', { by: 1, state: 'gather' }, undefined],
  ['nobody who reads that a shield keeps them out', { by: 1, shield: 9e6 }, undefined],
])('that a rally has set out is told %s', (_, more, says) => {
  const { told, ui } = listener();
  const goal = { id: 3, state: 'out', byName: 'Ivo', to: 9, toName: 'Kemal', end: 0, arrive: 9e5, players: 3 };
  const squad: WarMarch = {
    id: 5,
    kind: 'rally',
    state: 'out',
    from: 1,
    fromName: 'Ada',
    to: 9,
    toName: 'Kemal',
    n: 12,
    depart: 0,
    arrive: 9e5,
    rally: 3,
  };
  onWar(
    { ui } as unknown as Shell,
    { me: 1, now: 0, marches: [squad], rallies: [{ ...goal, heroes: 36, ...more }] },
    null,
  );
  expect(told.map(({ text }) => spoken(text))).toEqual(says ? [expect.stringMatching(says)] : []);
  // Only he chooses how they attack.
  expect(told.map(({ go }) => go?.v)).toEqual(says ? [more.by === 1 ? '9' : undefined] : []);
});

test('of allies who come to stand by him he hears as they set out, and of none who go home, to others, or whom he has sent', () => {
  const { told, ui } = listener();
  const help = { kind: 'help', state: 'out', fromName: 'Ivo', toName: 'Ada', n: 5, depart: 0, arrive: 9e5 } as const;
  const marches: WarMarch[] = [
    { ...help, id: 1, from: 2, to: 1 },
    { ...help, id: 2, from: 2, to: 1, state: 'back' },
    { ...help, id: 3, from: 2, to: 3 },
    { ...help, id: 4, from: 1, to: 3 },
  ];
  onWar({ ui } as unknown as Shell, { me: 1, now: 0, marches }, null);
  expect(told.map(({ k, text }) => [k, spoken(text)])).toEqual([
    ['help 1', expect.stringMatching(/Ivo comes to stand by you with 5 heroes, there at \d/)],
  ]);
});

test('of allies on their way no flag hangs any more once he has read of them on an earlier page', () => {
  const { ui } = listener();
  const help = { kind: 'help', state: 'out', from: 2, fromName: 'Ivo', to: 1, toName: 'Ada', n: 5 } as const;
  const marches = [1, 2].map((id) => ({ ...help, id, depart: 0, arrive: 9e5 }));
  noteHeard(ui.desk, 'help 1', 0);
  onWar({ ui } as unknown as Shell, { me: 1, now: 0, marches }, null);
  expect(marches.map((march) => isRead(ui.turns, helpFlag(march)))).toEqual([true, false]);
});

test('of a caravan that comes to him he hears as it sets out, but not of one that he has sent or that is there', () => {
  const { told, ui } = listener();
  const load = { gold: 20_000, goods: {} };
  const caravans = [
    { id: 1, direction: 'to', name: 'Lena', load, arrive: 9e5 },
    { id: 2, direction: 'from', name: 'Tomas', load, arrive: 9e5 },
    { id: 3, direction: 'to', name: 'Ivo', load, arrive: 0 },
  ] as const;
  onWar({ ui } as unknown as Shell, { me: 1, now: 0, marches: [], caravans }, null);
  expect(told.map(({ k, rank, until, text }) => [k, rank, until, spoken(text)])).toEqual([
    ['caravan 1', 'word', 9e5, expect.stringMatching(/Lena sends you a caravan: .*20K · there at \d/)],
  ]);
});

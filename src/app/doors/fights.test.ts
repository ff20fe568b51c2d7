import { beforeEach, expect, test, vi } from 'vitest';
import { leaveLair, readyFight } from '../../city/battles/fights';
import { FIELD_TIER } from '../../city/battles/warground';
import type { BattleRecord } from '../../core/types/battlerecord';
import { call } from '../../net/api';
import { body, emptyPage, game, page, roomCalled } from '../teststage';
import { lastFight, wireFights } from './fights';

vi.mock('../../net/api', () => ({ call: vi.fn() }));
/** He has nothing but his city before him. */
const calm = vi.hoisted(() => ({ is: true }));
vi.mock('../hud/scene', async (real) => ({ ...(await real<object>()), mayShowFilm: () => calm.is }));
vi.mock('../../city/battles/fights', () => ({ readyFight: vi.fn(), leaveLair: vi.fn(), closeGateBattle: () => false }));

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  emptyPage();
  calm.is = true;
});

/** A fight is being watched from its report, which lay over the left panel. */
function watching() {
  const { shell, stage, ui, view } = game();
  const act = vi.fn();
  Object.assign(ui, { leftOpen: true, tab: 'arena', act, closeLeft: () => Object.assign(ui, { leftOpen: false }) });
  wireFights(shell);
  const show = vi.fn(async () => void Object.assign(view, { inLair: true }));
  let arrive = (_: typeof show | null): void => {};
  vi.mocked(readyFight).mockReturnValue(new Promise((done) => (arrive = done)));
  shell.ui.onWatchFight?.({} as BattleRecord);
  return { shell, stage, ui, act, show, arrive: (fight: typeof show | null) => arrive(fight) };
}

test('while a battle is on its way to the screen no dialog opens by itself, and afterwards they may again', async () => {
  const { show, arrive, act } = watching();
  await vi.waitFor(() => expect(readyFight).toHaveBeenCalled());
  expect(body.has('to-room')).toBe(true);
  arrive(show);
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce());
  expect(body.has('to-room')).toBe(false);
  expect(act).not.toHaveBeenCalled();
});

test('a battle that cannot be had says so, and leads back to where it was asked for', async () => {
  const { arrive, act, ui } = watching();
  arrive(null);
  await vi.waitFor(() => expect(act).toHaveBeenCalledExactlyOnceWith('tab', 'arena'));
  expect(ui.toast).toHaveBeenCalledExactlyOnceWith(expect.any(String), 'err');
});

test('a battle that comes late leaves the player in the room that he has opened', async () => {
  const { stage, show, arrive, act } = watching();
  stage.show(() => roomCalled('elsewhere'));
  arrive(show);
  await vi.waitFor(() => expect(body.has('to-room')).toBe(false));
  await new Promise((done) => setTimeout(done, 10));
  expect([[...page], show.mock.calls.length, act.mock.calls.length]).toEqual([['elsewhere'], 0, 0]);
});

test('who leaves a battle before its first picture is led back to where he asked for it', async () => {
  const { shell, show, arrive, act } = watching();
  let giveUp = (): void => {};
  show.mockImplementation(() => {
    Object.assign(shell.view, { inLair: true });
    return new Promise((done) => (giveUp = () => done(undefined)));
  });
  arrive(show);
  await vi.waitFor(() => expect(show).toHaveBeenCalledOnce());
  Object.assign(shell.view, { inLair: false });
  shell.view.onLeaveLair(true);
  giveUp();
  await vi.waitFor(() => expect(act).toHaveBeenCalledExactlyOnceWith('tab', 'arena'));
});

test('a battle that is shown as it happens tells the news at its end, and its lord goes on from there', async () => {
  const { shell, ui, view } = game();
  const [heard, act] = [vi.fn(), vi.fn()];
  Object.assign(ui, { heard, act });
  wireFights(shell);
  vi.mocked(readyFight).mockResolvedValue(async () => {});
  const go = { label: 'Revenge', act: 'scoutRaid', v: '7' };
  const news = { k: 'raid 5', rank: 'moment', text: 'Bo attacked you.', go } as const;
  const fight = { show: true, epic: { kind: 'raid', names: ['Ada', 'Bo'], gold: 9 } } as unknown as BattleRecord;
  await shell.fights?.showLiveFight(fight, 'Bo', news);
  const shown = vi.mocked(readyFight).mock.lastCall?.[1].epic?.news;
  expect([shown, heard.mock.calls.length]).toEqual([news, 0]);
  shell.view.onTold(news.k);
  shell.view.onWay(go);
  expect(heard).toHaveBeenCalledExactlyOnceWith('raid 5');
  expect(leaveLair).toHaveBeenCalledExactlyOnceWith(view, false);
  expect(act).toHaveBeenCalledExactlyOnceWith('scoutRaid', '7');
  // What it was too late for by the end of the film isn't offered there.
  Object.assign(ui, { serverNow: () => 90 });
  const offered = [89, 91].map((until) => shell.view.newsNow({ ...news, go: { ...go, until } }).go?.act);
  expect(offered).toEqual([undefined, 'scoutRaid']);
});

test.each([
  ['has opened a window before it could be shown', true, 1],
  ['has one open', false, 0],
])('no film begins by itself where its lord %s', async (_, first, made) => {
  const { shell } = game();
  wireFights(shell);
  calm.is = first;
  const show = vi.fn(async () => {});
  vi.mocked(readyFight).mockReset();
  vi.mocked(readyFight).mockImplementation(async () => {
    calm.is = false;
    return show;
  });
  await shell.fights?.showLiveFight({ show: true } as BattleRecord, 'Bo', { k: 'raid 5', rank: 'moment', text: '' });
  expect([vi.mocked(readyFight).mock.calls.length, show.mock.calls.length]).toEqual([made, 0]);
});

test('a raid is fought before the gate of the city that it has struck, and in the open while its lord looks at the other one', async () => {
  const fight = { show: true, epic: { kind: 'raid', names: ['Ada', 'Bo'], gold: 9 } } as unknown as BattleRecord;
  const grounds = [];
  for (const away of [false, true]) {
    const { shell, ui } = game();
    const home = {};
    Object.assign(ui, { home, s: away ? {} : home });
    wireFights(shell);
    vi.mocked(readyFight).mockResolvedValue(async () => {});
    await shell.fights?.showLiveFight(fight, 'Bo', { k: 'raid 5', rank: 'moment', text: '' });
    grounds.push(vi.mocked(readyFight).mock.lastCall?.[1].lair);
  }
  expect(grounds).toEqual([undefined, FIELD_TIER]);
});

test('the film of a raid shows that raid, whatever its lord has tried since', async () => {
  const ada = { side: 'def', foe: 'Ada' };
  const list = [
    { ...ada, id: 9, scout: 2 },
    { ...ada, id: 8, won: false, bounced: true },
    { ...ada, id: 7, won: true },
    { ...ada, id: 6, won: false },
  ];
  vi.mocked(call).mockResolvedValue({ list } as never);
  const report = vi.fn(async () => null);
  for (const what of ['lost Ada', 'held Ada']) await lastFight({ report } as never, what);
  expect(report.mock.calls).toEqual([[7], [6]]);
});

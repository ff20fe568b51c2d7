import { expect, test, vi } from 'vitest';
import { spoken } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { News, Told } from '../../core/types/news';
import { newDesk } from '../../game/news/desk';
import { gathered, Turns } from '../../game/news/turns';
import type { Odds } from '../../game/online/odds';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import { memoryStorage } from '../../settings/memorystorage';
import type { GameUi } from '../gameui';
import { flagOdds, watchRallies } from './rallyodds';

vi.mock('../../net/api', () => ({ call: vi.fn(async () => ({ err: 'busy' })) }));

test('a rally’s odds are asked anew when another ally has taken the place of one who left', () => {
  const ui = { outlooks: new Map() } as unknown as GameUi;
  const march = { id: 1, to: 2, rally: 9 } as WarMarch;
  const askedFor = (...squads: [string, number][]): number => {
    const heroes = squads.reduce((sum, [, n]) => sum + n, 0);
    flagOdds(ui, march, { part: 'treasury', heroes, squads } as unknown as WarRally);
    return vi.mocked(call).mock.calls.length;
  };
  expect([askedFor(['Ada', 3], ['Bo', 5]), askedFor(['Ada', 3], ['Bo', 5])]).toEqual([1, 1]);
  expect(askedFor(['Ada', 3], ['Ece', 5])).toBe(2);
  // Another tactic may be worth more.
  Object.assign(march, { atac: 'gate' });
  expect([askedFor(['Ada', 3], ['Ece', 5]), askedFor(['Ada', 3], ['Ece', 5])]).toEqual([3, 3]);
});

test.each([
  ['more than his part', 6000, / · ⚠️ the moves cost 5,000 if they play$/],
  ['less', 9000, /~7,200 gold for you$/],
])('the flag of his gathering rally says when the moves cost %s', (_, gold, says) => {
  const home = newCity(3);
  home.usual = 1000;
  home.heroes = [{ ...newHero(home, 9, 'warrior'), raid: 4 }];
  const march = { id: 4, from: 1, to: 2, toName: 'Kara', rally: 9, state: 'gather' } as WarMarch;
  const rally = { id: 9, state: 'gather', part: 'treasury', moves: ['horn'] } as unknown as WarRally;
  const est = { win: 2, fall: 0, mul: 1, gold };
  const outlooks = new Map([['r9', { est, at: Date.now(), squads: '', state: 'gather' }]]);
  const ui = { home, outlooks, war: { me: 1, marches: [march] } } as unknown as GameUi;
  expect(flagOdds(ui, march, rally)).toMatch(says);
});

test('the odds that he reads are no older than a minute, also after a sleep', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', memoryStorage());
  const ui = { outlooks: new Map(), tell() {}, watching: null } as unknown as GameUi;
  const march = { id: 3, to: 2, part: 'treasury', state: 'out' } as WarMarch;
  const readAfter = async (ms: number, win: 0 | 2): Promise<string> => {
    vi.mocked(call).mockResolvedValue({ win, fall: 1, gold: 0, mul: 1 } as never);
    vi.setSystemTime(Date.now() + ms);
    flagOdds(ui, march);
    await vi.advanceTimersByTimeAsync(0);
    return flagOdds(ui, march);
  };
  const [high, still, low] = [await readAfter(0, 2), await readAfter(50_000, 0), await readAfter(28 * 60_000, 0)];
  expect([high.includes('high'), still === high, low.includes('low')]).toEqual([true, true, true]);
  // The server answers only so many questions a minute.
  vi.mocked(call).mockResolvedValue({ err: 'wait' } as never);
  vi.setSystemTime(Date.now() + 70_000);
  flagOdds(ui, march);
  await vi.advanceTimersByTimeAsync(0);
  expect(flagOdds(ui, march)).toBe(low);
  // Over a window the chance alone is said, which is what he decides by.
  expect(flagOdds(ui, march, undefined, true)).toBe('🎯 Chance to win: low');
  // Nor does it go because others have joined or set out.
  expect(flagOdds(ui, { ...march, state: 'gather' })).toBe(low);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test.each<[string, Partial<WarRally>, RegExp]>([
  ['that he leads and can call off', {}, /You can call the rally off until it sets out/],
  ['that he can still leave', { by: 5 }, /You can call your heroes back until/],
  ['that he leads on its way', { state: 'out' }, /can’t turn back any more, but you can still choose another tactic/],
  [
    'that is a raid of his alone',
    { id: 0, state: 'out' },
    /can’t turn back any more, but you can still choose another/,
  ],
  ['of an ally on its way', { by: 5, state: 'out' }, /from high to even\. It can’t turn back any more\.$/],
])('once, though he closes the page, a lord hears that more defend the goal of a rally %s', async (_, more, way) => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', memoryStorage());
  const end = Date.now() + 60 * MINUTE_MS;
  const rally = { id: 9, state: 'gather', by: 1, to: 2, toName: 'Kara', part: 'treasury', end, heroes: 8, ...more };
  const own = { id: 4, from: 1, to: 2, toName: 'Kara', state: rally.state, part: 'treasury', arrive: end };
  const war = rally.id ? { me: 1, marches: [{ ...own, rally: 9 }], rallies: [rally] } : { me: 1, marches: [own] };
  const told: string[] = [];
  const tell = ({ text }: Told) => told.push(spoken(text));
  const page = () => ({ war, tell, outlooks: new Map(), watching: null, serverNow: Date.now }) as unknown as GameUi;
  const heardAfter = async (ui: GameUi, win: Odds, helped?: number): Promise<number> => {
    vi.mocked(call).mockResolvedValue({ win, helped, fall: 1, gold: 0, mul: 1 } as never);
    await vi.advanceTimersByTimeAsync(MINUTE_MS);
    watchRallies(ui);
    await vi.advanceTimersByTimeAsync(0);
    return told.length;
  };
  const [old, realm] = [page(), page()];
  expect([await heardAfter(old, 2), await heardAfter(old, 2), await heardAfter(realm, 1)]).toEqual([0, 0, 1]);
  expect([await heardAfter(realm, 1), await heardAfter(page(), 1)]).toEqual([1, 1]);
  expect(told[0]).toMatch(/Kara’s defense has grown: the chance to win fell from high to even/);
  expect(told[0]).toMatch(way);
  // It has risen since, and falls again.
  expect([await heardAfter(realm, 2), await heardAfter(realm, 0, 5)]).toEqual([1, 2]);
  expect(told[1]).toMatch(/Allies stand by Kara: the chance to win fell from high to low/);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a lord hears what allies beside the goal of his rally cost him, though the chance keeps its word, and again when more of them do', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', memoryStorage());
  const end = Date.now() + 60 * MINUTE_MS;
  const told: Told[] = [];
  const tell = (news: Told) => told.push(news);
  const pageOf = (id: number) => {
    const goal = { to: 2, toName: 'Kara', part: 'treasury', state: 'gather' };
    const war = { me: 1, marches: [{ ...goal, id: 4, from: 1, rally: id }], rallies: [{ ...goal, id, by: 1, end }] };
    return { war, tell, outlooks: new Map(), watching: null, serverNow: Date.now } as unknown as GameUi;
  };
  const heardAfter = async (ui: GameUi, win: Odds, helped = 0, falls: readonly [number, number] = [1, 6]) => {
    vi.mocked(call).mockResolvedValue({ win, fall: falls[0], falls, helped, gold: 9000, mul: 1 } as never);
    await vi.advanceTimersByTimeAsync(MINUTE_MS);
    watchRallies(ui);
    await vi.advanceTimersByTimeAsync(0);
    return told.length;
  };
  const ui = pageOf(9);
  const heard: number[] = [];
  // Five come, ten, five go home again, and others take their place.
  for (const n of [0, 5, 5, 10, 5, 10, 12]) heard.push(await heardAfter(ui, 2, n));
  expect(heard).toEqual([0, 1, 1, 2, 2, 2, 3]);
  expect(spoken(told[0]?.text ?? '')).toMatch(
    /^⚠️ Kara is now helped by 5 allied heroes: a victory costs about 1–6 of yours\. You can call the rally off until/,
  );
  expect(spoken(told[1]?.text ?? '')).toMatch(/^⚠️ Kara is now helped by 10 allied heroes/);
  // What it costs him more for another reason is no news of them.
  expect(await heardAfter(ui, 2, 12, [5, 9])).toBe(3);
  told.length = 1;
  // After a while away it stands before what thieves have taken and others do.
  const theft: News = { k: 'theft', rank: 'word', w: 0, loss: true, weight: 400, text: '' };
  const scouts = [1, 2, 3, 4, 5].map((n): News => ({ k: `spy ${n}`, rank: 'word', bad: true, text: '' }));
  const list = [theft, ...scouts, ...told.map((news) => ({ ...news, text: spoken(news.text) }) as News)];
  expect(gathered(new Turns(), { ...newDesk(), list })[0]?.k).toBe('help r9 5');
  // Of a rally whose goal had them from the start he has read so, and with the fall of the chance it is said already.
  expect([await heardAfter(pageOf(10), 2, 5), await heardAfter(pageOf(10), 2, 5)]).toEqual([1, 1]);
  const worse = pageOf(11);
  expect([await heardAfter(worse, 2), await heardAfter(worse, 1, 5), await heardAfter(worse, 1, 5)]).toEqual([1, 2, 2]);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

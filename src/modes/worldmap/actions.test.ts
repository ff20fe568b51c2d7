import { expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { hexResource, siteTile } from '../../core/map/hexres';
import { hexCenter, SITE_HEXES } from '../../core/map/terrain';
import { newCity } from '../../core/state/newcity';
import { buildImprovement } from '../../game/land/improvements';
import { act, settled } from './actions';
import type { MarchCompose } from './compose';
import { hexCard, improvementMarks } from './land';
import { endOf } from './plan';
import type { WorldMapWindow } from './window';

const call = vi.hoisted(() => vi.fn(async () => ({})));
vi.mock('../../net/api', () => ({ call, callOp: call }));

const HOUR = 3_600_000;

test.each([
  ['a city without a shield', 0, /2 (hours|saat)/],
  ['a new city that nobody may raid for days', 71 * HOUR, /2.*23/],
])('protection for %s is sold only after a question', (_, left, question) => {
  call.mockClear();
  const now = 1000;
  const ask = vi.fn();
  const war = { home: newCity(3), toast: vi.fn() };
  const map = {
    ask,
    busy: false,
    now: () => now,
    info: () => ({ shield: now + left }),
    render() {},
    opts: { war, track() {} },
  };
  act(map as unknown as WorldMapWindow, 'shield', 's2');
  expect(call).not.toHaveBeenCalled();
  const [{ text, run }] = ask.mock.calls[0] ?? [{}];
  expect(text).toMatch(question);
  run();
  expect(call).toHaveBeenCalledWith('requestShield', { kind: 's2' });
});

test.each([
  ['against a boss', {}, /go home\.$/],
  ['for which he has chosen Lord’s moves', { moves: ['horn'] }, /go home, and you pay nothing: Lord’s moves/],
])('a rally %s is called off only after a question, for all who have joined go home', (_, more, question) => {
  call.mockClear();
  const ask = vi.fn();
  const info = () => ({ marches: [{ id: 5, rally: 3 }], rallies: [{ id: 3, ...more }] });
  const map = { ask, info, busy: false, render() {}, refresh() {}, opts: { war: { toast: vi.fn() } } };
  act(map as unknown as WorldMapWindow, 'callOff', '5');
  expect(call).not.toHaveBeenCalled();
  expect(ask.mock.calls[0]?.[0].text).toMatch(question);
  ask.mock.calls[0]?.[0].run();
  expect(call).toHaveBeenCalledWith('recallMarch', { march: 5 });
});

const TO_CITY = { mode: 'raid', to: 7, part: 'treasury' };

test.each([
  ['a raid under a shield', HOUR, TO_CITY, true],
  ['a rally against a city', HOUR, { ...TO_CITY, mode: 'join', rally: 3 }, true],
  ['an ambush of a caravan', HOUR, { mode: 'carAtk', to: 0, car: 4 }, true],
  ['a raid of somebody whom nobody protects', -1, TO_CITY, false],
  ['a party against a boss', HOUR, { mode: 'raid', to: 0, boss: 2 }, false],
  ['help for an ally', HOUR, { mode: 'help', to: 7 }, false],
])('whoever would lose his shield is asked before %s', (_, left, target, asked) => {
  call.mockClear();
  const ask = vi.fn();
  const war = { home: newCity(3), toast: vi.fn() };
  const compose = { part: '', ids: new Set([1]), w: 0, wait: 5, err: '', ...target };
  const map = {
    ask,
    compose,
    now: () => 1000,
    info: () => ({ shield: 1000 + left }),
    render() {},
    opts: { war, track() {} },
    card: {},
  };
  act(map as unknown as WorldMapWindow, 'send', '');
  expect([ask.mock.calls.length, call.mock.calls.length]).toEqual(asked ? [1, 0] : [0, 1]);
  ask.mock.calls[0]?.[0].run();
  expect(call).toHaveBeenCalledTimes(1);
});

test('a lord whose strongest would bring more sends only these by one press beside the advice', () => {
  const est = { win: 2, fall: 0, mul: 0.2, gold: 1000, fewer: [2, 9000, [8, 3]] };
  const compose = { ...TO_CITY, ids: new Set([1, 3, 5, 8]), err: 'full' };
  const map = { est, compose, render: vi.fn() } as unknown as WorldMapWindow;
  const { notes = [] } = endOf(map, compose as unknown as MarchCompose, newCity(3));
  const [, name = '', ids = ''] = /data-w="(\w+)" data-v="([\d,]+)"/.exec(notes.join()) ?? [];
  act(map, name, ids);
  expect([[...compose.ids], compose.err]).toEqual([[8, 3], '']);
  expect(map.render).toHaveBeenCalled();
});

const HOPELESS = { win: 0, fall: 2, gold: 0 };

test.each([
  ['that would cost the whole party its lord is asked', 'raid', { est: HOPELESS }, 'everybody falls'],
  [
    'that would cost them all if nobody joins he is asked, too',
    'rally',
    { est: HOPELESS },
    'Whoever joins isn’t counted yet',
  ],
  ['of which nobody could tell how it ends he is asked', 'raid', { estErr: 'no answer' }, 'no telling'],
  ['that is still being reckoned nobody leaves', 'raid', {}, ''],
  ['that will probably be won they go at once', 'raid', { est: { ...HOPELESS, win: 2 } }, null],
] as const)('for a march %s', (_, mode, known, question) => {
  call.mockClear();
  const ask = vi.fn();
  const map = {
    ask,
    compose: { ...TO_CITY, mode, ids: new Set([1, 2]), w: 0 },
    estKey: 'these two',
    ...known,
    now: () => 1000,
    info: () => null,
    render() {},
    opts: { war: { home: newCity(3), toast() {} }, track() {} },
    card: {},
  };
  act(map as unknown as WorldMapWindow, 'send', '');
  expect([ask.mock.calls.length, call.mock.calls.length]).toEqual([question ? 1 : 0, question === null ? 1 : 0]);
  if (question) expect(ask.mock.calls[0]?.[0].text).toContain(question);
});

test.each([
  ['in its form', false],
  ['aloud once that one is gone', true],
])('a refusal is told %s', async (_, gone) => {
  const toast = vi.fn();
  const compose = { ...TO_CITY, ids: new Set([1]), w: 0, err: '' };
  const map = {
    compose: compose as typeof compose | null,
    now: () => 1000,
    info: () => null,
    render() {},
    opts: { war: { home: newCity(3), toast }, track() {} },
  };
  call.mockResolvedValueOnce({ err: 'busy' });
  act(map as unknown as WorldMapWindow, 'send', '');
  if (gone) map.compose = null;
  await vi.waitFor(() => expect(compose.err).not.toBe(''));
  expect(toast.mock.calls).toEqual(gone ? [[compose.err, 'err']] : []);
});

test('a free place for an improvement leads to the hex where one does the most', () => {
  const home = newCity(3);
  const [hall] = home.plots;
  if (hall) hall.level = 3;
  // A desert by the sea; one of these hexes has fish.
  home.terr = { q: 71, r: 62, own: [0, 1, 3, 4, 5, 6] };
  const lookAt = vi.fn();
  const chosen = (): readonly [number, number] | null => {
    const map = { opts: { war: { home } }, card: {}, selHex: null, clearSelection() {}, lookAt };
    act(map as unknown as WorldMapWindow, 'tesFree', '');
    return map.selHex;
  };
  const [q, r] = chosen() ?? [0, 0];
  expect(hexResource(q, r)).toBe('fish');
  // Wherever the map had been moved to.
  expect(lookAt).toHaveBeenCalledWith(hexCenter(q, r));
  home.tes = [{ i: 1, id: 'tower', lv: 1, g: 0 }];
  expect(chosen()).toBeNull();
});

test('whatever is built or raised on his land is marked on the map at once', () => {
  const home = newCity(3);
  const [hall] = home.plots;
  if (hall) hall.level = 5;
  home.treasury = 1e9;
  home.terr = { q: 71, r: 62, own: [0, 1, 3] };
  const war = { home, tes: (tile: number, id: string) => buildImprovement(home, tile, id) };
  const data = { cities: [], me: 1 };
  const map = { opts: { war }, terr: { map: new Map(), claims: [] }, data, tesM: null, redraw() {} };
  const marks = [1, 3, 1].map((tile) => {
    act(map as unknown as WorldMapWindow, 'tesBuild', `${tile}:tower`);
    return improvementMarks(map as unknown as WorldMapWindow).map(({ lv }) => lv);
  });
  expect(marks).toEqual([[1], [1, 1], [2, 1]]);
});

test.each([
  ['a hex that was won in a raid', [4], 1],
  ['any other', [], 0],
])('who has built on %s reads why that can’t be raised', (_, won, notes) => {
  const home = newCity(3);
  home.terr = { q: 71, r: 62, own: [0, 4], won };
  home.tes = [{ i: 4, id: 'tower', lv: 1, g: 0 }];
  const tile = siteTile(home.terr, 4);
  const terr = { map: new Map(), claims: [] };
  const map = { opts: { war: { home } }, terr, data: { cities: [], me: 1 }, now: () => 0, cityOf: () => null };
  const html = hexCard(map as unknown as WorldMapWindow, tile?.q ?? 0, tile?.r ?? 0);
  expect(html.split(t('world.tes.claim')).length - 1).toBe(notes);
  expect(html.includes('data-w="tesBuild"')).toBe(notes === 0);
});

test('on land that he has lost a lord reads what its holder has built, beside his own', () => {
  const home = newCity(3);
  home.terr = { q: 71, r: 62, own: [0] };
  home.tes = [{ i: 4, id: 'tower', lv: 1, g: 0 }];
  const { q = 0, r = 0 } = siteTile(home.terr, 4) ?? {};
  const [dq, dr] = SITE_HEXES[1] ?? [0, 0];
  const holder = { id: 2, ...hexCenter(q - dq, r - dr), ds: [{ i: 1, id: 'market', lv: 2 }] };
  const terr = { map: new Map(), claims: [] };
  const map = { opts: { war: { home } }, terr, data: { cities: [holder], me: 1 }, now: () => 0, cityOf: () => null };
  const html = hexCard(map as unknown as WorldMapWindow, q, r);
  for (const kind of ['market', 'tower']) expect(html).toContain(t(`world.tes.n.${kind}`));
});

test('who looks elsewhere instead of demolishing is asked again the next time', async () => {
  vi.stubGlobal('navigator', {});
  const { clearSelection } = (await import('./window')).WorldMapWindow.prototype;
  const map = { opts: { war: {} }, card: {}, tesAsk: -1, render() {}, clearSelection };
  act(map as unknown as WorldMapWindow, 'tesRaze', '4');
  expect(map.tesAsk).toBe(4);
  map.clearSelection();
  expect(map.tesAsk).toBe(-1);
});

test('a city is founded with one word, also when the map shows it before the answer is there', async () => {
  const cand = hexCenter(71, 62);
  const onPlaced = vi.fn();
  const map = {
    cand,
    busy: false,
    data: { cities: [] },
    opts: { onPlaced },
    render() {},
    ask: ({ run }: { run(): void }) => run(),
    close: () => Object.assign(map, { closed: true }),
  } as unknown as WorldMapWindow;
  call.mockResolvedValueOnce(cand);
  act(map, 'here', '');
  settled(map, cand);
  await vi.waitFor(() => expect(map.busy).toBe(false));
  expect(onPlaced).toHaveBeenCalledTimes(1);
});

type Places = readonly { readonly x: number; readonly y: number }[];

function suggested(cities: Places, bosses: Places = []): Places[number] {
  const map = { data: { cities, bosses }, opts: {}, busy: false, cand: { x: 0, y: 0 }, lookAt() {}, render() {} };
  act(map as unknown as WorldMapWindow, 'random', '');
  return map.cand;
}

test('friends who open an empty world together are led near each other', () => {
  const sites = Array.from({ length: 12 }, () => suggested([]));
  const apart = sites.flatMap((one) => sites.map(({ x, y }) => Math.hypot(one.x - x, one.y - y)));
  expect(Math.max(...apart)).toBeLessThan(230);
});

test('a friend in a small world is led near him, and in a large one wherever there is room', () => {
  const site = (cities: Places, bosses: Places = []): number => {
    const cand = suggested(cities, bosses);
    return Math.min(...cities.map(({ x, y }) => Math.hypot(cand.x - x, cand.y - y)));
  };
  const far = (n: number): number => {
    const cities = Array.from({ length: n }, (_, i) => ({ x: 700 + i / 10, y: 480 }));
    return Array.from({ length: 30 }, () => site(cities)).filter((km) => km > 110).length;
  };
  expect(far(1)).toBe(0);
  expect(far(50)).toBeGreaterThan(0);
  // With a boss next door there is no good place so near: then the nearest one is suggested.
  const first = [{ x: 700, y: 480 }];
  expect(Math.max(...Array.from({ length: 20 }, () => site(first, first)))).toBeLessThan(250);
});

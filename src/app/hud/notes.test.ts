import { expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { LAIR_BURST } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { newDesk, noteHeard, putDown } from '../../game/news/desk';
import { nextFlag, type Scene, Turns } from '../../game/news/turns';
import type { WarMarch, WarState } from '../../net/records/war';
import { incomingSiege } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { CITY, drawnNotes, lord, NOW, raid } from './testhome';

test('of two raids the second stands above the city, where the first has its card; the report is listed alone', () => {
  const home = newCity(7);
  home.raid.active = true;
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000), raid(12, 90_000)] };
  const desk = { ...newDesk(), list: [{ k: 'report', rank: 'home', window: 'away', text: '' } as const] };
  const siege = incomingSiege(war, NOW);
  const ui = { ...lord(home), war, siege, desk };
  const spots = (place: Scene['place']) => drawnNotes(ui as unknown as GameUi, place).map(({ k, spot }) => [k, spot]);
  expect(spots('city')).toEqual([
    ['inm1', 'card'],
    ['inm12', 'line'],
    ['raid', 'flag'],
    ['waits', 'bell'],
  ]);
  expect(spots('window').slice(0, 2)).toEqual([
    ['inm1', 'line'],
    ['inm12', 'line'],
  ]);
});

test('what has cost the other city something names it behind the bell', () => {
  const home = newCity(7);
  const desk = newDesk();
  putDown(desk, { k: 'thief', rank: 'end', w: 0, loss: true, text: 'A thief got away.' }, NOW);
  const listed = (s: City): boolean[] =>
    drawnNotes({ ...lord(home), s, desk } as unknown as GameUi).map(({ html }) => html.includes(t('ui.top.toOldCity')));
  const waits = listed(newCity(8, 1));
  noteHeard(desk, 'thief', NOW);
  expect([waits, listed(newCity(8, 1)), listed(home)]).toEqual([[true], [true], [false]]);
});

test('the world boss at the old city’s altar is told of in the other city, too, with the name of his', () => {
  const home = newCity(7);
  home.worldBoss.active = true;
  const flag = (s: City): (boolean | undefined)[] =>
    drawnNotes({ ...lord(home), s } as unknown as GameUi).map(
      ({ look, html }) => look === 'wb' && html.includes(t('ui.top.toOldCity')),
    );
  expect([flag(home), flag(newCity(8, 1))]).toEqual([[false], [true]]);
});

test('in a raid’s last minutes only a battle that is his, or wants heroes, has a place beside it above a map', () => {
  const siege = incomingSiege({ me: 1, now: NOW, marches: [raid(1, 50_000)] }, NOW);
  const war = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  const home = newCity(7);
  Object.assign(home, { lair: { ...home.lair, id: 9, grow: LAIR_BURST - 30 }, monsters: [{ id: 9, hp: 1, maxHp: 1 }] });
  const callsAt = (my: readonly number[], minutes: number, raided = true) => {
    const state = minutes > 0 ? 'open' : 'live';
    const pvp = { fields: () => [{ id: 5, hill: 2, my, state, at: NOW + minutes * MINUTE_MS }] };
    const ui = { ...lord({ ...home, realm: home } as City), ...(raided && { war, siege }), windows: { pvp } };
    return drawnNotes(ui as unknown as GameUi, 'map').flatMap(({ k, spot }) => (/^field|^lair/.test(k) ? spot : []));
  };
  expect([callsAt([1], 1), callsAt([1], 1, false), callsAt([], 11)]).toEqual([
    ['flag', 'bell'],
    ['line', 'flag'],
    ['flag', 'bell'],
  ]);
  // Nor does it take the raid's own place once it has begun.
  expect([callsAt([1], -0.1), callsAt([], -0.1)]).toEqual([
    ['flag', 'bell'],
    ['bell', 'bell'],
  ]);
});

test('an ally’s rally says until when he can join it, or why he can’t and when it sets out', () => {
  const rally = { id: 9, state: 'gather', by: 2, byName: 'Ivo', to: 3, toName: 'Kara', players: 1 };
  const ways = [5 * MINUTE_MS, MINUTE_MS, MINUTE_MS] as const;
  const flag = (more: object): string | undefined => {
    const rallies = [{ ...rally, end: NOW + 20 * MINUTE_MS, ways, ...more }];
    const war: WarState = { me: 1, now: NOW, marches: [], rallies };
    return drawnNotes({ ...lord(newCity(7)), war } as unknown as GameUi).find(({ k }) => k === 'r9')?.html;
  };
  expect(flag({})).toMatch(/gathering · join within 15\smin</);
  expect(flag({ no: 'shield' })).toMatch(/gathering · 20\smin · /);
});

test.each<[string, Partial<WarMarch>]>([
  ['rally', { kind: 'rally', via: 3, rally: 9 }],
  ['raid', {}],
])('the flag of a %s on its way says what it will bring him, and that it strikes before long', async (_, more) => {
  const squad: WarMarch = { ...raid(5, MINUTE_MS), from: 1, to: 2, toName: 'Kara', ...more };
  const goal = { id: 9, state: 'out', by: 3, byName: 'Ivo', to: 2, toName: 'Kara', part: 'treasury', end: NOW };
  const war: WarState = { me: 1, now: NOW, marches: [squad], rallies: [{ ...goal, players: 2, mine: true }] };
  const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
  // The first time nobody can tell.
  const answers = [{ err: 'wait' }, { win: 2, gold: 220_000 }];
  vi.stubGlobal('fetch', async () => Response.json(answers.shift()));
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
  const flag = () => drawnNotes(ui).find(({ k }) => k === 'o5S');
  expect(flag()).toMatchObject({ when: 'soon', html: expect.not.stringContaining('Chance') });
  for (let i = 0; i < 2; i++) await vi.advanceTimersByTimeAsync(MINUTE_MS).then(flag);
  await vi.waitFor(() => expect(flag()?.html).toContain('Chance to win: high · ~180K gold for you'));
  vi.useRealTimers();
});

test.each([
  ['before his rally sets out', true],
  ['in which he can join that of an ally', false],
  ['in which he can join one, while his own raid strikes later,', false, { ...raid(5, 0), from: 1, to: 2 }],
])('in the last minute %s its flag stays, whoever comes to the Inn', (_, mine, own?: WarMarch) => {
  const by = mine ? 1 : 3;
  const rally = { id: 9, state: 'gather', by, byName: 'Ada', to: 2, toName: 'Kara', part: 'treasury', players: 2 };
  const turns = new Turns();
  const city = newCity(7);
  const hangs = Array.from({ length: 90 }, (_, s) => {
    const rallies = [{ ...rally, end: NOW + 1000 * (90 - s), mine }];
    city.innQ = Array(1 + Math.floor(s / 20)).fill({});
    const marches = own ? [{ ...own, arrive: NOW + 1000 * (155 - s) }] : [];
    const ui = { ...lord(city), turns, war: { me: 1, now: NOW, marches, rallies } };
    return nextFlag(turns, newDesk(), drawnNotes(ui as unknown as GameUi), { ...CITY, now: 1000 * s })?.k;
  });
  expect(hangs.slice(31)).toEqual(Array(59).fill('r9!'));
});

test('over the map, too, the flag of a rally that he can still call off says how it will probably end', () => {
  const rally = { id: 3, state: 'gather', by: 1, byName: 'Ada', to: 7, toName: 'Pavel', part: 'treasury', mine: true };
  const squad = { ...raid(5, 50_000), from: 1, to: 7, toName: 'Pavel', rally: 3, state: 'gather' };
  const squads = [['Ada', 8]];
  const war = { me: 1, now: NOW, marches: [squad], rallies: [{ ...rally, end: NOW + 50_000, players: 1, squads }] };
  const est = { win: 1, helped: 5, fall: 4, gold: 9000, mul: 1, mates: 10 };
  const outlooks = new Map([['r3', { est, at: Date.now(), squads: String(squads), state: 'gather' }]]);
  const ui = { ...lord(newCity(7)), war, outlooks } as unknown as GameUi;
  const flag = (place: Scene['place']) => drawnNotes(ui, place).find(({ k }) => k === 'r3!')?.html;
  const chance = 'Chance to win, all together: even · Pavel is helped by 5 allied heroes';
  expect([flag('map'), flag('city')]).toEqual([
    // There it has room for one line more, and no names.
    expect.stringMatching(new RegExp(`sets out in 50s<small>🎯 ${chance}</small>`)),
    expect.stringContaining(`${chance} · a victory costs about 4 of yours`),
  ]);
});

import { expect, test } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { caravanErrText, warErrText } from '../../windows/kit/labels';
import { askMarch, bestTeam, composeHtml, keepBest, type MarchMode, startCompose } from './compose';
import type { WorldMapWindow } from './window';

function cityWith(level: number): City {
  const city = newCity(3);
  city.heroes = [newHero(city, level, 'warrior', 'loyal')];
  return city;
}

function mapOf(home: City): WorldMapWindow {
  const map = { opts: { war: { home } }, info: () => null, marches: () => [], render() {} };
  return { ...map, card: { querySelector: () => null } } as unknown as WorldMapWindow;
}

test.each<[string, MarchMode, levels: readonly [number, number], from: number]>([
  ['a raid sets out from the New Realm when his best live there', 'raid', [10, 80], 1],
  ['a raid sets out from the old city when his best live there', 'raid', [80, 10], 0],
  ['so does help', 'help', [10, 80], 1],
])('%s', (_, mode, [old, realm], from) => {
  const home: City = { ...cityWith(old), realm: cityWith(realm) };
  const map = mapOf(home);
  startCompose(map, { to: 7, mode });
  expect(map.compose?.w).toBe(from);
});

test.each([
  ['the next best takes the place of whoever has left meanwhile', false, [60, 50, 40]],
  ['nobody takes his place in a party that its lord has chosen himself', true, [60, 50]],
])('%s', (_, picked, levels) => {
  const home = cityWith(1);
  // A new castle sends three.
  home.heroes = [70, 60, 50, 40].map((level) => newHero(home, level, 'warrior', 'loyal'));
  const map = mapOf(home);
  startCompose(map, { to: 7, mode: 'raid' });
  if (map.compose) map.compose.picked = picked;
  for (const hero of home.heroes) if (hero.level === 70) hero.state = 'dead';
  // Pressed in that moment, the button sends nobody whom he hasn't seen.
  askMarch(map);
  expect([map.busy, map.question]).toEqual([undefined, undefined]);
  const party = home.heroes.filter(({ id }) => map.compose?.ids.has(id));
  expect(party.map(({ level }) => level)).toEqual(levels);
});

test('he who agrees to a march sends those he was asked about, not who has come home since', () => {
  const home = cityWith(1);
  home.heroes = [60, 50, 40].map((level) => newHero(home, level, 'warrior', 'loyal'));
  const asked: { run(): void }[] = [];
  const map = Object.assign(mapOf(home), {
    now: () => 0,
    est: null,
    estErr: '',
    data: null,
    cityOf: () => null,
    info: () => ({ me: 1, marches: [], shield: 60 * MINUTE_MS }),
    ask: (question: { run(): void }) => asked.push(question),
  }) as unknown as WorldMapWindow;
  startCompose(map, { to: 7, mode: 'raid' });
  const party = [...(map.compose?.ids ?? [])];
  askMarch(map);
  home.heroes.push(newHero(home, 70, 'warrior', 'loyal'));
  keepBest(map);
  expect([...(map.compose?.ids ?? [])]).not.toEqual(party);
  asked[0]?.run();
  expect([...(map.compose?.ids ?? [])]).toEqual(party);
});

test('nobody is chosen by himself who is to fight for his alliance before a march would be home', () => {
  const realm = cityWith(1);
  realm.heroes = [70, 60, 50, 40].map((level) => newHero(realm, level, 'warrior', 'loyal'));
  const [due, later] = realm.heroes.map(({ id }) => id);
  const fields = [
    { state: 'open', at: 10 * MINUTE_MS, my: [due] },
    { state: 'open', at: 600 * MINUTE_MS, my: [later] },
  ];
  const { opts } = mapOf({ ...cityWith(1), realm });
  const map = { opts: { ...opts, pvp: { fields: () => fields } }, now: () => 0 } as unknown as WorldMapWindow;
  expect(bestTeam(map, 1)).toEqual(realm.heroes.slice(1).map(({ id }) => id));
});

const RALLY = { id: 4, state: 'gather', by: 2, byName: 'Ada', to: 7, end: 60 * MINUTE_MS };
const CARAVAN = { id: 4, fx: 0, fy: 0, tx: 9, ty: 0, depart: 0, arrive: 60 * MINUTE_MS };

test.each([
  ['a rally that', { to: 7, mode: 'join', rally: 4 }, 58, 2],
  ['a caravan that', { to: 0, mode: 'carEsc', car: 4 }, 10, 2],
  ['a caravan that', { to: 0, mode: 'carEsc', car: 4 }, 12, 0],
  ['an ally who', { to: 7, mode: 'help' }, 10, 2],
  ['an ally who', { to: 7, mode: 'help' }, 12, 0],
] as const)('%s has room for fewer gets the best of them, or his lord reads that it is full', (_, target, there, n) => {
  const home = cityWith(1);
  home.heroes = [70, 60, 50].map((level) => newHero(home, level, 'warrior', 'loyal'));
  const map = Object.assign(mapOf(home), {
    now: () => 0,
    est: null,
    estErr: '',
    estBusy: true,
    mine: null,
    info: () => ({ me: 1, marches: [], rallies: [{ ...RALLY, heroes: there }] }),
    marches: () => [{ kind: 'help', to: 7, state: 'station', n: there }],
    data: { caravans: [{ ...CARAVAN, esc: there - 3, escOut: 3 }] },
  }) as unknown as WorldMapWindow;
  map.render = () => keepBest(map);
  startCompose(map, target);
  expect([...(map.compose?.ids ?? [])]).toEqual(home.heroes.slice(0, n).map(({ id }) => id));
  const html = composeHtml(map, { x: 0, y: 0, name: 'Bo' });
  const full = [warErrText('full'), caravanErrText('carFull'), warErrText('helpFull')];
  expect(full.some((text) => html.includes(text))).toBe(n === 0);
});

test('the heroes keep their places while the plan is open, however strong they become', () => {
  const home = cityWith(1);
  home.heroes = [70, 60, 50].map((level) => newHero(home, level, 'warrior', 'loyal'));
  const map = Object.assign(mapOf(home), { now: () => 0, est: null, estErr: '' });
  startCompose(map, { to: 0, mode: 'help' });
  const places = () =>
    [...composeHtml(map, { x: 0, y: 0, name: 'Bo' }).matchAll(/data-w="hero" data-v="(\d+)"/g)].map(([, id]) =>
      Number(id),
    );
  const before = places();
  for (const hero of home.heroes) if (hero.level === 50) hero.level = 99;
  expect([before.length, places()]).toEqual([3, before]);
  // Whoever leaves meanwhile stays in sight, but can't be chosen.
  for (const hero of home.heroes) if (hero.level === 99) Object.assign(hero, { state: 'away', raid: 4 });
  expect([places().length, composeHtml(map, { x: 0, y: 0, name: 'Bo' })]).toEqual([
    2,
    expect.stringMatching(/chip away.*Away on a raid/),
  ]);
});

test.each([
  ['where the stronger ones at home are only not chosen', [80, 70, 20], [40, 40, 40], false],
  ['where the other city has a better squad', [40, 30, 20], [80, 80, 80], true],
])('a lord who has chosen his weakest is led to his other city only %s', (_, here, there, led) => {
  const [home, realm] = [here, there].map((levels) => {
    const city = cityWith(1);
    city.heroes = levels.map((level) => newHero(city, level, 'warrior', 'loyal'));
    return city;
  });
  const opts = { war: { home: { ...home, realm } } };
  const est = { win: 0, fall: 1, mul: 1, gold: 9000 };
  const map = Object.assign(mapOf(opts.war.home as City), { now: () => 0, est, estKey: '', estErr: '' });
  startCompose(map, { to: 7, mode: 'raid' });
  const weakest = home?.heroes.at(-1)?.id ?? 0;
  if (map.compose) Object.assign(map.compose, { w: 0, ids: new Set([weakest]), picked: true });
  expect(composeHtml(map, { x: 0, y: 0, name: 'Bo' }).includes('A stronger squad is free')).toBe(led);
});

test.each([
  ['nobody who could join', [], true],
  ['an ally on the map', [{ id: 2, x: 20, y: 0 }], false],
])('a lord calls no rally on a city that would only break up: he has %s', (_, mates, alone) => {
  const map = Object.assign(mapOf(cityWith(60)), {
    now: () => 0,
    est: null,
    estErr: '',
    cityOf: () => null,
    mate: () => true,
    terr: { map: new Map() },
    mine: { id: 1, x: 0, y: 0 },
    data: { me: 1, cities: mates },
  }) as unknown as WorldMapWindow;
  startCompose(map, { to: 7, mode: 'rally' });
  const html = composeHtml(map, { x: 30, y: 0, name: 'Bo' });
  expect(html.includes('nobody can join')).toBe(alone);
  expect(/data-w="send"[^>]*disabled/.test(html)).toBe(alone);
});

test('whoever is too weak alone reads that allies can come along, and his revenge stays one with them', () => {
  const map = Object.assign(mapOf(cityWith(60)), {
    now: () => 0,
    est: { win: 0, fall: 1, mul: 1, gold: 9000 },
    estKey: '',
    estErr: '',
    cityOf: () => null,
    mate: () => true,
    terr: { map: new Map() },
    mine: { id: 1, x: 0, y: 0 },
    data: { me: 1, cities: [{ id: 2, x: 20, y: 0 }] },
  }) as unknown as WorldMapWindow;
  const plan = (mode: MarchMode): string => {
    startCompose(map, { to: 7, mode });
    return composeHtml(map, { x: 30, y: 0, name: 'Bo' });
  };
  expect(plan('raid')).toContain('Choose Rally');
  Object.assign(map, { info: () => ({ me: 1, marches: [], rev: [{ foe: 7, until: 60 * MINUTE_MS }] }) });
  expect(plan('rally')).toContain('Revenge on Bo');
});

import { expect, test } from 'vitest';
import { fmtNum } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { scoutCost } from '../../game/online/assist';
import type { WorldCity } from '../../net/records/world';
import { cardOf } from './card';
import { cityCard } from './citycard';
import type { WorldMapWindow } from './window';

test('what a scout costs and how long he takes stand on his button, and the price is the one that the server is told', () => {
  const home = newCity(3);
  const city = { id: 7, x: 100, y: 100, name: 'Pavel', hall: 8, heroes: 9, top: 5, fame: 0 } as unknown as WorldCity;
  const map = {
    opts: { war: { home } },
    data: { me: 1, cities: [] },
    mine: { id: 1, x: 0, y: 0 },
    compose: null,
    busy: false,
    now: () => 0,
    info: () => null,
    mate: () => false,
    shieldOf: () => 0,
    asleep: () => false,
    rivalOf: () => null,
    befriended: new Set(),
    terrDirty: false,
    terr: { map: new Map() },
  } as unknown as WorldMapWindow;
  const [button = ''] = /<button[^>]*data-w="scout".*?<\/button>/.exec(cityCard(map, city, '')) ?? [];
  const cost = scoutCost(home);
  expect(button).toContain(`data-cost="${cost}"`);
  expect(button).toMatch(new RegExp(`💰${fmtNum(cost)} 🐎\\s\\d+m`));
  // How much he sees depends on the tower.
  const realm = newCity(4, 1);
  Object.assign(realm.plots[1] ?? {}, { type: 'lookout', level: 3 });
  Object.assign(home, { realm });
  expect(cityCard(map, city, '')).toContain('He finds out: defenders, their tactic, reinforcements<');
});

test.each([
  [false, 'its lord is away'],
  [true, 'ends if they stay for 5 minutes'],
])('a lord reads why a city sleeps, also just after its own has come back (%s)', (online, why) => {
  const city = { id: 7, x: 100, y: 100, name: 'Pavel', hall: 4, heroes: 9, top: 5, fame: 0, online, sleep: true };
  const map = {
    opts: { war: { home: newCity(3) } },
    data: { me: 1, cities: [] },
    mine: { id: 1, x: 0, y: 0 },
    now: () => 0,
    info: () => null,
    mate: () => false,
    shieldOf: () => 60_000,
    asleep: () => true,
    rivalOf: () => null,
    befriended: new Set(),
    terr: { map: new Map() },
  };
  expect(cityCard(map as unknown as WorldMapWindow, city as unknown as WorldCity, '')).toContain(why);
});

test('in the list of rivals a lord reads the chance of his best squad, but not where others of his are on their way', () => {
  const row = { id: 7, name: 'Pavel', d: 9, hall: 8, k: 1, win: 0 };
  const march = { id: 1, from: 1, to: 7, toName: 'Pavel', kind: 'rally', state: 'gather', n: 8, arrive: 60_000 };
  const listedWith = (more: object, ...marches: object[]) => {
    const map = {
      opts: { war: { home: newCity(3) }, track() {} },
      data: { cities: [], bosses: [] },
      mine: null,
      selNest: null,
      selCar: null,
      selBoss: null,
      selHill: null,
      selFin: null,
      selHex: null,
      sel: null,
      rivals: { me: 1, pw: 100, rows: [{ ...row, ...more }] },
      now: () => 0,
      info: () => ({ me: 1, marches }),
      mate: () => false,
      cityOf: () => undefined,
      terr: { map: new Map() },
    };
    return cardOf(map as unknown as WorldMapWindow).replace(/^.*class="wsec wrivs"/s, '');
  };
  const listed = (...marches: object[]) => listedWith({}, ...marches);
  expect(listed()).toContain('Your best squad’s chance: low');
  // Nobody can raid him before his shield falls.
  expect(listedWith({ shield: 60_000 })).toMatch(/🛡️(?!.*([Cc]hance|🔴))/s);
  expect(listedWith({ no: 'pair' })).toMatch(/closed to your raids(?!.*([Cc]hance|🔴))/s);
  expect(listed({ ...march, kind: 'help' })).toContain('chance');
  expect(listed(march)).toMatch(/Pavel(?!.*([Cc]hance|🔴))/s);
});

import { expect, test, vi } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { REALM_GOALS } from '../../game/goals/citygoals';
import { type Scene, Turns } from '../../game/news/turns';
import type { GameUi } from '../gameui';
import { NowBoard } from './agenda';
import { GoalCard, renderQuest } from './goalcard';

test('whoever waits in the New Realm reads of its heroes, not of those in the old city', () => {
  const [home, realm] = [newCity(5), newCity(6, 1)];
  home.realm = realm;
  linkRealm(home);
  Object.assign(home.plots[1] ?? {}, { type: 'inn', level: 6 });
  Object.assign(home, { time: 1e5, incomeHist: [{ ...home.income, tax: 100 }] });
  Object.assign(realm.zones[0] ?? {}, { bossKills: 9 });
  realm.rq = REALM_GOALS.findIndex(({ id }) => id === 'zone2');
  for (const [city, name, level, xpRate] of [
    [home, 'Ada', 4, 20],
    [realm, 'Bo', 84, 9000],
  ] as const)
    city.heroes = [1, 2, 3].map((id) => Object.assign(newHero(city, level), { id, name, xpRate, xz: 0 }));
  vi.stubGlobal('innerHeight', 900);
  vi.stubGlobal('innerWidth', 1440);
  const shown: string[] = [];
  const ui = {
    home,
    now: new NowBoard(),
    goal: new GoalCard(),
    turns: new Turns(),
    view: {},
    windows: {},
    revealedKeys: new Set(['adv']),
    watching: null,
    war: null,
    coachMark() {},
    track() {},
    set: (_: unknown, html: string) => shown.push(html),
    quest: { style: {}, classList: { toggle() {} } },
    root: { dataset: {}, classList: { contains: () => false } },
  };
  for (const s of [realm, home]) renderQuest({ ...ui, s } as unknown as GameUi, { now: 0 } as Scene);
  expect(shown[0]).toMatch(/Bo reaches Lv 85 within 10\sh.*For Crystal Caverns your heroes then have/);
  expect(shown[1]).toMatch(/up to 12\sh while you are away: after 10\sh about [\d.,K]+ gold/);
  expect(shown[1]).toContain('Then your heroes have the levels for Whispering Woods');
});

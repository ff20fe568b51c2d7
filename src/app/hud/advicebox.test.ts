import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { buildingCost } from '../../core/tables/buildings';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { ESSENTIALS } from '../../windows/advice/look';
import type { GameUi } from '../gameui';
import { adviceBox } from './advicebox';
import { NowBoard } from './agenda';

test('a lord who saves finds in the list what the gold is for, and finds it once', () => {
  const city = newCity(5);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'worldBoss');
  for (const [i, type] of ([...ESSENTIALS, 'tavern', 'tower'] as const).entries())
    city.plots[i + 1] = { type, level: 2, revenue: 0, builtAt: 0 };
  Object.assign(city.plots[0] ?? {}, { level: 2 });
  Object.assign(city.zones[0] ?? {}, { bossKills: 1 });
  city.treasury = 0.9 * buildingCost('townhall', 3);
  const html = adviceBox({
    s: city,
    home: city,
    now: new NowBoard(),
    watching: null,
    windows: {},
  } as unknown as GameUi);
  expect(html).toMatch(/Raise the Castle to 3: 300 more gold/);
  expect(html.match(/Castle/g)).toHaveLength(1);
});

test('a squad on the road is in progress, on its way out and home; on a visit only what goes on there is', () => {
  const march = { from: 7, n: 9, to: 8, toName: 'Ada', kind: 'raid', depart: 0, arrive: 60_000, back: 120_000 };
  const inProgress = (more: object, watching: string | null = null): string => {
    const ui = { s: newCity(5), now: new NowBoard(), watching, windows: {}, serverNow: () => 30_000 };
    const war = { me: 7, marches: [{ ...march, ...more }] };
    return adviceBox({ ...ui, home: ui.s, war } as unknown as GameUi).split('In progress')[1] ?? '';
  };
  expect(inProgress({ state: 'out' })).toMatch(/→ Ada.*0:30/);
  expect(inProgress({ state: 'back' })).toMatch(/← Ada.*1:30/);
  expect(inProgress({ state: 'out', from: 8 })).toMatch(/Nothing/);
  expect(inProgress({ state: 'out' }, 'Ada')).toMatch(/Nothing/);
});

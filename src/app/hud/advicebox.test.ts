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

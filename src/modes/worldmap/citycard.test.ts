import { expect, test } from 'vitest';
import { fmtNum } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { scoutCost } from '../../game/online/assist';
import type { WorldCity } from '../../net/records/world';
import { cityCard } from './citycard';
import type { WorldMapWindow } from './window';

test('what a scout costs stands on his button, and is the price that the server is told', () => {
  const home = newCity(3);
  const city = { id: 7, x: 100, y: 100, name: 'Pavel', hall: 8, heroes: 9, top: 5, fame: 0 } as unknown as WorldCity;
  const map = {
    ...{ opts: { war: { home } }, data: { me: 1, cities: [] }, mine: null, compose: null, busy: false },
    ...{ now: () => 0, info: () => null, mate: () => false, shieldOf: () => 0, asleep: () => false },
    ...{ rivalOf: () => null, befriended: new Set(), terrDirty: false, terr: { map: new Map() } },
  } as unknown as WorldMapWindow;
  const [button = ''] = /<button[^>]*data-w="scout".*?<\/button>/.exec(cityCard(map, city, '')) ?? [];
  const cost = scoutCost(home);
  expect(button).toContain(`data-cost="${cost}"`);
  expect(button).toContain(`💰${fmtNum(cost)}`);
});

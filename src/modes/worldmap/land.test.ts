import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { landOfCities, normSiteLand } from '../../core/map/land';
import { hexAt, hexCenter } from '../../core/map/terrain';
import { newCity } from '../../core/state/newcity';
import { firstLand } from './land';
import type { WorldMapWindow } from './window';

test.each([
  ['an ally', 5, 5],
  ['a lord of another alliance', 5, 6],
  ['a lord without one, having none himself', 0, 0],
])('who settles beside %s gets the land that he was told of', (_, own, ally) => {
  const hall = 5;
  const friend = { id: 3, ...hexCenter(-12, 54), hall: 4, ally };
  const { x, y } = hexCenter(-10, 54);
  const home = newCity(1);
  Object.assign(home.plots[0] ?? {}, { level: hall });
  const opts = { ally: { id: () => own }, war: { home } };
  const told = firstLand({ data: { cities: [friend] }, opts } as unknown as WorldMapWindow, x, y);
  const cities = [friend, { id: 9, x, y, hall, ally: own }].map((city) => ({
    ...{ ...hexAt(city.x, city.y), id: city.id, hall: city.hall },
    ...(city.ally && { ally: city.ally }),
  }));
  const n = normSiteLand(landOfCities(cities, 0).get(9))?.own.length;
  expect(told).toContain(t('world.place.terr', { n }));
});

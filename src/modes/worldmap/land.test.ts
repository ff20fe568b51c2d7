/*
 * Checks the land cards against the territory rules themselves. Expected results come from
 * landOfCities and territoryMap rather than fixed numbers, and are compared with the HTML of
 * firstLand and hexCard. The window is a bare object with just the fields those functions read;
 * without terrDirty, the ready-made claim map is used as it is.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { siteTile } from '../../core/map/hexres';
import { LAND_LEAD, landOfCities, normSiteLand, territoryMap } from '../../core/map/land';
import { hexAt, hexCenter, hexKey } from '../../core/map/terrain';
import { newCity } from '../../core/state/newcity';
import { firstLand, hexCard } from './land';
import type { WorldMapWindow } from './window';

test.each([
  ['an ally', 5, 5],
  ['a lord of another alliance', 5, 6],
  ['a lord without one, having none himself', 0, 0],
])('who settles beside %s gets the land that he was told of', (_, own, ally) => {
  // The same hall level goes into the home city and into the finished city below, so both
  // calculations start from equal strength.
  const hall = 5;
  const friend = { id: 3, ...hexCenter(-12, 54), hall: 4, ally };
  const { x, y } = hexCenter(-10, 54);
  const home = newCity(1);
  Object.assign(home.plots[0] ?? {}, { level: hall });
  const opts = { ally: { id: () => own }, war: { home } };
  const told = firstLand({ data: { cities: [friend] }, opts } as unknown as WorldMapWindow, x, y);
  // An alliance of 0 leaves the key out here, as firstLand does. Id 9, like the large provisional
  // id in firstLand, is above the friend's 3, so the two cities rank alike by id.
  const cities = [friend, { id: 9, x, y, hall, ally: own }].map((city) => ({
    ...hexAt(city.x, city.y),
    id: city.id,
    hall: city.hall,
    ...(city.ally && { ally: city.ally }),
  }));
  const n = normSiteLand(landOfCities(cities, 0).get(9))?.own.length;
  expect(told).toContain(t('world.place.terr', { n }));
});

test.each([
  ['one other lord', [2]],
  ['two other lords', [2, 3]],
])('a hex disputed with %s is promised for a won raid only if that is enough', (_, foes) => {
  const places = [
    { id: 1, q: 33, r: 21 },
    { id: 2, q: 36, r: 21 },
    { id: 3, q: 33, r: 24 },
  ];
  const cities = places.filter(({ id }) => id === 1 || foes.includes(id)).map((place) => ({ ...place, hall: 5 }));
  const [q, r] = [34, 22];
  // City 1 has beaten city 2 here. With city 3 also in the dispute, the hex may stay contested,
  // and then the promise must be absent.
  const held = territoryMap(cities, LAND_LEAD, [[1, 2]]).get(hexKey(q, r));
  const map = { terr: { map: territoryMap(cities), claims: [] }, data: { cities: [], me: 1 }, opts: {}, cityOf() {} };
  const promise = t('world.hex.conWin').split('{')[0] ?? '';
  expect(hexCard(map as unknown as WorldMapWindow, q, r).includes(promise)).toBe(held?.own === 1 && !held.con);
});

test.each([
  [1, false],
  [3, true],
])('beside a market of level %i the next level of another is vain: %s', (lv, vain) => {
  const home = newCity(1);
  // Grass, and a gold vein in the hills.
  home.terr = { q: 33, r: 21, own: [0, 1, 2, 20] };
  // Tile 2 holds a level 1 market in both cases; the one on tile 1 decides whether raising it
  // still adds anything. The build button is expected either way.
  home.tes = [1, 2].map((i) => ({ i, id: 'market', lv: i === 1 ? lv : 1, g: 0 }));
  const { q = 0, r = 0 } = siteTile(home.terr, 2) ?? {};
  const map = { terr: { map: new Map(), claims: [] }, data: { cities: [], me: 1 }, opts: { war: { home } } };
  const html = hexCard(map as unknown as WorldMapWindow, q, r);
  expect(html).toContain('data-w="tesBuild"');
  expect(html.includes(t('world.tes.cap'))).toBe(vain);
});

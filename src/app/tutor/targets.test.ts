import { PerspectiveCamera } from 'three';
import { expect, test, vi } from 'vitest';
import type { CityView } from '../../city/city';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { TRADE_SPOT } from '../../game/town/goods';
import { WorldTargets } from './targets';

vi.mock('./probes', () => ({ cityPointState: () => 'on', Remembered: class {} }));
vi.stubGlobal('innerWidth', 0);
vi.stubGlobal('innerHeight', 0);

test.each([
  ['who stands free and has his name above him', [true, true], 2],
  ['who stands free, though nobody there has room for his name', [true, false], 1],
  ['who is there', [], 0],
])('to meet a hero the player is shown one %s', (_, named, shown) => {
  const city = newCity(1);
  const places = [TRADE_SPOT, [20, 0], [30, 0]].slice(0, 1 + named.length);
  city.heroes = places.map(() => newHero(city, 1, 'warrior', 'normal'));
  const figures = places.map(([x, z], i) => {
    const vis = i === 0 || (i === 2 && named[1] === true);
    return { x, z, label: { lc: { vis, gen: 1, wpx: 0, wpy: 0 } } };
  });
  const view = {
    camera: new PerspectiveCamera(),
    labels: { lblOut: {} },
    town: { plots: [] },
    people: { heroes: new Map(city.heroes.map(({ id }, i) => [id, figures[i]])) },
  } as unknown as CityView;
  const place = new WorldTargets(view, city).place({ k: 'hero' }, 0);
  expect(place?.id).toBe(city.heroes[shown]?.id);
});

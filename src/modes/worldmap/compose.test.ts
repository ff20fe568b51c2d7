import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { type MarchMode, startCompose } from './compose';
import type { WorldMapWindow } from './window';

function cityWith(level: number): City {
  const city = newCity(3);
  city.heroes = [newHero(city, level, 'warrior', 'loyal')];
  return city;
}

test.each<[string, MarchMode, levels: readonly [number, number], from: number]>([
  ['a raid sets out from the New Realm when his best live there', 'raid', [10, 80], 1],
  ['a raid sets out from the old city when his best live there', 'raid', [80, 10], 0],
  ['help sets out from where he is', 'help', [10, 80], 0],
])('%s', (_, mode, [old, realm], from) => {
  const home: City = { ...cityWith(old), realm: cityWith(realm) };
  const map = { opts: { war: { home } }, info: () => null, render() {}, card: { querySelector: () => null } };
  startCompose(map as unknown as WorldMapWindow, { to: 7, mode });
  expect((map as unknown as WorldMapWindow).compose?.w).toBe(from);
});

import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { normalizeRoot } from '../saves/migrate';
import { nextSettler, warpOut } from './warp';

it('a veteran crosses before a newcomer of his level who has no weapons to speak of', () => {
  const home = newCity(1);
  home.realm = newCity(2, 1);
  normalizeRoot(home);
  Object.assign(home, { treasury: 1e9, goods: { ley: 1 } });
  home.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const [newcomer, veteran] = [newHero(home, 87, 'warrior'), newHero(home, 85, 'warrior')];
  Object.assign(veteran, { weapon: 5, armor: 5, training: 27, rune: 5 });
  home.heroes = [newcomer, veteran];
  expect(nextSettler(home)).toBe(veteran);
  // He has just set out on a raid.
  veteran.raid = 4;
  expect(nextSettler(home)).toBe(newcomer);
});

it('a hero who crosses takes his moments along by the other city’s clock', () => {
  const home = newCity(1);
  const realm = newCity(2, 1);
  home.realm = realm;
  normalizeRoot(home);
  Object.assign(home, { time: 90_000, treasury: 1e9, goods: { ley: 1 } });
  home.plots[18] = { type: 'warp', level: 5, revenue: 0, builtAt: 0 };
  const hero = newHero(home, 90, 'warrior', 'normal');
  home.heroes = [hero];
  Object.assign(hero, { gU: 90_005, rU: 89_000, cbT: 90_030, skT: [90_010, 0], goal: { k: 'warp' } });
  warpOut(home, hero);
  const [arrival] = realm.inbox ?? [];
  expect(arrival).toMatchObject({ gU: 5, rU: -1000, cbT: 30, skT: [10, -90_000] });
});

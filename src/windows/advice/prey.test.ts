import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import type { City } from '../../core/types/city';
import type { WorldBossEntry } from '../../net/records/world';
import { notePrey, prey } from './prey';

const [toad, colossus, dragon] = MAP_BOSSES.slice(0, 3).map(
  ({ tier, minHp, minAtk }): WorldBossEntry => ({
    ...{ tier, hp: minHp, max: minHp, atk: minAtk, x: 0, y: 0, state: 'idle', players: 0, total: 0, mine: 0 },
  }),
);

function city(level: number): City {
  const home = newCity(3);
  Object.assign(home.plots[0] ?? {}, { level: 7 });
  home.treasury = 0;
  home.incomeHist = [{ ...home.income, tax: 5000 }];
  home.heroes = Array.from({ length: 24 }, () =>
    Object.assign(newHero(home, level, 'warrior', 'normal'), { weapon: 5, armor: 5, rune: 8 }),
  );
  return home;
}

test.each([
  ['nobody has told of the world yet', 60, [], ''],
  ['too strong for them all', 25, [toad, colossus], ''],
  ['the weakest falls to two squads', 150, [toad, dragon], 'prey:0'],
  ['one who is on the march', 150, [toad && { ...toad, state: 'march' as const }], ''],
  ['the greater one is hurt, the lesser one falls', 400, [toad, colossus], 'prey:0'],
  ['both fall', 2000, [toad, colossus], 'prey:1'],
])('a boss on the map of the world is named to whom he can bring gold: %s', (_, level, bosses, named) => {
  notePrey(bosses.filter((one) => one !== undefined));
  expect(prey(city(level))?.key ?? '').toBe(named);
});

test('what brings his fall is promised only where he falls for sure, and blows are paid for once', () => {
  const home = city(150);
  const gold = (more: Partial<WorldBossEntry>): string => {
    notePrey(toad && [{ ...toad, ...more }]);
    const { adds = '', why = '' } = prey(home) ?? {};
    return `${adds}. ${/outlive/.exec(why) ?? 'falls'}`;
  };
  const { hp = 0 } = toad ?? {};
  expect(gold({ hp: 0.45 * hp })).toMatch(/about 540K gold. falls/);
  expect(gold({ hp: 0.55 * hp })).toMatch(/about 100K gold. outlive/);
  expect(gold({ hp: 0.55 * hp, mine: hp, total: hp })).toMatch(/about 0 gold. outlive/);
  // He heals, too, while his lord plays on.
  notePrey(toad && [{ ...toad, hp: 0.45 * hp }]);
  const later = performance.now() + 75 * MINUTE_MS;
  vi.spyOn(performance, 'now').mockReturnValue(later);
  expect(prey(city(150))?.why).toMatch(/outlive/);
  vi.restoreAllMocks();
});

test('he isn’t named for what a lord hardly notices, while those shop who would go, nor again once a squad is on the road', () => {
  notePrey(toad && [toad]);
  const home = city(150);
  expect(prey({ ...home, treasury: 1e9 })).toBeNull();
  expect(prey({ ...home, heroes: home.heroes.map((hero) => ({ ...hero, outfit: 1 })) })).toBeNull();
  expect(prey({ ...home })).not.toBeNull();
  for (const hero of home.heroes.slice(0, 9)) Object.assign(hero, { state: 'away', raid: 1 });
  expect(prey(home)).toBeNull();
});

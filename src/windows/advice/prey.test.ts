import { expect, test, vi } from 'vitest';
import { LIVE_EVENTS } from '../../core/calendar';
import { t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../../game/hunt/spawn';
import type { WorldBossEntry } from '../../net/records/world';
import { notePrey, prey } from './prey';

const [toad, colossus, dragon] = MAP_BOSSES.slice(0, 3).map(
  ({ tier, minHp, minAtk }): WorldBossEntry => ({
    tier,
    hp: minHp,
    max: minHp,
    atk: minAtk,
    x: 0,
    y: 0,
    state: 'idle',
    players: 0,
    total: 0,
    mine: 0,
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

test('where nobody can tell whether he falls, the sum with his prize is the upper end, and blows are paid for once', () => {
  const home = city(150);
  const gold = (more: Partial<WorldBossEntry>): string => {
    notePrey(toad && [{ ...toad, ...more }]);
    const { adds = '', why = '' } = prey(home) ?? {};
    return `${adds}. ${/outlive/.exec(why) ?? 'falls'}`;
  };
  const { hp = 0 } = toad ?? {};
  expect(gold({ hp: 0.45 * hp })).toMatch(/about 540K gold. falls/);
  // Nobody follows those who leave nothing of him.
  expect(gold({ hp: 0.2 * hp })).toMatch(/one squad: about 35K–480K gold. outlive/);
  expect(gold({ hp: 0.55 * hp })).toMatch(/about 100K–550K gold. outlive/);
  expect(gold({ hp: 0.55 * hp, mine: hp, total: hp })).toMatch(/about 0–450K gold. outlive/);
  // He heals, too, while his lord plays on.
  notePrey(toad && [{ ...toad, hp: 0.45 * hp }]);
  const later = performance.now() + 75 * MINUTE_MS;
  vi.spyOn(performance, 'now').mockReturnValue(later);
  expect(prey(city(150))?.why).toMatch(/outlive/);
  vi.restoreAllMocks();
});

test('his prize is told as it will be paid: doubled in a week of blood, and more for the first place and by the alliance’s hearth', () => {
  const home = city(150);
  const gold = (live: string, more: Partial<WorldBossEntry> = {}): number => {
    notePrey(toad && [{ ...toad, ...more }]);
    home.live = LIVE_EVENTS.findIndex(({ id }) => id === live);
    return Number(/(\d+)K gold/.exec(prey({ ...home })?.adds ?? '')?.[1]);
  };
  const { hp = 0 } = toad ?? {};
  const all = gold('', { hp: 0.45 * hp });
  expect(gold('', { hp: 0.45 * hp, loot: 0.2 }) / all).toBeCloseTo(1.2, 1);
  expect(gold('blood', { hp: 0.45 * hp }) - all).toBeCloseTo((mapBoss(0).killMins * 5000) / 1000, -1);
  // Half of the damage, and the first place.
  const half = { hp: 0.45 * hp, total: 0.4 * hp, players: 1 };
  expect(all - gold('', half)).toBeLessThan(0.2 * all);
});

test('nobody is called away from a boss who has yet to fall for the first time', () => {
  const home = city(150);
  notePrey(toad && [toad]);
  const boss = spawnMonster(home, 'glutton', 5, 0, 80, 80, true);
  expect(prey({ ...home })).not.toBeNull();
  for (const hero of home.heroes.slice(0, 5)) hero.target = boss.id;
  expect(prey({ ...home })).toBeNull();
  Object.assign(home.zones[0] ?? {}, { bossKills: 1 });
  expect(prey({ ...home })?.key).toBe('prey:0');
});

test('he isn’t named for what a lord hardly notices, while those shop who would go, nor once all squads have set out', () => {
  notePrey(toad && [toad]);
  const home = city(150);
  expect(prey({ ...home, treasury: 1e9 })).toBeNull();
  expect(prey({ ...home, heroes: home.heroes.map((hero) => ({ ...hero, outfit: 1 })) })).toBeNull();
  expect(prey({ ...home })).not.toBeNull();
  // A giant is about to come to the altar.
  const { timer } = home.worldBoss;
  home.worldBoss.timer = 120;
  expect(prey(home)).toBeNull();
  home.worldBoss.timer = timer;
  expect(prey(home)?.adds).toContain('two squads');
  const send = (from: number, raid: number): void => {
    for (const hero of home.heroes.slice(from, from + 9)) Object.assign(hero, { state: 'away', raid });
  };
  // Whoever is in the Abyss isn't on his way to him.
  Object.assign(home.heroes[23] ?? {}, { state: 'away', raid: -6 });
  expect(prey(home)?.adds).toContain('two squads');
  send(0, 1);
  // He has been led to the map, where the first of them set out.
  notePrey();
  expect(prey(home)?.adds).toBe(t('rira.now.preyNext'));
  send(9, 2);
  expect(prey(home)).toBeNull();
  for (const hero of home.heroes.slice(0, 9)) Object.assign(hero, { state: 'busy', raid: undefined });
  expect(prey(home)).toBeNull();
});

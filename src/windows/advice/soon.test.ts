import { expect, test } from 'vitest';
import { xpToNext } from '../../core/formulas/formulas';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { WarMarch, WarState } from '../../net/records/war';
import { creditAbsence } from '../../net/ticks';
import { soon } from './soon';

/** Its heroes learn for the Phoenix Nest, which takes three of them at level 36. */
function city(levels: readonly number[], xpRate = 400): City {
  const home = newCity(5);
  Object.assign(home.plots[1] ?? {}, { type: 'inn', level: 6 });
  for (const [z, zone] of home.zones.entries()) Object.assign(zone, { unlocked: z < 4, bossKills: z < 4 ? 9 : 0 });
  home.heroes = levels.map((level) => Object.assign(newHero(home, level), { xpRate, xz: 3 }));
  return home;
}

test.each<[string, number[], RegExp, number?]>([
  ['the last of three', [37, 36, 35], /Lv 36 within 10\sh: then 3 of 3 are ready for Phoenix Nest/],
  ['a round level', [32, 31, 29], /Lv 30 within 10\sh\./],
  ['the first of three, later', [31, 31, 30], /ready for Phoenix Nest in about \d to \d days: then 1 of 3 is/],
  ['nothing that is near', [21, 21, 18], /^$/, 100],
])('who waits for levels reads what comes before that: %s', (_, levels, said, rate) => {
  expect(soon(city(levels, rate), null)).toMatch(said);
});

test('a new city reads the minutes in which its heroes are ready: fewer than at their pace so far, as they learn ever faster', () => {
  const home = city([5, 5, 4], 20);
  for (const zone of home.zones.slice(1)) zone.unlocked = false;
  const told = Number(/Whispering Woods in about (\d+)\D+: then 3 of 3/.exec(soon(home, null))?.[1]);
  const steady = xpToNext(4) / 20;
  expect([told < steady, told > steady / 2]).toEqual([true, true]);
});

test('a hero who comes home from a mission with the level is ready as soon as that ends', () => {
  const home = city([5, 5, 4], 20);
  for (const zone of home.zones.slice(1)) zone.unlocked = false;
  const last = home.heroes[2];
  const mission = { id: 7, kind: 'escort', level: 5, dur: 400, heroes: [], out: true, end: home.time + 60 };
  const told = (): string => soon(home, null);
  expect(told()).not.toMatch(/in about 1\D/);
  if (last) last.mis = mission.id;
  home.missions.list.push({ ...mission, ti: 0, pay: 0, prize: 0, expire: 0 });
  expect(told()).toMatch(/in about 1\D+: then 3 of 3/);
});

test.each([
  [[90, 90, 90, 84], 9000, /Lv 85 within 10\sh and can then go to the New Realm/],
  [[90, 90, 90, 83], 2000, /\(Lv 83\) can go to the New Realm in about (\d to \d days|1d)/],
  [[90, 90, 90, 60], 400, /^$/],
])('beside a second city the old one reads who can go there next: %j', (levels, rate, said) => {
  const home = city(levels, rate);
  for (const zone of home.zones) zone.unlocked = true;
  home.realm = newCity(6, 1);
  expect(soon(home, null)).toMatch(said);
});

test('what he reads of a hero has come true when he is back after a night', () => {
  // However fast they learn, and though he is back a little earlier.
  const ends = Array.from({ length: 40 }, (_, i) => {
    const home = city([37, 36, 35], 20 + 10 * i);
    const isSaid = /Lv 36 within 10\sh/.test(soon(home, null));
    creditAbsence(home, 9.5 * 3600);
    return isSaid && (home.heroes[2]?.level ?? 0) >= 36 ? 'true' : isSaid ? 'untrue' : '';
  });
  expect(new Set(ends)).toEqual(new Set(['', 'true']));
});

test('whom he has sent out comes first: the squad that is there next, then a party in the Abyss', () => {
  const home = city([37, 36, 35]);
  const march = (toName: string, more: Partial<WarMarch> = {}) =>
    ({ id: 1, kind: 'boss', from: 1, state: 'out', toName, arrive: 5e6, ...more }) as WarMarch;
  const war = (...marches: WarMarch[]) => ({ me: 1, now: 0, marches }) as unknown as WarState;
  const toad = march('Gluttonous Toad');
  expect(soon(home, war(march('Wyrm', { arrive: 9e6 }), toad))).toContain('reaches Gluttonous Toad at');
  expect(soon(home, war(march('Kara', { from: 2 }), march('Toad', { state: 'back' })))).toContain('Lv 36');
  home.aby = [{ id: 1, k: 1, end: 5e6, pid: 1, need: 1, ids: [] }];
  expect([soon(home, war(toad)), soon(home, null)]).toEqual([
    expect.stringContaining('Toad'),
    expect.stringContaining('back from the Abyss at'),
  ]);
});

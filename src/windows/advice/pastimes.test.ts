import { beforeEach, expect, test, vi } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { said } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { heroNote } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { arenaFight } from '../../game/battles/arena';
import { siegeRecord } from '../../game/defence/sieges';
import type { AllianceRecord } from '../../net/records/alliance';
import { memoryStorage } from '../../settings/memorystorage';
import { noteHad } from '../../settings/pastimes';
import { helpWanted, noteHelp, pastimes } from './pastimes';

vi.mock('../../net/flags', () => ({ ageFlag: () => true, valeFlag: () => true }));

beforeEach(() => {
  vi.stubGlobal('localStorage', memoryStorage());
  noteHelp();
});

const DAY = '2026-03-03';

/** The second evening of a lord whose heroes have all been there for long. */
function evening(): City {
  const city = newCity(5);
  city.heroes = Array.from({ length: 6 }, () => newHero(city, 4, 'warrior'));
  city.plots[0] = { type: 'townhall', level: 5, revenue: 0, builtAt: 0 };
  city.plots[3] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
  city.time += 86_400;
  city.raid.timer = 400;
  return Object.assign(city, { takings: { s: 0, g: 0, days: [100] }, daily: { day: DAY } });
}

/** The first thing of each kind. */
const kinds = (city: City): (string | undefined)[] => pastimes(city).map(({ key }) => key.split(':')[1]);

const asking = (given: number, ...ids: readonly number[]): AllianceRecord =>
  ({
    assist: { given, list: ids.map((id) => ({ id, mine: false, helped: false, n: 0 })) },
  }) as unknown as AllianceRecord;
const ask = (...ids: readonly number[]): void => noteHelp(asking(0, ...ids));

test('whoever waits for him comes first, then what he does himself, then what he sees', () => {
  const city = evening();
  expect(kinds(city)).toEqual(['vale', 'tour']);
  ask(7);
  for (let n = 0; n < 2; n++) arenaFight(city);
  const [hero] = city.heroes;
  if (hero) heroNote(city, hero, said('wed.note.born'));
  expect(kinds(city)).toEqual(['help', 'vale', 'match', 'tour', 'visit']);
  // A boss, a siege, a raid or a giant is near: he stays in his city.
  expect(pastimes(city, true)).toHaveLength(2);
  siegeRecord(city).timer = 60;
  expect(kinds(city)).toEqual(['help', 'visit']);
  delete city.siege;
  city.raid.timer = 60;
  expect(kinds(city)).toEqual(['help', 'visit']);
  Object.assign(city, { raid: { ...city.raid, timer: 400 }, worldBoss: { ...city.worldBoss, timer: 60 } });
  expect(kinds(city)).toEqual(['help', 'visit']);
  // On his first evening all is new.
  delete city.takings;
  expect(kinds(city)).toEqual([]);
});

test('nobody is kept in one city while the other has a raid or a giant', () => {
  const home: City = Object.assign(evening(), { realm: newCity(4, 1) });
  linkRealm(home);
  const { realm = home } = home;
  ask(7);
  const found = (): number[] => [home, realm].map((city) => pastimes(city).length);
  // For those with a city in the New Realm there is no tour.
  expect(found()).toEqual([2, 2]);
  home.worldBoss.active = true;
  expect(found()).toEqual([0, 0]);
  home.worldBoss.active = false;
  siegeRecord(realm).active = true;
  expect(found()).toEqual([0, 0]);
});

test('he reads with how many builds he can help today', () => {
  expect([0, 8, 10].map((given) => helpWanted(asking(given, 1, 2, 3)).length)).toEqual([3, 2, 0]);
});

test('each stands there once a day, and whoever asks or has news later has a turn of his own', () => {
  const city = evening();
  city.raid.timer = 60;
  const [anna, ben, cem] = city.heroes;
  if (!anna || !ben || !cem) throw new Error('no heroes');
  const tell = (hero: typeof anna, key: string): void => {
    city.time++;
    heroNote(city, hero, said(key));
  };
  const take = (): string | undefined => {
    const [step] = pastimes(city);
    if (step) noteHad(step.key, DAY);
    return step?.key;
  };
  ask(7);
  tell(anna, 'wed.note.born');
  tell(ben, 'wed.note.born');
  tell(cem, 'sim.note.died');
  ben.state = 'dead';
  expect([take(), take(), take()]).toEqual(['pastime:help:7', `pastime:visit:${anna.id}:wed.note.born`, undefined]);
  ask(7, 8);
  ben.state = 'hunting';
  tell(anna, 'wed.note.born');
  expect([take(), take(), take()]).toEqual(['pastime:help:8', `pastime:visit:${ben.id}:wed.note.born`, undefined]);
});

test('he hears different news before the same again', () => {
  const city = evening();
  city.raid.timer = 60;
  for (const [i, hero] of city.heroes.slice(0, 5).entries()) {
    city.time++;
    heroNote(city, hero, i < 2 ? said('wed.note.born') : said('sim.note.levelMilestone', { level: 10 }));
  }
  const heard: (string | undefined)[] = [];
  for (let [step] = pastimes(city); step; [step] = pastimes(city)) {
    noteHad(step.key, DAY);
    heard.push(step.key.split('.').at(-1));
  }
  expect(heard).toEqual(['levelMilestone', 'born', 'levelMilestone', 'born', 'levelMilestone']);
});

test('the button stays with the hero whom it names, though others have news meanwhile', () => {
  const city = evening();
  city.raid.timer = 60;
  for (const hero of city.heroes.slice(0, 3)) {
    city.time++;
    heroNote(city, hero, said('wed.note.born'));
    expect(pastimes(city).map(({ key }) => key)).toEqual([`pastime:visit:${city.heroes[0]?.id}:wed.note.born`]);
  }
});

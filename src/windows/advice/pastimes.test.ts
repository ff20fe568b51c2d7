import { beforeEach, expect, test, vi } from 'vitest';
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
import { noteHelp, pastimes } from './pastimes';
import { enterRoom } from './rooms';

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

function ask(...ids: readonly number[]): void {
  const list = ids.map((id) => ({ id, mine: false, helped: false, n: 0 }));
  noteHelp({ assist: { given: 0, list } } as unknown as AllianceRecord);
}

test('whoever waits for him comes first, then what he does himself, then what he sees', () => {
  const city = evening();
  expect(kinds(city)).toEqual(['tour']);
  ask(7);
  enterRoom(city, 'vale');
  for (let n = 0; n < 2; n++) arenaFight(city);
  const [hero] = city.heroes;
  if (hero) heroNote(city, hero, said('wed.note.born'));
  // He has just come from there.
  expect(kinds(city)).toEqual(['help', 'match', 'tour', 'visit']);
  city.daily = { day: '2026-03-04' };
  expect(kinds(city)).toEqual(['help', 'vale', 'match', 'tour', 'visit']);
  // A siege or a raid is near: he stays in his city.
  siegeRecord(city).timer = 60;
  expect(kinds(city)).toEqual(['help', 'visit']);
  delete city.siege;
  city.raid.timer = 60;
  expect(kinds(city)).toEqual(['help', 'visit']);
  // On his first evening all is new.
  delete city.takings;
  expect(kinds(city)).toEqual([]);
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
  expect([take(), take(), take()]).toEqual(['pastime:help:7', `pastime:visit:${anna.id}`, undefined]);
  ask(7, 8);
  ben.state = 'hunting';
  tell(anna, 'wed.note.born');
  expect([take(), take(), take()]).toEqual(['pastime:help:8', `pastime:visit:${ben.id}`, undefined]);
});

test('the button stays with the hero whom it names, though others have news meanwhile', () => {
  const city = evening();
  city.raid.timer = 60;
  for (const hero of city.heroes.slice(0, 3)) {
    city.time++;
    heroNote(city, hero, said('wed.note.born'));
    expect(pastimes(city).map(({ key }) => key)).toEqual([`pastime:visit:${city.heroes[0]?.id}`]);
  }
});

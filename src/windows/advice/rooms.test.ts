import { expect, it, vi } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { citiesOf } from '../../core/state/city';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { skyFrontZone } from '../../game/hunt/tension';
import { memoryStorage } from '../../settings/memorystorage';
import { introStore } from './intro';
import { enterRoom, newRoom, notePage, noteSeen, unseenRoom } from './rooms';

vi.mock('../../net/flags', () => ({ ageFlag: () => true, valeFlag: () => false }));

it('a lord who may begin his first New Age is led to it once, from either city', () => {
  const home: City = Object.assign(newCity(3), { realm: newCity(4, 1) });
  linkRealm(home);
  const named = (): (string | undefined)[] => citiesOf(home).map((city) => unseenRoom(city)?.key);
  const none = [undefined, undefined];
  expect(named()).toEqual(none);
  const realm = home.realm as City;
  Object.assign(realm.zones[skyFrontZone(realm)] ?? {}, { bossKills: 1 });
  expect(named()).toEqual(['see:age', 'see:age']);
  // It comes before other small things until he has read of it; on his first day he has enough to find.
  const early = (): string | undefined => newRoom(home)?.key;
  expect(early()).toBeUndefined();
  home.takings = { s: 0, g: 0, days: [100] };
  expect(early()).toBe('see:age');
  noteSeen(home, 'age');
  expect([early(), ...named()]).toEqual([undefined, 'see:age', 'see:age']);
  home.age = 2;
  expect(named()).toEqual(none);
  delete home.age;
  expect(enterRoom(home, 'age')).toEqual({ act: 'mtab', v: 'age' });
  // It stood on the button until he pressed it.
  noteSeen(home, 'age');
  expect(named()).toEqual(none);
});

it('nobody is led into a battle of others just before his first raid', () => {
  const city = newCity(3);
  const left = (timer: number): string[] => {
    city.raid.timer = timer;
    const found: string[] = [];
    for (let room = unseenRoom(city); room; room = unseenRoom(city)) {
      found.push(room.way.v);
      enterRoom(city, room.way.v);
      city.time += 300;
    }
    return found;
  };
  expect(left(100)).not.toContain('keep');
  expect(left(600)).toEqual(['keep']);
});

it('a new lord isn’t led to a page that he has opened or read of on another device, and to none in a raid', () => {
  const city = newCity(3);
  introStore.reset();
  introStore.setMode('short');
  notePage(city, 'tab', 'heroes');
  notePage(city, 'tab', 'manage');
  noteSeen(city, 'map');
  // Nothing but the city goes from one device to the other.
  vi.stubGlobal('localStorage', memoryStorage());
  const there = { ...newCity(3), taught: introStore.taught ?? '' };
  there.raid.active = true;
  expect(unseenRoom(there)).toBeNull();
  there.raid.active = false;
  const led: string[] = [];
  for (let room = unseenRoom(there); room; room = unseenRoom(there)) {
    led.push(room.way.v);
    enterRoom(there, room.way.v);
    there.time += 300;
  }
  expect(led).toEqual(['beasts', 'road', 'keep']);
  vi.unstubAllGlobals();
});

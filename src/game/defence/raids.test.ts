import { beforeEach, expect, it } from 'vitest';
import { pickSkySite, skySiteTags } from '../../core/map/skysites';
import { mulberry32 } from '../../core/rand';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { lootOf } from './raiders';
import { raidTheft, raidTick, startRaid, theftLoad } from './raids';

let city: City;
/** Seconds that heroes usually need to beat one off. */
const RAID_TIME = 45;

/** A place for a New Realm with that trait. */
function siteWith(trait: string): { x: number; y: number } {
  const random = mulberry32(1);
  for (let n = 0; n < 1000; n++) {
    const site = pickSkySite([], random);
    if (site && skySiteTags(site.x, site.y).includes(trait)) return site;
  }
  throw new Error(`no place with ${trait}`);
}

function tick(dt = 0.05): void {
  prepareStep(city);
  raidTick(city, dt);
}

const raiders = () => city.monsters.filter((monster) => monster.zone === -1 && monster.hp > 0);

beforeEach(() => {
  city = newCity(11);
  city.treasury = 10_000;
});

it('waits for three heroes, comes, and ends when the last raider is gone', () => {
  const third = city.heroes.pop();
  city.raid.timer = 1;
  tick(5);
  expect(city.raid).toMatchObject({ timer: 1, active: false });
  if (third) city.heroes.push(third);
  tick(5);
  expect(raiders()).toHaveLength(city.raid.count);
  expect(raiders().every((one) => one.level === 1)).toBe(true);

  const fame = city.fameBonus;
  const [fallen] = city.heroes;
  if (fallen) fallen.state = 'dead';
  city.raid.ids = [fallen?.id ?? -1, third?.id ?? -1];
  Object.assign(city.raid, { sk: 50, stolen: 50 });
  city.monsters = [];
  tick();
  expect(city.raid).toMatchObject({ active: false, wave: 1, last: { g: 50, won: true } });
  expect(city.raid.timer).toBeGreaterThanOrEqual(360);
  expect(city.fameBonus).toBe(fame + 3);
  expect([fallen?.xp, (third?.xp ?? 0) > 0]).toEqual([0, true]);
});

it('sends raiders who last until they have been seen, and hit no harder for it, the first time only', () => {
  /** Health of all raiders, and the damage that they do until they have lost it. */
  const raidOf = (wave: number): number[] => {
    city = newCity(11);
    for (let i = 0; i < 5; i++) city.heroes.push(newHero(city, 6, 'warrior'));
    for (const hero of city.heroes) Object.assign(hero, { x: 10, z: 0 });
    Object.assign(city.raid, { wave });
    prepareStep(city);
    startRaid(city, 0, 1);
    const hp = raiders().reduce((sum, one) => sum + one.maxHp, 0);
    return [
      hp / raiders().length,
      raiders().reduce((sum, one) => sum + one.maxHp * (one.rx ?? 1), 0) / raiders().length,
    ];
  };
  const [first = 0, harm = 0] = raidOf(0);
  const [second = 0, usual = 0] = raidOf(1);
  expect(first).toBeGreaterThan(4 * second);
  expect(harm).toBeLessThan(1.5 * usual);
});

it('leaves a new lord in peace while he learns', () => {
  for (let second = 0; second < 25 * 60; second++) tick(1);
  expect(city.raid).toMatchObject({ active: false, wave: 0 });
  for (let second = 0; second < 10 * 60 && !city.raid.active; second++) tick(1);
  expect(city.raid.active).toBe(true);
});

it('lets one thief try his luck, once a raid', () => {
  let taken = 0;
  for (let seed = 0; seed < 40; seed++) {
    city = newCity(seed);
    city.treasury = 1000;
    prepareStep(city);
    startRaid(city, 0, 1);
    for (const one of raiders()) Object.assign(one, { x: 60, z: 0 });
    const foes = raiders().length;
    raidTheft(city);
    const { sk = -1, stolen } = city.raid;
    expect([stolen, city.treasury, foes - raiders().length]).toEqual([sk, 1000 - sk, sk > 0 ? 1 : 0]);
    expect(sk).toBeLessThanOrEqual(100);
    if (sk > 0) taken++;
    const after = city.treasury;
    tick();
    expect(city.treasury).toBe(after);
  }
  expect(taken).toBeGreaterThan(25);
  expect(taken).toBeLessThan(40);
});

it.each([
  ['at home', 0],
  ['in the New Realm', 1],
] as const)('thieves come to about a tenth of what a rich city gains %s', (_, world) => {
  city = newCity(11, world);
  city.heroes = [30, 30, 30].map((level) => newHero(city, level));
  city.treasury = 1e9;
  // Gold that its lord gave away and got back is no gain.
  city.incomeHist = [{ tax: 1000, shop: 9900, service: 0, spent: 0, upkeep: 300, dues: 100, back: 9900 }];
  let minutes = 0;
  for (let raids = 0; raids < 300; raids++) {
    minutes += (city.raid.timer + RAID_TIME) / 60;
    tick(city.raid.timer);
    for (const one of raiders()) Object.assign(one, { x: 60, z: 0 });
    tick();
    city.monsters = [];
    tick();
  }
  const share = (1e9 - city.treasury) / (600 * minutes);
  expect(share).toBeGreaterThan(0.08);
  expect(share).toBeLessThan(0.13);
});

it('costs a young New Realm some minutes of its gain, though every raider gets to the square', () => {
  city = newCity(11, 1);
  city.heroes = [84, 84, 84].map((level) => newHero(city, level));
  city.treasury = 1e6;
  city.incomeHist = [{ tax: 300, shop: 0, service: 0, spent: 0, upkeep: 100 }];
  city.raid.wave = 8;
  prepareStep(city);
  startRaid(city, 0, 1);
  const loot = raiders().reduce((sum, one) => sum + lootOf(city, one), 0);
  expect(loot).toBeGreaterThan(0);
  expect(loot).toBeLessThan(5 * 200);
});

it('sends thieves with smaller sacks to cities that are hard to climb', () => {
  const realm = newCity(3, 1);
  realm.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  const [usual, site] = [theftLoad(realm), siteWith('peak')];
  realm.sky = site;
  expect(theftLoad(realm) / usual).toBeCloseTo(0.75);
});

it('grows with the heroes, and sends a boss on the fourth raid at the latest', () => {
  city.heroes = [];
  for (let i = 0; i < 12; i++) city.heroes.push(newHero(city, 60, 'warrior', 'normal'));
  for (const zone of [1, 2, 3]) Object.assign(city.zones[zone] ?? {}, { unlocked: true });
  city.raid.wave = 30;
  let led = 0;
  for (let i = 0; i < 4; i++) {
    city.monsters = [];
    prepareStep(city);
    startRaid(city, 3, 1.5);
    const boss = raiders().find((one) => one.boss);
    expect(city.raid.boss).toBe(boss?.id);
    expect(raiders()).toHaveLength(city.raid.count);
    if (boss) led++;
  }
  expect(led).toBeGreaterThan(0);
  const plain = raiders().filter((one) => !one.boss);
  expect(plain).toHaveLength(24);
  expect(plain.every((one) => one.level === 57 && (one.rx ?? 0) > 0)).toBe(true);
});

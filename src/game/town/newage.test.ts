import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { DAY_MINUTES } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { lineText } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { doubleOffer } from '../goals/daily';
import { stepMissions } from '../missions/missionstep';
import { marchOut } from '../online/war';
import { dispatchCommand } from '../orders/commands';
import { loadCity, normalizeRoot } from '../saves/migrate';
import {
  agePoints,
  buyAgeNode,
  caravanArrived,
  friendSend,
  legendCandidates,
  newAgeError,
  startNewAge,
} from './newage';
import { openCourt, treasures, winEverything } from './testlord';

let root: City;
let realm: City;
beforeEach(() => {
  root = newCity(8);
  realm = newCity(9, 1);
  root.realm = realm;
  Object.assign(realm.plots[1] ?? {}, { type: 'spacetech', level: 3 });
});

function veteran(city: City, level: number): Hero {
  const hero = newHero(city, level, 'warrior');
  city.heroes.push(hero);
  return hero;
}

it('opens once the New Realm has gone far enough and everybody is at home', () => {
  const space = realm.plots[1];
  const [hero] = root.heroes;
  if (!space || !hero) throw new Error('no city');
  expect(newAgeError(root, false)).toBe(t('age.err.off'));
  expect(newAgeError(realm, true)).toBe(t('age.err.old'));
  expect(newAgeError(newCity(1), true)).toBe(t('age.err.noRealm'));
  expect(newAgeError(root, true)).toBeNull();
  space.level = 2;
  expect(newAgeError(root, true)).toBe(t('age.err.req', { n: 3 }));
  Object.assign(realm.zones[9] ?? {}, { bossKills: 1 });
  expect(newAgeError(root, true)).toBeNull();
  hero.mis = 4;
  expect(newAgeError(root, true)).toBe(t('age.err.busy'));
});

it('takes those into the hall whom its lord was told, should they fall on the way home', () => {
  for (const level of [90, 80, 70, 60]) veteran(root, level);
  normalizeRoot(root);
  const named = legendCandidates(root);
  const names = named.map(({ name }) => name);
  Object.assign(named[0] ?? {}, { state: 'away', raid: 4 });
  dispatchCommand(root, 0, 'ageWait', [true, true]);
  for (const hero of named) Object.assign(hero, { state: 'dead', raid: undefined });
  expect(startNewAge(root, true)).toBeNull();
  expect(root.legends.map(({ name }) => name)).toEqual(names);
});

it('can be asked for while heroes are out: then nobody else leaves', () => {
  for (const level of [50, 50]) veteran(realm, level);
  normalizeRoot(root);
  const [hero, other] = realm.heroes;
  if (!hero || !other) throw new Error('no heroes');
  Object.assign(hero, { state: 'away', raid: 4 });
  const mission = {
    id: 7,
    kind: 'bounty',
    ti: 0,
    zone: 0,
    level: 1,
    dur: 60,
    prize: 0,
    pay: 0,
    expire: 900,
    out: false,
  };
  realm.missions.list = [{ ...mission, heroes: [other.id] }];
  other.mis = 7;
  expect(dispatchCommand(root, 0, 'ageWait', [true, false])).toBe(t('age.err.off'));
  expect(dispatchCommand(root, 0, 'ageWait', [true, true])).toBeNull();
  stepMissions(realm, 0.05);
  expect(other.mis).toBeUndefined();
  // Nor by his order.
  expect(dispatchCommand(root, 1, 'misSend', [7, [other.id]])).toBe(t('age.err.eve'));
  expect(marchOut(root, realm, 9, [other.id], 'treasury', 'Foe')).toBe(t('age.err.eve'));
  expect(newAgeError(root, true)).toBe(t('age.err.busy'));
  Object.assign(hero, { state: 'town', raid: undefined });
  expect(newAgeError(root, true)).toBeNull();
  dispatchCommand(root, 0, 'ageWait', [false, true]);
  expect(root.dusk).toBeUndefined();
});

it('remembers the three best heroes of both cities, each of them once', () => {
  const [first, second] = [veteran(root, 50), veteran(realm, 90)];
  const [third, fourth] = [veteran(root, 45), veteran(root, 45)];
  veteran(root, 39);
  veteran(realm, 95).state = 'dead';
  expect(legendCandidates(root)).toEqual([second, first, third]);
  const { name, cls, joined } = second;
  root.legends.push({ name, cls, joined, level: 90, rank: 0, kills: 0, bossKills: 0, arenaWins: 0, retired: 5 });
  expect(legendCandidates(root)).toEqual([first, third, fourth]);
});

it('counts since the age began', () => {
  root.ageFrom = { b: 10, w: 2, l: 0 };
  root.totals.bosses = 20;
  realm.totals.bosses = 16;
  root.worldBoss.kills = 9;
  Object.assign(root.zones[1] ?? {}, { unlocked: true });
  root.incomeHist = [{ tax: 30, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  Object.assign(root, { treasury: 7 * 30 * DAY_MINUTES });
  realm.treasury = -50;
  veteran(realm, 86);
  const { rows, total } = agePoints(root, true);
  expect(Object.fromEntries(rows.map(({ id, n, pts }) => [id, [n, pts]]))).toEqual({
    hall: [1, 1],
    realm: [1, 2],
    legend: [1, 2],
    boss: [26, 5],
    wb: [7, 15],
    level: [86, 8],
    zone: [1, 1],
    gold: [7, 6],
  });
  expect(total).toBe(40);
});

it('starts over in the same record, with what a lord keeps', () => {
  const held = root;
  veteran(realm, 90);
  Object.assign(root, { time: 5000, nextId: 400, agePts: 3, ageTree: { gold: 1, class: 2 }, relics: { boots: 2 } });
  root.ageHist = Array.from({ length: 12 }, (_, i) => ({
    n: i + 1,
    pts: 1,
    hall: 1,
    realm: 1,
    heroes: 1,
    top: 1,
    legends: 0,
    time: 1,
  }));
  root.age = 13;
  // A builder hired for a week works there, and heroes have been sold.
  Object.assign(realm, { nextId: 900, xb: 7 });
  root.totals.bosses = 4;
  realm.totals.bosses = 30;
  root.totals.kills = 60;
  root.daily = {
    quests: [
      { id: 'build', goal: 9, base: 0 },
      { id: 'kills', goal: 50, base: 20 },
    ],
    redo: { g: [1, 1], n0: 0, until: 9 },
    gain: [70_000, 9],
  };
  Object.assign(root.plots[2] ?? {}, { type: 'inn', level: 3 });
  const { total } = agePoints(root, true);
  expect(startNewAge(root, true)).toBeNull();

  expect(root).toBe(held);
  expect(root).toMatchObject({ age: 14, agePts: 3 + total, ageTot: total, time: 5000, treasury: 500 + 1500 });
  expect(root).toMatchObject({ relics: { boots: 2 }, tutorial: 0, goals: { n: 0, runes: 0 } });
  expect(root).not.toHaveProperty('realm');
  expect(root.xb).toBe(7);
  expect(root.legends.map(({ level }) => level)).toEqual([90]);
  expect(root.heroes.map(({ cls }) => cls)).toEqual(['warrior', 'ranger', 'mage', 'tank', 'medic']);
  for (const hero of root.heroes) {
    expect(hero.id).toBeGreaterThanOrEqual(900);
    expect(hero.id).toBeLessThan(root.nextId);
    expect(hero.joined).toBe(5000);
  }
  expect(root.ageHist?.map(({ n }) => n)).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]);
  // The next boss counts for the new age at once.
  expect(agePoints(root).rows.find(({ id }) => id === 'boss')?.n).toBe(0);
  root.totals.bosses++;
  expect(agePoints(root).rows.find(({ id }) => id === 'boss')?.n).toBe(1);
  // Its first purse is no fortune, though nobody earns anything yet.
  expect(agePoints(root).rows.find(({ id }) => id === 'gold')?.n).toBe(0);
  // Four levels of buildings and the New Realm's castle and Space Center had been built, and still count.
  const [build, kills] = root.daily?.quests ?? [];
  expect(build?.base).toBe(1 - 8);
  expect(kills?.base).toBe(20);
  expect(root.daily).not.toHaveProperty('redo');
  expect(doubleOffer(root, null)).toBe(false);
});

it('takes nothing that was bought or won for good', () => {
  winEverything(root);
  const before = treasures(root);
  expect(before).toMatchObject({ stone: [0b11110, 4], moon: [1801, 71, ['cloak']], freeze: 1 });
  // He begins another one before he has a court again.
  for (const _ of [1, 2]) {
    expect(startNewAge(root, true)).toBeNull();
    root.realm = newCity(9, 1);
    Object.assign(root.realm.plots[1] ?? {}, { type: 'spacetech', level: 3 });
  }
  openCourt(root);
  expect(treasures(root)).toEqual(before);
});

it('makes one hearth of both cities’ ones', () => {
  root.ocak = { n: 5, got: 55, sz: 1, au: 1 };
  realm.ocak = { n: 3, got: 66, au: 2, ra: 2 };
  expect(startNewAge(root, true)).toBeNull();
  // Hearth Songs cost 10 medals in each of them.
  expect(root.ocak).toEqual({ n: 5 + 3 + 10, got: 121, sz: 1, au: 2, ra: 2 });
});

it('pays rewards from before it by what the new city earns, also in one that was saved with the old worths', () => {
  const worth = (): [number, number] => [40_000, 900_000];
  const quest = { id: 'kills', goal: 0, base: 0, worth: worth() };
  const rich: NonNullable<City['daily']> = {
    day: '2026-11-02',
    worth: worth(),
    gain: [5_000_000, 9_000_000],
    quests: [quest],
    week: { key: '2026-11-02', quests: [{ ...quest, worth: worth() }], worth: worth() },
  };
  root.daily = structuredClone(rich);
  root.time = 7200;
  expect(startNewAge(root, true)).toBeNull();
  const saved = loadCity({ ...structuredClone(root), daily: { ...root.daily, ...structuredClone(rich) } });
  for (const city of [root, saved]) {
    if (!city) throw new Error('refused');
    for (const name of ['dLogin', 'dQuest', 'wQuest', 'wChest', 'dDouble'] as const)
      dispatchCommand(city, 0, name, name === 'dQuest' || name === 'wQuest' ? [0] : []);
    // 20, 20, 60 and 100 minutes, as a city's first ones are worth.
    expect(city.treasury).toBe(500 + 200 * 30);
  }
});

it('sells levels of the age tree to both cities', () => {
  root.agePts = 20;
  expect(buyAgeNode(root, 'gold', false)).toBe(t('age.err.off'));
  expect(buyAgeNode(root, 'constructor', true)).toBe(t('net.cmd.bad'));
  expect(buyAgeNode(root, 'gold', true)).toBeNull();
  expect(buyAgeNode(root, 'gold', true)).toBeNull();
  expect(buyAgeNode(root, 'gold', true)).toBe(t('age.err.points', { n: 18 }));
  expect(root).toMatchObject({ agePts: 0, ageTree: { gold: 2 } });
  expect(realm).toMatchObject({ agePts: 0, ageTree: { gold: 2 } });
  root.ageTree = { gold: 5 };
  expect(buyAgeNode(root, 'gold', true)).toBe(t('age.err.max'));
});

it('gives friends only what the city has', () => {
  const lines = root.log.length;
  Object.assign(root, { treasury: 300.5, goods: { sand: 2 } });
  expect(friendSend(root, 1000, { sand: 5, tome: 1 }, 'Ada')).toEqual({ gold: 300, goods: { sand: 2 } });
  expect(root).toMatchObject({ treasury: 0.5, goods: { sand: 0 } });
  expect(root.log).toHaveLength(lines + 1);
  friendSend(root, 0, {}, 'Ada');
  expect(root.log).toHaveLength(lines + 1);
});

it('speaks of fame only where a caravan has brought some', () => {
  const told = (fame: number) => {
    caravanArrived(root, 'from', 'Ada', fame, false);
    return root.log.map(lineText).find((text) => text.includes('Ada')) ?? '';
  };
  const plain = told(0);
  expect(plain).toBe(t('car.log.from', { name: 'Ada' }));
  root.log = [];
  expect(told(3)).toBe(`${plain} ${t('car.fame', { fame: 3 })}`);
});

import { beforeEach, describe, expect, it } from 'vitest';
import { inheritLevel } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { drawnSky, placeName } from '../../core/map/isles';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { FINE_TIER } from '../../core/tables/materials';
import { REALM_FOUND_COST, RUNES_MAX } from '../../core/tables/tuning';
import { PROJECTS, projectCost } from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { REALM_GOALS } from '../goals/citygoals';
import { awayLessons } from '../step/away';
import { waitForLord } from '../step/passing';
import { gameTick } from '../step/tick';
import {
  branchEffect,
  buyProject,
  EDICTS,
  foundRealm,
  gearGiftPrice,
  gearGifts,
  giftPrice,
  giveGift,
  issuableEdicts,
  issueEdict,
  meetHero,
  payGear,
  retireHero,
} from './lord';
import { nextGear } from './shoplist';

let city: City;
let hero: Hero;
beforeEach(() => {
  city = newCity(21);
  city.treasury = 1e8;
  hall(city, 10);
  const [first] = city.heroes;
  if (!first) throw new Error('no hero');
  hero = first;
});

function hall(of: City, level: number): void {
  of.plots[0] = { type: 'townhall', level, revenue: 0, builtAt: 0 };
}

function refused(of: City, command: () => unknown, key: string, params = {}): void {
  const before = JSON.stringify(of);
  expect(command()).toBe(t(key, params));
  expect(JSON.stringify(of)).toBe(before);
}

it('carries projects on along two branches', () => {
  const drill = PROJECTS.find(({ id }) => id === 'drill');
  if (!drill) throw new Error('no project');
  refused(city, () => buyProject(city, 'constructor', 'a'), 'game.actions.unknownProject');
  hall(city, 3);
  refused(city, () => buyProject(city, 'drill', 'a'), 'game.actions.projectHall', { n: 4 });
  hall(city, 4);
  for (const branch of ['a', 'b', 'a', 'b', 'a'] as const) expect(buyProject(city, 'drill', branch)).toBeUndefined();
  expect(city).toMatchObject({ projects: { drill: 5 }, projB: { drill: 2 } });
  expect(city.log.at(-1)?.msg).toContain(branchEffect(drill, 'a', 3));
  city.treasury = projectCost(drill, 5) - 1;
  refused(city, () => buyProject(city, 'drill', 'b'), 'game.err.noGold');
});

it('has heroes learn as much more in the very next night as a better library says', () => {
  hero.xpRate = 100;
  const night = (): number => awayLessons(city, hero);
  const before = night();
  buyProject(city, 'library', 'a');
  expect(night() / before).toBeCloseTo(1.06);
  buyProject(city, 'library', 'b');
  expect(night() / before).toBeCloseTo(1.06);
  buyProject(city, 'library', 'a');
  expect(night() / before).toBeCloseTo(1.12);
});

describe('edicts', () => {
  it.each<[string, string, object, (c: City) => void]>([
    ['constructor', 'game.actions.unknownEdict', {}, () => {}],
    ['festival', 'game.actions.notReady', {}, (c) => void (c.edicts['festival'] = { until: 0, readyAt: 1 })],
    ['festival', 'game.err.noGoldCost', { cost: 150 }, (c) => void (c.treasury = 149)],
    [
      'recruit',
      'game.actions.noHousing',
      {},
      (c) => {
        while (c.heroes.length < 22) c.heroes.push(newHero(c, 1));
      },
    ],
    ['recruit', 'game.actions.recruitRealm', {}, (c) => void (c.world = 1)],
    ['homeaid', 'game.actions.needDistrict', {}, () => {}],
    ['grand', 'game.err.hallLevel', { n: 10 }, (c) => hall(c, 9)],
  ])('%s: %s', (id, key, params, change) => {
    change(city);
    refused(city, () => issueEdict(city, id), key, params);
    expect(issuableEdicts(city).map((one): string => one.id)).not.toContain(id);
  });

  it('let the Long Watch be issued anew for the next night, while some of the last is left', () => {
    expect(issueEdict(city, 'long')).toBeUndefined();
    refused(city, () => issueEdict(city, 'long'), 'game.actions.notReady');
    city.time += 7 * HOUR_S;
    waitForLord(city, 7 * HOUR_S);
    expect(issueEdict(city, 'long')).toBeUndefined();
    expect(city.edicts.long?.until).toBe(15 * HOUR_S);
  });

  it('are paid for, hold for a while and then rest; the crier brings somebody at once', () => {
    for (const { id } of EDICTS) if (id !== 'homeaid') expect(issueEdict(city, id)).toBeUndefined();
    expect(city.edicts).toMatchObject({
      festival: { until: 180 },
      amnesty: { until: 120 },
      long: { until: 28_800 },
      grand: { until: HOUR_S, readyAt: 14_400 },
    });
    expect(city.heroes).toHaveLength(4);
    expect(city.treasury).toBe(1e8 - city.income.spent);
  });
});

it('gives presents from the treasury', () => {
  Object.assign(hero, { gold: 5, happiness: 95, unhappyTime: 40 });
  refused(city, () => giveGift(city, 999), 'game.err.noHero');
  expect(giveGift(city, hero.id)).toBeUndefined();
  expect(hero).toMatchObject({ gold: 5 + giftPrice(1), happiness: 100, unhappyTime: 0 });
  expect(city.income.spent).toBe(giftPrice(1));
});

it('pays in one press what the strongest heroes lack for better gear, and the others once those have been shopping', () => {
  city.plots[1] = { type: 'blacksmith', level: 3, revenue: 0, builtAt: 0 };
  city.heroes = Array.from({ length: 9 }, (_, i) => newHero(city, 10 + i, 'warrior', 'brave'));
  const strongest = city.heroes.slice(3);
  const levels = (): number[] => gearGifts(city).map(({ hero: { level } }) => level);
  city.treasury = 1;
  const cost = gearGiftPrice(gearGifts(city));
  expect(levels()).toEqual(strongest.map(({ level }) => level).reverse());
  refused(city, () => payGear(city), 'game.err.noGoldCost', { cost });
  city.treasury = cost;
  expect([payGear(city), city.treasury]).toEqual([undefined, 0]);
  for (const one of strongest) expect(one.gold).toBeGreaterThanOrEqual(nextGear(city, one)?.price ?? 0);
  expect(levels()).toEqual([]);
  city.priceMul *= 2;
  expect(levels()).toHaveLength(strongest.length);
  city.priceMul /= 2;
  for (const one of strongest) Object.assign(one, { outfit: undefined, weapon: 9 });
  expect(levels()).toEqual([12, 11, 10]);
  // One whom the lord has picked himself.
  const [weakest] = city.heroes;
  city.treasury = 1e5;
  expect(payGear(city, weakest?.id)).toBeUndefined();
  expect(city.income.spent).toBeGreaterThan(cost);
  // Whoever leaves would take the gold along, and on the road there is no shop.
  const [, leaver, sold, away] = city.heroes;
  if (leaver) leaver.goal = { k: 'leave' };
  if (away) Object.assign(away, { state: 'away', weapon: 1 });
  if (sold) sold.sale = { o: 4 };
  expect([gearGifts(city), payGear(city, sold?.id)]).toEqual([[], t('game.actions.gearNone')]);
});

it('takes no more for gear than its lord has read, whatever heroes have spent since', () => {
  city.plots[1] = { type: 'blacksmith', level: 3, revenue: 0, builtAt: 0 };
  city.heroes = Array.from({ length: 6 }, (_, i) => newHero(city, 10 + i, 'warrior', 'brave'));
  city.treasury = 1;
  const read = gearGiftPrice(gearGifts(city));
  const [first] = city.heroes;
  if (first) first.gold -= 5;
  city.treasury = read;
  expect([payGear(city, undefined, read), city.treasury]).toEqual([undefined, 0]);
  expect(city.heroes.every(({ outfit }) => outfit)).toBe(true);
});

it('names only those who were given gold for gear', () => {
  city.plots[1] = { type: 'blacksmith', level: 3, revenue: 0, builtAt: 0 };
  city.heroes = Array.from({ length: 6 }, (_, i) => newHero(city, 10 + i, 'warrior', 'brave'));
  city.treasury = 1e5;
  const [first, ...others] = gearGifts(city);
  expect(others).not.toEqual([]);
  expect(payGear(city, undefined, first?.gold)).toBeUndefined();
  const { msg = '' } = city.log.at(-1) ?? {};
  expect([first, ...others].filter((gift) => gift && msg.includes(gift.hero.name))).toEqual([first]);
});

it.each([
  ['a rich lord pays for all at once', 1e5, 9],
  ['nobody presses for a trifle', 1e8, 0],
])('%s', (_, treasury, paid) => {
  city.plots[1] = { type: 'blacksmith', level: 3, revenue: 0, builtAt: 0 };
  city.heroes = Array.from({ length: 9 }, (_, i) => newHero(city, 10 + i, 'warrior', 'brave'));
  city.treasury = treasury;
  expect(gearGifts(city)).toHaveLength(paid);
});

it('pays one hero after the other for what the workshop can make only once, and asks for nothing back', () => {
  city.plots[1] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  city.mats = { scale: 3 };
  const fine = { weapon: FINE_TIER, armor: FINE_TIER, rune: RUNES_MAX };
  city.heroes = Array.from({ length: 4 }, () => Object.assign(newHero(city, 60), fine));
  const paid = gearGifts(city);
  expect(paid.map(({ item }) => item)).toEqual(['weapon']);
  expect(payGear(city)).toBeUndefined();
  expect(city.heroes.flatMap(({ id }) => gearGifts(city, id))).toEqual([]);
  // Somebody has had the scales before him: he is no longer on his way to buy, and may seek a home or retire.
  city.mats = {};
  const [{ hero: buyer } = { hero }] = paid;
  expect(buyer.outfit).toBeTruthy();
  for (let i = 0; i < 1200; i++) gameTick(city, i);
  expect(buyer.outfit).toBeUndefined();
});

it('pays for the first Paragon weapon as long as that is the goal of the New Realm, one weapon after the other', () => {
  const realm = newCity(7, 1);
  realm.rq = REALM_GOALS.findIndex(({ id }) => id === 'epic');
  realm.plots[1] = { type: 'workshop', level: 3, revenue: 0, builtAt: 0 };
  realm.plots[2] = { type: 'epic', level: 1, revenue: 0, builtAt: 0 };
  const [best, other] = [7, 5].map((weapon) =>
    Object.assign(newHero(realm, 90, 'warrior', 'brave'), { weapon, armor: 5 }),
  );
  if (!best || !other) throw new Error('nobody');
  realm.heroes = [best, other];
  realm.treasury = 1e8;
  realm.mats = { scale: 6, frost: 4 };
  expect(gearGifts(realm, best.id).map(({ item, gold }) => [item, gold >= 1e7])).toEqual([['weapon', true]]);
  // Nobody else is forged anything out of what that takes.
  expect(gearGifts(realm)).toEqual([]);
  // He waits for others before a dungeon, and is called to the shop.
  best.goal = { k: 'tz', go: false };
  expect(payGear(realm, best.id)).toBeUndefined();
  expect(best.goal.k).toBe('idle');
  for (let i = 0; best.weapon < 9 && i < 6000; i++) gameTick(realm, i);
  expect([best.weapon, other.weapon, realm.mats]).toEqual([9, 5, { scale: 0, frost: 0 }]);
  // From now on heroes see to it themselves.
  realm.rq++;
  Object.assign(best, { weapon: 7, gold: 0 });
  realm.mats = { scale: 6, frost: 4 };
  expect(gearGifts(realm, best.id).some(({ gold }) => gold >= 1e7)).toBe(false);
});

it('offers runes to those who have good weapons and armour', () => {
  city.plots[1] = { type: 'blacksmith', level: 5, revenue: 0, builtAt: 0 };
  Object.assign(hero, { weapon: 5, armor: 5, gold: 0 });
  city.heroes = [hero];
  city.treasury = 1e5;
  expect(gearGifts(city).map(({ item }) => item)).toEqual(['rune']);
});

it('sees the gold for gear spent on gear, though lessons cost less', () => {
  city.plots[1] = { type: 'blacksmith', level: 3, revenue: 0, builtAt: 0 };
  city.plots[2] = { type: 'academy', level: 3, revenue: 0, builtAt: 0 };
  Object.assign(hero, { weapon: 2, gold: 0 });
  city.heroes = [hero];
  payGear(city, hero.id);
  for (let i = 0; hero.weapon + hero.training === 2 && i < 6000; i++) gameTick(city, i);
  expect([hero.weapon, hero.training]).toEqual([3, 0]);
});

it('pays for as many forgings as there are materials for, and sees them made, though a rune costs less', () => {
  city.plots[1] = { type: 'blacksmith', level: 5, revenue: 0, builtAt: 0 };
  city.plots[2] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  city.heroes = [60, 50].map((level) =>
    Object.assign(newHero(city, level, 'warrior', 'brave'), { weapon: 5, armor: 5 }),
  );
  city.mats = { scale: 3 };
  expect(gearGifts(city).map(({ item }) => item)).toEqual(['weapon', 'rune']);
  payGear(city);
  const [first, second] = city.heroes;
  for (let i = 0; city.heroes.some(({ outfit }) => outfit) && i < 6000; i++) gameTick(city, i);
  expect([first?.weapon, first?.rune ?? 0, second?.weapon, second?.rune]).toEqual([6, 0, 5, 1]);
});

it('pays nobody twice for a forging that can’t be made any more', () => {
  city.plots[2] = { type: 'workshop', level: 1, revenue: 0, builtAt: 0 };
  // Both were paid for one, and have spent the gold since.
  city.heroes = [60, 50].map((level) =>
    Object.assign(newHero(city, level, 'warrior', 'brave'), { weapon: 5, armor: 5, gold: 0, outfit: 2 }),
  );
  city.treasury = 1e8;
  city.mats = { scale: 3 };
  expect(gearGifts(city).map(({ hero: { level } }) => level)).toEqual([60]);
});

describe('the New Realm', () => {
  const SITE = [482.34, 1005.26] as const;
  const ready = () => {
    city.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
    while (city.heroes.length < 50) city.heroes.push(newHero(city, 1));
  };

  it('waits until the home city is great enough', () => {
    const found = () => foundRealm(city, 'coast');
    hall(city, 9);
    refused(city, found, 'game.err.hallLevel', { n: 10 });
    hall(city, 10);
    refused(city, found, 'game.actions.warpNeeded');
    city.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
    refused(city, found, 'game.actions.realmPop', { need: 50, have: 3 });
    ready();
    for (const [text, key] of [
      ['constructor', 'game.actions.badSpot'],
      ['1,2,3', 'game.actions.badSpot'],
      ['-5,10', 'game.actions.badSpot'],
      ['99999,10', 'sky.place.err.bounds'],
      ['0,0', 'sky.place.err.sky'],
      [`${drawnSky().keeps[0]?.x},${drawnSky().keeps[0]?.y}`, 'sky.place.err.keep'],
    ] as const) {
      refused(city, () => foundRealm(city, text), key);
    }
    city.treasury = REALM_FOUND_COST - 1;
    refused(city, found, 'game.err.noGoldCost', { cost: REALM_FOUND_COST });
  });

  it('shares store, relics and collection with the home city', () => {
    ready();
    city.plots[5] = { type: 'inn', level: 7, revenue: 0, builtAt: 0 };
    city.mats = { scale: 3 };
    expect(foundRealm(city, SITE.join(','))).toBeUndefined();
    const { realm } = city;
    if (!realm) throw new Error('no realm');
    expect(realm).toMatchObject({
      world: 1,
      sky: { x: 482.3, y: 1005.3 },
      skyV: 2,
      plots: { 18: { type: 'warp', level: 1 } },
      mats: { scale: 3 },
    });
    expect(city.mats).toBeUndefined();
    for (const key of ['relics', 'goods', 'offers', 'ads', 'col', 'ageTree'] as const)
      expect(realm[key]).toBe(city[key]);
    expect(realm.goods['ley']).toBe(30);
    expect(inheritLevel(realm, 'inn')).toBe(7);
    expect(city.log.at(-1)?.msg).toContain(placeName(482.3, 1005.3));
    refused(city, () => foundRealm(city, 'coast'), 'game.actions.realmExists');
    expect(foundRealm(realm, 'coast')).toBe(t('game.actions.inRealm'));
  });

  it('can stand at one of the founding places', () => {
    ready();
    expect(foundRealm(city, 'mountain')).toBeUndefined();
    expect(city.realm).toMatchObject({ site: { spot: 'mountain' } });
    expect(city.realm?.sky).toBeUndefined();
  });
});

describe('retirement', () => {
  it.each<[string, Partial<Hero>, string, object]>([
    ['a young hero', { level: 39 }, 'game.actions.retireLevel', { n: 40 }],
    ['the dead', { state: 'dead' }, 'game.actions.reviveFirst', {}],
    ['one on a mission', { mis: 4 }, 'mission.err.onMission', {}],
    ['one who has just set out on a raid', { raid: 4 }, 'mission.err.onMission', {}],
    ['one who has just set out to dig', { dig: { k: 0, u: 9 } }, 'mission.err.onMission', {}],
    ['one who is promised away', { sale: { o: 1 } }, 'xf.err.locked', {}],
    ['one who has left', { state: 'gone' }, 'game.err.noHero', {}],
  ])('is not for %s', (_, change, key, params) => {
    Object.assign(hero, { level: 60 }, change);
    refused(city, () => retireHero(city, hero.id), key, params);
  });

  it('leaves half his gold and all his finds to the city', () => {
    Object.assign(hero, { level: 63, gold: 1001, goods: { sand: 2 }, kills: 9 });
    city.arena.picks = [hero.id];
    expect(retireHero(city, hero.id)).toBeUndefined();
    expect(city).toMatchObject({
      treasury: 1e8 + 501,
      fameBonus: 23,
      goods: { sand: 2 },
      arena: { picks: [] },
      legends: [{ name: hero.name, level: 63, rank: 0, kills: 9 }],
    });
    expect(city.heroes).not.toContain(hero);
  });
});

it.each([
  ['on his way through the city', { state: 'moving', goal: { k: 'sell' } }, true],
  ['on his way to the inn', { state: 'moving', goal: { k: 'rest' } }, true],
  ['who has waited already', { state: 'busy', goal: { k: 'idle' }, timer: 1 }, true],
  ['outside the walls', { state: 'moving', goal: { k: 'zone' }, x: 120 }, false],
  ['who leaves the city', { state: 'moving', goal: { k: 'leave' } }, false],
  ['who sleeps', { state: 'busy', goal: { k: 'sleep' } }, false],
] as const)('a hero %s waits for his lord or goes his way', (_, errand, waits) => {
  Object.assign(hero, { x: 10, z: 0, path: [20, 0] }, errand);
  const before = structuredClone(hero);
  expect(meetHero(city, hero.id)).toBeUndefined();
  expect(hero).toEqual(waits ? { ...before, state: 'busy', goal: { k: 'idle' }, timer: 30, path: [] } : before);
});

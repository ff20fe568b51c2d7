/*
 * Tests a city's court: its commands, the gold in its stone, and what sieges take and pay. Before
 * each test a fresh rich city with four heroes founds a court, and `city` and `court` are shared
 * by all tests. `court` is the very object in `city.kk`, so tests write to its fields to set up a
 * state without playing up to it. A refused command answers with a translated text, a successful
 * one with undefined or an amount, so refusals are compared with t().
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Court } from '../../core/types/court';
import { dispatchCommand, packOrder } from '../orders/commands';
import {
  courtErrText,
  drawFromStone,
  foundCourt,
  heroStoneGift,
  raidTake,
  raiseCourtTower,
  raiseStone,
  raiseWorkshop,
  saveLayout,
  setGuards,
  setSiegeTeam,
  setStoneRate,
  squadEngines,
  stoneAway,
  stoneCap,
  stoneTick,
  teamEngines,
  unlockStoneLook,
  usePlanSlot,
  wearStoneLook,
} from './court';
import { courtAnnounced, courtHit, courtLock, courtPrize, courtWin } from './reports';

/**
 * The income of one minute, and the only entry in the city's history, so expected sums can be
 * written as minutes: 90 * INCOME is an hour and a half.
 */
const INCOME = 1000;
let city: City;
let court: Court;

/**
 * Leaves the court out, so that the test of refusals can use a city without one.
 */
function realm(): City {
  const made = newCity(42, 1);
  made.treasury = 1e9;
  made.plots[0] = { type: 'townhall', level: 8, revenue: 0, builtAt: 0 };
  made.incomeHist = [{ tax: INCOME, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  for (let i = 0; i < 4; i++) made.heroes.push(newHero(made, 100, 'warrior', 'loyal'));
  return made;
}

beforeEach(() => {
  city = realm();
  expect(foundCourt(city)).toBeUndefined();
  // Also tells the type checker that the court exists from here on.
  if (!city.kk) throw new Error('no court');
  court = city.kk;
});

/**
 * Read anew at each call, because one test adds heroes.
 */
const ids = () => city.heroes.map(({ id }) => id);

describe('commands', () => {
  it('every one but the first wants a court; the first wants a keep of level 3 and asks for gold once', () => {
    const bare = realm();
    // One gold short of the price, with a keep that is high enough, so gold is the only reason
    // left to refuse.
    bare.treasury = 999_999;
    const commands = [
      () => raiseStone(bare),
      () => raiseCourtTower(bare, 'watch'),
      () => saveLayout(bare, court.L),
      () => setGuards(bare, []),
      () => usePlanSlot(bare, 0, true),
      () => drawFromStone(bare, false),
      () => setStoneRate(bare, 10),
      () => raiseWorkshop(bare),
      () => wearStoneLook(bare, 0),
      () => setSiegeTeam(bare, null),
    ];
    for (const command of commands) expect(command()).toBe(t('kk.err.none'));
    expect(foundCourt(bare)).toBe(t('kk.err.gold', { n: 1_000_000 }));
    expect(foundCourt(newCity(1))).toBe(t('kk.err.hall', { n: 3 }));
    // Founding again is no error but must change nothing; comparing the whole city as text would
    // show a second payment.
    const before = JSON.stringify(city);
    expect(foundCourt(city)).toBeUndefined();
    expect(JSON.stringify(city)).toBe(before);
  });

  // The arrays inside the commands are evaluated from left to right: the first element sets the
  // level or lock, and [1] gives back the answer of the command.
  const refusals: [string, (c: Court) => unknown, string, object?][] = [
    ['a stone ahead of the keep', (c) => [(c.lv = 10), raiseStone(city)][1], 'kk.err.cap', { n: 9 }],
    ['a stone at its height', (c) => [(c.lv = 12), raiseStone(city)][1], 'kk.err.max'],
    ['a tower that the city lacks', () => raiseCourtTower(city, 'frost'), 'kk.err.locked'],
    ['a tower above the stone', () => raiseCourtTower(city, 'watch'), 'kk.err.tcap'],
    ['a workshop beside a young stone', () => raiseWorkshop(city), 'kk.err.wsAt', { n: 2 }],
    ['a rate that is not offered', () => setStoneRate(city, 11), 'kk.err.bad'],
    ['an empty plan', () => usePlanSlot(city, 1, false), 'kk.err.empty'],
    ['a fourth plan', () => usePlanSlot(city, 3, true), 'kk.err.bad'],
    ['a look that is not owned', () => wearStoneLook(city, 2), 'kk.err.bad'],
    ['an empty stone', () => drawFromStone(city, false), 'kk.err.nothing'],
    ['a locked stone', (c) => [(c.lk = 5), drawFromStone(city, false)][1], 'kk.err.lock'],
  ];
  it.each(refusals)('refuse %s', (_, command, key, params) => {
    // Kept from before the command, because a refusal must not cost anything.
    const { treasury } = city;
    expect(command(court)).toBe(t(key, { ...params }));
    expect(city.treasury).toBe(treasury);
  });

  it('a layout may only post guards that are there, and loses those that leave', () => {
    // `u` is a place in the list of guards, not the id of a hero. No guards are set yet, so the
    // first attempt to save fails.
    const posts = [0, 1].map((u) => ({ u, hide: 0, x: 5 + u, z: 5 }));
    expect(saveLayout(city, { ...court.L, posts })).toBe(t('kk.err.post'));
    // Eight names with each hero twice come down to the first two: doubles are dropped and this
    // court has room for no more.
    expect(setGuards(city, [...ids(), ...ids()])).toBeUndefined();
    expect(court.g).toEqual(ids().slice(0, 2));
    expect(saveLayout(city, { ...court.L, posts })).toBeUndefined();
    // The plan is stored with two posts. When it is loaded after one guard has left, it must lose
    // that post just as the current layout did.
    usePlanSlot(city, 0, true);
    setGuards(city, ids().slice(0, 1));
    expect(court.L.posts).toHaveLength(1);
    expect(usePlanSlot(city, 0, false)).toBeUndefined();
    expect(court.L.posts).toHaveLength(1);
  });

  it('say what is wrong with a layout', () => {
    // A number in the middle of a code is left out of the text's key, a bare `post:u` falls back
    // to the general text for posts, and an unknown code gives the text for a bad request.
    const texts = ['item:3:strip', 'post:0:u', 'post:u', 'count:tow', 'path', 'who:knows'].map(courtErrText);
    const what = t('kk.k.tow');
    expect(texts).toEqual([
      t('kk.err.itemStrip'),
      t('kk.err.postU'),
      t('kk.err.post'),
      t('kk.err.count', { what }),
      t('kk.err.path'),
      t('kk.err.bad'),
    ]);
  });

  it('the squad takes the engines that the workshop has ready', () => {
    court.lv = 4;
    for (let i = 0; i < 3; i++) expect(raiseWorkshop(city)).toBeUndefined();
    expect(raiseWorkshop(city)).toBe(t('kk.err.wsCap', { n: 5 }));
    expect(teamEngines(court, 0)).toEqual(['cat', 'ram'].map((k) => ({ k, lv: 3 })));
    const [a = 0, b = 0] = ids();
    // Each list holds something to throw out: a double and an unknown id in `h`, somebody in `w`
    // who isn't in `h`, and in `e` an engine that isn't ready and a double.
    setSiegeTeam(city, { h: [a, a, 777], w: [a, b], e: ['tower', 'bal', 'bal', 'cat'] });
    expect(court.tm).toEqual({ h: [a], w: [a], e: ['bal', 'cat'] });
    court.fix = { bal: 50 };
    // At 49 the repair that ends at 50 still keeps `bal` out.
    expect(teamEngines(court, 49).map(({ k }) => k)).toEqual(['cat']);
  });

  it('new engines join a squad that was chosen before, and repaired ones come back', () => {
    court.lv = 5;
    setSiegeTeam(city, { h: ids(), w: [], e: [] });
    const goes: string[][] = [];
    for (let i = 0; i < 3; i++) {
      raiseWorkshop(city);
      goes.push(teamEngines(court, 0).map(({ k }) => k));
    }
    // The squad was chosen with no engines, before there was a workshop. The first level brings
    // one all the same, the second adds none and the third adds another.
    expect(goes).toEqual([['cat'], ['cat'], ['cat', 'bal']]);
    setSiegeTeam(city, null);
    court.fix = { cat: 50 };
    expect(squadEngines(court, 0)).toEqual(['ram', 'bal']);
    court.ws = 1;
    expect(squadEngines(court, 0)).toEqual(['cat']);
  });

  it('a bought look is worn, and bought once', () => {
    expect(unlockStoneLook(city, 2)).toBeUndefined();
    expect(court.sk).toBe(2);
    expect(unlockStoneLook(city, 2)).toBe(t('kk.err.lookHave'));
    expect(unlockStoneLook(city, 0)).toBe(t('kk.err.bad'));
    wearStoneLook(city, 0);
    // Look 0 is stored as a missing field, and it can't be bought.
    expect(court.sk).toBeUndefined();
  });
});

describe('the stone', () => {
  it('fills from the treasury and by itself, alike in ticks and while nobody watches, and never overflows', () => {
    const { treasury } = city;
    // 1200 ticks of 0.05 seconds make one minute, which moves a tenth of a minute's income, 100
    // gold, out of the treasury.
    for (let i = 0; i < 20 * 60; i++) stoneTick(city, 0.05);
    expect(treasury - city.treasury).toBeCloseTo(0.1 * INCOME, 3);
    // `gr` is what grew by itself; the treasury didn't pay for it.
    expect(court.st).toBeCloseTo(0.1 * INCOME + (court.gr ?? 0), 6);
    const grown = court.gr ?? 0;
    expect(grown).toBeGreaterThan(0);
    // One minute away must give the same growth as the minute of ticks, to within 0.05.
    expect(stoneAway(city, 60, true)).toBeCloseTo(grown, 1);
    expect(stoneAway(city, 60, false)).toBe(0);

    stoneAway(city, 1e7, true);
    const cap = stoneCap(city, court);
    expect(court.st).toBeCloseTo(cap, 6);
    // A full stone must stop charging the treasury as well.
    const full = city.treasury;
    stoneTick(city, 60);
    expect([city.treasury, court.st]).toEqual([full, court.st]);
  });

  it('can be drawn, but not once a siege has been declared', () => {
    court.st = 1001;
    // Half of 1001, rounded down; the 501 that stay behind are drawn at the end of this test.
    expect(drawFromStone(city, true)).toBe(500);
    courtAnnounced(city, 1800, 'Rana');
    expect(drawFromStone(city, false)).toBe(t('kk.err.anLock', { foe: 'Rana' }));
    // A city without its lord lives slowly, but nobody waits for that.
    stoneAway(city, 360, true, 600);
    // 1800 - 600: the announcement runs by the last argument, not by the 360 seconds that the city
    // lived through.
    expect(court.an).toBe(1200);
    stoneTick(city, 1200);
    expect(drawFromStone(city, false)).toBeGreaterThan(500);
  });

  it('gets gifts from contented heroes, one an hour', () => {
    const [hero] = city.heroes;
    if (!hero) throw new Error('no hero');
    Object.assign(hero, { gold: 10_000, happiness: 100 });
    expect(heroStoneGift(city, hero, 1)).toBe(750);
    expect(hero).toMatchObject({ gold: 9250, spent: 750 });
    expect(court).toMatchObject({ st: 750, ad: 750 });
    expect(heroStoneGift(city, hero, 1)).toBe(0);
    // An hour later the wait is over, so only the happiness of 69 can be what stops the gift.
    city.time += HOUR_S;
    hero.happiness = 69;
    expect(heroStoneGift(city, hero, 1)).toBe(0);
  });
});

describe('sieges', () => {
  // The loss is far beyond what any stone here holds, so a test that leaves it as it is sees the
  // limit at work.
  const hit = { foe: 'Rana', stars: 2, share: 0.6, loss: { st: 1e12 }, hurt: [], until: 0, now: 1000 };

  it('take no more than half the open part or 90 minutes of income', () => {
    court.st = 100_000;
    // 30,000 of the 100,000 are sealed, and half of the open 70,000 is 35,000. Asking for a share
    // of 9 gets no more than half, which the factor 0.5 then cuts to 17,500.
    expect(raidTake(city, { st: 0.5 })).toEqual({ st: 35_000 });
    expect(raidTake(city, { st: 9 }, 0.5)).toEqual({ st: 17_500 });
    court.st = 1e9;
    // Half of the open part would be 350 million here, so the limit by income decides.
    expect(raidTake(city, { st: 0.5 })).toEqual({ st: 90 * INCOME });
  });

  it('leave the sealed part, wound the guards and free the stone', () => {
    court.st = 100_000;
    courtLock(city, 1e6);
    // However long a lock is asked for, it is cut to 600.
    expect(court.lk).toBe(600);
    const [guard] = city.heroes;
    expect(courtHit(city, { ...hit, hurt: ids().slice(0, 1), until: 5000 })).toEqual({ st: 70_000 });
    expect(court.st).toBeCloseTo(30_000);
    expect(court.lk).toBeUndefined();
    expect(court.sc).toBeGreaterThan(1000);
    expect(guard?.hurt).toBe(5000);
  });

  it('that fail pay the defender, even when they drained some gold', () => {
    court.st = 100_000;
    courtHit(city, { ...hit, stars: 0, loss: { st: 4000 } });
    // 4000 are lost and ten minutes of income are paid, which leaves 106,000.
    expect(court.st).toBeCloseTo(100_000 - 4000 + 10 * INCOME);
    expect(city.log.slice(-2).map(({ kind }) => kind)).toEqual(['good', 'bad']);
  });

  it('that are won share the loot with the crew, and destroyed engines are out for an hour', () => {
    const before = city.treasury;
    const [first, second] = city.heroes;
    const gold = (first?.gold ?? 0) + (second?.gold ?? 0);
    const win = { foe: 'Rana', stars: 3, gold: 10_001, ley: 0, hurt: [], until: 0, mech: [], cost: 300 };
    // A fifth of 10,001, rounded down to 2000, goes to the crew, and the city keeps the other
    // 8001. The cost of 300 is taken from the treasury apart from that.
    expect(courtWin(city, city, { ...win, crew: ids().slice(0, 2), eng: ['ram'], fix: 3_600_500 })).toBe(8001);
    expect((first?.gold ?? 0) + (second?.gold ?? 0) - gold).toBe(2000);
    expect(city.treasury).toBe(before - 300 + 8001);
    expect(court.fix).toEqual({ ram: 3_600_500 });
  });

  it('a period of them pays once', () => {
    const before = city.treasury;
    expect(courtPrize(city, 7, 99, 1, ids())).toBe(480 * INCOME);
    // The same call for the same period gives 0, and the treasury below has risen only once.
    expect(courtPrize(city, 7, 99, 1, ids())).toBe(0);
    expect(city.treasury).toBe(before + 480 * INCOME);
    expect(city.heroes.every(({ pt }) => pt === 64)).toBe(true);
  });

  it('give their title to all who were in a squad, however many squads there were', () => {
    for (let i = 0; i < 20; i++) city.heroes.push(newHero(city, 100));
    const args = packOrder('_kkPrize', { period: 7, league: 4, rank: 1, heroes: ids() });
    // Sent as a packed order rather than by calling courtPrize, so the long list of ids has to
    // come through packing and dispatch whole: 4 + 20 heroes make the 24 below.
    dispatchCommand({ ...newCity(1), realm: city }, 1, '_kkPrize', args, null);
    expect(city.heroes.filter(({ pt }) => pt === 64)).toHaveLength(24);
  });
});

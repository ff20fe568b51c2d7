/*
 * Plays the realm city's side of fights between lords, mostly through the command dispatcher, and
 * checks what each command returns and leaves behind in the city. A new root city with a realm of
 * three warriors is built before each test, so nothing carries over between tests. Within a test
 * the commands build on each other, and their order matters. Only the hill cases at the end call
 * their function directly.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { hillDayWindow } from '../../core/calendar';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';
import { tellTime } from '../step/clock';
import { taxTally } from '../town/purse';
import { HILL_SAFE_MS, hillRegain } from './pvp';

let root: City;
let realm: City;

beforeEach(() => {
  root = newCity(8);
  realm = newCity(9, 1);
  root.realm = realm;
  realm.incomeHist = [{ tax: 104, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  realm.heroes = [90, 95, 100].map((level) => newHero(realm, level, 'warrior', 'loyal'));
});

/**
 * Index 1 reaches the realm that hangs from the root; 0 is the root itself, which refuses these
 * commands.
 */
const run = (name: string, ...args: unknown[]) => dispatchCommand(root, 1, name, args);
const heroAt = (i: number) => {
  const hero = realm.heroes[i];
  if (!hero) throw new Error('no hero');
  return hero;
};
const ids = () => realm.heroes.map(({ id }) => id);

describe('the team', () => {
  it('has the chosen heroes first, rested and in their armour', () => {
    const [first, second, third] = ids();
    // The repeated id counts once and the unknown 12345 drops out. The third hero isn't listed and
    // follows last, though his level is the highest.
    run('pvpTeam', [second, first, second, 12345]);
    run('pvpTac', 'flank');
    expect(run('pvpTac', 'toString')).toBe('Invalid command.');
    const plain = run('_pvpGo') as { f: Fighter[]; tac: string };
    expect(plain.f.map(({ heroId }) => heroId)).toEqual([second, first, third]);
    expect(plain.tac).toBe('flank');
    // Low health doesn't keep a hero out or weaken his fighter, but the open wound set next takes
    // the first hero off the team.
    heroAt(1).hp = 1;
    heroAt(0).hurt = 55;
    expect(run('_glad', second)).toBe(1);
    const { f } = run('_pvpGo') as { f: Fighter[] };
    expect(f.map(({ heroId }) => heroId)).toEqual([second, third]);
    // One tier of armour multiplies attack by 1 + 0.04 * 1.
    expect((f[0]?.atk ?? 0) / (plain.f[0]?.atk ?? 1)).toBeCloseTo(1.04);
    expect(f[0]?.hp).toBeGreaterThan(plain.f[0]?.hp ?? 0);
  });

  it('stands in the New Realm only', () => {
    for (const [name, ...args] of [['pvpTeam', []], ['pvpTac', 'wall'], ['_pvpGo'], ['_hills', 0.1], ['_glad', 1]]) {
      expect(dispatchCommand(root, 0, String(name), args)).toContain('New Realm');
    }
  });
});

describe('a result', () => {
  it('pays in whole tens, keeps the longer wound, and names a gladiator once', () => {
    heroAt(0).hurt = 900;
    // One win short of the ten that make a gladiator.
    heroAt(2).pvpW = 9;
    const win = { k: 'arena', won: true, foe: 'Ada', hurt: ids().slice(0, 2), until: 400, mins: 3, fame: 5 };
    const gold = realm.treasury;
    // Gold is rounded to the nearest ten, so three minutes of income must come to about 305 to 315
    // here.
    expect(run('_pvpRes', { ...win, win: [ids()[2]], ttl: [[ids()[1], 4]] })).toBe(310);
    expect(realm.treasury - gold).toBe(310);
    expect(realm.heroes.map(({ hurt }) => hurt)).toEqual([900, 400, undefined]);
    // The second hero gets bit 4 from the result's own list, the third bit 1 for his tenth win.
    expect(realm.heroes.map(({ pt }) => pt)).toEqual([undefined, 4, 1]);
    const story = heroAt(2).story.length;
    // An eleventh win passes the threshold again, but the bit is already set, so no second note is
    // written.
    run('_pvpRes', { ...win, win: [ids()[2]] });
    expect(heroAt(2).story).toHaveLength(story);
    // Wounds up to 500 heal: 400 goes, 900 stays. A negative time clears them all.
    run('_heal', 500);
    expect(realm.heroes.map(({ hurt }) => hurt)).toEqual([900, undefined, undefined]);
    run('_heal', -3);
    expect(heroAt(0).hurt).toBeUndefined();
  });

  it.each([
    [{ k: 'season', won: false, foe: '', lg: 3 }, 'Diamond'],
    [{ k: 'arena', won: true, foe: 'Ada' }, 'Ada'],
    [{ k: 'hill', won: true, foe: 'Ada', hl: 3, tier: 'hold' }, 'Windy Slope stays ours'],
  ])('is told with the right names: %o', (result, words) => {
    run('_pvpRes', result);
    expect(realm.log.at(-1)?.msg).toContain(words);
  });
});

it('lends a throne title for two hours of city time', () => {
  realm.time = 50;
  expect(run('_title', 'king', 5)).toBe('Invalid command.');
  expect(run('_title', 'builder', 1.7e12)).toBeNull();
  // No server time has been told yet, so the full 7200 seconds are added to the city's 50.
  expect(realm.throne).toEqual({ id: 'builder', end: 7250, until: 1.7e12 });
  // Who hears of it late has it for as long as it is his.
  tellTime(realm, 1.7e12 - 5e6);
  // With 5e6 ms left until the end, 5000 seconds remain: 50 + 5000.
  run('_title', 'builder', 1.7e12);
  expect(realm.throne?.end).toBeCloseTo(5050);
  run('_title', '', 0);
  expect(realm.throne).toBeUndefined();
});

it('puts the Sky Keeps’ tax aside once, and hands it over in whole gold', () => {
  run('_keep', 0.25, 0, 0.05);
  expect(realm.pvp?.keep).toEqual({ t: [0.1, 0], b: 0.05 });
  const lines = realm.log.length;
  run('_keep', 0.25, 0, 0.05);
  expect(realm.log).toHaveLength(lines);
  realm.treasury = 1000;
  taxTally(realm, 105);
  run('_keep', 0, 0, 0);
  // A tenth of 105 was set aside, and it is still owed after the shares have dropped to 0.
  expect(realm.pvp?.keep?.d).toEqual([10.5, 0]);
  expect(run('_keepDue')).toEqual([10, 0]);
  // The whole 10.5 has left the treasury although only 10 is handed over; the half isn't carried
  // on.
  expect(realm.treasury).toBe(989.5);
  expect(run('_keepDue')).toEqual([0, 0]);
  expect(realm.pvp?.keep).toBeUndefined();
});

describe('a hill that has been lost', () => {
  const { from, to } = hillDayWindow(Date.UTC(2026, 10, 2));
  // Two days ahead, the day of protection runs out before Hill Day begins, so its opening can't
  // cut it short.
  const end = from - 2 * HILL_SAFE_MS;
  it.each([
    ['days before Hill Day is protected', end - MINUTE_MS, end, end + HILL_SAFE_MS],
    ['shortly before Hill Day is protected until then', from - HOUR_MS, from - MINUTE_MS, from],
    ['as the hour of Hill Day begins is open', from - 2 * MINUTE_MS, from + MINUTE_MS, 0],
    ['as that hour ends is open', to - MINUTE_MS, to + MINUTE_MS, 0],
  ])('%s', (_, at, over, regain) => {
    expect(hillRegain(at, over)).toBe(regain);
  });
});

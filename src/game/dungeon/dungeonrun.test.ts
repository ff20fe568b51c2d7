/*
 * Plays the whole path of a dungeon through its public steps: a gate is opened with a talisman,
 * heroes volunteer, time passes and the team leaves and comes home. A fresh city with a fixed seed
 * stands behind nearly every case, so chance gives the same outcome on each execution. Time moves
 * only where a test moves it, and a single step is taken after each jump, so the exact second of a
 * deadline can be checked. The last cases cover the talisman vault, the repair of loaded records,
 * where the gates stand and which gate comes next.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { DUNGEON_KEYS, DUNGEONS } from '../../core/tables/dungeons';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { isleTerrainAt, rimEdgeDist } from '../land/isleterrain';
import { heroById } from '../step/stepcache';
import { joinDungeonGate, openDungeon, readyGate, stepDungeonGate } from './dungeongate';
import { dropDungeonKey, dungeonGatePoint, dungeonPower, normDungeonState } from './talismans';

/**
 * Classes repeat in fours, so the first four heroes already include a priest and eight make two of
 * each class. One antler talisman is enough to open dungeon 0 once.
 */
function realm(heroes = 8): City {
  const city = newCity(99, 1);
  city.treasury = 1000;
  for (let i = 0; i < heroes; i++) {
    const hero = newHero(city, 150, ['tank', 'warrior', 'ranger', 'priest'][i % 4], 'brave');
    hero.potions = 3;
    city.heroes.push(hero);
  }
  city.zin = { rng: 5, keys: { antler: 1 }, last: [], n: 0, ok: 0, got: 1, dn: [], dw: [], bt: [], kl: [] };
  return city;
}

/** Heroes keep looking at the gate until so many have joined and stand at the stone. */
function gather(city: City, count: number): void {
  // Joining depends on chance, so heroes are asked in turn, up to 500 times. A hero who has joined
  // is refused when his turn comes again, because his goal is already the gate. The state 'busy'
  // stands for having reached the stone: without it a full team would not count as complete.
  for (let n = 0; n < 500 && (city.zin?.gate?.heroes.length ?? 0) < count; n++) {
    const hero = city.heroes[n % city.heroes.length];
    if (hero && joinDungeonGate(city, hero)) hero.state = 'busy';
  }
}

/**
 * The gate looks its volunteers up in heroById and drops ids that it can't find there, so the map
 * has to be filled before the step. However many seconds pass, the gate is stepped once, at the
 * new time.
 */
function pass(city: City, seconds: number): void {
  city.time += seconds;
  heroById.clear();
  for (const hero of city.heroes) heroById.set(hero.id, hero);
  stepDungeonGate(city);
}

let city: City;
beforeEach(() => {
  city = realm();
});

describe('opening a gate', () => {
  // Each attempt is wrapped in a function because the table is built before beforeEach has
  // assigned the city.
  it.each([
    ['at home', () => openDungeon(newCity(1), 0, 0), 'tz.err.realm', {}],
    ['of no dungeon', () => openDungeon(city, 6, 0), 'tz.err.gone', {}],
    ['without its talisman', () => openDungeon(city, 1, 0), 'tz.err.nokey', { key: DUNGEON_KEYS[1]?.name }],
    ['for more than there is', () => openDungeon(city, 0, 1001), 'game.err.noGoldCost', { cost: 1001 }],
    ['for more than a quarter', () => openDungeon(city, 0, 252), 'tz.err.prizeMax', {}],
  ])('%s is refused and changes nothing', (_, open, key, params) => {
    // A refusal must come before the first write, even before a dungeon record is created for a
    // city that has none.
    const before = JSON.stringify(city);
    expect(open()).toBe(t(key, params));
    expect(JSON.stringify(city)).toBe(before);
  });

  it('takes the talisman and the reward; only one gate opens at a time', () => {
    // The reward is rounded down first: 251.9 becomes 251, the highest that a treasury of 1000
    // allows, and leaves 749. The case above shows that 252 is too much.
    expect(openDungeon(city, 0, 251.9)).toBeUndefined();
    expect(city).toMatchObject({ treasury: 749, income: { spent: 251 }, zin: { keys: { antler: 0 }, gate: { d: 0 } } });
    expect(openDungeon(city, 0, 0)).toBe(t('tz.err.busy'));
  });
});

describe('a gate', () => {
  // Three volunteers are one short of a team. The gate still stands at 3599 seconds and closes at
  // 3600, since its end counts as over.
  it('closes when too few have come, and gives everything back', () => {
    openDungeon(city, 0, 200);
    gather(city, 3);
    pass(city, 3599);
    expect(city.zin?.gate?.heroes).toHaveLength(3);
    pass(city, 1);
    expect(city.zin?.gate).toBeUndefined();
    expect(city).toMatchObject({ treasury: 1000, income: { spent: 0 }, zin: { keys: { antler: 1 } } });
    // This covers those who never joined as well, so closing must neither leave a mark on
    // volunteers nor disturb the rest.
    expect(
      city.heroes.every(({ state, goal, mis }) => state === 'town' && goal.k === 'idle' && mis === undefined),
    ).toBe(true);
  });

  it('sends its volunteers home on the eve of a New Age, and opens to nobody', () => {
    openDungeon(city, 0, 200);
    gather(city, 2);
    // The refusal to let heroes out is checked before volunteers are counted, so the gate closes
    // long before its time. It must be gone by the last line, or the answer would be that a gate
    // is busy.
    city.dusk = 1;
    pass(city, 1);
    expect(city.heroes.every(({ mis }) => mis === undefined)).toBe(true);
    expect(city).toMatchObject({ treasury: 1000, zin: { keys: { antler: 1 } } });
    expect(openDungeon(city, 0, 0)).toBe(t('age.err.eve'));
  });

  it('lets go of a volunteer who is called to the walls', () => {
    openDungeon(city, 0, 0);
    gather(city, 4);
    const called = city.heroes.find(({ goal }) => goal.k === 'tz');
    // His new goal has to survive: the gate clears only its mark in mis, while ending the errand
    // would set him idle and take him off the walls.
    if (called) called.goal = { k: 'defend' };
    pass(city, 1);
    expect(city.zin?.gate?.heroes).toHaveLength(3);
    expect(called).toMatchObject({ goal: { k: 'defend' } });
    expect(called?.mis).toBeUndefined();
  });

  it('takes nobody who would still be inside when his alliance needs him, and lets him go home in time', () => {
    openDungeon(city, 0, 0);
    gather(city, 4);
    const [named] = city.zin?.gate?.heroes ?? [];
    const now = Date.UTC(2026, 2, 7, 12);
    // The clock is set so that the present game second falls on `now`. He is due 13 minutes later,
    // which leaves 779 seconds at the first step and 719 at the second; only the second is too
    // short for a run.
    Object.assign(city, { clock: now - 1000 * city.time, pvp: { due: { [named ?? 0]: now + 13 * MINUTE_MS } } });
    pass(city, 1);
    expect(city.zin?.gate?.heroes).toContain(named);
    pass(city, 60);
    expect(city.zin).toMatchObject({ gate: { heroes: { length: 3 } } });
    expect(city.heroes.find(({ id }) => id === named)).toMatchObject({ state: 'town', goal: { k: 'idle' } });
  });

  it('keeps those who have gathered through a siege, and lets them set out once it is over', () => {
    openDungeon(city, 0, 0);
    gather(city, 4);
    // The wait of a minute is over at second 61, but the siege still holds the team back. The
    // count isn't started anew, so at second 121 they leave at once.
    city.muster = city.time + 100;
    pass(city, 1);
    pass(city, 60);
    expect(city.zin).toMatchObject({ gate: { heroes: { length: 4 } } });
    pass(city, 60);
    expect(city.zin?.run?.heroes).toHaveLength(4);
  });

  it('lets four set out after a minute, however late, and eight at once', () => {
    openDungeon(city, 0, 0);
    gather(city, 4);
    // The team is complete at second 3590, and its minute ends at 3650. The gate's own end at 3600
    // doesn't matter by then, because it closes only a gate with too few heroes.
    pass(city, 3590);
    pass(city, 59);
    expect(city.zin?.run).toBeUndefined();
    pass(city, 1);
    expect(city.zin?.run?.heroes).toHaveLength(4);

    const other = realm();
    openDungeon(other, 0, 0);
    gather(other, 8);
    pass(other, 1);
    // A full team that stands at the stone skips the minute. The 80 seconds are the walk to the
    // dungeon.
    expect(other.zin?.run).toMatchObject({ t0: other.time + 80, set: { d: 0, team: { length: 8 } } });
  });
});

describe('a run', () => {
  function play(lost = false): City {
    const played = realm();
    openDungeon(played, 0, 200);
    gather(played, 8);
    pass(played, 1);
    const run = played.zin?.run;
    // The result is fixed when the team leaves, so a defeat can be written over it before anybody
    // is home.
    if (run && lost) run.res = { ...run.res, ok: false, fallen: run.heroes.slice(0, 2), room: 2 };
    for (const hero of played.heroes) hero.state = 'away';
    // The jump has to outlast both the walk and the run, so that this one step finishes it.
    pass(played, 1000);
    return played;
  }

  it('brings home the same every time it is played from the same record', () => {
    expect(JSON.stringify(play())).toBe(JSON.stringify(play()));
  });

  it('pays the team and the city for a win, and keeps its record', () => {
    const after = play();
    const [summary] = after.zin?.last ?? [];
    expect(summary).toMatchObject({ ok: true, d: 0, rec: 1, names: { length: 8 } });
    expect(summary?.gold).toBeGreaterThan(200);
    // Paying 200 left 800 in the treasury, so whatever is above that came in through the win.
    expect(after.treasury).toBeGreaterThan(800);
    // Each has what he earned: the lord's prize once.
    const before = realm().heroes;
    after.heroes.forEach(({ gold, earned }, i) => void expect(gold - (before[i]?.gold ?? 0)).toBeCloseTo(earned, 6));
    expect(after.zin).toMatchObject({ n: 1, ok: 1, dn: [1], dw: [1], bt: [summary?.dur && Math.round(summary.dur)] });
    expect(after.mats?.[summary?.mat ?? '']).toBe(summary?.mn);
    // A first win sets the best time and marks the summary, but there is no older time to beat and
    // so no message about it.
    expect(after.log.some(({ msg }) => msg.includes('record'))).toBe(false);
    expect(after.heroes.every(({ goal, mis }) => goal.k === 'idle' && mis === undefined)).toBe(true);
    expect(dungeonPower(after, 0)).toBe(2);
    after.time += 86_401;
    expect(dungeonPower(after, 0)).toBe(1);
  });

  it('gives the extra reward back when it is lost, and sends the fallen home with a tenth of their health', () => {
    const after = play(true);
    // The refund brings the treasury back to exactly 1000: a defeat pays no gold, so the city gets
    // no cut either.
    expect(after).toMatchObject({ treasury: 1000, zin: { ok: 0, last: [{ ok: false, fallen: 2, gold: 0, room: 2 }] } });
    const shares = after.heroes.map((hero) => Math.round((100 * hero.hp) / heroMaxHp(after, hero)));
    expect(shares.sort((a, b) => a - b)).toEqual([10, 10, 30, 30, 30, 30, 30, 30]);
  });
});

it('the vault takes nine talismans of a kind, dropped by monsters of the New Realm only', () => {
  const lair = { type: 'lair', zone: 2, x: 1, z: 2, boss: false } as Monster;
  const raider = { ...lair, zone: -1 };
  // Drops are a matter of chance, so many tries are needed to show that these three never give
  // one.
  for (let i = 0; i < 400; i++) {
    dropDungeonKey(city, raider, null);
    dropDungeonKey(city, { ...lair, lord: 1 }, null);
    dropDungeonKey(city, lair, null, true);
  }
  expect(city.zin?.keys).toEqual({ antler: 1 });
  for (let i = 0; i < 400; i++) dropDungeonKey(city, lair, city.heroes[0] ?? null);
  expect(city.zin?.keys.antler).toBe(9);
  // The counter must match what is held, so a talisman that a full vault turns away may not be
  // counted.
  expect(city.zin?.got).toBe(Object.values(city.zin?.keys ?? {}).reduce((sum, n) => sum + n, 0));
});

it('a loaded record loses what the game no longer knows', () => {
  Object.assign(city.zin ?? {}, {
    keys: { antler: 2, rusty: 3, ember: -1 },
    gate: { d: 9, end: 1, prize: 0, heroes: [] },
    run: { d: 0 },
    last: [{ d: 0 }, { d: 77 }],
    dn: [1, 'x', -4],
    bt: new Array(9).fill(1),
    kl: [[1, 0, 5], [1, 77, 5], 'x', [1, 0, null]],
  });
  normDungeonState(city);
  // Lists with one place for each dungeon keep their positions: bad entries of `dn` turn to 0
  // instead of being cut out. The overlong `bt` is emptied as a whole.
  expect(city.zin).toMatchObject({ keys: { antler: 2 }, last: [{ d: 0 }], dn: [1, 0, 0], bt: [], kl: [[1, 0, 5]] });
  expect(Object.keys(city.zin?.keys ?? {})).toEqual(['antler']);
  expect(city.zin?.gate ?? city.zin?.run).toBeUndefined();
  Object.assign(city, { zin: { keys: {} } });
  normDungeonState(city);
  expect(city.zin).toBeUndefined();
});

it('every gate has land behind it, however near the isle ends', () => {
  for (const sky of [
    { x: 168, y: 525 },
    { x: 367, y: 199 },
  ]) {
    const city = Object.assign(newCity(7, 1), { sky });
    const { rim } = isleTerrainAt(sky);
    // Without a rim the distances below would prove nothing.
    expect(rim).not.toBeNull();
    for (const d of DUNGEONS.keys()) expect(rimEdgeDist(rim, ...dungeonGatePoint(city, d))).toBeGreaterThan(10);
  }
});

// With talismans for 0, 2 and 5, a defeat in 5 limits the search to 0 to 4 and finds 2. A defeat
// in 0 leaves nothing to search, so the easiest gate that is ready is taken.
it.each([
  ['the hardest one', undefined, [0, 2, 5], 5],
  ['after a defeat an easier one', 5, [0, 2, 5], 2],
  ['the same once more where none is easier', 0, [0, 2, 5], 0],
])('the gate that comes next is %s', (_, lost, held, next) => {
  const ready = newCity(5, 1);
  // Four heroes are the smallest team; with fewer no gate would be ready.
  ready.heroes = Array.from({ length: 4 }, () => newHero(ready, 150));
  const keys = Object.fromEntries(held.map((d) => [DUNGEONS[d]?.key ?? '', 1]));
  const last = lost === undefined ? [] : [{ d: lost, ok: false }];
  ready.zin = { rng: 1, keys, last, n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] } as unknown as City['zin'];
  expect(readyGate(ready)).toBe(next);
});

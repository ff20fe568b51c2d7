/*
 * Drives the weekly event through `advanceCube` on a small city and checks what is left in
 * `city.kup`, in the heroes' goals and in the treasury. The city is built anew before each test,
 * and phases are given as `START` plus the place in the event, so 0 opens a run and 72 is the
 * first phase after it. Orders such as a quota or a focus are given between two phases and show
 * their effect when the next one starts. Later groups check the orders themselves and how
 * `normCubeState` repairs a stored record.
 */
import { beforeEach, describe, expect, it, test } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { CubeState } from '../../core/types/cube';
import { tellTime } from '../step/clock';
import { viewEvents } from '../step/events';
import { cubeGoalsOffered } from './cycle';
import { cubeLeaving } from './leaving';
import {
  buyCubeItem,
  pickCubeGoal,
  raiseCubeSchema,
  raiseCubeSmith,
  setCubeFocus,
  setCubeQuota,
  wearCubeLook,
} from './lord';
import { normCubeState } from './normal';
import { advanceCube, leaveCube } from './phases';
import { blankCube, cubeHeroesInside, cubePhaseStart } from './record';

/** The first phase of an event. */
const START = 504 * 10;

let city: City;
/**
 * Reads `city.kup` afresh at each call, since the record is made only by the first use and a test
 * may replace it. It throws rather than let an assertion pass on a record that is not there.
 */
const cube = (): CubeState => {
  if (!city.kup) throw new Error('no record yet');
  return city.kup;
};
const inside = (): number => cubeHeroesInside(city).length;

// The numbers in the tests hang on this city: 24 living heroes give an automatic quota of
// floor(0.25 * 24) = 6 and a highest one of floor(0.5 * 24) = 12. Level 8 is above the 4 that
// `cubeAllowed` asks for.
beforeEach(() => {
  city = newCity(5);
  city.heroes = [];
  Object.assign(city.plots[0] ?? {}, { level: 8 });
  for (let i = 0; i < 24; i++) city.heroes.push(newHero(city, 20 + i, 'warrior', 'brave'));
  city.treasury = 1e6;
});

describe('an event', () => {
  it('goes the same way phase by phase and in one jump, and sends everybody home with pay', () => {
    const watched = city;
    // Cloned before the first phase, so that both cities hold the same random state; a clone taken
    // later would carry half a run with it.
    const away = structuredClone(city);
    // Phase 72 belongs to the loop because a run is closed only by the first phase that lies
    // outside it.
    for (let i = 0; i <= 72; i++) expect(advanceCube(watched, START + i)).toBeUndefined();
    advanceCube(away, START);
    // Index 300 is past the event, so `advanceCube` plays phases 1 to 71 in a row and then closes
    // the run. The call for phase 0 must come first: without a record, a closed gate is refused.
    advanceCube(away, START + 300);
    expect(away.kup?.last).toEqual(watched.kup?.last);
    const [record] = cube().last;
    expect(record).toMatchObject({ e: 10, heroes: expect.any(Number) });
    expect(record?.best).toBeGreaterThan(3);
    expect(cube().nis).toBe(record?.nis);
    expect(cube().run).toBeUndefined();
    expect(city.heroes.every(({ goal, mis, state }) => goal.k !== 'kup' && mis === undefined && state !== 'away')).toBe(
      true,
    );
    // The record has already seen phase 72, and a number below `kup.hi` is turned away.
    expect(advanceCube(city, START + 3)).toBe(t('kups.err.stale'));
  });

  it('takes the incentive only for phases that begin before the lord’s eyes', () => {
    // Returns the gold that one call took. `late` is how many milliseconds after the start of the
    // phase the clock stands; under 120,000 the phase counts as called. The time has to be told
    // before the advance, which reads it.
    const call = (i: number, late = 0): number => {
      const { treasury } = city;
      tellTime(city, cubePhaseStart(START + i) + late);
      advanceCube(city, START + i);
      return treasury - city.treasury;
    };
    for (let i = 0; i < 4; i++) call(i);
    // Set after the first phases because opening a run puts the focus back to -1, and because no
    // fee is taken while there is no team.
    setCubeFocus(city, 2);
    expect(call(4)).toBeGreaterThan(0);
    expect(cube().run?.cur?.foc).toBe(2);
    // Plays phases 5 to 40 at once. Even the last began 600,000 ms ago, so none is paid for, yet
    // the order itself stays in `kup.foc`: that is why phase 41 costs gold again without a new
    // order.
    expect(call(40, 600_000)).toBe(0);
    expect(cube().run?.cur?.foc).toBe(-1);
    expect(call(41)).toBeGreaterThan(0);
  });

  it('goes without those who are needed at the altar only while their lord is there: without him the world boss waits', () => {
    city.worldBoss.timer = 100;
    // Being late turns the last argument of `recruitCubeHeroes` to true, and only then are heroes
    // taken whom the world boss would otherwise keep at home.
    const come = (i: number, late: number): number => {
      tellTime(city, cubePhaseStart(START + i) + late);
      advanceCube(city, START + i);
      return inside();
    };
    expect(come(0, 0)).toBe(0);
    expect(come(1, 600_000)).toBeGreaterThan(0);
  });

  it('tells of floors that a tower has lost, in the phase that follows', () => {
    let fell = 0;
    for (let i = 0; i < 72; i++) {
      // The event list is shared, so it is emptied in place to leave just what this phase tells.
      viewEvents.length = 0;
      advanceCube(city, START + i);
      const told = viewEvents.flatMap((event) => (event.t === 'kup' && event.k === 'down' ? [[event.i, event.n]] : []));
      // Starting phase i first applies the round of phase i - 1, so the newest log entry holds the
      // losses that are told now. Teams that lost nothing are filtered out.
      const lost =
        (i > 0 &&
          cube()
            .run?.log.at(-1)
            ?.t.map((team) => team.lost)
            .filter(Boolean)) ||
        [];
      expect(told).toEqual(lost.map((n) => [i, n]));
      fell += lost.length;
    }
    // Without a single fall the comparisons above would only have matched empty lists.
    expect(fell).toBeGreaterThan(0);
  });

  it('lets the newest go first when the quota sinks, and a party only as a whole', () => {
    setCubeQuota(city, 12);
    for (let i = 0; i < 6; i++) advanceCube(city, START + i);
    expect(inside()).toBe(12);
    const { ord, t: teams } = cube().run ?? { ord: [], t: [] };
    // `ord` has the latest to set out at its end. It is read before the quota sinks, as leaving
    // changes the run.
    const first = ord.at(-1) ?? -1;
    // Of another team: both can spare one.
    const second = [...ord].reverse().find((id) => teams.some(({ h }) => h.includes(id) && !h.includes(first)));
    for (const hero of city.heroes) if (hero.id === first || hero.id === second) hero.party = 99;
    const others = ord.filter((id) => id !== first && id !== second);
    setCubeQuota(city, 11);
    advanceCube(city, START + 6);
    // One hero is too many, 12 against 11, but his party partner goes with him, so two are paid
    // off.
    expect(cube().run?.paid?.n).toBe(2);
    // Not an exact match: with 10 left under a quota of 11, the same phase may call somebody new.
    expect(cubeHeroesInside(city).map(({ id }) => id)).toEqual(expect.arrayContaining(others));
    expect(cubeHeroesInside(city).some(({ id }) => id === first || id === second)).toBe(false);
  });

  it('keeps its towers when the quota sinks by one, as long as a team can spare somebody', () => {
    setCubeQuota(city, 12);
    for (let i = 0; i < 12; i++) advanceCube(city, START + i);
    const { t: teams = [] } = cube().run ?? {};
    const towers = teams.map(({ id }) => id);
    expect(towers.length).toBeGreaterThan(1);
    // The newest is of a party that is one whole team.
    const newest = teams.find(({ h }) => h.includes(cube().run?.ord.at(-1) ?? -1));
    // Sending this party home would cost a whole tower for the sake of one place, so a hero of
    // another party has to go instead.
    for (const hero of city.heroes) if (newest?.h.includes(hero.id)) hero.party = 99;
    setCubeQuota(city, 11);
    advanceCube(city, START + 12);
    expect([inside(), cube().run?.t.map(({ id }) => id)]).toEqual([11, towers]);
    // From then on each step takes a tower or leaves them all, as was foretold.
    for (let quota = 10, i = 13; quota >= 3; quota--, i++) {
      const { run } = cube();
      if (!run) return;
      const before = run.t.map(({ id }) => id);
      // Asked before the advance, because that call removes the heroes from this same `run` object
      // and the answer would no longer fit.
      const foretold = cubeLeaving(city, run, quota).towers.map(({ id }) => id);
      setCubeQuota(city, quota);
      advanceCube(city, START + i);
      const stand = run.t.map(({ id }) => id);
      expect(before.filter((id) => !stand.includes(id))).toEqual(foretold);
    }
    // A quota of 3 is the smallest team, so a second tower cannot be manned.
    expect(cube().run?.t).toHaveLength(1);
  });

  it('sends nobody home because the city has fewer heroes', () => {
    for (let i = 0; i < 6; i++) advanceCube(city, START + i);
    expect(inside()).toBe(6);
    // Keeps the 6 inside and half of the places in the list, which leaves 12 to 18 heroes and an
    // automatic quota of 3 or 4. Nobody is sent home all the same, since `cubeLimit` is infinite
    // while `q` is negative.
    city.heroes = city.heroes.filter(({ goal }, i) => goal.k === 'kup' || i % 2 === 0);
    advanceCube(city, START + 6);
    expect(inside()).toBe(6);
  });

  it('counts the tower of a team whose heroes have all left the city', () => {
    for (let i = 0; i < 6; i++) advanceCube(city, START + i);
    const [team] = cube().run?.t ?? [];
    if (!team) throw new Error('nobody has gone');
    // A height that no other team reaches, so the record can only have it from the team whose
    // heroes are removed next.
    team.best = 29;
    city.heroes = city.heroes.filter(({ id }) => !team.h.includes(id));
    normCubeState(city);
    leaveCube(city);
    expect(cube().last[0]?.best).toBe(29);
  });

  it('says nothing of an event to which nobody goes, but that it has begun without them', () => {
    // A quota of 0 is an order to send nobody; only a negative one means automatic. Without teams
    // `announce` stays false, so days and nights pass untold.
    city.kup = { ...blankCube(7), q: 0 };
    viewEvents.length = 0;
    for (let i = 0; i <= 72; i++) advanceCube(city, START + i);
    expect(viewEvents.flatMap((event) => (event.t === 'kup' ? event.k : []))).toEqual(['start', 'end']);
    expect(city.log.slice(1).map(({ msg }) => msg)).toEqual([t('kups.log.idle')]);
  });

  it('begins for nobody who comes in its last phase', () => {
    // The record is made, but no run is opened, as whoever set out now would find the gate shut.
    advanceCube(city, START + 71);
    expect([cube().run, inside()]).toEqual([undefined, 0]);
  });

  it('leaves nobody waiting at the gate while a team has room', () => {
    // Three set out, then one: he alone makes no team.
    setCubeQuota(city, 3);
    for (let i = 0; i < 3; i++) advanceCube(city, START + i);
    expect(cube().run?.t.map(({ h }) => h.length)).toEqual([3]);
    setCubeQuota(city, 4);
    for (let i = 3; i < 8; i++) advanceCube(city, START + i);
    // The list of one team must match in length too, so this also rules out a second team.
    expect(cube().run).toMatchObject({ wait: [], t: [{ h: expect.any(Array) }] });
    expect(inside()).toBe(4);
    // Where all teams are full nobody is called who would stand there alone.
    setCubeQuota(city, 5);
    for (let i = 8; i < 12; i++) advanceCube(city, START + i);
    // A sixth hero could neither join the full team of 5 nor make one of his own, which takes 3.
    setCubeQuota(city, 6);
    for (let i = 12; i < 15; i++) advanceCube(city, START + i);
    expect([cube().run?.t.map(({ h }) => h.length), cube().run?.wait]).toEqual([[5], []]);
    // One of the two who set out for the last place, and for a second team that never came together.
    const late = city.heroes.find(({ goal }) => goal.k !== 'kup');
    if (!late) return;
    setCubeQuota(city, 7);
    for (const hero of city.heroes) hero.griefTime = 1e6;
    late.goal = { k: 'kup' };
    // He now counts as inside: 5 in the team and 1 waiting leave one place under a quota of 7. Two
    // are too few for a team, so he is sent home.
    cube().run?.wait.push(late.id);
    advanceCube(city, START + 15);
    expect([cube().run?.t.map(({ h }) => h.length), cube().run?.wait, late.goal.k]).toEqual([[5], [], 'idle']);
  });

  it('sends everybody home before a New Age, which takes along what was earned', () => {
    for (let i = 0; i < 20; i++) advanceCube(city, START + i);
    expect(inside()).toBeGreaterThan(0);
    // With a New Age near, `cubeLimit` falls to 0 whatever the lord has set.
    city.dusk = 1;
    // Taken before the phase, for the teams go with their heroes. The round before is still
    // applied first and may raise a tower, hence the comparison with "at least" further down.
    const highest = Math.max(...(cube().run?.t ?? []).map(({ best }) => best));
    expect(highest).toBeGreaterThan(0);
    advanceCube(city, START + 20);
    expect(inside()).toBe(0);
    const before = cube().nis;
    normCubeState(city);
    leaveCube(city);
    expect(cube().run).toBeUndefined();
    expect(cube().nis).toBeGreaterThan(before);
    expect(cube().last[0]?.best).toBeGreaterThanOrEqual(highest);
  });

  it('lifts an incentive that the treasury cannot pay', () => {
    for (let i = 0; i < 3; i++) advanceCube(city, START + i);
    setCubeFocus(city, 2);
    advanceCube(city, START + 3);
    expect(city.treasury).toBe(1e6 - 5000);
    city.treasury = 199;
    // The fee is not covered, so nothing is taken, not even in part, and the focus is dropped. No
    // time was told in this test, which `isCalled` treats as the lord being there.
    advanceCube(city, START + 4);
    expect([cube().foc, city.treasury]).toEqual([-1, 199]);
  });

  it('has a clean night now and then when its lord pays for guards and defences', () => {
    let nights = 0;
    let clean = 0;
    for (let i = 0; i < 72; i++) {
      advanceCube(city, START + i);
      // Whoever has few points gets the cheapest step first.
      for (const kind of [2, 0, 1]) raiseCubeSchema(city, kind);
      raiseCubeSmith(city);
      // The order is for the phase to come: after a day, which has an even number, guards (3) for
      // the night; after a night, building (2) for the day.
      setCubeFocus(city, i % 2 === 0 ? 3 : 2);
      const cur = cube().run?.cur;
      if (!cur?.night) continue;
      // Counts one per team and night, so the share below is of towers, not of nights.
      nights += cur.t.length;
      clean += cur.t.filter(({ cl }) => cl).length;
    }
    expect(clean / nights).toBeGreaterThan(0.1);
    expect(clean / nights).toBeLessThan(0.6);
  });

  it('stays shut for a city that is too small for it', () => {
    Object.assign(city.plots[0] ?? {}, { level: 3 });
    // The refusal comes before `cubeState` is called, so not even an empty record is left behind.
    advanceCube(city, START);
    expect(city.kup).toBeUndefined();
  });
});

test('only goals that can be met are offered', () => {
  for (let i = 0; i < 3; i++) advanceCube(city, START + i);
  const { run } = cube();
  if (!run) throw new Error('no run yet');
  // Asks for the goals of day 2 on a copy of the run in which all teams stand at floor `fl` and,
  // if `cl` is set, all past rounds are marked clean. The numbers are places in `CUBE_GOALS`: at
  // 30, the highest floor, 0 drops out, and without the marks 2 does.
  const offered = (fl: number, cl: boolean): number[] => {
    const log = run.log.map((round) => ({
      ...round,
      t: round.t.map((team) => ({ ...team, ...(cl && { cl: 1 as const }) })),
    }));
    return cubeGoalsOffered({ e: 0, t: run.t.map((team) => ({ ...team, fl })), log }, 2);
  };
  // Of building, a night without a scratch, and creatures to slay.
  expect([offered(12, true), offered(30, true), offered(12, false)]).toEqual([
    [0, 2, 3],
    [2, 3],
    [0, 3],
  ]);
});

describe("the lord's orders", () => {
  beforeEach(() => {
    advanceCube(city, START);
    // Filled after the opening, which empties the pool. The 55 medals lie between the 50 for
    // `pal.gold` and the 60 for `keep.cube`.
    Object.assign(cube(), { pool: 1000, nis: 55 });
  });

  it('are refused without a change', () => {
    const before = structuredClone(city);
    expect(setCubeQuota(city, 2)).toBe(t('kups.err.quotaMin', { n: 3 }));
    expect(setCubeQuota(city, 13)).toBe(t('kups.err.quotaMax', { n: 12 }));
    expect(setCubeFocus(city, 4)).toBe(t('net.cmd.bad'));
    expect(pickCubeGoal(city, 0)).toBe(t('kups.err.goal'));
    // The price of 40 could be paid from 55 medals, so it is the absent caravan that refuses.
    expect(buyCubeItem(city, city, 'pk.star')).toBe(t('kups.err.caravan'));
    expect(buyCubeItem(city, city, 'keep.cube')).toBe(t('kups.err.nis', { n: 60 }));
    expect(wearCubeLook(city, 'pal.ice')).toBe(t('net.cmd.bad'));
    expect(city).toEqual(before);
  });

  it('raise schemas, of which the first of the spike trap is free', () => {
    // Kind 2 starts at level 1 for nothing, so its steps cost 200 and 350, the prices for levels 1
    // and 2; at level 3 it is at its end. Of 1000 points 450 remain, and the first smith tier
    // takes 60 more.
    expect([2, 2, 2].map((kind) => raiseCubeSchema(city, kind))).toEqual([undefined, undefined, t('kups.err.max')]);
    expect(cube()).toMatchObject({ sc: [0, 0, 3], pool: 1000 - 200 - 350 });
    expect(raiseCubeSmith(city)).toBeUndefined();
    expect(cube()).toMatchObject({ wt: 1, pool: 390 });
  });

  it('buy a look once and put it on at once', () => {
    expect(buyCubeItem(city, city, 'pal.gold')).toBeUndefined();
    expect(cube()).toMatchObject({ nis: 5, own: ['pal.gold'], pal: 'pal.gold' });
    // Only 5 medals are left, yet the answer is about ownership, which is thus checked before the
    // price.
    expect(buyCubeItem(city, city, 'pal.gold')).toBe(t('kups.err.owned'));
  });
});

describe('a stored record', () => {
  it('comes back as it was', () => {
    for (let i = 0; i < 9; i++) advanceCube(city, START + i);
    const before = structuredClone(city);
    // A sound record in mid-event must pass through unchanged, or each normalising would alter the
    // game.
    normCubeState(city);
    expect(city).toEqual(before);
  });

  it('is mended where it contradicts itself', () => {
    setCubeQuota(city, 12);
    for (let i = 0; i < 6; i++) advanceCube(city, START + i);
    const [a, b] = cube().run?.t ?? [];
    if (!a || !b) throw new Error('two teams are needed');
    const [twice = -1] = a.h;
    // Puts a hero of the first team into the second as well. The first team keeps him, and the one
    // he displaced, now in no team, must come back to town idle.
    const lost = b.h.splice(0, 1, twice)[0];
    // The bridge is entered on one side only and is therefore removed; the unusable `base` becomes
    // 1.
    Object.assign(a, { br: b.id, bb: 0.5, base: Number.NaN, df: [3, 0, 0], od: [1, 0, 0] });
    // A focus outside the four jobs is cleared, doubles and unknown looks are struck out, and a
    // palette that is not owned is taken off.
    Object.assign(cube(), { foc: 9, own: ['pal.ice', 'pal.ice', 'crown'], pal: 'pal.gold' });
    normCubeState(city);
    const [first, second] = cube().run?.t ?? [];
    expect(first).toMatchObject({ base: 1, df: [1, 0, 0] });
    expect(first?.br).toBeUndefined();
    expect(second?.h).not.toContain(twice);
    expect(second?.kp).toHaveLength(second?.h.length ?? -1);
    expect(cube()).toMatchObject({ foc: -1, own: ['pal.ice'] });
    expect(cube().pal).toBeUndefined();
    expect(city.heroes.find(({ id }) => id === lost)).toMatchObject({ state: 'town', goal: { k: 'idle' } });
    // The other fields have just been mended, so the broken random state alone makes the whole
    // record go instead of being repaired.
    city.kup = Object.assign(cube(), { rng: Number.NaN });
    normCubeState(city);
    expect(city.kup).toBeUndefined();
  });
});

import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { firstName } from '../../core/tables/names';
import type { City, Mission } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { newParty } from '../heroes/parties';
import { dispatchCommand } from '../orders/commands';
import { step } from '../step/step';
import { missionsOpen } from '../town/opened';
import {
  freeFor,
  missionPrizeStep,
  missionTitle,
  pickMission,
  postMission,
  refreshMissionBoard,
  teamChance,
} from './missions';
import { stepMissions } from './missionstep';

let city: City;
const run = (name: string, ...args: unknown[]) => dispatchCommand(city, 0, name, args);
const hero = (i: number): Hero => city.heroes[i] as Hero;

beforeEach(() => {
  city = newCity(11);
  build(city, 0, 'townhall', 6);
  for (let i = 0; i < 9; i++) city.heroes.push(newHero(city, 10, i === 0 ? 'priest' : 'warrior', 'brave'));
});

function build(of: City, plot: number, type: City['plots'][number]['type'], level: number): void {
  of.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
}

/** A mission on an empty board; nobody beats level 300, everybody level 1. */
function post(kind: string, level: number, changes: Partial<Mission> = {}): Mission {
  city.missions.list = [];
  const mission = postMission(city, kind);
  if (!mission) throw new Error(`no ${kind}`);
  return Object.assign(mission, { level, pay: 1000, pw: 0, ...changes });
}

/** Lets the team come home at once. */
function finish(mission: Mission): void {
  city.time = mission.end ?? 0;
  stepMissions(city, 0.05);
}

it('is run by the city: an offer comes, a volunteer goes, and is back with gold', () => {
  const { missions } = city;
  missions.timer = 0;
  stepMissions(city, 0.05);
  expect(missions).toMatchObject({ list: [{ out: false, heroes: [] }], timer: expect.any(Number) });
  post('scout', 1, { pay: 1e5, dur: 20 });
  missions.timer = 1e4;
  for (let i = 0; i < 20 * 300 && missions.done === 0; i++) step(city, 0.05);
  expect(missions).toMatchObject({ done: 1, gold: 35_000, list: [] });
  expect(city.heroes.some(({ mis, state }) => mis !== undefined || state === 'away')).toBe(false);
});

it('tells the chance that a team has when it is back, when a War Drum may be silent', () => {
  const mission = post('scout', 10, { dur: 300 });
  const chance = (drum: number): number => {
    city.buffs = { drum: city.time + drum };
    return teamChance(city, mission, city.heroes.slice(0, 2));
  };
  const plain = chance(0);
  expect(plain).toBeLessThan(0.9);
  expect(chance(200)).toBeCloseTo(plain, 2);
  expect(chance(3000)).toBeGreaterThan(plain + 0.01);
});

it('asks for nothing twice at the same time', () => {
  for (let seed = 0; seed < 20; seed++) {
    city = newCity(seed);
    for (let i = 0; i < 9; i++) city.heroes.push(newHero(city, 10, 'warrior', 'brave'));
    const titles = Array.from({ length: 7 }, () => postMission(city, 'raid')).map((one) => one && missionTitle(one));
    expect(new Set(titles).size).toBe(7);
  }
});

describe('a team that comes home', () => {
  it('shares a small consolation after a failure, and gets its prize back', () => {
    const mission = post('raid', 300, { prize: 30 });
    city.income.spent = 30;
    const team = [hero(4), hero(5)];
    const purses = team.map(({ gold }) => gold);
    expect(
      run(
        'misSend',
        mission.id,
        team.map(({ id }) => id),
      ),
    ).toBeNull();
    expect(team.every(({ state, goal }) => state === 'moving' && goal.go)).toBe(true);
    const { treasury } = city;
    finish(mission);
    expect(city.missions).toMatchObject({ failed: 1, done: 0, list: [] });
    expect(team.map(({ gold }, i) => gold - (purses[i] ?? 0))).toEqual([65, 65]);
    expect(city.treasury).toBe(treasury + 30);
  });

  it('leaves the city its share after a success, and counts for the lord who sent it', () => {
    const mission = post('scout', 1, { prize: 50 });
    run('misSend', mission.id, [hero(4).id]);
    const [{ treasury }, { gold, xp }] = [city, hero(4)];
    finish(mission);
    expect(city.missions).toMatchObject({ done: 1, lordDone: 1, gold: 350 });
    expect(city.treasury).toBe(treasury + 350);
    expect(hero(4).gold).toBe(gold + 700);
    expect(hero(4).xp).toBeGreaterThan(xp);
  });

  it('buries its dead, but a master priest raises one of a party', () => {
    build(city, 3, 'lodge', 3);
    const priest = hero(3);
    priest.rank = 2;
    const ids = city.heroes.slice(3, 7).map(({ id }) => id);
    newParty(city, ids, true);
    const start = post('dungeon', 300);
    run('misSend', start.id, ids);
    const sent = structuredClone(city);
    const seen = { raised: 0, dead: 0 };
    for (let seed = 0; seed < 400; seed++) {
      city = structuredClone(sent);
      city.rng = seed * 7919;
      finish(city.missions.list[0] as Mission);
      const [result] = city.missions.last;
      const fallen = city.heroes.filter(({ state }) => state === 'dead');
      expect(fallen).toHaveLength(result?.dead.length ?? -1);
      for (const one of fallen) expect(one).toMatchObject({ hp: 0, path: [] });
      // Nobody is lost while the priest has strength left, except the priest.
      if (fallen.some(({ id }) => id !== priest.id)) expect(result?.rz).toBeDefined();
      if (result?.rz) seen.raised++;
      if (fallen.length > 0) seen.dead++;
      expect(city.parties?.[0]?.dg).toBeUndefined();
    }
    expect(seen.raised).toBeGreaterThan(0);
    expect(seen.dead).toBeGreaterThan(0);
  });
});

it('lets volunteers wait a minute for more and for the end of a call to the wall, then go, and forgets those who died', () => {
  const mission = post('raid', 1, { pay: 1e6 });
  const volunteer = () => {
    for (let i = 0; i < 50 && !pickMission(city, hero(mission.heroes.length + 3)); i++);
  };
  for (let i = 0; i < 50 && mission.heroes.length < 1; i++) pickMission(city, hero(3));
  stepMissions(city, 0.05);
  expect(mission).toMatchObject({ out: false, heroes: [hero(3).id] });
  volunteer();
  stepMissions(city, 0.05);
  expect(mission.ready).toBe(city.time);
  expect([hero(3).goal.k, hero(4).goal.k]).toEqual(['mission', 'mission']);
  hero(4).state = 'dead';
  stepMissions(city, 0.05);
  expect([mission.ready, hero(4).mis]).toEqual([undefined, undefined]);
  hero(4).state = 'town';
  volunteer();
  mission.expire = city.time + 60;
  for (const muster of [Number.POSITIVE_INFINITY, 0]) {
    city.muster = muster;
    stepMissions(city, 0.05);
    city.time += 61;
    stepMissions(city, 0.05);
    expect(mission.out).toBe(muster === 0);
  }
});

it('whoever is needed at the altar signs up for nothing and is free again, unless his lord sends him himself', () => {
  const mission = post('scout', 1, { pay: 1e6 });
  const volunteers = (): number[] => {
    for (const one of city.heroes) pickMission(city, one);
    return mission.heroes;
  };
  city.worldBoss.timer = 200;
  expect(volunteers()).toEqual([]);
  city.worldBoss.timer = 1000;
  expect(volunteers().length).toBeGreaterThan(0);
  city.worldBoss.active = true;
  stepMissions(city, 0.05);
  expect([mission.heroes, city.heroes.filter(({ mis }) => mis !== undefined)]).toEqual([[], []]);
  expect(run('misSend', mission.id, [hero(1).id])).not.toEqual(expect.any(String));
  expect(mission.out).toBe(true);
});

it('lets the lord add to the pay three times, and returns it when nobody comes', () => {
  const mission = post('trouble', 300, { hold: 400 });
  city.treasury = 1000;
  const gold = missionPrizeStep(mission);
  for (let i = 0; i < 3; i++) expect(run('misPrize', mission.id)).toBeNull();
  expect([mission.prize, mission.hold, city.treasury]).toEqual([3 * gold, undefined, 1000 - 3 * gold]);
  expect(run('misPrize', mission.id)).toBe(t('mission.err.prizeMax'));
  expect(city.daily?.cb).toBe(3);
  city.time = mission.expire;
  stepMissions(city, 0.05);
  expect(city.missions.list).not.toContain(mission);
  expect(city.treasury).toBe(1000);
});

it('refuses teams that cannot go', () => {
  build(city, 3, 'lodge', 3);
  const raid = post('raid', 5);
  const dungeon = postMission(city, 'dungeon') as Mission;
  hero(0).hurt = 9e12;
  const ids = (...places: number[]) => places.map((i) => hero(i).id);
  const before = JSON.stringify(city);
  for (const [id, team, key, params] of [
    [-5, ids(1), 'mission.err.gone', {}],
    [raid.id, [hero(1).id, hero(1).id], 'mission.err.team', { min: 2, max: 4 }],
    [raid.id, [hero(1).id, 9999], 'game.err.noHero', {}],
    [raid.id, ids(1, 0), 'mission.err.busy', { name: hero(0).name.split(' ')[0] }],
    [dungeon.id, ids(3, 4, 5), 'mission.err.party', {}],
  ] as const) {
    expect(run('misSend', id, team)).toBe(t(key, params));
  }
  expect(run('misRush', raid.id)).toBe(t('mission.err.team', { min: 2, max: 4 }));
  expect(JSON.stringify(city)).toBe(before);
  run('misSend', raid.id, ids(1, 2));
  expect(run('misRush', raid.id)).toBe(t('mission.err.out'));
});

it('leaves alone who has just set out for another city, though he is still at the gate', () => {
  const mission = post('raid', 1);
  const [raider, other] = [hero(3).id, hero(4).id];
  expect(run('_march', 4, [raider], 'treasury', 'Foe')).toHaveLength(1);
  expect(freeFor(city, mission)).not.toContain(hero(3));
  expect(run('misSend', mission.id, [raider, other])).toBe(t('mission.err.busy', { name: firstName(hero(3).name) }));
  expect(hero(3)).toMatchObject({ raid: 4, goal: { k: 'raid' } });
});

it('declares an assault only with a War Hall, heroes enough and after a pause', () => {
  const realm = newCity(5, 1);
  city.realm = realm;
  const declare = (lord: number) => dispatchCommand(city, 1, 'assault', [lord]);
  expect(run('assault', 1)).toBe(t('game.err.needWarhall'));
  build(realm, 1, 'warhall', 1);
  expect(declare(9)).toBe(t('game.err.noLord'));
  for (let i = 0; i < 5; i++) realm.heroes.push(newHero(realm, 90));
  expect(declare(1)).toBe(t('game.err.assaultNoTeam'));
  realm.heroes.push(newHero(realm, 90));
  expect(declare(1)).toBeNull();
  expect(realm.missions.list).toMatchObject([{ kind: 'assault', foe: 1 }]);
  expect(declare(1)).toBe(t('game.err.assaultOn'));
  realm.missions.list = [];
  expect(declare(1)).toBe(t('game.err.assaultCd', { n: 900 }));
});

it('has a full board ready for a lord who comes home', () => {
  expect(refreshMissionBoard(city)).toBe(3);
  for (const mission of city.missions.list) {
    expect(mission.expire).toBeGreaterThanOrEqual(city.time + 720);
    for (const one of city.heroes) expect(pickMission(city, one)).toBe(false);
  }
  build(city, 0, 'townhall', 1);
  expect(missionsOpen(city)).toBe(false);
});

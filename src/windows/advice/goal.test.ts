import { expect, test } from 'vitest';
import { housingCap } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { buildingCost } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { REALM_GOALS, tutorialGoal } from '../../game/goals/citygoals';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { buildAdvice } from './advisor';
import { agendaOf, quickAction } from './agenda';
import { idleJobs } from './goal';
import { goalWay, type Way } from './goalway';
import { hallOpens, nextHallText } from './horizon';

/** A city at one of the tutorial's goals. */
function at(goal: string, treasury = 0): City {
  const city = newCity(5);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === goal);
  city.treasury = treasury;
  return city;
}

function wayOf(city: City): Way {
  const goal = tutorialGoal(city, TUTORIAL_QUESTS);
  if (!goal) throw new Error('no goal');
  return goalWay(city, goal.aim);
}

test.each([
  ['inn', 'advShow 1:inn'],
  ['heroes6', 'tab heroes'],
  ['forest', 'focusZone 1'],
  ['hall2', 'focusPlot 0'],
  ['slimeKing', 'focusZone 0'],
  // It needs a higher castle first.
  ['arena', 'focusPlot 0'],
  ['worldBoss', 'focusWB '],
])('the goal %s leads to %s', (goal, way) => {
  const { act, v } = wayOf(at(goal));
  expect(`${act} ${v}`).toBe(way);
});

test('the goal of a building leads to it as soon as its work has begun', () => {
  const city = at('inn');
  city.plots[3] = { type: 'inn', level: 0, revenue: 0, builtAt: 0, build: { end: 9, to: 1 } };
  expect(wayOf(city).v).toBe('3');
  // A match is told of in a window of its own.
  city.plots[4] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
  expect(goalWay(city, { k: 'arena' })).toEqual({ act: 'tab', v: 'arena' });
  const realm = newCity(5, 1);
  const ways = REALM_GOALS.map(({ aim }) => goalWay(realm, aim));
  expect(ways.filter(({ act, v }) => act.startsWith('focus') && !(Number(v) >= 0))).toEqual([]);
});

test('who comes home is led to the boss that keeps the next castle level', () => {
  const city = at('forest', 1e6);
  const [hall] = city.plots;
  const [meadows] = city.zones;
  if (hall) hall.level = 3;
  if (meadows) meadows.bossKills = 1;
  for (const hero of city.heroes) hero.level = 8;
  expect(quickAction(city)?.v).toBe('focusZone:1');
});

test('who saves for a goal is not sent to spend on an edict', () => {
  const city = at('hall2', 1e6);
  expect(idleJobs(city).map(({ act }) => act)).toContain('mtab');
  expect(idleJobs(city, true).map(({ act }) => act)).not.toContain('mtab');
});

test('advice to build leads to a free plot, with or without the gold for it', () => {
  // In the New Realm houses have another name.
  for (const world of [0, 1] as const)
    for (const treasury of [0, 300]) {
      const city = Object.assign(newCity(5, world), { treasury });
      while (city.heroes.length < housingCap(city)) city.heroes.push(newHero(city, 9));
      expect(buildAdvice(city, 9).map(({ v }) => v)).toContain('1:house');
    }
});

test('who comes home is led to what the goal card asks for, and told what keeps the castle', () => {
  const city = at('inn', buildingCost('townhall', 2));
  expect(quickAction(city)?.v).toBe('advShow:1:inn');
  const paid = nextHallText(city);
  city.treasury = 0;
  expect(nextHallText(city)).not.toBe(paid);
  expect(quickAction(city)).toBeNull();
});

/** Its castle waits for the Demon Lord, behind lands that are still closed. */
function barred(open: number): City {
  const city = newCity(5);
  const [hall] = city.plots;
  if (hall) hall.level = 5;
  for (const [z, zone] of city.zones.entries())
    Object.assign(zone, { unlocked: z < open, bossKills: z < open ? 9 : 0 });
  city.goods.tome = 1;
  return city;
}

test.each([
  ['the land of the next boss asks for', 3, /Demon Lord.* Exploring Ashlands takes .*3 heroes at Lv 22/],
  ['a land on the way to him asks for', 2, /Demon Lord.* Nobody has explored Ashlands yet\. Exploring (?!Ashlands)/],
])('who comes home reads what %s, also with a tome in store', (_, open, said) => {
  expect(nextHallText(barred(open))).toMatch(said);
});

test('who comes home reads how often a boss must fall whom he has beaten once', () => {
  const city = barred(6);
  const [hall] = city.plots;
  const [keep] = city.zones.slice(5);
  if (hall) hall.level = 8;
  if (keep) keep.bossKills = 1;
  expect(nextHallText(city)).toContain(t('rira.now.fallen', { have: 1, left: 1 }));
});

test.each([
  [1, ''],
  [40, ':20'],
])('tomes go to the hero for whose level the next land waits, as many as he needs (%i)', (tome, n) => {
  const city = Object.assign(barred(3), { goods: { tome } });
  city.heroes = [21, 19, 12, 8].map((level) => Object.assign(newHero(city, 0), { level }));
  city.tutorial = TUTORIAL_QUESTS.length;
  const step = agendaOf(city).steps.find(({ key }) => key === 'use:tome');
  expect(step?.way.v).toBe(`tome:${city.heroes[2]?.id}${n}`);
});

test('a castle level opens what it was the last thing to ask for', () => {
  const city = newCity(5);
  expect(hallOpens(city, 1)).toEqual([]);
  expect(hallOpens(city, 2).sort()).toEqual(['academy', 'arena', 'guild']);
  expect(hallOpens(city, 10)).toEqual(['warp']);
  city.plots[9] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
  expect(hallOpens(city, 2)).not.toContain('arena');
  expect(hallOpens(newCity(5, 1), 2)).toEqual([]);
});

import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { cubeGoalsOffered } from '../../game/cube/cycle';
import { openCubeBridge, pickCubeGoal, raiseCubeSchema, raiseCubeSmith } from '../../game/cube/lord';
import { advanceCube } from '../../game/cube/phases';
import {
  CUBE_DEFENCES,
  CUBE_WEEK_PHASES,
  cubeEventOf,
  cubeGoalDay,
  cubePhaseNumber,
  cubePhaseStart,
  cubeQuotaMax,
} from '../../game/cube/record';
import { viewEvents } from '../../game/step/events';
import type { KupOptions } from './types';

/** An event for those who only want to look: a city of its own plays it by the rules, while the clock runs. */

const SEED = 20_260_307;
const HALL = 10;
const HEROES = 40;
const TREASURY = 1e6;
/** On the second day the first teams are at work. */
const BEGIN = 2;

function tourCity(): City {
  const city = newCity(SEED);
  city.heroes = [];
  city.treasury = TREASURY;
  Object.assign(city.plots[0] ?? {}, { level: HALL });
  for (let i = 0; i < HEROES; i++) city.heroes.push(newHero(city, 20 + i));
  return city;
}

/** What a bold lord does with his points: whatever he can pay for, in turn, but nothing for the foot of the towers. */
function rule(city: City, phase: number): void {
  const { kup } = city;
  if (!kup?.run) return;
  const wishes = [
    () => raiseCubeSmith(city),
    ...CUBE_DEFENCES.map((_, kind) => () => raiseCubeSchema(city, kind)),
    () => openCubeBridge(city),
  ];
  wishes[phase % wishes.length]?.();
  const [goal] = cubeGoalsOffered(kup.run.e, cubeGoalDay(kup.run));
  if (goal !== undefined) pickCubeGoal(city, goal);
}

/** Plays on to a phase. What the rules tell of it is no news for the player's own city. */
function playTo(city: City, phase: number): void {
  const told = viewEvents.length;
  for (let next = (city.kup?.hi ?? phase - 1) + 1; next <= phase; next++) {
    advanceCube(city, next);
    if (city.kup) city.kup.q = cubeQuotaMax(city);
    rule(city, next);
  }
  viewEvents.length = told;
}

/** This week's event from its second day on; the clock goes on from wherever the tour has run to. */
export function guidedTour(now: number): Pick<KupOptions, 's' | 'now'> {
  const city = tourCity();
  const first = cubeEventOf(cubePhaseNumber(now)) * CUBE_WEEK_PHASES;
  playTo(city, first);
  playTo(city, first + BEGIN);
  let reached = cubePhaseStart(first + BEGIN);
  let since = performance.now();
  return {
    s(time) {
      reached = time;
      since = performance.now();
      playTo(city, cubePhaseNumber(time));
      return city;
    },
    now: () => reached + performance.now() - since,
  };
}

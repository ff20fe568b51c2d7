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
import { inSlices } from '../../settings/slices';
import type { CubeRealmOptions } from './types';

/** An event for those who only want to look: a city of its own plays it by the rules, while the clock runs. */

const SEED = 20_260_307;
const HALL = 10;
const HEROES = 40;
const TREASURY = 1e6;
/** Dusk of a late day: the towers stand high, and in a moment the Square King falls from the sky. */
const DUSK = { phase: 66, second: 1196 } as const;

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
  const [goal] = cubeGoalsOffered(kup.run, cubeGoalDay(kup.run));
  if (goal !== undefined) pickCubeGoal(city, goal);
}

/** What the rules tell of a phase is no news for the player's own city. */
function play(city: City, phase: number): void {
  const told = viewEvents.length;
  advanceCube(city, phase);
  if (city.kup) city.kup.q = cubeQuotaMax(city);
  rule(city, phase);
  viewEvents.length = told;
}

function* playFrom(first: number, last: number): Generator<void, City> {
  const city = tourCity();
  for (let phase = first; phase <= last; phase++) {
    play(city, phase);
    yield;
  }
  return city;
}

interface Tour extends Pick<CubeRealmOptions, 's' | 'now'> {
  /** Goes back to where the tour began. */
  rewind(): Promise<void>;
}

/** This week's event from one of its phases on; the clock goes on from wherever the tour has run to. */
export async function guidedTour(now: number, phase: number = DUSK.phase): Promise<Tour> {
  const first = cubeEventOf(cubePhaseNumber(now)) * CUBE_WEEK_PHASES;
  const begin = (): Promise<City> => inSlices(playFrom(first, first + phase));
  const start = cubePhaseStart(first + phase) + 1000 * DUSK.second;
  let city = await begin();
  let reached = start;
  let since = performance.now();
  const reach = (time: number): void => {
    reached = time;
    since = performance.now();
  };
  return {
    s(time) {
      reach(time);
      const last = cubePhaseNumber(time);
      for (let next = (city.kup?.hi ?? last - 1) + 1; next <= last; next++) play(city, next);
      return city;
    },
    now: () => reached + performance.now() - since,
    async rewind() {
      city = await begin();
      reach(start);
    },
  };
}

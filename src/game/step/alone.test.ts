import { expect, it } from 'vitest';
import { HOUR_S } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import type { City, EdictId } from '../../core/types/city';
import { beginTrial, CALM_MINUTES, liveTrial, wholeTrial } from './alone';
import { awayIncome } from './awayincome';
import { stepWorld } from './step';

function town(): City {
  const city = newCity(1);
  for (const [i, type] of (['market', 'tavern', 'blacksmith', 'alchemist'] as const).entries())
    city.plots[3 + i] = { type, level: 2, revenue: 0, builtAt: 0 };
  for (let i = 0; i < 1200; i++) stepWorld(city, STEP_DT);
  return city;
}

/** The first calm minutes after that. */
function shown(begin: (city: City) => void) {
  const city = town();
  begin(city);
  let left = 9 * 1200;
  liveTrial(city, beginTrial(city), () => --left > 0);
  return { calm: city.calm, learned: city.heroes.map(({ xpRate }) => xpRate) };
}
let usual: ReturnType<typeof shown> | undefined;
const orders = (id: EdictId) => (city: City) => {
  city.edicts[id] = { until: city.time + HOUR_S, readyAt: 0 };
};

it('a city without its lord earns something, and its heroes learn', () => {
  const city = town();
  wholeTrial(city);
  expect(city.calm).toHaveLength(CALM_MINUTES);
  expect(awayIncome(city).tax).toBeGreaterThan(0);
  expect(Math.min(...city.heroes.map(({ xpRate = 0 }) => xpRate))).toBeGreaterThan(0);
});

it.each<[string, (city: City) => void]>([
  ['drums', (city) => void (city.buffs = { drum: city.time + HOUR_S })],
  ['a charm', (city) => void (city.buffs = { charm: city.time + HOUR_S })],
  ['a festival', orders('festival')],
  ['an amnesty', orders('amnesty')],
  ['a call to arms', orders('war')],
  ['a call to the wall', (city) => void (city.muster = city.time + HOUR_S)],
  ['taxes of which somebody has had enough', ({ heroes }) => void Object.assign(heroes[0] ?? {}, { unhappyTime: 1e5 })],
  ['wounds', ({ heroes }) => void Object.assign(heroes[0] ?? {}, { hurt: Number.MAX_SAFE_INTEGER })],
])('it goes on as usual, whatever he has begun: %s', (_, begin) => {
  usual ??= shown(() => {});
  expect(shown(begin)).toEqual(usual);
});

it('nothing of it happens in the city itself, a slice at a time', () => {
  const [city, other] = [town(), town()];
  const trial = beginTrial(city);
  for (let i = 0; i < 2400; i++) {
    liveTrial(city, trial, () => false);
    for (const one of [city, other]) stepWorld(one, STEP_DT);
  }
  expect(trial.ticks).toBe(2400);
  expect(city).toEqual(other);
});

it('a new age hears nothing of the people of the last', () => {
  const city = town();
  const trial = beginTrial(city);
  city.age = 1;
  expect(liveTrial(city, trial, () => true)).toBe(false);
  expect(city.calm).toBeUndefined();
});

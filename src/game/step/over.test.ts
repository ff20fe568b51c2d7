/*
 * Runs the whole world step for two seconds and checks which wounds, locks, trips and shifts have
 * ended without any order from the lord, and which must stay.
 */
import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import { tellTime } from './clock';
import { stepWorld } from './step';

const NOW = 1.7e12;
const abroad = { raid: 4, goal: { k: 'raid', id: 4 } };

it.each([
  ['a wound whose time has come', { hurt: NOW + 500 }, { hurt: undefined }],
  ['no wound before its time', { hurt: NOW + 60_000 }, { hurt: NOW + 60_000 }],
  ['the lock of the dead, who rises', { state: 'dead', hp: 0, timer: 0, lock: NOW + 500 }, { lock: undefined }],
  [
    'the trip of one who fell before he reached the gate',
    { raid: 4, help: 'Ada' },
    { raid: undefined, help: undefined },
  ],
  ['the shift of one who fell on his way to it', { dig: { k: 0, u: NOW } }, { dig: undefined }],
  ['no trip of one who is away', { ...abroad, state: 'away' }, { raid: 4, state: 'away' }],
])('a city ends by itself %s', (_, before, after) => {
  const city = newCity(3);
  const [hero] = city.heroes;
  if (!hero) throw new Error('no hero');
  Object.assign(hero, before);
  // Sets the clock so that the server's time is NOW at the city's present time.
  tellTime(city, NOW);
  // Long enough to pass NOW + 500 ms and to meet the check that runs only every twentieth tick.
  for (let time = 0; time < 2; time += STEP_DT) stepWorld(city, STEP_DT);
  expect(hero).toMatchObject(after);
  expect(hero.state).not.toBe('dead');
});

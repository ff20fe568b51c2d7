import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { tellTime } from '../../game/step/clock';
import { longerNights } from './night';

test.each([
  ['in the evening', 21, 1, 'raise:1'],
  ['after midnight', 1, 1, 'raise:1'],
  ['at noon', 12, 1, undefined],
  ['whose inn lasts until morning', 21, 9, undefined],
])('a lord is told to raise his inn before he goes: one %s', (_, hour, level, key) => {
  const city = newCity(1);
  city.treasury = 1e6;
  Object.assign(city.plots[0] ?? {}, { level: 10 });
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level });
  tellTime(city, new Date(2026, 0, 5, hour).getTime());
  expect(longerNights(city)?.key).toBe(key);
});

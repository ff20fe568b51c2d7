import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { musterHeroes } from '../online/war';
import { lordCalls } from './muster';

it('a lord who has called his hunters can still call everybody against another lord', () => {
  const city = newCity(3);
  musterHeroes(city, 180, true);
  expect(lordCalls(city)).toBe(false);
  musterHeroes(city, 180);
  expect(lordCalls(city)).toBe(true);
});

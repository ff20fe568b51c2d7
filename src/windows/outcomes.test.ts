import { expect, test } from 'vitest';
import { newCity } from '../core/state/newcity';
import { outcomeText } from './outcomes';

test('a lord reads how many tomes he has given', () => {
  const told = (n?: number): string =>
    outcomeText('useGood', { city: newCity(1), args: { good: 'tome', hero: 1, n }, gold: 0 });
  expect([told(), told(12)]).toEqual([expect.not.stringMatching(/\d/), expect.stringContaining('12× ')]);
});

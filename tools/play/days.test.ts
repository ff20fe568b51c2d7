import { expect, test } from 'vitest';
import { newCity } from '../../src/core/state/newcity';
import { visits } from './days.play';

test('a lord who only presses the golden button has his heroes by the fourth day', () => {
  const root = newCity(7);
  for (const _ of visits(root, 4));
  expect(root.heroes.length).toBeGreaterThanOrEqual(40);
});

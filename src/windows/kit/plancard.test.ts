import { expect, test } from 'vitest';
import { planHtml } from './plancard';

test.each([0, 1, 2] as const)('a plan with odds %i in which nobody falls counts no fallen', (odds) => {
  expect(planHtml({ n: 8, odds, fall: 0 })).toContain('nobody falls');
  expect(planHtml({ n: 8, odds, fall: 3 })).toContain('about 3 of 8 fall');
});

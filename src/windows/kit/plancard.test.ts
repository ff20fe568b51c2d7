/*
 * Checks the wording that planHtml and hopeless choose from odds, losses and mortal stakes. It
 * matches fragments of the English texts, so rewording those can fail here just as a wrong choice
 * of text can.
 */
import { expect, test } from 'vitest';
import { hopeless, planHtml } from './plancard';

test.each([0, 1, 2] as const)('a plan with odds %i in which nobody falls counts no fallen', (odds) => {
  expect(planHtml({ n: 8, odds, fall: 0 })).toContain('nobody falls');
  expect(planHtml({ n: 8, odds, fall: 3 })).toContain('about 3 of 8 fall');
});

test.each([
  [0, 8, 'a victory costs about 8 of 12'],
  [1, 5, 'a victory costs about 5 of 12, in a defeat everybody falls'],
  [2, 2, 'about 2 of 12 fall. In a defeat everybody does'],
  [2, 0, 'nobody falls. In a defeat everybody does'],
] as const)('before a fight to the death with odds %i both ends are told', (odds, fall, text) => {
  expect(planHtml({ n: 12, odds, fall, mortal: true })).toContain(text);
});

// Of 8 heroes, 0.8 * 8 = 6.4 is the threshold: 7 fallen warn, 4 don't unless the fight is mortal,
// and only odds of 0 warn at all.
test.each([
  ['who will probably lose nearly everybody', { odds: 0, fall: 7 }, 'about 7 of 8 fall'],
  ['whose defeat is to the death', { odds: 0, fall: 4, mortal: true }, 'then everybody falls'],
  ['whose party a boss will kill', { odds: 0, fall: 8, deals: 900 }, 'About 8 of 8 heroes fall'],
  ['who loses half of them', { odds: 0, fall: 4 }, ''],
  ['who will probably win', { odds: 2, fall: 7 }, ''],
  ['of whose chance nothing is known yet', {}, ''],
] as const)('a lord %s is told so before he sends them, or not at all', (_, end, text) => {
  const told = hopeless({ n: 8, ...end });
  // Every string contains the empty one, so silence needs an exact match.
  if (text) expect(told).toContain(text);
  else expect(told).toBe('');
});

/*
 * Checks that nesting kept texts can't blow up the spoken result.
 */
import { expect, test } from 'vitest';
import { said, spoken, type Words } from './said';

test('a text within a text, again and again, fills no memory', () => {
  let story: Words = 'Ada';
  // It names him sixteen times.
  for (let depth = 0; depth < 6; depth++) story = said('soz.mourn', { name: story });
  // Uncut, the names would multiply to 16^6; cut to 2000 characters, sixteen take 32,000.
  expect(spoken(story).length).toBeLessThan(100_000);
});

import { expect, test } from 'vitest';
import { movesAfter } from './tactics';

test('a second defence move joins the first before the server has answered', () => {
  const first = movesAfter('r3|oil|2|', null);
  const second = movesAfter('r3|prayer|2|', first);
  expect([first.def, second.def]).toEqual([['oil'], ['oil', 'prayer']]);
  // A third one takes the place of the first, and none goes to another raid.
  expect(movesAfter('r3|volley|2|', second).def).toEqual(['prayer', 'volley']);
  expect(movesAfter('r4|volley|2|', second).def).toEqual(['volley']);
  // Once the answer is drawn, that counts.
  expect(movesAfter('r3|oil|2|oil,prayer', second).def).toEqual(['prayer']);
});

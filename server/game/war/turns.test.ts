import { expect, test } from 'vitest';
import { Stopped } from '../faults';
import { openTurns } from './turns';

test.each([
  ['a failure keeps nobody from his turn', new Error('no'), ['first', 'second', 'later']],
  ['what waits behind a stop is never begun, and later turns come again', new Stopped('no'), ['first', 'later']],
])('%s', async (_, fault, expected) => {
  const inTurn = openTurns();
  const begun: string[] = [];
  const work = (name: string, error?: Error) =>
    inTurn(1, async () => {
      begun.push(name);
      if (error) throw error;
    });
  await Promise.allSettled([work('first', fault), work('second')]);
  await work('later');
  expect(begun).toEqual(expected);
});

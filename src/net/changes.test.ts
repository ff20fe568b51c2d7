import { expect, test } from 'vitest';
import { newCity } from '../core/state/newcity';
import { dispatchCommand } from '../game/orders/commands';
import { gameTick } from '../game/step/tick';
import { applyChanges, changesOf } from './changes';

const copy = (value: unknown): unknown => JSON.parse(JSON.stringify(value));

test.each([
  ['a value', { a: 1, b: null }, { a: null, b: 'x' }],
  ['a field that goes and one that comes between', { a: 1, b: { c: 2 }, d: 3 }, { a: 1, e: [4], d: 3 }],
  ['another order of fields', { a: 1, b: 2 }, { b: 2, a: 1 }],
  ['a list that takes the place of a record', { a: { b: 1 } }, { a: [1, [2]] }],
  [
    'who has fallen, and who was born',
    [{ id: 1, hp: 9 }, { id: 2 }, { id: 3 }],
    [{ id: 1, hp: 8 }, { id: 3 }, { id: 4 }],
  ],
  ['a log that has lost a line', [{ m: 'a' }, { m: 'b' }, { m: 'c' }], [{ m: 'b' }, { m: 'c' }, { m: 'd' }]],
  ['what has changed places', [{ id: 1 }, { id: 2 }, { id: 3 }], [{ id: 3 }, { id: 1 }, { id: 2 }]],
  ['a field without a name', { a: { '': 1, b: 2 } }, { a: { '': 1, b: 3 } }],
  ['an emptied list', { a: [1, 2] }, { a: [] }],
])('%s is the same at the other end', (_, before, after) => {
  const known = copy(before);
  expect(JSON.stringify(applyChanges(known, copy(changesOf(before, after))))).toBe(JSON.stringify(after));
  expect(known).toEqual(before);
});

test('a city that lives on is told in a fraction of its length, and comes out the same to the last letter', () => {
  const city = newCity(5);
  for (let minute = 0, known: unknown = {}; minute < 6; minute++) {
    dispatchCommand(city, 0, 'build', [minute + 1, 'inn']);
    for (let tick = 0; tick < 1200; tick++) gameTick(city, tick);
    const changes = JSON.stringify(changesOf(known, copy(city)));
    const text = JSON.stringify(city);
    known = applyChanges(known, JSON.parse(changes));
    expect(JSON.stringify(known)).toBe(text);
    // In the first one its land fills with monsters.
    if (minute) expect(changes.length).toBeLessThan(0.6 * text.length);
  }
});

test.each([
  [[{ id: 1 }], { '': [0, 1, 0, 1] }],
  [[{ id: 1 }], { '': [0, 1, 1, -1, 0, 1] }],
  [[1], { '': [-1, 1e9] }],
  [[1], { '': 'all' }],
  [{ a: 1 }, { '': { length: 1e9 } }],
  [[1], { '': [0, 1e-17, 0, 1e-17] }],
])('changes that nobody could have made are refused: %j', (before, changes) => {
  expect(() => applyChanges(before, changes)).toThrow();
});

test('a field that is named again and again is made once', () => {
  const names = Array.from({ length: 10 }, () => 'a');
  let changes: unknown = 1;
  // Ten times in each of so many records would take for ever.
  for (let depth = 0; depth < 14; depth++) changes = { '': names, a: changes };
  expect(JSON.stringify(applyChanges({}, changes))).toBe(`${'{"a":'.repeat(14)}1${'}'.repeat(14)}`);
});

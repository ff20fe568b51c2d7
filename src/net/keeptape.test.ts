import { expect, test } from 'vitest';
import { readRow, type TapeRow, writeRow } from './keeptape';

const stone = [5, 9, 70] as const;
const gate = [3, 4] as const;
const ROWS: readonly TapeRow[] = [
  {
    kind: 'whole',
    keep: 1,
    owner: 7,
    stone,
    zones: [
      { gate, guards: ['mage', 'warden'] },
      { gate, guards: { heroes: 2, wardens: 1 }, inner: [gate] },
    ],
  },
  { kind: 'keep', keep: 1, owner: 7, stone },
  { kind: 'zone', keep: 1, zone: 2, gate, wave: 11, oil: 12, fix: 13, guards: ['tank'], inner: [6, 8] },
  { kind: 'squad', id: 21, ally: 7, keep: 1, gate: 3, heroes: [['mage', 2]], player: 'Ada' },
  { kind: 'move', id: 21, zone: 4, st: 'camp', n: 5, t0: 31, arr: 32 },
  { kind: 'gone', id: 21 },
  { kind: 'wave', id: 11, keep: 1, zone: 2, at: 41, end: 42, entry: 3, ally: 7 },
  { kind: 'event', event: { t: 51, k: 'gate', a: { kp: 1 } } },
];

test.each(ROWS)('a $kind row is read as it was written', (row) => {
  expect(readRow(JSON.parse(JSON.stringify(writeRow(row))), 1)).toEqual(row);
  if ('keep' in row) expect(readRow(writeRow(row), 0)).toBeNull();
});

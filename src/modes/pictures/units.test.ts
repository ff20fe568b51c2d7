import { expect, test } from 'vitest';
import { dirOf, populate, stepUnits } from './units';

test('a steep camera shows fronts and backs, a flat one sides', () => {
  const steep = { yaw: 0, pitch: 1.25 };
  const ways = [[1, 0], [-1, 0], [0, -1], [0, 1], [0.5, 1]] as const; // biome-ignore format: one row
  expect(ways.map(([dx, dz]) => dirOf(dx, dz, steep))).toEqual([2, 1, 3, 0, 0]);
  expect(dirOf(0.5, 1, { yaw: 0, pitch: 0.1 })).toBe(2);
  // From the other side everything is turned round.
  expect(ways.map(([dx, dz]) => dirOf(dx, dz, { yaw: Math.PI, pitch: 1.25 }))).toEqual([1, 2, 0, 3, 3]);
});

test('walkers rest with their feet together, bats flap on, and all stay on the island', () => {
  const sheet = { ok: true, notes: [], fig: 0.7, cells: [], w: 1, h: 1 };
  let seed = 7;
  const rnd = (): number => (seed = (seed * 16807) % 2147483647) / 2147483647;
  const units = populate(
    {
      sheets: [
        { ...sheet, id: 'savasci' },
        { ...sheet, id: 'yarasa' },
        { ...sheet, id: 'x', ok: false },
      ],
    },
    rnd,
  );
  expect(units.map(({ s }) => s)).toEqual([0, 0, 0, 0, 1, 1, 1, 1, 1]);
  const resting = [new Set<number>(), new Set<number>()] as const;
  const shadows = { put: () => {} };
  const atlas = { cell: (_sheet: number, _row: number, column: number) => column };
  let far = 0;
  for (let i = 0; i < 3000; i++) {
    const before = units.map(({ x }) => x);
    const frames: number[] = [];
    stepUnits(
      units,
      1 / 20,
      { yaw: 0, pitch: 1 },
      rnd,
      atlas,
      { put: (_x, _y, _z, cell) => frames.push(cell) },
      shadows,
    );
    units.forEach(({ x, z, s }, k) => {
      if (x === before[k]) resting[s as 0 | 1].add(frames[k] ?? -1);
      far = Math.max(far, Math.abs(x), Math.abs(z));
    });
  }
  expect([...resting[0]]).toEqual([0]);
  expect(resting[1].size).toBe(4);
  expect(far).toBeGreaterThan(20);
  expect(far).toBeLessThan(31);
});

import { expect, test } from 'vitest';
import { raiseSide } from './company';

test('soldiers before their own wall stand beside each other, not in one another', () => {
  const plan = { ax: 0, az: 0, px: 1, pz: 0, endOf: [-1, 1], width: 14, budget: 60 } as const;
  const heroes = [-4, -2, 0, 2, 4].map(
    (z) => ({ x: 0.4, z, radius: 0.5, kind: 'melee', fall: 0, hidden: false }) as const,
  );
  const health = heroes.map(() => 100);
  const crowded = (side: 0 | 1): number => {
    const bounds = { wall: { a: 4.2, dir: 1 } };
    const soldiers = raiseSide({ ...plan, bounds }, side, heroes, () => true, health, health).flatMap(
      (company) => company.soldiers,
    );
    const near = soldiers.filter((one) =>
      soldiers.some((other) => other !== one && Math.hypot(one.x - other.x, one.z - other.z) < 0.45),
    );
    return near.length / soldiers.length;
  };
  expect([crowded(0), crowded(1)]).toEqual([0, 0]);
});

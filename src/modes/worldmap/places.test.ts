import { expect, test } from 'vitest';
import type { WorldBossEntry } from '../../net/records/world';
import { bossBadge, bossRadius, cityRadius } from './places';
import type { WorldMapWindow } from './window';

test.each([
  ['far from every city stands where it is', 'idle', 400, 0],
  ['beside a city makes room for it', 'idle', 104, 1],
  ['at a city that it fights makes room for it', 'fight', 100, 1],
  ['on the march walks through', 'march', 100, 0],
] as const)('the badge of a boss %s', (_, state, x, moved) => {
  const scale = 1.4;
  const city = { id: 2, x: 100, y: 100, hall: 8 };
  const map = { scale, data: { cities: [city] } } as unknown as WorldMapWindow;
  const boss = { tier: 1, state, x, y: 100, tx: x, ty: 100, depart: 0, arrive: 1 } as unknown as WorldBossEntry;
  const badge = bossBadge(map, boss, 9);
  expect(badge.y < 100).toBe(Boolean(moved));
  if (!moved) return;
  const apart = Math.hypot(badge.x - city.x, badge.y - city.y) * scale;
  expect(apart).toBeGreaterThan(bossRadius(scale, 1) + cityRadius(scale, city.hall));
});

import { expect, test } from 'vitest';
import type { CaravanEntry, WorldBossEntry } from '../../net/records/world';
import { bossBadge, bossRadius, caravanHit, cityRadius } from './places';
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

test('a caravan that has just left, or is all but there, can be pressed beside the city', () => {
  const road = { id: 5, fx: 100, fy: 100, tx: 300, ty: 100, depart: 0, arrive: 100 } as unknown as CaravanEntry;
  const project = (x: number, y: number) => [x, y] as const;
  const pressed = (now: number, x: number) =>
    caravanHit([road], now, project, 1, [x, 100])?.d ?? Number.POSITIVE_INFINITY;
  const beside = cityRadius(1, 10) + 10;
  expect([pressed(0, 100 + beside) < pressed(0, 100), pressed(99, 300 - beside) < pressed(99, 300)]).toEqual([
    true,
    true,
  ]);
  expect(pressed(50, 200)).toBe(0);
});

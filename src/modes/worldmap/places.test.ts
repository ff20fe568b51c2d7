/*
 * Checks the layout that bossBadges gives the marks of bosses and the presses that caravanHit
 * resolves. The maps hold just a scale, cities and bosses, which is as much as the layout reads.
 * Badge positions are in map units, so distances are multiplied by the scale before they are
 * compared with radii in pixels.
 */
import { expect, test } from 'vitest';
import { HUNT_BOSS_FROM } from '../../core/calendar';
import type { CaravanEntry } from '../../net/records/world';
import { bossBadges, bossRadius, caravanHit, cityRadius } from './places';
import type { WorldMapWindow } from './window';

test.each([
  ['far from every city stands where it is', 'idle', 400, 0],
  ['beside a city makes room for it', 'idle', 104, 1],
  ['at a city that it fights makes room for it', 'fight', 100, 1],
  ['on the march walks through', 'march', 100, 0],
] as const)('the badge of a boss %s', (_, state, x, moved) => {
  const scale = 1.4;
  const city = { id: 2, x: 100, y: 100, hall: 8 };
  // At time 9 a march due at 1 is clamped to the end of its road, so its badge stays right on the
  // city.
  const boss = { tier: 1, state, x, y: 100, tx: x, ty: 100, depart: 0, arrive: 1 };
  const map = { scale, data: { cities: [city], bosses: [boss] } } as unknown as WorldMapWindow;
  const [badge] = bossBadges(map, 9);
  expect(badge && badge.y < 100).toBe(Boolean(moved));
  if (!moved || !badge) return;
  const apart = Math.hypot(badge.x - city.x, badge.y - city.y) * scale;
  expect(apart).toBeGreaterThan(bossRadius(scale, 1) + cityRadius(scale, city.hall));
});

test.each([
  ['beside the same city', [{ id: 2, x: 105, y: 92, hall: 8 }], 0.8],
  ['seen from far away', [], 0.3],
] as const)('the boar and the alliance’s boss stand side by side %s', (_, cities, scale) => {
  const bosses = [
    { tier: 1001, state: 'idle', x: 100, y: 100 },
    { tier: HUNT_BOSS_FROM, state: 'idle', x: 97, y: 80 },
  ];
  // The boss is placed first and the boar gives way; beside a city both are first lifted above it.
  const [boss, boar] = bossBadges({ scale, data: { cities, bosses } } as unknown as WorldMapWindow, 9);
  const apart = scale * Math.hypot((boss?.x ?? 0) - (boar?.x ?? 0), (boss?.y ?? 0) - (boar?.y ?? 0));
  expect(apart).toBeGreaterThan(bossRadius(scale, 1001) + bossRadius(scale, HUNT_BOSS_FROM));
});

test('a caravan that has just left, or is all but there, can be pressed beside the city', () => {
  const road = { id: 5, fx: 100, fy: 100, tx: 300, ty: 100, depart: 0, arrive: 100 } as unknown as CaravanEntry;
  const project = (x: number, y: number) => [x, y] as const;
  const pressed = (now: number, x: number) =>
    caravanHit([road], now, project, 1, [x, 100])?.d ?? Number.POSITIVE_INFINITY;
  // At scale 1 caravanSpot holds the marker 10 + 2 pixels off the city's edge, so this press lands
  // 2 pixels from its centre.
  const beside = cityRadius(1, 10) + 10;
  expect([pressed(0, 100 + beside) < pressed(0, 100), pressed(99, 300 - beside) < pressed(99, 300)]).toEqual([
    true,
    true,
  ]);
  expect(pressed(50, 200)).toBe(0);
});

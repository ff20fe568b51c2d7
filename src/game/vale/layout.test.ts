/*
 * Builds each template in TITAN_MAPS into a level once, then holds its geometry against the
 * walking functions. Chests, checkpoints, monsters and arena entries must stand on open ground,
 * and a simulated walker must get from camp to the chests and the portal and back. The last two
 * tests take the first arena and the first nook of the titan map to check gates and spurAt.
 */
import { expect, test } from 'vitest';
import { levelOf } from './layout';
import { TITAN_MAPS } from './maps';
import { HERO_RADIUS } from './numbers';
import { clampToWalkable, nextWaypoint, spurAt } from './walk';

const levels = [...TITAN_MAPS.keys()].map((map) => levelOf({ map }));
const open = () => true;

test.each(levels)('everything in $id stands on walkable ground', (level) => {
  const places = [
    ...level.cps,
    ...level.packs.flatMap((pack) => pack.mobs.map(({ dx, dz }) => ({ x: pack.x + dx, z: pack.z + dz }))),
    ...level.chests,
    ...level.arenas.map(({ inX: x, inZ: z }) => ({ x, z })),
  ];
  for (const { x, z } of places)
    expect(clampToWalkable(level, open, -1, x, z, HERO_RADIUS).hit, `${x} ${z}`).toBe(false);
  // The comparison is strict, so a place exactly on the border fails too.
  for (const { x, z } of places) {
    const { x0, x1, z0, z1 } = level.bounds;
    expect(x > x0 && x < x1 && z > z0 && z < z1).toBe(true);
  }
});

/** Walks step by step, as a unit does, and gives what was left to go. */
function walk(level: (typeof levels)[number], from: { x: number; z: number }, to: { x: number; z: number }): number {
  let { x, z } = from;
  // At most 0.2 a step, 6000 steps cover 1200 units; the titan path is about 921 long.
  for (let i = 0; i < 6000; i++) {
    const left = Math.hypot(to.x - x, to.z - z);
    if (left < 0.5) return 0;
    const next = nextWaypoint(level, open, x, z, to.x, to.z);
    const d = Math.hypot(next.x - x, next.z - z);
    // A waypoint on the very spot gives d = 0; dividing by 1 instead keeps NaN out of the
    // position.
    const stride = Math.min(0.2, d) / (d || 1);
    const at = clampToWalkable(level, open, -1, x + (next.x - x) * stride, z + (next.z - z) * stride, HERO_RADIUS);
    x = at.x;
    z = at.z;
  }
  return Math.hypot(to.x - x, to.z - z);
}

test.each(levels)('every chest of $id and its end can be walked to, and back', (level) => {
  const camp = level.cps[0] ?? { x: 0, z: 0 };
  for (const goal of [...level.chests, level.portal]) {
    expect(walk(level, camp, goal), `to ${goal.x} ${goal.z}`).toBe(0);
    expect(walk(level, goal, camp), `from ${goal.x} ${goal.z}`).toBe(0);
  }
});

test('a closed way out holds everybody, a closed arena those inside', () => {
  const level = levelOf({ map: 'titan' });
  const arena = level.arenas[0];
  if (!arena) throw new Error('no arena');
  const dx = (arena.outX - arena.x) / arena.r;
  const dz = (arena.outZ - arena.z) / arena.r;
  const beyond = { x: arena.outX + dx / 2, z: arena.outZ + dz / 2 };
  // Signed distance from the rim: 0.5 is where the point was put, -1 is a body of radius 1 pushed
  // back until it fits inside.
  const reach = (gates: () => boolean, sealed: number) => {
    const { x, z } = clampToWalkable(level, gates, sealed, beyond.x, beyond.z, 1);
    return Math.hypot(x - arena.x, z - arena.z) - arena.r;
  };
  expect(reach(open, -1)).toBeCloseTo(0.5);
  expect(reach(() => false, -1)).toBeCloseTo(-1);
  expect(reach(open, 0)).toBeCloseTo(-1);
});

test('a nook begins where the path ends', () => {
  const level = levelOf({ map: 'titan' });
  const spur = level.spurs[0];
  if (!spur) throw new Error('no nook');
  const at = (share: number) =>
    spurAt(level, spur.mx + (spur.cx - spur.mx) * share, spur.mz + (spur.cz - spur.mz) * share);
  // The path is 8 wide to each side here and the nook's centre lies 15 out, so the change comes at
  // a share of about 0.53.
  expect([at(0), at(0.3), at(0.8), at(1)]).toEqual([-1, -1, 0, 0]);
});

/*
 * Walks heroes across a prepared city in both worlds and expects them to end up where they were
 * sent. Each test first builds its city with `land`, then places a hero by hand and routes him.
 * Long trips go through `walkTo` and are played out by `walk`, while the river test asks
 * `walkAround` for a new step each time because its goal moves.
 */
import { describe, expect, it } from 'vitest';
import { pitDepth, zoneDist } from '../../core/map/zonegeo';
import { dist } from '../../core/math';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { prepareStep } from '../step/step';
import { isleTerrainAt } from './isleterrain';
import { clampMove, moveEnd } from './obstacles';
import {
  moveAlongPath,
  rerouteHero,
  squareSpot,
  walkAround,
  walkTo,
  zoneDepthFor,
  zoneExitAngle,
  zonePoint,
} from './routing';

const STRIDE = 0.5;
/** A river runs past the city here. */
const RIVER_SITE = { x: 85, y: 684 };

function land(world: 0 | 1): City {
  const city = newCity(7, world);
  // Has to be in place before `prepareStep` runs; the river test reads its passes from the same
  // site.
  if (world) city.sky = RIVER_SITE;
  prepareStep(city);
  return city;
}

/** Walks as the world step does; gives the strides he needed, or -1 when he got stuck. */
function walk(hero: Hero): number {
  for (let n = 1; n < 3000; n++) {
    const { x, z } = hero;
    const done = moveAlongPath(hero, STRIDE);
    const moved = Math.abs(hero.x - x) + Math.abs(hero.z - z);
    // A straight stride of 0.5 adds up to at most about 0.71 here, so a jump of 4 or more is kept
    // as it is, without clamping.
    if (moved > 0 && moved < 4 && clampMove(x, z, hero.x, hero.z)) {
      hero.x = moveEnd.x;
      hero.z = moveEnd.z;
      if (hero.path.length >= 2) rerouteHero(hero);
    }
    if (done) return n;
  }
  return -1;
}

describe.each([0, 1] as const)('walking in world %i', (world) => {
  it('takes heroes into every hunting ground and home again without getting stuck', () => {
    const city = land(world);
    const stuck: string[] = [];
    for (const zone of cityZones(city)) {
      for (let k = 0; k < 40; k++) {
        // `k % 9` spreads the 40 heroes over `minL` to `minL + 8`.
        const hero = newHero(city, zone.minL + (k % 9));
        const home = squareSpot(city);
        const field = zonePoint(city, zone, zoneDepthFor(hero, zone), 0.2, 0.8);
        [hero.x, hero.z] = home;
        for (const [[x, z], road] of [
          [field, zoneExitAngle(zone)],
          [home, undefined],
        ] as [Point, number | undefined][]) {
          // The way home starts wherever the first leg ended, so one failed leg can cause a second
          // entry.
          walkTo(hero, x, z, road);
          const strides = walk(hero);
          const off = dist(hero.x, hero.z, x, z);
          if (strides < 0 || off > 1)
            stuck.push(`${zone.id}.${k} to ${x.toFixed()} ${z.toFixed()}: ${strides} ${off.toFixed(1)}`);
        }
      }
    }
    expect(stuck).toEqual([]);
  });

  it('puts points into the zone they are asked for', () => {
    const city = land(world);
    for (const zone of cityZones(city)) {
      if (zone.edge) continue;
      for (let k = 0; k < 50; k++) {
        const [x, z] = zonePoint(city, zone, (k % 10) / 10, 0.1, 0.8);
        expect(zoneDist(zone, x, z)).toBeLessThan(0.5);
      }
    }
  });

  it('crosses from one ground to another', () => {
    const city = land(world);
    const zones = cityZones(city);
    let lost = 0;
    for (const a of zones) {
      for (const b of zones) {
        const hero = newHero(city, 5);
        [hero.x, hero.z] = zonePoint(city, a, 0.5, 0.3, 0.8);
        // Only the start is checked for a pit; the goal may lie in one.
        if (pitDepth(a, hero.x, hero.z) > 0) continue;
        const [x, z] = zonePoint(city, b, 0.5, 0.3, 0.8);
        walkTo(hero, x, z);
        if (walk(hero) < 0 || dist(hero.x, hero.z, x, z) > 1) lost++;
      }
    }
    expect(lost).toBe(0);
  });
});

it('reaches somebody on the other bank, wherever he comes from', () => {
  const city = land(1);
  const { passes } = isleTerrainAt(RIVER_SITE);
  const lost = passes.filter(({ x, z, ang }) => {
    const slant = (turn: number, far: number): Point => [
      x + far * Math.cos(ang + turn),
      z + far * Math.sin(ang + turn),
    ];
    const hero = newHero(city, 5);
    // With the pass at 0, 0 and `ang` 0 he starts near 8.7, -11 and the goal is near -8.7, -11, so
    // the straight line misses the pass by about 11.
    [hero.x, hero.z] = slant(-0.9, 14);
    const [toX, toZ] = slant(0.9, -14);
    let strides = 0;
    while (dist(hero.x, hero.z, toX, toZ) > 2 && strides++ < 400) {
      // He doesn't stand still.
      const sway = Math.sin(strides / 20);
      // The sway shifts the goal by at most 1.41, within the 2 that counts as arrival.
      walkAround(hero, toX + sway, toZ - sway, STRIDE);
    }
    return strides >= 400;
  });
  expect(lost).toEqual([]);
});

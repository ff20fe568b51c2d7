/*
 * Walks a hero with moveHero from all around a tower to its ladder and measures how deep he cuts
 * into the square base.
 */
import { expect, test } from 'vitest';
import type { HeroFigure, TowerView } from './types';
import type { CubeRealmView } from './view';
import { type HeroAim, moveHero } from './walk';

const view = { clock: { leapt: false, speed: 1 }, heightAt: () => 0 } as unknown as CubeRealmView;

test.each([
  ['a tower', 1.25],
  ['a castle', 2.25],
])('around the foot of %s nobody walks through its wall', (_, half) => {
  // The empty route only has to be truthy: with null, moveHero would call hurry, which heads
  // straight for the aim.
  const tower = { x: 0, z: 0, cubes: { half, blueprint: { shape: 0 } }, route: {} } as unknown as TowerView;
  let inside = 0;
  for (let a = 0.05; a < 2 * Math.PI; a += 0.2) {
    // From all sides to the foot of the ladder.
    const [x, z] = [(half + 1) * Math.cos(a), (half + 1) * Math.sin(a)];
    const fig = { x, y: 0, z, level: 0, climbed: -1 } as HeroFigure;
    const aim = { x: half + 0.85, z: 0, roof: null, foe: null, trip: false, down: false } as unknown as HeroAim;
    for (let frame = 0; frame < 400; frame++) {
      moveHero(view, fig, tower, aim, 1 / 30);
      // Positive only within the wall: with half 1.25, a hero at x 1.2 and z 0 is 0.05 deep.
      inside = Math.max(inside, half - Math.max(Math.abs(fig.x), Math.abs(fig.z)));
    }
    expect(Math.hypot(fig.x - aim.x, fig.z - aim.z)).toBeLessThan(0.1);
  }
  expect(inside).toBeLessThan(0.05);
});

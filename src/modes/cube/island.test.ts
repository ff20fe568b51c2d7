/*
 * Checks the finished island through its public face: the height of the ground, the places of pits
 * and trees, and which meshes are visible. Both device variants are built for the path to the
 * gate, the other tests use the full one.
 */
import { MeshBasicMaterial } from 'three';
import { describe, expect, it } from 'vitest';
import { atOnce } from '../../settings/slices';
import { raiseLand, VoxelIsland } from './island';

/**
 * The generator's steps are run in one go here, since no page has to stay responsive.
 */
const island = (low = false): VoxelIsland => {
  const material = new MeshBasicMaterial();
  return new VoxelIsland(atOnce(raiseLand(low)), material, material, false);
};

describe('the island', () => {
  it.each([false, true])('leads from the plaza to the gate on level, open ground (weak device: %s)', (low) => {
    const isle = island(low);
    for (let z = 0; z <= isle.gateZ; z += 0.5) {
      // The spot is part of the compared value, so a failure names where the ground is uneven.
      for (const x of [-1.4, 0, 1.4]) expect([x, z, isle.heightAt(x, z)]).toEqual([x, z, 0]);
    }
    const inTheWay = isle.trees.filter(([x, z]) => z > 0 && Math.abs(x) < 3);
    expect(inTheWay).toEqual([]);
  });

  it('has pits, hills, and nothing beyond its rim', () => {
    const isle = island();
    for (const [x, z] of isle.pits) expect(isle.heightAt(x, z)).toBe(-2.5);
    const hills = isle.trees.map(([x, z]) => isle.heightAt(x, z));
    expect(Math.max(...hills)).toBeGreaterThan(2);
    expect(isle.heightAt(119, 0)).toBe(0);
    expect(isle.heightAt(5000, -5000)).toBe(0);
  });

  it('is the same at every visit', () => {
    // Each call grows a new island, so equal lists show that the trees do not depend on chance.
    expect(island().trees).toEqual(island().trees);
  });

  it('draws what is far away coarsely, and each part once', () => {
    const isle = island();
    const drawn = (): number => isle.group.children.filter(({ visible }) => visible).length;
    const near = drawn();
    isle.update({ x: 0, y: 20, z: 100 });
    // The glow mesh counts too, but stays visible; each chunk swaps one mesh for the other, so the
    // total cannot change.
    expect(drawn()).toBe(near);
    isle.dispose();
  });
});

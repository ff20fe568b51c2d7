/*
 * Checks how many engines come to stand on the ground, and that a shot starts close to its engine
 * and well above the ground.
 */
import { Group, MeshLambertMaterial } from 'three';
import { expect, test } from 'vitest';
import type { BattleGround } from './battleground';
import { SiegeEngines } from './siegeengines';

test('the engines that a siege brings stand on its ground and shoot from there', async () => {
  const root = new Group();
  const engines = new SiegeEngines({ root, solidMat: new MeshLambertMaterial() } as unknown as BattleGround);
  await engines.place([
    ['cat', 2],
    ['ram', 1],
  ]);
  // A catapult and a ram give one rig: a kind is built once, whatever number stands beside it, and
  // the ram has no spot.
  expect(root.children).toHaveLength(1);
  const [x, y, z] = engines.fire('cat') ?? [0, 0, 0];
  expect(Math.hypot(x - (root.children[0]?.position.x ?? 0), z - (root.children[0]?.position.z ?? 0))).toBeLessThan(2);
  expect(y).toBeGreaterThan(3);
  expect(engines.fire('bal')).toBeNull();
});

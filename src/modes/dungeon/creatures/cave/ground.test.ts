/*
 * Puts cave creatures into chosen moments and finds the lowest vertex of the posed body. It may
 * sink no deeper than the depth listed for that moment and must come below 0.03, so a creature
 * that floats fails as well.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from '../creature';
import type { PoseState } from '../def';

/** How deep a moment may press claws, rims and folded legs into the ground. */
const MOMENTS: readonly (readonly [id: string, moment: Partial<PoseState>, depth: number])[] = [
  ['magaraYarasasi', { dead: 1 }, 0.25],
  ['isikYem', {}, 0.05],
  ['isikYem', { walk: 1, phase: 0.8 }, 0.05],
  ['kristalOrumcek', { walk: 1, phase: 3.9 }, 0.05],
  ['kristalOrumcek', { atk: 0.34 }, 0.2],
  ['kristalOrumcek', { dead: 1 }, 0.25],
  ['sarkitGolemi', {}, 0.05],
  ['sarkitGolemi', { walk: 1, phase: 0.8 }, 0.2],
  ['sarkitGolemi', { dead: 1 }, 0.45],
];

it('keeps the creatures of the cave on the ground, not in it, and not above it', () => {
  const corner = new Vector3();
  for (const [id, moment, depth] of MOMENTS) {
    const creature = createCreature(id, { phase: 3 });
    Object.assign(creature.state, moment);
    creature.update(0);
    // Vertices are read through the bones' world matrices, which must be up to date first.
    creature.object.updateMatrixWorld(true);
    const { body } = creature;
    let lowest = Number.POSITIVE_INFINITY;
    for (let i = 0; i < body.geometry.getAttribute('position').count; i++) {
      // The position attribute holds the rest shape; getVertexPosition applies the skinning, and
      // the body's matrix then brings the vertex into the world.
      lowest = Math.min(lowest, body.getVertexPosition(i, corner).applyMatrix4(body.matrixWorld).y);
    }
    const what = `${id} ${JSON.stringify(moment)}`;
    expect(lowest, what).toBeGreaterThan(-depth);
    expect(lowest, what).toBeLessThan(0.03);
    creature.dispose();
  }
});

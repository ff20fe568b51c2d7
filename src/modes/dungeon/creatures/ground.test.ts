/*
 * Poses real creatures at chosen moments and measures how low the vertices of their limbs come.
 * Each case sets the pose state, runs one update and takes the lowest world height among vertices
 * whose first bone matches the pattern.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from './creature';
import type { PoseState } from './def';

/** Moments at which a body leans so far that its limbs would lie half a metre deep. */
const LEANING: readonly (readonly [id: string, limbs: RegExp, moment: Partial<PoseState>])[] = [
  ['isikYem', /^(kuyruk|arka|cene)/, { atk: 0.5, atkKind: 1 }],
  ['isikYem', /^(kuyruk|arka|cene)/, { atk: 0.6, atkKind: 1 }],
  ['buzdisiMors', /uzgec/, { atk: 0.55 }],
  ['buzdisiMors', /uzgec/, { walk: 1, phase: 0 }],
  ['buzdisiMors', /uzgec/, { walk: 1, phase: 4.2 }],
];

it('lays the limbs of a leaning body on the ground, not into it', () => {
  const corner = new Vector3();
  for (const [id, limbs, moment] of LEANING) {
    const creature = createCreature(id, { phase: 3 });
    // Set before `update(0)`, which then applies the pose without letting time pass.
    Object.assign(creature.state, moment);
    creature.update(0);
    creature.object.updateMatrixWorld(true);
    const { geometry, skeleton } = creature.body;
    const boneOf = geometry.getAttribute('skinIndex');
    let lowest = Number.POSITIVE_INFINITY;
    for (let i = 0; i < boneOf.count; i++) {
      if (!limbs.test(skeleton.bones[boneOf.getX(i)]?.name ?? '')) continue;
      lowest = Math.min(lowest, creature.body.getVertexPosition(i, corner).applyMatrix4(creature.body.matrixWorld).y);
    }
    expect(lowest, `${id} ${JSON.stringify(moment)}`).toBeGreaterThan(-0.13);
    // Also catches limbs held too high, and a pattern that matches no bone, since `lowest` then
    // stays infinite.
    expect(lowest, `${id} ${JSON.stringify(moment)}`).toBeLessThan(0.1);
    creature.dispose();
  }
});

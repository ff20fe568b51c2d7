/*
 * Drives built creatures to chosen attack moments by writing their state, refreshing with
 * update(0) and reading the resulting bones.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from '../creature';

it('keeps the hind feet of a rearing mammoth on the ground', () => {
  const mammoth = createCreature('buzulMamutu', { phase: 0 });
  const sole = new Vector3();
  for (const atk of [0.3, 0.5, 0.6]) {
    Object.assign(mammoth.state, { atk, atkKind: 1 });
    mammoth.update(0);
    mammoth.object.updateMatrixWorld(true);
    for (const shin of [mammoth.bones.arkaSolAlt, mammoth.bones.arkaSagAlt]) {
      // The hock stands 1.05 above it.
      shin?.localToWorld(sole.set(0, -1.05, 0));
      expect(sole.y, `at ${atk}`).toBeCloseTo(0);
    }
  }
  mammoth.dispose();
});

it('shows the frost of a fox only while it spins, and leaves it facing as before', () => {
  const fox = createCreature('buzTilkisi');
  const sizes = [
    [0, 0],
    [0.5, 0],
    [0.3, 1],
    [0.5, 1],
    [0.8, 1],
  ].map(([atk, atkKind]) => {
    Object.assign(fox.state, { atk, atkKind });
    fox.update(0);
    // A missing bone yields -1, which fails the comparison below instead of passing as hidden.
    return Math.round(fox.bones.ayaz?.scale.x ?? -1);
  });
  expect(sizes).toEqual([0, 0, 0, 1, 0]);
  Object.assign(fox.state, { atk: 0.9999999, atkKind: 1 });
  fox.update(0);
  // The cosine is 1 after whole turns in either direction, so the spin may end on a multiple of a
  // full circle.
  expect(Math.cos(fox.bones.kok?.rotation.y ?? 1)).toBeCloseTo(1);
  fox.dispose();
});

/*
 * Poses a creature at one moment of an attack and checks how high the lowest vertex of the chosen
 * bones lies, so that feet and fists meet the ground when they should.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from '../creature';

const point = new Vector3();

/** The lowest point of what hangs on these bones, at a moment of an attack. */
function lowest(id: string, atkKind: number, atk: number, names: readonly string[]): number {
  const creature = createCreature(id, { phase: 0 });
  Object.assign(creature.state, { atk, atkKind });
  creature.update(0);
  // The skinned vertices are worked out from the world matrices of the bones, which must be
  // brought up to date first.
  creature.object.updateMatrixWorld(true);
  const { body, def } = creature;
  // A vertex names its bone by number, which is the bone's row in the definition.
  const rows = new Set(def.bones.flatMap(([name], row) => (names.includes(name) ? [row] : [])));
  const bones = body.geometry.getAttribute('skinIndex');
  let low = Number.POSITIVE_INFINITY;
  for (let i = 0; i < bones.count; i++) {
    if (rows.has(bones.getX(i))) low = Math.min(low, body.getVertexPosition(i, point).y);
  }
  creature.dispose();
  return low;
}

it.each([
  ['the stag rears on planted hind hooves', 'uluGeyik', 0, 0.5, ['arkaSolAlt', 'arkaSagAlt'], 0],
  ['its fore hooves are in the air by then', 'uluGeyik', 0, 0.5, ['onSolAlt', 'onSagAlt'], 1.6],
  ['both fists of the golem meet the ground with the blow', 'yosunGolemi', 0, 0.6, ['onKolSol', 'onKolSag'], 0],
  ['its feet stay on the ground while its hips sink', 'yosunGolemi', 0, 0.64, ['bacakSolAlt', 'bacakSagAlt'], 0],
  ['the toad lands when its leap strikes', 'golKurbagasi', 1, 0.64, ['arkaSolAlt', 'arkaSagAlt'], 0],
] as const)('%s', (_, id, kind, atk, bones, height) => {
  // Works both ways: sinking in fails just as hovering does, and so does Infinity when no vertex
  // matches.
  expect(Math.abs(lowest(id, kind, atk, bones) - height)).toBeLessThan(0.2);
});

/*
 * Checks the poses of other volcano creatures by setting a state, updating with no time passing
 * and reading bone scales or world positions. One test covers lava that shows only around its
 * burst, the other legs that must hold still while the body moves.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { type Creature, createCreature } from '../creature';
import type { PoseState } from '../def';

/**
 * Resets the listed fields before applying the moment, so one case cannot leak into the next on
 * the same creature.
 */
function pose(creature: Creature, moment: Partial<PoseState>): void {
  Object.assign(creature.state, { walk: 0, atk: 0, atkKind: 0, hit: 0, dead: 0, alert: 0 }, moment);
  creature.update(0);
  creature.object.updateMatrixWorld(true);
}

it.each([
  ['lavSemenderi', 'tukuruk', 0.6],
  ['magmaDevi', 'patlama', 0.65],
  ['volkanKaplumbagasi', 'halka', 0.7],
])('%s shows its lava (%s) in its second attack only', (id, bone, burst) => {
  const creature = createCreature(id);
  const size = (moment: Partial<PoseState>): number | undefined => {
    pose(creature, moment);
    return creature.bones[bone]?.scale.y;
  };
  expect(size({ atk: burst, atkKind: 1 })).toBeGreaterThan(0.5);
  // At rest, at the same progress of the first attack, before and after the burst, and in death.
  for (const hidden of [{}, { atk: burst }, { atk: 0.2, atkKind: 1 }, { atk: 0.95, atkKind: 1 }, { dead: 1 }]) {
    expect(size(hidden), JSON.stringify(hidden)).toBeLessThan(0.01);
  }
  creature.dispose();
});

it('keeps the legs of the fireback planted while its shell shakes, sinks and leans', () => {
  const creature = createCreature('volkanKaplumbagasi');
  const knees = ['onSolAlt', 'onSagAlt', 'arkaSolAlt', 'arkaSagAlt'];
  const places = (): Vector3[] =>
    knees.map((name) => creature.bones[name]?.getWorldPosition(new Vector3()) ?? new Vector3());
  pose(creature, {});
  const rest = places();
  // Distance of each knee from its place in the rest pose, in the order of knees.
  const moved = (): number[] => places().map((place, i) => place.distanceTo(rest[i] as Vector3));
  for (const moment of [{ atk: 0.5, atkKind: 1 }, { dead: 1 }]) {
    pose(creature, moment);
    expect(Math.max(...moved()), JSON.stringify(moment)).toBeLessThan(0.05);
  }
  pose(creature, { atk: 0.5 });
  // The first attack is meant to lift the front left leg, so only the back pair has to stay put;
  // the front right is skipped.
  const [left, , backLeft, backRight] = moved() as [number, number, number, number];
  expect(left).toBeGreaterThan(0.4);
  expect(Math.max(backLeft, backRight)).toBeLessThan(0.05);
  creature.dispose();
});

/*
 * Poses each listed creature at rest, in two walking moments and in both attack kinds, and checks
 * that its lowest foot vertex stays within 2.5% of its height from y = 0.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from '../creature';
import type { PoseState } from '../def';

const MOMENTS: readonly Partial<PoseState>[] = [
  {},
  { walk: 1, phase: 0.8 },
  { walk: 1, phase: 3.1 },
  { atk: 0.6, atkKind: 0 },
  { atk: 0.8, atkKind: 1 },
];

it.each(['ayazMuhafizi', 'kiragiGargoyli', 'ayazDevi', 'kiragiEjderi', 'satoBekcisi'])(
  '%s stands on the ground whatever its legs do',
  (id) => {
    const creature = createCreature(id);
    const { body, def, state } = creature;
    const bone = body.geometry.getAttribute('skinIndex');
    const feet = new Set(def.bones.flatMap(([name], row) => (/ayak/i.test(name) ? [row] : [])));
    // Only the first bone index of a vertex is read, so a vertex counts as foot when that slot
    // names a foot bone.
    const corners = Array.from({ length: bone.count }, (_, i) => i).filter((i) => feet.has(bone.getX(i)));
    const point = new Vector3();
    for (const moment of MOMENTS) {
      // Fields missing here, such as `phase`, keep their value from the moment before.
      Object.assign(state, { t: 0, walk: 0, atk: 0, alert: 0 }, moment);
      creature.update(0);
      creature.object.updateMatrixWorld(true);
      const lowest = Math.min(...corners.map((i) => body.getVertexPosition(i, point).y));
      expect(Math.abs(lowest) / def.height, JSON.stringify(moment)).toBeLessThan(0.025);
    }
    creature.dispose();
  },
);

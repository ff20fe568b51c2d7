/*
 * Poses the creature at rest, alert and at moments of both attacks, and checks in world space that
 * the staff's foot keeps to one spot on the ground. It then checks that the lower end of the flood
 * reaches height zero.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { createCreature } from '../creature';
import { STAFF_X, STAFF_Z } from './motherbody';

const MOMENTS = [
  { atk: 0 },
  { alert: 1 },
  { atk: 0.52, atkKind: 0 },
  { atk: 0.66, atkKind: 0 },
  { atk: 0.45, atkKind: 1 },
  { atk: 0.7, atkKind: 1 },
];

it('keeps the foot of her staff planted, and pours the flood down to the ground', () => {
  const mother = createCreature('selaleDevi', { phase: 3 });
  const { asa, sel } = mother.bones;
  for (const moment of MOMENTS) {
    Object.assign(mother.state, { atk: 0, atkKind: 0, alert: 0, walk: 0 }, moment);
    mother.update(0);
    mother.object.updateMatrixWorld(true);
    // The staff's foot lies below its grip, which is where its bone is.
    const foot = new Vector3(0, -1.9, 0).applyMatrix4(asa?.matrixWorld ?? mother.object.matrix);
    expect([foot.x, foot.y, foot.z]).toEqual([STAFF_X, 0, STAFF_Z].map((v) => expect.closeTo(v, 4)));
  }
  // Uses the pose left by the last moment, atk 0.7 of kind 1, when the water curve is at its full
  // 1.
  const splash = new Vector3(0, -4.2, 0).applyMatrix4(sel?.matrixWorld ?? mother.object.matrix);
  expect(splash.y).toBeCloseTo(0);
  mother.dispose();
});

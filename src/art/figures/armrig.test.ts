/*
 * Builds heroes with rigged arms, poses body and weapon together, and measures whether the
 * vertices around the grip go along with the weapon. `figure` picks the swing or the aim by the
 * class's attack; the test chooses its hand vertices once, at rest, and follows the same ones
 * through the later poses.
 */
import { Mesh, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { buildHeroGeometry } from '../models/heroes/assembly';
import { SWING_REST, swingKind, swingPose } from '../models/heroes/poses';
import { ARM_RIG_CLASSES, addArmMorphs, poseAttackArm, poseSwingArm, STAB_ARM } from './armrig';

const at = new Vector3();

function figure(id: string) {
  const cls = CLASS_BY_ID[id];
  if (!cls) throw new Error(id);
  const geometry = buildHeroGeometry(id, cls.color, cls.body);
  expect(addArmMorphs(geometry, id)).toBe(true);
  // Made after the morphs are added, because a `Mesh` sizes its `morphTargetInfluences` from the
  // geometry when constructed.
  const body = new Mesh(geometry);
  const hold = new Mesh();
  const pose = (t: number): void => {
    if (cls.attack !== 'melee') poseAttackArm(body, hold, cls.weapon, cls.attack, t, t);
    else {
      const swing = (t > 0 && swingPose(swingKind(cls.weapon), t, 1, 0.3, { ...SWING_REST })) || SWING_REST;
      // `poseSwingArm` sets only the weapon's position, so its turn has to be set here.
      hold.rotation.set(0, swing.yaw, swing.roll);
      poseSwingArm(body, hold, swing, swingKind(cls.weapon) === 'stab' ? STAB_ARM : undefined);
    }
  };
  return { body, hold, pose };
}

test.each([...ARM_RIG_CLASSES])('the hand of a %s stays at the grip', (id) => {
  const { body, hold, pose } = figure(id);
  pose(0);
  const { arm } = body.geometry.userData.mc;
  expect(body.morphTargetInfluences?.slice(arm).every((w) => Math.abs(w) < 0.01)).toBe(true);

  const position = body.geometry.getAttribute('position');
  const tuck = body.geometry.morphAttributes.position?.[body.geometry.userData.mc.tuck];
  const rest = hold.position.clone();
  const near = Array.from({ length: position.count }, (_, i) => i).filter((i) => {
    const limb = tuck && (tuck.getX(i) !== 0 || tuck.getY(i) !== 0);
    return limb && at.fromBufferAttribute(position, i).z > 0.25 && at.distanceTo(rest) < 0.2;
  });
  const hand = (): Vector3 => {
    const sum = new Vector3();
    // Reads the morphed position, not the resting one in the attribute.
    for (const i of near) sum.add(body.getVertexPosition(i, at));
    return sum.divideScalar(near.length);
  };
  // The vertices' middle need not lie right at the grip, so its distance at rest is the measure
  // for later poses.
  const apart = hand().distanceTo(rest);
  for (const t of [0.1, 0.3, 0.36, 0.45, 0.7, 1]) {
    pose(t);
    expect(Math.abs(hand().distanceTo(hold.position) - apart)).toBeLessThan(0.12);
  }
});

test('bodies without a rig, or with one already, get none', () => {
  const golem = buildHeroGeometry('golem', 0x888888, 'egg');
  expect(addArmMorphs(golem, 'golem')).toBe(false);
  // `figure` has already added the morphs, so `mc.arm` is set and a second call stops there.
  expect(addArmMorphs(figure('warrior').body.geometry, 'warrior')).toBe(false);
});

/*
 * Turns a machine's record into the angles of its joints. poseMech advances the gait, then lays
 * down body, legs, arms and wings as absolute values, and only afterwards adds what comes on top:
 * the attack, the flinch and the stance for drilling. As each frame starts from absolute values
 * again, the flinch and the stance do not pile up. A machine out of view gets walkOn alone, which
 * keeps its steps in time with its way.
 */
import { Quaternion, Vector3 } from 'three';
import { lerp, smooth } from '../../../core/math';
import { spread } from '../../combat/kit';
import { MECH_HIP_HEIGHT, MECH_TORSO_LIFT, type MechRig, type MechWingRig } from '../../models/mech/rig';
import { attackPose } from './attacks';
import type { MechFleet } from './fleet';
import type { MechRecord } from './record';

/** How a machine holds itself: it walks, kneels, flies, digs and flinches. */

const STRIDE = 0.95;
const FLAP_AXIS = new Vector3(1, 0, 0);
/**
 * Scratch objects, overwritten by each use: what they hold is good only until the next helper
 * runs.
 */
const turn = new Quaternion();
const down = new Vector3();
const DOWN = new Vector3(0, -1, 0);

/** The gait's phase grows with the way walked, seen or not. */
export function walkOn(mech: MechRecord, way: number): void {
  // Half a cycle, one step, takes 0.95 of way at scale 1 and more for a larger machine.
  if (mech.moving) mech.ph += (way / (STRIDE * mech.sc)) * Math.PI;
}

export function poseMech(fleet: MechFleet, mech: MechRecord, rig: MechRig, way: number, dt: number): void {
  const before = mech.ph;
  walkOn(mech, way);
  mech.st = lerp(mech.st, mech.moving && mech.fly < 0.25 ? 1 : 0, Math.min(1, 6 * dt));
  poseBody(fleet, mech, rig);
  poseLegs(fleet, mech, rig, before);
  poseArms(mech, rig);
  for (const flash of rig.flash) flash.visible = false;
  if (rig.jet) rig.jet.visible = false;
  for (const wing of rig.wings) poseWing(fleet.time, mech, wing);
  bootFlames(mech, rig);
  if (mech.act) attackPose(fleet, mech, rig);
  if (rig.spin) rig.spin.rotation.y = mech.spinA;
  if (mech.hurt > 0) {
    rig.torso.position.x += spread(0.04 * mech.hurt);
    rig.torso.rotation.x += spread(0.03 * mech.hurt);
  }
  if (mech.dr > 0) drillStance(mech, rig);
  if (rig.beacon) rig.beacon.rotation.y = 5 * fleet.time;
  rig.lid.rotation.z = mech.lid;
}

function poseBody({ time }: MechFleet, mech: MechRecord, { hips, torso }: MechRig): void {
  const { st, ph, id } = mech;
  const kneel = smooth(mech.park);
  const idle = st < 0.5;
  const breath = idle && kneel < 0.5 ? 0.012 * Math.sin(2.2 * time + id) : 0;
  // Thanks to the absolute value the hips dip twice in a cycle, once for each step.
  hips.position.set(0, MECH_HIP_HEIGHT - 0.1 * st * Math.abs(Math.sin(ph)) - 0.42 * kneel + breath, 0);
  hips.rotation.set(0.045 * st * Math.sin(ph), 0, 0);
  torso.position.set(0, MECH_TORSO_LIFT, 0);
  const lean = idle ? 0.012 * Math.sin(1.1 * time + id) : 0.03 * st;
  torso.rotation.set(0, 0.07 * st * Math.sin(ph), -0.16 * kneel + lean);
}

function poseLegs(fleet: MechFleet, mech: MechRecord, { legs }: MechRig, before: number): void {
  const { st, ph, moving } = mech;
  const kneel = smooth(mech.park);
  const air = smooth(mech.fly);
  const t = 1.9 * fleet.time;
  legs.forEach(({ hip, knee, foot }, n) => {
    const phase = ph + n * Math.PI;
    const swing = lerp(0.44 * st * Math.sin(phase) + 0.38 * kneel, 0.24 + 0.06 * Math.sin(t + 1.7 * n), air);
    const bend = lerp(
      -0.8 * st * Math.max(0, Math.cos(phase)) - 0.85 * kneel,
      -0.52 - 0.08 * Math.sin(t + 1.7 * n + 0.8),
      air,
    );
    hip.rotation.z = swing;
    knee.rotation.z = bend;
    // Cancels hip and knee, so the sole stays nearly level whatever the leg does.
    foot.rotation.z = -(swing + bend) - 0.04 * st * Math.cos(phase);
    // Counts the cycles of this foot; the number changes when its phase passes a quarter turn,
    // where the swing is farthest out. Going from 1.5 to 1.6, the first leg's count rises from -1
    // to 0 and dust flies.
    const steps = (p: number) => Math.floor((p + n * Math.PI - Math.PI / 2) / (2 * Math.PI));
    if (st <= 0.4 || !moving || steps(ph) === steps(before) || fleet.host.low()) return;
    if (!fleet.host.near(mech.x, mech.z)) return;
    const at = foot.getWorldPosition(down);
    fleet.puffs.dust(at.x, at.z, 0.45 * mech.sc, 3);
  });
}

function poseArms(mech: MechRecord, { arms }: MechRig): void {
  const kneel = smooth(mech.park);
  const air = smooth(mech.fly);
  arms.forEach(({ sh, fore }, i) => {
    const side = i === 0 ? -1 : 1;
    const rest = mech.k === 'brawler' && i === 0 ? 0.62 : 0.32;
    const swing = -0.28 * side * mech.st * Math.sin(mech.ph) + 0.25 * kneel;
    sh.rotation.set(-0.2 * side * air, 0, lerp(swing, -0.42, air));
    fore.rotation.set(0, 0, lerp(rest + 0.3 * kneel, 0.28, air));
  });
}

/** Bent over the rock, trembling while the bit turns. */
function drillStance(mech: MechRecord, { hips, torso, legs, arms }: MechRig): void {
  const n = smooth(mech.dr);
  hips.position.y -= 0.18 * n;
  torso.rotation.z -= 0.17 * n;
  for (const { hip, knee, foot } of legs) {
    hip.rotation.z += 0.3 * n;
    knee.rotation.z -= 0.55 * n;
    // Hip and knee have just changed, so the sole has to be levelled again.
    foot.rotation.z = -(hip.rotation.z + knee.rotation.z);
  }
  for (const { sh, fore } of arms) {
    sh.rotation.z = lerp(sh.rotation.z, 0.8, n);
    fore.rotation.z = lerp(fore.rotation.z, 0.5, n);
  }
  // Trembles only when fully bent; the fleet clamps dr to 1, so that value is really reached.
  if (mech.dr < 1) return;
  torso.position.x += spread(0.0225);
  torso.position.y += spread(0.0175);
  torso.position.z += spread(0.015);
  torso.rotation.x += spread(0.015);
  torso.rotation.z += spread(0.01);
  hips.position.y += spread(0.01);
}

// Wings

function poseWing(time: number, { fly, wing }: MechRecord, { root, outer, s, fold, open }: MechWingRig): void {
  const air = smooth(fly);
  const unfold = smooth(Math.min(1, wing / 0.6));
  // Overlaps the unfolding: at a wing of 0.5 the root is well on its way while the outer part has
  // barely begun. The name hides the imported spread inside this function.
  const spread = smooth(Math.max(0, (wing - 0.45) / 0.55));
  const flutter = unfold > 0.3 && spread < 1 ? 0.1 * Math.sin(16 * time) * (1 - spread) : 0;
  root.quaternion.slerpQuaternions(fold, open, unfold);
  turn.setFromAxisAngle(FLAP_AXIS, -s * (0.15 * Math.sin(4.6 * time) * air + flutter));
  root.quaternion.multiply(turn);
  outer.rotation.x = s * (Math.PI - 0.12) * (1 - spread) - 0.1 * s * Math.sin(4.6 * time - 0.7) * air;
}

function bootFlames(mech: MechRecord, { soles }: MechRig): void {
  const { fly, flyOn, wing, face, glide } = mech;
  // The flames light once the wings are open far enough to rise, and last until it has all but
  // landed.
  const burns = fly > 0.005 || (flyOn && wing > 0.6);
  const tilt = 0.35 * glide * smooth(fly);
  for (const { foot, fire } of soles) {
    fire.visible = burns;
    if (!burns) continue;
    down.set(-Math.cos(face) * tilt, -1, Math.sin(face) * tilt).normalize();
    // The flame's turn is set relative to the foot, so the wished direction, given in world space,
    // is brought into the foot's own.
    foot.getWorldQuaternion(turn).invert();
    fire.quaternion.setFromUnitVectors(DOWN, down.applyQuaternion(turn));
    const climb = flyOn && fly < 1 ? 1.45 : 1;
    const long = (0.85 + 0.5 * Math.random()) * climb * Math.min(1, 0.35 + 3 * fly);
    const wide = 0.8 + 0.35 * Math.random();
    fire.scale.set(wide, 1.6 * long, wide);
  }
}

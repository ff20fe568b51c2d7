/*
 * Moves a machine's drill and lamps while it works underground. `drillStep` creates the drill when
 * `dr` first rises above zero, then guides its tip from under the hull to the rock at `dgL` as
 * `dr` goes to 1. `lampStep` does the same kind of late creation for the lamps and points them at
 * the rock. The module's vectors carry values between steps: `sparks` reads the `tip` that
 * `drillStep` has just set.
 */
import { Quaternion, Vector3 } from 'three';
import { smooth } from '../../../core/math';
import type { MechRig } from '../../models/mech/rig';
import { MechLamps } from '../minelamp';
import { DrillRig } from './drillrig';
import type { MechFleet } from './fleet';
import type { MechRecord } from './record';

/** A machine below ground: its drill in the rock, and its lamps. */

/** Under the front of the hull. */
const MOUNT = [0.84, 0.12, 0] as const;
const ORE = 0xffc060;

const mount = new Vector3();
const tip = new Vector3();
const facing = new Vector3();
const beam = new Vector3();
const turn = new Quaternion();
const UP = new Vector3(0, 1, 0);

/**
 * Both fields become null, so the next step that needs a drill or lamps builds new ones.
 */
export function dropDigging(mech: MechRecord): void {
  mech.drill?.dispose();
  mech.lamp?.dispose();
  mech.drill = mech.lamp = null;
}

export function hideDrill({ drill }: MechRecord): void {
  if (drill) drill.group.visible = false;
}

export function drillStep(fleet: MechFleet, mech: MechRecord, { torso }: MechRig, dt: number): void {
  if (mech.dr <= 0) {
    hideDrill(mech);
    return;
  }
  const { host, time } = fleet;
  const { sc, dr, face } = mech;
  if (!mech.drill) {
    mech.drill = new DrillRig(host.mat, host.shadow());
    host.scene.add(mech.drill.group);
  }
  // Full extension alone counts as drilling: below 1 the drill moves without glow or sparks.
  const works = dr === 1;
  torso.localToWorld(mount.set(...MOUNT));
  facing.set(Math.cos(face), 0, -Math.sin(face));
  // It comes down from under the hull into the rock.
  tip.copy(mount).addScaledVector(facing, 0.45 * sc);
  tip.y -= 0.85 * sc;
  // Here `beam` merely holds the goal of the tip, drawn back a little from the rock toward the
  // machine.
  beam.copy(mech.dgL).addScaledVector(facing, -0.05 * sc);
  tip.lerp(beam, smooth(dr));
  // The angle adds up over time, so a change of speed never makes the bit jump. Half extended it
  // turns at 7, in the rock at 34.
  mech.drS += dt * (works ? 34 : 14 * dr);
  mech.drill.group.visible = true;
  mech.drill.place(mount, tip, facing, sc);
  mech.drill.work(mech.drS, works ? 1 : 0, time);
  if (works && host.near(mech.x, mech.z)) sparks(fleet, mech, mech.drill, dt);
}

function sparks({ host, puffs }: MechFleet, mech: MechRecord, drill: DrillRig, dt: number): void {
  mech.drT -= dt;
  if (mech.drT > 0) return;
  const low = host.low();
  mech.drT = low ? 0.12 : 0.05;
  const { x, y, z } = tip;
  puffs.sparks(x, y + 0.08, z, low ? 2 : 5, 4.2, mech.dg?.color ?? ORE, 0.13);
  if (Math.random() < 0.6) puffs.sparks(x, y + 0.08, z, 3, 3, 0xffd890, 0.1);
  if (Math.random() < 0.3) puffs.dust(x, z, 0.6, 1, 0x5a4c3e);
  if (Math.random() < 0.2) host.fx.burst(x, z, 0x5e5048, 2, 2.6, 0.1, y);
  if (Math.random() < 0.22) puffs.exhaust(...drill.exhaust().toArray(), 0.8);
  host.sfx('mechDrill');
}

export function lampStep(fleet: MechFleet, mech: MechRecord, rig: MechRig, riding: boolean): void {
  if (!mech.deep || !(riding || mech.ride > 0)) {
    if (mech.lamp) mech.lamp.visible = false;
    return;
  }
  const { host, time } = fleet;
  if (!mech.lamp) {
    mech.lamp = new MechLamps(host.mat, host.glow);
    rig.torso.add(mech.lamp.lamps);
    rig.root.add(mech.lamp.light.pool);
  }
  mech.lamp.visible = true;
  mech.lamp.light.beam.getWorldPosition(beam);
  const { x, y, z } = mech.dgL;
  // Distance along the ground and height above the machine's base; null while the drill is less
  // than half out.
  const target = mech.dr > 0.5 ? ([Math.hypot(x - beam.x, z - beam.z), y - mech.y0] as const) : null;
  mech.lamp.aim(beam.y - mech.y0, mech.sc, target, time, mech.id);
  if (mech.alt > 0) layPool(mech, rig, mech.lamp);
}

/** In the air the machine hangs above the ground and tilts; its light lies flat on the ground all the same. */
function layPool({ x, y0, z, face, sc }: MechRecord, { root }: MechRig, { light: { pool } }: MechLamps): void {
  // Read before the next line overwrites it. It is a length in the rig's space, so the size turns
  // it into world units.
  const away = pool.position.x * sc;
  root.worldToLocal(pool.position.set(x + Math.cos(face) * away, y0 + 0.035, z - Math.sin(face) * away));
  // Undoing the root's rotation first cancels the tilt and leaves a plain turn about the vertical.
  pool.quaternion.copy(root.quaternion).invert().multiply(turn.setFromAxisAngle(UP, face));
}

/*
 * Assembles a still figure of one hero class from a body mesh and a weapon mesh, both drawn with
 * one material that is created once and then shared. The class row selects the body, colour,
 * weapon and attack. The pose name then bends the body, or fills a swing record that places the
 * weapon.
 */
import { Color, Group, type Material, Mesh, Vector3 } from 'three';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { heroMaterial, setHeroLook } from '../herolook';
import { buildHeroGeometry } from './assembly';
import {
  encodeStride,
  handHeight,
  SWING_REST,
  sitPose,
  swingDuration,
  swingKind,
  swingPose,
  swingWindup,
  tuckPose,
  walkPose,
  weaponReach,
} from './poses';
import { weaponGeometry } from './weapons';

/** One hero as the views put it together, for looking at bodies and weapons in every pose. */

const SUN = new Vector3(-0.45, 0.75, 0.5).normalize();
let material: Material | null = null;

function look(): Material {
  setHeroLook(new Color(0xfff1dc), new Color(0x8f866f), 1, SUN.y, SUN);
  material ??= heroMaterial();
  return material;
}

/** Pose: stand, walk, back (the other step), wind, hit, sit or tuck. */
export function heroFigureModel(classId: string, pose = 'stand', lash = false, skin?: string): Group {
  const row = CLASS_BY_ID[classId];
  if (!row) throw new Error(`there is no class ${classId}`);
  const body = new Mesh(buildHeroGeometry(classId, row.color, row.body, lash, skin), look());
  const weapon = new Mesh(weaponGeometry(row.weapon), look());
  weapon.scale.setScalar(weaponReach(row.weapon, row.attack));

  const melee = row.attack === 'melee';
  // A copy, because swingPose writes its result into this object and the rest pose is shared.
  const swing = { ...SWING_REST };
  if (!melee) swing.yaw = swing.roll = 0;
  if (pose === 'walk' || pose === 'back') {
    // The two phases lie 3.1 apart, almost half a turn, so the legs trade places.
    walkPose(body, pose === 'walk' ? 1.1 : 4.2, 1);
    encodeStride(body, 1, true);
  }
  // Other attacks ignore wind and hit and stay standing.
  if (melee && (pose === 'wind' || pose === 'hit')) {
    const duration = swingDuration(row.cd, 1);
    const windup = swingWindup(duration);
    swingPose(swingKind(row.weapon), pose === 'wind' ? windup : windup + 0.071, duration, windup, swing);
  }
  if (pose === 'sit') sitPose(body, 1);
  if (pose === 'tuck') tuckPose(body, 1);
  weapon.position.set(0.25 + swing.off, handHeight(row.body), 0.45);
  weapon.rotation.set(0, swing.yaw, swing.roll);
  return new Group().add(body, weapon);
}

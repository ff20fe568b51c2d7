import { type Bone, Matrix4, type Object3D, Quaternion, Vector3 } from 'three';
import type { Point3 } from '../../../art/models/kit';

/** Where bones stand above the ground, and limbs that must not sink into it. */

const place = new Matrix4();
const joint = new Vector3();
const tip = new Vector3();
const flat = new Vector3();
const around = new Quaternion();
const size = new Vector3();
const lift = new Quaternion();

/** Where a bone stands in the model at this moment of the pose; the next call writes into the same matrix. */
export function chainMatrix(bone: Object3D, root: Object3D): Matrix4 {
  place.identity();
  for (let each: Object3D | null = bone; each; each = each.parent) {
    each.updateMatrix();
    place.premultiply(each.matrix);
    if (each === root) break;
  }
  return place;
}

/** Bends a limb up at its joint until its end, given from there, lies on the ground instead of in it. */
export function keepOut(bone: Bone, root: Bone, end: Point3): void {
  if (!bone.parent) return;
  tip.set(...end).applyMatrix4(chainMatrix(bone, root));
  if (tip.y >= 0) return;
  joint.copy(bone.position).applyMatrix4(chainMatrix(bone.parent, root));
  place.decompose(flat, around, size);
  tip.sub(joint);
  const long = tip.length();
  const up = Math.min(long, -joint.y);
  const wide = Math.sqrt(long * long - up * up) / Math.max(0.001, Math.hypot(tip.x, tip.z));
  flat.set(tip.x * wide, up, tip.z * wide);
  lift.setFromUnitVectors(tip.normalize(), flat.normalize());
  bone.quaternion.premultiply(around).premultiply(lift).premultiply(around.invert());
}

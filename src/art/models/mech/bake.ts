import { type BufferGeometry, Matrix4, MeshBasicMaterial, Vector3 } from 'three';
import type { Point3 } from '../kit';
import type { MechKind } from './colors';
import { disposeMechRig, MechUnitModel, mechScale } from './rig';

/** A machine that stands still: one pose as plain geometry, for crowds and statues. */

interface BakeOptions {
  /** Of the hatch; 0 is closed. */
  readonly lid?: number;
  /** Of both shoulders. */
  readonly arms?: readonly [left: number, right: number];
  /** An arm to leave off and to give apart. */
  readonly noArm?: 0 | 1;
}

interface BakedMech {
  readonly body: BufferGeometry[];
  /** In the frame of its own shoulder. */
  readonly arm: BufferGeometry[];
  readonly muz: readonly Point3[];
}

/** The caller owns what he gets. */
export function bakeMechUnit(kind: MechKind, mark: number, { lid = 0, arms, noArm }: BakeOptions = {}): BakedMech {
  const plain = new MeshBasicMaterial();
  const rig = MechUnitModel(kind, mark, plain, plain, false);
  rig.lid.rotation.z = lid;
  arms?.forEach((turn, i) => {
    const arm = rig.arms[i];
    if (arm) arm.sh.rotation.z = turn;
  });
  rig.root.updateMatrixWorld(true);
  const muz = rig.arms.map(({ muzzle }) => muzzle.getWorldPosition(new Vector3()).toArray() as Point3);
  const loose = noArm === undefined ? undefined : rig.arms[noArm]?.sh;
  const home = loose && new Matrix4().copy(loose.matrixWorld).invert();
  const off = new Set<unknown>();
  loose?.traverse((part) => off.add(part));
  const body: BufferGeometry[] = [];
  const arm: BufferGeometry[] = [];
  const s = mechScale(mark);
  for (const mesh of rig.meshes) {
    const shape = mesh.geometry.clone();
    if (home && off.has(mesh)) {
      shape.applyMatrix4(new Matrix4().multiplyMatrices(home, mesh.matrixWorld)).scale(s, s, s);
      arm.push(shape);
    } else body.push(shape.applyMatrix4(mesh.matrixWorld));
  }
  disposeMechRig(rig);
  plain.dispose();
  return { body, arm, muz };
}

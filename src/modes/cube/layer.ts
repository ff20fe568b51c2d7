import { Color, Euler, type InstancedMesh, Matrix4, Quaternion, Vector3 } from 'three';
import { commit } from './viewkit';

/** Writes the boxes of a mesh one after the other, and stops when it is full. */

const matrix = new Matrix4();
const place = new Vector3();
const size = new Vector3();
const turned = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const tone = new Color();

export class Layer {
  private n = 0;

  constructor(private readonly mesh: InstancedMesh) {}

  /** Boxes that still fit. */
  get room(): number {
    return this.mesh.instanceMatrix.count - this.n;
  }

  /** Turned about the vertical, then rolled about its own x and pitched about its own z. */
  box(
    x: number,
    y: number,
    z: number,
    [sx, sy, sz]: readonly [number, number, number],
    color: number,
    turn = 0,
    roll = 0,
    pitch = 0,
  ): void {
    if (this.room <= 0) return;
    turned.setFromEuler(euler.set(roll, turn, pitch));
    this.mesh.setMatrixAt(this.n, matrix.compose(place.set(x, y, z), turned, size.set(sx, sy, sz)));
    this.mesh.setColorAt(this.n++, tone.setHex(color));
  }

  done(): void {
    commit(this.mesh, this.n);
  }
}

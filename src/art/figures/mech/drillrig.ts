/*
 * Builds the drill from cached shapes and stretches it between two world points. `place` must run
 * before `work` and `exhaust`, since both rely on the position and size it sets. Bit, motor and
 * boom form one device whose origin is the tip; the rod fills the gap up to the mount. The group
 * itself stays unmoved in the scene, so positions given to its parts are world positions.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  Group,
  type Material,
  Matrix4,
  Mesh,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three';
import { TAU } from '../../../core/math';
import { ballAt, boxAt, drumAt } from '../../models/buildings/kit/forms';
import { coloredMesh, conePrim, joinParts, meshCache, RIGHT_ANGLE } from '../../models/kit';
import { MECH } from '../../models/mech/colors';
import { lampPoolTexture } from '../minelamp';

/** The drill that a machine carries under its hull: it reaches out to the rock and turns there. */

const STEEL = 0xc2c8d0;
const EDGE = 0xf0d890;
const PAINT = 0xd8922a;
/** Size of the device on a machine of size 1, and its height from tip to boom. */
const SCALE = 0.74;
/**
 * In units of the device, before scaling. The boom's foot stands at this height.
 */
const LONG = 1.97;
/**
 * Shared by the pipe in the motor's shape and by `exhaust`, so that smoke leaves where the pipe
 * is.
 */
const EXHAUST = new Vector3(0, 1.95, -0.44);

/** Parts at even angles, given as cosine, sine and angle. */
const around = (count: number, part: (cos: number, sin: number, angle: number) => BufferGeometry): BufferGeometry[] =>
  Array.from({ length: count }, (_, i) => {
    const angle = (TAU * i) / count;
    return part(Math.cos(angle), Math.sin(angle), angle);
  });

/** Its tip is the origin. */
const bitShape = (): BufferGeometry =>
  meshCache('drill bit', () => {
    const parts = [
      coloredMesh(conePrim(0.2, 1, 12), STEEL, { y: 0.5, rx: Math.PI }),
      drumAt(0.23, 0.23, 0.1, 14, MECH.frame, 0, 1.02, 0),
    ];
    // Two spirals half a turn apart wind around the cone.
    for (const start of [0, Math.PI]) {
      for (let n = 1; n <= 15; n++) {
        // Runs from 1/16 to 15/16, leaving out the bare tip and the rim. At one half, a tooth sits
        // 0.125 from the axis, after one and a quarter turns.
        const s = n / 16;
        const [angle, r] = [5 * Math.PI * s + start, 0.03 + 0.19 * s];
        const spot = [r * Math.cos(angle), s, r * Math.sin(angle)] as const;
        parts.push(boxAt(0.05, 0.035, 0.07 + 0.11 * s, n % 4 ? STEEL : EDGE, ...spot, { ry: -angle, rx: 0.55 }));
      }
    }
    return joinParts(parts);
  });

/**
 * The pieces sit above the bit, on the same axis. The lamp on the +x side faces forward, because
 * `place` lays that axis toward where the machine looks.
 */
const motorShape = (): BufferGeometry =>
  meshCache('drill motor', () =>
    joinParts([
      drumAt(0.3, 0.26, 0.2, 14, MECH.frame, 0, 1.14, 0),
      drumAt(0.35, 0.35, 0.56, 14, PAINT, 0, 1.5, 0),
      drumAt(0.3, 0.35, 0.14, 14, MECH.frame, 0, 1.83, 0),
      drumAt(0.2, 0.26, 0.08, 12, MECH.brass, 0, 1.93, 0),
      ...[1.28, 1.4, 1.52].map((y) => drumAt(0.39, 0.39, 0.045, 16, MECH.dark, 0, y, 0)),
      ...around(10, (x, z, angle) => boxAt(0.1, 0.16, 0.03, MECH.frame, 0.37 * x, 1.71, 0.37 * z, { ry: -angle })),
      ...around(6, (x, z) => ballAt(0.035, MECH.brass, 0.31 * x, 1.24, 0.31 * z)),
      drumAt(0.06, 0.06, 0.5, 8, MECH.dark, EXHAUST.x, 1.65, EXHAUST.z),
      drumAt(0.085, 0.06, 0.05, 8, MECH.frame, EXHAUST.x, 1.9, EXHAUST.z),
      drumAt(0.11, 0.11, 0.06, 12, MECH.brass, 0.37, 1.5, 0, { rz: RIGHT_ANGLE }),
      drumAt(0.085, 0.085, 0.07, 12, 0xf4f0e0, 0.375, 1.5, 0, { rz: RIGHT_ANGLE }),
    ]),
  );

/** One unit high, from its foot. */
const boomShape = (): BufferGeometry =>
  meshCache('drill boom', () =>
    joinParts([drumAt(0.15, 0.17, 1, 12, PAINT, 0, 0.5, 0), drumAt(0.19, 0.19, 0.1, 12, MECH.frame, 0, 0.95, 0)]),
  );
/**
 * One unit high from its foot, so that its vertical scale is directly its length.
 */
const rodShape = (): BufferGeometry => meshCache('drill rod', () => drumAt(0.09, 0.09, 1, 10, STEEL, 0, 0.5, 0));
const mountShape = (): BufferGeometry =>
  meshCache('drill mount', () =>
    joinParts([
      ballAt(0.2, MECH.frame, 0, 0, 0),
      drumAt(0.13, 0.13, 0.5, 12, MECH.brass, 0, 0, 0, { rx: RIGHT_ANGLE }),
    ]),
  );

/**
 * Working values for `place` and `exhaust`, shared by the drills of all machines and meaningless
 * between calls.
 */
const up = new Vector3();
const ahead = new Vector3();
const side = new Vector3();
const spot = new Vector3();
const basis = new Matrix4();

/**
 * One drill with its own meshes and glow. Geometries come from the cache and the main material
 * from the caller.
 */
export class DrillRig {
  readonly group = new Group();
  private readonly device = new Group();
  private readonly bit: Mesh;
  private readonly boom: Mesh;
  private readonly rod: Mesh;
  private readonly mount: Mesh;
  /** Of the machine. */
  private size = 1;
  /** Where steel meets rock it glows. */
  private readonly glow = new Sprite(
    new SpriteMaterial({ map: lampPoolTexture(), color: 0xffb050, blending: AdditiveBlending, depthWrite: false }),
  );

  constructor(material: Material, castShadow: boolean) {
    const part = (geometry: BufferGeometry): Mesh => {
      const mesh = new Mesh(geometry, material);
      mesh.castShadow = castShadow;
      mesh.userData.noBatch = true;
      return mesh;
    };
    this.bit = part(bitShape());
    this.boom = part(boomShape());
    this.rod = part(rodShape());
    this.mount = part(mountShape());
    this.glow.renderOrder = 3;
    this.boom.position.y = LONG;
    // The bit is a mesh of its own because it spins while the motor stands still.
    this.device.add(this.bit, part(motorShape()), this.boom);
    // The rod and mount stay outside the device, as each is given its own length or place.
    this.group.add(this.device, this.rod, this.mount, this.glow);
  }

  /** From the mount under the hull to the tip in the rock, turned to where the machine looks. */
  place(mount: Vector3, tip: Vector3, facing: Vector3, size: number): void {
    this.size = size;
    const s = SCALE * size;
    const { device, boom, rod } = this;
    up.subVectors(mount, tip);
    const long = up.length();
    // When mount and tip coincide, dividing by 1 avoids a division by zero.
    up.divideScalar(long || 1);
    // Removes the part of the view direction that runs along the drill. What is left is at right
    // angles to it, as the rotation matrix needs.
    ahead.copy(facing).addScaledVector(up, -facing.dot(up));
    // If the drill points exactly where the machine looks, nothing is left, and a fixed axis
    // stands in.
    if (ahead.lengthSq() < 1e-6) ahead.set(1, 0, 0);
    ahead.normalize();
    basis.makeBasis(ahead, up, side.crossVectors(ahead, up));
    device.quaternion.setFromRotationMatrix(basis);
    device.position.copy(tip);
    device.scale.setScalar(s);

    // The boom takes 55% of the free length and the rod the rest. At size 1 and distance 3, the
    // boom becomes 1.08 long, its top lies at 2.26, and the rod covers the last 0.74.
    const reach = Math.max(0.05, (long / s - LONG - 0.12) * 0.55);
    boom.scale.y = reach;
    const top = (LONG + reach) * s;
    rod.position.copy(tip).addScaledVector(up, top);
    rod.quaternion.copy(device.quaternion);
    // The lower limit keeps the rod from collapsing or turning inside out when the mount is very
    // close.
    rod.scale.set(s, Math.max(0.01, long - top), s);
    this.mount.position.copy(mount);
    this.mount.quaternion.copy(device.quaternion);
    this.mount.scale.setScalar(s);
  }

  /** Turns the bit, and lets the rock glow from 0 to 1. */
  work(spin: number, glow: number, time: number): void {
    this.bit.rotation.y = spin;
    this.glow.visible = glow > 0.05;
    if (!this.glow.visible) return;
    // Varies between 0.85 and 1.15 of the glow. At exactly 1 the sprite is 1.52 wide on a machine
    // of size 1.
    const flicker = glow * (0.85 + 0.3 * Math.random());
    this.glow.position.copy(this.tip);
    // Twice its radius, and as much again for the soft edge.
    this.glow.scale.setScalar(4 * (0.22 + 0.16 * flicker) * this.size);
    this.glow.material.opacity = 0.55 * flicker;
    // The hue swings between 0.05 and 0.11, from orange toward yellow.
    this.glow.material.color.setHSL(0.08 + 0.03 * Math.sin(9 * time), 1, 0.6);
  }

  get tip(): Vector3 {
    // This is the live position and not a copy: changing it would move the drill.
    return this.device.position;
  }

  /** Where its smoke comes out, in the world. */
  exhaust(): Vector3 {
    const { position, quaternion, scale } = this.device;
    // Scale, then turn, then shift: another order would misplace the point. The result is a shared
    // vector that the next call overwrites.
    return spot.copy(EXHAUST).multiply(scale).applyQuaternion(quaternion).add(position);
  }

  dispose(): void {
    // Releases just what this drill alone owns. The cached geometries and the caller's material
    // may serve other machines.
    this.group.removeFromParent();
    this.glow.material.dispose();
  }
}

import { type BufferGeometry, Group, type Material, Mesh, Vector3 } from 'three';
import { smooth } from '../../../core/math';
import {
  ballistaFrameGeometry,
  boltGeometry,
  bridgeGeometry,
  catapultArmGeometry,
  catapultFrameGeometry,
  chainGeometry,
  counterweightGeometry,
  DECK_H,
  ramFrameGeometry,
  ramLogGeometry,
  stoneGeometry,
  stringGeometry,
  towerFrameGeometry,
  wheelGeometry,
} from './engineparts';

/** Siege engines with their moving parts. They look along +x; whoever owns one moves its root and calls `step`. */

type EngineRigKind = 'cat' | 'ram' | 'bal' | 'tower';
/** Keeps the geometries that all rigs of an owner share. */
export type RigGeometries = (key: string, build: () => BufferGeometry) => BufferGeometry;

type Place = readonly [x: number, y: number, z: number];

const { PI, sin, cos } = Math;
const REST = 99;

/** Where the arm, the log and the bolt rest, and how far they go. */
const ARM_REST = 0.9;
const ARM_THROWN = -1.75;
const LOG_REST = -0.32;
const BOLT_REST = -0.32;
const CHAIN = 0.48;
const BEAM = 0.98;
const BOW_TIP = { x: 0.2, y: 0.8, z: 0.62 } as const;
/** The bridge lies a little lower than the deck. */
const BRIDGE_DOWN = -0.32;

/** A blow that swings out within `span` seconds. */
const recoil = (t: number, span: number): number => (t < span ? sin((PI * t) / span) * (1 - t / span) : 0);

/** The catapult's arm, `t` seconds after a shot that is followed by the next one after `gap`. */
function armAngle(t: number, gap: number): number {
  const swing = ARM_REST - ARM_THROWN;
  if (t < 0.32) return ARM_REST - swing * (t / 0.32) ** 2;
  if (t < 0.7) {
    const shiver = (t - 0.32) / 0.38;
    return ARM_THROWN + 0.12 * sin(2 * PI * shiver) * (1 - shiver);
  }
  return t < gap - 0.3 ? ARM_THROWN + swing * smooth((t - 0.9) / Math.max(0.3, gap - 1.3)) : ARM_REST;
}

/** The angle of the chains from which the ram hangs. */
function logAngle(t: number): number {
  if (t < 0.12) return LOG_REST + 0.62 * (1 - (1 - t / 0.12) ** 2);
  if (t < 0.55) {
    const back = (t - 0.12) / 0.43;
    return 0.3 * cos((PI / 2) * back) + 0.04 * sin(3 * PI * back);
  }
  return t < 1.5 ? LOG_REST * smooth((t - 0.55) / 0.95) : LOG_REST;
}

/** How far along its groove the ballista's string stands. */
function stringAt(t: number, gap: number): number {
  if (t < 0.08) return BOLT_REST + (0.52 * t) / 0.08;
  if (t < 0.5) {
    const twang = (t - 0.08) / 0.42;
    return 0.2 + 0.03 * sin(4 * PI * twang) * (1 - twang);
  }
  const winding = Math.min(0.9, 0.4 * gap);
  return t < 0.5 + winding ? 0.2 - 0.52 * smooth((t - 0.5) / winding) : BOLT_REST;
}

export class EngRig {
  readonly k: EngineRigKind;
  readonly root = new Group();
  readonly frame = new Group();
  readonly meshes: Mesh[] = [];
  readonly wheels: Mesh[] = [];
  /** Height of its top, for what is shown above it. */
  h = 0;
  wr = 1;
  roll = 0;
  /** Seconds since the last shot, and between the last two. */
  t = REST;
  gap: number;
  last = -1;
  clock = 0;
  /** How far the bridge is down, 0 to 1. */
  br = 0;
  private readonly muz = new Vector3();
  private readonly arm = new Group();
  private readonly cw = new Group();
  private ammo: Mesh | undefined;
  private readonly log = new Group();
  private chains: Mesh[] = [];
  private readonly bolt = new Group();
  private strings: Mesh[] = [];
  private readonly bridge = new Group();

  constructor(
    kind: string,
    private readonly material: Material,
    private readonly geo: RigGeometries,
    readonly cd: number,
  ) {
    this.k = kind === 'cat' || kind === 'ram' || kind === 'bal' ? kind : 'tower';
    this.gap = cd;
    // Tips over along its own length, wherever it looks.
    this.root.rotation.order = 'YXZ';
    this.root.add(this.frame);
    if (this.k === 'cat') this.buildCatapult();
    else if (this.k === 'ram') this.buildRam();
    else if (this.k === 'bal') this.buildBallista();
    else this.buildTower();
    this.step(0, 0, 0);
  }

  private add(to: Group, key: string, build: () => BufferGeometry, [x, y, z]: Place = [0, 0, 0]): Mesh {
    const mesh = new Mesh(this.geo(key, build), this.material);
    mesh.position.set(x, y, z);
    to.add(mesh);
    this.meshes.push(mesh);
    return mesh;
  }

  private hinge(group: Group, to: Group, [x, y, z]: Place): void {
    group.position.set(x, y, z);
    to.add(group);
  }

  private addWheels(radius: number, xs: readonly number[], z: number): void {
    this.wr = radius;
    for (const x of xs) {
      for (const side of [-z, z]) {
        this.wheels.push(this.add(this.root, `wh${radius}`, () => wheelGeometry(radius), [x, radius, side]));
      }
    }
  }

  private buildCatapult(): void {
    this.add(this.frame, 'catF', catapultFrameGeometry);
    this.hinge(this.arm, this.frame, [0, 1.45, 0]);
    this.add(this.arm, 'catA', catapultArmGeometry);
    this.hinge(this.cw, this.arm, [0.42, 0, 0]);
    this.add(this.cw, 'catW', counterweightGeometry);
    this.ammo = this.add(this.arm, 'stone', stoneGeometry, [-1.53, 0.14, 0]);
    this.addWheels(0.22, [-0.55, 0.55], 0.5);
    this.muz.set(0.3, 2.9, 0);
    this.h = 2.2;
  }

  private buildRam(): void {
    this.add(this.frame, 'ramF', ramFrameGeometry);
    this.frame.add(this.log);
    this.add(this.log, 'ramL', ramLogGeometry);
    this.chains = [-0.55, 0.55].map((x) => this.add(this.frame, 'chain', chainGeometry, [x, BEAM, 0]));
    this.addWheels(0.17, [-0.5, 0.5], 0.48);
    this.muz.set(1.15, 0.5, 0);
    this.h = 1.3;
  }

  private buildBallista(): void {
    this.add(this.frame, 'balF', ballistaFrameGeometry);
    this.hinge(this.bolt, this.frame, [0, 0.87, 0]);
    this.add(this.bolt, 'bolt', boltGeometry);
    this.strings = [0, 1].map(() => this.add(this.frame, 'str', stringGeometry));
    this.addWheels(0.28, [-0.1], 0.47);
    this.muz.set(0.95, 0.87, 0);
    this.h = 1.05;
  }

  private buildTower(): void {
    this.add(this.frame, 'towF', towerFrameGeometry);
    this.hinge(this.bridge, this.frame, [0.58, DECK_H, 0]);
    this.add(this.bridge, 'towB', bridgeGeometry);
    this.addWheels(0.2, [-0.42, 0.42], 0.68);
    this.muz.set(1.38, DECK_H, 0);
    this.h = DECK_H + 1.5;
  }

  /** A shot or a blow begins now. */
  fire(): void {
    if (this.last >= 0) this.gap = Math.max(0.9, Math.min(this.cd, this.clock - this.last));
    this.last = this.clock;
    this.t = 0;
  }

  /** Where its shots start, in the world. */
  muzzle(out: Vector3): Vector3 {
    this.frame.updateWorldMatrix(true, false);
    return out.copy(this.muz).applyMatrix4(this.frame.matrixWorld);
  }

  setMat(material: Material): void {
    for (const mesh of this.meshes) mesh.material = material;
  }

  setShadow(on: boolean): void {
    for (const mesh of this.meshes) mesh.castShadow = on;
  }

  /** `speed` is its way over the ground, `bridge` how far a siege tower's bridge shall be down. */
  step(dt: number, speed: number, bridge: number): void {
    this.clock += dt;
    this.t += dt;
    this.roll += (speed * dt) / this.wr;
    for (const wheel of this.wheels) wheel.rotation.z = -this.roll;
    if (this.k === 'cat') this.stepCatapult();
    else if (this.k === 'ram') this.stepRam();
    else if (this.k === 'bal') this.stepBallista();
    else this.stepTower(dt, speed, bridge);
  }

  private stepCatapult(): void {
    const { t, gap, frame } = this;
    const a = armAngle(t, gap);
    this.arm.rotation.z = a;
    this.cw.rotation.z = -a;
    if (this.ammo) this.ammo.visible = t < 0.27 || t > 0.72 * gap;
    const r = recoil(t, 0.5);
    frame.rotation.z = -0.05 * r;
    frame.position.x = -0.05 * r;
  }

  private stepRam(): void {
    const c = logAngle(this.t);
    for (const chain of this.chains) chain.rotation.z = c;
    this.log.position.set(CHAIN * sin(c) + 0.05, BEAM - CHAIN * cos(c), 0);
    this.frame.position.x = this.t < 0.3 ? -0.035 * sin((PI * this.t) / 0.3) : 0;
  }

  private stepBallista(): void {
    const { t, gap, bolt, frame } = this;
    const b = stringAt(t, gap);
    bolt.position.x = b - BOLT_REST;
    bolt.visible = t > 0.5 * gap || t >= REST;
    const dx = b - BOW_TIP.x;
    this.strings.forEach((string, i) => {
      const z = i ? BOW_TIP.z : -BOW_TIP.z;
      string.position.set(BOW_TIP.x + dx / 2, BOW_TIP.y, z / 2);
      string.rotation.y = Math.atan2(z, dx);
      string.scale.x = Math.hypot(dx, z);
    });
    const r = recoil(t, 0.35);
    frame.position.x = -0.08 * r;
    frame.rotation.z = 0.04 * r;
  }

  private stepTower(dt: number, speed: number, target: number): void {
    this.br += (target - this.br) * Math.min(1, dt * (target > this.br ? 2.5 : 4));
    const down = smooth(this.br);
    const tremble = down > 0.97 ? 0.004 * sin(9 * this.clock) : 0;
    this.bridge.rotation.z = PI / 2 + (BRIDGE_DOWN - PI / 2) * down + tremble;
    this.frame.rotation.x = 0.012 * sin(1.3 * this.roll) * Math.min(1, speed);
  }

  /** How it lies, some seconds after it fell; called instead of `step`. */
  wreck(time: number): void {
    const k = smooth(time / 0.6);
    this.root.rotation.z = -0.22 * k;
    this.root.rotation.x = 0.14 * k;
    if (this.k === 'cat') {
      this.arm.rotation.z = -0.4;
      this.cw.rotation.z = 0.4;
    } else if (this.k === 'ram') this.log.position.y = 0.3;
    else if (this.k === 'tower') this.bridge.rotation.z = 0.3;
  }
}

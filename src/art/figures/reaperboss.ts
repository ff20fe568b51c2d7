import {
  AdditiveBlending,
  type Camera,
  Euler,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  PointLight,
  Quaternion,
  Vector3,
} from 'three';
import { TAU } from '../../core/math';
import { deathParts } from '../models/bosses/deathparts';
import { type Act, ActPlayer, type ActStep, type ActTable, bossSkin, type Falling, fallStep } from './acts';
import { lightFromViewer, mistMesh, placeOne, shadowDisc } from './hover';

/** The Reaper: hovers over a green mist, skulls circle it, and it moves by itself whenever it is drawn. */

type Pose =
  'lift' | 'squash' | 'twist' | 'lean' | 'nod' | 'rx' | 'rz' | 'lx' | 'lz' | 'scx' | 'scz' | 'glow' | 'spin' | 'orb';

const REAPER_REST: Readonly<Record<Pose, number>> = {
  lift: 0.55,
  squash: 0,
  twist: 0,
  lean: 0,
  nod: 0,
  rx: -0.22,
  rz: 0.5,
  lx: 0.2,
  lz: 0.7,
  scx: 0.2,
  scz: -0.42,
  glow: 1,
  spin: 0.5,
  orb: 2.5,
};

// biome-ignore format: one act a block, one curve a line
const REAPER_ACTS: ActTable<Pose> = {
  attack: {
    dur: 1.1,
    hit: 0.48,
    pose: {
      twist: [[0, 0], [0.34, -0.7], [0.48, 0.5], [0.65, 0.4], [1, 0]],
      lean: [[0, 0], [0.34, 0.1], [0.48, -0.22], [1, 0]],
      rz: [[0, 0], [0.34, 0.7], [0.48, 0.5], [1, 0]],
      rx: [[0, 0], [0.34, -0.5], [0.48, 0.3], [1, 0]],
      scz: [[0, 0], [0.34, 0.3], [0.48, -1], [0.65, -0.9], [1, 0]],
      glow: [[0, 0], [0.4, 0.4], [1, 0]],
    },
  },
  combo: {
    dur: 1.5,
    hit: 0.6,
    pose: {
      twist: [[0, 0], [0.2, -0.6], [0.34, 0.6], [0.5, 0.9], [0.6, -0.7], [0.75, -0.5], [1, 0]],
      lean: [[0, 0], [0.3, -0.2], [0.5, 0.12], [0.6, -0.3], [1, 0]],
      rz: [[0, 0], [0.2, 0.8], [0.34, 0.4], [0.5, 1], [0.6, 0.4], [1, 0]],
      rx: [[0, 0], [0.2, -0.4], [0.5, 0.5], [0.6, -0.3], [1, 0]],
      scz: [[0, 0], [0.2, 0.3], [0.34, -0.9], [0.5, 0.2], [0.6, -1.1], [0.75, -1], [1, 0]],
      lift: [[0, 0], [0.5, 0.4], [0.6, 0], [1, 0]],
      glow: [[0, 0], [0.5, 0.7], [1, 0]],
      spin: [[0, 0], [0.5, 2], [1, 0]],
    },
  },
  skill: {
    dur: 2,
    hit: 0.62,
    pose: {
      lift: [[0, 0], [0.45, 1.4], [0.62, 0], [0.75, -0.1], [1, 0]],
      squash: [[0, 0], [0.58, 0], [0.66, 0.12], [1, 0]],
      lean: [[0, 0], [0.45, 0.25], [0.62, -0.4], [0.78, -0.3], [1, 0]],
      nod: [[0, 0], [0.45, 0.3], [0.62, -0.2], [1, 0]],
      rz: [[0, 0], [0.45, 2], [0.62, 0.7], [0.78, 0.6], [1, 0]],
      lz: [[0, 0], [0.45, 1.3], [0.7, 0.3], [1, 0]],
      scz: [[0, 0], [0.45, 0.2], [0.62, -1.1], [0.78, -1], [1, 0]],
      glow: [[0, 0], [0.45, 1.6], [0.7, 1.2], [1, 0]],
      spin: [[0, 0], [0.45, 5], [0.7, 3], [1, 0]],
      orb: [[0, 0], [0.45, -0.7], [0.62, 1.6], [1, 0]],
    },
  },
  die: {
    dur: 2.6,
    hit: 1,
    pose: {
      lift: [[0, 0], [0.15, 0.35], [0.6, -0.5], [1, -0.55]],
      squash: [[0, 0], [0.3, 0], [0.75, 0.42], [1, 0.45]],
      lean: [[0, 0], [0.15, 0.3], [0.6, -0.7], [1, -0.95]],
      nod: [[0, 0], [0.15, 0.4], [0.7, -0.5], [1, -0.6]],
      rz: [[0, 0], [0.2, 0.6], [0.7, 0.2], [1, 0.3]],
      lz: [[0, 0], [0.2, 0.7], [0.7, 0.3], [1, 0.4]],
      glow: [[0, 0], [0.1, 1], [0.6, -1], [1, -1]],
    },
  },
};

const TATTERS = 16;
const SKULLS = 7;
const LIGHT = 26;
const FLASH = 0xff5040;

const matrix = new Matrix4();
const at = new Vector3();

interface Fall extends Falling {
  readonly roll: number;
  readonly yaw: number;
}

/** Where the scythe lay in the hand, and where it comes to lie. */
interface Drop {
  readonly from: Vector3;
  readonly fromTurn: Quaternion;
  readonly to: Vector3;
  readonly toTurn: Quaternion;
}

export class ReaperBoss extends Group {
  readonly barY = 6.6;
  readonly skillFx = [0x60ff90, 0xa8ffc8] as const;
  private readonly acts = new ActPlayer<Pose>(REAPER_ACTS, REAPER_REST, 'attack');
  private readonly skin = bossSkin('reaper', 0.8, 0.05);
  private readonly float = new Group();
  private readonly torso = new Group();
  private readonly armR = new Group();
  private readonly armL = new Group();
  private readonly head: Mesh;
  private readonly scythe: Mesh;
  private readonly lantern: Mesh;
  private readonly tatters: InstancedMesh;
  private readonly skulls: InstancedMesh;
  private readonly wisps: InstancedMesh;
  private readonly wispLook: MeshBasicMaterial;
  private readonly mist: ReturnType<typeof mistMesh>;
  private readonly lamp: PointLight | null;
  private orbit = 0;
  private falls: readonly Fall[] = [];
  private drop: Drop | null = null;

  constructor(light = true) {
    super();
    const parts = deathParts();
    const { material } = this.skin;
    const solid = (part: keyof typeof parts, parent: Group, y = 0): Mesh => {
      const mesh = new Mesh(parts[part], material);
      mesh.castShadow = true;
      mesh.position.y = y;
      parent.add(mesh);
      return mesh;
    };
    this.mist = mistMesh(parts.mist, 0x50ff90, 0.45, 5);
    this.add(shadowDisc(parts.shadow, 1.6), this.mist, this.float);
    solid('lower', this.float).onBeforeRender = (_renderer, _scene, camera) => this.tick(camera);
    this.torso.position.y = 2;
    this.torso.rotation.order = 'YXZ';
    this.float.add(this.torso);
    solid('upper', this.torso);
    this.head = solid('head', this.torso, 1.62);
    this.armR.position.set(0, 1.35, 0.98);
    this.armL.position.set(0, 1.35, -0.98);
    this.torso.add(this.armR, this.armL);
    solid('armR', this.armR);
    solid('armL', this.armL);
    this.scythe = solid('scythe', this.armR, -1.72);
    this.lantern = solid('lantern', this.armL, -1.95);
    this.lantern.scale.setScalar(1.3);
    this.lantern.rotation.order = 'ZXY';

    this.tatters = new InstancedMesh(parts.tatter, material, TATTERS);
    this.float.add(this.tatters);
    this.skulls = new InstancedMesh(parts.skull, material, SKULLS);
    this.skulls.castShadow = true;
    const glow = { color: 0x50ff90, opacity: 0.5, transparent: true, blending: AdditiveBlending, depthWrite: false };
    this.wispLook = new MeshBasicMaterial(glow);
    this.wisps = new InstancedMesh(parts.wisp, this.wispLook, SKULLS);
    this.add(this.skulls, this.wisps);
    for (const many of [this.tatters, this.skulls, this.wisps]) many.frustumCulled = false;

    this.lamp = light ? new PointLight(0xc8ffe0, LIGHT, 14, 1.6) : null;
    if (this.lamp) {
      this.lamp.position.set(2.4, 5.2, 0);
      this.add(this.lamp);
    }
    this.tick();
  }

  get dead(): boolean {
    return this.acts.dead;
  }

  get busy(): boolean {
    return this.acts.busy;
  }

  get blow(): { readonly at: number; readonly heavy: boolean } | null {
    return this.acts.blow;
  }

  play(act: Act): void {
    if (!this.acts.play(act) || act !== 'die') return;
    this.falls = Array.from({ length: SKULLS }, (_, i) => {
      this.skulls.getMatrixAt(i, matrix);
      const { x, y, z } = at.setFromMatrixPosition(matrix);
      return { x, y, z, vy: 1.5, roll: 2.4 * Math.random() - 1.2, yaw: 6.3 * Math.random() };
    });
  }

  strike(heavy?: boolean): boolean {
    return this.acts.strike(heavy);
  }

  hurt(): void {
    this.acts.hurt();
  }

  tick(camera?: Camera): void {
    const step = this.acts.step();
    if (!step) return;
    this.pose(step);
    this.sway(step);
    this.circle(step);
    this.shine(step, camera);
    if (this.dead && step.at >= 0.25) this.dropScythe(step.at);
  }

  private pose({ pose, life, flash, time }: ActStep<Pose>): void {
    const { float, torso, head, armR, armL, scythe, lantern, skin } = this;
    const idle = (swing: number, speed: number, ahead = 0): number => life * swing * Math.sin(speed * time + ahead);
    pose.lift += idle(0.12, 1.5);
    pose.twist += idle(0.06, 0.5);
    pose.nod += idle(0.04, 0.9) + 0.2 * flash * life;
    pose.lean += 0.16 * flash * life;
    pose.lz += idle(0.05, 1.5, 0.8);
    pose.rz += idle(0.03, 1.5, 1.6);
    skin.flash.value.setHex(FLASH).multiplyScalar(0.3 * flash);
    skin.glow.value = Math.max(0, pose.glow * (0.85 + 0.15 * Math.sin(3 * time)));

    float.position.y = pose.lift;
    float.scale.y = 1 - pose.squash;
    torso.rotation.set(0, pose.twist, pose.lean);
    head.rotation.z = pose.nod;
    armR.rotation.set(pose.rx, 0, pose.rz);
    armL.rotation.set(pose.lx, 0, pose.lz);
    if (!this.drop) scythe.rotation.set(pose.scx, 0, pose.scz);
    // The lantern hangs straight down, whatever the arm does.
    lantern.rotation.set(-pose.lx + idle(0.08, 1.7), 0, -(pose.lz + pose.lean) + idle(0.12, 2.1));
  }

  private sway({ pose, life, time }: ActStep<Pose>): void {
    const flare = 0.3 * Math.max(0, pose.lift - 0.6);
    for (let i = 0; i < TATTERS; i++) {
      const a = (TAU * i) / TATTERS + 0.13;
      const out = -(0.1 + 0.12 * Math.sin(2.2 * time + 1.3 * i) + flare) * life;
      const long = 0.9 + 0.06 * ((7 * i) % 5);
      placeOne(this.tatters, i, 1.2 * Math.cos(a), 0.55, 1.2 * Math.sin(a), [out, Math.PI / 2 - a, 0], 1, long);
    }
  }

  private circle({ pose, at: share, dt, time }: ActStep<Pose>): void {
    this.orbit += pose.spin * dt;
    for (let i = 0; i < SKULLS; i++) {
      const fall = this.falls[i];
      const many = [this.skulls, this.wisps];
      if (fall) {
        if (share * REAPER_ACTS.die.dur > 0.15 + 0.12 * i) fallStep(fall, 18, 0.28, dt);
        const turns = [fall.roll * Math.min(1, 3 * share), fall.yaw, 0];
        for (const all of many) placeOne(all, i, fall.x, fall.y, fall.z, turns, 0.55);
        continue;
      }
      const a = this.orbit + (TAU * i) / SKULLS;
      const r = pose.orb + 0.2 * Math.sin(0.8 * time + i);
      const y = pose.lift + 2.4 + 0.35 * Math.sin(1.3 * time + 1.7 * i);
      const turns = [0, -a - Math.PI / 2, 0.2 * Math.sin(2 * time + i)];
      for (const all of many) placeOne(all, i, r * Math.cos(a), y, r * Math.sin(a), turns, 0.55);
    }
  }

  private shine({ pose, life, time, dt }: ActStep<Pose>, camera?: Camera): void {
    const { lamp, mist } = this;
    this.wispLook.opacity = 0.5 * life * (0.8 + 0.2 * Math.sin(9 * time));
    mist.material.opacity = 0.45 * life * (0.85 + 0.15 * Math.sin(1.1 * time));
    mist.rotation.y += 0.15 * dt;
    if (!lamp) return;
    lamp.intensity = LIGHT * (0.25 + 0.75 * life) * (pose.glow > 1.5 ? 1.4 : 1);
    if (camera) lightFromViewer(this, lamp, camera, 5.2);
  }

  /** Out of the hand and flat on the ground, faster and faster. */
  private dropScythe(share: number): void {
    const { scythe } = this;
    if (!this.drop) {
      this.attach(scythe);
      const from = scythe.position.clone();
      const to = new Vector3(from.x - 1.6, 0.12, from.z + 0.4);
      const pitch = new Quaternion().setFromEuler(new Euler(-Math.PI / 2, 0, 0));
      const toTurn = new Quaternion().setFromEuler(new Euler(0, -Math.PI / 2 + 0.4, 0)).multiply(pitch);
      this.drop = { from, fromTurn: scythe.quaternion.clone(), to, toTurn };
    }
    const { from, fromTurn, to, toTurn } = this.drop;
    const u = Math.min(1, (share - 0.25) / 0.22) ** 2;
    scythe.position.lerpVectors(from, to, u);
    scythe.quaternion.slerpQuaternions(fromTurn, toTurn, u);
  }
}

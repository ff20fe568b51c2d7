import { type Camera, Group, InstancedMesh, Matrix4, Mesh, PointLight, Vector3 } from 'three';
import { TAU } from '../../core/math';
import { lichKingParts } from '../models/bosses/lichkingparts';
import { type Act, ActPlayer, type ActStep, type ActTable, bossSkin, type Falling, fallStep } from './acts';
import { lightFromViewer, mistMesh, placeOne, shadowDisc } from './hover';

/** The Lich King: an armoured skeleton over icy mist, who throws light from his orb and rules with his staff. */

type Pose =
  'lift' | 'squash' | 'twist' | 'lean' | 'nod' | 'rx' | 'rz' | 'lx' | 'lz' | 'sz' | 'glow' | 'cast' | 'spin' | 'orb';

const LICH_REST: Readonly<Record<Pose, number>> = {
  lift: 0.55,
  squash: 0,
  twist: 0,
  lean: 0,
  nod: 0,
  rx: -0.18,
  rz: 0.55,
  lx: 0.16,
  lz: 0.85,
  sz: -0.55,
  glow: 1,
  cast: 0,
  spin: 0.45,
  orb: 2.6,
};

// biome-ignore format: one act a block, one curve a line
const LICH_ACTS: ActTable<Pose> = {
  // The staff comes down.
  attack: {
    dur: 1.3,
    hit: 0.52,
    pose: {
      lean: [[0, 0], [0.38, 0.2], [0.52, -0.3], [0.7, -0.24], [1, 0]],
      twist: [[0, 0], [0.38, -0.3], [0.52, 0.2], [1, 0]],
      rz: [[0, 0], [0.38, 1.5], [0.52, 0.5], [0.7, 0.45], [1, 0]],
      sz: [[0, 0], [0.38, -0.5], [0.52, -1.3], [0.7, -1.2], [1, 0]],
      nod: [[0, 0], [0.38, 0.2], [0.52, -0.15], [1, 0]],
      glow: [[0, 0], [0.45, 0.7], [1, 0]],
    },
  },
  // The orb throws a bolt.
  combo: {
    dur: 1.1,
    hit: 0.46,
    pose: {
      twist: [[0, 0], [0.32, 0.45], [0.46, -0.45], [0.65, -0.35], [1, 0]],
      lean: [[0, 0], [0.32, 0.08], [0.46, -0.14], [1, 0]],
      lz: [[0, 0], [0.32, -0.4], [0.46, 0.7], [0.65, 0.6], [1, 0]],
      cast: [[0, 0], [0.32, 0.2], [0.46, 1], [0.7, 0.4], [1, 0]],
      glow: [[0, 0], [0.4, 0.6], [1, 0]],
    },
  },
  skill: {
    dur: 2.1,
    hit: 0.62,
    pose: {
      lift: [[0, 0], [0.45, 1.3], [0.62, 0.1], [1, 0]],
      squash: [[0, 0], [0.58, 0], [0.66, 0.1], [1, 0]],
      lean: [[0, 0], [0.45, 0.28], [0.62, -0.3], [1, 0]],
      rz: [[0, 0], [0.45, 1.9], [0.62, 0.6], [0.78, 0.5], [1, 0]],
      lz: [[0, 0], [0.45, 1.5], [0.62, 0.5], [1, 0]],
      sz: [[0, 0], [0.45, -1.4], [0.62, -1.2], [1, 0]],
      cast: [[0, 0], [0.45, 0.7], [0.62, 1], [1, 0]],
      glow: [[0, 0], [0.45, 1.8], [0.7, 1.2], [1, 0]],
      spin: [[0, 0], [0.45, 5], [0.7, 3], [1, 0]],
      orb: [[0, 0], [0.45, -0.8], [0.62, 1.8], [1, 0]],
    },
  },
  die: {
    dur: 2.6,
    hit: 1,
    pose: {
      lift: [[0, 0], [0.15, 0.3], [0.65, -0.5], [1, -0.55]],
      squash: [[0, 0], [0.3, 0], [0.75, 0.4], [1, 0.42]],
      lean: [[0, 0], [0.15, 0.28], [0.65, -0.55], [1, -0.75]],
      nod: [[0, 0], [0.15, 0.35], [0.7, -0.45], [1, -0.55]],
      rz: [[0, 0], [0.2, 0.5], [0.7, 0.2], [1, 0.25]],
      lz: [[0, 0], [0.2, 0.6], [0.7, -0.3], [1, -0.4]],
      glow: [[0, 0], [0.1, 1], [0.6, -1], [1, -1]],
    },
  },
};

const TATTERS = 9;
const SHARDS = 9;
const LIGHT = 30;
const FLASH = 0x60a0ff;

const matrix = new Matrix4();
const at = new Vector3();

export class LichKingBoss extends Group {
  readonly barY = 7.2;
  readonly skillFx = [0x80e8ff, 0xd0f8ff] as const;
  private readonly acts = new ActPlayer<Pose>(LICH_ACTS, LICH_REST, 'combo');
  private readonly skin = bossSkin('lichking', 0.62, 0.25, 0.08);
  private readonly float = new Group();
  private readonly torso = new Group();
  private readonly armR = new Group();
  private readonly armL = new Group();
  private readonly head: Mesh;
  private readonly staff: Mesh;
  private readonly crystal: Mesh;
  private readonly orb: Mesh;
  private readonly tatters: InstancedMesh;
  private readonly shards: InstancedMesh;
  private readonly mist: ReturnType<typeof mistMesh>;
  private readonly lamp: PointLight | null;
  private orbit = 0;
  private falls: readonly Falling[] = [];

  constructor(light = true) {
    super();
    const parts = lichKingParts();
    const { material } = this.skin;
    const solid = (part: keyof typeof parts, parent: Group | Mesh, y = 0): Mesh => {
      const mesh = new Mesh(parts[part], material);
      mesh.castShadow = part !== 'orb';
      mesh.position.y = y;
      parent.add(mesh);
      return mesh;
    };
    this.scale.setScalar(1.12);
    this.mist = mistMesh(parts.mist, 0x80d8ff, 0.5, 6);
    this.add(shadowDisc(parts.shadow, 1.8), this.mist, this.float);
    solid('lower', this.float).onBeforeRender = (_renderer, _scene, camera) => this.tick(camera);
    this.torso.position.y = 2;
    this.torso.rotation.order = 'YXZ';
    this.float.add(this.torso);
    solid('upper', this.torso);
    this.head = solid('head', this.torso, 1.7);
    this.armR.position.set(0, 1.35, 1.12);
    this.armL.position.set(0, 1.35, -1.12);
    this.torso.add(this.armR, this.armL);
    solid('armR', this.armR);
    solid('armL', this.armL);
    this.staff = solid('staff', this.armR, -1.72);
    this.crystal = solid('crystal', this.staff, 4.4);
    this.orb = solid('orb', this.armL);

    this.tatters = new InstancedMesh(parts.tatter, material, TATTERS);
    this.torso.add(this.tatters);
    this.shards = new InstancedMesh(parts.shard, material, SHARDS);
    this.shards.castShadow = true;
    this.add(this.shards);
    this.tatters.frustumCulled = this.shards.frustumCulled = false;

    this.lamp = light ? new PointLight(0xc8ecff, LIGHT, 15, 1.6) : null;
    if (this.lamp) {
      this.lamp.position.set(2.4, 5.4, 0);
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
    this.falls = Array.from({ length: SHARDS }, (_, i) => {
      this.shards.getMatrixAt(i, matrix);
      const { x, y, z } = at.setFromMatrixPosition(matrix);
      return { x, y, z, vy: 1 };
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
    this.arms(step);
    this.sway(step);
    this.circle(step);
    this.shine(step, camera);
  }

  private pose({ pose, life, flash, time }: ActStep<Pose>): void {
    const { float, torso, head, skin } = this;
    const idle = (swing: number, speed: number, ahead = 0): number => life * swing * Math.sin(speed * time + ahead);
    pose.lift += idle(0.14, 1.2);
    pose.twist += idle(0.06, 0.4);
    pose.nod += idle(0.04, 0.8) + 0.2 * flash * life;
    pose.lean += 0.16 * flash * life;
    pose.lz += idle(0.05, 1.2, 0.8);
    pose.rz += idle(0.03, 1.2, 1.6);
    skin.flash.value.setHex(FLASH).multiplyScalar(0.3 * flash);
    skin.glow.value = Math.max(0, pose.glow * (0.85 + 0.15 * Math.sin(2.6 * time)));
    float.position.y = pose.lift;
    float.scale.y = 1 - pose.squash;
    torso.rotation.set(0, pose.twist, pose.lean);
    head.rotation.z = pose.nod;
  }

  private arms({ pose, at: share, life, time, dt }: ActStep<Pose>): void {
    const { armR, armL, staff, crystal, orb } = this;
    armR.rotation.set(pose.rx, 0, pose.rz);
    armL.rotation.set(pose.lx, 0, pose.lz);
    // As he dies the staff tips over in his hand.
    const tipped = this.dead ? Math.min(1, Math.max(0, share - 0.3) / 0.25) ** 2 : 0;
    staff.rotation.set(-0.5 * pose.rx + 1.3 * tipped, 0, pose.sz - 0.4 * tipped);
    crystal.rotation.y += 1.4 * dt;
    crystal.position.y = 4.4 + 0.06 * Math.sin(2 * time);
    crystal.scale.setScalar(life * (1 + 0.08 * Math.sin(3 * time) + 0.08 * pose.glow));
    orb.position.set(0.32 + 0.35 * pose.cast, -2.2 - 0.15 * pose.cast, 0);
    orb.scale.setScalar(life * (0.85 + 0.1 * Math.sin(4 * time) + 0.7 * pose.cast));
    orb.rotation.set(0.7 * time, 1.3 * time, 0);
  }

  private sway({ pose, life, time }: ActStep<Pose>): void {
    const flare = 0.3 * Math.max(0, pose.lift - 0.6);
    for (let i = 0; i < TATTERS; i++) {
      const a = Math.PI + (i / 8 - 0.5) * 2.4;
      const out = -(0.12 + 0.14 * Math.sin(2 * time + 1.3 * i) + flare) * life;
      const long = 0.9 + 0.08 * ((7 * i) % 5);
      const turns = [out, Math.PI / 2 - a, 0];
      placeOne(this.tatters, i, 1.612 * Math.cos(a) - 0.1, -2.2, 1.612 * Math.sin(a), turns, 1, long);
    }
  }

  private circle({ pose, at: share, dt, time }: ActStep<Pose>): void {
    this.orbit += pose.spin * dt;
    for (let i = 0; i < SHARDS; i++) {
      const fall = this.falls[i];
      const size = 0.9 + 0.2 * (i % 3);
      if (fall) {
        if (share * LICH_ACTS.die.dur > 0.12 + 0.1 * i) fallStep(fall, 16, 0.25, dt);
        placeOne(this.shards, i, fall.x, fall.y, fall.z, [1.4 * Math.min(1, 3 * share), i, 0], size);
        continue;
      }
      const a = this.orbit + (TAU * i) / SHARDS;
      const r = pose.orb + 0.15 * Math.sin(0.9 * time + i);
      const y = pose.lift + 1.9 + 0.3 * Math.sin(1.4 * time + 1.7 * i);
      placeOne(this.shards, i, r * Math.cos(a), y, r * Math.sin(a), [0.3 * Math.sin(time + i), -a, 0.3], size);
    }
  }

  private shine({ pose, life, time, dt }: ActStep<Pose>, camera?: Camera): void {
    const { lamp, mist } = this;
    mist.material.opacity = 0.5 * life * (0.85 + 0.15 * Math.sin(1.1 * time));
    mist.rotation.y -= 0.12 * dt;
    if (!lamp) return;
    lamp.intensity = LIGHT * (0.25 + 0.75 * life) * (pose.glow > 1.6 ? 1.4 : 1);
    if (camera) lightFromViewer(this, lamp, camera, 5.6);
  }
}

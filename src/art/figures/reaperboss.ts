/*
 * Brings the boss to life from act curves and sine waves. The constructor hangs scythe and lantern
 * on the arms and builds instanced tatters, skulls and wisps; `move` then passes each step on to
 * the methods that place them. In death the skulls stop circling and fall one after another from
 * the places that `shed` recorded, while the scythe leaves the hand and comes to lie on the
 * ground. Skull, wisp and fall with the same index belong together.
 */
import { AdditiveBlending, Euler, InstancedMesh, type Mesh, MeshBasicMaterial, Quaternion, Vector3 } from 'three';
import { TAU } from '../../core/math';
import { deathParts } from '../models/bosses/deathparts';
import { ActPlayer, type ActStep, type ActTable, bossSkin, type Falling, fallStep } from './acts';
import { placeOne, placesOf } from './hover';
import { HoverBoss, type HoverLook, type HoverPose } from './hoverboss';

/** The Reaper: hovers over a green mist, skulls circle it, and it moves by itself whenever it is drawn. */

/** These turn the scythe in its hand. */
type Own = 'scx' | 'scz';
type Pose = HoverPose | Own;

/**
 * Every pose channel needs a value here. Those of `scx` and `scz` tilt the scythe, and `orb` is
 * the radius on which the skulls circle.
 */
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

const LOOK: HoverLook = {
  mist: { color: 0x50ff90, opacity: 0.45, size: 5, turn: 0.15 },
  shadow: 1.6,
  neck: 1.62,
  shoulder: 0.98,
  float: 0.12,
  pace: { float: 1.5, turn: 0.5, nod: 0.9, glow: 3 },
  flash: 0xff5040,
  light: { color: 0xc8ffe0, power: 26, reach: 14, high: 5.2, before: 5.2, flares: 1.5 },
};

const TATTERS = 16;
/**
 * Also the number of wisps, since one is drawn at the place of each skull.
 */
const SKULLS = 7;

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

export class ReaperBoss extends HoverBoss<Own> {
  readonly barY = 6.6;
  readonly skillFx = [0x60ff90, 0xa8ffc8] as const;
  private readonly scythe: Mesh;
  private readonly lantern: Mesh;
  private readonly tatters: InstancedMesh;
  private readonly skulls: InstancedMesh;
  private readonly wisps: InstancedMesh;
  private readonly wispLook: MeshBasicMaterial;
  /**
   * Summed up step by step, because `spin` changes during an act; time multiplied by a changing
   * speed would make the skulls jump.
   */
  private orbit = 0;
  private falls: readonly Fall[] = [];
  /**
   * Null as long as the scythe is in the hand; `wield` stops turning it once this is set.
   */
  private drop: Drop | null = null;

  constructor(light = true) {
    const parts = deathParts();
    super(parts, LOOK, bossSkin('reaper', 0.8, 0.05), new ActPlayer(REAPER_ACTS, REAPER_REST, 'attack'), light);
    const { material } = this.skin;
    this.scythe = this.put(parts.scythe, this.armR, -1.72);
    this.lantern = this.put(parts.lantern, this.armL, -1.95);
    this.lantern.scale.setScalar(1.3);
    // In this order the Z turn is applied outside the X turn, the reverse of the default order, so
    // the negated angles in `wield` can undo a turn about X and Z.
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
    // Has to stay last, since the overrides read the meshes and fields set above.
    this.tick();
  }

  /**
   * Takes the places from the skulls as they were last drawn, so the fall starts without a jump.
   * Each gets a small upward speed and a random turn.
   */
  protected override shed(): void {
    this.falls = placesOf(this.skulls).map((place) => ({
      ...place,
      vy: 1.5,
      roll: 2.4 * Math.random() - 1.2,
      yaw: 6.3 * Math.random(),
    }));
  }

  protected override move(step: ActStep<Pose>): void {
    // Comes before `dropScythe`, so that in the step where the scythe leaves the hand it is taken
    // from the pose of that step.
    this.wield(step);
    this.sway(step);
    this.circle(step);
    // Flickers between 0.3 and 0.5 at full life and goes out with it.
    this.wispLook.opacity = 0.5 * step.life * (0.8 + 0.2 * Math.sin(9 * step.time));
    if (this.dead && step.at >= 0.25) this.dropScythe(step.at);
  }

  private wield({ pose, life, time }: ActStep<Pose>): void {
    if (!this.drop) this.scythe.rotation.set(pose.scx, 0, pose.scz);
    // The lantern hangs straight down, whatever the arm does.
    const [swing, tilt] = [0.08 * Math.sin(1.7 * time), 0.12 * Math.sin(2.1 * time)];
    this.lantern.rotation.set(-pose.lx + life * swing, 0, -(pose.lz + pose.lean) + life * tilt);
  }

  private sway({ pose, life, time }: ActStep<Pose>): void {
    // Tatters spread further only when he rises above 0.6: a lift of 1.6 adds 0.3.
    const flare = 0.3 * Math.max(0, pose.lift - 0.6);
    for (let i = 0; i < TATTERS; i++) {
      const a = (TAU * i) / TATTERS + 0.13;
      const out = -(0.1 + 0.12 * Math.sin(2.2 * time + 1.3 * i) + flare) * life;
      // Five lengths from 0.9 to 1.14, mixed by index instead of by chance, so they stay the same
      // in every frame.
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
        // `share` times the length of the act gives seconds. Skull 0 lets go after 0.15 seconds
        // and skull 6 after 0.87; until then each hangs where it was recorded.
        if (share * REAPER_ACTS.die.dur > 0.15 + 0.12 * i) fallStep(fall, 18, 0.28, dt);
        // The roll is complete after a third of the act.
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

  /** Out of the hand and flat on the ground, faster and faster. */
  private dropScythe(share: number): void {
    const { scythe } = this;
    if (!this.drop) {
      // Moves the scythe from the arm to the boss without a visible jump; from here on the arm no
      // longer carries it. Done once, or the start of the path would shift with each step.
      this.attach(scythe);
      const from = scythe.position.clone();
      const to = new Vector3(from.x - 1.6, 0.12, from.z + 0.4);
      const pitch = new Quaternion().setFromEuler(new Euler(-Math.PI / 2, 0, 0));
      // The pitch acts first and lays it flat, then the turn about Y sets its direction on the
      // ground.
      const toTurn = new Quaternion().setFromEuler(new Euler(0, -Math.PI / 2 + 0.4, 0)).multiply(pitch);
      this.drop = { from, fromTurn: scythe.quaternion.clone(), to, toTurn };
    }
    const { from, fromTurn, to, toTurn } = this.drop;
    // Runs from 0 at share 0.25 to 1 at 0.47; halfway, at 0.36, it is only 0.25, so the fall
    // speeds up. The caller makes sure that `share` is at least 0.25.
    const u = Math.min(1, (share - 0.25) / 0.22) ** 2;
    scythe.position.lerpVectors(from, to, u);
    scythe.quaternion.slerpQuaternions(fromTurn, toTurn, u);
  }
}

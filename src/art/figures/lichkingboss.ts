/*
 * Puts the boss together from model parts and, on each step, moves those that the acts' pose
 * doesn't reach through the base class alone. `move` hands one step to three methods: for staff
 * and orb, for the tatters, and for the shards. Tatters and shards are instanced meshes whose
 * places are written anew each time. The shards circle until `shed` fills `falls`; from then on
 * each drops from where it was.
 */
import { InstancedMesh, type Mesh } from 'three';
import { TAU } from '../../core/math';
import { lichKingParts } from '../models/bosses/lichkingparts';
import { ActPlayer, type ActStep, type ActTable, bossSkin, type Falling, fallStep } from './acts';
import { placeOne, placesOf } from './hover';
import { HoverBoss, type HoverLook, type HoverPose } from './hoverboss';

/** The Lich King: an armoured skeleton over icy mist, who throws light from his orb and rules with his staff. */

/** `sz` turns the staff in his hand, `cast` holds out the orb. */
type Own = 'sz' | 'cast';
type Pose = HoverPose | Own;

/**
 * Each name in `Pose` needs a value here. All curves in the acts start at 0, and all but those of
 * `die` return to it. `die` ends with lift at -0.55 and glow at -1, the exact opposites of the
 * values here.
 */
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

const LOOK: HoverLook = {
  mist: { color: 0x80d8ff, opacity: 0.5, size: 6, turn: -0.12 },
  shadow: 1.8,
  neck: 1.7,
  shoulder: 1.12,
  float: 0.14,
  pace: { float: 1.2, turn: 0.4, nod: 0.8, glow: 2.6 },
  flash: 0x60a0ff,
  light: { color: 0xc8ecff, power: 30, reach: 15, high: 5.4, before: 5.6, flares: 1.6 },
};

const TATTERS = 9;
const SHARDS = 9;

export class LichKingBoss extends HoverBoss<Own> {
  readonly barY = 7.2;
  readonly skillFx = [0x80e8ff, 0xd0f8ff] as const;
  private readonly staff: Mesh;
  private readonly crystal: Mesh;
  private readonly orb: Mesh;
  private readonly tatters: InstancedMesh;
  private readonly shards: InstancedMesh;
  /**
   * The angle reached so far, kept between steps.
   */
  private orbit = 0;
  /**
   * Empty while he lives; an entry at a shard's index switches that shard from circling to
   * falling.
   */
  private falls: readonly Falling[] = [];

  constructor(light = true) {
    const parts = lichKingParts();
    super(parts, LOOK, bossSkin('lichking', 0.62, 0.25, 0.08), new ActPlayer(LICH_ACTS, LICH_REST, 'combo'), light);
    const { material } = this.skin;
    this.scale.setScalar(1.12);
    this.staff = this.put(parts.staff, this.armR, -1.72);
    // Hangs on the staff and so follows each swing of it. `wield` bobs it around the same 4.4, so
    // the two numbers belong together.
    this.crystal = this.put(parts.crystal, this.staff, 4.4);
    this.orb = this.put(parts.orb, this.armL);
    this.orb.castShadow = false;
    this.tatters = new InstancedMesh(parts.tatter, material, TATTERS);
    // The tatters ride on the torso, while the shards below are added to the boss himself and
    // don't lean with him.
    this.torso.add(this.tatters);
    this.shards = new InstancedMesh(parts.shard, material, SHARDS);
    this.shards.castShadow = true;
    this.add(this.shards);
    // The instances move all the time, and bounds measured once could hide them while they are in
    // view.
    this.tatters.frustumCulled = this.shards.frustumCulled = false;
    // Comes last, because `move` needs every mesh made above, and `orbit` and `falls` get their
    // first values only after `super` returns.
    this.tick();
  }

  protected override shed(): void {
    // Takes the places as they are now, so the fall starts without a jump. The copies give each
    // shard a speed of its own.
    this.falls = placesOf(this.shards).map((place) => ({ ...place, vy: 1 }));
  }

  protected override move(step: ActStep<Pose>): void {
    this.wield(step);
    this.sway(step);
    this.circle(step);
  }

  private wield({ pose, at: share, life, time, dt }: ActStep<Pose>): void {
    const { staff, crystal, orb } = this;
    // As he dies the staff tips over in his hand.
    const tipped = this.dead ? Math.min(1, Math.max(0, share - 0.3) / 0.25) ** 2 : 0;
    // Takes back half of the arm's swing. `tipped` is 0 up to a share of 0.3, 0.25 at 0.425, and 1
    // from 0.55 on.
    staff.rotation.set(-0.5 * pose.rx + 1.3 * tipped, 0, pose.sz - 0.4 * tipped);
    crystal.rotation.y += 1.4 * dt;
    crystal.position.y = 4.4 + 0.06 * Math.sin(2 * time);
    crystal.scale.setScalar(life * (1 + 0.08 * Math.sin(3 * time) + 0.08 * pose.glow));
    // A full cast brings the orb from 0.32 out to 0.67, and the next line swells it from about
    // 0.85 to 1.55.
    orb.position.set(0.32 + 0.35 * pose.cast, -2.2 - 0.15 * pose.cast, 0);
    orb.scale.setScalar(life * (0.85 + 0.1 * Math.sin(4 * time) + 0.7 * pose.cast));
    orb.rotation.set(0.7 * time, 1.3 * time, 0);
  }

  private sway({ pose, life, time }: ActStep<Pose>): void {
    // Nothing at the resting lift of 0.55; the tatters spread only when he rises higher. A lift of
    // 1.85 gives 0.3 * 1.25 = 0.375.
    const flare = 0.3 * Math.max(0, pose.lift - 0.6);
    for (let i = 0; i < TATTERS; i++) {
      // Spreads them over 2.4 radians around -x, with number 4 in the middle. The 8 is `TATTERS`
      // less one, so the last lands on the far end.
      const a = Math.PI + (i / 8 - 0.5) * 2.4;
      const out = -(0.12 + 0.14 * Math.sin(2 * time + 1.3 * i) + flare) * life;
      // Steps through 0, 2, 4, 1, 3, so neighbours differ in length, between 0.9 and 1.22.
      const long = 0.9 + 0.08 * ((7 * i) % 5);
      const turns = [out, Math.PI / 2 - a, 0];
      placeOne(this.tatters, i, 1.612 * Math.cos(a) - 0.1, -2.2, 1.612 * Math.sin(a), turns, 1, long);
    }
  }

  private circle({ pose, at: share, dt, time }: ActStep<Pose>): void {
    // Summed up, since `spin` changes during an act; multiplying it by the time would make the
    // ring leap.
    this.orbit += pose.spin * dt;
    for (let i = 0; i < SHARDS; i++) {
      const fall = this.falls[i];
      const size = 0.9 + 0.2 * (i % 3);
      if (fall) {
        // They let go one after another, the first after 0.12 s and the last after 0.92 s. Until
        // its turn a shard hangs still where it was.
        if (share * LICH_ACTS.die.dur > 0.12 + 0.1 * i) fallStep(fall, 16, 0.25, dt);
        placeOne(this.shards, i, fall.x, fall.y, fall.z, [1.4 * Math.min(1, 3 * share), i, 0], size);
        continue;
      }
      const a = this.orbit + (TAU * i) / SHARDS;
      const r = pose.orb + 0.15 * Math.sin(0.9 * time + i);
      // The lift is added here, so the ring goes up and down with him: about 2.45 high at rest.
      const y = pose.lift + 1.9 + 0.3 * Math.sin(1.4 * time + 1.7 * i);
      // The turn by -a follows the orbit, so a shard keeps roughly the same side towards him.
      placeOne(this.shards, i, r * Math.cos(a), y, r * Math.sin(a), [0.3 * Math.sin(time + i), -a, 0.3], size);
    }
  }
}

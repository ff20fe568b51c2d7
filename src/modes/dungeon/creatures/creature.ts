/*
 * Animates one skinned body from a creature's record. The constructor turns the bone table into a
 * skeleton, keeps the rest positions and fetches geometry and material. From then on `update`
 * moves the numbers in `state` on, lets the record's pose set the bones from them, and hands
 * flash, glow and dissolve to the material, in that order. Attacks, hits and death change only
 * state and flags, so they show at the next update, while a revival updates at once.
 */
import { Bone, Group, type MeshDepthMaterial, Skeleton, SkinnedMesh } from 'three';
import { type LowPolyMaterial, windDepthMaterial } from '../../../art/models/shapes/material';
import { creatureDef } from './catalog';
import type { BoneMap, BoneRow, CreatureAttack, CreatureDef, PoseState } from './def';
import { type CreatureUniforms, creatureGeometry, creatureMaterial } from './mesh';

/** Seconds in which a fallen creature dissolves, and in which a new one appears. */
const FADE_TIME = 0.9;
const SPAWN_TIME = 0.7;
/** How far it has fallen when it starts to dissolve. */
const FADES_FROM = 0.8;

interface Rig {
  readonly bones: BoneMap;
  /** In the skeleton's order, the root first. */
  readonly list: readonly Bone[];
  readonly skeleton: Skeleton;
}

/** Bones are placed from their parent; the table has them placed in the model. */
function buildSkeleton(rows: readonly BoneRow[]): Rig {
  // A Map keeps the order of insertion, so a bone's index in the skeleton is that of its row.
  const bones = new Map<string, Bone>();
  const pivots = new Map(rows.map(([name, , pivot]) => [name, pivot]));
  for (const [name, parent, [x, y, z]] of rows) {
    const bone = new Bone();
    bone.name = name;
    bones.set(name, bone);
    const [px, py, pz] = (parent !== null && pivots.get(parent)) || [0, 0, 0];
    // With its pivot at [0, 2, 0.5] and its parent's at [0, 1, 0], a bone is placed at [0, 1,
    // 0.5].
    bone.position.set(x - px, y - py, z - pz);
    if (parent === null) continue;
    const holder = bones.get(parent);
    if (!holder) throw new Error(`the bone "${name}" hangs on "${parent}", which doesn't come before it`);
    holder.add(bone);
  }
  const list = [...bones.values()];
  // The skeleton takes the inverses of the bones' world matrices, so these must be current first.
  // Only the first bone's tree is updated here and later hung on the body, so the table needs a
  // single root.
  list[0]?.updateMatrixWorld(true);
  return { bones: Object.fromEntries(bones), list, skeleton: new Skeleton(list) };
}

interface CreatureOptions {
  readonly scale?: number;
  readonly castShadow?: boolean;
  /** Where its own clock starts, so that equal creatures move apart. */
  readonly phase?: number;
}

interface CreatureMoves {
  readonly moving?: boolean;
  /** Metres a second. */
  readonly speed?: number;
  readonly alert?: number;
}

/** A living creature: put `object` into the scene and call `update` every frame. */
export class Creature {
  readonly def: CreatureDef;
  readonly object = new Group();
  readonly body: SkinnedMesh;
  readonly bones: BoneMap;
  readonly material: LowPolyMaterial;
  readonly uniforms: CreatureUniforms;
  readonly baseGlow: number;
  readonly state: PoseState;
  dying = false;
  gone = false;
  private readonly list: readonly Bone[];
  /**
   * Three numbers for each bone, in the order of `list`; `pose` starts from them.
   */
  private readonly rest: Float32Array;
  private readonly shade: MeshDepthMaterial;
  private readonly castsShadow: boolean;
  private running: { t: number; readonly duration: number } | null = null;

  constructor(
    readonly id: string,
    options: CreatureOptions = {},
  ) {
    this.def = creatureDef(id);
    this.object.name = `yaratik/${id}`;
    const { bones, list, skeleton } = buildSkeleton(this.def.bones);
    this.bones = bones;
    this.list = list;
    this.rest = Float32Array.from(list.flatMap(({ position }) => position.toArray()));
    const { material, uniforms } = creatureMaterial(this.def);
    this.material = material;
    this.uniforms = uniforms;
    this.baseGlow = this.def.glow ?? 1.15;

    const geometry = creatureGeometry(id);
    this.body = new SkinnedMesh(geometry, material);
    if (list[0]) this.body.add(list[0]);
    // Binding takes the bones as they stand for the rest pose, so it has to come before the first
    // update poses them.
    this.body.bind(skeleton);
    // With a sphere of its own, the mesh doesn't have to work one out from its skinned vertices.
    // It is a copy because the geometry is shared.
    if (geometry.boundingSphere) this.body.boundingSphere = geometry.boundingSphere.clone();
    this.castsShadow = options.castShadow ?? true;
    this.shade = windDepthMaterial(material);
    this.body.customDepthMaterial = this.shade;
    this.object.userData.creature = this.body.userData.creature = this;
    this.object.add(this.body);
    if (options.scale) this.object.scale.setScalar(options.scale);

    this.state = {
      t: options.phase ?? Math.random() * 20,
      walk: 0,
      phase: Math.random() * 6.28,
      atk: 0,
      atkKind: 0,
      hit: 0,
      dead: 0,
      fade: 0,
      spawn: 0,
      alert: 0,
    };
    // Poses it at once, so that it is right before the first frame. It needs every field above.
    this.update(0);
  }

  get attacking(): boolean {
    return this.running !== null;
  }

  update(dt: number, moves: CreatureMoves = {}): void {
    this.advance(dt, moves);
    this.pose();
    this.shine();
  }

  private advance(dt: number, { moving, speed = this.def.speed, alert = 0 }: CreatureMoves): void {
    const { state, running } = this;
    const walks = moving === true && !this.dying;
    state.t += dt;
    // Goes a share of the remaining way: with a step of 0.05, 45% of it. The limit of 1 keeps a
    // long step from overshooting.
    state.walk += ((walks ? 1 : 0) - state.walk) * Math.min(1, 9 * dt);
    // The gait stands still when the creature does; `walk` fades the motion out.
    if (walks) state.phase += dt * speed * this.def.stride;
    state.alert += (alert - state.alert) * Math.min(1, 5 * dt);
    if (running) {
      running.t += dt;
      state.atk = running.t / running.duration;
      if (state.atk >= 1) this.stopAttack();
    }
    // A full hit wears off in 1 / 3.2, about 0.31 seconds.
    state.hit = Math.max(0, state.hit - 3.2 * dt);
    if (this.dying) {
      state.dead = Math.min(1, state.dead + dt / this.def.death);
      // Dissolving overlaps the last fifth of the fall, so a body is still settling when it starts
      // to fade.
      if (state.dead >= FADES_FROM) state.fade = Math.min(1, state.fade + dt / FADE_TIME);
      if (state.fade >= 1 && !this.gone) {
        this.gone = true;
        this.object.visible = false;
      }
    } else if (state.spawn > 0) {
      state.spawn = Math.max(0, state.spawn - dt / SPAWN_TIME);
      state.fade = state.spawn;
    }
  }

  private pose(): void {
    const { list, rest, state } = this;
    for (let i = 0; i < list.length; i++) {
      const bone = list[i] as Bone;
      // Poses add to positions, so without this reset their offsets would pile up from frame to
      // frame.
      bone.position.fromArray(rest, i * 3);
      bone.rotation.set(0, 0, 0);
      bone.scale.set(1, 1, 1);
    }
    this.def.pose(this.bones, state);
    const root = list[0];
    if (state.hit <= 0 || !root) return;
    // Squared, so the squash fades quickly: a hit of 1 makes the root 10% wider and 14% lower, one
    // of 0.5 only a quarter of that. It multiplies, which keeps any scale that the pose has set.
    const h = state.hit * state.hit;
    root.scale.x *= 1 + 0.1 * h;
    root.scale.y *= 1 - 0.14 * h;
    root.scale.z *= 1 + 0.1 * h;
  }

  private shine(): void {
    const { state, uniforms } = this;
    this.material.emissiveIntensity = state.hit * state.hit * 0.75;
    uniforms.uTime.value = state.t;
    uniforms.uDissolve.value.x = state.fade;
    // At the end of the fall 15% of the glow is left.
    uniforms.uGlow.value = this.baseGlow * (this.def.glowPulse?.(state) ?? 1) * (1 - 0.85 * state.dead);
    // Its shadow doesn't dissolve with it.
    this.body.castShadow = this.castsShadow && state.fade < 0.45;
  }

  private stopAttack(): void {
    this.running = null;
    this.state.atk = 0;
  }

  /** Answers the attack that it plays; a dying creature only tells. */
  attack(kind = 0): CreatureAttack {
    const { attacks } = this.def;
    // An unknown kind falls back to the first attack, which the record's type guarantees. Starting
    // one while another runs replaces it.
    const attack = attacks[kind] ?? attacks[0];
    if (this.dying) return attack;
    this.running = { t: 0, duration: attack.duration };
    this.state.atkKind = attacks[kind] ? kind : 0;
    // Just above 0, because a pose takes 0 for no attack; the next update works out the real
    // progress.
    this.state.atk = 0.0001;
    return attack;
  }

  hit(amount = 1): void {
    // Hits don't add up: the stronger of the old and the new one counts, up to 1.
    this.state.hit = Math.min(1, Math.max(this.state.hit, amount));
  }

  /** Answers the seconds from the start of its death until it is gone. */
  die(): number {
    if (!this.dying) {
      this.dying = true;
      this.stopAttack();
    }
    return this.def.death * FADES_FROM + FADE_TIME;
  }

  /** Appears out of nothing, newly made or dead. */
  revive(): void {
    this.dying = this.gone = false;
    this.stopAttack();
    // `spawn` and `fade` both start at 1, wholly dissolved, and run down together while the
    // creature appears.
    Object.assign(this.state, { hit: 0, dead: 0, fade: 1, spawn: 1, walk: 0 });
    this.object.visible = true;
    this.update(0);
  }

  /**
   * The geometry stays, since other creatures with the same id draw with it. The skeleton, the
   * depth material and the material belong to this one.
   */
  dispose(): void {
    this.body.skeleton.dispose();
    this.shade.dispose();
    this.material.dispose();
    this.object.removeFromParent();
  }
}

export function createCreature(id: string, options: CreatureOptions = {}): Creature {
  return new Creature(id, options);
}

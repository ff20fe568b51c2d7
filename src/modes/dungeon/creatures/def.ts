import type { Bone } from 'three';
import type { Point3 } from '../../../art/models/kit';
import type { PartList } from '../../../art/models/shapes/merge';

/** What a creature of the dungeons is: its record, its skeleton and the moment that a pose shows. */

export type CreatureTier = 'normal' | 'seçkin' | 'boss';

export interface CreatureAttack {
  readonly name: string;
  readonly duration: number;
  /** Seconds from its start until the blow lands. */
  readonly hitAt: number;
  readonly range: number;
  readonly damage: number;
  readonly area: number;
}

/** Name, parent, and where in the model its pivot lies; the root `kok` comes first. */
export type BoneRow<Name extends string = string> = readonly [name: Name, parent: NoInfer<Name> | null, pivot: Point3];

export type BoneMap<Name extends string = string> = Readonly<Record<Name, Bone>>;

/** Poses read it; the creature itself keeps it. Everything but `t`, `phase` and `atkKind` runs from 0 to 1. */
export interface PoseState {
  /** Seconds on the creature's own clock. */
  t: number;
  walk: number;
  /** Where in its gait it is, in radians. */
  phase: number;
  /** Progress of the running attack; 0 when there is none. */
  atk: number;
  atkKind: number;
  hit: number;
  dead: number;
  alert: number;
  fade: number;
  spawn: number;
}

/** It stands on y = 0 and looks along +z; `Sol` is its left, at +x, and `Sag` its right. */
export interface CreatureDef<Name extends string = string> {
  readonly name: string;
  readonly tier: CreatureTier;
  readonly desc: string;
  readonly color: number;
  /** The glowing rim when it dissolves. */
  readonly edge?: number;
  readonly radius: number;
  readonly height: number;
  /** For show: fights count with the dungeon's own numbers. */
  readonly hp: number;
  readonly speed: number;
  /** Radians of gait for each metre. */
  readonly stride: number;
  readonly dissolveScale?: number;
  /** The first is its usual strike. */
  readonly attacks: readonly [CreatureAttack, ...CreatureAttack[]];
  /** Seconds that it takes to fall. */
  readonly death: number;
  readonly glow?: number;
  /** A factor about 1 on its glow. */
  readonly glowPulse?: (state: Readonly<PoseState>) => number;
  readonly bones: readonly BoneRow<Name>[];
  /** Every part lies in one `boneGroup`. */
  readonly build: () => PartList;
  /** Sets the bones for this moment; they are at rest when it is called. */
  pose(bones: BoneMap<Name>, state: Readonly<PoseState>): void;
}

/** Makes a record whose pose knows its bones by name. */
export function defineCreature<const Name extends string>(def: CreatureDef<Name>): CreatureDef {
  return def;
}

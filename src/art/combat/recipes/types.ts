import type { Vector3 } from 'three';
import type { Skill } from '../../../core/tables/skills';
import type { VFXSystem } from '../../effects/system';
import type { Theme } from '../../effects/types';
import type { EffectModule } from '../module';

/** What everything that is drawn with the effect pools is given. */
export interface EffectContext {
  /** The pools and their emitters. Their lengths are in hero units; points are places in the world. */
  readonly v: VFXSystem;
  readonly P: EffectModule;
  /** One hero unit in the world. */
  readonly U: number;
  /** Fewer and plainer, because much of this is going on. */
  readonly lite: boolean;
  /** It is the hero whom the player follows. */
  readonly mine: boolean;
  /** The pools are drawn for at least that many seconds from now. */
  keep(seconds: number): void;
}

/** One cast of a skill. */
export interface RecipeContext extends EffectContext {
  readonly k: Skill;
  /** Colours of the skill, and of the caster's class. */
  readonly th: Theme;
  readonly cls: Theme;
  readonly fam: WeaponFamily;
  /** Reach of the skill in hero units. */
  readonly R: number;
  /** Caster and target on the ground, and the point that the caster faces. */
  readonly from: Vector3;
  readonly target: Vector3;
  readonly face: Vector3;
  readonly dir: Vector3;
  readonly right: Vector3;
  /** Who is struck, at chest height; may be empty. */
  readonly hits: readonly Vector3[];
  /** Tip of the caster's weapon, when it is known. */
  readonly src: Vector3 | null;
  /** End of the names of the shouts. */
  readonly voice: 'Kalin' | 'Ince';
}

export type WeaponFamily = 'blade' | 'heavy' | 'agile' | 'arrow' | 'dart' | 'shot' | 'beam' | 'wave' | 'orb' | 'bolt';

/** Schedules the whole show of a cast; answers in how many seconds the skill lands. */
export type Recipe = (ctx: RecipeContext) => number;

/** Recipes under the ids of their skills. */
export type RecipeTable = Readonly<Record<string, Recipe>>;

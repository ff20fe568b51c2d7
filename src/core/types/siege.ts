import type { CourtEngineKind, SIEGE_AIMS } from '../tables/courtgrid';
import type { CourtLayout } from './court';

/** What a siege of a Stone Court begins with, and what is done in it: together they give the whole battle again. */

export type CourtRole = 'tank' | 'melee' | 'ranged' | 'heal' | 'buff' | 'ward';
/** What attackers go for. */
export type CourtAim = (typeof SIEGE_AIMS)[number];

/** A hero as he fights in a court. Distances are cells, times seconds. */
export interface CourtFighter {
  readonly id: number;
  readonly name: string;
  readonly cls: string;
  readonly role: CourtRole;
  readonly hp: number;
  readonly atk: number;
  /** Seconds between two blows. */
  readonly cd: number;
  readonly range: number;
  readonly speed: number;
  /** Chance of a double blow. */
  readonly crit: number;
  /** Share of his health won back each second. */
  readonly regen: number;
  /** Others near the one who is struck: how many, how near, and their share of the damage. */
  readonly splash?: { readonly n: number; readonly r: number; readonly f: number };
  /** He fights in his mech. */
  readonly mech: boolean;
  readonly power: number;
  readonly skin?: string;
}

/** What a good hero of a city deals in a second, and what he withstands. */
export interface CourtStrength {
  readonly atk: number;
  readonly hp: number;
}

export interface CourtDefence {
  /** Seed of the terrain. */
  readonly terr: number;
  readonly layout: CourtLayout;
  /** Strength by which towers and walls are built. */
  readonly ref: CourtStrength;
  /** By the `u` of the layout's posts. */
  readonly guards: readonly CourtFighter[];
  /** How full the stone is, 0 to 1; without it the stone has no pulse. */
  readonly fill?: number;
  /** Look of the stone. */
  readonly look?: number;
}

export interface SiegeEngine {
  readonly k: CourtEngineKind;
  readonly lv: number;
}

export interface CourtSetup extends CourtDefence {
  /** The attacking heroes. */
  readonly att: readonly CourtFighter[];
  /** Their siege engines. */
  readonly eng?: readonly SiegeEngine[];
  /** Group of each attacking hero, 0 to 3. */
  readonly grp: readonly number[];
  /** What each of them goes for first. */
  readonly pri: readonly CourtAim[];
  /** Seed of the battle's chance. */
  readonly seed: number;
  /** Strength by which the engines are built; the attackers' own when absent. */
  readonly attRef?: CourtStrength;
  /** Lords bound to the stone; four count. */
  readonly bond?: number;
}

/** Units are attackers by their number, heroes first, then engines; `b` is a building by its place in the layout. */
export type CourtOrder =
  | { readonly k: 'drop'; readonly u: number; readonly x: number; readonly z: number }
  | { readonly k: 'focus'; readonly g: number; readonly b: number }
  | { readonly k: 'flag'; readonly b: number }
  | { readonly k: 'ult'; readonly u: number }
  | { readonly k: 'back'; readonly u: number }
  | { readonly k: 'aim'; readonly u: number; readonly b: number }
  | { readonly k: 'pri'; readonly g: number; readonly p: CourtAim }
  | { readonly k: 'retreat' }
  | { readonly k: 'end' };

/** An order and the step before which it was given. */
export type CourtEvent = CourtOrder & { readonly t: number };

import type { CourtLayout, CourtTeam } from '../../core/types/court';
import type { CourtEvent, CourtSetup } from '../../core/types/siege';
import type { Odds } from '../../game/online/odds';
import type { Call, Light } from '../calls';

/** Sieges of the Stone Court. Times are server ms. */

export interface CourtBond {
  /** The player is in an alliance. */
  readonly ally: boolean;
  /** Lords bound to this stone. */
  readonly on: readonly { readonly name: string }[];
  /** Stones that the player is bound to, and when he may leave them. */
  readonly mine: readonly { readonly u: number; readonly name: string; readonly free: number }[];
  /** Stones of the alliance that he could join, with how many are bound there. */
  readonly cand: readonly { readonly u: number; readonly name: string; readonly n: number }[];
}

export interface CourtRun {
  readonly id: number;
  /** The player attacked. */
  readonly atk: boolean;
  readonly attName: string;
  readonly defName: string;
  /** Account of the attacker, 0 for bandits. */
  readonly att: number;
  /** The other side were bandits. */
  readonly bot: boolean;
  /** Declared before, and laid by bandits. */
  readonly sg: boolean;
  /** Revenge is still open. */
  readonly rev: boolean;
  /** Won by the attacker, 0 to 3. */
  readonly stars: number;
  /** What the player has won or lost. */
  readonly gold: number;
  /** Change of the player's rating. */
  readonly d: number;
  /** When it began. */
  readonly at: number;
}

interface CourtScore {
  /** League. */
  readonly lg: number;
  /** Rating. */
  readonly r: number;
  /** Won as attacker. */
  readonly w: number;
  /** Lost as attacker. */
  readonly l: number;
  /** Won as defender. */
  readonly dw: number;
  /** Lost as defender. */
  readonly dl: number;
}

export interface CourtInfo extends CourtScore {
  /** Sieges can be laid now. */
  readonly on: boolean;
  /** The player's place in this period, 0 without one. */
  readonly rank: number;
  /** Number of the period. */
  readonly per: number;
  /** When it ends. */
  readonly perEnd: number;
  /** League and rank of the period before. */
  readonly last?: { readonly lg: number; readonly rk: number };
  /** Rating at which each league begins. */
  readonly cuts: readonly number[];
  /** Minutes of income that it costs to look for a rival now. */
  readonly search: number;
  /** The best of this period. */
  readonly top: readonly (CourtScore & { readonly tag?: string; readonly name: string })[];
  /** The last sieges, on both sides. */
  readonly runs: readonly CourtRun[];
  readonly bond: CourtBond;
}

/** A rival as the scouts saw him: without traps and hidden posts. */
export interface CourtFind {
  readonly id: number;
  /** So long he can be besieged. */
  readonly until: number;
  readonly foe: {
    readonly name: string;
    /** Level of his stone. */
    readonly lv: number;
    /** His rating. */
    readonly r: number;
    /** They are bandits. */
    readonly bot: boolean;
    /** It is for revenge. */
    readonly rev: boolean;
    /** Gold that lies open in his stone, and the most that can come to the besieger's treasury. */
    readonly est: { readonly open: number; readonly st: number };
  };
  /**
   * How his squad would fare there by the AI's plan, whose heroes it was, and whom the lord had chosen for it; absent where
   * nobody could tell.
   */
  readonly trial?: {
    readonly odds: Odds;
    readonly fall: number;
    /** The share of the stone that it would drain, won or lost: gold goes by that. Absent in an older find. */
    readonly drained?: number;
    readonly squad: readonly number[];
    readonly tm?: CourtTeam;
  };
  /** Gold for the next search. */
  readonly next: number;
  /** His court, and the seed of its terrain. */
  readonly def: { readonly layout: CourtLayout; readonly terr: number };
}

export interface CourtResult {
  readonly stars: number;
  /** Destroyed share of what counts. */
  readonly pct: number;
  /** The stone has fallen. */
  readonly hq: boolean;
  /** Seconds that it took. */
  readonly t: number;
  /** Names of the fallen. */
  readonly fallen: readonly string[];
  /** Names of those who were called back. */
  readonly back: readonly string[];
  /** Guards that have fallen. */
  readonly guards: number;
  readonly loot: { readonly gold: number; readonly chest?: number; readonly crystal?: number };
  /** Change of the rating. */
  readonly rating: number;
  /** Siege engines that were destroyed. */
  readonly eng: readonly string[];
}

type None = Readonly<Record<never, never>>;

/** A siege that was fought: `su` with its groups and aims, `gold` what the player has won or lost. */
export interface CourtReplay {
  /** How it began, with its groups and aims. */
  readonly su: CourtSetup;
  /** What the attacker ordered. */
  readonly evs: readonly CourtEvent[];
  /** Won or lost by whoever asks. */
  readonly gold: number;
  /** The besieged lord asks. */
  readonly ours: boolean;
}

/** What a lord has ordered in a siege, with the groups and aims that it began with. */
export interface SiegeOrders {
  readonly id: number;
  readonly evs: readonly CourtEvent[];
  readonly grp?: readonly number[];
  readonly pri?: readonly string[];
}

/** `courtOp` by its `op`. */
export interface CourtOps {
  /** `foe` to take revenge on. */
  find: Call<{ readonly next?: 1; readonly foe?: number }, CourtFind>;
  /** Forgets the rival that was found. */
  cancel: None;
  /** Sets out against him; `flagCost` is the gold for each flag, `est` what his stone holds by now. */
  go: Light<
    { readonly id: number },
    { readonly su: CourtSetup; readonly flagCost: number; readonly est: CourtFind['foe']['est'] }
  >;
  /** Hands in what was ordered; without groups and aims when nobody has seen the battle. */
  end: Light<SiegeOrders, CourtResult>;
  /** The same while it goes on: should its lord never come back, it ends by that. */
  hold: Light<SiegeOrders>;
  /** Binds the player to an ally's stone. */
  bond: Call<{ readonly to: number }, { readonly bond: CourtBond }>;
  unbond: Call<{ readonly to: number }, { readonly bond: CourtBond }>;
}

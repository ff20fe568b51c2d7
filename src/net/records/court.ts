import type { CourtLayout } from '../../core/types/court';
import type { CourtEvent, CourtSetup } from '../../core/types/siege';
import type { Call } from '../calls';

/** Sieges of the Stone Court. Times are server ms. */

export interface CourtBond {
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
  readonly att: number;
  readonly bot: boolean;
  /** A declared siege. */
  readonly sg: boolean;
  /** Revenge is still open. */
  readonly rev: boolean;
  readonly stars: number;
  readonly gold: number;
  /** Change of the rating. */
  readonly d: number;
  readonly at: number;
}

interface CourtScore {
  readonly lg: number;
  readonly r: number;
  /** Won and lost as attacker, then as defender. */
  readonly w: number;
  readonly l: number;
  readonly dw: number;
  readonly dl: number;
}

export interface CourtInfo extends CourtScore {
  readonly on: boolean;
  /** 0 without a rank. */
  readonly rank: number;
  readonly per: number;
  readonly perEnd: number;
  readonly last?: { readonly lg: number; readonly rk: number };
  readonly cuts: readonly number[];
  /** Minutes of income that it costs to look for a rival now. */
  readonly search: number;
  readonly top: readonly (CourtScore & { readonly tag?: string; readonly name: string })[];
  readonly runs: readonly CourtRun[];
  readonly bond: CourtBond;
}

/** A rival as the scouts saw him: without traps and hidden posts. */
export interface CourtFind {
  readonly id: number;
  readonly foe: {
    readonly name: string;
    readonly lv: number;
    readonly r: number;
    readonly bot: boolean;
    readonly rev: boolean;
    readonly est: { readonly open: number; readonly st: number };
  };
  /** Gold for the next search. */
  readonly next: number;
  readonly def: { readonly layout: CourtLayout; readonly terr: number };
}

export interface CourtResult {
  readonly stars: number;
  readonly pct: number;
  readonly hq: boolean;
  readonly t: number;
  readonly fallen: readonly string[];
  readonly back: readonly string[];
  readonly guards: number;
  readonly loot: { readonly gold: number; readonly chest?: number; readonly crystal?: number };
  readonly rating: number;
  readonly eng: readonly string[];
}

type None = Readonly<Record<never, never>>;

/** A siege that was fought: `su` with its groups and aims, `gold` what it took from the stone. */
export interface CourtReplay {
  readonly su: CourtSetup;
  readonly evs: readonly CourtEvent[];
  readonly gold: number;
}

/** `courtOp` by its `op`. */
export interface CourtOps {
  /** `foe` to take revenge on. */
  find: Call<{ readonly next?: 1; readonly foe?: number }, CourtFind>;
  cancel: None;
  go: Call<{ readonly id: number }, { readonly su: CourtSetup; readonly flagCost: number }>;
  end: Call<
    {
      readonly id: number;
      readonly evs: readonly CourtEvent[];
      readonly grp: readonly number[];
      readonly pri: readonly string[];
    },
    CourtResult
  >;
  bond: Call<{ readonly to: number }, { readonly bond: CourtBond }>;
  unbond: Call<{ readonly to: number }, { readonly bond: CourtBond }>;
}

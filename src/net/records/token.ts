import type { Call } from '../calls';

/** The token of the realm. Amounts are thousandths of a PVN unless they say otherwise; times are server ms. */

export interface TokenState {
  readonly n: number;
  readonly earned: number;
  readonly spent: number;
  readonly title?: string;
  /** Dug in all. */
  readonly ore: number;
  readonly test: boolean;
  readonly on: boolean;
  /** 1 and more: the terms are accepted; between 0 and 1 an earlier version was. */
  readonly terms: number;
  readonly gate: { readonly ok: boolean; readonly why?: string; readonly until?: number };
  /** `emit` in whole PVN. */
  readonly week: { readonly emit: number; readonly got: number; readonly cap: number };
  readonly mine?: { readonly keep: 0 | 1; readonly ore: number; readonly total: number; readonly est: number };
  readonly log: readonly TokenEntry[];
  readonly w: TokenWallet;
  /** The showcase of the month. */
  readonly vit?: TokenShowcase;
  /** Tier of the stake, 0 without one. */
  readonly st: number;
  readonly mk?: TokenMarket;
  readonly polls?: readonly TokenPoll[];
  /** The Alliance Foundation. */
  readonly av?: TokenFoundation;
}

export interface TokenEntry {
  readonly t: number;
  readonly d: number;
  readonly k: string;
  readonly info?: string;
}

export interface TokenWallet {
  readonly email?: string;
  readonly emailOk?: boolean;
  /** The account has a password; two-step verification is on. */
  readonly pass: boolean;
  readonly totp?: boolean;
  readonly addr?: string;
  readonly pending?: { readonly addr: string; readonly at: number };
  readonly wd?: {
    readonly hold?: string;
    readonly until?: number;
    readonly can: number;
    readonly warm?: number;
    readonly left: number;
    /** A share of the sum. */
    readonly fee: number;
  };
  readonly harvest?: { readonly cum: number; readonly claimed: number; readonly live: number };
  readonly stake?: number;
  readonly tier?: number;
}

export interface TokenShowcase {
  readonly early?: number;
  readonly set: string;
  readonly month: string;
  /** `pvn` in whole PVN. */
  readonly items: readonly {
    readonly id: string;
    readonly pvn: number;
    readonly cap: number;
    readonly sold: number;
    readonly serial?: number;
  }[];
}

export interface TokenMarket {
  readonly own: readonly {
    readonly id: number;
    readonly item: string;
    readonly serial: number;
    readonly lock?: number;
  }[];
  readonly list: readonly {
    readonly id: number;
    readonly item: string;
    readonly serial: number;
    readonly pvn: number;
    readonly mine: boolean;
    readonly by: string;
  }[];
}

export interface TokenPoll {
  readonly id: number;
  /** `vit`: the next showcase; else a question. */
  readonly kind: string;
  readonly month?: string;
  readonly q?: string;
  readonly opts: readonly { readonly text: string; readonly w: number; readonly n: number; readonly by?: string }[];
  readonly done: boolean;
  readonly win?: number;
  readonly mine?: number;
  /** Weight of the player's vote. */
  readonly my: number;
  readonly to: number;
  readonly propose: boolean;
}

export interface TokenFoundation {
  readonly tag: string;
  readonly n: number;
  readonly total: number;
  readonly staff: boolean;
  readonly top: readonly { readonly name: string; readonly k: number }[];
  /** Each adornment, and until when it is on. */
  readonly [adornment: string]: unknown;
}

/** `tokOp` by its `op`. Prices in whole PVN. */
export interface TokenOps {
  terms: { readonly v: number };
  mbuy: { readonly id: number };
  list: { readonly item: number; readonly pvn: number };
  unlist: { readonly id: number };
  vote: { readonly id: number; readonly k: number };
  propose: { readonly id: number; readonly text: string };
  abuy: { readonly item: string };
  donate: { readonly n: number };
}

/** `tokWalletOp` by its `op`. */
export interface TokenWalletOps {
  mail: { readonly mail: string; readonly pass?: string; readonly code?: string };
  verify: { readonly code: string };
  resend: object;
  oldCode: object;
  cancel: object;
  portal: Call<object, { readonly code: string }>;
}

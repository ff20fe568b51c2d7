import { WEEK_MS } from '../../core/spans';
import type { Light } from '../calls';

/** Parvelite (PVN), the token of the realm: thousandths of it, unless a line says otherwise. Times are server ms. */

/** Stakers see the Sky Showcase so much earlier. */
export const EARLY_HOURS = 48;
/** What a motion costs, the least that an alliance's vault takes, and how long a bought look can't be sold again. */
export const MOTION_PVN = 500;
export const DONATION_MIN = 10;
export const RESALE_MS = WEEK_MS;
/** So many of the first share what a fallen colossus, a season and a Crimson Moon pay. */
export const TOKEN_PLACES = { wboss: 200, season: 100, moon: 50 } as const;

export interface TokenState {
  /** What the player has. */
  readonly n: number;
  /** Earned so far. */
  readonly earned: number;
  /** Spent so far. */
  readonly spent: number;
  /** Title that ore and earnings have brought. */
  readonly title?: string;
  /** Dug in the keeps' mine so far. */
  readonly ore: number;
  /** It is a trial: nothing of it can be had outside the game. */
  readonly test: boolean;
  /** It can be earned and spent. */
  readonly on: boolean;
  /** From 1 on the terms are accepted; between 0 and 1 an earlier version was. */
  readonly terms: number;
  /** Whether the player may earn, else why not. */
  readonly gate: { readonly ok: boolean; readonly why?: string; readonly until?: number };
  /** What the realm pays this week, in whole PVN; what the player has had of it, and the most he can have. */
  readonly week: { readonly emit: number; readonly got: number; readonly cap: number };
  /** The player's ore in the keeps' mine, that of all, and what his is worth. */
  readonly mine?: { readonly keep: 0 | 1; readonly ore: number; readonly total: number; readonly est: number };
  /** What came and went, the newest first. */
  readonly log: readonly TokenEntry[];
  /** The player's wallet. */
  readonly w: TokenWallet;
  /** The showcase of the month. */
  readonly vit?: TokenShowcase;
  /** Tier of the stake, 0 without one. */
  readonly st: number;
  /** Numbered looks that lords sell each other. */
  readonly mk?: TokenMarket;
  /** What the Realm Council votes on. */
  readonly polls?: readonly TokenPoll[];
  /** The Alliance Foundation. */
  readonly av?: TokenFoundation;
}

export interface TokenEntry {
  /** When it was. */
  readonly t: number;
  /** What came, or below 0 what went. */
  readonly d: number;
  /** What it was for. */
  readonly k: string;
  readonly info?: string;
}

export interface TokenWallet {
  readonly email?: string;
  readonly emailOk?: boolean;
  /** The account has a password. */
  readonly pass: boolean;
  /** Two-step verification is on. */
  readonly totp?: boolean;
  /** Where withdrawals go. */
  readonly addr?: string;
  /** A new address, and from when on it holds. */
  readonly pending?: { readonly addr: string; readonly at: number };
  /** Withdrawals. */
  readonly wd?: {
    /** Why there are none now. */
    readonly hold?: string;
    /** When that is over. */
    readonly until?: number;
    /** What can be withdrawn. */
    readonly can: number;
    /** What can be later: it was earned too lately. */
    readonly warm?: number;
    /** What may still be withdrawn this week. */
    readonly left: number;
    /** A share of the sum. */
    readonly fee: number;
  };
  /** Withdrawn in all, what of it was claimed, and what waits to be. */
  readonly harvest?: { readonly cum: number; readonly claimed: number; readonly live: number };
  /** What the player has staked. */
  readonly stake?: number;
  /** Tier of that stake. */
  readonly tier?: number;
}

export interface TokenShowcase {
  /** Until then only lords with a stake can buy. */
  readonly early?: number;
  /** Which looks it shows. */
  readonly set: string;
  readonly month: string;
  /** `pvn` is the price in whole PVN. */
  readonly items: readonly {
    readonly id: string;
    readonly pvn: number;
    /** How many there are, 0 for as many as are wanted. */
    readonly cap: number;
    readonly sold: number;
    /** Number of the player's own. */
    readonly serial?: number;
  }[];
}

export interface TokenMarket {
  /** Looks that the player could sell. */
  readonly own: readonly {
    readonly id: number;
    readonly item: string;
    readonly serial: number;
    /** He can't sell it before. */
    readonly lock?: number;
  }[];
  /** Looks for sale. */
  readonly list: readonly {
    readonly id: number;
    readonly item: string;
    readonly serial: number;
    /** Price in whole PVN. */
    readonly pvn: number;
    readonly mine: boolean;
    /** Seller. */
    readonly by: string;
  }[];
}

export interface TokenPoll {
  readonly id: number;
  /** `vit`: the next showcase; else a question. */
  readonly kind: string;
  /** Month of that showcase. */
  readonly month?: string;
  /** The question. */
  readonly q?: string;
  /** What can be voted for: its weight, its votes, and who proposed it. */
  readonly opts: readonly { readonly text: string; readonly w: number; readonly n: number; readonly by?: string }[];
  /** It has been counted. */
  readonly done: boolean;
  /** Place of the winner among them. */
  readonly win?: number;
  /** Place of the player's choice. */
  readonly mine?: number;
  /** Weight of the player's vote. */
  readonly my: number;
  /** When it ends. */
  readonly to: number;
  /** Lords may propose more. */
  readonly propose: boolean;
}

export interface TokenFoundation {
  readonly tag: string;
  /** In its vault. */
  readonly n: number;
  /** Given so far. */
  readonly total: number;
  /** The player may spend it. */
  readonly staff: boolean;
  /** Who has given most. */
  readonly top: readonly { readonly name: string; readonly k: number }[];
  /** Each adornment, and until when it is on. */
  readonly [adornment: string]: unknown;
}

/** `tokOp` by its `op`. Prices in whole PVN. */
export interface TokenOps {
  /** Accepts that version. */
  terms: { readonly v: number };
  /** Buys from another lord. */
  mbuy: { readonly id: number };
  list: { readonly item: number; readonly pvn: number };
  unlist: { readonly id: number };
  /** `k` is the place of the choice. */
  vote: { readonly id: number; readonly k: number };
  propose: { readonly id: number; readonly text: string };
  /** Buys an adornment for the alliance. */
  abuy: { readonly item: string };
  /** Gives to the Alliance Foundation. */
  donate: { readonly n: number };
}

/** `tokWalletOp` by its `op`. */
export interface TokenWalletOps {
  /** `code` came to the old mail address. */
  mail: { readonly mail: string; readonly pass?: string; readonly code?: string };
  verify: { readonly code: string };
  resend: object;
  /** Has that code sent. */
  oldCode: object;
  /** Keeps the old address for withdrawals. */
  cancel: object;
  /** Opens the page for withdrawals. */
  portal: Light<object, { readonly code: string }>;
}

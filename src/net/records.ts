import type { Reward } from '../core/types/city';

/** What the server tells about the online modes. Each record is replaced whole; times are server ms. */

export interface March {
  readonly id: number;
  readonly kind: string;
  readonly state: string;
  readonly from?: number;
  readonly fromName: string;
  readonly to: number;
  readonly toName?: string;
  readonly arrive: number;
  readonly rally?: number;
  readonly [field: string]: unknown;
}

export interface WarState {
  /** The player's own city on the world map. */
  readonly me: number;
  readonly now: number;
  readonly marches: readonly March[];
  readonly rallies?: readonly { readonly id: number; readonly state: string; readonly [field: string]: unknown }[];
  readonly scouts?: readonly { readonly id: number; readonly toName: string; readonly [field: string]: unknown }[];
  readonly bossIn?: { readonly tier: number; readonly arrive: number };
  readonly [field: string]: unknown;
}

export interface AllianceState {
  /** The alliance's own record, none for a lord without one. */
  readonly ally?: { readonly id: number; readonly [field: string]: unknown } | null;
  readonly [field: string]: unknown;
}

export interface PvpState {
  readonly [field: string]: unknown;
}

export interface PvpPush {
  readonly k: 'fought' | 'defended' | 'field' | 'err';
  readonly id?: number;
  readonly won?: boolean;
  readonly name?: string;
  readonly code?: string;
}

export interface SeasonInfo {
  readonly s: number;
  readonly end: number;
  /** Region of the player's city on the world map, -1 without a place there. */
  readonly reg: number;
  readonly ally?: boolean;
  readonly awards: readonly unknown[];
}

export type RankCategory = 'power' | 'fame' | 'boss' | 'arena' | 'war' | 'ally';

export interface RankTable {
  readonly s: number;
  readonly cat: string;
  readonly reg: number;
  readonly top: readonly {
    readonly id: number;
    readonly name: string;
    readonly tag?: string;
    readonly score: number;
  }[];
  readonly me?: { readonly rank: number; readonly score: number };
  readonly total: number;
  readonly fin?: boolean;
}

export interface NeighTable {
  readonly me: number;
  readonly rows: readonly { readonly id: number; readonly name: string; readonly [measure: string]: unknown }[];
}

export interface RaceRecord {
  readonly cfg?: unknown;
  readonly [field: string]: unknown;
}

export interface GemRecord {
  readonly n: number;
  readonly bag?: Reward | Readonly<Record<string, unknown>>;
  readonly [field: string]: unknown;
}

export interface TokenState {
  readonly n: number;
  readonly st?: number;
  readonly log?: readonly { readonly k: string; readonly [field: string]: unknown }[];
  readonly [field: string]: unknown;
}

export interface ChatMessage {
  readonly id: number;
  readonly ch: 'w' | 'a' | 'p';
  readonly time: number;
  readonly from?: number;
  readonly name?: string;
  readonly tag?: string;
  readonly st?: number;
  readonly af?: boolean;
  readonly to?: number;
  readonly toName?: string;
  readonly text?: string;
  readonly sys?: string;
  readonly args?: Readonly<Record<string, unknown>>;
}

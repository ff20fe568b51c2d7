import type { Reward } from '../core/types/city';

/** What the server tells about the online modes. Each record is replaced whole; times are server ms. */

/** A party on the road. */
export interface WarMarch {
  readonly id: number;
  /** `help`: reinforcements; `car`, `esc`: against or with a caravan; `rally`: part of a common attack; else a raid. */
  readonly kind: string;
  readonly state: 'out' | 'back' | 'station' | 'gather';
  readonly from: number;
  readonly fromName: string;
  readonly to: number;
  readonly toName: string;
  /** Its heroes; a party that comes back with none brings nobody home. */
  readonly n: number;
  readonly depart: number;
  readonly arrive: number;
  /** When it is home again, and when it turned. */
  readonly back?: number;
  readonly ret?: number;
  /** A place that is no city: a boss, a nest, a caravan, or where it turned. */
  readonly bx?: number;
  readonly by?: number;
  /** The city where its rally gathers. */
  readonly via?: number;
  readonly rally?: number;
  readonly won?: boolean;
  readonly part?: string;
  readonly boss?: number;
  readonly nest?: number;
  /** Tactics of the defence and of the attack. */
  readonly dtac?: string;
  readonly atac?: string;
  /** What a scout saw: the defence's tactic, and when. */
  readonly sc?: readonly [tactic: string, at: number];
  readonly eng?: readonly (readonly [kind: string, level: number])[];
}

export interface WarRally {
  readonly id: number;
  readonly state: string;
  /** The city of the lord who called it. */
  readonly by: number;
  readonly byName: string;
  readonly to: number;
  readonly toName: string;
  readonly part?: string;
  readonly boss?: number;
  readonly nest?: number;
  /** When it sets out. */
  readonly end: number;
  readonly players: number;
  readonly heroes?: number;
  readonly arrive?: number;
  readonly mine?: boolean;
}

export interface WarState {
  /** The player's own city on the world map. */
  readonly me: number;
  readonly now: number;
  readonly marches: readonly WarMarch[];
  readonly rallies?: readonly WarRally[];
  readonly scouts?: readonly {
    readonly id: number;
    readonly to?: number;
    readonly toName: string;
    readonly depart?: number;
    readonly arrive?: number;
  }[];
  /** A boss of the map that marches on the city. */
  readonly bossIn?: { readonly tier: number; readonly arrive: number } | undefined;
  readonly hour?: { readonly on: boolean; readonly to: number };
  /** Raids that have been declared and not yet left. */
  readonly threats?: readonly {
    readonly id: number;
    readonly at: number;
    readonly byName: string;
    readonly part: string;
  }[];
  readonly allyIn?: readonly {
    readonly id: number;
    readonly rally?: number;
    readonly to: number;
    readonly toName: string;
    readonly arrive: number;
  }[];
  /** Heroes of allies who stand in the city. */
  readonly help?: number;
  readonly tac?: { readonly att: string; readonly def: string };
  /** Until when the city can't be raided, and which shield it is. */
  readonly shield?: number;
  readonly sleep?: boolean;
  readonly newbie?: boolean;
  /** Until when no new shield can be bought. */
  readonly shieldCd?: number;
  readonly sleepFree?: boolean;
  /** Reports that nobody has opened yet. */
  readonly unread?: number;
  /** The lord's moves: how many he may play, those of his attacks, and of his defence (null leaves them to the city). */
  readonly mv?: { readonly slots: number; readonly att: readonly string[]; readonly def?: readonly string[] | null };
  /** Rights of revenge. */
  readonly rev?: readonly { readonly foe: number; readonly until: number }[];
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
  /** Ids of what the player has won in earlier seasons. */
  readonly awards: readonly string[];
}

export interface RankTable {
  readonly s: number;
  readonly cat: string;
  readonly reg: number;
  readonly top: readonly {
    /** A lord, or an alliance in the table of alliances. */
    readonly id: number;
    readonly name: string;
    readonly tag?: string;
    /** Members of an alliance. */
    readonly n?: number;
    readonly reg?: number;
    readonly score: number;
  }[];
  readonly me?: { readonly rank: number; readonly score: number };
  readonly total: number;
  /** The season is over. */
  readonly fin?: boolean;
}

export interface NeighRow {
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
  /** Distance in km. */
  readonly d: number;
  /** Of the ten strongest heroes. */
  readonly power: number;
  /** Gained this season. */
  readonly fame: number;
  /** Raids won and repelled in the last seven days. */
  readonly raid: number;
  readonly def: number;
}

export interface NeighTable {
  /** The own city, 0 without a place on the map. */
  readonly me: number;
  readonly rows: readonly NeighRow[];
}

/** Kills under the Crimson Moon. */
export interface MoonBoard {
  /** The moon is up. */
  readonly open: boolean;
  /** Risings and settings: the moon's number is half of it and one more. Below 0 before any moon has set. */
  readonly n: number;
  readonly at: number;
  readonly end: number;
  readonly next: number;
  readonly top: readonly { readonly name: string; readonly tag?: string; readonly score: number }[];
  readonly me?: { readonly rank: number; readonly score: number };
  readonly total: number;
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

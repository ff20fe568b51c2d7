import type { FieldBattleInput } from '../../core/types/battle';
import type { PvpTactic } from '../../game/online/pvp';

/** Battles between the lords of the New Realm: arena, fields, hills, throne. Times are server ms. */

export interface ArenaFoe {
  readonly id: number;
  readonly lg: number;
  /** A Shadow Lord, led by the server. */
  readonly ai: boolean;
  readonly name: string;
  readonly tag?: string;
  readonly banner: number;
  readonly power: number;
  readonly rating: number;
  /** Heroes. */
  readonly n: number;
  readonly face?: string;
}

export interface ArenaFight {
  readonly id: number;
  /** The player attacked; `won` is always the attacker's, and so is the change `d` of the rating. */
  readonly mine: boolean;
  readonly won: boolean;
  readonly d: number;
  readonly att: number;
  readonly attName: string;
  /** 0 for a Shadow Lord. */
  readonly def: number;
  readonly defName: string;
  readonly canRev: boolean;
  readonly rev: boolean;
  readonly time: number;
}

interface Army {
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
}

export interface FieldEntry {
  readonly id: number;
  readonly kind: 'week' | 'war' | 'hill';
  /** -1 for a battle that is about no hill. */
  readonly hill: number;
  readonly a: Army;
  /** Missing until an opponent is found. */
  readonly b?: Army;
  readonly mine: 'a' | 'b';
  readonly at: number;
  readonly state: 'open' | 'live' | 'done';
  readonly tac: PvpTactic;
  /** Heroes who signed up on our side, and which of them are the player's. */
  readonly signed: number;
  readonly my: readonly number[];
  readonly won?: 1 | 2;
  readonly end?: number;
  /** Who declared it. */
  readonly by?: string;
}

export interface HillState {
  readonly id: number;
  readonly ally?: Army;
  readonly until: number;
  readonly safe: number;
  /** The battle for it that is to come. */
  readonly fight?: number;
}

export type ThroneTitle = 'builder' | 'hunter' | 'trader' | 'jester';

export interface ThroneState {
  readonly lord?: { readonly name: string; readonly ally: { readonly tag: string } };
  readonly me: boolean;
  /** `user` is 0 while nobody holds it; `next`: when it may be given on. */
  readonly titles: readonly {
    readonly id: ThroneTitle;
    readonly user: number;
    readonly name: string;
    readonly until: number;
    readonly next: number;
  }[];
  readonly reqs: readonly { readonly title: ThroneTitle; readonly user: number; readonly name: string }[];
  readonly asked?: ThroneTitle;
}

export interface PvpState {
  readonly lg: number;
  readonly rating: number;
  readonly tickets: number;
  readonly honor: number;
  readonly drum: boolean;
  /** Ratings at which the leagues begin, where they differ from their own. */
  readonly cuts?: readonly number[];
  readonly season: number;
  readonly seasonEnd: number;
  readonly w: number;
  readonly l: number;
  readonly best: number;
  /** -1 without a season before this one. */
  readonly lastLg: number;
  readonly foes: readonly ArenaFoe[];
  readonly fights: readonly ArenaFight[];
  readonly rank: readonly {
    readonly id: number;
    readonly lg: number;
    readonly tag?: string;
    readonly name: string;
    readonly w: number;
    readonly l: number;
    readonly rating: number;
    readonly face?: string;
  }[];
  /** In the alliance; empty without one. */
  readonly role: string;
  readonly fields: readonly FieldEntry[];
  readonly weekly: number;
  readonly declareAt: number;
  readonly allies: readonly (Army & { readonly n: number })[];
  readonly hills: readonly HillState[];
  readonly hillDay: { readonly from: number; readonly to: number };
  readonly throne: ThroneState;
  /** Tickets bought today; colours owned, and the one that flies. */
  readonly bought: number;
  readonly banners: readonly number[];
  readonly banner: number;
}

/** What has just happened; `err` says why it failed. */
export interface PvpPush {
  readonly k: 'fought' | 'defended' | 'field' | 'err';
  readonly id?: number;
  readonly won?: boolean;
  readonly name?: string;
  readonly err?: string;
}

// Recorded battles

export interface ArenaRecord {
  readonly input: FieldBattleInput;
  readonly att: number;
  readonly def: number;
  readonly won: boolean;
  readonly d: number;
  readonly ai: boolean;
}

export interface FieldRecord {
  readonly input: FieldBattleInput;
  /** By account: its side, the places of its fighters, its name. */
  readonly own: Readonly<Record<string, { readonly s: 0 | 1; readonly i: readonly number[]; readonly n: string }>>;
  readonly state: string;
  readonly at: number;
  /** Server time for each second of the battle. */
  readonly ms: number;
  readonly kind: FieldEntry['kind'];
  readonly hill: number;
}

/** Calls of the panel, each with what it takes. */
export interface PvpOps {
  /** `rev`: the fight to take revenge for, 0 for none. */
  pvpArenaFight: { readonly foe: number; readonly rev: number };
  /** Id 0 is this week's battle; no heroes withdraw the player's. */
  pvpFieldSign: { readonly id: number; readonly heroes: readonly number[] };
  pvpFieldTactic: { readonly id: number; readonly tac: PvpTactic };
  /** `hd`: on Hill Day. */
  pvpDeclare: ({ readonly to: number } | { readonly hill: number }) & { readonly hours: number; readonly hd: boolean };
  pvpGiveTitle: { readonly title: ThroneTitle } & ({ readonly name: string } | { readonly user: number });
  pvpAskTitle: { readonly title: ThroneTitle };
  pvpShopBuy: { readonly item: string; readonly hero?: number; readonly color?: number };
}

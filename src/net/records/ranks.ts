import type { SeasonTier } from '../../game/online/season';

/** The tables of the rankings: seasons, neighbours, the Crimson Moon, wonders. */

export interface SeasonInfo {
  /** Number of the season. */
  readonly s: number;
  /** When it ends. */
  readonly end: number;
  /** Region of the player's city on the world map, -1 without a place there. */
  readonly reg: number;
  /** The player is in an alliance. */
  readonly ally?: boolean;
  /** Ids of what the player has won in earlier seasons. */
  readonly awards: readonly string[];
}

export interface RankTable {
  /** Number of the season. */
  readonly s: number;
  /** What it counts: power, fame, bosses and so on. */
  readonly cat: string;
  /** Region, -1 for the world. */
  readonly reg: number;
  readonly top: readonly {
    /** A lord, or an alliance in the table of alliances. */
    readonly id: number;
    readonly name: string;
    /** Of the alliance. */
    readonly tag?: string;
    /** The name of a lord's alliance. */
    readonly ally?: string;
    /** Members of an alliance. */
    readonly n?: number;
    /** Region of his city. */
    readonly reg?: number;
    /** The lord, or who leads the alliance. */
    readonly face?: string;
    /** What the place brings at the end of the season. */
    readonly pays?: SeasonTier | undefined;
    /** The chest that comes with it, where it isn't that of the place. */
    readonly chest?: SeasonTier | undefined;
    readonly score: number;
  }[];
  readonly me?: { readonly rank: number; readonly score: number };
  /** How many have a place in it. */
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
  /** Raids won in the last seven days. */
  readonly raid: number;
  /** Raids repelled in the last seven days. */
  readonly def: number;
  readonly face?: string;
}

export interface NeighTable {
  /** The own city, 0 without a place on the map. */
  readonly me: number;
  readonly rows: readonly NeighRow[];
}

interface ScoreRow {
  readonly name: string;
  readonly tag?: string;
  readonly score: number;
  readonly face?: string;
}

/** Kills under the Crimson Moon. */
export interface MoonBoard {
  /** The moon is up. */
  readonly open: boolean;
  /** Risings and settings: the moon's number is half of it and one more. Below 0 before any moon has set. */
  readonly n: number;
  /** When the kills were last counted. */
  readonly at: number;
  /** When the moon sets. */
  readonly end: number;
  /** When they are counted again, 0 while it is down. */
  readonly next: number;
  /** The score is kills. */
  readonly top: readonly ScoreRow[];
  readonly me?: { readonly rank: number; readonly score: number };
  /** How many have a place in it. */
  readonly total: number;
}

export interface WonderBoard {
  /** `score`: days of work in a lord's wonders. */
  readonly top: readonly ScoreRow[];
  readonly me?: { readonly rank: number; readonly score: number };
  /** How many have a place in it. */
  readonly total: number;
}

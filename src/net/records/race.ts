/** The Realm Race: points in slots of four hours. */

export interface RaceRecord {
  /** Number of the slot that `pts`, `got` and `kinds` belong to. */
  readonly n: number;
  /** Points in it. */
  readonly pts: number;
  /** Chests of the slot that have been paid, a bit for each. */
  readonly got: number;
  /** The player's points today. */
  readonly day: number;
  /** Points of the alliance today. */
  readonly ally?: number;
  /** Points in the slot by what they were for. */
  readonly kinds: Readonly<Record<string, number>>;
  /** Where he stands this week, 0 for nowhere, and by how many points the next one is ahead of him, or behind the first. */
  readonly week?: { readonly rank: number; readonly pts: number; readonly name?: string; readonly gap?: number };
  /** The best of last week. */
  readonly champ?: { readonly name: string; readonly until: number };
  /** Goes unchanged to the functions of the schedule. */
  readonly cfg: unknown;
}

export type RaceScope = 'slot' | 'day' | 'ally';

export interface RaceBoard {
  /** What it counts. */
  readonly sc: RaceScope;
  /** A region, -1 for the world. */
  readonly reg: number | 'me';
  /** The best; `id` is an alliance in the table of alliances. */
  readonly top: readonly {
    readonly id: number;
    readonly name: string;
    readonly tag?: string;
    readonly face?: string;
    readonly score: number;
  }[];
  readonly me?: { readonly rank: number; readonly score: number };
  /** How many have a place in it. */
  readonly total: number;
}

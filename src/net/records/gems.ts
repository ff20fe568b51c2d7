/** Gems, and what they are spent on. */

export interface GemRecord {
  /** Gems in hand. */
  readonly n: number;
  /** Uses of each item in its day or week. */
  readonly used: Readonly<Record<string, number>>;
  /** Seconds that the hired builder has saved today. */
  readonly skip: number;
  /** Haste Writs and Relay Horses in the bag. */
  readonly bag: { readonly m50: number; readonly m30: number };
  /** Days of login in a row. */
  readonly streak: number;
  /** What came and went: why, when and how many. */
  readonly log: readonly { readonly k: string; readonly t: number; readonly d: number; readonly info?: string }[];
}

/** Calls of the gem window, each with what it takes; what was bought comes as the order `_gem`. */
export interface GemOps {
  /** `max` is the price that the player has accepted for finishing a build. */
  gemSpend: { readonly item: string; readonly w: 0 | 1; readonly arg?: number; readonly max?: number };
  /** `key`: `m` and a march, or `r` and a rally. */
  gemHurry: { readonly key: string; readonly how: 'm50' | 'm30' | 'gem'; readonly cost: number };
}

import type { Fighter, TimelineEntry } from '../core/types/battle';

/** Recorded fights as the dialogs and the city show them. */

/** What can be replayed: our side always stands on the left. */
export interface FightRecord {
  /** Markup, as is `result`. */
  readonly title: string;
  readonly ours: readonly Fighter[];
  readonly theirs: readonly Fighter[];
  readonly timeline: readonly TimelineEntry[];
  readonly won: boolean;
  readonly result: string;
  /** The fight can also be seen in the city. */
  readonly show?: boolean;
  readonly watch?: string;
  readonly watchTitle?: string;
}

export interface Replay {
  readonly record: FightRecord;
  readonly sides: readonly [readonly Fighter[], readonly Fighter[]];
  readonly hp: readonly [number[], number[]];
  t: number;
  next: number;
  speed: number;
  done: boolean;
}

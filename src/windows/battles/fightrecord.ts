import type { Fighter } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';

/** How far the dialog has told a battle. */
export interface Replay {
  readonly record: BattleRecord;
  readonly sides: readonly [readonly Fighter[], readonly Fighter[]];
  readonly hp: readonly [number[], number[]];
  t: number;
  next: number;
  speed: number;
  done: boolean;
}

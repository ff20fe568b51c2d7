import { KEEP_CAMPS } from '../../core/tables/keep';
import type { FieldBattleInput, FieldBattleResult } from '../../core/types/battle';
import { resolveField } from '../battles/resolve';

/** The rules and the seconds of every battle in a Sky Keep. */
export const KEEP_BATTLE = { v: 4, maxT: 45 } as const;
/** How the boss of a room fights. */
export const ROOM_STANCE = { tac: 'wall', focus: 'strong' } as const;

/** How a battle for a zone of a Sky Keep ends: the stone breaks, a side is gone, or time is up. */
export type KeepWaveEnd = 'stone' | 'held' | 'cleared' | 'timeout';

/** `hp` is what both sides have left, attackers first; `stone` the City Stone's place among the defenders, -1 for none. */
export function keepWaveEnd(hp: readonly [readonly number[], readonly number[]], stone: number): KeepWaveEnd {
  const gone = (of: 0 | 1): boolean => hp[of].every((left) => left <= 0);
  if (stone >= 0 && (hp[1][stone] ?? 0) <= 0) return 'stone';
  if (gone(0)) return 'held';
  return gone(1) ? 'cleared' : 'timeout';
}

/** The stone among the fighters of a wave. */
const STONE = 2;

interface KeepFight {
  readonly input: FieldBattleInput;
  readonly zone: number;
  /** Two rivals meet before the zone. */
  readonly clash?: boolean;
  /** Who has won, where that has been decided already. */
  readonly won?: boolean;
}

/**
 * How a battle in a keep goes, for all who judge it or show it. Among rivals, and on a raid, whoever has lost less has won when
 * time is up; a zone is held then.
 */
export function fightKeepWave({ input, zone, clash = false, won }: KeepFight): FieldBattleResult {
  const out = resolveField(input);
  const end = keepWaveEnd(
    out.hp,
    input.b.f.findIndex(({ st }) => st === STONE),
  );
  const through = clash || zone >= KEEP_CAMPS ? out.won : end === 'stone' || end === 'cleared';
  return { ...out, won: won ?? through };
}

import type { FieldFighter, Side } from '../../core/types/battle';
import type { BattleRecord, BattleSummary } from '../../core/types/battlerecord';
import { isColossus } from './battlefns';
import { addColossi, applyTimelineEvent } from './replay';
import { battleSummary } from './summary';

/** What a recorded battle comes to. */

/** Structures and merged Colossi are no fighters that one counts. */
const counts = (one: FieldFighter | undefined): boolean => one !== undefined && !one.st && !isColossus(one);

const isHero = (one: FieldFighter | undefined): boolean =>
  one !== undefined && counts(one) && one.mon === undefined && !one.name.startsWith('#');

/** Tallies a battle, seen from its first side; `hp` is what everybody has left. */
export function fightSummary(
  lists: readonly [readonly FieldFighter[], readonly FieldFighter[]],
  timeline: BattleRecord['timeline'],
  gain: string,
  good: boolean,
): { sum: BattleSummary; hp: readonly [number[], number[]] } {
  const all = addColossi([[...lists[0]], [...lists[1]]], timeline);
  const hp = [all[0].map((one) => one.hp), all[1].map((one) => one.hp)] as const;
  for (const entry of timeline) applyTimelineEvent(hp, entry);
  const heroes = (side: Side): number => lists[side].filter(counts).length;
  // Whoever sits in a Colossus that still stands has no health of his own, and lives.
  const aboard = new Set<string>();
  for (const { ko, side, b, p = [] } of timeline) {
    if (ko === 1 && (hp[side][b] ?? 0) > 0) for (const i of p) aboard.add(`${side}:${i}`);
  }
  const down = (side: Side, i: number): boolean => (hp[side][i] ?? 0) <= 0 && !aboard.has(`${side}:${i}`);
  const fell = (side: Side): number => lists[side].filter((one, i) => counts(one) && down(side, i)).length;
  const sum = battleSummary(lists, timeline, {
    heroes: [(i) => isHero(lists[0][i]), (i) => isHero(lists[1][i])],
    fell: [fell(0), fell(1)],
    gain,
    good,
  });
  return { sum: { ...sum, heroes: [heroes(0), heroes(1)] }, hp };
}

/** When each side was down to half of its fighters; null for one that never was. Whoever sits in a Colossus still stands. */
export function halfDown(
  lists: readonly [readonly FieldFighter[], readonly FieldFighter[]],
  timeline: BattleRecord['timeline'],
): readonly [number | null, number | null] {
  const all = addColossi([[...lists[0]], [...lists[1]]], timeline);
  const hp = [all[0].map((one) => one.hp), all[1].map((one) => one.hp)] as const;
  const left: [number, number] = [lists[0].length, lists[1].length];
  const half: [number | null, number | null] = [null, null];
  for (const entry of timeline) {
    const { s, was, now } = applyTimelineEvent(hp, entry);
    // When a Colossus falls, its pilots fight on.
    if (entry.ko || entry.heal || was <= 0 || now > 0 || entry.b >= lists[s].length) continue;
    left[s]--;
    if (left[s] > 0 && 2 * left[s] <= lists[s].length) half[s] ??= entry.t;
  }
  return half;
}

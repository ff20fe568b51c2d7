import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { mergeColossus, other, spreadEven } from './battlefns';
import { SIEGE_ENGINES, WAR_MOVES } from './moves';

/** What the viewers need to play a recorded battle: its fighters, its timeline, and the health at any moment. */

/** A battle as one of its sides saw it; `won` tells whether side 0 did. */
export function seenFrom(
  side: 0 | 1,
  fighters: readonly [readonly Fighter[], readonly Fighter[]],
  timeline: readonly TimelineEntry[],
  won: boolean,
): Pick<BattleRecord, 'ours' | 'theirs' | 'timeline' | 'won'> {
  const [ours, theirs] = [fighters[side], fighters[other(side)]];
  if (side === 0) return { ours, theirs, timeline, won };
  return { ours, theirs, timeline: timeline.map((entry) => ({ ...entry, side: other(entry.side) })), won: !won };
}

type HealthTables = readonly [number[], number[]];

/** True for moves and engines that take health from the side facing the actor. */
export function hurtsOwnSide(entry: TimelineEntry): boolean {
  if (entry.mv !== undefined) return WAR_MOVES[entry.mv]?.fx === 'hurt';
  return entry.en !== undefined && SIEGE_ENGINES[entry.en]?.fx === 'hurt';
}

function applyCard(tables: HealthTables, entry: TimelineEntry) {
  const hurts = hurtsOwnSide(entry);
  const s = hurts ? other(entry.side) : entry.side;
  const hp = tables[s];
  const first = entry.p?.[0] ?? 0;
  const was = hp[first] ?? 0;
  entry.p?.forEach((i, k) => {
    const amount = entry.h?.[k] ?? 0;
    hp[i] = Math.max(0, (hp[i] ?? 0) + (hurts ? -amount : amount));
  });
  return { s, was, now: hp[first] ?? 0 };
}

function applyColossus(tables: HealthTables, entry: TimelineEntry) {
  const hp = tables[entry.side];
  const was = hp[entry.b] ?? 0;
  const merging = entry.ko === 1;
  hp[entry.b] = merging ? (entry.h?.[0] ?? 0) : 0;
  entry.p?.forEach((i, k) => {
    hp[i] = merging ? 0 : (entry.h?.[k] ?? 0);
  });
  return { s: entry.side, was, now: hp[entry.b] ?? 0 };
}

/** Changes the two health tables by one entry; tells whose health changed, from what to what. */
export function applyTimelineEvent(tables: HealthTables, entry: TimelineEntry): { s: 0 | 1; was: number; now: number } {
  if (entry.mv !== undefined || entry.en !== undefined) return applyCard(tables, entry);
  if (entry.ko) return applyColossus(tables, entry);
  const s = entry.heal ? entry.side : other(entry.side);
  const was = tables[s][entry.b] ?? 0;
  const now = entry.heal ? was + entry.dmg : Math.max(0, was - entry.dmg);
  tables[s][entry.b] = now;
  return { s, was, now };
}

/** Puts every Colossus of the battle at its place in the lists, without health until it forms. */
export function addColossi<T extends Fighter>(
  lists: readonly [T[], T[]],
  timeline: readonly TimelineEntry[],
): readonly [Fighter[], Fighter[]] {
  if (!timeline.some((entry) => entry.ko === 1)) return lists;
  const full: [Fighter[], Fighter[]] = [[...lists[0]], [...lists[1]]];
  for (const { ko, side, b, p } of timeline) {
    if (ko === 1 && p) full[side][b] = { ...mergeColossus(full[side], p), hp: 0 };
  }
  return full;
}

/** Visits every blow and heal; a Colossus' deeds are shared among its pilots. */
export function eachDamage(
  timeline: readonly TimelineEntry[],
  visit: (entry: TimelineEntry, fighter: number, amount: number) => void,
): void {
  const pilots = new Map<string, number[]>();
  for (const entry of timeline) {
    if (entry.ko === 1 && entry.p) pilots.set(`${entry.side}:${entry.b}`, entry.p);
    if (entry.ko || entry.mv !== undefined || entry.en !== undefined) continue;
    const crew = pilots.get(`${entry.side}:${entry.a}`);
    if (crew) spreadEven(entry.dmg, crew, (pilot, share) => visit(entry, pilot, share));
    else visit(entry, entry.a, entry.dmg);
  }
}

/** The lord's moves that each side played, in order. */
export function movesBySide(timeline: readonly TimelineEntry[]): [string[], string[]] {
  const moves: [string[], string[]] = [[], []];
  for (const { mv, side } of timeline) if (mv !== undefined) moves[side].push(mv);
  return moves;
}

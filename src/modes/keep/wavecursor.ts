/*
 * Tells how many fighters of a wave stand at a given second, and with how much health, by
 * replaying the fight's timeline into a cursor. The caller keeps the map of cursors by wave id;
 * waveAt fetches or makes one, advances it and counts what is left. Asked for rising seconds, it
 * applies just the entries in between.
 */
import type { FieldBattleResult, FieldFighter } from '../../core/types/battle';
import { addColossi, applyTimelineEvent } from '../../game/battles/replay';
import { GATE, type ShownWave, STONE } from './records';

/** How a wave stands that nobody looks at; time goes on where it was last asked about. */

export interface WaveCursor {
  readonly sides: readonly [readonly FieldFighter[], readonly FieldFighter[]];
  readonly hp: [number[], number[]];
  next: number;
  t: number;
}

export interface WaveCount {
  /** Attackers and defenders who stand. */
  readonly a: number;
  readonly b: number;
  /** Their health together. */
  readonly force: readonly [a: number, b: number];
  /** Health from 0 to 1, where there is one. */
  readonly gate?: number;
  readonly stone?: number;
}

export function makeCursor({ input }: ShownWave, { timeline }: FieldBattleResult): WaveCursor {
  const sides = addColossi([[...input.a.f], [...input.b.f]], timeline);
  return { sides, hp: [sides[0].map(({ hp }) => hp), sides[1].map(({ hp }) => hp)], next: 0, t: 0 };
}

export function advance(cursor: WaveCursor, { timeline }: FieldBattleResult, second: number): void {
  // Relies on entries sorted by t: it stops at the first later one, and next stays on that for the
  // following call.
  for (let entry = timeline[cursor.next]; entry && entry.t <= second; entry = timeline[++cursor.next]) {
    applyTimelineEvent(cursor.hp, entry);
  }
  cursor.t = second;
}

/**
 * With 30 left of a max of 120 this is 0.25; without a max the starting hp serves, and a max of 0
 * divides by 1.
 */
const share = ({ hp, max = hp }: FieldFighter, left: number): number => Math.max(0, left) / (max || 1);

export function waveAt(
  cursors: Map<number, WaveCursor>,
  wave: ShownWave,
  fight: FieldBattleResult,
  second: number,
): WaveCount {
  let cursor = cursors.get(wave.id);
  // Applied events can't be taken back, so an earlier second replays from the start.
  if (!cursor || second < cursor.t) {
    cursor = makeCursor(wave, fight);
    cursors.set(wave.id, cursor);
  }
  advance(cursor, fight, second);
  const { sides, hp } = cursor;
  const force: [number, number] = [0, 0];
  const count: { a: number; b: number; gate?: number; stone?: number } = { a: 0, b: 0 };
  for (const left of hp[0]) {
    if (left <= 0) continue;
    count.a++;
    force[0] += left;
  }
  sides[1].forEach((fighter, i) => {
    const left = hp[1][i] ?? 0;
    if (fighter.st === GATE) count.gate = share(fighter, left);
    else if (fighter.st === STONE) count.stone = share(fighter, left);
    else if (left > 0) {
      count.b++;
      force[1] += left;
    }
  });
  return { ...count, force };
}

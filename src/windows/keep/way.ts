import { KEEP_ZONES, WAVE_HEROES } from '../../core/tables/keep';
import { breachOdds, hallOdds, type Odds } from '../../game/online/odds';
import type { KeepRecord } from '../../net/records/keep';

/** What a squad has before it from a gate to the stone: wherever it has won, it walks on by itself. */

interface Stop {
  readonly zone: number;
  /** Who waits there, and their power. */
  readonly n: number;
  readonly pw: number;
  /** What a gate, or the stone, withstands. */
  readonly shut: number;
  /** Heroes of the alliance who stand there or on the way to it. */
  readonly mates: number;
}

/** Where somebody or something stands in its way. */
function stopsOf({ id, stone, zones = [], our = [] }: KeepRecord, gate: number): Stop[] {
  const stops: Stop[] = [];
  let mates = 0;
  for (let zone = gate; ; ) {
    const { kind, next = -1 } = KEEP_ZONES[id]?.[zone] ?? {};
    const at = zones[zone];
    if (!at) return stops;
    mates += our[zone] ?? 0;
    const door = kind === 'hall' ? stone : (at.gate ?? at.ig?.[gate]);
    const shut = door?.[0] ?? 0;
    if (shut > 0 || at.n > 0) stops.push({ zone, n: at.n, pw: at.pw, shut, mates });
    if (next < 0) return stops;
    zone = next;
  }
}

interface Party {
  readonly n: number;
  readonly power: number;
  /** Damage in a second. */
  readonly blows: number;
  /** Heroes of its alliance who reach the gate before it. */
  readonly before: number;
}

export interface Fight extends Stop {
  readonly odds: Odds;
  readonly fall: number;
  /** Seconds of their blows that the gate withstands. */
  readonly gate: number;
}

export const fightsOf = (record: KeepRecord, gate: number, { n, power, blows, before }: Party): Fight[] =>
  stopsOf(record, gate).map((stop) => {
    const mates = stop.mates + before;
    const times = Math.min(1 + mates / n, WAVE_HEROES / n);
    const isHall = KEEP_ZONES[record.id]?.[stop.zone]?.kind === 'hall';
    const seconds = isHall ? 0 : stop.shut / Math.max(1, times * blows);
    const end = isHall ? hallOdds(n, times * power, stop.pw) : breachOdds(n, times * power, stop.pw, seconds);
    return { ...stop, ...end, mates, gate: seconds };
  });

/** The one that decides how its lord sees them again. */
export const worstOf = (fights: readonly Fight[]): Fight | undefined =>
  [...fights].sort((a, b) => a.odds - b.odds || b.fall - a.fall || b.pw - a.pw)[0];

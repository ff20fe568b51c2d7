import { clamp } from '../../core/math';
import type { Fighter, Side, TimelineEntry } from '../../core/types/battle';
import { isColossus, maxOf } from '../../game/battles/battlefns';
import { applyTimelineEvent } from '../../game/battles/replay';

/** How brave both sides of a recorded battle are at any moment, and when the losers run. */

interface Stir {
  readonly t: number;
  readonly w: number;
}
type Sides<T> = readonly [T, T];

const FLOOR = { winner: 0.3, loser: 0.1 } as const;
/** The losers break early when they are far behind, late when hardly any of them are left. */
const EARLY = { after: 0.4, below: 0.5, lead: 0.12 } as const;
const LATE = { after: 0.6, below: 0.2 } as const;
/** Seconds of the show: until broken courage is gone, and until a fall or a move is forgotten. */
const COLLAPSE = 1.6;
const MEMORY = 7;
const WEIGHT = { own: 2, foe: 0.8, move: 0.12 } as const;
/** However much happens, it counts for no more than this. */
const MOST = 0.35;

/** Health of a side without merged Colossi: their pilots' counts already. */
export function healthPool(side: readonly Fighter[]): number {
  let sum = 0;
  for (const fighter of side) if (!isColossus(fighter)) sum += maxOf(fighter);
  return Math.max(1, sum);
}

export class BattleTimeline {
  readonly lose: Side;
  /** When the losing side runs. */
  readonly brk: number;
  private readonly times = [Number.NEGATIVE_INFINITY];
  private readonly shares: Sides<number>[];
  private readonly falls: Sides<Stir[]> = [[], []];
  private readonly moves: Sides<Stir[]> = [[], []];

  constructor(
    ours: readonly Fighter[],
    theirs: readonly Fighter[],
    timeline: readonly TimelineEntry[],
    won: boolean,
    private readonly pool: Sides<number>,
    private readonly speed: number,
  ) {
    this.lose = won ? 1 : 0;
    const sides = [ours, theirs] as const;
    const hp: [number[], number[]] = [ours.map((f) => f.hp), theirs.map((f) => f.hp)];
    this.shares = [[this.share(hp[0], 0), this.share(hp[1], 1)]];
    const last = timeline.at(-1)?.t ?? 0;
    let brk = last;
    for (const entry of timeline) {
      const { s, was, now } = applyTimelineEvent(hp, entry);
      const { t } = entry;
      if (entry.mv !== undefined || entry.en !== undefined) this.moves[entry.side].push({ t, w: WEIGHT.move });
      else if (!entry.ko && !entry.heal && was > 0 && now <= 0) {
        const fallen = sides[s][entry.b];
        this.falls[s].push({ t, w: clamp((fallen ? maxOf(fallen) : 0) / pool[s], 0.02, 0.1) });
      }
      const shares = [this.share(hp[0], 0), this.share(hp[1], 1)] as const;
      this.times.push(t);
      this.shares.push(shares);
      if (t < brk && this.breaks(shares, t, last)) brk = t;
    }
    this.brk = brk;
  }

  private share(hp: readonly number[], side: Side): number {
    let sum = 0;
    for (const health of hp) sum += Math.max(0, health);
    return Math.min(1, sum / this.pool[side]);
  }

  private breaks(shares: Sides<number>, t: number, last: number): boolean {
    const left = shares[this.lose];
    const lead = shares[this.lose ? 0 : 1] - left;
    const early = t >= EARLY.after * last && left < EARLY.below && lead > EARLY.lead;
    return early || (t >= LATE.after * last && left < LATE.below);
  }

  private effect(list: readonly Stir[], weight: number, t: number): number {
    let sum = 0;
    for (const one of list) {
      if (one.t > t) break;
      sum += weight * one.w * Math.max(0, 1 - (t - one.t) / (MEMORY * this.speed));
    }
    return MOST * (1 - Math.exp(-sum / MOST));
  }

  private sharesAt(t: number): Sides<number> {
    let lo = 0;
    let hi = this.times.length - 1;
    while (lo < hi) {
      const mid = (lo + hi + 1) >> 1;
      if ((this.times[mid] ?? 0) <= t) lo = mid;
      else hi = mid - 1;
    }
    return this.shares[lo] ?? [1, 1];
  }

  /** Courage of a side, 0 to 1. */
  at(side: Side, t: number): number {
    const foe: Side = side ? 0 : 1;
    const shares = this.sharesAt(t);
    const own = shares[side];
    const shaken =
      this.effect(this.falls[foe], WEIGHT.foe, t) +
      this.effect(this.moves[side], 1, t) -
      this.effect(this.falls[side], WEIGHT.own, t);
    const morale = clamp(0.15 + 0.7 * own + 0.4 * (own - shares[foe]) + shaken, 0, 1);
    if (side !== this.lose) return Math.max(FLOOR.winner, morale);
    const held = t < this.brk ? 1 : Math.max(0, 1 - (t - this.brk) / (COLLAPSE * this.speed));
    return held * Math.max(FLOOR.loser, morale);
  }
}

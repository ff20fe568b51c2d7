import { BOSS_FALL_FIRST, type BossFall } from '../../../src/game/online/trips';
import type { WorldBossEntry } from '../../../src/net/records/world';
import type { Champion } from './champions';
import type { BossFight } from './worldbosses';

export interface Blow {
  readonly account: number;
  readonly damage: number;
  readonly champion: Champion;
}

/** Bosses that only some lords can see and fight. */
export interface OwnBosses {
  has(tier: number): boolean;
  /** The alliance that fights it. */
  of(tier: number): number;
  meet(tier: number, account: number, now: number): BossFight | null;
  /** By how much more its alliance deals to it than to others. */
  bonus(tier: number): number;
  /** Takes what the squads of one fight have dealt, the last blow last; true when the boss falls by it. */
  hit(tier: number, blows: readonly Blow[], now: number): boolean;
  live(account: number, now: number): WorldBossEntry[];
  /** Until when whoever falls there is hurt; 0 when he dies. */
  hurt(now: number): number;
  /** Ms on the way there; null for the usual road. */
  road(distance: number): number | null;
}

/** What an alliance gives its member in war: shares that are added. */
export interface Perks {
  readonly defence: number;
  readonly march: number;
  readonly loot: number;
  readonly boss: number;
}

/** How a boss fell, as each of those who struck it is told by his place; `places` are all of them, the best first. */
export function fallOf(
  tier: number,
  places: readonly (readonly [account: number, dealt: number])[],
  nameOf: (account: number) => string,
): (place: number) => BossFall {
  const total = Math.round(places.reduce((sum, [, dealt]) => sum + dealt, 0));
  const rows = (from: number, to: number): BossFall['who'] =>
    places.slice(from, to).map(([id, dealt]) => ({ name: nameOf(id), dmg: Math.round(dealt) }));
  const first = rows(0, BOSS_FALL_FIRST);
  return (place) => ({ tier, total, who: place < BOSS_FALL_FIRST ? first : [...first, ...rows(place, place + 1)] });
}

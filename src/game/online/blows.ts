import { mapBoss } from '../../core/map/land';
import { mulberry32 } from '../../core/rand';
import type { Fighter } from '../../core/types/battle';
import { twoTeamBattle } from '../battles/twoteam';

/** What a party usually does to a beast that outlives a fight: its lord reads the same wherever he is told of it. */

export interface Blow {
  /** So many of the party usually fall. */
  readonly fall: number;
  readonly deals: number;
  /** The beast falls in every fight that was tried. */
  readonly fells: boolean;
}

/** The beast as its foes meet it. */
export const asFoe = (hp: number, atk: number, stroke: Pick<Fighter, 'cd' | 'cleave'>): Fighter => ({
  ...{ name: '', cls: 'warrior', level: 1, mon: 'wb', hp, atk },
  ...stroke,
});

const FIGHTS = 5;

export function usualBlow(party: readonly Fighter[], foe: Fighter): Blow {
  let [fall, left] = [0, 0];
  for (let seed = 1; seed <= FIGHTS; seed++) {
    const { hp } = twoTeamBattle(mulberry32(seed), party, [foe]);
    fall += hp[0].filter((health) => health <= 0).length;
    left += Math.max(0, hp[1][0] ?? 0);
  }
  return { fall: Math.round(fall / FIGHTS), deals: foe.hp - left / FIGHTS, fells: left === 0 };
}

/** Minutes of income that so much damage to a boss of the map is worth, `max` being its full health. */
export function blowMinutes(tier: number, damage: number, max: number): number {
  const { hitMins, cap = hitMins } = mapBoss(tier);
  return Math.min(cap, (hitMins * damage) / max);
}

/** Minutes of income that its fall brings a lord who has dealt so much of all the damage. */
export const fallMinutes = (tier: number, dealt: number, total: number): number =>
  (mapBoss(tier).killMins * dealt) / total;

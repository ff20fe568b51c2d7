import type { Spot } from '../../art/models/kit';
import { stands } from './fighters';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/**
 * Where two fronts stand apart, their first ranks run out and meet in the strip between them. Each of them fights there
 * for a while, is thrown back into his own ranks, and comes again; the others press on behind them.
 */

/** Seconds from one sally to the next, and the share of them that he is back among his own. */
const BOUT = { seconds: 7, back: 0.24 } as const;
/** The first rank stands no farther out than this. */
const FIRST = 2.6;
/** How far past the middle of the strip one gets, at least and at most: so both sides mix. */
const PAST = { least: -0.5, most: 1.9 } as const;
/** They fight so much farther apart than they stand in their rank. */
const WIDER = 0.4;
/** How far the others press on, in shares of the strip, and how much that comes and goes. */
const PRESS = { usual: 0.45, more: 0.42 } as const;
/** How far they drift to their sides meanwhile, and in how many seconds there and back. */
const DRIFT = { metres: 1.5, seconds: 11 } as const;
/** From so near he looks at his foe. */
const NEAR = 5;
/** Clouds of dust that each of them raises in a second. */
const DUSTY = 3;
const DUST = {
  ...{ n: 2, jitter: 1.6, spread: 0.5, vy: 0.35, drag: 0.9 },
  ...{ size: 1.1, grow: 2.8, life: 2.3, c0: 0xe6d4b0, c1: 0xf4ead6, a: 0.95 },
} as const;

const share = (n: number): number => n - Math.floor(n);
/** Neighbours don't do the same at the same time. */
const ownShare = ({ index, side }: ShowFighter): number => share(0.618 * index + 0.37 * side);

/** Whether he is one of those who meet in the middle. */
export function isVan({ front: { rows, places } }: BattleShow, fighter: ShowFighter): boolean {
  return Boolean(rows?.strip) && Math.abs(places.get(fighter)?.out ?? FIRST) < FIRST;
}

/** How far before his place he fights right now. */
function ahead(show: BattleShow, fighter: ShowFighter, strip: number, van: boolean): number {
  const own = ownShare(fighter);
  const phase = share(show.time / BOUT.seconds + own);
  if (!van) return strip * (PRESS.usual + PRESS.more * Math.sin(2 * Math.PI * phase));
  if (phase > 1 - BOUT.back) return 0;
  const out = Math.abs(show.front.places.get(fighter)?.out ?? 0);
  return strip / 2 + out + PAST.least + (PAST.most - PAST.least) * share(7.3 * own);
}

/** Where he fights right now; after the end everybody stays where he is. */
export function spotInLine(show: BattleShow, fighter: ShowFighter): Spot {
  const { front, ax, az, axis } = show;
  const [v, y] = axis;
  const { homeX, homeZ, guard } = fighter;
  const [x, z] = [homeX + v * front.at, homeZ + y * front.at];
  const strip = front.rows?.strip ?? 0;
  if (!strip) return [x, z];
  if (show.ended) return [fighter.x, fighter.z];
  const van = isVan(show, fighter);
  const far = ahead(show, fighter, strip, van);
  const drift = DRIFT.metres * Math.sin(2 * Math.PI * (show.time / DRIFT.seconds + 3.7 * ownShare(fighter)));
  const aside = van && far > 0 ? WIDER * ((homeX - ax) * y - (homeZ - az) * v) : drift;
  return [x + far * Math.cos(guard) + aside * y, z - far * Math.sin(guard) - aside * v];
}

/** His heading between two blows: the foe before him, if there is one. */
export function heading({ sides }: BattleShow, { x, z, side, guard }: ShowFighter): number {
  let face = guard;
  let least = NEAR * NEAR;
  for (const foe of sides[side === 0 ? 1 : 0]) {
    const d = (foe.x - x) ** 2 + (foe.z - z) ** 2;
    if (d >= least || !stands(foe)) continue;
    least = d;
    face = Math.atan2(z - foe.z, foe.x - x);
  }
  return face;
}

/** Feet that stamp and slide where they meet. */
export function raiseDust(show: BattleShow, fighter: ShowFighter, dt: number): void {
  if (show.ended || Math.random() > DUSTY * dt || !isVan(show, fighter) || !show.amb()) return;
  show.clouds().smoke(fighter.x, fighter.groundY + 0.4, fighter.z, DUST);
}

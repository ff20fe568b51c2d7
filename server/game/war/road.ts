import { siteEffects } from '../../../src/core/map/hexres';
import { tripFactor } from '../../../src/core/map/sites';
import { marchSeconds } from '../../../src/game/online/war';
import type { Site } from '../sitestore';

/** How long parties are on the road. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** One way, in ms; the own land shortens it or not, and an attack feels that of its goal. */
export function roadMs(from: Site, to: Point, hostile: boolean): number {
  const dist = Math.hypot(to.x - from.x, to.y - from.y);
  const land = siteEffects(from.land ?? null, from.built).out;
  return Math.round(
    marchSeconds(dist) * tripFactor({ x: from.x, y: from.y }, { x: to.x, y: to.y }, hostile) * land * 1000,
  );
}

import { rootOf } from '../../core/formulas/formulas';
import type { City } from '../../core/types/city';

/** What a city knows of the server's clock. Its own one stands still, or goes more slowly, while nobody plays. */

/** Tells both cities what time it is on the server. While they live through time they count on by themselves. */
export function tellTime(root: City, now: number): void {
  root.clock = now - 1000 * root.time;
}

/** The server's time in ms, as far as the city has heard of it. */
export function serverTime(city: City): number | undefined {
  const { clock, time } = rootOf(city);
  return clock === undefined ? undefined : clock + 1000 * time;
}

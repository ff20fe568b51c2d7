/*
 * Computes each bird's place from the time alone, so no bird keeps a state between frames. Every
 * flock circles a centre that itself drifts slowly around the city, and small sines loosen the
 * ranks.
 */
import type { Swarm } from './swarm';

/** Flocks of white birds that circle high above the city. */

/** Birds of each flock. */
const FLOCKS = [7, 6, 5] as const;
/**
 * Must stay the sum of FLOCKS, 7 + 6 + 5, since the pigeons' numbers in the swarm begin here.
 */
export const BIRDS = 18;
const SIZE = 1.25;

/** A poorer picture has one flock of so many. */
export const FEW_BIRDS = 5;

export function flyBirds(birds: Swarm, time: number, shown: number, rich: boolean): void {
  // Runs on through all flocks, hidden birds included, so each bird keeps its number.
  let i = 0;
  FLOCKS.forEach((count, flock) => {
    const turn = flock % 2 ? -1 : 1;
    const drift = 2.4 * flock + 0.012 * time * turn;
    const away = flock ? 18 + 5 * flock : 3;
    const [cx, cz] = [away * Math.cos(drift), away * Math.sin(drift)];
    const wide = flock ? 7 + 1.5 * flock : 11.5;
    const high = flock ? 16.6 + 1.2 * flock : 17;
    const speed = (0.16 - 0.02 * flock) * turn;
    const flying = rich ? count : flock ? 0 : FEW_BIRDS;
    for (let j = 0; j < count; j++, i++) {
      if (j >= flying || shown <= 0.01) {
        birds.hide(i);
        continue;
      }
      const angle = time * speed + 0.16 * j + 0.08 * Math.sin(0.21 * time + 1.9 * j);
      const r = wide + 1.6 * Math.sin(0.17 * time + 2.3 * j) + 0.6 * (j % 3);
      const y = high + 0.9 * Math.sin(0.43 * time + 1.3 * j) + 0.5 * (j % 2);
      // The direction of travel along the circle, for a model that faces +x; turn reverses it for
      // the flock that circles the other way.
      const heading = Math.atan2(-Math.cos(angle) * turn, -Math.sin(angle) * turn);
      birds.put(i, cx + r * Math.cos(angle), y, cz + r * Math.sin(angle), heading, SIZE * shown, 0.32 * turn);
    }
  });
}

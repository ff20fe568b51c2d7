import { dressCamp, gateGuardians, landmarks, lavaRivers } from './landmarks';
import { sideNooks } from './nooks';
import type { Site } from './place';
import { arenaRims, dressEdges, edgePoints, farRocks, floatingPieces, floorClutter } from './scatter';

/** Sets out everything that stands beside the road. What comes first takes the best places. */
export function* dressLand(site: Site, low: boolean): Generator<void> {
  yield* lavaRivers(site);
  yield* landmarks(site);
  for (const set of [sideNooks, gateGuardians, dressCamp]) {
    set(site);
    yield;
  }
  const edges = edgePoints(site);
  yield;
  dressEdges(site, edges);
  yield;
  farRocks(site);
  yield;
  arenaRims(site);
  yield;
  if (!low) floorClutter(site, edges);
  yield;
  floatingPieces(site);
}

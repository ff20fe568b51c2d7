import { dressCamp, gateGuardians, landmarks, lavaRivers } from './landmarks';
import { sideNooks } from './nooks';
import type { Site } from './place';
import { arenaRims, dressEdges, edgePoints, farRocks, floatingPieces, floorClutter } from './scatter';

/** Sets out everything that stands beside the road. What comes first takes the best places. */
export function dressLand(site: Site, low: boolean): void {
  lavaRivers(site);
  landmarks(site);
  sideNooks(site);
  gateGuardians(site);
  dressCamp(site);
  const edges = edgePoints(site);
  dressEdges(site, edges);
  farRocks(site);
  arenaRims(site);
  if (!low) floorClutter(site, edges);
  floatingPieces(site);
}

import { RIM_HALF, zoneDist } from '../../core/map/zonegeo';
import { REALM_ZONES } from '../../core/tables/zones';

/** How far the isle's features reach, in metres. */

/** Half the length of the ley line. */
export const LEY_HALF = 560;
/** Height of the sea of clouds. */
export const SEA_LEVEL = -95;

const EDGE_ZONES = REALM_ZONES.filter((zone) => zone.edge && zone.belt === undefined);

/** Whether a hunting ground that runs out to the land's end is this near. */
export function nearEdgeZone(x: number, z: number, margin: number): boolean {
  if (Math.abs(x) >= RIM_HALF || Math.abs(z) >= RIM_HALF) return false;
  return EDGE_ZONES.some((zone) => zoneDist(zone, x, z) < margin);
}

import type { BufferGeometry } from 'three';
import { townhallGeometry } from '../../art/models/buildings/castle';
import type { CastleLook } from '../../art/models/buildings/castlelook';
import { keptShape } from '../../art/models/keptshapes';
import { joinParts } from '../../art/models/kit';
import { grownParts, hasGrownParts } from '../grown';

/** What stands on the plots. */

/** Whether it can be built now; asks for what is missing. */
export const hasModel = (kind: string, crystal: boolean): boolean =>
  (kind === 'townhall' && !crystal) || hasGrownParts();

/** Nothing without a model; the caller owns the geometry. */
export function buildingModel(
  kind: string,
  level: number,
  variant?: string,
  crystal = false,
  look?: CastleLook,
): BufferGeometry | null {
  if (!hasModel(kind, crystal)) return null;
  const build = grownParts()?.buildBuildingMesh;
  const name = `building ${JSON.stringify([kind, level, variant, crystal, look])}`;
  return build
    ? keptShape(name, () => build(kind, level, variant, crystal, look))
    : joinParts(townhallGeometry(Math.max(1, level), look));
}

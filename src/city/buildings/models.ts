import type { BufferGeometry } from 'three';
import { townhallGeometry } from '../../art/models/buildings/castle';
import type { CastleLook } from '../../art/models/buildings/castlelook';
import type { buildBuildingMesh } from '../../art/models/buildings/dispatch';
import { joinParts } from '../../art/models/kit';
import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';

/**
 * What stands on the plots. A lord's first city is no more than its castle: all other buildings come in a file of their own,
 * right after its first picture.
 */

let build: typeof buildBuildingMesh | null = null;
let loading: Promise<void> | null = null;

const RETRY_MS = 10_000;

/** Never fails: what can't be had now is asked for again later. */
export function loadBuildings(): Promise<void> {
  loading ??= import('../../art/models/buildings/dispatch').then(
    (models) => {
      build = models.buildBuildingMesh;
    },
    () => {
      setTimeout(() => {
        loading = null;
      }, RETRY_MS);
    },
  );
  return loading;
}

/** The first picture of this city shows more than a castle. */
export const isGrown = (city: City): boolean =>
  isRealm(city) || city.plots.some(({ type, level }) => type !== null && type !== 'townhall' && level > 0);

/** Whether it can be built now; asks for what is missing. */
export function hasModel(kind: string, crystal: boolean): boolean {
  if (build || (kind === 'townhall' && !crystal)) return true;
  void loadBuildings();
  return false;
}

/** Nothing without a model; the caller owns the geometry. */
export function buildingModel(
  kind: string,
  level: number,
  variant?: string,
  crystal = false,
  look?: CastleLook,
): BufferGeometry | null {
  if (!hasModel(kind, crystal)) return null;
  return build?.(kind, level, variant, crystal, look) ?? joinParts(townhallGeometry(Math.max(1, level), look));
}

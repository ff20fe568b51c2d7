import { polarPoint } from '../../core/map/layout';
import { buildingLevel } from '../../core/state/city';
import { DEPTHS_MOUTHS, depthsMouthCount } from '../../core/tables/depths';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';

/** The open mouths of the Depths on the city's map. */
export const depthsMouths = (city: City): Point[] =>
  DEPTHS_MOUTHS.slice(0, depthsMouthCount(buildingLevel(city, 'mining'))).map(([r, a]) => polarPoint(r, a));

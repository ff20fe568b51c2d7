import { skySite } from '../../core/map/skysites';
import { WORLDS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { zoneRoads } from '../../game/land/isleterrain';
import type { CityView } from '../city';
import { neededParts } from '../grown';

/** What the land's picture is painted from. */
export type Land = Pick<CityView, 'wd' | 'zones' | 'isle' | 'realm'>;
/** A city's place on the map of the Sky Isles. */
export type Site = City['sky'] | null;

/** The same place always has the same land. */
export function landAt(world: number, site: Site): Land {
  const home = WORLDS[world] ?? WORLDS[0];
  const realm = home.id === 1;
  const isle = realm
    ? new (neededParts().RealmIsle)(site ? skySite(site.x, site.y) : null, zoneRoads(home.zones))
    : null;
  const wd = { ...home, ...isle?.palette };
  return { wd, zones: wd.zones, isle, realm };
}

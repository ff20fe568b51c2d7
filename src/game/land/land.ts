/*
 * Applies the place and land a city is given. Both functions return an error text for bad input
 * before changing anything, and null on success. Moving to another hex pays out the improvements
 * through `leaveLand`.
 */
import { t } from '../../core/i18n';
import { RESOURCES, tileResources } from '../../core/map/hexres';
import { normSiteLand } from '../../core/map/land';
import { hexAt } from '../../core/map/terrain';
import { said } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import type { City } from '../../core/types/city';
import { leaveLand } from './improvements';

/** The city's place and land on the world map, as the server gives them out. */

export function placeSite(root: City, x: number, y: number): string | null {
  if (Number.isNaN(x) || Number.isNaN(y)) return t('net.cmd.bad');
  // Read before `site` is overwritten; a city placed for the first time has no old hex and leaves
  // nothing.
  const before = root.site && hexAt(root.site.x, root.site.y);
  const now = hexAt(x, y);
  root.site = { x, y };
  if (before && (before.q !== now.q || before.r !== now.r)) leaveLand(root);
  return null;
}

/** The land that the city holds now; null when it holds none. */
export function setTerritory(root: City, record: unknown): string | null {
  if (record === null) {
    delete root.terr;
    return null;
  }
  const land = normSiteLand(record);
  if (!land) return t('net.cmd.bad');
  const before = root.terr?.own.length ?? 0;
  root.terr = land;
  // Only the number of hexes is compared, so swapping one for another updates the land without a
  // log line.
  if (land.own.length === before) return null;
  const held = tileResources(land);
  const list = RESOURCES.filter(({ id }) => held[id]).map(({ id, icon }) => icon + held[id]);
  const texts = { n: land.own.length, list: list.join(' ') || said('world.place.nores') };
  pushLog(root, line('world.terr.log', texts), 'info');
  return null;
}

import { keyOf } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import type { LogLine } from '../../core/state/log';
import { TOP_HALL } from '../../core/tables/buildings';
import { type LogRow, logRow } from '../../core/tables/tellers';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { hallBossNeed } from '../../game/town/build';

/** What becomes of a line of the city's log on the screen: its row says so, and for some what the city has seen before. */

type LogFate = 'event' | 'seen' | 'cheer' | 'loss' | 'feat' | 'talk';

export function isTitle({ k }: LogLine): boolean {
  const row = logRow(k);
  return 'by' in row && row.by === 'title';
}
export const fightEnd = ({ k }: LogLine): LogRow['fight'] => logRow(k).fight;
export const isFarEnd = ({ k }: LogLine): boolean => logRow(k).far === true;

/** The castle's next level has waited for this fall. */
export function freesCastle(city: City, { p = {} }: LogLine): boolean {
  const level = hallLevel(city);
  const [zone, kills] = (level < TOP_HALL && hallBossNeed(city, level + 1)) || [];
  if (zone === undefined || cityZones(city)[zone]?.bossKey !== keyOf(p['boss'])) return false;
  return city.zones[zone]?.bossKills === kills;
}

/** The lord of a hunting ground falls for the first time only once. */
function firstFall(city: City, { p = {} }: LogLine): boolean {
  const boss = keyOf(p['boss']);
  return cityZones(city).some(({ bossKey }, i) => bossKey === boss && city.zones[i]?.bossKills === 1);
}

/** Nothing has fallen to its lord's heroes before: whoever founds the New Realm has long seen that. */
export const firstOfAll = (city: City): boolean =>
  !isRealm(city) && city.zones.reduce((sum, { bossKills }) => sum + bossKills, 0) === 1;

/** So many titles of its heroes are news to a city: later each better Academy brings one after the other. */
const FIRST_TITLES = 5;
const fewTitles = ({ heroes }: City): boolean => heroes.reduce((sum, { rank = 0 }) => sum + rank, 0) <= FIRST_TITLES;

/** From this castle on a new ground takes days, and so does its boss. */
const FAR_HALL = 5;

export function logFate(city: City, line: LogLine): LogFate {
  const row = logRow(line.k);
  if ('event' in row) return row.passes ? 'seen' : 'event';
  if ('answer' in row) return 'seen';
  const { by } = row;
  if (by === 'page') return 'event';
  if (by === 'title') return fewTitles(city) ? 'cheer' : 'talk';
  if (by === 'ground') return hallLevel(city) < FAR_HALL ? 'seen' : 'feat';
  if (by === 'harm') return line.kind === 'bad' ? 'loss' : 'talk';
  if (by !== 'boss') return by;
  if (freesCastle(city, line)) return 'feat';
  const far = isRealm(city) || hallLevel(city) >= FAR_HALL;
  if (!firstFall(city, line)) return far ? 'talk' : 'cheer';
  return firstOfAll(city) || far ? 'feat' : 'cheer';
}

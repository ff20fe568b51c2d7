import { keyOf } from '../../core/said';
import { isRealm } from '../../core/state/city';
import type { LogLine } from '../../core/state/log';
import { type LogRow, logRow } from '../../core/tables/tellers';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';

/** What becomes of a line of the city's log on the screen: its row says so, and for some what the city has seen before. */

/** `feat`: a moment of its own. */
type LogFate = Exclude<LogRow['by'], 'boss' | 'title'> | 'feat';

export const isTitle = ({ k }: LogLine): boolean => logRow(k).by === 'title';
export const fightEnd = ({ k }: LogLine): LogRow['fight'] => logRow(k).fight;
export const isFarEnd = ({ k }: LogLine): boolean => logRow(k).far === true;

/** The lord of a hunting ground falls for the first time only once. */
function firstFall(city: City, { p = {} }: LogLine): boolean {
  const boss = keyOf(p['boss']);
  return cityZones(city).some(({ bossKey }, i) => bossKey === boss && city.zones[i]?.bossKills === 1);
}

/** So many titles of its heroes are news to a city: later each better Academy brings one after the other. */
const FIRST_TITLES = 5;
const fewTitles = ({ heroes }: City): boolean => heroes.reduce((sum, { rank = 0 }) => sum + rank, 0) <= FIRST_TITLES;

export function logFate(city: City, line: LogLine): LogFate {
  const { by } = logRow(line.k);
  if (by === 'title') return fewTitles(city) ? 'cheer' : 'talk';
  if (by !== 'boss') return by;
  if (!firstFall(city, line)) return 'talk';
  return city.zones.reduce((sum, { bossKills }) => sum + bossKills, 0) === 1 && !isRealm(city) ? 'feat' : 'cheer';
}

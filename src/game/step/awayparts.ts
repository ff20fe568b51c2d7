import type { City } from '../../core/types/city';
import type { CityReport, OfflineReport } from '../../core/types/report';
import type { RaidBattle } from '../defence/raiddefence';

/** A city that had to answer while its lord was away has lived through his absence in parts. */

const SUMS = [
  'treasury',
  'tax',
  'sales',
  'kills',
  'bosses',
  'levels',
  'built',
  'missions',
  'missionsOk',
  'items',
] as const;
const FINDS = ['upkeep', 'pay', 'fares', 'stone', 'stoneG', 'dig', 'legendN', 'raids', 'lost'] as const;

/** Each hero once, from the level that he had at first. */
function joinUps(before: CityReport['ups'], after: CityReport['ups']): CityReport['ups'] {
  // Many share a first name.
  const keyOf = ({ id, name }: CityReport['ups'][number]): number | string => id ?? name;
  const later = new Map(after.map((up) => [keyOf(up), up]));
  const risen = before.map((up) => ({ ...up, to: later.get(keyOf(up))?.to ?? up.to }));
  const known = new Set(before.map(keyOf));
  return [...risen, ...after.filter((up) => !known.has(keyOf(up)))];
}

function joinCities(before: CityReport | undefined, after: CityReport): CityReport {
  if (!before) return after;
  const ups = joinUps(before.ups, after.ups);
  const city: CityReport = { ...after, ups, upN: Math.max(ups.length, before.upN, after.upN) };
  if (before.since !== undefined) city.since = before.since;
  if (before.had === undefined) delete city.had;
  else city.had = before.had;
  city.earned = (before.earned ?? before.treasury) + (after.earned ?? after.treasury);
  for (const sum of SUMS) city[sum] += before[sum];
  for (const find of FINDS) if (before[find]) city[find] = before[find] + (after[find] ?? 0);
  if (before.legends) city.legends = [...before.legends, ...(after.legends ?? [])];
  return city;
}

/** What a treasury has got or lost beside what its city has earned. */
export const besidesEarned = ({ treasury, earned = treasury, fares = 0 }: CityReport): number =>
  treasury - earned + fares;

/** What the treasuries really have more or less than when their lord left, whatever happened between the parts. */
export function countTreasuries(root: City, { cities }: OfflineReport): void {
  for (const report of cities) {
    const city = report.world === 1 ? root.realm : root;
    if (city && report.had !== undefined) report.treasury = city.treasury - report.had;
  }
}

/** What an order has brought or taken after the sum was made: no city has earned it, and nobody doubles it. */
export const withGold = (report: OfflineReport, gold: readonly number[]): OfflineReport => ({
  ...report,
  cities: report.cities.map((city) => {
    const { treasury, earned = treasury, world } = city;
    return { ...city, earned, treasury: treasury + (gold[world] ?? 0) };
  }),
});

/** A raid on the home city, with what the raiders have carried off. */
export function countRaid({ cities }: OfflineReport, { won, loot }: Pick<RaidBattle, 'won' | 'loot'>): void {
  const home = cities.find(({ world }) => world === 0);
  if (!home || !won) return;
  home.raids = (home.raids ?? 0) + 1;
  home.lost = (home.lost ?? 0) + loot.gold;
}

/** One report of both parts; what is there to be seen now is the later one's. */
export const joinReports = (before: OfflineReport, after: OfflineReport): OfflineReport => ({
  ...after,
  seconds: before.seconds + after.seconds,
  away: before.away + after.away,
  capped: before.capped || after.capped,
  cities: after.cities.map((city) =>
    joinCities(
      before.cities.find(({ world }) => world === city.world),
      city,
    ),
  ),
});

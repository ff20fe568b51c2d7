import { nextZone } from '../../core/formulas/cityrules';
import { rootOf, xpToNext } from '../../core/formulas/formulas';
import { HOUR_S } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { tomeXpMul } from '../../core/tables/goods';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { bossAhead, shownShare } from '../hunt/bossdare';
import { awayLessons, offlineBudget } from '../step/away';
import { SCOUTS, scoutsOf } from '../town/build';

/** A land is explored once enough heroes have the level for it: how far they are, as the lord reads it. */

/** The weakest of the scouts whom it takes; his level is the one that counts. */
export const lastScout = (city: City): Hero | undefined => scoutsOf(city)[SCOUTS - 1];

/** What a hero has of all the experience that a level takes, in percent, `more` counted in. */
function partOf(city: City, level: number, hero: Hero, more = 0): number {
  let [have, need] = [hero.xp + more, 0];
  for (let lv = 1; lv < level; lv++) {
    const step = xpToNext(lv, isRealm(city));
    need += step;
    if (lv < hero.level) have += step;
  }
  return (100 * have) / need;
}

/** The same as a lord reads it. */
export const learnedFor = (city: City, level: number, hero: Hero): number => Math.floor(partOf(city, level, hero));

/** By how many percent so many tomes for the last of the scouts bring them nearer; he may only catch up with the next. */
export function tomeBrings(city: City, level: number, last: Hero, n = 1): number {
  const read = n * xpToNext(last.level, isRealm(city)) * tomeXpMul(last.level);
  const before = scoutsOf(city)[SCOUTS - 2];
  const most = before ? partOf(city, level, before) : Number.POSITIVE_INFINITY;
  return Math.max(0, Math.min(partOf(city, level, last, read), most) - partOf(city, level, last));
}

/** Few stay away for longer than a night: what is told of so much time has come true by the next morning. */
export const NIGHT_S = 10 * HOUR_S;
/** The same as a part of the longest absence that counts. */
export const usualAbsence = (city: City): number => Math.min(1, NIGHT_S / offlineBudget(rootOf(city), 0).cap);

/** What a hero has learned after a night, also when that is a little shorter: a level that was promised must be there. */
export const nightLessons = (city: City, hero: Hero): number => awayLessons(city, hero, NIGHT_S - HOUR_S);

/** What the last of the scouts will have of it after such a night, or another absence, as heroes learn now. */
export function learnedTonight(city: City, level: number, away = NIGHT_S): number {
  const parts = city.heroes
    .filter(({ state }) => state !== 'gone')
    .map((hero) => partOf(city, level, hero, awayLessons(city, hero, away)));
  return Math.min(100, parts.sort((a, b) => b - a)[SCOUTS - 1] ?? 0);
}

/**
 * Visits until a hero has a level: a night brings him the same part of what he has by then. Never the next one, unless he has all of
 * it by then. Endless if he learns nothing.
 */
export function visitsUntil(city: City, level: number, hero: Hero): number {
  const now = partOf(city, level, hero);
  const nights = Math.log(100 / now) / Math.log(partOf(city, level, hero, awayLessons(city, hero, NIGHT_S)) / now);
  return nights <= 1 ? 1 : Math.max(2, Math.round(nights));
}

/** As the lord leaves: notes how far they are, to be compared when he comes back. */
export function noteScouts(city: City): void {
  const zone = nextZone(city);
  const level = cityZones(city)[zone]?.minL ?? 0;
  const last = lastScout(city);
  delete city.scouts;
  if (!last || last.level >= level) return;
  city.scouts = { zone, learned: learnedFor(city, level, last) };
  const { dare } = bossAhead(city, zone) ?? {};
  if (dare) city.scouts.share = shownShare(dare.strength);
}

import { esc } from '../../core/esc';
import { nextZone } from '../../core/formulas/cityrules';
import { rootOf, xpToNext } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { DAY_S, HOUR_S, MINUTE_S } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { WARP_LEVEL } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import { clockText, durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { lastScout, NIGHT_S, nightLessons, visitsUntil } from '../../game/heroes/scouts';
import { nextToCross } from '../../game/heroes/warp';
import { missionXp } from '../../game/missions/missionend';
import { SCOUTS, scoutsOf } from '../../game/town/build';
import type { WarState } from '../../net/records/war';
import { firstName } from '../kit/kit';
import { toldMinutes } from './told';

/** The ⭐ line of the goal card: the next thing that is worth coming back for, while the goal itself takes days. */

/** Every fifth level of a hero is worth a word. */
const ROUND = 5;
/** Some look in each hour: they are told in hours what a night brings. */
const night = (): string => durationText(1000 * NIGHT_S);

/** What takes several nights takes as many days for who comes once a day, and less than half of that for who looks in often. */
function nights(n: number): string {
  const least = Math.max(1, Math.round((n * NIGHT_S) / DAY_S));
  return n > least ? t('rira.soon.days', { least, n }) : durationText(1000 * DAY_S * n);
}

function levelAfter(city: City, { level, xp }: Hero, lessons: number): number {
  let [at, left] = [level, xp + lessons];
  for (let need = xpToNext(at, isRealm(city)); left >= need; need = xpToNext(at, isRealm(city))) {
    left -= need;
    at++;
  }
  return at;
}

/** How fast a hero learns goes up and down by itself: what his lord has read of him holds for so many seconds. */
const WORD_HOLDS = 600;
const given = new WeakMap<Hero, { readonly level: number; readonly until: number }>();

/** Whether he has the level after a night. */
function byMorning(city: City, level: number, hero: Hero): boolean {
  const known = given.get(hero);
  if (levelAfter(city, hero, nightLessons(city, hero)) < level)
    return known?.level === level && city.time < known.until;
  given.set(hero, { level, until: city.time + WORD_HOLDS });
  return true;
}

/** Minutes until a hero has a level, as he learns faster the more he knows: in a new city his lord is there to see it. */
function minutesUntil(city: City, level: number, hero: Hero): number {
  const { level: at, mis, xp, xpRate = 0 } = hero;
  const mission = city.missions.list.find(({ id }) => id === mis);
  // He comes home with it.
  if (mission?.end && levelAfter(city, hero, missionXp(mission, hero)) >= level)
    return (mission.end - city.time) / MINUTE_S;
  let [had, left] = [Math.max(1, xp), -xp];
  for (let lv = 1; lv < level; lv++) {
    if (lv < at) had += xpToNext(lv, isRealm(city));
    else left += xpToNext(lv, isRealm(city));
  }
  return (had / xpRate) * Math.log1p(left / had);
}

/** The last of those whose levels the next land waits for, if their lord reads in how many minutes he is ready. */
export function awaited(city: City): Hero | undefined {
  const { minL = 0, wild } = cityZones(city)[nextZone(city)] ?? {};
  const last = wild ? undefined : lastScout(city);
  return last && last.level < minL && minutesUntil(city, minL, last) < HOUR_S / MINUTE_S ? last : undefined;
}

/** What takes more visits isn't named. */
const SOME_VISITS = 5;

/** The next of the scouts who has the level for the land by then; else one who reaches a round one, or when the next is ready. */
function levels(city: City): string {
  const zone = cityZones(city)[nextZone(city)];
  if (!zone || zone.wild) return '';
  const about = { need: SCOUTS, zone: zone.name, time: night() };
  const learning = scoutsOf(city)
    .map((hero, i) => ({ hero, name: esc(firstName(hero)), have: i + 1 }))
    .filter(({ hero }) => hero.level < zone.minL)
    .map((one) => ({ ...one, later: levelAfter(city, one.hero, nightLessons(city, one.hero)) }));
  const ready = learning.filter(({ hero }) => byMorning(city, zone.minL, hero)).at(-1);
  if (ready) {
    const told = { ...about, name: ready.name, have: ready.have, lv: zone.minL };
    const minutes = minutesUntil(city, zone.minL, ready.hero);
    if (minutes >= HOUR_S / MINUTE_S) return t('rira.soon.ready', told);
    return t('rira.soon.visits', {
      ...told,
      time: durationText(1000 * MINUTE_S * toldMinutes(city, `${ready.have} for ${zone.id}`, minutes)),
    });
  }
  const round = learning.find(({ hero, later }) => Math.floor(later / ROUND) > Math.floor(hero.level / ROUND));
  if (round) return t('rira.soon.level', { ...about, name: round.name, lv: ROUND * Math.floor(round.later / ROUND) });
  const [next] = learning;
  const n = next ? visitsUntil(city, zone.minL, next.hero) : 0;
  return next && n > 0 && n <= SOME_VISITS
    ? t('rira.soon.visits', { ...about, name: next.name, have: next.have, time: nights(n) })
    : '';
}

/** Beside a second city the old one raises heroes for it: who of them comes next. */
function crossing(city: City): string {
  const hero = city.realm && nextToCross(city);
  if (!hero) return '';
  const about = { name: esc(firstName(hero)), have: hero.level, lv: WARP_LEVEL, time: night() };
  if (byMorning(city, WARP_LEVEL, hero)) return t('rira.soon.cross', about);
  const n = visitsUntil(city, WARP_LEVEL, hero);
  return n <= SOME_VISITS ? t('rira.soon.crossIn', { ...about, time: nights(n) }) : '';
}

/** The first squad that reaches its foe, or the first party that is back from the Abyss. */
function errands({ aby = [] }: City, war: WarState | null): string {
  const out =
    war?.marches.filter(({ from, state, kind }) => from === war.me && state === 'out' && kind !== 'help') ?? [];
  const [march] = out.sort((a, b) => a.arrive - b.arrive);
  if (march) return t('rira.soon.march', { foe: esc(march.toName), time: clockText(march.arrive) });
  const [trip] = [...aby].sort((a, b) => a.end - b.end);
  return trip ? t('rira.soon.abyss', { time: clockText(trip.end) }) : '';
}

export const soon = (city: City, war: WarState | null): string =>
  errands(rootOf(city), war) || levels(city) || crossing(city);

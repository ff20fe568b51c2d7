import { dayKey, weekStartKey } from '../../core/calendar';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { RNIGHT_WAVES, rnightSpan } from '../../core/tables/raidnight';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { lichEligible } from '../defence/lich';
import { musterOn } from '../defence/muster';
import { beforeFirstRaid, FIRST_DEFENDERS } from '../defence/raids';
import type { Refusal } from '../orders/order';
import { serverTime } from '../step/clock';
import { staysHome } from './roster';

/** Who is needed at home just now: whoever sends heroes out or lets them go asks here. */

export type Call = 'age' | 'altar' | 'night' | 'battle' | 'raid' | 'wall';

/** Whoever sets out later isn't back in time, in seconds. */
const ERRAND_S = 240;

type Rule = (city: City, away: number, hero?: Hero) => boolean;

/** Its alliance's Black Raid Night goes on, or begins before anybody would be back, and no wave has broken through yet. */
function nightCalls({ pvp, rnight }: City, now: number, away: number): boolean {
  const start = pvp?.night ?? 0;
  if (!start || now < start - 1000 * away || now > start + rnightSpan()) return false;
  const over = rnight !== undefined && (rnight.f > 0 || rnight.w >= RNIGHT_WAVES);
  return !over || rnight.wk !== weekStartKey(dayKey(start));
}

/** When a hero is to fight for the alliance next, by the server's clock: his lord has named him. 0 for nobody's. */
export const dueAt = ({ pvp }: City, { id }: Pick<Hero, 'id'>): number => pvp?.due?.[id] ?? 0;

/** He has been named for a battle that is still to come. */
function battleCalls(at: number, now: number, away: number): boolean {
  return at > now && at < now + 1000 * away;
}

/** A new city has few to defend it, and its lord has never seen a raid. */
function firstRaidCalls(city: City, away: number): boolean {
  const { raid, heroes } = city;
  if (!beforeFirstRaid(city)) return false;
  return raid.active || (heroes.length >= FIRST_DEFENDERS && raid.timer < away);
}

const CALLS: Readonly<Record<Call, Rule>> = {
  age: staysHome,
  altar: (city, away) =>
    !isRealm(city) && (city.worldBoss.active || (lichEligible(city) && city.worldBoss.timer < away)),
  night: (city, away) => nightCalls(city, serverTime(city) ?? 0, away),
  battle: (city, away, hero) => hero !== undefined && battleCalls(dueAt(city, hero), serverTime(city) ?? 0, away),
  raid: firstRaidCalls,
  // The shortest of them comes last: some wait for its end, or go all the same.
  wall: (city) => musterOn(city),
};

/** What calls the city's heroes, or this one, now or while they would be `away`, in seconds. */
export function wantedBy(city: City, hero?: Hero, away = ERRAND_S): Call | undefined {
  for (const call in CALLS) if (CALLS[call as Call](city, away, hero)) return call as Call;
  return undefined;
}

/** Why their lord can't send anybody out. Of all other calls he reads before he does. */
export const outRefusal = (city: City): Refusal => (wantedBy(city) === 'age' ? t('age.err.eve') : undefined);

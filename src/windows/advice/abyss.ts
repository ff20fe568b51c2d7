import { esc } from '../../core/esc';
import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { MINUTE_MS } from '../../core/spans';
import { buildingLevel, isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { partyName } from '../../game/heroes/partyinfo';
import { wantedBy } from '../../game/heroes/wanted';
import { ABYSS_TRIPS } from '../../game/online/alliance';
import { ABYSS_CREW, abyssChance, abyssTripMinutes, abyssWins, partyMembers } from '../../game/online/trips';
import { serverTime } from '../../game/step/clock';
import type { AbyssState } from '../../net/records/alliance';
import { type Step, stepTo } from './steps';

/** Twice a day a party can go down into the alliance's Abyss: something to do for a lord who waits, and to come back for. */

let below: AbyssState | undefined;

/** What the server says of it; nothing to a lord without an alliance. */
export function noteAbyss(abyss?: AbyssState): void {
  below = abyss;
}
export const knowsAbyss = (): boolean => below !== undefined;

/** With less hope nobody is sent. */
const LEAST_HOPE = 0.3;

/** Who has the best chance on a floor. All are reckoned, and the panel asks twice a second. */
function bestParty(city: City, floor: number, need: number) {
  holdCityFactors(city);
  try {
    const [best] = (city.parties ?? [])
      .filter(({ dg, ab }) => dg === undefined && ab === undefined)
      .map((party) => ({ party, crew: partyMembers(city, party) }))
      .filter(({ crew }) => crew.length >= ABYSS_CREW)
      .map(({ party, crew }) => ({ party, crew, hope: abyssChance(city, crew, floor, need) }))
      .sort((a, b) => b.hope - a.hope);
    return best;
  } finally {
    releaseCityFactors();
  }
}

export function abyssTrip(city: City): Step | null {
  if (!below || isRealm(city) || wantedBy(city) || buildingLevel(city, 'lodge') === 0) return null;
  const { cur, floors, need, myDay, myWeek, ends } = below;
  const minutes = abyssTripMinutes(cur);
  const late = (serverTime(city) ?? 0) + minutes * MINUTE_MS >= ends;
  if (!cur || late || myDay >= ABYSS_TRIPS.day || myWeek >= ABYSS_TRIPS.week) return null;
  const best = bestParty(city, cur, need);
  if (!best || best.hope < LEAST_HOPE) return null;
  const about = {
    name: esc(partyName(best.party)),
    dmg: fmtNum(abyssWins(city, best.crew, cur)),
    k: cur,
    minutes,
    left: fmtNum(floors.find(({ k }) => k === cur)?.hp ?? 0),
  };
  const step = stepTo('abyss', `🕳️ ${t('aby.title')}`, 'ally', 'abyss', { why: t('rira.now.trip', about) });
  return { ...step, adds: t('mission.ui.chance', { n: percent(best.hope) }) };
}

import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { called } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import { firstName } from '../../core/tables/names';
import type { City, Mission } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { RIVAL_LORDS } from '../defence/lords';
import { heroAvailable, heroOf } from '../heroes/roster';
import { outRefusal } from '../heroes/wanted';
import type { Refusal } from '../orders/order';
import { withCity } from '../step/withcity';
import {
  assaultOpen,
  departMission,
  isStillIn,
  missionCalled,
  missionKind,
  missionMaxTeam,
  missionPrizeStep,
  onBoard,
  postMission,
  releaseTeam,
} from './missions';

/** What the lord decides at the Mission Board. */

export const PRIZE_STEPS = 3;
const ASSAULT_GAP = 900;

/** The mission, when it is still on the board for the lord to decide about. */
function openMission(city: City, id: number): Mission | string {
  const mission = city.missions.list.find((one) => one.id === id);
  if (!mission) return t('mission.err.gone');
  return mission.out ? t('mission.err.out') : mission;
}

/** The same, when a team can still set out for it. */
const missionToSend = (city: City, id: number): Mission | string => outRefusal(city) ?? openMission(city, id);

/** How many heroes a mission takes; some take just one number. */
export function teamSizeError(city: City, mission: Mission) {
  const { min } = missionKind(mission);
  const max = missionMaxTeam(city, mission);
  return min === max ? t('mission.err.size', { n: min }) : t('mission.err.team', { min, max });
}

/** Sends a team of the lord's choice; whoever had signed up and isn't in it stays at home. */
export function sendMission(city: City, id: number, heroes: readonly number[]): Refusal {
  const mission = missionToSend(city, id);
  if (typeof mission === 'string') return mission;
  const ids = [...new Set(heroes)];
  if (ids.length < missionKind(mission).min || ids.length > missionMaxTeam(city, mission)) {
    return teamSizeError(city, mission);
  }
  const team: Hero[] = [];
  for (const heroId of ids) {
    const hero = heroOf(city, heroId);
    if (!hero) return t('game.err.noHero');
    if (!heroAvailable(hero) && !isStillIn(hero, mission)) return t('mission.err.busy', { name: firstName(hero.name) });
    team.push(hero);
  }
  if (mission.kind === 'dungeon') {
    const party = team[0]?.party;
    if (party === undefined || team.some((hero) => hero.party !== party)) return t('mission.err.party');
  }
  releaseTeam(city, mission);
  mission.heroes = ids;
  mission.lord = true;
  withCity(city, () => departMission(city, mission));
}

/** Sends off those who have signed up, without waiting for more. */
export function rushMission(city: City, id: number): Refusal {
  const mission = missionToSend(city, id);
  if (typeof mission === 'string') return mission;
  const ready = mission.heroes.filter((heroId) => {
    const hero = heroOf(city, heroId);
    return hero !== undefined && isStillIn(hero, mission);
  });
  if (ready.length < missionKind(mission).min) return teamSizeError(city, mission);
  mission.heroes = ready;
  mission.lord = true;
  withCity(city, () => departMission(city, mission));
}

export function raiseMissionPrize(city: City, id: number): Refusal {
  const mission = openMission(city, id);
  if (typeof mission === 'string') return mission;
  const cost = missionPrizeStep(mission);
  if (mission.prize >= PRIZE_STEPS * cost - 1) return t('mission.err.prizeMax');
  if (city.treasury < cost) return noGold(cost);
  payGold(city, cost);
  mission.prize += cost;
  delete mission.hold;
  const { icon } = missionKind(mission);
  pushLog(city, line('mission.log.prize', { icon, title: missionCalled(mission), gold: cost }), 'info');
}

export function declareAssault(city: City, lord: number): Refusal {
  if (!assaultOpen(city)) return t('game.err.needWarhall');
  const foe = RIVAL_LORDS[lord];
  if (!foe) return t('game.err.noLord');
  if (onBoard(city, 'assault')) return t('game.err.assaultOn');
  const wait = (city.assaultReady ?? 0) - city.time;
  if (wait > 0) return t('game.err.assaultCd', { n: Math.ceil(wait) });
  const mission = postMission(city, 'assault', lord);
  if (!mission) return t('game.err.assaultNoTeam');
  city.assaultReady = city.time + ASSAULT_GAP;
  pushLog(city, line('mission.log.declared', { lord: called(foe), title: missionCalled(mission) }), 'info');
}

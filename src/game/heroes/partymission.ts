import type { City, Mission, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import {
  departMission,
  missionChance,
  missionHeld,
  missionKind,
  missionMaxTeam,
  missionNeed,
  teamPower,
} from '../missions/missions';
import { heroById } from '../step/stepcache';
import { heroAvailable } from './roster';
import { wantedBy } from './wanted';

/** Dungeon missions are for parties: which one a party would take, and its departure from the hearth. */

/** The least chance of success that a party accepts. */
const PARTY_CHANCE = 0.6;

const isOpenDungeon = (city: City, mission: Mission): boolean =>
  mission.kind === 'dungeon' &&
  !mission.out &&
  mission.heroes.length === 0 &&
  !missionHeld(city, mission) &&
  !wantedBy(city);

function suits(city: City, mission: Mission, group: readonly Hero[]): boolean {
  if (group.length < missionKind(mission).min || group.length > missionMaxTeam(city, mission)) return false;
  return missionChance(teamPower(city, mission, group) / missionNeed(city, mission)) >= PARTY_CHANCE;
}

/** The dungeon that the party would dare if all who are free came along. */
export function dungeonFor(city: City, party: Party): number | undefined {
  if (!city.missions.list.some((mission) => isOpenDungeon(city, mission))) return undefined;
  const group: Hero[] = [];
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (hero && heroAvailable(hero) && !wantedBy(city, hero)) group.push(hero);
  }
  return city.missions.list.find((mission) => isOpenDungeon(city, mission) && suits(city, mission, group))?.id;
}

/** Sends the gathered heroes into the dungeon they gathered for, when they are enough for it. */
export function partyMissionStart(city: City, group: readonly Hero[], wanted: number | undefined): boolean {
  if (wanted === undefined) return false;
  const mission = city.missions.list.find(({ id }) => id === wanted);
  if (!mission || !isOpenDungeon(city, mission) || !suits(city, mission, group)) return false;
  mission.heroes = group.map(({ id }) => id);
  departMission(city, mission);
  return true;
}

/*
 * Carries every mission on the city's list from offer to return, one tick at a time. stepMissions
 * draws new offers while a slot is free, brings home heroes whose mission is gone, then either
 * gathers a team or, once its end time has come, resolves the mission. The mission's own fields
 * hold its progress: heroes and ready while it waits, out and end once it has left.
 */
import type { City, Mission } from '../../core/types/city';
import { heroOf } from '../heroes/roster';
import { squareSpot, walkTo } from '../land/routing';
import { missionsOpen } from '../town/opened';
import { resolveMission } from './missionend';
import {
  callFor,
  departMission,
  drawOfferGap,
  isStillIn,
  joinMission,
  missionDue,
  missionMaxTeam,
  missionSlots,
  postMission,
  refundPrize,
  releaseTeam,
} from './missions';

/** The Mission Board from tick to tick: new offers, volunteers who gather, teams that leave and come back. */

/** Seconds that enough volunteers wait for more. */
export const GATHER_TIME = 60;

/** Drops volunteers who can't come any more. */
function keepVolunteers(city: City, mission: Mission): void {
  // Packs the heroes who stay towards the front of the same array, in their old order, then cuts
  // off the rest. An id without a hero is simply dropped.
  const { heroes } = mission;
  let kept = 0;
  for (let i = 0; i < heroes.length; i++) {
    const id = heroes[i] as number;
    const hero = heroOf(city, id);
    if (!hero) continue;
    if (isStillIn(hero, mission) && hero.goal.k !== 'leave') heroes[kept++] = id;
    else if (hero.mis === mission.id) hero.mis = undefined;
  }
  heroes.length = kept;
}

function callVolunteers(city: City, mission: Mission): void {
  for (const id of mission.heroes) {
    const hero = heroOf(city, id);
    if (hero && hero.state !== 'busy' && hero.goal.k !== 'mission') joinMission(city, hero, mission);
  }
}

function gather(city: City, mission: Mission, index: number): void {
  const { heroes } = mission;
  const call = heroes.length > 0 ? callFor(city, mission) : undefined;
  // Called to the wall, they stay in the city, and go afterwards; for all else they are free again.
  if (call && call !== 'wall') {
    // releaseTeam reads mission.heroes, so it has to run before the array is emptied.
    releaseTeam(city, mission);
    heroes.length = 0;
  }
  if (heroes.length > 0) keepVolunteers(city, mission);
  const late = city.time >= mission.expire;
  const due = missionDue(city, mission);
  // A full team, or one whose offer has run out, leaves at once; any other waits. Ready at 1000,
  // it leaves at 1060 at the latest.
  if (due && !call) {
    if (mission.ready === undefined) {
      mission.ready = city.time;
      callVolunteers(city, mission);
    }
    const full = heroes.length >= missionMaxTeam(city, mission);
    if (full || late || city.time >= mission.ready + GATHER_TIME) departMission(city, mission);
    return;
  }
  delete mission.ready;
  // A team big enough but held by a call to the wall keeps its offer past the expiry, and starts a
  // new wait afterwards.
  if (due || !late) return;
  city.missions.list.splice(index, 1);
  releaseTeam(city, mission);
  refundPrize(city, mission);
}

function isListed({ missions }: City, id: number | undefined): boolean {
  for (const mission of missions.list) if (mission.id === id) return true;
  return false;
}

/** A hero whose mission is no more finds his way home. */
function fetchStrays(city: City): void {
  for (const hero of city.heroes) {
    if (hero.state !== 'away' || hero.raid !== undefined || hero.dig) continue;
    if (hero.goal.k === 'tz' || hero.goal.k === 'kup' || isListed(city, hero.mis)) continue;
    hero.mis = undefined;
    hero.goal = { k: 'idle' };
    walkTo(hero, ...squareSpot(city));
  }
}

export function stepMissions(city: City, dt: number): void {
  const { missions } = city;
  const { list } = missions;
  const open = missionsOpen(city);
  if (!open && list.length === 0) return;
  if (open && list.length < missionSlots(city)) {
    // The timer stands still while the board is full.
    missions.timer -= dt;
    if (missions.timer <= 0) {
      drawOfferGap(city);
      postMission(city);
    }
  }
  fetchStrays(city);
  // Runs backwards because gather and the return both splice the list at i, which would otherwise
  // skip the next mission.
  for (let i = list.length - 1; i >= 0; i--) {
    const mission = list[i] as Mission;
    if (!mission.out) gather(city, mission, i);
    else if (city.time >= (mission.end ?? 0)) {
      list.splice(i, 1);
      resolveMission(city, mission);
    }
  }
}

/*
 * Moves a city on by one tick: the clock first, then the shared lookups and counts, the city's own
 * affairs, heroes, monsters, the removal of the dead and gone, and last the townspeople. The
 * sub-steps share the step cache and the lookups, which point to one city at a time, so two cities
 * are stepped one after the other and never interleaved. Some sub-steps run only in the home city
 * and others only in the New Realm.
 */
import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { isRealm } from '../../core/state/city';
import { STEP_DT } from '../../core/tables/tuning';
import { nearPortalSpot } from '../../core/tables/worldboss';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { arenaTick } from '../battles/arena';
import { stoneTick } from '../court/court';
import { defenceTick } from '../defence/defence';
import { raidTick } from '../defence/raids';
import { rivalSpawnTick } from '../defence/rivals';
import { siegeTick } from '../defence/sieges';
import { towerTick, wallTick } from '../defence/walltowers';
import { worldBossTick } from '../defence/worldbosstick';
import { stepDungeonGate } from '../dungeon/dungeongate';
import { cityEventTick } from '../goals/cityevents';
import { applyAuras, partyPass } from '../heroes/auras';
import { heroTick } from '../heroes/herotick';
import { mechShieldStep } from '../heroes/mechstate';
import { partyStep } from '../heroes/parties';
import { warpArrivals } from '../heroes/warp';
import { comboStep } from '../hunt/combos';
import { depthsTick } from '../hunt/depths';
import { lairTick } from '../hunt/lairs';
import { monstersStep } from '../hunt/monstertick';
import { spawnTick } from '../hunt/spawn';
import { turtleTick } from '../hunt/turtle';
import { stepVisitor } from '../hunt/visitor';
import { cityTerrain } from '../land/isleterrain';
import { clampMove, moveEnd, useLandOf } from '../land/obstacles';
import { rerouteHero } from '../land/routing';
import { stepMissions } from '../missions/missionstep';
import { finishBuilds } from '../town/builds';
import { happinessInputs, happinessStep } from '../town/economy';
import { guardTick, guestArrivals } from '../town/guests';
import { porchChat } from '../town/homes';
import { homesTick } from '../town/households';
import { saleStep } from '../town/sale';
import { immigrate } from '../town/settlers';
import { weddingTick } from '../town/weddings';
import { effectsShown, pushEvent } from './events';
import { countMonsters, lookUpIn, removeDead } from './fieldlists';
import { minuteTick } from './minute';
import { endWhatIsOver } from './over';
import { clearStepCache, heroById, stepCache } from './stepcache';
import { countHeroes, findFoughtBosses, stepsIn } from './withcity';

/** A hero who moves farther than this in one step was put somewhere, he didn't walk. */
const STEP_JUMP = 4;
/** Moods change slowly: one look a second is enough. */
const MOOD_TICKS = 20;

/** Gathers what the sub-steps of this step share. */
export function prepareStep(city: City, quiet = false): void {
  clearStepCache(city);
  // Rounding takes out the small errors that adding up dt leaves in the time; the beat of the
  // moods needs a whole number.
  stepCache.tickIndex = Math.round(city.time / STEP_DT);
  stepCache.quiet = quiet;
  useLandOf(city, cityTerrain(city));
  // Comes before the lookups and counts, so that whoever arrives is already in them.
  if (city.inbox?.length) warpArrivals(city);
  lookUpIn(city);
  // Must precede countHeroes, because it sets the hero count of each zone back to zero.
  countMonsters(city);
  countHeroes(city);
  partyPass(city);
  if (stepCache.supporters > 0) applyAuras(city);
  findFoughtBosses(city);
}

function cityStep(city: City, dt: number): void {
  const home = !isRealm(city);
  minuteTick(city, dt);
  spawnTick(city, dt);
  rivalSpawnTick(city);
  lairTick(city, dt);
  if (home) turtleTick(city, dt);
  stepMissions(city, dt);
  if (city.zin) stepDungeonGate(city);
  if (city.parties) partyStep(city);
  depthsTick(city, dt);
  raidTick(city, dt);
  if (home) worldBossTick(city, dt);
  else siegeTick(city, dt);
  defenceTick(city, dt);
  towerTick(city, dt);
  wallTick(city, dt);
  // Guests, the guard and the stone belong to the New Realm alone.
  if (home) return;
  guestArrivals(city, dt);
  guardTick(city, dt);
  if (city.kk) stoneTick(city, dt);
}

function heroStep(city: City, hero: Hero, dt: number): void {
  const { x, z } = hero;
  heroTick(city, hero, dt);
  if (hero.mech) mechShieldStep(city, hero, dt);
  // Both axes are added up, so 2 along x and 2 along z already make a jump of 4, which is not
  // checked against obstacles.
  const moved = Math.abs(hero.x - x) + Math.abs(hero.z - z);
  if (moved === 0 || moved >= STEP_JUMP) return;
  if ((hero.mech?.mk ?? 0) >= 5 && nearPortalSpot(hero.x, hero.z)) return;
  if (!clampMove(x, z, hero.x, hero.z)) return;
  // `moveEnd` is shared by all calls of clampMove, so it has to be read before the next one.
  hero.x = moveEnd.x;
  hero.z = moveEnd.z;
  // Two way points or more: the last step before a goal needs no new way.
  if (hero.path.length >= 4) rerouteHero(hero);
}

/**
 * Those who stay slide forward within the same array, which keeps their order and leaves other
 * holders of the list with the right one. Whoever leaves must also go from `heroById`, or he could
 * still be found by his id.
 */
function removeGone(city: City): void {
  removeDead(city);
  const { heroes } = city;
  let kept = 0;
  for (const hero of heroes) {
    if (hero.state !== 'gone') heroes[kept++] = hero;
    else heroById.delete(hero.id);
  }
  if (kept < heroes.length) heroes.length = kept;
}

function heroesStep(city: City, dt: number): void {
  // Ticks 40 and 60 look at the moods, 41 to 59 don't. The inputs are gathered once for all
  // heroes, and happinessStep gets the time of 20 ticks at once: a dt of 0.05 becomes 1.
  const mood = stepCache.tickIndex % MOOD_TICKS === 0 ? happinessInputs(city) : null;
  if (mood) endWhatIsOver(city);
  for (const hero of city.heroes) {
    heroStep(city, hero, dt);
    if (mood) happinessStep(city, hero, mood, dt * MOOD_TICKS);
    if (hero.sale) saleStep(city, hero, dt);
  }
}

function peopleStep(city: City, dt: number): void {
  const home = !isRealm(city);
  if (home) weddingTick(city, dt);
  homesTick(city, dt);
  porchChat(city, dt);
  immigrate(city, dt);
  if (home) arenaTick(city, dt);
}

/** One tick of one city. The order is part of the game: each sub-step reads what earlier ones wrote. */
export function step(city: City, dt: number, quiet = false): void {
  // The time moves first, so every sub-step already sees the end of this tick.
  city.time += dt;
  // Keeps the city that was being stepped before, so that the finally block can give the turn back
  // to it.
  const before = stepsIn(city);
  try {
    prepareStep(city, quiet);
    finishBuilds(city);
    // Follows finishBuilds, so that a building completed in this tick is there when the factors
    // are held. They are released even if a sub-step throws.
    holdCityFactors(city);
    cityStep(city, dt);
    heroesStep(city, dt);
    if (city.combos) comboStep(city);
    monstersStep(city, dt);
    if (city.visitor) stepVisitor(city, dt, quiet);
    // Until here the dead and the gone are still in the lists, so the sub-steps above must look at
    // `hp` or `state`. Removing them earlier would shorten lists that loops are still walking
    // through.
    removeGone(city);
    peopleStep(city, dt);
    const event = cityEventTick(city, dt, effectsShown(), quiet);
    if (event) pushEvent({ t: 'cityEvent', id: event.id });
  } finally {
    releaseCityFactors();
    stepsIn(before);
  }
}

/** One tick of the whole world: the home city, then the city of the New Realm. */
export function stepWorld(root: City, dt: number, quiet = false): void {
  step(root, dt, quiet);
  // The realm is read after the home step, so one that appears during it gets its first tick in
  // the same call.
  if (root.realm) step(root.realm, dt, quiet);
}

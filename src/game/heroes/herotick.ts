/*
 * Advances one hero by one step and hands him to the code for his state: choosing an errand,
 * walking, being busy or fighting. Health, cooldown, stamina, sale and alarm come before that
 * choice, so a state changed by them takes effect in the same tick. The stun is handled between
 * the two and can end the tick early. Dead heroes take a short path of their own, and those gone
 * or away are left alone. Busy heroes are stepped on every fourth tick with a step four times as
 * long.
 */
import { plotDoor } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import { plotOfKind } from '../../core/state/city';
import { backToTown, heroMaxHp, heroSpeed, leaveGround } from '../../core/state/hero';
import { heroClass } from '../../core/tables/classes';
import { leavesFor } from '../../core/tables/errands';
import { REVIVE_HP_SHARE, reviveFee } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroFend } from '../defence/horde';
import { heroAttack, heroReach } from '../hunt/combat';
import { fieldTick } from '../hunt/field';
import { insideWalls } from '../land/obstacles';
import { moveAlongPath, squareSpot } from '../land/routing';
import { pushEvent } from '../step/events';
import { stepCache } from '../step/stepcache';
import { porchBreak } from '../town/homes';
import { heroPays } from '../town/purse';
import { considerSale } from '../town/sale';
import { weddingWaitOver } from '../town/weddings';
import { arriveAtGoal } from './arrivals';
import { auraOf } from './auras';
import { mercFalls } from './death';
import { chooseTownGoal } from './goals';
import { cancelWindUp } from './heroskills';
import { recover, sleepStep, staminaStep } from './sleep';

/** One step of one hero: his body first, then whatever his state asks for. */

const DEFEND_HP = 0.45;
const HURRY = 1.2;
const ROAD_PACE = 2.6;
/**
 * Seconds from the break until the skill may be tried again, unless its own cooldown lasts longer.
 */
const SKILL_BREAK = 3;
const MECH_WHOLE = 0.95;

function reviveHero(city: City, hero: Hero): void {
  const temple = plotOfKind(city, 'temple');
  // Without a temple the plot is negative: he pays nothing and gets up on the square instead.
  if (temple >= 0) heroPays(city, hero, reviveFee(hero.level) * city.priceMul, temple, 'service');
  [hero.x, hero.z] = temple >= 0 ? plotDoor(temple) : squareSpot(city);
  hero.hp = REVIVE_HP_SHARE * heroMaxHp(city, hero);
  backToTown(hero);
  leaveGround(hero);
  hero.timer = 0;
  const { id, x, z } = hero;
  pushEvent({ t: 'revive', id, x, z });
  pushEvent({ t: 'bark', id, k: 'revive' });
}

function deadStep(city: City, hero: Hero, dt: number): void {
  hero.stun = undefined;
  // No restart time is passed, so the skill keeps the ready time it got when it began.
  if (hero.skA !== undefined) cancelWindUp(hero);
  // Runs on below zero while a lock holds him, so he rises on the first tick after the lock is
  // gone.
  hero.timer -= dt;
  if (hero.timer <= 0 && hero.lock === undefined) reviveHero(city, hero);
}

function bodyStep(city: City, hero: Hero, maxHp: number, dt: number): void {
  // Full health is worked out anew each tick and may have dropped below what he has.
  if (hero.hp > maxHp) hero.hp = maxHp;
  if (hero.merc && hero.merc.end <= city.time) mercFalls(city, hero);
  if (hero.hp < maxHp) {
    let regen = heroClass(hero)?.regen ?? 0;
    if (stepCache.supporters > 0 && hero.state === 'hunting') regen += auraOf(hero)?.rg ?? 0;
    // A share of full health per second: 1000 health, a rate of 0.01 and a step of 0.05 give 0.5.
    if (regen > 0) hero.hp = Math.min(maxHp, hero.hp + maxHp * regen * dt);
  }
  // Up to one step of overshoot is kept, so blows hold their rhythm at any tick length; the floor
  // stops a waiting hero from saving up several.
  hero.atkCd = Math.max(hero.atkCd - dt, -dt);
  staminaStep(city, hero, dt);
}

// The alarm

/** Whoever tends to his wounds gets well first, unless he is attacked there: the fallen would run back only to fall again. */
function mends({ monsters }: City, { id, goal, hp }: Hero, maxHp: number): boolean {
  if (goal.k !== 'rest' || hp >= maxHp) return false;
  for (const monster of monsters) if (monster.target === id && monster.hp > 0) return false;
  return true;
}

function answerAlarm(city: City, hero: Hero, maxHp: number): void {
  const { raid } = city;
  // Needs both foes at the wall and a raid or siege under way; whoever is already hunting is not
  // called again.
  if (stepCache.wallFoes === 0 || hero.state === 'hunting' || !(raid.active || city.siege?.active)) return;
  if (!leavesFor('alarm', hero.goal) || hero.hp <= DEFEND_HP * maxHp || !insideWalls(hero.x, hero.z)) return;
  // Asked last because it may go through all monsters.
  if (mends(city, hero, maxHp)) return;
  hero.state = 'hunting';
  hero.goal = { k: 'defend' };
  pushEvent({ t: 'bark', id: hero.id, k: 'defend' });
  leaveGround(hero);
  // Each defender is noted once, and a siege without a raid notes nobody.
  if (raid.active && raid.ids && !raid.ids.includes(hero.id)) raid.ids.push(hero.id);
  hero.path = [];
}

/** True while he stands dazed. */
function stunStep(hero: Hero, dt: number): boolean {
  if (hero.stun === undefined) return false;
  hero.stun -= dt;
  if (hero.stun > 0) {
    // The cooldown may end while he is dazed, but no overshoot builds up.
    if (hero.atkCd < 0) hero.atkCd = 0;
    return true;
  }
  // When the stun runs out he still acts in this same tick.
  hero.stun = undefined;
  return false;
}

// Walking

const STRIKE_EVERY = 5;

/** On his way home a hero strikes at what is after him, without stopping for it. */
function idleStroll(city: City, hero: Hero): void {
  // The id spreads the work over the ticks: hero 7 looks around on ticks 3, 8, 13 and so on.
  if ((stepCache.tickIndex + hero.id) % STRIKE_EVERY !== 0 || insideWalls(hero.x, hero.z)) return;
  const reach = heroReach(city, hero);
  for (const monster of city.monsters) {
    if (monster.target !== hero.id || monster.hp <= 0) continue;
    if (dist2(hero.x, hero.z, monster.x, monster.z) > reach * reach) continue;
    // Added, not set, so the overshoot below zero shortens the next wait.
    hero.atkCd += heroClass(hero)?.cd ?? 1;
    heroAttack(city, hero, monster);
    return;
  }
}

function walkStep(city: City, hero: Hero, maxHp: number, dt: number): void {
  // While fending takes his tick he doesn't walk; otherwise he goes on as usual.
  if (hero.fend !== undefined && heroFend(city, hero, maxHp, dt)) return;
  const idle = hero.goal.k === 'idle';
  if (idle && hero.atkCd <= 0) idleStroll(city, hero);
  let pace = insideWalls(hero.x, hero.z) ? 1 : ROAD_PACE;
  if (idle && hero.hp < maxHp / 2) pace = HURRY;
  // Speed is per second: speed 4, a step of 0.05 and the road pace of 2.6 make 0.52 of the way.
  if (moveAlongPath(hero, heroSpeed(city, hero) * dt * pace)) arriveAtGoal(city, hero);
}

// Busy

function restStep(city: City, hero: Hero, maxHp: number, dt: number): void {
  recover(city, hero, maxHp, dt);
  const { mech } = hero;
  // A mech keeps him here just while w is unset and f is below 0.95.
  const whole = !mech || mech.w !== undefined || mech.f >= MECH_WHOLE;
  if (hero.hp >= maxHp && hero.hurt === undefined && whole) hero.state = 'town';
}

/** He waits for something that won't come any more. */
function waitsInVain(city: City, hero: Hero): boolean {
  const { k, go } = hero.goal;
  if (k === 'porch') return porchBreak(city);
  // With go set he is not held to be waiting in vain; otherwise the mission must still be listed
  // and not yet out.
  if (k === 'mission') return !go && !city.missions.list.some(({ id, out }) => id === hero.mis && !out);
  if (k === 'tz') return !go && !city.zin?.gate?.heroes.includes(hero.id);
  // If the city has no parties at all, the rally counts as lost too.
  return k === 'rally' && !city.parties?.some(({ id }) => id === hero.party);
}

function busyTick(city: City, hero: Hero, maxHp: number, dt: number): void {
  const { k, id } = hero.goal;
  // Sleep and rest end by their own conditions, so they return before the timer below is touched.
  if (k === 'sleep') {
    sleepStep(city, hero, maxHp, dt);
    return;
  }
  if (k === 'rest') {
    restStep(city, hero, maxHp, dt);
    return;
  }
  if (waitsInVain(city, hero)) {
    if (k === 'tz' && hero.mis === -1) hero.mis = undefined;
    backToTown(hero);
    return;
  }
  // Compared with the coming step, so this runs just before the timer runs out, while he is still
  // busy.
  if (k === 'wed' && hero.sp === undefined && hero.timer <= dt) weddingWaitOver(city, hero, id ?? -1);
  hero.timer -= dt;
  if (hero.timer <= 0) hero.state = 'town';
}

/** Whoever sleeps, shops or waits stands still: a longer step on every fourth tick will do. */
const BUSY_TURN = 4;

export function heroTick(city: City, hero: Hero, dt: number): void {
  if (hero.state === 'gone' || hero.state === 'away') return;
  if (hero.state === 'dead') {
    deadStep(city, hero, dt);
    return;
  }
  if (hero.state === 'busy') {
    if ((stepCache.tickIndex + hero.id) % BUSY_TURN !== 0) return;
    // Keeps timers and healing at their true speed: 0.05 becomes 0.2. In return a busy hero may
    // hear the alarm up to three ticks late.
    dt *= BUSY_TURN;
  }
  const maxHp = heroMaxHp(city, hero);
  bodyStep(city, hero, maxHp, dt);
  considerSale(city, hero);
  answerAlarm(city, hero, maxHp);
  // Has to come after the alarm, which can set him hunting, and before stunStep, which would wipe
  // a stun that ends in this tick and so hide the break.
  if (hero.skA !== undefined && (hero.stun !== undefined || hero.state !== 'hunting')) {
    cancelWindUp(hero, city.time + SKILL_BREAK);
  }
  if (stunStep(hero, dt)) return;
  if (hero.state === 'town') chooseTownGoal(city, hero, maxHp);
  else if (hero.state === 'moving') walkStep(city, hero, maxHp, dt);
  else if (hero.state === 'busy') busyTick(city, hero, maxHp, dt);
  else fieldTick(city, hero, maxHp, dt);
}

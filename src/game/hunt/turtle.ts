/*
 * Keeps the Crystal Turtle's cycle in one record on the city: a timer runs down, a turtle spawns,
 * heroes set out for it, and it ends by leaving or by being killed, either of which clears the id
 * and draws a new timer. An id of -1 means that no turtle is up, and only then does the timer run.
 * The trip code picks heroes by interest, odds, distance and luck, and the kill code shares gold
 * and experience by the damage tallied on the monster before it hands out crystals.
 */
import { frontier } from '../../core/formulas/cityrules';
import { xpLevelFactor } from '../../core/formulas/formulas';
import { dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { said } from '../../core/said';
import { hallLevel } from '../../core/state/city';
import { leaveGround } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID, TRAIT_FACTOR } from '../../core/tables/classes';
import { TURTLE_MIN_CHANCE, TURTLE_MIN_CHANCE_CAUTIOUS } from '../../core/tables/goods';
import { cityZones, TURTLE_GROUND } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { giveGood, grantXp } from '../heroes/gain';
import { walkTo } from '../land/routing';
import { pushEvent } from '../step/events';
import { monsterById } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { adInterest, goodPrice, stewardBuysNow } from '../town/goods';
import { heroVsMonster } from './odds';
import { spawnMonster } from './spawn';
import { boundFor } from './struck';
import { turtleWanderSpot } from './turtlespot';

/** The Crystal Turtle wanders between the hunting grounds of the home land; its crystals drive the Warp Machine. */

export const TURTLE_HALL = 8;
/**
 * Seconds until the first turtle; they count down only while the hall is large enough.
 */
const FIRST_TURTLE = 600;
/** Seconds between two turtles. */
const TURTLE_GAP = [900, 1500] as const;
const RETRY_TIME = 60;
const STAY = 540;
const TURTLE_FAME = 3;
const SECOND_CRYSTAL = 0.35;

// Coming and going

type TurtleRecord = NonNullable<City['turtle']>;

/**
 * Creates the record on first use, so a city without one starts with the first wait and no turtle.
 */
function turtleRecord(city: City): TurtleRecord {
  city.turtle ??= { timer: FIRST_TURTLE, id: -1, kills: 0, gone: 0 };
  return city.turtle;
}

const turtleTimer = (city: City): number => randRange(city, TURTLE_GAP[0], TURTLE_GAP[1]);

function livingTurtle(city: City): Monster | undefined {
  const turtle = monsterById.get(city.turtle?.id ?? -1);
  return turtle && turtle.hp > 0 ? turtle : undefined;
}

/** Whether its timer runs: the city is large enough, and no turtle is up. */
export const turtleScheduled = (city: City): boolean => hallLevel(city) >= TURTLE_HALL && (city.turtle?.id ?? -1) < 0;

export function turtleTick(city: City, dt: number): void {
  const record = turtleRecord(city);
  if (record.id >= 0) {
    // An id whose turtle is dead or can't be found any more would block the timer for good, so it
    // is cleared here and a new gap begins.
    if (livingTurtle(city)) return;
    record.id = -1;
    record.timer = turtleTimer(city);
    return;
  }
  if (!turtleScheduled(city)) return;
  record.timer -= dt;
  if (record.timer > 0) return;
  const spot = turtleWanderSpot(city);
  if (!spot) {
    // Without a free spot the turtle isn't given up: the search is repeated after a minute instead
    // of at every tick.
    record.timer = RETRY_TIME;
    return;
  }
  const level = cityZones(city)[frontier(city)]?.maxL ?? 1;
  const turtle = spawnMonster(city, 'turtle', level, TURTLE_GROUND, spot[0], spot[1], false);
  // The tally starts empty; the spoils are later shared out from it by hero id.
  turtle.dmgBy = {};
  turtle.life = STAY;
  record.id = turtle.id;
  pushLog(city, line('sim.log.turtleSpotted', { min: STAY / 60 }), 'boss');
  pushEvent({ t: 'turtle', x: turtle.x, z: turtle.z });
}

/** Nobody got it in time. */
export function turtleLeaves(city: City, turtle: Monster): void {
  const record = turtleRecord(city);
  turtle.hp = 0;
  record.id = -1;
  record.gone++;
  record.timer = turtleTimer(city);
  pushLog(city, line('sim.log.turtleEscaped'), 'info');
}

// The hunt

/** How many go after it, how far they come from the field and how often they think of it, by the crier's notice. */
const CALLED = { crowd: 7, reach: 75, hunting: 0.06, town: 0.4 } as const;
const UNCALLED = { crowd: 2, reach: 30, hunting: 0.01, town: 0.003 } as const;

/**
 * Counted anew from the heroes' present state, so someone who dies or turns elsewhere frees a
 * place.
 */
function hunters(city: City): number {
  let n = 0;
  for (const hero of city.heroes) {
    if (hero.state !== 'dead' && hero.state !== 'gone' && boundFor(hero, TURTLE_GROUND)) n++;
  }
  return n;
}

/** Whether a hero goes for the turtle, from his own hunt or from town. */
export function turtleTrip(city: City, hero: Hero, hunting: boolean): boolean {
  const turtle = livingTurtle(city);
  if (!turtle) return false;
  const interest = adInterest(city, hero, 'ley');
  // Without a notice only brave and greedy heroes think of going; with one, any character may.
  if (interest <= 0 && hero.trait !== 'brave' && hero.trait !== 'greedy') return false;
  const pull = interest > 0 ? CALLED : UNCALLED;
  if (hunters(city) >= pull.crowd) return false;
  const least = hero.trait === 'cautious' ? TURTLE_MIN_CHANCE_CAUTIOUS : TURTLE_MIN_CHANCE;
  if (heroVsMonster(city, hero, turtle) < least) return false;
  // The reach binds only heroes who are out hunting; from town the distance doesn't matter.
  if (hunting && dist2(hero.x, hero.z, turtle.x, turtle.z) > pull.reach * pull.reach) return false;
  const wish = interest > 0 ? interest : TRAIT_FACTOR[hero.trait];
  // The draw comes after all the fixed conditions. With an interest of 1, a hunting hero goes in 6
  // of 100 cases and one in town in 40 of 100.
  if (rand(city) >= wish * (hunting ? pull.hunting : pull.town)) return false;

  const angle = TAU * rand(city);
  leaveGround(hero);
  hero.goal = { k: 'zone', zone: TURTLE_GROUND };
  hero.tripKills = 0;
  hero.tripTime = 0;
  // Each hero heads for a point 3 away from the turtle at a random angle, so that a group doesn't
  // gather on one spot.
  walkTo(hero, turtle.x + 3 * fastCos(angle), turtle.z + 3 * fastSin(angle));
  pushEvent({ t: 'bark', id: hero.id, k: 'wb' });
  return true;
}

// The spoils

/** Heroes who hurt it and are still on their feet, the best first. */
function dealersOf(turtle: Monster): { hero: Hero; damage: number }[] {
  const dealers: { hero: Hero; damage: number }[] = [];
  for (const id in turtle.dmgBy) {
    const hero = heroById.get(Number(id));
    if (!hero || hero.state === 'dead' || hero.state === 'gone') continue;
    dealers.push({ hero, damage: turtle.dmgBy[id] ?? 0 });
  }
  return dealers.sort((a, b) => b.damage - a.damage);
}

export function turtleKilled(city: City, turtle: Monster, gold: number, xp: number): void {
  const dealers = dealersOf(turtle);
  let total = 0;
  // The total includes damage by heroes who have since fallen, so their part of the gold goes to
  // nobody. With 900 from a dead hero, 70 and 30, the living two get 7% and 3%.
  for (const id in turtle.dmgBy) total += turtle.dmgBy[id] ?? 0;
  for (const { hero, damage } of dealers) {
    const share = damage / (total || 1);
    hero.bag += gold * share * (CLASS_BY_ID[hero.cls]?.loot ?? 1);
    // Every dealer gets at least 30% of the experience, however little he did, so the parts can
    // add up to more than the whole. Gold has no such floor.
    grantXp(city, hero, xp * Math.max(0.3, share) * xpLevelFactor(hero.level, turtle.level));
  }
  const record = turtleRecord(city);
  // The record, the timer and the fame are settled before the dealers are looked at, so a kill
  // without any living dealer still counts and the next turtle still comes.
  record.id = -1;
  record.kills++;
  record.timer = turtleTimer(city);
  city.fameBonus += TURTLE_FAME;
  if (dealers.length === 0) {
    pushLog(city, line('sim.log.turtleUnclaimed'), 'info');
    return;
  }
  const n = rand(city) < SECOND_CRYSTAL ? 2 : 1;
  const winners = new Set<string>();
  for (let i = 0; i < n; i++) {
    // The best dealer gets the first crystal and the next one the second; a lone dealer wraps
    // round to himself and gets both.
    const hero = dealers[i % dealers.length]?.hero;
    if (!hero) break;
    giveGood(city, hero, 'ley');
    heroNote(city, hero, said('sim.note.turtleLey'));
    winners.add(hero.name);
  }
  const news = { n, names: [...winners].join(', '), gold: goodPrice(city, 'ley') };
  // This only chooses the wording of the news; the crystals have already been given to the heroes.
  const sells = stewardBuysNow(city, 'ley');
  pushLog(city, line(sells ? 'sim.log.turtleKilledSells' : 'sim.log.turtleKilledHeld', news), 'good');
}

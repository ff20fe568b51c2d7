import { altered, edictActive, holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { buffActive } from '../../core/tables/goods';
import { MOON_LORD } from '../../core/tables/moon';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { groundShare, usualGround } from '../heroes/zonechoice';
import { stepCache } from '../step/stepcache';
import { outfitted } from '../town/shoplist';
import { groundBoss, HELPED, isDared, isLost, partOf } from './awaitedboss';
import { groundPower } from './combat';
import { bossJoin, bossThreat, crowdFactor, fullHealth, heroVsMonster, joinsBossCrowd } from './odds';

/** How near a city's heroes are to daring a fight with a boss, as the lord reads it. */

/** The ground's own boss, not the one that the Crimson Moon brings. */
export const bossOf = (city: City, z: number): Monster | undefined =>
  city.monsters.find((one) => one.boss && one.zone === z && one.hp > 0 && one.type !== MOON_LORD);

/** Whoever only wards off his blows in passing, or runs, hardly scratches him. */
const SCRATCHED = 0.9;
export const isFought = ({ hp, maxHp }: Monster): boolean => hp < SCRATCHED * maxHp;

/** Nobody begins before what is paid for has been fetched. */
const ALMOST = 0.99;

export interface BossDare {
  /** Strength of the heroes, as a share of what they want for this fight: with all of it, 1, they fight. */
  readonly strength: number;
  /** So many usually hunt there, and so many who are strong enough for it hunt farther out. */
  readonly hunters: number;
  readonly farther: number;
}

/** Whoever may join the fight: how many times as strong he would have to be for that, at least 1, and what he adds as he is. */
interface Fighter {
  readonly from: number;
  readonly part: number;
}

/**
 * How many times as strong all of them would have to be to begin. So the measure moves with each hero's strength: what makes them
 * stronger by so much always brings the fight nearer by as much, whoever else has become strong enough for it meanwhile.
 */
function missing(crowd: readonly Fighter[]): number {
  let [times, sum] = [Number.POSITIVE_INFINITY, 0];
  for (const { from, part } of [...crowd].sort((a, b) => a.from - b.from)) {
    if (from >= times) break;
    sum += part;
    times = Math.max(from, 1 / sum);
  }
  return times;
}

function dareOf(city: City, boss: Monster): BossDare {
  const crowd: Fighter[] = [];
  let [hunters, farther] = [0, 0];
  for (const hero of city.heroes) {
    if (isLost(hero)) continue;
    const usual = usualGround(city, hero, boss.zone);
    const hunts = usual === boss.zone;
    const share = hunts ? 1 : groundShare(city, hero, boss.zone);
    if (share >= 1 && usual > boss.zone) farther++;
    // Whoever could hunt there and doesn't has a better ground, or isn't let in.
    if (share >= 1 && !hunts) continue;
    if (hunts) hunters++;
    const ratio = heroVsMonster(city, hero, boss);
    crowd.push({ from: Math.max(Math.sqrt(bossJoin(hero) / ratio), 1 / share), part: partOf(boss, ratio) });
  }
  return { strength: 1 / missing(crowd), hunters, farther };
}

/** Who comes nearest to hunting on a ground, and what he has of all that it asks of him. As `bossDare`. */
export function nearestTo(city: City, zone: number): { hero: Hero; share: number } | undefined {
  holdCityFactors(city);
  try {
    const heroes = city.heroes.filter(({ state }) => state !== 'gone');
    return heroes.map((hero) => ({ hero, share: groundShare(city, hero, zone) })).sort((a, b) => b.share - a.share)[0];
  } finally {
    releaseCityFactors();
  }
}

/** Counts heroes on the ground where they usually hunt, wherever they are now. Not to be called within a step of the city. */
export function bossDare(city: City, boss: Monster): BossDare {
  holdCityFactors(city);
  try {
    return dareOf(city, boss);
  } finally {
    releaseCityFactors();
  }
}

/** By ground, worked out at the first question of a step. */
const prey: (Monster | null)[] = [];
let preyStamp = -1;

/** The ground's boss, once the city's heroes dare to fight him and enough of them are there. */
function preyOf(city: City, z: number): Monster | null {
  if (preyStamp !== stepCache.stamp) prey.length = 0;
  preyStamp = stepCache.stamp;
  const known = prey[z];
  if (known !== undefined) return known;
  let boss = groundBoss(city, z);
  if (boss && (groundPower(city, boss) < 1 || !isDared(city, boss))) boss = null;
  prey[z] = boss;
  return boss;
}

/**
 * The boss for whom a hunter crosses his whole ground, so that a lord who reads that they dare sees them go: the one of the
 * farthest land, who bars the way. Others are fought by those who come near them. Only within a step of the city.
 */
export function daredBoss(city: City, hero: Hero): Monster | null {
  const { zone } = hero;
  if (!stepCache.counts[zone]?.boss || city.zones[zone + 1]?.unlocked) return null;
  const boss = preyOf(city, zone);
  if (!boss || boss.hp <= 0 || hero.hp < 0.5 * fullHealth(city, hero)) return null;
  return joinsBossCrowd(hero, heroVsMonster(city, hero, boss)) ? boss : null;
}

/** Below this share tenths of a percent are read, so that the first steps show. */
export const IN_TENTHS = 0.2;

/** In percent, rounded down, so that 100 means enough. */
export function shownShare(share: number): number {
  const parts = share < IN_TENTHS ? 10 : 1;
  return Math.floor(100 * parts * share) / parts;
}

/** Enough heroes for an even fight are on his ground: such help is over before others have come and found him. */
export function gathered(city: City, boss: Monster): boolean {
  const { zone: z } = boss;
  let there = 0;
  for (const hero of city.heroes) {
    if (hero.state !== 'hunting' || hero.zone !== z) continue;
    const ratio = HELPED * heroVsMonster(city, hero, boss);
    if (joinsBossCrowd(hero, ratio)) there += Math.sqrt(ratio);
  }
  return there * Math.sqrt(crowdFactor(bossThreat(boss), 0)) >= 1;
}

/** By how many percent a change brings the fight nearer. */
export const dareGain = (now: BossDare, then: BossDare): number => 100 * (then.strength - now.strength);

/** Takes away what helps for minutes only, if anything does: it is over before the next visit. */
export const unaided = (city: City): Partial<City> | undefined =>
  buffActive(city, 'drum') || edictActive(city, 'war')
    ? { buffs: {}, edicts: { ...city.edicts, war: { until: 0, readyAt: 0 } } }
    : undefined;

/**
 * The same as their lord reads it: what he has paid for counts at once, but nobody begins before it is fetched. `shopping`: that is
 * all that keeps them from the fight.
 */
export function bossDarePaid(city: City, boss: Monster, change: Partial<City> | undefined) {
  const heroes = outfitted(city);
  const plain = heroes === city.heroes ? change : { ...change, heroes };
  const dare = plain ? bossDareWith(city, boss, plain) : bossDare(city, boss);
  const now = dare.strength < 1 || heroes === city.heroes ? dare : bossDareWith(city, boss, change ?? {});
  const dared = dare.strength >= 1;
  const shopping = dared && now.strength < 1;
  return { dare: shopping ? { ...dare, strength: ALMOST } : now, plain, dared, shopping };
}

/** Whether the city's heroes would take on a boss, or will in a minute. */
export const bossDared = (city: City, boss: Monster): boolean => bossDarePaid(city, boss, undefined).dared;

/** The same after a change to the city or to each of its heroes, tried on a copy. */
export function bossDareWith(
  city: City,
  boss: Monster,
  change: Partial<City>,
  heroChange?: (hero: Hero) => Partial<Hero>,
): BossDare {
  // What is cached of a hero is found by the object: copies are worked out anew.
  const heroes = (change.heroes ?? city.heroes).map((hero) => ({ ...hero, ...heroChange?.(hero) }));
  return bossDare(altered(city, { ...change, heroes }), boss);
}

/** Who waits in a land that is yet to be explored, and how near they would be to a fight with him if it were open. */
export interface BossAhead {
  readonly boss: Monster;
  readonly dare: BossDare;
  /** The change that opens it. */
  readonly open: Partial<City>;
}

export function bossAhead(city: City, zone: number): BossAhead | undefined {
  const boss = bossOf(city, zone);
  if (!boss) return undefined;
  const aided = unaided(city);
  const open = {
    zones: city.zones.map((state, z) => (z === zone ? { ...state, unlocked: true } : state)),
    // What their lord has paid for counts at once: they have long fetched it by then.
    heroes: outfitted(city),
    ...aided,
  };
  return { boss, open, dare: aided ? bossDareWith(city, boss, open) : bossDare(altered(city, open), boss) };
}

/** As the lord leaves: notes how near they are to the farthest ground's boss, to be compared when he comes back. */
export function noteDare(city: City): void {
  const open = cityZones(city).filter(({ id, shared }) => !shared && city.zones[id]?.unlocked);
  const boss = bossOf(city, open.at(-1)?.id ?? 0);
  delete city.dare;
  if (!boss) return;
  const { strength } = bossDarePaid(city, boss, unaided(city)).dare;
  city.dare = { boss: boss.id, share: shownShare(strength) };
}

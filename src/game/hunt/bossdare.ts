import { edictActive, holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { buffActive } from '../../core/tables/goods';
import { MOON_LORD } from '../../core/tables/moon';
import { WAR_EDICT_ATK } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { groundShare, usualGround } from '../heroes/zonechoice';
import { outfitted } from '../town/shoplist';
import { bossThreat, crowdFactor, heroVsMonster, joinsBossCrowd } from './odds';

/** How near a city's heroes are to daring a fight with a boss, as the lord reads it. */

/** The ground's own boss, not the one that the Crimson Moon brings. */
export const bossOf = (city: City, z: number): Monster | undefined =>
  city.monsters.find((one) => one.boss && one.zone === z && one.hp > 0 && one.type !== MOON_LORD);

export const isFought = ({ heroes }: City, { id, hp, maxHp }: Monster): boolean =>
  hp < maxHp || heroes.some(({ target }) => target === id);

/** Share of a ground's hunters who are there at a time; the others rest, shop, or follow their party elsewhere. */
const OUT_AT_ONCE = 0.4;

const ALMOST = 0.99;

/** Whoever has so much of what the ground asks of him begins to count for the fight on it. */
const NEARLY_FIT = 0.5;

export interface BossDare {
  /** Strength of the heroes, as a share of what they want for this fight: from 1 on they fight. */
  readonly strength: number;
  /** How near the best of them is to hunting on his ground: from 1 on he is strong enough for it. */
  readonly ground: number;
  /** So many usually hunt there, and so many who are strong enough for it hunt farther out. */
  readonly hunters: number;
  readonly farther: number;
}

function dareOf(city: City, boss: Monster): BossDare {
  // Twice as many are twice as strong: the odds grow by the square.
  const odds = Math.sqrt(crowdFactor(bossThreat(boss), 0));
  let [all, willing, nearly, ground, hunters, farther] = [0, 0, 0, 0, 0, 0];
  for (const hero of city.heroes) {
    if (hero.state === 'gone') continue;
    const usual = usualGround(city, hero);
    const hunts = usual === boss.zone;
    const share = hunts ? 1 : groundShare(city, hero, boss.zone);
    // The best of them is that also while he waits to be revived.
    ground = Math.max(ground, share);
    if (hero.state === 'dead') continue;
    if (share >= 1 && usual > boss.zone) farther++;
    // Whoever could hunt there and doesn't has a better ground, or isn't let in.
    if (share < NEARLY_FIT || (share >= 1 && !hunts)) continue;
    const ratio = heroVsMonster(city, hero, boss);
    const part = OUT_AT_ONCE * odds * Math.sqrt(ratio);
    if (hunts) {
      hunters++;
      all += part;
      if (joinsBossCrowd(hero, ratio)) willing += part;
    } else nearly += (part * (share - NEARLY_FIT)) / (1 - NEARLY_FIT);
  }
  // However many they are: if each alone is too weak, nobody begins.
  const there = Math.min(ALMOST, all);
  // Those who are nearly fit bring the fight nearer, but never so far that it would seem to begin without them.
  const near = there + ((ALMOST - there) * nearly) / (1 + nearly);
  return { strength: willing >= 1 ? willing : near, ground: Math.min(1, ground), hunters, farther };
}

/** Whether everybody who is strong enough for a ground hunts farther out: no bounty brings them back. As `bossDare`. */
export function isOutgrown(city: City, zone: number): boolean {
  holdCityFactors(city);
  try {
    const hunters = city.heroes.filter(({ state }) => state !== 'dead' && state !== 'gone');
    // Whoever hunts nearer isn't let in, or hasn't found his way yet.
    const farther = hunters.some((hero) => usualGround(city, hero) > zone && groundShare(city, hero, zone) >= 1);
    return farther && !hunters.some((hero) => usualGround(city, hero) === zone);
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

/** In percent: tenths below 20, so that the first hunters show, and rounded down, so that 100 means enough. */
export function shownShare(share: number): number {
  const parts = share < 0.2 ? 10 : 1;
  return Math.floor(100 * parts * share) / parts;
}

/** What lasts only minutes has heroes strike so much harder, and those join a fight who would else be too weak. */
const HELPED = 1 + WAR_EDICT_ATK;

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

/** What the lord reads of it: while nobody hunts on the boss's ground, how near the best hero is to that. */
export const dareKey = ({ hunters }: BossDare): 'strength' | 'ground' => (hunters > 0 ? 'strength' : 'ground');

/** By how many percent a change brings nearer what the lord reads. */
export function dareGain(now: BossDare, then: BossDare): number {
  const key = dareKey(now);
  return 100 * (then[key] - now[key]);
}

/** Takes away what helps for minutes only, if anything does: it is over before the next visit. */
export const unaided = (city: City): Partial<City> | undefined =>
  buffActive(city, 'drum') || edictActive(city, 'war')
    ? { buffs: {}, edicts: { ...city.edicts, war: { until: 0, readyAt: 0 } } }
    : undefined;

/** Whether the city's heroes would take on a boss. */
export const bossDared = (city: City, boss: Monster): boolean => bossDare(city, boss).strength >= 1;

/** The same after a change to the city or to each of its heroes, tried on a copy. */
export function bossDareWith(
  city: City,
  boss: Monster,
  change: Partial<City>,
  heroChange?: (hero: Hero) => Partial<Hero>,
): BossDare {
  // What is cached of a hero is found by the object: copies are worked out anew.
  const heroes = (change.heroes ?? city.heroes).map((hero) => ({ ...hero, ...heroChange?.(hero) }));
  return bossDare({ ...city, ...change, heroes }, boss);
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
  const open = {
    zones: city.zones.map((state, z) => (z === zone ? { ...state, unlocked: true } : state)),
    // What helps for minutes is over by then.
    ...{ buffs: {}, edicts: { ...city.edicts, war: { until: 0, readyAt: 0 } } },
    // What their lord has paid for counts at once: they have long fetched it by then.
    heroes: outfitted(city),
  };
  return { boss, open, dare: bossDare({ ...city, ...open }, boss) };
}

/** As the lord leaves: notes how near they are to the farthest ground's boss, to be compared when he comes back. */
export function noteDare(city: City): void {
  const open = cityZones(city).filter(({ id, shared }) => !shared && city.zones[id]?.unlocked);
  const boss = bossOf(city, open.at(-1)?.id ?? 0);
  delete city.dare;
  if (!boss) return;
  const { strength, ground } = bossDareWith(city, boss, unaided(city) ?? {});
  city.dare = { boss: boss.id, strength: shownShare(strength), ground: shownShare(ground) };
}

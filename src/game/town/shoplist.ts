import { effLevel } from '../../core/formulas/formulas';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import type { BuildingId } from '../../core/tables/buildings';
import { PROMO_ACADEMY, PROMO_LEVELS, promoPrice } from '../../core/tables/classes';
import {
  FINE_TIER,
  forgeMats,
  type GearKind,
  hasMaterials,
  PARAGON_TIER,
  payMaterials,
} from '../../core/tables/materials';
import { SKILL_PRICES, skillChoices, skillSlots } from '../../core/tables/skills';
import {
  ARMOR_TIER_PRICE,
  type ByTrait,
  drillPrice,
  MECH_TRAIT_RESERVE,
  PARAGON_ARMOR_LEVEL,
  PARAGON_MATS,
  paragonDiscount,
  plusCap,
  plusChance,
  plusPrice,
  RUNE_SMITH,
  RUNES_MAX,
  restFee,
  runePrice,
  shopTierCap,
  statPointCap,
  statTrainPrice,
  trainingPrice,
  WEAPON_TIER_PRICE,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { seeksParagon } from '../goals/citygoals';
import { type mechOffer, mechSaveReady } from '../heroes/mech';
import { mineKitWishes } from '../hunt/depths';
import { drillApplies, nextForged, skinOffer, skinPrice, TIER_PRICES, trainingCap } from './shopping';

/** What a hero would like to buy next, and what he thinks he can afford. */

export interface Wish {
  readonly item: string;
  readonly price: number;
  readonly plot: number;
}

export type MechOffer = NonNullable<ReturnType<typeof mechOffer>>;

/** Nights at the inn for which a hero keeps gold back when he goes shopping. */
const NIGHTS_KEPT: ByTrait = { brave: 0, greedy: 2, normal: 3, loyal: 3, cautious: 8 };

/** What a hero wants to own before he pays so much for something. */
export const purseFor = (hero: Hero, price: number): number => price + NIGHTS_KEPT[hero.trait] * restFee(hero.level);
export const willSpend = (hero: Hero, price: number): boolean => hero.gold >= purseFor(hero, price);

const ANVIL_NERVE = 0.5;

function schooling(city: City, hero: Hero, add: (item: string, kind: BuildingId, price: number) => void): void {
  const { fs = 0, fe = 0, rank = 0, sk, level } = hero;
  if (fs < statPointCap(buildingLevel(city, 'gym'))) add('str', 'gym', statTrainPrice(fs));
  if (fe < statPointCap(buildingLevel(city, 'track'))) add('end', 'track', statTrainPrice(fe));
  const learned = sk?.length ?? 0;
  if (learned < skillSlots(buildingLevel(city, 'school')) && skillChoices(hero.cls, learned).length > 0) {
    add('skill', 'school', SKILL_PRICES[learned] ?? 0);
  }
  const ready = level >= (PROMO_LEVELS[rank] ?? Number.POSITIVE_INFINITY);
  if (ready && effLevel(city, 'academy') >= (PROMO_ACADEMY[rank] ?? 0))
    add('promote', 'academy', promoPrice(level, rank));
}

function forging(
  city: City,
  hero: Hero,
  kind: GearKind,
  add: (item: string, at: BuildingId, price: number) => void,
): void {
  const next = nextForged(city, hero, kind);
  if (next && hasMaterials(city, forgeMats(city, next, kind))) add(kind, 'workshop', TIER_PRICES[kind][next] ?? 0);
}

/** Schooling and gear that any hero wants. */
export function basicWishes(city: City, hero: Hero): Wish[] {
  const wishes: Wish[] = [];
  const add = (item: string, kind: BuildingId, price: number) =>
    wishes.push({ item, price: price * city.priceMul, plot: plotOfKind(city, kind) });
  const { weapon, armor, training, rune = 0, plus = 0 } = hero;
  schooling(city, hero, add);
  const smith = effLevel(city, 'blacksmith');
  if (shopTierCap(smith) > weapon) add('weapon', 'blacksmith', WEAPON_TIER_PRICE[weapon + 1] ?? 0);
  if (shopTierCap(effLevel(city, 'armorer')) > armor) add('armor', 'armorer', ARMOR_TIER_PRICE[armor + 1] ?? 0);
  if (trainingCap(city) > training) add('training', 'academy', trainingPrice(training));
  if (smith >= RUNE_SMITH && weapon >= FINE_TIER && armor >= FINE_TIER && rune < RUNES_MAX)
    add('rune', 'blacksmith', runePrice(rune));
  forging(city, hero, 'weapon', add);
  forging(city, hero, 'armor', add);
  const anvil = buildingLevel(city, 'anvil');
  const dares = hero.trait !== 'cautious' || plusChance(plus) >= ANVIL_NERVE;
  if (anvil > 0 && weapon >= FINE_TIER && plus < plusCap(anvil) && dares) add('plus', 'anvil', plusPrice(plus));
  return wishes;
}

/** Neither leaves nor is being sold. */
const stays = ({ sale, goal, state }: Hero): boolean =>
  !sale?.['o'] && !sale?.['go'] && goal.k !== 'leave' && state !== 'gone';
/** Others would take their lord's gold along; on the road there is no shop. */
export const canShop = (hero: Hero): boolean => stays(hero) && hero.state !== 'away';

/** Who is to have the first Paragon weapon, as long as that is the goal: whoever has come nearest to it, the greatest of them. */
export function paragonHero(city: City): Hero | undefined {
  if (!seeksParagon(city)) return;
  let [next, most]: [Hero | undefined, number] = [undefined, 0];
  for (const hero of city.heroes) {
    const nearness = 1e6 * hero.weapon + (hero.outfit ? 1e5 : 0) + hero.level;
    // Who is away for a while is waited for: another one would need the same materials from the beginning.
    if (nearness > most && stays(hero)) [next, most] = [hero, nearness];
  }
  return next;
}

/** His next weapon on the way there: whoever has one of the two grades below is sold a Paragon weapon, others get one grade after the other. */
export const weaponAhead = ({ weapon }: Hero): number => (weapon < PARAGON_TIER - 2 ? weapon + 1 : PARAGON_TIER);

/** What that is made of. */
export const matsAhead = (city: City, hero: Hero): Readonly<Record<string, number>> =>
  weaponAhead(hero) === PARAGON_TIER ? PARAGON_MATS.weapon : forgeMats(city, weaponAhead(hero), 'weapon');

/** The cheapest that the smiths have for him: a weapon, armour, or a rune; nothing but weapons for who is to have a Paragon one. */
export function nextGear(city: City, hero: Hero, runes = true): Wish | undefined {
  if (hero === paragonHero(city)) {
    const wishes = weaponAhead(hero) === PARAGON_TIER ? paragonWishes(city, hero) : basicWishes(city, hero);
    return wishes.find(({ item }) => item === 'weapon');
  }
  const shops = [plotOfKind(city, 'blacksmith'), plotOfKind(city, 'armorer'), plotOfKind(city, 'workshop')];
  const gear = basicWishes(city, hero).filter(
    ({ item, plot }) => shops.includes(plot) && (item === 'weapon' || item === 'armor' || (runes && item === 'rune')),
  );
  return gear.sort((a, b) => a.price - b.price)[0];
}

/** The piece for which his lord has given him gold. */
export const paidGear = (city: City, hero: Hero): Wish | undefined =>
  hero.outfit && nextGear(city, hero, hero.outfit === 1);

/** The same, as long as he still has the gold for it. */
export function dueGear(city: City, hero: Hero): Wish | undefined {
  const next = paidGear(city, hero);
  return next && hero.gold >= next.price ? next : undefined;
}

/**
 * Asks for one piece after the other whether it can be made: what the bosses leave is often enough for a single forging, and those who
 * are paid already take theirs first.
 */
export function forgeStore(city: City): (hero: Hero, item: string) => boolean {
  const store: City = { ...city, mats: { ...city.mats } };
  const takes = (hero: Hero, item: string): boolean => {
    if (item !== 'weapon' && item !== 'armor') return true;
    const need =
      hero === paragonHero(city) ? matsAhead(city, hero) : forgeMats(city, nextForged(city, hero, item), item);
    if (!hasMaterials(store, need)) return false;
    payMaterials(store, need);
    return true;
  };
  for (const hero of city.heroes) takes(hero, dueGear(city, hero)?.item ?? '');
  return takes;
}

/** What a hero has once he has bought such a piece. */
export function withGear({ weapon, armor, rune = 0 }: Hero, item: string | undefined): Partial<Hero> {
  if (item === 'weapon') return { weapon: weapon + 1 };
  if (item === 'armor') return { armor: armor + 1 };
  return item === 'rune' ? { rune: rune + 1 } : {};
}

/** Heroes as they are once they have fetched the gear for which their lord has given them gold. */
export function outfitted(city: City): Hero[] {
  const { heroes } = city;
  if (!heroes.some(({ outfit }) => outfit)) return heroes;
  return heroes.map((hero) => {
    const next = dueGear(city, hero);
    return next ? { ...hero, ...withGear(hero, next.item) } : hero;
  });
}

function paragonWishes(city: City, hero: Hero): Wish[] {
  const level = buildingLevel(city, 'epic');
  if (level < 1) return [];
  const plot = plotOfKind(city, 'epic');
  const wishes: Wish[] = [];
  for (const item of ['weapon', 'armor'] as const) {
    const fits = (hero[item] === 7 || hero[item] === 8) && (item === 'weapon' || level >= PARAGON_ARMOR_LEVEL);
    if (!fits || !hasMaterials(city, PARAGON_MATS[item])) continue;
    wishes.push({ item, plot, price: (TIER_PRICES[item][9] ?? 0) * paragonDiscount(level) * city.priceMul });
  }
  return wishes;
}

/** A hero who has this share of paragon gear buys no lesser gear any more. */
const PARAGON_SAVING = 0.15;

/** All that a hero would buy, cheapest first; a mech is a matter of its own. */
export function shoppingList(city: City, hero: Hero, basic: readonly Wish[]): Wish[] {
  let wishes = [...basic];
  const paragon = paragonWishes(city, hero);
  if (paragon.length > 0 && hero.gold >= PARAGON_SAVING * Math.min(...paragon.map(({ price }) => price))) {
    wishes = wishes.filter(({ item }) => item !== 'weapon' && item !== 'armor');
  }
  wishes.push(...paragon);
  if (drillApplies(city, hero)) {
    wishes.push({
      item: 'drill',
      price: drillPrice(hero.drill ?? 0) * city.priceMul,
      plot: plotOfKind(city, 'academy'),
    });
  }
  const skin = skinOffer(city, hero);
  if (skin) wishes.push({ item: 'skin', price: skinPrice(city, skin), plot: 0 });
  if (hero.mine) wishes.push(...mineKitWishes(city, hero));
  return wishes.sort((a, b) => a.price - b.price);
}

// Mechs

export const isRepair = ({ mode }: MechOffer): boolean => mode === 'renew' || mode === 'fix';

export function mechAffordable(hero: Hero, offer: MechOffer): boolean {
  if (isRepair(offer)) return hero.gold >= offer.price;
  return hero.gold >= offer.price * MECH_TRAIT_RESERVE[hero.trait] && willSpend(hero, offer.price);
}

/** Small things that a hero still buys while he saves for a mech, as a share of its price. */
const SMALL_CHANGE = 0.05;

export function whileSaving(hero: Hero, offer: MechOffer | undefined, wishes: Wish[]): Wish[] {
  if (!offer || isRepair(offer) || !mechSaveReady(hero, offer)) return wishes;
  return wishes.filter(({ price }) => price < SMALL_CHANGE * offer.price);
}

/*
 * Lets a hero spend his gold at a building in town and applies what he bought. Control enters at
 * heroBuy, which looks at the plot's building: the workshop and the epic building take only weapon
 * and armor and have routines of their own, while other buildings go through buyAtCounter, which
 * chooses by the item's name alone. The routines here check their conditions first, then take the
 * gold through payShop or payMaster, and only then change the hero. Notes, log lines and events
 * follow the change, so that they can name the new tier or count.
 */
import { hasSpaceTech } from '../../core/formulas/cityrules';
import { effLevel, variantBonus } from '../../core/formulas/formulas';
import { buildingSpot } from '../../core/map/layout';
import { rand } from '../../core/rand';
import { called, said } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { PROMO_ACADEMY, PROMO_LEVELS, promoPrice, titleCalled } from '../../core/tables/classes';
import {
  FINE_TIER,
  forgeMats,
  forgeMaxTier,
  type GearKind,
  hasMaterials,
  payMaterials,
} from '../../core/tables/materials';
import { SKILL_BY_ID, SKILL_PRICES, skillChoices, skillSlots } from '../../core/tables/skills';
import { SKIN_TIERS, type Skin, skinCalled, skinsOfClass, skinTierOf } from '../../core/tables/skins';
import {
  ARMOR_TIER_PRICE,
  academyTrainingCap,
  DRONE_HIT_MUL,
  DRONE_HP_MUL,
  drillPrice,
  MERC_TIME,
  mercHitShare,
  mercPrice,
  PARAGON_ARMOR_LEVEL,
  PARAGON_MATS,
  paragonDiscount,
  plusCap,
  plusChance,
  plusPrice,
  potionCap,
  RUNES_MAX,
  runePrice,
  shopTierCap,
  statPointCap,
  statTrainPrice,
  statTrainTime,
  tierCalled,
  trainingPrice,
  WEAPON_TIER_PRICE,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Purchase } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import { countGear } from '../heroes/gain';
import { buyMiningGear } from '../hunt/depths';
import { mercCanShield } from '../hunt/monstertick';
import { pushEvent } from '../step/events';
import { heroPays } from './purse';

/**
 * A hero at the counter. Everything is checked again when he pays: whoever finds the shop gone or its price risen buys
 * nothing. A purchase gives the seconds that it takes, when that is not the usual moment.
 */

export const DRILL_ACADEMY = 8;
/**
 * Base price of one potion, before the city's price factor.
 */
const POTION_PRICE = 10;
const PROMO_HAPPY = 10;
const SKIN_HAPPY = 15;
const ANVIL_TIME = 3;
/**
 * Both lists are indexed by tier number, with tier 9 as the one that buyParagon reads. Readers
 * fall back to 0 where a tier has no entry, so a new tier needs its price here before it goes on
 * sale.
 */
export const TIER_PRICES: Readonly<Record<GearKind, readonly number[]>> = {
  weapon: WEAPON_TIER_PRICE,
  armor: ARMOR_TIER_PRICE,
};

// What is on offer

export const drillApplies = (city: City, _hero: Hero): boolean => effLevel(city, 'academy') >= DRILL_ACADEMY;

/**
 * The cap is read afresh at each purchase. When it falls, a hero keeps the training he has; train
 * merely refuses more while he is at or above it.
 */
export const trainingCap = (city: City): number =>
  academyTrainingCap(effLevel(city, 'academy')) + variantBonus(city, 'academy');

/** The next look of his class above the one he wears. */
export function skinOffer(city: City, hero: Hero): Skin | undefined {
  // Tier 0 stands for no skin, and also for a worn id that is not among his class's skins, so each
  // unlocked look above tier 0 then counts as a step up.
  const worn = hero.skin ? (skinsOfClass(hero.cls).find(({ id }) => id === hero.skin)?.tier ?? 0) : 0;
  const unlocked = city.cosm.skins ?? [];
  // Lowest tier first, and locked tiers are passed over: with tier 1 worn and 2 and 4 unlocked he
  // is offered 2, with only 4 unlocked he is offered 4. The filter makes a new array, so the sort
  // cannot reorder the list it was given.
  return skinsOfClass(hero.cls)
    .filter(({ id, tier }) => tier > worn && unlocked.includes(id))
    .sort((a, b) => a.tier - b.tier)[0];
}

/**
 * A skin without a tier of its own costs as much as the first tier.
 */
export const skinPrice = (city: City, skin: Skin): number =>
  (skinTierOf(skin.id)?.gold ?? SKIN_TIERS[0].gold) * city.priceMul;

// Paying

function bought(hero: Hero, item: Purchase): void {
  // These three purchases clear the outfit. Enhancing and promotion do not pass through here; they
  // push events of their own and leave the outfit alone.
  if (item === 'weapon' || item === 'armor' || item === 'rune') hero.outfit = undefined;
  pushEvent({ t: 'buy', id: hero.id, item });
}

/**
 * True means that the gold is already spent, so this call has to be the last of a caller's checks:
 * a condition tested after it could refuse a hero who has paid. Gold equal to the price is enough.
 */
function payShop(city: City, hero: Hero, price: number, plot: number): boolean {
  if (hero.gold < price) return false;
  heroPays(city, hero, price, plot, 'shop');
  return true;
}

/** Skins and drills are paid to travelling masters: the city sees nothing of that gold. */
function payMaster(hero: Hero, price: number): boolean {
  // No city and no plot take part, so gold and spent are moved by hand here instead of through
  // heroPays.
  if (hero.gold < price) return false;
  hero.gold -= price;
  hero.spent += price;
  return true;
}

/** Better gear makes a hero tougher, not healthier: he keeps the same share of his health. */
function keepingHealth(city: City, hero: Hero, change: () => void): void {
  // The share must be taken before the change, as the maximum is worked out from the hero as he
  // stands. At 60 of 100 health, a change that lifts the maximum to 150 leaves him at 90. Whatever
  // alters the maximum belongs inside the callback; done earlier, it would count in both readings
  // and lower his share.
  const share = hero.hp / heroMaxHp(city, hero);
  change();
  hero.hp = share * heroMaxHp(city, hero);
}

const showGear = (hero: Hero): void => pushEvent({ t: 'bark', id: hero.id, k: 'gear' });

const GEAR_NOTES = { weapon: 'sim.note.boughtWeapon', armor: 'sim.note.boughtArmor' } as const;
const noteGear = (city: City, hero: Hero, kind: GearKind): void =>
  heroNote(city, hero, said(GEAR_NOTES[kind], { tier: tierCalled(hero[kind]) }));

// Gear

/** Sold up to the fifth tier by the smiths; `a` is the city's price factor here and below. */
function buyGear(city: City, hero: Hero, kind: GearKind, plot: number, a: number): void {
  // One tier at a time: the piece he has decides the one he can buy, and the level of the matching
  // smith decides whether it is sold.
  const next = hero[kind] + 1;
  const shop = kind === 'weapon' ? 'blacksmith' : 'armorer';
  if (next > shopTierCap(effLevel(city, shop))) return;
  if (!payShop(city, hero, (TIER_PRICES[kind][next] ?? 0) * a, plot)) return;
  if (kind === 'weapon') hero.weapon = next;
  else {
    // On this path only armor rescales his health; a weapon bought here leaves hp as it was.
    keepingHealth(city, hero, () => {
      hero.armor = next;
    });
  }
  showGear(hero);
  countGear(city);
  const other = kind === 'weapon' ? hero.armor : hero.weapon;
  // Noted from tier 3 on, and only while the other piece is at least as high. A weapon going to 4
  // beside armor of 4 is noted; one going to 5 beside the same armor is not.
  if (next >= 3 && next <= other) noteGear(city, hero, kind);
  bought(hero, kind);
}

function buyParagon(city: City, hero: Hero, kind: GearKind, plot: number, a: number): void {
  const level = buildingLevel(city, 'epic');
  const tier = hero[kind];
  // Only tiers 7 and 8 lead here, and both go straight to 9, so a hero at 7 skips a tier. Armor
  // asks for a higher building level than a weapon does.
  if ((tier !== 7 && tier !== 8) || (kind === 'armor' && level < PARAGON_ARMOR_LEVEL)) return;
  const mats = PARAGON_MATS[kind];
  const price = (TIER_PRICES[kind][9] ?? 0) * paragonDiscount(level) * a;
  // Materials are tested before the gold is taken and used up after it. The other way round, a
  // hero could pay for a piece that cannot be made, or the city could lose materials to a hero
  // without the gold.
  if (!hasMaterials(city, mats) || !payShop(city, hero, price, plot)) return;
  payMaterials(city, mats);
  keepingHealth(city, hero, () => {
    hero[kind] = 9;
  });
  showGear(hero);
  countGear(city);
  noteGear(city, hero, kind);
  const news = { name: hero.name, tier: tierCalled(9), gold: Math.round(price) };
  pushLog(city, line(kind === 'weapon' ? 'sim.log.epicWeapon' : 'sim.log.epicArmor', news), 'hero');
  bought(hero, kind);
  pushEvent({ t: 'epic', id: hero.id, x: hero.x, z: hero.z });
}

/** The tier that the workshop can forge him next; 0 for none. */
export function nextForged(city: City, hero: Hero, kind: GearKind): number {
  // Forging starts just above FINE_TIER, so a hero still below that tier gets 0 and has to reach
  // it by other means first. Callers use the 0 as a plain "no".
  const next = hero[kind] + 1;
  return next > FINE_TIER && next <= forgeMaxTier(buildingLevel(city, 'workshop')) ? next : 0;
}

function forgeGear(city: City, hero: Hero, kind: GearKind, plot: number, a: number): void {
  const next = nextForged(city, hero, kind);
  if (!next) return;
  const mats = forgeMats(city, next, kind);
  const price = (TIER_PRICES[kind][next] ?? 0) * a;
  if (!hasMaterials(city, mats) || !payShop(city, hero, price, plot)) return;
  payMaterials(city, mats);
  city.forged ??= {};
  // The key joins kind and tier, so a weapon of tier 6 would be counted under "weapon6".
  city.forged[kind + next] = (city.forged[kind + next] ?? 0) + 1;
  keepingHealth(city, hero, () => {
    hero[kind] = next;
  });
  showGear(hero);
  countGear(city);
  const tier = tierCalled(next);
  heroNote(city, hero, said(kind === 'weapon' ? 'sim.note.forgedWeapon' : 'sim.note.forgedArmor', { tier }));
  const news = { name: hero.name, tier, gold: Math.round(price) };
  pushLog(city, line(kind === 'weapon' ? 'sim.log.forgedWeapon' : 'sim.log.forgedArmor', news), 'hero');
  bought(hero, kind);
}

/** One blow of the master's hammer; the gold is gone whether it holds or not. */
function enhanceWeapon(city: City, hero: Hero, plot: number, a: number): number | undefined {
  const step = hero.plus ?? 0;
  // A refusal gives undefined and costs nothing. Once he has paid, ANVIL_TIME comes back for a hit
  // and a miss alike.
  if (hero.weapon < 5 || step >= plusCap(buildingLevel(city, 'anvil'))) return;
  if (!payShop(city, hero, plusPrice(step) * a, plot)) return;
  // Chance and price both go by the step he has now: the blow from 4 to 5 uses plusChance(4). A
  // miss leaves plus unchanged, so he can lose gold but no step.
  const ok = rand(city) < plusChance(step);
  const n = step + 1;
  const { id, name } = hero;
  const [x, z] = buildingSpot(plot);
  pushEvent({ t: 'plus', id, ok, n, x, z });
  pushEvent({ t: 'bark', id, k: ok ? 'victory' : 'flee' });
  // The thresholds differ by outcome. A blow that holds and makes 7 gets a note and a log line;
  // one that fails on the way to 7 gets no line, since failures are logged from 8 on.
  if (ok) {
    hero.plus = n;
    countGear(city);
    if (n >= 5) heroNote(city, hero, said('sim.note.plus', { n }));
    if (n >= 7) pushLog(city, line('sim.log.plusOk', { name, n }), 'hero');
  } else if (n >= 8) pushLog(city, line('sim.log.plusFail', { name, n }), 'info');
  return ANVIL_TIME;
}

function buyRune(city: City, hero: Hero, plot: number, a: number): void {
  const owned = hero.rune ?? 0;
  // Runes need both pieces at tier 5 or above, not just one of them.
  if (owned >= RUNES_MAX || hero.weapon < 5 || hero.armor < 5) return;
  if (!payShop(city, hero, runePrice(owned) * a, plot)) return;
  const n = owned + 1;
  keepingHealth(city, hero, () => {
    hero.rune = n;
  });
  countGear(city, 'runes');
  if (n % 5 === 0) heroNote(city, hero, said('sim.note.rune', { n }));
  bought(hero, 'rune');
}

// Schooling

function promote(city: City, hero: Hero, plot: number, a: number): void {
  // The present rank is the index for the next promotion, and a hero without one starts at 0. Past
  // the end of PROMO_LEVELS the level asked for becomes infinite, which is what stops the highest
  // rank.
  const { rank = 0, level, id, name } = hero;
  if (level < (PROMO_LEVELS[rank] ?? Number.POSITIVE_INFINITY)) return;
  if (effLevel(city, 'academy') < (PROMO_ACADEMY[rank] ?? 0)) return;
  if (!payShop(city, hero, promoPrice(level, rank) * a, plot)) return;
  hero.rank = rank + 1;
  // Promotion heals him fully instead of keeping his share. It must follow the new rank, so that
  // the maximum is worked out with it.
  hero.hp = heroMaxHp(city, hero);
  hero.happiness = Math.min(100, hero.happiness + PROMO_HAPPY);
  const title = titleCalled(hero.cls, hero.rank);
  pushLog(city, line('sim.log.promoted', { name, title }), 'hero');
  heroNote(city, hero, said('sim.note.promoted', { title }));
  pushEvent({ t: 'promote', id, x: hero.x, z: hero.z });
}

function learnSkill(city: City, hero: Hero, plot: number, a: number): void {
  // The count of skills he has is also the index of the next choice and of its price, so skills
  // come in a fixed order of slots.
  const learned = hero.sk?.length ?? 0;
  const choices = skillChoices(hero.cls, learned);
  if (choices.length === 0 || learned >= skillSlots(buildingLevel(city, 'school'))) return;
  if (!payShop(city, hero, (SKILL_PRICES[learned] ?? 0) * a, plot)) return;
  // Drawn only where there are two choices: a draw of 0.3 takes the first, 0.7 the second. It
  // comes after payment, so a refused hero uses up no random number.
  const id = (choices.length === 2 ? choices[Math.floor(rand(city) * 2)] : choices[0]) ?? '';
  hero.sk = [...(hero.sk ?? []), id];
  // Both lists get one entry in the same purchase, which keeps their positions matched.
  hero.skT = [...(hero.skT ?? []), 0];
  const skill = { icon: SKILL_BY_ID[id]?.icon ?? '', skill: called(SKILL_BY_ID[id]) };
  heroNote(city, hero, said('sim.note.skillLearned', skill));
  pushLog(city, line('sim.log.skillLearned', { name: hero.name, ...skill }), 'hero');
  bought(hero, 'skill');
}

function train(city: City, hero: Hero, plot: number, a: number): void {
  // The cap is tested first; the short circuit then keeps a hero who is at it from being charged.
  if (hero.training >= trainingCap(city) || !payShop(city, hero, trainingPrice(hero.training) * a, plot)) return;
  hero.training++;
  bought(hero, 'training');
}

function drill(city: City, hero: Hero, a: number): void {
  const done = hero.drill ?? 0;
  // There is no cap on the count here: the academy's level, the price for the drills done so far
  // and his gold set the limit.
  if (!drillApplies(city, hero) || !payMaster(hero, drillPrice(done) * a)) return;
  const n = done + 1;
  keepingHealth(city, hero, () => {
    hero.drill = n;
  });
  if (n % 5 === 0) heroNote(city, hero, said('sim.note.drill', { n }));
  bought(hero, 'training');
}

/**
 * Ties each item to the hero field that counts it, the building type whose level sets its cap, and
 * its note, so that trainPoint works for both without branches.
 */
const POINTS = {
  str: { field: 'fs', kind: 'gym', note: 'sim.note.gymStr' },
  end: { field: 'fe', kind: 'track', note: 'sim.note.gymEnd' },
} as const;

function trainPoint(city: City, hero: Hero, item: keyof typeof POINTS, plot: number, a: number): number | undefined {
  const { field, kind, note } = POINTS[item];
  const owned = hero[field] ?? 0;
  if (owned >= statPointCap(buildingLevel(city, kind))) return;
  if (!payShop(city, hero, statTrainPrice(owned) * a, plot)) return;
  const n = owned + 1;
  keepingHealth(city, hero, () => {
    hero[field] = n;
  });
  if (n % 5 === 0) heroNote(city, hero, said(note, { n }));
  bought(hero, item);
  // Like the price, the time goes by the count before this purchase: the first point uses
  // statTrainPrice(0) and statTrainTime(0).
  return statTrainTime(owned);
}

// The rest

function buyPotions(city: City, hero: Hero, plot: number, a: number): void {
  const cap = potionCap(effLevel(city, 'alchemist'));
  const price = POTION_PRICE * a;
  const before = hero.potions;
  // Paid one by one until the cap or his gold ends it. With 35 gold, a price of 10, one potion and
  // a cap of 5, he buys three and keeps 5 gold. However many he buys, one event is sent.
  while (hero.potions < cap && payShop(city, hero, price, plot)) hero.potions++;
  if (hero.potions > before) bought(hero, 'potion');
}

function wearSkin(city: City, hero: Hero): void {
  const skin = skinOffer(city, hero);
  if (!skin || !payMaster(hero, skinPrice(city, skin))) return;
  keepingHealth(city, hero, () => {
    hero.skin = skin.id;
  });
  hero.happiness = Math.min(100, hero.happiness + SKIN_HAPPY);
  const { icon } = skin;
  heroNote(city, hero, said('skin.note', { icon, name: skinCalled(skin.id) }));
  pushLog(city, line('skin.log.wear', { name: hero.name, icon, skin: skinCalled(skin.id) }), 'hero');
  bought(hero, 'skin');
}

/** Health of a hired sword, as a share of his hero's. */
const MERC_HP_SHARE = 0.6;

/** With the drone technology the lodge sends a machine. */
function hireMercenary(city: City, hero: Hero, plot: number, a: number): void {
  const level = buildingLevel(city, 'merc');
  if (level < 1 || mercCanShield(city, hero) || !payShop(city, hero, mercPrice(hero.level) * a, plot)) return;
  const drone = hasSpaceTech(city, 'drone');
  // Worked out once, at hiring: a hero with a maximum of 200 gets a companion with 120, before the
  // drone's factor.
  const max = Math.round(MERC_HP_SHARE * heroMaxHp(city, hero) * (drone ? DRONE_HP_MUL : 1));
  const p = mercHitShare(level) * (drone ? DRONE_HIT_MUL : 1);
  // The end is a point in city time, not a duration. Without the drone the spread adds nothing, so
  // d is missing rather than 0.
  hero.merc = { p, end: city.time + MERC_TIME, hp: max, max, ...(drone && { d: 1 }) };
  bought(hero, 'merc');
  pushEvent({ t: 'merc', id: hero.id });
}

function buyAtCounter(city: City, hero: Hero, item: string, plot: number, a: number): number | undefined {
  // Only these two calls can hand back seconds, hence the direct returns. An item that matches no
  // branch costs nothing.
  if (item === 'plus') return enhanceWeapon(city, hero, plot, a);
  if (item === 'str' || item === 'end') return trainPoint(city, hero, item, plot, a);
  if (item === 'weapon' || item === 'armor') buyGear(city, hero, item, plot, a);
  else if (item === 'potion') buyPotions(city, hero, plot, a);
  else if (item === 'promote') promote(city, hero, plot, a);
  else if (item === 'rune') buyRune(city, hero, plot, a);
  else if (item === 'skill') learnSkill(city, hero, plot, a);
  else if (item === 'skin') wearSkin(city, hero);
  else if (item === 'drill') drill(city, hero, a);
  else if (item === 'training') train(city, hero, plot, a);
  else if (item === 'merc') hireMercenary(city, hero, plot, a);
  else if (item === 'minekit' || item === 'minerig') buyMiningGear(city, hero, item);
  return;
}

/** Gives the seconds that the purchase keeps the hero busy, when it says so. */
export function heroBuy(city: City, hero: Hero, item: string, plot: number, a: number): number | undefined {
  // The plot may have been emptied since he set out; then he buys nothing.
  const kind = city.plots[plot]?.type;
  if (!kind) return;
  if (kind !== 'workshop' && kind !== 'epic') return buyAtCounter(city, hero, item, plot, a);
  if (item !== 'weapon' && item !== 'armor') return;
  if (kind === 'workshop') forgeGear(city, hero, item, plot, a);
  else buyParagon(city, hero, item, plot, a);
  return;
}

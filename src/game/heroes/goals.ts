/*
 * Picks the next errand for a hero in town by trying steps in a fixed order until one claims him.
 * A step that declines answers false and lets the next one try; a step that accepts generally sets
 * the hero's goal, starts his walk and answers true. Leaving for good comes first, then selling
 * and missions, his body, company, gold and finally the field. The gold step also hands on a price
 * he is saving towards, which the field step weighs when it looks for a motive to dig. Since
 * earlier steps hide later ones, moving a step changes what heroes prefer.
 */
import { warpCheck } from '../../core/formulas/cityrules';
import { effLevel } from '../../core/formulas/formulas';
import { PORTAL_PLOT, polarPoint, stallPos, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { fastCos, fastSin, TAU } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { buildingLevel, isRealm, plotOfKind } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { MINE_MOTIVES } from '../../core/tables/depths';
import { type ByTrait, isEvening, mercPrice, potionCap, WARP_LEVEL } from '../../core/tables/tuning';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { musterOn } from '../defence/muster';
import { sharedZoneTrip, skyPartyTrip } from '../defence/rivals';
import { worldBossMinLevel } from '../defence/worldbosstick';
import { joinDungeonGate } from '../dungeon/dungeongate';
import { awaitedGround } from '../hunt/awaitedboss';
import { mineMotive, startDigTrip } from '../hunt/depths';
import { bark } from '../hunt/field';
import { answerHelpCall } from '../hunt/helpcalls';
import { mercCanShield } from '../hunt/monstertick';
import { depthsMouths } from '../hunt/mouths';
import { turtleTrip } from '../hunt/turtle';
import { musterSpot, walkTo, walkToPlot } from '../land/routing';
import { joinMission, missionDue, pickMission } from '../missions/missions';
import { monsterById } from '../step/fieldlists';
import { helpedBoss } from '../step/stepcache';
import { rentStall } from '../town/bazaar';
import { casinoWish, goGamble } from '../town/casino';
import { stewardBuysNow, stewardOpen, TRADE_SPOT } from '../town/goods';
import { goHome, goToPorch, homeWish, porchSeat } from '../town/homes';
import { emigrationHold } from '../town/sale';
import {
  basicWishes,
  isRepair,
  type MechOffer,
  mechAffordable,
  paidGear,
  shoppingList,
  whileSaving,
  willSpend,
} from '../town/shoplist';
import { hearthResident, weddingCall } from '../town/weddings';
import { mechOffer } from './mech';
import { leaveParty, rallyCall } from './parties';
import { heldByParty } from './partyinfo';
import { goHeal, goRest, goSleep, isSleepy, stamina } from './sleep';
import { sentOver } from './warp';
import { goHunting } from './zonechoice';

/** What a hero in town does next: the first thing on this list that he has a reason for. */

function goBuy(city: City, hero: Hero, item: string, plot: number): true {
  hero.goal = { k: 'buy', item, plot };
  walkToPlot(city, hero, plot);
  return true;
}

// Leaving for good

const PATIENCE = 120;
/**
 * Used in place of PATIENCE once the hero has a spouse, so he bears unhappiness twice as long. The
 * comparison is inclusive: at exactly 240 he still stays.
 */
const MARRIED_PATIENCE = 240;
const LEAVE_GATE = 100;
const GRUMBLES = 30;

/**
 * Once he decides to go, the ties others could still follow are cut at once: his party, his place
 * among the arena picks and his sale. Otherwise they would go on naming a hero who is walking out.
 */
function emigrates(city: City, hero: Hero): boolean {
  const patience = hero.sp === undefined ? PATIENCE : MARRIED_PATIENCE;
  if (hero.unhappyTime <= patience || hearthResident(city, hero) || emigrationHold(city, hero)) return false;
  hero.goal = { k: 'leave' };
  // A point far outside at radius 120, up to two degrees to either side of the gate's angle, so
  // that leavers don't all head for the same spot.
  const [x, z] = polarPoint(120, LEAVE_GATE + (rand(city) - 0.5) * 4);
  if (hero.party !== undefined) leaveParty(city, hero);
  city.arena.picks = city.arena.picks.filter((id) => id !== hero.id);
  hero.sale = undefined;
  walkTo(hero, x, z, LEAVE_GATE);
  pushLog(city, line('sim.log.heroEmigrates', { name: hero.name }), 'bad');
  return true;
}

// What he brought home

function carriesForSteward(city: City, hero: Hero): boolean {
  // Spent goods may remain in the record with a count of zero, so the count is tested as well as
  // the key. One kind that the Steward buys now is reason enough to go.
  if (!hero.goods || !stewardOpen(city)) return false;
  for (const id in hero.goods) if ((hero.goods[id] ?? 0) > 0 && stewardBuysNow(city, id)) return true;
  return false;
}

/**
 * The bag goes before the goods. A hero who has both makes one trip now, and the Steward gets his
 * turn at a later choice, when the bag is empty.
 */
function sells(city: City, hero: Hero): boolean {
  if (hero.bag > 0) {
    const i = rentStall(city, hero);
    if (i >= 0) {
      hero.goal = { k: 'stall', i };
      walkTo(hero, ...stallPos(i));
      return true;
    }
    // plotOfKind can give a negative number when there is no such building; the walk then goes to
    // plot 0, so a full bag still gets a destination.
    const plot = Math.max(0, plotOfKind(city, 'market'));
    hero.goal = { k: 'sell', plot };
    walkToPlot(city, hero, plot);
    return true;
  }
  if (!carriesForSteward(city, hero)) return false;
  hero.goal = { k: 'trade', plot: 0 };
  const x = TRADE_SPOT[0] + randRange(city, -0.6, 0.6);
  const z = TRADE_SPOT[1] + randRange(city, -0.6, 0.6);
  walkTo(hero, x, z);
  return true;
}

/** The mission he signed up for; those who wait for a dungeon or the Cube Realm carry other marks. */
function onMission(city: City, hero: Hero): boolean {
  // Negative marks belong to other waits and must survive this step, so they are left alone rather
  // than cleared as stale below.
  if (hero.mis === undefined || hero.mis < 0) return false;
  const mission = city.missions.list.find(({ id, out }) => id === hero.mis && !out);
  if (!mission) {
    hero.mis = undefined;
    return false;
  }
  // Signed up but too early: he keeps his mark and goes on down the list, free to do other things
  // until the mission is due.
  if (!missionDue(city, mission)) return false;
  joinMission(city, hero, mission);
  return true;
}

// Body and company

const WELL = 0.9;
/**
 * Share of the mech's shield below which its owner waits for mending, unless he can pay for a
 * repair; then he is let through to spendsGold, which can send him to the mechworks.
 */
const SHIELD_LOW = 0.5;

/**
 * An injury outranks low health, and low health outranks sleep. With a maxHp of 200 he goes to
 * heal below 180. Being able to pay for a repair lifts only the wait for the mech, not the one for
 * his own wounds.
 */
function tendsToHimself(city: City, hero: Hero, maxHp: number, repair: boolean): boolean {
  const { mech } = hero;
  if (hero.hurt !== undefined) goRest(city, hero);
  // A wreck mends on no bench, so only a mech that still walks is worth the wait.
  else if (hero.hp < WELL * maxHp || (mech && !mech.w && mech.f < SHIELD_LOW && !repair)) goHeal(city, hero);
  else if (isSleepy(city, hero)) goSleep(city, hero);
  else return false;
  return true;
}

function sitsDown(city: City, hero: Hero, evening: boolean): boolean {
  // The flag names the time of day the caller wants: keepsCompany asks for evenings, spendsGold
  // for the rest of the day. Each call fails outside its own time, so the bench ranks high in the
  // evening and below shopping by day.
  if (!city.homes || isEvening(city.time) !== evening || musterOn(city) || hero.hurt !== undefined) return false;
  const seat = porchSeat(city, hero, stamina(hero));
  if (!seat || (!evening && rand(city) >= 0.4)) return false;
  goToPorch(city, hero, seat);
  return true;
}

/**
 * Chance at each choice of goal, not per second: a brave hero who gets this far goes about 6 times
 * in 100.
 */
const WARP_CHANCE: ByTrait = { brave: 0.06, greedy: 0.06, normal: 0.04, cautious: 0.02, loyal: 0.01 };

/**
 * A hero with warpNow skips the dice and the tie to his hearth, but not the level, his stay mark
 * or warpCheck, where null means that nothing stands in the way.
 */
function warps(city: City, hero: Hero): boolean {
  if (hero.level < WARP_LEVEL || !city.realm || hero.stay) return false;
  if (!hero.warpNow && (hearthResident(city, hero) || rand(city) >= WARP_CHANCE[hero.trait])) return false;
  if (warpCheck(city, hero) !== null) return false;
  // The machine takes one every few minutes: whoever was sent doesn't stand behind those who go by themselves.
  if (!hero.warpNow && sentOver(city).length > 0) return false;
  hero.goal = { k: 'warp', plot: PORTAL_PLOT };
  bark(hero, 'wb');
  walkToPlot(city, hero, PORTAL_PLOT);
  return true;
}

function keepsCompany(city: City, hero: Hero): boolean {
  if (sitsDown(city, hero, true)) return true;
  const single = hero.mis === undefined && hero.sp === undefined;
  if (city.wed?.pairs.length && single && weddingCall(city, hero)) return true;
  if (warps(city, hero)) return true;
  const called = helpedBoss.size > 0 && buildingLevel(city, 'beacon') > 0 && hero.hurt === undefined;
  if (called && answerHelpCall(city, hero)) return true;
  const wish = city.homes && homeWish(city, hero);
  if (wish) goHome(city, hero, wish);
  return wish !== undefined;
}

/** He has bought his mining kit and now goes down with it. */
function resumesDigging(city: City, hero: Hero): boolean {
  // The go mark outlasts the shopping trip. If the mouths, the muster, his party or a lacking kit
  // stop him, it is dropped, and a later step has to find a motive afresh.
  if (!hero.mine?.['go']) return false;
  const why = hero.mine['why'];
  if (depthsMouths(city).length > 0 && !musterOn(city) && !heldByParty(city, hero) && hero.mine['kit']) {
    startDigTrip(city, hero, typeof why === 'number' ? why : 0);
    return true;
  }
  delete hero.mine['go'];
  return false;
}

// Gold

const POTION_GOLD = 10;

/**
 * Called twice with different limits. With a cap of 5 he first tops up below 3 potions for 10 gold
 * times the price factor; only after gear and mech wishes does he fill up to 5, and then he needs
 * 20 times the factor.
 */
function buysPotions(city: City, hero: Hero, least: number, gold: number): boolean {
  if (hero.potions >= least || hero.gold < gold * city.priceMul) return false;
  return goBuy(city, hero, 'potion', plotOfKind(city, 'alchemist'));
}

function goToMechworks(city: City, hero: Hero): true {
  return goBuy(city, hero, 'mech', plotOfKind(city, 'mechworks'));
}

/**
 * How many times the hire price he must own before he hires. At a price of 40 a cautious hero
 * needs 120 gold, a greedy one 400.
 */
const MERC_PURSE: ByTrait = { greedy: 10, cautious: 3, normal: 5, brave: 5, loyal: 5 };

function hiresSword(city: City, hero: Hero): boolean {
  if (buildingLevel(city, 'merc') < 1 || mercCanShield(city, hero)) return false;
  if (hero.gold < mercPrice(hero.level) * city.priceMul * MERC_PURSE[hero.trait]) return false;
  return goBuy(city, hero, 'merc', plotOfKind(city, 'merc'));
}

const SULKS = 45;

/**
 * Contented means that no basic wish is left. Others go only when their happiness is below SULKS.
 * At level 10 he needs more than 330 gold.
 */
function hasFun(city: City, hero: Hero, contented: boolean): boolean {
  if (buildingLevel(city, 'tavern') < 1 || hero.funTime > 0 || hero.gold <= 80 + 25 * hero.level) return false;
  if (!contented && hero.happiness >= SULKS) return false;
  const plot = plotOfKind(city, 'tavern');
  hero.goal = { k: 'fun', plot };
  bark(hero, 'fun');
  walkToPlot(city, hero, plot);
  return true;
}

/**
 * For a gift priced at 1000, a hero with 700 gold or more puts every other piece of gear off the
 * list; with 699 he shops from the full list again.
 */
const NEARLY_PAID = 0.7;

/** Shops and pastimes. Gives true when he goes to one, else the price of what he saves for. */
function spendsGold(city: City, hero: Hero, offer: MechOffer | undefined): true | number {
  const gift = paidGear(city, hero);
  // Somebody else has had what it was to be made of: his gold is his own again.
  if (hero.outfit && !gift) hero.outfit = undefined;
  if (gift && hero.gold >= gift.price) return goBuy(city, hero, gift.item, gift.plot);
  const cap = potionCap(effLevel(city, 'alchemist'));
  if (buysPotions(city, hero, Math.ceil(cap / 2), POTION_GOLD)) return true;
  if (offer && isRepair(offer) && mechAffordable(hero, offer)) return goToMechworks(city, hero);
  const basic = basicWishes(city, hero);
  // He saves for what his lord has helped him to, unless it has become much dearer.
  const all = gift && hero.gold >= NEARLY_PAID * gift.price ? [gift] : shoppingList(city, hero, basic);
  // A repair he can't afford is no purchase to save for, so it neither holds back other wishes nor
  // counts in the price returned below.
  const purchase = offer && !isRepair(offer) ? offer : undefined;
  if (purchase && mechAffordable(hero, purchase)) return goToMechworks(city, hero);
  const wish = whileSaving(hero, purchase, all).find(({ price }) => willSpend(hero, price));
  if (wish) return goBuy(city, hero, wish.item, wish.plot);
  if (buysPotions(city, hero, cap, 2 * POTION_GOLD) || hiresSword(city, hero)) return true;
  if (sitsDown(city, hero, false) || hasFun(city, hero, basic.length === 0)) return true;
  if (city.cas && !musterOn(city) && hero.hurt === undefined && casinoWish(city, hero)) {
    goGamble(city, hero);
    return true;
  }
  // The nearer of the two prices: gear at 300 and a mech at 500 give 300. With nothing to save for
  // the result is infinite, not zero.
  return Math.min(all[0]?.price ?? Number.POSITIVE_INFINITY, purchase?.price ?? Number.POSITIVE_INFINITY);
}

// The field

function fightsWorldBoss(city: City, hero: Hero): boolean {
  const boss = city.worldBoss.active ? monsterById.get(city.worldBoss.id) : undefined;
  if (!boss || boss.hp <= 0 || hero.level < worldBossMinLevel(boss.level, hero)) return false;
  hero.goal = { k: 'zone', zone: ALTAR };
  bark(hero, 'wb');
  hero.tripKills = 0;
  hero.tripTime = 0;
  // A random point on a circle of radius 6 around the boss's spot, so that the heroes arrive
  // spread out.
  const angle = rand(city) * TAU;
  walkTo(hero, WORLD_BOSS_SPOT[0] + 6 * fastCos(angle), WORLD_BOSS_SPOT[1] + 6 * fastSin(angle));
  return true;
}

function fightsAwaitedBoss(city: City, hero: Hero): boolean {
  const ground = awaitedGround(city, hero);
  // Compared with undefined because a ground is a zone number, and zone 0 would count as false.
  if (ground === undefined) return false;
  goHunting(city, hero, ground);
  return true;
}

/** Ventures that others have begun, or that one doesn't begin alone. */
function isLured(city: City, hero: Hero): boolean {
  if (!isRealm(city)) {
    if (turtleTrip(city, hero, false)) return true;
  } else {
    if (sharedZoneTrip(city, hero) || skyPartyTrip(city, hero)) return true;
    if (city.zin?.gate && hero.mis === undefined && joinDungeonGate(city, hero)) return true;
  }
  // Whoever was sent to the New Realm begins nothing that keeps him from the machine.
  if (hero.warpNow) return false;
  // Only heroes without any mission mark look at the board, and missions already out don't count
  // as offers.
  const board = hero.mis === undefined && city.missions.list.some(({ out }) => !out);
  if (board && pickMission(city, hero)) return true;
  return buildingLevel(city, 'lodge') > 0 && rallyCall(city, hero);
}

/** Whoever has just seen death stays in town for a while, at the temple or on a bench by the square. */
function mourns(city: City, hero: Hero): void {
  const temple = plotOfKind(city, 'temple');
  hero.goal = { k: 'idle' };
  if (temple >= 0) walkToPlot(city, hero, temple);
  else walkTo(hero, ...polarPoint(6.8, hero.id * 47));
}

/**
 * A muster overrides everything here, grief included. A grieving hero skips bosses and ventures
 * but may still go digging if he has a motive; only without one does he mourn.
 */
function takesTheField(city: City, hero: Hero, maxHp: number, saving: number): void {
  if (musterOn(city)) {
    hero.goal = { k: 'idle' };
    walkTo(hero, ...musterSpot(hero));
    return;
  }
  const grieves = hero.griefTime > 0;
  if (!grieves && (fightsWorldBoss(city, hero) || fightsAwaitedBoss(city, hero) || isLured(city, hero))) return;
  const motive = hero.warpNow ? undefined : mineMotive(city, hero, maxHp, saving);
  // The motive travels as its index in MINE_MOTIVES, the same form in which resumesDigging passes
  // it on.
  if (motive) startDigTrip(city, hero, MINE_MOTIVES.indexOf(motive));
  else if (grieves) mourns(city, hero);
  else goHunting(city, hero);
}

export function chooseTownGoal(city: City, hero: Hero, maxHp: number): void {
  hero.dig = undefined;
  if (emigrates(city, hero)) return;
  if (hero.happiness < GRUMBLES) bark(hero, 'tax');
  if (sells(city, hero) || onMission(city, hero)) return;
  const offer = mechOffer(city, hero) ?? undefined;
  // True only when the gold is in hand now; it keeps tendsToHimself from holding him back for a
  // mech he can pay to mend.
  const repair = offer !== undefined && isRepair(offer) && hero.gold >= offer.price;
  if (tendsToHimself(city, hero, maxHp, repair)) return;
  if (keepsCompany(city, hero) || resumesDigging(city, hero)) return;
  const saving = spendsGold(city, hero, offer);
  // Must be compared with true itself: a price is a number and would also pass as truthy, and then
  // savers would never leave for the field.
  if (saving !== true) takesTheField(city, hero, maxHp, saving);
}

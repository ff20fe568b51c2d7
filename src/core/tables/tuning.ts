/*
 * Turns levels, counts and times into prices, caps, chances and multipliers, beside the constants
 * and lookup tables that go with them. The functions keep nothing between calls, so they may be
 * called in any order. Declaration order does matter for values built at load: the helpers `tiers`
 * and `variant` must stand above the tables they fill. Player prices can be snapped to a ladder of
 * round numbers, where `rungOf` finds the place and `niceStep` moves along it and turns it back
 * into a price. Many formulas bound the level themselves, so a building that is not there or is
 * very high still gives a usable result.
 */
import { inWords, type Shown, t } from '../i18n';
import { clamp, percent } from '../math';
import { type Named, named, said, type Words } from '../said';
import { HOUR_S } from '../spans';
import type { HeroTrait } from '../types/hero';

/**
 * Numbers and small formulas that several rules share, by area. None reads the state or draws.
 * `l` is a building's level, `h` a hero's. Prices are before the city's own price factor.
 */

export type ByTrait = Readonly<Record<HeroTrait, number>>;
/**
 * The keys are open strings, so a key that is not listed gives undefined at run time.
 */
export type Counts = Readonly<Record<string, number>>;
/**
 * The keys end in 0 to count - 1, and the lookups run once, when the table is built.
 */
const tiers = (count: number, key: string): readonly Shown[] =>
  Array.from({ length: count }, (_, i) => t(`${key}${i}`));

/** Game seconds of one tick. */
export const STEP_DT = 0.05;

// Gear
export const TIER_NAMES = tiers(10, 'data.tier.');
export const tierCalled = (tier: number): Words => said(`data.tier.${tier}`);
// biome-ignore format: one row
export const TIER_COLORS = ['#8a7f72', '#c8c8c8', '#4aa3ff', '#b35cff', '#ff4d4d', '#ffb020', '#3fe0c8', '#8fb8ff', '#ff70e0', '#ffe14a'] as const;
/**
 * The index is the gear tier, 0 to 9; names, colours, multipliers and prices must keep the same
 * length and order.
 */
export const WEAPON_TIER_MUL = [1, 1.5, 2.25, 3.4, 5.1, 7.6, 10, 13, 17, 34] as const;
export const WEAPON_TIER_PRICE = [0, 60, 400, 1500, 4000, 9000, 1_200_000, 3_500_000, 9_000_000, 10_000_000] as const;
export const ARMOR_TIER_MUL = [1, 1.45, 2.1, 3, 4.4, 6.4, 8.4, 11, 14.5, 29] as const;
export const ARMOR_TIER_PRICE = [0, 50, 350, 1300, 3600, 8000, 1_000_000, 3_000_000, 8_000_000, 8_000_000] as const;

/**
 * Smith levels 1 to 5 each open one more tier. Levels past 5 open none and instead feed
 * `smithMastery`, which gives 0.08 at level 7.
 */
export const shopTierCap = (l: number): number => Math.min(5, l);
export const smithMastery = (l: number): number => 0.04 * Math.max(0, l - 5);
export const RUNE_BONUS = 0.06;
export const RUNES_MAX = 10;
/** Level of the blacksmith who cuts runes. */
export const RUNE_SMITH = 5;
/**
 * Takes the runes already owned, so the first costs 12,000, the second 18,600 and the third
 * 28,830.
 */
export const runePrice = (owned: number): number => Math.round(12_000 * 1.55 ** owned);
export const plusCap = (l: number): number => 2 + 2 * l;
export const ANVIL_PLUS_BONUS = 0.05;
/** The first steps never fail; the anvil's greatest level reaches the last. */
export const PLUS_SAFE = 3;
/**
 * Steps 0 to 2 are certain. Step 3 has a chance of 0.88 and step 9 of 0.16; step 10 would come to
 * 0.04 and is lifted to the floor of 0.1.
 */
export const plusChance = (step: number): number => (step < PLUS_SAFE ? 1 : Math.max(0.1, 1 - 0.12 * (step - 2)));
/**
 * Rounds to whole thousands: step 3 comes to 548,800 and costs 549,000.
 */
export const plusPrice = (step: number): number => Math.round((200_000 * 1.4 ** step) / 1000) * 1000;
export const PARAGON_MATS = { weapon: { scale: 6, frost: 4 }, armor: { scale: 4, frost: 6 } } as const;
/** From which level of the Paragon Market on it sells armor, too. */
export const PARAGON_ARMOR_LEVEL = 2;
/**
 * Gives the share of the price that is left, not the share taken off: 1 up to level 2, then 0.9 at
 * level 4.
 */
export const paragonDiscount = (l: number): number => 1 - 0.05 * Math.max(0, l - 2);

// Schooling
export const TRAINING_BONUS = 0.06;
export const academyTrainingCap = (l: number): number => 3 * l;
export const trainingPrice = (n: number): number => Math.round(50 * (n + 1) ** 1.8);
/**
 * The exponent is split at 100, so the price grows by a quarter for each of the first hundred
 * drills and by 15 percent after that, without a jump between the two.
 */
export const drillPrice = (n: number): number =>
  Math.round(250_000 * 1.25 ** Math.min(n, 100) * 1.15 ** Math.max(0, n - 100));

/** Drills beyond the hundredth count a quarter, except the `kept` ones of an older count. */
export function drillFactor(drills: number, kept: number): number {
  // `kept` is held to the number of drills, so the remainder below can't turn negative. With 200
  // drills and 150 kept, 150 count in full and 50 count a quarter, which makes 1 + 1.5 + 0.125 =
  // 2.625.
  const full = Math.max(Math.min(drills, 100), Math.min(drills, kept));
  return 1 + 0.01 * full + 0.0025 * (drills - full);
}

export const statPointCap = (l: number): number => 4 * l;
export const STAT_POINT_BONUS = 0.04;
export const statTrainPrice = (owned: number): number => Math.round((150_000 * 1.25 ** owned) / 1000) * 1000;
export const statTrainTime = (owned: number): number => 20 + 2 * owned;

// Homes, mood and fame that a city has of its buildings
export const hallHomes = (l: number): number => 2 + 2 * l;
export const houseHomes = (l: number): number => 3 * l;
export const innHomes = (l: number): number => 2 * l;
export const hallMood = (l: number): number => 3 * l;
/** For those who have been there lately. */
export const tavernFun = (l: number): number => 8 + 4 * l;
export const tavernFame = (l: number): number => l;
export const monumentMood = (l: number): number => 2 * l;
export const monumentFame = (l: number): number => 20 * l;
export const monumentAtkBonus = (l: number): number => 0.03 * l;

// Services of the town
export const potionCap = (l: number): number => (l > 0 ? 1 + Math.min(5, l) : 0);
export const potionHeal = (l: number): number => 0.35 + 0.05 * l;
/**
 * Without a market loot brings 0.6 of its value. Level 1 gives 0.82 and level 5 gives 1.1; after
 * that each level adds 0.03 instead of 0.07.
 */
export const lootSaleRate = (l: number): number =>
  l > 0 ? 0.82 + 0.07 * (Math.min(5, l) - 1) + 0.03 * Math.max(0, l - 5) : 0.6;
export const restFee = (h: number): number => Math.round(2 + 0.6 * h);
export const innHealShare = (l: number): number => 0.08 + 0.02 * l;
export const reviveFee = (h: number): number => Math.round(8 + 4 * h);
/**
 * No temple means a wait of 45. Level 1 cuts it to 10, and from level 4 on it stays at 4.
 */
export const reviveDelay = (l: number): number => (l > 0 ? Math.max(4, 12 - 2 * l) : 45);
export const REVIVE_HP_SHARE = 0.3;
export const templeHpBonus = (l: number): number => 0.04 * l;
export const funFee = (h: number): number => Math.round(5 + 1.2 * h);
export const bankInterest = (l: number): number => 0.001 * l;
export const bankDepositCap = (h: number): number => 1000 + 500 * h;
/**
 * Level 5 gives 0.65; level 6 would reach 0.73 and is held at 0.7.
 */
export const guildFocusChance = (l: number): number => Math.min(0.7, 0.25 + 0.08 * l);
export const guildFocusBonus = (l: number): number => 0.04 * l;

// Defence of the city
export const warhallBonus = (l: number): number => 0.08 * l;
export const assaultTeamCap = (l: number): number => 2 + l;
/**
 * Zero without an arena, three at level 1, and five from level 3 on.
 */
export const arenaTeamSize = (l: number): number => (l > 0 ? Math.min(5, 2 + l) : 0);
export const arenaPrizeMul = (l: number): number => 1 + 0.25 * (l - 1);
export const bastionHpBonus = (l: number): number => 0.06 * l;
export const bastionGuard = (l: number): number => 0.04 * l;
export const bastionShotShare = (l: number): number => 0.03 * l;
export const bastionTheftGuard = (l: number): number => 0.12 * l;
export const towerDps = (l: number): number => 25 * l;
export const towerRange = (l: number): number => 14 + 2 * l;

// Mercenaries and the guard company
export const mercPrice = (h: number): number => Math.round((25_000 + 1000 * Math.max(0, h - 85)) / 100) * 100;
export const mercHitShare = (l: number): number => 0.15 + 0.03 * l;
export const MERC_HIT_SHARE = 0.2;
export const MERC_TIME = 900;
/** A drone strikes harder than a hired sword and bears more. */
export const DRONE_HIT_MUL = 1.5;
export const DRONE_HP_MUL = 1.25;
export const guardCount = (l: number): number => 2 + l;
export const guardHireCost = (l: number): number => 300_000 * l;
export const GUARD_HIRE_TIME = 1800;
export const GUARD_SHOT_CD = 1.2;
export const GUARD_SHOT_DMG = 0.03;
export const GUARD_RANGE = 42;
export const GUARD_ASSAULT_HELP = 0.06;
export const FLEET_DMG_MUL = 1.5;
export const FLEET_RANGE_MUL = 1.5;
export const FLEET_HELP_MUL = 1.5;

/** From this level on a hero may retire into the Hall of Legends. */
export const RETIRE_LEVEL = 40;

// Time away and the way to the New Realm
export function innAwayCap(l: number): number {
  const hours = l <= 5 ? 1 + 1.4 * Math.max(0, l) : 12 + 3 * (Math.min(10, l) - 6);
  return Math.round(hours * HOUR_S);
}
/** From this level on an inn also makes heroes earn faster while the lord is away. */
export const INN_FAST = 6;
/**
 * The added 1 makes the bonus begin at INN_FAST itself: level 5 gives 0.5, level 6 gives 0.55, and
 * level 10 and above give 0.75.
 */
export const innAwayRate = (l: number): number => 0.5 + 0.05 * Math.max(0, Math.min(10, l) - INN_FAST + 1);
/** Ley Crystals that each warp burns. */
export const WARP_LEY = 1;
/**
 * Levels 0 and 1 both wait 600; the clamp lets levels above 3 share the last entry.
 */
export const warpCooldown = (l: number): number => [600, 600, 300, 120][clamp(l, 0, 3)] ?? 120;
export const warpDiscount = (l: number): number => 0.15 * Math.max(0, l - 1);
/**
 * The discount is taken before the multiplier `n` and the rounding to thousands. Hero level 90
 * with building level 2 gives 200,000 * 0.85 = 170,000.
 */
export const warpFeeBase = (h: number, l: number, n = 1): number =>
  Math.round(((150_000 + 10_000 * Math.max(0, h - 85)) * (1 - warpDiscount(l)) * n) / 1000) * 1000;
export const REALM_FOUND_COST = 3_000_000;
export const WARP_LEVEL = 85;
/** No hero grows beyond this; the wild's strongest creatures are of level 400. */
export const HERO_LEVEL_MAX = 500;

// The day of 720 seconds
export const DAY_LENGTH = 720;
/**
 * Runs from 0 up to but not including 1, and starts again each day.
 */
export const dayPhase = (time: number): number => (time % DAY_LENGTH) / DAY_LENGTH;
/**
 * Seconds 396 to 504 of the day. The upper bound is left out, so evening ends exactly where night
 * begins and the two never overlap.
 */
export const isEvening = (time: number): boolean => dayPhase(time) >= 0.55 && dayPhase(time) < 0.7;
/**
 * Seconds 504 to 684; the last twentieth of the day is neither evening nor night.
 */
export const isNight = (time: number): boolean => dayPhase(time) >= 0.7 && dayPhase(time) < 0.95;
/** Below so much stamina a hero strikes so much less hard. */
export const TIRED = { st: 50, atk: 0.05 } as const;
export const WEARY = { st: 30, atk: 0.2 } as const;
/** What a good sleep adds for a while. */
export const RESTED = { atk: 0.05, xp: 0.1 } as const;
/**
 * The lowest bound must be tested first, or a stamina of 5 would already match 'tired'. A value
 * exactly on a bound belongs to the better state: 30 is 'tired' and 50 is ''.
 */
export const staminaState = (st: number): 'spent' | 'weary' | 'tired' | '' =>
  st < 10 ? 'spent' : st < WEARY.st ? 'weary' : st < TIRED.st ? 'tired' : '';
/**
 * The 'spent' state has no penalty of its own and strikes like 'weary'. The penalties don't add
 * up, but the rest bonus multiplies: stamina 40 while rested gives 0.95 * 1.05 = 0.9975.
 */
export const staminaAtkMul = (st: number, rested = false): number =>
  (st < WEARY.st ? 1 - WEARY.atk : st < TIRED.st ? 1 - TIRED.atk : 1) * (rested ? 1 + RESTED.atk : 1);
export const NIGHT_SLEEP_AT: ByTrait = { normal: 70, brave: 60, greedy: 60, cautious: 80, loyal: 80 };
export const SLEEP_PLACE_RATE = { home: 1, hearth: 0.85, inn: 0.7, commons: 0.55, square: 0.45 } as const;
/**
 * Level 1 equals the plain commons rate of 0.55, and level 4 reaches the 0.7 of an inn.
 */
export const commonsSleepRate = (l: number): number => SLEEP_PLACE_RATE.commons + 0.05 * Math.max(0, l - 1);
export const homeSleepRate = (l: number): number => 1 + 0.1 * Math.max(0, l - 1);
export const HOME_LEVEL_PRICE = [0, 600, 1500, 4000] as const;
/**
 * `l` indexes the price list, so a level outside it costs 0. Hero levels up to 10 pay the plain
 * price; a hero of level 20 pays about 3238 for level 2.
 */
export const homePrice = (l: number, h: number): number =>
  Math.round((HOME_LEVEL_PRICE[l] ?? 0) * 1.08 ** Math.max(0, h - 10));
export const HOME_RESIDENTS = [0, 2, 3, 4] as const;
export const homeReserve = (h: number): number => 150 + 30 * h;
export const HOME_AID_SHARE = 0.5;

// Edicts: mood, attack, and what heroes learn meanwhile or while their lord is away
export const FESTIVAL_EDICT_HAPPY = 20;
export const WAR_EDICT_ATK = 0.25;
export const GRAND_XP_BONUS = 0.3;
export const LONG_WATCH_XP = 0.1;

// Families
export const BOND_MAX = 2400;
export const BOND_DECAY = 0.8;
export const chapelBondRate = (l: number): number => 1 + 0.25 * Math.max(0, l - 1);
/**
 * Part of the fee follows the wealth: level 10 with 10,000 gold pays 1500 + 300 = 1800.
 */
export const weddingFee = (h: number, gold: number): number => Math.round(150 * h + 0.03 * gold);
export const FESTIVAL_HAPPY = 8;
export const festivalTime = (l: number): number => 120 + 60 * l;
export const familyCap = (l: number): number => (l > 0 ? 1 + l : 0);
export const COUPLE_HOMES = 2;
export const KIDS_MAX = 2;
export const hearthHappy = (l: number): number => 6 + 2 * l;
export const CHILD_INTERVAL = [5400, 9000] as const;
export const CHILD_GROW_TIME = HOUR_S;
export const CHILD_LEVEL_SHARE = 0.5;
export const CHILD_XP_BONUS = [10, 50] as const;

// The Gambling Hall
export const casinoHouseCut = (l: number): number => 0.15 + 0.03 * clamp(l, 1, 5);
export const casinoTables = (l: number): number => 2 + l;
export const GRAND_PRIZE_CHANCE = 1 / 500;
/**
 * One decade of the ladder, rising from 1 to below 10. The 10 is left out because it is the 1 of
 * the next decade.
 */
const RUNGS = [1, 1.2, 1.5, 2, 2.5, 3, 4, 5, 6, 8] as const;

/** The rung of the price ladder nearest to a value, as a place on the endless ladder. */
function rungOf(value: number): number {
  // Values below 1, zero and negatives start at the foot of the ladder; their logarithm would be
  // negative or undefined.
  const v = Math.max(1, value);
  // The tiny addend keeps an exact power of ten in its own decade when its logarithm comes out a
  // hair too small.
  const decade = Math.floor(Math.log10(v) + 1e-9);
  // Distances are compared by ratio, not by difference. That is why 1100, halfway between 1000 and
  // 1200, goes up to 1200.
  const share = Math.log(v / 10 ** decade);
  let best = 0;
  // Runs one past the end on purpose, where the missing entry stands for 10. So 9.5 is nearer to
  // 10 than to 8 and lands on the first rung of the next decade.
  for (let i = 1; i <= RUNGS.length; i++) {
    const off = Math.abs(Math.log(RUNGS[i] ?? 10) - share);
    // The strict comparison keeps the lower rung on a tie.
    if (off < Math.abs(Math.log(RUNGS[best] ?? 10) - share)) best = i;
  }
  // A best of 10 carries over into the next decade by plain addition.
  return decade * RUNGS.length + best;
}

/**
 * A step down from the foot stays at rung 0, a price of 1. A price of 250 sits on rung 24; two
 * steps up is rung 26, which is 4 * 100 = 400.
 */
export function niceStep(value: number, steps: number): number {
  const rung = Math.max(0, rungOf(value) + steps);
  // The remainder picks the figure and the quotient the power of ten. Rounding to hundredths
  // clears floating-point noise.
  return Math.round((RUNGS[rung % RUNGS.length] ?? 1) * 10 ** Math.floor(rung / RUNGS.length) * 100) / 100;
}
/**
 * Zero steps still snap the value to its nearest rung, so 1090 becomes 1000 and 0 becomes 1.
 */
export const niceRound = (value: number): number => niceStep(value, 0);

// Parties, songs and elites
export const partySizeBase = (l: number): number => (l > 0 ? 2 + Math.min(3, l) : 0);
export const PARTY_UPGRADES = {
  sz: { icon: '🚩', costs: [40] },
  au: { icon: '🎶', costs: [10, 25, 50] },
  ra: { icon: '🔥', costs: [8, 20] },
} as const;
export const PARTY_AURA_STEP = 0.1;
export const PARTY_MUSTER_WAIT = [12, 8, 5] as const;
export const PARTY_JOIN_CHANCE: ByTrait = { brave: 0.5, greedy: 0.45, normal: 0.35, loyal: 0.35, cautious: 0.15 };
/** Seconds after which a party may go home. */
export const PARTY_TRIP_LEAST = 600;
export const PARTY_TRIP_STAGGER = 0.5;
export const PARTY_FOLLOW_DIST = 2.4;
/** Seconds between two heals. */
export const HEAL_EVERY = 1.5;
export const PRIEST_HEAL_MUL = 5.25;
/** Songs and wards below rank 2, and from rank 2 on. */
export const BARD_ATK_AURA = [0.2, 0.3] as const;
export const BARD_HASTE = 1.1;
export const SHAMAN_GUARD_AURA = [0.85, 0.8] as const;
export const SHAMAN_REGEN = 0.004;
export const SHAMAN_ELITE_GUARD = 0.9;
export const AURA_NO_PARTY_MUL = 0.5;
export const BARD_FLEE_HP = 0.3;
export const SUPPORT_CREDIT_MUL = 2.5;
export const SUPPORT_POWER_DIV = 0.35;
export const KILL_XP_SHARE_MUL = 1.1;
export const PARTY_ENGAGE_MIN = 1.1;
export const ELITE_SPAWN_DELAY = [90, 150] as const;
export const ELITE_DMG_MUL = 2.2;
export const ELITE_SPLASH_SHARE = 0.5;
export const ELITE_SPLASH_R = 3;
export const ELITE_SCALE = 1.35;

// Aggressive monsters and hordes
/** The same 15 of 100 monster ids on every device. */
export const isAggroPick = (id: number): boolean => (Math.imul(id + 81, 2_654_435_761) >>> 0) % 1000 < 150;
export const AGGRO_HP_MUL = 1.3;
export const AGGRO_DMG_MUL = 1.2;
export const aggroGoldMul = (mark = 0, ax = 10): number => (mark === 2 ? 1.5 * ax : mark === 1 ? 1.5 : 1);
/**
 * Experience grows with the root of `ax` while gold grows with `ax` itself: at the default 10,
 * mark 2 gives about 4.74 times the experience but 15 times the gold.
 */
export const aggroXpMul = (mark = 0, ax = 10): number => (mark === 2 ? 1.5 * Math.sqrt(ax) : mark === 1 ? 1.5 : 1);
/**
 * Grows with the square, slowly at first: castle 1 gives 1, castle 4 gives 3.25, and castle 7 and
 * above give 10.
 */
export const hordeStrength = (castle: number): number => 1 + 9 * clamp((castle - 1) / 6, 0, 1) ** 2;
const POOR_CITY = 600_000;
/**
 * The smallest of three limits wins: five at most, one more every third wave, and the cap for a
 * poor city. That last cap applies from castle 6 on: two at castles 6 and 7, then one more a level
 * until it reaches five at castle 10.
 */
export const hordeSize = (wave: number, castle: number, value: number): number =>
  Math.min(5, 2 + Math.floor(wave / 3), castle >= 6 && value < POOR_CITY ? 2 + Math.max(0, castle - 7) : 5);
export const hordeNearest = (castle: number, value: number): boolean =>
  (castle === 6 || castle === 7) && value < POOR_CITY;

// Defence towers
export const TOWER_TYPES = ['ballista', 'flametower', 'frosttower', 'catapult', 'missile'] as const;
export type TowerType = (typeof TOWER_TYPES)[number];
/**
 * The list is widened to unknown because `includes` on the literal tuple would accept only its own
 * members.
 */
export const isTowerType = (kind: unknown): kind is TowerType => (TOWER_TYPES as readonly unknown[]).includes(kind);
/** Seconds between two shots. */
export const TOWER_SHOT_CD: Readonly<Record<TowerType, number>> = {
  ballista: 2,
  flametower: 1,
  frosttower: 2,
  catapult: 5,
  missile: 4,
};
export const ballistaRange = (l: number): number => 34 + 3 * l;
export const ballistaDmg = (l: number): number => 0.056 * l;
export const BALLISTA_DMG_FACTOR = 0.5;
export const flameRange = (l: number): number => 15 + l;
export const flameBurn = (l: number): number => 0.013 * l;
export const FLAME_BURN_TIME = 4;
export const FLAME_R = 5;
export const frostRange = (l: number): number => 26 + 2 * l;
export const frostDmg = (l: number): number => 0.02 * l;
/**
 * Falls as the level rises: 0.65 at level 1 and 0.5 at level 4.
 */
export const frostSlow = (l: number): number => 0.7 - 0.05 * l;
export const FROST_SLOW_TIME = 3;
/** Attackers that one shard strikes, jumping from one to the next. */
export const FROST_LINKS = 3;
export const catapultRange = (l: number): number => 42 + 3 * l;
export const CATAPULT_MIN = 10;
export const catapultDmg = (l: number): number => 0.065 * l;
export const catapultRadius = (l: number): number => 4 + 0.4 * l;
export const missileRange = (l: number): number => 38 + 3 * l;
export const missileCount = (l: number): number => 1 + l;
export const missileDmg = (l: number): number => 0.022 * l;
export const MISSILE_BLAST_R = 2.5;
export const MISSILE_SPLASH_SHARE = 0.5;
export const MISSILE_FLYER_MUL = 1.5;

// The New Realm's buildings
/** The castle level that the realm city needs for a kind. */
// biome-ignore format: in rows
export const REALM_HALL_LEVEL: Counts = {
  school: 1, bastion: 1, motel: 2, gym: 2, anvil: 3, track: 3, workshop: 4, warhall: 4, merc: 5, beacon: 5,
  research: 5, epic: 6, mechworks: 6, lookout: 7, spacetech: 8,
  ballista: 1, flametower: 2, frosttower: 3, catapult: 4, missile: 5,
};
export const HOME_ONLY_BUILDINGS = ['chapel', 'hearth'] as const;
export const bossTimerRate = (l: number): number => 1 + 0.25 * l;
export const bossStayMul = (l: number): number => 1 + 0.3 * l;
export const bossGoldMul = (l: number): number => 1 + 0.1 * l;
export const guestCap = (l: number): number => 2 + 2 * l;
/**
 * The level divides the interval, so it shrinks without reaching zero: 75 at level 0 and 37.5 at
 * level 4.
 */
export const guestInterval = (l: number): number => 75 / (1 + 0.25 * l);
export const GUEST_STAY = [240, 540] as const;
export const guestSpend = (l: number): number => 600 * (1 + l);
export const GUEST_TREASURY_SHARE = 0.4;

interface BuildingVariant extends Named {
  readonly plus: string;
  /** The home city's level counts as well. */
  readonly inherit: boolean;
  /** Bonus of each level: a share, or a plain number. */
  readonly per: number;
}
/**
 * `plus` holds a text key, not the text. Entries inherit unless told otherwise; house and tower
 * pass false.
 */
const variant = (id: string, per: number, inherit = true): BuildingVariant => ({
  ...named(`data.var.${id}.name`),
  plus: `data.var.${id}.plus`,
  inherit,
  per,
});
export const VAR_ALCHEMIST_BONUS = 0.03;
export const VAR_MARKET_BONUS = 0.02;
export const VAR_TAVERN_BONUS = 0.05;
export const VAR_BANK_BONUS = 0.25;
export const VAR_MONUMENT_BONUS = 0.02;
export const BUILDING_VARIANTS: Readonly<Record<string, BuildingVariant>> = {
  inn: variant('inn', 0.02),
  blacksmith: variant('blacksmith', 0.03),
  armorer: variant('armorer', 0.02),
  alchemist: variant('alchemist', VAR_ALCHEMIST_BONUS),
  market: variant('market', VAR_MARKET_BONUS),
  temple: variant('temple', 0.02),
  tavern: variant('tavern', VAR_TAVERN_BONUS),
  academy: variant('academy', 2),
  guild: variant('guild', 0.02),
  bank: variant('bank', VAR_BANK_BONUS),
  monument: variant('monument', VAR_MONUMENT_BONUS),
  house: variant('house', 1, false),
  tower: variant('tower', 1, false),
};

// Robots
export type MechKind = 'medic' | 'brawler' | 'gunner' | 'flamer';
export const MECH_KINDS = ['brawler', 'gunner', 'medic', 'flamer'] as const;
export const MECH_ICONS: Readonly<Record<MechKind, string>> = { brawler: '🦾', gunner: '🔫', medic: '⚕️', flamer: '🔥' };
/**
 * Healing is tested before the attack, so a healer who fights in melee still gets a medic. An
 * attack that is not named here falls through to 'gunner'.
 */
export function mechKindFor(attack: string, heals: boolean, cls: string): MechKind {
  if (heals || cls === 'medic') return 'medic';
  if (attack === 'melee') return 'brawler';
  return attack === 'magic' || attack === 'bolt' ? 'flamer' : 'gunner';
}
/**
 * The mark indexes this list and the multipliers, prices and materials below, 0 to 5. Mark 0 has
 * an empty name, no price and no materials, so a new mark needs an entry in all four.
 */
export const MECH_MARK_NAMES = ['', 'Mk I', 'Mk II', 'Mk III', 'Mk IV', 'Mk V'] as const;
export const MECH_MARK_MUL: readonly number[] = [1, 2, 2.75, 3.5, 4.25, 5];
export const MECH_MARK_PRICE: readonly number[] = [0, 2_000_000, 4_000_000, 8_000_000, 15_000_000, 30_000_000];
export const MECH_MARK_MATS: readonly Counts[] = [
  {},
  { scale: 2 },
  { scale: 3, frost: 1, void: 1 },
  { scale: 4, frost: 2, void: 1, core: 1 },
  { scale: 5, frost: 3, void: 2, core: 3, star: 1 },
  { scale: 6, frost: 4, void: 3, core: 8, star: 3, pearl: 2 },
];
export const MECH_UP_CREDIT = 0.5;
export const MECH_RENEW_SHARE = 0.25;
/**
 * Level 1 pays in full and level 5 pays 0.76; the clamp keeps levels outside 1 to 5 at these ends.
 */
export const mechRenewFactor = (l: number): number => 1 - 0.06 * (clamp(l, 1, 5) - 1);
export const MECH_REPAIR_SHARE = 0.03;
export const MECH_BUY_READY = 0.25;
export const MECH_UP_READY = 0.5;
export const MECH_TRAIT_RESERVE: ByTrait = { brave: 1, cautious: 1, normal: 1.1, loyal: 1.15, greedy: 1.5 };
export const MECH_FLEE_SHELL: ByTrait = { brave: 0.15, greedy: 0.25, normal: 0.3, loyal: 0.3, cautious: 0.45 };
export const MECH_ACTION_TIME = { buy: 10, up: 7, renew: 7, fix: 4 } as const;
/** Attacks on those around: reach, share of the hero's own strike, and how many they hit. */
export const BRAWLER_MECH = { r: 2.8, share: 0.35, n: 3 } as const;
export const GUNNER_MECH = { r: 4.5, share: 0.2, n: 2 } as const;
export const FLAMER_MECH = { r: 3, share: 0.3, n: 3 } as const;
/** Heals a share of the health of whoever is below `wound`, else repairs a share of its own shell. */
export const MEDIC_MECH = { r: 9, heal: 0.04, wound: 0.85, repair: 0.03 } as const;
export const hangarCap = (l: number): number => 4 * clamp(l, 0, 5);
export const MECH_SUBSIDY_STEPS = [0, 25, 50] as const;

// Space technologies and the Colossus
export const SPACE_TECHS = ['drone', 'reach', 'shield', 'kolos', 'orbit'] as const;
export type SpaceTech = (typeof SPACE_TECHS)[number];
export const SPACE_TECH_LEVEL: Readonly<Record<SpaceTech, number>> = {
  drone: 1,
  reach: 2,
  shield: 2,
  kolos: 3,
  orbit: 3,
};
export const SPACE_TECH_ICONS: Readonly<Record<SpaceTech, string>> = {
  drone: '🛸',
  reach: '🎯',
  shield: '🔷',
  kolos: '🤖',
  orbit: '☄️',
};
export const spaceTechName = (id: SpaceTech) => t(`uzay.tech.${id}.name`);
/**
 * Both ores use the same index, and index 0 costs nothing.
 */
export const SPACETECH_ORE_COST = { orik: [0, 18, 300, 1100], eter: [0, 12, 220, 850] } as const;
export const SPACETECH_ORE_REFUND = 0.3;
/** How much farther a hero strikes from his robot. */
export const LONG_REACH = 1.5;
export const SHIELD_REGEN = 0.01;
/** Seconds without a hit before a shell fills again. */
export const SHIELD_PAUSE = 4;
export const ORBIT_STRIKE_CD = 14_400;
export const ORBIT_STRIKE_SHARE = 0.4;
export const ORBIT_STRIKE_BOSS_SHARE = 0.15;
export const DRONE_SHOT_COLOR = 0x58e0ff;
export const COLOSSUS_STATS = { hp: 1.25, atk: 0.8, cd: 1.4, cleave: 2, splash: 0.5, crit: 0.1 } as const;
/** Robots of one side that become a giant. */
export const COLOSSUS_PILOTS = 5;
export const PILOT_HP_SHARE = 0.2;
/**
 * Passes the same set of values whichever technology is asked for, so the figures follow the
 * constants. The reach is given as the surplus over 1, and the cooldown is turned from seconds
 * into hours.
 */
export const spaceTechDesc = (id: SpaceTech) =>
  t(`uzay.tech.${id}.desc`, {
    reach: percent(LONG_REACH - 1),
    pause: SHIELD_PAUSE,
    regen: percent(SHIELD_REGEN),
    pilot: percent(PILOT_HP_SHARE),
    n: inWords(COLOSSUS_PILOTS),
    horde: percent(ORBIT_STRIKE_SHARE),
    boss: percent(ORBIT_STRIKE_BOSS_SHARE),
    h: ORBIT_STRIKE_CD / HOUR_S,
  });

// Battles and missions
export const HEAL_MUL = 3.8;
export const HEAL_BELOW = 0.8;
export const AURA_STEP = 0.2;
/** Places beside a supporter that feel it, to either side. */
export const SUPPORT_REACH = 2;
export const DUNGEON_POWER_PCTL = 0.5;
export const DUNGEON_NEED_FLOOR = 2.4;
export const DUNGEON_TANK_MUL = 1.2;
export const WB_PRIZE_FACTOR = 0.0001;

// Rival lords, shared zones, realm bosses and sieges
export const REALM_BOSS_CHANCE: readonly number[] = [0.75, 0.65, 0.55, 0.45, 0.35, 0.3, 0.5, 0.4, 0.3, 0.25];
export const REALM_BOSS_LIFE = [480, 720] as const;
export const helpRange = (l: number): number => 60 + 15 * l;
export const beaconBossBonus = (l: number): number => 0.08 * l;
export const RIVAL_PARTY_CAP = { pve: 5, pvp: 6 } as const;
export const RIVAL_PARTY_TTL = [240, 480] as const;
/**
 * Growth stops at 1.6 times the power, after 150 hours; a power of 1000 stands at 1200 after 50
 * hours.
 */
export const rivalGrowth = (power: number, hours: number): number => power * Math.min(1.6, 1 + 0.004 * hours);
/**
 * Counts tenths above 1, so a factor of 1.5 gives 5 and a factor of 1 gives 0.
 */
export const mulLevels = (factor: number): number => Math.round((factor - 1) * 10);
export const RIVAL_GOLD_TAKE = 0.12;
export const rivalPurse = (a: number, b: number): number => Math.round(600 * a * b);
export const SHARED_ZONE_CHANCE = { pve: 0.28, pvp: 0.16 } as const;
export const SHARED_PARTY_ODDS = { pve: 0.5, pvp: 1 } as const;
export const RIVAL_HEAL_S = HOUR_S;
/**
 * Nothing once `heal` has passed; 0.15 with one RIVAL_HEAL_S left, and at most 0.3 from two on.
 */
export const rivalWeakness = (heal: number, time: number): number => 0.15 * clamp((heal - time) / RIVAL_HEAL_S, 0, 2);
export const SIEGE_WAVE_GAP = [1800, 3000] as const;
/**
 * One more for every second wave: five at wave 0, eight at wave 7, and fourteen from wave 18 on.
 */
export const siegeCount = (wave: number): number => Math.min(14, 5 + Math.floor(wave / 2));
export const THIEF_STEAL = 0.02;

// Parvelin
export const TERMS_PAGE_PATH = '/parvelin.html';
export const TOKEN_GATE = { days: 7, hall: 5, flagDays: 30 } as const;
export const STAKE_TIERS = [
  { tier: 4, icon: '👑', min: 50_000 },
  { tier: 3, icon: '💠', min: 10_000 },
  { tier: 2, icon: '🔷', min: 2000 },
  { tier: 1, icon: '🔹', min: 500 },
] as const;
/**
 * Searches by the tier field because the rows run from the highest tier down, so position and tier
 * differ. An unknown tier gives no icon.
 */
export const stakeTierIcon = (tier: number): string => STAKE_TIERS.find((row) => row.tier === tier)?.icon ?? '';
/**
 * Each title is bound to one measure, either `pvn` or `ore`, and leaves the other undefined.
 */
export const TOKEN_TITLES: readonly {
  readonly id: string;
  readonly icon: string;
  readonly ore?: number;
  readonly pvn?: number;
}[] = [
  { id: 'lord', icon: '👑', pvn: 1000 },
  { id: 'master', icon: '⛏️', ore: 100_000 },
  { id: 'digger', icon: '🪨', ore: 10_000 },
];
export const tokenTitleIcon = (id: string): string => TOKEN_TITLES.find((row) => row.id === id)?.icon ?? '';
export const VAULT_ITEMS = {
  aura: { icon: '🌟', pvn: 500, days: 7 },
  frame: { icon: '🖼️', pvn: 1000, days: 30 },
} as const;
/** Seconds until a lair bursts into a raid. */
export const LAIR_BURST = 240;

/*
 * Holds the catalogue of buildings and answers what each costs, how long it takes and what a level
 * of it does. Figures come from the tuning tables, `EFFECTS` turns them into values for a text,
 * and `building` ties them to name, price and limits. Rows and their descriptions are made once,
 * when the module loads, so the tables that `building` reads must stand above `KINDS`; effect
 * texts are made on each call. Lookups take any string, and prices, upkeep and times are pure
 * functions of kind and level.
 */
import { capital, hasText, NUM_LOCALE, t } from '../i18n';
import { clamp, percent } from '../math';
import { called, type Named, named, type Words } from '../said';
import { MINUTE_S } from '../spans';
import { durationText } from '../timefmt';
import { depthsFindMul, depthsMouthCount, kitOfGuild, maxVeins } from './depths';
import { forgeMaxTier } from './materials';
import { SKILL_PRICES, skillPow, skillSlots } from './skills';
import {
  ANVIL_PLUS_BONUS,
  ARMOR_TIER_MUL,
  academyTrainingCap,
  arenaPrizeMul,
  arenaTeamSize,
  assaultTeamCap,
  BUILDING_VARIANTS,
  ballistaDmg,
  ballistaRange,
  bankDepositCap,
  bankInterest,
  bastionGuard,
  bastionHpBonus,
  bastionShotShare,
  bastionTheftGuard,
  beaconBossBonus,
  bossGoldMul,
  bossStayMul,
  bossTimerRate,
  CATAPULT_MIN,
  CHILD_XP_BONUS,
  COUPLE_HOMES,
  casinoHouseCut,
  casinoTables,
  catapultDmg,
  catapultRadius,
  catapultRange,
  chapelBondRate,
  commonsSleepRate,
  FESTIVAL_HAPPY,
  FLAME_BURN_TIME,
  FLAME_R,
  FROST_LINKS,
  FROST_SLOW_TIME,
  familyCap,
  festivalTime,
  flameBurn,
  flameRange,
  frostDmg,
  frostRange,
  frostSlow,
  GRAND_PRIZE_CHANCE,
  guardCount,
  guestCap,
  guestSpend,
  guildFocusBonus,
  guildFocusChance,
  HOME_LEVEL_PRICE,
  HOME_RESIDENTS,
  hallHomes,
  hallMood,
  hangarCap,
  hearthHappy,
  helpRange,
  homeSleepRate,
  houseHomes,
  innAwayCap,
  innAwayRate,
  innHealShare,
  innHomes,
  KIDS_MAX,
  lootSaleRate,
  MECH_MARK_MUL,
  MECH_MARK_NAMES,
  MECH_RENEW_SHARE,
  MERC_TIME,
  MISSILE_BLAST_R,
  MISSILE_FLYER_MUL,
  MISSILE_SPLASH_SHARE,
  mechRenewFactor,
  mercHitShare,
  missileCount,
  missileDmg,
  missileRange,
  monumentAtkBonus,
  monumentFame,
  monumentMood,
  PARAGON_ARMOR_LEVEL,
  PARTY_TRIP_LEAST,
  PLUS_SAFE,
  paragonDiscount,
  partySizeBase,
  plusCap,
  potionCap,
  potionHeal,
  REALM_HALL_LEVEL,
  RUNE_BONUS,
  RUNES_MAX,
  reviveDelay,
  SLEEP_PLACE_RATE,
  SPACE_TECH_LEVEL,
  SPACE_TECHS,
  SPACETECH_ORE_COST,
  STAT_POINT_BONUS,
  shopTierCap,
  smithMastery,
  spaceTechName,
  statPointCap,
  TIER_NAMES,
  TOWER_SHOT_CD,
  TRAINING_BONUS,
  tavernFame,
  tavernFun,
  templeHpBonus,
  towerDps,
  towerRange,
  WARP_LEVEL,
  WEAPON_TIER_MUL,
  warhallBonus,
  warpCooldown,
  warpDiscount,
  warpFeeBase,
} from './tuning';

/** Everything that can stand on a plot: what it costs, how long it takes, and what a level of it does. */

export interface BuildingKind extends Named {
  readonly id: string;
  readonly icon: string;
  /** Gold of the first level, and the growth with each further one. */
  readonly cost: number;
  /**
   * Holds up to level 5; from there `buildingCost` uses growth of its own, except for the
   * monument.
   */
  readonly costMul: number;
  readonly maxLevel: number;
  /** A city has one at most. */
  readonly unique: boolean;
  /**
   * Finished text, made when the catalogue loads; its blanks can't depend on a level.
   */
  readonly desc: string;
  /**
   * `own` is the building's real level where `level` is a higher one that it works like. Left out,
   * the two are the same.
   */
  readonly effect: (level: number, own?: number) => string;
}

// What a level does, in words

type Params = Readonly<Record<string, string | number>>;

/** A number with its decimals, in the language's own way of writing them. */
const decimals = (value: number, least = 0, most = 2): string =>
  value.toLocaleString(NUM_LOCALE, { minimumFractionDigits: least, maximumFractionDigits: most, useGrouping: false });

/**
 * Fills a text after writing fractions in the language's way, with at most two decimals. Whole
 * numbers and strings go through untouched, so a value that needs fixed decimals must arrive as a
 * string. The values are copied, as callers pass shared constants.
 */
function say(key: string, params: Params = {}) {
  const shown: Record<string, string | number> = {};
  for (const [name, value] of Object.entries(params)) {
    shown[name] = typeof value === 'number' && !Number.isInteger(value) ? decimals(value) : value;
  }
  return t(key, shown);
}

/**
 * A share as a percentage with one decimal, for values too small to round to whole ones: 0.0234
 * gives 23.4, then 23, then 2.3.
 */
const fine = (share: number): number => Math.round(share * 1000) / 10;

/**
 * Says nothing up to level 5, so callers can append it without a check of their own.
 */
const mastery = (kind: string, l: number) =>
  l > 5 ? say(`data.bld.${kind}.effectMastery`, { pct: percent(smithMastery(l)) }) : '';

/**
 * Runes are told of from level 5 on, mastery only above it: level 5 shows gear and runes, level 6
 * all three. The tier indexes both the names and the factors.
 */
function smithEffect(l: number): string {
  const tier = shopTierCap(l);
  const runes = l >= 5 ? say('data.bld.blacksmith.effectRune', { pct: percent(RUNE_BONUS), max: RUNES_MAX }) : '';
  const gear = say('data.bld.blacksmith.effect', { tier: TIER_NAMES[tier] ?? '', mul: WEAPON_TIER_MUL[tier] ?? 1 });
  return gear + runes + mastery('blacksmith', l);
}

/**
 * Uses the same tier limit as the blacksmith, so weapons and armour open at the same levels.
 */
function armorerEffect(l: number): string {
  const tier = shopTierCap(l);
  const gear = say('data.bld.armorer.effect', { tier: TIER_NAMES[tier] ?? '', mul: ARMOR_TIER_MUL[tier] ?? 1 });
  return gear + mastery('armorer', l);
}

/**
 * The first level tells the fee in thousands, later ones the discount on it. Either text is
 * finished first and then set into the outer one as a value.
 */
function warpEffect(l: number) {
  const fee =
    l > 1
      ? say('data.bld.warp.effectDiscount', { pct: percent(warpDiscount(l)) })
      : say('data.bld.warp.effectFee', { k: warpFeeBase(WARP_LEVEL, 1) / 1000 });
  // The cooldown is kept in seconds and told in whole minutes.
  return say('data.bld.warp.effect', { fee, min: Math.round(warpCooldown(l) / 60) });
}

function workshopEffect(l: number): string {
  const tier = forgeMaxTier(l);
  const gear = say('data.bld.workshop.effect', {
    tier: TIER_NAMES[tier] ?? '',
    wmul: WEAPON_TIER_MUL[tier] ?? 1,
    amul: ARMOR_TIER_MUL[tier] ?? 1,
  });
  // The next level worth naming: 1 and 2 point to 3, 3 and 4 to 5. At 5 nothing is found and the
  // sentence is left out.
  const next = [1, 3, 5].find((step) => step > l);
  return next ? gear + say('data.bld.workshop.effectNext', { lvl: next }) : gear;
}

/**
 * Returns values, not a finished text, so the row goes through the common `effect` key. The price
 * is told in millions; from level 4 on a dash takes its place.
 */
function schoolEffect(l: number): Params {
  const price = l < 4 ? SKILL_PRICES[l] : undefined;
  const next = price ? say('data.bld.school.nextPrice', { m: price / 1_000_000 }) : '—';
  return { slots: skillSlots(l), next, pct: percent(skillPow(l) - 1) };
}

/**
 * Tier 9 is the paragon row of both gear tables. Below `PARAGON_ARMOR_LEVEL` the text speaks of
 * weapons only. The discount is a price factor, so 0.9 is told as a tenth off, and only from level
 * 3.
 */
function paragonEffect(l: number): string {
  const gear = { wmul: WEAPON_TIER_MUL[9], amul: ARMOR_TIER_MUL[9], lv: PARAGON_ARMOR_LEVEL };
  const off = l > 2 ? say('data.bld.epic.effectDiscount', { pct: percent(1 - paragonDiscount(l)) }) : '';
  return say(l >= PARAGON_ARMOR_LEVEL ? 'data.bld.epic.effectBoth' : 'data.bld.epic.effectWeapon', gear) + off;
}

/**
 * Lists the techs that open at exactly this level, not those from before. Level 0 is shown as
 * level 1, because the tables are read by levels 1 to 3.
 */
function spaceEffect(l: number) {
  const level = clamp(l, 1, 3);
  const tech = SPACE_TECHS.filter((id) => SPACE_TECH_LEVEL[id] === level).map(spaceTechName);
  return say('maden.space.effect', {
    orik: SPACETECH_ORE_COST.orik[level] ?? 0,
    eter: SPACETECH_ORE_COST.eter[level] ?? 0,
    tech: tech.join(', '),
  });
}

/**
 * Shared by gym and track: the points a hero can hold, what one gives, and what all of them give
 * together.
 */
const statEffect = (l: number): Params => ({
  cap: statPointCap(l),
  one: percent(STAT_POINT_BONUS),
  pct: percent(statPointCap(l) * STAT_POINT_BONUS),
});

/**
 * The values of each effect text, or a function for those made of several texts. A building of the New Realm can work like a
 * higher level; beds and mood come from its own all the same.
 */
const EFFECTS: Readonly<Record<BuildingId, (l: number, own: number) => Params | string>> = {
  townhall: (l) => ({ l, homes: hallHomes(l), fun: hallMood(l) }),
  house: (l) => ({ homes: houseHomes(l) }),
  // Beds follow `own`, the rest the level it works like. `durationText` is given milliseconds,
  // hence the 1000.
  inn: (l, own) => ({
    homes: innHomes(own),
    heal: percent(innHealShare(l)),
    time: durationText(innAwayCap(l) * 1000),
    rate: percent(innAwayRate(l)),
  }),
  blacksmith: smithEffect,
  armorer: armorerEffect,
  alchemist: (l) => ({ cap: potionCap(l), heal: percent(potionHeal(l)) }),
  // `none` is the rate at level 0, so the text can set a market against having none.
  market: (l) => ({ pct: percent(lootSaleRate(l)), none: percent(lootSaleRate(0)) }),
  // The delay at level 0 stands beside the current one for comparison.
  temple: (l) => ({ sec: reviveDelay(l), none: reviveDelay(0), hp: percent(templeHpBonus(l)) }),
  academy: (l) => ({ cap: academyTrainingCap(l), pct: percent(TRAINING_BONUS) }),
  tavern: (l) => ({ fun: tavernFun(l), fame: tavernFame(l) }),
  arena: (l) => ({ n: arenaTeamSize(l), mul: decimals(arenaPrizeMul(l), 2) }),
  tower: (l) => ({ dps: towerDps(l), range: towerRange(l) }),
  // Mood comes from `own`; fame and attack come from the level it works like.
  monument: (l, own) => ({ fame: monumentFame(l), fun: monumentMood(own), pct: percent(monumentAtkBonus(l)) }),
  // The interest is turned into text here to keep one decimal even when it is 0. `step` is
  // measured between levels 0 and 1 and told as the same at every level.
  bank: (l) => ({
    pct: decimals(100 * bankInterest(l), 1, 1),
    base: bankDepositCap(0),
    step: bankDepositCap(1) - bankDepositCap(0),
  }),
  guild: (l) => ({ pct: percent(guildFocusBonus(l)), bias: percent(guildFocusChance(l)) }),
  warp: warpEffect,
  workshop: workshopEffect,
  beacon: (l) => ({ pct: percent(beaconBossBonus(l)), reach: helpRange(l) }),
  school: schoolEffect,
  warhall: (l) => ({ pct: percent(warhallBonus(l)), n: assaultTeamCap(l) }),
  bastion: (l) => ({
    hp: percent(bastionHpBonus(l)),
    guard: percent(bastionGuard(l)),
    shot: percent(bastionShotShare(l)),
    keep: percent(bastionTheftGuard(l)),
  }),
  gym: statEffect,
  track: statEffect,
  motel: (l) => ({ n: guestCap(l), gold: guestSpend(l) }),
  // The percentage is for a single plus and doesn't change with the level, which only raises the
  // limit.
  anvil: (l) => ({ max: plusCap(l), pct: percent(ANVIL_PLUS_BONUS) }),
  merc: (l) => ({ pow: percent(mercHitShare(l)), min: MERC_TIME / 60, n: guardCount(l) }),
  epic: paragonEffect,
  // The three functions give factors, and the text tells the gain: 1.25 leaves a share of 0.25.
  lookout: (l) => ({
    speed: percent(bossTimerRate(l) - 1),
    stay: percent(bossStayMul(l) - 1),
    loot: percent(bossGoldMul(l) - 1),
  }),
  chapel: (l) => ({ rate: decimals(chapelBondRate(l), 2), min: festivalTime(l) / 60, happy: FESTIVAL_HAPPY }),
  // Homes are counted for each family that the level allows, so the two numbers rise together.
  hearth: (l) => ({ n: familyCap(l), homes: COUPLE_HOMES * familyCap(l), happy: hearthHappy(l) }),
  // The gain over the basic rate of sleeping at the Commons. Where it comes to 0, `effect` may
  // choose the text for a first level.
  commons: (l) => ({ lots: commonsLots(l), pct: percent(commonsSleepRate(l) / SLEEP_PLACE_RATE.commons - 1) }),
  // The level is clamped to the range of the residents table. Sleep is compared with the inn's
  // rate, not with a first-level home.
  home: (l) => ({ n: HOME_RESIDENTS[clamp(l, 0, 3)] ?? 0, pct: percent(homeSleepRate(l) / SLEEP_PLACE_RATE.inn - 1) }),
  casino: (l) => ({ pct: percent(casinoHouseCut(l)), n: casinoTables(l) }),
  mining: (l) => ({
    n: depthsMouthCount(l),
    kit: kitOfGuild(l),
    pct: percent(depthsFindMul(l) - 1),
    v: maxVeins(l),
  }),
  spacetech: spaceEffect,
  // Marks stop at 5, so a higher level would still read the last row.
  research: (l) => ({ mk: MECH_MARK_NAMES[Math.min(5, l)] ?? '', mul: MECH_MARK_MUL[Math.min(5, l)] ?? 1 }),
  mechworks: (l) => ({ n: hangarCap(l), pct: percent(MECH_RENEW_SHARE * mechRenewFactor(l)) }),
  lodge: (l) => ({ n: partySizeBase(l) }),
  // The tower damages here are small shares, so `fine` keeps a decimal that whole percentages
  // would lose.
  ballista: (l) => ({ pct: fine(ballistaDmg(l)), sec: TOWER_SHOT_CD.ballista, range: ballistaRange(l) }),
  flametower: (l) => ({
    pct: fine(flameBurn(l)),
    sec: FLAME_BURN_TIME,
    r: FLAME_R,
    cd: TOWER_SHOT_CD.flametower,
    range: flameRange(l),
  }),
  // `n` is one less than the number of links. `frostSlow` is the speed that remains, so 0.7 is
  // told as a slowdown of 0.3.
  frosttower: (l) => ({
    pct: fine(frostDmg(l)),
    n: FROST_LINKS - 1,
    slow: percent(1 - frostSlow(l)),
    sec: FROST_SLOW_TIME,
    cd: TOWER_SHOT_CD.frosttower,
    range: frostRange(l),
  }),
  // The radius is rounded to one decimal: 2.34 gives 23.4, then 23, then 2.3.
  catapult: (l) => ({
    pct: percent(catapultDmg(l)),
    r: Math.round(10 * catapultRadius(l)) / 10,
    sec: TOWER_SHOT_CD.catapult,
    range: catapultRange(l),
  }),
  missile: (l) => ({
    n: missileCount(l),
    pct: fine(missileDmg(l)),
    r: MISSILE_BLAST_R,
    half: percent(MISSILE_SPLASH_SHARE),
    fly: MISSILE_FLYER_MUL,
    cd: TOWER_SHOT_CD.missile,
    range: missileRange(l),
  }),
};

// The catalogue

/** Texts that don't stand under `data.bld.<id>`. */
const TEXT_KEYS: Readonly<Record<string, string>> = {
  chapel: 'wed.bld.chapel',
  hearth: 'wed.bld.hearth',
  casino: 'kumar.bld',
  mining: 'maden.bld',
  spacetech: 'maden.space',
  research: 'mech.bld.lab',
  mechworks: 'mech.bld.fab',
  lodge: 'party.bld',
  ballista: 'def.bld.ballista',
  flametower: 'def.bld.flametower',
  frosttower: 'def.bld.frosttower',
  catapult: 'def.bld.catapult',
  missile: 'def.bld.missile',
};
/**
 * Values for the blanks in descriptions, all constants because a description is made once. The
 * casino turns its chance into "one in n": 0.01 would give 100. Kinds without a row get no values.
 */
const DESC_PARAMS: Readonly<Record<string, Params>> = {
  warp: { lvl: WARP_LEVEL },
  anvil: { safe: PLUS_SAFE },
  hearth: { kids: KIDS_MAX, low: CHILD_XP_BONUS[0], high: CHILD_XP_BONUS[1] },
  casino: { n: Math.round(1 / GRAND_PRIZE_CHANCE) },
  catapult: { min: CATAPULT_MIN },
  lookout: { hall: REALM_HALL_LEVEL['lookout'] ?? 0 },
  spacetech: SPACE_TECH_LEVEL,
  lodge: { min: PARTY_TRIP_LEAST / MINUTE_S },
  mechworks: { a: MECH_MARK_MUL[1] ?? 1, b: MECH_MARK_MUL.at(-1) ?? 1 },
};

/**
 * The type of `EFFECTS` demands a row for each kind. This wider view lets `building` look up a
 * plain string, at the price of a possible undefined.
 */
const effects: Readonly<Record<string, ((l: number, own: number) => Params | string) | undefined>> = EFFECTS;

/**
 * The const type parameter keeps each id as its literal, and `BuildingId` is built from those
 * literals. With a plain string here the union would widen to string and the checks on ids would
 * be lost.
 */
function building<const Id extends string>(
  id: Id,
  icon: string,
  cost: number,
  costMul: number,
  maxLevel = 10,
  unique = true,
): BuildingKind & { readonly id: Id } {
  const key = TEXT_KEYS[id] ?? `data.bld.${id}`;
  return {
    id,
    ...named(`${key}.name`),
    icon,
    cost,
    costMul,
    maxLevel,
    unique,
    desc: say(`${key}.desc`, DESC_PARAMS[id]),
    // Rows made of several texts come back as strings and are returned as they are; rows of values
    // are set into the kind's own text and get a capital letter.
    effect: (level, own = level) => {
      const told = effects[id]?.(level, own) ?? '';
      if (typeof told === 'string') return told;
      // A first level that adds nothing to what there is says nothing of it.
      const first = `${key}.effectFirst`;
      // Only the number 0 counts, so a percentage already turned into text never picks the
      // first-level wording. A kind without such a text keeps the usual one.
      return capital(say(told['pct'] === 0 && hasText(first) ? first : `${key}.effect`, told));
    },
  };
}

/**
 * Passed as `unique`, so that a row reads as "many allowed" instead of a bare false.
 */
const MANY = false;
/**
 * After the icon come price, growth, top level and whether there can be several; the last two
 * default to 10 and one. The town hall's price of 0 is not what an upgrade costs, since
 * `buildingCost` has its own base for it.
 */
const KINDS = [
  building('townhall', '🏰', 0, 5),
  building('house', '🏠', 90, 2.3, 3, MANY),
  building('inn', '🍺', 120, 3),
  building('blacksmith', '⚒️', 150, 3),
  building('armorer', '🛡️', 150, 3),
  building('alchemist', '⚗️', 120, 3),
  building('market', '🏪', 220, 3),
  building('temple', '⛪', 260, 3),
  building('academy', '📚', 450, 3),
  building('tavern', '🎻', 180, 3),
  building('arena', '🏟️', 1200, 3),
  building('tower', '🗼', 300, 3, 10, MANY),
  building('monument', '🗿', 25_000, 1.9),
  building('bank', '🏦', 2000, 3),
  building('guild', '⚜️', 800, 3),
  building('warp', '🌀', 1_500_000, 3, 3),
  building('workshop', '🔨', 500_000, 2.5, 5),
  building('beacon', '📯', 400_000, 2.5, 5),
  building('school', '📜', 600_000, 2.4, 5),
  building('warhall', '⚔️', 800_000, 2.4, 5),
  building('bastion', '🏰', 700_000, 2.4, 5),
  building('gym', '💪', 350_000, 2.3, 5),
  building('track', '🏃', 350_000, 2.3, 5),
  building('motel', '🐪', 150_000, 2.4, 5),
  building('anvil', '🔥', 400_000, 2.4, 5),
  building('merc', '🪖', 900_000, 2.4, 5),
  building('epic', '💎', 5_000_000, 2.2, 5),
  building('lookout', '🔭', 3_000_000, 2.3, 5),
  building('chapel', '💒', 1_000_000, 2.2, 5),
  building('hearth', '🏡', 1_500_000, 2.2, 5),
  building('commons', '🏕️', 2500, 1.6, 3),
  building('home', '🛖', HOME_LEVEL_PRICE[1], 2.5, 3, MANY),
  building('casino', '🎲', 1500, 3, 5),
  building('mining', '⛏️', 6000, 3, 5),
  building('spacetech', '🚀', 20_000_000, 2.5, 3),
  building('research', '🔬', 2_500_000, 2.4, 5),
  building('mechworks', '🏭', 6_000_000, 2.4, 5),
  building('lodge', '🔥', 6000, 4, 3),
  building('ballista', '🎯', 400_000, 2.3, 5, MANY),
  building('flametower', '🔥', 700_000, 2.3, 5, MANY),
  building('frosttower', '❄️', 1_200_000, 2.3, 5, MANY),
  building('catapult', '🪨', 2_000_000, 2.3, 5, MANY),
  building('missile', '💥', 3_500_000, 2.3, 5, MANY),
];
/**
 * Taken from the rows themselves, so a new kind fails to compile until `EFFECTS` has a row for it.
 */
export type BuildingId = (typeof KINDS)[number]['id'];
/**
 * Keyed by any string, since kinds also arrive as plain text; an unknown one gives undefined,
 * which readers must handle.
 */
export const BUILDINGS: Readonly<Record<string, BuildingKind>> = Object.fromEntries(
  KINDS.map((kind) => [kind.id, kind]),
);

/**
 * Asks for own keys only; `in` would also accept inherited names such as `toString`.
 */
export const isBuilding = (kind: string): kind is BuildingId => Object.hasOwn(BUILDINGS, kind);

/** The build menu. Castle, gate, Commons and hero homes have plots of their own. */
// biome-ignore format: in rows, as the menu shows them
export const BUILDING_IDS: readonly BuildingId[] = [
  'house', 'inn', 'blacksmith', 'armorer', 'alchemist', 'market', 'temple', 'tavern', 'academy', 'tower',
  'guild', 'arena', 'bank', 'monument', 'casino', 'mining', 'lodge', 'chapel', 'hearth',
  'school', 'bastion', 'motel', 'gym', 'anvil', 'track', 'workshop', 'warhall', 'merc', 'beacon', 'epic',
  'lookout', 'research', 'mechworks', 'spacetech',
  'ballista', 'flametower', 'frosttower', 'catapult', 'missile',
];
// biome-ignore format: in rows
export const REALM_ONLY_BUILDINGS: readonly string[] = [
  'workshop', 'beacon', 'school', 'warhall', 'bastion', 'gym', 'track', 'motel', 'anvil', 'merc', 'epic',
  'lookout', 'research', 'mechworks', 'spacetech',
  'ballista', 'flametower', 'frosttower', 'catapult', 'missile',
];

/** The New Realm has its own names for what both cities build. */
const buildingNamed = (kind: string, realm: boolean): Named | undefined =>
  (realm ? BUILDING_VARIANTS[kind] : undefined) ?? BUILDINGS[kind];
/**
 * An unknown kind shows its id instead of failing.
 */
export const buildingName = (kind: string, realm = false): string => buildingNamed(kind, realm)?.name ?? kind;
export const buildingCalled = (kind: string, realm = false): Words => called(buildingNamed(kind, realm));

/** Nobody new moves to the New Realm: its guild says nothing of newcomers. */
export const buildingDesc = (kind: string, realm = false): string =>
  realm && kind === 'guild' ? t('data.var.guild.desc') : (BUILDINGS[kind]?.desc ?? '');
/**
 * In the New Realm the guild tells only its bonus, with no chance for newcomers, and `own` plays
 * no part. An unknown kind gives an empty text.
 */
export const buildingEffect = (kind: string, level: number, realm = false, own = level): string =>
  realm && kind === 'guild'
    ? say('data.var.guild.effect', { pct: percent(guildFocusBonus(level)) })
    : (BUILDINGS[kind]?.effect(level, own) ?? '');

// Gold

export function buildingCost(kind: string, level: number): number {
  // An unknown kind costs 0, so a price of 0 doesn't prove that something can be built.
  const row = BUILDINGS[kind];
  if (!row) return 0;
  // One growth factor for all levels, so the monument leaves before the split.
  if (kind === 'monument') return Math.round(row.cost * row.costMul ** (level - 1));
  // The level is split into steps up to the fifth and steps beyond it. An inn of level 6 has 5 and
  // 1: 120 * 3 ** 4 * 2.6 = 25,272.
  const early = Math.min(5, level);
  const late = Math.max(0, level - 5);
  // Counted from 600 gold at level 2, so level 1 comes to a fifth of that, 120. Later levels
  // triple.
  if (kind === 'townhall') return Math.round(600 * row.costMul ** (early - 2) * 3 ** late);
  return Math.round(row.cost * row.costMul ** (early - 1) * 2.6 ** late);
}

/** Gold a minute. Heroes look after their own homes. */
export function buildingUpkeep(kind: string, level: number): number {
  // Empty plots have level 0 and cost nothing to keep.
  if (level <= 0 || kind === 'home') return 0;
  const base = kind === 'townhall' ? 10 : kind === 'house' ? 2 : 4;
  // Rises faster than the level: level 4 multiplies the base by 32, which makes 320 for the town
  // hall, 64 for a house and 128 for other kinds.
  return Math.round(base * level ** 2.5);
}

/**
 * Not rounded, so wages can be fractions: level 4 gives 2.4.
 */
export const heroWage = (level: number): number => 0.6 * level;

/** Lots for hero homes around the Commons Hearth. */
export const commonsLots = (level: number): number => 4 * clamp(level, 0, 3);

// Time

/** Seconds of the first five levels. */
const STEPS = [30, 60, 300, 900, 1800] as const;
/**
 * The same as `STEPS` for two levels, then doubling on, so that the fifth takes 480 seconds
 * instead of 1800.
 */
const QUICK_STEPS = [30, 60, 120, 240, 480] as const;
const QUICK: ReadonlySet<string> = new Set(['townhall', 'warp', 'spacetech']);
/** Kinds whose first five levels take longer than usual. */
// biome-ignore format: in rows
const STEP_MUL: Readonly<Record<string, number>> = {
  school: 1.25, gym: 1.25, track: 1.25, workshop: 1.25, research: 1.25, mechworks: 1.25,
  ballista: 1.25, flametower: 1.25, frosttower: 1.25, catapult: 1.25, missile: 1.25,
  beacon: 2, warhall: 2, bastion: 2, motel: 2, anvil: 2, merc: 2, epic: 2, lookout: 2, casino: 2, mining: 2,
};
/**
 * Multiplies the whole time, on great levels too, whereas `STEP_MUL` touches only the step taken
 * from the table.
 */
const TIME_MUL: Readonly<Record<string, number>> = { townhall: 1.5, house: 0.6, monument: 2, warp: 30 };
/**
 * Four hours in seconds, a limit for the town hall alone.
 */
const CASTLE_TIME_MAX = 14_400;

/** Seconds of work before what the city does to hurry it; `slow` is the longer work on great levels. */
export function buildTime(kind: string, level: number, slow = true): number {
  const castle = kind === 'townhall';
  // The town hall's time stops growing at level 9, so level 10 is counted as 9.
  const to = castle ? Math.min(9, level) : level;
  // Levels beyond 5 keep the fifth step, and a level below 1 gets the first.
  const step = (QUICK.has(kind) ? QUICK_STEPS : STEPS)[clamp(to, 1, 5) - 1] ?? 0;
  let time = step * (STEP_MUL[kind] ?? 1);
  // 900 seconds at level 6, doubled with each further one. The larger value wins, so the time
  // never drops below the fifth step: the inn's 1800 holds through levels 6 and 7, and level 8
  // takes 3600.
  if (to > 5) time = Math.max(time, 900 * 2 ** (to - 6));
  // Half as long again from level 8 on. It is applied before the kind's factor and the castle's
  // limit, so the limit still has the last word.
  if (slow && to >= 8) time *= 1.5;
  // Rounded only once, after all factors: a school's first level is 37.5 seconds and becomes 38.
  time = Math.round(time * (TIME_MUL[kind] ?? 1));
  return castle ? Math.min(CASTLE_TIME_MAX, time) : time;
}

/** The highest level of castle and inn. */
export const TOP_HALL = BUILDINGS['townhall']?.maxLevel ?? 0;
/**
 * Read from the catalogue, so it follows the inn's row; the 0 only satisfies the type of a lookup
 * by string.
 */
export const TOP_INN = BUILDINGS['inn']?.maxLevel ?? 0;

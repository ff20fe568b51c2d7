/*
 * Builds the hero classes once, when the module loads, and answers questions about a hero's class,
 * school, title and trait. The rows hold only what sets a class apart; classNormalise fills the
 * gaps from the standard figures and adds name and description from the i18n texts. The finished
 * classes are gathered into lists and then into a table by id, which the functions further down
 * read. The rows, the standard figures and the support numbers must therefore stand above the
 * lists that are built from them. The only state that changes later is the one remembered answer
 * of heroClass.
 */
import { inWords, NUM_LOCALE, t } from '../i18n';
import { percent } from '../math';
import { called, type Named, named, said, spoken, type Words } from '../said';
import type { Whole } from '../types/whole';
import { BARD_ATK_AURA, BARD_FLEE_HP, HEAL_EVERY, SHAMAN_GUARD_AURA, SUPPORT_REACH } from './tuning';

/** What heroes are made of before they live: their classes, ranks and characters. */

export type AttackStyle = 'melee' | 'ranged' | 'magic' | 'bolt' | 'rocket';
/**
 * Of the classes here only those of the lodge carry a role: the priest heals, the bard buffs and
 * the shaman wards.
 */
export type HeroRole = 'heal' | 'buff' | 'ward';
/**
 * Coarser than AttackStyle: classSchool folds the five styles into these three.
 */
export type School = 'melee' | 'ranged' | 'magic';

/**
 * classNormalise copies the fields one by one, so a new field needs a line there too before it
 * reaches the finished class.
 */
export interface HeroClass extends Named {
  readonly id: string;
  readonly icon: string;
  readonly color: number;
  readonly weapon: string;
  readonly attack: AttackStyle;
  readonly body?: 'egg' | 'ghost';
  readonly hp: number;
  readonly atk: number;
  /** Seconds between two attacks. */
  readonly cd: number;
  readonly range: number;
  readonly speed: number;
  /** Share of full health won back each second. */
  readonly regen: number;
  readonly crit: number;
  readonly loot: number;
  readonly splash?: { readonly r: number; readonly f: number; readonly n: number };
  readonly role?: HeroRole;
  readonly desc: string;
}

/**
 * What a class gets for each figure its row leaves out. It is not declared as const, so the fields
 * have the type number; with literal types a row could give no other cd than 1.
 */
const STANDARD = { cd: 1, range: 1.9, speed: 4.2, regen: 0, crit: 0, loot: 1 };

/**
 * The fields of STANDARD become optional in a row. Id, names and description may not be given at
 * all, since they come from the row's key. Others, such as hp and atk, must stand in each row
 * because they have no standard.
 */
type ClassRow = Omit<HeroClass, 'id' | keyof Named | 'desc' | keyof typeof STANDARD> & Partial<typeof STANDARD>;

/**
 * The key becomes the class id and a part of its text keys: mage leads to data.class.mage.name and
 * data.promo.mage. Renaming a key means renaming those texts as well.
 */
const BASE_ROWS: Readonly<Record<string, ClassRow>> = {
  warrior: { icon: '⚔️', color: 0xe04848, weapon: 'sword', attack: 'melee', hp: 1.25, atk: 1.1 },
  ranger: {
    icon: '🎯',
    color: 0x4cc36a,
    weapon: 'crossbow',
    attack: 'ranged',
    hp: 0.85,
    atk: 1,
    cd: 0.9,
    range: 7,
    speed: 4.4,
  },
  mage: {
    icon: '🔮',
    color: 0x9b59ff,
    weapon: 'wand',
    attack: 'magic',
    hp: 0.75,
    atk: 1.4,
    cd: 1.3,
    range: 6.5,
    speed: 4,
  },
  tank: {
    icon: '🛡️',
    color: 0x5a7fa8,
    weapon: 'hammer',
    attack: 'melee',
    hp: 1.75,
    atk: 0.75,
    cd: 1.15,
    speed: 3.6,
    regen: 0.004,
  },
  rogue: {
    icon: '🗡️',
    color: 0x303848,
    weapon: 'dagger',
    attack: 'melee',
    hp: 0.85,
    atk: 0.62,
    cd: 0.6,
    speed: 5,
    crit: 0.25,
  },
  engineer: { icon: '🔧', color: 0xf0a020, weapon: 'wrench', attack: 'melee', hp: 1.05, atk: 0.95, loot: 1.1 },
  medic: {
    icon: '⚕️',
    color: 0xf0f0f0,
    weapon: 'syringe',
    attack: 'ranged',
    hp: 1,
    atk: 0.5,
    cd: 0.6,
    range: 6,
    regen: 0.02,
  },
  gambler: {
    icon: '🎲',
    color: 0x2fc4c4,
    weapon: 'blunderbuss',
    attack: 'ranged',
    hp: 0.9,
    atk: 1.25,
    cd: 1.3,
    range: 5,
    crit: 0.12,
    loot: 1.35,
  },
  streamer: {
    icon: '🎧',
    color: 0xd9b27a,
    weapon: 'megaphone',
    attack: 'ranged',
    body: 'egg',
    hp: 0.85,
    atk: 0.48,
    cd: 0.6,
    range: 6,
    loot: 1.25,
  },
  golem: {
    icon: '🪨',
    color: 0x8a8a8a,
    weapon: 'fist',
    attack: 'melee',
    body: 'egg',
    hp: 2,
    atk: 0.85,
    cd: 1.3,
    speed: 3.2,
  },
  berserker: { icon: '🪓', color: 0xc0602a, weapon: 'axe', attack: 'melee', body: 'egg', hp: 0.95, atk: 1.2, cd: 0.85 },
  cyborg: {
    icon: '🤖',
    color: 0x9aa4b0,
    weapon: 'raygun',
    attack: 'ranged',
    body: 'egg',
    hp: 0.95,
    atk: 0.95,
    cd: 0.85,
    range: 7,
  },
  farmer: {
    icon: '🌾',
    color: 0x3d6db3,
    weapon: 'pitchfork',
    attack: 'melee',
    body: 'egg',
    hp: 1.1,
    atk: 0.9,
    range: 2.3,
    regen: 0.008,
    loot: 1.25,
  },
  pirate: {
    icon: '🏴‍☠️',
    color: 0x2a2a2a,
    weapon: 'pistol',
    attack: 'ranged',
    body: 'egg',
    hp: 0.95,
    atk: 0.95,
    range: 6.5,
    crit: 0.15,
    loot: 1.15,
  },
  ghost: {
    icon: '👻',
    color: 0xeef4ff,
    weapon: 'wand',
    attack: 'magic',
    body: 'ghost',
    hp: 0.8,
    atk: 1.25,
    cd: 1.2,
    range: 6,
    speed: 4.8,
  },
  wisp: {
    icon: '🏮',
    color: 0x4fd8f0,
    weapon: 'lightning',
    attack: 'bolt',
    body: 'ghost',
    hp: 0.75,
    atk: 1.45,
    cd: 1.4,
    range: 7,
    speed: 4.4,
  },
};

/**
 * Kept apart so that the rocketeer is missing from BASE_CLASSES and yet found in CLASSES and
 * CLASS_BY_ID. It is the one row with a splash.
 */
const ROCKET_ROWS: Readonly<Record<string, ClassRow>> = {
  rocket: {
    icon: '🚀',
    color: 0xd8602a,
    weapon: 'rocket',
    attack: 'rocket',
    hp: 0.9,
    atk: 1.7,
    cd: 2,
    range: 7,
    speed: 4,
    crit: 0.08,
    splash: { r: 3.2, f: 0.4, n: 4 },
  },
};

/** They come only to a city with a lodge. */
const LODGE_ROWS: Readonly<Record<string, ClassRow>> = {
  priest: {
    icon: '✨',
    color: 0xf4d870,
    weapon: 'sunstaff',
    attack: 'magic',
    body: 'egg',
    hp: 0.95,
    atk: 0.35,
    cd: 1,
    range: 6.5,
    role: 'heal',
  },
  bard: {
    icon: '🪕',
    color: 0x3aa0d8,
    weapon: 'lute',
    attack: 'magic',
    body: 'egg',
    hp: 0.9,
    atk: 0.5,
    cd: 0.8,
    range: 6,
    speed: 4.4,
    role: 'buff',
  },
  shaman: {
    icon: '🪶',
    color: 0x5fb85a,
    weapon: 'totem',
    attack: 'magic',
    body: 'egg',
    hp: 1.05,
    atk: 0.45,
    cd: 1.1,
    range: 6,
    role: 'ward',
  },
};

/**
 * Twice the reach goes into the text, so a reach of 3 would be told as 6. The priest's text does
 * not get this number.
 */
const NEAR = { n: inWords(2 * SUPPORT_REACH) } as const;
/** What the party has of a priest, a bard or a shaman, and of a legendary one. */
const SUPPORT: Readonly<Record<string, Readonly<Record<string, number | string>>>> = {
  priest: { s: HEAL_EVERY.toLocaleString(NUM_LOCALE) },
  bard: { pct: percent(BARD_ATK_AURA[0]), best: percent(BARD_ATK_AURA[1]), hp: percent(BARD_FLEE_HP), ...NEAR },
  shaman: { pct: percent(1 - SHAMAN_GUARD_AURA[0]), best: percent(1 - SHAMAN_GUARD_AURA[1]), ...NEAR },
};

/**
 * Makes a finished class from a row and its key. The row is spread last, so its figures win over
 * the standard: the warrior keeps his hp 1.25 and atk 1.1 and takes cd 1, range 1.9 and speed 4.2
 * from STANDARD. Body, splash and role have no standard and stay undefined where the row is
 * silent. SUPPORT has numbers for the three lodge classes only; the others ask for their
 * description without any.
 */
function classNormalise([id, given]: [string, ClassRow]): HeroClass {
  const row = { ...STANDARD, ...given };
  const cls: Whole<HeroClass> = {
    id,
    ...named(`data.class.${id}.name`),
    icon: row.icon,
    color: row.color,
    weapon: row.weapon,
    attack: row.attack,
    body: row.body,
    hp: row.hp,
    atk: row.atk,
    cd: row.cd,
    range: row.range,
    speed: row.speed,
    regen: row.regen,
    crit: row.crit,
    loot: row.loot,
    splash: row.splash,
    role: row.role,
    desc: t(`data.class.${id}.desc`, SUPPORT[id]),
  };
  return cls;
}

export const BASE_CLASSES: readonly HeroClass[] = Object.entries(BASE_ROWS).map(classNormalise);
export const LODGE_CLASSES: readonly HeroClass[] = Object.entries(LODGE_ROWS).map(classNormalise);
/**
 * The order is base classes, rocketeer, lodge classes. The lists share their class objects and do
 * not copy them.
 */
export const CLASSES: readonly HeroClass[] = [
  ...BASE_CLASSES,
  ...Object.entries(ROCKET_ROWS).map(classNormalise),
  ...LODGE_CLASSES,
];
export const CLASS_BY_ID: Readonly<Record<string, HeroClass>> = Object.fromEntries(CLASSES.map((c) => [c.id, c]));

/**
 * The last id asked for and what the table gave for it. One pair is enough for a run of questions
 * about the same hero; a change of class costs one look into the table. An undefined answer is
 * remembered like any other.
 */
let asked = '';
let answer: HeroClass | undefined;

/** The same as the table gives, quicker where a step asks it time and again for one hero. */
export function heroClass({ cls }: { readonly cls: string }): HeroClass | undefined {
  if (cls !== asked) {
    asked = cls;
    answer = CLASS_BY_ID[cls];
  }
  return answer;
}

/** Share of newcomers who are rocketeers once the collection is complete. */
export const ROCKET_CHANCE = 0.05;

export const SCHOOL_ICONS: Readonly<Record<School, string>> = { melee: '⚔️', ranged: '🏹', magic: '🔮' };
/**
 * These texts are fetched when the module loads, not each time they are shown.
 */
export const SCHOOL_NAMES: Readonly<Record<School, string>> = {
  melee: t('game.rules.family.melee'),
  ranged: t('game.rules.family.ranged'),
  magic: t('game.rules.family.magic'),
};

/**
 * Bolt counts as magic and rocket as ranged, so the wisp is of the magic school and the rocketeer
 * of the ranged one. A class that the table does not know falls through to melee.
 */
export function classSchool(cls: string): School {
  const attack = CLASS_BY_ID[cls]?.attack;
  if (attack === 'magic' || attack === 'bolt') return 'magic';
  return attack === 'ranged' || attack === 'rocket' ? 'ranged' : 'melee';
}

/** Least hero level and academy level for each rank, and what the rank is worth. */
export const PROMO_LEVELS = [20, 35] as const;
export const PROMO_ACADEMY = [2, 4] as const;
/**
 * One entry more than the two lists above, because rank 0, a hero not yet promoted, counts here
 * with factor 1. In those lists the first entry belongs to rank 1.
 */
export const PROMO_POWER = [1, 1.15, 1.35] as const;

/**
 * The price grows with both level and rank: level 20 at rank 0 gives 150 * 20 * 1 = 3000, level 35
 * at rank 1 gives 150 * 35 * 2 = 10500.
 */
export function promoPrice(level: number, rank: number): number {
  return Math.round(150 * level * (rank + 1));
}

/** A hero's calling, from his class to his legendary title. */
export function titleCalled(cls: string, rank = 0): Words {
  // Rank 0 or less gives the plain class name and rank 1 the promotion title. Any higher rank puts
  // that same title inside the legendary wording, so one legendary text serves all classes.
  if (rank <= 0) return called(CLASS_BY_ID[cls]);
  const title = said(`data.promo.${cls}`);
  return rank === 1 ? title : said('data.promo.legendary', { title });
}
/**
 * Checks the class before asking for its title, so an unknown id comes back as it is instead of
 * reaching the texts.
 */
export const classTitle = (cls: string, rank = 0): string => (CLASS_BY_ID[cls] ? spoken(titleCalled(cls, rank)) : cls);

const trait = (id: string, icon: string) => ({
  name: t(`data.trait.${id}.name`),
  icon,
  desc: t(`data.trait.${id}.desc`),
});

export const TRAITS = {
  normal: trait('normal', '🙂'),
  greedy: trait('greedy', '🤑'),
  brave: trait('brave', '🦁'),
  cautious: trait('cautious', '🐢'),
  loyal: trait('loyal', '💙'),
} as const;

/**
 * Object.keys gives plain strings, hence the cast. The order is that of TRAITS, with normal first.
 */
export const TRAIT_KEYS = Object.keys(TRAITS) as (keyof typeof TRAITS)[];

/** Appetite for lures: advertised goods, the turtle. */
export const TRAIT_FACTOR = { greedy: 1.5, brave: 1.1, normal: 1, cautious: 0.6, loyal: 1.2 } as const;

import { HEARTH_BONUS } from '../../core/calendar';
import { DAY_MS } from '../../core/spans';
import type { City } from '../../core/types/city';
import { declareCost } from './pvp';

/** What an alliance gives its members, what it asks of them, and how much of it a day holds. */

export const ALLY_MAX_LEVEL = 10;
/** Points that lead from a level to the next one; 0 at the top. */
export const allyNextLevel = (level: number): number => (level < ALLY_MAX_LEVEL ? 1000 * level : 0);

/** Shares of a member's defence and of the speed of his marches, and how many members there may be. */
export const allyLevelBonus = (level: number): { def: number; march: number; cap: number } => ({
  def: 0.01 * level,
  march: 0.02 * level,
  cap: 20 + 2 * level,
});

/** What the level and the fire in the hearth add to the speed of a member's marches. */
export const allyMarchBonus = (level: number, hearth: string): number =>
  allyLevelBonus(level).march + (hearth === 'march' ? HEARTH_BONUS.march : 0);

/** Castle and price of a new alliance: minutes of income, but no less than so much gold. */
export const ALLY_FOUND = { hall: 3, minutes: 120, least: 12_000 } as const;
const foundingNow = (root: City): number => declareCost(root, ALLY_FOUND.minutes, ALLY_FOUND.least);

/** The castle is high enough now: a new lord's income grows faster than he can save. */
export function holdFoundingPrice(root: City): void {
  root.allyPrice = foundingNow(root);
}

/** His first two days: most come back once before they have the gold, and some reach that castle only then. */
export const isNewFounder = ({ takings }: City): boolean => (takings?.days.length ?? 0) < 2;
/** What the price was then, as long as he is one. */
const heldPrice = (root: City): number | undefined => (isNewFounder(root) ? root.allyPrice : undefined);
export const foundingPrice = (root: City): number => Math.min(foundingNow(root), heldPrice(root) ?? Infinity);
/** It doesn't rise yet. */
export const foundingHeld = (root: City): boolean => heldPrice(root) !== undefined;

export const ALLY_NAME = { least: 3, most: 24 } as const;
export const ALLY_TAG_LENGTH = 3;
/** Alliances that a lord may ask to take him in at once, and how long he waits after he has left one. */
export const APPLICATIONS = 5;
export const LEFT_MS = DAY_MS;
/** Lords whom an alliance may call at once. */
export const INVITATIONS = 20;
/** Somebody else leads an alliance once its leader has stayed away for so long, and where all members have, it answers nobody. */
export const LOST_DAYS = 10;
/** For so long a lord who was thrown out has his part in what his alliance wins. */
export const OUTCAST_MS = DAY_MS;
/** Who joined only for a keep's share gets none. Who was thrown out and is taken back by then has been there all the time. */
export const SHARE_AFTER_MS = 3 * DAY_MS;
export const ALLY_RULES_MAX = 2000;
export const ALLY_ABOUT_MAX = 300;
/** The highest castle that applicants can be asked for. */
export const ALLY_REQ_MAX = 10;

/** Points that a member can earn in a day, one for each minute of income that he gives. */
export const ALLY_DAY_POINTS = 120;
export const ALLY_DONATIONS = [10, 30, 60, 120] as const;
export const ALLY_GOLD_A_MINUTE = 100;
export const ALLY_MATS = { n: 5, points: 15 } as const;
/** Points that a week must bring for each member before the hearth burns. */
export const HEARTH_NEED = 60;

/** Helps that a member can give in a day. */
export const HELPS_A_DAY = 10;
/** Builds that take so long ask for help by themselves, if their lord wants it. */
export const AUTO_HELP_MINUTES = 10;
export const HUNT_MEMBERS = 2;
export const ALLY_BOSS_MEMBERS = 3;
export const ALLY_BOSS_LEVELS = 10;
/** Alliance Coins that a day's chest brings. */
export const ALLY_CHEST_COINS = 5;
export const ALLY_QUEST_POINTS = { goal: 40, chest: 100 } as const;

/** Days on which a feud is fought, Tuesday to Saturday, from Monday 0. */
export const FEUD_DAYS = [1, 2, 3, 4, 5] as const;
export const SUNDAY = 6;

export const ABYSS_TRIPS = { day: 2, week: 10 } as const;

/**
 * What raids and fields bring in a Blood Feud, and what its end pays. It takes so many members, and somebody who has played in
 * so many days. A raid counts against whoever is at least `even` as strong.
 */
export const FEUD = {
  members: 2,
  days: 7,
  raid: 80,
  raids: 30,
  even: 0.8,
  field: 100,
  keep: 1000,
  akce: 30,
  least: 100,
  streak: 3,
} as const;
/** The Lords' Army stands in for a missing rival, and no alliance may have its tag. */
export const ARMY_TAG = 'RLM';

import { plotFree } from '../../core/map/layout';
import { clamp, rounded } from '../../core/math';
import { buildingLevel, citiesOf, hallLevel, isRealm, sumOf } from '../../core/state/city';
import { BUILDINGS } from '../../core/tables/buildings';
import type { City, Plot, QuestRecord } from '../../core/types/city';
import { hallUpgradeBlock } from '../town/build';
import { missionsOpen } from '../town/opened';

/** Quests of the day and of the week: which there are, how much they ask for, and how far they have come. */

const PACE_QUESTS = ['kills', 'bosses', 'tax'] as const;
const TOWN_QUESTS = ['build', 'missions', 'arena'] as const;
const CHOICE_QUESTS = ['edict', 'bounty'] as const;
const QUEST_GROUPS = [PACE_QUESTS, TOWN_QUESTS, CHOICE_QUESTS] as const;
type QuestKind = (typeof QUEST_GROUPS)[number][number] | 'hall';

export const DAILY_QUEST_ICONS: Readonly<Record<QuestKind, string>> = {
  kills: '⚔️',
  bosses: '👑',
  tax: '💰',
  build: '🏗️',
  missions: '📜',
  arena: '🏟️',
  hall: '🏰',
  edict: '📯',
  bounty: '🎯',
};

// Counters

/** What the lord has built; heroes see to their own homes. */
const lordsBuildings = ({ plots }: City): Plot[] => plots.filter(({ type }) => type && type !== 'home');
const builtLevels = (city: City): number => lordsBuildings(city).reduce((sum, { level }) => sum + level, 0);

const COUNTERS: Readonly<Record<QuestKind, (root: City) => number>> = {
  kills: (root) => sumOf(root, ({ totals }) => totals.kills),
  bosses: (root) => sumOf(root, ({ totals }) => totals.bosses),
  tax: (root) => sumOf(root, ({ totals }) => totals.tax),
  build: (root) => sumOf(root, builtLevels),
  missions: (root) => sumOf(root, ({ missions }) => missions.done),
  arena: (root) => sumOf(root, ({ arena }) => arena.wins),
  hall: (root) => sumOf(root, hallLevel),
  edict: ({ daily }) => daily?.ce ?? 0,
  bounty: ({ daily }) => daily?.cb ?? 0,
};
const isQuestKind = (kind: string): kind is QuestKind => Object.hasOwn(COUNTERS, kind);

export const questCounter = (root: City, kind: string): number => (isQuestKind(kind) ? COUNTERS[kind](root) : 0);

function progress(root: City, quest: QuestRecord | undefined): number {
  if (!quest) return 0;
  return clamp(Math.floor(questCounter(root, quest.id) - quest.base), 0, quest.goal);
}
const dailyQuests = (root: City): readonly QuestRecord[] => root.daily?.quests ?? [];
const weeklyQuests = (root: City): readonly QuestRecord[] => root.daily?.week?.quests ?? [];

export const dailyQuestProgress = (root: City, index: number): number => progress(root, dailyQuests(root)[index]);
export const weeklyQuestProgress = (root: City, index: number): number => progress(root, weeklyQuests(root)[index]);

const allClaimed = (quests: readonly QuestRecord[]): boolean => quests.length > 0 && quests.every(({ got }) => got);
export const dailyQuestsDone = (root: City): boolean => allClaimed(dailyQuests(root));
export const weeklyQuestsDone = (root: City): boolean => allClaimed(weeklyQuests(root));

const claimable = (root: City, quests: readonly QuestRecord[]): QuestRecord[] =>
  quests.filter((quest) => !quest.got && progress(root, quest) >= quest.goal);
export const claimableQuests = (root: City): number => claimable(root, dailyQuests(root)).length;

/** Those of the day and of the week that wait for their lord. */
export const doneQuests = (root: City): QuestRecord[] => claimable(root, [...dailyQuests(root), ...weeklyQuests(root)]);

export function weeklyReadyCount(root: City): number {
  const chest = weeklyQuestsDone(root) && !root.daily?.week?.chest;
  return claimable(root, weeklyQuests(root)).length + (chest ? 1 : 0);
}

// Which quests a lord can be asked

const HALL_QUEST_MAX = 6;

/** The castle could reach a level that many steps up as far as fallen bosses go. */
function hallCanRise(city: City, steps: number): boolean {
  const level = hallLevel(city) + steps;
  return level <= (BUILDINGS['townhall']?.maxLevel ?? 0) && hallUpgradeBlock(city, level) === undefined;
}
const hallCounts = (city: City): boolean => hallLevel(city) <= HALL_QUEST_MAX && hallCanRise(city, 1);

const BUILD_GOAL = 2;

/** Levels that could be built before the castle waits for a boss. */
function levelsOpen(city: City): number {
  const castle = hallLevel(city) + Number(hallCanRise(city, 1));
  let n = 0;
  for (const { type, level } of lordsBuildings(city)) {
    // The New Realm's gate stays as it is.
    const rises = level > 0 && !(type === 'warp' && isRealm(city));
    if (rises) n += Math.max(0, Math.min(castle, BUILDINGS[type ?? '']?.maxLevel ?? 0) - level);
  }
  city.plots.forEach((_, plot) => {
    if (plotFree(city, plot)) n += castle;
  });
  return n;
}

const TOWN_TESTS: Readonly<Record<(typeof TOWN_QUESTS)[number], (root: City, times: number) => boolean>> = {
  build: (root, times) => sumOf(root, levelsOpen) >= BUILD_GOAL * times,
  missions: (root) => citiesOf(root).some(missionsOpen),
  arena: (root) => buildingLevel(root, 'arena') > 0,
};
const openTownQuests = (root: City, times = 1) => TOWN_QUESTS.filter((kind) => TOWN_TESTS[kind](root, times));

// How much they ask for

const DAILY_MINUTES = 12;
const WEEKLY_MINUTES = 60;
const TAX_MINUTES = 10;

function taxPace({ incomeHist }: City): number {
  const minutes = incomeHist.slice(-TAX_MINUTES);
  return minutes.reduce((sum, { tax }) => sum + tax, 0) / Math.max(1, minutes.length);
}

/** The amount that a quest asks for: 1 time for a day, 2 to 5 times for a week. */
function questGoal(root: City, kind: QuestKind, times: number): number {
  const minutes = times > 1 ? WEEKLY_MINUTES : DAILY_MINUTES;
  switch (kind) {
    case 'kills':
      return Math.max(50, rounded(sumOf(root, ({ pace }) => pace?.kills ?? 0) * minutes)) * times;
    case 'bosses':
      return clamp(Math.round(sumOf(root, ({ pace }) => pace?.bosses ?? 0) * minutes), 2, minutes) * times;
    case 'tax':
      return Math.max(300, rounded(sumOf(root, taxPace) * minutes)) * times;
    case 'build':
    case 'missions':
      return BUILD_GOAL * times;
    case 'hall':
      return citiesOf(root).some((city) => hallCounts(city) && hallLevel(city) < 4 && hallCanRise(city, 2)) ? 2 : 1;
    default:
      return times;
  }
}

export const newQuest = (root: City, kind: QuestKind, times = 1): QuestRecord => ({
  id: kind,
  goal: questGoal(root, kind, times),
  base: questCounter(root, kind),
});

// The draw

/** Shuffles in place; the same seed gives every player the same order. */
function seededShuffle<T>(list: T[], seed: string): T[] {
  let h = 0;
  for (let i = 0; i < seed.length; i++) h = (Math.imul(h, 31) + seed.charCodeAt(i)) >>> 0;
  for (let i = list.length - 1; i > 0; i--) {
    h = (Math.imul(h, 1_103_515_245) + 12_345) >>> 0;
    const other = (h >>> 16) % (i + 1);
    [list[i], list[other]] = [list[other] as T, list[i] as T];
  }
  return list;
}

/** One quest of the town, one of the hunt, one of the lord's own decisions. */
export function pickDailyQuests(root: City, day: string): QuestRecord[] {
  const pace = seededShuffle([...PACE_QUESTS], `t${day}`);
  const town = seededShuffle(openTownQuests(root), `a${day}`);
  const choice = seededShuffle([...CHOICE_QUESTS], `k${day}`);
  const kinds = [town[0] ?? pace[1], pace[0], choice[0]];
  return kinds.flatMap((kind) => (kind ? [newQuest(root, kind)] : []));
}

export function pickWeeklyQuests(root: City, seed: string, times: number): QuestRecord[] {
  const kinds: QuestKind[] = [...PACE_QUESTS, ...openTownQuests(root, times)];
  if (citiesOf(root).some(hallCounts)) kinds.push('hall');
  return seededShuffle(kinds, seed)
    .slice(0, 3)
    .map((kind) => newQuest(root, kind, times));
}

/** Kinds that could stand in for one of today's quests, those of its own group first. */
export function questChoices(root: City, quest: QuestRecord): readonly QuestKind[] {
  const taken = dailyQuests(root).map(({ id }) => id);
  const free = [...PACE_QUESTS, ...openTownQuests(root), ...CHOICE_QUESTS].filter((kind) => !taken.includes(kind));
  const group: readonly string[] = QUEST_GROUPS.find((kinds) => (kinds as readonly string[]).includes(quest.id)) ?? [];
  const alike = free.filter((kind) => group.includes(kind));
  return alike.length > 0 ? alike : free;
}

// What happens while nobody plays

const AWAY_QUESTS: readonly string[] = ['kills', 'bosses', 'tax', 'missions', 'arena', 'edict', 'bounty'];

/**
 * Notes where the day's quests stand. The step it gives takes back that share of what was gained in between,
 * by default all of it except what the builders did.
 */
export function discountQuestProgress(root: City, factor = 1, kinds: readonly string[] = AWAY_QUESTS): () => void {
  const noted = dailyQuests(root)
    .filter(({ id, got }) => !got && kinds.includes(id))
    .map((quest) => ({ quest, was: questCounter(root, quest.id) }));
  return () => {
    for (const { quest, was } of noted) quest.base += (questCounter(root, quest.id) - was) * factor;
  };
}

/** What was finished for a quest stays finished, though the building is torn down. */
export function keepBuilt<T>(root: City, tearDown: () => T): T {
  const before = questCounter(root, 'build');
  const done = tearDown();
  const gone = before - questCounter(root, 'build');
  for (const quest of [...dailyQuests(root), ...weeklyQuests(root)]) if (quest.id === 'build') quest.base -= gone;
  return done;
}

/** Ready for a game that runs faster: the quests of the hunt still take real minutes. */
export function paceQuestDiscount(root: City, speed: number): (() => void) | undefined {
  return speed > 1 ? discountQuestProgress(root, 1 - 1 / speed, PACE_QUESTS) : undefined;
}

function rebase(root: City, quests: readonly QuestRecord[]): void {
  for (const quest of quests) if (!quest.got) quest.base = questCounter(root, quest.id);
}

/** Ready for whoever starts the count anew: for the day's quests when asked to, for a new week's quests once. */
export function refreshQuestBases(root: City, daily: boolean): boolean {
  if (daily) rebase(root, dailyQuests(root));
  const week = root.daily?.week;
  if (!week?.fresh) return daily;
  rebase(root, week.quests);
  delete week.fresh;
  return true;
}

import type { City, QuestRecord, Reward } from '../../core/types/city';
import {
  CALENDAR_DAYS,
  DAILY_FLAGS,
  DAILY_QUEST_REWARD,
  dailyDone,
  LOGIN_REWARDS,
  pack2State,
  streakPreview,
  WEEKLY_CHEST_REWARD,
  WEEKLY_QUEST_REWARD,
} from './daily';
import { dailyQuestProgress, dailyQuestsDone, weeklyQuestProgress, weeklyQuestsDone } from './quests';
import { scaleReward } from './rewards';

/** What can be taken of the day's and the week's rewards in one go. The wheel is for the player's own hand. */

export type ClaimName = 'dQuest' | 'dChest' | 'dLogin' | 'dPack' | 'dPack2' | 'wQuest' | 'wChest';

export interface Claim {
  /** The command that takes it. */
  readonly k: ClaimName;
  /** Place of a quest. */
  readonly i?: number;
}

type Progress = (root: City, index: number) => number;

const isReady = (root: City, progress: Progress, quest: QuestRecord, i: number): boolean =>
  !quest.got && progress(root, i) >= quest.goal;

/** A broken streak can still be mended by a quest: a login claimed before that would start a new one. */
const loginHeld = ({ daily }: City): boolean => daily?.rest !== undefined && !daily.rest.ok;

const open = (root: City, flag: keyof typeof DAILY_FLAGS): boolean => !dailyDone(root, DAILY_FLAGS[flag]);

/** The next claim, in the order in which one opens the way for another. */
export function dailyNext(root: City): Claim | undefined {
  const { day, quests = [], week } = root.daily ?? {};
  if (!day) return undefined;
  const quest = quests.findIndex((one, i) => isReady(root, dailyQuestProgress, one, i));
  if (quest >= 0) return { k: 'dQuest', i: quest };
  if (open(root, 'chest') && dailyQuestsDone(root)) return { k: 'dChest' };
  if (open(root, 'login') && !loginHeld(root)) return { k: 'dLogin' };
  if (open(root, 'pack')) return { k: 'dPack' };
  if (pack2State(root) === 'ready') return { k: 'dPack2' };
  if (!week) return undefined;
  const weekly = week.quests.findIndex((one, i) => isReady(root, weeklyQuestProgress, one, i));
  if (weekly >= 0) return { k: 'wQuest', i: weekly };
  return !week.chest && weeklyQuestsDone(root) ? { k: 'wChest' } : undefined;
}

/** Ready quests, and their chest when claiming them would open it. */
function questClaims(root: City, progress: Progress, quests: readonly QuestRecord[], chestOpen: boolean) {
  const ready = quests.filter((quest, i) => isReady(root, progress, quest, i)).length;
  const claimed = quests.filter(({ got }) => got).length;
  const chest = chestOpen && quests.length > 0 && ready + claimed === quests.length;
  return { ready, all: ready + Number(chest) };
}

function readyClaims(root: City) {
  const { quests = [], week } = root.daily ?? {};
  const today = questClaims(root, dailyQuestProgress, quests, open(root, 'chest'));
  const weekly = questClaims(root, weeklyQuestProgress, week?.quests ?? [], !week?.chest);
  return { today, weekly, login: open(root, 'login') && (!loginHeld(root) || today.ready > 0) };
}

/** How many claims `dailyNext` would lead through. */
export function dailyBadgeCount(root: City): number {
  if (!root.daily?.day) return 0;
  const { today, weekly, login } = readyClaims(root);
  const others = [login, open(root, 'pack'), pack2State(root) === 'ready'].filter(Boolean).length;
  return today.all + weekly.all + others;
}

/** The gold of a quest of the day. */
export const questGold = (city: City, { worth }: QuestRecord): number =>
  scaleReward(city, DAILY_QUEST_REWARD, worth).gold ?? 0;

/** The gold that they bring to that city for sure. */
export function dailyGold(root: City, city: City): number {
  const { day, quests = [], week, worth, rest } = root.daily ?? {};
  if (!day) return 0;
  const { weekly, login } = readyClaims(root);
  const gold = (reward: Reward, noted?: QuestRecord['worth']): number => scaleReward(city, reward, noted).gold ?? 0;
  const done = (progress: Progress, all: readonly QuestRecord[], reward: Reward): number =>
    all.reduce((sum, quest, i) => sum + (isReady(root, progress, quest, i) ? gold(reward, quest.worth) : 0), 0);
  // A quest claimed before it mends the streak.
  const streak = loginHeld(root) ? (rest?.n ?? 0) + 1 : streakPreview(root);
  return (
    done(dailyQuestProgress, quests, DAILY_QUEST_REWARD) +
    done(weeklyQuestProgress, week?.quests ?? [], WEEKLY_QUEST_REWARD) +
    (weekly.all > weekly.ready ? gold(WEEKLY_CHEST_REWARD, week?.worth) : 0) +
    (login ? gold(LOGIN_REWARDS[(streak - 1) % CALENDAR_DAYS] ?? {}, worth) : 0)
  );
}

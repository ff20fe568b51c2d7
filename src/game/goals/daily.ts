import { dayKey, daysBetween, dayTime, weekDaysLeft, weekStartKey } from '../../core/calendar';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { rand, randPick } from '../../core/rand';
import { said } from '../../core/said';
import { DAY_MINUTES, HOUR_S } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City, DailyRecord, QuestRecord, Reward } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { serverTime } from '../step/clock';
import { luckOf } from './luck';
import {
  claimableQuests,
  dailyQuestProgress,
  dailyQuestsDone,
  doneQuests,
  newQuest,
  pickDailyQuests,
  pickWeeklyQuests,
  questChoices,
  weeklyQuestProgress,
  weeklyQuestsDone,
  weeklyReadyCount,
} from './quests';
import { CHEST_TIERS, capStorage, FREEZE_MAX, grantReward, worthNow } from './rewards';

/** A reason to come back each day: the login calendar, packs, the wheel, quests and their chests. */

// Tables

export const LOGIN_REWARDS: readonly Reward[] = [
  { gold: 20 },
  { goods: { sand: 3 } },
  { h1: 1 },
  { goods: { tome: 2 } },
  { chest: 1 },
  { gold: 60, goods: { drum: 1, charm: 1 } },
  { relic: 1, h6: 1 },
  { gold: 30 },
  { goods: { sand: 4 } },
  { h1: 2 },
  { goods: { tome: 3 } },
  { gold: 40, goods: { charm: 2 } },
  { gold: 80, goods: { drum: 2, charm: 1 } },
  { gold: 80, relic: 1, h6: 1, chest: 1, goods: { tome: 3, drum: 2, charm: 2 } },
  { gold: 40 },
  { goods: { sand: 5 } },
  { h1: 2 },
  { goods: { tome: 4 } },
  { chest: 1, gold: 30 },
  { gold: 100, goods: { drum: 2, charm: 2 } },
  { relic: 1, h6: 1 },
  { gold: 50 },
  { goods: { sand: 6 } },
  { h1: 3 },
  { goods: { tome: 5 } },
  { gold: 80, goods: { charm: 3 } },
  { gold: 120, goods: { drum: 3, charm: 3 } },
  { gold: 200, relic: 1, h6: 2, chest: 1, goods: { sand: 6, tome: 5, drum: 3, charm: 3 } },
];
/** The calendar's greatest rewards are so many days apart. */
export const GRAND_DAYS = 14;
export const isGrandDay = (index: number): boolean => (index + 1) % GRAND_DAYS === 0;
export const isMidDay = (index: number): boolean => (index + 1) % 7 === 0 && !isGrandDay(index);

interface WheelSegment {
  readonly r: Reward;
  readonly w: number;
  readonly color: string;
}
export const SPIN_WHEEL: readonly WheelSegment[] = [
  { r: { gold: 15 }, w: 22, color: '#c9a23a' },
  { r: { goods: { sand: 2 } }, w: 16, color: '#4a7fb0' },
  { r: { goods: { tome: 1 } }, w: 12, color: '#6a4ab0' },
  { r: { freeze: 1 }, w: 4, color: '#8fd3e8' },
  { r: { h1: 1 }, w: 14, color: '#3a9a7a' },
  { r: { gold: 45 }, w: 12, color: '#d88a2a' },
  { r: { goods: { drum: 1 } }, w: 10, color: '#b04a4a' },
  { r: { goods: { charm: 1 } }, w: 10, color: '#4a9a3a' },
  { r: { h6: 1, gold: 60 }, w: 4, color: '#c84ab0' },
];
export const WHEEL_WEIGHT = SPIN_WHEEL.reduce((sum, { w }) => sum + w, 0);

export const DAILY_PACK_REWARD: Reward = { h6: 1 };
export const PACK2_REWARD: Reward = { h1: 1 };
/** Seconds of play before the second pack opens, and of a break that opens it at once. */
export const PACK2_PLAY_SECS = 7200;
export const PACK2_BREAK_SECS = HOUR_S;

export const DAILY_QUEST_REWARD: Reward = { gold: 20 };
export const QUEST_CHEST_REWARD: Reward = { h1: 1, ni: 2, goods: { sand: 2 } };
export const CHEST_FREEZE_CHANCE = 0.3;
export const CHEST_RELIC_CHANCE = 0.25;
export const WEEKLY_QUEST_REWARD: Reward = { gold: 60, h1: 1 };
export const WEEKLY_CHEST_REWARD: Reward = {
  gold: 100,
  h6: 1,
  chest: 1,
  freeze: 1,
  goods: { tome: 3, drum: 2, charm: 2 },
};

// The record

export const DAILY_FLAGS = { login: 1, pack: 2, pack2: 4, spin: 8, chest: 16, double: 32 } as const;
type DailyFlag = (typeof DAILY_FLAGS)[keyof typeof DAILY_FLAGS];

export const dailyRecord = (root: City): DailyRecord => (root.daily ??= {});

/** Whether that was done or taken today. */
export const dailyDone = (root: City, flag: DailyFlag): boolean => ((root.daily?.got ?? 0) & flag) !== 0;

export function markDone(root: City, flag: DailyFlag): void {
  const daily = dailyRecord(root);
  daily.got = (daily.got ?? 0) | flag;
}

export const firstDailyDay = (root: City): boolean => root.daily?.dn === 1;
export const freezeCount = (root: City): number => root.daily?.freeze ?? 0;
/** Days of this absence that streak freezes covered. */
export const freezesUsed = (root: City): number => root.daily?.fz ?? root.daily?.used ?? 0;

/** The best weapon that a Master Weapon Chest makes in that city. */
export const chestMaxTier = (city: City): number => CHEST_TIERS[isRealm(city) ? 1 : 0];

/** Daily quests count what the lord decides: edicts, and rewards of all kinds. */
export function countDecision(root: City, kind: string): void {
  const daily = dailyRecord(root);
  if (kind === 'edict') daily.ce = (daily.ce ?? 0) + 1;
  else daily.cb = (daily.cb ?? 0) + 1;
}

// The login streak

/** One missed day is free. */
const FREE_GAP = 2;
const RESTORE_STREAK = 3;
export const CALENDAR_DAYS = LOGIN_REWARDS.length;

/** The most days between two login claims that keep the streak. */
export const streakGrace = (root: City): number => FREE_GAP + freezeCount(root) + (root.daily?.fz ?? 0);

/** The streak that a claim today would make. */
export function streakPreview(root: City): number {
  const { day, last, streak = 0 } = dailyRecord(root);
  return day && last && daysBetween(last, day) <= streakGrace(root) ? streak + 1 : 1;
}
export const loginDayIndex = (root: City): number => (streakPreview(root) - 1) % CALENDAR_DAYS;

function breakStreak(root: City, daily: DailyRecord, day: string): void {
  const n = daily.streak ?? 0;
  // Freezes that didn't save the streak weren't used.
  daily.freeze = Math.min(FREEZE_MAX, (daily.freeze ?? 0) + (daily.fz ?? 0));
  delete daily.fz;
  if (n >= RESTORE_STREAK) daily.rest = { n, day };
  pushLog(root, line('daily.log.broken', { n }), 'bad');
  daily.streak = 0;
  daily.last = '';
}

function checkStreak(root: City, daily: DailyRecord, day: string): void {
  delete daily.used;
  if (daily.rest && daily.last && daily.last !== day) delete daily.rest;
  if (!daily.last || (daily.streak ?? 0) < 1) return;
  const covered = daily.fz ?? 0;
  const missed = daysBetween(daily.last, day) - FREE_GAP - covered;
  if (missed <= 0) return;
  const freezes = daily.freeze ?? 0;
  if (freezes < missed) {
    breakStreak(root, daily, day);
    return;
  }
  daily.freeze = freezes - missed;
  daily.fz = covered + missed;
  pushLog(root, line('daily.log.frozen', { n: daily.fz, left: daily.freeze }), 'good');
}

/** A quest done after a broken streak mends it: the count goes on where it broke, whether today's claim came before or comes now. */
function restoreStreak(root: City): number {
  const daily = dailyRecord(root);
  const { rest, day } = daily;
  if (!rest || rest.ok || !day) return 0;
  rest.ok = 1;
  daily.streak = rest.n;
  // As if he had been here yesterday, so that today's claim is the next of the row.
  daily.last ||= dayKey(dayTime(day, -1));
  pushLog(root, line('daily.log.restored', { n: rest.n }), 'good');
  return rest.n;
}

export function claimLogin(root: City, city: City): Reward | string {
  const daily = dailyRecord(root);
  if (!daily.day) return t('net.cmd.bad');
  if (dailyDone(root, DAILY_FLAGS.login)) return t('daily.err.claimed');
  const streak = streakPreview(root);
  daily.streak = streak;
  daily.last = daily.day;
  if (daily.fz) daily.used = daily.fz;
  delete daily.fz;
  markDone(root, DAILY_FLAGS.login);
  pushLog(city, line('daily.log.login', { n: streak }), 'good');
  return grantReward(
    root,
    city,
    LOGIN_REWARDS[(streak - 1) % CALENDAR_DAYS] ?? {},
    said('daily.why.login'),
    daily.worth,
  );
}

export function addFreeze(root: City): string | undefined {
  const daily = dailyRecord(root);
  const n = freezeCount(root) + 1;
  if (n > FREEZE_MAX) return t('gem.err.freezeFull', { n: FREEZE_MAX });
  daily.freeze = n;
  pushLog(root, line('gem.log.freeze', { n }), 'good');
}

// A new day

/** Seconds until whatever lives for a day is gone; endless while nobody has told the city what time it is. */
export function dayLeft(root: City): number {
  const day = root.daily?.day;
  const now = serverTime(root);
  return day && now !== undefined ? (dayTime(day, DAY_MINUTES) - now) / 1000 : Number.POSITIVE_INFINITY;
}

/** Days are numbered by the server; anything but a day is refused before it does harm. */
const isDay = (day: string): boolean => /^\d{4}-\d\d-\d\d$/.test(day) && !Number.isNaN(Date.parse(day));

function startDay(root: City, daily: DailyRecord, day: string): void {
  checkStreak(root, daily, day);
  daily.dn = daily.day ? (daily.dn ?? 1) + 1 : 1;
  daily.day = day;
  daily.got = 0;
  delete daily.pk;
  if (daily.dn === 1) {
    markDone(root, DAILY_FLAGS.pack);
    daily.pk = root.time + PACK2_PLAY_SECS;
  }
  delete daily.redo;
  delete daily.rn;
  delete daily.wr;
  delete daily.turn;
  daily.worth = worthNow(root);
  daily.quests = pickDailyQuests(root, day);
}

/** Weekly quests measure a week's pace, so a city that has none yet waits a day for them. */
function startWeek(root: City, daily: DailyRecord, day: string): void {
  if (!daily.week && !root.pace && !root.realm?.pace) daily.w0 ??= day;
  const key = weekStartKey(day);
  if ((daily.week && key <= daily.week.key) || daily.w0 === day) return;
  daily.week = { key, quests: pickWeeklyQuests(root, `w${key}`, clamp(weekDaysLeft(day), 2, 5)), fresh: 1 };
  delete daily.w0;
}

/** The server tells the day, and whether it is a blessed one; true when a new day has begun. */
export function dayRollover(root: City, day: string, bless: boolean): boolean | string {
  if (!isDay(day)) return t('net.cmd.bad');
  const daily = dailyRecord(root);
  for (const city of [root, root.realm]) {
    if (bless && city) city.bless = 1;
    else delete city?.bless;
  }
  delete daily.week?.fresh;
  capStorage(root);
  const changed = day !== daily.day;
  if (changed) startDay(root, daily, day);
  startWeek(root, daily, day);
  return changed;
}

// Packs

export const pack2Wait = (root: City): number => Math.max(0, (root.daily?.pk ?? 0) - root.time);

export function pack2State(root: City): 'ready' | 'wait' | '' {
  if (root.daily?.pk === undefined || dailyDone(root, DAILY_FLAGS.pack2)) return '';
  return pack2Wait(root) > 0 ? 'wait' : 'ready';
}

export function claimPack(root: City, city: City): Reward | string {
  if (dailyDone(root, DAILY_FLAGS.pack)) return t('daily.err.claimed');
  markDone(root, DAILY_FLAGS.pack);
  dailyRecord(root).pk = root.time + PACK2_PLAY_SECS;
  return grantReward(root, city, DAILY_PACK_REWARD, '');
}

export function claimPack2(root: City, city: City): Reward | string {
  if (dailyDone(root, DAILY_FLAGS.pack2)) return t('daily.err.claimed');
  const state = pack2State(root);
  if (state === 'wait') return t('daily.err.pack2Wait', { min: Math.ceil(pack2Wait(root) / 60) });
  if (state !== 'ready') return t('daily.err.noPack2');
  markDone(root, DAILY_FLAGS.pack2);
  return grantReward(root, city, PACK2_REWARD, '');
}

/** Whoever comes back from a long enough break needn't wait for the second pack. */
export function endPackWait(root: City, away: number): void {
  const daily = dailyRecord(root);
  if (away >= PACK2_BREAK_SECS && daily.pk !== undefined) daily.pk = Math.min(daily.pk, root.time);
}

// The wheel

export interface Spin {
  idx: number;
  got: Reward;
}

/** Counts what chance decides for him today. */
function nextTurn(root: City): number {
  const daily = dailyRecord(root);
  daily.turn = (daily.turn ?? 0) + 1;
  return daily.turn;
}

export function spinWheel(root: City, city: City, paid = false): Spin | string {
  const spun = dailyDone(root, DAILY_FLAGS.spin);
  if (spun && !paid) return t('daily.err.spun');
  if (!spun && paid) return t('gem.err.spinFree');
  markDone(root, DAILY_FLAGS.spin);
  let x = rand(luckOf(root, `wheel ${nextTurn(root)}`)) * WHEEL_WEIGHT;
  let idx = 0;
  for (; idx < SPIN_WHEEL.length - 1; idx++) {
    const w = SPIN_WHEEL[idx]?.w ?? 0;
    if (x < w) break;
    x -= w;
  }
  const got = grantReward(root, city, SPIN_WHEEL[idx]?.r ?? {}, '');
  dailyRecord(root).wr = got;
  return { idx, got };
}

// Quests

function questBlock(quest: QuestRecord, progress: number): string | undefined {
  if (quest.got) return t('daily.err.claimed');
  return progress < quest.goal ? t('daily.err.notDone') : undefined;
}

/** Called each minute: quests that were done since then keep what they are worth now. */
export function noteDoneQuests(root: City): void {
  for (const quest of doneQuests(root)) quest.worth ??= worthNow(root);
}

export function claimQuest(root: City, city: City, index: number): (Reward & { restored?: number }) | string {
  const daily = dailyRecord(root);
  const quest = daily.quests?.[index];
  if (!quest) return t('daily.err.noQuest');
  const block = questBlock(quest, dailyQuestProgress(root, index));
  if (block) return block;
  quest.got = 1;
  quest.worth ??= worthNow(root);
  daily.qn = (daily.qn ?? 0) + 1;
  const granted = grantReward(root, city, DAILY_QUEST_REWARD, '', quest.worth);
  const restored = restoreStreak(root);
  return restored > 0 ? { ...granted, restored } : granted;
}

export function claimQuestChest(root: City, city: City): Reward | string {
  if (dailyDone(root, DAILY_FLAGS.chest)) return t('daily.err.claimed');
  if (!dailyQuestsDone(root)) return t('daily.err.notDone');
  markDone(root, DAILY_FLAGS.chest);
  const reward: Reward = { ...QUEST_CHEST_REWARD };
  const luck = luckOf(root, 'chest');
  if (rand(luck) < CHEST_FREEZE_CHANCE) reward.freeze = 1;
  if (rand(luck) < CHEST_RELIC_CHANCE) reward.relic = 1;
  return grantReward(root, city, reward, said('daily.why.chest'));
}

export function claimWeeklyQuest(root: City, city: City, index: number): Reward | string {
  const quest = root.daily?.week?.quests[index];
  if (!quest) return t('daily.err.noWeekly');
  const block = questBlock(quest, weeklyQuestProgress(root, index));
  if (block) return block;
  quest.got = 1;
  quest.worth ??= worthNow(root);
  if (root.daily?.week && weeklyQuestsDone(root)) root.daily.week.worth = worthNow(root);
  return grantReward(root, city, WEEKLY_QUEST_REWARD, '', quest.worth);
}

export function claimWeeklyChest(root: City, city: City): Reward | string {
  const week = root.daily?.week;
  if (!week) return t('daily.err.noWeekly');
  if (week.chest) return t('daily.err.claimed');
  if (!weeklyQuestsDone(root)) return t('daily.err.notDone');
  week.chest = 1;
  return grantReward(root, city, WEEKLY_CHEST_REWARD, '', week.worth);
}

/** Puts another quest in the place of one of today's. */
export function rerollQuest(root: City, index: number): string | undefined {
  const quests = root.daily?.quests;
  const quest = quests?.[index];
  if (!quests || !quest) return t('daily.err.noQuest');
  if (quest.got) return t('daily.err.claimed');
  // He may have been asked while it was still open.
  if (dailyQuestProgress(root, index) >= quest.goal) return t('gem.err.questDone');
  const pool = questChoices(root, quest);
  if (pool.length === 0) return t('gem.err.noReroll');
  quests[index] = newQuest(root, randPick(luckOf(root, `quest ${nextTurn(root)}`), pool));
}

/** How many things of the day and the week wait to be taken. */
export function dailyReadyCount(root: City): number {
  if (!root.daily?.day) return 0;
  const { login, pack, spin, chest } = DAILY_FLAGS;
  const open = [login, pack, spin].filter((flag) => !dailyDone(root, flag)).length;
  const questChest = dailyQuestsDone(root) && !dailyDone(root, chest);
  const second = pack2State(root) === 'ready';
  return open + Number(second) + claimableQuests(root) + Number(questChest) + weeklyReadyCount(root);
}

// The gold of the time away

type Gains = readonly [home: number, realm: number];

export function reportGains(report: OfflineReport): [home: number, realm: number] {
  const of = (world: 0 | 1) => {
    const city = report.cities.find((one) => one.world === world);
    return Math.max(0, city?.earned ?? city?.treasury ?? 0);
  };
  return [of(0), of(1)];
}

/** What can still be doubled: the record knows it, since another device may hold another report, or an old one. */
export function openGains(root: City, report: OfflineReport | null): Gains {
  if (dailyDone(root, DAILY_FLAGS.double)) return [0, 0];
  return root.daily?.gain ?? (report ? reportGains(report) : [0, 0]);
}

export function doubleOffer(root: City, report: OfflineReport | null): boolean {
  const [home, realm] = openGains(root, report);
  return home + realm > 0;
}

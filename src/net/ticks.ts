import { AWAY_MS } from '../core/spans';
import { citiesOf } from '../core/state/city';
import { lineText } from '../core/state/log';
import type { City, LogEntry } from '../core/types/city';
import type { OfflineReport } from '../core/types/report';
import { checkAchievements } from '../game/goals/achievements';
import { discountQuestProgress } from '../game/goals/quests';
import { noteScouts } from '../game/heroes/scouts';
import { noteDare } from '../game/hunt/bossdare';
import { catchUp, LONG_ABSENCE, longAbsence, offlineBudget } from '../game/step/away';
import { offlineReportDaily, redoAway } from '../game/step/awaygold';
import { countTreasuries, joinReports } from '../game/step/awayparts';
import { tellTime } from '../game/step/clock';
import { setEffects } from '../game/step/events';
import { checkTutorialQuest, gameTick, type TickNews } from '../game/step/tick';
import { keepAppointments, visitsDue } from '../game/step/visits';
import { renewTrial } from './alone';
import { SAVE_GAP_MS, save, saveRise, soon } from './save';
import type { GameSession } from './session';

/** The city lives by the server's clock: each frame runs the ticks owed, a long absence is summed up. */

/** Server time of one step of the game. */
export const TICK_MS = 50;
/** If a city is further behind than this, its picture stands still until it has caught up. */
export const CATCHUP_TICKS = 40;
/** The lord counts as gone when he is this far behind. */
const GONE_TICKS = 1200;
/** Longer absences are summed up and not lived through. */
export const AWAY_TICKS = AWAY_MS / TICK_MS;
/** Of the time since the server stored a city at most so many steps are lived through. */
export const STALE_TICKS = 1200;
/**
 * How many of the ticks owed one frame runs: `least`, and then more until `ms` milliseconds are over. So no frame takes too long, and
 * two frames a second still keep up. `bulk`: a city a little behind, which isn't drawn meanwhile. `veiled`: one far behind, of which only
 * the veil's bar is seen. `gentle`: during a flight over the land, which mustn't stumble.
 */
const FRAME = {
  usual: { least: 20, ms: 8 },
  bulk: { least: 10, ms: 30 },
  veiled: { least: 10, ms: 90 },
  gentle: { least: 1, ms: 4 },
} as const;
/** A shorter time away is not worth a report. */
const REPORT_MIN_S = 300;
/** A page that comes back waits so long for the server, whose city may have gone on without it. */
export const WORD_MS = 5000;
/** A client that lags for so long saves all the same. */
const LAG_SAVE_MS = 15_000;

const ticksBehind = (session: GameSession): number => (session.serverNow() - session.at) / TICK_MS;
const ticksOwed = (session: GameSession): number => Math.floor(ticksBehind(session));

export function catching(session: GameSession): number {
  if (!session.catchFrom) return -1;
  return Math.min(1, Math.max(0, 1 - ticksBehind(session) / session.catchFrom));
}

/** Long enough to be told of; a slow device that fell a few seconds behind just catches up. */
export const catchingLong = ({ catchFrom }: GameSession): boolean => catchFrom > GONE_TICKS;

/** The city stands where it should by now, but for a frame or two. */
export const inStep = (session: GameSession): boolean => ticksBehind(session) <= CATCHUP_TICKS;

/** A watcher keeps looking at the city that he came for, wherever its owner goes. */
export function pinCity(session: GameSession, city: 0 | 1): void {
  session.pin = city;
  if (session.started) holdPin(session);
}

function holdPin({ pin, root }: GameSession): void {
  if (pin === null) return;
  if (pin === 1 && root.realm) root.active = 1;
  else delete root.active;
}

function step(session: GameSession, news: TickNews[] | null, gone: boolean): void {
  holdPin(session);
  const result = gameTick(session.root, session.steps, gone);
  session.steps++;
  if (result) news?.push(result);
  session.at += TICK_MS;
}

/** True while a page that has come back waits for the server. Its city stands still: the server's may have to take its place. */
const awaitsWord = ({ live, watching, wokenAt }: GameSession): boolean =>
  !live && !watching && performance.now() - wokenAt < WORD_MS;

/** `gently`: it may take a while until the city has caught up. */
export function update(session: GameSession, gently = false): TickNews[] {
  const news = session.held;
  session.held = [];
  if (!session.started || awaitsWord(session)) return news;
  const owed = ticksOwed(session);
  if (!leap(session) && owed > 0) runOwed(session, owed, news, gently);

  const lagging = !inStep(session);
  if (lagging) session.lagSince ||= performance.now();
  else {
    session.lagSince = 0;
    session.catchFrom = 0;
  }
  if (!session.watching) saveRise(session);
  const now = performance.now();
  const ready = !lagging || now - session.lagSince > LAG_SAVE_MS;
  if (session.watching || now < session.due || !ready) return news;
  // Writing the city down takes as long as a frame: it comes between two of them.
  session.due = now + SAVE_GAP_MS;
  setTimeout(() => save(session));
  return news;
}

function runOwed(session: GameSession, owed: number, news: TickNews[], gently: boolean): void {
  const behind = owed > CATCHUP_TICKS;
  if (!session.watching) session.gone = owed > GONE_TICKS || (session.gone && behind);
  if (behind) {
    setEffects('news');
    // Whoever flies over the land meanwhile has it before him already: no veil falls over it at the end.
    session.catchFrom ||= gently ? Math.min(owed, GONE_TICKS) : owed;
  }
  const bulk = catchingLong(session) ? 'veiled' : 'bulk';
  const { least, ms } = FRAME[gently ? 'gentle' : behind ? bulk : 'usual'];
  const start = performance.now();
  let ran = 0;
  for (; ran < owed && (ran < least || performance.now() - start < ms); ran++) step(session, news, session.gone);
  // Nobody has played what is only caught up with.
  if (!behind) session.alone += ran * TICK_MS;
  if (behind) setEffects(true);
}

/** Runs all the time owed at once. */
export function fastForward(session: GameSession, news: TickNews[] | null = null): void {
  const owed = ticksOwed(session);
  const gone = !session.watching && owed > GONE_TICKS;
  setEffects('news');
  for (let i = 0; i < owed; i++) step(session, news, gone);
  setEffects(true);
}

/** The page has stood still for too long to live through all of it. */
export const wasAway = (session: GameSession): boolean => ticksOwed(session) > AWAY_TICKS;

/** Leaps over a time too long to be lived through; only the owner's city gains by it. False when it isn't. */
export function leap(session: GameSession): boolean {
  if (!wasAway(session)) return false;
  const now = session.serverNow();
  if (!session.watching) away(session, (now - session.at) / 1000);
  session.at = now;
  tellTime(session.root, now);
  return true;
}

/** A line of the log, and which city's. */
export interface MissedLine extends Readonly<LogEntry> {
  readonly realm: boolean;
}

/** The same moment may be lived through here and on the server, each with its own clock: seconds between the two lines. */
const SAME_LINE_S = (STALE_TICKS * TICK_MS) / 1000;

/**
 * Notes what both logs say now; the answer gives what has been written since. A log that is full has lost its oldest lines,
 * and another record of the city may still have them. `untold` stands there, and nobody has heard of it.
 */
export function readLogs(root: City, untold: readonly MissedLine[] = []): () => MissedLine[] {
  const cities = (): City[] => (root.realm ? [root, root.realm] : [root]);
  const news = new Set(untold.map(lineText));
  const told = (line: LogEntry): [string, number][] => (news.has(lineText(line)) ? [] : [[lineText(line), line.t]]);
  const known = cities().map(({ log }) => new Map(log.flatMap(told)));
  const oldest = cities().map(({ log }) => log[0]?.t ?? Number.NEGATIVE_INFINITY);
  const isNew = (i: number, line: LogEntry): boolean =>
    line.t >= (oldest[i] ?? Number.NEGATIVE_INFINITY) &&
    line.t > (known[i]?.get(lineText(line)) ?? Number.NEGATIVE_INFINITY) + SAME_LINE_S;
  return () =>
    cities().flatMap((city, i) =>
      city.log.filter((line) => isNew(i, line)).map((line) => ({ ...line, realm: city !== root })),
    );
}

/** What a page that has slept makes of the time by itself. The server may know better. */
export interface Night {
  readonly report: OfflineReport;
  readonly lines: readonly MissedLine[];
}

function away(session: GameSession, seconds: number): void {
  const since = readLogs(session.root);
  setEffects(false);
  const report = creditAbsence(session.root, seconds);
  setEffects(true);
  const { night } = session;
  session.night = {
    report: night ? joinReports(night.report, report) : report,
    lines: [...(night?.lines ?? []), ...since()],
  };
  if (session.live) tellNight(session);
  renewTrial(session);
  soon(session, 0);
}

/** The lord hears of it once, when he is there and the server has taken the city as it stands. */
export function tellNight(session: GameSession): void {
  if (session.hiddenAt) return;
  const { night } = session;
  session.night = null;
  if (!night) return;
  if (isWorthTelling(night.report)) {
    session.offRep = night.report;
    session.onOffline(night.report);
  }
  session.onMissed(night.lines);
}

export const isWorthTelling = ({ seconds }: OfflineReport): boolean => seconds >= REPORT_MIN_S;

/**
 * Gives a city what an absence has earned it, once. `before` tells of an earlier part of the same absence: the inn counts
 * both as one, and the lord reads of all of it at once.
 */
export function creditAbsence(root: City, seconds: number, before: OfflineReport | null = null): OfflineReport {
  const known = before?.seconds ?? 0;
  const gone = before?.away ?? 0;
  // Noted once, before the absence is a long one: when he comes back he compares with what he saw last.
  if (gone < LONG_ABSENCE && gone + seconds >= LONG_ABSENCE) {
    for (const city of citiesOf(root)) {
      noteDare(city);
      noteScouts(city);
    }
  }
  const due = before ? (before.due ?? {}) : visitsDue(root);
  keepAppointments(root, due, gone + seconds);
  const credit = offlineBudget(root, seconds + gone);
  const takeBack = discountQuestProgress(root);
  const payTask = redoAway(root);
  const report = catchUp(root, Math.max(0, credit.total - known), seconds, credit.capped, credit);
  takeBack();
  payTask();
  const whole = { ...(before ? joinReports(before, report) : report), due };
  longAbsence(root, whole, gone);
  while (checkTutorialQuest(root));
  checkAchievements(root);
  countTreasuries(root, whole);
  if (isWorthTelling(whole)) offlineReportDaily(root, whole);
  return whole;
}

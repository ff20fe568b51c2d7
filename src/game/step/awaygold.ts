import { t } from '../../core/i18n';
import { citiesOf } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City, DailyRecord } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import {
  DAILY_FLAGS,
  dailyDone,
  dailyRecord,
  dayLeft,
  doubleOffer,
  endPackWait,
  markDone,
  openGains,
  reportGains,
} from '../goals/daily';
import { keepReport, withUnread } from '../news/desk';
import { missionsOpen } from '../town/opened';

/** Once a day the gold of the time away is paid twice, and later again for a task done soon after coming home. */

const REDO_TIME = 1800;
const REDO_ABSENCE = 1800;
const REDOS_A_DAY = 2;

type Redo = NonNullable<DailyRecord['redo']>;

function payGains(root: City, [home, realm]: readonly [home: number, realm: number]): number {
  const abroad = root.realm ? realm : 0;
  root.treasury += home;
  if (root.realm) root.realm.treasury += abroad;
  // The card that offers it may still lie open when he leaves again: the next report neither tells nor offers it once more.
  if (root.desk) keepReport(root.desk);
  const gold = home + abroad;
  pushLog(root, line('daily.log.doubled', { gold: Math.round(gold) }), 'good');
  return gold;
}

export function doubleOffline(root: City, report: OfflineReport | null): number | string {
  if (!doubleOffer(root, report)) return t('daily.err.doubled');
  const gains = openGains(root, report);
  markDone(root, DAILY_FLAGS.double);
  dailyRecord(root).gain = [0, 0];
  return payGains(root, gains);
}

/** Missions that a team sent by the lord has won, and daily quests claimed. */
const tasksDone = (root: City): number =>
  (root.missions.lordDone ?? 0) + (root.realm?.missions.lordDone ?? 0) + (root.daily?.qn ?? 0);

function taskPossible(root: City): boolean {
  const board = missionsOpen(root) || (root.realm !== undefined && missionsOpen(root.realm));
  return board || (root.daily?.quests?.some(({ got }) => !got) ?? false);
}

/** A team that the lord has sent for the offer can still be home in time. */
function taskUnderWay(root: City): boolean {
  const left = (redoOffer(root)?.until ?? Number.NEGATIVE_INFINITY) - root.time;
  return citiesOf(root).some(({ missions, time }) =>
    missions.list.some(({ lord, out, end = time }) => lord && out && end - time <= left),
  );
}

/** The offer, while nobody is at the task that it asks for. */
export const redoWaits = (root: City): Redo | undefined =>
  redoEarned(root) || taskUnderWay(root) ? undefined : redoOffer(root);

/** Asked before an absence: what it gives pays the offer afterwards, if its task was done in time. */
export function redoAway(root: City): () => void {
  const redo = redoOffer(root);
  const inTime = redoEarned(root) || taskUnderWay(root);
  return () => {
    if (redo && inTime && tasksDone(root) > redo.n0) payRedo(root, redo);
  };
}

const inFull = ([home, realm]: readonly [home: number, realm: number]): Redo['g'] => [
  Math.round(home),
  Math.round(realm),
];

/** The offer is for the very gold that can be doubled tomorrow. */
const isGain = ({ gain }: DailyRecord, { g }: Redo): boolean =>
  gain?.every((gold, i) => Math.round(gold) === g[i]) ?? false;

/** Takes note of an absence that has just been summed up. */
export function offlineReportDaily(root: City, report: OfflineReport): void {
  const daily = dailyRecord(root);
  const { redo } = daily;
  // What he hasn't read yet he reads together with this, and all of it is on offer.
  const whole = withUnread(root.desk, report, root.time);
  const gains = reportGains(whole);
  const holdsRedo = whole.seconds > report.seconds && redo !== undefined && isGain(daily, redo);
  endPackWait(root, report.away);
  // A short absence takes no offer of a night from him.
  const open = openGains(root, null);
  daily.gain = open[0] + open[1] > gains[0] + gains[1] ? [...open] : gains;
  // Nor the one to pay it once more, as long as that stands.
  if (taskUnderWay(root) || (report.away < REDO_ABSENCE && redoOffer(root))) {
    if (holdsRedo) daily.redo = { ...redo, g: inFull(gains) };
    return;
  }
  delete daily.redo;
  if (!dailyDone(root, DAILY_FLAGS.double) || (daily.rn ?? 0) >= REDOS_A_DAY) return;
  if (report.away < REDO_ABSENCE || !taskPossible(root)) return;
  const g = inFull(gains);
  if (redoGold({ g }) >= 1) {
    daily.redo = { g, n0: tasksDone(root), until: root.time + Math.min(REDO_TIME, dayLeft(root)) };
  }
}

export const redoGold = ({ g }: Pick<Redo, 'g'>): number => g[0] + g[1];

/** The offer to pay the time away once more, while it stands. */
export function redoOffer(root: City): Redo | undefined {
  const redo = root.daily?.redo;
  return redo && root.time <= redo.until && dailyDone(root, DAILY_FLAGS.double) ? redo : undefined;
}

/** The task that the offer asks for is done. */
export function redoEarned(root: City): boolean {
  const redo = redoOffer(root);
  return redo !== undefined && tasksDone(root) > redo.n0;
}

function payRedo(root: City, redo: Redo): number {
  const daily = dailyRecord(root);
  delete daily.redo;
  daily.rn = (daily.rn ?? 0) + 1;
  // The same gold can't be doubled tomorrow as well; that of a later absence can.
  if (isGain(daily, redo)) daily.gain = [0, 0];
  return payGains(root, redo.g);
}

export function claimRedo(root: City): number | string {
  const daily = dailyRecord(root);
  const { redo, rn = 0 } = daily;
  if (!redo || rn >= REDOS_A_DAY) return t('daily.err.noRedo');
  if (root.time > redo.until) {
    delete daily.redo;
    return t('daily.err.redoLate');
  }
  if (tasksDone(root) <= redo.n0) return t('daily.err.redoTask');
  return payRedo(root, redo);
}

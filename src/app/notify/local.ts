import { dayKey } from '../../core/calendar';
import { t } from '../../core/i18n';
import { readSetting, writeSetting } from '../../settings/store';
import { runningBuild } from '../hud/updatebar';
import { fitSchedule } from './fit';
import { appPlugin, checkPermission, hand, inTurn, LOCAL_CHANNEL, localPlugin, openChannel, takeBack } from './plugin';
import { notifyPrefs } from './prefs';
import { LICH_REMINDER, REMINDER_IDS, reminders } from './reminders';
import { categoryOf, LICH_NOTE, type NotifyState, notificationCandidates } from './schedule';

/** Leaves notes on the phone whenever the game goes out of sight, and takes them back when it returns. */

const STORE = 'vd_ntfs';
const NEWS = 'vd_ntfnews';

interface Planned {
  readonly id: number;
  readonly at: number;
}

function planned(): Planned[] {
  try {
    const stored: unknown = JSON.parse(readSetting(STORE) ?? '[]');
    return Array.isArray(stored)
      ? stored.filter((one) => typeof one?.id === 'number' && typeof one.at === 'number')
      : [];
  } catch {
    return [];
  }
}

/** The player hasn't been told yet that this build is out. */
function newsDue(): boolean {
  const told = readSetting(NEWS);
  if (told === null) writeSetting(NEWS, runningBuild());
  return told !== null && told !== runningBuild();
}

const delivered = (now: number): Planned[] => planned().filter(({ at }) => at <= now && dayKey(at) === dayKey(now));

async function leaveNotes(getState: () => NotifyState | null): Promise<void> {
  await takeBack(REMINDER_IDS);
  const prefs = notifyPrefs();
  if (!prefs.on || (await checkPermission()) !== 'granted') return;
  const now = Date.now();
  const news = newsDue();
  const state = getState();
  const own = reminders().filter(({ at }) => at > now);
  const spent = delivered(now);
  const times = spent.map(({ at }) => at);
  const appointments = own.map((one) => ({ ...one, cat: 'appt' }));
  // Whoever has asked to be called before the Lich comes needn't be told of him twice.
  const called = own.some(({ id }) => id === LICH_REMINDER);
  const wanted = state
    ? notificationCandidates({ ...state, news }, now).filter(({ id }) => !called || id !== LICH_NOTE)
    : [];
  const notes = fitSchedule(wanted, prefs, now, times, appointments);
  writeSetting(STORE, JSON.stringify([...spent, ...notes.map(({ id, at }) => ({ id, at }))]));
  if (news && state) writeSetting(NEWS, runningBuild());
  await hand([...notes, ...own]);
}

/** What lies ahead is of no use while the player plays; what was delivered today still counts. */
async function comeBack(): Promise<void> {
  const now = Date.now();
  await takeBack(planned().flatMap(({ id, at }) => (at > now ? [id] : [])));
  writeSetting(STORE, JSON.stringify(delivered(now)));
  await checkPermission();
}

export function setupLocalNotifications(
  getState: () => NotifyState | null,
  onTap: (go: string, category: string) => void,
): void {
  const plugin = localPlugin;
  if (!plugin) return;
  void inTurn(async () => {
    await openChannel(plugin, {
      id: LOCAL_CHANNEL,
      name: t('notify.channel'),
      description: t('notify.channelDesc'),
      importance: 3,
    });
    plugin.addListener('localNotificationActionPerformed', ({ notification }) => {
      const go = notification?.extra?.go;
      onTap(typeof go === 'string' ? go : '', categoryOf(notification?.id ?? -1));
    });
    await comeBack();
  });

  let away = false;
  const turn = (hidden: boolean): void => {
    if (away === hidden) return;
    away = hidden;
    void inTurn(() => (hidden ? leaveNotes(getState) : comeBack()));
  };
  appPlugin?.addListener('pause', () => turn(true));
  appPlugin?.addListener('resume', () => turn(false));
  document.addEventListener('visibilitychange', () => turn(document.hidden));
}

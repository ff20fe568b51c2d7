import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { WORLD_BOSSES } from '../../core/tables/worldboss';
import type { City } from '../../core/types/city';
import { lichComes, nextLichWindow } from '../../game/defence/lich';
import { turtleScheduled } from '../../game/hunt/turtle';
import { serverClock } from '../../net/serverclock';
import { readSetting, writeSetting } from '../../settings/store';
import { REMIND_MINUTES, worldBossDue } from '../../windows/dialogs/events';
import type { NotifySettings } from '../../windows/uitypes';
import { askPermission, canNotify, hand, inTurn, type PhoneNote, permission, takeBack } from './plugin';
import { notifyPrefs } from './prefs';

/** Reminders that the player sets himself, for the world boss, the Crystal Turtle and the night of the Black Lich. */

type ReminderKind = 'wb' | 'turtle' | 'lich';

interface Appointment extends PhoneNote {
  readonly key: ReminderKind;
}

const STORE = 'vd_remind';
const IDS: Readonly<Record<ReminderKind, number>> = { wb: 1001, turtle: 1002, lich: 1003 };
export const REMINDER_IDS = Object.values(IDS);
export const LICH_REMINDER = IDS.lich;
export const isReminder = (kind: string): kind is ReminderKind => Object.hasOwn(IDS, kind);

const LEAD = REMIND_MINUTES * MINUTE_MS;
const LEAST = 4 * MINUTE_MS;
const DRIFT = 20_000;

function load(): Appointment[] {
  try {
    const stored: unknown = JSON.parse(readSetting(STORE) ?? '[]');
    if (!Array.isArray(stored)) return [];
    return stored.filter(
      (one) => isReminder(one?.key) && typeof one.at === 'number' && one.id === IDS[one.key as ReminderKind],
    );
  } catch {
    return [];
  }
}

let list = load();
let busy = false;

export const reminders = (): readonly Appointment[] => list;
/** What panels may know of all this. */
export function notifySettings(): NotifySettings {
  const { on, off } = notifyPrefs();
  const set = list.map(({ key }) => key);
  return { can: canNotify(), granted: permission() === 'granted', on, off: [...off], reminders: set };
}
const hasReminder = (kind: ReminderKind): boolean => list.some(({ key }) => key === kind);

function keep(next: Appointment[]): void {
  list = next;
  writeSetting(STORE, JSON.stringify(next));
}

/** Device time at which the thing itself happens; none while it can't be told. */
function dueAt(city: City, kind: ReminderKind): number | null {
  if (kind === 'wb') {
    const { active, timer } = city.worldBoss;
    return worldBossDue(city) && !active ? Date.now() + timer * 1000 : null;
  }
  if (kind === 'lich') {
    if (!lichComes(city)) return null;
    const now = serverClock();
    const { from, to } = nextLichWindow(now);
    // Whoever follows this week's call is called again next week.
    const next = from > now ? from : nextLichWindow(to).from;
    return next - now + Date.now();
  }
  return turtleScheduled(city) ? Date.now() + (city.turtle?.timer ?? 0) * 1000 : null;
}

function textsOf(city: City, kind: ReminderKind): { title: string; body: string } {
  const min = REMIND_MINUTES;
  if (kind === 'turtle') {
    return { title: t('notify.remind.turtleTitle'), body: t('notify.remind.turtleBody', { min }) };
  }
  if (kind === 'lich') return { title: t('notify.remind.lichTitle'), body: t('notify.remind.lichBody', { min }) };
  const boss = WORLD_BOSSES[city.worldBoss.kind % WORLD_BOSSES.length];
  const { icon = '🐉', short = '' } = boss ?? {};
  return { title: t('notify.remind.wbTitle', { icon }), body: t('notify.remind.wbBody', { boss: short, min }) };
}

async function remove(kind: ReminderKind): Promise<void> {
  keep(list.filter(({ key }) => key !== kind));
  await inTurn(() => takeBack([IDS[kind]]));
}

async function schedule(city: City, kind: ReminderKind, at: number): Promise<boolean> {
  if (!canNotify() || at <= Date.now()) return false;
  const appointment: Appointment = { key: kind, id: IDS[kind], at, ...textsOf(city, kind) };
  keep([...list.filter(({ key }) => key !== kind), appointment]);
  if (!notifyPrefs().on || permission() !== 'granted') return false;
  const done = await inTurn(async () => {
    await hand([appointment]);
    return true;
  });
  return done === true;
}

const clock = (ms: number): string =>
  new Date(ms).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });

/** Sets a reminder, or takes it back. */
export async function toggleReminder(city: City, kind: ReminderKind): Promise<{ ok: boolean; msg: string }> {
  const no = (key: string) => ({ ok: false, msg: t(key) });
  if (hasReminder(kind)) {
    await remove(kind);
    return { ok: true, msg: t(kind === 'lich' ? 'notify.remind.weekOff' : 'notify.remind.off') };
  }
  if (!notifyPrefs().on) return no('notify.remind.disabled');
  const first = dueAt(city, kind);
  if (first === null) return no('notify.remind.none');
  if (first - Date.now() < LEAST) return no('notify.remind.soon');
  if ((await askPermission()) !== 'granted') return no('notify.set.denied');
  // The question may have stood open for a while.
  const at = (dueAt(city, kind) ?? first) - LEAD;
  if (!(await schedule(city, kind, at))) return no('notify.remind.fail');
  const msg =
    kind === 'lich' ? t('notify.remind.weekOn', { min: REMIND_MINUTES }) : t('notify.remind.set', { time: clock(at) });
  return { ok: true, msg };
}

/** Brings one reminder in line with the city's timer; null when nothing has to change. */
function adjust(city: City, { key, at }: Appointment): Promise<unknown> | null {
  const due = dueAt(city, key);
  if (due === null) return remove(key);
  if (due - Date.now() <= LEAD) return at > due ? remove(key) : null;
  return Math.abs(due - LEAD - at) > DRIFT ? schedule(city, key, due - LEAD) : null;
}

/** Once a second, one change at a time. */
export function keepReminders(city: City): void {
  if (busy || document.hidden) return;
  for (const appointment of list) {
    const work = adjust(city, appointment);
    if (!work) continue;
    busy = true;
    void work.finally(() => {
      busy = false;
    });
    return;
  }
}

import { t } from '../../core/i18n';
import { call } from '../../net/api';
import { credentials } from '../../net/credentials';
import { readFlag, writeFlag } from '../../settings/store';
import { checkPermission, inTurn, onPermission, openChannel, PUSH_CHANNEL, permission, pushPlugin } from './plugin';
import { notifyPrefs, onNotifyPrefs } from './prefs';

/** Tells the server where this device can be called: raids, rallies and letters come while the game is closed. */

const REGISTERED = 'vd_push';
const TAP_FIELDS = ['go', 'cat', 'rally', 'uid', 'name'] as const;
export type PushTap = Partial<Record<(typeof TAP_FIELDS)[number], string>>;

/** The server has taken this device: only then does it send anything. */
export const isRegistered = (): boolean => readFlag(REGISTERED, false);

const push = { ready: false, token: '', asked: false, sent: '' };

/** A registration that could not be withdrawn stays known, so that the next try does it. */
async function withdraw(): Promise<void> {
  if (!push.sent && !isRegistered()) return;
  if (credentials.token && (await call('pushToken', { off: true })).err) return;
  // The phone forgets its token: the next registration asks for a new one.
  Object.assign(push, { token: '', asked: false, sent: '' });
  writeFlag(REGISTERED, false);
  await pushPlugin?.unregister?.();
}

async function register(): Promise<void> {
  if (!push.token) {
    if (push.asked) return;
    push.asked = true;
    await pushPlugin?.register();
    return;
  }
  const { poff, qs, qe } = notifyPrefs();
  const body = { token: push.token, prefs: { off: poff, qs, qe, tz: -new Date().getTimezoneOffset() } };
  const text = JSON.stringify(body);
  if (text === push.sent || !(await call('pushToken', body)).ok) return;
  push.sent = text;
  writeFlag(REGISTERED, true);
}

async function syncPushRegistration(): Promise<void> {
  if (!push.ready) return;
  const on = notifyPrefs().on && Boolean(credentials.token);
  if (on && permission() === 'prompt') return;
  await (on && permission() === 'granted' ? register() : withdraw());
}

const sync = (): void => void inTurn(syncPushRegistration);

function tapOf(event: { notification?: { data?: Record<string, unknown> } }): PushTap {
  const data = event.notification?.data ?? {};
  return Object.fromEntries(TAP_FIELDS.flatMap((name) => (typeof data[name] === 'string' ? [[name, data[name]]] : [])));
}

export function setupPush(onTap: (tap: PushTap) => void): void {
  const plugin = pushPlugin;
  if (!plugin || push.ready) return;
  void inTurn(async () => {
    await openChannel(plugin, {
      id: PUSH_CHANNEL,
      name: t('notify.push.channel'),
      description: t('notify.push.channelDesc'),
      importance: 4,
    });
    plugin.addListener('registration', ({ value }: { value: string }) => {
      push.token = value;
      sync();
    });
    plugin.addListener('registrationError', () => {
      push.asked = false;
    });
    plugin.addListener('pushNotificationActionPerformed', (event: Parameters<typeof tapOf>[0]) => onTap(tapOf(event)));
    await checkPermission();
    push.ready = true;
    onNotifyPrefs(sync);
    onPermission(sync);
    await syncPushRegistration();
  });
}

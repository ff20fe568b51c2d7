import { nativeBuild } from '../../settings/power';

/** What the phone app lays into the page for notes on the lock screen. Browsers have none of it. */

type Permission = 'granted' | 'denied' | 'prompt';

export interface PhoneNote {
  readonly id: number;
  readonly at: number;
  readonly title: string;
  readonly body: string;
  readonly go?: string;
}

interface Channel {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly importance: number;
  readonly visibility: number;
}

interface Channels {
  createChannel?(channel: Channel): Promise<unknown>;
}

interface LocalPlugin extends Channels {
  checkPermissions(): Promise<{ display: string }>;
  requestPermissions(): Promise<{ display: string }>;
  schedule(notes: { notifications: readonly unknown[] }): Promise<unknown>;
  cancel(notes: { notifications: readonly { id: number }[] }): Promise<unknown>;
  addListener(
    event: 'localNotificationActionPerformed',
    listener: (tap: { notification?: { id?: number; extra?: { go?: unknown } } }) => void,
  ): unknown;
}

interface PushPlugin extends Channels {
  register(): Promise<unknown>;
  unregister?(): Promise<unknown>;
  addListener(event: string, listener: (event: never) => void): unknown;
}

interface AppPlugin {
  addListener(event: 'pause' | 'resume', listener: () => void): unknown;
}

interface ShellPage {
  appShell?: {
    plugins?: { LocalNotifications?: LocalPlugin; PushNotifications?: PushPlugin; App?: AppPlugin };
  };
}

const plugins = nativeBuild ? (globalThis as ShellPage).appShell?.plugins : undefined;
export const localPlugin = plugins?.LocalNotifications;
export const pushPlugin = plugins?.PushNotifications;
export const appPlugin = plugins?.App;

export const canNotify = (): boolean => localPlugin !== undefined;
export const canPush = (): boolean => pushPlugin !== undefined;

export const LOCAL_CHANNEL = 'city';
export const PUSH_CHANNEL = 'war';

/** Only Android sorts notes into channels: other phones refuse to open one, and call all the same. */
export async function openChannel(plugin: Channels, channel: Omit<Channel, 'visibility'>): Promise<void> {
  await plugin.createChannel?.({ ...channel, visibility: 1 }).catch(() => {});
}

let known: Permission = 'prompt';
export const permission = (): Permission => known;

const listeners = new Set<() => void>();
/** The player has allowed notes or forbidden them, here or in the phone's own settings. */
export function onPermission(listener: () => void): void {
  listeners.add(listener);
}

const read = ({ display }: { display: string }): Permission => {
  const before = known;
  known = display === 'granted' || display === 'denied' ? display : 'prompt';
  if (known !== before) for (const listener of listeners) listener();
  return known;
};

/** The work of the plug-ins, one piece after the other; a piece that fails doesn't hold up the next. */
let queue: Promise<unknown> = Promise.resolve();
export function inTurn<T>(work: () => Promise<T>): Promise<T | undefined> {
  const done = queue.then(work).catch(() => undefined);
  queue = done;
  return done;
}

export async function checkPermission(): Promise<Permission> {
  return localPlugin ? read(await localPlugin.checkPermissions()) : 'denied';
}

export async function askPermission(): Promise<Permission> {
  if (!localPlugin) return 'denied';
  const now = await inTurn(async () => read(await localPlugin.requestPermissions()));
  return now ?? known;
}

export async function hand(notes: readonly PhoneNote[]): Promise<void> {
  if (!localPlugin || !notes.length) return;
  await localPlugin.schedule({
    notifications: notes.map(({ id, at, title, body, go }) => ({
      id,
      title,
      body,
      channelId: LOCAL_CHANNEL,
      schedule: { at: new Date(at), allowWhileIdle: true },
      extra: { go: go ?? '' },
    })),
  });
}

export async function takeBack(ids: readonly number[]): Promise<void> {
  if (ids.length) await localPlugin?.cancel({ notifications: ids.map((id) => ({ id })) });
}

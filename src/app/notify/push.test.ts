import { expect, test, vi } from 'vitest';

/** A phone that gives a new token with each registration, as those do that have withdrawn the last one. */
const phone = vi.hoisted(() => {
  const hears = new Map<string, (event: never) => void>();
  const state = { display: 'prompt', tokens: 0 };
  const permission = async () => ({ display: state.display });
  const PushNotifications = {
    // iPhones have no channels, and their plug-in says so.
    createChannel: () => Promise.reject(new Error('not implemented')),
    addListener: (event: string, hear: (event: never) => void) => void hears.set(event, hear),
    register: async () => hears.get('registration')?.({ value: `token ${++state.tokens}` } as never),
    unregister: async () => {},
  };
  const LocalNotifications = { checkPermissions: permission, requestPermissions: permission };
  Object.assign(globalThis, { appShell: { plugins: { PushNotifications, LocalNotifications } } });
  return state;
});
const sent = vi.hoisted((): unknown[] => []);
vi.mock('../../net/api', () => ({
  call: async (_name: string, { token, off }: { token?: string; off?: boolean }) => {
    sent.push(off ? 'off' : token);
    return { ok: true };
  },
}));
vi.mock('../../net/credentials', () => ({ credentials: { token: 'lord' } }));

import { askPermission, inTurn } from './plugin';
import { changePrefs } from './prefs';
import { setupPush } from './push';

test('a lord is called from the moment on in which he allows it, and again after he has switched it off and on', async () => {
  setupPush(() => {});
  await inTurn(async () => {});
  expect(sent).toEqual([]);
  phone.display = 'granted';
  await askPermission();
  await vi.waitFor(() => expect(sent).toEqual(['token 1']));
  changePrefs({ on: false });
  await vi.waitFor(() => expect(sent).toEqual(['token 1', 'off']));
  changePrefs({ on: true });
  await vi.waitFor(() => expect(sent).toEqual(['token 1', 'off', 'token 2']));
});

import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Shell } from '../context';
import type { GameUi } from '../gameui';

vi.hoisted(() => {
  const granted = async () => ({ display: 'granted' });
  const LocalNotifications = { requestPermissions: granted, schedule: async () => {}, cancel: async () => {} };
  vi.stubGlobal('appShell', { plugins: { LocalNotifications } });
  vi.stubGlobal('document', { hidden: false, addEventListener() {}, querySelector: () => null });
});
vi.mock('./local', () => ({ setupLocalNotifications() {} }));
vi.mock('./push', () => ({ setupPush() {} }));

import { startTimers } from '../timers';
import { inTurn } from './plugin';
import { reminders, toggleReminder } from './reminders';

test('a reminder follows the clock of the city, but not while that has yet to catch up', async () => {
  vi.useFakeTimers();
  const root = newCity(7);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  while (root.heroes.length < 5) root.heroes.push(newHero(root, 20, 'warrior', 'normal'));
  root.worldBoss.timer = 30 * 60;
  const ui = {} as GameUi;
  const session = { inStep: true };
  startTimers({ ui, root, session, watchId: null } as unknown as Shell);
  const start = Date.now();
  const minutes = async (): Promise<number[]> => {
    ui.onReminders?.(root);
    await inTurn(async () => {});
    return reminders().map(({ at }) => (at - start) / MINUTE_MS);
  };
  await toggleReminder(root, 'wb');
  expect(await minutes()).toEqual([28]);
  vi.setSystemTime(start + 20 * MINUTE_MS);
  session.inStep = false;
  expect(await minutes()).toEqual([28]);
  root.worldBoss.timer = 5 * 60;
  session.inStep = true;
  expect(await minutes()).toEqual([23]);
  vi.useRealTimers();
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newHero } from '../core/state/hero';
import { newCity } from '../core/state/newcity';
import { callLich } from '../game/defence/lich';
import { worldBossTick } from '../game/defence/worldbosstick';
import type { Shell } from './context';
import type { GameUi } from './gameui';
import { cityNotes } from './hud/notes';
import { RaidTale } from './hud/raidtale';
import { nextFlag, type Scene, type Situation, Voice } from './hud/voice';
import { startTimers } from './timers';

vi.mock('./notify/local', () => ({ setupLocalNotifications() {} }));
vi.mock('./notify/push', () => ({ setupPush() {} }));
vi.mock('./deeplinks', () => ({ routeDeepLink() {} }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { addEventListener() {} });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('of the Black Lich a slip tells, and no flag beside it', () => {
  const root = newCity(7);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  while (root.heroes.length < 5) root.heroes.push(newHero(root, 20, 'warrior', 'normal'));
  const voice = new Voice();
  const told: string[] = [];
  const ui = { s: root, home: root, voice, autoQ: [], tale: new RaidTale(), news: (text: string) => told.push(text) };
  const friday = new Date(2026, 0, 2, 21).getTime();
  const session = {
    serverNow: () => friday,
    exec: (_: number, __: string, { day }: { day: string }) => callLich(root, day),
  };
  startTimers({ ui, root, session, shownCity: root, watchId: null } as unknown as Shell);
  vi.advanceTimersByTime(5000);
  worldBossTick(root, 0.05);
  const notes: Situation[] = [];
  cityNotes({ ...ui, serverNow: () => friday } as unknown as GameUi, notes);
  expect(notes).toHaveLength(1);
  expect([told.length, nextFlag(voice, notes, { now: performance.now() } as Scene)]).toEqual([1, null]);
});

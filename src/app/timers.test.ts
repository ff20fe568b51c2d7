import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS, WEEK_MS } from '../core/spans';
import { newHero } from '../core/state/hero';
import { newCity } from '../core/state/newcity';
import type { Told } from '../core/types/news';
import { callLich, LICH_HEROES } from '../game/defence/lich';
import { worldBossTick } from '../game/defence/worldbosstick';
import { clearDesk, newDesk, noteHeard, putDown } from '../game/news/desk';
import { spokenNews } from '../game/news/spokennews';
import { nextFlag, type Scene, Turns } from '../game/news/turns';
import type { Shell } from './context';
import type { GameUi } from './gameui';
import { Dangers } from './hud/dangers';
import { EventCard } from './hud/eventcard';
import { cityNotes } from './hud/notes';
import { RaidTale } from './hud/raidtale';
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

test('of the Black Lich his flag tells each Friday, and no slip beside it', () => {
  const root = newCity(7);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  root.heroes = Array.from({ length: LICH_HEROES }, () => newHero(root, 20, 'warrior', 'normal'));
  const turns = new Turns();
  const desk = newDesk();
  const ui = {
    s: root,
    home: root,
    dangers: new Dangers(),
    eventCard: new EventCard(),
    view: {},
    keepAttacks: new Map(),
    watching: null,
    windows: {},
    turns,
    desk,
    tale: new RaidTale(),
    serverNow: () => friday,
    tell: (news: Told) => putDown(desk, spokenNews(news), now),
  };
  const friday = new Date(2026, 0, 2, 21).getTime();
  let now = friday;
  const session = {
    inStep: false,
    serverNow: () => now,
    exec: (_: number, __: string, { day }: { day: string }) => callLich(root, day),
  };
  startTimers({ ui, root, session, shownCity: root, watchId: null } as unknown as Shell);
  const { heroes } = root;
  // He doesn't come while nobody looks, into a time that is over, or to a newcomer's handful of heroes.
  for (const [hidden, inStep, n] of [
    [true, true],
    [false, false],
    [false, true, 6],
    [false, true],
  ] as const) {
    expect(root.worldBoss.lich).toBeUndefined();
    root.heroes = heroes.slice(0, n);
    Object.assign(document, { hidden });
    Object.assign(session, { inStep });
    vi.advanceTimersByTime(5000);
  }
  worldBossTick(root, 0.05);
  const notes = cityNotes(ui as unknown as GameUi);
  expect(notes.map(({ k }) => k)).toEqual([desk.list[0]?.k]);
  expect(nextFlag(turns, desk, notes, { now: performance.now(), place: 'city' } as Scene)?.k).toBe(notes[0]?.k);
  // Whoever was in a room all the time isn't sent to an empty altar.
  const [{ k: first = '' } = {}] = desk.list;
  clearDesk(desk, friday + HOUR_MS);
  expect(desk.list).toEqual([]);
  noteHeard(desk, first, friday);
  Object.assign(root.worldBoss.lich ?? {}, { st: 3 });
  now += WEEK_MS;
  vi.advanceTimersByTime(5000);
  expect(desk.list).toHaveLength(1);
});

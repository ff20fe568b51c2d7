import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { memoryStorage } from '../../settings/memorystorage';
import { hadOn } from '../../settings/pastimes';
import { today } from '../../windows/advice/rooms';
import { agendaNow, NowBoard, notePressed } from './agenda';

const notePassed = vi.hoisted(() => vi.fn());
vi.mock('../../settings/passedsteps', async (real) => ({ ...(await real<object>()), notePassed }));

test('while raiders take gold and lose it again, the gold button changes once, and back only after a while', () => {
  const clock = vi.spyOn(performance, 'now');
  const city = newCity(5);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'market');
  const board = new NowBoard();
  const firstAt = (seconds: number, gold: number): string | undefined => {
    clock.mockReturnValue(1000 * seconds);
    city.treasury = gold;
    return agendaNow({ now: board, s: city, dirty: true } as never).steps[0]?.key;
  };
  const [rich, poor] = [1000, 130];
  const shown = [firstAt(0, rich), firstAt(40, poor), firstAt(50, rich), firstAt(60, poor), firstAt(71, rich)];
  expect(shown).toEqual(['build:market', 'build:inn', 'build:inn', 'build:inn', 'build:market']);
  // A new goal has the word at once.
  firstAt(101, poor);
  city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'blacksmith');
  expect(firstAt(105, rich)).toBe('build:blacksmith');
});

test('what has stood on the gold button only under a window, or while he was in a room, hasn’t been passed over', () => {
  const clock = vi.spyOn(performance, 'now');
  const passed = (overlaid: boolean, gap: number): boolean => {
    const city = newCity(6);
    city.tutorial = TUTORIAL_QUESTS.findIndex(({ id }) => id === 'market');
    city.treasury = 1000;
    const now = new NowBoard();
    notePassed.mockClear();
    for (let ms = 0; ms <= 60_000; ms += gap) {
      clock.mockReturnValue(ms);
      agendaNow({ now, s: city, overlaid } as never);
    }
    return notePassed.mock.calls.length > 0;
  };
  expect([passed(false, 500), passed(true, 500), passed(false, 30_000)]).toEqual([true, false, false]);
});

test.each([
  ['a giant at whom he looks hasn’t', 'focusWB', false],
  ['a new look that he leaves has', 'cosm', true],
])('%s been passed over', (_what, act, noted) => {
  const city = newCity(6);
  const agenda = { steps: [{ key: 'step', way: { act, v: '' } }] };
  notePassed.mockClear();
  agendaNow({ now: Object.assign(new NowBoard(), { city, agenda, seen: 30_000 }), s: city, dirty: true } as never);
  expect(notePassed.mock.calls.length > 0).toBe(noted);
});

test('a pastime that he has left standing, or pressed, gives way to the next one until tomorrow', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const city = newCity(6);
  const steps = ['tour', 'match'].map((what) => ({ key: `pastime:${what}`, way: { act: what, v: '' } }));
  const now = Object.assign(new NowBoard(), { city, agenda: { steps }, seen: 30_000 });
  notePassed.mockClear();
  notePressed({ now, s: city } as never, 'match', '');
  agendaNow({ now, s: city, dirty: true } as never);
  expect([hadOn(today(city)), hadOn('tomorrow')]).toEqual([['pastime:match', 'pastime:tour'], []]);
  expect(notePassed).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
});

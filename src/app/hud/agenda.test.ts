import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { agendaNow, NowBoard } from './agenda';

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

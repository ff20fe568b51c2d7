import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { startNewAge } from '../../game/town/newage';
import type { Shell } from '../context';
import { keepOldCity, newAgeResult } from './newage';

vi.mock('../../city/portrait', () => ({ portrait: () => 'data:old' }));

test('a New Age is told once, with the old city, its legends and its points, however late its page comes', () => {
  const store = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, value: string) => store.set(key, value),
  });
  const root = newCity(5);
  root.realm = newCity(6, 1);
  const space = root.realm.plots[5];
  if (space) Object.assign(space, { type: 'spacetech', level: 3 });
  const ece = Object.assign(newHero(root, 90), { name: 'Ece Kaya' });
  root.heroes.push(ece);
  const shell = { root, shownCity: root, ui: {} } as unknown as Shell;
  expect(newAgeResult(shell)).toBeNull();

  keepOldCity(shell);
  expect(startNewAge(root, true)).toBeNull();
  root.time += 500;
  const told = newAgeResult(shell);
  const points = root.ageHist?.at(-1)?.pts;
  expect(told).toMatchObject({ title: 'Age 2 has begun', gains: [{ text: `+${points} Age points` }] });
  expect(told?.picture).toContain('data:old');
  expect(told?.rows).toEqual([[expect.stringContaining('Ece Kaya'), 'Now a legend']]);
  expect(newAgeResult(shell)).toBeNull();
  vi.unstubAllGlobals();
});

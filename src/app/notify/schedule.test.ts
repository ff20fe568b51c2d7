import { expect, test } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { notificationCandidates } from './schedule';

test('events of the world are announced when they come, however wrong the clock of the phone is', () => {
  const root = newCity(7);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  while (root.heroes.length < 5) root.heroes.push(newHero(root, 20, 'warrior', 'normal'));
  const friday = new Date(2026, 0, 2, 15).getTime();
  const state = { root, war: null, hill: null, serverNow: () => friday, hunt: 0, rnight: 0, keep: 0, race: null };
  for (const fast of [0, 3 * HOUR_MS, -3 * HOUR_MS]) {
    const notes = notificationCandidates(state, friday + fast);
    const lich = notes.find(({ title }) => title.includes('Lich'));
    expect(lich?.at).toBe(friday + fast + 5 * HOUR_MS - 5 * MINUTE_MS);
  }
});

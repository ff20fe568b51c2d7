import { expect, test, vi } from 'vitest';
import { dayKey } from '../../core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { LICH_HEROES } from '../../game/defence/lich';
import { dispatchCommand } from '../../game/orders/commands';
import { notificationCandidates } from './schedule';

test('events of the world are announced when they come, however wrong the clock of the phone is', () => {
  const root = newCity(7);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  root.heroes = Array.from({ length: LICH_HEROES }, () => newHero(root, 20, 'warrior', 'normal'));
  const friday = new Date(2026, 0, 2, 15).getTime();
  const state = { root, war: null, hill: null, serverNow: () => friday, hunt: 0, rnight: 0, keep: 0, race: null };
  for (const fast of [0, 3 * HOUR_MS, -3 * HOUR_MS]) {
    const notes = notificationCandidates(state, friday + fast);
    const lich = notes.find(({ title }) => title.includes('Lich'));
    expect(lich?.at).toBe(friday + fast + 5 * HOUR_MS - 5 * MINUTE_MS);
  }
});

test.each([
  ['Europe/Istanbul', '00:00'],
  ['Europe/Berlin', '22:00'],
  ['America/Los_Angeles', '13:00'],
])('in %s the day of the game ends at %s', (zone, at) => {
  vi.stubEnv('TZ', zone);
  const root = newCity(7);
  // A Friday, at noon in the game's own time.
  const noon = Date.UTC(2026, 0, 2, 9);
  for (const time of [noon - DAY_MS, noon]) {
    dispatchCommand(root, 0, '_day', [dayKey(time), false]);
    dispatchCommand(root, 0, 'dLogin', []);
  }
  const state = { root, war: null, hill: null, serverNow: () => noon, hunt: 0, rnight: 0, keep: 0, race: null };
  const notes = notificationCandidates(state, noon);
  for (const cat of ['quest', 'streak']) expect(notes.find((note) => note.cat === cat)?.body).toContain(` ${at}`);
  vi.unstubAllEnvs();
});

import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, expect, test, vi } from 'vitest';
import { loadAllTexts } from '../../../src/core/language';
import { newCity } from '../../../src/core/state/newcity';
import type { City } from '../../../src/core/types/city';
import { openRules } from './rules';

const rules = openRules();
afterAll(() => rules.stop());
const state = new Uint8Array(gzipSync(JSON.stringify(newCity(1))));
const look = { job: 'look', state, question: { about: 'stock' } } as const;

test('a save is read although lords go on asking about cities', async () => {
  const done: string[] = [];
  const saved = rules.askLater('en', () => {
    done.push('save');
    return look;
  });
  // The rules are still loading when the save has waited for longer than any question.
  await new Promise((later) => setTimeout(later, 1100));
  const asked = Array.from({ length: 20 }, () => rules.ask('en', look).then(() => done.push('look')));
  await Promise.all([saved, ...asked]);
  expect(done[0]).toBe('save');
});

test("a further thread that can't start takes no work from the one that does it", async () => {
  await rules.ask('en', look);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubEnv('VANDRITH_THREADS', '/nowhere');
  const asked = Array.from({ length: 2000 }, () => rules.ask('en', look));
  expect((await Promise.all(asked)).every(({ gold }) => gold > 0)).toBe(true);
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test('a city is told in the language of its lord', async () => {
  const frame = { k: 0 };
  const wake = { job: 'wake', state: null, at: 0, now: 0, ep: 0, off: null, commands: [], events: [], frame } as const;
  for (const lang of ['en', 'tr'] as const) {
    const { state: founded } = await rules.ask(lang, wake);
    const { log } = JSON.parse(gunzipSync(founded).toString()) as City;
    expect(log[0]?.msg).toBe((await loadAllTexts(lang))['game.state.founded']);
  }
});

import { gzipSync } from 'node:zlib';
import { afterAll, expect, test } from 'vitest';
import { newCity } from '../../../src/core/state/newcity';
import { openRules } from './rules';

const rules = openRules();
afterAll(() => rules.stop());

test('a save is read although lords go on asking about cities', async () => {
  const state = new Uint8Array(gzipSync(JSON.stringify(newCity(1))));
  const done: string[] = [];
  const look = { job: 'look', state, question: { about: 'stock' } } as const;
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

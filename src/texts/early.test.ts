import { readdirSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { beforeAll, expect, test, vi } from 'vitest';
import { CITY } from './en/citytexts';

/** What tables ask for while they load, and what they get. */
const asked = vi.hoisted(() => new Map<string, unknown>());

vi.mock('../core/i18n', async (original) => {
  const real = await original<typeof import('../core/i18n')>();
  const noted =
    <A extends unknown[], R>(read: (key: string, ...args: A) => R) =>
    (key: string, ...args: A): R => {
      const text = read(key, ...args);
      asked.set(key, text);
      return text;
    };
  return { ...real, t: noted(real.t), tList: noted(real.tList), hasText: noted(real.hasText) };
});

const SRC = resolve(import.meta.dirname, '..');

beforeAll(async () => {
  const files = ['core', 'game']
    .flatMap((folder) =>
      readdirSync(join(SRC, folder), { recursive: true, encoding: 'utf8' }).map((f) => join(folder, f)),
    )
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'));
  // One after the other: of two that are loading, one may be answered with what the other has so far.
  for (const file of files) await import(join(SRC, file));
});

test('what tables read while the city loads stands in citytexts.ts, not in latetexts.ts', () => {
  expect(asked.has('data.bld.inn.name')).toBe(true);
  expect([...asked.keys()].filter((key) => !(key in CITY))).toEqual([]);
});

test('tables fill all places of their texts', () => {
  // Alternatives to choose from are filled when one is chosen.
  expect([...asked].filter(([, text]) => typeof text === 'string' && /\{\w+\}/.test(text))).toEqual([]);
});

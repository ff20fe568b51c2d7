import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { LATER_WINDOWS } from '../windows/laterwindows';
import { Ui } from '../windows/ui';
import { addWindows } from '../windows/windows';
import { wireSkyMap } from './doors/skymap';
import { wireWorldMap } from './doors/worldmap';
import { TABLES } from './router';
import { addOnlineWindows } from './windows';

const SRC = resolve(import.meta.dirname, '..');

/** Stands in for the page and the session while windows are built: whatever is asked of it is there and does nothing. */
const anything: never = new Proxy(() => {}, {
  get: (_, key) => (key === Symbol.toPrimitive ? () => '' : anything),
  apply: () => anything,
  construct: () => anything,
}) as never;

class PlainUi extends Ui {
  toast(): void {}
  act(): void {}
  select(): void {}
  noteEvents(): void {}
}

/** Every button that the page answers, by the name of its action. */
function answered(): Set<string> {
  for (const name of ['document', 'location', 'matchMedia', 'addEventListener']) vi.stubGlobal(name, anything);
  const ui = new PlainUi(anything, anything, anything);
  addWindows(ui, LATER_WINDOWS);
  const shell = new Proxy({ ui, watchId: null }, { get: (own, key) => Reflect.get(own, key) ?? anything }) as never;
  Object.assign(ui, { hold: anything });
  addOnlineWindows(shell);
  wireSkyMap(shell, wireWorldMap(shell));
  return new Set([...ui.actions.keys(), ...TABLES.flatMap((table) => Object.keys(table))]);
}
afterAll(() => vi.unstubAllGlobals());

const files = (folder: string): string[] =>
  readdirSync(join(SRC, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .map((file) => join(folder, file));

/** A function that makes buttons is given the name of the action first. */
const MAKER = /(\w+)(?: = )?\(\s*act: string/g;
const NAMED = /(?:data-act="|\bact: '|\bui\.act\(\s*')(\w+)["']/g;

const named = (text: string, pattern: RegExp): string[] => [...text.matchAll(pattern)].map(([, name = '']) => name);

/** The advisor's bubble answers its own buttons. */
const OWN = /^app\/tutor/;

test('every button does something', () => {
  const known = answered();
  const code = ['app', 'windows']
    .flatMap(files)
    .filter((file) => !OWN.test(file))
    .map((file) => ({ file, text: readFileSync(join(SRC, file), 'utf8') }));
  const makers = [...new Set(code.flatMap(({ text }) => named(text, MAKER)))];
  const dead = code.flatMap(({ file, text }) => {
    const own = makers.filter((name) =>
      new RegExp(`\\b${name}(?: = )?\\(\\s*act: |import [^;]*\\b${name}\\b`).test(text),
    );
    const made = new RegExp(`(?<![.\\w])(?:${own.join('|') || '-'})\\(\\s*'(\\w+)'`, 'g');
    return [...named(text, NAMED), ...named(text, made)]
      .filter((name) => !known.has(name))
      .map((name) => `${file}: ${name}`);
  });
  expect(dead).toEqual([]);
});

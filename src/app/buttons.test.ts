import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { join } from 'node:path/posix';
import { afterAll, expect, test, vi } from 'vitest';
import { NEEDS_VALUE, PLAIN } from '../modes/worldmap/actions';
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
  atPeace(): boolean {
    return true;
  }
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
    .map((file) => join(folder, file.replaceAll('\\', '/')));

const named = (text: string, pattern: RegExp): string[] => [...text.matchAll(pattern)].map(([, name = '']) => name);

/** Buttons whose press nobody hears, with their files. A function that makes buttons is given the action as `given`. */
function dead(folders: readonly string[], written: RegExp, given: string, known: ReadonlySet<string>): string[] {
  const code = folders
    .flatMap(files)
    .filter((file) => !OWN.test(file))
    .map((file) => ({ file, text: readFileSync(join(SRC, file), 'utf8') }));
  // What a maker is given before the action, such as its window, is no text.
  const before = String.raw`(?:\w+: [^,()]+,\s*)`;
  const makers = code.flatMap(({ text }) =>
    [...text.matchAll(new RegExp(`(\\w+)(?: = )?\\(\\s*(${before}*)${given}: string`, 'g'))].map(
      ([, name = '', others = '']) => `${name} ${others.split(',').length - 1}`,
    ),
  );
  return code.flatMap(({ file, text }) => {
    const made = [...new Set(makers)].flatMap((maker) => {
      const [name, n] = maker.split(' ');
      const own = new RegExp(`\\b${name}(?: = )?\\(\\s*${before}{${n}}${given}: |import [^;]*\\b${name}\\b`);
      const calls = new RegExp(`(?<![.\\w])${name}\\(\\s*(?:[\\w.]+,\\s*){${n}}'(\\w+)'`, 'g');
      return own.test(text) ? named(text, calls) : [];
    });
    return [...named(text, written), ...made].filter((name) => !known.has(name)).map((name) => `${file}: ${name}`);
  });
}

/** The advisor's bubble answers its own buttons. */
const OWN = /^app\/tutor/;

test('every button does something', () => {
  const silent = dead(['app', 'windows'], /(?:data-act="|\bact: '|\bui\.act\(\s*')(\w+)["']/g, 'act', answered());
  expect(silent, 'no window of windows.ts or laterwindows.ts has these, nor a table in app/actions').toEqual([]);
});

/** Buttons of the frame that both maps share, and of a question on its card. */
const FRAME = ['in', 'out', 'close', 'no'];

test.each([
  ['world map', 'modes/worldmap', Object.keys({ ...NEEDS_VALUE, ...PLAIN })],
  [
    'map of the Sky Isles',
    'modes/skymap',
    named(readFileSync(join(SRC, 'modes/skymap/window.ts'), 'utf8'), /action === '(\w+)'/g),
  ],
])('every button of the %s does something', (_, folder, answers) => {
  expect(dead([folder, 'modes/mapkit'], /data-w="(\w+)"/g, '(?:act|action)', new Set([...FRAME, ...answers]))).toEqual(
    [],
  );
});

/** What every window answers by its frame. */
const WINDOW = ['close', 'cxDesc'];
/** Names that code compares an action with, or that lead to a deed in a table. */
const HEARD = /\b(?:action === |name === |case )'(\w+)'|(?<=^ +|[{,] )(?:async )?(\w+)(?=: |\(.*\) \{$|,$| \})/gm;

test.each([
  ['the alliance and its chat', 'windows/alliance', 'y', ['acts', 'chat']],
  ['the battles of the lords', 'windows/pvp', 'y', ['panel', 'shop', '../keep/actions']],
  ['the rankings', 'windows/ranks', '(?:r|rc|m)', ['rankings', 'race']],
  ['friends and the Hero Market', 'windows/social', '(?:f|x)', ['friends', 'market']],
  ['the gem shop', 'windows/gems', 'gs', ['window']],
  ['the murals', 'windows/murals', 'm', ['actions']],
  ['the siege of a court', 'modes/court', '(?:a|k)', ['acts', 'input', 'designer/actions']],
])('every button of %s does something', (_, folder, at, answering) => {
  const answers = answering.flatMap((file) =>
    [...readFileSync(join(SRC, folder, `${file}.ts`), 'utf8').matchAll(HEARD)].map(
      ([, one, other]) => one ?? other ?? '',
    ),
  );
  const written = new RegExp(`data-${at}="(\\w+)`, 'g');
  expect(dead([folder], written, 'action', new Set([...WINDOW, ...answers]))).toEqual([]);
});

/** Where a button is made that has these words: its tag, or the call that writes it. */
function makerAt(text: string, at: number): string {
  const starts = [...text.slice(0, at).matchAll(/<button|\b\w*(?:[bB]utton|[bB]tn)\(/g)];
  const from = starts.at(-1)?.index ?? at;
  const ends = text.startsWith('<', from) ? text.indexOf('</button>', from) : text.indexOf(';', from);
  // There the sign is no button's.
  return ends < at ? '' : text.slice(from, ends);
}

/** These close the window itself, or belong to the chat and to what lies over the city. */
const LEAVES =
  'closeModal close leftClose menu accNo no pickClose dmClear pickReport unpin deselect hallCardX chatClose'.split(' ');
/** "Cancel" takes a thing back there or drops a draft, a cross lets go of somebody, and "Back" turns a leaf. */
const DEEDS = 'guide cancelBuild tokWCancel buy pick ageStop kcancel edit'.split(' ');

test('whatever leads one step back inside a window says so: Back and Escape press it', () => {
  const words = texts(['texts/en']).flatMap((text) => named(text, /'([\w.]+)': '(?:←[^']*|Cancel|Back)'/g));
  const unmarked = ['windows', 'modes/worldmap', 'modes/mapkit'].flatMap(files).flatMap((file) => {
    const text = readFileSync(join(SRC, file), 'utf8');
    return [...text.matchAll(/✕|\bt\('([\w.]+)'\)/g)]
      .filter(([, key]) => key === undefined || words.includes(key))
      .map(({ index }) => makerAt(text, index))
      .filter((made) => made && !/data-back|back: true/.test(made))
      .filter((made) => {
        const [, one, other] = /\bdata-(?!v\b)\w+="(\w+)"|'(\w+)'/.exec(made) ?? [];
        return ![...LEAVES, ...DEEDS].includes(one ?? other ?? '');
      })
      .map((made) => `${file}: ${made}`);
  });
  expect(unmarked).toEqual([]);
});

test('every door is set up by the page: those of rooms in enter.ts, those of windows in windows.ts', () => {
  const used = files('app').flatMap((file) =>
    named(readFileSync(join(SRC, file), 'utf8'), /import (?!type)[^;]*'(\.[^']+)'/g).map((from) =>
      join(file, '..', from),
    ),
  );
  expect(files('app/doors').filter((door) => !used.includes(door.replace('.ts', '')))).toEqual([]);
});

const texts = (folders: readonly string[]): string[] =>
  folders.flatMap(files).map((file) => readFileSync(join(SRC, file), 'utf8'));
/** What is declared at the top of a file, and the members of its classes. */
const pieces = (text: string): string[] =>
  text.split(/\n(?=\w)/).flatMap((part) => (/^(?:export )?class /.test(part) ? part.split(/\n {2}(?=[#\w])/) : part));

/** Who asks a city or the server to keep to the price that was read, and the buttons that say it. */
const PRICED: Readonly<Record<string, readonly (readonly [folder: string, action: string])[]>> = {
  _allyPay: [
    ['windows/alliance', "'found'"],
    ['windows/alliance', 'action, n'],
  ],
  _chestPay: [['windows/alliance', 'action, n']],
  _pvpPay: [
    ['windows/pvp', "'declare'"],
    ['windows/pvp', "'hill'"],
  ],
  _scoutPay: [['modes/worldmap', "'scout'"]],
  _shield: [
    ['modes/worldmap', "'shield'"],
    ['app/hud', "'shieldUp'"],
  ],
  'court/search.ts': [['modes/court', "'find'"]],
  'keep/life.ts': [['windows/keep', "'kupg'"]],
  'social/market.ts': [['windows/social', "'bid'"]],
};

/** Whether each call that makes such a button has its price, but for those that can't be pressed yet. */
function saysPrice(folder: string, action: string): boolean {
  const makes = new RegExp(`(?:(?<![.\\w])\\w+\\((?:[\\w.]+, |'\\w+', )*|\\bact: )${action},[^;]*;`, 'g');
  const made = texts([folder])
    .flatMap(pieces)
    .flatMap((piece) => [...piece.matchAll(makes)].map(([call]) => [call, piece] as const))
    .filter(([call]) => !/\bdis: t\(/.test(call));
  const look = / look = .*\bcost\b/;
  return (
    made.length > 0 &&
    made.every(([call, piece]) => /\bcost\b/.test(call) || (/\blook\b/.test(call) && look.test(piece)))
  );
}

test('a price that the server agrees on stands on its button as `cost`', () => {
  const server = resolve(SRC, '../server/game');
  const agreeing = readdirSync(server, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.ts$/.test(file) && / agreed\(/.test(readFileSync(join(server, file), 'utf8')))
    .map((file) => file.replaceAll('\\', '/'));
  const paying = texts(['game/orders']).flatMap((text) => named(text, /^ {2}(_\w+): asked\(\s*\{[^}]*\bread\b/gm));
  expect([...agreeing, ...paying].sort()).toEqual(Object.keys(PRICED).sort());
  const bare = Object.values(PRICED).flatMap((buttons) => buttons.filter((one) => !saysPrice(...one)));
  expect(bare).toEqual([]);
});

/*
 * Checks that the tables of both languages agree with each other and with the code that asks for
 * texts. Some tests compare the tables alone; others read the sources as plain text and find keys
 * by pattern, so a call written in another form goes unchecked. One test imports the modules of
 * core and game and walks through their exports. Offenders are gathered in lists that must be
 * empty, so a failure names the keys to look at.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { isEnding } from '../core/endings';
import { COSMETICS } from '../core/tables/cosmetics';
import { CHAT_ROWS } from '../core/tables/tellers';
import { CITY as city } from './en/citytexts';
import { EN as en } from './en/index';
import { ready as readyEn } from './en/ready';
import { EN as first } from './en/start';
import { TR as tr } from './tr/index';
import { ready as readyTr } from './tr/ready';

const SRC = resolve(import.meta.dirname, '..');
/** What a text may hold besides words; everything else is built by the screen that shows it. */
const MARKUP = /^<(\/?(b|i|em|small|kbd|br)|(b|small) (class="\w+"|style="color:\{color\}"))>$/;

/**
 * Sorting lets the two languages put their values in a different order. Repeats stay in the list,
 * so a value used twice in one language must be used twice in the other.
 */
const all = (text: string, pattern: RegExp): string[] => (text.match(pattern) ?? []).sort();
/** What both languages must have in common: values to fill in, alternatives to choose from, pairs of talk. */
const shape = (text: string): string =>
  JSON.stringify([all(text, /\{\w+\}/g), text.split('|').length, text.split('>>').length]);

test.each([
  ['texts', en, tr],
  ['texts that are ready', readyEn, readyTr],
])('both languages hold the same %s with the same values to fill in', (_, english, turkish) => {
  // Gives the keys of the first table that the second lacks; calling it both ways round finds gaps
  // on either side.
  const missing = (there: object, here: object): string[] => Object.keys(there).filter((key) => !(key in here));
  expect({ en: missing(turkish, english), tr: missing(english, turkish) }, 'texts that a language lacks').toEqual({
    en: [],
    tr: [],
  });
  expect(Object.keys(english).filter((key) => shape(english[key] ?? '') !== shape(turkish[key] ?? ''))).toEqual([]);
});

test('no sentence is the same in both languages', () => {
  // Counts runs of two or more letters outside the places for values, so '🤝 You joined {name}!'
  // has two words. Equal texts count as forgotten from three words on; a short label like 'Normal'
  // may be the same in both.
  const words = (text = ''): number => all(text.replace(/\{[^}]*\}/g, ''), /\p{L}{2,}/gu).length;
  const same = Object.keys(en).filter((key) => en[key] === tr[key] && words(en[key]) > 2);
  expect(same, 'forgotten in English').toEqual([]);
});

test.each(Object.entries({ en, tr }))('%s: no alternative is empty, and markup is plain', (_, table) => {
  // A text without '|' is its own single alternative, so a wholly empty text fails here too.
  const empty = Object.entries(table).filter(([, text]) => text.split('|').some((part) => !part.trim()));
  expect(empty).toEqual([]);
  const marked = Object.entries(table).filter(([, text]) =>
    all(text, /<\/?[a-z][^>]*>/gi).some((tag) => !MARKUP.test(tag)),
  );
  expect(marked).toEqual([]);
});

test('a Turkish ending after a value is one that can be fitted to it', () => {
  const endings = Object.entries(tr).flatMap(([key, text]) =>
    [...text.matchAll(/(%?)\{\w+\}(?:<\/b>)?['’](\p{L}+)/gu)].map(([whole, percent, ending = '']) => ({
      place: `${key}: ${whole}`,
      ending,
      // Its share, or what something is done to? After a percent sign it can only be the share.
      unclear: !percent && /^[ıiuü]$/.test(ending),
    })),
  );
  // A lone ı, i, u or ü fails whatever isEnding says, unless a percent sign stands before the
  // value; then isEnding alone decides.
  const wrong = endings.filter(({ ending, unclear }) => unclear || !isEnding(ending));
  expect(
    wrong.map(({ place }) => place),
    "{n}'si, {n}'yi, {n}'ye, {n}'de, {n}'den, {n}'nin …",
  ).toEqual([]);
});

/** Figures that stand in a text itself. One of a thing is often said in words, and 3D is 3B in Turkish. */
const figures = (text: string): string =>
  all(text.replace(/\{[^}]*\}/g, ''), /\d+(?:[.,:]\d+)*(?![\dDB])/g)
    .map((figure) => figure.replace(/[.,]/g, ''))
    .filter((figure) => figure !== '1')
    .join(' ');

test('both languages tell the same figures', () => {
  // Points and commas are dropped before comparing, so 1,000 and 1.000 both become 1000. The
  // figures are sorted as well, so their order in the sentence is free.
  const differ = Object.keys(en).filter((key) => figures(en[key] ?? '') !== figures(tr[key] ?? ''));
  expect(differ.map((key) => `${key}: ${en[key]} | ${tr[key]}`)).toEqual([]);
});

/** Asks for a text, or keeps it for the city's log or the lord's news. */
const ASKS = String.raw`\b(?:t|said|line)\(\s*'([^']+\.[^']+)'`;

/** Every file of the game that isn't a test. */
const sources = (folder = ''): { file: string; code: string }[] =>
  readdirSync(join(SRC, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .map((file) => ({ file, code: readFileSync(join(SRC, folder, file), 'utf8') }));

test('no text stands in two files', () => {
  // Relies on the layout of the tables: two spaces, then the quoted key and a colon. The tables
  // are spread into one object, where a second entry for a key would silently replace the first.
  const keys = sources('texts/en').flatMap(({ code }) => all(code, /^ {2}'[^']+'(?=:)/gm));
  expect(keys.filter((key, i) => keys.indexOf(key) !== i)).toEqual([]);
});

test('whoever asks for a text by its name fills all its places', () => {
  const empty: string[] = [];
  // Only calls with a literal key and either no values or a plain object literal are matched. A
  // key that isn't in the table has no places to fill and passes here; the last test of the file
  // looks for those.
  for (const { file, code } of sources()) {
    for (const [, key = '', given = ''] of code.matchAll(
      new RegExp(`${ASKS}(?:,\\s*\\{([^{}]*)\\})?\\s*,?\\s*\\)`, 'g'),
    )) {
      // The names inside a spread can't be read from the code, so such a call is skipped.
      if (given.includes('...')) continue;
      // Takes the names only: 'n: count, time' gives n and time.
      const values = given.split(',').map((value) => value.split(':')[0]?.trim());
      for (const [, name = ''] of (en[key] ?? '').matchAll(/\{(\w+)\}/g))
        if (!values.includes(name)) empty.push(`${file}: ${key} {${name}}`);
    }
  }
  expect(empty).toEqual([]);
});

/** Texts that are ready, and look like what some key put together from parts may mean: none of their parts ever comes. */
const LOOKALIKES = [
  ...['age.toast.started', 'bag.store', 'live.ui.hint', 'mural.err.watching', 'ui.msub.upkeep', 'world.site.log'],
  ...['daily.ui.blessChip', 'daily.ui.finished', 'daily.ui.tempoSpeed', 'net.account', 'net.sp', 'net.spDesc'],
  // The advisor names buildings only.
  ...Object.keys(readyEn).filter((key) => /^game\.advisor\.(hall|zone|wild|sky|project)/.test(key)),
];
const PART = /\$\{[^}`]*\}/;

test('no page lacks a text whose key is put together from parts, such as that of a battle’s flag', () => {
  // Finds template strings that begin with a literal area and a dot and hold at least one
  // filled-in part.
  const inParts = new RegExp(`\`([a-z]\\w*\\.(?:[\\w.]|${PART.source})*${PART.source}[\\w.]*)\``, 'g');
  const asked = sources().flatMap(({ code }) =>
    [...code.matchAll(inParts)].map(([, key = '']) => {
      // A choice between quoted words is narrowed to them: ${won ? 'win' : 'lose'} gives lose|win.
      // Any other part gives an empty string and later stands for one word without dots.
      const parts = (key.match(new RegExp(PART, 'g')) ?? []).map((part) => all(part, /(?<=[?:] ')\w+(?=')/g).join('|'));
      const between = key.split(PART).map((text) => text.replaceAll('.', '\\.'));
      // Joins the literal pieces with the parts between them. The reduce starts at i = 1, so
      // parts[i - 1] is the part just before the piece: `a.${won ? 'win' : 'lose'}.text` becomes
      // ^a\.(?:lose|win)\.text$.
      return new RegExp(`^${between.reduce((before, text, i) => `${before}(?:${parts[i - 1] || '\\w+'})${text}`)}$`);
    }),
  );
  // If the pattern found nothing, the check below would pass without having tested anything.
  expect(asked.length).toBeGreaterThan(0);
  const missing = Object.keys(readyEn).filter((key) => !LOOKALIKES.includes(key) && asked.some((one) => one.test(key)));
  expect(missing, 'texts to move from ready.ts to where a page loads them').toEqual([]);
});

/** Strings like this are asked for as texts; a text that is missing is its key. */
const KEY = /^[a-z]\w*(\.\w+)+$/;

test('every row of a table has its texts, such as the name of a monster', async () => {
  // Ids of cosmetics have the form of a key too, so they count as known.
  const known = new Set([...Object.keys({ ...en, ...readyEn }), ...COSMETICS.map(({ id }) => id)]);
  // A dotted string counts as a key only if its first word begins some existing key; other dotted
  // strings are left alone.
  const areas = new Set(Object.keys(en).map((key) => key.split('.')[0]));
  // Keeps the walk from going round for ever in objects that refer to each other, and from
  // visiting shared ones twice.
  const seen = new Set<unknown>();
  const missing = (value: unknown): string[] => {
    if (typeof value === 'string')
      return KEY.test(value) && areas.has(value.split('.')[0]) && !known.has(value) ? [value] : [];
    if (!value || typeof value !== 'object' || seen.has(value)) return [];
    seen.add(value);
    return Object.values(value).flatMap(missing);
  };
  const tables = sources().filter(({ file }) => /^(core|game)\//.test(file));
  const modules = await Promise.all(tables.map(({ file }) => import(join(SRC, file))));
  expect([...new Set(modules.flatMap(missing))]).toEqual([]);
});

/** The Paragon Market has a text for each of its effects, and the Realm Road is told in words of its own. */
const OWN_WAY = ['data.bld.epic', 'rira.road'];

test('whoever has a name has all other texts that most of its kin have', () => {
  // For 'a.b.c.desc' the row is 'a.b.c' and the kind is 'a.b.*.desc'. Rows are kin when their
  // names are of the same kind, here 'a.b.*.name'.
  const rowOf = (key: string): string => key.replace(/\.\w+$/, '');
  const kindOf = (key: string): string => key.replace(/\w+(?=\.\w+$)/, '*');
  const texts = Object.keys(en).filter((key) => `${rowOf(key)}.name` in en && !OWN_WAY.includes(rowOf(key)));
  const missing = [...new Set(texts.map(kindOf))].flatMap((kind) => {
    const rows = texts.filter((key) => key.endsWith('.name') && rowOf(kindOf(key)) === rowOf(kind)).map(rowOf);
    const lacking = rows.map((row) => kind.replace(rowOf(kind), row)).filter((key) => !(key in en));
    // A text is expected only when more than half of the kin have it: if 4 of 10 rows lack it,
    // those 4 are reported; if 5 lack it, it counts as optional.
    return 2 * lacking.length < rows.length ? lacking : [];
  });
  expect(missing).toEqual([]);
});

test("every line of the chat that the server says has its text, such as 'ally.sys.left'", () => {
  const server = resolve(SRC, '../server');
  const lines = readdirSync(server, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .flatMap((file) => all(readFileSync(join(server, file), 'utf8'), /(?<=')\w+\.sys\.[\w.]+(?=')/g));
  // Guards against a moved folder or changed quoting, which would leave nothing to check.
  expect(lines.length).toBeGreaterThan(0);
  expect([...new Set(lines)].filter((key) => !(key in en))).toEqual([]);
});

test('every line of the chat has its row in core/tables/tellers.ts, where a lord hears of it besides', () => {
  const lines = Object.keys(en).filter((key) => key.includes('.sys.'));
  // The sorted lists must be equal, so a row without a text fails just as a text without a row
  // does.
  expect(Object.keys(CHAT_ROWS).sort()).toEqual(lines.sort());
});

test.each([
  ['the code', 'index.ts', '', en],
  // They are shown before the other texts are there.
  ['the start screen', 'start.ts', 'app/start/', first],
  ['a table or formula', 'citytexts.ts', 'core/', city],
  ['a rule', 'citytexts.ts', 'game/', city],
])('every text that %s asks for by its name comes with %s', (_, __, folder, table) => {
  // Each case pairs a folder with the table that its code may rely on. Only the start of a call is
  // matched, so calls with any kind of values count here.
  const missing: string[] = [];
  for (const { file, code } of sources(folder)) {
    if (file.startsWith('texts')) continue;
    for (const [, key = ''] of code.matchAll(new RegExp(ASKS, 'g')))
      if (!(key in table)) missing.push(`${file}: ${key}`);
  }
  expect(missing).toEqual([]);
});

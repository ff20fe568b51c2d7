import { expect, test, vi } from 'vitest';
import { type Answer, answerTo, readHello } from './hello';
import type { Link } from './links';
import type { Town } from './towns';

/** His laptop comes to play, and his phone is the page that has played last. */

const writer = { page: 'phone', came: 1 } as Link;
const off = { ep: 10, ev: 3, at: 100, brought: 0, player: 'phone', open: false, left: 0, writer: null };
/** The phone has lost its line, and he may be playing on there. */
const lost = { ...off, open: true, left: Date.now() };
const hidden = { ...off, writer };
const seen = { ...hidden, open: true };
/** He has gone back to the phone while the laptop waited for it. */
const back = { ...seen, writer: { ...writer, came: Number.POSITIVE_INFINITY } };

const answer = (town: object, says: object, twin = false): Answer =>
  answerTo(town as Town, { ...readHello({ t: 'hello', pg: 'laptop', ...says }), twin });

const starts = { live: false };
const same = { live: true, ep: 10, ev: 3 };
const older = { ...same, ep: 9 };
const kept = 200;

// biome-ignore format: one case a line
test.each<[string, object, ...Answer[]]>([
  // and the phone is:                                             off           lost          hidden        seen          back
  ['starts',                      starts,                          'stored',     'stored',     'replace',    'replace',    'elsewhere'],
  ['starts out of sight',         { ...starts, lord: 'gone' },     'stored',     'elsewhere',  'replace',    'elsewhere',  'elsewhere'],
  ['starts with this city',       { ...same, kept },               'bring',      'bring',      'replace',    'replace',    'elsewhere'],
  ['starts with it out of sight', { ...same, kept, lord: 'gone' }, 'bring',      'bring',      'replace',    'elsewhere',  'elsewhere'],
  ['starts with an older one',    { ...older, kept },              'stored',     'stored',     'replace',    'replace',    'elsewhere'],
  ['has this city',               same,                            'live',       'live',       'live',       'live',       'live'],
  ['has an older one',            older,                           'stored',     'stored',     'replace',    'elsewhere',  'elsewhere'],
  ['has one, and he is back',     { ...older, lord: 'back' },      'stored',     'stored',     'replace',    'replace',    'elsewhere'],
  ['has one out of sight',        { ...older, lord: 'gone' },      'elsewhere',  'elsewhere',  'elsewhere',  'elsewhere',  'elsewhere'],
])('what a page gets that %s', (_, says, ...answers) => {
  expect([off, lost, hidden, seen, back].map((town) => answer(town, says))).toEqual(answers);
});

// biome-ignore format: one case a line
test.each<[string, object, object, Answer]>([
  ['its device has kept, and the server has it already',       off,                          { ...same, kept: 100 },     'stored'],
  ['has had orders which this server never gave',              off,                          { ...same, ev: 4 },         'stored'],
  ['another page plays a copy of, and hasn’t saved yet',       { ...off, brought: 9 },       older,                      'bring'],
  ['it was the last to play, though the server had it since',  { ...off, player: 'laptop' }, { ...older, lord: 'gone' }, 'stored'],
])('what a page gets whose city %s', (_, town, says, gets) => expect(answer(town, says)).toBe(gets));

test('its own old line keeps no page out; another page does that has gone on under its name', () => {
  const town = { ...seen, writer: { ...writer, page: 'laptop' } };
  expect([answer(town, older), answer(town, older, true)]).toEqual(['test', 'elsewhere']);
});

test('a page that he has touched before he took up his phone leaves the city there', () => {
  const phone = { ...seen, writer: { ...writer, came: readHello({ t: 'hello', ago: 10_000 }).at } };
  const touched = [5000, 30_000].map((ago) => answer(phone, { ...older, lord: 'back', ago }));
  expect(touched).toEqual(['replace', 'elsewhere']);
});

test('a page that has only found its line again doesn’t keep him from the one that he came to before the server started', () => {
  vi.spyOn(performance, 'now').mockReturnValueOnce(5000);
  const laptop = { ...seen, writer: { ...writer, came: 0 } };
  expect(answer(laptop, { ...older, lord: 'back', ago: 30_000 })).toBe('replace');
});

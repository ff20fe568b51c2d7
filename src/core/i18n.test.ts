/*
 * Pins how numbers, placeholders, articles and counts come out in English. The language is fixed
 * when i18n loads and falls to Turkish without a page or a setting, so English must be set before
 * the import. An unknown key comes back as its own text, which lets most cases hand their template
 * straight to t.
 */
import { expect, test } from 'vitest';
import { capital, fmtNum, hoursInWords, inWords, t, timesInWords } from './i18n';
import { HOUR_MS } from './spans';

// The unit is chosen before rounding, so 999,950 stays in thousands and rounds up to 1000K.
test.each([
  [1500, '1,500'],
  [25_000, '25K'],
  [-12_500, '-12.5K'],
  [999_950, '1000K'],
  [1_230_000, '1.23M'],
  [9_999_999, '10M'],
  [12_340_000_000, '12.3B'],
])('%d is written %s', (value, text) => {
  expect(fmtNum(value)).toBe(text);
});

// An empty object inherits toString, yet the placeholder must stay.
test('texts are filled from own values only', () => {
  expect(t('no.such.key {n}, {m}', { n: 12_345, m: 1100 })).toBe('no.such.key 12.3K, 1,100');
  expect(t('constructor {toString}', {})).toBe('constructor {toString}');
});

// 18 takes "an", but 180 doesn't: no digit may follow the 11 or 18.
test('an article fits what follows it', () => {
  const said = ['Ember Talisman', 'Rare sword', 8, 18, 180].map((thing) => t('a {thing}', { thing }));
  expect(said).toEqual(['an Ember Talisman', 'a Rare sword', 'an 8', 'an 18', 'a 180']);
});

// The whole value is compared with 1, so 21 takes the form for several, as 0 does.
test('one of a kind is no crowd', () => {
  const text = '{p} {p#player has#players have} <b>{h}</b> new {h#hero#heroes} · {name} rests';
  expect(t(text, { p: 1, h: '1', name: '1' })).toBe('1 player has <b>1</b> new hero · 1 rests');
  expect(t('skin.ui.worn', { n: 1 })).toBe('1 hero wears it');
  expect(t('sim.log.raidXp', { n: 1, pct: 3 })).toBe('The 1 defending hero gained 3% of a level in XP.');
  expect(t(text, { p: 21, h: 0, name: 'Ada' })).toBe('21 players have <b>0</b> new heroes · Ada rests');
});

test.each([
  ['1', 'Defeat 1 enemy'],
  [3, 'Defeat 3 enemies'],
  ['1,200', 'Defeat 1,200 enemies'],
])('both forms of what is counted stand in the text: %s', (n, text) => {
  expect(t('Defeat {n} {n#enemy#enemies}', { n })).toBe(text);
});

// A count without a word of its own stays a figure. The capital skips the opening quote, and the
// dot after 6 starts no sentence.
test('small counts are words, and a sentence that begins with one has its capital', () => {
  expect([3, 30, 1.5].map(inWords)).toEqual(['three', '30', '1.5']);
  expect([2, 3].map(timesInWords)).toEqual(['twice', 'three times']);
  expect([1, 8].map((hours) => hoursInWords(hours * HOUR_MS))).toEqual(['an hour', 'eight hours']);
  const text = '“{n} {n#hero wakes#heroes wake} up. {n} {n#hero sleeps#heroes sleep} until 6. may';
  expect(capital(t(text, { n: inWords(1) }))).toBe('“One hero wakes up. One hero sleeps until 6. may');
});

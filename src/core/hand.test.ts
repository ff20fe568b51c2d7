/*
 * Checks that a text written for the finger reads right for finger and mouse in both languages.
 */
import { expect, test } from 'vitest';
import { tapOrClick } from './hand';

// Only whole words change: "tapestry" fails the word boundary, and "dokunma" stays because a
// letter follows the stem, while "dokunup" becomes "tıkla" plus "yıp".
test.each([
  ['en', 'Tap the ringed (+) sign, then tap it again.', 'Click the ringed (+) sign, then click it again.'],
  ['en', 'A tapestry is no tap.', 'A tapestry is no click.'],
  [
    'tr',
    'Yeşil şeride dokunup indir; şehrine dokununca görünür.',
    'Yeşil şeride tıklayıp indir; şehrine tıklayınca görünür.',
  ],
  ['tr', 'Birine dokun! Yok, dokunma!', 'Birine tıkla! Yok, dokunma!'],
] as const)('a mouse clicks (%s): %s', (lang, text, clicked) => {
  expect([tapOrClick(text, lang, false), tapOrClick(text, lang, true)]).toEqual([text, clicked]);
});

// For the finger the matched " or click" is cut off by its length.
test.each([
  ['en', 'Tap or click: next line', 'Tap: next line', 'Click: next line'],
  ['tr', 'Dokun ya da tıkla: sonraki satır', 'Dokun: sonraki satır', 'Tıkla: sonraki satır'],
] as const)('a text for either names the one in hand (%s)', (lang, text, tapped, clicked) => {
  expect([tapOrClick(text, lang, false), tapOrClick(text, lang, true)]).toEqual([tapped, clicked]);
});

/*
 * Checks that `reword` turns finished Turkish texts into what `t` gives for the same key and
 * values. The first four tests load the Turkish texts, fill the places by hand and compare. The
 * last one loads the English texts instead and expects each line back unchanged.
 */
import { expect, test } from 'vitest';
import { hoursInWords, t, timesInWords } from './i18n';
import { loadAllTexts } from './language';
import { HOUR_MS } from './spans';
import { reword } from './wording';

test('what was said in the other language is said again in this one, and nobody changes his name', async () => {
  const before = await loadAllTexts('tr');
  const line = before['sim.log.bossDefeated'] ?? '';
  const boss = 'data.zone.0.boss';
  const said = line.replace('{boss}', before[boss] ?? '').replace('{names}', 'Sarp, Feride');
  expect(reword(said, before)).toBe(t('sim.log.bossDefeated', { boss: t(boss), names: 'Sarp, Feride' }));
  // A name that matches no text falls through to `refigure`, which rewrites only what begins with
  // a digit.
  for (const name of ['Sarp Taşkıran', 'Zafer Demirbilek']) expect(reword(name, before)).toBe(name);
  const raised = before['sim.log.levelUp']?.replace('{name}', 'Sarp Taşkıran').replace('{level}', '12') ?? '';
  expect(reword(raised, before)).toBe(t('sim.log.levelUp', { name: 'Sarp Taşkıran', level: 12 }));
});

test('endings and amounts are read as the other language writes them', async () => {
  const before = await loadAllTexts('tr');
  const line = before['sim.log.raidXp']?.replace('{n}', '3').replace('{pct}’si', '20’si') ?? '';
  expect(reword(line, before)).toBe(t('sim.log.raidXp', { n: 3, pct: 20 }));
  // `refigure` swaps comma and point and looks the unit up among the old language's units, so
  // 25,5B has to equal 25 500 as `t` writes it.
  const paid = before['ally.log.donate']?.replace('{n}', '25,5B') ?? '';
  expect(reword(paid, before)).toBe(t('ally.log.donate', { n: 25_500 }));
});

test('a line of two texts is said again whole', async () => {
  const before = await loadAllTexts('tr');
  const skimmed = before['sim.log.raidRepelledSkim']?.replace('{gold}', '94') ?? '';
  const rose = before['sim.log.raidXp']?.replace('{n}', '3').replace('{pct}’si', '20’si') ?? '';
  const both = [t('sim.log.raidRepelledSkim', { gold: 94 }), t('sim.log.raidXp', { n: 3, pct: 20 })];
  // `reword` cuts after a sentence's closing mark and skips one character, hence the single space
  // between the texts.
  expect(reword(`${skimmed} ${rose}`, before)).toBe(both.join(' '));
});

test('a title keeps the picture that it has got', async () => {
  const before = await loadAllTexts('tr');
  // The picture is in neither language's text: it is set aside, and the rest is looked up alone.
  expect(reword(`🪨 ${before['kk.btn']}`, before)).toBe(`🪨 ${t('kk.btn')}`);
});

test.each([
  ['sim.log.heroEmigrates', { name: 'Cem Wolfheart' }],
  ['sim.home.log.upgraded', { n: 1, level: 2, name: 'Feride Steelarm' }],
  ['kups.log.rare.gold', { chests: timesInWords(3) }],
  ['hunt.log.hurt', { names: 'Sarp, Feride, Tuna', time: hoursInWords(HOUR_MS) }],
])('neither names nor counts of %s are taken for other texts', async (key, params) => {
  const said = t(key, params);
  expect(reword(said, await loadAllTexts('en'))).toBe(said);
});

/*
 * Checks where `keptTogether` puts its invisible characters, and that plain text stays as it was.
 */
import { expect, test } from 'vitest';
import { keptTogether } from './together';

test.each([
  ['Raise it 💰 {n} · 💎{n}', 'Raise it 💰_{n} · 💎^{n}'],
  ['💰 = {n} min × {gold}', '💰 = {n}_min × {gold}'],
  ['{h} {h#hour#hours} or 30 minutes for <b>{n}</b> gold', '{h}_{h#hour#hours} or 30_minutes for <b>{n}</b>_gold'],
  ['{n} günlük gelir, {n} saatte {n} sandık', '{n}_günlük gelir, {n}_saatte {n} sandık'],
  ['yol {a}–{b} dakikadır', 'yol {a}–^{b}_dakikadır'],
  ['{n} goldsmiths, {name} - {foe}', '{n} goldsmiths, {name} - {foe}'],
])('no line ends between a figure and what it counts: %s', (text, kept) => {
  // Neither character could be seen in the expected texts, so `_` stands for the no-break space
  // and `^` for the word joiner.
  expect(keptTogether(text).replaceAll('\u00a0', '_').replaceAll('\u2060', '^')).toBe(kept);
});

import { expect, test } from 'vitest';
import { cxStat, cxTabs, levelLabel, splitEmoji } from './kit';

test.each([
  ['⚔️ War', '⚔️', 'War'],
  ['👨‍👩‍👧 Families', '👨‍👩‍👧', 'Families'],
  ['🇹🇷 Türkçe', '🇹🇷', 'Türkçe'],
  ['7 days', '', '7 days'],
])('the icon of "%s" is taken off its label', (label, icon, text) => {
  expect(splitEmoji(label)).toEqual([icon, text]);
});

test.each([
  [140, 'width:100%'],
  [-5, 'width:0%'],
  [Number.NaN, 'width:0%'],
])('a tile with %s percent draws a bar that fits', (bar, style) => {
  expect(cxStat('💰', 'Treasury', '12K', { bar })).toContain(style);
});

test('a long figure is set smaller, whatever markup stands around it', () => {
  expect(cxStat('💰', 'Treasury', '1,234,567')).toContain('cxlong');
  expect(cxStat('💰', 'Treasury', '<span class="good">12K</span>')).not.toContain('cxlong');
});

test('what a tooltip holds cannot leave its attribute', () => {
  expect(cxStat('🏰', '"><img src=x>', 1, { act: 'a"b' })).toMatch(
    /^<button class="cxs" data-act="a&quot;b" title="&quot;&gt;">/,
  );
});

test('tabs mark the current one by its id, be it text or number', () => {
  const row = cxTabs('act', 'zrW', '1', [
    [0, 'Old'],
    [1, '🌍 New', 3],
  ]);
  expect(row.match(/class="on"/g)).toHaveLength(1);
  expect(row).toContain('<i>🌍</i>New<b class="dot">3</b>');
});

test('a range of levels collapses when both ends meet', () => {
  expect(levelLabel(4, 7)).toContain('4–7');
  expect(levelLabel(4, 4)).toBe(levelLabel(4));
});

import { expect, test } from 'vitest';
import { DAY_MS } from '../../core/spans';
import { moonWindow } from '../../core/tables/moon';
import type { MoonBoard, RankTable, SeasonInfo } from '../../net/records/ranks';
import { plainText } from '../kit/kit';
import { awardText } from './awards';
import { moonBoardDue } from './moon';
import { mpHtml, mpHtmlK, type RankTab, type RankView } from './rankingshtml';
import { SeasonTables } from './tables';

const season: SeasonInfo = { s: 4, end: 3 * DAY_MS, reg: -1, awards: ['box:s3_fame_top3', 'hat:s3'] };
const lords = [
  { id: 7, name: 'Ada <b>', tag: 'WLF', reg: 0, score: 12_500 },
  { id: 8, name: 'Bora', reg: -1, score: 900.4 },
];
const table = (more: Partial<RankTable> = {}): RankTable => ({
  s: 4,
  cat: 'power',
  reg: -1,
  top: lords,
  total: 240,
  ...more,
});

function view(cat: RankTab, shown: RankTable | undefined, more: Partial<RankView> = {}): RankView {
  const host = { mp: true, now: () => 0, season: () => season, request: () => true };
  const state = { host, cat, sub: 'power', reg: -1, prev: false, info: false, lost: false } as const;
  return { ...state, seasonNo: () => 4, table: () => shown, ...more };
}

test.each<[what: string, RankView, text: string]>([
  ['has not come yet', view('power', undefined), 'Loading the table'],
  ['cannot be asked for', view('power', undefined, { lost: true }), 'check your connection'],
  ['is empty', view('war', table({ top: [], total: 0 })), 'Nobody is in this table yet.'],
  ['goes on below the shown rows', view('power', table({ me: { rank: 134, score: 40 } })), '#134'],
  ['is without the player', view('power', table()), 'You are not in this table.'],
  ['ranks alliances, and he has none', view('ally', table({ cat: 'ally' })), 'Join an alliance'],
])('a table that %s says so in both layouts', (_what, state, text) => {
  for (const html of [mpHtml(state), mpHtmlK(state)]) expect(html).toContain(text);
});

test('a row names the lord as he wrote himself, and only the own one is marked', () => {
  const state = view('arena', table({ cat: 'arena', me: { rank: 2, score: 900.4 } }));
  const html = mpHtmlK(state);
  expect(html).toContain('Ada &lt;b&gt;');
  const own = html.match(/<div class="cxln on">.*?<\/div>/g);
  expect(own?.map(plainText)).toEqual(['🥈Bora900']);
});

test('a table is asked for when it is missing or old, a final one never again', () => {
  const tables = new SeasonTables();
  let sent = 0;
  const ask = (now: number, force = false): number => {
    tables.ask(4, 'power', -1, now, force, () => ++sent > 0);
    return sent;
  };
  expect([ask(0), ask(1000, true), ask(2000), ask(4000)]).toEqual([1, 1, 2, 3]);
  tables.put(table());
  expect([ask(30_000), ask(70_000)]).toEqual([3, 4]);
  tables.put(table({ fin: true }));
  expect([ask(999_000), ask(999_000, true)]).toEqual([4, 5]);
});

test('the moon’s table is asked for once after each update, and seldom when the moon has set', () => {
  const board: MoonBoard = { open: true, n: 0, at: 0, end: DAY_MS, next: 50_000, top: [], total: 0 };
  expect([51_000, 52_000].map((now) => moonBoardDue(board, 1000, now))).toEqual([false, true]);
  expect([60_000, 113_000].map((now) => moonBoardDue(board, 52_000, now))).toEqual([false, true]);
  expect([113_000, 653_000].map((now) => moonBoardDue({ ...board, open: false }, 52_000, now))).toEqual([false, true]);
  const rise = moonWindow(0).nextFrom;
  const before = [rise - 1, rise].map((now) => moonBoardDue({ ...board, open: false }, rise - 5000, now));
  expect(before).toEqual([false, true]);
});

test.each([
  ['title:season4_power_1', '👑 Season 4 Power Champion'],
  ['cos:banner_s12', '🚩 Season 12 Banner'],
  ['box:s3_fame_top100', '🎁 Season 3 Fame chest'],
  ['title:season4_power_top7', ''],
  ['title:season4_luck_1', ''],
])('the award %s is called "%s"', (id, name) => {
  expect(awardText(id)).toBe(name);
});

import { beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Told } from '../../core/types/news';
import { newDesk, noteHeard, putDown } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import type { ChatMessage } from '../../net/records/chat';
import type { Shell } from '../context';
import { allyLinesMissed, allyLinesRead, onAllyLine } from './allylines';

const NOW = 9 * DAY_MS;
let root: City;
let shell: Shell;
const told = () => shell.ui.desk.list.map(({ title = '', text, go }) => `${title}|${text}|${go?.label ?? ''}`);

beforeEach(() => {
  root = newCity(1);
  root.realm = newCity(2, 1);
  const ui = {
    home: root,
    desk: newDesk(),
    watching: null,
    tell: (news: Told) => putDown(shell.ui.desk, spokenNews(news), NOW),
    heard: (k: string) => noteHeard(shell.ui.desk, k, NOW),
    serverNow: () => NOW,
  };
  const fields = [
    { id: 7, kind: 'war', hill: -1, my: [3] },
    { id: 8, kind: 'war', hill: -1, my: [] },
    { id: 9, kind: 'hill', hill: 1, mine: 'a', my: [] },
    { id: 10, kind: 'war', hill: 2, my: [] },
  ];
  const session = { news: { last: { pvp: { state: { fields } } } } };
  shell = { ui, session, name: 'Ada' } as unknown as Shell;
});

const line = (sys: string, args: ChatMessage['args'] = {}, time = NOW): ChatMessage => ({
  id: 1,
  ch: 'a',
  time,
  sys,
  args: { at: NOW + HOUR_MS, tag: 'ELM', foe: 'Elm', by: 'Bo', def: 'Kara', hl: -1, n: 3, h: 24, ...args },
});

test.each([
  [
    'a war on us',
    'pvp.sys.declaredOn',
    {},
    /declared war on our alliance.*his best ones are called up.*takes no gold.*wounded.*Give heroes/,
  ],
  [
    'a war for our hill',
    'pvp.sys.hillAttacked',
    { hl: 1 },
    /Eagle Hill, which we hold.*costs us the hill.*Give heroes/,
  ],
  ['one that begins in a minute', 'pvp.sys.declaredOn', { at: NOW + 60_000 }, /best ones are called up.*To the field/],
  ['a war that he has declared himself', 'pvp.sys.declared', { by: 'Ada' }, null],
  ['a hill', 'pvp.sys.hillDeclared', { hl: 1 }, /Bo declared war for Eagle Hill.*Give heroes/],
  ['a battle without enough heroes', 'pvp.sys.shun', {}, /fewer than 3.*24 hours/],
  [
    'a hill for which too few came',
    'pvp.sys.hillShun',
    { hl: 1, came: 1 },
    /Eagle Hill: 1 of our.*gold for it is spent/,
  ],
  ['a hill whose week is up', 'pvp.sys.hillFree', { hl: 1 }, /Eagle Hill is free again/],
  ['a foe who stayed away', 'pvp.sys.stayed', {}, /Elm had declared it and didn’t come\. .*no prize.*lose nothing/],
  ['a victory with his heroes, which has a card of its own', 'pvp.sys.won', { fid: 7 }, null],
  ['one without them', 'pvp.sys.won', { fid: 8 }, /Victory over Elm.*None of your heroes.*no prize.*Replay/],
  ['the end of a battle for a hill', 'pvp.sys.lost', { fid: 9, hl: 1 }, /Eagle Hill.*is lost/],
  ['one after which nobody has taken it', 'pvp.sys.lost', { fid: 9, hl: -1 }, /^(?!.*Hill).*We lost: Elm.*no prize/],
  [
    'a hill that others have taken for him, too',
    'pvp.sys.won',
    { fid: 9, hl: 1 },
    /banner flies on it\. For up to 7 days it brings each of us \+10%[^.]*\.\|Replay/,
  ],
  ['the way to a hill that is lost', 'pvp.sys.lost', { fid: 10, hl: 2 }, /go on to Red Ridge, and we don’t.*no prize/],
  ['the way to a hill that his heroes have won', 'pvp.sys.wayWon', { fid: 7, hl: 1 }, /go on to Eagle Hill/],
  ['his rally', 'ally.sys.rallyOff', { who: 'Bo,Ada' }, /Bo called off the rally against Kara/],
  [
    'who joins a rally that he leads',
    'ally.sys.rallyJoin',
    { name: 'Ivo', by: 'Ada' },
    /Ivo joined your rally with 3 heroes/,
  ],
  ['who leaves it', 'ally.sys.rallyLeave', { name: 'Ivo', by: 'Ada' }, /Ivo called 3 heroes back from your rally/],
  ['who joins that of another', 'ally.sys.rallyJoin', { name: 'Ivo' }, null],
  ['a rally that he has called off himself', 'ally.sys.rallyOff', { who: 'Ada', by: 'Ada' }, null],
  ['a rally of others', 'ally.sys.rallyGone', { who: 'Bo' }, null],
  ['small talk', 'pvp.sys.half', {}, null],
])('of what his alliance is told each lord hears what is his business: %s', (_, sys, args, heard) => {
  onAllyLine(shell, line(sys, args));
  if (heard) expect(told()).toEqual([expect.stringMatching(heard)]);
  else expect(told()).toEqual([]);
});

test('whoever comes after the battle for a hill isn’t told any more that his alliance goes on to it', () => {
  const { state } = (shell.session.news.last.pvp ?? {}) as { state: { fields: object[] } };
  const wayWon = { ...line('pvp.sys.wayWon', { fid: 7, hl: 1 }) };
  Object.assign(state.fields[0] ?? {}, { at: NOW });
  Object.assign(state.fields[2] ?? {}, { at: NOW + HOUR_MS, state: 'done' });
  onAllyLine(shell, wayWon);
  expect(told()).toEqual([]);
});

test('that a war on us won’t be is bad news only where it has cost us something', () => {
  for (const [id, sys] of ['pvp.sys.stayed', 'pvp.sys.brokenUp', 'pvp.sys.shun'].entries())
    onAllyLine(shell, { ...line(sys), id });
  expect(shell.ui.desk.list.map(({ bad = false }) => bad)).toEqual([false, false, true]);
});

test('whoever is in a rally hears who joins it, and what his own part is from then on', async () => {
  const rally = { id: 3, state: 'gather', to: 7, part: 'treasury', byName: 'Bo', mine: true };
  Object.assign(shell.session.news.last, { war: { rallies: [rally] } });
  vi.stubGlobal('fetch', async () => Response.json({ win: 2, gold: 220_000 }));
  onAllyLine(shell, line('ally.sys.rallyJoin', { name: 'Ivo', id: 3 }));
  onAllyLine(shell, { ...line('ally.sys.rallyJoin', { name: 'Ada', id: 3 }), id: 2 });
  await vi.waitFor(() => expect(told()).toHaveLength(1));
  expect(told()).toEqual([
    expect.stringMatching(/Ivo joined the rally of Bo.*Chance to win: high · ~180K gold for you/),
  ]);
  vi.unstubAllGlobals();
});

test('a lord without a city in the New Realm hears only of his rallies', () => {
  delete root.realm;
  onAllyLine(shell, line('pvp.sys.declaredOn'));
  onAllyLine(shell, { ...line('ally.sys.rallyGone', { who: 'Ada' }), id: 2 });
  expect(told()).toHaveLength(1);
});

test('whoever has slept for two days hears how a battle has ended, and of no rally that was off by then', () => {
  const slept = NOW - 2 * DAY_MS;
  allyLinesMissed(shell, [line('ally.sys.rallyOff', { who: 'Ada' }, slept), line('pvp.sys.won', { fid: 8 }, slept)]);
  expect(told()).toEqual([expect.stringContaining('Victory')]);
});

test('whoever was away isn’t told that a hill is ours which others have taken since', () => {
  const hill = { kind: 'hill', hill: 1, state: 'done', my: [] };
  const fields = [
    { ...hill, id: 12, mine: 'b', won: 1, at: NOW - DAY_MS },
    { ...hill, id: 11, mine: 'a', won: 1, at: NOW - 2 * DAY_MS },
  ];
  Object.assign(shell.session.news.last, { pvp: { state: { fields } } });
  allyLinesMissed(shell, [
    line('pvp.sys.won', { fid: 11, hl: 1, foe: 'Fir' }, NOW - 2 * DAY_MS),
    line('pvp.sys.lost', { fid: 12, hl: 1 }, NOW - DAY_MS),
  ]);
  expect(told()).toEqual([expect.stringMatching(/Elm has taken our hill/)]);
  expect(told()[0]).not.toContain('take it back');
  allyLinesMissed(shell, [line('pvp.sys.lost', { fid: 12, hl: 1 }, NOW - HOUR_MS)]);
  expect(told().join()).toMatch(/Elm has taken our hill.*Protected until .*: then we can take it back/);
});

test('whoever comes later hears of a war once, unless he has read the chat or it is over', () => {
  const lines = [
    line('pvp.sys.declaredOn', { foe: 'Read' }, NOW - 9),
    line('pvp.sys.declaredOn', { foe: 'Over', at: NOW - 1 }, NOW - 3),
    line('pvp.sys.declaredOn', { foe: 'Near' }, NOW - 2),
  ];
  shell.ui.desk.chat = { a: NOW - 5 };
  allyLinesMissed(shell, lines);
  expect(told()).toEqual([expect.stringContaining('Near')]);
  allyLinesRead(shell.ui, NOW);
  allyLinesMissed(shell, lines);
  expect(told()).toEqual([]);
});

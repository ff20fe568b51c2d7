import { said } from '../../core/said';
import './testpage';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../core/spans';
import { line, pushLog } from '../../core/state/log';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { News } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { newDesk } from '../../game/news/desk';
import { packOrder } from '../../game/orders/commands';
import { pushEvent } from '../../game/step/events';
import { resync } from '../../net/sync';
import { memoryStorage } from '../../settings/memorystorage';
import type { Shell } from '../context';
import { lendDesk, rejoinDesk, tellMissed, tellShortAbsence } from './memory';
import { onSys } from './serverresults';
import { begin, game, leavePage, load, logLine, pass, realm, root, shell, ui } from './testpage';

/** What he has yet to be told, and what he has been, goes where he goes. */

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));
afterEach(() => void vi.unstubAllGlobals());

test('the card of the first boss and the castle’s new level come on the next page if this one ends before', () => {
  begin();
  load(root);
  const [meadows] = root.zones;
  if (meadows) meadows.bossKills = 1;
  const { bossName = '', bossKey = '' } = cityZones(root)[0] ?? {};
  game.happens = () => pushLog(root, line('sim.log.bossDefeated', { boss: said(bossKey), names: 'Ada' }), 'boss');
  game.covered = true;
  pass(1000);
  ui.tell({ k: 'castle 3', rank: 'moment', window: 'castle', w: 0, text: '' });
  expect(game.told).toEqual([]);
  leavePage();
  load(root);
  game.covered = false;
  pass(20_000);
  expect(game.castles).toEqual(['castle 3']);
  expect(game.told).toEqual([expect.stringContaining(bossName)]);
});

test('in a small city he hears of each boss that falls, and of unpaid wages, whatever else happens just then', () => {
  begin();
  load(root);
  Object.assign(root.plots[0] ?? {}, { level: 2 });
  for (const zone of root.zones) zone.bossKills = 2;
  const { bossName = '', bossKey = '' } = cityZones(root)[0] ?? {};
  game.covered = true;
  game.happens = () => {
    logLine(root, 'sim.log.bossDefeated', { boss: said(bossKey), names: 'Ada' });
    logLine(root, 'sim.log.salariesUnpaid');
    logLine(root, 'sim.log.lairDestroyed', { names: 'Ada' });
  };
  pass(1000);
  game.covered = false;
  pass(60_000);
  const heard = game.told.join();
  for (const word of [bossName, 'wages', 'lair']) expect(heard).toContain(word);
});

test('the last castle of the New Realm has its card, and those before it a word', () => {
  begin();
  load(realm);
  const grows = (level: number): void => {
    game.happens = () => {
      Object.assign(realm.plots[0] ?? {}, { level });
      pushEvent({ t: 'built', plot: 0, type: 'townhall', level, realm: true });
    };
    pass(30_000);
  };
  grows(9);
  expect([game.castles, game.told.length]).toEqual([[], 1]);
  grows(10);
  expect([game.castles, game.told.length]).toEqual([['castle 10 of the New Realm'], 1]);
});

test('how his raid has ended he hears on the next page if this one ends before its film is there', () => {
  begin();
  shell.fights = { report: () => new Promise<never>(() => {}) } as unknown as Shell['fights'];
  const a = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60, report: 5 });
  onSys(shell, { n: 1, w: 0, c: '_raidRep', a }, null);
  pass(5000);
  expect(game.told).toEqual([]);
  leavePage();
  load();
  pass(5000);
  expect(game.told).toEqual([expect.stringMatching(/Kara.*48/)]);
});

test('presents that have gathered open together, each friend once, and on the next page if this one ends', () => {
  begin();
  const a = JSON.parse(
    JSON.stringify(packOrder('_gift', { id: 1, reward: { gold: 10 }, tr: '', en: '', from: 'Ece' })),
  );
  for (const [n, from] of ['Ece', 'Bo', 'Ece'].entries())
    onSys(shell, { n, w: 0, c: '_gift', a }, { gold: 10, relics: [], goods: { sand: 1 }, from }, true);
  leavePage();
  load();
  pass(1000);
  expect(game.told).toEqual([expect.stringMatching(/^<h2>.*3 gifts.*Ece.*×2.*Bo.*$/)]);
  expect(game.told[0]?.match(/Ece/g)).toHaveLength(1);
});

test('whoever had his page open while a backup was put back hears of new presents, though they have old numbers', () => {
  begin();
  const a = JSON.parse(
    JSON.stringify(packOrder('_gift', { id: 1, reward: { gold: 10 }, tr: '', en: '', from: 'Ece' })),
  );
  const comes = (): void => {
    onSys(shell, { n: 9, w: 0, c: '_gift', a }, { gold: 10, relics: [], goods: {}, from: 'Ece' });
    pass(10_000);
  };
  comes();
  pass(2 * HOUR_MS);
  Object.assign(root, { sync: { ev: 3, ep: 1 }, desk: newDesk() });
  rejoinDesk(shell);
  game.told = [];
  comes();
  expect(game.told).toEqual([expect.stringContaining('Ece')]);
});

test('what heroes of the city that he has left did for it names that city', () => {
  begin();
  load(root);
  ui.tell({ k: 'log 0', rank: 'joy', w: 0, text: said('sim.log.promoted', { name: 'Ece', title: 'Paladin' }) });
  leavePage();
  load();
  pass(10_000);
  expect(game.told).toEqual([expect.stringMatching(/^.*Old Realm: .*Ece/)]);
});

test('a report that nobody has read yet comes back on the next page, and one that was read does not', () => {
  begin();
  ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report: { away: 4 } as OfflineReport });
  for (const told of [['away 4'], []]) {
    leavePage();
    load();
    game.told = [];
    pass(1000);
    expect(game.told).toEqual(told);
  }
});

test('what a page from before there was a desk still had to tell comes over, and what it had told doesn’t', () => {
  begin();
  delete root.desk;
  const left = { lord: 'Ada', results: [{ won: false, title: 'Raid', text: 'Lost' }], news: [{ text: 'Spy' }] };
  vi.stubGlobal('sessionStorage', memoryStorage());
  sessionStorage.setItem('vd_untold', JSON.stringify({ ...left, report: { away: 8 } }));
  localStorage.setItem('vd_cubeend', 'Ada:12');
  load();
  pass(20_000);
  expect(game.told).toEqual(['away 8', 'Raid Lost', 'Spy']);
  expect(ui.tell({ k: 'cube 12', rank: 'end', text: '' })).toBe(false);
});

test('all that one moment of his absence has brought is told', () => {
  begin();
  root.time += 60;
  for (const name of ['Bo', 'Ece']) logLine(root, 'kumar.log.big', { name, gold: 5 });
  load();
  pass(20_000);
  expect(game.told).toEqual(['Bo', 'Ece'].map((name) => expect.stringContaining(name)));
});

test('at home he hears what he hasn’t been told while he watched another city', () => {
  begin();
  lendDesk(shell);
  const spies = [1, 2].map((n): News => ({ k: `spy ${n}`, rank: 'word', text: `Spy ${n}` }));
  const tell = (): void => {
    for (const spy of spies) ui.tell(spy);
  };
  tell();
  ui.heard('spy 1');
  leavePage();
  load();
  tell();
  expect(ui.desk.list).toMatchObject([spies[1]]);
});

test.each([
  ['is read out', false],
  ['is left to the report', true],
])('what the server’s record knows of a time without this page %s', (_what, due) => {
  begin();
  const { session } = shell;
  session.onMissed = (lines) => tellMissed(shell, lines);
  session.onSys = (...order) => onSys(shell, ...order);
  const won = (city: City, name: string, gold: number): void => logLine(city, 'kumar.log.big', { name, gold });
  const state = structuredClone(root);
  // The page has written so much since that its log has lost this one.
  root.log = [];
  won(state, 'Old', 3);
  root.time = state.time = 60;
  for (const city of [root, state]) {
    won(city, 'Bo', 5);
    won(city, 'Ece', 9);
  }
  won(state, 'Can', 7);
  logLine(state, 'sim.log.raidStarted', { n: 3, zone: 'Forest' });
  // What the server orders is told by its answer.
  logLine(state, 'war.log.won', { foe: 'Kara', gold: 60 });
  const a = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  // She has won again.
  state.time += 3600;
  won(state, 'Ece', 9);
  const report = { cities: [] } as unknown as OfflineReport;
  if (due) ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report });
  pushEvent({ t: 'breach', x: 0, z: 0, realm: true });
  const now = Date.now();
  resync(session, { state, k: 0, at: now, now, done: [[{ n: 1, w: 0, c: '_raidRep', a }, null]] });
  // Nobody stores it here.
  session.due = Number.POSITIVE_INFINITY;
  pass(60_000);
  expect(game.told).toEqual(due ? [] : [/Kara.*48/, /Can.*7/, /Ece/].map((says) => expect.stringMatching(says)));
  session.close();
});

test('what he was told on another device is no news on this one', () => {
  begin();
  const { session } = shell;
  session.onMissed = (lines) => tellMissed(shell, lines);
  const state = structuredClone(root);
  for (const name of ['Bo', 'Ece']) {
    state.time += 60;
    logLine(state, 'kumar.log.big', { name, gold: 5 });
  }
  state.desk = { ...newDesk(), heard: [state.time - 60] };
  const now = Date.now();
  resync(session, { state, k: 0, at: now, now });
  // Nobody stores it here.
  session.due = Number.POSITIVE_INFINITY;
  pass(20_000);
  expect(game.told).toEqual([expect.stringContaining('Ece')]);
  session.close();
});

test('loot that came home in a time too short for a report is told once, and beside it what the city has earned', () => {
  begin();
  Object.assign(root.plots[1] ?? {}, { type: 'inn', level: 1, build: { end: root.time + 300, to: 2 } });
  const loot = { gold: 100, goods: {}, mats: {} };
  const a = packOrder('_raidBack', { trip: 1, loot, fame: 0, foe: 'Kara', boss: false, n: 3 });
  onSys(shell, { n: 1, w: 0, c: '_raidBack', a }, null, true, [80]);
  const cities = [{ world: 0, treasury: 110, earned: 35, fares: 5 }];
  tellShortAbsence(shell, { cities, rate: 0.5 } as unknown as OfflineReport);
  pass(10_000);
  expect(game.told).toEqual([/Kara.*\+80$/, /\+30 · .*50%/].map((says) => expect.stringMatching(says)));
});

test('what he has read is soon in the city’s record, for his other devices', () => {
  let keep = (): void => {};
  vi.stubGlobal('setInterval', (each: () => void) => {
    keep = each;
  });
  begin();
  const { session } = shell;
  session.due = Number.POSITIVE_INFINITY;
  ui.tell({ k: 'raid 1', rank: 'end', text: 'Kara' });
  keep();
  expect(session.due).toBe(Number.POSITIVE_INFINITY);
  pass(20_000);
  keep();
  expect(game.told).toHaveLength(1);
  expect(session.due - performance.now()).toBeLessThan(5000);
});

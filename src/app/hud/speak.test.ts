import '../news/testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { called, said } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { cityZones } from '../../core/tables/zones';
import type { Monster } from '../../core/types/monster';
import type { GiftNews, News } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { withUnread } from '../../game/news/desk';
import { READ_MS } from '../../game/news/turns';
import { raidReport } from '../../game/online/war';
import { packOrder } from '../../game/orders/commands';
import { pushEvent } from '../../game/step/events';
import type { GameUi } from '../gameui';
import { onKeepLine } from '../news/keepnews';
import { onSys } from '../news/serverresults';
import {
  AWAY_MS,
  begin,
  behind,
  FRAME_MS,
  game,
  load,
  logLine,
  pass,
  realm,
  root,
  shell,
  stage,
  ui,
} from '../news/testpage';
import { tickHallCard } from './hallcard';
import { atItsPlace, noteAnswer, openWaiting, yieldReport } from './speak';

/** What comes next, and where: over the city, a window, the map or a room. */

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

/** Another lord's raid, two minutes away. */
function attackNears(): void {
  const now = Date.now();
  const party = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', n: 3 } as const;
  ui.war = { me: 1, now, marches: [{ ...party, depart: now, arrive: now + 2 * MINUTE_MS }] };
}

test.each([
  ['over the map of the world', 'world', false, 1],
  ['behind a window', '', false, 1],
  ['behind a window, from where he opens its card', '', true, 2],
])('he hears at once how his raid has ended, and no more outside: %s', (_what, screen, presses, heard) => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === screen ? {} : null) });
  const a = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  const there = behind('')(() => {
    onSys(shell, { n: 1, w: 0, c: '_raidRep', a }, null);
    pass(1000);
    if (presses) game.link?.run();
  });
  expect([there.length, game.told.length]).toEqual([heard, heard]);
});

test('over the map a slip leads to the report of his absence, once, and it still opens by itself in his city', () => {
  begin();
  const getElementById = (id: string) => (id === 'world' ? {} : null);
  Object.assign(document, { getElementById });
  ui.tell({
    k: 'report',
    rank: 'home',
    window: 'away',
    text: 'Away',
    report: { away: 4, cities: [] } as unknown as OfflineReport,
  });
  const there = behind('')(() => {
    pass(AWAY_MS);
    Object.assign(document, { getElementById: () => null });
  });
  expect([there, game.told]).toEqual([['Away'], ['Away', 'away 4']]);
});

test('over the map he hears how his raid has ended, and once that its loot is home, whatever report waits', () => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === 'world' ? {} : null) });
  game.covered = true;
  const home = Date.now() + 20 * MINUTE_MS;
  const loot = { gold: 100, goods: {}, mats: {} };
  const trip = { trip: 1, foe: 'Kara', fallen: [], lock: 0, bounced: false, sleep: false, moves: [] } as const;
  /** The server has ordered it while his phone lay there. */
  const ends = (n: number, gold = 100): void => {
    const end = { ...trip, won: true, report: n, gold, loot: { ...loot, gold }, home };
    raidReport(root, end);
    onSys(shell, { n, w: 0, c: '_raidRep', a: packOrder('_raidRep', end) }, null, true);
  };
  const cities = [{ world: 0, since: root.time, treasury: 0 }];
  ui.tell({ k: 'report', rank: 'home', window: 'away', text: 'Away', report: { cities } as unknown as OfflineReport });
  ends(1);
  pass(10_000);
  expect(game.told).toEqual([expect.stringMatching(/^Away: .*raid on Kara succeeded.*\+100 .* · home at \d/)]);
  // He has put his phone down again, for less than a report is worth.
  ends(2, 200);
  pass(10_000);
  expect(game.told.slice(1)).toEqual([expect.stringMatching(/Kara.*\+160/)]);
  for (const [n, waited] of [true, false].entries()) {
    const back = packOrder('_raidBack', { trip: n, loot, fame: 0, foe: 'Kara', boss: false, n: 3 });
    onSys(shell, { n: 3 + n, w: 0, c: '_raidBack', a: back }, null, waited, [80]);
    pass(10_000);
    expect(game.told.slice(2 + n)).toEqual([expect.stringMatching(/Home from Kara.*\+80/)]);
  }
  // It names this loot without the time of its return: its account has to have it.
  expect(ui.desk.list.map(({ report }) => report?.cities[0]?.treasury)).toEqual([160]);
});

test('over the map the slip of a second absence says only what is new, and the one before it leads to all', () => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === 'world' ? {} : null) });
  game.covered = true;
  const links = [4, 5].map((away, n) => {
    const report = { away, cities: [{ world: 0, since: root.time, ups: [] }] } as unknown as OfflineReport;
    logLine(root, n ? 'war.log.back' : 'war.log.won', { foe: 'Kara', names: 'Ada', gold: 80 });
    const whole = withUnread(ui.desk, report, root.time);
    ui.tell({ k: `report ${n}`, of: 'report', rank: 'home', window: 'away', text: 'Away', report: whole });
    pass(10_000);
    return game.link;
  });
  links[0]?.run();
  const slips = [/^Away: .*raid on Kara succeeded/, /^Away: .*Ada came back from Kara/].map((one) =>
    expect.stringMatching(one),
  );
  expect(game.told).toEqual([...slips, 'away 9']);
});

test('while the report of his absence lies open the loot comes home: he hears of it once he has closed that', () => {
  begin();
  load(root);
  const report = { away: 4, cities: [] } as unknown as OfflineReport;
  const card: News = { k: 'report', rank: 'home', window: 'away', text: 'Away', report };
  const modal = { classList: { contains: () => true }, dataset: {} };
  Object.assign(ui, { modal, pxModal: { k: 'offline' }, autoModal: { k: 'offline' } });
  ui.calm.card = { news: [card], seen: 0, at: performance.now(), answered: false, held: true };
  ui.tell(card);
  const loot = { gold: 100, goods: {}, mats: {} };
  const a = packOrder('_raidBack', { trip: 1, loot, fame: 0, foe: 'Kara', boss: false, n: 3 });
  for (const [n, waited] of [true, false].entries()) onSys(shell, { n, w: 0, c: '_raidBack', a }, null, waited);
  pass(10_000);
  expect(game.told).toEqual([]);
  Object.assign(ui, { modal: { classList: { contains: () => false } }, pxModal: null, autoModal: null });
  pass(30_000);
  expect(game.told).toEqual(Array(2).fill(expect.stringMatching(/Home from Kara.*\+80/)));
});

test('over the day’s rewards, which have opened by themselves, he hears how his raid has ended', () => {
  begin();
  const modal = { classList: { contains: () => true }, dataset: {} };
  Object.assign(ui, { modal, pxModal: { k: 'daily' }, autoModal: { k: 'daily' } });
  const day: News = { k: 'day 1', rank: 'day', window: 'daily', text: '' };
  ui.calm.card = { news: [day], seen: 0, at: performance.now(), answered: false, held: false };
  ui.tell(day);
  const there = behind('')(() => {
    pass(READ_MS);
    onSys(shell, { n: 1, w: 0, c: '_raidRep', a: packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara' }) }, null);
    pass(1000);
    // The card takes their place: he has read them, and they don't come again.
    ui.pxModal = null;
    game.link?.run();
  });
  expect([there[0], ui.desk.list]).toEqual([expect.stringContaining('Kara'), []]);
});

test.each([
  ['the end of the last raid', undefined, [expect.stringContaining('Next raid')]],
  ['the report of his absence', 'away', []],
] as const)('over %s he hears of the next raid on him at most, and of nothing else', (_, window, heard) => {
  begin();
  const hit = (n: number, text: string): News => ({ k: `hit ${n}`, rank: 'moment', text, hit: 0 });
  const card = { ...hit(1, 'Last raid'), ...(window && { window }) };
  const modal = { classList: { contains: () => true }, dataset: {} };
  Object.assign(ui, { modal, pxModal: { k: 'news' }, autoModal: { k: 'news' } });
  ui.calm.card = { news: [card], seen: 0, at: performance.now(), answered: false, held: true };
  const told = behind('')(() => {
    for (const news of [card, hit(2, 'Next raid'), { k: 'far', rank: 'end', text: 'A raid of his' } as const])
      ui.tell(news);
    pass(1000);
  });
  expect(told).toEqual(heard);
});

test('whoever reads in the New Realm that he was raided hears that it was the old city, and goes on from there', () => {
  begin();
  const go = { label: 'Revenge', act: 'scoutRaid', v: '7' };
  const raid: News = { k: 'raid', rank: 'moment', title: 'Raided', text: 'It held.', hit: 0, go };
  const place = `${t('ui.top.toOldCity')}: `;
  const read = [realm, root].map((city) => {
    load(city);
    return atItsPlace(ui, raid);
  });
  expect(read).toEqual([{ ...raid, title: `${place}Raided` }, raid]);
  // The New Realm before him may be another lord's.
  expect(atItsPlace({ ...ui, s: realm, watching: 'Kara' } as GameUi, raid)).toBe(raid);
});

test('whoever finds a slip with a button when he comes back has his city for a while before the day’s rewards open', () => {
  begin();
  const open = vi.fn();
  Object.assign(ui.windows.daily, { open });
  game.covered = true;
  game.leave = () => {};
  ui.tell({ k: 'raid', rank: 'end', text: 'Raid' });
  pass(AWAY_MS);
  game.covered = false;
  game.leave();
  ui.tell({ k: 'day 1', rank: 'day', window: 'daily', text: '' });
  const opened = [50_000, 20_000].map((ms) => {
    pass(ms);
    return open.mock.calls.length > 0;
  });
  expect([game.told, opened]).toEqual([['Raid'], [false, true]]);
});

test('whoever has just left a window has his city for a moment before the day’s rewards open', () => {
  begin();
  const open = vi.fn();
  Object.assign(ui.windows.daily, { open });
  ui.tell({ k: 'day 1', rank: 'day', window: 'daily', text: '' });
  game.covered = true;
  pass(AWAY_MS);
  game.covered = false;
  const opened = [5000, 25_000].map((ms) => {
    pass(ms);
    return open.mock.calls.length;
  });
  expect(opened).toEqual([0, 1]);
});

test('no card opens over a boss whom his heroes fight before his eyes, nor over the first moments after', () => {
  begin();
  realm.monsters.push({ id: 99, boss: true, x: 10, z: 0 } as Monster);
  for (const hero of realm.heroes) Object.assign(hero, { target: 99, state: 'hunting' });
  ui.tell({ k: 'won', rank: 'moment', text: 'Won', w: 1 });
  const told = [20_000, 4500, 2000].map((ms) => {
    pass(ms);
    realm.monsters = [];
    return game.told.length;
  });
  expect(told).toEqual([0, 0, 1]);
});

test.each([
  ['the map', {}],
  ['a window', null],
])('an alarm that lay over %s until its lord came back leaves the next one its word', (_, world) => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === 'world' ? world : null) });
  game.covered = true;
  game.leave = () => {};
  for (let fall = 0; fall < 2; fall++) {
    ui.tell({ k: 'gate', rank: 'alarm', w: 1, text: 'Gate' });
    pass(AWAY_MS);
    game.leave();
    pass(AWAY_MS);
  }
  // It might be the gate of a city on the map, or of a Sky Keep.
  const named = `${t('ui.top.toRealm')}: Gate`;
  expect(game.told).toEqual([named, named]);
  delete root.realm;
  load(root);
  expect(atItsPlace(ui, { k: 'gate', rank: 'alarm', w: 0, text: 'Gate' }).text).toBe(`${t('ui.top.ownCity')}: Gate`);
});

test('what has a card to itself is read before the small things that ended earlier', () => {
  begin();
  game.covered = true;
  const loot = { gold: 88, goods: {}, mats: {} };
  const robbed = packOrder('_carHit', { direction: 'from', name: 'Ece', foe: 'Bo', won: true, loot });
  onSys(shell, { n: 1, w: 0, c: '_carHit', a: robbed }, null);
  const raid = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  onSys(shell, { n: 2, w: 0, c: '_raidRep', a: raid }, null);
  game.covered = false;
  pass(10_000);
  expect(game.told).toEqual([expect.stringMatching(/Kara/), expect.stringMatching(/Ece/)]);
});

test('a lost connection is told over a window for as long as it lasts', () => {
  begin();
  game.covered = true;
  ui.netNote = 'Connection lost';
  pass(20_000);
  expect(ui.flags.over.hidden).toBe(false);
  ui.netNote = '';
  pass(500);
  expect(ui.flags.over.hidden).toBe(true);
});

test('whoever reads the result of a room hears of an alarm and a raid right after it', () => {
  begin();
  load(root);
  game.covered = true;
  const room = { el: { id: 'axw' }, reads: true };
  stage.room = room;
  pass(1000);
  Object.assign(root, { treasury: 5000 }).raid.timer = 40;
  game.happens = () => pushEvent({ t: 'breach', x: 0, z: 0 });
  const heard = (): unknown[] => [game.told.length, ui.flags.over.hidden];
  pass(10_000);
  const reading = heard();
  room.reads = false;
  pass(1000);
  const after = heard();
  expect([reading, after]).toEqual([
    [0, true],
    [1, false],
  ]);
});

test('what he has asked for behind the bell stays open while an attack comes, and has been told once he closes it', () => {
  begin();
  let open = true;
  const modal = { classList: { contains: () => open } };
  Object.assign(ui, { modal, pxModal: { k: 'news' } });
  attackNears();
  ui.tell({ k: 'race 1', rank: 'end', text: 'Race' });
  openWaiting(ui);
  pass(READ_MS - FRAME_MS);
  expect([game.told.length, ui.calm.card?.news.length, ui.desk.list.length]).toEqual([1, 1, 1]);
  open = false;
  pass(FRAME_MS);
  expect([ui.calm.card, ui.desk.list]).toEqual([null, []]);
});

/** The Ancient Giant King falls for the first time, and the castle doesn't wait for that. */
function kingFalls(): void {
  const boss = said(cityZones(root)[6]?.bossKey ?? '');
  Object.assign(root.plots[0] ?? {}, { level: 9 });
  for (const [i, zone] of root.zones.entries()) Object.assign(zone, { unlocked: i < 7, bossKills: i < 6 ? 9 : 1 });
  logLine(root, 'sim.log.bossDefeatedBounty', { boss, names: 'Ada', bounty: 450 });
}

test.each([
  ['in his city', false, /^👑 Ancient Giant King has fallen for the first time!.* 2 more wins open Bonebreaker Peaks$/],
  ['in his other city', true, /^🏰 Old Realm: 👑 Ancient Giant King has fallen for the first time!/],
])('the boss whom he has worked for falls in a raid: right after it he has his card, %s', (_where, away, says) => {
  begin();
  load(away ? realm : root);
  const { raid } = ui.s;
  raid.active = true;
  game.happens = kingFalls;
  pass(20_000);
  const during = game.told.length;
  raid.active = false;
  // He goes on building.
  for (let s = 0; s < 15; s++) {
    ui.calm.playedAt = performance.now();
    pass(1000);
  }
  expect([during, game.told]).toEqual([0, [expect.stringMatching(says)]]);
});

test.each([
  ['he reads at his press', 0, false, 1],
  ['isn’t told once he has gone on', 0, true, 0],
  ['isn’t told two minutes later', AWAY_MS, false, 0],
])('the land that he has opened himself %s', (_what, busy, presses, told) => {
  begin();
  load(root);
  Object.assign(root.plots[0] ?? {}, { level: 6 });
  const ground = cityZones(root)[4];
  game.happens = () => logLine(root, 'game.actions.zoneUnlocked', { name: ground ? called(ground) : '' });
  ui.calm.playedAt = performance.now();
  game.covered = busy > 0;
  Object.assign(ui, { toasts: { childElementCount: 1 } });
  pass(busy + 1000);
  if (presses) ui.calm.playedAt = performance.now();
  pass(1000);
  Object.assign(ui, { toasts: { childElementCount: 0 } });
  game.covered = false;
  pass(1000);
  const soon = game.told.length;
  pass(60_000);
  expect([soon, game.told.length]).toEqual([told, told]);
});

test.each([
  ['the way to it is free', false, /^👑 The way to Castle 3 is free!/],
  [
    'of the fall he hears all the same if he builds it already',
    true,
    /^👑 This victory opened the way to Castle 3!.*Ada/,
  ],
])('the boss who barred the castle falls in a raid, and right after it %s', (_what, builds, says) => {
  begin();
  load(root);
  root.raid.active = true;
  game.happens = () => {
    Object.assign(root.plots[0] ?? {}, { level: 2 });
    Object.assign(root.zones[0] ?? {}, { bossKills: 1 });
    Object.assign(root.zones[1] ?? {}, { bossKills: 1 });
    logLine(root, 'sim.log.bossDefeated', { boss: said(cityZones(root)[0]?.bossKey ?? ''), names: 'Ada' });
  };
  pass(5000);
  if (builds) {
    // Its panel stays open.
    Object.assign(root.plots[0] ?? {}, { build: { to: 3, left: 900, total: 900 } });
    Object.assign(ui, { hasSel: true });
    Object.assign(ui.view, { selected: { kind: 'plot', id: 0 } });
  }
  pass(5000);
  const during = game.told.length;
  root.raid.active = false;
  pass(20_000);
  expect([during, game.told]).toEqual([0, [expect.stringMatching(says)]]);
  expect(ui.desk.list).toEqual([]);
});

const RACE: News = { k: 'race 1', rank: 'end', text: 'Race' };
const REPORT: News = { k: 'report', rank: 'home', window: 'away', text: '', report: {} as OfflineReport };

/** A card has just opened by itself; the next one closes as soon as it is read. */
function opens(news: readonly News[]): { open: boolean; close(): void } {
  begin();
  const card = {
    open: true,
    close() {
      card.open = game.covered = false;
    },
  };
  const modal = { classList: { contains: () => card.open, remove: card.close }, dataset: {} };
  Object.assign(ui, { modal, modalBox: { dataset: {}, contains: () => true }, pxModal: { k: 'news' } });
  for (const one of news) ui.tell(one);
  pass(FRAME_MS);
  game.covered = true;
  return card;
}

const NIGHT: News = { ...REPORT, report: { away: 8 } as OfflineReport };
test('whoever comes home in the middle of a raid reads of his night first, whatever slip lies there', () => {
  begin();
  load(root);
  root.raid.active = true;
  Object.assign(ui, { toasts: { childElementCount: 1 } });
  for (const one of [RACE, NIGHT]) ui.tell(one);
  pass(1000);
  expect(game.told).toEqual(['away 8', expect.stringContaining('Race')]);
});

test.each([
  ['has read it hears only what has come since', READ_MS, false, 11],
  ['has only just seen it hears of both', 1000, false, 24],
  ['can still double its gold is offered that of both', READ_MS, true, 24],
])('whoever is away again while his report lies open reads one, and if he %s', (_, seen, doubles, next) => {
  const absence = (since: number, away: number) => {
    const cities = [{ world: 0, since, treasury: away, ups: [], upN: 0 }];
    return { away, seconds: away, cities } as unknown as OfflineReport;
  };
  const report = absence(100, 13);
  const card = opens([{ ...REPORT, of: 'report', report }]);
  if (doubles) Object.assign(ui.windows.offline, { offRep: report });
  root.daily = { ...root.daily, gain: [5, 0] } as NonNullable<typeof root.daily>;
  pass(seen);
  yieldReport(ui);
  expect(card.open).toBe(false);
  ui.tell({ ...REPORT, k: 'report 2', of: 'report', report: withUnread(ui.desk, absence(900, 11), 1000) });
  pass(60_000);
  expect(game.told).toEqual(['away 13', `away ${next}`]);
});

const GIFT: News = { ...RACE, k: 'gift', window: 'gifts', gift: { from: 'Ece', msg: '', relics: [], gold: 7 } };
const ROBBED: News = { k: 'raid 1', rank: 'moment', text: 'Robbed', loss: true };

/** How often he is told when a finger that was meant for something else closes the card. */
test.each<[string, readonly News[], beside: readonly [first: number, read: number], button: number]>([
  ['a raid on him', [ROBBED], [2, 1], 1],
  ['his night', [NIGHT], [2, 1], 1],
  ['a present', [GIFT], [2, 1], 1],
  ['three things at once', [ROBBED, RACE, { ...RACE, k: 'race 2' }], [6, 3], 3],
])('touched in its first second, and once it was read, or closed by its button: %s', (_, news, beside, button) => {
  const told = (after: number, own = false): number => {
    const card = opens(news);
    pass(after);
    if (own) noteAnswer(ui, {} as Element);
    card.close();
    pass(60_000);
    return game.told.length;
  };
  expect([told(1000), told(READ_MS), told(1000, true)]).toEqual([...beside, button]);
});

test('whoever reads fast and touches beside the card each time isn’t told for ever', () => {
  begin();
  let closed = 0;
  const opened = (): boolean => game.told.length > closed;
  const modal = { classList: { contains: opened, remove() {} }, dataset: {} };
  Object.assign(ui, { modal, modalBox: { dataset: {} }, pxModal: { k: 'news' } });
  ui.tell(RACE);
  for (let past = 0; past < 120_000; past += FRAME_MS) {
    pass(FRAME_MS);
    game.covered = opened();
    if (game.covered) pass(1000);
    closed = game.told.length;
    game.covered = false;
  }
  expect([closed, ui.desk.list]).toEqual([3, []]);
});

test('the castle’s card comes again when he opens a list before he could read it, and not when he presses beside it', () => {
  const left = (seconds: number, then: object): number => {
    begin();
    ui.desk.list = [{ k: 'castle 3', rank: 'moment', window: 'castle', text: '' }];
    Object.assign(ui.castleCard, { hallCardLeft: 12, told: 'castle 3' });
    tickHallCard(ui, seconds);
    Object.assign(ui, then);
    tickHallCard(ui, 0);
    return ui.desk.list.length;
  };
  const list = { alerts: { classList: { contains: () => true } } };
  expect([left(1, list), left(3, list)]).toEqual([1, 0]);
  // As it came he was already pressing.
  expect([left(0.5, { hasSel: true }), left(1.5, { hasSel: true })]).toEqual([1, 0]);
});

test('the castle’s card waits until the building that he moves has its place', () => {
  begin();
  Object.assign(ui, { moveFrom: 3, hasSel: true });
  ui.tell({ k: 'castle 2', rank: 'moment', window: 'castle', w: 0, text: '' });
  pass(20_000);
  const moving = [...game.castles];
  ui.moveFrom = -1;
  pass(1000);
  expect([moving, game.castles]).toEqual([[], ['castle 2']]);
});

test('a card that can’t be drawn holds up nothing, and slips say what it had to tell', () => {
  begin();
  const gift = { from: 'Ece', msg: '' } as unknown as GiftNews;
  ui.tell({ k: 'gift', rank: 'end', window: 'gifts', title: 'Ece', text: 'For you', gift });
  ui.tell({ k: 'spy', rank: 'word', text: 'Spy' });
  pass(20_000);
  expect([game.told, ui.desk.list]).toEqual([['Ece: For you', 'Spy'], []]);
  expect(game.faults.splice(0)).toHaveLength(1);
});

test('over a window a slip names the first of many prizes, and leads to the card with all', () => {
  begin();
  const gains = Array.from({ length: 11 }, (_, n) => ({ icon: '🎁', text: `Chest ${n}.` }));
  const there = behind('')(() => {
    ui.tell({ k: 'season', rank: 'end', title: 'Season', text: 'Prizes', gains });
    pass(1000);
    game.link?.run();
  });
  expect(there).toEqual([
    expect.stringMatching(/Chest 0\. Chest 1\. Chest 2\. \+8 more$/),
    expect.stringContaining('Chest 10.'),
  ]);
});

test('that others have taken a hill of his alliance lies there for twelve seconds, whatever else there is to tell', () => {
  begin();
  ui.tell({ k: 'line 1', rank: 'word', text: 'Hill gone', bad: true, loss: true, weight: 1 });
  ui.tell({ k: 'line 2', rank: 'word', text: 'Next' });
  const heard = [11_000, 5000].map((ms) => {
    pass(ms);
    return game.told.length;
  });
  expect(heard).toEqual([1, 2]);
});

test('from the strike until he has seen how the battle at his gate ends nothing small is told', () => {
  begin();
  load(root);
  ui.dangers.film = 'hit 1';
  ui.turns.lying.add('hit 1');
  ui.tell({ k: 'hit 1', rank: 'moment', text: 'Your city held.', hit: 0 });
  ui.tell({ k: 'built', rank: 'word', text: 'Built', w: 0 });
  ui.tell({ k: 'far', rank: 'word', text: 'Far' });
  pass(10_000);
  const before = [...game.told];
  // The film begins.
  ui.dangers.film = '';
  ui.turns.lying.delete('hit 1');
  Object.assign(ui.view, { battleNews: 'hit 1' });
  const during = behind('')(() => {});
  ui.heard('hit 1');
  Object.assign(ui.view, { battleNews: '' });
  pass(20_000);
  expect([before, during, game.told]).toEqual([[], [], ['Built', 'Far']]);
});

test('a slip that has gathered several goals names them', () => {
  begin();
  const rows = ['Market', 'Temple', 'Arena', 'Guild'].map((name) => [name, '+500'] as const);
  ui.tell({ k: 'goals', rank: 'word', text: '4 goals', rows });
  pass(5000);
  expect(game.told).toEqual(['4 goals: Market, Temple, Arena +1']);
});

test.each<[string, readonly News[], after: number, open: boolean, told: number]>([
  ['has only just opened comes back after it', [RACE], 1000, false, 2],
  ['he is reading stays', [RACE], 5000, true, 1],
  ['also has his report comes back whole', [REPORT, RACE], 5000, false, 2],
])('an attack is near: a card that %s', (_, news, after, stays, told) => {
  const card = opens(news);
  pass(after);
  attackNears();
  pass(FRAME_MS);
  expect(card.open).toBe(stays);
  card.close();
  pass(60_000);
  ui.war = null;
  pass(20_000);
  expect(game.told).toHaveLength(told);
});

test('in a room he hears at once that a keep of his alliance has fallen, and no more outside', () => {
  begin();
  const there = behind('axw')(() => {
    const args = { kp: 0, tag: 'SUN', ally: 'Sun' };
    onKeepLine(shell, { ch: 'a', id: 1, sys: 'keep.sys.lost', args, time: Date.now() });
  });
  expect([there, game.told]).toEqual(Array(2).fill([expect.stringContaining('[SUN] Sun')]));
});

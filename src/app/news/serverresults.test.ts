import { beforeEach, expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { keepWarWindow } from '../../core/tables/keep';
import { STEP_DT } from '../../core/tables/tuning';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { bossSign } from '../../game/online/foes';
import { type OrderArgs, packOrder, type ServerOrderName } from '../../game/orders/commands';
import { carryOut } from '../../game/orders/serverorders';
import { homeNews } from '../../windows/dialogs/homenews';
import type { Result } from '../../windows/dialogs/result';
import type { Gift } from '../../windows/dialogs/reward';
import type { Gain } from '../../windows/uitypes';
import { raidDefenceLog } from '../../windows/war/fights';
import type { FightDoor, Shell } from '../context';
import { keepLinesMissed, onKeepLine } from './keepnews';
import { onSys } from './serverresults';

vi.mock('../../art/sound/mixer', () => ({ playCue() {} }));
vi.mock('../../windows/dialogs/frame', () => ({
  openModal: (_: unknown, html: string) => told.push(html),
  closeModal() {},
}));

let root: City;
let told: (string | Result)[];
let shell: Shell;

beforeEach(() => {
  root = newCity(1);
  root.realm = newCity(2, 1);
  for (const city of [root, root.realm]) city.incomeHist = [{ ...city.income, tax: 1000 }];
  told = [];
  vi.stubGlobal('document', { getElementById: () => null });
  const news = (text: string, _kind: string, _go: unknown, gains: readonly Gain[] = []) =>
    told.push([text, ...gains.map((gain) => gain.text)].join(' '));
  const ui = {
    ...{ home: root, s: root, war: null, serverNow: () => 0, windows: { offline: { due: false, end: 0 }, tours: {} } },
    newsUnless: (known: () => boolean, text: string) => known() || told.push(text),
    ...{ news, toast: news, triumph: news, alarm: news, result: (result: Result) => told.push(result) },
    gift: (gift: Gift) => told.push(gift.from),
  };
  shell = { ui, stage: { room: null }, watchId: null, name: 'Ada' } as unknown as Shell;
});

let n = 0;
function serverSays<N extends ServerOrderName>(w: 0 | 1, c: N, args: OrderArgs<N>, waited = false): void {
  const order = { n: ++n, w, c, a: JSON.parse(JSON.stringify(packOrder(c, args))) };
  onSys(shell, order, carryOut(root, order, null), waited);
}

const battle = { won: true, foe: '', hurt: [], until: 0, mins: 90, fame: 0, win: [], ttl: [] };
const keepTaken = { result: { ...battle, k: 'keep', kp: 0, tier: 'take' } } as const;
const words = { tr: '', en: '', from: '' };
const gift = { reward: { gold: 10 }, ...words };

test('what has ended gets a card with what it brought, small prizes a slip, and letters their own dialog', () => {
  serverSays(1, '_pvpRes', keepTaken);
  serverSays(0, '_gift', { ...gift, id: 1, why: 'raceslot', place: 2 });
  serverSays(0, '_gift', { ...gift, id: 2, why: 'race' });
  serverSays(0, '_gift', { ...gift, id: 6, why: 'hunt', place: 4, coins: 7 });
  serverSays(0, '_gift', { ...gift, id: 3, why: 'kk' });
  serverSays(0, '_gift', { ...gift, id: 4, from: 'Ece' });
  serverSays(0, '_gift', { ...gift, id: 5, why: 'war' });
  const gold = [{ text: expect.stringMatching(/\d/) }];
  expect(told).toMatchObject([
    {
      won: true,
      title: expect.stringContaining('Great Keep'),
      gains: [...gold, { text: expect.stringContaining('+10%') }],
      go: { label: expect.stringMatching(/guards/) },
    },
    { title: expect.stringContaining('Realm Race'), text: expect.stringContaining('place 2'), gains: gold },
    expect.stringMatching(/Realm Race: .*\d/),
    { text: expect.stringContaining('hunters: 4'), gains: [...gold, { text: '+7 Alliance Coins' }] },
    expect.stringContaining('Ece'),
    expect.stringMatching(/declaration of war .* gold back.*\d/),
  ]);
});

test('all that a felled boss or a taken keep brings lies on one card', () => {
  const cards: Result[] = [];
  const result = (one: Result) => cards.push(one);
  Object.assign(shell.ui, { moments: [cards], results: [], result });
  const prize = { mats: { star: 8 }, relic: '', hero: 0, titan: 0, fame: 0, rank: 6 } as const;
  const who = ['Bo', 'Can', 'Ece', 'Ada'].map((name, i) => ({ name, dmg: 400 - 100 * i }));
  serverSays(0, '_wbPrize', { ...prize, boss: bossSign(1), gold: 759_000, fall: { tier: 1, total: 1000, who } });
  const fight = { trip: 1, fallen: [], damage: 9, until: 0 } as const;
  serverSays(0, '_wbRep', { ...fight, outcome: 1, boss: bossSign(1), gold: 28_800 });
  serverSays(1, '_pvpRes', keepTaken);
  serverSays(1, '_gift', { ...gift, reward: { gold: 70 }, id: 6, why: 'keep' });
  const gains = cards.map((card) => card.gains?.map(({ text }) => text).join());
  expect(gains).toEqual([expect.stringMatching(/759K.*×8.*28.8K/), expect.stringMatching(/\+90K.*\+10%.*70K/)]);
  // The first three, and himself wherever he came in.
  expect(cards[0]?.rows).toEqual([
    ['🥇 Bo', expect.stringMatching(/400.*40%/), false],
    ['🥈 Can', expect.stringContaining('30%'), false],
    ['🥉 Ece', expect.stringContaining('20%'), false],
    ['7. Ada (you)', expect.stringContaining('10%'), true],
  ]);
  expect(told).toEqual([]);
});

test('a keep that changes hands is told to all of the alliance, and its end once to each', () => {
  const line = {
    id: 1,
    ch: 'a',
    time: 0,
    args: { kp: 1, name: 'Ada', hero: 'Bo', tag: 'WLF', ally: 'Wolves' },
  } as const;
  for (const sys of ['keep.sys.gateThem', 'keep.sys.taken', 'keep.sys.lost', 'keep.sys.gateUs', 'keep.sys.won'])
    onKeepLine(shell, { ...line, sys });
  expect(told).toMatchObject([
    expect.stringMatching(/Sister Keep: \[WLF\] broke/),
    { title: expect.stringContaining('Sister Keep is yours'), text: expect.stringContaining('Ada') },
    {
      won: false,
      title: expect.stringContaining('Sister Keep is lost'),
      text: expect.stringContaining('[WLF] Wolves'),
    },
    { title: expect.stringContaining('Sister Keep') },
  ]);
  told = [];
  serverSays(1, '_pvpRes', keepTaken);
  onKeepLine(shell, { ...line, sys: 'keep.sys.won', args: { kp: 0 } });
  expect(told).toHaveLength(1);
  told = [];
  // Who hasn't read of the storming by the end of the war reads of the end alone.
  onKeepLine(shell, { ...line, sys: 'keep.sys.taken' });
  const [stormed] = told as Result[];
  const before = stormed?.known?.();
  onKeepLine(shell, { ...line, id: 2, sys: 'keep.sys.won' });
  expect([before, stormed?.known?.()]).toEqual([false, true]);
  // Who has lost it hears at the end who has it, though he didn't fight.
  told = [];
  onKeepLine(shell, { ...line, id: 3, sys: 'keep.sys.over' });
  expect(told).toMatchObject([{ won: false, rows: [[expect.anything(), '[WLF] Wolves']] }]);
  // Who plans the war in a window hears of the fall while the keep can still be won back; who goes there hears it once.
  told = [];
  const alarm = vi.fn();
  Object.assign(shell.ui, { overlaid: true, alarm, windows: { pvp: { keep() {} }, tours: {} } });
  onKeepLine(shell, { ...line, id: 3, sys: 'keep.sys.lost' });
  const [fall] = told as Result[];
  const unread = fall?.known?.();
  const [text, go] = alarm.mock.lastCall ?? [];
  go.run();
  expect([text, unread, fall?.known?.()]).toEqual([expect.stringContaining('Wolves'), false, true]);
  told = [];
  // Whoever watches the war of one keep sees what becomes of that one alone.
  vi.stubGlobal('document', { getElementById: () => ({ dataset: { war: '0' } }) });
  for (const kp of [0, 1])
    onKeepLine(shell, { ...line, id: 4 + kp, sys: 'keep.sys.taken', args: { ...line.args, kp } });
  expect(told).toMatchObject([{ title: expect.stringContaining('Sister Keep is yours') }]);
});

test('whoever comes into a war hears once who has taken the keeps, and after it nothing old', () => {
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: stored.set.bind(stored),
  });
  const { from, to } = keepWarWindow(Date.UTC(2026, 11, 25));
  const change = (id: number, kp: number, lost: boolean, time = from + id) =>
    ({ id, ch: 'a', time, sys: `keep.sys.${lost ? 'lost' : 'taken'}`, args: { kp, name: 'Ada' } }) as const;
  const lines = [change(1, 1, true, from - 1), change(2, 0, true), change(3, 1, true), change(4, 0, false)];
  // The clock of the server was ahead when it wrote this one.
  lines.push(change(5, 1, false, to + 1));
  const comeAt = (now: number) => keepLinesMissed({ ...shell, session: { serverNow: () => now } } as Shell, lines);
  comeAt(to + 1);
  expect(told).toEqual([]);
  comeAt(from + 9);
  comeAt(from + 10);
  expect(told).toMatchObject([
    { title: expect.stringContaining('Great Keep is yours') },
    { won: false, title: expect.stringContaining('Sister Keep is lost') },
  ]);
  // It is taken back before he has read of its fall.
  const [, fall] = told as Result[];
  onKeepLine(shell, change(5, 1, false));
  expect(fall?.known?.()).toBe(true);
});

test('a hero who changes his lord is told of on both sides, also to a lord who was away', () => {
  const hero = newHero(root, 12, 'warrior', 'brave');
  Object.assign(hero, { name: 'Ece', sale: { ask: 100, until: 999 } });
  root.heroes.push(hero);
  const report = { cities: [{ world: 0, since: root.time }] } as unknown as OfflineReport;
  root.time += 60;
  shell.ui.windows.offline.end = root.time;
  serverSays(0, '_xfLock', { hero: hero.id, sale: 1, buyer: 'Bo' });
  serverSays(0, '_xfGain', { sale: 1, gold: 50, kind: 's', name: 'Ece' });
  serverSays(0, '_xfIn', { sale: 2, hero: { name: 'Can', cls: 'warrior', level: 9 }, gold: 10, seller: 'Bo' });
  expect(told).toEqual([
    expect.stringMatching(/Bo made an offer for Ece/),
    expect.stringMatching(/Ece left.*50/),
    expect.stringMatching(/Can .*9.* arrived from Lord Bo/),
  ]);
  expect(homeNews(shell.ui, report)).toHaveLength(3);
});

test('a raid on the city is shown before its news, which would give away the end', async () => {
  root.heroes.push(newHero(root, 40, 'warrior', 'normal'));
  const shown = vi.fn(async (fight: BattleRecord) => told.push(`${fight.ours.length}:${fight.theirs.length}`) > 0);
  const defence = (...[result, foe, part, rally]: Parameters<FightDoor['defence']>) =>
    raidDefenceLog(result, foe, 'Ada', part, 0, rally);
  const sawResult = () => false;
  const fights = { defence, showLiveFight: shown, sawResult, watchAction: () => ({ label: '', run() {} }) };
  shell.fights = fights as unknown as FightDoor;
  const attackers = [{ name: 'Can', cls: 'warrior', level: 1, hp: 1, atk: 1, cd: 1 }];
  const raid = { part: 'treasury', seed: 7, kind: 'raid', attackers, helpers: [], bonus: 0 } as const;
  const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
  serverSays(0, '_raidHit', { ...raid, ...how, foe: 'Bo' });
  expect(told).toEqual([expect.stringMatching(/^\d+:1$/)]);
  await vi.waitFor(() => expect(told[1]).toMatchObject({ title: expect.stringContaining('Bo') }));
});

test('an answer of another release that can’t be told leaves the next one its word', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const prize = { mats: {}, relic: '', hero: 0, titan: 0, fame: 0, rank: 0, boss: bossSign(1), gold: 9 } as const;
  const a = JSON.parse(JSON.stringify(packOrder('_wbPrize', prize)));
  onSys(shell, { n: ++n, w: 0, c: '_wbPrize', a }, { gold: 9 });
  serverSays(0, '_wbPrize', prize);
  expect(told).toHaveLength(1);
});

test('the report knows what has ended in either city, however old they are', () => {
  const { realm } = root;
  if (!realm) throw new Error('no realm');
  Object.assign(root, { time: 700_000 });
  Object.assign(realm, { time: 60_000 });
  const report = { cities: [{ world: 1, since: realm.time }] } as unknown as OfflineReport;
  Object.assign(shell.ui.windows.offline, { due: true, end: root.time });
  serverSays(1, '_pvpRes', keepTaken, true);
  // Until he reads it both go on, and their sums of small steps drift apart.
  for (let step = 0; step < 500; step++) {
    root.time += STEP_DT;
    realm.time += STEP_DT;
  }
  expect([told, homeNews(shell.ui, report)]).toMatchObject([[], [{ go: { act: 'homeKeep', v: '0' } }]]);
});

test('what happened while the lord was away stands first in its report, and nowhere else', () => {
  const { realm } = root;
  if (!realm) throw new Error('no realm');
  serverSays(0, '_gift', { ...gift, id: 1, why: 'raceweek' });
  root.time = realm.time = 1;
  const since = [root, realm].map(({ time }) => time);
  root.time = realm.time = 60;
  told = [];
  Object.assign(shell.ui.windows.offline, { due: true, end: root.time });
  serverSays(0, '_gift', { ...gift, id: 2, why: 'raceday', place: 3 }, true);
  serverSays(1, '_keep', { great: 0, sister: 0, bonus: 0.1 }, true);
  const report = { cities: since.map((time, world) => ({ world, since: time })) } as unknown as OfflineReport;
  const lines = () => homeNews(shell.ui, report).map(({ text, go }) => [text, go?.act]);
  expect(lines()).toEqual([
    [expect.stringContaining('holds a Sky Keep'), 'homeKeep'],
    [expect.stringContaining('place 3'), undefined],
  ]);
  serverSays(1, '_pvpRes', keepTaken, true);
  expect(lines()[0]).toEqual([expect.stringContaining('Great Keep is now'), 'homeKeep']);
  expect(lines()).toHaveLength(2);
  const raid = { ...{ trip: 1, fallen: [], lock: 0, won: false, bounced: false, sleep: false }, report: 1, gold: 0 };
  serverSays(0, '_raidRep', { ...raid, foe: 'Bo', moves: [] }, true);
  expect(lines()[1]).toEqual([expect.stringContaining('raid on Bo'), 'reports']);
  serverSays(1, '_pvpRes', { result: { ...battle, k: 'def', won: false, foe: 'Bo', mins: 0 } }, true);
  expect(lines()[2]).toEqual([expect.stringContaining('Bo beat our team'), 'pvp']);
  expect(told).toEqual([]);
  serverSays(0, '_gift', { ...gift, id: 3, from: 'Ece' }, true);
  expect(told).toEqual([expect.stringContaining('Ece')]);

  // He is back, and the report still waits: what he does and what comes now has its own words.
  root.time = realm.time = 65;
  told = [];
  const before = lines();
  serverSays(0, '_shield', { kind: 'h8' });
  serverSays(0, '_raidRep', { ...raid, foe: 'Can', moves: [] });
  expect(told).toEqual([expect.anything(), expect.objectContaining({ title: expect.stringContaining('Can') })]);
  expect(lines()).toEqual(before);
});

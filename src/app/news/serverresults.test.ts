import { beforeEach, expect, test, vi } from 'vitest';
import { fmtNum, t } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { lineText } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { keepWarWindow } from '../../core/tables/keep';
import { STEP_DT } from '../../core/tables/tuning';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { City } from '../../core/types/city';
import type { News, Told } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { newDesk, noteHeard, putDown, slipText } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import { Turns } from '../../game/news/turns';
import { bossSign } from '../../game/online/foes';
import { LOOTED_MS } from '../../game/online/war';
import { type OrderArgs, packOrder, type ServerOrderName } from '../../game/orders/commands';
import { carryOut } from '../../game/orders/serverorders';
import type { ChatMessage } from '../../net/records/chat';
import type { WarState } from '../../net/records/war';
import { homeNews } from '../../windows/dialogs/homenews';
import { raidDefenceLog } from '../../windows/war/fights';
import type { FightDoor, Shell } from '../context';
import { heroMarket } from '../doors/heromarket';
import { Dangers } from '../hud/dangers';
import { RaidTale } from '../hud/raidtale';
import { atItsPlace, waitingNews } from '../hud/speak';
import { tellShutOut } from '../hud/turnedback';
import { siegeEnd } from './ends';
import { keepLinesMissed, onKeepLine } from './keepnews';
import { onSys } from './serverresults';

vi.mock('../../art/sound/mixer', () => ({ playCue() {} }));
vi.mock('../../windows/dialogs/frame', () => ({
  openModal: (_: unknown, html: string) => told.push(html),
  closeModal() {},
}));
vi.mock('../hud/scene', async (real) => ({ ...(await real<object>()), mayShowFilm: () => true }));
vi.mock('../../windows/window', async (real) => ({ ...(await real<object>()), PanelWindow: class {} }));

let root: City;
/** Answers to his own orders. */
let told: string[];
let shell: Shell;
const desk = (): readonly News[] => shell.ui.desk.list;
const texts = (): string[] => desk().map(({ text }) => text);
const clear = (): void => void Object.assign(shell.ui.desk, newDesk());

beforeEach(() => {
  root = newCity(1);
  root.realm = newCity(2, 1);
  for (const city of [root, root.realm]) city.incomeHist = [{ ...city.income, tax: 1000 }];
  told = [];
  vi.stubGlobal('document', { getElementById: () => null });
  const ui = {
    home: root,
    s: root,
    war: null,
    serverNow: () => 0,
    windows: { tours: {} },
    desk: newDesk(),
    turns: new Turns(),
    calm: { card: null },
    keepAttacks: new Map(),
    tale: new RaidTale(),
    dangers: new Dangers(),
    toast: (text: string) => told.push(text),
    tell: (news: Told) => putDown(shell.ui.desk, spokenNews(news), 0),
    heard: (k: string) => noteHeard(shell.ui.desk, k, 0),
  };
  const session = { serverNow: () => 0 };
  shell = { ui, session, stage: { room: null }, watchId: null, name: 'Ada' } as unknown as Shell;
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

test('whoever has taken a hill reads what it is worth to him, and why it pays less than was announced', () => {
  const hill = { ...battle, k: 'hill', hl: 1, tier: 'take', mins: 40, fame: 15, had: 20, fight: 5 } as const;
  serverSays(1, '_pvpRes', { result: hill });
  const text = expect.stringMatching(/is ours.*7 days.*\+10% tax.*~6,000 gold an hour.*already paid 20 minutes/);
  expect(desk()).toMatchObject([{ k: 'battle 5', text }]);
});

test('a hill that is lost stays in the list behind the bell once he has heard of it', () => {
  serverSays(1, '_pvpRes', { result: { ...battle, won: false, k: 'hill', hl: 1, lost: true, regain: HOUR_MS } });
  const [news] = desk();
  expect(news?.text).toMatch(/has taken our hill.*Protected until .*: then we can take it back/);
  noteHeard(shell.ui.desk, news?.k ?? '', 0);
  expect(shell.ui.desk.losses).toMatchObject([{ msg: expect.stringContaining(t('pvp.hill.1')) }]);
});

test('who has lost the way to a hill reads whose it is now, and his log why it brought him nothing', () => {
  const lost = { ...battle, won: false, foe: 'Elm', k: 'field', hl: 2, mins: 0, fight: 6 } as const;
  serverSays(1, '_pvpRes', { result: lost });
  expect(desk()).toMatchObject([{ text: expect.stringMatching(/Elm had.*They go on to Red Ridge/) }]);
  const [line] = root.realm?.log.slice(-1) ?? [];
  expect(line && lineText(line)).toMatch(/we lost to Elm\. That day’s prize had been paid already/);
});

test('what has ended gets a card with what it brought, small prizes a slip, and letters their own dialog', () => {
  serverSays(1, '_pvpRes', keepTaken);
  serverSays(0, '_gift', { ...gift, id: 1, why: 'raceslot', place: 2 });
  serverSays(0, '_gift', { ...gift, id: 2, why: 'race' });
  serverSays(0, '_gift', { ...gift, id: 6, why: 'hunt', place: 4, coins: 7 });
  serverSays(0, '_gift', { ...gift, id: 3, why: 'kk' });
  serverSays(0, '_gift', { ...gift, id: 4, from: 'Ece' });
  serverSays(0, '_gift', { ...gift, id: 5, why: 'war' });
  const gold = [{ text: expect.stringMatching(/\d/) }];
  expect(desk()).toMatchObject([
    {
      rank: 'moment',
      title: expect.stringContaining('Great Keep'),
      gains: [...gold, { text: expect.stringContaining('+10%') }],
      go: { label: expect.stringMatching(/guards/) },
    },
    {
      rank: 'end',
      title: expect.stringContaining('Realm Race'),
      text: expect.stringContaining('#2'),
      gains: gold,
      go: { act: 'race' },
    },
    { rank: 'word', title: expect.stringContaining('Realm Race'), gains: gold, hit: 0 },
    { text: expect.stringContaining('hunters: 4'), gains: [...gold, { text: '+7 Alliance Coins' }] },
    { window: 'gifts', title: expect.stringContaining('Ece'), gift: { w: 0 } },
    { text: expect.stringMatching(/declaration of war .* gold back/), gains: gold },
  ]);
});

test('how a caravan fared is told once, also to a lord whose own heroes rode with it', () => {
  const loot = { gold: 0, goods: {}, mats: {} };
  const hit = {
    direction: 'to',
    name: 'Lena',
    foe: 'Kemal',
    by: 7,
    won: false,
    loot,
    escorts: 'Ada',
    fell: 1,
  } as const;
  const escort = { trip: 1, fallen: [5], foe: 'Lena', attacker: 'Kemal', car: 'held' } as const;
  serverSays(1, '_carHit', { ...hit, report: 8 });
  serverSays(1, '_helpRep', { ...escort, report: 8 });
  expect(desk()).toMatchObject([
    { title: expect.stringMatching(/is safe/), text: expect.stringMatching(/from Lena fought off Kemal.* 1 .*fell/) },
  ]);
  // The report of his time away has told him.
  clear();
  shell.ui.tell({ k: 'away', rank: 'home', text: '', report: { cities: [] } as unknown as OfflineReport });
  serverSays(1, '_carHit', { ...hit, report: 9 }, true);
  serverSays(1, '_helpRep', { ...escort, report: 9 }, true);
  expect(desk()).toMatchObject([{ k: 'away' }]);
  // An ally's caravan.
  clear();
  serverSays(1, '_helpRep', { ...escort, report: 10 });
  expect(texts()).toEqual([
    expect.stringMatching(/defended the caravan of Lena against Kemal\. 1 of your escort fell/),
  ]);
});

test('what a caravan has brought is told once, with its arrival', () => {
  serverSays(1, '_gift', { ...gift, id: 1, from: 'Ece', why: 'caravan' });
  const load = { gold: 77, goods: {}, mats: {} };
  serverSays(1, '_caravan', { direction: 'to', name: 'Ece', fame: 2, robbed: false, load });
  expect(desk()).toMatchObject([{ text: expect.stringMatching(/from Ece arrived/), gains: [{ text: '+77' }], hit: 1 }]);
});

test.each([
  ['says when it will be there', false, /33.* · there at \d/],
  ['promises no hour once it has long been on its way', true, /33\D*$/],
])('a caravan that he has sent %s', (_, waited, says) => {
  Object.assign(root.realm ?? {}, { treasury: 100 });
  serverSays(1, '_fsend', { id: 1, gold: 33, goods: {}, to: 'Ece', name: 'Ece', road: 9e5 }, waited);
  expect(told).toEqual([expect.stringMatching(says)]);
});

test('all that a felled boss or a taken keep brings lies on one card', () => {
  const prize = { mats: { star: 8 }, relic: '', hero: 0, titan: 0, fame: 0, rank: 6 } as const;
  const who = ['Bo', 'Can', 'Ece', 'Ada'].map((name, i) => ({ name, dmg: 400 - 100 * i }));
  serverSays(0, '_wbPrize', { ...prize, boss: bossSign(1), gold: 759_000, fall: { tier: 1, total: 1000, who } });
  const fight = { trip: 1, fallen: [], damage: 9, until: 0 } as const;
  serverSays(0, '_wbRep', { ...fight, outcome: 1, boss: bossSign(1), gold: 36_000 });
  serverSays(1, '_pvpRes', keepTaken);
  serverSays(1, '_gift', { ...gift, reward: { gold: 70 }, id: 6, why: 'keep' });
  const gains = desk().map((card) => card.gains?.map(({ text }) => text).join());
  expect(gains).toEqual([expect.stringMatching(/759K.*×8.*28.8K/), expect.stringMatching(/\+90K.*\+10%.*70K/)]);
  // The first three, and himself wherever he came in.
  expect(desk()[0]?.rows).toEqual([
    ['🥇 Bo', expect.stringMatching(/400.*40%/), false],
    ['🥈 Can', expect.stringContaining('30%'), false],
    ['🥉 Ece', expect.stringContaining('20%'), false],
    ['7. Ada (you)', expect.stringContaining('10%'), true],
  ]);
});

test('of a keep that changes hands all of the alliance hears the last word, and of its end once', () => {
  const args = { kp: 1, name: 'Ada', hero: 'Bo', tag: 'WLF', ally: 'Wolves' };
  let id = 0;
  const line = (sys: string, kp = 1): void =>
    onKeepLine(shell, { id: ++id, ch: 'a', time: 0, sys, args: { ...args, kp } });
  line('keep.sys.gateThem');
  line('keep.sys.gateThem', 0);
  line('keep.sys.held', 0);
  clear();
  expect([...shell.ui.keepAttacks.values()]).toMatchObject([
    { text: expect.stringMatching(/Sister Keep: \[WLF\] broke/) },
  ]);
  line('keep.sys.taken');
  expect(shell.ui.keepAttacks.size).toBe(0);
  expect(desk()).toMatchObject([
    { title: expect.stringContaining('Sister Keep is yours'), text: expect.stringContaining('Ada') },
  ]);
  line('keep.sys.lost');
  line('keep.sys.gateUs');
  expect(desk()).toMatchObject([
    { bad: true, title: expect.stringContaining('Sister Keep is lost'), text: expect.stringContaining('[WLF] Wolves') },
  ]);
  // Who has fought hears of the end with what it brought him; his alliance is told right after it.
  clear();
  serverSays(1, '_pvpRes', keepTaken);
  line('keep.sys.won', 0);
  expect(desk()).toHaveLength(1);
  // Who has lost it hears at the end who has it, though he didn't fight.
  line('keep.sys.over');
  expect(desk()[1]).toMatchObject({ bad: true, rows: [[expect.anything(), '[WLF] Wolves']] });
  // Whoever watches the war of one keep sees what becomes of that one alone.
  clear();
  vi.stubGlobal('document', { getElementById: () => ({ dataset: { war: '0' } }) });
  for (const kp of [0, 1]) line('keep.sys.taken', kp);
  expect(desk()).toMatchObject([{ title: expect.stringContaining('Sister Keep is yours') }]);
});

test.each([true, false])('what a keep brings is told to whom it comes: a New Realm %s', (realm) => {
  if (!realm) delete root.realm;
  onKeepLine(shell, { id: 1, ch: 'a', time: 0, sys: 'keep.sys.won', args: { kp: 1 } });
  const [{ gains = [], go } = {}] = desk();
  expect([gains.length, go?.label]).toEqual(realm ? [1, t('home.guards')] : [0, t('pvp.tab.keep')]);
});

test('whoever comes into a war hears once who has taken the keeps, and after it nothing old', () => {
  const { from, to } = keepWarWindow(Date.UTC(2026, 11, 25));
  const change = (id: number, kp: number, lost: boolean, time = from + id) =>
    ({ id, ch: 'a', time, sys: `keep.sys.${lost ? 'lost' : 'taken'}`, args: { kp, name: 'Ada' } }) as const;
  const lines: ChatMessage[] = [
    change(1, 1, true, from - 1),
    change(2, 0, true),
    change(3, 1, true),
    change(4, 0, false),
  ];
  // The clock of the server was ahead when it wrote this one.
  lines.push(change(5, 1, false, to + 1));
  const comeAt = (now: number) => keepLinesMissed({ ...shell, session: { serverNow: () => now } } as Shell, lines);
  comeAt(to + 1);
  expect(desk()).toEqual([]);
  comeAt(from + 9);
  expect(desk()).toMatchObject([
    { title: expect.stringContaining('Great Keep is yours') },
    { bad: true, title: expect.stringContaining('Sister Keep is lost') },
  ]);
  for (const { k } of desk()) shell.ui.heard(k);
  comeAt(from + 10);
  expect(desk()).toEqual([]);
  // A gate that fell long ago is no news: the keep is still his.
  clear();
  lines.push({ ...change(6, 0, false), sys: 'keep.sys.gateThem' });
  comeAt(from + 30 * 60_000);
  expect(desk()).toHaveLength(2);
});

test('a hero who changes his lord is told of on both sides, also to a lord who was away', () => {
  const hero = newHero(root, 12, 'warrior', 'brave');
  Object.assign(hero, { name: 'Ece', sale: { ask: 100, until: 999 } });
  root.heroes.push(hero);
  const report = { cities: [{ world: 0, since: root.time }] } as unknown as OfflineReport;
  root.time += 60;
  serverSays(0, '_xfLock', { hero: hero.id, sale: 1, buyer: 'Bo' });
  serverSays(0, '_xfGain', { sale: 1, gold: 50, kind: 's', name: 'Ece' });
  serverSays(0, '_xfIn', { sale: 2, hero: { name: 'Can', cls: 'warrior', level: 9 }, gold: 10, seller: 'Bo' });
  expect(texts()).toEqual([
    expect.stringMatching(/Bo made an offer for Ece/),
    expect.stringMatching(/Ece left.*50/),
    expect.stringMatching(/Can .*9.* arrived from Lord Bo/),
  ]);
  expect(homeNews(shell.ui, report)).toHaveLength(3);
});

test('the market counts the offers that wait for him, in both cities', () => {
  const heroes = [0, 1, 1].map((w, i) => {
    const city = (w && root.realm) || root;
    const hero = newHero(city, 12, 'warrior', 'brave');
    // He finishes an errand before he leaves.
    Object.assign(hero, { sale: { ask: 100, until: 999 }, state: 'away', mis: 4 });
    city.heroes.push(hero);
    serverSays(w ? 1 : 0, '_xfLock', { hero: hero.id, sale: i + 1, buyer: 'Bo' });
    return hero.id;
  });
  const market = heroMarket({ ...shell, root });
  expect(market?.dot()).toBe(3);
  serverSays(1, '_xfGo', { hero: heroes[2] ?? -1, sale: 3, buyer: 'Bo' });
  expect(market?.dot()).toBe(2);
});

test('a raid on the city is shown before its news, which would give away the end and lies ready all the same', async () => {
  root.heroes.push(newHero(root, 40, 'warrior', 'normal'));
  let begin = (): void => {};
  const shown = (fight: BattleRecord, name: string) => {
    told.push(`${fight.epic?.sum?.heroes.join(':')} ${name}`);
    return new Promise<void>((settle) => {
      begin = settle;
    });
  };
  const defence = (...[result, foe, part, rally]: Parameters<FightDoor['defence']>) =>
    raidDefenceLog(result, foe, 'Ada', part, 0, rally);
  const fights = { defence, showLiveFight: shown };
  shell.fights = fights as unknown as FightDoor;
  const attackers = [{ name: 'Can', cls: 'warrior', level: 1, hp: 1, atk: 1, cd: 1 }];
  const raid = { part: 'treasury', seed: 7, kind: 'raid', attackers, helpers: [], bonus: 0 } as const;
  const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
  serverSays(0, '_raidHit', { ...raid, ...how, foe: 'Bo' });
  await vi.waitFor(() => expect(told).toEqual([expect.stringMatching(/^(\d+):1 .*Bo → .* 1 hero against \1,/)]));
  const { lying } = shell.ui.turns;
  expect(desk()).toMatchObject([{ title: expect.stringContaining('Bo') }]);
  expect([...lying]).toEqual(desk().map(({ k }) => k));
  expect(waitingNews(shell.ui)).toEqual([]);
  begin();
  await vi.waitFor(() => expect(lying.size).toBe(0));
  expect(waitingNews(shell.ui)).toEqual(desk());
});

test.each([
  ['the weakest', 0, 15, 'mapBoss'],
  ['one who has healed until somebody comes', 0, 40, 'report'],
  ['one made for thousands of fights', 4, 15, 'report'],
])('the last blow is offered only where one is enough: %s', (_, tier, left, act) => {
  const fight = { trip: 1, fallen: [], damage: 9, until: 0, gold: 0, report: 5 } as const;
  serverSays(0, '_wbRep', { ...fight, outcome: 0, boss: bossSign(tier), left });
  expect(desk()[0]?.go?.act).toBe(act);
});

test.each([
  ['once it has heard how it ended', false],
  ['before this page hears of it', true],
])(
  'who turns back at the shield that a raid has brought stands on its slip, and nowhere else: raised %s',
  (_, early) => {
    const march = { id: 3, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home' } as const;
    const war: WarState = { me: 1, now: 0, marches: [{ ...march, n: 3, part: 'treasury', depart: 0, arrive: 60_000 }] };
    Object.assign(shell.ui, { war, onScreen: {}, view: {} });
    const raise = (): void => {
      shell.ui.war = { ...war, shield: LOOTED_MS + 500 };
      tellShutOut(shell.ui, shell.ui.war);
    };
    if (early) raise();
    const attackers = [{ name: 'Can', cls: 'warrior', level: 99, hp: 9e9, atk: 9e9, cd: 1, u: 7 }];
    const raid = { part: 'treasury', seed: 7, kind: 'raid', attackers, helpers: [], bonus: 0 } as const;
    const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
    serverSays(0, '_raidHit', { ...raid, ...how, foe: 'Bo' });
    raise();
    expect(desk().map(slipText)).toEqual([
      expect.stringMatching(/Bo attacked .* shield until \d\d:\d\d\. Kara turns back/),
    ]);
  },
);

test.each([
  ['for the next raid, until that strikes', 60_000, 0, ['muster', undefined], {}],
  ['for the next raid where a boss has struck', 60_000, 0, ['muster', undefined], { kind: 'wb1', bossShare: 0.1 }],
  ['for nobody whom a shield turns away', 60_000, 90_000, [undefined, undefined], {}],
])('a strike that has ended his call to the wall offers another: %s', (_, arrive, shield, ways, boss) => {
  const march = { id: 3, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home' } as const;
  const next = { ...march, n: 3, part: 'treasury', depart: 0, arrive } as const;
  const { ui } = shell;
  Object.assign(ui, { war: { me: 1, now: 0, marches: [next], shield }, onScreen: {}, view: {}, watching: null });
  root.heroes.push(newHero(root, 60, 'warrior', 'normal'));
  root.muster = root.time + 600;
  const attackers = [{ name: 'Can', cls: 'warrior', level: 1, hp: 1, atk: 1, cd: 1 }];
  const raid = { part: 'treasury', seed: 7, kind: 'raid', attackers, helpers: [], bonus: 0 } as const;
  const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
  serverSays(0, '_raidHit', { ...raid, ...how, ...boss, foe: 'Bo' });
  const [news] = desk();
  if (!news) throw new Error('nothing told');
  const offered = [0, arrive].map((now) => atItsPlace({ ...ui, serverNow: () => now } as typeof ui, news).go?.act);
  expect(offered).toEqual(ways);
});

test('while the film of a lost battle is made ready nothing else speaks of the shield', async () => {
  let begins = (): void => {};
  const film = new Promise<void>((settle) => {
    begins = settle;
  });
  shell.fights = { defence: () => ({ ours: [], theirs: [] }), showLiveFight: () => film } as unknown as FightDoor;
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: 60_000 }];
  const war: WarState = { me: 1, now: 0, marches: [], robbers, shield: LOOTED_MS };
  Object.assign(shell.ui, { war, onScreen: {}, view: {} });
  const attackers = [{ name: 'Can', cls: 'warrior', level: 99, hp: 9e9, atk: 9e9, cd: 1, u: 7 }];
  const raid = { part: 'treasury', seed: 7, kind: 'raid', attackers, helpers: [], bonus: 0 } as const;
  const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
  serverSays(0, '_raidHit', { ...raid, ...how, foe: 'Bo' });
  tellShutOut(shell.ui, war);
  expect(desk()).toHaveLength(1);
  begins();
  await vi.waitFor(() => expect(texts()).toEqual([expect.anything(), expect.stringContaining('Ivo')]));
});

test.each([
  ['where his allies have won some', 900, /plundered.*too little damage/],
  ['where there was none', 0, /no gold to take/],
])('a lord without a share of a rally’s gold reads why: %s', (_, gold, says) => {
  const trip = { trip: 1, fallen: [], lock: 0, bounced: false, sleep: false, moves: [], rally: 2 } as const;
  serverSays(0, '_raidRep', { ...trip, won: true, foe: 'Bo', report: 21, gold: 0, mates: [{ name: 'Ada', gold }] });
  expect(desk().at(-1)?.text).toMatch(says);
});

test('an end says who it was, whom it has cost, and what can be done next', () => {
  const hero = newHero(root, 12, 'warrior', 'brave');
  hero.name = 'Ece Winged';
  for (const city of [root, root.realm]) city?.heroes.push(hero);
  const MINUTE = 60_000;
  const attackers = [{ name: 'Can', cls: 'warrior', level: 99, hp: 9e9, atk: 9e9, cd: 1, u: 7 }];
  const raid = {
    part: 'treasury',
    seed: 7,
    kind: 'raid',
    attackers,
    helpers: [],
    bonus: 0,
    peace: 240 * MINUTE,
  } as const;
  const how = { bossShare: 0, capMinutes: 0, tactic: 'storm', route: 'gates', engines: [] } as const;
  const trip = { trip: 1, fallen: [hero.id], lock: 0, bounced: false, sleep: false, moves: [], rally: 2 } as const;
  const win = { stars: 0, gold: 0, ley: 0, hurt: [hero.id], crew: [], mech: [], cost: 0, eng: [], fix: 0 } as const;
  const arena = { ...battle, k: 'arena', foe: 'Bo', mins: 10, fame: 10, until: 60 * MINUTE } as const;
  const rally = [7, 8].map((u) => ({ u, n: `Lord${u}` }));
  serverSays(0, '_raidHit', { ...raid, ...how, foe: 'Bo', rally, land: 2 });
  const mates = [{ name: 'Ada', gold: 227_000 }];
  const home = Date.UTC(2026, 0, 5, 12, 40);
  serverSays(1, '_raidRep', {
    ...trip,
    lock: Date.UTC(2026, 0, 5, 18, 10),
    won: true,
    foe: 'Bo',
    report: 12,
    gold: 900,
    mates,
    home,
    tac: ['storm', 'gates'],
    land: 1,
    moves: ['horn'],
    stood: [
      { name: 'Nils', n: 4 },
      { name: 'Rosa', n: 6 },
    ],
  });
  serverSays(0, '_raidRep', { ...trip, won: false, foe: 'Bo', report: 13, gold: 0, bounced: true, turned: 'bought' });
  serverSays(1, '_kkWin', { win: { ...win, foe: 'Bo', until: 30 * MINUTE, battle: 9, rating: -8 } });
  serverSays(1, '_pvpRes', { result: { ...arena, hurt: [hero.id], fight: 4, honor: 15 } });
  const told = desk().map(({ k, title, text, gains = [], rows = [], watch, go }) =>
    [
      k.replace(/^_.*/, ''),
      title,
      text,
      ...gains.map((gain) => gain.text),
      ...rows.flat(),
      watch?.v,
      go?.act,
      go?.v,
    ].join('|'),
  );
  expect(told).toEqual([
    expect.stringMatching(
      /Bo attacked.*2 border hexes are theirs for 24 hours.*shield.4.h, until .*Came along.Lord8.*Ece.*lost Bo.scoutRaid.7/,
    ),
    expect.stringMatching(
      /against Bo.*Together with Ada.\(\+182K\).*\+720.War Horn −[\d,.K]+.*−1 hero \(back at \d\d:10\).*Stood by Bo.Nils, Rosa \(10 heroes\).*Loot home.\d\d:40, in the New Realm.*1 border hex is yours.*Storm.met Bar the gates: no edge \(Break the gate would have beaten Bar the gates: \+15%\).*Ece.12.rivals/,
    ),
    expect.stringMatching(/against Bo.*Bo had a shield up.*−1 hero .*Ece.*13.rivals/),
    expect.stringMatching(/^siege 9.*Siege of Bo.*Rating −8.*30.min.Ece.9 .*kkAttack/),
    expect.stringMatching(/^arena 4.*Bo was beaten.*\+10K.*\+10 fame.*\+15 honor.*1.h.Ece.4.pvp/),
  ]);
});

test('over the film of a robbery nobody reads of soldiers, whom no caravan has', async () => {
  const film = vi.fn(async () => {});
  shell.fights = { report: async () => ({ ours: [1], theirs: [1] }), showLiveFight: film } as unknown as FightDoor;
  const trip = { trip: 1, fallen: [], lock: 0, bounced: false, sleep: false, moves: [], car: 'robbery' } as const;
  serverSays(1, '_raidRep', { ...trip, won: true, foe: 'Bo', report: 12, gold: 900 });
  await vi.waitFor(() =>
    expect(film).toHaveBeenCalledWith(expect.anything(), expect.stringMatching(/→ Bo$/), expect.anything()),
  );
});

test('the end of a rally’s film says what each lord has won, and its loot is told of once it is home', async () => {
  const rows: News['rows'][] = [];
  let title = '';
  const film = async (...[, name, news]: Parameters<FightDoor['showLiveFight']>) => {
    title = name;
    rows.push(news.rows);
  };
  const epic = { names: ['Ada', 'Bo'], att: 0, waves: [{ name: 'Ada' }], sum: { heroes: [20, 3] } };
  const report = async () => ({ ours: [1], theirs: [], epic });
  shell.fights = { report, showLiveFight: film } as unknown as FightDoor;
  const trip = { trip: 1, fallen: [], lock: 0, bounced: false, sleep: false, moves: [], rally: 2 } as const;
  const mates = [{ name: 'Ada', gold: 1000, fell: 3 }];
  serverSays(1, '_raidRep', { ...trip, won: true, foe: 'Bo', report: 12, gold: 900, mates });
  await vi.waitFor(() => expect(rows).toEqual([[[expect.stringContaining('Their shares'), 'Ada\u00a0(+800)']]]));
  // Under the name of the lord who leads it.
  expect(title).toMatch(/Ada → Bo · 20 heroes/);
  expect(desk()[0]?.text).toMatch(/None of yours fell, 3 of your allies’\./);
  clear();
  const back = { trip: 1, fame: 0, foe: 'Bo', boss: false } as const;
  const loot = { gold: 900, goods: {}, mats: {} };
  // Where nobody came home with it the end of the fight has told all, and would be given away before.
  serverSays(1, '_raidBack', { ...back, loot, n: 0 });
  serverSays(1, '_raidBack', { ...back, loot: { ...loot, gold: 0 }, n: 3 });
  expect(desk()).toEqual([]);
  serverSays(1, '_raidBack', { ...back, loot: { ...loot, goods: { sand: 2 } }, n: 3 });
  expect(desk()).toMatchObject([{ rank: 'word', hit: 1, text: '🐎 Home from Bo: 💰\u00a0+720, ⏳\u00a02' }]);
});

test.each([
  ['has lost more than it was paid', 700, true, /700 gold was carried off/, ['−700', '+50']],
  ['was paid more', 20, false, /the court held.*20 gold was carried off/, ['+50', '−20']],
])('a court that has held, but %s', (_, st, loss, says, gold) => {
  const siege = { foe: 'Bo', stars: 0, share: 0.3, loss: { st }, hurt: [], until: 0, now: 0, battle: 9 };
  const end = spokenNews({ k: '', ...siegeEnd({ ...siege, spare: undefined }, { st, earned: 50 }, []) });
  expect([end.bad === true, end.loss === true, end.gains?.map(({ text }) => text)]).toEqual([loss, loss, gold]);
  expect(end.text).toMatch(says);
});

test('an answer of another release that can’t be told leaves the next one its word', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const prize = { mats: {}, relic: '', hero: 0, titan: 0, fame: 0, rank: 0, boss: bossSign(1), gold: 9 } as const;
  const a = JSON.parse(JSON.stringify(packOrder('_wbPrize', prize)));
  onSys(shell, { n: ++n, w: 0, c: '_wbPrize', a }, { gold: 9 });
  serverSays(0, '_wbPrize', prize);
  expect(desk()).toHaveLength(1);
});

test('of an order that his city could not carry out he reads a sentence, and not the word between the machines', () => {
  const a = packOrder('_allyMats', {});
  onSys(shell, { n: ++n, w: 0, c: '_allyMats', a }, 'error');
  expect(told).toEqual([t('net.err.server')]);
});

/** The report of a time away that he hasn't read yet. */
function comesHome(...cities: { world: number; since: number }[]): () => ReturnType<typeof homeNews> {
  const report = { cities, end: root.time } as unknown as OfflineReport;
  shell.ui.tell({ k: 'report', rank: 'home', text: '', report });
  return () => homeNews(shell.ui, desk()[0]?.report ?? report);
}

test('titles of a season that ended while he was away have a card of their own beside the report', () => {
  const news = comesHome({ world: 0, since: root.time });
  const { treasury } = root;
  serverSays(0, '_season', { season: 3, awards: ['title:s3_power', 'box:s3_power_top3'], gems: 20 }, true);
  expect(news()).toEqual([]);
  const gold = `+${fmtNum(root.treasury - treasury)}`;
  expect(desk()[1]?.gains?.slice(-2)).toEqual([
    { icon: '💰', text: gold },
    { icon: '💎', text: '+20' },
  ]);
});

test('the report knows what has ended in either city, however old they are', () => {
  const { realm } = root;
  if (!realm) throw new Error('no realm');
  Object.assign(root, { time: 700_000 });
  Object.assign(realm, { time: 60_000 });
  const news = comesHome({ world: 1, since: realm.time });
  serverSays(1, '_pvpRes', keepTaken, true);
  // Until he reads it both go on, and their sums of small steps drift apart.
  for (let step = 0; step < 500; step++) {
    root.time += STEP_DT;
    realm.time += STEP_DT;
  }
  expect([desk().length, news()]).toMatchObject([1, [{ go: { act: 'homeKeep', v: '0' } }]]);
});

test('what happened while the lord was away stands first in its report, and nowhere else', () => {
  const { realm } = root;
  if (!realm) throw new Error('no realm');
  serverSays(0, '_gift', { ...gift, id: 1, why: 'raceweek' });
  root.time = realm.time = 1;
  const since = [root, realm].map(({ time }) => time);
  root.time = realm.time = 60;
  clear();
  const news = comesHome(...since.map((time, world) => ({ world, since: time })));
  serverSays(0, '_gift', { ...gift, id: 2, why: 'raceday', place: 3 }, true);
  serverSays(1, '_keep', { great: 0, sister: 0, bonus: 0.1 }, true);
  const lines = () => news().map(({ text, go }) => [text, go?.act]);
  expect(lines()).toEqual([
    [expect.stringContaining('holds a Sky Keep'), 'homeKeep'],
    [expect.stringContaining('#3'), undefined],
  ]);
  serverSays(1, '_pvpRes', keepTaken, true);
  expect(lines()[0]).toEqual([expect.stringContaining('Great Keep is now'), 'homeKeep']);
  expect(lines()).toHaveLength(2);
  const raid = { trip: 1, fallen: [], lock: 0, won: false, bounced: false, sleep: false, report: 1, gold: 0 };
  serverSays(0, '_raidRep', { ...raid, foe: 'Bo', moves: [] }, true);
  expect(lines()[1]).toEqual([expect.stringContaining('raid on Bo'), 'reports']);
  serverSays(1, '_pvpRes', { result: { ...battle, k: 'def', won: false, foe: 'Bo', mins: 0 } }, true);
  expect(lines()[2]).toEqual([expect.stringContaining('Bo beat our team'), 'pvp']);
  expect(desk()).toHaveLength(1);
  serverSays(0, '_gift', { ...gift, id: 3, from: 'Ece' }, true);
  expect(desk()[1]?.title).toContain('Ece');

  // He is back, and the report still waits: what he does and what comes now has its own words.
  root.time = realm.time = 65;
  const before = lines();
  serverSays(0, '_shield', { kind: 's8' });
  serverSays(0, '_raidRep', { ...raid, foe: 'Can', moves: [] });
  expect([told.length, desk()[2]?.title]).toEqual([1, expect.stringContaining('Can')]);
  expect(lines()).toEqual(before);
});

import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { ARTIFACTS } from '../../core/tables/materials';
import { RELICS } from '../../core/tables/relics';
import { cityZones } from '../../core/tables/zones';
import type { ArenaMatch, City, MissionResult } from '../../core/types/city';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import type { ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import type { News } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { hordeTick } from '../../game/defence/horde';
import { raidTick } from '../../game/defence/raids';
import { siegeRecord, siegeTick } from '../../game/defence/sieges';
import { newDesk, slipText } from '../../game/news/desk';
import { nextFlag, Turns } from '../../game/news/turns';
import { packOrder, type ServerOrderName } from '../../game/orders/commands';
import { pushEvent } from '../../game/step/events';
import { monsterById } from '../../game/step/fieldlists';
import { stepCache } from '../../game/step/stepcache';
import { GameSession } from '../../net/session';
import { resync } from '../../net/sync';
import type { ToastAction } from '../../windows/uitypes';
import { type Overlay, PanelWindow, putOnTop } from '../../windows/window';
import type { Shell } from '../context';
import { frameLoop } from '../frame';
import { GameUi } from '../gameui';
import { hearLog } from '../hud/feed';
import { raidNote } from '../hud/raidnote';
import { RaidTale } from '../hud/raidtale';
import { sceneOf } from '../hud/scene';
import { atItsPlace, CalmMoments, openWaiting, speak } from '../hud/speak';
import type { showToast } from '../hud/toast';
import { lendDesk, openDesk, tellMissed } from './memory';
import { onSys } from './serverresults';

/** Whatever happens reaches the lord once, wherever he is. */

const game = vi.hoisted(() => ({
  happens: null as (() => void) | null,
  /** Something else that happens later, in seconds of the city. */
  next: null as { at: number; run: () => void } | null,
  told: [] as string[],
  shown: [] as string[],
  /** Where the last slip leads. */
  link: undefined as ToastAction | undefined,
  /** Slips lie there until this is called. */
  leave: null as (() => void) | null,
}));
const castle = vi.hoisted(() => ({ shown: [] as string[] }));
vi.mock('../../game/step/tick', async (real) => ({
  ...(await real<object>()),
  gameTick(root: City) {
    for (const city of [root, root.realm]) if (city) city.time += 0.05;
    game.happens?.();
    game.happens = null;
    if (!game.next || root.time < game.next.at) return;
    const { run: then } = game.next;
    game.next = null;
    then();
  },
}));
vi.mock('../hud/toast', () => ({
  showToast(...[, text, , action, gains = [], manner]: Parameters<typeof showToast>) {
    if (document.hidden) return;
    game.told.push([text, ...gains.map((gain) => gain.text)].join(' '));
    game.link = action;
    const leave = (): void => manner?.leave?.(true);
    if (game.leave) game.leave = leave;
    else leave();
  },
}));
vi.mock('../../windows/dialogs/newscard', async (real) => ({
  ...(await real<object>()),
  showNews: (_: unknown, news: readonly News[]) => game.told.push(...news.map((one) => cardText(one))),
}));
vi.mock('../../windows/dialogs/frame', () => ({
  openModal: (_: unknown, html: string) => game.told.push(html),
  closeModal() {},
  dismissModal() {},
}));
vi.mock('../../windows/dialogs/offline', () => ({
  armPromise() {},
  OfflineWindow: class {},
  comeHome: (lord: GameUi, report: OfflineReport) =>
    lord.tell({ k: 'report', rank: 'home', window: 'away', text: '', report }),
  showOffline: (_: unknown, report: unknown, __: unknown, others: readonly News[]) =>
    game.told.push(...(typeof report === 'string' ? [report] : []), ...others.map((news) => cardText(news))),
}));
vi.mock('../../art/sound/mixer', () => ({ playCue() {}, setListener() {} }));
vi.mock('../../art/sound/ambience', () => ({ setRainLevel() {}, updateAmbience() {} }));
vi.mock('../../city/battles/fights', () => ({ battleSeen: () => null }));
vi.mock('../../city/sky/ambience', () => ({ ambZone: () => null }));
vi.mock('../../settings/governor', () => ({ governorSample() {}, watchFrame() {} }));
vi.mock('../hud/cover', () => ({ tellLabels() {}, coversCity: () => false, Covering: class {} }));
vi.mock('../hud/fightcam', () => ({ FightCam: class {}, leadCamera() {}, watchFight() {} }));
vi.mock('../hud/fightmark', async (real) => ({ ...(await real<object>()), markFight() {} }));
vi.mock('../hud/minimap', () => ({
  Minimap: class {
    el = {};
    update() {}
  },
}));
vi.mock('../hud/onscreen', () => ({ placeSpeakers: () => false }));
vi.mock('../../windows/press', async (original) => ({ ...(await original<object>()), lookAtButtons() {} }));
vi.mock('../hud/hallcard', async (real) => ({
  ...(await real<object>()),
  showHallCard: (lord: GameUi, { k }: News) => {
    castle.shown.push(k);
    lord.heard(k);
  },
}));
vi.mock('../hud/veil', () => ({ catchVeil: ({ catching }: GameSession) => catching >= 0, hideVeil() {} }));
vi.mock('../turns', () => ({ takesTurn: () => true }));
vi.mock('./siege', () => ({ siegeTension: () => null }));

const cardText = ({ title, text, gains = [] }: News): string =>
  [title, text, ...gains.map((gain) => gain.text)].join(' ');

const ROOMS = ['kkv', 'kkved', 'kupv', 'tzv', 'klv', 'axw', 'rsb'];
const AWAY_MS = 120_000;
const FRAME_MS = 250;

let root: City;
let realm: City;
let ui: GameUi;
let shell: Shell;
let frames: ((now: number) => void)[];
let leavePage: () => void;
/** What listens for the page to come into sight. */
let seen: (() => void)[] = [];
const shut = { classList: { contains: () => false, toggle() {} } };
/** A window or a room lies over the city. */
let covered = false;
const stage: { room: { el: { id: string }; reads?: boolean } | null; frame(): void } = { room: null, frame() {} };

/** The interface without its page: it looks at the city four times a second. */
function listen(dt: number): void {
  hearLog(ui);
  const { flag } = ui.turns;
  const note = raidNote(ui);
  ui.notes = note ? [note] : [];
  const next = nextFlag(ui.turns, ui.desk, ui.notes, sceneOf(ui));
  if (next && next.k !== flag?.k && 'text' in next) game.told.push(slipText(atItsPlace(ui, next)));
  speak(ui, dt);
}

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));
afterAll(() => void vi.useRealTimers());

function begin(): void {
  vi.stubGlobal('WebSocket', { OPEN: 1 });
  vi.stubGlobal('requestAnimationFrame', (frame: (now: number) => void) => frames.push(frame));
  const addEventListener = (_: string, look: () => void) => seen.push(look);
  const page = { hidden: false, body: { ...shut, append() {} }, createElement: () => ({}), addEventListener };
  seen = [];
  vi.stubGlobal('document', { ...page, getElementById: () => null });
  vi.stubGlobal('addEventListener', (_: string, leave: () => void) => {
    leavePage = leave;
  });
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
  game.told = [];
  game.next = null;
  game.shown = [];
  bills = new Map();
  root = newCity(1);
  realm = newCity(2, 1);
  root.realm = realm;
  root.active = 1;
  realm.heroes.push(newHero(realm, 12, 'warrior', 'brave'));
  load();
}

/** A page begins, with the city as it is. */
function load(shownCity = realm): void {
  frames = [];
  const view = {
    cam: { target: { x: 0, z: 0 }, dist: 60 },
    drawing: { drawn: 1 },
    weather: {},
    beasts: { thieves: [] },
    light: {},
    update: (_city: City, _dt: number, events: readonly ViewEvent[]) =>
      game.shown.push(...events.map(({ t: kind }) => kind)),
  };
  ui = Object.create(GameUi.prototype, { overlaid: { get: () => covered }, hasSel: { value: false } }) as GameUi;
  Object.assign(ui, {
    ...{
      s: shownCity,
      home: root,
      view,
      desk: newDesk(),
      turns: new Turns(),
      calm: new CalmMoments(),
      tale: new RaidTale(),
      queued: [],
      notes: [],
      siege: null,
    },
    ...{
      watching: null,
      set() {},
      eventCard: { evOpen: '' },
      moveFrom: -1,
      autoModal: null,
      fightMark: { over: { hidden: true }, el: {}, overKey: '', overAt: -1e9, followedAt: -1e9 },
      castleCard: {},
      covering: {},
      serverNow: Date.now,
      onScreen: {
        bubble: '',
        cover(_: boolean, reads = false) {
          ui.onScreen.reads = reads;
        },
        get covered() {
          return covered;
        },
      },
      mapSlot: { append() {} },
    },
    ...{
      modal: shut,
      alerts: shut,
      hallCard: shut,
      menu: shut,
      side: shut,
      more: shut,
      nav: shut,
      advice: shut,
      toasts: { childElementCount: 0 },
    },
    ...{ windows: { offline: { end: 0 }, guide: {}, daily: {} }, update: listen, covered: () => false },
  });
  const session = new GameSession('', null);
  Object.assign(session, { root, started: true, at: Date.now() });
  shell = { ui, view, stage, session, root, shownCity, watchId: null, name: 'Ada' } as unknown as Shell;
  openDesk(shell);
  frameLoop(shell, () => {});
}
afterEach(() => void vi.unstubAllGlobals());

/** For how long the lord has had each bill before him: it is told once it could be read. */
let bills = new Map<string, number>();
const READ_MS = 5000;

function readBill(): void {
  const note = raidNote(ui);
  const hangs = covered ? !ui.fightMark.over.hidden : ui.turns.flag?.k === note?.k;
  if (!note?.end || !hangs) return;
  const past = bills.get(note.k) ?? 0;
  if (past < READ_MS && past + FRAME_MS >= READ_MS) game.told.push(note.html);
  bills.set(note.k, past + FRAME_MS);
}

function pass(ms: number): void {
  for (let past = 0; past < ms; past += FRAME_MS) {
    vi.advanceTimersByTime(FRAME_MS);
    for (const frame of frames.splice(0)) frame(performance.now());
    readBill();
  }
}

/** Puts the lord somewhere, lets something happen there, and leads him back to his city; gives what he heard while there. */
type Place = (happen: () => void) => string[];

const behind =
  (room: string): Place =>
  (happen) => {
    covered = true;
    stage.room = room ? { el: { id: room } } : null;
    pass(1000);
    happen();
    pass(AWAY_MS);
    covered = false;
    stage.room = null;
    const heard = [...game.told];
    pass(60_000);
    return heard;
  };

const PLACES: Readonly<Record<string, Place>> = {
  'the city in sight': (happen) => {
    happen();
    pass(60_000);
    return game.told;
  },
  'a window': behind(''),
  ...Object.fromEntries(ROOMS.map((id) => [`the room ${id}`, behind(id)])),
  'a page hidden for two minutes': (happen) => {
    happen();
    vi.advanceTimersByTime(AWAY_MS);
    pass(60_000);
    return game.told;
  },
  'a page out of sight just then': (happen) => {
    Object.assign(document, { hidden: true });
    happen();
    pass(FRAME_MS);
    Object.assign(document, { hidden: false });
    for (const look of seen.splice(0)) look();
    pass(60_000);
    return game.told;
  },
  'a page that ends before it has told': (happen) => {
    covered = true;
    happen();
    pass(1000);
    const heard = [...game.told];
    leavePage();
    covered = false;
    load();
    pass(60_000);
    return heard;
  },
  'the report of the time away, waiting': (happen) => {
    ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report: {} as OfflineReport });
    happen();
    pass(60_000);
    return game.told;
  },
};

const done = (ok: boolean): MissionResult =>
  ({ kind: 'guard', ok, gold: 50, share: 5, names: ['Ada'], dead: [] }) as unknown as MissionResult;
const match = { won: true, rival: 'Kara', reward: 40, fame: 1, grand: false } as ArenaMatch;
const run = { d: 0, ok: true, names: ['Ada'], fallen: 0, room: 1, gold: 9, cut: 3, xp: 1 } as DungeonRunRecord;
const at = { x: 0, z: 0 };

interface Happening {
  readonly event?: ViewEvent | ((hero: number) => ViewEvent);
  /** What the rules write of it. */
  readonly line?: readonly [key: string, params?: Readonly<Record<string, unknown>>];
  /** It still goes on when he hears of it. */
  readonly state?: () => void;
  readonly says: RegExp;
  readonly alarm?: true;
  /** Whoever looks at his other city hears nothing of it. */
  readonly near?: true;
}

/** Raids and sieges have a flag of their own, with all that becomes of them. */
const HAPPENINGS: Readonly<Record<string, Happening>> = {
  built: {
    event: { t: 'built', plot: 5, type: 'inn', level: 1 },
    line: ['sim.log.buildingOpened', { icon: '', name: 'Inn' }],
    says: /Inn/,
  },
  'mission of the lord': { event: { t: 'mission', done: done(true), lord: true }, says: /./ },
  'mission of the heroes': { event: { t: 'mission', done: done(false) }, says: /failed/i },
  'dungeon key': { event: { t: 'tz', k: 'key', key: 'antler', ...at }, says: /Antler/i },
  'dungeon gate closed': { event: { t: 'tz', k: 'closed', d: 0 }, says: /closed/i },
  'dungeon team': {
    event: { t: 'tz', k: 'out', d: 0 },
    state: () => Object.assign(realm, { zin: { run: { d: 0 }, last: [] } }),
    says: /./,
  },
  'dungeon run': { event: { t: 'tz', k: 'end', run }, says: /./ },
  'Cube Realm': { event: { t: 'kup', k: 'start' }, says: /Cube/ },
  Abyss: { event: { t: 'abyss', ok: true, k: 3, d: 50 }, says: /Abyss/ },
  arena: { event: { t: 'arena', match }, says: /40/, near: true },
  tournament: { event: { t: 'arena', match: { ...match, grand: true } }, says: /tournament/ },
  'rare find': { event: (id) => ({ t: 'rare', id, art: ARTIFACTS[0]?.id ?? '' }), says: /found/ },
  relic: { event: { t: 'relic', id: RELICS[0]?.id ?? '' }, says: /relic/i },
  'ley crystal': { event: (id) => ({ t: 'drop', id, good: 'ley', ...at }), says: /Ley Crystal/ },
  jackpot: { event: (id) => ({ t: 'jackpot', id, amount: 900, big: true, ...at }), says: /900/ },
  warp: { event: { t: 'warp', id: 1, name: 'Ece', out: false, ...at }, says: /Ece/, near: true },
  'black raid': { event: { t: 'rnight', wave: 4, held: true }, line: ['rnight.log.held', { k: 4 }], says: /4/ },
  horde: {
    event: { t: 'horde', n: 9, sec: 0, ...at },
    line: ['def.log.horde', { n: 9 }],
    state: () => Object.assign(realm, { horde: { wave: 1, on: { sec: 0 } } }),
    says: /./,
    alarm: true,
  },
  'broken gate': { event: { t: 'breach', ...at }, line: ['wall.log.breach'], says: /gate/i, alarm: true },
  'gap in the wall': {
    event: { t: 'gap', sec: 1, open: true, ...at },
    line: ['def.log.gap', { n: 2 }],
    says: /./,
    alarm: true,
  },
  wedding: { line: ['wed.log.married', { a: 'Ada', b: 'Can' }], says: /Ada.*Can/, near: true },
  'a lost siege': { line: ['sim.log.siegeLooted', { lord: 'Kara', gold: 70, kills: 1, n: 5 }], says: /70/ },
  'his other city, looted': { state: () => logLine(root, 'sim.log.raidLooted', { gold: 80 }), says: /80/ },
};

function logLine(city: City, key: string, params: object = {}): void {
  city.log.push({ t: city.time, msg: t(key, { ...params }), kind: 'good' });
}

function happen({ event, line, state }: Happening): void {
  const hero = realm.heroes[0]?.id ?? 0;
  state?.();
  if (event) pushEvent({ ...(typeof event === 'function' ? event(hero) : event), realm: true });
  if (line) logLine(realm, ...line);
}

test('of what matters he hears in his other city, too', () => {
  const wrong: Record<string, unknown> = {};
  for (const [name, one] of Object.entries(HAPPENINGS)) {
    begin();
    load(root);
    game.happens = () => happen(one);
    pass(60_000);
    const { told } = game;
    if (told.length !== (one.near ? 0 : 1) || (told[0] && !one.says.test(told[0]))) wrong[name] = told;
  }
  expect(wrong).toEqual({});
});

interface Answer {
  readonly args?: object;
  readonly result?: unknown;
  readonly says: RegExp;
  /** He waits for it, or must know at once. */
  readonly now?: true;
}

const letter = { id: 1, reward: { gold: 10 }, tr: '', en: '', from: 'Ece' };
const prize = { id: 2, reward: { gold: 10 }, tr: '', en: '', from: '', why: 'race' };
const given = { gold: 10, relics: [] };

const ANSWERS: Readonly<Partial<Record<ServerOrderName, Answer | readonly Answer[]>>> = {
  _march: { args: { trip: 1, heroes: [1], part: 'treasury' }, result: 'Too few', says: /Too few/, now: true },
  _abyss: { result: 'Too deep', says: /Too deep/, now: true },
  _pvpGo: { result: 'Too late', says: /Too late/, now: true },
  _shield: { result: null, says: /shield/i, now: true },
  _chestPay: { args: { kind: 'bn' }, result: 70, says: /70/, now: true },
  _scoutPay: { result: [80, 1], says: /80/, now: true },
  _allyPay: { args: { kind: 'found' }, result: 10, says: /found/i, now: true },
  _allyMats: { result: 3, says: /./, now: true },
  _pvpPay: { result: 55, says: /55/, now: true },
  _glad: { result: 22, says: /22/, now: true },
  _keepSeal: { result: 1, says: /./, now: true },
  _fsend: { args: { to: 'Ece' }, result: { gold: 33, goods: {} }, says: /33/, now: true },
  _gem: { args: { id: 1, kind: 'spin', value: 0, paid: 5 }, result: 'No wheel', says: /No wheel/, now: true },
  _keepStay: { args: { keep: 0, why: 'busy' }, says: /./, now: true },
  _assist: { args: { helper: 'Ece' }, result: [600], says: /Ece/ },
  _helpRep: { args: { trip: 1, fallen: [1], foe: 'Kara' }, says: /Kara/ },
  _pvpRes: { args: { result: { k: 'field', won: true, foe: 'Kara', fame: 1 } }, result: 40, says: /./ },
  _season: { args: { season: 3, awards: [] }, result: 2, says: /./ },
  _gift: [
    { args: letter, result: { ...given, from: 'Ece' }, says: /Ece/ },
    { args: prize, result: given, says: /Race/ },
  ],
  _caravan: { args: { direction: 'to', name: 'Ece', fame: 2 }, says: /Ece/ },
  _raidHit: {
    args: { foe: 'Kara', part: 'treasury', kind: 'wb1' },
    result: { won: true, loot: { gold: 90, goods: {}, mats: {} }, deadDef: [] },
    says: /90/,
  },
  _carHit: { args: { direction: 'from', name: 'Ece', foe: 'Kara', won: true, loot: { gold: 88 } }, says: /Kara.*−88/ },
  _raidRep: [
    { args: { trip: 1, won: true, foe: 'Kara', gold: 60 }, says: /60/ },
    { args: { trip: 1, bounced: true, foe: 'Kara', turned: 'bought' }, says: /Kara raised it .* Nobody was hurt/ },
    { args: { trip: 1, bounced: true, foe: 'Kara', car: 'gone' }, says: /caravan of Kara had arrived/ },
  ],
  _wbRep: [
    { args: { trip: 1, boss: 'Kara', damage: 77, outcome: 0 }, says: /77/ },
    { args: { trip: 1, boss: 'Kara', damage: 78, outcome: 1, gold: 5 }, says: /Kara has fallen.*78/ },
  ],
  _nestRep: { args: { raid: 1, foe: 'Wolf Hill', damage: 66, outcome: 0 }, says: /66/ },
  _nestPrize: { args: { foe: 'Wolf Hill', gold: 44 }, says: /44/ },
  _wbPrize: { args: { boss: 'Kara', gold: 20 }, result: { gold: 20, mats: {}, relic: '', gear: '' }, says: /Kara/ },
  _xfLock: { args: { hero: 1, sale: 1, buyer: 'Bo' }, result: 'ok', says: /Bo/ },
  _xfIn: { args: { sale: 1, hero: { name: 'Can', level: 9 }, seller: 'Bo' }, result: 'ok', says: /Can/ },
  _xfKeep: { args: { hero: 1, gold: 12 }, result: 'ok', says: /12/ },
  _xfGain: { args: { sale: 1, gold: 13, kind: 's', name: 'Ece' }, says: /13/ },
  _kkSg: { args: { battle: 0, foe: 'Kara' }, says: /Kara/, now: true },
  _kkHit: { args: { foe: 'Kara', stars: 1, share: 0.2 }, result: { st: 5 }, says: /Stone/ },
  _kkWin: { args: { win: { foe: 'Kara', stars: 2 } }, result: 50, says: /Kara.*50/ },
  _kkPrize: { args: { period: 1, league: 0, rank: 1 }, result: 30, says: /Stone/ },
};

/** What was told wrongly at one place, by name: never, twice, too late or in other words. */
function wrongAt(place: Place, things: readonly (readonly [string, () => void, RegExp, boolean])[]): object {
  const wrong: Record<string, unknown> = {};
  for (const [name, thing, says, now] of things) {
    begin();
    const heard = place(() => {
      game.happens = thing;
    }).length;
    const { told } = game;
    if (told.length !== 1 || !says.test(told[0] ?? '') || (now && heard !== 1)) wrong[name] = { told, heard };
  }
  return wrong;
}

test.each(Object.entries(PLACES))('whatever happens is told once, and an alarm at once: %s', (_where, place) => {
  const things = Object.entries(HAPPENINGS).map(
    ([name, one]) => [name, () => happen(one), one.says, one.alarm === true] as const,
  );
  expect(wrongAt(place, things)).toEqual({});
});

test.each(Object.entries(PLACES))(
  'whatever the server answers is told once, and an order at once: %s',
  (_where, place) => {
    const things = Object.entries(ANSWERS).flatMap(([c, answers]) =>
      [answers].flat().map(({ args, result = null, says, now }: Answer) => {
        const a = JSON.parse(JSON.stringify(packOrder(c as ServerOrderName, args)));
        const answered = (): void => {
          // Its Stone Court is besieged, and will be again.
          Object.assign(realm, { kk: { an: 1800, lk: 600 } });
          onSys(shell, { n: 1, w: 1, c, a }, result);
        };
        return [c, answered, says, now === true] as const;
      }),
    );
    expect(wrongAt(place, things)).toEqual({});
  },
);

test.each([
  ['over the map of the world, where he waits for it, and no more when he has left that', 'world', false, [1, 1]],
  ['over the map of the world, from where he has gone to see it', 'world', true, [1, 1]],
  ['behind a window, once it is gone', '', false, [0, 1]],
])('he hears how his raid has ended: %s', (_what, screen, presses, heard) => {
  begin();
  const open = vi.fn();
  Object.assign(ui, { act: open });
  Object.assign(document, { getElementById: (id: string) => (id === screen ? {} : null) });
  const a = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  const there = behind('')(() => {
    onSys(shell, { n: 1, w: 0, c: '_raidRep', a }, null);
    pass(1000);
    if (presses) game.link?.run();
  });
  expect([there.length, game.told.length]).toEqual(heard);
  expect(open).toHaveBeenCalledTimes(presses ? 1 : 0);
});

test('over the map he hears of his raid whatever panel he came from, and behind one that he has open there once it is closed', () => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === 'world' ? {} : null) });
  covered = true;
  let open = true;
  const panel = (): Overlay => Object.create(PanelWindow.prototype, { isOpen: { get: () => open } });
  const map = { isOpen: true, close() {} };
  for (const overlay of [panel(), map]) putOnTop(overlay);
  const raid = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  onSys(shell, { n: 1, w: 0, c: '_raidRep', a: raid }, null);
  pass(10_000);
  const heard = [game.told.length];
  putOnTop(panel());
  const loot = { gold: 88, goods: {}, mats: {} };
  const robbed = packOrder('_carHit', { direction: 'from', name: 'Ece', foe: 'Bo', won: true, loot });
  onSys(shell, { n: 2, w: 0, c: '_carHit', a: robbed }, null);
  pass(10_000);
  heard.push(game.told.length);
  open = false;
  pass(10_000);
  covered = map.isOpen = false;
  expect(heard).toEqual([1, 1]);
  expect(game.told).toEqual([expect.stringMatching(/Kara.*60/), expect.stringMatching(/Bo.*Ece|Ece.*Bo/)]);
});

test('an alarm that lay over the map until its lord came back leaves the next one its word', () => {
  begin();
  Object.assign(document, { getElementById: (id: string) => (id === 'world' ? {} : null) });
  covered = true;
  game.leave = () => {};
  for (let fall = 0; fall < 2; fall++) {
    ui.tell({ k: 'gate', rank: 'alarm', w: 1, text: 'Gate' });
    pass(AWAY_MS);
    game.leave();
    pass(AWAY_MS);
  }
  game.leave = null;
  covered = false;
  expect(game.told).toEqual(['Gate', 'Gate']);
});

test('what has a card to itself is read before the small things that ended earlier', () => {
  begin();
  covered = true;
  const loot = { gold: 88, goods: {}, mats: {} };
  const robbed = packOrder('_carHit', { direction: 'from', name: 'Ece', foe: 'Bo', won: true, loot });
  onSys(shell, { n: 1, w: 0, c: '_carHit', a: robbed }, null);
  const raid = packOrder('_raidRep', { trip: 1, won: true, foe: 'Kara', gold: 60 });
  onSys(shell, { n: 2, w: 0, c: '_raidRep', a: raid }, null);
  covered = false;
  pass(10_000);
  expect(game.told).toEqual([expect.stringMatching(/Kara/), expect.stringMatching(/Ece/)]);
});

// Fights at the walls: each end has a bill or a line

interface Fight {
  readonly begin: (city: City) => void;
  readonly end: (city: City) => void;
  /** What is told of it, and whether the lord of another city hears nothing. */
  readonly says: readonly RegExp[];
  readonly near?: true;
}

const raid = (says: RegExp, stolen = 0, sk = 0): Fight => ({
  begin: (city) => Object.assign(city.raid, { active: true, count: 4, stolen, sk }),
  end: (city) => {
    stepCache.wallFoes = 0;
    raidTick(city, 0);
  },
  says: [says],
});
const siege = (says: RegExp, stolen = 0): Fight => ({
  begin: (city) => Object.assign(siegeRecord(city), { active: true, lord: 1, count: 5, kills: 5, stolen }),
  end: (city) => siegeTick(city, 0),
  says: [says],
});
const horde = (says: RegExp, stole = 0, ids: number[] = []): Fight => ({
  begin: (city) => {
    const on = { sec: 0, ids, n: 9, kills: 9, stole, t0: city.time - 480 };
    city.horde = { wave: 1, next: 0, on };
    for (const id of ids) monsterById.set(id, { id, hp: 1, ag: 2 } as Monster);
  },
  end: (city) => city.horde && hordeTick(city, city.horde),
  says: [says],
});

/** The second one ends so many seconds after the first; `again`: it begins only then. */
const both = (first: Fight, second: Fight, again = false, after = 25): Fight => ({
  begin: (city) => {
    first.begin(city);
    if (!again) second.begin(city);
  },
  end: (city) => {
    first.end(city);
    if (again) second.begin(city);
    game.next = { at: city.time + after, run: () => second.end(city) };
  },
  says: [...first.says, ...second.says],
});

const CLEAN = raid(/raid.*repelled/i);
const ROBBED = raid(/90/, 90, 90);
const LOST = raid(/80/, 80, 30);
const HELD = siege(/siege was repelled/);
const FALLEN = siege(/70/, 70);
const FIGHTS: Readonly<Record<string, Fight>> = {
  'a raid without a loss': { ...CLEAN, near: true },
  'a raid with a thief': ROBBED,
  'a lost raid': LOST,
  'a siege': HELD,
  'a lost siege': FALLEN,
  'a horde': horde(/repelled/),
  'a horde that robbed': horde(/60/, 60),
  'a horde that got nowhere': horde(/broke up/, 0, [1, 2]),
  'raiders, and then the lord whom they came with': both(LOST, HELD),
  'a lord, and then the raiders who came with him': both(FALLEN, ROBBED),
  'raiders, and a lair’s raiders at their heels': both(ROBBED, LOST, true),
  'raiders, and a lord at their heels': both(ROBBED, FALLEN, true),
  'raiders, while a horde outlasts their bill': both(ROBBED, horde(/60/, 60), false, 130),
};

const asleep =
  (ms: number): Place =>
  (happen) => {
    happen();
    vi.advanceTimersByTime(ms);
    pass(240_000);
    return game.told;
  };

const FIGHT_PLACES: Readonly<Record<string, Place>> = {
  ...PLACES,
  'a page that stalls for ten seconds': asleep(10_000),
  'a page hidden for half a minute': asleep(30_000),
  'a page hidden for nine minutes': asleep(540_000),
  'the way to his other city': (happen) => {
    covered = true;
    happen();
    pass(1000);
    leavePage();
    covered = false;
    load(root);
    pass(60_000);
    return game.told;
  },
  'his other city': PLACES['the city in sight'] as Place,
};

test.each(Object.entries(FIGHT_PLACES))('how a fight has ended is told once: %s', (where, place) => {
  const wrong: Record<string, unknown> = {};
  const far = where === 'his other city';
  for (const [name, { begin: start, end, says, near }] of Object.entries(FIGHTS)) {
    begin();
    const city = far ? root : realm;
    start(city);
    pass(1000);
    place(() => {
      game.happens = () => end(city);
    });
    pass(200_000);
    const told = [...game.told];
    const expected = far && near ? [] : says;
    const each = expected.every((one) => told.filter((text) => one.test(text)).length === 1);
    if (told.length !== expected.length || !each) wrong[name] = told;
  }
  expect(wrong).toEqual({});
});

test('the thief is announced over a window too, and once the window is gone there is one flag of him', () => {
  begin();
  load(root);
  Object.assign(root, { treasury: 5000 }).raid.timer = 40;
  covered = true;
  pass(1000);
  expect(ui.fightMark.over.hidden).toBe(false);
  covered = false;
  pass(500);
  expect(ui.fightMark.over.hidden).toBe(true);
});

test('a lost connection is told over a window for as long as it lasts', () => {
  begin();
  covered = true;
  ui.netNote = 'Connection lost';
  pass(20_000);
  expect(ui.fightMark.over.hidden).toBe(false);
  ui.netNote = '';
  pass(500);
  expect(ui.fightMark.over.hidden).toBe(true);
});

test('in a room only the first line of a bill is read: outside, what a raid has cost hangs once more', () => {
  const hangs = ({ begin: start, end }: Fight): boolean => {
    begin();
    load(root);
    start(root);
    covered = true;
    stage.room = { el: { id: 'axw' } };
    pass(1000);
    game.happens = () => end(root);
    pass(20_000);
    covered = false;
    stage.room = null;
    pass(1000);
    return ui.turns.flag !== null && ui.turns.flag.k === raidNote(ui)?.k;
  };
  expect([ROBBED, CLEAN].map(hangs)).toEqual([true, false]);
});

test('what a raid has cost waits behind the bell, however long its lord stays in a room', () => {
  const bell = ({ begin: start, end }: Fight): number => {
    begin();
    load(root);
    start(root);
    covered = true;
    stage.room = { el: { id: 'axw' } };
    pass(1000);
    game.happens = () => end(root);
    pass(300_000);
    covered = false;
    stage.room = null;
    return ui.desk.losses.length;
  };
  expect([ROBBED, CLEAN].map(bell)).toEqual([1, 0]);
});

test('the card of the first boss and the castle’s new level come on the next page if this one ends before', () => {
  begin();
  load(root);
  const [meadows] = root.zones;
  if (meadows) meadows.bossKills = 1;
  const boss = cityZones(root)[0]?.bossName ?? '';
  game.happens = () => pushLog(root, line('sim.log.bossDefeated', { boss, names: 'Ada' }), 'boss');
  covered = true;
  pass(1000);
  ui.tell({ k: 'castle 3', rank: 'moment', window: 'castle', w: 0, text: '' });
  expect(game.told).toEqual([]);
  leavePage();
  load(root);
  covered = false;
  pass(20_000);
  expect(castle.shown).toEqual(['castle 3']);
  expect(game.told).toEqual([expect.stringContaining(boss)]);
});

test('whoever reads the result of a room hears of an alarm and a raid right after it', () => {
  begin();
  load(root);
  covered = true;
  const room = { el: { id: 'axw' }, reads: true };
  stage.room = room;
  pass(1000);
  Object.assign(root, { treasury: 5000 }).raid.timer = 40;
  game.happens = () => pushEvent({ t: 'breach', ...at });
  const heard = (): unknown[] => [game.told.length, ui.fightMark.over.hidden];
  pass(10_000);
  const reading = heard();
  room.reads = false;
  pass(1000);
  const after = heard();
  covered = false;
  stage.room = null;
  expect([reading, after]).toEqual([
    [0, true],
    [1, false],
  ]);
});

test('presents that have gathered open together, each friend once, and on the next page if this one ends', () => {
  begin();
  const a = JSON.parse(JSON.stringify(packOrder('_gift', letter)));
  for (const [n, from] of ['Ece', 'Bo', 'Ece'].entries())
    onSys(shell, { n, w: 0, c: '_gift', a }, { ...given, goods: { sand: 1 }, from }, true);
  leavePage();
  load();
  pass(1000);
  expect(game.told).toEqual([expect.stringMatching(/^<h2>.*3 gifts.*Ece.*×2.*Bo.*$/)]);
  expect(game.told[0]?.match(/Ece/g)).toHaveLength(1);
});

test('what heroes of the city that he has left did for it names that city', () => {
  begin();
  load(root);
  ui.tell({ k: 'log 0', rank: 'joy', w: 0, text: t('sim.log.promoted', { name: 'Ece', title: 'Paladin' }) });
  leavePage();
  load();
  pass(10_000);
  expect(game.told).toEqual([expect.stringMatching(/^.*Old city: .*Ece/)]);
});

test('a report that nobody has read yet comes back on the next page, and one that was read does not', () => {
  begin();
  ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report: 'four hours' as unknown as OfflineReport });
  for (const told of [['four hours'], []]) {
    leavePage();
    load();
    game.told = [];
    pass(1000);
    expect(game.told).toEqual(told);
  }
});

test('all that one moment of his absence has brought is told, also where a page ends while it looks for its words', async () => {
  begin();
  root.time += 60;
  for (const name of ['Bo', 'Ece']) logLine(root, 'kumar.log.big', { name, gold: 5 });
  ui.desk.lang = 'tr';
  for (let page = 0; page < 2; page++) {
    load();
    pass(1000);
    leavePage();
  }
  expect(game.told).toEqual([]);
  await vi.waitUntil(() => ui.desk.lang === 'en');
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
  expect(ui.desk.list).toEqual([spies[1]]);
});

test('what he has asked for behind the bell stays open while an attack comes, and has been told once he closes it', () => {
  begin();
  let open = true;
  const modal = { classList: { contains: () => open } };
  Object.assign(ui, { modal, pxModal: { k: 'news' }, siege: { left: 60_000 } });
  ui.tell({ k: 'race 1', rank: 'end', text: 'Race' });
  openWaiting(ui);
  pass(1000);
  expect([game.told.length, ui.calm.card?.news.length, ui.desk.list.length]).toEqual([1, 1, 1]);
  open = false;
  pass(FRAME_MS);
  expect([ui.calm.card, ui.desk.list]).toEqual([null, []]);
});

test('what happened while the page slept is told, and not played to him as if it were now', () => {
  for (const [sleeps, shown] of [
    [0, ['gap']],
    [AWAY_MS, []],
  ] as const) {
    begin();
    game.happens = () => pushEvent({ t: 'gap', sec: 1, open: true, ...at, realm: true });
    vi.advanceTimersByTime(sleeps);
    pass(1000);
    expect([game.shown, game.told.length]).toEqual([shown, 1]);
  }
});

test('a city that has to catch up stands still, but not on the picture of a room that its lord has left', () => {
  begin();
  pass(FRAME_MS);
  const { session, view } = shell;
  Object.defineProperty(session, 'catching', { value: 0.5 });
  const update = vi.fn(() => Object.assign(view, { stale: false }));
  Object.assign(view, { stale: true, update });
  pass(1000);
  expect(update).toHaveBeenCalledTimes(1);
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
  if (due) ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report: {} as OfflineReport });
  pushEvent({ t: 'breach', ...at, realm: true });
  const now = Date.now();
  resync(session, { state, k: 0, at: now, now, done: [[{ n: 1, w: 0, c: '_raidRep', a }, null]] });
  // Nobody stores it here.
  session.due = Number.POSITIVE_INFINITY;
  pass(60_000);
  expect(game.told).toEqual(due ? [] : [/Kara.*60/, /Can.*7/, /Ece/].map((says) => expect.stringMatching(says)));
  session.close();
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
  expect(session.due - performance.now()).toBeLessThan(3000);
});

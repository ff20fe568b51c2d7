import { afterEach, expect, vi } from 'vitest';
import type { Values } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import type { LogKey } from '../../core/tables/tellers';
import type { City } from '../../core/types/city';
import type { ViewEvent } from '../../core/types/events';
import type { News } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { newDesk, slipText } from '../../game/news/desk';
import { isOutcome } from '../../game/news/situations';
import { READ_MS, Turns } from '../../game/news/turns';
import { GameSession } from '../../net/session';
import { memoryStorage } from '../../settings/memorystorage';
import { flagHtml } from '../../windows/kit/flag';
import type { ToastAction } from '../../windows/uitypes';
import type { Shell } from '../context';
import { frameLoop } from '../frame';
import { GameUi } from '../gameui';
import { Dangers } from '../hud/dangers';
import { hearLog } from '../hud/feed';
import { hangFlags } from '../hud/flags';
import { RaidTale } from '../hud/raidtale';
import { sceneOf } from '../hud/scene';
import { atItsPlace, CalmMoments, speak } from '../hud/speak';
import type { showToast } from '../hud/toast';
import { Clocks } from '../hud/update';
import { openDesk } from './memory';

/**
 * The lord's page without a browser: its city, its frames, what he has before him and what he is told. A test of it imports this
 * file first, before what it stands in for.
 */

const game = vi.hoisted(() => ({
  /** A window or a room lies over the city. */
  covered: false,
  /** With the next tick. */
  happens: null as (() => void) | null,
  /** Something else that happens later, in seconds of the city. */
  next: null as { at: number; run: () => void } | null,
  /** What he has read, by whatever it stood on, and of which castles. */
  told: [] as string[],
  castles: [] as string[],
  /** What he has seen in the city. */
  shown: [] as string[],
  /** Where the last slip leads. */
  link: undefined as ToastAction | undefined,
  /** Slips lie there until this is called. */
  leave: null as (() => void) | null,
  /** What went wrong on the page, which goes on all the same. */
  faults: [] as unknown[],
}));
afterEach(() => expect(game.faults.splice(0)).toEqual([]));
vi.mock('../errors', () => ({ contain: (fault: unknown) => game.faults.push(fault) }));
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
  closeModal: ({ modal }: GameUi) => modal.classList.remove('show'),
  dismissModal() {},
}));
vi.mock('../../windows/dialogs/promise', () => ({ armPromise() {}, showPromise() {} }));
vi.mock('../../windows/dialogs/offline', () => ({
  OfflineWindow: class {},
  comeHome: (lord: GameUi, report: OfflineReport) =>
    lord.tell({ k: 'report', rank: 'home', window: 'away', text: '', report }),
  showOffline: (_: unknown, { away }: OfflineReport, __: unknown, others: readonly News[]) =>
    game.told.push(...(away ? [`away ${away}`] : []), ...others.map((news) => cardText(news))),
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
    game.castles.push(k);
    lord.heard(k);
  },
}));
vi.mock('../hud/veil', () => ({ catchVeil: ({ catching }: GameSession) => catching >= 0, hideVeil() {} }));
vi.mock('../framerate', () => ({ takesTurn: () => true }));

const cardText = ({ title, text, gains = [] }: News): string =>
  [title, text, ...gains.map((gain) => gain.text)].join(' ');

const ROOMS = ['kkv', 'kkved', 'kupv', 'tzv', 'klv', 'axw', 'rsb'];
export const AWAY_MS = 120_000;
export const FRAME_MS = 250;

export let root: City;
export let realm: City;
export let ui: GameUi;
export let shell: Shell;
let frames: ((now: number) => void)[];
export let leavePage: () => void;
/** What listens for the page to come into sight. */
let seen: (() => void)[] = [];
const shut = { classList: { contains: () => false, toggle() {}, remove() {} } };
export const stage: { room: { el: { id: string }; reads?: boolean } | null; frame(): void } = {
  room: null,
  frame() {},
};

/** The interface without its page: it looks at the city four times a second. */
function listen(dt: number): void {
  hearLog(ui);
  hangFlags(ui, sceneOf(ui));
  speak(ui, dt);
}

/** A new lord sits down before his page. */
export function begin(): void {
  // No server answers.
  vi.stubGlobal('location', { protocol: 'http:', host: 'game' });
  class Silence {
    static readonly OPEN = 1;
    close(): void {}
  }
  vi.stubGlobal('WebSocket', Silence);
  vi.stubGlobal('requestAnimationFrame', (frame: (now: number) => void) => frames.push(frame));
  const addEventListener = (_: string, look: () => void) => seen.push(look);
  const classList = { ...shut.classList, contains: (name: string) => name === 'axon' && stage.room !== null };
  const page = { hidden: false, body: { classList, append() {} }, createElement: () => ({}), addEventListener };
  seen = [];
  vi.stubGlobal('document', { ...page, getElementById: () => null });
  vi.stubGlobal('addEventListener', (_: string, leave: () => void) => {
    leavePage = leave;
  });
  vi.stubGlobal('localStorage', memoryStorage());
  // On a desk.
  vi.stubGlobal('innerHeight', 900);
  vi.stubGlobal('innerWidth', 1440);
  Object.assign(game, { covered: false, told: [], castles: [], shown: [], next: null, leave: null });
  stage.room = null;
  bills = new Map();
  hung = '';
  root = newCity(1);
  realm = newCity(2, 1);
  root.realm = realm;
  root.active = 1;
  realm.heroes.push(newHero(realm, 12, 'warrior', 'brave'));
  load();
}

/** A page begins, with the city as it is. */
export function load(shownCity = realm): void {
  frames = [];
  const view = {
    cam: { target: { x: 0, z: 0 }, dist: 60 },
    drawing: { drawn: 1 },
    weather: {},
    beasts: { thieves: [] },
    light: {},
    wall: {},
    setDust() {},
    update: (_city: City, _dt: number, events: readonly ViewEvent[]) =>
      game.shown.push(...events.map(({ t: kind }) => kind)),
  };
  ui = Object.create(GameUi.prototype, {
    overlaid: { get: () => game.covered },
    hasSel: { value: false, writable: true },
  }) as GameUi;
  Object.assign(ui, {
    s: shownCity,
    home: root,
    view,
    desk: newDesk(),
    turns: new Turns(),
    calm: new CalmMoments(),
    clocks: new Clocks(),
    tale: new RaidTale(),
    queued: [],
    notes: [],
    siege: null,
    watching: null,
    set() {},
    eventCard: { evOpen: '' },
    moveFrom: -1,
    autoModal: null,
    fightMark: { el: {}, cam: { stays: false } },
    flags: { over: { hidden: true }, lookedAt: -1e9 },
    castleCard: {},
    keepAttacks: new Map(),
    outlooks: new Map(),
    dangers: new Dangers(),
    covering: {},
    serverNow: Date.now,
    onScreen: {
      bubble: '',
      cover(_: boolean, reads = false) {
        ui.onScreen.reads = reads;
      },
      get covered() {
        return game.covered;
      },
    },
    mapSlot: { prepend() {} },
    modal: shut,
    alerts: shut,
    hallCard: shut,
    menu: shut,
    side: shut,
    more: shut,
    nav: shut,
    advice: shut,
    toasts: { childElementCount: 0 },
    windows: { offline: { offRep: null }, guide: {}, daily: {}, side: { finished: new Set() } },
    update: listen,
    covered: () => false,
    track() {},
  });
  const session = new GameSession('', null);
  Object.assign(session, { root, started: true, at: Date.now() });
  shell = { ui, view, stage, session, root, shownCity, watchId: null, name: 'Ada' } as unknown as Shell;
  openDesk(shell);
  frameLoop(shell, () => {});
}

/** For how long the lord has had the flag of each end and alarm before him: it is told once it could be read. */
let bills = new Map<string, number>();
/** The piece of news that hung in the last frame. */
let hung = '';

function readFlags(): void {
  const { flag } = ui.turns;
  const news = flag && 'rank' in flag ? flag : null;
  if (news && news.k !== hung) game.told.push(slipText(atItsPlace(ui, news)));
  hung = news?.k ?? '';
  // Whatever the log or an event has to tell may be said by a flag of the same name.
  const note = ui.notes.find(({ k }) => k === flag?.k);
  if (!note || !(isOutcome(note) || ui.desk.list.some(({ k }) => k === note.k))) return;
  const past = bills.get(note.k) ?? 0;
  if (past < READ_MS && past + FRAME_MS >= READ_MS) game.told.push(flagHtml(note));
  bills.set(note.k, past + FRAME_MS);
}

export function pass(ms: number): void {
  for (let past = 0; past < ms; past += FRAME_MS) {
    vi.advanceTimersByTime(FRAME_MS);
    for (const frame of frames.splice(0)) frame(performance.now());
    readFlags();
  }
}

/** Puts the lord somewhere, lets something happen there, and leads him back to his city; gives what he heard while there. */
export type Place = (happen: () => void) => string[];

export const behind =
  (room: string): Place =>
  (happen) => {
    game.covered = true;
    stage.room = room ? { el: { id: room } } : null;
    pass(1000);
    happen();
    pass(AWAY_MS);
    game.covered = false;
    stage.room = null;
    const heard = [...game.told];
    pass(60_000);
    return heard;
  };

const REPORT: OfflineReport = { seconds: 0, away: 0, capped: false, cities: [] };

export const PLACES: Readonly<Record<string, Place>> = {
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
    game.covered = true;
    happen();
    pass(1000);
    const heard = [...game.told];
    leavePage();
    game.covered = false;
    load();
    pass(60_000);
    return heard;
  },
  'the report of the time away, waiting': (happen) => {
    ui.tell({ k: 'report', rank: 'home', window: 'away', text: '', report: REPORT });
    happen();
    pass(60_000);
    return game.told;
  },
};

export function logLine(city: City, key: LogKey, params: Values = {}): void {
  pushLog(city, line(key, params), 'good');
}

export { game };

import type { Values } from '../../core/said';
import './testpage';
import { beforeAll, expect, test, vi } from 'vitest';
import { ARTIFACTS } from '../../core/tables/materials';
import { RELICS } from '../../core/tables/relics';
import { ANCIENT_SKILLS } from '../../core/tables/skills';
import { type LogKey, logRow } from '../../core/tables/tellers';
import type { ArenaMatch, MissionResult } from '../../core/types/city';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import type { ViewEvent } from '../../core/types/events';
import { ACHIEVEMENTS } from '../../game/goals/achievements';
import { dispatchCommand, packOrder, type ServerOrderName } from '../../game/orders/commands';
import { pushEvent, REACH } from '../../game/step/events';
import { WORD_MS } from '../../net/ticks';
import { onSys } from './serverresults';
import {
  AWAY_MS,
  begin,
  behind,
  FRAME_MS,
  game,
  load,
  logLine,
  PLACES,
  type Place,
  pass,
  realm,
  root,
  shell,
  ui,
} from './testpage';

/** Whatever happens reaches the lord once, wherever he is. */

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));

const done = (ok: boolean): MissionResult =>
  ({ kind: 'guard', ok, gold: 50, share: 5, names: ['Ada'], dead: [] }) as unknown as MissionResult;
const match = { won: true, rival: 'Kara', reward: 40, fame: 1, grand: false } as ArenaMatch;
const run = { d: 0, ok: true, names: ['Ada'], fallen: 0, room: 1, gold: 9, cut: 3, nk: 'ember' } as DungeonRunRecord;
const at = { x: 0, z: 0 };

interface Happening {
  readonly event?: ViewEvent | ((hero: number) => ViewEvent);
  /** What the rules write of it. */
  readonly line?: readonly [key: LogKey, params?: Values];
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
    state: () => Object.assign(realm, { zin: { run: { d: 0, end: realm.time + 600 }, last: [] } }),
    says: /./,
  },
  'dungeon run': { event: { t: 'tz', k: 'end', run }, says: /Ember Talisman/ },
  'Cube Realm': { event: { t: 'kup', k: 'start' }, says: /Cube/ },
  Abyss: { event: { t: 'abyss', ok: true, k: 3, d: 50 }, says: /Abyss/ },
  arena: { event: { t: 'arena', match }, says: /40/, near: true },
  tournament: { event: { t: 'arena', match: { ...match, grand: true } }, says: /tournament/ },
  'lost tournament': {
    event: { t: 'arena', match: { ...match, won: false, grand: true } },
    says: /Kara won in the arena/,
  },
  'rare find': { event: (id) => ({ t: 'rare', id, art: ARTIFACTS[0]?.id ?? '' }), says: /found/ },
  relic: { event: { t: 'relic', id: RELICS[0]?.id ?? '' }, says: /relic/i },
  'ley crystal': { event: (id) => ({ t: 'drop', id, good: 'ley', ...at }), says: /Ley Crystal/ },
  jackpot: { event: (id) => ({ t: 'jackpot', id, amount: 900, big: true, ...at }), says: /900/ },
  'Crystal Turtle': {
    event: { t: 'turtle', ...at },
    line: ['sim.log.turtleSpotted'],
    state: () => Object.assign(realm, { turtle: { id: 7 }, monsters: [{ id: 7, life: 900 }] }),
    says: /Turtle/,
  },
  'ancient skill': { event: (id) => ({ t: 'kadim', id, sk: ANCIENT_SKILLS[0] ?? '' }), says: /ancient/i },
  'call for help': {
    event: (id) => ({ t: 'help', id, zone: 0, ...at }),
    state: () => Object.assign(realm.zones[0] ?? {}, { help: realm.time + 900 }),
    says: /help/,
    near: true,
  },
  mech: {
    event: (id) => ({ t: 'mech', k: 'buy', id, ...at }),
    state: () => Object.assign(realm.heroes[0] ?? {}, { mech: { mk: 1 } }),
    says: /mech/i,
    near: true,
  },
  warp: { event: { t: 'warp', id: 1, name: 'Ece', out: false, ...at }, says: /Ece/, near: true },
  'black raid': { event: { t: 'rnight', wave: 4, held: true }, line: ['rnight.log.held', { k: 4 }], says: /4/ },
  horde: {
    event: { t: 'horde', n: 9, sec: 0, ...at },
    line: ['def.log.horde', { n: 9 }],
    state: () => Object.assign(realm, { horde: { wave: 1, on: { sec: 0, ids: [] } } }),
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
  'an unhappy hero who leaves': { line: ['sim.log.heroEmigrates', { name: 'Ada' }], says: /Ada/ },
  'a lost siege': { line: ['sim.log.siegeLooted', { lord: 'Kara', gold: 70, kills: 1, n: 5 }], says: /70/ },
  'the Black Lich in his other city': {
    state: () => logLine(root, 'sim.log.lichDefeated', { icon: '', boss: 'Lich', gold: 90, fame: 5, names: 'Ada' }),
    says: /Lich.*90/,
  },
  'his other city, looted': { state: () => logLine(root, 'sim.log.raidLooted', { gold: 80 }), says: /80/ },
};

/** Fights at the walls have a flag of their own, and the week's tale a card. */
const SHOWN: readonly string[] = ['raid', 'siege', 'cityEvent'];

test('whatever reaches its lord is played here', () => {
  const played = Object.values(HAPPENINGS).map(({ event }) => (typeof event === 'function' ? event(0) : event)?.t);
  const told = Object.entries(REACH).flatMap(([kind, reach]) => (reach === 'seen' || reach === 'own' ? [] : kind));
  expect(told.filter((kind) => !SHOWN.includes(kind) && !played.some((one) => one === kind))).toEqual([]);
});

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

test('behind a room he hears of what asks for him in his other city', () => {
  begin();
  load(root);
  realm.cityEvent = { id: 'x', until: realm.time + 900 };
  behind('kkv')(() => {
    game.happens = () => pushEvent({ t: 'cityEvent', id: 'x', realm: true });
  });
  expect(game.told).toEqual([expect.stringContaining('New Realm')]);
});

test('the gold of an achievement is told of the city that it lies in', () => {
  for (const [w, told] of [
    [1, /^🏅 Achievement: .*\+250/u],
    [0, /^🏰 Old Realm: 🏅 Achievement: .*\+250/u],
  ] as const) {
    begin();
    const [def] = ACHIEVEMENTS;
    const gain = def && { def, tier: 0, gold: 250, city: w ? realm : root };
    const news = [{ quest: null, ach: gain ? [gain] : [] }];
    shell.session.update = () => news.splice(0);
    pass(60_000);
    expect(game.told).toEqual([expect.stringMatching(told)]);
  }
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
  _shield: { args: { kind: 's2' }, result: null, says: /shield/i, now: true },
  _chestPay: { args: { kind: 'bn' }, result: 70, says: /70/, now: true },
  _scoutPay: [
    { result: [80, 1], says: /80/, now: true },
    { args: { foe: 'Kara', road: 9e5 }, result: [81, 1], says: /81.*Kara: there at \d+:\d+/, now: true },
  ],
  _allyPay: { args: { kind: 'found' }, result: 10, says: /found/i, now: true },
  _allyMats: { result: 3, says: /./, now: true },
  _pvpPay: { result: 55, says: /55/, now: true },
  _glad: { result: 22, says: /22/, now: true },
  _keepSeal: { result: 1, says: /./, now: true },
  _fsend: [
    { args: { to: 'Ece' }, result: { gold: 33, goods: {} }, says: /33/, now: true },
    { args: { to: 'Ece', road: 9e5 }, result: { gold: 34, goods: {} }, says: /34 · there at \d+:\d+/, now: true },
  ],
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
  _caravan: { args: { direction: 'to', name: 'Ece', fame: 2, load: { gold: 77 } }, says: /Ece.*77/ },
  _raidHit: {
    args: { foe: 'Kara', part: 'treasury', kind: 'wb1' },
    result: { won: true, loot: { gold: 90, goods: {}, mats: {} }, deadDef: [] },
    says: /90/,
  },
  _carHit: [
    { args: { direction: 'from', name: 'Ece', foe: 'Kara', won: true, loot: { gold: 88 } }, says: /Kara.*−88/ },
    { args: { direction: 'from', name: 'Ece', foe: 'Kara', won: true }, says: /Kara.*Nothing of the load/ },
  ],
  _raidRep: [
    { args: { trip: 1, won: true, foe: 'Kara', gold: 60 }, says: /48/ },
    { args: { trip: 1, won: true, foe: 'Kara', gold: 65, fallen: [1] }, says: /already in your city.*65/ },
    {
      args: { trip: 1, bounced: true, foe: 'Kara', turned: 'bought' },
      says: /Kara raised the shield .* Nobody was hurt/,
    },
    { args: { trip: 1, bounced: true, foe: 'Kara', car: 'gone' }, says: /caravan of Kara had arrived/ },
  ],
  _raidBack: { args: { trip: 1, loot: { gold: 100 }, foe: 'Kara', n: 2 }, says: /Kara.*80/ },
  _wbRep: [
    { args: { trip: 1, boss: 'Kara', damage: 77, outcome: 0, left: 3 }, says: /77.* 3%/ },
    { args: { trip: 1, boss: 'Kara', damage: 78, outcome: 1, gold: 5 }, says: /Kara has fallen.*78/ },
  ],
  _nestRep: { args: { raid: 1, foe: 'Wolf Hill', damage: 66, outcome: 0 }, says: /66/ },
  _nestPrize: { args: { foe: 'Wolf Hill', gold: 44 }, says: /44/ },
  _wbPrize: { args: { boss: 'Kara', gold: 20 }, result: { gold: 20, mats: {}, relic: '', gear: '' }, says: /Kara/ },
  _xfLock: { args: { hero: 1, sale: 1, buyer: 'Bo' }, result: 'ok', says: /Bo/ },
  _xfPay: { args: { sale: 1, gold: 14, kind: 'c', name: 'Ece' }, result: 'gold', says: /Ece was not made.*gold/ },
  _xfIn: { args: { sale: 1, hero: { name: 'Can', level: 9 }, seller: 'Bo' }, result: 'ok', says: /Can/ },
  _xfKeep: { args: { hero: 1, gold: 12 }, result: 'ok', says: /12/ },
  _xfGain: { args: { sale: 1, gold: 13, kind: 's', name: 'Ece' }, says: /13/ },
  _kkHit: { args: { foe: 'Kara', stars: 1, share: 0.2 }, result: { st: 5 }, says: /Stone/ },
  _kkWin: { args: { win: { foe: 'Kara', stars: 2 } }, result: 50, says: /Kara.*50/ },
  _kkPrize: { args: { period: 1, league: 0, rank: 1 }, result: 30, says: /Stone/ },
};

/** What the same order does besides, of which nobody tells him: who has set out, and loot that comes with the end of its raid. */
const BESIDES: readonly (string | undefined)[] = ['war.log.out', 'war.log.loot'];

test('what an order writes into the log names that order, or he would read the same twice', () => {
  const orders = Object.entries(ANSWERS).flatMap(([c, answers]) =>
    [answers].flat().map(({ args }: Answer) => ({ c, args })),
  );
  const lines = orders.flatMap(({ c, args }) =>
    [0, 1].flatMap((w) => {
      begin();
      for (const city of [root, realm]) Object.assign(city, { log: [], treasury: 1e9 });
      dispatchCommand(root, w, c, JSON.parse(JSON.stringify(packOrder(c as ServerOrderName, args))));
      return [...root.log, ...realm.log].map(({ k, kind }) => ({ c, k, quiet: kind === 'info', row: logRow(k) }));
    }),
  );
  const wrong = lines.filter(({ c, k, quiet, row }) =>
    'answer' in row ? row.answer !== c : 'by' in row && row.by === 'talk' && !quiet && !BESIDES.includes(k),
  );
  expect(wrong).toEqual([]);
  expect(new Set(lines.map(({ c }) => c)).size).toBeGreaterThan(15);
});

/** A place in a text that nobody has filled. */
const UNFILLED = /\{\w+\}/;

/** What was told wrongly at one place, by name: never, twice, too late, in other words or with a gap. */
function wrongAt(place: Place, things: readonly (readonly [string, () => void, RegExp, boolean])[]): object {
  const wrong: Record<string, unknown> = {};
  for (const [name, thing, says, now] of things) {
    begin();
    const heard = place(() => {
      game.happens = thing;
    }).length;
    const { told } = game;
    const [text = ''] = told;
    if (told.length !== 1 || !says.test(text) || UNFILLED.test(text) || (now && heard !== 1))
      wrong[name] = { told, heard };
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
          onSys(shell, { n: 1, w: 1, c, a }, result);
        };
        return [c, answered, says, now === true] as const;
      }),
    );
    expect(wrongAt(place, things)).toEqual({});
  },
);

test('what happened while the page slept is told, and not played to him as if it were now', () => {
  for (const [sleeps, shown] of [
    [0, ['gap']],
    [AWAY_MS, []],
  ] as const) {
    begin();
    game.happens = () => pushEvent({ t: 'gap', sec: 1, open: true, ...at, realm: true });
    vi.advanceTimersByTime(sleeps);
    // A page that has slept waits for the server first.
    pass(WORD_MS + 1000);
    expect([game.shown, game.told.length]).toEqual([shown, 1]);
  }
});

test('while his city catches up with some seconds its lord has the interface, and a veil once it is longer', () => {
  begin();
  pass(FRAME_MS);
  const looks = vi.fn();
  ui.update = looks;
  const { session } = shell;
  const seenIn = (catchingLong: boolean): boolean => {
    for (const [name, value] of Object.entries({ catching: 0.5, catchingLong }))
      Object.defineProperty(session, name, { value, configurable: true });
    looks.mockClear();
    pass(1000);
    return looks.mock.calls.length > 0;
  };
  expect([seenIn(false), seenIn(true)]).toEqual([true, false]);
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

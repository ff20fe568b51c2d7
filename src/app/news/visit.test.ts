import './testpage';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { slipText } from '../../game/news/desk';
import { DEAD_LOCK_MS } from '../../game/online/war';
import { packOrder } from '../../game/orders/commands';
import type { WarReport } from '../../net/records/reports';
import type { WarState } from '../../net/records/war';
import { allyLinesMissed, onAllyLine } from './allylines';
import { lendDesk } from './memory';
import { onSys } from './serverresults';
import { onWar } from './status';
import { begin, game, leavePage, load, pass, root, shell, ui } from './testpage';
import { hearOfRaids } from './visit';

const reports = vi.hoisted((): WarReport[] => []);
const line = vi.hoisted(() => ({ free: Promise.resolve() }));
vi.mock('../../net/api', async (real) => ({
  ...(await real<object>()),
  async call(_: string, { id }: { id?: number } = {}) {
    await line.free;
    return id ? reports.find((one) => one.id === id) : { list: reports };
  },
}));

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }));
afterEach(() => void vi.unstubAllGlobals());

const war = (lastReport: number): WarState => ({ me: 1, now: 0, marches: [], lastReport });
const loot = { gold: 60, goods: { sand: 2 }, mats: {} };
const ended = { trip: 1, won: true, foe: 'Kara', gold: 60, loot, report: 8, lock: DEAD_LOCK_MS };
const about = { time: 0, seen: false, attName: '', defName: '', foe: 'Kara' };

test.each([
  [
    'his raid',
    { ...about, id: 8, side: 'att', won: true, loot, attDead: ['Ece Winged'] },
    (hero: number) => packOrder('_raidRep', { ...ended, fallen: [hero], home: 1 }),
    null,
    war(6),
  ],
  [
    'a raid of which nobody came back',
    { ...about, id: 8, side: 'att', won: true, loot, attDead: ['Ece Winged'], noneLeft: true },
    (hero: number) => packOrder('_raidRep', { ...ended, fallen: [hero] }),
    null,
    war(6),
  ],
  [
    'a raid on him while he was on his way there',
    { ...about, id: 9, side: 'def', hit: 3, won: true, loot, defDead: ['Ece'] },
    () => packOrder('_raidHit', { foe: 'Kara', part: 'treasury', kind: 'raid' }),
    { won: true, loot, deadDef: ['Ece'] },
    null,
  ],
] as const)(
  'on a visit a lord hears how %s has ended, in the words of home, and not again there',
  async (_, report, order, result, before) => {
    const comesHome = (): void => {
      const hero = { ...newHero(root, 12, 'warrior', 'brave'), name: 'Ece Winged' };
      root.heroes.push(hero);
      const c = report.side === 'att' ? '_raidRep' : '_raidHit';
      onSys(shell, { n: 3, w: 0, c, a: JSON.parse(JSON.stringify(order(hero.id))) }, result, true);
      pass(20_000);
    };
    begin();
    comesHome();
    const atHome = game.told;
    expect(atHome).toEqual([expect.stringMatching(/Kara.*sand/i)]);

    begin();
    lendDesk(shell);
    // A scout is back, and a caravan of his has arrived.
    const others = [{ scout: 1 }, { car: 2 }].map((what): WarReport => ({ ...about, id: 7, side: 'att', ...what }));
    reports.splice(0, reports.length, report, ...others, { ...report, id: 6, time: -HOUR_MS });
    await hearOfRaids(shell, war(report.id), before);
    const rows = ui.desk.list[0]?.rows;
    pass(20_000);
    // On a visit neither city is his: none is named.
    const bare = game.told.map((text) => text.replace(/^\S+ Old Realm: /, ''));
    expect([bare, rows]).toEqual([
      atHome.map((text) => text.replace(/^\S+ Old Realm: /, '')),
      expect.arrayContaining([[expect.stringContaining('⚰️'), expect.stringMatching(/^Ece\b/)]]),
    ]);
    leavePage();
    load();
    game.told = [];
    comesHome();
    expect(game.told).toEqual([]);
  },
);

test('on a visit he reads once, with the plundering, who turns back at the shield that it has brought', async () => {
  begin();
  lendDesk(shell);
  ui.watching = 'Finn';
  const now = Date.now();
  const march = { id: 3, kind: 'raid', state: 'out', from: 2, fromName: 'Bilal', to: 1, toName: 'Home', n: 3 } as const;
  const coming = { ...war(8), now, marches: [{ ...march, depart: now, arrive: now + HOUR_MS }] };
  const hit: WarReport = { ...about, id: 9, time: now, side: 'def', hit: 3, won: true, loot, defDead: [] };
  reports.splice(0, reports.length, hit);
  const after = { ...coming, lastReport: 9, shield: now + 8 * HOUR_MS };
  onWar(shell, after, coming);
  let arrive = (): void => {};
  line.free = new Promise((done) => (arrive = done));
  const first = hearOfRaids(shell, after, coming);
  // On a slow line the server tells of the war again before they are there.
  onWar(shell, after, after);
  await hearOfRaids(shell, after, after);
  pass(5000);
  arrive();
  await first;
  const said = ui.desk.list.map(slipText);
  pass(20_000);
  expect([said, game.told]).toEqual([
    [expect.stringMatching(/Kara attacked .* Bilal turns back at it/)],
    [expect.stringContaining('Kara attacked')],
  ]);
});

test('on a visit he reads what a battle brings him, where the server says what his city earns', () => {
  const field = { id: 7, kind: 'hill', hill: 1, state: 'done', mine: 'b', my: [12], at: Date.now() };
  const line = { id: 4, ch: 'a', time: Date.now(), sys: 'pvp.sys.lost', args: { fid: 7, foe: 'Elm', hl: 1 } } as const;
  const told = [undefined, 'lost'].map((paid) => {
    begin();
    lendDesk(shell);
    ui.watching = 'Finn';
    Object.assign(shell.session.news.last, { pvp: { state: { fields: [field], income: 3187, paid } } });
    onAllyLine(shell, line);
    return ui.desk.list.map(slipText);
  });
  // Of the day's battles only the best one pays.
  expect(told).toEqual([
    [expect.stringMatching(/~64K gold, 5 fame and 10 honor/)],
    [expect.stringMatching(/At home you read/)],
  ]);
});

test.each([
  ['without his heroes', [], ['Victory over Elm! None of your heroes'], []],
  ['with his heroes', [12], ['Victory over Elm! At home you read what it has brought'], ['Victory over Elm! +500']],
  ['with his heroes, on his way home', [12], [], ['Victory over Elm! +500']],
])(
  'on a visit he hears how a battle of his alliance has ended, and at home what it has brought: %s',
  (_, my, there, then) => {
    const field = { id: 7, kind: 'war', hill: -1, state: 'done', mine: 'a', my };
    const line = {
      id: 4,
      ch: 'a',
      time: Date.now(),
      sys: 'pvp.sys.won',
      args: { fid: 7, foe: 'Elm', hl: -1 },
    } as const;
    const hearsOf = (): void => void Object.assign(shell.session.news.last, { pvp: { state: { fields: [field] } } });
    begin();
    lendDesk(shell);
    ui.watching = 'Finn';
    // He looks at a city of the old world.
    delete ui.home.realm;
    hearsOf();
    onAllyLine(shell, line);
    if (there.length) pass(20_000);
    const abroad = game.told;
    leavePage();
    load();
    hearsOf();
    game.told = [];
    allyLinesMissed(shell, [line]);
    if (my.length) {
      const result = {
        k: 'field',
        won: true,
        foe: 'Elm',
        hurt: [],
        until: 0,
        mins: 9,
        fame: 0,
        ttl: [],
        win: [],
        fight: 7,
      };
      onSys(shell, { n: 3, w: 1, c: '_pvpRes', a: [result] }, 500, true);
    }
    pass(20_000);
    const read = (told: string[], all: string[]) =>
      expect(told).toEqual(all.map((text) => expect.stringMatching(text.replace(/[+]/g, '.*[+]'))));
    read(abroad, there);
    read(game.told, then);
  },
);

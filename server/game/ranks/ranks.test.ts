import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { readFace } from '../../../src/core/face';
import { DAY_MS } from '../../../src/core/spans';
import { newCity } from '../../../src/core/state/newcity';
import { moonPhase, moonWindow } from '../../../src/core/tables/moon';
import type { City } from '../../../src/core/types/city';
import type { CubeState } from '../../../src/core/types/cube';
import { blankCube } from '../../../src/game/cube/record';
import { server } from '../../../src/net/address';
import type { NeighTable, RankTable } from '../../../src/net/records/ranks';
import { connect, type GameSession } from '../../../src/net/session';
import { RealGame, useSockets } from '../../../tests/wire/realgame';

useSockets();
const game = new RealGame();
const lords: Lord[] = [];

interface Lord {
  readonly net: GameSession;
  ask(name: string): Promise<Record<string, unknown>>;
}

/** A day in the middle of a season, while the Crimson Moon is up. */
const SEASON = 12;
let now = Date.UTC(2026, 11, 5);
while (!moonWindow(now).open) now += DAY_MS;
const MOON = moonPhase(now) / 2;

async function newLord(name: string, change: (city: City) => void): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { net } = await connect(String(token));
  change(net.root);
  await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  await net.flush();
  return { net, ask: (call) => game.ask(call, {}, String(token)) };
}

/** A city whose towers rose by two floors for each kill, in an event that Ceren's last one lies before. */
function cubeRecord(kills: number): CubeState {
  const rest = { kills, boss: 1, bp: 0.3, nis: 0, gold: 0, xp: 0, heroes: 3, teams: [] };
  return { ...blankCube(), last: [{ e: kills ? 40 : 39, best: 2 * kills, pts: 100, ...rest }] };
}

/** In the same event, while it still runs: night creatures have torn down all but three floors of the tower. */
function cubeRun({ heroes }: City, kills: number): CubeState {
  const team = { id: 1, h: heroes.map(({ id }) => id), fl: 3, best: 2 * kills };
  return { ...blankCube(), run: { e: 40, i: 3, t: [team], pts: 100 } } as unknown as CubeState;
}

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now });
  await game.open();
  server.base = game.url;
  const place = game.db.prepare('INSERT INTO sites (account, x, y) SELECT id, ?, ? FROM accounts WHERE name = ?');
  const cities: [name: string, fame: number, rating: number, kills: number, site: [number, number] | null][] = [
    ['Ada', 300, 1200, 7, [340, 541]],
    ['Bora', 500, 1000, 9, [345, 545]],
    ['Ceren', 100, 1100, 0, [768, 383]],
    ['Deniz', 200, 0, 2, null],
  ];
  for (const [name, fame, rating, kills, site] of cities) {
    const lord = await newLord(name, (city) => {
      city.fameBonus = fame;
      // Victories of an earlier age are no rating.
      Object.assign(city.arena, rating ? { rating, season: 2 } : { wins: 9 });
      city.kup = name === 'Bora' ? cubeRun(city, kills) : cubeRecord(kills);
      // Nothing more happens to it in this test.
      city.kup.hi = Number.MAX_SAFE_INTEGER;
      // The next event has just begun.
      if (name === 'Ada') Object.assign(city.kup, { run: { e: 41, i: 0, t: [] } });
      city.evz = { hi: 2 * MOON, p: MOON, kills, boss: 0, seal: 0, cos: [], pn: MOON, pk: kills };
      if (name !== 'Bora') return;
      // He has slain most of them in the New Realm.
      city.realm = newCity(5, 1);
      city.realm.evz = { ...city.evz, pk: 6 };
      city.evz.pk -= 6;
    });
    if (site) place.run(...site, name);
    lords.push(lord);
  }
});
afterAll(() => {
  for (const { net } of lords) net.close();
  vi.useRealTimers();
  return game.close();
});

const lord = (i: number): Lord => lords[i] as Lord;
/** Later than the last look at the cities. */
const later = (ms = 5000): void => void vi.setSystemTime(Date.now() + ms);

function rank({ net }: Lord, cat: string, reg = -1, s?: number): Promise<RankTable> {
  later();
  return new Promise((done) => {
    const end = net.listen('rank', (table) => {
      end();
      done(table);
    });
    net.rank(cat, reg, s);
  });
}

function neigh({ net }: Lord): Promise<NeighTable> {
  return new Promise((done) => {
    const end = net.listen('neigh', (table) => {
      end();
      done(table);
    });
    net.neighAsk();
  });
}

const order = ({ top }: Pick<RankTable, 'top'>): string => top.map(({ name }) => name).join(' ');

test('the tables order the stored cities, for the world and for a region', async () => {
  const fame = await rank(lord(2), 'fame');
  expect(order(fame)).toBe('Bora Ada Deniz Ceren');
  expect(fame).toMatchObject({ s: SEASON, cat: 'fame', reg: -1, me: { rank: 4 }, total: 4, fin: false });
  // Who has never fought has no rating.
  expect(order(await rank(lord(3), 'arena'))).toBe('Ada Ceren Bora');
  // The last look at the cities has told the lords of their regions.
  const region = lord(0).net.news.last.season?.reg ?? -1;
  expect(region).toBeGreaterThanOrEqual(0);
  const near = await rank(lord(2), 'fame', region);
  expect(order(near)).toBe('Bora Ada');
  expect(near.me).toBeUndefined();
});

test('a row shows who he is and what his place pays', async () => {
  const { top } = await rank(lord(2), 'fame');
  expect(top.map(({ pays }) => pays)).toEqual(['1', 'top3', 'top3', 'top10']);
  // Among four lords the first place is soon won.
  expect(top.map(({ chest }) => chest)).toEqual(Array(4).fill('top100'));
  for (const { face } of top) expect(readFace(face)).toMatchObject({ hall: expect.any(Number), champion: {} });
});

test('who has only looked in makes no chest larger, and who comes for the last days wins none', async () => {
  const prizes = async () => (await rank(lord(2), 'fame')).top.slice(0, 2).map(({ pays, chest }) => [pays, chest]);
  for (let i = 0; i < 12; i++)
    game.db.prepare("INSERT INTO accounts (name, called, pass, made) VALUES (?1, ?1, '', 0)").run(`guest${i}`);
  game.db
    .prepare("INSERT INTO scores (board, term, account, score) SELECT 'fame', ?, id, 1 FROM accounts WHERE pass = ''")
    .run(SEASON);
  expect(await prizes()).toEqual([
    ['1', 'top100'],
    ['top3', 'top100'],
  ]);
  const begins = game.db.prepare("UPDATE accounts SET made = ? WHERE name = 'Bora'");
  begins.run(Date.UTC(2026, 11, 31));
  expect(await prizes()).toEqual([
    [undefined, undefined],
    ['1', 'top100'],
  ]);
  begins.run(0);
  // All the world rested when the season before ended: only who had stopped a week before the others doesn't count.
  game.db.exec(`INSERT INTO scores (board, term, account, score)
    SELECT 'fame', ${SEASON - 1}, id, 1 FROM accounts WHERE pass = ''`);
  const guests = game.db.prepare("SELECT id FROM accounts WHERE pass = ''").all() as { id: number }[];
  const visit = game.db.prepare('REPLACE INTO war_lords (account, lord) VALUES (?, ?)');
  const [back, left] = [Date.now(), Date.UTC(2026, 10, 12)];
  const chests: unknown[] = [];
  for (const stopped of [2, 3]) {
    for (const [i, { id }] of guests.entries())
      visit.run(id, JSON.stringify({ seen: back, back, left: i < stopped ? left - 8 * DAY_MS : left }));
    chests.push((await rank(lord(2), 'fame', -1, SEASON - 1)).top[0]?.chest);
  }
  expect(chests).toEqual(['1', 'top100']);
  game.db.exec("DELETE FROM accounts WHERE pass = ''");
});

test('lords are named with their alliance, and one that has broken up has no place among the others', async () => {
  game.db.exec(`INSERT INTO alliances (tag, name, fold, made) VALUES ('WLF', 'Wolves', 'wolves', 0);
    INSERT INTO members (account, ally, role, joined) SELECT accounts.id, alliances.id, 'leader', 0
      FROM accounts, alliances WHERE accounts.name = 'Ada'`);
  expect(order(await rank(lord(0), 'ally'))).toBe('Wolves');
  const { net, ask } = lord(0);
  net.root.wonders = { altar: 1 };
  await net.flush();
  for (const board of ['wonderRank', 'moonBoard']) {
    expect((await ask(board))['top'], board).toContainEqual(expect.objectContaining({ name: 'Ada', tag: 'WLF' }));
  }
  game.db.exec('DELETE FROM alliances');
  expect(order(await rank(lord(0), 'ally'))).toBe('');
});

test('a neighbourhood needs a place on the map, and lists the nearest cities first', async () => {
  expect(await neigh(lord(3))).toEqual({ me: 0, rows: [] });
  const { me, rows } = await neigh(lord(0));
  expect(rows.map(({ name, d }) => [name, d])).toEqual([
    ['Ada', 0],
    ['Bora', 6],
    ['Ceren', expect.any(Number)],
  ]);
  expect(rows[0]).toMatchObject({ id: me, fame: expect.any(Number) });
});

test('reports of war count once, by what was done', async () => {
  const add = game.db.prepare(
    'INSERT INTO war_reports (account, time, brief, more) SELECT id, ?, ?, ? FROM accounts WHERE name = ?',
  );
  const report = (name: string, brief: object, more: object = {}) =>
    add.run(Date.now(), JSON.stringify(brief), JSON.stringify(more), name);
  report('Ada', { side: 'att', part: 'treasury', won: true });
  report('Bora', { side: 'def', part: 'treasury', won: true });
  report('Bora', { side: 'def', part: 'houses', won: false });
  report('Ceren', { side: 'att', part: 'houses', won: false, bounced: true });
  report('Ceren', { side: 'att', scout: 1 });
  report('Ceren', { side: 'att', boss: 2, won: false }, { dealt: 4000 });
  const scores = ({ top }: RankTable) => top.map(({ name, score }) => `${name} ${score}`);
  expect(scores(await rank(lord(0), 'war'))).toEqual(['Ada 3', 'Bora 3']);
  expect(scores(await rank(lord(0), 'war'))).toEqual(['Ada 3', 'Bora 3']);
  expect(scores(await rank(lord(0), 'boss'))).toEqual(['Ceren 4000']);
  const { rows } = await neigh(lord(0));
  expect(rows.map(({ name, raid, def }) => [name, raid, def])).toEqual([
    ['Ada', 1, 0],
    ['Bora', 0, 1],
    ['Ceren', 0, 0],
  ]);
});

test('the moon’s table closes some minutes after it has set, and pays the best three once', async () => {
  later(600_000);
  const board = await lord(2).ask('moonBoard');
  expect(board).toMatchObject({ open: true, total: 3, top: [{ name: 'Bora', score: 9 }, { name: 'Ada' }, {}] });
  expect(board['me']).toBeUndefined();
  const chests = lords.map(({ net }) => net.root.daily?.inv?.chest ?? 0);
  vi.setSystemTime(moonWindow(Date.now()).to + 700_000);
  expect(await lord(2).ask('moonBoard')).toMatchObject({ open: false, n: board['n'], next: 0, total: 3 });
  later(600_000);
  await lord(2).ask('moonBoard');
  const gifts = () => lords.map(({ net }, i) => (net.root.daily?.inv?.chest ?? 0) - (chests[i] ?? 0));
  await vi.waitFor(() => expect(gifts()).toEqual([3, 5, 0, 2]), 60_000);
});

test('only cities of the latest Cube Realm event have their towers compared', async () => {
  const top = async (token: string) => {
    const response = await fetch(`${game.url}/api/kup/top`, { headers: { authorization: `Bearer ${token}` } });
    return [response.status, await response.json()];
  };
  const [status, { rows, me }] = await top(lord(0).net.token);
  expect([status, me]).toEqual([200, { rank: 2, best: 14, pts: 100 }]);
  expect(rows.map(({ name, best }: { name: string; best: number }) => `${name} ${best}`)).toEqual([
    'Bora 18',
    'Ada 14',
    'Deniz 4',
  ]);
  expect((await top(lord(2).net.token))[1].me).toBeNull();
  expect(await top('nobody')).toEqual([401, { err: 'auth' }]);
});

test('a season that ends hands out its awards, stays readable, and the next one starts from nothing', async () => {
  // Whatever is wrong with one lord is nobody else's loss.
  const unlucky = "(SELECT id FROM accounts WHERE name = 'Ada')";
  game.db.exec(`CREATE TRIGGER unlucky BEFORE INSERT ON events WHEN NEW.account = ${unlucky}
    BEGIN SELECT raise(ABORT, 'a fault made on purpose'); END`);
  vi.setSystemTime(Date.UTC(2027, 0, 2));
  const fresh = await rank(lord(1), 'fame');
  expect([fresh.s, fresh.total]).toEqual([SEASON + 1, 0]);
  expect(order(await rank(lord(1), 'fame', -1, SEASON))).toBe('Bora Ada Deniz Ceren');
  const champion = `title:season${SEASON}_fame_1`;
  await vi.waitFor(() => expect(lord(1).net.root.seasonAw).toContain(champion), 60_000);
  const told = { s: SEASON + 1, awards: expect.arrayContaining([champion]) };
  await vi.waitFor(() => expect(lord(1).net.news.last.season).toMatchObject(told), 60_000);
  const awards = game.db.prepare(`SELECT id FROM awards WHERE account = ${unlucky}`);
  expect(awards.all()).toEqual([]);
  game.db.exec('DROP TRIGGER unlucky');
  vi.setSystemTime(Date.now() + 600_000);
  await vi.waitFor(() => expect(awards.all()).not.toEqual([]), 60_000);
});

test('after an update nobody has won what only the new cards count', async () => {
  const { net } = lord(3);
  game.db.exec("UPDATE cities SET card = json_remove(card, '$.age')");
  await game.restart();
  await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  for (const won of [9000, 5]) {
    net.root.fameBonus += won;
    net.save(true);
    await vi.waitFor(() => expect(net.saved).toBe(net.saveNo), 60_000);
  }
  expect((await rank(lord(3), 'fame')).top).toMatchObject([{ name: 'Deniz', score: 5 }]);
});

test('who is away for a whole season has no place in it, and no part of his alliance’s prize', async () => {
  const { id: away } = game.db.prepare("SELECT id FROM accounts WHERE name = 'Ceren'").get() as { id: number };
  lord(2).net.close();
  // The server must have seen him leave before the season turns.
  await vi.waitFor(() => expect(game.play.present(away)).toBe(false), 60_000);
  game.db.exec(`INSERT INTO alliances (id, tag, name, fold, made) VALUES (9, 'ELK', 'Elks', 'elks', 0);
    INSERT INTO members (account, ally, role, joined)
      SELECT id, 9, iif(name = 'Ada', 'leader', 'member'), 0 FROM accounts WHERE name IN ('Ada', 'Ceren')`);
  vi.setSystemTime(Date.UTC(2027, 2, 3));
  const here = async () =>
    order(await rank(lord(0), 'power'))
      .split(' ')
      .sort()
      .join(' ');
  await vi.waitFor(async () => expect(await here()).toBe('Ada Bora Deniz'), 60_000);
  vi.setSystemTime(Date.UTC(2027, 3, 3));
  await rank(lord(0), 'power');
  const prizes = `SELECT DISTINCT name FROM awards JOIN accounts ON accounts.id = account WHERE awards.id LIKE ?`;
  const ofSeason = game.db.prepare(prizes).all(`title:season${SEASON + 3}_ally%`);
  expect(ofSeason).toEqual([{ name: 'Ada' }]);
});

import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import type { City } from '../../../src/core/types/city';
import type { CourtEvent, CourtSetup } from '../../../src/core/types/siege';
import { COURT_OPEN_PRICE, courtTerrain, foundCourt } from '../../../src/game/court/court';
import { autoPlan } from '../../../src/game/court/courtgen';
import { siegeOutcome } from '../../../src/game/court/siege/outcome';
import { runRecorded } from '../../../src/game/court/siege/replay';
import { server } from '../../../src/net/address';
import type { CourtFind, CourtInfo, CourtReplay, CourtResult } from '../../../src/net/records/court';
import { connect, type GameSession } from '../../../src/net/session';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { forget } from '../attempts';

/** Stone Sieges through the calls of the real server, as a page makes them. */

useSockets();
const game = new RealGame(1500);
let sessions: GameSession[] = [];
let frames: NodeJS.Timeout;

beforeAll(async () => {
  await game.open();
  server.base = game.url;
  frames = setInterval(() => {
    for (const session of sessions) session.update();
  }, 25);
});
afterEach(() => {
  for (const session of sessions) session.close();
  sessions = [];
});
afterAll(async () => {
  clearInterval(frames);
  await game.close();
});

interface Lord {
  readonly id: number;
  readonly token: string;
  ask<T = { err?: string }>(name: string, args?: object): Promise<T & { err?: string }>;
}

function storedRealm({ id }: Lord): City {
  const { state } = game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
  const { realm } = JSON.parse(gunzipSync(state).toString()) as City;
  if (!realm) throw new Error('no realm');
  return realm;
}

async function enter({ token }: Lord): Promise<GameSession> {
  const { net } = await connect(token, null);
  sessions.push(net);
  await net.flush();
  return net;
}

const GOLD = 5_000_000;
const PATIENCE = { timeout: 60_000, interval: 200 };

async function signUp(name: string): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  return {
    id,
    token: String(token),
    ask: async (op, args = {}) => (await game.ask(op, args, String(token))) as never,
  };
}

/** A lord with a New Realm, a court in it and gold in its stone. */
async function courtLord(name: string): Promise<Lord> {
  const lord = await signUp(name);
  const { id } = lord;
  (await enter(lord)).close();
  await vi.waitFor(() => expect(game.play.present(id)).toBe(false), 60_000);
  const city = grownCity(8, 0.1);
  const realm = grownCity(8, 0.1, { x: 10, y: 10 });
  Object.assign(realm.plots.find(({ type }) => type === 'townhall') ?? {}, { level: 5 });
  realm.treasury = GOLD;
  expect(foundCourt(realm)).toBeUndefined();
  if (realm.kk) realm.kk.st = GOLD;
  const old = game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
  const { sync } = JSON.parse(gunzipSync(old.state).toString()) as City;
  const state = gzipSync(JSON.stringify({ ...city, realm, sync }));
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(state, id);
  (await enter(lord)).close();
  await vi.waitFor(() => expect(game.play.present(id)).toBe(false), 60_000);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  return lord;
}

test('a siege counts as the server fights it again, once, and its victim can watch it and strike back', async () => {
  const [ada, bo] = [await courtLord('Adalet'), await courtLord('Borabey')];
  const info = await ada.ask<CourtInfo>('courtInfo');
  expect(info).toMatchObject({ on: true, lg: 0, r: 1000, rank: 0, runs: [], bond: { ally: false } });

  const borabey = { foe: { name: 'Borabey', bot: false, rev: false } };
  const old = await ada.ask<CourtFind>('courtOp', { op: 'find' });
  expect(old).toMatchObject(borabey);
  // Whoever has thought about it for too long hears so, and finds him again for nothing.
  game.db.prepare('UPDATE court_finds SET until = until - 360000').run();
  expect(await ada.ask('courtOp', { op: 'go', id: old.id })).toEqual({ err: 'late' });
  expect(await ada.ask('courtOp', { op: 'cancel' })).toEqual({});
  expect(await ada.ask('courtInfo')).toMatchObject({ search: 0 });
  let find = await ada.ask<CourtFind>('courtOp', { op: 'find' });
  expect(find).toMatchObject(borabey);
  expect(find.trial).toMatchObject({ odds: expect.any(Number), fall: expect.any(Number) });
  expect(find.def.layout.posts.every(({ hide }) => hide === 0)).toBe(true);
  expect(await ada.ask('courtOp', { op: 'go', id: find.id + 1 })).toEqual({ err: 'bad' });
  // Who has read no price pays none.
  expect(await ada.ask('courtOp?c=0', { op: 'find', next: 1 })).toEqual({ err: `dearer ${find.next}` });
  const town = game.play.towns.get(bo.id);
  // He empties his stone while his city is asked about it.
  town.commands = [
    { k: 1, w: 1, c: 'kkDraw', a: [], time: Date.now() + MINUTE_MS, pg: '', ev: 0, size: { bytes: 2, lists: 1 } },
  ];
  expect(await ada.ask('courtOp', { op: 'go', id: find.id })).toEqual({ err: 'locked' });
  // Or before.
  town.commands = [
    { k: 1, w: 1, c: 'kkDraw', a: [], time: Date.now() - 1, pg: '', ev: 0, size: { bytes: 2, lists: 1 } },
  ];
  game.db.prepare('UPDATE court_finds SET until = ?').run(find.until);
  expect(await ada.ask('courtOp', { op: 'go', id: find.id })).toEqual({ err: 'empty' });
  town.commands = [];
  // Whoever is turned away looks for another for nothing, and isn't sent to the same one again before an hour is over.
  expect(await ada.ask('courtOp?c=0', { op: 'find', next: 1 })).toMatchObject({ foe: { bot: true } });
  game.db.prepare('UPDATE court_lords SET searched = searched - ?').run(HOUR_MS);
  find = await ada.ask<CourtFind>('courtOp', { op: 'find', next: 1 });
  expect(find).toMatchObject(borabey);
  const shield = game.db.prepare("SELECT lord ->> '$.shield' AS until FROM war_lords WHERE account = ?");
  const later = Date.now() + DAY_MS;
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?) WHERE account = ?").run(later, ada.id);
  const begun = await ada.ask<{ su: CourtSetup }>('courtOp', { op: 'go', id: find.id });
  const { su } = begun;
  // Nobody besieges others from behind a shield.
  expect(shield.get(ada.id)).toMatchObject({ until: 0 });
  // The first answer may have been lost on its way.
  expect(await ada.ask('courtOp', { op: 'go', id: find.id })).toEqual(begun);
  expect(await bo.ask('courtOp', { op: 'go', id: find.id })).toEqual({ err: 'bad' });
  expect(await ada.ask('courtOp', { op: 'find', next: 1 })).toEqual({ err: 'busy' });
  expect(storedRealm(bo).kk?.L.items.length).toBe(su.layout.items.length);

  const { grp, pri, evs: landing } = autoPlan(su, courtTerrain(su.terr), 'flat');
  const evs: CourtEvent[] = [...landing, { t: 900, k: 'ult', u: 0 }];
  const end = (more: object = {}) =>
    ada.ask<CourtResult>('courtOp', { op: 'end', id: find.id, evs, grp, pri, ...more });
  expect(await end({ grp: [] })).toEqual({ err: 'plan' });
  for (const forged of [
    [{ t: 0, k: 'drop', u: 0, x: 3.5, z: 1 }],
    [{ t: 0, k: 'flag', b: 'length' }],
    [{ t: 0, k: 'end', stars: 3 }],
    [
      { t: 9, k: 'end' },
      { t: 8, k: 'end' },
    ],
    [{ t: 0, k: 'constructor' }],
  ]) {
    expect(await end({ evs: forged })).toEqual({ err: 'evs' });
  }
  expect(await end()).toEqual({ err: 'fast' });
  game.db.prepare('UPDATE court_sieges SET start = start - 300000').run();
  // No lord asks so much in ten seconds.
  forget(`court ${ada.id}`);
  const [result, again] = await Promise.all([end(), end({ evs: [{ t: 0, k: 'end' }] })]);
  const setup = { ...su, grp, pri };
  const { stars, pct, hq, t, share } = siegeOutcome(runRecorded(setup, evs), setup);
  expect(result).toMatchObject({ stars, pct, hq, t });
  expect(again).toEqual(result);
  // As much as the scouts have promised comes to his treasury; his heroes keep the rest of what the stone has lost.
  const { gold: lost } = game.db.prepare('SELECT gold FROM court_sieges WHERE id = ?').get(find.id) as { gold: number };
  expect([share.st > 0, result.loot.gold <= find.foe.est.st + su.att.length]).toEqual([true, true]);
  expect(result.loot.gold / lost).toBeCloseTo(0.8);
  const winner = await enter(ada);
  await vi.waitFor(async () => {
    await winner.flush();
    expect(storedRealm(ada).treasury).toBeGreaterThanOrEqual(GOLD - COURT_OPEN_PRICE + result.loot.gold);
  }, PATIENCE);
  expect((await ada.ask<CourtInfo>('courtInfo')).runs).toMatchObject([{ atk: true, gold: result.loot.gold }]);

  const [run] = (await bo.ask<CourtInfo>('courtInfo')).runs;
  expect(run).toMatchObject({ atk: false, attName: 'Adalet', stars, d: -result.rating, bot: false });
  expect(await bo.ask<CourtReplay>('courtReplay', { id: run?.id })).toEqual({
    su: setup,
    evs,
    gold: lost,
    ours: true,
  });
  const cem = await signUp('Cemalettin');
  expect(await cem.ask('courtReplay', { id: run?.id })).toEqual({ err: 'gone' });
  // His city has paid without him, so that nobody finds the stone full again.
  await vi.waitFor(() => expect(storedRealm(bo).kk?.sc).toBeGreaterThan(Date.now()), PATIENCE);
  expect(storedRealm(bo).kk?.st).toBe(GOLD - lost);
  // Nor do bandits come to a stone that is spared.
  game.db.prepare("INSERT INTO court_declared VALUES (?, 'Osric', ?)").run(bo.id, Date.now());
  await vi.waitFor(() => expect(game.db.prepare('SELECT 1 FROM court_declared').get()).toBeUndefined(), PATIENCE);
  expect(game.db.prepare('SELECT 1 FROM court_sieges WHERE declared = 1').get()).toBeUndefined();
  const third = await courtLord('Canerhan');
  const next = await third.ask<CourtFind>('courtOp', { op: 'find' });
  expect(next.foe.name).not.toBe('Borabey');

  // What he is still owed for a search that came to nothing outlasts his revenge.
  game.db.prepare('UPDATE court_lords SET n = 5, searched = ? WHERE account = ?').run(Date.now(), bo.id);
  game.db
    .prepare("INSERT INTO court_finds (account, foe, name, most, rev, until, told) VALUES (?, 0, '', 0, 0, 0, '')")
    .run(bo.id);
  const revenge = await bo.ask<CourtFind>('courtOp', { op: 'find', foe: ada.id });
  expect(revenge).toMatchObject({ foe: { name: 'Adalet', rev: true }, next: 0 });
  // A siege whose lord never saw it costs him nobody.
  expect(await bo.ask('courtOp', { op: 'go', id: revenge.id })).toMatchObject({ su: expect.any(Object) });
  const unseen = { id: revenge.id, evs: [{ t: 0, k: 'end' }] };
  expect(await bo.ask('courtOp', { op: 'end', ...unseen })).toMatchObject({ stars: 0, fallen: [], loot: { gold: 0 } });

  // Revenge ends the matter, also where it has brought something.
  game.db.prepare('UPDATE court_sieges SET gold = 5 WHERE id = ?').run(revenge.id);
  expect(await ada.ask('courtOp', { op: 'find', foe: bo.id })).toEqual({ err: 'rev' });
  expect((await ada.ask<CourtInfo>('courtInfo')).runs.map(({ rev }) => rev)).toEqual([false, false]);
  // Whoever is besieged again by the same lord has to sleep on it.
  game.db
    .prepare(
      `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, open, most, flagCost, gold, answer)
       VALUES (998, ?, ?, 'Adalet', 'Borabey', ?, 1, '{}', 0, 0, 0, 5, '{}')`,
    )
    .run(ada.id, bo.id, Date.now());
  expect(await bo.ask('courtOp', { op: 'find', foe: ada.id })).toEqual({ err: 'rev' });
  game.db.prepare('UPDATE court_sieges SET start = start - ?').run(DAY_MS);
  // Her city has yet to store what his siege has done to it.
  await vi.waitFor(() => expect(game.db.prepare('SELECT 1 FROM ally_dues').get()).toBeUndefined(), PATIENCE);
  const owed = await bo.ask<CourtFind>('courtOp', { op: 'find', foe: ada.id });
  expect(owed).toMatchObject({ foe: { name: 'Adalet', rev: true } });
  // With whoever joins his alliance he has nothing to settle any more.
  game.db.exec("INSERT INTO alliances (id, tag, name, fold, made) VALUES (77, 'PAX', 'Pax', 'pax', 0)");
  const join = game.db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, 77, 'member', 0)");
  for (const { id } of [bo, ada]) join.run(id);
  expect(await bo.ask('courtOp', { op: 'go', id: owed.id })).toEqual({ err: 'mate' });
  expect(await bo.ask('courtOp', { op: 'find', foe: ada.id })).toEqual({ err: 'mate' });
});

test('nobody gains by leaving a battle', async () => {
  const dilek = await courtLord('Dilekhan');
  const { id, foe } = await dilek.ask<CourtFind>('courtOp', { op: 'find' });
  expect(foe.name).not.toBe('Dilekhan');
  const { su } = await dilek.ask<{ su: CourtSetup }>('courtOp', { op: 'go', id });
  game.db.prepare('UPDATE court_sieges SET start = start - 1000000 WHERE answer IS NULL').run();
  const late = await dilek.ask<Partial<CourtResult>>('courtOp', { op: 'end', id, evs: [], grp: [], pri: [] });
  // The court may have counted him as beaten before his word comes.
  if (late.err !== 'bad') expect(late).toMatchObject({ stars: 0, loot: { gold: 0 } });
  await vi.waitFor(async () => expect((await dilek.ask<CourtInfo>('courtInfo')).runs).toHaveLength(1), PATIENCE);
  const { r, l } = await dilek.ask<CourtInfo>('courtInfo');
  expect([r < 1000, l]).toEqual([true, 1]);
  const net = await enter(dilek);
  await vi.waitFor(async () => {
    await net.flush();
    expect(storedRealm(dilek).heroes.some(({ hurt = 0 }) => hurt > Date.now())).toBe(true);
  }, PATIENCE);
  const hurt = storedRealm(dilek).heroes.filter((hero) => (hero.hurt ?? 0) > Date.now());
  expect(hurt.map((hero) => hero.id).sort()).toEqual(
    su.att
      .filter(({ mech }) => !mech)
      .map((hero) => hero.id)
      .sort(),
  );
});

test('a siege to which its lord never comes back ends by what he had ordered', async () => {
  const emre = await courtLord('Emrehan');
  const { id } = await emre.ask<CourtFind>('courtOp', { op: 'find' });
  const { su } = await emre.ask<{ su: CourtSetup }>('courtOp', { op: 'go', id });
  const { grp, pri, evs } = autoPlan(su, courtTerrain(su.terr), 'flat');
  const soFar = { id, evs, grp, pri };
  expect(await emre.ask('courtOp', { op: 'hold', ...soFar, evs: [{ t: 900, k: 'ult', u: 0 }] })).toEqual({
    err: 'fast',
  });
  expect(await emre.ask('courtOp', { op: 'hold', ...soFar })).toEqual({});
  expect((await emre.ask<CourtInfo>('courtInfo')).runs).toEqual([]);
  game.db.prepare('UPDATE court_sieges SET start = start - 1000000 WHERE answer IS NULL').run();
  await vi.waitFor(async () => expect((await emre.ask<CourtInfo>('courtInfo')).runs).toHaveLength(1), PATIENCE);
  const setup = { ...su, grp, pri };
  const { stars } = siegeOutcome(runRecorded(setup, evs), setup);
  expect((await emre.ask<CourtInfo>('courtInfo')).runs).toMatchObject([{ atk: true, stars }]);
  expect(await emre.ask('courtReplay', { id })).toMatchObject({ su: setup, evs });
});

test('whoever was caught in a siege by a stop of the server tells afterwards how it ended, and hasn’t fled meanwhile', async () => {
  const hande = await courtLord('Handehan');
  const { id } = await hande.ask<CourtFind>('courtOp', { op: 'find' });
  const { su } = await hande.ask<{ su: CourtSetup }>('courtOp', { op: 'go', id });
  await game.play.close();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 23 * HOUR_MS });
  await game.restart();
  // The court has looked at it several times by then.
  await new Promise((done) => setTimeout(done, 500));
  const { grp, pri, evs } = autoPlan(su, courtTerrain(su.terr), 'flat');
  const setup = { ...su, grp, pri };
  const { stars, pct } = siegeOutcome(runRecorded(setup, evs), setup);
  expect(await hande.ask('courtOp', { op: 'end', id, evs, grp, pri })).toMatchObject({ stars, pct });
  vi.useRealTimers();
});

test('a siege of which nobody tells after a stop keeps its lord from no other one, and is over by the next evening', async () => {
  const ipek = await courtLord('Ipekhan');
  const { id } = await ipek.ask<CourtFind>('courtOp', { op: 'find' });
  expect(await ipek.ask('courtOp', { op: 'go', id })).toMatchObject({ su: expect.any(Object) });
  const open = (): number => game.db.prepare('SELECT 1 FROM court_sieges WHERE id = ? AND over > 0').all(id).length;
  vi.useFakeTimers({ toFake: ['Date'] });
  for (const left of [1, 0]) {
    await game.play.close();
    vi.setSystemTime(Date.now() + 23 * HOUR_MS);
    await game.restart();
    await vi.waitFor(() => expect(open()).toBe(left), PATIENCE);
    expect(await ipek.ask('courtOp', { op: 'find' })).not.toHaveProperty('err');
  }
  vi.useRealTimers();
  expect(await ipek.ask('courtInfo')).toMatchObject({ r: 1000, l: 0 });
});

test('after a stop nobody’s stone stays locked for as long as his besieger may still tell of the siege', async () => {
  const [sevgi, tolga] = [await courtLord('Sevgihan'), await courtLord('Tolgabey')];
  game.db
    .prepare(
      `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, open, most, flagCost)
       VALUES (9998, ?, ?, 'Sevgihan', 'Tolgabey', ?, 1, '{}', 0, 0, 0)`,
    )
    .run(sevgi.id, tolga.id, Date.now());
  await game.play.close();
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 23 * HOUR_MS });
  await game.restart();
  const locks = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_kkLock'");
  await vi.waitFor(() => expect(locks.all(tolga.id)).toHaveLength(1), PATIENCE);
  vi.setSystemTime(Date.now() + HOUR_MS / 4);
  // The court has looked at it several times by then.
  await new Promise((done) => setTimeout(done, 500));
  expect(locks.all(tolga.id)).toHaveLength(1);
  // He is back, and may still win it.
  await enter(sevgi);
  await vi.waitFor(() => expect(locks.all(tolga.id)).toHaveLength(2), PATIENCE);
  game.db.exec('DELETE FROM court_sieges WHERE id = 9998');
  vi.useRealTimers();
});

test('a stone is free as soon as the siege of a lord who has left the game is over', async () => {
  const [filiz, gokhan] = [await courtLord('Filizhan'), await courtLord('Gokhanbey')];
  const siege = { att: filiz.id, def: gokhan.id, start: Date.now() };
  game.db
    .prepare(
      `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, open, most, flagCost)
       VALUES (999, @att, @def, 'Filizhan', 'Gokhanbey', @start, 1, '{}', 0, 0, 0)`,
    )
    .run(siege);
  game.play.order(gokhan.id, 1, '_kkLock', { seconds: 600, foe: 'Filizhan' });
  const net = await enter(gokhan);
  const lock = async () => {
    await net.flush();
    return storedRealm(gokhan).kk?.lk;
  };
  await vi.waitFor(async () => expect(await lock()).toBeGreaterThan(0), PATIENCE);
  expect(await filiz.ask('deleteAccount', { name: 'Filizhan' })).toEqual({});
  game.db.prepare('UPDATE court_sieges SET start = start - 600000 WHERE id = 999').run();
  await vi.waitFor(async () => expect(await lock()).toBeUndefined(), PATIENCE);
});

test('a declared siege comes when it is due, also when the server stops then, can be watched, and hits the stone with its bonds', async () => {
  const [eda, hale] = [await courtLord('Edanurhan'), await courtLord('Halenurhan')];
  game.db.exec(`
    INSERT INTO alliances (id, tag, name, fold, made) VALUES (1, 'WLF', 'Wolves', 'wolves', 0);
    INSERT INTO members (account, ally, role, joined) VALUES (${eda.id}, 1, 'leader', 0), (${hale.id}, 1, 'member', 0);
    INSERT INTO court_bonds (lord, owner, since) VALUES (${hale.id}, ${eda.id}, 0);
  `);
  game.db.prepare("INSERT INTO court_declared VALUES (?, 'Osric', ?)").run(eda.id, Date.now());
  const row = () =>
    game.db.prepare('SELECT id, answer FROM court_sieges WHERE def = ?').get(eda.id) as
      | { id: number; answer: string | null }
      | undefined;
  await new Promise((done) => setTimeout(done, 200));
  await game.restart();
  await vi.waitFor(() => expect(row()).toBeDefined(), PATIENCE);
  const { su, evs } = await eda.ask<CourtReplay>('courtReplay', { id: row()?.id });
  expect(su.bond).toBe(1);
  const { stars, share } = siegeOutcome(runRecorded(su, evs), su);
  expect(row()?.answer).toBeNull();
  game.db.prepare('UPDATE court_sieges SET over = 0 WHERE def = ?').run(eda.id);
  await vi.waitFor(() => expect(row()?.answer).toBe('{}'), PATIENCE);
  const [run] = (await eda.ask<CourtInfo>('courtInfo')).runs;
  expect(run).toMatchObject({ sg: true, bot: true, atk: false, stars, rev: false, attName: 'Osric' });
  expect((run?.gold ?? 0) > 0).toBe(share.st > 0);
});

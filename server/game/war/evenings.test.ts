import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { dayKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { RNIGHT_WAVE_GAP, RNIGHT_WAVES } from '../../../src/core/tables/raidnight';
import type { City } from '../../../src/core/types/city';
import { freeForMarch, SLEEP_HALL, THREAT_ROAD_MS } from '../../../src/game/online/war';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import { type Lord, Lords } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';

/** What the evenings bring without any lord's doing, with a calendar that the test moves. */

useSockets();
const game = new RealGame();
/** A Monday at eight in the evening, in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 9, 17);
let lords: Lords;
const all: Lord[] = [];

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY - DAY_MS / 2 });
  await game.open();
  lords = new Lords(game);
  for (const [i, name] of ['Adarin', 'Borarin', 'Cemarin'].entries()) all.push(await lords.enter(name, 600 + 20 * i));
  lords.ally('WLF', ...all);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check(), String(check)).toBe(true), { timeout: 60_000, interval: 50 });
const move = (at: number): void => void vi.setSystemTime(at);
/** Her city goes on, but what it answers gets lost until she may speak again. */
function hush({ net }: Lord): () => void {
  const send = net.send.bind(net);
  net.send = (message) => (message['t'] === 'evr' ? undefined : send(message));
  return () => {
    net.send = send;
  };
}
const nightOf = ({ net }: Lord): Partial<AllianceRecord['rnight']> => net.news.last.ally?.ally?.rnight ?? {};

test('a Realm Lord declares his raid at eight, comes in Raid Hour, and his defeat counts in no ranking', async () => {
  // What is kept of the first lord can't be read; those after him have their evening.
  const [torn] = all as [Lord];
  game.db.prepare("UPDATE war_lords SET lord = '{' WHERE account = ?").run(torn.id);
  let threatened: Lord | undefined;
  // He doesn't come every evening.
  const declared = game.db.prepare('SELECT 1 FROM threats WHERE account = ?');
  // One of long ago: it is forgotten as those of an evening are declared.
  const old = game.db.prepare("INSERT INTO threats (account, day, lord, part, at, over) VALUES (?, '', 1, '', 0, 1)");
  const isThere = game.db.prepare("SELECT 1 FROM threats WHERE day = ''");
  let evening = MONDAY;
  for (; !threatened; evening += DAY_MS) {
    expect(evening).toBeLessThan(MONDAY + 6 * DAY_MS);
    // The server has slept over eight o'clock.
    old.run(torn.id);
    move(evening + 20 * MINUTE_MS);
    await until(() => isThere.get() === undefined);
    threatened = all.find(({ id }) => declared.get(id));
  }
  game.db.prepare('DELETE FROM war_lords WHERE account = ?').run(torn.id);
  expect(threatened).not.toBe(torn);
  const { war, id } = threatened;
  await until(() => war().threats?.length === 1);
  const { at = 0, part } = war().threats?.[0] ?? {};
  expect(at).toBeGreaterThan(evening - DAY_MS + 60 * MINUTE_MS);
  expect(war()).not.toHaveProperty('aid');
  move(at + 1000);
  await until(() => war().marches.some(({ from, to }) => from < 0 && to === id));
  // They ride for five minutes: no ally who sets out now is there in time.
  expect(war().aid).toBeGreaterThan(5 * MINUTE_MS);
  expect(war().threats).toEqual([]);
  const key = `m${war().marches[0]?.id}`;
  expect(await threatened.ask('setTactic', { key, side: 'def', tac: 'sortie' })).toEqual({});
  // Another raid changes nothing in that.
  for (const [def, raid] of [
    [['prayer'], key],
    [[], 'm1'],
  ])
    expect(await threatened.ask('setDefMoves', { def, raid })).toEqual({});
  // The server stops while he fights.
  const speak = hush(threatened);
  const hits = game.db.prepare(
    "SELECT count(*) AS n FROM events WHERE account = ? AND c = '_raidHit' AND a ->> '$[4]' = 'raid'",
  );
  const { n } = hits.get(id) as { n: number };
  move(at + 5 * MINUTE_MS + 1000);
  await until(() => (hits.get(id) as { n: number }).n === n + 1);
  await game.restart();
  // Nor can it be written down at first.
  const complaints = vi.spyOn(console, 'error').mockReturnValue();
  game.db.exec(`CREATE TRIGGER torn BEFORE INSERT ON war_reports WHEN NEW.brief ->> 'part' = '${part}'
    BEGIN SELECT raise(ABORT, 'on purpose'); END`);
  speak();
  await until(() => complaints.mock.calls.some(([line]) => String(line).includes('on purpose')));
  game.db.exec('DROP TRIGGER torn');
  complaints.mockRestore();
  const written = game.db.prepare("SELECT 1 FROM war_reports WHERE account = ? AND brief ->> 'part' = ?");
  await until(() => threatened.net.live && war().marches.length === 0 && (war().unread ?? 0) > 0);
  await until(() => written.get(id, part) !== undefined);
  expect(hits.get(id)).toMatchObject({ n: n + 1 });
  // A boss of the map may have come, too.
  const { list } = (await threatened.ask('fetchWarReports')) as {
    list: { id: number; part?: string; won?: boolean }[];
  };
  const report = list.find((one) => one.part === part);
  expect(report).toMatchObject({ side: 'def', foeId: expect.any(Number) });
  expect(await threatened.ask('fetchWarReport', { id: report?.id })).toMatchObject({
    why: { tac: ['storm', 'sortie'], mv: [[], ['prayer']] },
  });
  // The allies who were called to his aid read once how it has ended.
  const told = game.db.prepare(`SELECT sys FROM chat_lines JOIN accounts ON name = args ->> 'def'
    WHERE accounts.id = ? AND sys IN ('ally.sys.held', 'ally.sys.fell')`);
  expect(told.all(id)).toEqual([{ sys: `ally.sys.${report?.won ? 'fell' : 'held'}` }]);
  // Later raids are left to his captains, as before.
  expect(war().mv?.def).toBeNull();
  expect(war().rev).toEqual([]);
});

test('twenty waves come for each city once, allies stand by each other, and every prize is paid once', async () => {
  const [ada, bo, cem] = all as [Lord, Lord, Lord];
  const sunday = MONDAY + 6 * DAY_MS;
  // A boss of the map would fell those who have come to help.
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?)").run(sunday + DAY_MS);
  move(sunday - 60 * MINUTE_MS);
  const ids = bo.net.root.heroes.filter(freeForMarch).slice(0, 4);
  expect(await bo.ask('sendHelp', { to: ada.id, w: 0, ids: ids.map(({ id }) => id) })).toEqual({});
  move(sunday - 4 * MINUTE_MS);
  await until(() => ada.war().help === 4);
  await until(() => game.db.prepare("SELECT 1 FROM chat_lines WHERE sys = 'rnight.sys.soon'").get() !== undefined);
  // All of his were in the arena until now: whoever is only wounded defends his own city all the same.
  for (const hero of cem.net.root.realm?.heroes ?? []) hero.hurt = sunday + RNIGHT_WAVE_GAP * RNIGHT_WAVES;

  for (let wave = 1; wave <= RNIGHT_WAVES; wave++) {
    // The server stops before it hears how she has fared in this one.
    const speak = wave === 7 ? hush(ada) : null;
    move(sunday + (wave - 1) * RNIGHT_WAVE_GAP + 1000);
    if (speak) {
      await until(() => ada.net.root.realm?.rnight?.w === wave);
      await game.restart();
      speak();
    }
    await until(() => all.every(({ net }) => net.live) && nightOf(ada).on?.rows.length === 3);
    await until(() => nightOf(ada).on?.rows.every((row) => row.fell || row.wave === wave) === true);
  }
  const { rows = [], held = 0 } = nightOf(ada).on ?? {};
  expect(held).toBe(rows.reduce((sum, row) => sum + row.held, 0));
  expect(held).toBeGreaterThan(0);
  expect(rows.find(({ id }) => id === bo.id)?.help).toBeGreaterThan(0);
  expect(rows.find(({ id }) => id === cem.id)?.held).toBeGreaterThan(0);
  for (const { id, held: own, fell } of rows) {
    const orders = game.db.prepare("SELECT count(*) AS n FROM events WHERE account = ? AND c = '_rnight'").get(id);
    expect(orders).toMatchObject({ n: own + (fell ? 1 : 0) });
  }
  // Whoever was hurt beside her stays in bed for the rest of the night.
  const wounds = game.db.prepare("SELECT a FROM events WHERE account = ? AND c = '_rnHurt'").all(bo.id) as {
    a: string;
  }[];
  const hurt = wounds.flatMap(({ a }) => (JSON.parse(a) as [number, number[]])[1]);
  expect(hurt.length).toBeGreaterThan(0);
  expect(new Set(hurt).size).toBe(hurt.length);
  // Bora has held no wave of his own, but those of others.
  const own = rows.find(({ id }) => id === bo.id)?.held ?? 0;
  game.db.prepare('UPDATE night_cities SET held = 0 WHERE account = ?').run(bo.id);
  // One of the winners can't be paid that evening; he has everything a little later, and nobody has it twice.
  const winners = rows.filter((row) => row.held || row.help).map(({ id }) => id);
  const [unlucky = 0] = winners;
  game.db.exec(`CREATE TRIGGER unlucky BEFORE INSERT ON events WHEN NEW.account = ${unlucky} AND NEW.c = '_rnAward'
    BEGIN SELECT raise(ABORT, 'a fault made on purpose'); END`);
  const paid = game.db.prepare(
    `SELECT account, count(*) AS gifts, (SELECT count(*) FROM events e WHERE e.account = g.account AND c = '_rnAward') AS awards
     FROM gifts g WHERE key LIKE 'nightbest:%' GROUP BY account ORDER BY account`,
  );
  const once = (ids: readonly number[]) =>
    [...ids].sort((a, b) => a - b).map((account) => ({ account, gifts: 1, awards: 1 }));
  move(sunday + 41 * MINUTE_MS);
  await until(() => nightOf(ada).last !== undefined);
  expect(nightOf(ada)).toMatchObject({ last: { held: held - own, rank: 1, allies: 1 } });
  expect(paid.all()).toEqual(once(winners.slice(1)));
  game.db.exec('DROP TRIGGER unlucky');
  await game.restart();
  move(sunday + 50 * MINUTE_MS);
  await until(() => paid.all().length === winners.length);
  expect(paid.all()).toEqual(once(winners));
  // She reads that it is for those.
  const place = "SELECT a ->> '$[6]' AS place FROM events WHERE account = ? AND c = '_gift' AND a ->> '$[5]' = 'night'";
  expect(game.db.prepare(place).all(bo.id)).toEqual([{ place: 1 }]);
});

test('a city that says nothing, or is lost, keeps nobody from the night and its end', async () => {
  const [ada, , cem] = all as [Lord, Lord, Lord];
  const lost = await lords.enter('Dagarin', 660);
  const join =
    "INSERT INTO members (account, ally, role, joined) SELECT ?, ally, 'member', 0 FROM members WHERE account = ?";
  game.db.prepare(join).run(lost.id, ada.id);
  lost.net.close();
  await until(() => !game.play.present(lost.id));
  game.db.prepare("UPDATE cities SET state = x'00' WHERE account = ?").run(lost.id);
  const sunday = MONDAY + 13 * DAY_MS;
  // From here on its page only listens.
  Object.assign(cem.net.ws ?? {}, { send: () => {} });
  move(sunday + 1000);
  await until(() => nightOf(ada).on?.rows.find(({ id }) => id === ada.id)?.wave === 1);
  move(sunday + 43 * MINUTE_MS);
  await until(() => nightOf(ada).last?.at === sunday);
});

test('a night whose first waves have gone by when the server starts comes for nobody', async () => {
  const [ada] = all as [Lord];
  const sunday = MONDAY + 20 * DAY_MS;
  move(sunday - 30 * MINUTE_MS);
  await until(() => game.db.prepare('SELECT 1 FROM nights WHERE start = ?').get(sunday) !== undefined);
  await game.play.close();
  move(sunday + 30 * MINUTE_MS);
  await game.restart();
  await until(() => nightOf(ada).next === sunday + WEEK_MS);
  // Whoever was called to it reads why.
  const told = game.db.prepare("SELECT sys FROM chat_lines WHERE sys LIKE 'rnight%' AND time > ? ORDER BY id");
  await until(() => told.all(sunday - HOUR_MS).length === 2);
  expect(told.all(sunday - HOUR_MS)).toEqual([{ sys: 'rnight.sys.soon' }, { sys: 'rnight.sys.missed' }]);
  // What the last one has brought can still be read when its time is up.
  move(sunday + 41 * MINUTE_MS);
  await until(() => game.db.prepare('SELECT 1 FROM nights WHERE start = ? AND told > 8').get(sunday) !== undefined);
  await ada.net.flush();
  expect(nightOf(ada).last?.at).toBe(sunday - WEEK_MS);
  expect(game.db.prepare('SELECT 1 FROM night_cities WHERE night > ?').get(dayKey(sunday - WEEK_MS))).toBeUndefined();
});

test('an alliance that was called to the night, and is too small when it begins, hears that it has none', async () => {
  const sunday = MONDAY + 27 * DAY_MS;
  const told = (): unknown[] =>
    game.db
      .prepare("SELECT sys FROM chat_lines WHERE sys LIKE 'rnight%' AND time > ? ORDER BY id")
      .all(sunday - DAY_MS);
  move(sunday - 30 * MINUTE_MS);
  await until(() => told().length === 1);
  game.db.prepare('DELETE FROM members WHERE account NOT IN (?, ?)').run(all[0]?.id, all[1]?.id);
  move(sunday + 1000);
  await until(() => told().length === 2);
  expect(told()).toEqual([{ sys: 'rnight.sys.soon' }, { sys: 'rnight.sys.off' }]);
});

test('where two Realm Lords come at once, one waits until the other has been fought', async () => {
  const { id } = await lords.enter('Demarin', 700);
  const at = Date.now() - THREAT_ROAD_MS;
  game.db.exec(`UPDATE war_lords SET lord = json_set(lord, '$.shield', 0);
    CREATE TABLE met (account);
    CREATE TRIGGER met BEFORE INSERT ON strikes WHEN NEW.account IN (SELECT account FROM strikes)
      BEGIN INSERT INTO met VALUES (NEW.account); END;
    INSERT INTO threats (account, day, lord, part, at)
      VALUES (${id}, 'one', -1, 'treasury', ${at}), (${id}, 'other', -1, 'treasury', ${at})`);
  const rows = (what: string): number => game.db.prepare(`SELECT 1 FROM ${what}`).all().length;
  await until(() => rows(`threats WHERE account = ${id} AND over = 0`) + rows(`strikes WHERE account = ${id}`) === 0);
  expect([rows(`events WHERE account = ${id} AND c = '_raidHit'`) > 0, rows('met')]).toEqual([true, 0]);
});

test('what lords have sent out arrives in its own hour though no server runs, and who comes by himself goes by', async () => {
  const small = (city: City): void => void Object.assign(city.plots[0] ?? {}, { level: SLEEP_HALL });
  const [fay, gul] = [await lords.enter('Fayarin', 560, small), await lords.enter('Gularin', 580, small)];
  const start = Date.now();
  const [lost, gone] = [start + HOUR_MS / 2, start + 23 * HOUR_MS];
  // They all lose their patience meanwhile, and none of them comes as the next evening begins.
  game.db.exec(`UPDATE war_lords SET lord = json_set(lord, '$.shield', 0);
    UPDATE map_bosses SET boss = json_set(json_remove(boss, '$.march', '$.dead'), '$.hp', 1, '$.at', ${start},
      '$.rage', ${lost} + tier * ${HOUR_MS}) WHERE tier < 4;
    INSERT INTO threats (account, day, lord, part, at) VALUES (${fay.id}, 'late', -1, 'treasury', ${lost})`);
  const [six, four] = [fay.net.root.heroes.filter(freeForMarch).slice(0, 6), gul.net.root.heroes.slice(0, 4)];
  expect(await fay.ask('sendBossAttack', { tier: 0, w: 0, ids: six.map(({ id }) => id) })).toEqual({});
  expect(await gul.ask('sendRaid', { to: fay.id, part: 'treasury', w: 0, ids: four.map(({ id }) => id) })).toEqual({});
  const trips = game.db.prepare("SELECT trip ->> 'arrive' AS arrive FROM trips WHERE account IN (?, ?) ORDER BY id");
  const [struck, raided] = trips.all(fay.id, gul.id) as { arrive: number }[];
  for (const { net } of [fay, gul]) net.close();
  await until(() => !game.play.present(fay.id) && !game.play.present(gul.id));
  await game.play.close();
  move(gone);
  await game.restart();
  await until(() => trips.all(fay.id, gul.id).length === 0);

  const read = game.db.prepare(`SELECT time, brief ->> 'side' AS side, brief ->> 'bounced' AS turned FROM war_reports
    WHERE account = ? ORDER BY id`);
  // The boss hasn't healed, and the shield of her sleep went up after the raid.
  expect(read.all(fay.id)).toEqual([
    { time: struck?.arrive, side: 'att', turned: null },
    { time: raided?.arrive, side: 'def', turned: null },
  ]);
  // Whoever hunts while his lord is away was called home before it.
  const heard = game.db.prepare("SELECT c FROM events WHERE account = ? AND c IN ('_bell', '_raidHit') ORDER BY n");
  expect(heard.all(fay.id)).toEqual([{ c: '_bell' }, { c: '_raidHit' }]);
  const [evening] = game.db
    .prepare(`SELECT (SELECT count(*) FROM map_bosses WHERE boss ->> 'dead' IS NOT NULL) AS felled,
      (SELECT count(*) FROM map_bosses WHERE boss ->> 'march' IS NOT NULL) AS marching,
      (SELECT over FROM threats WHERE day = 'late') AS gone,
      (SELECT count(*) FROM war_lords WHERE account IN (?1, ?2) AND lord ->> 'shield' > ?3) AS shielded,
      (SELECT count(*) FROM fallen_abroad WHERE until > ?3) AS locked`)
    .all(fay.id, gul.id, gone);
  // It is theirs to play, and whoever fell abroad can be raised in it.
  expect(evening).toEqual({ felled: 1, marching: 0, gone: 1, shielded: 0, locked: 0 });
});

test('a raid takes what was foretold and lay there in its own hour, and both lords read the same, though no server runs then', async () => {
  const poor = (city: City): void => {
    city.treasury = 2000;
    city.heroes.splice(1);
  };
  const strong = (city: City): void => {
    for (const hero of city.heroes) hero.level = 150;
  };
  const [goal, raider] = [await lords.enter('Lalearin', 630, poor), await lords.enter('Muratarin', 640, strong)];
  const other = await lords.enter('Nazimarin', 635, poor);
  goal.net.close();
  await until(() => !game.play.present(goal.id));
  // The inn counts the first hours of his absence only, and a bell has woken the city since.
  move(Date.now() + 12 * HOUR_MS);
  await game.play.ask(goal.id, 0, '_bell', {});
  move(Date.now() + 2 * HOUR_MS);
  await until(() => raider.net.live);
  game.db.exec("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)");
  const raidOf = ({ net }: Lord) => {
    const ids = net.root.heroes.filter(freeForMarch).slice(0, 6);
    return { to: goal.id, part: 'treasury', w: 0, ids: ids.map(({ id }) => id) };
  };
  // Somebody else comes before him, and is beaten: the city has lived through the night by then.
  expect(await other.ask('sendRaid', raidOf(other))).toEqual({});
  const raid = raidOf(raider);
  const { gold } = await raider.ask<{ gold: number }>('fetchRaidEstimate', raid);
  expect(gold).toBeGreaterThan(2000);
  expect(await raider.ask('sendRaid', raid)).toEqual({});
  for (const { net } of [other, raider]) net.close();
  await until(() => [other, raider].every(({ id }) => !game.play.present(id)));
  await game.play.close();
  move(Date.now() + 23 * HOUR_MS);
  await game.restart();
  const read = game.db.prepare(
    "SELECT brief ->> 'gold' AS gold FROM war_reports WHERE account IN (?, ?) AND brief ->> 'won'",
  );
  await until(() => read.all(goal.id, raider.id).length === 2);
  const taken = game.db.prepare("SELECT r ->> '$.loot.gold' AS gold FROM events WHERE account = ? AND c = '_raidHit'");
  const [beaten, lost] = taken.all(goal.id) as { gold: number }[];
  expect(beaten).toEqual({ gold: 0 });
  expect((lost?.gold ?? 0) / gold).toBeCloseTo(1);
  expect(read.all(goal.id, raider.id)).toEqual([lost, lost]);
});

test('a raid takes what lay there in its own hour, though the machine has slept and his page is back before all else', async () => {
  const goal = await lords.enter('Pelinarin', 650, (city) => void Object.assign(city, { treasury: 2000 }));
  const raider = await lords.enter('Rustuarin', 655);
  game.db.exec("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)");
  const ids = raider.net.root.heroes.filter(freeForMarch).slice(0, 6);
  const raid = { to: goal.id, part: 'treasury', w: 0, ids: ids.map(({ id }) => id) };
  expect(await raider.ask('sendRaid', raid)).toEqual({});
  move(Date.now() + 23 * HOUR_MS);
  goal.net.root.treasury = 1e9;
  goal.net.save(true);
  const had = game.db.prepare("SELECT a ->> '$[#-1]' AS gold FROM events WHERE account = ? AND c = '_raidHit'");
  await until(() => had.get(goal.id) !== undefined);
  expect((had.get(goal.id) as { gold: number }).gold).toBeLessThan(1e6);
});

test('a rally that sets out and arrives while no server runs is told as it ended: nobody is called against it any more', async () => {
  const goal = await lords.enter('Irmakarin', 620);
  const [lead, mate] = [await lords.enter('Hakanarin', 600), await lords.enter('Kayaarin', 610)];
  lords.ally('GON', lead, mate);
  const home = lords.ally('HOM', goal);
  game.db.exec("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)");
  const four = ({ net }: Lord) => ({ w: 0, ids: net.root.heroes.slice(0, 4).map(({ id }) => id) });
  expect(await lead.ask('openRally', { to: goal.id, part: 'treasury', wait: 60, ...four(lead) })).toEqual({});
  await until(() => mate.war().rallies?.length === 1);
  expect(await mate.ask('joinRally', { rally: mate.war().rallies?.[0]?.id, ...four(mate) })).toEqual({});
  for (const { net } of [goal, lead, mate]) net.close();
  await until(() => [goal, lead, mate].every(({ id }) => !game.play.present(id)));
  await game.play.close();
  move(Date.now() + 23 * HOUR_MS);
  await game.restart();
  const told = game.db.prepare("SELECT sys FROM chat_lines WHERE ally = ? AND sys LIKE 'ally.sys.%' ORDER BY id");
  await until(() => told.all(home).length > 0);
  expect(told.all(home)).toEqual([{ sys: expect.stringMatching(/held|fell/) }]);
  const heard = game.db.prepare("SELECT c FROM events WHERE account = ? AND c IN ('_bell', '_raidHit') ORDER BY n");
  expect(heard.all(goal.id)).toEqual([{ c: '_bell' }, { c: '_raidHit' }]);
});

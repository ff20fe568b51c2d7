/*
 * Checks who gets a place on the land map or among the isles when several want it. Lords claim and
 * found through their clients, while the tests reach into the database to make a lord seem long
 * gone and to crowd a map with made-up accounts, since old places are cleared just when a map is
 * crowded. The three tests share one server, so those accounts are deleted again.
 */
import { expect, test, vi } from 'vitest';
import { pickSkySite } from '../../src/core/map/skysites';
import { mulberry32 } from '../../src/core/rand';
import { DAY_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import type { WorldSnapshot } from '../../src/net/records/world';
import { until } from '../../tests/wire/lords';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';

const game = new RealGame();
const lords = lordsOf(game);

test('no two cities of the New Realm are founded on one spot', async () => {
  // A fixed seed gives the same places on each run; the second is picked with the first known as
  // taken.
  const random = mulberry32(1);
  const settled = pickSkySite([], random) ?? { x: 0, y: 0 };
  const free = pickSkySite([settled], random) ?? settled;
  await lords.enter('Adarin', 600, ({ realm }) => Object.assign(realm ?? {}, { sky: settled, skyV: 2 }));
  const [bo, cem] = [await lords.add('Borarin'), await lords.add('Cemarin')];
  expect(await bo.ask('claimSkySite', settled)).toEqual({ err: 'near' });
  expect(await bo.ask('claimSkySite', { ...free, x: 'far' })).toEqual({ err: 'bounds' });
  // His city isn't stored yet, and nobody else may have its place.
  expect(await bo.ask('claimSkySite', free)).toEqual({});
  // Borarin's claim holds for ten minutes without a stored city. It doesn't stand in his own way,
  // so he may repeat it.
  expect(await cem.ask('claimSkySite', free)).toEqual({ err: 'near' });
  expect(await bo.ask('claimSkySite', free)).toEqual({});
  // Whoever settles there without asking is on no map.
  const dilek = await lords.enter('Dilekhan', 600, ({ realm }) => Object.assign(realm ?? {}, { sky: free, skyV: 2 }));
  await dilek.net.flush();
  const { cities } = await dilek.ask<WorldSnapshot>('fetchWorld');
  const skies = new Map(cities.map(({ name, sky }) => [name, sky]));
  expect([skies.get('Adarin'), skies.get('Dilekhan')]).toEqual([[settled.x, settled.y], undefined]);
});

test('on a full map who looks for a place finds that of a small city left long ago, and its lord chooses anew', async () => {
  const { db, play } = game;
  // Castle 3 counts as small and 9 doesn't. A realm would save a city from removal, too, so it
  // goes.
  const castle = (level: number) => (city: City) => {
    delete city.realm;
    Object.assign(city.plots[0] ?? {}, { level });
    city.tes = [{ i: 1, id: 'market', lv: 1, g: 700 }];
  };
  const [small, great, ...others] = [
    await lords.enter('Leftarin', 700, castle(3)),
    await lords.enter('Greatarin', 760, castle(9)),
    await lords.enter('Restarin', 820, castle(3)),
  ];
  // Lords who are present keep their place, so each is stored, closed and waited for until the
  // server has let him go.
  for (const { id, net } of [small, great, ...others]) {
    await until(() => net.root.site !== undefined && net.root.terr !== undefined);
    await net.flush();
    net.close();
    await until(() => !play.present(id));
  }
  const heroes = game.stored(small.id).heroes.length;
  const placed = (): unknown[] =>
    db.prepare("SELECT name FROM sites JOIN accounts ON id = account WHERE name LIKE '%tarin'").all();
  const seen = db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.seen', ?) WHERE account = ?");
  // 200 days lie beyond the 180 after which a lord counts as gone. Restarin keeps his late visit.
  for (const { id } of [small, great]) seen.run(Date.now() - 200 * DAY_MS, id);
  const newcomer = await lords.add('Newarin');
  expect(await newcomer.ask('fetchWorld')).toMatchObject({ placed: false });
  expect(placed()).toHaveLength(3);

  // The rest of the world stands on one spot, where it is in nobody's way.
  db.exec(`WITH RECURSIVE n AS (SELECT 100000 AS n UNION ALL SELECT n + 1 FROM n WHERE n < 102000)
    INSERT INTO accounts (id, name, called, pass, made) SELECT n, n, n, '', 0 FROM n;
    INSERT INTO sites (account, x, y) SELECT id, 820, 500 FROM accounts WHERE id >= 100000`);
  // The made-up rows run from 100,000 to 102,000, which is 2,001 and above the limit of 2,000. The
  // newcomer has no place, so his look at the map makes room before it is answered.
  const { cities } = await newcomer.ask<WorldSnapshot>('fetchWorld');
  db.exec('DELETE FROM accounts WHERE id >= 100000');
  expect(cities.some(({ id }) => id === small.id)).toBe(false);
  // Greatarin was gone as long, but his castle is too big; Restarin is small, but was here lately.
  expect(placed()).toEqual([{ name: 'Greatarin' }, { name: 'Restarin' }]);
  expect(await newcomer.ask('foundCity', { x: 700, y: 500 })).toMatchObject({ x: expect.any(Number) });
  // However often his affairs change meanwhile, he is told once how they stand.
  const open = db.prepare("SELECT a FROM events WHERE account = ? AND c = '_terr' AND r IS NULL");
  await vi.waitFor(() => expect(open.all(small.id)).toEqual([{ a: '[null]' }]), 60_000);

  const net = await lords.wake(small);
  await until(() => net.root.terr === undefined);
  expect(await small.ask('fetchWorld')).toMatchObject({ placed: false });
  const gold = net.root.treasury;
  expect(await small.ask('foundCity', { x: 900, y: 500 })).toMatchObject({ x: expect.any(Number) });
  // Above 850 it is the new place, asked for at 900, and not the old one that the city may still
  // hold.
  await until(() => net.root.terr !== undefined && net.root.site?.x !== undefined && net.root.site.x > 850);
  expect(net.root.heroes).toHaveLength(heroes);
  expect([net.root.tes, net.root.treasury >= gold + 700]).toEqual([undefined, true]);
});

test('among full isles a founder gets the place of a lord who left long ago, and that one keeps his city', async () => {
  const { db, play } = game;
  const random = mulberry32(7);
  const taken = pickSkySite([], random) ?? { x: 0, y: 0 };
  const gone = await lords.enter('Driftan', 640, ({ realm }) => Object.assign(realm ?? {}, { sky: taken, skyV: 2 }));
  await gone.net.flush();
  gone.net.close();
  await until(() => !play.present(gone.id));
  const newcomer = await lords.add('Founderin', (city) => delete city.realm);
  // The map is asked for first, as that is what clears old places; a claim by itself just tests
  // the spot.
  const claim = async (): Promise<unknown> => {
    await newcomer.ask('fetchWorld');
    return (await newcomer.ask('claimSkySite', taken)).err;
  };
  // All others stand on one spot, where they are in nobody's way.
  db.exec(`WITH RECURSIVE n AS (SELECT 100000 AS n UNION ALL SELECT n + 1 FROM n WHERE n < 101600)
    INSERT INTO accounts (id, name, called, pass, made) SELECT n, n, n, '', 0 FROM n;
    INSERT INTO sky_sites (account, x, y, time) SELECT id, 0, 0, 0 FROM accounts WHERE id BETWEEN 100000 AND 101600`);
  // With 1,601 made-up places the isles are above their 1,500, but Driftan was here a moment ago
  // and keeps his.
  expect(await claim()).toBe('near');
  db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.seen', ?) WHERE account = ?").run(
    Date.now() - 200 * DAY_MS,
    gone.id,
  );
  expect(await claim()).toBeUndefined();
  db.exec('DELETE FROM accounts WHERE id BETWEEN 100000 AND 101600');
  const net = await lords.wake(gone);
  // The place was taken from the server's list, not from his city, which still tells of it.
  expect(net.root.realm?.sky).toEqual(taken);
});

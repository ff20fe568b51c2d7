/*
 * Lords play against a real game with its database, and the tests check who is counted, paid or
 * refused when alliances change or time passes. Most steps go through a lord's requests; rows
 * written straight into the database bring an alliance close to the point that matters. Since
 * answers and news arrive on their own time, `until` waits for an effect before the next check.
 * All tests share one game and one clock, which the later ones only move forward, so their order
 * matters.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { dayKey, HEARTH_BONUS, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import type { City } from '../../../src/core/types/city';
import { FEUD, HEARTH_NEED } from '../../../src/game/online/alliance';
import { raceSlot } from '../../../src/game/online/race';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import type { WorldSnapshot } from '../../../src/net/records/world';
import { type Lord, Lords, until } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { minuteOf, type Neighbour } from '../towns';
import type { AllyDesk } from './desk';
import { openFeuds } from './feuds';
import { openMembers } from './members';
import type { Muster } from './muster';

/** What alliances are offered is for them, and what they have won is theirs, whoever comes or goes. */

useSockets();
const game = new RealGame(1500);
/** A Tuesday at ten in the morning, in the game's own time. */
const TUESDAY = Date.UTC(2026, 10, 10, 7);
let lords: Lords;

/**
 * Lords enter with the realm that `beforeAll` gives their city, unless this takes it away.
 */
const oldCity = (city: City): void => void delete city.realm;
/**
 * The cast hides that there may be no record yet, which is why some callers still write `?.` after
 * it.
 */
const allyOf = ({ net }: Lord): AllianceRecord => net.news.last.ally?.ally as AllianceRecord;
const op = (lord: Lord, name: string, args: object = {}) => lord.ask('allyOp', { op: name, ...args });
/**
 * `sql` is all that follows FROM: the table and, if need be, its WHERE.
 */
const count = (sql: string, ...values: unknown[]): number =>
  (game.db.prepare(`SELECT count(*) AS n FROM ${sql}`).get(...values) as { n: number }).n;

beforeAll(async () => {
  // Only the date is faked, so sockets and waits keep running on real timers, and the date moves
  // on along with them.
  vi.useFakeTimers({ toFake: ['Date'], now: TUESDAY, shouldAdvanceTime: true });
  await game.open();
  lords = new Lords(game, () => ({ ...grownCity(8, 1), realm: grownCity(2, 0.1, { x: 168, y: 525 }) }));
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

test('the alliance chest pays whoever contributes on its day, also after it has opened, and nobody twice', async () => {
  const [early, late, idle] = [
    await lords.enter('Early', 500, oldCity),
    await lords.enter('Later', 520, oldCity),
    await lords.enter('Idler', 540, oldCity),
  ];
  const ally = lords.ally('DAY', early, late, idle);
  const goals = game.db.prepare(
    'INSERT OR REPLACE INTO ally_quests (ally, day, boss, mission, tax, met) VALUES (?, ?, 1, 1, 1, ?)',
  );
  const paid = ({ id }: Lord): number => count("gifts WHERE account = ? AND key LIKE 'aq:%'", id);
  const fell = async ({ net }: Lord): Promise<void> => {
    // The total grows in the lord's own copy of the game, and the flush sends it to the server.
    net.root.totals.bosses++;
    await net.flush();
  };
  // One more boss, and all three are met.
  goals.run(ally, dayKey(Date.now()), 6);
  game.db.prepare('INSERT INTO ally_quest_parts VALUES (?, ?, ?, 99, 0, 0)').run(ally, dayKey(Date.now()), early.id);
  await fell(early);
  await until(() => paid(early) === 1);
  // The chest has opened, but this lord has done nothing for it yet.
  expect(paid(late)).toBe(0);
  // Two bosses, to show that a second deed brings no second gift. The wait for a count of 2 makes
  // sure that both have arrived before the gifts are counted.
  for (let i = 0; i < 2; i++) await fell(late);
  await until(() => allyOf(late).quest.mine[0] === 2);
  expect([early, late, idle].map(paid)).toEqual([1, 1, 0]);
});

test('whose members look in twice a day for a few minutes opens the day’s chest, too', async () => {
  const pair = [await lords.enter('Morningly', 560, oldCity), await lords.enter('Nightlyone', 580, oldCity)];
  lords.ally('TWI', ...pair);
  const { card, onKept } = game.play.towns;
  // Each of the two looks in twice. The listeners are called directly, each time with 3 bosses, 1
  // mission and 8 minutes' earnings more than before, which makes 12, 4 and 32 minutes for the
  // alliance.
  for (const { id } of [...pair, ...pair]) {
    const before = card(id) as Neighbour;
    const { bosses, missions, earned } = before.deeds;
    const more = { bosses: bosses + 3, missions: missions + 1, earned: earned + 8 * minuteOf(before) };
    const now = { ...before, deeds: { ...before.deeds, ...more } };
    for (const hear of onKept) hear({ before, now, seconds: 480, at: Date.now() });
  }
  for (const { id } of pair) await until(() => count("gifts WHERE account = ? AND key LIKE 'aq:%'", id) === 1);
});

test('an alliance pays for no war and waits for no night that it can’t enter', async () => {
  // Ada and Bo keep their realm, the others enter without one. So one alliance has two lords with
  // a realm among its three, and the other has none at all.
  const [ada, bo, cem, far] = [
    await lords.enter('Adalet', 600),
    await lords.enter('Borana', 620),
    await lords.enter('Cemalet', 640, oldCity),
    await lords.enter('Farida', 660, oldCity),
  ];
  lords.ally('TWO', ada, bo, cem);
  lords.ally('OLD', far, await lords.enter('Gulnar', 680, oldCity), await lords.enter('Hakanu', 700, oldCity));
  const give = { mins: 60 };
  // Two with a realm are too few for the chest, though the alliance has three members.
  expect(await op(ada, 'chest', give)).toEqual({ err: 'few' });
  expect(await far.ask('pvpDeclare', { hill: 0, hours: 4 })).toEqual({ err: 'nobody' });
  await op(far, 'feud');
  await op(ada, 'feud');
  await until(() => allyOf(ada)?.chest.few === 2 && allyOf(far)?.rnight.ok === false);
  expect(allyOf(ada)).toMatchObject({ rnight: { ok: true }, chest: { open: false } });

  // The third realm makes the chest possible. The server must have it on the lord's card before
  // the chest is asked for, or the answer could still be `few`.
  cem.net.root.realm = grownCity(2, 0.1, { x: 168, y: 525 });
  await cem.net.flush();
  await until(() => Boolean(game.play.towns.card(cem.id)?.realm));
  expect(await op(ada, 'chest', give)).toEqual({});
  await until(() => allyOf(ada).chest.mins === 60);
  // Those who have gone make it no dearer.
  expect(await op(ada, 'kick', { user: bo.id })).toEqual({});
  await until(() => allyOf(ada).n === 2);
  expect([allyOf(ada).chest.n, allyOf(ada).banner.n]).toEqual([2, 2]);
});

test('a hearth that is full tells its leader, and stays full when somebody joins', async () => {
  const [leader, giver, guest] = [
    await lords.enter('Leading', 720, oldCity),
    await lords.enter('Giving', 740, oldCity),
    await lords.enter('Guesting', 760, oldCity),
  ];
  const ally = lords.ally('HOT', leader, giver);
  await op(leader, 'feud');
  await until(() => allyOf(leader)?.hearth.need === 2 * HEARTH_NEED);
  // The fund starts 60 short of what two members need, so the gift of 60 minutes below fills it
  // exactly.
  game.db
    .prepare("INSERT INTO ally_gifts (ally, week, fund, account, n) VALUES (?, ?, 'pts', ?, ?)")
    .run(ally, weekStartKey(dayKey(Date.now())), leader.id, 2 * HEARTH_NEED - 60);
  const told = () => count("chat_lines WHERE ally = ? AND sys = 'hearth.sys.full' AND args LIKE '%Leading%'", ally);
  expect(told()).toBe(0);
  expect(await op(giver, 'donate', { mins: 60 })).toEqual({});
  await until(() => told() === 1);
  expect(await op(guest, 'apply', { ally })).toEqual({});
  expect(await op(leader, 'accept', { user: guest.id })).toEqual({});
  await until(() => allyOf(leader).n === 3);
  // Three members would need 3 * HEARTH_NEED, but the hearth was full before the third came and
  // keeps the need of two.
  expect(allyOf(leader).hearth).toMatchObject({ pts: 2 * HEARTH_NEED, need: 2 * HEARTH_NEED });
  expect(await leader.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({});
  // What it adds to the gold of a boss is told with the boss.
  const { bosses = [] } = await leader.ask<WorldSnapshot>('fetchWorld');
  expect(bosses[0]?.loot).toBe(HEARTH_BONUS.loot);
  // In an older store nobody has noted how much it took: one that burns isn't full once more.
  game.db.exec(
    `UPDATE ally_weeks SET need = 0; UPDATE ally_gifts SET n = ${3 * HEARTH_NEED} WHERE account = ${leader.id}`,
  );
  expect(await op(giver, 'donate', { mins: 30 })).toEqual({});
  // The giver's 60 and 30 make 90. Once that is stored the second gift has been dealt with, and a
  // second message would have been counted below.
  await until(() => count('ally_gifts WHERE ally = ? AND account = ? AND n = 90', ally, giver.id) === 1);
  expect(told()).toBe(1);
});

test('what was won in a Blood Feud stays won when the beaten are thrown out, and counts on the day of joining', async () => {
  const [wolf, fox, beaten] = [
    await lords.enter('Wolfram', 800, oldCity),
    await lords.enter('Foxglove', 820, oldCity),
    await lords.enter('Beaten', 840, oldCity),
  ];
  const [wolves, foxes] = [lords.ally('WLF', wolf), lords.ally('FOX', fox, beaten)];
  // The two rows written below are then the only feuds, whatever the game has paired by itself.
  game.db.exec('DELETE FROM feuds');
  const week = weekStartKey(dayKey(Date.now()));
  // A feud is two rows, one from each side, and each side's raids are read from its own.
  const pair = game.db.prepare("INSERT INTO feuds (ally, week, foe, tag, name) VALUES (?, ?, ?, '', '')");
  pair.run(wolves, week, foxes);
  pair.run(foxes, week, wolves);
  const quiet = (): void => {};
  const [prize, say] = [vi.fn(), vi.fn()];
  const play = { together: (work: () => unknown) => work() };
  const room = {
    db: game.db,
    members: openMembers(game.db),
    play,
    changed: quiet,
    dues: { ask: quiet },
    chat: { say },
  };
  // This is a second set of feuds on the game's database, with real members but with spies for
  // chat and prizes. `together` just runs the work, and the empty muster will do because no
  // pairing is wanted.
  const feuds = openFeuds(room as unknown as AllyDesk, {} as Muster, prize);
  const total = () => feuds.record(wolves, wolf.id).total;
  feuds.raidWon(wolf.id, beaten.id, 1);
  // That one was too weak to count.
  feuds.raidWon(wolf.id, beaten.id, FEUD.even - 0.1);
  expect(total()).toEqual({ us: FEUD.raid, them: 0 });
  expect(await op(fox, 'kick', { user: beaten.id })).toEqual({});
  // The raid was added to the feud's row when it was won, so the score doesn't ask where the
  // beaten lord is now.
  expect(total()).toEqual({ us: FEUD.raid, them: 0 });

  // He has joined today, and what he does today is for them.
  game.db.prepare('UPDATE members SET joined = ? WHERE account = ?').run(Date.now(), wolf.id);
  const { day } = raceSlot(Date.now());
  game.db.prepare('INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, 50)').run(day, wolves);
  game.db.prepare('INSERT INTO race_parts (day, ally, account, pts) VALUES (?, ?, ?, 50)').run(day, wolves, wolf.id);
  vi.setSystemTime(TUESDAY + DAY_MS);
  // On Wednesday the tick tells of Tuesday, which is day 1: 50 points of the race, and in the
  // total the raid as well.
  feuds.tick(Date.now());
  expect(say).toHaveBeenCalledWith(wolves, 'feud.sys.day', { day: 1, us: 50, them: 0, tu: 50 + FEUD.raid, tt: 0 });
  // Five days on it is Sunday, when the feud is over. The first tick after the gap only notes that
  // the server has woken; the one a minute later ends the feud.
  vi.setSystemTime(TUESDAY + 5 * DAY_MS);
  // After so long a rest it waits for what was due meanwhile.
  for (const wait of [0, MINUTE_MS]) feuds.tick(Date.now() + wait);
  // The foxes' feud ends too, but none of them has points in the race, so the wolf's is the only
  // prize.
  expect(prize.mock.calls).toEqual([[wolf.id, expect.objectContaining({ place: 1 })]]);
});

test('nobody goes into the Abyss who would strike only after its week', async () => {
  const [diver] = [await lords.enter('Diverian', 860, oldCity)];
  lords.ally('ABY', diver);
  // The clock starts at ten in the morning, so 5 days and 14 hours later is the midnight that ends
  // Sunday. Twenty minutes before it the week is still running, but too little of it is left.
  vi.setSystemTime(TUESDAY + 5 * DAY_MS + 14 * HOUR_MS - 20 * MINUTE_MS);
  expect(await diver.ask('abyssOp', { op: 'go', pid: 1 })).toEqual({ err: 'late' });
});

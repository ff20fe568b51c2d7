/*
 * Plays small stories between lords against one real server and looks at what is left in its
 * tables and in the cities. A test adds lords, wakes the sessions it needs, and acts in two ways:
 * `ask` sends a call to the server, `exec` gives a command to the lord's own city. `flush` comes
 * before reading what the city has stored, and `until` waits for what the server does in its own
 * time. SQL written straight into the tables stands in for hours, shields and caravans that no
 * test can wait for. The game is shared by all tests, so lords need names of their own and mocks
 * have to be undone.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import type { City } from '../../../src/core/types/city';
import type { Hero } from '../../../src/core/types/hero';
import { SLOTS_A_DAY, slotOf, themeSlot } from '../../../src/game/online/race';
import { type FriendsInfo, GOODS_A_DAY } from '../../../src/net/records/friends';
import type { MarketInfo } from '../../../src/net/records/market';
import type { GameSession } from '../../../src/net/session';
import { type Sleeper, until } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { openGifts } from '../gifts';
import { openBoards } from '../ranks/boards';
import { openRace } from '../ranks/race';
import { MONDAY, WEEK_DAYS, weekOf } from '../ranks/racetables';
import { openWorld } from '../world';
import type { Ties } from './ties';

/** What lords give, sell and buy: through the calls and the socket of the real server, as a page does it. */

const game = new RealGame();
/**
 * A function given to `add` alters this city for one lord, as `sulk` and `ripen` do.
 */
const lords = lordsOf(game, () => grownCity(8, 2));

// The server runs in this process, so a mocked clock or `Math.random` left behind would steer the
// deals and the races of the next test too.
afterEach(() => {
  vi.restoreAllMocks();
  lords.sleep();
});

/**
 * Stands in for the alliances where the race is opened by hand: nobody is allied, blocked or
 * muted, so the points of a lord depend on nothing but his own scores.
 */
const noTies: Ties = {
  ally: () => 0,
  tag: () => '',
  called: () => ({ name: '?', tag: '' }),
  leader: () => 0,
  members: () => [],
  sharers: () => new Map(),
  blocks: () => false,
  muted: () => false,
};
/**
 * A lord without a row counts as having 0, which lets a test poll until his first gems have come.
 */
const gemsOf = ({ id }: Sleeper): number =>
  (game.db.prepare('SELECT n FROM gems WHERE account = ?').get(id) as { n: number } | undefined)?.n ?? 0;
/**
 * The sum over no rows is null, not 0: call this for a lord whose log has entries.
 */
const logOf = ({ id }: Sleeper): number =>
  (game.db.prepare('SELECT sum(change) AS n FROM gem_log WHERE account = ?').get(id) as { n: number }).n;

test('gems are earned once, pay for what the city does, and come back for what it refuses', async () => {
  const ada = await lords.add('Gemma');
  const net = await lords.wake(ada);
  // Her castle and her New Realm have brought her some already.
  await until(() => gemsOf(ada) > 0);
  // The start is measured, not assumed, as the city earns some gems by itself. Saving the same
  // city once more must not earn them a second time.
  const start = gemsOf(ada);
  await net.flush();
  expect(gemsOf(ada)).toBe(start);
  game.db.prepare('UPDATE gems SET n = n + 1000 WHERE account = ?').run(ada.id);
  // The balance and the log are raised by the same 1000, or the comparison of the two at the end
  // of the test would fail.
  game.db.prepare("INSERT INTO gem_log (account, kind, time, change) VALUES (?, 'admin', 0, 1000)").run(ada.id);

  // The free turn comes first: the city refuses, and the use comes back with the gems.
  expect(await ada.ask('gemSpend', { item: 'spin', w: 0 })).toEqual({});
  // An order stays in this table until the city's answer has been dealt with. The balance is worth
  // reading only after that: 1000 more than at the start, so the refused turn cost nothing.
  await until(() => game.db.prepare('SELECT 1 FROM gem_orders').get() === undefined);
  expect(gemsOf(ada)).toBe(start + 1000);
  // Uses up the free turn, and the flush stores that. The same purchase that was refused above now
  // goes through.
  expect(net.exec(0, 'dSpin')).toBeTypeOf('object');
  await net.flush();
  expect(await ada.ask('gemSpend', { item: 'spin', w: 0 })).toEqual({});
  expect(await ada.ask('gemSpend', { item: 'skin', w: 0, arg: 0 })).toEqual({});
  // The server stops before it knows what has become of them.
  await game.restart();
  await until(() => game.db.prepare('SELECT 1 FROM gem_orders').get() === undefined);
  expect(game.stored(ada.id).cosm.skins).toHaveLength(1);
  // Of the 1000 added, 220 are gone: one turn and one skin. The restart neither charged them twice
  // nor gave them back, and the log adds up to the same number.
  expect(gemsOf(ada)).toBe(start + 1000 - 20 - 200);
  expect(logOf(ada)).toBe(gemsOf(ada));
  // The session finds its own way back after a restart; the next purchase waits for that.
  await until(() => net.live);
  expect(await ada.ask('gemSpend', { item: 'skin', w: 0, arg: 0 })).toEqual({ err: 'owned' });
  const { used } = (await ada.ask('gemInfo')) as { used: object };
  // Two turns were asked for and one is counted: the refused one was taken out of the uses as
  // well.
  expect(used).toEqual({ spin: 1, skin: 1 });
});

// Each purchase is 300 gems, and what the city still has in `kkWas` counts against the purchases
// in the log. Rebuyer bought twice and has one entry, so one purchase is paid back: 300. Keeper
// bought once and has it: 0.
test('looks of the Stone Court that a New Age has taken are paid back once, and those that a city has are not', async () => {
  const cases = [
    { name: 'Bereft', bought: 1, kkWas: undefined, back: 300 },
    // Courts of a later age that never had any.
    { name: 'Bereftin', bought: 1, kkWas: {}, back: 300 },
    { name: 'Rebuyer', bought: 2, kkWas: { so: 2 }, back: 300 },
    { name: 'Keeper', bought: 1, kkWas: { so: 2 }, back: 0 },
    { name: 'Unreadable', bought: 1, kkWas: undefined, back: 0 },
  ];
  // Writes the purchase into the log without touching the balance, so `gemsOf` stays what it was
  // and a repayment shows as exactly 300 more.
  const buy = game.db.prepare("INSERT INTO gem_log (account, kind, time, change) VALUES (?, 'kkLook', 1, -300)");
  const buyers: { lord: Sleeper; owed: number }[] = [];
  for (const { name, bought, kkWas, back } of cases) {
    const lord = await lords.add(name);
    const net = await lords.wake(lord);
    // The first gems must be in before `owed` is worked out below; coming later, they would look
    // like a repayment.
    await until(() => gemsOf(lord) > 0);
    Object.assign(net.root, { age: 2, kkWas });
    await net.flush();
    for (let i = 0; i < bought; i++) buy.run(lord.id);
    // A state of a single zero byte can't be read as a city. Nobody can tell what such a lord
    // still has, so nothing is paid back to him.
    if (name === 'Unreadable') game.db.prepare("UPDATE cities SET state = x'00' WHERE account = ?").run(lord.id);
    buyers.push({ lord, owed: gemsOf(lord) + back });
  }
  // The first start pays, the second must not: Bereft has 300 more after either of them, never
  // 600. The balances are compared without waiting, so the repayment has to be finished when
  // `restart` returns.
  for (let start = 0; start < 2; start++) {
    await game.restart();
    expect(buyers.map(({ lord }) => gemsOf(lord))).toEqual(buyers.map(({ owed }) => owed));
  }
});

test('friends give what they have, and nothing is lost when the server stops between them', async () => {
  const [bo, cem] = [await lords.add('Borak'), await lords.add('Cemil')];
  const net = await lords.wake(bo);
  expect(await bo.ask('friendsOp', { op: 'add', name: 'nobody_here' })).toEqual({ err: 'nouser' });
  expect(await bo.ask('friendsOp', { op: 'send', to: cem.id, w: 0, gold: 100, goods: {} })).toEqual({
    err: 'nofriend',
  });
  expect(await bo.ask('friendsOp', { op: 'send', ally: 1, to: cem.id, gold: 100 })).toEqual({ err: 'notally' });
  // The name is found in small letters too. Cemil's own `add` in return makes them friends,
  // without an `accept`.
  expect(await bo.ask('friendsOp', { op: 'add', name: 'cemil' })).toEqual({});
  expect(await cem.ask('friendsOp', { op: 'add', user: bo.id })).toEqual({});
  expect(await bo.ask('friendsOp', { op: 'gift', user: cem.id })).toEqual({});
  expect(await bo.ask('friendsOp', { op: 'gift', user: cem.id })).toEqual({ err: 'gifted' });
  // 6000 is over what may be sent, while the 5000 below passes: a refused sum uses up nothing of
  // the allowance.
  expect(await bo.ask('friendsOp', { op: 'send', to: cem.id, w: 0, gold: 6000 })).toEqual({ err: 'sendcap' });

  const before = game.stored(cem.id).treasury;
  const sand = game.stored(cem.id).goods.sand ?? 0;
  expect(await bo.ask('friendsOp', { op: 'send', to: cem.id, w: 0, gold: 5000 })).toEqual({});
  // Stops the server right after it has said yes, when the gold may have left one city and not
  // reached the other. Cemil isn't awake yet, so his side has to wait in the tables.
  await game.restart();
  await until(() => game.db.prepare('SELECT 1 FROM presents WHERE n <> 0').get() === undefined);
  const other = await lords.wake(cem);
  await until(() => other.root.treasury >= before + 5000);
  await other.flush();
  expect(game.stored(cem.id).goods.sand).toBe(sand + 1);
  expect(game.db.prepare('SELECT count(*) AS n FROM gifts WHERE account = ?').get(cem.id)).toMatchObject({ n: 2 });
  await until(() => net.live);
  const paid = game.db.prepare("SELECT r FROM events WHERE c = '_fsend' AND account = ?").all(bo.id) as { r: string }[];
  // The list has to match in length as well: a second `_fsend` would mean that Borak had paid
  // twice because of the restart.
  expect(paid.map(({ r }) => JSON.parse(r))).toMatchObject([{ gold: 5000 }]);
  expect(await bo.ask('friendsList')).toMatchObject({ friends: [{ name: 'Cemil', gifted: true }], sent: [5000, 0] });
  const grain = (n: number) => bo.ask('friendsOp', { op: 'send', to: cem.id, w: 0, goods: { sand: n } });
  // The calls run one after the other. The first asks for one more than a day allows and is
  // refused whole; 1 and then 2 still go through, so the refusal wasn't counted.
  expect([await grain(GOODS_A_DAY + 1), await grain(1), await grain(2)]).toEqual([{ err: 'goodscap' }, {}, {}]);
  expect(await cem.ask('blockUser', { user: bo.id, on: true })).toEqual({});
  // A block ends the friendship on both sides: Borak's list is empty though it was Cemil who
  // blocked him.
  expect(await bo.ask('friendsList')).toMatchObject({ friends: [] });
  // Who is blocked can't tell it by what becomes of his request.
  expect(await bo.ask('friendsOp', { op: 'add', user: cem.id })).toEqual({});
  expect(await bo.ask('friendsList')).toMatchObject({ out: [{ id: cem.id }] });
  expect(await cem.ask('friendsList')).toMatchObject({ inc: [] });
});

test('a caravan is robbed on its way, and what is left of it arrives', async () => {
  const withRealm = (city: City): void => {
    city.realm = grownCity(2, 0.1, { x: 168, y: 525 });
  };
  const [dila, emre] = [await lords.add('Dilay', withRealm), await lords.add('Emrek', withRealm)];
  await lords.wake(dila);
  const other = await lords.wake(emre);
  await dila.ask('friendsOp', { op: 'add', user: emre.id });
  await emre.ask('friendsOp', { op: 'accept', user: dila.id });
  const gift = { op: 'send', to: emre.id, w: 1, gold: 10_000 };
  // The same gift passes below once both have founded their cities on the map: a caravan needs a
  // place to leave from and one to go to.
  expect(await dila.ask('friendsOp', gift)).toEqual({ err: 'bad' });
  for (const [lord, x] of [
    [dila, 600],
    [emre, 640],
  ] as const) {
    // A place can be refused, so the loop goes down the map in steps of 12 and stops at the first
    // one without an error.
    for (let y = 420; y < 700; y += 12) if (!(await lord.ask('foundCity', { x, y })).err) break;
  }
  expect(await dila.ask('friendsOp', gift)).toEqual({});
  type Shown = { caravans: { id: number; gold: number; pw?: number }[] };
  await vi.waitFor(async () => expect(((await emre.ask('fetchWorld')) as Shown).caravans).toHaveLength(1), 60_000);
  // Both know of it at once, and how long the next one would need.
  const coming = { name: 'Dilay', direction: 'to', load: { gold: 10_000 } };
  await until(() => other.news.last.war?.caravans !== undefined);
  expect(other.news.last.war?.caravans).toMatchObject([coming]);
  const { roads } = (await emre.ask('friendsList')) as unknown as FriendsInfo;
  const { road } = game.db.prepare('SELECT arrive - depart AS road FROM caravans').get() as { road: number };
  // The road shown to Emrek for the next caravan must be as long as that of the one now
  // travelling, `arrive - depart`.
  expect(roads).toEqual({ [dila.id]: road });
  await other.flush();
  const treasury = game.stored(emre.id).realm?.treasury ?? 0;

  const thief = await lords.add('Haydut', (city) => {
    withRealm(city);
    // Makes the robbers strong. The fight is still left to chance, so the checks below follow
    // `won` instead of expecting a victory.
    for (const hero of city.realm?.heroes ?? [])
      Object.assign(hero, { titan: 10, plus: 12, rune: 10, weapon: 9, armor: 9 });
  });
  const gang = await lords.wake(thief);
  for (let y = 420; y < 700; y += 12) if (!(await thief.ask('foundCity', { x: 620, y })).err) break;
  const filiz = await lords.add('Filiz', withRealm);
  lords.place(filiz, 630);
  const friend = await lords.wake(filiz);
  lords.ally('SUN', emre, filiz);
  const { id: caravan } = game.db.prepare('SELECT id FROM caravans').get() as { id: number };
  const ids = gang.root.realm?.heroes.map(({ id }) => id) ?? [];
  const robbery = { mode: 'attack', caravan, ids, w: 1 };
  // New lords are under a shield, and no caravan can be robbed until it is gone. `shield` sets the
  // end of it for all lords at once; 0 lies in the past.
  expect(await thief.ask('sendCaravanSquad', robbery)).toEqual({ err: 'carShield' });
  expect(await thief.ask('fetchWorld')).toMatchObject({ caravans: [{ safe: true }] });
  const shield = (end: number) => game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?)").run(end);
  shield(0);
  // Emrek is to receive this caravan: he can't rob it, but he may escort it.
  expect(await emre.ask('sendCaravanSquad', robbery)).toEqual({ err: 'carOwn' });
  // A caravan that takes its time, so that they can catch it.
  game.db.prepare('UPDATE caravans SET arrive = arrive + 36000000').run();
  // One hero rides as escort, so the others stay at home.
  const riders = other.root.realm?.heroes.slice(0, 1).map(({ id }) => id);
  expect(await emre.ask('sendCaravanSquad', { ...robbery, mode: 'escort', ids: riders })).toEqual({});
  game.db.prepare('UPDATE squads SET due = 0').run();
  await until(() => game.db.prepare("SELECT 1 FROM squads WHERE squad ->> 'state' = 'station'").get() !== undefined);
  expect(await thief.ask('sendCaravanSquad', robbery)).toEqual({});
  // One squad of a lord is enough for a caravan: his second one is turned away.
  expect(await thief.ask('sendCaravanSquad', robbery)).toEqual({ err: 'carJoined' });
  // As when the server is killed before it knows who has left: nobody learns only by the robbery that there are robbers.
  game.db
    .prepare("UPDATE squads SET squad = json_set(squad, '$.party', json('[]')) WHERE squad ->> 'mode' = 'attack'")
    .run();
  // The emptied party is filled in again by the server itself.
  await until(() => game.db.prepare("SELECT 1 FROM squads WHERE squad ->> '$.party' = '[]'").get() === undefined);
  // They take their time.
  const late = `UPDATE squads SET due = due + 3600000, squad = json_set(squad, '$.arrive', due + 3600000)
    WHERE squad ->> 'mode' = 'attack'`;
  // SQL works out both values from the old `due`, so the column and `$.arrive` in the JSON name
  // the same moment, an hour later.
  game.db.prepare(late).run();
  const robbersOf = ({ news }: GameSession) => news.last.war?.robbers?.[0];
  // His own escort rides there already: an ally can send another one, and hears of it.
  await until(() => robbersOf(other)?.byName === 'Haydut' && robbersOf(other)?.mates?.[0] === 'Filiz');
  // The escort rides among its guards, as everybody sees on the map.
  const { caravans: [seen] = [] } = (await thief.ask('fetchWorld')) as Shown;
  // The warning names the full number of robbers, and its `guards` is the same strength that the
  // thief sees on the map.
  expect(robbersOf(other)).toMatchObject({ n: ids.length, guards: seen?.pw });
  await until(() => robbersOf(friend)?.of === 'Dilay' && (robbersOf(friend)?.escort ?? 0) > Date.now());
  // Before a shield they will turn round: no ally is asked for help.
  shield(Date.now() + 1e9);
  await until(() => robbersOf(friend) === undefined);
  shield(0);
  // Nobody is warned of one who would come too late, or who finds the other lord's shield.
  const robbed = 'UPDATE caravans SET robbed =';
  const shieldOf = `UPDATE war_lords SET lord = json_set(lord, '$.shield', iif(account = ${dila.id}, 1e15, 0)) WHERE 1 =`;
  // Each change ends with the digit that the check below reads: 1 means that the warning has to
  // vanish, 0 that it has to come back. The third one is completed to `WHERE 1 = 1`; it touches
  // all lords but gives a shield to Dilay alone, who sent the caravan.
  for (const change of [`${robbed} 1`, `${robbed} 0`, `${shieldOf} 1`]) {
    game.db.exec(change);
    await emre.ask('setDefTactic', { side: 'def', tac: 'gates' });
    await until(() => (robbersOf(other) === undefined) === change.endsWith('1'));
  }
  shield(0);
  game.db.prepare("UPDATE squads SET due = 0 WHERE squad ->> 'mode' = 'attack'").run();
  await vi.waitFor(async () => expect((await thief.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
  const [{ won, gold: loot = 0, deadAtt = 0 } = { won: false }] = (await thief.ask('fetchWarReports')).list as {
    won: boolean;
    gold?: number;
    deadAtt?: number;
  }[];
  // A robbery that succeeds takes 3000 of the 10,000, one that fails takes nothing. The amounts
  // below are reckoned from `loot`, so they hold for both ends.
  expect(loot).toBe(won ? 3000 : 0);
  // A squad that has fought still has its way home before it. Each round of the wait makes
  // whatever is under way due at once, until no squad is left.
  await until(() => {
    game.db.prepare('UPDATE squads SET due = 0').run();
    return game.db.prepare('SELECT 1 FROM squads').get() === undefined;
  });
  const home = ({ raid }: Hero): boolean => raid === undefined;
  await until(() => [gang, other].every(({ root }) => root.realm?.heroes.every(home)));
  // The fallen in the thief's city must be as many as his report says.
  expect(gang.root.realm?.heroes.filter(({ state }) => state === 'dead')).toHaveLength(deadAtt);
  const told = ({ root }: GameSession): string => (root.realm?.log ?? []).map(({ msg }) => msg).join();
  expect(told(gang)).toMatch(/set out to rob the caravan of Dilay/);
  expect(told(other)).toMatch(won ? /Haydut robbed the caravan that Dilay/ : /caravan from Dilay fought off Haydut/);
  expect(told(other)).toMatch(/set out to escort the caravan of Dilay.*(escort.*against Haydut|Haydut robbed.*escort)/);
  // Keeps a copy of the row, since a caravan is deleted when it arrives. The last part of the test
  // sends it again from there.
  game.db.exec('CREATE TABLE sent AS SELECT * FROM caravans');
  game.db.prepare('UPDATE caravans SET arrive = 0').run();
  await until(() => game.db.prepare('SELECT 1 FROM caravans').get() === undefined);
  // The newest report comes first. After a successful robbery the arrival brings 10,000 - 3000 =
  // 7000.
  expect((await emre.ask('fetchWarReports')).list).toMatchObject([
    { car: 2, foe: 'Dilay', gold: 10_000 - loot },
    { car: 1, foe: 'Haydut', side: 'def', won },
  ]);
  await until(() => (other.root.realm?.treasury ?? 0) >= treasury + 10_000 - loot);

  // A second one on the same day, the other way round, makes nobody more famous.
  const back = `INSERT INTO caravans (id, sender, receiver, gold, goods, depart, arrive, road)
    VALUES (9999, ?, ?, 1, '{}', 0, 1, '[0,0,1,1]')`;
  // Its arrival lies far in the past, so the server takes it in as soon as it looks.
  game.db.prepare(back).run(emre.id, dila.id);
  const fame = game.db.prepare(
    "SELECT a ->> '$[2]' <> 0 AS more FROM events WHERE account = ? AND c = '_caravan' ORDER BY n",
  );
  await until(() => fame.all(dila.id).length === 2);
  // Dilay's first caravan of the day counts, the second, on which she is the receiver, doesn't.
  // Either of them alone would not show the limit.
  expect(fame.all(dila.id)).toMatchObject([{ more: 1 }, { more: 0 }]);
  // Another one arrives, though whoever has sent it leaves the game.
  const send = 'INSERT INTO caravans SELECT id + 1, sender, receiver, 7000, goods, depart, arrive, road, 0 FROM sent';
  // A new id, the same road, 7000 gold and not robbed. It is put in before the sender's account is
  // deleted, so it is on its way when she goes.
  game.db.exec(send);
  expect(await dila.ask('deleteAccount', { name: dila.name })).toEqual({});
  game.db.prepare('UPDATE caravans SET arrive = 0').run();
  await until(() => game.db.prepare('SELECT 1 FROM caravans').get() === undefined);
  await until(() => other.root.log.concat(other.root.realm?.log ?? []).some(({ msg }) => msg.includes('7,000')));
});

test('the race counts the theme of the hour, opens each chest once and pays the first when the slot is over', async () => {
  const [ilker, second] = [await lords.add('Ilker'), await lords.add('Ilkbahar')];
  for (let y = 420; y < 700; y += 12) if (!(await ilker.ask('foundCity', { x: 500, y })).err) break;
  // The race is opened here a second time on the server's own tables, so that the test can call
  // `score` and `count` itself and choose the moment.
  const [world, boards] = [openWorld(game.db, game.play), openBoards(game.db)];
  const gifts = openGifts(game.db, game.play);
  const race = openRace(game.db, game.play, { world, boards, gifts, ties: noTies, say() {} });
  const hunt = themeSlot('hunt', Date.now());
  const keys = (): string[] =>
    (game.db.prepare('SELECT key FROM gifts WHERE account = ? ORDER BY id').all(ilker.id) as { key: string }[]).map(
      ({ key }) => key,
    );
  const clock = vi.spyOn(Date, 'now').mockReturnValue(hunt.start + 1000);
  // Gold given away is worth nothing in a slot whose theme is the hunt, so no chest opens.
  race.score(ilker.id, 'donate', 100);
  expect(keys()).toEqual([]);
  race.score(ilker.id, 'boss', 1000);
  // The same score again brings no key a second time: the two chests are in the list once each.
  race.score(ilker.id, 'boss', 1000);
  const chests = [`race:${hunt.n}:0`, `race:${hunt.n}:1`];
  expect(keys()).toEqual(chests);
  // What was saved before the end may still come in.
  clock.mockReturnValue(hunt.end + 5000);
  race.count();
  // Five seconds after the end is too early for the prize, fifteen are enough. `count` then runs
  // twice, and the key of the slot must still be there once.
  expect(keys()).toEqual(chests);
  clock.mockReturnValue(hunt.end + 15_000);
  race.count();
  race.count();
  expect(keys()).toEqual([...chests, `raceslot:${hunt.n}`]);

  // The best of the week wears its title in the next one, unless he leaves the game.
  const week = weekOf(hunt.day);
  // One point less than Ilker: second place while he is in the game, first as soon as he is gone.
  boards.add('raceweek', week, second.id, boards.score('raceweek', week, ilker.id) - 1);
  const champion = ({ id }: Sleeper): boolean =>
    world.marks.some((mark) => mark({ id } as Parameters<typeof mark>[0]).rc === true);
  // Its last points come in a little later: nobody is the best before.
  clock.mockReturnValue(slotOf(((week + 1) * WEEK_DAYS - MONDAY) * SLOTS_A_DAY).start + 5000);
  // Five seconds into the new week nobody wears the title, not even the one who leads.
  expect([ilker, second].map(champion)).toEqual([false, false]);
  clock.mockReturnValue(hunt.end + WEEK_MS);
  expect([ilker, second].map(champion)).toEqual([true, false]);
  game.db.prepare('DELETE FROM accounts WHERE id = ?').run(ilker.id);
  clock.mockReturnValue(hunt.end + WEEK_MS + 5000);
  // With Ilker's account gone the title passes to the next in the ranking; it isn't left empty.
  expect(champion(second)).toBe(true);
  // Opened by hand above, so it has to be closed by hand too.
  race.close();
});

const sulk = (city: City): void => {
  const [hero] = city.heroes;
  // The ask of 1 comes from the city itself. The market must not take it over: the notice is
  // expected to ask for more.
  if (hero) Object.assign(hero, { sale: { ask: 1, until: city.time + 1800 }, happiness: 5, unhappyTime: 70, level: 9 });
};
/**
 * Takes the first deal of this seller, which is enough while a lord sells one hero in a test. The
 * row outlives the account of the seller.
 */
const saleOf = ({ id }: Sleeper) =>
  game.db.prepare('SELECT id, state, due FROM deals WHERE seller = ?').get(id) as {
    id: number;
    state: string;
    due: number;
  };

/** She has paid for his sulking hero, and he has yet to answer. */
async function bid(seller: Sleeper, buyer: Sleeper): Promise<number> {
  const offer = { op: 'offer', u: seller.id, w: 0, hid: game.stored(seller.id).heroes[0]?.id, x: 0 };
  // A lord can't bid for his own hero.
  expect(await seller.ask('xferOp', offer)).toEqual({ err: 'self' });
  expect(await buyer.ask('xferOp', offer)).toEqual({});
  // Two refusals are allowed, as it depends on how far the first bid has got which one comes.
  expect(await buyer.ask('xferOp', offer)).toEqual({ err: expect.stringMatching(/gone|taken/) });
  // By now the server has done `lock` and `pay` by itself: the hero is bound to the deal and the
  // gold has left the buyer.
  await until(() => saleOf(seller).state === 'open');
  return saleOf(seller).id;
}

test('a hero changes his lord: he and every coin are in one place, whenever the server stops', async () => {
  // `decide` keeps the hero when the random number is below his chance to stay. With 0.99 he goes,
  // unless that chance is higher still.
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const [fatma, gul] = [await lords.add('Fatma', sulk), await lords.add('Gulay')];
  const hero = game.stored(fatma.id).heroes[0];
  const seller = await lords.wake(fatma);
  const buyer = await lords.wake(gul);
  await seller.flush();
  const { list } = (await gul.ask('xferInfo')) as unknown as MarketInfo;
  const notice = list.find(({ u }) => u === fatma.id);
  expect(notice).toMatchObject({ name: hero?.name, lock: false });
  expect(notice?.ask).toBeGreaterThan(1);
  const id = await bid(fatma, gul);
  // The buyer can't answer for the seller, and the deal stays open for the real answer below.
  expect(await gul.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({ err: 'gone' });
  expect(await fatma.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({});
  // The deal is stopped between `open` and `done`. What is left of `go` and `in` has to be taken
  // up from the table.
  await game.restart();
  await until(() => saleOf(fatma).state === 'done');
  const named = (city: City): number => city.heroes.filter(({ name }) => name === hero?.name).length;
  const inbox = (city: City): number => (city.inbox ?? []).length;
  await until(() => buyer.live && seller.live);
  await buyer.flush();
  await seller.flush();
  expect(game.stored(fatma.id).heroes.some((one) => one.id === hero?.id)).toBe(false);
  // Without room in the city the hero waits in the inbox, so both places are looked at.
  expect(named(game.stored(gul.id)) + inbox(game.stored(gul.id))).toBeGreaterThan(0);
  // `arrive` orders `_xfClr` together with the end of the deal, and the seller's city may carry it
  // out later: hence the wait.
  await until(() => game.stored(fatma.id).xfo === undefined);
});

test('a seller who never lets his hero go keeps no gold of the buyer', async () => {
  const [hasan, jale] = [await lords.add('Hasan', sulk), await lords.add('Jalena')];
  const seller = await lords.wake(hasan);
  await lords.wake(jale);
  const id = await bid(hasan, jale);
  // A hero hurt for so long can't set out, so the city answers `_xfGo` with `wait`.
  Object.assign(seller.root.heroes[0] ?? {}, { hurt: 1e15 });
  await seller.flush();

  // His page says nothing any more, and its connection stays open: the city answers without it.
  Object.assign(seller.ws ?? {}, { send: () => {} });
  expect(await hasan.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({});
  // Bound before the spy is set: called through `performance`, the mock would call itself without
  // end.
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 5 * MINUTE_MS);
  // `leave` has heard `wait` and put the deal off by a minute or half an hour.
  await until(() => saleOf(hasan).due > Date.now());

  // A day later.
  game.db.prepare('UPDATE deals SET due = 0, until = 0 WHERE id = ?').run(id);
  // With `until` at 0 the day that `leave` grants is over. The next `wait` gives no record, so
  // `callOff` frees the hero and refunds the buyer.
  await until(() => saleOf(hasan).state === 'void');
  const refund = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_xfGain'");
  // One `_xfGain` and no more, however often the deal was asked again before.
  expect(refund.all(jale.id)).toHaveLength(1);
});

test('a hero whose buyer leaves the game while he packs goes back to where he came from', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const [kadir, leyla] = [await lords.add('Kadirhan', sulk), await lords.add('Leylanur')];
  const name = game.stored(kadir.id).heroes[0]?.name;
  const seller = await lords.wake(kadir);
  await lords.wake(leyla);
  await seller.flush();
  const id = await bid(kadir, leyla);
  // His page doesn't say yet that the hero has gone.
  Object.assign(seller.ws ?? {}, { send: () => {} });
  expect(await kadir.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({});
  // The hero has already left the seller's city, but the server hasn't heard it. Deleting the
  // buyer any earlier would call the deal off before he had gone.
  await until(() => seller.root.xfo !== undefined);
  expect(await leyla.ask('deleteAccount', { name: 'Leylanur' })).toEqual({});
  // And the server stops before it hears of him.
  await game.restart();
  // The order `_xfGo` was given, so `step` goes on with it although the buyer is gone. `arrive`
  // then finds nobody to take him in and sends him back with no gold. There is no refund, as there
  // is no account to receive it.
  await until(() => saleOf(kadir).state === 'void');
  await until(() => [...seller.root.heroes, ...(seller.root.inbox ?? [])].some((hero) => hero.name === name));
  await until(() => Object.keys(seller.root.xfo ?? {}).length === 0);
  expect(seller.root.log.some(({ msg }) => msg.includes(`${name} (Lv`) && msg.includes('is back'))).toBe(true);
});

/** A New Age can begin. */
function ripen(city: City): void {
  city.realm = grownCity(2, 0.1, { x: 168, y: 525 });
  Object.assign(city.realm.plots[5] ?? {}, { type: 'spacetech', level: 3 });
  // A hero in either city who is away or hurt could hold up the New Age, so all of them are put at
  // home.
  for (const hero of [...city.heroes, ...city.realm.heroes]) hero.state = 'town';
}

test('a bid ends with the age of its lord, and its gold with his treasury', async () => {
  const [oya, pelin] = [await lords.add('Oyanur', sulk), await lords.add('Pelinsu', ripen)];
  const seller = await lords.wake(oya);
  const buyer = await lords.wake(pelin);
  await seller.flush();
  await bid(oya, pelin);
  // `null` means that the command was carried out.
  expect(buyer.exec(0, 'newAge', { confirmed: true })).toBeNull();
  await buyer.flush();
  await until(() => saleOf(oya).state === 'void');
  // The gold was paid out of a treasury that the New Age has ended. The buyer's bit in `lapsed`
  // makes `refund` pass her over, or she would carry gold from the old age into the new one.
  expect(game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_xfGain'").all(pelin.id)).toEqual([]);
  // `callOff` has freed the hero: he is still for sale, but no longer bound to a bid.
  await until(() => seller.root.heroes.some(({ sale }) => sale && !sale['o']));
});

test('a New Age brings a day of peace, and what was still on its way to its lord goes back once', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const [seda, tomris] = [await lords.add('Sedanur', sulk), await lords.add('Tomrisa', ripen)];
  const name = game.stored(seda.id).heroes[0]?.name;
  const [friend, reborn] = [await lords.wake(seda), await lords.wake(tomris)];
  await friend.flush();
  await seda.ask('friendsOp', { op: 'add', user: tomris.id });
  await tomris.ask('friendsOp', { op: 'accept', user: seda.id });
  const id = await bid(seda, tomris);
  // Her page doesn't say yet what she has given away.
  Object.assign(friend.ws ?? {}, { send: () => {} });
  expect(await seda.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({});
  expect(await seda.ask('friendsOp', { op: 'send', to: tomris.id, w: 0, gold: 100 })).toEqual({});
  // From here on both the hero and the 100 gold are on their way to a lord whose age is about to
  // end.
  await until(() => friend.root.xfo !== undefined);
  // That of her first days is over.
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0) WHERE account = ?").run(tomris.id);

  expect(reborn.exec(0, 'newAge', { confirmed: true })).toBeNull();
  await reborn.flush();
  const shield = game.db.prepare("SELECT lord ->> '$.shield' AS until FROM war_lords WHERE account = ?");
  const peace = (): number => (shield.get(tomris.id) as { until: number }).until - Date.now();
  // The old shield was set to 0 above, so what is measured here comes from the New Age: at most a
  // day, and more than half of it left.
  await until(() => peace() > DAY_MS / 2 && peace() <= DAY_MS);
  // With the block the present can't be delivered to Tomrisa any more. It has to return to
  // Sedanur, and the restart must not make it return twice.
  expect(await tomris.ask('blockUser', { user: seda.id, on: true })).toEqual({});
  await game.restart();
  await until(() => saleOf(seda).state === 'void');
  const given = game.db.prepare("SELECT account, key FROM gifts WHERE account IN (?, ?) AND key LIKE '%:%'");
  await until(() => given.all(seda.id, tomris.id).length > 0);
  expect(given.all(seda.id, tomris.id)).toMatchObject([{ account: seda.id, key: expect.stringMatching(/^returned:/) }]);
  const { root } = friend;
  // Exactly one: 0 would mean that the hero was lost on the way, 2 that he came back twice.
  await until(() => [...root.heroes, ...(root.inbox ?? [])].filter((hero) => hero.name === name).length === 1);
});

test('caravans take no escort once they were robbed, and carry nothing into a New Age', async () => {
  const [yelda, zehra] = [await lords.add('Yeldane', ripen), await lords.add('Zehrane', ripen)];
  const [reborn, friend] = [await lords.wake(yelda), await lords.wake(zehra)];
  for (const [lord, x] of [
    [yelda, 300],
    [zehra, 330],
  ] as const)
    lords.place(lord, x);
  const send = game.db.prepare(`INSERT INTO caravans (id, sender, receiver, gold, goods, depart, arrive, road, robbed)
    VALUES (?, ?, ?, 50000, '{}', 0, 9e15, '[300,500,330,500]', 1)`);
  // One caravan each way. Both count as robbed and arrive too late to disturb the test before it
  // makes them due itself.
  send.run(8001, yelda.id, zehra.id);
  send.run(8002, zehra.id, yelda.id);
  const ids = friend.root.realm?.heroes.slice(0, 1).map(({ id }) => id);
  const escort = { mode: 'escort', caravan: 8001, ids, w: 1 };
  expect(await zehra.ask('sendCaravanSquad', escort)).toEqual({ err: 'carRobbed' });

  expect(reborn.exec(0, 'newAge', { confirmed: true })).toBeNull();
  await reborn.flush();
  // Waits until the server's own record of Yeldane shows no second city; until then the caravans
  // would be treated as in the old age.
  await until(() => game.play.towns.card(yelda.id)?.realm === 0);
  // Her friend wants nothing of her any more: that one would come back to her.
  expect(await zehra.ask('blockUser', { user: yelda.id, on: true })).toEqual({});
  game.db.exec('UPDATE caravans SET arrive = 0');
  const given = game.db.prepare("SELECT account, key FROM gifts WHERE key LIKE '%:8001' OR key LIKE '%:8002'");
  await until(() => given.all().length === 1);
  // Neither caravan can be delivered. 8002 goes back to Zehrane, whose age goes on. 8001 would go
  // back to Yeldane, who has begun a new one, so it brings nothing to anybody.
  expect(given.all()).toMatchObject([{ account: zehra.id, key: 'returned:8002' }]);
});

test.each([
  ['a hero who has left before brings it no gold', 'done'],
  ['a buyer who has no answer yet has her gold back at once', 'void'],
])('when a New Age begins for the seller, %s', async (_what, end) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const [ufuk, vera] = [
    await lords.add(`Ufuk${end}`, (city) => {
      ripen(city);
      // After `ripen`, so the hero who sulks is already at home.
      sulk(city);
    }),
    await lords.add(`Vera${end}`),
  ];
  const seller = await lords.wake(ufuk);
  const buyer = await lords.wake(vera);
  await seller.flush();
  const id = await bid(ufuk, vera);
  // Kept so that the buyer's session can speak again after it was silenced.
  const { save, send } = buyer;
  if (end === 'done') {
    // The buyer's page doesn't say yet that he has come.
    Object.assign(buyer, { save: () => 0, send: () => {} });
    expect(await ufuk.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({});
    // The seller's city has let the hero go, and the deal now waits for the buyer's answer to
    // `_xfIn`.
    await until(() => saleOf(ufuk).state === 'in');
  }
  expect(seller.exec(0, 'newAge', { confirmed: true })).toBeNull();
  await seller.flush();
  // The buyer's answer can come through now, after the seller's New Age, and the deal can end.
  Object.assign(buyer, { save, send });
  await until(() => saleOf(ufuk).state === end);
  const gains = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_xfGain'");
  // When the hero had left, `arrive` finds the seller lapsed and orders him no share, and the
  // buyer has her hero: 0 and 0. While the bid was open, `callOff` refunds the buyer alone: 0 and
  // 1.
  expect([ufuk, vera].map((lord) => gains.all(lord.id).length)).toEqual([0, end === 'void' ? 1 : 0]);
});

test('thirty strangers who ask for a friendship shut nobody’s door', async () => {
  const [rana, sema] = [await lords.add('Ranasu'), await lords.add('Semanur')];
  const stranger = game.db.prepare("INSERT INTO accounts (name, called, pass, made) VALUES (?1, lower(?1), '', 0)");
  const ask = game.db.prepare('INSERT INTO friend_requests (sender, receiver, time) VALUES (?, ?, ?)');
  // The requests are written straight into the table with times from 0 to 29, so Crowd0 is the
  // oldest.
  for (let i = 0; i < 30; i++) ask.run(stranger.run(`Crowd${i}`).lastInsertRowid, rana.id, i);
  expect(await sema.ask('friendsOp', { op: 'add', user: rana.id })).toEqual({});
  const { inc } = (await rana.ask('friendsList')) as unknown as FriendsInfo;
  // The new request makes 31, and 30 are shown: the oldest gives way and the newest stands last.
  expect([inc.length, inc[0]?.name, inc.at(-1)?.name]).toEqual([30, 'Crowd1', 'Semanur']);
});

test('a buyer whose seller leaves the game without an answer has her gold back at once', async () => {
  const [mert, nalan] = [await lords.add('Mertcan', sulk), await lords.add('Nalanur')];
  const seller = await lords.wake(mert);
  await lords.wake(nalan);
  await seller.flush();
  await bid(mert, nalan);
  expect(await mert.ask('deleteAccount', { name: 'Mertcan' })).toEqual({});
  // The deal was open, so `step` calls it off as soon as the seller is gone. No city is left to be
  // told to free the hero, but the gold is refunded, once.
  await until(() => saleOf(mert).state === 'void');
  const refund = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_xfGain'");
  expect(refund.all(nalan.id)).toHaveLength(1);
});

/*
 * Plays lords' orders against a real game server over a line that stalls, loses or resets
 * connections, and checks in the store how often each order took effect. Most tests build fresh
 * deeds, set the token of the lord who presses, spoil the line and then compare both the answers
 * and the counted rows. The tests share one game, one line and the global token, so each sets the
 * token before it orders and puts the line back for the next. Later tests skip the page's own
 * retries and send chosen call numbers straight to the server, to pin down what a number's note is
 * worth.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { GUESSES } from '../../src/core/lordname';
import type { City } from '../../src/core/types/city';
import { freeForMarch } from '../../src/game/online/war';
import { server } from '../../src/net/address';
import { call, callOp } from '../../src/net/api';
import type { Outcome } from '../../src/net/calls';
import { credentials } from '../../src/net/credentials';
import { connect } from '../../src/net/session';
import { pageHooks, revocable } from '../../src/net/unanswered';
import { BadLine } from '../../tests/wire/badline';
import { type Lord, until } from '../../tests/wire/lords';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';

/** What a lord orders on a phone's worst line is done once, however often he presses and his page asks. */

const game = new RealGame();
const lords = lordsOf(game);
const line = new BadLine();
/**
 * Goes into the names and places of newDeeds, so lords of one round never meet those of another.
 */
let rounds = 0;
afterAll(() => line.close());

/**
 * The text goes in behind FROM, so it may carry its own WHERE; the values fill its question marks
 * in order.
 */
const count = (sql: string, ...values: unknown[]): number =>
  (game.db.prepare(`SELECT count(*) AS n FROM ${sql}`).get(...values) as { n: number }).n;
/**
 * The first three heroes who are free at the moment of the call, so it has to be asked when the
 * order is given and not when the deeds are made.
 */
const party = ({ net }: Lord): number[] =>
  net.root.heroes
    .filter(freeForMarch)
    .slice(0, 3)
    .map(({ id }) => id);

const sulk = (city: City): void => {
  for (const hero of city.heroes)
    Object.assign(hero, { sale: { ask: 1, until: city.time + 9e6 }, happiness: 5, unhappyTime: 70, level: 9 });
};

/**
 * One order together with a way to count its effect in the store. The count is read anew at each
 * call, so it can be polled while the order is under way.
 */
interface Deed {
  readonly lord: Lord;
  order(): Promise<Outcome>;
  /** How often it was done, or paid for. */
  done(): number;
}

/** One of each kind, by lords who have never done it. */
async function newDeeds(round: number): Promise<Readonly<Record<string, Deed>>> {
  // Round 1 runs from 350 to 414 and round 2 starts at 500: five lords at steps of 16 fit into the
  // 150 between rounds.
  const enter = (name: string, i: number, shape?: (city: City) => void): Promise<Lord> =>
    lords.enter(`${name}${round}`, 200 + 150 * round + 16 * i, shape);
  // The awaits stand inside the list, so the lords enter one after the other.
  const [ada, bo, cem, dila] = [
    await enter('Adalet', 0),
    await enter('Borana', 1),
    await enter('Cemalet', 2),
    await enter('Dilaya', 3),
  ];
  const foe = await enter('Rivalin', 4, sulk);
  // Donation and rally are orders within an alliance, so their two lords share one.
  lords.ally(`W${round}`, ada, cem);
  game.db.exec("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)");
  // Enough for every purchase: a refusal for want of gems would look like an order that got lost.
  game.db.exec('UPDATE gems SET n = 900');
  for (const lord of [bo, dila]) {
    await lord.ask('friendsOp', { op: 'add', user: foe.id });
    await foe.ask('friendsOp', { op: 'accept', user: lord.id });
  }
  // Returns a function and not a number: the rows are counted when done() is called, after the
  // order.
  const events =
    ({ id }: Lord, c: string) =>
    (): number =>
      count('events WHERE account = ? AND c = ?', id, c);
  const raid = { to: foe.id, part: 'treasury', w: 0 } as const;
  const present = { to: foe.id, gold: 70, goods: {} };
  const name = `Newcomer${round}`;
  return {
    gems: {
      lord: ada,
      order: () => call('gemSpend', { item: 'm50', w: 0 }),
      done: () => count("gem_log WHERE account = ? AND kind = 'm50'", ada.id),
    },
    donation: { lord: ada, order: () => callOp('allyOp', 'donate', { mins: 60 }), done: events(ada, '_allyPay') },
    gift: { lord: bo, order: () => callOp('friendsOp', 'send', { ...present, w: 0 }), done: events(bo, '_fsend') },
    raid: { lord: bo, order: () => call('sendRaid', { ...raid, ids: party(bo) }), done: events(bo, '_march') },
    rally: {
      lord: cem,
      order: () => call('openRally', { ...raid, ids: party(cem), wait: 60 }),
      done: events(cem, '_march'),
    },
    caravan: {
      lord: dila,
      order: () => callOp('friendsOp', 'send', { ...present, w: 1 }),
      done: events(dila, '_fsend'),
    },
    market: {
      lord: dila,
      order: () => callOp('xferOp', 'offer', { u: foe.id, w: 0, hid: foe.net.root.heroes[0]?.id ?? 0, x: 0 }),
      done: () => count('deals WHERE buyer = ?', dila.id),
    },
    registration: {
      lord: { ...ada, token: '' },
      // The empty token makes this the one deed of somebody not signed in. Its name changes with
      // the round, or the second round would find it taken.
      order: () => call('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 }),
      done: () => count('accounts WHERE name = ?', name),
    },
  };
}

beforeAll(async () => {
  server.base = await line.open(game.url);
});

/** Longer than the page waits for one try. */
const TUNNEL_MS = 12_000;
/**
 * Longer than the server's 1.5 seconds before it answers that it still works, and than the 3
 * seconds after which a call counts as late.
 */
const SECOND_THOUGHT_MS = 4000;

// The title is more than a label: the word "killed" in it chooses the branch that kills the
// server.
test.each([
  ['in a tunnel', () => line.tunnel(TUNNEL_MS)],
  ['whose answer is lost', () => void (line.first = 'lost')],
  ['whose connection is reset', () => void (line.first = 'reset')],
  ['after which the server is killed', () => void (line.first = 'held')],
])('an order %s is carried out once, however often it is given meanwhile', async (what, spoil) => {
  const all = Object.entries(await newDeeds(++rounds));
  // What a lord orders next waits for an answer that never comes.
  const first = all.filter(([, { lord }], i) => all.findIndex(([, other]) => other.lord.token === lord.token) === i);
  // One deed for each token, five of the eight: gems, gift, rally, caravan and registration. A
  // second deed of the same lord would wait behind an answer that is held, and done() would never
  // rise above 0.
  const deeds = what.includes('killed') ? first : all;
  // The tries of earlier rounds would otherwise count towards the repeats expected below.
  line.tries.clear();
  spoil();
  // The token is global, so it is set right before each lord's pair of presses. Both presses are
  // made before any answer is in, and must come to one deed.
  const answers = deeds.flatMap(([, { lord, order }]) => {
    credentials.token = lord.token;
    return [order(), order()];
  });
  if (what.includes('killed')) {
    // Killed between a deed and its note, the server could tell him only that it had begun.
    await until(() => deeds.every(([, { done }]) => done() > 0) && !count('numbered_calls WHERE answer IS NULL'));
    await game.kill();
    line.cut();
  }
  // Successful answers have no err and vanish here; what is left is the list of refusals.
  const refused = (await Promise.all(answers)).flatMap(({ err }) => err ?? []);
  line.first = 'passes';
  expect(refused).toEqual([]);
  // Proves that the line was really bad: of eight deeds at least five must have been sent more
  // than once, of five at least three.
  expect([...line.tries.values()].filter((tries) => tries > 1).length).toBeGreaterThan(deeds.length / 2);
  expect(Object.fromEntries(deeds.map(([name, { done }]) => [name, done()]))).toEqual(
    Object.fromEntries(deeds.map(([name]) => [name, 1])),
  );
});

/** He presses, and thinks better of it while there is no answer. */
function press({ lord, order }: Deed): readonly [answer: Promise<Outcome>, takeBack: () => void] {
  credentials.token = lord.token;
  return revocable(order);
}

test('what is taken back in a tunnel is never done, also where a try waits on the wire or the server is killed', async () => {
  // Registration is left out because the server takes back only for a signed-in lord; a stranger
  // gets a remembered refusal or "auth".
  const { registration: _, ...deeds } = await newDeeds(++rounds);
  const leaver = await lords.enter('Leavingin', 860);
  const leave: Deed = {
    lord: leaver,
    order: () => call('deleteAccount', { name: leaver.name }),
    // Turned round, since this deed removes a row: 0 while the account is there, 1 once it is
    // gone.
    done: () => 1 - count('accounts WHERE id = ?', leaver.id),
  };
  const list = [...Object.values(deeds), leave];
  // Eight seconds, with the change of mind after four: orders and withdrawals both fall into the
  // tunnel.
  line.tunnel(2 * SECOND_THOUGHT_MS);
  const orders = list.map(press);
  await wait(SECOND_THOUGHT_MS);
  for (const [, takeBack] of orders) takeBack();
  const answers = await Promise.all(orders.map(([answer]) => answer));
  expect(answers).toEqual(list.map(() => ({ err: 'back' })));
  await game.kill();
  // What the page had sent before comes out of the tunnel last.
  const [{ lord }] = list as [Deed];
  const [number = ''] = game.db
    .prepare('SELECT number FROM numbered_calls WHERE account = ?')
    .pluck()
    .all(lord.id) as string[];
  // The withdrawal was written to the store under this number, so it outlasts the kill and the
  // late try is turned away before it buys.
  expect(await lord.ask(`gemSpend?n=${number}`, { item: 'm50', w: 0 })).toEqual({ err: 'back' });
  expect(list.map(({ done }) => done())).toEqual(list.map(() => 0));
}, 60_000);

test('what is done already can’t be taken back, and he hears of it', async () => {
  const { gems, raid, donation } = await newDeeds(++rounds);
  const late = vi.spyOn(pageHooks, 'tooLate');
  line.first = 'held';
  const orders = [gems, raid].map((deed) => press(deed as Deed));
  // Pressed after the gems, which are the same lord's; pressed first, it would be the one that
  // gets sent.
  const behind = press(donation as Deed);
  // Taking back earlier could still win. Both deeds must be in the store while their answers are
  // held.
  await until(() => gems?.done() === 1 && raid?.done() === 1);
  line.first = 'passes';
  for (const [, takeBack] of [...orders, behind]) takeBack();
  // It stood in the row behind the first, and has never been sent.
  expect(await behind[0]).toEqual({ err: 'back' });
  expect((await Promise.all(orders.map(([answer]) => answer))).map(({ err }) => err)).toEqual([undefined, undefined]);
  // The page is told twice that it was too late, for gems and raid; the donation was withdrawn in
  // time and counts 0.
  expect([late.mock.calls.length, gems?.done(), raid?.done(), donation?.done()]).toEqual([2, 1, 1, 0]);
  late.mockRestore();
  line.cut();
});

test.each([
  ['plays on another one', 'Twohanded', 840],
  ['has only bought there what he wanted', 'Twominded', 842],
])('a device orders nothing more once its lord %s', async (_what, name, x) => {
  // In both cases the desk takes its seat after the phone's order was given, and under a page the
  // phone doesn't know: that cancels the order. In the second case the desk has closed again, and
  // its seat must still count.
  const phone = await lords.enter(name, x);
  game.db.exec('UPDATE gems SET n = 900');
  credentials.token = phone.token;
  line.tunnel(SECOND_THOUGHT_MS);
  const order = call('gemSpend', { item: 'm50', w: 0 });
  const { token } = await game.ask('passwordSignIn', { mode: 'login', name: phone.name, pass: 'stronghold' });
  const desk = await lords.wake({ ...phone, token: String(token) });
  credentials.token = String(token);
  const again = call('gemSpend', { item: 'm50', w: 0 });
  if (name === 'Twominded') {
    await again;
    desk.close();
    // The phone has its line again.
    await lords.wake(phone);
  }
  expect([await order, await again]).toEqual([{ err: 'back' }, {}]);
  expect(count("gem_log WHERE account = ? AND kind = 'm50'", phone.id)).toBe(1);
});

test('an order outlives a page that is thrown away while the city loads', async () => {
  const phone = await lords.enter('Impatientin', 844);
  game.db.exec('UPDATE gems SET n = 900');
  // Taken before the connection below, whose page is missing from the list in pg. If that
  // discarded page counted as a later seat, the order would be answered "back".
  const ordered = Date.now();
  const { net } = await connect(phone.token);
  net.close();
  const { page } = await lords.wake(phone);
  const asked = `n=${'9'.repeat(32)}&pg=${page},${phone.net.page}&on=${ordered}`;
  expect(await phone.ask(`gemSpend?${asked}`, { item: 'm50', w: 0 })).toEqual({});
});

test('an order that waits for a city’s next save holds up nothing that is ordered after it', async () => {
  const { gift, raid } = await newDeeds(++rounds);
  const { lord, order } = gift as Deed;
  credentials.token = lord.token;
  const { save } = lord.net;
  // Keeps the city from saving, so a gift that needs the next save hangs until the function is put
  // back.
  lord.net.save = () => 0;
  expect(await order()).toEqual({});
  const [second, takeBack] = press(gift as Deed);
  // The second gift still hangs. The raid of the same lord gets through because the server answers
  // "works" after 1.5 seconds and frees the row.
  expect(await raid?.order()).toEqual({});
  expect([gift?.done(), raid?.done()]).toEqual([1, 1]);
  // Nothing of it has been done yet, so he can still think better of it.
  takeBack();
  expect(await second).toEqual({ err: 'back' });
  const third = order();
  await wait(SECOND_THOUGHT_MS);
  lord.net.save = save;
  expect(await third).toEqual({});
  // The first and the third gift; the second was taken back.
  expect(gift?.done()).toBe(2);
});

test('two marches ordered on a bad line both go', async () => {
  const [lord, foe] = [await lords.enter('Marching', 890), await lords.enter('Marchedon', 895)];
  game.db.exec("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)");
  credentials.token = lord.token;
  const { net } = lord;
  const { save, send } = net;
  // Calls get through, and what the city says doesn't yet.
  Object.assign(net, { save: () => 0, send: () => {} });
  const ids = net.root.heroes.filter(freeForMarch).map(({ id }) => id);
  const raid = (from: number) =>
    call('sendRaid', { to: foe.id, part: 'treasury', w: 0, ids: ids.slice(from, from + 2) });
  // Heroes 0 and 1, then 2 and 3: no hero is in both, so neither march can be refused for the
  // other's sake.
  const marches = [raid(0), raid(2)];
  await wait(SECOND_THOUGHT_MS);
  Object.assign(net, { save, send });
  expect(await Promise.all(marches)).toEqual([{}, {}]);
  expect(count("events WHERE account = ? AND c = '_march'", lord.id)).toBe(2);
});

test('an order that the server’s stop cuts short is carried out after the next start', async () => {
  const lord = await lords.enter('Stoppedin', 880);
  game.db.exec('UPDATE gems SET n = 900');
  credentials.token = lord.token;
  line.tries.clear();
  const order = call('gemSpend', { item: 'freeze', w: 0 });
  // The restart must hit a call that has left the page. The map was cleared above, so a size of 1
  // means this order.
  await until(() => line.tries.size === 1);
  // His city is being asked what it would cost.
  await game.restart();
  expect(await order).toEqual({});
  expect(count("gem_log WHERE account = ? AND kind = 'freeze'", lord.id)).toBe(1);
});

test('the note of a number belongs to its lord and to his deed', async () => {
  const [ada, bo] = [await lords.enter('Numbera', 900), await lords.enter('Numberb', 920)];
  game.db.exec('UPDATE gems SET n = 900');
  const number = 'a'.repeat(32);
  const buy = (lord: Lord, n = number): Promise<Outcome> => lord.ask(`gemSpend?n=${n}`, { item: 'm50', w: 0 });
  const writs = ({ id }: Lord): number => count("gem_log WHERE account = ? AND kind = 'm50'", id);
  // Both lords use the same number. Ada's second try gets her noted answer and buys nothing, while
  // the other lord's purchase is his own.
  expect([await buy(ada), await buy(ada), await buy(bo)]).toEqual([{}, {}, {}]);
  expect([writs(ada), writs(bo)]).toEqual([1, 1]);

  // A try that comes late out of the tunnel doesn't buy what was refused.
  const late = 'c'.repeat(32);
  game.db.exec('UPDATE gems SET n = 0');
  // This refusal is kept in the server's memory and not in the store, and the same number meets it
  // again although there are gems now.
  expect(await buy(bo, late)).toEqual({ err: 'gems' });
  game.db.exec('UPDATE gems SET n = 900');
  expect(await buy(bo, late)).toEqual({ err: 'gems' });

  // The server was killed before it knew what to answer.
  game.db.exec('UPDATE numbered_calls SET answer = NULL');
  expect(await buy(ada)).toEqual({ err: 'begun' });

  const other = 'b'.repeat(32);
  game.db.exec("CREATE TRIGGER broken BEFORE INSERT ON gem_log BEGIN SELECT raise(ABORT, 'broken'); END");
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The failed insert leaves no note of the number, so the error reaches the page and the same
  // number may succeed once the trigger is gone.
  expect(await buy(ada, other)).toEqual({ err: 'server' });
  complaints.mockRestore();
  game.db.exec('DROP TRIGGER broken');
  expect(await buy(ada, other)).toEqual({});
  expect(writs(ada)).toBe(2);

  // A flood pushes out the oldest, and what only reads leaves no note at all.
  game.db.exec(`WITH RECURSIVE k AS (SELECT 1 AS k UNION ALL SELECT k + 1 FROM k WHERE k < 2000)
    INSERT INTO numbered_calls (account, number, time) SELECT ${ada.id}, 'n' || k, k FROM k`);
  const order = (name: string, n: string, args = {}): Promise<Outcome> => ada.ask(`${name}?n=${n.repeat(32)}`, args);
  await order('setDefTactic', 'd', { side: 'att', tac: 'storm' });
  // Three real notes are newer than the 2000 made up here, whose times run from 1 to 2000. The
  // newest 1000 stay: those three and the times 1004 to 2000.
  expect(count('numbered_calls WHERE account = ?', ada.id)).toBe(1000);
  await order('fetchWarReports', 'e');
  expect(count('numbered_calls WHERE number = ?', 'e'.repeat(32))).toBe(0);
});

test('a newcomer who gives up and presses again is let in, and nobody else', async () => {
  const join = (number: string, pass = 'stronghold'): Promise<Record<string, unknown>> =>
    game.ask(`passwordSignIn?n=${number.repeat(32)}`, { mode: 'register', name: 'Impatient', pass, age: 1 });
  const lord = { token: expect.any(String), name: 'Impatient' };
  // Both have come out of the tunnel at once.
  expect(await Promise.all([join('a'), join('b')])).toEqual([lord, lord]);
  expect(await join('c')).toEqual(lord);
  // The number is an old one, but the password differs, so it is a new attempt at a name that
  // exists.
  expect(await join('a', 'another one')).toEqual({ err: 'taken' });
  game.db.exec("UPDATE accounts SET made = made - 3600000 WHERE name = 'Impatient'");
  // An hour after the account was made, even the right password no longer turns a registration
  // into a sign-in.
  expect(await join('d')).toEqual({ err: 'taken' });
});

test('a wrong password is one guess, however often a page asks that is never answered', async () => {
  const { name, token } = await lords.add('Mistyped');
  const signIn = (number: string, pass: string): Promise<Record<string, unknown>> =>
    game.ask(`passwordSignIn?n=${number.repeat(32)}`, { mode: 'login', name, pass });
  // All tries carry one number: the first refusal is remembered and the rest are answered from it.
  // If each were a guess, twice the limit would be used up before the right password comes.
  for (let tries = 0; tries < 2 * GUESSES.most; tries++)
    expect(await signIn('e', 'strongholt')).toEqual({ err: 'wrong' });
  expect(await signIn('f', 'stronghold')).toMatchObject({ name });

  // Whoever leaves the game and doesn't hear it asks again without a sign-in.
  const leave = (): Promise<Record<string, unknown>> => game.ask(`deleteAccount?n=${'7'.repeat(32)}`, { name }, token);
  // The first call deletes the account and its notes with it, so its answer is remembered under
  // the number for strangers, where the second call finds it.
  expect([await leave(), await leave()]).toEqual([{}, {}]);
});

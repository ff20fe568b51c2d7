/*
 * Plays lords against a real game server and checks that a shield, a scout or a raiding party
 * arrives despite a failure halfway. One game, one clock and one foe serve all the tests, while
 * each case enters a paying lord of its own. The first test restarts the server once the order
 * stands in `events`; the second makes deletes from `ally_dues` fail for a while, without a
 * restart.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { WarState } from '../../src/net/records/war';
import { type Lord, Lords } from '../../tests/wire/lords';
import { RealGame, useSockets } from '../../tests/wire/realgame';

/** What a lord has paid for comes, whatever happens to the server. */

useSockets();
const game = new RealGame();
let lords: Lords;
let clock: NodeJS.Timeout;
let foe: Lord;

/** A Monday morning: there are no shields in the evening's Raid Hour. */
const START = Date.UTC(2026, 10, 2, 6);
const FRAME = 25;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  // Only Date is faked, so this interval runs in real time and moves the date on by 25 ms every 25
  // ms.
  clock = setInterval(() => vi.setSystemTime(Date.now() + FRAME), FRAME);
  await game.open();
  lords = new Lords(game);
  foe = await lords.enter('Rivalin', 700);
});
afterAll(async () => {
  clearInterval(clock);
  vi.useRealTimers();
  lords.close();
  await game.close();
});

test.each([
  ['shield', 'requestShield', '_shield', () => ({ kind: 's2' }), ({ shield = 0 }: WarState) => shield > Date.now()],
  ['scout', 'sendScout', '_scoutPay', () => ({ to: foe.id }), ({ scouts = [] }: WarState) => scouts.length > 0],
  [
    'party',
    'sendRaid',
    '_march',
    ({ net }: Lord) => ({ to: foe.id, part: 'store', w: 0, ids: net.root.heroes.slice(0, 3).map(({ id }) => id) }),
    ({ marches }: WarState) => marches.some(({ n, state }) => n === 3 && state === 'out'),
  ],
])('a %s comes although the server stops before it has heard from the city', async (what, call, order, args, came) => {
  const lord = await lords.enter(`Payer_${what}`, 600);
  const { net } = lord;
  // Clears the shields of all lords, the foe too: one left over would pass for the bought one.
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const send = net.send.bind(net);
  // His answer gets lost on the way; his saves still tell it.
  net.send = (message) => (message['t'] === 'evr' ? undefined : send(message));
  // The outcome is read from the war state below, so a request broken by the restart must not
  // count as an unhandled rejection.
  lord.ask(call, args(lord)).catch(() => {});
  const ordered = game.db.prepare('SELECT 1 FROM events WHERE account = ? AND c = ?');
  // Stopping before the order is written would test another case.
  await vi.waitFor(() => expect(ordered.get(lord.id, order)).toBeTruthy(), 60_000);
  await game.restart();
  await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  await net.flush();
  await vi.waitFor(() => expect(came(lord.war())).toBe(true), 60_000);
  // Exactly one row: the restart must not order it a second time.
  expect(ordered.all(lord.id, order)).toHaveLength(1);
});

test('a shield and a party come although the store fails at first, and nobody waits for the next start', async () => {
  const lord = await lords.enter('Payer_twice', 620);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Aborts each delete from `ally_dues`, while other writes go through.
  game.db.exec("CREATE TRIGGER full BEFORE DELETE ON ally_dues BEGIN SELECT RAISE(ABORT, 'disk full'); END");
  const ids = lord.net.root.heroes.slice(0, 3).map(({ id }) => id);
  const sent = lord.ask('sendRaid', { to: foe.id, part: 'store', w: 0, ids });
  const bought = foe.ask('requestShield', { kind: 's2' });
  // Two logged errors at least, so the failure has shown more than once before the trigger goes.
  await vi.waitFor(() => expect(complaints.mock.calls.length).toBeGreaterThan(1), 60_000);
  game.db.exec('DROP TRIGGER full');
  // Both requests were still open and now succeed on the same running server.
  expect([await sent, await bought]).toEqual([{}, {}]);
  await vi.waitFor(() => expect(lord.war().marches).toMatchObject([{ n: 3, state: 'out' }]), 60_000);
  await vi.waitFor(() => expect(foe.war().shield).toBeGreaterThan(Date.now()), 60_000);
  complaints.mockRestore();
});

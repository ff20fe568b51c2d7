/*
 * Checks when a hill may be declared on, whom the battle is called against, and how later claims
 * shift once the hill changes hands. The first tests run declare, and the table of delays runs
 * putOff, on hand-made desks with just the parts these calls reach. The last test puts real
 * battles in an in-memory database and takes one through payment and then putOff. Most tests fake
 * the clock and count hours from the start of Hill Day.
 */
import Libsql from 'libsql';
import { afterEach, expect, test, vi } from 'vitest';
import { hillDayWindow } from '../../../src/core/calendar';
import { HOUR_MS } from '../../../src/core/spans';
import { type Battle, openBattles } from './battles';
import { declare, putOff, takePaySoon } from './declarations';
import type { FieldDesk } from './fielddesk';

// Later tests read Date.now() to find Hill Day, so a faked clock mustn't outlive its test.
afterEach(() => void vi.useRealTimers());

/** A hill that was taken a moment ago, whose holder has it for so many hours, and one who wants it. */
function declareOn(
  hours: number,
  open: (battle: Pick<Battle, 'at' | 'b'>) => object = () => ({ id: 1 }),
  held = 168,
): string {
  // The hill is protected for 24 hours from now. As get answers null, declare ends after opening
  // the battle and never starts taking the pay.
  const desk = {
    members: { of: () => ({ ally: 1, role: 'leader' }), list: () => [{ id: 1 }] },
    hills: { get: () => ({ ally: 2, safe: Date.now() + 24 * HOUR_MS, until: Date.now() + held * HOUR_MS }) },
    battles: { lastCall: () => null, inState: () => [], open, setOrder() {}, get: () => null },
    play: {
      towns: { card: () => ({ realm: 8 }) },
      present: () => true,
      together: (work: () => unknown) => work(),
      order: () => 1,
    },
  };
  return declare(desk as unknown as FieldDesk, { id: 1, name: 'Ada' }, { hill: 0, hours });
}

// Columns are the hour of declaring, counted from the start of Hill Day, the hours of preparation,
// and the answer. In the second row -4 + 4.5 = 0.5 falls within Hill Day, so protection doesn't
// count; in the first, -30 + 4 = -26 doesn't.
test.each([
  ['long before Hill Day', -30, 4, 'safe'],
  ['when it would be fought on Hill Day', -4, 4.5, ''],
  ['in the hour itself', 0.5, 4, ''],
  ['right after it', 1.5, 4, 'safe'],
])('a hill that was just taken is protected but on Hill Day: %s', (_, from, hours, answer) => {
  const day = hillDayWindow(Date.now()).from;
  vi.useFakeTimers({ now: day + from * HOUR_MS });
  expect(declareOn(hours)).toBe(answer);
});

test('who wants a hill some seconds after another one wants it for the same moment, so that both know they will meet', () => {
  const open = vi.fn((_battle: { readonly at: number }) => ({ id: 1 }));
  for (const seconds of [5, 40]) {
    vi.useFakeTimers({ now: hillDayWindow(Date.now()).from - 4 * HOUR_MS + 1000 * seconds });
    expect(declareOn(4.5, open)).toBe('');
  }
  // The two starts are 35 seconds apart until hillBattleAt brings them to one moment.
  const [first, second] = open.mock.calls.map(([{ at }]) => at);
  expect(first).toBe(second);
});

test('whose week on a hill is up before a battle for it isn’t called to that, and its guards are foretold', () => {
  vi.useFakeTimers({ now: hillDayWindow(Date.now()).from - 4 * HOUR_MS });
  const open = vi.fn((_battle: Pick<Battle, 'b'>) => ({ id: 1 }));
  // The battle is 4.5 hours away: a hold of 4 hours has run out by then, which leaves 0 for
  // nobody, while one of 5 still stands.
  for (const held of [4, 5]) declareOn(4.5, open, held);
  expect(open.mock.calls.map(([{ b }]) => b)).toEqual([0, 2]);
});

const HOLDER = 2;
const DAY = hillDayWindow(Date.now()).from + 7 * 24 * HOUR_MS;

/** When a battle begins that was to be so many hours after another one for the same hill. */
function nextBattle(ended: number, safe: number, wait: number): number {
  vi.useFakeTimers({ now: DAY + ended * HOUR_MS });
  let at = Date.now() + wait * HOUR_MS;
  const battles = {
    inState: (state: string) => (state === 'open' ? [{ id: 7, kind: 'hill', hill: 1, a: 3, b: 0, at, state }] : []),
    // Writing the new time back lets the result show it; a battle that isn't postponed keeps its
    // first time.
    postpone: (_: number, to: number) => void (at = to),
    setFoe: vi.fn(),
  };
  const hills = { get: () => ({ ally: HOLDER, safe: Date.now() + safe * HOUR_MS, until: Number.POSITIVE_INFINITY }) };
  const desk = { battles, hills, say() {}, members: { alliance: () => null } };
  putOff(desk as unknown as FieldDesk, 1);
  expect(battles.setFoe).toHaveBeenCalledWith(7, HOLDER);
  return (at - DAY) / HOUR_MS;
}

// Columns are now, the end of protection and the wait, both counted from now, then the expected
// start. In the first row -72 + 3 = -69 is still protected, so it moves to -72 + 24 = -48. In the
// third, -71.9 is too soon after the last battle and becomes -71. In the last, -0.5 is moved to
// the start of Hill Day.
test.each([
  ['while it is protected', -72, 24, 3, -48],
  ['after its protection', -72, 24, 30, -42],
  ['at once, by others than had it before', -72, -1, 0.1, -71],
  ['at leisure', -72, -1, 2, -70],
  ['on Hill Day, though it is protected', -10, 24, 10, 0],
  ['on Hill Day, by others than had it before', 0.1, -1, 0, 1.1],
  ['just before Hill Day', -20, -1, 19.5, 0],
])('who holds a hill can prepare for the next who wants it %s', (_, ended, safe, wait, begins) => {
  expect(nextBattle(ended, safe, wait)).toBeCloseTo(begins, 5);
});

test('whoever has signed up to defend a hill does so against later ones, too, and its next holder with a tactic of his own', async () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (20)');
  const battles = openBattles(db);
  const wants = (a: number, state: 'open' | 'pay') =>
    battles.open({ kind: 'hill', hill: 1, a, b: HOLDER, at: Date.now() + HOUR_MS, state, by: 'Ada', payer: 1 }).id;
  const known = wants(3, 'open');
  battles.sign(known, 20, HOLDER, [7, 8, 9]);
  battles.setTactic(known, 'b', 'wall');
  const late = wants(4, 'pay');
  const play = {
    insist: (_: string, work: () => Promise<void>) => work(),
    // A number means that the city has paid; any other answer would drop the battle.
    sureOf: async () => 5,
    together: (work: () => void) => work(),
  };
  const members = { alliance: () => ({ tag: 'OWL', name: 'Owls' }), list: () => [] };
  const hills = { get: () => ({ ally: 5, safe: 0, until: Number.POSITIVE_INFINITY }) };
  const desk = { battles, play, members, hills, say() {}, changed() {} } as unknown as FieldDesk;
  takePaySoon(desk, battles.get(late) as Battle);
  // takePaySoon returns nothing to await, so the state is polled. Defenders are copied before it
  // turns open, so they can be read right after.
  await vi.waitFor(() => expect(battles.get(late)).toMatchObject({ state: 'open', tacB: 'wall' }));
  expect(battles.signed(late, HOLDER)).toEqual([{ account: 20, ally: HOLDER, heroes: [7, 8, 9] }]);
  // The hill now belongs to 5, so putOff replaces 2 as the foe and resets the tactic that came
  // from 2.
  putOff(desk, 1);
  expect(battles.get(late)).toMatchObject({ b: 5, tacB: 'charge' });
});

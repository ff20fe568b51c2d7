/*
 * Checks what lords and alliances receive and read once a battle is over, with plain objects in
 * place of the desk that payLord and finish work on. dayOf feeds a row of battles to payLord and
 * sums what comes out. lostTo and hillEnd let finish resolve a real fight of one against one, so
 * the hit points passed in decide who wins, and then read what the mocked functions were called
 * with.
 */
import { expect, test, vi } from 'vitest';
import type { FieldBattleInput, Fighter } from '../../../src/core/types/battle';
import type { PvpResult } from '../../../src/game/orders/args';
import { finish, payLord } from './aftermath';
import type { Battle } from './battles';
import type { PvpDesk } from './desk';
import { RULES } from './desk';
import type { FieldDesk } from './fielddesk';

/** What a lord has of several battles of one day: minutes of income, fame, honour, gems, and the honour that he reads of. */
function dayOf(battles: readonly boolean[], declared: boolean): number[] {
  // The order of these keys is that of the expected numbers below, since the sum is returned as
  // its values. `honour` is also what honourToday reads back, which is how a later battle learns
  // what an earlier one has paid.
  const sum = { mins: 0, fame: 0, honour: 0, gems: 0, told: 0 };
  const gemsFor = new Set<string>();
  const desk = {
    play: {
      towns: { card: () => ({ realm: 1 }) },
      order(_id: number, _w: number, _name: string, { result }: { result: PvpResult }) {
        sum.mins += result.mins;
        sum.fame += result.fame;
        sum.told += result.honor ?? 0;
      },
    },
    lords: { honourToday: () => sum.honour, honour: (_id: number, _kind: string, n: number) => void (sum.honour += n) },
    gems: {
      // A key seen before leaves the set as large as it was, so its gems count once: declared
      // battles share a key for the day, others have one per battle.
      earn: (_id: number, _kind: string, n: number, key: string) => gemsFor.add(key) && (sum.gems = gemsFor.size * n),
    },
    race: { score() {} },
  };
  for (const [battle, won] of battles.entries()) {
    const prize = won ? { mins: 60, fame: 20 } : { mins: 20, fame: 5 };
    // With `until` 0 payLord never reaches for `wounds`, which this desk lacks.
    const result: PvpResult = { k: 'field', won, foe: 'Ada', hurt: [], until: 0, win: [], ttl: [], ...prize };
    payLord(desk as unknown as PvpDesk, 1, { battle, result, declared });
  }
  return Object.values(sum);
}

// In the second row the defeat pays 20 minutes and 10 honour, the victory adds 60 − 20 = 40 and 40
// − 10 = 30, and the last defeat adds nothing. That makes 60 and 40, as much as the victory alone.
test.each([
  ['two victories in declared wars', true, [true, true], [60, 20, 40, 10, 40]],
  ['a defeat before a victory', true, [false, true, false], [60, 20, 40, 10, 40]],
  ['defeats', true, [false, false], [20, 5, 10, 0, 10]],
  ['battles that are set for all', false, [true, true], [120, 40, 80, 20, 80]],
])('friends can’t live on wars between them, of which the day’s best one pays: %s', (_, declared, battles, prize) => {
  expect(dayOf(battles, declared)).toEqual(prize);
});

/** A lord has lost a battle against an alliance, or the server's army for 0: what is said of it, and what he is brought. */
function lostTo(foe: number) {
  const fighter = (name: string, hp: number): Fighter => ({ name, cls: 'warrior', level: 1, hp, atk: hp, cd: 1 });
  const input: FieldBattleInput = {
    ...RULES,
    seed: 1,
    a: { f: [fighter('Alp', 1)], tac: 'charge', name: 'Wolves' },
    b: { f: [fighter('Zeynep', 1000)], tac: 'charge', name: foe ? 'Elm' : '#ai' },
  };
  const [say, bringHome] = [vi.fn(), vi.fn()];
  const quiet = (): void => {};
  const desk = {
    play: { together: (work: () => void) => work(), accounts: { byId: () => ({}) } },
    battles: { setState: quiet },
    feuds: { fieldWon: () => 3100 },
    members: { list: () => [], of: () => null },
    changed: quiet,
    say,
    bringHome,
  };
  // Ada on side 0 has the one share, so no lord is found for the victorious Zeynep and her owner
  // falls back to the name of her side.
  const own = JSON.stringify({ 1: { s: 0, i: [0], n: 'Ada' } });
  const battle = { id: 1, kind: 'week', hill: -1, a: 1, b: foe, input: JSON.stringify(input), own };
  finish(desk as unknown as FieldDesk, battle as Battle);
  return { say, result: bringHome.mock.calls[0]?.[1].result };
}

test('the best of an army that no lord leads is named as one of that army', () => {
  expect(lostTo(0).say).toHaveBeenCalledWith(1, 'pvp.sys.mvp', { name: 'Zeynep', owner: '#ai', n: 1, hl: -1 });
});

test('whoever has fought reads the points that the battle has really brought in the Blood Feud', () => {
  // For foe 0 the winner's id is 0, so finish doesn't ask fieldWon and the result has no `feud`,
  // although the stub would answer 3100.
  expect([lostTo(2).result.feud, lostTo(0).result.feud]).toEqual([3100, undefined]);
});

/**
 * Alliance 1 has fought for the hill of alliance 2: whether that one holds it anew, and what a lord is brought who has fought on side
 * `s`, is in that alliance by now and has won so much honour in declared battles of that day.
 */
function hillEnd(attackers: number, defenders: number, alliance: object | null = {}, honour = 0, s = 1, member = 2) {
  const army = (hp: number) => ({
    f: [{ name: 'Alp', cls: 'warrior', level: 1, hp, atk: hp, cd: 1 }],
    tac: 'charge',
    name: 'Elm',
  });
  const [bringHome, renew, say, quiet] = [vi.fn(), vi.fn(), vi.fn(), (): void => {}];
  const desk = {
    play: { together: (work: () => void) => work(), accounts: { byId: () => ({}) }, playing: () => [] },
    battles: { setState: quiet, inState: () => [] },
    feuds: { fieldWon: () => 0 },
    changed: quiet,
    say,
    members: { alliance: () => alliance, list: () => [], of: () => ({ ally: member }) },
    hills: { take: quiet, renew, get: () => ({}) },
    lords: { honourToday: () => honour },
    bringHome,
  };
  const input = JSON.stringify({ ...RULES, seed: 1, a: army(attackers), b: army(defenders) });
  const battle = { id: 1, kind: 'hill', hill: 1, a: 1, b: 2, at: 0, input, own: `{"1":{"s":${s},"i":[0],"n":"Ada"}}` };
  finish(desk as unknown as FieldDesk, battle as Battle);
  // What his allies hear who had nobody there.
  const [, , { hl: told }] = say.mock.calls.find(([, key]) => key === 'pvp.sys.lost') ?? [0, 0, {}];
  const kept = say.mock.calls.some(([, key]) => key === 'pvp.sys.hillKept');
  // The lord stands on side 1 by default, hence alliance 2; a side without lords is never marked
  // as unpaid.
  const unpaid = say.mock.calls.some(([ally, , args]) => ally === 2 && args.unpaid);
  return { renewed: renew.mock.calls.length > 0, kept, told, unpaid, result: bringHome.mock.calls[0]?.[1].result };
}

// Honour 10 stands for a defeat paid earlier that day, 40 for a victory. Defenders of 1000 beat
// the attackers' 500 and those of 1 lose, so the last two rows repeat what was already paid, while
// a victory after a defeat still brings the difference.
test.each([
  ['the first victory of a day', 1000, 0, false],
  ['a victory after a defeat', 1000, 10, false],
  ['a second victory', 1000, 40, true],
  ['a second defeat', 1, 10, true],
])('the alliance reads of a prize only where somebody was paid: %s', (_, defenders, honour, unpaid) => {
  expect(hillEnd(500, defenders, {}, honour).unpaid).toBe(unpaid);
});

test('whoever loses to an alliance that has broken up meanwhile isn’t told that his hill is gone', () => {
  // Not on Hill Day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 10, 2) });
  expect(hillEnd(1000, 1)).toMatchObject({
    told: 1,
    result: { k: 'hill', won: false, lost: true, regain: expect.any(Number) },
  });
  // finish turns this into a plain battle with hill −1, and a negative hill is left out of the
  // result.
  const { result, told } = hillEnd(1000, 1, null);
  expect({ told, ...result }).toMatchObject({ told: -1, k: 'field', won: false });
  // Nor that others go on to it.
  expect(result).not.toHaveProperty('hl');
  vi.useRealTimers();
});

test('whoever has defended his hill holds it for a week from then on, and reads so', () => {
  expect(hillEnd(600, 1000)).toMatchObject({ renewed: true, kept: true, result: { won: true, tier: 'hold' } });
  // The attackers win both times. With null nobody takes the hill, yet its defence was lost, so
  // the week isn't renewed.
  for (const alliance of [{}, null])
    expect(hillEnd(1000, 600, alliance)).toMatchObject({ renewed: false, kept: false });
});

test('a hill is won, held or lost only for those who are still in the alliance', () => {
  const told = (s: 0 | 1, member: number, defenders = 1) => {
    const { k, tier, hl } = hillEnd(600, defenders, {}, 0, s, member).result;
    return [k, tier, hl];
  };
  expect([told(0, 1), told(1, 2), told(1, 2, 1000)]).toEqual([
    ['hill', 'take', 1],
    ['hill', undefined, 1],
    ['hill', 'hold', 1],
  ]);
  // Alliance 3 took no part, so the lord counts as gone from the side he fought for, whoever won.
  const like = ['field', undefined, undefined];
  expect([told(0, 3), told(1, 3), told(1, 3, 1000)]).toEqual([like, like, like]);
});

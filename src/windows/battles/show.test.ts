/*
 * Runs real battles through `resolveField` with a fixed seed and checks what each lord is told of
 * them, in the 3D show and in the line of the result. The armies are made so lopsided, or so
 * alike, that the expected winner or ratio follows from the input. Most checks take one outcome
 * and look at it from side 0 and side 1, which must agree on the facts and differ only in the
 * point of view.
 */
import { expect, test } from 'vitest';
import { hillDayWindow } from '../../core/calendar';
import { HOUR_MS } from '../../core/spans';
import type { FieldFighter } from '../../core/types/battle';
import { resolveField } from '../../game/battles/resolve';
import { resultHtml } from './result';
import { type FightRecord, fightShow } from './show';

const HILL_DAY = hillDayWindow(0).from;

/**
 * Fighters differ only in name, so numbers and `atk` alone decide which army is stronger. Without
 * `ko` the spread adds no key at all.
 */
const army = (n: number, atk: number, ko?: 1): FieldFighter[] =>
  Array.from({ length: n }, (_, i) => ({
    name: `Hero ${i}`,
    cls: 'warrior',
    level: 20,
    hp: 900,
    atk,
    cd: 1,
    ...(ko && { ko }),
  }));

test('both lords are told the same battle, and whoever sits in a Colossus that stands has not fallen', () => {
  const input = {
    v: 4,
    seed: 5,
    a: { f: army(5, 200, 1), tac: 'charge', name: 'Ada', tag: 'RED' },
    b: { f: army(5, 20), tac: 'wall', name: 'Bora' },
  };
  const record: FightRecord = { input, own: {}, state: 'done', at: 0, ms: 1000, kind: 'hill', hill: 1 };
  const out = resolveField(input);
  const [winner, loser] = ([0, 1] as const).map((side) =>
    fightShow(record, out, side, { t0: 0, speed: 3, live: false }),
  );
  expect([winner?.won, loser?.won]).toEqual([true, false]);
  // Names and sums put the viewer's own army first, so the loser's pairs are the winner's turned
  // round: 0 and 5 fallen become 5 and 0.
  expect(winner?.epic).toMatchObject({ names: ['[RED] Ada', 'Bora'], sum: { fell: [0, 5], heroes: [5, 5] } });
  expect(loser?.epic).toMatchObject({ names: ['Bora', '[RED] Ada'], sum: { fell: [5, 0], heroes: [5, 5] } });
  expect(loser?.ours[0]).toEqual(input.b.f[0]);
});

test.each([
  ['soon after it', 1, 0, [], true],
  ['when it can be taken back already', 25, 0, [], false],
  ['on Hill Day, when nothing protects it', 1, HILL_DAY, [], false],
  ['by whoever had heroes there: he reads it with his prize', 1, 0, [0], false],
])('the end of a battle for a lost hill says when it can be taken back, seen %s', (_, hours, at, own, says) => {
  const input = {
    v: 4,
    seed: 5,
    a: { f: army(5, 200), tac: 'charge', name: 'Ada' },
    b: { f: army(5, 20), tac: 'wall', name: 'Bora' },
  };
  const record: FightRecord = { input, own: {}, state: 'done', at, ms: 1000, kind: 'hill', hill: 1 };
  const out = resolveField(input);
  const now = at + hours * HOUR_MS;
  // Seen from side 1, which held the hill and lost it. One entry in `own` is enough to drop the
  // line about taking it back, whatever the time.
  const html = resultHtml(record, out, 1, [input.a.f, input.b.f], out.hp, () => '', new Set(own), now);
  expect(html).toContain('is lost');
  expect(/Protected until \w+day \d\d:\d\d: then we can take it back/.test(html)).toBe(says);
});

test('both lords read why the battle went as it did: strength, tactics and luck', () => {
  const input = {
    v: 4,
    seed: 5,
    a: { f: army(5, 100), tac: 'charge', name: 'Ada' },
    b: { f: army(4, 100), tac: 'wall', name: 'Bora' },
  };
  const record: FightRecord = { input, own: {}, state: 'done', at: 0, ms: 1000, kind: 'war', hill: -1 };
  const out = resolveField(input);
  const [ada, bora] = ([0, 1] as const).map((side) =>
    resultHtml(record, out, side, [input.a.f, input.b.f], out.hp, () => ''),
  );
  // The fighters are equal, so power goes by heads: 4 to 5 is 80%, and 5 to 4 is 125% for the
  // other lord.
  expect(ada).toMatch(/had 80% of our power\. Their tactic beat ours\. Luck was with (us|them)/);
  expect(bora).toMatch(/had 125% of our power\. Our tactic beat theirs\. Luck was with (us|them)/);
  // Whoever has lost nobody can send them all into the next battle.
  const whole = [0, 1].map((i) => {
    // Only the first hero of side 0 is down. Owning place 0 therefore denies the line, and owning
    // place 1 earns it, though a comrade fell.
    const hp: typeof out.hp = [[0, 90, 90, 90, 90], out.hp[1]];
    return /None of your heroes has fallen/.test(
      resultHtml(record, { ...out, hp }, 0, [input.a.f, input.b.f], hp, () => '', new Set([i])),
    );
  });
  expect(whole).toEqual([false, true]);
  const luck = (html = ''): string =>
    html.replace(/.*Luck was with (us|them): \w+ blows (\S+), \w+ (\S+)\..*/, '$1 $2 $3');
  // Both lords get the same two percentages, because the result takes the larger of the luck and
  // its inverse: 1.25 and 0.8 both give 1.25. Only the word for whose luck it was may differ, as
  // the next check demands.
  expect(luck(ada).replace('us', 'them')).toBe(luck(bora).replace('us', 'them'));
  expect(luck(ada)).not.toBe(luck(bora));
});

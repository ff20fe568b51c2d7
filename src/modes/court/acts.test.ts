/*
 * Checks what `stepBack` answers in each phase, for a trial and for a siege, and that a finished
 * siege leaves no open question behind.
 */
import { expect, test } from 'vitest';
import { stepBack } from './acts';
import { type BattlePhase, CourtBattle } from './battle';

/**
 * Made without running the constructor: methods come from the prototype, and just the fields that
 * these tests need are filled in.
 */
const battleIn = (phase: BattlePhase, trial: boolean): CourtBattle =>
  Object.assign(Object.create(CourtBattle.prototype), {
    phase,
    cfg: { trial },
    quits: false,
    flagMode: false,
    queue: [],
  });

test('back leads out of a trial that hasn’t begun, and never out of a siege before its result', () => {
  const stays = (trial: boolean): boolean[] =>
    (['scout', 'plan', 'fight', 'open', 'result'] as const).map((phase) => stepBack(battleIn(phase, trial)));
  expect([stays(true), stays(false)]).toEqual([
    [false, false, true, true, false],
    [true, true, true, true, false],
  ]);
});

// The first step raises `quits`. Entering the result has to lower it, or the second step would be
// spent on closing the question and answer true.
test('a question that the end of the siege has answered takes no step back', () => {
  const battle = battleIn('fight', false);
  expect([stepBack(battle), battle.quits]).toEqual([true, true]);
  battle.enterPhase('result');
  expect(stepBack(battle)).toBe(false);
});

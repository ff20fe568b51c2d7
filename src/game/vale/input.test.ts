/*
 * Tests that inputs survive being normalised, encoded, packed, sent through JSON and replayed, and
 * that forged numbers or malformed lists are handled. The random inputs come from a seeded
 * generator, so each run of the tests sees the same ones.
 */
import { expect, test } from 'vitest';
import { mulberry32 } from '../../core/rand';
import { decodeInput, encodeInput, neutralInput, normaliseInput, packedSteps, packInputs, replayPacked } from './input';
import type { TitanStepInput } from './types';

/** What careless or hostile hands could ask for. */
function wildInput(rand: () => number): TitanStepInput {
  const any = (lo: number, hi: number) => lo + rand() * (hi - lo);
  // Goes past both ends on purpose: `choice(3)` yields -2 to 4, while 0 to 3 are valid.
  const choice = (hi: number) => Math.floor(any(-2, hi + 2));
  return {
    mx: any(-1.5, 1.5),
    mz: any(-1.5, 1.5),
    atk: rand() < 0.5,
    tgt: choice(500),
    sk: choice(3),
    aim: rand() < 0.5,
    ax: any(-900, 900),
    az: any(-900, 900),
    dodge: rand() < 0.5,
    pot: rand() < 0.5,
    ctl: choice(3),
    cmd: choice(2),
    auto: rand() < 0.5,
  };
}

test('a recording gives back exactly what was stepped with', () => {
  const rand = mulberry32(5);
  const inputs = Array.from({ length: 500 }, () => normaliseInput(wildInput(rand)));
  const numbers: number[] = [];
  for (const input of inputs) {
    // The same hands twice, as most steps are.
    encodeInput(input, numbers);
    encodeInput(input, numbers);
    expect(Math.hypot(input.mx, input.mz)).toBeLessThanOrEqual(1);
  }
  const packed = JSON.parse(JSON.stringify(packInputs(numbers))) as number[];
  const replayed: TitanStepInput[] = [];
  // `push` returns the new length, which is above 0, so the replay is never told to stop.
  replayPacked(packed, (input) => replayed.push(input) > 0);
  expect(packedSteps(packed)).toBe(1000);
  // Each of the 500 pairs packs into at most one record of ten numbers.
  expect(packed.length).toBeLessThanOrEqual(5000);
  expect(replayed).toEqual(inputs.flatMap((input) => [input, input]));
});

test('numbers that no hands could make come out as what they could', () => {
  // Here 6400 / 64 is a move of 100, cut to 1; the choices are out of bounds, and the aim bit
  // falls because no skill is left.
  const forged = decodeInput([6400, 0, -7, 9, 4, 3, 1e9, 0, 2], 0);
  expect(forged).toEqual({ ...neutralInput(), mx: 1 });
});

test.each([
  ['no list', { length: 10 }],
  ['a text', '1234567890'],
  ['a cut list', [1, 0, 0, 0]],
  ['texts', [1, 0, 0, -1, -1, -1, -1, 0, 0, 'length']],
  ['a fraction', [1, 0.5, 0, -1, -1, -1, -1, 0, 0, 0]],
  ['steps backwards', [5, 0, 0, -1, -1, -1, -1, 0, 0, 0, -4, 0, 0, -1, -1, -1, -1, 0, 0, 0]],
])('%s is no recording', (_, packed) => {
  expect(packedSteps(packed)).toBe(-1);
});

import type { KeepOptions, TitanHeroSpec, TitanStepInput } from './types';

/** What the lord does, one record a step, and how it is kept and sent as numbers. */

const MOVE_STEPS = 64;
const AIM_STEPS = 8;
/** Far beyond every level; an aim out there is no aim. */
const FARTHEST = 4096;
const NUMBERS = 9;
const BITS = { atk: 1, aim: 2, dodge: 4, pot: 8, auto: 16 } as const;

export const neutralInput = (): TitanStepInput => ({
  mx: 0,
  mz: 0,
  atk: false,
  tgt: -1,
  sk: -1,
  aim: false,
  ax: 0,
  az: 0,
  dodge: false,
  pot: false,
  ctl: -1,
  cmd: -1,
  auto: false,
});

const NEUTRAL = neutralInput();
export const clearInput = (out: TitanStepInput): TitanStepInput => Object.assign(out, NEUTRAL);

/** A whole number within bounds, or `none`; never -0. */
const choice = (value: number, highest: number, none = -1): number =>
  Number.isInteger(value) && value >= 0 && value <= highest ? value + 0 : none;

const steps = (value: number, per: number): number =>
  Number.isFinite(value) ? Math.trunc(value * per + 0) / per + 0 : 0;

/**
 * Brings what hands did to what a recording can hold: the step never sees anything else, so a run played again goes the
 * same way. An aim without a skill is dropped, since a mouse aims all the time.
 */
export function normaliseInput(raw: TitanStepInput): TitanStepInput {
  let { mx, mz } = raw;
  const length = Math.sqrt(mx * mx + mz * mz);
  if (length > 1) {
    mx /= length;
    mz /= length;
  }
  const sk = choice(raw.sk, 3);
  const aim = raw.aim && sk >= 0 && Math.abs(raw.ax) <= FARTHEST && Math.abs(raw.az) <= FARTHEST;
  return {
    mx: steps(mx, MOVE_STEPS),
    mz: steps(mz, MOVE_STEPS),
    atk: raw.atk,
    tgt: choice(raw.tgt, 0x7fffffff),
    sk,
    aim,
    ax: aim ? steps(raw.ax, AIM_STEPS) : 0,
    az: aim ? steps(raw.az, AIM_STEPS) : 0,
    dodge: raw.dodge,
    pot: raw.pot,
    ctl: choice(raw.ctl, 3),
    cmd: choice(raw.cmd, 2),
    auto: raw.auto,
  };
}

/** Adds the nine numbers of one step. */
export function encodeInput(input: TitanStepInput, out: number[]): void {
  let bits = 0;
  for (const [name, bit] of Object.entries(BITS) as [keyof typeof BITS, number][]) if (input[name]) bits |= bit;
  const { mx, mz, tgt, sk, ctl, cmd, ax, az } = input;
  out.push(mx * MOVE_STEPS, mz * MOVE_STEPS, tgt, sk, ctl, cmd, ax * AIM_STEPS, az * AIM_STEPS, bits);
}

/** Reads nine numbers back. What nobody's hands could have done comes out as what they could. */
export function decodeInput(numbers: readonly number[], at: number): TitanStepInput {
  const read = (i: number) => numbers[at + i] ?? 0;
  const bits = read(8);
  return normaliseInput({
    mx: read(0) / MOVE_STEPS,
    mz: read(1) / MOVE_STEPS,
    tgt: read(2),
    sk: read(3),
    ctl: read(4),
    cmd: read(5),
    ax: read(6) / AIM_STEPS,
    az: read(7) / AIM_STEPS,
    atk: (bits & BITS.atk) !== 0,
    aim: (bits & BITS.aim) !== 0,
    dodge: (bits & BITS.dodge) !== 0,
    pot: (bits & BITS.pot) !== 0,
    auto: (bits & BITS.auto) !== 0,
  });
}

/** Equal steps in a row become one: how many, then their nine numbers. */
export function packInputs(numbers: readonly number[]): number[] {
  const packed: number[] = [];
  for (let at = 0; at < numbers.length; at += NUMBERS) {
    const last = packed.length - NUMBERS;
    let same = last > 0;
    for (let i = 0; same && i < NUMBERS; i++) same = numbers[at + i] === packed[last + i];
    if (same) packed[last - 1] = (packed[last - 1] ?? 0) + 1;
    else packed.push(1, ...numbers.slice(at, at + NUMBERS));
  }
  return packed;
}

/** How many steps a packed list holds, counted without unpacking it; -1 when it isn't one. */
export function packedSteps(packed: unknown): number {
  if (!Array.isArray(packed) || packed.length % (NUMBERS + 1) !== 0) return -1;
  let count = 0;
  for (let i = 0; i < packed.length; i++) {
    const value: unknown = packed[i];
    if (!Number.isSafeInteger(value)) return -1;
    if (i % (NUMBERS + 1) !== 0) continue;
    if ((value as number) < 1) return -1;
    count += value as number;
  }
  return count;
}

/** Calls back for every step of a packed list until it is told to stop. */
export function replayPacked(packed: readonly number[], step: (input: TitanStepInput) => boolean): void {
  for (let at = 0; at < packed.length; at += NUMBERS + 1) {
    const input = decodeInput(packed, at + 1);
    for (let n = packed[at] ?? 0; n > 0; n--) if (!step(input)) return;
  }
}

/** Keeps everything that is needed to play one attempt again. */
export class TitanRecorder {
  readonly inp: number[] = [];
  readonly party: readonly TitanHeroSpec[];
  readonly opt: KeepOptions;

  constructor(
    readonly seed: number,
    readonly diff: number,
    party: readonly TitanHeroSpec[],
    options: KeepOptions = {},
  ) {
    this.party = structuredClone(party);
    this.opt = structuredClone(options);
  }

  push(input: TitanStepInput): void {
    encodeInput(input, this.inp);
  }

  get ticks(): number {
    return this.inp.length / NUMBERS;
  }

  rec() {
    const { seed, diff, party, inp, opt } = this;
    return { v: 2, seed, diff, party, inp: [...inp], ...opt };
  }

  rle(): number[] {
    return packInputs(this.inp);
  }
}

import { DELVE } from '../../core/tables/keep';
import { replayPacked } from './input';
import { newRun } from './newrun';
import { runStep } from './step';
import type { GuardSetup, RunSetup, TitanHeroSpec } from './types';

/** The Hidden Passage below a Sky Keep: how an attempt begins, and how it went by its recording alone. */

/** Steps of an attempt that takes all its time, and a few for the way out. */
export const PASSAGE_STEPS = DELVE.t * 30 + 150;

/** Where nobody is posted, wardens stand who are the party's own shadows. */
function wardensOf(party: readonly TitanHeroSpec[]): GuardSetup[] {
  return party.map((spec) => ({
    spec: { ...spec, hp: spec.hp * DELVE.npc, atk: spec.atk * DELVE.npc },
    u: false,
    hpf: 1,
  }));
}

export function passageRun(
  seed: number,
  party: readonly TitanHeroSpec[],
  posted: readonly GuardSetup[] = [],
  hpf: readonly number[] = party.map(() => 1),
): Required<RunSetup> {
  const guards = posted.length > 0 ? posted.slice(0, DELVE.cap) : wardensOf(party);
  return { seed: seed >>> 0, party, diff: DELVE.diff, map: 'passage', guards, kr: { t: DELVE.t }, hpf };
}

export interface PassageVerdict {
  readonly win: boolean;
  /** Health left of each hero of the party; 0 for the fallen. */
  readonly hp: readonly number[];
  readonly why: 'win' | 'wipe' | 'time' | 'left';
  /** Guards that fell. */
  readonly down: number;
  /** Share of health that each guard has left; those whom nobody met keep what they brought. */
  readonly guards: readonly number[];
}

/** Plays a recording again. It is believed in nothing but what the lord's hands did. */
export function judgePassage(setup: RunSetup, packed: readonly number[]): PassageVerdict {
  const run = newRun(setup);
  let wiped = false;
  replayPacked(packed, (input) => {
    runStep(run, input);
    wiped ||= run.ev.some((event) => event.k === 'lose' && event.why === 'wipe');
    return run.done === 0;
  });
  const lost = wiped ? 'wipe' : 'time';
  return {
    win: run.done === 1,
    hp: run.units.slice(0, 4).map(({ hp, hero }) => (hero?.down ? 0 : hp)),
    why: run.done === 1 ? 'win' : run.done === 3 ? lost : 'left',
    down: run.gs.filter(({ dead }) => dead === 1).length,
    guards: run.gs.map(({ id, dead, hpf }) => {
      const unit = run.units.find((one) => one.id === id);
      return dead === 1 ? 0 : unit ? unit.hp / unit.maxHp : hpf;
    }),
  };
}

/*
 * Picks the start and pulse effects of a combo by its kind, so callers need not know the separate
 * shows. A kind without an entry draws nothing and raises no error, which is why both tables are
 * partial.
 */
import type { Combo } from '../../core/tables/skills';
import type { ComboPulse, ComboStart } from './combo';
import { markPulse, markStart } from './combomark';
import { pullPulse, pullStart } from './combopull';
import { wallPulse, wallStart } from './combowall';
import { zapPulse, zapStart } from './combozap';

/** The show of each kind of combo. Healing has none here. */

const STARTS: Partial<Record<Combo['kind'], ComboStart>> = {
  zap: zapStart,
  wall: wallStart,
  pull: pullStart,
  mark: markStart,
};
/**
 * A kind that draws in both phases needs an entry here as well as in STARTS; neither table falls
 * back on the other.
 */
const PULSES: Partial<Record<Combo['kind'], ComboPulse>> = {
  zap: zapPulse,
  wall: wallPulse,
  pull: pullPulse,
  mark: markPulse,
};

export const comboStartFx: ComboStart = (ctx, run) => STARTS[run.c.kind]?.(ctx, run);
export const comboPulseFx: ComboPulse = (ctx, run, pulse, struck) => PULSES[run.c.kind]?.(ctx, run, pulse, struck);

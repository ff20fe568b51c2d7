import { playCue } from '../../art/sound/mixer';
import { KEEP_POLL_ACTIVE, KEEP_POLL_IDLE } from './keeplabels';

/** The alliance's line tells of it at once, an open panel when it next asks: the later of the two makes no sound. */
const SAME_MS = { keepHorn: KEEP_POLL_IDLE + KEEP_POLL_ACTIVE, keepGate: 2 * KEEP_POLL_ACTIVE } as const;

const heardAt = new Map<string, number>();

export function warHorn(cue: keyof typeof SAME_MS): void {
  const now = performance.now();
  if (now - (heardAt.get(cue) ?? Number.NEGATIVE_INFINITY) < SAME_MS[cue]) return;
  heardAt.set(cue, now);
  playCue(cue);
}

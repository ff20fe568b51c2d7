import type { CueName } from '../../art/sound/cues';
import { unitById } from '../../game/vale/state';
import type { RunEvent, TitanState } from '../../game/vale/types';

/** What the steps of a frame sound like: each cue once, however often it was called for. */

const HORN_S = 2;
/** Smaller shares of health come back silently. */
const HEARD_HEAL = 0.12;

const isParty = (id: number): boolean => id >= 1 && id <= 4;

function hitCue({ src, how }: { src: number; how: string }): CueName | undefined {
  if (!isParty(src)) return undefined;
  return how === 'melee' ? 'melee' : how === 'bolt' ? 'zap' : undefined;
}

const PLAIN: { readonly [K in RunEvent['k']]?: readonly CueName[] } = {
  boom: ['explode'],
  down: ['death'],
  engage: ['boss', 'roar'],
  cp: ['level'],
  bossdead: ['win'],
  wipe: ['lose'],
  lose: ['lose'],
  win: ['win'],
};

function cueOf(run: TitanState, event: RunEvent): CueName | undefined {
  switch (event.k) {
    case 'hit':
      return hitCue(event);
    case 'shot':
      return isParty(event.src) ? 'shoot' : undefined;
    case 'skill':
      return isParty(event.src) ? 'skill' : undefined;
    case 'heal': {
      const hero = isParty(event.dst) ? unitById(run, event.dst) : undefined;
      return hero && event.amt >= HEARD_HEAL * hero.maxHp ? 'heal' : undefined;
    }
  }
  return undefined;
}

/** Adds the cues of these events; gives how long the titans' horn stays silent. */
export function eventCues(run: TitanState, events: readonly RunEvent[], hornT: number, out: Set<CueName>): number {
  for (const event of events) {
    const one = cueOf(run, event);
    if (one) out.add(one);
    for (const cue of PLAIN[event.k] ?? []) out.add(cue);
    if (event.k !== 'cast' || hornT > 0 || unitById(run, event.id)?.kind !== 'boss') continue;
    out.add('horn');
    hornT = HORN_S;
  }
  return hornT;
}

import type { CueName } from '../../art/sound/cues';
import type { DungeonView, Spot } from './types';

/** Sounds of a fight: the same one never crowds itself. */

const QUEUE_GAP = 0.15;

export function snd(view: DungeonView, cue: CueName, gap = 0.12, at?: Spot): void {
  if (view.time - (view.sfxAt.get(cue) ?? Number.NEGATIVE_INFINITY) < gap) return;
  view.sfxAt.set(cue, view.time);
  view.host.sfx(cue, at && { x: at.x, z: at.z });
}

/** Plays what was put off until now. */
export function playQueue(view: DungeonView): void {
  const { sndQ, time } = view;
  for (let i = sndQ.length - 1; i >= 0; i--) {
    const due = sndQ[i];
    if (!due || due.at > time) continue;
    sndQ.splice(i, 1);
    snd(view, due.cue, QUEUE_GAP, due);
  }
}

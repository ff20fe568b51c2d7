import type { CueName } from '../../art/sound/cues';
import type { CourtFx, CourtState } from '../../game/court/siege/types';

/** What is heard of a siege. */

type Heard = readonly [cue: CueName, gap: number];

const TRAP_CUES: Readonly<Partial<Record<string, CueName>>> = {
  tar: 'mechFlame',
  net: 'whoosh',
  lurk: 'slam',
  bomb: 'mechBoom',
};
const SHOTS: Readonly<Partial<Record<string, CueName>>> = { flame: 'explode', frost: 'zap' };
const PLAIN: Readonly<Partial<Record<CourtFx['k'], Heard>>> = {
  shell: ['shoot', 0.3],
  boom: ['explode', 0.2],
  fuse: ['mechSteam', 0.3],
  heal: ['heal', 0.4],
  pulse: ['zap', 0.4],
  die: ['death', 0.2],
  ambush: ['roar', 0.3],
  ult: ['skill', 0.15],
  spawn: ['summon', 0.5],
  out: ['warp', 0.3],
  ram: ['keepGate', 0.3],
  fall: ['hit', 0.15],
};

/** The cue of what a step has shown, and the seconds before it may be heard again. */
export function cueOf({ b, u }: CourtState, fx: CourtFx): Heard | undefined {
  switch (fx.k) {
    case 'shot':
      return [SHOTS[fx.tw] ?? 'shoot', 0.14];
    case 'trap':
      return [TRAP_CUES[b[fx.b]?.k ?? ''] ?? 'explode', 0.2];
    case 'hit':
      return [fx.on === 'b' ? 'melee' : 'hit', 0.12];
    case 'down':
      return [b[fx.b]?.k === 'hq' ? 'boss' : 'explode', 0.1];
    case 'fire':
      return [u[fx.u]?.spec.eng === 'cat' ? 'whoosh' : 'shoot', 0.2];
    case 'sec':
      return [fx.st === 4 ? 'slam' : 'thud', 0.2];
    case 'dock':
      return fx.on ? ['thud', 0.2] : undefined;
    default:
      return PLAIN[fx.k];
  }
}

/** Lets a cue through when it hasn't been heard for long enough: fifty swords are not fifty times as loud. */
export class SoundGate {
  private readonly last = new Map<CueName, number>();

  constructor(private readonly out: (cue: CueName) => void) {}

  play(cue: CueName, gap: number, now: number): void {
    if (now - (this.last.get(cue) ?? Number.NEGATIVE_INFINITY) < gap) return;
    this.last.set(cue, now);
    this.out(cue);
  }
}

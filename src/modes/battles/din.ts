import type { BattleShow } from './show';

/** Drums before the clash, the cry that opens it, and its noise. */

export class Din {
  drumIn = 1.2;
  beats = 0;
  clangIn = 0;
  coinIn = 0;
  coins = 0;

  /** Who joins late has missed the cry. */
  constructor(public cried = false) {}
}

const DRUMS = { intro: 0.62, march: 0.4 } as const;

export function epicSound(show: BattleShow, dt: number): void {
  const { phase } = show;
  const { troops } = show.crowds;
  if (!phase || phase === 'end' || !show.audible(show.ax, show.az)) return;
  if (phase !== 'clash') {
    if (!show.caps.drum || (show.din.drumIn -= dt) > 0) return;
    show.din.drumIn = DRUMS[phase];
    show.sfx(show.din.beats++ % 2 ? 'warDrumLo' : 'warDrum');
    return;
  }
  if (!show.caps.din) return;
  if (!show.din.cried) {
    show.din.cried = true;
    show.sfx('warCry');
  }
  if (!troops?.fights || (show.din.clangIn -= dt) > 0) return;
  show.din.clangIn = 0.3 + 0.45 * Math.random();
  show.sfx(Math.random() < 0.55 ? 'clang' : 'melee', troops.fightAt);
}

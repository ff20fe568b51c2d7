import { blackhorn, fenyra, horsehound } from './beasts';
import { caveTroll, mossOgre, ogreChief, stoneOgre } from './giants';
import type { Joint } from './make';
import { goblinCutthroat, goblinSpearman, kobold, renegadeDwarf } from './smallfolk';

/**
 * Bodies by the name of their file. They look along +z and stand on y = 0; a body is about 1.8 high, a unit is the
 * monster's radius. +x is its left. Colours brighter than #b0b0b0 shine on a boss, so coats stay darker than that.
 */

export const BODIES: Readonly<Record<string, () => Joint[]>> = {
  thounubel: goblinSpearman,
  toryluzul: goblinCutthroat,
  druonigar: kobold,
  druonox: renegadeDwarf,
  moridyk: caveTroll,
  druipip: stoneOgre,
  kiovydor: mossOgre,
  atkopek: horsehound,
  fenyra,
  fenumedor: ogreChief,
  peinira: blackhorn,
};

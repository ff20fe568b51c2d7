import { CUE_NAMES } from '../../src/art/sound/cues';
import { soundRandom } from '../../src/art/sound/made/dsp';
import { variantSeed } from '../../src/art/sound/made/registry';
import { renderCue } from '../../src/art/sound/render';
import { type Heard, hear } from './ear';

export const cues = (word: string): Heard[] =>
  CUE_NAMES.filter((name) => name.toLowerCase().includes(word)).map((name) =>
    hear(name, renderCue(name, soundRandom(variantSeed(name, 1, 0)))),
  );

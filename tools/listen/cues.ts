import { CUE_NAMES } from '../../src/audio/cues';
import { renderCue } from '../../src/audio/render';
import { soundRandom } from '../../src/vfx/sound/dsp';
import { variantSeed } from '../../src/vfx/sound/registry';
import { type Heard, hear } from './ear';

export const cues = (word: string): Heard[] =>
  CUE_NAMES.filter((name) => name.toLowerCase().includes(word)).map((name) =>
    hear(name, renderCue(name, soundRandom(variantSeed(name, 1, 0)))),
  );

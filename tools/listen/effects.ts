import { SOUND_IDS } from '../../src/vfx/sound/catalogue';
import { soundRandom } from '../../src/vfx/sound/dsp';
import { SOUNDS, variantSeed } from '../../src/vfx/sound/registry';
import { type Heard, hear } from './ear';

export const effects = (word: string): Heard[] =>
  SOUND_IDS.filter((id) => id.toLowerCase().includes(word)).flatMap((id) => {
    const recipe = SOUNDS[id];
    return recipe ? [hear(id, recipe.render(soundRandom(variantSeed(id, 1, 0))))] : [];
  });

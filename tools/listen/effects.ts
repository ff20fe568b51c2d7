import { SOUND_IDS } from '../../src/art/sound/made/catalogue';
import { soundRandom } from '../../src/art/sound/made/dsp';
import { SOUNDS, variantSeed } from '../../src/art/sound/made/registry';
import { type Heard, hear } from './ear';

export const effects = (word: string): Heard[] =>
  SOUND_IDS.filter((id) => id.toLowerCase().includes(word)).flatMap((id) => {
    const recipe = SOUNDS[id];
    return recipe ? [hear(id, recipe.render(soundRandom(variantSeed(id, 1, 0))))] : [];
  });

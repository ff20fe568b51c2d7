import { serveBakes } from './bakery';
import './catalogue';
import { silence, soundRandom } from './dsp';
import { SOUNDS } from './registry';

/** Makes the sounds of effects on a thread of their own. */

serveBakes(({ id, seed }) => SOUNDS[id]?.render(soundRandom(seed)) ?? silence(0));

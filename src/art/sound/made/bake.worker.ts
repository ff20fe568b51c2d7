import { serveBakes } from './bakery';
import './catalogue';
import { silence, soundRandom } from './dsp';
import { SOUNDS } from './registry';

serveBakes(({ id, seed }) => SOUNDS[id]?.render(soundRandom(seed)) ?? silence(0));

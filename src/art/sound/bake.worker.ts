import { serveBakes } from './made/bakery';
import { soundRandom } from './made/dsp';
import { renderAny } from './render';

serveBakes(({ id, seed }) => renderAny(id, soundRandom(seed)));

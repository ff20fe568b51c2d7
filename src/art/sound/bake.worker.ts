import { serveBakes } from './made/bakery';
import { soundRandom } from './made/dsp';
import { renderAny } from './render';

/** Makes cues and the air of lands on a thread of their own. */

serveBakes(({ id, seed }) => renderAny(id, soundRandom(seed)));

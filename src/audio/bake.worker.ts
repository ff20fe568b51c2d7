/*
 * Renders each requested sound, its randomness drawn from the request's seed.
 */
import { serveBakes } from '../vfx/sound/bakery';
import { soundRandom } from '../vfx/sound/dsp';
import { renderAny } from './render';

serveBakes(({ id, seed }) => renderAny(id, soundRandom(seed)));

/*
 * Renders the sounds of the catalogue from fixed seeds and checks peak, ends and loudness, then
 * that seeds repeat and variants differ.
 */
import { expect, test } from 'vitest';
import { SOUND_IDS, type SoundId } from './catalogue';
import { peakOf, type Samples, soundRandom } from './dsp';
import { loudness } from './loudness';
import { SOUNDS, variantSeed } from './registry';

const bake = (id: SoundId, variant = 0): Samples | undefined =>
  SOUNDS[id]?.render(soundRandom(variantSeed(id, 1, variant)));

test('every sound is heard, none tears or clicks', () => {
  const faults = SOUND_IDS.filter((id) => {
    const sound = bake(id);
    if (!sound) return true;
    // An empty sound has no ends; counting them as 1 makes it a fault.
    const ends = Math.max(Math.abs(sound[0] ?? 1), Math.abs(sound.at(-1) ?? 1));
    // NaN is neither above nor below anything.
    return !(peakOf(sound) <= 0.9 && ends < 0.005 && Math.abs(loudness(sound) + 16) < 1.5);
  });
  // Comparing lists names the faulty ids when the test fails.
  expect(faults).toEqual([]);
});

test('a variant sounds the same in every run, and unlike the next one', () => {
  expect(bake('kilicVurus')).toEqual(bake('kilicVurus'));
  expect(bake('kilicVurus', 1)).not.toEqual(bake('kilicVurus'));
});

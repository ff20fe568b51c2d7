/*
 * Renders every cue and every bed with one fixed seed and gathers the names that break a rule, so
 * a failure lists all the culprits at once.
 */
import { expect, test } from 'vitest';
import { BED_NAMES, renderBed } from './beds';
import { CUE_NAMES, CUES } from './cues';
import { peakOf, soundRandom } from './made/dsp';
import { loudness } from './made/loudness';
import { renderCue } from './render';

test('every cue is as loud as its recipe says, without tearing or clicking', () => {
  const faults = CUE_NAMES.filter((name) => {
    const sound = renderCue(name, soundRandom(5));
    const ends = Math.max(Math.abs(sound[0] ?? 1), Math.abs(sound.at(-1) ?? 1));
    // Written as a negated whole so that NaN counts as a fault; an empty sound fails too, since
    // its ends read as 1.
    return !(peakOf(sound) <= 0.9 && ends < 0.005 && Math.abs(loudness(sound) - CUES[name].level) < 2);
  });
  expect(faults).toEqual([]);
});

test('the air of a land repeats without a seam', () => {
  const seams = BED_NAMES.filter((name) => {
    const loop = renderBed(name, soundRandom(5));
    let usual = 0;
    for (let i = 1; i < loop.length; i++) usual = Math.max(usual, Math.abs((loop[i] ?? 0) - (loop[i - 1] ?? 0)));
    // The jump from last sample to first may be no larger than the largest step inside.
    return !(Math.abs((loop[0] ?? 0) - (loop.at(-1) ?? 0)) <= usual);
  });
  expect(seams).toEqual([]);
});

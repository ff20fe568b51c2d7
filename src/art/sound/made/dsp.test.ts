/*
 * Checks the sound tools at their limits: file layout, extreme filter settings, partials too high
 * to keep, and empty input.
 */
import { expect, test } from 'vitest';
import { biquad, encodeWav, finishSound, noise, osc, partials, peakOf, reverb, silence, soundRandom } from './dsp';

test('a file holds whole samples, and what is too loud is cut off', () => {
  const view = new DataView(encodeWav(new Float32Array([1, -1, 1.5, 0.5])));
  const samples = [0, 1, 2, 3].map((i) => view.getInt16(44 + 2 * i, true));
  // A header of 44 bytes and four samples of 2 make 52; half of 32767 is cut to 16383.
  expect([view.byteLength, view.getUint32(40, true), ...samples]).toEqual([52, 8, 32767, -32768, 32767, 16383]);
});

test('filters and partials stay sound at the edges of hearing', () => {
  const hiss = noise(0.2, { r: soundRandom(3) });
  for (const hertz of [-5, 0, 30_000]) {
    for (const q of [0, 40]) expect(peakOf(biquad(hiss, 'lp', hertz, q))).toBeLessThan(10);
  }
  // The second partial, near 20000 Hertz, lies above the limit of 19845 even when detuned, so one
  // partial remains.
  const bell = { f0: 10_000, r: soundRandom(3) };
  expect(partials(0.1, { ...bell, ratios: [1, 2] })).toEqual(
    partials(0.1, { ...bell, r: soundRandom(3), ratios: [1] }),
  );
});

test('a finished sound begins and ends in silence; nothing stays nothing', () => {
  // Starts at the top of the sine, so only the fade brings the first sample to zero.
  const sound = finishSound(osc(0.5, { freq: 110, amp: (t) => (t < 0.2 ? 1 : 0), phase: 0.25 }));
  expect(sound.length / 44100).toBeLessThan(0.4);
  expect(Math.abs(sound[0] ?? 1) + Math.abs(sound.at(-1) ?? 1)).toBe(0);
  expect(peakOf(sound)).toBeCloseTo(0.89);
  expect(peakOf(finishSound(reverb(silence(0))))).toBe(0);
});
